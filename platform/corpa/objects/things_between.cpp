/*
 * Settles how far pieces that lie between others go along direction when the lines of the grid
 * shift, so that they still meet what holds them. Results gather in ThingWays_s: whole has one way
 * for a piece that moves as it is, ofCorners one way per point for a piece that is stretched. The
 * steps read ways entered before them, mostly of posts, walls and plates, and fall back on what
 * shift gives for the lines. A step that stretches a piece often takes it out of whole, so the
 * order of the steps decides which result lasts.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rails_at_stairs.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

// Gives one way per point of the floor, in the order of floor.points. It first gathers in ofEdges
// the places along direction where something with a known way holds the floor, then lets each
// corner take the way noted for its place. The first entry at a place stays, so the order of the
// three passes ranks the holders: members of rows along an edge, then parts at single corners,
// then walls along an edge.
std::vector<double> Things_c::waysOfCorners(const Reach_s& floor, const std::unordered_map<int, double>& known) {
    std::vector<BayShift_c::Way_s> ofEdges;
    const auto edgeAt = [&ofEdges](double at) {
        return std::ranges::find_if(ofEdges, [at](const BayShift_c::Way_s& edge) { return std::abs(edge.at - at) < PointTolerance; });
    };
    bool mayBeOnLine = true;  // which the beams of a ramp leave where nothing holds that
    const auto note = [&](const Vector_c& from, const Vector_c& to, const auto& isHolding) {
        Extrema_c edge = BoxOf(floor.id);
        std::tie(edge.min.x, edge.max.x) = std::minmax(from.x, to.x);
        std::tie(edge.min.y, edge.max.y) = std::minmax(from.y, to.y);
        edge.Grow(Joint);
        const double at = Dot(from, direction);
        // Places that are not between lines are left to shift, save in the first pass, where a
        // beam of a row may hold an edge on a line, too.
        if (!(shift.IsBetween(at) || mayBeOnLine) || edgeAt(at) != ofEdges.end()) return;
        const Ids_t there = Model_i::Get()->ObjectsInBox(edge);
        const auto isAtEdge = [&](const Extrema_c& piece) { return piece.min.x < at + Joint && piece.max.x > at - Joint; };
        const auto holding = std::ranges::find_if(there, [&](int id) {  // their box may reach far where the grid is askew
            // known is asked first, since the test for walls looks the id up with at, which throws
            // for an object that reaches does not have.
            return known.contains(id) && isHolding(id) && std::ranges::any_of(piecesOf(*reaches.at(id)), isAtEdge);
        });
        if (holding != there.end()) ofEdges.push_back({at, known.at(*holding)});
    };
    const auto noteEdges = [&](const auto& isHolding) {
        for (size_t i = 0; i < floor.points.size(); ++i) {
            const Vector_c &a = floor.points[i], &b = floor.points[(i + 1) % floor.points.size()];
            // Only an edge square to direction has a single place, so that one way serves for both
            // of its corners.
            if (std::abs(Dot(b - a, direction)) < PointTolerance) note(a, b, isHolding);
        }
    };
    noteEdges([this](int id) { return rows.contains(id); });
    mayBeOnLine = false;
    for (const Vector_c& p : floor.points) note(p, p, [](int id) { return read<db_part_s>(id) != nullptr; });
    noteEdges([this](int id) { return isWall(*reaches.at(id)); });
    std::vector<double> own;
    const BayShift_c::Ends_s ends = shift.Of(floor.low, floor.high);
    for (const Vector_c& p : floor.points) {
        const double at = Dot(p, direction);
        const bool isLow = at<floor.low + PointTolerance, isHigh = at> floor.high - PointTolerance;
        // A held place comes before all else. Without a holder, a corner between lines goes with
        // the nearest line, one at an extreme of the floor with the way of that end, and the rest
        // with what shift gives for their place.
        if (const auto edge = edgeAt(at); edge != ofEdges.end())
            own.push_back(edge->by);
        else
            own.push_back(shift.IsBetween(at) ? shift.Nearest(at) : isLow ? ends.low : isHigh ? ends.high : shift.At(at));
    }
    return own;
}

// Closes seams between steel plates that meet inside a bay. If the ways of the corners at a seam
// differ by 1 or more, as 40 on one plate and 70 on the other, they all get the one way that is
// even for the middle of the seam, and the other corners keep theirs. Both plates need ways by
// then, or the pair is passed over.
void Things_c::meetInBays(ThingWays_s& found) {
    const auto isPlateOfSteel = [](const Reach_s& one) {
        return typeOf(one.id) == DB_PART && isFloor(one) && !isConcretePart(*read<db_part_s>(one.id));
    };
    const auto waysOf = [&found](const Reach_s& plate) {  // of its corners
        const auto whole = found.whole.find(plate.id);
        const auto own = found.ofCorners.find(plate.id);
        // A plate that goes as a whole is spread to equal ways per corner, so that those at the
        // seam can change by themselves.
        return whole != found.whole.end()     ? std::vector(plate.points.size(), whole->second)
               : own != found.ofCorners.end() ? own->second
                                              : std::vector<double>();
    };
    for (const Reach_s& one : all) {
        if (!shift.IsBetween(one.high) || !isPlateOfSteel(one)) continue;
        for (const Reach_s* const next : beside(one)) {
            if (std::abs(next->low - one.high) > Joint || !isPlateOfSteel(*next)) continue;
            const double way = shift.Evenly((one.high + next->low) / 2);
            std::vector<double> ofSeam;
            std::array<std::vector<double>, 2> ways{waysOf(one), waysOf(*next)};
            if (ways[0].empty() || ways[1].empty()) continue;
            const auto visit = [&](const auto& take) {
                for (const auto& [plate, edge, own] : {std::tuple(&one, one.high, &ways[0]), {next, next->low, &ways[1]}})
                    for (size_t i = 0; i < own->size(); ++i)
                        if (std::abs(Dot(plate->points[i], direction) - edge) < PointTolerance) take((*own)[i]);
            };
            visit([&ofSeam](double by) { ofSeam.push_back(by); });
            if (ofSeam.empty() || std::ranges::max(ofSeam) - std::ranges::min(ofSeam) < 1) continue;
            visit([way](double& by) { by = way; });
            for (const auto& [id, own] : {std::pair(one.id, &ways[0]), {next->id, &ways[1]}}) {
                // waysOf looks in whole first and would go on finding the old way when the plate
                // comes up again at its next seam.
                found.whole.erase(id);
                found.ofCorners[id] = *own;
            }
        }
    }
}

// Starts from the ways of the lines and, for a spanning piece, gives an end the way of what it
// ends at: the post there, or a wall or a piece along a flight. The low end touches the high side
// of its neighbour, hence low takes its.high and high takes its.low. If several hold the same end,
// the last one in beside counts.
BayShift_c::Ends_s Things_c::waysOfEnds(const Reach_s& one, const std::unordered_map<int, double>& known) {
    BayShift_c::Ends_s by = shift.Of(one.low, one.high);
    if (!spanning.contains(one.id)) return by;
    const Reach_s* const post = postAtEnd(one);
    for (const Reach_s* const other : beside(one)) {
        const bool isHolding = isWall(*other) || stairs.IsAlongFlight(*other);
        if (other != post && !(isHolding && endsAt(one, *other))) continue;
        const auto whole = known.find(other->id);
        const BayShift_c::Ends_s its =
            whole == known.end() ? shift.Of(other->low, other->high) : BayShift_c::Ends_s{whole->second, whole->second};
        if (isLowAt(one, *other)) by.low = its.high;
        if (isHighAt(one, *other)) by.high = its.low;
    }
    return by;
}

// Collects ways for both ends of the spanning pieces, then gives the facing ends of each pair in
// doors one common way, so that the opening between them keeps its width. Nothing goes to
// ofCorners before the doors are done, since they overwrite ends that were set by the neighbours.
void Things_c::stretchBetween(ThingWays_s& found) {
    std::unordered_map<int, BayShift_c::Ends_s> ends;
    // An entry that exists is kept, so an end set by one door survives when the piece is met again
    // at another. References into an unordered_map outlast insertions, which the chained
    // assignment for the doors relies on.
    const auto endsOf = [&](const Reach_s& one) -> BayShift_c::Ends_s& {
        return ends.try_emplace(one.id, waysOfEnds(one, found.whole)).first->second;
    };
    for (const int id : spanning) endsOf(*reaches.at(id));
    for (const auto& [low, high] : doors) {
        const Reach_s &a = *reaches.at(low), &b = *reaches.at(high);
        const auto wholeA = found.whole.find(low), wholeB = found.whole.find(high);
        const std::optional<double> lineOfA = lineAtEnd(a, a.high), line = lineOfA ? lineOfA : lineAtEnd(b, b.low);
        double way = line ? shift.Nearest(*line) : wayOfPlace(a.high, b.low);
        // A side that goes as a whole is not stretched below, so its way overrules the line and
        // the other side has to follow. If both do, that of a counts.
        if (wholeA != found.whole.end() || wholeB != found.whole.end()) way = (wholeA != found.whole.end() ? wholeA : wholeB)->second;
        endsOf(a).high = endsOf(b).low = way;
    }
    for (const auto& [id, by] : ends) {
        const Reach_s& one = *reaches.at(id);
        // Pieces that would shrink to nothing or turn over are left out: one from 1000 to 1100
        // whose low end goes 150 while its high end stays would be -50 long.
        if (found.whole.contains(id) || one.high + by.high - one.low - by.low < Joint || isFloor(one)) continue;
        found.ofCorners[id] = waysOfPoints(one, by.low, by.high);
    }
}

// Serves a rail that is joined to its next length away from a post. It takes the nearest upright
// posts with known ways before and behind the joint and interpolates: with posts at 2000 and 3000
// that go 100 and 200, a joint at 2400 goes 140. Both lengths come to the same result, so they
// stay joined. There is none without a next length or without a post on either side.
std::optional<double> Things_c::wayOfJoint(const Reach_s& rail, double end, const std::unordered_map<int, double>& known) {
    if (shift.IsOnLine(end, BesideLine)) return std::nullopt;  // it goes with that line
    std::vector<const Reach_s*> there = beside(rail);
    const auto goesOn = [&](const Reach_s* other) {
        return !isAcross(*other) && memberOf(*other) && memberOf(*other)->IsAlong(memberOf(rail)->axes.frame.x) &&
               std::min(std::abs(other->low - end), std::abs(other->high - end)) < Joint;
    };
    const auto next = std::ranges::find_if(there, goesOn);
    if (next == there.end()) return std::nullopt;
    // The post on the far side may touch only the next length, so the neighbours of that one are
    // searched, too.
    std::ranges::copy(std::vector(beside(**next)), std::back_inserter(there));
    const Reach_s *before = nullptr, *behind = nullptr;
    for (const Reach_s* const post : there) {
        if (!known.contains(post->id) || !isAcross(*post) || !memberOf(*post) || !memberOf(*post)->IsAlong(up)) continue;
        if (post->low < end && !(before && before->low > post->low)) before = post;
        if (post->low > end && !(behind && behind->low < post->low)) behind = post;
    }
    if (!before || !behind) return std::nullopt;
    return std::lerp(known.at(before->id), known.at(behind->id), (end - before->low) / (behind->low - before->low));
}

// Stretches level pieces along direction so that each end goes with the post, pad or joint that
// carries it. A piece keeps its earlier entry if an end finds no way, if lines alone decide both
// ends, or if too little length would be left. Ways of the posts are read from whole and have to
// be there before.
void Things_c::followPosts(ThingWays_s& found) {
    for (const Reach_s& one : all) {
        const bool isOnLines = shift.IsOnLine(one.low, OnLine) && shift.IsOnLine(one.high, OnLine);
        if (isOnLines || !isBody(one) || isAcross(one) || !isLevel(one) || IsLocked(one.id)) continue;
        if (isWall(one) && !(padAt(one, one.low) && padAt(one, one.high))) continue;
        const BayShift_c::Ends_s ofLines = shift.Of(one.low, one.high);
        bool hasPost = false;
        const auto wayOfEnd = [&](double end, double ofLine) {
            const Reach_s* const holding = postAt(one, end);
            // A post that the piece merely passes counts only where there is no line at the end.
            // At a line without a post the end goes with the line.
            const Reach_s* const post = holding || !linesOf(end, end).empty() ? holding : postPassed(one, end);
            const auto way = post ? found.whole.find(post->id) : found.whole.end();
            hasPost |= way != found.whole.end();
            if (way != found.whole.end()) return std::optional(way->second);
            if (!linesOf(end, end).empty()) return std::optional(ofLine);
            const Reach_s* const pad = padAt(one, end);
            const std::optional<double> joint = pad ? shift.At(pad->low) : wayOfJoint(one, end, found.whole);
            hasPost |= joint.has_value();
            return joint;
        };
        const std::optional<double> low = wayOfEnd(one.low, ofLines.low), high = wayOfEnd(one.high, ofLines.high);
        if (!hasPost || !low || !high || one.high + *high - one.low - *low < Joint) continue;
        found.whole.erase(one.id);
        found.ofCorners[one.id] = waysOfPoints(one, *low, *high);
    }
}

// Lets a strip footing across direction go with the walls that stand on it. Walls that go 120 and
// 120 take it along by 120, while 120 and 80 leave it as it was, for no single way would keep it
// under both.
void Things_c::stayUnderWalls(ThingWays_s& found) {
    constexpr double thickestFloor = 500;
    const auto wayOf = [&](const Reach_s& wall) {
        const auto own = found.whole.find(wall.id);
        return own == found.whole.end() ? shift.At(wall.low) : own->second;
    };
    for (const Reach_s& one : all) {
        const Member_s* const strip = isAcross(one) ? memberOf(one) : nullptr;
        if (!strip || !isStripFooting(one) || IsLocked(one.id)) continue;
        Extrema_c over = BoxOf(one.id);
        // Turns the box into a layer that begins at the top of the footing, so that a wall is
        // found even if a floor lies between them.
        over.min.z = over.max.z;
        over.max.z += thickestFloor;
        const auto isOnIt = [&](const Reach_s& wall) {
            return isAcross(wall) && isWall(wall) && std::abs(wall.low - one.low) < strip->HalfDepth(direction) + Joint;
        };
        std::set<double> ofWalls;
        for (const int id : Model_i::Get()->ObjectsInBox(over))
            if (const auto wall = reaches.find(id); wall != reaches.end() && isOnIt(*wall->second))
                ofWalls.insert(alike(wayOf(*wall->second)));
        if (ofWalls.size() == 1) found.whole[one.id] = *ofWalls.begin();
    }
}

// Lets the free ends of a run of hand rails go with the first or last post, so that they stick out
// past it as far as before. An end is free if it is the end of the run and no line lies there; any
// other end keeps the way of the lines. Each rail in handRails needs a post under it, as minmax of
// an empty range is undefined.
void Things_c::endBesidePosts(ThingWays_s& found) {
    for (const int id : handRails) {
        const Reach_s& one = *reaches.at(id);
        const std::vector<const Reach_s*> posts = postsUnder(one);
        const auto [first, last] = std::ranges::minmax(posts, {}, &Reach_s::low);
        const Run_s& run = runOf(one);
        BayShift_c::Ends_s by = shift.Of(one.low, one.high);
        const auto wayOf = [&found](const Reach_s& post) {
            const auto own = found.whole.find(post.id);
            return own == found.whole.end() ? post.shift->At(post.low) : own->second;
        };
        const auto isFree = [this](double end, double ofRun) { return std::abs(end - ofRun) < Joint && linesOf(end, end).empty(); };
        const bool isLowFree = isFree(one.low, run.first->low), isHighFree = isFree(one.high, run.last->high);
        if (isLowFree) by.low = wayOf(*first);
        if (isHighFree) by.high = wayOf(*last);
        if (isLowFree || isHighFree) found.ofCorners[id] = waysOfPoints(one, by.low, by.high);
    }
}

// Gives two level rails that meet between lines a common way at their joint, if either is off it
// by 1 or more and both belong to railings. With own.high at 40, its.low at 70 and a post that
// goes 55, both become 55, while the far ends keep their ways.
void Things_c::meetOverPosts(ThingWays_s& found) {
    const auto waysOf = [&](const Reach_s& rail) {
        if (const auto whole = found.whole.find(rail.id); whole != found.whole.end())
            return BayShift_c::Ends_s{whole->second, whole->second};
        const auto own = found.ofCorners.find(rail.id);
        if (own == found.ofCorners.end()) return rail.shift->Of(rail.low, rail.high);
        // ofCorners follows the order of points, so a rail drawn from high to low has the way of
        // its low end at the back.
        const bool isForward = Dot(rail.points.front(), direction) < Dot(rail.points.back(), direction);
        return isForward ? BayShift_c::Ends_s{own->second.front(), own->second.back()}
                         : BayShift_c::Ends_s{own->second.back(), own->second.front()};
    };
    constexpr double widest = 150;
    const auto isRail = [this](const Reach_s& one) {
        return isBody(one) && !isAcross(one) && isLevel(one) && memberOf(one)->axes.height < widest && !IsLocked(one.id);
    };
    for (const Reach_s& one : all) {
        if (!isRail(one) || !shift.IsBetween(one.high)) continue;
        for (const Reach_s* const next : beside(one)) {
            if (std::abs(next->low - one.high) > 1 || !isRail(*next)) continue;
            BayShift_c::Ends_s own = waysOf(one), its = waysOf(*next);
            const Reach_s* const post = postAt(one, one.high);
            const auto ofPost = post ? found.whole.find(post->id) : found.whole.end();
            // The post decides, by its own entry or else by its lines. Without a post a next rail
            // that goes as a whole does, and otherwise the first one.
            const double way = ofPost != found.whole.end()      ? ofPost->second
                               : post                           ? post->shift->At(post->low)
                               : found.whole.contains(next->id) ? its.low
                                                                : own.high;
            const bool isThere = std::max(std::abs(own.high - way), std::abs(its.low - way)) < 1;
            if (isThere || !BelongsToRailing(one.id) || !BelongsToRailing(next->id)) continue;
            own.high = its.low = way;
            for (const auto& [rail, by] : {std::pair(&one, own), {next, its}}) {
                found.whole.erase(rail->id);
                found.ofCorners[rail->id] = waysOfPoints(*rail, by.low, by.high);
            }
        }
    }
}

// Brings members back to the nodes of trusses. An upright goes as a whole with its nodes, if they
// agree; a member along direction has only those ends replaced that are at a node, and only if it
// is in ofCorners already.
void Things_c::stayAtNodes(ThingWays_s& found) {
    const auto isWhole = [&found](int chord) { return found.whole.contains(chord); };
    for (const Reach_s& one : all) {
        if (!isBody(one) || !memberOf(one) || IsLocked(one.id) || (isAcross(one) && !memberOf(one)->IsAlong(up))) continue;
        std::vector<std::optional<double>> atNodes;
        for (const Vector_c& end : one.points) atNodes.push_back(trusses.WayOfEnd(end, one.id, isWhole));
        const std::optional<double> ofPost = atNodes[0] ? atNodes[0] : atNodes[1];
        // A missing node counts as agreeing with the other. Ends that go 100 and 100.4 make the
        // post go 100, while 100 and 130 leave it alone.
        if (isAcross(one) && ofPost && std::abs(atNodes[1].value_or(*ofPost) - *ofPost) < 1) found.whole[one.id] = *ofPost;
        const auto own = isAcross(one) ? found.ofCorners.end() : found.ofCorners.find(one.id);
        for (size_t i = 0; own != found.ofCorners.end() && i < atNodes.size(); ++i) own->second[i] = atNodes[i].value_or(own->second[i]);
    }
}

// Keeps steps, posts and rails on a stringer that is stretched. Each takes the way that the
// stringer has at its place; steps and pieces across direction go as a whole, while rails get a
// way for either end.
void Things_c::followStringers(ThingWays_s& found) {
    const auto stretchedAmong = [&](const std::vector<const Reach_s*>& there) -> const Reach_s* {
        const auto isStretched = [&](const Reach_s* one) {
            const bool isFree = !isAcross(*one) && !isLevel(*one) && !found.whole.contains(one->id);  // beams of landings are level
            return isFree && memberOf(*one) && stairs.IsAlongFlight(*one);
        };
        const auto stringer = std::ranges::find_if(there, isStretched);
        return stringer == there.end() ? nullptr : *stringer;
    };
    // Posts are gathered before anything is moved, because rails find their stringer through a
    // post beside them, and the last loop changes whole, by which stretchedAmong judges.
    std::unordered_map<int, const Reach_s*> posts;
    for (const Reach_s& one : all)
        if (isAcross(one) && memberOf(one) && memberOf(one)->IsAlong(up))
            if (const Reach_s* const stringer = stretchedAmong(membersUnder(one))) posts.emplace(one.id, stringer);
    const auto stringerOf = [&](const Reach_s& one) -> const Reach_s* {
        if (stairs.IsStep(one.id)) return stretchedAmong(beside(one));
        if (const auto post = posts.find(one.id); post != posts.end()) return post->second;
        if (posts.empty() || isAcross(one) || !memberOf(one) || !stairs.IsAlongFlight(one)) return nullptr;
        for (const Reach_s* const other : beside(one))
            if (const auto post = posts.find(other->id); post != posts.end()) return post->second;
        return nullptr;
    };
    for (const Reach_s& one : all) {
        const Reach_s* const stringer = isBody(one) && !IsLocked(one.id) ? stringerOf(one) : nullptr;
        if (!stringer) continue;
        const BayShift_c::Ends_s by = shift.Of(stringer->low, stringer->high);
        // With a stringer from 1000 to 5000 whose ends go 0 and 200, a step at 3000 goes 100.
        // Beyond its ends the slope goes on, so a rail that reaches 5400 goes 220 there.
        const auto wayAt = [&](double at) { return std::lerp(by.low, by.high, (at - stringer->low) / (stringer->high - stringer->low)); };
        if (isAcross(one) || stairs.IsStep(one.id)) {
            found.whole[one.id] = wayAt((one.low + one.high) / 2);
        } else {
            found.whole.erase(one.id);
            found.ofCorners[one.id] = waysOfPoints(one, wayAt(one.low), wayAt(one.high));
        }
    }
}

}  // namespace model::objects
