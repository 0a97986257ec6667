/*
 * Translates the object types that a command names into the selection types by which picks go.
 * io_set_pick_kinds_from_types gathers these, installs the filter that turns a hit into the wanted
 * object, and hands the types to the pick state. io_set_snap_pick_kinds sets types only and leaves
 * the filters to its caller. The rest is state shared between calls: the types to snap to, the
 * borrowed list of current hits, and the view that the point filter needs when it runs later,
 * during the pick.
 */
#include "view/libio/pick_kinds.h"

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "plana/types.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/object_kinds.h"
#include "view/selection/pick_state.h"
#include "view/selection/select_switches.h"
#include "view/selection/snap_records.h"
#include "view/table/view_table.h"

namespace {

std::vector<int> snapTypes;
const seltHitList_c* currentList = nullptr;
// A hit list filter receives nothing but the hits, so the view reaches io_point_pick_filter
// through this variable.
int viewOfPoints = 0;

// With points at z = 300, 0.2 and -0.1 the second one is kept. If the view has no transformation,
// or no point lies within 0.5 of its plane, the hits stay as they were.
void io_point_pick_filter(drSelection_t& hits) {  // of points behind each other, the one that lies in the view's plane
    geoTransformation_t plane;
    if (!applGetViewTransformation(viewOfPoints, plane)) return;
    const geometry::SystemScope there(plane);
    const auto found = std::ranges::find_if(hits, [](const drSelected_s& hit) {
        db_point_s point;
        return drReadRecord(hit.id, point) && std::abs(point.p.z) < 0.5;
    });
    // The new list copies the hit before the assignment replaces the storage that found points
    // into.
    if (found != hits.end()) hits = drSelection_t{*found};
}

// Appends and may add duplicates, which the caller removes. 258 becomes 259, 325 and 278; 254
// stays 254; a type that is neither in the switch nor in the table is left to the selection
// module.
void addKinds(int type, std::vector<int>& kinds) {
    constexpr int ofDrawings[] = {254, 256, 259, 260, 264, 275, 277, 278, 302, 325};
    constexpr int anyOfDrawing = 258;
    switch (type) {
        // Depends on the select switches as they stand at the time of the call.
        case IO_ANY_OBJECT: return void(std::ranges::copy(sel_get_selectable_types(sel_get_select_switches()), std::back_inserter(kinds)));
        case DB_TASK: return sel_add_task_types(kinds);
        case DB_ASSEMBLY: return sel_add_part_and_assembly_types(kinds);
        case DB_POINT: return kinds.push_back(3);
        case DB_JOINT: return sel_add_joint_types(kinds);
        case DB_MACRO: return sel_add_macro_types(kinds);
        case anyOfDrawing: return void(kinds.insert(kinds.end(), {259, 325, 278}));
    }
    if (std::ranges::count(ofDrawings, type)) return kinds.push_back(type);
    sel_add_pick_types_for_kind(type, kinds);
}

void installRule(std::span<const int> types) {
    const auto has = [&](int type) { return std::ranges::count(types, type) > 0; };
    // The order is the precedence, and the first match wins: macros asked for together with tasks
    // are picked by the rule for macros. Assemblies have a rule of their own when parts are wanted
    // beside them.
    const seltListFilter_t rule = has(DB_ASSEMBLY) ? (has(DB_PART) ? sel_pick_assemblies_or_parts : sel_pick_assemblies)
                                  : has(DB_RASTER) ? sel_pick_grid_lines
                                  : has(DB_MACRO)  ? sel_pick_macros
                                  : has(DB_JOINT)  ? sel_pick_joints
                                  : has(DB_TASK)   ? sel_pick_tasks
                                                   : nullptr;
    const bool goesBySwitches = has(IO_ANY_OBJECT) || has(DB_FOREIGN_OBJECT);
    // Both filters are set on each call, to null if need be, so that none is left over from an
    // earlier pick. A rule excludes the area filter and the point filter.
    selt_set_area_hit_filter(rule ? nullptr : goesBySwitches ? sel_filter_picked_list : has(DB_SCREW) ? sel_filter_picked_pieces : nullptr);
    selt_set_hit_list_filter(!rule && has(DB_POINT) ? io_point_pick_filter : rule);
}

}  // namespace

