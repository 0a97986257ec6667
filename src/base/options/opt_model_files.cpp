/*
 * Keeps the settings a model's files make apart from those the user makes for that model. Table
 * flags and the text itself decide whether a file of the model may set an option; what is turned
 * away is remembered in one map, what the user has set in another. Reading the user's own file
 * runs through the registry's ReadOptionsFile with a flag raised, under which nothing is refused
 * and each value passed to optIsRefused counts as the user's. Both maps belong to the open model
 * and must be cleared before another one is read.
 */
#include "base/options/opt_model_files.h"

#include <algorithm>

#include "base/options/opt_defaults.h"
#include "base/options/opt_options.h"
#include "base/options/opt_options_env_interface.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

using Values_t = std::map<std::string, std::string, std::less<>>;

Values_t ownValues, refusedValues;  // for and of the open model
bool isReadingOwn = false;
std::string unreadFile;  // of own values: it may be read the next time, and is left alone until then

// The map is built once and its keys are views of the names in the tables, so the rows must
// outlive it. emplace keeps the first row, so the main table wins over the dialog table for a name
// in both.
const optOptionEntry_t* rowOf(std::string_view option) {
    static const auto rows = [] {
        std::map<std::string_view, const optOptionEntry_t*> all;
        for (const auto table : {optMainTable(), optDialogTable()})
            for (const optOptionEntry_t& row : table) all.emplace(row.pVariable, &row);
        return all;
    }();
    const auto found = rows.find(option);
    return found == rows.end() ? nullptr : found->second;
}

// Walks the text part by part: "parts/../x" passes at "parts" and fails at "..". A leading
// separator, a drive or address colon, a list or a home folder fails at once.
bool leadsNowhereElse(std::string_view text) {
    constexpr std::string_view separators = "/\\";
    if (text.find_first_of(":;~") != text.npos || text.find_first_of(separators) == 0) return false;
    while (true) {  // "%NAME%" in the name of a folder might become ".."
        const size_t end = text.find_first_of(separators);
        const std::string_view name = text.substr(0, end);
        if (name == ".." || (end != text.npos && name.find('%') != name.npos)) return false;
        if (end == text.npos) return true;
        text.remove_prefix(end + 1);
    }
}

bool isOfUser(const std::string& option, const std::string& text) {  // and not of the model
    const auto level = optOptions_c::Get().GetOptionLevel(option);
    // A value the model may set itself needs no place in the user's file. A system option counts
    // only if it has a saved value, which means that it was changed for this model.
    if (!level || *level == optUser || optMayModelSet(option, text)) return false;
    return *level != optSystem || optOptions_c::Get().GetSavedValue(option);
}

void set(const std::string& option, const std::string& text) {
    optOptions_c& options = optOptions_c::Get();
    // An unknown name goes to SetString, which makes it an option.
    switch (options.GetOptionType(option).value_or(optString)) {
        case optBool: options.SetBool(option, optStringToBool(text)); break;
        case optInt: options.SetInt(option, std::get<int>(optValueOf(optInt, text))); break;
        case optDouble: options.SetDouble(option, std::get<double>(optValueOf(optDouble, text))); break;
        case optString: options.SetString(option, text); break;
    }
}

}  // namespace

bool optMayModelSet(std::string_view option, std::string_view text) {
    constexpr size_t longest = 4096;  // some are looked through letter by letter for each object
    const optOptionEntry_t* const row = rowOf(option);
    // The length limit holds for every row, also for those with optByModel.
    if (!row || text.size() > longest) return false;
    return row->flags & optByModel || (row->flags & optInsideModel && leadsNowhereElse(text));
}

std::map<std::string, std::string> optRefusedValues() {
    std::map<std::string, std::string> values;
    for (const auto& [option, text] : refusedValues) {
        const optOptionEntry_t* const row = rowOf(option);
        // Left out is what the user has set himself, what is in force anyway and what merely
        // repeats the default of the table.
        if (row && !ownValues.contains(option) && !optValuesEqual(text, optOptions_c::Get().GetString(option), row->type) &&
            !optValuesEqual(text, row->defaultText, row->type))
            values[option] = text;
    }
    return values;
}

bool optReadOwnModelValues(std::string_view path) {
    isReadingOwn = true;
    const bool isRead = optOptions_c::Get().ReadOptionsFile(path, optModelFile);
    isReadingOwn = false;
    // A file that exists but could not be read is noted, so that the next write doesn't replace
    // its values with an incomplete set.
    unreadFile = isRead || !tool_exist_file(std::string(path)) ? "" : path;
    return isRead;
}

bool optWriteOwnModelValues(std::string_view path) {
    if (!unreadFile.empty() && path == unreadFile) return false;
    std::string lines;
    for (const auto& [option, text] : ownValues)
        if (isOfUser(option, text)) lines += option + '=' + text + '\n';
    // Without lines an old file has to go, or its values would come back with the next reading.
    if (lines.empty()) return tool_remove_file(path);
    tool_mkdir(tool_get_dir_from_filename(path));
    return tools::SaveFile(path, lines);
}

void optTakeSharedOption(const std::string& option) {
    optOptions_c& options = optOptions_c::Get();
    // Comes first, as the check below needs the value now in the store and not the cached one.
    options.RefreshOption(option);
    const auto level = options.GetOptionLevel(option);
    if (level != optModel && level != optDrawings) return;
    const auto own = ownValues.find(option);
    const bool isOwn = own != ownValues.end() && isOfUser(option, own->second);
    // The user's own value goes before the colleague's. Without one, optIsRefused decides, and
    // also remembers the refused text.
    if (!isOwn && !optIsRefused(option, options.GetString(option))) return;
    set(option, isOwn ? std::string(own->second) : optFirstValue(option).value_or(""));
    // The setter has just noted the first value as the user's own, which it is not.
    if (!isOwn) optForgetOwnValue(option);
}

void optForgetModelFiles() {
    ownValues.clear();
    refusedValues.clear();
    unreadFile.clear();
}

bool optIsRefused(const std::string& option, const std::string& text) {
    if (isReadingOwn) ownValues[option] = text;
    if (isReadingOwn || optMayModelSet(option, text)) return false;
    refusedValues[option] = text;
    return true;
}

void optNoteOwnValue(const std::string& option, const std::string& text) { ownValues[option] = text; }

void optForgetOwnValue(std::string_view option) {
    // Erased through the iterator, as a map takes a string_view as key for erase only from C++23
    // on.
    if (const auto own = ownValues.find(option); own != ownValues.end()) ownValues.erase(own);
}
