/*
 * Declares the functions that turn one object into lines of text, from points and connections to
 * loads and analysis objects. The reports share one signature, an id and the list to append to, so
 * a caller can choose among them by the kind of object. They add to what the list already holds
 * and don't clear it. The last few differ: one returns an id, one selects parts, and one takes no
 * list at all.
 */
#pragma once

// The built-in reports of the kinds of objects other than parts. Each appends its lines.

#include <array>

#include "reports/inquiry/report_lines.h"

void io_inquire_point(int id, io_inquire_lines_t&);
void io_inquire_joint(int id, io_inquire_lines_t&);
void io_inquire_component(int id, io_inquire_lines_t&);
// Writes just a heading and makes no use of the id.
void io_inquire_grid(int id, io_inquire_lines_t&);
void io_inquire_grid_plane(int id, io_inquire_lines_t&);
// Serves both fittings and other cuts.
void io_inquire_fitting(int id, io_inquire_lines_t&);
void io_inquire_chamfer(int id, io_inquire_lines_t&);
// Appends nothing for a line shorter than 0.1.
void io_inquire_construction_line(int id, io_inquire_lines_t&);
void io_inquire_construction_circle(int id, io_inquire_lines_t&);
void io_inquire_distance(int id, io_inquire_lines_t&);
void io_inquire_bolt(int id, io_inquire_lines_t&);
void io_inquire_weld(int id, io_inquire_lines_t&);
void io_inquire_surfacing(int id, io_inquire_lines_t&);
void io_inquire_rebar(int id, io_inquire_lines_t&);
void io_inquire_rebar_mesh(int id, io_inquire_lines_t&);
void io_inquire_rebar_splice(int id, io_inquire_lines_t&);
void io_inquire_point_load(int id, io_inquire_lines_t&);
void io_inquire_line_load(int id, io_inquire_lines_t&);
void io_inquire_area_load(int id, io_inquire_lines_t&);
void io_inquire_uniform_load(int id, io_inquire_lines_t&);
void io_inquire_temperature_load(int id, io_inquire_lines_t&);
void io_inquire_analysis_part(int id, io_inquire_lines_t&);
void io_inquire_analysis_node(int id, io_inquire_lines_t&);
void io_inquire_analysis_node_link(int id, io_inquire_lines_t&);
void io_inquire_task(int id, io_inquire_lines_t&);
void io_inquire_common_object(int id, io_inquire_lines_t&);

void io_inquire_add_coordinate_system(const std::array<Vector_c, 3>& global, io_inquire_lines_t&);  // origin, x point, point in the plane

int io_inquire_reference(int id, int sub, io_inquire_lines_t&);  // the object that it has told of
// Appends no lines; it adds the parts that the load acts on to the selection.
void io_inquire_select_load_targets(int load);
void io_inquire_sketch_item(int id);  // shows its report itself
