/*
 * Warns of steel that a change to its neighbours has left worse off: plates that stand deeper in
 * other steel, steel that has lost the concrete under it, and welds or bolts that have lost a part
 * or sit wrongly. The constructor must run before the change, as it notes how things stand, and
 * Tell after it. Faults that a connector had before aren't noted and so aren't told. Both set the
 * same system first, so that the forms kept from before can be measured against the new ones.
 */
#include "model/components/steel_beside.h"

#include <algorithm>
#include <string>
#include <unordered_set>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/misfits.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/seams.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/segments.h"
#include "model/components/selected_parts.h"
#include "voluma/form.h"
#include "voluma/measured_pairs.h"

namespace {

constexpr double touching = 1;

// The pointer leads into the record that the store holds, so it isn't owned here. It is null for
// concrete, for other objects and for parts that are gone.
const db_part_s* steel(int id) {
    const model::store::Object_s* const row = model::store::Db().Find(id);
    const auto* const part = row && row->type == DB_PART ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    return part && !models().IsConcrete(id) ? part : nullptr;
}

// A part that no component made is its own father.
const db_part_s* drawnSteel(int id) { return models().GetFather(id) == id ? steel(id) : nullptr; }

Ids_t ownConnectorsOf(int object) {  // of a part; or bolts themselves
    Ids_t connectors;
    if (const int type = models().dbGetObjectType(object); type == DB_SCREW) {
        connectors = {object};
    } else if (type == DB_PART) {
        const Ids_t bolts = models().GetBolts(object);
        connectors = models().GetWelds(object);
        connectors.insert(connectors.end(), bolts.begin(), bolts.end());
    }
    // What a component has made is dropped: the user didn't place these connectors.
    std::erase_if(connectors, [](int id) { return models().GetFather(id) != id; });
    return connectors;
}

bool isDrawnUpToOthers(int id) {  // a plate, or what hangs on welds and bolts of his
    const db_part_s* const part = drawnSteel(id);
    return part && (model::objects::isPlate(*part) || model::GetProfileSize(part->profile).type == model::FlatProfile ||
                    !ownConnectorsOf(id).empty());
}

// What carries its ends is asked for elsewhere.
bool passesOn(int steel, int concrete) {
    constexpr double node = 500;
    geometry::Extrema_c box;
    const std::vector<Vector_c> line = models().GetAxisPoints(steel);
    if (line.size() != 2 || model::objects::LieApart(steel, concrete) || !solids::GetObjectExtrema(concrete, box)) return false;
    const double length = geometry::Distance(line[0], line[1]),
                 at = geometry::PlaceOnSegment((box.min + box.max) / 2, line[0], line[1]) * length;
    // The middle of the concrete is projected onto the axis and must lie more than 500 from both
    // ends. A beam of 6000 passes over a column at 3000, but not over one at 400; one of 1000 or
    // less can't pass at all.
    return at > node && at < length - node;
}

const char* faultOf(int connector) {
    // A connector that has been deleted since has no fault to tell.
    if (!model::store::Db().Find(connector)) return nullptr;
    const Ids_t parts = models().GetConnection(connector).parts;
    const auto standsApart = [&parts](int part) {
        return std::ranges::all_of(parts, [part](int other) { return other == part || model::objects::LieApart(part, other); });
    };
    // One part that lies apart from all others is enough. The count is needed because a part that
    // is alone has no others, and all_of would then be true.
    if (parts.size() > 1 && std::ranges::any_of(parts, standsApart)) return "joints_lost";
    const auto* const weld = model::store::Db().Get<db_weld_s>(connector);
    if (weld) return model::objects::JoinsNothing(*weld) ? "joints_lost" : nullptr;
    return model::objects::FaultSincePlaced(connector) ? "bolts_misplaced" : nullptr;
}

using Standing_t = cmdSteelBeside_c::Standing_s;

Standing_t standing(int part) {
    return {.unit = models().GetFather(part), .solid = solids::FindLike(part), .form = solids::FormOfObject(part)};
}

std::vector<Standing_t> steelBeside(int part) {  // the part itself comes first
    std::vector<Standing_t> found;
    geometry::Extrema_c box;
    if (!solids::GetObjectExtrema(part, box)) return found;
    // The part itself must be the first entry: depthInUnit and Tell measure entry 0 against those
    // from 1 on. Without a box the list stays empty, and both then find nothing.
    found.push_back(standing(part));
    for (const int other : models().ObjectsInBox(box))
        if (other != part && steel(other)) found.push_back(standing(other));
    return found;
}

double depthOf(const Standing_t& a, const Standing_t& b) {
    // If either solid couldn't be found, the depth counts as 0 and nothing is told.
    return a.solid && b.solid ? solids::DepthInEachOther({a.solid, a.form}, {b.solid, b.form}) : 0;
}

// Takes the deepest among all pieces of the unit, so a plate that a connection has made anew is
// compared with the plates it had before.
double depthInUnit(int unit, const std::vector<Standing_t>& partAndOthers) {
    double depth = 0;
    for (size_t i = 1; i < partAndOthers.size(); ++i)
        if (partAndOthers[i].unit == unit) depth = std::max(depth, depthOf(partAndOthers[0], partAndOthers[i]));
    return depth;
}

}  // namespace

