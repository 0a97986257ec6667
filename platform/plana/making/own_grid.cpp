/*
 * Finds the grids whose lines, widened by gridReach, miss an area of a view in plan, and takes the
 * places of their planes out of those that gridPlaces gives for an axis.
 */
#include "plana/making/own_grid.h"

#include <algorithm>
#include <iterator>

#include "corpa/objects/grid_lines.h"
#include "corpa/records/grid.h"
#include "geometry/matrix_math.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

std::set<int> gridsBeside(const drCoordinateSystem_s& view, const drBox_s& area) {
    const Ids_t grids = model().Ids(DB_RASTER);
    // With fewer than two grids there is no other one to prefer.
    if (grids.size() < 2) return {};
    const geometry::Extrema_c global = geometry::TransformBox(systemOf(view).toGlobal, area);
    const auto isBeside = [&global](int id) {
        geometry::Extrema_c own;
        for (const GridLine_s& line : model::objects::LinesOf(*model().Get<db_grid_s>(id)))
            for (const Vector_c& end : {line.a, line.b}) own.Add(Vector_c{end.x, end.y, global.min.z});  // however high its building is
        own.Grow(gridReach);
        return !own.Overlaps(global);
    };
    std::set<int> beside;
    std::ranges::copy_if(grids, std::inserter(beside, beside.end()), isBeside);
    // If all grids miss the area the result is empty, so that the view keeps its grid lines
    // instead of losing every one.
    return beside.size() < grids.size() ? beside : std::set<int>();
}

std::vector<GridPlace_s> ownGridPlaces(const drCoordinateSystem_s& view, double Vector_c::*axis, const drBox_s& area) {
    std::vector<GridPlace_s> places = gridPlaces(view, axis);
    const std::set<int> beside = gridsBeside(view, area);
    std::erase_if(places, [&beside](const GridPlace_s& place) { return beside.contains(model().Get<db_plane_s>(place.plane)->grid); });
    return places;
}

}  // namespace drawings
