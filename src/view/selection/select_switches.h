#pragma once

// What picks may select. A selection type tells what kind of object an entry of the selection is: 4 a part, 54 a grid … For most kinds an
// object inside a component has a type of its own, 100 higher.

#include <vector>

struct sel_select_filter_t {  // not 0: on. The toolbar of the switches knows them by name
    int sel_all = 1, sel_objects = 1;
    int sel_objects_in_joints = 0, sel_custom_objects = 1;  // objects inside components, or the component
    int sel_parts = 1, sel_surfaces = 1, sel_points = 1, sel_construction_lines = 1, sel_reference_models = 1;
    int sel_grid = 1, sel_grid_line = 0, word11 = 1, sel_joints = 1, word13 = 1, sel_cuts = 1, word15 = 1;
    int sel_screws = 1, sel_single_screws = 0, sel_weldings = 1, word19 = 1, sel_views = 1, sel_components = 1;
    int sel_rebars = 1, word23 = 1;  // bars and their splices
    int sel_loads = 1, sel_analysisparts = 1, sel_analysisnodes = 1, sel_analysisnodelinks = 1;
    int sel_planes = 1, sel_distances = 1, sel_pour_breaks = 1;
    int select_assemblies = 0, select_objects_in_assemblies = 0, select_tasks = 0, select_objects_in_tasks = 0;
};
sel_select_filter_t& sel_get_select_switches();  // read and written by everybody, followed by:
int sel_apply_switches_to_picker();              // how many types can be selected

std::vector<int> sel_get_selectable_types(const sel_select_filter_t&);

// Types for commands that ask for objects of a kind, as the model library counts kinds. Added to the list; these say nothing of an unknown
// kind but in the log.
void sel_add_pick_types_for_kind(int kind, std::vector<int>& types);
void sel_add_part_and_assembly_types(std::vector<int>& types);
void sel_add_joint_types(std::vector<int>& types);
void sel_add_macro_types(std::vector<int>& types);
void sel_add_task_types(std::vector<int>& types);
void sel_add_part_like_types(std::vector<int>& types);

bool sel_assembly_selection_enabled();
