/*
 * Answers questions in a test run in place of a user. The first call of kit_is_dialog_answered
 * reads the list of expected messages into ignoredDialogs, which later reads only add to. Each
 * call then tries the assert option first, and when that is on, the list isn't asked at all.
 */
#include "base/kit/unexpected_dialogs.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "base/options/opt_options.h"
#include "fundora/file.h"
#include "fundora/log.h"

namespace {

struct IgnoredDialog_s {
    int result;
    std::string beginning;
};
std::vector<IgnoredDialog_s> ignoredDialogs;

bool isAssertWanted() { return optOptions_c::Get().GetBool("QZT_ASSERT_DIALOGS_IN_NUNIT"); }

bool readListOfEnvironment() {
    const char* path = std::getenv("QZT_IGNORE_DIALOGS");
    if (path) kit_read_ignored_dialogs(path);
    return path;
}

}  // namespace

int kit_read_ignored_dialogs(const char* path) {
    constexpr size_t longestLine = 255;  // the rest counts as further lines
    const auto content = tools::LoadFile(path);
    const size_t before = ignoredDialogs.size();
    for (std::string_view rest = content ? *content : std::string_view(); !rest.empty();) {
        // A piece has at most 255 characters with its line feed, so the last 45 of a line of 300
        // are read as a line of their own.
        std::string_view line = rest.substr(0, std::min(rest.find('\n'), longestLine - 1) + 1);
        rest.remove_prefix(line.size());
        line = line.substr(0, line.find_first_of("\r\n"));
        // Without a blank the line is skipped, and a first word that is no number gives 0. "1 "
        // has an empty beginning, which fits every message.
        if (const size_t blank = line.find(' '); blank != line.npos)
            ignoredDialogs.push_back({std::atoi(std::string(line.substr(0, blank)).c_str()), std::string(line.substr(blank + 1))});
    }
    return static_cast<int>(ignoredDialogs.size() - before);
}

int kit_ignored_dialog_result(const char* message) {
    if (!message) return 0;
    std::string text = message;
    // An entry is a single line, so "Save\nnow?" can only fit "Save now" once its line feed is a
    // blank.
    std::ranges::replace(text, '\n', ' ');
    // The first entry that fits decides, so a longer beginning must stand before a shorter one
    // that fits too.
    const auto found = std::ranges::find_if(ignoredDialogs, [&](const IgnoredDialog_s& d) { return text.starts_with(d.beginning); });
    const int result = found == ignoredDialogs.end() ? 0 : found->result;
    logPrintf(1, "Result=%d Ignore dialog \"%s\"\n", result, message);
    logger::Flush();
    return result;
}

int kit_assert_unexpected_dialog(const char* message) {
    if (!isAssertWanted()) return 0;
    logPrintf(2, "Unexpected dialog from a test run: %s\n", message ? message : "");
    mainReportAssert("!\"Unexpected dialog from a test run\"", "Fenestra_interface", 582);
    return 1;
}

bool kit_is_dialog_answered(const char* message) {
    // Read once, at the first question. A variable that is set counts even if its file gave no
    // entries.
    static const bool hasList = readListOfEnvironment();
    if (!hasList && !isAssertWanted()) return false;
    return kit_assert_unexpected_dialog(message) || kit_ignored_dialog_result(message);
}
