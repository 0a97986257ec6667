/*
 * Collects what the picker has hit and turns it into ordered lists of picked or selected objects.
 * Hits are appended one by one to a list shared by the whole file, which can be cleared, saved and
 * restored. The two AddObject functions copy the hits of the wanted types, push those that lie
 * inside a covering body behind its face, adjust the depths of handles and symbols, and sort the
 * copies by depth and distance. For rectangles, further rules decide whether an object counts as
 * enclosed. Both results tell whether anything of the model was hit, even if no wanted type was
 * among it.
 */
#include "view/mouse3d/pick_hits.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "view/dgl/handle_symbols.h"
#include "view/dgl/temporary_graphics.h"
#include "view/dgl/temporary_materials.h"
#include "view/kit/dzx_symbols.h"
#include "view/mouse3d/mouse_events.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"

using geometry::Dot;

namespace {

constexpr int inComponent = 100;
constexpr unsigned handleFlags = 0x4000000;

std::vector<glPickHit_t> hits, savedHits;
bool toleratesOpaqueSurfaces = false;

bool is(int type, int plain) { return type == plain || type == plain + inComponent; }
bool isOfModel(const glPickHit_t& hit) {
    constexpr int originOrMeasure = 90;
    return hit.type != SEL_WORK_AREA && hit.type != originOrMeasure;
}
// The flags are compared as a whole, so a hit with further bits set is not a handle.
bool isHandle(const glPickHit_t& hit) { return hit.sub && hit.flags == handleFlags; }
bool has(std::span<const int> types, int type) { return std::ranges::find(types, type) != types.end(); }

bool isStillShown(const glPickHit_t& hit) {  // it may have been deleted while a button was held
    const GlLayerRow* layer = glSelectLayerRowByGlLayer(hit.glLayer);
    // A hit without a layer, with glLayer 0, can't be looked up and counts as shown; one whose
    // layer has gone does not.
    if (!layer) return !hit.glLayer;
    return layer->rowsOfId.Contains(hit.id);
}

// The order of glPickHitCompare is not transitive, which sorting needs. Grids come last, as in flat views: they run along most parts. Of
// handles that hide each other, as those of floors do from above, the one in front is meant.
std::tuple<bool, double, double, double> sortKey(const glPickHit_t& hit) {
    // Rounding puts each value in one fixed class. Depths 0, 0.0006 and 0.0012 become 0, 1 and 1,
    // whereas a tolerance of 0.001 would call both neighbours equal but not the ends. Handles at
    // distances 1.98 and 2.03 both become 2.0, so that behind decides between them.
    const double distance = isHandle(hit) ? std::round(hit.distance * 10) / 10 : hit.distance;
    return {is(hit.type, SEL_GRID), std::round(hit.depth * 1000), distance, hit.behind};
}

bool isBesideBar(const glPickHit_t& hit) { return hit.kind == GL_HIT_FACE && is(hit.type, SEL_REBAR); }  // thin bars are met from afar

const glPickHit_t* nearestOpaqueFace() {  // or one that is transparent only as long as bars are made in it, where such faces are picked
    // Points into hits, so it is valid only until that list changes. Of faces at equal depth the
    // first one stays.
    const glPickHit_t* nearest = nullptr;
    for (const glPickHit_t& hit : hits) {
        if (is(hit.type, SEL_GRID)) continue;  // one sees through its planes
        const bool isCovering = hit.transparency == GL_OPAQUE || dglHasTemporaryMaterial(hit.id, 0);
        if (hit.kind == GL_HIT_FACE && !isBesideBar(hit) && isCovering && (!nearest || hit.depth < nearest->depth)) nearest = &hit;
    }
    return nearest;
}

// What the pointer only comes near to may be nearer to the eye than the slanting face under it, and yet lie inside that body.
void putBehind(const glPickHit_t& face, std::vector<glPickHit_t>& found) {
    std::unordered_map<int, double> depths;  // of bars, by their edges
    for (glPickHit_t& hit : found) {
        // Positive when the hit lies behind the plane of the face, against its normal.
        const double behind = Dot(face.point - hit.point, face.normal);
        constexpr double skin = 1;  // welds and marks lie on the face, while a part that ends flush with it lies beside it
        if (hit.id == face.id || isBesideBar(hit) || behind <= (is(hit.type, SEL_PART) ? -skin : skin)) continue;
        // Depths only grow. With a face at depth 5000, a bolt 20 behind it at 4990 moves to 5020,
        // and a part flush with it to at least 5001; a weld 0.5 behind it was skipped above.
        hit.depth = std::max(hit.depth, face.depth + std::max(behind, skin));
        if (is(hit.type, SEL_REBAR)) depths.emplace(hit.id, hit.depth);
    }
    // A bar's own faces were left out above, so they now get at least the depth found by its edge;
    // otherwise the bar would still come out in front through them.
    for (glPickHit_t& hit : found)
        if (const auto bar = depths.find(hit.id); bar != depths.end()) hit.depth = std::max(hit.depth, bar->second);
}

std::vector<glPickHit_t> hitsOfTypes(std::span<const int> types) {
    std::vector<glPickHit_t> found;
    for (const glPickHit_t& hit : hits)
        if (!hit.isShadow && isOfModel(hit) && has(types, hit.type) && isStillShown(hit)) found.push_back(hit);
    // The face is sought among all hits, so a body of a type that wasn't asked for covers the
    // others, too. A rectangle has no single line of sight, so nothing is pushed back for it.
    if (const glPickHit_t* const face = glIsAreaSelectionActive() ? nullptr : nearestOpaqueFace()) putBehind(*face, found);
    return found;
}

// ---- Rectangles

bool isMember(const glPickHit_t& hit) {
    return isHandle(hit) || (hit.sub && (hit.flags == 1 || hit.flags == 2) && dglIsListedCornerHandle(hit.id, hit.sub));
}

bool isAccessory(const glPickHit_t& hit) {  // drawn beside its object, which it doesn't bring into a rectangle
    const bool hasAccessories =
        is(hit.type, SEL_PART) || is(hit.type, SEL_ADDED_PART) || is(hit.type, SEL_CUT) || is(hit.type, SEL_SURFACE);
    // With sub 0 only subSub 3 counts; otherwise sub must be above 100000 with subSub 0, as in
    // 100001 and 0.
    return hasAccessories && (hit.sub == 0 ? hit.subSub == 3 : hit.sub > 100000 && hit.subSub == 0);
}

// Tells whether a rectangle has caught a whole bolt group. The hits are counted on the first call
// and each group's answer is kept, so an object of this class must not outlive a change of the
// hits.
class BoltsInside_c {  // bolts are drawn one by one, as part 1 or 2 of their piece
public:
    bool AreAll(const glPickHit_t& bolt) {
        if (!std::exchange(isCounted, true))
            for (const glPickHit_t& hit : hits)
                if (is(hit.type, SEL_BOLTS) && isBolt(hit.sub, hit.subSub)) found[hit.id].pieces[hit.subSub - 1].insert(hit.sub);
        Group_s& group = found[bolt.id];
        if (!group.isInside) {
            std::set<int> drawn;
            for (const GlLayerRow* layer : glListLayers())
                for (const ObjectRow& row : glListObjectRows(*layer, bolt.id))
                    if (isBolt(row.SubId, row.SubSubId)) drawn.insert(row.SubId);
            // One of the two parts has to be hit for every bolt. With bolts 1 to 4 drawn, part 1
            // hit on all four is enough, but part 1 on 1 and 2 with part 2 on 3 and 4 is not.
            group.isInside = !drawn.empty() && (group.pieces[0] == drawn || group.pieces[1] == drawn);
        }
        return *group.isInside;
    }

private:
    static bool isBolt(int sub, int subSub) { return sub > 0 && (subSub == 1 || subSub == 2); }

