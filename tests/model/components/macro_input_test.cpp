/*
 * Fills the shared list of picked input and the shared list of named values, then reads both back
 * to pin their limits and their answers for bad indexes. Clearing either list hands out a
 * reference to it, and that reference stays valid when the input is cleared again. Input records
 * are counted from 1, named values from 0.
 */
#include "model/components/macro_input.h"

#include <gtest/gtest.h>

#include <limits>
#include <numeric>

#include "support/system.h"

TEST(MacroInput, HoldsWhatWasPicked) {
    System system;
    system.NewModel();
    macroInput_t& input = macroInputClear();
    const Vector_c points[] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};
    macroInputAddPoints(input, points);
    macroInputAddPoints(input, {points, 2});
    macroInputAddPoint(input, points[2]);
    std::vector<int> many(150);
    std::iota(many.begin(), many.end(), 1000);
    macroInputAddItems(input, many, {many.data(), 1});

    std::vector<int> kinds;
    macroInputRecord_t record;
    // Get returns 0 past the last record and leaves the record as it was, so the item record of
    // the last successful call is still there for the checks below.
    for (int i = 1; macroInputGet(input, i, record); ++i) kinds.push_back(record.kind);
    EXPECT_EQ(kinds, (std::vector{3, 2, 1, 4}));
    EXPECT_EQ(record.first.size(), 100) << "more is not kept";
    EXPECT_EQ(record.second.size(), 100);
    // Only one item was given for the second list: 1000 + 0 = 1000, and the rest up to 100 is
    // filled with zeros.
    EXPECT_EQ(record.second[0] + record.second[1], 1000) << "0 where none was given";
    EXPECT_EQ(macroInputGet(input, 0, record), 0);

    db_macro_c_tag component;
    EXPECT_EQ(macroInputToComponentPoints(input, component), 1);
    EXPECT_EQ(component.points, std::vector(std::begin(points), std::end(points)));

    for (int i = 0; i < 10; ++i) macroInputAddOneItem(input, i, 0);
    // Four records were there already, so 14 would be the sum if the list did not stop at 10.
    EXPECT_EQ(macroInputCount(input), 10);
    macroInputClear();
    EXPECT_EQ(macroInputToComponentPoints(input, component), 0);
}

TEST(MacroInput, NamesItsValues) {
    macroParamList_t& list = macroParamListFree();
    macroParamListSetInt(list, "gap", 5);
    // Setting a known name replaces value and type in place, so "gap" stays at index 0 and becomes
    // a double; read as an int, -2.9 is cut towards zero.
    macroParamListSetDouble(list, "gap", -2.9);
    macroParamListSetString(list, "grade", "S355");
    EXPECT_EQ(macroParamListReplaceInt(list, "Gap", 1), 0) << "names are compared exactly";
    EXPECT_EQ(list.entries.size(), 2);
    EXPECT_EQ(macroParamGetType(&list, 0), 1);
    EXPECT_EQ(macroParamGetInt(&list, 0), -2);
    EXPECT_STREQ(macroParamGetString(&list, 1), "S355");

    macroParamListSetDouble(list, "grade", 1e12);
    // 1e12 does not fit an int, so the lowest int comes back, the same value as for an index
    // outside the list.
    EXPECT_EQ(macroParamGetInt(&list, 1), std::numeric_limits<int>::min());
    EXPECT_STREQ(macroParamGetString(&list, 1), "");
    for (const int outside : {-1, 2}) {
        EXPECT_EQ(macroParamGetName(&list, outside), nullptr);
        EXPECT_EQ(macroParamGetType(&list, outside), -1);
        EXPECT_EQ(macroParamGetInt(&list, outside), std::numeric_limits<int>::min());
    }
    macroParamListSetInt(list, std::string(25, 'n'), 1);
    EXPECT_EQ(macroParamGetName(&list, 2), std::string(19, 'n'));
}
