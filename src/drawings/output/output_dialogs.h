#pragma once

// Plotting and exporting drawings.

int plotdip_display_dialog(const char* parameter);       // "listed": for what is selected in the drawing list, also while a drawing is open
int prdb_display_dialog(const char* mode);               // the plot devices; "edit" lets the user change them
void prdb_close_dialogs();                               // with their model, whose folder keeps what was changed
int diaShowExportDrawingsDialog(const char* parameter);  // the same
int diaShowDrawingExportLayers();
