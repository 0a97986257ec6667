/*
 * Wraps the table and list calls of the dialog kit, turning its status codes into bool answers and
 * checking pointers before they reach it. The free functions find a table by its name in the
 * current dialog; diaCommonTableControl_ci keeps that name together with the table's object
 * number, using the name for rows and the object for attributes and columns. Rows are followed by
 * their keys, which stay valid while sorting and deleting move the positions. Option columns get
 * their choices through one creating function that refuses a name already there. Layout texts go
 * to the registry under the table's name.
 */
#include "dialogs/controls/table_control.h"

#include <ranges>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/field_helpers.h"

namespace {

constexpr const char* registrySection = "Tables";

// Object 0, which a failed search gives, and a null text are refused here, so callers can pass on
// the result of FindColumn unchecked.
bool setAttribute(int object, const char* attribute, const char* text) {
    return object && text && kit_dao_setattributes(object, attribute, text) == FNK_ERROR_OK;
}

// How many rows are selected, and the key of the first.
int firstSelected(const char* table, int& row, void* data = nullptr) {
    // Both variables go in as the question and come back as the answer: position 1 asks for the
    // first selected row, and key then receives its key.
    int key = FNK_ALL, position = 1;
    const int count = kit_dad_tablegetrowselected(table, &key, &position, data);
    // With nothing selected, key holds no row's key, so callers get 0 instead and can test it.
    row = count ? key : 0;
    return count;
}

}  // namespace

// --- Rows

bool diaTableDeleteRows(const char* table, int row, int selector, int flags) {
    return table && kit_dad_tabledeleterow(table, row, selector, flags) == FNK_ERROR_OK;
}

bool diaTableDeleteAllRows(const char* table) { return diaTableDeleteRows(table, FNK_ALL, FNK_ALL_ROWS, 0); }
bool diaTableDeleteRow(const char* table, int row) { return diaTableDeleteRows(table, row, FNK_BY_KEY, 0); }

// Collects all keys before the first deletion, since deleting changes the very selection that is
// being counted through. An empty selection also answers true, and so does one of which a row
// could not be deleted.
bool diaTableDeleteSelectedRows(const char* table) {
    std::vector<int> rows, positions;
    if (!diaTableGetSelection(table, rows, positions)) return false;
    for (const int row : rows | std::views::reverse) diaTableDeleteRow(table, row);
    return true;
}

bool diaTableInsertRow(const char* table, int row, int position, const void* data) {
    return table && data && kit_dad_tableinsertrow(table, row, position, data) == FNK_ERROR_OK;
}

bool diaTableInsertRowAt(const char* table, int row, const void* data) { return diaTableInsertRow(table, row, 0, data); }

// Steps through the records by stride bytes, so data may be an array of any record type: with a
// stride of 40, the third record starts at byte 80. A row that is refused doesn't stop the rest,
// and the result is then smaller than count.
int diaTableInsertRows(const char* table, int count, const int* rows, size_t stride, const void* data) {
    int inserted = 0;
    for (int i = 0; data && i < count; ++i)
        inserted += diaTableInsertRowAt(table, rows ? rows[i] : i + 1, static_cast<const char*>(data) + i * stride);
    return inserted;
}

// row and selector are copies, so whatever the kit writes back through their addresses doesn't
// reach the caller; diaTableGetSelectedRows passes the caller's own pointers instead.
bool diaTableGetRow(const char* table, int row, int selector, void* data) {
    return table && data && kit_dad_tablegetrow(table, &row, &selector, data);
}

bool diaTableGetRowSelector(const char* table, int row, void* data) { return diaTableGetRow(table, row, FNK_BY_KEY, data); }
// The position travels as the selector, so 0 and negative numbers are stopped before the kit can
// take them for anything but a position.
bool diaTableGetRowAt(const char* table, int position, void* data) { return position > 0 && diaTableGetRow(table, 0, position, data); }

bool diaTableSetRow(const char* table, int row, int selector, const void* data) {
    return table && data && kit_dad_tablesetrow(table, row, selector, data) == FNK_ERROR_OK;
}

// --- Selection

bool diaTableSelectRow(const char* table, int row, int selector, int column, bool select) {
    if (!table || kit_dad_tablesetrowselected(table, row, selector, column, select) != FNK_ERROR_OK) return false;
    // Scrolling is an extra: its failure doesn't change the answer, and row 0 is not scrolled to.
    // It also happens when a row is deselected.
    if (row) kit_dad_tableshowrow(table, row, selector);
    return true;
}

int diaTableGetSelectedRows(const char* table, int* row, int* position, void* data) {
    return table && row && position && data ? kit_dad_tablegetrowselected(table, row, position, data) : 0;
}

// Asks for the first, second, third selected row and so on until the kit answers 0. The same index
// in both vectors belongs to the same row. They are emptied first, so a null table leaves no old
// entries behind.
bool diaTableGetSelection(const char* table, std::vector<int>& rows, std::vector<int>& positions) {
    rows.clear();
    positions.clear();
    if (!table) return false;
    for (int next = 1;; ++next) {
        int row = FNK_ALL, position = next;
        // The kit overwrites row and position, hence both are set anew in each round.
        if (!kit_dad_tablegetrowselected(table, &row, &position, nullptr)) return true;
        rows.push_back(row);
        positions.push_back(position);
    }
}

// Notes the key and not the position, because the sort moves the row: a selected row that goes
// from position 2 to 7 is still found by its key. Without a selection the table is only sorted.
bool diaTableSortKeepSelection(const char* table, diaCompareRows_t compare) {
    if (!table || !compare) return false;
    int selected = 0;
    firstSelected(table, selected);
    if (kit_dad_tablesort(table, compare) != FNK_ERROR_OK) return false;
    if (selected) kit_dad_tableshowrow(table, selected, FNK_BY_KEY);
    return true;
}

