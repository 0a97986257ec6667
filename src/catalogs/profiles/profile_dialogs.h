#pragma once

int diaShowProfileManager(const char* dialog);
int diaShowModifyProfileCrossSectionDialog(const char* dialog);  // "NewModifyCrossSection"
int diaShowProfileEditorStartDialog();
