/*
 * The control keeps a profile's properties in rows and mirrors the visible ones in the kit's
 * table. Fill replaces the rows, and ShowRows then numbers and inserts those that are not hidden;
 * that number is how a cell request finds its row again. Typed text goes through FormatValue,
 * which changes the stored property only in Take mode. Values stay in the catalog's units in the
 * rows, and formatting happens on request.
 */
#include "catalogs/profiles/property_table.h"

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"

DA_RECORD(dia_profile_table_t);

namespace {

using Row_t = diaProfilePropertyRow_t;

constexpr int steelArea = 21;  // as of bars: in mm², where surfaces are in m²

// Both the unit label and the formatter take the quantity from here, so the number and the unit
// beside it agree. The area is picked by its name, whatever its kind says.
int quantityOf(const Row_t& row) { return row.property.name == "CROSS_SECTION_AREA" ? steelArea : row.property.kind; }

dia_profile_table_t cellsOf(const Row_t& row) {
    dia_profile_table_t cells{};
    tools::CopyUtf8(cells.name, row.label);
    tools::CopyUtf8(cells.symbol, row.property.symbol);
    tools::CopyUtf8(cells.value, row.ValueText());
    tools::CopyUtf8(cells.unit, row.UnitText());
    return cells;
}

void takeValue(pdbProfileParameter_t& property, const std::string& text) {
    switch (property.kind) {
        case pdbFlag:
            // Other text leaves the flag as it was.
            if (text == "albl_Yes" || text == "albl_No") property.value = text == "albl_Yes";
            break;
        case pdbInteger: property.value = tool_atoi(text.c_str()); break;
        case pdbText: property.text = text; break;
        default: property.value = tool_atof(text.c_str());
    }
}

}  // namespace

// The counterpart of takeValue: what it writes for a kind, takeValue can read back. A flag gives a
// label key, not the translated word.
std::string Row_t::ValueText() const {
    switch (property.kind) {
        case pdbFlag: return property.AsFlag() ? "albl_Yes" : "albl_No";
        case pdbInteger: return std::to_string(property.AsInt());
        case pdbText: return property.text;
        default: return tool_ftoa_trimmed(0, 12, property.value);
    }
}

// The test looks at the property's own kind, before quantityOf may replace it. Kinds of zero or
// less have no unit.
std::string Row_t::UnitText() const { return property.kind > 0 ? untGetUnitLabel(quantityOf(*this)) : ""; }

// --- Rows

bool diaProfileTableControl_ci::Fill(std::span<const pdbProfileParameter_t> properties) {
    // Pointers from CurrentRow, RowAt and RowOf point into rows and are no longer valid after
    // this.
    rows.clear();
    // A property without a label is shown under its name. New rows start visible, so an earlier
    // hiding is forgotten.
    for (const pdbProfileParameter_t& property : properties)
        rows.push_back({property, property.label.empty() ? property.name : diaGetLabelText(property.label.c_str())});
    return ShowRows();
}

// Meant for a visible row, since it is addressed by its position and a hidden one has 0.
bool diaProfileTableControl_ci::WriteRow(const Row_t& row) {
    const dia_profile_table_t cells = cellsOf(row);
    return SetRow(0, row.position, &cells);
}

bool diaProfileTableControl_ci::ShowRows() {
    if (!Clear()) return false;
    int position = 0;
    for (Row_t& row : rows) {
        // Hidden rows take no number: of three rows with the second hidden, the positions are 1, 0
        // and 2.
        row.position = row.hidden ? 0 : ++position;
        const dia_profile_table_t cells = cellsOf(row);
        if (!row.hidden && !InsertRow(position, position, &cells)) return false;
    }
    return true;
}

bool diaProfileTableControl_ci::ShowAllRows() {
    for (Row_t& row : rows) row.hidden = false;
    return ShowRows();
}

// Matches by symbol and only adds to what is hidden; ShowAllRows brings rows back. The other
// table's rows count even when they are hidden there.
bool diaProfileTableControl_ci::HideRowsOf(const diaProfileTableControl_ci& other) {
    for (const Row_t& theirs : other.rows)
        if (Row_t* const row = RowOf(theirs.property.symbol)) row->hidden = true;
    return ShowRows();
}

