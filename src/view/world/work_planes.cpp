/*
 * Sets the work plane from points, a view or a face of an object. Each way first makes the wanted
 * system the current one, then wrld_set_work_plane_to_current takes it over and redraws what
 * depends on it. Points are checked on the way, and a failure ends the chain before the work plane
 * is touched.
 */
#include "view/world/work_planes.h"

#include <algorithm>

#include "base/messages/message_status.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/model.h"
#include "corpa/records/types.h"
#include "dialogs/views/view_openers.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "view/libio/draw_views.h"
#include "view/libio/plot_buffer.h"
#include "view/space/view_state.h"
#include "view/world/world_views.h"

int wrld_set_work_plane_to_current() {
    wrld_set_work_plane(geometry::Current());
    for (const int type : {DB_LINE, DB_CIRCLE}) io_replot_objects_of_type(type);  // their colour tells whether they lie in it
    PlotBufferFlush();
    io_draw_axis_symbols();
    return 1;
}

int wrld_set_work_plane_by_points(const Vector_c (&points)[3]) {
    constexpr double reach = 1e10;  // no view shows what lies farther out
    // Written as a negation so that a NaN coordinate is refused as well, since comparing it gives
    // false.
    if (!(geometry::Length(points[0]) <= reach)) return 0;
    return geo_set_transformation_by_three_global_points(points[0], points[1], points[2]) && wrld_set_work_plane_to_current();
}

int wrld_set_work_plane_parallel(int count, const Vector_c (&points)[3]) {
    const Vector_c &origin = points[0], along = count == 1 ? Vector_c{1000, 0, 0} : points[1] - origin;
    // The third point is the direction turned by 90 degrees in the level plane: (3, 4, 0) gives
    // (-4, 3, 0), made longer by 1000. points[1] and points[2] are read only if count covers them.
    return wrld_set_work_plane_by_points({origin, origin + along, count == 3 ? points[2] : origin + Vector_c{-along.y, along.x, 0} * 1000});
}

int wrld_set_work_plane_to_view_plane(int view) {
    geoTransformation_t plane;
    if (!wrld_get_view_transformation(view, plane)) return 0;
    geo_set_current_transformation(plane);
    return wrld_set_work_plane_to_current();
}

int wrld_set_work_plane_on_object_plane(int object, int plane) {
    dia_workf1_dialog_t dialog;
    diaGetWorkFloorSettings(&dialog);
    Vector_c points[3];
    if (!wrld_get_object_plane(object, plane, dialog.wf1_coordinate, points) || !wrld_set_work_plane_by_points(points)) return 0;
    constexpr int lengthQuantity = 10;
    if (dialog.wf1_coordinate != 0)
        msgShowInfoText("info", "work_plane_off_the_part", untFormatUnitValue(lengthQuantity, dialog.wf1_coordinate, 1));
    return 1;
}

bool wrld_get_object_plane(int object, int plane, double offset, Vector_c (&points)[3]) {
    // The object's system is current only within this function; the caller's comes back on each
    // return.
    const geometry::SystemScope restored(geometry::Current());
    Vector_c p[3];
    if (plane < 0 || plane > 3 || !model::Model_i::Get()->GetCoordinateSystem(object, p)) return false;
    if (!geo_set_transformation_by_three_points_only(p[0], p[1], p[2])) return false;
    const double length = geometry::Length(p[1] - p[0]), h = offset;
    // Written in the object's own system. Back and bottom start at its far end and run x
    // backwards. A positive offset moves each plane outwards.
    const Vector_c planes[4][3] = {{{0, 0, h}, {1000, 0, h}, {0, 1000, h}},
                                   {{0, h, 0}, {1000, h, 0}, {0, h, -1000}},
                                   {{length, 0, -h}, {0, 0, -h}, {length, 1000, -h}},
                                   {{length, -h, 0}, {0, -h, 0}, {length, -h, -1000}}};
    // Must happen while the object's system is still current, as ToGlobal converts from that one.
    std::ranges::transform(planes[plane], points, geometry::ToGlobal);
    return true;
}
