/*
 * Makes, copies, clears and frees the linked records of the rule trees and holds the tables of
 * framings and properties. The forLists overloads name the lists that a record owns; copying,
 * freeing and clearing walk the tree through them, recursing by nesting and looping over siblings.
 * An owned list added to a record must be visited there too, or copies would share it and nothing
 * would free it. The public functions at the end are mostly thin overloads over these templates.
 */
#include "components/autoconnection/rule_lists.h"

#include "components/autoconnection/component_catalog.h"
#include "fundora/misc.h"
#include "fundora/text.h"

namespace {

struct Property_s {
    const char* label;
    int ofConnections, ofDefaults, valueType;
    const char* text;
    double lower = autoJointUndefined, upper = autoJointUndefined;
};
constexpr Property_s properties[] = {
#include "components/autoconnection/rule_properties.inc"
};

// The position is the framing number, counted from 1: 3 is beam to column web with 2, 1, 1. Files
// store that number, so a reordered table would give their rules to another framing.
constexpr struct {
    const char* label;
    int primary, secondary, face;
} framings[] = {{"albl_beam_to_beam_web", 1, 1, 1},      {"albl_beam_to_beam_flange", 1, 1, 2}, {"albl_beam_to_column_web", 2, 1, 1},
                {"albl_beam_to_column_flange", 2, 1, 2}, {"albl_beam_splice", 1, 1, 0},         {"albl_column_splice", 2, 2, 0}};

// A negative code matches no row, even one that holds the same number.
const Property_s* findProperty(int kind, int code) {
    for (const Property_s& one : properties)
        if (code >= 0 && code == (kind == autoJointConnections ? one.ofConnections : one.ofDefaults)) return &one;
    return nullptr;
}

// The lists that a record owns.
void forLists(autoJointRule_t&, auto) {}
void forLists(autoJointParameter_t&, auto) {}
void forLists(autoJointNode_t& node, auto visit) {
    visit(node.rules);
    visit(node.parameters);
    visit(node.children);
}
void forLists(autoJointRoot_t& root, auto visit) {
    for (autoJointBranch_t& branch : root.branches) visit(branch.nodes);
    for (autoJointGroup_t& group : root.groups)
        for (autoJointJoint_t& joint : group.joints) {
            visit(joint.parameters);
            visit(joint.nodes);
        }
}

template <class Record>
Record* copyList(const Record* list);

template <class Record>
Record* copyOne(const Record& record, Record* previous) {
    // The plain copy still points at the original's sibling and lists. The sibling is cut off
    // next, and forLists then puts a copy in place of each owned list.
    auto* copy = new Record(record);
    copy->next = nullptr;
    if constexpr (requires { copy->previous; }) copy->previous = previous;
    if (previous) previous->next = copy;
    forLists(*copy, [](auto*& owned) { owned = copyList(owned); });
    return copy;
}

template <class Record>
Record* copyList(const Record* list) {
    Record *first = nullptr, *last = nullptr;
    for (; list; list = list->next) {
        last = copyOne(*list, last);
        if (!first) first = last;
    }
    return first;
}

template <class Record>
void freeList(Record*& list) {
    while (list) {
        // What the record owns goes first. The exchange then moves list on before the delete, so
        // the caller's pointer ends as null.
        forLists(*list, [](auto*& owned) { freeList(owned); });
        delete std::exchange(list, list->next);
    }
}

template <class Record>
void clearRows(Record* list) {
    for (; list; list = list->next) {
        if constexpr (requires { list->row; }) list->row = 0;
        forLists(*list, [](auto* owned) { clearRows(owned); });
    }
}

}  // namespace

const char* autoJointFramingLabel(int framing) { return framing < 1 || framing > 6 ? "albl_unknown_framing" : framings[framing - 1].label; }

const char* autoJointPropertyLabel(int kind, int property) {
    const Property_s* found = findProperty(kind, property);
    return found ? found->label : nullptr;
}