bool diaListGetSelectedItems(const char* list, std::vector<int>& items) {
    items.clear();
    return list && dad_listgetselecteditems(list, &items) == FNK_ERROR_OK;
}

// An unreadable list and an empty selection both give an empty vector; use diaListGetSelectedItems
// where the difference matters.
std::vector<int> diaListGetSelectedItemVector(const char* list) {
    std::vector<int> items;
    diaListGetSelectedItems(list, items);
    return items;
}

bool diaListSelectItems(const char* list, int count, const int* items) {
    return list && items && kit_dad_listselectitems(list, items, count) == FNK_ERROR_OK;
}

bool diaListDeselectItems(const char* list, int count, const int* items) {
    return list && items && kit_dad_listdeselectitems(list, items, count) == FNK_ERROR_OK;
}

// --- The control

diaCommonTableControl_ci::diaCommonTableControl_ci(const DString_c& name, int parentObject)
    : m_Name(name), m_TableObject(kit_dao_findobject(parentObject, "table", name, 2)) {
    // Goes by m_Name, so it doesn't depend on m_TableObject having been found. Rows that are to be
    // seen must be inserted after construction.
    Clear();
}

// The assignment inside the condition is intended: *count is written even when it is 0, and
// *firstRow is then 0 as well.
bool diaCommonTableControl_ci::GetSelectedRows(int* firstRow, int* count, void* data) const {
    return firstRow && count && (*count = firstSelected(m_Name, *firstRow, data)) > 0;
}

bool diaCommonTableControl_ci::GetCurrentRow(int* position) const {
    if (!position) return false;
    // -1 means that no cell is being formatted at the moment, and the row with the focus is asked
    // for next.
    if (dao_getattributes(m_TableObject, {{"CURRENTFORMATROW", position}}) == FNK_ERROR_OK && *position != -1) return true;
    *position = 0;
    return dao_getattributes(m_TableObject, {{"CURRENTROW", position}}) == FNK_ERROR_OK;
}

// Searches from the dialog by name, whereas FindColumn searches below m_TableObject and needs no
// dialog.
int diaCommonTableControl_ci::GetColumnObject(const char* dialog, const char* column) const {
    return diaFindTableColumn(dialog, m_Name, column);
}

int diaCommonTableControl_ci::FindColumn(const char* column) const {
    return m_TableObject && column ? kit_dao_findobject(m_TableObject, "column", column, 3) : 0;
}

bool diaCommonTableControl_ci::SetColumnLabel(const char* column, const char* label) {
    return setAttribute(FindColumn(column), "LABEL", label);
}

bool diaCommonTableControl_ci::SetColumnEditable(const char* column, bool editable) {
    return setAttribute(FindColumn(column), "EDITABLE", editable ? "TRUE" : "FALSE");
}

bool diaCommonTableControl_ci::SetEditable(bool editable) { return setAttribute(m_TableObject, "EDITABLE", editable ? "TRUE" : "FALSE"); }

// The flush comes only after the kit has taken the menu, and its result is part of the answer.
bool diaCommonTableControl_ci::SetPopupMenu(const char* menu) { return setAttribute(m_TableObject, "POPUPMENU", menu) && diaFlush(); }

bool diaCommonTableControl_ci::SaveRegistryValue(const char* name, const char* text) const {
    return diaSetRegistryString(registrySection, m_Name, name, text);
}

// An empty stored text counts as none, so saving "" has the effect of going back to the caller's
// preset text.
bool diaCommonTableControl_ci::LoadRegistryValue(const char* name, DString_c& text) const {
    const std::string stored = diaGetRegistryText(registrySection, m_Name, name);
    if (!stored.empty()) text = stored;
    return !stored.empty();
}

// Answers 0 without creating anything if the option has no name, the column isn't found, or it
// already has an option of that name. Callers therefore can't tell a duplicate from a failure.
int diaCommonTableControl_ci::CreateColumnOption(const char* option, const char* dialog, const char* column, int position) {
    const int parent = option ? GetColumnObject(dialog, column) : 0;
    return parent && !FindColumnOption(option, dialog, column) ? dao_createobject(parent, "optionbutton", option, position, {}) : 0;
}

bool diaCommonTableControl_ci::AddColumnOptionInt(const char* label, int value, const char* option, const char* bitmap, const char* dialog,
                                                  const char* column, int position) {
    const int created = CreateColumnOption(option, dialog, column, position);
    // If the attributes are refused, the answer is false but the created option stays in the
    // column.
    return created > 0 && kit_dao_setattributes(created, {{"VALUEINT", value}, {"LABEL", label}, {"BITMAP", bitmap}}) == FNK_ERROR_OK;
}

// One text serves as the option's name, label and value, so two options of a column can't share a
// text.
bool diaCommonTableControl_ci::AddColumnOptionString(const char* text, const char* dialog, const char* column, int position) {
    const int created = CreateColumnOption(text, dialog, column, position);
    return created > 0 && kit_dao_setattributes(created, {{"LABEL", text}, {"VALUESTRING", text}}) == FNK_ERROR_OK;
}

int diaCommonTableControl_ci::FindColumnOption(const char* option, const char* dialog, const char* column) const {
    const int parent = GetColumnObject(dialog, column);
    return parent ? kit_dao_findobject(parent, "optionbutton", option, 3) : 0;
}

int diaCommonTableControl_ci::GetColumnOptionName(const char* dialog, const char* column, DString_c& name) const {
    const int first = FindColumnOption(nullptr, dialog, column);
    diaGetObjectName(name, first);
    return first;
}
