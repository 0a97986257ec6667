/*
 * Reads settings files line by line and carries out their statements: set, call, path, conditions
 * on files, and copy. applReadSettingsLines hands each line to applProcessSettingsLine, which
 * expands the variables and can come back to the reading through a call. Pass 0 carries out all
 * statements but holds back the options of the model and its drawings; any other pass assigns just
 * those and follows the calls. The list openFiles, shared by the nested readings, ends circles.
 */
#include "base/options/appl_settings_file.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <optional>
#include <vector>

#include "base/options/opt_options.h"
#include "base/options/opt_options_env_interface.h"
#include "base/process/appl_path.h"
#include "base/process/appl_resources.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/text.h"

namespace {

constexpr size_t longestLine = 32767;  // as far as values fit into the environment of the programs that are started
constexpr size_t mostCalls = 8;        // of files by files, one inside the other

std::vector<std::string> openFiles;  // the one being read, and those that have called it

void report(const std::string& line) {
    std::fputs((line + '\n').c_str(), stderr);
    logText(1, "- " + line + '\n');
}

// Long lines are shortened for the log, with "…" as the sign of it.
std::string inQuotes(std::string_view line) { return '\'' + tools::CutUtf8(line, 200) + (line.size() > 200 ? "…" : "") + '\''; }

// Cuts the keyword off.
bool skipKeyword(std::string_view& line, std::string_view keyword) {
    // Upper and lower case are the same here. The line is changed only on a match, so callers can
    // try one keyword after the other.
    if (line.size() < keyword.size() || os::CompareNoCase(line.substr(0, keyword.size()), keyword) != 0) return false;
    line.remove_prefix(keyword.size());
    return true;
}

bool isOneOf(std::string_view word, std::initializer_list<const char*> words) {
    return std::ranges::any_of(words, [&](const char* other) { return os::CompareNoCase(word, other) == 0; });
}

bool isRemark(std::string_view line) {  // also what only a command interpreter would run
    // "rem" alone must be the whole line, the others need only begin it. Since "if " is among
    // them, applProcessSettingsLine has to try the EXIST conditions before it asks here.
    return line.empty() || isOneOf(line, {"rem"}) ||
           std::ranges::any_of(std::array{"@echo off", "echo ", "echo.", "rem ", "rem\t", "if ", "goto ", ":", "//", "/*"},
                               [&](const char* beginning) { return skipKeyword(line, beginning); });
}

// The text in UTF-8. Files that are something else are read from a copy.
ToolFilePtr openAsUtf8(const std::string& path) {
    const auto bytes = tools::LoadFile(path);
    if (!bytes) return nullptr;
    const std::string text = os::ReadAsUtf8(*bytes, os::AnsiCodePage());
    // Unchanged by the conversion means that the file is UTF-8 already and needs no copy.
    if (text == *bytes) return tool_open(path, "r");
    const std::string copy = os::TemporaryFile("settings", "ini");
    // Without a copy the file is read as it is, which is better than not at all.
    if (copy.empty() || !tools::SaveFile(copy, text)) return tool_open(path, "r");
    ToolFilePtr file = tool_open(copy, "r");
    // On POSIX systems an open file can be read on after its name has been removed, so no copy is
    // left behind.
    tool_remove_file(copy);
    return file;
}

bool applReadSettingsLines(const std::string& path, int pass) {
    logPrintf(1, "Reading initialization file '%s' (%d)\n", path.c_str(), pass);
    std::error_code unknown;
    // The canonical path makes two spellings of one file equal for the search below. Errors go
    // into unknown instead of being thrown.
    const std::string file = std::filesystem::weakly_canonical(os::FindPath(path).value_or(path), unknown);
    // The first file and eight calls inside one another are allowed; with nine files open the next
    // is refused, even if it is no circle.
    if (std::ranges::count(openFiles, file) || openFiles.size() > mostCalls) {
        report("Error opening file '" + path + "': settings files call each other in a circle");
        return false;
    }
    const ToolFilePtr lines = openAsUtf8(path);
    if (!lines) {
        report("Error opening file '" + path + "'");
        return false;
    }
    // Every way from here on must reach the pop_back below, or the file would count as open and
    // could not be read again.
    openFiles.push_back(file);
    bool isGood = true;
    for (std::string line; !(line = tools::ReadLineIgnoreComments(lines.get())).empty();) {
        // A bad line doesn't stop the reading, it only spoils the result. As a failed call makes
        // its own line fail, the failure reaches the outermost file.
        if (applProcessSettingsLine(path, line, pass)) continue;
        isGood = false;
        report(path + ": Error processing line " + inQuotes(line));
    }
    openFiles.pop_back();
    logPrintf(1, "Initialization file '%s' read %s\n\n", path.c_str(), isGood ? "OK" : "failed");
    return isGood;
}

// `line` begins behind "EXIST ": a path, in quotes when it has blanks, and a statement.
bool processCondition(std::string_view fileName, std::string_view line, bool wanted) {
    const bool isQuoted = line.starts_with('"');
    if (isQuoted) line.remove_prefix(1);
    // For "a b.ini" in quotes the path ends at the second quote, otherwise at the first blank. If
    // neither is found, the whole rest is the path and no statement follows.
    const size_t end = std::min(line.find(isQuoted ? '"' : ' '), line.size());
    if (applAnyFileMatches(line.substr(0, end)) != wanted) return false;
    // Pass 0, as conditions are evaluated in that pass only. A blank left behind the closing quote
    // is skipped there.
    return end == line.size() || applProcessSettingsLine(fileName, line.substr(end + 1), 0);
}

bool callFile(std::string_view fileName, std::string_view called, int pass) {
    std::string name(tools::Trimmed(called));
    std::erase(name, '"');
    // Other names are relative to the folder of the calling file, not to the current one:
    // "sub/b.ini" called by "/x/a.ini" means "/x/sub/b.ini". The quotes must be gone by now, or a
    // leading slash would be missed.
    const bool isAbsolute = name.find(':') != std::string::npos || name.starts_with('\\') || name.starts_with('/');
    return applReadSettingsFile(isAbsolute ? name : applJoinPath(tool_get_dir_from_filename(fileName), name), pass);
}

// "copy FROM TO" as a command interpreter takes it: quotes, wildcards, a folder as the target, switches such as /Y, "> nul".
void copyFiles(std::string_view arguments) {
    std::vector<std::string> words, paths;
    // What follows ">" is the redirection of a command interpreter and has no meaning here.
    // Without ">" find gives npos, and all is kept.
    applSplitQuoted(arguments.substr(0, arguments.find('>')), words, ' ');
    for (const std::string& word : words)
        if (!isOneOf(word, {"/Y", "/-Y", "/A", "/B", "/D", "/N", "/V", "/Z"})) paths.push_back(os::NativePath(word));
    if (paths.empty() || paths.size() > 2) return;
    // With one path the target is the current folder.
    if (paths.size() == 1) paths.push_back(".");
    const std::string &from = paths[0], &to = paths[1];

    const std::string folder = from.find('/') == std::string::npos ? "." : tool_get_dir_from_filename(from);
    for (const std::string& name : tool_get_files_from_dir(folder, tools::GetFileName(from)))
        if (!tool_copy_file_with_compression(applJoinPath(folder, name), tool_exist_directory(to) ? applJoinPath(to, name) : to, false))
            report("Error copying file '" + applJoinPath(folder, name) + "'");
}

}  // namespace