    struct Group_s {
        std::set<int> pieces[2];
        std::optional<bool> isInside;
    };
    std::unordered_map<int, Group_s> found;
    bool isCounted = false;
};

class BarsInside_c {  // those of a group or mesh are drawn one by one, too
public:
    BarsInside_c() {
        for (const glPickHit_t& hit : hits)
            if (isOne(hit)) ++found[hit.id];
    }
    bool AreAll(const glPickHit_t& bar) const {
        const GlLayerRow* const layer = isOne(bar) ? glSelectLayerRowByGlLayer(bar.glLayer) : nullptr;
        // Hits that aren't single bars pass, as do bars whose layer isn't found. A group with 12
        // rows and 11 hits fails. The bar must come from the hits counted in the constructor, or
        // at() throws.
        return !layer || found.at(bar.id) >= glListObjectRows(*layer, bar.id).size();
    }

private:
    static bool isOne(const glPickHit_t& hit) { return is(hit.type, SEL_REBAR) && glIsRebarLayerType(hit.layerType); }

    std::unordered_map<int, size_t> found;
};

}  // namespace

int glPickHitCompare(double depth1, double depth2, double distance1, double distance2) {
    // Depth decides first, and distance only when depths differ by less than 0.001: 10.0000 and
    // 10.0004 count as equally deep.
    if (std::abs(depth1 - depth2) >= 0.001) return depth1 > depth2 ? 1 : -1;
    if (std::abs(distance1 - distance2) >= 0.001) return distance1 > distance2 ? 1 : -1;
    return 0;
}

