/*
 * Finds small brackets held by long sloping members, with whatever lies on them, and shifts them
 * up or down so that they keep their height over the slope. The constructor records carrier, line,
 * joint and load of each bracket; KeepSizes evens out the ways planned for them; GoAlong compares
 * the recorded points with the present ones and moves by what is lacking. So the object has to be
 * built before the parts move, and the list of reaches must outlive it, as pointers into that list
 * are kept.
 */
#include "corpa/objects/brackets_on_slopes.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <numeric>
#include <ranges>

#include "corpa/members/held.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/straight_member.h"
#include "geometry/current_system.h"

using geometry::Distance;

namespace model::objects {

namespace {

constexpr double largest = 1000;  // bracket

// A part without a box counts as huge, so it is never taken for a bracket.
double sizeOf(const geometry::Extrema_c& box) { return box.IsEmpty() ? geometry::Extrema_c::big : Distance(box.min, box.max); }

// The middle of the bolts that hold both, else of the bracket
Vector_c jointOf(int bracket, int carrier) {
    // The middle of the box around the bolts, not their mean: bolts at 0, 10 and 80 give 40.
    geometry::Extrema_c held;
    for (const int id : db().Referrers(bracket, DB_SCREW))
        if (const db_bolt_s& bolts = *read<db_bolt_s>(id); has(bolts.parts, carrier))
            for (const Vector_c& p : BoltPoints(bolts)) held.Add(p);
    if (held.IsEmpty()) held = BoxOf(bracket);
    return (held.min + held.max) / 2;
}

// Else it turns with what carries it, as the cleat of a purlin does on its rafter.
bool isLevelOrPlumb(const db_part_s& part, const Reach_s& own) {
    constexpr double slant = 0.001, steepest = 0.9;
    if (isPlate(part)) {
        const std::vector<Vector_c>& corners = own.points;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Vector_c edge = geometry::Normalised(corners[(i + 1) % corners.size()] - corners[i]);
            // One edge close to vertical is enough. A plate that lies flat has none, and one
            // square to a slope has none either.
            if (std::abs(edge.z) > 1 - slant) return true;
        }
        return false;
    }
    const std::optional<Member_s> bar = MemberOf(own);
    if (!bar) return isPolybeam(part);
    const solids::PartFrame_s& frame = bar->axes.frame;
    // One side of the section must be vertical, so a bar rolled about its own axis to suit a roof
    // fails.
    return std::abs(frame.x.z) < steepest && std::max(std::abs(frame.y.z), std::abs(frame.z.z)) > 1 - slant;
}

bool liesOn(const geometry::Extrema_c& one, const geometry::Extrema_c& other) {
    constexpr double packing = 20, least = 5;
    const auto overlap = [](double a, double b, double c, double d) { return std::min(b, d) - std::max(a, c) > least; };
    // The order of arguments matters: the underside of `one` is compared with the top of `other`.
    // With a top at 3000, an underside at 3012 lies on it and one at 3025 doesn't.
    return std::abs(one.min.z - other.max.z) < packing && overlap(one.min.x, one.max.x, other.min.x, other.max.x) &&
           overlap(one.min.y, one.max.y, other.min.y, other.max.y);
}

}  // namespace

// Measured in plan, so the height of `p` has no influence: 0 at `from`, 1 at `to`, and beyond
// these outside the ends. On a line from (0, 0, 0) to (4000, 0, 3000), x = 1000 gives 0.25 and
// HeightAt gives 750.
double BracketsOnSlopes_c::Line_s::ShareAt(const Vector_c& p) const {
    const Vector_c run{to.x - from.x, to.y - from.y, 0};
    return geometry::Dot(p - from, run) / geometry::Dot(run, run);
}

double BracketsOnSlopes_c::Line_s::HeightAt(const Vector_c& p) const { return std::lerp(from.z, to.z, std::clamp(ShareAt(p), 0.0, 1.0)); }

// As the level length of a stringer does at its knee, or a landing behind it
bool BracketsOnSlopes_c::Line_s::IsBehindEnd(const std::vector<Vector_c>& points) const {
    // The depth as a share of the run: 200 on 4000 gives 0.05 if Joint is no greater. Then all
    // points must lie past 0.95 and one past 1.05, or the same at the other end.
    const double play = std::max(depth, Joint) / std::hypot(to.x - from.x, to.y - from.y);  // they may meet at its top
    const auto [least, most] = std::ranges::minmax(points | std::views::transform([this](const Vector_c& p) { return ShareAt(p); }));
    return (least > 1 - play && most > 1 + play) || (most < play && least < -play);
}

std::optional<BracketsOnSlopes_c::Line_s> BracketsOnSlopes_c::lineOf(const Reach_s& one) {  // none: it is upright, or no member
    constexpr double steepest = 0.9;
    const std::optional<Member_s> member = MemberOf(one);
    if (!member || std::abs(member->axes.frame.x.z) > steepest) return std::nullopt;
    return Line_s{member->axes.frame.start, member->axes.frame.end, std::max(member->axes.height, member->axes.width)};
}

BracketsOnSlopes_c::BracketsOnSlopes_c(const std::vector<Reach_s>& all, const Stairs_c& stairs) : stairs(stairs) {
    // The map must be complete before the second loop, since bracketOn looks up parts that may
    // come later in the list.
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    for (const Reach_s& one : all) {
        const bool isSloping = one.points.size() == 2 && std::abs(one.points[0].z - one.points[1].z) > PointTolerance;
        if (!isSloping || !lineOf(one) || sizeOf(BoxOf(one.id)) < largest) continue;
        for (const int id : HeldWith(one.id))
            if (auto bracket = bracketOn(one, id)) brackets.push_back(std::move(*bracket));
    }
}

