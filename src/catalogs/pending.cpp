#include "base/kit/callback.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "fundora/pending_call.h"

// Profile dialog callbacks and command protocol
PENDING_CALLBACK(diaProfileDefinitionAddCB);
PENDING_CALLBACK(diaUpdatePropertyDefinitionsBCB);
PENDING_CALLBACK(diaDeletePropertyDefinitionBCB);
PENDING_CALLBACK(diaFilterCrossSectionNamesBCB);
PENDING_CALLBACK(diaFilterCrossSectionNamesActivBCB);
PENDING_CALLBACK(diaCrossSectionSelectedCB);
PENDING_CALLBACK(diaDeleteCrossSectionBCB);
PENDING_CALLBACK(diaCrossSectionPointNumberChangedBCB);
PENDING_CALLBACK(diaCrossSectionValueChangedBCB);
PENDING_CALLBACK(diaUpdateCrossSectionPropertiesBCB);
PENDING_CALLBACK(diaModifyProfilePropertiesBCB);
PENDING_CALLBACK(diaProfileReplaceBCB);
PENDING_CALLBACK(diaProfileMergeBCB);
PENDING_CALLBACK(diaProfileLeaveBCB);
PENDING_CALLBACK(diaUpdateProfilePropertyDefinitionsBCB);
PENDING_CALLBACK(diaDeleteProfilePropertyDefinitionBCB);

// Parametric profile parameter table
PENDING_CALLBACK(diaAddCrossSectionBCB);
PENDING_CALLBACK(diaProfileAddVariableBCB);
PENDING_CALLBACK(diaProfileDeleteVariableBCB);
PENDING_CALLBACK(diaProfileEditorSaveBCB);
PENDING_CALLBACK(diaProfileEditorSaveAsBCB);
PENDING_CALLBACK(diaProfileEditorCloseBCB);

bool diaProfileIsCrossSectionEditOpen() { return pendingCall("diaProfileIsCrossSectionEditOpen"), false; }
int diaProfileCrossSectionView() { return pendingCall("diaProfileCrossSectionView"), 0; }
int diaProfileCloseCrossSectionEdit() { return pendingCall("diaProfileCloseCrossSectionEdit"), 0; }
int diaShowModifyProfileCrossSectionDialog(const char*) { return pendingCall("diaShowModifyProfileCrossSectionDialog"), 0; }
int diaShowProfileEditorStartDialog() { return pendingCall("diaShowProfileEditorStartDialog"), 0; }
