// What the menus, buttons and rows of the setup dialogs do. A menu's command gets "dialog;tree", that of a button its dialog.

#include <string_view>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "components/autoconnection/rule_tree.h"
#include "components/autoconnection/rules_dialogs.h"
#include "components/autoconnection/setup_dialogs.h"
#include "components/editor/catalog_picker.h"
#include "dialogs/object/choice_list.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/engine/records.h"
#include "model/components/dialog_values.h"

namespace {

// A menu's "dialog;tree" works too, since only the start of the dialog's name is compared; a
// tree's name must match in full. Anything else, an empty name included, counts as defaults.
int kindOf(std::string_view name) {  // of the dialog or the tree
    return name.starts_with("diaAutoConnection") || name == "autoconnection_tree" ? autoJointConnections : autoJointDefaults;
}

void insertRoot(autoJointTree_c& tree, autoJointRoot_t* before, autoJointRoot_t* added) {
    autoJointInsert(tree.own.working, before, added, autoJointBefore);
    // Show gives the new record its row number; before that it is 0 and Select would find nothing.
    tree.Show();
    tree.Select(added->row);
}

void insertNode(autoJointTree_c& tree, const autoJointPlace_t& place, autoJointNode_t* added) {
    autoJointInsert(*place.siblings, place.node, added, autoJointBefore);
    tree.Show();
    tree.Select(added->row);
}

autoJointRoot_t* newRoot(int kind) {
    const std::string name = diaGetLabelText("albl_New");
    return kind == autoJointConnections ? autoJointNewRoot(name, kind) : autoJointNewCatalog(name);
}

// What a new rule begins with is what its parent or neighbour leads to.
template <class Record>
autoJointNode_t* newNode(const char* label, int kind, const Record& from) {
    const autoJointParameter_t* files = nullptr;
    if constexpr (requires { from.parameters; }) files = from.parameters;
    autoJointNode_t* node = autoJointNewNode(diaGetLabelText(label), kind, from.component, files);
    node->missing = from.missing;
    return node;
}

void addBefore(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (place.IsRoot()) insertRoot(tree, place.root, newRoot(tree.kind));
    if (place.IsNode()) insertNode(tree, place, newNode("albl_New", tree.kind, *place.node));
}

int rowOf(const autoJointPlace_t& place) {
    return place.node ? place.node->row : place.branch ? place.branch->row : place.joint ? place.joint->row : place.root->row;
}

void addBelow(autoJointTree_c& tree, const autoJointPlace_t& place) {
    const auto add = [&](autoJointNode_t*& list, const auto& parent) {
        // A record with rules below it no longer shows its own connection or files. The first call
        // therefore adds two rules that both start from what the parent leads to: a branch without
        // nodes that leads to component 5 gets a default and a new rule, each leading to 5. Later
        // calls add just the new one.
        if (!list) autoJointInsert<autoJointNode_t>(list, nullptr, newNode("albl_Default", tree.kind, parent), autoJointAtEnd);
        autoJointInsert<autoJointNode_t>(list, nullptr, newNode("albl_New", tree.kind, parent), autoJointBefore);
        tree.Show();
        // Needed for a parent that was closed: Show gave it only an empty row, and Open draws the
        // children and so numbers them.
        tree.Open(rowOf(place));
        tree.Select(rowOf(place));
    };
    if (place.file || place.isConnection) return;
    if (place.node)
        add(place.node->children, *place.node);
    else if (place.branch)
        add(place.branch->nodes, *place.branch);
    else if (place.joint)
        add(place.joint->nodes, *place.joint);
}

// Needs no neighbour, so it also works in an empty tree; onTree lets it run without a selection.
void addTree(autoJointTree_c& tree, const autoJointPlace_t&) { insertRoot(tree, nullptr, newRoot(tree.kind)); }

void remove(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (place.file) {
        const bool isOnly = !(*place.files)->next;
        // Files directly below a joint stay; only those of a rule can be deleted, and its last one
        // cannot.
        if (!place.node) return;
        if (isOnly) {
            msgShowByMode("info", "rule_needs_settings", msgPromptAndBell);
            return;
        }
        // Finds the pointer that leads to the file, be it the list's head or a next field. With
        // files A, B, C and B removed, A's next becomes C, and B's next becomes null so that
        // freeing B cannot reach C.
        autoJointParameter_t** link = place.files;
        while (*link != place.file) link = &(*link)->next;
        *link = std::exchange(place.file->next, nullptr);
        autoJointParameter_t* removed = place.file;
        autoJointFree(removed);
    } else if (place.IsNode()) {
        autoJointDelete(*place.siblings, place.node);
    } else if (place.IsRoot()) {
        autoJointDelete(tree.own.working, place.root);
    }
    tree.Show();
}

void copy(autoJointTree_c& tree, const autoJointPlace_t& place) {
    // Checked first so that a row that cannot be copied leaves an earlier copy alone. After it the
    // copies of both kinds are freed, and one root or one node is kept.
    if (!place.IsRoot() && !place.IsNode()) return;
    for (const int kind : {autoJointConnections, autoJointDefaults}) {
        autoJointFree(autoJointRuleData().Of(kind).copiedRoot);
        autoJointFree(autoJointRuleData().Of(kind).copiedNode);
    }
    // Row numbers are cleared because Search_c would stop at the first of two records with the
    // same number; what is pasted gets numbers of its own in Show.
    if (place.node)
        autoJointClearRows(tree.own.copiedNode = autoJointCopy(*place.node));
    else
        autoJointClearRows(tree.own.copiedRoot = autoJointCopy(*place.root));
}

// The saved settings of one component are no use to another.
void adopt(autoJointNode_t* list, int component) {
    const std::string extension = autoJointFileExtension(component);
    for (; list; list = list->next) {
        adopt(list->children, component);
        list->component = component;
        // A single file with another extension is enough to replace the whole list by the standard
        // file. So is an empty list, as isOwn starts false then.
        bool isOwn = list->parameters;
        for (const autoJointParameter_t* file = list->parameters; file; file = file->next) isOwn &= file->file.ends_with(extension);
        if (!isOwn) {
            autoJointFree(list->parameters);
            list->parameters = autoJointNewFile(autoJointStandardFile(component));
        }
    }
}

// A copy of the copy goes into the tree, so the same record can be pasted again. Below a joint the
// rules are fitted to its component first.
void paste(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (place.IsRoot() && tree.own.copiedRoot) insertRoot(tree, place.root, autoJointCopy(*tree.own.copiedRoot));
    if (!place.IsNode() || !tree.own.copiedNode) return;
    autoJointNode_t* pasted = autoJointCopy(*tree.own.copiedNode);
    if (place.joint) adopt(pasted, place.joint->component);
    insertNode(tree, place, pasted);
}

// Moves a record within its own list. No Select is needed: Show brings the selection back by row
// number, and the number moves with the record.
template <bool Up>
void move(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (place.file       ? autoJointMove(*place.files, place.file, Up)
        : place.IsNode() ? autoJointMove(*place.siblings, place.node, Up)
                         : place.IsRoot() && autoJointMove(tree.own.working, place.root, Up))
        tree.Show();
}

void rename(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (place.IsRoot()) tree.Edit();
}

void editNode(autoJointTree_c& tree, const autoJointPlace_t& place) {
    // The row number is handed over, not the node, so that the rules dialog can look it up again
    // and notice a deleted rule.
    if (place.IsNode()) diaShowAutoJointRules(tree.kind, place.node->row);
}

void setConnection(autoJointTree_c& tree, const autoJointPlace_t& place, int component) {
    if (!place.isConnection || tree.kind != autoJointConnections) return;
    const auto set = [component](auto& record) {
        record.component = component;
        // Otherwise ShowConnection would go on showing the missing name after component is set to
        // 0.
        record.missing.clear();
    };
    place.node ? set(*place.node) : set(*place.branch);
    tree.Show();
}

void noConnection(autoJointTree_c& tree, const autoJointPlace_t& place) { setConnection(tree, place, 0); }

void pickConnection(autoJointTree_c&, const autoJointPlace_t& place) {
    if (place.isConnection) diaOpenComponentCatalogPicker("RETURN_SELECTED_ELEMENT_FOR_AC");
}

void selectFile(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (!place.file) return;
    const std::string extension = autoJointFileExtension(place.joint->component);
    std::vector<std::string> files;
    for (const std::string& name : ListAttributeFilesToVector(extension))
        if (name != " ") files.push_back(name + extension);
    // Keeps kind and row instead of pointers, so that a choice made after this tree object is gone
    // or the file is deleted does no harm: the tree is opened anew, the row looked up, and the
    // choice dropped when either fails.
    const auto take = [kind = tree.kind, row = place.file->row](const std::string& chosen) {
        autoJointTree_c shown(kind);
        const autoJointPlace_t waiting = shown ? autoJointFindRow(kind, row) : autoJointPlace_t();
        if (waiting.file) {
            waiting.file->file = chosen;
            shown.Show();
        }
    };
    diaShowChoiceList("albl_attribute_file_list", files, place.file->file, take);
}

void addFile(autoJointTree_c& tree, const autoJointPlace_t& place) {
    if (!place.file || !place.node) return;
    autoJointParameter_t* last = place.file;
    while (last->next) last = last->next;
    // The new entry starts as a repeat of the selected file and is in the list before a choice is
    // made, so without one it keeps that name. Show must come next to give it the row by which
    // selectFile finds it later.
    last->next = autoJointNewFile(place.file->file);
    tree.Show();
    tree.Select(last->next->row);
    selectFile(tree, tree.Selected());
}

// The settings in the component's own dialog: there they can be changed and saved, but not used for new components.
void editFile(autoJointTree_c&, const autoJointPlace_t& place) {
    if (!place.file || !place.joint->component) return;
    const int component = place.joint->component;
    const jointDialogScope_c restoring;
    // Numbers between 0 and autoJointCustom open by class; the rest, negative ones included, open
    // by name and need one.
    const bool isBuiltIn = component > 0 && component < autoJointCustom;
    const std::string name = autoJointComponentName(component);
    if (isBuiltIn ? !dia_set_object_dialog_class("joint", component) || !dia_open_object_dialog_by_name("joint")
                  : name.empty() || !dia_open_component_dialog_by_name(name.c_str(), 0))
        return;
    if (const diaCurrentDialogScope_c scope{od_sub_dialog_kit_name(1).c_str()}; scope && isBuiltIn)
        for (const char* button : {"OK_button", "apply_button"}) diaSetFieldAttributeFlag(button, diaFieldSensitive, false);
    od_read_attribute_file_to_dial(place.file->file);
    for (const int subDialog : {1, 2, 3}) od_set_dialog_fieldvalues(od_sub_dialog_kit_name(subDialog), subDialog);
}

// Each command becomes a callback of its own through the template argument. Nothing is done when
// the dialog is not open. Typed names are taken over before the command runs, so that a copied
// root, for one, has its new name.
template <void (*Command)(autoJointTree_c&, const autoJointPlace_t&)>
int onTree(const char* dialogAndTree) {
    autoJointTree_c tree(kindOf(dialogAndTree ? dialogAndTree : ""));
    if (!tree) return 0;
    tree.TakeNames();
    const autoJointPlace_t place = tree.Selected();
    if (place.root || Command == addTree) Command(tree, place);
    return 0;
}

// --- Rows: clicked, opened, activated

int diaAutoConnectionSetupTreeCB(const char*, const char* name, int row) {
    if (autoJointTree_c tree(kindOf(name ? name : "")); tree) {
        tree.TakeNames();
        tree.Select(row);
    }
    return 0;
}

int diaTreeOpenNodeCB(const char*, const char* name, int row) {
    if (autoJointTree_c tree(kindOf(name ? name : "")); tree) tree.Open(row);
    return 0;
}

int diaTreeSelectACB(const char*, const char* name, int row) {
    autoJointTree_c tree(kindOf(name ? name : ""));
    if (!tree) return 0;
    // Each of the two calls below turns away rows that are not its own, so the row's type decides
    // what opens.
    const autoJointPlace_t place = autoJointFindRow(tree.kind, row);
    pickConnection(tree, place);
    selectFile(tree, place);
    return 0;
}

}  // namespace

