/*
 * Turns rule text into a number, with null as 0 and exactly "D" as the marker for a default.
 */
#include "commands/model/rule_numbers.h"

#include <string_view>

#include "base/tools/tool_dstring.h"

double cmdParseNumberOrDefault(const char* text) {
    constexpr double defaultMarker = -2147483648.0;
    return !text ? 0 : std::string_view(text) == "D" ? defaultMarker : tool_atof(text);
}
