/*
 * Turns a reference model into a row of text columns and puts such rows in order. ShowTitles comes
 * first: it fetches the attributes that decide which colUA columns are used, and ReadRow, GetKind
 * and Compare index that same list. ReadRow also notes the time of the file by model id, which
 * Compare needs for the date column, so rows are to be read before they are sorted. Column names
 * become integer keys, which lets the order of sorting be kept as three numbers.
 */
#include "dialogs/referencemodels/reference_columns.h"

#include <cstddef>
#include <cstring>
#include <ranges>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/reference_files.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/types.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/attribute_texts.h"
#include "dialogs/object/engine/queries.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

using Row_t = dia_reference_visibility_table_t;
constexpr int attributeColumns = std::extent_v<decltype(Row_t::colUA)>;

std::string attributeColumn(int i) { return "colUA" + std::to_string(i + 1); }

enum Key_e { NoKey, IdKey, NameKey, VisibilityKey, DateKey, FirstAttributeKey };

// The fixed columns give 1 to 4, so the names here have to stay in the order of Key_e. Attribute
// columns follow from 5: "colUA3" has index 2 and gives 7. An unknown name gives 0.
int keyOf(const std::string& column) {
    constexpr const char* names[]{"IdColumn", "NameColumn", "VisibilityColumn", "ModifiedDateColumn"};
    for (int i = 0; i < 4; ++i)
        if (column == names[i]) return i + 1;
    for (int i = 0; i < attributeColumns; ++i)
        if (column == attributeColumn(i)) return FirstAttributeKey + i;
    return NoKey;
}

// Gives -1, 0 or 1 without subtracting the values, which could overflow.
int order(auto a, auto b) { return (a > b) - (a < b); }

}  // namespace

DA_RECORD(dia_reference_visibility_table_t);

const da_field_t* diaReferenceColumnFields() {
    // The field table is filled with pointers into these strings, so they have to live as long as
    // it does.
    static std::array<std::string, attributeColumns> names;
    static const std::vector<da_field_t> fields = [] {
        std::vector<da_field_t> all = {DA_FIELD(Row_t, "IdColumn", IdColumn), DA_FIELD(Row_t, "NameColumn", NameColumn),
                                       DA_FIELD(Row_t, "VisibilityColumn", VisibilityColumn),
                                       DA_FIELD(Row_t, "ModifiedDateColumn", ModifiedDateColumn)};
        constexpr int size = sizeof Row_t::colUA[0];
        // Column i begins i * 64 bytes into colUA, so "colUA3" lies 128 bytes behind its start.
        for (int i = 0; i < attributeColumns; ++i)
            all.push_back({(names[i] = attributeColumn(i)).c_str(), int(offsetof(Row_t, colUA)) + i * size, size});
        // Callers get a bare pointer without a count, so an empty field has to mark the end.
        all.push_back({});
        return all;
    }();
    return fields.data();
}

namespace {

std::string menuText(const std::string& attribute, int value) {
    const auto label = od_get_option_value_label(DB_FOREIGN_OBJECT, attribute, value, false);
    return label ? msgGetTextOrDefault("j_d", *label, *label) : std::to_string(value);
}

}  // namespace

void diaReferenceColumns_c::ShowTitles(diaCommonTableControl_ci& table, const char* dialog) {
    attributes.clear();
    for (const od_attribute_info_s& info : od_describe_dialog_attributes("reference") | std::views::take(attributeColumns)) {
        const bool isText = info.valueType == OD_STRING || info.valueType == OD_STRING_OPTION;
        const bool isMenu = info.valueType == OD_OPTION;
        // A menu gets the kind of text because its cells hold labels; isMenu still tells ReadRow
        // to fetch it as an integer.
        attributes.push_back({info.name, msgGetTextOrDefault("j_d", info.label, info.label.empty() ? info.name : info.label),
                              isText || isMenu ? diaValueText : info.unitCode, isMenu});
    }
    for (int i = 0; i < attributeColumns; ++i) {
        const std::string column = attributeColumn(i);
        const bool isUsed = i < std::ssize(attributes);
        kit_dao_setattributes(table.GetColumnObject(dialog, column.c_str()), "VISIBLE", isUsed ? "TRUE" : "FALSE");
        if (!isUsed) continue;
        const std::string unit(tools::Trimmed(untGetUnitLabel(attributes[i].kind)));
        table.SetColumnLabel(column.c_str(), (attributes[i].label + (unit.empty() ? "" : " [" + unit + "]")).c_str());
    }
}

