/*
 * Turns a plane and a box of extents into a new view, and a floor with a coordinate into a plane.
 * The dialog callbacks compute three plane points from their fields and then open a view or move
 * the work plane. Views of the model, an object or a weld are described by a diaViewSubject_s and
 * go through diaOpenViewOf. That uses the shared view settings as working space: it saves them,
 * fills them for the new view, opens it and puts them back.
 */
#include "dialogs/views/view_openers.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/views/object_views.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "view/windows/view_windows.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"
#include "view/world/work_planes.h"

namespace {

using Record = dia_view1_dialog_t;
using Plane_t = Vector_c[3];
using geometry::Extrema_c;

dia_workf1_dialog_t workFloor;
// The plane is not among the fields, because setFloor derives it from these two; it is out of date
// until dia_view1_floor_cb has run.
constexpr da_field_t workFloorFields[] = {
    DA_FIELD(dia_workf1_dialog_t, "wf1_floor", wf1_floor), DA_FIELD(dia_workf1_dialog_t, "wf1_coordinate", wf1_coordinate), {}};

// --- The two dialogs

void setFloor(int floor, double c, Plane_t& plane) {
    // The points are the origin of the plane, one 1000 along its x axis and one 1000 along its y
    // axis. Floor 2 with c = 500 gives (500, 0, 0), (500, -1000, 0) and (500, 0, 1000): its x axis
    // runs against the global y axis.
    const Plane_t floors[] = {
        {{0, 0, c}, {1000, 0, c}, {0, 1000, c}}, {{0, c, 0}, {1000, c, 0}, {0, c, 1000}}, {{c, 0, 0}, {c, -1000, 0}, {c, 0, 1000}}};
    // An unknown floor is logged and leaves the plane as it was.
    if (floor >= 0 && floor < 3)
        std::ranges::copy(floors[floor], plane);
    else
        logPrintf(1, "Internal error, unknown floor type %d \n", floor);
}

int dia_view1_floor_cb(const char* dialog) {
    // The fields are read before the plane is computed, so that it follows what was typed. If the
    // dialog is not displayed, the values already in the record are used.
    if (const diaCurrentDialogScope_c scope{dialog}) diaGetFieldValues();
    Record& settings = diaSharedViewSettings();
    const std::string name = dialog ? dialog : "";
    if (name == diaCreateViewDialog)
        setFloor(settings.v1_floor, settings.v1_coordinate, settings.plane);
    else if (name == diaWorkFloorDialog)
        setFloor(workFloor.wf1_floor, workFloor.wf1_coordinate, workFloor.plane);
    else
        logPrintf(1, "Internal error, unknown dialog %s \n", name.c_str());
    return 0;
}

bool isWithinReach(double coordinate) {  // else the user is told
    constexpr double reach = 1e10;
    // The limit itself is allowed on both sides. A value that is not a number fails the comparison
    // and is refused, too.
    if (std::abs(coordinate) <= reach) return true;
    msgShowMessage1Dialog("dialog_err", "plane_out_of_reach", untFormatUnitValue(10, reach, 3), msgWarning);
    return false;
}

int dia_workfloor1_change_cb() {
    dia_view1_floor_cb(diaWorkFloorDialog);
    // Checked before the work plane is set: a coordinate out of reach has changed workFloor by
    // now, but must not reach the model.
    if (!isWithinReach(workFloor.wf1_coordinate)) return 0;
    wrld_set_work_plane_by_points(workFloor.plane);
    models().CommitChanges();
    return 0;
}

// --- Views that show just so much

int openOrReport(const diaViewSubject_s& subject, int* number) {
    const int view = diaOpenViewOf(subject);
    if (!view) diaReportTooManyViews();
    if (number) *number = view;
    // Gives 1 even when no view was free; the caller learns that from the number 0.
    return 1;
}

// Stands in for a set of attributes that could not be loaded. Name, depths, plane and work area
// are set elsewhere, and members not assigned here, such as the filter and the rotations, keep
// what the record held.
void setBuiltInSettings(Record& record, bool perspective, bool rendered, bool extraFlags) {
    record.v1_perspective_enable = 1;
    record.v1_perspective = perspective;
    record.v1_view_type = rendered;
    record.sd_object_display_type = record.sd_joint_object_display_type = perspective ? 2 : 0;
    record.sd_bolt_display_type = record.sd_hole_display_type = record.sd_part_display_type = 2;
    record.optMnuUserPlaneRepresentation = record.optMnuRebarRepresentation = 1;
    record.extra_objects_1 = record.extra_objects_2 = extraFlags;
    for (const auto shown : {&Record::sd_parts,
                             &Record::sd_screws,
                             &Record::sd_cuts,
                             &Record::sd_fittings,
                             &Record::sd_weldings,
                             &Record::sd_grids,
                             &Record::sd_joint_symbols,
                             &Record::sd_holes,
                             &Record::sd_reference_models,
                             &Record::chkButUserPlaneVisibility,
                             &Record::chkButRebarVisibility,
                             &Record::chkButSurfacingVisibility,
                             &Record::chkButPourBreakVisibility,
                             &Record::chkButLoadVisibility,
                             &Record::sd_joint_parts,
                             &Record::sd_joint_screws,
                             &Record::sd_joint_cuts,
                             &Record::sd_joint_fittings,
                             &Record::sd_joint_weldings,
                             &Record::sd_joint_holes,
                             &Record::sd_joint_joint_symbols,
                             &Record::chkButUserPlaneVisibInJoints,
                             &Record::chkButRebarVisibilityInJoints,
                             &Record::joint_surfacing})
        record.*shown = 1;
    record.sd_points = record.display_flag = record.display_flag_2 = record.joint_extra_objects = record.sd_autostick = 0;
    record.point_limit_range = record.part_limit_range = record.short_part_limit_range = record.screw_limit_range = 0;
    std::ranges::copy(std::array{5.0, 500.0, 50.0, 2500.0}, record.limits);
    record.object_view_kind = diaOrdinaryView;
}

}  // namespace

