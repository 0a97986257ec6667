#pragma once

// Plotting and exporting drawings.

int plotdip_display_dialog();
int prdb_display_dialog(const char* mode);  // the plot devices; "edit" lets the user change them
void prdb_close_dialogs();                  // with their model, whose folder keeps what was changed
int diaShowExportDrawingsDialog(const char* parameter);
int diaShowDrawingExportLayers();
