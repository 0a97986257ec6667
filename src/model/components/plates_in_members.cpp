#include "model/components/plates_in_members.h"

#include <algorithm>
#include <string>
#include <unordered_set>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "model/components/selected_parts.h"
#include "voluma/form.h"
#include "voluma/overlap.h"
#include "voluma/query_interface.h"

namespace {

bool isDrawnPlate(int id) {
    const model::store::Object_s* const row = model::store::Db().Find(id);
    const auto* const part = row && !row->father ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    const bool isPlate = part && (model::objects::isPlate(*part) || model::GetProfileSize(part->profile).type == model::FlatProfile);
    return isPlate && !models().IsConcrete(id);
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

cmdPlatesInMembers_c::cmdPlatesInMembers_c(const Ids_t& members) {
    constexpr double asMuchAsOneGrows = 100;
    const geometry::SystemScope global({});
    const std::unordered_set<int> changing(members.begin(), members.end());
    Depths_c depths;
    for (const int plate : changing.empty() ? Ids_t() : productmodel::Structural().ObjectIds(DB_PART)) {
        geometry::Extrema_c around;
        if (changing.contains(plate) || !isDrawnPlate(plate) || !solids::GetObjectExtrema(plate, around)) continue;
        around.Grow(asMuchAsOneGrows);
        for (const int member : models().ObjectsInBox(around))
            if (changing.contains(member) && !models().IsConcrete(member))
                before.emplace(std::pair(plate, member), depths.Of(plate, member));
    }
}

void cmdPlatesInMembers_c::Tell() const {
    constexpr double touching = 1;
    const geometry::SystemScope global({});
    Depths_c depths;
    Ids_t crowded;
    for (const auto& [pair, was] : before) {
        const auto [plate, member] = pair;
        if ((crowded.empty() || crowded.back() != plate) && depths.Of(plate, member) > was + touching) crowded.push_back(plate);
    }
    if (!crowded.empty()) msgShowWarning("plates_in_members", std::to_string(crowded.size()) + ". " + jointNamesOf(crowded));
}
