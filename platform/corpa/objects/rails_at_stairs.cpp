/*
 * Works out how far the posts of level hand rails go when bays change their width. Rails_c joins
 * the rails into rows of posts and tells which posts are settled; the two functions at the end
 * share out the distance between such posts by interpolation. Their results gather in a map of
 * their own and enter `ways` last, through takeAlong, with the plates at the feet. Until then
 * Rails_c reads `ways` through a reference, so an earlier write would change which posts count as
 * known or held.
 */
#include "corpa/objects/rails_at_stairs.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars_of_railings.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"

namespace model::objects {

namespace {

geometry::Extrema_c boxAround(int id) {  // with what touches it
    geometry::Extrema_c box = BoxOf(id);
    box.Grow(Joint);
    return box;
}

// Both maps have to outlive it. `rows` is filled by RowFrom and not renewed once it has content,
// so `ways` mustn't change between its calls.
class Rails_c {
public:
    Rails_c(const std::unordered_map<int, const Reach_s*>& all, const std::unordered_map<int, double>& ways) : all(all), ways(ways) {}

    // Those that stand beside the upper end of a stringer
    std::vector<Member_s> PostsBeside(const Reach_s& stringer) const {
        // The box reaches 200 to the sides and below the head. Its top is set after growing, which
        // makes it 250 there.
        constexpr double beside = 200, above = 250;
        const Vector_c& head = std::ranges::max(stringer.points, {}, &Vector_c::z);
        geometry::Extrema_c around;
        around.Add(head);
        around.Grow(beside);
        around.max.z = head.z + above;
        return postsIn(around);
    }

    // Under the rail that leads from the post away from the stair, in the order in which they stand. Empty: none does.
    std::vector<Member_s> RowFrom(const Member_s& post, double stair) {
        if (rows.empty()) rows = Rows();
        // Rows run from low to high. A post below the stair has to be the last of its row, and the
        // row is then turned round, so the answer begins at the stair in both cases.
        const bool isDown = post.reach->low < stair;
        const auto beginsThere = [&](const std::vector<Member_s>& row) {
            return row.size() > 1 && (isDown ? row.back() : row.front()).reach->id == post.reach->id;
        };
        const auto row = std::ranges::find_if(rows, beginsThere);
        std::vector<Member_s> found = row == rows.end() ? std::vector<Member_s>() : *row;
        if (isDown) std::ranges::reverse(found);
        return found;
    }

    // Of each hand rail, with the pieces that go on from its last post
    std::vector<std::vector<Member_s>> Rows() const {
        std::vector<std::vector<Member_s>> pieces, rows;
        for (const auto& [id, reach] : all) {
            const std::optional<Member_s> rail = reach->high - reach->low < Joint ? std::nullopt : MemberOf(*reach);
            if (rail && isLevel(*rail) && BelongsToRailing(id) && !IsLocked(id)) pieces.push_back(under(*rail));
        }
        // Has to come before the sort, which reads the first post of each piece.
        std::erase_if(pieces, [](const auto& piece) { return piece.size() < 2; });
        // By their beginnings, so that the piece which ends at a post is already in its row when
        // the one that begins there looks for it.
        std::ranges::sort(pieces, {}, [](const auto& piece) { return piece.front().reach->low; });
        // A piece from P3 to P5 joins a row from P1 to P3 without its own first post, which gives
        // P1 to P5. Several rails may end at the same post, hence the multimap; an ending is
        // removed when used, so it is continued once.
        std::unordered_multimap<int, size_t> ending;  // rows, by their last posts
        for (std::vector<Member_s>& piece : pieces) {
            const auto before = ending.find(piece.front().reach->id);
            const size_t row = before == ending.end() ? rows.size() : before->second;
            if (before != ending.end()) {
                ending.erase(before);
                rows[row].insert(rows[row].end(), piece.begin() + 1, piece.end());
            } else {
                rows.push_back(std::move(piece));
            }
            ending.emplace(rows[row].back().reach->id, row);
        }
        return rows;
    }

    double WayOf(const Member_s& post) const {
        const auto own = ways.find(post.reach->id);
        return own == ways.end() ? post.reach->shift->At(post.reach->low) : own->second;
    }

    // Beside a line with which it goes, in a bay that keeps its width, or held by something else
    bool IsSettled(const Member_s& post, double besideLine = BesideLine) const {
        const BayShift_c& shift = *post.reach->shift;
        const double at = post.reach->low;
        // Standing near a line is not enough: the post's way also has to agree with that of the
        // nearest line to within 1.
        const bool goesWithLine = shift.IsOnLine(at, besideLine) && std::abs(WayOf(post) - shift.Nearest(at)) < 1;
        return goesWithLine || shift.OfKeptBays(at, at) || isHeld(post);
    }

