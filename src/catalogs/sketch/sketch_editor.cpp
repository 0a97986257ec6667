/*
 * Runs the single session of the cross section editor, whose state is the file-wide object editor.
 * New and stored sketches open through start, which sets the work plane aside, clears old
 * sketches, lets the given function provide sketch and view, and enters editor mode if that
 * succeeds. Closing follows closeState: undecided leads to a question, waiting for a name hands
 * over to the save dialog, which calls closing again, and saved or discarded lead to leave. leave
 * takes back the editor's settings, deletes its objects and removes them from the undo steps. The
 * sketch object is owned here while models() holds its id, and both are set and cleared together.
 */
#include "catalogs/sketch/sketch_editor.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/browser/model_browser.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/sketch/editor_view.h"
#include "catalogs/sketch/positioning_planes.h"
#include "catalogs/sketch/stored_sketches.h"
#include "components/editor/parameter_dialog.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/service_records.h"
#include "corpa/store/follow_up.h"
#include "corpa/store/store.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/questions/question.h"
#include "dialogs/views/view_lists.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "model/components/editor_surroundings.h"
#include "view/drawers/sketch_drawers.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/work_planes.h"

namespace {

constexpr const char* unnamed = "Unnamed";
// edobSetCurrentSketch refuses sketches with a lower id, which includes 0.
constexpr int firstObject = 11;

// State of the session. The remembered settings must be read before the editor changes them, since
// leave puts them back from here.
struct Editor_s {
    bool isActive = false;
    std::unique_ptr<coSketch_c> sketch;
    int closeState = edobCloseUndecided;
    uint64_t saved = 0;             // revision of the store when the sketch was saved; 0: not yet
    geoTransformation_t workPlane;  // as it was before; so are the next ones
    int objectsInJoints = 0;
    int isBuffered = 0;
};
Editor_s editor;

void tellIsActive(bool isActive) { editor.isActive = isActive; }

std::string nameOfSketch() {
    std::string name;
    if (editor.sketch) editor.sketch->GetProperty("proNAME", name);
    return name;
}

uint64_t revision() { return model::store::Db(model::store::DB_MODEL).Revision(); }

// Having no current sketch counts as empty, so there is nothing to save then either.
bool isSketchEmpty() { return !models().GetCurrentSketch() || model::GetSketchFigures(models().GetCurrentSketch()).empty(); }

void removeLeftovers() {  // of a session that ended in the editor
    // The ids are taken into a list of their own first, because the loop deletes from the store
    // they come from.
    const Ids_t sketches = model::store::Db(model::store::DB_MODEL).Ids(DB_SKETCH);
    for (const int id : sketches) {
        coSketch_c sketch;
        if (sketch.Select(id) && sketch.Delete()) logPrintf(1, "Deleted sketch with id: %d from model database\n", id);
    }
    // Editing a stored sketch relies on this: it takes the first sketch in the store as the copy
    // just made.
    qzAssert(model::store::Db(model::store::DB_MODEL).Ids(DB_SKETCH).empty(), "!\"Model database contains sketch data\"");
}

void restoreWorkPlane() {
    // The work plane is set from the current transformation, so the saved one has to become
    // current first.
    geo_set_current_transformation(editor.workPlane);
    wrld_set_work_plane_to_current();
}

// --- Opening

void switchSelection(int objectsInJoints, int customObjects) {
    sel_select_filter_t& switches = sel_get_select_switches();
    switches.sel_objects_in_joints = objectsInJoints;
    switches.sel_custom_objects = customObjects;
    diaRefreshSelectSwitches();
}

// geometryToo can only switch geometry snapping on; with false that setting stays as it is.
void snapTo(bool anyPosition, bool geometryToo) {
    diaSnapSettings_t settings = diaGetSnapSettings();
    settings.free_tb = anyPosition;
    if (geometryToo) settings.geometry_tb = 1;
    diaSetSnapSettings(settings, true);
}

void enterEditorMode() {
    editor.saved = 0;
    snapTo(true, true);
    // Must come before the parameter table is shown, since edobShowSketchParameterTable refuses
    // while the editor is inactive.
    tellIsActive(true);
    editorUpdateOtherActions();
    edobRedrawPositioningPlanes();
    // Read before switchSelection overwrites it; leave needs the former value.
    editor.objectsInJoints = sel_get_select_switches().sel_objects_in_joints;
    switchSelection(1, 0);
    // If the model is closed under the open editor, this ends the session and discards the sketch
    // without a question.
    models().RegisterDialogCloser("diaSketchBrowser", [] { crossSectionEditorModelClosed(); });
    kit_dam_settoolbarvisible("qz_sketching_toolbar", 1);
    diaShowModelBrowserForView("CrossSectionEditorView");
    edobShowSketchParameterTable();
    editor.isBuffered = PlotBufferSetEnabled(0);
}

// The frame shared by both ways of opening. The function passed in must make a sketch current and
// create its view, and answer false if either fails. Editor mode is entered after it, so a failed
// start has just the sketch and the work plane to take back and does not need leave.
template <class Open>
bool start(Open open) {
    // Tested before anything is changed, so this refusal has nothing to undo.
    if (!applGetFreeModelViewNumber()) {
        diaReportTooManyViews();
        return false;
    }
    wrld_get_work_plane(editor.workPlane);
    const Vector_c global[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};
    wrld_set_work_plane_by_points(global);
    // Has to run before open, because it deletes the sketches it finds in the model store, and a
    // new one would go with them.
    removeLeftovers();
    if (!open()) {
        // Does nothing if open failed before it had set a current sketch.
        edobDropCurrentSketch();
        restoreWorkPlane();
        return false;
    }
    models().CommitChanges();
    drSetSketchDrawingOn(true);
    drDrawSketchWithItems(models().GetCurrentSketch());
    enterEditorMode();
    return true;
}

// --- Closing

void askSave() {
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle((std::string(diaGetLabelText("albl_Close_Sketch")) + " - " + nameOfSketch()).c_str());
    question.SetMessage("albl_Sketch_Save");
    question.SetButton1("albl__Yes", 0);
    question.SetButton2("albl__No", 1);
    question.SetButton3("albl__Cancel", 2);
    // The answers are the numbers given to the buttons. Asked while undecided, the state stays so
    // on Cancel, on a failed save and when the name dialog does not open; the editor then remains
    // open.
    const int answer = question.Ask();
    if (answer == 1) editor.closeState = edobCloseDiscarded;
    if (answer == 2) editor.closeState = edobCloseUndecided;
    if (answer != 0) return;
    if (nameOfSketch() == unnamed) {
        if (edobSketchToolbarCommand("SketchSaveAs")) editor.closeState = edobCloseAfterNaming;
    } else if (edobSaveSketchToCatalog()) {
        editor.closeState = edobCloseSaved;
    }
}

std::set<int> ownObjects() {  // of the model while a cross section is drawn
    const model::store::Store_c& store = model::store::Db(model::store::DB_MODEL);
    // The set starts with the sketch, to which the editor's views and their windows are added. It
    // must be collected while they still exist, which is why leave does it first.
    std::set<int> ids{models().GetCurrentSketch()};
    for (const int view : applGetOpenViewIds()) {
        if (!edobIsEditorViewName(applGetViewName(view).c_str())) continue;
        ids.insert(applGetViewRowId(view));
        for (const int window : store.Ids(DB_WINDOW))
            if (store.Get<db_applwindow_s>(window)->view_number == view) ids.insert(window);
    }
    // The id 0 gets in when there is no current sketch. Left in the set, it would make
    // forgetInSteps drop rows of the model that have no father.
    ids.erase(0);  // the father of all that has none
    return ids;
}

// The set is a copy that grows on the way. With sketch 20 in it, an item 21 whose father is 20
// goes and is added, and then a row below 21 or a deletion record for 21, met later, goes too.
void forgetInSteps(std::set<int> gone) {  // undo leads back to the model, not into the editor
    ForgetInSteps(model::store::Db(model::store::DB_MODEL), [&gone](const model::store::Object_s& row) {
        const auto* trace = dynamic_cast<const db_deleted_s*>(row.record.get());
        const bool isGone = gone.contains(row.id) || gone.contains(row.father) || (trace && gone.contains(trace->object));
        if (isGone) gone.insert(row.id);
        return isGone;
    });
}

void leave() {
    // Taken before anything is deleted, as the sketch and the views can no longer be found
    // afterwards.
    const std::set<int> own = ownObjects();
    editor.closeState = edobCloseUndecided;
    models().UnregisterDialogCloser("diaSketchBrowser");
    drUnregisterSketchDrawer();
    // The observer and the dialogs go while the sketch is still there, because the parameter table
    // reads the current sketch.
    edobRemoveParameterObserver();
    for (const char* dialog : {"diaSketchBrowser", "dobSketchParameterTableDialog", "diaCrossSectionSketchDialog"})
        diaCloseDialogByName(dialog);
    edobDropCurrentSketch();
    edobHidePositioningPlanes();
    editorUpdateOtherActions();
    edobDeleteEditorViews();
    kit_dam_settoolbarvisible("qz_sketching_toolbar", 0);
    // Just one of the two switches was remembered; the other is set to its opposite, so 1 brings
    // back 1 and 0, and 0 brings back 0 and 1.
    switchSelection(editor.objectsInJoints, !editor.objectsInJoints);
    snapTo(false, false);
    // Committed before forgetInSteps, so that the deletions above are among the steps it goes
    // through.
    models().CommitChanges();
    forgetInSteps(own);
    PlotBufferSetEnabled(std::exchange(editor.isBuffered, 0));
    models().Sketches().UseDatabase(1);
    restoreWorkPlane();
}

// True can mean two things: the sketch was saved, or the dialog for the name was opened and saving
// is still to come. An empty sketch is refused with a message before either.
bool save(bool isAskingName) {
    if (!editor.isActive) return false;
    if (isSketchEmpty()) {
        edobShowIllegalCrossSectionMessage("albl_GeometryObjectsNotDefined");
        return false;
    }
    return isAskingName || nameOfSketch() == unnamed ? diaShowDialogByName("diaCrossSectionSketchDialog") : edobSaveSketchToCatalog();
}

int diaCreateNewCrossSectionSketchCB(const char* dialog) {
    const bool isStarted = edobStartNewCrossSectionSketch();
    // The calling dialog is closed whether or not the editor has started; null or an empty name
    // means there is none.
    if (dialog && *dialog) diaSendCommandToDialog(dialog, "COMMAND_CLOSE", "");
    return isStarted;
}
int diaCreateNewCrossSectionSketch() { return edobStartNewCrossSectionSketch(); }
int diaModifySketchedParametricCrossSection() { return catalogShowSketchesInElementCatalog(); }

}  // namespace

