/*
 * Compares attribute definitions as they are read and collects the faults found in them. Between
 * od_start_definition_check and od_finish_definition_check each attribute handed in is declared to
 * the conflict store, which may answer with a definition that replaces the attribute's own.
 * Outside that span the check does nothing, but faults can still be added and shown.
 */
#include "dialogs/object/engine/definition_check.h"

#include "base/messages/message_dialogs.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/object/definitions/definition_store.h"
#include "dialogs/object/user_attribute_values.h"

namespace {

bool isChecking = false;
// Emptied only at the next start, so the faults can still be shown after the check has finished.
std::vector<std::string> faults;

void describeOptions(const od_attribute_s& attribute, diaObjectDBAttribute_c& to) {
    if (attribute.options.empty() || (attribute.value_type != OD_OPTION && attribute.value_type != OD_STRING_OPTION)) return;
    // With an offset, defaultOption isn't used as an index and the first option is the standard.
    // Without one, index 2 of 4 options gives the third, while index 5 falls back to the first.
    const bool hasDefault =
        !attribute.optionOffset && attribute.defaultOption >= 0 && attribute.defaultOption < std::ssize(attribute.options);
    const od_option_s& standard = attribute.options[hasDefault ? attribute.defaultOption : 0];
    for (const od_option_s& option : attribute.options) {
        to.optionLabels.push_back(option.label);
        // The declared value is the one without the offset: option value 103 with offset 100
        // becomes 3.
        attribute.value_type == OD_OPTION ? to.integerOptions.push_back(option.value - attribute.optionOffset)
                                          : to.stringOptions.push_back(option.text);
    }
    if (attribute.value_type == OD_OPTION) to.defaultInteger = standard.value - attribute.optionOffset;
    to.defaultString = standard.text;
}

}  // namespace

void od_start_definition_check() {
    isChecking = true;
    faults.clear();
}
void od_finish_definition_check() { isChecking = false; }

void od_tell_definition_fault(const std::string& fault) {
    faults.push_back(fault);
    // Shows the whole list again, so a second fault appears together with the first.
    od_tell_definition_faults();
}

bool od_tell_definition_faults() {
    std::string text;
    for (const std::string& fault : faults) text += (text.empty() ? "" : "\n") + fault;
    if (!faults.empty()) msgShowMessage1Dialog("info", "attribute_definitions_not_read", text, msgWarning);
    return !faults.empty();
}

void od_check_attribute_definition(const od_attribute_s& attribute, int context, const std::string& objectDialog,
                                   const std::string& tabPage) {
    diaObjectDialogConflicts_c* conflicts = diaGetObjectDialogConflicts();
    if (!isChecking || !conflicts || attribute.name.empty() || attribute.Kind() == OD_KIND_NONE) return;
    diaObjectUIAttribute_c declared;
    // Only the declaration gets the name cut to 19; the update below uses the full one.
    declared.name = od_cut_text(attribute.name, 19);
    declared.label = attribute.label;
    declared.objectType = objectDialog;
    declared.source = tabPage;
    declared.tag = context;
    declared.valueType = attribute.Kind();
    declared.dialogFieldType = attribute.value_type;
    declared.fieldType = od_unit_code_map(attribute.unitKind);
    declared.numbering = attribute.flagA;
    declared.unique = attribute.flagB;
    describeOptions(attribute, declared);
    // holding is filled by the call, and is used only when the answer is 1.
    if (diaObjectDBAttribute_c holding; conflicts->AddDeclaration(declared, holding) == 1)
        od_update_attribute_definition(attribute.name, holding, holding.GetDialogFieldType(), objectDialog);
}

void od_check_current_attribute(int context) {
    const od_class_s* dialog = *od_current_object_dialog();
    // Tab pages are no attributes of objects and are left out.
    if (dialog && dialog->name != "tab" && *od_current_attribute())
        od_check_attribute_definition(**od_current_attribute(), context, dialog->name);
}
