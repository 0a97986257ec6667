#pragma once

#include <string>

#include "corpa/store/record.h"

struct db_joint_c_tag;

int construct_joint(db_joint_c_tag& connection, int number);  // a fresh record from the values of the connection dialog. 1
int dia_set_joint_attribute(const std::string& name, int component, int type, const model::store::Value_t& value, int layer);  // 1
int dia_modify_joints(int subDialog);  // the selected ones; the caller completes the change
