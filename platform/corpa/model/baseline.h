#pragma once

// The baseline is the state that all who share the model know; what changed since goes into the next packet. Only for the sources of this
// folder.

#include <optional>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"

namespace model {

constexpr const char* baselineKey = "baseline";
constexpr const char* baselineStamp = "baseline_stamp";
int stampOfBaseline();                  // the last commit that all who share the model know
bool travels(int type);                 // with the packets of a shared model
bool isForAll(const store::Object_s&);  // as travels, and a view that is named and shared

Ids_t changedSince(int stamp, const store::Store_c& database);
std::vector<const db_deleted_s*> deletedSince(int stamp, int database);

void setQuietly(const char* key, std::optional<store::Value_t> value);  // not undone

}  // namespace model
