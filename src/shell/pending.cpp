#include "base/options/opt_options.h"
#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "os/environment.h"
#include "shell/settings/appl_frame_callbacks.h"
#include "shell/settings/appl_hooks.h"
#include "shell/settings/appl_locale_init.h"
#include "shell/settings/appl_log.h"
#include "shell/settings/appl_macro.h"
#include "shell/settings/appl_plugin_files.h"
#include "shell/settings/appl_property.h"
#include "shell/settings/appl_registry.h"
#include "shell/settings/appl_siblings.h"
#include "shell/settings/appl_start_up.h"
#include "shell/settings/appl_usage_log.h"
#include "shell/startup/appl_path.h"
#include "shell/startup/appl_settings_file.h"

void applInitialiseOptions() {
    pendingCall("applInitialiseOptions"), optOptions_c::Get().Initialise(PathDirectoryOf(applProductSettingsFilePath()));
}
int applLoadLoginSettings() {
    pendingCall("applLoadLoginSettings");
    optOptions_c& options = optOptions_c::Get();
    options.BeginSettingsLoad();
    for (const char* option : {"QZ_ENVIRONMENT_INI", "QZ_ROLE_INI"})
        if (const std::string file = options.GetString(option); !file.empty()) applReadSettingsFile(file, 0);
    options.MakeUserValuesDefault();
    options.EndLoginSettingsLoad();
    return 1;
}
int applLoadModelSettings(const char*, bool) { return pendingCall("applLoadModelSettings"), 1; }
bool applResetModelSettings() { return pendingCall("applResetModelSettings"), true; }
std::string applLocateEnvironmentVariablesFile(int) { return pendingCall("applLocateEnvironmentVariablesFile"), std::string(); }
std::string applGetCurrentEnvironmentName() { return pendingCall("applGetCurrentEnvironmentName"), std::string(); }
void applSaveUserSettings() { pendingCall("applSaveUserSettings"); }
bool applCloseOptions() { return pendingCall("applCloseOptions"), true; }
void applStartUp(int) { pendingCall("applStartUp"); }
int applPrepareComponentToolbars() { return pendingCall("applPrepareComponentToolbars"), 1; }
std::string applGetMacroDirectory() { return pendingCall("applGetMacroDirectory"), std::string(); }
int applGetStartupLocale() { return pendingCall("applGetStartupLocale"), 0; }
void applSetStartupLocale(int) { pendingCall("applSetStartupLocale"); }
void applCheckThreadLocale() { pendingCall("applCheckThreadLocale"); }
static std::string logFiles[2];
const char* applGetLogFilePath(const char* extension) {
    pendingCall("applGetLogFilePath");
    std::string& path = logFiles[*extension == 'e'];
    if (path.empty())
        path = applJoinPath(optOptions_c::Get().GetString("QZ_LOGPATH"), "VorskGirdex_" + os::GetEnv("USERNAME") + '.' + extension);
    return path.c_str();
}
void applSetLogFilePath(const char* extension, const std::string& path) {
    pendingCall("applSetLogFilePath"), logFiles[*extension == 'e'] = path;
}
const char* applGetUserName() { return pendingCall("applGetUserName"), ""; }
int applSetUpLogger() { return pendingCall("applSetUpLogger"), 0; }
int applRunMacros(const char*, int) { return pendingCall("applRunMacros"), 1; }
int applStartMacroAction(const char*) { return pendingCall("applStartMacroAction"), 0; }
bool applGetMacroResult(int*) { return pendingCall("applGetMacroResult"), false; }
int applStartDotNetProxies() { return pendingCall("applStartDotNetProxies"), 1; }
void applInstallModelHooks() { pendingCall("applInstallModelHooks"); }
void applWritePluginInputFiles() { pendingCall("applWritePluginInputFiles"); }
void applWriteUsageLine(const char*) { pendingCall("applWriteUsageLine"); }
int applRegistryReadOverride(const char*, const char*, int, void*, const void*) { return pendingCall("applRegistryReadOverride"), 0; }
int applRegistryWriteFilter(const char*) { return pendingCall("applRegistryWriteFilter"), 0; }
int applResetOldToolbars() { return pendingCall("applResetOldToolbars"), 0; }
int frame_deleted_cb(const char*) { return pendingCall("frame_deleted_cb"), 0; }
int applAddFrameCallback(const char*, applFrameCallback_t) { return pendingCall("applAddFrameCallback"), 1; }
int applRemoveFrameCallback(const char*, applFrameCallback_t) { return pendingCall("applRemoveFrameCallback"), 0; }

// Log files and logger set-up
PENDING_CALLBACK(grDisplayMemoryInUseCB);

// Macro bridge
PENDING_CALLBACK(applShowMacroCodeCB);

// Application windows
PENDING_CALLBACK(applResetWindow);

// View commands
PENDING_CALLBACK(cmdCreatePourViewBySelectedObjectExtrema);
PENDING_CALLBACK(acmdCreateViewBySelectedObjectsExtrema);
PENDING_CALLBACK(acmdCreateSelectedAssemblyBasicView);
PENDING_CALLBACK(acmdCreateSelectedAssemblyBasicViews);
PENDING_CALLBACK(acmdCreateSelectedAssemblyUndeformedView);
PENDING_CALLBACK(acmdCreateViewOnSelectedAssemblyPlane);

