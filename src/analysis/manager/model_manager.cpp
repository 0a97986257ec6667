/*
 * Holds which analysis model is active and keeps the views, toolbar, dialogs, tables and this
 * user's lock file in step with it. Activating first leaves the model before, then sets the new
 * id, shows it and at last takes the selection listener and the lock. Deactivating and deleting go
 * through the same leaving, which gives both back. Leaving looks up the model by the current id,
 * so it must run before that id is changed. The analysis library reports creation, change and
 * deletion of models to the callbacks here.
 */
#include "analysis/manager/model_manager.h"

#include <algorithm>
#include <utility>

#include "analysis/attributes/model_attributes.h"
#include "analysis/design/analysis_toolbar.h"
#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/part_dialog.h"
#include "analysis/dialogs/selection_sync.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_run.h"
#include "analysis/manager/lock_files.h"
#include "analysis/manager/model_display.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/models_table.h"
#include "analysis/manager/result_view.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/file.h"
#include "view/libio/draw_views.h"
#include "view/selection/selection_table.h"
#include "view/table/looking.h"
#include "view/world/current_world.h"

namespace {

// 0 for none. The id can outlive its model, so the model is looked up anew each time.
int current = 0;
std::string locked;  // the name under which this user is marked as working on it
Ids_t displayed;     // analysis models that the views draw
bool isUsed = false;

// Comes and goes with the active model, unless the user has it all the time: loads need no analysis model.
void showToolbar(bool isWanted) {
    constexpr char toolbar[] = "qz_model3_toolbar_loads_and_analysis";
    // True only while the toolbar is there because it was shown here. If the user already had it,
    // this stays false and leaving the model doesn't hide it.
    static bool isOurs = false;
    int isShown = 0;
    if (isWanted && (!diaGetCheckValue(toolbar, &isShown) || !isShown)) isOurs = true;
    if (!isWanted && !std::exchange(isOurs, false)) return;
    kit_dam_settoolbarvisible(toolbar, isWanted);
    diaSetCheckValue(toolbar, isWanted);
}

void setCurrentView(const char* representation, bool withToolbar) {
    const applLookingScope_c looking;
    if (const int view = wrld_get_current_world()) models().SetViewRepresentation(view, representation);
    showToolbar(withToolbar);
}

void showOnly(Ids_t models) {
    // Avoids a redraw of the views when nothing changes.
    if (displayed == models) return;
    displayed = std::move(models);
    io_redraw_model();
}

void showCurrent() {
    // Already the only one drawn: neither refreshed nor redrawn.
    if (displayed == Ids_t{current}) return;
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) {
        analysis::Analysis_i::Get()->WriteLog("Analysis model name: " + model->GetName());
        if (analysisAutoRefreshEnabled()) {
            // Before the views are drawn below, so that they show the refreshed state.
            model->Refresh();
            models().CommitChanges();
        }
    }
    showOnly({current});
}

void lock(const std::string& name) {  // none: no longer
    // The same name does nothing, so renewing a lock takes a call with an empty name first.
    if (name == locked) return;
    if (!locked.empty()) analysisRemoveLockFile(locked);
    locked = name;
    if (!locked.empty()) analysisCreateLockFile(locked);
}

// Closes what shows the active model, which may be gone already: by undo, or because another takes its place.
bool leaveCurrent(bool closesNewModel) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (model) {
        int hidden = 0;
        model->HideResults(hidden);
        analysisModelsTableRefreshRow(model, false, "albl_Status_unknown");
    }
    // Asks for the id and not the model, so that views and loads are cleaned up even when the
    // model itself is gone.
    if (current) {
        analysisCloseResultView();
        analysisRefreshDisplay();
        vamToolbarClearLoads();
    }
    lock("");
    analysis::Analysis_i::Get()->CloseLog();
    sel_remove_listener(adSynchroniseSelection);
    if (closesNewModel) diaCloseDialogByName("diaAnalysisModelAttributesNew");
    for (const char* dialog : {"diaAnalysisModelAttributesEdit", "analysis_model_rules_dialog", "analysis_model_dialog",
                               "analysis_part_connections_dialog", "analysis_merged_nodes_dialog"})
        diaCloseDialogByName(dialog);
    // False when the id was 0 or its model no longer exists.
    return model != nullptr;
}

}  // namespace

int analysisGetCurrentModelId() { return current; }

analysis::AnalysisModel_i* analysisGetCurrentModel() {
    analysis::ModelSet_i* const all = current ? analysis::Analysis_i::Get()->GetModelSet() : nullptr;
    return all ? all->Get(current) : nullptr;
}

analysis::AnalysisModel_i* analysisGetReportedModel() {
    analysis::ModelSet_i* const all = analysis::Analysis_i::Get()->GetModelSet();
    const Ids_t ids = all ? all->GetIds() : Ids_t();
    // With an active id its own model counts, even if that gives null. Otherwise exactly one model
    // must exist; with none or several the answer is null, because the current id is 0.
    return current || ids.size() != 1 ? analysisGetCurrentModel() : all->Get(ids.front());
}

bool analysisSetCurrentModelId(int id) {
    // First, as the calls below read the new id through analysisGetCurrentModel.
    current = id;
    if (id) {
        showCurrent();
        setCurrentView("wire_frame", true);
        if (!diaIsDialogDisplayed(analysisModelsDialog)) analysisShowModelsDialog(nullptr);
    } else {
        showOnly({});
        setCurrentView("rendered", false);
    }
    analysisModelsTableSelect(id);
    analysisUpdateModelsDialogEnables();
    diaReadCombinationsIntoTable(true);  // the dialog, if it is open, shows those of the current model
    adPartFollowActiveModel();
    return true;
}