// Also true for a table without rows.
bool diaProfileTableControl_ci::AreAllHidden() const { return std::ranges::all_of(rows, &Row_t::hidden); }

// Hidden rows are included, so hiding does not lose a property.
std::vector<pdbProfileParameter_t> diaProfileTableControl_ci::Properties() const {
    std::vector<pdbProfileParameter_t> properties;
    for (const Row_t& row : rows) properties.push_back(row.property);
    return properties;
}

Row_t* diaProfileTableControl_ci::CurrentRow() {
    int position = 0;
    return GetCurrentRow(&position) ? RowAt(position) : nullptr;
}

Row_t* diaProfileTableControl_ci::RowAt(int position) {
    const auto found = std::ranges::find(rows, position, &Row_t::position);
    // Position 0 has to be refused, because the search would find the first hidden row.
    return position && found != rows.end() ? &*found : nullptr;
}

// With a symbol that occurs twice, the first row is taken.
Row_t* diaProfileTableControl_ci::RowOf(const std::string& symbol) {
    const auto found = std::ranges::find_if(rows, [&](const Row_t& row) { return row.property.symbol == symbol; });
    return found != rows.end() ? &*found : nullptr;
}

// --- Values

bool diaProfileTableControl_ci::UpdateValues(std::span<const pdbProfileValue_t> values) {
    // A symbol without a row is passed over, and hidden rows are updated like the others.
    for (const auto& [symbol, value] : values)
        if (Row_t* const row = RowOf(symbol)) {
            // A whole-number property drops the fraction: 12.9 becomes 12. A text property also
            // gets the number as its text, as that is what its cell shows.
            row->property.value = row->property.kind == pdbInteger ? int(value) : value;
            if (row->property.kind == pdbText) row->property.text = tool_ftoa_trimmed(0, 12, value);
        }
    return ShowRows();
}

bool diaProfileTableControl_ci::RewriteRows() {
    // The values stay the same; the cells are only written again. Hidden rows have no cell to
    // write, and the first failed write ends it.
    return std::ranges::all_of(rows, [&](const Row_t& row) { return row.hidden || WriteRow(row); });
}

bool diaProfileTableControl_ci::FormatValue(diaProfileCellRequest_t& request) {
    Row_t* const row = CurrentRow();
    if (!row) return false;
    // Without a text in the request, the row's own value is formatted.
    const std::string text = request.text ? request.text : row->ValueText();
    const auto* const formatted = static_cast<const char*>(diaTextFieldFormatter_c(text.c_str(), quantityOf(*row)).Format(request.mode));
    // No result for a text that is not empty means it was refused. An empty text may give no
    // result and then counts as empty.
    if (!formatted && !text.empty()) return false;  // the old value stays
    request.result = formatted ? formatted : "";
    if (request.mode == diaProfileCellRequest_t::Take) takeValue(row->property, request.result);
    return true;
}

bool diaProfileTableControl_ci::FormatUnit(diaProfileCellRequest_t& request) {
    const Row_t* const row = CurrentRow();
    if (row) request.result = row->UnitText();
    return row;
}

bool diaProfileTableControl_ci::BuildParametricName(std::string& name, const std::string& prefix, const std::string& nameTemplate) const {
    name = prefix;
    std::string symbol;
    // Appends the value of the symbol collected so far and empties it. Nothing collected is no
    // error, as between "]" and "-".
    const auto addValue = [&] {
        if (symbol.empty()) return true;
        const auto row = std::ranges::find_if(rows, [&](const Row_t& each) { return each.property.symbol == symbol; });
        if (row == rows.end()) return false;
        name += row->ValueText();
        symbol.clear();
        return true;
    };
    // In "[h]-[s]" the "]" after h appends 300, the "-" is copied, and the next "]" appends 10.
    // Brackets only separate, so "h*s" works too, but a symbol cannot contain one of these
    // characters.
    for (const char c : nameTemplate) {
        if (std::string_view("[]-/*").find(c) == std::string_view::npos) {
            symbol += c;
        } else {
            if (!addValue()) return false;
            if (c != '[' && c != ']') name += c;
        }
    }
    // A template may end in a symbol without a bracket, which is still waiting here.
    return addValue();
}
