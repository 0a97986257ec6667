// Parametric definitions: profiles whose contour is made of formulas.

#include "indexa/clb.h"

#include "fundora/file.h"

namespace catalogs {

namespace {

const std::string format = "catalog/parametric";

// Throws with the formula and the parser's reason. An empty formula passes, since a corner without
// a chamfer has empty sizes.
void checkFormula(const std::string& formula) {
    std::string error;
    if (!formula.empty() && !expression::Expression_c::Parse(formula, &error)) throw std::runtime_error("\"" + formula + "\": " + error);
}

// Builds a definition from an item and throws at the first thing wrong with it. Both
// DefinitionFromJson and RegisterParametricProfile come through here, so a contour is held to the
// same rules from either side. The caller sets the id.
Definition_s definitionOf(const ClbItem_s& item) {
    Definition_s d;
    d.name = item.prefix;
    d.item = item;
    d.nameTemplate = ReadNameTemplate(item.nameTemplate);
    // find_first_not_of gives npos for an empty prefix as well, so this one test refuses "" and
    // "200*90" alike, while "KX" passes because of its letters.
    const bool digitsOnly = item.prefix.find_first_not_of("0123456789.*") == std::string::npos;
    if (item.prefix.size() > 255 || digitsOnly) throw std::runtime_error("a definition needs a prefix");
    if (d.nameTemplate.symbols.empty()) throw std::runtime_error("\"" + item.nameTemplate + "\" is no name template");
    for (const auto& contour : item.contours)
        for (const ClbPoint_s& point : contour)
            for (const std::string* formula : {&point.y, &point.z, &point.chamferX, &point.chamferY}) checkFormula(*formula);
    return d;
}

// One above the highest id in use: 3 and 7 give 8, an empty catalog gives 1. Gaps aren't filled.
int nextId() {
    int id = 0;
    for (const auto& [name, definition] : TheState().content.definitions) id = std::max(id, definition->id);
    return id + 1;
}

std::string listName(const std::string& prefix, const std::string& name) { return prefix.empty() ? name : prefix; }

class Reader_c : public ClbReader_i {
public:
    Items_t Read(const std::string& path) override {
        Items_t items;
        int brokenLine = -1;
        std::string reason;
        const bool readable = ReadCatalogFile(
            path, format, [&](const Json_t& json) { items.push_back(DefinitionFromJson(json).item); },
            [&](int line, const std::string& text) {
                if (brokenLine < 0) {
                    brokenLine = line;
                    reason = text;
                }
            });
        if (!readable && !brokenLine) throw model::catalogs::bad_file(path);
        // One broken line fails the whole read, and the items gathered so far go with it. The
        // message names the first such line.
        if (brokenLine >= 0) throw model::catalogs::file_format_error(path + ", line " + std::to_string(brokenLine) + ": " + reason);
        return items;
    }
    bool TakeItem(const ClbItem_s& item) override {
        ProfileManager_i* manager = ProfileCatalogs_i::Get()->GetProfileManager();
        return manager && manager->RegisterParametricProfile(item);
    }
};

}  // namespace

Definition_s DefinitionFromJson(const Json_t& json) {
    ClbItem_s item;
    item.prefix = json.at("definition");
    item.nameTemplate = json.at("name");
    item.userDefined = json.value("user", false);
    for (const Json_t& s : json.value("symbols", Json_t::array()))
        item.symbols.push_back({s.at("symbol"), s.value("label", ""), s.value("quantity", 10), s.value("value", 0.0)});
    // A sketched definition has no contours in the file, so it returns before definitionOf and its
    // formula checks. Its id is required, where that of other definitions falls back to 0.
    if (json.value("sketch", false)) {
        Definition_s d;
        d.name = item.prefix;
        d.id = json.at("id");
        d.sketched = true;
        d.item = item;
        d.nameTemplate = ReadNameTemplate(item.nameTemplate);
        return d;
    }
    for (const Json_t& contour : json.at("contours")) {
        item.contours.emplace_back();
        for (const Json_t& p : contour) {  // ["y", "z"] or ["y", "z", chamfer, "x size", "y size"]
            ClbPoint_s point{p.at(0), p.at(1), 0, {}, {}};
            // Two members are a plain corner. A third calls for a fourth, as at(3) throws without
            // it; the fifth may be left out: ["h", "0", 10, "20"] gives chamfer 10, x size "20"
            // and an empty y size.
            if (p.size() > 2) {
                point.chamfer = p.at(2);
                point.chamferX = p.at(3);
                point.chamferY = p.size() > 4 ? p.at(4) : Json_t("");
            }
            item.contours.back().push_back(point);
        }
    }
    Definition_s d = definitionOf(item);
    d.id = json.value("id", 0);
    return d;
}

Json_t DefinitionToJson(const Definition_s& definition) {
    const ClbItem_s& item = definition.item;
    // The name comes from the definition and not from item.prefix, which lets
    // WriteClbProfilesToFile export under another name.
    Json_t json{{"definition", definition.name}, {"name", definition.nameTemplate.text}, {"id", definition.id}};
    if (item.userDefined) json["user"] = true;
    json["symbols"] = Json_t::array();
    for (const ClbSymbol_s& s : item.symbols)
        json["symbols"].push_back({{"symbol", s.symbol}, {"label", s.label}, {"quantity", s.quantityType}, {"value", s.value}});
    if (definition.sketched) {
        json["sketch"] = true;
        return json;
    }
    json["contours"] = Json_t::array();
    for (const auto& contour : item.contours) {
        Json_t points = Json_t::array();
        for (const ClbPoint_s& p : contour)
            points.push_back(p.chamfer ? Json_t::array({p.y, p.z, p.chamfer, p.chamferX, p.chamferY}) : Json_t::array({p.y, p.z}));
        json["contours"].push_back(points);
    }
    return json;
}

bool ProfileManager_i::RegisterParametricProfile(const ClbItem_s& item) {
    State_s& state = TheState();
    try {
        Definition_s definition = definitionOf(item);
        const auto found = state.content.definitions.find(definition.name);
        // Only a new definition has to pass IsNameFree; one that exists is replaced and keeps its
        // id.
        if (found == state.content.definitions.end() && !IsNameFree(definition.name)) return false;
        definition.id = found != state.content.definitions.end() ? found->second->id : nextId();
        // The right side of the assignment below is evaluated first and moves the definition away,
        // so the key needs a copy of the name made before.
        const std::string name = definition.name;
        state.content.definitions[name] = std::make_shared<const Definition_s>(std::move(definition));
    } catch (const std::exception&) {
        return false;
    }
    state.Touch();
    return true;
}

bool ProfileManager_i::MarkParametricProfile(const std::string& name, int flag) {
    State_s& state = TheState();
    const auto found = state.content.definitions.find(name);
    if (found == state.content.definitions.end()) return false;
    // Entries are constant, so the change is made in a copy that takes the old one's place;
    // whoever still holds the old pointer keeps seeing the old mark. A flag other than 1 clears
    // it.
    Definition_s changed = *found->second;
    changed.item.userDefined = flag == 1;
    found->second = std::make_shared<const Definition_s>(std::move(changed));
    state.Touch();
    return true;
}

// Sketched profiles are refused here because WriteClbProfilesToFile throws for them.
bool ProfileManager_i::GetClbProfileExportInfo(const std::string& name, ClbProfileExportInfo_s& info) {
    const auto resolved = Resolve(name);
    if (!resolved || !resolved->definition || resolved->definition->sketched) return false;
    info = {resolved->definition->name, resolved->definition->name};
    return true;
}

}  // namespace catalogs

