#pragma once

#include <string>

#include "corpa/store/record.h"

class AttributeBlock_c;
struct db_joint_c_tag;

int jointLoadStandardAttributes(AttributeBlock_c&, int component, const std::string& file);  // from saved values; 0: unreadable

int construct_joint(db_joint_c_tag& connection, int number);  // a fresh record from the values of the connection dialog. 1
int dia_set_joint_attribute(const std::string& name, int component, int type, const model::store::Value_t& value, int layer);  // 1
int dia_modify_joints(int subDialog);  // the selected ones; the caller completes the change
