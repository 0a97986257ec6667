/*
 * Turns the XML settings beside the engine's library into environment variables and a list of
 * library folders. clashReadEngineSettings takes the load paths first, then the input log, then
 * the variables of the table. It has to run before the engine is loaded, and the caller has to go
 * on with the names it finds in files afterwards, since a playback replaces them.
 */
#include "clashcheck/engine_settings.h"

#include <tinyxml2.h>

#include "dialogs/questions/questions.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/path.h"

namespace {

struct Variable_s {
    const char *element, *attribute, *name, *missing;  // missing: the value without the attribute; null: the variable isn't set
};
// A row counts only when its element is in the file, and names are matched with case. A
// serialization element with just consumercount 4 sets that variable to 4 and the other four
// serialization ones to "default"; without the element none of the five is touched.
constexpr Variable_s variables[] = {
    {"clashcheckworker", "depthcomputationoptimization", "CLASHCHECKWORKEREPTHCOMPUTATIONOPTIMIZATION", "default"},
    {"clashcheckworker", "shapedistancecalculation", "CLASHCHECKWORKERSHAPEDISTANCECALCULATION", "default"},
    {"clashcheckworker", "maxtolerance", "CLASHCHECKWORKERMAXTOLERANCE", "default"},
    {"clashcheckworker", "maxpenetrationdepth", "CLASHCHECKWORKERMAXPENETRATIONDEPTH", "default"},
    {"clashcheckworker", "minpenetrationdepth", "CLASHCHECKWORKERMINPENENTRATIONDEPTH", "default"},
    {"clashcheckworker", "shapevaliditycheckmode", "CLASHCHECKWORKERCHECKMODE", "default"},
    {"clashcheckworker", "clashchecktestmode", "CLASHCHECKWORKERFASTTESTMODE", "default"},
    {"serialization", "consumercount", "CLASHCHECKSERIALIZATIONCONSUMERCOUNT", "default"},
    {"serialization", "useSeparatedprocess", "CLASHCHECKSERIALIZATIONSEPARATEDPROCESS", "default"},
    {"serialization", "tasktimeout", "CLASHCHECKSERIALIZATIONTASKTIMEOUT", "default"},
    {"serialization", "taskworkerdll", "CLASHCHECKSERIALIZATIONWORKERDLL", "default"},
    {"serialization", "taskdatablocksize", "CLASHCHECKSERIALIZATIONTASKBLOCKSIZE", "default"},
    {"debug", "DEBUGturnoffobjectclassfilter", "CLASHCHECKDEBUGTURNOFFOBJECTCLASSFILTER", nullptr},
    {"debug", "DEBUGskipimport", "CLASHCHECKDEBUGIMPORTSKIPIMPORTMODE", nullptr},
};

// Passes a null on, so lookups can be nested and a missing level simply ends in null.
const tinyxml2::XMLElement* childOf(const tinyxml2::XMLElement* element, const char* name) {
    return element ? element->FirstChildElement(name) : nullptr;
}

std::string expanded(std::string_view text) {  // %NAME%; what isn't set stays as it is
    std::string result;
    for (size_t begin; (begin = text.find('%')) != text.npos;) {
        const size_t end = text.find('%', begin + 1);
        // A '%' without a partner is plain text: with A set to /opt, "%A%/x%" becomes "/opt/x%".
        // Inserted values aren't expanded again.
        if (end == text.npos) break;
        const std::string value = os::GetEnv(text.substr(begin + 1, end - begin - 1));
        result += text.substr(0, begin);
        result += value.empty() ? std::string(text.substr(begin, end + 1 - begin)) : value;
        text.remove_prefix(end + 1);
    }
    return result.append(text);
}

void useInputLog(const tinyxml2::XMLElement& inputData, clashEngineFiles_s& files) {
    const char* name = inputData.Attribute("filename");
    if (!name || !*name) return;
    const clashEngineFiles_s logged{std::string(name) + ".log", std::string(name) + ".rules"};
    const char *readMode = inputData.Attribute("readmode"), *xmlMode = inputData.Attribute("xmlmode");
    // Playback takes the input from the logged pair and copies nothing. Otherwise, also without
    // readmode, the current input is copied there and files stays as it was. A filename of run
    // gives run.log, run.rules and run.xml.
    if (readMode && tools::EqualIgnoringCase(readMode, "true")) {
        files = logged;
    } else {
        tool_copy_file_with_compression(files.input, logged.input, false);
        tool_copy_file_with_compression(files.rules, logged.rules, false);
    }
    os::SetEnv("CLASHCHECKIMPORTRESULTLOGFILENAME", std::string(name) + ".xml");
    os::SetEnv("CLASHCHECKIMPORTRESULTLOGMODE", xmlMode ? xmlMode : "true");
}

}  // namespace

std::optional<std::string> clashReadEngineSettings(const std::string& file, clashEngineFiles_s& files) {
    tinyxml2::XMLDocument document;
    document.LoadFile(os::NativePath(file).c_str());
    const tinyxml2::XMLElement* root = document.FirstChildElement("clashcheck");
    if (!root) {
        diaShowWarningMessage(nullptr, "Error", ("cannot find .config, " + file).c_str(), "error");
        return {};
    }
    std::string folders;
    const tinyxml2::XMLElement* folder = childOf(childOf(root, "configuration"), "additionalloadpath");
    // Each text is joined to the folder of the settings file, and an element without text is
    // passed over. The order in the file becomes the order of the search.
    for (; folder; folder = folder->NextSiblingElement())
        if (const char* text = folder->GetText())
            folders += tool_create_full_filename(file.substr(0, file.find_last_of("/\\") + 1), expanded(text)) + ":";

    const tinyxml2::XMLElement* settings = childOf(root, "settings");
    if (const auto* inputData = childOf(childOf(settings, "inputlog"), "inputdata")) useInputLog(*inputData, files);
    for (const Variable_s& variable : variables)
        if (const auto* element = childOf(settings, variable.element)) {
            const char* value = element->Attribute(variable.attribute);
            if (value || variable.missing) os::SetEnv(variable.name, value ? value : variable.missing);
        }
    return folders;
}
