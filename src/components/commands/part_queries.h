#pragma once

// Commands that read a part, a point or a coordinate system into a record. The "system" of an object is its phase.

#include <span>

#include "component_client/command_records.h"

int ucmd_select_part(int id, component::qz_part_t& out);     // also a bolt group or a surface treatment. It clears the record first
int ucmd_xc_select_part(int id, component::qz_part_t& out);  // only identity, part series, name, profile and material
int ucmd_select_point(int id, Vector_c& out);
int ucmd_select_qzpoint(int id, component::qz_point_t& out);
int ucmd_select_part_points(int id, Vector_c& start, Vector_c& end);  // of a surface treatment its first two corners

// The origin, a point on the x axis and one on the y axis.
int ucmd_xc_select_coordsys(int id, component::qz_coordsys_t& out);
int ucmd_select_coordsys(int id, component::qz_coordsys_t& out);  // these two one unit from the origin

// The oldest form. Its position codes are fixed.
void ucmd_oldsau(int id, std::span<char> name, std::span<char> material, std::span<char> profile, std::span<char> prefix, int& start,
                 int& end, double& dx1, double& dy1, double& dz1, double& dx2, double& dy2, double& dz2, std::span<char> plane,
                 double& planeOffset, std::span<char> rotation, double& rotationOffset, std::span<char> depth, double& depthOffset,
                 std::span<char> group, int& unused1, int& unused2, int& kind, int& found, int& failed);

int ucmdGetPartFormTypeAndClass(int id, int& form, int& group);  // form: the part code. Both 0 for what is no part; always 1
