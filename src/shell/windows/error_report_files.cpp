/*
 * Starts the list of crash files afresh at each call. The model folder is read at that moment, so
 * the call is needed again after another model is opened.
 */
#include "shell/windows/error_report_files.h"

#include "base/process/appl_path.h"
#include "fundora/directory.h"
#include "os/crash.h"
#include "shell/settings/appl_log.h"

void applRegisterErrorReportFiles() {
    os::ClearCrashFiles();  // of the model before
    const std::string folder = sysSystemDirectories_c::GetModelDirectory();
    for (const char* name : {"drawing_history.log", "save_history.log", "logs/modelsharing.log", "numberinghistory.txt", "options.ini"})
        os::AddCrashFile(applJoinPath(folder, name));
    for (const char* extension : {"log", "err"}) os::AddCrashFile(applGetLogFilePath(extension));
}
