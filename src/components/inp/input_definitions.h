#pragma once

// The input definitions of components, from which their dialogs and toolbars are made.

void appl_read_applications_list();  // which files there are: applications.inp, and those of the plug-ins
bool LoadInputDefinitionFiles();     // reads them; what the last one answers
