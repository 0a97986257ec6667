#include "model/operations/selected_objects.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>

#include "base/model_library.h"
#include "view/selection/selection_table.h"

Ids_t mopGetSelectedObjects(std::initializer_list<int> types) {
    Ids_t objects;
    std::unordered_set<int> seen;  // several pieces of an object may be selected
    const int cursor = selt_open_select_cursor();
    for (int id = 0, type = 0; selt_fetch_row(cursor, &id, nullptr, &type);)
        if ((types.size() == 0 || std::ranges::find(types, type) != types.end()) && seen.insert(id).second) objects.push_back(id);
    sel_close_cursor(cursor);
    return objects;
}

namespace {

bool isComponent(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_JOINT || type == DB_MACRO;
}

Ids_t opened(const Ids_t& objects, bool areAssembliesOpened) {
    Ids_t waiting, found;
    std::unordered_set<int> seen;
    const auto add = [&](const Ids_t& ids) {
        std::ranges::copy_if(ids, std::back_inserter(waiting), [&](int id) { return seen.insert(id).second; });
    };
    add(objects);
    for (size_t i = 0; i < waiting.size(); ++i) {
        const int id = waiting[i];
        if (isComponent(id))
            add(models().GetChildren(id));
        else if (areAssembliesOpened && models().dbGetObjectType(id) == DB_ASSEMBLY)
            add(models().GetAssemblyService()->GetAssemblyObjectsAll(id));
        else
            found.push_back(id);
    }
    return found;
}

}  // namespace

Ids_t mopGetSelectedContent() { return opened(mopGetSelectedObjects(), true); }
Ids_t mopOpenComponents(const Ids_t& objects) { return opened(objects, false); }

Ids_t mopGetSelectedForFrame() {
    const Ids_t selected = mopGetSelectedObjects();
    const std::unordered_set<int> known(selected.begin(), selected.end());
    Ids_t objects = mopOpenComponents(selected);
    std::erase_if(objects,
                  [&](int id) { return !known.contains(id) && (models().dbGetObjectType(id) != DB_PART || models().IsPlate(id)); });
    return objects;
}

Ids_t mopGetSelectedForNumbers(bool assemblies) {
    const Ids_t selected = mopGetSelectedObjects();
    return models().ToSearchList(selected, assemblies).empty() ? mopOpenComponents(selected) : selected;
}
