#include "model/operations/selection_commands.h"

#include <set>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "model/operations/selected_objects.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"

int e3SelectAll() {
    selt_unselect_all();  // the selection filter may have let through more until now
    return selt_select_all_selectable();
}

int DisplaySelectedAssembly() {
    std::set<int> assemblies, objects;
    for (const int id : mopGetSelectedObjects({SEL_PART, SEL_PART_INSIDE, SEL_SURFACE, SEL_SURFACE_INSIDE}))
        assemblies.insert(models().GetAssemblyOf(id));
    for (const int assembly : assemblies)
        for (const int id : models().GetAssemblyService()->GetAssemblyObjects(assembly, 1, 1)) {
            objects.insert(id);
            for (const Ids_t& connectors : {models().GetBolts(id), models().GetWelds(id)})
                objects.insert(connectors.begin(), connectors.end());
        }
    const Ids_t drawn(objects.begin(), objects.end());
    return !drawn.empty() && io_display_objects(drawn);
}
