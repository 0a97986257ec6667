/*
 * Shows or explodes the components among the selected rows, gathering their ids first and then
 * handing them on one by one or as a list.
 */
#include "model/operations/selected_components.h"

#include <algorithm>

#include "base/tools/progress.h"
#include "corpa/records/types.h"
#include "model/components/component_commands.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"

namespace {

Ids_t selectedComponents() {
    constexpr int types[] = {SEL_JOINT, SEL_MACRO, SEL_JOINT_INSIDE, SEL_MACRO_INSIDE};
    Ids_t components;
    selt_reset_select_cursor();
    for (int id, sub, type; selt_fetch_selected(&id, &sub, &type);)
        if (std::ranges::count(types, type)) components.push_back(id);
    return components;
}

int forEach(int (*show)(int)) {
    int isAny = 0;
    // The ids are copied before the first one is shown, so the walk over the selection is finished
    // by then.
    const Ids_t components = selectedComponents();
    Progress_c progress({}, components.size());
    for (const int component : components) {
        if (!progress.Next()) break;
        // A plain "or" of the results, so that show runs for the later components too after one
        // has succeeded. A cancel keeps what was shown and its result.
        isAny |= show(component);
    }
    return isAny;
}

}  // namespace

int e3DisplaySelectedJoints() { return forEach(io_display_joint); }
int e3ShowSelectedJointsContent() { return forEach(io_show_joint_content); }
int e3ExplodeSelectedJoints() { return jointExplodeComponentList(selectedComponents()); }
