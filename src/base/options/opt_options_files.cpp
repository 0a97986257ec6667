// Option values in text files: lines NAME=value that people edit, the saved changes, dumps and statistics.

#include <algorithm>
#include <map>
#include <sstream>

#include "base/options/opt_model_files.h"
#include "base/options/opt_options.h"
#include "base/options/opt_options_dbf.h"
#include "base/options/opt_options_env_interface.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

constexpr size_t longestLine = 32767;  // as far as values fit into the environment of the programs that are started

// A model file may also set system options, which outlive the model; that is why ReadOptionsFile
// saves their values first. An unlisted kind may set nothing.
bool mayBeSet(optFileKind_e kind, optLevel_e level) {
    switch (kind) {
        case optModelFile: return level != optUser;
        case optUserFile: return level == optUser;
        case optLoginFile: return level == optSystem || level == optUser;
        case optOpenFile:
        case optFirmOpenFile: return level == optModel || level == optDrawings;
    }
    return false;
}

// For compressed files, gr_fmove runs only after both the write and the close have succeeded.
// tool_close stands first in the condition, so the file is closed after a failed write too.
bool writeWhole(std::string_view path, const std::string& text, bool compress) {
    if (!compress) return tools::SaveFile(path, text);
    ToolFilePtr file(gr_fopen(path, "w", true));
    const bool isWritten = tool_fwrite(text, file.get());
    return tool_close(file) && isWritten && gr_fmove(path);
}

// Settings are handed over in the order of the file, so the later of two lines for one name wins.
// An empty file still counts as read.
template <class Use>
bool forEachSetting(std::string_view path, Use use) {  // false when the file can't be read
    const auto bytes = tools::LoadFile(path);
    if (!bytes) return false;
    std::istringstream lines(os::ReadAsUtf8(*bytes, os::AnsiCodePage()));
    for (std::string line; std::getline(lines, line);) {
        std::string_view rest = line;
        // A line that is too long is dropped whole, since a cut value would be a wrong one. 32767
        // bytes still pass, 32768 do not.
        if (rest.size() > longestLine) {
            logText(2, "Error: a line of " + std::to_string(rest.size()) + " characters is passed over in " + std::string(path) + '\n');
            continue;
        }
        if (rest.starts_with('#')) continue;
        // Lines in the style of a batch file are accepted in any case: "set A=1" is read as A=1.
        // On a shorter line substr just gives what there is.
        if (os::CompareNoCase(rest.substr(0, 4), "SET ") == 0) rest.remove_prefix(4);
        // Split at the first sign, so a value may contain more of them: "A = b=c" gives the name
        // "A" and the text "b=c".
        const size_t sign = rest.find('=');
        if (sign == std::string_view::npos) continue;
        use(std::string(tools::Trimmed(rest.substr(0, sign))), std::string(tools::Trimmed(rest.substr(sign + 1))));
    }
    return true;
}

// The user may have two programs open, so that each saves only what was changed in it.
std::map<std::string, std::string> userValuesInFile;  // as this program has read or written them last

// Takes every user option, also those without a line in the file, so that WriteOptionsFile can
// tell for each whether it has changed since.
template <class Items>
void rememberUserValues(optOptions_c& options, const Items& items) {
    for (const auto& [name, item] : items)
        if (item.level == optUser) userValuesInFile[name] = options.GetString(name);
}

}  // namespace

// The result says only whether the file could be read; lines that are passed over do not change
// it. The flag for model options is up just while the lines are applied.
bool optOptions_c::ReadOptionsFile(std::string_view path, optFileKind_e kind) {
    isReadingModelOptions = kind == optModelFile;
    const bool isRead = forEachSetting(path, [&](const std::string& name, const std::string& text) {
        const optOptionMapItem_t* const item = Find(name);
        if (!item && kind != optUserFile)  // which a newer program may share
            logText(1, std::string(path) + ": There is no option \"" + name + "\"\n");
        if (!item || !mayBeSet(kind, item->level)) return;
        // Must come before the conversion, which would turn "abc" into 0 and overwrite a good
        // value.
        if (!optTakesText(item->type, text)) {
            logText(1, std::string(path) + ": " + name + " keeps its value, as \"" + text + "\" is no number\n");
            return;
        }
        const std::string value = item->type == optBool ? os::ToUpper(text) : text;
        // Returns before SaveValue, so a refused value does not mark a system option as changed by
        // the model.
        if (kind == optModelFile && optIsRefused(name, value)) return;
        // The old value has to be saved before the new one is applied, or closing the model would
        // restore the model's own value.
        if (kind == optModelFile) SaveValue(name);
        ApplyTextValue(name, value);
    });
    isReadingModelOptions = false;
    if (kind == optUserFile) rememberUserValues(*this, *items);
    return isRead;
}

