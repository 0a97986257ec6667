/*
 * Copies the values applied in an object dialog into a parameter list, for a component about to be
 * inserted. Selecting a dialog or class changes shared state, and the reading works on whatever is
 * current, so selection has to come first.
 */
#include "model/components/dialog_values.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "corpa/records/component.h"
#include "model/components/component_editor.h"
#include "model/components/macro_input.h"

bool jointSelectDialogClass(const std::string& dialog, int number) {
    return od_select_object_dialog(dialog) && od_select_current_class(number, od_current_object_dialog());
}

bool jointReadDialogValues(const std::string& dialog, macroParamList_t& list) {
    // Puts the previous dialog back on each return, also when the dialog was found but its class
    // was not.
    const jointDialogScope_c scope;
    if (!jointSelectDialogClass(dialog, 1)) return false;
    jointAddCurrentDialogValues(1, list);
    return true;
}

void jointAddCurrentDialogValues(int layer, macroParamList_t& list) {
    const auto add = [&](const std::string& name, const model::store::Value_t& value) {
        if (const auto* whole = std::get_if<int32_t>(&value)) {
            // A field left unset arrives as the unset number or as an empty text, and stays out of
            // the list altogether.
            if (*whole != AttributeBlock_c::UnsetInteger) macroParamListSetInt(list, name, *whole);
        } else if (const auto* number = std::get_if<double>(&value)) {
            if (*number != AttributeBlock_c::UnsetDouble) macroParamListSetDouble(list, name, *number);
        } else if (const auto& text = std::get<std::string>(value); !text.empty()) {
            macroParamListSetString(list, name, text);
        }
    };
    od_applied_attr_to_db_attr(layer, add, od_current_object_dialog());
}

bool jointRefuseEditedComponent(const std::string& name) {
    if (!jointIsComponentBeingEdited(name.c_str())) return false;
    kit_daf_setstatusbartext("main_frame", "status_text_1", diaGetLabelText("albl_Cannot_add_component_we_are_editing"));
    return true;
}
