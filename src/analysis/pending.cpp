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
int analysisCreateNode(const Vector_c&) { return pendingCall("analysisCreateNode"), 0; }
int analysisCreateNodeLink(const Vector_c&, const Vector_c&) { return pendingCall("analysisCreateNodeLink"), 0; }
int analysisMergeNodesToNode(const Vector_c&) { return pendingCall("analysisMergeNodesToNode"), 0; }
void analysisSetConnectivityPart(int) { pendingCall("analysisSetConnectivityPart"); }

// Analysis optimisation results dialog
PENDING_CALLBACK(diaAnalysisOptimisationResultsTableCb);
PENDING_CALLBACK(diaAnalysisOptimisationPCB);
PENDING_CALLBACK(diaAnalysisOptimisationGroupingCB);

// Design parameters of analysis parts
PENDING_CALLBACK(diaMemberDesignParamTableCb);
PENDING_CALLBACK(diaMemberDesignParamTableActivateCb);
PENDING_CALLBACK(diaMemberDesignParamDefaultCb);
PENDING_CALLBACK(diaMemberDesignParamValueFormatCb);
PENDING_CALLBACK(diaMemberDesignParamValueCb);

// Design parameter value dialog and design-code factor tables
PENDING_CALLBACK(diaVamDesignParameterFormatCb);
PENDING_CALLBACK(diaVamDesignParameterOKPCB);
PENDING_CALLBACK(diaDesignCodeTableCb);
PENDING_CALLBACK(diaDesignCodeTableActivateCb);
PENDING_CALLBACK(diaDesignCodeValueFormatCb);

// Analysis part dialog fields and rules
PENDING_CALLBACK(diaPartAnalysisTabSpringValueFormatCB);
PENDING_CALLBACK(diaCompositeBeamCB);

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
bool analysisGetGeometryDefaults(GeometryDefaults_s&) { return pendingCall("analysisGetGeometryDefaults"), false; }
int diaLoadAnalysisDesignAttributes(const dia_attr_dialog_t&, const char*, const char*) {
    return pendingCall("diaLoadAnalysisDesignAttributes"), 0;
}
int diaSaveAnalysisDesignAttributes(const char*, const char*) { return pendingCall("diaSaveAnalysisDesignAttributes"), 0; }
int analysisConnectParts(const char*) { return pendingCall("analysisConnectParts"), 0; }
int analysisDisconnectParts(const char*) { return pendingCall("analysisDisconnectParts"), 0; }
int analysisShowConnectivity(const char*) { return pendingCall("analysisShowConnectivity"), 0; }
int analysisImport(const char*, const char*, int) { return pendingCall("analysisImport"), 0; }
void analysisExportModel(const char*, const char*) { pendingCall("analysisExportModel"); }
int vamOptimisationSetResultValue(int) { return pendingCall("vamOptimisationSetResultValue"), 1; }
int vamOptimisationAddResult(int, const std::string&) { return pendingCall("vamOptimisationAddResult"), 0; }
int vamOptimisationShowCollected(const Ids_t&, const std::vector<std::string>&) { return pendingCall("vamOptimisationShowCollected"), 0; }
int vamOptimisationShowResults(const Ids_t&, const std::vector<std::string>&, const std::vector<std::string>&) {
    return pendingCall("vamOptimisationShowResults"), 0;
}
bool lcGetDesignCodeDefaults(const std::string&, std::vector<double>&) { return pendingCall("lcGetDesignCodeDefaults"), false; }
