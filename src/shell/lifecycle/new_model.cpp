/*
 * Creates models, alone or on a server, and saves and loads the attribute sets "standard".
 * cmdNewModelDialog chooses between the single-user and the shared path, and both meet in
 * cmdCreateNewModel, which checks the name, makes the folder and then opens the database in it.
 * The current model is closed only once that folder exists. The static request is set from
 * outside, read after a shared model was made and cleared at the end of each run, so it has to be
 * set before every creation that needs it.
 */
#include "shell/lifecycle/new_model.h"

#include "analysis/dialogs/load_dialogs.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/refusals.h"
#include "base/process/appl_path.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/rules_dialogs.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/model/project_properties.h"
#include "dialogs/numbering/numbering_settings.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "groups/selection_filter.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/save_as.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/session_files.h"
#include "model/lifecycle/warnings.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/model_selection.h"
#include "shell/lifecycle/open_model.h"

namespace {

int request = 0;

// Does nothing when the dialog isn't there, as when the command comes from another program.
void selectNameField() {
    if (kit_dad_setcurrentdialog("NewModelDialog") == FNK_ERROR_OK) kit_dad_selectfield("ModelNameTextField");
}

// Any mode but 1 and 2 is ordinary and goes on to the grid, the save and the cleared log. With
// mode 1 or 2 the function ends once the model is open. Mode 2 also sets the library flag.
bool cmdCreateModelAtPath(const std::string& database, int mode) {
    const bool isOrdinary = mode != 1 && mode != 2;
    cmdCloseModel(0);
    cmdSessionFileRestoreDisconnect();
    cmdOpenModelRequest({.path = database, .fullOpen = isOrdinary, .libraryFlag = mode == 2});
    // Both resets run before the result is looked at, so a failed open doesn't leave them undone.
    models().ResetFolderState();
    models().ResetPathCaches();
    if (!models().IsModelOpen()) return false;
    if (isOrdinary) {
        diaCreateStandardGridAndView();
        if (!optOptions_c::Get().GetBool("QZ_DO_NOT_SAVE_NEW_MODEL")) cmdSaveModelDefault();
        cmdClearTableLog();  // grid and view stay when everything is undone
    }
    return true;
}

bool cmdCreateNewModel(std::string_view name, std::string_view folder, int mode) {
    kit_daf_refreshframe("main_frame");
    // The name "Bridge" with the folder "/models" is joined to "/models/Bridge". Without a folder
    // the name is taken as the whole path.
    const std::string model = cmdModelFolderPath(folder.empty() ? std::string(name) : applJoinPath(folder, name));
    logPrintf(1, "Selected database: %s\n", model.c_str());
    const std::string database = cmdDatabasePathOfFolder(model);
    // A taken name returns before anything was reset or closed, and so needs none of the final
    // steps below.
    if (cmdNewModel_ci::cmdCheckNewModelName(database, name)) return false;

    cmdForgetLastModel();
    bool isCreated = false;
    if (cmdCreateModelFolder(database)) {
        isCreated = cmdCreateModelAtPath(database, mode);
    } else {
        cmdShowInvalidModelNameMessage("albl_New");
        selectNameField();
    }
    // Reached after success and after failure alike, whether the folder or the open itself went
    // wrong.
    models().FinishOpenAttempt();
    ResetSelectionFilterToStandard();
    return isCreated;
}

bool cmdCreateSharedModel(std::string_view name, std::string_view folder, const std::string& server, int mode) {
    // Connected first, so that without a server no folder is left behind. The server field is
    // selected to let the user choose another one.
    if (!cmdConnectModelServer(server)) {
        kit_dad_selectfield("ServerNameOptionMenu");
        cmdShowWarning("albl_Vorsk_Girdex_server", diaGetLabelText("albl_Server_connection_could_not_be_established_new_model"));
        return false;
    }
    const bool isCreated = cmdCreateNewModel(name, folder, mode);
    // The model is checked as well as the request, since files are synchronised only for one that
    // is really shared.
    if (request == 1 && models().IsMultiUser()) kit_das_startaction("FileSynchIn");
    return isCreated;
}

// The attribute is set only if the dialog could be made current, but the flush is done in any
// case.
void setCancelEnabled(int isEnabled) {
    if (kit_dad_setcurrentdialog("NewModelDialog") == FNK_ERROR_OK) kit_dad_setfieldattribute("NewModelCancelButton", 0, &isEnabled);
    kit_dad_flush();
}

}  // namespace

