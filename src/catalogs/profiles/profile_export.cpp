/*
 * Writes profiles, their definitions and the rules of the profile tree into files of three kinds:
 * a text, a file of definitions, and a package for what is made from sketches. kindOf decides
 * which one a profile needs. The text is built in memory by ExportText_c, which each profile calls
 * back with its cross sections and values. On the way it notes the sketches and properties used,
 * so AddCrossSections and AddDefinitions have to follow the last AddProfile. The text reaches the
 * disk in Save, so a cancelled export leaves no half text.
 */
#include "catalogs/profiles/profile_export.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "base/messages/message_dialogs.h"
#include "base/tools/dstring.h"
#include "base/tools/progress.h"
#include "catalogs/components/package_exchange.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "fundora/text_order.h"
#include "indexa/files.h"
#include "indexa/profile_manager.h"
#include "os/new_file.h"

namespace {

using Rule_t = pdbProfileTreeRule_t;

constexpr int version = 3;

// What is written into one file. Quotes can't be: a value with one spoils the text.
class ExportText_c : public pdbProfileVisitor_i {
public:
    explicit ExportText_c(catalogs::ProfileManager_i& catalog) : catalog(catalog) {
        Add("PROFILE DATABASE EXPORT VERSION = %d\n\n", version);
    }

    // The item calls back the Begin and End methods below, which write its block. False means that
    // the catalog knows the name neither as a profile nor as a parametric one.
    bool AddProfile(const std::string& name) {  // true also for a parametric text, which needs no block
        const auto item = catalog.GetProfileByName(name);
        if (!item) return catalog.IsParametricProfile(name);
        item->Accept(*this);
        return true;
    }
    // Without withNext just the first rule is written, not the ones beside it; its children are
    // written in both cases.
    void AddRules(const Rule_t* first, bool withNext) {
        text += "TREE_RULES\n{\n";
        for (; first; first = withNext ? first->next.get() : nullptr) AddRule(*first, "    ");
        text += "}\n\n";
    }
    void AddCrossSections(bool all) {
        const std::vector<int> ids(crossSections.begin(), crossSections.end());
        // An empty list of ids asks the catalog for all sections, as the next line does on
        // purpose. A text whose profiles use none must therefore return here.
        if (!all && ids.empty()) return;
        for (const auto& section : catalog.GetUserCrossSections(all ? std::vector<int>() : ids)) {
            Add("CROSS_SECTION_NAME = %s;\n{\n", Quoted(section->GetName()));
            // The chamfer type is written times ten: 2 becomes 20. The keys are padded to twelve
            // characters.
            for (const CrossSectionPoint& p : section->Points())
                Add("    POINT_NUMBER = %d;\n    {\n        %-12s = %7.2f;\n        %-12s = %7.2f;\n        %-12s = %7d;\n        %-12s = "
                    "%7.2f;\n"
                    "        %-12s = %7.2f;\n    }\n",
                    p.number, "POINT_X", p.x, "POINT_Y", p.y, "CHAMFER_TYPE", p.chamfer * 10, "CHAMFER_X", p.chamferX, "CHAMFER_Y",
                    p.chamferY);
            text += "};\n\n";
        }
    }
    void AddDefinitions(bool all) {
        std::vector<PropertyDefinition> definitions = catalog.GetPropertyDefinitions();
        // Keeps the definitions of properties that AddValue has met in the profiles written so
        // far.
        if (!all) std::erase_if(definitions, [&](const PropertyDefinition& d) { return !properties.contains(d.name); });
        // Higher profile types come first, within one type higher order numbers, and names decide
        // between equals. Thus type 5 stands before type 1, and there order 20 before order 10.
        std::ranges::sort(definitions, [](const PropertyDefinition& a, const PropertyDefinition& b) {
            if (a.profileType != b.profileType) return a.profileType > b.profileType;
            return a.orderNumber != b.orderNumber ? a.orderNumber > b.orderNumber : tools::NaturalLess(a.name, b.name);
        });
        for (const PropertyDefinition& d : definitions) {
            Add("PROPERTY_NAME = %s;\n{\n    %-13s = %d;\n", Quoted(d.name), "PROFILE_TYPE", d.profileType);
            Add("    %-13s = %s;\n", "SYMBOL", Quoted(d.symbol));
            Add("    %-13s = %s;\n    %-13s = %d;\n    %-13s = %d;\n};\n\n", "LABEL_STRING", Quoted(d.label), "QUANTITY_TYPE",
                d.quantityType, "ORDER_NUMBER", d.orderNumber);
        }
    }
    // One unsound value anywhere stops the whole file. The user gets the same message in both
    // cases; the log names the value, the last one if there were several.
    bool Save(const std::string& path) const {
        if (isSound && tools::SaveFile(path, text)) return true;
        if (!isSound) logPrintf(1, "A text with a double quote cannot be exported: %s\n", spoiled.c_str());
        msgShowMessage1Dialog("info", "error_writing_profile_export_file", '"' + path + '"', msgError);
        return false;
    }

