#pragma once

// Members of an analysis model in space. Coordinates are in the current plane.

#include "exchange/fem/fem_database.h"

const fem_node_t* fem_member_end_node(const fem_database_c&, const fem_member_t&, int end);  // 0 the start, 1 the end
// x from the start to the end, y towards the orientation node; false: it has no such system.
bool fem_member_system(const fem_database_c&, const fem_member_t&, geoTransformation_t&);
bool fem_members_combinable(const fem_database_c&, const fem_member_t& first, const fem_member_t& next, double longest);

std::array<Vector_c, 2> fem_member_local_offsets(const fem_database_c&, const fem_member_t&);
// What an analysis needs: from the nodes to the middle of the section, with the position codes
std::array<Vector_c, 2> fem_member_eccentricities(const fem_database_c&, const fem_member_t&);
double fem_member_beta_angle(const fem_database_c&, const fem_member_t&);  // of its height against the vertical

// Where the height of a section points to in files of other programs: upwards, of upright members along -x at the start of their turn, then
// turned by `beta` radians about the member as a right-handed screw.
Vector_c fem_height_direction(const Vector_c& start, const Vector_c& end, double beta);
