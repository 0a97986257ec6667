/*
 * Creates, changes and reads loads and load groups for .NET code. The exported functions at the
 * end pass their records through dotServeModel to the handlers above, which answer 1 when the work
 * is done and 0 when it isn't. Creating and modifying a load share setPoints and setLoad, which
 * check the input and copy it into the load's own record; Insert or Modify comes last. Selecting
 * goes the other way and has to mirror them, field by field. Groups go through the loadm
 * functions, and a stored change of a group also refreshes the toolbars.
 */
#include "openapi/model/load_exports.h"

#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "corpa/objects/co_objects.h"
#include "geometry/vector_math.h"

namespace {

// The .NET code comes first, the model's code second. modelTypeOf searches the first column, so a
// kind without a row here can be neither created nor opened.
constexpr std::pair<int, int> types[] = {{DOT_POINT_LOAD, DB_POINT_LOAD},
                                         {DOT_LINE_LOAD, DB_LINE_LOAD},
                                         {DOT_AREA_LOAD, DB_AREA_LOAD},
                                         {DOT_UNIFORM_LOAD, DB_UNIFORM_LOAD},
                                         {DOT_TEMPERATURE_LOAD, DB_TEMPERATURE_LOAD}};

// 0 stands for an unknown type; createLoad and open both stop on it.
int modelTypeOf(const dotLoad_t& record) {
    const auto found = std::ranges::find(types, record.head.type, &std::pair<int, int>::first);
    if (found != std::end(types)) return found->second;
    logText(1, "Erroneous Type for the Load\n");
    return 0;
}

// The 15 doubles are the four magnitudes, three each, and the moment, which therefore has to stay
// directly behind them in dotLoadValues_t. Points are left to setPoints.
bool areNumbers(const dotLoad_t& load, const dotLoadValues_t& values) {
    return dotAreNumbers({{load.primaryAxis.x, load.primaryAxis.y, load.primaryAxis.z, load.axisWeight, load.dispersionAngle, load.reach.x,
                           load.reach.y, load.reach.z}}) &&
           dotAreNumbers({&values.magnitudes[0].x, 15}) && dotAreNumbers(values.distances) && dotAreNumbers(values.torsions) &&
           dotAreNumbers(values.temperatures);
}

// Corners that the record doesn't tell
void completeMagnitudes(const std::array<Vector_c, 4>& before, db_load_s& load) {
    auto& m = load.magnitudes;
    if (load.type == DB_UNIFORM_LOAD) m[1] = m[2] = m[3] = m[0];
    // A rectangular line load with nothing at its second end gets the first magnitude there too;
    // with another form the zero stays.
    if (load.type == DB_LINE_LOAD && load.form == 1001 && m[1] == Vector_c()) m[1] = m[0];
    // A triangle repeats the third magnitude; other forms complete a parallelogram, so 10, 20 and
    // 50 give 10 + 50 - 20 = 40. When the first three come back as they were, the stored fourth is
    // kept.
    const bool isSame = std::equal(m.begin(), m.begin() + 3, before.begin());
    if (load.type == DB_AREA_LOAD && !isSame) m[3] = load.form == 1003 ? m[2] : m[0] + m[2] - m[1];
}

// The type of the load decides which values are taken; the rest of the record is ignored. The old
// magnitudes are saved before the copy because completeMagnitudes compares with them, and the form
// is set before that call because it decides the fourth corner.
void setMagnitudes(const dotLoadValues_t& values, db_load_s& load) {
    const std::array<Vector_c, 4> before = load.magnitudes;
    const bool isLine = load.type == DB_LINE_LOAD, isArea = load.type == DB_AREA_LOAD;
    if (load.type == DB_TEMPERATURE_LOAD) {
        std::ranges::copy(values.temperatures, load.temperatures.begin());
        return;
    }
    if ((isLine || isArea) && values.form >= 1001 && values.form <= 1004) load.form = values.form;
    std::copy_n(values.magnitudes, isArea ? 3 : isLine ? 2 : 1, load.magnitudes.begin());
    completeMagnitudes(before, load);
    if (load.type == DB_POINT_LOAD) load.moment = values.moment;
    if (!isLine) return;
    std::ranges::copy(values.distances, load.distances.begin());
    // The torsions of a line load are kept in the x components of its two moments, where
    // selectLoad finds them again.
    load.moment.x = values.torsions[0];
    load.moment2.x = values.torsions[1];
}

// Both tests come before the first assignment, so a refusal here leaves these fields of the load
// as they were. Group 0 is replaced by the current group, which has to exist as well.
bool setLoad(const dotLoad_t& record, const dotLoadValues_t& values, db_load_s& load) {
    const int group = record.group.id ? record.group.id : diaGetCurrentLoadGroup();
    if (!areNumbers(record, values)) return dotRefuse("one of its values is no number");
    if (!loadmReadGroup(group)) return dotRefuse("there is no load group " + std::to_string(group));
    load.loadGroup = group;
    load.spanning = record.spanning;
    load.primaryAxis = record.primaryAxis;
    load.automaticAxisWeight = record.isAxisWeightAutomatic != 0;
    load.axisWeight = record.axisWeight;
    load.dispersionAngle = record.dispersionAngle;
    load.createFixedSupports = record.createsFixedSupports != 0;
    load.reach = {record.reach.x, record.reach.y, record.reach.z};
    dotReadInto(load.filter, record.filter);
    load.filterMode = record.filterMode;
    setMagnitudes(values, load);
    return true;
}

// The test for empty must come first: the address of the first point is taken to check the
// coordinates as one row of doubles, three for each point.
bool setPoints(const std::vector<Vector_c>& points, coLoad_c& load) {
    return !points.empty() && dotAreNumbers({&points[0].x, 3 * points.size()}) && load.SetInput(0, points);
}

int createLoad(dotLoad_t& record, dotLoadValues_t& values) {
    const int type = modelTypeOf(record), father = record.attachedTo.id;
    if (!type) return dotRefuse("there are no loads of this type");
    if (father > 0 && models().dbGetObjectType(father) != DB_PART) return dotRefuse("what it is attached to is no part");
    const std::vector<Vector_c> points = dotReadPoints(values.nPoints, values.points);
    // The origin goes into the record alone, as `points` was read before. Four corners come back
    // as nPoints 5 with (0, 0, 0) last; a full record gets none.
    if (type == DB_UNIFORM_LOAD && points.size() < dotPointColumns_t::capacity) {  // .NET code finds the origin behind its polygon
        values.nPoints = int32_t(points.size()) + 1;
        values.points.Set(points.size(), {});
    }
    coLoad_c load(type);
    load.Record().part = std::max(father, 0);
    if (!setPoints(points, load) || !setLoad(record, values, load.Record()) || !load.Insert()) return 0;
    dotReadHead(load, record.head.object);
    return 1;
}

// The record's type has to agree with the object's, so the id of a line load that comes with the
// type of an area load isn't opened.
bool open(const dotLoad_t& record, coLoad_c& load) {
    const int id = record.head.object.id, type = modelTypeOf(record);
    return type && models().dbGetObjectType(id) == type && load.Select(id);
}

int modifyLoad(dotLoad_t& record, dotLoadValues_t& values) {
    // Has to precede open, which fails on a head whose type is still 0.
    dotFindType(record.head);
    coLoad_c load;
    if (dotIsObjectLocked(record.head.object.id) || !open(record, load)) return 0;
    std::vector<Vector_c> points = dotReadPoints(values.nPoints, values.points);
    // With four stored points, a record of five that ends in (0, 0, 0) is taken as the polygon
    // plus that origin. The sizes are compared first, which also ensures that there is a last
    // point.
    const bool hasOrigin = points.size() == load.Record().points.size() + 1 && points.back() == Vector_c();
    if (load.GetType() == DB_UNIFORM_LOAD && hasOrigin) points.pop_back();  // creating the load has added it
    return (points.empty() || setPoints(points, load)) && setLoad(record, values, load.Record()) && load.Modify();
}

int selectLoad(dotLoad_t& record, dotLoadValues_t& values) {
    dotFindType(record.head);
    coLoad_c handle;
    if (!open(record, handle)) return 0;
    const db_load_s& load = handle.Record();
    dotReadHead(handle, record.head.object);
    values.nPoints = dotWritePoints(load.points, values.points);
    record.attachedTo.id = load.part;
    record.attachment = load.part > 0 ? 4001 : 4003;
    record.group.id = load.loadGroup;
    // Finds the text by the id, so the id has to be set before.
    dotRefreshGuid(record.group);
    record.spanning = load.spanning;
    record.primaryAxis = load.primaryAxis;
    record.isAxisWeightAutomatic = load.automaticAxisWeight;
    record.axisWeight = load.axisWeight;
    record.dispersionAngle = load.dispersionAngle;
    record.createsFixedSupports = load.createFixedSupports;
    record.reach = {load.reach[0], load.reach[1], load.reach[2]};
    dotWrite(record.filter, load.filter);
    record.filterMode = load.filterMode;
    std::ranges::copy(load.magnitudes, values.magnitudes);
    std::ranges::copy(load.temperatures, values.temperatures);
    std::ranges::copy(load.distances, values.distances);
    const bool isLine = load.type == DB_LINE_LOAD;
    // For a line load this field holds a torsion, so it is told as a moment for point loads only.
    values.moment = load.type == DB_POINT_LOAD ? load.moment : Vector_c();
    values.torsions[0] = isLine ? load.moment.x : 0;
    values.torsions[1] = isLine ? load.moment2.x : 0;
    values.form = load.form;
    return 1;
}

// --- Groups ------------------------------------------------------------------------------------------------

constexpr size_t nameSize = 126;  // .NET code expects two zeros behind it

// The given name is compared with the stored one cut to 125 bytes, as .NET code got it. A stored
// name of 200 bytes that comes back merely cut is therefore kept in full; a different text
// replaces it.
void setGroup(const dotLoadGroup_t& record, db_loadgroup_s& group) {
    if (const std::string given = dotRead(record.name); given != tools::CutUtf8(group.name, nameSize - 1)) group.name = given;
    group.kind = record.kind;
    group.direction = record.direction;
    group.colour = record.colour;
    group.compatible = record.compatible;
    group.incompatible = record.incompatible;
}

int finish(bool isStored) {  // toolbars and dialogs list the groups
    if (isStored) diaLoadMRebuildLoadGroupToolbars();
    return isStored;
}

int createGroup(dotLoadGroup_t& record) {
    db_loadgroup_s group;
    setGroup(record, group);
    record.head.object.id = loadmInsertGroup(group);
    if (record.head.object.id) dotRefreshGuid(record.head.object);
    return finish(record.head.object.id > 0);
}

int modifyGroup(dotLoadGroup_t& record) {
    std::optional<db_loadgroup_s> group = loadmReadGroup(record.head.object.id);
    if (!group) return 0;
    // Changes the group that was just read, so what the record doesn't carry keeps its value.
    setGroup(record, *group);
    return finish(loadmModifyGroup(*group));
}

int selectGroup(dotLoadGroup_t& record) {
    const std::optional<db_loadgroup_s> group = loadmReadGroup(record.head.object.id);
    if (!group) return 0;
    // This limit has to fit the cut in setGroup, or an unchanged long name would look like a new
    // one there.
    dotWrite(std::span(record.name).first(nameSize), group->name);
    record.kind = group->kind;
    record.direction = group->direction;
    record.colour = group->colour;
    record.compatible = group->compatible;
    record.incompatible = group->incompatible;
    dotRefreshGuid(record.head.object);
    return 1;
}

}  // namespace

int dotDeleteLoadGroup(int id) {
    if (!loadmDeleteGroup(id)) return 0;
    const std::vector<loadmGroup_s> left = loadmListGroups();
    // setLoad falls back on the current group, so if the deletion has left none current, the first
    // remaining one takes its place. With no group left, the deletion still counts as done.
    if (!diaGetCurrentLoadGroup() && !left.empty()) diaLoadMSetCurrentLoadGroup(left.front().id);
    return finish(true);
}

int dotExportCreateLoad(dotLoad_t* load, dotLoadValues_t* values) { return dotServeModel(createLoad, load, values); }
int dotExportModifyLoad(dotLoad_t* load, dotLoadValues_t* values) { return dotServeModel(modifyLoad, load, values); }
int dotExportSelectLoad(dotLoad_t* load, dotLoadValues_t* values) { return dotServeModel(selectLoad, load, values); }
int dotExportCreateLoadGroup(dotLoadGroup_t* group) { return dotServeModel(createGroup, group); }
int dotExportModifyLoadGroup(dotLoadGroup_t* group) { return dotServeModel(modifyGroup, group); }
int dotExportSelectLoadGroup(dotLoadGroup_t* group) { return dotServeModel(selectGroup, group); }
