/*
 * Checks that typed dates become seconds since 1970 and that these become text again. Such values
 * are wall clock times without a zone, so the same number must give the same text everywhere,
 * whereas get_date_time_string treats its value as a moment and shows it in local time. The second
 * test changes the process's zone to tell the two apart.
 */
#include "fundora/date.h"

#include <gtest/gtest.h>

#include <ctime>

TEST(Date, ReadsWhatUsersType) {
    const int64_t day = tools::DateAndTimeToSeconds(9, 6, 2021, 0, 0, 0);
    struct Case_s {
        const char* text;
        bool imperial;
        int64_t seconds;
    };
    // The flag puts the month before the day, but a year in front decides the order by itself. A
    // refused text gives 0, the same value as 1.1.70. With am and pm, 12 stands for hour 0 or
    // noon, so 12:00:05 am is 5 seconds into the day.
    const Case_s cases[] = {
        {"09.06.2021", false, day},
        {"9/6/21", false, day},
        {"6-9-2021", true, day},
        {"06/09/2021", true, day},
        {"2021-06-09", true, day},
        {" 2021-06-09 ", false, day},
        {"9.6.2021 14:03", false, day + 14 * 3600 + 180},
        {"9.6.2021 12:00:05 am", false, day + 5},
        {"6/9/2021 12:00 PM", true, day + 43200},
        {"6/9/2021 11:59:59pm", true, day + 86399},
        {"1.1.70", false, 0},
        {"1.1.1969", false, -365 * 86400},
        {"31.4.2021", false, 0},
        {"29.2.2021", false, 0},
        {"6/13/2021", false, 0},
        {"9.6", false, 0},
        {"9.6.2021 25:00", false, 0},
        {"9.6.2021x", false, 0},
        {"9.6.2021 13:00 am", false, 0},
        {"", false, 0},
        {"12345.1.1", false, 0},
        {"soon", false, 0},
    };
    for (const auto& [text, imperial, seconds] : cases) EXPECT_EQ(tools::parse_date_string(text, imperial, imperial), seconds) << text;
}

TEST(Date, WallClockValuesAreTheSameInAllZonesAndMomentsAreNot) {
    const int64_t typed = tools::DateAndTimeToSeconds(31, 12, 2023, 0, 30, 9);
    // In these names the sign counts westward: EST5 is five hours behind UTC, MSK-3 three hours
    // ahead.
    const std::pair<const char*, const char*> zones[] = {
        {"EST5", "30.12.2023 19:30:09"}, {"UTC0", "31.12.2023 00:30:09"}, {"MSK-3", "31.12.2023 03:30:09"}};
    for (const auto& [zone, local] : zones) {
        setenv("TZ", zone, 1);
        // The C library takes up the changed variable here.
        tzset();
        EXPECT_EQ(tools::get_date_time_string_ex(typed, {.withTime = true, .withSeconds = true}), "31.12.2023 00:30:09");
        EXPECT_EQ(tools::get_date_time_string_ex(typed, {true, true, true, true}), "12/31/2023 12:30:09 am");
        EXPECT_EQ(tools::get_date_time_string(typed), local);
        EXPECT_EQ(tools::get_date_time_string_ex(typed + tools::GetLocalTimeOffsetFromUTC(typed), {true, true}), local);
        for (const bool imperial : {false, true})
            for (int64_t value = -86399; value < 5'000'000'000; value += 86'399'999)
                ASSERT_EQ(
                    tools::parse_date_string(tools::get_date_time_string_ex(value, {true, true, imperial, imperial}), imperial, imperial),
                    value);
    }
    unsetenv("TZ");
    tzset();
    // 1809 seconds are 30 minutes and 9 seconds, so the object keeps just the day.
    EXPECT_EQ(tools::Date_c(typed).Seconds(), typed - 1809);
    EXPECT_EQ(tools::Date_c("12/31/2023", true, true).GetString(false), "31.12.2023");
    EXPECT_EQ(tools::get_date_time_string_ex(0, {true, true}), "");
}
