// States of commands that make parts, bolts, welds and cuts, or change their shape. The parameter names the dialog whose values are taken.

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

#include "analysis/manager/node_commands.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "commands/model/picks.h"
#include "dialogs/parts/corner_chamfer.h"
#include "misc/construction/cross_sections.h"
#include "misc/objects/weld_commands.h"
#include "model/operations/part_creation.h"
#include "model/operations/polygon_shape.h"
#include "model/operations/sequences.h"
#include "view/libio/highlight.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/selection_table.h"
#include "view/table/application_view.h"
#include "view/table/looking.h"
#include "view/world/view_worlds.h"

namespace {

// --- Parts ---------------------------------------------------------------------------------------

int acmd_create_column(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    // The pick is read into a local first, and the lambda captures it by reference along with
    // dialog. Neither outlives this call, so the lambda must not be kept for later.
    const Vector_c point = picks.Point(1);
    return picks.Change([&] { return cmdCreateColumn(dialog, point); });
}

int acmd_create_part_by_two_points(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return cmdCreateBeamByTwoPoints(dialog, start, end); });
}

int acmd_create_part_by_three_points(acmd_context_t* context) {
    Picks_c picks(context);
    // The second pick is the point in between and the third is the end, so the picking order is
    // the order along the beam.
    const Vector_c start = picks.Point(1), between = picks.Point(2), end = picks.Point(3);
    return picks.Change([&] { return cmdCreateBeamByThreePoints(start, between, end); });
}

int acmd_create_crosssect(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    return picks.Change([&] { return cmdCreateOrthoBeam(point); });
}

int acmd_create_diagon(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return cmdCreateTwinProfile(start, end); });
}

int acmd_create_polygon_plate(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    const std::vector<Vector_c> points = picks.Points(1);
    // Corners and view both come from input 1: the whole outline is one input, however many points
    // it has.
    const int view = picks.View(1);
    return picks.Change([&] { return cmdCreateContourPlate(dialog, points, view); });
}

int acmd_create_polygon_profile(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    const std::vector<Vector_c> points = picks.Points(1);
    // cmdCreatePolyBeam takes no view, so the result is dropped here, whereas the contour plate
    // and the folded plate pass theirs on.
    picks.View(1);
    return picks.Change([&] { return cmdCreatePolyBeam(dialog, points); });
}

int acmd_create_folded_plate(acmd_context_t* context) {
    Picks_c picks(context);
    const std::vector<Vector_c> points = picks.Points(1);
    const int view = picks.View(1);
    return picks.Change([&] { return cmdCreateFoldedPlate(points, view); });
}

int acmd_create_sequence(acmd_context_t* context) {
    Picks_c picks(context);
    const int object = picks.Object(1);
    return picks.Change([&] { return NumberObjectInSequence(object); });
}

// --- Their shape ---------------------------------------------------------------------------------

int acmd_chamfer_polygon_vertex(acmd_context_t* context) {
    Picks_c picks(context);
    int corner;
    // One pick yields two values: the object as the result and the corner through the pointer. It
    // has to come before the lambda, which uses both.
    const int object = picks.Object(1, &corner);
    return picks.Change([&] { return dia_chamfer_corner(object, corner); });
}

// Inputs: the first corner, its place, new points if there are any, the last corner, and one on the side that goes away.
int acmd_modify_polygon_shape(acmd_context_t* context) {
    Picks_c picks(context);
    int first, last, side;
    const int object = picks.Object(1, &first);
    std::vector<Vector_c> points;
    // The new points are optional, and their presence shifts the inputs after them. With points in
    // input 3, the last corner is input 4 and the side input 5; without them, they are 3 and 4,
    // and points stays empty.
    const int next = acmd_context_get_points(context, 3, points) ? 4 : 3;
    picks.Object(next, &last);
    picks.Object(next + 1, &side);
    picks.View(1);
    // Only the object of the first pick is passed on. The later two picks contribute just their
    // corner numbers, which are taken as corners of that same object.
    return picks.Change([&] { return cmdModifyPolygonShape(points, object, first, last, side); });
}

