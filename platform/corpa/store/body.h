#pragma once

// Records as JSON objects, the form in which the file keeps them. Fields that equal those of an empty record are left out; numbers are
// written in their shortest exact form. Internal to the store.

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "corpa/store/record.h"

namespace model::store {

// Members of a body that the struct does not know (a newer program wrote them): the place where they stood and their text.
using Unknown_t = std::vector<std::pair<std::string, std::string>>;

void WriteBody(const Record_s& record, std::string& out, const Unknown_t* unknown = nullptr);  // appends
bool ReadBody(std::string_view json, Record_s& record, Unknown_t& unknown);                    // into an empty record; false: malformed
void WriteDifference(const Record_s& record, const Record_s& from, std::string& out);  // only the fields that it has otherwise; appends
// Both of one struct; whatever they have in the fields `but`.
bool SameBody(const Record_s& a, const Record_s& b, std::span<const std::string_view> but = {});

}  // namespace model::store