int analysisActivateModel(int id) {
    // Compared before the current id is cleared below.
    const bool isOther = id != current;
    leaveCurrent(true);  // the views are drawn once, with the next one
    current = 0;
    analysisStartLog();
    analysisSetCurrentModelId(id);
    // An id without a model gets no engine, listener or lock.
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) {
        // Only on a change of model; activating the same one again doesn't reset it.
        if (isOther) model->Reset();
        analysis::Analysis_i::Get()->SelectEngine(model->GetEngine());
        // Taken away in leaveCurrent, which ran above, so it isn't added twice.
        sel_add_listener(adSynchroniseSelection);
        analysisModelsTableSelect(id);
        vamToolbarRefresh();
        acmdAnalysisUpdateActionStates(2);
        // The lock before was released on leaving, so this writes a new file even for the same
        // model.
        lock(model->GetName());
        analysisModelsTableFollowModel();
    }
    analysisUpdateModelsDialogEnables();
    return 1;
}

void analysisActivateOnlyModel() {
    analysis::AnalysisModel_i* const only = current ? nullptr : analysisGetReportedModel();
    if (only) analysisActivateModel(only->GetId());
}

int analysisDeactivateModel() {
    const bool isLeft = leaveCurrent(true);
    // Without an active id the views and the toolbar stay as they are.
    if (current) analysisSetCurrentModelId(0);
    analysisUpdateModelsDialogEnables();
    return isLeft;
}

void analysisOnModelSavedAs() {
    // Copied, since the first call empties it. The second call alone would find the same name and
    // do nothing. Without a lock neither does anything.
    const std::string name = locked;
    lock("");
    lock(name);
}

int analysisHideCurrentResults() {
    int hidden = 0;
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) model->HideResults(hidden);
    return 1;
}

void analysisOnProgramEnds() { lock(""); }

void analysisOnModelClosed() {
    isUsed = false;
    // Before the defaults are emptied, while the active id is still known; this also releases the
    // lock.
    analysisDeactivateModel();
    analysisModelAttributesDefaults = {};  // the client and the checkers of this project, among others
    analysisModelAttributesDampingDefaults = {};
}

void analysisManagerModelClosed() {
    // Only forgets: nothing is closed, unlocked or redrawn here.
    current = 0;
    displayed.clear();
}

bool analysisManagerUsed() { return isUsed; }

int analysisSetManagerUsed() {
    isUsed = true;
    return 1;
}

// --- What the library tells

void analysisRegisterModelCallbacks() {
    acmdAnalysisUpdateActionStates(2);
    analysis::ModelCallbacks_s& callbacks = analysis::Analysis_i::Get()->Callbacks();
    callbacks.modelDeleted = analysisOnModelDeleted;
    callbacks.modelChanged = analysisOnModelChanged;
    callbacks.autoRefresh = analysisAutoRefreshEnabled;
}

bool analysisOnModelCreated(analysis::AnalysisModel_i* model) {
    if (!model) return false;
    const int method = model->GetCreationMethod();
    const bool takesLoads = method == 4 || method == 11;
    // Methods 3, 4 and 11 add what is selected; 4 and 11 also complete that adding. Both come
    // before the creation is completed, and the table gets its row last.
    if (method == 3 || takesLoads) model->AddSelected(0);
    if (takesLoads) model->CompleteAdd(0);
    model->CompleteCreation();
    analysisModelsTableAddRow(model->GetId());
    return true;
}

bool analysisOnModelChanged(int id) {
    // Only a lock that is already held follows the name. While a model is being activated there is
    // none yet, so a change reported then doesn't take one early.
    if (analysis::AnalysisModel_i* const model = id == current ? analysisGetCurrentModel() : nullptr; model && !locked.empty())
        lock(model->GetName());  // it may have got another
    if (diaIsDialogDisplayed(analysisModelsDialog)) {
        analysisModelsTableAddRow(id);  // or writes it anew, where it stands
        analysisModelsTableSelect(current);
    }
    acmdAnalysisUpdateActionStates(2);
    analysisUpdateModelsDialogEnables();
    return true;
}

bool analysisOnModelDeleted(int id) {
    if (!id) return false;
    // The deletion of another model leaves the active one, its lock and the views alone.
    if (id != current) {
        analysisModelsTableDeleteRow(id);
        adPartFollowActiveModel();
        return true;
    }
    analysisCloseModelsDialog();
    selt_unselect_all();
    // Runs while the current id is still that of the deleted model, so its result view and markers
    // are removed.
    leaveCurrent(false);  // the dialog of a new model may just be replacing it
    analysisSetCurrentModelId(0);
    analysisShowModelsDialog(nullptr);
    return true;
}

Ids_t analysisListDisplayedModels() { return displayed; }
bool analysisIsModelDisplayed(int id) { return std::ranges::count(displayed, id); }

void analysisSetModelDisplayed(int id, bool isDisplayed) {
    Ids_t others = displayed;
    // Taken out first in either case, so that showing a model twice doesn't list it twice.
    std::erase(others, id);
    if (isDisplayed) others.push_back(id);
    showOnly(std::move(others));
}
