/*
 * Turns the flat list of rules in the drawing library's store into a tree and back, and makes the
 * standard layers and rules when the store has no rule. The manager is a single shared object that
 * owns the store, so an edit begun through it concerns every user. Reading and writing layer files
 * goes through that same store: Borrowed_c begins an edit, the set is loaded or built there, and
 * the edit is reverted at the end of the scope.
 */
#include "drawings/output/export_layers.h"

#include <algorithm>
#include <map>

#include "base/kit/dialog_kit_helpers.h"
#include "corpa/model/unsaved_changes.h"
#include "plana/drawings.h"

namespace {

// ParentId of a rule that lies inside no other one. treeOf starts from it.
constexpr int topRule = -6;

// One row of the standard set. Type 0 gives a layer without a rule; a refinement goes below the
// nearest row before it whose own rule was stored at the top.
struct Standard_s {
    const char* name;
    int type;
    bool isRefinement;
};
constexpr Standard_s standards[] = {
#include "drawings/output/export_layers.inc"
};

int normalised(int type) { return type < 1 || type > 35 ? int(LMG_OTHER) : type; }
bool isRuleType(int type) { return type != 11 && type != 18; }

// Quadratic and recursive. It ends because GetRuleTree has left only parents with a smaller
// identifier than their child, so no rule can lie inside itself.
lmgRuleTree_t treeOf(const std::vector<lmgLayerRule_t>& rules, int parent) {
    lmgRuleTree_t tree;
    for (const lmgLayerRule_t& rule : rules)
        if (rule.ParentId == parent) tree.push_back({rule, treeOf(rules, rule.RuleId)});
    return tree;
}

void collect(const lmgRuleTree_t& tree, std::vector<lmgLayerRule_t>& first, std::vector<lmgLayerRule_t>& last) {
    for (const lmgRule_s& node : tree) {
        (node.refinements.empty() ? first : last).push_back(node.rule);
        collect(node.refinements, first, last);
    }
}

}  // namespace

// For A with refinements B and C, C with D, and then E, the order is B, D, E, C, A. So a
// refinement comes before the rule it refines, which takes what is left.
std::vector<lmgLayerRule_t> lmgInOrderOfUse(const lmgRuleTree_t& tree) {
    std::vector<lmgLayerRule_t> order, last;
    collect(tree, order, last);
    order.insert(order.end(), last.rbegin(), last.rend());
    return order;
}

namespace {

class Borrowed_c {  // the store for the length of a scope; afterwards it is as it was
public:
    Borrowed_c() {
        // Ends an edit that may be open already, so that the revert in the destructor covers what
        // this scope did.
        manager.EndLayerChanges();
        manager.BeginLayerChanges();
    }
    ~Borrowed_c() { manager.RevertLayerChanges(); }
    Borrowed_c(const Borrowed_c&) = delete;
    Borrowed_c& operator=(const Borrowed_c&) = delete;
    lmgLayerManager_c* operator->() { return &manager; }

private:
    // A member, so it is made before the constructor's body and goes after the destructor's: it
    // spans both the start of the edit and the revert.
    const model::NoUnsavedChangesScope_c isLeftAsItWas;
    lmgLayerManager_c& manager = lmgLayerManager_c::Instance();
};

// Replaces identifiers of the set by those the store gave. A rule whose layer is not in the set
// gets 0.
void renameLayers(lmgRuleTree_t& rules, const std::map<int, int>& identifiers) {
    for (lmgRule_s& node : rules) {
        const auto found = identifiers.find(node.rule.LayerId);
        node.rule.LayerId = found == identifiers.end() ? 0 : found->second;
        renameLayers(node.refinements, identifiers);
    }
}

}  // namespace

lmgLayerSet_s lmgReadLayerSet(const std::string& path) {
    Borrowed_c manager;
    if (path.empty() || !manager->LoadLayerFile(path)) manager->SetRuleTree({});  // the standard ones are made then
    lmgLayerSet_s set;
    manager->GetRuleTree(set.rules);
    // Read after the rules, because GetRuleTree may call CreateDefaults, which replaces the
    // layers.
    set.layers = manager->GetLayers();
    return set;
}

bool lmgWriteLayerSet(const lmgLayerSet_s& set, const std::string& path) {
    Borrowed_c manager;
    for (const lmgLayer_t& layer : manager->GetLayers()) manager->DeleteLayer(layer.LayerId);
    std::map<int, int> identifiers;
    // A copy, since inserting writes the new identifier into it. A layer that is refused ends the
    // writing before any file is saved, and the store is still reverted.
    for (lmgLayer_t layer : set.layers) {
        const int before = layer.LayerId;
        if (!manager->InsertLayer(layer)) return false;
        identifiers[before] = layer.LayerId;
    }
    lmgRuleTree_t rules = set.rules;
    renameLayers(rules, identifiers);
    return manager->SetRuleTree(rules) && manager->SaveLayerFile(path);
}

