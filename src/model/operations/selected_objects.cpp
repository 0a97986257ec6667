#include "model/operations/selected_objects.h"

#include <algorithm>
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

Ids_t mopGetSelectedContent() {
    Ids_t waiting = mopGetSelectedObjects(), found;
    std::unordered_set<int> seen(waiting.begin(), waiting.end());
    for (size_t i = 0; i < waiting.size(); ++i) {
        const int id = waiting[i], type = models().dbGetObjectType(id);
        if (type != DB_JOINT && type != DB_MACRO && type != DB_ASSEMBLY) {
            found.push_back(id);
            continue;
        }
        for (const int inside : type == DB_ASSEMBLY ? models().GetAssemblyService()->GetAssemblyObjectsAll(id) : models().GetChildren(id))
            if (seen.insert(inside).second) waiting.push_back(inside);
    }
    return found;
}
