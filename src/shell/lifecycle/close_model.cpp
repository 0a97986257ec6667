/*
 * Closes the current model, either completely or just far enough to open it again at once.
 * cmdCloseModel first ends autosave and the drawing editor, then empties or deletes the views, and
 * then takes down results, dialogs and model data; a full close goes on to the settings, the log
 * and the name of the model. cmdReopenModel closes in mode 1 and opens the given database, and
 * sets reopenState around both halves so that other code can ask which one is under way.
 */
#include "shell/lifecycle/close_model.h"

#include "ambra/attributes.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups_dialog.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "clashcheck/clash_run.h"
#include "components/inp/input_definitions.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/numbering/numbering_results_dialog.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/options/appl_property.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/output/plot_devices.h"
#include "drawings/production/drawing_filters.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "model/lifecycle/model_state.h"
#include "model/operations/interaction.h"
#include "plana/drawings.h"
#include "reports/content/template_cache.h"
#include "shell/lifecycle/open_model.h"
#include "shell/lifecycle/release_state.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/temporary_materials.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/autosave.h"
#include "view/libio/plot_buffer.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_startup.h"
#include "view/selection/selection_table.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

int reopenState = 0;

// The views themselves stay; only their objects and the cached records go, since the model that is
// opened again fills them anew.
void emptyViews() {
    wrld_invalidate_view_record_cache();
    glDeleteAllObjects();
}

// Running input is ended and the selection emptied before the views are deleted, so that neither
// still refers to a view that is gone.
void closeViews() {
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    selt_unselect_all();
    drawings::Drawings_i::Get()->DispatchEvents();  // what waits to be opened has a window already
    for (const int view : applGetOpenViewIds()) wrld_delete_view(view);
    // Catches a view that was left over, or opened while the others were being deleted, before the
    // graphics world is shut down.
    qzAssert(applGetOpenViewIds().empty(), "wrld_get_active_worlds(&worlds) == 0");
    glShutdownWorld();
}

// Acts only on a dialog in state 3, so a caller can name a dialog without asking for its state
// first.
void deleteDialog(const char* dialog) {
    if (kit_dad_getdialogstate(dialog) == 3) kit_dad_deletedialog(dialog);
}

}  // namespace

void cmdCloseModel(int mode) {
    io_finish_autosave();
    gr_close_drawing_and_editor();  // its drawing belongs to this model
    // Each mode but 1 is a full close: 0 and 2 would do the same.
    const bool isFull = mode != 1;
    models().PrepareClose();
    dglClearAllTemporaryMaterials(0);
    isFull ? closeViews() : emptyViews();
    drVisibilityStatusClearAll();
    analysisHideCurrentResults();
    analysis::Analysis_i::Get()->ReleaseCurrentModelData();
    if (isFull) {
        cmdClosePropertyDialogs();
        od_close_all_object_kit_dialogs();
        od_unload_other_object_dialogs();  // the next model has standard values of its own
        dia_close_numbering_results();
        for (const char* dialog : {"m3_dialog", "m3AddSerieDialog"}) deleteDialog(dialog);  // they show this model's series
        // Comes before CloseModelData, so that the worker does not go on over data that is being
        // closed.
        clashStopWorker();
        analysisOnModelClosed();
        analysis::Analysis_i::Get()->CloseModels();
        models().CloseModelData();
    }

    cmdCloseModelDialogs();
    if (isFull)
        gr_close_drawing_list_dialog();
    else
        gr_drawing_list_dialog_suspend_refresh(true);
    tplReleaseTemplateBitmaps();
    gr_close_all_attr_dialogs();
    deleteDialog("gr_main_lay");
    drawings::Drawings_i::Get()->CloseCurrentLayout();
    gratFilterTexts(GRAT_SELECTION_FILTER) = {};
    prdb_close_dialogs();
    prdb_clear_table();
    deleteDialog("diaAnalysisModels");
    if (isFull) diaCloseDialogByName("ElementCatalogDialog");
    // IsModelOpen can still be true here, although the model data is closed already, because that
    // ends only with ResetViewData. It is false for a model that could not be opened. Steps that
    // ask it have to stay above that call.
    if (isFull && models().IsModelOpen()) cmdCloseOtherDialogs();
    cmdClearTableLog();

    wrld_close_model_state();
    // A model that is opened again at once keeps all that follows, among it the load group, the
    // settings, the error log, the job name and the window title.
    if (!isFull) return;
    if (models().IsModelOpen()) cmdUpdateMenuStates(0);
    PlotBufferClose();
    diaLoadMClearCurrentLoadGroup();
    for (const char* dialog : {loadGroupsDialog, "dia_all_combinations"}) deleteDialog(dialog);  // they would write into the next model
    appl_delete_object_dialogs();
    if (models().IsModelOpen()) appl_delete_product_object_dialogs();
    models().ResetViewData();                           // from here on no model is open
    if (cmdHasModelFolder()) applResetModelSettings();  // a model that could not be opened has them, too
    environment::FinalizeAttributes();
    diaDeleteObjectDialogConflicts();
    drDropCacheTable();
    mainCloseErrorLog();
    // The job name is emptied near the end, so that the steps above still find it.
    db_set_jobname({}, {});
    cmdUpdateFrameTitle(nullptr);
}

// database is a reference and is read only after the close, so it must not refer to a string that
// closing empties. The result of opening is not looked at: the state goes back to 0 either way.
void cmdReopenModel(const std::string& database, bool libraryFlag) {
    reopenState = 1;
    cmdCloseModel(1);
    reopenState = -1;
    cmdOpenModelRequest({.path = database, .kind = 0, .fullOpen = false, .noticeUnclosed = false, .libraryFlag = libraryFlag});
    reopenState = 0;
}

int cmdGetReopenState() { return reopenState; }