    // --- Of one profile
    void BeginProfileItem(pdbProfileItem_c& visited) override {
        item = &visited;
        // AddValue asks for the kind of a property by the number of the cross section; the count
        // begins anew with each profile, and the first section is 1.
        section = 0;
        // A parametric profile with free dimensions is written under its prefix, since its sizes
        // are no part of the definition. One of fixed form keeps its full name, as a catalog
        // profile does.
        const bool isPrefix = visited.IsParametricForm() && !visited.IsFixedForm();
        Add("PROFILE_NAME = %s;\n{\n", Quoted(isPrefix ? catalog.GetParametricProfilePrefix(visited.GetName()) : visited.GetName()));
    }
    void EndProfileItem(pdbProfileItem_c&) override { text += "}\n\n"; }
    void BeginMultiCSProfileItem(pdbMultiCSProfileItem_i& visited) override {
        // The visitor gets another interface of the same object. If the cast gives null, the name
        // is empty, and AddValue works without the kinds of the properties.
        item = dynamic_cast<pdbProfileItem_c*>(&visited);
        section = 0;
        const std::string name = item ? item->GetName() : "", prefix = catalog.GetParametricProfilePrefix(name);
        Add("MULTI_CS_PROFILE_NAME = %s;\n{\n", Quoted(prefix.empty() ? name : prefix));
    }
    void EndMultiCSProfileItem(pdbMultiCSProfileItem_i& visited) override {
        // Overriding parameters are written just for a section that has common ones, and right
        // after them. The user's parameters belong to the whole profile and follow once.
        for (const int number : visited.GetCrossSectionNumbers())
            if (AddParameters("COMMON_PARAMETERS", visited.GetCommonParameters(number)))
                AddParameters("OVERRIDING_PARAMETERS", visited.GetOverridingParameters(number));
        AddParameters("USER_PARAMETERS", visited.GetUserParameters());
        text += "}\n\n";
    }
    void BeginCrossSection(pdbCrossSection_c& visited) override {
        ++section;
        std::string name;
        // The sub-type is written as a quoted name where the catalog has one, else as a bare
        // number: SUB_TYPE = "PLATE" or SUB_TYPE = 7. Which catalog call is asked depends on the
        // type.
        const bool isNamed = (visited.type == pdbDefinedProfile && catalog.GetParametricCrossSectionName(visited.subType, name)) ||
                             (visited.type == pdbUserCrossSection && catalog.GetUserCrossSectionDescription(visited.subType, 1, name));
        // Remembered by number, so that AddCrossSections can write the points of this sketch
        // later, once however many profiles use it.
        if (visited.type == pdbUserCrossSection) crossSections.insert(visited.subType);
        const std::string subType = isNamed && !name.empty() ? Quoted(name) : std::to_string(visited.subType);
        Add("    TYPE = %i; SUB_TYPE = %s; COORDINATE = %.3f;\n    {\n", visited.type, subType, visited.coordinate);
        for (const auto& [property, value] : visited.values) AddValue(property, value);
    }
    void EndCrossSection(pdbCrossSection_c&) override { text += "    }\n"; }

private:
    template <class... Values>
    void Add(const char* format, const Values&... values) {
        // Variable arguments can't carry a std::string, so its characters are passed. The pointers
        // hold for the call, as the strings are the caller's arguments.
        const auto plain = [](const auto& value) {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::string>)
                return value.c_str();
            else
                return value;
        };
        DString_c line;
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
#pragma GCC diagnostic ignored "-Wformat-security"
        // The format is no literal here and the compiler's warnings about it are off, so each
        // caller has to match conversions and argument types by itself: %d for an int, %s for a
        // string.
        text += line.Format(format, plain(values)...).String();
#pragma GCC diagnostic pop
    }
    // A quote or a line break in a value would end it too early for a reader. The value is still
    // returned, so the building goes on, and Save refuses the text at the end.
    std::string Quoted(const std::string& value) {
        if (value.find_first_of("\"\r\n") != value.npos) {
            isSound = false;
            spoiled = value;
        }
        return '"' + value + '"';
    }
    void AddValue(const std::string& property, const catalogs::Value_t& value) {
        PropertyDefinition definition;
        if (catalog.FindPropertyDefinition(property, definition)) properties.insert(property);
        int kind = 0;
        // The kind stays 0 without an item, and numbers are then written as floating point.
        if (item) item->GetPropertyKind(property, section, kind);
        const std::string name = Quoted(property);
        if (const auto* const words = std::get_if<std::string>(&value))
            Add("        %-35s %s\n", name, Quoted(*words));
        else if (const auto* const flag = std::get_if<bool>(&value))
            Add("        %-35s %s\n", name, *flag ? "TRUE" : "FALSE");
        else if (const auto* const whole = std::get_if<int>(&value); kind == pdbInteger)
            Add("        %-35s %d\n", name, whole ? *whole : int(std::get<double>(value)));
        else
            Add("        %-35s %.9E\n", name, whole ? double(*whole) : std::get<double>(value));
    }
    // False for an empty list, which writes no heading either; EndMultiCSProfileItem relies on it
    // to leave out the overriding block.
    bool AddParameters(const char* heading, const std::vector<Variable_s>& parameters) {
        if (parameters.empty()) return false;
        Add("    %s:\n    {\n", heading);
        for (const Variable_s& p : parameters) {
            Add("        %s %s \"%d\" ", Quoted(p.label), Quoted(p.name), p.number);
            Add("%s %s \"%d\" \"%d\" \"%d\"\n", Quoted(p.equation), Quoted(p.category), p.valueType, p.owner, int(p.visible));
        }
        text += "    }\n";
        return true;
    }
    void AddRule(const Rule_t& rule, const std::string& indent) {
        std::string types;
        // Joined by blanks into one quoted value: the types 1 and 5 give "1 5", no types give "".
        for (const int type : rule.profileTypes) types += (types.empty() ? "" : " ") + std::to_string(type);
        const std::string inner = indent + "    ";
        const auto add = [&](const char* key, const std::string& value) { text += inner + key + " = " + Quoted(value) + ";\n"; };
        text += indent + "RULE_ITEM\n" + indent + "{\n";
        add("PROFILE_TYPE ", types);
        add("NAME_FILTER ", rule.nameFilter.empty() ? "*" : rule.nameFilter);
        add("LABEL_STRING", rule.name);
        // Just the two lowest bits are written: 7 becomes 3, and 4 becomes 0.
        add("MATERIAL_TYPES", std::to_string(rule.materialTypes & 3));
        add("USER_ATTRIBUTE_NAME ", rule.attributeName);
        add("USER_ATTRIBUTE_VALUE ", rule.attributeValue);
        add("USER_ATTRIBUTE_TYPE", std::to_string(rule.attributeType));
        add("USER_ATTRIBUTE_CONDITION", std::to_string(rule.attributeCondition));
        if (rule.children) text += "\n";
        // Children stand inside their parent's braces, one step further in, and all children of a
        // rule are written.
        for (const Rule_t* child = rule.children.get(); child; child = child->next.get()) AddRule(*child, inner);
        text += indent + "};\n";
    }

