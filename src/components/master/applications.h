#pragma once

// The application that owns a component number, and what one application may ask of another.

#include <string>
#include <vector>

#include "component_client/records.h"

bool jntmGetApplicationName(int component, std::string& name);  // without ".exe"; false and empty: it has none
bool jntmConnectApplication(int component);                     // makes it the current target, and starts it when it doesn't run

const std::string& jntmGetApplicationFallback();  // answers inquiries in place of the next ones
const std::vector<std::string>& jntmGetApplicationsNeedingFallback();
int jntmInquireObjectInfo(int id, int type);  // of a connection (3) or a macro (4); 1: its application was asked

// The result of that application; 0 when it can't be reached.
int jntmDetailInOtherApplication(Vector_c, Vector_c, Vector_c, component::qz_joint_t&, component::qz_number_pair_t,
                                 component::qz_joint_parameters_t, component::qz_screw_parameters_t, component::qz_weld_parameters_t,
                                 int detail);
int jntmJointInOtherApplication(Vector_c, Vector_c, Vector_c, component::qz_joint_t&, component::qz_number_pair_t,
                                component::qz_joint_parameters_t, component::qz_screw_groups_t&, component::qz_weld_parameters_t, int,
                                int connection);
