// The profile catalog's file, its saved states, and the opening of all catalogs.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <set>
#include <sstream>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "indexa/bolts.h"
#include "indexa/catalog_file.h"
#include "indexa/clb.h"
#include "indexa/files.h"
#include "indexa/loading.h"
#include "indexa/multi_section.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// Reads the profile catalog from lines of JSON into a ProfileContent_s and writes it back,
// compares catalogs, and opens and closes the whole set for a model. Each catalog is looked for in
// the model, then in the firm's folder, then as delivered, and the first that can be read is used.
// The content lives in TheState() beside a stack of saved states, which are stored, released or
// kept in pairs around changes. A change of the content has to raise the revision, by which
// look-ups elsewhere notice that their answers are old.
const std::string format = "catalog/profiles";

Value_t valueFrom(const Json_t& json, const std::string& property, const std::vector<PropertyDefinition>& definitions) {
    if (json.is_string()) return json.get<std::string>();
    if (json.is_boolean()) return json.get<bool>();
    // Null, lists and objects are refused, so a property always ends as text, truth value or
    // number.
    if (!json.is_number()) throw std::runtime_error("property " + property + " has no value");
    const PropertyInfo_s* const known = FindPropertyInfo(property);
    const auto definition = std::ranges::find(definitions, property, &PropertyDefinition::name);
    // The built-in knowledge of a property goes before the file's own definition; a property
    // unknown to both is read as a double.
    const bool isInteger = known ? known->kind == pdbInteger : definition != definitions.end() && definition->quantityType == pdbInteger;
    return isInteger ? Value_t(json.get<int>()) : Value_t(json.get<double>());
}

Json_t toJson(const Value_t& value) {
    return std::visit(
        [](const auto& v) -> Json_t {
            // A double without a fraction is written as an integer, up to a size where doubles
            // still hold integers exactly. valueFrom turns it back into a double by the kind of
            // the property.
            if constexpr (std::is_same_v<std::decay_t<decltype(v)>, double>)
                if (v == std::floor(v) && std::fabs(v) < 1e15) return int64_t(v);  // 290, not 290.0
            return v;
        },
        value);
}

pdbCrossSection_c sectionFrom(const Json_t& json, const std::vector<PropertyDefinition>& definitions) {
    pdbCrossSection_c section;
    // at() throws when a key is absent, so type, subtype and values are required, while a missing
    // place means 0.
    section.type = json.at("type");
    section.subType = json.at("subtype");
    section.coordinate = json.value("place", 0.0);
    // Types below that of user cross sections must belong to a known family; a user cross section
    // is not checked against the drawn ones here.
    if (section.type < pdbUserCrossSection && !FindFamily(section.type, section.subType)) throw std::runtime_error("unknown profile type");
    for (const auto& [name, value] : json.at("values").items()) section.values.emplace_back(name, valueFrom(value, name, definitions));
    return section;
}

Json_t toJson(const pdbCrossSection_c& section, bool withPlace) {
    Json_t json;
    // The place is written only in a list of sections; a single section at the start has none, and
    // reads back as 0.
    if (withPlace) json["place"] = toJson(Value_t(section.coordinate));
    json["type"] = section.type;
    json["subtype"] = section.subType;
    json["values"] = Json_t::object();
    for (const auto& [name, value] : section.values) json["values"][name] = toJson(value);
    return json;
}

