#include "base/kit/callback.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/positioning_planes.h"
#include "catalogs/sketch/sketch_editor.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/objects/co_objects.h"
#include "fundora/pending_call.h"

bool edobSketchToolbarCommand(const char*) { return pendingCall("edobSketchToolbarCommand"), true; }
void edobShowSketchParameterTable() { pendingCall("edobShowSketchParameterTable"); }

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

bool diaProfileIsCrossSectionEditOpen() { return pendingCall("diaProfileIsCrossSectionEditOpen"), false; }
int diaProfileCrossSectionView() { return pendingCall("diaProfileCrossSectionView"), 0; }
bool edobIsCrossSectionEditorActive() { return pendingCall("edobIsCrossSectionEditorActive"), false; }
bool edobIsEditorViewName(const char*) { return pendingCall("edobIsEditorViewName"), false; }
bool edobCloseCrossSectionEditor() { return pendingCall("edobCloseCrossSectionEditor"), true; }
void edobReleaseCurrentSketch() { pendingCall("edobReleaseCurrentSketch"); }
bool edobSetCurrentSketch(std::unique_ptr<coSketch_c>) { return pendingCall("edobSetCurrentSketch"), true; }
int diaProfileCloseCrossSectionEdit() { return pendingCall("diaProfileCloseCrossSectionEdit"), 0; }
bool edobDeleteCrossSectionSketch(const std::string&) { return pendingCall("edobDeleteCrossSectionSketch"), false; }
int diaShowModifyProfileCrossSectionDialog(const char*) { return pendingCall("diaShowModifyProfileCrossSectionDialog"), 0; }
int diaShowProfileEditorStartDialog() { return pendingCall("diaShowProfileEditorStartDialog"), 0; }
int diaShowModelBrowserForView(const char*) { return pendingCall("diaShowModelBrowserForView"), 0; }
bool edobToggleConnectionPositioningPlanes() { return pendingCall("edobToggleConnectionPositioningPlanes"), false; }
bool edobTogglePartPositioningPlanes() { return pendingCall("edobTogglePartPositioningPlanes"), false; }
void crossSectionEditorModelClosed() { pendingCall("crossSectionEditorModelClosed"); }
bool edobConnectionPositionLinesShown() { return pendingCall("edobConnectionPositionLinesShown"), false; }
bool edobPartPositionLinesShown() { return pendingCall("edobPartPositionLinesShown"), false; }
