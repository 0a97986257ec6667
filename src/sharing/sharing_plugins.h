#pragma once

// .NET components that bring files of their own into packets and out of them. Each step of sharing runs a command on all of them:
// "WriteOut", "WriteOutCommit", "ReadInStarting", "ReadIn", "ReadInCommit", "CreateStartSharingBackup", "RestoreStartSharingBackup".

#include <string>

struct SharingFailure_s {
    int code = 0;
    std::string message;
};

int shrRegisterPlugin(const std::string& name, bool reportsOnItsOwn);  // for the life of the process; 1

// The result of a run, by its number; also from another thread while shrRunPlugins waits. 1
int shrReportPluginResult(int run, bool isSuccess, int code, const std::string& message);

// Those that report on their own are waited for, ten minutes at most, or until the user cancels. False: one failed, the last of them is
// told.
bool shrRunPlugins(const std::string& command, const std::string& argument, SharingFailure_s* failure = nullptr);
