#include "base/kit/callback.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/components/catalog_commands.h"
#include "catalogs/components/component_import.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/positioning_planes.h"
#include "catalogs/sketch/sketch_editor.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/objects/co_objects.h"
#include "fundora/pending_call.h"

int catalogShowElementCatalogDialog() { return pendingCall("catalogShowElementCatalogDialog"), 1; }
bool edobSketchToolbarCommand(const char*) { return pendingCall("edobSketchToolbarCommand"), true; }
void catalogShowPublishInCatalogDialog() { pendingCall("catalogShowPublishInCatalogDialog"); }
void edobShowSketchParameterTable() { pendingCall("edobShowSketchParameterTable"); }

// Component catalog entry points, named callbacks and messages
PENDING_CALLBACK(diaViewSearchModeCB);
PENDING_CALLBACK(diaViewFoldersModeCB);
PENDING_CALLBACK(diaChangeElementCatalogViewCB);
PENDING_CALLBACK(diaViewOrCloseDescriptionBCB);
PENDING_CALLBACK(diaElementSearchBCB);
PENDING_CALLBACK(diaDisplayCollectionCB);
PENDING_CALLBACK(diaStoreSearchResultCB);
PENDING_CALLBACK(diaRemoveSearchResultCB);
PENDING_CALLBACK(diaCCTreeRowSelectedCB);
PENDING_CALLBACK(diaCCTreeEditNodeNameCB);
PENDING_CALLBACK(diaElementCreationCB);
PENDING_CALLBACK(diaElementTableDoubleClickCB);
PENDING_CALLBACK(diaElementTableSCB);
PENDING_CALLBACK(diaSaveDescriptionCB);
PENDING_CALLBACK(diaAddOneNewKeywordToElementCB);
PENDING_CALLBACK(diaDeleteSelectedKeywordCB);
PENDING_CALLBACK(diaNewKeywordFldCB);
PENDING_CALLBACK(diaCreateNewCollectionBCB);
PENDING_CALLBACK(diaDisplayElementCatalogDialogCB);

// Profile dialog callbacks and command protocol
PENDING_CALLBACK(diaProfileDefinitionAddCB);
PENDING_CALLBACK(diaAddProfileRuleCB);
PENDING_CALLBACK(diaAddProfileItemCB);
PENDING_CALLBACK(diaEditProfileRuleCB);
PENDING_CALLBACK(diaDeleteProfileRuleCB);
PENDING_CALLBACK(diaMoveProfileRuleUpCB);
PENDING_CALLBACK(diaMoveProfileRuleDownCB);
PENDING_CALLBACK(diaExportSelectedCB);
PENDING_CALLBACK(diaSelectProfileRuleMaterialCB);
PENDING_CALLBACK(diaCopyProfileItemCB);
PENDING_CALLBACK(diaDeleteProfileItemCB);
PENDING_CALLBACK(diaEditProfileItemCB);
PENDING_CALLBACK(diaSetDetailsVisibilityCB);
PENDING_CALLBACK(diaUpdatePropertyDefinitionsBCB);
PENDING_CALLBACK(diaDeletePropertyDefinitionBCB);
PENDING_CALLBACK(diaFilterCrossSectionNamesBCB);
PENDING_CALLBACK(diaFilterCrossSectionNamesActivBCB);
PENDING_CALLBACK(diaCrossSectionSelectedCB);
PENDING_CALLBACK(diaDeleteCrossSectionBCB);
PENDING_CALLBACK(diaCrossSectionPointNumberChangedBCB);
PENDING_CALLBACK(diaCrossSectionValueChangedBCB);
PENDING_CALLBACK(diaUpdateCrossSectionPropertiesBCB);
PENDING_CALLBACK(diaProfileOkBCB);
PENDING_CALLBACK(diaProfileCategoryChangedBCB);
PENDING_CALLBACK(diaRenameProfileItemECB);
PENDING_CALLBACK(diaProfileNameFCB);
PENDING_CALLBACK(diaLastUsedProfNameChangedBCB);
PENDING_CALLBACK(diaFilterProfileItemsBCB);
PENDING_CALLBACK(diaFilterProfileItemsActivBCB);
PENDING_CALLBACK(diaPrfTreeRowSelectedCB);
PENDING_CALLBACK(diaPrfTreeACB);
PENDING_CALLBACK(diaPrfTreeOpenNodeCB);
PENDING_CALLBACK(diaPrfSetAllProfilesVisibilityCB);
PENDING_CALLBACK(diaPrfSetDetailsVisibilityCB);
PENDING_CALLBACK(diaProfileCrossSectionNumberChangedBCB);
PENDING_CALLBACK(diaAddProfileCrossSectionBCB);
PENDING_CALLBACK(diaProfileCrossSectionCoordinateChangedBCB);
PENDING_CALLBACK(diaDeleteProfileCrossSectionBCB);
PENDING_CALLBACK(diaProfileTypeChangedBCB);
PENDING_CALLBACK(diaProfileSubTypeChangedBCB);
PENDING_CALLBACK(diaProfilePrefixChangedBCB);
PENDING_CALLBACK(diaEquivalentTypeChangedBCB);
PENDING_CALLBACK(diaPrfStandardValueTableCB);
PENDING_CALLBACK(diaPrfStandardValueTableECB);
PENDING_CALLBACK(diaPrfFormatUnitColumnCellFCB);
PENDING_CALLBACK(diaPrfUseIndustryStdValuesCB);
PENDING_CALLBACK(diaModifyProfilePropertiesBCB);
PENDING_CALLBACK(diaUpdateProfileItemBCB);
PENDING_CALLBACK(diaDisplayProfileExportDialogBCB);
PENDING_CALLBACK(diaDisplayProfileImportDialogBCB);
PENDING_CALLBACK(diaSaveProfileDbToFileBCB);
PENDING_CALLBACK(diaProfileConflictHandlingPopupCB);
PENDING_CALLBACK(diaProfileConflictHandlingCB);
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

