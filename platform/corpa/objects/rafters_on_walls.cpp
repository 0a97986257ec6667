/*
 * Finds sloping members that bear on concrete, or on level members lying on concrete, and gives
 * them a new slope once those carriers have moved. The constructor does the finding while the
 * model stands as it was: for a rafter it records two places that fix its line, and the sheets
 * parallel to it. Keep then reads the model again, draws the line through the moved places and
 * hands the changes of height to the caller's drag function. The records point into the vector
 * given to the constructor, so that has to stay alive and unchanged until Keep is done.
 */
#include "corpa/objects/rafters_on_walls.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// `Steepest` is compared with the rise of the axis on a length of 1, so 0.77 ends at about 50
// degrees. `Gap` is both how far the search box grows and how far the underside may be from the
// head of the carrier.
constexpr double Steepest = 0.77, Gap = 50;  // for packing, or a cut over the wall
const Vector_c up{0, 0, 1};

bool isConcreteMember(int id) {
    const db_part_s* const part = typeOf(id) == DB_PART ? read<db_part_s>(id) : nullptr;
    return part && isConcretePart(*part);
}

// The plate's box is pressed flat to its underside and grown by `Joint`. What is found there also
// needs its top at that height, so a concrete wall that merely passes beside the plate doesn't
// count.
bool liesOnConcrete(const Member_s& plate) {  // the wall plate of a timber roof
    geometry::Extrema_c under = BoxOf(plate.reach->id);
    under.max.z = under.min.z;
    under.Grow(Joint);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(under), [&](int id) {
        return id != plate.reach->id && isConcreteMember(id) && std::abs(BoxOf(id).max.z - BoxOf(plate.reach->id).min.z) < Joint;
    });
}

// Where a member that lies level across a rafter carries it: at that edge towards which this one falls. None: it doesn't.
std::optional<Vector_c> bearingOn(const Member_s& level, const Member_s& rafter) {
    if (std::abs(level.axes.frame.x.z) > 1e-6) return std::nullopt;
    // `run` points uphill in plan, whichever way the rafter was drawn. `turn` is the sine of the
    // angle between both in plan, so members less than 30 degrees apart are left out and the
    // divisions by it stay bounded.
    const Vector_c &x = rafter.axes.frame.x, &way = level.axes.frame.x, run = Normalised(Vector_c{x.x, x.y, 0} * (x.z > 0 ? 1 : -1));
    const double turn = way.x * run.y - way.y * run.x;
    if (std::abs(turn) < 0.5) return std::nullopt;  // along it
    const Vector_c &start = level.axes.frame.start, out = rafter.axes.frame.start - start;
    const double along = (out.x * run.y - out.y * run.x) / turn;
    if (along < -Joint || along > level.length + Joint) return std::nullopt;
    // From the crossing of the axes downhill by half the width of the carrier, measured along the
    // rafter: 100 of half width and a `turn` of 0.5 give 200.
    const Vector_c edge = start + way * along - run * (level.HalfDepth(run) / std::abs(turn));
    const double rise = x.z / std::hypot(x.x, x.y), share = Dot(edge - rafter.axes.frame.start, Normalised(Vector_c{x.x, x.y, 0}));
    if (share < -Joint || share > rafter.length * std::hypot(x.x, x.y) + Joint) return std::nullopt;
    // Square to the rafter's axis and pointing downward. Half the depth divided by its vertical
    // part is the depth as a plumb line cuts it, which is more than that square to the axis.
    const Vector_c down = Normalised(geometry::Cross(x, geometry::Cross(x, up)));
    const double underside = rafter.axes.frame.start.z + rise * share - rafter.HalfDepth(down) / std::abs(down.z);
    const double head = start.z + level.HalfDepth(up);
    return std::abs(underside - head) < Gap ? std::optional(edge) : std::nullopt;
}

}  // namespace

double RaftersOnWalls_c::Line_s::HeightAt(const Vector_c& p) const { return HeightOn(a, b, p); }

// Compares how high the points lie over the line with the height of the first. Where they agree
// the sheet is parallel to the rafter, and Keep can move all of it by the height of a single
// point.
bool RaftersOnWalls_c::Line_s::IsUnder(const std::vector<Vector_c>& roof) const {
    constexpr double flat = 1;
    const auto above = [this](const Vector_c& p) { return p.z - HeightAt(p); };
    return std::ranges::all_of(roof, [&](const Vector_c& p) { return std::abs(above(p) - above(roof[0])) < flat; });
}

RaftersOnWalls_c::RaftersOnWalls_c(const std::vector<Reach_s>& all, const Stairs_c& stairs) {
    if (std::ranges::none_of(all, isConcreteMember, &Reach_s::id)) return;
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    for (const Reach_s& one : all)
        if (!stairs.IsAlongFlight(one)) noteBearings(one, reaches);
}

