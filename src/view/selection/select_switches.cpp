/*
 * Translates the switches of the selection into lists of selection types. Pickers get theirs from
 * a table of rules, one switch to a set of types, with additions for assemblies and tasks.
 * Commands that ask for certain objects add types through the other functions, several of which
 * also look at the switches. A changed switch reaches the picker when sel_apply_switches_to_picker
 * runs.
 */
#include "view/selection/select_switches.h"

#include <algorithm>
#include <initializer_list>

#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "fundora/log.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/model_selection.h"
#include "view/selection/selection_table.h"

namespace {

// Either switch is enough for the types inside components to be added.
bool areComponentsOpen(const sel_select_filter_t& switches) { return switches.sel_objects_in_joints || switches.sel_custom_objects; }

bool has(const std::vector<int>& types, int type) { return std::ranges::find(types, type) != types.end(); }
void addMissing(std::vector<int>& types, std::initializer_list<int> wanted) {
    for (const int type : wanted)
        if (!has(types, type)) types.push_back(type);
}

// Names a switch by a pointer to member, so that one loop can test them all. The second list is
// used just while components are open.
struct Rule_s {
    int sel_select_filter_t::*isOn;
    std::vector<int> types, inComponents;
};
const std::vector<Rule_s>& rules() {  // in the order in which pickers get the types
    using s = sel_select_filter_t;
    // A type may stand under several switches: corners come with parts and with surfaces, so they
    // remain while one of the two is on. Nothing removes the repeats when both are.
    static const std::vector<Rule_s> all{
        {&s::sel_points, {SEL_POINT}, {SEL_POINT_INSIDE}},
        {&s::sel_construction_lines, {SEL_LINE}, {SEL_LINE_INSIDE}},
        {&s::sel_reference_models, {SEL_REFERENCE}, {SEL_REFERENCE_INSIDE}},
        {&s::sel_parts, {SEL_PART, SEL_CORNER, SEL_POUR, SEL_POUR_PART}, {SEL_PART_INSIDE, SEL_CORNER_INSIDE}},
        {&s::sel_pour_breaks, {SEL_POUR_BREAK}, {}},
        {&s::sel_surfaces, {SEL_SURFACE, SEL_CORNER}, {SEL_SURFACE_INSIDE, SEL_CORNER_INSIDE}},
        {&s::sel_joints, {SEL_JOINT, SEL_MACRO}, {SEL_JOINT_INSIDE, SEL_MACRO_INSIDE}},
        {&s::word13, {SEL_FITTING}, {SEL_FITTING_INSIDE}},
        {&s::sel_cuts, {SEL_CUT}, {SEL_CUT_INSIDE}},
        {&s::word15, {SEL_CUT}, {SEL_CUT_INSIDE}},
        {&s::word15, {SEL_ADDED_PART}, {SEL_ADDED_PART_INSIDE}},
        {&s::word15, {SEL_CUT}, {SEL_CUT_INSIDE}},
        {&s::sel_screws, {SEL_BOLTS, SEL_BOLT_GROUP}, {SEL_BOLTS_INSIDE, SEL_BOLT_GROUP_INSIDE}},
        {&s::sel_single_screws, {SEL_BOLTS, SEL_BOLT}, {SEL_BOLTS_INSIDE, SEL_BOLT_INSIDE}},
        {&s::sel_weldings, {SEL_WELD}, {SEL_WELD_INSIDE}},
        {&s::sel_grid, {SEL_GRID}, {SEL_GRID_INSIDE}},
        {&s::sel_components, {SEL_COMPONENT}, {SEL_COMPONENT_INSIDE}},
        {&s::sel_rebars, {SEL_REBAR}, {SEL_REBAR_INSIDE}},
        {&s::word23, {SEL_SPLICE}, {SEL_SPLICE_INSIDE}},
        {&s::sel_loads, {SEL_LOAD}, {SEL_LOAD_INSIDE}},
        {&s::sel_analysisparts, {SEL_ANALYSIS_PART}, {SEL_ANALYSIS_PART_INSIDE}},
        {&s::sel_analysisnodes, {SEL_ANALYSIS_NODE}, {SEL_ANALYSIS_NODE_INSIDE}},
        {&s::sel_analysisnodelinks, {SEL_ANALYSIS_LINK}, {SEL_ANALYSIS_LINK_INSIDE}},
        {&s::sel_planes, {SEL_PLANE}, {SEL_PLANE_INSIDE}},
        {&s::sel_grid_line, {SEL_GRID, SEL_GRID_PLANE}, {SEL_GRID_INSIDE, SEL_GRID_PLANE_INSIDE}},
        {&s::sel_distances, {SEL_DISTANCE}, {SEL_DISTANCE_INSIDE}},
        {&s::sel_all, {SEL_SKETCH_ITEM}, {}},
    };
    return all;
}

// hasVariant tells whether type + 100 may be offered too. Without it the kind gives the plain
// type, even while components are open.
struct PickType_s {
    int kind, type;
    bool hasVariant = true;
};
// Several kinds may share a type, as the loads do, but each kind stands here once: the search
// takes the first match.
constexpr PickType_s pickTypes[] = {
    {DB_POINT, SEL_POINT},
    {DB_PART, SEL_PART},
    {DB_JOINT, SEL_JOINT},
    {DB_MACRO, SEL_MACRO},
    {DB_RASTER, SEL_GRID, false},
    {DB_FITTING, SEL_FITTING},
    {DB_SCREW, SEL_BOLTS},
    {DB_ANTIMATERIAL, SEL_CUT},
    {DB_CUT, SEL_CUT},
    {DB_WELDING, SEL_WELD},
    {DB_ASSEMBLY, SEL_ASSEMBLY},
    {DB_PLANE, SEL_PLANE},
    {DB_ADDMATERIAL, SEL_ADDED_PART},
    {DB_WELD_CUT, SEL_CUT},
    {DB_COMPONENT, SEL_COMPONENT, false},
    {DB_REBAR, SEL_REBAR},
    {DB_FOREIGN_OBJECT, SEL_REFERENCE},
    {DB_LOADM_LOAD, SEL_LOAD},
    {DB_POINT_LOAD, SEL_LOAD},
    {DB_LINE_LOAD, SEL_LOAD},
    {DB_AREA_LOAD, SEL_LOAD},
    {DB_UNIFORM_LOAD, SEL_LOAD},
    {DB_DISTANCE, SEL_DISTANCE},
    {DB_SKETCH_ITEM, SEL_SKETCH_ITEM, false},
    {DB_TEMPERATURE_LOAD, SEL_LOAD},
    {DB_SURFACING, SEL_SURFACE},
    {DB_REBAR_SPLICE, SEL_SPLICE},
    {DB_ANALYSIS_PART, SEL_ANALYSIS_PART, false},
    {DB_ANALYSIS_NODE, SEL_ANALYSIS_NODE, false},
    {DB_ANALYSIS_NODELINK, SEL_ANALYSIS_LINK, false},
    {DB_TASK, SEL_TASK, false},
    {DB_HIERARCHIC_DEFINITION, SEL_HIERARCHY, false},
    {DB_HIERARCHIC_OBJECT, SEL_HIERARCHY_NODE, false},
    {DB_POUR_BREAK, SEL_POUR_BREAK, false},
    {DB_POUR_OBJECT, SEL_POUR, false},
    {DB_REFERENCE_MODEL, SEL_REFERENCE},
    {DB_REFERENCE_MODEL_OBJECT, SEL_REFERENCE},
    {DB_EXTERNAL_OBJECT, SEL_REFERENCE},
    {DB_POUR_PART, SEL_POUR_PART, false},
};

void addComponentTypes(std::vector<int>& types, int type) {
    // With custom objects on, a command that asks for components also gets the selectable types
    // above 100, thus objects inside them.
    if (sel_get_select_switches().sel_custom_objects)
        for (const int variant : sel_get_selectable_types(sel_get_select_switches()))
            if (variant > 100) types.push_back(variant);
    // The wanted type and its variant go in whatever the switches say, unless the loop above has
    // brought them already.
    addMissing(types, {type, type + 100});
}

}  // namespace

