#include "catalogs/components/descriptions.h"

#include <charconv>

#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "plana/drawings.h"

namespace {

constexpr char fileName[] = "ComponentsDescriptions.csv";

std::string pathFor(const char* mode) { return drawings::Drawings_i::Get()->FindAttributeFile(fileName, "attributes", mode); }

std::string encoded(std::string text) {
    StdStringReplaceAll(text, "\n", "\\n");
    if (text.find_first_of(",\"") == text.npos) return text;
    StdStringReplaceAll(text, "\"", "\"\"");
    return '"' + text + '"';
}

std::string decoded(std::string text) {
    if (text.size() > 1 && text.front() == '"' && text.back() == '"') text = text.substr(1, text.size() - 2);
    StdStringReplaceAll(text, "\"\"", "\"");
    StdStringReplaceAll(text, "\\n", "\n");
    return text;
}

template <class Component>
bool describe(int id, const std::string& text) {
    auto& library = model::store::Db(model::store::DB_LIBRARY);
    Component component;
    if (!library.Read(id, component)) return false;
    component.description = text;
    if (!library.Update(component)) return false;
    models().CommitChanges();
    return true;
}

}  // namespace

void dccDescriptions_c::Read() {
    if (const std::string path = pathFor("r"); !path.empty()) Parse(tools::LoadFile(path).value_or(""));
}

bool dccDescriptions_c::Write() const {
    const std::string path = pathFor("w");
    return !path.empty() && tools::SaveFile(path, Text());
}

bool dccDescriptions_c::Parse(const std::string& text) {
    for (const std::string& line : StdStringSplit(text, '\n', false)) {
        int number = -1;
        const size_t comma = line.find(',');
        if (comma == line.npos || std::from_chars(line.data(), line.data() + comma, number).ptr != line.data() + comma || number < 0)
            continue;
        const std::string description = decoded(line.substr(comma + 1, line.find('\r') - comma - 1));
        if (!description.empty()) texts.try_emplace(number, description);
    }
    return !texts.empty();
}

std::string dccDescriptions_c::Text() const {
    std::string text;
    for (const auto& [number, description] : texts) text += std::to_string(number) + ',' + encoded(description) + '\n';
    return text;
}

std::string dccDescriptions_c::Get(int number, const std::string& name) const {
    if (number >= 0) {
        const auto found = texts.find(number);
        return found == texts.end() ? name : found->second;
    }
    for (const model::DefinitionRow_s& row : models().GetDefinitions())
        if (row.name == name) return row.description;
    return "";
}

bool dccDescriptions_c::Set(int number, const std::string& name, const std::string& text) {
    if (number >= 0) {
        texts[number] = text;
        return Write();
    }
    const int id = models().FindDefinition(name);
    return id && (describe<db_joint_c_tag>(id, text) || describe<db_macro_c_tag>(id, text));
}
