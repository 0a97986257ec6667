/*
 * Fills fields of a small dialog described in the test itself, calls the field callbacks directly
 * and reads back what they left there. The bolt fields are filled from the first standard the
 * catalogue returns. The second test sets the direct modification switch first by its function and
 * then by the toolbar button.
 */
#include "dialogs/options/preference_fields.h"

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "described.h"
#include "dialogs/controls/field_helpers.h"
#include "indexa/bolts.h"
#include "support/system.h"

namespace drive = fenestra::drive;

TEST(PreferenceFields, KeepAnglesInRangeAndOfferTheCatalogsBolts) {
    constexpr char dialog[] = "test_preferences";
    System system;
    system.NewModel();
    describe(system, R"(dialog test_preferences {
      text ProjectNorth TYPE double; text BeamSkewLimit TYPE double; text ColumnSkewLimit TYPE double
      optionmenu sp_standard TYPE char LENGTH 79; optionmenu sp_size TYPE char LENGTH 79
    })");
    ASSERT_TRUE(diaShowKitDialog(dialog, dialog, nullptr) && diaSetCurrentDialog(dialog));
    // It starts at -1, which none of the checks expects, so a field that gives no value fails the
    // comparison.
    const auto valueOf = [](const char* field) {
        double value = -1;
        diaGetFieldValue(field, &value);
        return value;
    };
    // Whole turns are taken off or added: 725 - 720 = 5, -30 + 360 = 330, -725 + 1080 = 355. 360
    // itself is kept and doesn't become 0.
    for (const auto& [typed, kept] : {std::pair(725, 5), {-30, 330}, {-725, 355}, {360, 360}}) {
        diaFieldSetDouble("ProjectNorth", typed);
        EXPECT_EQ(diaFormatProjectNorthValueCB(dialog, "ProjectNorth"), 0);
        EXPECT_EQ(valueOf("ProjectNorth"), kept);
    }
    const auto limit = [&](const char* field, double value) {
        diaFieldSetDouble(field, value);
        return diaFormatSkewLimitValueCB(dialog, field);
    };
    // 91 is refused with the result 12. An accepted limit returns 0 and is copied to the other
    // field, in both directions.
    EXPECT_EQ(limit("BeamSkewLimit", 91), 12);
    EXPECT_EQ(limit("BeamSkewLimit", 30), 0);
    EXPECT_EQ(valueOf("ColumnSkewLimit"), 30);
    EXPECT_EQ(limit("ColumnSkewLimit", 10), 0);
    EXPECT_EQ(valueOf("BeamSkewLimit"), 10);

    const std::string standard = catalogs::BoltCatalog_i::Get()->GetStandards(0).at(0);
    EXPECT_EQ(diaSetBoltStandardField(standard.c_str()), 1);
    // Setting the standard alone must also put a size, "Default", into the second field.
    EXPECT_EQ(drive::Text(dialog, "sp_standard") + ' ' + drive::Text(dialog, "sp_size"), standard + " Default");
    EXPECT_TRUE(drive::Choose(dialog, "sp_size", "20")) << drive::Dump(dialog);
}

TEST(PreferenceFields, TheDirectModificationButtonSwitchesBothWays) {
    System system;
    system.NewModel();
    for (const bool on : {false, true}) {
        diaSetDirectModificationSwitch(on);
        EXPECT_EQ(optOptions_c::Get().GetBool("QZ_ENABLE_PLACING_TOOL"), on);
    }
    // Now the button is the source, and both the getter and the option must follow it. It is
    // another option than the one checked in the first loop.
    for (const bool on : {false, true}) {
        ASSERT_TRUE(drive::SetToolOption("main_frame", "DirectModificationButton", on ? "1" : "0"));
        EXPECT_EQ(diaGetDirectModificationSwitch(), on);
        EXPECT_EQ(optOptions_c::Get().GetBool("QZ_ENABLE_DIRECT_MANIPULATION_MODIFICATION_ON_SELECTION"), on);
    }
}