std::shared_ptr<const pdbProfileItem_c> profileFrom(const Json_t& json, const std::vector<PropertyDefinition>& definitions) {
    // The key for variables decides the class of the object, and it has to be known before
    // anything is filled in.
    std::unique_ptr<pdbProfileItem_c> item = json.contains("variables") ? MakeMultiSectionItem() : std::make_unique<pdbProfileItem_c>();
    item->name = json.at("profile");
    if (item->name.empty() || item->name.size() > 255) throw std::runtime_error("no name");
    item->changed = json.value("changed", false);
    // Sections come either as a list or, for a single one, straight in the entry beside the name.
    if (json.contains("sections"))
        for (const Json_t& section : json["sections"]) item->sections.push_back(sectionFrom(section, definitions));
    else
        item->sections.push_back(sectionFrom(json, definitions));
    if (item->sections.empty()) throw std::runtime_error("no cross section");
    if (json.contains("variables")) ReadMultiSection(*item, json);
    // Keys that this code does not know are kept as text and written back by toJson, so they
    // survive reading and saving. A key that is read here must also stand in this list, or its old
    // value would replace the new one on saving.
    Json_t unknown = json;
    for (const char* key : {"profile", "changed", "sections", "type", "subtype", "place", "values", "variables"}) unknown.erase(key);
    if (!unknown.empty()) item->unknown = unknown.dump();
    return item;
}

Json_t toJson(const pdbProfileItem_c& item) {
    Json_t json{{"profile", item.name}};
    // The short form is for one section at place 0. A multi-section profile always gets the list,
    // even with one section.
    if (item.sections.size() == 1 && item.sections[0].coordinate == 0 && !item.IsParametricForm()) {
        json.update(toJson(item.sections[0], false));
    } else {
        json["sections"] = Json_t::array();
        for (const pdbCrossSection_c& section : item.sections) json["sections"].push_back(toJson(section, true));
    }
    if (item.IsParametricForm()) WriteMultiSection(item, json);
    if (item.changed) json["changed"] = true;
    // Comes last, so the kept keys are added to the finished entry.
    if (!item.unknown.empty()) json.update(Json_t::parse(item.unknown));
    return json;
}

std::shared_ptr<const pdbUserCrossSection_c> crossSectionFrom(const Json_t& json) {
    auto section = std::make_shared<pdbUserCrossSection_c>();
    section->SetName(json.at("section"));
    section->SetId(json.at("id"));
    // Each point carries the section's name, so the name must be set first. The six places in
    // order are number, x, y, chamfer and the two chamfer sizes, as toJson writes them.
    for (const Json_t& p : json.at("points")) section->AddPoint({section->GetName(), p.at(0), p.at(1), p.at(2), p.at(3), p.at(4), p.at(5)});
    return section;
}

Json_t toJson(const pdbUserCrossSection_c& section) {
    Json_t json{{"section", section.GetName()}, {"id", section.GetId()}, {"points", Json_t::array()}};
    for (const CrossSectionPoint& p : section.Points())
        json["points"].push_back(Json_t::array(
            {p.number, toJson(Value_t(p.x)), toJson(Value_t(p.y)), p.chamfer, toJson(Value_t(p.chamferX)), toJson(Value_t(p.chamferY))}));
    return json;
}

// Name and identifier are required. The other values fall back to defaults, and addRules leaves
// out what equals them, so both must be changed together.
std::unique_ptr<pdbProfileTreeRule_t> ruleFrom(const Json_t& json) {
    auto rule = std::make_unique<pdbProfileTreeRule_t>();
    rule->name = json.at("rule");
    rule->id = json.at("id");
    // -6 stands for the top of the tree, where treeOf hangs rules without a parent.
    rule->level = json.value("parent", -6);
    rule->profileTypes = json.value("types", std::vector<int>{-1});
    rule->nameFilter = json.value("filter", "");
    rule->shown = json.value("shown", true);
    rule->insertArgument = json.value("insert", 0);
    rule->materialTypes = json.value("materials", -1);
    rule->attributeName = json.value("attribute", "");
    rule->attributeValue = json.value("value", "");
    rule->attributeType = json.value("attributeType", 0);
    rule->attributeCondition = json.value("condition", 0);
    rule->bitmap = json.value("bitmap", "");
    return rule;
}

