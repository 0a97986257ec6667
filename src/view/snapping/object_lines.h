#pragma once

// What model objects offer to snap to, whatever their kind. In the current system; empty for what has none, or is unknown.

#include <span>

#include "view/snapping/snap_engine.h"

std::vector<Vector_c> io_get_point_list(int id);  // the points that define a part or a surface treatment
std::optional<Vector_c> db_class_get_center_point(int id);
seltLineItems_t io_get_reference_lines(int id);
seltLineItems_t io_get_grid_lines(int id, int view);  // where it meets the view's plane, and the work plane when picks lie in that

// Of its shape. The inner corners and lines of a curved surface don't count.
std::vector<Vector_c> io_get_end_points(int id);
seltLineItems_t io_get_geometry_lines(int id);                                                  // of a part also its centre line
const seltLineItems_t& io_get_reference_piece_lines(int referenceModel, int piece);             // valid until the next call
seltLineItems_t io_get_section_lines(int id, const Vector_c& onPlane, const Vector_c& normal);  // the plane is global

// Which of its reference points that is, from 1; 0 none.
int io_get_reference_point_index(int id, int type, const Vector_c& point);
