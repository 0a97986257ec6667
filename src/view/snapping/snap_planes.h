#pragma once

// Where positions lie that snap to nothing, and how those that do are placed in depth. Points are in the current system.

#include <cstdint>
#include <optional>

#include "geometry/plain.h"

struct diaSnapSettings_t;
struct sel_select_filter_t;

// isIn3d: 3-D views find extensions afterwards, and only they pick whole lines. Null: none.
uint32_t io_get_snap_mask(const diaSnapSettings_t*, const sel_select_filter_t*, bool isIn3d);
uint32_t io_get_switched_snap_kinds(const diaSnapSettings_t&);  // all switches that are on, and the grid; without the overrides
bool io_allows_free_snap(const diaSnapSettings_t&);             // by the user's override, else by the switch

geoTransformation_t io_get_snap_plane(int view);                                                 // its own, or the work plane
std::optional<geoTransformation_t> io_get_projection_plane(int view, const diaSnapSettings_t&);  // the same, when picks drop into it
Vector_c io_project_to_snap_plane(const Vector_c&, int view, const diaSnapSettings_t&);
bool io_snaps_in_space(int view, const diaSnapSettings_t&);

// What the pointer stands for, with the view's display system current; at the height of the reference point, which is global. None: there
// is no such view, or it sees its plane from the side.
std::optional<Vector_c> io_get_cursor_position(int view, double x, double y, const Vector_c* reference);

bool selt_snap_to_grid(Vector_c& point);          // in x and y, by the options of the current editor; false: the grid is off
bool io_snap_to_grid(Vector_c& point, int view);  // the same in the view's plane
