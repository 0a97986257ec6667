/*
 * Crashes a child process in several ways and checks what its crash handler leaves behind. The
 * parent test passes a folder and a way to crash through environment variables; the disabled step
 * installs the handler, names the files to keep and crashes. The parent then judges by the exit
 * code and by what lies in the folder.
 */
#include "os/crash.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <cstdlib>
#include <fstream>

#include "steps.h"
#include "support/folders.h"

TEST(CrashStep, DISABLED_Fail) {
    const std::string folder = getenv("CRASH_FOLDER"), how = getenv("CRASH_STEP");
    os::InstallCrashHandler(
        [&](int code) {
            std::ofstream(folder + "/called") << std::hex << static_cast<unsigned>(code);
            // A second crash inside the callback; the parent still expects the first code and exit
            // code 255.
            if (how == "twice") raise(SIGSEGV);
        },
        folder + "/crash.log");
    os::AddCrashFile(folder + "/history");
    os::AddCrashFile(folder + "/missing");
    // Leaves a mark if exit handlers run. The parent expects none, so the handler must end the
    // process without them.
    std::atexit([] { std::ofstream(std::string(getenv("CRASH_FOLDER")) + "/exit list") << "ran"; });
    // An exception that leaves a thread's function ends in std::terminate, so this case needs no
    // raise.
    if (how == "exception") std::thread([] { throw std::runtime_error("lost"); }).join();
    if (how == "stack") {
        const auto endless = [](const auto& self, int depth) -> int {
            volatile char room[10'000] = {};
            // Adding to the result after the call keeps this from being a tail call, which could
            // become a loop that needs no stack.
            return depth < 0 ? 0 : self(self, depth + 1) + room[depth % 10'000];
        };
        endless(endless, 0);
    }
    raise(how == "division" ? SIGFPE : SIGSEGV);
}

TEST(Crash, LeavesATraceAndCallsTheApplicationOnce) {
    for (const auto& [how, code] : {std::pair{"address", "c0000005"},
                                    {"division", "c0000094"},
                                    {"exception", "e0000006"},
                                    {"stack", "c0000005"},
                                    {"twice", "c0000005"}}) {
        const TemporaryFolder folder;
        writeFile(folder / "history", "saved");
        EXPECT_EQ(runStep("CrashStep.*", {{"CRASH_FOLDER", folder.path()}, {"CRASH_STEP", how}}), 255) << how;
        EXPECT_EQ(readFile(folder / "called"), code) << how;
        EXPECT_NE(readFile(folder / "crash.log").find("test_platform_os"), std::string::npos) << "a trace";
        EXPECT_FALSE(std::filesystem::exists(folder / "exit list"));
        int reports = 0;
        // A report is a folder of its own with a copy of the saved file; the registered file that
        // doesn't exist must not prevent it.
        for (const auto& entry : std::filesystem::directory_iterator(folder.path()))
            reports += entry.is_directory() && readFile(entry.path() / "history") == "saved";
        EXPECT_EQ(reports, 1);
    }
}
