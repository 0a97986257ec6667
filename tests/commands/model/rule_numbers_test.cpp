/*
 * Checks how a rule's text becomes a number: units behind it are ignored, and null gives 0.
 */
#include "commands/model/rule_numbers.h"

#include <gtest/gtest.h>

TEST(RuleNumbers, OnlyACapitalDMeansTheDefault) {
    const std::pair<const char*, double> cases[] = {{"D", -2147483648.0}, {"d", 0}, {"D1", 0}, {"-12.5mm", -12.5}, {nullptr, 0}};
    for (const auto& [text, value] : cases) EXPECT_EQ(cmdParseNumberOrDefault(text), value) << (text ? text : "null");
}
