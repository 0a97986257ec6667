#pragma once

// The tables of the NC dialogs. Their dialog must be the kit's current one.

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "dialogs/controls/table_control.h"
#include "fabrication/dialogs/nc_settings_names.h"

template <class Row_t>
std::vector<Row_t> NcTableRows(const DString_c& table) {
    std::vector<Row_t> rows;
    for (Row_t row; diaTableGetRowAt(table, int(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

class diaNCSettingsNameTableControl_ci : public diaCommonTableControl_ci {  // the entries, and what to do with them
public:
    using Row_t = dia_nc_file_settings_table_t;
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    ncSettingsRows_t GetRows() const { return NcTableRows<Row_t>(m_Name); }
    bool ApplyRows(const ncSettingsRows_t&);  // the marks of entries that the table has
    std::string NewSettingsName() const;      // "NC file settings 1", or the next free number
    std::string GetSelectedName() const;      // empty: none
    std::vector<Row_t> CheckedRows() const;   // for which files are to be made
    bool AnyPopMarks() const;
    bool AnyScribing() const;
    bool AddName(const std::string&);  // false: there already
    bool UpdateMarkedRow();            // marks need files: for the cell that the user has changed
};

struct dia_nc_hole_size_t {
    int32_t row = 0;
    double diameter = 10, thickness = 10;  // holes up to this size can be drilled through plates up to this one
};

class diaSizeOfHolesTableControl_ci : public diaCommonTableControl_ci {
public:
    using Sizes_t = std::vector<std::pair<double, double>>;
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    bool AddRow() { return Insert({}); }
    Sizes_t GetSizes() const;
    void SetSizes(const Sizes_t&);
    bool MoveSelected(int step);  // -1 up, 1 down

private:
    bool Insert(dia_nc_hole_size_t);
    int nextRow = 1;
};

struct dia_pop_mark_settings_table_t {  // a rule; ncPopMarkRule_t tells more
    int32_t row = 0;
    char column_main_part_profile_type[3] = "*", column_main_part_name[80] = "*";
    char column_sec_part_profile_type[3] = "*", column_sec_part_name[80] = "*";
    int32_t column_pop_mark_location = 1, column_move_to_flange = 0;
    double column_edge_distance = 30;
    int32_t column_secondary_pop_marks = 0;
};

template <class Row_t>
class ncRulesTable_c : public diaCommonTableControl_ci {  // rows in the order in which they were added
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    std::vector<Row_t> GetRows() const { return NcTableRows<Row_t>(m_Name); }
    bool AddRow(Row_t row) {
        row.row = nextRow;
        return InsertRow(row.row, 0, &row) && ++nextRow;
    }

    bool MoveSelected(int step) {  // -1 up, 1 down
        std::vector<int> keys, positions;
        Row_t row, other;
        if (!diaTableGetSelection(m_Name, keys, positions) || keys.empty() || !diaTableGetRowAt(m_Name, positions[0], &row) ||
            positions[0] + step < 1 || !diaTableGetRowAt(m_Name, positions[0] + step, &other))
            return false;
        std::swap(row.row, other.row);
        SetRowAllColumns(row.row, &row);
        SetRowAllColumns(other.row, &other);
        DeselectAll();
        return SelectRow(row.row, true);
    }

private:
    int nextRow = 1;
};

struct dia_hardstamp_content_t {
    int32_t row = 0, kind = 11;  // ncStampElement_e
    char value[256] = "";        // a text, the name of an attribute, a symbol
    char shown[256] = "";        // "<< Part position >>"
};
dia_hardstamp_content_t NcStampRow(int kind, const std::string& value, int row = 0);
std::vector<dia_hardstamp_content_t> NcStampElements();  // all that there are to choose from
const char* NcStampDialog(int kind);                     // that asks for its value; null: it needs none

struct dia_nc_header_settings_table_t {
    char label[256] = "";
    int32_t code = 0;
    char key[80] = "";
};

class diaNcHeaderSettingsTableControl_ci : public diaCommonTableControl_ci {
public:
    using diaCommonTableControl_ci::diaCommonTableControl_ci;

    void Fill(std::span<const int> codes);  // others than 1 to 24 are left out
    std::vector<int> GetCodes() const;
    bool MoveSelected(int step);
};
