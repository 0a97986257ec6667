/*
 * Matches foreign spellings of profiles and grades with the catalogs' own. For a profile, split
 * cuts the text into letters, sizes and letters, profileKey brings them into one spelling, and
 * profileNames holds the listed profiles under the same keys, where qz_catalog_profile looks
 * before it tries parametric names. Grades are asked for as written, then as materialKey has them.
 * Names that stay unknown are counted in two static maps, which the telling functions empty; so an
 * import counts first and tells at its end.
 */
#include "exchange/api/catalog_names.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <ranges>
#include <unordered_map>
#include <vector>

#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "base/tools/tool_dstring.h"
#include "corpa/records/part.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"

namespace {

using Names_t = std::unordered_map<std::string, std::string>;  // by what their spellings have in common

// --- Profiles

struct Spelling_s {  // "HE200A", "SHS100*100*5.0"
    std::string prefix, suffix;
    std::vector<double> sizes;

    bool IsSquare() const { return sizes.size() > 1 && sizes[0] == sizes[1]; }
    std::string Text() const {
        std::string text = prefix;
        // "%g" drops trailing zeros, so "5.0" and "5" end in the same key. The comparison of
        // addresses spares the first size its "*".
        for (const double& size : sizes) text += (&size == sizes.data() ? "" : "*") + tools::FormatText("%g", size);
        return text + suffix;
    }
};

// False when it is more than letters, sizes and letters
bool split(const std::string& name, Spelling_s& spelling) {
    std::string text = tools::AsciiUpper(name);
    StdStringReplaceAll(text, "×", "*");
    std::ranges::replace(text, ',', '.');
    std::erase_if(text, [](char c) { return c == ' ' || c == '\t' || c == '_'; });
    const size_t first = std::min(text.find_first_of("0123456789"), text.size());
    spelling.prefix = text.substr(0, first);
    // Hyphens go from the prefix only: "IPE-300" gives "IPE" and 300. One behind a size ends up in
    // the suffix and fails the last test.
    std::erase(spelling.prefix, '-');
    const char* at = text.c_str() + first;
    while (tool_isdigit(*at)) {
        char* end = nullptr;
        const size_t length = std::string_view(at).find_first_not_of("0123456789.");
        // strtod gets a copy of nothing but digits and points, or it would read an E behind a size
        // as an exponent and "0X" as hexadecimal. A number with two points leaves a rest and is
        // refused.
        const std::string number(at, length == std::string_view::npos ? std::string_view(at).size() : length);
        spelling.sizes.push_back(std::strtod(number.c_str(), &end));
        if (*end) return false;
        at += number.size();
        // Separates sizes only before another digit: "100X10" gives 100 and 10, but an X at the
        // end stays in the suffix.
        if ((*at == 'X' || *at == '*') && tool_isdigit(at[1])) ++at;
    }
    spelling.suffix = at;
    return !spelling.sizes.empty() && std::ranges::all_of(spelling.suffix, [](char c) { return c >= 'A' && c <= 'Z'; });
}

// Names with equal keys are taken for the same profile; empty means that the name can't be split.
// The prefix is translated first, since the rules below know "SHS" but not "QRO": "QRO 100x100x5"
// becomes SHS with 100, 100, 5 and then "SHS100*5".
std::string profileKey(const std::string& name) {
    Spelling_s s;
    if (!split(name, s)) return {};
    static const std::map<std::string, std::string, std::less<>> prefixes{
        {"IPBL", "HEA"}, {"IPB", "HEB"}, {"IPBV", "HEM"}, {"UNP", "UPN"}, {"QRO", "SHS"}, {"RRO", "RHS"},  {"RO", "CHS"},
        {"ROR", "CHS"},  {"RND", "D"},   {"RD", "D"},     {"FLT", "FL"},  {"FLAT", "FL"}, {"PLATE", "PL"}, {"PLT", "PL"}};
    if (const auto known = prefixes.find(s.prefix); known != prefixes.end()) s.prefix = known->second;
    const size_t count = s.sizes.size();
    // "HE 200 A" and "HEA200" meet in "HEA200".
    if (s.prefix == "HE" && s.suffix.size() == 1) s.prefix += std::exchange(s.suffix, "");
    if (s.prefix == "U" && count == 1) s.prefix = "UPN";
    // Equal legs are often written once: "L100X10" becomes "L100*100*10".
    if (s.prefix == "L" && count == 2) s.sizes.insert(s.sizes.begin(), s.sizes[0]);
    if (s.prefix == "SHS" && count == 3 && !s.IsSquare()) s.prefix = "RHS";
    // Two sizes can only be one side and the thickness, so the section is square.
    if (s.prefix == "RHS" && count == 2) s.prefix = "SHS";
    if ((s.prefix == "RHS" || s.prefix == "SHS") && count == 3 && s.IsSquare()) {
        s.prefix = "SHS";
        s.sizes.erase(s.sizes.begin());
    }
    // Asks the name as it came, because split has turned "×" into "*" as well. "FLAT 200x10"
    // becomes "FL10*200", while "FL200*10" keeps its order.
    const bool isOurs = name.find('*') != name.npos;  // with the thickness first, others have the width there
    if (s.prefix == "FL" && count == 2 && !isOurs && s.sizes[0] > s.sizes[1]) std::swap(s.sizes[0], s.sizes[1]);
    return s.Text();
}

std::string parametricName(std::string key) {  // of sizes that the catalog doesn't list
    constexpr std::array<std::pair<const char*, const char*>, 3> families{{{"CHS", "PD"}, {"SHS", "P"}, {"RHS", "P"}}};
    for (const auto& [rolled, made] : families)
        if (key.starts_with(rolled)) key.replace(0, 3, made);
    return key;
}

// Filled again when another catalog is asked or its revision has changed. The reference is to the
// static map, whose contents the next call may replace.
const Names_t& profileNames(catalogs::ProfileManager_i& catalog) {
    static Names_t names;
    static const catalogs::ProfileManager_i* of = nullptr;
    static uint64_t revision = 0;
    if (of != &catalog || revision != catalog.Revision()) {
        names.clear();
        for (const auto& [name, isParametric] : catalog.ListProfiles(0))
            if (const std::string key = profileKey(name); !key.empty()) {
                const auto [known, isNew] = names.try_emplace(key, name);
                // Of several listed names with one key the first stays, unless a later one is
                // spelled exactly like the key.
                if (!isNew && name == key) known->second = name;
            }
        of = &catalog;
        revision = catalog.Revision();
    }
    return names;
}

// --- Materials

std::string materialKey(const std::string& name) {
    std::string text = tools::AsciiUpper(name);
    // Must go before the test for "G3" below, which looks at the end of the text: "S355J2G3+N" has
    // to lose "+N" first.
    text.erase(std::min(text.find('+'), text.size()));  // how it is delivered: "+N", "+AR", "+M"
    std::erase_if(text, [](char c) { return c == ' ' || c == '\t' || c == '_' || c == '-' || c == '('; });
    if (text.starts_with("ASTM")) text.erase(0, 4);
    // Wants at least six characters before the G and just one behind it, so "S235JRG2" becomes
    // "S235JR" but "S355G3" stays whole.
    if (const size_t group = text.rfind('G'); text.starts_with('S') && group != text.npos && group >= 6 && group + 2 == text.size())
        text.erase(group);  // "S355J2G3"
    static const std::map<std::string, std::string, std::less<>> former{
        // of the standards before EN 10025
        {"ST37", "S235JR"},   {"ST372", "S235JR"},  {"UST372", "S235JR"}, {"RST372", "S235JR"}, {"ST373", "S235J2"},  {"ST44", "S275JR"},
        {"ST442", "S275JR"},  {"ST443", "S275J2"},  {"ST52", "S355J2"},   {"ST523", "S355J2"},  {"FE360", "S235JR"},  {"FE360B", "S235JR"},
        {"FE360C", "S235J0"}, {"FE360D", "S235J2"}, {"FE430", "S275JR"},  {"FE430B", "S275JR"}, {"FE430C", "S275J0"}, {"FE430D", "S275J2"},
        {"FE510", "S355JR"},  {"FE510B", "S355JR"}, {"FE510C", "S355J0"}, {"FE510D", "S355J2"}};
    // By now "St 37-2" is "ST372", which is why the table has no blanks or hyphens. What it
    // doesn't list comes back in its reduced form.
    const auto known = former.find(text);
    return known == former.end() ? text : known->second;
}

// Number of parts by name, sorted for the log and the message. Counting and telling share it.
std::map<std::string, int>& unknownProfiles() {
    static std::map<std::string, int> names;
    return names;
}
std::map<std::string, int>& unknownMaterials() {
    static std::map<std::string, int> names;
    return names;
}

void log(const char* kind, const char* what, const std::map<std::string, int>& names) {
    for (const auto& [name, count] : names)
        logPrintf(1, "Warning: %s '%s' is not in the catalog: %d %s %s\n", kind, name.c_str(), count, count == 1 ? "part" : "parts", what);
}

std::string message(const char* id, const std::map<std::string, int>& names) {
    // Keeps the dialog readable: of 25 names it shows 20 and "...", while the log gets them all.
    constexpr size_t most = 20, longest = 60;
    std::string list, text = msgGetText("info", id);
    for (const auto& [name, count] : names | std::views::take(most))
        list += "\n" + tools::CutUtf8(name, longest) + " (" + std::to_string(count) + ")";
    if (names.size() > most) list += "\n...";
    size_t position = 0;
    msgPutArgument(text, position, list);
    // Callers rely on the empty text to leave out this half and the blank line between both.
    return names.empty() ? "" : text;
}

}  // namespace

