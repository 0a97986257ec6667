#include "shell/startup/appl_crash.h"

#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <optional>

#include "base/process/appl_resources.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/crash.h"
#include "os/environment.h"
#include "os/process.h"

namespace {

constexpr size_t longestCommand = 511;

int startThread = 0;
std::string handlerCommand;  // with %d for the numbers

// The template with the numbers in the places of its integer conversions; nothing when it has other or too many conversions.
std::optional<std::string> formatCommand(const std::string& text, const std::array<int, 3>& numbers) {
    std::string command;
    size_t used = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            command += text[i];
        } else if (i + 1 < text.size() && text[i + 1] == '%') {
            command += text[++i];
        } else {
            const size_t letter = text.find_first_not_of("0123456789", i + 1);
            if (letter == std::string::npos || std::string_view("diuxX").find(text[letter]) == std::string_view::npos) return {};
            if (letter > i + 3 || used == numbers.size()) return {};
            const char format[] = {'%', '0', '*', text[letter], 0};  // a width always comes with leading zeros
            char number[128];
            std::snprintf(number, sizeof number, format, std::atoi(text.substr(i + 1, letter - i - 1).c_str()), numbers[used++]);
            command += number;
            i = letter;
        }
    }
    return command.size() <= longestCommand ? std::optional(command) : std::nullopt;
}

// In a thread of its own, while the one that failed waits
void applRunExternalExceptionHandler(int code) {
    fflush_unlocked(stdout);  // the last lines of the log; the thread that failed may hold its lock
    if (handlerCommand.empty()) return;
    const auto command = formatCommand(handlerCommand, {getpid(), startThread, code});
    const auto words = os::SplitCommandLine(command.value_or(""));
    if (words.empty()) return;
    if (auto program = os::Start(words.front(), {words.begin() + 1, words.end()})) program->Wait();
}

}  // namespace

void applInstallCrashHandler() {
    startThread = gettid();
    handlerCommand = os::GetEnv("QZ_EXTERNAL_EXCEPTION_HANDLER");
    if (!formatCommand(handlerCommand, {})) {
        logPrintf(2, "Error: QZ_EXTERNAL_EXCEPTION_HANDLER may hold three %%d at most and 511 characters: '%s'\n", handlerCommand.c_str());
        handlerCommand.clear();
    }
    const std::string log = applGetCrashLogName();
    if (tool_get_file_size(log) > 0) tools::SaveFile(log, "");
    os::InstallCrashHandler(applRunExternalExceptionHandler, log);
}

std::string applGetCrashLogName() {
    const std::string program = applGetProcessFileName();
    const bool mayWrite = access(applGetApplicationFolder().c_str(), W_OK) == 0;
    return (mayWrite ? program : os::KnownFolder(os::Folder_e::Data) + '/' + tools::GetFileName(program)) + ".crash.log";
}

std::string applGetProcessFileName() { return applGetApplicationFileName(); }
