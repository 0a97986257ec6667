// Editing the rules of the profile tree.

#include <iterator>
#include <map>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "catalogs/profiles/profile_tree.h"
#include "dialogs/questions/question.h"

namespace {

using Rule_t = pdbProfileTreeRule_t;
using Link_t = std::unique_ptr<Rule_t>;

// What holds the rule: the head of its level, or its predecessor's link.
Link_t* linkOf(Link_t& first, int row) {
    // Goes depth first: a rule, then its children, then the next one on its level. Callers get the
    // link rather than the rule, so they can insert, unlink or swap by assigning to it, and the
    // first rule of a level needs no special case.
    for (Link_t* link = &first; *link; link = &(*link)->next) {
        if ((*link)->id == row) return link;
        if (Link_t* const below = linkOf((*link)->children, row)) return below;
    }
    return nullptr;
}

Link_t& root() { return diaProfileRuleTreeCache().root; }

Link_t newRule(int parent, int materials) {
    auto rule = std::make_unique<Rule_t>();
    // Ids come from one counter for the whole tree, which lets linkOf identify a rule by its id
    // alone.
    rule->id = diaProfileRuleTreeCache().nextRow++;
    // The level is the id of the parent rule, or FNK_TREE_TOP, and not a depth. MoveSelectedRule
    // finds the parent through it.
    rule->level = parent;
    rule->materialTypes = materials;
    rule->profileTypes = {-1};
    rule->name = diaGetLabelText("albl_Rule_name");
    rule->nameFilter = "*";
    rule->bitmap = "profile_rule";
    return rule;
}

std::string valuesOf(const Rule_t& rule) {
    // The initializers follow the order of the members, so adding or moving a member of the struct
    // requires a change here too.
    diaProfileRuleValues_t values{rule.name,
                                  {},
                                  rule.nameFilter,
                                  rule.id,
                                  rule.materialTypes,
                                  rule.attributeName,
                                  rule.attributeValue,
                                  rule.attributeType,
                                  rule.attributeCondition,
                                  {}};
    // Types 3 and 5 become "3 5", which SetRuleValues splits again at the space.
    for (const int type : rule.profileTypes) values.types += (values.types.empty() ? "" : " ") + std::to_string(type);
    // Read refuses an empty list of types, so a text made here must have one.
    if (values.types.empty()) values.types = "8";
    return values.Text();
}

void setMaterials(Rule_t* rule, int materials, bool set) {
    // Covers the given rule, all that follow on its level and everything below them. To change one
    // rule's descendants only, pass its first child and not the rule itself.
    for (; rule; rule = rule->next.get()) {
        // Works on single bits and leaves the others: setting 2 in 1 gives 3, and clearing 1 in 3
        // gives 2.
        rule->materialTypes = set ? rule->materialTypes | materials : rule->materialTypes & ~materials;
        setMaterials(rule->children.get(), materials, set);
    }
}

// Swaps the rule in the link with the next one of its level.
void swapWithNext(Link_t& link) {
    // The rule must have a next one, which callers check first. A link to A, B, C becomes one to
    // B, A, C, and each rule keeps its children.
    Link_t first = std::move(link), second = std::move(first->next);
    first->next = std::move(second->next);
    second->next = std::move(first);
    link = std::move(second);
}

}  // namespace

// --- The values as a text

std::string diaProfileRuleValues_t::Text() const {
    std::string text;
    const auto add = [&](const char* key, std::string value) {
        // A quote would end the value early when Read parses the text, so quotes are removed: a
        // rule named My "big" beams is written as My big beams.
        std::erase(value, '"');
        text += std::string(key) + "=\"" + value + "\";";
    };
    add("RuleName", name);
    add("ProfileType", types);
    add("NameFilterString", filter);
    add("Id", std::to_string(id));
    add("MaterialTypes", std::to_string(materials));
    add("UserAttributeName", attributeName);
    add("UserAttributeValue", attributeValue);
    add("UserAttributeType", std::to_string(attributeType));
    add("UserAttributeCondition", std::to_string(attributeCondition));
    if (!dialog.empty()) add("DialogName", dialog);
    return text;
}

bool diaProfileRuleValues_t::Read(const std::string& text) {
    std::map<std::string, std::string> found;
    for (size_t at = 0; at < text.size();) {  // entry by entry: a value may hold the name of a key
        const size_t equals = text.find("=\"", at), end = equals == text.npos ? text.npos : text.find('"', equals + 2);
        // An entry that is cut off ends the reading, and those before it still count.
        if (end == text.npos) break;
        // Skips the semicolon left over from the entry before. From Id="7"; this gives the key Id
        // and the value 7.
        const size_t key = text.find_first_not_of("; ", at);
        found[text.substr(key, equals - key)] = text.substr(equals + 2, end - equals - 2);
        at = end + 1;
    }
    // A lookup creates an empty entry for a missing key, so missing and empty are treated alike.
    // Up to this point no member has been changed, so a refused text leaves the old values.
    if (found["RuleName"].empty() || found["ProfileType"].empty() || found["Id"].empty()) return false;
    const auto number = [&](const char* key) { return DString_c(found[key]).ToInt(); };
    name = found["RuleName"];
    types = found["ProfileType"];
    filter = found["NameFilterString"].empty() ? "*" : found["NameFilterString"];
    id = number("Id");
    materials = number("MaterialTypes");
    dialog = found["DialogName"];
    attributeName = found["UserAttributeName"];
    // Value, type and condition mean nothing without an attribute name, so they are reset along
    // with it.
    attributeValue = attributeName.empty() ? "" : found["UserAttributeValue"];
    attributeType = attributeName.empty() ? 0 : number("UserAttributeType");
    attributeCondition = attributeName.empty() ? 0 : number("UserAttributeCondition");
    return true;
}

