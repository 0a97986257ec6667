/*
 * Turns clicks, rectangles and double clicks in model views into changes of the selection.
 * selt_pick_objects gathers hits from the 2-D kit or the 3-D world, pickAndFilter reorders,
 * filters and narrows them, and selt_model_select then selects, toggles, activates or lights up by
 * the mode it was given. The sorter and the callbacks sit in one shared settings object that the
 * setters at the end fill. Listeners are told last, when the selection is complete, and not at all
 * for a resting pointer.
 */
#include "view/selection/model_selection.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <tuple>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "dialogs/frame/status_bar.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "lineara/pick.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_hits.h"
#include "view/selection/hanging_unseen.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_views.h"
#include "view/selection/hit_lists.h"
#include "view/selection/pick_state.h"
#include "view/selection/rollover.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_scopes.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/view_table.h"

namespace {

struct Settings_s {
    bool selectsViews = false;
    void (*sorter)(drSelection_t&) = nullptr;
    seltSinglePick_t singlePick = nullptr;
    std::function<void(const std::vector<int>&)> referenceList;
    std::function<void(int)> referenceSingle;
};
// Made at first use, so a setter may be called while other static objects are still being built.
Settings_s& settings() {
    static Settings_s all;
    return all;
}

bool isModelTheTarget() { return qzAssert(!sel_is_drawing_mode(), "!\"Model selection called when in drawing mode\""); }

// --- 2-D views

std::vector<seltKitPick_t> kitHits() {
    std::vector<seltKitPick_t> hits;
    // Cancel is asked before each read. What was read until then is still returned, so callers may
    // get a partial list.
    for (std::optional<seltKitPick_t> hit; !cncl_cancel_pressed() && (hit = selt_next_kit_pick());) hits.push_back(*hit);
    return hits;
}

// Handles of floors hide each other from above: the one in front is meant.
void putFrontFirst(std::vector<seltKitPick_t>& hits, const char* world, double x, double y) {
    geoTransformation_t display;
    if (hits.size() < 2 || !applGetViewDisplayTransformation(applGetViewNumberFromName(world, x, y), display)) return;
    const geometry::SystemScope there(display);
    // Pieces with a box come first, the highest z leading; all others share the lowest value and
    // keep their order behind them. In pickAtPoint this order survives only between hits that its
    // own sort finds equal.
    std::ranges::stable_sort(hits, std::greater(), [](const seltKitPick_t& hit) {
        constexpr double behindAll = std::numeric_limits<double>::lowest();
        geometry::Extrema_c box;
        return hit.sub && models().GetExtrema(hit.id, 0, box) ? box.max.z : behindAll;
    });
}

bool isOfConnection(int type) {
    constexpr int inComponent = 100;
    return type > inComponent || type == SEL_JOINT || type == SEL_MACRO;
}

void pickAtPoint(const char* world, const char* workarea, const std::vector<int>& types, double x, double y, drSelection_t& picked,
                 bool prefersHandles) {
    ziv_p_picworld(kit_daw_getworldpointer(world), kit_daw_getworkareapointer(workarea), x, y, types.data(), static_cast<int>(types.size()),
                   selt_kit_pick_tolerance(workarea));
    std::vector<seltKitPick_t> hits = kitHits();
    putFrontFirst(hits, world, x, y);
    const double pixel = selt_get_workarea_pixel_size(workarea);
    for (seltKitPick_t& hit : hits) hit.distance = selt_weighted_distance(hit, x, y, pixel);
    const auto isOnHandle = [&](const seltKitPick_t& hit) { return selt_is_on_handle(hit, x, y, pixel); };
    // The preference takes effect only if the pointer really is on a handle; otherwise connections
    // compete by distance like the rest.
    const bool isHandleMeant = prefersHandles && std::ranges::any_of(hits, isOnHandle);
    std::ranges::stable_sort(hits, {}, [&](const seltKitPick_t& hit) {
        // False sorts before true. When a handle is meant, a connection hit elsewhere goes to the
        // end, however near it is. Then the weighted distance counts, and at equal distance a
        // piece comes before a whole object.
        return std::tuple(isHandleMeant && isOfConnection(hit.type) && !isOnHandle(hit), hit.distance, hit.sub == 0);
    });
    picked.insert(picked.end(), hits.begin(), hits.end());
}

void pickInArea(const char* workarea, const std::vector<int>& types, double x1, double y1, double x2, double y2, drSelection_t& picked) {
    const auto hitsOf = [&](bool isCrossing) {
        dxp_pickarea_window(kit_daw_getworkareapointer(workarea), types.data(), static_cast<int>(types.size()), isCrossing, x1, y1, x2, y2);
        return kitHits();
    };
    // The first pass takes objects as wholes, so several pieces of one give repeats, which
    // selt_pick_objects removes.
    for (const seltKitPick_t& hit : hitsOf(x2 <= x1 || glCrossingSelectionOn()))
        if (selt_stands_for_whole_object(hit, x1, y1, x2, y2)) picked.push_back({hit.id, 0, hit.type});
    // A rectangle drawn to the right also takes the pieces that it merely touches, so a second
    // pick with crossing is needed. It follows the loop above, which has already read the first
    // pick from the kit.
    if (x1 < x2) std::ranges::copy_if(hitsOf(true), std::back_inserter(picked), [](const seltKitPick_t& hit) { return hit.sub != 0; });
}

// --- From hits to the selection

void selt_keep_nearest_node(drSelection_t& picked) { picked.resize(1); }

// Where a part was cut with another one, who clicks on that means the part that he sees, not the cut in its place.
void putPartsBeforeTheirCuts(drSelection_t& picked) {
    constexpr int global = 3;
    constexpr double same = 1;
    geometry::Extrema_c cut;
    // Nothing is moved unless a cut leads the list and its box is known.
    if (picked.front().type % 100 != SEL_CUT || !models().GetExtrema(picked.front().id, global, cut)) return;
    const auto part = std::ranges::find_if(picked, [&cut](const drSelected_s& hit) {
        geometry::Extrema_c box;
        return hit.type % 100 == SEL_PART && models().GetExtrema(hit.id, global, box) && geometry::Distance(box.min, cut.min) < same &&
               geometry::Distance(box.max, cut.max) < same;
    });
    // Moves the part to the front and keeps the order of the others: cut, bolt, part becomes part,
    // cut, bolt.
    if (part != picked.end()) std::rotate(picked.begin(), part, part + 1);
}

drSelection_t pickAndFilter(const char* world, const char* workarea, double x1, double y1, double x2, double y2,
                            bool prefersHandles = true) {
    drSelection_t picked;
    bool isPoint = selt_pick_objects(world, workarea, picked, x1, y1, x2, y2, prefersHandles);
    if (isPoint && !picked.empty()) putPartsBeforeTheirCuts(picked);
    if (const seltPickFilter_t filter = selt_get_pick_filter(); filter && !picked.empty()) filter(picked, isPoint, x1, y1, x2, y2);
    // A filter may have put in the same object twice, so repeats are removed once more.
    sel_remove_repeated_hits(picked);
    // Neither sorter is given an empty list; the usual one resizes to 1, which would make up an
    // entry there.
    if (isPoint && !picked.empty()) (settings().sorter ? settings().sorter : selt_keep_nearest_node)(picked);
    return picked;
}

void selt_expand_related_objects(drSelection_t& picked) {  // surface treatments that belong together
    if (!sel_get_select_switches().sel_custom_objects) return;
    model::Model_i& library = *model::Model_i::Get();
    // The count is taken beforehand, so treatments added in the loop aren't expanded in turn. An
    // index is used because push_back may move the elements.
    for (size_t i = 0, count = picked.size(); i < count; ++i)
        if (picked[i].type == SEL_SURFACE || picked[i].type == SEL_SURFACE_INSIDE)
            for (const int id : library.GetRelated(picked[i].id, DB_SURFACING))
                if (library.dbGetObjectType(id) == DB_SURFACING) picked.push_back({id, 0, SEL_SURFACE});
    sel_remove_repeated_hits(picked);
}

void selt_select_picked_view(int mode, const char* world, double x, double y) {
    const int view = applGetViewNumberFromName(world, x, y);
    if (view < 1 || !applIsModelViewIndex(view) || mode == FNK_EVENT_ROLLOVER) return;
    io_redraw_highlighted();
    selt_select_object(mode, view, 0, DB_VIEW);
}

void selectPicked(int mode, drSelection_t picked) {
    // Counted before the expansion: one clicked surface doesn't become a multiple selection
    // through the treatments that come with it.
    selt_set_multiple_selection(picked.size() > 1);
    selt_expand_related_objects(picked);
    if (!isModelTheTarget()) return;
    if (mode == FNK_EVENT_ROLLOVER) {
        // With several hits nothing lights up, and the selection is left alone in either case.
        if (picked.size() == 1) selt_rollover_highlight(picked[0].id, picked[0].sub, picked[0].type);
        return;
    }
    // Objects enter the selection by id and piece, whatever order the pick found them in.
    std::ranges::sort(picked, {}, [](const drSelected_s& hit) { return std::pair(hit.id, hit.sub); });
    selt_clear_rollover();
    io_redraw_highlighted();
    // Has to last for the whole loop: with 300 hits neither dimensions nor handles are drawn for
    // any of them.
    const selDimensionsOfFew_c dimensions(picked.size());
    for (const drSelected_s& hit : picked) {
        // Cancelling leaves nothing selected, including what an extending pick had found selected
        // before.
        if (cncl_cancel_pressed()) return void(selt_unselect_all());
        selt_select_object(mode, hit.id, hit.sub, hit.type);
    }
}

void activate(drSelected_s hit, const Vector_c& at) {
    // The first of the two clicks has brought up the handles, and those of a straight part have no properties of their own.
    if (hit.type % 100 == SEL_PART && !model::Model_i::Get()->GetCornerCount(hit.id)) hit.sub = 0;
    if (settings().singlePick) settings().singlePick(hit.id, hit.sub, hit.type, at);
}

void selt_notify_reference_model_selection(int mode) {
    const bool wantsList = settings().referenceList && (mode == FNK_EVENT_SELECT || mode == FNK_EVENT_TOGGLE ||
                                                        mode == FNK_EVENT_MULTISELECT || mode == FNK_EVENT_MULTITOGGLE);
    if (!wantsList && !(settings().referenceSingle && mode == FNK_EVENT_ACTIVATE)) return;
    std::vector<int> ids;
    // Reads the selection as it is now, not the hits of this pick. The cursor is closed before a
    // callback runs.
    const int cursor = selt_open_select_cursor();
    for (int id, sub, type; selt_fetch_row(cursor, &id, &sub, &type);)
        if (type == SEL_REFERENCE && !sub) ids.push_back(id);
    sel_close_cursor(cursor);
    // A selection without reference models is reported as a list with a single 0. The callback for
    // one model is called only if exactly one is selected.
    if (wantsList)
        settings().referenceList(ids.empty() ? std::vector{0} : ids);
    else if (ids.size() == 1)
        settings().referenceSingle(ids[0]);
}

}  // namespace

