#pragma once

// The dialogs of the material catalog. Their callbacks, by which the descriptions reach them, stand in material_callbacks.cpp.

constexpr char diaMaterialEditorName[] = "diaModifyMaterialDialog";
constexpr char diaMaterialSelectionName[] = "diaSelectMaterialDialog";

int diaShowMaterialManager(const char* dialog);  // one of these two; 1 shown

// For a field of another dialog. The parameter names it, and the check box that goes on with it:
// "TextField = material; CheckButton = material_enable; MaterialType = Steel". 1: the selection is open.
int diaOpenMaterialSelection(const char* callingDialog, const char* parameter);
