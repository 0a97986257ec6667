/*
 * Moves holes that belong to one part alone when that part gets another line or outline. For a
 * bar, Way_c compares its line before with that of now and gives a matrix for any place along it:
 * near an end that end's, in between that of the end which moved less. takeAlong applies these to
 * the groups, and describes a group anew where its holes went different ways. In plates a group
 * shifts by what WayOfHoles finds. The state before has to be taken before anything moves, as
 * CutEnds_c does in its constructor.
 */
#include "corpa/objects/own_holes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/edge_cuts.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rows_of_holes.h"
#include "corpa/objects/rules.h"
#include "corpa/records/component.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double nearEnd = 500;  // farther on a hole may belong to what passes there

// What has a father or goes through a second part is left out, so TakeHolesAlong doesn't touch it.
Ids_t holesIn(int part) {
    Ids_t groups = db().Referrers(part, DB_SCREW);
    std::erase_if(groups, [part](int id) {
        const Ids_t& parts = read<db_bolt_s>(id)->parts;
        return find(id)->father != 0 || std::ranges::any_of(parts, [part](int other) { return other != part; });
    });
    return groups;
}

// Where each point of a bar has gone: what lies near an end with that, all the rest as far from the end that has gone less far.
class Way_c {
public:
    Way_c(const solids::PartFrame_s& before, const solids::PartFrame_s& now) : before(before), length(Distance(before.start, before.end)) {
        const auto systemsAt = [&](const Vector_c& was, const Vector_c& is) {
            return FromTo(geometry::CoordinateSystem(was, before.x, before.y), geometry::CoordinateSystem(is, now.x, now.y));
        };
        byEnd = {systemsAt(before.start, now.start), systemsAt(before.end, now.end)};
        // The index is 1 just where the start has moved farther than the end, by more than the
        // tolerance. With a start that stays and an end that goes 300, the middle goes with the
        // start and so stays. On a tie the start decides, too.
        between = byEnd[Distance(before.start, now.start) > Distance(before.end, now.end) + PointTolerance];
    }
    double Along(const Vector_c& p) const { return Dot(p - before.start, before.x); }
    // What runs on past that which lies near an end is one thing, as the holes for bearings along a conveyor.
    std::vector<RowOfHoles_s> TornAmong(const std::vector<Vector_c>& places) const {
        std::vector<double> along;
        for (const Vector_c& p : places) along.push_back(Along(p));
        std::vector<RowOfHoles_s> rows = RowsAmong(std::move(along));
        std::erase_if(rows, [this](const RowOfHoles_s& row) {
            // Both ends of a row are moved on trial. In a bar of 6000 whose end goes out by 300, a
            // row from 200 to 5800 would become 5900 long instead of 5600. Unless SameGap is
            // larger than that difference, the row is torn and remains in the list, to go as a
            // whole with OfRow.
            const Vector_c from = before.start + before.x * row.from, to = before.start + before.x * row.to;
            const double now = Distance(geometry::TransformPoint(Of(from), from), geometry::TransformPoint(Of(to), to));
            return std::abs(now - (row.to - row.from)) < RowOfHoles_s::SameGap;
        });
        return rows;
    }
    const geoMatrix4x3_t& OfRow() const { return between; }
    const geoMatrix4x3_t& Of(const Vector_c& p) const { return at(Along(p)); }
    // Holes of one group that lie close together are those of one joint: all of them go with the end that one of them is near.
    const geoMatrix4x3_t& OfJoint(const Vector_c& p, const std::vector<Vector_c>& group) const {
        std::vector<double> holes;
        for (const Vector_c& hole : group) holes.push_back(Along(hole));
        std::ranges::sort(holes);
        // `p` has to be one of the group, or the search may end past the last hole. From its place
        // the span grows both ways over gaps under 500. In a bar of 6000 with holes at 450 and
        // 520, the second alone would go with the middle; as both span 70 in one half, the one at
        // 450 decides, and both go with the start.
        const auto own = std::ranges::lower_bound(holes, Along(p));
        auto first = own, last = own;
        while (first != holes.begin() && *first - *std::prev(first) < longestJoint) --first;
        while (std::next(last) != holes.end() && *std::next(last) - *last < longestJoint) ++last;
        const bool areOfJoint = *last - *first < longestJoint && (*last < length / 2 || *first > length / 2);
        return at(!areOfJoint ? *own : *first > length / 2 ? *last : *first);
    }

private:
    static constexpr double longestJoint = 500;

