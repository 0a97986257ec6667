#pragma once

// The system's way into the dialog kit: "kit_" and the name of the kit's function, with its arguments and its answer. What the kit's
// headers tell holds here too. Only functions that this header has not are called by their own name.
// The host program may stand in for the kit (host_callbacks.h), and most calls can be redirected (kit_function_caller.h).

#include "base/kit/kit_function_caller.h"
#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"

// Dialogs
fnk_error kit_dad_displaydialog(const char* dialog, const char* definition, void* record);  // the host hears of it first
inline constinit kitFunctionCaller_c kit_dad_displaydialog_direct = dad_displaydialog;      // what that calls
inline constinit kitFunctionCaller_c kit_dad_displaydialogbar = dad_displaydialogbar;
inline constinit kitFunctionCaller_c kit_dad_deletedialog = dad_deletedialog;
inline constinit kitFunctionCaller_c kit_dad_flush = dad_flush;
inline constinit kitFunctionCaller_c kit_dad_getcurrentdialog = dad_getcurrentdialog;
int kit_dad_getdialogstate(const char* dialog);          // 1 also without a name
fnk_error kit_dad_setcurrentdialog(const char* dialog);  // refused unless it is displayed
inline constinit kitFunctionCaller_c kit_dad_labeltext = dad_labeltext;
inline constinit kitFunctionCaller_c kit_dad_setdefaultbutton = dad_setdefaultbutton;
inline constinit kitFunctionCaller_c kit_dad_gettabbeditem = dad_gettabbeditem;
fnk_error kit_dad_settabbeditem(const char* item);  // -1 without a name
inline constinit kitFunctionCaller_c kit_dau_getdialoghandle = dau_getdialoghandle;
inline constinit kitFunctionCaller_c kit_dau_setdlgminmaxbutton = dau_setdlgminmaxbutton;

// Questions. In test runs they may be answered unseen (unexpected_dialogs.h); that answer is 1.
int kit_dad_displayconfirmdialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button);
int kit_dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                                  const char* button2, const char* button3, const char* button4, const char* button5, const char* button6);
int kit_dad_displayquestiondialog_ex(const char* title, const char* frame, const char* bitmap, const char* message,
                                     const char* const* buttons, int count, const char* check, int* checked);
inline constinit kitFunctionCaller_c kit_dad_displayfileselectionbox = dad_displayfileselectionbox;
inline constinit kitFunctionCaller_c kit_dad_setfileselectionparameters = dad_setfileselectionparameters;
int kit_dad_directorybrowser(const char* title, const char* start, char* folder, int size);  // 8 while another one is open

// Fields of the current dialog; refused without a name
inline constinit kitFunctionCaller_c kit_dad_existfield = dad_existfield;
fnk_error kit_dad_getfieldvalue(const char* field, void* value);
fnk_error kit_dad_setfieldvalue(const char* field, const void* value);
fnk_error kit_dad_getfieldvalues();
fnk_error kit_dad_setfieldvalues();
fnk_error kit_dad_getfieldattribute(const char* field, int number, void* value);
fnk_error kit_dad_setfieldattribute(const char* field, int number, const void* value);
inline constinit kitFunctionCaller_c kit_dad_setfieldgroupattribute = dad_setfieldgroupattribute;
fnk_error kit_dad_setfieldvisible(const char* field, int visible);
inline constinit kitFunctionCaller_c kit_dad_selectfield = dad_selectfield;
fnk_error kit_dad_setoptionmenulist(const char* field, const char* const* labels, const int* values, int count);
fnk_error kit_dad_setoptionmenulistint(const char* field, const char* const* bitmaps, const char* const* labels, const int* values,
                                       int count);
fnk_error kit_dad_setoptionmenuliststring(const char* field, const char* const* labels, const char* const* values, int count);

// Lists
inline constinit kitFunctionCaller_c kit_dad_listclearitems = dad_listclearitems;
inline constinit kitFunctionCaller_c kit_dad_listdeselectitems = dad_listdeselectitems;
inline constinit kitFunctionCaller_c kit_dad_listgetitems = dad_listgetitems;
inline constinit kitFunctionCaller_c kit_dad_listgetselectedpos = dad_listgetselectedpos;
// Without keys they are 0, 1, 2 …; -1 when there is nothing to insert.
fnk_error kit_dad_listinsertitems(const char* field, const char* const* texts, const int* keys, int count, int position);
inline constinit kitFunctionCaller_c kit_dad_listitemstostrings = dad_listitemstostrings;
inline constinit kitFunctionCaller_c kit_dad_listpostoitem = dad_listpostoitem;
inline constinit kitFunctionCaller_c kit_dad_listselectitems = dad_listselectitems;
inline constinit kitFunctionCaller_c kit_dad_listselectpos = dad_listselectpos;
inline constinit kitFunctionCaller_c kit_dad_listsetitems = dad_listsetitems;
inline constinit kitFunctionCaller_c kit_dad_listsort = dad_listsort;