// --- The tree

bool diaProfileTreeControl_ci::NewRule(const std::string& where, std::string& values) {
    values.clear();
    // In an empty tree there is nothing to select, so the first rule is made at the top whatever
    // the caller asked for.
    if (!root()) {
        root() = newRule(FNK_TREE_TOP, diaRuleSteel);
        values = valuesOf(*root());
        return true;
    }
    Link_t* const selected = linkOf(root(), SelectedRow());
    if (!selected || (where != "This" && where != "Next")) return false;
    Rule_t& rule = **selected;
    // "This" puts the new rule right after the selected one on the same level, and "Next" makes it
    // the first child. A child starts with the materials of its parent.
    Link_t& place = where == "This" ? rule.next : rule.children;
    Link_t made = where == "This" ? newRule(rule.level, diaRuleSteel) : newRule(rule.id, rule.materialTypes);
    // The new rule must take over the rest of the list before it is put in place. The other way
    // round, the assignment would destroy those rules.
    made->next = std::move(place);
    place = std::move(made);
    values = valuesOf(*place);
    return true;
}

bool diaProfileTreeControl_ci::DeleteSelectedRule() {
    const int row = SelectedRow();
    Link_t* const link = linkOf(root(), row);
    if (!link) return false;
    if ((*link)->children) {
        const std::string message =
            std::string(diaGetLabelText("albl_This_rule_has_child_rules")) + "\n\n" + diaGetLabelText("albl_Delete_child_rules_also_");
        diaQuestion_c question;
        question.SetTitle("albl_Delete_confirmation");
        question.SetMessage(message.c_str());
        question.SetThirdText("win_question");
        question.SetButton1("albl__OK", 3);
        question.SetButton2("albl__Cancel", 2);
        // 3 is the answer assigned to the OK button above, and any other answer leaves the tree as
        // it is.
        if (question.Ask() != 3) return false;
    }
    // The rest of the level is taken out first, so the assignment destroys only this rule, along
    // with its children, which it owns.
    Link_t next = std::move((*link)->next);
    *link = std::move(next);
    if (!root()) DeleteRow(row);
    return true;
}

bool diaProfileTreeControl_ci::MoveSelectedRule(int step) {
    const int row = SelectedRow();
    Link_t* const link = linkOf(root(), row);
    if (!link) return false;
    if (step > 0) {
        // The last rule of a level has nowhere to go, which still counts as success.
        if ((*link)->next) swapWithNext(*link);
        return true;
    }
    Link_t* const parent = (*link)->level == FNK_TREE_TOP ? nullptr : linkOf(root(), (*link)->level);
    // Moving up means swapping the predecessor with its next, so the loop looks for the link whose
    // rule is followed by this one. The first of a level follows none and stays where it is.
    for (Link_t* before = parent ? &(*parent)->children : &root(); *before && (*before)->next; before = &(*before)->next)
        if ((*before)->next->id == row) {
            swapWithNext(*before);
            return true;
        }
    return true;
}

bool diaProfileTreeControl_ci::GetSelectedRuleValues(std::string& values) const {
    const Link_t* const link = linkOf(root(), SelectedRow());
    // Without a selected rule the caller's text is left untouched.
    if (link) values = valuesOf(**link);
    return link;
}

bool diaProfileTreeControl_ci::SetRuleValues(const std::string& text) {
    diaProfileRuleValues_t values;
    // The text is parsed before a rule is looked up, so an unreadable one changes nothing. The
    // selected row decides which rule takes the values, not the Id in the text.
    Link_t* const link = values.Read(text) ? linkOf(root(), SelectedRow()) : nullptr;
    if (!link) return false;
    Rule_t& rule = **link;
    rule.name = values.name;
    rule.nameFilter = values.filter;
    rule.materialTypes = values.materials;
    std::istringstream types(values.types);
    // Reading stops at the first word that is no number. If nothing was read, the list gets the
    // same -1 as a new rule.
    rule.profileTypes.assign(std::istream_iterator<int>(types), {});
    if (rule.profileTypes.empty()) rule.profileTypes = {-1};
    rule.attributeName = values.attributeName;
    rule.attributeValue = values.attributeValue;
    rule.attributeType = values.attributeType;
    rule.attributeCondition = values.attributeCondition;
    // Chosen last because it depends on the values just stored.
    rule.bitmap = diaProfileTypeBitmap(rule);
    return true;
}

bool diaProfileTreeControl_ci::SetRuleMaterial(int row, int materials, bool set) {
    // Only rules of the top level are searched, so a row further down gives false. The change is
    // then passed on to all rules below the one found.
    for (Rule_t* rule = root().get(); rule; rule = rule->next.get()) {
        if (rule->id != row) continue;
        rule->materialTypes = set ? rule->materialTypes | materials : rule->materialTypes & ~materials;
        // Given the children and not the rule, as setMaterials would otherwise change the other
        // top rules as well.
        setMaterials(rule->children.get(), materials, set);
        return true;
    }
    return false;
}

bool diaProfileTreeControl_ci::UpdateRuleMaterialChecks() const {
    const int row = SelectedRow();
    const Link_t* const link = linkOf(root(), row);
    // For a lower rule, or with none selected, both boxes are cleared, in keeping with
    // SetRuleMaterial, which accepts top rules only.
    const int materials = link && (*link)->level == FNK_TREE_TOP ? (*link)->materialTypes : 0;
    diaSetCheckValue("RuleMaterialSteel", (materials & diaRuleSteel) != 0);
    diaSetCheckValue("RuleMaterialConcrete", (materials & diaRuleConcrete) != 0);
    return row;
}
