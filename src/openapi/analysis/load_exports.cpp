/*
 * Serves load groups, load combinations and the loads acting on nodes, bars, members and areas
 * through plain records. dotAdListLoads tells the identifiers and the select functions take them
 * back. For bars, members, areas and temperatures an identifier packs the load together with a
 * component or a member position, so listing and selecting must use the same factor. Combinations
 * that are inserted or changed pass through read, which checks the counts before it copies
 * anything.
 */
#include "openapi/analysis/load_exports.h"

#include "geometry/vector_math.h"
#include "openapi/analysis/object_enumerator.h"

namespace {

using Model_t = analysis::AnalysisModel_i;

// --- Groups and combinations

int selectGroup(Model_t& model, dotAdLoadGroupRecord& r) {
    LoadGroup_s group;
    if (!model.GetLoadGroup(r.head.object.id, group)) return 0;
    r.type = group.type;
    r.direction = group.direction;
    r.compatible = group.compatible;
    r.incompatible = group.incompatible;
    dotWrite(r.name, group.name);
    return 1;
}

// One with more groups than the record has would lose some of them, and is refused.
bool read(const dotAdLoadCombinationRecord& r, LoadCombination_c& combination) {
    // The count comes from the caller and indexes all the arrays below, so it is held to their
    // size, and the three factor lists must be as long as the list of groups. Zero is let through
    // and gives a combination without entries.
    const int count = r.groupCount;
    if (count < 0 || count > int(dotAdListSize) || r.reliability.count != count || r.combination.count != count ||
        r.partialSafety.count != count)
        return false;
    combination.id = r.head.object.id;
    combination.kind = r.type;
    combination.name = dotRead(r.name);
    for (int i = 0; i < count; ++i)
        combination.entries.push_back({r.groups[i], r.reliability.values[i], r.combination.values[i], r.partialSafety.values[i]});
    // Tests the product, not the single factors, so factors that are finite one by one but
    // overflow together are refused too: 1e200, 1e200 and 1 give infinity.
    return std::ranges::all_of(combination.entries, [](const CombinationEntry_s& e) { return std::isfinite(e.Product()); });
}

// Tells the full number of groups in all counts but copies no more than dotAdListSize. Of 120
// groups 99 are filled in while the counts say 120, and read refuses such a record if it is handed
// back.
int selectCombination(Model_t& model, dotAdLoadCombinationRecord& r) {
    LoadCombination_c combination;
    if (!model.GetCombination(r.head.object.id, combination)) return 0;
    r.groupCount = r.reliability.count = r.combination.count = r.partialSafety.count = int(combination.entries.size());
    for (size_t i = 0; i < std::min(combination.entries.size(), dotAdListSize); ++i) {
        const CombinationEntry_s& entry = combination.entries[i];
        r.groups[i] = entry.group;
        r.reliability.values[i] = entry.a;
        r.combination.values[i] = entry.b;
        r.partialSafety.values[i] = entry.c;
    }
    dotWrite(r.name, combination.name);
    r.type = combination.kind;
    return 1;
}

// The model name dotAdPartDefaults is refused here. The tests run from left to right, so read has
// filled the combination before its identifier is used.
int insertCombination(Model_t& model, dotAdLoadCombinationRecord& r) {
    LoadCombination_c combination;
    return dotRead(r.head.modelName) != dotAdPartDefaults && read(r, combination) && model.InsertCombination(combination, combination.id);
}
// Name, kind and entries are all taken from the record, so a caller has to fill in the whole
// combination and not only what changes.
int modifyCombination(Model_t& model, dotAdLoadCombinationRecord& r) {
    LoadCombination_c combination;
    return read(r, combination) && model.ReplaceCombination(combination);
}

// --- Loads as they act. What lies on a bar or an area is told one component after the other, each with an identifier of its own.

constexpr int componentCount = 6;

// The position in this array is the component number of the records less one, and also the
// remainder in packed identifiers. Another order would change the meaning of both.
std::array<double, componentCount> componentsOf(const Vector_c& force, const Vector_c& moment) {
    return {force.x, force.y, force.z, moment.x, moment.y, moment.z};
}

// Works for any load type with the fields object, load and group. It sets the component to 0, so a
// caller that tells a single component must write its own afterwards.
template <class Load>
void writeHead(const Load& load, int kind, dotAdDecomposedLoadHead_t& head) {
    head.actsOn = {load.object, 0, {}};
    head.kind = kind;
    head.load = {load.load, 0, {}};
    head.group = {load.group, 0, {}};
    head.component = 0;
}

// Undoes the packing of dotAdListLoads: 45 is load 7 and component 3, the moment about x, since 45
// / 6 is 7 and 45 % 6 is 3. Callers must test the result before they use the component, because a
// negative identifier leaves a negative remainder.
bool readComponent(int id, int& load, int& component) {
    load = id / componentCount;
    component = id % componentCount;
    return id > 0;
}

// Node loads are not split, so the identifier is that of the load itself, and force and moment are
// told whole.
int selectNodeLoad(Model_t& model, dotAdNodeLoadRecord& r) {
    NodeLoad_s load;
    if (!model.GetNodeLoad(r.head.head.object.id, load)) return 0;
    writeHead(load, DOT_AD_NODE, r.head);
    r.force = load.force;
    r.moment = load.moment;
    return 1;
}

// The template argument only sets the kind in the head. The bar is fetched for its length, so a
// load whose bar is not found is not told either.
template <int kind>
int selectBarLoad(Model_t& model, dotAdBarLoadRecord& r) {
    int id = 0, component = 0;
    BarLoad_s load;
    AnalysisBar_c bar;
    if (!readComponent(r.head.head.object.id, id, component) || !model.GetBarLoad(id, load) || !model.GetBar(load.object, bar)) return 0;
    writeHead(load, kind, r.head);
    r.head.component = component + 1;
    // When both ends lie at the same place the value at the first end counts for both, and that of
    // the second is not read.
    r.isConcentrated = load.a == load.b;
    r.start = componentsOf(load.forceA, load.momentA)[component];
    r.end = r.isConcentrated ? r.start : componentsOf(load.forceB, load.momentB)[component];
    const double length = geometry::Distance(bar.a, bar.b);
    // The load keeps its ends as fractions of the bar: 0.25 and 0.75 on a bar of length 4000 give
    // the distances 1000 and 3000.
    r.startAt = load.a * length;
    r.endAt = load.b * length;
    return 1;
}

int selectAreaLoad(Model_t& model, dotAdAreaLoadRecord& r) {
    int id = 0, component = 0;
    AreaLoad_s load;
    if (!readComponent(r.head.head.object.id, id, component) || !model.GetAreaLoad(id, load)) return 0;
    writeHead(load, DOT_AD_AREA, r.head);
    r.head.component = component + 1;
    // Both counts tell the full sizes, even where the loops below stop at dotAdListSize, so a
    // caller can see that something was left out.
    r.valueCount = int(load.forces.size());
    r.pointCount = int(load.polygon.size());
    for (size_t i = 0; i < std::min(load.polygon.size(), dotAdListSize); ++i) r.points.Set(i, load.polygon[i]);
    for (size_t i = 0; i < std::min(load.forces.size(), dotAdListSize); ++i) r.values[i] = componentsOf(load.forces[i], {})[component];
    return 1;
}

// Also the factor of the packed identifier: position 2 in load 3 is 3 * 512 + 2 = 1538. Position
// 512 would read as position 0 of load 4, so the listing stops before it.
constexpr int memberLimit = 512;  // of a bar: its temperature is told for each

int selectTemperatureLoad(Model_t& model, dotAdTemperatureLoadRecord& r) {
    TemperatureLoad_s load;
    AnalysisBar_c bar;
    const int id = r.head.head.object.id / memberLimit, member = r.head.head.object.id % memberLimit;
    if (!model.GetTemperatureLoad(id, load) || !model.GetBar(load.object, bar) || member >= std::ssize(bar.members)) return 0;
    // Must come after the bar was looked up by this field and before writeHead, which then names
    // the member as what the load acts on.
    load.object = bar.members[member].id;
    writeHead(load, DOT_AD_MEMBER, r.head);
    r.change = load.change;
    r.sideToSide = load.differenceY;
    r.topToBottom = load.differenceZ;
    r.strain = load.strain;
    return 1;
}

// Does without writeHead, as the object goes into the record's own list and actsOn is emptied.
int selectSelfWeight(Model_t& model, dotAdSelfWeightRecord& r) {
    SelfWeightLoad_s load;
    if (!model.GetSelfWeightLoad(r.head.head.object.id, load)) return 0;
    r.head.actsOn = {};
    r.head.kind = 0;
    r.head.group = {load.group, 0, {}};
    r.head.component = 0;
    r.objectCount = 1;
    r.objects[0] = load.object;
    r.valueCount = 3;
    r.values[0] = load.force.x;
    r.values[1] = load.force.y;
    r.values[2] = load.force.z;
    return 1;
}

// The model name of these records lies one head deeper, in head.head. As a default argument
// __builtin_FUNCTION is evaluated at the place of the call, so it gives the name of the exported
// function and not of this one.
template <class Record>
int serveLoad(int (*operation)(Model_t&, Record&), Record* record, const char* call = __builtin_FUNCTION()) {
    const auto serve = [operation](Record& r) {
        Model_t* const model = dotAdGetAnalysisModel(r.head.head.modelName);
        return model ? operation(*model, r) : dotRefuse("there is no analysis model " + dotQuoted(dotRead(r.head.head.modelName)));
    };
    return dotAdServe({serve, call}, record);
}

}  // namespace