DA_RECORD(dia_workf1_dialog_t);
DA_DIALOG(dia_workfloor1_dialog, workFloorFields);
DA_CALLBACK(dia_view1_floor_cb);
DA_CALLBACK(dia_workfloor1_change_cb);
DA_CALLBACK(dia_create_view_create_cb);

// The variable exists for its initializer, which registers the function at program start; nothing
// reads the value. The function puts workFloor back to its defaults.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { workFloor = {}; });

int diaGetWorkFloorSettings(dia_workf1_dialog_t* record) {
    *record = workFloor;
    return 1;
}

void diaDisplayWorkFloor() { diaShowKitDialog(diaWorkFloorDialog, "dia_workfloor1_dialog", &workFloor); }

void diaDisplayCreateView() {
    // The plane is computed right after the dialog appears, so that it fits the floor and
    // coordinate shown even if the user changes neither.
    if (diaShowKitDialog(diaCreateViewDialog, "dia_create_view_dialog", &diaSharedViewSettings())) dia_view1_floor_cb(diaCreateViewDialog);
}

int dia_create_view_create_cb() {
    dia_view1_floor_cb(diaCreateViewDialog);
    if (!isWithinReach(diaSharedViewSettings().v1_coordinate)) return 0;
    if (!wrld_open_view_from_dialog()) {
        diaReportTooManyViews();
        return 0;
    }
    models().CommitChanges();
    return diaRefreshViewLists();
}

int diaSetViewPlanePoints(const char* dialog, const Vector_c* points, int first, int count) {
    const std::string_view name = dialog ? dialog : "";
    Vector_c* const plane = name == diaCreateViewDialog  ? diaSharedViewSettings().plane
                            : name == diaWorkFloorDialog ? workFloor.plane
                                                         : nullptr;
    // Both arrays use the same index, and count is where the range ends, not how many points are
    // copied: first 2 and count 3 write plane[1] and plane[2]. An unknown dialog has no plane, so
    // nothing is copied.
    for (int i = std::max(first - 1, 0); plane && i < std::min(count, 3); ++i) plane[i] = points[i];
    return 1;
}

geoTransformation_t diaViewSubject_s::System() const {
    // The points are global, so they must be read with the global system as the current one. The
    // result is taken before the scope ends, which then brings the caller's system back.
    const geometry::SystemScope global{geoTransformation_t()};
    geo_set_transformation_by_three_points_only(plane[0], plane[1], plane[2]);
    return geometry::Current();
}

int diaOpenViewOf(const diaViewSubject_s& subject) {
    // Declared before restored and therefore undone after it: the destructor of the settings makes
    // other dialogs current while it writes their fields.
    const diaCurrentDialogScope_c dialog;
    const diaViewSettingsScope_c restored;
    const Extrema_c &box = subject.extents, global = geometry::TransformBox(subject.System().toGlobal, box);
    // Sets are tried in order and the first that loads ends the search. With none, hasSet is false
    // and the built-in settings apply.
    const bool hasSet = std::ranges::any_of(
        subject.sets, [](const std::string& set) { return diaLoadAllAttributes(diaViewPropertiesDialog, set.c_str()); });
    const double depth = subject.isComponent ? 350 : 100;
    // Both depths count away from the plane. A box from z = -50 to 200 with 100 of room gives 300
    // up and 150 down.
    diaPrepareViewSettings(hasSet, subject.is3d, true, box.max.z + depth, depth - box.min.z, subject.name.c_str(), false);
    Record& settings = diaSharedViewSettings();
    // For a set that was loaded, as diaPrepareViewSettings then keeps the name that came with it.
    if (subject.keepsName) tool_strncpy_safe(settings.v1_name, subject.name.c_str(), sizeof settings.v1_name);
    if (subject.hasExactWelds) settings.Optionmenu_2 = 2;
    settings.object_view_kind = subject.kind;
    std::ranges::copy(subject.plane, settings.plane);
    diaSetViewWorkAreaFromBox(global, subject.isComponent);

    // The factor 0.6 leaves a tenth of the size free on each side, plus 10: for a width of 1000,
    // half is 610 instead of 500.
    const Vector_c centre = (box.min + box.max) * 0.5, half = (box.max - box.min) * 0.6 + Vector_c{10, 10, 0};
    const std::array<double, 4> corners = subject.isComponent
                                              ? diaSquareBoxWithMargin(box)
                                              : std::array{centre.x - half.x, centre.y - half.y, centre.x + half.x, centre.y + half.y};
    double area[4];
    std::ranges::copy(corners, area);
    const int view = wrld_open_basic_view_at(settings, subject.placement, area);
    int turns = 1;
    diaGetMenuCheckValue("basic_view_auto_rotate", &turns);
    if (view && subject.turnsOnce && settings.v1_view_type == 1 && turns) glSetWorldPoint((global.min + global.max) * 0.5, view);
    diaRefreshViewLists();
    return view;
}

