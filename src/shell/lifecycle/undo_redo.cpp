/*
 * Takes the model one journal step back or forward and brings what mirrors the model up to date.
 * Both commands share one routine that differs by a direction: it notes the selection, load
 * groups, components and phase, steps the journal, then refreshes views, dialogs and the sketch
 * editor, some of them only if a comparison shows a change. Steps that hold just window positions
 * are passed along with the real one. The selection is dropped before the step and put back late,
 * when the lists have been refreshed.
 */
#include "shell/lifecycle/undo_redo.h"

#include <algorithm>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_groups_dialog.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "base/undo_steps.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/editor/component_dialog_files.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/loads_on_parts.h"
#include "corpa/objects/lost_joints.h"
#include "corpa/objects/stretched.h"
#include "corpa/records/crud.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/model/phase_manager.h"
#include "dialogs/model/sequencer_dialog.h"
#include "dialogs/views/grid_followers.h"
#include "dialogs/views/view_lists.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/properties/drawing_modification.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "fundora/long_work.h"
#include "openapi/drawings/drawing_events.h"
#include "plana/drawings.h"
#include "reports/content/operation_reports.h"
#include "shell/settings/appl_hooks.h"
#include "tables/memora.h"
#include "view/drawers/sketch_drawers.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/highlight_views.h"
#include "view/selection/operation_lists.h"
#include "view/selection/selection_scopes.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

drawings::Drawings_i& drawingLibrary() { return *drawings::Drawings_i::Get(0); }

// The constructor saves and clears the selection, and Restore puts it back. There is no destructor
// that does this, so the owner has to call Restore itself.
class Selection_c {  // dropped now, restored on request, unseen by .NET code
public:
    Selection_c() : isDrawing(drawingLibrary().GetEditorMode() == drawings::EDITOR_DRAWING) {
        if (isDrawing) {
            dotGrUnregisterSelectionChangeEvent();
            ofModel = sel_get_selected_rows();
            for (const drSelected_s& row : ofModel) selt_unselect_object(row.id, row.sub);
            grseGetSelectedItems(items);
            grseUnselectItems(items);
            grseUnselectAllSubObjects();
            dotGrRegisterSelectionChangeEvent();
            return;
        }
        // Three parallel arrays, where equal indexes belong to the same selected object.
        std::vector<int> ids, subs, types;
        selt_get_selected_arrays(ids, subs, types);
        for (size_t i = 0; i < ids.size(); ++i) items.push_back({ids[i], subs[i], types[i]});
        selt_unselect_all();
    }
    void Restore() const {
        if (isDrawing) {
            dotGrUnregisterSelectionChangeEvent();
            for (const drSelected_s& row : ofModel)
                if (isThere(row)) selt_select_object(SELT_ADD, row.id, row.sub, row.type);
            grseRestoreSelection(items, true);
            grseNotifySelectionChange();  // open dialogs are for these again
            dotGrRegisterSelectionChangeEvent();
            return;
        }
        // This listener is taken off while the batches are added and comes back only after the
        // others were notified, so it hears nothing of the restored selection.
        sel_remove_listener(applRaiseSelectionChange);
        const seltSharedContexts_c contexts;
        const selDimensionsOfFew_c dimensions(items.size());
        const cnclShare_c share(100);
        constexpr size_t atOnce = 500;
        // Adds 500 rows at a time so that the progress can move: 1200 items go in as 500, 500 and
        // 200, at 0, 41 and 83 percent. Without items the loop is not entered, so there is no
        // division by zero.
        for (size_t done = 0; done < items.size(); done += atOnce) {
            cncl_set_progress_pos(1, static_cast<int>(100 * done / items.size()));
            const auto batch = std::span(items).subspan(done, std::min(atOnce, items.size() - done));
            selt_add_list({batch.begin(), batch.end()}, false);
        }
        sel_notify_listeners();
        sel_add_listener(applRaiseSelectionChange);
    }

private:
    // Rows of type DB_VIEW, or from GR_O_TEXT upwards, pass by their type alone. Other rows pass
    // only if the model still has a type for their identifier.
    static bool isThere(const drSelected_s& item) {  // the step may have taken it away
        return item.type == DB_VIEW || item.type >= GR_O_TEXT || models().dbGetObjectType(item.id);
    }

    // Fixed at construction, so that Restore takes the same branch by which the items were
    // collected.
    const bool isDrawing;
    drSelection_t items, ofModel;  // the latter by a browser, while a drawing is open
};

// The numbers are handed on to the journal calls as their direction, so the values matter and not
// just the names.
enum Direction_e { Undo = 0, Redo = 1 };

// Tells the name and the identifiers of the step that would come next; callers decide by it before
// they step.
dbv::LogInfo_s nextStep(Direction_e direction) {
    dbv::LogInfo_s changes;
    dbv_getloginfo(direction, 0, direction, changes);
    return changes;
}

// Steps as long as the next step is named cmdPassedStep, and ends at the first failure, or else a
// step that cannot be taken would be tried forever. The view trigger is off meanwhile and then
// gets back the value it had.
void passWindowPositions(Direction_e direction) {
    const int isTriggerOn = applSetViewTriggerEnabled(0);
    for (bool isPassed = true; isPassed && nextStep(direction).name == cmdPassedStep;) isPassed = dbv_undo(direction) == 0;
    applSetViewTriggerEnabled(isTriggerOn);
}