    catalogs::ProfileManager_i& catalog;
    std::string text, spoiled;
    bool isSound = true;
    std::set<int> crossSections;
    std::set<std::string> properties;
    pdbProfileItem_c* item = nullptr;
    int section = 0;
};

// Gathers the names of the items under a rule and, at any depth, under its children. withNext
// concerns the top level alone. The set merges a profile that several rules show.
void collect(const Rule_t* rule, bool withNext, std::set<std::string>& names) {
    for (; rule; rule = withNext ? rule->next.get() : nullptr) {
        for (const pdbProfileTreeItem_t* item = rule->items.get(); item; item = item->next.get()) names.insert(item->name);
        collect(rule->children.get(), true, names);
    }
}

enum Kind_e { Definition, Sketch, Library };
// In the order of Kind_e, whose values are the indices here.
constexpr const char* endings[] = {".clb", ".uel", ".lis"};

// The order of the questions matters: profiles with several cross sections are sorted out before
// the parametric test. Whatever is not parametric counts as Library, even a name that the catalog
// doesn't have.
Kind_e kindOf(catalogs::ProfileManager_i& catalog, const std::string& profile) {
    if (catalog.IsMultiCSProfile(profile)) return Sketch;  // alone it is worth nothing
    if (!catalog.IsParametricProfile(profile)) return Library;
    return catalog.IsSketchedProfile(profile) ? Sketch : Definition;
}

