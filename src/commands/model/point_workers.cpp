/*
 * Turns picked points, and values typed in a point dialog, into construction points of the model
 * library. Most workers with a view go through inView, which converts the picks into the system of
 * that view and calls the library while that system is current. Typed distances and angles are
 * added up, so each one is measured on from the point before. A worker returns what the library
 * gave, summed where there are several calls, and 0 where a conversion or an intersection fails.
 */
#include "commands/model/point_workers.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <optional>
#include <vector>

#include "base/model_library.h"
#include "dialogs/views/point_dialogs.h"
#include "geometry/current_system.h"
#include "geometry/geo_circle.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_line_plane.h"
#include "geometry/geo_polygon.h"
#include "geometry/vector_math.h"
#include "view/world/world_coordinates.h"

namespace {

constexpr size_t mostValues = 100;

// The points go into the system of the view, which is the current one meanwhile.
template <size_t N, class Create_t>
int inView(int view, const Vector_c (&picked)[N], Create_t create) {
    // Opened before the conversion, because that switches the current system; the caller's one is
    // back when create has returned.
    const geometry::SystemScope system(geometry::Current());
    Vector_c points[N];
    // The conversion writes into the array it is given, so the constant picks are copied first.
    std::ranges::copy(picked, points);
    return wrld_points_to_view_coordinates(view, N, points) ? create(points) : 0;
}

std::vector<double> parse(const char* text, bool areLengths) {
    std::vector<double> values;
    models().ParseList(text, values, areLengths);
    // The min lets the list only shrink: 130 values become 100, while 3 stay 3. A plain resize to
    // 100 would fill up with zeros, and each zero would repeat a point.
    values.resize(std::min(values.size(), mostValues));
    return values;
}

std::vector<double> readDistances() {
    dia_point_input_dialog_t input;
    dia_get_point_input_values(diaPointDistances, input);
    return parse(input.dia_pi_distances, true);
}

// In degrees. The user gives angles, or lengths along the arc.
std::vector<double> readAngles(double radius) {
    dia_point_input_dialog_t input;
    dia_get_point_input_values(diaPointAngles, input);
    // For this dialog the field is a switch: not 0 means angles, 0 means lengths.
    // cmdDivideLinePoints reads a number of points from the same field.
    const bool areAngles = input.dia_pi_npoints;
    std::vector<double> values = parse(input.dia_pi_angles, false);  // its field has made millimetres of lengths
    // Arc length to degrees: with a radius of 1000 the circle is 6283.19 round, so a length of
    // 1570.8 becomes 90.
    if (!areAngles)
        for (double& value : values) value *= 360 / (radius * 2 * std::numbers::pi);
    return values;
}

// The start stays fixed while the angle grows: 30, 30 and 45 make points at 30, 60 and 105
// degrees, or at -30, -60 and -105 when clockwise. The radius, needed for lengths, is the distance
// from centre to start.
int createArcPoints(const Vector_c& centre, const Vector_c& start, bool isClockwise) {
    int made = 0;
    double sum = 0;  // each angle counts from the point before it
    for (const double angle : readAngles(geo_distance_3d(centre, start)))
        made += models().CreateArcPoints(centre, start, sum += isClockwise ? -angle : angle);
    return made;
}

// Each distance counts from the point before it.
template <class Create_t>
int createAlong(Create_t create) {
    int made = 0;
    double sum = 0;
    // Distances 100 and 200 call create with 100 and then 300.
    for (const double distance : readDistances()) made += create(sum += distance);
    return made;
}

}  // namespace

int cmdVertexPoint(const Vector_c& point) { return models().CreatePoint(point, 1); }

int cmdArcPoints(const Vector_c& centre, const Vector_c& start, int view) {
    return inView(view, {centre, start}, [](const Vector_c* p) { return createArcPoints(p[0], p[1], false); });
}

int cmdArcPointsByThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end, int view) {
    return inView(view, {start, between, end}, [](const Vector_c* p) {
        Vector_c centre;
        // Counting starts at the third pick and goes on in the sense in which the three were
        // picked, so the new points carry on the arc. Picks that give no arc make nothing.
        return geo_arc_from_three_points(centre, p[0], p[1], p[2]) ? createArcPoints(centre, p[2], geo_polygon_is_clockwise(3, p)) : 0;
    });
}

int cmdDivideLinePoints(const Vector_c& start, const Vector_c& end) {
    dia_point_input_dialog_t input;
    return dia_get_point_input_values(diaPointNumber, input) ? models().CreateDividingPoints(start, end, input.dia_pi_npoints) : 0;
}

