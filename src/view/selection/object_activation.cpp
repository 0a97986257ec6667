/*
 * Brings the selection in line with a double-clicked object, then hands the object to the property
 * dialog. The type decides whether there is a dialog to open, and sub decides how the selection
 * changes: with one the pick is added, without one the object replaces what was selected, unless
 * it is selected already.
 */
#include "view/selection/object_activation.h"

#include <algorithm>

#include "corpa/records/types.h"
#include "dialogs/object/dialog_dispatch.h"
#include "fenestra/commands.h"
#include "view/selection/selection_table.h"

// The signature is that of seltSinglePick_t, hence the point that goes unused. A type outside the
// list, other than the two pour types, changes nothing and opens nothing.
void sel_update_object_dialog_cb(int id, int sub, int type, const Vector_c&) {
    constexpr int withDialog[] = {SEL_POINT,
                                  SEL_PART,
                                  SEL_JOINT,
                                  SEL_MACRO,
                                  SEL_WELD,
                                  SEL_LINE,
                                  SEL_ANALYSIS_PART,
                                  SEL_ANALYSIS_NODE,
                                  SEL_ANALYSIS_LINK,
                                  SEL_GRID,
                                  SEL_GRID_PLANE,
                                  SEL_ADDED_PART,
                                  SEL_CUT,
                                  SEL_BOLTS,
                                  SEL_COMPONENT,
                                  SEL_REBAR,
                                  SEL_REFERENCE,
                                  SEL_LOAD,
                                  SEL_PLANE,
                                  SEL_DISTANCE,
                                  SEL_SKETCH_ITEM,
                                  SEL_SURFACE,
                                  SEL_ASSEMBLY,
                                  SEL_SPLICE,
                                  SEL_PART_INSIDE,
                                  SEL_JOINT_INSIDE,
                                  SEL_MACRO_INSIDE,
                                  SEL_WELD_INSIDE,
                                  SEL_LINE_INSIDE,
                                  SEL_GRID_INSIDE,
                                  SEL_ADDED_PART_INSIDE,
                                  SEL_CUT_INSIDE,
                                  SEL_BOLTS_INSIDE,
                                  SEL_COMPONENT_INSIDE,
                                  SEL_REBAR_INSIDE,
                                  SEL_LOAD_INSIDE,
                                  SEL_PLANE_INSIDE,
                                  SEL_DISTANCE_INSIDE,
                                  SEL_SURFACE_INSIDE,
                                  SEL_ASSEMBLY_INSIDE,
                                  SEL_SPLICE_INSIDE,
                                  900011};
    const bool hasDialog = std::ranges::find(withDialog, type) != std::end(withDialog);
    // Adds without clearing, so what was selected before stays.
    if (hasDialog && sub) selt_select_object(SELT_ADD, id, sub, type);
    // The first of the two clicks may have taken something else, such as a handle. Modify is for what the dialog shows.
    if (hasDialog && !sub && !selt_is_object_selected(id, 0, 0)) {
        // Clearing comes before adding, so that the object ends up alone. Listeners are told after
        // both steps; in between they would find it missing. An object already selected skips
        // this, which keeps a selection of several together.
        selt_unselect_all();
        selt_select_object(SELT_ADD, id, 0, type);
        sel_notify_listeners();
    }
    // The two pour types open their dialog with the selection left as it was.
    if (hasDialog || type == SEL_POUR_BREAK || type == SEL_POUR) dia_set_dialog_from_object(id, sub, type, "");
}
