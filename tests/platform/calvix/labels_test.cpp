/*
 * Checks that two analysis members compare equal when the text and number of their labels, joined,
 * read the same: {"B", -3} matches "B-3". Case counts, and two empty labels do not match.
 */
#include <gtest/gtest.h>

#include "calvix/objects.h"

TEST(AnalysisMembers, AreEqualByTheTextsOfTheirLabels) {
    const struct {
        AnalysisLabel_c a, b;
        bool areEqual;
    } cases[] = {
        {{"B", 12}, {"B12"}, true}, {{"", 0}, {"0"}, true}, {{"B", -3}, {"B-3"}, true}, {{"b", 1}, {"B", 1}, false}, {{""}, {""}, false},
    };
    for (const auto& [a, b, areEqual] : cases) {
        AnalysisMember_c one, other;
        one.label = a;
        other.label = b;
        other.id = 7;
        other.start.section = "HEA300";
        other.design[1] = 2;  // nothing else counts
        EXPECT_EQ(one == other, areEqual) << a.text;
        EXPECT_EQ(one != other, !areEqual) << a.text;
    }
}
