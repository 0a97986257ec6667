#include "corpa/objects/own_holes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <tuple>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double nearEnd = 500;  // farther on a hole may belong to what passes there

Ids_t holesIn(int part) {
    Ids_t groups = db().Referrers(part, DB_SCREW);
    std::erase_if(groups, [part](int id) {
        const Ids_t& parts = read<db_bolt_s>(id)->parts;
        return find(id)->father != 0 || std::ranges::any_of(parts, [part](int other) { return other != part; });
    });
    return groups;
}

// Where each point of a bar has gone
class Way_c {
public:
    Way_c(const solids::PartFrame_s& before, const solids::PartFrame_s& now) : before(before) {
        constexpr double same = 1e-6;
        const auto systemsAt = [&](const Vector_c& was, const Vector_c& is) {
            return FromTo(geometry::CoordinateSystem(was, before.x, before.y), geometry::CoordinateSystem(is, now.x, now.y));
        };
        byEnd = {systemsAt(before.start, now.start), systemsAt(before.end, now.end)};
        const auto hasMoved = [](const Vector_c& was, const Vector_c& is) { return Distance(was, is) > PointTolerance; };
        isLengthened = Distance(before.x, now.x) < same && hasMoved(before.start, now.start) != hasMoved(before.end, now.end);
    }
    // An evenly spaced row that runs on past what lies near an end is one thing, as the holes for bearings along a conveyor.
    bool Tears(const std::vector<Vector_c>& places) const {
        std::vector<Vector_c> moved;
        for (const Vector_c& p : places) moved.push_back(geometry::TransformPoint(Of(p), p));
        return isRow(places, before.x) && !isRow(moved, geometry::TransformDirection(byEnd[0], before.x));
    }
    geoMatrix4x3_t OfRow(const std::vector<Vector_c>& places) const {
        const auto toEnd = [&](const Vector_c& p) { return std::min(Distance(p, before.start), Distance(p, before.end)); };
        return isLengthened ? geoMatrix4x3_t() : Of(*std::ranges::min_element(places, {}, toEnd));
    }
    geoMatrix4x3_t Of(const Vector_c& p) const {
        const double along = Dot(p - before.start, before.x), length = Distance(before.start, before.end);
        return isLengthened && std::min(along, length - along) > nearEnd ? geoMatrix4x3_t() : byEnd[along > length / 2];
    }

private:
    // Three that are far apart are those of both ends and the middle.
    static bool isRow(const std::vector<Vector_c>& places, const Vector_c& axis) {
        constexpr double same = 0.1;
        std::vector<double> along;
        for (const Vector_c& p : places) along.push_back(Dot(p - places[0], axis));
        std::ranges::sort(along);
        along.erase(std::ranges::unique(along, [](double a, double b) { return b - a < same; }).begin(), along.end());
        if (along.size() < 3) return false;
        const double apart = along[1] - along[0];
        for (size_t i = 2; i < along.size(); ++i)
            if (std::abs(along[i] - along[i - 1] - apart) > same) return false;
        return along.size() > 3 || apart < nearEnd;
    }

    const solids::PartFrame_s& before;
    std::array<geoMatrix4x3_t, 2> byEnd;
    bool isLengthened;
};

auto formOf(const db_bolt_s& holes) {
    return std::tuple(holes.size, holes.hole, holes.slotX, holes.slotY, holes.shape, holes.distX, holes.distY);
}

}  // namespace

bool HasOwnHoles(int part) { return !holesIn(part).empty(); }

Ids_t HolesBetween(int part, const Vector_c& start, const Vector_c& end) {
    Ids_t groups = holesIn(part);
    std::erase_if(groups, [&](int id) {
        const std::vector<Vector_c> places = BoltPoints(*read<db_bolt_s>(id));
        return places.empty() ||
               std::ranges::any_of(places, [&](const Vector_c& p) { return std::min(Distance(p, start), Distance(p, end)) < nearEnd; });
    });
    return groups;
}

solids::PartFrame_s LineOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    return solids::PlacePart(start, end, part.up, {}, 0, 0);
}

