/*
 * Checks how one template value turns text into numbers and numbers into text, and which status
 * comes with the answer.
 */
#include <gtest/gtest.h>

#include "wenta/factory.h"

TEST(TemplateValue, ConvertsWhatIsAskedOfIt) {
    const auto value = Wenta::TplMake<Wenta::DtValue>();
    ASSERT_TRUE(value);
    const char* text = nullptr;
    double number = 0;
    int integer = 0;
    EXPECT_EQ(value->GetType(), 0);
    EXPECT_EQ(value->GetText(&text), 1);
    EXPECT_STREQ(text, "");

    value->SetText("12.5 kg");
    EXPECT_EQ(value->GetDouble(&number), 0);
    EXPECT_EQ(number, 12.5);
    EXPECT_EQ(value->GetInt(&integer), 0);
    EXPECT_EQ(integer, 12);

    value->SetDouble(0.1);
    EXPECT_EQ(value->GetText(&text), 0);
    EXPECT_STREQ(text, "0.1");
    value->SetDouble(1e300);
    EXPECT_EQ(value->GetInt(&integer), 0);
    // 1e300 lies beyond an int, so the answer stops at the largest 32-bit value, with status 0.
    EXPECT_EQ(integer, 2147483647);
}
