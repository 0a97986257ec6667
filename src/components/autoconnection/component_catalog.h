#pragma once

// Components as the rules know them. Numbers: 0 none, negative a plug-in, above autoJointCustom a custom component, else a built-in one.

#include <limits>
#include <string>
#include <vector>

#include "corpa/records/rule_trees.h"

constexpr int autoJointCustom = 1'000'000'000;
constexpr int autoJointOtherGroup = 1000, autoJointHiddenGroup = std::numeric_limits<int>::min();

int autoJointComponentOfText(const std::string& numberOrName);  // 0: unknown
std::string autoJointComponentName(int component);              // of a plug-in or custom component; else empty
std::string autoJointDisplayName(int component);
std::string autoJointFileExtension(int component);
std::string autoJointStandardFile(int component);

// A new group of defaults, which the caller owns: all components by toolbars, each with its standard file.
autoJointRoot_t* autoJointNewCatalog(const std::string& name);
void autoJointAddNamedComponents(autoJointRoot_t&);  // plug-ins and custom components that it lacks

// What the rules ask the dialog kit, so that they can run without it.
class autoJointFunctionCallWrapper_c {
public:
    struct Button_s {
        int component;
        std::string tip, bitmap;
    };
    struct Toolbar_s {
        int number;
        std::string title;
        bool isUsers;
        std::vector<Button_s> buttons;
    };

    virtual ~autoJointFunctionCallWrapper_c() = default;
    virtual std::vector<Toolbar_s> JointToolbars() const;
    virtual std::vector<Button_s> ComponentActions() const;  // of connections and details
};
