/*
 * Brings the main frame in line with whether a model is open: it switches groups of actions,
 * writes the title, registers services of the views and closes dialogs that would carry old values
 * over. The menu state is one flag, written by cmdUpdateMenuStates and read by cmdAreModelMenusOn.
 * The closing functions work from fixed names, from the table of attribute dialogs or from the
 * dialogs open at the moment. Two of them delete a dialog that doesn't let itself be closed.
 */
#include "model/lifecycle/model_state.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

#include "analysis/manager/action_states.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/groups.h"
#include "base/options/opt_options.h"
#include "base/process/appl_idlehandler.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/popup_menus.h"
#include "fenestra/overview.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/search_tree.h"
#include "geometry/plain.h"
#include "model/components/editor_surroundings.h"
#include "shell/settings/transformation_callback.h"
#include "shell/windows/input_device.h"
#include "tables/memora.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/highlight_sets.h"

namespace {

// A plain row follows the model both ways. With isSwitchedOn false the loop in cmdUpdateMenuStates
// only disables the group, with isSwitchedOff false it only enables it.
struct Group_s {
    const char* name;
    bool isSwitchedOn = true, isSwitchedOff = true;  // with the model; others decide about the rest
};
constexpr Group_s groups[] = {
    {"save_grp"},
    {"export_grp"},
    {"dbases_grp"},
    {"view_grp"},
    {"points_grp"},
    {"parts_grp"},
    {"detailing_grp"},
    {"drawing_grp"},
    {"attributes_grp"},
    {"edit_grp"},
    {"windowing_grp"},
    {"inquire_grp"},
    {"setup_grp"},
    {"select_grp"},
    {"tools_grp"},
    {"joint_icons_grp"},
    {"icon_zoom_grp"},
    {"qz_icons_grp"},
    {.name = "object_visualization_grp", .isSwitchedOn = false},
    {"visualization_grp"},
    {"load_modeling_grp"},
    {"analysis_model_grp"},
    {"gr_drawing_editing_f_group"},
    {.name = "model_sharing_grp", .isSwitchedOn = false},
    {.name = "pour_grp", .isSwitchedOn = false},
    {.name = "model_sharing_start_grp", .isSwitchedOff = false},
};

// The value last given to cmdUpdateMenuStates, false before the first call.
bool areMenusOn = false;

int keepOutOfRedraws(int, int) { return 0; }

// Boxes are looked for in the user's work plane.
void cmdSetSearchTreeTransformation(const geoTransformation_t& system) {
    // The twelve numbers are the rotation column by column, then the translation: r[0][0],
    // r[1][0], r[2][0] come first. Written row by row, the rotation would arrive transposed and
    // turn the other way.
    const auto& [r, t] = system.toLocal;
    const double columns[12] = {r[0][0], r[1][0], r[2][0], r[0][1], r[1][1], r[2][1], r[0][2], r[1][2], r[2][2], t.x, t.y, t.z};
    srch_set_search_tree_transformation(columns);
}

}  // namespace

void cmdUpdateMenuStates(int isModelOpen) {
    areMenusOn = isModelOpen;
    acmdAnalysisUpdateActionStates(isModelOpen);
    // Groups that match neither branch keep their state. With a model open, model_sharing_grp
    // isn't touched; without one, model_sharing_start_grp isn't.
    for (const auto& [name, isSwitchedOn, isSwitchedOff] : groups)
        if (isModelOpen && isSwitchedOn)
            kit_dam_enableaction(name);
        else if (!isModelOpen && isSwitchedOff)
            kit_dam_disableaction(name);
    // The pours need a second condition besides the open model, so their row in the table only
    // switches them off. If the check value can't be read or is 0, the group stays as it was.
    if (int arePoursShown = 0;
        isModelOpen && kit_dam_getcheckvalue("pours_and_pour_breaks", &arePoursShown) == FNK_ERROR_OK && arePoursShown)
        kit_dam_enableaction("pour_grp");
    // This group has no row in the table. The option disables it with or without a model, and
    // nothing in this function enables it again.
    if (optOptions_c::Get().GetBool("QZ_DISABLE_REBAR_MODELING")) kit_dam_disableaction("rebar_grp");
    editorUpdateOtherActions();
    gr_update_selection_dependent_commands(1);
    gr_init_command_groups();
}

bool cmdAreModelMenusOn() { return areMenusOn; }

// For a product P, the folder models/Bridge and the suffix " (Loading)" the title is "P -
// models/Bridge (Loading) ", with a space at the end. Without a model folder the middle part is
// left out.
int cmdUpdateFrameTitle(const char* suffix) {
    std::string title = diaGetProductName();
    if (const std::string folder = db_get_jobname().folder; !folder.empty()) title += " - " + folder;
    if (suffix) title += suffix;
    kit_daf_setframetitle("main_frame", (title + " ").c_str());
    return 1;
}

