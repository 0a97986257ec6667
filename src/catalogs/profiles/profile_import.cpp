/*
 * Takes profiles from export texts, parametric definitions and packages into the catalog in two
 * stages. AddFile and the folder calls first parse each file and gather what it holds in maps by
 * name, which the other methods share. GetSelections then lists what was gathered, and Import
 * takes that list back with a decision for each entry. Import stores in an order where each step
 * finds what it builds on: sketches, rules and parametric profiles, property definitions, cross
 * sections, and last the profiles. Parsing reports trouble by exceptions, which AddFile turns into
 * a message and false; Import collects reasons by name and goes on with the rest.
 */
#include "catalogs/profiles/profile_import.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>
#include <stdexcept>
#include <tuple>

#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/code_page.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/model/package.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/find_files.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/files.h"
#include "indexa/name_dimensions.h"
#include "indexa/profile_manager.h"
#include "os/new_file.h"
#include "os/text.h"

namespace {

using Profile_t = diaExportedProfile_t;
using Item_t = std::unique_ptr<pdbProfileItem_c>;

// GetSelections puts these into kindName, and Import and ImportSketches compare against them to
// tell what a selection means. The same name may stand in several of the maps, so the name alone
// doesn't decide.
constexpr char profileKind[] = "Profile", parametricKind[] = "User defined parametric profile", rulesKind[] = "Rule set",
               sketchKind[] = "Sketched profile", packagedKind[] = "Variable CS profile";

// --- The export text

class Lines_c {
public:
    // Keeps a reference, so the stream has to outlive the reader. Nothing is read ahead of the
    // current line, which lets ReadRuleItems carry on in the same stream just behind it.
    explicit Lines_c(std::istream& stream) : stream(stream) {}

    bool Next() {  // the next one that isn't blank
        while (std::getline(stream, line)) {
            if (line.ends_with('\r')) line.pop_back();
            if (line = tools::Trimmed(line); !line.empty()) return true;
        }
        return false;
    }
    // What stands in braces, the opening one of which comes next. `take` gets each line, and may read blocks inside.
    template <class Take>
    void Block(Take take) {
        // A line from Next has at least one character, so line[0] needs no check. `take` finds its
        // line in `line`, but a block read inside overwrites that: whatever it needs from the
        // heading it must fetch first.
        if (!Next() || line[0] != '{') throw std::runtime_error("a block has no beginning");
        for (;;) {
            if (!Next()) throw std::runtime_error("it ends inside a block");
            if (line[0] == '}') return;
            take();
        }
    }
    // A key that isn't there and one without a value both give an empty text, so callers test for
    // empty to learn whether the line is about that key at all.
    std::string Value(const char* key) const {
        std::string value;
        return tool_get_key_value(line, key, value) ? value : "";
    }
    int Integer(const char* key) const { return tool_atoi(Value(key).c_str()); }
    double Number(const char* key) const { return NumberOf(Value(key)); }
    // Unlike Integer this is strict: a text that is no number throws, and with it the whole file
    // is refused, rather than a size being taken as something else.
    static double NumberOf(const std::string& text) {
        const std::optional<double> number = tools::ReadNumber(text);
        if (!number) throw std::runtime_error(text + " is no number");
        return *number;
    }
    std::vector<std::string> Words() const {  // those in quotes may be empty, or have blanks
        std::vector<std::string> words;
        // For the line "h" "" 12 this gives three words: h, an empty one, and 12. isQuoted counts
        // as 0 or 1, so it skips the quotes at both ends. A quote that isn't closed takes the rest
        // of the line, and the next search then starts past the end and stops the loop.
        for (size_t at = line.find_first_not_of(' '); at != line.npos; at = line.find_first_not_of(' ', at)) {
            const bool isQuoted = line[at] == '"';
            const size_t end = std::min(line.find(isQuoted ? '"' : ' ', at + isQuoted), line.size());
            words.push_back(line.substr(at + isQuoted, end - at - isQuoted));
            at = end + isQuoted;
        }
        return words;
    }

