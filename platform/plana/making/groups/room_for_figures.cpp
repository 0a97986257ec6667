// Lines whose figures nobody could read are divided, or left out.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <vector>

#include "plana/commands/helpers.h"
#include "plana/making/axis.h"
#include "plana/making/equal_gaps.h"
#include "plana/making/groups/points.h"
#include "plana/making/plan_detail.h"

namespace drawings {

namespace {

// A long stretch of a line doesn't help the figures of short ones at its other end: these slide on until they stand beside others than
// their own. `farthest`: on paper, to either side.
bool slideAway(const std::vector<Feature_s>& points, const drView_s& view, Axis_t axis, double farthest) {
    constexpr double figure = 4;
    double lacking = 0;  // for the figures up to here
    for (const double stretch : stretchesBetween(placesAlong(points, axis), view.scale)) {
        lacking = std::max(0.0, lacking + figure - stretch / view.scale);
        if (lacking > 2 * farthest) return true;
    }
    return false;
}

// The things of a crowded line in several lines behind each other. Where these would be crowded, too, only walls with their openings.
ToldLines_s inSeveralLines(const ChainLine_s& crowded, const drView_s& view, Axis_t axis, double farthest) {
    constexpr size_t most = 3;
    const auto with = [axis](ChainLine_s line, const std::vector<Feature_s>& more) {
        line.points.insert(line.points.end(), more.begin(), more.end());
        line.points = inOrder(line.points, axis);
        return line;
    };
    std::map<int, std::vector<Feature_s>> things;  // by object
    for (const Feature_s& f : crowded.points)
        if (f.object) things[f.object].push_back(f);
    std::vector<std::vector<Feature_s>> ordered;
    for (const auto& [object, points] : things) ordered.push_back(points);
    const auto hasOpenings = [](const std::vector<Feature_s>& thing) {
        return std::ranges::any_of(thing, [](const Feature_s& f) { return f.word >= FIRST_CUT_CORNER; });
    };
    std::ranges::stable_partition(ordered, hasOpenings);
    ChainLine_s grid = crowded;
    grid.points = crowded.grid;
    std::vector<ChainLine_s> lines, ofWalls;
    for (const std::vector<Feature_s>& thing : ordered) {
        const auto hasRoom = [&](const ChainLine_s& line) {
            const std::vector<Feature_s> points = with(line, thing).points;
            return !isCrowded(points, view, axis) && !slideAway(points, view, axis, farthest);
        };
        if (const auto line = std::ranges::find_if(lines, hasRoom); line != lines.end())
            *line = with(*line, thing);
        else if (lines.size() < most && hasRoom(grid))
            lines.push_back(with(grid, thing));
        else
            return {ofWalls, false};
        if (hasOpenings(thing)) ofWalls = lines;
    }
    return {lines};
}

ToldLines_s inSeveralLines(const ChainLine_s& crowded, const drView_s& view, Axis_t axis) {
    ToldLines_s told;
    for (const double farthest : {1.0, 2.0, 3.0, 4.0, HUGE_VAL})
        if (told = inSeveralLines(crowded, view, axis, farthest); told.isAll) break;
    return told;
}

bool tellsMostOf(const ChainLine_s& line, int set, Axis_t axis) {
    const std::vector<Vector_c> told = pointsOfSet(set);
    const auto isTold = [&](const Feature_s& f) {
        return std::ranges::any_of(told, [&](const Vector_c& p) { return std::abs(p.*axis - f.point.*axis) < 0.5; });
    };
    return 2 * std::ranges::count_if(line.points, isTold) > std::ssize(line.points);
}

}  // namespace

bool isCrowded(const std::vector<Feature_s>& points, const drView_s& view, Axis_t axis) {
    constexpr size_t few = 4;  // the outer figures stand beside the chain
    const std::vector<double> places = placesAlong(points, axis);
    const size_t figures = stretchesBetween(places, view.scale).size();
    const double narrow = figures >= few ? 4 : 2;
    return places.size() > 2 && (places.back() - places.front()) / view.scale < narrow * double(figures);
}

// What has no room in a new drawing is left out, and an overview doesn't look for more; `old`: sets that have told the same before.
ToldLines_s withRoomForFigures(const std::vector<ChainLine_s>& lines, const drView_s& view, Axis_t axis, const std::vector<int>& old) {
    ToldLines_s told;
    const bool isCoarse = isOverview(view);
    for (const ChainLine_s& line : lines) {
        constexpr double farthest = 6;
        const bool hasRoom = line.isOfSteps || !isCrowded(line.points, view, axis);
        const bool isReadable = hasRoom && (line.isOfSteps || isCoarse || !slideAway(line.points, view, axis, farthest));
        ToldLines_s own = isReadable ? ToldLines_s{{line}} : isCoarse ? ToldLines_s{{}, false} : inSeveralLines(line, view, axis);
        if (hasRoom && !own.isAll) own = {{line}};  // nothing gets lost by it
        const bool wasThere = !own.isAll && std::ranges::any_of(old, [&](int set) { return tellsMostOf(line, set, axis); });
        std::ranges::copy(wasThere ? std::vector{line} : own.lines, std::back_inserter(told.lines));
        told.isAll &= own.isAll || wasThere || isCoarse;
    }
    return told;
}

}  // namespace drawings
