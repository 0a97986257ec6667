/*
 * Draws the working rules of one kind as rows of a setup dialog's tree and finds the record that
 * belongs to a row. Show rebuilds everything: it keeps typed names, open rows and the selection,
 * clears the control and inserts the records from the roots down. Insert draws children only below
 * rows that were open and puts an empty row below the others; Open meets that empty row and calls
 * Show again. Row numbers are kept in the records, so they survive a rebuild, while a record not
 * yet drawn has row 0 and cannot be found.
 */
#include "components/autoconnection/rule_tree.h"

#include "fundora/misc.h"

namespace {

// Walks the rules depth first and keeps the way to the current record in place, so that a hit
// leaves the whole path behind. An even row is looked up through the odd record before it: row 8
// gives record 7 with isConnection set, row 7 gives record 7 without.
class Search_c {
public:
    explicit Search_c(int row) : record(row - (row % 2 == 0)), isConnection(row % 2 == 0) {}

    bool In(autoJointRoot_t* list) {
        for (; list; list = list->next) {
            place = {.root = list};
            if (Is(list->row)) return true;
            for (autoJointBranch_t& branch : list->branches) {
                place.branch = &branch;
                if (Is(branch.row) || In(branch.nodes)) return true;
            }
            for (autoJointGroup_t& group : list->groups) {
                // Setting place anew drops the branch of the step before; left in, it would make
                // IsRoot and menuOf misjudge the row.
                place = {.root = list, .isGroup = true};
                if (Is(group.row)) return true;
                for (autoJointJoint_t& joint : group.joints) {
                    place = {.root = list, .joint = &joint};
                    if (Is(joint.row) || In(joint.parameters) || In(joint.nodes)) return true;
                }
            }
        }
        place = {};
        return false;
    }
    autoJointPlace_t place;

private:
    bool Is(int row) {
        if (row != record) return false;
        place.isConnection = isConnection;
        return true;
    }
    // The list comes by reference so that siblings points at the owner's own head pointer, through
    // which a command can replace the first node. Files are searched while node is still set,
    // which tells a rule's file from one directly below a joint.
    bool In(autoJointNode_t*& list) {
        for (autoJointNode_t* node = list; node; node = node->next) {
            place.siblings = &list;
            place.node = node;
            if (Is(node->row) || In(node->parameters) || In(node->children)) return true;
        }
        place.siblings = nullptr;
        place.node = nullptr;
        return false;
    }
    bool In(autoJointParameter_t*& list) {
        for (autoJointParameter_t* file = list; file; file = file->next)
            if (Is(file->row)) {
                place.files = &list;
                place.file = file;
                return true;
            }
        return false;
    }

    const int record;
    const bool isConnection;
};

// The order of the tests matters: a file's place also has a node or joint set, and a connection's
// has a node or branch.
const char* menuOf(const autoJointPlace_t& place) {
    if (!place.root || place.isGroup) return "empty_popup";
    if (place.file) return place.node ? "parameter_popup" : "parameter_without_node_popup";
    if (place.isConnection) return "connection_popup";
    if (place.node) return "rule_popup";
    return place.branch ? "branch_popup" : place.joint ? "joint_popup" : "root_popup";
}

}  // namespace

autoJointPlace_t autoJointFindRow(int kind, int row) {
    Search_c search(row);
    if (row > 0) search.In(autoJointRuleData().Of(kind).working);
    return search.place;
}

autoJointDialog_t autoJointSetupDialog(int kind) {
    if (kind == autoJointConnections) return {"diaAutoConnectionSetup", "autoconnection_tree"};
    if (diaIsDialogDisplayed("diaZoveVurazoruSetup")) return {"diaZoveVurazoruSetup", "zovevurazoru_tree"};
    return {"diaComponentsZoveVurazorUetup", "treeADComponentsSetup"};
}

autoJointTree_c::autoJointTree_c(int kind)
    : kind(kind),
      own(autoJointRuleData().Of(kind)),
      scope(autoJointSetupDialog(kind).dialog),
      control(autoJointSetupDialog(kind).tree, diaFindDialogObject(autoJointSetupDialog(kind).dialog)) {}

template <class Children>
void autoJointTree_c::Insert(int parent, int& row, const std::string& text, const char* bitmap, Children showChildren) {
    // The first drawing takes two numbers: with nextRow at 5 the record gets 5, row 6 is reserved
    // for what hangs below it, and nextRow becomes 7.
    if (!row) {
        row = own.nextRow;
        own.nextRow += 2;
    }
    control.InsertRow(parent, row, 0, text.c_str(), bitmap);
    if (opened.contains(row)) {
        showChildren(row);
        control.ExpandRow(row);
    } else {
        control.InsertRow(row, row + 1, 0, "", "");
    }
}