    std::string line;

private:
    std::istream& stream;
};

// User parameters in files of version 2 have other type codes. Each code is translated just once:
// 10 becomes 1, and isn't then taken on from 1 to 18. Codes that aren't in the table stay as they
// are.
int valueTypeOfVersion2(int code) {
    for (const auto& [old, now] : {std::pair(7, 3), {-2, 0}, {-1, 2}, {10, 1}, {1, 18}, {400, 18}})
        if (old == code) return now;
    return code;
}

// Parameters of sketches tell their cross section in their names: "CS2.h". Sections count in the order in which the names come.
void readParameters(Lines_c& lines, Profile_t& profile, int& section, int& highest, bool isVersion2) {
    using Parameter_t = Profile_t::Parameter_s;
    // The heading decides the kind of all parameters in its block. It has to be looked at before
    // Block is called, since that moves on to other lines.
    const auto has = [&](const char* heading) { return lines.line.find(heading) != std::string::npos; };
    const auto kind = has("COMMON_PARAMETERS")       ? Parameter_t::Common
                      : has("OVERRIDING_PARAMETERS") ? Parameter_t::Overriding
                                                     : Parameter_t::User;
    lines.Block([&] {
        const auto words = lines.Words();
        // A parameter has exactly eight words, counting empty ones in quotes; other lines in the
        // block are passed over.
        if (words.size() != 8) return;
        const auto number = [&](size_t i) { return tool_atoi(words[i].c_str()); };
        const std::string& name = words[1];
        const size_t digits = name.find_first_of("0123456789");
        // The number counts only when it stands before a dot: "CS2.h" gives 2, while "h2" without
        // a dot and "h.2" give 0. With 0 the parameter goes to the section that is current.
        const int named = digits < name.find('.') && name.find('.') != name.npos ? tool_atoi(name.c_str() + digits) : 0;
        // Names numbered 1, 3, 5 go to sections 1, 2, 3, as only a number above the highest so far
        // moves on. A 1 starts the count again, so a later block that begins with it is numbered
        // from the first section too.
        if (named == 1) highest = section = 1;
        if (named > highest) {
            highest = named;
            ++section;
        }
        const int type = isVersion2 && kind == Parameter_t::User ? valueTypeOfVersion2(number(5)) : number(5);
        profile.parameters.push_back({kind, {name, words[0], number(2), type, words[4], words[3], words[7] != "0", number(6)}, section});
    });
}

// Two sorts of line stand in a profile's block: one with SUB_TYPE opens a cross section, any other
// is taken as the heading of a block of parameters. The counters live out here because the count
// of sections goes on from one block of parameters to the next.
Profile_t readProfile(Lines_c& lines, const std::string& name, bool hasSketches, bool isVersion2) {
    Profile_t profile{name, hasSketches, {}, {}};
    int section = 1, highest = 0;
    lines.Block([&] {
        const std::string subType = lines.Value("SUB_TYPE");
        if (subType.empty()) return readParameters(lines, profile, section, highest, isVersion2);
        // Has to come before the inner block is read: TYPE and COORDINATE are on the current line,
        // and the values below are added to the section that is last in the list.
        profile.sections.push_back({lines.Integer("TYPE"), subType, lines.Number("COORDINATE"), {}});
        lines.Block([&] {
            if (const auto words = lines.Words(); words.size() == 2) profile.sections.back().values.emplace_back(words[0], words[1]);
        });
    });
    return profile;
}

// Each line of the outer block opens a point with its number, and the block inside it gives one
// key per line. Keys that are missing leave the point's own defaults, because a member is set only
// when its key has a value.
pdbUserCrossSection_c readCrossSection(Lines_c& lines, const std::string& name, int id) {
    pdbUserCrossSection_c section;
    section.SetName(name);
    section.SetId(id);
    lines.Block([&] {
        CrossSectionPoint point;
        point.profile = name;
        point.number = lines.Integer("POINT_NUMBER");
        lines.Block([&] {
            for (const auto& [key, member] : {std::pair("POINT_X", &CrossSectionPoint::x),
                                              {"POINT_Y", &CrossSectionPoint::y},
                                              {"CHAMFER_X", &CrossSectionPoint::chamferX},
                                              {"CHAMFER_Y", &CrossSectionPoint::chamferY}})
                if (!lines.Value(key).empty()) point.*member = lines.Number(key);
            const int chamfer = lines.Integer("CHAMFER_TYPE");
            // Values from 10 on are divided by ten, so 30 is read as 3, and those below 10 are
            // taken as they stand.
            if (!lines.Value("CHAMFER_TYPE").empty())
                point.chamfer = chamfer < 10 ? chamfer : chamfer / 10;  // files of before count from 1
        });
        section.AddPoint(point);
    });
    return section;
}

// Collects one key per line into the definition; what the file doesn't mention keeps the default
// of PropertyDefinition.
PropertyDefinition readDefinition(Lines_c& lines, const std::string& name) {
    PropertyDefinition definition;
    definition.name = name;
    lines.Block([&] {
        for (const auto& [key, member] : {std::pair("SYMBOL", &PropertyDefinition::symbol), {"LABEL_STRING", &PropertyDefinition::label}})
            if (const std::string value = lines.Value(key); !value.empty()) definition.*member = value;
        for (const auto& [key, member] : {std::pair("PROFILE_TYPE", &PropertyDefinition::profileType),
                                          {"QUANTITY_TYPE", &PropertyDefinition::quantityType},
                                          {"ORDER_NUMBER", &PropertyDefinition::orderNumber}})
            if (!lines.Value(key).empty()) definition.*member = lines.Integer(key);
    });
    return definition;
}

// --- Taking in

bool isOverallSize(const std::string& property) {
    return std::ranges::any_of(std::array{"HEIGHT", "WIDTH", "DIAMETER"}, [&](const char* size) { return property.starts_with(size); });
}

// The id is left out of the comparison, since it belongs to the catalog: StoreDefinitions puts the
// known one into the definition when it overwrites.
bool isSame(const PropertyDefinition& a, const PropertyDefinition& b) {
    const auto values = [](const PropertyDefinition& d) {
        return std::tie(d.profileType, d.symbol, d.label, d.quantityType, d.orderNumber);
    };
    return values(a) == values(b);
}

bool isAlike(const pdbCrossSection_c& a, const pdbCrossSection_c& b) {  // but for digits that the export text has no room for
    const auto isEqual = [](const catalogs::Value_t& x, const catalogs::Value_t& y) {
        const double *number = std::get_if<double>(&x), *other = std::get_if<double>(&y);
        // The tolerance is relative to the second value: beside 200 a difference of 0.000002 still
        // passes, beside 0 only 0 itself does. Values that aren't both doubles must be equal.
        return number && other ? std::abs(*number - *other) <= 1e-8 * std::abs(*other) : x == y;
    };
    return a.type == b.type && a.subType == b.subType && std::abs(a.coordinate - b.coordinate) < 0.001 &&
           a.values.size() == b.values.size() && std::ranges::all_of(a.values, [&](const auto& one) {
               const catalogs::Value_t* const other = b.Find(one.first);
               return other && isEqual(one.second, *other);
           });
}

// What the catalog has, with the values of the file. Empty: they don't fit together.
Item_t merged(const pdbProfileItem_c& known, Item_t imported) {
    const int last = imported->GetCrossSectionCount();
    // The file may add cross sections to those of the catalog but not drop any. Of the shapes just
    // the last ones are compared, and they must agree in type and sub type.
    if (last < known.GetCrossSectionCount()) return {};
    const pdbCrossSection_c &before = known.sections.back(), &after = imported->sections.back();
    if (before.type != after.type || before.subType != after.subType) return {};
    // The file's value wins, and the catalog fills in only properties that the file lacks. The
    // index counts from 0, while SetProperty wants the number of the section from 1, hence the +
    // 1.
    for (size_t i = 0; i < known.sections.size(); ++i)
        for (const auto& [property, value] : known.sections[i].values)
            if (!imported->sections[i].Find(property)) imported->SetProperty(property, int(i) + 1, value);
    return imported;
}

}  // namespace