void addRules(const pdbProfileTreeRule_t* rule, std::vector<Json_t>& entries) {
    // Siblings are walked in a loop and children by recursion, so the depth of calls follows the
    // depth of the tree, not its length.
    for (; rule; rule = rule->next.get()) {
        Json_t json{{"rule", rule->name}, {"id", rule->id}, {"parent", rule->level}, {"types", rule->profileTypes}};
        if (!rule->nameFilter.empty()) json["filter"] = rule->nameFilter;
        if (!rule->shown) json["shown"] = false;
        if (rule->insertArgument) json["insert"] = rule->insertArgument;
        if (rule->materialTypes != -1) json["materials"] = rule->materialTypes;
        // The other three values of the attribute mean nothing without its name and are written
        // only with it.
        if (!rule->attributeName.empty()) {
            json["attribute"] = rule->attributeName;
            json["value"] = rule->attributeValue;
            json["attributeType"] = rule->attributeType;
            json["condition"] = rule->attributeCondition;
        }
        if (!rule->bitmap.empty()) json["bitmap"] = rule->bitmap;
        entries.push_back(std::move(json));
        // A rule is added before its children, which is the order that treeOf needs.
        addRules(rule->children.get(), entries);
    }
}

// The rules of a file stand parents first; each goes to the end of its parent's children.
std::unique_ptr<pdbProfileTreeRule_t> treeOf(std::vector<std::unique_ptr<pdbProfileTreeRule_t>> rules) {
    std::unique_ptr<pdbProfileTreeRule_t> first;
    std::map<int, pdbProfileTreeRule_t*> byId;
    // For each parent this holds the address of the empty pointer where its next child goes, so
    // that a child is added without walking the list.
    std::map<int, std::unique_ptr<pdbProfileTreeRule_t>*> ends;
    ends[-6] = &first;
    for (auto& rule : rules) {
        // A repeated identifier or a parent not seen so far drops the rule. Children of a rule
        // dropped for want of a parent find no place either, and are logged in turn.
        if (byId.contains(rule->id) || !ends.contains(rule->level)) {
            logText(2, "Error: profile tree: the rule \"" + rule->name + "\" has no place\n");
            continue;
        }
        byId[rule->id] = rule.get();
        ends[rule->id] = &rule->children;
        // Taken before the move, since the rule's pointer is empty afterwards. With rules 1 and 2
        // at the top and 3 under 1, rule 2 becomes the next of 1, and 3 its child.
        auto*& end = ends[rule->level];
        *end = std::move(rule);
        end = &(*end)->next;
    }
    return first;
}

// The delivered catalogs in the units of the environment, or in the others. Where a firm has a folder of its own, the model's units count.
std::string deliveredFolder(bool isOfOtherUnits) {
    const std::string data = OptionText("QZDATADIR");
    if (data.empty()) return {};
    // The empty last part makes each path end in a separator, so that they compare equal and a
    // file name can simply be appended.
    const std::filesystem::path metric = std::filesystem::path(data) / "catalogs" / "", imperial = metric / "imperial" / "",
                                chosen = std::filesystem::path(OptionText("QZ_PROFDB")) / "";
    // If the chosen folder is one of the two delivered ones, it decides; for a folder of the firm,
    // or none, the model's own option does.
    const bool isImperial = chosen == imperial || (chosen != metric && !OptionText("QZ_IMPERIAL").empty());
    // Metric is right when both are false, and also when both are true: the other units of an
    // imperial environment are metric.
    return (isImperial == isOfOtherUnits ? metric : imperial).string();
}

// Where a catalog is looked for: in the model, in the folder of all models, and as delivered: a firm need not copy those that it leaves
// alone.
std::vector<std::string> pathsOf(const std::string& name) {
    std::vector<std::string> paths;
    // The order is the precedence, and callers rely on it: the first path is the one preferred,
    // the second what it is compared with. An empty folder is skipped.
    for (const std::string& folder : {TheState().modelFolder, OptionText("QZ_PROFDB"), deliveredFolder(false)})
        if (const std::string path = tool_create_full_filename(folder, name); !folder.empty() && tool_exist_file(path))
            paths.push_back(path);
    return paths;
}

