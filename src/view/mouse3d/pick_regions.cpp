/*
 * Turns the pointer or a dragged rectangle into the planes that bound the kit's search, and
 * computes where a ray meets the segments and triangles found there. The normals of the planes
 * point inwards, so glDistanceFromPlane() is positive towards the inside. Tolerances start as
 * pixels and become millimetres or degrees through the window's camera; on the way the world's
 * pick tolerance is set, which the picker reads afterwards.
 */
#include "view/mouse3d/pick_regions.h"

#include <algorithm>
#include <numbers>

#include "base/options/opt_options.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_startup.h"
#include "view/scene/scene_tables.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

std::optional<glRay_t> glGetPointerRay(const GlWindowRow& window) {
    const auto pointer = glInteractorGetState(window);
    glRay_t ray;
    if (!pointer || pointer->GlWindow != window.GlWindow || !glInteractorGetPointerPoint(window, ray.origin, ray.direction)) return {};
    return ray;
}

// Made at the first pick and then kept by the world, so the reference lasts no longer than the
// world's Picking.
const glKitPicker_c& glGetKitPicker() {
    GlWorldRow& world = *glGetCurrentWorld();
    if (!world.Picking) world.Picking = std::make_shared<glKitPicker_c>(world.GlWorld);
    return *static_cast<const glKitPicker_c*>(world.Picking.get());
}

// ---- Volumes

double GetRenderedPixelToleranceScale() {
    // Read once per run: a later change of the option has no effect.
    static const double scale = optOptions_c::Get().GetDouble("QZ_RENDERED_PIXEL_TOLERANCE_SCALE");
    return scale;
}

// The world gets the tolerance without the rendering scale, the caller with it: 8 pixels at a
// camera scale of 2.5 set 20, and with a rendering scale of 2 return 40.
double glComputeOrthoPickTolerance(const GlWindowRow& window) {
    const double tolerance = GetPixelTolerance() * glGetCamera(window).value_or(glCamera_t()).scale;
    glSetWorldPickTolerance(tolerance);
    return tolerance * GetRenderedPixelToleranceScale();
}

double glComputePerspectivePickAngle(const GlWindowRow& window) {
    // The share of the field of view that the pixels take up: 10 of 1200 pixels at 60 degrees give
    // 0.5. The 1 prevents a division by zero in a window without size.
    return GetPixelTolerance() * glGetCamera(window).value_or(glCamera_t()).fieldOfView / std::max({window.Width, window.Height, 1});
}

glPickRegion_t glBuildOrthoPickBox(const glRay_t& ray, const Vector_c& up, double halfWidth) {
    const Vector_c right = Normalised(Cross(ray.direction, up)), above = Cross(right, ray.direction);
    glPickRegion_t region;
    for (const Vector_c& side : {-right, right, above, -above}) region.push_back(glPlaneThrough(ray.origin + side * halfWidth, -side));
    return region;
}

// A pyramid with its tip at the ray's origin, cut by a box. Tilting an inward normal towards the
// ray by the angle lets a point lie depth * tan(angle) to the side: at 1 degree and depth 1000
// about 17.5, unless mostHalfWidth is less. The loop runs over a copy because push_back may move
// the planes it reads.
glPickRegion_t glBuildPerspectivePickBox(const glRay_t& ray, const Vector_c& up, double degrees, double mostHalfWidth) {
    const double angle = degrees * std::numbers::pi / 180;
    glPickRegion_t region = glBuildOrthoPickBox(ray, up, mostHalfWidth);
    for (const DxPlane_s& side : glPickRegion_t(region))
        region.push_back(glPlaneThrough(ray.origin, ray.direction * std::sin(angle) + Vector_c{side.a, side.b, side.c} * std::cos(angle)));
    return region;
}

