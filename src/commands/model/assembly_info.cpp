// A diagnostic command: where the first selected object stands among the assemblies.

#include <algorithm>
#include <string>

#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "view/selection/selection_table.h"

namespace {

// Counts the levels under an assembly by recursion: 0 without subassemblies, 2 when a subassembly
// has one of its own. It ends only because an assembly can't contain itself at any depth.
int levelsBelow(model::AssemblyService_c& hierarchy, int assembly) {
    Ids_t inside;
    hierarchy.GetSubAssemblies(assembly, inside);
    int deepest = 0;
    for (const int sub : inside) deepest = std::max(deepest, 1 + levelsBelow(hierarchy, sub));
    return deepest;
}

}  // namespace

int assPrintSelectedPartAssemblyInfo() {
    const std::vector<int> selected = selt_get_selected_ids();
    // Only the first selected object counts. An empty selection and an object without an assembly
    // both give 0 and leave with 1, without a message.
    const int assembly = selected.empty() ? 0 : models().GetAssemblyOf(selected[0]);
    if (!assembly) return 1;
    model::AssemblyService_c& hierarchy = *models().GetAssemblyService();
    const int parent = hierarchy.GetParentAssembly(assembly);
    using std::to_string;
    // An assembly that is reported as its own parent is printed with parent 0, so 0 marks the top
    // of the hierarchy.
    return msgShowByMode("prompt",
                         "Object ID: " + to_string(selected[0]) + " , Assembly ID: " + to_string(assembly) +
                             " , Parent ID: " + to_string(parent == assembly ? 0 : parent) + " , Max sub assembly level: " +
                             to_string(levelsBelow(hierarchy, assembly)) + " , Hierarchy level: " + to_string(hierarchy.GetLevel(assembly)),
                         0);
}
DA_CALLBACK(assPrintSelectedPartAssemblyInfo);
