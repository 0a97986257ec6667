/*
 * Checks how dialog fields turn stored values into shown text and typed text back into stored
 * values, for lengths, lists, temperatures, attributes and dates. A number picks the direction: 1
 * gives the text to show, 2 the value to store, 3 the typed text as the field takes it. An answer
 * is an untyped pointer, whose content depends on the direction and the type name, and null means
 * refused. The chosen units outlive a single call, so the fixture resets them around its tests.
 * Other tests drive open dialogs, where fields must be read back before the unit changes and
 * refreshed after it.
 */
#include <gtest/gtest.h>

#include <string>

#include "base/kit/kit_formatter.h"
#include "base/options/opt_options.h"
#include "base/tools/conversion_settings.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/unit_formatters.h"
#include "dialogs/options/unit_change.h"
#include "dialogs/parts/part_reading.h"
#include "fenestra/binding.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "fundora/date.h"
#include "model/operations/part_creation.h"
#include "support/system.h"

intptr_t da_callback_dia_format_length_callback(const da_args_t&);
intptr_t da_callback_dia_format_length_list_callback(const da_args_t&);
intptr_t da_callback_diaInputLengthFormatPositiveValueCB(const da_args_t&);
intptr_t da_callback_diaInputTemperatureFormatCB(const da_args_t&);

namespace {

// TearDown runs even when an assertion has stopped the test, so one that ends in feet or
// Fahrenheit does not pass these units on to the next.
class Units : public testing::Test {  // millimetres with two decimals, degrees Celsius with one
protected:
    void SetUp() override {
        Choose(1000, 30000);
        conversion::EnableDisplayInchMarkAfterFractions(false);  // a login before may have set it
    }
    void TearDown() override { Choose(1000, 30000); }
    // Calls the two option listeners directly, one with the unit and one with the decimals. A
    // dimension takes the code of the length plus 400, so length 1002 goes with dimension 1402.
    static void Choose(int length, int temperature) {
        for (const char* quantity : {"LENGTH", "DIMENSION", "TEMPERATURE"}) {
            const std::string name = quantity;
            const int unit = name == "TEMPERATURE" ? temperature : name == "LENGTH" ? length : length + 400;
            untMakeUnitOptionListener1()("QZ_UNIT_INPUT_" + name, unit);
            untMakeUnitOptionListener2()("QZ_UNITDECIMALS_INPUT_" + name, name == "TEMPERATURE" ? 1 : 2);
        }
    }
};

// Turns a refusal into a text that can be compared, because building a std::string from null is
// undefined. Use it only where the answer is characters; a stored double would be read as if its
// bytes were text.
std::string text(const void* answer) { return answer ? static_cast<const char*>(answer) : "(null)"; }
// Use it only where the answer points to a double, as for direction 2 with the type name "pro". A
// refusal becomes -1, so a test cannot tell it from a real -1.
double number(const void* answer) { return answer ? *static_cast<const double*>(answer) : -1; }

using Formatter_t = const void* (*)(int type, const void* value, const char* typeName);
const void* length(int type, const void* value, const char* typeName) {
    return untCreateLengthFormatter("d", "f", type, value, typeName, 10, false);
}
const void* temperature(int type, const void* value, const char* typeName) {
    return untApplyTemperatureFormatter("d", "f", type, value, typeName, 300);
}

}  // namespace

