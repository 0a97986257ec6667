/*
 * Holds the steps that dialogs of connections and of other components have in common.
 * jointShowValues brings a component's values into the dialog layer and the fields;
 * jointTakeEnabledValues followed by jointStoreComponent goes the other way. Both directions use
 * the model's one attribute list, which has to be loaded for the component before values are
 * moved. The remaining functions select the current dialog object, which the others depend on, and
 * decide whether components of another type may take the type of the dialog.
 */
#include "dialogs/object/connections/component_scope.h"

#include <algorithm>
#include <iterator>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/floors.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/own_deletions.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/connections/restraints.h"
#include "dialogs/object/dialog_classes.h"
#include "model/components/dialog_values.h"

namespace {

// Looks up the object without making it or its dialog current.
od_object_s* currentOf(const char* objectDialog) {
    const od_class_s* dialog = od_find_object_dialog(objectDialog);
    return dialog ? dialog->current : nullptr;
}

}  // namespace

jointCurrentScope_c::jointCurrentScope_c() : before{currentOf("joint"), currentOf("macro"), od_current_object()} {}

jointCurrentScope_c::~jointCurrentScope_c() {
    // The order matters: the object that was current overall comes last and so ends up current.
    // With 5 in "joint", 12 in "macro" and the latter in front, the sequence is 5, 12, 12.
    for (od_object_s* object : before) od_make_object_current(object);
}

bool jointSelectDialogObject(const std::string& objectDialog, int number) {
    od_object_s* object = od_select_object_dialog(objectDialog) ? od_object_by_number(number) : nullptr;
    return object && od_make_object_current(object);
}

// Falls back to the component's own name when the plug-in record names no dialog.
std::string jointDialogOfName(const std::string& component) {
    std::string dialog;
    return PluginNameIsSimple(component) && GetPluginRecordName(component, dialog) && !dialog.empty() ? dialog : component;
}

void jointTellInStatusBar(const char* labelKey) { kit_daf_setstatusbartext("main_frame", "status_text_1", diaGetLabelText(labelKey)); }

std::vector<int> jointSubDialogs(int subDialog) { return subDialog == 1 ? std::vector{1, 2, 3} : std::vector{subDialog}; }

std::vector<int> jointEnabledSubDialogs(int subDialog) {
    // The check boxes count only for the main dialog. With just the bolts ticked, 1 gives {1, 2};
    // 3 gives {3} whatever is ticked.
    std::vector<int> enabled{subDialog};
    for (const auto& [other, checkBox] : {std::pair{2, "bolts_enable"}, {3, "welds_enable"}})
        if (const od_attribute_s* button = od_attribute_by_toggle_name(checkBox); subDialog == 1 && button && button->dialog.toggle)
            enabled.push_back(other);
    return enabled;
}

bool jointDialogModifiesOtherTypes() {
    const od_attribute_s* menu = od_find_attribute("name_enable");
    // Without that menu in the current dialog, other types are left alone.
    return menu && menu->dialog.integer == 1;
}

bool jointTakeCustomType(db_component_fields_s& record, int type) {
    const std::string name = od_current_object() ? od_current_object()->objectDialog->name : "";
    const int definition = name.empty() ? 0 : models().FindDefinition(name, type);
    // Both sides need a definition, so a numbered dialog or component does not get past this.
    if (!definition || !record.definition || !jointDialogModifiesOtherTypes()) return false;
    const auto inputOf = [](const std::string& component) {
        std::pair<int, std::vector<int>> kinds;
        models().GetInputKinds(component, kinds.first, kinds.second);
        return std::pair(models().GetPointCount(component), kinds);
    };
    // The input is the same when the number of points, and the kinds that GetInputKinds reports,
    // are equal.
    if (inputOf(name) != inputOf(record.name) || jointRefuseEditedComponent(name)) return false;
    // The record is changed only after all tests have passed, so on false the caller still has it
    // as it was read.
    record.name = name;
    record.definition = definition;
    return true;
}

bool jointAskAboutOtherTypes(Ids_t& components, const std::function<bool(int id)>& wouldChangeType) {
    enum { Cancelled = 0, All = 1, OnlyOfThisType = 2 };
    // A single component is never asked about; its type is settled when it is modified.
    if (components.size() < 2 || !jointDialogModifiesOtherTypes()) return true;
    Ids_t others;
    std::ranges::copy_if(components, std::back_inserter(others), wouldChangeType);
    if (others.empty()) return true;
    std::string question = diaGetLabelText("albl_modify_other_types");
    size_t position = 0;
    // Puts in the number of others and then the total, going on from the position reached. If two
    // of five selected ones would change, these are "2" and "5". "All" then keeps five in the
    // list, and "only of this type" keeps three.
    for (const size_t count : {others.size(), components.size()}) msgPutArgument(question, position, std::to_string(count));
    const int answer =
        kit_dad_displayquestiondialog("albl_Modify_the_type", "main_frame", "win_question", question.c_str(), "albl_Change_all",
                                      "albl_Only_those_of_this_type", "albl__Cancel", nullptr, nullptr, nullptr);
    if (answer == OnlyOfThisType) std::erase_if(components, [&](int id) { return std::ranges::count(others, id) > 0; });
    return answer == All || answer == OnlyOfThisType;
}

void jointShowValues(int component, int subDialog, const od_value_getter_t& get) {
    models().AttributeList().Load({component});
    if (subDialog == 1) od_restraints().Clear();  // the dialogs of bolts and welds have none
    for (const int shown : jointSubDialogs(subDialog)) {
        // The order counts: values enter the dialog layer, the toggles are set by them, and the
        // fields are written from the result.
        od_db_attr_to_dial_attr(shown, get, false);
        od_set_toggles_to_applied_and_dial_attr(shown, diaGetDialogEnableState());
        od_set_dialog_fieldvalues_by_class(shown, od_current_object_dialog());
    }
    // Keeps the id and not the getter, which may refer to a record that is gone when the note is
    // used.
    od_note_shown_object(component, [=] { dia_show_component_again(component, subDialog); });
    models().AttributeList().Clear();
}

bool jointTakeEnabledValues(int component, const db_component_fields_s& record, int subDialog, const od_value_setter_t& set) {
    // The list stays loaded on return, because jointStoreComponent stores it together with the
    // record.
    models().AttributeList().Load({component});
    joint_remember_composed_values(record);
    for (const int taken : jointEnabledSubDialogs(subDialog))
        if (!od_dial_attr_to_db_attr(taken, set, true)) return false;
    return true;
}

bool jointStoreComponent(db_object_s& record) {
    const model::ChangeBracket bracket;
    // The record goes first; if it cannot be updated, its attributes are not stored and it is not
    // marked to run.
    if (!models().db_update_Interface(record)) return false;
    model::objects::ForgetDeletions(record.id);
    model::objects::NoteFloor(record.id);
    model::objects::MarkForRun(record.id);
    return models().AttributeList().Store({record.id});
}
