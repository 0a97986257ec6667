/*
 * Opens the dialog with the properties of what a command creates, given the name of the command
 * and its parameter. Two tables do the choosing: one maps model commands to functions that open a
 * dialog, the other maps drawing commands to the names of dialogs. acmd_display_command_dialog
 * looks in the first, then in the second, and takes the parameter for the name of a component when
 * neither knows the command. The small show functions bring dialogs with different signatures to
 * the one pointer type that the first table holds.
 */
#include "commands/model/command_dialogs.h"

#include <string>
#include <unordered_map>

#include "analysis/dialogs/load_dialogs.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/sketch_dialogs.h"
#include "dialogs/object/connector_dialogs.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/parts/corner_chamfer.h"
#include "dialogs/parts/edge_chamfer.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/views/construction_dialogs.h"
#include "dialogs/views/point_dialogs.h"
#include "dialogs/views/view_dialogs.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "fundora/text.h"
#include "misc/interaction/small_dialogs.h"
#include "openapi/drawings/plugins/drawing_plugins.h"
#include "openapi/plugins/plugin_dialogs.h"

namespace {

using Show_t = void (*)(const char* parameter);

// Reads the leading digits: "12" and "12abc" both give 12. Null and a text that doesn't start with
// a number give 0, which the callers take to mean that no number was given.
int numberIn(const char* text) { return text ? static_cast<int>(std::strtol(text, nullptr, 10)) : 0; }

// The class has to be set before the dialog opens under the general name "joint". Without a number
// the class isn't touched, and the dialog opens with whatever is current.
void showConnection(const char* parameter) {
    if (const int number = numberIn(parameter)) dia_set_object_dialog_class("joint", number);
    dia_open_object_dialog_by_name("joint");
}

// "S12" is the twelfth component of the system.
void showComponent(const char* parameter) {
    // System components are kept apart from plain ones by an offset: "S12" becomes 1000012, while
    // "12" stays 12. A lone "S" isn't taken as a system component; it reads as 0, so the class is
    // left alone and only the dialog opens.
    const bool isOfSystem = parameter && parameter[0] == 'S' && parameter[1];
    const int number = isOfSystem ? numberIn(parameter + 1) + 1000000 : numberIn(parameter);
    if (number) dia_set_object_dialog_class("macro", number);
    dia_open_object_dialog_by_name("macro");
}

// The parameter is the type of the object and there is no default for it, so nothing opens on
// null.
void showCommonObject(const char* parameter) {
    if (parameter) diaDisplayLoadDialogForType(parameter);
}
// Chamfers have a dialog of their own. Only ail_create_common_object takes this way;
// acmdCreateCommonObject goes straight to showCommonObject, also for "co_chamfer".
void showCreatedCommonObject(const char* parameter) {
    if (parameter && std::string_view(parameter) == "co_chamfer")
        dia_chamfer_open_and_get();
    else
        showCommonObject(parameter);
}

// The parameter names the plug-in, not its dialog. The lookup fills in the name of the dialog, and
// if it fails nothing is shown.
void showDrawingPlugin(const char* parameter) {
    std::string dialog;
    if (parameter && grpluGetPluginName(parameter, dialog)) dotdiaOpenPluginDialog(dialog.c_str());
}

// Turns a dialog function into a Show_t, whether or not it takes a text. The test has to be "if
// constexpr": the branch not chosen would not compile for a function with the other signature.
template <auto Show>
void show(const char* parameter) {
    if constexpr (std::is_invocable_v<decltype(Show), const char*>)
        Show(parameter);
    else
        Show();
}
// The type is fixed at compile time because the table holds plain function pointers, which can't
// carry a number. The parameter of the command is ignored. The table uses the types 0, 1 and 3 to
// 6.
template <int Type>
void showRebar(const char*) {
    diaDisplayRebarDialog(Type);
}
// Slabs, contour plates and folded plates share one function and differ in the kind that is
// passed.
void showSlab(const char*) { dia_open_plate_dialog_for_command("concrete_slab"); }
void showPlate(const char*) { dia_open_plate_dialog_for_command("contourplate"); }
void showFoldedPlate(const char*) { dia_open_plate_dialog_for_command("foldedplate"); }
void showLine(const char*) { diaShowConstructionDialog("dia_construction_line", "dia_construction_line"); }
void showCircle(const char*) { diaShowConstructionDialog("dia_construction_circle", "dia_construction_circle"); }
// Only "chamfer" has a dialog. For other constraints nothing opens, yet the command counts as
// known, so no other dialog is tried either.
void showSketchConstraint(const char* kind) {
    if (kind && std::string_view(kind) == "chamfer") diaShowNewSketchChamferDialog();
}
// Keeps measuring commands in the table. Without an entry they would fall through to the component
// dialog, which would open for a command that has no properties to show.
void showNothing(const char*) {}

// Built on the first call and kept from then on. The keys are views of string literals, which live
// as long as the program; a key made from a temporary string would dangle.
const std::unordered_map<std::string_view, Show_t>& modelCommands() {
    static const std::unordered_map<std::string_view, Show_t> commands{
        {"ail_create_view_by_points", show<diaShowViewPropertiesDialog>},
        {"ail_create_view_by_two_points", show<diaShowViewPropertiesDialog>},
        {"acmd_create_view", show<diaShowViewPropertiesDialog>},
        {"ail_create_basic_view", show<diaShowViewPropertiesDialog>},
        {"ail_create_part_by_two_points", show<dia_open_beam_dialog_for_command>},
        {"ail_create_part_by_three_points", show<dia_open_beam_dialog_for_command>},
        {"ail_create_polygon_profile", show<dia_open_beam_dialog_for_command>},
        {"ail_create_concrete_strip_footing", show<dia_open_beam_dialog_for_command>},
        {"ail_create_concrete_panel", show<dia_open_beam_dialog_for_command>},
        {"ail_create_crosssect", show<dia_open_crosssection_dialog>},
        {"ail_create_column", show<dia_open_column_dialog_for_command>},
        {"ail_create_diagon", show<dia_open_twin_profile_dialog>},
        {"ail_create_concrete_slab", showSlab},
        {"ail_create_contour_plate", showPlate},
        {"ail_create_folded_plate", showFoldedPlate},
        {"ail_create_joint", showConnection},
        {"ail_create_joint_by_one_sec", showConnection},
        {"ail_create_joint_by_many_secs", showConnection},
        {"ail_create_user_joint", showConnection},
        {"ail_create_detail", showConnection},
        {"ail_create_user_plane", show<diaShowUserPlaneDialog>},
        {"ail_create_single_rebar", showRebar<0>},
        {"ail_create_rebar_group", showRebar<1>},
        {"ail_create_strand_rebar", showRebar<3>},
        {"ail_create_curved_rebar", showRebar<4>},
        {"ail_create_circular_rebar", showRebar<5>},
        {"ail_create_rebar_mesh", showRebar<6>},
        {"ail_create_rebar_splice", show<diaShowRebarSpliceDialog>},
        {"ail_create_surfacing", show<diaShowSurfacingDialog>},
        {"ail_create_surfacing_by_face", show<diaShowSurfacingDialog>},
        {"ail_create_surfacing_by_part", show<diaShowSurfacingDialog>},
        {"ail_create_common_object", showCreatedCommonObject},
        {"acmdCreateCommonObject", showCommonObject},
        {"ail_create_macro", showComponent},
        {"ail_create_screw", show<dia_screw_open_dialog>},
        {"ail_create_bolt", show<dia_screw_open_dialog>},
        {"ail_create_welding", show<dia_welding_open_dialog>},
        {"ail_create_welding_with_polygon", show<dia_welding_open_dialog>},
        {"ail_create_welding_on_part_with_polygon", show<dia_welding_open_dialog>},
        {"ail_chamfer_polygon_vertex", show<dia_open_chamfer_dialog_for_command>},
        {"ail_create_pour_break", show<pourBreakShowProperties>},
        {"ail_create_extension_point", show<diaShowPointDistDialog>},
        {"ail_create_parallel_points", show<diaShowPointDistDialog>},
        {"ail_create_construction_line", showLine},
        {"ail_create_construction_circle", showCircle},
        {"ail_create_construction_circle_by_3_points", showCircle},
        {"ail_create_divide_line_points", show<diaShowPointNumberDialog>},
        {"ail_create_arc_points", show<diaShowPointAngleDialog>},
        {"ail_create_arc_points_by_three_points", show<diaShowPointAngleDialog>},
        {"ail_create_drawing_plugin", showDrawingPlugin},
        {"ail_sketch_two", showSketchConstraint},
        {"ail_create_measure", showNothing},
        {"ail_create_angle_measure", showNothing},
        {"ail_create_arc_measure", showNothing},
        {"ail_create_screw_measure", showNothing},
    };
    return commands;
}

// Holds names of dialogs instead of functions, since these all open through
// gr_show_attr_dialog_cb. Several commands may share a dialog: the five dimension commands lead to
// "dim_dial".
const std::unordered_map<std::string_view, const char*>& drawingCommands() {
    static const std::unordered_map<std::string_view, const char*> dialogs{
        {"ail_create_cut_arrows", "csym_dial"},
        {"ail_create_drawing_detail_symbol", "detail_dial"},
        {"ail_create_note", "note_dial"},
        {"ail_create_level", "level_dial"},
        {"ail_create_text", "text_dial"},
        {"ail_create_revision", "revision_dial"},
        {"ail_create_symbol", "symbol_dial"},
        {"ail_create_wld", "wld_dial"},
        {"ail_draw_line", "go_line_dial"},
        {"ail_draw_arc_2pc", "go_arc_dial"},
        {"ail_draw_arc_3p", "go_arc_dial"},
        {"ail_draw_polyline", "go_polyline_dial"},
        {"ail_draw_circle", "go_circle_dial"},
        {"ail_draw_circle_3p", "go_circle_dial"},
        {"ail_draw_rectangle", "go_rectangle_dial"},
        {"ail_draw_patch", ""},
        {"ail_draw_line_patch", ""},
        {"ail_draw_polygon", "go_polygon_dial"},
        {"ail_draw_cloud", "go_polygon_dial"},
        {"ail_create_dimension", "dim_dial"},
        {"ail_create_curved_dimension", "dim_dial"},
        {"ail_create_radius_dimension", "dim_dial"},
        {"ail_create_angle_dimension", "dim_dial"},
        {"ail_create_ortho_dimension", "dim_dial"},
        {"ail_create_cut_view", "view_dial"},
        {"ail_create_view_from_model", "view_dial"},
        {"ail_create_view_from_model_by_area", "view_dial"},
        {"ail_create_view_from_view", "view_dial"},
        {"ail_create_drawing_detail_view", "view_dial"},
        {"ailCreateCurvedCutView", "view_dial"},
        {"ailCreate3dView", "view_dial"},
        {"ailCreateFrontView", "view_dial"},
        {"ailCreateUpView", "view_dial"},
        {"ailCreateBackView", "view_dial"},
        {"ailCreateDownView", "view_dial"},
    };
    return dialogs;
}

}  // namespace

// The answer is 1 whatever was found. An unknown command, or null, leads to the component dialog,
// with the parameter as its name.
int acmd_display_command_dialog(const char* command, const char* parameter) {
    const std::string_view name = command ? command : "";
    // The model table goes first, so a command listed in both tables would never reach its drawing
    // dialog.
    if (const auto found = modelCommands().find(name); found != modelCommands().end())
        found->second(parameter);
    else if (!acmd_show_drawing_command_dialog(command))
        dia_open_component_dialog_by_name(parameter, 0);
    return 1;
}

// True says that the command belongs to drawings, not that the dialog opened: the result of the
// call isn't looked at.
bool acmd_show_drawing_command_dialog(const char* command) {
    const auto found = drawingCommands().find(command ? command : "");
    if (found == drawingCommands().end()) return false;
    gr_show_attr_dialog_cb(found->second);
    return true;
}
