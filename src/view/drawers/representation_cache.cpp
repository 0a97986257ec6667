/*
 * Keeps the representation entry found for each object id. Equal entries are stored once and the
 * ids point to them. A compaction callback is registered together with the cache and carries the
 * ids over to their new numbers; a reset ends both, and the next question starts them again.
 */
#include "view/drawers/representation_cache.h"

#include <optional>
#include <set>

#include "base/model_library.h"
#include "groups/applied_representation.h"
#include "tables/numbered.h"

namespace {

struct Cache_s {
    // A set leaves its elements in place when others are added, so the pointers in ofObjects stay
    // good.
    std::set<diaRepresentationEntry_t> entries;  // few: most objects meet the same rules
    tables::Scattered_c<const diaRepresentationEntry_t*> ofObjects;
};
std::optional<Cache_s> cache;

constexpr char callbackName[] = "CreateRepresentationHash";

bool UpdateCacheIdsAfterCompactingCB(const IdMap_t& map) {
    if (!cache || !map) return false;
    // A second table, because a new id may equal an old one that is not yet visited. Ids for which
    // the map answers false are dropped.
    tables::Scattered_c<const diaRepresentationEntry_t*> moved;
    const char* asker = "RepresentationCache/UpdateCacheIdsAfterCompactingCB,1";
    cache->ofObjects.Each([&](int id, const diaRepresentationEntry_t* entry) {
        if (int now = 0; map(id, now, asker)) moved[now] = entry;
        asker = "RepresentationCache/UpdateCacheIdsAfterCompactingCB,2";
    });
    cache->ofObjects = std::move(moved);
    return true;
}

}  // namespace

void drEnsureRepresentationCache() {
    if (cache) return;
    cache.emplace();
    models().AddCompactionCallback(callbackName, UpdateCacheIdsAfterCompactingCB, 1);
}

int drResetRepresentationCache() {
    cache.reset();
    models().RemoveCompactionCallback(1, callbackName);
    return 1;
}

bool drForgetRepresentation(int id) { return cache && cache->ofObjects.Erase(id); }

const diaRepresentationEntry_t* drGetRepresentationRecord(int id, int objectClass) {
    drEnsureRepresentationCache();
    if (const diaRepresentationEntry_t* const* known = cache->ofObjects.Find(id)) return *known;
    diaRepresentationEntry_t entry;
    // A failure is not stored, so the same object is asked about again next time.
    if (!diaGetObjectRepresentation(id, objectClass, entry)) return nullptr;
    drEnsureRepresentationCache();  // the rules may have been loaded just now
    return cache->ofObjects[id] = &*cache->entries.insert(std::move(entry)).first;
}

std::vector<int> drListRepresentationCacheIds() {
    std::vector<int> ids;
    if (cache) cache->ofObjects.Each([&](int id, const diaRepresentationEntry_t*) { ids.push_back(id); });
    return ids;
}