// --- Bolts ---------------------------------------------------------------------------------------

int createBolts(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    const Vector_c start = picks.Point(2), direction = picks.Point(3);
    // The result of Change is dropped, so both bolt commands return 0 and redraw the highlighted
    // objects whether or not a group was made.
    picks.Change([&] { return cmdCreateBoltGroup(parts, start, direction); });
    io_redraw_highlighted();
    return 0;
}

int acmd_create_bolt(acmd_context_t* context) {
    createBolts(context);
    // The flush is the one difference from acmd_create_screw, and it follows the redraw in
    // createBolts so that it comes after that drawing.
    PlotBufferFlush();
    return 0;
}

int acmd_create_screw(acmd_context_t* context) { return createBolts(context); }

int acmd_modify_screw_parts(acmd_context_t* context) {
    Picks_c picks(context);
    // Input 1 is the bolt group to change and input 2 the parts it is given.
    const int bolts = picks.Object(1);
    const Ids_t parts = picks.Objects(2);
    picks.Change([&] { return models().SetBoltParts(bolts, parts); });
    io_redraw_highlighted();
    return 0;
}

int acmd_modify_selected_screw_parts(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    picks.Change([&] {
        // The type test comes first, so SetBoltParts is never called for other selected objects.
        // count_if goes through the whole selection and doesn't stop at a success or a failure:
        // with two bolt groups and one plate selected, and both groups accepting the parts, Change
        // gets 2.
        return std::ranges::count_if(selt_get_selected_ids(),
                                     [&](int id) { return models().dbGetObjectType(id) == DB_SCREW && models().SetBoltParts(id, parts); });
    });
    io_redraw_highlighted();
    return 0;
}

// --- Welds ---------------------------------------------------------------------------------------

int acmd_create_welding(acmd_context_t* context) {
    Picks_c picks(context);
    const int main = picks.Object(1);
    const Ids_t parts = picks.Objects(2);
    int weld = 0;
    // The assignment inside the lambda carries the new weld's id out, since Change has its own
    // result. If no weld is made, weld is still 0 and the highlighting below is skipped.
    picks.Change([&] { return weld = cmdCreateWeld(main, parts); });
    if (!weld) return 0;
    io_redraw_highlighted();
    // The parts are read back from the stored connection rather than from the picks, so the
    // highlight shows what the weld really joins. The weld's own id is added to light up with
    // them.
    Ids_t joined = models().GetConnection(weld).parts;
    joined.push_back(weld);
    io_highlight_objects(joined, true, 1);
    return 0;
}

int acmd_create_welding_with_polygon(acmd_context_t* context, void*, const char* parameter) {
    // A null parameter becomes an empty text first, because a string_view can't be built from a
    // null pointer.
    const bool isOnOnePart = std::string_view(parameter ? parameter : "") == "SINGLE";
    Picks_c picks(context);
    // With SINGLE the weld has the same part on both sides and no second part is picked, so the
    // points move up from input 3 to input 2.
    const int main = picks.Object(1), secondary = isOnOnePart ? main : picks.Object(2);
    const std::vector<Vector_c> points = picks.Points(isOnOnePart ? 2 : 3);  // the last one only ended the list
    // Five picked points give a polygon of four. The span only looks into points, which therefore
    // has to live until the lambda has run.
    return picks.Change([&] { return cmdCreatePolygonWeld(main, secondary, std::span(points).first(points.size() - 1)); });
}

int acmd_convert_to_polygon_weld() {
    cmdConvertToPolygonWeld(selt_get_selected_ids());
    // No Picks_c takes part here, as the command works on the current selection, so the change is
    // committed directly.
    models().CommitChanges();
    return 0;
}

// Id of the open section view, or 0 for none. The show command sets it and the close command
// resets it, so it has to survive between two separate callbacks.
int viewOfWeldSection = 0;

