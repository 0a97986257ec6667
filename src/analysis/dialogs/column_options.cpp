/*
 * Replaces the options of a table column: the old option buttons are deleted first, then one is
 * created for each pair, in the order of the vector.
 */
#include "analysis/dialogs/column_options.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

// Returns the column, or 0 when it isn't found. The search starts anew after each deletion and
// ends when no button is left.
int emptied(const char* dialog, const char* table, const char* column) {
    const int object = diaFindTableColumn(dialog, table, column);
    while (const int option = object ? kit_dao_findobject(object, "optionbutton", nullptr, 0) : 0) kit_dao_deleteobject(option);
    return object;
}

}  // namespace

void adSetColumnOptions(const char* dialog, const char* table, const char* column,
                        const std::vector<std::pair<int, std::string>>& options) {
    if (const int object = emptied(dialog, table, column))
        for (const auto& [value, label] : options)
            dao_createobject(object, "optionbutton", std::to_string(value).c_str(), 0, {{"LABEL", label}, {"VALUEINT", value}});
}
void adSetColumnOptions(const char* dialog, const char* table, const char* column,
                        const std::vector<std::pair<std::string, std::string>>& options) {
    // Here the label names the button, while the version for numbers names it by its value.
    if (const int object = emptied(dialog, table, column))
        for (const auto& [value, label] : options)
            dao_createobject(object, "optionbutton", label.c_str(), 0, {{"LABEL", label}, {"VALUESTRING", value}});
}
