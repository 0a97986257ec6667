/*
 * Checks that a crash report contains the log files of the model that was open last.
 */
#include <gtest/gtest.h>

#include "fundora/directory.h"
#include "os/crash.h"
#include "shell/windows/error_report_files.h"
#include "support/system.h"

TEST(ErrorReport, HoldsTheFilesOfTheOpenModel) {
    System system;
    for (const char* model : {"a", "b"}) {
        writeFile(system / model + "/save_history.log", model);
        writeFile(system / model + "/logs/modelsharing.log", model);
        db_set_jobname(system / model, model);
        // Registering for model b replaces the files of model a, so both logs in the report read
        // "b".
        applRegisterErrorReportFiles();
    }
    db_set_jobname("", "");
    os::InstallCrashHandler({}, system / "crash.log");
    const std::string report = os::WriteCrashReport();
    os::InstallCrashHandler({}, "/dev/stderr");
    EXPECT_EQ(readFile(report + "/save_history.log") + readFile(report + "/modelsharing.log"), "bb");
    EXPECT_TRUE(std::filesystem::exists(report + "/VorskGirdex_tester.log"));
}
