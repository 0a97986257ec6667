/*
 * Warns of plates that sit deeper in changed members than before, and of steel that has got into
 * changed concrete. The constructor has to run before the change and records the depth of pairs
 * that lie near each other; Tell runs after it and measures the same pairs again. A pair that
 * wasn't recorded is not looked at later.
 */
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

// Both the depth from which steel counts as being inside concrete, and the growth in depth that
// Tell lets pass.
constexpr double touching = 1;

// Null for concrete, for objects that aren't parts, and for parts that have a father. The pointer
// leads into the store's own record.
const db_part_s* drawnSteel(int id) {
    const model::store::Object_s* const row = model::store::Db().Find(id);
    const auto* const part = row && row->type == DB_PART && !row->father ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    return part && !models().IsConcrete(id) ? part : nullptr;
}

bool isDrawnPlate(int id) {
    const db_part_s* const part = drawnSteel(id);
    return part && (model::objects::isPlate(*part) || model::GetProfileSize(part->profile).type == model::FlatProfile);
}

class Depths_c {  // thousands of pairs are alike
public:
    double Of(int plate, int member) {
        const solids::Form_s a = solids::FormOfObject(plate), b = solids::FormOfObject(member);
        // Without both forms there is no key to remember the depth by, so such a pair is measured
        // each time.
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
        // The widest piece counts, not the sum: pieces 2 and 6 wide give 6. No solid or no overlap
        // gives 0.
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
        // The larger box also catches plates that a member doesn't reach yet but may reach once it
        // has grown.
        around.Grow(asMuchAsOneGrows);
        for (const int member : models().ObjectsInBox(around))
            if (changing.contains(member) && !models().IsConcrete(member))
                before.emplace(std::pair(plate, member), depths.Of(plate, member));
    }
    for (const int concrete : members) {
        geometry::Extrema_c around;
        if (!models().IsConcrete(concrete) || !solids::GetObjectExtrema(concrete, around)) continue;
        around.Grow(asMuchAsOneGrows);
        // Steel that is already 1 or more deep isn't recorded, and so never reported. The rest is
        // recorded with 0, even if it was 0.5 deep.
        for (const int steel : models().ObjectsInBox(around))  // that only touches it: columns may be cast in
            if (drawnSteel(steel) && !changing.contains(steel) && depths.Of(steel, concrete) < touching)
                before.emplace(std::pair(steel, concrete), 0);
    }
}

void cmdPlatesInMembers_c::Tell() const {
    const geometry::SystemScope global({});
    Depths_c depths;
    Ids_t inMembers, inConcrete;
    for (const auto& [pair, was] : before) {
        const auto [part, member] = pair;
        Ids_t& crowded = models().IsConcrete(member) ? inConcrete : inMembers;
        // The look at the last entry names a part once, as long as its pairs follow each other,
        // and saves measuring the rest of them. A depth that goes from 4 to 4.8 passes; 5.5 is
        // reported.
        if ((crowded.empty() || crowded.back() != part) && depths.Of(part, member) > was + touching) crowded.push_back(part);
    }
    for (const auto& [message, crowded] : {std::pair("plates_in_members", &inMembers), {"steel_in_concrete", &inConcrete}})
        if (!crowded->empty()) msgShowWarning(message, std::to_string(crowded->size()) + ". " + jointNamesOf(*crowded));
}
