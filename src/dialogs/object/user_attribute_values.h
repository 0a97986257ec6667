#pragma once

// User-defined attributes between object dialogs and the working list of the model library, and which dialog serves which object.

#include <string>
#include <vector>

#include "dialogs/object/engine/value_types.h"

// A stored value of another type is shown converted, and stays as it is unless the user changes it. An unset value is not stored.
void uda_value_from_db(const std::string& name, od_kind_e, od_value_s&, const std::string& extra);
void uda_value_to_db(const std::string& name, od_kind_e, const od_value_s&, const std::string& extra);

int get_object_type_by_name(const std::string& objectDialog);  // 0: unknown
std::vector<std::string> uda_dialogs_of_object_type(int objectType);
void uda_select_dialog_for_object(int id);  // nothing when none serves it
std::string uda_dialog_of_drawing(int id);  // "": it is none
int uda_drawing_type_of_dialog(const std::string& objectDialog);

bool numIsFreeODAttribute(const std::string& name);  // parts that differ in it get different numbers
int od_unit_code_map(int unitKind);                  // as definitions store it; 0 for those that they can't