// Bolt catalog files
PENDING_CALLBACK(scdb_ok_savedb);
PENDING_CALLBACK(scdb_ass_dialog_component_list_popup_cb);
PENDING_CALLBACK(scdb_dialog_component_list_popup_cb);

// Bolt assembly catalog dialog
PENDING_CALLBACK(scdb_select_diam_rbox_CB);
PENDING_CALLBACK(scdb_load_diam_optionmenu_CB);
PENDING_CALLBACK(scdb_update_add_distCB);
PENDING_CALLBACK(scdb_assfilterCB);
PENDING_CALLBACK(scdb_select_assCB);
PENDING_CALLBACK(scdb_asslistCB);
PENDING_CALLBACK(scdb_assdinCB);
PENDING_CALLBACK(scdb_insert_assCB);
PENDING_CALLBACK(scdb_update_assCB);
PENDING_CALLBACK(scdb_delete_assCB);
PENDING_CALLBACK(scdb_ass_screwdin_CB);
PENDING_CALLBACK(scdb_add_distCB);
PENDING_CALLBACK(scdb_ok_assCB);

// Bolt catalog dialog
PENDING_CALLBACK(scdb_screwfilterCB);
PENDING_CALLBACK(scdb_select_screwCB);
PENDING_CALLBACK(scdb_listCB);
PENDING_CALLBACK(scdb_screwnameCB);
PENDING_CALLBACK(scdb_insert_screwCB);
PENDING_CALLBACK(scdb_update_screwCB);
PENDING_CALLBACK(scdb_delete_screwCB);
PENDING_CALLBACK(scdb_sctypeCB);
PENDING_CALLBACK(scdb_ok_screwCB);

// Cross-section editor lifecycle
PENDING_CALLBACK(diaCreateNewCrossSectionSketchCB);
PENDING_CALLBACK(diaCreateNewCrossSectionSketch);
PENDING_CALLBACK(diaModifySketchedParametricCrossSection);

// Model browser dialog and callbacks
PENDING_CALLBACK(diaGetSelectedModelObjectCB);
PENDING_CALLBACK(diaModelBrowserACB);
PENDING_CALLBACK(diaModelBrowserECB);
PENDING_CALLBACK(diaModelBrowserOCB);
PENDING_CALLBACK(diaModelBrowserBCB);

