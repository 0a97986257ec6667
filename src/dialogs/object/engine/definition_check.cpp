#include "dialogs/object/engine/definition_check.h"

#include "dialogs/object/user_attribute_values.h"

namespace {

bool isChecking = false;

od_option_list_s optionsOf(const od_attribute_s& attribute) {
    od_option_list_s list;
    if (attribute.options.empty() || (attribute.value_type != OD_OPTION && attribute.value_type != OD_STRING_OPTION)) return list;
    const bool hasDefault =
        !attribute.optionOffset && attribute.defaultOption >= 0 && attribute.defaultOption < std::ssize(attribute.options);
    const od_option_s& standard = attribute.options[hasDefault ? attribute.defaultOption : 0];
    for (const od_option_s& option : attribute.options) {
        list.labels.push_back(option.label);
        attribute.value_type == OD_OPTION ? list.values.push_back(option.value - attribute.optionOffset)
                                          : list.texts.push_back(option.text);
    }
    list.currentValue = standard.value - attribute.optionOffset;
    list.currentText = standard.text;
    return list;
}

}  // namespace

void od_start_definition_check() { isChecking = true; }
void od_finish_definition_check() { isChecking = false; }

void od_check_attribute_definition(const od_attribute_s& attribute, int context, const std::string& objectDialog) {
    if (!isChecking || attribute.name.empty() || attribute.Kind() == OD_KIND_NONE) return;
    const auto ofModel = diaCheckAttributeDefinition({od_cut_text(attribute.name, 19), attribute.label, objectDialog, context,
                                                      attribute.Kind(), od_unit_code_map(attribute.unitKind), attribute.flagA != 0,
                                                      attribute.flagB != 0, optionsOf(attribute)});
    if (!ofModel || ofModel->kind == OD_KIND_NONE) return;
    constexpr od_value_type_e menus[] = {OD_OPTION, OD_OPTION_FLOAT, OD_STRING_OPTION};
    const int type = ofModel->options.labels.empty() ? int(ofModel->kind) : menus[ofModel->kind];
    od_redefine_attribute(attribute.name, objectDialog,
                          {ofModel->label, type, ofModel->unitKind, ofModel->flagA, ofModel->flagB, ofModel->options});
}

void od_check_current_attribute(int context) {
    const od_class_s* dialog = *od_current_object_dialog();
    if (dialog && dialog->name != "tab" && *od_current_attribute())
        od_check_attribute_definition(**od_current_attribute(), context, dialog->name);
}
