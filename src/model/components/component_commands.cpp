/*
 * Keeps which component the user has chosen, and inserts, explodes and retypes components.
 * Choosing by name, plugin or number sets the input kind and type here, and the name and class in
 * the dialogs. A command asks for its input by these, and insertion then builds the joint from the
 * values of the chosen dialog. So the choice has to come before an insertion that doesn't name its
 * number itself. The changes of existing components can be cancelled between two of them.
 */
#include "model/components/component_commands.h"

#include <algorithm>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/connection_rules.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "corpa/records/types.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_dispatch.h"
#include "model/components/dialog_values.h"
#include "model/components/macro_input.h"
#include "model/operations/selected_objects.h"
#include "model/operations/whole_change.h"
#include "view/manipulation/notices.h"

namespace {

// Numbers above this are custom components: the definition 42 has the number 1000000042. Numbers
// below -1 are plugins.
constexpr int customOffset = 1'000'000'000;
// The functions that choose set both together, since the commands read them as a pair.
int inputKind = 0, componentType = 0;  // of the chosen component

enum { Connection = 1, Detail = 2, Seam = 3, Macro = 4 };

// The secondaries decide first: one gives 1, more give 2. Without any, a seam gives 4, a component
// with points 5 and one without 3.
int inputKindOf(const std::string& name) {
    const int secondaries = models().GetMaxSecondaries(name);
    if (secondaries > 0) return secondaries == 1 ? 1 : 2;
    if (models().IsSeam(name)) return 4;
    return models().GetPointCount(name) > 0 ? 5 : 3;
}

// Here the seam is tested before the secondaries, so a seam that joins a second part is still of
// type Seam, although its input kind is 1 or 2.
int componentTypeOf(const std::string& name) {
    if (models().IsSeam(name) || IsPluginName(name)) return Seam;
    return models().GetMaxSecondaries(name) > 0 ? Connection : Detail;
}

bool selectJoint(const std::string& name) {
    const int definition = models().FindDefinition(name, DB_JOINT);
    // Nothing has been changed yet, so the earlier choice survives an unknown name.
    if (!definition) return false;
    // Starts as the name that was given, which remains in use if no other is delivered.
    std::string ownName = name;  // as it was written when the component was defined
    models().GetCustomComponentName(customOffset + definition, ownName);
    inputKind = inputKindOf(ownName);
    componentType = componentTypeOf(ownName);
    dia_set_current_user_joint_name(ownName.c_str());
    return true;
}

// The caller gives the kind, as it can depend on the placing mode: 6 and 7 for the two placing
// modes, else 0.
bool selectMacro(const std::string& name, int kind) {
    if (!models().FindDefinition(name, DB_MACRO)) return false;
    inputKind = kind;
    componentType = Macro;
    dia_set_current_user_joint_name(name.c_str());
    return true;
}

int currentNumber() { return dia_get_object_dialog_handle("joint"); }  // -1 a custom component, 0 none

bool isDetail(int number) {
    // Component numbers from 1000 to 999999 are details, which take no secondary parts.
    const int kind = models().GetComponentNumber(number);
    return kind >= 1000 && kind < 1000000;
}

// By the group of automatic defaults that the component's dialog names, if any.
void takeRuleDefaults(db_joint_c_tag& joint, macroParamList_t& values, int main, const Ids_t& secondaries) {
    const model::store::Value_t named = joint.attributes.Get("ad_root");
    // The attribute may be missing or hold something other than text; then no rules apply and the
    // dialog's values stand.
    const auto* group = std::get_if<std::string>(&named);
    if (!group || group->empty() || *group == "albl_no_root") return;
    const int component = models().IsNamedComponent(joint) ? customOffset + models().FindDefinition(joint.name, DB_JOINT) : joint.joint_no;
    // The files that are reported back are gathered into one message. It is a warning: the
    // insertion goes on with the values there are.
    std::string missing;
    for (const std::string& file :
         model::objects::ApplyFiles(model::objects::DefaultFiles(main, secondaries, component, *group), joint, values))
        missing += '\n' + file;
    if (!missing.empty()) msgShowMessageDialogWithArgument("Missing settings dialog", "info", "rule_settings_missing", missing, msgWarning);
}

int insert(int main, Ids_t secondaries, const std::vector<Vector_c>& points) {
    const int type = models().dbGetObjectType(main);
    if (type != DB_PART && type != DB_JOINT && type != DB_MACRO) return 0;  // a macro may name anything
    // Refuses a list that held nothing but the main part. With the main part 5, the list 5, 7
    // becomes 7 and goes on; a list that was empty from the start passes too, since nothing is
    // erased.
    if (std::erase(secondaries, main) && secondaries.empty()) {
        msgShowPrompt("prompt", "component_joins_two_parts");
        return 0;
    }
    // A reference to a list kept elsewhere: construct_joint() fills it, the rule defaults may
    // change it and InsertComponent() reads it.
    macroParamList_t& values = macroParamListFree();
    db_joint_c_tag joint;
    int made = 0;
    const bool isConstructed = construct_joint(joint, currentNumber(), &values);
    // After the values of the dialog, which the rules may replace, and before the insertion, which
    // uses the result.
    if (isConstructed) takeRuleDefaults(joint, values, main, secondaries);
    if (!isConstructed) {
        made = 0;
    } else if (!models().IsNamedComponent(joint)) {
        // Components of the system get at most the first 10 secondaries; of 12 the last two are
        // left out. Custom components get them all.
        const Ids_t first(secondaries.begin(), secondaries.begin() + std::min<size_t>(secondaries.size(), 10));
        made = models().InsertComponent(joint, main, first, points, &values);
    } else if (!jointRefuseEditedComponent(joint.name)) {
        made = models().InsertComponent(joint, main, secondaries, points, &values);
    }
    // This and EndInsert() run even when nothing was made, so the branches above set the result
    // and don't return.
    dia_lock_new_joint(joint);
    models().EndInsert();
    if (made && models().GetJointStatus(made) == ComponentWarns) model::objects::ReportWorsened(made);
    return made;
}

}  // namespace