std::string qz_catalog_profile(const std::string& name) {
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!catalog || name.empty() || catalog->IsLibraryProfile(name)) return name;
    // A valid name with "*" that conversion leaves unchanged is final. Going on to the keys could
    // exchange it for a listed profile.
    const bool isOurs = name.find('*') != name.npos && catalog->IsValidProfileName(name) && catalog->ConvertProfileName(name) == name;
    if (isOurs) return name;  // of sizes that the catalog has under another name, too, but rounded otherwise
    const std::string key = profileKey(name);
    const Names_t& names = profileNames(*catalog);
    // An empty key finds nothing here, as profileNames never stores one.
    if (const auto known = names.find(key); known != names.end()) return known->second;
    // Comes before the name as written, since only the key has width and thickness in the
    // catalog's order: for "FL200x10" it asks for "FL10*200".
    if (key.starts_with("FL") && catalog->IsValidProfileName(key)) return catalog->ConvertProfileName(key);
    if (catalog->IsValidProfileName(name)) return catalog->ConvertProfileName(name);
    // The last try: "RHS100*60*5", if not listed, is asked for as "P100*60*5". When that fails
    // too, the caller gets his own text back.
    const std::string made = parametricName(key);
    return !key.empty() && catalog->IsValidProfileName(made) ? catalog->ConvertProfileName(made) : name;
}

