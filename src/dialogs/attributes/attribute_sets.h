#pragma once

// Named sets of values for whole dialogs, kept as files in the attribute folders: the record (attribute_files.h), the user-defined
// attributes in a ".more" file beside it, and what the dialog does about them. Results are not 0 when it was done.
// A dialog offers them by the fields "get_menu" and "saveas_file" and by buttons that call dia_load_attr_cb and dia_save_attr_cb.

int diaLoadAllAttributes(const char* dialog, const char* set);
int diaSaveAllAttributes(const char* dialog, const char* set, bool isSaveAs);  // a name that begins with "standard" takes a privilege
bool diaMaySaveAttributeSet(const char* set);
int diaSaveDialogAttributeSet(const char* dialog, const char* set);
bool diaShowAttributeSetName(const char* dialog, const char* set);  // in those two fields

bool diaLoadAttributeSetIntoDialogs(const char* set, bool onlyObjectDialogs);  // true when one of them had it
bool diaLoadAttributeSetIntoAllDialogs(const char* set);
bool diaLoadAttributeSetIntoObjectDialogs(const char* set);
int diaCreateStandardGridAndView();  // of a new model

// The buttons. The command "save_as" takes the name from "saveas_file", any other from "get_menu". 0
int dia_load_attr_value_cb(const char* dialog);
int dia_save_attr_cb(const char* dialog, const char* field, const char* command);

// Listeners hear of each load or save, also of one that failed.
using diaLoadAllCallback_t = void (*)(const char* dialog, const char* set, int result);
using diaSaveAllCallback_t = void (*)(const char* dialog, const char* set, int result, int isSaveAs);
int diaRegisterLoadAllCallback(diaLoadAllCallback_t);
int diaRegisterSaveAllCallback(diaSaveAllCallback_t);
bool diaUnregisterLoadAllCallback(diaLoadAllCallback_t);  // its first entry
bool diaUnregisterSaveAllCallback(diaSaveAllCallback_t);
bool diaRunLoadAllCallbacks(const char* dialog, const char* set, int result);  // false without listeners
bool diaRunSaveAllCallbacks(const char* dialog, const char* set, int result, bool isSaveAs);

// Dialogs with files of their own kind, which have no row in the table
using diaAttributeSetFunction_t = int (*)(const char* dialog, const char* set);
int diaRegisterDialogLoadFunction(const char* dialog, diaAttributeSetFunction_t);  // in place of an earlier one
int diaRegisterDialogSaveFunction(const char* dialog, diaAttributeSetFunction_t);
int diaInitAttributeSetFunctions();  // before the first set is loaded into a model
