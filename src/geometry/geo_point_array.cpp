/*
 * Treats lists of points as wholes: compares them in order, in cyclic order or in any order, moves
 * them into a local or canonical placement, and measures, searches and edits them. The placements
 * by three points share one helper that changes the array only when those points yield a matrix,
 * so a caller can try one triple after another. The congruence test runs copies through the
 * canonical placement, and the corner search builds on the 2D extents and the nearest-point
 * search. Nothing is remembered between calls.
 */
#include "geometry/geo_point_array.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/geo_distance.h"

using geometry::Distance;

namespace {

// The square of 0.01, held against squared distances so that no root has to be taken.
constexpr double sameSquared = 0.0001;

Vector_c* pointsOf(geoPointArray_t& array) { return array.IsEmpty() ? nullptr : &array[0]; }

// Points in the order of x, so that a partner is looked for among the few with nearly the same x.
class Partners_c {
public:
    explicit Partners_c(const geoPointArray_t& array) : points(array.begin(), array.end()) { std::ranges::sort(points, {}, &Vector_c::x); }
    bool Have(const Vector_c& point, double tolerance) const {
        // Points nearer than the tolerance differ in x by less than that too, so for x = 5 and a
        // tolerance of 0.1 the scan runs from 4.9 and stops past 5.1.
        for (auto p = std::ranges::lower_bound(points, point.x - tolerance, {}, &Vector_c::x); p != points.end(); ++p) {
            if (p->x > point.x + tolerance) break;
            if (Distance(*p, point) < tolerance) return true;
        }
        return false;
    }

private:
    std::vector<Vector_c> points;
};

// The matrix is complete before a point moves, so origin, x and y may be elements of the array. On
// false the array is as it was.
bool transform(geoPointArray_t& array, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    geoMatrix4x3_t toLocal;
    if (!geo_inverse_matrix_from_three_points(origin, x, y, toLocal)) return false;
    geo_transform_points_by_matrix(array.Count(), pointsOf(array), toLocal);
    return true;
}

}  // namespace

bool geo_point_array_contains(const Vector_c& point, const geoPointArray_t& array, double tolerance) {
    return std::ranges::any_of(array, [&](const Vector_c& q) { return Distance(q, point) < tolerance; });
}

bool geo_point_arrays_match(const geoPointArray_t& a, const geoPointArray_t& b, double tolerance) {
    if (a.Count() != b.Count()) return false;
    const Partners_c inA(a), inB(b);
    // Both directions are needed, since several points may share one partner: {p, p} finds
    // partners in {p, q}, but q finds none in {p, p}.
    return std::ranges::all_of(a, [&](const Vector_c& p) { return inB.Have(p, tolerance); }) &&
           std::ranges::all_of(b, [&](const Vector_c& p) { return inA.Have(p, tolerance); });
}

// Here order counts: the first list is matched with the first, the second with the second, and
// lists of different length never match.
bool geo_point_array_lists_match(const toolArray_c<geoPointArray_t>& a, const toolArray_c<geoPointArray_t>& b, double tolerance) {
    return std::ranges::equal(a, b, [&](const auto& p, const auto& q) { return geo_point_arrays_match(p, q, tolerance); });
}

bool geo_points_differ(int n, const Vector_c* a, const Vector_c* b) {
    for (int i = 0; i < n; ++i)
        if (geo_distance_squared_3d(a[i], b[i]) > sameSquared) return true;
    return false;
}

bool geo_points_differ_cyclic(int n, const Vector_c* a, const Vector_c* b) {
    int shift = 0;
    while (shift < n && geo_distance_squared_3d(a[0], b[shift]) > sameSquared) ++shift;
    // No point of b lies at a[0]. With n = 0 the search ends here as well, before the remainder by
    // n is formed.
    if (shift >= n) return true;
    // For a = {A, B, C} and b = {C, A, B} the shift is 1, and b is read as b[1], b[2], b[0].
    for (int i = 0; i < n; ++i)
        if (geo_distance_squared_3d(a[i], b[(i + shift) % n]) > sameSquared) return true;
    return false;
}

// Points are compared pairwise after placement, so both arrays must list the shape from the same
// vertex and in the same sense. The work is done on copies; the arguments stay unchanged.
bool geo_point_arrays_congruent(const geoPointArray_t& a, const geoPointArray_t& b, double tolerance) {
    if (a.Count() != b.Count()) return false;
    geoPointArray_t first = a, second = b;
    geo_point_array_to_canonical(first);
    geo_point_array_to_canonical(second);
    return std::ranges::equal(first, second, [&](const Vector_c& p, const Vector_c& q) { return Distance(p, q) <= tolerance; });
}

bool geo_point_array_to_canonical(geoPointArray_t& array) {
    if (array.IsEmpty()) return false;
    const Vector_c origin = array[0];
    if (array.Count() == 1) return geo_point_array_move_to_origin(origin, array);
    const Vector_c x = array[1];
    // The first two points fix the origin and the x axis; the first further point that gives a
    // matrix fixes the plane. If none does, the line system is tried, and at last a mere shift.
    for (int k = 2; k < array.Count(); ++k)
        if (transform(array, origin, x, array[k])) return true;
    return geo_point_array_to_line_system(origin, x, array) || geo_point_array_move_to_origin(origin, array);
}

bool geo_point_array_to_system(const Vector_c& origin, const Vector_c& x, const Vector_c& y, geoPointArray_t& array) {
    return transform(array, origin, x, y);
}

bool geo_point_array_to_line_system(const Vector_c& p0, const Vector_c& p1, geoPointArray_t& array) {
    // The third point is set above p0; where that yields no matrix, as on a vertical line, one
    // beside it along x is tried.
    return transform(array, p0, p1, p0 + Vector_c{0, 0, 1}) || transform(array, p0, p1, p0 + Vector_c{1, 0, 0});
}

