// The profile catalog that all models share. Somebody else may have changed the file meanwhile: it gets what was changed here, and from a
// model with a file of its own also what it lacks.

#include <algorithm>
#include <tuple>

#include "fundora/file.h"
#include "indexa/catalog_file.h"
#include "indexa/loading.h"
#include "indexa/multi_section.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

class Numbers_c {  // a name keeps the number that it has in the file; a new one gets the next
public:
    // Has to be called for the names in the file before Of is asked for new ones, or a new name
    // could get a number already in use there.
    void Take(const std::string& name, int id) {
        numbers[name] = id;
        last = std::max(last, id);
    }
    // A known name keeps its number because emplace does not overwrite, so repeated calls agree.
    // With 3 and 7 taken, a new name gets 8: gaps are not filled.
    int Of(const std::string& name) {
        const auto [at, isNew] = numbers.emplace(name, last + 1);
        last = std::max(last, at->second);
        return at->second;
    }

private:
    std::map<std::string, int> numbers;
    int last = 0;
};

// Equality leaves out the number, which may differ between files for the same property, so that a
// different number alone does not count as a change.
struct Property_s : PropertyDefinition {
    friend bool operator==(const Property_s& a, const Property_s& b) {
        return std::tie(a.profileType, a.symbol, a.label, a.quantityType, a.orderNumber) ==
               std::tie(b.profileType, b.symbol, b.label, b.quantityType, b.orderNumber);
    }
};

std::map<std::string, Property_s> propertiesOf(const ProfileContent_s& content) {
    std::map<std::string, Property_s> all;
    for (const PropertyDefinition& property : content.properties) all[property.name] = {property};
    return all;
}

// Keyed by name, because the same section can have different numbers in two files. The pointers
// are shared, and comparing two entries compares which object they point to, not its content.
std::map<std::string, std::shared_ptr<const pdbUserCrossSection_c>> sectionsOf(const ProfileContent_s& content) {
    std::map<std::string, std::shared_ptr<const pdbUserCrossSection_c>> all;
    for (const auto& [id, section] : content.crossSections) all[section->GetName()] = section;
    return all;
}

// A three-way join by name: `all` starts as the file's content, `mine` is the content here, and
// `before` is what it was at the last common state. The difference between the last two is applied
// to the first.
class Joined_c {
public:
    ProfileContent_s all;  // what the file has, then what it gets

    void Join(const ProfileContent_s& mine, const ProfileContent_s& before, bool isOwnFile) {
        const auto join = [&](auto& theirs, const auto& own, const auto& known) {
            // A name known before but gone here was deleted here, so it leaves the file too. Names
            // that others added are not in `known` and stay.
            for (const auto& [name, entry] : known)
                if (!own.contains(name)) theirs.erase(name);
            // With A and B known, A changed and C new here, B deleted here, and A, B and D in the
            // file, the result is the changed A, C and D. For shared pointers, "changed" means
            // another object, so unchanged entries must keep theirs.
            for (const auto& [name, entry] : own)
                if (const auto at = known.find(name); at == known.end() || at->second != entry || (isOwnFile && !theirs.contains(name)))
                    theirs[name] = entry;
        };
        JoinProperties(join, mine, before);
        // Has to come before the profiles, which refer to sections by number and need this map.
        const std::map<int, int> renumbered = JoinSections(join, mine, before);

        Numbers_c numbers;
        // The file's numbers are taken before joining, so that its names keep them and new names
        // are numbered after them.
        for (const auto& [name, definition] : all.definitions) numbers.Take(name, definition->id);
        join(all.definitions, mine.definitions, before.definitions);
        for (auto& [name, definition] : all.definitions)
            if (!definition->sketched && definition->id != numbers.Of(name)) {
                Definition_s copy = *definition;
                copy.id = numbers.Of(name);
                definition = std::make_shared<const Definition_s>(std::move(copy));
            }

        join(all.profiles, mine.profiles, before.profiles);
        for (const auto& [name, item] : mine.profiles) {
            const auto at = all.profiles.find(name);
            if (at == all.profiles.end()) continue;
            if (isOwnFile && item->changed && !at->second->changed) at->second = item;  // changed in an earlier session
            // Only items that came from here use the section numbers of this side. Items of the
            // file already fit its numbering and must not be translated.
            if (at->second == item) at->second = Renumber(item, renumbered);
        }
        // Rules are not joined one by one: if they changed here, the whole set replaces that of
        // the file.
        if (mine.rules != before.rules) all.rules = mine.rules;
    }

private:
    template <class Join>
    void JoinProperties(const Join& join, const ProfileContent_s& mine, const ProfileContent_s& before) {
        Numbers_c numbers;
        auto properties = propertiesOf(all);
        for (const auto& [name, property] : properties) numbers.Take(name, property.id);
        join(properties, propertiesOf(mine), propertiesOf(before));
        all.properties.clear();
        for (auto& [name, property] : properties) {
            // An entry taken from here still has its old number, so each property gets the one
            // belonging to its name. The map runs by name, hence the sort by number afterwards.
            property.id = numbers.Of(name);
            all.properties.push_back(property);
        }
        std::ranges::sort(all.properties, {}, &PropertyDefinition::id);
    }

