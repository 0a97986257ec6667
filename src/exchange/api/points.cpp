/*
 * Constructs points from lines and planes, and sets the work plane from points or from codes of
 * quarter turns. The constructions first refuse input that is too short or nearly parallel,
 * because each divides by a length or a difference. Both setters end in the same call with an
 * origin and two points, while qz_plane_at builds a system and leaves the current one as it is.
 */
#include "exchange/api/points.h"

#include "geometry/geo_transformation.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length;

int qz_point_extension(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance) {
    const double length = Distance(a, b);
    // Written as a negated comparison, so that a length that is not a number is refused too.
    if (!(length >= 0.1)) return 0;
    out = b + (b - a) * (distance / length);
    return 1;
}

int qz_point_orthogonal(Vector_c& out, const Vector_c& a, const Vector_c& b, double distance) {
    // From (0, 0) to (10, 0) this gives (0, 10). The height of a stays, and an upright line is
    // refused.
    const Vector_c left{a.y - b.y, b.x - a.x, 0};
    if (!(Length(left) >= 0.0001)) return 0;
    out = a + left * (distance / Length(left));
    return 1;
}

int qz_line_line_intersection(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d, double& t) {
    // A horizontal normal leaves heights out of account, so out takes its height from a and b.
    // With a (0, 0), b (10, 0) and c, d at x = 4, t is 0.4; t may lie outside 0 to 1.
    const Vector_c normal = Cross(d - c, {0, 0, 1000});
    const double atA = Dot(normal, a - c), atB = Dot(normal, b - c);
    if (Distance(a, b) < 1 || Length(normal) < 1 || std::abs(atA - atB) < 1) return 0;
    t = atA / (atA - atB);
    out = a + (b - a) * t;
    return 1;
}

int qz_line_plane_intersection(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& p, const Vector_c& q, const Vector_c& r,
                               double& t) {
    const Vector_c normal = Cross(q - p, r - p);
    // Measured against the distances themselves, so the limit for nearly parallel lines doesn't
    // depend on the size of the triangle.
    const double atA = Dot(normal, a - p), atB = Dot(normal, b - p), across = std::abs(atA - atB);
    if (Dot(b - a, b - a) < 10 || Dot(normal, normal) < 10 || !(across >= 0.001 * (std::abs(atA) + std::abs(atB)) && across > 0)) return 0;
    t = atA / (atA - atB);
    out = a + (b - a) * t;
    return 1;
}

int qz_set_plane(const Vector_c& origin, const Vector_c& x, const Vector_c& inPlane) {
    return geo_set_transformation_by_three_points(origin, x, inPlane);
}

int qz_set_plane_by_axes(const Vector_c& origin, int a, int b, int c) {
    constexpr Vector_c x[] = {{1000, 0, 0}, {0, 1000, 0}, {-1000, 0, 0}, {0, -1000, 0}};
    constexpr Vector_c down[] = {{0, 0, -1000}, {-1000, 0, 0}, {0, 0, 1000}}, turned[] = {{0, 0, -1000}, {0, -1000, 0}, {0, 0, 1000}};
    const auto isTurn = [](int code) { return code >= 2 && code <= 4; };
    // Code 2 is one quarter: x then points along the old y, and y along the old -x.
    const int quarter = isTurn(a) ? a - 1 : 0;
    Vector_c toX = x[quarter], toY = x[(quarter + 1) % 4];
    if (isTurn(b)) {
        toX = down[b - 2];
        toY = x[1];
    }
    if (isTurn(c)) {
        toX = x[0];
        toY = turned[c - 2];
    }
    return qz_set_plane(origin, origin + toX, origin + toY);
}

geoTransformation_t qz_plane_at(const Vector_c& origin) {
    return geometry::CoordinateSystem(geometry::ToGlobal(origin), geometry::DirectionToGlobal({1, 0, 0}),
                                      geometry::DirectionToGlobal({0, 1, 0}));
}