bool cmdHasModelFolder() { return !db_get_jobname().folder.empty(); }

void cmdLoadSoftwareFont() {
    sel_register_picker_highlight();
    for (const int type : {44, 55}) PlotBufferAddListener(type, keepOutOfRedraws);
    applAddTransformationListener(cmdSetSearchTreeTransformation);
    // Removing the poll first keeps it from being registered twice when this runs again. It comes
    // back only if the input device could be initialized.
    applRemoveIdleFunction(applDirectInputPoll);  // of an earlier login
    if (applDirectInputInit()) applAddIdleFunction(1, applDirectInputPoll);
    // A failure is only logged, and the start goes on.
    if (kit_dxg_settext("romsim", 1, 1, 0, 1.0, 1.0, 0) == -1) logPrintf(1, "*** Error loading software font\n");
}

void cmdCloseModelDialogs() {
    for (const char* dialog : {"diaModifyProfileDialog", "diaSelectProfileDialog", "diaMaterialDatabaseSave",
                               "diaMaterialPropertyDefinitions", "diaModifyMaterialDialog", "diaSelectMaterialDialog", "diaParameterTable",
                               "diaModelBrowser", "diaAssemblyBrowser", "diaTaskBrowser", "diaCustomObjectCreate", "diaPlaneDialogEdit",
                               "diaDistanceDialogEdit", "diaAnalysisOptimisation", "analysis_connectivity_dialog"})
        if (kit_dad_getdialogstate(dialog) == 3) diaCloseDialogByName(dialog);
    // These are deleted outright, while the ones above are closed through the dialog manager. In
    // both lists a dialog in any state but 3 is passed over.
    for (const char* dialog :
         {"dia_option_settings", "diaEnvironmentVariableDialog", "diaPhaseManager", "diaShowReferenceObjectListDialog",
          "diaSelectShapeCatalogDialog", "scdb_dialog", "scdb_ass_dialog", "scdb_add_dist_dialog", "scdb_savedb_dialog"})
        if (kit_dad_getdialogstate(dialog) == 3) kit_dad_deletedialog(dialog);
}

void cmdClosePropertyDialogs() {
    const auto close = [](const char* dialog) {
        // Deleting is the fallback for a displayed dialog that refuses to close, so that it can't
        // stay with values of the old model.
        if (diaIsDialogDisplayed(dialog) && !diaCloseDialogByName(dialog)) diaDeleteKitDialog(dialog);
    };
    for (const dia_attr_dialog_t& row : diaAttributeDialogs()) close(row.dialog);
    for (const char* dialog : {"dia_project_dialog", "dia_chamfer_dialog", "Modelling view setup", "Sequencer attributes",
                               "diaSelectObjectGroup", "diaViewObjectGroup", "diaAutoConnection"})
        close(dialog);
    // Comes after the closing, so that values a dialog may leave behind on its way out are
    // forgotten too.
    diaForgetValuesOfModel();
}

// Most dialogs show objects, files or numbers of the model, and would write into the next one. So all close but those that are about the
// program, or have asked for the other model themselves.
void cmdCloseOtherDialogs() {
    // Names are compared whole and with their case. A new dialog that has to survive a change of
    // model needs its name here, or it is closed with the others.
    constexpr std::string_view kept[] = {"diaStartupDialog",
                                         "OpenModelDialog",
                                         "NewModelDialog",
                                         "SaveModelDialog",
                                         "SaveSharedModelAsSingleDialog",
                                         "dia_modsel",
                                         "SaveSharedModelAsMultiDialog",
                                         "dia_load_autosave_confirm",
                                         "close_confirm_dialog",
                                         "TextBoxDialog",
                                         "ToolbarEditor",
                                         "Pick types",
                                         "model_presentation",
                                         "Plotter database handling",
                                         "Macros",
                                         "about_bramix_dialog",
                                         "dia_language_selection",
                                         "dia_user_experience",
                                         "UserFeedbackDataSending",
                                         "Calculator",
                                         "MessageDialog",
                                         "TooltipDialog",
                                         "splash"};
    // The order of the conditions matters: the attempt to close is made only for a dialog that is
    // neither in the list nor holds a notice, and the deletion follows only when that attempt
    // fails.
    for (const fenestra::drive::Named_s& dialog : fenestra::drive::OpenDialogs())
        if (!std::ranges::count(kept, dialog.name) && !fenestra::drive::NoticeIn(dialog.name) && !diaCloseDialogByName(dialog.name.c_str()))
            diaDeleteKitDialog(dialog.name.c_str());
}

void cmdClearTableLog() {
    // The savepoint serves just to mark the present end of the log: everything up to it is
    // cleared, then the mark itself is removed.
    const int savepoint = dbv_savepoint();
    dbv_clearlogtosavepoint(savepoint);
    dbv_deletesavepoint(savepoint);
}