// Reads blocks in whatever order they come, each told by the key on its first line. Lines without
// a known key are passed over, but the last one is looked at again at the end. Whatever can't be
// read throws, so a caller gets the whole content or none.
diaProfileFile_t diaReadProfileFile(std::istream& stream, catalogs::ProfileManager_i& catalog) {
    Lines_c lines(stream);
    const std::string version = lines.Next() ? lines.Value("PROFILE DATABASE EXPORT VERSION") : "";
    if (version != "2" && version != "3") throw std::runtime_error("its version is not known");
    diaProfileFile_t file;
    std::string unknown;
    while (lines.Next()) {
        // Cleared for each line, so that after the loop it is filled only if the very last line
        // was not recognised.
        unknown.clear();
        const std::string several = lines.Value("MULTI_CS_PROFILE_NAME"), profile = several.empty() ? lines.Value("PROFILE_NAME") : several;
        if (!profile.empty()) {
            file.profiles.push_back(readProfile(lines, profile, !several.empty(), version == "2"));
        } else if (const std::string section = lines.Value("CROSS_SECTION_NAME"); !section.empty()) {
            // A cross section without an id is numbered by its place in the file, from 1 on,
            // because profiles may refer to it by number.
            const int id = lines.Integer("CROSS_SECTION_ID");
            file.crossSections.push_back(readCrossSection(lines, section, id ? id : int(file.crossSections.size()) + 1));
        } else if (const std::string property = lines.Value("PROPERTY_NAME"); !property.empty()) {
            file.definitions.push_back(readDefinition(lines, property));
        } else if (lines.line.find("RULE_ITEM") != std::string::npos) {  // behind TREE_RULES and its brace
            file.rules = catalog.ReadRuleItems(stream);
            if (!file.rules) throw std::runtime_error("its rules can't be read");
        } else {
            unknown = lines.line;
        }
    }
    // Finds a text that was cut off in a heading: a last line "PROFILE_NA" is the beginning of
    // PROFILE_NAME and throws, while a last line "}" is no such beginning and passes. The test for
    // an empty word is needed, as every text starts with an empty one.
    const std::string word = unknown.substr(0, unknown.find_first_of(" ="));
    for (const std::string_view start : {"PROFILE_NAME", "MULTI_CS_PROFILE_NAME", "CROSS_SECTION_NAME", "PROPERTY_NAME", "TREE_RULES"})
        if (!word.empty() && start.starts_with(word)) throw std::runtime_error("it ends where something begins");
    return file;
}