DA_CALLBACK(diaCreateNewCrossSectionSketchCB);
DA_CALLBACK(diaCreateNewCrossSectionSketch);
DA_CALLBACK(diaModifySketchedParametricCrossSection);

bool edobIsCrossSectionEditorActive() { return editor.isActive; }
int edobGetCloseState() { return editor.closeState; }
void edobSetCloseState(int state) {
    qzAssert(state >= edobCloseUndecided && state <= edobCloseDiscarded, "false");
    // A value outside the enum leaves the state unchanged, even where the assertion does not stop
    // the program.
    if (state >= edobCloseUndecided && state <= edobCloseDiscarded) editor.closeState = state;
}

// Closing compares this number with the store's revision: while they are equal it does not ask,
// and a later change makes them differ again.
void edobNoteSketchSaved() { editor.saved = revision(); }

void edobRefreshSketchPanels() {
    RefreshParameterTable("dobSketchParameterTableDialog");
    diaSendCommandToDialog("diaSketchBrowser", "Refresh", "");
}

coSketch_c* edobGetCurrentSketch() { return editor.sketch.get(); }

// Takes ownership. The former sketch is released even if the new one is refused, so after false
// there is no current sketch.
bool edobSetCurrentSketch(std::unique_ptr<coSketch_c> sketch) {
    edobReleaseCurrentSketch();
    if (!sketch || sketch->GetId() < firstObject) return false;
    models().Sketches().UseDatabase(model::store::DB_MODEL);
    editor.sketch = std::move(sketch);
    models().SetCurrentSketch(editor.sketch->GetId());
    return true;
}

