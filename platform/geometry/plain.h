#pragma once

// The plain geometry data that all libraries and the system share. Functions on it: "geometry/vector_math.h" for the few that
// everybody needs, the system's geometry library for the rest.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <vector>

struct Vector_c {  // a point or a direction. Nothing else may stand in it: n points are 3n doubles
    double x = 0, y = 0, z = 0;

    Vector_c GetNormal() const {  // the direction, of length 1; what is not longer than 0.01 stays as it is
        const double length = std::sqrt(x * x + y * y + z * z);
        return length > 0.01 ? Vector_c{x / length, y / length, z / length} : *this;
    }
    friend bool operator==(const Vector_c&, const Vector_c&) = default;
};

struct geoMatrix4x3_t {  // applied as r * p + t
    double r[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    Vector_c t;
    friend bool operator==(const geoMatrix4x3_t&, const geoMatrix4x3_t&) = default;
};

struct geoTransformation_t {  // a coordinate system: both directions, kept together
    geoMatrix4x3_t toGlobal, toLocal;
    uint32_t stamp = 0, reserved = 0;
};

namespace geometry {

struct Extrema_c {  // an axis-parallel box; as made it holds nothing and takes the first point whole
    static constexpr double big = std::numeric_limits<double>::max();
    Vector_c min{big, big, big}, max{-big, -big, -big};

    bool IsEmpty() const { return min.x > max.x || min.y > max.y || min.z > max.z; }
    void Add(const Vector_c& p) {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    void Add(const Extrema_c& other) {
        if (other.IsEmpty()) return;
        Add(other.min);
        Add(other.max);
    }
    void Grow(double margin) {
        if (IsEmpty()) return;
        min = {min.x - margin, min.y - margin, min.z - margin};
        max = {max.x + margin, max.y + margin, max.z + margin};
    }
    bool Contains(const Vector_c& p) const {
        return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y && p.z >= min.z && p.z <= max.z;
    }
    bool Overlaps(const Extrema_c& o) const {  // touching counts
        return min.x <= o.max.x && max.x >= o.min.x && min.y <= o.max.y && max.y >= o.min.y && min.z <= o.max.z && max.z >= o.min.z;
    }
};

struct PolymeshData_s {  // faces -> loops (the first is the outer one) -> indices of vertices
    std::vector<Vector_c> vertices;
    std::vector<std::vector<std::vector<int>>> faces;
};

}  // namespace geometry

class trGlobalTranformationsCallback_i {  // the application's one current coordinate system, asked by every library
public:
    virtual ~trGlobalTranformationsCallback_i() = default;
    virtual geoTransformation_t* GetCurrentTransformation(geoTransformation_t*) = 0;  // fills and returns the argument
    virtual void SetCurrentTransformation(const geoTransformation_t&) = 0;            // the application then tells its listeners
    virtual geoTransformation_t* GetScalingTransformation(geoTransformation_t*) = 0;
    virtual void SetScalingTransformation(const geoTransformation_t&) = 0;
    virtual uint32_t NextTransformationStamp() = 0;
};
