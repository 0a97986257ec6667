/*
 * Turns a pick at a point or in a rectangle into a sorted set of candidates. Each run starts one
 * or more picks in the graphics library, and CollectHits must empty the list of hits after each
 * before the next one starts. Objects that belong to a plug-in object are not offered as such but
 * stand for it. Results of the passes add up in the same set, which is why a picker serves for one
 * pick.
 */
#include "drawings/selection/picker.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <vector>

#include "base/kit/fenestra_interface.h"
#include "geometry/vector_math.h"
#include "lineara/pick.h"
#include "lineara/segments.h"
#include "plana/drawings.h"
#include "view/selection/pick_state.h"

namespace {

bool has(std::span<const int> types, int type) { return std::ranges::find(types, type) != types.end(); }

bool isHandle(const seltKitPick_t& hit) {
    constexpr int handleLayer = 1000;
    return dxs_getsegmentlayer(hit.segment) == handleLayer;
}

// Goes through all objects of the drawing, so its cost grows with the drawing.
std::set<int> childrenOf(int plugin) {
    std::set<int> children;
    for (const int id : drawings::Drawings_i::Get()->GetObjectIds(0))
        if (grclaPlugin_c::IsPluginChild(id) == plugin) children.insert(id);
    return children;
}

}  // namespace

// Id and sub settle ties, which gives the set a strict order. Hits that agree in rank, distance,
// id and sub count as one, even if their types differ.
bool grseIsBetter_s::operator()(const grseCandidate_s& a, const grseCandidate_s& b) const {
    if (a.priority != b.priority) return a.priority > b.priority;
    if (a.distance != b.distance) return a.distance < b.distance;
    return std::tie(a.id, a.sub) < std::tie(b.id, b.sub);
}

void grsePicker_c::RunPointPick(const Vector_c& point, std::span<const int> types, const char* window, double tolerance) {
    dxkwindow_s* where = kit_daw_getworkareapointer(window);
    if (!where) return;
    // Pointer and handle size must be there before CollectHits, which measures with both.
    pointer = point;
    constexpr double halfInPixels = 8.5;
    // The size of a pixel depends on the zoom: at 0.2 units per pixel half a handle is 1.7 units.
    halfOfHandle = halfInPixels * selt_get_workarea_pixel_size(window);
    // What a plug-in object consists of has types of its own, which a pick by the wanted types
    // could miss. So this pass asks for everything and keeps only the plug-in objects.
    if (has(types, GR_O_PLUGIN)) {
        dxp_pick_window(where, nullptr, 0, point.x, point.y, tolerance);
        CollectHits(TAKE_PLUGINS, false);
    }
    dxp_pick_window(where, types.data(), static_cast<int>(types.size()), point.x, point.y, tolerance);
    // Without types the pass above is left out, as has() finds nothing in an empty list; this one
    // then takes plug-in objects too.
    CollectHits(TAKE_OBJECTS | (types.empty() ? TAKE_PLUGINS : 0), false);
}

void grsePicker_c::RunAreaPick(const Vector_c& first, const Vector_c& second, std::span<const int> types, const char* window,
                               grseAreaPickMode_e mode) {
    dxkwindow_s* where = kit_daw_getworkareapointer(window);
    if (!where) return;
    const auto pick = [&](std::span<const int> wanted, grseAreaPickMode_e how) {
        dxp_pickarea_window(where, wanted.data(), static_cast<int>(wanted.size()), how, first.x, first.y, second.x, second.y);
    };
    const bool onlyInside = mode == GRSE_PICK_ONLY_INSIDE;
    if (has(types, GR_O_PLUGIN)) {
        pick({}, mode);
        CollectHits(TAKE_PLUGINS, onlyInside);
    }
    pick(types, mode);
    CollectHits(TAKE_OBJECTS | (types.empty() ? TAKE_PLUGINS : 0), onlyInside);
    if (!onlyInside) return;
    // Pieces, such as handles, are also taken where the rectangle only touches them, though whole
    // objects must lie inside.
    pick(types, GRSE_PICK_PARTIAL_PICK);
    CollectHits(TAKE_PIECES, false);
}

// Handles cover each other: the one is meant in whose middle the pointer is, not the one whose edge is near.
double grsePicker_c::DistanceOf(const seltKitPick_t& hit) const {
    double left, bottom, right, top;
    // Area picks have no pointer and keep the distance of the library, as does a handle whose box
    // can't be had.
    if (!pointer || !isHandle(hit) || dxs_getsegmentboundingbox(hit.segment, &left, &bottom, &right, &top) != 0) return hit.distance;
    return geometry::Distance(*pointer, Vector_c{(left + right) / 2, (bottom + top) / 2, 0});
}

// Reads the hits until none is left. Take tells which kinds become candidates; a hit on a child of
// a plug-in object yields the plug-in object, or with TAKE_PIECES alone the piece itself.
void grsePicker_c::CollectHits(int take, bool onlyInside) {
    std::map<int, std::set<int>> pickedChildren;  // by plug-in object
    while (const auto hit = selt_next_kit_pick()) {
        // What lies beside a handle is meant as often as the handle.
        if (!onlyInside && hit->distance > halfOfHandle && isHandle(*hit)) continue;
        const grseCandidate_s candidate{{hit->id, hit->sub, hit->type}, DistanceOf(*hit), selt_get_rank_in_drawing(*hit)};
        const int plugin = grclaPlugin_c::IsPluginChild(hit->id);
        if (plugin && take & TAKE_PLUGINS) {
            if (onlyInside)
                pickedChildren[plugin].insert(hit->id);
            else
                candidates.insert({{plugin, 0, GR_O_PLUGIN}, candidate.distance, candidate.priority});
        } else if ((!plugin && take & TAKE_OBJECTS) || (take & TAKE_PIECES && hit->sub > 0)) {
            candidates.insert(candidate);
        }
    }
    // A plug-in object is inside only if all its children are: with children 5, 6 and 7, picking 5
    // and 6 gives nothing.
    for (const auto& [plugin, picked] : pickedChildren)
        if (picked == childrenOf(plugin)) candidates.insert({{plugin, 0, GR_O_PLUGIN}});
}
