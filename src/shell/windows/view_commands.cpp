/*
 * Turns view commands into calls of the view, dialog and model layers. The targets come from the
 * name of the active window, from the selection, from the open views or from the caller. A
 * selection is copied into a list of ids before anything is changed, and small templates then run
 * one creating or closing function over that list. These templates return counts, so 0 means that
 * nothing was made or closed. The callbacks registered at the end commit the model themselves, as
 * does the closing of all views; the other creating functions leave that to their caller.
 */
#include "shell/windows/view_commands.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "corpa/records/types.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/views/object_views.h"
#include "dialogs/views/view_lists.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/workareas.h"
#include "fundora/cancel.h"
#include "geometry/vector_math.h"
#include "lineara/worlds.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "shell/windows/input_device.h"
#include "view/drawers/draw_solids.h"
#include "view/drawers/representation_cache.h"
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"
#include "view/libio/plot_buffer.h"
#include "view/mouse3d/clip_planes.h"
#include "view/selection/filter_values.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/selection_table.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/selection_frames.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"
#include "view/world/work_area_zoom.h"
#include "view/world/work_planes.h"
#include "view/world/world_views.h"

namespace {

// The active view

constexpr int view2d = 1, view3d = 2;  // kinds of work areas
// The limit that createViews checks before it goes on to the next object.
constexpr int mostOpenViews = 9;

// Name and number are tested apart. A window can be active without a view number above 0: operator
// bool is then false, yet applMoveView still moves the window because it asks only for the name.
struct ActiveView_s {
    std::string workarea;  // empty: there is none
    int view = 0;
    explicit operator bool() const { return view > 0; }
    bool Is3d() const { return glHasWindowForDrawingView(workarea.c_str()); }
};

// Without an active window the name stays empty and the view 0, so both tests of the result fail.
ActiveView_s activeView() {
    const char* workarea = dau_getactiveworkareaname();
    if (!workarea) return {};
    return {workarea, applGetViewNumberFromName(workarea)};
}

// Reads the number right behind the first such letter: "X-5" gives -5 for 'X' and 0 for 'Z'. A
// null text or a missing letter also gives 0, which callers take as no movement in that direction.
double numberBehind(const char* text, char letter) {  // "Z5"
    const char* found = text ? std::strchr(text, letter) : nullptr;
    return found ? tool_atof(found + 1) : 0;
}

// The loop runs through a cursor that belongs to the selection, not to this function, hence the
// reset before it. Callers get a finished list, so they may change the model or the selection
// while they work through it.
std::vector<int> selected(std::initializer_list<int> kinds) {  // as the selection counts them, in the order of selecting
    std::vector<int> ids;
    selt_reset_select_cursor();
    for (int id, sub, type; gr_select_fetch_next(&id, &sub, &type);)
        if (id > 0 && std::ranges::count(kinds, type)) ids.push_back(id);
    return ids;
}
std::vector<int> selectedParts() { return selected({SEL_PART, SEL_SURFACE, SEL_PART_INSIDE, SEL_SURFACE_INSIDE}); }
// The ids come from the model operations instead of the selection cursor, and everything that is
// not a part, screw or surfacing is then dropped.
std::vector<int> selectedBodies() {  // also of what components and assemblies hold
    std::vector<int> ids = mopGetSelectedShown();
    std::erase_if(ids, [](int id) {
        const int type = models().dbGetObjectType(id);
        return type != DB_PART && type != DB_SCREW && type != DB_SURFACING;
    });
    return ids;
}
std::vector<int> selectedComponents() { return selected({SEL_JOINT, SEL_MACRO, SEL_JOINT_INSIDE, SEL_MACRO_INSIDE}); }

// Adds up what each call returns. With functions that return 1 or 0 the sum is the number of
// successes, and a failure doesn't stop the rest.
template <class Create>
int forEach(const std::vector<int>& objects, Create create) {
    int made = 0;
    for (const int object : objects) made += create(object);
    return made;
}

// Until there is no room for more: that is told once.
template <class Create>
int createViews(const std::vector<int>& objects, int viewsOfEach, Create create) {
    // The open views are counted before each creation, but the limit is tested after it. With 9
    // views open and one view for each object, the tenth is still asked for, so that the creating
    // function can tell that there is no room, and then 9 + 1 > 9 ends the loop. With four views
    // for each object the last attempt is the one that starts with 6 or more open.
    int made = 0;
    for (const int object : objects) {
        const auto open = std::ranges::count_if(applGetOpenViewIds(), applIsModelViewIndex);
        made += create(object);
        if (open + viewsOfEach > mostOpenViews) break;
    }
    return made;
}

// A flat view turns about the origin of the model, which may be far away: its window goes along with the middle of its work area.
int turnFlatView(const ActiveView_s& active, double aboutZ, double aboutX) {
    // The middle of the view's box in the coordinates of its display. It must be computed afresh
    // after the turn, since the display transformation is different by then. If the camera or the
    // transformation can't be read it is the origin.
    const auto middle = [&] {
        geometry::Extrema_c box;
        geoTransformation_t display;
        if (!applGetViewCamera(active.view, box.min, box.max) || !applGetViewDisplayTransformation(active.view, display)) return Vector_c();
        return geometry::TransformPoint(display.toLocal, (box.min + box.max) / 2);
    };
    // Has to be taken before the view turns, as the difference to the later middle is the way the
    // window must go.
    const Vector_c before = middle();
    double area[4];
    const bool isShown = kit_daw_getworkareacoordinates(active.workarea.c_str(), area) == FNK_ERROR_OK;
    if (!wrld_rotate_view(active.view, aboutZ, aboutX)) return 0;
    // If the turn carries the middle from (1000, 0) to (0, 1000), the way is (-1000, 1000), and a
    // window from (500, -500) to (1500, 500) goes to (-500, 500) and (500, 1500). Its size stays
    // the same because both corners move alike.
    const Vector_c way = middle() - before;
    const double moved[] = {area[0] + way.x, area[1] + way.y, area[2] + way.x, area[3] + way.y};
    // A window whose area couldn't be read is left where it is, and the turn still counts as done.
    return !isShown || kit_daw_setworkareacoordinates(active.workarea.c_str(), moved) == FNK_ERROR_OK;
}

// The code is the place in the list, so "back" gives 2. A null or unknown name gives 0, the same
// as "front"; callers can't tell these apart.
int planeCode(const char* name) {
    constexpr std::string_view names[] = {"front", "top", "back", "bottom"};
    const auto found = std::ranges::find(names, std::string_view(name ? name : ""));
    return found == std::end(names) ? 0 : static_cast<int>(found - names);
}

// Views of assemblies show nothing else, if the user likes it so.
void showOnly(const std::vector<int>& assemblies, int view) {
    // The option is asked first, so with it off the new view keeps the filter it was created with.
    if (!optOptions_c::Get().GetBool("QZ_HIDE_OTHER_PARTS_IN_ASSEMBLY_AND_CAST_UNIT_VIEWS")) return;
    applView_t row;
    const auto filter = sel_create_view_filter();
    if (!filter || !wrld_get_view_record(view, row)) return;
    ObjectGroupRule_s rule;
    rule.category = "co_assembly";
    rule.property = "proId";
    rule.propertyText = "albl_Id_number";
    rule.condition = "==";
    rule.conditionText = "albl_Equals";
    // All ids go into the value of a single rule, joined by the separator of the filter language.
    // Assemblies 12 and 15 thus become one text with both numbers, and an object passes if its
    // assembly has either. The separator is added only when the value already holds something, so
    // none stands at the front.
    for (const int id : assemblies) {
        if (!rule.value.empty()) rule.value += sel_get_filter_separator();
        rule.value += std::to_string(id);
    }
    filter->SetRows({&rule, 1});
    if (!sel_set_view_filter(row, *filter)) return;
    // The row now carries the filter. It has to be written back before the refresh, which is given
    // only the number of the view.
    applUpdateViewRowAndRedraw(row);
    io_refresh_view(view, 0);
    io_draw_axis_symbol(view);
}

// One selected assembly gets the views that `create` makes and lists, several get one view together.
template <class Create>
int viewAssemblies(Create create) {
    // With several assemblies `create` is not called at all: the plane or kind of view asked for
    // plays no part, and one view around the selection is made instead.
    const std::vector<int> assemblies = selected({97});
    if (assemblies.empty()) return 0;
    std::vector<int> views;
    if (assemblies.size() == 1)
        create(assemblies[0], views);
    else
        views.push_back(diaCreateViewByExtrema());
    // Creating functions leave 0 where no view came about. These must go before showOnly runs and
    // before the views are counted.
    std::erase(views, 0);
    for (const int view : views) showOnly(assemblies, view);
    return static_cast<int>(views.size());
}

// The current world is shared state that other code relies on, so it is put back after the loop. A
// view that can't be made current is skipped, because `fit` would otherwise work while another
// world is current.
template <class Fit>
int forAllViews(Fit fit) {
    const int before = wrld_get_current_world();
    int done = 0;
    for (const int view : applGetOpenViewIds())
        if (applIsModelViewIndex(view) && wrld_set_current_world(view)) done += fit(view);
    wrld_set_current_world(before);
    return done;
}

// Passes the count on unchanged, so it can wrap a return value. Nothing is committed when nothing
// was done.
int completed(int done) {  // the change of the model
    if (done) models().CommitChanges();
    return done;
}

}  // namespace

