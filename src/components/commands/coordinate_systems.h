#pragma once

// Commands that change the current coordinate system and take points into it, and the switches of the model that applications set.

#include <span>

#include "component_client/command_records.h"

// The current system. The points of a list keep their places in the model.
int ucmd_xc_current_plane(geoTransformation_t& out);
int ucmd_xc_goto_plane(const geoTransformation_t& system);
int ucmd_change_to_plane(const geoTransformation_t& system, component::qz_points_t& points);
// Through an origin, a point on the x axis and one in the plane; refused when they lie within a degree of one line.
int ucmd_xc_set_plane_d(const Vector_c& origin, const Vector_c& x, const Vector_c& y);
int ucmd_xc_change_plane(const Vector_c& origin, const Vector_c& x, const Vector_c& y, component::qz_points_t& points);
int ucmd_ebene(const Vector_c& origin, const Vector_c& x, const Vector_c& y, int& failed);  // answers `failed`
void ucmd_set_plane_to_global();

int ucmd_transform_points_to_global(component::qz_points_t& points);
int ucmd_transform_points_to_local(component::qz_points_t& points);
int ucmd_line_plane_intersect(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& p, const Vector_c& q, const Vector_c& r);
int ucmd_set_search_tree_transformation(std::span<const double> rows);  // three rows of four

// Of an object: its origin, a point on its x axis and one in its plane.
int ucmd_coordsys(int id, double& x0, double& y0, double& z0, double& x1, double& y1, double& z1, double& x2, double& y2, double& z2);
// The system that a connection or a detail would have, then those of its parts. They follow from the parts and the point alone.
int ucmd_get_joint_coord_system(int main, int secondary, int, Vector_c, Vector_c, const component::qz_coordsys_t&,
                                std::span<component::qz_coordsys_t> systems, int& count);
int ucmd_get_detail_coord_system(int main, Vector_c at, int, Vector_c, Vector_c, const component::qz_coordsys_t&,
                                 std::span<component::qz_coordsys_t> systems, int& done);

// Switches
int ucmd_get_current_system();  // the phase of new objects
int ucmd_set_current_system(int phase);
int ucmd_get_solid_type(int& type);  // solids::SolidMode_e
int ucmd_set_solid_type(int type);
int ucmdGetInnerContoursExcluded(int& on);
int ucmdSetInnerContoursExcluded(int on);  // the value before
int ucmd_get_imaginary_switch();
int ucmd_set_imaginary_switch(int on);  // the value before
int ucmd_set_current_temporary_keeped_object_status(int status);
int ucmd_switch_database(int number);  // 1 the model, 3 what it is compared with; the one before

// What depends on a part follows when the part is said to be modified, unless that is switched off.
int ucmd_send_message_part_modified(int part, int value);
int ucmd_get_update_part_callback_status();
int ucmd_set_update_part_callback_status(int on);  // the value before
