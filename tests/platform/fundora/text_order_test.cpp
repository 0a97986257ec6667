/*
 * Checks the order and the patterns used for names, both without regard to case and with letters
 * beyond ASCII. The order is tested on all pairs of one sorted list, the patterns on a table.
 */
#include "fundora/text_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

TEST(TextOrder, SortsAsAPersonWould) {
    // Numbers count by value, so 8 comes before 12 and 200 before 1000. Names that differ only in
    // case or leading zeros still have a fixed order, as M12 before m12.
    const std::vector<std::string> sorted{"",       "HEA100", "hea200", "HEA1000",  "HEB100",    "M8*040", "M8*40",
                                          "M8*100", "M12",    "m12",    "TRÄGER 2", "träger 10", "x"};
    for (size_t i = 0; i < sorted.size(); ++i)
        for (size_t j = 0; j < sorted.size(); ++j)
            EXPECT_EQ(tools::NaturalLess(sorted[i], sorted[j]), i < j) << sorted[i] << " < " << sorted[j];
}

TEST(TextOrder, MatchesPatterns) {
    struct Case_s {
        const char *text, *pattern;
        bool matches;
    };
    // A pattern must cover the whole text. In "aXbXc" the star has to reach past the first X,
    // since ? takes exactly one character. That character may have several bytes, like Ä. A
    // bracket that is never closed stands for itself.
    for (const auto& [text, pattern, matches] : {Case_s{"HEA300", "hea*", true},
                                                 {"HEA300", "*a?00", true},
                                                 {"HEA300", "HEA", false},
                                                 {"", "*", true},
                                                 {"", "?", false},
                                                 {"aXbXc", "a*X?", true},
                                                 {"aXbXcd", "a*X?", false},
                                                 {"M12", "M[0-9][!3-9]", true},
                                                 {"M13", "M[0-9][!3-9]", false},
                                                 {"a[b", "a[b", true},
                                                 {"TRÄGER 1", "tr?ger*", true},
                                                 {"STÜTZE", "*[ä-ü]tze", true},
                                                 {"STÜTZE", "*[!ü]tze", false}})
        EXPECT_EQ(tools::MatchesPattern(text, pattern), matches) << text << " " << pattern;
}