// The active view

int applMoveView(const char* steps) {
    const ActiveView_s active = activeView();
    if (active.workarea.empty()) return 0;
    // Turns an amount into at most two steps either way: 0.3 gives 0, 5 gives 1, 12 gives 2 and
    // -12 gives -2. The small dead zone keeps a slight deflection from moving the view.
    const auto step = [](double amount) { return (amount > 0.5) + (amount > 10) - (amount < -0.5) - (amount < -10); };
    // X is negated because a positive amount means down, while the vertical coordinate of the
    // window grows upwards.
    const int right = step(numberBehind(steps, 'Z')), up = -step(numberBehind(steps, 'X'));
    if (active.Is3d()) return glPanViewSteps(active.view, right, up);

    double area[4];
    if (kit_daw_getworkareacoordinates(active.workarea.c_str(), area) != FNK_ERROR_OK) return 0;
    // One step is an eighth of the window's width or height. In a window 8000 wide "Z12" makes two
    // steps, which shift it by 2000 and leave the zoom as it is.
    const double byX = (area[2] - area[0]) * 0.125 * right, byY = (area[3] - area[1]) * 0.125 * up;
    const double moved[] = {area[0] + byX, area[1] + byY, area[2] + byX, area[3] + byY};
    // Has to come before the new coordinates are set, or the area stored as the previous one would
    // be the moved one.
    daw_storeprevious(active.workarea.c_str());
    return kit_daw_setworkareacoordinates(active.workarea.c_str(), moved) == FNK_ERROR_OK;
}