int jointGetUserInputKind() { return inputKind; }
void jointSetUserInputKind(int kind) { inputKind = kind; }
int jointGetUserComponentType() { return componentType; }
void jointSetUserComponentType(int type) { componentType = type; }
bool jointIsUserConnection() { return componentType == Connection; }
bool jointIsUserDetail() { return componentType == Detail; }
bool jointIsUserSeam() { return componentType == Seam; }
// Asks for a macro definition of the current name instead of the stored type, so it also holds for
// a name that was set in another way.
bool jointIsUserMacro() { return models().FindDefinition(dia_get_current_user_joint_name(), DB_MACRO) != 0; }

// --- Choosing

int jointSelectUserComponent(const char* name) {
    if (!name) return 0;
    // Joints come first: if a joint and a macro have the same name, the joint is chosen.
    if (selectJoint(name)) {
        dia_set_object_dialog_class("joint", -1);
        return 1;
    }
    if (selectMacro(name, 0)) {
        dia_set_object_dialog_class("macro", -1);
        return 1;
    }
    return 0;
}

int jointSelectPluginComponent(const char* plugin) {
    if (!plugin || !*plugin) return 0;
    inputKind = pluginGetInputKind(plugin);
    componentType = pluginGetComponentType(plugin);
    // A plugin without a type can't be chosen; the name and the dialog class stay as they were.
    if (!componentType) return 0;
    dia_set_current_user_joint_name(plugin);
    dia_set_object_dialog_class("joint", -1);
    const jointDialogScope_c scope;
    od_select_object_dialog("joint");
    // Applies to the current object dialog, so the selection above has to come first.
    od_set_class_repeat_count(pluginGetRepeatCount(plugin), od_current_object_dialog());
    return 1;
}