// One instance for the program, created with the default switches at the first call. The reference
// stays valid, so callers may write through it.
sel_select_filter_t& sel_get_select_switches() {
    static sel_select_filter_t switches;
    return switches;
}

int sel_apply_switches_to_picker() {
    const sel_select_filter_t& switches = sel_get_select_switches();
    // Filter, sorter and types are set together, so nothing that a command has set there before
    // outlasts this call.
    selt_set_pick_filter(sel_filter_picked_list);
    selt_set_pick_sorter(nullptr);
    selt_set_select_views_on_empty_pick(switches.sel_views);
    selt_set_selectable_types(sel_get_selectable_types(switches));
    // The length of the list, in which a type that two switches bring counts twice.
    return static_cast<int>(selt_get_selectable_types().size());
}

std::vector<int> sel_get_selectable_types(const sel_select_filter_t& switches) {
    std::vector<int> types;
    for (const Rule_s& rule : rules()) {
        if (!(switches.*rule.isOn)) continue;
        types.insert(types.end(), rule.types.begin(), rule.types.end());
        // Variants follow directly after the plain types of their rule, which keeps the order of
        // the rules for pickers.
        if (areComponentsOpen(switches)) types.insert(types.end(), rule.inComponents.begin(), rule.inComponents.end());
    }
    const bool takesTasks = switches.select_tasks || switches.select_objects_in_tasks;
    // Parts inside components become selectable as well when assemblies or tasks are in play, even
    // if components are closed. This depends on parts being selectable at all.
    if (has(types, SEL_PART) && (switches.select_assemblies || switches.select_objects_in_assemblies || takesTasks))
        addMissing(types, {SEL_PART_INSIDE});
    if (switches.select_assemblies) addMissing(types, {SEL_ASSEMBLY, SEL_ASSEMBLY_INSIDE});
    if (takesTasks) addMissing(types, {SEL_TASK});
    return types;
}