bool qz_is_catalog_profile(const std::string& name) {
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    return catalog && catalog->IsLibraryProfile(name);
}

std::string qz_catalog_material(const std::string& name) {
    mdbMaterialManager_i* const catalog = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    std::string known;
    if (!catalog || name.empty() || catalog->MaterialExists(name)) return name;
    // The name as written has precedence; materialKey serves only when the catalog doesn't find
    // that.
    return catalog->FindMaterialName(name, known) || catalog->FindMaterialName(materialKey(name), known) ? known : name;
}

void qz_count_unknown_names(const std::string& profile, const std::string& material) {
    catalogs::ProfileManager_i* const profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    mdbMaterialManager_i* const materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    std::string known;
    // A part counts once: its material is looked at only if its profile is known or there is no
    // profile catalog. Both names are asked for as given, so they should have been through the
    // qz_catalog functions before.
    if (profiles && !profiles->IsValidProfileName(profile))
        ++unknownProfiles()[profile];
    else if (materials && !materials->FindMaterialName(material, known))
        ++unknownMaterials()[material];
}

void qz_tell_unknown_names(bool isCancelled) {
    // Emptied before the test for cancelling, or the names of a cancelled import would turn up in
    // the next message.
    const std::map<std::string, int> profiles = std::exchange(unknownProfiles(), {}), materials = std::exchange(unknownMaterials(), {});
    if (isCancelled || (profiles.empty() && materials.empty())) return;
    log("profile", "left out", profiles);
    log("material", "made all the same", materials);
    const std::string first = message("import_unknown_profiles", profiles), second = message("import_unknown_materials", materials);
    msgShowDialogText("Unknown names dialog", first + (first.empty() || second.empty() ? "" : "\n\n") + second, msgWarning);
}

void qz_tell_names_without_entry(const std::vector<int>& parts) {
    // Items and parts without a profile name are passed over. The rest goes into the same maps
    // that imports use, so an import has to tell its names before this runs.
    for (const int id : parts)
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && !part.profile.empty() && !models().IsItem(id))
            qz_count_unknown_names(part.profile, part.material);
    const std::map<std::string, int> profiles = std::exchange(unknownProfiles(), {}), materials = std::exchange(unknownMaterials(), {});
    if (profiles.empty() && materials.empty()) return;
    log("profile", "have no shape", profiles);
    log("material", "are weighed as usual steel or concrete", materials);
    const std::string first = message("copied_unknown_profiles", profiles), second = message("import_unknown_materials", materials);
    msgShowDialogText("Unknown names dialog", first + (first.empty() || second.empty() ? "" : "\n\n") + second, msgWarning);
}