bool applReadSettingsFile(std::string_view path, int pass) {
    std::string file = NormalizePathSeparators(path);
    std::erase(file, '"');
    return applReadSettingsLines(file, pass);
}

bool applProcessSettingsLine(std::string_view fileName, std::string_view text, int pass) {
    if (text.size() > longestLine) return false;
    char* expanded = tool_expand_percent_variables(std::string(text).c_str(), applLookupSettingsVariable, tool_free_string);
    // Copied at once, so that the C string is freed before any return. The view below points into
    // this copy, which has to outlive it. Null becomes an empty line, which passes as a remark.
    const std::string whole = expanded ? expanded : "";
    tool_free_string(&expanded);
    // Asked again, since a short line can grow beyond the limit through its variables.
    if (whole.size() > longestLine) {
        report(std::string(fileName) + ": Expanding environment variables failed on line " + inQuotes(text));
        return false;
    }
    std::string_view line = whole;
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));

    // set and call stand before the question for the pass, as both are needed in each of them.
    // What follows acts on the environment and on files and is done in pass 0 alone.
    if (skipKeyword(line, "set ")) {
        applAssignSetting(line, pass);
        return true;
    }
    if (skipKeyword(line, "call ")) return callFile(fileName, line, pass);
    if (pass != 0) return true;
    if (skipKeyword(line, "path ") || skipKeyword(line, "path=")) {
        std::string folders(line);
        // "a;b" becomes "a:b", the form that PATH has on Unix-like systems.
        std::ranges::replace(folders, ';', ':');
        os::SetEnv("PATH", folders);
    } else if (skipKeyword(line, "if NOT EXIST ")) {
        return processCondition(fileName, line, false);
    } else if (skipKeyword(line, "if EXIST ")) {
        return processCondition(fileName, line, true);
    } else if (skipKeyword(line, "copy ")) {
        copyFiles(line);
    } else if (!isRemark(line)) {
        logText(1, std::string(fileName) + ": Passed over line " + inQuotes(text) + ", which is no statement of settings files\n");
    }
    return true;
}

