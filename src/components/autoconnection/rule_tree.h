#pragma once

// The working rules of a kind as the tree of their setup dialog.
//
// A record keeps the odd number of its row. The even number after it is the row of the connection that a rule without rules below it leads
// to, or an empty row that lets the user open a closed one.

#include <set>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "components/autoconnection/rule_data.h"
#include "dialogs/controls/tree_control.h"

struct autoJointPlace_t {  // the way to a row; the last that is set is its own record
    autoJointRoot_t* root = nullptr;
    autoJointBranch_t* branch = nullptr;
    autoJointJoint_t* joint = nullptr;
    autoJointNode_t **siblings = nullptr, *node = nullptr;
    autoJointParameter_t **files = nullptr, *file = nullptr;
    bool isGroup = false, isConnection = false;

    bool IsRoot() const { return root && !isGroup && !branch && !joint; }
    bool IsNode() const { return node && !file && !isConnection; }
};
autoJointPlace_t autoJointFindRow(int kind, int row);  // without a root: there is none

struct autoJointDialog_t {
    const char *dialog, *tree;
};
autoJointDialog_t autoJointSetupDialog(int kind);  // of the defaults there are two, of which one is open

class autoJointTree_c {  // its dialog is the current one while this lives
public:
    explicit autoJointTree_c(int kind);
    explicit operator bool() const { return bool(scope); }  // it is open

    void Show();           // all rows; those that were open are so again
    void TakeNames();      // that the user has typed for rule sets and groups
    void Select(int row);  // with the menu that fits
    void Open(int row);
    autoJointPlace_t Selected() const;  // without a root: nothing is
    void Edit();                        // the text of the selected row

    const int kind;
    autoJointRuleData_c::Trees_s& own;

private:
    template <class Children>
    void Insert(int parent, int& row, const std::string& text, const char* bitmap, Children);
    void ShowRoot(autoJointRoot_t&);
    void ShowJoint(int parent, autoJointJoint_t&);
    void ShowNodes(int parent, autoJointNode_t* list);
    void ShowFiles(int parent, autoJointParameter_t* list);
    void ShowConnection(int parent, int component, const std::string& missing);

    diaCurrentDialogScope_c scope;
    diaCommonTreeControl_ci control;
    std::set<int> opened;
};
