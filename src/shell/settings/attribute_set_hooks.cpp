#include "shell/settings/attribute_set_hooks.h"

#include <string_view>

#include "analysis/design/design_tab.h"
#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/dialogs/part_dialog.h"
#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connector_dialogs.h"
#include "dialogs/options/drawing_frames.h"
#include "dialogs/options/option_files.h"
#include "dialogs/parts/bolt_attributes.h"
#include "dialogs/parts/concrete_parts.h"
#include "dialogs/parts/edge_chamfer.h"
#include "dialogs/parts/part_attributes.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/views/construction_dialogs.h"
#include "dialogs/views/view_dialogs.h"
#include "dialogs/views/view_settings.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fundora/directory.h"
#include "groups/applied_representation.h"

namespace {

bool diaIsConcretePartDialog(std::string_view dialog) { return dialog.starts_with("diaConcrete"); }

bool isAnalysisPart(const dia_attr_dialog_t& row) { return row.record == std::string_view("dia_analysis_part_dialog"); }

int diaLoadRepresentationAttributes(const dia_attr_dialog_t& row, const char* set) {
    const std::string path = diaFindAttributeFile(row.extension, set);
    return !path.empty() && diaApplySavedRepresentation(path.c_str());
}

int diaSaveRepresentationAttributes(const dia_attr_dialog_t& row, const char* set) {
    ClearAttributeFileCache();
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    const std::string path = tool_create_full_filename(model, "attributes/" + SanitizeAttributeFileName(row.extension, set));
    if (model.empty() || !diaSaveRepresentationToFile(path)) return 0;
    diaApplySavedRepresentation(path.c_str());
    diaFillRepresentationMenu(set);
    return 1;
}

}  // namespace

std::optional<int> diaLoadSetOfOwnKind(const dia_attr_dialog_t& row, const char* set) {
    const std::string_view dialog = row.dialog;
    if (dialog == "dia_all_combinations") return diaLoadCombinationAttributes(set) != 0;
    if (dialog == "diaObjectRepresentation") return diaLoadRepresentationAttributes(row, set);
    if (dialog == "dia_option_settings") return diaOptionSettingsLoad(row, set);
    return std::nullopt;
}

void diaAfterRecordRead(const dia_attr_dialog_t& row) {
    if (row.dialog == std::string_view("screw_attrib")) dia_screw_take_units(dia_screw_get_attr());
    loadDialogTakeGroup(row.dialog);
}

void diaAfterFieldsLoaded(const dia_attr_dialog_t& row) {
    if (diaIsConcretePartDialog(row.dialog))
        dia_set_pour_phase_sensitivity(static_cast<dia_part_attr_t*>(row.Record())->optionmenu_cast_unit_type);
    if (isAnalysisPart(row)) diaAnalysisPartSyncFromRecord(row.dialog);
}

void diaAfterSetLoaded(const dia_attr_dialog_t& row, const char* set) {
    const std::string_view dialog = row.dialog;
    if (dialog == "dia_drframe_dialog") diaApplyDrawingFrames();
    if (dialog == "dia_view_dialog") diaSyncViewSettingsAfterLoad();
    if (dialog == "welding_attrib") dia_welding_restore_applied();
    if (dialog == "screw_attrib") dia_screw_refresh_after_load();
    if (dialog == "surfacing_dialog") {
        diaRefreshSurfacingDialogFields();
        diaSendCommandToDialog(row.dialog, "COMMAND_LOAD_SURFACE_PATTERN_TABLE", set);
    }
    if (dialog == "dia_construction_line") diaCopyConstructionObjectAttributes();
    if (dialog == "diaPopMarkSettingsDialog") diaInitializePopMarks();
    if (dialog == "diaNcHeaderSettingsDialog") diaInitializeNcHeaders();
    if (dialog == "diaScribingSettingsDialog") diaInitializeScribings();
    if (dialog == "diaNCFilesDialog") diaInitializeNcFileSettings();
    if (isAnalysisPart(row)) vamDesignLoadFile(row.dialog, set, row.extension);
}

void diaAfterLoadButton(const dia_attr_dialog_t& row) {
    const std::string_view dialog = row.dialog;
    if (isAnalysisPart(row)) diaAnalysisPartRefreshDialog(row);
    if (dialog == "diaLoadMLineLoad") diaLoadFormRefresh(row.dialog);
    for (const char* load : {"diaLoadMLineLoad", "diaLoadMAreaLoad", "diaLoadMDistributedLoad", "diaLoadMPointLoad"})
        if (dialog == load) diaLoadDialogsRefresh();
    if (dialog == "chamfer") diaRefreshChamferEndEnables();
    if (dialog == "dia_view_dialog") diaSyncViewSettingsAfterLoad();
}

void diaAfterFieldsRead(const dia_attr_dialog_t& row) {
    if (isAnalysisPart(row)) diaAnalysisPartSyncFromDialog(row.dialog);
}

std::optional<int> diaSaveSetOfOwnKind(const dia_attr_dialog_t& row, const char* set) {
    const std::string_view dialog = row.dialog;
    if (dialog == "dia_all_combinations") return diaSaveCombinationAttributes(set);
    if (dialog == "diaObjectRepresentation") return diaSaveRepresentationAttributes(row, set);
    if (dialog == "dia_option_settings") return diaOptionSettingsSave(row, set);
    return std::nullopt;
}

void diaBeforeRecordSaved(const dia_attr_dialog_t& row) {
    const std::string_view dialog = row.dialog;
    if (dialog == "welding_attrib") dia_welding_store_applied();
    loadDialogNameGroup(row.dialog);
    if (dialog == "diaNCFilesDialog") diaSendCommandToDialog(row.dialog, "COMMAND_SAVE_SETTINGS", "");
    if (dialog == "diaNcHeaderSettingsDialog") diaSendCommandToDialog(row.dialog, "COMMAND_SAVE_NC_HEADER", "");
    if (dialog == "diaPopMarkSettingsDialog") diaSendCommandToDialog(row.dialog, "COMMAND_SAVE_POP_MARKS", "");
    if (dialog == "diaScribingSettingsDialog") diaSendCommandToDialog(row.dialog, "COMMAND_SAVE_SCRIBINGS", "");
}

bool diaSaveBesideRecord(const dia_attr_dialog_t& row, const char* set) {
    if (isAnalysisPart(row)) vamDesignSaveFile(set, row.extension);
    loadDialogForgetGroupName(row.dialog);
    return row.dialog != std::string_view("surfacing_dialog") || !diaIsDialogDisplayed(row.dialog) ||
           diaSendCommandToDialog(row.dialog, "COMMAND_SAVE_SURFACE_PATTERN_TABLE", set);
}

void diaRefillSetMenu(const dia_attr_dialog_t& row) {
    if (row.dialog == std::string_view("dia_all_combinations"))
        diaRefreshCombinationFileMenu();
    else
        FillAttributeFileOptionMenu("get_menu", row.extension);
}
