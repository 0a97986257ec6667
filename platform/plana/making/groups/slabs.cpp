// Edges of floors, of their openings and drop panels, and joints between pours.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/openings.h"
#include "plana/making/plan_levels.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/making/wall_chains.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

// Collects the points by which slabs, their openings, drop panels and pour joints are measured
// along one axis of a view. The corners of a part are picked from its features by their word, and
// what lies outside the view's box along the axis is dropped. Where several points share a place,
// the one farthest along `up` is preferred. Drop panels and joints get this by sorting along `up`
// before `inOrder`, which keeps the first at each place; the other two collectors choose for
// themselves and return their points unsorted along the axis.
bool liesOn(const geometry::Extrema_c& pad, const geometry::Extrema_c& floor) {  // a base for a machine, or a step
    constexpr double higher = 10, same = 1;
    const auto isWithin = [&](Axis_t axis) { return pad.min.*axis > floor.min.*axis - same && pad.max.*axis < floor.max.*axis + same; };
    const auto area = [](const geometry::Extrema_c& box) { return (box.max.x - box.min.x) * (box.max.y - box.min.y); };
    // With the floor's top at 0, a pad from 0 to 150 lies on it, but one that starts at 3000
    // belongs to another storey. The area test keeps two floors of similar size from passing as
    // pad and floor.
    return isWithin(X) && isWithin(Y) && pad.max.z > floor.max.z + higher && pad.min.z < floor.max.z + higher &&
           2 * area(pad) < area(floor);
}

}  // namespace

