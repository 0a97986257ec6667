#include "analysis/design/optimisation_results.h"
#include "analysis/dialogs/load_combination_defaults.h"
#include "analysis/dialogs/load_modelling.h"
#include "analysis/dialogs/part_defaults.h"
#include "analysis/dialogs/part_dialog.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/node_commands.h"
#include "base/kit/callback.h"
#include "fundora/pending_call.h"
void analysisShowResults(bool) { pendingCall("analysisShowResults"); }
bool diaApplyLoadModellingSettings() { return pendingCall("diaApplyLoadModellingSettings"), true; }
int anaGetObjectAnalysisValue(int) { return pendingCall("anaGetObjectAnalysisValue"), 0; }
bool anaGetObjectUtilityRatio(int, double&) { return pendingCall("anaGetObjectUtilityRatio"), false; }
int analysisShowListNode(const char*) { return pendingCall("analysisShowListNode"), 1; }
int analysisCreateNode(const Vector_c&) { return pendingCall("analysisCreateNode"), 0; }
int analysisCreateNodeLink(const Vector_c&, const Vector_c&) { return pendingCall("analysisCreateNodeLink"), 0; }
int analysisMergeNodesToNode(const Vector_c&) { return pendingCall("analysisMergeNodesToNode"), 0; }
void analysisSetConnectivityPart(int) { pendingCall("analysisSetConnectivityPart"); }

// Analysis commands
PENDING_CALLBACK(cmdDisplayAnalysisResultView);
PENDING_CALLBACK(diaAnalysisModelsTableActivateCb);
PENDING_CALLBACK(diaAnalysisModelsActionCB);

// Active analysis model and the analysis models dialog
PENDING_CALLBACK(diaAnalysisModelsTableCB);
PENDING_CALLBACK(diaAnalysisModelsVCB);

// Running an analysis and the models dialog's commands
PENDING_CALLBACK(diaAnalysisModelsCB);

// Analysis optimisation results dialog
PENDING_CALLBACK(diaAnalysisOptimisationResultsTableCb);
PENDING_CALLBACK(diaAnalysisOptimisationPCB);
PENDING_CALLBACK(diaAnalysisOptimisationGroupingCB);

// Analysis model toolbar selectors
PENDING_CALLBACK(diaApplySelectedViewMethodCB);
PENDING_CALLBACK(diaApplySelectedLoadGroupCB);
PENDING_CALLBACK(diaApplySelectedLoadCombinationCB);
PENDING_CALLBACK(diaApplySelectedResultTypeCB);

// Design parameters of analysis parts
PENDING_CALLBACK(diaMemberDesignParamTableCb);
PENDING_CALLBACK(diaMemberDesignParamTableActivateCb);
PENDING_CALLBACK(diaMemberDesignParamDefaultCb);
PENDING_CALLBACK(diaMemberDesignParamValueFormatCb);
PENDING_CALLBACK(diaMemberDesignParamValueCb);

// Analysis model status dialog
PENDING_CALLBACK(diaAnalysisModelStatusCB);

// Design parameter value dialog and design-code factor tables
PENDING_CALLBACK(diaVamDesignParameterFormatCb);
PENDING_CALLBACK(diaVamDesignParameterOKPCB);
PENDING_CALLBACK(diaDesignCodeTableCb);
PENDING_CALLBACK(diaDesignCodeTableActivateCb);
PENDING_CALLBACK(diaDesignCodeValueFormatCb);

// Analysis model attributes dialog
PENDING_CALLBACK(diaCombinationMethodCB);
PENDING_CALLBACK(diaSpectrumTypeCB);
PENDING_CALLBACK(diaBrowseAnalysisModelFileBCB);
PENDING_CALLBACK(diaAnalysisCreationMethodCB);
PENDING_CALLBACK(diaAnalysisEngineCB);
PENDING_CALLBACK(diaAnalysisModelMoreBCB);
PENDING_CALLBACK(diaADModelMergeVCB);
PENDING_CALLBACK(diaSeismicTypeCB);
PENDING_CALLBACK(diaDisplayDampingDialogBCB);
PENDING_CALLBACK(diaSeismicMassCB);
PENDING_CALLBACK(diaSeismicMassTableCB);
PENDING_CALLBACK(diaModalAnalysisMassCB);
PENDING_CALLBACK(diaModalAnalysisMassTableCB);
PENDING_CALLBACK(diaSteelDesignCodeOptionCB);

