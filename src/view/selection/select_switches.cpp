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

bool areComponentsOpen(const sel_select_filter_t& switches) { return switches.sel_objects_in_joints || switches.sel_custom_objects; }

bool has(const std::vector<int>& types, int type) { return std::ranges::find(types, type) != types.end(); }
void addMissing(std::vector<int>& types, std::initializer_list<int> wanted) {
    for (const int type : wanted)
        if (!has(types, type)) types.push_back(type);
}

struct Rule_s {
    int sel_select_filter_t::*isOn;
    std::vector<int> types, inComponents;
};
const std::vector<Rule_s>& rules() {  // in the order in which pickers get the types
    using s = sel_select_filter_t;
    static const std::vector<Rule_s> all{
        {&s::sel_points, {3}, {103}},
        {&s::sel_construction_lines, {14}, {114}},
        {&s::sel_reference_models, {88}, {188}},
        {&s::sel_parts, {4, 85, 110, 111}, {104, 185}},
        {&s::sel_pour_breaks, {59}, {}},
        {&s::sel_surfaces, {96, 85}, {196, 185}},
        {&s::sel_joints, {5, 6}, {105, 106}},
        {&s::word13, {9}, {109}},
        {&s::sel_cuts, {64}, {164}},
        {&s::word15, {64}, {164}},
        {&s::word15, {63}, {163}},
        {&s::word15, {64}, {164}},
        {&s::sel_screws, {65, 82}, {165, 182}},
        {&s::sel_single_screws, {65, 81}, {165, 181}},
        {&s::sel_weldings, {13}, {113}},
        {&s::sel_grid, {54}, {154}},
        {&s::sel_components, {86}, {186}},
        {&s::sel_rebars, {87}, {187}},
        {&s::word23, {98}, {198}},
        {&s::sel_loads, {91}, {191}},
        {&s::sel_analysisparts, {51}, {151}},
        {&s::sel_analysisnodes, {52}, {152}},
        {&s::sel_analysisnodelinks, {53}, {153}},
        {&s::sel_planes, {92}, {192}},
        {&s::sel_grid_line, {54, 55}, {154, 155}},
        {&s::sel_distances, {93}, {193}},
        {&s::sel_all, {95}, {}},
    };
    return all;
}

struct PickType_s {
    int kind, type;
    bool hasVariant = true;
};
constexpr PickType_s pickTypes[] = {
    {DB_POINT, 3},
    {DB_PART, 4},
    {DB_JOINT, 5},
    {DB_MACRO, 6},
    {DB_RASTER, 54, false},
    {DB_FITTING, 9},
    {DB_SCREW, 65},
    {DB_ANTIMATERIAL, 64},
    {DB_CUT, 64},
    {DB_WELDING, 13},
    {DB_ASSEMBLY, 97},
    {DB_PLANE, 92},
    {DB_ADDMATERIAL, 63},
    {DB_WELD_CUT, 64},
    {DB_COMPONENT, 86, false},
    {DB_REBAR, 87},
    {DB_FOREIGN_OBJECT, 88},
    {DB_LOADM_LOAD, 91},
    {DB_POINT_LOAD, 91},
    {DB_LINE_LOAD, 91},
    {DB_AREA_LOAD, 91},
    {DB_UNIFORM_LOAD, 91},
    {DB_DISTANCE, 93},
    {DB_SKETCH_ITEM, 95, false},
    {DB_TEMPERATURE_LOAD, 91},
    {DB_SURFACING, 96},
    {DB_REBAR_SPLICE, 98},
    {DB_ANALYSIS_PART, 51, false},
    {DB_ANALYSIS_NODE, 52, false},
    {DB_ANALYSIS_NODELINK, 53, false},
    {DB_TASK, 70, false},
    {DB_HIERARCHIC_DEFINITION, 56, false},
    {DB_HIERARCHIC_OBJECT, 57, false},
    {DB_POUR_BREAK, 59, false},
    {DB_POUR_OBJECT, 110, false},
    {DB_REFERENCE_MODEL, 88},
    {DB_REFERENCE_MODEL_OBJECT, 88},
    {DB_EXTERNAL_OBJECT, 88},
    {DB_POUR_PART, 111, false},
};

