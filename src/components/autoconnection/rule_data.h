#pragma once

// The rule trees of the process. Setup dialogs edit the working lists; files and the model library get the committed ones.

#include <map>
#include <memory>
#include <string>

#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/rule_lists.h"

struct autoJointSelection_t {  // what was clicked last in a setup tree
    autoJointNode_t *node = nullptr, **siblings = nullptr;
    int* component = nullptr;  // of a connection's row
    int componentOfFile = 0;
    std::string *file = nullptr, *rootName = nullptr;
    autoJointRoot_t* root = nullptr;
    autoJointBranch_t* branch = nullptr;
    int row = 0;
};

class autoJointRuleData_c;

class autoJointRuleDataFileHandler_c {  // reads each file once
public:
    explicit autoJointRuleDataFileHandler_c(autoJointRuleData_c& owner) : owner(owner) {}
    bool Load(int kind);  // and hands it over. False: missing or unsound, and the committed list is empty
    void Reset() { isLoaded[0] = isLoaded[1] = false; }

private:
    autoJointRuleData_c& owner;
    bool isLoaded[2] = {};
};

class autoJointRuleData_c {
public:
    struct Trees_s {
        autoJointRoot_t *committed = nullptr, *working = nullptr, *copiedRoot = nullptr;
        autoJointNode_t* copiedNode = nullptr;
        autoJointSelection_t selection;
    };

    autoJointRuleData_c() = default;
    autoJointRuleData_c(const autoJointRuleData_c&) = delete;
    autoJointRuleData_c& operator=(const autoJointRuleData_c&) = delete;
    ~autoJointRuleData_c();

    Trees_s& Of(int kind) { return trees[kind == autoJointDefaults]; }
    void Commit(int kind, autoJointRoot_t* list);  // takes it over
    void Apply(int kind, bool apply);              // false cancels
    void HandOver();                               // to the model library, which reads the committed lists in place
    bool Save(int kind);                           // into the model's folder; false: the old file is whole
    void Reload();

    autoJointJoint_t* componentInSetup = nullptr;  // of a working group
    autoJointNode_t** foundSiblings = nullptr;     // of the node that was last found by its row
    std::map<std::string, int> nextRows;           // by the name of the tree
    autoJointRuleDataFileHandler_c files{*this};
    std::unique_ptr<autoJointFunctionCallWrapper_c> calls = std::make_unique<autoJointFunctionCallWrapper_c>();

private:
    Trees_s trees[2];
};

autoJointRuleData_c& autoJointRuleData();
