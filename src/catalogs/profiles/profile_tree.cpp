#include "catalogs/profiles/profile_tree.h"

#include <algorithm>

#include "base/catalog_library.h"
#include "base/kit/dialog_kit_helpers.h"
#include "indexa/profile_manager.h"

namespace {

using Rule_t = pdbProfileTreeRule_t;
using Item_t = pdbProfileTreeItem_t;
using Path_t = diaProfileTreeControl_ci::Path_t;

constexpr int topLevel = FNK_TREE_TOP;

std::string labelOf(const Rule_t& rule) { return diaGetLabelText(rule.name.c_str()); }

// --- The kept copy

std::unique_ptr<Rule_t> copyRules(const Rule_t* from, int parent, int& nextRow) {
    std::unique_ptr<Rule_t> first;
    for (auto* end = &first; from; from = from->next.get(), end = &(*end)->next) {
        *end = std::make_unique<Rule_t>();
        Rule_t& to = **end;
        to.id = nextRow++;
        to.level = parent;
        to.materialTypes = from->materialTypes & (diaRuleSteel | diaRuleConcrete);
        to.profileTypes = from->profileTypes;
        to.name = from->name;
        to.nameFilter = from->nameFilter.empty() ? "*" : from->nameFilter;
        to.attributeName = from->attributeName;
        to.attributeValue = from->attributeValue;
        to.attributeType = from->attributeType;
        to.attributeCondition = from->attributeCondition;
        to.bitmap = diaProfileTypeBitmap(to);
        auto* last = &to.items;
        for (const Item_t* item = from->items.get(); item; item = item->next.get(), last = &(*last)->next) {
            *last = std::make_unique<Item_t>();
            (*last)->id = nextRow++;
            (*last)->level = to.id;
            (*last)->name = item->name;
            (*last)->bitmap = item->bitmap;
            (*last)->shown = item->shown;
        }
        to.children = copyRules(from->children.get(), to.id, nextRow);
    }
    return first;
}

bool hasItems(const Rule_t& rule) {
    if (rule.items) return true;
    for (const Rule_t* child = rule.children.get(); child; child = child->next.get())
        if (hasItems(*child)) return true;
    return false;
}

void chooseShown(Rule_t* rule, const std::string& material, bool all, bool hideEmpty) {
    const int flags = material == "Steel" ? diaRuleSteel : material == "Concrete" ? diaRuleConcrete : 0;
    for (; rule; rule = rule->next.get()) {
        chooseShown(rule->children.get(), material, all, hideEmpty);
        const bool fits = !rule->profileTypes.empty() && (!flags || rule->materialTypes & flags);
        rule->shown = (all || fits || rule->name == "albl_Other_profiles") && (!hideEmpty || hasItems(*rule));
    }
}

// --- Rows by number

struct Place_s {
    std::vector<const Rule_t*> rules;  // from the top down to the one that was looked for, or that holds the item
    const Item_t* item = nullptr;
    explicit operator bool() const { return !rules.empty(); }
};

// The first row, in the order in which they are shown, that fits.
template <class FitsRule, class FitsItem>
Place_s findRow(const Rule_t* rule, FitsRule fitsRule, FitsItem fitsItem) {
    for (; rule; rule = rule->next.get()) {
        if (fitsRule(*rule)) return {{rule}, nullptr};
        for (const Item_t* item = rule->items.get(); item; item = item->next.get())
            if (fitsItem(*item)) return {{rule}, item};
        if (Place_s below = findRow(rule->children.get(), fitsRule, fitsItem)) {
            below.rules.insert(below.rules.begin(), rule);
            return below;
        }
    }
    return {};
}

Place_s placeOf(int row) {
    const auto is = [row](const auto& node) { return node.id == row; };
    return row ? findRow(diaProfileRuleTreeCache().root.get(), is, is) : Place_s();
}

Path_t pathOf(const Place_s& place) {
    Path_t path;
    for (const Rule_t* rule : place.rules) path.push_back(labelOf(*rule));
    if (place.item) path.push_back(place.item->name);
    return path;
}

// Where a path leads. A profile comes before a rule of the same name.
Place_s follow(const Path_t& path) {
    Place_s place;
    const Rule_t* rule = diaProfileRuleTreeCache().root.get();
    for (size_t i = 0; i < path.size(); ++i) {
        while (rule && labelOf(*rule) != path[i]) rule = rule->next.get();
        if (!rule) return {};
        place.rules.push_back(rule);
        if (i + 2 == path.size())
            for (const Item_t* item = rule->items.get(); item; item = item->next.get())
                if (item->name == path.back()) {
                    place.item = item;
                    return place;
                }
        rule = rule->children.get();
    }
    return place;
}

}  // namespace

