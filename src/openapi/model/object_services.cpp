/*
 * Carries out single operations on model objects, computes shadow areas and tells whether numbers
 * are up to date. Each exported function passes its record and a worker from the unnamed namespace
 * to dotServeModel. Results return in the same record, while lists of varying length go through
 * the client's lists that record.client selects. The two moves leave early through
 * dotChangeInTurn; the other manipulations run after dotBuildWaitingConnections and under one
 * ChangeBracket.
 */
#include "openapi/model/object_services.h"

#include "corpa/records/crud.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"
#include "voluma/shadows.h"

namespace {

struct Systems_s {  // origin, x point and plane point of each
    Vector_c p[6];
    bool areSound = true;
};
Systems_s systemsOf(const dotManipulation_t& record) {
    Systems_s systems;
    for (int s = 0; s < 2; ++s) {
        const Vector_c* axes = s == 0 ? record.from : record.to;
        systems.p[3 * s] = axes[0];
        // The record gives axes as vectors, but p takes points, so the origin is added: origin
        // (10, 0, 0) with x axis (1, 0, 0) gives (11, 0, 0).
        systems.p[3 * s + 1] = axes[0] + axes[1];
        systems.p[3 * s + 2] = axes[0] + axes[2];
        // Nine doubles cover the origin and both axes. A cross product of 1e-6 or less means a
        // null axis or two parallel ones, which span no plane. With &= a failure of the first
        // system survives a sound second one.
        systems.areSound &= dotAreNumbers({&axes[0].x, 9}) && geometry::Length(geometry::Cross(axes[1], axes[2])) > 1e-6;
    }
    return systems;
}

int putResult(const Ids_t& made, dotManipulation_t& record) {
    const int id = made.empty() ? 0 : made.front();
    record.result.id = id;
    if (id) dotRefreshGuid(record.result);
    return id > 0;
}

int split(dotManipulation_t& record) {
    const int id = record.object.id, type = models().dbGetObjectType(id);
    if (type == DB_REBAR) return putResult({models().SplitRebar(id, record.from[0], record.from[1])}, record);
    if (type != DB_PART) return 0;
    const std::vector<Vector_c> polygon = dotReadPoints(record.count, record.points);
    return putResult({polygon.size() < 2 ? models().Split(id, record.from[0]) : models().SplitByPolygon(id, polygon)}, record);
}

int ungroup(dotManipulation_t& record) {
    Ids_t bars;
    if (!models().UngroupRebars(record.object.id, bars)) return 0;
    // The bars are appended, so integers already waiting in the list stay in front of them.
    auto& ints = dotEnterClient(record.client).ints;
    ints.insert(ints.end(), bars.begin(), bars.end());
    dotLeaveClient(record.client);
    return 1;
}

int group(dotManipulation_t& record) {
    int made = 0;
    // The bars come from the client's list; record.object isn't read here but receives the new
    // group.
    if (!models().CreateRebarGroup(dotTakeClientInts(record.client), made)) return 0;
    record.object.id = made;
    dotRefreshGuid(record.object);
    return 1;
}

int manipulate(dotManipulation_t& record) {
    const Ids_t object{record.object.id};
    const int partner = record.partner.id;
    // The 18 doubles are from and to together. The check comes before the choice of operation, so
    // both arrays must hold numbers even for combining or grouping.
    if (!dotAreNumbers({&record.from[0].x, 18})) return 0;
    const bool isMovement = record.operation >= DOT_MOVE && record.operation <= DOT_COPY_BY_SYSTEMS;
    if (record.operation != DOT_GROUP_REBARS && !models().dbGetObjectType(object[0])) return 0;
    const Systems_s systems = isMovement ? systemsOf(record) : Systems_s();

    if (record.operation == DOT_MOVE) return dotChangeInTurn([&] { return models().MoveObjects(object, record.from[0]); });
    if (record.operation == DOT_MOVE_BY_SYSTEMS)
        return systems.areSound ? dotChangeInTurn([&] { return models().MoveByPlanes(object, systems.p); }) : 0;
    dotBuildWaitingConnections("");
    const model::ChangeBracket bracket;
    switch (record.operation) {
        case DOT_COPY: return putResult(models().CopyObjects(object, record.from[0]), record);
        case DOT_COPY_BY_SYSTEMS: return systems.areSound && putResult(models().CopyByPlanes(object, systems.p), record);
        case DOT_SPLIT: return split(record);
        case DOT_COMBINE_PARTS: return partner && models().CheckCombine(object[0], partner) != 4 ? models().Combine(object[0], partner) : 0;
        case DOT_COMBINE_REBARS: return partner && models().CombineRebars(object[0], partner) > 0;
        case DOT_UNGROUP_REBARS: return ungroup(record);
        case DOT_GROUP_REBARS: return group(record);
        default: return 0;
    }
}

int dotShadowToLists(const std::vector<solids::ShadowArea_t>& areas, dotShadowArea_t& record) {
    std::vector<int32_t> loops, points;
    std::vector<Vector_c> all;
    for (const solids::ShadowArea_t& area : areas) {
        loops.push_back(int32_t(area.size()));
        for (const std::vector<Vector_c>& loop : area) {
            points.push_back(int32_t(loop.size()));
            all.insert(all.end(), loop.begin(), loop.end());
        }
    }
    record.polygonCount = int32_t(areas.size());
    // The counts of loops come first, then the counts of points. A polygon with loops of 4 and 3
    // points and another with one loop of 5 give polygonCount 2, the integers 2, 1, 4, 3, 5 and 12
    // points.
    loops.insert(loops.end(), points.begin(), points.end());
    dotPutClientInts(record.client, loops);
    dotPutClientPoints(record.client, all);
    return !areas.empty();
}

int shadow(dotShadowArea_t& record, bool complement) {
    std::vector<solids::Solid_t> solids;
    for (const int id : dotPart(record.ids, record.count)) solids.push_back(solids::GetQueryInterface()->sol_create(id));
    return dotShadowToLists(solids::GetShadow(solids, complement), record);
}

int isNumbered(const dotNumberingQuery_t& query) {
    if (query.mode == 0) return query.id > 0 && models().IsNumbered(query.id);
    if (query.mode != 1) return 0;
    // The first object without a number ends the search, and a model with no such objects counts
    // as numbered.
    for (const int type : {DB_PART, DB_REBAR, DB_ASSEMBLY})
        for (const int id : productmodel::Structural().ObjectIds(type))
            if (!models().IsNumbered(id)) return 0;
    return 1;
}

}  // namespace

int dotExportManipulateObject(dotManipulation_t* record) { return dotServeModel(manipulate, record); }
int dotExportGetNumberingUpToDate(dotNumberingQuery_t* query) { return dotServeModel(isNumbered, query); }
int dotExportShadowArea(dotShadowArea_t* record) {
    return dotServeModel([](auto& it) { return shadow(it, false); }, record);
}
int dotExportShadowAreaComplement(dotShadowArea_t* record) {
    return dotServeModel([](auto& it) { return shadow(it, true); }, record);
}
