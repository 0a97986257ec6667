// States of commands that make construction points and measures.

#include "analysis/attributes/damping_dialog.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/conversion_settings.h"
#include "commands/model/measure_text.h"
#include "commands/model/measure_workers.h"
#include "commands/model/picks.h"
#include "commands/model/point_workers.h"
#include "dialogs/object/distances.h"
#include "dialogs/referencemodels/insertion_point.h"
#include "dialogs/views/point_dialogs.h"
#include "geometry/vector_math.h"
#include "view/dgl/measures.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

namespace {

// --- Points; most commands begin anew after each one ---------------------------------------------

int acmd_create_vertex_point(acmd_context_t* context) {
    // Many states below have this shape. The picks are read first, because Change empties the
    // context before it calls the function. When an input is missing, the function isn't called,
    // so the values that it captures are not used. The state answers 0 either way.
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    return picks.Change([&] { return cmdVertexPoint(point); });
}

int acmd_create_arc_points(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c centre = picks.Point(1), start = picks.Point(2);
    // The view in which the centre was picked. If there is none, this too counts as a missing
    // input, and no points are made.
    const int view = picks.View(1);
    return picks.Change([&] { return cmdArcPoints(centre, start, view); });
}

int acmd_create_arc_points_by_three_points(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), between = picks.Point(2), end = picks.Point(3);
    // The first pick decides the view, even when the later ones were made elsewhere.
    const int view = picks.View(1);
    return picks.Change([&] { return cmdArcPointsByThreePoints(start, between, end, view); });
}

int acmd_create_axis_intersection_point(acmd_context_t* context) {
    Picks_c picks(context);
    int lines[2];
    // A braced list is evaluated from left to right, so index 0 belongs to the first pick. The
    // call also stores the number of the picked part in lines.
    const int grids[] = {picks.Object(1, &lines[0]), picks.Object(2, &lines[1])};
    const int view = picks.View(1);
    // With the number 0 the picked object itself is the axis; otherwise the id of its part is
    // looked up. This runs only inside the change, so lines is read only when both picks were
    // found.
    const auto axis = [&](int i) { return lines[i] ? model::Model_i::Get()->GetSubObject(grids[i], lines[i]) : grids[i]; };
    return picks.Change([&] { return cmdAxisIntersectionPoint(axis(0), axis(1), view); });
}

int acmd_create_circle_line_intersection_points(acmd_context_t* context) {
    Picks_c picks(context);
    // Inputs 1 to 4 come to lie at indices 0 to 3, and the worker takes them as one array.
    const Vector_c points[] = {picks.Point(1), picks.Point(2), picks.Point(3), picks.Point(4)};
    const int view = picks.View(1);
    return picks.Change([&] { return cmdCircleLineIntersectionPoints(points, view); });
}

int acmd_create_divide_line_points(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return cmdDivideLinePoints(start, end); });
}

int acmd_create_extension_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.Change([&] { return cmdExtensionPoints(start, end); });
}

int acmd_create_parallel_points(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    const int view = picks.View(1);
    return picks.Change([&] { return cmdParallelPoints(start, end, view); });
}

int acmd_create_tangent_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c centre = picks.Point(1), onCircle = picks.Point(2), from = picks.Point(3), side = picks.Point(4);
    const int view = picks.View(1);
    return picks.Change([&] { return cmdTangentPoint(centre, onCircle, from, side, view); });
}

int acmd_create_screw_points(acmd_context_t* context) {
    Picks_c picks(context);
    // Object and view both come from the same input, so one pick is enough for this command.
    const int bolts = picks.Object(1), view = picks.View(1);
    return picks.Change([&] { return cmdScrewPoints(bolts, view); });
}

// --- These keep their first picks for the next point ---------------------------------------------

// Drops the last picks, which the next point needs anew.
template <class Create_t>
int createNext(acmd_context_t* context, int last, Create_t create) {
    // Comes before the work, so the context is ready for the next point even when create fails. Of
    // four picks with last = 2, the first two stay. The caller has copied the values out already.
    acmd_context_remove_last(*context, last);
    // Taken before create runs, as Picks_c::Try does it; later, it would include what create
    // itself has told.
    const int told = acmdToldSoFar();
    // Commits here and not through Picks_c::Change, which would empty the context and lose the
    // picks that are to stay.
    if (create())
        model::Model_i::Get()->CommitChanges();
    else
        acmdTellOfIdleCommand(told);
    return 0;
}

int acmd_create_line_line_intersection_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c lines[] = {picks.Point(1), picks.Point(2), picks.Point(3), picks.Point(4)};
    const int view = picks.View(1);
    // An incomplete set is thrown away, so collecting begins again with input 1.
    if (!picks.AreThere()) {
        picks.Clear();
        return 0;
    }
    // Points 1 and 2 stay, so two more picks complete the next set of four.
    return createNext(context, 2, [&] { return cmdLineLineIntersectionPoint(lines, view); });
}

int acmd_create_projection_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2), point = picks.Point(3);
    if (!picks.AreThere()) {
        picks.Clear();
        return 0;
    }
    // Only the third pick is dropped: start and end stay, and one more pick gives the next point.
    return createNext(context, 1, [&] { return cmdProjectionPoint(start, end, point); });
}

