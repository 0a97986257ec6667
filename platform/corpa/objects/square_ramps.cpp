/*
 * Finds sloping chords with posts square to them and treats what hangs on such a chord as one
 * ramp. The constructor gathers the parts and, for a direction in plan, writes levelled points
 * into the caller's reaches, so these must outlive the object. Raise then asks for the way of each
 * point, puts the old points back and works out where the slope and its parts end up. Place
 * carries that out on the model: it rolls and moves what stays whole and drags the rest point by
 * point. The calls have to come in that order, as Place uses what Raise leaves in each part.
 */
#include "corpa/objects/square_ramps.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/rolled_parts.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/load.h"
#include "geometry/current_system.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// Both expect unit vectors: parallel means within about 0.26 degrees, square within about 0.17. A
// zero vector is parallel to nothing but square to everything, which callers have to rule out
// themselves.
bool isParallel(const Vector_c& a, const Vector_c& b) { return std::abs(Dot(a, b)) > 1 - 1e-5; }
bool isSquare(const Vector_c& a, const Vector_c& b) { return std::abs(Dot(a, b)) < 0.003; }
const Vector_c plumb{0, 0, 1};

bool isChord(const Member_s& member, const Vector_c& direction) {  // no stair
    constexpr double steepest = 0.3, flattest = 0.01;
    const Vector_c& x = member.axes.frame.x;
    const bool isAlong = isParallel(direction, plumb) || isParallel(geometry::Normalised({x.x, x.y, 0}), direction);
    return std::abs(x.z) > flattest && std::abs(x.z) < steepest && isAlong;
}

Vector_c middleOf(const std::vector<Vector_c>& points) {
    Vector_c sum;
    for (const Vector_c& p : points) sum += p;
    return sum / double(points.size());
}

bool hasPlumbWeb(const Reach_s& one) {  // as a cross beam has that was drawn in plan
    const std::optional<Member_s> member = MemberOf(one);
    return member && (isParallel(member->axes.frame.y, plumb) || isParallel(member->axes.frame.z, plumb));
}

using Chords_t = std::unordered_map<int, const Reach_s*>;

// Those on which at least two posts stand square to them, the lower ones first.
std::vector<const Reach_s*> withPosts(const Chords_t& chords, const std::vector<Reach_s>& all) {
    std::unordered_map<int, int> posts;
    for (const Reach_s& one : chords.empty() ? std::span<const Reach_s>() : std::span(all)) {
        const std::optional<Member_s> post = MemberOf(one);
        // Posts lean by up to about 18 degrees here. Plumb ones are left out, since they aren't
        // square to a chord that slopes.
        if (!post || std::abs(post->axes.frame.x.z) < 0.95 || isParallel(post->axes.frame.x, plumb)) continue;
        // A post counts for the chords at its lower end, so a top chord gets no count from the
        // posts that reach up to it.
        for (const Member_s& chord : MembersAt(std::ranges::min(one.points, {}, &Vector_c::z), chords, one.id, 2 * Joint))
            posts[chord.reach->id] += isSquare(chord.axes.frame.x, post->axes.frame.x);
    }
    std::vector<const Reach_s*> leading;
    for (const auto& [id, count] : posts)
        if (count > 1) leading.push_back(chords.at(id));
    std::ranges::sort(leading, {}, [](const Reach_s* one) {
        const Vector_c &a = one->points[0], run{one->points[1].x - a.x, one->points[1].y - a.y, 0};
        // The height at which the line of the chord would pass the origin in plan. From (1000, 0,
        // 100) to (11000, 0, 1100) that is 100 - 0.1 * 1000 = 0. It compares chords by their
        // lines, wherever along them they begin, and the id settles ties, as the map has no fixed
        // order.
        const double atOrigin = a.z - Dot(a, run) / Dot(run, run) * (one->points[1].z - a.z);
        return std::pair(std::round(atOrigin), one->id);
    });
    return leading;
}

}  // namespace

Vector_c SquareRamps_c::Slope_s::Of(const Vector_c& p) const {
    const Vector_c out = p - low;
    return {Dot(out, along), Dot(out, across), Dot(out, up)};
}
Vector_c SquareRamps_c::Slope_s::At(const Vector_c& own) const { return low + along * own.x + across * own.y + up * own.z; }
Vector_c SquareRamps_c::Slope_s::Levelled(const Vector_c& way) const {
    return run * Dot(way, along) + across * Dot(way, across) + plumb * Dot(way, up);
}

