#pragma once

// The settings of model views (rows of the view table), how their changes reach what is shown, and points between coordinate systems.
// Answers are 1 when done, 0 when not: mostly because there is no such view.
//
// Points are given and taken in the current coordinate system, where nothing else is said. A view has two systems of its own: that of its
// plane, and that in which it is displayed, which is another one in a rotated view.

#include <span>

#include "corpa/records/service_records.h"

int wrld_get_view_record(int world, applView_t& record);  // as it is drawn: see view/space/view_state.h
int wrld_load_view_record(int world);                     // the drawers get it as it stands in the model
int wrld_reload_current_view_record();
int wrld_get_view_depths(int world, double& up, double& down);  // 0 and 0 without a view
int wrld_get_view_scale(int world, double& value, int& flag);   // 100 and 1 without a view
int wrld_get_current_view_box(Vector_c& min, Vector_c& max);    // its work area, in the current system

int wrld_get_view_transformation(int world, geoTransformation_t&);
int wrld_get_view_display_transformation(int world, geoTransformation_t&);
int wrld_points_to_view_coordinates(int world, std::span<Vector_c>);
int wrld_points_from_view_coordinates(int world, std::span<Vector_c>);
int wrld_points_to_view_display_coordinates(int world, std::span<Vector_c>);
int wrld_points_from_view_display_coordinates(int world, std::span<Vector_c>);
int wrld_remember_view_display_transformation(int world);  // for the next one
int wrld_points_to_stored_world_coordinates(int world, std::span<Vector_c>);
int wrld_points_to_work_plane(std::span<Vector_c>);
int wrld_project_points_to_work_plane(int world, std::span<Vector_c>);  // points of a rotated view, seen along its direction
bool wrld_view_plane_is_work_plane(int world);

int wrld_modify_view(const applView_t& record);                 // applies a changed record to the open view
int wrld_rotate_view(int world, double aboutZ, double aboutX);  // degrees
int wrld_set_view_angles(int world, double aboutZ, double aboutX, bool redraw);
int wrld_cycle_projection(int world);  // plane, rotated, and back
