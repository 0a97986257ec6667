// Which points share a line: those that lie far inside the view are told beside what they measure.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/wall_chains.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

// What lies askew may reach out of the depth of a view, or of its border: chains end at what is drawn.
void leaveOutUnseen(std::vector<Feature_s>& points, const drView_s& view) {
    constexpr double beside = 300;  // ends of beams and columns are measured on their lines
    std::map<int, geometry::Extrema_c> shown;
    std::erase_if(points, [&](const Feature_s& f) {
        const auto [piece, isNew] = shown.try_emplace(f.object);
        geometry::Extrema_c whole;
        if (isNew && (!model().Get<db_part_s>(f.object) || !extentIn(view, f.object, whole) || isFromAbove(view) ||
                      !extentBetween(view, f.object, piece->second)))
            piece->second = view.box;
        return std::ranges::any_of(std::array{X, Y}, [&](Axis_t way) {
            const double low = std::max(piece->second.min.*way, view.box.min.*way),
                         high = std::min(piece->second.max.*way, view.box.max.*way);
            return f.point.*way < low - beside || f.point.*way > high + beside;
        });
    });
}

// `isFull`: there is no room for another line beyond the view.
std::vector<ChainLine_s> linesOf(std::vector<Feature_s> points, const drView_s& view, const drObjectDimensioning_s& s, const Vector_c& up,
                                 bool isFull) {
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    const auto away = [&](const Feature_s& f) { return (border - Dot(f.point, up)) / view.scale; };  // on paper
    std::ranges::stable_sort(points, {}, away);
    std::vector<ChainLine_s> lines;
    for (const Feature_s& f : points) {
        const bool inside = isFull || (s.OutsideDimMaxLeaderLen > 0 && away(f) > s.OutsideDimMaxLeaderLen);
        const auto isNear = [&] {
            return s.InsideDimMaxLeaderLen <= 0 || away(f) - away(lines.back().points.front()) <= s.InsideDimMaxLeaderLen;
        };
        if (lines.empty() || lines.back().inside != inside || (inside && !isNear())) lines.push_back({{}, inside});
        lines.back().points.push_back(f);
    }
    return lines;
}

// Of a plan: for the mason the doors of each wall, and apart from walls and columns the footings below them.
std::vector<ChainLine_s> ownLinesOf(std::vector<Feature_s> points, const std::vector<WallChain_s>& walls, const drView_s& view,
                                    const drObjectDimensioning_s& s, const Vector_c& up, bool isFull) {
    ChainLine_s outer{{}, false, true};
    std::vector<ChainLine_s> lines, besideWalls;
    for (const WallChain_s& wall : walls) {
        if (wall.isOuter && !isFull)
            std::ranges::copy(wall.points, std::back_inserter(outer.points));
        else
            besideWalls.push_back({.points = wall.points, .inside = true, .isOfWall = true, .least = wall.least});
    }
    if (!outer.points.empty()) lines.push_back(outer);
    const auto footings = std::ranges::stable_partition(points, [](const Feature_s& f) { return !isFooting(f.object); });
    std::ranges::copy(linesOf({points.begin(), footings.begin()}, view, s, up, isFull), std::back_inserter(lines));
    std::ranges::copy(linesOf({footings.begin(), footings.end()}, view, s, up, isFull), std::back_inserter(lines));
    std::ranges::copy(besideWalls, std::back_inserter(lines));
    return lines;
}

}  // namespace drawings
