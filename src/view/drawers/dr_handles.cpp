/*
 * Draws the handles of objects in the current view, deletes an object's segments by its id, and
 * keeps the one callback for objects drawn in 2-D. A 3-D view gets its handle from the dgl call; a
 * 2-D view gets a symbol in a segment of its own.
 */
#include "view/drawers/dr_handles.h"

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "view/dgl/handle_symbols.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/part_pieces.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/world_views.h"

static drAfterDraw2d_t afterDraw = nullptr;

void drDrawHandle(int object, int piece, int segmentClass, bool isSelected, int colour, const Vector_c& at) {
    const int world = wrld_get_current_world();
    if (applGetViewType(world) == 1) {
        if (dmEventState().areHandlesShown)  // else .NET code shows its own
            dglDrawHandle(object, piece, segmentClass, isSelected, models().ConvertPoint(object, at), colour);
        return;
    }
    double scale;
    int mode;
    wrld_get_view_scale(world, scale, mode);
    // With a scale of 100 and an option of 1 the handle is 25 in model units in mode 1, and 2.5 on
    // the screen in other modes.
    const double inModel = scale * 0.25 * optOptions_c::Get().GetDouble("QZ_HANDLE_SCALE"), size = mode == 1 ? inModel : inModel / 10;

    // The level is shared by all new segments, so it is raised only while this one is created and
    // then put back.
    const int level = drGetSegmentLevel();
    drSetSegmentLevel(10);
    const drSegmentScope_c segment(object, piece, segmentClass);
    drSetSegmentLevel(level);

    if (isSelected) kit_dxg_setlinewidth(3);
    kit_ziv_g_setlt(1);
    drSetColour(colour);
    kit_ziv_g_setfill(colour, 1);
    ndr_move_to(at);
    ndr_draw_symbol(isSelected ? 36 : 37, at, mode != 1, size, size);
    // The pen keeps its width between calls, so the thick line of a selected handle must not stay
    // set.
    if (isSelected) kit_dxg_setlinewidth(1);
}

int drDeleteObjectSegmentsById(int object) {
    // Without a record nothing is deleted and the answer is 0.
    db_object_s record;
    return drReadRecord(object, record) && drDeletePartSegments(record);
}

// There is one slot: a new function replaces the last, and null switches the call off.
void drSetAfterDraw2dCallback(drAfterDraw2d_t function) { afterDraw = function; }
drAfterDraw2d_t drGetAfterDraw2dCallback() { return afterDraw; }
