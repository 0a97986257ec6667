#include "base/process/appl_command_line.h"

#include <filesystem>
#include <string_view>

#include "base/options/appl_settings_file.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "os/path.h"
#include "os/text.h"

namespace {

std::string model, macro;
std::vector<std::string> settingsFiles;
bool withoutApplications = false, startedByOtherProgram = false;

std::string placeOf(const char* file) {  // it is read when an open model has made its own folder the current one
    const auto found = os::FindPath(file);
    std::error_code error;
    return found ? std::filesystem::absolute(*found, error).string() : file;
}

}  // namespace

void applLogCommandLine(int argc, const char* const* argv) {
    const std::string now = tools::get_current_date_string(false) + " " + tools::get_current_time_string(false);
    if (argc == 0) return logPrintf(1, "%s Program started without parameters.\n", now.c_str());
    std::string lines = now + " Program started with parameters:\n";
    for (int i = 0; i < argc; ++i) {
        lines += std::string("  ") + argv[i];
        if (*argv[i] == '-' && i + 1 < argc) lines += std::string(" ") + argv[++i];
        lines += '\n';
    }
    logText(1, lines + '\n');
}

int applParseCommandLine(int argc, const char* const* argv) {
    for (int i = 0; i < argc; ++i) {
        const std::string_view argument = argv[i];
        const auto is = [&](const char* word) { return os::CompareNoCase(argument, word) == 0; };
        const char letter = argument.size() > 1 && argument[0] == '-' ? argument[1] : 0;
        if (argument.find("/app:") != std::string_view::npos) continue;
        if (letter == 'I' || letter == 'i' || letter == 'm') {
            if (++i == argc) break;
            if (letter == 'I') applReadSettingsFile(argv[i], 0);
            if (letter == 'i') settingsFiles.push_back(placeOf(argv[i]));
            if (letter == 'm') macro = placeOf(argv[i]);
        } else if (argument.starts_with('-')) {
            startedByOtherProgram |= is("-Embedding");
        } else if (argument == "NO_JOINTS") {
            withoutApplications = true;
        } else if (!is("regserver") && !is("unregserver") && argument != ".") {
            model = argument;
        }
    }
    return 1;
}

const std::string& applGetCommandLineModel() { return model; }
void applSetCommandLineModel(const char* path) { model = path ? path : ""; }
const std::vector<std::string>& applGetExtraSettingsFiles() { return settingsFiles; }
const std::string& applGetCommandLineMacro() { return macro; }
bool applIsWithoutApplications() { return withoutApplications; }
bool applIsStartedByOtherProgram() { return startedByOtherProgram; }
