/*
 * Finds what keeps its place when inner lines of a grid move, because it lies well above
 * everything that stands on those lines. It measures how high the posts on the moving lines reach,
 * takes what lies clearly higher as staying, and adds from there, pass after pass, the posts and
 * members that hold it. The result goes into `ways`: 0 for what stays, and ways of single corners
 * for what runs from a staying post to something else. Nothing is written if an outer line moves,
 * or if nothing that high passes over a moving line.
 */
#include "corpa/objects/above_lines.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "corpa/members/bracing.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};
constexpr double OnLine = 50;

double bottomOf(const Reach_s& one) { return std::ranges::min(one.points, {}, &Vector_c::z).z; }
double topOf(const Reach_s& one) { return std::ranges::max(one.points, {}, &Vector_c::z).z; }

bool isPost(const Member_s& member) {  // or the leg of a trestle, which leans
    constexpr double flattest = 0.6;
    return member.IsAlong(up) || (std::abs(member.axes.frame.x.z) > flattest && !IsOfBracing(member.reach->id));
}

// Of what stands on that line from the ground on, one post on the other, with the rafters on them
double heightOfLine(const std::vector<Reach_s>& all, double line) {
    constexpr double throughFloor = 1000;
    std::vector<std::pair<double, double>> posts, rafters;
    for (const Reach_s& one : all) {
        // What extends along the direction isn't counted, nor what is more than 50 off: a post at
        // 12040 is on the line at 12000, one at 12060 isn't.
        if (one.high - one.low > PointTolerance || std::abs(one.low - line) > OnLine || one.points.empty()) continue;
        const std::optional<Member_s> member = MemberOf(one);
        if (IsUprightWall(one.id, up)) {  // drawn along its foot
            const geometry::Extrema_c wall = BoxOf(one.id);
            posts.emplace_back(wall.min.z, wall.max.z);
        } else if (member && isPost(*member)) {
            posts.emplace_back(bottomOf(one), topOf(one));
        } else if (member && topOf(one) - bottomOf(one) > PointTolerance) {
            rafters.emplace_back(bottomOf(one), topOf(one));
        }
    }
    // Rafters count only where posts carry them. With no post the height is `big`, so that the
    // caller finds nothing above the line.
    if (!posts.empty()) posts.insert(posts.end(), rafters.begin(), rafters.end());
    std::ranges::sort(posts);
    double height = posts.empty() ? geometry::Extrema_c::big : posts.front().second;
    // Sorted by their feet, posts may follow each other with a gap below 1000. With 0 to 4000,
    // 4500 to 8000 and 9500 to 12000 the height is 8000, as 9500 isn't below 9000.
    for (const auto& [bottom, top] : posts)
        if (bottom < height + throughFloor) height = std::max(height, top);
    return height;
}

}  // namespace

void LeaveWhatLiesAboveLines(const std::vector<Reach_s>& all, const Vector_c& direction, const BayShift_c& bays, ThingWays_s& ways) {
    constexpr double underPlate = 100;  // stands a footing
    constexpr double clear = 2000;      // over the floor of the gallery stands its railing
    const std::vector<BayShift_c::Way_s> lines = bays.LinesBetween(-geometry::Extrema_c::big, geometry::Extrema_c::big);
    const auto moves = [](const BayShift_c::Way_s& line) { return std::abs(line.by) > PointTolerance; };
    // The first and last are the outer lines, so with fewer than three there is no inner one to
    // move between them.
    if (lines.size() < 3 || moves(lines.front()) || moves(lines.back())) return;
    double height = -geometry::Extrema_c::big;
    for (const BayShift_c::Way_s& line : lines)
        if (moves(line)) height = std::max(height, heightOfLine(all, line.at));
    std::unordered_set<int> staying;
    bool isAnyPassing = false;
    for (const Reach_s& one : all) {
        if (one.points.empty() || bottomOf(one) < height + clear) continue;
        staying.insert(one.id);
        isAnyPassing |= std::ranges::any_of(
            lines, [&](const BayShift_c::Way_s& line) { return moves(line) && one.low < line.at - OnLine && one.high > line.at + OnLine; });
    }
    if (!isAnyPassing) return;
    std::unordered_map<int, const Reach_s*> reaches;
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    const auto isAtStayingLine = [&](double at) {
        return std::ranges::any_of(lines, [&](const BayShift_c::Way_s& line) { return !moves(line) && std::abs(at - line.at) < OnLine; });
    };
    const auto isHeld = [&](const Reach_s& one, const Vector_c& end, double near) {
        return std::ranges::any_of(MembersAt(end, reaches, one.id, near), [&](const Member_s& other) {
            return staying.contains(other.reach->id) || (other.IsAcross() && isAtStayingLine(other.reach->low));
        });
    };
    // One that is added may hold another that was looked at before it, so this repeats until a
    // pass adds nothing. It ends because the set only grows.
    for (bool areMore = true; areMore;) {  // posts under it, what they stand on, and what runs from one to the other
        areMore = false;
        for (const Reach_s& one : all) {
            const std::optional<Member_s> member = staying.contains(one.id) ? std::nullopt : MemberOf(one);
            if (!member) continue;
            const bool isPost = member->IsAcross() && member->IsAlong(up);
            const auto stays = [&](const Vector_c& end) { return isAtStayingLine(Dot(end, direction)) || isHeld(one, end, Joint); };
            const Vector_c& head = std::ranges::max(one.points, {}, &Vector_c::z);
            // A post needs only its head held, with up to 100 for a plate, as its foot may stand
            // on something that moves. Anything else must have all its points at staying things or
            // at lines that don't move.
            if (isPost ? !bays.IsBetween(one.low) || !isHeld(one, head, underPlate) : !std::ranges::all_of(one.points, stays)) continue;
            staying.insert(one.id);
            areMore = true;
        }
    }
    for (const int id : staying) ways.whole[id] = 0;
    for (const Reach_s& one : all) {  // what ends at one of those posts, and at something that moves
        const auto endsThere = [&](const Vector_c& end) {
            return std::ranges::any_of(MembersAt(end, reaches, one.id), [&](const Member_s& post) {
                return post.IsAcross() && staying.contains(post.reach->id) && bottomOf(*post.reach) < height;
            });
        };
        if (staying.contains(one.id) || !MemberOf(one) || one.high - one.low < PointTolerance) continue;
        if (std::ranges::none_of(one.points, endsThere)) continue;
        // Its way as a whole has to go, since now each corner has its own, in the order of its
        // points.
        ways.whole.erase(one.id);
        std::vector<double>& own = ways.ofCorners[one.id];
        own.clear();
        for (const Vector_c& end : one.points) own.push_back(endsThere(end) ? 0 : bays.Nearest(Dot(end, direction)));
    }
}

}  // namespace model::objects
