/*
 * Looks up a view's system by number and converts points with it. The two conversions leave that
 * system current, whereas the projection of a screen point sets it only for its own duration.
 */
#include "view/world/world_coordinates.h"

#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "view/table/view_table.h"

// Without a system it returns before anything is changed.
static int change(bool (*get)(int, geoTransformation_t&), int world, int count, Vector_c* points) {
    geoTransformation_t system;
    if (!get(world, system)) return 0;
    geo_change_transformation(system, count, points);
    return 1;
}

int wrld_points_to_view_coordinates(int world, int count, Vector_c* points) {
    return change(applGetViewTransformation, world, count, points);
}

int wrld_points_to_view_display_coordinates(int world, int count, Vector_c* points) {
    return change(applGetViewDisplayTransformation, world, count, points);
}

bool pio_project_screen_point(const char* world, const char* workarea, double x, double y, Vector_c& point) {
    // The work area's name serves only if the world's name gives no view number.
    const int named = applGetViewNumberFromName(world), view = named ? named : applGetViewNumberFromName(workarea);
    geoTransformation_t system;
    if (!applGetViewDisplayTransformation(view, system)) return false;
    const geometry::SystemScope scope(system);
    point = geometry::ToGlobal({x, y, 0});
    return true;
}
