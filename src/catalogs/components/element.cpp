/*
 * Builds the elements of the component catalog, compares them and combines lists of them. An
 * element is made from number, name and groups, and its icon and thumbnail are then derived from
 * these. Number, name and attribute file together are its identity, by which lists are merged and
 * filtered without duplicates; groups, keywords and pictures are content that may differ between
 * elements of the same identity. Built-in groups are held as label texts in the user's language,
 * so they are compared with labels and not with keys.
 */
#include "catalogs/components/element.h"

#include <algorithm>
#include <unordered_set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "components/master/component_numbers.h"
#include "fundora/text_order.h"

namespace {

bool contains(const std::vector<std::string>& list, const std::string& text) { return std::ranges::find(list, text) != list.end(); }

// Removes one occurrence only; a second one of the same text would stay.
bool removeFirst(std::vector<std::string>& list, const std::string& text) {
    const auto found = std::ranges::find(list, text);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

// Works on copies, so the callers' order stays. Repeated texts count: a, a, b is not the same as
// a, b, b.
bool sameSet(std::vector<std::string> a, std::vector<std::string> b) {
    if (a.size() != b.size()) return false;
    std::ranges::sort(a);
    std::ranges::sort(b);
    return a == b;
}

// Has to use no field that SameIdentity leaves out, or equal elements would get different hashes
// and Merge would list them twice.
size_t identityHash(const dccElement_s& element) {
    const std::hash<std::string> hash;
    return hash(element.name) + 31 * hash(element.attributeFile) + 977 * size_t(element.number);
}

dccElement_s make(int number, const std::string& name, std::vector<const char*> groups) {
    dccElement_s element;
    element.number = number;
    element.name = name;
    // The order of the groups is kept, and IsPlainBasic relies on positions. FillDerived comes
    // last, as it needs number and name.
    for (const char* group : groups) element.AddGroup(dccLabel(group));
    element.FillDerived();
    return element;
}

const char* iconOf(int number) {
    switch (number) {
        case dccPlugin: return "element_catalog_macro";
        case dccComponentPlugin: return "element_catalog_connection";
        case dccCustomConnection: return "element_catalog_connection_user";
        case dccCustomDetail: return "element_catalog_detail_user";
        case dccCustomPart: return "element_catalog_macro_user";
        case dccSketch: return "element_catalog_cross_section_sketch";
        case dccProfile: return "mdl_multiple_cross_section";
    }
    // Numbers of the program are translated before they are compared with the ranges: macros from
    // FirstMacro on, connections below FirstDetail, details between.
    const int kind = number >= -1 ? models().GetComponentNumber(number) : number;
    return kind >= FirstMacro ? "element_catalog_macro" : kind < FirstDetail ? "element_catalog_connection" : "element_catalog_detail";
}

}  // namespace

std::string dccLabel(const char* key) { return diaGetLabelText(key); }

int dccShownNumber(int number) {
    if (number < 0) return number;
    const int shown = models().GetComponentNumber(number);
    // A macro whose component number is FirstMacro + 5 is shown as 5. Kinds, being negative, have
    // returned unchanged above.
    return shown >= FirstMacro ? shown - FirstMacro : shown;
}

bool dccIsReservedGroup(const std::string& name) {
    // Compared as labels, so a name is reserved in the language in use. Favorites is not among
    // them, as it is a collection that can be changed.
    return std::ranges::any_of(std::initializer_list<const char*>{"albl_Search_result", "albl_All_", "albl_Custom", "albl_Plugins",
                                                                  "albl_Sketched_profiles", "albl_Basics_Search_result"},
                               [&](const char* key) { return name == diaGetLabelText(key); });
}

// --- One element

bool dccElement_s::HasGroup(const std::string& text) const { return contains(groups, text); }
void dccElement_s::RemoveGroup(const std::string& text) { removeFirst(groups, text); }
bool dccElement_s::HasKeyword(const std::string& text) const { return contains(keywords, text); }
bool dccElement_s::AddKeyword(const std::string& text) {
    if (HasKeyword(text)) return false;
    keywords.push_back(text);
    return true;
}
bool dccElement_s::RemoveKeyword(const std::string& text) { return removeFirst(keywords, text); }

std::vector<std::string> dccElement_s::SortedKeywords() const {
    // Sorts a copy; the element keeps its keywords in the order they were added.
    std::vector<std::string> sorted = keywords;
    std::ranges::stable_sort(sorted, tools::NaturalOrder_s());
    return sorted;
}

std::string dccElement_s::KeywordsText() const { return dcc::JoinNames(SortedKeywords()); }

bool dccElement_s::IsCustomComponent() const { return number < 0 && !IsPlugin() && !IsSketched(); }

// The line feeds keep the parts apart: without them number 1 with name 2x and number 12 with name
// x would give the same text.
std::string dccElement_s::Identity() const { return std::to_string(number) + '\n' + name + '\n' + attributeFile; }

bool dccElement_s::SameIdentity(const dccElement_s& other) const {
    return number == other.number && name == other.name && attributeFile == other.attributeFile;
}

bool dccElement_s::Fits(const dccElement_s& known) const {
    // Not symmetric: it is known that decides. If known is a custom detail, -100, an element of
    // the same name that is now a custom connection, -1000, still fits; a number from 0 on must be
    // equal.
    return name == known.name && attributeFile == known.attributeFile && (known.number < 0 ? number < 0 : number == known.number);
}

bool dccElement_s::SameContent(const dccElement_s& other) const {
    return SameIdentity(other) && iconName == other.iconName && thumbnail == other.thumbnail && sameSet(groups, other.groups) &&
           sameSet(keywords, other.keywords);
}

void dccElement_s::FillDerived() {
    iconName = iconOf(number);
    // A thumbnail that is already set stays, while the icon always follows the number.
    if (thumbnail.empty()) thumbnail = DefaultThumbnail();
}

std::string dccElement_s::DefaultThumbnail() const {
    if (IsPlugin()) return "et_element_" + name;
    // Number 12 gives et_element_12. Everything negative but plug-ins shares one picture, as its
    // number tells only the kind.
    return number < 0 ? "et_element_user_default" : "et_element_" + std::to_string(number);
}

bool dccElement_s::IsPlainBasic() const {
    // The size is tested before groups[1] is read. The basics group has to be the second one; the
    // first is not looked at.
    return keywords.empty() && groups.size() == 2 && groups[1] == dccLabel("albl_Basics_Search_result") && !HasCustomThumbnail() &&
           !attributeFile.empty();
}

// --- Making them

dccElement_s dcc::MakeComponent(int number, const std::string& name) { return make(number, name, {"albl_All_"}); }
dccElement_s dcc::MakeCustomComponent(const std::string& name, bool isDetail) {
    return make(isDetail ? dccCustomDetail : dccCustomConnection, name, {"albl_All_", "albl_Custom"});
}
dccElement_s dcc::MakeCustomPart(const std::string& name) { return make(dccCustomPart, name, {"albl_All_", "albl_Custom"}); }
dccElement_s dcc::MakeSketch(const std::string& name) { return make(dccSketch, name, {"albl_All_", "albl_Sketched_profiles"}); }
dccElement_s dcc::MakeProfile(const std::string& name) { return make(dccProfile, name, {"albl_All_", "albl_Sketched_profiles"}); }
dccElement_s dcc::MakeBareProfile(const std::string& name) { return make(dccProfile, name, {}); }

dccElement_s dcc::MakePlugin(const std::string& name, const std::string& shownName, bool isComponent) {
    dccElement_s plugin =
        make(isComponent ? dccComponentPlugin : dccPlugin, name, {"albl_All_", "albl_Plugins"});  // its picture goes by name
    plugin.name = shownName;
    return plugin;
}

// --- Lists

dccElementIndex_c::dccElementIndex_c(const dccElements_t& elements) {
    // Keys and pointers refer to the list itself, so adding, erasing or renaming elements there
    // would leave them dangling.
    for (const dccElement_s& element : elements) byName[element.name].push_back(&element);
}

const dccElement_s* dccElementIndex_c::Find(const dccElement_s& known) const {
    const auto named = byName.find(known.name);
    if (named == byName.end()) return nullptr;
    const auto found = std::ranges::find_if(named->second, [&](const dccElement_s* element) { return element->Fits(known); });
    return found == named->second.end() ? nullptr : *found;
}

int dcc::FindByName(const dccElements_t& list, const std::string& name) {
    int found = -1;
    for (int i = 0; i < std::ssize(list); ++i) {
        if (list[size_t(i)].name != name) continue;
        // The component itself ends the search. With saved settings of Door at 0 and Door itself
        // at 3 the result is 3; without the latter it is 0.
        if (list[size_t(i)].attributeFile.empty()) return i;
        if (found < 0) found = i;
    }
    return found;
}

bool dcc::ContainsSame(const dccElements_t& list, const dccElement_s& element) {
    return std::ranges::any_of(list, [&](const dccElement_s& other) { return other.SameIdentity(element); });
}

void dcc::Merge(dccElements_t& target, dccElements_t source, bool keepExisting) {
    target.reserve(target.size() + source.size());
    const auto hash = [&](size_t i) { return identityHash(target[i]); };
    const auto isSame = [&](size_t a, size_t b) { return target[a].SameIdentity(target[b]); };
    // Holds positions in target, and hash and comparison look up the elements there. An element
    // must therefore stand in target before its position is inserted.
    std::unordered_set<size_t, decltype(hash), decltype(isSame)> places(target.capacity(), hash, isSame);  // no copies of texts
    for (size_t i = 0; i < target.size(); ++i) places.insert(i);
    for (dccElement_s& element : source) {
        target.push_back(std::move(element));
        const auto [place, isNew] = places.insert(target.size() - 1);
        // A new element with a number stays where it was appended. All others are taken off again
        // at the end of the loop.
        if (isNew && target.back().number) continue;
        // An element of number 0 is not added. Its position has to leave the set before pop_back,
        // or the set would refer to a place that no longer exists. A known element is replaced
        // unless the existing one is to be kept, so of duplicates within source the last wins.
        if (isNew)
            places.erase(place);
        else if (!keepExisting)
            target[*place] = std::move(target.back());
        target.pop_back();
    }
}

bool dcc::MergeOne(dccElements_t& target, const dccElement_s& element, bool keepExisting) {
    const auto found = std::ranges::find_if(target, [&](const dccElement_s& other) { return other.SameIdentity(element); });
    if (found == target.end()) {
        if (!element.number) return false;
        target.push_back(element);
        return true;
    }
    // True also when the existing element is kept unchanged: the result tells that it is in the
    // list.
    if (!keepExisting) *found = element;
    return true;
}

void dcc::RemoveSameContent(const dccElements_t& reference, dccElements_t& list) {
    std::unordered_map<int, const dccElement_s*> firsts;
    // try_emplace keeps the first element of each number and ignores later ones.
    for (const dccElement_s& element : reference) firsts.try_emplace(element.number, &element);
    std::erase_if(list, [&](const dccElement_s& element) {
        const auto first = firsts.find(element.number);
        return first != firsts.end() && first->second->SameContent(element);
    });
}

bool dcc::FilterByGroup(const std::string& group, const dccElements_t& list, dccElements_t& out) {
    std::unordered_set<std::string> listed;
    // Starts with what out already holds, so that repeated calls for several groups list an
    // element once.
    for (const dccElement_s& element : out) listed.insert(element.Identity());
    bool found = false;
    for (const dccElement_s& element : list) {
        if (!element.HasGroup(group)) continue;
        // Set before the test for duplicates: true means that the group has members, even if none
        // had to be added.
        found = true;
        if (listed.insert(element.Identity()).second) out.push_back(element);
    }
    return found;
}

bool dcc::MergeNames(std::vector<std::string>& target, const std::vector<std::string>& source) {
    const size_t before = target.size();
    for (const std::string& name : source)
        if (!contains(target, name)) target.push_back(name);
    // True only if something was added; duplicates within source are left out too.
    return target.size() > before;
}

bool dcc::RemoveNames(const std::vector<std::string>& names, std::vector<std::string>& list) {
    bool isRemoved = false;
    // |= calls removeFirst for each name, even after one has been removed.
    for (const std::string& name : names) isRemoved |= removeFirst(list, name);
    return isRemoved;
}

std::string dcc::QuoteName(const std::string& name) { return name.find(' ') == name.npos ? name : '"' + name + '"'; }

std::string dcc::JoinNames(const std::vector<std::string>& names) {
    std::string text;
    // The names door and steel door give door "steel door", which SplitNames takes apart again.
    for (const std::string& name : names) text += (text.empty() ? "" : " ") + QuoteName(name);
    return text;
}

std::vector<std::string> dcc::SplitNames(const std::string& text) { return StdStringSplitQuoted(text, ' '); }
