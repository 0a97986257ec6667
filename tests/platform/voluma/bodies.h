/*
 * Makes test solids from a few numbers: a section becomes a beam along a path, cuts are hung on
 * the body, and Build turns it into a solid. To test a position, placed moves a body into a
 * system, builtIn builds it there and brings the solid back, and haveSameContours compares that
 * with the one built in place.
 */
#pragma once

// Sections, bodies and cuts for the tests of the solids, and a way to put them elsewhere.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "voluma/builder.h"
#include "voluma/queries.h"

namespace bodies {

using namespace solids;

constexpr double pi = std::numbers::pi;

inline Outline_s rectangle(double height, double width, double radius = 0) {
    const double y = height / 2, z = width / 2;
    const int chamfer = radius > 0 ? 2 : 0;
    return {{{{-y, -z, chamfer, radius}, {y, -z, chamfer, radius}, {y, z, chamfer, radius}, {-y, z, chamfer, radius}}}};
}

// The inner radius is less by the wall, which keeps the wall even round a corner: 10 outside with
// a wall of 4 gives 6 inside. With a radius no larger than the wall the inner corners are square.
inline Outline_s tube(double size, double wall, double radius) {
    return {{rectangle(size, size, radius).loops[0], rectangle(size - 2 * wall, size - 2 * wall, radius - wall).loops[0]}};
}

inline Body_s beam(const Outline_s& section, const Vector_c& a, const Vector_c& b, int accuracy = 0) {
    Body_s body;
    body.start = section;
    body.path = {{a}, {b}};
    body.accuracy = accuracy;
    // For a path along z this puts the section's first coordinate on x and its second on y: a 200
    // by 100 column reaches from -100 to 100 in x.
    if (a.x == b.x && a.y == b.y) body.up = {0, 1, 0};
    return body;
}

inline Solid_t box(const Vector_c& min, const Vector_c& max) {
    const double y = (min.y + max.y) / 2, z = (min.z + max.z) / 2;
    return Build(beam(rectangle(max.y - min.y, max.z - min.z), {min.x, y, z}, {max.x, y, z}));
}

// Here x and y are directions, while the cut takes three points. x cross y points to the side that
// goes: {0, 1, 0} and {0, 0, 1} remove what lies beyond the plane in +x.
inline Cut_s plane(Cut_s::Kind_e kind, const Vector_c& at, const Vector_c& x, const Vector_c& y) {
    Cut_s cut;
    cut.kind = kind;
    cut.p[0] = at;
    cut.p[1] = at + x;
    cut.p[2] = at + y;
    return cut;
}

inline Cut_s hole(const Vector_c& a, const Vector_c& b, double size, double slotX = 0) {
    Cut_s cut;
    cut.kind = Cut_s::Hole;
    cut.p[0] = a;
    cut.p[1] = b;
    // A slot gets longer along x. With an axis along x this point would lie on the axis and give
    // no direction.
    cut.p[2] = a + Vector_c{1, 0, 0};
    cut.size = size;
    cut.slotX = slotX;
    cut.source = 7;
    return cut;
}

inline Cut_s cutBy(const Solid_t& solid, Cut_s::Kind_e kind = Cut_s::Subtract) {
    Cut_s cut;
    cut.kind = kind;
    cut.body = solid;
    cut.source = 3;
    return cut;
}

inline Body_s with(Body_s body, const std::vector<Cut_s>& cuts) {
    body.cuts = cuts;
    return body;
}

inline double volume(const Solid_t& s) { return GetMass(s).volume; }

// Turned in plan and raised, by degrees.
inline geoTransformation_t turned(double plan, double slope = 0, const Vector_c& origin = {}) {
    const double a = plan * pi / 180, b = slope * pi / 180;
    return geometry::CoordinateSystem(origin, {std::cos(a) * std::cos(b), std::sin(a) * std::cos(b), std::sin(b)},
                                      {-std::sin(a), std::cos(a), 0});
}

inline Body_s placed(Body_s body, const geoTransformation_t& system) {
    for (PathPoint_s& point : body.path) point.p = geometry::TransformPoint(system.toGlobal, point.p);
    // A direction, so the origin of the system must not be added.
    body.up = geometry::TransformDirection(system.toGlobal, body.up);
    for (Cut_s& cut : body.cuts) {
        for (Vector_c& p : cut.p) p = geometry::TransformPoint(system.toGlobal, p);
        cut.body = Transform(cut.body.solid, system.toGlobal);
    }
    return body;
}

// Builds a body that stands in a system, with all its cuts, and brings the solid back.
inline Solid_t builtIn(const geoTransformation_t& system, const Body_s& there) {
    std::string error;
    const Solid_t solid = Build(there, &error);
    // EXPECT, as ASSERT can't be used in a function that returns a value; callers have to check
    // for null themselves.
    EXPECT_EQ(error, "");
    EXPECT_TRUE(solid && IsClosed(*solid));
    return Transform(solid, system.toLocal);
}

// Each contour of one solid is one of the other, corner by corner.
inline bool haveSameContours(const Solid_c& s, const Solid_c& t) {
    // A contour may start at any corner, so b is tried from each: ABCD matches CDAB at shift 2.
    // The direction must agree.
    const auto isTwin = [&](const Loop_s& a, const Loop_s& b) {
        const size_t n = a.vertices.size();
        for (size_t shift = 0; shift < n && b.vertices.size() == n; ++shift) {
            size_t i = 0;
            while (i < n && geometry::Distance(s.vertices[a.vertices[i]], t.vertices[b.vertices[(i + shift) % n]]) < 0.001) ++i;
            if (i == n) return true;
        }
        return false;
    };
    return s.faces.size() == t.faces.size() && s.loops.size() == t.loops.size() && std::ranges::all_of(s.loops, [&](const Loop_s& a) {
               return std::ranges::any_of(t.loops, [&](const Loop_s& b) { return isTwin(a, b); });
           });
}

}  // namespace bodies
