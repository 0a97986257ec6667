#pragma once

// What the current attribute gets for its unit kind: a formatter, a list or a button that opens a catalog. 0: the kind has none.

#include <string>

int od_set_attribute_formatter_by_unit_kind(int valueType, int unitKind);

bool od_unit_kind_has_list(int unitKind);
int od_attach_list_callback_by_unit_kind(int unitKind, const std::string& field);
int od_attach_select_callback(int unitKind, const std::string& field);

bool od_unit_kind_has_browse_button(int unitKind);
int od_add_browse_button_by_unit_kind(int unitKind, const std::string& field, int x, int y);  // the button is the current attribute then
int od_attach_select_button_callback(int unitKind, const std::string& button);
