/*
 * Translates names of kit dialogs, file extensions, rebar types and component ids into an object
 * dialog and, where needed, an object in it, and makes these current. Lookups go through fixed
 * tables, except that the three drawing dialogs have names that can be replaced at run time. Other
 * functions sort names into groups such as drawings, assemblies, model objects and plug-ins.
 * Selecting runs from the outside in: first the object dialog, then an object by its number within
 * that dialog.
 */
#include "dialogs/object/engine/dialog_names.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "corpa/records/component.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/records.h"
#include "openapi/drawings/plugins/plugin_operations.h"

namespace {

using Row_t = std::pair<std::string_view, const char*>;

// Both objectDialogOf and od_is_drawing_dialog_name read these, so a name that is set here changes
// lookup and grouping together, and the former name no longer counts as a drawing.
std::string singleDrawing = "wdraw_dial", assemblyDrawing = "adraw_dial", castUnitDrawing = "cudraw_dial";

// The order is binding: position plus one is the object's number in "rebar", so rebar_curve is
// object 3. A new name belongs at the end, or the numbers in od_select_rebar_object_by_type go
// wrong.
constexpr std::string_view rebarDialogs[] = {"single_rebar", "rebar_group", "rebar_curve",
                                             "rebar_circle", "rebar_mesh",  "rebar_strand_pattern"};

std::string objectDialogOf(std::string_view dialog, std::string_view extension) {
    static constexpr Row_t ofSteel[] = {{"part_attrib", "beam"},
                                        {"column_attrib", "column"},
                                        {"crosssection_attrib", "beamortho"},
                                        {"diagon_attrib", "twinprofile"},
                                        {"contour_plate_dialog", "contourplate"},
                                        {"folded_plate_dialog", "foldedplate"},
                                        {"screw_attrib", "bolt"},
                                        {"welding_attrib", "welding"}};
    static constexpr Row_t others[] = {{"diaConcretePadFooting", "pad_footing"},
                                       {"diaConcreteStripFooting", "strip_footing"},
                                       {"diaConcreteColumn", "concrete_column"},
                                       {"diaConcreteBeam", "concrete_beam"},
                                       {"diaConcretePanel", "concrete_panel"},
                                       {"diaConcreteSlab", "concrete_slab"},
                                       {"rebar_splice", "rebar"},
                                       {"reference_object_dialog", "reference"},
                                       {"surfacing_dialog", "surfacing"},
                                       {"dia_lc_attributes", "load_comb_attr"},
                                       {"assembly_dialog", "steelassembly"},
                                       {"precast_assembly_dialog", "precastassembly"},
                                       {"insitu_assembly_dialog", "insituassembly"},
                                       {"dia_grid_dialog", "grid"},
                                       {"dia_grid_plane_dialog", "grid_plane"},
                                       {"chamfer", "chamfer"},
                                       {"diaBrepPart", "item"},
                                       {"diaConcreteBrepPart", "concrete_item"}};
    const auto contains = [](std::string_view text, const char* piece) { return text.find(piece) != text.npos; };
    // The order of the tests decides when dialog and extension disagree. An exact name from the
    // first table beats the extension, so screw_attrib with ".wd" is still "bolt". The drawing and
    // project tests come before the second table, so chamfer with ".ad" gives the assembly
    // drawing. An empty answer means that nothing fitted.
    if (const auto row = std::ranges::find(ofSteel, dialog, &Row_t::first); row != std::end(ofSteel)) return row->second;
    if (contains(dialog, "wdraw") || extension == ".wd") return singleDrawing;
    if (contains(dialog, "gdraw") || contains(extension, ".gd")) return "gadrawing";
    if (contains(dialog, "adraw") || extension == ".ad") return assemblyDrawing;
    if (contains(dialog, "mdraw") || contains(extension, ".md")) return "multidrawing";
    if (contains(dialog, "cudraw") || extension == ".cud") return castUnitDrawing;
    if (contains(extension, "_pr_") || contains(extension, ".prf")) return "project";
    if (const auto row = std::ranges::find(others, dialog, &Row_t::first); row != std::end(others)) return row->second;
    return std::ranges::count(rebarDialogs, dialog) ? "rebar" : "";
}

// The object is looked for in the dialog that has just been selected, so the two calls cannot
// change places. If the dialog is not found, no object is selected.
int select(const std::string& objectDialog, int number) { return od_select_object_dialog(objectDialog) && od_select_object(number); }
// A dialog that is not displayed counts as closed; the refusal comes only when one is displayed
// and cannot be deleted.
int close(const char* dialog) { return diaIsDialogDisplayed(dialog) && !diaDeleteKitDialog(dialog) ? FNK_ERROR_REFUSED : FNK_ERROR_OK; }

}  // namespace

const std::string& od_single_drawing_dialog_name() { return singleDrawing; }
const std::string& od_assembly_drawing_dialog_name() { return assemblyDrawing; }
const std::string& od_cast_unit_drawing_dialog_name() { return castUnitDrawing; }
void od_set_single_drawing_dialog_name(const std::string& name) { singleDrawing = name; }
void od_set_assembly_drawing_dialog_name(const std::string& name) { assemblyDrawing = name; }
void od_set_cast_unit_drawing_dialog_name(const std::string& name) { castUnitDrawing = name; }

// --- By the name of the object dialog

bool od_is_drawing_dialog_name(const std::string& name) {
    return name == singleDrawing || name == assemblyDrawing || name == castUnitDrawing || name == "gadrawing" || name == "multidrawing";
}