bool writeDefinitions(catalogs::ProfileManager_i& catalog, const std::vector<std::string>& names, const std::string& path) {
    // All data is gathered before the file is begun, so one name without data means no file at
    // all.
    std::vector<catalogs::ClbProfileExportInfo_s> infos(names.size());
    for (size_t i = 0; i < names.size(); ++i)
        if (!catalog.GetClbProfileExportInfo(names[i], infos[i])) return false;
    try {
        os::NewFile_c file(path);
        model::catalogs::WriteClbProfilesToFile(infos, file.Path());
        // Reached when the writing has not thrown; after an exception the file at the path is not
        // replaced.
        return file.Replace();
    } catch (const std::exception& failure) {
        logPrintf(1, "Writing file %s failed.\n", failure.what());
        return false;
    }
}

// Sketches, and profiles that consist of them, travel in packages.
bool writeSketches(const std::set<std::string>& profiles, const std::string& path) {
    return dccExportUserConnectionList({profiles.begin(), profiles.end()}, path, sysSystemDirectories_c::GetModelDirectory(), true);
}

}  // namespace

// The catalog must be there; the callers check it.
bool dpmProfileExport_c::WriteText(const std::string& path, const std::set<std::string>& profiles) const {
    ExportText_c text(*catalog);
    Progress_c progress({}, profiles.size());
    size_t written = 0;
    for (const std::string& profile : profiles) {
        if (!progress.Next()) return false;  // half of them would pass for all
        written += text.AddProfile(profile);
    }
    text.AddCrossSections(false);
    text.AddDefinitions(false);
    // If the catalog knew none of the names, no file is written and the result is false.
    return written && text.Save(path);
}

// The whole catalog in one text: rules, profiles, then all sketches and property definitions, used
// by a profile or not. A name that gives no block is passed over.
bool dpmProfileExport_c::ExportCatalogToFile(const std::string& path) const {
    if (!catalog) return false;
    ExportText_c text(*catalog);
    if (const auto rules = catalog->GetRuleTree(); rules->HasRules()) text.AddRules(rules->FirstRule(), true);
    const auto profiles = catalog->ListProfiles(0), several = catalog->ListProfiles(2);
    Progress_c progress({}, profiles.size() + several.size());
    for (const auto& list : {profiles, several})
        for (const auto& [name, isParametric] : list) {
            if (!progress.Next()) return false;
            text.AddProfile(name);
        }
    text.AddCrossSections(true);
    text.AddDefinitions(true);
    return text.Save(path);
}