    // Exactly 500 from an end still counts as near, and so does what lies beyond the end, where
    // the lesser distance is negative.
    const geoMatrix4x3_t& at(double along) const { return std::min(along, length - along) > nearEnd ? between : byEnd[along > length / 2]; }

    const solids::PartFrame_s& before;
    const double length;
    std::array<geoMatrix4x3_t, 2> byEnd;
    geoMatrix4x3_t between;
};

// Groups that agree in all of these values share a key and so count as copies of one another;
// where they stand doesn't enter.
auto formOf(const db_bolt_s& holes) {
    return std::tuple(holes.size, holes.hole, holes.slotX, holes.slotY, holes.shape, holes.distX, holes.distY);
}

// A row may be drawn as such: the first hole of each copy, by what they are.
std::map<decltype(formOf({})), std::vector<Vector_c>> copiesAmong(const Ids_t& groups) {
    std::map<decltype(formOf({})), std::vector<Vector_c>> copies;
    for (const int id : groups)
        if (const std::vector<Vector_c> places = BoltPoints(*read<db_bolt_s>(id)); !places.empty())
            copies[formOf(*read<db_bolt_s>(id))].push_back(places[0]);
    return copies;
}

// The pointer leads into `rows`, which has to stay unchanged while it is used; HolesBetween even
// takes it as the key of a map.
const RowOfHoles_s* rowAt(double along, const std::vector<RowOfHoles_s>& rows) {
    const auto row = std::ranges::find_if(rows, [along](const RowOfHoles_s& one) { return one.Has(along); });
    return row == rows.end() ? nullptr : &*row;
}

}  // namespace

bool HasOwnHoles(int part) { return !holesIn(part).empty(); }

std::vector<Ids_t> HolesBetween(int part, const Vector_c& start, const Vector_c& end) {
    const Vector_c x = geometry::Normalised(end - start);
    const double length = Distance(start, end);
    const auto along = [&](const Vector_c& p) { return Dot(p - start, x); };
    const auto isNearEnd = [length](double at) { return std::min(at, length - at) < nearEnd; };
    const Ids_t groups = holesIn(part);
    std::map<decltype(formOf({})), std::vector<RowOfHoles_s>> rows;
    for (const auto& [form, places] : copiesAmong(groups)) {
        std::vector<double> all;
        std::ranges::transform(places, std::back_inserter(all), along);
        rows[form] = RowsAmong(std::move(all));
    }
    std::vector<Ids_t> found;
    std::map<const RowOfHoles_s*, Ids_t> ofRows;
    for (const int id : groups) {
        const std::vector<Vector_c> places = BoltPoints(*read<db_bolt_s>(id));
        if (places.empty()) continue;
        const RowOfHoles_s* const row = rowAt(along(places[0]), rows[formOf(*read<db_bolt_s>(id))]);
        // A row is judged by its two ends: if copies at 300, 900 and 1500 make one row, the first
        // is nearer than 500 to the start, so none of them is returned. A group outside a row is
        // left out as soon as one of its holes is near an end.
        if (row ? isNearEnd(row->from) || isNearEnd(row->to) : std::ranges::any_of(places, isNearEnd, along)) continue;
        if (row)
            ofRows[row].push_back(id);
        else
            found.push_back({id});
    }
    std::ranges::copy(ofRows | std::views::values, std::back_inserter(found));
    return found;
}

