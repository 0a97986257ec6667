/*
 * Supplies a fixed table of option names with their values as text, for tests that run without an
 * environment to read them from.
 */
#pragma once

#include <map>
#include <string>

// What the environment turns on, for drawings that are made without one.
inline const std::map<std::string, std::string, std::less<>>& usualOptions() {
    // Built once, at the first call, and shared afterwards. The transparent std::less<> allows
    // lookups by literal or string_view without making a string.
    static const std::map<std::string, std::string, std::less<>> options{{"QZ_CONSIDER_NEIGHBOUR_PARTS_IN_HIDDEN", "TRUE"},
                                                                         {"QZ_DO_NOT_EXTEND_DIMENSION_LINES_THROUGH_ALL_HOLES", "TRUE"},
                                                                         {"QZ_WORKING_POINTS_VALID_ALSO_OUTSIDE_PART", "TRUE"},
                                                                         {"QZ_PROTECT_SYMBOLS", "TRUE"},
                                                                         {"QZ_BOLT_MARK_IS_ALWAYS_VISIBLE", "TRUE"},
                                                                         {"QZ_BOLT_MARK_IS_ALWAYS_VISIBLE_IN_GA", "TRUE"}};
    return options;
}
