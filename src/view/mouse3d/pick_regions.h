#pragma once

// The geometry of picks: the volumes in which the kit looks, and where a ray meets what it has found. Global millimetres.

#include <optional>
#include <vector>

#include "geometry/vector_math.h"
#include "lumora/types.h"

struct GlWindowRow;
class glKitPicker_c;

struct glRay_t {
    Vector_c origin, direction;  // of length 1

    Vector_c At(double depth) const { return origin + direction * depth; }
};
std::optional<glRay_t> glGetPointerRay(const GlWindowRow&);  // none: the pointer isn't in this window

const glKitPicker_c& glGetKitPicker();  // of the current world, which must exist

// ---- Volumes; empty when there is none

using glPickRegion_t = std::vector<DxPlane_s>;

double GetRenderedPixelToleranceScale();
double glComputeOrthoPickTolerance(const GlWindowRow&);    // half the width of the volume; also sets the world's pick tolerance
double glComputePerspectivePickAngle(const GlWindowRow&);  // degrees

glPickRegion_t glBuildOrthoPickBox(const glRay_t&, const Vector_c& up, double halfWidth);
glPickRegion_t glBuildPerspectivePickBox(const glRay_t&, const Vector_c& up, double degrees, double mostHalfWidth);
glPickRegion_t glBuildPointPickRegion(const GlWindowRow&, const glRay_t&, double mostHalfWidth);       // either, as the window needs it
glPickRegion_t glBuildAreaPickRegion(const GlWindowRow&, double x1, double y1, double x2, double y2);  // behind a rectangle of pixels

inline double glDistanceFromPlane(const DxPlane_s& q, const Vector_c& p) { return q.a * p.x + q.b * p.y + q.c * p.z + q.d; }
inline DxPlane_s glPlaneThrough(const Vector_c& point, const Vector_c& n) { return {n.x, n.y, n.z, -geometry::Dot(n, point)}; }

// ---- Meeting

struct glApproach_t {
    Vector_c point;       // of the segment or triangle
    double distance = 0;  // from the ray
    double depth = 0;
    Vector_c normal;  // of a triangle
};
std::optional<glApproach_t> glApproachSegment(const glRay_t&, const Vector_c& a, const Vector_c& b);
// Loosely: the triangle counts many times its size, at the depth of its farthest corner. For bars, which are thinner than a pointer.
std::optional<glApproach_t> glIntersectTriangle(const glRay_t&, const Vector_c (&corners)[3], bool isLoose);
bool glIsBehindRayOrigin(const glRay_t&, const Vector_c& point);
