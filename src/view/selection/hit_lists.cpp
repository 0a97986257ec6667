/*
 * Collects what lies under the pointer or in a rectangle and ranks it by depth and distance.
 * selt_collect_hits asks the view and fills a list that refuses repeats; selt_pick_hits sorts it,
 * lets the filters of the pick state change it, cuts a point pick down to its first hit and passes
 * the rest to the rollover or the action. Hits of a 2-D view wait in the kit, so they are read
 * right after the pick that found them. Smaller measures are better throughout, and the weights
 * for 2-D views are made to fit that.
 */
#include "view/selection/hit_lists.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_map>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "lineara/pick.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/pick_state.h"
#include "view/selection/rollover.h"
#include "view/selection/view_switches.h"
#include "view/table/view_table.h"

namespace {

constexpr double sameMeasure = 0.001;
constexpr int handleLayer = 10;

bool isCrossing(double x1, double x2) { return x2 <= x1 || glCrossingSelectionOn(); }

// The casts keep a negative sub from spreading its sign over the id: id 5 with sub -1 gives
// 0x00000005FFFFFFFF. The type has no part in it, so the same piece under another type counts as a
// repeat.
uint64_t keyOf(const drSelected_s& hit) { return uint64_t(uint32_t(hit.id)) << 32 | uint32_t(hit.sub); }
int compareMeasures(double a, double b) { return std::abs(a - b) < sameMeasure ? 0 : a < b ? -1 : 1; }

void collectFrom3dView(seltHitList_c& hits, double x, double y) {
    std::vector<glPickHit_t> found;
    AddObjectToPickedList(found, selt_save_pick_state().types);
    const double tolerance = glGetWorldPickTolerance();
    // Puts grids after everything that has a depth. Two grids still compare as equally deep, since
    // the difference is 0, and their distances decide.
    constexpr double behindAll = std::numeric_limits<double>::max();
    for (const glPickHit_t& hit : found)
        hits.Add({{hit.id, hit.sub, hit.type}, hit.distance, hit.type % 100 == SEL_GRID ? behindAll : hit.depth, tolerance, x, y});
}

Vector_c inGroup(const char* world, double x, double y) {
    const int view = applGetViewNumberFromName(world, x, y);
    return applIsDrawingViewIndex(view) ? drawings::Drawings_i::Get()->SheetToGroup({x, y, 0}) : Vector_c{x, y, 0};
}

}  // namespace

// ---- Lists

int selt_compare_hits(const seltHit_t& a, const seltHit_t& b) {
    const int byDepth = compareMeasures(a.depth, b.depth);
    return byDepth ? byDepth : compareMeasures(a.distance, b.distance);
}

bool seltHitList_c::Add(const seltHit_t& hit) {
    if (models().GetCurrentDatabase() == model::store::DB_COMPARE && !models().IsKnownObject(hit.id)) return false;
    // The first hit of a piece wins; a later one is refused even if it is nearer.
    if (!keys.insert(keyOf(hit)).second) return false;
    hits.push_back(hit);
    return true;
}

void seltHitList_c::Sort() {  // "nearly equal" is no order to sort by, so depths are first put into layers
    std::ranges::stable_sort(hits, {}, &seltHit_t::depth);
    for (auto first = hits.begin(); first != hits.end();) {
        // A layer is measured from its first hit: of the depths 0, 0.0006 and 0.0012 the first two
        // share a layer and the third begins a new one. Depths must be finite, as infinity minus
        // itself is not a number; the layer would be empty and the loop would not advance.
        const auto last = std::find_if(first, hits.end(), [&](const seltHit_t& hit) { return compareMeasures(first->depth, hit.depth); });
        // Rounding to steps of 0.001 gives a true order: 0.0024 counts as 2 and 0.0026 as 3.
        std::ranges::stable_sort(first, last, {}, [](const seltHit_t& hit) { return std::round(hit.distance / sameMeasure); });
        first = last;
    }
}

