// Walls, footings, and what is cast in place, are set out by their faces.

#include "plana/making/groups/places.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/family.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/sides.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

bool isFlightAcross(const drView_s& plan, int id, Axis_t axis) {  // of concrete stairs, drawn as they are seen from their side
    if (!isFromAbove(plan) || !state().modelLibrary->IsContourPlate(id) || !state().modelLibrary->IsConcrete(id)) return false;
    const geometry::SystemScope scope(systemOf(plan.system));
    return std::abs(normalOfOutline(state().modelLibrary->GetContour(id)).*axis) > 0.9999;
}

}  // namespace

// Walls, footings, and what is cast in place, are set out by their formwork.
std::vector<Feature_s> facesOf(const drView_s& view, int id, Axis_t axis, const Vector_c& up, bool areAllFootings) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || !isFromAbove(view) || !state().modelLibrary->IsConcrete(id) || familyOf(*part) == Family_e::Column) return {};
    if (familyOf(*part) != Family_e::Wall && !isCastInPlace(id) && !(areAllFootings && isFooting(id))) return {};
    std::vector<Feature_s> faces;
    const std::vector<Feature_s> sides = sidesOf(id, view);
    for (size_t i = 0; i + 1 < sides.size(); i += 2)
        if (std::abs(sides[i].point.*axis - sides[i + 1].point.*axis) < 1)
            faces.push_back(sides[i + (Dot(sides[i + 1].point - sides[i].point, up) > 1)]);
    return faces;
}

// Of a wall that a section meets: how thick it is, or how high; of a strip footing how wide.
std::vector<Feature_s> formworkOf(const drView_s& view, int id, Axis_t axis, const Vector_c& up, bool areAllWalls) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    const auto* part = model().Get<db_part_s>(id);
    geometry::Extrema_c box;
    const bool isWanted = part && (familyOf(*part) == Family_e::Wall || (familyOf(*part) == Family_e::StripFooting && axis == X));
    const bool isPrecast =
        isWanted && areAllWalls && axis == X && familyOf(*part) == Family_e::Wall && state().modelLibrary->IsConcrete(id);
    if (!isWanted || !(isPrecast || isCastInPlace(id)) || !isFromSide(view) || !extentIn(view, id, box)) return {};
    if (axis == Y) {
        const auto levels = levelsOf(view, id, up);
        return {levels->underside, levels->top};
    }
    const bool isAbove = up.y > 0;
    const double y = isAbove ? box.max.y : box.min.y;
    return {{id, isAbove ? upperLeft : lowerLeft, {box.min.x, y, 0}}, {id, isAbove ? upperRight : lowerRight, {box.max.x, y, 0}}};
}

// Each of its sides as a wall of its own; and where it ends, if it doesn't close.
std::vector<Feature_s> facesOfBentWall(const drView_s& view, int id, Axis_t axis, const Vector_c& up, const std::string& told) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) != Family_e::Wall || !(isFromAbove(view) || (isFromSide(view) && axis == X))) return {};
    std::vector<Feature_s> faces, ends;
    for (const Leg_s& leg : legsOf(id, view)) {
        if (!isFromAbove(view) && (leg.box.min.z > view.box.max.z || leg.box.max.z < view.box.min.z)) continue;
        std::vector<Feature_s> own;
        for (size_t i = 0; i + 1 < leg.sides.size(); i += 2) {
            const Feature_s &a = leg.sides[i], &b = leg.sides[i + 1];
            if (std::abs(a.point.*axis - b.point.*axis) < 1)
                own.push_back(Dot(b.point - a.point, up) > 1 ? b : a);
            else
                ends.insert(ends.end(), {a, b});
        }
        const bool isTold = own.empty() || !holdLine(own, view, axis) || areAmong(told, own, axis) || areReadable(own, view, axis);
        if (isTold) faces.insert(faces.end(), own.begin(), own.end());
    }
    const auto isInCorner = [&](const Feature_s& end) {
        return std::ranges::count_if(ends, [&](const Feature_s& f) { return std::abs(f.point.*axis - end.point.*axis) < 1; }) < 2;
    };
    std::erase_if(ends, isInCorner);
    faces.insert(faces.end(), ends.begin(), ends.end());
    return faces;
}

// A channel or beam of concrete all round a basin, or a flight of stairs: nobody finds the line along which it was drawn.
std::vector<Feature_s> sidesOfCast(const drView_s& view, int id, Axis_t axis, const Vector_c& up) {
    constexpr int lowerLeft = 1, lowerRight = 2, upperRight = 3, upperLeft = 4;
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) == Family_e::Wall || !state().modelLibrary->IsConcrete(id) || (axis == Y && !isFromAbove(view))) return {};
    const bool isRing = state().modelLibrary->IsPolybeam(id) && state().modelLibrary->GetReferenceLine(id).size() > 3;
    if (!isRing && !isFlightAcross(view, id, axis)) return {};
    const bool isFar = Dot(up, {1, 1, 0}) > 0;
    std::vector<Feature_s> sides;
    for (const int word : axis == X ? std::array{isFar ? upperLeft : lowerLeft, isFar ? upperRight : lowerRight}
                                    : std::array{isFar ? lowerRight : lowerLeft, isFar ? upperRight : upperLeft})
        if (const auto at = featureAt(id, word, view)) sides.push_back({id, word, *at});
    return sides;
}

// A round wall is set out by its middle and its radius, and its doors along the axis that runs more or less as they do.
void addCentre(std::vector<Feature_s>& places, const drView_s& view, int id, Axis_t axis) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || familyOf(*part) != Family_e::Wall || !isFromAbove(view) || !state().modelLibrary->IsConcrete(id)) return;
    const auto centre = featureAt(id, ARC_CENTRE, view);
    const auto isShown = [&](Axis_t axis) { return (*centre).*axis > view.box.min.*axis && (*centre).*axis < view.box.max.*axis; };
    if (centre && isShown(X) && isShown(Y)) places.push_back({id, ARC_CENTRE, *centre});
    constexpr double askew = 0.71;
    for (const RoundDoor_s& door : centre ? doorsInRoundWall(view, id) : std::vector<RoundDoor_s>())
        if (std::abs(door.out.*axis) < askew) std::ranges::copy(door.jambs, std::back_inserter(places));
}

}  // namespace drawings