glPickRegion_t glBuildPointPickRegion(const GlWindowRow& window, const glRay_t& ray, double mostHalfWidth) {
    const auto camera = glGetCamera(window);
    if (!camera) return {};
    // Needed in perspective too, although the width goes unused there: the call sets the world's
    // pick tolerance.
    const double halfWidth = glComputeOrthoPickTolerance(window);
    return camera->projection == GL_ORTHOGONAL
               ? glBuildOrthoPickBox(ray, camera->up, halfWidth)
               : glBuildPerspectivePickBox(ray, camera->up, glComputePerspectivePickAngle(window), mostHalfWidth);
}

glPickRegion_t glBuildAreaPickRegion(const GlWindowRow& window, double x1, double y1, double x2, double y2) {
    if (x1 == x2 || y1 == y2) return {};
    const auto [left, right] = std::minmax(x1, x2);
    const auto [top, bottom] = std::minmax(y1, y2);
    // The order makes the cross products below point inwards; anticlockwise corners would turn the
    // volume inside out.
    const double corners[4][2] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}};  // clockwise
    glRay_t rays[4];
    for (int i = 0; i < 4; ++i)
        if (!glWindowPointToModelLine(window, corners[i][0], corners[i][1], rays[i].origin, rays[i].direction)) return {};
    glPickRegion_t region;
    for (int i = 0; i < 4; ++i) {
        const glRay_t &ray = rays[i], &next = rays[(i + 1) % 4];
        const Vector_c along = (next.origin - ray.origin) + (next.direction - ray.direction);  // one of the two is null
        region.push_back(glPlaneThrough(ray.origin, Normalised(Cross(ray.direction, along))));
    }
    return region;
}

// ---- Meeting

std::optional<glApproach_t> glApproachSegment(const glRay_t& ray, const Vector_c& a, const Vector_c& b) {
    const Vector_c along = b - a;
    if (Length(along) < 1e-9) return {};
    const Vector_c across = along - ray.direction * Dot(along, ray.direction);  // the segment as it is seen
    const bool isParallel = Length(across) < 1e-6 * Length(along);
    // Seen along the ray, a parallel segment is a point, so its end with the lesser depth is
    // taken. Otherwise, for a ray from 0 along z, a = (-10, 3, 50) and b = (30, 3, 90) give at =
    // 400 / 1600 = 0.25, the point (0, 3, 60), distance 3 and depth 60.
    const double at =
        isParallel ? (Dot(along, ray.direction) < 0) : std::clamp(Dot(ray.origin - a, across) / Dot(across, across), 0.0, 1.0);
    const Vector_c point = a + along * at;
    const double depth = Dot(point - ray.origin, ray.direction);
    return glApproach_t{point, Distance(point, ray.At(depth)), depth, {}};
}

std::optional<glApproach_t> glIntersectTriangle(const glRay_t& ray, const Vector_c (&corners)[3], bool isLoose) {
    const Vector_c first = corners[1] - corners[0], second = corners[2] - corners[0], normal = Cross(first, second);
    const double facing = Dot(normal, ray.direction);
    // Also drops triangles without area: their normal is null, and 0 <= 0 holds.
    if (std::abs(facing) <= 1e-9 * Length(normal)) return {};
    const Vector_c from = corners[0] - ray.origin, turned = Cross(ray.direction, from);
    const double u = Dot(second, turned) / -facing, v = Dot(first, turned) / facing;
    constexpr double seam = 1e-9;  // a ray through the edge between two triangles meets both
    if (isLoose ? std::abs(u) > 15 || std::abs(v) > 15 : u < -seam || v < -seam || u + v > 1 + seam) return {};
    glApproach_t met{{}, 0, Dot(from, normal) / facing, Normalised(normal)};
    met.point = ray.At(met.depth);
    // Only after the point has been computed, which thus stays on the triangle's plane while the
    // depth moves to the farthest corner.
    if (isLoose)
        met.depth = std::max({Distance(corners[0], ray.origin), Distance(corners[1], ray.origin), Distance(corners[2], ray.origin)});
    return met;
}

bool glIsBehindRayOrigin(const glRay_t& ray, const Vector_c& point) {
    return Dot(Normalised(point - ray.origin), ray.direction) < std::cos(3.0);
}
