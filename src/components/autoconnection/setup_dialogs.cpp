/*
 * Shows and runs the dialogs for two kinds of joint rules, the connections and the defaults, with
 * the defaults shown either as a whole or for one component. Opening a dialog loads the rule
 * files, hands them over and shows the rule tree anew; Apply and OK take the names from the tree,
 * put the working list into force, save it and refresh the menus. The two defaults dialogs share
 * one working list, so the one that opens closes the other and carries its edits on. Which group
 * and component the component dialog shows is kept in shownDefaults between calls.
 */
#include "components/autoconnection/setup_dialogs.h"

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/rule_tree.h"
#include "components/autoconnection/rules_dialogs.h"
#include "components/autoconnection/settings_dialogs.h"

namespace {

constexpr char componentDialog[] = "diaComponentsZoveVurazorUetup", groupMenu[] = "optMnuComponentsADRoots";

// Outlives the dialog, so the next opening starts with the group chosen last. The group counts
// from 1.
struct {
    std::string title;
    int component = 0, group = 1;  // the place of the rule group
} shownDefaults;

autoJointRuleData_c& data() { return autoJointRuleData(); }

// The names are taken from the tree first, so that Apply and Save work with them. If saving fails
// the user gets a message, but the rules stay applied and the menus are refreshed all the same.
void apply(int kind) {
    if (autoJointTree_c tree(kind); tree) tree.TakeNames();
    data().Apply(kind, true);
    if (!data().Save(kind)) msgShowMessageDialog("dialog_err", "rules_not_saved");
    diaRefreshAutoConnectionMenus();
}

int applyAndClose(int kind) {
    apply(kind);
    diaCloseAutoJointRules(kind);
    return 0;
}

// The rules of another model, or those of a dialog that has just been opened.
void showAnew(int kind) {
    diaCloseAutoJointRules(kind);
    if (autoJointTree_c tree(kind); tree) tree.Show();
}

// The button setting is switched on just for this one dialog and off again whether or not it could
// be shown.
bool showDialog(const char* dialog) {
    kit_dau_setdlgminmaxbutton(1);
    const bool isShown = diaShowKitDialog(dialog, dialog, nullptr);
    kit_dau_setdlgminmaxbutton(0);
    return isShown;
}

// Both dialogs of the defaults edit the same list. The one that opens takes over what was changed in the other.
bool takeOver(const char* other) {
    // The names must be taken before the tree is closed. True tells the caller to go on with the
    // edited working list and not to reset it.
    if (!diaIsDialogDisplayed(other)) return false;
    if (autoJointTree_c tree(autoJointDefaults); tree) tree.TakeNames();
    diaCloseAutoJointRules(autoJointDefaults);
    return diaDeleteKitDialog(other);
}

int showSetup(int kind, const char* dialog, const char* other) {
    // Asked before showDialog, because afterwards the dialog counts as displayed in either case.
    const bool wasOpen = diaIsDialogDisplayed(dialog);
    const bool goesOn = !wasOpen && other && takeOver(other);
    if (!showDialog(dialog)) return 0;
    // A dialog that was open already keeps its list, with the edits not yet applied.
    if (wasOpen) return 1;
    data().files.Load(kind);
    data().HandOver();
    if (!goesOn) data().Apply(kind, false);
    showAnew(kind);
    return 1;
}

// Walks to the chosen group, two steps for group 3, and takes the first joint of the component
// there. The pointer leads into the working list, so it must be found again whenever that list or
// the group changes; it stays null if the list is too short.
void findComponent() {
    data().componentInSetup = nullptr;
    autoJointRoot_t* root = data().Of(autoJointDefaults).working;
    for (int place = 1; root && place < shownDefaults.group; ++place) root = root->next;
    if (!root) return;
    for (autoJointGroup_t& group : root->groups)
        for (autoJointJoint_t& joint : group.joints)
            if (joint.component == shownDefaults.component && !data().componentInSetup) data().componentInSetup = &joint;
}

void showComponent() {
    const diaCurrentDialogScope_c scope{componentDialog};
    if (!scope) return;
    std::vector<const char*> names;
    std::vector<int> places;
    for (const autoJointRoot_t* root = data().Of(autoJointDefaults).working; root; root = root->next) {
        names.push_back(root->name.c_str());
        places.push_back(int(places.size()) + 1);
    }
    // A remembered group 3 falls back to 1 when the list now has only two groups.
    if (shownDefaults.group > int(names.size())) shownDefaults.group = 1;
    diaSetOptionMenuInts(groupMenu, names.data(), places.data(), int(names.size()));
    diaSetFieldValue(groupMenu, &shownDefaults.group);
    diaSetFrameTitle(componentDialog, (diaGetLabelText("albl_ZoveVurazoru_Setup") + (" : " + shownDefaults.title)).c_str());
    findComponent();
    showAnew(autoJointDefaults);
    if (data().componentInSetup)
        if (autoJointTree_c tree(autoJointDefaults); tree) {
            // The row is read only after showAnew has shown the tree again.
            tree.Open(data().componentInSetup->row);
            tree.Select(data().componentInSetup->row);
        }
}

int diaDisplaySelectedADRootCB() {
    int group = 0;
    // The dialog scope ends with this statement; showComponent opens its own.
    if (const diaCurrentDialogScope_c scope{componentDialog}; !scope || !diaGetFieldValue(groupMenu, &group)) return 0;
    // Applied before the group changes, so that edits made in the group shown so far are kept.
    apply(autoJointDefaults);
    if (group > 0) shownDefaults.group = group;
    showComponent();
    return 1;
}

int diaApplyAutoconnectionSetupCB() {
    apply(autoJointConnections);
    return 0;
}

int diaApplyZoveVurazoruSetupCB() {
    apply(autoJointDefaults);
    return 0;
}

int diaChangeAutoconnectionStructCB() { return applyAndClose(autoJointConnections); }
int diaChangeZoveVurazoruStructCB() { return applyAndClose(autoJointDefaults); }

int diaCloseAutoConnectionRulesDialogCB() {
    diaCloseAutoJointRules(autoJointConnections);
    return 0;
}

int diaCloseZoveVurazoruRulesDialogCB() {
    diaCloseAutoJointRules(autoJointDefaults);
    return 0;
}

}  // namespace

