/*
 * Joins text and number of a label for comparison; a label with neither is unequal even to itself.
 */
#include "calvix/objects.h"

std::optional<std::string> AnalysisLabel_c::Text() const {
    if (number != -999999) return text + std::to_string(number);
    return text.empty() ? std::nullopt : std::optional(text);
}

bool AnalysisLabel_c::operator==(const AnalysisLabel_c& other) const {
    const std::optional<std::string> mine = Text();
    return mine && mine == other.Text();
}
