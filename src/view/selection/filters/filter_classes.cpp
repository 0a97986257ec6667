/*
 * Keeps the rows of a filter and answers whether an object passes it. Rows arrive through SetRows,
 * be it from text, a file or one more condition. SetRows and RemapObjectIds drop the compiled
 * form, and the next question that needs it builds it again through Compiled. Two answers need no
 * compiling: a filter without enabled rows passes everything, and one that LoadOrPassNothing could
 * not load passes nothing. Presentation filters live in one map by name until they are forgotten.
 */
#include "view/selection/filters/filter_classes.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "base/tools/tool_dstring.h"
#include "dialogs/attributes/attribute_files.h"
#include "groups/object_group_files.h"
#include "groups/rules/categories.h"
#include "view/selection/filter_values.h"
#include "view/selection/filters/compiled_filter.h"
#include "view/selection/filters/legacy_filters.h"

namespace {

std::vector<std::string> valuesOf(const ObjectGroupRule_s& row) {
    std::vector<std::string> values;
    sel_split_filter_values(row.value, values, true);
    return values;
}

auto& presentationFilters() {  // never destroyed: the model library may end first
    static auto& filters = *new std::map<std::string, selPresentationFilter_c>;
    return filters;
}

}  // namespace

// ---- Rows

bool selFilter_c::SetRows(std::span<const ObjectGroupRule_s> newRows) {
    rows = ObjectGroupRules_t(newRows.begin(), newRows.end());  // they may be its own
    // Counts outside the range are pulled to its nearer end: 120 becomes 99, and -1 becomes 0.
    for (ObjectGroupRule_s& row : rows)
        for (int* count : {&row.openParentheses, &row.closeParentheses}) *count = std::clamp(*count, 0, selMostParentheses);
    compiled.reset();
    passesNothing = false;
    return true;
}

bool selFilter_c::SetRowsFromText(const std::string& text) { return SetRows(sel_rules_from_text(text)) && !text.empty(); }

bool selFilter_c::LoadFromFile(const std::string& name, const char* extension) {
    ObjectGroupRules_t loaded;
    return LoadObjectGroupByName(loaded, name, extension) && SetRows(loaded);
}

void selFilter_c::LoadOrPassNothing(const std::string& name, const char* extension) {
    // SetRows clears passesNothing, so the flag has to be set from the result, after the load.
    // Only a file that is not found is reported here.
    passesNothing = !LoadFromFile(name, extension);
    if (passesNothing && FindObjectGroupFile(name, extension).empty()) ReportMissingObjectGroup(name);
}

bool selSelectFilter_c::LoadByName(const std::string& name) {
    // A new file that exists but fails to load does not fall back to the old one.
    if (!FindObjectGroupFile(name, ".SObjGrp").empty()) return LoadFromFile(name, ".SObjGrp");
    dia_select_filter_dialog_t record{};
    return diaReadSelectFilterFile(name.c_str(), &record) && sel_filter_from_select_record(*this, record);
}

bool selDrawingFilter_c::AddRow(const char* category, const char* property, const char* value) {
    if (!value) return true;
    ObjectGroupRules_t all = GetRows();
    // The enabled rows go into one pair of parentheses, so that the new row narrows them all: A ||
    // B becomes (A || B) && C. Without the pair, objects that meet A would get past C.
    if (auto enabled = all | std::views::filter(&ObjectGroupRule_s::isEnabled); !enabled.empty()) {
        ++enabled.front().openParentheses;
        ++enabled.back().closeParentheses;
        enabled.back().joint = "&&";
    }
    all.push_back({.category = category, .property = property, .condition = "==", .value = value});
    return SetRows(all);
}

// ---- What the rows are about

bool selFilter_c::HasReferenceObjectRows() const {
    return std::ranges::any_of(rows, [](const ObjectGroupRule_s& row) { return row.isEnabled && IsReferenceCategory(row.category); });
}

bool selFilter_c::ExpressionContains(std::string_view text) const { return compiled && compiled->Contains(text); }

bool selFilter_c::HasObjectIdRow(int id) const {
    // The condition is not looked at: a row with "!=" names the object too.
    return std::ranges::any_of(rows, [&](const ObjectGroupRule_s& row) {
        return row.isEnabled && row.category == "co_object" && row.property == "proId" &&
               std::ranges::count(valuesOf(row), std::to_string(id));
    });
}

bool selFilter_c::RemapObjectIds(const std::function<void(int from, int& to)>& remap) {
    if (!remap || rows.empty()) return false;
    for (ObjectGroupRule_s& row : rows) {
        if (row.property != "proId") continue;
        std::string ids;
        for (const std::string& value : valuesOf(row)) {
            int id = tool_atoi(value.c_str());
            // The identifier goes in twice, as the old one and as the place for the new one, so a
            // callback that leaves the second alone keeps it.
            remap(id, id);
            if (!ids.empty()) ids += sel_get_filter_separator();
            ids += std::to_string(id);
        }
        row.value = ids;
    }
    compiled.reset();
    return true;
}

// ---- Objects

const selCompiledFilter_c& selFilter_c::Compiled() {
    if (!compiled) compiled = std::make_shared<selCompiledFilter_c>(rows);
    return *compiled;
}

bool selFilter_c::IsAlwaysTrue() { return !passesNothing && std::ranges::none_of(rows, &ObjectGroupRule_s::isEnabled); }

// A filter that passes nothing counts as being about every object, so its refusal is not taken for
// silence.
bool selFilter_c::IsAbout(int id) { return IsAlwaysTrue() || passesNothing || Compiled().IsAbout(id); }

bool selFilter_c::PassesFilter(int id, selObjectCache_t& cache, bool otherwise) {
    return IsAlwaysTrue() || (!passesNothing && Compiled().Passes(id, cache, otherwise));
}

bool selFilter_c::PassesFilter(int id, bool otherwise) {
    selObjectCache_t cache;
    return PassesFilter(id, cache, otherwise);
}

// ---- By name

std::unique_ptr<selSelectFilter_c> sel_create_select_filter_by_name(const std::string& name) {
    return name.empty() ? nullptr : std::make_unique<selSelectFilter_c>(name);
}

selPresentationFilter_c* sel_get_presentation_filter(const std::string& name) {
    // A std::map keeps its elements in place, so the pointer survives the adding of other names.
    // Forgetting this name destroys the filter it points to.
    return &presentationFilters().try_emplace(name, name).first->second;
}

int sel_forget_presentation_filter(const std::string& name) {
    presentationFilters().erase(name);
    return 1;
}

void sel_forget_presentation_filters() { presentationFilters().clear(); }
