#pragma once

// The values of user-defined attributes as their dialog shows them. Nothing: the attribute of this type of object is not of that sort.

#include <optional>
#include <string>

std::optional<std::string> od_get_option_value_label(int objectType, const std::string& name, int value, bool withNumber);
std::optional<std::string> od_get_date_attribute_text(int objectType, const std::string& name, int value);  // empty when it isn't set
std::optional<std::string> od_format_attribute_value(int objectType, const std::string& name, const std::string& value);
