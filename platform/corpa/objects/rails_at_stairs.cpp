#include "corpa/objects/rails_at_stairs.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

class Rails_c {
public:
    Rails_c(const std::unordered_map<int, const Reach_s*>& all, const std::unordered_map<int, double>& ways) : all(all), ways(ways) {}

    // Those that stand beside the upper end of a stringer
    std::vector<Member_s> PostsBeside(const Reach_s& stringer) const {
        constexpr double beside = 200, above = 250;
        const Vector_c& head = std::ranges::max(stringer.points, {}, &Vector_c::z);
        geometry::Extrema_c around;
        around.Add(head);
        around.Grow(beside);
        around.max.z = head.z + above;
        return postsIn(around);
    }

    // Under the rail that leads from the post away from the stair, in the order in which they stand. Empty: none does.
    std::vector<Member_s> RowFrom(const Member_s& post, double stair) const {
        const double at = post.reach->low, away = at < stair ? -1 : 1;
        std::vector<Member_s> row;
        const Vector_c& head = std::ranges::max(post.reach->points, {}, &Vector_c::z);
        for (const Member_s& rail : MembersAt(head, all, post.reach->id)) {
            const double near = away > 0 ? rail.reach->low : rail.reach->high;
            if (rail.IsAcross() || std::abs(rail.axes.frame.x.z) > 1e-6 || std::abs(near - at) > Joint) continue;
            geometry::Extrema_c around;
            for (const Vector_c& p : rail.reach->points) around.Add(p);
            around.Grow(Joint);
            row = postsIn(around);
            std::erase_if(row, [&](const Member_s& one) { return !one.Touches(rail); });
        }
        std::ranges::sort(row, {}, [away](const Member_s& one) { return one.reach->low * away; });
        return row;
    }

private:
    std::vector<Member_s> postsIn(const geometry::Extrema_c& box) const {
        std::vector<Member_s> posts;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = ways.contains(id) ? all.find(id) : all.end();
            const std::optional<Member_s> post = known == all.end() ? std::nullopt : MemberOf(*known->second);
            if (post && post->IsAlong({0, 0, 1}) && BelongsToRailing(id)) posts.push_back(*post);
        }
        return posts;
    }

    const std::unordered_map<int, const Reach_s*>& all;
    const std::unordered_map<int, double>& ways;
};

}  // namespace

void EndRailsAtStairs(const std::unordered_map<int, const Reach_s*>& all, const Stairs_c& stairs, std::unordered_map<int, double>& ways) {
    const Rails_c rails(all, ways);
    std::unordered_map<int, double> others;
    for (const auto& [id, reach] : all) {
        const auto stringer = ways.find(id);
        const bool goesAcross = reach->high - reach->low < Joint;
        if (stringer == ways.end() || !goesAcross || !stairs.IsAlongFlight(*reach) || !MemberOf(*reach)) continue;
        for (const Member_s& post : rails.PostsBeside(*reach)) {
            if (std::abs(ways.at(post.reach->id) - stringer->second) < 1) continue;
            std::vector<Member_s> row = rails.RowFrom(post, reach->low);
            if (row.size() < 2) continue;
            constexpr double besideLine = 350;
            const auto isAtLine = [](const Member_s& one) { return one.reach->shift->IsOnLine(one.reach->low, besideLine); };
            if (const auto next = std::find_if(row.begin() + 1, row.end(), isAtLine); next != row.end()) row.erase(next + 1, row.end());
            const double first = row.front().reach->low, last = row.back().reach->low, ofLast = ways.at(row.back().reach->id);
            if ((last + ofLast - first - stringer->second) * (last - first) <= 0) continue;  // no room is left for it
            for (const Member_s& one : row)
                others[one.reach->id] = std::lerp(stringer->second, ofLast, (one.reach->low - first) / (last - first));
        }
    }
    for (const auto& [id, way] : others) ways[id] = way;
}

}  // namespace model::objects
