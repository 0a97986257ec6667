// Engines and their design codes: analysis/engines/*.json of the installation.

#include "calvix/engines.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

#include "calvix/engine_files.h"
#include "calvix/state.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "os/environment.h"

using nlohmann::json;

namespace analysis {

namespace {

// Identifiers are looked up together with the class, names without it, so of two codes with the
// same name in one engine the first in the file is found.
struct Code_s {
    int id = 0, cls = 0;
    std::string name;
    bool isDefault = false;
    DesignFactors_t factors;
    std::vector<Parameter_s> parameters;
};
struct File_s {
    Engine_s engine;
    EngineProgram_s program;
    std::map<std::string, std::string> properties;
    std::vector<Code_s> codes;
};

// A missing "id" or "name" throws, and engines() then leaves out the whole file, not just this
// code. Other fields fall back: a factor without a value counts as 1, a parameter without a
// default as 0.
Code_s readCode(const json& j, int cls) {
    Code_s code;
    code.cls = cls;
    code.id = j.at("id");
    code.name = j.at("name");
    code.isDefault = j.value("default", false);
    for (const json& f : j.value("factors", json::array()))
        code.factors.push_back({f.at("id"), f.value("text", ""), f.value("optionKey", ""), f.value("kind", 1), f.value("value", 1.0)});
    for (const json& p : j.value("parameters", json::array()))
        code.parameters.push_back(
            {p.at("id"), p.at("name"), p.value("options", ""), p.value("kind", 1), p.value("flags", 0), p.value("default", 0.0)});
    return code;
}

// An engine is a program that is started, so only what was installed counts: never a folder that comes with a model.
std::vector<std::string> installedFolders() {
    std::vector<std::string> folders = sysSystemDirectories_c::GetSystemDirectories("analysis/engines");
    const std::string received[] = {sysSystemDirectories_c::GetModelDirectory(), sysSystemDirectories_c::GetProjectDirectory(),
                                    sysSystemDirectories_c::GetFirmDirectory()};
    // Drops what doesn't end in "engines" or begins with the folder of the model, project or firm.
    // An empty folder name has to be passed over, as every path begins with the empty string and
    // none would be left.
    std::erase_if(folders, [&](const std::string& folder) {
        return !folder.ends_with("engines") ||
               std::ranges::any_of(received, [&](const std::string& of) { return !of.empty() && folder.starts_with(of); });
    });
    // The option goes before the environment variable. This folder is added after the filter and
    // comes last, so an engine of the same name in an earlier folder wins over it.
    std::string data = state().options ? state().options->GetString("QZDATADIR") : std::string();
    if (data.empty()) data = os::GetEnv("QZDATADIR");
    if (!data.empty()) folders.push_back(tool_create_full_filename(data, "analysis/engines"));
    return folders;
}

// Reads the files once and again only when the list of folders changes; a file added to a known
// folder isn't noticed until then. A reload clears the list, so pointers and references into it
// mustn't be kept across calls that may reload.
const std::vector<File_s>& engines() {
    static std::vector<File_s> all;
    // No key can equal "-", since a key is either empty or ends in a semicolon. So the first call
    // loads even when there are no folders.
    static std::string loadedFor = "-";
    const std::vector<std::string> folders = installedFolders();
    std::string key;
    for (const std::string& folder : folders) key += folder + ';';
    if (key == loadedFor) return all;
    // Set before reading, so that a broken file is reported once per load and not at each call.
    loadedFor = key;
    all.clear();
    for (const std::string& folder : folders)
        for (const std::string& name : tool_get_files_from_dir(folder, "*.json")) {
            const std::string path = tool_create_full_filename(folder, name);
            try {
                // A file that can't be opened reads as empty, which throws like malformed text and
                // ends in the catch below.
                const json j = json::parse(std::ifstream(path));
                File_s file;
                file.engine = {j.at("name"), j.value("displayName", j.at("name").get<std::string>())};
                file.program = {j.value("program", ""), j.value("arguments", std::vector<std::string>())};
                file.properties = j.value("properties", std::map<std::string, std::string>());
                const json designCodes = j.value("designCodes", json::object());  // items() only refers to it
                // The key is the material class as text: "5" becomes 5, and text that is no number
                // becomes 0.
                for (const auto& [cls, codes] : designCodes.items())
                    for (const json& code : codes) file.codes.push_back(readCode(code, std::atoi(cls.c_str())));
                // The first file with a name wins, in the order of the folders.
                if (std::ranges::none_of(all, [&](const File_s& known) { return known.engine.name == file.engine.name; }))
                    all.push_back(std::move(file));
            } catch (const json::exception& error) {
                // Only this file is left out; the loop goes on with the next.
                logPrintf(2, "Error: analysis engine %s: %s\n", path.c_str(), error.what());
            }
        }
    // True sorts before false, and equals keep their order: A without a program, B and C with one
    // become B, C, A.
    std::ranges::stable_sort(all, std::greater(),
                             [](const File_s& file) { return !file.program.path.empty(); });  // those that calculate first
    return all;
}

// Points into the list of engines(), so it is good only until a reload; null if the name is
// unknown.
const File_s* fileOf(const std::string& engine) {
    const auto found = std::ranges::find_if(engines(), [&](const File_s& file) { return file.engine.name == engine; });
    return found == engines().end() ? nullptr : &*found;
}

// Takes the first match in the order of the file, which is what GetDefaultDesignCode() falls back
// on. Null stands for an unknown engine as well as for no match.
template <class Test>
const Code_s* codeOf(const std::string& engine, Test test) {
    const File_s* file = fileOf(engine);
    if (!file) return nullptr;
    const auto found = std::ranges::find_if(file->codes, test);
    return found == file->codes.end() ? nullptr : &*found;
}
const Code_s* codeByName(const std::string& engine, const std::string& name) {
    return codeOf(engine, [&](const Code_s& code) { return code.name == name; });
}

std::string& selected() {
    static std::string engine;
    return engine;
}

}  // namespace

// An unknown engine gives an empty path, the same as one that has no program.
EngineProgram_s programOf(const std::string& engine) {
    const File_s* file = fileOf(engine);
    return file ? file->program : EngineProgram_s();
}

std::vector<Engine_s> AnalysisEngines_i::GetEngines() {
    std::vector<Engine_s> list;
    for (const File_s& file : engines()) list.push_back(file.engine);
    return list;
}

bool AnalysisEngines_i::GetEngineProperty(const std::string& engine, const std::string& property, std::string& value) {
    const File_s* file = fileOf(engine);
    // Without a file the iterator belongs to no map and mustn't be compared, so the file is tested
    // first below. On false, value stays as it was.
    const auto found = file ? file->properties.find(property) : std::map<std::string, std::string>::const_iterator();
    if (!file || found == file->properties.end()) return false;
    value = found->second;
    return true;
}

void AnalysisEngines_i::SelectEngine(const std::string& name) { selected() = name; }

// The model must already have its new engine, as the defaults are looked up by it. Code and
// factors are set together for each class because the factors belong to the code; a class that the
// engine doesn't know gets code 0 and no factors.
void AnalysisEngines_i::EngineChanged(AnalysisModel_i& model) {
    for (const int cls : {1, 2, 5}) {
        const int code = GetDefaultDesignCode(model.GetEngine(), cls);
        model.SetDesignCode(cls, code);
        model.SetDesignFactors(cls, GetDefaultFactors(model.GetEngine(), cls, code));
    }
}

// Both lists are emptied first, even for an unknown engine, and then filled in step: ids[i]
// belongs to names[i].
bool AnalysisEngines_i::GetDesignCodes(const std::string& engine, int cls, Ids_t& ids, std::vector<std::string>& names) {
    ids.clear();
    names.clear();
    if (const File_s* file = fileOf(engine))
        for (const Code_s& code : file->codes)
            if (code.cls == cls) {
                ids.push_back(code.id);
                names.push_back(code.name);
            }
    return !ids.empty();
}
std::string AnalysisEngines_i::GetDesignCodeName(const std::string& engine, int cls, int id) {
    const Code_s* code = codeOf(engine, [&](const Code_s& c) { return c.cls == cls && c.id == id; });
    return code ? code->name : std::string();
}
int AnalysisEngines_i::GetMaterialClassOfCode(const std::string& engine, const std::string& name) {
    const Code_s* code = codeByName(engine, name);
    return code ? code->cls : 0;
}
// The first code marked as default, else the first of the class, else 0. With codes 3 and 7, of
// which 7 is marked, it is 7; with none marked it is 3.
int AnalysisEngines_i::GetDefaultDesignCode(const std::string& engine, int cls) {
    const Code_s* code = codeOf(engine, [cls](const Code_s& c) { return c.cls == cls && c.isDefault; });
    if (!code) code = codeOf(engine, [cls](const Code_s& c) { return c.cls == cls; });
    return code ? code->id : 0;
}
DesignFactors_t AnalysisEngines_i::GetDefaultFactors(const std::string& engine, int cls, int id) {
    const Code_s* code = codeOf(engine, [&](const Code_s& c) { return c.cls == cls && c.id == id; });
    return code ? code->factors : DesignFactors_t();
}

// The two numbers at the end have no effect. Hidden parameters are left out by their bit: flags
// 0x202 are skipped, 0x02 are listed.
Ids_t AnalysisEngines_i::GetDesignParameters(const std::string& engine, const std::string& codeName, int, int) {
    Ids_t ids;
    if (const Code_s* code = codeByName(engine, codeName))
        for (const Parameter_s& parameter : code->parameters)
            if (!(parameter.flags & 0x200)) ids.push_back(parameter.id);
    return ids;
}
// The description is written only on success; the caller's stays untouched on false.
bool AnalysisEngines_i::GetParameterDescription(const std::string& engine, const std::string& codeName, int id, Parameter_s& description) {
    const Code_s* code = codeByName(engine, codeName);
    if (!code) return false;
    const auto found = std::ranges::find(code->parameters, id, &Parameter_s::id);
    if (found == code->parameters.end()) return false;
    description = *found;
    return true;
}
bool AnalysisEngines_i::GetParameterValue(const std::string& engine, int cls, int id, double& value, bool& isDefault, int& kind) {
    Parameter_s description;
    if (!GetParameterDescription(engine, GetDesignCodeName(engine, cls, GetDefaultDesignCode(engine, cls)), id, description)) return false;
    kind = description.kind;
    isDefault = value == -999 || value == description.defaultValue;
    if (value == -999) value = description.defaultValue;
    return true;
}
// Here id is that of the model. The new value travels in defaultValue, and the flags aren't passed
// on. False if there is no such model, else what the model answers.
bool AnalysisEngines_i::SetCodeParameter(int id, int cls, const Parameter_s& parameter) {
    ModelSet_i* models = Analysis_i::Get()->GetModelSet();
    AnalysisModel_i* model = models ? models->Get(id) : nullptr;
    return model &&
           model->ChangeParameter(cls, {parameter.id, parameter.nameKey, parameter.optionKey, parameter.kind, parameter.defaultValue});
}
std::vector<std::pair<std::string, int>> AnalysisEngines_i::GetOptionList(const std::string& key) {  // "yes|no" → 0, 1
    std::vector<std::pair<std::string, int>> options;
    // Starting past the end stops the loop, so an empty key gives no options and a separator at
    // the end adds none. An empty text between two separators does count and takes a number.
    for (size_t at = 0; at < key.size();) {
        // After the last separator find() gives npos, which is cut to the length: in "yes|no" the
        // second round runs from 4 to 6.
        const size_t end = std::min(key.find('|', at), key.size());
        options.emplace_back(key.substr(at, end - at), static_cast<int>(options.size()));
        at = end + 1;
    }
    return options;
}

}  // namespace analysis