std::span<const glPickHit_t> glGetPickHits() { return hits; }
void glClearPickHits() { hits.clear(); }

void glKeepPickHitsNear(const Vector_c& point) {
    constexpr double beside = 300;
    std::erase_if(hits, [&](const glPickHit_t& hit) {
        geometry::Extrema_c box;
        // Only parts on object layers with known extents can be dropped; all other hits stay,
        // wherever they are.
        if (!is(hit.type, SEL_PART) || !glIsObjectLayerType(hit.layerType) || !models().GetExtrema(hit.id, 3, box)) return false;
        box.Grow(beside);
        return !box.Contains(point);
    });
}

bool glAppendObjectRowHit(const glPickHit_t& hit) {
    const bool isLabel = is(hit.type, SEL_PART) && glIsContainerLayerType(hit.layerType);
    if (isLabel || hit.type == DGL_TEMPORARY || hit.sub == 1000 || hit.id <= 10) return false;
    hits.push_back(hit);
    return true;
}

bool glAppendPointRowHit(const glPickHit_t& hit) {
    if (hit.id <= 10) return false;
    // The values follow the order of the members of glPickHit_t, so a change there has to be
    // repeated here. Though marked opaque, the hit covers nothing, since nearestOpaqueFace skips
    // grids.
    hits.push_back({hit.id, hit.sub, 0, hit.glId, 0, SEL_GRID, 0, 0, hit.kind, hit.distance, hit.depth, hit.point, hit.normal, GL_OPAQUE});
    return true;
}

bool glSavePickHits() { return !(savedHits = hits).empty(); }
// Copies, so the saved hits can be restored again. If an empty list was saved, this empties the
// current one and returns false.
bool glRestorePickHits() { return !(hits = savedHits).empty(); }
bool glPickHitsHaveType88() { return std::ranges::count(hits, SEL_REFERENCE, &glPickHit_t::type); }

// On false, point and normal are left untouched. normal may be null.
bool glGetClosestPickHit(Vector_c& point, Vector_c* normal) {
    const glPickHit_t* closest = nullptr;
    for (const glPickHit_t& hit : hits)
        if (isOfModel(hit) && (!closest || glPickHitCompare(hit.depth, closest->depth, hit.distance, closest->distance) < 0))
            closest = &hit;
    if (!closest) return false;
    point = closest->point;
    if (normal) *normal = closest->normal;
    return true;
}

std::optional<Vector_c> glGetPickedHandlePosition() {
    const glPickHit_t* nearest = nullptr;
    for (const glPickHit_t& hit : hits)
        if (isHandle(hit) && glIsSymbolLayerType(hit.layerType) && isStillShown(hit) && (!nearest || hit.fromMiddle < nearest->fromMiddle))
            nearest = &hit;
    Vector_c metres;
    // The kit's call returns nonzero on failure, which gives an empty result like finding no
    // handle.
    if (!nearest || dzx_symbolinstancegetposition(glGetCurrentGlWorld(), nearest->glLayer, nearest->glId, &metres)) return {};
    return glFromKit(metres);
}

