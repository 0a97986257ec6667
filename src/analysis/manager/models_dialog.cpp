/*
 * Turns the action strings of the models dialog into work on the analysis models. An action comes
 * in through diaAnalysisModelsCB, which fetches the current model, hands both to act and then
 * updates the action states, whether or not anything was done. isAutorun and isAutorefresh are
 * written into their fields when the dialog opens and read back from them later. While it is
 * shown, a closer is registered with the model library, which the close action takes out again.
 */
#include "analysis/manager/models_dialog.h"

#include <string_view>

#include "analysis/attributes/model_attributes_dialogs.h"
#include "analysis/design/analysis_toolbar.h"
#include "analysis/design/model_status_dialog.h"
#include "analysis/dialogs/selection_sync.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/analysis_run.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/frame/status_bar.h"
#include "fundora/cancel.h"
#include "view/selection/selection_table.h"

namespace {

constexpr char closer[] = "AnalysisModelsDialog", autorun[] = "checkbutton_autorun", autorefresh[] = "checkbutton_autorefresh";

int isAutorun = 1, isAutorefresh = 1;  // the check boxes, also while the dialog is closed

// diaAnalysisModelsVCB passes over this check box, so its value is fetched at a run and at
// closing. Without the dialog the scope is false and the last value stays.
void readAutorun() {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    if (scope) diaReadFieldIfExists(autorun, &isAutorun);
}

void removeModel(analysis::AnalysisModel_i& model) {
    if (analysisAsk("albl_Are_you_sure_you_want_to_delete_analysis_model", {"albl_Yes", "albl_No"}) != 1) return;
    const int id = model.GetId();
    analysisDeactivateModel();  // with all its windows
    selt_unselect_all();
    analysis::Analysis_i::Get()->GetModelSet()->Delete(id);
    // No row is taken out here. If one still stands for the deleted model,
    // analysisModelsTableFollowModel, which listens to commits, finds that the rows and the model
    // set differ and fills the table anew.
    models().CommitChanges();
}

void copyModel(analysis::AnalysisModel_i& model) {
    const int copy = analysis::Analysis_i::Get()->GetModelSet()->Copy(model.GetId());
    if (!copy) return analysisWarn("albl_AnalysisModelCopyFailed");
    models().CommitChanges();
    // The commit may already have filled the table with the copy in it; a second row is not
    // inserted for an id that has one.
    analysisModelsTableAddRow(copy);
}

// Without a model nothing is computed, but the last call still refreshes the status dialog. As it
// rechecks the results, the label given there is not read.
void compute(analysis::AnalysisModel_i* model, bool all) {
    if (model) {
        if (all) diaDeleteKitDialog("co_warning_message");
        model->Refresh();
        all ? model->Rebuild() : model->Update();
        models().CommitChanges();
        vamToolbarRefresh();
    }
    analysisModelsTableRefreshRow(model, true, "albl_Status_unknown");
}

void selectObjects(analysis::AnalysisModel_i* model) {
    if (model) {
        // Put back to what it was, not simply switched on, so that a caller who had already
        // switched it off keeps that.
        const bool before = adSetSelectionSynchronised(false);
        selt_unselect_all();
        adSelectObjectIds(model->GetParts());
        adSelectObjectIds(model->GetLoads());
        adSetSelectionSynchronised(before);
    }
    diaSetSelectedCountStatus(0);
}

void updateDrawing(analysis::AnalysisModel_i& model) {
    analysisStartLog();
    cncl_display_cancel_dialog(1000, "albl_AnalysisProgressModel", {}, {}, "albl_AnalysisProgressModel");
    model.Refresh();
    model.Update();
    model.PrepareDrawing(1);
    models().CommitChanges();
    analysisDrawModel();
    cncl_delete_cancel_dialog();
}

void close() {
    readAutorun();
    analysisRefreshDisplay();
    if (analysisDeactivateModel()) msgShowInfo("info", "analysis_model_rests");
    vamStatusDialogClose();
    models().UnregisterDialogCloser(closer);
}

// The test for a missing model splits the chain: actions above it must cope with null, those below
// dereference the model freely. A new action that needs one belongs below. Names are compared
// exactly, with "Add", "Remove" and "Details" in capitals, and an unknown one does nothing.
void act(std::string_view action, analysis::AnalysisModel_i* model) {
    int shown = 0;
    if (action == "new" || action == "new_import") {
        analysisRegisterModelCallbacks();
        analysisModelAttributesOpen(std::string(action).c_str());
    } else if (action == "attributes") {
        analysisModelAttributesOpen("edit");
    } else if (action == "fetchresults" || action == "fetchresultssel") {
        analysisFetchResults(action == "fetchresultssel");
    } else if (action == "update" || action == "rebuild") {
        compute(model, action == "rebuild");
    } else if (action == "close") {
        close();
    } else if (action == "selectobjects" || action == "selectobjects_draw") {
        selectObjects(model);
        if (action == "selectobjects_draw") analysisDrawModel();
    } else if (action == "Add" || action == "Remove") {
        analysisModifyModel(std::string(action).c_str());
    } else if (!model) {
        return;
    } else if (action == "delete") {
        removeModel(*model);
    } else if (action == "copy") {
        copyModel(*model);
    } else if (action == "import") {
        analysisImportChosenFile(nullptr, 0);
    } else if (action == "run") {
        readAutorun();
        analysisRun();
    } else if (action == "Details") {
        analysisModelsTableRefreshRow(model, true, "albl_Status_unknown");
        vamStatusDialogShow();
    } else if (action == "viewresults" || action == "viewresultsforselected") {
        if (!model->ViewResults(shown)) analysisReportNoResults();
        // shown starts at 0, so this second step follows only when ViewResults has set it.
        if (shown && action == "viewresultsforselected") model->ViewResultsForSelected();
    } else if (action == "displaywarnings") {
        qzShowLinesInListDialog(model->GetWarnings());
    } else if (action == "draw") {
        analysisDrawModel();
    } else if (action == "update_draw") {
        updateDrawing(*model);
    } else if (action == "hideresults") {
        model->HideResults(shown);
    }
}

int diaAnalysisModelsVCB(const char* dialog, const char* field) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope || !field || std::string_view(field) != autorefresh) return 0;
    diaReadFieldIfExists(autorefresh, &isAutorefresh);
    // Ticking the box brings the current model up to date at once; clearing it is merely
    // remembered.
    if (isAutorefresh) diaAnalysisModelsCB(dialog, field, 0, "update");
    return 0;
}

}  // namespace

