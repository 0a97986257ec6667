#pragma once

// A filter, or object group, is a table of rules. As one line of text it passes between model, drawings and dialogs.

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct ObjectGroupRule_s {  // "co_assembly" "proId" "==" "12 13"
    int openParentheses = 0;
    bool isEnabled = true;
    std::string category{}, property{}, propertyText{}, condition{}, conditionText{};  // the texts are label keys
    std::string value{};                                                               // as the user types it; may list several
    int closeParentheses = 0;
    std::string joint{};  // with the next row: "&&", "||"; empty counts as "&&"

    friend bool operator==(const ObjectGroupRule_s&, const ObjectGroupRule_s&) = default;
};
using ObjectGroupRules_t = std::vector<ObjectGroupRule_s>;

constexpr int selMostParentheses = 99;  // on one side of a row

// 0|co_part|==|albl_Equals|proNAME|albl_Name|B1|1|0|0| for each row. Reading leaves out a last row that is not whole.
std::string sel_rules_to_text(std::span<const ObjectGroupRule_s>);
ObjectGroupRules_t sel_rules_from_text(std::string_view);

void NormaliseRuleJoins(ObjectGroupRules_t&);  // each row is joined to the next, the last one to nothing
bool AreRuleParenthesesBalanced(std::span<const ObjectGroupRule_s>);
