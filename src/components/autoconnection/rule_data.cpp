/*
 * Loads each rule file on first demand, hands its list to the model library and moves copies
 * between the committed and the working side. Commit is the one way in for a new committed list,
 * both from Load and from Apply. Of turns a kind into an index, so whatever is not
 * autoJointDefaults lands on the connections.
 */
#include "components/autoconnection/rule_data.h"

#include "base/attributes/attribute_lists.h"
#include "base/model_library.h"
#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/rule_files.h"
#include "components/autoconnection/rule_roots.h"
#include "plana/drawings.h"

namespace {

std::string pathOf(int kind, const char* mode) {
    return drawings::Drawings_i::Get()->FindAttributeFile(kind == autoJointDefaults ? "defaults.zxt" : "rules.zxt", "attributes", mode);
}

}  // namespace

bool autoJointRuleDataFileHandler_c::Load(int kind) {
    // The flag is set before the read, so a file that failed is not tried again until Reset. Its
    // null list is still committed and empties the tree.
    if (std::exchange(isLoaded[kind == autoJointDefaults], true)) return true;
    autoJointRoot_t* list = nullptr;
    const bool isRead = autoJointReadFile(pathOf(kind, "rb"), kind, list);
    owner.Commit(kind, list);
    return isRead;
}

autoJointRuleData_c::~autoJointRuleData_c() {
    for (Trees_s& one : trees) {
        autoJointFree(one.committed);
        autoJointFree(one.working);
        autoJointFree(one.copiedRoot);
        autoJointFree(one.copiedNode);
    }
}

void autoJointRuleData_c::Commit(int kind, autoJointRoot_t* list) {
    std::swap(Of(kind).committed, list);
    // The library must get the new pointers before the old list, now in the parameter, is freed,
    // or it would read freed records.
    HandOver();
    autoJointFree(list);
}

void autoJointRuleData_c::Apply(int kind, bool apply) {
    Trees_s& own = Of(kind);
    if (apply) {
        Commit(kind, autoJointCopyList(own.working));
        autoJointClearRows(own.committed);
        return;
    }
    // It points into the working list that is freed next.
    if (kind == autoJointDefaults) componentInSetup = nullptr;
    autoJointFree(own.working);
    own.working = autoJointCopyList(own.committed);
    own.nextRow = 1;
    for (autoJointRoot_t* root = kind == autoJointDefaults ? own.working : nullptr; root; root = root->next)
        autoJointAddNamedComponents(*root);  // that have come since the rules were read
}

void autoJointRuleData_c::HandOver() { models().SetRuleTrees(Of(autoJointConnections).committed, Of(autoJointDefaults).committed); }

bool autoJointRuleData_c::Save(int kind) {
    ClearAttributeFileCache();
    return autoJointWriteFile(pathOf(kind, "wbz"), Of(kind).committed);
}

void autoJointRuleData_c::Reload() {
    // Without this, Load would return at once and keep the old lists.
    files.Reset();
    files.Load(autoJointConnections);
    files.Load(autoJointDefaults);
}

autoJointRuleData_c& autoJointRuleData() {
    static autoJointRuleData_c data;
    return data;
}

std::vector<std::string> diaGetRuleRootNames(int kind) {
    autoJointRuleData().files.Load(kind);
    std::vector<std::string> names;
    for (const autoJointRoot_t* root = autoJointRuleData().Of(kind).committed; root; root = root->next) names.push_back(root->name);
    return names;
}
