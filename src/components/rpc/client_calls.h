#pragma once

// What the system asks of the application that is the current target. Each answers the application's result; 0 when the call fails,
// and then arrays and references are as they were.

#include <array>

#include "component_client/records.h"

int jcmd_run_standard_joint(component::qz_joint_t&, int number, int runMode, component::qz_joint_parameters_t,
                            component::qz_screw_groups_t&, component::qz_weld_parameters_t, Vector_c& up, Vector_c& detailPoint);
int mcmd_run_macro(component::qz_macro_t&);
int mcmd_inquire_object_info(int id, int type);

int mcmdDeveloperAboutInfo(std::array<char, 128>& name, std::array<char, 64>& version, std::array<char, 32>& date,
                           std::array<char, 128>& copyright);
int mcmd_developer_about_info(std::array<char, 50>& name, std::array<char, 20>& version, std::array<char, 20>& date,
                              std::array<char, 50>& copyright);  // the older form

int scmd_detail_in_other_application(Vector_c, Vector_c, Vector_c, component::qz_joint_t&, component::qz_number_pair_t,
                                     component::qz_joint_parameters_t, component::qz_screw_parameters_t, component::qz_weld_parameters_t);
int scmd_joint_in_other_application(Vector_c, Vector_c, Vector_c, component::qz_joint_t&, component::qz_number_pair_t,
                                    component::qz_joint_parameters_t, component::qz_screw_groups_t&, component::qz_weld_parameters_t, int);
