#pragma once

// Commands that ask about one object of any kind: its identity, its numbering, its report values and its user attributes.

#include <span>

#include "component_client/command_records.h"

int ucmd_select_object(int id, component::qz_object_t& out);
int ucmd_get_object_type(int id, int& type);                         // answers it too
int ucmd_get_object_modification_id(int id);                         // grows with each change; -1 unknown
int ucmdGetObjectCreationTime(int id, int& created, int& modified);  // seconds since 1970. 1 for the first when known, 2 for the second
int ucmdGetObjectGuid(int id, std::span<char> out, int size);        // of an object in a reference model the one that its file gives it
int ucmdSetObjectGuid(int id, const char* guid);

int ucmdGetAssemblyId(int id);
int ucmd_get_assembly_primary_part(int id);
int ucmd_xc_select_assembly(int id, component::qz_assembly_t& out);

int ucmd_get_object_position_number(int id, int kind, int option, std::span<char> out);  // kind 1 of the assembly, 2 of the part
int ucmd_numbering_up_to_date(int id);
int ucmdComparePartsOrAssemblies(int a, int b);  // 1: numbering finds them alike

// Values by the names that reports use ("ASSEMBLY.WEIGHT"). Numbers convert; a text counts as 0, a number as an empty text.
int ucmd_get_object_value_double(int id, const char* name, double& out);
int ucmd_get_object_value_int(int id, const char* name, int& out);
int ucmd_get_object_value_string(int id, const char* name, std::span<char> out);
int ucmd_get_object_values(int id, int count, std::span<const std::array<char, 80>> names, std::span<component::qz_object_value_t> values);

// User attributes. Those of a component are also found behind the prefix of its number: "j144_", "m1000012_".
int ucmd_get_attribute_value(const char* name, int id, component::qz_attribute_t& out);
int ucmd_update_attribute(const component::qz_attribute_t& sent);
int ucmd_insert_attribute(const component::qz_attribute_t& sent);  // one that is there already is updated
int ucmd_delete_attribute(const component::qz_attribute_t& sent);