int acmd_create_plane_line_intersection_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c points[] = {picks.Point(1), picks.Point(2), picks.Point(3), picks.Point(4), picks.Point(5)};
    const int view = picks.View(1);
    if (!picks.AreThere()) return 0;  // it goes on collecting
    // The first three of the five points stay, and the next two picks complete the set again.
    return createNext(context, 2, [&] { return cmdPlaneLineIntersectionPoint(points, view); });
}

int acmd_create_part_line_intersection_points(acmd_context_t* context) {
    Picks_c picks(context);
    // The parts share input 1 as a list, so the points are inputs 2 and 3, and the view is that of
    // the start point.
    const Ids_t parts = picks.Objects(1);
    const Vector_c start = picks.Point(2), end = picks.Point(3);
    const int view = picks.View(2);
    // Here too the context keeps what it has when an input is missing.
    if (!picks.AreThere()) return 0;
    // Dropping two leaves the list of parts, which is used again with the next two points.
    return createNext(context, 2, [&] { return cmdPartLineIntersectionPoints(parts, start, end, view); });
}

// --- Points that dialogs wait for ----------------------------------------------------------------

int acmd_accept_reference_model_insert_point(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    // Just one of the two callbacks runs, so a missing point is reported as a cancel.
    if (picks.AreThere())
        rmCallInsertPointCallback(point.x, point.y, point.z);
    else
        rmCallInsertCancelCallback();
    picks.Clear();
    return 0;
}

int acmdSelectPointWithId(acmd_context_t* context) {
    Picks_c picks(context);
    const int point = picks.Object(1);
    // The id is sent only when it was found; otherwise its value means nothing.
    if (picks.AreThere()) diaSendCompositePointSave(point);
    picks.Clear();
    return 0;
}

// --- Measures: 3-D views draw them by themselves -------------------------------------------------

constexpr double shortest = 0.01;  // mm
// Compared with the answers of applGetViewType. For a type other than In2d and In3d the measures
// below do nothing and answer 0.
enum ViewType_e { NoView = -1, In2d = 0, In3d = 1 };
// Asks the current world, not the view in which a point was picked.
int typeOfCurrentView() { return applGetViewType(wrld_get_current_world()); }

int acmd_create_measure(acmd_context_t* context, void*, const char* kind) {
    const ConversionSettings_c settings;
    // Must come before the dimension is made, which happens inside Change below.
    conversion::set_max_fractions(conversion::GetMaxFractionsInModelDimension());
    const int type = typeOfCurrentView();
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2), place = picks.Point(3);
    // In 3-D the view isn't asked for, because View would mark the set as incomplete if it found
    // none. The 0 is not used then.
    const int view = type == In2d ? picks.View(1) : 0;
    return picks.Change([&] {
        // Points 0.005 apart are refused, while a distance of exactly 0.01 is still measured.
        // Answering 0 has Change take back the step and tell the user.
        if (geometry::Distance(start, end) < shortest) return 0;
        if (type == In3d) return dglMeasureDistance(kind, start, end, place);
        return type == In2d ? cmdMeasure(kind, start, end, place, view) : 0;
    });
}

int acmd_create_angle_measure(acmd_context_t* context) {
    const int type = typeOfCurrentView();
    Picks_c picks(context);
    const Vector_c centre = picks.Point(1), from = picks.Point(2), to = picks.Point(3);
    const int view = type == In2d ? picks.View(1) : 0;
    // TryChange and not Change, because the outcome is needed below and Change answers 0 in any
    // case.
    const bool isMeasured = picks.TryChange([&] {
        // Both arms need a length, since a point on the centre gives no direction to measure from.
        if (geometry::Distance(centre, from) < shortest || geometry::Distance(centre, to) < shortest) return 0;
        // The return type of the lambda is deduced, so its returns must agree on int.
        if (type == In3d) return dglMeasureAngle(centre, from, to);
        return type == In2d ? cmdAngleMeasure(centre, from, to, view) : 0;
    });
    // Told only after the change has been committed, and worked out anew from the picked points.
    if (isMeasured) cmdShowAngleMeasure(centre, from, to);
    return 0;
}

int acmdCreateArcMeasure(acmd_context_t* context) {
    const int type = typeOfCurrentView();
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), between = picks.Point(2), end = picks.Point(3);
    const int view = type == In2d ? picks.View(1) : 0;
    // The measuring function fills both through references; they are told only when it has
    // succeeded.
    double radius = 0, length = 0;
    const bool isMeasured = picks.TryChange([&] {
        if (type == In3d) return dglMeasureArc(start, between, end, radius, length);
        return type == In2d ? cmdArcMeasure(start, between, end, radius, length, view) : 0;
    });
    if (isMeasured) cmdShowArcMeasure(radius, length);
    return 0;
}

