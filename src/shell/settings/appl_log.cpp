/*
 * Works out the paths of the session's log files and connects the printing of the dialog kit, the
 * model and the logger. A path is built from options and the user name when it is first asked for;
 * for "log" and "err" it then stays, and a path set beforehand is used instead.
 */
#include "shell/settings/appl_log.h"

#include <cstdlib>
#include <string_view>

#include "base/kit/callback.h"
#include "base/messages/message_log.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "commands/kit/definition_files.h"
#include "corpa/model/model.h"
#include "fundora/directory.h"
#include "fundora/log.h"

namespace {

std::string sessionLog, errorLog, otherLog;

// Anything but exactly "log" or "err" shares otherLog, the empty extension included.
std::string& logFileOf(std::string_view extension) { return extension == "log" ? sessionLog : extension == "err" ? errorLog : otherLog; }

std::string firstText(std::initializer_list<const char*> options) {  // of the first option that has one
    for (const char* option : options)
        if (std::string text = optOptions_c::Get().GetString(option); !text.empty()) return text;
    return {};
}

std::string applBuildLogFilePath(const std::string& extension) {
    std::string name = firstText({"QZ_LOG_FILE_NAME", "APPL_ERROR_LOG"});
    if (name.empty()) name = "VorskGirdex";
    name = name + '_' + applGetUserName();
    // With QZ_LOG_FILE_NAME "run" and the user "anna", name is run_anna here, and the extension is
    // added only if there is one.
    return applJoinPath(firstText({"QZ_LOGPATH", "QZ_RUNPATH"}), extension.empty() ? name : PathEnsureExtension(name, extension));
}

void applLoggerPrint(const std::string& text) { logText(1, text); }

int grDisplayMemoryInUseCB() {  // nobody counts: the menu entry is kept for scripts
    logPrintf(1, "Memory in use: %d (d=%d)\n", 0, 0);
    return 0;
}

}  // namespace

DA_CALLBACK(grDisplayMemoryInUseCB);

const char* applGetLogFilePath(const char* extension) {
    const std::string ending = extension ? extension : "";
    std::string& path = logFileOf(ending);
    // otherLog is built at each call, as it may hold the path for a different extension. Such a
    // call changes the text behind a pointer returned earlier.
    if (path.empty() || &path == &otherLog) path = applBuildLogFilePath(ending);
    return path.c_str();
}

void applSetLogFilePath(const char* extension, const std::string& path) { logFileOf(extension) = path; }

const char* applGetUserName() {
    static std::string name;
    // Being static, the string outlives the call, but the next call assigns it again.
    name = std::getenv("USERNAME") ? db_get_username() : "qz_client";
    return name.c_str();
}

int applSetUpLogger() {
    kit_set_display_handler(logger::KitMessagesToNUL);
    model::Model_i::Get()->SetPrintFunctions(applLoggerPrint, applLoggerPrint);
    logger::SetExternalPrintHandler([](int level, const char* text) { diaMessageLogWrite(diaMessageChannelOfKind(level), text, true); });
    return 0;
}