// Material catalog callbacks and file selection
PENDING_CALLBACK(diaAddMaterialItemCB);
PENDING_CALLBACK(diaCopyMaterialItemCB);
PENDING_CALLBACK(diaDeleteMaterialItemCB);
PENDING_CALLBACK(diaExportMaterialItemCB);
PENDING_CALLBACK(diaRenameMaterialItemECB);
PENDING_CALLBACK(diaMaterialOkACB);
PENDING_CALLBACK(diaRenameMaterialItemEditECB);
PENDING_CALLBACK(diaFilterMaterialItemsBCB);
PENDING_CALLBACK(diaFilterMaterialItemsActivBCB);
PENDING_CALLBACK(diaSetAliasNamesVisibilityCB);
PENDING_CALLBACK(diaTextFieldValueChangedCB);
PENDING_CALLBACK(diaChangeActiveDesignCodeCB);
PENDING_CALLBACK(diaFormatValueColumnCellFCB);
PENDING_CALLBACK(diaModifyMaterialPropertiesBCB);
PENDING_CALLBACK(diaUpdateMaterialItemBCB);
PENDING_CALLBACK(diaMaterialOkBCB);
PENDING_CALLBACK(diaDisplayExportDialogBCB);
PENDING_CALLBACK(diaDisplayImportDialogBCB);
PENDING_CALLBACK(diaSaveMaterialDbToFileBCB);
PENDING_CALLBACK(diaMaterialReplaceBCB);
PENDING_CALLBACK(diaMaterialMergeBCB);
PENDING_CALLBACK(diaMaterialLeaveBCB);
PENDING_CALLBACK(diaMaterialPropertyDefinitionSCB);
PENDING_CALLBACK(diaMaterialPropertyDefinitionFCB);
PENDING_CALLBACK(diaAddPropertyDefinitionBCB);
PENDING_CALLBACK(diaPrfFormatValueColumnCellFCB);
PENDING_CALLBACK(diaProfilePropertyDefinitionSCB);
PENDING_CALLBACK(diaProfilePropertyDefinitionFCB);
PENDING_CALLBACK(diaAddProfilePropertyDefinitionBCB);
bool diaProfileIsCrossSectionEditOpen() { return pendingCall("diaProfileIsCrossSectionEditOpen"), false; }
int diaProfileCrossSectionView() { return pendingCall("diaProfileCrossSectionView"), 0; }
bool edobIsCrossSectionEditorActive() { return pendingCall("edobIsCrossSectionEditorActive"), false; }
bool edobIsEditorViewName(const char*) { return pendingCall("edobIsEditorViewName"), false; }
bool edobCloseCrossSectionEditor() { return pendingCall("edobCloseCrossSectionEditor"), true; }
void edobReleaseCurrentSketch() { pendingCall("edobReleaseCurrentSketch"); }
bool edobSetCurrentSketch(std::unique_ptr<coSketch_c>) { return pendingCall("edobSetCurrentSketch"), true; }
int diaProfileCloseCrossSectionEdit() { return pendingCall("diaProfileCloseCrossSectionEdit"), 0; }
bool diaCatalogFileActionForKind2(catalogs::ProfileManager_i*, int) { return pendingCall("diaCatalogFileActionForKind2"), true; }
bool catalogRefreshComponentCatalog() { return pendingCall("catalogRefreshComponentCatalog"), true; }
bool catalogImportComponentFile(const std::string&, const std::string&, bool, bool&) {
    return pendingCall("catalogImportComponentFile"), false;
}
bool edobDeleteCrossSectionSketch(const std::string&) { return pendingCall("edobDeleteCrossSectionSketch"), false; }
int catalogEditSelectedCustomComponent(const char*) { return pendingCall("catalogEditSelectedCustomComponent"), 0; }
int catalogShowExportDialog(const char*) { return pendingCall("catalogShowExportDialog"), 0; }
int catalogShowImportDialog(const char*) { return pendingCall("catalogShowImportDialog"), 0; }
int diaShowProfileManager(const char*) { return pendingCall("diaShowProfileManager"), 0; }
int diaShowModifyProfileCrossSectionDialog(const char*) { return pendingCall("diaShowModifyProfileCrossSectionDialog"), 0; }
int diaShowProfileEditorStartDialog() { return pendingCall("diaShowProfileEditorStartDialog"), 0; }
int diaShowMaterialManager(const char*) { return pendingCall("diaShowMaterialManager"), 0; }
void scdb_display_screw_dialog(const char*) { pendingCall("scdb_display_screw_dialog"); }
void scdb_display_ass_dialog(const char*) { pendingCall("scdb_display_ass_dialog"); }
int bolt_catalog_export() { return pendingCall("bolt_catalog_export"), 0; }
int bolt_catalog_import() { return pendingCall("bolt_catalog_import"), 0; }
int diaShowModelBrowserForView(const char*) { return pendingCall("diaShowModelBrowserForView"), 0; }
bool edobToggleConnectionPositioningPlanes() { return pendingCall("edobToggleConnectionPositioningPlanes"), false; }
bool edobTogglePartPositioningPlanes() { return pendingCall("edobTogglePartPositioningPlanes"), false; }
void crossSectionEditorModelClosed() { pendingCall("crossSectionEditorModelClosed"); }
void diaProfileCatalogCacheRelease() { pendingCall("diaProfileCatalogCacheRelease"); }
void diaProfileDialogRelease() { pendingCall("diaProfileDialogRelease"); }
bool edobConnectionPositionLinesShown() { return pendingCall("edobConnectionPositionLinesShown"), false; }
bool edobPartPositionLinesShown() { return pendingCall("edobPartPositionLinesShown"), false; }
