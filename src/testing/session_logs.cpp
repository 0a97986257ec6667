/*
 * Cuts the part that belongs to one test out of the session logs and runs commands given by
 * keyword. A mark remembers how long a log was, and saving copies what has come since; without a
 * mark set before, the copy starts at the beginning of the log. The marks and the values heard by
 * option listeners are shared by the whole process and not locked.
 */
#include "testing/session_logs.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <string_view>

#include "base/messages/message_log.h"
#include "base/options/opt_options.h"
#include "commands/named_callbacks.h"
#include "dialogs/frame/selection_switches.h"
#include "dialogs/object/class_dump.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/questions/ask_value.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_startup.h"
#include "testing/test_macros.h"

namespace {

// Only these two names are known, because the lookups never add one. The transparent comparison
// lets them search by string_view without making a string.
std::map<std::string, int64_t, std::less<>> marks = {{"log", 0}, {"err", 0}};
qztOptionValues_t heard;

// Opens the dialog of each class in turn: one that can't be shown is found without a user.
void displayClassDialogs(const char* dialog) {
    for (const od_class_info_t& one : od_list_classes(dialog)) {
        logPrintf(1, "%s,%d,\"%s\"\n", one.name.c_str(), one.number, one.component.c_str());
        // Flushed before the dialog opens, so that if it brings the process down, the last line in
        // the log names the class.
        qztFlushAllLogs();
        if (dia_set_object_dialog_class(dialog, one.number)) dia_open_object_dialog_by_name(dialog);
        dia_close_object_dialog(dialog);
    }
}

// The listener captures just the member pointer and writes to the static values, so it can outlive
// this call. T has to be the value type that the option's listeners take.
template <class T, class Member_t>
void listenTo(const char* option, Member_t member) {
    if (option) optOptions_c::Get().AddListener(option, std::function<void(T)>([member](T value) { heard.*member = value; }));
}

}  // namespace

int qztMarkSessionLog(const char* log) {
    if (const auto mark = marks.find(std::string_view(log ? log : "")); mark != marks.end()) mark->second = applGetLogSize(log);
    return 0;
}

int qztSaveSessionLog(const char* log, const char* file) {
    int isWritten = 0;
    if (const auto mark = marks.find(std::string_view(log ? log : "")); file && mark != marks.end()) {
        // A log that is now shorter than its mark gives length 0 instead of a huge unsigned size.
        // With a mark of 100 and a log of 250, 150 bytes are read.
        std::string text(static_cast<size_t>(std::max<int64_t>(applGetLogSize(log) - mark->second, 0)), '\0');
        std::ifstream all(applGetLogFilePath(log), std::ios::binary);
        // Binary mode keeps file offsets equal to the byte counts. A file that can't be opened or
        // ends too early fails the read, and the half-filled text is dropped.
        if (!all.seekg(mark->second).read(text.data(), static_cast<std::streamsize>(text.size()))) text.clear();
        // SaveFile runs first, so an empty text is still handed to it, although the result is then
        // 0.
        isWritten = tools::SaveFile(file, text) && !text.empty();
    }
    logPrintf(1, "%s %s written (ret=%d)\n", file ? file : "", log ? log : "", isWritten);
    return isWritten;
}

int qztFlushAllLogs() {
    std::fflush(stdout);
    std::fflush(stderr);
    applFlushLogs();
    return 0;
}

void qztFlushLogsWhenAsked() {
    // Being set is enough: an empty value or "0" turns it on as well.
    if (std::getenv("QAT_ALWAYS_FLUSH_LOGS")) qztFlushAllLogs();
}

int qztDumpEnvironmentToLog() {
    logPrintf(1, "=====\n");
    for (char** variable = environ; variable && *variable; ++variable)
        if (tools::EqualIgnoringCase(std::string_view(*variable).substr(0, 3), "QZ_")) logPrintf(1, "%s\n", *variable);
    logPrintf(1, "=====\n");
    return environ != nullptr;
}

// The dialog gets qztSetSelectionMask as the function to call with the answer.
int qztSetSelectionMode() { return diaAskValue(qztSetSelectionMask, "Set selection mask", "Mask:", false); }

int qztSetSelectionMask(const char* mask) {
    // Without a mask this only reports the current one. atoi turns a text without a leading number
    // into 0, which is then set as the mask.
    if (mask && *mask) {
        diaSetSelectionSwitchMask(std::atoi(mask));
        logPrintf(1, "Set selection mask = %d\n", std::atoi(mask));
    }
    logPrintf(1, "Current selection mask = %d\n", diaGetSelectionSwitchMask());
    return 0;
}

int qztExtendedCommand(const char* keyword, const char* argument) {
    // A null argument is turned down even for DELETE_MESSAGE_DIALOG, which doesn't use it. The 1
    // at the end means that the keyword was known, not that its work succeeded.
    if (!keyword || !argument) return 0;
    const std::string_view word = keyword;
    if (word == "CLEAR_SESSION_LOG") {
        qztMarkSessionLog(argument);
    } else if (word == "SAVE_SESSION_LOG") {
        // The argument is part of the file name: "log" is saved to vg_log.tfl in the current
        // directory.
        qztSaveSessionLog(argument, ("vg_" + std::string(argument) + ".tfl").c_str());
    } else if (word == "LOG_ENTRY") {
        logText(1, argument);
        qztFlushAllLogs();
    } else if (word == "ERRLOG_ENTRY") {
        std::fputs(argument, stderr);
        qztFlushAllLogs();
    } else if (word == "RUN_MACRO") {
        qztStartMacro(argument, false, false);
    } else if (word == "RUN_PARAMETRIC_MACRO") {
        qztRunParametricMacro(argument);
    } else if (word == "DELETE_MESSAGE_DIALOG") {
        diaHideMessageDialog();
    } else {
        return 0;
    }
    return 1;
}

int qztTarvoExtendedCommand(const char* keyword, const char* const* arguments, int count) {
    if (!keyword || !arguments) return 0;
    logPrintf(1, "qztTarvoExtendedCommand %s\n", keyword);
    for (int i = 0; i < count; ++i)
        if (arguments[i]) logPrintf(1, " Arg[%d]=\"%s\"\n", i, arguments[i]);

    const std::string_view word = keyword;
    if (word == "DISPLAY_CLASS_DIALOGS" && count > 0 && arguments[0]) displayClassDialogs(arguments[0]);
    if (word == "DELETE_MESSAGE_DIALOG") diaHideMessageDialog();
    if (word == "EXECUTE_PANORA_COMMMAND" && count > 2) acmd_execute_named_callback(arguments, count);
    // The listener commands take exactly one argument, the option's name. Repeating one adds
    // another listener.
    if (count != 1) return 0;
    if (word == "SET_BOOL_OPTION_LISTENER_TEST") listenTo<bool>(arguments[0], &qztOptionValues_t::truth);
    if (word == "SET_INT_OPTION_LISTENER_TEST") listenTo<int>(arguments[0], &qztOptionValues_t::integer);
    if (word == "SET_DOUBLE_OPTION_LISTENER_TEST") listenTo<double>(arguments[0], &qztOptionValues_t::number);
    if (word == "SET_STRING_OPTION_LISTENER_TEST") listenTo<const std::string&>(arguments[0], &qztOptionValues_t::text);
    return 0;
}

// A reference to the live values: what a listener hears later shows through it, so a caller that
// compares has to copy first.
const qztOptionValues_t& qztGetOptionListenerValues() { return heard; }
