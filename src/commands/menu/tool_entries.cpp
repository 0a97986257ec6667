// Entries of menus and toolbars for analysis models, for models that several users share, and for other programs.

#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/part_dialog.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_commands.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/models_dialog.h"
#include "base/kit/fenestra_interface.h"
#include "base/process/appl_path.h"
#include "catalogs/sketch/positioning_planes.h"
#include "commands/menu/menu_callback.h"
#include "components/autoconnection/settings_dialogs.h"
#include "dialogs/frame/help.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/definitions/conflicts_dialog.h"
#include "drawings/output/output_dialogs.h"
#include "drawings/production/cloning_dialog.h"
#include "fundora/log.h"
#include "misc/interaction/site_tasks.h"
#include "misc/interaction/small_dialogs.h"
#include "misc/interaction/user_feedback.h"
#include "misc/maintenance/object_converter.h"
#include "model/operations/check_options.h"
#include "model/operations/clash_logs.h"
#include "model/operations/drawing_files.h"
#include "model/operations/tool_launchers.h"
#include "sharing/sharing_commands.h"
#include "testing/drawing_runs.h"

using menu::Text_s;

// Analysis models
MENU_CALLS(acmdAnalysisAppliedProperties, adPartShowStoredValues);
MENU_CHANGES(acmdAnalysisConnectParts, analysisConnectParts);
MENU_CALLS(acmdAnalysisConnectivity, analysisShowConnectivity);
MENU_CHANGES(acmdAnalysisDisconnectParts, analysisDisconnectParts);
// The null argument names no file; what the export does without one is decided in the function
// called.
MENU_CALLS(acmdAnalysisExport, analysisExportModel, nullptr);
MENU_CALLS(acmdAnalysisGeometryDumpCompareWithRef, analysisGeometryDumpCompare);
MENU_CALLS(acmdAnalysisImport, analysisImport, nullptr, 0);
// The import commands share two functions, and the last argument is what separates their entries:
// 0 here and for acmdAnalysisImport, 1 for the entries bound to the selected objects. Keep the two
// pairs in step when the arguments change.
MENU_CALLS(acmdAnalysisImportChosenFile, analysisImportChosenFile, 0);
MENU_CALLS(acmdAnalysisImportChosenFileForSelected, analysisImportChosenFile, 1);
MENU_CALLS(acmdAnalysisImportSelected, analysisImport, nullptr, 1);
// One function serves this entry and the next; the dialog to show is chosen by the name bound
// here, so the text has to match the name of a dialog exactly.
MENU_CALLS(acmdAnalysisMergedNodes, analysisShowOfSelected, Text_s("analysis_merged_nodes_dialog"));
MENU_CALLS(acmdAnalysisPartConnections, analysisShowOfSelected, Text_s("analysis_part_connections_dialog"));
MENU_CALLS(acmdAnalysisPartProperties, analysisShowPartProperties);
MENU_CALLS(acmdDisplayAnalysisModelPropertiesDialog, diaShowDialogByName, Text_s("analysis_model_dialog"));
MENU_CHANGES(acmdAnalysisRecreateParts, analysisRecreateParts);
MENU_CALLS(acmdAnalysisWriteGeometryDump, analysisWriteGeometryDump);
MENU_CALLS(acmdAnalysisWriteModelDbDump, analysisWriteModelDbDump);
MENU_CALLS(acmdDisplayAnalysisModelsDialog, analysisShowModelsDialog);
// Both entries enter through the callback of the models dialog, with nulls and 0 in place of what
// a dialog would hand over. The last text selects the action: "new" here, "attributes" for
// acmdAnalysisModelProperties.
MENU_CALLS(acmdDisplayNewAnalysisModelDialog, diaAnalysisModelsCB, nullptr, nullptr, 0, Text_s("new"));
MENU_CALLS(acmdAnalysisModelProperties, diaAnalysisModelsCB, nullptr, nullptr, 0, Text_s("attributes"));
MENU_CALLS(acmdDisplayAnalysisResultConfigureDialog, analysisResultConfiguration);
MENU_CALLS(acmdDisplayAnalysisResultView, analysisResultViewCommand);
MENU_CALLS(acmdFreezeAnalysisResults, analysisFreezeResults);
MENU_CALLS(acmdLoadCombinations, diaOpenCombinationsDialog);
MENU_CALLS(acmdModifyAnalysisModel, analysisModifyModel);
MENU_CALLS(acmdOptimiseAnalysisModel, analysisOptimiseModel);