static void takeAlong(int part, const solids::PartFrame_s& before, const solids::PartFrame_s& now, const std::function<bool(int)>& stays) {
    const Way_c way(before, now);
    const Ids_t groups = holesIn(part);
    std::map<decltype(formOf({})), std::vector<Vector_c>> copies;  // a row may be drawn as such: the first hole of each
    for (const int id : groups)
        if (const std::vector<Vector_c> places = BoltPoints(*read<db_bolt_s>(id)); !places.empty())
            copies[formOf(*read<db_bolt_s>(id))].push_back(places[0]);
    for (const int id : groups) {
        db_bolt_s holes = *read<db_bolt_s>(id);
        if (stays(id) || stays(holes.start) || stays(holes.end) || productmodel::RefuseLocked(id)) continue;
        std::vector<Vector_c> places = BoltPoints(holes);
        if (places.empty()) continue;
        const std::vector<Vector_c>& alike = copies[formOf(holes)];
        const bool isRow = way.Tears(places), isOfRow = isRow || way.Tears(alike);
        if (isOfRow) NoteRowOfHoles(part);
        const geoMatrix4x3_t first = isOfRow ? way.OfRow(isRow ? places : alike) : way.Of(places[0]);
        for (Vector_c& p : places) p = geometry::TransformPoint(isOfRow ? first : way.Of(p), p);
        for (const int point : {holes.start, holes.end}) PlacePoint(point, geometry::TransformPoint(first, pointAt(point)));
        Move(holes, first);
        const geoTransformation_t group = BoltSystem(holes);
        bool isStretched = false;
        for (size_t i = 0; i < places.size(); ++i) {
            places[i] = geometry::TransformPoint(group.toLocal, places[i]);
            isStretched |= Distance(places[i], holes.positions[i]) > PointTolerance;
        }
        if (isStretched) {
            double offset[2];
            DescribeBoltPositions(places, holes.distX, holes.distY, holes.shape, offset);
            holes.positions = MakeBoltPositions(holes.distX, holes.distY, holes.shape);
            const Vector_c by = geometry::TransformDirection(group.toGlobal, {offset[0], offset[1], 0});
            for (const int point : {holes.start, holes.end}) PlacePoint(point, pointAt(point) + by);
        }
        db().Update(holes);
    }
}

void TakeHolesAlong(int part, const solids::PartFrame_s& before, const std::function<bool(int)>& stays) {
    const db_part_s* record = read<db_part_s>(part);
    if (!record || Distance(pointAt(record->start), pointAt(record->end)) < PointTolerance) return;
    takeAlong(part, before, LineOf(*record, pointAt(record->start), pointAt(record->end)), stays);
}

void TakeHolesOfPlateAlong(int plate, const Piece_s& before, const std::function<bool(int)>& stays) {
    const db_part_s* const part = read<db_part_s>(plate);
    const std::vector<Piece_s> now =
        part && isPlate(*part) ? PiecesOf(*part, pointAt(part->start), pointAt(part->end)) : std::vector<Piece_s>();
    if (now.empty() || now[0] == before) return;
    for (const int id : holesIn(plate)) {
        db_bolt_s holes = *read<db_bolt_s>(id);
        const std::vector<Vector_c> places = BoltPoints(holes);
        if (places.empty() || stays(id) || stays(holes.start) || stays(holes.end)) continue;
        const std::optional<Vector_c> by = WayOfHoles(places, before, now[0]);
        if (!by) NoteHolesInDoubt(plate);
        if (!by || geometry::Length(*by) < PointTolerance || productmodel::RefuseLocked(id)) continue;
        for (const int point : {holes.start, holes.end}) PlacePoint(point, pointAt(point) + *by);
        Move(holes, Translation(*by));
        db().Update(holes);
    }
}

// Up to the planes that end it
static std::optional<solids::PartFrame_s> lineAsCut(int part) {
    constexpr double mostSlanted = 0.3;
    const db_part_s* record = read<db_part_s>(part);
    if (!record || isPlate(*record) || isPolybeam(*record) || record->radius != 0) return {};
    const Vector_c start = pointAt(record->start), end = pointAt(record->end);
    const double length = Distance(start, end);
    if (length < PointTolerance) return {};
    solids::PartFrame_s line = LineOf(*record, start, end);
    std::optional<double> first, last;
    for (const int id : db().Referrers(part, DB_FITTING)) {
        const db_cut_s& plane = *read<db_cut_s>(id);
        const Vector_c normal = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
        const double slant = Dot(line.x, normal);
        if (std::abs(slant) < mostSlanted) continue;
        const double along = Dot(plane.p[0] - start, normal) / slant;
        if (along < length / 2)
            first = std::max(along, first.value_or(along));
        else
            last = std::min(along, last.value_or(along));
    }
    line.start = start + line.x * first.value_or(0);
    line.end = start + line.x * last.value_or(length);
    return line;
}

CutEnds_c::CutEnds_c(int connection) {
    const auto* joint = read<db_joint_c_tag>(connection);
    Ids_t parts = joint && FollowsInputs(connection) && !db().Children(connection).empty() ? joint->secondaries : Ids_t();
    if (!parts.empty()) parts.push_back(joint->main);
    for (const int part : parts)
        if (const auto line = !EndsBefore(part) && HasOwnHoles(part) ? lineAsCut(part) : std::nullopt) drilled.emplace_back(part, *line);
}

void CutEnds_c::TakeHolesAlong() const {
    for (const auto& [part, before] : drilled)
        if (const auto now = lineAsCut(part)) takeAlong(part, before, *now, [](int) { return false; });
}

}  // namespace model::objects
