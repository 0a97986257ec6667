/*
 * Opens four views round an instance of a custom component, names them by bracketed labels, and
 * finds them again by those names to close them or to delete them from the model. editorOpenViews
 * reads the record, boxes what the component has made, builds the component's frame and hands both
 * to openView for each kind. The other functions close the editor's panels, hold back the saving
 * of a definition that fails its check, and keep the position type between a set and a get.
 */
#include "dialogs/object/component_editor_views.h"

#include <algorithm>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/component.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/questions.h"
#include "dialogs/views/view_lists.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace {

constexpr const char* titles[] = {"albl_Custom_element_editor_front_view", "albl_Custom_element_editor_top_view",
                                  "albl_Custom_element_editor_end_view", "albl_Custom_element_editor_perspective_view"};
// Indexes titles, so the two must keep the same order.
enum ViewKind_e { Front, Top, End, Perspective };
constexpr double margin = 350;

// 59 characters and two brackets make 61, the most that openView copies into the view's name. A
// longer cut here would be shortened there, and isTitle would no longer match the view.
std::string titleOf(const char* key) { return '(' + std::string(diaGetLabelText(key)).substr(0, 59) + ')'; }  // goes when it is closed

bool isTitle(const std::string& view) {
    return std::ranges::any_of(titles, [&](const char* key) { return view == titleOf(key); });
}

// Empty until editorPositionTypeSet gives a value, and again when it is given nothing.
std::optional<int> shownPositionType;

// What the component has made, without the parts that it joins: these go on for metres.
bool boxOf(int component, const db_component_fields_s& fields, geometry::Extrema_c& box) {
    geometry::Extrema_c one;
    for (const int id : models().GetChildren(component)) {
        const bool isInput = id == fields.main || std::ranges::count(fields.secondaries, id);
        if (!isInput && models().GetExtrema(id, 3, one)) box.Add(one);
    }
    // False when no child besides the inputs gave extrema; the caller then supplies a point of its
    // own.
    return !box.IsEmpty();
}

bool openView(ViewKind_e kind, const geoTransformation_t& frame, const geometry::Extrema_c& box) {
    const Vector_c x = geometry::TransformDirection(frame.toGlobal, {1, 0, 0}), y = geometry::TransformDirection(frame.toGlobal, {0, 1, 0}),
                   z = geometry::TransformDirection(frame.toGlobal, {0, 0, 1});
    // Front shows the component's x and z, End its y and z, Top and Perspective both x and y.
    const Vector_c across = kind == End ? y : x, upward = kind == Top || kind == Perspective ? y : z;
    const Vector_c normal = geometry::Cross(across, upward), middle = (box.min + box.max) / 2, half = (box.max - box.min) / 2;
    // The box lies along the global axes but the view may be skew, so the half sizes are projected
    // on the normal. With half sizes 1000, 500, 300 and normal (0.6, 0.8, 0) this is 600 + 400 + 0
    // + 350 = 1350 to each side of the middle.
    const double depth = std::abs(normal.x) * half.x + std::abs(normal.y) * half.y + std::abs(normal.z) * half.z + margin;

    // Has to stand before the first change below, since view refers to the shared settings
    // themselves and not to a copy.
    const diaViewSettingsScope_c restored;
    dia_view1_dialog_t& view = diaSharedViewSettings();  // what new views are made from
    const std::string title = titleOf(titles[kind]);
    // copy returns the number of characters written, at most 61, and adds no terminator; the zero
    // goes right behind them.
    view.v1_name[title.copy(view.v1_name, 61)] = 0;
    view.v1_perspective = kind == Perspective;
    view.v1_depth_up = view.v1_depth_down = depth;
    view.SdEnableDisableComponents = view.sd_joint_parts = view.sd_joint_screws = view.sd_joint_weldings = 1;
    view.sd_joint_cuts = view.sd_joint_fittings = view.sd_joint_holes = 1;
    view.work_area_min = box.min - Vector_c{margin, margin, margin};
    view.work_area_max = box.max + Vector_c{margin, margin, margin};
    return wrld_create_view({middle, middle + across * 1000, middle + upward * 1000}, dia_view1_dialog_t(view), true);
}

}  // namespace

bool editorOpenViews(int instance) {
    db_joint_c_tag joint;
    db_macro_c_tag macro;
    // A connection is tried first, then a macro. The pointer leads into one of the two local
    // records, so they must live as long as it is used.
    const db_component_fields_s* fields = models().ReadObjectRecord(instance, DB_JOINT, joint) ? static_cast<db_component_fields_s*>(&joint)
                                          : models().ReadObjectRecord(instance, DB_MACRO, macro) ? &macro
                                                                                                 : nullptr;
    if (!fields) return false;
    // Must come before boxOf and openView: extrema, frame and view planes are all to be in one and
    // the same system.
    const geometry::SystemScope global{geoTransformation_t()};
    geometry::Extrema_c box;
    if (!boxOf(instance, *fields, box)) {
        logPrintf(1, "Macro has no Extrema! Using 350 mm each direction!\n");
        // The box is then a single point, the component's origin. Its half sizes are 0, so
        // openView is left with the margin alone: 350 each way.
        box.Add(fields->frame[0]);
    }
    // frame holds three points, not directions: the origin, one along x and one along y.
    const Vector_c x = geometry::Normalised(fields->frame[1] - fields->frame[0]);
    const Vector_c y = geometry::Normalised(fields->frame[2] - fields->frame[0]);
    const geoTransformation_t frame = geometry::CoordinateSystem(fields->frame[0], x, y);
    int opened = 0;
    // Each kind is tried even when one before it has failed.
    for (const ViewKind_e kind : {Front, Top, End, Perspective}) opened += openView(kind, frame, box);
    // The user is told only if views are missing and no view number is free; a failure with
    // numbers left stays silent.
    if (!applGetFreeModelViewNumber() && opened < 4) diaReportTooManyViews();
    return opened > 0;
}

int editorCloseViews() {
    for (const int view : applGetOpenViewIds())
        if (applIsModelViewIndex(view) && isTitle(applGetViewName(view))) wrld_delete_view(view);
    return 1;
}

void editorForgetViews() {
    // Goes by the model's list of views, where editorCloseViews goes by the open ones.
    for (const applView_t& row : models().ListModelViews())
        if (isTitle(row.name)) models().DeleteView(row.id);
}

void editorClosePanels() {
    for (const char* dialog : {"diaDistanceDialogEdit", "diaPlaneDialogEdit", "diaParameterTable", "diaProfileEditor", "diaModelBrowser",
                               "diaSketchDistanceDialogEdit", "diaSketchChamferDialogEdit", "diaCustomComponentSettings"})
        diaCloseDialogByName(dialog);
}

bool editorWarnCycle(const std::string& text) {
    // The joined text is a temporary that lives until the call has returned, so its c_str() must
    // not be kept in a variable.
    return diaShowWarningMessage("warning_message", diaGetLabelText("albl_Cycle_detected"),
                                 (std::string(diaGetLabelText("albl_Operation_generated_cycle_")) + "\n" + text).c_str(), "warning");
}

bool editorConfirmSave(coCommonObject_c&) {  // a definition that can't be computed would break all instances
    std::string fault;
    // The check goes by the component now being edited, not by the object passed in, and its fault
    // text is what the user reads.
    if (!models().CheckDefinition(models().GetEditedComponentId(), fault)) return true;
    editorWarnCycle(fault);
    return false;
}

std::optional<int> editorPositionTypeGet() { return shownPositionType; }
void editorPositionTypeSet(std::optional<int> type) { shownPositionType = type; }