int diaShowAutoConnectionSetupDialog() { return showSetup(autoJointConnections, "diaAutoConnectionSetup", nullptr); }
int diaShowZoveVurazoruSetupDialog() { return showSetup(autoJointDefaults, "diaZoveVurazoruSetup", componentDialog); }

// Switching components in an open dialog applies the edits of the previous one first. A component
// of 0 keeps the one shown before. The answer is whether the chosen group has a joint for the
// component, not whether the dialog is open.
bool diaShowComponentDefaults(const std::string& title, int component) {
    const bool wasOpen = diaIsDialogDisplayed(componentDialog);
    const bool goesOn = !wasOpen && takeOver("diaZoveVurazoruSetup");
    if (wasOpen) apply(autoJointDefaults);
    if (!showDialog(componentDialog)) return false;
    if (!wasOpen) {
        data().files.Load(autoJointDefaults);
        data().HandOver();
    }
    if (!wasOpen && !goesOn) data().Apply(autoJointDefaults, false);
    shownDefaults.title = title;
    if (component) shownDefaults.component = component;
    showComponent();
    return data().componentInSetup;
}

void diaShowRulesOfModel() {
    for (const int kind : {autoJointConnections, autoJointDefaults}) {
        data().Apply(kind, false);
        // The component dialog also needs its group menu and its joint looked up again, which
        // showAnew alone doesn't do.
        diaIsDialogDisplayed(componentDialog) && kind == autoJointDefaults ? showComponent() : showAnew(kind);
    }
}

DA_CALLBACK(diaDisplaySelectedADRootCB);
DA_CALLBACK(diaApplyAutoconnectionSetupCB);
DA_CALLBACK(diaApplyZoveVurazoruSetupCB);
DA_CALLBACK(diaChangeAutoconnectionStructCB);
DA_CALLBACK(diaChangeZoveVurazoruStructCB);
DA_CALLBACK(diaCloseAutoConnectionRulesDialogCB);
DA_CALLBACK(diaCloseZoveVurazoruRulesDialogCB);
