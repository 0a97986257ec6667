#pragma once

// One named value between a dialog and a component. Its name tells where it lives: in the attribute block of the record, in another
// field, in the up vector, in a bolt structure, or else among the user-defined attributes of the stored component. Those are reached
// through the model's working list, which the caller has loaded.

#include <string>

#include "corpa/records/component.h"
#include "dialogs/object/engine/value_types.h"

bool joint_is_common_attribute(std::string_view name);  // stands in the block even of components that are known by their name

// Only the attribute block. 1: it has the name, even when the kind doesn't fit, which is logged.
int joint_layout_attr_from_db(const std::string& name, const db_joint_c_tag&, od_kind_e, od_value_s&);
int joint_layout_attr_to_db(const std::string& name, db_joint_c_tag&, od_kind_e, const od_value_s&);
int joint_get_layout_attribute(const std::string& name, const db_joint_c_tag&, od_kind_e, od_value_s&);  // 0 for all named components

// 1 the block took it, 0 another field or nobody needs it, -1 the record has no place for it.
int joint_dialog_attr_to_db_attr(const std::string& name, db_joint_c_tag&, od_kind_e, const od_value_s&);
void joint_dialog_attr_to_record(const std::string& name, db_joint_c_tag&, od_kind_e, const od_value_s&);  // then the working list gets it
void joint_db_attr_to_dialog_attr(const std::string& name, const db_joint_c_tag&, od_kind_e, od_value_s&);

// The same for components that are no connections. Their position fields keep their values when the dialog has none.
void dia_macro_attr_to_record(const std::string& name, db_macro_c_tag&, od_kind_e, const od_value_s&);
void dia_macro_record_to_attr(const std::string& name, const db_macro_c_tag&, od_kind_e, od_value_s&);

// The up vector and the bolt structures are made of several values. Those that don't come are the ones seen last, or this record's.
void joint_remember_composed_values(const db_component_fields_s&);

// For the model library: with a working list of its own. 1
int joint_set_attribute_by_name(const std::string& name, db_joint_c_tag&, int kind, const model::store::Value_t&);
