/*
 * Stores in the model the catalog values of the profiles, materials, bolts, bars and meshes it
 * uses, and later tells which of them the open catalogs give differently. storeEntries gathers the
 * entries in use, asks valuesOf for each and writes them as text; entriesIn reads that text back,
 * and otherThan compares it with the catalogs as they are then. The text of a copy is kept for
 * each model by noteEntriesOfCopy, which must run before EntriesOtherThanInCopy has anything to
 * compare. The rest marks objects after changes of profiles or failed builds, and passes requests
 * for entries to a function registered for a time.
 */
#include "corpa/model/saved_entries.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/modify.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/walk.h"
#include "fundora/text.h"
#include "indexa/files.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"

namespace model {

namespace {

// The key of the text in the model. Under another key, what models have stored would not be found.
constexpr const char* entryBlock = "catalog entries";
constexpr const char *area = "area", *mass = "mass";

using Values_t = std::map<std::string, double>;
// These numbers are written into models, so their order must stay and new kinds belong at the end.
enum Kind_e { PROFILE, MATERIAL, BOLTS, BAR, MESH };
using Entry_t = std::pair<Kind_e, std::string>;  // with its name; that of bolts ends with their diameter

catalogs::ProfileManager_i* profileCatalog() { return hooks().profiles ? hooks().profiles->GetProfileManager() : nullptr; }
mdbMaterialManager_i* materialCatalog() { return hooks().materials ? hooks().materials->GetMaterialManager() : nullptr; }

std::set<Entry_t> entriesInUse() {
    std::set<Entry_t> entries;
    const std::string *profile = nullptr, *material = nullptr;  // neighbours mostly have the same
    const auto add = [&](Kind_e kind, const std::string& name, const std::string*& last) {
        // Only a shortcut that spares lookups; the set drops duplicates anyway.
        if (!last || *last != name) entries.emplace(kind, name);
        last = &name;
    };
    for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL})
        store::Walk(db(), db().Ids(type), [&](int id) {
            const auto* part = db().Get<db_part_s>(id);
            if (!part) return;
            add(PROFILE, part->profile, profile);
            add(MATERIAL, part->material, material);
        });
    // The views point into the records, which holds because nothing changes them before the
    // entries are made.
    std::set<std::pair<std::string_view, double>> standards;
    store::Walk(db(), db().Ids(DB_SCREW), [&](int id) {
        if (const auto* bolts = db().Get<db_bolt_s>(id)) standards.emplace(bolts->standard, bolts->size);
    });
    // to_string writes six decimals, so size 20 becomes "20.000000". valuesOf turns it back into a
    // number.
    for (const auto& [standard, size] : standards) entries.emplace(BOLTS, std::string(standard) + ' ' + std::to_string(size));
    for (const int id : db().Ids(DB_REBAR))
        if (const auto* bar = db().Get<db_rebar_s>(id)) {
            // valuesOf parts a bar at the first blank, so the size must not contain one, though
            // the grade may. With a mesh it is the other way round.
            entries.emplace(BAR, bar->size + ' ' + bar->grade);
            if (!bar->catalogName.empty()) entries.emplace(MESH, bar->catalogName + ' ' + bar->grade);
        }
    return entries;
}

Values_t valuesOfProfile(const std::string& name) {
    catalogs::ProfileManager_i* const catalog = profileCatalog();
    const bool isOfCatalog =
        catalog && (catalog->IsLibraryProfile(name) || (catalog->IsParametricProfile(name) && !catalog->IsSketchedProfile(name)));
    catalogs::ProfileData_s data;
    if (!isOfCatalog || !catalog->GetProfileData(name, data)) return {};  // others have their sizes in their names
    Values_t values{{area, data.v[11]}, {mass, data.v[13]}};
    std::vector<pdbProfileParameter_t> sizes;
    constexpr int geometry = 0;
    catalog->GetProfileProperties(geometry, name, 1, sizes);
    // Sizes that are texts have no number to compare, and those without a symbol have no key.
    for (const pdbProfileParameter_t& size : sizes)
        if (size.text.empty() && !size.symbol.empty()) values[size.symbol] = size.value;
    return values;
}