// Writes only a real change: "5.0" for a double that is 5 already does nothing. Names that are not
// registered are ignored.
void optOptions_c::ApplyTextValue(const std::string& name, const std::string& text) {
    const optOptionMapItem_t* const item = Find(name);
    if (!item) return;
    const environment::OptionValue_t value = optValueOf(item->type, text);
    if (!optIsSameValue(GetValue(name, *item), value)) Write(name, value);
}

// For the user file, the values of this program are merged with those in the file. Say both
// programs read X=1 and the other one saved X=2: if X is still 1 here, X=2 is kept; if it was set
// to 3 here, X=3 is written.
bool optOptions_c::WriteOptionsFile(std::string_view path, optFileKind_e kind) {
    std::map<std::string, std::string> inFile;
    const bool isShared =
        kind == optUserFile && forEachSetting(path, [&](const std::string& name, const std::string& text) { inFile[name] = text; });
    // An existing file that can't be read must not be overwritten. If it can't even be opened,
    // saving gives up; if it opens but its content can't be loaded, it is moved aside and a new
    // one is written.
    if (kind == optUserFile && !isShared && tool_exist_file(path)) {
        const bool isDamaged = tool_file_is_available(path, "r");  // else it may be read the next time
        if (!isDamaged || !tool_rename_file(path, std::string(path) + ".damaged")) return false;
    }
    std::string lines;
    for (const auto& [name, item] : *items) {
        const std::string text = GetString(name);
        if (kind == optModelFile && (item.level == optModel || item.level == optDrawings)) lines += name + "=" + text + "\n";
        if (kind != optUserFile || item.level != optUser) continue;
        const auto known = userValuesInFile.find(name), kept = inFile.find(name);
        // Without a readable file, or when the value has changed here, this program's value
        // counts, and a default needs no line. An unchanged option that has no line in the file
        // gets none, as the other program may have reset it.
        if (!isShared || known == userValuesInFile.end() || known->second != text)
            lines += text == item.defaultText ? "" : name + "=" + text + "\n";
        else if (kept != inFile.end())
            lines += name + "=" + kept->second + "\n";
    }
    // For other kinds inFile is empty and nothing is added.
    for (const auto& [name, text] : inFile)  // of a newer program, which shares the file
        if (!Find(name)) lines += name + "=" + text + "\n";
    if (!writeWhole(path, lines, kind == optUserFile)) return false;
    // Only after a successful write; otherwise the next save would take unsaved changes for values
    // already in the file.
    if (kind == optUserFile) rememberUserValues(*this, *items);
    return true;
}

// What no dialog shows, and the system options that the model changes. The option stores of the model hold the rest.
bool optOptions_c::WriteModelOptionsFile(const std::string& path) const {
    // A system option is written whenever the model has changed it, even if its value equals the
    // default, because another installation may have a different system value.
    const auto isMeant = [&](const std::string& name, const optOptionMapItem_t& item) {
        if (item.isOfDialogTable || item.level == optUser) return false;
        if (item.level == optSystem) return savedValues.contains(name);
        return (item.isHidden || !IsOptionInAnyCategory(name)) && !optValuesEqual(GetText(name, item), item.defaultText, item.type);
    };
    std::string lines;
    for (const auto& [name, item] : *items)
        if (isMeant(name, item)) lines += name + "=" + GetText(name, item) + "\n";
    // Refused system values go back into the file, so that saving here does not remove them from
    // the model. Those of the model's own levels are put into the store by WithRefusedValues_c.
    for (const auto& [name, text] : optRefusedValues())
        if (GetOptionLevel(name) == optSystem) lines += name + "=" + text + "\n";
    return writeWhole(path, lines, false);
}

