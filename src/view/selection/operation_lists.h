#pragma once

// What commands work on is not quite what is selected: an assembly stands for its members, what goes along with another selected object is
// not taken a second time, and grids don't travel with other objects. Nothing here changes the selection.

#include "corpa/records/object.h"
#include "plana/selection.h"

using selSelectedObject_ci = drSelected_s;

// Of the members of an assembly, by their type in the model; 100 more unless the object is its own father. 0 for other types.
int sel_get_select_type(int id, int modelType, int father);

drSelection_t sel_get_selected_rows();                // of the model, not of an open drawing; as they were selected
drSelection_t sel_with_group_members(drSelection_t);  // objects that are locked together are moved and deleted together

// These append to the list and answer its length.
int sel_get_selected_objects(drSelection_t& list);  // assemblies as their members
int sel_get_objects_to_copy_or_move(drSelection_t& list);

// The same for other rows than those of the selection.
drSelection_t sel_expand_assemblies(const drSelection_t& rows);
drSelection_t sel_choose_objects_to_copy_or_move(drSelection_t rows);

// Of an analysis model, made for a part of the building: it gets no copy, and goes with that part. Bars drawn by hand are others.
bool sel_is_made_for_analysed_part(int id);

// The content of one object or of the selection. reference: the part from which its places count; 0 becomes the main part of the first
// object. False when there is nothing.
bool sel_get_objects_for_copy_to_object(int object, Ids_t& content, int& reference, bool useSelection);
