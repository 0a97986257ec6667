/*
 * Reads families of standard sizes from a text file and keeps the dimensions of a profile on those
 * sizes. diaLoadStandardValueSets fills a list shared by the tables, and it must have run before
 * ShowStandardValues can find a family there. The table then works on its own copy of the set, in
 * which the chosen value of a column limits what the columns after it may offer. Control therefore
 * runs from the top row down: an edit is recorded as the chosen value, and that row and those
 * below move to the nearest size still possible.
 */
#include "catalogs/profiles/standard_values.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

#include "base/attributes/attribute_files.h"
#include "base/kit/fenestra_interface.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/text_field_formatters.h"

namespace {

using Set_t = diaStandardValueSet_t;

constexpr int length = 10;

// Inch values are converted while the file is read, so both length units share one tolerance.
// Other units need a finer one.
double toleranceOf(const Set_t::Column_s& column) { return column.unit == "mm" || column.unit == "in" ? 1.0 : 0.01; }

std::vector<Set_t>& standardSets() {
    static std::vector<Set_t> sets;
    return sets;
}

}  // namespace

// --- Sets

Set_t::Column_s* Set_t::Find(const std::string& symbol) {
    // The result points into columns and is no longer valid once columns are added or removed.
    const auto found = std::ranges::find(columns, symbol, &Column_s::symbol);
    return found == columns.end() ? nullptr : &*found;
}

std::vector<double> Set_t::GetValues(const std::string& symbol, bool constrained) const {
    const Column_s* const column = Find(symbol);
    if (!column) return {};
    // A size fits if each column before this one has, at the same index, a value close to its
    // chosen one. With heights 100, 100, 200 and widths 50, 100, 100, a chosen height of 100
    // offers widths 50 and 100, and 200 offers only 100. The first column has none before it, so
    // all its sizes fit.
    const auto fits = [&](size_t size) {
        return std::all_of(columns.data(), column, [&](const Column_s& before) {
            return size < before.values.size() && std::abs(before.values[size] - before.chosen) <= toleranceOf(before);
        });
    };
    std::vector<double> found;
    for (size_t i = 0; i < column->values.size(); ++i) {
        const double value = column->values[i];
        // Of values closer together than the tolerance only the first is kept: 100 and 100.5 in
        // millimetres give one entry, 100.
        const auto isNear = [&](double known) { return std::abs(known - value) < toleranceOf(*column); };
        if ((!constrained || fits(i)) && std::ranges::none_of(found, isNear)) found.push_back(value);
    }
    return found;
}

void Set_t::KeepSquares() {
    const Column_s *const height = Find("h"), *const width = Find("b");
    if (!height || !width) return;
    // Copies are needed because the loop also erases from the height and width columns while it
    // still compares them.
    const std::vector<double> heights = height->values, widths = width->values;
    for (Column_s& column : columns) {
        size_t size = 0;
        std::erase_if(column.values, [&](double) {
            // The values are visited in order, so the counter is their index, and all columns lose
            // the same sizes. Heights 100, 200, 200 and widths 100, 100, 200 leave the first and
            // third size.
            const size_t at = size++;
            return at >= heights.size() || at >= widths.size() || heights[at] != widths[at];
        });
    }
}

// A block for each family: its name, the symbols of its columns, their units, and a line for each size.
std::vector<Set_t> diaReadStandardValueSets(std::istream& stream) {
    std::vector<Set_t> sets;
    // Tells what the next line is expected to hold. The lines "X", "h b", "mm mm" and "100 50"
    // give a family X with one size, and further lines of numbers add more. A line of text after
    // them opens the next family.
    enum { Name, Symbols, Units, Sizes } next = Name;
    for (std::string line; std::getline(stream, line);) {
        std::ranges::replace(line, ',', ' ');
        std::istringstream words(line);
        size_t column = 0;
        // The state is fixed for the whole line. The first symbol already sets next to Units, yet
        // the other words on its line must still be taken as symbols.
        const auto before = next;
        for (std::string word; words >> word;) {
            if (const bool isValue = tool_isdigit(word[0]); isValue && before != Name) {
                // A number beyond the last column, or for a column without a unit, is dropped. The
                // column does not advance, so the numbers after it on the line are dropped too.
                if (sets.empty() || column >= sets.back().columns.size() || sets.back().columns[column].unit.empty()) continue;
                Set_t::Column_s& to = sets.back().columns[column];
                const double value = to.unit == "in" ? untParseUnitValue(length, word) : tool_atof(word.c_str());
                if (std::abs(value) > 0.0001) {
                    to.values.push_back(value);
                    ++column;
                }
                next = Sizes;
            } else if (isValue) {
                continue;
            } else if (before == Name || before == Sizes) {
                sets.push_back({word, {}});
                next = Symbols;
                // The rest of a name line is ignored.
                break;
            } else if (before == Symbols) {
                sets.back().columns.push_back({word, {}, {}});
                next = Units;
            } else if (column < sets.back().columns.size()) {
                sets.back().columns[column++].unit = word;
            }
        }
    }
    return sets;
}