diaProfileRuleTree_t& diaProfileRuleTreeCache() {
    static diaProfileRuleTree_t tree;
    return tree;
}

std::string diaProfileTypeBitmap(const Rule_t& rule) {
    const std::vector<int>& types = rule.profileTypes;
    if (types.empty() || rule.nameFilter != "*" || std::ranges::find(types, -1) != types.end()) return "profile_rule";
    return catalogs::ProfileTypeBitmap(types[0]);
}

// --- Rows of the kit

bool diaProfileTreeControl_ci::Load(const Rule_t* catalog) {
    diaProfileRuleTree_t& cache = diaProfileRuleTreeCache();
    if (catalog) {
        cache.nextRow = 1;
        cache.root = copyRules(catalog, topLevel, cache.nextRow);
        Clear();
    }
    if (!cache.root || !profiles()) return false;
    if (catalog || cache.appliedMaterial != cache.material) {
        cache.appliedMaterial = cache.material;
        chooseShown(cache.root.get(), cache.material, showsAll, hidesEmptyRules);
    }
    return InsertRows(cache.root.get());
}

bool diaProfileTreeControl_ci::InsertRows(const Rule_t* rule) {
    bool isFine = true;
    DString_c known;
    for (; rule; rule = rule->next.get()) {
        if (!rule->shown) continue;
        if (!GetRowText(rule->id, known)) isFine = InsertRow(rule->level, rule->id, 0, labelOf(*rule).c_str(), rule->bitmap.c_str());
        if (!isFine) continue;
        InsertRows(rule->children.get());
        for (const Item_t* item = rule->items.get(); item && isFine; item = item->next.get())
            if (item->shown && !GetRowText(item->id, known))
                isFine = InsertRow(item->level, item->id, 0, item->name.c_str(), item->bitmap.c_str());
    }
    return isFine;
}

bool diaProfileTreeControl_ci::ExpandRule(int row) {
    const Place_s place = placeOf(row);
    if (!place || place.item) return false;
    return !place.rules.back()->children || InsertRows(place.rules.back());
}

bool diaProfileTreeControl_ci::SetShowAllProfiles(bool all) {
    if (all == showsAll) return true;
    showsAll = all;
    diaProfileRuleTree_t& cache = diaProfileRuleTreeCache();
    Clear();
    chooseShown(cache.root.get(), cache.material, showsAll, hidesEmptyRules);
    return InsertRows(cache.root.get());
}

bool diaProfileTreeControl_ci::ChoosePopupMenu() {
    std::string name;
    if (GetSelectedProfileName(name)) {
        catalogs::ProfileManager_i* const catalog = profiles();
        if (catalog && catalog->IsLibraryProfile(name) && !catalog->IsMultiCSProfile(name))
            return SetPopupMenu("profile_tree_profile_item_popup");
        const bool isEditable = catalog && (catalog->IsSketchedProfile(name) || catalog->IsMultiCSProfile(name));
        const bool isBuiltIn = !catalog || catalog->GetDefinitionKind(name) != 2;
        return SetPopupMenu(isEditable  ? "profile_tree_sketched_profile_item_popup"
                            : isBuiltIn ? "profile_tree_clb_profile_item_popup"
                                        : "profile_tree_defined_profile_item_popup");
    }
    if (!diaProfileRuleTreeCache().root) return SetPopupMenu("profile_tree_no_rules_popup");
    if (!IsTopLevelRuleSelected()) return SetPopupMenu("profile_tree_rule_popup");
    return SetPopupMenu("profile_tree_1_level_rule_popup") && UpdateRuleMaterialChecks();
}

