/*
 * Runs the help and about actions and compares what the user, or the host's viewer, gets to see.
 * Each test creates its System first, because the actions and dialogs run inside it. An address
 * goes from a dialog's HELPURL, or from the action, to the registered callback; another function
 * turns an address into the viewer's parameters.
 */
#include "dialogs/frame/help.h"

#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "described.h"
#include "dialogs/frame/help_viewer.h"
#include "fundora/misc.h"

namespace drive = fenestra::drive;

TEST(Help, GoesToTheHostsViewerOrSaysThatThereIsNone) {
    System system;
    system.Answer("not installed", 1);
    ASSERT_TRUE(drive::RunAction("Help"));

    describe(system, R"(dialog test_help HELPURL whole { container box HELPURL inner { text a }; text b; pushbutton help CLASS HELP })");
    diaDisplayKitDialog("test_help", "test_help", nullptr);
    EXPECT_EQ(diaGetHelpUrl("test_help", "a") + diaGetHelpUrl("test_help", "b") + diaGetHelpUrl("none", "a"), "innerwhole");
    static std::string shown;
    // The string is static so that the lambda can reach it without a capture.
    diaSetHelpViewerCB([](const char* address) { shown += std::string(address) + ' '; });
    drive::RunAction("Help");
    drive::RunAction("ReleaseNotes");
    system.Press("test_help", "help");
    diaSetHelpViewerCB(nullptr);
    EXPECT_EQ(shown, "cover rel_cover whole ");
}

TEST(Help, AddressesBecomeParametersOfTheViewer) {
    System system;
    // Each row holds address, target and query. The value of redirect is decoded and moved to the
    // front, and TARGET takes its place. %2F becomes a slash, broken escapes such as %zz stay, and
    // without a redirect nothing is decoded.
    const char* const cases[][3] = {{"go?redirect=x%2Fy&b=1", "x/y", "go?redirect=TARGET&b=1"},
                                    {"go?a=1&redirect=%41%zz%4", "A%zz%4", "go?a=1&redirect=TARGET"},
                                    {"cover%41", "cover%41", "cover%41"}};
    for (const auto& [address, target, query] : cases) {
        char* const parameters = diaGetHelpViewerParameters(address);
        EXPECT_EQ(parameters, target + (" enu " + unx_get_version_text()) + ' ' + query);
        diaFreeHelpViewerParameters(parameters);
    }
    // Characters are replaced one for one, such as the dot by x and the bar by I.
    EXPECT_EQ(diaMakeTipName("a.b|", "c!%\\@$"), "axbIcep_ad");
}

TEST(Help, StartsNoProgramForAnAddress) {
    System system;
    const std::string program = system / "program";
    writeFile(program, "#!/bin/sh\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    optOptions_c::Get().SetString("QZ_SUPPORT_FAQ_ADDRESS", program);
    drive::RunAction("FrequentQuestions");
    optOptions_c::Get().SetString("QZ_SUPPORT_FAQ_ADDRESS", "");
    EXPECT_NE(drive::Dump("Message 1 dialog").find("could not be opened"), std::string::npos);
}

TEST(Help, TellsTheVersion) {
    System system;
    ASSERT_TRUE(drive::RunAction("About"));
    const std::string shown = drive::Dump("about_bramix_dialog");
    for (const std::string& text : {std::string("Vorsk Girdex"), unx_get_version_text(), unx_get_revision_date_text()})
        EXPECT_NE(shown.find(text), std::string::npos) << shown;
}