namespace model::catalogs {

std::unique_ptr<ClbReader_i> CreateClbReader() { return std::make_unique<Reader_c>(); }

// A broken line makes Read throw before the first item is taken, so such a file changes nothing.
// After that the items go in one by one, and one that is refused is merely missing from the
// answer.
std::vector<std::string> LoadClbProfilesFromFile(const std::string& path) {
    std::vector<std::string> names;
    const auto reader = CreateClbReader();
    for (const ClbItem_s& item : reader->Read(path))
        if (reader->TakeItem(item)) names.push_back(item.prefix);
    return names;
}

// All entries are gathered before the file is written: an unknown or sketched name throws while
// the file at `path` is still as it was.
void WriteClbProfilesToFile(std::span<const ClbProfileExportInfo_s> profiles, const std::string& path) {
    std::vector<Json_t> entries;
    for (const ClbProfileExportInfo_s& info : profiles) {
        const auto& definitions = TheState().content.definitions;
        const auto found = definitions.find(info.name);
        if (found == definitions.end() || found->second->sketched) throw not_found(info.name);
        Definition_s definition = *found->second;
        definition.name = listName(info.prefix, info.name);
        entries.push_back(DefinitionToJson(definition));
    }
    if (!tools::SaveFile(path, CatalogText(format, entries))) throw bad_file(path);
}

void WriteClbProfileToFile(const ClbProfileExportInfo_s& profile, const std::string& path) { WriteClbProfilesToFile({&profile, 1}, path); }

}  // namespace model::catalogs