// Openings are set out by their edges, and a floor by its border. `withLegs`: those of a wall that goes round corners, too
std::vector<Feature_s> edgesOfSlabs(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up, bool withJambs,
                                    bool withLegs) {
    constexpr double same = 0.5;
    std::vector<Feature_s> edges, border;
    const auto isNearer = [&](const Feature_s& a, const Feature_s& b) { return Dot(a.point, up) > Dot(b.point, up) + same; };
    // Adds the lowest and the highest corner along the axis. Without corners nothing is added; a
    // single one is added twice, once for each side.
    const auto addEnds = [&](const std::vector<Feature_s>& corners, std::vector<Feature_s>& to) {
        for (const double side : {-1.0, 1.0}) {
            const Feature_s* end = nullptr;
            for (const Feature_s& corner : corners) {
                // The 1 lets the first corner in, as it exceeds `same`. After that a corner wins
                // by being farther out, or by being nearer to the line at about the same place: of
                // 0, 0.3 and 4000 the low end is 0, unless 0.3 lies farther along `up`.
                const double farther = end ? side * (corner.point.*axis - end->point.*axis) : 1;
                if (farther > same || (farther > -same && isNearer(corner, *end))) end = &corner;
            }
            if (end) to.push_back(*end);
        }
    };
    const auto addOpening = [&](const Cut_s& cut) {
        constexpr size_t most = 8;  // else it is round, or nobody reads it
        if (cut.isCurved || cut.corners.size() > most) return addEnds(cut.corners, edges);
        std::vector<Feature_s> corners = cut.corners;  // each place once: where it stands askew, its ends don't tell its size
        const auto place = [axis](const Feature_s& f) { return f.point.*axis; };
        std::ranges::sort(corners, {}, place);
        for (auto at = corners.begin(); at != corners.end();) {
            // A group reaches as far as 0.5 from its first corner, so 0, 0.2, 900 and 900.4 give
            // two edges. `at` itself never matches, hence `next` moves on each time and the loop
            // ends.
            const auto next = std::find_if(at, corners.end(), [&](const Feature_s& f) { return place(f) - place(*at) > same; });
            edges.push_back(*std::max_element(at, next, [&](const Feature_s& a, const Feature_s& b) { return isNearer(b, a); }));
            at = next;
        }
    };
    for (const int part : parts) {
        // Has to come before the `continue` below, or walls that are neither seen flat nor have
        // facing legs would lose their jambs.
        if (withJambs) std::ranges::copy(jambsIn(view, part, axis, up), std::back_inserter(edges));
        const bool isFlat = isSlabSeenFlat(view, part);
        const auto legs = withLegs && !isFlat && isFromSide(view) ? facingLegsOf(part, view) : std::vector<geometry::Extrema_c>();
        if (!isFlat && legs.empty()) continue;
        std::vector<Feature_s> outline = isFromAbove(view) ? featuresOf(part, view) : std::vector<Feature_s>();
        std::erase_if(outline, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
        // Just the ends of each part go to `border`, from which the outermost two are taken after
        // the loop. Slabs from 0 to 6000 and from 6000 to 12000 so give 0 and 12000, without the
        // joint at 6000.
        addEnds(outline, border);
        constexpr int sides = 3;  // of a notch
        for (const Cut_s& cut : openingsOf(part, view.system))
            if (cut.edgeOn >= sides && cut.name.starts_with('c') &&
                (isFlat || std::ranges::any_of(legs, [&cut](const geometry::Extrema_c& leg) { return leg.Overlaps(cut.box); })))
                addOpening(cut);
    }
    addEnds(border, edges);
    // Done after the ends are chosen: a floor that goes on beyond the view then has no edge on
    // that side, instead of an inner corner that would pass for its border.
    std::erase_if(edges, [&](const Feature_s& f) { return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis; });
    return edges;
}

// Where a floor that lies in the open has its corners, and a wall its kinks. Where floors meet, beams and walls tell the joint.
std::vector<Feature_s> cornersOfFormwork(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up,
                                         bool withPads) {
    constexpr double joint = 300, same = 0.5;
    constexpr size_t most = 16;  // else it is round
    if (!isFromAbove(view)) return {};
    std::vector<std::pair<int, geometry::Extrema_c>> floors;
    for (const int part : parts)
        if (geometry::Extrema_c box; isSlabSeenFlat(view, part) && state().modelLibrary->IsContourPlate(part) && extentIn(view, part, box))
            floors.emplace_back(part, box);
    std::vector<Feature_s> corners;
    for (const auto& [floor, box] : floors) {
        std::vector<Feature_s> own = featuresOf(floor, view);
        std::erase_if(own, [](const Feature_s& f) { return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW; });
        // A floor with too many corners gives none of its own, but stays in `floors` and still
        // hides those of its neighbours.
        if (own.size() > most) continue;
        // A corner is dropped if it lies in the box of another floor, grown by 300. With floors
        // from 0 to 6000 and from 6020 to 12000 in one strip, the corners at 6000 and 6020 go,
        // those at 0 and 12000 stay. Heights aren't compared. With `withPads`, a pad and the floor
        // under it don't hide each other's corners.
        std::ranges::copy_if(own, std::back_inserter(corners), [&, floor = floor](const Feature_s& f) {
            return std::ranges::none_of(floors, [&](const auto& other) {
                geometry::Extrema_c its = other.second;
                if (other.first == floor || (withPads && (liesOn(box, its) || liesOn(its, box)))) return false;
                its.Grow(joint);
                return f.point.x > its.min.x && f.point.x < its.max.x && f.point.y > its.min.y && f.point.y < its.max.y;
            });
        });
    }
    // Added after the test against neighbouring floors, so a kink stays even where a floor covers
    // it.
    for (const int part : parts)
        if (state().modelLibrary->IsPolybeam(part) && state().modelLibrary->IsConcrete(part))
            std::ranges::copy(kinksOf(part, view), std::back_inserter(corners));
    std::erase_if(corners, [&](const Feature_s& f) { return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis; });
    std::vector<Feature_s> kept;  // each place once, by the corner that is nearest to the line
    // The first corner at a place is the one kept below, so the order decides which. The result
    // stays sorted by nearness, not along the axis.
    std::ranges::stable_sort(corners, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    for (const Feature_s& f : corners)
        if (std::ranges::none_of(kept, [&](const Feature_s& other) { return std::abs(other.point.*axis - f.point.*axis) < same; }))
            kept.push_back(f);
    return kept;
}

std::vector<Feature_s> edgesOfDropPanels(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    std::vector<Feature_s> edges;
    for (const int part : isFromAbove(view) ? parts : std::vector<int>()) {
        if (!isDropPanel(part)) continue;
        std::vector<Feature_s> corners = featuresOf(part, view);
        std::erase_if(corners, [&](const Feature_s& f) {
            return f.word < FIRST_PLATE_CORNER || f.word >= GRID_LOW || f.point.*axis < view.box.min.*axis ||
                   f.point.*axis > view.box.max.*axis;
        });
        std::ranges::copy(corners, std::back_inserter(edges));
    }
    // `inOrder` keeps the first of several points at one place, so without this sort the corner
    // there would depend on the order of the parts.
    std::ranges::stable_sort(edges, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    return inOrder(edges, axis);
}

// Joints between the pours of these parts, where they run across the line
std::vector<Feature_s> placesOfJoints(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    std::vector<Feature_s> places;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* joint = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        if (joint->kind != GR_K_POUR_BREAK || !extentIn(view, joint->model, box)) continue;
        const Vector_c size = box.max - box.min;
        const auto isDivided = [&](int part) {
            geometry::Extrema_c cast;
            return isCastInPlace(part) && extentIn(view, part, cast) && cast.Overlaps(box);
        };
        // The joint must be thinner along the axis than across it: a box of 20 by 5000 is measured
        // along X and not along Y. It must also overlap the extent of at least one of the given
        // parts that is cast in place.
        if (size.*axis < size.*(axis == X ? Y : X) && std::ranges::any_of(parts, isDivided))
            std::ranges::copy(featuresOf(joint->model, view), std::back_inserter(places));
    }
    std::erase_if(places, [&](const Feature_s& f) { return f.point.*axis < view.box.min.*axis || f.point.*axis > view.box.max.*axis; });
    std::ranges::stable_sort(places, std::greater(), [&up](const Feature_s& f) { return Dot(f.point, up); });
    return inOrder(places, axis);
}

}  // namespace drawings