// Tables
inline constinit kitFunctionCaller_c kit_dad_tabledeleterow = dad_tabledeleterow;
inline constinit kitFunctionCaller_c kit_dad_tablegetrow = dad_tablegetrow;
inline constinit kitFunctionCaller_c kit_dad_tablegetrowselected = dad_tablegetrowselected;
inline constinit kitFunctionCaller_c kit_dad_tableinsertrow = dad_tableinsertrow;
inline constinit kitFunctionCaller_c kit_dad_tablesetrow = dad_tablesetrow;
inline constinit kitFunctionCaller_c kit_dad_tablesetrowselected = dad_tablesetrowselected;
inline constinit kitFunctionCaller_c kit_dad_tableshowrow = dad_tableshowrow;
inline constinit kitFunctionCaller_c kit_dad_tablesort = dad_tablesort;

// Trees
inline constinit kitFunctionCaller_c kit_dad_treedeleterow = dad_treedeleterow;
inline constinit kitFunctionCaller_c kit_dad_treegetrow = dad_treegetrow;
inline constinit kitFunctionCaller_c kit_dad_treegetrowchecked = dad_treegetrowchecked;
inline constinit kitFunctionCaller_c kit_dad_treegetrowopened = dad_treegetrowopened;
inline constinit kitFunctionCaller_c kit_dad_treegetrowselected = dad_treegetrowselected;
inline constinit kitFunctionCaller_c kit_dad_treeinsertrow = dad_treeinsertrow;
inline constinit kitFunctionCaller_c kit_dad_treesetrow = dad_treesetrow;
inline constinit kitFunctionCaller_c kit_dad_treesetrowbitmap = dad_treesetrowbitmap;
inline constinit kitFunctionCaller_c kit_dad_treesetrowchecked = dad_treesetrowchecked;
inline constinit kitFunctionCaller_c kit_dad_treesetrowopened = dad_treesetrowopened;
inline constinit kitFunctionCaller_c kit_dad_treesetrowselected = dad_treesetrowselected;

// Menus and toolbars
fnk_error kit_dam_enableaction(const char* action);
fnk_error kit_dam_disableaction(const char* action);
fnk_error kit_dam_setactionenabled(const char* action, int enabled);
inline constinit kitFunctionCaller_c kit_dam_getcheckvalue = dam_getcheckvalue;
fnk_error kit_dam_setcheckvalue(const char* entry, int value);
fnk_error kit_dam_changemenu(const char* frame, const char* menu);
fnk_error kit_dam_showtoolbars(const char* frame);
fnk_error kit_dam_hidetoolbars(const char* frame);
fnk_error kit_dam_settoolbarvisible(const char* toolbar, int visible);
fnk_error kit_dam_updatetoolbar(const char* frame, const char* toolbar);

// Frames
inline constinit kitFunctionCaller_c kit_daf_getframelocation = daf_getframelocation;
inline constinit kitFunctionCaller_c kit_daf_setframelocation = daf_setframelocation;
inline constinit kitFunctionCaller_c kit_daf_getframesize = daf_getframesize;
inline constinit kitFunctionCaller_c kit_daf_setframesize = daf_setframesize;
inline constinit kitFunctionCaller_c kit_daf_getframetitle = daf_getframetitle;
fnk_error kit_daf_setframetitle(const char* frame, const char* title);
fnk_error kit_daf_setstatusbartext(const char* frame, const char* field, const char* text);
inline constinit kitFunctionCaller_c kit_daf_gettooloptionvalue = daf_gettooloptionvalue;
inline constinit kitFunctionCaller_c kit_daf_settooloptionvalue = daf_settooloptionvalue;
inline constinit kitFunctionCaller_c kit_daf_raiseframe = daf_raiseframe;
fnk_error kit_daf_refreshframe(const char* frame);  // keeps the current world
inline constinit kitFunctionCaller_c kit_dau_getframehandle = dau_getframehandle;