solids::PartFrame_s LineOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    return solids::PlacePart(start, end, part.up, {}, 0, 0);
}

static void takeAlong(int part, const solids::PartFrame_s& before, const solids::PartFrame_s& now, const std::function<bool(int)>& stays) {
    const Way_c way(before, now);
    const Ids_t groups = holesIn(part);
    std::map<decltype(formOf({})), std::vector<RowOfHoles_s>> tornCopies;
    for (const auto& [form, places] : copiesAmong(groups)) tornCopies[form] = way.TornAmong(places);
    for (const int id : groups) {
        db_bolt_s holes = *read<db_bolt_s>(id);
        if (stays(id) || stays(holes.start) || stays(holes.end) || productmodel::RefuseLocked(id)) continue;
        const std::vector<Vector_c> drawn = BoltPoints(holes);
        if (drawn.empty()) continue;
        const std::vector<RowOfHoles_s> torn = way.TornAmong(drawn), &copies = tornCopies[formOf(holes)];
        // Torn rows within the group come first. Only a group without one is looked for among the
        // copies, and then all its holes go with the row of these.
        const RowOfHoles_s* const ofCopies = torn.empty() ? rowAt(way.Along(drawn[0]), copies) : nullptr;
        if (!torn.empty() || ofCopies) NoteRowOfHoles(part);
        const auto wayOf = [&](const Vector_c& p) {
            const RowOfHoles_s* const row = ofCopies ? ofCopies : rowAt(way.Along(p), torn);
            return row ? way.OfRow() : way.OfJoint(p, drawn);
        };
        const geoMatrix4x3_t first = wayOf(drawn[0]);
        std::vector<Vector_c> places(drawn.size());
        std::ranges::transform(drawn, places.begin(), [&wayOf](const Vector_c& p) { return geometry::TransformPoint(wayOf(p), p); });
        for (const int point : {holes.start, holes.end}) PlacePoint(point, geometry::TransformPoint(first, pointAt(point)));
        // The group as a whole goes the way of its first hole. Then the places that the holes
        // should have are turned into its new system and compared with its positions: a difference
        // means that they went different ways, so spacing and shape have to be worked out again.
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
            // The offset that comes with the new description is turned from the group's system
            // into the model's and added to both points, or the holes would lie beside their
            // places.
            const Vector_c by = geometry::TransformDirection(group.toGlobal, {offset[0], offset[1], 0});
            for (const int point : {holes.start, holes.end}) PlacePoint(point, pointAt(point) + by);
        }
        db().Update(holes);
    }
}

void TakeHolesAlong(int part, const solids::PartFrame_s& before, const std::function<bool(int)>& stays) {
    const db_part_s* record = read<db_part_s>(part);
    // A bar without length is left alone, as it gives no direction.
    if (!record || Distance(pointAt(record->start), pointAt(record->end)) < PointTolerance) return;
    takeAlong(part, before, LineOf(*record, pointAt(record->start), pointAt(record->end)), stays);
}

void PlaceHoles(int group, const solids::PartFrame_s& before, const solids::PartFrame_s& now) {
    db_bolt_s holes = *read<db_bolt_s>(group);
    const geoMatrix4x3_t way =
        FromTo(geometry::CoordinateSystem(before.start, before.x, before.y), geometry::CoordinateSystem(now.start, now.x, now.y));
    for (const int point : {holes.start, holes.end}) PlacePoint(point, geometry::TransformPoint(way, pointAt(point)));
    Move(holes, way);
    db().Update(holes);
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
        // Without an answer the holes stay where they are, and the plate is noted instead.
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
        // How far along the line it pierces the plane. Planes whose normal is more than some 72
        // degrees off the line, with a product under 0.3, have been passed over. One square to the
        // line at 5980 of 6000 gives 5980, which is beyond the middle and so ends the bar there.
        // Among several at one end the innermost counts.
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
    // Without secondaries the main part is left out, too.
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
