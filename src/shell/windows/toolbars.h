#pragma once

// Toolbars of the main frame and the check marks that belong to them.

int ToolbarDisplayedCallback(const char* toolbar);  // 8: the dialog kit doesn't show it
int ToolbarDeletedCallback(const char* toolbar);
void RestoreModelToolbarChecks();
void ConvertToolbarsToV14Layout();
int ConvertToolbarVisibility(const char* item);  // as its menu switch says
int ConvertDialogVisibility(const char* item);
int e3ToggleDefaultDrawingToolbars(const char* item);  // "gr_all_default_toolbars"