// --- Gathering

struct dpmProfileImport_c::Package_s : cieLogWriter_i {
    void Import(const std::string&) override {}
    void Delete(const std::string&) override {}
    void Succeeded(const std::string&) override {}
    void Failed(const std::string& name) override { logPrintf(1, "Error: Profile import: \"%s\" failed\n", name.c_str()); }
    void WriteLine(const std::string& text) override { logPrintf(1, "%s", text.c_str()); }
    // The reader is given the enclosing object as its log, so the two are kept together and the
    // log lasts as long as the reader.
    std::unique_ptr<model::PackageReader_i> reader;
};

// Reads the profile texts inside the package but takes only the profiles from them, and marks
// these as packaged. They replace profiles of the same name that came before, and AddFile doesn't
// let later ones from plain texts replace them: the package wins in either order.
bool dpmProfileImport_c::AddPackage(const std::string& path) {
    const auto package = std::make_shared<Package_s>();
    package->reader = models().CreatePackageReader(path, sysSystemDirectories_c::GetModelDirectory(), *package);
    if (!package->reader->Open(nullptr) || !package->reader->IsVersionAccepted()) throw std::runtime_error("it is no package, or damaged");
    for (const std::string& text : package->reader->ListProfileTexts()) {
        std::ifstream stream(text);
        for (Profile_t& profile : diaReadProfileFile(stream, *catalog).profiles) {
            profile.isPackaged = true;
            profiles.insert_or_assign(profile.name, std::move(profile));
        }
    }
    for (const model::PackageComponent_c& sketch : package->reader->ListSketches())
        sketches.emplace(sketch.GetName(), std::pair(package.get(), sketch.GetId()));
    // The entries in `sketches` hold a plain pointer to the package, and ImportSketches reads
    // through it much later. The package must therefore stay in this list as long as those entries
    // do.
    packages.push_back(package);
    return true;
}

// Each profile keeps the shape that its own file gives it: another cross section of the same name gets a new one.
void dpmProfileImport_c::AddCrossSections(diaProfileFile_t& file) {
    std::map<std::string, std::string> names;  // by what the profiles of the file call them: a name, or a number
    for (pdbUserCrossSection_c& section : file.crossSections) {
        const std::string before = section.GetName();
        std::string name = before;
        // Stops at the first name that is free or already stands for the same shape. If "Box" and
        // "Box 2" are taken by other shapes, this one becomes "Box 3"; a section equal to "Box"
        // shares that name and adds nothing.
        for (int i = 2; crossSections.contains(name) && !(crossSections.at(name) == section); ++i) name = before + " " + std::to_string(i);
        // The number is put in only if the key is free, whereas the name below overwrites: where
        // one section's number looks like another one's name, the name holds.
        names.emplace(std::to_string(section.GetId()), name);
        names[before] = name;
        section.SetName(name);
        crossSections.emplace(name, std::move(section));
    }
    for (Profile_t& profile : file.profiles)
        for (Profile_t::Section_s& section : profile.sections)
            if (const auto found = names.find(section.subType); section.type == pdbUserCrossSection && found != names.end())
                section.subType = found->second;
}

// The tree of a firm's profiles often lies in a file of its own: steel.lis.rules belongs to steel.lis, and holds in place of rules in
// there.
static std::unique_ptr<pdbProfileTreeRule_t> rulesBeside(const std::string& path, catalogs::ProfileManager_i& catalog) {
    // No such file, or one without a RULE_ITEM, gives null and leaves the rules of the text itself
    // in force. Rules that are there but can't be read throw, and then the whole text is refused.
    const std::optional<std::string> text = tools::LoadFile(path + ".rules");
    if (!text) return nullptr;
    std::istringstream stream(os::ReadAsUtf8(*text, os::AnsiCodePage()));
    Lines_c lines(stream);
    while (lines.Next())
        if (lines.line.find("RULE_ITEM") != std::string::npos) {
            std::unique_ptr<pdbProfileTreeRule_t> rules = catalog.ReadRuleItems(stream);
            if (!rules) throw std::runtime_error("the rules beside it can't be read");
            return rules;
        }
    return nullptr;
}