// --- The selected row

int diaProfileTreeControl_ci::SelectedRow() const {
    int parent = 0, row = 0, position = 0;
    DString_c text;
    return GetSelectedRow(&parent, &row, &position, text) ? row : 0;
}

bool diaProfileTreeControl_ci::IsProfileItemSelected() const { return placeOf(SelectedRow()).item; }

bool diaProfileTreeControl_ci::IsTopLevelRuleSelected() const {
    const Place_s place = placeOf(SelectedRow());
    return !place.item && place.rules.size() == 1;
}

const Rule_t* diaProfileTreeControl_ci::SelectedRule() const {
    const Place_s place = placeOf(SelectedRow());
    return place && !place.item ? place.rules.back() : nullptr;
}

bool diaProfileTreeControl_ci::GetSelectedProfileName(std::string& name) const {
    const Item_t* const item = placeOf(SelectedRow()).item;
    name = item ? item->name : "";
    return item;
}

bool diaProfileTreeControl_ci::GetSelectedPath(Path_t& path) const {
    path = pathOf(placeOf(SelectedRow()));
    return !path.empty();
}

std::vector<Path_t> diaProfileTreeControl_ci::GetOpenedPaths() const {
    std::vector<Path_t> paths;
    const auto add = [&](const auto& self, const Rule_t* rule, Path_t above) -> void {
        for (; rule; rule = rule->next.get()) {
            if (!IsRowOpened(rule->id)) continue;
            above.push_back(labelOf(*rule));
            const size_t before = paths.size();
            self(self, rule->children.get(), above);
            if (paths.size() == before) paths.push_back(above);
            above.pop_back();
        }
    };
    add(add, diaProfileRuleTreeCache().root.get(), {});
    return paths;
}

int diaProfileTreeControl_ci::GetSelectedRuleType() const {
    const Place_s place = placeOf(SelectedRow());
    if (place.item) return 0;
    for (const Rule_t* rule : place.rules)
        if (const auto& types = rule->profileTypes; !types.empty() && types[0] && std::ranges::find(types, -1) == types.end())
            return types[0];
    return 0;
}

// --- Going to a row

bool diaProfileTreeControl_ci::SelectRows(const std::vector<const Rule_t*>& rules, int row) {
    return std::ranges::all_of(rules, [&](const Rule_t* rule) { return ExpandRule(rule->id); }) && SelectRow(row);
}

bool diaProfileTreeControl_ci::SelectPath(const Path_t& path) {
    const Place_s place = follow(path);
    return place && SelectRows(place.rules, place.item ? place.item->id : place.rules.back()->id);
}

bool diaProfileTreeControl_ci::SelectProfileItem(const std::string& name) {
    const auto isItem = [&](const Item_t& item) { return item.name == name; };
    const Place_s place = findRow(
        diaProfileRuleTreeCache().root.get(), [](const Rule_t&) { return false; }, isItem);
    return place && SelectRows(place.rules, place.item->id);
}

bool diaProfileTreeControl_ci::ExpandPath(const Path_t& path) {
    const Place_s place = follow(path);
    return place && std::ranges::all_of(place.rules, [&](const Rule_t* rule) { return ExpandRule(rule->id) && ExpandRow(rule->id); });
}

bool diaProfileTreeControl_ci::ExpandPaths(const std::vector<Path_t>& paths) {
    bool all = true;
    for (const Path_t& path : paths) all &= ExpandPath(path);
    return all;
}