static bool isEnvironmentImperial = false;
bool applIsEnvironmentImperial() { return isEnvironmentImperial; }

void applAssignSetting(std::string_view assignment, int pass) {
    // The first "=" divides, so "A=b=c" gives A the value "b=c". Without a name or without "="
    // nothing is assigned.
    const size_t equals = assignment.find('=');
    if (equals == 0 || equals == std::string_view::npos) return;
    const auto withoutBlanks = [](std::string_view text) {
        const size_t begin = std::min(text.find_first_not_of(' '), text.size());
        // For nothing but blanks begin is the size and the length wraps round to a huge number,
        // which substr limits to the end: the result is empty.
        return std::string(text.substr(begin, text.find_last_not_of(' ') + 1 - begin));
    };
    const std::string name = withoutBlanks(assignment.substr(0, equals)), value = withoutBlanks(assignment.substr(equals + 1));
    optOptions_c& options = optOptions_c::Get();
    // Noted before the options are asked, so it holds in any pass and whether or not there is such
    // an option.
    if (name == "QZ_IMPERIAL") isEnvironmentImperial = optStringToBool(DString_c(value).Upper().String());

    if (const auto level = options.GetOptionLevel(name)) {
        const bool isOfModel = *level == optModel || *level == optDrawings;
        // Each option is assigned in one kind of pass: those of the model when pass isn't 0, the
        // others when it is. A QZ_PROJECT held back in pass 0 is kept as QZ_PROJECT_DEFAULT
        // instead.
        if (isOfModel == (pass != 0))
            applSetOptionFromText(name, value);
        else if (pass == 0 && name == "QZ_PROJECT")
            applSetOptionFromText("QZ_PROJECT_DEFAULT", value);
    } else if (pass == 0) {
        // As long as QZ_SYSTEM has no level, names without an option go to the environment of the
        // process. Later they go to the option store, or nowhere if that is not enabled.
        const bool areOptionsKnown = options.GetOptionLevel("QZ_SYSTEM").has_value();
        if (!areOptionsKnown)
            os::SetEnv(name, value);
        else if (optIsEnvironmentStoreEnabled()) {
            logText(1, "There is no option " + inQuotes(name) + ": it is kept as a variable\n");
            options.SetString(name, value);
        }
    }
}

bool applSetOptionFromText(std::string_view name, const std::string& value) {
    optOptions_c& options = optOptions_c::Get();
    const DString_c text(value);
    // Checked before the conversion, so that a text which doesn't suit the type leaves the old
    // value alone.
    if (const auto type = options.GetOptionType(name); type && !optTakesText(*type, value)) {
        logText(1, std::string(name) + " keeps its value, as " + inQuotes(value) + " is no number\n");
        return false;
    }
    switch (options.GetOptionType(name).value_or(optType_e{})) {
        case optBool: return options.SetBool(name, optStringToBool(text.Upper().String()));
        case optInt: return options.SetInt(name, text.ToInt());
        case optDouble: return options.SetDouble(name, text.ToDouble());
        case optString: return options.SetString(name, value);
    }
    return false;
}

bool applAnyFileMatches(std::string_view path) {
    const std::string native = os::NativePath(path);
    // A name without a folder is looked for in the current one.
    const std::string folder = native.find('/') == std::string::npos ? "." : tool_get_dir_from_filename(native);
    return !tool_get_files_from_dir(folder, tools::GetFileName(native)).empty();
}

// An empty name, as in "%%", stands for the percent sign itself. It is a copy because the caller
// is given tool_free_string to release what comes from here.
char* applLookupSettingsVariable(const char* name) { return name && !*name ? tool_strdup("%") : optGetStringCopy(name); }

std::string applProductSettingsFilePath() {
    const std::string& program = applGetApplicationFileName();
    // The settings file lies beside the program under the same name: "/x/app.exe" gives
    // "/x/app.ini". An unknown program name gives an empty path.
    return program.empty() ? "" : PathRemoveExtension(program) + ".ini";
}

void applReadProductSettingsFile() {
    const std::string path = applProductSettingsFilePath();
    // One bad line is enough for this report; the settings of the good lines stay in force all the
    // same.
    if (path.empty() || !applReadSettingsFile(path, 0)) report("Error reading initialization file '" + path + "'");
}
