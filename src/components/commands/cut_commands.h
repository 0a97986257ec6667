#pragma once

// Commands that cut, combine and split parts. They answer the new cut, the part that stays, the second piece.

#include <span>

#include "component_client/command_records.h"

// By the plane through three points. A fitting takes the shorter side away or lengthens the part, a line cut takes the side of positive z.
int ucmd_create_fitting(int part, std::span<const Vector_c> plane);
int ucmd_create_line_cut(int part, std::span<const Vector_c> plane);
int ucmd_create_part_cut(int part, int cutter, int type);  // type 38 adds material, 39 prepares a weld, any other cuts
int ucmd_select_fitting(int id, component::qz_fitting_t& out);

int ucmdCombineMember(int first, int second);
int ucmdSplitMember(int id, const Vector_c& at);
