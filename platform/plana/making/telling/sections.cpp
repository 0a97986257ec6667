// What a section cuts: the outline of the concrete, and how it covers its bars.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/making.h"
#include "plana/making/what_to_dimension.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

// Turns the outline that a section cuts, and the bars or holes in it, into chains of points to be
// dimensioned. GatherCover sorts the corners in `section` into leaves with LeavesAcross and gives
// each leaf that has bars its own cover, while GatherSection measures the same corners side by
// side and over all. GatherPlate does without `section`: it sets `main` and `whole`, then tells
// holes and outline on opposite sides. FacesAcross changes nothing and turns to the edges of
// concrete solids when `section` is empty. GatherSection needs at least one corner there, since it
// takes the minimum and maximum of them.
std::vector<Gatherer_c::Face_s> Gatherer_c::FacesAcross(Axis_t axis) const {
    const Axis_t across = axis == X ? Y : X;
    constexpr double far = 1e300;
    std::vector<Face_s> faces;
    // A corner has no length of its own, so its face is given an endless reach across the axis.
    for (const Feature_s& corner : section) faces.push_back({corner.point.*axis, -far, far});
    for (const int part : section.empty() ? parts : std::vector<int>()) {
        const solids::Solid_t solid = state().modelLibrary->IsConcrete(part) ? plainSolid(part) : nullptr;
        for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>()) {
            const Vector_c a = geometry::TransformPoint(systemOf(view.system).toLocal, solid->vertices[size_t(edge.a)]),
                           b = geometry::TransformPoint(systemOf(view.system).toLocal, solid->vertices[size_t(edge.b)]);
            const auto [from, to] = std::minmax({a.*across, b.*across});
            // An edge that slants along the axis is no face. One from (100, 0) to (100, 300)
            // gives, for X, a face at 100 that reaches from 0 to 300.
            if (std::abs(a.*axis - b.*axis) < same) faces.push_back({a.*axis, from, to});
        }
    }
    return faces;
}

void Gatherer_c::GatherCover(const std::vector<Feature_s>& ends, Axis_t axis) {
    const Vector_c direction = directionOf(view, axis);
    const auto hasBars = [](const drView_s& other) {
        return std::ranges::any_of(all().GetObjectIds(GR_O_DRAWING_PART, other.world), [](int id) {
            const auto* part = state().current->store.Get<drPart_s>(id);
            return part && part->kind == GR_K_REBAR && !part->neighbour;
        });
    };
    // A section with bars of its own scores 10 and so goes before plain views at 0; views that cut
    // something out fall below these. Bars of neighbours don't count.
    const bool isHere = !ends.empty() && isBestView(view, [&](const drView_s& other) {
        if (!shows(other, direction)) return unseen;
        return isSection(other) && hasBars(other) ? 10.0 : -10.0 * cutsOut(other);
    });
    if (!isHere) return;
    const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
    const auto coverOf = [&](const std::vector<Feature_s>& bars) {
        const auto [first, last] = std::ranges::minmax(bars, {}, at);
        Chain_s cover{.kind = Chain_s::OfOne, .axis = axis, .points = {first, last}, .below = true};
        cover.bars = first.object;
        return cover;
    };
    // With no cut outline there are no leaves to measure from, so the two outermost bars make the
    // whole chain.
    if (section.empty()) return Add(coverOf(ends));
    const std::vector<std::vector<Feature_s>> leaves = LeavesAcross(axis);
    const auto nearestTo = [&](const Feature_s& f) {
        // Zero for a bar within the leaf, else the gap to its nearer face. With leaves at 0 to 70
        // and 150 to 350, a bar at 100 is 30 from the first and 50 from the second, so it belongs
        // to the first.
        const auto away = [&](const auto& leaf) { return std::max({at(leaf.front()) - at(f), at(f) - at(leaf.back()), 0.0}); };
        return std::ranges::min_element(leaves, {}, away);
    };
    for (auto leaf = leaves.begin(); leaf != leaves.end(); ++leaf) {
        const Feature_s &low = leaf->front(), &high = leaf->back();
        std::vector<Feature_s> own;
        std::ranges::copy_if(ends, std::back_inserter(own), [&](const Feature_s& f) { return nearestTo(f) == leaf; });
        if (own.empty()) continue;
        Chain_s cover = coverOf(own);
        // Copies, because `cover.points` is overwritten below while both are still needed.
        const Feature_s first = cover.points.front(), last = cover.points.back();
        cover.inside = cover.beyond = true;
        constexpr double narrow = 15;  // on paper: there the figure between the bars has no room
        // At a scale of 20 the limit is 300: a leaf of 200 gets two chains, one for the cover at
        // each face, and a leaf of 400 gets one chain of four points.
        const bool isNarrow = at(high) - at(low) < narrow * view.scale;
        cover.points = isNarrow ? std::vector{low, first} : std::vector{low, first, last, high};
        chains.push_back(cover);
        cover.points = {last, high};
        if (isNarrow) chains.push_back(cover);
    }
}

