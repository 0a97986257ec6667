#include "reports/content/relation_table.h"

int tplRelationTable_c::KeyOf(int id, int sub) {
    if (id == 0 || id == -1) return id;
    const auto [entry, isNew] = keys.try_emplace(uint64_t(uint32_t(sub)) << 32 | uint32_t(id), int(ids.size()) + 1);
    if (isNew) ids.emplace_back(id, sub);
    return entry->second;
}

std::pair<int, int> tplRelationTable_c::IdsOfKey(int key) const {
    return key >= 1 && size_t(key) <= ids.size() ? ids[key - 1] : std::pair(key == -1 ? -1 : 0, 0);
}

bool tplRelationTable_c::InsertSubRow(int id, int sub, int parent, int parentSub, int component, std::unique_ptr<tplObject_c> object) {
    const Place_s place{KeyOf(id, sub), KeyOf(parent, parentSub), component};
    if (!object || !index.emplace(place, object.get()).second) return false;
    rows.push_back({place, std::move(object)});
    return true;
}

tplObject_c* tplRelationTable_c::FindByKeys(int key, int parentKey, int component) const {
    const auto found = index.find({key, parentKey, component});
    return found == index.end() ? nullptr : found->second;
}

tplObject_c* tplRelationTable_c::FindSubRow(int id, int sub, int parent, int parentSub, int component) {
    const int key = KeyOf(id, sub);
    return FindByKeys(key, KeyOf(parent, parentSub), component);
}