int applRotateView(const char* steps) {
    const ActiveView_s active = activeView();
    int isDisabled = 0;
    diaGetMenuCheckValue("disable_view_rotation", &isDisabled);
    // The same text then serves for moving, where only the size class of the number counts and the
    // rotation factor isn't applied. If the switch can't be read, isDisabled keeps its 0 and
    // rotation stays allowed.
    if (isDisabled || !applIsModelViewIndex(active.view)) return applMoveView(steps);
    const double factor = optOptions_c::Get().GetDouble("QZ_VIEW_ROTATION_FACTOR");
    const double aboutZ = factor * numberBehind(steps, 'Z'), aboutX = factor * numberBehind(steps, 'X');
    if (!active) return 0;
    return active.Is3d() ? glRotateView(active.view, aboutZ, aboutX) : turnFlatView(active, aboutZ, aboutX);
}

// Does nothing and returns 0 unless the work area is of the three-dimensional kind.
int applAdjustViewFieldOfView(const char* degrees) {
    const ActiveView_s active = activeView();
    return active && wrld_get_workarea_kind(nullptr) == view3d ? glChangeFieldOfView(active.view, tool_atof(degrees)) : 0;
}

int applToggleViewPerspective() {
    const ActiveView_s active = activeView();
    if (!active || !wrld_cycle_projection(active.view)) return 0;
    drawings::Drawings_i::Get()->DispatchEvents();  // the camera turns first
    // The kind is read only now, as changing the projection can change it. A three-dimensional
    // area gets its centre of rotation reset, a flat one is zoomed to its work area again.
    const int kind = wrld_get_workarea_kind(nullptr);
    if (kind == view3d) glResetRotationCentre(0);
    if (kind == view2d) wrld_zoom_view_to_workarea(active.view);
    return 1;
}

