/*
 * Decides which analysis commands can be used and hands the toolkit one flag per action name. The
 * flags are worked out afresh on each call from two options, the current analysis model and its
 * state. Only whether a building model is open is remembered between calls, since callers tell it
 * through the reason. Code that changes analysis data therefore makes its change first and then
 * calls the update with 2, as the freezing of results does here.
 */
#include "analysis/manager/action_states.h"

#include <string_view>
#include <utility>

#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/model.h"

int acmdAnalysisUpdateActionStates(int reason) {
    static bool isModelOpen = false;
    // Other reasons, such as 2, leave the remembered value alone, so a change in analysis can't
    // make a closed building model count as open.
    if (reason == 0 || reason == 1) isModelOpen = reason;

    optOptions_c& options = optOptions_c::Get();
    const bool isOffered = !options.GetBool("QZ_DISABLE_ANALYSIS_AND_DESIGN"), isOpen = isModelOpen && isOffered;
    const bool hasCis = !options.GetBool("QZ_DISABLE_CIS2");
    // With analysis switched off by the option no model is fetched, so the flags that rest on one
    // are false as well.
    analysis::AnalysisModel_i* const model = isOffered ? analysisGetCurrentModel() : nullptr;
    const int method = model ? model->GetCreationMethod() : 0;
    const bool canBeActive = isOpen && analysisGetReportedModel();  // the only one becomes so when it is asked for
    const bool isActive = isOpen && model, takesSelected = isOpen && (method == 3 || method == 4 || method == 11);
    // A model that doesn't track its status counts as having results; only one that does is asked
    // for them.
    const bool hasResults = isActive && (!model->TracksStatus() || model->HasResults());
    const bool isFrozen = isActive && model->GetResultsFrozen();
    constexpr int optimisable = 5;
    int status = 4;
    // The status is asked of an active model that tracks it, and nobody else. It starts at 4,
    // which isn't the value wanted, and the call must succeed as well as give 5.
    const bool canOptimise = isActive && model->TracksStatus() && model->GetOptimisationStatus(status) && status == optimisable;
    const bool canOptimiseService = canOptimise && model->MayOptimiseSLS(1);
    // analysisOptimiseModel() checks this besides the tick in the dialog, so it has to follow the
    // state of the action.
    analysisSetOptimiseSLSAvailable(canOptimiseService);

    // Flags given as model alone don't need the building model to be reported open, and the last
    // one looks only at unsaved changes.
    const std::pair<const char*, bool> actions[] = {
        {"NewAnalysisModel", isOpen},
        {"ImportAnalysisModel", isOpen && analysisEnginesSupportImport()},
        {"DisplayAnalysisModelsDialog", isOpen},
        {"DisplayAnalysisResultConfigurationDialog", isOpen},
        {"AddNewAnalysisMember", takesSelected},
        {"RemoveAnalysisMember", takesSelected},
        {"SelectAnalysisMembers", isActive},
        {"AnalysisModelProperties", canBeActive},
        {"CopyAnalysisModel", isActive},
        {"DeleteAnalysisModel", isActive},
        {"LoadCombinations", canBeActive},
        {"DrawAnalysisModel", isActive},
        {"RunAnalysis", canBeActive},
        {"CreateRunModel", isActive},
        {"OptimiseAll", canOptimise},
        {"OptimiseSelected", canOptimise},
        {"acmdAnalysisSetOptimiseSLSCB", canOptimiseService},
        {"DisplayAnalysisResults", canBeActive},
        {"DisplayAnalysisResultsForSelected", canBeActive},
        {"HideAnalysisResults", isActive},
        {"DisplayAnalysisMemberResultsBendingY", hasResults},
        {"DisplayAnalysisMemberResultsBendingZ", hasResults},
        {"DisplayAnalysisMemberResultsTorsion", hasResults},
        {"DisplayAnalysisMemberResultsStress", hasResults},
        {"DisplayAnalysisMemberResultsShearZ", hasResults},
        {"DisplayAnalysisMemberResultsShearY", hasResults},
        {"DisplayAnalysisMemberResultsAxial", hasResults},
        {"GetAnalysisResults", hasResults},
        {"GetAnalysisResultsForSelected", hasResults},
        {"FreezeAnalysisResults", hasResults && !isFrozen},
        {"UnFreezeAnalysisResults", isFrozen},
        {"AnalysisResetParts", model},
        {"CreateAnalysisNode", model},
        {"CreateAnalysisNodeLink", model},
        {"MergeNodesToNode", model},
        {"DisplayWarnings", model && model->GetWarningCount() > 0},
        {"ADExportCIS2", isActive && hasCis},
        {"ADExportIFC", isActive},
        {"ADImportCIS2", isActive && hasCis},
        {"ADImportIFC", isActive},
        {"ADImportCIS2ForSelected", isActive && hasCis},
        {"ADImportIFCForSelected", isActive},
        {"AnalysisModelParts", isActive},
        {"AnalysisRules", isActive},
        {"AnalysisConnections", isActive},
        {"AnalysisMergedNodes", isActive},
        {"RenumberGADrawings", !models().HasUnsavedChanges()},
    };
    for (const auto& [action, isEnabled] : actions) kit_dam_setactionenabled(action, isEnabled);
    return 1;
}

int analysisFreezeResults(const char* state) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const std::string_view wanted = state ? state : "";
    // Null becomes empty text above, so it is refused here like other words, before anything has
    // changed.
    if (!model || (wanted != "on" && wanted != "off")) return 0;
    model->SetResultsFrozen(wanted == "on");
    model->Commit();
    models().CommitChanges();
    // Comes after both commits and reads the frozen state back from the model, which swaps the two
    // freeze actions.
    return acmdAnalysisUpdateActionStates(2);
}

int analysisResultConfiguration() { return 0; }
