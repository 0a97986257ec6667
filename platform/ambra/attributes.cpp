/*
 * Keeps the attribute definitions of the open model by name, each an integer, float or string
 * attribute in a variant, together with the object types it is linked to, and the set of known
 * object types. Edits of a definition or its links note the changed name with the base class. The
 * same JSON body serves the file, through WriteRows and ReadRows, and single entries, through
 * GetEntry and SetEntry. InitializeAttributes has to run before Attributes gives a store, and
 * FinalizeAttributes takes it away again.
 */
#include "ambra/attributes.h"

#include <filesystem>
#include <nlohmann/json.hpp>

#include "ambra/database.h"
#include "fundora/date.h"
#include "fundora/json.h"

namespace environment {
namespace {

using nlohmann::json;

std::function<void(int, const std::string&)> logSink;
std::unique_ptr<envAttributes_c> store;

// The name is left out, as it is the key beside the body. Text that is not valid UTF-8 gets
// replacement characters; by default dump would throw and the whole save would fail.
std::string toBody(const auto& definition) {
    return json{{"label", definition.label},         {"fieldType", definition.fieldType},       {"tag", definition.tag},
                {"hidden", definition.hidden},       {"optionLabels", definition.optionLabels}, {"unique", definition.unique},
                {"numbering", definition.numbering}, {"default", definition.defaultValue},      {"options", definition.options}}
        .dump(-1, ' ', false, json::error_handler_t::replace);
}

template <class T>
T fromBody(const std::string& name, const std::string& body) {  // throws for a damaged one
    // A missing field or one of the wrong type throws a json::exception, which ReadRows and
    // SetEntry catch. A field added here therefore makes bodies written without it unreadable.
    const json fields = tools::ParseJson(body);
    T definition;
    definition.name = name;
    definition.label = fields.at("label");
    definition.fieldType = fields.at("fieldType");
    definition.tag = fields.at("tag");
    definition.hidden = fields.at("hidden");
    definition.optionLabels = fields.at("optionLabels").get<std::vector<std::string>>();
    definition.unique = fields.at("unique");
    definition.numbering = fields.at("numbering");
    definition.defaultValue = fields.at("default");
    definition.options = fields.at("options").get<decltype(definition.options)>();
    return definition;
}

// The return type is spelled out so that each alternative gives a reference to the same base;
// without it the lambda would return copies of different types, which std::visit does not accept.
const ObjectBaseAttribute_c& baseOf(const auto& definition) {
    return std::visit([](const auto& typed) -> const ObjectBaseAttribute_c& { return typed; }, definition);
}

}  // namespace

envAttributes_c::envAttributes_c() : SharedStore_c("Environment") {}

// Refuses an empty, overlong or existing name, whereas InsertOrReplace takes what it is given.
bool envAttributes_c::InsertDefinition(Definition_t definition) {
    const std::string& name = baseOf(definition).name;
    return !name.empty() && name.size() <= MaxNameLength && !Exists(name) && InsertOrReplace(std::move(definition));
}

bool envAttributes_c::InsertOrReplace(Definition_t definition) {
    // A copy, because the definition is moved away before NoteChange needs the name.
    const std::string name = baseOf(definition).name;
    std::visit([](auto& typed) { typed.found = false; }, definition);
    // Only the definition is replaced: the links of an existing entry stay.
    definitions[name].definition = std::move(definition);
    NoteChange(name);
    return true;
}

// The variant needs the concrete type, so it is found by casts. An unknown name, or an object of
// none of the three types, changes nothing and gives false.
bool envAttributes_c::Replace(const ObjectBaseAttribute_c& definition) {
    if (!Exists(definition.name)) return false;
    if (const auto* whole = dynamic_cast<const ObjectIntAttribute_c*>(&definition)) return InsertOrReplace(*whole);
    if (const auto* real = dynamic_cast<const ObjectFloatAttribute_c*>(&definition)) return InsertOrReplace(*real);
    if (const auto* text = dynamic_cast<const ObjectStringAttribute_c*>(&definition)) return InsertOrReplace(*text);
    return false;
}

bool envAttributes_c::Delete(std::string_view name) {
    const auto found = definitions.find(name);
    if (found == definitions.end()) return false;
    // Noted before the erase, while a name that views the entry's own key is still valid.
    NoteChange(name);
    definitions.erase(found);
    return true;
}

bool envAttributes_c::IsNumbering(std::string_view name) const {
    const auto found = definitions.find(name);
    return found != definitions.end() && baseOf(found->second.definition).numbering;
}

bool envAttributes_c::IsUnique(std::string_view name) const {
    const auto found = definitions.find(name);
    return found != definitions.end() && baseOf(found->second.definition).unique;
}

std::vector<std::string> envAttributes_c::ObjectTypes(std::string_view name) const {
    const auto found = definitions.find(name);
    return found == definitions.end() ? std::vector<std::string>() : std::vector(found->second.types.begin(), found->second.types.end());
}

// False for an empty type and for one already known. Unlike Link, this notes no change.
bool envAttributes_c::AddObjectType(std::string_view type) { return !type.empty() && objectTypes.emplace(type).second; }

bool envAttributes_c::IsLinked(std::string_view name, std::string_view type) const {
    const auto found = definitions.find(name);
    return found != definitions.end() && found->second.types.contains(type);
}

// The type has to be known through AddObjectType or a loaded entry first. Linking twice succeeds,
// but only the first time notes a change.
bool envAttributes_c::Link(std::string_view name, std::string_view type) {
    const auto found = definitions.find(name);
    if (found == definitions.end() || !HasObjectType(type)) return false;
    if (found->second.types.emplace(type).second) NoteChange(name);
    return true;
}

bool envAttributes_c::Unlink(std::string_view name, std::string_view type) {
    if (!IsLinked(name, type)) return false;
    auto& types = definitions.find(name)->second.types;
    types.erase(types.find(type));
    NoteChange(name);
    return true;
}

// ---- In the file and in packets

void envAttributes_c::WriteRows(Database_c& database) const {
    // The tables are created without a check for existing ones, so the database must not hold them
    // yet.
    database.Execute(
        "CREATE TABLE definition(name TEXT PRIMARY KEY, type, body TEXT) WITHOUT ROWID;"
        "CREATE TABLE link(name TEXT, object_type TEXT, PRIMARY KEY(name, object_type)) WITHOUT ROWID;"
        "CREATE TABLE object_type(name TEXT PRIMARY KEY) WITHOUT ROWID");
    Statement_c definition(database, "INSERT INTO definition VALUES(?, ?, ?)"), link(database, "INSERT INTO link VALUES(?, ?)");
    for (const auto& [name, entry] : definitions) {
        // The type is stored as the alternative's place in the variant, which readDefinition turns
        // back.
        definition.Run(name, static_cast<int>(entry.definition.index()),
                       std::visit([](const auto& typed) { return toBody(typed); }, entry.definition));
        for (const std::string& type : entry.types) link.Run(name, type);
    }
    Statement_c objectType(database, "INSERT INTO object_type VALUES(?)");
    for (const std::string& type : objectTypes) objectType.Run(type);
}

// 0 is an integer, 1 a float and any other number a string attribute. Saved files and entries hold
// these numbers, so the order of the alternatives must not change.
static std::variant<ObjectIntAttribute_c, ObjectFloatAttribute_c, ObjectStringAttribute_c> readDefinition(const std::string& name, int type,
                                                                                                          const std::string& body) {
    if (type == 0) return fromBody<ObjectIntAttribute_c>(name, body);
    if (type == 1) return fromBody<ObjectFloatAttribute_c>(name, body);
    return fromBody<ObjectStringAttribute_c>(name, body);
}

// Reads into containers of its own and returns the step that puts them in place, so the store
// keeps its content until that is called. They are shared because a std::function must be
// copyable, and moved from, so the step is good for one call.
std::function<void()> envAttributes_c::ReadRows(Database_c& database) {
    auto readDefinitions = std::make_shared<decltype(definitions)>();
    auto readTypes = std::make_shared<decltype(objectTypes)>();
    Statement_c rows(database, "SELECT name, type, body FROM definition"), links(database, "SELECT name, object_type FROM link"),
        types(database, "SELECT name FROM object_type");
    while (rows.Next()) {
        // The right side is evaluated before the entry is made, so a damaged body leaves no empty
        // definition behind, only a warning.
        try {
            (*readDefinitions)[rows.Text(0)].definition = readDefinition(rows.Text(0), rows.Integer(1), rows.Text(2));
        } catch (const json::exception&) {  // this one comes back from the input definition files
            if (logSink) logSink(2, "Warning: the definition of the attribute " + rows.Text(0) + " can't be read\n");
        }
    }
    while (types.Next()) readTypes->insert(types.Text(0));
    // Links of definitions that could not be read are dropped with them.
    while (links.Next())
        if (const auto found = readDefinitions->find(links.Text(0)); found != readDefinitions->end())
            found->second.types.insert(links.Text(1));
    return [this, readDefinitions, readTypes] {
        definitions = std::move(*readDefinitions);
        objectTypes = std::move(*readTypes);
    };
}

// Nothing for an unknown name. The body is put in as text, not as nested JSON, so that
// readDefinition can take it as it does from the file.
std::optional<std::string> envAttributes_c::GetEntry(const std::string& name) const {
    const auto found = definitions.find(name);
    if (found == definitions.end()) return {};
    const auto& [definition, types] = found->second;
    return json{
        {"type", definition.index()}, {"body", std::visit([](const auto& typed) { return toBody(typed); }, definition)}, {"types", types}}
        .dump(-1, ' ', false, json::error_handler_t::replace);
}

bool envAttributes_c::SetEntry(const std::string& name, const std::optional<std::string>& entry) {
    // No entry means that the definition is to go; the result tells whether there was one.
    if (!entry) return definitions.erase(name) > 0;
    try {
        const json fields = tools::ParseJson(*entry);
        // Built completely before the store is touched, so an unreadable entry changes nothing and
        // gives false.
        Entry_s made{readDefinition(name, fields.at("type"), fields.at("body")),
                     fields.at("types").get<std::set<std::string, std::less<>>>()};
        // Has to come before the move below, which empties made. It keeps each linked type among
        // the known ones.
        objectTypes.insert(made.types.begin(), made.types.end());
        definitions[name] = std::move(made);
        return true;
    } catch (const json::exception&) {
        return false;
    }
}

// ---- The store of the open model

bool Initialize(std::function<void(int level, const std::string& text)> log,
                std::function<void(const std::string& text, const std::string& source, int line)>) {
    logSink = std::move(log);
    return true;
}

bool InitializeAttributes(std::string_view folder, std::string_view file, bool) {
    store = std::make_unique<envAttributes_c>();
    const std::filesystem::path path = std::filesystem::path(folder) / file;
    std::error_code error;
    // A file that does not exist yet is no error: the new store just stays empty.
    if (!std::filesystem::exists(path, error) || store->LoadFile(folder, file)) return true;
    // The time in seconds keeps files set aside at different times apart, so an earlier one is not
    // overwritten.
    const std::string aside = path.string() + ".damaged_" + std::to_string(tools::current_time_ms() / 1000);
    std::filesystem::rename(path, aside, error);
    if (logSink)
        logSink(2, "Error: " + path.string() + " is damaged" + (error ? " and can't be renamed" : ", it is kept as " + aside) +
                       ". The attribute definitions are read anew\n");
    return false;
}

void FinalizeAttributes() { store = nullptr; }

// Null before InitializeAttributes and after FinalizeAttributes. A pointer from here ends with the
// store, which each InitializeAttributes replaces.
envAttributes_c* Attributes() { return store.get(); }

}  // namespace environment