void sel_add_pick_types_for_kind(int kind, std::vector<int>& types) {
    const auto found = std::ranges::find(pickTypes, kind, &PickType_s::kind);
    // An unknown kind leaves the list as it was.
    if (found == std::end(pickTypes)) return logPrintf(1, "Not possible to pick object type: %d\n", kind);
    types.push_back(found->type);
    // For DB_PART the list gets 4, and 104 too while components are open. DB_RASTER gives just 54
    // in both cases.
    if (found->hasVariant && areComponentsOpen(sel_get_select_switches())) types.push_back(found->type + 100);
}

void sel_add_part_and_assembly_types(std::vector<int>& types) {
    addMissing(types, {SEL_ASSEMBLY, SEL_ASSEMBLY_INSIDE, SEL_PART, SEL_PART_INSIDE});
}
void sel_add_joint_types(std::vector<int>& types) { addComponentTypes(types, SEL_JOINT); }
void sel_add_macro_types(std::vector<int>& types) { addComponentTypes(types, SEL_MACRO); }
// Parts inside components are not added here, unlike for assemblies.
void sel_add_task_types(std::vector<int>& types) { addMissing(types, {SEL_TASK, SEL_PART}); }

void sel_add_part_like_types(std::vector<int>& types) {
    using s = sel_select_filter_t;
    // Follows the switches, so the list may stay as it was. A variant of 0 means that the type has
    // none to offer, as for the analysis types.
    constexpr struct {
        int s::*isOn;
        int type, variant;
    } wanted[] = {{&s::sel_parts, SEL_PART, SEL_PART_INSIDE},        {&s::sel_surfaces, SEL_SURFACE, SEL_SURFACE_INSIDE},
                  {&s::sel_cuts, SEL_CUT, SEL_CUT_INSIDE},           {&s::sel_loads, SEL_LOAD, SEL_LOAD_INSIDE},
                  {&s::sel_analysisparts, SEL_ANALYSIS_PART, 0},     {&s::sel_analysisnodes, SEL_ANALYSIS_NODE, 0},
                  {&s::sel_analysisnodelinks, SEL_ANALYSIS_LINK, 0}, {&s::sel_rebars, SEL_REBAR, SEL_REBAR_INSIDE},
                  {&s::word23, SEL_SPLICE, SEL_SPLICE_INSIDE}};
    const s& switches = sel_get_select_switches();
    for (const auto& [isOn, type, variant] : wanted) {
        if (!(switches.*isOn)) continue;
        types.push_back(type);
        if (variant && areComponentsOpen(switches)) types.push_back(variant);
    }
}

bool sel_assembly_selection_enabled() {
    // Read once, at the first call: a later change of the option has no effect while the program
    // runs.
    static const bool isEnabled = !optOptions_c::Get().GetBool("QZ_DISABLE_ASSEMBLY_SELECTION");
    return isEnabled;
}
