/*
 * Finds the texts of the user's language by a key made of group and id. Message files are loaded
 * into the kit first; a lookup then builds the key, asks the kit and, if that has nothing, passes
 * the miss to the reports for translators. Callers get null, their own default or the key itself,
 * depending on the function they use.
 */
#include "base/messages/message.h"

#include <cstdlib>

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"

namespace {

// Compares pointers, not contents, so a text that reads like its key still counts as found. The
// null also keeps callers from holding a pointer into a key that is about to go.
const char* findText(const std::string& key) {  // the kit answers the pointer itself when it has no text
    const char* const text = kit_das_getstring(key.c_str());
    return text == key.c_str() ? nullptr : text;
}

// For those who translate: texts and pictures that nobody has made go into the file that an environment variable names.
class MissingReport_c {
public:
    // A std::string must not be made from null, hence the empty name, which switches the report
    // off. The old report is removed here, as Add only appends.
    MissingReport_c(const char* variable, const char* what) : file(std::getenv(variable) ? std::getenv(variable) : ""), what(what) {
        if (IsOn()) tool_remove_file(file);
    }
    bool IsOn() const { return !file.empty(); }
    void Add(const std::string& key, std::string_view group, std::string_view id) const {
        if (const ToolFilePtr report = tool_open(file, "a"))
            tool_fprintf(report.get(), "Missing %s: %s (group:%s msg:%s)\n", what, key.c_str(), std::string(group).c_str(),
                         std::string(id).c_str());
    }

private:
    std::string file;
    const char* what;
};

void msgCheckMissingText(const std::string& key, std::string_view group, std::string_view id) {
    // Both reports are made at the first missing text and live as long as the process, so their
    // files are cleared once per run.
    static const MissingReport_c texts("QAT_REPORT_MISSING_TRANSLATIONS", "translation");
    static const MissingReport_c bitmaps("QAT_REPORT_MISSING_BITMAPS", "bitmap");
    const std::string bareId(id);
    if (key.find(".xbm") != std::string::npos || key.find(".bmp") != std::string::npos) {
        const std::string stem = bareId.substr(0, bareId.rfind('.'));  // so they are installed
        const auto isThere = [](const std::string& name) { return dau_loadbitmap(name.c_str(), "") != 0; };
        // For group "info" and id "stop.bmp" a picture is missing only if none of "info_stop.bmp",
        // "stop.bmp" and "stop" can be loaded.
        if (bitmaps.IsOn() && !isThere(key) && !isThere(bareId) && !isThere(stem)) bitmaps.Add(key, group, id);
    } else if (texts.IsOn() && kit_das_getstring(bareId.c_str()) == bareId) {
        texts.Add(key, group, id);
    }
}

}  // namespace

std::string msgBuildKey(std::string_view group, std::string_view id) {
    std::string key;
    // The group is converted like the id: "info" and "On/Off" give "info_On_aOff".
    for (const std::string_view part : {group, std::string_view("_"), id})
        for (const char c : part) key += c == '/' ? "_a" : c == '(' ? "_g" : c == ')' ? "_h" : std::string(1, c);
    return key;
}

const char* msgLookupTranslation(std::string_view group, std::string_view id) {
    const std::string key = msgBuildKey(group, id);
    const char* const text = findText(key);
    // Nothing remembers what was reported, so each further lookup of the same text can add a line
    // again.
    if (!text) msgCheckMissingText(key, group, id);
    return text;
}

std::string msgGetText(std::string_view group, std::string_view id) { return msgGetTextOrDefault(group, id, msgBuildKey(group, id)); }

std::string msgGetTextOrDefault(std::string_view group, std::string_view id, std::string_view otherwise) {
    const char* const text = msgLookupTranslation(group, id);
    return text ? text : std::string(otherwise);
}

bool msgPutArgument(std::string& text, size_t& position, std::string_view argument) {
    const size_t place = text.find("%s", position);
    if (place == std::string::npos) return false;
    text.replace(place, 2, argument);
    // Going on behind the argument keeps a "%s" inside it from being filled: "%s to %s" with "A%s"
    // becomes "A%s to %s" and position 3, so the next argument goes to the last place.
    position = place + argument.size();
    return true;
}

void msgLoadMessageFiles() {
    const std::string folder = optOptions_c::Get().GetString("QZ_MESSAGES");
    const auto files = tool_get_files_from_dir(folder, "*.ail");
    if (files.empty()) logPrintf(1, "Please check the environment variable QZ_MESSAGES\n");
    for (const std::string& file : files) {
        const std::string path = tool_create_full_filename(folder, file);
        // A file that can't be read is logged, and the others are still loaded.
        if (kit_das_readail(path.c_str(), nullptr) != FNK_ERROR_OK) logPrintf(1, "Error: broken .AIL %s\n", path.c_str());
    }
}
