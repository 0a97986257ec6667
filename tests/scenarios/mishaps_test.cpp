#include <gtest/gtest.h>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fenestra/observer.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// Unusual orders and values, each of which has once gone wrong.

namespace drive = fenestra::drive;

namespace {

class Mishaps : public testing::Test {
protected:
    Mishaps() { system.NewModel(); }
    ~Mishaps() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
    }
    static void Play(std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static size_t Count(int type) { return model::store::Db().Count(type); }

    System system;
};

}  // namespace

TEST_F(Mishaps, ARecordedClickKeepsItsButton) {
    struct Recorder_s : fenestra::Observer_i {
        std::vector<drive::Operation_s> operations;
        void OnOperation(const drive::Operation_s& operation) override { operations.push_back(operation); }
    } recorder;
    Play({"plan"});
    fenestra::Attach(&recorder);
    drive::RunAction("CreatePolybeam");
    for (const double x : {0, 3000}) drive::Click("View_01 window_1", x, 0);
    drive::Click("View_01 window_1", 3000, 2000, 2);  // ends the line
    fenestra::Detach(&recorder);
    ASSERT_EQ(Count(DB_PART), 1u);
    for (const drive::Operation_s& operation : recorder.operations) drive::Run(operation, nullptr);
    EXPECT_EQ(Count(DB_PART), 2u);
}
