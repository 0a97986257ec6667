/*
 * Creates, shows, hides and closes views, mostly by changing rows of the model. Showing or hiding
 * sets or clears the row id in applViewMap() and posts a message, so the graphics follow when the
 * queue is delivered. Closing works directly: gr_delete_view removes the window rows and then
 * either deletes the view's row or keeps it as a stored view with a negative number. The map entry
 * is what makes a view number count as taken, so it has to change together with the row. Functions
 * that make a view current also change the current world of the drawing library.
 */
#include "view/table/application_view.h"

#include <cstdlib>
#include <optional>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/unsaved_changes.h"
#include "dialogs/views/view_settings.h"
#include "drawings/production/drawing_commands.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "view/manipulation/notices.h"
#include "view/table/appl_view.h"
#include "view/table/application_window.h"
#include "view/table/label_content.h"
#include "view/table/view_map.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/selection_frames.h"
#include "view/world/view_worlds.h"

namespace {

bool isFirstWindowShown(int view) { return kit_daw_getworkareastate(applGetViewFirstWindowName(view).c_str()); }

}  // namespace

// Creating

void applInitViewCoordinateSystems(applView_t& row) {
    const geometry::SystemScope scope(geometry::Current());
    geo_drop_transformation_to_xy_plane();
    // Both systems are read back after the drop, so the order of these lines matters.
    row.view_system = row.display_system = geometry::Current();
}

// The sign of the number is ignored for the limit of 9, because applCreateViewRow passes it
// negated. The row itself is left out of the comparison by its id as well as by its number.
void applMakeViewNameUnique(applView_t& row, int view) {
    if (std::abs(view) > 9) row.name.clear();  // views of drawings have none
    if (!applViewHasName(row)) return;
    for (const applView_t& other : models().ListModelViews())
        if (other.name == row.name && other.view_number != view && other.id != row.id) {
            // A second view called Plan becomes (Plan); there is room for 80 characters and the
            // terminator.
            char name[81];
            tool_strncpy_safe(name, ("(" + row.name + ")").c_str(), sizeof name);
            row.name = name;
            return;
        }
}

bool applCreateViewRow(int view) {
    const drawings::DatabaseScope database("Model");
    if (!database) return false;
    applView_t row;
    diaMakeViewRecord(row, view);
    applInitViewCoordinateSystems(row);
    applMakeViewNameUnique(row, -view);
    if (!models().InsertView(row)) return false;
    // The label content is kept under the row id, so it can only be set once the insert has
    // succeeded.
    if (applIsModelViewIndex(view)) applSetLabelContent(row.id, diaSharedViewSettings().label_content);
    return true;
}

int applCreateModelView(int view) {
    if (view == 0) view = applGetFreeModelViewNumber();
    if (view <= 0) return 0;
    // An entry alone does not mean that the number is in use, since applHideView leaves it behind
    // with row 0. Asking for view 3 while its entry has a row gives -3.
    if (const auto entry = applViewMap().find(view); entry != applViewMap().end() && entry->second.row) return -view;
    return applCreateViewRow(view) ? view : 0;
}

int applCreateModelViewAndRedraw(int view, int data) {
    view = applCreateModelView(view);
    // A negative answer, for a number already in use, goes back to the caller without a redraw.
    if (view > 0) applPostViewMessage(APPL_REDRAW_VIEW, view, view, &data);
    return view;
}

// Showing and hiding

void applShowView(const applView_t& row) {
    // Stored views have a negative number, given by gr_delete_view, and must not get an entry in
    // the map.
    if (row.view_number <= 0) return;
    applViewEntry_t& entry = applViewMap()[row.view_number];
    // Showing a view twice posts one redraw, and a second row with the same number does not push
    // out the first.
    if (entry.row) return;
    entry.row = row.id;
    applPostViewMessage(APPL_REDRAW_VIEW, row.view_number, row.view_number);
    diaGADrawingNotifyViewChange(row, 1);
}

void applHideView(const applView_t& row) {
    for (auto& [view, entry] : applViewMap()) {
        // Without the test for id 0, a row that has no id would match the first entry that is
        // already empty.
        if (!row.id || entry.row != row.id) continue;  // the row may have got another number meanwhile
        entry.row = 0;
        applPostViewMessage(APPL_DELETE_WORLD, view, view);
        diaGADrawingNotifyViewChange(row, 0);
        return;
    }
}

int applPostOpenView(int view) {
    // The default data has keep 1 and full 0, so everything is done again except the position of
    // the window.
    applPostOpenViewMessage(view);
    return 1;
}

int applClearViewGraphics(int view, int keep) {
    // The calls below that take no view number work on the current world, so the view must be made
    // current first. It stays current afterwards.
    if (view > 10 || !applIsViewOpen(view) || !wrld_set_current_world(view)) return 0;
    switch (applGetViewType(view)) {
        case 0:
            ziv_w_clrworld();
            dxs_deletesegment_all(0);
            wrld_remove_selection_frame(view);
            wrld_segment_hash_clear();
            return 1;
        case 1: return glCloseViewContent(view, keep);
        default: return 0;
    }
}

int applSetCurrentView(int view) {
    // Views of drawings share the window of view 10.
    const std::string world = applGetViewWindowName(applIsDrawingViewIndex(view) ? 10 : view);
    // The test for an open view comes first, so a closed view leaves the current world alone. When
    // either test fails, none of the selections below is made.
    if (!applIsViewOpen(view) || kit_daw_setcurrentworld(world.c_str()) != FNK_ERROR_OK) return 0;
    const applViewEntry_t& entry = applViewMap()[view];
    drawings::Drawings_i& drawing = *drawings::Drawings_i::Get();
    models().SelectViewHandle(entry.modelView);
    drawing.SelectViewHandle(entry.drawingView);
    // Without drawing data the data selected before stays selected.
    if (entry.drawingData) drawing.SelectViewData(entry.drawingData);
    wrld_set_segment_hash(entry.segmentHash);
    models().SelectDrawContext(entry.modelContext);
    applSetCurrentViewNumber(view);
    return 1;
}