// The ending of the path chooses the reader. A text is parsed in full, with the rules beside it,
// before anything goes into the maps, so one that can't be read leaves nothing of itself behind.
// The first parametric profile, property definition or rule set of a name stays; for plain
// profiles it is the last.
bool dpmProfileImport_c::AddFile(const std::string& path) {
    if (!catalog) return false;
    try {
        if (path.ends_with(".uel")) return AddPackage(path);
        if (path.ends_with(".clb")) {
            for (catalogs::ClbItem_s& item : model::catalogs::CreateClbReader()->Read(path))
                parametric.emplace(item.prefix, std::move(item));
            return true;
        }
        const std::optional<std::string> text = tools::LoadFile(path);
        if (!path.ends_with(".lis") || !text) throw std::runtime_error("it can't be read");
        std::istringstream stream(os::ReadAsUtf8(*text, os::AnsiCodePage()));
        diaProfileFile_t file = diaReadProfileFile(stream, *catalog);
        if (auto own = rulesBeside(path, *catalog)) file.rules = std::move(own);
        // Has to run before the profiles are moved into the map, because it rewrites the names of
        // cross sections inside them.
        AddCrossSections(file);
        for (Profile_t& profile : file.profiles)  // of several files of a folder, the last one holds
            if (const auto found = profiles.find(profile.name); found == profiles.end() || !found->second.isPackaged)
                profiles.insert_or_assign(profile.name, std::move(profile));
        for (PropertyDefinition& definition : file.definitions) definitions.emplace(definition.name, std::move(definition));
        if (file.rules) {
            const std::string name = file.rules->name;
            rules.emplace(name, std::move(file.rules));
        }
        return true;
    } catch (const std::exception& failure) {
        const std::string name = std::filesystem::path(path).filename();
        logPrintf(1, "Error: Profile import: %s: %s\n", name.c_str(), failure.what());
        msgShowMessage2Dialog("info", "profile_file_could_not_be_imported", name, failure.what(), msgWarning);
        return false;
    }
}

// Goes on after a file that fails, and tells by the result whether all of them were read. A folder
// without such files counts as success here, but not in ImportLisDirectory.
bool dpmProfileImport_c::ImportDirectory(const std::string& folder) {
    bool all = true;
    for (const std::string& file : tools::FindFilesInDirectory(folder, std::regex(R"(.*\.(lis|clb|uel))")))
        all &= AddFile(std::filesystem::path(folder) / file);
    return all;
}

// Does all in one go, without asking: what could be read is imported with replacing as the mode,
// even if some file failed. A folder without any *.lis gives false.
bool dpmProfileImport_c::ImportLisDirectory(const std::string& folder) {
    const auto files = tools::FindFilesInDirectory(folder, std::regex(R"(.*\.lis)"));
    bool all = !files.empty();
    for (const std::string& file : files) all &= AddFile(std::filesystem::path(folder) / file);
    SetMode(diaImportReplace);
    all &= Import(GetSelections());
    // Stands on the left of && so that it is done even when something before it failed.
    return diaCatalogFileActionForKind4(catalog, 4) && all;
}

// Each entry leaves its decision open, which means that Import takes the general mode unless the
// caller fills in one of its own.
std::vector<ImportSelection> dpmProfileImport_c::GetSelections() {
    std::vector<ImportSelection> selections;
    const auto exists = [&](const std::string& name) { return catalog->IsLibraryProfile(name) || catalog->IsParametricProfile(name); };
    // One of each name: packaged profiles, sketches, definitions, other profiles.
    const auto isPackaged = [&](const std::string& name) {
        const auto found = profiles.find(name);
        return found != profiles.end() && found->second.isPackaged;
    };
    for (const auto& [name, profile] : profiles)
        if (profile.isPackaged || !(parametric.contains(name) || sketches.contains(name)))
            selections.push_back({profile.isPackaged ? packagedKind : profileKind, name, exists(name), diaImportOpen, IsSame(profile)});
    for (const auto& [name, sketch] : sketches)
        if (!isPackaged(name)) selections.push_back({sketchKind, name, exists(name), diaImportOpen});
    for (const auto& [name, item] : parametric)
        if (!isPackaged(name) && !sketches.contains(name)) selections.push_back({parametricKind, name, exists(name), diaImportOpen});
    // For rules the flag doesn't ask for the name: it tells whether the catalog's tree has any
    // rules, since importing may replace the whole tree.
    for (const auto& [name, rule] : rules) selections.push_back({rulesKind, name, catalog->GetRuleTree()->HasRules(), diaImportOpen});
    return selections;
}

