/*
 * Drives the application from outside in three ways: by a macro, by a separate program that opens
 * a saved model, and by requests over a socket to a running window. The first two compare text
 * dumps of models, so that two runs, or a state before and after a rollback, have to agree to the
 * letter. The third measures how long idle calls take. The tests with other processes first use a
 * host program to save the model that they work on.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <sstream>
#include <thread>

#include "components/played_application.h"
#include "fenestra/services.h"
#include "os/environment.h"
#include "os/process.h"
#include "scriva/macro.h"
#include "support/host_program.h"
#include "support/socket_client.h"
#include "support/system.h"
#include "testing/test_macros.h"

// Tests that somebody else writes: macros, and programs that load the library.

namespace {

// Parameters 1 and 2 are the folder and the name of the new model. The third names the button that
// answers the question about the model before, and is left out in the first run, which has none to
// close. The dump of the welds comes last, and the test waits for that file.
constexpr const char* macro = R"(
action("FileNew")
if param(3) ~= "" then push("close_confirm_dialog", param(3)) end  -- of the model before
set("NewModelDialog", "DirectoryOptionMenu", param(1))
set("NewModelDialog", "ModelNameTextField", param(2))
push("NewModelDialog", "NewModelOkButton")

action("ColumnProperties")
set("column_attrib", "bottom", "0")
set("column_attrib", "top", "3600")
push("column_attrib", "ok")
action("CreateColumn")
pick("View_01 window_1", 0, 0, 0)
pick("View_01 window_1", 6000, 0, 0)
action("CreateBeam")
pick("View_01 window_1", 0, 0, 3600)
pick("View_01 window_1", 6000, 0, 3600)
action("Interrupt")

action("SelectAll")
action("AutoConnection")
push("diaAutoConnection", "connect")
callback("acmdTestSetSavePoint")

action("NumberModified")
action("SelectAll")
action("CreateAssemblyDrawings")
callback("acmdTestCreateReport")
set("dia_ask_value", "ValueTF", "assembly_list;assemblies.qzr")
push("dia_ask_value", "ask_ok")

callback("acmdTestExportModelState", "objectpos_v4,positions")
callback("acmdTestExportModelState", "solids_v4,solids")
callback("acmdTestExportModelState", "screws_v2,screws")
callback("acmdTestExportModelState", "welds,welds")
)";

}  // namespace

TEST(TestingInterface, AMacroGivesTheSameDumpsInEachRun) {
    System system;
    os::SetEnv("TMP", system / "");  // where the copies that run lie
    writeFile(system / "frame.lua", macro);
    // Runs are separated by commas and the parts of a run by semicolons: a name, the script, then
    // its parameters. The job ends with the folder, so adding "first" or
    // "second;close_confirm_save" completes it.
    const std::string job = "frame;" + system / "frame.lua" + ';' + system / "" + ';';
    qztRunMacroWithParameters((job + "first," + job + "second;close_confirm_save").c_str());
    const std::string last = system / "second/welds.tfr";
    // The macros go on while events are processed, so the loop keeps that going until the last
    // file of the second run appears. The count keeps a stuck macro from hanging the test.
    for (int i = 0; i < 20000 && !std::filesystem::exists(last); ++i) das_processevents(1);
    os::UnsetEnv("TMP");
    ASSERT_TRUE(std::filesystem::exists(last)) << system.TakeLog();

    for (const char* file : {"positions.tfr", "solids.tfr", "screws.tfr", "welds.tfr"})
        EXPECT_EQ(readFile(system / "first" + '/' + file), readFile(system / "second" + '/' + file)) << file;
    const std::string screws = readFile(system / "second/screws.tfr");
    EXPECT_NE(screws.find("BOLT20*"), std::string::npos);
    // The length follows the star, so this text would mean a bolt whose length starts with a zero.
    EXPECT_EQ(screws.find("BOLT20*0"), std::string::npos) << screws;
    EXPECT_NE(readFile(system / "second/assemblies.qzr").find("HEA400"), std::string::npos);
    rpc_CloseAllConnections();
}

TEST(TestingInterface, AProgramOfItsOwnCopiesThePartsOfAModelAndTakesThatBack) {
    HostProgram host;
    const HostProgram::Result_s made = host.Run(R"(action FileNew
set NewModelDialog ModelNameTextField Portal
push NewModelDialog NewModelOkButton
run acmd_create_part_by_two_points beam pos#0:0:0;0:0:3600
run acmd_create_part_by_two_points beam pos#6000:0:0;6000:0:3600
run acmd_create_part_by_two_points beam pos#0:0:3600;6000:0:3600
action acmd_save_model)");
    EXPECT_EQ(made.code, 0) << made.output;

    const std::string model = host.home / "VorskGirdexModels/Portal", output = host.home / "driver.txt";
    // Starts with an emptied environment holding just the variables listed, so nothing set for the
    // tests reaches the driver.
    auto driver =
        os::Start("/usr/bin/env",
                  {"-i", "PATH=/usr/bin:/bin", "HOME=" + host.home.path().string(), "USERNAME=tester", runFolder() + "/bin/driver", model},
                  {.folder = host.home.path(), .output = output});
    ASSERT_TRUE(driver);
    // No exit code within the time allowed counts as -1, which fails here.
    EXPECT_EQ(driver->Wait(100000).value_or(-1), 0);
    EXPECT_EQ(readFile(output),
              "open: done\nsavepoint: done\nselect all: done\ncopy: done\nroll back: done\nsave: done\nopen again: done\n");

    const auto dump = [&](const std::string& name) { return readFile(model + '/' + name + ".tfr"); };
    // Counts the lines of a dump that describe a part; each comparison adds 0 or 1.
    const auto parts = [&](const std::string& name) {
        int count = 0;
        std::istringstream lines(dump(name));
        for (std::string line; std::getline(lines, line);) count += line.find("Type:PART") != line.npos;
        return count;
    };
    EXPECT_EQ(parts("before"), 3) << dump("before");
    // Three parts and six more from copying.
    EXPECT_EQ(parts("copied"), 9);
    // Whole dumps are compared, so a rollback that restores the number of parts but alters one of
    // them is noticed too.
    EXPECT_EQ(dump("rolled_back"), dump("before"));
    EXPECT_EQ(dump("opened_again"), dump("before"));
}

TEST(TestingInterface, AProgramWithAWindowAnswersAtOnce) {
    using namespace std::chrono_literals;
    if (!std::filesystem::exists(runFolder() + "/bin/libvorskgirdex_presenter.so")) GTEST_SKIP() << "built without windows";
    HostProgram host;
    host.Run("action FileNew\nset NewModelDialog ModelNameTextField Hall\npush NewModelDialog NewModelOkButton\naction acmd_save_model");
    // Offscreen, so no display is needed. The runtime folder decides where the socket is made, so
    // its path below starts from the same home.
    host.environment = {{"QT_QPA_PLATFORM", "offscreen"}, {"XDG_RUNTIME_DIR", host.home.path()}};
    auto running = host.Start({host.home / "VorskGirdexModels/Hall"}, host.home / "window.txt");
    ASSERT_TRUE(running);
    // The process id is part of the name, so the path is known once the program runs. The loop
    // waits up to 600 * 100 ms, a minute.
    const std::string socket = host.home / "vorskgirdex/" + std::to_string(running->Id()) + ".sock";
    for (int i = 0; i < 600 && !std::filesystem::exists(socket); ++i) std::this_thread::sleep_for(100ms);
    SocketClient client(socket);
    ASSERT_TRUE(client.isConnected) << readFile(host.home / "window.txt");
    ASSERT_NE(client.AskAnother(R"({"id":1,"method":"create","params":{"class":"TestingApiVG210"}})").find(R"("result":1)"),
              std::string::npos);

    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 50; ++i)
        ASSERT_NE(client.AskAnother(R"({"id":1,"method":"call","params":{"object":1,"method":"MacroIsRunning"}})").find(R"("status":0)"),
                  std::string::npos);
    // With a pause of 50 ms at each call, 50 calls would take 2.5 s and exceed the limit.
    EXPECT_LT(std::chrono::steady_clock::now() - start, 2s) << "a pause between two idle calls takes 50 ms";
    running->Stop();
}
