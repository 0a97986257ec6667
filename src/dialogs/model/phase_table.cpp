#include "dialogs/model/phase_table.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ranges>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/tools/tool_scan.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/engine/queries.h"
#include "fundora/text.h"

namespace {

using Row_t = dia_phase_manager_table_t;

enum Column_e { NoColumn = -1, MarkColumn, NumberColumn, NameColumn, FirstAttributeColumn };

struct SortKey_s {
    int column, kind;
};
std::array<SortKey_s, 3> sortKeys{{{NumberColumn, diaValueInteger}, {NameColumn, diaValueText}, {FirstAttributeColumn, 0}}};
bool descending = false;

std::string attributeColumn(int index) { return "colUA" + std::to_string(index + 1); }

int columnCode(const std::string& name) {
    if (name == "colCurrentPhase") return MarkColumn;
    if (name == "colPhaseNumber") return NumberColumn;
    if (name == "colPhaseName") return NameColumn;
    const int number = tool_match_wildcard("colUA*", name.c_str(), 1) ? std::atoi(name.c_str() + 5) : 0;
    return number >= 1 && number <= diaPhaseAttributeColumns ? NameColumn + number : NoColumn;
}

const da_field_t* boundFields() {
    static std::array<std::string, diaPhaseAttributeColumns> names;
    static std::vector<da_field_t> fields = {DA_FIELD(Row_t, "colCurrentPhase", mark), DA_FIELD(Row_t, "colPhaseNumber", number),
                                             DA_FIELD(Row_t, "colPhaseName", name)};
    constexpr int size = sizeof Row_t::attributes[0];
    for (int i = 0; i < diaPhaseAttributeColumns; ++i)
        fields.push_back({(names[i] = attributeColumn(i)).c_str(), int(offsetof(Row_t, attributes)) + i * size, size});
    fields.push_back({});
    return fields.data();
}

int order(double a, double b) { return (a > b) - (a < b); }

int compareBy(SortKey_s key, const Row_t& a, const Row_t& b) {
    if (key.column == NumberColumn) return order(a.number, b.number);
    if (key.column == NameColumn) return tool_strcmp_natural(a.name, b.name);
    if (key.kind == diaValueYesNo) return 0;
    const char *first = a.attributes[key.column - FirstAttributeColumn], *second = b.attributes[key.column - FirstAttributeColumn];
    return key.kind == diaValueText ? tool_strcmp_natural(first, second) : order(DString_c(first).ToDouble(), DString_c(second).ToDouble());
}

int compareRows(const void* a, const void* b, int, int) {
    if (!a || !b) return bool(a) - bool(b);
    for (const SortKey_s key : sortKeys)
        if (const int result = compareBy(key, *static_cast<const Row_t*>(a), *static_cast<const Row_t*>(b)))
            return descending ? -result : result;
    return 0;
}

std::string titleOf(const diaPhaseAttribute_s& attribute) {
    std::string unit = untGetUnitLabel(attribute.unitKind);
    unit.erase(unit.find_last_not_of(' ') + 1);
    return unit.empty() ? attribute.label : attribute.label + " [" + unit + ']';
}

}  // namespace

std::vector<diaPhaseAttribute_s> diaGetPhaseAttributeFields() {
    const od_attribute_infos_t infos = od_describe_dialog_attributes("phase");
    std::vector<diaPhaseAttribute_s> attributes;
    for (const od_attribute_info_s& info : infos | std::views::take(diaPhaseAttributeColumns)) {
        const bool isWhole = info.valueType == OD_INTEGER || info.valueType == OD_OPTION;  // also a date
        const int shown = info.valueType == OD_STRING || info.valueType == OD_STRING_OPTION ? diaValueText : info.unitCode;
        attributes.push_back({{info.name, isWhole ? diaValueInteger : shown}, msgGetTextOrDefault("j_d", info.label, info.label), shown});
    }
    return attributes;
}

DA_RECORD(dia_phase_manager_table_t);
DA_DIALOG(diaPhaseManager, boundFields());

std::vector<model::AttributeField_s> diaPhaseTableControl_ci::ReadAttributeDefinitions() {
    attributes = diaGetPhaseAttributeFields();
    std::vector<model::AttributeField_s> fields;
    for (int i = 0; i < diaPhaseAttributeColumns; ++i) {
        const std::string column = attributeColumn(i);
        const bool isUsed = i < std::ssize(attributes);
        SetColumnEditable(column.c_str(), isUsed);
        kit_dao_setattributes(kit_dao_findobject(m_TableObject, "column", column.c_str(), 3), "VISIBLE", isUsed ? "TRUE" : "FALSE");
        if (!isUsed) continue;
        SetColumnLabel(column.c_str(), titleOf(attributes[i]).c_str());
        fields.push_back(attributes[i].stored);
    }
    return fields;
}

void diaPhaseTableControl_ci::Insert(std::span<const model::Phase_s> phases, int currentNumber) {
    for (const model::Phase_s& phase : phases) {
        Row_t row{phase.id, {phase.number == currentNumber ? '@' : '\0'}, phase.number, {}, {}};
        tools::CopyUtf8(row.name, phase.name);
        for (size_t i = 0; i < phase.attributes.size(); ++i) tools::CopyUtf8(row.attributes[i], phase.attributes[i]);
        if (!InsertRow(row.id, 0, &row)) SetRowAllColumns(row.id, &row);
    }
    Sort(compareRows);
}

void diaPhaseTableControl_ci::SortBy(const std::string& column) {
    const int code = columnCode(column), index = AttributeIndex(column);
    if (code == NoColumn) return;
    descending = code == sortKeys[0].column && !descending;
    if (code != sortKeys[0].column && code != MarkColumn)
        sortKeys = {SortKey_s{code, index < 0 ? 0 : attributes[index].unitKind}, sortKeys[0], sortKeys[1]};
    Sort(compareRows);
}

int diaPhaseTableControl_ci::AttributeIndex(const std::string& column) const {
    const int index = columnCode(column) - FirstAttributeColumn;
    return index >= 0 && index < std::ssize(attributes) ? index : -1;
}

bool diaPhaseTableControl_ci::ReadCurrentRow(Row_t& row) const {
    int position = 0;
    return GetCurrentRow(&position) && diaTableGetRowAt(m_Name, position, &row);
}

std::vector<Row_t> diaPhaseTableControl_ci::SelectedRows() const {
    std::vector<int> keys, positions;
    diaTableGetSelection(m_Name, keys, positions);
    std::vector<Row_t> rows(keys.size());
    for (size_t i = 0; i < keys.size(); ++i) GetRow(keys[i], &rows[i]);
    return rows;
}

void diaPhaseTableControl_ci::SelectNumbers(std::span<const int> numbers) {
    DeselectAll();
    Row_t row;
    for (int position = 1; diaTableGetRowAt(m_Name, position, &row); ++position)
        if (std::ranges::find(numbers, row.number) != numbers.end()) SelectRow(row.id, true);
}
