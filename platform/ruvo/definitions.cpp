/*
 * Reads attribute lists into a map and answers queries about data type, unit and display format.
 * Load fills a temporary object through the recursive Read and takes over its map only when the
 * top file could be opened, so a failed load keeps the earlier list. GetType and GetDefinition
 * both resolve the name through Find, which falls back on prefix entries for dotted names. For a
 * null or unknown name they return 0 and leave the outputs untouched.
 */
#include "ruvo/definitions.h"

#include <array>
#include <filesystem>
#include <vector>

#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

constexpr std::array unitTypes{
    "Angle",      "Area",         "Area/length", "Date",   "Date&&Time",        "Density",       "Force",
    "Force/area", "Force/length", "Length",      "Moment", "Moment_of_inertia", "Moment/length", "Section_modulus",
    "Stress",     "Temperature",  "Time",        "Volume", "Warping_modulus",   "Weight",        "Weight/length"};

std::vector<std::string> fieldsOf(std::string_view line) {
    line = line.substr(0, line.find("//"));
    std::vector<std::string> fields;
    // The last field has no blank after it, so the npos of find_first_of is cut down to the line's
    // length before it serves as an end.
    for (size_t at = 0; (at = line.find_first_not_of(" \t\r", at)) != std::string_view::npos;) {
        const size_t end = std::min(line.find_first_of(" \t\r", at), line.size());
        fields.emplace_back(line.substr(at, end - at));
        at = end;
    }
    return fields;
}

}  // namespace

int CtDefinitions::Load(const char* path) {
    // A new object also starts with a full filesLeft, so each load has its own budget.
    CtDefinitions fresh;
    if (!path || !fresh.Read(path, 0)) return 0;
    attributes = std::move(fresh.attributes);
    return 1;
}

// name  type  unit type  unit  decimals  width  justify  prompt; "-" for none, "=" in place of all: as the rest of the name
bool CtDefinitions::Read(const std::string& path, int depth) {
    const ToolFilePtr file = tool_open(path, "r");
    if (!file) {
        logPrintf(2, "Error: %s cannot be read\n", path.c_str());
        return false;
    }
    std::string line;
    for (int number = 1; tool_read_line(file.get(), line); ++number) {
        std::vector<std::string> f = fieldsOf(line);
        if (f.empty()) continue;
        const auto refuse = [&](const char* why) { logPrintf(2, "Error: %s:%d: %s\n", path.c_str(), number, why); };
        if (f[0] == "include" && f.size() == 2) {
            // An included name is tried beside the including file first, then as written. The
            // result of the nested Read is ignored, so an include that can't be opened is logged
            // and the rest still loads.
            const std::string beside = (std::filesystem::path(path).parent_path() / f[1]).string();
            // Depth stops cycles, with the top file at 0 and files at 8 including nothing more;
            // filesLeft bounds the total when many files include each other repeatedly.
            if (depth == 8 || --filesLeft < 0)
                refuse("files include each other");
            else
                Read(tool_exist_file(beside) ? beside : f[1], depth + 1);
            continue;
        }
        // Short lines get empty fields and surplus ones are dropped, so f[1] to f[7] exist below.
        f.resize(8);
        for (std::string& field : f)
            if (field == "-") field.clear();
        if (f[1] != "FLOAT" && f[1] != "INTEGER" && f[1] != "CHARACTER" && f[1] != "=") {
            refuse("the type must be FLOAT, INTEGER or CHARACTER");
            continue;
        }
        if (!f[2].empty() && std::ranges::find(unitTypes, f[2]) == unitTypes.end()) {
            refuse("unknown unit type");
            f[2].clear();
        }
        // A later line for the same name replaces the earlier one, across included files too.
        attributes[f[0]] = {f[1], f[2], f[3], f[4], f[5], f[6], f[7]};
    }
    return true;
}

// A name that the list lacks is looked up without its longest known prefix: ASSEMBLY.WEIGHT by "ASSEMBLY.*", then WEIGHT.
const CtDefinitions::Attribute_s* CtDefinitions::Find(std::string_view name) const {
    for (int step = 0; step < 8; ++step) {
        if (const auto whole = attributes.find(name); whole != attributes.end() && whole->second.type != "=") return &whole->second;
        size_t dot = name.rfind('.');
        const Attribute_s* prefix = nullptr;
        // With dot at 0 the next search would start from the end again and never finish, hence the
        // second condition.
        for (; dot != std::string_view::npos && dot > 0; dot = name.rfind('.', dot - 1)) {
            const auto found = attributes.find(std::string(name.substr(0, dot + 1)) + '*');
            if (found != attributes.end()) {
                prefix = &found->second;
                break;
            }
        }
        if (!prefix) return nullptr;
        // A prefix entry with a type of its own answers for every name below it that has no closer
        // entry; only "=" goes on with the rest.
        if (prefix->type != "=") return prefix;
        name.remove_prefix(dot + 1);
    }
    return nullptr;
}

int CtDefinitions::GetType(const char* name, std::string* type, std::string* justify, std::string* width, std::string* decimals,
                           std::string* prompt) {
    const Attribute_s* found = name ? Find(name) : nullptr;
    if (!found) return 0;
    if (type) *type = found->type;
    if (justify) *justify = found->justify;
    if (width) *width = found->width;
    if (decimals) *decimals = found->decimals;
    if (prompt) *prompt = found->prompt;
    return 1;
}

int CtDefinitions::GetDefinition(const char* name, std::string* unitType, std::string* unit, std::string* type, int* decimals) {
    const Attribute_s* found = name ? Find(name) : nullptr;
    if (!found) return 0;
    if (unitType) *unitType = found->unitType;
    if (unit) *unit = found->unit;
    if (type) *type = found->type;
    // Decimals are stored as text; when they don't read as an integer the caller gets 0.
    if (decimals) *decimals = tools::ReadInteger(found->decimals).value_or(0);
    return 1;
}
