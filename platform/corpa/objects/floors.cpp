#include "corpa/objects/floors.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr const char* floorAttribute = "__floor";

bool maybeFloor(int id) {
    const db_part_s* part = read<db_part_s>(id);
    const store::Object_s* row = find(id);
    const bool isOfConnection = row && row->father && typeOf(row->father) == DB_JOINT;
    constexpr int inPlace = 1;  // concrete runs round the plate
    return part && part->type == DB_PART && isPlate(*part) && !isOfConnection && !(isConcretePart(*part) && part->castUnitType == inPlace);
}

// Of what stands upright on the beam only one edge is above its middle.
bool liesOn(int id, const PartAxes_s& beam, const Vector_c& inside, const Vector_c& up) {
    constexpr double mostSunk = 2, highest = 9;
    const Vector_c side = Cross(beam.frame.x, up) * (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.width : beam.height) / 4;
    const double top = (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.height : beam.width) / 2;
    return std::ranges::all_of(std::array{side, -side}, [&](const Vector_c& aside) {
        std::vector<Vector_c> met;
        const Vector_c from = inside + aside;
        Model_i::Get()->IntersectLine(id, from, from + up * (top + 2 * highest), met);
        double lowest = highest;
        for (const Vector_c& p : met) lowest = std::min(lowest, Dot(p - from, up) - top);
        return lowest > -mostSunk && lowest < highest;
    });
}

bool hasFloor(int beam, const PartAxes_s& main) {
    PartAxes_s own;
    const db_part_s* part = read<db_part_s>(beam);
    if (!part || !PlacePart(*part, own) || std::abs(own.frame.x.z) > 0.5) return false;
    const auto toMain = [&](const Vector_c& end) { return geometry::DistanceToSegment(end, main.frame.start, main.frame.end); };
    const bool atStart = toMain(own.frame.start) < toMain(own.frame.end);
    const Vector_c &end = atStart ? own.frame.start : own.frame.end, inwards = atStart ? own.frame.x : -own.frame.x;
    const Vector_c upright = std::abs(own.frame.y.z) > std::abs(own.frame.z.z) ? own.frame.y : own.frame.z,
                   up = upright.z < 0 ? -upright : upright;
    for (const double beyond : {50.0, 150.0}) {  // it may be cut out around a column
        const Vector_c inside = end + inwards * (std::max(main.height, main.width) / 2 + beyond);
        geometry::Extrema_c above;
        above.Add(inside + up * (std::max(own.height, own.width) / 2));
        above.Grow(std::max(own.height, own.width) / 2);
        if (std::ranges::any_of(Model_i::Get()->ObjectsInBox(above), [&](int id) { return maybeFloor(id) && liesOn(id, own, inside, up); }))
            return true;
    }
    return false;
}

}  // namespace

void NoteFloor(int connection) {
    constexpr int endPlates[] = {33, 101, 141, 144};
    const auto* joint = read<db_joint_c_tag>(connection);
    if (!joint || !std::ranges::count(endPlates, joint->joint_no)) return;
    const db_part_s* part = read<db_part_s>(joint->main);
    PartAxes_s main;
    if (!part || !PlacePart(*part, main)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const bool isThere = std::ranges::any_of(joint->secondaries, [&](int beam) { return hasFloor(beam, main); });
    db().SetAttribute(connection, floorAttribute, isThere ? std::optional<store::Value_t>(1) : std::nullopt);
}

}  // namespace model::objects
