#pragma once

// The arithmetic of points and coordinate systems that platform libraries and the system share, so that nobody writes it again.

#include <cmath>

#include "geometry/plain.h"

inline Vector_c operator+(const Vector_c& a, const Vector_c& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vector_c operator-(const Vector_c& a, const Vector_c& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vector_c operator-(const Vector_c& a) { return {-a.x, -a.y, -a.z}; }
inline Vector_c operator*(const Vector_c& a, double f) { return {a.x * f, a.y * f, a.z * f}; }
inline Vector_c operator*(double f, const Vector_c& a) { return a * f; }
inline Vector_c operator/(const Vector_c& a, double f) { return {a.x / f, a.y / f, a.z / f}; }
inline Vector_c& operator+=(Vector_c& a, const Vector_c& b) { return a = a + b; }
inline Vector_c& operator-=(Vector_c& a, const Vector_c& b) { return a = a - b; }

namespace geometry {

inline double Dot(const Vector_c& a, const Vector_c& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vector_c Cross(const Vector_c& a, const Vector_c& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Vector_c& a) { return std::sqrt(Dot(a, a)); }
inline double Distance(const Vector_c& a, const Vector_c& b) { return Length(a - b); }
inline Vector_c Normalised(const Vector_c& a) {  // a null vector stays one
    const double length = Length(a);
    return length > 0 ? a / length : Vector_c{};
}

inline Vector_c TransformDirection(const geoMatrix4x3_t& m, const Vector_c& v) {
    return {m.r[0][0] * v.x + m.r[0][1] * v.y + m.r[0][2] * v.z, m.r[1][0] * v.x + m.r[1][1] * v.y + m.r[1][2] * v.z,
            m.r[2][0] * v.x + m.r[2][1] * v.y + m.r[2][2] * v.z};
}
inline Vector_c TransformPoint(const geoMatrix4x3_t& m, const Vector_c& p) { return TransformDirection(m, p) + m.t; }

// The system with this origin and these axes, which must be perpendicular unit vectors; z is their cross product.
inline geoTransformation_t CoordinateSystem(const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    const Vector_c z = Cross(x, y);
    geoTransformation_t s;
    s.toGlobal = {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, origin};
    s.toLocal = {{{x.x, x.y, x.z}, {y.x, y.y, y.z}, {z.x, z.y, z.z}}, {}};
    s.toLocal.t = -TransformDirection(s.toLocal, origin);
    return s;
}

}  // namespace geometry