// Analysis part dialog fields and rules
PENDING_CALLBACK(diaPartAnalysisTypeVCB);
PENDING_CALLBACK(diaAnalysisPartVCB);
PENDING_CALLBACK(diaRestraintCombinationCB);
PENDING_CALLBACK(diaSupportConditionCB);
PENDING_CALLBACK(diaAnalysisPartCB);
PENDING_CALLBACK(diaRestraintTypeCB);
PENDING_CALLBACK(diaPartAnalysisTabSpringValueFormatCB);
PENDING_CALLBACK(diaCompositeBeamCB);
PENDING_CALLBACK(diaPartAnalysisOffsetTypeVCB);

// Analysis model dialog
PENDING_CALLBACK(diaAnalysisModelVCB);
PENDING_CALLBACK(diaAnalysisModelCB);

// Analysis connectivity dialog
PENDING_CALLBACK(diaAnalysisConnectivitySCB);
PENDING_CALLBACK(diaAnalysisConnectivityCB);

// Analysis model rules dialog and rule files
PENDING_CALLBACK(diaAnalysisModelRulesDisplayDialog);
PENDING_CALLBACK(diaAnalysisModelRulesSCB);
PENDING_CALLBACK(diaAnalysisModelRulesCB);

// Analysis node dialogs
PENDING_CALLBACK(diaAnalysisNodeVCB);
PENDING_CALLBACK(diaAnalysisNodeLinkVCB);
PENDING_CALLBACK(diaAnalysisBarNodeVCB);
PENDING_CALLBACK(diaAnalysisAreaNodeVCB);
PENDING_CALLBACK(diaAnalysisAreaEdgeVCB);
PENDING_CALLBACK(diaEdgeRestraintCombinationCB);

// Analysis part connections dialog
PENDING_CALLBACK(diaAnalysisPartConnectivitySCB);
PENDING_CALLBACK(diaAnalysisPartConnectivityStatusFormatCb);
PENDING_CALLBACK(diaAnalysisPartConnectivityLinkageFormatCb);
PENDING_CALLBACK(diaAnalysisPartConnectivityCB);

// Analysis merged nodes dialog
PENDING_CALLBACK(diaAnalysisMergedNodesSCB);
PENDING_CALLBACK(diaAnalysisMergedNodesCB);

