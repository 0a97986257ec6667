#include <gtest/gtest.h>

#include <filesystem>

#include "support/host_program.h"

// Somebody starts the program for the first time, on a machine that has never seen it.

namespace fs = std::filesystem;

static const std::string frame =  // as README shows it
    "   2 x BEAM         HE300A       S235JR         6000 mm  P\\2\n"
    "   4 x COLUMN       HE400A       S235JR         2000 mm  P\\1\n";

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
