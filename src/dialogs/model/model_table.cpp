#include "dialogs/model/model_table.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "fundora/date.h"

namespace {

constexpr std::array<std::string_view, 8> columns = {"ModelsColumn",  "DateModifiedColumn", "DesignerColumn", "DescriptionColumn",
                                                     "VersionColumn", "ModelTypeColumn",    "TemplateColumn", "EnvironmentColumn"};

auto sortKeys = columns;  // the first decides first
bool isInverse = true;
std::string lastTyped;

int64_t timeOf(const diaModelInfo_t& model) {
    optOptions_c& options = optOptions_c::Get();
    return tools::parse_date_string(model.date, options.IsImperialDate(), options.IsImperialTime());
}

int compareBy(std::string_view column, const diaModelInfo_t& a, const diaModelInfo_t& b) {
    if (column != "DateModifiedColumn") return tool_stricmp_natural(diaModelColumnText(column, a), diaModelColumnText(column, b));
    const int64_t difference = timeOf(a) - timeOf(b);
    return (difference > 0) - (difference < 0);
}

int compareRows(const void* a, const void* b, int, int) {
    for (const std::string_view column : sortKeys)
        if (const int order = compareBy(column, *static_cast<const diaModelInfo_t*>(a), *static_cast<const diaModelInfo_t*>(b)))
            return isInverse ? -order : order;
    return 0;
}

std::vector<diaModelInfo_t> rowsOf(const char* table) {  // as they are shown
    std::vector<diaModelInfo_t> rows;
    for (diaModelInfo_t row; diaTableGetRowAt(table, static_cast<int>(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

bool beginsWith(std::string_view column, const diaModelInfo_t& model, const DString_c& typed) {
    const char* typeLetter = std::string_view(model.type) == "mdl_multiuser_model" ? "m" : "s";
    const DString_c text = column == "ModelTypeColumn" ? typeLetter : diaModelColumnText(column, model);
    return text.Left(typed.Length()).CompareNoCase(typed) == 0;
}

}  // namespace

const char* diaModelColumnText(std::string_view column, const diaModelInfo_t& model) {
    const char* const texts[] = {model.name,    model.date, model.designer,      model.description,
                                 model.version, model.type, model.template_name, model.environment};
    const auto found = std::ranges::find(columns, column);
    return texts[found == columns.end() ? 0 : found - columns.begin()];
}

bool diaModelTable_ci::SelectModelByName(std::string_view name, bool select) {
    for (const diaModelInfo_t& model : rowsOf(m_Name))
        if (name == model.name) {
            DeselectAll();
            return SelectRow(model.row, select);
        }
    return false;
}

std::string diaModelTable_ci::GetSelectedModel() const {
    int row = 0, count = 0;
    diaModelInfo_t model{};
    return GetSelectedRows(&row, &count, &model) ? model.name : "";
}

bool diaModelTable_ci::SortByColumn(std::string_view column, int& inverse, bool restore) {
    if (column.empty()) return false;
    isInverse = restore ? inverse != 0 : column == sortKeys.front() && !isInverse;
    inverse = isInverse;
    if (const auto key = std::ranges::find(sortKeys, column); key != sortKeys.end()) std::rotate(sortKeys.begin(), key, key + 1);
    return Sort(compareRows);
}

std::string diaModelTable_ci::FindByTypedText(std::string_view column, const std::string& typed) const {
    const std::vector<diaModelInfo_t> rows = rowsOf(m_Name);
    const auto matches = [&](const diaModelInfo_t& model) { return beginsWith(column, model, typed); };
    auto start = rows.begin();
    if (std::exchange(lastTyped, typed) == typed) {
        start = std::ranges::find(rows, GetSelectedModel(), [](const diaModelInfo_t& model) { return std::string_view(model.name); });
        if (start != rows.end()) ++start;
    }
    auto found = std::find_if(start, rows.end(), matches);
    if (found == rows.end()) found = std::ranges::find_if(rows, matches);
    return found == rows.end() ? "" : found->name;
}
