/*
 * Sends each load to the method for its type and collects the pieces in result. The constructor
 * first sets up the lists by part and node and the walls. Spread then adds the weights, each load
 * in turn and at last the pieces that are known only from sums and sets over all of them, while
 * Acting tries the loads singly and returns the ids of those that reach something. Both write to
 * the same result: Acting clears it, Spread moves it out.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <numeric>
#include <tuple>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "fundora/log.h"

// All loads, one by one.

namespace analysis::spreading {

Spreader_c::Spreader_c(const Frame_s& frame, const Ids_t& loads, int weightGroup)
    : frame(frame), ids(loads), group(weightGroup), every(frame.bars.size()), floorBoxes(boxesOfFloors(frame)) {
    std::iota(every.begin(), every.end(), 0);
    for (const int i : every)
        for (const Bar_s& bar = frame.bars[static_cast<size_t>(i)]; const int part : {bar.part, bar.twin})
            if (part) barsOf[part].push_back(i);
    // Kept both ways, so that either node leads to the other: a link of 3 and 7 gives 3 to 7 and 7
    // to 3.
    for (const Link_s& link : frame.links) {
        linked.emplace(link.node[0], link.node[1]);
        linked.emplace(link.node[1], link.node[0]);
    }
    FindWalls();
}

std::vector<Load_s> Spreader_c::Spread() {
    AddWeights();
    for (const int id : ids)
        if (const auto* load = db().Get<db_load_s>(id)) {
            const size_t before = result.size();
            // Set back for each load, or a wall met by an earlier one would count for this one.
            isOnWall = false;
            Add(*load);
            if (result.size() == before && isOnWall) Make(LOAD_SURFACE, 0, load).polygon = load->points;  // all of it goes to the ground
        }
    if (!grounded.empty())
        logText(2, "Nothing but the ground is below these plates, slabs and walls, which carries them:" + grounded + '\n');
    for (const Wall_s& wall : walls)
        if (!wall.columns.empty()) Make(LOAD_HANGING, wall.part, nullptr);
    for (const int part : carryingBelow) Make(LOAD_OF_SLAB_ABOVE, part, nullptr);
    for (const int part : spanned)
        if (!carryingBelow.contains(part)) Make(LOAD_SPANNED, part, nullptr);
    for (const auto& [key, sum] : intoGround) {
        Load_s& made = result.emplace_back();
        made.kind = LOAD_GROUND;
        std::tie(made.object, made.load, made.group) = key;
        made.force = sum.force;
        made.polygon = {sum.size > 0 ? sum.turned / sum.size : Vector_c()};
    }
    // Leaves result spent, so one object is good for one call.
    return std::move(result);
}

Ids_t Spreader_c::Acting() {
    Ids_t acting;
    for (const int id : ids) {
        const auto* const load = db().Get<db_load_s>(id);
        // Only the load's own pieces may decide; an id without a record leaves none and isn't
        // acting.
        result.clear();
        if (load) Add(*load);
        const auto surface = std::ranges::find(result, LOAD_SURFACE, &Load_s::kind);
        const auto isOn = [&](const Load_s& piece) {  // what lies metres beside these parts stands on others
            constexpr double beside = 1000;
            // Without a surface every piece counts. With one, a piece on a bar needs the test
            // below, the surface itself doesn't count, and other kinds do at once.
            if (piece.kind != LOAD_BAR || surface == result.end()) return piece.kind != LOAD_SURFACE;
            const Bar_s& bar = frame.bars[static_cast<size_t>(piece.object)];
            return touches(surface->polygon, bar.a, bar.b, beside + std::max(bar.reach, 0.0));
        };
        if (std::ranges::any_of(result, isOn)) acting.push_back(id);
    }
    return acting;
}

void Spreader_c::Add(const db_load_s& load) {
    switch (load.type) {
        case DB_POINT_LOAD:
            if (!load.points.empty()) AddForce(load.points[0], load.magnitudes[0], load.moment, load);
            break;
        case DB_LINE_LOAD: AddLine(load); break;
        case DB_AREA_LOAD:
        case DB_UNIFORM_LOAD: AddSurface(load); break;
        case DB_TEMPERATURE_LOAD: AddTemperature(load); break;
        default: break;
    }
}

Load_s& Spreader_c::Make(int kind, int object, const db_load_s* load) {
    Load_s& made = result.emplace_back();
    made.kind = kind;
    made.object = object;
    if (load) {
        made.group = load->loadGroup;
        made.load = load->id;
    }
    return made;
}

void Spreader_c::Miss(const db_load_s*) {}  // a load without a piece here is told before the calculation

}  // namespace analysis::spreading