// On an empty model the user gets a message and the number behind view is not written.
int diaCreateBasicView(int* view) {
    diaViewSubject_s subject{.sets = {"basic_view"}, .name = "(Basic View)", .is3d = true};
    if (wrld_get_model_extents(subject.extents)) return openOrReport(subject, view);
    kit_dad_displayconfirmdialog(diaGetLabelText("albl_Vorsk_Girdex"), "main_frame", "warning",
                                 diaGetLabelText("albl_The_view_cannot_be_created__No_valid_geometry"), diaGetLabelText("albl__OK"));
    return 0;
}

int diaCreateObjectPlaneView(int object, int direction, int* view) {
    diaViewSubject_s subject{.turnsOnce = false};
    diaGetAssemblyViewPlane(object, direction, subject.plane, subject.name, subject.sets.emplace_back());
    // The extents are asked for while the system of the plane is current, because diaOpenViewOf
    // expects them in it. The scope ends with this statement, so the view is opened in the
    // caller's system. An object without extents gives 0 and opens nothing.
    if (const geometry::SystemScope there(subject.System()); !models().GetExtrema(object, view ? 4 : 2, subject.extents)) return 0;
    return openOrReport(subject, view);
}

int diaCreateWeldCrossSectionView(const Plane_t& plane, int weld) {
    diaViewSubject_s subject{.extents = {{-20, -20, -20}, {20, 20, 20}},
                             .sets = {"Weld_Crossection_editor_view"},
                             .name = std::string("(") + diaGetLabelText("albl_Weld_Crossection_editor_view") + ")",
                             .hasExactWelds = true,
                             .placement = 3};
    std::ranges::copy(plane, subject.plane);
    Extrema_c& box = subject.extents;
    if (const geometry::SystemScope there(subject.System()); !models().GetExtrema(weld, 4, box)) models().GetExtrema(weld, 2, box);
    constexpr Vector_c Near{40, 40, 40};  // a weld all around is much wider than its section
    // Each side is cut to 40 from the origin of the plane: x from -300 to 25 becomes -40 to 25.
    box = {{std::max(box.min.x, -Near.x), std::max(box.min.y, -Near.y), std::max(box.min.z, -Near.z)},
           {std::min(box.max.x, Near.x), std::min(box.max.y, Near.y), std::min(box.max.z, Near.z)}};
    int view = 0;
    openOrReport(subject, &view);
    return view;
}

void diaPrepareViewSettings(bool attributesLoaded, bool perspective, bool rendered, double depthUp, double depthDown, const char* name,
                            bool extraFlags) {
    Record& settings = diaSharedViewSettings();
    settings.v1_depth_up = depthUp;
    settings.v1_depth_down = depthDown;
    settings.v1_depth_up_enable = settings.v1_depth_down_enable = 1;
    // The depths above replace even those of a loaded set. The remaining parameters matter only
    // without a set, and a null name then becomes an empty one.
    if (attributesLoaded) return;
    setBuiltInSettings(settings, perspective, rendered, extraFlags);
    tool_strncpy_safe(settings.v1_name, name ? name : "", sizeof settings.v1_name);
}

void diaSetViewWorkAreaFromBox(const Extrema_c& global, bool hasMinimumMargin) {
    const Vector_c size = global.max - global.min;
    Extrema_c box = global;
    // A largest side of 10000 gives 800; one of 1000 gives 80, or 350 with the minimum margin. The
    // growth also keeps a point at the origin from leaving a work area of zeros, which
    // diaMakeViewRecord takes as not set.
    box.Grow(std::max(0.08 * std::max({size.x, size.y, size.z}), hasMinimumMargin ? 350.0 : 1.0));  // points have no size
    diaSharedViewSettings().work_area_min = box.min;
    diaSharedViewSettings().work_area_max = box.max;
}

std::array<double, 4> diaSquareBoxWithMargin(const Extrema_c& box) {
    const Vector_c centre = (box.min + box.max) * 0.5;
    // The longer side decides for both directions: a box of 2000 by 600 reaches 1000 + 400 = 1400
    // from its centre each way.
    const double half = std::max(box.max.x - box.min.x, box.max.y - box.min.y) / 2 + 400;
    return {centre.x - half, centre.y - half, centre.x + half, centre.y + half};
}
