#pragma once

// The input definitions of components and objects, from which their dialogs and toolbars are made.

#include <string>

#include "components/inp/applications.h"

bool LoadInputDefinitionFiles();  // the files of all applications; what the last one answers
bool appl_register_pages();       // makes their toolbars; false when there is none

bool appl_reload_input_definitions(std::string kitDialog);  // reads them anew, and shows this dialog as it is described now
int inp_reload_count();
bool inp_is_reloading();

void appl_set_drawing_dialog_names();
// objects.inp of the open model, its project, the firm and the system. Dialogs begin with the values that these define, or keep theirs.
void appl_read_objects_files(bool keepsValues = false);
void appl_delete_object_dialogs();          // what that has made
void appl_refresh_product_components();     // the dialogs of the custom components that the open model holds
void appl_delete_product_object_dialogs();  // while it is still open
