#pragma once

int diaShowProfileManager(const char* dialog);
int diaShowModifyProfileCrossSectionDialog(const char* dialog);  // "NewModifyCrossSection"
int diaShowProfileEditorStartDialog();
void diaProfileCatalogCacheRelease();  // the catalog is read again at the next use
void diaProfileDialogRelease();
