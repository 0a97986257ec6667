/*
 * Chooses the path of the error log and starts logging with it: a name from the options, or one
 * made of user and time, joined to the given folder.
 */
#include "model/lifecycle/model_error_log.h"

#include <cstdio>
#include <string>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/log.h"

namespace {

std::string timeStamp() {  // 20260103_091507
    int day = 0, month = 0, year = 0, hour = 0, minute = 0, second = 0;
    tools::get_current_date(day, month, year);
    tools::get_current_time(hour, minute, second);
    char text[64];
    std::snprintf(text, sizeof text, "%04d%02d%02d_%02d%02d%02d", year, month, day, hour, minute, second);
    return text;
}

}  // namespace

void cmdInitModelErrorLog(const char* logFolder) {
    // Null is reported here and then handled like an empty string.
    qzAssert(logFolder, "pLogFolder");
    std::string file;
    if (logFolder && *logFolder) {
        file = optOptions_c::Get().GetString("QZT_ERROR_LOG_FILE_NAME");
        // A name from the options is the same at each start, while a built one, such as
        // error_eva_20260103_091507.log, changes with the second.
        if (file.empty()) file = "error_" + db_get_username() + "_" + timeStamp() + ".log";
        file = applJoinPath(logFolder, file);
    }
    mainInitializeErrorLog(file, optOptions_c::Get().GetBool("QZT_ERROR_LOG_CLOSE_AFTER_EACH_WRITE"));
}
