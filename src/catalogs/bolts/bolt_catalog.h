#pragma once

// Bolts, and the assemblies of bolts, washers and nuts. Mode "edit" lets the user change them.

void scdb_display_screw_dialog(const char* mode);
void scdb_display_ass_dialog(const char* mode);
int bolt_catalog_export();  // as a list, screwdb.lis in the model folder
int bolt_catalog_import();
