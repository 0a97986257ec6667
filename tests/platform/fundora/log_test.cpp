/*
 * Checks where a message goes: to standard output, to an external handler, to the error log and to
 * logs in the model folder, and how failed assertions and fatal faults are reported. Handlers,
 * limits and the open log belong to the process, not to a test. Those that capture local variables
 * are therefore removed before the test returns, and counts are compared with their value before.
 */
#include "fundora/log.h"

#include <gtest/gtest.h>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "support/folders.h"

TEST(Log, ReachesStreamHandlerAndErrorLog) {
    const TemporaryFolder folder;
    std::string shown;
    logger::SetExternalPrintHandler([&](int level, const char* text) {
        shown += std::to_string(level) + text;
        logPrintf(1, "from the handler\n");  // to the stream only, not back into the handler
    });
    // The folder "logs" does not exist yet. The first error can't reach the file, but the log must
    // try again later, so the second one does.
    mainInitializeErrorLog(folder / "logs/model.err", true);
    const int64_t before = logger::GetTotalMessageCount();

    testing::internal::CaptureStdout();
    // 3000 letters show that a long message is neither cut nor dropped.
    logPrintf(1, "%s %.1f\n", std::string(3000, 'x').c_str(), 0.5);
    logText(2, "Error: 100%s\n");  // a finished text is no format
    std::filesystem::create_directories(folder / "logs");
    logText(2, "Error: second\n");
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              std::string(3000, 'x') + " 0.5\nfrom the handler\nError: 100%s\nfrom the handler\nError: second\nfrom the handler\n");
    EXPECT_EQ(shown, "1" + std::string(3000, 'x') + " 0.5\n2Error: 100%s\n2Error: second\n");
    EXPECT_EQ(readFile(folder / "logs/model.err"), "Error: second\n") << "the folder came later than the log";
    // Three messages, and one more from the handler for each.
    EXPECT_EQ(logger::GetTotalMessageCount() - before, 6);

    mainCloseErrorLog();
    logger::SetExternalPrintHandler({});
}

TEST(Log, CountsBrokenExpectationsAndShowsTheFirst) {
    std::string shown;
    mainSetAssertDisplay([&](std::string_view text, std::string_view, int) { shown += text; });
    // Leaves room for just one more display, whatever was counted before. The true expectation
    // uses none of it, "a" takes it and "b" is only printed.
    mainSetMaxAssertCount(mainGetAssertCount() + 1);
    testing::internal::CaptureStdout();
    EXPECT_TRUE(qzAssert(1 + 1 == 2, "sum"));
    EXPECT_FALSE(qzAssert(false, "a"));
    // Folder and ending are cut from the source's name, also with backslashes.
    EXPECT_FALSE(mainReportAssert("b", "C:\\source\\e3_initjob.cpp", 7));
    const std::string lines = testing::internal::GetCapturedStdout();
    EXPECT_EQ(shown, "a");
    EXPECT_NE(lines.find("Assertion failed: a, log_test "), std::string::npos) << lines;
    EXPECT_NE(lines.find("Assertion failed: b, e3_initjob 7\n"), std::string::npos) << lines;
    mainSetAssertDisplay({});
}

TEST(Log, AFatalFaultCallsTheApplicationBeforeTheEnd) {
    dbv::SetAssertExitCallback([](const char*, int line, const char* message) { fprintf(stderr, "%s in %d", message, line); });
    // The call runs in a child process, since it ends the program. The callback's text is looked
    // for in the child's error output.
    EXPECT_EXIT(dbv::FatalAssert("store.cpp", 12, "broken page"), testing::ExitedWithCode(3), "broken page in 12");
    dbv::SetAssertExitCallback({});
}

TEST(Log, KeepsLogsOfTheModelSmall) {
    const TemporaryFolder folder;
    // No model is open yet, so there is no folder to write to.
    EXPECT_FALSE(logger::LogPrintToFileInModelFolder("logs/sharing.log", "x"));
    db_initjobname(folder.path().string());
    EXPECT_TRUE(logger::LogPrintToFileInModelFolder("logs\\sharing.log", "%d\n", 1));
    EXPECT_FALSE(logger::LogPrintToFileInModelFolder("../outside.log", "x"));
    // The log holds "1\n", two bytes. A limit of 2 leaves it alone, a limit of 1 moves it aside
    // under a name with a time stamp, and the next message starts a new file.
    EXPECT_FALSE(logger::LogSplitLargeFile("logs/sharing.log", 2));
    EXPECT_TRUE(logger::LogSplitLargeFile("logs/sharing.log", 1));
    EXPECT_TRUE(logger::LogPrintToFileInModelFolder("logs/sharing.log", "%d\n", 2));
    EXPECT_EQ(readFile(folder / "logs/sharing.log"), "2\n");
    EXPECT_EQ(tool_get_dir_nfiles("sharing_????????_??????.log", folder / "logs"), 1);
    db_set_jobname({}, {});
}