int applRedrawView() {
    // The cache goes even if no view is active, and the reset must precede the refresh, which
    // would otherwise draw from old representations.
    drResetRepresentationCache();  // rules may ask for what other objects are
    const ActiveView_s active = activeView();
    const int result = active ? io_refresh_view(active.view, 0) : 0;
    if (result) {
        io_draw_axis_symbol(active.view);
        wrld_draw_selection_frames();
    }
    return result;
}
// Lighter than applRedrawView: the cached representations stay, and neither the axis symbol nor
// the selection frames are drawn here.
int applUpdateView() {
    const ActiveView_s active = activeView();
    return active ? io_redraw_view_by_name(active.view) : 0;
}

int applFitWorkArea() {
    const ActiveView_s active = activeView();
    return active ? wrld_fit_workarea(active.view, 0) : 0;
}
int applFitWorkAreaByParts() {
    const ActiveView_s active = activeView();
    return active ? wrld_fit_workarea(active.view, 1) : 0;
}

int applCreateClipPlane(const char*) {
    const ActiveView_s active = activeView();
    return active && active.Is3d() ? glCreateClipPlaneFromEdit(active.view) : 0;
}

// All views

int applRedrawAllViewsCmd() {
    drResetRepresentationCache();
    // The result is turned round here, so unlike the other commands a caller must read 0 as
    // success.
    return !io_redraw_model();
}
int applUpdateAllViews() {
    io_redraw_highlighted();
    return io_redraw_views_by_name();
}
int applFitWorkAreaAll() {
    return forAllViews([](int view) { return wrld_fit_workarea(view, 0); });
}
int applFitWorkAreaByPartsAll() {
    return forAllViews([](int view) { return wrld_fit_workarea(view, 1); });
}
// Commits by itself when at least one view was closed, so the caller needn't.
int applCloseAllViews() { return completed(applDeleteAllViews()); }

// The selected ones

int applRedrawSelectedObjects() {
    const int done = io_refresh_selected_views(0);
    // The flush stands first in the condition so that it runs even when no view was refreshed.
    return PlotBufferFlush() && done;
}
int applDeleteSelectedViews() {
    // The ids are collected before the first view closes. The lists of views are refreshed
    // afterwards in any case, even if none was closed.
    const int closed = forEach(selected({251}), wrld_close_modelling_world);
    diaRefreshViewLists();
    return closed;
}

// New views

int applCreateViewToWorkplane() { return wrld_open_view_on_work_plane(); }
int applChangeWorkPlaneOnPartPlane(int part, const char* plane) { return wrld_set_work_plane_on_object_plane(part, planeCode(plane)); }
int applCreateViewOnPartPlane(int part, const char* plane) { return diaCreateObjectPlaneView(part, planeCode(plane)); }
int applCreatePartBasicView(int part) { return diaCreateObjectBasicView(part); }
int applCreatePartBasicViews(int part) { return diaCreatePartFourViews(part); }
int applCreatePartUndeformedView(int part) { return diaCreateUndeformedView(part); }
int applCreatePartUnfoldedView(int part) { return diaCreateUnfoldedView(part); }
int applCreateJointBasicView(int component) { return diaCreateComponentView(component); }
int applCreateJoint4Views(int component) { return diaCreateComponentFourViews(component); }
int applCreateJointImaginaryView(int component) { return diaCreateComponentImaginaryView(component); }
int applCreateUndeformedViewByThreePoints(const char*, const Vector_c (&points)[3]) { return diaCreateUndeformedViewFromPoints(points); }
int applCreateViewBySelectedObjectsExtrema() { return diaCreateViewByExtrema(); }

