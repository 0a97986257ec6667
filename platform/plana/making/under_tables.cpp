/*
 * Finds the views that tables cover and moves them clear. MakeRoomForTables opens a drawing, has
 * makeRoomForTables rearrange it if something is covered, and lets the notes on the sheet follow.
 * Drawings of an object are laid out by makeRoom; in others the covered views are tried alone
 * first, and keepArrangement steps in if that fails.
 */
#include "plana/under_tables.h"

#include "plana/list.h"
#include "plana/making/making.h"
#include "plana/making/notes_on_sheet.h"
#include "plana/making/sheet.h"
#include "plana/state.h"
#include "plana/work_on.h"

namespace drawings {

std::vector<std::string> ViewsUnderTables() {
    std::vector<std::string> names;
    for (const int id : state().current ? viewsUnderTables() : std::vector<int>()) names.push_back(state().current->ViewById(id)->name);
    return names;
}

namespace {

// Users lay out their plans themselves: there only what is covered goes elsewhere.
bool moveCovered(const drDrawing_s& d, const Arrangement_s& before) {
    model::store::SavePoint_c start(state().current->store.Journal());
    for (const int id : viewsUnderTables())
        if (const drView_s* view = state().current->ViewById(id); !view->fixed && !(view->placement & DR_VIEW_KEEPS_PLACE))
            arrangeViews(d, false, id);
    const bool isDone = viewsUnderTables().empty() && haveRoomAsBefore(before);
    // Without Keep the moves are taken back, and the next attempt starts from the old layout.
    if (isDone) start.Keep();
    return isDone;
}

}  // namespace

void makeRoomForTables(const drDrawing_s& d) {
    if (viewsUnderTables().empty()) return;
    Arrangement_s before = arrangementOfViews();
    before.areClear = true;  // as they were until the tables grew
    if (d.object) {
        makeRoom(d, before, false);
        return;
    }
    drDrawing_s atThisScale = d;
    // Set in a copy, so that the drawing's own setting stays.
    atThisScale.layout.autoscale = 0;
    if (!moveCovered(atThisScale, before)) keepArrangement(atThisScale, true, before);
}

bool MakeRoomForTables(int drawing) {
    if (all().GetDrawingStatus(drawing) & (STATUS_LOCKED | STATUS_FROZEN)) return false;
    WorkOn_c work(drawing);
    if (!work) return false;
    if (viewsUnderTables().empty()) {
        work.Leave(true);
        return false;
    }
    DrawingDb_c& db = *state().current;
    db.store.Journal().Commit();
    // Has to be made before the views move, as Follow is called after it.
    const NotesOnSheet_c notes;
    makeRoomForTables(db.Properties());
    notes.Follow();
    db.store.Journal().Commit();
    return work.LeaveChanged();
}

}  // namespace drawings
