/*
 * Gathers the points of dimension chains along concrete walls in views from above, for one axis
 * and the side that up points to. wallChains splits the parts into legs and gives a chain to each
 * leg with a jamb in the view. Into it go the jambs of openings, the wall's own nearest sides and
 * the faces of walls that end against it. A chain is outer if it lies near the border with nothing
 * standing beyond it; others are kept clear of figures at doors in the adjoining walls. Those
 * doors are found through facesAt and jambsIn. Results are returned by value and nothing is
 * stored.
 */
#include "plana/making/wall_chains.h"
#include "plana/making/family.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <utility>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/cut_faces.h"
#include "plana/making/making.h"
#include "plana/making/openings.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;

Axis_t across(Axis_t axis) { return axis == &Vector_c::x ? &Vector_c::y : &Vector_c::x; }

// The larger product with up is the side towards the line, whichever way up points: for y from 0
// to 200 and up (0, -1, 0) the products are 0 and -200, and near is 0.
struct Extent_s {  // of a part, along the chain and towards its line
    Extent_s(const geometry::Extrema_c& box, Axis_t axis, const Vector_c& up)
        : from(box.min.*axis), to(box.max.*axis), near(std::max(Dot(box.min, up), Dot(box.max, up))) {}
    double from, to, near;

    // Negative when there is a gap: 0 to 3000 and 2800 to 5000 share 200, while 0 to 1000 and 1500
    // to 2000 give -500.
    double Shared(const Extent_s& other) const { return std::min(to, other.to) - std::max(from, other.from); }
};

bool isWall(int part) { return familyOf(part) == Family_e::Wall && state().modelLibrary->IsConcrete(part); }

bool standsInTheWay(int part, const geometry::Extrema_c& box) {
    const auto* record = model().Get<db_part_s>(part);
    const Vector_c size = box.max - box.min;
    // Less than half as high as its smaller width: a slab of 5000 by 4000 by 200 is a floor and
    // does not hide a wall behind it.
    const bool isFloor = 2 * size.z < std::min(size.x, size.y);
    return record && !isAnyFooting(familyOf(*record)) && !isFloor;
}

// Of the other walls that end at this side of the wall
std::vector<Feature_s> facesAt(const drView_s& view, int wall, const Extent_s& own, const std::vector<int>& parts, Axis_t axis,
                               const Vector_c& up) {
    constexpr double joint = 30;
    std::vector<Feature_s> faces;
    for (const int other : parts) {
        geometry::Extrema_c box;
        if (other == wall || !isWall(other) || !extentIn(view, other, box)) continue;
        // The end of the other wall that looks at this one. With own.near at 200, a wall from 215
        // to 4000 ends 15 away, within the joint of 30.
        const double end = std::min(Dot(box.min, up), Dot(box.max, up));
        if (std::abs(end - own.near) > joint || Extent_s(box, axis, up).Shared(own) < 1) continue;
        const std::vector<Feature_s> sides = sidesOf(other, view);
        // Sides are read two by two, as the ends of one edge. Edges that run towards the line have
        // both ends at the same place along the chain, and the end closer to this wall is taken.
        // Faces flush with an end of the wall are left out.
        for (size_t i = 0; i + 1 < sides.size(); i += 2) {
            const Feature_s &a = sides[i], &b = sides[i + 1], &nearest = Dot(a.point, up) < Dot(b.point, up) ? a : b;
            const double at = a.point.*axis;
            if (std::abs(at - b.point.*axis) < 1 && at > own.from && at < own.to) faces.push_back(nearest);
        }
    }
    return faces;
}

std::vector<Feature_s> jambsOf(const drView_s& view, int part, const Leg_s& leg, Axis_t axis, const Vector_c& up) {
    constexpr double same = 0.5;
    const geometry::Extrema_c& box = leg.box;
    const auto isInLeg = [&](const Feature_s& corner) {
        return std::ranges::all_of(std::array{&Vector_c::x, &Vector_c::y}, [&](Axis_t way) {
            return corner.point.*way > box.min.*way - 1 && corner.point.*way < box.max.*way + 1;
        });
    };
    const Vector_c size = box.max - box.min;
    const double cutAt = topShownOf(view, part), thickness = size.*across(axis);
    // The leg must run along the axis for twice its thickness, be as high as that and reach up to
    // the cut. A wall that crosses the axis fails the first test.
    if (size.*axis < 2 * thickness || size.z < 2 * thickness || cutAt > box.max.z) return {};
    Vector_c along;
    along.*axis = 1;
    std::vector<Feature_s> jambs;
    for (const Cut_s& cut : openingsOf(part, view.system)) {
        // A niche is no opening: in a wall of 200 the cut has to be more than 199 deep.
        const bool isThrough = cut.box.max.*across(axis) - cut.box.min.*across(axis) > thickness - 1;
        const Vector_c hole = cut.box.max - cut.box.min;
        const bool isRound = cut.isCurved && std::abs(hole.*axis - hole.z) < 1;  // a tube that runs askew leaves more than its width
        // For a round hole the cut must lie no lower than its middle, because below that the view
        // shows less than the full width. A hole 200 high from 1000 up needs a cut above 1099.5.
        const bool tellsWidth = cut.edgeOn > 1 || (isRound && cutAt > cut.box.min.z + hole.z / 2 - same);  // and no chord
        const bool isCut = cut.box.min.z <= cutAt && cut.box.max.z >= cutAt;
        if (cut.name.starts_with('c') && isThrough && tellsWidth && isCut)
            std::ranges::copy(drawings::jambsOf(cut, view, cutAt, along, up, isInLeg), std::back_inserter(jambs));
    }
    return jambs;
}

}  // namespace

