/*
 * Plays script lines against a newly made model and compares the main frame's status text with
 * what a user should read. Most checks go through after(), which clears the earlier messages, runs
 * its lines and returns the text that is left. Model, selection and running command carry over
 * from one call to the next within a test, so the order of the checks matters. Lines that are
 * meant to fail are run directly instead, because after() demands success.
 */
#include <gtest/gtest.h>

#include "base/messages/message_status.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// A user who starts an action that can do nothing reads why; one for whom it works does not.

namespace {

// Prompt and info are cleared before the first line runs, so a message from an earlier call can't
// satisfy the next expectation. Selection and running command stay as they were. A line that fails
// is reported with its text, and the rest still run.
std::string after(std::initializer_list<std::string> lines) {  // what the status line tells
    msgClearPrompt();
    msgClearInfo();
    for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    return daf_getstatusbartext("main_frame", "status_text_1");
}

}  // namespace

TEST(IdleActions, TellWhyNothingHappens) {
    System system;
    system.NewModel();
    after({R"(run acmd_create_column "" pos#0:0:0)", "action UnselectAll"});
    const std::string part = std::to_string(model::store::Db().Ids(DB_PART).at(0));

    // The second round proves that the hint comes again when the same useless action is repeated,
    // and not just the first time.
    for (int times = 0; times < 2; ++times)
        EXPECT_EQ(after({"action GroupObjects"}), "Select at least two objects that belong to no group first.");
    EXPECT_EQ(after({"action MergeMarks"}), "Select at least two marks of one view first that say the same.");
    EXPECT_EQ(after({"action DeleteSelected"}), "Select what to delete first.");
    EXPECT_EQ(after({"action SaveSharedAsSingleUser"}), "Open the list of File > Open, and right-click the shared model there.");
    EXPECT_TRUE(after({"action WindLoad"}).starts_with("The component for wind loads is not installed."));
    EXPECT_EQ(after({"action AreaLoadProperties", "objects " + part, "push diaLoadMAreaLoad get"}),
              "No other values were found: select an object that this dialog is for.");
    for (const auto& [action, button] : {std::pair("PartProperties", "part_attrib save_as"),
                                         {"SinglePartDrawingProperties", "wdraw_dial save_as"},
                                         {"ImportParts", "macro_1000008 saveas"}})
        EXPECT_EQ(after({std::string("action ") + action, std::string("push ") + button}),
                  "Type a name first: the values are saved under it.");
    EXPECT_EQ(after({"action UnselectAll", "action CopyTranslate", "push Copy dia_copy_apply"}), "Select objects first.");
    // The part has to be selected again, since UnselectAll above emptied the selection. With it
    // the adaptivity menu still has nothing to work on, but zooming and hiding do, and so stay
    // silent.
    after({"objects " + part});
    EXPECT_EQ(after({"menu main_menu Detailing/Adaptivity/Fixed"}), "Select bars, surface treatments or components first.");
    EXPECT_EQ(after({"action ZoomSelected"}), "");
    EXPECT_EQ(after({"action HideSelected"}), "");
    // The part was hidden a line earlier but can still be selected by its id, so the deletion has
    // to mention the one object that the user can't see.
    EXPECT_EQ(after({"objects " + part, "action DeleteSelected"}), "Hidden among the deleted: 1. Undo brings them back.");
    EXPECT_EQ(model::store::Db().Count(DB_PART), 0u);
}

TEST(IdleActions, TellWhetherThereIsAnythingToHide) {
    System system;
    system.NewModel();
    after({R"(run acmd_create_column "" pos#0:0:0)"});
    const std::string part = "objects " + std::to_string(model::store::Db().Ids(DB_PART).at(0));
    EXPECT_EQ(after({part, "action HideUnselected"}), "Everything is selected: there is nothing to hide.");
    // A second column 6000 away gives the action something to hide, so the same selection now
    // yields no message.
    EXPECT_EQ(after({R"(run acmd_create_column "" pos#6000:0:0)", part, "action HideUnselected"}), "");
}

TEST(StatusLine, TellsWhatTheCommandWaitsForUntilItEnds) {
    System system;
    system.NewModel();
    const auto locks = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_2")); };
    // Saving doesn't end the beam command: its result is put before the prompt that still waits,
    // joined by " -- ". Once the result is cleared, the prompt stands alone again.
    EXPECT_EQ(after({"action CreateBeam", "action acmd_save_model"}), "Model saved. -- Pick first position");
    EXPECT_EQ(after({"action LockX"}), "Pick first position");
    EXPECT_NE(locks().find('X'), std::string::npos);
    // Key 27 is Escape. It ends the command, and with it go both the prompt and the X lock that
    // was set meanwhile.
    EXPECT_EQ(after({"action acmd_save_model", "key 27"}), "");
    EXPECT_EQ(locks().find('X'), std::string::npos);
}

TEST(StatusLine, TellsOfBoltsThatMissTheirParts) {
    System system;
    system.NewModel();
    after({"action PartProperties", "set part_attrib profile PL200*10", "push part_attrib ok",
           "run acmd_create_part_by_two_points beam pos#0:0:0;1000:0:0"});
    const std::string bolt = "run acmd_create_bolt \"\" obj#" + std::to_string(model::store::Db().Ids(DB_PART).at(0));
    EXPECT_EQ(after({bolt + " pos#100:0:0;900:0:0"}), "");
    // The beam runs along y = 0 and its plate is 200 wide, so bolts at y = 3000 are far outside
    // it.
    EXPECT_TRUE(after({bolt + " pos#100:3000:0;900:3000:0"}).starts_with("Bolts that go through none of the parts"));
}

TEST(StatusLine, TellsOfAPartOfWhichNothingIsLeft) {
    System system;
    system.NewModel();
    const auto tells = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    after({"action PadFootingProperties", "set diaConcretePadFooting top 230", "set diaConcretePadFooting bottom 0",
           "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 2000,1500", "action Interrupt"});
    after({"action CutWithLine", R"(pick "View_01 window_1" 2000 900 100)", "keyin 0,0", "keyin 4000,0"});
    // This point chooses the side of the line y = 0 to cut away. The footing at 2000,1500 lies
    // wholly on that side, so the line must return false, which after() would count as a failure.
    EXPECT_FALSE(vgRunScriptLine("keyin 0,3000", nullptr));
    EXPECT_TRUE(tells().starts_with("Nothing is left of FOOTING")) << tells();
    EXPECT_EQ(after({"action Interrupt", "action NumberModified"}),
              "Numbering finished. Their shape can't be made as it was drawn: Concrete\\1")
        << "that cuts nothing, and names it by its mark";
    after({"action Undo", "action Undo"});

    const std::string footing = std::to_string(model::store::Db().Ids(DB_PART).at(0));
    after({"run acmd_create_cut_with_polygon \"\" obj#" + footing + " posc#2500:0:0;6000:0:0;6000:3000:0;2500:3000:0"});
    // The cut spans x from 2500 to 6000. Moved by -1500 it spans 1000 to 4500 and swallows the
    // footing at x = 2000.
    after({"objects " + std::to_string(model::store::Db().Ids(DB_ANTIMATERIAL).at(0)), "action MoveTranslate", "set Move dx -1500"});
    EXPECT_FALSE(vgRunScriptLine("push Move dia_move_apply", nullptr));
    EXPECT_TRUE(tells().starts_with("Nothing is left of FOOTING")) << tells();
    after({"push Move dia_move_ok"});
}