    // Clearly closer to it than to the next post, with room for both
    static bool StaysBesideLine(const Member_s& post, double most) {
        // With 800 for `most` the post may stand up to 760 from the line. One that is as far from
        // the line as from its neighbour doesn't count.
        constexpr double clearly = 0.95;
        return post.reach->shift->IsOnLine(post.reach->low, clearly * most);
    }

private:
    // On something that goes as a whole itself, as joists and platforms do, or close before its end; or beside a panel that keeps its width
    bool isHeld(const Member_s& post) const {
        constexpr double beforeEnd = 150;
        const Vector_c& foot = std::ranges::min(post.reach->points, {}, &Vector_c::z);
        const auto isWhole = [this](const Member_s& one) { return ways.contains(one.reach->id); };
        // Such a member needn't touch the foot, but it has to lie across at the same place.
        // Upright ones are excluded, so another post close by doesn't hold this one.
        const auto isInLine = [&](const Member_s& one) {
            return isWhole(one) && one.IsAcross() && !one.IsAlong({0, 0, 1}) && std::abs(one.reach->low - post.reach->low) < PointTolerance;
        };
        // The box is already grown by `Joint`, so the thing itself has to rise more than `Joint`
        // above the foot. This leaves out a slab whose top is level with the foot.
        const auto isPanel = [&](int id) {
            const auto known = all.find(id);
            return known != all.end() && known->second->high - known->second->low > BesideLine && !MemberOf(*known->second) &&
                   boxAround(id).max.z > foot.z + 2 * Joint;
        };
        return IsLocked(post.reach->id) || std::ranges::any_of(MembersAt(foot, all, post.reach->id), isWhole) ||
               std::ranges::any_of(MembersAt(foot, all, post.reach->id, beforeEnd), isInLine) ||
               std::ranges::any_of(Model_i::Get()->ObjectsInBox(boxAround(post.reach->id)), isPanel);
    }

    static bool isLevel(const Member_s& rail) { return !rail.IsAcross() && std::abs(rail.axes.frame.x.z) < 1e-6; }

    std::vector<Member_s> under(const Member_s& rail) const {  // from its lower end on
        std::vector<Member_s> row = postsIn(boxAround(rail.reach->id));
        std::erase_if(row, [&](const Member_s& one) { return !one.Touches(rail); });
        // ThinAmong gets all uprights that touch the rail, before any is taken out. What remains
        // is sorted from low to high, an order on which Rows and RowFrom depend.
        const Ids_t bars = ThinAmong(row);
        std::erase_if(row, [&](const Member_s& one) { return has(bars, one.reach->id); });
        std::ranges::sort(row, {}, [](const Member_s& one) { return one.reach->low; });
        return row;
    }

    std::vector<Member_s> postsIn(const geometry::Extrema_c& box) const {
        std::vector<Member_s> posts;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = all.find(id);
            const std::optional<Member_s> post = known == all.end() ? std::nullopt : MemberOf(*known->second);
            // Posts with neither an entry in `ways` nor a place on a line are left out. WayOf
            // therefore falls back on the shift just for posts that stand on a line.
            const bool isKnown = post && (ways.contains(id) || post->reach->shift->IsOnLine(post->reach->low, PointTolerance));
            if (isKnown && post->IsAlong({0, 0, 1}) && BelongsToRailing(id)) posts.push_back(*post);
        }
        return posts;
    }

    const std::unordered_map<int, const Reach_s*>& all;
    const std::unordered_map<int, double>& ways;
    std::vector<std::vector<Member_s>> rows;
};

// With the plates that were drawn at their feet
void takeAlong(const std::unordered_map<int, double>& posts, const std::unordered_map<int, const Reach_s*>& all,
               std::unordered_map<int, double>& ways) {
    // `posts` is a different map from `ways`, so writing below doesn't disturb this loop. Its
    // posts have to be in `all`, which postsIn sees to.
    for (const auto& [post, way] : posts) {
        const double at = all.at(post)->low;
        for (const int id : Model_i::Get()->ObjectsInBox(boxAround(post))) {
            // A plate without an entry in `ways` doesn't get one here. One that has it takes over
            // the way of the post if it is narrower than `BesideLine` and reaches the post's place
            // to within `Joint`.
            const auto known = ways.contains(id) ? all.find(id) : all.end();
            if (known == all.end() || MemberOf(*known->second)) continue;
            const Reach_s& one = *known->second;
            if (one.high - one.low < BesideLine && one.low < at + Joint && one.high > at - Joint) ways[id] = way;
        }
        ways[post] = way;
    }
}

}  // namespace

