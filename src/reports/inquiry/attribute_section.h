#pragma once

// Values of an object by name, and the section of a report that lists its user-defined attributes.

#include <optional>
#include <string>

#include "reports/inquiry/inquiry_texts.h"
#include "reports/inquiry/report_lines.h"

class coCommonObject_c;

bool io_inquire_get_attribute(const coCommonObject_c&, const char* name, io_inquire_value_t&);  // false leaves the value as it is
inline bool io_inquire_get_model_attribute(const coCommonObject_c& object, const char* name, io_inquire_value_t& value) {
    return io_inquire_get_attribute(object, name, value);  // objects always answer for the current model
}

void io_inquire_add_user_attributes(int id, io_inquire_lines_t&, bool trimmed);
std::optional<std::string> io_get_attribute_text(int id, const std::string& name);  // as its dialog shows it; none: nobody has defined it
std::string io_inquire_owner_name(int user);                                        // 0: everyone
