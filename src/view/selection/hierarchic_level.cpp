/*
 * Turns raw hits into the objects that get selected. filterPicked() leads them through steps whose
 * order matters: piece numbers are settled, hits climb to components or assemblies by the switches
 * and the level, the pick filter tests the outcome, and grids, reference models and tasks come
 * last. Each climb uses a list of holders from the nearest outwards. The level and the wheel's
 * pending step are shared by all picks, and the first hit whose depth is compared with the level
 * uses the step up, so even a question about a hit can change the level.
 */
#include "view/selection/hierarchic_level.h"

#include <algorithm>
#include <initializer_list>
#include <set>
#include <utility>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "dialogs/frame/status_bar.h"
#include "fundora/process.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/hit_lists.h"
#include "view/selection/object_kinds.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

constexpr int highestLevel = 9;
int s_HierarchicLevel = 0;
int pendingStep = 0;  // of the wheel, until a pick has compared the level with the depth of its object

const sel_select_filter_t& switches() { return sel_get_select_switches(); }

bool isOneOf(int type, std::initializer_list<int> types) { return std::ranges::find(types, type) != types.end(); }
bool isPart(int type) { return isOneOf(type, {SEL_PART, SEL_PART_INSIDE}); }
bool isAssembly(int type) { return isOneOf(type, {SEL_ASSEMBLY, SEL_ASSEMBLY_INSIDE}); }
bool isSurface(int type) { return isOneOf(type, {SEL_SURFACE, SEL_SURFACE_INSIDE}); }
bool isGrid(int type) { return isOneOf(type, {SEL_GRID, SEL_GRID_INSIDE}); }
bool isBoltGroup(int type) { return isOneOf(type, {SEL_BOLTS, SEL_BOLTS_INSIDE}); }
bool isReference(int type) { return isOneOf(type, {SEL_REFERENCE, SEL_REFERENCE_INSIDE}); }
bool isAssemblyMode() { return switches().select_assemblies || switches().select_objects_in_assemblies; }

drSelected_s whole(int id) { return {id, 0, sel_get_object_select_type(id)}; }

// ---- What holds an object

class Holders_c {  // from the nearest to the outermost
public:
    template <class Above_t>
    Holders_c(int id, Above_t above) : object(id) {
        while ((id = above(id)) && id != object && std::ranges::find(holders, id) == holders.end()) holders.push_back(id);
    }
    int Depth() const { return static_cast<int>(holders.size()); }
    // Too many steps end at the outermost holder. With holders 12 and 30, one step gives 12, five
    // give 30, and none gives the object.
    int Above(int steps) const { return steps < 1 || holders.empty() ? object : holders[std::min(steps, Depth()) - 1]; }

private:
    int object;
    std::vector<int> holders;
};

Holders_c assembliesOf(int object) {
    return {object, [](int id) {
                const int assembly = models().GetAssemblyOf(id);
                // An assembly may be answered with itself; the climb then goes on to its parent.
                return assembly == id ? models().GetAssemblyService()->GetParentAssembly(id) : assembly;
            }};
}

Holders_c componentsOf(int object) {  // inside the one that is being edited
    return {object, [](int id) {
                const int father = models().GetFather(id);
                // Ending at the edited component keeps it out of the depth, so levels count from
                // inside it.
                return father == id || father == models().GetEditedComponentId() ? 0 : father;
            }};
}

Holders_c referencesOf(int object) {
    // Needed only during this call: the constructor climbs the whole chain before the hierarchy
    // goes.
    const auto hierarchy = models().CreateReferenceHierarchy();
    return {object, [&](int id) { return hierarchy->GetParent(id); }};
}

// After a turn of the wheel the level is what the object has, so that the next turn shows at once. Answers the steps to climb.
int selt_apply_pending_level(int depth, int steps) {
    if (!pendingStep) return steps;
    steps = std::clamp(steps, 0, depth);
    // Levels beyond the depth would make turns of the wheel without effect. With assemblies
    // selected, level 6, one turn down and depth 2, the 5 is first cut to 2 and then lowered to 1,
    // so the pick changes at once.
    int level = switches().select_assemblies ? std::min(depth, s_HierarchicLevel) : steps;
    if (pendingStep == -1 && level == depth) --level;
    s_HierarchicLevel = std::max(level, 0);
    pendingStep = 0;
    diaUpdatePickStatus();
    // With assemblies selected the steps come back merely clamped, since there the level counts
    // from the other end. Otherwise the corrected level is itself the number of steps.
    return switches().select_assemblies ? steps : s_HierarchicLevel;
}

