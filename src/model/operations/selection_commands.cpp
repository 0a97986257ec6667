#include "model/operations/selection_commands.h"

#include <set>

#include "base/model_library.h"
#include "model/operations/selected_objects.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"

int e3SelectAll() { return selt_select_all_selectable(); }

int DisplaySelectedAssembly() {
    constexpr int allKinds = 0x681;  // also bolts, bars and components
    std::set<int> assemblies, objects;
    for (const int id : mopGetSelectedObjects({4, 104, 96, 196})) assemblies.insert(models().GetAssemblyOf(id));
    for (const int assembly : assemblies)
        for (const int id : models().GetAssemblyService()->GetAssemblyObjects(assembly, 1, 1, allKinds)) {
            objects.insert(id);
            for (const int weld : models().GetWelds(id)) objects.insert(weld);
        }
    const Ids_t drawn(objects.begin(), objects.end());
    return !drawn.empty() && io_display_objects(drawn);
}