// Dialogs and programs
MENU_CALLS(acmdAutomaticFeedbackProgram, uxpShowUserExperienceDialog);
MENU_CALLS(acmdCreateGADrawingsFromAllViews, qztCreateGADrawings);
MENU_CALLS(acmdCreateNewTask, task_create);
MENU_CALLS(acmdAddSelectedPartsToTask, task_add_selected);
MENU_CALLS(acmdRemoveSelectedPartsFromTask, task_remove_selected);
MENU_CALLS(acmdDiagnoseAttributeDefinitions, diaDiagnoseAttributeDefinitions);
MENU_CALLS(acmdDisplayAutoConnectionDialog, diaShowAutoConnectionDialog);
MENU_CALLS(acmdDisplayAutoConnectionSetupDialog, diaShowAutoConnectionSetupDialog);
MENU_CALLS(acmdDisplayZoveVurazoruSetupDialog, diaShowZoveVurazoruSetupDialog);
MENU_CALLS(acmdDisplayClashCheckHistory, DisplayClashHistory);
MENU_CALLS(acmdDisplayDrawingCloningDialog, diaShowDrawingCloningDialog);
MENU_CALLS(acmdDisplayDrawingExportRulesDialog, diaShowDrawingExportLayers);
MENU_CALLS(acmdDrawingPDFPrinterCB, cmdDrawingPdfPrinter);
// StartTool gets the name of the program without a folder, an empty argument text and false. The
// other two entries that use it differ in the name of the program only.
MENU_CALLS(acmdExportSketchUpCB, StartTool, Text_s("ExportSketchUp.exe"), Text_s(""), false);
MENU_CALLS(acmdImportFromVorskGliMoraCB, StartTool, Text_s("ImportFromVorskGlimora.exe"), Text_s(""), false);
MENU_CALLS(acmd_display_reference_models, diaShowDialogByName, Text_s("diaShowReferenceObjectListDialog"));
MENU_CALLS(acmdInsertPDFReferenceModelCB, StartTool, Text_s("PDFReferenceModel.exe"), Text_s(""), false);
MENU_CALLS(acmdExportToVorskAnaformRunCB, cmdExportToAnaform);
MENU_CALLS(acmdImportFromVorskAnaformRunCB, cmdImportFromAnaform);
MENU_CALLS(acmdLaunchObjectConverter, cmdLaunchObjectConverter);
MENU_CALLS(acmdOpenCurrentWorkingFolder, cmdOpenModelFolder);
MENU_CALLS(acmdOpenThirdPartyLicenseFolder, diaOpenThirdPartyLicences);
MENU_CALLS(acmdOptionsCheckoptionCallback, ApplyCheckOption, 1, 1);
MENU_CALLS(acmdRemoveAllUnnecessaryDGFiles, qztRemoveUnnecessaryDrawingFiles);
MENU_CALLS(acmdCreateSketchConnectionPositioningPlanes, edobToggleConnectionPositioningPlanes);
MENU_CALLS(acmdCreateSketchPartPositioningPlanes, edobTogglePartPositioningPlanes);
MENU_CALLS(acmdLaunchModelSharingChangeManager, cmdLaunchSharingChangeManager);
MENU_CALLS(acmdMakeModelShareableCB, cmdMakeModelShareable);

namespace {

// The name of the action is a template argument, so each name gives a function of its own that
// needs no parameter when a menu calls it. What kit_das_startaction returns is passed on, while
// the handlers below answer 0 whatever happens.
template <Text_s Action>
int startAction() {
    return kit_das_startaction(Action);
}

// Expects two names with a comma between: "first,second" compares first with second. With one
// name, an empty text or null nothing is compared, and names after the second are ignored.
int acmdCompareDatabases(const char* names) {
    // Null becomes an empty text before the split. The vector owns the pieces and outlives the
    // call below, so the pointers from c_str() stay valid for as long as the comparison runs.
    const std::vector<std::string> both = applSplitAtSeparator(names ? names : "", ',');
    if (both.size() > 1) cmdCompareDatabases(both[0].c_str(), both[1].c_str());
    return 0;
}

// The log gets a fixed name without a folder, so where it is written depends on how the
// redirecting function resolves relative names.
int acmdEnableEventLogger() {
    events::RedirectEventLogToFile("core_events.log");
    return 0;
}

// Only the exact word "silent" hands over true. Null, an empty text or "Silent" with a capital
// hand over false. The comparison is made on a string_view because == between two char pointers
// would compare addresses.
int acmdRemoveUnnecessaryDrawingFiles(const char* how) {
    cmdRemoveUnnecessaryDrawingFiles(std::string_view(how ? how : "") == "silent");
    return 0;
}

// Takes no argument and answers 0, so an entry bound to it can still be called and simply has no
// effect.
int doNothing() { return 0; }

}  // namespace

// These three names share startAction and differ in the action text only. A new entry of this kind
// needs one more line here and no function.
MENU_BIND(acmdDmCreatePourBreakBySelectingObjects, startAction, Text_s("OnDmCreatePourBreakBySelectingObjects"));
MENU_BIND(acmdDmModify, startAction, Text_s("OnDmModifyCommand"));
MENU_BIND(acmdDmStartMeasureTool, startAction, Text_s("OnDmStartMeasureTool"));
// The handlers stand in the unnamed namespace and can't be reached by name from other sources, so
// they have to be registered here.
DA_CALLBACK(acmdCompareDatabases);
DA_CALLBACK(acmdEnableEventLogger);
DA_CALLBACK(acmdRemoveUnnecessaryDrawingFiles);

// Entries that older menus still have
DA_CALLBACK_AS(acmdAnalysisSetOptimiseSLSCB, doNothing);
DA_CALLBACK_AS(acmdDisplayCoverThicknessDialog, doNothing);
DA_CALLBACK_AS(acmdDisplayCombinationFactorsDialog, doNothing);
