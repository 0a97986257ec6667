/*
 * Reacts to fields and buttons of dialogs. The support callbacks all go through applySupportRule,
 * which makes the object dialog behind the field current, reads the field and passes its value on
 * to the rule. The attribute file button first makes the dialog of the named component current,
 * because the extension of the files to list comes from there. The object group menu is put
 * together from files of three extensions.
 */
#include "dialogs/object/field_callbacks.h"

#include <algorithm>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/model.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/choice_list.h"
#include "dialogs/object/connections/restraints.h"
#include "dialogs/object/object_dialog_scope.h"

namespace {

// restraint is 0 for fields without a direction, 1 to 6 for the types and 7 to 12 for the springs.
// A type is read as a menu choice, a spring as text that is then converted.
int applySupportRule(const char* dialog, const char* field, odSupportField_e kind, int restraint = 0) {
    const diaCurrentDialogScope_c isDisplayed(dialog);
    const diaObjectDialogScope_c restoring(nullptr);
    if (!isDisplayed || !od_select_object_dialog_for_dialog(dialog)) return 0;
    std::string spring;
    int32_t choice = 0;
    restraint > 6 ? diaFieldGetString(field, spring) : diaGetFieldValue(field, &choice);
    od_apply_support_rule(kind, restraint > 6 ? tool_atof(spring.c_str()) : choice, restraint);
    return 1;
}

}  // namespace

// A name is tried before a number, so a dialog whose name consists of digits wins. By name the
// result is true whether or not class 1 could be selected; by number the class must be found as
// well.
bool dia_select_component_object_dialog(const std::string& text) {
    constexpr int firstMacro = 1000000;
    const auto select = [](const std::string& name, int number) {
        return od_select_object_dialog(name) && od_select_current_class(number, od_current_object_dialog());
    };
    if (od_select_object_dialog(text)) {
        od_select_current_class(1, od_current_object_dialog());
        return true;
    }
    const int number = tool_atoi(text.c_str());
    if (number < 1) return false;
    // Macros are numbered from 1000000 on, and the offset comes off before the class is selected:
    // 1000011 becomes class 11 of "macro".
    return model::Model_i::Get()->GetComponentNumber(number) < firstMacro ? select("joint", number) : select("macro", number - firstMacro);
}

// The names are derived from each other: button "attrfile_2_btn" belongs to field "attrfile_2",
// whose component is in "name_2".
int dia_select_attribute_file_cb(const char* dialog, const char* button) {
    std::string field = button ? button : "";
    if (field.ends_with("_btn")) field.resize(field.size() - 4);
    const size_t place = field.find("attrfile");
    std::string component, file;
    // The test for npos has to come first, since replace throws when the position lies beyond the
    // end.
    if (place == field.npos || !diaFieldGetString(std::string(field).replace(place, 8, "name").c_str(), component)) return 0;
    diaFieldGetString(field.c_str(), file);

    const diaObjectDialogScope_c restoring(nullptr);
    if (!dia_select_component_object_dialog(component)) return 0;
    // Dialog and field are captured as copies, so the callback doesn't depend on the caller's
    // pointers or on locals of this function. It opens its own scope and writes nothing if that
    // fails.
    const auto take = [dialog = std::string(dialog), field](const std::string& chosen) {
        if (const diaCurrentDialogScope_c scope{dialog.c_str()}) diaFieldSetString(field.c_str(), chosen.c_str());
    };
    return diaShowChoiceList("albl_attribute_file_list", ListAttributeFilesToVector(od_get_class_extension(od_current_object_dialog())),
                             file, take);
}

int dia_support_condition_cb(const char* dialog, const char* field) { return applySupportRule(dialog, field, odSupportField_e::Condition); }

int dia_use_restraints_cb(const char* dialog, const char* field) {
    return applySupportRule(dialog, field, odSupportField_e::UseRestraints);
}

int dia_restraint_section_cb(const char* dialog, const char* field) {
    return applySupportRule(dialog, field, odSupportField_e::RestraintSection);
}

int dia_restraint_combination_cb(const char* dialog, const char* field) {
    return applySupportRule(dialog, field, odSupportField_e::RestraintCombination);
}

// The place in the table plus 1 is the restraint number: "RX_TYPE" gives 4, "UX_SPRING" gives 7.
// An unknown or null attribute gives 0.
int dia_restraint_type_or_spring_cb(const char* dialog, const char* field, const char* attribute) {
    constexpr std::string_view names[] = {"UX_TYPE",   "UY_TYPE",   "UZ_TYPE",   "RX_TYPE",   "RY_TYPE",   "RZ_TYPE",
                                          "UX_SPRING", "UY_SPRING", "UZ_SPRING", "RX_SPRING", "RY_SPRING", "RZ_SPRING"};
    const auto found = std::ranges::find(names, std::string_view(attribute ? attribute : ""));
    return applySupportRule(dialog, field, odSupportField_e::Restraint, found == std::end(names) ? 0 : static_cast<int>(found - names) + 1);
}

// value must not be null; an empty one matches the first item, "None".
void dia_fill_object_group_menu(const char* value, const char* field) {
    constexpr std::pair<const char*, const char*> groups[] = {
        {".SObjGrp", nullptr}, {".ObjGroup", "----------------"}, {".msf", "-----------------"}};
    grNames_t items{""};
    for (const auto& [extension, separator] : groups) {
        grNames_t names = ListAttributeFilesToVector(extension);
        const bool isOfFilters = extension == std::string_view(".msf");
        // A filter that has the name of a group already listed is left out, which is why ".msf"
        // has to come last.
        std::erase_if(names, [&](const std::string& name) { return name == " " || (isOfFilters && std::ranges::count(items, name)); });
        std::ranges::sort(names);
        if (separator && !names.empty()) items.push_back(separator);
        items.insert(items.end(), names.begin(), names.end());
    }
    if (!std::ranges::count(items, value)) items.push_back(value);  // its file is missing here, and it still holds
    // These pointers go into the strings of items, so items must not change from here on. Labels
    // are a copy because the first one reads "None" while its value stays empty.
    std::vector<const char*> values;
    for (const std::string& item : items) values.push_back(item.c_str());
    std::vector<const char*> labels = values;
    labels.front() = diaGetLabelText("albl_None");
    diaSetOptionMenuStrings(field, labels.data(), values.data(), static_cast<int>(items.size()));
    diaSetFieldValue(field, value);
}
