#pragma once

// Records as texts, a line for each field, in which references stand as GUIDs: equal contents give equal texts whatever their
// identifiers. Only for the sources of this folder.

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "corpa/store/record.h"
#include "corpa/store/store.h"

namespace model {

// `path = value` lines; `nameOf` tells how to write a reference.
std::vector<std::string> fieldsAsText(const store::Record_s&, const std::function<std::string(int id)>& nameOf);
// Two ways to one place differ in the last digits.
std::vector<std::string> roundedFieldsAsText(const store::Record_s&, const std::function<std::string(int id)>& nameOf);

using FieldTexts_t = std::map<std::string, std::string>;  // path, value
// Into an empty record. False: a value cannot be read, or a list is absurdly long.
bool fieldsFromText(const FieldTexts_t&, const std::function<int(const std::string&)>& idOf, store::Record_s&);

std::string valueAsText(const store::Value_t&);
bool valueFromText(const std::string&, store::Value_t&);

// All objects of a database in that form, sorted. Identifiers, times and counts of changes are left out.
std::string dumpOf(const store::Store_c&);
constexpr std::string_view dumpEnd = "end\n";  // the last line: a dump that was cut off does not have it

}  // namespace model
