/*
 * Works out how far the upright bars of a railing go when its posts go different ways. The
 * uprights that touch a rail are sorted into posts and bars, and a bar between two posts gets a
 * way interpolated from theirs by its place. The way of a post comes from `ways`, or else from its
 * own shift.
 */
#include "corpa/objects/bars_of_railings.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <vector>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"

namespace model::objects {

namespace {

struct OnRail_s {
    std::map<double, const Reach_s*> posts;  // by their place
    std::vector<const Reach_s*> bars;

    bool IsFilled() const {  // else they are stiles, as of a window between two rails
        constexpr double widestGap = 200;
        // Two posts 1000 apart with 4 bars are filled, as 1000 is less than 200 * 6. With 3 bars
        // the limit is 1000 itself, and they aren't.
        return posts.size() > 1 && posts.rbegin()->first - posts.begin()->first < widestGap * double(bars.size() + posts.size());
    }
};

OnRail_s uprightsAt(const Member_s& rail, const std::unordered_map<int, const Reach_s*>& all) {
    constexpr double onRail = 10;
    std::vector<Member_s> uprights;
    geometry::Extrema_c around = BoxOf(rail.reach->id);
    around.Grow(Joint);
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        const auto known = all.find(id);
        const std::optional<Member_s> one = known == all.end() ? std::nullopt : MemberOf(*known->second);
        if (one && one->IsAlong({0, 0, 1}) && one->Touches(rail)) uprights.push_back(*one);
    }
    std::vector<Member_s> ofRailing = uprights;
    std::erase_if(ofRailing, [](const Member_s& one) { return !BelongsToRailing(one.reach->id); });  // a column, at which it ends
    // Widths are compared within the railing alone: beside a column 300 wide, posts of 50 would
    // count as thin.
    const Ids_t thin = ThinAmong(ofRailing);
    OnRail_s found;
    for (const Member_s& one : uprights) {
        const Vector_c& foot = std::ranges::min(one.reach->points, {}, &Vector_c::z);
        if (rail.DistanceTo(foot) < onRail || has(thin, one.reach->id))
            found.bars.push_back(one.reach);
        else
            found.posts.emplace(one.reach->low, one.reach);
    }
    return found;
}

}  // namespace

// Measured against the widest: where that is 50, an upright of 25 is thin and one of 35 isn't.
// Equal ones give an empty list.
Ids_t ThinAmong(const std::vector<Member_s>& uprights) {
    constexpr double mostOfPost = 0.6;
    const auto widthOf = [](const Member_s& one) { return std::max(one.axes.height, one.axes.width); };
    double widest = 0;
    for (const Member_s& one : uprights) widest = std::max(widest, widthOf(one));
    Ids_t thin;
    for (const Member_s& one : uprights)
        if (widthOf(one) < mostOfPost * widest) thin.push_back(one.reach->id);
    return thin;
}

std::unordered_map<int, double> SpreadBarsOfRailings(const std::unordered_map<int, const Reach_s*>& all,
                                                     std::unordered_map<int, double>& ways) {
    const auto wayOf = [&ways](const Reach_s& post) {
        const auto own = ways.find(post.id);
        return own == ways.end() ? post.shift->At(post.low) : own->second;
    };
    std::unordered_map<int, double> ofBars;
    for (const auto& [id, reach] : all) {
        const std::optional<Member_s> rail = reach->high - reach->low < Joint ? std::nullopt : MemberOf(*reach);
        if (!rail || !(BelongsToRailing(id) || IsRail(id, rail->axes))) continue;
        const OnRail_s there = uprightsAt(*rail, all);
        if (!there.IsFilled()) continue;
        for (const Reach_s* const bar : there.bars) {
            // The posts on either side. A bar before the first one, or not before the last, has no
            // such pair. Places in the map differ, so the division below isn't by zero.
            const auto next = there.posts.upper_bound(bar->low);
            if (next == there.posts.begin() || next == there.posts.end() || IsLocked(bar->id)) continue;
            const auto& [from, first] = *std::prev(next);
            const auto& [to, last] = *next;
            // Posts at 0 and 1000 that go 0 and 100 make a bar at 250 go 25.
            ofBars[bar->id] = std::lerp(wayOf(*first), wayOf(*last), (bar->low - from) / (to - from));
        }
    }
    // Written after the loop, so that wayOf reads the ways as they were given, whatever the order
    // of the rails.
    for (const auto& [id, way] : ofBars) ways[id] = way;
    return ofBars;
}

}  // namespace model::objects