bool dpmProfileExport_c::ExportProfileToTextFile(const std::string& path, const std::string& profile) const {
    return catalog && WriteText(path, {profile});
}

bool dpmProfileExport_c::ExportProfile(const std::string& path, const std::string& profile) const {
    if (!catalog) return false;
    const Kind_e kind = kindOf(*catalog, profile);
    // The ending is added unless the path has the right one: beam becomes beam.lis for a library
    // profile, while beam.lis for a sketched one becomes beam.lis.uel.
    const std::string target = path.ends_with(endings[kind]) ? path : path + endings[kind];
    if (kind == Definition) return writeDefinitions(*catalog, {profile}, target);
    return kind == Sketch ? writeSketches({profile}, target) : ExportProfileToTextFile(target, profile);
}

bool dpmProfileExport_c::ExportRuleToFile(const std::string& path, const Rule_t* rule) const {
    std::set<std::string> names;
    collect(rule, false, names);
    // The text takes library profiles; the parametric ones under the rule are left out. If none
    // remain, no file is written.
    if (catalog) std::erase_if(names, [&](const std::string& name) { return !catalog->IsLibraryProfile(name); });
    return catalog && !names.empty() && WriteText(path, names);
}

// Splits the profiles under the rule by kind and writes one file for each kind that occurs, and
// the rules in any case. An empty folder name means the model folder.
bool dpmProfileExport_c::ExportRulesToFolder(const dpmExportTarget_t& target, const Rule_t* rule, bool withNext) const {
    const std::filesystem::path folder = target.folder.empty() ? sysSystemDirectories_c::GetModelDirectory() : target.folder;
    if (!catalog || !rule) return false;
    if (!tool_exist_directory(folder.string())) {
        msgShowMessage1Dialog("info", "error_writing_profile_export_file", '"' + folder.string() + '"', msgError);
        return false;
    }
    std::set<std::string> names, library, sketched;
    collect(rule, withNext, names);
    std::vector<std::string> definitions;
    for (const std::string& name : names) {
        int type = 0, subType = 0;
        std::string definition = name;
        if (kindOf(*catalog, name) == Sketch)
            sketched.insert(name);
        else if (catalog->IsLibraryProfile(name))
            library.insert(name);
        // Besides its own file, a profile of a defined type needs the definition it is built on,
        // so a library profile can add to both the text and the definitions. Definitions made from
        // sketches are left out here, and one shared by several profiles is listed once.
        if (!catalog->GetItemType(name, type, subType) || type != pdbDefinedProfile ||
            !catalog->GetParametricCrossSectionName(subType, definition))
            continue;
        if (kindOf(*catalog, definition) == Definition && std::ranges::find(definitions, definition) == definitions.end())
            definitions.push_back(definition);
    }
    bool isFine = library.empty() || WriteText(folder / target.lisFile, library);
    // &= evaluates its right side even after a failure, so one file that can't be written doesn't
    // keep the others from being tried.
    isFine &= sketched.empty() || writeSketches(sketched, folder / target.uelFile);
    isFine &= definitions.empty() || writeDefinitions(*catalog, definitions, folder / target.clbFile);
    ExportText_c rules(*catalog);
    rules.AddRules(rule, withNext);
    // Save stands first, so that the rules are written whatever happened before; isFine then still
    // makes the result false.
    return rules.Save(folder / target.rulesFile) && isFine;
}

// Characters that file names can't take become underscores, and the name tells of it: PL10*200
// gives PL10_200_renamed.lis, while HEA300 gives HEA300.lis.
std::string dpmProfileExport_c::GetExportFileName(const std::string& profile) {
    std::string name = profile;
    for (char& c : name)
        if (std::string_view(":;/\\*%?\"<>").find(c) != std::string_view::npos) c = '_';
    return name + (name == profile ? ".lis" : "_renamed.lis");
}
