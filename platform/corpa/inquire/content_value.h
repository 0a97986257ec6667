#pragma once

// The tables of query.h for callers that take a value in its own type.

#include <optional>
#include <string_view>

#include "corpa/inquire/query.h"
#include "corpa/records/object.h"

namespace model {

// content: "PART", "NUT" … None also for an object that this content type does not describe.
std::optional<Value_t> GetContentValue(std::string_view content, int id, std::string_view name, int arg = 0, const QueryOptions_s& = {});
std::optional<Value_t> GetUserAttribute(int id, std::string_view name);
std::optional<Value_t> GetHistoryEntryValue(int id, int entry, std::string_view name);  // TYPE USER TIME COMMENT REVISION_CODE; from 0

const char* GetContentType(int id);  // the one that describes it best; null: none does

// What lists show under an assembly: its own members, the bolts and welds whose main part is among them, its sub-assemblies.
// Under a hierarchic object: the objects at it.
Ids_t GetListedMembers(int id);

}  // namespace model
