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
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

namespace {

constexpr double touching = 1;

const db_part_s* steel(int id) {
    const model::store::Object_s* const row = model::store::Db().Find(id);
    const auto* const part = row && row->type == DB_PART ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    return part && !models().IsConcrete(id) ? part : nullptr;
}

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
    return at > node && at < length - node;
}

const char* faultOf(int connector) {
    if (!model::store::Db().Find(connector)) return nullptr;
    const Ids_t parts = models().GetConnection(connector).parts;
    const auto standsApart = [&parts](int part) {
        return std::ranges::all_of(parts, [part](int other) { return other == part || model::objects::LieApart(part, other); });
    };
    if (parts.size() > 1 && std::ranges::any_of(parts, standsApart)) return "joints_lost";
    const auto* const weld = model::store::Db().Get<db_weld_s>(connector);
    if (weld) return model::objects::JoinsNothing(*weld) ? "joints_lost" : nullptr;
    return model::objects::FaultSincePlaced(connector) ? "bolts_misplaced" : nullptr;
}

class Depths_c {  // thousands of pairs are alike
public:
    double Of(int plate, int member) {
        const solids::Form_s a = solids::FormOfObject(plate), b = solids::FormOfObject(member);
        if (!a || !b) return depthOf(plate, member);
        const auto [known, isNew] = depths.try_emplace(solids::PairOf(a, b));
        if (isNew) known->second = depthOf(plate, member);
        return known->second;
    }
    std::map<int, double> InSteelBeside(int part) {
        std::map<int, double> found;
        geometry::Extrema_c box;
        if (!solids::GetObjectExtrema(part, box)) return found;
        for (const int other : models().ObjectsInBox(box))
            if (other != part && steel(other)) {
                double& depth = found[models().GetFather(other)];
                depth = std::max(depth, Of(part, other));
            }
        return found;
    }

private:
    static double depthOf(int plate, int member) {
        const solids::Solid_t a = solids::GetQueryInterface()->sol_create(plate), b = solids::GetQueryInterface()->sol_create(member);
        double depth = 0;
        solids::Overlap_s overlap;
        if (a && b && solids::FindOverlap(a, b, overlap))
            for (const solids::Overlap_s::Piece_s& piece : overlap.pieces) depth = std::max(depth, piece.width);
        return depth;
    }
    std::map<solids::Pair_s, double> depths;
};

}  // namespace

cmdSteelBeside_c::cmdSteelBeside_c(const Ids_t& members, Change_e change) {
    constexpr double asMuchAsOneGrows = 100;
    const geometry::SystemScope global({});
    const std::unordered_set<int> changing(members.begin(), members.end());
    Depths_c depths;
    for (const int member : members) {
        const auto isChanging = [&changing](int part) { return changing.contains(part); };
        for (const int id : ownConnectorsOf(member)) {
            if (change == MOVED && std::ranges::all_of(models().GetConnection(id).parts, isChanging)) continue;
            if (!connectors.contains(id) && !faultOf(id)) connectors.insert(id);
        }
        geometry::Extrema_c around;
        if (models().dbGetObjectType(member) != DB_PART || !solids::GetObjectExtrema(member, around)) continue;
        around.Grow(asMuchAsOneGrows);
        const bool isConcrete = models().IsConcrete(member);
        for (const int id : models().ObjectsInBox(around)) {
            if (changing.contains(id)) continue;
            if (isConcrete && drawnSteel(id) && passesOn(id, member)) passing.emplace(id, member);
            if (!isConcrete && !inSteel.contains(id) && isDrawnUpToOthers(id)) inSteel.emplace(id, depths.InSteelBeside(id));
        }
    }
}

void cmdSteelBeside_c::Tell() const {
    const geometry::SystemScope global({});
    Depths_c depths;
    std::map<std::string, std::set<int>> told;  // by message
    using model::objects::WasParted;
    for (const auto& [part, before] : inSteel) {
        const auto isDeeper = [&](const auto& now) {
            const auto was = before.find(now.first);
            return now.second > (was == before.end() ? 0 : was->second) + touching;
        };
        if (drawnSteel(part) && !WasParted(part) && std::ranges::any_of(depths.InSteelBeside(part), isDeeper))
            told["plates_in_members"].insert(part);
    }
    for (const auto& [part, concrete] : passing)
        if (drawnSteel(part) && !WasParted(part) && model::objects::LieApart(part, concrete)) told["parts_parted"].insert({part, concrete});
    for (const int id : connectors)
        if (const char* const fault = faultOf(id))
            for (const int part : models().GetConnection(id).parts) told[fault].insert(part);
    for (const auto& [message, parts] : told)
        msgShowWarning(message, std::to_string(parts.size()) + ". " + jointNamesOf({parts.begin(), parts.end()}));
}
