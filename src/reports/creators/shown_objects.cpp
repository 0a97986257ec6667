#include "reports/creators/shown_objects.h"

#include <unordered_set>

#include "base/model_library.h"
#include "plana/cast_units.h"
#include "plana/drawings.h"
#include "plana/records/objects.h"
#include "plana/records/view.h"

namespace {

drawings::Drawings_i& library() { return *drawings::Drawings_i::Get(); }

bool isVisible(const drPart_s& part) {
    const uint32_t hiddenByUser = library().GetListHiddenObjects() ? 0 : DR_HIDDEN_IN_VIEW | DR_HIDDEN_IN_DRAWING;
    return !drawings::isNeighbour(part) && !(part.flags & DR_PART_HIDDEN_IN_DRAWING) &&
           !(part.hidden & (DR_HIDDEN_FILTER | DR_HIDDEN_OUTSIDE | hiddenByUser));
}

std::unordered_set<int> listedWorlds(int wanted) {
    std::unordered_set<int> worlds;
    for (const int id : library().GetViews())
        if (drView_s view; library().ReadRecord(id, view) && !(view.placement & DR_VIEW_SINGLE_PART_2))
            if (!wanted || wanted == id || wanted == view.world || wanted == library().GetActiveDrawingId()) worlds.insert(view.world);
    return worlds;
}

}  // namespace

std::vector<int> tplGetShownObjects(int view) {
    const std::unordered_set<int> worlds = listedWorlds(view);
    std::vector<int> ids;
    const int cursor = library().OpenObjectIterator(GR_O_DRAWING_PART);
    for (drPart_s part; library().NextRecord(cursor, part);)
        if (worlds.contains(part.view) && isVisible(part)) ids.push_back(part.model);
    library().CloseObjectIterator(cursor);
    return ids;
}

std::vector<int> CollectDrawingObjects(int view) {
    std::vector<int> ids = tplGetShownObjects(view);
    std::erase_if(ids, [](int id) {
        const int type = models().dbGetObjectType(id);
        return type != DB_PART && type != DB_SURFACING && type != DB_REBAR && type != DB_JOINT;
    });
    return ids;
}