// ---- System options that a model's options.ini has changed

std::optional<std::string> optOptions_c::GetSavedValue(std::string_view name) const {
    const auto found = savedValues.find(name);
    return found == savedValues.end() ? std::nullopt : std::optional(found->second);
}

// try_emplace keeps the first value: if the system value is 5 and the model sets 7 and then 9, 5
// stays saved. Options of other levels are ignored.
void optOptions_c::SaveValue(std::string_view name) {
    if (const optOptionMapItem_t* item = Find(name); item && item->level == optSystem)
        savedValues.try_emplace(std::string(name), GetText(std::string(name), *item));
}

// The entry is taken out before the value is applied, so the option no longer counts as changed by
// the model while it is written.
void optOptions_c::RestoreSavedValue(std::string_view name) {
    if (const auto saved = savedValues.extract(std::string(name))) ApplyTextValue(saved.key(), saved.mapped());
}

void optOptions_c::RestoreAllSavedValues() {
    // The map is emptied first and the loop runs over the old content, so nothing done while
    // applying can disturb the iteration.
    for (const auto& [name, text] : std::exchange(savedValues, {})) ApplyTextValue(name, text);
}

// ---- Reports

std::string optLevelName(optLevel_e level, bool isRole) {
    // Indexed by the number of the level, so the order must match optLevel_e.
    static constexpr const char* names[] = {"", "SYSTEM", "USER", "MODEL", "DRAWINGS"};
    return std::string(names[level]) + (isRole ? "(ROLE)" : "");
}

bool optOptions_c::DumpToFile(bool system, bool modelAndDrawings, bool user, std::string_view path, bool open) {
    if (path.empty()) return false;
    std::map<std::string_view, const optOptionEntry_t*> rows;  // by name
    // A dialog row replaces a main row of the same name, as its table comes second.
    for (const auto table : {optMainTable(), optDialogTable()})
        for (const optOptionEntry_t& row : table) rows[row.pVariable] = &row;
    std::string lines;
    for (const auto& [name, row] : rows) {
        const optOptionMapItem_t* const item = Find(name);
        if (!item || !(row->level == optSystem ? system : row->level == optUser ? user : modelAndDrawings)) continue;
        const std::string text = GetText(row->pVariable, *item);
        // Options that a dialog shows are listed with any value, the rest only when they differ
        // from the default in the table. That default leaves the environment out, so a value from
        // a variable is listed as a difference.
        const bool isShownAlways = !item->isHidden && (item->isOfDialogTable || IsOptionInAnyCategory(name));
        if (!isShownAlways && optValuesEqual(text, row->defaultText, row->type)) continue;
        // A role option shows where its value comes from: "SYSTEM(ROLE)", or "MODEL(ROLE)" once
        // the model overrides it.
        const auto role = GetRoleValue(name);
        lines += std::string(name) + "=" + text + " [" + optLevelName(role ? role->level : row->level, role.has_value()) + "]\r\n";
    }
    const bool isWritten = tools::SaveFile(path, lines);
    if (open && isWritten) tools::OpenDocument(path);
    return isWritten;
}

// Needs the registry and the system options, so CloseOptions calls it before it clears them.
void optOptions_c::WriteUsageStatistics() {
    std::string moment = tools::get_current_date_time_string();
    // A colon is not allowed in Windows file names.
    std::ranges::replace(moment, ':', '_');
    std::string lines;
    for (const std::string& folder : countedModels) lines += folder + "\n";
    for (const auto& [name, item] : *items)
        if (item.usageCount >= usageThreshold) lines += tools::FormatText("%-50s %d\n", name.c_str(), item.usageCount);
    tools::SaveFile(tool_create_full_filename(GetString("QZ_RUNPATH"), "optstat_" + moment + ".log"), lines);
}