double selt_kit_pick_tolerance(const char* workarea) {
    constexpr int pickRadius = 10;  // pixels
    // At 0.5 units to a pixel this gives 5 units.
    return pickRadius * selt_get_workarea_pixel_size(workarea);
}

bool selt_pick_objects(const char* world, const char* workarea, drSelection_t& picked, double x1, double y1, double x2, double y2,
                       bool prefersHandles) {
    const std::vector<int> types = selt_get_selectable_types();
    if (types.empty()) return false;
    bool isPoint = true;
    if (selt_is_3d_view(world)) {
        AddObjectToSelectList(picked, types, prefersHandles, [] { return cncl_cancel_pressed() != 0; });
        // In a 3-D view the state of the mouse tells whether it was an area; the coordinates
        // aren't looked at.
        isPoint = !glIsAreaSelectionActive();
    } else if (const double size = std::max(std::abs(x2 - x1), std::abs(y2 - y1)); size == 0 || size < selt_kit_pick_tolerance(workarea)) {
        pickAtPoint(world, workarea, types, x1, y1, picked, prefersHandles);
    } else {
        pickInArea(workarea, types, x1, y1, x2, y2, picked);
        isPoint = false;
    }
    sel_remove_repeated_hits(picked);
    return isPoint;
}

void selt_model_select(const char* world, const char* workarea, int mode, double x1, double y1, double x2, double y2) {
    if (!world || !workarea) return;
    // Optional, so that it can end before the function does: ahead of the activation callback in
    // one case and of the listeners in the other.
    std::optional<seltCancelDialog_c> cancel(std::in_place);
    // A double click means the connection at the end of a beam, though its first click has brought up the handle there.
    const drSelection_t picked = pickAndFilter(world, workarea, x1, y1, x2, y2, mode != FNK_EVENT_ACTIVATE);
    if (mode == FNK_EVENT_ACTIVATE) {
        cancel.reset();
        if (picked.size() == 1) activate(picked[0], {x1, y1, 0});
    } else {
        const seltSharedContexts_c contexts;
        // Comes after the pick, so the hits were found with the old selection still in place.
        // Toggling and extending keep that selection.
        if (mode == FNK_EVENT_SELECT || mode == FNK_EVENT_MULTISELECT) selt_unselect_all();
        if (picked.empty()) selt_clear_rollover();
        if (picked.empty() && settings().selectsViews) selt_select_picked_view(mode, world, x1, y1);
        if (!picked.empty()) selectPicked(mode, picked);
        if (mode == FNK_EVENT_TOGGLE || mode == FNK_EVENT_MULTITOGGLE) {
            const ioViewScope_c restored;
            // Needs the clicked view to be current; the scope brings back the former one.
            if (io_activate_view(applGetViewNumberFromName(world, x1, y1))) sel_unselect_hanging_unseen(picked);
        }
    }
    cancel.reset();
    ziv_w_flush();
    if (mode != FNK_EVENT_ROLLOVER && isModelTheTarget()) sel_notify_listeners();
    selt_notify_reference_model_selection(mode);
}

