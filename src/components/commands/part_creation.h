#pragma once

// Commands that make and change parts, points and lines. Those that create answer the new object.

#include <span>

#include "component_client/records.h"

// The beam lies in the current plane. With useThird the plane through the three points becomes current first, and stays so.
int ucmd_create_beam(component::ucmd_part_record_t& record, const Vector_c& start, const Vector_c& end, const Vector_c& third,
                     int useThird);
int ucmd_create_polybeam(const component::ucmd_part_record_t& record, int count, std::span<const Vector_c> points);  // 3 to 100 points

// Of a part or a surface treatment. Flags: 1 profile, 2 names and numbering series, 4 position.
int ucmd_modify_part_object(const component::qz_part_t& from, int flags);

int ucmd_create_point(const Vector_c& at, int kind);
int ucmdCreateModelLine(const Vector_c& start, const Vector_c& end);
