#include "model/operations/selected_objects.h"

#include <algorithm>
#include <unordered_set>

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
