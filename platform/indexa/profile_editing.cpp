// Changes of the profile catalog: profiles, property definitions, user-defined cross sections, sketches.

#include <cmath>

#include "indexa/multi_section.h"
#include "indexa/state.h"

namespace catalogs {

namespace {

// AddCrossSection refuses a profile that already has this many: with 9 sections one more goes in,
// with 10 none does.
constexpr size_t mostSections = 10;

ProfileContent_s& content() { return TheState().content; }

// Overwrites whatever profile has this name, so the checks belong to the callers. It returns true
// in every case, which lets it end a chain of && conditions.
bool store(std::unique_ptr<pdbProfileItem_c> item) {
    item->changed = true;
    // The key is copied out first, so that it does not depend on an item that is given away in the
    // next statement.
    const std::string name = item->name;
    content().profiles[name] = std::move(item);
    TheState().Touch();
    return true;
}

// The conditions on the item alone: a name of 1 to 255 bytes, at least one section and room for
// the walls. Whether the name is still free is a separate question, because an update needs a name
// that is taken.
bool isSound(const pdbProfileItem_c& item) {
    return !item.name.empty() && item.name.size() <= 255 && !item.sections.empty() && item.HasRoomForWalls();
}

// The result is not reserved: it stays free only until something is stored under it, so callers
// store at once or treat it as a proposal.
std::string freeName(ProfileManager_i& manager, const std::string& base) {  // base, "base 2", "base 3"…
    std::string name = base;
    for (int i = 2; !manager.IsNameFree(name); ++i) name = base + " " + std::to_string(i);
    return name;
}

// Rows of user-defined cross sections that wait for their update, by name.
std::vector<std::pair<std::string, std::vector<CrossSectionPoint>>>& rows() {
    // Entries are not removed here, since a number handed out is an index plus one and must keep
    // its meaning. An update only empties the points of its entry.
    static std::vector<std::pair<std::string, std::vector<CrossSectionPoint>>> waiting;
    return waiting;
}

// The map is keyed by id, so a name takes a walk through all sections. The result is empty if none
// has the name.
std::shared_ptr<const pdbUserCrossSection_c> crossSection(const std::string& name) {
    for (const auto& [id, section] : content().crossSections)
        if (section->GetName() == name) return section;
    return {};
}

// Puts the section under its own id, whether that id is new or known. The id is read before the
// pointer is moved away.
void replaceCrossSection(std::shared_ptr<pdbUserCrossSection_c> section) {
    const int id = section->GetId();
    content().crossSections[id] = std::move(section);
    TheState().Touch();
}

// Values of a property, in all profiles that have one.
template <class Change>
void changeValues(const std::string& property, Change change) {
    // A profile is replaced by a changed clone rather than edited in place, and those without the
    // property keep their object. Nothing here calls Touch(), so the public methods do it once
    // they are through.
    for (auto& [name, item] : content().profiles) {
        if (std::ranges::none_of(item->sections, [&](const pdbCrossSection_c& s) { return s.Find(property) != nullptr; })) continue;
        auto changed = CloneItem(*item);
        for (pdbCrossSection_c& section : changed->sections) change(section.values);
        item = std::move(changed);
    }
}

// Follows siblings in the loop and goes down to children by recursion, so the depth of calls is
// that of the tree and not the length of a list. A null rule ends both.
void renameInRules(pdbProfileTreeRule_t* rule, const std::string& from, const std::string& to) {
    for (; rule; rule = rule->next.get()) {
        if (rule->attributeName == from) rule->attributeName = to;
        renameInRules(rule->children.get(), from, to);
    }
}

void renameValues(const std::string& from, const std::string& to) {
    changeValues(from, [&](auto& values) {
        for (auto& [property, value] : values)
            if (property == from) property = to;
    });
    // Rules can refer to a property by name too, so they must follow the renaming or they would no
    // longer match. The copy is changed completely before it takes the place of the current tree.
    std::unique_ptr<pdbProfileTreeRule_t> rules = CopyRules(content().rules.get());
    renameInRules(rules.get(), from, to);
    content().rules = std::move(rules);
}

}  // namespace

std::unique_ptr<pdbProfileItem_c> ProfileManager_i::CreateProfileItem() { return std::make_unique<pdbProfileItem_c>(); }
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::CreateMultiCSProfileItem() { return MakeMultiSectionItem(); }

// Hands out a clone, or null for an unknown name. Changes to it reach the catalog only through a
// call such as UpdateProfile.
std::unique_ptr<pdbProfileItem_c> ProfileManager_i::GetProfileByName(const std::string& name) {
    const auto found = content().profiles.find(name);
    return found == content().profiles.end() ? nullptr : CloneItem(*found->second);
}

// Leaves the caller's item as it was when it returns false. Parametric forms are refused here;
// GetMultiCSProfileItem returns them as a clone.
bool ProfileManager_i::GetProfileItem(pdbProfileItem_c& item, const std::string& name) {
    const auto found = content().profiles.find(name);
    if (found == content().profiles.end() || found->second->IsParametricForm()) return false;
    item = *found->second;
    return true;
}

std::unique_ptr<pdbProfileItem_c> ProfileManager_i::GetMultiCSProfileItem(const std::string& name) {
    auto item = GetProfileByName(name);
    return item && item->IsParametricForm() ? std::move(item) : nullptr;
}

bool ProfileManager_i::AddProfile(const pdbProfileItem_c& item) {
    return isSound(item) && IsFreeForProfile(*this, item.name) && store(CloneItem(item));
}

// The profile must exist already; the name is the key, so this cannot rename.
bool ProfileManager_i::UpdateProfile(const pdbProfileItem_c& item) {
    const auto found = content().profiles.find(item.name);
    if (found == content().profiles.end() || !isSound(item)) return false;
    // An item equal to the stored one counts as success without a store, so neither the changed
    // mark nor the state is touched. Parametric forms skip the comparison and are stored each
    // time.
    if (!item.IsParametricForm() && *found->second == item) return true;
    return store(CloneItem(item));
}

bool ProfileManager_i::DeleteProfile(const std::string& name) {
    // The second erase runs only if the first found nothing: where a profile and a definition
    // share the name, one call removes the profile and leaves the definition.
    if (!content().profiles.erase(name) && !content().definitions.erase(name)) return false;
    TheState().Touch();
    return true;
}

bool ProfileManager_i::AddProfileItem(const std::string& base, int type, int subType, std::string& created) {
    pdbProfileItem_c item;
    // The type is set before any values, and a pair of type and subtype that the item does not
    // accept ends the call. A type without a family is no error: it just gets no starting values.
    if (base.empty() || !item.SetType(type, subType)) return false;
    if (const Family_s* family = FindFamily(type, subType))
        for (const FamilyProperty_s& property : family->properties) item.SetNumber(property.name, 1, ValueOfNewProfile(property));
    item.name = freeName(*this, base);
    if (!AddProfile(item)) return false;
    // Written only after the profile is stored, so a failed call leaves the caller's string alone.
    created = item.name;
    return true;
}

// Only proposes a name and stores nothing. Source "A" and base "copy" give "A copy", or "A copy 2"
// if that is taken.
bool ProfileManager_i::MakeCopyName(const std::string& source, const std::string& base, std::string& created) {
    if (source.empty()) return false;
    created = freeName(*this, source + " " + base);
    return true;
}

// The clone gets its new name before AddProfile, which then checks that name as for any new
// profile.
bool ProfileManager_i::CopyProfileItem(const std::string& source, const std::string& name) {
    const auto item = GetProfileByName(source);
    if (!item) return false;
    item->name = name;
    return AddProfile(*item);
}

bool ProfileManager_i::AddProfileItemFrom(const std::string& source, const std::string& base, std::string& created) {
    // The name is set even if the copy then fails, so callers must go by the return value.
    created = freeName(*this, base);
    return CopyProfileItem(source, created);
}

// Sections are counted from 1, and the new one goes behind number "after". All changes are made on
// a clone, so a refusal leaves the catalog as it was.
bool ProfileManager_i::AddCrossSection(const std::string& name, int after) {
    const auto item = GetProfileByName(name);
    if (!item || item->IsParametricForm() || item->sections.size() >= mostSections || after < 1 || after > item->GetCrossSectionCount())
        return false;
    // Only a section of the user-defined type can be doubled this way; the new one starts as a
    // copy of it.
    if (item->sections[size_t(after) - 1].type != pdbUserCrossSection) return false;
    pdbCrossSection_c made = item->sections[size_t(after) - 1];
    // The new section lies halfway to its successor, or at the end, 1.0, if there is none. With
    // coordinates 0.0 and 1.0, after = 1 gives 0.5 and after = 2 gives 1.0.
    made.coordinate = size_t(after) < item->sections.size() ? (made.coordinate + item->sections[size_t(after)].coordinate) / 2 : 1.0;
    item->sections.insert(item->sections.begin() + after, made);
    return UpdateProfile(*item);
}

bool ProfileManager_i::DeleteCrossSection(const std::string& name, int number) {
    const auto item = GetProfileByName(name);
    // The last remaining section cannot be deleted, since a profile without sections is not sound.
    if (!item || item->IsParametricForm() || item->sections.size() < 2 || number < 1 || number > item->GetCrossSectionCount()) return false;
    item->sections.erase(item->sections.begin() + number - 1);
    return UpdateProfile(*item);
}

// All or nothing: if the third of three entries fails, the first two are gone again as well. An
// empty list succeeds.
bool ProfileManager_i::InsertProfiles(std::span<const ProfileEntry_s> entries) {
    const ProfileContent_s before = content();
    for (const ProfileEntry_s& entry : entries) {
        pdbProfileItem_c item;
        item.name = entry.name;
        bool sound = item.SetType(entry.type, entry.subType);
        // After the first refused value, && skips the remaining ones and the entry fails as a
        // whole.
        for (const auto& [property, value] : entry.values) sound = sound && item.SetProperty(property, 1, value);
        if (!sound || !AddProfile(item)) {
            content() = before;
            // The content is as before the call, but earlier entries may have been in the catalog
            // meanwhile, so the revision moves on instead of going back.
            ++TheState().revision;
            return false;
        }
    }
    return true;
}

// Unlike InsertProfiles, this keeps the good items and returns the names of the others. A known
// name is replaced, a new one must be free. If two items share a name, the later one wins.
std::vector<std::string> ProfileManager_i::PutProfiles(std::span<const std::unique_ptr<pdbProfileItem_c>> items) {
    std::vector<std::string> refused;
    std::vector<const pdbProfileItem_c*> taken;  // names are checked before the first change: each one drops what is known of all names
    for (const auto& item : items) {
        if (isSound(*item) && (content().profiles.contains(item->name) || IsFreeForProfile(*this, item->name)))
            taken.push_back(item.get());
        else
            refused.push_back(item->name);
    }
    for (const pdbProfileItem_c* item : taken) {
        // Does by hand what store() does, so that Touch() runs once for the whole batch and not
        // once per profile.
        auto copy = CloneItem(*item);
        copy->changed = true;
        content().profiles[item->name] = std::move(copy);
    }
    if (!taken.empty()) TheState().Touch();
    return refused;
}

// Property definitions

std::vector<PropertyDefinition> ProfileManager_i::GetPropertyDefinitions() { return content().properties; }

bool ProfileManager_i::FindPropertyDefinition(const std::string& name, PropertyDefinition& definition) {
    const auto found = std::ranges::find(content().properties, name, &PropertyDefinition::name);
    if (found != content().properties.end()) definition = *found;
    return found != content().properties.end();
}

bool ProfileManager_i::AddPropertyDefinition(PropertyDefinition& definition) {
    auto& all = content().properties;
    // A name must be unique among the definitions here and must not be one that FindPropertyInfo
    // knows.
    if (definition.name.empty() || FindPropertyInfo(definition.name) ||
        std::ranges::find(all, definition.name, &PropertyDefinition::name) != all.end())
        return false;
    definition.id = 1;
    // One more than the highest id in use: 3 and 7 give 8, an empty list gives 1. The caller gets
    // the id back in its own definition.
    for (const PropertyDefinition& d : all) definition.id = std::max(definition.id, d.id + 1);
    all.push_back(definition);
    TheState().Touch();
    return true;
}

// The id tells which definition is meant, so the name may change. Another definition with the new
// name blocks the call, while keeping the present name is fine.
bool ProfileManager_i::OverwritePropertyDefinition(const PropertyDefinition& definition) {
    auto& all = content().properties;
    const auto found = std::ranges::find(all, definition.id, &PropertyDefinition::id);
    const bool taken =
        std::ranges::any_of(all, [&](const PropertyDefinition& d) { return d.id != definition.id && d.name == definition.name; });
    if (found == all.end() || definition.name.empty() || FindPropertyInfo(definition.name) || taken) return false;
    // Must come before the assignment below, which overwrites the old name. The iterator stays
    // valid because the renaming changes profiles and rules, not the list of definitions.
    if (found->name != definition.name) renameValues(found->name, definition.name);
    *found = definition;
    TheState().Touch();
    return true;
}

bool ProfileManager_i::DeletePropertyDefinition(int id) {
    auto& all = content().properties;
    const auto found = std::ranges::find(all, id, &PropertyDefinition::id);
    if (found == all.end()) return false;
    // A copy, because the erase destroys the definition while its name is still needed to remove
    // the values from the profiles.
    const std::string name = found->name;
    all.erase(found);
    changeValues(name, [&](auto& values) { std::erase_if(values, [&](const auto& value) { return value.first == name; }); });
    TheState().Touch();
    return true;
}

// User-defined cross sections

std::vector<std::shared_ptr<pdbUserCrossSection_c>> ProfileManager_i::GetUserCrossSections(std::span<const int> ids) {
    std::vector<std::shared_ptr<pdbUserCrossSection_c>> found;
    // No ids means all sections, and unknown ids are passed over. Callers get copies, so their
    // edits do not reach the catalog.
    for (const auto& [id, section] : content().crossSections)
        if (ids.empty() || std::ranges::find(ids, id) != ids.end()) found.push_back(std::make_shared<pdbUserCrossSection_c>(*section));
    return found;
}

bool ProfileManager_i::FindUserCrossSectionId(const std::string& name, int& id) {
    const auto section = crossSection(name);
    if (section) id = section->GetId();
    return section != nullptr;
}

// Returns the new id, or 0 on refusal. A section needs at least three points and a name that no
// other section has.
int ProfileManager_i::AddUserCrossSection(const std::string& name, const pdbUserCrossSection_c& given) {
    if (name.empty() || name.size() > 255 || given.Points().size() < 3 || crossSection(name)) return 0;
    auto section = std::make_shared<pdbUserCrossSection_c>();
    section->SetName(name);
    // The map is sorted by id, so its last key is the highest: 2 and 5 give 6. Starting at 1 keeps
    // 0 free as the sign of failure.
    section->SetId(content().crossSections.empty() ? 1 : content().crossSections.rbegin()->first + 1);
    for (CrossSectionPoint point : given.Points()) {
        // Points may come from a section with another name; each must name the section it now
        // belongs to, since UpdatePoint looks it up by that field.
        point.profile = name;
        section->AddPoint(point);
    }
    const int id = section->GetId();
    replaceCrossSection(std::move(section));
    return id;
}

std::vector<std::pair<int, std::string>> ProfileManager_i::ListUserCrossSections(const std::string& filter) {
    std::vector<std::pair<int, std::string>> found;
    // An empty filter lists everything, as "*" does.
    for (const auto& [id, section] : content().crossSections)
        if (tools::MatchesPattern(section->GetName(), filter.empty() ? "*" : filter)) found.emplace_back(id, section->GetName());
    return found;
}

std::vector<int> ProfileManager_i::GetPointNumbers(const std::string& name) {
    std::vector<int> numbers;
    if (const auto section = crossSection(name))
        for (const CrossSectionPoint& point : section->Points()) numbers.push_back(point.number);
    return numbers;
}

bool ProfileManager_i::GetPoint(const std::string& name, int number, CrossSectionPoint& point) {
    const auto section = crossSection(name);
    if (!section) return false;
    const auto found = std::ranges::find(section->Points(), number, &CrossSectionPoint::number);
    if (found != section->Points().end()) point = *found;
    return found != section->Points().end();
}

bool ProfileManager_i::UpdatePoint(const CrossSectionPoint& point) {
    const auto section = crossSection(point.profile);
    CrossSectionPoint known;
    // GetPoint serves only as a test that the number exists; a point cannot be added this way.
    if (!section || !GetPoint(point.profile, point.number, known)) return false;
    auto changed = std::make_shared<pdbUserCrossSection_c>();
    changed->SetName(section->GetName());
    changed->SetId(section->GetId());
    // The stored section is const, so a new one is built in the same order with one point
    // exchanged. It keeps its id, because profiles refer to the section by that.
    for (const CrossSectionPoint& p : section->Points()) changed->AddPoint(p.number == point.number ? point : p);
    replaceCrossSection(std::move(changed));
    return true;
}

// The text is the name of the section; the second argument has no effect.
bool ProfileManager_i::GetUserCrossSectionDescription(int id, int, std::string& text) {
    const auto found = content().crossSections.find(id);
    if (found != content().crossSections.end()) text = found->second->GetName();
    return found != content().crossSections.end();
}

// Point by point. A profile's number is its place in the list of those begun since the catalog was opened.

int ProfileManager_i::GetLastUserProfileNumber() { return int(rows().size()); }
bool ProfileManager_i::UserProfileExists(const std::string& name) { return crossSection(name) != nullptr; }

bool ProfileManager_i::AddUserProfilePoint(const CrossSectionPoint& point) {
    if (point.profile.empty() || point.profile.size() > 20 || point.number < 1 || !std::isfinite(point.x) || !std::isfinite(point.y))
        return false;
    // Only the last entry can grow, and only until it is updated. Points for A, B and A again make
    // three entries, numbered 1 to 3, and a point for A after its update begins another.
    const bool isBegun = !rows().empty() && rows().back().first == point.profile && !rows().back().second.empty();
    if (!isBegun) rows().emplace_back(point.profile, std::vector<CrossSectionPoint>());
    rows().back().second.push_back(point);
    return true;
}

bool ProfileManager_i::UpdateUserProfile(int number) {
    if (number < 1 || number > int(rows().size())) return false;
    auto& [name, points] = rows()[size_t(number) - 1];
    if (points.empty()) return true;  // complete since an earlier update
    auto section = std::make_shared<pdbUserCrossSection_c>();
    section->SetName(name);
    // Points may arrive in any order; their numbers decide the order of the contour.
    std::ranges::sort(points, {}, &CrossSectionPoint::number);
    for (const CrossSectionPoint& point : points) section->AddPoint(point);
    points.clear();
    int id = 0;
    if (FindUserCrossSectionId(name, id)) {
        // A section with this name is replaced under its old id, so profiles that use it get the
        // new contour without a change of their own.
        section->SetId(id);
        replaceCrossSection(section);
    } else {
        id = AddUserCrossSection(name, *section);
    }
    if (!id) return false;
    pdbProfileItem_c item;
    item.name = name;
    item.SetType(pdbUserCrossSection, id);
    // The profile may already be equal to this item; UpdateProfile then reports success, and the
    // new contour is in the catalog through the section.
    if (content().profiles.contains(name)) return UpdateProfile(item);
    return isSound(item) && !GetDefinitionKind(name) && store(CloneItem(item));  // the section has the name; that is no reason to refuse it
}

bool ProfileManager_i::UpdateUserProfiles() {
    bool all = true;
    // &= evaluates the call whatever the result so far, so one failure does not keep the later
    // profiles from their update.
    for (int i = 1; i <= int(rows().size()); ++i) all &= UpdateUserProfile(i);
    return all;
}

// Sketches as cross sections: definitions without contours of their own

bool ProfileManager_i::FindSketch(const std::string& name, int& sketch, int& version) {
    // Without a source of sketches nothing is found, and the caller's numbers stay untouched.
    SketchSource_i* source = TheState().sketches;
    return source && source->FindSketch(name, sketch, version);
}

// Differs from the replacement only in that the name must be free.
bool ProfileManager_i::AddSketchAsCrossSection(int sketch, const std::string& name) {
    return IsNameFree(name) && ReplaceCrossSectionWithSketch(sketch, name);
}

// Builds the definition completely before it enters the map, where it takes the place of one with
// the same name. A failed call therefore changes nothing.
bool ProfileManager_i::ReplaceCrossSectionWithSketch(int sketch, const std::string& name) {
    SketchSource_i* source = TheState().sketches;
    std::vector<pdbProfileParameter_t> parameters;
    if (sketch < 1 || name.empty() || !source || !source->GetParameters(name, parameters)) return false;
    auto definition = std::make_shared<Definition_s>();
    definition->name = definition->item.prefix = name;
    // The sketch number doubles as the subtype, by which GetParametricCrossSectionName finds the
    // definition.
    definition->id = sketch;
    definition->sketched = true;
    std::string form;
    for (const pdbProfileParameter_t& p : parameters) {
        if (p.kind == pdbText) continue;
        // Each parameter that is not a text adds a place to the name form, so h and b give
        // "[h]*[b]". The symbols are added in the same order.
        form += (form.empty() ? "[" : "*[") + p.name + "]";
        definition->item.symbols.push_back({p.name, p.label, p.kind, p.value});
    }
    definition->nameTemplate = ReadNameTemplate(form);
    definition->item.nameTemplate = form;
    content().definitions[name] = std::move(definition);
    TheState().Touch();
    return true;
}

// A definition and a user-defined section can share the name, and then both go. Without
// withProfiles, the profiles that use them stay in the catalog.
bool ProfileManager_i::RemoveCrossSection(const std::string& name, bool withProfiles) {
    const auto found = content().definitions.find(name);
    const int id = found == content().definitions.end() ? 0 : found->second->id;
    int userId = 0;
    const bool user = FindUserCrossSectionId(name, userId);
    if (!id && !user) return false;
    if (withProfiles)
        std::erase_if(content().profiles, [&](const auto& entry) {
            // One matching section is enough to remove the whole profile. Type and subtype are
            // compared together, because a definition and a user-defined section can have the same
            // number.
            return std::ranges::any_of(entry.second->sections, [&](const pdbCrossSection_c& s) {
                return (id && s.type == pdbDefinedProfile && s.subType == id) ||
                       (user && s.type == pdbUserCrossSection && s.subType == userId);
            });
        });
    if (id) content().definitions.erase(name);
    if (user) content().crossSections.erase(userId);
    TheState().Touch();
    return true;
}

bool ProfileManager_i::GetParametricCrossSectionName(int subType, std::string& name) {
    // Definitions are keyed by name, so the number takes a search. The first match in the order of
    // the map is returned.
    for (const auto& [known, definition] : content().definitions)
        if (definition->id == subType) {
            name = known;
            return true;
        }
    return false;
}

bool ProfileManager_i::FindParametricCrossSection(const std::string& name, int& id) {
    const auto found = content().definitions.find(name);
    if (found != content().definitions.end()) id = found->second->id;
    return found != content().definitions.end();
}

}  // namespace catalogs
