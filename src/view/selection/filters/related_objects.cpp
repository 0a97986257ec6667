/*
 * Finds the objects that stand for a given one under a category: the object itself if its type
 * fits, and those around it, such as its part, fathers, assemblies or tasks. GetRelatedObjects
 * picks the way by category and leaves the climbing to the helpers, which gather identifiers
 * through addOnce. A missing or repeated identifier ends a climb, so it stops at the top and would
 * stop in a ring too.
 */
#include "view/selection/filters/related_objects.h"

#include <algorithm>

#include "base/model_library.h"
#include "calvix/part.h"
#include "groups/rules/categories.h"

namespace {

bool isOneOf(int type, std::initializer_list<int> types) { return std::ranges::count(types, type); }

// Zero and negative identifiers count as none. The answer tells the climbing loops whether to go
// on.
bool addOnce(std::vector<int>& ids, int id) {
    if (id <= 0 || std::ranges::count(ids, id)) return false;
    ids.push_back(id);
    return true;
}

void addFathers(int id, std::vector<int>& related) {
    for (int father; (father = models().GetFather(id)) != id && addOnce(related, father);) id = father;
}

int assemblyOf(int id) {  // of bolts and welds that of the part to which they hold the others
    const int type = models().dbGetObjectType(id), assembly = models().GetAssemblyOf(id);
    if (assembly || !isOneOf(type, {DB_SCREW, DB_WELDING})) return assembly;
    const Ids_t parts = models().GetConnection(id).parts;
    return parts.empty() ? 0 : models().GetAssemblyOf(parts[0]);
}

void addAssemblies(int id, std::vector<int>& related) {  // up to the outermost one
    const auto parentOf = [](int assembly) { return models().GetAssemblyService()->GetParentAssembly(assembly); };
    int assembly = assemblyOf(id);
    // An object that is its own assembly starts from the parent, or the loop below would stop at
    // once.
    if (assembly == id) assembly = parentOf(id);
    while (assembly != id && addOnce(related, assembly)) assembly = parentOf(assembly);
}

void addTasks(int id, std::vector<int>& related) {
    const auto service = models().CreateTaskService();
    // Tasks are looked up for the object and for each of its fathers; one found twice is added
    // once.
    std::vector<int> holders{id};
    addFathers(id, holders);
    for (const int holder : holders)
        for (const int task : service->TasksOf(holder)) addOnce(related, task);
}

}  // namespace

bool BelongsToOnePart(int type) { return isOneOf(type, {DB_FITTING, DB_ANTIMATERIAL, DB_CUT, DB_ADDMATERIAL, DB_WELD_CUT, DB_CHAMFER}); }

bool GetRelatedObjects(std::string_view category, int id, std::vector<int>& related) {
    const int type = models().dbGetObjectType(id);
    // A category that lists one of the two general types takes in objects of every type.
    if (std::ranges::any_of(CategoryObjectTypes(category), [&](int of) {
            return isOneOf(of, {type, DB_HIERARCHIC_OBJECT, diaAnyObjectType});
        }))
        related.push_back(id);

    if (category == "co_part") {
        if (BelongsToOnePart(type))
            related.push_back(models().GetOwner(type, id));
        else if (type == DB_ANALYSIS_PART)
            if (coAnalysisPart_c part; part.Select(id)) addOnce(related, part.GetPhysicalPart());
    } else if (category == "co_component") {
        addFathers(id, related);
    } else if (category == "co_assembly" || category == "LogicalBuildingAreaCategory") {
        // A component gives the assemblies of its children, not its own.
        for (const int member : isOneOf(type, {DB_JOINT, DB_MACRO}) ? models().GetChildren(id) : std::vector{id})
            addAssemblies(member, related);
    } else if (IsReferenceCategory(category)) {
        addOnce(related, models().GetOwner(DB_FOREIGN_OBJECT, id));
    } else if (category == "co_task") {
        addTasks(id, related);
    } else if (category == "co_pour_object" && type == DB_PART) {
        for (const int pour : models().GetRelated(id, DB_POUR_OBJECT)) addOnce(related, pour);
        // True even when the list is empty, unlike in the other categories.
        return true;
    }
    return !related.empty();
}