std::set<std::string> entriesIn(const std::string& path) {  // by kind and name, with which each line begins
    std::set<std::string> entries;
    // A file that can't be read counts as empty, so it has nothing in common with another.
    std::istringstream lines(tools::LoadFile(path).value_or(""));
    for (std::string line; std::getline(lines, line);) entries.insert(line.substr(0, line.find(',')));
    return entries;
}

ptrdiff_t countCommon(const std::set<std::string>& a, const std::set<std::string>& b) {
    return std::ranges::count_if(a, [&b](const std::string& entry) { return b.contains(entry); });
}

}  // namespace

bool ReadProfiles(const std::string& path, ProfileContent_s& content) {
    std::vector<std::unique_ptr<pdbProfileTreeRule_t>> rules;
    // Everything is read into a content of its own, so the caller's stays as it was when the file
    // can't be read.
    ProfileContent_s read;
    const bool readable = ReadCatalogFile(
        path, format,
        [&](const Json_t& json) {
            if (json.contains("profile")) {
                // Uses the properties read so far, so the definitions of properties must stand
                // before the profiles in the file, as ProfilesText writes them.
                const auto item = profileFrom(json, read.properties);
                if (!read.profiles.emplace(item->name, item).second) throw std::runtime_error("the name " + item->name + " exists twice");
            } else if (json.contains("property")) {
                read.properties.push_back({json.at("id"), json.at("type"), json.at("property"), json.value("symbol", ""),
                                           json.value("label", ""), json.at("quantity"), json.value("order", 0)});
            } else if (json.contains("section")) {
                const auto section = crossSectionFrom(json);
                // Sections of profiles refer to these by identifier, so an identifier may occur
                // only once.
                if (!read.crossSections.emplace(section->GetId(), section).second) throw std::runtime_error("the identifier exists twice");
            } else if (json.contains("definition")) {
                auto definition = std::make_shared<const Definition_s>(DefinitionFromJson(json));
                // emplace keeps the first definition of a name, and a later one is passed over
                // without a word.
                read.definitions.emplace(definition->name, definition);
            } else if (json.contains("rule")) {
                // Rules are gathered first and joined into a tree after the last line.
                rules.push_back(ruleFrom(json));
            } else {
                throw std::runtime_error("unknown kind of entry");
            }
        },
        LogBrokenLines(path));
    if (!readable) return false;
    read.rules = treeOf(std::move(rules));
    content = std::move(read);
    return true;
}

// The order of the kinds is part of the format: properties come first because reading the values
// of profiles needs them. The same content gives the same text, by which ReleaseCatalogState sees
// whether anything changed.
std::string ProfilesText(const ProfileContent_s& content) {
    std::vector<Json_t> entries;
    for (const PropertyDefinition& p : content.properties)
        entries.push_back({{"property", p.name},
                           {"id", p.id},
                           {"type", p.profileType},
                           {"symbol", p.symbol},
                           {"label", p.label},
                           {"quantity", p.quantityType},
                           {"order", p.orderNumber}});
    for (const auto& [id, section] : content.crossSections) entries.push_back(toJson(*section));
    for (const auto& [name, definition] : content.definitions) entries.push_back(DefinitionToJson(*definition));
    for (const auto& [name, item] : content.profiles) entries.push_back(toJson(*item));
    addRules(content.rules.get(), entries);
    return CatalogText(format, entries);
}

bool ProfileManager_i::SaveToFile(const std::string& path) {
    // Runs before the text is made, so that what it does to the content goes into the file.
    UpdateUserProfiles();
    return SaveCatalogFile(path, ProfilesText(TheState().content));
}

// The oldest saved state is the content before the changes that are still open. Without a saved
// state nothing is open, and the content is saved as it stands.
bool SaveAcceptedProfiles(const std::string& path) {
    const State_s& state = TheState();
    return state.saved.empty() ? ProfileManager_i().SaveToFile(path) : SaveCatalogFile(path, ProfilesText(state.saved.front()));
}

