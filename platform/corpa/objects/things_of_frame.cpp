/*
 * Answers, one part at a time, how that part meets the lines along `direction`: where it ends,
 * which lines it passes while carried there, and whether frame members or the rest of its run hold
 * it. Most answers turn on `loose`, the ids not counted as frame, so that set must be filled
 * before these methods are asked. `linesReached` counts lines for a single part, while
 * `reachesLinesWithOthers` counts them for a whole run and keeps the result in `reachingRuns`.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "corpa/members/railings.h"
#include "corpa/objects/access.h"
#include "corpa/objects/rails_at_stairs.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

// The allowance is at least 500 and grows for deep members that aren't upright: with a half depth
// of 600 it becomes 600 plus `Joint`. Every point must lie within it, so a part with only one end
// at a line fails.
bool Things_c::standsOnLines(const Reach_s& one) {
    const Member_s* const member = memberOf(one);
    const double beside = std::max(500.0, member && !member->IsAlong(up) ? member->HalfDepth(direction) + Joint : 0);
    return shift.IsOnLine(one.low, OnLine) && std::ranges::all_of(one.points, [&](const Vector_c& p) { return isAtLineAlong(p, beside); });
}

bool Things_c::standsOnLoose(const Reach_s& one) {
    const Member_s* const post = isAcross(one) ? memberOf(one) : nullptr;
    if (!post || !post->IsAlong(up)) return false;
    const std::vector<const Reach_s*> under = membersUnder(one);
    // An empty list would satisfy `all_of`, so a post with nothing under it is ruled out first.
    // One bearer that is of the frame, not level or of concrete is enough to make the answer
    // false.
    return !under.empty() && std::ranges::all_of(under, [this](const Reach_s* other) {
        return loose.contains(other->id) && isLevel(*other) && !isConcretePart(*read<db_part_s>(other->id));
    });
}

// Parts in `onPosts` yield no lines, and parts without a member are judged by their whole extent
// instead of by their points.
std::map<size_t, double> Things_c::linesWhereEnds(const Reach_s& one) {
    if (onPosts.contains(one.id)) return {};
    const Member_s* const own = memberOf(one);
    if (!own) return linesOf(one.low, one.high);
    std::map<size_t, double> lines;
    for (const Vector_c& p : one.points) {
        const double at = Dot(p, direction);
        std::map<size_t, double> here = linesOf(at, at);
        const std::vector<Member_s> there = here.empty() ? std::vector<Member_s>() : MembersAt(p, reaches, one.id);
        const auto goesOn = [&](const Member_s& other) { return other.IsAlong(own->axes.frame.x) && loose.contains(other.reach->id); };
        const auto isOfFrame = [&](const Member_s& other) { return !loose.contains(other.reach->id); };
        // A point where a loose member continues on the same axis is a joint within a longer
        // piece, so its line is dropped unless a frame member also meets there. `merge` keeps the
        // entry already present when two points share a line.
        if (std::ranges::none_of(there, goesOn) || std::ranges::any_of(there, isOfFrame)) lines.merge(here);
    }
    return lines;
}

// The tests run from cheap to costly, and the first that finds more than one line decides. Below
// that, the result is the lines at the ends plus those passed where something carries the part.
// One line at an end and another passed and carried give 2.
size_t Things_c::linesReached(const Reach_s& one) {
    const std::vector<BayShift_c::Way_s> passed = shift.LinesBetween(one.low, one.high);
    const std::map<size_t, double> ends = linesOf(one.low, one.high);
    const db_part_s* const part = memberOf(one) ? read<db_part_s>(one.id) : nullptr;
    if (ends.size() > 1) return ends.size();
    // Merely passing lines is enough for concrete members and for parts without a member. Other
    // members fall through, as they must be carried at a line for it to count.
    if (passed.size() > 1 && !(part && !isConcretePart(*part))) return passed.size();
    const auto isOutside = [this](double end) { return !shift.IsInBay(end) && !shift.IsOnLine(end, PointTolerance); };
    // Only members that are neither concrete nor across are widened to their run; for the rest,
    // the run starts and ends with the part itself.
    const Run_s run = part && !isConcretePart(*part) && !isAcross(one) ? runOf(one) : Run_s{&one, &one};
    if (isOutside(run.first->low) || isOutside(run.last->high)) {  // it goes with the last line, as a flue over its bridge
        std::set<size_t> lines;
        for (const auto& [line, at] : linesOf(run.first->low, run.last->high)) lines.insert(line);
        for (const BayShift_c::Way_s& line : shift.LinesBetween(run.first->low, run.last->high))
            lines.insert(shift.LineNear(line.at).value_or(0));
        if (lines.size() > 1) return lines.size();
    }
    return ends.size() + size_t(std::ranges::count_if(passed, [&](const BayShift_c::Way_s& line) {
               return !ends.contains(shift.LineNear(line.at).value_or(0)) && isCarriedAt(one, line.at);
           }));
}

// Looks at the parts beside it and then at the bearers under it. Only parts that run across count,
// and walls are measured against `Narrow` instead of `OnLine`.
bool Things_c::isCarriedAt(const Reach_s& one, double line) {
    const auto footOf = [](const Reach_s& part) { return std::ranges::min(part.points, {}, &Vector_c::z).z; };
    const auto carries = [&](const Reach_s& other) {  // a post that stands on it doesn't
        const Member_s* const member = memberOf(other);
        // An upright whose foot is no more than `Joint` below the lowest point of this part, or
        // higher, is taken to stand on it. One that starts further down may carry it.
        return isAcross(other) && !(member && member->IsAlong(up) && footOf(other) > footOf(one) - Joint);
    };
    const auto isThere = [&](const Reach_s* other) {
        return carries(*other) && std::abs(other->low - line) < (isWall(*other) ? Narrow : OnLine);  // outer walls stand beside it
    };
    return std::ranges::any_of(beside(one), isThere) || std::ranges::any_of(bearersUnder(one, line), isThere);
}

// All lengths of a run share one answer, stored under the id of its first length. It applies only
// to sloping lengths or chords that go on into others.
bool Things_c::reachesLinesWithOthers(const Reach_s& one) {
    const auto isInOneLine = [this](const Reach_s& length) { return isSloping(length) || trusses.IsChord(length.id); };
    if (!memberOf(one) || !isInOneLine(one) || !goesOn(one)) return false;
    const Run_s run = runOf(one);
    const auto [known, isNew] = reachingRuns.try_emplace(run.first->id);
    // `try_emplace` starts a new entry as false, so leaving here for a run whose first or last
    // length doesn't qualify also stores false for later calls.
    if (!isNew || !isInOneLine(*run.first) || !isInOneLine(*run.last)) return known->second;
    std::set<size_t> lines;
    for (const auto& [line, at] : linesOf(run.first->low, run.last->high)) lines.insert(line);
    // Lengths of the same run are recognised by having the same first and last. Each may be
    // carried at a different line, and the set counts a line once however many lengths report it.
    for (const Reach_s& length : all)
        if (const auto its = runs.find(length.id); its != runs.end() && its->second.first == run.first && its->second.last == run.last)
            for (const BayShift_c::Way_s& line : shift.LinesBetween(length.low, length.high))
                if (isCarriedAt(length, line.at)) lines.insert(shift.LineNear(line.at).value_or(0));
    return known->second = lines.size() > 1;
}

bool Things_c::reachesLines(const Reach_s& one) { return linesReached(one) > 1 || reachesLinesWithOthers(one); }

// A part along a flight needs lines at two places, while one is enough for others.
bool Things_c::runsOn(const Reach_s& one) const { return linesOf(one.low, one.high).size() > (stairs.IsAlongFlight(one) ? 1 : 0); }

// Finds loose parts that stop between lines but continue end to end in a frame member on the same
// axis. A frame member that merely passes the point doesn't count, since one of its own points
// must be within `Joint`.
bool Things_c::goesOnToLine(const Reach_s& one) {
    const Member_s* const own = !loose.contains(one.id) || isAcross(one) || isWall(one) ? nullptr : memberOf(one);
    if (!own || stairs.IsAlongFlight(one)) return false;
    const auto goesOnAt = [&](const Vector_c& end) {
        const double at = Dot(end, direction);
        if (!shift.IsBetween(at) || !linesOf(at, at).empty()) return false;
        return std::ranges::any_of(MembersAt(end, reaches, one.id), [&](const Member_s& other) {
            const auto endsThere = [&end](const Vector_c& p) { return geometry::Distance(p, end) < Joint; };
            return !loose.contains(other.reach->id) && other.IsAlong(own->axes.frame.x) &&
                   std::ranges::any_of(other.reach->points, endsThere);
        });
    };
    return std::ranges::any_of(one.points, goesOnAt) && linesReached(one) > 0;
}

bool Things_c::isBetweenLengths(const Reach_s& one) {
    if (!loose.contains(one.id) || isAcross(one) || isWall(one) || !memberOf(one) || stairs.IsAlongFlight(one)) return false;
    const auto [first, last] = runOf(one);
    // The run's ends are compared by address, so `one` must be the stored object and not a copy. A
    // part that starts or ends its run is never between lengths.
    return first != &one && last != &one && !loose.contains(first->id) && !loose.contains(last->id) && !BelongsToRailing(one.id);
}

bool Things_c::isRailOfFrame(const Reach_s& one) {
    constexpr double highest = 1500;
    const auto gapBetween = [](const std::vector<const Reach_s*>& row) {
        // Gives the average spacing: posts at 0, 1000, 2000 and 3000 give 3000 / 3 = 1000, and a
        // single post gives 0. `minmax` needs at least one element, which the `posts.empty()` test
        // below ensures.
        const auto [first, last] = std::ranges::minmax(row | std::views::transform(&Reach_s::low));
        return row.size() > 1 ? (last - first) / double(row.size() - 1) : 0;
    };
    const Member_s* const rail = isAcross(one) ? nullptr : memberOf(one);
    // The rail must be level because its height is later taken from `points[0]` alone.
    if (!rail || std::abs(rail->axes.frame.x.z) > 1e-6) return false;
    const std::vector<const Reach_s*> posts = postsUnder(one);
    const auto isLow = [&](const Reach_s* post) {
        const Vector_c& foot = std::ranges::min(post->points, {}, &Vector_c::z);
        return one.points[0].z - foot.z < highest && isAtFrame(foot, post->id);
    };
    // A single post is accepted only if the rail goes on into another length.
    if (posts.empty() || !std::ranges::all_of(posts, isLow) || (posts.size() < 2 && !goesOn(one))) return false;
    std::map<size_t, double> lines;  // however short the bay
    const Run_s& run = runOf(one);
    const double beside = MostBesideLine(gapBetween(posts));
    for (const BayShift_c::Way_s& line : shift.LinesBetween(run.first->low - beside, run.last->high + beside))
        lines.emplace(*shift.LineNear(line.at), line.at);
    return lines.size() > 1;
}

// The caller must pass a part that has a member, as it is dereferenced unchecked. Loose members at
// the end are ignored, so the answer is also true when no frame member is there.
bool Things_c::liesOnLonger(const Reach_s& one, const Vector_c& end) {
    const Vector_c& x = memberOf(one)->axes.frame.x;
    const double half = std::min(memberOf(one)->axes.height, memberOf(one)->axes.width) / 2;
    return std::ranges::all_of(MembersAt(end, reaches, one.id, Joint + half), [&](const Member_s& other) {
        return loose.contains(other.reach->id) ||
               (other.IsAlong(x) && other.reach->low < one.low - Joint && other.reach->high > one.high + Joint);
    });
}

// Collects sloping members beside the chord that have an end at a frame member parallel to it. The
// chord itself is excluded as a holder.
Ids_t Things_c::websAbove(const Reach_s& chord) {
    const Member_s* const own = isAcross(chord) || stairs.IsAlongFlight(chord) ? nullptr : memberOf(chord);
    if (!own || isSloping(chord)) return {};
    const Vector_c& x = own->axes.frame.x;
    const auto isOfFrame = [&](const Member_s& other) {
        return other.reach->id != chord.id && !loose.contains(other.reach->id) && other.IsAlong(x);
    };
    Ids_t webs;
    Extrema_c reach;
    for (const Reach_s* const other : beside(chord)) {
        const Member_s* const web = isAcross(*other) || !isSloping(*other, 0.2) ? nullptr : memberOf(*other);
        const double half = web ? std::min(web->axes.height, web->axes.width) / 2 : 0;
        const bool isHeld = web && std::ranges::any_of(other->points, [&](const Vector_c& end) {
                                return std::ranges::any_of(MembersAt(end, reaches, other->id, Joint + half), isOfFrame);
                            });
        if (!isHeld) continue;
        webs.push_back(other->id);
        reach.Add(Vector_c{other->low, 0, 0});
        reach.Add(Vector_c{other->high, 0, 0});
    }
    constexpr size_t fewest = 2;
    // The webs must spread over more than half the chord. For a chord from 0 to 6000, webs from
    // 500 to 3000 span 2500 and give nothing, while webs from 500 to 4000 span 3500 and are
    // returned.
    const bool isAllAlong = webs.size() >= fewest && reach.max.x - reach.min.x > (chord.high - chord.low) / 2;
    return isAllAlong ? webs : Ids_t();
}

bool Things_c::standsAlongFooting(const Reach_s& wall) {
    return isWall(wall) && std::ranges::any_of(beside(wall), [&](const Reach_s* other) {
               // The member beside must cover the wall from end to end, give or take `Joint`,
               // before its axis is compared.
               const Member_s* const under = other->low < wall.low + Joint && other->high > wall.high - Joint ? memberOf(*other) : nullptr;
               return under && under->IsAlong(memberOf(wall)->axes.frame.x);
           });
}

}  // namespace model::objects
