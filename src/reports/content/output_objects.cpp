/*
 * Gathers the parts and reinforcement that go into output and checks their numbering. A selection
 * is widened from each part to the objects at its position, while reinforcement goes in as
 * selected.
 */
#include "reports/content/output_objects.h"

#include <set>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "model/operations/selected_objects.h"

std::vector<int> CollectSelectedPartsAndReinforcement() {
    std::vector<int> ids;
    std::set<int> known;
    // The set drops repeated ids, while the vector keeps the order of selection.
    for (const int id : mopGetSelectedContent())
        if (const int type = models().dbGetObjectType(id); (type == DB_PART || type == DB_REBAR) && known.insert(id).second)
            ids.push_back(id);
    return ids;
}

std::vector<int> CollectOutputObjects(bool selectedOnly) {
    std::vector<int> ids;
    const auto add = [&](const Ids_t& more) { ids.insert(ids.end(), more.begin(), more.end()); };
    if (!selectedOnly) {
        add(productmodel::Structural().ObjectIds(DB_PART));
        add(productmodel::Structural().ObjectIds(DB_REBAR));
        return ids;
    }

    std::set<std::pair<std::string, int>> positions;
    for (const int id : CollectSelectedPartsAndReinforcement()) {
        model::Position_s position;
        if (models().dbGetObjectType(id) == DB_REBAR)
            ids.push_back(id);
        else if (models().GetPosition(id, position) && positions.emplace(position.text, position.first - 1 + position.second).second)
            add(models().ObjectsAtPosition(position));
    }
    return ids;
}

bool qzNumberingIsUpToDate(bool selectedOnly) {
    // The selection is checked by itself too, since a part without a position is missing from the
    // collected objects.
    return (!selectedOnly || models().AreNumbered(CollectSelectedPartsAndReinforcement())) &&
           models().AreNumbered(CollectOutputObjects(selectedOnly));
}