bool glIsOpaqueSnapEnabled() { return toleratesOpaqueSurfaces || optOptions_c::Get().GetBool("QZ_OPAQUE_SNAP_PROTO"); }

void glSetTolerateOpaqueSurfaces(bool on) { toleratesOpaqueSurfaces = on; }

bool AddObjectToPickedList(std::vector<glPickHit_t>& picked, std::span<const int> types) {
    const glPickHit_t* cover = glIsOpaqueSnapEnabled() ? nearestOpaqueFace() : nullptr;
    // Entries that the caller already had in picked keep their place; only those from here on are
    // sorted.
    const auto first = static_cast<std::ptrdiff_t>(picked.size());
    for (glPickHit_t& hit : hitsOfTypes(types)) {
        // The cover is compared with the true depth, before symbols get an artificial one below.
        // Other hits on the covering object itself stay, even if they are deeper.
        if ((glIsAreaSelectionActive() && hit.sub) || (cover && hit.depth > cover->depth && hit.id != cover->id)) continue;
        constexpr double behindBodies = 1e9;  // commands ask for objects, not for the handles that cover them
        if (glIsSymbolLayerType(hit.layerType)) {
            // The true depth is kept, as the last criterion among symbols that now share one
            // depth.
            hit.behind = hit.depth;
            hit.depth = isHandle(hit) ? behindBodies : 0;
        }
        picked.push_back(hit);
    }
    std::ranges::stable_sort(picked.begin() + first, picked.end(), {}, sortKey);
    return std::ranges::any_of(hits, isOfModel);
}

bool AddObjectToSelectList(drSelection_t& selected, std::span<const int> types, bool prefersHandles,
                           const std::function<bool()>& isCancelled) {
    const bool isEnclosing = glIsAreaEnclosing(), isCrossing = glIsAreaSelectionActive() && !isEnclosing;
    const bool wantsSingleBolts = has(types, SEL_BOLT) || has(types, SEL_BOLT + inComponent);
    // The smallest step that survives the rounding in sortKey: it becomes 1, after the 0 of
    // handles, while a body at depth 5 becomes 5000.
    constexpr double behindHandles = 0.001;
    std::vector<glPickHit_t> found = hitsOfTypes(types);
    for (glPickHit_t& hit : found) {
        const bool isSymbol = glIsSymbolLayerType(hit.layerType);
        if (isHandle(hit) || isSymbol) {  // shown in front of the bodies that they stand in
            hit.behind = hit.depth;
            hit.depth = isHandle(hit) || !prefersHandles ? 0 : behindHandles;
        }
        if (isHandle(hit) && isSymbol && prefersHandles) hit.distance = hit.fromMiddle;
    }
    std::ranges::stable_sort(found, {}, sortKey);
    BoltsInside_c bolts;
    const BarsInside_c bars;
    for (const glPickHit_t& hit : found) {
        // What was selected before the cancellation stays in selected.
        if (isCancelled && isCancelled()) break;
        const bool isBolt = is(hit.type, SEL_BOLTS);
        if (isCrossing && isMember(hit)) continue;
        if (isEnclosing && !bars.AreAll(hit)) continue;
        if (isEnclosing && (isAccessory(hit) || (isBolt && !wantsSingleBolts && !isMember(hit) && !bolts.AreAll(hit)))) continue;
        // A crossing rectangle takes whole objects, so the piece becomes 0 except for grids,
        // references and bolts wanted singly. Several pieces of one object then give equal
        // entries, which this loop doesn't filter.
        const bool keepsPiece = !isCrossing || is(hit.type, SEL_GRID) || hit.type == SEL_REFERENCE || (isBolt && wantsSingleBolts);
        selected.push_back({hit.id, keepsPiece ? hit.sub : 0, hit.type});
    }
    return std::ranges::any_of(hits, isOfModel);
}
