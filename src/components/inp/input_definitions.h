#pragma once

// The input definitions of components, from which their dialogs and toolbars are made.

void appl_read_applications_list();      // which files there are: applications.inp, and those of the plug-ins
bool LoadInputDefinitionFiles();         // reads them; what the last one answers
void appl_read_objects_files();          // objects.inp of the open model, its project, the firm and the system
void appl_refresh_product_components();  // custom components that the open model holds
void appl_delete_object_dialogs();       // what these two have made

void inp_create_assembly_dialog(const char* title, int assemblyType);  // its tabs and buttons, in the current dialog object