// The corners of what the section cuts, apart for each leaf of a sandwich panel: bars are covered by their own.
std::vector<std::vector<Feature_s>> Gatherer_c::LeavesAcross(Axis_t axis) const {
    const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
    std::map<int, std::vector<Feature_s>> ofParts;
    for (const Feature_s& corner : section) ofParts[corner.object].push_back(corner);
    std::vector<std::vector<Feature_s>> leaves;
    for (auto& [part, corners] : ofParts) {
        std::ranges::sort(corners, {}, at);
        leaves.push_back(corners);
    }
    // In the order of their lower faces, each leaf needs comparing only with the one before it.
    std::ranges::sort(leaves, {}, [&](const auto& leaf) { return at(leaf.front()); });
    // Parts that touch or overlap, up to a gap of 1, become one leaf. Of parts at 0 to 70, 70 to
    // 150 and 200 to 300 the first two merge, and the third stays apart as 200 lies beyond 151.
    // After a merge `i` stays, so that the next part is tested against the grown leaf.
    for (size_t i = 1; i < leaves.size();) {
        std::vector<Feature_s>& before = leaves[i - 1];
        if (at(leaves[i].front()) > at(before.back()) + 1) {
            ++i;
            continue;
        }
        before.insert(before.end(), leaves[i].begin(), leaves[i].end());
        // A part may end inside the one before it, so only sorting again makes `back` the far
        // face.
        std::ranges::sort(before, {}, at);
        leaves.erase(leaves.begin() + std::ptrdiff_t(i));
    }
    return leaves;
}

// A section is read alone: it tells the outline that it cuts, each side by the corners on it, and how large that is.
void Gatherer_c::GatherSection() {
    for (const Axis_t axis : {X, Y}) {
        const Axis_t across = axis == X ? Y : X;
        const auto at = [axis](const Feature_s& f) { return f.point.*axis; };
        const auto [first, last] = std::ranges::minmax(section, {}, at);
        const auto [low, high] = std::ranges::minmax(section, {}, [across](const Feature_s& f) { return f.point.*across; });
        const double middle = (low.point.*across + high.point.*across) / 2;
        for (const bool isLow : {true, false}) {
            // Side 2 is above or left and 3 is below or right, as in GatherPlate. Low corners are
            // thus told below for X, but at the left for Y.
            Chain_s shape{.kind = Chain_s::OfOne,
                          .axis = axis,
                          .points = {first, last},
                          .below = true,
                          .side = isLow == (axis == X) ? 3 : 2,
                          .inside = true};
            shape.beyond = true;
            std::set<long> places;
            // The insertion has to be tested last: a corner of the other side or of a chord must
            // not take up a place. Corners at 99.8 and 100.2 both round to 100 and count once.
            for (const Feature_s& corner : section)
                if ((corner.point.*across < middle) == isLow && !chords.contains({corner.object, corner.word}) &&
                    places.insert(std::lround(at(corner))).second)
                    shape.points.push_back(corner);
            constexpr size_t most = 12;  // of a curve nobody measures all
            // Two places tell no more than an overall size. An L with legs of 300 and a thickness
            // of 100 has places 0, 100 and 300 on its low side, which is told, but just 0 and 100
            // on its high side, which is not.
            if (settings.main_part_shape && places.size() > 2 && places.size() <= most) chains.push_back(shape);
        }
        if (settings.main_part_extrema || settings.assembly_extrema)
            chains.push_back({.kind = Chain_s::Overall,
                              .axis = axis,
                              .points = {first, last},
                              .below = true,
                              .side = std::max(settings.main_dimension_side - 1, 0)});
    }
}

void Gatherer_c::GatherPlate(int plate) {
    geometry::Extrema_c own;
    if (!extentIn(view.system, plate, own)) return;
    main = whole = own;
    // The outline is that of the first of `parts`, which must not be empty, whereas the holes are
    // those of `plate`.
    const std::vector<Feature_s> outline = sectionOf(parts.front(), view).corners;
    std::vector<Feature_s> holes;
    for (const Holes_s& group : settings.screw_sec_internal ? holesOf({plate}, view.system) : std::vector<Holes_s>())
        std::ranges::copy(group.centres, std::back_inserter(holes));
    for (const Axis_t axis : {X, Y}) {
        constexpr int aboveOrLeft = 2, belowOrRight = 3;
        const auto tell = [&](const std::vector<Feature_s>& points, int side) {
            Chain_s chain{.kind = Chain_s::OfOne, .axis = axis, .points = points, .side = side, .inside = true};
            chain.beyond = true;
            // Adds the plate's low and high corner along the axis, so that holes are measured from
            // its edges. Without points the chain is dropped, or it would hold these two corners
            // alone.
            for (const bool isLast : {false, true}) chain.points.push_back(cornerOf(plate, own, isLast && axis == X, isLast && axis == Y));
            if (!points.empty()) chains.push_back(chain);
        };
        tell(holes, axis == X ? aboveOrLeft : belowOrRight);
        if (outline.empty() || settings.pos_sec == 2) continue;
        const auto [first, last] = std::ranges::minmax(outline, {}, [axis](const Feature_s& f) { return f.point.*axis; });
        tell({first, last}, axis == X ? belowOrRight : aboveOrLeft);
    }
}

}  // namespace drawings
