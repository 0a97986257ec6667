/*
 * Keeps the stored view rows, the map of open views and the windows in step with each other.
 * Opening a model hides its rows, numbers and shows the wanted ones and deletes those that are
 * neither shown nor named. Reloading shows the visible rows again, storing writes window geometry
 * into the rows, and syncing removes views whose window has gone. The map holds row identifiers,
 * so the compacting callbacks have to be registered for it to stay right.
 */
#include "shell/views/model_views.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/editor_view.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/unsaved_changes.h"
#include "dialogs/controls/colour_chooser.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_openers.h"
#include "dialogs/views/view_settings.h"
#include "plana/drawings.h"
#include "shell/views/user_setup.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/libio/draw_views.h"
#include "view/table/appl_view.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/e3_view.h"
#include "view/table/view_map.h"
#include "view/world/view_extents.h"
#include "view/world/world_views.h"

namespace {

// Opening gives a hidden row its negative identifier as number, so the test for a positive one
// also protects the index check from such rows.
bool isShownModelView(const applView_t& row) { return row.visibility && row.view_number > 0 && applIsModelViewIndex(row.view_number); }

// Compacting gives rows other identifiers.

bool UpdateViewIdsAfterCompactingCB(const IdMap_t& map) {
    // Row 0 stands for a view without a row and is passed over; the others get their new
    // identifier in place.
    for (auto& [view, entry] : applViewMap())
        if (entry.row) map(entry.row, entry.row, "UpdateViewIdsAfterCompactingCB");
    return true;
}

bool UpdateLastSelectedViewIdAfterCompactingCB(const IdMap_t&) { return applClearViewRecordCache(); }

int openViewOfAll() {  // its number; 0: there is nothing to be seen
    diaViewSubject_s subject{.sets = {"standard"}, .is3d = true};
    return wrld_get_model_extents(subject.extents) ? diaOpenViewOf(subject) : 0;
}

}  // namespace

// Opening

void applOpenModelViews() {
    const drawings::DatabaseScope database("Model");
    if (!database) return;
    const model::NoUnsavedChangesScope_c onlyShown;
    applClearViewRecordCache();
    // A copy, put back near the end, so that the views opened in between leave the shared settings
    // as they were.
    const dia_view1_dialog_t settings = diaSharedViewSettings();
    applResetWindow();  // those of the last session

    // Identifiers of rows, not view numbers; those are given out below.
    std::vector<int> wanted;
    if (applUseUserDefaults()) models().BeginUserSetup(0);
    applReadViewSetup(&wanted);
    if (!diaHasCustomColours()) applReadColorFile();
    const bool mayOpen = !optOptions_c::Get().GetBool("QZ_NO_AUTO_DISPLAY_VIEWS");
    // Even with nothing to open the function goes on, since rows must still be hidden and nameless
    // ones removed.
    if (!mayOpen) wanted.clear();
    const bool isNewHere = mayOpen && !applHasViewSetup();  // a colleague has made the model: seen in 3-D, whatever plans of it there are
    if (isNewHere) {
        const std::vector<applView_t> rows = applReadAllViewRows();
        const auto isRendered = [](const applView_t& row) { return row.view_type == DR_VIEW_3D && applViewHasName(row); };
        if (const auto first = std::ranges::find_if(rows, isRendered); first != rows.end()) wanted.push_back(first->id);
    }

    // First all are hidden, so that those which are shown now appear as new ones.
    for (applView_t& row : applReadAllViewRows())
        if (row.visibility) {
            row.visibility = 0;
            applUpdateViewRowAndRedraw(row);
        }
    int shown = 0;
    for (applView_t& row : applReadAllViewRows()) {
        // The search starts behind the last number given. With rows 12, 25 and 30, of which 12 and
        // 30 are wanted, and all numbers free, 12 becomes view 1, 25 gets -25 and 30 becomes view
        // 2. A wanted row for which no number is found stays hidden like 25.
        const int view = std::ranges::count(wanted, row.id) ? applFindFreeViewNumber(shown + 1, 9) : -1;
        row.visibility = view > 0;
        row.view_number = view > 0 ? shown = view : -row.id;
        applUpdateViewRow(row);
        if (view > 0) diaApplyRepresentationToView(row.representation.c_str(), view);
        drawings::Drawings_i::Get()->DispatchEvents();
    }

    int offered = 0;
    // Asked before the deletion below, so a model that loses its last nameless rows there still
    // counts as having had views.
    const bool hasAny = !applReadAllViewRows().empty();  // a program that makes a model needs none
    for (const applView_t& row : applReadAllViewRows())
        if (row.visibility || applViewHasName(row))
            ++offered;
        else
            models().DeleteView(row.id);
    // A view of everything is opened when there were no rows at all, or when the model is new to
    // this user and none of its views could be shown.
    if (mayOpen && (!hasAny || (isNewHere && !shown))) shown = openViewOfAll();
    models().CommitChanges();
    diaRestoreViewSettings(settings);
    // Only rows that were kept count as offered, so the dialog doesn't come up empty. It also
    // appears when the option has kept the views closed.
    if (!shown && offered) diaShowNamedViewsDialog();
}

