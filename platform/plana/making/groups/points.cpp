// Points of a chain, in their order, and those of the grid.

#include "plana/making/groups/points.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/own_grid.h"
#include "plana/state.h"

namespace drawings {

// Merges, sorts and tests points by their place along one axis. `inOrder` puts points with an
// object first and then drops a point that lies within 0.5 of a kept one, so at a shared place the
// one with an object wins and, among equals, the earlier. `placesAlong` turns that result into
// ascending numbers, on which `holdLine` builds. `addGridPoints` and `setOutFromGrid` make points
// with object 0, which give way in `inOrder` to those of parts.
std::vector<Feature_s> inOrder(std::vector<Feature_s> points, Axis_t axis) {
    constexpr double same = 0.5;
    std::ranges::stable_partition(points, [](const Feature_s& f) { return f.object != 0; });
    std::map<double, Feature_s> kept;
    for (const Feature_s& f : points) {
        const double at = f.point.*axis;
        if (const auto next = kept.lower_bound(at - same); next == kept.end() || next->first > at + same) kept.emplace(at, f);
    }
    std::vector<Feature_s> ordered;
    for (const auto& [at, f] : kept) ordered.push_back(f);
    return ordered;
}

// `otherThan`: notes of lines that are not wanted
void addGridPoints(std::vector<Feature_s>& points, const drView_s& view, Axis_t axis, const std::string& otherThan) {
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        // Two ends that differ by less than 1 along the axis mean that the line runs across it, so
        // its first point tells its place.
        if (all().ReadRecord(id, line) && std::abs(line.points[0].*axis - line.points[1].*axis) < 1 &&
            otherThan.find(lineNote(line.model)) == std::string::npos)
            points.push_back({0, 0, line.points[0]});
    }
}

// A wall that ends at a joint beside a line of the grid is set out from that, like all else in the plan.
void setOutFromGrid(std::vector<Feature_s>& wall, const std::vector<Feature_s>& grid, Axis_t axis) {
    constexpr double joint = 30, same = 0.5;
    if (wall.empty()) return;
    const auto [first, last] = std::ranges::minmax_element(wall, {}, [axis](const Feature_s& f) { return f.point.*axis; });
    for (const auto end : {first, last})
        for (const Feature_s& line : grid) {
            Vector_c on = end->point;
            // With just this coordinate replaced, the distance is a pure offset along the axis. An
            // end at 1000 beside a line at 1020 moves to 1020 and loses its object; one at 1019.7
            // stays as it is.
            on.*axis = line.point.*axis;
            const double away = geometry::Distance(on, end->point);
            if (away < joint && away > same) *end = {0, 0, on};
        }
}

bool areReadable(const std::vector<Feature_s>& places, const drView_s& view, Axis_t axis) {
    const double readable = view.scale;  // else the figures from a grid line in a wall would cover each other
    const std::vector<GridPlace_s> grid = ownGridPlaces(view.system, axis, view.box);
    return std::ranges::none_of(places, [&](const Feature_s& place) {
        return std::ranges::any_of(grid, [&](const GridPlace_s& line) {
            // With a scale of 50, a place 20 from a line makes the answer false, while one 0.3
            // away counts as on the line and one 49.5 away has room.
            const double distance = std::abs(place.point.*axis - line.at);
            return distance > 0.5 && distance < readable - 0.5;
        });
    });
}

bool holdLine(const std::vector<Feature_s>& faces, const drView_s& view, Axis_t axis) {
    // Needs at least one face, as the minimum of an empty range is undefined. A line exactly at an
    // outer face isn't between them.
    const auto [low, high] = std::ranges::minmax(placesAlong(faces, axis));
    return std::ranges::any_of(ownGridPlaces(view.system, axis, view.box),
                               [low = low, high = high](const GridPlace_s& line) { return line.at > low && line.at < high; });
}

bool isAtLine(const std::vector<Feature_s>& grid, const Vector_c& p, Axis_t axis) {
    return std::ranges::any_of(grid, [&](const Feature_s& line) { return std::abs(line.point.*axis - p.*axis) < 1; });
}

std::vector<double> placesAlong(const std::vector<Feature_s>& points, Axis_t axis) {
    std::vector<double> places;
    for (const Feature_s& f : inOrder(points, axis)) places.push_back(f.point.*axis);
    return places;
}

}  // namespace drawings