// Stored lengths are millimetres whatever the user has chosen. With "pro" the stored side is a
// double, with "QZ_MACRO" it is a text, so the same number is passed or expected in both forms.
TEST_F(Units, LengthFieldsShowTheUnitOfTheUser) {
    const double stored = 1234.5;
    EXPECT_EQ(text(length(1, &stored, "pro")), "1234.50");
    EXPECT_EQ(number(length(2, "[12.25]", "pro")) + number(length(2, "12.25", "pro")), 24.5);
    EXPECT_EQ(text(length(3, "12,25", "pro")), "12,25") << "a typed text is taken";
    EXPECT_EQ(text(length(1, "abc", "proCharField")), "(null)");
    // A text has to be a number to its very end: "36oo" starts with digits but ends in letters,
    // and "1.2.3" has a second point.
    for (const char* kind : {"pro", "QZ_MACRO", "proCharField"})
        for (const char* typed : {"", "abc", "36oo", "1.2.3"}) EXPECT_EQ(length(2, typed, kind), nullptr) << kind << ' ' << typed;
    EXPECT_EQ(text(length(2, "12,25", "QZ_MACRO")), "12.25");
    EXPECT_EQ(text(length(2, "3.175", "QZ_MACRO")), "3.175") << "also the decimals that are not shown";

    // 1234.5 mm are 1.2345 m, shown as 1.23 with two decimals. The other way, 1.5 m are stored as
    // 1500.
    Choose(1002, 30000);  // metres
    EXPECT_EQ(text(length(1, &stored, "pro")), "1.23");
    EXPECT_EQ(text(length(1, "1234.5", "QZ_MACRO")), "1.23");
    EXPECT_EQ(number(length(2, "1.5", "pro")), 1500);
    EXPECT_EQ(text(length(2, "[1.5]", "QZ_MACRO")), "1500.00");

    Choose(1005, 30000);  // feet, inches and fractions
    const int units = conversion::get_units();
    // 14.75 inches, or 374.65 mm: one foot, two inches and three quarters.
    const double imperial = 14.75 * 25.4;
    EXPECT_EQ(text(length(1, &imperial, "pro")), "1'-2\"3/4");
    EXPECT_DOUBLE_EQ(number(length(2, "1'-2\"3/4", "pro")), imperial);
    EXPECT_EQ(length(2, "abc", "pro"), nullptr);
    EXPECT_EQ(text(untApplyLengthTextFormatter("d", "f", 2, "2\"", "x")), "50.8");
    // 1/32 inch lies halfway between nothing and 1/16, and is shown as 1/16.
    const double fine = 25.4 / 32;
    EXPECT_EQ(text(untCreateLengthFormatter("d", "f", 1, &fine, "pro", 14, false)), "1/16\"") << "dimensions are not finer";
    Choose(1006, 30000);  // the same without feet
    EXPECT_EQ(text(length(1, &imperial, "pro")), "14\"3/4");
    EXPECT_EQ(text(untApplyLengthTextFormatter("d", "f", 1, "374.65", "x")), "14\"3/4");
    // Formatting without feet must leave the shared conversion settings as they were, or other
    // users of them would lose their feet, too.
    EXPECT_EQ(conversion::get_units(), units);
    EXPECT_FALSE(conversion::get_use_only_inches());
}

TEST_F(Units, AttributesKeepWhatIsTypedOrRefuseIt) {
    const auto stored = [](int quantity, const char* typed) {
        return text(untApplyCommonFormatter("d", "f", 2, typed, "QZ_MACRO", quantity));
    };
    // With quantity -2 only whole numbers pass: 2.7 has a fraction, and 3000000000 is above
    // 2147483647, the largest 32-bit integer. With -1 the text is kept as typed, even its
    // brackets, which a length would lose.
    constexpr int whole = -2, none = -1;
    EXPECT_EQ(stored(whole, "-27"), "-27.0000000000");
    for (const char* typed : {"2.7", "3000000000"}) EXPECT_EQ(stored(whole, typed), "(null)") << typed;
    EXPECT_EQ(stored(none, "[HOLD]"), "[HOLD]");
}

TEST_F(Units, FieldsNameTheirFormat) {
    // Calls a field's callback with its arguments packed as integers, in the order dialog, field,
    // direction, value and type name. The result is an address again and is read like that of a
    // formatter called directly.
    const auto answer = [](da_handler_t format, int type, const void* value) {
        return reinterpret_cast<const void*>(da_call(format, DA_FORMAT,
                                                     {reinterpret_cast<intptr_t>("d"), reinterpret_cast<intptr_t>("f"), type,
                                                      reinterpret_cast<intptr_t>(value), reinterpret_cast<intptr_t>("pro")}));
    };
    const double stored = 1500, kelvin = 293.15;
    Choose(1002, 30000);  // metres
    EXPECT_EQ(text(answer(da_callback_dia_format_length_callback, 1, &stored)), "1.50");
    EXPECT_EQ(number(answer(da_callback_dia_format_length_callback, 2, "1.5")), 1500);
    // The callback for positive values drops the sign from what was typed.
    EXPECT_EQ(text(answer(da_callback_diaInputLengthFormatPositiveValueCB, 3, "-1.5")), "1.5");
    EXPECT_EQ(text(answer(da_callback_dia_format_length_list_callback, 1, "2*1500 250")), "2*1.5 0.25");
    EXPECT_EQ(text(answer(da_callback_diaInputTemperatureFormatCB, 1, &kelvin)), "20.0");
}

