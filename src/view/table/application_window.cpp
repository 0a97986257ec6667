/*
 * Keeps the windows on the screen in step with the window rows of the model. applAddViewWindow
 * only inserts a row; applWindowRowChanged is what removes and makes windows, through
 * applDeleteWindow and applShowWindow. The name built by gr_make_window_name is the key by which a
 * window is found again, so creating, asking and deleting must all spell it alike. The kind in the
 * row decides between a 3-D window and a work area, and the parent frame and toolbar set here
 * apply to work areas only.
 */
#include "view/table/application_window.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/popup_menus.h"
#include "fundora/log.h"
#include "plana/drawings.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"
#include "view/world/view_worlds.h"
#include "view/world/world_views.h"

namespace {

constexpr int mostWindows = 8;
// Only the sign is tested later: below zero means a 3-D window, above zero a work area.
constexpr int modelViewKind = -252, workAreaKind = 252;
constexpr int windowShown = 32, windowDeleted = 33;  // counters of the commands that can be used
const char* const popupMenu = "mdl_popup";

// Both the mode and the toolbar are read when a work area is created, so a change does not reach
// those that exist.
bool isMdi = false;
std::string windowToolbar, deletingWorkArea;

bool isShown(const std::string& window) { return kit_daw_getworkareastate(window.c_str()); }

void showWorkArea(const db_applwindow_s& row, const std::string& name) {
    const int left = kit_dao_findobject(1, "workarea", name.c_str(), 0);  // of a 3-D view that had this number before
    // An object of this name that has no world would be in the way of the new work area; one that
    // has a world stays.
    if (left && !kit_daw_getworkareaworld(name.c_str())) kit_dao_deleteobject(left);

    // A toolbar takes precedence over the parent frame, even in MDI mode.
    const char* parent = isMdi && windowToolbar.empty() ? "FNK_MDI_PARENT" : nullptr;
    const int area =
        kit_daw_createworkarea(name.c_str(), parent, row.placement, applGetViewWindowName(row.view_number).c_str(), row.title.c_str());
    // The docking attributes are set while the area exists but is not displayed yet.
    if (area && !windowToolbar.empty())
        kit_dao_setattributes(area, {{"WORKAREATYPE", "ZOOM"}, {"DOCKINGX", "BOTH"}, {"DOCKINGY", "BOTH"}, {"TOOLBAR", windowToolbar}});
    kit_daw_displayworkarea(name.c_str(), row.area);
}

}  // namespace

// Names

std::string gr_make_window_name(int window, int view) {
    if (window < 1 || window > mostWindows || view < 1 || view > 10) {
        logPrintf(2, "gr_make_window_name: invalid window or world number: %d, %d\n", window, view);
        qzAssert(false, "!\"Invalid window or world number\"");
    }
    // The view always takes two digits: view 7 gives "View_07" and view 10 gives "View_10".
    return "View_" + std::to_string(view / 10 % 10) + std::to_string(view % 10) + " window_" + std::to_string(window);
}

std::string applGetViewIndexName(int view, int window) {
    // Wrong numbers give an empty name here, and views above 10 become 10, so gr_make_window_name
    // is reached with valid numbers only.
    return view < 1 || window < 1 || window > mostWindows ? "" : gr_make_window_name(window, std::min(view, 10));
}

std::string applGetViewFirstWindowName(int view) { return applGetViewIndexName(view, 1); }

std::string applMakeWindowTitle(const std::string& source, int view) {
    std::string title = source;
    // "View_01" becomes "View 1" by the first replacement. "View_10" has no "_0" in it, so the
    // second one turns it into "View 10".
    if (!StdStringReplaceAll(title, "_0", " ")) StdStringReplaceAll(title, "_", " ");
    if (const std::string name = applGetViewName(view); !name.empty()) title += " - " + name;
    // There is room for 62 characters and the terminator, with the name of the view included.
    char text[63];
    tool_strncpy_safe(text, title.c_str(), sizeof text);
    return text;
}

void applSetViewWindowTitle(int view, const std::string& source) {
    const std::string window = applGetViewFirstWindowName(view);
    if (isShown(window)) kit_daf_setframetitle(window.c_str(), applMakeWindowTitle(source, view).c_str());
}

// Rows

std::vector<int> applGetViewWindowNumbers(int view) {
    std::vector<int> windows;
    const drawings::DatabaseScope database("Model");
    // The list is also empty when the database cannot be opened.
    if (database)
        for (const db_applwindow_s& row : models().Windows(view)) windows.push_back(row.window_number);
    std::ranges::sort(windows);
    return windows;
}