int acmd_show_weld_custom_cross_section_view() {
    const applLookingScope_c notToUndo;  // the view is only for drawing
    viewOfWeldSection = cmdShowWeldCrossSectionView();
    // No view was made, so the command is sent on through the READY case; otherwise the transition
    // case is left alone.
    if (!viewOfWeldSection) kit_das_settransitioncase("READY");
    return 0;
}

int acmd_close_weld_custom_cross_section_view() {  // also when the user gives up
    const applLookingScope_c notToUndo;
    // The id is reset before anything else, so a second close finds 0 and does nothing. The view
    // may already have been closed another way, hence the test before deleting it.
    if (const int view = std::exchange(viewOfWeldSection, 0); view && applIsViewOpen(view)) wrld_delete_view(view);
    return 0;
}

int acmd_define_weld_custom_cross_section(acmd_context_t* context) {
    Picks_c picks(context);
    const std::vector<Vector_c> points = picks.Points(1);
    picks.Change([&] { return cmdDefineWeldCustomCrossSection(points); });
    return 0;
}

int acmd_remove_weld_custom_cross_section() {
    cmdRemoveWeldCustomCrossSection();
    // Like the conversion above, this one has no picks and commits for itself.
    models().CommitChanges();
    return 0;
}

// --- Cuts ----------------------------------------------------------------------------------------

int acmd_create_cut_with_part(acmd_context_t* context) {
    Picks_c picks(context);
    // Input 1 holds the parts to be cut and input 2 the parts that cut them; both can hold
    // several.
    const Ids_t parts = picks.Objects(1), cutters = picks.Objects(2);
    return picks.Change([&] { return cmdCreatePartCuts(parts, cutters); });
}

template <class Cut_t>
int cutWithPolygon(acmd_context_t* context, Cut_t cut) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    const std::vector<Vector_c> polygon = picks.Points(2);
    picks.View(2);
    // Each part gets a cut of its own from the same polygon. The step passed in as cut receives
    // the part and the id from cmdCutIfItMeets, and its result counts as one when it isn't 0.
    // Results of 41, 0 and 57 for three parts make 2, and the part that gave 0 doesn't stop the
    // rest.
    return picks.Change([&] {
        int made = 0;
        for (const int part : parts) made += cut(part, cmdCutIfItMeets(part, [&] { return cmdCreatePolygonCut(part, polygon); })) != 0;
        return made;
    });
}

int acmd_create_cut_with_polygon(acmd_context_t* context) {
    return cutWithPolygon(context, [](int, int cut) { return cut; });
}

int acmd_create_weld_cut_with_polygon(acmd_context_t* context) {
    // cutWithPolygon calls this even when no polygon cut was made, so 0 has to be passed through
    // instead of being used as a cutter. Otherwise the fresh polygon cut becomes the cutter of the
    // weld cut.
    return cutWithPolygon(context, [](int part, int cut) { return cut ? models().CreateWeldCut(part, cut) : 0; });
}

int acmd_create_weld_cut(acmd_context_t* context) {
    Picks_c picks(context);
    const int part = picks.Object(1), cutter = picks.Object(2);
    // Here the cutter is an object that already exists, so a single step is enough and no polygon
    // is needed.
    return picks.Change([&] { return cmdCutIfItMeets(part, [&] { return models().CreateWeldCut(part, cutter); }); });
}

int acmd_create_plane_cut(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    // Two points give the line of the cut and the fourth input picks a side of it. The view comes
    // from the start of that line, since input 1 holds parts.
    const Vector_c start = picks.Point(2), end = picks.Point(3), side = picks.Point(4);
    const int view = picks.View(2);
    return picks.Change([&] { return cmdCreatePlaneCut(parts, start, end, side, view); });
}

