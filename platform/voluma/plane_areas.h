#pragma once

// Areas in a plane: unions, differences, intersections. For the library's own sources.

#include <map>
#include <span>
#include <utility>
#include <vector>

#include "geometry/plain.h"
#include "voluma/mesh.h"

namespace solids {

using Area_t = std::vector<std::vector<Vector_c>>;  // loops; outlines counter-clockwise seen against the plane's normal, holes clockwise

class PlaneAreas_c {
public:
    enum Operation_e { Unite, Subtract, Common };
    // `reach`: no coordinate is larger
    PlaneAreas_c(const Vector_c& normal, double distance, double reach);
    Area_t Combine(const Area_t& a, const Area_t& b, Operation_e) const;
    Area_t Union(std::span<const Area_t>) const;
    // The pieces of an open line inside an area
    std::vector<std::vector<Vector_c>> Inside(const std::vector<Vector_c>& line, const Area_t&) const;

private:
    friend struct PlaneGrid_s;
    Vector_c origin, x, y;
    double scale;
};

Area_t AreaOf(const Mesh_s&, const Polygon_s&);
Area_t AreaOf(const MeshSection_s&);

// Of a mesh that many planes cut: which polygons each of them meets, and which corners of long loops it passes by.
class CutIndex_c {
public:
    explicit CutIndex_c(const Mesh_s&);
    const geoBoxIndex_c& Polygons() const { return polygons; }
    static constexpr size_t Stretch = 32;  // edges
    // Around each stretch of a loop; null: it is short
    const geometry::Extrema_c* StretchesOf(int polygon, size_t loop) const;

private:
    geoBoxIndex_c polygons;
    std::map<std::pair<int, size_t>, std::vector<geometry::Extrema_c>> longLoops;
};

// The section as far as it matters to an outline in its plane: around that, nothing is looked at. What is farther off than 0.7 mm may
// differ.
Area_t SectionAround(const std::vector<Vector_c>& outline, const Mesh_s&, const CutIndex_c&, const Vector_c& normal, double distance,
                     int side, double within);
double AreaSize(const Area_t&, const Vector_c& normal);

}  // namespace solids