bool geo_point_array_move_to_origin(const Vector_c& origin, geoPointArray_t& array) {
    const Vector_c by = origin;  // may be a point of the array
    for (Vector_c& p : array) p -= by;
    return !array.IsEmpty();
}

bool geo_extents_2d(int n, const Vector_c* points, geometry::Extrema_c& box) {
    if (n < 1 || !points) return false;
    // Collected apart from the caller's box, whose z values must survive and whose old x and y
    // must not widen the result.
    geometry::Extrema_c found;
    for (int i = 0; i < n; ++i) found.Add(points[i]);
    box.min.x = found.min.x;
    box.min.y = found.min.y;
    box.max.x = found.max.x;
    box.max.y = found.max.y;
    return true;
}

geometry::Extrema_c geo_point_vector_extents(const std::vector<Vector_c>& points) {
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(p);
    return box;
}

bool geo_point_array_corners(const geoPointArray_t& array, double margin, Vector_c& lowerLeft, Vector_c& lowerRight, Vector_c& upperRight,
                             Vector_c& upperLeft) {
    if (array.IsEmpty()) return false;
    const auto [min, max] = geo_point_vector_extents({array.begin(), array.end()});
    // The margin widens the box in x and y only; the heights stay those of the points.
    lowerLeft = {min.x - margin, min.y - margin, min.z};
    upperRight = {max.x + margin, max.y + margin, max.z};
    lowerRight = {upperRight.x, lowerLeft.y, min.z};
    upperLeft = {lowerLeft.x, upperRight.y, max.z};
    return true;
}

bool geo_nearest_point_index_2d(int n, const Vector_c* points, const Vector_c& point, int& index) {
    index = 0;
    double best = n > 0 ? geo_distance_2d(points[0], point) : 0;
    // The lead of 0.01 makes the earlier of two nearly equal points win: with distances 5, 4.995
    // and 4.98 the index goes from 0 straight to 2.
    for (int i = 1; i < n; ++i)
        if (const double distance = geo_distance_2d(points[i], point); distance < best - 0.01) {
            best = distance;
            index = i;
        }
    return n > 0;
}

bool geo_corner_point_indices(int n, const Vector_c* points, int* indices, int k) {
    geometry::Extrema_c box;
    if (!geo_extents_2d(n, points, box)) return false;
    const auto& [min, max] = box;
    const Vector_c corners[] = {{max.x, max.y, 0}, {min.x, min.y, 0}, {min.x, max.y, 0}, {max.x, min.y, 0}};
    // At most four indices are written, however large k is; one point may be the nearest to
    // several corners.
    for (int i = 0; i < std::min(k, 4); ++i) geo_nearest_point_index_2d(n, points, corners[i], indices[i]);
    return true;
}

void geo_sort_points_by_distance(Vector_c* points, int n, const Vector_c& from) {
    // The reference may itself be one of the points being sorted, and would change its value
    // during the sort.
    const Vector_c reference = from;
    if (n > 1)
        std::sort(points, points + n, [&](const Vector_c& a, const Vector_c& b) {
            return geo_distance_squared_3d(a, reference) > geo_distance_squared_3d(b, reference);
        });
}

int geo_remove_point(int index, int& n, Vector_c* points) {
    if (index < 0) index += n;
    // The old count marks the end of the range to copy, and n drops by one in the same step. With
    // n = 4 and index -1 the range is empty and only the count changes. An index out of range
    // leaves both alone.
    if (index >= 0 && index < n) std::copy(points + index + 1, points + n--, points + index);
    return n;
}

int geo_point_array_add_many(int n, const Vector_c* added, std::vector<Vector_c>& points) {
    const std::vector<Vector_c> copy(added, added + std::max(n, 0));  // they may be points of the list itself
    points.insert(points.end(), copy.begin(), copy.end());
    return static_cast<int>(points.size());
}

bool geo_point_array_remove(std::vector<Vector_c>& points, int index) {
    if (index < 0 || index >= static_cast<int>(points.size())) return false;
    points.erase(points.begin() + index);
    return true;
}

int geo_point_array_compare(int n1, const Vector_c* a, int n2, const Vector_c* b, double tolerance) {
    if (n1 != n2) return n1 - n2;
    // With equal counts a null list ranks before one that is not null, and two null lists are
    // equal.
    if (!a || !b) return (a != nullptr) - (b != nullptr);
    for (int i = 0; i < n1; ++i)
        for (const double difference : {a[i].x - b[i].x, a[i].y - b[i].y, a[i].z - b[i].z})
            if (std::abs(difference) > tolerance) return difference > 0 ? 1 : -1;
    return 0;
}

void geo_point_array_extreme(Vector_c& out, int mode, int n, const Vector_c* points) {
    geometry::Extrema_c box;
    Vector_c sum;
    for (int i = 0; points && i < n; ++i) {
        box.Add(points[i]);
        sum += points[i];
    }
    const bool any = !box.IsEmpty();
    // Written only after the points have been read, so out may be one of them. An unknown mode
    // gives zero.
    out = !any                       ? Vector_c{}
          : mode == geoPointsMinimum ? box.min
          : mode == geoPointsMaximum ? box.max
          : mode == geoPointsAverage ? sum / n
                                     : Vector_c{};
}

bool geo_point_array_any_within(const Vector_c& point, int n, const Vector_c* points, double distance) {
    // A point exactly at the distance counts, and a negative n is treated as an empty list.
    return std::any_of(points, points + std::max(n, 0),
                       [&](const Vector_c& p) { return geo_distance_squared_3d(p, point) <= distance * distance; });
}