int diaAutoConnectionSetPickedComponent(int component) {
    autoJointTree_c tree(autoJointConnections);
    // Component 0 is refused here, as noConnection does that job. The row that counts is the one
    // selected now, not when the picker opened, and 1 comes back even if it is no connection row.
    if (!component || !tree) return 0;
    setConnection(tree, tree.Selected(), component);
    return 1;
}

DA_CALLBACK(diaAutoConnectionSetupTreeCB);
DA_CALLBACK(diaTreeOpenNodeCB);
DA_CALLBACK(diaTreeSelectACB);
DA_CALLBACK_AS(diaAddTreeCB, onTree<addTree>);
// Root and node callbacks share their commands: the selected row decides what is done, not the
// callback's name.
DA_CALLBACK_AS(diaAddRootCB, onTree<addBefore>);
DA_CALLBACK_AS(diaAddNodeCB, onTree<addBefore>);
DA_CALLBACK_AS(diaAddChildNodeCB, onTree<addBelow>);
DA_CALLBACK_AS(diaDeleteRootCB, onTree<remove>);
DA_CALLBACK_AS(diaDeleteNodeCB, onTree<remove>);
DA_CALLBACK_AS(diaDeleteParameterCB, onTree<remove>);
DA_CALLBACK_AS(diaCopyRootCB, onTree<copy>);
DA_CALLBACK_AS(diaCopyNodeCB, onTree<copy>);
DA_CALLBACK_AS(diaPasteRootCB, onTree<paste>);
DA_CALLBACK_AS(diaPasteNodeCB, onTree<paste>);
DA_CALLBACK_AS(diaMoveRootUpCB, onTree<move<true>>);
DA_CALLBACK_AS(diaMoveNodeUpCB, onTree<move<true>>);
DA_CALLBACK_AS(diaMoveParameterUpCB, onTree<move<true>>);
DA_CALLBACK_AS(diaMoveRootDownCB, onTree<move<false>>);
DA_CALLBACK_AS(diaMoveNodeDownCB, onTree<move<false>>);
DA_CALLBACK_AS(diaMoveParameterDownCB, onTree<move<false>>);
DA_CALLBACK_AS(diaRenameRootCB, onTree<rename>);
DA_CALLBACK_AS(diaEditNodeCB, onTree<editNode>);
DA_CALLBACK_AS(diaEditJointCB, onTree<pickConnection>);
DA_CALLBACK_AS(diaSelectNoConnectionCB, onTree<noConnection>);
DA_CALLBACK_AS(diaSelectParameterCB, onTree<selectFile>);
DA_CALLBACK_AS(diaEditParameterCB, onTree<editFile>);
DA_CALLBACK_AS(diaAdditionalParameterCB, onTree<addFile>);
