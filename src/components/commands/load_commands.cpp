// Loads that components make: area loads, and the group of the wind that blows from one side.

#include <algorithm>
#include <cmath>
#include <span>
#include <string>

#include "analysis/dialogs/load_record.h"
#include "analysis/loads/load_groups.h"
#include "analysis/loads/load_types.h"
#include "analysis/manager/model_manager.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "component_client/item.h"
#include "components/rpc/command.h"
#include "corpa/objects/co_objects.h"
#include "fundora/text.h"

namespace {

constexpr int mostPoints = 100;

// The layout is fixed, and callers fill it as it stands: 8 bytes of ints, 2400 of points, 8, 512
// of names, 16, 144 of values and 88 at the end make 3176. The padding keeps the doubles on
// multiples of 8. A change to mostPoints or to a field moves whatever follows.
struct AreaLoad_s {
    int id, pointCount;
    double points[mostPoints][3];
    int loadGroup, padding1;
    char partNames[512];
    int filterMode, form, attachment, padding2;
    double values[18];  // pressures at four corners; three that the model doesn't have; how far parts may lie away
    char unused[88];
};
static_assert(sizeof(AreaLoad_s) == 3176);

// 4 bytes of id, 21 + 3 of name and five ints of 4 make 48; the padding after the name brings type
// to offset 28.
struct LoadGroupRecord_s {
    int id;
    char name[21], padding[3];
    int type, direction, compatible, incompatible, colour;
};
static_assert(sizeof(LoadGroupRecord_s) == 48);

// Goes through the record type of the load dialog, which diaSetLoadFromRecord then carries over
// into the load. On false the load may already be altered in memory, so callers must not store it.
bool giveValues(db_load_s& load, const AreaLoad_s& from) {
    dia_loadm_load_t values;
    // Ordered corner by corner, x, y, z, to match the caller's array: values[4] is the y pressure
    // of the second corner. The order must not change.
    double dia_loadm_load_t::*const pressures[] = {&dia_loadm_load_t::px1, &dia_loadm_load_t::py1, &dia_loadm_load_t::pz1,
                                                   &dia_loadm_load_t::px2, &dia_loadm_load_t::py2, &dia_loadm_load_t::pz2,
                                                   &dia_loadm_load_t::px3, &dia_loadm_load_t::py3, &dia_loadm_load_t::pz3,
                                                   &dia_loadm_load_t::px4, &dia_loadm_load_t::py4, &dia_loadm_load_t::pz4};
    // All 18 are tested, also values[12] to values[14], which are not carried over.
    if (!std::ranges::all_of(from.values, [](double value) { return std::isfinite(value); })) return false;
    for (size_t i = 0; i < std::size(pressures); ++i) values.*pressures[i] = from.values[i];
    values.Dx = from.values[15];
    values.Dy = from.values[16];
    values.Dz = from.values[17];
    values.optmnu_load_group = from.loadGroup;
    values.filtermode = from.filterMode;
    values.LoadFormOptionmenu = from.form;
    // A name that fills all 512 bytes has no terminator, so the length is bounded by the array.
    const std::string names(from.partNames, strnlen(from.partNames, sizeof from.partNames));
    tools::CopyUtf8(from.filterMode < 2 ? values.name_filter : values.select_filter, names);
    values.LoadSpanning = 2;
    values.PrimaryAxisX = 0;
    values.PrimaryAxisZ = 1;
    diaSetLoadFromRecord(load, values, true);
    // Asked of the load after the transfer: a load whose group can't be read is refused.
    return loadmReadGroup(load.loadGroup).has_value();
}

// The count is checked before the span is made, since a larger one would reach past the array. The
// id is written back only after the insert has succeeded; a refused record keeps the one it came
// with.
int ucmdCreateAreaLoad(AreaLoad_s& record) {
    if (record.pointCount < 0 || record.pointCount > mostPoints) return 0;
    coLoad_c load(DB_AREA_LOAD);
    std::vector<Vector_c> points;
    for (const auto& [x, y, z] : std::span(record.points, static_cast<size_t>(record.pointCount))) {
        // One test for three coordinates: a NaN or an infinity in any of them leaves the sum not
        // finite, and opposite infinities add up to NaN.
        if (!std::isfinite(x + y + z)) return 0;
        points.push_back({x, y, z});
    }
    if (points.size() < 3 || !giveValues(load.Record(), record)) return 0;
    load.Record().points = points;
    if (!load.Insert()) return 0;
    record.id = load.GetId();
    return 1;
}

// The type is checked first, so that the id of another kind of object is never selected as an area
// load. The points in the record are ignored.
int ucmdModifyAreaLoad(const AreaLoad_s& record) {  // its polygon stays
    coLoad_c load(DB_AREA_LOAD);
    if (models().dbGetObjectType(record.id) != DB_AREA_LOAD || !load.Select(record.id)) return 0;
    return giveValues(load.Record(), record) && load.Modify();
}

// Tests the type of the id and no more; the record is not filled.
int ucmdSelectAreaLoad(const AreaLoad_s& record) { return models().dbGetObjectType(record.id) == DB_AREA_LOAD; }

// The kind under which wind groups are looked up and created. The code comes from the current
// analysis model or, without one, from the option; codes that are not listed, such as 1 or 3, give
// 1013.
int windType() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    switch (model ? model->GetLoadModellingCode() : loadmAnalysisCodeOption()) {
        case 2: return 2004;
        case 4: return 3005;
        case 5: return 6004;
        case 6: return 7004;
        case 7: return 8004;
        case 8: return 9004;
        case 9: return 9104;
        default: return 1013;
    }
}