std::optional<BracketsOnSlopes_c::Bracket_s> BracketsOnSlopes_c::bracketOn(const Reach_s& carrier, int id) const {
    const auto own = reaches.find(id);
    const db_part_s* const part = own == reaches.end() || find(id)->father ? nullptr : read<db_part_s>(id);
    if (!part || isConcretePart(*part) || !isLevelOrPlumb(*part, *own->second) || sizeOf(BoxOf(id)) > largest) return std::nullopt;
    const auto isOther = [&](int other) {  // that holds it, too, or a tread, which knows its way
        const auto known = reaches.find(other);
        const bool isSmall = sizeOf(BoxOf(other)) < largest;
        // A tread rules the bracket out at any size. Another part does so if it is large, among
        // the reaches and not merely resting on the bracket; what rests there is load, for
        // carriedBy.
        return other != carrier.id && (stairs.IsStep(other) || !(isSmall || liesOn(BoxOf(other), BoxOf(id)) || known == reaches.end()));
    };
    // There is a line, as the constructor passes on just those carriers for which lineOf gave one.
    const Line_s line = *lineOf(carrier);
    if (line.IsBehindEnd(own->second->points) || std::ranges::any_of(HeldWith(id), isOther)) return std::nullopt;
    return Bracket_s{own->second, &carrier, line, jointOf(id, carrier.id), carriedBy(id, carrier.id)};
}

Ids_t BracketsOnSlopes_c::carriedBy(int bracket, int carrier) const {
    Ids_t carried{bracket};
    // The list grows while it is walked, so loads on loads are found too: a purlin on the bracket,
    // then what lies on the purlin. The bracket itself is the first entry and is taken out at the
    // end.
    for (size_t i = 0; i < carried.size(); ++i) {
        const geometry::Extrema_c below = BoxOf(carried[i]);
        geometry::Extrema_c near = below;
        near.Grow(Joint);
        for (const int id : Model_i::Get()->ObjectsInBox(near)) {
            const bool isFree = id != carrier && reaches.contains(id) && !find(id)->father && !stairs.IsStep(id);
            if (isFree && liesOn(BoxOf(id), below)) addOnce(carried, id);
        }
    }
    carried.erase(carried.begin());
    return carried;
}

// A part that lies on two brackets is listed twice.
Ids_t BracketsOnSlopes_c::Parts() const {
    Ids_t parts;
    for (const Bracket_s& one : brackets) {
        parts.push_back(one.own->id);
        std::ranges::copy(one.carried, std::back_inserter(parts));
    }
    return parts;
}

void BracketsOnSlopes_c::KeepSizes(Ways_t& ways) const {
    for (const Bracket_s& one : brackets) {
        BayShift_c::Ends_s& by = ways.at(one.own->id);
        // Ends that go different ways would change the bracket's length. It gets one way instead,
        // that of its first load, or without a load the middle: 0 and 30 become 15. `ways` must
        // have an entry for both parts, or at() throws.
        if (std::abs(by.low - by.high) < PointTolerance) continue;
        const double whole = one.carried.empty() ? std::midpoint(by.low, by.high) : ways.at(one.carried[0]).low;
        by = {whole, whole};
    }
}

void BracketsOnSlopes_c::GoAlong(const std::unordered_set<int>& moving) const {
    std::map<double, Ids_t> rising;  // by how far
    std::unordered_set<int> known = moving;
    AlikeMeasures_c alike(0.05);
    const auto rise = [&](int id, double by) {
        const std::vector<Vector_c>&then = reaches.at(id)->points, now = PointsThatLie(id);
        // What the caller moves is known from the start, and a part reached from two brackets is
        // entered once, so nothing is shifted twice.
        if (now.size() != then.size() || now.empty() || !known.insert(id).second || productmodel::RefuseLocked(id)) return;
        const Vector_c own = now[0] - then[0];
        const auto hasGoneAlong = [&own](const Vector_c& was, const Vector_c& is) { return Distance(is, was + own) < PointTolerance; };
        // Just parts that moved as a whole are shifted, not those turned or stretched. What they
        // have already risen is taken off: 30 needed and 10 done leaves 20.
        if (std::ranges::equal(then, now, hasGoneAlong) && std::abs(by - own.z) > PointTolerance) rising[alike(by - own.z)].push_back(id);
    };
    for (const Bracket_s& one : brackets) {
        const std::optional<Line_s> now = lineOf(*one.carrier);
        const std::vector<Vector_c> points = PointsThatLie(one.own->id);
        if (!now || points.empty()) continue;
        const Vector_c by = points[0] - one.own->points[0];
        // Each height is read where the joint was or is now. On a slope of 3 in 4, a bracket moved
        // 400 up the run has to rise 300, and 400 if the carrier also went up by 100.
        const double way = now->HeightAt(one.at + by) - one.line.HeightAt(one.at);
        rise(one.own->id, way);
        for (const int id : one.carried) rise(id, way);
    }
    // The ways are along the global z axis. Moves wait until all brackets are measured, since they
    // would change the points read for later ones.
    const geometry::SystemScope global{geoTransformation_t()};
    for (const auto& [by, ids] : rising) Model_i::Get()->MoveObjects(ids, {0, 0, by});
}

}  // namespace model::objects