std::string lmgLayerNameShown(const lmgLayer_t& layer) { return diaGetLabelText(layer.LayerName.c_str()); }

lmgLayerManager_c& lmgLayerManager_c::Instance() {
    static lmgLayerManager_c manager;
    return manager;
}

lmgLayerManager_c::lmgLayerManager_c() : store(drawings::Drawings_i::Get()->CreateLayerStore()) {}

std::vector<lmgLayerRule_t> lmgLayerManager_c::StoredRules() {
    std::vector<lmgLayerRule_t> rules;
    const int cursor = store->OpenCursor(GR_O_LAYER_RULE);
    for (lmgLayerRule_t rule; store->Next(cursor, rule);) rules.push_back(rule);
    store->CloseCursor(cursor);
    // Readers get the rules by identifier, whatever order the cursor has.
    std::ranges::sort(rules, {}, &lmgLayerRule_t::RuleId);
    return rules;
}

void lmgLayerManager_c::CreateDefaults() {
    for (const lmgLayer_t& layer : GetLayers()) store->DeleteLayer(layer.LayerId);
    int above = topRule;
    for (const auto& [name, type, isRefinement] : standards) {
        lmgLayer_t layer{0, 7, 1, 0, name};
        // Insert fills in LayerId, which the rule below needs.
        if (!store->Insert(layer) || !type) continue;
        lmgLayerRule_t rule{0, isRefinement ? above : topRule, type, layer.LayerId, "", name, ""};
        if (store->Insert(rule) && !isRefinement) above = rule.RuleId;
    }
}

bool lmgLayerManager_c::GetRuleTree(lmgRuleTree_t& tree) {
    std::vector<lmgLayerRule_t> rules = StoredRules();
    if (rules.empty()) {
        CreateDefaults();
        rules = StoredRules();
    }
    // Comes before the search for parents: a rule whose parent is dropped here moves to the top
    // instead of getting lost.
    std::erase_if(rules, [](const auto& rule) { return !isRuleType(rule.ObjectType); });
    for (lmgLayerRule_t& rule : rules) {
        rule.ObjectType = normalised(rule.ObjectType);
        // Rule 5 with parent 9 goes to the top, even if 9 exists. This rules out circles.
        const bool hasParent =
            std::ranges::any_of(rules, [&](const auto& r) { return r.RuleId == rule.ParentId && r.RuleId < rule.RuleId; });
        if (!hasParent) rule.ParentId = topRule;
    }
    tree = treeOf(rules, topRule);
    return !tree.empty();
}

// The parent is inserted first because its refinements need its new identifier. The first failure
// stops the rest, but rules written until then stay.
bool lmgLayerManager_c::WriteRules(const lmgRuleTree_t& tree, int parent) {
    return std::ranges::all_of(tree, [&](const lmgRule_s& node) {
        lmgLayerRule_t rule = node.rule;
        rule.RuleId = 0;
        rule.ParentId = parent;
        rule.LayerName.clear();
        rule.ObjectType = isRuleType(rule.ObjectType) ? normalised(rule.ObjectType) : int(LMG_OTHER);
        return store->Insert(rule) && WriteRules(node.refinements, rule.RuleId);
    });
}

bool lmgLayerManager_c::SetRuleTree(const lmgRuleTree_t& tree) {
    for (const lmgLayerRule_t& rule : StoredRules()) store->DeleteRule(rule.RuleId);
    return WriteRules(tree, topRule);
}

std::vector<lmgLayer_t> lmgLayerManager_c::GetLayers() {
    std::vector<lmgLayer_t> layers;
    const int cursor = store->OpenCursor(GR_O_LAYER);
    for (lmgLayer_t layer; store->Next(cursor, layer);) layers.push_back(layer);
    store->CloseCursor(cursor);
    return layers;
}

// A layer that two rules use comes twice. A rule whose layer cannot be read adds nothing.
std::vector<lmgLayer_t> lmgLayerManager_c::GetRuleLayers() {
    std::vector<lmgLayer_t> layers;
    for (const lmgLayerRule_t& rule : StoredRules())
        if (lmgLayer_t layer; GetLayer(rule.LayerId, layer)) layers.push_back(layer);
    return layers;
}

bool lmgLayerManager_c::FindRuleByLayerName(const std::string& name, lmgLayerRule_t& found) {
    for (const lmgLayerRule_t& rule : StoredRules())
        if (name == diaGetLabelText(rule.LayerName.c_str())) {
            found = rule;
            return true;
        }
    return false;
}

bool lmgLayerManager_c::CreateLayer(lmgLayer_t& layer) {
    const size_t count = GetLayers().size();
    // Three layers can hold at most three of the names 1 to 4. What the caller had in the layer is
    // overwritten at each attempt.
    for (size_t number = 1; number <= count + 1; ++number) {  // one of so many names is free
        layer = {0, 7, 1, 0, std::string(diaGetLabelText("albl_Layer_name")) + ' ' + std::to_string(number)};
        if (store->Insert(layer)) return true;
    }
    return false;
}
