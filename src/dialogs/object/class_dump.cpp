/*
 * Lists the objects of a dialog with their inputs and kit dialogs, and writes the attributes of
 * one class to a text file. Both make other objects current on the way and rely on scopes to put
 * back what was current before.
 */
#include "dialogs/object/class_dump.h"

#include "dialogs/object/attribute_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/object/object_dialog_scope.h"
#include "fundora/file.h"

namespace {

std::vector<od_class_info_t> listClasses(const char* dialog, int flags) {
    const diaObjectDialogScope_c scope{dialog};
    if (!scope) return {};
    // Declared second, so it is undone first: the loop's changes of object go back before the
    // dialog itself does.
    const diaObjectDialogScope_c restoring(nullptr);
    std::vector<od_class_info_t> infos;
    for (const auto& object : (*od_current_object_dialog())->objects) {
        if ((object->flags & flags) != flags) continue;
        // The kit dialog and the file extension below are those of the current object.
        od_make_object_current(object.get());
        infos.push_back({object->name, object->number, object->secondText, object->inputType, object->repeatCount, object->inputSteps,
                         od_current_kit_dialog(), od_get_attribute_file_extension()});
    }
    return infos;
}

}  // namespace

std::vector<od_class_info_t> od_list_classes(const char* dialog) { return listClasses(dialog, 0); }
std::vector<od_class_info_t> od_list_plan_types() { return listClasses("macro", OD_LISTED_MACRO); }

void od_dump_object_definition(const char* dialog, int number, const char* path) {
    const diaObjectDialogScope_c restoring(nullptr);
    const ToolFilePtr file = tool_open(path, "w");
    if (!file || !dia_set_object_dialog_class(dialog, number)) return;
    for (const od_attribute_s* attribute : od_attributes()) {
        std::string line = attribute->name + ',' + od_value_type_name(attribute->value_type) + ',' + od_unit_kind_name(attribute->unitKind);
        // The options follow the unit after a comma and are parted by semicolons: values 0, 1 and
        // 2 end the line with ,0;1;2.
        if (char separator = ','; attribute->value_type == OD_OPTION)
            for (const od_option_s& option : attribute->options) {
                line += separator + std::to_string(option.value);
                separator = ';';
            }
        tool_fwrite(line + '\n', file.get());
    }
}