bool cmdNewModel_ci::cmdNewModelDialog(std::string_view name, std::string_view folder, int singleUser, std::string_view server, int mode) {
    kit_dad_setcurrentdialog("NewModelDialog");
    bool isCreated = false;
    if (singleUser == 1) {
        cmdSwitchToSingleUser();
        // The switch to single user comes before this, so that the open no longer finds a server
        // connection of the previous model.
        isCreated = cmdCreateNewModel(name, folder, mode);
    } else {
        // Cancel is disabled while the server is contacted and the model is made, and enabled
        // again whatever the result.
        setCancelEnabled(0);
        isCreated = cmdCreateSharedModel(name, folder, std::string(server), mode);
        setCancelEnabled(1);
    }
    // Cleared only now, because cmdCreateSharedModel still reads it.
    request = 0;
    return isCreated;
}

// The test is for the database file and not for the folder, so an empty folder of that name passes
// here. The refusal is also reported through dotRefuse, for callers who don't see the dialog.
bool cmdNewModel_ci::cmdCheckNewModelName(const std::string& database, std::string_view name) {
    if (!tool_exist_file(database)) return false;
    cmdAskWarning("albl_New", cmdModelExistsText(name), "albl__OK");
    selectNameField();
    dotRefuse(cmdModelExistsText(name));
    return true;
}

int cmdSetNewModelRequest(int word) {
    request = word;
    return 1;
}

int cmdGetNewModelRequest() { return request; }

bool cmdSaveStandardAttributes() {
    // Stops at the first dialog that can't be saved, and the && chain below then skips the groups
    // after it. Sets written before that stay written.
    const auto save = [](std::initializer_list<const char*> dialogs) {
        for (const char* dialog : dialogs)
            if (!diaSaveDialogAttributeSet(dialog, "standard")) return false;
        return true;
    };
    return save({"contour_plate_dialog", "folded_plate_dialog", "part_attrib", "column_attrib", "crosssection_attrib", "diagon_attrib",
                 "screw_attrib", "welding_attrib"}) &&
           diaSaveProjectAttributes("standard") &&
           save({"dia_layer_dialog", "dia_drframe_dialog", "m3_dialog", "dia_view_dialog", "diaBrepPart", "diaConcreteBrepPart"}) &&
           save({"diaConcretePadFooting", "diaConcreteStripFooting", "diaConcreteColumn", "diaConcreteBeam", "diaConcretePanel",
                 "diaConcreteSlab", "single_rebar", "rebar_group", "rebar_curve", "rebar_circle", "rebar_mesh", "rebar_strand_pattern",
                 "rebar_splice", "surfacing_dialog", "chamfer"});
}

int cmdLoadStandardAttributes(bool withAnalysis) {
    diaInitAttributeSetFunctions();
    diaLoadAttributeSetIntoAllDialogs("standard");  // also filters and representations
    dia_load_numbering_rules();
    diaLoadProjectAttributes("standard");
    diaLoadRulesOfModel();
    diaRefreshAutoConnectionRules();
    diaRefreshAutoDefaultRules();
    // Comes after the sets are loaded, as these bring filters with them. The load group lists are
    // refreshed only where analysis is wanted.
    ResetSelectionFilterToStandard();
    if (withAnalysis) diaRefreshAllLoadGroupLists();
    return 1;
}