int assemblyAtLevel(int id, bool partsStay) {  // 0 none
    const Holders_c assemblies = assembliesOf(id);
    const int depth = assemblies.Depth(), type = sel_get_object_select_type(id);
    // An object that may not stay itself starts with one step, to its nearest assembly.
    const bool mayStay = isAssembly(type) || (partsStay && isPart(type));
    int steps = mayStay ? 0 : 1;
    // Counted down from the outermost: depth 3 and level 1 give 2 steps, level 0 gives all 3.
    if (switches().select_assemblies && depth > s_HierarchicLevel) steps = depth - s_HierarchicLevel;
    if (!switches().select_assemblies && s_HierarchicLevel) steps = std::min(depth, s_HierarchicLevel);
    const int found = assemblies.Above(selt_apply_pending_level(depth, steps));
    // Still the object itself though it may not stay means that no assembly was reached.
    return found != id || mayStay ? found : 0;
}

int componentAtLevel(int id) {  // the object itself outside components
    const Holders_c components = componentsOf(id);
    // At least one step, so the nearest component is the lowest answer. With custom objects
    // selected, depth 3 and level 1 give 2 steps; otherwise the level is the number of steps.
    return components.Above(std::max(1, switches().sel_custom_objects ? components.Depth() - s_HierarchicLevel : s_HierarchicLevel));
}

}  // namespace

// ---- The level

int sel_get_hierarchic_level() { return s_HierarchicLevel; }

bool sel_change_hierarchic_level(int direction) {
    pendingStep = direction >= 1 ? 1 : -1;
    // A turn at either end leaves the level alone but still counts as pending.
    s_HierarchicLevel = std::clamp(s_HierarchicLevel + pendingStep, 0, highestLevel);
    diaUpdatePickStatus();
    return true;
}

void sel_reset_hierarchic_level() {
    s_HierarchicLevel = pendingStep = 0;
    diaUpdatePickStatus();
}

// ---- One hit

bool sel_pick_goes_to_assembly(int id, int type) {
    if (!switches().select_assemblies)
        return switches().select_objects_in_assemblies && (isPart(type) || isAssembly(type)) && s_HierarchicLevel >= 1;
    const int depth = assembliesOf(id).Depth();
    // With the switch for parts off, a part can't be the answer at any level.
    if ((isPart(type) && !switches().sel_parts) || s_HierarchicLevel < depth) return true;
    // The level is at or beyond the depth here. A pending turn down may bring it just below, and
    // then this pick goes to an assembly after all.
    selt_apply_pending_level(depth, 0);
    return s_HierarchicLevel < depth;
}

bool sel_pick_goes_to_component(int id) {
    return (switches().sel_custom_objects && s_HierarchicLevel < componentsOf(id).Depth()) ||
           (switches().sel_objects_in_joints && s_HierarchicLevel >= 1);
}

drSelected_s sel_map_picked_object(const drSelected_s& hit) {
    if (isOneOf(hit.type, {SEL_ANALYSIS_PART, SEL_ANALYSIS_NODE, SEL_ANALYSIS_LINK, SEL_GRID_PLANE})) return hit;
    if (sel_pick_goes_to_assembly(hit.id, hit.type)) {
        // 0 means that there is no assembly to go to; the hit then stays as it is.
        const int assembly = assemblyAtLevel(hit.id, false);
        return assembly ? whole(assembly) : hit;
    }
    if (!sel_pick_goes_to_component(hit.id)) return hit;
    drSelected_s component = whole(componentAtLevel(hit.id));
    // The climb ended where it began, so the hit is on the component itself. whole() has cleared
    // the piece, which is put back.
    if (component.id == hit.id && isOneOf(hit.type, {SEL_JOINT, SEL_MACRO, SEL_JOINT_INSIDE, SEL_MACRO_INSIDE})) component.sub = hit.sub;
    return component;
}

// ---- Lists

void sel_remove_repeated_hits(drSelection_t& picked) {
    std::set<std::pair<int, int>> seen;
    std::erase_if(picked, [&](const drSelected_s& hit) { return !seen.emplace(hit.id, hit.sub).second; });
}