DA_CALLBACK(diaAnalysisModelsCB);
DA_CALLBACK(diaAnalysisModelsVCB);

bool analysisAutoRefreshEnabled() { return isAutorefresh != 0; }
bool analysisAutorunEnabled() { return isAutorun != 0; }

int diaAnalysisModelsCB(const char*, const char*, int, const char* action) {
    // Must come before the current model is fetched below, so that a model activated here is the
    // one that act receives.
    if (action && (std::string_view(action) == "run" || std::string_view(action) == "attributes")) analysisActivateOnlyModel();
    act(action ? action : "", analysisGetCurrentModel());
    acmdAnalysisUpdateActionStates(2);
    return 0;
}

void analysisShowModelsDialog(const char*) {
    if (diaIsDialogDisplayed(std::string(analysisModelsDialog))) {
        diaRaiseKitDialog(analysisModelsDialog);
        return;
    }
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowKitDialog(analysisModelsDialog, analysisModelsDialog, nullptr);
    // Reset before the result is looked at, so that the setting does not stay on when the dialog
    // could not be shown.
    diaSetMinMaxButtons(0);
    if (!isShown) return;
    analysisFillModelsTable();
    analysisUpdateModelsDialogEnables();
    acmdAnalysisUpdateActionStates(2);
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    diaSetFieldValue(autorun, &isAutorun);
    diaSetFieldValue(autorefresh, &isAutorefresh);
    models().RegisterDialogCloser(closer, [] { analysisCloseModelsDialog(); });
}

bool analysisCloseModelsDialog() {
    if (diaIsDialogDisplayed(std::string(analysisModelsDialog))) diaDeleteKitDialog(analysisModelsDialog);
    // Not tied to the test above: "Details" can open the status dialog while the models dialog is
    // closed.
    vamStatusDialogClose();
    return true;
}