namespace {

void compareSections(const std::string& profile, const ProfileContent_s& other, const pdbProfileItem_c& there, const pdbProfileItem_c& here,
                     std::vector<OtherSize_s>& sizes) {
    // The same identifier may belong to different contours in two catalogs, so drawn sections are
    // compared by their contour, each looked up in its own catalog. One that is absent counts as
    // empty.
    const auto contour = [](const ProfileContent_s& content, const pdbCrossSection_c& section) {
        const auto drawn = content.crossSections.find(section.subType);
        return drawn == content.crossSections.end() ? pdbUserCrossSection_c() : *drawn->second;
    };
    // An empty symbol with two zeros says that the profiles differ as a whole and can't be
    // compared size by size.
    if (there.sections.size() != here.sections.size()) return sizes.push_back({profile, "", 0, 0});
    for (size_t i = 0; i < here.sections.size(); ++i) {
        const pdbCrossSection_c &a = there.sections[i], &b = here.sections[i];
        const bool isDrawn = a.type == pdbUserCrossSection && b.type == pdbUserCrossSection;
        const bool isSameKind = isDrawn ? contour(other, a) == contour(TheState().content, b) : a.type == b.type && a.subType == b.subType;
        if (!isSameKind) return sizes.push_back({profile, "", 0, 0});
        std::vector<pdbProfileParameter_t> those, these;
        constexpr int geometry = 0;
        // Sections are counted from 1 here, while the loop counts from 0.
        there.GetParameters(geometry, int(i) + 1, those);
        here.GetParameters(geometry, int(i) + 1, these);
        // Sizes are paired by position up to the shorter list; differences up to 0.005 are passed
        // over.
        for (size_t k = 0; k < std::min(those.size(), these.size()); ++k)
            if (std::fabs(those[k].value - these[k].value) > 0.005)
                sizes.push_back({profile, these[k].symbol, those[k].value, these[k].value});
    }
}

}  // namespace

std::vector<OtherSize_s> SizesThatDiffer(const std::string& path, const std::set<std::string>& profiles) {
    std::vector<OtherSize_s> sizes;
    ProfileContent_s other;
    // With no profiles to compare, the file is not even read.
    if (profiles.empty() || !ReadProfiles(path, other)) return sizes;
    const ProfileContent_s& own = TheState().content;
    for (const std::string& profile : profiles) {
        const auto there = std::as_const(other.profiles).find(profile), here = own.profiles.find(profile);
        // A profile that is in only one of the catalogs has no other size and is left out.
        if (there != other.profiles.end() && here != own.profiles.end())
            compareSections(profile, other, *there->second, *here->second, sizes);
    }
    return sizes;
}

std::vector<OtherSize_s> SizesChangedUnsaved() {
    std::vector<OtherSize_s> sizes;
    const State_s& state = TheState();
    if (state.saved.empty()) return sizes;
    // The oldest state is compared, so changes of all levels that are still open are found at
    // once.
    const ProfileContent_s& before = state.saved.front();
    // Saved states share their items with the content, so the same pointer means an unchanged
    // profile and spares the comparison of its sizes.
    for (const auto& [name, here] : state.content.profiles)
        if (const auto there = before.profiles.find(name); there != before.profiles.end() && there->second != here)
            compareSections(name, before, *there->second, *here, sizes);
    return sizes;
}

