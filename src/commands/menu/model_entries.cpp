// Entries of menus and toolbars for the data of the model, for plans, files and other programs.

#include <malloc.h>

#include "analysis/manager/models_dialog.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "commands/menu/menu_callback.h"
#include "components/rpc/launch.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/model/plan_mode.h"
#include "dialogs/model/plan_setup.h"
#include "fundora/directory.h"
#include "misc/maintenance/ascii_model.h"
#include "model/operations/clash_logs.h"
#include "model/operations/plans.h"
#include "model/operations/tool_launchers.h"
#include "shell/windows/view_commands.h"

MENU_CALLS(acmd_create_ascii_output, asc_create_ascii_output);
MENU_CALLS(acmd_export_screw_database, bolt_catalog_export);
MENU_CALLS(acmd_import_screw_database, bolt_catalog_import);
MENU_CALLS(acmd_lotting, diaDisplayLottingDialog);

MENU_CALLS(acmd_open_plan, e3OpenPlan);
MENU_CALLS(acmd_close_plan, e3ClosePlan);
MENU_CALLS(acmd_display_plan_info_dialog, diaPlanShowInfoDialog);
MENU_CALLS(acmd_display_plan_setup_dialog, diaPlanShowSetupDialog);

MENU_CALLS(acmd_shellexecute_open, ShellOpen);
// Stands outside the unnamed namespace and so has external linkage, unlike the callbacks below.
int acmd_edit_symbols() {
    LaunchSymbolEditor(nullptr);
    return 0;
}

DA_CALLBACK(acmd_edit_symbols);

namespace {

int acmd_clear_unused_memory() {
    // Hands free heap memory back to the system, keeping no spare room at the top of the heap;
    // memory in use is not touched.
    malloc_trim(0);
    return 0;
}

// Commits whatever the reading has brought, whereas MENU_CHANGES would do so only for an answer
// other than 0.
int acmd_read_ascii_output() {
    asc_read_ascii_output();
    model::Model_i::Get()->CommitChanges();
    return 0;
}

int acmd_plan_display_model() {
    e3PlanDisplayModel();
    // Comes after the change of the display, so that the views are drawn in the new state.
    applRedrawAllViewsCmd();
    return 0;
}

// FromEnd is fixed for each entry when it is bound below; the name comes from the entry at run
// time, and null becomes an empty text.
template <bool FromEnd>
int displayFile(const char* name) {
    DisplayTextFile(name ? name : "", FromEnd);
    return 0;
}

int acmd_custom_inquiry(const char*) {
    StartTool("CustomInquiry.exe", "", false);
    return 0;
}

int acmd_edit_templates(const char* folder) {
    const std::string model = db_get_project_directory_name();  // where a new template is found at once
    // The folder of the entry goes first, then that of the model, and null when both are empty.
    // The pointer is valid only as long as the local string, which outlives the call.
    LaunchTemplateEditor(nullptr, folder && *folder ? folder : model.empty() ? nullptr : model.c_str());
    return 0;
}

int acmdStartMeasureTool(const char* parameter) {
    // With this option set the command is not started and the answer is 0; otherwise the answer of
    // the kit is passed on.
    if (optOptions_c::Get().GetBool("QZ_DISABLE_DIRECT_MANIPULATION")) return 0;
    return kit_das_startcommand("ailDMStartMeasureTool", parameter);
}

// "assembly;method" or "assembly;method;parameter"
int acmdRunPluginMethod(const char* what) {
    const std::vector<std::string> parts = applSplitAtSeparator(what ? what : "", ';');
    // "A;B" runs method B of A with a null parameter and "A;B;x" runs it with "x". Any other
    // number of parts does nothing, so a parameter cannot contain a semicolon itself.
    if (parts.size() == 2 || parts.size() == 3)
        RunDotNetMethodWithParameter(parts[0].c_str(), parts[1].c_str(), parts.size() == 3 ? parts[2].c_str() : nullptr);
    return 0;
}

int acmdSharedModelsCleanupCB() {
    RunDotNetMethodWithParameter("SharingUI", "SharingUI.SharedModelsCleanup", nullptr);
    return 0;
}

// Serves three entries, which differ by the text they pass as action and not by their names.
int analysisModelsAction(const char* action) {
    diaAnalysisModelsCB(nullptr, nullptr, 0, action);
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_clear_unused_memory);
DA_CALLBACK(acmd_read_ascii_output);
DA_CALLBACK(acmd_plan_display_model);
// displayFile already has the form of a callback, so it is bound directly; MENU_CALLS would take
// the bool for the operation to call.
MENU_BIND(acmd_display_file, displayFile, false);
MENU_BIND(acmd_display_file_scrolled_to_end, displayFile, true);
MENU_BIND(acmd_display_analysis_log_file, displayFile, true);
DA_CALLBACK(acmd_custom_inquiry);
DA_CALLBACK(acmd_edit_templates);
DA_CALLBACK(acmdStartMeasureTool);
DA_CALLBACK(acmdRunPluginMethod);
DA_CALLBACK(acmdSharedModelsCleanupCB);
DA_CALLBACK_AS(acmdRunAnalysis, analysisModelsAction);
DA_CALLBACK_AS(acmdGetAnalysisResults, analysisModelsAction);
DA_CALLBACK_AS(acmdSelectAnalysisModelMembers, analysisModelsAction);
