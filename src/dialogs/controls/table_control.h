#pragma once

// Tables and lists of the current dialog. A row has a key, which its owner chooses and which stays with it, and a position from 1.
// "row" is the key. Where a selector follows, FNK_BY_KEY means that key, a number from 1 the position instead, and (FNK_ALL, FNK_ALL_ROWS)
// all rows. Rows are read and written whole, as the record that the table's STRUCT names.

#include <cstddef>
#include <vector>

#include "base/tools/dstring.h"
#include "fenestra/lists.h"

using diaCompareRows_t = int (*)(const void* a, const void* b, int positionA, int positionB);

bool diaTableDeleteRows(const char* table, int row, int selector, int flags);
bool diaTableDeleteAllRows(const char* table);
bool diaTableDeleteRow(const char* table, int row);
bool diaTableDeleteSelectedRows(const char* table);
bool diaTableInsertRow(const char* table, int row, int position, const void* data);  // row 0: the next free key; position 0: at the end
bool diaTableInsertRowAt(const char* table, int row, const void* data);              // at the end
int diaTableInsertRows(const char* table, int count, const int* rows, size_t stride, const void* data);  // null: 1, 2 …; how many went in
bool diaTableGetRow(const char* table, int row, int selector, void* data);
bool diaTableGetRowSelector(const char* table, int row, void* data);  // by its key
bool diaTableGetRowAt(const char* table, int position, void* data);   // false behind the last
bool diaTableSetRow(const char* table, int row, int selector, const void* data);
bool diaTableSelectRow(const char* table, int row, int selector, int column, bool select);  // and scrolls to it

// Reads the *position-th selected row, and tells its key and position. How many are selected; 0 also behind the last.
int diaTableGetSelectedRows(const char* table, int* row, int* position, void* data);
bool diaTableGetSelection(const char* table, std::vector<int>& rows, std::vector<int>& positions);
bool diaTableSortKeepSelection(const char* table, diaCompareRows_t);  // the first selected row stays in sight

bool diaListGetSelectedItems(const char* list, std::vector<int>& items);
std::vector<int> diaListGetSelectedItemVector(const char* list);
bool diaListSelectItems(const char* list, int count, const int* items);
bool diaListDeselectItems(const char* list, int count, const int* items);

class diaCommonTableControl_ci {
public:
    diaCommonTableControl_ci(const DString_c& name, int parentObject);  // the dialog's frame or dialog object; empties the table
    virtual ~diaCommonTableControl_ci() = default;

    bool Clear() { return diaTableDeleteAllRows(m_Name); }
    bool DeleteRows(int row, int selector, int flags = 0) { return diaTableDeleteRows(m_Name, row, selector, flags); }
    bool DeleteSelectedRows() { return diaTableDeleteSelectedRows(m_Name); }
    bool InsertRow(int row, int position, const void* data) { return diaTableInsertRow(m_Name, row, position, data); }
    bool GetRow(int row, void* data) const { return GetRowColumn(row, FNK_BY_KEY, data); }
    bool GetRowColumn(int row, int selector, void* data) const { return row && diaTableGetRow(m_Name, row, selector, data); }
    bool SetRow(int row, int selector, const void* data) { return diaTableSetRow(m_Name, row, selector, data); }
    bool SetRowAllColumns(int row, const void* data) { return SetRow(row, FNK_BY_KEY, data); }
    bool Sort(diaCompareRows_t compare) { return diaTableSortKeepSelection(m_Name, compare); }

    bool SelectRow(int row, bool select) { return diaTableSelectRow(m_Name, row, FNK_BY_KEY, 0, select); }
    bool DeselectAll() { return diaTableSelectRow(m_Name, FNK_ALL, FNK_ALL_ROWS, 0, false); }
    bool GetSelectedRows(int* firstRow, int* count, void* data = nullptr) const;  // false when none is
    bool GetCurrentRow(int* position) const;                                      // for which a cell's callback runs, else with the focus

    int GetColumnObject(const char* dialog, const char* column) const;
    bool SetColumnLabel(const char* column, const char* label);
    bool SetColumnEditable(const char* column, bool editable);
    bool SetEditable(bool editable);
    bool SetPopupMenu(const char* menu);
    void SetModified(bool modified) { m_Modified = modified; }  // the owner's note of unsaved edits
    bool IsModified() const { return m_Modified; }

    bool SaveRegistryValue(const char* name, const char* text) const;  // such as "_SortColumn"
    bool LoadRegistryValue(const char* name, DString_c& text) const;   // false leaves the text

    // The choices of an option column; a name goes in once. position: 0 at the end, or the choice to stand before.
    bool AddColumnOptionInt(const char* label, int value, const char* option, const char* bitmap, const char* dialog, const char* column,
                            int position);
    bool AddColumnOptionString(const char* text, const char* dialog, const char* column, int position);
    int FindColumnOption(const char* option, const char* dialog, const char* column) const;  // null: the first
    int GetColumnOptionName(const char* dialog, const char* column, DString_c& name) const;  // of the first, and its object

protected:
    DString_c m_Name;
    int m_TableObject;
    bool m_Modified = false;

private:
    int FindColumn(const char* column) const;
    int CreateColumnOption(const char* option, const char* dialog, const char* column, int position);
};
