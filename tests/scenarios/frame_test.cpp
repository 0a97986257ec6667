#include <gtest/gtest.h>

#include <filesystem>

#include "commands/acmd_command_stack.h"
#include "fenestra/services.h"
#include "model/lifecycle/open_model.h"
#include "model/lifecycle/save_as.h"
#include "shell/startup/appl_model_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// A detailer's day: the same small frame by picks, by typed positions and by a script, changed, copied, numbered, saved and opened again.

namespace fs = std::filesystem;

namespace {

// What the model contains, without its folder.
std::string parts() {
    const std::string summary = applGetModelSummary();
    return summary.substr(summary.find('\n') + 1);
}

constexpr const char* frame =
    "   1 x BEAM         HEA300       S235JR         6000 mm  not numbered\n"
    "   2 x COLUMN       HEA400       S235JR         2000 mm  not numbered\n";

class Frame : public testing::Test {
protected:
    Frame() { system.NewModel("frame"); }
    ~Frame() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
    }
    void Play(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
    void Draw() {
        Play({R"(run acmd_create_column "" pos#0:0:0)", R"(run acmd_create_column "" pos#6000:0:0)",
              "run acmd_create_part_by_two_points beam pos#0:0:0 pos#6000:0:0"});
    }

    System system;
};

}  // namespace

TEST_F(Frame, ComesOutTheSameByPicksByKeysAndByScript) {
    Draw();
    EXPECT_EQ(parts(), frame);

    system.NewModel("typed");
    Play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0", "keyin 6000,0"});
    EXPECT_EQ(parts(), frame);

    system.NewModel("picked");
    for (const char* command : {"action CreateColumn", "action CreateBeam"})
        Play({command, R"(pick "View_01 window_1" 0 0 0)", R"(pick "View_01 window_1" 6000 0 0)"});
    EXPECT_EQ(parts(), frame);
}

TEST_F(Frame, IsCopiedDeletedNumberedSavedAndOpenedAgain) {
    Draw();
    Play({"action SelectAll", "run acmdCopyOrMoveWithoutDialog COPY pos#0:0:0 pos#0:5000:0", "action Undo"});
    EXPECT_EQ(parts(), frame);
    Play({"action SelectAll", "answer Delete 1", "action DeleteSelected"});  // asked about, because the grid is selected too
    EXPECT_EQ(parts(), "   no parts\n");
    Play({"action Undo"});
    EXPECT_EQ(parts(), frame);
    Play({"action SelectAll", "run acmdCopyOrMoveWithoutDialog COPY pos#0:0:0 pos#0:5000:0", "action Undo", "action Redo",
          "action NumberModified", "action acmd_save_model"});
    const std::string numbered = parts();
    EXPECT_EQ(numbered,
              "   2 x BEAM         HEA300       S235JR         6000 mm  P\\2\n"
              "   4 x COLUMN       HEA400       S235JR         2000 mm  P\\1\n");

    const std::string saved = readFile(system / "frame/frame.db1");
    ASSERT_TRUE(cmdSaveModel_ci::cmdSaveModelAsFlag0("copy", system / ""));
    Play({R"(run acmd_create_column "" pos#0:9000:0)", "action acmd_save_model"});
    EXPECT_EQ(readFile(system / "frame/frame.db1"), saved) << "the first model stays as it was";
    ASSERT_TRUE(system.OpenModel("frame"));
    EXPECT_EQ(parts(), numbered);
    ASSERT_TRUE(system.OpenModel("copy"));
    EXPECT_NE(parts(), numbered);
}