    // Returns a map from section numbers here to those in the joined content. If a section is 2
    // here and its name has 5 in the file, the map holds 2 → 5, and Renumber changes the profiles
    // to match.
    template <class Join>
    std::map<int, int> JoinSections(const Join& join, const ProfileContent_s& mine, const ProfileContent_s& before) {
        Numbers_c numbers;
        auto sections = sectionsOf(all);
        for (const auto& [name, section] : sections) numbers.Take(name, section->GetId());
        join(sections, sectionsOf(mine), sectionsOf(before));
        all.crossSections.clear();
        for (const auto& [name, section] : sections) {
            auto copy = std::make_shared<pdbUserCrossSection_c>(*section);
            copy->SetId(numbers.Of(name));
            all.crossSections[copy->GetId()] = std::move(copy);
        }
        std::map<int, int> renumbered;
        for (const auto& [name, section] : sectionsOf(mine)) renumbered[section->GetId()] = numbers.Of(name);
        return renumbered;
    }

    static std::shared_ptr<const pdbProfileItem_c> Renumber(const std::shared_ptr<const pdbProfileItem_c>& item,
                                                            const std::map<int, int>& renumbered) {
        std::shared_ptr<pdbProfileItem_c> copy = CloneItem(*item);
        for (pdbCrossSection_c& section : copy->sections)
            if (const auto at = renumbered.find(section.subType); section.type == pdbUserCrossSection && at != renumbered.end())
                section.subType = at->second;
        return copy;
    }
};

}  // namespace

// Brings the user profiles up to date, then joins them with the file as it is now. Without a file
// the content here is written as it stands.
bool SaveProfilesForAllModels(const std::string& path, bool isOwnFile) {
    State_s& state = TheState();
    if (!state.loaded) return false;
    ProfileCatalogs_i::Get()->GetProfileManager()->UpdateUserProfiles();
    Joined_c joined{state.content};
    if (tool_exist_file(path)) {
        if (!ReadProfiles(path, joined.all)) return false;  // what others need would be lost
        joined.Join(state.content, state.before, isOwnFile);
    }
    if (!SaveCatalogFile(path, ProfilesText(joined.all))) return false;
    // The saved content becomes the basis for the next comparison. It is set only after a
    // successful save, so that after a failure the changes still count as unsaved.
    state.before = state.content;
    return true;
}

namespace {

// Those of the names that `own` lacks, with the sections and properties that they may need.
ProfileContent_s joined(const ProfileContent_s& own, const ProfileContent_s& theirs, const std::set<std::string>& names) {
    // Uses Join with the roles changed: `own` stands for the file, `theirs` for the side with
    // changes, and `known` for the earlier state. Whatever is erased from `known` looks new and is
    // taken. If `own` has A, `theirs` has A, B and C, and B is wanted, then `known` keeps A and C,
    // and only B comes over.
    Joined_c all{own};
    ProfileContent_s known = theirs;
    const auto isNew = [&names](const auto& here) {
        return [&](const auto& entry) { return names.contains(entry.first) && !here.contains(entry.first); };
    };
    std::erase_if(known.profiles, isNew(own.profiles));
    std::erase_if(known.definitions, isNew(own.definitions));
    const auto sections = sectionsOf(own);
    const auto properties = propertiesOf(own);
    // Each section and property that `own` lacks is taken, whether or not a wanted profile uses
    // it.
    std::erase_if(known.crossSections, [&](const auto& entry) { return !sections.contains(entry.second->GetName()); });
    std::erase_if(known.properties, [&](const PropertyDefinition& property) { return !properties.contains(property.name); });

    all.Join(theirs, known, false);
    for (auto& [name, item] : all.all.profiles)
        if (!own.profiles.contains(name)) {
            std::shared_ptr<pdbProfileItem_c> copy = CloneItem(*item);
            copy->changed = true;  // so that it travels to those who lack it
            item = std::move(copy);
        }
    return std::move(all.all);
}

}  // namespace

// The && chain reads both files before anything is written, so `own` is not touched if either
// cannot be read.
bool TakeProfiles(const std::string& own, const std::string& ofAllModels, const std::set<std::string>& names) {
    ProfileContent_s here, theirs;
    return ReadProfiles(own, here) && ReadProfiles(ofAllModels, theirs) && SaveCatalogFile(own, ProfilesText(joined(here, theirs, names)));
}

// On return `names` holds only those that were missing and have now become valid. It ends up empty
// if importing is not allowed or the file cannot be read.
void TakeMissingProfiles(const std::string& path, std::set<std::string>& names) {
    State_s& state = TheState();
    ProfileManager_i catalog;
    const bool isFree = catalog.MayImport();
    std::erase_if(names, [&](const std::string& name) { return !isFree || catalog.IsValidProfileName(name); });
    ProfileContent_s theirs;
    if (names.empty() || !ReadProfiles(path, theirs)) return names.clear();
    // Prefixes go into a separate set, because joined matches it against definitions as well as
    // profiles, while `names` must keep just what the caller asked for.
    std::set<std::string> entries = names;
    for (const std::string& name : names)
        if (NameParts_s parts; SplitName(name, parts)) entries.insert(parts.prefix);
    // state.before stays as it was, so the next SaveProfilesForAllModels compares the additions
    // with the state before them.
    state.content = joined(state.content, theirs, entries);
    state.Touch();
    std::erase_if(names, [&](const std::string& name) { return !catalog.IsValidProfileName(name); });
}

}  // namespace catalogs