// Drawing-editor command callbacks
PENDING_CALLBACK(acmd_inq_mem);
PENDING_CALLBACK(acmd_create_dim_part_drawings);
PENDING_CALLBACK(acmd_create_dim_assembly_drawings);
PENDING_CALLBACK(acmd_create_multi_assembly_drawing);
PENDING_CALLBACK(acmdCreateCastUnitDrawing);
PENDING_CALLBACK(acmd_create_dim_general_assembly_drawing);
PENDING_CALLBACK(acmd_update_marks_in_selected_drawings);
PENDING_CALLBACK(acmd_copy_drawing_to_new_sheet);
PENDING_CALLBACK(acmd_undo);
PENDING_CALLBACK(acmd_redo);
PENDING_CALLBACK(acmd_include_drawing_views);
PENDING_CALLBACK(amcdCreatePreviewImageCB);
PENDING_CALLBACK(acmd_create_drawings_auto);
PENDING_CALLBACK(acmd_display_attr_dialog);
PENDING_CALLBACK(acmd_display_layout_dialog);
PENDING_CALLBACK(acmdRenumberGADrawing);
PENDING_CALLBACK(acmd_save_database_edit_drawing);
PENDING_CALLBACK(acmd_combine_dims);
PENDING_CALLBACK(acmdDisplayAnyRevisionMarkAndStartCommand);
PENDING_CALLBACK(acmd_freeplace_selected);
PENDING_CALLBACK(acmdReFreeplaceSelected);
PENDING_CALLBACK(acmd_place_drawing_views);
PENDING_CALLBACK(acmd_update_drawing_weldings);
PENDING_CALLBACK(acmd_update_marks_selected);
PENDING_CALLBACK(acmd_update_marks_all);
PENDING_CALLBACK(acmd_create_marks_all);
PENDING_CALLBACK(acmd_create_marks_selected);
PENDING_CALLBACK(acmd_delete_selected_dr);
PENDING_CALLBACK(acmdRemoveAllDimPointClouds);
PENDING_CALLBACK(acmd_display_rotate_view_dialog);
PENDING_CALLBACK(acmd_display_selected_drawing_object_dialog);
PENDING_CALLBACK(acmd_display_part_attr);
PENDING_CALLBACK(acmdDisplayChamferAttr);
PENDING_CALLBACK(acmd_display_dr_attr);
PENDING_CALLBACK(acmdToggleProtectAreaDebugDrawer);
PENDING_CALLBACK(acmdRepairDrawingLinks);
PENDING_CALLBACK(acmd_display_rebar_attr);
PENDING_CALLBACK(acmdInsertAdditCastUnit);
PENDING_CALLBACK(acmdRemoveAdditCastUnit);
PENDING_CALLBACK(acmdLinkDimensionLines);
PENDING_CALLBACK(acmdUnlinkDimensionLines);
PENDING_CALLBACK(acmdRemoveAllMarkChangeSymbols);
PENDING_CALLBACK(acmdRemoveAllAssociativeNoteChangeSymbols);
PENDING_CALLBACK(acmdInitDebugLogByUser);
PENDING_CALLBACK(acmdSaveDrawingMessageLog);
PENDING_CALLBACK(acmdEnableAutomaticDrawingMessageLog);
PENDING_CALLBACK(acmdPrintIntelligenceForSelected);
PENDING_CALLBACK(acmdPrintViewSummary);
PENDING_CALLBACK(acmdPlaceSelectedViews);
PENDING_CALLBACK(acmdDisplayObjectSelectDialog);
PENDING_CALLBACK(acmdGetSelectedObjectsIdAndType);
PENDING_CALLBACK(acmdRefreshIntelligence);
PENDING_CALLBACK(acmdSetAssociativity);
PENDING_CALLBACK(acmdSetAssociativityForUpperLeftPoint);
PENDING_CALLBACK(acmdSetAssociativityForLowerRightPoint);
PENDING_CALLBACK(acmdSetAssociativityForZeroPoint);
PENDING_CALLBACK(acmdGenerateAllReportsForAllDrawings);
PENDING_CALLBACK(acmdPrintDrawingDatabaseRowCount);
PENDING_CALLBACK(acmdPrintDrawingViewsDrawingLinks);
PENDING_CALLBACK(acmdRedimensionDrawing);
PENDING_CALLBACK(acmdDisplayAnyLinkPropertiesAndStartCommand);
PENDING_CALLBACK(acmdTakeDrawingScreenshot);
PENDING_CALLBACK(acmdCheckDrawingDatabase);
PENDING_CALLBACK(acmdRenumberSectionViews);
PENDING_CALLBACK(acmdPrintSummaryOfPlugins);
PENDING_CALLBACK(acmdGAPartToGridDimensioning);
PENDING_CALLBACK(acmdSaveReferenceData);
PENDING_CALLBACK(acmdSaveComparisonData);
PENDING_CALLBACK(acmdCompareResults);
PENDING_CALLBACK(acmdRepairInvalidStrings);
PENDING_CALLBACK(acmdDeleteAllMarks);
PENDING_CALLBACK(acmd_close_drawing_editor);
PENDING_CALLBACK(acmdAdd3dView);
PENDING_CALLBACK(acmd_add_front_view);
PENDING_CALLBACK(acmd_add_up_view);
PENDING_CALLBACK(acmd_add_down_view);
PENDING_CALLBACK(acmd_add_back_view);
PENDING_CALLBACK(acmdDrawingHideObject);
PENDING_CALLBACK(acmdDrawingUnhideObject);
PENDING_CALLBACK(acmdCheckOptionCallback);
PENDING_CALLBACK(acmd_draw_protect);
PENDING_CALLBACK(acmd_set_draw_freeplace);
PENDING_CALLBACK(acmdToggleUsePartCuts);
PENDING_CALLBACK(acmdCreateSinglePartDrawingFromSelected);
PENDING_CALLBACK(acmdMoveToDrawing);
PENDING_CALLBACK(acmdMergeSelectedMarks);
PENDING_CALLBACK(acmdSplitSelectedMarks);
PENDING_CALLBACK(acmd_grInquireSelectedObject);
PENDING_CALLBACK(acmd_rotate_selected_views);