void SpreadUnderRails(const std::unordered_map<int, const Reach_s*>& all, std::unordered_map<int, double>& ways) {
    const Rails_c rails(all, ways);
    std::unordered_map<int, double> others;
    for (const std::vector<Member_s>& row : rails.Rows()) {
        // Rows leaves out those with fewer than two posts, so the divisor is at least 1. A mean
        // gap of 300 gives the lower bound of 350, one of 1000 the upper bound of 800.
        const double gap = (row.back().reach->low - row.front().reach->low) / double(row.size() - 1), ofOutermost = MostBesideLine(gap);
        // What was set under an earlier rail comes first: rails may share posts, and the later one
        // has to take these as given.
        const auto wayOf = [&](const Member_s& post) {
            const auto own = others.find(post.reach->id);
            return own == others.end() ? rails.WayOf(post) : own->second;
        };
        const BayShift_c& shift = *row.front().reach->shift;
        const bool isOfOneBay = shift.BayOf(row.front().reach->low) == shift.BayOf(row.back().reach->low);
        // The ends come before the posts between them, which are measured from them below. In a
        // row that runs over several bays they are not drawn to a line.
        for (const Member_s* const end : {&row.front(), &row.back()})
            if (isOfOneBay && !rails.IsSettled(*end, ofOutermost) && rails.StaysBesideLine(*end, std::min(ofOutermost, gap)))
                others[end->reach->id] = shift.Nearest(end->reach->low);
        // The last fixed post so far. Posts before the first fixed one or behind the last have
        // nothing to be shared between, so they keep their way.
        const Member_s* from = nullptr;
        std::vector<const Reach_s*> between;
        for (const Member_s& post : row) {
            const bool isOutermost = &post == &row.front() || &post == &row.back();
            if (!others.contains(post.reach->id) && !rails.IsSettled(post, isOutermost ? ofOutermost : BesideLine)) {
                between.push_back(post.reach);
                continue;
            }
            const double low = from ? from->reach->low : 0, high = post.reach->low;
            // Between fixed posts at 0 and 3000 that go 0 and 600, a post at 1000 goes 200.
            for (const Reach_s* const one : from ? between : std::vector<const Reach_s*>())
                others[one->id] = std::lerp(wayOf(*from), wayOf(post), (one->low - low) / (high - low));
            between.clear();
            from = &post;
        }
    }
    takeAlong(others, all, ways);
}

void EndRailsAtStairs(const std::unordered_map<int, const Reach_s*>& all, const Stairs_c& stairs, std::unordered_map<int, double>& ways) {
    Rails_c rails(all, ways);
    std::unordered_map<int, double> others;
    for (const auto& [id, reach] : all) {
        const auto stringer = ways.find(id);
        const bool goesAcross = reach->high - reach->low < Joint;
        if (stringer == ways.end() || !goesAcross || !stairs.IsAlongFlight(*reach) || !MemberOf(*reach)) continue;
        for (const Member_s& post : rails.PostsBeside(*reach)) {
            // Goes as far as the stair already, so its rail needs no change.
            if (std::abs(rails.WayOf(post) - stringer->second) < 1) continue;
            std::vector<Member_s> row = rails.RowFrom(post, reach->low);
            if (row.size() < 2) continue;
            const auto isSettled = [&rails](const Member_s& one) { return rails.IsSettled(one); };
            // The search begins behind the first post, since that one has to change even if it is
            // settled at a line. Where no other is settled the row stays whole, and its last post
            // keeps its way.
            if (const auto next = std::find_if(row.begin() + 1, row.end(), isSettled); next != row.end()) row.erase(next + 1, row.end());
            const double first = row.front().reach->low, last = row.back().reach->low, ofLast = rails.WayOf(row.back());
            // Both ends have to keep their order, and a row without length would leave nothing to
            // divide by below. A first post at 1000 that goes 1500 would reach 2500, past a last
            // one at 2000 that goes 300 and reaches 2300: such a row is skipped.
            if ((last + ofLast - first - stringer->second) * (last - first) <= 0) continue;  // no room is left for it
            // The first post gets just the way of the stringer and the last its own. From 1000
            // with 0 to 4000 with 600, a post at 2000 goes 200.
            for (const Member_s& one : row)
                others[one.reach->id] = std::lerp(stringer->second, ofLast, (one.reach->low - first) / (last - first));
        }
    }
    takeAlong(others, all, ways);
}

}  // namespace model::objects
