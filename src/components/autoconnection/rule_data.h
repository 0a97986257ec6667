#pragma once

// The rule trees of the process. Setup dialogs edit the working lists; files and the model library get the committed ones.

#include <memory>
#include <string>

#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/rule_lists.h"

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
        int nextRow = 1;  // of the tree in the setup dialog
    };

    autoJointRuleData_c() = default;
    autoJointRuleData_c(const autoJointRuleData_c&) = delete;
    autoJointRuleData_c& operator=(const autoJointRuleData_c&) = delete;
    ~autoJointRuleData_c();

    Trees_s& Of(int kind) { return trees[kind == autoJointDefaults]; }
    void Commit(int kind, autoJointRoot_t* list);  // takes it over
    void Apply(int kind, bool apply);              // the working list becomes the committed one; false: the other way round
    void HandOver();                               // to the model library, which reads the committed lists in place
    bool Save(int kind);                           // into the model's folder; false: the old file is whole
    void Reload();

    autoJointJoint_t* componentInSetup = nullptr;  // of a working group
    autoJointRuleDataFileHandler_c files{*this};
    std::unique_ptr<autoJointFunctionCallWrapper_c> calls = std::make_unique<autoJointFunctionCallWrapper_c>();

private:
    Trees_s trees[2];
};

autoJointRuleData_c& autoJointRuleData();
