/*
 * Fills, reads and reorders the tables of the NC dialogs. The table controls hold the rows; the
 * methods work on copies and write changes back. Positions in a table count from 1 and indexes in
 * a vector from 0, hence the ones added and taken off. Sizes of holes are moved by exchanging row
 * numbers, lines of the header by filling the table again in the new order.
 */
#include "fabrication/dialogs/nc_tables.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "fabrication/nc/nc_settings.h"
#include "fundora/text.h"

// ---- Entries

bool diaNCSettingsNameTableControl_ci::ApplyRows(const ncSettingsRows_t& rows) {
    // Rows are matched by name. A name that the table lacks is skipped, and an entry that isn't
    // among the given rows keeps its marks.
    ncSettingsRows_t shown = GetRows();
    for (const Row_t& row : rows) {
        const auto own = std::ranges::find(shown, std::string_view(row.settings_name), &Row_t::settings_name);
        if (own == shown.end()) continue;
        own->create = row.create;
        own->pop_marks = row.pop_marks;
        own->scribing = row.scribing;
        // Worked out here because the stored text doesn't carry it; UpdateMarkedRow depends on it
        // to notice that one of two marks was switched off.
        own->both_marks = row.pop_marks == 1 && row.scribing == 1;
        SetRow(0, int(own - shown.begin()) + 1, &*own);
    }
    return true;
}

std::string diaNCSettingsNameTableControl_ci::NewSettingsName() const {
    const std::string prefix = "NC file settings";
    const ncSettingsRows_t rows = GetRows();
    // Takes the lowest free number: with 1 and 3 in use it gives 2. The search ends because each
    // row can block one number at most.
    for (int number = 1;; ++number) {
        const bool isTaken = std::ranges::any_of(rows, [&](const Row_t& row) {
            // atoi skips the blank after the prefix and stops at the first character that is no
            // digit, so "NC file settings 2 old" blocks 2 as well. A name without a number reads
            // as 0, which is never tried.
            return std::string_view(row.settings_name).starts_with(prefix) && std::atoi(row.settings_name + prefix.size()) == number;
        });
        if (!isTaken) return prefix + " " + std::to_string(number);
    }
}

std::string diaNCSettingsNameTableControl_ci::GetSelectedName() const {
    Row_t row;
    int key = 0, count = 0;
    return GetSelectedRows(&key, &count, &row) ? row.settings_name : "";
}

ncSettingsRows_t diaNCSettingsNameTableControl_ci::CheckedRows() const {
    ncSettingsRows_t rows = GetRows();
    std::erase_if(rows, [](const Row_t& row) { return row.create != 1; });
    return rows;
}
bool diaNCSettingsNameTableControl_ci::AnyPopMarks() const { return std::ranges::any_of(GetRows(), &Row_t::pop_marks); }
bool diaNCSettingsNameTableControl_ci::AnyScribing() const { return std::ranges::any_of(GetRows(), &Row_t::scribing); }

bool diaNCSettingsNameTableControl_ci::AddName(const std::string& name) {
    Row_t row;
    // The name goes into the row first, so that the search compares it in the form in which the
    // table would hold it.
    tools::CopyUtf8(row.settings_name, name);
    const ncSettingsRows_t rows = GetRows();
    if (name.empty() || std::ranges::find(rows, std::string_view(row.settings_name), &Row_t::settings_name) != rows.end()) return false;
    return InsertRow(0, 0, &row);
}

// Called after a cell has changed. With both marks on, create and both_marks are set. With one
// mark on and both_marks still set, the other has just been switched off, so only that memory is
// cleared and create stays as it is. Otherwise a single mark switches create on. A row without
// marks is left alone and gives false.
bool diaNCSettingsNameTableControl_ci::UpdateMarkedRow() {
    Row_t row;
    int position = 0;
    if (!GetCurrentRow(&position) || !diaTableGetRowAt(m_Name, position, &row) || (row.pop_marks != 1 && row.scribing != 1)) return false;
    if (row.pop_marks == 1 && row.scribing == 1)
        row.create = row.both_marks = 1;
    else if (row.both_marks)
        row.both_marks = 0;
    else
        row.create = 1;
    return SetRow(0, position, &row);
}