// True only if importing would change nothing that can be compared here. Profiles of sketches and
// those with user cross sections always count as different: ItemOf gets no ids at this point,
// because the cross sections aren't stored yet.
bool dpmProfileImport_c::IsSame(const Profile_t& profile) {
    const Item_t known = profile.hasSketches ? nullptr : catalog->GetProfileByName(profile.name);
    if (!known || known->sections.size() != profile.sections.size()) return false;
    for (size_t i = 0; i < profile.sections.size(); ++i) {
        if (profile.sections[i].type == pdbUserCrossSection) return false;
        // A property that the catalog's profile lacks is already a difference. This has to be
        // asked of the text, since ItemOf merely logs a property it can't place and leaves it out.
        for (const auto& [property, text] : profile.sections[i].values)
            if (!known->sections[i].Find(property)) return false;
    }
    std::string error;
    const Item_t item = ItemOf(profile, {}, error);
    return item && std::ranges::equal(item->sections, known->sections, isAlike);
}

// --- Storing

std::vector<std::string> dpmProfileImport_c::GetDifferingDefinitions() const {
    // Names the definitions that StoreDefinitions would overwrite, so it is of use only before
    // Import; afterwards the catalog has the file's values.
    std::vector<std::string> names;
    for (const auto& [name, definition] : definitions)
        if (PropertyDefinition known; catalog->FindPropertyDefinition(name, known) && !isSame(known, definition)) names.push_back(name);
    return names;
}

void dpmProfileImport_c::StoreDefinitions() {
    for (auto& [name, definition] : definitions) {
        PropertyDefinition known;
        if (!catalog->FindPropertyDefinition(name, known)) {
            catalog->AddPropertyDefinition(definition);
        } else if (!isSame(known, definition)) {
            definition.id = known.id;
            catalog->OverwritePropertyDefinition(definition);
        }
    }
}

// Gives the id in the catalog for each gathered name. The result is keyed by the name that the
// profiles use, even where the catalog had to store the section under another one.
std::map<std::string, int> dpmProfileImport_c::StoreCrossSections() {
    std::map<std::string, int> ids;
    for (const auto& [name, section] : crossSections) {
        int id = 0;
        std::string free = name;
        for (int number = 2; catalog->FindUserCrossSectionId(free, id); ++number) {  // another shape gets another name
            const int known[] = {id};
            if (const auto found = catalog->GetUserCrossSections(known); found.size() == 1 && *found[0] == section) break;
            // Only the last 18 characters of a long name are kept to make room for the number: a
            // name of 20 characters loses its first two and gets " 2", which is 20 again.
            free = name.substr(name.size() < 18 ? 0 : name.size() - 18) + " " + std::to_string(number);
            // Without this the id of the section with the other shape would still be there when a
            // free name ends the loop, and the new section would not be added.
            id = 0;
        }
        if (!id) id = catalog->AddUserCrossSection(free, section);
        ids[name] = id;
    }
    return ids;
}