// Work areas and worlds; without a name or a place for the answer refused
fnk_error kit_daw_clearworld(const char* world);
int kit_daw_createworkarea(const char* name, const char* parent, const int place[4], const char* world, const char* title);
inline constinit kitFunctionCaller_c kit_daw_displayworkarea = daw_displayworkarea;
int kit_daw_getworkareastate(const char* name);  // 1 while it is displayed, else 0
fnk_error kit_daw_getworkareacoordinates(const char* name, double area[4]);
inline constinit kitFunctionCaller_c kit_daw_setworkareacoordinates = daw_setworkareacoordinates;
dxkwindow_s* kit_daw_getworkareapointer(const char* name);
fnk_error kit_daw_getworkareasize(const char* name, int* width, int* height);
inline constinit kitFunctionCaller_c kit_daw_getworkareaworld = daw_getworkareaworld;
dxkworld_s* kit_daw_getworldpointer(const char* world);
inline constinit kitFunctionCaller_c kit_daw_getcurrentworld = daw_getcurrentworld;
fnk_error kit_daw_setcurrentworld(const char* world);

// Objects
inline constinit kitFunctionCaller_c kit_dao_findobject = dao_findobject;
inline constinit kitFunctionCaller_c kit_dao_deleteobject = dao_deleteobject;
fnk_error kit_dao_setattributes(int object, std::initializer_list<da_attr> attributes);
fnk_error kit_dao_setattributes(int object, const char* attribute, da_value value);

// Texts, registry, commands
inline constinit kitFunctionCaller_c kit_das_getstring = das_getstring;
inline constinit kitFunctionCaller_c kit_das_getcurrentlanguage = das_getcurrentlanguage;
inline constinit kitFunctionCaller_c kit_das_getregistryvalue = das_getregistryvalue;
inline constinit kitFunctionCaller_c kit_das_setregistryvalue = das_setregistryvalue;
inline constinit kitFunctionCaller_c kit_das_readail = das_readail;
inline constinit kitFunctionCaller_c kit_das_setclipboardtext = das_setclipboardtext;
inline constinit kitFunctionCaller_c kit_das_settransitioncase = das_settransitioncase;
inline constinit kitFunctionCaller_c kit_das_startaction = das_startaction;
inline constinit kitFunctionCaller_c kit_das_startcommand = das_startcommand;
inline constinit kitFunctionCaller_c kit_dau_createbitmap = dau_createbitmap;

class kitWorldScope_c {  // another current world for the length of a scope
public:
    explicit kitWorldScope_c(const char* world);
    ~kitWorldScope_c();
    kitWorldScope_c(const kitWorldScope_c&) = delete;
    kitWorldScope_c& operator=(const kitWorldScope_c&) = delete;
    explicit operator bool() const { return isCurrent; }

private:
    std::string before;
    bool isCurrent;
};

// Where wrappers do more than to call: what they call. It can be redirected too, and serves who wants just that.
namespace kit_calls {
inline constinit kitFunctionCaller_c dad_displayquestiondialog = ::dad_displayquestiondialog;
inline constinit kitFunctionCaller_c dad_getdialogstate = ::dad_getdialogstate;
inline constinit kitFunctionCaller_c dad_setcurrentdialog = ::dad_setcurrentdialog;
inline constinit kitFunctionCaller_c dad_getfieldvalue = ::dad_getfieldvalue;
inline constinit kitFunctionCaller_c dad_setfieldvalue = ::dad_setfieldvalue;
inline constinit kitFunctionCaller_c dad_getfieldvalues = ::dad_getfieldvalues;
inline constinit kitFunctionCaller_c dad_setfieldvalues = ::dad_setfieldvalues;
inline constinit kitFunctionCaller_c dad_getfieldattribute = ::dad_getfieldattribute;
inline constinit kitFunctionCaller_c dad_setfieldattribute = ::dad_setfieldattribute;
inline constinit kitFunctionCaller_c dad_setfieldvisible = ::dad_setfieldvisible;
inline constinit kitFunctionCaller_c dad_setoptionmenulistint = ::dad_setoptionmenulistint;
inline constinit kitFunctionCaller_c dad_setoptionmenuliststring = ::dad_setoptionmenuliststring;
inline constinit kitFunctionCaller_c daw_getworkareastate = ::daw_getworkareastate;
}  // namespace kit_calls
