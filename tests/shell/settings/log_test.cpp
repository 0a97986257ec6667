/*
 * Checks how the path of a log file is put together from options and the user's name, and what the
 * usage log writes for an event. Both tests work through the one set of options that the process
 * shares, so they set values, look at the result and put the options back.
 */
#include "shell/settings/appl_log.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/options/opt_options.h"
#include "shell/settings/appl_usage_log.h"
#include "support/system.h"

TEST(LogFiles, LieWhereAndAreNamedAsOptionsTell) {
    System system;
    const std::string session = applGetLogFilePath("log");
    // The log folder goes before the run path, and the log file name before the older option.
    // Slashes in a user's name become underscores, so that it can't lead into another folder.
    const struct {
        const char *folder, *runPath, *name, *oldName, *user, *path;
    } cases[] = {
        {"/logs", "/run", "", "", "anna", "/logs/VorskGirdex_anna.txt"},
        {"", "/run", "", "old", "anna", "/run/old_anna.txt"},
        {"", "", "run.txt", "old", "anna", "run.txt_anna.txt"},
        {"/logs", "", "", "", "a/../b.txt", "/logs/VorskGirdex_a_.._b.txt"},
        {"/logs", "", "", "", nullptr, "/logs/VorskGirdex_qz_client.txt"},
    };
    const char* const names[] = {"QZ_LOGPATH", "QZ_RUNPATH", "QZ_LOG_FILE_NAME", "APPL_ERROR_LOG"};
    optOptions_c& options = optOptions_c::Get();
    std::vector<std::string> before;
    for (const char* name : names) before.push_back(options.GetString(name));
    for (const auto& [folder, runPath, name, oldName, user, path] : cases) {
        const char* const values[] = {folder, runPath, name, oldName};
        for (int i = 0; i < 4; ++i) options.SetString(names[i], values[i]);
        // A null user stands for a variable that isn't set at all.
        user ? setenv("USERNAME", user, 1) : unsetenv("USERNAME");
        EXPECT_STREQ(applGetLogFilePath("txt"), path);
        EXPECT_EQ(applGetLogFilePath("log"), session) << "the session's own logs stay";
    }
    for (int i = 0; i < 4; ++i) options.SetString(names[i], before[i]);
    setenv("USERNAME", "tester", 1);
}

TEST(UsageLog, GetsALineForEachEvent) {
    System system;
    optOptions_c& options = optOptions_c::Get();
    applWriteUsageLine("Start");  // nobody has asked for it
    options.SetString("QZ_USAGE_DATA_FILE", system / "usage.csv");
    applWriteUsageLine("Start");
    applWriteUsageLine("OpenModel,SingleUser");
    applWriteUsageLine(nullptr);
    options.SetString("QZ_USAGE_DATA_FILE", "");
    const std::string lines = readFile(system / "usage.csv");
    // A line has six commas of its own. The second event brings one more in its text, which makes
    // 6 + 7, and null adds no line.
    EXPECT_EQ(std::ranges::count(lines, ','), 6 + 7) << lines;
    EXPECT_NE(lines.find(",tester,21.0"), std::string::npos) << lines;
    EXPECT_NE(lines.find(",Start\n"), std::string::npos) << lines;
}
