/*
 * Finds how far each grid line of a frame has moved between two sets of member lines, and carries
 * points along with the line nearest to them. The constructor turns the axes to the earlier
 * members, gathers along each axis the places where members of either set end, and pairs the two
 * rows of places in order. What remains is one map for each axis, from an earlier place to its
 * way, and the queries read only these and the axes. Both sets are measured along the same axes,
 * so that their places can be subtracted.
 */
#include "exchange/next_file/bays.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <iterator>
#include <numbers>
#include <numeric>
#include <ranges>
#include <utility>

#include "geometry/vector_math.h"

namespace next_file {

namespace {

struct GridLine_s {
    double at = 0;
    std::array<int, 27> ends{};  // of members, by where they go from there: back, not at all or on, in each direction
};
using GridLines_t = std::vector<GridLine_s>;
using Axes_t = std::array<Vector_c, 3>;

// Most members of a frame run along its grid or across.
Axes_t axesOf(const std::vector<Line_t>& members) {
    constexpr double square = std::numbers::pi / 2, step = 0.001;
    std::map<int64_t, std::pair<int, double>> angles;
    for (const Line_t& line : members) {
        const Vector_c way = line.empty() ? Vector_c() : line.back() - line.front();
        if (std::hypot(way.x, way.y) < sameLine) continue;
        // Folded to within 45 degrees of x, so that beams along, across and drawn backwards count
        // for one angle: 92 and 182 degrees both give 2. Columns have no direction in plan and
        // were skipped above.
        const double turned = std::atan2(way.y, way.x), angle = turned - square * std::round(turned / square);
        auto& [count, first] = angles[std::llround(angle / step)];
        if (!count++) first = angle;
    }
    // Of equal counts the smallest angle wins. The bucket around 0 gives exactly 0, so that tiny
    // slopes do not turn the axes.
    const auto most = std::ranges::max_element(angles, {}, [](const auto& angle) { return angle.second.first; });
    const double angle = most == angles.end() || most->first == 0 ? 0 : most->second.second;
    const Vector_c x(std::cos(angle), std::sin(angle), 0);
    return {x, Vector_c(-x.y, x.x, 0), Vector_c(0, 0, 1)};
}

GridLines_t linesAlong(size_t axis, const Axes_t& axes, const std::vector<Line_t>& members) {
    std::map<int64_t, GridLine_s> lines;  // by mm
    for (const Line_t& member : members)
        for (size_t i = 0; i < member.size() && member.size() > 1; ++i) {
            const Vector_c way = member[i ? i - 1 : 1] - member[i];
            size_t kind = 0;
            // Three digits to base 3, x first: a beam's end from which it runs on along x has 2,
            // 1, 1 and so kind 22, its other end 0, 1, 1 and so 4.
            for (const Vector_c& one : axes) {
                const double along = geometry::Dot(way, one);
                kind = 3 * kind + (std::abs(along) < sameLine ? 1 : along < 0 ? 0 : 2);
            }
            const double at = geometry::Dot(member[i], axes[axis]);
            GridLine_s& line = lines[std::llround(at)];
            line.at = at;
            ++line.ends[kind];
        }
    GridLines_t all;
    std::ranges::copy(std::views::values(lines), std::back_inserter(all));
    constexpr size_t most = 1500;  // of a large model those where most members end: the others go with them
    if (all.size() > most) {
        const auto countOf = [](const GridLine_s& line) { return std::reduce(line.ends.begin(), line.ends.end()); };
        // This leaves them unordered, so they are sorted by place again: waysBetween pairs lines
        // in ascending order only. The limit also bounds its table of scores.
        std::ranges::nth_element(all, all.begin() + most, std::greater(), countOf);
        all.resize(most);
        std::ranges::sort(all, {}, &GridLine_s::at);
    }
    return all;
}

// With 4 ends of one kind before and 2 now this is 0.5, but 1 for a part of the model, where
// missing members do not count. Lines from linesAlong have at least one end, so `all` is not 0.
double likeness(const GridLine_s& was, const GridLine_s& now, bool isPart) {
    int common = 0, all = 0;
    for (size_t i = 0; i < was.ends.size(); ++i) {
        common += std::min(was.ends[i], now.ends[i]);
        all += isPart ? now.ends[i] : std::max(was.ends[i], now.ends[i]);
    }
    return double(common) / all;
}

// Lines keep their order. Some may have come or gone.
std::map<double, double> waysBetween(const GridLines_t& was, const GridLines_t& now, const Bays_c::Assumed_s& assumed, double first,
                                     bool isPart) {
    struct Best_s {  // up to two lines
        double score = 0, way = 0;
        bool isPair = false;
    };
    // At [i][j] stands the best score for the first i old and j new lines, with the way of the
    // last pair among them.
    std::vector<std::vector<Best_s>> best(was.size() + 1, std::vector<Best_s>(now.size() + 1, Best_s{0, first, false}));
    for (size_t i = 1; i <= was.size(); ++i)
        for (size_t j = 1; j <= now.size(); ++j) {
            const Best_s &gone = best[i - 1][j], &come = best[i][j - 1], &before = best[i - 1][j - 1];
            // Going on with the same way costs nothing. A way that differs by 3000 costs 0.4 with
            // the default of 0.2, so a pair with a likeness of 0.3 would not be worth it.
            const double way = now[j - 1].at - was[i - 1].at, longer = std::abs(way - before.way),
                         cost = longer < sameLine ? 0 : assumed.costOfBay * (1 + longer / 3000);
            const Best_s pair{before.score + likeness(was[i - 1], now[j - 1], isPart) - cost, way, true};
            best[i][j] = gone.score < come.score ? come : gone;
            best[i][j].isPair = false;
            if (pair.score > best[i][j].score && std::abs(way - first) < assumed.longestWay) best[i][j] = pair;
        }
    std::map<double, double> ways;
    for (size_t i = was.size(), j = now.size(); i && j;) {
        // Must choose between gone and come as the loop above did, also when they are equal, or
        // the way back leaves the path that was scored.
        const bool isPair = best[i][j].isPair, isNew = !isPair && best[i - 1][j].score < best[i][j - 1].score;
        if (isPair) ways.emplace(was[i - 1].at, best[i][j].way);
        if (!isNew) --i;
        if (isPair || isNew) --j;
    }
    return ways;
}

// Beyond the outer lines these count. Halfway between two the higher one does: with lines at 0 and
// 6000, a point at 3000 goes with 6000.
double wayAt(const std::map<double, double>& ways, double at) {
    const auto next = ways.lower_bound(at);
    if (ways.empty()) return 0;
    if (next == ways.begin()) return next->second;
    const auto last = std::prev(next);
    return next == ways.end() || at - last->first < next->first - at ? last->second : next->second;
}

}  // namespace

Bays_c::Bays_c(const std::vector<Line_t>& was, const std::vector<Line_t>& now, const Assumed_s& assumed) : axes(axesOf(was)) {
    const auto countOf = [](const std::vector<Line_t>& lines) { return std::ranges::count_if(lines, std::not_fn(&Line_t::empty)); };
    const bool isPart = 2 * countOf(now) < countOf(was);
    for (const size_t axis : {0, 1, 2})
        ways[axis] = waysBetween(linesAlong(axis, axes, was), linesAlong(axis, axes, now), assumed,
                                 geometry::Dot(assumed.first, axes[axis]), isPart);
}

Line_t Bays_c::MovedWithThem(Line_t line) const {
    for (Vector_c& p : line) {
        Vector_c way;
        for (const size_t axis : {0, 1, 2}) way += axes[axis] * wayAt(ways[axis], geometry::Dot(p, axes[axis]));
        p += way;
    }
    return line;
}

// No point goes farther in MovedWithThem, as the axes are square to each other: 300 along one and
// 400 along another give 500.
double Bays_c::Longest() const {
    double square = 0;
    for (const auto& along : ways) {
        double longest = 0;
        for (const double way : std::views::values(along)) longest = std::max(longest, std::abs(way));
        square += longest * longest;
    }
    return std::sqrt(square);
}

Vector_c Bays_c::WayOfAll() const {
    Vector_c way;
    for (const size_t axis : {0, 1, 2}) {
        const auto hasStayed = [](double by) { return std::abs(by) < sameLine; };
        // When lines have moved by different ways, that of the lowest one stands for all.
        if (!ways[axis].empty() && std::ranges::none_of(std::views::values(ways[axis]), hasStayed))
            way += axes[axis] * ways[axis].begin()->second;
    }
    return way;
}

}  // namespace next_file
