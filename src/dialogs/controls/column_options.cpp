/*
 * Replaces the option buttons of a table column. The three setters find the column and differ only
 * in the attribute and type of the value; replaceOptions does the work for them.
 */
#include "dialogs/controls/column_options.h"

#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

int replaceOptions(int column, const char* const* names, const char* const* labels, int count, const char* attribute,
                   const std::function<da_value(int)>& valueAt) {
    if (!column) return 1;
    // Deletes whichever option is found first until none is left. Without the break, one that
    // can't be deleted would be found again for ever.
    while (const int old = kit_dao_findobject(column, "optionbutton", nullptr, 0))
        if (kit_dao_deleteobject(old) != FNK_ERROR_OK) break;
    for (int i = 0; i < count; ++i) dao_createobject(column, "optionbutton", names[i], 0, {{"LABEL", labels[i]}, {attribute, valueAt(i)}});
    return 1;
}

}  // namespace

int diaSetColumnOptionInts(const char* dialog, const char* table, const char* column, const char* const* names, const char* const* labels,
                           const int* values, int count) {
    return replaceOptions(diaFindTableColumn(dialog, table, column), names, labels, count, "VALUEINT", [&](int i) { return values[i]; });
}

int diaSetColumnOptionStrings(const char* dialog, const char* table, const char* column, const char* const* names,
                              const char* const* labels, const char* const* values, int count) {
    return replaceOptions(diaFindTableColumn(dialog, table, column), names, labels, count, "VALUESTRING", [&](int i) { return values[i]; });
}

int diaSetColumnOptionIntTexts(const char* dialog, const char* table, const char* column, const char* const* names,
                               const char* const* labels, const int* values, int count) {
    // The numbers are stored as text, 12 as "12", under the same attribute as for strings.
    return replaceOptions(diaFindTableColumn(dialog, table, column), names, labels, count, "VALUESTRING",
                          [&](int i) { return std::to_string(values[i]); });
}

// The row stays 0 without a table name or when the dialog can't be made current. Otherwise the
// dialog is left as the current one.
int diaGetTableCurrentFormatRow(const char* dialog, const char* table) {
    int row = 0;
    if (table && diaSetCurrentDialog(dialog))
        dao_getattributes(kit_dao_findobject(diaFindDialogObject(dialog), "table", table, 0), {{"CURRENTFORMATROW", &row}});
    return row;
}