// Turns the kind into the number that GetDecomposedLoads takes, and packs the identifiers the way
// the select functions read them. A kind that is not in the table gives an empty list.
Ids_t dotAdListLoads(Model_t& model, int kind) {
    constexpr int types[][2] = {{DOT_AD_NODE_LOAD, 2},    {DOT_AD_BAR_LOAD, 4},  {DOT_AD_MEMBER_LOAD, 5}, {DOT_AD_TEMPERATURE_LOAD, 3},
                                {DOT_AD_SURFACE_LOAD, 7}, {DOT_AD_AREA_LOAD, 6}, {DOT_AD_SELF_WEIGHT, 1}};
    const auto* const type = std::ranges::find(types, kind, [](const int(&row)[2]) { return row[0]; });
    if (type == std::end(types)) return {};
    const Ids_t loads = model.GetDecomposedLoads((*type)[1]);
    const bool isOnBar = kind == DOT_AD_BAR_LOAD || kind == DOT_AD_MEMBER_LOAD;
    // These two are selected by the plain identifier of the load, so nothing is packed.
    if (kind == DOT_AD_NODE_LOAD || kind == DOT_AD_SELF_WEIGHT) return loads;
    Ids_t ids;
    for (const int id : loads) {
        TemperatureLoad_s temperature;
        if (AnalysisBar_c heated; model.GetTemperatureLoad(id, temperature) && model.GetBar(temperature.object, heated))
            for (int i = 0; i < std::min<int>(std::ssize(heated.members), memberLimit); ++i) ids.push_back(id * memberLimit + i);
        // Starts at zero for each load. Absolute values are summed so that opposite ends do not
        // cancel: 5 and -5 give 10, and the component is still listed.
        std::array<double, componentCount> sum{};
        const auto add = [&sum](const Vector_c& force, const Vector_c& moment) {
            for (int i = 0; i < componentCount; ++i) sum[i] += std::abs(componentsOf(force, moment)[i]);
        };
        BarLoad_s bar;
        AreaLoad_s area;
        if (isOnBar && model.GetBarLoad(id, bar)) {
            add(bar.forceA, bar.momentA);
            add(bar.forceB, bar.momentB);
        }
        if (!isOnBar && model.GetAreaLoad(id, area))
            for (const Vector_c& force : area.forces) add(force, {});
        // Only components that act somewhere get an identifier. A bar load 7 with nothing but
        // force along z is listed once, as 7 * 6 + 2 = 44.
        for (int i = 0; i < componentCount; ++i)
            if (sum[i] > 0) ids.push_back(id * componentCount + i);
    }
    return ids;
}

