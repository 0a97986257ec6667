/*
 * Creates the toolbars, actions and buttons through which components are started. Entries of the
 * component list are turned into a label, a command and a parameter, and od_create_action_button
 * makes the kit objects from these. An action is created once under its name and put into its
 * groups, and toolbuttons refer to it by that name. Toolbar 0 means that no button is wanted,
 * while the actions are still created, so they exist without a visible toolbar.
 */
#include "dialogs/object/connections/toolbar_buttons.h"

#include <algorithm>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/frame/about_dialog.h"
#include "dialogs/frame/toolbars.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "dialogs/object/engine/building.h"

namespace {

// The last number is a limit and an offset at once: system macros lie above it and are shown
// without it.
constexpr int root = 1, atEnd = 4, firstSystemMacro = 1000000;
constexpr char detailing[] = "detailing_grp";

bool isSystemMacro(const od_component_entry_s& entry) {
    return entry.kind && entry.number < 10000000 && models().GetComponentNumber(entry.number) > firstSystemMacro;
}

bool isDetail(const od_component_entry_s& entry) { return models().GetComponentNumber(entry.number) >= 1000; }
// The condition counts as 1 or 0, so a system macro with the number 1000014 is shown as 14, and
// other entries keep their number.
std::string shownNumber(const od_component_entry_s& entry) {
    return std::to_string(entry.number - isSystemMacro(entry) * firstSystemMacro);
}
// Cuts the ending and whatever follows it; a name without it stays whole.
std::string bitmapOf(const od_component_entry_s& entry) { return entry.bitmap.substr(0, entry.bitmap.find(".xbm")); }

// Negative rows come first in this order, which matters to od_add_component_buttons.
void sortEntries(std::span<od_component_entry_s> entries) {
    std::ranges::sort(entries, {}, [](const od_component_entry_s& entry) { return std::tie(entry.row, entry.column, entry.place); });
}

void loadBitmaps(const std::string& name) {
    // The icon size is a setting of the whole kit, so it is changed for each of the two loads and
    // put back at the end.
    const bool areLarge = diaGetLargeIcons();
    diaSetLargeIcons(false);
    dau_loadbitmap(name.c_str(), "toolbar");
    diaSetLargeIcons(true);
    dau_loadbitmap(od_large_bitmap_name(name).c_str(), "toolbar");
    diaSetLargeIcons(areLarge);
}

int createStarter(int parent, const char* kitClass, const std::string& name, const od_button_s& button) {
    // Indexed by the button's kind, so the order has to match Kind_e.
    constexpr const char* targets[] = {"COMMAND", "CALLBACK", "PCALLBACK"};
    loadBitmaps(button.bitmap);
    return dao_createobject(parent, kitClass, name.c_str(), atEnd,
                            {{targets[button.kind], button.target},
                             {button.kind == button.Command ? "COMMANDPARAMETER" : "CALLBACKPARAMETER", button.parameter},
                             {"BITMAP", button.bitmap},
                             {"LABEL", button.tip},
                             {"TIP", button.tip}});
}

void addToGroup(const std::string& name, const char* type, const std::string& action) {
    if (name.empty()) return;
    // The group is created on first use. The loop asks for one item after another until the kit
    // has no more, and an action that is already there isn't added twice.
    int group = kit_dao_findobject(root, "group", name.c_str(), 0);
    if (!group) group = dao_createobject(root, "group", name.c_str(), atEnd, {{"TYPE", type}});
    std::string item;
    for (int place = 0; dao_getattributes(group, {{"ITEMS", &item, place}}) == FNK_ERROR_OK; ++place)
        if (item == action) return;
    dao_addattribute(group, "ITEMS", action);
}

void addSeparator(int toolbar) {
    if (toolbar) dao_createobject(toolbar, "separator", "separator", atEnd, {});
}

int createWithPicturesOf(const od_component_entry_s& component, int toolbar, const od_button_s& button) {
    // The order matters: this scope begins before another component is selected, and the one for
    // the pictures begins after that. Both last until the button has been created, and they end in
    // reverse order.
    const jointCurrentScope_c restoring;
    jointSelectDialogObject(component.kind ? "macro" : "joint", component.number);
    const odResourceScope_c pictures;
    return od_create_action_button(toolbar, button);
}

// Whatever isn't "BACK" steps forward.
int stepPage(const char* direction) { return od_step_component_toolbar_cb(direction == std::string_view("BACK") ? -1 : 1); }

}  // namespace