// Wind blows from one side at a time: the groups of the four horizontal directions exclude each other.
int horizontalWindNumber(int type) {
    // A group that already has a positive number passes it on, so that a new one joins the set
    // that excludes each other.
    for (const int direction : {1, 2, 4, 5})
        if (const std::optional<db_loadgroup_s> known = loadmReadGroup(models().GetWindLoadGroup(type, direction));
            known && known->incompatible > 0)
            return known->incompatible;
    // None has a number yet, so take one that no group uses: with 2 and 5 in the model it is 6,
    // and with no groups at all it is 1.
    int highest = 0;
    for (const auto& [id, name] : loadmListGroups())
        if (const std::optional<db_loadgroup_s> group = loadmReadGroup(id)) highest = std::max(highest, group->incompatible);
    return highest + 1;
}

// Finds the group or makes it, then reads it back by its id, so both paths fill the record from
// what the model holds. The record is written only once that read has succeeded.
int ucmdGetWindLoadGroupInDir(int direction, LoadGroupRecord_s& record) {
    constexpr const char* names[] = {"albl_wind_load_in_x_direction",    "albl_wind_load_in_y_direction",
                                     "albl_wind_load_in_z_direction",    "albl_wind_load_in_negx_direction",
                                     "albl_wind_load_in_negy_direction", "albl_wind_load_in_negz_direction"};
    if (direction < 1 || direction > 6) return 0;
    const int type = windType();
    int id = models().GetWindLoadGroup(type, direction);
    if (!id) {
        db_loadgroup_s fresh;
        fresh.name = diaGetLabelText(names[direction - 1]);
        fresh.kind = type;
        fresh.direction = direction;
        fresh.colour = 5;
        // Directions 3 and 6 are vertical and leave no remainder; their groups keep the default
        // and stay out of the exclusion.
        if (direction % 3) fresh.incompatible = horizontalWindNumber(type);
        id = loadmInsertGroup(std::move(fresh));
    }
    const std::optional<db_loadgroup_s> group = loadmReadGroup(id);
    if (!group) return 0;
    record = {id, {}, {}, group->kind, group->direction, group->compatible, group->incompatible, group->colour};
    tools::CopyUtf8(record.name, group->name);
    return 1;
}

}  // namespace

RPC_COMMAND(ucmdCreateAreaLoad);
RPC_COMMAND(ucmdModifyAreaLoad);
RPC_COMMAND(ucmdSelectAreaLoad);
RPC_COMMAND(ucmdGetWindLoadGroupInDir);
