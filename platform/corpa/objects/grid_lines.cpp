#include "corpa/objects/grid_lines.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/rules.h"

namespace model::objects {

namespace {

constexpr double SameLine = 0.01;

std::vector<double> coordinatesOf(const std::string& text) {  // the first is a coordinate, the others are distances
    std::vector<double> values;
    if (text.empty() || !Model_i::Get()->ParseList(text, values)) return {};
    for (size_t i = 1; i < values.size(); ++i) values[i] += values[i - 1];
    return values;
}

std::string coordinateText(std::vector<double> at) {
    for (size_t i = at.size(); i-- > 1;) at[i] -= at[i - 1];
    return Model_i::Get()->FormatList(at);
}

std::vector<std::string> labelsOf(const std::string& text) {
    std::istringstream in(text);
    return {std::istream_iterator<std::string>(in), {}};
}

Vector_c inModel(const db_grid_s& grid, const double (&p)[3]) {
    return grid.origin + geometry::TransformDirection(grid.frame.toGlobal, {p[0], p[1], p[2]});
}

std::array<Vector_c, 3> planePoints(const db_grid_s& grid, int axis, double coordinate) {
    const geoMatrix4x3_t& m = grid.frame.toGlobal;
    const Vector_c at = inModel(grid, {axis == 0 ? coordinate : 0, axis == 1 ? coordinate : 0, axis == 2 ? coordinate : 0});
    const Vector_c x = axis == 0 ? Vector_c{0, 1000, 0} : Vector_c{1000, 0, 0};
    const Vector_c y = axis == 2 ? Vector_c{0, 1000, 0} : Vector_c{0, 0, 1000};
    return {at, at + geometry::TransformDirection(m, x), at + geometry::TransformDirection(m, y)};
}

double coordinateOf(const db_grid_s& grid, const db_plane_s& plane) {
    const Vector_c p = geometry::TransformDirection(grid.frame.toLocal, plane.p[0] - grid.origin);
    return plane.axis == 0 ? p.x : plane.axis == 1 ? p.y : p.z;
}

}  // namespace

std::vector<GridLine_s> LinesOf(const db_grid_s& grid) {
    std::vector<double> at[3];
    for (int axis = 0; axis < 3; ++axis) at[axis] = coordinatesOf(grid.coordinates[axis]);
    const auto span = [&](int axis) {
        return at[axis].empty() ? std::pair(0.0, 0.0) : std::pair(std::ranges::min(at[axis]), std::ranges::max(at[axis]));
    };

    std::vector<const db_plane_s*> planes;
    for (const int id : grid.id > 10 ? db().Referrers(grid.id, DB_PLANE) : Ids_t()) planes.push_back(read<db_plane_s>(id));

    std::vector<GridLine_s> lines;
    for (int axis = 0; axis < 3; ++axis) {
        const std::vector<std::string> labels = labelsOf(grid.labels[axis]);
        const int along = axis == 0 ? 1 : 0;
        const auto [from, to] = span(along);
        for (size_t i = 0; i < at[axis].size(); ++i) {
            GridLine_s& line = lines.emplace_back();
            line.number = int(lines.size());
            line.axis = axis;
            line.coordinate = at[axis][i];
            if (i < labels.size()) line.label = labels[i];
            double a[3] = {}, b[3] = {};
            a[axis] = b[axis] = line.coordinate;
            a[along] = from - grid.extensions[axis][0];
            b[along] = to + grid.extensions[axis][1];
            line.a = inModel(grid, a);
            line.b = inModel(grid, b);
            for (const db_plane_s* plane : planes)
                if (plane && plane->axis == axis && std::abs(coordinateOf(grid, *plane) - line.coordinate) < SameLine)
                    line.plane = plane->id;
        }
    }
    return lines;
}

void MakePlanes(const db_grid_s& grid) {
    Ids_t used;
    for (const GridLine_s& line : LinesOf(grid)) {
        db_plane_s plane;
        if (const db_plane_s* now = read<db_plane_s>(line.plane)) plane = *now;
        plane.kind = 3;
        plane.grid = grid.id;
        plane.axis = line.axis;
        plane.name = line.label;
        plane.p = planePoints(grid, line.axis, line.coordinate);
        if (line.plane) {
            db().Update(plane);
        } else {
            plane.colour = grid.colour;
            plane.magnetic = grid.magnetic;
            plane.magneticExtension = grid.magneticExtension;
            plane.extensions[0] = grid.extensions[line.axis][0];
            plane.extensions[1] = grid.extensions[line.axis][1];
            plane.id = Insert(plane);
        }
        used.push_back(plane.id);
    }
    for (const int id : db().Referrers(grid.id, DB_PLANE))
        if (!has(used, id)) Erase(id);
}

void FollowPlane(const db_plane_s& before) {
    const db_plane_s* plane = read<db_plane_s>(before.id);
    const db_grid_s* stored = plane ? read<db_grid_s>(plane->grid) : nullptr;
    if (!stored) return;
    db_grid_s grid = *stored;
    const double from = coordinateOf(grid, before), to = coordinateOf(grid, *plane);
    std::vector<double> at = coordinatesOf(grid.coordinates[plane->axis]);
    const auto found = std::ranges::find_if(at, [&](double one) { return std::abs(one - from) < SameLine; });
    if (found == at.end() || std::abs(from - to) < SameLine) return;
    *found = to;
    grid.coordinates[plane->axis] = coordinateText(at);
    db().Update(grid);
}

bool WithoutLine(db_grid_s& grid, const db_plane_s& plane) {
    const int axis = plane.axis;
    const double coordinate = coordinateOf(grid, plane);
    std::vector<double> at = coordinatesOf(grid.coordinates[axis]);
    const auto found = std::ranges::find_if(at, [&](double one) { return std::abs(one - coordinate) < SameLine; });
    if (found == at.end()) return false;
    std::vector<std::string> labels = labelsOf(grid.labels[axis]);
    if (const size_t i = size_t(found - at.begin()); i < labels.size()) labels.erase(labels.begin() + i);
    at.erase(found);
    grid.coordinates[axis] = coordinateText(at);
    grid.labels[axis].clear();
    for (const std::string& label : labels) grid.labels[axis] += (grid.labels[axis].empty() ? "" : " ") + label;
    return true;
}

}  // namespace model::objects
