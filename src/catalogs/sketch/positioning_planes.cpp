/*
 * Shows and hides the two positioning lines of the current sketch. Two flags hold what is wanted,
 * apart from whether the lines exist in the sketch. Toggling flips a flag, creates a missing line
 * when it is to be shown, and then draws it or takes it off the screen. The flags do not belong to
 * a particular sketch: redrawing applies them to whichever one is current.
 */
#include "catalogs/sketch/positioning_planes.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/model/sketches.h"
#include "geometry/vector_math.h"
#include "view/drawers/sketch_drawers.h"
#include "view/libio/draw_views.h"

namespace {

bool areConnectionLinesShown = false, arePartLinesShown = false;

int lineOf(int sketch, int kind) {  // 0 none
    for (const int id : models().Sketches().Planes(sketch).Get())
        if (models().Sketches().GetItemType(id) == kind) return id;
    return 0;
}

// Through the middle, where the axis of a part lies without them.
bool create(int sketch, int kind) {
    geometry::Extrema_c box;
    for (const auto& outline : model::GetSketchOutlines(sketch))
        for (const Vector_c& p : outline) box.Add(p);
    // An outline from x = 0 to 200 puts the SKETCH_POSITION_X line at 100. Without outlines the
    // line goes through the origin.
    const Vector_c middle = box.IsEmpty() ? Vector_c{} : (box.min + box.max) / 2;
    const bool isCreated = models().Sketches().Planes(sketch).Create(kind, kind == SKETCH_POSITION_X ? middle.x : middle.y);
    if (isCreated) models().CommitChanges();
    return isCreated;
}

void redraw(int sketch, int kind, bool isShown) {
    const int line = lineOf(sketch, kind);
    if (!line) return;
    if (isShown) {
        drDrawSketchItemById(line, sketch);
    } else {
        io_unplot_object(line);
        drDrawSketchWithItems(sketch);
    }
}

bool toggle(int kind, bool& isShown) {
    // This changes the flag itself, so the functions that report it already give the new state
    // while the drawing below runs.
    isShown = !isShown;
    const int sketch = models().GetCurrentSketch();
    // An existing line is reused. If creation fails, the flag goes back to hidden and redraw finds
    // no line to handle. Without a current sketch just the flag changes, and
    // edobRedrawPositioningPlanes applies it later.
    if (isShown && sketch && !lineOf(sketch, kind) && !create(sketch, kind)) {
        kit_daf_setstatusbartext("main_frame", "status_text_1", diaGetLabelText("albl_PositioningLineCreationFailed"));
        isShown = false;
    }
    if (sketch) redraw(sketch, kind, isShown);
    return true;
}

}  // namespace

bool edobConnectionPositionLinesShown() { return areConnectionLinesShown; }
bool edobPartPositionLinesShown() { return arePartLinesShown; }
bool edobToggleConnectionPositioningPlanes() { return toggle(SKETCH_POSITION_Y, areConnectionLinesShown); }
bool edobTogglePartPositioningPlanes() { return toggle(SKETCH_POSITION_X, arePartLinesShown); }
// Resets the flags without touching the screen or the lines stored in the sketch.
void edobHidePositioningPlanes() { areConnectionLinesShown = arePartLinesShown = false; }

void edobRedrawPositioningPlanes() {
    const int sketch = models().GetCurrentSketch();
    if (!sketch) return;
    redraw(sketch, SKETCH_POSITION_X, arePartLinesShown);
    redraw(sketch, SKETCH_POSITION_Y, areConnectionLinesShown);
}
