/*
 * Turns a row of a filter into text of the filter's expression language. RuleToFilterExpression
 * writes the parentheses, a guard on the object's type and the tests. For the tests, itemsOf
 * splits the value into stored values, comparison writes a test for each, and comparisons joins
 * them. The order of the checks in comparison decides which form a test takes: area, date, plain
 * comparison or pattern. Rows are appended to the same text, so the caller must pass them in order
 * and say whether another follows.
 */
#include "groups/rules/rule_expression.h"

#include <algorithm>
#include <cstdint>

#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "groups/rules/properties.h"
#include "groups/rules/value_types.h"

namespace {

using Row = ObjectGroupRule_s;

constexpr const char *areaCategory = "LogicalBuildingAreaCategory", *templateCategory = "TemplateCategory",
                     *loadCategory = "loadm_pointload";

bool contains(std::string_view text, std::string_view piece) { return text.find(piece) != text.npos; }

// ---- Values as operands

std::string quoted(const std::string& text) {
    if (text.empty()) return "\"\u00b6\u00b6\u00b6\"";
    if (text.ends_with('\\')) {  // would take the closing quote for a character
        // The blank separates the backslash from the closing quote, and the written expression
        // cuts it off again. As the padded text ends with a blank, the call goes just one level
        // deeper.
        const std::string padded = quoted(text + ' ');
        return "mid(" + padded + ",0,length(" + padded + ")-1)";
    }
    std::string result = "\"";
    for (const char c : text) result += c == '"' ? "\\\"" : std::string(1, c);
    return result + '"';
}

std::string operandOf(const std::string& item) {
    const std::optional<double> number = tools::ReadNumber(item);
    // Fifteen digits write 0.1 as 0.1, where seventeen would give 0.10000000000000001.
    return number ? tools::FormatText("%.15g", *number) : quoted(item);
}

std::vector<std::string> itemsOf(const Row& row) {
    const PropertyValueConverter converter(row.category, row.property);
    const std::optional<diaValueOptions_t> options = GetValueOptions(row.category, row.property);
    const bool isOption =
        options && std::ranges::count(*options, DString_c(row.value), &diaOptionButton_ci::name);  // also of several words
    std::vector<std::string> items;
    // A date is left whole because its words belong together, as in "3 days ago"; the same goes
    // for a value that is the name of an option.
    if (!isOption && !IsDateProperty(row.category, row.property)) items = converter.Split(row.value, true);
    const bool isQuoted = row.value.starts_with('"') || row.value.ends_with('"');
    // Guarantees at least one item, without which the row would have no test. A single unquoted
    // value is taken as typed, while a quoted one stays as Split returned it.
    if (items.empty() || (items.size() == 1 && !isQuoted)) items = {row.value};
    const auto isNumber = [](const std::string& item) { return tools::ReadNumber(item).has_value(); };
    if (items.size() > 1 && !contains(row.value, "\"") && !IsOrderingCondition(row.condition) && !std::ranges::all_of(items, isNumber))
        items.insert(items.begin(), row.value);  // some names have several words: BASE PLATE

    // The stored values come last, because the tests above need the words as they were typed.
    // QZ_DEFAULT becomes -2147483648.
    for (std::string& item : items)
        item = item == "QZ_DEFAULT" ? std::to_string(INT32_MIN)
               : options            ? ValueLabelToStoredValue(*options, item)
                                    : converter.ToStored(item);
    return items;
}

// ---- The test of one value

std::string propertyCall(const std::string& category, const std::string& property) {
    return "fContPro(" + quoted(category) + "," + quoted(property) + ")";
}

std::string getterOf(const Row& row) {
    if (row.category != templateCategory) return propertyCall(row.category, row.property);
    return "fTplContPro(" + quoted(row.propertyText.empty() ? row.property : row.propertyText) + ")";
}

bool UsesToleranceComparison(const Row& row) {
    return !IsOrderingCondition(row.condition) && !(row.category == "CoRebar.Group" && row.property == "proSIZE");
}

std::string plainComparison(const Row& row, const std::string& item) {
    const bool hasPhases = row.category == "co_assembly" || row.category == "co_part" || row.category == "co_object";
    if (hasPhases && row.property == "proPHASE")
        return "fPhaseBySecs(" + quoted(row.category) + ",\"proPHASE\"," + quoted(row.condition) + "," + operandOf(item) + ")";
    // Of the known conditions just == and != get this far, so ">" is the form for !=. With a
    // tolerance of 0.5 and the item 12, == gives fabs(double(...)-12)<0.500.
    if (const auto tolerance = GetPropertyTolerance(row.category, row.property); tolerance && !item.empty() && UsesToleranceComparison(row))
        return "fabs(double(" + getterOf(row) + ")-" + operandOf(item) + ")" + (row.condition == "==" ? "<" : ">") +
               tools::FormatText("%.3f", *tolerance);
    // A row of another category may name a template attribute, which is then read by the template
    // call instead of the category's.
    const bool isOfTemplates = row.category != templateCategory && IsTemplateAttribute(row.property);
    return (isOfTemplates ? "fTplContPro(" + quoted(row.property) + ")" : getterOf(row)) + row.condition + operandOf(item);
}

std::string dateComparison(const Row& row, const std::string& item) {
    const std::optional<std::string> date = RuleDateValueToExpression(item);
    if (!date) {
        logPrintf(1, "Warning: '%s' in a filter is no date. No object meets that row.\n", item.c_str());
        // A constant, because an empty test would leave an operator or a "then" without an
        // operand.
        return "0";
    }
    return "fDatePro(" + quoted(row.property) + "," + quoted(row.condition) + "," + *date + ")";
}

std::string RuleValueToPattern(const Row& row, const std::string& item) {
    // The endings fit the negated forms too: *BEGINS* and *NOTBEGINS* both turn B into B*. The
    // negation itself is put in by comparison.
    if (row.condition.ends_with("BEGINS*")) return item + '*';
    if (row.condition.ends_with("ENDS*")) return '*' + item;
    if (row.condition.ends_with("CONTAINS*")) return '*' + item + '*';
    return row.category == loadCategory ? LoadTypeLabelToName(item) : item;
}

std::string comparison(const Row& row, const std::string& item) {
    const bool isPattern = row.condition.starts_with('*');
    const std::string op = !isPattern ? row.condition : row.condition.starts_with("*NOT") ? "!=" : "==";
    const std::string pattern = quoted(RuleValueToPattern(row, item));
    if (row.category == areaCategory)
        return "fGenericContPro(" + quoted(row.category) + "," + quoted(row.property) + "," + quoted(op) + "," + pattern + ")";
    if (!isPattern && IsDateProperty(row.category, row.property)) return dateComparison(row, item);
    // A number typed for a text property is still matched as text. Ordering conditions take the
    // plain form whatever the value is, since a match can't tell greater from less.
    const bool isNumber = !isPattern && (item.empty() || tools::ReadNumber(item)) && IsNumericProperty(row.category, row.property) &&
                          !HasEmptyOption(row.category, row.property);
    if (isNumber || IsOrderingCondition(row.condition)) return plainComparison(row, item);
    return "match(" + getterOf(row) + "," + pattern + ")" + op + "1";
}

// ---- The whole row

std::string comparisons(const Row& row) {
    if (!IsKnownCondition(row.condition)) {
        logPrintf(1, "Warning: '%s' in a filter is no condition. No object meets that row.\n", row.condition.c_str());
        return "0";
    }
    // One hit is enough for == and the positive patterns. The others must hold for each item: !=
    // with 10 and 12 gives (x!=10&&x!=12), since with || it would be true for any x.
    const bool oneIsEnough = row.condition == "==" || (row.condition.starts_with('*') && !row.condition.starts_with("*NOT"));
    const std::vector<std::string> items = itemsOf(row);
    std::string text;
    for (const std::string& item : items) text += (text.empty() ? "" : oneIsEnough ? "||" : "&&") + comparison(row, item);
    return items.size() > 1 ? "(" + text + ")" : text;
}

std::string CategoryGuardText(const std::string& category) {  // empty: the row is for any object that it is asked about
    const std::span<const int> types = CategoryObjectTypes(category);
    if (category == "co_assembly" || category == areaCategory || types.front() == diaAnyObjectType) return {};
    if (category == loadCategory) return propertyCall(category, "proIsLoad") + "==1";
    std::string text;
    for (const int type : types)
        text += (text.empty() ? "" : "||") + propertyCall(category, "proOBJECT_TYPE") + "==" + std::to_string(type);
    return types.size() > 1 ? "(" + text + ")" : text;
}

}  // namespace

