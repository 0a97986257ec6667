#pragma once

#include "fenestra/binding.h"

// Dialogs and their fields. Field functions work on the current dialog: the one displayed last, or in which the last event happened.

// Makes a frame named `dialog` from the definition, writes the record into the fields, makes it current and runs OPENCALLBACK.
// A displayed dialog is raised and its fields are written again. A null or "" record leaves the fields unbound.
fnk_error dad_displaydialog(const char* dialog, const char* definition, void* record);
fnk_error dad_displaydialogrecords(const char* dialog, const char* definition, void* const* records, int count);
fnk_error dad_displaydialogbar(const char* dialog, const char* definition, void* record);  // as a toolbar of the main frame
fnk_error dad_deletedialog(const char* dialog);                                            // the definition stays
int dad_getdialogstate(const char* dialog);  // 1 not displayed, 3 displayed (also when minimised), 4 displayed but hidden
fnk_error dad_setcurrentdialog(const char* dialog);
const char* dad_getcurrentdialog();  // null when there is none
const char* dad_getcurrentfield();   // whose callback runs, else the one with the focus; null when none

int dad_existfield(const char* field);    // 1 or 0
int dad_getfieldsize(const char* field);  // bytes that dad_getfieldvalue writes
// Checkbuttons and integers int32_t, TYPE double a double, texts at most LENGTH bytes and a 0. Option menus: the chosen item's value.
fnk_error dad_getfieldvalue(const char* field, void* value);
fnk_error dad_setfieldvalue(const char* field, const void* value);  // runs no callback; refuses a value that no item has
fnk_error dad_getfieldvalues();                                     // all bound fields into the record; 0 also without a record
fnk_error dad_setfieldvalues();                                     // the record into all bound fields

// number 0 sensitive, 1 visible, 2 editable, as int32_t 1 or 0. A hidden or greyed container hides or greys its content.
fnk_error dad_getfieldattribute(const char* field, int number, void* value);
fnk_error dad_setfieldattribute(const char* field, int number, const void* value);
fnk_error dad_setfieldgroupattribute(const char* group, int number, const void* value);
fnk_error dad_setfieldvisible(const char* field, int visible);
int dad_getfieldvisible(const char* field);
fnk_error dad_selectfield(const char* field);  // moves the focus there
fnk_error dad_labeltext(const char* field, const char* text);
fnk_error dad_setdefaultbutton(const char* button);  // Enter presses it
fnk_error dad_settabbeditem(const char* item);
const char* dad_gettabbeditem(const char* tabbedwindow);

// New items for an option menu; bitmaps may be null. The chosen value stays when it is still there, else the first item is chosen.
fnk_error dad_setoptionmenulistint(const char* field, const char* const* bitmaps, const char* const* labels, const int* values, int count);
fnk_error dad_setoptionmenuliststring(const char* field, const char* const* bitmaps, const char* const* labels, const char* const* values,
                                      int count);
fnk_error dad_textadd(const char* field, const char* text);                // at the end of a multi-line text
fnk_error dad_textgetselection(const char* field, int* first, int* last);  // characters from 0
fnk_error dad_flush();                                                     // layout and notices now; frame sizes are right afterwards

fnk_error dau_setdlgminmaxbutton(int enabled);  // the next displayed dialogs get the two buttons
void* dau_getdialoghandle(const char* dialog);  // opaque, non-null while displayed
