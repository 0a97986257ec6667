/*
 * Fits bars to the plates about them, and finds what slabs hold. extendThroughGussets changes the
 * frame: it draws out bar ends that lie on a small plate as far as a bar that the plate is fixed
 * to. The rest reads the frame: diaphragmsOf gathers the nodes that a slab holds, membersAlong
 * takes them and finds the members that run along the slab, and partsRelieved uses both to add up
 * what diagonals push into those members. The nodes have to stay in ascending order on the way, as
 * membersAlong looks them up by binary search.
 */
#include "calvix/plates.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "calvix/bodies.h"
#include "calvix/state.h"
#include "geometry/geo_box_index.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"

namespace analysis {

namespace {

// Counts how often a ray from p crosses the outline; an odd count is within. A point nearer to an
// edge than the margin counts as well, inside or out. That distance is taken in space but the
// crossings in the plane, so callers drop p onto the plane first.
bool liesOn(const std::vector<Vector_c>& corners, const Vector_c& normal, const Vector_c& p, double margin) {
    bool isWithin = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = corners[i], &b = corners[(i + 1) % corners.size()];
        if (geometry::DistanceToSegment(p, a, b) < margin) return true;

        // Crossing with an axis nearly parallel to the normal would give a vector close to zero,
        // so a normal along x takes the y axis.
        const Vector_c x = std::abs(normal.x) < 0.9 ? geometry::Normalised(geometry::Cross(normal, {1, 0, 0}))
                                                    : geometry::Normalised(geometry::Cross(normal, {0, 1, 0}));
        const Vector_c y = geometry::Cross(normal, x);
        const double ay = geometry::Dot(a - p, y), by = geometry::Dot(b - p, y);
        // A corner right on the ray falls to one side, so ay - by can't be 0 here. With ay 2 and
        // by -6 the crossing lies at 2 / 8, a quarter of the way from a to b.
        if ((ay > 0) != (by > 0) && std::lerp(geometry::Dot(a - p, x), geometry::Dot(b - p, x), ay / (ay - by)) > 0) isWithin = !isWithin;
    }
    return isWithin;
}

}  // namespace

namespace {

struct Meeting_s {  // of an end, drawn out, with a bar
    double way = 1e300;
    Vector_c at;
};

// Where the bar would come upon the other one within `most` of its end. Nothing where it stands there already
std::optional<Meeting_s> meetingOf(const Bar_s& bar, int end, const Bar_s& other, double most) {
    const double depth = std::max(bar.reach, 0.0) + std::max(other.reach, 0.0) + 1;
    const Vector_c from = end ? bar.b : bar.a, out = geometry::Normalised(end ? bar.b - bar.a : bar.a - bar.b);
    Bar_s drawn = bar;
    drawn.a = from;
    drawn.b = from + out * most;
    double onDrawn = 0, onOther = 0;
    // Close enough somewhere along the bar as it is: a way of 0, which no other host can beat and
    // which makes the caller leave the end alone.
    if (nearestPlaces(bar, other, onDrawn, onOther) <= depth) return Meeting_s{0, from};
    if (nearestPlaces(drawn, other, onDrawn, onOther) > depth) return std::nullopt;
    return Meeting_s{onDrawn * most, drawn.At(onDrawn)};
}

}  // namespace