// Frees the object and clears the current id but leaves the sketch in the model store;
// edobDropCurrentSketch deletes it there as well.
void edobReleaseCurrentSketch() {
    editor.sketch.reset();
    models().SetCurrentSketch(0);
}

void edobDropCurrentSketch() {
    if (!editor.sketch) return;
    // Selection and history are cleared before Delete, while the sketch still has its id and its
    // children can be listed. Releasing comes last, as it destroys the object used here.
    selt_unselect_object(editor.sketch->GetId(), 0);
    for (const int item : models().GetChildren(editor.sketch->GetId())) selt_unselect_object(item, 0);
    models().Sketches().History(editor.sketch->GetId()).Clear();
    editor.sketch->Delete();
    edobReleaseCurrentSketch();
}

bool edobStartNewCrossSectionSketch() {
    qzAssert(!editor.isActive, "!IsRunning()");
    if (editor.isActive) return false;
    editor.closeState = edobCloseUndecided;
    return start([] {
        auto sketch = std::make_unique<coUserSection_c>();
        geometry::Extrema_c area;
        area.Add(Vector_c{0, 0, 0});
        // This area gives the empty sketch a view with its centre at 5000 and half = 10000, so it
        // reaches from -5000 to 15000 both ways.
        area.Add(Vector_c{10000, 10000, 0});
        edobNoteStoredDimensions("");
        // The order matters: the sketch is inserted before it becomes current, because
        // edobSetCurrentSketch checks its id. The name "Unnamed" later makes saving ask for a real
        // one.
        return sketch->SetProperty("proNAME", unnamed) && sketch->Insert() && edobSetCurrentSketch(std::move(sketch)) &&
               edobCreateEditorView(area);
    });
}