SquareRamps_c::SquareRamps_c(std::vector<Reach_s>& all, const Vector_c& direction, const std::unordered_set<int>& moving)
    : direction(direction) {
    Reaches_t reaches;
    for (Reach_s& one : all)
        if (!moving.contains(one.id) && (read<db_part_s>(one.id) || read<db_load_s>(one.id))) reaches.emplace(one.id, &one);
    Chords_t chords;
    for (const auto& [id, one] : reaches)
        if (const std::optional<Member_s> member = MemberOf(*one); member && isChord(*member, direction)) chords.emplace(id, one);
    for (const Reach_s* const chord : withPosts(chords, all)) {
        // An earlier ramp may have gathered this chord already, as another piece of its line or as
        // a part it carries.
        if (taken.contains(chord->id)) continue;
        const auto [low, high] = std::ranges::minmax(chord->points, {}, &Vector_c::z);
        Slope_s slope{low, high};
        const auto isInLine = [&slope](const Vector_c& p) {
            const Vector_c own = slope.Of(p);
            return std::hypot(own.y, own.z) < Joint;
        };
        std::vector<Vector_c> ends;  // of all its pieces
        // The slope runs over the pieces that lie in line with this chord, so that a chord in
        // several pieces makes one ramp. The chord itself is among them, hence ends isn't empty.
        for (const auto& [id, one] : chords)
            if (std::ranges::all_of(one->points, isInLine)) ends.insert(ends.end(), one->points.begin(), one->points.end());
        const auto [lowest, highest] = std::ranges::minmax(ends, {}, &Vector_c::z);
        slope = {lowest, highest};
        Ramp_s& ramp = ramps.emplace_back(Ramp_s{slope, slope, {}});
        for (Reach_s* const one : carriedBy(slope, *chord, reaches)) {
            ramp.parts.push_back({one, one->points, {}, {}});
            taken.insert(one->id);
        }
    }
    if (!ramps.empty() && !isUpright()) layLevel();
}

void SquareRamps_c::layLevel() {
    level.emplace();
    for (const Ramp_s& ramp : ramps)
        for (const Part_s& part : ramp.parts) {
            std::vector<Vector_c> points;
            for (const Vector_c& p : part.before) {
                const Vector_c own = ramp.was.Of(p);
                // The way along the slope is shortened to its length in plan, and what stood
                // square to the slope stands plumb. With 10000 in plan and a rise of 1000, the
                // upper end lies 10049.9 along the slope and comes to 10000.
                points.push_back(ramp.was.low + ramp.was.run * (own.x * Dot(ramp.was.along, ramp.was.run)) + ramp.was.across * own.y +
                                 plumb * own.z);
            }
            setReach(*part.reach, points);
            level->Put(part.reach->id, points);
            if (const db_part_s* const own = read<db_part_s>(part.reach->id)) level->Turn(own->id, ramp.was.Levelled(own->up));
        }
}

// What hangs together with it between its ends, but for what lies level or stands plumb.
std::vector<Reach_s*> SquareRamps_c::carriedBy(const Slope_s& slope, const Reach_s& chord, const Reaches_t& reaches) const {
    constexpr double beyond = 500;
    const double length = slope.Of(slope.high).x;
    const auto isOnIt = [&](const Reach_s& one) {
        const std::optional<Member_s> member = MemberOf(one);
        const Vector_c x = member ? member->axes.frame.x : Vector_c();
        // The test for a member has to come before isSquare: without one x is zero and would count
        // as level. Level members stay only where they run across the ramp.
        if (isParallel(x, plumb) || (member && isSquare(x, plumb) && !isParallel(x, slope.across))) return false;
        PlateFrame_s plate;
        const db_part_s* const part = read<db_part_s>(one.id);
        if (part && isPlate(*part) && PlacePlate(*part, plate) && isParallel(plate.normal, plumb)) return false;
        return std::ranges::all_of(one.points, [&](const Vector_c& p) {
            const Vector_c own = slope.Of(p);
            return own.x > -beyond && own.x < length + beyond && own.z > -Joint;
        });
    };
    std::vector<Reach_s*> found{reaches.at(chord.id)};
    std::unordered_set<int> known{chord.id};
    // found grows while it is walked, so the search goes on from part to part through boxes that
    // touch. known takes an id before it is tested, so no part is tested twice.
    for (size_t i = 0; i < found.size(); ++i) {
        geometry::Extrema_c box;
        if (!Model_i::Get()->GetExtrema(found[i]->id, GlobalBox, box)) continue;
        box.Grow(Joint);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto one = taken.contains(id) ? reaches.end() : reaches.find(id);
            if (one != reaches.end() && known.insert(id).second && isOnIt(*one->second)) found.push_back(one->second);
        }
    }
    return found;
}

void SquareRamps_c::setReach(Reach_s& one, const std::vector<Vector_c>& points) const {
    // low and high are measured along the direction and have to follow the points, which mustn't
    // be empty.
    one.points = points;
    const auto [low, high] = std::ranges::minmax(points | std::views::transform([this](const Vector_c& p) { return Dot(p, direction); }));
    one.low = low;
    one.high = high;
}

