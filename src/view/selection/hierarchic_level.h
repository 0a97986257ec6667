#pragma once

// Which object a hit stands for: itself, or the component, assembly or task that holds it. The hierarchic level tells how far a pick goes:
// down from the outermost one where components or assemblies are selected, up from the object where objects in them are.
// Picked lists have their best hit first.

#include "plana/selection.h"

int sel_get_hierarchic_level();                   // 0 to 9
bool sel_change_hierarchic_level(int direction);  // 1 or more: one up, else one down. The next pick limits it to what its object has. True
void sel_reset_hierarchic_level();

bool sel_pick_goes_to_assembly(int id, int type);
bool sel_pick_goes_to_component(int id);
drSelected_s sel_map_picked_object(const drSelected_s& hit);
drSelected_s sel_map_reference_hit(drSelected_s hit);  // inside a reference model

// What was picked becomes what is selected, by the switches and the level. wantsOne: a click is for one object; no longer when Alt brings
// in the members of an assembly.
void sel_filter_picked_list(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2);
// The same for commands that say what they want: they get it out of components and assemblies, too.
void sel_filter_picked_pieces(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2);

// The same for commands that ask for one kind of object.
void sel_pick_assemblies(drSelection_t& picked);           // hits without an assembly are removed
void sel_pick_assemblies_or_parts(drSelection_t& picked);  // at level 0 a part stays a part
void sel_pick_joints(drSelection_t& picked);               // hits in macros are removed
void sel_pick_macros(drSelection_t& picked);               // hits in joints are removed
void sel_pick_tasks(drSelection_t& picked);
void sel_pick_grid_lines(drSelection_t& picked);

void sel_remove_repeated_hits(drSelection_t& picked);  // of the same object and piece the better one stays

// In place of what is selected.
bool sel_replace_selection_by_list(const drSelection_t&);  // true
bool sel_select_object_and_members(const drSelection_t&);  // its whole objects, with those that are locked to them. False: there are none
