#include <gtest/gtest.h>

#include <filesystem>

#include "support/host_program.h"

// Somebody starts the program for the first time, on a machine that has never seen it.

namespace fs = std::filesystem;

TEST(FirstRun, ShowsASmallModelFromTheFirstClickToTheSavedFile) {
    HostProgram program;
    for (const std::string name : {"New model", "New model 1"}) {  // and once more: nothing is replaced
        auto session = program.Start({}, program.home / "output.txt");
        EXPECT_EQ(session->Wait(60000), 0);
        const std::string output = readFile(program.home / "output.txt"), folder = program.home / ("VorskGirdexModels/" + name);
        EXPECT_EQ(output.find("Could not be done"), std::string::npos) << output;
        EXPECT_NE(output.find("> model\n" + folder + '\n'), std::string::npos) << output;
        EXPECT_TRUE(fs::exists(folder + '/' + name + ".db1"));
        EXPECT_FALSE(fs::exists(folder + '/' + name + ".db1.locked"));
    }
}