// Closing

int applSaveViewWindowGeometry(int view, std::string& geometry) {
    const std::string window = applGetViewFirstWindowName(view);
    // This returns before the text is cleared, so the caller keeps the geometry it had for a
    // maximised window.
    if (isFirstWindowShown(view) && daf_ismaximized(window.c_str())) return 0;
    geometry.clear();
    int width = 0, height = 0, x = 0, y = 0;
    if (!isFirstWindowShown(view) || kit_daf_getframesize(window.c_str(), &width, &height) != FNK_ERROR_OK || width <= 0 || height <= 0 ||
        kit_daf_getframelocation(window.c_str(), &x, &y) != FNK_ERROR_OK)
        return 0;
    // A window at 10, 20 that is 800 wide and 600 high gives "10 20 800 600".
    for (const int value : {x, y, width, height}) geometry += (geometry.empty() ? "" : " ") + std::to_string(value);
    return 1;
}

int gr_delete_view(int view) {
    const drawings::DatabaseScope database("Model");
    if (!database) return 0;
    const bool isOpen = applIsViewOpen(view);
    std::string geometry;  // asked for while there is a window
    if (isOpen && applIsModelViewIndex(view)) applSaveViewWindowGeometry(view, geometry);
    // The optional keeps the scope alive until the function returns, so it covers the window rows
    // as well as the update of the view's row.
    std::optional<model::NoUnsavedChangesScope_c> onlyClosed;  // it stays in the list of views
    if (!applViewSwitches().deleteRows) onlyClosed.emplace();
    const std::vector<int> windows = applGetViewWindowNumbers(view);
    qzAssert(isOpen || windows.empty(), "ViewExists || (window_cnt == 0)");
    for (const db_applwindow_s& window : models().Windows(view)) models().DeleteWindow(window.id);

    applView_t row;
    // The window rows are gone by now even when the view turns out not to be open.
    if (!isOpen || !models().ReadView(applGetViewRowId(view), row)) return 0;
    if (row.view_number != view) {
        logPrintf(2, "gr_delete_view: assertion failed: view_row.world == view_num, (%d and %d)\n", row.view_number, view);
        qzAssert(false, "!\"view_row.world != view_num\"");
    }

    const applViewSwitches_s& switches = applViewSwitches();
    bool done;
    // The row is deleted when deleteRows is set, or when deleteTemporary is set and the view has
    // no name by applViewHasName. Otherwise it is stored.
    if (!switches.deleteRows && (!switches.deleteTemporary || applViewHasName(row))) {
        // Emptied before UpdateView, so that a call of applHideView for this row finds no entry
        // and posts no second deletion.
        applViewMap()[view].row = 0;
        applDeleteViewWorld(view);
        row.geometry = geometry;
        // Row 57 gets view number -57, which differs from that of each other stored row and which
        // applShowView ignores.
        row.view_number = -row.id;
        row.visibility = 0;
        done = models().UpdateView(row);
    } else {
        done = models().DeleteView(row.id);
    }
    applClearViewRecordCache();
    if (done) dmNotifyViewClosed();
    return done;
}

int applDeleteAllViews() {
    // The list is taken before the loop, as closing changes which views are open. The answer is
    // its length, whether or not each view could be closed.
    const std::vector<int> views = applGetOpenViewIds();
    for (const int view : views) {
        wrld_clear_view_graphics(view, 0);
        gr_delete_view(view);
    }
    drawings::Drawings_i::Get()->DispatchEvents();  // with which their numbers are free again
    return static_cast<int>(views.size());
}

bool applDeleteViewRow(int view) {
    // The id stays 0 unless deleteRows is set, and then nothing is deleted.
    const int row = applViewSwitches().deleteRows ? applGetViewRowId(view) : 0;
    const drawings::DatabaseScope database("Model");
    return row && database && models().DeleteView(row);
}

// Popup menus

void gr_attach_popupmenu(const char* menu, int drawingEditor) {
    const auto attachToWorld = [menu](int view) {
        const std::string world = applGetViewWindowName(view);
        dam_detachpopupmenu(world.c_str());
        dam_attachpopupmenu(world.c_str(), menu);
    };
    if (drawingEditor) return attachToWorld(10);

    const std::vector<int> views = applGetOpenViewIds();
    if (views.empty()) return;
    // The loop makes one view after another current, so the world from before is put back at the
    // end.
    const int before = wrld_get_current_world();
    for (const int view : views) {
        if (!wrld_set_current_world(view)) continue;
        const std::string window = applGetViewFirstWindowName(view);
        // Views of type 1 carry the menu on the frame of their first window, which must therefore
        // be shown; the others carry it on their world.
        if (applGetViewType(view) != 1) {
            attachToWorld(view);
        } else if (isFirstWindowShown(view)) {
            dau_detachpopupmenu(window.c_str());
            dau_attachpopupmenu(window.c_str(), menu);
        } else {
            logPrintf(1, "gr_attach_popupmenu: frame '%s' does not exist\n", window.c_str());
            qzAssert(false, "!\"Frame does not exist\"");
        }
    }
    wrld_set_current_world(before);
}
