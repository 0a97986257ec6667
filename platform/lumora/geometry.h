#pragma once

// The geometry of objects as the kit keeps it: triangles and lines around a centre. For the kit's own sources only.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "lumora/layers.h"

namespace lumora {

using Box_t = geometry::Extrema_c;
using Normal_t = std::array<int8_t, 4>;  // parts of 127; the last one is free

struct Vertex_s {  // as the graphics processor takes it
    float x, y, z;
    Normal_t normal;
};

struct Line_s {
    enum Kind : int8_t { Plain, Edge, Crease };
    float a[3], b[3];
    Normal_t normal1, normal2;  // of the faces on both sides; the kind stands in the last part of the first
    Kind GetKind() const { return Kind(normal1[3]); }
};

struct Placement_s {  // of library objects
    geoMatrix4x3_t matrix;
    bool isIdentity = true;
    DxPoint_s operator()(DxPoint_s p) const { return isIdentity ? p : geometry::TransformPoint(matrix, p); }
};

struct Shape_s {  // relative to the centre of its box, so that floats suffice
    std::vector<Vertex_s> vertices;
    std::vector<uint32_t> triangles;  // three corners each
    std::vector<Line_s> lines;
    std::vector<float> uv;  // two for each vertex, or none
    // What stands for the faces where they are too thin to be seen: pairs of points, and twice the way to the farthest vertex.
    std::vector<std::array<float, 3>> sticks;
    double thickness = std::numeric_limits<double>::infinity();

    DxPoint_s Corner(size_t i) const {
        const Vertex_s& v = vertices[triangles[i]];
        return {v.x, v.y, v.z};
    }
    // For each edge of each triangle: does the surface bend or end there? Worked out when first asked for.
    const std::vector<uint8_t>& VisibleEdges() const;

private:
    mutable std::optional<std::vector<uint8_t>> visibleEdges;
};

struct Geometry_s {  // a shape in its place; as made it is none
    DxPoint_s centre;
    Box_t box;
    std::shared_ptr<const Shape_s> shape;  // one for all that look the same: a building repeats its beams

    explicit operator bool() const { return shape != nullptr; }
    DxPoint_s Point(const float p[3]) const { return centre + DxPoint_s{p[0], p[1], p[2]}; }
    DxPoint_s Corner(size_t i) const { return centre + shape->Corner(i); }
};

class Builder_c {  // collects the primitives of one object. Numbers that are none refuse the primitive
public:
    bool Triangle(const DxPoint_s p[3], const DxPoint_s n[3], const float* uv6 = nullptr);
    bool Line(Line_s::Kind, DxPoint_s a, DxPoint_s b, DxPoint_s n1 = {}, DxPoint_s n2 = {});
    bool Tube(const std::vector<DxPoint_s>& axis, double radius);  // round, with its axis as a line
    bool Stick(DxPoint_s a, DxPoint_s b, double radius);           // becomes a tube only if the object has nothing else
    bool Mesh(const DxMesh_s&);
    Geometry_s Finish(bool withSticks = false);  // none without any

private:
    struct Corner_s {
        DxPoint_s p;
        Normal_t n;
    };
    struct Way_s {
        DxPoint_s a, b;
        Normal_t n1, n2;
    };
    struct Stick_s {
        DxPoint_s a, b;
        double radius;
    };
    uint32_t corner(const Corner_s&);
    void addSticks(Shape_s&, DxPoint_s centre) const;
    std::vector<Stick_s> sticks;
    std::vector<Corner_s> corners;
    std::vector<uint32_t> triangles;
    std::vector<Way_s> ways;
    std::vector<float> uv;
    Box_t box;
};

bool IsUsable(DxPoint_s);  // numbers within 1e9 metres
Normal_t Packed(DxPoint_s normal);

struct Volume_s {  // convex: the inside of all planes
    std::vector<DxPlane_s> planes;

    bool Touches(const Box_t&) const;
    bool Encloses(const Box_t&) const;
    bool Clip(DxPoint_s& a, DxPoint_s& b) const;  // false when nothing of the line is inside
    bool Touches(const DxPoint_s triangle[3]) const;
    bool Holds(DxPoint_s) const;
    std::vector<DxPoint_s> Cut(const DxPoint_s triangle[3]) const;  // the polygon that is left of it
};

inline DxPoint_s CornerOf(const Box_t& b, int corner) {  // 0 to 7
    return {corner & 1 ? b.max.x : b.min.x, corner & 2 ? b.max.y : b.min.y, corner & 4 ? b.max.z : b.min.z};
}

inline double Side(const DxPlane_s& q, DxPoint_s p) { return q.a * p.x + q.b * p.y + q.c * p.z + q.d; }

std::vector<DxPoint_s> BentAxis(int count, const DxPoint_s* points, const double* bendRadii);  // with round bends

}  // namespace lumora
