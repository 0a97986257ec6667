/*
 * Splits filter texts into values at the separator set in the options, with quotes holding a value
 * together; the options of a model are opened first and closed at the end.
 */
#include "view/selection/filter_values.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "support/system.h"

TEST(FilterValues, AreSeparatedAsTheUserWants) {
    System system;
    system.NewModel();
    optOptions_c::Get().OpenModelOptions(system / "hall");
    const struct {
        // 44 and 0x2c both stand for the comma, so "A,B C" is cut there and keeps its space. With
        // an empty separator, spaces cut, and runs of them give no empty values.
        const char *separator, *text;
        bool removeQuotes;
        std::vector<std::string> values;
    } cases[] = {
        {"", "  HEA*  IPE300 ", true, {"HEA*", "IPE300"}},
        {"", "A \"B  C\" D", true, {"A", "B C", "D"}},
        {"", "A \"B C\" D", false, {"A", "\"B C\"", "D"}},
        {"", "A \"B C D", true, {"A", "\"B", "C", "D"}},
        {"", "A \"B\"C D", true, {"A", "D"}},
        {"", R"(3\" "5\" 6")", true, {"3\"", "5\" 6"}},
        {";", "A B; \"C;D\" ;", true, {"A B", "C;D"}},
        {"None", "A;B C", true, {"A;B", "C"}},
        {"unicode:44", "A,B C", true, {"A", "B C"}},
        {"\\0x2c", "A,B C", true, {"A", "B C"}},
        {"\\", "A B", true, {"A", "B"}},
    };
    for (const auto& c : cases) {
        // Set before each split, so that no case runs with the separator of the one before.
        optOptions_c::Get().SetString("QZ_FILTER_SEPARATOR_CHAR", c.separator);
        std::vector<std::string> values;
        sel_split_filter_values(c.text, values, c.removeQuotes);
        EXPECT_EQ(values, c.values) << c.text << " at " << c.separator;
    }
    optOptions_c::Get().CloseModelOptions();
}
