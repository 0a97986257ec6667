#pragma once

// Values between the connection dialogs and the records of connections.

#include <string>

#include "corpa/store/record.h"

struct db_joint_c_tag;

int joint_applied_values_to_record(db_joint_c_tag& connection);  // what was last applied in its dialog; 1 done
int joint_set_attribute_by_name(const std::string& name, db_joint_c_tag& connection, int type, const model::store::Value_t& value);  // 1