void extendThroughGussets(Frame_s& frame) {
    constexpr double largest = 2500;                  // slabs are no gussets
    const geoBoxIndex_c boxes = boxesOf(frame.bars);  // as they are now: none gets longer by more than that at either end
    const std::vector<Bar_s> before = frame.bars;
    for (const Area_s& plate : frame.areas) {
        geometry::Extrema_c box;
        for (const Vector_c& corner : plate.corners) box.Add(corner);
        const double size = geometry::Distance(box.min, box.max);
        // The size is the diagonal of the box: a plate of 1500 by 2000 along the axes has 2500 and
        // still counts, one of 1600 by 2000 has about 2561 and doesn't.
        if (plate.corners.size() < 3 || size > largest) continue;
        const Vector_c normal = geometry::NormalOf(plate.corners);
        geometry::Extrema_c around = box;
        around.Grow(largest + plate.thickness + 10);
        const std::vector<uint32_t> neighbours = boxes.Find(around);
        constexpr double margin = 300;
        around = box;
        around.Grow(margin);
        std::vector<std::pair<double, std::pair<int, int>>> ends;  // x, bar, end
        for (const uint32_t i : neighbours) {
            const Bar_s& bar = before[i];
            if (bar.IsFirst()) ends.push_back({bar.a.x, {static_cast<int>(i), 0}});
            if (bar.IsLast()) ends.push_back({bar.b.x, {static_cast<int>(i), 1}});
        }
        // The order counts: guests are drawn out one after the other, and a later one meets the
        // earlier ones at their new length. Equal x falls back on bar and end.
        std::ranges::sort(ends);
        std::vector<std::pair<int, int>> guests;
        for (const auto& [x, end] : ends) {
            const Bar_s& bar = frame.bars[static_cast<size_t>(end.first)];
            const Vector_c& p = end.second ? bar.b : bar.a;
            if (!around.Contains(p)) continue;
            const double above = geometry::Dot(p - plate.corners[0], normal), reach = std::max(bar.reach, 0.0) + 1;
            const bool isAlong = std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), normal)) < 0.3;
            // With a plate of 10 and a bar's reach of 50, the end may lie up to 10 + 51 = 61 off
            // the plane. It is dropped onto the plane before it is held against the outline.
            if (bar.reach >= 0 && !bar.isExact && isAlong && std::abs(above) <= plate.thickness + reach &&
                liesOn(plate.corners, normal, p - normal * above, reach))
                guests.push_back(end);
        }
        if (guests.empty()) continue;
        const auto isHeld = [&](const Bar_s& bar) {  // the plate is fixed to it
            return std::ranges::any_of(plate.corners, [&](const Vector_c& corner) {
                // Corners are what is measured: with a reach of 100 and a plate of 10, one corner
                // within 120 of the axis makes a host. A bar that crosses just the middle of the
                // plate is none.
                return geometry::DistanceToSegment(corner, bar.a, bar.b) <= std::max(bar.reach, 0.0) + plate.thickness + 10;
            });
        };
        std::vector<int> hosts;
        for (const uint32_t i : neighbours)
            if (isHeld(frame.bars[i])) hosts.push_back(static_cast<int>(i));
        for (const auto& [index, end] : guests) {
            Bar_s& bar = frame.bars[static_cast<size_t>(index)];
            Meeting_s best;
            for (const bool isGuest : {false, true}) {  // others that end here only where nothing passes by
                if (best.way < size) break;
                for (const int host : hosts) {
                    const Bar_s& other = frame.bars[static_cast<size_t>(host)];
                    const bool endsHere = std::ranges::count(guests, host, &std::pair<int, int>::first) > 0;
                    // Pieces of the bar's own part, the bar itself included, could be met with a
                    // way of 0 and would keep the end where it is.
                    if (other.analysisPart == bar.analysisPart || endsHere != isGuest) continue;
                    if (const auto met = meetingOf(bar, end, other, size); met && met->way < best.way) best = *met;
                }
            }
            // 0 means that it touches already, 1e300 that nothing was met.
            if (best.way > 0 && best.way < size) (end ? bar.b : bar.a) = best.at;
        }
    }
}

namespace {

// Without a filter, or without a callback to ask, each bar is joined; with both, a bar that has no
// part is not. The area's analysis part has to exist, which diaphragmsOf makes sure of first.
bool isJoined(const Area_s& area, const Bar_s& bar) {
    const std::string& filter = db().Get<db_analysis_part_s>(area.analysisPart)->diaphragmFilter;
    return filter.empty() || !state().callbacks.passesFilter || (bar.part && state().callbacks.passesFilter(filter, bar.part));
}

double risingOf(const Bar_s& bar, const Vector_c& normal) { return std::abs(geometry::Dot(geometry::Normalised(bar.b - bar.a), normal)); }

double gapToSlab(const Area_s& area, const Vector_c& normal, const Bar_s& bar, const Vector_c& at) {
    const Body_s body = bodyOf(bar);
    const double above = geometry::Dot(at + bar.toMiddle - area.corners[0], normal);
    // Half the height of the body along the normal. With its middle 300 from the slab's plane, a
    // slab of 200 and a half height of 150, 300 - 100 - 150 leaves a gap of 50; a body that
    // reaches into the slab has 0.
    const double half =
        body.half[1] * std::abs(geometry::Dot(body.axes[1], normal)) + body.half[2] * std::abs(geometry::Dot(body.axes[2], normal));
    return std::max(0.0, std::abs(above) - area.thickness / 2 - half);
}

}  // namespace