// Splits by range: 1000000042 is sought as a custom component and -5 as a plugin, both by name. 0
// and -1 change nothing and count as done. For other numbers the dialog is asked whether it really
// took the class.
int jointSetComponentDialogClass(int number) {
    std::string name;
    if (number > customOffset) return models().GetCustomComponentName(number, name) && jointSelectUserComponent(name.c_str());
    if (number < -1) return PluginNameByNumber(number, name) && jointSelectPluginComponent(name.c_str());
    if (number) dia_set_object_dialog_class("joint", number);
    return number <= 0 || currentNumber() == number;
}

jointKeepChosen_c::jointKeepChosen_c() : name(dia_get_current_user_joint_name()), number(currentNumber()) {}
jointKeepChosen_c::~jointKeepChosen_c() {
    // Choosing again by name, rather than copying values back, also renews the input kind and
    // type. If nothing of that name can be chosen, the bare name is put back.
    if (IsPluginName(name))
        jointSelectPluginComponent(name.c_str());
    else if (!jointSelectUserComponent(name.c_str()))
        dia_set_current_user_joint_name(name.c_str());
    // Comes last, because the choice above sets the class to -1 and would overwrite the number of
    // a system component.
    if (number > 0) dia_set_object_dialog_class("joint", number);
}

int jointCreateUserJoint(const char* name, int word) {
    const std::string wanted = name ? name : "";
    if (wanted.empty() || jointRefuseEditedComponent(wanted)) return 0;
    const bool isJoint = selectJoint(wanted);
    if (!isJoint) {
        const bool isPlaced = optOptions_c::Get().GetBool("QZ_ENABLE_PLACING_TOOL");
        // The mode is asked for only with the option on. Mode 1 becomes the input kind 6 and mode
        // 2 the kind 7; otherwise the macro has kind 0.
        const int mode = isPlaced ? models().GetPlacingMode(wanted) : 0;
        if (!selectMacro(wanted, mode == 1 ? 6 : mode == 2 ? 7 : 0)) {
            msgShowNumbered(msgMacroNotFound, msgPrompt);
            return 0;
        }
    }
    // Set just around the start of the command, so that a later command doesn't find this
    // component's data.
    SetDirectManipulationPlugin({.name = wanted, .words = {word}});
    dia_set_object_dialog_class(isJoint ? "joint" : "macro", -1);
    kit_das_startcommand("ail_create_user_joint", "");
    ClearDirectManipulationPlugin();
    return 0;
}

// --- What its command asks

int jointGetComponentInputType() {
    const int number = currentNumber();
    // Custom components, plugins and macros have their kind from the choice; for numbered ones it
    // is worked out from the number and the dialog.
    if (number <= 0) return inputKind;
    return isDetail(number) ? 3 : jointGetClassRepeatCount(number) < 2 ? 1 : 2;
}

int jointGetPolygonInputKind() {
    // Fewer than two points give 3, exactly two give 1 and more give 2, so a component with four
    // points answers 2.
    int points = 0;
    if (const int number = currentNumber(); number > 0) {
        const jointDialogScope_c scope;
        if (jointSelectDialogClass("joint", number)) points = od_get_class_point_count(od_current_object_dialog());
    } else {
        const std::string name = dia_get_current_user_joint_name();
        points = IsPluginName(name) ? pluginGetPointCount(name) : models().GetPointCount(name);
    }
    return points < 2 ? 3 : points == 2 ? 1 : 2;
}

int jointGetClassRepeatCount(int number) {
    const jointDialogScope_c scope;
    // 0 when the dialog can't be selected, which jointGetComponentInputType() treats like a single
    // secondary.
    return jointSelectDialogClass("joint", number) ? od_get_class_repeat_count(od_current_object_dialog()) : 0;
}

bool jointHasDirectManipulationFeature() {
    const int number = currentNumber();
    std::string name;
    models().GetCustomComponentName(number, name);
    return dmHasPlugin(name, number);
}