// A program may take back what it has not committed yet. Its step ends here, and nobody needs to hear which connections failed in it.
void endOpenStep() {
    if (!model::store::Db().Journal().HasOpenChanges()) return;
    models().SetOperationReport({});
    models().CommitChanges();
    models().TakeFailedComponents();
    models().TakeModifiedLocked();
    model::objects::TakeWorsened();
    model::objects::TakeParted();
    model::objects::TakeLostJoints();
    model::objects::TakeStretched();
    model::objects::TakeLeftLoads();
    model::objects::TakeChangedCuts();
    qzRegisterOperationReports();
}

// Takes one real step in undo mode, with window positions passed before and after it. The deletion
// of worlds gets its former setting back only after AfterUndo of the drawing library has run.
void step(Direction_e direction) {
    passWindowPositions(direction);
    const cnclShare_c share(90);
    models().SetUndoMode(true);
    const int canDeleteWorlds = wrld_set_world_deletion(0);
    constexpr int noStep = -1001;
    // Finding no step is no error: it rings and shows a message, and the lines below still run to
    // put the modes back.
    if (dbv_undo(direction) == noStep) {  // steps the journal of the store, by way of ModelJournal_c in corpa/model/file.cpp
        msgBell();
        msgShowInfo("idle", direction == Undo ? "Undo" : "Redo");
    }
    models().SetUndoMode(false);
    diaCloseGridChanges();
    drawingLibrary().AfterUndo();
    wrld_set_world_deletion(canDeleteWorlds);
    // Redo in both directions. After a redo this takes along the positions that followed the step.
    // After an undo the next step forward is the one just undone, so nothing moves; but if only
    // window positions were undone and no real step was found, they are brought back.
    passWindowPositions(Redo);  // they go and come with the step before them
}

// Does nothing unless a sketch is current and the cross section editor is active. Otherwise the
// editor's copy is released, the sketch is read anew and handed over, and drawing and panels
// follow.
void refreshSketch() {  // the editor holds a copy of what was undone
    const int sketch = models().GetCurrentSketch();
    if (!sketch || !edobIsCrossSectionEditorActive()) return;
    edobReleaseCurrentSketch();
    auto fresh = std::make_unique<coUserSection_c>();
    if (!fresh->Select(sketch)) step(Redo);  // while it is edited, undo ends at its beginning
    // Selects again because the redo may have brought the sketch back; only if it is still missing
    // is it inserted and committed.
    const bool isThere = fresh->Select(sketch) || (fresh->Insert() && models().CommitChanges());  // or another step has come between
    qzAssert(isThere && edobSetCurrentSketch(std::move(fresh)), "false");
    drDrawSketchWithItems(models().GetCurrentSketch());
    edobRefreshSketchPanels();
}

// Identifiers and names in one map, so that a single comparison notices what was added, deleted or
// renamed.
std::map<int, std::string> customComponents() {  // and cross sections
    std::map<int, std::string> names;
    for (const auto& definition : models().GetDefinitions()) names[definition.id] = definition.name;
    const model::store::Store_c& library = model::store::Db(model::store::DB_LIBRARY);
    for (const int id : library.Ids(DB_SKETCH)) names[id] = library.Get<db_sketch_s>(id)->name;
    return names;
}

// Equal maps mean nothing to refresh. Otherwise the dialog is refreshed for definitions with a new
// identifier, such as one that a redo brought back, and the catalog once for any difference, a new
// name included.
void refreshComponents(const std::map<int, std::string>& before) {
    if (customComponents() == before) return;
    for (const auto& definition : models().GetDefinitions())
        if (!before.contains(definition.id)) diaRefreshCustomComponentDialog(definition.id);
    catalogRefreshComponentCatalog();
}

int undoOrRedo(Direction_e direction) {
    if (!dbv_maystep(direction, cmdPassedStep))
        return dotRefuseToClient("the last step is the user's, or another client's, and stays as it is");
    const bool wasHeld = gr_drawing_list_dialog_suspend_refresh(true);
    // Has to come before nextStep: what was still open is committed as a step of its own, so the
    // name and identifiers read next belong to it.
    if (direction == Undo) endOpenStep();
    const dbv::LogInfo_s next = nextStep(direction);
    const cnclBox_c box(next.ids.size(), {}, "cancel_button_hidden");  // half a step would be no model, so nobody can end it
    const cnclPieces_c pieces;
    const Selection_c selection;
    // Load groups, components and phase are copied before the step, since only a comparison
    // afterwards tells whether toolbars, catalog and phase list need rebuilding.
    const std::vector<loadmGroup_s> loadGroups = loadmListGroups();
    const std::map<int, std::string> components = customComponents();
    const int phase = models().GetCurrentPhase();
    const grOpenDrawingTexts_c texts;
    step(direction);
    grStepRevisions(next.name, direction == Undo);
    texts.Follow();
    diaRefreshViewLists();
    model::OfferStoredSketches();
    refreshSketch();
    refreshComponents(components);
    PlotBufferFlush();
    // Gives back the earlier state instead of false, so a refresh that was already suspended stays
    // so.
    gr_drawing_list_dialog_suspend_refresh(wasHeld);
    diaLoadMRefreshLoadGroupTable();
    diaRefreshAllLoadGroupLists();
    if (loadmListGroups() != loadGroups) diaLoadMRebuildLoadGroupToolbars();
    diaShowCurrentPhase(models().GetCurrentPhase());
    if (models().GetCurrentPhase() != phase) diaUpdatePhaseManagerList();
    diaReadCombinationsIntoTable(false);
    selection.Restore();
    grShowSetsAgain();
    diaSetSelectedCountStatus(0);
    diaSequencerRefresh();
    models().UpdateAfterUndo();
    return 0;
}

}  // namespace

int cmdPerformUndo() { return undoOrRedo(Undo); }
int cmdRedo() { return undoOrRedo(Redo); }
