#include <gtest/gtest.h>

#include <filesystem>

#include "support/host_program.h"

// The program itself, on a machine that has never seen it.

namespace fs = std::filesystem;

static const std::string frame =  // as README shows it
    "   2 x BEAM         HEA300       S235JR         6000 mm  P\\2\n"
    "   4 x COLUMN       HEA400       S235JR         2000 mm  P\\1\n";

TEST(FirstRun, ShowsASmallModelFromTheFirstClickToTheSavedFile) {
    HostProgram program;
    for (const std::string name : {"New model", "New model 1"}) {  // and once more: nothing is replaced
        auto session = program.Start({}, program.home / "output.txt");
        EXPECT_EQ(session->Wait(60000), 0);
        const std::string output = readFile(program.home / "output.txt"), folder = program.home / ("VorskGirdexModels/" + name);
        EXPECT_EQ(output.find("Could not be done"), std::string::npos) << output;
        EXPECT_TRUE(output.ends_with("> model\n" + folder + "\n" + frame)) << output;
        EXPECT_TRUE(fs::exists(folder + '/' + name + ".db1"));
        EXPECT_FALSE(fs::exists(folder + '/' + name + ".db1.locked"));
    }
}

TEST(Leaving, KeepsOrForgetsTheWorkAsTheUserAnswers) {
    const struct {
        const char *answer, *parts;
    } cases[] = {{"1", "   1 x COLUMN       HEA400       S235JR         2000 mm  not numbered\n"}, {"2", "   no parts\n"}};
    for (const auto& [answer, parts] : cases) {
        HostProgram program;
        const std::string begin = "action FileNew\npush NewModelDialog NewModelOkButton\nrun acmd_create_column \"\" pos#0:0:0\n";
        EXPECT_EQ(program.Run(begin + "answer Exit " + answer + "\naction ExitProgram\n").code, 0);
        const std::string folder = program.home / "VorskGirdexModels/New model";
        const std::string output = program.Run("log off\nmodel\n", {folder}).output;  // opened from the command line
        EXPECT_TRUE(output.ends_with("> model\n" + folder + "\n" + parts)) << output;
    }
}
