/*
 * Judges the picks of drawing commands while they are still being made. The callbacks read them
 * from the command context and answer mainly by setting a transition case and returning 0; the
 * check of cut views alone returns 1, when the cut may go ahead. Some also correct the context:
 * they drop picks, move a point into the view beside it or square a cut. The number of points
 * comes from acmd_gr_points_needed, or from the drawings library for files. One flag is shared by
 * the functions that arm, use and clear the unselecting of cut views.
 */
#include "commands/drawing/input_checks.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/picks.h"
#include "dialogs/frame/numeric_snap.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/editor/view_creation.h"
#include "drawings/selection/selection_info.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"
#include "plana/records.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool unselectsCutView = false;

int pointsNeeded(const char* kind) {
    // The points of a revision depend on the placing mode in its attributes, so the current ones
    // are fetched first.
    gr_revision_at_t revision{};
    gr_copy_revision_attrib(&revision);
    return acmd_gr_points_needed(kind, revision);
}

// A cut often begins outside what it cuts, among the dimensions of a view: that view is meant.
void takeViewBeside(acmd_input_t& pick) {
    constexpr int sheet = 10;
    if (pick.type != ACMD_DRAWING_POINT || pick.world != sheet) return;
    Vector_c& point = pick.entries.front().point;
    double nearest = 25;  // mm of paper
    for (const int id : plana().GetViews()) {
        const drFrame_s frame = plana().GetViewFrame(id);
        // Clamping gives the place in the frame that is nearest to the point: from (95, 50), a
        // frame at (100, 40) of 60 by 30 is met at (100, 50), 5 mm away. A point inside the frame
        // has distance 0.
        const double x = std::clamp(point.x, frame.origin.x, frame.origin.x + frame.width);
        const double y = std::clamp(point.y, frame.origin.y, frame.origin.y + frame.height);
        const double distance = std::hypot(point.x - x, point.y - y);
        const int view = plana().GetViewAtPoint(x, y);  // the sheet, where it is hidden
        if (distance >= nearest || view == sheet) continue;
        nearest = distance;
        pick.world = view;
    }
    // The point stays where it was picked and isn't moved onto the frame; it is only expressed in
    // the coordinates of the view found.
    plana().ConvertPoint(sheet, pick.world, point);
}

int acmdCheckCurveByThreePoints(acmd_context_t* context) {
    const int count = acmd_context_count(context);
    Vector_c first, second, third;
    // The last three points are tested, so a curve can go on: of five picks, these are 3, 4 and 5.
    // With fewer than three, no transition case is set.
    if (count < 3 || !acmd_context_get_point(context, count - 2, first) || !acmd_context_get_point(context, count - 1, second) ||
        !acmd_context_get_point(context, count, third))
        return 0;
    const bool isCurve = plana().IsCurveValid(first, second, third);
    if (!isCurve) acmd_context_truncate(*context, count);  // the user picks the third one again
    kit_das_settransitioncase(isCurve ? "CURVE_OK" : "INVALID_CURVE");
    return 0;
}

int acmdCheckEditMode() {
    const int mode = plana().GetEditorMode();
    if (mode == drawings::EDITOR_DRAWING) kit_das_settransitioncase("DRAWING_EDIT_MODE");
    if (mode == drawings::EDITOR_MODEL) kit_das_settransitioncase("MODEL_EDIT_MODE");
    return 0;
}

// Of the view in which the first point was picked. Parameters: "any" kind will do; the point may lie "beside" the view; "any_beside".
int acmdCheckIfCutViewCanBeCreatedToPickedView(acmd_context_t* context, void*, const char* parameter) {
    const std::string_view allowed = parameter ? parameter : "";
    // This has to come before the world is read, as it may replace the world of the first pick.
    // "any_beside" passes both this test and the one for "any" below.
    if (allowed.ends_with("beside") && acmd_context_count(context)) takeViewBeside(context->inputs.front());
    const int world = acmd_context_get_world(context, 1);
    const auto view = world ? plana().GetViewObject(0, world) : nullptr;
    if (!view || !view->IsValid()) {
        if (context) acmd_context_truncate(*context, 1);
        kit_das_settransitioncase("NO_VIEW");
        msgShowPrompt("drawing", "pick_inside_a_view");
        msgBell();
        return 0;
    }
    if (allowed.starts_with("any") || !view->ForbidsSectionViews()) return 1;
    kit_das_settransitioncase("INCORRECT_VIEW_TYPE");
    msgShowMessageDialog("dialog_err", "Incorrect_view_for_section");
    return 0;
}