int acmd_create_screw_measure(acmd_context_t* context) {
    Picks_c picks(context);
    const int bolts = picks.Object(1), part = picks.Object(2), view = picks.View(1);
    // Try commits nothing and takes nothing back. It empties the context and tells the user when
    // nothing was done.
    picks.Try([&] {
        // The type is that of the view in which the bolts were picked, while the other measures go
        // by the current world.
        const int type = applGetViewType(view);
        // A view of neither type gives 0, which counts as not done.
        return type == In2d ? cmdScrewMeasure(bolts, part, view) : type == In3d && dglMeasureBolts(bolts, part);
    });
    return 0;
}

int acmd_display_measure_text(acmd_context_t* context, void*, const char* kind) {
    Picks_c picks(context);
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    const int view = picks.View(1);
    // The picks are only read: this state doesn't empty the context, and a failure of the worker
    // isn't passed on.
    if (picks.AreThere()) cmdShowMeasureText(kind, start, end, view);
    return 0;
}

// --- Distances, which bind objects of components to each other -----------------------------------

int acmdCreateDistancesAutomatically(acmd_context_t* context, void*, const char* parameter) {
    // Null counts as an empty parameter. Anything but this exact word leaves the model alone.
    if (std::string_view(parameter ? parameter : "") == "AutomaticDistancesForSelectedObjects")
        cmdCreateAutomaticDistances(acmd_context_collect_object_ids(context));
    return 0;
}

int acmdCreateDistancesForSelectedObjects(acmd_context_t* context) {
    diaCreateDistancesForSelectedObjects(acmd_context_collect_object_ids(context));
    // Commits directly, since no Picks_c is used here whose Change would do it.
    model::Model_i::Get()->CommitChanges();
    return 0;
}

// --- Actions that ask for values first -----------------------------------------------------------

int askAndStart(int (*ask)(), const char* command, const char* parameter) {
    // The dialog comes first, but its answer isn't used: the command starts either way, and its
    // result is what the caller gets.
    ask();
    return kit_das_startcommand(command, parameter);
}

int acmdDisplayPropertiesAndAddPointAlongArcUsingCandAPoints(const char* parameter) {
    // Both arc commands ask with the same angle dialog and differ only in the command that they
    // start.
    return askAndStart(diaShowPointAngleDialog, "ail_create_arc_points", parameter);
}

int acmdDisplayPropertiesAndAddPointAlongArcUsingThreeArcPoints(const char* parameter) {
    return askAndStart(diaShowPointAngleDialog, "ail_create_arc_points_by_three_points", parameter);
}

int acmdDisplayPropertiesAndAddPointAlongExtension(const char* parameter) {
    // The distance dialog also serves the parallel points below, so a change to it affects both
    // commands.
    return askAndStart(diaShowPointDistDialog, "ail_create_extension_point", parameter);
}

int acmdDisplayPropertiesAndAddPointOnLine(const char* parameter) {
    return askAndStart(diaShowPointNumberDialog, "ail_create_divide_line_points", parameter);
}

int acmdDisplayPropertiesAndAddPointParallelToPoints(const char* parameter) {
    return askAndStart(diaShowPointDistDialog, "ail_create_parallel_points", parameter);
}

}  // namespace

// The states have internal linkage and are named nowhere else in the file, except as text in the
// commands that askAndStart is given. A new one needs its own line here to be reached.
DA_CALLBACK(acmd_create_vertex_point);
DA_CALLBACK(acmd_create_arc_points);
DA_CALLBACK(acmd_create_arc_points_by_three_points);
DA_CALLBACK(acmd_create_axis_intersection_point);
DA_CALLBACK(acmd_create_circle_line_intersection_points);
DA_CALLBACK(acmd_create_divide_line_points);
DA_CALLBACK(acmd_create_extension_point);
DA_CALLBACK(acmd_create_parallel_points);
DA_CALLBACK(acmd_create_tangent_point);
DA_CALLBACK(acmd_create_screw_points);
DA_CALLBACK(acmd_create_line_line_intersection_point);
DA_CALLBACK(acmd_create_projection_point);
DA_CALLBACK(acmd_create_plane_line_intersection_point);
DA_CALLBACK(acmd_create_part_line_intersection_points);
DA_CALLBACK(acmd_accept_reference_model_insert_point);
DA_CALLBACK(acmdSelectPointWithId);
DA_CALLBACK(acmd_create_measure);
DA_CALLBACK(acmd_create_angle_measure);
DA_CALLBACK(acmdCreateArcMeasure);
DA_CALLBACK(acmd_create_screw_measure);
DA_CALLBACK(acmd_display_measure_text);
DA_CALLBACK(acmdCreateDistancesAutomatically);
DA_CALLBACK(acmdCreateDistancesForSelectedObjects);
DA_CALLBACK(acmdDisplayPropertiesAndAddPointAlongArcUsingCandAPoints);
DA_CALLBACK(acmdDisplayPropertiesAndAddPointAlongArcUsingThreeArcPoints);
DA_CALLBACK(acmdDisplayPropertiesAndAddPointAlongExtension);
DA_CALLBACK(acmdDisplayPropertiesAndAddPointOnLine);
DA_CALLBACK(acmdDisplayPropertiesAndAddPointParallelToPoints);
