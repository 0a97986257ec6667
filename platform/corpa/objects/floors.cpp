#include "corpa/objects/floors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr const char *floorAttribute = "__floor", *belowAttribute = "__below", *underPostAttribute = "__under_post";
constexpr int splice = 33;

bool maybeFloor(int id) {
    const db_part_s* part = read<db_part_s>(id);
    const store::Object_s* row = find(id);
    const bool isOfConnection = row && row->father && typeOf(row->father) == DB_JOINT;
    return part && part->type == DB_PART && isPlate(*part) && !isOfConnection;
}

// Over the middle of the beam, or over one half where the next floor begins. Of what stands upright there only an edge is above one of two.
bool liesOn(int id, const PartAxes_s& beam, const Vector_c& inside, const Vector_c& up) {
    constexpr double mostSunk = 2, highest = 9;
    const Vector_c side = Cross(beam.frame.x, up) * (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.width : beam.height) / 4;
    const double top = (std::abs(Dot(up, beam.frame.y)) > 0.7 ? beam.height : beam.width) / 2;
    const auto isAbove = [&](const Vector_c& aside) {
        std::vector<Vector_c> met;
        const Vector_c from = inside + aside;
        Model_i::Get()->IntersectLine(id, from, from + up * (top + 2 * highest), met);
        double lowest = highest;
        for (const Vector_c& p : met) lowest = std::min(lowest, Dot(p - from, up) - top);
        return lowest > -mostSunk && lowest < highest;
    };
    const auto coversHalf = [&](const Vector_c& half) { return isAbove(half * 0.5) && isAbove(half * 1.5); };
    return (isAbove(side) && isAbove(-side)) || coversHalf(side) || coversHalf(-side);
}

// Its foot plate lies right where a plate at the end of the beam would rise over that.
bool isUnderPost(int beam, const Vector_c& top) {
    constexpr double beside = 60, above = 20, upright = 0.999;
    geometry::Extrema_c around;
    around.Add(top);
    around.Grow(beside);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(around), [&](int id) {
        const db_part_s* part = id == beam || typeOf(id) != DB_PART ? nullptr : read<db_part_s>(id);
        PartAxes_s post;
        if (!part || isPlate(*part) || isItem(*part) || typeOf(find(id)->father) == DB_JOINT || !PlacePart(*part, post)) return false;
        const Vector_c off = (post.frame.x.z > 0 ? post.frame.start : post.frame.end) - top;
        return std::abs(post.frame.x.z) > upright && std::abs(off.z) < above && std::hypot(off.x, off.y) < beside;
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
    const double half = (std::abs(Dot(up, own.frame.y)) > 0.7 ? own.height : own.width) / 2;
    if (isUnderPost(beam, end + up * half)) return true;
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

bool hasEndPlates(const db_joint_c_tag& joint, PartAxes_s& main) {
    constexpr int endPlates[] = {33, 101, 141, 144};
    const db_part_s* part = std::ranges::count(endPlates, joint.joint_no) ? read<db_part_s>(joint.main) : nullptr;
    return part && PlacePart(*part, main);
}

bool liesFloorOn(const db_joint_c_tag& joint) {
    PartAxes_s main;
    const geometry::SystemScope global{geoTransformation_t()};
    return hasEndPlates(joint, main) && std::ranges::any_of(joint.secondaries, [&](int beam) { return hasFloor(beam, main); });
}

enum Side_e { None = 0, Below, Above };

// Does the head of a column, or a rafter, lie right under two beams that are spliced there? Or a diagonal on two chords of tube?
bool meetsOther(const db_joint_c_tag& joint, const PartAxes_s& main, Side_e where) {
    constexpr double reach = 60, touching = 1;  // of the plates
    PartAxes_s next;
    const db_part_s* part = joint.secondaries.empty() ? nullptr : read<db_part_s>(joint.secondaries[0]);
    if (!part || !PlacePart(*part, next) || std::abs(main.frame.x.z) > 0.5) return false;
    const auto toNext = [&](const Vector_c& end) { return std::min(Distance(end, next.frame.start), Distance(end, next.frame.end)); };
    const Vector_c& end = toNext(main.frame.start) < toNext(main.frame.end) ? main.frame.start : main.frame.end;
    const bool isUpright = std::abs(main.frame.y.z) > std::abs(main.frame.z.z);
    const Vector_c up = isUpright ? main.frame.y : main.frame.z, down = (up.z > 0) == (where == Below) ? -up : up,
                   bottom = end + down * ((isUpright ? main.height : main.width) / 2 - touching);
    geometry::Extrema_c below;
    below.Add(bottom);
    below.Add(bottom + down * reach);
    below.Grow(reach);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(below), [&](int id) {
        const store::Object_s* row = find(id);
        if (!row || row->type != DB_PART || id == joint.main || has(joint.secondaries, id) || typeOf(row->father) == DB_JOINT) return false;
        PartAxes_s column;
        geometry::Extrema_c box;
        const db_part_s& other = *read<db_part_s>(id);
        const bool isColumn = !isPlate(other) && !isItem(other) && PlacePart(other, column) && std::abs(column.frame.x.z) > 0.999;
        if (isColumn) return Model_i::Get()->GetExtrema(id, 0, box) && box.Contains(bottom + down * (reach / 2));  // a tube is hollow there
        return std::ranges::any_of(std::array{-reach / 2, 0.0, reach / 2}, [&](double aside) {
            std::vector<Vector_c> met;
            const Vector_c from = bottom + main.frame.x * aside;
            Model_i::Get()->IntersectLine(id, from, from + down * reach, met);
            return std::ranges::any_of(met, [&](const Vector_c& p) { return Dot(p - from, down) >= 0 && Dot(p - from, down) < reach; });
        });
    });
}

// Where an upright line there enters the part or leaves it, from below
std::vector<double> heightsAt(int id, const Vector_c& place, double reach) {
    std::vector<Vector_c> met;
    const Vector_c up{0, 0, reach};
    Model_i::Get()->IntersectLine(id, place - up, place + up, met);
    std::vector<double> heights;
    for (const Vector_c& p : met)
        if (std::abs(p.z - place.z) < reach) heights.push_back(p.z);
    std::ranges::sort(heights);
    return heights;
}

// The chequer plate between a beam and the post that stands there; 0: there is none.
int plateUnderPost(const db_joint_c_tag& joint) {
    constexpr double upright = 0.98, thickest = 16, touching = 2;
    PartAxes_s post, beam;
    const db_part_s* part = joint.secondaries.empty() ? nullptr : read<db_part_s>(joint.secondaries[0]);
    const db_part_s* main = read<db_part_s>(joint.main);
    if (!part || !main || isPlate(*main) || !PlacePart(*part, post) || !PlacePart(*main, beam)) return 0;
    if (std::abs(post.frame.x.z) < upright || std::abs(beam.frame.x.z) > 0.5) return 0;
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c foot = post.frame.x.z > 0 ? post.frame.start : post.frame.end;
    geometry::Extrema_c around;
    around.Add(foot);
    around.Grow(thickest + touching);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        if (!maybeFloor(id) || isConcretePart(*read<db_part_s>(id))) continue;
        const std::vector<double> floor = heightsAt(id, foot, 2 * thickest);
        if (floor.size() != 2 || floor[1] - floor[0] > thickest) continue;
        const std::vector<double> below = heightsAt(joint.main, foot, 2 * thickest);
        const bool isLaidOnBeam = !below.empty() && std::abs(floor[0] - below.back()) < touching;
        if (isLaidOnBeam && foot.z > floor[0] - touching && foot.z < floor[0] + thickest + touching) return id;
    }
    return 0;
}

