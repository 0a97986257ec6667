#pragma once

// The parameter records of a connection that sets nothing: numbers unset, texts empty. They answer 1.

#include "component_client/records.h"

int qz_initialize_joint_parameters(component::qz_joint_parameters_t&);
int qz_initialize_screw_parameters(component::qz_screw_parameters_t&);
int qz_initialize_weld_parameters(component::qz_weld_parameters_t&);
