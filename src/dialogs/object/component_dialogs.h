#pragma once

int diaComponentModifyCB(const char* dialog);   // the button "Create" of a macro or plug-in that takes no picks
int dia_apply_macro_attributes(int component);  // the values applied in its dialog, then it is built anew; 1 done

// Get and Modify of the current object dialog, for the selected objects. The caller completes the change.
int dia_modify_macros(int subDialog);
int dia_modify_plan(int plan);
int dia_modify_pour_objects();
int dia_get_plugin_dialog(const char* kitDialog, int id);
int dia_modify_plugin_dialog(const char* kitDialog);
void grDrawingPluginDialogGet(const char* kitDialog);
void grDrawingPluginDialogModify(const char* kitDialog);