// The plane's name is captured as a pointer and read anew for each part, so it must stay valid
// until the last view is made.
int applCreateViewOnSelectedPartPlane(const char* plane) {
    return createViews(selectedParts(), 1, [plane](int part) { return applCreateViewOnPartPlane(part, plane); });
}
int applCreateSelectedPartBasicView() { return createViews(selectedParts(), 1, applCreatePartBasicView); }
// The 4 tells createViews how much room each part takes. It must match the number of views the
// function makes, or the loop ends too early or too late.
int applCreateSelectedPartBasicViews() { return createViews(selectedParts(), 4, applCreatePartBasicViews); }
int applCreateSelectedPartUndeformedView() { return createViews(selectedParts(), 1, applCreatePartUndeformedView); }
int applCreateSelectedJointBasicView() { return createViews(selectedComponents(), 1, applCreateJointBasicView); }
int applCreateSelectedJoint4Views() { return createViews(selectedComponents(), 4, applCreateJoint4Views); }

int applCreateSelectedAssemblyBasicView() {
    // The address of the new element is handed over for the id. It holds only as long as the list
    // doesn't grow, which is why one element is added for each call.
    return viewAssemblies([](int assembly, std::vector<int>& views) { diaCreateObjectBasicView(assembly, &views.emplace_back()); });
}
int applCreateSelectedAssemblyBasicViews() {
    return viewAssemblies([](int assembly, std::vector<int>& views) {
        // Starts as zeros, so views that fail leave a 0 behind, which viewAssemblies removes.
        int made[4] = {};
        diaCreatePartFourViews(assembly, &made);
        views.assign(made, made + 4);
    });
}
int applCreateSelectedAssemblyUndeformedView() {
    return viewAssemblies([](int assembly, std::vector<int>& views) { diaCreateAssemblyUndeformedView(assembly, &views.emplace_back()); });
}
int applCreateViewOnSelectedAssemblyPlane(const char* plane) {
    return viewAssemblies(
        [plane](int assembly, std::vector<int>& views) { diaCreateObjectPlaneView(assembly, planeCode(plane), &views.emplace_back()); });
}

// What a view draws

int applDrawHiddenLines(int view) {
    const std::vector<int> objects = applIsViewOpen(view) ? selectedBodies() : std::vector<int>();
    if (objects.empty()) return 0;
    // Views of this type need neither the computation nor the dialog, so they leave before both.
    if (applGetViewType(view) == 1) return drDrawSolidsInView(objects, view);  // hides lines by itself
    msgShowNumbered(msgHidingLines, msgPrompt);
    cncl_display_cancel_dialog(1000);
    const int drawn = models().ComputeHiddenLines(objects) ? drDrawHiddenLinesInView(objects, view) : 0;
    // Asked while the dialog still exists, as the next call deletes it.
    const bool isCancelled = cncl_cancel_pressed();
    cncl_delete_cancel_dialog();
    // The prompt is cleared before the closing message, which would otherwise vanish with it.
    msgClearPrompt();
    if (isCancelled)
        msgShowByMode("info", "operation_canceled", msgPromptAndBell);
    else if (drawn)
        msgShowNumbered(msgLinesHidden, msgPrompt);
    // A cancelled run also counts as something done, since part of the work may already have taken
    // place.
    return drawn || isCancelled;
}

int applDrawSolid(int view) { return applDrawSolidsExact(view, 1); }

