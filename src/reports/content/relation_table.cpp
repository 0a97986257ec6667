/*
 * Holds the objects of report rows, found by object, parent and component. Each pair of id and sub
 * gets a small key from 1 up, and a place is made of such keys.
 */
#include "reports/content/relation_table.h"

int tplRelationTable_c::KeyOf(int id, int sub) {
    if (id == 0 || id == -1) return id;
    if (lastKey && ids[size_t(lastKey) - 1] == std::pair(id, sub)) return lastKey;
    // `sub` fills the upper 32 bits; the cast of `id` keeps a negative one from spilling into
    // them. Key 1 belongs to ids[0].
    const auto [entry, isNew] = keys.try_emplace(uint64_t(uint32_t(sub)) << 32 | uint32_t(id), int(ids.size()) + 1);
    if (isNew) ids.emplace_back(id, sub);
    return lastKey = entry->second;
}

std::pair<int, int> tplRelationTable_c::IdsOfKey(int key) const {
    return key >= 1 && size_t(key) <= ids.size() ? ids[key - 1] : std::pair(key == -1 ? -1 : 0, 0);
}

bool tplRelationTable_c::InsertSubRow(int id, int sub, int parent, int parentSub, int component, std::unique_ptr<tplObject_c> object) {
    const Place_s place{KeyOf(id, sub), KeyOf(parent, parentSub), component};
    // A null object is refused before the index is touched, and a place already taken keeps its
    // first object.
    if (!object || !index.emplace(place, rows.size()).second) return false;
    rows.push_back({place, std::move(object)});
    return true;
}

tplObject_c* tplRelationTable_c::FindByKeys(int key, int parentKey, int component) const {
    const Place_s place{key, parentKey, component};
    // `last` is the row found most recently; a wrong guess costs only two comparisons.
    for (const size_t row : {last, last + 1})  // who asks for one value after another, row by row, needs no search
        if (row < rows.size() && rows[row] == place) return rows[last = row].object.get();
    const auto found = index.find(place);
    if (found == index.end()) return nullptr;
    last = found->second;
    return rows[last].object.get();
}

tplObject_c* tplRelationTable_c::FindSubRow(int id, int sub, int parent, int parentSub, int component) {
    const int key = KeyOf(id, sub);
    return FindByKeys(key, KeyOf(parent, parentSub), component);
}
