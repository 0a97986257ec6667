// States of commands that draw construction lines, circles and cross-section sketches, and checks with which others begin.

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "catalogs/sketch/sketch_editor.h"
#include "commands/model/pick_helpers.h"
#include "commands/model/picks.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/views/snapshot.h"
#include "drawings/production/drawing_list_dialog.h"
#include "misc/construction/construction_objects.h"
#include "model/lifecycle/sketch_commands.h"
#include "plana/drawings.h"

namespace {

// Turns the picks of interactive commands into construction objects, sketch items and sketch
// constraints, and reports when nothing selected suits a copy, move, divide or split. The
// construction functions read their points through Picks_c and give Change a lambda that does the
// work. The sketch functions gather points or objects from the context themselves, need a current
// sketch, and run their work through Try. The selection checks share check, which speaks through a
// transition case.
drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isDrawingEditor() { return plana().GetEditorMode() == drawings::EDITOR_DRAWING; }

// --- Is there anything selected for it? ----------------------------------------------------------

int check(bool isThere, const char* message, const char* transition) {
    // Both outcomes return 0, so the return value doesn't tell them apart. The difference lies in
    // the transition case, which is set only when nothing suitable was found: without movable
    // objects the user sees the nothing_to_move prompt and the case becomes NOTHING_TO_MOVE.
    if (isThere) return 0;
    msgShowPrompt("dialog_err", message);
    msgClearInfo();
    kit_das_settransitioncase(transition);
    return 0;
}

int acmd_gr_is_selected_sth_to_copy() {
    // The drawing editor is asked about its own objects, and any other mode falls back to the
    // model selection. Only the chosen side of the conditional is evaluated.
    return check(isDrawingEditor() ? plana().HasCopyable() : acmd_selection_has_copyable_objects(), "nothing_to_copy", "NOTHING_TO_COPY");
}

int acmd_gr_is_selected_sth_to_move() {
    return check(isDrawingEditor() ? plana().HasMovable() : acmd_selection_has_movable_objects(), "nothing_to_move", "NOTHING_TO_MOVE");
}

// Dividing and splitting ask the drawings alone, with no look at the editor mode and no model
// counterpart.
int acmdgrIsSelectedSthToDivide() { return check(plana().HasDividable(), "nothing_to_divide", "NOTHING_TO_DIVIDE"); }
int acmdgrIsSelectedSthToSplit() { return check(plana().HasSplittable(), "nothing_to_split", "NOTHING_TO_SPLIT"); }

// --- Construction objects ------------------------------------------------------------------------

int acmd_create_construction_line(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return cnst_create_construction_line(start, end); });
}

int acmd_create_construction_circle(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c centre = picks.Point(1), onCircle = picks.Point(2);
    // The view is taken from the pick of the centre, not from the point on the circle.
    const int view = picks.View(1);
    return picks.Change([&] { return cnst_create_construction_circle(centre, onCircle, view); });
}

int acmd_create_construction_circle_by_3_points(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c a = picks.Point(1), b = picks.Point(2), c = picks.Point(3);
    return picks.Change([&] { return cnst_create_construction_circle_by_3_points(a, b, c); });
}

// --- Cross-section sketches: lines and arcs by points, constraints by the items they are about ---

int acmd_create_sketch_item(acmd_context_t* context, void*, const char* kind) {
    const int sketch = model::Model_i::Get()->GetCurrentSketch();
    std::vector<Vector_c> points;
    // Unused entries must go before the points are read, because the loop below runs up to the
    // input count.
    if (context) acmd_context_drop_unused(*context);
    // Input 1 may hold a whole list of points. If it doesn't, each input is tried for a single
    // point, counting from 1, and inputs without one are skipped: three inputs of which the second
    // has no point give two points, in picking order.
    if (!acmd_context_get_points(context, 1, points))
        for (int i = 1; i <= acmd_context_count(context); ++i)
            if (Vector_c point; acmd_context_get_point(context, i, point)) points.push_back(point);
    return Picks_c(context).Try([&] {
        // Without a current sketch (0) or a kind, sketchDraw isn't called and Try gets false. The
        // work area is checked only after something was drawn.
        const bool isDrawn = sketch && kind && sketchDraw(kind, points, sketch);
        if (isDrawn) sketchCheckWorkArea();
        return isDrawn;
    });
}

int acmd_create_sketch_item_by_object(acmd_context_t* context, void*, const char* kind) {
    const int sketch = model::Model_i::Get()->GetCurrentSketch();
    // These two run in parallel: items[i] was picked at picked[i]. Both are filled in the same
    // step, in input order, and an object picked twice is kept twice. Inputs that aren't objects
    // add to neither, and a null context leaves both empty.
    Ids_t items;
    std::vector<Vector_c> picked;
    if (context)
        for (const acmd_input_t& input : context->inputs)
            for (const acmd_entry_t& entry : input.entries)
                if (input.IsObjects()) {
                    items.push_back(entry.id);
                    picked.push_back(entry.point);
                }
    return Picks_c(context).Try([&] { return sketch && kind && sketchConstrain(kind, items, picked, sketch); });
}

int acmdDisplaySketchParameterTableDialog() {
    edobShowSketchParameterTable();
    return 0;
}

// --- Others --------------------------------------------------------------------------------------

int acmd_snapshot_set_view(acmd_context_t* context) {
    // The highest input number is also the count, so the last pick decides the view: with three
    // inputs, input 3 is used. With none, the snapshot view isn't touched.
    if (const int count = acmd_context_count(context)) diaSnapshotSetView(acmd_context_get_world(context, count));
    return 0;
}

int openSelectedDrawings() {
    grOpenSelectedDrawings();
    return 0;
}

}  // namespace

// The functions above have internal linkage and nothing else here hands them out, so a new state
// needs a line of its own below.
DA_CALLBACK(acmd_gr_is_selected_sth_to_copy);
DA_CALLBACK(acmd_gr_is_selected_sth_to_move);
DA_CALLBACK(acmdgrIsSelectedSthToDivide);
DA_CALLBACK(acmdgrIsSelectedSthToSplit);
DA_CALLBACK(acmd_create_construction_line);
DA_CALLBACK(acmd_create_construction_circle);
DA_CALLBACK(acmd_create_construction_circle_by_3_points);
DA_CALLBACK(acmd_create_sketch_item);
DA_CALLBACK(acmd_create_sketch_item_by_object);
DA_CALLBACK(acmdDisplaySketchParameterTableDialog);
DA_CALLBACK(acmd_snapshot_set_view);
// Two callback names share one function, so a change to openSelectedDrawings affects both.
DA_CALLBACK_AS(dia_open_drawing_cb, openSelectedDrawings);
DA_CALLBACK_AS(dia_open_drawing_activ_cb, openSelectedDrawings);