int cmdExtensionPoints(const Vector_c& start, const Vector_c& end) {
    return createAlong([&](double distance) { return models().CreateExtensionPoint(start, end, distance); });
}

int cmdParallelPoints(const Vector_c& start, const Vector_c& end, int view) {
    return inView(view, {start, end}, [](const Vector_c* p) {
        return createAlong([&](double distance) { return models().CreateParallelPoints(p[0], p[1], distance); });
    });
}

int cmdProjectionPoint(const Vector_c& start, const Vector_c& end, const Vector_c& point) {
    return models().CreateProjectionPoint(start, end, point);
}

int cmdTangentPoint(const Vector_c& centre, const Vector_c& onCircle, const Vector_c& from, const Vector_c& side, int view) {
    return inView(view, {centre, onCircle, from, side},
                  [](const Vector_c* p) { return models().CreateTangentPoint(p[0], p[1], p[2], p[3]); });
}

int cmdScrewPoints(int bolts, int view) {
    const geometry::SystemScope system(geometry::Current());
    // There is no point to convert; the call is made for its switch to the system of the view, in
    // which the bolt points are then created.
    wrld_points_to_view_coordinates(view, 0, nullptr);
    return models().CreateBoltPoints(bolts);
}

// --- Intersections -------------------------------------------------------------------------------

int cmdLineLineIntersectionPoint(const Vector_c (&lines)[4], int view) {
    return inView(view, lines, [](const Vector_c* p) { return models().CreateLineIntersection(p[0], p[1], p[2], p[3]); });
}

int cmdCircleLineIntersectionPoints(const Vector_c (&points)[4], int view) {
    return inView(view, points, [](const Vector_c* p) { return models().CreateCircleIntersections(p[0], p[1], p[2], p[3]); });
}

int cmdPlaneLineIntersectionPoint(const Vector_c (&points)[5], int view) {
    // The first three points go on as one array that gives the plane; the last two are the line.
    return inView(view, points, [](const Vector_c* p) { return models().CreatePlaneIntersection(p, p[3], p[4]); });
}

int cmdPartLineIntersectionPoints(const Ids_t& parts, const Vector_c& start, const Vector_c& end, int view) {
    return inView(view, {start, end}, [&](const Vector_c* p) {
        int made = 0;
        for (const int part : parts) made += models().CreatePartIntersections(part, p[0], p[1]);
        return made;
    });
}

// Where the first axis passes the second one, in global coordinates: upright means that, whatever the work plane is.
static std::optional<Vector_c> passAxes(int first, int second) {
    // With z upright in this system, isUpright needs to compare only x and y. The scope ends with
    // the function, so intersectAxes goes on in the system it was called in.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> a = models().GetAxisPoints(first), b = models().GetAxisPoints(second);
    if (a.size() < 2 || b.size() < 2) return std::nullopt;
    const auto isUpright = [](const std::vector<Vector_c>& axis) {
        // Ends that differ by 4 in x and 9 in y still count as upright; a difference of 12 in
        // either does not.
        return std::abs(axis[1].x - axis[0].x) <= 10 && std::abs(axis[1].y - axis[0].y) <= 10;
    };
    Vector_c point;
    // The third corner lies 1000 above the end of the second axis, which makes the plane upright.
    // Axes that pass at different heights therefore still give a point, at the height of the first
    // one.
    if ((isUpright(a) && isUpright(b)) || !geo_line_intersect_triangle_plane(point, a[0], a[1], b[0], b[1], b[1] + Vector_c{0, 0, 1000}))
        return std::nullopt;
    return point;
}

static std::optional<Vector_c> intersectAxes(int first, int second, int view) {
    const std::optional<Vector_c> passed = passAxes(first, second);
    if (!passed) return std::nullopt;
    // The conversion to the view starts from the current system, so the global point has to become
    // local first.
    Vector_c point = geometry::ToLocal(*passed);
    if (!wrld_points_to_view_coordinates(view, 1, &point)) return std::nullopt;
    point.z = 0;
    constexpr double far = 1e11;
    // Nearly parallel axes meet very far away; such a point is dropped, and so is a NaN, which
    // fails both comparisons.
    return std::abs(point.x) < far && std::abs(point.y) < far ? std::optional(point) : std::nullopt;
}

int cmdAxisIntersectionPoint(int first, int second, int view) {
    // The scope is held here and not in intersectAxes, since the system of the view must still be
    // current when cmdVertexPoint creates the point.
    const geometry::SystemScope system(geometry::Current());
    const std::optional<Vector_c> point = intersectAxes(first, second, view);
    const int created = point ? cmdVertexPoint(*point) : 0;
    if (!created) std::printf("point_by_axis_intersection did not succeed \n");
    return created;
}