namespace {

// These are compared entry by entry as text. Profiles stand apart because they are compared by
// their sizes.
constexpr const char* catalogsOfValues[] = {"matdb.bin", "screwdb.db", "assdb.db", "rebar_database.inp", "mesh_database.inp"};
constexpr char catalogOfProfiles[] = "profdb.bin";

std::map<std::string, std::string> valuesIn(const std::string& path) {  // by kind and name; a grade of bars has several lines
    std::map<std::string, std::string> values;
    std::istringstream lines(tools::LoadFile(path).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        // The lines are elements of a list, and the comma behind one would keep it from being
        // parsed alone.
        if (line.ends_with(',')) line.pop_back();
        const std::string entry = line.substr(0, line.find(','));
        // Whoever wrote the file may have had another order. What is deeper than any entry is dropped: it would fill the stack.
        const auto isShallow = [](int depth, nlohmann::json::parse_event_t, nlohmann::json&) { return depth < 8; };
        // With false, a line that is no JSON gives a discarded value instead of an exception, and
        // is then passed over as no object.
        const auto content = nlohmann::json::parse(line, isShallow, false);
        // dump writes the keys sorted, so the order in the file makes no difference. Further lines
        // of the same entry are appended, so a change in one of them shows.
        if (content.is_object() && !content.contains("property")) values[entry] += content.dump();
    }
    return values;
}

void addDifferent(const std::string& path, const std::string& other, std::vector<std::string>& names) {
    const auto values = valuesIn(path), others = valuesIn(other);
    // Only entries that both files have are compared; one that is new or absent is no difference
    // here.
    for (const auto& [entry, value] : values)
        if (const auto same = others.find(entry); same != others.end() && same->second != value) {
            // In {"material":"S235JR" the three signs begin at 10, so the name begins at 13; of
            // the 20 characters 20 - 13 - 1 = 6 remain, without the closing quote.
            const size_t name = entry.find("\":\"") + 3;  // of {"material":"S235JR"
            names.push_back(entry.substr(name, entry.size() - name - 1));
        }
}

}  // namespace

std::vector<std::string> EntriesThatDiffer(const std::string& folder) {
    std::vector<std::string> names;
    for (const char* name : catalogsOfValues) {
        const std::string file = tool_create_full_filename(folder, name);
        // Takes the error instead of an exception, so a file that does not exist is simply no
        // regular file.
        std::error_code error;
        const bool isFile =
            std::filesystem::is_regular_file(std::filesystem::symlink_status(file, error));  // a stranger's link may lead anywhere
        // The folder's file is compared with the first one found for the open model.
        if (const std::vector<std::string> open = pathsOf(name); isFile && !open.empty()) addDifferent(file, open[0], names);
    }
    return names;
}

// The names are taken by value, changed and returned. A kind whose file is absent has its names
// cleared, so the result does not claim entries for which there was no source.
EntryNames_s TakeMissingEntries(const std::string& folder, EntryNames_s used) {
    const auto fileOf = [&folder](const char* name) {  // none for a link, as above
        const std::string file = tool_create_full_filename(folder, name);
        std::error_code error;
        return std::filesystem::is_regular_file(std::filesystem::symlink_status(file, error)) ? file : "";
    };
    const std::string profiles = fileOf(catalogOfProfiles), materials = fileOf("matdb.bin"), screws = fileOf("screwdb.db"),
                      assemblies = fileOf("assdb.db");
    profiles.empty() ? used.profiles.clear() : TakeMissingProfiles(profiles, used.profiles);
    materials.empty() ? used.materials.clear() : TakeMissingMaterials(materials, used.materials);
    // Bolts need both files, the screws and the assemblies, so one missing file clears them.
    screws.empty() || assemblies.empty() ? used.bolts.clear() : TakeMissingBolts(screws, assemblies, used.bolts);
    return used;
}

std::vector<std::string> EntriesOfModelThatDiffer() {
    std::vector<std::string> names;
    for (const char* name : catalogsOfValues) {
        const std::vector<std::string> paths = pathsOf(name);
        // The model must have a catalog of its own, and there must be another behind it to compare
        // with.
        const bool isOwn = paths.size() > 1 && paths[0] == tool_create_full_filename(TheState().modelFolder, name);
        if (isOwn) addDifferent(paths[0], paths[1], names);
    }
    return names;
}

std::vector<std::string> DamagedCatalogs() {
    std::vector<std::string> names(std::begin(catalogsOfValues), std::end(catalogsOfValues)), damaged;
    names.push_back(catalogOfProfiles);
    // Only the preferred file of each catalog is checked, and its full path is returned.
    for (const std::string& name : names)
        if (const std::vector<std::string> paths = pathsOf(name); !paths.empty() && IsDamaged(paths[0])) damaged.push_back(paths[0]);
    return damaged;
}

