/*
 * Turns an object id or the selection into a list of objects, splits it into what joins a cast
 * unit as a part and what joins as a sub-assembly, and has the model library make the change. The
 * commands add what surrounds the change: components are opened into their parts, the outcome is
 * highlighted, and the commit, where there is one, comes last. AddToCastUnit and
 * CreateCastUnitFromObjects do none of this, so whoever calls them has to.
 */
#include "misc/objects/cast_unit_commands.h"

#include <algorithm>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/questions/questions.h"
#include "fundora/log.h"
#include "misc/objects/assembly_commands.h"
#include "misc/objects/assembly_highlight.h"
#include "model/operations/selected_objects.h"
#include "view/selection/selection_table.h"

namespace {

// Sorted first, as std::unique drops just neighbouring duplicates.
Ids_t sortedSelection() {
    Ids_t ids;
    selt_collect_selected_ids(ids);
    std::ranges::sort(ids);
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

Ids_t objectList(int object) { return object == -1 ? sortedSelection() : Ids_t{object}; }

// An object's own id passes whatever its type, so a bar or an assembly can stay in the list; of
// the other ids, parts alone are kept.
Ids_t expandComponentsToParts(const Ids_t& objects) {
    Ids_t expanded;
    for (const int object : objects)
        for (const int id : mopOpenComponents({object}))
            if (id == object || models().GetObjectType(id) == DB_PART) expanded.push_back(id);
    return expanded;
}

struct Split_s {
    explicit Split_s(const Ids_t& objects) {
        for (const int id : objects) (models().GetAssemblyService()->IsCastUnitPart(id) ? parts : others).push_back(id);
    }
    Ids_t parts, others;
};

// Answers with the assembly that the target belongs to, not with the number added; 0 when nothing
// was added.
int addAsSubAssemblies(int target, const Ids_t& objects) {
    const asmAddition_s added = asmAddObjects(target, objects);
    if (added.count <= 0) return 0;
    if (added.hasMultiAssemblyComponent) logPrintf(1, "Multi assembly component added as subassembly!\n");
    return models().GetAssemblyOf(target);
}

bool showOutcome(int castUnit) {
    if (!castUnit) {
        msgShowInfoLabel("albl_Cast_unit_creation_failed");
        return false;
    }
    return asmHighlightAssembly(castUnit);
}

}  // namespace

int AddToCastUnit(int target, const Ids_t& objects, const std::function<void()>& typeWarning) {
    auto [parts, others] = Split_s(objects);
    std::erase_if(others, [](int id) {  // bars and bolts follow their parts
        const int type = models().GetObjectType(id);
        return type != DB_PART && type != DB_ASSEMBLY && !IsComponentType(type);
    });
    // If both lists are empty by now, the model isn't touched and the answer is 0.
    const int withParts = parts.empty() ? 0 : models().AddPartsToCastUnit(target, parts, typeWarning);
    return others.empty() ? withParts : addAsSubAssemblies(target, others);
}

int CreateCastUnitFromObjects(const Ids_t& objects, const std::function<void()>& typeWarning) {
    const auto [parts, others] = Split_s(objects);
    if (parts.empty()) {
        logPrintf(1, "Cast unit could not be created because no parts were selected.\n");
        msgShowMessageDialog("info", "cast_unit_not_created_no_parts_selected");
        return 0;
    }
    const int castUnit = models().CreateCastUnit(parts, typeWarning);
    // The unit has to exist first, as its id is the target. If the sub-assemblies can't join, the
    // unit still stands and is the answer.
    if (castUnit && !others.empty()) addAsSubAssemblies(castUnit, others);
    return castUnit;
}

int cmdAddToCastUnit(int object, int target) {
    const Ids_t objects = expandComponentsToParts(objectList(object));
    int castUnit = 0;
    if (!objects.empty()) showOutcome(castUnit = AddToCastUnit(target, objects, diaWarnCastUnitType));
    models().CommitChanges();
    return castUnit;
}

// An empty list fails without a message; a list without cast unit parts gets one from the creation
// and another from showOutcome.
bool cmdCreateCastUnit(const Ids_t& objects) {
    const Ids_t expanded = expandComponentsToParts(objects);
    return !expanded.empty() && showOutcome(CreateCastUnitFromObjects(expanded, diaWarnCastUnitType));
}

bool cmdCreateCastUnitFromSelectedObjects() {
    const bool isCreated = cmdCreateCastUnit(sortedSelection());
    models().CommitChanges();
    return isCreated;
}

bool cmdExplodeCastUnit(int object) {
    const Ids_t units = asmAssembliesOf(objectList(object));
    Ids_t related;
    // Collected before the units are exploded, since they can't be asked for their objects
    // afterwards.
    for (const int unit : units)
        for (const int member : models().GetCastUnitObjects(unit)) related.push_back(member);
    if (related.empty()) return false;
    bool isExploded = false;
    // |= calls the library for each unit, even after one has succeeded; || would stop there.
    for (const int unit : units) isExploded |= models().ExplodeCastUnit(unit);
    if (isExploded) asmHighlightAssembliesOf(related);
    models().CommitChanges();
    return isExploded;
}

bool cmdRemoveFromCastUnit(int object) {
    Ids_t objects = expandComponentsToParts(objectList(object));
    // Main parts last: else each part in turn would become the main one, only to leave as the next.
    std::ranges::stable_partition(objects, [](int id) { return models().GetMainPart(id) != id; });
    bool isRemoved = false;
    for (const int id : objects) isRemoved |= models().RemoveFromCastUnit(id);
    if (isRemoved) asmHighlightAssembliesOf(objects);
    models().CommitChanges();
    return isRemoved;
}
