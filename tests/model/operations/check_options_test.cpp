// The check marks of the menus, as a user sets them.

#include "model/operations/check_options.h"

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "dialogs/options/menu_switches.h"
#include "dialogs/options/model_settings.h"
#include "plana/drawings.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"
#include "view/table/e3_view.h"

namespace drive = fenestra::drive;

namespace {

std::string status(const char* field) { return daf_getstatusbartext("main_frame", field); }
void choose(const std::string& path) { EXPECT_TRUE(drive::ChooseMenu("main_menu", path)) << path; }

// A failed lookup counts as not ticked; on is read only once the call has succeeded.
bool isTicked(const char* entry) {
    int on = 0;
    return diaGetCheckValue(entry, &on) && on;
}

}  // namespace

// Each switch goes one full round. One that starts off is chosen and saved as on, chosen again
// with the model closed and so off, brought back to on by opening the model, and left off by the
// last choice.
TEST(CheckOptions, ReachTheViewsAndComeBackWithTheModel) {
    System system;
    system.NewModel();
    for (const auto& [entry, isOn] : {std::pair{"crossing_selection", &glCrossingSelectionOn},
                                      {"rollover_highlight", &sel_rollover_highlight_active},
                                      {"popup_select", &sel_get_popup_select},
                                      {"auto_rotation_center", &glAutoRotationCentreOn}}) {
        const bool before = isTicked(entry);
        EXPECT_EQ(isOn(), before) << entry;
        choose(std::string("tools/switches/") + entry);
        EXPECT_EQ(isOn(), !before) << entry;
        system.SaveModel();
        system.CloseModel();
        // Moves the switch away from what was saved. Without it the check after OpenModel would
        // pass even if opening restored nothing.
        choose(std::string("tools/switches/") + entry);
        system.OpenModel();
        EXPECT_EQ(isOn(), !before) << entry << " as it was saved";
        choose(std::string("tools/switches/") + entry);
    }
}

// Two passes, so that each entry is chosen once each way. The middle button starts from the other
// end: its first choice shows Scroll, its second Pan.
TEST(CheckOptions, ShowInTheStatusBar) {
    System system;
    for (const bool on : {true, false}) {
        choose("tools/switches/smart_select");
        EXPECT_TRUE(status("status_text_1").starts_with(on ? "Smart select is on." : "Smart select is off.")) << status("status_text_1");
        EXPECT_EQ(status("status_text_2").find('S') != std::string::npos, on);
        choose("tools/switches/middle_button_pan");
        EXPECT_EQ(status("status_text_3"), on ? "Scroll" : "Pan");

        choose("tools/logs/DisplayWithExternalViewer");
        // Neither 0 nor 1, so a value that was never stored fails in both passes.
        int stored = -1;
        diaGetRegistryInt("Options", "DisplayLogWithExternalViewer", "", &stored);
        EXPECT_EQ(stored, on);
    }
    EXPECT_FALSE(diaSetMenuCheckValue("Bell_enabled", 0));
    EXPECT_FALSE(diaSetMenuCheckValue("ortho_pick", 1)) << "an entry of the menu, but none of the switches";
}

TEST(CheckOptions, PoursAreSwitchedOnlyAfterAQuestion) {
    System system;
    system.NewModel();
    // Tick and model both start from off, because the first question expected is the one for
    // enabling.
    diaSetMenuCheckValue("pours_and_pour_breaks", 0);
    ApplyCheckOption("pours_and_pour_breaks", 0, 0);
    // The answer must be waiting before the entry is chosen, since the question comes up while the
    // command runs. Here expected is the state after the answer, on which tick, model and pour
    // break command must agree.
    const auto toggle = [&](const char* question, int answer, bool expected) {
        system.Answer(question, answer);
        choose("modeling/pours/pours_and_pour_breaks");
        EXPECT_EQ(isTicked("pours_and_pour_breaks"), expected);
        EXPECT_EQ(models().ArePoursShown(), expected);
        EXPECT_EQ(drive::RunAction("PourBreakProperties"), expected);
    };
    toggle("enable pours", 2, false);
    toggle("enable pours", 1, true);

    applView_t view;
    view.name = "pours";
    view.flags_a = 0x20000001;
    view.flags_c = 0x10000000;
    ASSERT_TRUE(models().InsertView(view));
    selt_select_object(SELT_ADD, addBeam(0), 0, SEL_PART);
    toggle("disable pours", 0, true);
    EXPECT_EQ(selt_count_selected(false), 1);
    toggle("disable pours", 1, false);
    EXPECT_EQ(selt_count_selected(false), 0);
    // Read again, as the local copy still has the old flags. The two words or-ed give 1 when
    // 0x20000000 and 0x10000000 are gone and the lowest bit has stayed.
    models().ReadView(view.id, view);
    EXPECT_EQ(view.flags_a | view.flags_c, 1u);
}

TEST(CheckOptions, OneColourModeOfDrawingsIsTicked) {
    System system;
    // The rows build on each other: the second Next goes on from mode 1, which the first one left.
    for (const auto& [chosen, ticked, mode] : {std::tuple{"chkDrawingColorModeNext", "chkDrawingColorModeBlackAndWhite", 1},
                                               {"chkDrawingColorModeNext", "chkDrawingColorModeGrayScale", 2},
                                               {"chkDrawingColorModeColor", "chkDrawingColorModeColor", 3}}) {
        system.Run("acmd_checkoption_callback", chosen);
        EXPECT_EQ(drawings::Drawings_i::Get()->GetColourMode(), mode);
        for (const std::string entry : {"chkDrawingColorModeBlackAndWhite", "chkDrawingColorModeGrayScale", "chkDrawingColorModeColor"})
            EXPECT_EQ(isTicked(entry.c_str()), entry == ticked) << entry;
    }
}

TEST(CheckOptions, AdaptivityShowsWhatTheSelectionAgreesOn) {
    constexpr int bars = 87, component = 5;
    System system;
    system.NewModel();
    const int fixed = addBeam(0), plain = addBeam(1000), other = addBeam(2000);  // only their attributes matter
    models().SetAttribute(fixed, "__Adaptivity", 2);
    // The ticks follow the selection only after the update call. Names are strung together, so two
    // ticks at once would give, say, offfixed and match no expected word.
    const auto ticked = [] {
        UpdateAdaptivityCheckOptions();
        std::string all;
        for (const std::string kind : {"default", "off", "relative", "fixed"})
            if (isTicked(("adaptivity_" + kind + "_checkoption").c_str())) all += kind;
        return all;
    };
    selt_select_object(SELT_ADD, fixed, 0, bars);
    EXPECT_EQ(ticked(), "fixed");
    selt_select_object(SELT_ADD, other, 0, component);
    EXPECT_EQ(ticked(), "") << "objects of two kinds have nothing in common";
    selt_unselect_object(other, 0);
    // Both are of one kind now, but fixed has the attribute 2 and plain has none, so no entry
    // speaks for both.
    selt_select_object(SELT_ADD, plain, 0, bars);
    EXPECT_EQ(ticked(), "");
    selt_unselect_object(fixed, 0);
    EXPECT_EQ(ticked(), "default");

    // The model takes 1 and 2 as they are, while 3 becomes 0.
    for (const auto& [option, taken] : {std::pair{3, 0}, {1, 1}, {2, 2}}) {
        optOptions_c::Get().SetInt("QZ_DEFAULT_ADAPTIVITY_TYPE", option);
        diaApplyModelSettingsFromOptions();
        EXPECT_EQ(models().GetDefaultAdaptivity(), taken);
    }
}
