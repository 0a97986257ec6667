/*
 * Turns objects about an axis, then describes the parts again by the plane they had before.
 * RollParts notes the planes first, since the turn changes them; tellBy then moves the turn into
 * the rotation and the offsets, so that the body stays where the turn has put it.
 */
#include "corpa/objects/rolled_parts.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Dot;

namespace model::objects {

namespace {

bool isPlaneOfModel(const Vector_c& up) { return std::abs(up.z) > 1 - 1e-9 || std::abs(up.z) < 1e-9; }

// The same body, placed by another plane.
void tellBy(db_part_s part, const Vector_c& up) {
    PartAxes_s before;
    if (!PlacePart(part, before)) return;
    const Vector_c& x = before.frame.x;
    // The outward direction that a plane gives without any rotation or offset.
    const auto outward = [&](const Vector_c& plane) { return solids::PlacePart(before.a, before.b, plane, {}, 0, 0).z; };
    const Vector_c out = outward(up), left = Cross(out, x), formerOut = outward(part.up), formerLeft = Cross(formerOut, x);
    // Signed angle about the part's axis from the former direction to the new one. After a roll by
    // 30 degrees it is -30, so a rotation of 0 becomes 30.
    const double turn = std::atan2(Dot(Cross(formerOut, out), x), Dot(formerOut, out)) * 180 / std::numbers::pi;
    const auto clean = [](double value) {  // so that the way back ends where it began
        constexpr double digits = 1e6;
        // Adding 0.0 turns a negative zero into a plain one.
        return std::round(value * digits) / digits + 0.0;
    };
    part.up = up;
    part.place.rotationOffset = clean(part.place.rotationOffset - turn);
    for (auto* const d : {&part.place.d1, &part.place.d2}) {
        // Taken from both values before either is overwritten. If the turn is 90, a 10 at [1]
        // becomes -10 at [2].
        const Vector_c aside = formerLeft * (*d)[1] + formerOut * (*d)[2];
        (*d)[1] = clean(Dot(aside, left));
        (*d)[2] = clean(Dot(aside, out));
    }
    // One that lies on its line stands on a corner now.
    PartAxes_s now;
    // Needs the new rotation and end offsets in place; what still differs at the start goes into
    // the plane and depth offsets.
    PlacePart(part, now);
    const Vector_c by = before.frame.start - now.frame.start;
    // On side 2 the offset counts the other way.
    const auto shift = [&](double& offset, int side, double way) { offset = clean(offset + (side == 2 ? -way : way)); };
    shift(part.place.planeOffset, part.place.plane, Dot(by, left));
    shift(part.place.depthOffset, part.place.depth, Dot(by, out));
    Update(part);
}

}  // namespace

void RollParts(const Ids_t& ids, const Vector_c& at, const Vector_c& axis, double radians) {
    const auto planeOf = [](int id) {
        const db_part_s* const part = read<db_part_s>(id);
        // Parts with a contour and objects that are no parts give a zero vector, which the length
        // test below sorts out.
        return part && part->contour.empty() ? part->up : Vector_c();
    };
    std::vector<Vector_c> planes;
    std::ranges::transform(ids, std::back_inserter(planes), planeOf);
    const geometry::SystemScope global{geoTransformation_t()};
    if (!Model_i::Get()->RotateMove(ids, at, at + axis * 1000, radians)) return;
    // Only planes that were level or upright and have really changed are restored.
    for (size_t i = 0; i < ids.size(); ++i)
        if (geometry::Length(planes[i]) > 0.5 && isPlaneOfModel(planes[i]) && geometry::Distance(planeOf(ids[i]), planes[i]) > 1e-9)
            tellBy(*read<db_part_s>(ids[i]), planes[i]);
}

}  // namespace model::objects