int acmdSquareCut(acmd_context_t* context) {
    dia_snap_numeric_values_t typed;
    diaNumericSnapGetValues(&typed);
    Vector_c start, end;
    // With x, y or the angle locked, the end stays as it was given. Otherwise the second pick is
    // replaced, which is inputs[1], since picks count from 1.
    const bool isMeant = typed.lock_x || typed.lock_y || typed.lock_xy_angle;
    if (isMeant || !acmd_context_get_point(context, 1, start) || !acmd_context_get_point(context, 2, end)) return 0;
    end = gr_square_cut_end(start, end, acmd_context_get_world(context, 1));
    context->inputs[1].entries.front().point = end;
    if (context->cursor && context->cursor->points.size() > 1) context->cursor->points[1] = end;  // it goes on to show the cut
    return 0;
}

int acmdCheckNoteInput(acmd_context_t* context, void*, const char* kind) {
    int object;
    acmd_context_get_object(context, 1, object);
    const bool isComplete = pointsNeeded(kind) == acmd_context_count(context);
    kit_das_settransitioncase(!plana().CanCarryNote(object) ? "OBJECT_NOT_VALID" : isComplete ? "INPUT_OK" : "MORE_POINTS");
    return 0;
}

int acmd_check_text_point_number(acmd_context_t* context, void*, const char* kind) {
    // GR_TEXT2 with a placing mode of 0 needs two points: the first pick sets nothing, the second
    // gives READY, and a third clears the picks and goes back to START.
    const int missing = pointsNeeded(kind) - acmd_context_count(context);
    if (missing == 0) kit_das_settransitioncase("READY");
    if (missing < 0) {
        Picks_c(context).Clear();
        kit_das_settransitioncase("START");
    }
    return 0;
}

int acmd_grGetDetailCursorType() {
    const auto mark = plana().GetDetailMark(0);  // with the attributes of new ones
    // No mark, or a shape other than 1, gives the circle.
    kit_das_settransitioncase(mark && mark->GetShape() == 1 ? "RECTANGLE" : "CIRCLE");
    return 0;
}

int acmd_end_command(acmd_context_t* context, void*, const char* parameter) {
    Picks_c(context).Clear();
    if (std::string_view(parameter ? parameter : "") == "CANCEL") das_sendmessage("INTERRUPT");
    return 0;
}

int acmdSetUnselectCutViewPending() {
    unselectsCutView = true;
    return 0;
}

int acmdUnselectCutViewIfNecessary() {
    if (unselectsCutView) {
        // The views are gathered first and unselected together, so the selection doesn't change
        // while it is read. Other objects stay selected.
        drSelection_t views;
        for (const drSelected_s& item : grseSelectionInfo_c().Items())
            if (item.type == GR_O_DRAWING_VIEWS) views.push_back(item);
        grseUnselectItems(views);
    }
    // Whatever happened above, the request ends here, so it is used at most once.
    acmdClearUnselectCutViewPending();
    return 0;
}

}  // namespace

void acmdClearUnselectCutViewPending() { unselectsCutView = false; }

// What its dialog shows is meant, also before it is applied.
bool isFileNamed(std::string_view kind) {
    constexpr struct {
        const char *kind, *dialog;
        GrShape_e shape;
    } files[] = {{"asc", "fo_asc_dial", GR_S_TEXT_FILE},
                 {"dwg", "fo_dwg_dial", GR_S_DWG},
                 {"link", "fo_link_dial", GR_S_LINK},
                 {"link_drawing", "link_drawing_dial", GR_S_DRAWING_LINK}};
    const auto* file = std::ranges::find(files, kind, [](const auto& each) { return std::string_view(each.kind); });
    // Kinds outside the table need no file and pass. For the others an open dialog is applied
    // first, because the name is read from the stored attributes.
    if (file == std::end(files)) return true;
    if (diaIsDialogDisplayed(file->dialog)) gr_apply_attr_cb(file->dialog);
    drForeignObject_s inside;
    return drawings::callbacks().FillStoredAttributes(inside.type, file->shape, "", inside) && !inside.identifier.empty();
}

int acmd_check_fo_point_number(acmd_context_t* context, void*, const char* kind) {
    if (!isFileNamed(kind ? kind : "")) {
        // Without a file the picks are given up, so picking begins again once one is chosen.
        acmd_context_clear(*context);
        msgShowPrompt("info", "choose_file_for_drawing");
        return 0;
    }
    if (acmd_context_count(context) >= plana().GetPointCount(kind)) kit_das_settransitioncase("READY");
    return 0;
}

DA_CALLBACK(acmd_check_fo_point_number);
DA_CALLBACK(acmdCheckCurveByThreePoints);
DA_CALLBACK(acmdCheckEditMode);
DA_CALLBACK(acmdCheckIfCutViewCanBeCreatedToPickedView);
DA_CALLBACK(acmdSquareCut);
DA_CALLBACK(acmdCheckNoteInput);
DA_CALLBACK(acmd_check_text_point_number);
DA_CALLBACK(acmd_grGetDetailCursorType);
DA_CALLBACK(acmd_end_command);
DA_CALLBACK(acmdSetUnselectCutViewPending);
DA_CALLBACK(acmdUnselectCutViewIfNecessary);
