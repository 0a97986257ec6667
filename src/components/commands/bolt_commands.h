#pragma once

// Commands that make, change and read bolt groups.

#include <span>

#include "component_client/records.h"

// The new group. Its x axis runs from a to b, and unless the record turns it, its bolts stand on the current plane.
int ucmd_create_bolt(const component::ucmd_part_record_t& record, const component::ucmd_connection_t& connection, const Vector_c& a,
                     const Vector_c& b);
int ucmd_create_screw(const component::ucmd_part_record_t& record, const component::ucmd_connection_t& connection, const Vector_c& a,
                      const Vector_c& b);

// Flags: 1 standard, 2 structure, 4 sizes and holes, 8 position.
int ucmd_modify_screw_object(const component::qz_screw_t& from, int flags);
int ucmd_modify_bolt_parts(int id, int count, std::span<const int> parts);

int ucmd_select_screw(int id, component::qz_screw_t& out);  // the positions are in the group's own system
