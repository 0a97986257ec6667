/*
 * Keeps one blank for each registered record type and makes new records by cloning it; a later
 * registration replaces an earlier one.
 */
#include "corpa/store/record.h"

#include <unordered_map>

namespace model::store {

namespace {

std::unordered_map<int32_t, const Record_s*>& blanks() {
    static std::unordered_map<int32_t, const Record_s*> blanks;
    return blanks;
}

}  // namespace

const Record_s& RawRecord_s::Blank() const {
    static const RawRecord_s blank;
    return blank;
}

bool RawRecord_s::Assign(const Record_s& from) {
    const auto* raw = dynamic_cast<const RawRecord_s*>(&from);
    if (raw) *this = *raw;
    return raw;
}

void RegisterRecord(const Record_s& record) {
    // Blank answers a static, so the pointer outlives a temporary argument.
    for (const int32_t type : record.Types()) blanks()[type] = &record.Blank();
}

std::shared_ptr<Record_s> MakeRecord(int32_t type) {
    const auto found = blanks().find(type);
    if (found == blanks().end()) return nullptr;
    auto record = found->second->Clone();
    // A struct's blank carries only its first type.
    record->type = type;
    return record;
}

}  // namespace model::store
