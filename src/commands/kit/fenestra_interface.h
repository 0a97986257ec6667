/*
 * Declares the calls by which the program shows dialogs and exchanges their field values, switches
 * actions and toolbars, finds kit objects, steers commands and arranges frames and work areas.
 * Calls returning fnk_error report success as FNK_ERROR_OK; those returning int give a value of
 * their own instead, so the two kinds can't be tested alike.
 */
#pragma once

// Calls into the dialog kit that the host may stand in for.

#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"

fnk_error kit_dad_displaydialog_direct(const char* dialog, const char* definition, void* record);
fnk_error kit_dad_deletedialog(const char* dialog);
int kit_dad_getdialogstate(const char* dialog);
// The void pointer carries no type, so the variable behind it must be of the type that the field
// holds; the compiler can't check it.
fnk_error kit_dad_getfieldvalue(const char* field, void* value);
fnk_error kit_dad_setfieldvalue(const char* field, const void* value);
fnk_error kit_dad_setfieldvisible(const char* field, int visible);
// Labels and values run in parallel: both arrays need count entries.
fnk_error kit_dad_setoptionmenuliststring(const char* field, const char* const* labels, const char* const* values, int count);
fnk_error kit_dam_enableaction(const char* action);
fnk_error kit_dam_disableaction(const char* action);
fnk_error kit_dam_setcheckvalue(const char* entry, int value);
fnk_error kit_dam_getcheckvalue(const char* entry, int* value);
fnk_error kit_dam_settoolbarvisible(const char* toolbar, int visible);

const char* kit_das_getstring(const char* key);
// 0 means not found, on which the string check relies when it tries a second class.
int kit_dao_findobject(int parent, const char* cls, const char* name, int position);
fnk_error kit_dad_setcurrentdialog(const char* dialog);  // refused unless it is displayed
fnk_error kit_dad_displaydialog(const char* dialog, const char* definition, void* record);
int kit_dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                                  const char* button2, const char* button3, const char* button4, const char* button5, const char* button6);
fnk_error kit_daf_setframetitle(const char* frame, const char* title);
fnk_error kit_daf_setstatusbartext(const char* frame, const char* field, const char* text);
fnk_error kit_daf_refreshframe(const char* frame);  // keeps the current world
// The check is called with the object and name of a string during reading, and its result decides
// about the definition.
fnk_error kit_das_readail(const char* path, int (*check)(int object, const char* name));
fnk_error kit_das_getregistryvalue(const char* section, const char* name, int type, void* out, const void* standard);

fnk_error kit_das_startcommand(const char* command, const char* parameter);
// A callback names the branch that its command takes next.
fnk_error kit_das_settransitioncase(const char* name);  // null: the default way

int kit_daw_createworkarea(const char* name, const char* parent, const int place[4], const char* world, const char* title);
// The 4 is only a note to the reader: C++ passes a pointer, so the caller must provide room for
// four doubles.
fnk_error kit_daw_getworkareacoordinates(const char* workarea, double area[4]);
fnk_error kit_daw_setworkareacoordinates(const char* workarea, const double area[4]);
fnk_error kit_daf_raiseframe(const char* frame);
