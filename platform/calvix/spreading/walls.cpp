/*
 * Picks the upright walls out of the frame's areas, settles what holds each of them, and finds
 * where floors meet them. FindWalls has to run before the rest is of use, since it fills the list
 * that WallBelow and SidesOf search. SidesOf gives the lines along which a floor's plane cuts the
 * walls, and On passes what arrives at a point of a wall to one of its columns or to the ground.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "calvix/connectivity.h"
#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// Walls that stand on the ground, or hang on columns.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

const Wall_s* Spreader_c::WallBelow(const Wall_s& wall) const {
    const Vector_c middle = middleOf(wall);
    const double slab = 500;  // between them
    // The first fit is taken: a top within 500 of this foot, and this wall's middle nearer in plan
    // than both thicknesses together, 400 for two walls of 200. The result points into walls and
    // holds only until that list grows.
    for (const Wall_s& below : walls)
        for (size_t i = 0; i + 1 < below.posts.size(); ++i)
            if (std::abs(below.posts[i][1].z - wall.Foot()) < slab &&
                awayInPlan(middle, below.posts[i][1], below.posts[i + 1][1]) < wall.thickness + below.thickness)
                return &below;
    return nullptr;
}

// The columns beside a wall, if it hangs on them: it is fixed to them, or has no ground under its foot. What stands on it or lies below
// holds it no more than a column whose foot is beside its own.
std::vector<int> Spreader_c::HoldersOf(const Wall_s& wall, const Area_s& area, const Wall_s* below) {
    std::vector<int> beside, tied;
    double ground = 1e300;
    for (const int i : Touched(area)) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const auto [foot, head] = std::minmax({bar.a.z, bar.b.z});
        constexpr double joint = 200;
        // A column counts only if it overlaps the wall's height by 200 or more, so one that merely
        // ends at its foot or starts at its top is left out.
        if (!isColumn(bar) || foot > wall.Top() - joint || head < wall.Foot() + joint) continue;
        beside.push_back(i);
        if (areTied(wall.part, bar.part)) tied.push_back(i);
        ground = std::min(ground, foot);
    }
    if (!tied.empty()) return tied;
    // A wall follows the one below: if that has no columns, neither has this one. If it hangs,
    // this one takes the columns beside itself, or the lower wall's where it has none.
    if (below) return below->columns.empty() || beside.empty() ? below->columns : beside;
    constexpr double step = 500;
    // With the lowest column foot at 0, a wall foot at 300 rests on the ground and one at 3000
    // hangs. Without columns beside it, ground is still 1e300 and the result is empty.
    return wall.Foot() < ground + step ? std::vector<int>() : beside;
}

void Spreader_c::FindWalls() {
    constexpr int panel = 3;
    std::vector<std::pair<Wall_s, const Area_s*>> found;
    for (const Area_s& area : frame.areas) {
        const auto* part = db().Get<db_analysis_part_s>(area.analysisPart);
        const size_t count = area.corners.size();
        if (!part || !area.part || part->analysisClass != panel || count < 4 || count % 2) continue;
        Wall_s wall{area.part, area.thickness, {}, {}};
        // The outline runs along one edge and back along the other, so corner i faces corner count
        // - 1 - i: of four, 0 with 3 and 1 with 2.
        for (size_t i = 0; i < count / 2; ++i) {
            std::array post{area.corners[i], area.corners[count - 1 - i]};
            if (post[0].z > post[1].z) std::swap(post[0], post[1]);
            // Allows a lean of about 25 degrees. A single post that leans more, or has no length,
            // rules out the whole area.
            if (post[1].z - post[0].z > 0.9 * Distance(post[0], post[1])) wall.posts.push_back(post);
        }
        if (wall.posts.size() == count / 2) found.emplace_back(std::move(wall), &area);
    }
    if (found.empty()) return;
    // Lowest first, because WallBelow sees only walls that have already been added.
    std::ranges::sort(found, {}, [](const auto& one) { return one.first.Foot(); });
    std::vector<Vector_c> feet;  // of columns on the ground
    for (const Bar_s& bar : frame.bars) {
        if (!isColumn(bar) || bar.nodes.empty()) continue;
        const Node_s& foot = frame.nodes[static_cast<size_t>((bar.a.z < bar.b.z ? bar.nodes.front() : bar.nodes.back()).second)];
        if (foot.supported) feet.push_back(foot.at);
    }
    // With no supported column, the foot of the lowest wall stands in for the ground.
    if (feet.empty()) feet.push_back(found.front().first.posts.front()[0]);
    for (auto& [wall, area] : found) {
        const Wall_s* const below = WallBelow(wall);
        if (!below && !isOnGround(wall, feet)) continue;
        wall.columns = HoldersOf(wall, *area, below);
        walls.push_back(std::move(wall));
    }
}

std::vector<Side_s> Spreader_c::SidesOf(const db_load_s& load, const Panel_s& panel, const Vector_c& origin) const {
    std::vector<Side_s> sides;
    if (std::abs(panel.normal.z) < 0.7) return sides;
    // Turned upwards so that the heights below and above have the same sign whichever way the
    // floor was drawn.
    const Vector_c up = panel.normal.z > 0 ? panel.normal : -panel.normal;
    for (const Wall_s& wall : walls) {
        const double reach = panel.reach + wall.thickness / 2 + 100;
        std::vector<Vector_c> met;
        for (const auto& [foot, top] : wall.posts) {
            const double below = Dot(origin - foot, up), above = Dot(top - origin, up);
            if (below < reach + 500 || above < -reach) break;  // it stands on the floor, or doesn't come up to it
            // A floor 2900 above the foot of a post of 3000 meets it at 2900/3000. One slightly
            // above the top would give more than 1 and is held at the top.
            met.push_back(foot + (top - foot) * std::min(below / (below + above), 1.0));
        }
        // The break above leaves met short, so a wall counts only if every post is met.
        if (met.size() < wall.posts.size() || !Passes(load, wall.part)) continue;
        for (size_t i = 0; i + 1 < met.size(); ++i) sides.push_back({&wall, met[i], met[i + 1]});
    }
    return sides;
}

Hit_s Spreader_c::On(const Wall_s& wall, const Vector_c& at, double distance) const {  // the column beside it, or the ground
    Hit_s best{ground, 0, distance, false, 0, at};
    double nearest = 1e300;
    for (const int i : wall.columns) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double away = awayInPlan(at, bar.a, bar.b);
        // The column has to pass the height 500 below the point, so one that starts at this level
        // or ends further down is no candidate.
        if (away >= nearest || std::min(bar.a.z, bar.b.z) > at.z - 500 || std::max(bar.a.z, bar.b.z) < at.z - 500) continue;
        const double place = std::clamp((at.z - bar.a.z) / (bar.b.z - bar.a.z), 0.0, 1.0);
        nearest = away;
        best.bar = i;
        // Middle of the tenth: 0.42 becomes 0.45, and 1.0 becomes 0.95 because the tenth is capped
        // at 9.
        best.place = (std::min(std::floor(place * 10), 9.0) + 0.5) / 10;  // evenly over that tenth
    }
    if (best.bar == ground) best.wall = wall.part;
    return best;
}

}  // namespace analysis::spreading