void SquareRamps_c::Raise(const std::function<std::vector<double>(const Reach_s&)>& waysOf) {
    level.reset();
    std::erase_if(ramps, [&](Ramp_s& ramp) {
        const Slope_s& was = ramp.was;
        Slope_s& is = ramp.is;
        std::vector<std::vector<double>> ways;
        for (const Part_s& part : ramp.parts) {
            ways.push_back(waysOf(*part.reach));
            // The ends of the slope are found among the points of the parts by exact equality, as
            // they are copies of such points. Their ways move the new ends; the slope is built
            // anew afterwards, since its axes derive from them.
            for (size_t i = 0; i < part.before.size(); ++i)
                for (const auto& [then, now] : {std::pair(&was.low, &is.low), std::pair(&was.high, &is.high)})
                    if (part.before[i] == *then) *now = *then + direction * ways.back()[i];
        }
        is = {is.low, is.high};
        const double byLow = Dot(is.low - was.low, direction), byHigh = Dot(is.high - was.high, direction),
                     length = Distance(was.low, was.high), longer = Distance(is.low, is.high) - length;
        const bool hasTurned = std::abs(byHigh - byLow) > PointTolerance;
        // Both ends rise alike, so nothing turns. The parts leave taken, and Parts() no longer
        // names them.
        if (isUpright() && !hasTurned) {  // it goes as other parts do
            for (const Part_s& part : ramp.parts) taken.erase(part.reach->id);
            return true;
        }
        for (size_t k = 0; k < ramp.parts.size(); ++k) {
            Part_s& part = ramp.parts[k];
            const auto [least, most] = std::ranges::minmax(ways[k]);
            part.isWhole = (isUpright() ? staysAsLong(part, was) : most - least < PointTolerance) && !hasPlumbWeb(*part.reach);
            for (size_t i = 0; i < part.before.size(); ++i) {
                Vector_c own = was.Of(part.before[i]);
                // Without the turn the divisor could be 0. In plan the added length goes by the
                // way of the point: with byLow 0, byHigh 1000 and longer 990, a point that goes
                // 500 gets 495 more.
                if (hasTurned) own.x += (isUpright() ? own.x / length : (ways[k][i] - byLow) / (byHigh - byLow)) * longer;
                part.after.push_back(is.At(own));
            }
            // How far the part has gone already when Place is called; Place adds it to the old
            // middle to know where the part lies then.
            part.shift = isUpright() ? Vector_c() : direction * least;
            setReach(*part.reach, part.before);
        }
        return false;
    });
}

bool SquareRamps_c::staysAsLong(const Part_s& part, const Slope_s& slope) {  // plates, and what doesn't run along the slope
    const db_part_s* const record = read<db_part_s>(part.reach->id);
    const auto along = [&slope](const Vector_c& p) { return slope.Of(p).x; };
    const auto [low, high] = std::ranges::minmax(part.before | std::views::transform(along));
    return record && (isPlate(*record) || high - low < 1);
}

void SquareRamps_c::Place(const Drag_t& drag) const {
    for (const Ramp_s& ramp : ramps) {
        // The length of this product is the sine of the angle, so dividing by it below gives the
        // unit axis. With hardly any angle that would divide by 0, and the roll is left out.
        const Vector_c turn = Cross(ramp.was.along, ramp.is.along);
        const double angle = std::asin(geometry::Length(turn));
        const geometry::SystemScope global{geoTransformation_t()};
        std::vector<std::pair<Vector_c, Ids_t>> whole;  // by their way, once they have turned about the lower end
        for (const Part_s& part : ramp.parts) {
            if (!part.isWhole || !read<db_part_s>(part.reach->id)) continue;
            // Where the middle of the part comes to lie once it has turned about the lower end.
            // The rest of its way, by, is made up with a move, and parts whose rest differs by
            // less than 0.05 turn and move together.
            const Vector_c out = middleOf(part.before) + part.shift - ramp.is.low;
            const Vector_c turned = ramp.is.low + ramp.is.along * Dot(out, ramp.was.along) + ramp.is.across * Dot(out, ramp.was.across) +
                                    ramp.is.up * Dot(out, ramp.was.up);
            const Vector_c by = middleOf(part.after) - turned;
            const auto alike = std::ranges::find_if(whole, [&by](const auto& one) { return Distance(one.first, by) < 0.05; });
            (alike == whole.end() ? whole.emplace_back(by, Ids_t()) : *alike).second.push_back(part.reach->id);
        }
        for (const auto& [by, ids] : whole) {
            if (angle > 1e-9) RollParts(ids, ramp.is.low, turn * (1 / std::sin(angle)), angle);
            Model_i::Get()->MoveObjects(ids, by);
        }
        for (const Part_s& part : ramp.parts) {
            if (part.isWhole && read<db_part_s>(part.reach->id)) continue;
            const std::vector<Vector_c> now = PointsThatLie(part.reach->id);
            drag(part.reach->id, [&](const Vector_c& p) {
                // Relies on PointsThatLie giving the points in the same order as before, so that
                // an index there fits after. A point that isn't among them goes by the mean of
                // what the first and last one go.
                const size_t which = size_t(std::ranges::find(now, p) - now.begin());
                if (which < part.after.size()) return part.after[which];
                return p + (part.after.front() - now.front() + part.after.back() - now.back()) / 2;  // the middle of an arc
            });
        }
    }
}

}  // namespace model::objects