int applDrawSolidsExact(int view, int selectedOnly) {
    // View 0 becomes the active view; without one it stays 0 and is left to the test for open
    // views.
    if (!view) view = activeView().view;
    const std::vector<int> objects = selectedOnly ? selectedBodies() : std::vector<int>();
    // An empty list goes on only when the selection wasn't asked for. With selectedOnly and
    // nothing selected the function ends with 0, so that an empty selection isn't mistaken for no
    // restriction.
    return applIsViewOpen(view) && (!selectedOnly || !objects.empty()) ? drDrawSolidsInView(objects, view) : 0;
}

int applSetWorkAreaByTwoPoints(const Vector_c& a, const Vector_c& b, int view) { return wrld_set_view_workarea_box(view, a, b); }

// Works on the current world, not on the active window, and only for views of type 1. A null
// representation gives 0.
int applSetCurrentViewProperty(const char* representation) {
    const int view = wrld_get_current_world();
    return representation && applGetViewType(view) == 1 && models().SetViewRepresentation(view, representation);
}

// Switches

int applToggleViewRotation() {
    // The kit has already switched the menu entry when this runs, so the value read is the new
    // state. It is only announced and stored, not inverted.
    int isDisabled;
    if (kit_dam_getcheckvalue("disable_view_rotation", &isDisabled) != FNK_ERROR_OK) return 0;
    msgShowInfo("prompt", isDisabled ? "view_rotation_disabled" : "view_rotation_enabled");
    diaSetMenuCheckValue("disable_view_rotation", isDisabled);
    return 1;
}

int applToggleDoubleBuffering() {
    // If the entry can't be read the value stays 0, and buffering is switched off.
    int isOn = 0;
    kit_dam_getcheckvalue("doublebuffering", &isOn);
    isOn ? dxw_enablebuffering() : dxw_disablebuffering();
    return 1;
}

int applToggleBell() {
    int isOn = 0;
    // An entry that can't be read leaves the bell as it was, but the command still returns 1.
    if (diaGetMenuCheckValue("bell_enabled", &isOn)) msgSetBellEnabled(isOn);
    return 1;
}

int applPrintUnfoldingData(int part) {
    models().PrintUnfolding(part);
    return 1;
}

int applRereadDirectInputConfig() { return applDirectInputReadConfig(); }

// Commands on the selection

namespace {

// These wrappers add the commit that the functions they call leave to their caller.
int acmdCreateViewBySelectedObjectsExtrema() { return completed(applCreateViewBySelectedObjectsExtrema()); }
int acmdCreateSelectedAssemblyBasicView() { return completed(applCreateSelectedAssemblyBasicView()); }
int acmdCreateSelectedAssemblyBasicViews() { return completed(applCreateSelectedAssemblyBasicViews()); }
int acmdCreateSelectedAssemblyUndeformedView() { return completed(applCreateSelectedAssemblyUndeformedView()); }
int acmdCreateViewOnSelectedAssemblyPlane(const char* plane) { return completed(applCreateViewOnSelectedAssemblyPlane(plane)); }

int cmdCreatePourViewBySelectedObjectExtrema() {  // shows concrete as it is poured
    const int view = diaCreateViewByExtrema();
    applView_t row;
    if (!view || !wrld_get_view_record(view, row)) return 0;
    // Both flags are set in the copied row and take effect only when that row is written back
    // below. The pours are brought up to date in between, so that they exist when the view is
    // redrawn.
    row.flags_a |= 0x20000000;
    row.flags_c |= 0x10000000;
    models().UpdatePours(0);
    applUpdateViewRowAndRedraw(row);  // takes away the parts for which their pours now stand
    return completed(view);
}

}  // namespace

DA_CALLBACK(acmdCreateViewBySelectedObjectsExtrema);
DA_CALLBACK(acmdCreateSelectedAssemblyBasicView);
DA_CALLBACK(acmdCreateSelectedAssemblyBasicViews);
DA_CALLBACK(acmdCreateSelectedAssemblyUndeformedView);
DA_CALLBACK(acmdCreateViewOnSelectedAssemblyPlane);
DA_CALLBACK(cmdCreatePourViewBySelectedObjectExtrema);
