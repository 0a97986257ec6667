#include "corpa/objects/other_grids.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/access.h"
#include "geometry/matrix_math.h"

namespace model::objects {

namespace {

struct Place_s {  // of a point in the plan of a grid
    double beyond = 0;
    int lines = 0;  // on which it lies
};

Place_s placeIn(const GridPlan_s& plan, const Vector_c& p) {
    const Vector_c own = geometry::TransformDirection(plan.axes.toLocal, p);
    const double along[] = {own.x, own.y};
    double beyond[2] = {};
    Place_s place;
    for (size_t axis = 0; axis < 2; ++axis) {
        const std::vector<double>& at = plan.at[axis];
        if (at.empty()) return {geometry::Extrema_c::big, 0};
        const auto [low, high] = std::ranges::minmax(at);
        beyond[axis] = std::max({low - along[axis], along[axis] - high, 0.0});
        place.lines += std::ranges::any_of(at, [&](double line) { return std::abs(line - along[axis]) < PointTolerance; });
    }
    place.beyond = std::hypot(beyond[0], beyond[1]);
    return place;
}

}  // namespace

GridPlan_s PlanOf(const db_grid_s& grid, const std::vector<GridLine_s>& lines) {
    GridPlan_s plan{grid.frame, {}};
    for (const GridLine_s& line : lines) {
        const Vector_c own = geometry::TransformDirection(grid.frame.toLocal, line.a);
        if (line.axis < 2) plan.at[size_t(line.axis)].push_back(line.axis == 0 ? own.x : own.y);
    }
    return plan;
}

OtherGrids_c::OtherGrids_c(int grid) {
    for (const int id : db().Ids(DB_RASTER)) {
        const Ids_t planes = id == grid ? Ids_t() : db().Referrers(id, DB_PLANE);
        if (planes.empty()) continue;
        const bool isMagnetic = std::ranges::all_of(planes, [](int plane) { return read<db_plane_s>(plane)->magnetic; });
        (isMagnetic ? magnetic : others).push_back(PlanOf(*read<db_grid_s>(id), LinesOf(*read<db_grid_s>(id))));
    }
}

bool OtherGrids_c::Hold(const Vector_c& p, const GridPlan_s& own) const {
    if (magnetic.empty()) return false;
    const Place_s here = placeIn(own, p);
    return std::ranges::any_of(magnetic, [&](const GridPlan_s& other) {
        const Place_s there = placeIn(other, p);
        return std::abs(there.beyond - here.beyond) < 1 ? there.lines > here.lines : there.beyond < here.beyond;
    });
}

bool OtherGrids_c::HoldAll(const std::vector<Vector_c>& points, const GridPlan_s& own) const {
    if (std::ranges::all_of(points, [&](const Vector_c& p) { return Hold(p, own); })) return true;
    if (others.empty() || std::ranges::any_of(points, [&](const Vector_c& p) { return placeIn(own, p).beyond < 1; })) return false;
    return std::ranges::any_of(others, [&](const GridPlan_s& other) {
        const auto linesAt = [&](const Vector_c& p) {
            const Place_s there = placeIn(other, p);
            return there.beyond < 1 ? there.lines : 0;
        };
        return std::ranges::all_of(points, [&](const Vector_c& p) { return linesAt(p) > 0; }) &&
               std::ranges::any_of(points, [&](const Vector_c& p) { return linesAt(p) > 1; });
    });
}

}  // namespace model::objects
