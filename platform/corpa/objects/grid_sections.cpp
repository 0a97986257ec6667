/*
 * Cuts the planes of a grid's lines with the XY plane of a system and gives each cut back as a
 * segment. The work is done along the grid's own axes, and only the ends are turned back into the
 * model. Lines whose planes are almost parallel to the given one are left out.
 */
#include "corpa/objects/grid_sections.h"

#include <algorithm>
#include <cmath>

#include "geometry/matrix_math.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::TransformDirection;

std::vector<GridLine_s> model::GetGridLinesInPlane(const db_grid_s& grid, const geoTransformation_t& plane) {
    // All in the grid's own system, where its planes are square to the axes.
    const auto inGrid = [&](const Vector_c& p) { return TransformDirection(grid.frame.toLocal, p - grid.origin); };
    const auto inModel = [&](const Vector_c& p) { return grid.origin + TransformDirection(grid.frame.toGlobal, p); };
    const Vector_c normal = TransformDirection(grid.frame.toLocal, TransformDirection(plane.toGlobal, {0, 0, 1}));
    const double height = Dot(normal, inGrid(plane.toGlobal.t));

    static constexpr double Vector_c::*axes[] = {&Vector_c::x, &Vector_c::y, &Vector_c::z};
    const std::vector<GridLine_s> lines = objects::LinesOf(grid);
    Vector_c low, high;
    for (int axis = 0; axis < 3; ++axis) {
        // The binary search needs the lines sorted by axis.
        const auto own = std::ranges::equal_range(lines, axis, {}, &GridLine_s::axis);
        if (own.empty()) continue;
        low.*axes[axis] = std::ranges::min(own, {}, &GridLine_s::coordinate).coordinate;
        high.*axes[axis] = std::ranges::max(own, {}, &GridLine_s::coordinate).coordinate;
    }

    std::vector<GridLine_s> found;
    for (GridLine_s line : lines) {
        Vector_c across;
        across.*axes[line.axis] = 1;
        Vector_c along = Cross(across, normal);
        const double sine = Length(along);
        if (sine < 0.01) continue;
        // The point on both planes that is nearest to the grid's origin; the squared sine allows
        // for planes that are not square to each other.
        const Vector_c on = (Cross(normal, along) * line.coordinate + Cross(along, across) * height) / (sine * sine);
        along = along / (std::ranges::max({along.x, along.y, along.z}, {}, [](double v) { return std::abs(v); }) < 0 ? -sine : sine);

        const auto length = axes[line.axis == 0 ? 1 : 0];  // along which it is known how far the line stands out
        // Overhang beyond the outermost lines, to which the loop adds the reach of the grid's box
        // along the cut. In a plan with y lines from 0 to 4000, an x line drawn from -1000 to 5000
        // has overhangs of -1000 and 1000, and comes out from -1000 to 5000 again.
        double from = inGrid(line.a).*length - low.*length, to = inGrid(line.b).*length - high.*length;
        for (const auto axis : axes) {
            const double first = (low - on).*axis * along.*axis, second = (high - on).*axis * along.*axis;
            from += std::min(first, second);
            to += std::max(first, second);
        }
        line.a = inModel(on + along * from);
        line.b = inModel(on + along * to);
        found.push_back(std::move(line));
    }
    return found;
}