TEST_F(Units, NewDistancesSwitchTheirDirectionOn) {
    const TemporaryFolder folder;
    writeFile(folder / "copy.ail",
              "dialog test_copy \"Copy\" {\n  text dx TYPE char LENGTH 80 FORMATCALLBACK dia_format_length_text_callback\n"
              "  checkbutton copy_x_direction_enable \"x\"\n  text level TYPE int FORMATCALLBACK diaLimitIntegerCB\n}\n");
    ASSERT_EQ(das_readail((folder / "copy.ail").c_str(), nullptr), 0);
    ASSERT_EQ(dad_displaydialog("Copy", "test_copy", nullptr), 0);
    // Switches the button off again after reading it, so each call sees only what its own distance
    // did. The start value -1 fits neither expectation if the field cannot be read.
    const auto isOnAfter = [](const char* distance) {
        EXPECT_TRUE(fenestra::drive::Type("Copy", "dx", distance));
        int32_t isOn = -1, off = 0;
        dad_getfieldvalue("copy_x_direction_enable", &isOn);
        dad_setfieldvalue("copy_x_direction_enable", &off);
        return isOn;
    };
    EXPECT_EQ(isOnAfter("100"), 1);
    EXPECT_EQ(isOnAfter("100.004"), 0) << "the same distance";
    EXPECT_EQ(isOnAfter("100.01"), 1);
    // The formula gives 100, which differs from the 100.01 before it, so it counts as a new
    // distance.
    EXPECT_EQ(isOnAfter("=2*50"), 1);
    EXPECT_TRUE(fenestra::drive::Type("Copy", "level", "12"));
    EXPECT_EQ(fenestra::drive::Text("Copy", "level"), "10");
    dad_deletedialog("Copy");
}

TEST_F(Units, ListsOfLengthsGoBothWays) {
    const auto list = [](int type, const char* value) { return text(untApplyListFormatter("d", "f", type, value, "x", 10)); };
    Choose(1002, 30000);
    EXPECT_EQ(list(1, "2*1500 250"), "2*1.5 0.25");
    EXPECT_EQ(list(2, "[2*1.5 0.25]"), "2*1500 250");
    EXPECT_EQ(list(3, "[2*1.5 0.25]"), "2*1.5 0.25");
    EXPECT_EQ(list(3, "1.5 x 2"), "(null)") << "without one of them the others would stand elsewhere";
    dad_deletedialog("Message 1 dialog");  // which tells it
    // A length with its own inch mark ignores the chosen metres: 6" are 152.4 mm.
    EXPECT_EQ(list(2, "2*1,5 6\""), "2*1500 152.4");
    EXPECT_EQ(list(2, ""), "(null)");
    Choose(1005, 30000);  // feet, inches and fractions
    // A bare number counts as inches here: 3 gives 76.2 mm, and 1'-0"1/2 is 12.5 inches or 317.5
    // mm.
    EXPECT_EQ(list(2, "2*1'-0\"1/2 3"), "2*317.5 76.2");
    EXPECT_EQ(list(1, "2*317.5 76.2"), "2*1'-0\"1/2 3\"");
}

TEST_F(Units, TemperaturesAreHeldInKelvin) {
    const double stored = 293.15;
    EXPECT_EQ(text(temperature(1, &stored, "pro")), "20.0");
    // Fahrenheit: 20 degrees Celsius times 1.8 plus 32 are 68.
    Choose(1000, 30001);
    EXPECT_EQ(text(temperature(1, &stored, "pro")), "68.0");
    EXPECT_NEAR(number(temperature(2, "68", "pro")), 293.15, 1e-9);
    EXPECT_EQ(text(temperature(2, "68", "QZ_MACRO")), "293.1500000000");
    // A difference is only scaled, without the offset between the scales: 18 / 1.8 = 10 kelvin.
    EXPECT_EQ(text(untApplyTemperatureDifferenceFormatter("d", "f", 2, "18", "QZ_MACRO", 300)), "10.0000000000");
}

TEST_F(Units, DatesAreWallClockValues) {
    const auto date = [](int type, const char* value, int quantity = 401) {
        return text(untApplyDateFormatter("d", "f", type, value, "QZ_MACRO", quantity));
    };
    const std::string stored = std::to_string(tools::DateAndTimeToSeconds(9, 6, 2030, 14, 3, 11));
    EXPECT_EQ(date(1, stored.c_str()), "09.06.2030");
    EXPECT_EQ(date(1, stored.c_str(), 403), "09.06.2030 14:03:11");
    // The time is stored even by the quantity that shows only the day.
    EXPECT_EQ(date(2, "09.06.2030 14:03:11"), stored);
    EXPECT_EQ(date(1, "0") + date(1, "-2147483648"), "");
    // An emptied field stores the smallest 32-bit integer for no date, which is shown as empty
    // again, just as 0 is.
    EXPECT_EQ(date(2, ""), "-2147483648");
    // February has no 31st, and signed 32-bit seconds end on 19 January 2038, a day before the
    // last of these.
    for (const char* none : {"no date", "31.02.2027", "20.01.2038"})
        EXPECT_EQ(date(2, none), "(null)") << "refused, or the stored day would go";
}