// Others
PENDING_CALLBACK(diaAnalysisConnectivityVCB);
int analysisHideCurrentResults() { return pendingCall("analysisHideCurrentResults"), 1; }
void analysisOnModelClosed() { pendingCall("analysisOnModelClosed"); }
bool analysisOnModelChanged(int) { return pendingCall("analysisOnModelChanged"), true; }
bool analysisAutoRefreshEnabled() { return pendingCall("analysisAutoRefreshEnabled"), false; }
void analysisOnObjectCountChanged(int, int) { pendingCall("analysisOnObjectCountChanged"); }
void analysisOnSecondListCountChanged(int, int) { pendingCall("analysisOnSecondListCountChanged"); }
void analysisOnWarningCountChanged(int, int) { pendingCall("analysisOnWarningCountChanged"); }
Ids_t analysisListDisplayedModels() { return pendingCall("analysisListDisplayedModels"), Ids_t(); }
bool analysisIsModelDisplayed(int) { return pendingCall("analysisIsModelDisplayed"), false; }
void analysisSetModelDisplayed(int, bool) { pendingCall("analysisSetModelDisplayed"); }
bool analysisGetGeometryDefaults(GeometryDefaults_s&) { return pendingCall("analysisGetGeometryDefaults"), false; }
int acmdAnalysisUpdateActionStates(int) { return pendingCall("acmdAnalysisUpdateActionStates"), 1; }
int diaAnalysisPartSyncFromRecord(const char*) { return pendingCall("diaAnalysisPartSyncFromRecord"), 0; }
int diaAnalysisPartSyncFromDialog(const char*) { return pendingCall("diaAnalysisPartSyncFromDialog"), 0; }
void diaAnalysisPartRefreshDialog(const dia_attr_dialog_t&) { pendingCall("diaAnalysisPartRefreshDialog"); }
int diaLoadAnalysisDesignAttributes(const dia_attr_dialog_t&, const char*, const char*) {
    return pendingCall("diaLoadAnalysisDesignAttributes"), 0;
}
int diaSaveAnalysisDesignAttributes(const char*, const char*) { return pendingCall("diaSaveAnalysisDesignAttributes"), 0; }
bool adPartApplyDefaults(int, bool) { return pendingCall("adPartApplyDefaults"), false; }
int analysisShowPartProperties(const char*) { return pendingCall("analysisShowPartProperties"), 0; }
int analysisConnectParts(const char*) { return pendingCall("analysisConnectParts"), 0; }
int analysisDisconnectParts(const char*) { return pendingCall("analysisDisconnectParts"), 0; }
int analysisShowConnectivity(const char*) { return pendingCall("analysisShowConnectivity"), 0; }
int analysisRecreateParts(const char*) { return pendingCall("analysisRecreateParts"), 0; }
int analysisModifyModel(const char*) { return pendingCall("analysisModifyModel"), 0; }
int analysisOptimiseModel(const char*) { return pendingCall("analysisOptimiseModel"), 0; }
int analysisImport(const char*, const char*, int) { return pendingCall("analysisImport"), 0; }
int analysisGeometryDumpCompare(const char*) { return pendingCall("analysisGeometryDumpCompare"), 0; }
int analysisWriteGeometryDump() { return pendingCall("analysisWriteGeometryDump"), 0; }
int analysisWriteModelDbDump() { return pendingCall("analysisWriteModelDbDump"), 0; }
int analysisSetEngine(const char*) { return pendingCall("analysisSetEngine"), 0; }
int analysisSetDesignCodes(const char*, const char*, const char*) { return pendingCall("analysisSetDesignCodes"), 0; }
int anaRunAllAnalysisModels(const char*, const char*, const char*, const char*, const char*) {
    return pendingCall("anaRunAllAnalysisModels"), 0;
}
int anaCloseAndCopyLog(const char*) { return pendingCall("anaCloseAndCopyLog"), 0; }
void analysisShowModelsDialog(const char*) { pendingCall("analysisShowModelsDialog"); }
int diaAnalysisModelsCB(const char*, const char*, int, const char*) { return pendingCall("diaAnalysisModelsCB"), 0; }
int analysisResultViewCommand(const char*) { return pendingCall("analysisResultViewCommand"), 0; }
int analysisResultConfiguration() { return pendingCall("analysisResultConfiguration"), 0; }
int analysisFreezeResults(const char*) { return pendingCall("analysisFreezeResults"), 0; }
void analysisExportModel(const char*, const char*) { pendingCall("analysisExportModel"); }
bool adPartShowStoredValues(const char*) { return pendingCall("adPartShowStoredValues"), false; }
int vamOptimisationSetResultValue(int) { return pendingCall("vamOptimisationSetResultValue"), 1; }
int vamOptimisationAddResult(int, const std::string&) { return pendingCall("vamOptimisationAddResult"), 0; }
int vamOptimisationShowCollected(const Ids_t&, const std::vector<std::string>&) { return pendingCall("vamOptimisationShowCollected"), 0; }
int vamOptimisationShowResults(const Ids_t&, const std::vector<std::string>&, const std::vector<std::string>&) {
    return pendingCall("vamOptimisationShowResults"), 0;
}
void analysisRedrawDisplayedModels() { pendingCall("analysisRedrawDisplayedModels"); }
bool lcGetDesignCodeDefaults(const std::string&, std::vector<double>&) { return pendingCall("lcGetDesignCodeDefaults"), false; }