int applAddViewWindow(int view, int window, const double (&area)[4], int (&placement)[4], const std::string& title) {
    const drawings::DatabaseScope database("Model");
    if (!database || !applIsViewOpen(view)) return 0;
    const std::vector<int> used = applGetViewWindowNumbers(view);
    const auto isFree = [&](int number) { return !std::ranges::count(used, number); };
    if (window == 0)
        for (window = 1; window <= mostWindows && !isFree(window);) ++window;
    if (window < 1 || window > mostWindows || !isFree(window)) return 0;

    // Asked for after all checks, so a refused window leaves the caller's placement untouched.
    applGetViewWindowGeometry(view, placement);
    db_applwindow_s row;
    row.kind = applGetViewType(view) == 1 ? modelViewKind : workAreaKind;
    row.view_number = view;
    row.window_number = window;
    std::ranges::copy(area, row.area);
    std::ranges::copy(placement, row.placement);
    if (!title.empty()) row.title = applMakeWindowTitle(title, view);
    return models().InsertWindow(row) ? window : 0;
}

int applWindowRowChanged(const db_applwindow_s* now, const db_applwindow_s* old) {
    const int before = wrld_set_world_deletion(0);  // a window that goes takes no view along
    // A changed row has both old and new, usually with the same name. The old window has to go
    // first, because applShowWindow only redraws a window that is still there.
    if (old) applDeleteWindow(old->window_number, old->view_number);
    if (now) applShowWindow(*now);
    // The earlier setting is put back rather than a fixed one, so that calls within a caller's own
    // setting leave it as it was.
    wrld_set_world_deletion(before);
    return 0;
}

// Windows

void applShowWindow(const db_applwindow_s& row) {
    const std::string name = gr_make_window_name(row.window_number, row.view_number);
    const bool is3d = row.kind < 1;
    // A window already on the screen is redrawn only; placement and title of the row are not
    // applied to it, nor is the menu attached again.
    if (isShown(name)) {
        if (is3d)
            glInvalidateWindow(row.view_number);
        else
            daw_redrawworld(applGetViewWindowName(row.view_number).c_str());
        return;
    }
    if (is3d) {
        applView_t view;
        wrld_get_view_record(row.view_number, view);
        glCreateGlWindow(name.c_str(), row.view_number, view.id, row.placement, row.title.c_str());
    } else {
        showWorkArea(row, name);
    }
    applAttachViewPopupMenu(row.view_number, row.kind);
    gr_set_counter(windowShown, row.view_number);
}

void applDeleteWindow(int window, int view) {
    const std::string name = gr_make_window_name(window, view);
    // The 3-D window is known by its view alone and so is tied to window 1; deleting another
    // window of the view leaves it.
    if (window == 1) glDeleteGlWindow(view);
    // A work area that the dialog kit is deleting itself must not be deleted a second time from
    // here.
    if (!isShown(name) || name == deletingWorkArea) return;
    daw_deleteworkarea(name.c_str());
    gr_set_counter(windowDeleted, view);
}

void applSetDeletingWorkAreaName(const char* name) { deletingWorkArea = name ? name : ""; }

void applAttachViewPopupMenu(int view, int kind) {
    if (view < 0 || !applIsModelViewIndex(view)) return;
    const std::string world = applGetViewWindowName(view), window = applGetViewFirstWindowName(view);
    // A 3-D view has its menu on the frame of the first window. A work area has it on the world,
    // which all work areas of the view show.
    if (kind < 0) {
        if (dam_existpopupmenu(world.c_str())) dau_detachpopupmenu(window.c_str());
        dau_attachpopupmenu(window.c_str(), popupMenu);
    } else {
        dam_detachpopupmenu(world.c_str());
        dam_attachpopupmenu(world.c_str(), popupMenu);
    }
    gr_update_selection_dependent_commands(1);
}

// How they appear

bool applIsMdiMode() { return isMdi; }
// Answering the value before lets a caller switch the mode for a while and then put it back.
bool applSetMdiMode(bool on) { return std::exchange(isMdi, on); }
std::string applExchangeWindowToolbar(const std::string& toolbar) { return std::exchange(windowToolbar, toolbar); }

int applResetWindow() {
    const drawings::DatabaseScope database("Model");
    if (!database) return 0;
    for (int view = 1; view <= 10; ++view)
        for (const db_applwindow_s& row : models().Windows(view))
            if (!isShown(applGetViewIndexName(view, row.window_number))) models().DeleteWindow(row.id);
    return 0;
}
DA_CALLBACK(applResetWindow);