TEST_F(Units, LabelsOfDialogsShowTheUnit) {
    const int frame = dao_createobject(1, "frame", "unit_frame", 4, {});
    const int dialog = dao_createobject(frame, "dialog", "unit_dialog", 4, {});
    const int group = dao_createobject(dialog, "group", "g", 4, {});
    // A unit label has a number other than 0, an underscore and at most one further part, which
    // may be empty. The others must keep their old text.
    const std::pair<const char*, bool> names[] = {
        {"Unitlabel_10_a", true}, {"Unitlabel_300_", true}, {"Unitlabel_10", false}, {"Unitlabel_10_y_z", false}, {"Unitlabel_0_a", false}};
    for (const auto& [name, isUnit] : names) dao_createobject(group, "textlabel", name, 4, {{"LABEL", "old"}});
    EXPECT_EQ(untListDialogs(), std::vector<int>{dialog});
    EXPECT_EQ(untOpenDialogName(dialog, "unit_frame") + untOpenDialogName(dialog, "other"), "unit_frame");
    EXPECT_EQ(untRefreshUnitLabels(dialog, "textlabel"), 2);
    for (const auto& [name, isUnit] : names) {
        std::string label;
        dao_getattributes(dao_findobject(dialog, "textlabel", name, 0), {{"LABEL", &label}});
        EXPECT_EQ(label == "old", !isUnit) << name;
    }
    untRefreshDialogsAfterUnitChange("");  // nothing of the dialogs' own yet
    dao_deleteobject(frame);
}

TEST(AChangeOfUnits, ReachesTheOpenDialogsAndKeepsWhatWasTyped) {
    namespace drive = fenestra::drive;
    constexpr const char* grid = "dia_grid_dialog";
    System system;
    system.NewModel();
    ASSERT_TRUE(drive::RunAction("CreateGrid"));
    EXPECT_TRUE(drive::Type(grid, "dia_grid_x0", "1524") && drive::Type(grid, "dia_grid_xcoord", "0 2*3048"));
    ASSERT_TRUE(drive::RunAction("PartProperties") && drive::Type("part_attrib", "profile", "IPE100"));
    dad_displaydialog("Options", "warning_message", nullptr);
    // The order matters: the fields are read back while their texts still fit the old unit, then
    // the options change, then the fields are filled in the new one.
    const auto shownIn = [&](int unit) {
        untReadBackDialogsAfterUnitChange("Options");
        optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", unit);
        optOptions_c::Get().SetInt("QZ_UNITDECIMALS_INPUT_LENGTH", 1);
        untRefreshDialogsAfterUnitChange("Options");
        EXPECT_STREQ(dad_getcurrentdialog(), "Options");
        return drive::Text(grid, "dia_grid_x0") + " | " + drive::Text(grid, "dia_grid_xcoord");
    };
    EXPECT_EQ(shownIn(1002), "1.5 | 0 2*3.048");
    EXPECT_EQ(shownIn(1005), "5' | 0\" 2*10'");
    // The first switch showed 1524 mm as 1.5 m. Coming back to 1524.0 instead of 1500.0 proves
    // that the value is held apart from its rounded text.
    EXPECT_EQ(shownIn(1000), "1524.0 | 0 2*3048");
    EXPECT_EQ(drive::Text("part_attrib", "profile"), "IPE100");
    const auto beam = dia_read_part(cmdCreateBeamByTwoPoints("", {0, 0, 0}, {6000, 0, 0}));
    EXPECT_TRUE(beam && beam->profile != "IPE100") << "nobody has applied it";
    system.Press("part_attrib", "cancel");
    system.Press(grid, "grid_close");
    dad_deletedialog("Options");
}

TEST(UnitTexts, BracketsAndFormats) {
    EXPECT_STREQ(untUnitFormat(3), "%.3f");
    DString_c value("[12.5]"), open("[12.5"), list("[[1 2]]"), empty;
    // Only a complete pair is taken off: "[12.5" counts as handled but stays as it is, and an
    // empty text gives false. The list version also removes nested pairs.
    EXPECT_TRUE(untUnbracket(&value) && untUnbracket(&open) && untListUnbracket(&list) && !untUnbracket(&empty));
    EXPECT_EQ(value + "|" + open + "|" + list, "12.5|[12.5|1 2");
    EXPECT_EQ(kitFormatter_c("d", "f", "v", "t").Format(4), nullptr);
}
