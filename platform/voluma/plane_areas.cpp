/*
 * Areas in one plane are united, subtracted and intersected here by rounding them onto an integer
 * grid, letting Clipper work there and carrying the result back into space. PlaneAreas_c fixes the
 * plane's origin, axes and scale, and its operations convert through PlaneGrid_s. Regions are
 * filled by non-zero winding, so loops have to keep their sense of turning on the way to the grid.
 * AreaOf brings polygons and sections into this form, and AreaSize measures with sign what comes
 * out.
 */
#include "voluma/plane_areas.h"

#include <polyclipping/clipper.hpp>

#include <algorithm>
#include <cmath>

#include "geometry/polygons.h"
#include "geometry/vector_math.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;

struct PlaneGrid_s {  // between the plane and the grid of integers of the area library
    const PlaneAreas_c& plane;

    // What p has along the normal is dropped, so a point a little off the plane lands at its foot.
    // Rounding moves it by at most half a grid step on each axis, 5e-9 mm at a scale of 1e8.
    ClipperLib::IntPoint To(const Vector_c& p) const {
        const Vector_c d = p - plane.origin;
        return {ClipperLib::cInt(std::llround(Dot(d, plane.x) * plane.scale)),
                ClipperLib::cInt(std::llround(Dot(d, plane.y) * plane.scale))};
    }
    ClipperLib::Path To(const std::vector<Vector_c>& line) const {
        ClipperLib::Path path;
        path.reserve(line.size());
        for (const Vector_c& p : line) path.push_back(To(p));
        return path;
    }
    ClipperLib::Paths To(const Area_t& area) const {
        ClipperLib::Paths paths;
        for (const auto& loop : area) paths.push_back(To(loop));
        return paths;
    }
    std::vector<Vector_c> From(const ClipperLib::Path& path) const {
        std::vector<Vector_c> line;
        line.reserve(path.size());
        for (const ClipperLib::IntPoint& p : path)
            line.push_back(plane.origin + plane.x * (double(p.X) / plane.scale) + plane.y * (double(p.Y) / plane.scale));
        return line;
    }
    Area_t From(const ClipperLib::Paths& paths) const {
        Area_t area;
        for (const ClipperLib::Path& path : paths) area.push_back(From(path));
        return area;
    }
};

PlaneAreas_c::PlaneAreas_c(const Vector_c& normal, double distance, double reach) {
    // The helper must not run along the normal, or the cross product would vanish. For the normal
    // (1, 0, 0) it is the y axis, which gives x = (0, 0, -1) and y = (0, 1, 0). Then x, y and
    // normal are right-handed, so counter-clockwise loops stay so on the grid.
    const Vector_c helper = std::fabs(normal.x) < 0.6 ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0};
    x = geometry::Normalised(Cross(helper, normal));
    y = Cross(normal, x);
    origin = normal * distance;
    // A reach of 1000 keeps the full 1e8; a reach of 1e6 lowers the scale to 1e7, so that grid
    // numbers stay around 1e13.
    scale = std::min(1e8, 1e13 / reach);  // the library computes crossings in doubles
}

Area_t PlaneAreas_c::Combine(const Area_t& a, const Area_t& b, Operation_e operation) const {
    const PlaneGrid_s grid{*this};
    ClipperLib::Clipper clipper;
    ClipperLib::Paths result;
    const ClipperLib::Paths first = grid.To(a), second = grid.To(b);
    clipper.AddPaths(first, ClipperLib::ptSubject, true);
    clipper.AddPaths(second, ClipperLib::ptClip, true);
    clipper.Execute(operation == Unite      ? ClipperLib::ctUnion
                    : operation == Subtract ? ClipperLib::ctDifference
                                            : ClipperLib::ctIntersection,
                    result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);

    // Corners that stay come back as they were given, not rounded and pressed into the plane.
    using Corner_t = std::pair<std::pair<ClipperLib::cInt, ClipperLib::cInt>, const Vector_c*>;
    std::vector<Corner_t> given;
    for (const auto& [paths, area] : {std::pair(&first, &a), std::pair(&second, &b)})
        for (size_t l = 0; l < paths->size() && !result.empty(); ++l)
            for (size_t i = 0; i < (*paths)[l].size(); ++i) given.push_back({{(*paths)[l][i].X, (*paths)[l][i].Y}, &(*area)[l][i]});
    // Stable, so of several corners at one grid place the first one given wins, and those of `a`
    // come before those of `b`.
    std::ranges::stable_sort(given, {}, &Corner_t::first);
    Area_t area = grid.From(result);
    for (size_t l = 0; l < result.size(); ++l)
        for (size_t i = 0; i < result[l].size(); ++i) {
            const std::pair place(result[l][i].X, result[l][i].Y);
            const auto found = std::ranges::lower_bound(given, place, {}, &Corner_t::first);
            if (found != given.end() && found->first == place) area[l][i] = *found->second;
        }
    return area;
}

Area_t PlaneAreas_c::Union(std::span<const Area_t> areas) const {
    const PlaneGrid_s grid{*this};
    ClipperLib::Clipper clipper;
    ClipperLib::Paths result;
    // All go in as subjects: where they overlap the winding is 2 or more, which non-zero filling
    // counts once.
    for (const Area_t& area : areas) clipper.AddPaths(grid.To(area), ClipperLib::ptSubject, true);
    clipper.Execute(ClipperLib::ctUnion, result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
    return grid.From(result);
}

std::vector<std::vector<Vector_c>> PlaneAreas_c::Inside(const std::vector<Vector_c>& line, const Area_t& area) const {
    const PlaneGrid_s grid{*this};
    ClipperLib::Clipper clipper;
    ClipperLib::PolyTree tree;
    // Clipper takes open paths as subject only, and hands their pieces back only through a
    // PolyTree.
    clipper.AddPath(grid.To(line), ClipperLib::ptSubject, false);
    clipper.AddPaths(grid.To(area), ClipperLib::ptClip, true);
    clipper.Execute(ClipperLib::ctIntersection, tree, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
    ClipperLib::Paths open;
    ClipperLib::OpenPathsFromPolyTree(tree, open);
    return grid.From(open);
}

Area_t AreaOf(const Mesh_s& mesh, const Polygon_s& polygon) {
    Area_t area;
    for (const auto& loop : polygon.loops) {
        area.emplace_back();
        for (const int v : loop) area.back().push_back(mesh.points[size_t(v)]);
    }
    return area;
}

Area_t AreaOf(const MeshSection_s& section) {
    Area_t area;
    for (const auto& loop : section.loops) area.push_back(loop.points);
    return area;
}

// Holes run clockwise and count negative: a square of 10 by 10 with a hole of 2 by 2 gives 100 - 4
// = 96.
double AreaSize(const Area_t& area, const Vector_c& normal) {
    double sum = 0;
    for (const auto& loop : area) sum += Dot(geometry::AreaVector(loop), normal);
    return sum;
}

}  // namespace solids
