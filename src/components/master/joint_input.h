#pragma once

// From a connection to the four records that its application is run with.

#include <span>
#include <string>
#include <string_view>

#include "component_client/records.h"

struct db_joint_c_tag;

// The last three records come as the qz_initialize_… functions leave them. Answers 1.
int jntmFillJointInput(const db_joint_c_tag&, component::qz_joint_t&, component::qz_joint_parameters_t&, component::qz_screw_groups_t&,
                       component::qz_weld_parameters_t&);
int jntmFillJointPositions(const db_joint_c_tag&, component::qz_joint_t&);
std::string jntmFillJointPosition(std::string_view prefix, int start, int position);  // "P\1001"; positions count from 1
int jntmPadDistanceList(int bolts, int& count, std::span<double> values);             // the last one repeats, up to bolts - 1

// The same from a file of saved values; 0: it can't be read.
int jntmGetJointAttributesByFile(int component, const std::string& file, component::qz_joint_parameters_t&, component::qz_screw_groups_t&,
                                 component::qz_weld_parameters_t&);