// Reloading, saving, reading in

int applReloadViews() {
    // Counts the rows read, hidden ones too, not just the views shown.
    int count = 0;
    if (const drawings::DatabaseScope database("Model"); database) {
        applClearViewRecordCache();
        if (applUseUserDefaults()) {
            models().BeginUserSetup(1);
            applReadViewSetup(nullptr);
        }
        for (const applView_t& row : applReadAllViewRows()) {
            ++count;
            if (!isShownModelView(row)) continue;
            // Has to be asked before applShowView, which opens the view; afterwards none would
            // look new.
            const bool isNew = !applIsViewOpen(row.view_number);
            applShowView(row);
            applPostOpenViewMessage(row.view_number, {isNew});
        }
        drawings::Drawings_i::Get()->DispatchEvents();
    }
    applSyncViewWindows();
    io_redraw_model();
    return count;
}

int applStoreViewGeometries() {
    const drawings::DatabaseScope database("Model");
    if (!database) return 0;
    int count = 0;
    // The former state is kept and put back, because a caller may have switched the trigger off
    // already.
    const int before = applSetViewTriggerEnabled(0);  // nothing is shown differently
    for (applView_t& row : applReadAllViewRows())
        if (row.view_number >= 0 && applIsModelViewIndex(row.view_number)) {
            // Fills the row's geometry from the window, so it must come before the row is written.
            applSaveViewWindowGeometry(row.view_number, row.geometry);
            count += applUpdateViewRow(row);
        }
    applSetViewTriggerEnabled(before);
    return count;
}

void applSyncViewWindows() {
    const drawings::DatabaseScope database("Model");
    if (!database) return;
    for (const applView_t& row : applReadAllViewRows()) {
        if (!isShownModelView(row)) continue;
        const std::string window = applGetViewFirstWindowName(row.view_number), source = applGetViewWindowName(row.view_number);
        // Without a work area the window is gone and the view is removed as well. Otherwise the
        // title is set only where it is missing or differs.
        if (!kit_daw_getworkareastate(window.c_str())) {
            gr_delete_view(row.view_number);
            drawings::Drawings_i::Get()->DispatchEvents();
        } else if (const char* title = kit_daf_getframetitle(window.c_str());
                   !title || applMakeWindowTitle(source, row.view_number) != title) {
            applSetViewWindowTitle(row.view_number, source);
        }
    }
}

void applCloseRemovedViews() {
    applSyncViewWindows();
    const std::vector<int> rows = models().GetViewIds();
    // The views are collected first and deleted in a second loop, so that the map isn't changed
    // while it is being walked.
    std::vector<int> removed;
    for (const auto& [view, entry] : applViewMap())
        if (entry.row && !std::ranges::count(rows, entry.row)) removed.push_back(view);
    for (const int view : removed) {
        gr_delete_view(view);  // its windows; there is no row
        // With row 0 the entry is skipped by later compacting and by the search above.
        applViewMap()[view].row = 0;
        applDeleteViewWorld(view);
    }
}

bool applRegisterViewCompactingCallbacks() {
    models().AddCompactionCallback("UpdateViewIdsAfterCompactingCB", UpdateViewIdsAfterCompactingCB, 1);
    return models().AddCompactionCallback("UpdateLastSelectedViewIdAfterCompactingCB", UpdateLastSelectedViewIdAfterCompactingCB, 1);
}

// Views that depend on object groups

void applReapplyFlaggedViews() {
    const drawings::DatabaseScope database("Model");
    if (!database) return;
    for (const applView_t& row : applReadAllViewRows())
        if (row.flags_c & 0x10000000) applReapplyView(row);
}

// Works on its own copy, so the caller's row keeps its flags. The flag that
// applReapplyFlaggedViews looks for is cleared and written before the view is modified; otherwise
// the next round would take the row again.
int applReapplyView(applView_t row) {
    row.flags_a &= ~0x20000000u;
    row.flags_c &= ~0x10000000u;
    applUpdateViewRow(row);
    return wrld_modify_view(row);
}

// Closing windows

int applViewFrameMayClose(int view) {
    applView_t row;
    // The order matters: the row is filled by applGetViewRecord, so its name may be read only
    // after that has succeeded. A view that isn't open may close.
    return !(applIsViewOpen(view) && applGetViewRecord(row, view) && edobIsEditorViewName(row.name.c_str()) &&
             edobIsCrossSectionEditorActive());
}

int applViewFrameIsFree(int view) {
    // Holds a frame back only if it is open, is the cross-section view and an edit is under way
    // there.
    return !(applIsViewOpen(view) && view == diaProfileCrossSectionView() && diaProfileIsCrossSectionEditOpen());
}
