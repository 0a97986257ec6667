#pragma once

// joints.def: the dimensions, bolts and part names that a firm or a project wants in its connections. It is looked for in the folders of
// the model, the project, the firm and the system. A line is a key and its items; lengths are inches while imperial input is on.

#include <optional>
#include <string_view>
#include <vector>

#include "component_client/joint_default_records.h"

struct JointDefaults_s {
    bool isLoaded = false;
    double unitFactor = 1;
    int header = 0;  // 0: nothing is served
    component::qz_gusset_dim_t gussetDim;
    std::vector<component::qz_brace_boltpart_t> gussetBoltParts;
    component::qz_diag_dim_t diagDim;
    std::vector<component::qz_brace_boltpart_t> diagBoltParts;
    std::vector<component::qz_bolt_height_t> boltHeights;
    component::qz_general_dim_t generalDim;
    std::vector<component::qz_plate_boltpart_t> endPlateBoltParts, shearPlateBoltParts;
    std::vector<component::qz_angleclip_boltpart_t> angleClipBoltParts;
    int usePrefixNames = 0;
    std::vector<component::qz_prefix_name_t> prefixNames;
    std::vector<component::qz_profile_bolt_dim_t> profileBoltDims;
};

JointDefaults_s& jointDefaults();  // loaded by the first query, and kept until another model is opened
int joint_default_load(JointDefaults_s&);
void jointForgetDefaults();  // the next model may have a file of its own

// Each reader opens the file anew. It answers how many items of a line it took, the key included; 0: no line; -1: no file.

// From the first line of the key.
int joint_default_read_gusset_dim(std::string_view key, component::qz_gusset_dim_t&, double unitFactor);
int joint_default_read_diag_dim(std::string_view key, component::qz_diag_dim_t&, double unitFactor);
int joint_default_read_general_dim(std::string_view key, component::qz_general_dim_t&, double unitFactor);

// An entry is added for each line of the key.
int joint_default_read_gusset_boltparts(std::string_view key, JointDefaults_s&);
int joint_default_read_diag_boltparts(std::string_view key, JointDefaults_s&);
int joint_default_read_bolt_heights(std::string_view key, JointDefaults_s&);
int joint_default_read_endplate_boltparts(std::string_view key, JointDefaults_s&);
int joint_default_read_shearplate_boltparts(std::string_view key, JointDefaults_s&);
int joint_default_read_angleclip_boltparts(std::string_view key, JointDefaults_s&);
int joint_default_read_profile_bolt_dims(std::string_view key, JointDefaults_s&);
int joint_default_read_prefix_names(std::string_view key, JointDefaults_s&);  // 1 when a line is complete; else 0, and nothing is added