// ---- Sizes of holes

bool diaSizeOfHolesTableControl_ci::Insert(dia_nc_hole_size_t size) {
    size.row = nextRow;
    // The number moves on only when the row went in; as it starts at 1, the result is then true.
    return InsertRow(size.row, 0, &size) && ++nextRow;
}

diaSizeOfHolesTableControl_ci::Sizes_t diaSizeOfHolesTableControl_ci::GetSizes() const {
    Sizes_t sizes;
    for (const dia_nc_hole_size_t& row : NcTableRows<dia_nc_hole_size_t>(m_Name)) sizes.emplace_back(row.diameter, row.thickness);
    return sizes;
}
void diaSizeOfHolesTableControl_ci::SetSizes(const Sizes_t& sizes) {
    // nextRow isn't set back, so the new rows carry on from the last number; they still ascend in
    // the order of the list.
    Clear();
    for (const auto& [diameter, thickness] : sizes) Insert({0, diameter, thickness});
}

// Two neighbours exchange row numbers and are written under them. Moving row 1 (10 mm) down past
// row 2 (20 mm) puts 20 mm under 1 and 10 mm under 2, and then selects 2, the row that was moved.
// The upper end is caught by the position below 1, the lower one by the failed read.
bool diaSizeOfHolesTableControl_ci::MoveSelected(int step) {
    std::vector<int> keys, positions;
    dia_nc_hole_size_t row, other;
    if (!diaTableGetSelection(m_Name, keys, positions) || keys.empty() || !diaTableGetRowAt(m_Name, positions[0], &row) ||
        positions[0] + step < 1 || !diaTableGetRowAt(m_Name, positions[0] + step, &other))
        return false;
    std::swap(row.row, other.row);
    SetRowAllColumns(row.row, &row);
    SetRowAllColumns(other.row, &other);
    DeselectAll();
    return SelectRow(row.row, true);
}

// ---- Lines of the header

void diaNcHeaderSettingsTableControl_ci::Fill(std::span<const int> codes) {
    Clear();
    for (const int code : codes) {
        const auto line = std::ranges::find(ncHeaderLines, code, &ncHeaderLine_t::code);
        // A code without a known line is dropped, so the table can end up with fewer rows than
        // codes given.
        if (line == ncHeaderLines.end()) continue;
        dia_nc_header_settings_table_t row;
        tools::CopyUtf8(row.label, diaGetLabelText(line->label));
        tools::CopyUtf8(row.key, line->key);
        row.code = code;
        InsertRow(0, 0, &row);
    }
}

std::vector<int> diaNcHeaderSettingsTableControl_ci::GetCodes() const {
    std::vector<int> codes;
    for (const auto& row : NcTableRows<dia_nc_header_settings_table_t>(m_Name)) codes.push_back(row.code);
    return codes;
}

bool diaNcHeaderSettingsTableControl_ci::MoveSelected(int step) {
    std::vector<int> keys, positions, codes = GetCodes();
    if (!diaTableGetSelection(m_Name, keys, positions) || keys.empty()) return false;
    // For the third line and a step of -1, from is 2 and to is 1, and position 2 is selected at
    // the end.
    const int from = positions[0] - 1, to = from + step;
    if (to < 0 || to >= int(codes.size())) return false;
    std::swap(codes[size_t(from)], codes[size_t(to)]);
    // Filling clears the table, which is why the moved line has to be selected again afterwards.
    Fill(codes);
    return diaTableSelectRow(m_Name, 0, to + 1, 0, true);
}

DA_RECORD(dia_nc_file_settings_table_t);
DA_RECORD(dia_nc_hole_size_t);
DA_RECORD(dia_nc_header_settings_table_t);
DA_RECORD(dia_pop_mark_settings_table_t);
DA_RECORD(dia_hardstamp_content_t);
