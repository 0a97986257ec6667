// clang-format off: one operation a line
#include "fundora/pending_call.h"
#include "geometry/geo_circle.h"
#include "geometry/geo_circle_intersection.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_frame.h"
#include "geometry/geo_line_plane.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_plane_system.h"
#include "geometry/geo_point_array.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polygon_edit.h"
#include "geometry/geo_vertex_polygon.h"

// Passes its own name to pendingCall; the comma operator then drops the value of that expression
// and yields false. The parameters have no names because the body reads none of them, so once
// pendingCall returns, the vector and the double behind the pointer are as the caller left them. A
// program may hold only one definition of a non-inline function, so adding one elsewhere means
// taking this one out.
bool geo_line_intersect_triangle_plane(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&,
                                       double*) {
    return pendingCall("geo_line_intersect_triangle_plane"), false;
}
// The two vectors taken by non-const reference are not written. A caller that goes on after false
// works with whatever it had put there, so the return value has to be tested before either is
// used.
bool geo_plane_intersect_plane(Vector_c&, Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&,
                               const Vector_c&) {
    return pendingCall("geo_plane_intersect_plane"), false;
}
bool geo_plane_intersect_plane_in_local(Vector_c&, Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&,
                                        const Vector_c&, const Vector_c&) {
    return pendingCall("geo_plane_intersect_plane_in_local"), false;
}
// The array is neither read nor written, so its length plays no part here and even a null pointer
// goes through without being dereferenced.
bool geo_parallelogram_intersect_plane(Vector_c*, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&,
                                       const Vector_c&) {
    return pendingCall("geo_parallelogram_intersect_plane"), false;
}
// The bool passed by reference is a second answer beside the return value, and it is not set here.
// A caller that reads it after false must have initialized it, since reading an indeterminate bool
// is undefined behaviour.
bool geo_clip_segment_by_plane(Vector_c&, Vector_c&, const Vector_c&, const Vector_c&, bool&) {
    return pendingCall("geo_clip_segment_by_plane"), false;
}
bool geo_line_intersect_line_along_direction(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&,
                                             double*, double*) {
    return pendingCall("geo_line_intersect_line_along_direction"), false;
}
bool geo_line_intersect_line_in_plan(Vector_c&, const Vector_c*, const Vector_c*, double*, double*) {
    return pendingCall("geo_line_intersect_line_in_plan"), false;
}
bool geo_lines_meeting_point(const Vector_c*, const Vector_c*, Vector_c&, double*, double*) {
    return pendingCall("geo_lines_meeting_point"), false;
}
// A void function needs no comma expression, so the call stands alone. Nothing is stored here, and
// the three conversions below take no system as an argument and change no number, whatever three
// points were passed before them.
void geo_set_plane_system_by_three_points(const Vector_c&, const Vector_c&, const Vector_c&) {
    pendingCall("geo_set_plane_system_by_three_points");
}
void geo_points_to_plane_system(int, Vector_c*) { pendingCall("geo_points_to_plane_system"); }
void geo_coordinates_to_plane_system(int, double*, double*, double*) { pendingCall("geo_coordinates_to_plane_system"); }
// Neither this function nor its counterpart above touches the arrays, so a trip there and back
// keeps the numbers: x = 3, y = 4, z = 5 is still 3, 4, 5 after both calls.
void geo_coordinates_from_plane_system(int, double*, double*, double*) { pendingCall("geo_coordinates_from_plane_system"); }
bool geo_plane_basis_from_normal(const Vector_c&, Vector_c&, Vector_c&) { return pendingCall("geo_plane_basis_from_normal"), false; }
// 0.0 is also the true distance between two coincident points, so the number alone cannot tell a
// caller whether anything was measured.
double geo_distance_3d(const Vector_c&, const Vector_c&) { return pendingCall("geo_distance_3d"), 0.0; }
// The vertex polygon code builds on this value. With 0.0, the position test 0 <= t * t holds for
// any ordinary tolerance t, so matching two records depends on their attributes alone. In the
// removal of short edges 0 > 0.1 fails for each record after the first; one record is kept, 1 < 3
// holds, and the polygon is refused unchanged.
double geo_distance_squared_3d(const Vector_c&, const Vector_c&) { return pendingCall("geo_distance_squared_3d"), 0.0; }
double geo_distance_2d(const Vector_c&, const Vector_c&) { return pendingCall("geo_distance_2d"), 0.0; }
double geo_distance_squared_2d(const Vector_c&, const Vector_c&) { return pendingCall("geo_distance_squared_2d"), 0.0; }
// Both points keep their values. A sorting loop that relies on this exchange to make progress
// would meet the same pair in the same order again.
void geo_swap_points(Vector_c&, Vector_c&) { pendingCall("geo_swap_points"); }
bool geo_project_point_to_line(Vector_c*, const Vector_c&, const Vector_c&, const Vector_c&, double*) {
    return pendingCall("geo_project_point_to_line"), false;
}
bool geo_project_point_to_line_tol(Vector_c*, const Vector_c&, const Vector_c&, const Vector_c&, double*, double) {
    return pendingCall("geo_project_point_to_line_tol"), false;
}
double geo_distance_point_to_line(const Vector_c*, const Vector_c&) { return pendingCall("geo_distance_point_to_line"), 0.0; }
double geo_distance_squared_point_to_line(const Vector_c*, const Vector_c&) {
    return pendingCall("geo_distance_squared_point_to_line"), 0.0;
}
double geo_distance_point_to_line_tol(const Vector_c*, const Vector_c&, double) {
    return pendingCall("geo_distance_point_to_line_tol"), 0.0;
}
double geo_distance_point_to_line_2d(const Vector_c*, const Vector_c&) { return pendingCall("geo_distance_point_to_line_2d"), 0.0; }
double geo_distance_squared_point_to_line_2d(const Vector_c*, const Vector_c&) {
    return pendingCall("geo_distance_squared_point_to_line_2d"), 0.0;
}
double geo_distance_point_to_segment_2d(const Vector_c*, const Vector_c&) { return pendingCall("geo_distance_point_to_segment_2d"), 0.0; }
double geo_distance_squared_point_to_segment_2d(const Vector_c*, const Vector_c&, double) {
    return pendingCall("geo_distance_squared_point_to_segment_2d"), 0.0;
}
// The double behind the pointer is written neither for a near point nor for a far one, so it holds
// a distance only if the caller stored one there.
bool geo_point_within_line_radius(const Vector_c&, const Vector_c&, const Vector_c&, double, double*) {
    return pendingCall("geo_point_within_line_radius"), false;
}
bool geo_point_near_segment(const Vector_c&, const Vector_c&, const Vector_c&, double) {
    return pendingCall("geo_point_near_segment"), false;
}
// Four results travel together: the returned int, fixed at 0, and two doubles and an int by
// reference, which keep their former values. Code that switches on the returned int takes its
// branch for 0 whatever the points are.
int geo_point_segment_relation(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, double&, int&, double&) {
    return pendingCall("geo_point_segment_relation"), 0;
}
double geo_line_angle(const Vector_c*, const Vector_c*) { return pendingCall("geo_line_angle"), 0.0; }
// There is no return value to test, so the caller gets no sign from the signature that the vector
// is unchanged. One declared without initial values may still be indeterminate after the call,
// depending on its constructor.
void geo_direction_from_angle(double, Vector_c&) { pendingCall("geo_direction_from_angle"); }
double geo_cross_2d(const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("geo_cross_2d"), 0.0; }
double geo_cross_2d_negated(const Vector_c&, const Vector_c&, const Vector_c&) { return pendingCall("geo_cross_2d_negated"), 0.0; }
double geo_perp_dot(const Vector_c&, const Vector_c&) { return pendingCall("geo_perp_dot"), 0.0; }
bool geo_perpendicular_vector(const Vector_c&, Vector_c&) { return pendingCall("geo_perpendicular_vector"), false; }
// The answer does not depend on the vector: (5, 0, 0) and (0, 0, 5) both give 0. As 0 is a legal
// index, a caller that uses it to pick a coordinate goes on without noticing.
int geo_dominant_axis(const Vector_c&) { return pendingCall("geo_dominant_axis"), 0; }
// The first vector receives neither input nor a mixture of them. In a loop that gathers extremes,
// the starting value therefore survives to the end, for example a very large or very small number
// chosen to be replaced by the first point.
void geo_vector_max(Vector_c&, const Vector_c&, const Vector_c&) { pendingCall("geo_vector_max"); }
void geo_vector_min(Vector_c&, const Vector_c&, const Vector_c&) { pendingCall("geo_vector_min"); }
double geo_point_segment_distance(const Vector_c*, const Vector_c&) { return pendingCall("geo_point_segment_distance"), 0.0; }
double geo_segment_segment_min_distance(const Vector_c*, const Vector_c*) { return pendingCall("geo_segment_segment_min_distance"), 0.0; }
double geo_point_plane_distance(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_point_plane_distance"), 0.0;
}
// Besides the return value there are four pointers for results, and none is dereferenced. Null is
// harmless to this body, and a non-null target keeps its old content.
bool geo_segment_segment_distance(double*, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, double*, double*, int*,
                                  double*) {
    return pendingCall("geo_segment_segment_distance"), false;
}
// A signed result of 0.0 lies on neither side: tests for > 0 and for < 0 both fail, so a caller
// that distinguishes the two sides ends in its case for zero.
double geo_point_polygon_signed_distance(const Vector_c&, int, const Vector_c*, const Vector_c&) {
    return pendingCall("geo_point_polygon_signed_distance"), 0.0;
}
// The signed area of a vertex polygon is passed on from here. With 0.0, the orientation check
// computes 0.0 + 0.001 > 0, which holds, so it returns false and leaves the records in their
// order, whichever way they run.
double geo_polygon_signed_area_xy(int, const Vector_c*) { return pendingCall("geo_polygon_signed_area_xy"), 0.0; }
bool geo_extend_line_end(Vector_c&, const Vector_c&, const Vector_c&, double) { return pendingCall("geo_extend_line_end"), false; }
bool geo_offset_point_at_start(const Vector_c*, double, Vector_c&) { return pendingCall("geo_offset_point_at_start"), false; }
bool geo_offset_point_at_end(Vector_c&, const Vector_c&, const Vector_c&, double) { return pendingCall("geo_offset_point_at_end"), false; }
bool geo_offset_segment(const Vector_c*, double, Vector_c*) { return pendingCall("geo_offset_segment"), false; }
bool geo_offset_polyline_xy(int, const Vector_c*, double, Vector_c*) { return pendingCall("geo_offset_polyline_xy"), false; }
void geo_arc_points_xy(const Vector_c&, const Vector_c&, const Vector_c&, int, Vector_c*) { pendingCall("geo_arc_points_xy"); }
// The vector is neither cleared nor extended. If a caller reuses one vector for several corners,
// the points of an earlier corner are still in it after this call, and its size says nothing about
// the present one.
bool geo_corner_arc_points(const Vector_c&, const Vector_c&, const Vector_c&, double, double, double, std::vector<Vector_c>&) {
    return pendingCall("geo_corner_arc_points"), false;
}
// The vector and the separate count are both left alone, so they agree after the call exactly if
// they agreed before it. A definition that changes the number of points has to keep the two in
// step.
void geo_bend_profile_along_arc(std::vector<Vector_c>&, int&, double, double, int) { pendingCall("geo_bend_profile_along_arc"); }
bool geo_arc_from_three_points(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_arc_from_three_points"), false;
}
// All four vectors are taken by non-const reference, so the signature does not show which of them
// are inputs. None is altered here; callers must not pass temporaries, which cannot bind to such
// references.
bool geo_circle_centre_2d(Vector_c&, Vector_c&, Vector_c&, Vector_c&) { return pendingCall("geo_circle_centre_2d"), false; }
void geo_arc_centre_from_height_ratio(Vector_c&, const Vector_c&, const Vector_c&, double) {
    pendingCall("geo_arc_centre_from_height_ratio");
}
void geo_arc_centre_from_height_ratio_tol(Vector_c&, const Vector_c&, const Vector_c&, double, double) {
    pendingCall("geo_arc_centre_from_height_ratio_tol");
}
void geo_arc_centre_from_radius_2d(const Vector_c*, double, Vector_c&) { pendingCall("geo_arc_centre_from_radius_2d"); }
bool geo_arc_centre_from_radius(const Vector_c*, double, const Vector_c&, Vector_c&) {
    return pendingCall("geo_arc_centre_from_radius"), false;
}
bool geo_arc_centre_from_height(const Vector_c&, const Vector_c&, const Vector_c&, double, Vector_c&, double&) {
    return pendingCall("geo_arc_centre_from_height"), false;
}
double geo_arc_height_ratio(double, double) { return pendingCall("geo_arc_height_ratio"), 0.0; }
// Like the ratio above, this gives 0.0 for any arguments. A caller that divides by it gets
// infinity or NaN in IEEE arithmetic, not a trap, and may carry that a long way before it shows.
double geo_arc_radius_from_height_ratio(double, double) { return pendingCall("geo_arc_radius_from_height_ratio"), 0.0; }
double geo_arc_height_ratio_from_centre(const Vector_c&, const Vector_c&, const Vector_c&, bool) {
    return pendingCall("geo_arc_height_ratio_from_centre"), 0.0;
}
// Both results come back only through the references. If the caller uses the int as a loop bound,
// its initial value decides how often the loop runs.
void geo_arc_segment_count(double, double, int&, double&) { pendingCall("geo_arc_segment_count"); }
// With a count of 0, a loop over the pieces does not run at all, but dividing an angle by the
// count gives infinity or NaN, and an integer division by it is undefined behaviour.
int geo_arc_subdivision_count(const Vector_c&, const Vector_c&, double, double, int) { return pendingCall("geo_arc_subdivision_count"), 0; }
// The vector is returned by value, so an empty pair of braces supplies one. It is the same for
// every arc and does not depend on the end points, the centre or the flag.
Vector_c geo_arc_mid_point(const Vector_c&, const Vector_c&, const Vector_c&, bool) { return pendingCall("geo_arc_mid_point"), Vector_c{}; }
bool geo_arc_mid_point_from_centre(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_arc_mid_point_from_centre"), false;
}
void geo_arc_mid_point_from_radius(Vector_c&, const Vector_c&, const Vector_c&, double, bool) {
    pendingCall("geo_arc_mid_point_from_radius");
}
bool geo_project_point_to_circle(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_project_point_to_circle"), false;
}
bool geo_arc_end_directions(const Vector_c&, const Vector_c&, const Vector_c&, Vector_c&, Vector_c&) {
    return pendingCall("geo_arc_end_directions"), false;
}
// The count 0 and the untouched arrays fit together: a loop that runs while i is below the count
// reads no element. Code that reads element 0 without looking at the count sees what was there
// before.
int geo_circle_circle_intersection_2d(const Vector_c&, double, const Vector_c&, double, double*, double*) {
    return pendingCall("geo_circle_circle_intersection_2d"), 0;
}
int geo_circle_line_intersection_2d(const Vector_c&, double, const Vector_c&, const Vector_c&, double*, double*) {
    return pendingCall("geo_circle_line_intersection_2d"), 0;
}
int geo_circle_line_intersection_2d_tol(const Vector_c&, double, const Vector_c&, const Vector_c&, double*, double*, double) {
    return pendingCall("geo_circle_line_intersection_2d_tol"), 0;
}
void geo_circle_line_intersection_points(std::vector<Vector_c>&, const Vector_c&, double, const Vector_c*) {
    pendingCall("geo_circle_line_intersection_points");
}
// The result structure is not reset, so one that is used again for a second line still shows the
// hits of the first.
void geo_arc_line_intersection(double, double, bool, const Vector_c*, geoArcLineHits_t&) { pendingCall("geo_arc_line_intersection"); }
int geo_arc_sector_code(const Vector_c*, double, const Vector_c&) { return pendingCall("geo_arc_sector_code"), 0; }
int geo_point_side_of_ray(const Vector_c*, const Vector_c&) { return pendingCall("geo_point_side_of_ray"), 0; }
bool geo_point_within_segment_ball(const Vector_c*, const Vector_c&) { return pendingCall("geo_point_within_segment_ball"), false; }
bool geo_point_array_contains(const Vector_c&, const geoPointArray_t&, double) { return pendingCall("geo_point_array_contains"), false; }
// False comes back even when the same array is given twice with a generous tolerance, because
// neither the points nor the tolerance are looked at.
bool geo_point_arrays_match(const geoPointArray_t&, const geoPointArray_t&, double) { return pendingCall("geo_point_arrays_match"), false; }
bool geo_point_array_lists_match(const toolArray_c<geoPointArray_t>&, const toolArray_c<geoPointArray_t>&, double) {
    return pendingCall("geo_point_array_lists_match"), false;
}
// Here the fixed false answers a question put the other way round. A caller that redraws or
// recomputes when points differ does nothing, even for two sets that share no point.
bool geo_points_differ(int, const Vector_c*, const Vector_c*) { return pendingCall("geo_points_differ"), false; }
bool geo_points_differ_cyclic(int, const Vector_c*, const Vector_c*) { return pendingCall("geo_points_differ_cyclic"), false; }
bool geo_point_arrays_congruent(const geoPointArray_t&, const geoPointArray_t&, double) {
    return pendingCall("geo_point_arrays_congruent"), false;
}
bool geo_point_array_to_canonical(geoPointArray_t&) { return pendingCall("geo_point_array_to_canonical"), false; }
bool geo_point_array_to_system(const Vector_c&, const Vector_c&, const Vector_c&, geoPointArray_t&) {
    return pendingCall("geo_point_array_to_system"), false;
}
bool geo_point_array_to_line_system(const Vector_c&, const Vector_c&, geoPointArray_t&) {
    return pendingCall("geo_point_array_to_line_system"), false;
}
bool geo_point_array_move_to_origin(const Vector_c&, geoPointArray_t&) { return pendingCall("geo_point_array_move_to_origin"), false; }
// The extrema object keeps its earlier content. If the caller is collecting the extents of several
// point sets in one object, this set contributes nothing and the earlier ones are not lost.
bool geo_extents_2d(int, const Vector_c*, geometry::Extrema_c&) { return pendingCall("geo_extents_2d"), false; }
// Without a bool there is no way to report an empty vector: it and a full one both yield a default
// Extrema_c.
geometry::Extrema_c geo_point_vector_extents(const std::vector<Vector_c>&) {
    return pendingCall("geo_point_vector_extents"), geometry::Extrema_c{};
}
bool geo_point_array_corners(const geoPointArray_t&, double, Vector_c&, Vector_c&, Vector_c&, Vector_c&) {
    return pendingCall("geo_point_array_corners"), false;
}
// The index is set only by the caller. Using it after false can reach outside the array if it
// started as -1, a common way to mark that nothing was found.
bool geo_nearest_point_index_2d(int, const Vector_c*, const Vector_c&, int&) { return pendingCall("geo_nearest_point_index_2d"), false; }
bool geo_corner_point_indices(int, const Vector_c*, int*, int) { return pendingCall("geo_corner_point_indices"), false; }
void geo_sort_points_by_distance(Vector_c*, int, const Vector_c&) { pendingCall("geo_sort_points_by_distance"); }
// Neither the count nor the points change. A loop that calls this until the count has fallen to
// some number would not end.
int geo_remove_point(int, int&, Vector_c*) { return pendingCall("geo_remove_point"), 0; }
bool geo_polygon_plane(int, const Vector_c*, Vector_c&, double&) { return pendingCall("geo_polygon_plane"), false; }
bool geo_polygon_normal(int, const Vector_c*, Vector_c&) { return pendingCall("geo_polygon_normal"), false; }
bool geo_plane_from_three_points(const Vector_c&, const Vector_c&, const Vector_c&, Vector_c&, double&) {
    return pendingCall("geo_plane_from_three_points"), false;
}
bool geo_polygon_is_planar(int, const Vector_c*, double) { return pendingCall("geo_polygon_is_planar"), false; }
bool geo_polygon_is_planar_default(int, const Vector_c*) { return pendingCall("geo_polygon_is_planar_default"), false; }
// One bool has to carry both the answer and any failure, so false covers a counter-clockwise
// polygon and an unanswered question alike. The orientation function below keeps the two apart
// with a bool by reference.
bool geo_polygon_is_clockwise(int, const Vector_c*) { return pendingCall("geo_polygon_is_clockwise"), false; }
bool geo_triangle_is_clockwise(const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_triangle_is_clockwise"), false;
}
bool geo_polygon_orientation(const Vector_c*, int, bool&) { return pendingCall("geo_polygon_orientation"), false; }
bool geo_polygon_unit_normal(const Vector_c*, int, Vector_c&) { return pendingCall("geo_polygon_unit_normal"), false; }
geoNormalAndSize_t geo_polygon_normal_and_size(const std::vector<Vector_c>&) {
    return pendingCall("geo_polygon_normal_and_size"), geoNormalAndSize_t{};
}
bool geo_polygon_axes(int, const Vector_c*, Vector_c&, Vector_c&, Vector_c&) { return pendingCall("geo_polygon_axes"), false; }
bool geo_polygon_system_points(const Vector_c*, int, Vector_c&, Vector_c&, Vector_c&) {
    return pendingCall("geo_polygon_system_points"), false;
}
bool geo_polygon_make_counter_clockwise(int, Vector_c*) { return pendingCall("geo_polygon_make_counter_clockwise"), false; }
void geo_polygon_reverse(int, Vector_c*) { pendingCall("geo_polygon_reverse"); }
bool geo_vertex_turn_ok(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_vertex_turn_ok"), false;
}
// 0 is a legal vertex number too, so a caller that treats the result as an index looks at the
// first vertex, even when the polygon has none.
int geo_first_turn_against_normal(int, const Vector_c*, const Vector_c&) { return pendingCall("geo_first_turn_against_normal"), 0; }
void geo_polygon_drop_vertices_along_normal(int&, Vector_c*, const Vector_c&) { pendingCall("geo_polygon_drop_vertices_along_normal"); }
// The accumulator is not emptied. As the two functions below add nothing either, it passes through
// the whole sequence of clearing and adding with the values it had at the start: an area of 7 from
// an earlier use would still be 7.
void geo_accumulator_clear(geoAreaAccumulator_t&) { pendingCall("geo_accumulator_clear"); }
void geo_triangle_accumulate(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, geoAreaAccumulator_t&) {
    pendingCall("geo_triangle_accumulate");
}
bool geo_polygon_accumulate(int, const Vector_c*, geoAreaAccumulator_t&) { return pendingCall("geo_polygon_accumulate"), false; }
double geo_polygon_area(int, const Vector_c*) { return pendingCall("geo_polygon_area"), 0.0; }
bool geo_polygon_has_area(const Vector_c*, int, double&) { return pendingCall("geo_polygon_has_area"), false; }
void geo_polygon_centroid(Vector_c&, int, const Vector_c*) { pendingCall("geo_polygon_centroid"); }
// The holes come as an array of counts and a parallel array of pointers. Neither level is
// dereferenced, so the hole count need not match them in this body.
void geo_polygon_with_holes_centroid(Vector_c&, int, const Vector_c*, int, const int*, const Vector_c* const*) {
    pendingCall("geo_polygon_with_holes_centroid");
}
bool geo_points_mean(const Vector_c*, int, Vector_c&) { return pendingCall("geo_points_mean"), false; }
bool geo_plane_difference(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, double, double, double, double&) {
    return pendingCall("geo_plane_difference"), false;
}
// The two planes are not compared, so passing one plane twice also gives false. Code that merges
// coplanar faces on true leaves them separate.
bool geo_planes_coincide(double, const Vector_c&, double, const Vector_c&, bool, double, double) {
    return pendingCall("geo_planes_coincide"), false;
}
bool geo_polygons_plane_difference(int, const Vector_c*, int, const Vector_c*, double&) {
    return pendingCall("geo_polygons_plane_difference"), false;
}
int geo_point_in_polygon_code(const Vector_c&, int, const Vector_c*, double) { return pendingCall("geo_point_in_polygon_code"), 0; }
bool geo_point_in_polygon(const Vector_c&, int, const Vector_c*, double) { return pendingCall("geo_point_in_polygon"), false; }
bool geo_point_in_polygon_3d(const Vector_c&, int, const Vector_c*, double) { return pendingCall("geo_point_in_polygon_3d"), false; }
bool geo_point_in_polygon_vector(const Vector_c&, const std::vector<Vector_c>&, double) {
    return pendingCall("geo_point_in_polygon_vector"), false;
}
bool geo_point_in_polygon_crossing(const Vector_c*, int, const Vector_c&) { return pendingCall("geo_point_in_polygon_crossing"), false; }
bool geo_point_in_polygon_array(const geoPointArray_t&, const Vector_c&) { return pendingCall("geo_point_in_polygon_array"), false; }
bool geo_point_in_polygon_crossing_xy(const toolArray_c<double>&, const toolArray_c<double>&, const Vector_c&) {
    return pendingCall("geo_point_in_polygon_crossing_xy"), false;
}
bool geo_point_in_or_on_polygon(const geoPointArray_t&, const Vector_c&, double) {
    return pendingCall("geo_point_in_or_on_polygon"), false;
}
// The snapped point and the bool are both left unset. A caller that copies the snapped point back
// over the picked one without testing the result replaces it with an old or indeterminate value.
bool geo_snap_to_polygon(const geoPointArray_t&, const Vector_c&, double, Vector_c&, bool&) {
    return pendingCall("geo_snap_to_polygon"), false;
}
bool geo_snap_to_polygon_vertex(const geoPointArray_t&, const Vector_c&, double, Vector_c&) {
    return pendingCall("geo_snap_to_polygon_vertex"), false;
}
bool geo_snap_to_polygon_edge(const geoPointArray_t&, const Vector_c&, double, Vector_c&) {
    return pendingCall("geo_snap_to_polygon_edge"), false;
}
// The distance leaves only through the reference and there is no return value. Giving it a
// recognisable starting value, such as NaN, lets a caller see that it was not written.
void geo_signed_distance_to_polygon(const Vector_c&, const Vector_c*, int, const Vector_c&, double&) {
    pendingCall("geo_signed_distance_to_polygon");
}
// The return value and the bool by reference are separate, so false here does not say that the
// point is outside; the bool still has the value the caller gave it.
bool geo_point_inside_polygon_by(const Vector_c*, int, const Vector_c&, bool&, double) {
    return pendingCall("geo_point_inside_polygon_by"), false;
}
bool geo_point_near_polygon_lines(const geoPointArray_t&, const Vector_c&, double) {
    return pendingCall("geo_point_near_polygon_lines"), false;
}
bool geo_points_near_same_edge(const geoPointArray_t&, const Vector_c&, const Vector_c&, double) {
    return pendingCall("geo_points_near_same_edge"), false;
}
bool geo_nearest_edge_foot(const geoPointArray_t&, const Vector_c&, Vector_c&) { return pendingCall("geo_nearest_edge_foot"), false; }
void geo_closest_point_on_polyline(Vector_c&, const std::vector<Vector_c>&, const Vector_c&) {
    pendingCall("geo_closest_point_on_polyline");
}
// The count and the array stay as they were and so still belong together, which lets a caller that
// ignores the result continue with the full polygon.
bool geo_polygon_remove_short_edges(int&, Vector_c*, bool) { return pendingCall("geo_polygon_remove_short_edges"), false; }
// The output vector does not even receive a copy of the input. Swapping it in afterwards replaces
// the polygon with whatever the output held, which is no points at all for a fresh vector.
void geo_polygon_remove_close_points(const std::vector<Vector_c>&, double, std::vector<Vector_c>&) {
    pendingCall("geo_polygon_remove_close_points");
}
bool geo_polygon_is_convex(const std::vector<Vector_c>&, double, double) { return pendingCall("geo_polygon_is_convex"), false; }
bool geo_segment_offset(double, Vector_c&, Vector_c&) { return pendingCall("geo_segment_offset"), false; }
void geo_corner_offset(double, const Vector_c&, const Vector_c&, const Vector_c&, Vector_c&) { pendingCall("geo_corner_offset"); }
// Offsetting is done in place, so the caller has no second copy to compare with. After false, the
// points are still the original ones and can be used again without restoring them.
bool geo_polygon_offset(int, Vector_c*, double) { return pendingCall("geo_polygon_offset"), false; }
bool geo_polyline_offset(double, geoPointArray_t&) { return pendingCall("geo_polyline_offset"), false; }
bool geo_closed_polyline_offset(double, geoPointArray_t&) { return pendingCall("geo_closed_polyline_offset"), false; }
int geo_segment_intersection_2d(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, Vector_c&) {
    return pendingCall("geo_segment_intersection_2d"), 0;
}
void geo_line_polygon_intersections(const geoPointArray_t&, const Vector_c&, const Vector_c&, geoPointArray_t&) {
    pendingCall("geo_line_polygon_intersections");
}
void geo_line_polygons_intersections(const toolArray_c<geoPointArray_t>&, const Vector_c&, const Vector_c&, geoPointArray_t&) {
    pendingCall("geo_line_polygons_intersections");
}
// The array for the intersections is not emptied first. A caller that counts its points to learn
// about crossings counts those of an earlier segment as well.
bool geo_segment_polygon_intersections(const geoPointArray_t&, const Vector_c&, const Vector_c&, geoPointArray_t&) {
    return pendingCall("geo_segment_polygon_intersections"), false;
}
bool geo_segments_cross(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_segments_cross"), false;
}
bool geo_polygon_self_intersects(const std::vector<Vector_c>&) { return pendingCall("geo_polygon_self_intersects"), false; }
void geo_polyline_clip_at_plane(const Vector_c*, std::vector<Vector_c>&) { pendingCall("geo_polyline_clip_at_plane"); }
void geo_rotate_points_about_y(double, const Vector_c&, int, Vector_c*) { pendingCall("geo_rotate_points_about_y"); }
void geo_rotate_points_about_z(double, const Vector_c&, int, Vector_c*) { pendingCall("geo_rotate_points_about_z"); }
// The points do not move, and neither do they in the two rotations above. Those are void, so only
// this one gives the caller a result to test.
bool geo_rotate_points_about_axis(double, const Vector_c&, const Vector_c&, int, Vector_c*) {
    return pendingCall("geo_rotate_points_about_axis"), false;
}
bool geo_frame_axes(const Vector_c&, const Vector_c&, const Vector_c&, Vector_c&, Vector_c&, Vector_c&) {
    return pendingCall("geo_frame_axes"), false;
}
// The tilts and the turn alter a frame through non-const references, one vector here and two in
// the next pair. With nothing written, axes that were perpendicular before the call still are.
void geo_frame_tilt_about_x(const Vector_c&, const Vector_c&, Vector_c&, double) { pendingCall("geo_frame_tilt_about_x"); }
void geo_frame_turn_about_z(const Vector_c&, Vector_c&, Vector_c&, double) { pendingCall("geo_frame_turn_about_z"); }
void geo_frame_tilt_about_y(const Vector_c&, Vector_c&, Vector_c&, double) { pendingCall("geo_frame_tilt_about_y"); }
// A frame made with empty braces comes back for any polygon, so its members have their default
// values and do not follow the vertices.
geoFrame_t geo_polygon_frame(const std::vector<Vector_c>&) { return pendingCall("geo_polygon_frame"), geoFrame_t{}; }
bool geo_project_point_to_plane(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, double*) {
    return pendingCall("geo_project_point_to_plane"), false;
}
// The double behind the pointer and the point are both unwritten, so a caller cannot fall back on
// the line parameter when the point is refused.
bool geo_line_plane_intersection_snap(Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&, double*, double,
                                      double) {
    return pendingCall("geo_line_plane_intersection_snap"), false;
}
double geo_ray_plane_distance(const Vector_c&, const Vector_c&, const Vector_c&, const Vector_c&) {
    return pendingCall("geo_ray_plane_distance"), 0.0;
}
double geo_vertex_polygon_signed_area(int, const geoVertexRecord_t*) { return pendingCall("geo_vertex_polygon_signed_area"), 0.0; }
// By the header, true means that the order has changed. False is consistent with this body, since
// no record moves; a caller that keeps parallel data leaves that in its order too.
bool geo_vertex_polygon_make_counter_clockwise(int, geoVertexRecord_t*) {
    return pendingCall("geo_vertex_polygon_make_counter_clockwise"), false;
}
// The order A B C D stays A B C D. Parallel data that the caller reverses on its own would then
// run against the records.
void geo_vertex_polygon_reverse(int, geoVertexRecord_t*) { pendingCall("geo_vertex_polygon_reverse"); }
void geo_swap_vertex_records(geoVertexRecord_t&, geoVertexRecord_t&) { pendingCall("geo_swap_vertex_records"); }
// Two identical records give false as well, since neither the points nor the attributes nor the
// two tolerances are read.
bool geo_vertex_records_match(const geoVertexRecord_t&, const geoVertexRecord_t&, double, double) {
    return pendingCall("geo_vertex_records_match"), false;
}
// By the header, true means that the polygon was full. With false and n unchanged, say 4 before
// and 4 after, comparing n before and after the call shows whether a record was added.
bool geo_vertex_polygon_insert(int32_t*, geoVertexRecord_t*, int&, int, const Vector_c&, int32_t, int) {
    return pendingCall("geo_vertex_polygon_insert"), false;
}
// False agrees with the header's promise of no change: n and the records keep their values, and a
// caller that drops polygons on false drops this one.
bool geo_vertex_polygon_remove_short_edges(int&, geoVertexRecord_t*) { return pendingCall("geo_vertex_polygon_remove_short_edges"), false; }