// Builds an item in memory from the texts of the file and stores nothing, so IsSame and GetForeign
// can use it too. Null means refused, with the reason in `error`. The ids are those from
// StoreCrossSections; without them no user cross section gets its number.
Item_t dpmProfileImport_c::ItemOf(const Profile_t& profile, const std::map<std::string, int>& ids, std::string& error) {
    Item_t item = profile.hasSketches ? catalog->CreateMultiCSProfileItem() : catalog->CreateProfileItem();
    item->SetName(profile.name);
    for (const Profile_t::Section_s& section : profile.sections) {
        // Holds for library types, whose sub type is a number. User sections get theirs from `ids`
        // and parametric ones by name from the catalog, because their numbers differ between
        // catalogs.
        int subType = tool_atoi(section.subType.c_str());
        if (section.type == pdbUserCrossSection) {
            const auto found = ids.find(section.subType);
            subType = found == ids.end() ? 0 : found->second;
        }
        pdbProfileItem_c one;
        const bool isKnown = section.type == pdbDefinedProfile ? catalog->FindParametricCrossSection(section.subType, subType)
                                                               : one.SetType(section.type, subType);
        if (!isKnown) {
            error = "the cross section " + section.subType + " is not known";
            return nullptr;
        }
        if (section.type == pdbDefinedProfile) {
            one.sections.emplace_back().type = pdbDefinedProfile;
            one.sections[0].subType = subType;
        }
        // The section must be in the item before its coordinate and properties are set, as these
        // address it by its number, which is the count after adding it.
        item->sections.push_back(one.sections[0]);
        const int number = item->GetCrossSectionCount();
        if (!item->SetCoordinate(section.coordinate, number)) {
            error = "a cross section lies outside the part";
            return nullptr;
        }
        double largest = 0;
        for (const auto& [property, text] : section.values) {
            constexpr int unknown = -100;
            // Starts from a value that stands for no kind; if it is still there after the call,
            // the item doesn't know the property. Such a property is logged and skipped, while a
            // value that can't be set refuses the profile.
            int kind = unknown;
            item->GetPropertyKind(property, number, kind);
            if (kind == unknown && property == "SKETCH_VERSION") continue;  // each catalog counts for itself
            if (kind == unknown)
                logPrintf(1, "Error: Profile property \"%s\" could not be set.\n", property.c_str());
            else if (kind == pdbText)
                item->SetText(property, number, text);
            else if (kind == pdbFlag)
                item->SetFlag(property, number, text == "TRUE");
            else if (const auto value = text.empty() ? std::optional(0.0) : tools::ReadNumber(text);
                     !value ||
                     !(kind == pdbInteger ? item->SetInteger(property, number, int(*value)) : item->SetNumber(property, number, *value))) {
                error = property + " can't be " + text;
                return nullptr;
            } else if (isOverallSize(property)) {
                largest = std::max(largest, *value);
            }
        }
        // Catches files in metres: HEIGHT 0.3 and WIDTH 0.15 give a largest size of 0.3 and are
        // refused. A thin plate of 0.5 by 200 passes because its largest size counts. Without
        // overall sizes it stays 0, and nothing is checked.
        if (largest > 0 && largest < 1) {
            error = "it is smaller than 1 mm: sizes are in millimetres";
            return nullptr;
        }
    }
    if (item->sections.empty()) {
        error = "it has no cross section";
        return nullptr;
    }
    auto* const sketched = dynamic_cast<pdbMultiCSProfileItem_i*>(item.get());
    for (const auto& [kind, parameter, section] : profile.parameters) {
        using Parameter_t = Profile_t::Parameter_s;
        // Only an item made of sketches can take parameters; one that belongs to an ordinary
        // profile, or that the item turns down, refuses the whole profile.
        const bool isTaken = !sketched                     ? false
                             : kind == Parameter_t::User   ? sketched->AddUserParameter(parameter)
                             : kind == Parameter_t::Common ? sketched->AddCommonParameter(parameter, section)
                                                           : sketched->AddOverridingParameter(parameter, section);
        if (!isTaken) {
            error = "its variable " + parameter.name + " belongs to no cross section";
            return nullptr;
        }
    }
    return item;
}

// Before the profiles that consist of them. Those that such a profile needs come with it, unless the model has one of that name.
void dpmProfileImport_c::ImportSketches(const std::vector<ImportSelection>& selections, std::vector<std::string>& refused) {
    // A set, because several profiles may need the same sketch and it should be imported once.
    std::set<std::string> wanted;
    for (const ImportSelection& selection : selections) {
        const bool isLeft = (selection.decision == diaImportOpen ? mode : selection.decision) == diaImportLeave;
        if (isLeft) continue;
        if (selection.kindName == sketchKind) wanted.insert(selection.name);
        if (const auto found = profiles.find(selection.name); found != profiles.end() && selection.kindName == packagedKind)
            for (const Profile_t::Section_s& section : found->second.sections)
                if (!catalog->IsSketchedProfile(section.subType)) wanted.insert(section.subType);
    }
    for (const std::string& name : wanted) {
        const auto found = sketches.find(name);
        if (found == sketches.end()) continue;  // the profile tells
        // Set beforehand for the case that the name is taken by something that isn't a sketched
        // profile: then the import isn't even called.
        std::string error = "the catalog has something else of this name";
        const bool isFree = catalog->IsNameFree(name) || catalog->IsSketchedProfile(name);
        if (!isFree || !edobImportSketch(*found->second.first->reader, found->second.second, name, isFollowing, error))
            refused.push_back(name + ": " + error);
    }
    if (!wanted.empty()) models().CommitChanges();
}

// Compares the dimensions told by the name with those of the new values, and gives the reason why
// they don't go together, or an empty text if the profile may be stored. With isFollowing set
// nothing is held back.
std::string dpmProfileImport_c::ReasonToKeep(const std::string& profile, const std::vector<std::string>& dimensions) const {
    const std::vector<std::string> before = catalogs::NameSymbols(profile);
    const auto change = isFollowing ? std::nullopt : catalogFindSizeChange(profile, before, dimensions);
    return change ? catalogTextOf(*change, before) : "";
}