int selt_model_click(const char* world, const char* workarea, double x, double y) {
    constexpr int shiftKey = 16, controlKey = 17;
    if (!world || !workarea) return 0;
    if (!qzAssert(drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING,
                  "!\"Model selection callback when in drawing mode!\""))
        return 1;
    // Control wins when both keys are down.
    const int mode = tools::getasynckeystate(controlKey) ? FNK_EVENT_TOGGLE
                     : tools::getasynckeystate(shiftKey) ? FNK_EVENT_EXTEND
                                                         : FNK_EVENT_SELECT;
    const drSelection_t picked = pickAndFilter(world, workarea, x, y, x, y);
    // Unlike selt_model_select, a click on nothing leaves the selection as it is, and so does a
    // plain click on something selected. Both answer 1, as a click that was dealt with; 0 is for a
    // missing world or work area.
    if (picked.empty() || (mode == FNK_EVENT_SELECT && selt_is_object_selected(picked[0].id, picked[0].sub, 0))) return 1;
    // Picks anew at the same point, so the hits above serve only to decide whether to go on.
    selt_model_select(world, workarea, mode, x, y, x, y);
    diaSetSelectedCountStatus(0);
    return 1;
}

void selt_set_select_views_on_empty_pick(int on) { settings().selectsViews = on; }
void selt_set_pick_sorter(void (*sorter)(drSelection_t&)) { settings().sorter = sorter; }
void selt_set_single_pick_callback(seltSinglePick_t callback) { settings().singlePick = callback; }
void selt_set_reference_model_list_callback(std::function<void(const std::vector<int>&)> callback) {
    settings().referenceList = std::move(callback);
}
void selt_set_reference_model_single_callback(std::function<void(int)> callback) { settings().referenceSingle = std::move(callback); }
