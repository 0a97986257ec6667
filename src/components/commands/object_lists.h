#pragma once

// Commands that list objects: by type, from the selection, and by what they belong to. A list takes 10,000 and loses the rest. While a
// component runs, what its earlier run made is left out, except where a line says "unfiltered".

#include <span>

#include "component_client/records.h"

int ucmd_select_objects(int type, component::qz_list_t& list);
int ucmd_xc_select_model_parts(component::qz_list_t& list);
int ucmd_xc_select_model_assemblies(component::qz_list_t& list);

// List after list: begin with cursor 0, and go on until it stands still. They answer the length of the list.
int ucmdSelectObjectIds(int& cursor, int type, component::qz_list_t& list);
int ucmd_get_all_selected_objects(int& cursor, component::qz_list_t& list);

int ucmd_get_selected_objects(component::qz_list_t& list);  // the length of the list; the user is told when it is full
int ucmdUnselectAllObjects();

int ucmd_get_object_father(int id, int type);                                // type 3 or 4: the component that made it
int ucmd_get_object_children(int id, int type, component::qz_list_t& list);  // type 3 or 4: those of all types

// These answer the length of the list.
int ucmd_get_subobjects(int id, int withConnectors, component::qz_list_t& list);  // its children; with 1 its bolts and welds too. Ascending
int ucmd_get_part_joints(int part, int& asMain, component::qz_list_t& list);
int ucmd_get_joined_parts(int part, int exceptBy, int beside, int alsoByHand, component::qz_list_t& list);  // "corpa/members/held.h"
int ucmd_get_connected_masters(int id, int type, component::qz_list_t& list);
int ucmd_get_master_connections(int id, int type, component::qz_list_t& list);  // at most 100
int ucmd_get_assembly_list(int id, component::qz_list_t& list,
                           component::qz_list_t& types);  // unfiltered. Too many members leave both lists as they were

int ucmd_xc_select_assembly_parts(int assembly, component::qz_list_t& list);
int ucmd_get_joint_prim_and_secs(int id, int& number, int& main, int& count, std::span<int> secondaries);  // a detail has its point there

// Unfiltered. 0, and the list as it was, for what is in no cast unit.
int ucmdGetCastUnitComponentIds(int unit, component::qz_list_t& list);  // the components of its concrete parts
int ucmdGetCastUnitConcreteObjectIds(int unit, int& mainPart, component::qz_list_t& list);
int ucmdGetCastUnitOtherMaterialAssemblyMainPartIds(int unit, component::qz_list_t& list);
int umcdGetConcretePartRebarIds(int part, component::qz_list_t& list);  // 0 for what is no concrete part