// What is refused doesn't hold up the others. True only if every selection that wasn't to be left
// out has gone in, rules included.
bool dpmProfileImport_c::Import(const std::vector<ImportSelection>& selections) {
    if (!catalog) return false;
    bool all = true, hasProfiles = false;
    std::vector<std::string> refused;  // with their reasons
    ImportSketches(selections, refused);
    const auto decisionOf = [&](const ImportSelection& selection) {
        return selection.decision == diaImportOpen ? mode : selection.decision;
    };
    for (const ImportSelection& selection : selections) {
        if (decisionOf(selection) == diaImportLeave) continue;
        hasProfiles |= selection.kindName == profileKind || selection.kindName == packagedKind;
        if (const auto found = rules.find(selection.name); selection.kindName == rulesKind && found != rules.end())
            all &= decisionOf(selection) == diaImportMerge ? catalogs::MergeRules(found->second.get())
                                                           : catalog->GetRuleTree()->SetTree(found->second.get());
        const auto definition = parametric.find(selection.name);
        if (selection.kindName != parametricKind || definition == parametric.end()) continue;
        const std::filesystem::path folder = std::filesystem::path(sysSystemDirectories_c::GetModelDirectory()) / "ParametricProfiles";
        std::error_code ignored;
        // Called with an error_code so that a failure doesn't throw, as this stands outside the
        // try below.
        std::filesystem::create_directories(folder, ignored);
        const std::string path = folder / (cpMakeFileName(selection.name.c_str()) + ".clb");
        os::NewFile_c file(path);
        try {
            if (const std::string reason = ReasonToKeep(selection.name, catalogs::NameSymbols(definition->second)); !reason.empty())
                throw std::runtime_error(reason);
            // Comes before writing, because WriteClbProfileToFile is given just the name and not
            // the definition. The file is written under the path of NewFile_c and takes its place
            // only with Replace.
            if (!catalog->RegisterParametricProfile(definition->second))
                throw std::runtime_error("the catalog has something else of this name");
            catalog->MarkParametricProfile(selection.name, 1);
            model::catalogs::WriteClbProfileToFile({"", selection.name}, file.Path());
            if (!file.Replace()) throw std::runtime_error(path + " can't be written");
        } catch (const std::exception& failure) {
            refused.push_back(selection.name + ": " + failure.what());
        }
    }
    // Definitions and cross sections are stored only if at least one profile comes in, but then
    // all that were gathered, not just those that the chosen profiles use.
    if (hasProfiles) {
        StoreDefinitions();
        // Must be done before the loop: the items hold the catalog's ids of their user cross
        // sections, and those exist only now.
        const std::map<std::string, int> ids = StoreCrossSections();
        std::vector<Item_t> items;
        for (const ImportSelection& selection : selections) {
            const auto found = profiles.find(selection.name);
            const int decision = decisionOf(selection);
            if ((selection.kindName != profileKind && selection.kindName != packagedKind) || decision == diaImportLeave ||
                found == profiles.end())
                continue;
            std::string error;
            Item_t item = ItemOf(found->second, ids, error);
            // Checked on the finished item, since only that has the values as the catalog would
            // keep them. If ItemOf gave null, its reason is still in `error`, and the profile is
            // skipped before the item is used.
            if (item) error = ReasonToKeep(selection.name, catalogs::NameSymbols(*item));
            if (!error.empty()) {
                refused.push_back(selection.name + ": " + error);
                continue;
            }
            const Item_t known =
                decision == diaImportMerge && !found->second.hasSketches ? catalog->GetProfileByName(selection.name) : nullptr;
            // Merging a profile that the catalog doesn't have leaves `known` null, and the item
            // goes in as it is. When the two don't fit, `item` is null from here on, so the next
            // branch must not be reached: it uses the item.
            if (known && !(item = merged(*known, std::move(item))))
                refused.push_back(selection.name + ": its cross sections differ from those in the catalog");
            else if (!item->HasRoomForWalls())
                refused.push_back(selection.name + ": its walls have no room in its height and width");
            else
                items.push_back(std::move(item));
        }
        // All profiles are handed over in one call, and the names that come back join the other
        // refusals.
        for (const std::string& name : catalog->PutProfiles(items)) refused.push_back(name + ": the catalog does not take it");
    }
    catalogTellNotImported(refused);
    // Told even if some or all were refused, since sketches, rules or definitions may have changed
    // by then.
    if (onImported) onImported();
    return all && refused.empty();
}

// Finds the profiles of sketches whose name tells other dimensions than their values do. One that
// can't be built is passed over here; Import gives the reason when it is chosen.
std::vector<std::string> dpmProfileImport_c::GetForeign() {
    std::vector<std::string> foreign;
    for (const auto& [name, profile] : profiles) {
        std::string error;
        const Item_t item = profile.hasSketches ? ItemOf(profile, {}, error) : nullptr;
        if (item && !catalogAreNamesAlike(catalogs::NameSymbols(*item), catalogs::NameSymbols(name))) foreign.push_back(name);
    }
    return foreign;
}
