/*
 * Drives the status bar and the message log through a running System and reads back what the user
 * would see. Status fields are addressed by number, message panes by the channel that belongs to a
 * message kind. The log test is one long sequence: its later checks build on the lines printed
 * before, so their order matters.
 */
#include "dialogs/frame/status_bar.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <thread>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_log.h"
#include "base/messages/status_message.h"
#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "fenestra/frames.h"
#include "fundora/log.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

std::string status(int field) { return daf_getstatusbartext("main_frame", ("status_text_" + std::to_string(field)).c_str()); }

}  // namespace

TEST(StatusBar, FollowsSwitchesPhaseAndSelection) {
    System system;
    system.NewModel();
    EXPECT_EQ(status(3), "Pan");
    EXPECT_TRUE(status(4).starts_with("Current phase: 1")) << status(4);

    ASSERT_TRUE(drive::ChooseMenu("main_menu", "Tools/Switches/Ortho"));
    EXPECT_EQ(status(2), "O " + std::string(15, ' ') + " 0 ");
    diaNumericSnapResetValues(diaSnapAll, 1);

    for (const char* place : {"pos#0:0:0", "pos#6000:0:0"}) system.Run("acmd_create_column", "", {place});
    selt_select_all_parts();
    EXPECT_EQ(status(5), "2 + 0 object(s) selected");
    // The field moves on at full hundreds, so 150 calls leave it at 100 and not at 150.
    for (int i = 0; i < 150; ++i) diaSetSelectedCountStatus(1);
    EXPECT_EQ(status(5), "100 + 0 object(s) selected") << "a growing selection shows every hundredth";
}

TEST(MessageLog, KeepsTheLastThousandLinesOfEachChannel) {
    System system;
    const auto pane = [](int kind) { return drive::Text("MessageDialog", diaMessagePaneName(diaMessageChannelOfKind(kind))); };
    for (int line = 1; line <= 1500; ++line) diaMessageLogPrintf(7, "line %d\n", line);
    ASSERT_TRUE(drive::ChooseMenu("main_menu", "Window/MessageDialog"));
    EXPECT_NE(pane(7).substr(0, 24).find(" - line 501\n"), std::string::npos);

    // A line may arrive in pieces: the stamp is written once, and a message of kind 0 in between
    // neither shows nor splits it.
    diaMessageLogPrintf(7, "one ");
    diaMessageLogPrintf(0, "dropped");
    diaMessageLogPrintf(7, "more\n");
    EXPECT_TRUE(pane(7).ends_with(" - one more\n")) << "one time stamp";
    EXPECT_EQ(std::ranges::count(pane(7), '\n'), 1000);
    // A text of 2000 characters must still end in a line break, or the next message would run on
    // behind it.
    diaMessageLogPrintf(7, "%s\n", std::string(2000, 'x').c_str());
    diaMessageLogPrintf(7, "next\n");
    EXPECT_NE(pane(7).find("xx\n"), std::string::npos);
    EXPECT_TRUE(pane(7).ends_with(" - next\n"));

    // The join makes sure the worker has logged its line before the pane is read; it appears with
    // the next message printed by the main thread.
    std::thread([] { logPrintf(9, "from a worker\n"); }).join();
    EXPECT_FALSE(pane(1).ends_with("from a worker\n")) << "the kit belongs to one thread";
    diaPrintStatusMessage("Saved", nullptr);
    EXPECT_TRUE(pane(1).ends_with("from a worker\n"));
    EXPECT_TRUE(pane(5).ends_with("Saved\n"));

    drive::ChooseMenu("main_menu", "Window/MessageDialog");
    // Starts at 1, so a value that was not stored cannot pass for hidden.
    int isVisible = 1;
    diaGetRegistryInt("GUI", "MessageDialog", "Visible", &isVisible);
    EXPECT_FALSE(isVisible || diaIsDialogDisplayed("MessageDialog"));
}
