#pragma once

// What applications ask of joints.def. The record brings the key and takes the answer: 1 when it was filled, 0 when nothing fits or the
// defaults are off. A key that is no standard section is looked up in the file when it is asked for.

#include "component_client/joint_default_records.h"

// The entry whose selection value is the given one.
int joint_default_get_angleclip_boltpart(double selection, component::qz_angleclip_boltpart_t&);
int joint_default_get_diag_boltpart(double selection, component::qz_brace_boltpart_t&);
int joint_default_get_gusset_boltpart(double selection, component::qz_brace_boltpart_t&);
int joint_default_get_endplate_boltpart(double selection, component::qz_plate_boltpart_t&);
int joint_default_get_shearplate_boltpart(double selection, component::qz_plate_boltpart_t&);

// These go by the second key too.
int joint_default_get_bolt_by_height(double height, component::qz_bolt_height_t&);  // the highest below the height, else the first
int joint_default_get_profile_bolt_dim(double selection, component::qz_profile_bolt_dim_t&);  // the greatest that is not above it
int joint_default_get_part_prefix_name(component::qz_prefix_name_t&);

// For a key that is no standard section these reset the record, and answer as the readers of joint_defaults_file.h do.
int joint_default_get_diag_dim(component::qz_diag_dim_t&);
int joint_default_get_general_dim(component::qz_general_dim_t&);
int joint_default_get_gusset_dim(component::qz_gusset_dim_t&);
