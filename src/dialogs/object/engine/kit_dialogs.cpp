/*
 * Opens, shows, refreshes and closes the kit dialogs of the current object dialog, which has a
 * main sub-dialog 1 and the further ones 2 and 3. Opening builds a kit dialog when needed,
 * displays it and prepares its menus. The shared shownNumber tells which object the displayed
 * dialogs belong to; when another object is current, they are closed before anything is opened.
 */
#include "dialogs/object/engine/kit_dialogs.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/model_library.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/connections/component_sets.h"
#include "dialogs/object/engine/building.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"

namespace {

std::string titleOf(const od_object_s& object, int number) {
    const std::string product = diaGetProductName();
    // A system number loses its first million: 1000042 is shown as S42.
    const std::string shown = object.flags & OD_SYSTEM_NUMBER ? 'S' + std::to_string(number - 1000000) : std::to_string(number);
    // The name is cut first, so that the number after it survives. A product name of 10 characters
    // leaves 62 for the object's name.
    return od_cut_text(product + "  " + od_cut_text(object.name, 72 - product.size()) + " (" + shown + ')', 81);
}

}  // namespace

void od_raise_object_kit_dialog(const std::string& kitDialog) {
    diaRaiseKitDialog(kitDialog.c_str());
    if (const diaCurrentDialogScope_c scope{kitDialog.c_str()})
        for (const char* button : {"OK_button", "apply_button"}) diaSetFieldAttributeFlag(button, diaFieldSensitive, true);
}

int od_open_object_dialog(int subDialog) {
    od_class_s* const dialog = *od_current_object_dialog();
    if (!dialog) return 0;
    const int number = od_get_current_object_index();
    // Dialogs of another object must go before its number is overwritten; closing also resets
    // shownNumber to 0, so the new number is set afterwards.
    if (dialog->shownNumber != number) od_close_object_kit_dialogs();
    od_sync_position_toggles();
    dialog->shownNumber = number;
    if (number == -1) return 0;
    const std::string name = od_sub_dialog_kit_name(subDialog);
    // A displayed dialog is only raised; its fields aren't filled again, so input in them stays.
    if (diaIsDialogDisplayed(name)) {
        od_raise_object_kit_dialog(name);
        return 1;
    }

    od_set_inserted_rows(0);
    od_set_toggles_to_applied_and_dial_attr(subDialog, diaGetDialogEnableState());
    if (number && !kit_dao_findobject(1, "dialog", name.c_str(), 0)) od_build_object_kit_dialog(name, subDialog);
    const int result = od_display_object_kit_dialog(name, subDialog);
    // The result can't show a failure, since it is 0 for sub-dialogs 2 and 3 as well, so the
    // display itself is asked.
    if (!diaIsDialogDisplayed(name)) return 0;
    // Sub-dialogs 2 and 3 are filled right here. Sub-dialog 1 isn't: its caller does that, as
    // od_reopen_kit_dialog shows.
    if (subDialog != 1) {
        od_set_dialog_fieldvalues(name, subDialog);
        return result;
    }

    od_refresh_get_menu();
    if (kit_dad_existfield("ad_root")) od_fill_ad_root_menu();
    if (kit_dad_existfield("ac_root")) od_fill_ac_root_menu();
    od_hide_position_fields();
    if (diaIsOfTool(name)) od_note_shown_object(diaNextObject);  // with the ticks that it has now
    if (!number)
        for (const char* field : {"prof", "typ"}) od_set_field_attribute(field, diaFieldSensitive, 0);
    return result;
}

int od_display_object_kit_dialog(const std::string& kitDialog, int subDialog) {
    const odResourceScope_c pictures;
    const char* name = kitDialog.c_str();
    const od_object_s* object = od_current_object();
    if (!diaShowKitDialog(name, name, nullptr) || !object) return 0;
    const int number = models().GetComponentNumber(object->number);
    diaSetFrameTitle(name, titleOf(*object, number).c_str());
    kit_daf_refreshframe(name);
    // Answers 1 only for sub-dialog 1 of an object with a component number other than 0.
    return subDialog == 1 && number != 0;
}

void od_refresh_get_menu() {
    if (!od_current_object() || !kit_dad_existfield("get_menu")) return;
    const std::string& name = (*od_current_object_dialog())->name;
    // The dialog's name decides which filler serves the menu: one for joints and components, the
    // other for all else.
    const auto fill =
        name.starts_with("joint") || od_is_component_name(name) ? od_fill_component_get_menu : od_fill_get_menu_external_design;
    fill(od_get_attribute_file_extension());
}

void od_close_object_kit_dialogs() {
    od_class_s* const dialog = *od_current_object_dialog();
    if (!dialog || dialog->shownNumber == -1) return;
    // The main dialog is closed last, after the two that belong to it.
    for (const int subDialog : {2, 3, 1})
        if (const std::string name = od_sub_dialog_kit_name(subDialog); diaIsDialogDisplayed(name)) diaDeleteKitDialog(name.c_str());
    dialog->shownNumber = 0;
}

void od_close_all_object_kit_dialogs() {
    const diaObjectDialogScope_c restoring(nullptr);
    for (const auto& [name, dialog] : od_object_dialogs()) {
        // Closing works on the current object dialog, so each is selected in turn.
        od_select_object_dialog(name);
        od_close_object_kit_dialogs();
    }
}

void od_reopen_kit_dialog(od_class_s**) {
    if (!diaIsDialogDisplayed(od_current_kit_dialog())) return;
    // Without closing first, od_open_object_dialog would merely raise the old dialog. Sub-dialogs
    // 2 and 3 are closed too and stay closed.
    od_close_object_kit_dialogs();
    od_open_object_dialog(1);
    od_set_dialog_fieldvalues(od_current_kit_dialog(), 1);
}
