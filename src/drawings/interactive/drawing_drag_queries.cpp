/*
 * Decides whether a drag may begin at a point, and may change the selection while doing so. In the
 * drawing editor the point is picked and the hits are searched: for a move in the drawing's own
 * world first for handles, then for whole objects. A hit that is already selected is enough;
 * otherwise smart selection may select one. Outside that editor the model queries answer.
 */
#include <algorithm>
#include <array>
#include <optional>

#include "base/options/opt_options.h"
#include "drawings/interactive/drag_queries.h"
#include "drawings/selection/picker.h"
#include "drawings/selection/selection_info.h"
#include "plana/drawings.h"
#include "view/selection/pick_state.h"
#include "view/world/work_area_zoom.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isDrawingEditor() { return plana().GetEditorMode() == drawings::EDITOR_DRAWING; }

constexpr std::array resizeRotateDragTypes = {GR_O_DIMENSION,     GR_O_GRAPHIC_OBJECT, GR_O_TEXT,       GR_O_MARK,  GR_O_SECTION_MARK,
                                              GR_O_DRAWING_VIEWS, GR_O_WELD,           GR_O_LEADERLINE, GR_O_PLUGIN};
constexpr std::array onlyMovedTypes = {GR_O_FOREIGN_OBJECT, GR_O_GRID_LINE, GR_O_DETAIL_MARK};

bool isSmartSelectOn() { return wrld_query_value_or_default("smart_select", 0); }
bool isViewHandleSmartSelectEnabled() {
    // Read once, at the first call; a later change of the option has no effect while the program
    // runs.
    static const bool isEnabled = !optOptions_c::Get().GetBool("QZ_DISABLE_DRAWING_VIEW_HANDLE_SMART_SELECT");
    return isEnabled;
}

grseCandidates_t pickAt(const char* workarea, double x, double y) {
    grsePicker_c picker;
    // The pick reaches 10 pixels, turned into units of the work area: at 0.5 units a pixel that is
    // 5 units.
    picker.RunPointPick({x, y, 0}, selt_get_selectable_types(), workarea, 10 * selt_get_workarea_pixel_size(workarea));
    return picker.GetCandidates();
}

// A leader line is dragged by the object it belongs to. The sub-object is dropped, so the answer
// is a whole object.
drSelected_s ownerOf(const drSelected_s& item) {
    if (item.type != GR_O_LEADERLINE) return {item.id, 0, item.type};
    const int owner = plana().GetOwner(item.id);
    return {owner, 0, plana().GetObjectType(owner)};
}

// --- Handles

bool selectsHandles() {
    const drSelection_t selected = grseSelectionInfo_c().Items();
    // The first selected item decides. With nothing selected the type is 0, which leaves it to the
    // smart select switch.
    const int type = selected.empty() ? 0 : selected.front().type;
    if (type == GR_O_DIMENSION || type == GR_O_DIM_SET) return false;
    return type == GR_O_DRAWING_VIEWS ? isViewHandleSmartSelectEnabled() : isSmartSelectOn();
}

bool smartSelect(const drSelected_s& handle) {
    // Handles are taken over just when a single object is selected, so that a larger selection is
    // not lost.
    if (selt_count_selected(false) != 1) return false;
    grseClearSelectionEx(false);
    // The selection is cleared before this, so the handle and its owner are all that is selected
    // afterwards.
    grseSelectObject(handle);
    grseSelectObject(ownerOf(handle));
    return true;
}

bool grcmdQueryViewHandleDrag(const grseCandidates_t& hits) {
    const auto isHandle = [](const grseCandidate_s& hit) { return hit.sub > 0; };
    // A selected handle under the mouse begins the drag with the selection untouched, so several
    // selected handles stay together.
    if (std::ranges::any_of(hits, [&](const grseCandidate_s& hit) { return isHandle(hit) && grseIsItemSelected(hit); })) return true;
    const auto handle = std::ranges::find_if(hits, isHandle);
    if (handle != hits.end() && selectsHandles() && smartSelect(*handle)) return true;
    // Handles selected earlier are let go before the caller looks for whole objects.
    grseUnselectAllSubObjects();
    return false;
}

// --- Whole objects

template <class Test>
bool grcmdFindObjectToDrag(const grseCandidates_t& hits, Test isDraggable) {
    std::optional<grseCandidate_s> best;
    for (const grseCandidate_s& hit : hits) {
        if (!isDraggable(hit.type)) continue;
        // A selected object wins over a nearer one that is not: with hits at 1 unselected and at 4
        // selected the answer is yes, and the selection stays.
        if (grseIsItemSelected(ownerOf(hit))) return true;
        // Of hits at the same distance the first one stays.
        if (!best || hit.distance < best->distance) best = hit;
    }
    // When something else is selected, the drag is refused rather than that selection replaced.
    if (!best || selt_count_selected(false) || !isSmartSelectOn()) return false;
    selt_unselect_all();
    const drSelected_s object = ownerOf(*best);
    grseSelectObject(object);
    // Asked again, because an object that did not become selected must not begin a drag.
    return grseIsItemSelected(object);
}

bool isResized(int type) { return std::ranges::count(resizeRotateDragTypes, type) > 0; }
bool isMoved(int type) { return isResized(type) || std::ranges::count(onlyMovedTypes, type) > 0; }

}  // namespace

bool grcmdQueryMove(const char* world, const char* workarea, double x, double y) {
    if (!isDrawingEditor()) return grcmdQueryModelMove(world, workarea, x, y);
    const grseCandidates_t hits = pickAt(workarea, x, y);
    // Handles come first, since they lie on objects that would be found as well.
    return (world == plana().GetDrawingWorldName() && grcmdQueryViewHandleDrag(hits)) || grcmdFindObjectToDrag(hits, isMoved);
}

bool grcmdQueryResizeOrRotate(const char* world, const char* workarea, double x, double y) {
    if (!isDrawingEditor()) return grcmdQueryModelResizeOrRotate(world, workarea, x, y);
    // Handles are not looked for here, and without selectable types nothing is picked.
    return !selt_get_selectable_types().empty() && grcmdFindObjectToDrag(pickAt(workarea, x, y), isResized);
}