// --- Names

std::string od_component_label(const od_component_entry_s& entry) {
    // System macros have to be asked first, because their kind is not 0 either and they would pass
    // as plain macros.
    return (isSystemMacro(entry) ? "System Macro " : entry.kind ? "Macro " : isDetail(entry) ? "Detail " : "Joint ") + shownNumber(entry);
}

std::string od_component_command(const od_component_entry_s& entry) {
    if (entry.kind) return "ail_create_macro";
    // Details are told by their component number, from 1000 on. Among the others, those with 0 or
    // 1 secondaries take the command for one.
    return isDetail(entry) ? "ail_create_detail" : entry.secondaries < 2 ? "ail_create_joint_by_one_sec" : "ail_create_joint_by_many_secs";
}

std::string od_component_parameter(const od_component_entry_s& entry) {  // those of other applications go by their whole number
    constexpr int firstOfApplications = 10000000;
    // A number of 1000014 with kind 2 gives "S14" if isSystemMacro accepts it. From 10000000 on
    // there is neither a prefix nor an offset.
    return (entry.kind == 2 && entry.number < firstOfApplications ? "S" : "") + shownNumber(entry);
}

// The text is looked up by the name without its spaces, and the name itself is the default: page 3
// of "Joint Page " has the key "JointPage3" and the default "Joint Page 3". Number 0 adds nothing.
std::string od_page_group_name(const std::string& text, int number) {
    const std::string name = number ? text + std::to_string(number) : text;
    std::string key = name;
    std::erase(key, ' ');
    return msgGetTextOrDefault("j_d", key, name);
}

std::string od_large_bitmap_name(const std::string& bitmap) {
    std::string name = bitmap;
    if (const size_t ending = name.find(".bmp"); ending != name.npos) return name.erase(ending, 4) + "_big.bmp";
    const size_t dot = name.rfind('.');
    // A dot counts as the start of an ending only if no slash follows it: "a.xbm" becomes
    // "a_big.xbm", but "dir.x/pic" becomes "dir.x/pic_big".
    return dot == name.npos || name.find_first_of("\\/", dot) != name.npos ? name + "_big" : name.insert(dot, "_big");
}

std::string od_joint_toolbar_title(int page) { return diaGetLabelText("albl_Joint_toolbar") + (' ' + std::to_string(page)); }

// --- Buttons

int od_create_action_button(int toolbar, const od_button_s& button) {
    if (button.name.empty()) return 0;
    // Without an action the button carries the command itself, so there is nothing to create when
    // there is no toolbar.
    if (button.action.empty()) return toolbar ? createStarter(toolbar, "toolbutton", button.name, button) : 0;
    // The first button with this action decides what it does. A later one of the same action name
    // adds only its groups and its own toolbutton.
    if (!kit_dao_findobject(root, "action", button.action.c_str(), 0)) createStarter(root, "action", button.action, button);
    addToGroup(button.actionGroup, "ACTIONGROUP", button.action);
    addToGroup(button.functionGroup, "FUNCTIONGROUP", button.action);
    if (!toolbar) return 0;
    return dao_createobject(toolbar, "toolbutton", button.name.c_str(), atEnd,
                            {{"ACTION", button.action}, {"BITMAP", button.bitmap}, {"TIP", button.tip}});
}

// The toolbar starts hidden. A frame, if one is given, refers to it by name, so it has to be
// created first. 0 means there is none.
int od_create_toolbar(const char* frame, const char* name, const char* title, const char* side, int row) {
    if (!name) return 0;
    const int toolbar = dao_createobject(root, "toolbar", name, atEnd,
                                         {{"ATTACH", side ? side : "UP"},
                                          {"SIDE", side},
                                          {"TITLE", title ? title : ""},
                                          {"ROW", row},
                                          {"VISIBLE", "FALSE"},
                                          {"ACTIVATECALLBACK", "acmdToolBarDoubleClickCB"}});
    if (toolbar && frame) kit_dao_setattributes(kit_dao_findobject(root, "frame", frame, 0), {{"TOOLBAR", name}});
    return toolbar;
}