int DotAnalysisExportSelectAnalysisLoadGroup(dotAdLoadGroupRecord* record) { return dotAdServeModel(selectGroup, record); }
int DotAnalysisExportSelectAnalysisLoadCombination(dotAdLoadCombinationRecord* record) {
    return dotAdServeModel(selectCombination, record);
}
int DotAnalysisExportInsertAnalysisLoadCombination(dotAdLoadCombinationRecord* record) {
    return dotAdServeModel(insertCombination, record);
}
int DotAnalysisExportModifyAnalysisLoadCombination(dotAdLoadCombinationRecord* record) {
    return dotAdServeModel(modifyCombination, record);
}
int DotAnalysisExportDeleteAnalysisLoadCombination(dotAdLoadCombinationRecord* record) {
    return dotAdServeModel([](Model_t& model, dotAdLoadCombinationRecord& r) { return model.DeleteCombination(r.head.object.id); }, record);
}
int DotAnalysisExportSelectAnalysisDecomposedNodeLoad(dotAdNodeLoadRecord* record) { return serveLoad(selectNodeLoad, record); }
int DotAnalysisExportSelectAnalysisDecomposedBarLoad(dotAdBarLoadRecord* record) { return serveLoad(selectBarLoad<DOT_AD_BAR>, record); }
int DotAnalysisExportSelectAnalysisDecomposedMemberLoad(dotAdBarLoadRecord* record) {
    return serveLoad(selectBarLoad<DOT_AD_MEMBER>, record);
}
int DotAnalysisExportSelectAnalysisDecomposedAreaLoad(dotAdAreaLoadRecord* record) { return serveLoad(selectAreaLoad, record); }
int DotAnalysisExportSelectAnalysisDecomposedSelfweightLoad(dotAdSelfWeightRecord* record) { return serveLoad(selectSelfWeight, record); }
int DotAnalysisExportSelectAnalysisDecomposedTemperatureLoad(dotAdTemperatureLoadRecord* record) {
    return serveLoad(selectTemperatureLoad, record);
}
