/*
 * Translates between component numbers, names and file names, and builds the catalog of default
 * parameters from toolbars, actions, plug-ins and custom components. The wrapper class reads
 * toolbars and actions from the dialog kit, and the catalog asks it through the shared rule data,
 * so another source can stand in. Toolbars come first and give the groups; what they lack is
 * gathered in one group of others. The sign and size of a number tell its kind, and custom ids are
 * shifted by autoJointCustom to keep them apart from built-in ones.
 */
#include "components/autoconnection/component_catalog.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "components/autoconnection/rule_data.h"
#include "dialogs/object/connections/component_toolbars.h"
#include "fundora/text_order.h"

namespace {

using Button_s = autoJointFunctionCallWrapper_c::Button_s;
constexpr int kitRoot = 1;

// Reads the digits at the start and ignores the rest: "12abc" gives 12. Text that doesn't start
// with a number, or one too large for an int, gives 0.
int numberAt(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string textOf(int object, const char* attribute) {
    std::string text;
    dao_getattributes(object, {{attribute, &text}});
    return text;
}

std::string nameOf(int object) {
    std::string name;
    dao_getobjectname(object, &name);
    return name;
}

// "Joint 11" gives 11. Another prefix gives no value, while a known prefix without a number after
// it gives 0, so callers can tell the two apart.
std::optional<int> componentOfAction(std::string_view action) {
    if (!action.starts_with("Joint ") && !action.starts_with("Detail ")) return {};
    return numberAt(action.substr(action.find(' ') + 1));
}

// The tip is the key of a label and is translated here; the bitmap is used as it stands.
Button_s buttonOf(int component, int object, int action) {  // what the object doesn't tell, its action does
    const auto text = [&](const char* attribute) {
        const std::string own = textOf(object, attribute);
        return own.empty() ? textOf(action, attribute) : own;
    };
    return {component, diaGetLabelText(text("TIP").c_str()), text("BITMAP")};
}

void add(autoJointGroup_t& group, const Button_s& button) {
    autoJointJoint_t& joint = group.joints.emplace_back();
    joint.component = button.component;
    joint.name = button.tip;
    joint.bitmap = button.bitmap;
    joint.parameters = autoJointNewFile(autoJointStandardFile(button.component));
}

}  // namespace

std::vector<autoJointFunctionCallWrapper_c::Toolbar_s> autoJointFunctionCallWrapper_c::JointToolbars() const {
    std::vector<Toolbar_s> toolbars;
    const int frame = diaGetMainFrameObject();
    // Each search goes on from the object found last; 0 both starts the search and ends it.
    // Without a main frame the loop doesn't run.
    for (int toolbar = 0; frame && (toolbar = kit_dao_findobject(frame, "toolbar", nullptr, toolbar));) {
        const std::string title = textOf(toolbar, "TITLE");
        if (!od_is_component_toolbar_title(title)) continue;
        // The number is the first run of digits in the title. In a title without digits the
        // position found is past any text, and substr would throw; the limit makes it an empty
        // text and so 0.
        const int number = numberAt(title.substr(std::min(title.find_first_of("0123456789"), title.size())));
        toolbars.push_back({number, title, od_is_component_toolbar_page(nameOf(toolbar), title), {}});
        for (int button = 0; (button = kit_dao_findobject(toolbar, "toolbutton", nullptr, button));) {
            const std::string action = textOf(button, "ACTION");
            if (const auto component = componentOfAction(action))
                toolbars.back().buttons.push_back(buttonOf(*component, button, kit_dao_findobject(kitRoot, "action", action.c_str(), 0)));
        }
    }
    return toolbars;
}

std::vector<Button_s> autoJointFunctionCallWrapper_c::ComponentActions() const {
    std::vector<Button_s> actions;
    // The action serves as object and as action at once, since it has no button to ask first.
    // Names without a usable number give 0 and are left out.
    for (int action = 0; (action = kit_dao_findobject(kitRoot, "action", nullptr, action));)
        if (const int component = componentOfAction(nameOf(action)).value_or(0)) actions.push_back(buttonOf(component, action, action));
    return actions;
}

int autoJointComponentOfText(const std::string& text) {
    // Only a text that the number writes back exactly is a number: "12" is component 12, but "012"
    // and "12a" are looked up as names.
    if (const int number = numberAt(text); std::to_string(number) == text) return number;
    if (IsPluginName(text)) return PluginNumberByName(text);
    const int id = models().GetCustomComponentId(text);
    // The shift keeps 0 free for unknown: id 3 becomes 1000000003.
    return id ? id + autoJointCustom : 0;
}

std::string autoJointComponentName(int component) {
    std::string name;
    // Built-in components and 0 fit neither branch and have no name. The text counts only if the
    // lookup succeeded, whatever it left in it.
    const bool isKnown = component > autoJointCustom ? models().GetCustomComponentName(component, name)
                                                     : component < 0 && PluginNameByNumber(component, name);
    return isKnown ? name : std::string();
}

// Tries the most telling text first and falls back to the bare number, so the result isn't empty
// merely because a name is missing.
std::string autoJointDisplayName(int component) {
    if (!component) return diaGetLabelText("albl_No_connection");
    if (const std::string name = autoJointComponentName(component); !name.empty()) {
        // The user sees the id without the shift: 1000000003 is shown with "(3)" after its name.
        if (component > 0) return name + " (" + std::to_string(component - autoJointCustom) + ')';
        if (std::string shown; PluginDisplayName(name, shown)) return shown;
    }
    // A custom number whose name can't be found belongs to no definition in the model any more.
    if (component > autoJointCustom) return diaGetLabelText("albl_Deleted_component");
    for (const auto& toolbar : autoJointRuleData().calls->JointToolbars())
        for (const Button_s& button : toolbar.buttons)
            if (button.component == component && !button.tip.empty()) return button.tip;
    return std::to_string(component);
}

std::string autoJointFileExtension(int component) {
    // Built-in component 12 gets ".j12". This comes before the name is asked, as built-in ones
    // have none.
    if (component > 0 && component < autoJointCustom) return ".j" + std::to_string(component);
    const std::string name = autoJointComponentName(component);
    if (name.empty()) return {};
    // Custom components, and plug-ins whose name isn't simple, use the name itself. The other
    // plug-ins go by their record name, and get no extension if that can't be found.
    if (component > 0 || !PluginNameIsSimple(name)) return ".p_" + name;
    std::string dialog;
    return GetPluginRecordName(name, dialog) ? '.' + dialog + ".xml" : std::string();
}

// Component 12 gives "standard.j12", and 0 gives an empty name.
std::string autoJointStandardFile(int component) { return component ? "standard" + autoJointFileExtension(component) : std::string(); }

autoJointRoot_t* autoJointNewCatalog(const std::string& name) {
    const autoJointFunctionCallWrapper_c& calls = *autoJointRuleData().calls;
    autoJointRoot_t* root = autoJointNewRoot(name, autoJointDefaults);
    std::set<int> listed;
    std::set<std::string> ofUser;
    for (const auto& toolbar : calls.JointToolbars()) {
        root->groups.push_back({toolbar.number, 0, toolbar.title, {}});
        if (toolbar.isUsers) ofUser.insert(toolbar.title);
        for (const Button_s& button : toolbar.buttons) {
            if (button.component < 1) break;
            add(root->groups.back(), button);
            // Only keeps the component out of the others below. One that stands on two toolbars is
            // still added to both groups.
            listed.insert(button.component);
        }
    }
    autoJointGroup_t others{autoJointOtherGroup, 0, diaGetLabelText("albl_Other_components"), {}};
    // The insertion succeeds only for a number not seen before, so this skips components on
    // toolbars as well as a second action for the same one.
    for (const Button_s& action : calls.ComponentActions())
        if (listed.insert(action.component).second) add(others, action);
    if (!others.joints.empty()) root->groups.push_back(std::move(others));
    // Has to come before the sorting, as it may append the group of others.
    autoJointAddNamedComponents(*root);
    // Groups titled like a user's toolbar come first; within both parts the names are in natural
    // order. Equal names keep the order in which they were added.
    std::ranges::stable_sort(root->groups, [&](const autoJointGroup_t& a, const autoJointGroup_t& b) {
        return ofUser.contains(a.name) != ofUser.contains(b.name) ? ofUser.contains(a.name) : tools::NaturalLess(a.name, b.name);
    });
    return root;
}

void autoJointAddNamedComponents(autoJointRoot_t& root) {
    std::vector<Button_s> missing;
    const auto take = [&](int component, const std::string& name) {
        const auto has = [component](const autoJointGroup_t& group) {
            return std::ranges::count(group.joints, component, &autoJointJoint_t::component) > 0;
        };
        // All groups are searched, so a component the user has moved elsewhere isn't added a
        // second time.
        if (std::ranges::none_of(root.groups, has)) missing.push_back({component, name, "element_catalog_connection"});
    };
    // The walk through the plug-in pages keeps its place between calls and must be set back to the
    // start first.
    ResetPluginPages();
    for (plgPluginPage_s plugin; NextPluginPage(plugin);)
        if (const int number = plugin.isComponent ? PluginNumberByName(plugin.name) : 0) take(number, autoJointDisplayName(number));
    for (const auto& definition : models().GetDefinitions()) take(definition.id + autoJointCustom, definition.name);
    // Returns before the group is looked up, so a complete catalog doesn't get an empty one.
    if (missing.empty()) return;
    auto others = std::ranges::find(root.groups, autoJointOtherGroup, &autoJointGroup_t::number);
    // The insertion gives back the place of the new group, so the iterator is valid in both cases.
    if (others == root.groups.end())
        others = root.groups.insert(others, {autoJointOtherGroup, 0, diaGetLabelText("albl_Other_components"), {}});
    for (const Button_s& one : missing) add(*others, one);
}