namespace {

class AllowedTypes_c {
public:
    bool Has(int type) const { return std::ranges::find(types, type) != types.end(); }
    bool HasEither(int type) const { return Has(type) || Has(type + 100); }  // also inside components

private:
    // Read once per pick, so that its steps judge by the same list.
    std::vector<int> types = selt_get_selectable_types();
};

bool addAssemblyMembers(drSelection_t& picked) {  // false: there were none
    // Fixed before the loop: members are appended to the same list and must not bring in members
    // themselves. Access by index stays valid while the list grows.
    const size_t count = picked.size();
    for (size_t i = 0; i < count; ++i) {
        if (!isPart(picked[i].type) && !isSurface(picked[i].type)) continue;
        if (const Ids_t members = models().GetRelated(picked[i].id, model::MEMBERS_OF_ASSEMBLY); members.size() >= 2)
            for (const int member : members) picked.push_back(whole(member));
    }
    if (picked.size() == count) return false;
    sel_remove_repeated_hits(picked);
    return true;
}

void sortOutPieces(drSelection_t& picked, const AllowedTypes_c& allowed) {
    constexpr int toPieceType = SEL_BOLT - SEL_BOLTS;
    bool hasCleared = false;
    for (drSelected_s& hit : picked) {
        const bool isPartLike = isPart(hit.type) || isSurface(hit.type) || isOneOf(hit.type, {SEL_CUT, SEL_CUT_INSIDE});
        // Hits without a piece need no sorting out, and neither do those on parts, surfaces and
        // cuts while corners can be selected: they keep their piece number.
        if (!hit.sub || !(isBoltGroup(hit.type) || (isPartLike && !allowed.HasEither(SEL_CORNER)))) continue;
        // A piece that can stand alone gets the type of a piece. For any other the number is
        // cleared and the hit means the whole object.
        if (allowed.HasEither(SEL_BOLT) || (isPartLike ? models().HasSubObject(hit.id, hit.sub) : selt_is_sub_object_hit(hit))) {
            hit.type += toPieceType;
        } else {
            hit.sub = 0;
            hasCleared = true;
        }
    }
    // Two bolts of one group may now be the same hit twice.
    if (hasCleared) sel_remove_repeated_hits(picked);
    // Bolts that count as pieces have changed their type above and so aren't caught here.
    if (!allowed.HasEither(SEL_BOLT_GROUP))
        std::erase_if(picked, [](const drSelected_s& hit) { return isBoltGroup(hit.type) && !hit.sub; });
}

// A component whose own switch is off counts as picked by its pieces: then a filter that has no rule for components is asked about them.
bool isLeftOut(const drSelected_s& component, int piece, const AllowedTypes_c& allowed) {
    return component.id != piece && !allowed.Has(component.type) && !sel_select_filter_means(component.id, piece);
}

void mapHits(drSelection_t& picked, const AllowedTypes_c& allowed) {
    for (drSelected_s& hit : picked) {
        const int piece = hit.id;
        if (hit.type != SEL_REFERENCE) {
            hit = sel_map_picked_object(hit);
            // An empty hit is only a mark; these are removed after the loop, which must not lose
            // its place.
            if (isLeftOut(hit, piece, allowed)) hit = {};
        } else if (isAssemblyMode()) {
            // Only the pending turn is settled here. The hit climbs after the filter, in
            // mapReference().
            selt_apply_pending_level(referencesOf(hit.id).Depth(), s_HierarchicLevel);
        }
    }
    std::erase_if(picked, [](const drSelected_s& hit) { return !hit.id; });
}

void chooseGridsOrLines(drSelection_t& picked, const AllowedTypes_c& allowed) {
    if (!allowed.HasEither(SEL_GRID)) return;
    // Where single lines can be selected, hits on the whole grid go; where they can't, hits on
    // lines come to mean the whole grid.
    if (allowed.Has(SEL_GRID_PLANE)) std::erase_if(picked, [](const drSelected_s& hit) { return isGrid(hit.type) && !hit.sub; });
    for (drSelected_s& hit : picked)
        if (isGrid(hit.type) && !allowed.Has(SEL_GRID_PLANE)) hit.sub = 0;
}

void mapReference(drSelected_s& hit) {
    constexpr int handle = 1000000;
    const Holders_c holders = referencesOf(hit.id);
    if (isAssemblyMode()) {
        // Level 0 with assemblies selected gives the outermost holder. A level beyond the depth
        // makes the steps negative, which leaves the object itself.
        hit.id = holders.Above(switches().select_assemblies ? holders.Depth() - s_HierarchicLevel : s_HierarchicLevel);
        hit.sub = 1;
    } else {
        hit.id = holders.Above(holders.Depth());
        hit.sub = hit.sub == handle ? handle : 0;
    }
}

void replaceByTasks(drSelection_t& picked, bool tasksStay) {
    const auto service = models().CreateTaskService();
    // The count is taken first, since further tasks are appended and must not be looked up in
    // turn.
    for (size_t i = 0, count = picked.size(); i < count; ++i) {
        const int id = picked[i].id, father = models().GetFather(id);
        if (tasksStay && isOneOf(models().dbGetObjectType(id), {70, DB_TASK})) {
            picked[i].sub = 0;
            continue;
        }
        Ids_t tasks = service->TasksOf(id);
        // A piece of a component also takes the tasks of that component.
        if (father != id) std::ranges::copy(service->TasksOf(father), std::back_inserter(tasks));
        if (tasks.empty()) continue;
        // The first task takes the place of the hit, which keeps the order of the best hits; the
        // others go to the end. A hit without tasks stays.
        picked[i] = whole(tasks.front());
        std::transform(tasks.begin() + 1, tasks.end(), std::back_inserter(picked), whole);
    }
}

void replaceByAssemblies(drSelection_t& picked, bool partsStay) {
    for (drSelected_s& hit : picked)
        if (!isAssembly(hit.type)) hit = whole(assemblyAtLevel(hit.id, partsStay));
    std::erase_if(picked, [](const drSelected_s& hit) { return !hit.id; });
}

// Hits in a component of the wanted kind become that component, those in the other kind go, and
// those outside components stay as they are.
void replaceByComponents(drSelection_t& picked, int wanted, int other) {
    for (drSelected_s& hit : picked) {
        const int component = componentAtLevel(hit.id), kind = models().dbGetObjectType(component);
        if (component != hit.id && kind == wanted) hit = whole(component);
        if (component != hit.id && kind == other) hit = {};
    }
    std::erase_if(picked, [](const drSelected_s& hit) { return !hit.id; });
}

enum Wanted_e { WhatSwitchesSay, ThePiecesThemselves };

void filterPicked(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2, Wanted_e wanted) {
    constexpr int altKey = 18, firstFace = 100000;
    const bool isAltHeld = tools::getasynckeystate(altKey);
    // Alt over hits on sub-objects keeps just these and passes over the switches, the level and
    // the filter.
    if (isAltHeld && std::ranges::any_of(picked, selt_is_sub_object_hit)) {
        std::erase_if(picked, [](const drSelected_s& hit) { return !selt_is_sub_object_hit(hit); });
    } else {
        if (!wantsOne) std::erase_if(picked, selt_is_sub_object_hit);
        const bool takesMembers = isAltHeld && sel_assembly_selection_enabled();
        // Only the best hit of a click brings in its assembly. wantsOne is then cleared, or the
        // last line would cut the members off again.
        if (takesMembers && wantsOne && !picked.empty()) picked.resize(1);
        if (takesMembers && addAssemblyMembers(picked)) wantsOne = false;

        const AllowedTypes_c allowed;
        // Pieces come before mapHits(), which replaces type and piece number. The filter comes
        // after it, to test the component or assembly and not what was hit in it, but before
        // grids, because it needs the piece number to find a grid's line.
        sortOutPieces(picked, allowed);
        if (!takesMembers && wanted == WhatSwitchesSay) mapHits(picked, allowed);
        sel_apply_select_filter_to_picks(picked);
        chooseGridsOrLines(picked, allowed);
        for (drSelected_s& hit : picked) {
            if ((isSurface(hit.type) || hit.type == SEL_POUR_BREAK) && hit.sub >= firstFace) hit.sub = 0;
            // After the filter, which has climbed on a copy. Done earlier, the filter would climb
            // a second time from the holder.
            if (isReference(hit.type) && !switches().sel_objects_in_joints) mapReference(hit);
        }
        if (switches().select_tasks) replaceByTasks(picked, true);
    }
    // Equal corners mean a click; a rectangle keeps all its hits.
    if (wantsOne && x1 == x2 && y1 == y2 && !picked.empty()) picked.resize(1);
}

}  // namespace