void addComponentTypes(std::vector<int>& types, int type) {
    if (sel_get_select_switches().sel_custom_objects)
        for (const int variant : sel_get_selectable_types(sel_get_select_switches()))
            if (variant > 100) types.push_back(variant);
    addMissing(types, {type, type + 100});
}

}  // namespace

sel_select_filter_t& sel_get_select_switches() {
    static sel_select_filter_t switches;
    return switches;
}

int sel_apply_switches_to_picker() {
    const sel_select_filter_t& switches = sel_get_select_switches();
    selt_set_pick_filter(sel_filter_picked_list);
    selt_set_pick_sorter(nullptr);
    selt_set_select_views_on_empty_pick(switches.sel_views);
    selt_set_selectable_types(sel_get_selectable_types(switches));
    return static_cast<int>(selt_get_selectable_types().size());
}

std::vector<int> sel_get_selectable_types(const sel_select_filter_t& switches) {
    std::vector<int> types;
    for (const Rule_s& rule : rules()) {
        if (!(switches.*rule.isOn)) continue;
        types.insert(types.end(), rule.types.begin(), rule.types.end());
        if (areComponentsOpen(switches)) types.insert(types.end(), rule.inComponents.begin(), rule.inComponents.end());
    }
    const bool takesTasks = switches.select_tasks || switches.select_objects_in_tasks;
    if (has(types, 4) && (switches.select_assemblies || switches.select_objects_in_assemblies || takesTasks)) addMissing(types, {104});
    if (switches.select_assemblies) addMissing(types, {97, 197});
    if (takesTasks) addMissing(types, {70});
    return types;
}

void sel_add_pick_types_for_kind(int kind, std::vector<int>& types) {
    const auto found = std::ranges::find(pickTypes, kind, &PickType_s::kind);
    if (found == std::end(pickTypes)) return logPrintf(1, "Not possible to pick object type: %d\n", kind);
    types.push_back(found->type);
    if (found->hasVariant && areComponentsOpen(sel_get_select_switches())) types.push_back(found->type + 100);
}

void sel_add_part_and_assembly_types(std::vector<int>& types) { addMissing(types, {97, 197, 4, 104}); }
void sel_add_joint_types(std::vector<int>& types) { addComponentTypes(types, 5); }
void sel_add_macro_types(std::vector<int>& types) { addComponentTypes(types, 6); }
void sel_add_task_types(std::vector<int>& types) { addMissing(types, {70, 4}); }

void sel_add_part_like_types(std::vector<int>& types) {
    using s = sel_select_filter_t;
    constexpr struct {
        int s::*isOn;
        int type, variant;
    } wanted[] = {{&s::sel_parts, 4, 104},
                  {&s::sel_surfaces, 96, 196},
                  {&s::sel_cuts, 64, 164},
                  {&s::sel_loads, 91, 191},
                  {&s::sel_analysisparts, 51, 0},
                  {&s::sel_analysisnodes, 52, 0},
                  {&s::sel_analysisnodelinks, 53, 0},
                  {&s::sel_rebars, 87, 187},
                  {&s::word23, 98, 198}};
    const s& switches = sel_get_select_switches();
    for (const auto& [isOn, type, variant] : wanted) {
        if (!(switches.*isOn)) continue;
        types.push_back(type);
        if (variant && areComponentsOpen(switches)) types.push_back(variant);
    }
}

bool sel_assembly_selection_enabled() {
    static const bool isEnabled = !optOptions_c::Get().GetBool("QZ_DISABLE_ASSEMBLY_SELECTION");
    return isEnabled;
}