bool edobEditCrossSectionSketch(const char* name) {
    // Closing may ask the user. If the editor is still active afterwards, the request to edit
    // another sketch is given up below.
    if (editor.isActive) edobCloseCrossSectionEditor();
    const int stored = name ? coUserSection_c().Find(name) : 0;
    if (editor.isActive || !stored) return false;
    editor.closeState = edobCloseUndecided;
    return start([&] {
        // The editor works on a copy in the model store, so drawing does not alter the stored
        // sketch.
        if (!models().CopySketchBetweenStores(stored, model::store::DB_LIBRARY, model::store::DB_MODEL)) return false;
        const Ids_t copies = model::store::Db(model::store::DB_MODEL).Ids(DB_SKETCH);
        auto sketch = std::make_unique<coUserSection_c>();
        if (copies.empty() || !sketch->Select(copies.front()) || !edobSetCurrentSketch(std::move(sketch))) return false;
        edobNoteStoredDimensions(name);
        geometry::Extrema_c box;
        for (const model::SketchFigure_s& item : model::GetSketchFigures(models().GetCurrentSketch()))
            for (const Vector_c& p : item.points) box.Add(p);
        // A sketch without points gets the origin as its extent; the view then reaches 50 to each
        // side.
        if (box.IsEmpty()) box.Add(Vector_c{});
        return edobCreateEditorView(box);
    });
}

bool edobSketchToolbarCommand(const char* command) {
    // Null becomes an empty name and so falls through to false like an unknown command.
    const std::string_view name = command ? command : "";
    if (name == "SketchClose") return edobCloseCrossSectionEditor();
    if (name == "SketchSave") return save(false);
    return name == "SketchSaveAs" && save(true);
}

// True does not mean closed: it is also the answer while the user still has to name the sketch or
// has cancelled.
bool edobCloseCrossSectionEditor() {
    if (editor.isActive) {
        // Nothing has changed since the last save, so the question is skipped.
        if (editor.closeState == edobCloseUndecided && editor.saved == revision()) editor.closeState = edobCloseSaved;
        if (editor.closeState == edobCloseUndecided) isSketchEmpty() ? void(editor.closeState = edobCloseDiscarded) : askSave();
        // Reached right after the question as well as on a later attempt to close while the name
        // is still awaited.
        if (editor.closeState == edobCloseAfterNaming) diaShowDialogByName("diaCrossSectionSketchDialog");  // in front: it is the next step
        if (editor.closeState != edobCloseSaved && editor.closeState != edobCloseDiscarded) return true;
        // Set before leave, so that calls coming back into the editor while its dialogs and views
        // close find it inactive and return early.
        tellIsActive(false);
        leave();
    }
    edobHidePositioningPlanes();
    editorClosePanels();
    return diaGetDialogManager() != nullptr;
}

void crossSectionEditorModelClosed() {
    if (!editor.isActive) return;
    // Deciding beforehand keeps the closing from asking about saving.
    editor.closeState = edobCloseDiscarded;
    edobCloseCrossSectionEditor();
}
