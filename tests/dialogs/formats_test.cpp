/*
 * Checks how text in dialog fields is turned into stored values and back. The first test calls the
 * formatter directly, with the kind of value and the direction as numbers. The second types into a
 * described dialog, so that the format callbacks run as they do for a user and may also change a
 * neighbouring field.
 */
#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/described.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/conversion.h"

namespace drive = fenestra::drive;

TEST(TextFieldFormatter, ShowsAndReadsEachKindOfValue) {
    System system;
    const int units = conversion::get_units();
    const struct {
        int kind, type;
        const char *text, *answer;
    } cases[] = {{diaValueYesNo, 1, "albl_Yes", "Yes"}, {diaValueYesNo, 1, "1", "No"},     {diaValueYesNo, 2, "YES", "albl_Yes"},
                 {diaValueInteger, 2, "0x1F", "31"},    {diaValueInteger, 2, "o17", "15"}, {diaValueInteger, 2, "0", "0"},
                 {diaValueText, 2, " a ", " a "},       {100, 2, "2.5", "2500"},           {100, 1, "2500", "2.5"},
                 {100, 3, "2,5 kN", "2,5 kN"}};
    for (const auto& [kind, type, text, answer] : cases) {
        const std::string shown = static_cast<const char*>(diaTextFieldFormatter_c(text, kind).Format(type));
        EXPECT_EQ(kind == 100 && type == 1 ? shown.substr(0, 3) : shown, answer) << text;  // with the user's decimals
    }
    EXPECT_EQ(diaTextFieldFormatter_c("", 10).Format(2), nullptr);
    // Text that is only partly a number is refused with null, so a slip can't be stored as 0 or as
    // its leading 2.
    for (const auto& [kind, slip] : {std::pair(int(diaValueInteger), "many"), {diaValueInteger, "2l0"}, {10, "2l0"}, {100, "2l0"}})
        EXPECT_EQ(diaTextFieldFormatter_c(slip, kind).Format(2), nullptr) << "is no 0: " << slip;
    // Formatting must leave the global units as they were.
    EXPECT_EQ(conversion::get_units(), units);
}

TEST(ValueFormats, ANewDistanceSwitchesItsDirectionOn) {
    System system;
    describe(system, R"(dialog test_copy {
        checkbutton copy_x_direction_enable
        text dx TYPE char FORMATCALLBACK dia_format_length_text_callback
        text gap TYPE double FORMATCALLBACK diaInputLengthFormatPositiveValueCB
        text variable TYPE char FORMATCALLBACK diaFormatVariableTableVariableNameCB
    })");
    diaShowKitDialog("Copy", "test_copy", nullptr);
    drive::Type("Copy", "dx", "100");
    for (const auto& [typed, isOn] : {std::pair("100.004", false), {"100.01", true}}) {
        // Cleared before each typing, so a tick can come only from this change. 100.004 is too
        // near to 100 to count as new, 100.01 is not.
        drive::SetCheck("Copy", "copy_x_direction_enable", false);
        drive::Type("Copy", "dx", typed);
        EXPECT_EQ(diaIsCheckBoxOn("copy_x_direction_enable"), isOn) << typed;
    }

    drive::Type("Copy", "gap", "-20");
    double gap = 0;
    diaGetFieldValue("gap", &gap);
    // The sign is dropped rather than the input refused.
    EXPECT_EQ(gap, 20);
    drive::Type("Copy", "gap", "1e300");
    diaGetFieldValue("gap", &gap);
    EXPECT_EQ(gap, 20) << "no length";
    drive::Type("Copy", "variable", "plate width");
    // A space is replaced, since the field holds a variable's name.
    EXPECT_EQ(drive::Text("Copy", "variable"), "plate_width");
}
