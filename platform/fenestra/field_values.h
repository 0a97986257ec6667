#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

// All that the fields of the current dialog hold, by their names: for whoever fills them anew and puts back what was typed meanwhile. Of a
// table the text holds the keys and records of its rows.

namespace fenestra {

using FieldValue_t = std::variant<int32_t, double, std::string>;

std::map<std::string, FieldValue_t> ReadFields();
bool WriteField(const std::string& field, const FieldValue_t&);  // runs no callback; false: no item of the menu has it

}  // namespace fenestra