Values_t valuesOfMaterial(const std::string& text) {
    std::string name;
    mdbMaterialManager_i* const catalog = materialCatalog();
    const auto item = catalog && catalog->FindMaterialName(text, name) ? catalog->GetMaterialItem(name) : nullptr;
    std::vector<std::string> properties;
    if (!item || !item->GetPropertyNames(-1, -1, properties)) return {};
    Values_t values{{"density of profiles", item->GetProfileDensity()}, {"density of plates", item->GetPlateDensity()}};
    // A property of zero counts as not given: it is neither stored nor compared.
    for (const std::string& property : properties)
        if (double value = 0; item->GetDoubleProperty(property, value) && value != 0) values[property] = value;
    return values;
}

Values_t valuesOfMesh(const std::string& name, const std::string& grade) {
    auto* const catalog = catalogs::GetMeshCatalog();
    const auto* const mesh = catalog ? catalog->Find(grade, name) : nullptr;
    if (!mesh) return {};
    return {{"long", mesh->longDiameter}, {"cross", mesh->crossDiameter}, {"length", mesh->length}, {"width", mesh->width}};
}

Values_t valuesOf(const Entry_t& entry) {  // in the open catalogs; none: they lack it
    const auto& [kind, name] = entry;
    // Bolts and meshes are parted at the last blank: "X Y 20.000000" gives "X Y" and 20. Without a
    // blank, npos is cut to the length, so the first part is the whole name and the second is
    // empty.
    const size_t blank = std::min(kind == BOLTS || kind == MESH ? name.rfind(' ') : name.find(' '), name.size());
    const std::string first = name.substr(0, blank), second = name.substr(std::min(blank + 1, name.size()));
    switch (kind) {
        case PROFILE: return valuesOfProfile(name);
        case MATERIAL: return valuesOfMaterial(name);
        case BOLTS: return catalogs::ValuesOfBolts(first, std::strtod(second.c_str(), nullptr));
        case BAR: return catalogs::ValuesOfRebar(first, second);
        case MESH: return valuesOfMesh(first, second);
    }
    return {};
}

// A line for each entry: kind, name, then names and values, with tabs between them.
std::map<Entry_t, Values_t> entriesIn(const std::string& text) {
    std::map<Entry_t, Values_t> entries;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream fields(line);
        std::string kind, name, key, value;
        std::getline(fields, kind, '\t');
        std::getline(fields, name, '\t');
        // An entry without values is kept with an empty map. A key at the end of a line that has
        // no value after it is dropped.
        Values_t& values = entries[{static_cast<Kind_e>(std::atoi(kind.c_str())), name}];
        while (std::getline(fields, key, '\t') && std::getline(fields, value, '\t')) values[key] = std::strtod(value.c_str(), nullptr);
    }
    return entries;
}

bool isSame(Kind_e kind, bool isSize, double a, double b) {
    constexpr double ofSizes = 0.005, ofRounded = 0.01, ofOthers = 0.0001;  // mm, and parts of the whole
    const bool isRounded = kind == PROFILE || kind == MATERIAL;             // A36 has 250 MPa or 36 ksi, which are 248
    // The share is taken of the first value, the stored one. A material's 250 and 248 are the
    // same, as 2 is within 2.5, but for bolts only 0.025 would be allowed. Profile sizes of 10 and
    // 10.004 are the same too.
    return std::fabs(a - b) <= (isSize ? ofSizes : (isRounded ? ofRounded : ofOthers) * std::fabs(a));
}