int od_create_joint_toolbar(const char* frame, const char* name, const char* title) {
    // Read once on the first call, so a later change of the option has no effect while the program
    // runs.
    static const bool isWanted = optOptions_c::Get().GetBool("QZ_CREATE_STANDARD_JOINT_TOOLBARS");
    const int toolbar = isWanted ? od_create_toolbar(frame, name, title, "RIGHT", 3) : 0;
    // Called with 0 too when the toolbar isn't wanted, because the actions are needed all the
    // same.
    od_add_standard_joint_buttons(toolbar);
    return toolbar;
}

void od_add_standard_joint_buttons(int toolbar) {
    using enum od_button_s::Kind_e;
    const std::string common = od_page_group_name("Joint Common", 0);
    const auto tip = [](const char* key) { return msgGetTextOrDefault("j_d", key, key); };
    const od_button_s buttons[] = {{"qz_joint_0", "Current Joint", common, detailing, Command, "ail_create_joint", "0", "qz_joint_0",
                                    diaGetLabelText("tip_create_joint_toolbar")},
                                   {"JTAutoConnection", "JTAutoConnection", common, detailing, Callback, "acmdDisplayAutoConnectionDialog",
                                    "", "mdl_autoconnection_dialog", diaGetLabelText("tip_autoconnection_dialog")},
                                   {"qz_user_joint", "User Joint", common, detailing, Command, "ail_create_user_joint", "-1",
                                    "qz_user_joint", tip("tipCreateCustomElement")},
                                   {"ComponentCatalog", "ComponentCatalog", common, detailing, Callback, "diaDisplayElementCatalogDialogCB",
                                    "", "component_catalog", "tip_Display_component_catalog_toolbar"},
                                   {"qz_change_back_joint_icon", "PrevJointToolbar", "", "", Function, da_bind<stepPage>, "BACK",
                                    "qz_list_arrow_left", tip("tip_change_joint_icon_back")},
                                   {"qz_change_forw_joint_icon", "NextJointToolbar", "", "", Function, da_bind<stepPage>, "FORWARD",
                                    "qz_list_arrow_right", tip("tip_change_joint_icon_forward")}};
    // The user joint gets 0 for its toolbar and so becomes an action without a button here.
    for (const od_button_s& button : buttons) od_create_action_button(button.name == "qz_user_joint" ? 0 : toolbar, button);
    addSeparator(toolbar);
}

int od_add_component_buttons(int page, int toolbar, std::span<od_component_entry_s> entries) {
    // The first entry is the logo, so a list of one has no components to show.
    if (entries.size() < 2) return 0;
    const std::span<od_component_entry_s> components = entries.subspan(1);
    sortEntries(components);  // without the logo, which those without a button would get ahead of
    const std::string group = od_page_group_name("Joint Page ", page), logo = bitmapOf(entries[0]);
    // The logo has no component of its own: its pictures and the application number it passes on
    // are those of the first component after sorting.
    createWithPicturesOf(
        components[0], toolbar,
        {logo, "AboutJoints" + std::to_string(page), group, detailing, od_button_s::Function, da_bind<diaShowDeveloperAbout>,
         std::to_string(models().GetApplicationNumber(components[0].number)), logo, "tip_display_about_information_for_joints"});
    addSeparator(toolbar);
    for (const od_component_entry_s& entry : components) {
        const std::string label = od_component_label(entry);
        // A component with a negative row or column has no place in the toolbar and gets just its
        // action. It still counts in the result.
        createWithPicturesOf(entry, entry.row >= 0 && entry.column >= 0 ? toolbar : 0,
                             {label, label, group, detailing, od_button_s::Command, od_component_command(entry),
                              od_component_parameter(entry), bitmapOf(entry), entry.tip});
    }
    return int(components.size());
}

bool od_add_common_object_buttons(int toolbar, std::span<od_component_entry_s> entries) {
    sortEntries(entries);
    // The predicate does the work, and count_if runs it for each entry, where any_of would stop at
    // the first button made. With toolbar 0 the answer is false even though the actions were
    // created.
    return std::ranges::count_if(entries, [=](const od_component_entry_s& entry) {
        const std::string name = "Common Object " + entry.parameter;
        return od_create_action_button(toolbar, {name, name, "Common Objects", detailing, od_button_s::Command, entry.command,
                                                 entry.parameter, entry.bitmap, entry.tip});
    });
}