cmdSteelBeside_c::cmdSteelBeside_c(const Ids_t& members, Change_e change) {
    constexpr double asMuchAsOneGrows = 100;
    const geometry::SystemScope global({});
    const std::unordered_set<int> changing(members.begin(), members.end());
    for (const int member : members) {
        const auto isChanging = [&changing](int part) { return changing.contains(part); };
        for (const int id : ownConnectorsOf(member)) {
            // When all parts of a connector move by the same way, they lie to each other as
            // before.
            if (change == MOVED && std::ranges::all_of(models().GetConnection(id).parts, isChanging)) continue;
            if (!connectors.contains(id) && !faultOf(id)) connectors.insert(id);
        }
        geometry::Extrema_c around;
        if (models().dbGetObjectType(member) != DB_PART || !solids::GetObjectExtrema(member, around)) continue;
        // Reaches 100 farther than the member does now, so that what it may run into when it grows
        // is noted while it still stands clear.
        around.Grow(asMuchAsOneGrows);
        const bool isConcrete = models().IsConcrete(member);
        for (const int id : models().ObjectsInBox(around)) {
            if (changing.contains(id)) continue;
            if (isConcrete && drawnSteel(id) && passesOn(id, member)) passing.emplace(id, member);
            // How deep it stands in other steel is noted now, as the old shape can't be had later.
            if (!isConcrete && !inSteel.contains(id) && isDrawnUpToOthers(id)) inSteel.emplace(id, steelBeside(id));
        }
    }
}

void cmdSteelBeside_c::Tell() const {
    const geometry::SystemScope global({});
    std::map<std::string, std::set<int>> told;  // by message
    using model::objects::WasParted;
    for (const auto& [part, before] : inSteel) {
        // Parts that were deleted or taken over by a component since are passed over, and so are
        // those for which WasParted holds.
        if (!drawnSteel(part) || WasParted(part)) continue;
        const std::vector<Standing_t> now = steelBeside(part);
        for (size_t i = 1; i < now.size(); ++i) {  // most stand in nothing, so it doesn't matter what they did before
            const double depth = depthOf(now[0], now[i]);
            // A plate that stood 3 deep in this unit is told at 4.5 but not at 3.8; one that stood
            // in none of it is told above 1.
            if (depth > touching && depth > depthInUnit(now[i].unit, before) + touching) told["plates_in_members"].insert(part);
        }
    }
    for (const auto& [part, concrete] : passing)
        if (drawnSteel(part) && !WasParted(part) && model::objects::LieApart(part, concrete)) told["parts_parted"].insert({part, concrete});
    for (const int id : connectors)
        if (const char* const fault = faultOf(id))
            for (const int part : models().GetConnection(id).parts) told[fault].insert(part);
    for (const auto& [message, parts] : told)
        msgShowWarning(message, std::to_string(parts.size()) + ". " + jointNamesOf({parts.begin(), parts.end()}));
}
