/*
 * Selects everything selectable in the model and warns about rows the user may not expect, and
 * draws the assemblies of selected parts in full. The warning counts three groups: rows beyond the
 * selection filter, connections caught by their pieces, and objects hidden in the model views.
 */
#include "model/operations/selection_commands.h"

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "model/operations/selected_objects.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/highlight.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace {

bool isConnectionByPieces(const drSelected_s& row) {  // its own switch is off
    // The last two digits give the kind, so a row type that is higher by a multiple of 100 counts
    // as the same kind.
    return !sel_get_select_switches().sel_joints && (row.type % 100 == SEL_JOINT || row.type % 100 == SEL_MACRO);
}

// What the next command will change though the user may not think of it
void tellOfUnexpected(const drSelection_t& selected) {
    drSelection_t meant = selected;
    // The order matters: connections by pieces are taken out of the copy before the filter is
    // asked, so that they aren't reported twice. Of 5 rows with 2 by pieces and 1 of the rest
    // beyond the filter, the user reads 2 and 1. The hidden ones are counted over all 5 and may
    // overlap with both.
    const size_t hidden = mopFindHidden(selected).size(), byPieces = std::erase_if(meant, isConnectionByPieces),
                 others = sel_count_beyond_select_filter(meant);
    if (others) msgShowPromptText("info", "selected_beyond_filter", std::to_string(others));
    if (byPieces) msgShowPromptText("info", "selected_by_pieces", std::to_string(byPieces));
    if (hidden) msgShowInfoText("info", "selected_hidden", std::to_string(hidden));
    if (others || byPieces || hidden) diaMessageIsRefusal();
}

}  // namespace

Ids_t mopFindHidden(const drSelection_t& selected) {
    std::vector<int> views = applGetOpenViewIds();
    // Drawing views don't count. If no model view is open nothing is hidden, which needs the check
    // for empty below, as all_of is true for an empty list.
    std::erase_if(views, applIsDrawingViewIndex);
    Ids_t hidden;
    for (const drSelected_s& row : selected)
        if (!views.empty() && std::ranges::all_of(views, [&](int view) { return drVisibilityStatusIsHidden(view, row.id); }))
            hidden.push_back(row.id);
    return hidden;
}

int e3SelectAll() {
    selt_unselect_all();  // the selection filter may have let through more until now
    if (!selt_select_all_selectable()) return 0;
    tellOfUnexpected(selt_get_rows());
    return 1;
}

int DisplaySelectedAssembly() {
    std::set<int> assemblies, objects;
    for (const int id : mopGetSelectedObjects({SEL_PART, SEL_PART_INSIDE, SEL_SURFACE, SEL_SURFACE_INSIDE}))
        assemblies.insert(models().GetAssemblyOf(id));
    for (const int assembly : assemblies)
        for (const int id : models().GetAssemblyService()->GetAssemblyObjects(assembly, 1, 1)) {
            objects.insert(id);
            // Bolts and welds are fetched from each member. One that joins two members is found
            // twice, and the set keeps it once.
            for (const Ids_t& connectors : {models().GetBolts(id), models().GetWelds(id)})
                objects.insert(connectors.begin(), connectors.end());
        }
    const Ids_t drawn(objects.begin(), objects.end());
    return !drawn.empty() && io_display_objects(drawn);
}
