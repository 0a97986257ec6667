// Windows in elevations: each storey has a line of its own.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <vector>

#include "plana/making/axis.h"
#include "plana/making/groups/points.h"

namespace drawings {

namespace {

struct WallInElevation_s {
    int part = 0;
    geometry::Extrema_c box;
    std::vector<Feature_s> openings;

    double Shared(const WallInElevation_s& other, Axis_t axis) const {
        return std::min(box.max.*axis, other.box.max.*axis) - std::max(box.min.*axis, other.box.min.*axis);
    }
    double Height() const { return box.max.y - box.min.y; }
    bool IsAboveOrBelow(const WallInElevation_s& other) const {
        constexpr double inCorner = 500;  // walls may share one
        return Shared(other, X) > inCorner && Shared(other, Y) < std::min(Height(), other.Height()) / 2;
    }
    bool IsBesideButHigher(const WallInElevation_s& other) const {
        constexpr double inCorner = 500;
        return Shared(other, X) < inCorner && Shared(other, Y) > 1 && std::abs(box.min.y - other.box.min.y) > 1;
    }
};

std::vector<WallInElevation_s> takeOpenings(std::vector<ChainLine_s>& lines, const drView_s& view) {  // the highest first
    std::map<int, WallInElevation_s> walls;
    for (ChainLine_s& line : lines) {
        if (line.inside) continue;
        const auto isOfOpening = [](const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; };
        const auto openings = std::ranges::stable_partition(line.points, std::not_fn(isOfOpening));
        for (const Feature_s& f : openings) walls[f.object].openings.push_back(f);
        line.points.erase(openings.begin(), openings.end());
    }
    std::erase_if(lines, [](const ChainLine_s& line) { return line.points.empty(); });
    std::vector<WallInElevation_s> fromAbove;
    for (auto& [id, wall] : walls) {
        wall.part = id;
        extentIn(view, id, wall.box);
        fromAbove.push_back(wall);
    }
    std::ranges::stable_sort(fromAbove, std::greater(), [](const WallInElevation_s& wall) { return wall.box.min.y; });
    return fromAbove;
}

}  // namespace

// Of an elevation: windows of each storey in a line of their own, or nobody finds their width between all that stands before and behind
// them. Houses beside each other, whose floors lie at other heights, share these lines.
std::vector<ChainLine_s> withStoreysApart(std::vector<ChainLine_s> lines, const drView_s& view) {
    std::vector<std::vector<WallInElevation_s>> storeys;
    for (const WallInElevation_s& wall : takeOpenings(lines, view)) {
        const auto isAboveOrBelow = [&wall](const WallInElevation_s& other) { return wall.IsAboveOrBelow(other); };
        const auto storey = std::ranges::find_if(storeys, [&](const auto& others) { return std::ranges::none_of(others, isAboveOrBelow); });
        (storey == storeys.end() ? storeys.emplace_back() : *storey).push_back(wall);
    }
    std::set<std::vector<long>> told;  // doors right above each other are told once
    for (const std::vector<WallInElevation_s>& storey : storeys) {
        constexpr double beside = 300;  // the line of a wall lies at its end
        ChainLine_s line;
        geometry::Extrema_c whole;
        for (const WallInElevation_s& wall : storey) {
            whole.Add(wall.box);
            std::ranges::copy(wall.openings, std::back_inserter(line.points));
        }
        std::vector<long> places{std::lround(whole.min.x), std::lround(whole.max.x)};
        for (const Feature_s& f : inOrder(line.points, X)) places.push_back(std::lround(f.point.x));
        if (!told.insert(places).second) continue;
        line.from = whole.min.x - beside;
        line.to = whole.max.x + beside;
        lines.push_back(line);
    }
    return lines;
}

// Where these houses stand at other heights, each tells its own from its floor, beside a window: in one line nobody could read them.
std::vector<ChainLine_s> withHeightsApart(const std::vector<ChainLine_s>& all, const drView_s& view) {
    std::vector<ChainLine_s> lines = all;
    const std::vector<WallInElevation_s> walls = takeOpenings(lines, view);
    const bool isStepped = std::ranges::any_of(walls, [&](const WallInElevation_s& wall) {
        return std::ranges::any_of(walls, [&](const WallInElevation_s& other) { return wall.IsBesideButHigher(other); });
    });
    if (!isStepped) return all;
    for (const WallInElevation_s& wall : walls) {
        ChainLine_s line{.points = wall.openings, .inside = true, .isOfWall = true};
        line.points.push_back({wall.part, LOWER_EDGE, {wall.openings.front().point.x, wall.box.min.y, 0}});
        lines.push_back(line);
    }
    return lines;
}

}  // namespace drawings
