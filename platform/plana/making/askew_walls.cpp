/*
 * Collects the points needed to dimension walls that run at an angle to the view's axes. Each
 * straight leg is handled on its own: its four side ends give a direction and two faces, and the
 * face turned away from the middle of the view is chosen. Jambs of openings cut at the shown
 * height join that face's ends, sorted along the leg.
 */
#include "plana/making/askew_walls.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/cut_faces.h"
#include "plana/making/family.h"
#include "plana/making/openings.h"
#include "plana/making/sides.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

constexpr int edges = 4;  // of the outline of a wall

std::map<int, std::vector<Feature_s>> facesByLeg(const drView_s& view, int part) {  // both ends of each
    std::map<int, std::vector<Feature_s>> legs;
    const bool hasLegs = state().modelLibrary->IsPolybeam(part);
    // Eight consecutive words make a leg, two ends for each of four sides: an offset of 9 gives 9
    // / 2 / 4 = 1, the second leg.
    for (const Feature_s& end : allSidesOf(part, view)) legs[hasLegs ? (end.word - FIRST_SIDE) / 2 / edges : 0].push_back(end);
    return legs;
}

bool isShown(const drView_s& view, const Vector_c& p) {
    return p.x > view.box.min.x - 1 && p.x < view.box.max.x + 1 && p.y > view.box.min.y - 1 && p.y < view.box.max.y + 1;
}

}  // namespace

std::vector<AskewWall_s> askewWallsOf(const drView_s& view, int part) {
    const auto* record = model().Get<db_part_s>(part);
    if (!record || familyOf(*record) != Family_e::Wall || !state().modelLibrary->IsConcrete(part) || isAlongArc(part)) return {};
    const double cutAt = topShownOf(view, part);
    std::vector<AskewWall_s> walls;
    for (const auto& [leg, ends] : facesByLeg(view, part)) {
        // The indexing below reaches ends[3].
        if (ends.size() != 4) continue;
        const Vector_c way = ends[1].point - ends[0].point, along = geometry::Normalised(way), across{-along.y, along.x, 0};
        // Drops legs parallel to an axis: a way of (3000, 0.5) is skipped, (3000, 40) is kept.
        if (std::min(std::abs(way.x), std::abs(way.y)) < 1) continue;
        const auto away = [&](const Feature_s& f) { return Dot(f.point - ends[0].point, across); };
        const auto [low, high] = std::minmax(0.0, away(ends[2]));
        // Compares the midpoint of ends 0 and 3 with the centre of the view box.
        const bool isUpwards = Dot((ends[0].point + ends[3].point - view.box.min - view.box.max) / 2, across) > 0;  // out of the building
        const size_t face = (isUpwards ? high : low) == 0 ? 0 : 2;
        AskewWall_s wall{std::to_string(part) + ':' + std::to_string(leg), {}, isUpwards ? across : -across};
        const auto isInLeg = [&, low = low, high = high](const Feature_s& f) {
            const double place = Dot(f.point - ends[0].point, along);
            // Allows one thickness beyond either end, so a 5000 leg 200 thick takes places between
            // -200 and 5200.
            return place > -high + low && place < geometry::Length(way) + high - low && away(f) > low - 1 && away(f) < high + 1;
        };
        for (const Cut_s& opening : openingsOf(part, view.system)) {
            const auto isAt = [&](double side) {
                return std::ranges::any_of(opening.corners, [&](const Feature_s& f) { return isInLeg(f) && std::abs(away(f) - side) < 1; });
            };
            const bool isCut = opening.box.min.z <= cutAt && opening.box.max.z >= cutAt;
            // Needing a corner on both faces leaves out recesses that stop inside the wall.
            if (isCut && opening.name.starts_with('c') && opening.edgeOn > 1 && !opening.isCurved && isAt(low) && isAt(high))
                for (const Feature_s& jamb : jambsOf(opening, view, cutAt, along, wall.out, isInLeg))
                    if (isShown(view, jamb.point)) wall.points.push_back(jamb);
        }
        for (const Feature_s& end : {ends[face], ends[face + 1]})
            if (isShown(view, end.point)) wall.points.push_back(end);
        // Jambs were added first, so they stay ahead of an end at the same place.
        std::ranges::stable_sort(wall.points, {}, [&](const Feature_s& f) { return Dot(f.point, along); });
        // Added even when no point is shown, so points may be empty.
        walls.push_back(wall);
    }
    return walls;
}

}  // namespace drawings
