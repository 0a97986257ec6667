/*
 * Turns rules into one line of text and back, and checks how they are joined. A row is ten fields,
 * each ended by a bar, in an order that differs from the struct; writer and reader share it, so
 * neither can change alone. A bar inside a field travels as a control character, which splitFields
 * turns back.
 */
#include "view/selection/filters/filter_rule.h"

#include <algorithm>

#include "base/tools/tool_dstring.h"

namespace {

constexpr char separator = '|', barInField = '\x1f';  // nobody can type the second
constexpr size_t fieldsOfRow = 10;

std::vector<std::string> splitFields(std::string_view text) {
    std::vector<std::string> fields(1);
    for (const char c : text)
        if (c == separator)
            fields.emplace_back();
        else
            fields.back() += c == barInField ? separator : c;
    return fields;
}

}  // namespace

std::string sel_rules_to_text(std::span<const ObjectGroupRule_s> rows) {
    std::string text;
    // An empty joint is written as "0" and so comes back as "&&".
    for (const ObjectGroupRule_s& row : rows)
        for (std::string field : {std::string(row.joint == "||" ? "1" : "0"), row.category, row.condition, row.conditionText, row.property,
                                  row.propertyText, row.value, std::string(row.isEnabled ? "1" : ""), std::to_string(row.closeParentheses),
                                  std::to_string(row.openParentheses)}) {
            std::ranges::replace(field, separator, barInField);
            text += field + separator;
        }
    return text;
}

ObjectGroupRules_t sel_rules_from_text(std::string_view text) {
    const std::vector<std::string> fields = splitFields(text);
    ObjectGroupRules_t rows;
    // With "||" written out, a row starts as "|||co_part", which splits into three empty fields
    // and the category. The index moves on to the third, which then reads as "or".
    for (size_t at = 0;; at += fieldsOfRow) {
        while (at + 1 < fields.size() && fields[at].empty() && fields[at + 1].empty()) ++at;  // older texts have "||" itself here
        // The bar after the last field leaves one empty field behind: two rows give 21 fields, and
        // at 20 the reading ends.
        if (at + fieldsOfRow > fields.size()) return rows;
        const std::string* field = &fields[at];
        const bool isOr = field[0] == "1" || field[0].empty(), isAnd = field[0] == "0" || field[0] == "&&";
        // Whatever stands in the eighth field enables the row, even "0".
        rows.push_back({.openParentheses = tool_atoi(field[9].c_str()),
                        .isEnabled = !field[7].empty(),
                        .category = field[1],
                        .property = field[4],
                        .propertyText = field[5],
                        .condition = field[2],
                        .conditionText = field[3],
                        .value = field[6],
                        .closeParentheses = tool_atoi(field[8].c_str()),
                        .joint = isOr    ? "||"
                                 : isAnd ? "&&"
                                         : ""});
    }
}

void NormaliseRuleJoins(ObjectGroupRules_t& rows) {
    for (ObjectGroupRule_s& row : rows)
        if (row.joint != "||") row.joint = "&&";
    if (!rows.empty()) rows.back().joint.clear();
}

bool AreRuleParenthesesBalanced(std::span<const ObjectGroupRule_s> rows) {
    // The depth may not drop below zero on the way: a row that closes one and a later row that
    // opens one add up to zero, yet fail.
    int depth = 0;
    for (const ObjectGroupRule_s& row : rows)
        if (row.isEnabled && (depth += row.openParentheses - row.closeParentheses) < 0) return false;
    return depth == 0;
}