bool io_set_pick_kinds_from_types(std::span<const int> types, const char* world, double x, double y) {
    std::vector<int> kinds;
    for (const int type : types) addKinds(type, kinds);
    std::ranges::sort(kinds);
    // unique drops only neighbours that are equal, hence the sort before it.
    kinds.erase(std::ranges::unique(kinds).begin(), kinds.end());
    viewOfPoints = applGetViewNumberFromName(world, x, y);
    installRule(types);
    selt_set_pick_types(kinds);
    // The rule and the types are installed even when this is false; a caller that must keep the
    // earlier state has to save it.
    return !kinds.empty();
}

bool io_set_snap_pick_kinds(std::span<const int> types, unsigned mask) {
    constexpr int plain[] = {SEL_GRID,          SEL_GRID_INSIDE,   SEL_POINT,      SEL_PART,        SEL_SURFACE,
                             SEL_BOLT,          SEL_BOLTS,         SEL_WELD,       SEL_LINE,        SEL_REFERENCE,
                             SEL_REBAR,         SEL_COMPONENT,     SEL_LOAD,       SEL_SKETCH_ITEM, SEL_DISTANCE,
                             SEL_CUT,           SEL_PLANE,         SEL_JOINT,      SEL_MACRO,       SEL_ANALYSIS_PART,
                             SEL_ANALYSIS_NODE, SEL_ANALYSIS_LINK, SEL_POUR_BREAK, SEL_POUR,        SEL_POUR_PART};
    constexpr int inComponents[] = {SEL_PART_INSIDE, SEL_SURFACE_INSIDE, SEL_BOLT_INSIDE,      SEL_BOLTS_INSIDE, SEL_WELD_INSIDE,
                                    SEL_LINE_INSIDE, SEL_REBAR_INSIDE,   SEL_COMPONENT_INSIDE, SEL_LOAD_INSIDE,  SEL_DISTANCE_INSIDE,
                                    SEL_CUT_INSIDE,  SEL_PLANE_INSIDE,   SEL_JOINT_INSIDE,     SEL_MACRO_INSIDE, SEL_REFERENCE_INSIDE};
    // Types behind IO_ANY_OBJECT are not read, because the whole table is added anyway.
    const auto any = std::ranges::find(types, IO_ANY_OBJECT);
    std::vector<int> kinds;
    // The selection type of something inside a component is its plain one plus 100. If a type maps
    // to 4, both mask bits together give 4 and 104. Types that map to 0 add nothing.
    const auto add = [&](int offset, std::span<const int> all) {
        for (const int type : std::span(types.begin(), any))
            if (const int kind = sel_get_kind_select_type(type)) kinds.push_back(kind + offset);
        if (types.empty() || any != types.end()) kinds.insert(kinds.end(), all.begin(), all.end());
    };
    if (mask & GR_HIT_OBJECT) add(0, plain);
    if (mask & GR_HIT_COMPONENT) add(100, inComponents);
    // Here, if nothing was found, the pick types set earlier stay in force.
    if (!kinds.empty()) selt_set_pick_types(kinds);
    return !kinds.empty();
}

std::vector<int> io_get_pick_types() { return snapTypes; }

int io_set_pick_types(std::span<const int> types) {
    // Replaces the whole list by a copy, so the caller's may go.
    snapTypes = std::vector(types.begin(), types.end());
    return static_cast<int>(snapTypes.size());
}

int io_set_current_pick_list(const seltHitList_c* list) {
    // Only the pointer is kept. Whoever sets it must set null again before the list dies.
    currentList = list;
    return 1;
}

const seltHitList_c* io_get_current_pick_list() { return currentList; }
