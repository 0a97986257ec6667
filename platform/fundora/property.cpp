/*
 * Keeps named, typed values at five levels in one store for the whole process, and reads and
 * writes them as lines of text. A name must be registered first; setting or loading an unknown one
 * changes nothing. Every new value goes through State_s::Set, which checks it, picks its level and
 * marks that level as changed; Close saves the marked levels that have a file. Reading asks the
 * levels in searchOrder, then the environment, then the default. The file paths stand outside the
 * instance, so they outlast DeleteInstance.
 */
#include "fundora/property.h"

#include <array>
#include <cstdlib>
#include <map>
#include <optional>
#include <utility>

#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/text.h"

namespace {

constexpr int levelCount = 5;
// Not the order of the numbers: sysUser is 4, yet it is asked after sysFirm, which is 1. A name
// with values at both gives the firm's.
constexpr std::array searchOrder = {sysModel, sysProject, sysFirm, sysUser, sysSystem};
enum Type_e { Bool = 1, Int = 2, Double = 3, Text = 4 };

bool isLevel(int level) { return level >= 0 && level < levelCount; }

std::optional<bool> toBool(std::string_view text) {
    const std::string word = os::ToUpper(tools::Trimmed(text));
    if (word == "TRUE" || word == "1" || word == "YES" || word == "ON") return true;
    if (word == "FALSE" || word == "0" || word == "NO" || word == "OFF" || word.empty()) return false;
    return std::nullopt;
}

bool fits(int type, std::string_view text) {
    switch (type) {
        case Bool: return toBool(text).has_value();
        case Int: return tools::ReadInteger(text).has_value();
        case Double: return tools::ReadNumber(text).has_value();
        default: return text.find_first_of("\r\n") == std::string_view::npos;  // a line of the file
    }
}

sysPropertyHandler_c* instance = nullptr;
std::array<std::string, levelCount> iniFiles;
std::function<std::string(int)> fileOfLevel;

}  // namespace

struct sysPropertyHandler_c::State_s {
    struct Property_s {
        PropertyDefinition_s definition;
        // No value means that the level is silent and the search goes on; an empty text is a value
        // and ends it.
        std::array<std::optional<std::string>, levelCount> values;
    };
    std::map<std::string, Property_s, std::less<>> properties;
    std::array<bool, levelCount> changed{};  // since the level was loaded or saved

    Property_s* Find(std::string_view name) {
        const auto found = properties.find(name);
        return found == properties.end() ? nullptr : &found->second;
    }

    // Needs a valid level. A refused value leaves the store, the marks and the environment as they
    // were.
    bool Set(Property_s& property, int level, std::string_view value) {
        if (!fits(property.definition.type, value)) return false;
        // What belongs to the user stays the user's, whatever file told it.
        level = property.definition.level == sysUser ? static_cast<int>(sysUser) : level;
        changed[level] = changed[level] || property.values[level] != value;
        property.values[level] = value;
        if (property.definition.level <= sysProject) os::SetEnv(property.definition.name, value);
        return true;
    }
};

sysPropertyHandler_c::sysPropertyHandler_c() : state(std::make_unique<State_s>()) {}
sysPropertyHandler_c::~sysPropertyHandler_c() = default;

sysPropertyHandler_c* sysPropertyHandler_c::CreateInstance() {
    if (!instance) instance = new sysPropertyHandler_c;
    return instance;
}

void sysPropertyHandler_c::DeleteInstance() { delete std::exchange(instance, nullptr); }

bool sysPropertyHandler_c::Register(const PropertyDefinition_s& definition) {
    // LoadFile splits a line at its first '=', so a name that holds one could never be read back.
    const bool sound =
        !definition.name.empty() && definition.name.find('=') == std::string::npos && definition.type >= Bool && definition.type <= Text;
    return sound && isLevel(definition.level) && state->properties.try_emplace(definition.name, State_s::Property_s{definition, {}}).second;
}

bool sysPropertyHandler_c::IsKnown(std::string_view name) const { return state->Find(name) != nullptr; }

