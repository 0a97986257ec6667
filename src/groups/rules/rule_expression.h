#pragma once

// A rule as text in the expression language of the model library. Whatever the user has typed stays a value there.

#include <optional>

#include "view/selection/filters/filter_rule.h"

// Appends the row with its parentheses; nothing when it is disabled. Objects of other categories pass it:
//     if (fContPro("co_bolt","proOBJECT_TYPE")==10) then (match(fContPro("co_bolt","proSTANDARD"),"79*")==1) else (1) endif
void RuleToFilterExpression(std::string& text, const ObjectGroupRule_s&, bool moreRowsFollow);

std::optional<std::string> RuleDateValueToExpression(const std::string& value);  // "(fCurDate()-172800)"; none: it is no date
