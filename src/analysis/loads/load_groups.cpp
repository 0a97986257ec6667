/*
 * Lists, reads, inserts, changes and deletes the load groups of the model, and turns directions
 * into text and back. The functions work on records through coLoadGroup_c and commit nothing, so a
 * caller has to commit when it is done.
 */
#include "analysis/loads/load_groups.h"

#include <algorithm>

#include "analysis/loads/current_load_group.h"
#include "base/model_library.h"
#include "calvix/part.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/crud.h"

namespace {
constexpr const char* directions[] = {"x", "y", "z", "-x", "-y", "-z"};
}

std::vector<loadmGroup_s> loadmListGroups() {
    std::vector<loadmGroup_s> groups;
    coLoadGroup_c().ForEach([&](int id, const std::string& name) { groups.push_back({id, name}); });
    return groups;
}

std::optional<db_loadgroup_s> loadmReadGroup(int id) {
    coLoadGroup_c group;
    return id > 0 && group.Select(id) ? std::optional(group.Record()) : std::nullopt;
}

int loadmInsertGroup(db_loadgroup_s record) {
    coLoadGroup_c group;
    group.Record() = std::move(record);
    if (!group.Insert()) return 0;
    // Set without telling the dialogs; whoever inserts refreshes them afterwards.
    if (!diaGetCurrentLoadGroup()) diaLoadMUseLoadGroup(group.GetId());
    return group.GetId();
}

bool loadmModifyGroup(const db_loadgroup_s& record) {
    coLoadGroup_c group;
    // The stored group is selected by the record's identifier, then overwritten as a whole, so the
    // caller passes a complete record, best one from loadmReadGroup.
    if (!group.Select(record.id)) return false;
    group.Record() = record;
    return group.Modify();
}

std::vector<int> loadmAreasLoadedBy(int id) {
    std::vector<int> parts = productmodel::Structural().ObjectIds(DB_ANALYSIS_PART);
    std::erase_if(parts, [id](int part) {
        coAnalysisPart_c object;
        return !object.Select(part) || !object.Record().loadGeneration.contains(id);
    });
    return parts;
}

bool loadmDeleteGroup(int id) {
    // What refers to the group goes first, then the group: its identifier is taken out of the
    // analysis parts, and its loads are deleted.
    for (const int part : loadmAreasLoadedBy(id)) {
        coAnalysisPart_c object;
        if (object.Select(part) && object.Record().loadGeneration.erase(id)) object.Modify();
    }
    for (const int load : models().GetLoadsOfGroup(id)) models().DeleteObject(load);
    coLoadGroup_c group;
    return group.Select(id) && group.Delete();
}

// Directions count from 1, the array from 0: "-x" stands at index 3 and is direction 4. Any other
// number gives an empty text.
std::string loadmDirectionText(int direction) { return direction >= 1 && direction <= 6 ? directions[direction - 1] : ""; }
int loadmDirectionFromText(const std::string& text) {
    const auto found = std::ranges::find(directions, text);
    return found == std::end(directions) ? 0 : static_cast<int>(found - directions) + 1;
}
