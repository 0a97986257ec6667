#include "model/operations/selected_objects.h"

#include <algorithm>

#include "view/selection/selection_table.h"

Ids_t mopGetSelectedObjects(std::initializer_list<int> wanted) {
    Ids_t ids, subIds, types, result;
    selt_get_selected_arrays(ids, subIds, types);
    for (size_t i = 0; i < ids.size(); ++i)
        if (wanted.size() == 0 || std::ranges::find(wanted, types[i]) != wanted.end()) result.push_back(ids[i]);
    return result;
}