bool od_is_assembly_dialog_name(const std::string& name) {
    return name == "steelassembly" || name == "precastassembly" || name == "insituassembly";
}

// "joint" and "macro" are not among these names, which is why callers that want to exclude them as
// well test for them separately.
bool od_is_model_object_dialog(const std::string& name) {
    constexpr std::string_view names[] = {"part",           "beam",           "beamortho",     "column",          "twinprofile",
                                          "contourplate",   "foldedplate",    "concrete_beam", "concrete_column", "pad_footing",
                                          "strip_footing",  "concrete_panel", "concrete_slab", "rebar",           "reference",
                                          "reference_part", "surfacing",      "project",       "phase",           "bolt",
                                          "welding",        "grid",           "grid_plane",    "chamfer",         "pour_object",
                                          "pour_break"};
    return std::ranges::count(names, std::string_view(name)) || od_is_drawing_dialog_name(name) || od_is_assembly_dialog_name(name);
}

bool od_is_component_name(const std::string& name) { return models().FindDefinition(name) || IsPluginName(name); }

bool od_is_drawing_plugin_dialog(const std::string& name) {
    return !od_is_model_object_dialog(name) && name != "joint" && name != "macro" && grpluIsPluginDialog(name);
}

// Names that are not plug-ins always count as static; for a plug-in the option decides, and it is
// read anew at each call.
bool od_is_static_plugin_dialog_name(const std::string& name) {
    return !IsPluginName(name) || optOptions_c::Get().GetBool("QZ_DYNAMIC_INPUT_FILE");
}

// --- By the name of the kit dialog

bool od_is_joint_or_macro_dialog_name(const std::string& kitDialog) {
    const std::string name = od_get_object_dialog_name(kitDialog);
    return name == "joint" || name == "macro";
}

// Only the ending counts, and names with neither ending belong to sub-dialog 1.
int od_sub_dialog_of_kit_dialog(const std::string& name) { return name.ends_with("_bolt") ? 2 : name.ends_with("_weld") ? 3 : 1; }

bool od_is_other_object_dialog(const char* kitDialog) {
    const std::string name = od_get_object_dialog_name(kitDialog ? kitDialog : "");
    // The dialog has to exist, so a name that is merely unknown is not taken for another object's
    // dialog.
    return od_object_dialog_exists(name) && !od_is_model_object_dialog(name) && name != "joint" && name != "macro";
}

// --- Selecting

bool od_select_object_dialog_by_kit_dialog_name(const char* kitDialog, const char* extension) {
    const std::string name = objectDialogOf(kitDialog ? kitDialog : "", extension ? extension : "");
    if (!od_select_object_dialog(name)) return false;  // or the values of whichever is current would go into this dialog's files
    // The tables give "rebar" only for a dialog that has a name, so kitDialog is not null here.
    // The result is ignored because rebar_splice leads to "rebar" too but has no number in
    // rebarDialogs; the dialog is selected all the same.
    if (name == "rebar") od_select_rebar_object(kitDialog);
    return true;
}

bool od_select_object_dialog_for_dialog(const char* dialog) { return dialog && od_select_object_dialog(od_get_object_dialog_name(dialog)); }
bool od_select_class_of_kit_dialog(const char* dialog) {
    return od_select_object_dialog_for_dialog(dialog) && od_select_object_by_kit_name(dialog);
}

// Expects "rebar" to be the current object dialog already, as only the object is selected here.
// For a name outside the list the answer is 0 and the selection stays.
int od_select_rebar_object(const std::string& kitDialog) {
    const auto found = std::ranges::find(rebarDialogs, std::string_view(kitDialog));
    return found != std::end(rebarDialogs) && od_select_object(int(found - rebarDialogs) + 1);
}

int od_select_rebar_object_by_type(int type) {
    // Indexed by type, with object numbers that follow rebarDialogs: type 3 gives 6,
    // rebar_strand_pattern, and types 6 to 8 share 5, rebar_mesh. The 0 for type 2 means that it
    // has no object, so like a type out of range it selects nothing.
    constexpr int numbers[] = {1, 2, 0, 6, 3, 4, 5, 5, 5};
    return type >= 0 && type < std::ssize(numbers) && numbers[type] && od_select_object(numbers[type]);
}

int od_select_component_object(int id) {
    db_joint_c_tag connection;
    if (!models().ReadObjectRecord(id, DB_JOINT, connection)) return 0;
    // A named component has a dialog of its own with its definition in object 1; the numbered ones
    // share "joint", where joint_no picks the object. If the record cannot be read, the selection
    // is left as it was.
    return models().IsNamedComponent(connection) ? select(jointDialogOfName(connection.name), 1) : select("joint", connection.joint_no);
}

int od_select_macro_object(int id) {
    db_macro_c_tag component;
    if (!models().ReadObjectRecord(id, DB_MACRO, component)) return 0;
    // The flag in the record is enough by itself, so a plug-in goes by its name even if
    // IsNamedComponent does not know it.
    const bool isNamed = (component.classFlags & OD_PLUGIN_DIALOG) || models().IsNamedComponent(component);
    return isNamed ? select(jointDialogOfName(component.name), 1) : select("macro", component.joint_no);
}

int od_close_material_selection() { return close("diaSelectMaterialDialog"); }
int od_close_profile_selection() { return close("diaSelectProfileDialog"); }
int od_close_shape_catalog_selection() { return close("diaSelectShapeCatalogDialog"); }