bool jointUserComponentHasDirectManipulation() {
    // Connections, details and seams, 1 to 3, share the dialog class "joint"; macros have their
    // own. Without a choice the number is 0.
    const bool isJoint = componentType >= Connection && componentType <= Seam;
    const int number = isJoint ? currentNumber() : jointIsUserMacro() ? dia_get_object_dialog_handle("macro") : 0;
    return dmHasPlugin(dia_get_current_user_joint_name(), number);
}

// --- Insertion

int jointCreateComponent(int main, const Ids_t& secondaries, const std::vector<Vector_c>& points) {
    return insert(main, secondaries, points);
}

int jointCreateComponentFromDialog(int main, const Ids_t& secondaries, const std::vector<Vector_c>& points) {
    int made = 0;
    // Makes one component for each secondary. The ids are joined bit by bit, so with several
    // secondaries the answer tells whether something was made and can't be used as an id.
    for (const int secondary : secondaries) made |= jointCreateComponent(main, {secondary}, points);
    return made;
}

int jointCreateComponentAtPoint(int main, const Vector_c* place, const std::vector<Vector_c>& points) {
    // The place is stored as a point first, whose id then stands where a secondary part would.
    // Without a place the main object's own detail point is taken.
    const int point = models().StorePoint(place ? *place : models().GetDetailPoint(main), models().GetEditContext() ? 4 : 3);
    return point ? insert(main, {point}, points) : 0;
}

int jointCreateDetailAtObject(int object, const Vector_c* place) {
    const int point = models().StorePoint(place ? *place : models().GetDetailPoint(object), 1);
    // 0 means that the point could not be stored, and nothing is inserted.
    return point ? jointCreateDetailAtPoint(object, point, 0) : 0;
}

// Takes the number from the caller instead of the user's choice and applies no rule defaults.
int jointCreateDetailAtPoint(int object, int storedPoint, int number) {
    macroParamList_t& values = macroParamListFree();
    db_joint_c_tag joint;
    if (!construct_joint(joint, number, &values)) return 0;
    const int made = models().InsertComponent(joint, object, {storedPoint}, {}, &values);
    dia_lock_new_joint(joint);
    return made;
}

// --- Components that are there

int jointExplodeComponents(Ids_t components) {
    std::ranges::sort(components);
    // Remembered so that a caller already in bulk mode finds it still on afterwards.
    const int before = models().GetCommitState();
    models().SetCommitMode(true);
    bool isAny = false;
    for (size_t done = 0; const int id : components) {
        // Leaves the loop rather than the function, so the commit is finished and the mode
        // restored. What was exploded before the cancel is kept.
        if (model::CancellableChange_c::IsCancelled(++done, components.size())) break;
        // The operator doesn't stop at the first success, so each component is tried.
        isAny |= models().ExplodeComponent(id);
    }
    models().FinishCommit();
    models().SetCommitMode(before == model::COMMIT_BULK);
    return isAny;
}

int jointChangeTypeOf(const Ids_t& components, const char* type) {
    if (components.empty()) return 0;
    bool isAny = false;
    // All changes count as one: when they aren't kept, the answer is 0 and no message follows,
    // even if some components had changed.
    const bool isKept = mopChangeWhole({}, [&] {
        for (size_t done = 0; const int id : components) {
            if (model::CancellableChange_c::IsCancelled(++done, components.size())) break;
            isAny |= models().ChangeComponentType(id, type ? type : "");
        }
        models().CommitChanges();
    });
    if (!isKept) return 0;
    // Shown when the change went through but no component took another type.
    if (!isAny) msgShowByMode("info", "component_keeps_type", msgPromptAndBell);
    return isAny;
}

int jointChangeTypeOfSelected() {
    const Ids_t components = mopGetSelectedObjects({SEL_JOINT, SEL_MACRO, SEL_JOINT_INSIDE, SEL_MACRO_INSIDE});
    // Of several selected components the first one alone is changed, and without a type being
    // named.
    return components.empty() ? 1 : jointChangeTypeOf({components[0]}, nullptr);
}
