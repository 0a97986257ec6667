#pragma once

// Callbacks of the entries that the editor puts into its popup menu. 0 done, 8 refused.

int diaAddMaterialItemCB(const char* parameter);
int diaAddMaterialTypeToTreeCB(const char* parameter);
int diaExportMaterialsCB(const char* parameter);
