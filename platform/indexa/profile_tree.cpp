// Rules that sort the profiles into a tree of folders.

#include <algorithm>
#include <sstream>

#include "indexa/callbacks.h"
#include "indexa/files.h"
#include "indexa/state.h"

namespace {

// Siblings may be thousands: each is taken out of the chain before it dies.
template <class Node>
void dropChain(std::unique_ptr<Node>& next) {
    while (next) next = std::move(next->next);
}

}  // namespace

// Left to unique_ptr, each sibling would be destroyed from inside the destructor of the one before
// it, one nested call per sibling, and a long list could exhaust the stack.
pdbProfileTreeItem_t::~pdbProfileTreeItem_t() { dropChain(next); }
// Only the sibling chain is unrolled here. Children are still destroyed recursively, so stack use
// grows with the depth of the tree, not with its width.
pdbProfileTreeRule_t::~pdbProfileTreeRule_t() { dropChain(next); }

namespace catalogs {

namespace {

// GetProfileTree names its extra folder with this and SetTree recognises the folder by it, so both
// must use the same text.
constexpr char others[] = "albl_Other_profiles";  // the folder of what no rule selects

// Returns the owning pointer rather than the rule, so that the caller can replace the rule in
// place. The search is depth first: a rule, then its children, then its next sibling. With
// duplicate names the first one met wins.
std::unique_ptr<pdbProfileTreeRule_t>* linkToRule(std::unique_ptr<pdbProfileTreeRule_t>& first, const std::string& name) {  // null: none
    for (auto* link = &first; *link; link = &(*link)->next) {
        if ((*link)->name == name) return link;
        if (auto* const below = linkToRule((*link)->children, name)) return below;
    }
    return nullptr;
}

struct Entry_s {  // what a rule may select
    std::string name;
    int type;
    const pdbProfileItem_c* item;
};

// With callbacks set, they alone decide how the filter is split. Otherwise commas, semicolons and
// white space separate, so "A*,B*; C*" gives three parts. A blank filter gives none, which both
// users of the result take as no restriction.
std::vector<std::string> partsOf(const std::string& filter) {
    std::vector<std::string> parts;
    if (ProfileCatalogsCB_i* callbacks = TheState().callbacks) {
        callbacks->SplitFilterValues(filter, parts);
        return parts;
    }
    std::string separated = filter;
    std::ranges::replace_if(
        separated, [](char c) { return c == ',' || c == ';'; }, ' ');
    std::istringstream stream(separated);
    for (std::string part; stream >> part;) parts.push_back(part);
    return parts;
}

// Condition 0 or an empty attribute name accepts everything, 1 asks for equality, and any other
// value asks for a difference. A missing item or attribute counts as empty text, so it fits
// condition 1 with an empty value, and condition 2 with a non-empty one.
bool attributeFits(const pdbProfileTreeRule_t& rule, const Entry_s& entry) {
    if (!rule.attributeCondition || rule.attributeName.empty()) return true;
    const Value_t* value = entry.item ? entry.item->sections[0].Find(rule.attributeName) : nullptr;
    // Only a matching label decides here. Any other rule value falls through to the comparison
    // with the flag's numeric text, so a rule may also be written with the number.
    if (const bool* const flag = value ? std::get_if<bool>(value) : nullptr)  // the catalog shows Yes and No
        if (rule.attributeValue == LabelText(*flag ? "albl_Yes" : "albl_No")) return rule.attributeCondition == 1;
    const std::string text = !value ? ""
                                    : std::visit(
                                          [](const auto& v) -> std::string {
                                              if constexpr (std::is_same_v<std::decay_t<decltype(v)>, std::string>)
                                                  return v;
                                              else
                                                  return expression::Text(double(v));
                                          },
                                          *value);
    return (text == rule.attributeValue) == (rule.attributeCondition == 1);
}

// Type, name and attribute must all fit, while the types and the filter parts are alternatives
// among themselves. Type -1 stands for every type; a rule with no types selects nothing, whatever
// its filter.
bool selects(const pdbProfileTreeRule_t& rule, const Entry_s& entry) {
    const bool type = std::ranges::any_of(rule.profileTypes, [&](int t) { return t == -1 || t == entry.type; });
    const bool name = rule.filterParts.empty() || std::ranges::any_of(rule.filterParts, [&](const std::string& part) {
                          return tools::MatchesPattern(entry.name, part);
                      });
    return type && name && attributeFits(rule, entry);
}

class Sorter_c {  // appends items at the end of each rule's list without walking it
public:
    // Siblings are all tried, so one entry may land in several folders. A rule keeps the entry
    // itself only if none of its children takes it: under a parent for -1 with a child for 3, type
    // 3 goes to the child and type 4 stays with the parent. False means that no rule at this level
    // selected it.
    bool Put(pdbProfileTreeRule_t* rule, const Entry_s& entry) {  // under the deepest rules that select it
        bool taken = false;
        for (; rule; rule = rule->next.get()) {
            if (!selects(*rule, entry)) continue;
            if (!Put(rule->children.get(), entry)) Append(*rule, entry);
            taken = true;
        }
        return taken;
    }
    void Append(pdbProfileTreeRule_t& rule, const Entry_s& entry) {
        // The map holds the slot for the next item of each rule, at first the head of its list.
        // That list must start empty, or its head would be overwritten. The reference matters:
        // moving end on below updates the map.
        auto*& end = ends.try_emplace(&rule, &rule.items).first->second;
        *end = std::make_unique<pdbProfileTreeItem_t>();
        (*end)->name = entry.name;
        (*end)->bitmap = ProfileTypeBitmap(entry.type > 50 && entry.type < 53 ? 5 : entry.type);
        end = &(*end)->next;
    }

private:
    std::unordered_map<const pdbProfileTreeRule_t*, std::unique_ptr<pdbProfileTreeItem_t>*> ends;
};

// Children go first, so a folder left with only empty subfolders disappears too. After a removal
// link stays put, because it already holds the next sibling.
void dropEmpty(std::unique_ptr<pdbProfileTreeRule_t>& first) {
    for (auto* link = &first; *link;) {
        dropEmpty((*link)->children);
        if ((*link)->items || (*link)->children)
            link = &(*link)->next;
        else
            *link = std::move((*link)->next);
    }
}

// Numbers the rules parent first, and level receives the parent's id, not a depth. For A with
// child B, followed by C, the ids are 1, 2, 3 and the levels -6, 1, -6. lastId is shared through
// the recursion to keep ids unique.
void prepare(pdbProfileTreeRule_t* rule, int parent, int& lastId) {
    for (; rule; rule = rule->next.get()) {
        rule->id = ++lastId;
        rule->level = parent;
        rule->filterParts = partsOf(rule->nameFilter);
        prepare(rule->children.get(), rule->id, lastId);
    }
}

// Spans from the first quote to the last, so quotes inside the value survive. With fewer than two
// quotes the result is empty, which number() turns into 0.
std::string betweenQuotes(const std::string& line) {
    const size_t first = line.find('"'), last = line.rfind('"');
    return first == std::string::npos || first == last ? "" : line.substr(first + 1, last - first - 1);
}

int number(const std::string& line) { return std::atoi(betweenQuotes(line).c_str()); }

// One item behind its line "RULE_ITEM", up to its closing brace.
std::unique_ptr<pdbProfileTreeRule_t> readItem(std::istream& stream, int depth) {
    auto rule = std::make_unique<pdbProfileTreeRule_t>();
    auto* end = &rule->children;
    bool open = false;
    // The first word of a line is its key, and lines with unknown keys are skipped.
    for (std::string line; std::getline(stream, line);) {
        std::istringstream words(line);
        std::string key;
        words >> key;
        if (key == "{") {
            open = true;
        } else if (key.starts_with("}")) {
            return open ? std::move(rule) : nullptr;
        } else if (key == "RULE_ITEM") {
            // The limit bounds the recursion that the input can cause. One failed child fails the
            // whole item, up to the outermost.
            if (depth > 50 || !(*end = readItem(stream, depth + 1))) return nullptr;
            end = &(*end)->next;
        } else if (key == "PROFILE_TYPE") {
            std::istringstream types(betweenQuotes(line));
            // Reading stops at the first word that is not an integer. Repeated lines add types,
            // whereas for the other keys the last line wins.
            for (int type; types >> type;) rule->profileTypes.push_back(type);
        } else if (key == "NAME_FILTER") {
            rule->nameFilter = betweenQuotes(line);
        } else if (key == "LABEL_STRING") {
            rule->name = betweenQuotes(line);
        } else if (key == "MATERIAL_TYPES") {
            rule->materialTypes = number(line);
        } else if (key == "USER_ATTRIBUTE_NAME") {
            rule->attributeName = betweenQuotes(line);
        } else if (key == "USER_ATTRIBUTE_VALUE") {
            rule->attributeValue = betweenQuotes(line);
        } else if (key == "USER_ATTRIBUTE_TYPE") {
            rule->attributeType = number(line);
        } else if (key == "USER_ATTRIBUTE_CONDITION") {
            rule->attributeCondition = number(line);
        }
    }
    // The stream ended before the closing brace, so the item is incomplete.
    return nullptr;
}

}  // namespace

std::string ProfileTypeBitmap(int type) {
    if (type == pdbUserCrossSection) return "prtyp_tree_user_defined";
    if (type == pdbDefinedProfile) return "prtyp_tree_component";
    // Types outside these ranges, and the gaps 12 and 14, get the general bitmap: 11 gives
    // "prtyp_tree_11", 12 gives "profile_rule".
    const bool isKnown = (type >= 0 && type <= 27 && type != 12 && type != 14) || (type >= 102 && type <= 106);
    return isKnown ? "prtyp_tree_" + std::to_string(type) : "profile_rule";
}

// Copies siblings in a loop and children by recursion. Items are left out, so the copy is ready
// for Sorter_c to fill. A new field of the rule must be added here by hand.
std::unique_ptr<pdbProfileTreeRule_t> CopyRules(const pdbProfileTreeRule_t* from) {
    std::unique_ptr<pdbProfileTreeRule_t> first;
    for (auto* end = &first; from; from = from->next.get(), end = &(*end)->next) {
        *end = std::make_unique<pdbProfileTreeRule_t>();
        pdbProfileTreeRule_t& to = **end;
        to.id = from->id;
        to.level = from->level;
        to.insertArgument = from->insertArgument;
        to.shown = from->shown;
        to.materialTypes = from->materialTypes;
        to.profileTypes = from->profileTypes;
        to.nameFilter = from->nameFilter;
        to.filterParts = from->filterParts;
        to.attributeName = from->attributeName;
        to.attributeValue = from->attributeValue;
        to.attributeType = from->attributeType;
        to.attributeCondition = from->attributeCondition;
        to.name = from->name;
        to.bitmap = from->bitmap;
        to.children = CopyRules(from->children.get());
    }
    return first;
}

std::unique_ptr<ProfileTree_c> ProfileManager_i::GetProfileTree(const std::string& filter, bool whole) {
    const ProfileContent_s& content = TheState().content;
    std::vector<Entry_s> entries;
    for (const auto& [name, item] : content.profiles) entries.push_back({name, item->sections[0].type, item.get()});
    // Without an item, definitions and the families below have no attributes, so attribute
    // conditions see empty text for them.
    for (const auto& [name, definition] : content.definitions) entries.push_back({name, pdbDefinedProfile, nullptr});
    for (const Family_s& family : Families())  // a family stands under its shown prefix
        if (!family.prefixes.empty() &&
            std::ranges::none_of(entries, [&](const Entry_s& e) { return !e.item && e.name == family.prefixes[0]; }))
            entries.push_back({family.prefixes[0], family.type, nullptr});
    const std::vector<std::string> wanted = partsOf(filter);
    if (!wanted.empty())
        std::erase_if(entries, [&](const Entry_s& e) {
            return std::ranges::none_of(wanted, [&](const std::string& part) { return tools::MatchesPattern(e.name, part); });
        });

    // Sorting works on a copy, leaving the stored rules untouched. Preparing must come first,
    // because selects() reads the filterParts made there.
    auto rules = PrepareRuleTree(CopyRules(content.rules.get()));
    // Kept out of the tree while sorting: its type -1 would otherwise select every entry.
    auto rest = std::make_unique<pdbProfileTreeRule_t>();
    rest->name = others;
    rest->profileTypes = {-1};
    Sorter_c sorter;
    for (const Entry_s& entry : entries)
        if (!sorter.Put(rules.get(), entry)) sorter.Append(*rest, entry);
    auto* end = &rules;
    int lastId = 0;
    while (*end) end = &(*end)->next;
    if (rest->items) *end = std::move(rest);
    // Numbers again so that the added folder gets an id too. Empty folders are dropped afterwards,
    // so the remaining ids may have gaps.
    prepare(rules.get(), -6, lastId);
    if (!whole) dropEmpty(rules);
    // The count is of entries left after filtering; one shown in several folders counts once.
    return std::make_unique<ProfileTree_c>(std::move(rules), int(entries.size()));
}

std::unique_ptr<RuleTree_c> ProfileManager_i::GetRuleTree() { return std::make_unique<RuleTree_c>(); }

bool RuleTree_c::HasRules() { return TheState().content.rules != nullptr; }
const pdbProfileTreeRule_t* RuleTree_c::FirstRule() { return TheState().content.rules.get(); }

bool RuleTree_c::SetTree(const pdbProfileTreeRule_t* first) {
    if (!TheState().loaded) return false;
    // Copying before the stored tree is replaced lets the caller pass that very tree, and leaves
    // the caller's rules unchanged.
    std::unique_ptr<pdbProfileTreeRule_t> copy = CopyRules(first);
    for (auto* link = &copy; *link;)
        if ((*link)->name == others)  // GetProfileTree has added it, and the user may have moved it
            *link = std::move((*link)->next);
        else
            link = &(*link)->next;
    int lastId = 0;
    prepare(copy.get(), -6, lastId);
    TheState().content.rules = std::move(copy);
    TheState().Touch();
    return true;
}

// Each incoming top-level rule replaces the rule of the same name at any depth, children included,
// or else goes to the end of the top level. Merging B into A, B, C keeps the order, with the new B
// in the middle.
bool MergeRules(const pdbProfileTreeRule_t* first) {
    std::unique_ptr<pdbProfileTreeRule_t> all = CopyRules(TheState().content.rules.get()), coming = CopyRules(first);
    while (coming) {
        std::unique_ptr<pdbProfileTreeRule_t> rule = std::move(coming);
        // The rest must be detached first, or it would move into the tree along with this rule.
        coming = std::move(rule->next);
        std::unique_ptr<pdbProfileTreeRule_t>* place = linkToRule(all, rule->name);
        if (!place)
            for (place = &all; *place;) place = &(*place)->next;
        // Hands over the siblings behind the replaced rule, which would otherwise be destroyed
        // with it.
        if (*place) rule->next = std::move((*place)->next);
        *place = std::move(rule);
    }
    return RuleTree_c().SetTree(all.get());
}

std::unique_ptr<pdbProfileTreeRule_t> ProfileManager_i::PrepareRuleTree(std::unique_ptr<pdbProfileTreeRule_t> first) {
    int lastId = 0;
    prepare(first.get(), -6, lastId);
    return first;
}

std::unique_ptr<pdbProfileTreeRule_t> ProfileManager_i::ReadRuleItems(std::istream& stream) {
    std::unique_ptr<pdbProfileTreeRule_t> first = readItem(stream, 0);  // its line "RULE_ITEM" was read by the caller
    if (!first) return nullptr;
    auto* end = &first->next;
    for (std::string line; std::getline(stream, line);) {
        std::istringstream words(line);
        std::string key;
        words >> key;
        // This brace closes the block around the items, since readItem has consumed their own. The
        // end of the stream between two items is accepted as well.
        if (key == "}") break;
        if (key != "RULE_ITEM") continue;
        if (!(*end = readItem(stream, 0))) return nullptr;  // cut off: half a tree must not replace a whole one
        end = &(*end)->next;
    }
    return first;
}

}  // namespace catalogs