bool diaLoadStandardValueSets() {
    // Cleared first, so a missing file leaves no sets from an earlier load.
    standardSets().clear();
    std::ifstream file(FindAttributeFileInFolders("industry_standard_profiles.inp"));
    if (file) standardSets() = diaReadStandardValueSets(file);
    return !standardSets().empty();
}

// --- The table

bool diaStandardProfileTableControl_ci::ShowStandardValues(const std::string& family, std::span<const pdbProfileParameter_t> properties) {
    const auto found = std::ranges::find(standardSets(), family, &Set_t::name);
    set = found == standardSets().end() ? Set_t() : *found;
    // A profile without a width is described by its height alone, so only square sizes suit it.
    // This must come before the erasing below, which drops the width column that the comparison
    // needs.
    if (std::ranges::find(properties, "b", &pdbProfileParameter_t::symbol) == properties.end()) set.KeepSquares();
    std::vector<pdbProfileParameter_t> standard;
    // Besides choosing the columns to drop, this collects the rows and chosen values of those
    // kept, so rows and columns end up in the same order.
    std::erase_if(set.columns, [&](Set_t::Column_s& column) {
        const auto property = std::ranges::find(properties, column.symbol, &pdbProfileParameter_t::symbol);
        if (column.values.empty() || property == properties.end()) return true;
        standard.push_back(*property);
        column.chosen = property->value;
        return false;
    });
    return Fill(standard);
}

bool diaStandardProfileTableControl_ci::FillValueMenu(const DString_c& dialog) {
    int key = 0, count = 0;
    const diaProfilePropertyRow_t* const row = GetSelectedRows(&key, &count) ? RowAt(key) : nullptr;
    const int menu = row ? GetColumnObject(dialog, "colGeometryValue_1") : 0;
    if (!menu) return false;
    while (const int option = kit_dao_findobject(menu, "optionbutton", nullptr, 0)) kit_dao_deleteobject(option);
    const std::vector<double> values = set.GetValues(row->property.symbol, true);
    for (const double value : values) {
        // Each option carries two texts: the label is formatted for the user, and VALUESTRING
        // holds the plain number.
        const std::string stored = tool_ftoa_trimmed(0, 12, value);
        const auto* const shown =
            static_cast<const char*>(diaTextFieldFormatter_c(stored.c_str(), row->property.kind).Format(diaProfileCellRequest_t::Show));
        dao_createobject(menu, "optionbutton", row->property.symbol.c_str(), 0,
                         {{"LABEL", shown ? shown : ""}, {"VALUESTRING", stored.c_str()}});
    }
    return !values.empty();
}

bool diaStandardProfileTableControl_ci::EditValue() {
    int position = 0;
    dia_profile_table_t cells;
    diaProfilePropertyRow_t* const row = GetCurrentRow(&position) ? RowAt(position) : nullptr;
    if (!row || !GetRowColumn(FNK_ALL, position, &cells)) return false;
    row->property.value = tool_atof(cells.value);
    if (Set_t::Column_s* const column = set.Find(row->property.symbol)) column->chosen = row->property.value;
    // Starts at the edited row itself, so a typed value that is no standard one is replaced as
    // well: with heights 100 and 200, 195 becomes 200.
    SnapValues(position);
    return true;
}

bool diaStandardProfileTableControl_ci::SnapValues(int first) {
    bool hasChanged = false;
    // The order from top to bottom is essential: each value chosen here narrows the list for the
    // next row.
    for (diaProfilePropertyRow_t* row; (row = RowAt(first)); ++first) {
        const std::vector<double> values = set.GetValues(row->property.symbol, true);
        Set_t::Column_s* const column = set.Find(row->property.symbol);
        // A row without standard values that fit keeps its own value.
        if (values.empty() || !column) continue;
        const double now = row->property.value;
        // On a tie the value that comes first in the set wins: 150 between 100 and 200 becomes 100
        // if 100 is listed first.
        const double nearest = *std::ranges::min_element(values, {}, [now](double value) { return std::abs(value - now); });
        // Compared before the next assignment overwrites the chosen value.
        hasChanged |= nearest != column->chosen;
        column->chosen = row->property.value = nearest;
        WriteRow(*row);
    }
    return hasChanged;
}