const std::set<std::string>& LaterEntries() { return TheState().laterEntries; }

std::vector<OtherSize_s> SizesOfModelThatDiffer() {
    const std::vector<std::string> paths = pathsOf(catalogOfProfiles);
    const std::string own = tool_create_full_filename(TheState().modelFolder, catalogOfProfiles);
    // Equal files can't differ in sizes, so comparing their bytes first saves reading the whole
    // catalog.
    if (paths.size() < 2 || paths[0] != own || tools::LoadFile(paths[0]) == tools::LoadFile(paths[1])) return {};
    std::set<std::string> profiles;
    for (const auto& [name, item] : TheState().content.profiles) profiles.insert(name);
    // The open content is compared with the second file, the one that would be used if the model
    // had none.
    return SizesThatDiffer(paths[1], profiles);
}

// Puts a copy on the stack. Each call is answered by one ReleaseCatalogState, which goes back, or
// one KeepCatalogChanges, which does not.
bool ProfileManager_i::StoreCatalogState() {
    State_s& state = TheState();
    if (!state.loaded) return false;
    state.saved.push_back(state.content);
    return true;
}

bool ProfileManager_i::ReleaseCatalogState() {
    State_s& state = TheState();
    if (state.saved.empty()) return true;
    // The texts are compared so that the revision moves only for a real change; otherwise what was
    // kept by revision stays usable.
    const std::string before = ProfilesText(state.saved.back()), now = ProfilesText(state.content);
    if (before != now) {
        state.content = std::move(state.saved.back());
        ++state.revision;
    }
    // The entry has been emptied by the move at most, and is removed in either case.
    state.saved.pop_back();
    return true;
}

// Drops only the newest saved state, so a caller further out can still go back to its own.
bool ProfileManager_i::KeepCatalogChanges() {
    State_s& state = TheState();
    if (!state.saved.empty()) state.saved.pop_back();
    return state.loaded;
}

bool ProfileManager_i::NotifySaved() {
    State_s& state = TheState();
    state.changed = false;
    // What is on disk is now the point to return to, so a later release must not bring back
    // content from before the saving.
    for (ProfileContent_s& saved : state.saved) saved = state.content;
    ++state.revision;
    return state.loaded;
}

bool ProfileManager_i::HasUnsavedChanges() { return TheState().changed; }
uint64_t ProfileManager_i::Revision() { return TheState().revision; }
// While a saved state is open its release could throw away what was imported, so importing has to
// wait.
bool ProfileManager_i::MayImport() { return TheState().loaded && TheState().saved.empty(); }

// Only the folder changes; the content stays open as it is.
void ProfileCatalogs_i::ModelSavedAs() { TheState().modelFolder = db_get_project_directory_name(); }

std::string CatalogOfOtherUnits(const std::string& name) {
    std::string folder = deliveredFolder(true);
    const std::vector<std::string> paths = pathsOf(name);
    if (folder.empty() || paths.empty()) return {};
    const std::string usual = deliveredFolder(false);  // that of a model may come from the other environment
    const std::set<std::string> open = entriesIn(paths.front());
    // If the open catalog has more entries in common with the others than with the usual one, it
    // is itself of the other units, and the usual one is its opposite. Sharing 900 entries with
    // the imperial and 40 with the metric, it gets the metric. Equal counts change nothing.
    if (countCommon(open, entriesIn(folder + name)) > countCommon(open, entriesIn(usual + name))) folder = usual;
    return tool_exist_file(folder + name) ? folder + name : "";
}