int notedUnderPost(int connection) {
    const store::Value_t* const noted = find(connection)->Attribute(underPostAttribute);
    const auto* const id = noted ? std::get_if<int32_t>(noted) : nullptr;
    return id ? *id : 0;
}

}  // namespace

void NotePlateUnderPost(int connection) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    const int plate = joint && joint->joint_no > 0 ? plateUnderPost(*joint) : 0;
    db().SetAttribute(connection, underPostAttribute, plate ? std::optional<store::Value_t>(int32_t(plate)) : std::nullopt);
}

bool StandsOnAnotherPlate(int connection) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    return joint && joint->joint_no > 0 && plateUnderPost(*joint) != notedUnderPost(connection);
}

static void addBuiltOtherwise(int plate, Ids_t& connections) {
    constexpr int global = 3;
    constexpr double near = 20;
    for (const int bolts : db().Referrers(plate, DB_SCREW))
        if (const int made = find(bolts)->father; typeOf(made) == DB_JOINT && notedUnderPost(made) == plate) addOnce(connections, made);
    geometry::Extrema_c box;
    if (!maybeFloor(plate) || !Model_i::Get()->GetExtrema(plate, global, box)) return;
    const bool isConcrete = isConcretePart(*read<db_part_s>(plate));
    box.Grow(near);
    for (const int id : Model_i::Get()->ObjectsInBox(box))
        for (const int connection : typeOf(id) == DB_PART ? Model_i::Get()->GetComponents(id) : Ids_t()) {
            const auto* const joint = read<db_joint_c_tag>(connection);
            if (!joint || joint->joint_no <= 0 || !has(joint->secondaries, id) || has(connections, connection)) continue;
            const bool isUnderPost = !isConcrete && plateUnderPost(*joint) != notedUnderPost(connection),
                       isCovered = !find(connection)->Attribute(floorAttribute) && liesFloorOn(*joint);
            if (isCovered) NoteFloor(connection);
            if (isUnderPost || isCovered) connections.push_back(connection);
        }
}

Ids_t ConnectionsUnder(const std::set<int>& plates) {
    Ids_t connections;
    const auto isGone = [](int plate) { return !find(plate); };
    if (std::ranges::any_of(plates, isGone))
        for (const int id : db().Ids(DB_JOINT))
            if (const int plate = notedUnderPost(id); plate && isGone(plate)) connections.push_back(id);
    for (const int plate : plates)
        if (!isGone(plate)) addBuiltOtherwise(plate, connections);
    return connections;
}

void NoteFloor(int connection) {
    const auto* joint = read<db_joint_c_tag>(connection);
    PartAxes_s main;
    if (!joint || !hasEndPlates(*joint, main)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const bool isThere = liesFloorOn(*joint);
    db().SetAttribute(connection, floorAttribute, isThere ? std::optional<store::Value_t>(1) : std::nullopt);
    NoteOtherBelow(connection);
}

void NoteOtherBelow(int connection) {
    const auto* joint = read<db_joint_c_tag>(connection);
    PartAxes_s main;
    if (!joint || !hasEndPlates(*joint, main)) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const bool mayBeChord = IsTube(joint->main);
    const Side_e other = joint->joint_no != splice                       ? None
                         : meetsOther(*joint, main, Below)               ? Below
                         : mayBeChord && meetsOther(*joint, main, Above) ? Above
                                                                         : None;
    db().SetAttribute(connection, belowAttribute, other ? std::optional<store::Value_t>(int32_t(other)) : std::nullopt);
}

}  // namespace model::objects
