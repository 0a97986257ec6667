#pragma once

// User-defined attributes between object dialogs and the working list of the model library.

#include <string>

#include "corpa/store/record.h"

void uda_value_to_db(const std::string& name, const model::store::Value_t&);
int get_object_type_by_name(const std::string& objectDialog);  // 0: unknown
int uda_drawing_type_of_dialog(const std::string& objectDialog);
bool numIsFreeODAttribute(const std::string& name);  // parts that differ in it get different numbers