// The jambs of all legs of a part, or none if the view is not from above or the part is not of
// concrete.
std::vector<Feature_s> jambsIn(const drView_s& view, int part, Axis_t axis, const Vector_c& up) {
    if (!isFromAbove(view) || !state().modelLibrary->IsConcrete(part)) return {};
    std::vector<Feature_s> jambs;
    for (const Leg_s& leg : legsOf(part, view)) std::ranges::copy(jambsOf(view, part, leg, axis, up), std::back_inserter(jambs));
    return jambs;
}

// How far, on paper, figures reach that tell doors beside the corner in other walls which end at this side. 0: none stands in the way
double reachOfDoors(const drView_s& view, int wall, const Extent_s& own, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    constexpr double near = 25;
    double reach = 0;
    // The adjoining walls run square to this one, hence the other axis for their jambs. Distances
    // count from this wall's near side on paper: a jamb 400 away at a scale of 50 gives 8. Those
    // from 25 on are ignored, and negative ones cannot raise the reach.
    for (const Feature_s& face : facesAt(view, wall, own, parts, axis, up))
        for (const Feature_s& jamb : jambsIn(view, face.object, across(axis), up))
            if (const double away = (Dot(jamb.point, up) - own.near) / view.scale; away < near) reach = std::max(reach, away);
    return reach;
}

std::vector<WallChain_s> wallChains(const drView_s& view, const std::vector<int>& parts, Axis_t axis, const Vector_c& up) {
    constexpr double corner = 300, farthest = 40;                    // the latter on paper
    const auto reachesBeyond = [&](const Feature_s& f, double by) {  // the sides of the view
        return f.point.*axis < view.box.min.*axis - by || f.point.*axis > view.box.max.*axis + by;
    };
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    std::vector<WallChain_s> chains;
    // Collected completely before the loop, since each leg is compared with all others and
    // recognises itself by its address in this vector.
    std::vector<std::pair<int, Leg_s>> legs;
    for (const int part : parts)
        for (const Leg_s& leg : legsOf(part, view)) legs.emplace_back(part, leg);
    for (const auto& [wall, leg] : legs) {
        if (!isFromAbove(view) || !state().modelLibrary->IsConcrete(wall)) continue;
        const auto isHidden = [&](const Feature_s& jamb) { return reachesBeyond(jamb, 1); };
        // This also holds for an empty list, so a leg without jambs gets no chain.
        if (std::ranges::all_of(jambsOf(view, wall, leg, axis, up), isHidden)) continue;
        const geometry::Extrema_c& box = leg.box;
        const Extent_s own(box, axis, up);
        // At a scale of 50 the border must be less than 2000 away. Another leg takes the outer
        // place away if it stands more than 1 further out and shares more than 300 along the
        // chain.
        const bool isOuter = (border - own.near) / view.scale < farthest && std::ranges::none_of(legs, [&](const auto& other) {
                                 if (&other.second == &leg || !standsInTheWay(other.first, other.second.box)) return false;
                                 const Extent_s extent(other.second.box, axis, up);
                                 return extent.near > own.near + 1 && extent.Shared(own) > corner;
                             });
        const auto away = [&up](const Feature_s& f) { return Dot(f.point, up); };
        WallChain_s chain{.points = jambsOf(view, wall, leg, axis, up), .isOuter = isOuter};
        std::erase_if(chain.points, isHidden);
        constexpr double figure = 4;
        // Adds 4 for the figures themselves: a reach of 8 gives 12. Outer chains, and those
        // without doors near, keep the default.
        if (const double doors = isOuter ? 0 : reachOfDoors(view, wall, own, parts, axis, up); doors > 0) chain.least = doors + figure;
        const bool isAtMaximum = Dot(up, {1, 1, 0}) > 0;
        constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
        const auto cornerAt = [&](bool isRight, bool isUpper) {
            const int word = isUpper ? (isRight ? upperRight : upperLeft) : (isRight ? lowerRight : lowerLeft);
            return Feature_s{wall, word, {isRight ? box.max.x : box.min.x, isUpper ? box.max.y : box.min.y, 0}};
        };
        // Of the wall's own sides, those within 1 of the one furthest towards the line are kept,
        // so its back does not enter the chain.
        const double nearest = leg.sides.empty() ? 0 : Dot(std::ranges::max(leg.sides, {}, away).point, up);
        std::ranges::copy_if(leg.sides, std::back_inserter(chain.points), [&](const Feature_s& f) { return away(f) > nearest - 1; });
        // Without sides, two corners of the leg's box stand in. For a chain along x with up (0, 1,
        // 0) these are the upper left and the upper right.
        for (const bool isEnd : leg.sides.empty() ? std::vector{false, true} : std::vector<bool>())
            chain.points.push_back(axis == &Vector_c::x ? cornerAt(isEnd, isAtMaximum) : cornerAt(isAtMaximum, isEnd));
        std::ranges::copy(facesAt(view, wall, own, parts, axis, up), std::back_inserter(chain.points));
        // Ends of walls and faces may lie up to 300 outside the view, whereas jambs were already
        // held to 1.
        std::erase_if(chain.points, [&](const Feature_s& f) { return reachesBeyond(f, corner); });
        chains.push_back(chain);
    }
    return chains;
}

}  // namespace drawings