OtherEntries_s otherThan(const std::string& text) {
    OtherEntries_s others;
    for (const auto& [entry, there] : entriesIn(text)) {
        const auto& [kind, name] = entry;
        const Values_t here = valuesOf(entry);
        // Only profiles are listed size by size; the others count as named from the start and go
        // to the list of names.
        bool isOther = false, isNamed = kind != PROFILE;
        for (const auto& [key, value] : there) {
            const auto own = here.find(key);
            const bool isSize = kind == PROFILE && key != area && key != mass;
            // A value that the catalogs here lack is no difference, so an entry missing altogether
            // isn't reported either.
            if (own == here.end() || isSame(kind, isSize, value, own->second)) continue;
            isOther = true;
            if (isSize) others.sizes.push_back({name, key, value, own->second});
            isNamed |= isSize;
        }
        // A profile that differs in area or mass alone has no size to show, so it gets one row
        // with its name only.
        if (isOther && !isNamed) others.sizes.push_back({name, "", 0, 0});
        // Without the diameter, so that a standard used in several diameters is listed once.
        const std::string shown = kind == BOLTS ? name.substr(0, name.rfind(' ')) : name;
        if (isOther && kind != PROFILE && !std::ranges::count(others.names, shown)) others.names.push_back(shown);
    }
    return others;
}

struct EntriesOfCopy_s {
    std::string text;
};

std::string storedEntries(const store::Store_c& model) { return model.Extra(entryBlock); }

}  // namespace

void storeEntries() {
    // Read before the block is replaced, since it is the only source for entries that the catalogs
    // here don't have.
    const std::map<Entry_t, Values_t> before = entriesIn(storedEntries(db()));
    std::ostringstream text;
    // The usual six digits would turn 1234.5678 into 1234.57, and reading it back could then look
    // like a change.
    text.precision(12);
    // The set is sorted, so the same entries and values give the same text, on which the
    // comparison at the end relies. Entries no longer in use drop out.
    for (const Entry_t& entry : entriesInUse()) {
        Values_t values = valuesOf(entry);
        if (const auto known = before.find(entry); values.empty() && known != before.end()) values = known->second;  // missing here
        // Known neither to the catalogs nor to the earlier text, so there is nothing to store.
        if (values.empty()) continue;
        text << entry.first << '\t' << entry.second;
        for (const auto& [key, value] : values) text << '\t' << key << '\t' << value;
        text << '\n';
    }
    // An equal text is not set again, so the store isn't touched without need.
    if (text.str() != storedEntries(db())) db().SetExtra(entryBlock, text.str());
}

void FollowProfiles(const std::set<std::string>& profiles) {
    if (profiles.empty() || !state().open) return;
    {
        // The inner block ends the bracket before the changes are committed.
        const ChangeBracket bracket;
        // A part is affected if its profile is listed by its full name or by the one that
        // OwnProfileOf gives for it.
        for (const int id : db().Ids(DB_PART))
            if (const std::string& profile = db().Get<db_part_s>(id)->profile;
                profiles.contains(profile) || profiles.contains(catalogs::OwnProfileOf(profile)))
                objects::MarkUsers(id);
    }
    Model_i::Get()->CommitChanges();
}

void BuildFailed() {
    if (!state().open) return;
    const ChangeBracket bracket;
    // Takes in every connection and macro of the model, as nothing here tells which of them the
    // build concerned.
    for (const int type : {DB_JOINT, DB_MACRO}) objects::MarkFailed(db().Ids(type));
}

// One slot for the whole program: a second EntriesFirst_c would replace the function, and the end
// of either empties it. So they must not overlap.
static EntriesFirst_c::Bring_t bringer;

EntriesFirst_c::EntriesFirst_c(Bring_t bring) { bringer = std::move(bring); }
EntriesFirst_c::~EntriesFirst_c() { bringer = nullptr; }

void bringEntries(const catalogs::EntryNames_s& used) {
    // Nothing is brought unless an EntriesFirst_c with a function is alive.
    if (bringer) bringer(used);
}

// Keeps the text itself, so the copy needn't stay open until the comparison.
void noteEntriesOfCopy(const store::Store_c& copy) { perModel<EntriesOfCopy_s>().text = storedEntries(copy); }

// Looks into the catalogs at each call, so the answer can change when others are opened, though
// the model stays the same.
OtherEntries_s EntriesOtherThanSaved() { return otherThan(storedEntries(db())); }
OtherEntries_s EntriesOtherThanInCopy() { return otherThan(perModel<EntriesOfCopy_s>().text); }

}  // namespace model