void RuleToFilterExpression(std::string& text, const Row& row, bool moreRowsFollow) {
    // A disabled row leaves out its parentheses and its joint as well, so those of the remaining
    // rows must balance by themselves.
    if (!row.isEnabled) return;
    const std::string guard = CategoryGuardText(row.category);
    // A negative count would become a huge unsigned one in append.
    text.append(std::max(row.openParentheses, 0), '(');
    // The else branch lets objects of other types pass, so a row about bolts doesn't shut out
    // parts when rows are joined by &&.
    text += guard.empty() ? comparisons(row) : " if (" + guard + ") then (" + comparisons(row) + ") else (1) endif ";
    text.append(std::max(row.closeParentheses, 0), ')');
    // Any joint but || counts as &&. moreRowsFollow must be false for the last row that is
    // written, or the text ends with an operator.
    if (moreRowsFollow) text += row.joint == "||" ? "||" : "&&";
}

std::optional<std::string> RuleDateValueToExpression(const std::string& value) {
    if (value.empty()) return quoted(value);
    const auto says = [&](const char* key) { return contains(value, key) || contains(value, diaGetLabelText(key)); };
    const int direction = says("albl__days_before_review_date") || says("albl__days_ago")                    ? -1
                          : says("albl__days_after_review_date") || (says("albl_in_") && says("albl__days")) ? 1
                                                                                                             : 0;
    // Offsets are handled before the plain current date, so a value that mentions both keeps its
    // days. "3 days ago" gives -1 * 3 * 86400 and is written as (fCurDate()-259200); without a
    // number the offset is 0.
    if (direction) {
        const size_t number = value.find_first_of("-0123456789");
        const long long days = number == value.npos ? 0 : tool_atoi(value.c_str() + number);
        return tools::FormatText("(fCurDate()%+lld)", direction * days * 86400);
    }
    if (says("albl_Review_date") || says("albl_current_date")) return "fCurDate()";
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE");
    const int64_t seconds = tools::Date_c(value, isImperial, isImperial).Seconds();
    // A count of 0 seconds is taken to mean that the text is no date.
    return seconds ? std::optional(std::to_string(seconds)) : std::nullopt;
}
