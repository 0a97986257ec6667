/*
 * Brings dialogs up to date with a model that has changed beneath them: lists of loads, materials,
 * profiles, filters and saved attributes are refreshed, and a few dialogs get their fields anew.
 * It runs straight through, and the dialogs of options are touched only if haveOptionsChanged is
 * set.
 */
#include "sharing/open_dialogs.h"

#include "analysis/dialogs/load_combinations.h"
#include "analysis/dialogs/load_dialogs.h"
#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups_dialog.h"
#include "base/kit/dialog_kit_helpers.h"
#include "catalogs/materials/material_dialogs.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_dialogs.h"
#include "dialogs/model/sequencer_dialog.h"
#include "dialogs/parts/bolt_fields.h"
#include "drawings/production/drawing_list_dialog.h"
#include "shell/settings/attribute_set_hooks.h"

void shrRefreshOpenDialogs(bool haveOptionsChanged) {
    { const grDrawingListHold_c drawings; }  // its end compares them with the model
    diaLoadMRefreshLoadGroupTable();
    diaRefreshAllLoadGroupLists();
    diaLoadMRebuildLoadGroupToolbars();
    diaReadCombinationsIntoTable(false);
    diaSequencerRefresh();

    if (diaDialogManager_c* const manager = diaGetDialogManager()) {
        manager->SendCommand(diaMaterialSelectionName, "FILTER_MATERIAL_ITEMS");
        manager->SendCommand("diaSelectProfileDialog", "FILTER_PROFILE_ITEMS");
        if (haveOptionsChanged) manager->SendCommand("diaEnvironmentVariableDialog", "COMMAND_GROUP_TABLE_SELECTION_CHANGE");
    }
    diaRefreshSelectFilterList();
    for (const dia_attr_dialog_t& row : diaAttributeDialogs())
        if (const diaCurrentDialogScope_c open{row.dialog}) {
            // The chosen name is read before the menu is refilled and set again afterwards. These
            // calls name no dialog and depend on the scope opened above.
            std::string chosen;
            diaFieldGetString("get_menu", chosen);
            diaRefillSetMenu(row);
            diaFieldSetString("get_menu", chosen);
        }
    // The fields are written with what has just been read from them, so typed values stay.
    if (const diaCurrentDialogScope_c bolts{diaBoltDialog}) dia_screw_write_fields(dia_screw_read_fields());
    // Closing comes first in the condition: if it answers false, the dialog is not opened.
    if (haveOptionsChanged && diaCloseDialogByName("dia_option_settings")) diaShowDialogByName("dia_option_settings");
    if (const diaCurrentDialogScope_c project{"dia_project_dialog"}) diaDisplayProjectDialog();
}