void seltHitList_c::Apply(const std::function<void(drSelection_t&)>& rule) {
    // Without hits the rule isn't called, so it can't bring in objects of its own, for which there
    // would be no measures.
    if (hits.empty()) return;
    drSelection_t objects(hits.begin(), hits.end());
    rule(objects);

    std::unordered_set<int> staying;
    for (const drSelected_s& object : objects) staying.insert(object.id);
    std::unordered_map<int, seltHit_t> measured;
    for (const seltHit_t& hit : hits) measured.try_emplace(hit.id, hit);
    const auto gone = std::ranges::find_if(hits, [&](const seltHit_t& hit) { return !staying.contains(hit.id); });
    // For hits 10, 20 and 30 and a rule that leaves 15 and 30, the 15 gets the measures of 10,
    // while 30 keeps its own. If nothing has gone, newcomers get those of the first hit. It is a
    // copy because the list is emptied before it is used.
    const seltHit_t replaced = gone == hits.end() ? hits.front() : *gone;

    *this = {};
    for (const drSelected_s& object : objects) {
        seltHit_t hit = measured.try_emplace(object.id, replaced).first->second;
        // Replaces id, sub and type only; the measures stay.
        static_cast<drSelected_s&>(hit) = object;
        Add(hit);
    }
}

void selt_keep_best_hit(seltHitList_c& hits) {
    if (hits.empty()) return;
    const seltHit_t best = hits.front();
    hits = {};
    hits.Add(best);
}

bool selt_is_sub_object_hit(const drSelected_s& hit) {
    constexpr int knownToModel[] = {SEL_ANALYSIS_PART, SEL_ANALYSIS_NODE, SEL_ANALYSIS_LINK,   SEL_GRID,
                                    SEL_REFERENCE,     SEL_GRID_INSIDE,   SEL_REFERENCE_INSIDE};
    if (hit.sub && (hit.type == SEL_BOLTS || hit.type == SEL_BOLTS_INSIDE))  // every bolt has a number too, but stands for its group
        return hit.sub == models().GetHandleNumber(hit.id, 1) || hit.sub == models().GetHandleNumber(hit.id, 2);
    // Types outside the list need only a number; for those in it the model must know the piece as
    // well.
    return hit.sub && (!std::ranges::count(knownToModel, hit.type) || models().HasSubObject(hit.id, hit.sub));
}

bool selt_has_sub_object_hit(const seltHitList_c& hits) { return std::ranges::any_of(hits, selt_is_sub_object_hit); }

// ---- Picking

bool selt_is_3d_view(const char* world) {
    const int view = applGetViewNumberFromName(world);
    return view > 0 && applIsModelViewIndex(view) && applGetViewType(view) == DR_VIEW_3D;
}

std::optional<seltKitPick_t> selt_next_kit_pick() {
    seltKitPick_t hit;
    int pickId = 0;
    if (ziv_p_nextpic(&hit.type, &pickId, &hit.segment, &hit.distance) == -1) return {};
    hit.id = dxs_getsegmentpickid(hit.segment);
    // The kit reports the segment's own pick id when the whole was hit: 40 on segment 40 gives sub
    // 0, 3 on it gives sub 3.
    hit.sub = pickId == hit.id ? 0 : pickId;
    return hit;
}

int selt_get_rank_in_drawing(const seltKitPick_t& hit) {
    constexpr int graphics = 2, dimensions = 4;  // marks and texts lie between them
    const int layer = dxs_getsegmentlayer(hit.segment);
    // Layers 3 and 4 are ranked as 2, so distance decides among them; 1 and 5 stay as they are.
    return layer > graphics && layer <= dimensions ? graphics : layer;
}

bool selt_stands_for_whole_object(const seltKitPick_t& hit, double x1, double y1, double x2, double y2) {
    if (dxs_getsegmentlayer(hit.segment) == handleLayer) return false;
    if (!hit.sub) return true;
    double left, bottom, right, top;
    if (hit.type % 100 == SEL_GRID || dxs_getsegmentboundingbox(hit.segment, &left, &bottom, &right, &top) != 0) return false;
    // Without crossing, x1 is surely the left side, but y may run either way, hence min and max.
    return isCrossing(x1, x2) || (left >= x1 && right <= x2 && bottom >= std::min(y1, y2) && top <= std::max(y1, y2));
}

static double reachOf(double width, double pixel) {  // symbols that keep their size on the screen have no box in the model
    return std::max(width, selt_get_pick_tolerance() * pixel) / 2;
}

bool selt_is_on_handle(const seltKitPick_t& hit, double x, double y, double pixel) {
    double left, bottom, right, top;
    // A square about the middle of the handle, whose reach comes from the width for both
    // directions.
    return dxs_getsegmentlayer(hit.segment) == handleLayer && dxs_getsegmentboundingbox(hit.segment, &left, &bottom, &right, &top) == 0 &&
           std::max(std::abs(x - (left + right) / 2), std::abs(y - (bottom + top) / 2)) < reachOf(right - left, pixel);
}

