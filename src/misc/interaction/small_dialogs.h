#pragma once

int dia_import_dwg_open();
int mis_open_dialog();                         // material lists
int dia_print_report(const char* file);        // null: the user chooses it
bool diaShowShapeCatalog(const char* dialog);  // that waits for a shape; null: to look at them
int langShowSelectionDialog();
int pourBreakShowProperties();
