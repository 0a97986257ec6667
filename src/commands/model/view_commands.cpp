// States of commands that make views, move work planes and coordinate systems, and change how views draw. The parameter names a plane of
// the part: front, top, back or bottom.

#include <algorithm>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/acmd_command_stack.h"
#include "commands/menu/idle_actions.h"
#include "commands/model/picks.h"
#include "dialogs/views/point_dialogs.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "misc/objects/rebar_commands.h"
#include "model/operations/hide_objects.h"
#include "model/operations/top_in_form.h"
#include "shell/windows/view_commands.h"
#include "view/mouse3d/clip_planes.h"
#include "view/scene/graphics_objects.h"
#include "view/table/view_table.h"
#include "view/windows/current_face.h"
#include "view/windows/view_camera.h"
#include "view/world/current_world.h"
#include "view/world/view_worlds.h"
#include "view/world/work_area_zoom.h"
#include "view/world/work_planes.h"
#include "view/world/world_coordinates.h"

namespace {

constexpr int in3d = 1;  // applGetViewType

// A string_view must not be built from a null pointer; with this, a missing parameter compares
// like an empty one.
std::string_view textOf(const char* text) { return text ? text : ""; }
void complete() { model::Model_i::Get()->CommitChanges(); }

// --- Views of a picked object --------------------------------------------------------------------

template <class Create_t>
int showObject(acmd_context_t* context, Create_t create) {
    Picks_c picks(context);
    // The object is read before the change begins, and create is not called here but handed to
    // Change, whose result becomes that of the state.
    const int object = picks.Object(1);
    return picks.Change([&] { return create(object); });
}

int acmd_create_view_on_part_plane(acmd_context_t* context, void*, const char* plane) {
    // The lambda carries the name of the plane along, since showObject passes on nothing but the
    // object.
    return showObject(context, [&](int part) { return applCreateViewOnPartPlane(part, plane); });
}

int acmd_change_work_plane_on_part_plane(acmd_context_t* context, void*, const char* plane) {
    return showObject(context, [&](int part) { return applChangeWorkPlaneOnPartPlane(part, plane); });
}

// These functions need no more than the object, so they go to showObject by name, without a
// lambda.
int acmd_create_part_basic_view(acmd_context_t* context) { return showObject(context, applCreatePartBasicView); }
int acmd_create_part_basic_views(acmd_context_t* context) { return showObject(context, applCreatePartBasicViews); }
int acmd_create_part_undeformed_view(acmd_context_t* context) { return showObject(context, applCreatePartUndeformedView); }
int acmd_create_part_unfolded_view(acmd_context_t* context) { return showObject(context, applCreatePartUnfoldedView); }
int acmd_create_joint_basic_view(acmd_context_t* context) { return showObject(context, applCreateJointBasicView); }
int acmd_create_joint_4_views(acmd_context_t* context) { return showObject(context, applCreateJoint4Views); }
int acmdCreateJointImaginaryView(acmd_context_t* context) { return showObject(context, applCreateJointImaginaryView); }

// --- Views by points -----------------------------------------------------------------------------

int createViewByPoints(Vector_c (&points)[3], int count, int view) {
    // Keeps the caller's system and brings it back at the end, as the conversion below makes that
    // of the view current.
    const geometry::SystemScope system(geometry::Current());
    // Converts in place and only the first count points, so an unset third one is left alone. If
    // it fails, no view is made.
    if (!wrld_points_to_view_coordinates(view, count, points)) return 0;
    // Two points alone give no plane. The third is put 1000 along z above the first, after the
    // conversion, so z is that of the view: (0, 0, 0) and (5000, 0, 0) get (0, 0, 1000), and the
    // new view stands at right angles to the old one.
    if (count < 3) points[2] = points[0] + Vector_c{0, 0, 1000};
    return wrld_create_and_open_view(points);
}

int acmd_create_view_by_points(acmd_context_t* context) {
    Picks_c picks(context);
    Vector_c points[] = {picks.Point(1), picks.Point(2), {}};
    // The third point may be missing, so it is asked from the context itself, and the answer
    // decides between 2 and 3 points.
    const int view = picks.View(1), count = acmd_context_get_point(context, 3, points[2]) ? 3 : 2;
    return picks.Change([&] { return createViewByPoints(points, count, view); });
}

int acmdCreateUndeformedViewByThreePoints(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    // These points go on as they were picked, without the conversion to the system of the view
    // that createViewByPoints makes.
    const Vector_c points[] = {picks.Point(1), picks.Point(2), picks.Point(3)};
    picks.View(1);
    return picks.Change([&] { return applCreateUndeformedViewByThreePoints(parameter, points); });
}

int acmdCreateClipPlane(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    picks.Point(1);
    const int view = picks.View(1);
    return picks.Try([&] {
        // The number of planes in this view is checked before a new one is made. With
        // glMostClipPlanes of them already there, the user gets a prompt and the result is 0.
        if (glGetClipPlaneCount(view) < glMostClipPlanes) return applCreateClipPlane(parameter);
        msgShowPrompt("info", "too_many_clip_planes");
        return 0;
    });
}

// --- Work area, work plane, coordinate systems ---------------------------------------------------

int acmd_pick_work_area(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c first = picks.Point(1), second = picks.Point(2);
    const int view = picks.View(1);
    return picks.Change([&] { return applSetWorkAreaByTwoPoints(first, second, view); });
}

int acmd_workplane_to_view(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    return picks.Change([&] { return wrld_set_work_plane_to_view_plane(view); });
}

int acmd_set_workfloor_by_points(acmd_context_t* context) {
    Picks_c picks(context);
    Vector_c points[] = {picks.Point(1), {}, {}};
    // Further points are taken as long as they follow without a gap, so count ends as 1, 2 or 3.
    // It is the index of the next free place, and the input belonging to it has the number count +
    // 1.
    int count = 1;
    while (count < 3 && acmd_context_get_point(context, count + 1, points[count])) ++count;
    // Converts in place and only the points that were filled in; the work plane is then set from
    // global coordinates.
    geo_transform_points_to_global(count, points);
    return picks.Change([&] { return wrld_set_work_plane_parallel(count, points); });
}

int acmd_origin_to_dialog(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    const Vector_c origin = picks.Point(1);
    // The origin goes to the dialog named by the parameter. The state returns 0 whether or not
    // that happened.
    picks.Do([&] { dia_set_point_origin_from_point(origin, dialog); });
    return 0;
}

int acmd_set_ucs_origin(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c origin = picks.Point(1);
    const int view = picks.View(1);
    picks.Do([&] { model::Model_i::Get()->SetUcsOrigin(origin, view); });
    return 0;
}

int acmd_set_ucs_by_two_points(acmd_context_t* context) {
    Picks_c picks(context);
    // The order of the picks matters: the first is the origin, the second gives the x direction.
    const Vector_c origin = picks.Point(1), x = picks.Point(2);
    const int view = picks.View(1);
    picks.Do([&] { model::Model_i::Get()->SetUcsByPoints(origin, x, view); });
    return 0;
}

int acmd_toggle_ucs_orientation_cb() {
    // Needs no pick, as it works on the current view.
    model::Model_i::Get()->ToggleUcs(wrld_get_current_world());
    return 0;
}

int acmd_reset_ucs_cb(const char* views) {  // "all", or the current one
    model::Model_i& library = *model::Model_i::Get();
    // Anything but exactly "all", a missing parameter included, resets the current view alone.
    if (textOf(views) != "all") {
        library.ResetUcs(wrld_get_current_world());
        return 0;
    }
    for (const int view : applGetOpenViewIds()) library.ResetUcs(view);
    return 0;
}

int acmd_set_view_point(acmd_context_t* context) {
    Vector_c point;
    // A view of type 0 has its zoom centred instead of getting a rotation centre. In the other
    // views a failed read of the pick leaves the centre as it was.
    if (applGetViewType(wrld_get_current_world()) == 0)
        waZoomCenter(nullptr);
    else if (acmd_stack_get_pick(-1, point))
        glSetActiveRotationCentre(point);
    // Runs on each of the paths above, so the picks do not stay behind for the next command.
    Picks_c(context).Clear();
    return 0;
}

// --- How views draw ------------------------------------------------------------------------------

int acmd_draw_hidden_lines(acmd_context_t* context, void*, const char* parameter) {  // "own": with exact solids; others: 3-D views do so
    Picks_c picks(context);
    const int view = picks.View(1);
    // "own" is exact in every view, and any other text that is not empty is exact in a 3-D view
    // only. A null or empty parameter gives hidden lines everywhere.
    const bool isExact = parameter && (textOf(parameter) == "own" || (*parameter && applGetViewType(view) == in3d));
    picks.Try([&] { return isExact ? applDrawSolidsExact(view, 0) : applDrawHiddenLines(view); });
    return 0;
}

int acmd_draw_solid(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    // The drawing is not handed to Try here, so the check for the picks is made by hand. They are
    // cleared even when nothing was drawn.
    if (picks.AreThere()) applDrawSolid(view);
    picks.Clear();
    return 0;
}

int acmdDrawSelectedSolidsExact() {
    applDrawSolidsExact(0, 1);
    return 0;
}

int acmdDrawSolidEdges() {
    // The mode is on just for this one drawing. Afterwards it is off, whatever it was before, so
    // later drawings of exact solids do not inherit it.
    glSetSolidEdgesMode(true);
    applDrawSolidsExact(0, 0);
    glSetSolidEdgesMode(false);
    return 0;
}

int acmdAdjustViewFOV(const char* degrees) {
    applAdjustViewFieldOfView(degrees);
    return 0;
}

int acmdHideObject(acmd_context_t* context) {
    Picks_c picks(context);
    // The list is copied out of the picks first and captured by reference, which holds because Try
    // is called while it still exists.
    const Ids_t objects = picks.Objects(1);
    picks.View(1);
    picks.Try([&] { return HideObjectList(objects); });
    return 0;
}

int acmdHideSelectedObjects() {
    HideSelectedObjects();
    return 0;
}

int acmdHideUnselectedObjects() {
    // The notice is given only when the call reports a result; with 0 it is left out.
    if (HideUnselectedObjects()) acmdNoticeEffect();  // shadows are no news for those who listen to objects
    return 0;
}

// --- The plane or face under the pointer, shown while one is picked ------------------------------

void endAndRemove() {
    // Stays 0 unless glTakePickedPlane fills it in. The face is taken before the showing ends, so
    // that its number is known for the removal from the model, and the commit comes last to
    // include that removal.
    int face = 0;
    glTakePickedPlane(face);
    glAutoShowEnd();
    model::Model_i::Get()->RemoveShownFace(face);
    complete();
}

void startAnew(const char* mode) {
    // Ends a showing that may still be running, so that the new mode does not start on top of it.
    glAutoShowEnd();
    glAutoShowStart(mode);
}

int acmdAutoShow(acmd_context_t*, void*, const char* parameter) {
    // What the states ask for at the moment. Without a transition nothing happens, not even for
    // "DeletePlane".
    const char* asked = das_gettransitioncase();
    if (!asked) return 0;
    // Deleting goes before the question of what is asked for. After that, asking for the first
    // plane starts the showing afresh, and any other request ends it.
    if (textOf(parameter) == "DeletePlane")
        endAndRemove();
    else if (textOf(asked) == "PICK_1STPLANE")
        startAnew(nullptr);
    else
        glAutoShowEnd();
    return 0;
}

int acmdAutoShowEx(acmd_context_t*, void*, const char* parameter) {
    const std::string_view mode = textOf(parameter);
    if (mode == "DeleteFace") endAndRemove();
    // The parameter itself goes on as the mode, where acmdAutoShow passes null. Texts not named
    // here change nothing.
    if (mode == "PickFace" || mode == "PickFaceWithCuts" || mode == "PickExtremaPlane") startAnew(parameter);
    return 0;
}

int acmdAutoShowMultipleSelections() {
    // Starts with a null mode, as acmdAutoShow does for the first plane.
    startAnew(nullptr);
    return 0;
}

int acmdHidePlane(acmd_context_t*, void*, const char* parameter) {
    // Ends the showing and no more: unlike endAndRemove it leaves the shown face in the model and
    // commits nothing.
    if (textOf(parameter) == "DeletePlane") glAutoShowEnd();
    return 0;
}

// --- The face of a cast part that lies on top in its form ----------------------------------------

int acmdShowTopInFormFace(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t parts = picks.Objects(1);
    // count_if calls the function for every part, with no stop at a failure, and the number of
    // parts it succeeded for is the result. Three parts of which one fails give 2, and an empty
    // list gives 0.
    picks.Try([&] { return std::ranges::count_if(parts, ShowTopInFormFaceOf); });
    return 0;
}

int acmdSetTopInFormFace(acmd_context_t* context) {
    Picks_c picks(context);
    const int face = picks.Object(1);
    return picks.Try([&] {
        // What is flagged in the current view is deleted before the face is set, and inside Try,
        // so both steps belong to the same attempt.
        glDeleteFlaggedObjectsOfView(wrld_get_current_world());
        return SetTopInFormFace(face);
    });
}

int acmdViewTopInFormFace() {
    // Works on the selection, so it takes no context and has no picks to clear.
    ShowTopInFormFaceOfSelection();
    return 0;
}

}  // namespace