// Lines without '=', unknown names and values that don't fit are passed over, and the answer is
// still true. When a name comes twice, the later line that fits wins.
bool sysPropertyHandler_c::LoadFile(int level, std::string_view path, const sysMayBeSet_t& mayBeSet) {
    if (!isLevel(level) || !tool_exist_file(path)) return false;
    const auto content = tools::LoadFile(path);
    if (!content || !os::IsUtf8(*content) || content->find('\0') != std::string::npos) {
        const std::string copy = os::KeepDamagedFile(os::FindPath(path).value_or(""));
        logText(2,
                "Error: the settings file " + std::string(path) + " is damaged" + (copy.empty() ? "" : "; it is kept as " + copy) + "\n");
        return false;
    }
    // Set marks levels as changed, but loading is no edit. Putting all marks back keeps those of
    // earlier edits, and covers user properties, whose values Set moves to another level.
    const auto before = state->changed;
    for (std::string_view rest = *content; !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        // The length is taken before trimming. The last line may lack its line break: for a rest
        // of "A=1", 4 is cut to 3.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        line = tools::Trimmed(line);
        if (line.starts_with('#')) continue;
        if (line.size() > 4 && os::CompareNoCase(line.substr(0, 4), "SET ") == 0) line.remove_prefix(4);
        const size_t sign = line.find('=');
        if (sign == std::string_view::npos) continue;
        const std::string_view name = tools::Trimmed(line.substr(0, sign)), text = tools::Trimmed(line.substr(sign + 1));
        if (mayBeSet && !mayBeSet(name, text)) continue;
        if (auto* property = state->Find(name)) state->Set(*property, level, text);
    }
    state->changed = before;
    return true;
}

bool sysPropertyHandler_c::Save(int level, bool onlyChanged) {
    if (!isLevel(level) || iniFiles[level].empty()) return false;
    std::string text;
    for (const auto& [name, property] : state->properties)
        if (const auto& value = property.values[level]; value && !(onlyChanged && *value == property.definition.defaultValue))
            text += name + "=" + *value + "\n";
    if (!tools::SaveFile(iniFiles[level], text)) return false;
    state->changed[level] = false;
    return true;
}

void sysPropertyHandler_c::ResetLevel(int level) {
    if (!isLevel(level)) return;
    for (auto& [name, property] : state->properties) property.values[level].reset();
    state->changed[level] = false;
}

bool sysPropertyHandler_c::Close(bool save) {
    bool saved = true;
    // Save stands left of &&, so one failure doesn't keep the other levels from being written.
    for (int level = 0; save && level < levelCount; ++level)
        if (state->changed[level] && !iniFiles[level].empty()) saved = Save(level, true) && saved;
    state->properties.clear();
    return saved;
}

std::string sysGetProperty(std::string_view name) {
    const auto* property = sysPropertyHandler_c::CreateInstance()->State().Find(name);
    if (property)
        for (const int level : searchOrder)
            if (property->values[level]) return *property->values[level];
    const std::string value = os::GetEnv(name);
    // An empty variable counts as none, so the default steps in; an unregistered name has only the
    // environment.
    return value.empty() && property ? property->definition.defaultValue : value;
}

bool sysGetPropertyBool(std::string_view name) { return toBool(sysGetProperty(name)).value_or(false); }

bool sysSetProperty(std::string_view name, std::string_view text) {
    auto& state = sysPropertyHandler_c::CreateInstance()->State();
    auto* property = state.Find(name);
    // The value goes to the property's own level and may stay hidden: with 7 at the model, a firm
    // property set to 5 still reads as 7.
    return property && state.Set(*property, property->definition.level, text);
}

bool sysSetPropertyBool(std::string_view name, bool value) { return sysSetProperty(name, value ? "TRUE" : "FALSE"); }
bool sysSetPropertyInt(std::string_view name, int value) { return sysSetProperty(name, std::to_string(value)); }
bool sysSetPropertyDouble(std::string_view name, double value) { return sysSetProperty(name, tools::ShortestNumber(value)); }

// The values stay at their level, but Save with onlyChanged leaves them out from now on, as long
// as they equal the new default.
void sysSetPropertyValuesAsDefault(int level) {
    if (!isLevel(level)) return;
    for (auto& [name, property] : sysPropertyHandler_c::CreateInstance()->State().properties)
        if (auto& value = property.values[level]) property.definition.defaultValue = *value;
}

void sysSetIniFile(int level, std::string_view path) {
    if (isLevel(level)) iniFiles[level] = os::NativePath(path);
}

bool sysLoadProperties(int level, const sysMayBeSet_t& mayBeSet) {
    if (!isLevel(level)) return false;
    bool loaded = true;
    // The callback's file comes second, so its lines win over the same names in the first. A
    // missing file is no failure.
    for (const std::string& file : {iniFiles[level], fileOfLevel ? fileOfLevel(level) : ""})
        if (!file.empty() && tool_exist_file(file))
            loaded = sysPropertyHandler_c::CreateInstance()->LoadFile(level, file, mayBeSet) && loaded;
    return loaded;
}

void sysSetFilePropertyFileNamesCB(std::function<std::string(int level)> function) { fileOfLevel = std::move(function); }