double selt_weighted_distance(const seltKitPick_t& hit, double x, double y, double pixel) {
    constexpr double rankInPixels = 1000, middleSize = 100;
    double left, bottom, right, top;
    if (pixel <= 0 || dxs_getsegmentboundingbox(hit.segment, &left, &bottom, &right, &top) != 0) return hit.distance;
    const bool isOnHandle = selt_is_on_handle(hit, x, y, pixel);
    const int rank = hit.type % 100 == SEL_POINT ? 0 : hit.type % 100 == SEL_GRID ? 2 : 1;
    const double size = (isOnHandle ? 2 * reachOf(right - left, pixel) : std::hypot(right - left, top - bottom)) / pixel;
    // An object 3.7 pixels away and 100 pixels large gets 1000 + 3 + 0.5 pixels. The share for
    // size stays below 1, so it decides only between equal whole pixels. Without a pixel size, as
    // in drawings and rectangles, the plain distance is returned above.
    return (rank * rankInPixels + (isOnHandle ? 0 : std::floor(hit.distance / pixel)) + size / (size + middleSize)) * pixel;
}

void selt_collect_hits(seltHitList_c& hits, const char* world, const char* workarea, double x1, double y1, double x2, double y2,
                       bool isArea) {
    const std::vector<int>& types = selt_save_pick_state().types;
    if (types.empty() || !world) return;
    if (selt_is_3d_view(world)) return collectFrom3dView(hits, x2, y2);

    const double tolerance = selt_get_world_pick_tolerance(workarea);
    const int count = static_cast<int>(types.size());
    const bool isRectangle = isArea && std::max(std::abs(x2 - x1), std::abs(y2 - y1)) > tolerance;
    if (isRectangle)
        dxp_pickarea_window(kit_daw_getworkareapointer(workarea), types.data(), count, isCrossing(x1, x2), x1, y1, x2, y2);
    else
        ziv_p_picworld(kit_daw_getworldpointer(world), kit_daw_getworkareapointer(workarea), x2, y2, types.data(), count, tolerance);

    const Vector_c at = inGroup(world, x2, y2);
    const bool isOfModel = applIsModelViewIndex(applGetViewNumberFromName(world, x2, y2));
    const double pixel = isOfModel && !isRectangle ? selt_get_workarea_pixel_size(workarea) : 0;
    while (auto hit = selt_next_kit_pick()) {
        if (isRectangle) {
            if (isOfModel ? !selt_stands_for_whole_object(*hit, x1, y1, x2, y2) : hit->sub != 0) continue;
            // Several pieces of one object thereby become the same hit, and Add keeps one.
            hit->sub = 0;
        }
        // Commands ask for objects, not for the handles that cover them.
        const double depth = isOfModel ? dxs_getsegmentlayer(hit->segment) == handleLayer : -selt_get_rank_in_drawing(*hit);
        hits.Add({*hit, selt_weighted_distance(*hit, x2, y2, pixel), depth, tolerance, at.x, at.y});
    }
}

seltHitList_c selt_pick_hits(const char* world, const char* workarea, double x1, double y1, double x2, double y2, bool isArea, int event) {
    const seltPickState_t state = selt_save_pick_state();
    seltHitList_c hits;
    selt_collect_hits(hits, world, workarea, x1, y1, x2, y2, isArea);
    // Sorting comes before the filters because Apply takes the first hit as the best. Nothing is
    // sorted afterwards, so the order a filter leaves decides which hit a point pick keeps.
    hits.Sort();
    bool isClick = x1 == x2 && y1 == y2;
    if (state.areaFilter) hits.Apply([&](drSelection_t& objects) { state.areaFilter(objects, isClick, x1, y1, x2, y2); });
    if (state.listFilter) hits.Apply(state.listFilter);
    if (hits.empty()) selt_clear_rollover();
    if (!isArea) selt_keep_best_hit(hits);
    if (!state.action) return hits;

    for (const seltHit_t& hit : hits)
        if (event == FNK_EVENT_ROLLOVER)
            selt_rollover_highlight(hit.id, hit.sub, hit.type);
        else
            state.action(hit);
    ziv_w_flush();
    return hits;
}

seltHitList_c selt_pick_hits_at_point(const char* world, const char* workarea, double x, double y) {
    seltHitList_c hits;
    // The zeros are never read, as this is no area. The hits stay in the order in which they were
    // found.
    selt_collect_hits(hits, world, workarea, 0, 0, x, y, false);
    if (const seltListFilter_t filter = selt_save_pick_state().listFilter) hits.Apply(filter);
    return hits;
}