// The states above are in the unnamed namespace and cannot be named from another file, so a new
// one needs its macro here.
DA_CALLBACK(acmd_create_view_on_part_plane);
DA_CALLBACK(acmd_change_work_plane_on_part_plane);
DA_CALLBACK(acmd_create_part_basic_view);
DA_CALLBACK(acmd_create_part_basic_views);
DA_CALLBACK(acmd_create_part_undeformed_view);
DA_CALLBACK(acmd_create_part_unfolded_view);
DA_CALLBACK(acmd_create_joint_basic_view);
DA_CALLBACK(acmd_create_joint_4_views);
DA_CALLBACK(acmdCreateJointImaginaryView);
DA_CALLBACK(acmd_create_view_by_points);
DA_CALLBACK(acmdCreateUndeformedViewByThreePoints);
DA_CALLBACK(acmdCreateClipPlane);
DA_CALLBACK(acmd_pick_work_area);
DA_CALLBACK(acmd_workplane_to_view);
DA_CALLBACK(acmd_set_workfloor_by_points);
DA_CALLBACK(acmd_origin_to_dialog);
DA_CALLBACK(acmd_set_ucs_origin);
DA_CALLBACK(acmd_set_ucs_by_two_points);
DA_CALLBACK(acmd_toggle_ucs_orientation_cb);
DA_CALLBACK(acmd_reset_ucs_cb);
DA_CALLBACK(acmd_set_view_point);
DA_CALLBACK(acmd_draw_hidden_lines);
DA_CALLBACK(acmd_draw_solid);
DA_CALLBACK(acmdDrawSelectedSolidsExact);
DA_CALLBACK(acmdDrawSolidEdges);
DA_CALLBACK(acmdAdjustViewFOV);
DA_CALLBACK(acmdHideObject);
DA_CALLBACK(acmdHideSelectedObjects);
DA_CALLBACK(acmdHideUnselectedObjects);
DA_CALLBACK(acmdAutoShow);
DA_CALLBACK(acmdAutoShowEx);
DA_CALLBACK(acmdAutoShowMultipleSelections);
DA_CALLBACK(acmdHidePlane);
DA_CALLBACK(acmdShowTopInFormFace);
DA_CALLBACK(acmdSetTopInFormFace);
DA_CALLBACK(acmdViewTopInFormFace);