std::vector<HeldNodes_s> diaphragmsOf(const Frame_s& frame, int only) {
    const auto barOf = [&frame](int bar) -> const Bar_s& { return frame.bars[static_cast<size_t>(bar)]; };
    std::vector<HeldNodes_s> all;
    for (const Area_s& area : frame.areas) {
        if (only && area.id != only) continue;
        const auto* const part = db().Get<db_analysis_part_s>(area.analysisPart);
        if (!part || part->analysisType != ANALYSIS_DIAPHRAGM || area.corners.size() < 3) continue;
        HeldNodes_s held{area.id, area.corners[0], geometry::NormalOf(area.corners), {}};
        std::map<int, double> gaps;  // of the nodes near it, between what meets there and the slab
        for (size_t i = 0; i < frame.nodes.size(); ++i) {
            const Node_s& node = frame.nodes[i];
            double reach = area.thickness + 200;
            // The deepest bar at the node sets how far off it may be: a slab of 200 with a reach
            // of 150 allows 550, in height and beyond the edge alike.
            for (const int bar : node.bars) reach = std::max(reach, area.thickness + 200 + barOf(bar).reach);
            const double above = geometry::Dot(node.at - held.origin, held.normal);
            if (std::abs(above) > reach || !liesOn(area.corners, held.normal, node.at - held.normal * above, reach)) continue;
            for (const int bar : node.bars)
                if (isJoined(area, barOf(bar))) {
                    // Starts beyond any gap, so the first bar sets it and the nearest one stays. A
                    // node with no joined bar gets no entry and isn't held.
                    double& gap = gaps.try_emplace(static_cast<int>(i), 1e300).first->second;
                    gap = std::min(gap, gapToSlab(area, held.normal, barOf(bar), node.at));
                }
        }
        // A column is held where its beams meet the slab, and not at a splice or a rail above or below: between two such places it would be
        // clamped.
        const auto isHeldNearer = [&](const auto& one) {
            return std::ranges::any_of(frame.nodes[static_cast<size_t>(one.first)].bars, [&](int bar) {
                // Above 0.9 the bar stands within about 26 degrees of the normal. With gaps of 0
                // and 150 on one column the second node goes; 0 and 8 both stay, being within 10
                // of each other.
                return risingOf(barOf(bar), held.normal) > 0.9 && std::ranges::any_of(barOf(bar).nodes, [&](const auto& on) {
                           const auto other = gaps.find(on.second);
                           return other != gaps.end() && other->second + 10 < one.second;
                       });
            });
        };
        for (const auto& one : gaps)
            if (!isHeldNearer(one)) held.nodes.push_back(one.first);
        if (held.nodes.size() > 1) all.push_back(std::move(held));
    }
    return all;
}

std::vector<int> membersAlong(const Frame_s& frame, const HeldNodes_s& held) {
    const Area_s& area = frame.areas[static_cast<size_t>(frame.Area(held.area))];
    std::vector<int> found;
    for (size_t i = 0; i < frame.members.size(); ++i) {
        const Member_s& member = frame.members[i];
        const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
        const auto isHeld = [&held](int node) { return std::ranges::binary_search(held.nodes, node); };
        if (!isHeld(member.node[0]) || !isHeld(member.node[1]) || risingOf(bar, held.normal) > 0.1 || !isJoined(area, bar)) continue;
        const auto isUnder = [&](double share) {
            // from and to are shares of the bar: of a member from 0.2 to 0.6, share 0.25 lies at
            // 0.3.
            const Vector_c at = bar.At(std::lerp(member.from, member.to, share));
            const Vector_c on = at - held.normal * geometry::Dot(at - held.origin, held.normal);
            const double beside = std::max(bar.reach, 0.0) + 50;
            return liesOn(area.corners, held.normal, on, beside) && std::ranges::none_of(area.openings, [&](const Opening_s& opening) {
                       const bool isNearEdge = std::ranges::any_of(opening.corners, [&](const Vector_c& corner) {
                           const Vector_c& next = &corner == &opening.corners.back() ? opening.corners.front() : *(&corner + 1);
                           // Near the edge of an opening still counts as along the slab: with a
                           // reach of 100 and a slab of 200, nearer than 100 + 50 + 200 = 350.
                           return geometry::DistanceToSegment(on, corner, next) < beside + area.thickness;
                       });
                       return !isNearEdge && liesOn(opening.corners, held.normal, on, 1);
                   });
        };
        if (isUnder(0.25) && isUnder(0.5) && isUnder(0.75)) found.push_back(static_cast<int>(i));
    }
    return found;
}

