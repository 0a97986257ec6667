/*
 * Sorts the grid lines of a plan into straight and askew ones, and decides whether a part stands
 * on the askew ones. The constructor fills both lists once; Hold compares them with the longest
 * side of the part in plan or, if that is too short to give a direction, with its first point. The
 * view is held by reference and must outlive the object.
 */
#include "plana/making/turned_grids.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

TurnedGrids_c::TurnedGrids_c(const drView_s& view) : view(view) {
    constexpr double askew = 0.005;
    if (!isFromAbove(view)) return;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        drGridLine_s line;
        if (!all().ReadRecord(id, line)) continue;
        // With a unit vector, 0.005 is about 0.3 degrees off the nearer axis.
        const Vector_c along = geometry::Normalised(line.points[1] - line.points[0]);
        (std::min(std::abs(along.x), std::abs(along.y)) > askew ? turned : straight).push_back({line.points[0], along});
    }
}

bool TurnedGrids_c::Hold(int part) const {
    if (turned.empty()) return false;
    constexpr double shortest = 100, parallel = 0.003;
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> line;
    if (state().modelLibrary->IsContourPlate(part)) {
        for (const db_corner_s& corner : state().modelLibrary->GetContour(part)) line.push_back(corner.p);
        // Closes the outline, so that its last side is measured too.
        if (!line.empty()) line.push_back(Vector_c(line.front()));
    } else {
        line = state().modelLibrary->GetReferenceLine(part);
    }
    if (line.empty()) return false;
    Vector_c way;  // its longest side
    for (size_t i = 1; i < line.size(); ++i) {
        // Heights are dropped: a column shrinks to almost nothing and is judged by its place
        // instead.
        const Vector_c side{line[i].x - line[i - 1].x, line[i].y - line[i - 1].y, 0};
        if (geometry::Length(side) > geometry::Length(way)) way = side;
    }
    if (geometry::Length(way) > shortest) {
        const Vector_c along = geometry::Normalised(way);
        return std::ranges::any_of(turned, [&](const Line_s& its) {
            // Lying along the grid line or square to it will both do. At 0.1 degrees off, the
            // cross product is 0.0017 and passes.
            return std::min(std::abs(geometry::Dot(its.along, along)), std::abs(geometry::Cross(its.along, along).z)) < parallel;
        });
    }
    const auto nearest = [&line](const std::vector<Line_s>& lines) {  // of a column or footing
        double least = 1e300;
        // Crossing with a unit vector gives the distance from the endless line.
        for (const Line_s& its : lines) {
            const Vector_c away{line[0].x - its.on.x, line[0].y - its.on.y, 0};
            least = std::min(least, std::abs(geometry::Cross(its.along, away).z));
        }
        return least;
    };
    // At equal distances the straight grid wins.
    return nearest(turned) < std::min(nearest(straight), gridReach);
}

}  // namespace drawings