void autoJointTree_c::Show() {
    // Names, open rows and the selection must be read before Clear, which removes the rows that
    // hold them.
    TakeNames();
    opened.clear();
    for (int row = 1; row < own.nextRow; row += 2)
        if (control.IsRowOpened(row)) opened.insert(row);
    DString_c text;
    int selected = 0;
    if (own.nextRow > 1) control.GetSelectedRow(nullptr, &selected, nullptr, text);  // else other rules were shown
    control.Clear();
    if (kind == autoJointDefaults && std::string_view(autoJointSetupDialog(kind).tree) == "treeADComponentsSetup") {
        if (autoJointJoint_t* joint = autoJointRuleData().componentInSetup) ShowJoint(0, *joint);
    } else {
        for (autoJointRoot_t* root = own.working; root; root = root->next) ShowRoot(*root);
    }
    // A selected record that was deleted is not found again; no row is selected then and the menu
    // is the empty one.
    Select(selected);
}

void autoJointTree_c::ShowRoot(autoJointRoot_t& root) {
    Insert(0, root.row, root.name, "mdl_rule_group_24", [&](int row) {
        for (autoJointBranch_t& branch : root.branches)
            Insert(row, branch.row, diaGetLabelText(autoJointFramingLabel(branch.framing)), "mdl_framing_condition_24", [&](int inside) {
                branch.nodes ? ShowNodes(inside, branch.nodes) : ShowConnection(inside, branch.component, branch.missing);
            });
        for (autoJointGroup_t& group : root.groups)
            if (group.number != autoJointHiddenGroup && !group.joints.empty())
                Insert(row, group.row, group.name, "mdl_joint_page_24", [&](int inside) {
                    for (autoJointJoint_t& joint : group.joints) ShowJoint(inside, joint);
                });
    });
}

void autoJointTree_c::ShowJoint(int parent, autoJointJoint_t& joint) {
    Insert(parent, joint.row, joint.name, "mdl_connection_24",
           [&](int row) { joint.nodes ? ShowNodes(row, joint.nodes) : ShowFiles(row, joint.parameters); });
}

void autoJointTree_c::ShowNodes(int parent, autoJointNode_t* node) {
    for (; node; node = node->next)
        Insert(parent, node->row, node->name, kind == autoJointConnections ? "mdl_joint_page_24" : "mdl_rule_set_24", [&](int row) {
            if (node->children)
                ShowNodes(row, node->children);
            else if (kind == autoJointConnections)
                ShowConnection(row, node->component, node->missing);
            else
                ShowFiles(row, node->parameters);
        });
}

void autoJointTree_c::ShowFiles(int parent, autoJointParameter_t* file) {
    for (; file; file = file->next) {
        // A file has no row below it but still uses up two numbers, so that records stay odd.
        if (!file->row) {
            file->row = own.nextRow;
            own.nextRow += 2;
        }
        control.InsertRow(parent, file->row, 0, file->file.c_str(), "mdl_connection_attribute_file_24");
    }
}

void autoJointTree_c::ShowConnection(int parent, int component, const std::string& missing) {
    // The stored name appears only when component is 0 and missing has text; with both empty the
    // display name for 0 is used.
    const std::string name = component || missing.empty() ? autoJointDisplayName(component) : missing;
    control.InsertRow(parent, parent + 1, 0, name.c_str(), "mdl_connection_24");
}

void autoJointTree_c::TakeNames() {
    DString_c text;
    for (autoJointRoot_t* root = own.working; root; root = root->next) {
        if (!root->row || !control.GetRowText(root->row, text)) continue;
        if (text.IsEmpty())  // the file knows no rules without a name
            control.SetRow(0, root->row, FNK_BY_KEY, root->name.c_str());
        else
            root->name = tools::CutUtf8(text.String(), 79);
    }
}

void autoJointTree_c::Select(int row) {
    const autoJointPlace_t place = autoJointFindRow(kind, row);
    if (place.root) control.SelectRow(row);
    // TakeNames reads back the text of roots only, so other rows are not editable.
    control.SetEditable(place.IsRoot());
    const std::string prefix = kind == autoJointConnections ? "autoconnection_tree_" : "autodefault_tree_";
    control.SetPopupMenu((prefix + menuOf(place)).c_str());
}

void autoJointTree_c::Open(int row) {
    DString_c text;
    if (!control.ExpandRow(row)) return;
    // Show now sees the row as open and draws its real children in place of the empty row.
    if (control.GetRowText(row + 1, text) && text.IsEmpty()) Show();  // it has never been open
}

autoJointPlace_t autoJointTree_c::Selected() const {
    DString_c text;
    int row = 0;
    return control.GetSelectedRow(nullptr, &row, nullptr, text) ? autoJointFindRow(kind, row) : autoJointPlace_t();
}

void autoJointTree_c::Edit() {
    control.SetEditable(true);
    diaSendF2Key();
}