bool diaReferenceColumns_c::ReadRow(int id, Row_t& row) {
    rmReferenceObjectAggregate_c object;
    if (!object.Select(id)) return false;
    row = {};
    row.IdColumn = id;
    row.VisibilityColumn = object.GetDisplayState();
    tools::CopyUtf8(row.NameColumn, object.GetFileName());
    // Compare takes the time from here, as the row holds it only as text in the user's date
    // format. A time of 0 leaves the date column empty.
    fileTimes[id] = tool_get_file_modification_time(model::FindReferenceFile(object.GetFileName()));
    optOptions_c& options = optOptions_c::Get();
    if (fileTimes[id])
        tools::CopyUtf8(row.ModifiedDateColumn,
                        tools::get_date_time_string(fileTimes[id], options.IsImperialDate(), options.IsImperialTime()));
    // Menus are tested first, since they carry the kind of text too. Kinds up to 0 are read as
    // integers and those that remain as doubles. A number that can't be read leaves an empty cell,
    // not a 0.
    for (size_t i = 0; i < attributes.size(); ++i) {
        int whole = 0;
        double number = 0;
        std::string text;
        if (attributes[i].isMenu)
            text = object.GetProperty(attributes[i].name, whole) ? menuText(attributes[i].name, whole) : "";
        else if (attributes[i].kind == diaValueText)
            object.GetProperty(attributes[i].name, text);
        else if (attributes[i].kind <= 0)
            text = object.GetProperty(attributes[i].name, whole) ? std::to_string(whole) : "";
        else
            text = object.GetProperty(attributes[i].name, number) ? tools::ShortestNumber(number) : "";
        tools::CopyUtf8(row.colUA[i], text);
    }
    return true;
}

int diaReferenceColumns_c::GetKind(const std::string& column) const {
    // For a fixed column the difference is negative and wraps to a huge size_t, so one comparison
    // covers both ends: "NameColumn" gives 2 - 5 and with it kind 0.
    const size_t i = keyOf(column) - FirstAttributeKey;
    return i < attributes.size() ? attributes[i].kind : 0;
}

int diaReferenceColumns_c::Compare(const Row_t& a, const Row_t& b, int key) {
    switch (key) {
        case NoKey: return 0;
        case IdKey: return order(a.IdColumn, b.IdColumn);
        case NameKey: return std::strcmp(a.NameColumn, b.NameColumn);
        case VisibilityKey: return order(a.VisibilityColumn, b.VisibilityColumn);
        case DateKey: return order(fileTimes[a.IdColumn], fileTimes[b.IdColumn]);
    }
    const size_t i = key - FirstAttributeKey;
    // A key beyond the attributes is treated like yes/no, whose rows count as equal, so the next
    // key decides.
    const int kind = i < attributes.size() ? attributes[i].kind : diaValueYesNo;
    if (kind == diaValueYesNo) return 0;
    if (kind == diaValueText) return tool_strcmp_natural(a.colUA[i], b.colUA[i]);
    // Cells hold text, and as text "10" would come before "9".
    return order(DString_c(a.colUA[i]).ToDouble(), DString_c(b.colUA[i]).ToDouble());
}

bool diaReferenceColumns_c::Sort(const char* table) {
    static diaReferenceColumns_c* sorted;  // the kit's comparison takes nothing but rows
    sorted = this;
    return diaTableSortKeepSelection(table, [](const void* a, const void* b, int, int) {
        if (!a || !b) return bool(a) - bool(b);
        // The first key that tells the rows apart decides, and isDescending turns its result
        // whichever key that was. Unused keys are 0 and compare as equal.
        for (const int key : sorted->keys)
            if (const int result = sorted->Compare(*static_cast<const Row_t*>(a), *static_cast<const Row_t*>(b), key))
                return sorted->isDescending ? -result : result;
        return 0;
    });
}

void diaReferenceColumns_c::SortBy(int columnObject, const char* table) {
    DString_c column;
    const int key = diaGetObjectName(column, columnObject) ? keyOf(column.String()) : NoKey;
    if (key == NoKey) return;
    // Has to come before keys changes, as it compares with the old first key: a new column starts
    // ascending, a second click on it turns the order.
    isDescending = key == keys[0] && !isDescending;
    // From {1, 0, 0} a click on the name gives {2, 1, 0}: by name, then by id. A click on the id
    // then gives {1, 2, 1}, where the repeated key has no effect.
    if (key != keys[0]) keys = {key, keys[0], keys[1]};
    Sort(table);
}
