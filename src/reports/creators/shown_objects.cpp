/*
 * Collects the model objects that the active drawing stands for. Usually it reads the drawing's
 * part records, keeps those in the worlds of the wanted views and drops hidden ones. For a whole
 * drawing of kind KIND_MULTI it goes from the drawn pieces to their equals in the model instead.
 * CollectDrawingObjects chooses between the two ways and then filters by object type, which
 * tplGetShownObjects does not.
 */
#include "reports/creators/shown_objects.h"

#include <map>
#include <string>
#include <unordered_set>

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/model/numbering.h"
#include "corpa/records/crud.h"
#include "plana/cast_units.h"
#include "plana/drawings.h"
#include "plana/part_records.h"
#include "plana/records/objects.h"
#include "plana/records/view.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

// hiddenByUser holds the additional hidden bits to respect. With 0, parts that the user has hidden
// pass, but neighbours and filtered or outside parts are still dropped.
bool isVisible(const drPart_s& part, uint32_t hiddenByUser) {
    return !drawings::isNeighbour(part) && !(part.flags & DR_PART_HIDDEN_IN_DRAWING) &&
           !(part.hidden & (DR_HIDDEN_FILTER | DR_HIDDEN_OUTSIDE | hiddenByUser));
}

// `wanted` may be a view, a world, the active drawing itself or 0; the last two take in each view
// without the single-part flag. Views that share a world add it once.
std::unordered_set<int> listedWorlds(int wanted) {
    std::unordered_set<int> worlds;
    for (const int id : library().GetViews())
        if (drView_s view; library().ReadRecord(id, view) && !(view.placement & DR_VIEW_SINGLE_PART_2))
            if (!wanted || wanted == id || wanted == view.world || wanted == library().GetActiveDrawingId()) worlds.insert(view.world);
    return worlds;
}

// On a sheet with several pieces, the one that is drawn stands for all that are equal to it: so many of them have to be made.
class Equals_c {
public:
    // Groups the model's parts and assemblies by position once, so that Of is a mere lookup.
    // Objects without a position are left out, and Of then returns just the id it was given.
    Equals_c() {
        for (const int type : {DB_PART, DB_ASSEMBLY})
            for (const int id : productmodel::Structural().ObjectIds(type))
                if (const std::string key = KeyOf(id); !key.empty()) equals[key].push_back(id);
    }
    std::vector<int> Of(int id) const {
        const auto found = equals.find(KeyOf(id));
        return found == equals.end() ? std::vector{id} : found->second;
    }

private:
    static std::string KeyOf(int id) {  // empty before numbering
        model::Position_s position;
        return models().GetPosition(id, position) ? std::to_string(position.kind) + ' ' + position.text : std::string();
    }
    std::map<std::string, std::vector<int>> equals;
};

std::vector<int> piecesToMake() {
    const Equals_c equals;
    // A set, because two views can lead to the same piece, which must be counted once. The order
    // of the result is therefore unspecified.
    std::unordered_set<int> listed;
    for (const int id : library().GetViews()) {
        drView_s view;
        if (!library().ReadRecord(id, view) || !view.part_id) continue;
        for (const int piece : equals.Of(view.part_id)) {
            if (models().dbGetObjectType(piece) == DB_PART)
                listed.insert(piece);
            else
                for (const int member : model::GetListedMembers(piece)) listed.insert(member);
        }
    }
    return {listed.begin(), listed.end()};
}

}  // namespace

std::vector<int> tplGetShownObjects(int view) {
    const std::unordered_set<int> worlds = listedWorlds(view);
    const uint32_t hiddenByUser = library().GetListHiddenObjects() ? 0 : DR_HIDDEN_IN_VIEW | DR_HIDDEN_IN_DRAWING;
    std::vector<int> ids;
    drawings::eachPartRecord([&](const drPart_s& part) {
        // No duplicates are removed: an object with records in two listed worlds is returned
        // twice.
        if (worlds.contains(part.view) && isVisible(part, hiddenByUser)) ids.push_back(part.model);
    });
    return ids;
}

std::vector<int> CollectDrawingObjects(int view) {
    const bool isOfPieces = !view && library().GetDrawingKind(library().GetActiveDrawingId()) == drawings::KIND_MULTI;
    std::vector<int> ids = isOfPieces ? piecesToMake() : tplGetShownObjects(view);
    std::erase_if(ids, [](int id) {
        const int type = models().dbGetObjectType(id);
        return type != DB_PART && type != DB_SURFACING && type != DB_REBAR && type != DB_JOINT;
    });
    return ids;
}