void sel_filter_picked_list(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2) {
    filterPicked(picked, wantsOne, x1, y1, x2, y2, WhatSwitchesSay);
}

void sel_filter_picked_pieces(drSelection_t& picked, bool& wantsOne, double x1, double y1, double x2, double y2) {
    filterPicked(picked, wantsOne, x1, y1, x2, y2, ThePiecesThemselves);
}

drSelected_s sel_map_reference_hit(drSelected_s hit) {
    mapReference(hit);
    return hit;
}

void sel_pick_assemblies(drSelection_t& picked) { replaceByAssemblies(picked, false); }
void sel_pick_assemblies_or_parts(drSelection_t& picked) { replaceByAssemblies(picked, true); }
void sel_pick_joints(drSelection_t& picked) { replaceByComponents(picked, DB_JOINT, DB_MACRO); }
void sel_pick_macros(drSelection_t& picked) { replaceByComponents(picked, DB_MACRO, DB_JOINT); }
void sel_pick_tasks(drSelection_t& picked) { replaceByTasks(picked, false); }

void sel_pick_grid_lines(drSelection_t& picked) {
    std::erase_if(picked, [](const drSelected_s& hit) { return !hit.sub; });
}

bool sel_replace_selection_by_list(const drSelection_t& list) {
    selt_unselect_all();
    selt_add_list(list, true);
    return true;
}

bool sel_select_object_and_members(const drSelection_t& list) {
    Ids_t ids;
    for (const drSelected_s& row : list)
        if (!row.sub) ids.push_back(row.id);
    ids = models().MapSelection(ids);
    // Checked before anything is unselected, so a list without whole objects leaves the selection
    // alone.
    if (ids.empty()) return false;
    selt_unselect_all();
    for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    return true;
}