bool OpenCatalogs(const std::string& modelFolder) {
    // Empties the state first, so that nothing of the former model remains if a catalog can't be
    // read.
    CloseCatalogs();
    State_s& state = TheState();
    state.modelFolder = modelFolder;
    LaterEntries_c later(modelFolder);
    const auto load = [&](const std::string& name, const auto& read) {
        const std::vector<std::string> paths = pathsOf(name);
        // Only a model with its own copy can lack entries that the catalog behind it has.
        if (paths.size() > 1 && paths[0] == tool_create_full_filename(modelFolder, name)) later.Take(paths[0], paths[1], read);
        if (paths.empty()) logText(2, "Error: " + name + " is in no folder of catalogs\n");
        // any_of stops at the first file that is read, so the later folders serve only when an
        // earlier file fails.
        return std::ranges::any_of(paths, read);
    };
    load("matdb.bin", LoadMaterials);
    load("screwdb.db", LoadScrews);
    load("assdb.db", LoadAssemblies);
    load("rebar_database.inp", LoadRebars);
    load("mesh_database.inp", LoadMeshes);
    // Only the profile catalog decides whether opening succeeds; for the others a failure is left
    // to their own handling.
    state.loaded = load(catalogOfProfiles, [&](const std::string& path) { return ReadProfiles(path, state.content); });
    state.laterEntries = later.GetNames();
    // Raised before the .clb files are loaded, so that look-ups during loading no longer see
    // answers from the closed model.
    ++state.revision;
    if (!state.loaded) return false;
    // Keeps the content as the catalog gave it, before the model's .clb files add to it.
    state.before = state.content;

    const std::string folder = modelFolder.empty() ? "" : tool_create_full_filename(modelFolder, "ParametricProfiles");
    if (!folder.empty() && tool_exist_directory(folder))
        for (const std::string& file : tool_get_files_from_dir(folder, "*.clb")) {
            const std::string path = tool_create_full_filename(folder, file);
            // A file that can't be loaded is logged, and the rest are still tried.
            try {
                model::catalogs::LoadClbProfilesFromFile(path);
            } catch (const std::exception& e) {
                logText(2, std::string("Error: ") + e.what() + "\n");
            }
        }
    // What the .clb files brought comes from the model itself and does not count as an unsaved
    // change.
    state.changed = false;
    return !state.content.profiles.empty();
}

void CloseCatalogs() {
    State_s& state = TheState();
    state.loaded = state.changed = false;
    state.content = state.before = {};
    state.saved.clear();
    // Lets findRolled read the catalog of the other units anew for the next model, whose units may
    // differ.
    state.ofOtherUnits.reset();
    state.modelFolder.clear();
    // Counted up and never set back: a number used before could make old answers look current.
    ++state.revision;
    DropMaterials();
    DropBolts();
    DropReinforcement();
}

}  // namespace catalogs

namespace model::catalogs {

// Makes a small catalog with one profile and the drawn sections it needs, so that ReadProfiles can
// read it by itself. The name must match exactly, and an unknown one gives an empty text.
std::string ContentOfProfile(const std::string& name) {
    const ProfileContent_s& all = TheState().content;
    ProfileContent_s own;
    if (const auto item = all.profiles.find(name); item != all.profiles.end()) {
        own.profiles.insert(*item);
        for (const pdbCrossSection_c& section : item->second->sections)
            if (const auto drawn = all.crossSections.find(section.subType);
                section.type == pdbUserCrossSection && drawn != all.crossSections.end())
                own.crossSections.insert(*drawn);
    }
    if (const auto definition = all.definitions.find(name); definition != all.definitions.end()) own.definitions.insert(*definition);
    return own.profiles.empty() && own.definitions.empty() ? "" : ProfilesText(own);
}

std::string OwnProfileOf(const std::string& text) {
    const auto profile = Resolve(text);
    if (!profile) return {};
    // A name from the library or of a multi-section profile is settled by its item alone, and
    // definitions are not asked.
    if (profile->item) return profile->item->BelongsInPacket() ? profile->item->name : "";
    const auto& definition = profile->definition;
    // Profiles of a family have no definition and give an empty text, as do sketched definitions
    // and those not marked as the user's.
    return definition && !definition->sketched && definition->item.userDefined ? definition->name : "";
}

}  // namespace model::catalogs