autoJointRule_t autoJointRuleTemplate(int kind, int property) {
    autoJointRule_t rule;
    rule.property = property;
    if (const Property_s* found = findProperty(kind, property)) {
        rule.valueType = found->valueType;
        rule.text = found->text;
        rule.lower = found->lower;
        rule.upper = found->upper;
    }
    return rule;
}

int autoJointUnitKind(int valueType) {
    // Type 2 and everything outside 0 to 7 give -1, for which autoJointValueText returns an empty
    // text.
    constexpr int kinds[] = {-2, 0, -1, 10, 5, 100, 122, 200};
    return valueType < 0 || valueType > 7 ? -1 : kinds[valueType];
}

std::string autoJointValueText(double value, int valueType) {
    if (value == autoJointUndefined || autoJointUnitKind(valueType) == -1) return {};
    // Type 0 has no decimals, the others have two: 12.5 becomes 12.50. The cut matters for huge
    // values, as %f can print some 300 digits.
    return tools::FormatText("%.*f", valueType ? 2 : 0, value).substr(0, 50);
}

autoJointRoot_t* autoJointNewRoot(const std::string& name, int kind) {
    auto* root = new autoJointRoot_t;
    root->kind = kind;
    root->name = tools::CutUtf8(name, 79);
    if (kind != autoJointConnections) return root;
    for (const auto& framing : framings) {
        autoJointBranch_t& branch = root->branches.emplace_back();
        // Counted after the branch was added, so the numbers run from 1 to 6.
        branch.framing = int(root->branches.size());
        branch.primary = framing.primary;
        branch.secondary = framing.secondary;
        branch.face = framing.face;
    }
    return root;
}

autoJointNode_t* autoJointNewNode(const std::string& name, int kind, int component, const autoJointParameter_t* files) {
    auto* node = new autoJointNode_t;
    node->name = name;
    node->kind = kind;
    node->component = component;
    node->parameters = files ? copyList(files) : autoJointNewFile(autoJointStandardFile(component));
    // Copied files bring along the rows of their source, which do not hold for the new node.
    clearRows(node->parameters);
    return node;
}

autoJointParameter_t* autoJointNewFile(const std::string& file) { return new autoJointParameter_t{0, file, nullptr}; }

// Appends a copy of this one rule; whatever follows it in its own list stays behind.
void autoJointAppendRule(autoJointRule_t*& list, const autoJointRule_t& rule) {
    autoJointRule_t** end = &list;
    while (*end) end = &(*end)->next;
    *end = copyOne<autoJointRule_t>(rule, nullptr);
}

autoJointNode_t* autoJointCopy(const autoJointNode_t& node) { return copyOne<autoJointNode_t>(node, nullptr); }
autoJointRoot_t* autoJointCopy(const autoJointRoot_t& root) { return copyOne<autoJointRoot_t>(root, nullptr); }
autoJointRoot_t* autoJointCopyList(const autoJointRoot_t* list) { return copyList(list); }

void autoJointClearRows(autoJointNode_t* list) { clearRows(list); }

void autoJointClearRows(autoJointRoot_t* list) {
    // This reaches the linked records only. Branches, groups and joints are held by value, so the
    // loop below resets their rows.
    clearRows(list);
    for (; list; list = list->next) {
        for (autoJointBranch_t& branch : list->branches) branch.row = 0;
        for (autoJointGroup_t& group : list->groups) {
            group.row = 0;
            for (autoJointJoint_t& joint : group.joints) joint.row = 0;
        }
    }
}

// One name for the four record types lets autoJointDelete in the header free whichever it was
// given.
void autoJointFree(autoJointRule_t*& list) { freeList(list); }
void autoJointFree(autoJointParameter_t*& list) { freeList(list); }
void autoJointFree(autoJointNode_t*& list) { freeList(list); }
void autoJointFree(autoJointRoot_t*& list) { freeList(list); }
