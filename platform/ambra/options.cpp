/*
 * Holds options in a map by name, writes them as rows of one table and turns single ones into JSON
 * entries for sharing. Add, Remove and the setters in the header report a change through
 * NoteChange, and the base class later fetches the value with GetEntry; ReadRows and SetEntry
 * bring in data without noting it. The stores of the levels sit in the static array behind
 * storeOf, and Options gives null until CreateOptions has filled the place.
 */
#include "ambra/options.h"

#include <array>
#include <memory>
#include <nlohmann/json.hpp>

#include "ambra/database.h"
#include "fundora/json.h"

namespace environment {
namespace {

using nlohmann::json;

// Indexed by OptionLevelEnum, which starts at 1, hence the empty first name. The names are written
// into packets, and a packet with another name is refused.
constexpr std::array<const char*, 5> sharingNames{"", "EnvSystemOptions", "EnvModelOptions", "EnvDrawingOptions", "EnvUserOptions"};

// Gives the place of a level, which may itself be empty; null means that there is no such level.
std::unique_ptr<envOptions_c>* storeOf(OptionLevelEnum level) {
    static std::array<std::unique_ptr<envOptions_c>, 5> stores;
    return level >= System && level <= User ? &stores[level] : nullptr;
}

json toJson(const OptionValue_t& value) {
    return std::visit([](const auto& v) { return json(v); }, value);
}

OptionValue_t fromJson(const json& value, size_t kind) {  // throws for another kind of value
    // The cases are the indexes of OptionValue_t. Files and packets hold these numbers, so the
    // order of its types must stay.
    switch (kind) {
        case 0: return value.get<bool>();
        case 1: return value.get<int>();
        case 2: return value.get<double>();
        default: return value.get<std::string>();
    }
}

}  // namespace

envOptions_c::envOptions_c(OptionLevelEnum level) : SharedStore_c(sharingNames[level]) {}

bool envOptions_c::Add(const OptionItem_c& item) {
    if (item.name.empty() || !items.emplace(item.name, item).second) return false;
    NoteChange(item.name);
    return true;
}

bool envOptions_c::Remove(std::string_view name) {
    const auto found = items.find(name);
    if (found == items.end()) return false;
    // Only the name is noted. When a packet is written, GetEntry finds no item for it, and that
    // becomes the null of a deletion.
    NoteChange(name);
    items.erase(found);
    return true;
}

std::vector<std::string> envOptions_c::Names() const {
    std::vector<std::string> names;
    for (const auto& [name, item] : items) names.push_back(name);
    return names;
}

bool envOptions_c::Load(std::string_view folder, std::string_view file, bool) { return LoadFile(folder, file); }

// ---- In the file and in packets

void envOptions_c::WriteRows(Database_c& database) const {
    // The columns after the name have no type, so SQLite keeps what was bound: the string "007"
    // stays text and doesn't become 7.
    database.Execute("CREATE TABLE option(name TEXT PRIMARY KEY, type, value, initial, hidden, scope, extra) WITHOUT ROWID");
    Statement_c insert(database, "INSERT INTO option VALUES(?, ?, ?, ?, ?, ?, ?)");
    for (const auto& [name, item] : items)
        std::visit(
            [&, &name = name, &item = item](const auto& value) {
                using T = std::decay_t<decltype(value)>;
                // One type column serves both values. With value 5 and an initial value "a", the
                // row gets type 1 and 5 for both.
                const auto* initial = std::get_if<T>(&item.initial);
                insert.Run(name, static_cast<int>(item.value.index()), value, initial ? *initial : value, int{item.hidden}, item.scope,
                           int{item.extra});
            },
            item.value);
}

std::function<void()> envOptions_c::ReadRows(Database_c& database) {
    // The rows are gathered aside, and the store changes only when LoadFile calls the returned
    // function after its last check. That function moves the map out, so it is good for one call.
    auto read = std::make_shared<decltype(items)>();
    Statement_c rows(database, "SELECT name, type, value, initial, hidden, scope, extra FROM option");
    while (rows.Next()) {
        OptionItem_c item{rows.Text(0), rows.Integer(4) != 0, rows.Integer(5), rows.Integer(6) != 0, {}, {}};
        const auto value = [&](int column) -> OptionValue_t {
            switch (rows.Integer(1)) {
                case 0: return rows.Integer(column) != 0;
                case 1: return rows.Integer(column);
                case 2: return rows.Real(column);
                default: return rows.Text(column);
            }
        };
        item.value = value(2);
        item.initial = value(3);
        read->emplace(item.name, std::move(item));
    }
    return [this, read] { items = std::move(*read); };
}

std::optional<std::string> envOptions_c::GetEntry(const std::string& name) const {
    const auto found = items.find(name);
    if (found == items.end()) return {};
    const OptionItem_c& item = found->second;
    // The keys come out sorted, so equal items give equal text, which ReadIn relies on when it
    // compares entries. Bytes that aren't UTF-8 are replaced instead of throwing.
    return json{{"type", item.value.index()}, {"value", toJson(item.value)}, {"initial", toJson(item.initial)},
                {"hidden", item.hidden},      {"scope", item.scope},         {"extra", item.extra}}
        .dump(-1, ' ', false, json::error_handler_t::replace);
}

bool envOptions_c::SetEntry(const std::string& name, const std::optional<std::string>& entry) {
    // No entry means delete. This doesn't call NoteChange, or what was read in from others would
    // go out again as a change of ours.
    if (!entry) return items.erase(name) > 0;
    try {
        const json fields = tools::ParseJson(*entry);
        const size_t kind = fields.at("type");
        items[name] = {name,
                       fields.at("hidden"),
                       fields.at("scope"),
                       fields.at("extra"),
                       fromJson(fields.at("value"), kind),
                       fromJson(fields.at("initial"), kind)};
        return true;
    } catch (const json::exception&) {
        return false;
    }
}

// ---- One store for each level

bool CreateOptions(OptionLevelEnum level) {
    auto* store = storeOf(level);
    if (store) *store = std::make_unique<envOptions_c>(level);
    return store;
}

bool DestructOptions(OptionLevelEnum level) {
    auto* store = storeOf(level);
    return store && std::exchange(*store, nullptr);
}

envOptions_c* Options(OptionLevelEnum level) {
    auto* store = storeOf(level);
    return store ? store->get() : nullptr;
}

}  // namespace environment