int acmd_create_fitting(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    // The inputs match those of the plane cut, but without the point for a side.
    const Vector_c start = picks.Point(2), end = picks.Point(3);
    const int view = picks.View(2);
    return picks.Change([&] { return cmdCreateFitting(parts, start, end, view); });
}

// --- Cross sections of the user ------------------------------------------------------------------

int acmd_define_user_cross_sec(acmd_context_t* context) {
    Picks_c picks(context);
    const std::vector<Vector_c> outline = picks.Points(1);
    // The reference point is a separate input after the outline, while the view is that of the
    // outline.
    const Vector_c reference = picks.Point(2);
    const int view = picks.View(1);
    return picks.Change([&] { return DefineUserCrossSection(outline, reference, view); });
}

int acmd_define_user_cross_sec_with_holes(acmd_context_t* context) {
    std::vector<std::vector<Vector_c>> contours;  // the outline, then the holes
    std::vector<Vector_c> points;
    int input = 1;
    // Every leading input that is a list of points becomes a contour, and the first one that isn't
    // ends the loop, leaving input at the reference point. An outline with two holes fills inputs
    // 1 to 3, so the reference is input 4.
    for (; acmd_context_get_points(context, input, points); ++input) contours.push_back(points);
    Picks_c picks(context);
    const Vector_c reference = picks.Point(input);
    const int view = picks.View(1);
    // If input 1 was no list, there is no outline, and 0 is returned without calling the library.
    return picks.Change([&] { return contours.empty() ? 0 : DefineUserCrossSectionWithHoles(contours, reference, view); });
}

// --- Analysis models -----------------------------------------------------------------------------

int acmdCreateAnalysisNode(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    return picks.Change([&] { return analysisCreateNode(point); });
}

int acmdCreateAnalysisNodeLink(acmd_context_t* context) {
    Picks_c picks(context);
    // The link is given by two points, not by the ids of nodes.
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return analysisCreateNodeLink(start, end); });
}

}  // namespace

// createBolts and cutWithPolygon are absent because they are only helpers of the states listed
// here.
DA_CALLBACK(acmd_create_column);
DA_CALLBACK(acmd_create_part_by_two_points);
DA_CALLBACK(acmd_create_part_by_three_points);
DA_CALLBACK(acmd_create_crosssect);
DA_CALLBACK(acmd_create_diagon);
DA_CALLBACK(acmd_create_polygon_plate);
DA_CALLBACK(acmd_create_polygon_profile);
DA_CALLBACK(acmd_create_folded_plate);
DA_CALLBACK(acmd_create_sequence);
DA_CALLBACK(acmd_chamfer_polygon_vertex);
DA_CALLBACK(acmd_modify_polygon_shape);
DA_CALLBACK(acmd_create_bolt);
DA_CALLBACK(acmd_create_screw);
DA_CALLBACK(acmd_modify_screw_parts);
DA_CALLBACK(acmd_modify_selected_screw_parts);
DA_CALLBACK(acmd_create_welding);
DA_CALLBACK(acmd_create_welding_with_polygon);
DA_CALLBACK(acmd_convert_to_polygon_weld);
DA_CALLBACK(acmd_define_weld_custom_cross_section);
DA_CALLBACK(acmd_remove_weld_custom_cross_section);
DA_CALLBACK(acmd_show_weld_custom_cross_section_view);
DA_CALLBACK(acmd_close_weld_custom_cross_section_view);
DA_CALLBACK(acmd_create_cut_with_part);
DA_CALLBACK(acmd_create_cut_with_polygon);
DA_CALLBACK(acmd_create_weld_cut_with_polygon);
DA_CALLBACK(acmd_create_weld_cut);
DA_CALLBACK(acmd_create_plane_cut);
DA_CALLBACK(acmd_create_fitting);
DA_CALLBACK(acmd_define_user_cross_sec);
DA_CALLBACK(acmd_define_user_cross_sec_with_holes);
DA_CALLBACK(acmdCreateAnalysisNode);
DA_CALLBACK(acmdCreateAnalysisNodeLink);