void RaftersOnWalls_c::noteBearings(const Reach_s& one, const std::unordered_map<int, const Reach_s*>& reaches) {
    const std::optional<Member_s> rafter = typeOf(one.id) == DB_PART ? MemberOf(one) : std::nullopt;
    const double slope = rafter ? std::abs(rafter->axes.frame.x.z) : 0;
    if (slope < 1e-6 || slope > Steepest) return;
    geometry::Extrema_c box = BoxOf(one.id);
    box.Grow(Gap);
    const auto along = [&](const Bearing_s& bearing) { return Dot(bearing.at - one.points[0], one.points[1] - one.points[0]); };
    std::vector<Bearing_s> bearings;
    std::vector<const Reach_s*> roof;
    const Line_s line{one.points[0], one.points[1]};
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const auto other = id == one.id ? reaches.end() : reaches.find(id);
        if (other == reaches.end()) continue;
        if (other->second->points.size() > 2 && line.IsUnder(other->second->points)) roof.push_back(other->second);
        const std::optional<Member_s> carrier = typeOf(id) == DB_PART ? MemberOf(*other->second) : std::nullopt;
        const std::optional<Vector_c> at = carrier ? bearingOn(*carrier, *rafter) : std::nullopt;
        // The place is put on the rafter's own line, not at the head of the wall, so the height
        // between both is kept when the place goes along with its carrier.
        if (at && (isConcreteMember(id) || liesOnConcrete(*carrier)))
            bearings.push_back({id, {at->x, at->y, line.HeightAt(*at)}, other->second->points[0]});
    }
    if (bearings.empty()) return;
    for (const Bearing_s& bearing : bearings) carriers.insert(bearing.id);
    // Copies, so changing them leaves the list alone. `low` is the one nearer to `points[0]`,
    // hence its pairing with end 0 below. A single bearing becomes both.
    auto [low, high] = std::ranges::minmax(bearings, {}, along);
    constexpr double apart = 500;
    const auto staysAt = [&](size_t end, Bearing_s& bearing) {  // at the ridge, where both rafters have to meet again
        const Vector_c &ridge = one.points[end], &foot = one.points[1 - end];
        const auto falls = [&](const auto& other) {
            const std::vector<Vector_c>& points = other.second->points;
            const auto isFrom = [&](size_t i) { return geometry::Distance(points[i], ridge) < Joint && points[1 - i].z < ridge.z - Joint; };
            return other.first != one.id && points.size() == 2 && (isFrom(0) || isFrom(1));
        };
        if (foot.z < ridge.z && geometry::Distance(bearing.at, ridge) < apart && std::ranges::any_of(reaches, falls))
            bearing = {0, ridge, {}};
    };
    staysAt(0, low);
    staysAt(1, high);
    Rafter_s& found = rafters.emplace_back(Rafter_s{&one, low, high, std::move(roof)});
    // Bearings this close together fix no slope, so the farther end of the rafter takes the place
    // of the second. A rafter with one wall under its foot thus turns between that wall and its
    // upper end.
    if (geometry::Distance(low.at, high.at) > apart) return;
    const bool isSecondFarther = geometry::Distance(one.points[1], low.at) > geometry::Distance(one.points[0], low.at);
    found.to = {0, one.points[isSecondFarther ? 1 : 0], {}};
}

// Rafters that kept their length or already lie on their new line are passed over. Example:
// bearings at 0 and 4000 have the heights 3000 and 5000, and the second carrier goes 2000 farther.
// The line now rises 2000 on 6000, and a point at 3000 gets the height 4000.
void RaftersOnWalls_c::Keep(const Drag_t& drag) const {
    std::unordered_set<int> known;
    for (const Rafter_s& rafter : rafters) {
        const std::vector<Vector_c>&was = rafter.own->points, now = PointsThatLie(rafter.own->id);
        const bool hasKeptItsSize = std::abs(geometry::Distance(was[0], was[1]) - geometry::Distance(now[0], now[1])) < PointTolerance;
        const auto placeOf = [&](const Bearing_s& bearing) {
            // Without a carrier the present place of the rafter's own end counts. It was copied
            // from the old points, so an exact comparison tells which end it is.
            if (!bearing.id) return now[bearing.at == was[0] ? 0 : 1];
            return bearing.at + PointsThatLie(bearing.id)[0] - bearing.first;
        };
        const Line_s before{was[0], was[1]}, line{placeOf(rafter.from), placeOf(rafter.to)};
        if (hasKeptItsSize || std::hypot(line.b.x - line.a.x, line.b.y - line.a.y) < Joint) continue;
        const auto isOff = [&](const Vector_c& p) { return std::abs(line.HeightAt(p) - p.z) > PointTolerance; };
        if (std::ranges::none_of(now, isOff)) continue;
        drag(rafter.own->id, [&](const Vector_c& p) { return Vector_c{p.x, p.y, line.HeightAt(p)}; });
        for (const Reach_s* const sheet : rafter.roof) {
            // A sheet may lie on several rafters but is moved once, with the first of them that
            // really changes.
            if (!known.insert(sheet->id).second) continue;
            const double above = sheet->points[0].z - before.HeightAt(sheet->points[0]);
            drag(sheet->id, [&](const Vector_c& p) { return Vector_c{p.x, p.y, line.HeightAt(p) + above}; });
        }
    }
}

}  // namespace model::objects