Ids_t partsRelieved(const Frame_s& frame, const ResultStore_c& results, const std::set<int>& groups) {
    struct Push_s {  // of the end of a diagonal on a member that runs on above or below it
        int member, end;
        double share;  // of its axial force, along the other one
    };
    std::vector<Push_s> pushes;
    std::map<int, std::vector<std::pair<size_t, int>>> byDiagonal;  // its pushes, and its end
    const auto wayOf = [](const Bar_s& bar) { return geometry::Normalised(bar.b - bar.a); };
    for (const HeldNodes_s& held : diaphragmsOf(frame))
        for (const int index : membersAlong(frame, held)) {
            const Member_s& member = frame.members[static_cast<size_t>(index)];
            const Bar_s& bar = frame.bars[static_cast<size_t>(member.bar)];
            const Vector_c along = wayOf(bar), aside = geometry::Normalised(geometry::Cross(held.normal, along));
            for (const int end : {0, 1})
                for (const int other : frame.nodes[static_cast<size_t>(member.node[end])].bars) {
                    const Bar_s& diagonal = frame.bars[static_cast<size_t>(other)];
                    const double rising = risingOf(diagonal, held.normal);
                    // Leaves diagonals that rise by about 9 to 79 degrees from the slab and lie in
                    // the plane of the member and the normal; others would push the member
                    // sideways.
                    if (rising < 0.15 || rising > 0.98 || std::abs(geometry::Dot(wayOf(diagonal), aside)) > 0.1) continue;
                    for (const int piece : diagonal.members) {
                        const Member_s& of = frame.members[static_cast<size_t>(piece)];
                        for (const int its : {0, 1})
                            if (of.node[its] == member.node[end]) {
                                byDiagonal[of.id].emplace_back(pushes.size(), its);
                                // An axial force acts on the node along the diagonal at its start
                                // and against it at its end, hence the sign. Two diagonals that
                                // lean apart from one node at 45 degrees have shares of about 0.71
                                // and -0.71: equal forces cancel, 100 and -100 add up to about
                                // 141.
                                pushes.push_back({index, end, geometry::Dot(wayOf(diagonal), along) * (its ? -1 : 1)});
                            }
                    }
                }
        }
    if (pushes.empty()) return {};
    std::map<std::pair<int, int>, double> forces;  // on an end of a member
    results.ForEach([&](const Row_s& row) {
        // Positions between the ends don't act on a node. The groups add up with their signs
        // before the size is judged.
        if (row.valueType != VALUE_AXIAL || !groups.contains(row.loadCase) || (row.position != 0 && row.position != 1)) return;
        if (const auto found = byDiagonal.find(row.object); found != byDiagonal.end())
            for (const auto& [push, end] : found->second)
                if (end == static_cast<int>(row.position))
                    forces[{pushes[push].member, pushes[push].end}] += row.value * pushes[push].share;
    });
    constexpr double leastStress = 10;
    std::set<int> parts;
    for (const auto& [at, force] : forces) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(frame.members[static_cast<size_t>(at.first)].bar)];
        // The bound grows with the section: 10 times an area of 5000 is 50000. Each member end is
        // judged alone, and one above the bound is enough for its part.
        if (bar.part && !parts.contains(bar.part) && std::abs(force) > leastStress * areaOf(sectionOf(bar))) parts.insert(bar.part);
    }
    return {parts.begin(), parts.end()};
}

}  // namespace analysis
