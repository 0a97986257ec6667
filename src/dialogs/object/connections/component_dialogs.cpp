/*
 * Carries values between stored macro components and their object dialogs. A component with a
 * number is shown in the dialog "macro", a named one in a dialog of its own that is found through
 * its name. To show one, its record is read, its dialog object is made current and jointShowValues
 * pulls the values through readerOf. To change one, the dialog values are pushed through writerOf
 * into a copy of the record, which jointStoreComponent then stores. Much of this works on the
 * current dialog object, so functions that switch it for a while hold a jointCurrentScope_c.
 */
#include "dialogs/object/connections/component_dialogs.h"

#include <algorithm>
#include <optional>

#include "base/attributes/attribute_files.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "corpa/objects/modify.h"
#include "corpa/records/crud.h"
#include "dialogs/model/plan_dialogs.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/connections/connection_transfer.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "openapi/plugins/plugin_dialogs.h"
#include "view/selection/selection_table.h"

namespace {

constexpr char listDialog[] = "qz_macro_list", listField[] = "macro_list";

// The getter keeps a reference to the record, so it must not outlive it. Callers use it up within
// the call that they pass it to.
od_value_getter_t readerOf(const db_macro_c_tag& record) {
    return [&](const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
        dia_macro_record_to_attr(name, record, kind, value);
        NoteTextOfModel(value.text);
    };
}

// The setter changes only the caller's record in memory. Nothing reaches the model until
// jointStoreComponent is called with that record.
od_value_setter_t writerOf(db_macro_c_tag& record) {
    return [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
        dia_macro_attr_to_record(name, record, kind, value);
    };
}

// A named component has a single dialog object, number 1, in its own dialog. For the others
// joint_no picks the object within "macro": a record with joint_no 12 selects object 12.
bool selectDialogOf(const db_macro_c_tag& record) {
    if (models().IsNamedComponent(record)) return jointSelectDialogObject(jointDialogOfName(record.name), 1);
    return jointSelectDialogObject("macro", record.joint_no);
}

// Only compares and leaves the current object alone, unlike selectDialogOf. Without a current
// object nothing matches.
bool isOfCurrentDialog(const db_macro_c_tag& record) {
    const od_object_s* object = od_current_object();
    if (!object) return false;
    if (models().IsNamedComponent(record)) return object->objectDialog->name == jointDialogOfName(record.name);
    return object->objectDialog->name == "macro" && object->number == record.joint_no;
}

// The same test as in jointDialogOfName, which falls back to the component's name where this one
// answers false.
bool hasOwnKitDialog(const std::string& plugin) {
    std::string dialog;
    return PluginNameIsSimple(plugin) && GetPluginRecordName(plugin, dialog) && !dialog.empty();
}

Ids_t selectedOfType(int type) {  // each once, with those that are grouped with them
    Ids_t ids = models().MapSelection(selt_get_selected_ids());
    std::erase_if(ids, [=](int id) { return models().dbGetObjectType(id) != type; });
    return ids;
}

// Works on its own copy of the record, so whatever fails on the way leaves the stored component as
// it was.
bool modify(int id, int subDialog) {
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(id, DB_MACRO, record)) {
        msgShowByMode("dialog_err", "illegal_macro_type", msgPromptAndBell);
        return false;
    }
    const bool isOfOtherType = !isOfCurrentDialog(record);
    // jointTakeCustomType gives the copy the name and definition of the current dialog when it
    // succeeds. A locked object is refused even if its type fits.
    if ((isOfOtherType && !jointTakeCustomType(record, DB_MACRO)) || productmodel::RefuseLocked(id)) return false;
    std::optional<od_without_untouched_c> getsAll;  // of another type it has nothing that it could keep
    if (isOfOtherType) getsAll.emplace(Ids_t());
    // The store is reached only when no enabled value was refused, so a component is never stored
    // with half of its values.
    return jointTakeEnabledValues(id, record, subDialog, writerOf(record)) && jointStoreComponent(record);
}

// Answers how many were modified; one that fails does not stop the rest. The bracket is declared
// last and therefore closes first, while the global system and the current dialog object still
// hold.
int modifyAll(const Ids_t& ids, int subDialog) {
    const jointCurrentScope_c restoring;
    const geometry::SystemScope global{geoTransformation_t()};
    od_find_class_and_apply(subDialog, od_current_object_dialog());
    const model::ChangeBracket bracket;
    return int(std::ranges::count_if(ids, [=](int id) { return modify(id, subDialog); }));
}

// The function passed in decides which layer the values come from. The list of attributes is
// loaded before the composed values are remembered, in the same order as in
// jointTakeEnabledValues.
int apply(int id, int (*transfer)(int, const od_value_setter_t&, bool)) {
    const jointCurrentScope_c restoring;
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(id, DB_MACRO, record) || !selectDialogOf(record)) return 0;
    models().AttributeList().Load({id});
    joint_remember_composed_values(record);
    // The main dialog has to succeed. Dialogs 2 and 3 are transferred afterwards without regard to
    // their answers, and whether or not their check boxes are ticked.
    if (!transfer(1, writerOf(record), false)) return 0;
    for (const int subDialog : {2, 3}) transfer(subDialog, writerOf(record), false);
    return jointStoreComponent(record);
}

void createMacro(const od_object_s& description) {
    // The answer is 0 when nothing was made, and then there is nothing to delete either.
    const int made = macroCreateCommonObject(description.number, macroInputClear(), nullptr, nullptr);
    // What can neither be modified nor follows its input has done its work, and its objects stand by themselves.
    if (made && !description.iconMenuNumber && !description.dependMenuNumber) models().DeleteObject(made);
}

// --- Callbacks

int dia_macro_list_cb(const char* dialog, const char* field) {
    std::vector<int> numbers;
    if (dad_listgetselecteditems(field, &numbers) != FNK_ERROR_OK || numbers.empty()) return 0;
    das_sendmessage("INTERRUPT");
    das_sendmessage("INTERRUPT");
    // Only the first selected item counts. dia_macro_list_fill gave the items the numbers of the
    // objects, so the item's number is used directly.
    dia_set_object_dialog_class("macro", numbers[0]);
    if (diaIsDialogDisplayed(od_sub_dialog_kit_name(1))) dia_open_object_dialog_by_name("macro");  // in place of the one that is open
    if (diaSetCurrentDialog(dialog)) kit_dad_selectfield(field);
    return 0;
}

int displayMacroDialog() {
    dia_open_object_dialog_by_name("macro");
    return 0;
}

}  // namespace

DA_CALLBACK(dia_macro_list_cb);
// Three callback names lead to the same function.
DA_CALLBACK_AS(acmd_display_macro_dialog_CB, displayMacroDialog);
DA_CALLBACK_AS(dia_display_macro_dialog_acb, displayMacroDialog);
DA_CALLBACK_AS(acmd_display_macro_dialog_action_CB, displayMacroDialog);

// --- The list

int dia_macro_list_fill() {
    // Pairs sort by name and then by number: ("B", 1), ("A", 7), ("A", 3) become A 3, A 7, B 1.
    // Objects whose number is not positive are left out.
    std::vector<std::pair<std::string, int>> macros;
    if (const od_class_s* dialog = od_find_object_dialog("macro"))
        for (const auto& object : dialog->objects)
            if (object->number > 0) macros.emplace_back(object->name, object->number);
    logPrintf(1, "items %zu\n", macros.size());
    std::ranges::sort(macros);
    // These pointers refer to the strings in macros, which therefore must not change or be sorted
    // again before the list is set.
    std::vector<const char*> names;
    std::vector<int> numbers;
    for (const auto& [name, number] : macros) {
        names.push_back(name.c_str());
        numbers.push_back(number);
    }
    // Without any macros the list is not touched and keeps the items it had.
    return !macros.empty() && kit_dad_listsetitems(listField, names.data(), numbers.data(), int(numbers.size())) == FNK_ERROR_OK;
}

void dia_macro_list_select_name(const std::string& name) {
    const diaCurrentDialogScope_c isShown{listDialog};
    if (!isShown) return;
    std::vector<int> numbers;
    std::vector<std::string> names;
    kit_dad_listgetitems(listField, &numbers);
    if (numbers.empty()) return void(logText(1, "Empty macrolist\n"));
    kit_dad_listitemstostrings(listField, numbers.data(), int(numbers.size()), &names);
    // Runs from the last item to the first, so of several with the same name the uppermost is
    // selected last. The index is tested before it is decreased, which lets the unsigned value end
    // at 0: three names give 2, 1, 0.
    for (size_t item = names.size(); item-- > 0;)
        if (names[item] == name) kit_dad_listselectitems(listField, &numbers[item], 1);
}

int dia_show_macro_list() {
    if (!od_select_object_dialog("macro") || !diaShowKitDialog(listDialog, listDialog, nullptr)) return 0;
    diaSetCurrentDialog(listDialog);
    dia_macro_list_fill();
    // If no object is current yet, number 1 is tried. "macro" remains the current object dialog
    // afterwards, as no scope restores it.
    if (od_current_object() || od_select_object(1)) dia_macro_list_select_name(od_current_object()->name);
    return 0;
}

// --- Opening and Get

int select_macro_dialog_by_class(int subDialog) {
    // The scope below puts back the current object dialog, but not the current kit dialog, because
    // that is what the call is meant to change.
    if (subDialog < 1 || subDialog > 3) {
        logText(1, "Warning: illegal dialog class (select_macro_dialog_by_class)\n");
        return 0;
    }
    const jointCurrentScope_c restoring;
    return od_select_object_dialog("macro") && diaSetCurrentDialog(od_current_kit_dialog(subDialog).c_str());
}

int dia_open_custom_component_dialog(const std::string& name, int component) {
    // A component of 0 means that the dialog is opened for none, and passes this test.
    if (component && component == jointGetEditedCustomComponentId()) {
        logText(1, "Error:  Can't open dialog when connection editor is running.\n");
        return 0;
    }
    // Without a kit dialog of its own, the dialog of the current object is opened, so the caller
    // must have selected that object before.
    if (!hasOwnKitDialog(name)) return od_open_object_dialog(1);
    const std::string dialog = jointDialogOfName(name);
    return component ? dotdiaOpenDialogAndGet(dialog.c_str()) : dotdiaOpenPluginDialog(dialog.c_str());
}

int dia_open_component_dialog_by_name(const char* name, int component) {
    const jointCurrentScope_c restoring;
    if (!name || !jointSelectDialogObject(jointDialogOfName(name), 1)) return 0;
    // The applied values enter the dialog layer of all three dialogs before the opening. The
    // fields of the main one are written only once it has been opened.
    for (const int subDialog : jointSubDialogs(1)) od_applied_attr_to_dial_attr(subDialog, od_current_object_dialog());
    if (!dia_open_custom_component_dialog(name, component)) return 0;
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    return 1;
}

// While the named component is being edited its id is passed on, which makes
// dia_open_custom_component_dialog refuse. If 77 is being edited, 77 arrives there, equals the
// edited id and the answer is 0. For other names 0 is passed.
int dia_open_component_dialog(const std::string& name) {
    const int edited = jointIsComponentBeingEdited(name.c_str()) ? jointGetEditedCustomComponentId() : 0;
    return dia_open_component_dialog_by_name(name.c_str(), edited);
}

// Does nothing for a named component, which dia_set_dialog_from_custom_component handles. The
// answer is 1 in that case, too.
int dia_set_dialog_from_macro_record(const db_macro_c_tag& record, int subDialog) {
    const jointCurrentScope_c restoring;
    if (!models().IsNamedComponent(record) && selectDialogOf(record)) jointShowValues(record.id, subDialog, readerOf(record));
    return 1;
}

int dia_set_dialog_from_macro(int id, int subDialog) {
    const jointCurrentScope_c restoring;
    const geometry::SystemScope global{geoTransformation_t()};
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(id, DB_MACRO, record)) return 1;
    if (models().IsNamedComponent(record)) {
        dia_set_current_user_joint_name(record.name.c_str());
        dia_set_dialog_from_custom_component(id);
        return 1;
    }
    // If the object is unknown the user is told. The call below then fails to select it as well
    // and shows no values.
    if (selectDialogOf(record))
        od_open_object_dialog(1);
    else
        msgShowError(msgGetText("info", "application_unknown"));
    return dia_set_dialog_from_macro_record(record, subDialog);
}

// Opens first and shows afterwards, because jointShowValues writes into dialogs that are open. The
// id goes along with the opening, so a component that is being edited is refused before any value
// is read.
int dia_set_dialog_from_custom_component(int id) {
    const jointCurrentScope_c restoring;
    const geometry::SystemScope global{geoTransformation_t()};
    const auto open = [=](const std::string& name) {
        return jointSelectDialogObject(jointDialogOfName(name), 1) && dia_open_custom_component_dialog(name, id);
    };
    if (db_joint_c_tag record; models().ReadObjectRecord(id, DB_JOINT, record))
        return open(record.name) && joint_get_selected_into_dialog(id, 1);
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(id, DB_MACRO, record) || !open(record.name)) return 0;
    jointShowValues(id, 1, readerOf(record));
    return 1;
}

// Holds no scope on purpose: the selected dialog is part of the result. For a numbered component
// only "macro" is selected here and its current object is not changed. The list of attributes
// stays loaded.
int dia_select_macro_dialog_for_record(const db_macro_c_tag& record) {
    if (!(models().IsNamedComponent(record) ? selectDialogOf(record) : od_select_object_dialog("macro"))) return 0;
    models().AttributeList().Load({record.id});
    return od_db_attr_to_dial_attr(1, readerOf(record), false);
}

int dia_get_macro_values_cb(int id, int number) {
    const geometry::SystemScope global{geoTransformation_t()};
    db_macro_c_tag record;
    if (!models().ReadObjectRecord(id, DB_MACRO, record)) {
        jointTellInStatusBar("albl_You_must_select_object");
        return 0;
    }
    // The object with this number becomes current first, and the record is then compared with it.
    // In "macro", number 12 with a component whose joint_no is 14 is refused.
    od_make_object_current(od_object_by_number(number));
    if (!isOfCurrentDialog(record)) {
        jointTellInStatusBar("albl_Wrong_object_type_selected");
        return 0;
    }
    jointShowValues(id, 1, readerOf(record));
    return 1;
}

// Dialogs of plug-ins and custom components have their object under number 1. Objects that are
// neither connections nor macros also go to dia_get_macro_values_cb, which tells the user.
int dia_get_plugin_dialog(const char* kitDialog, int id) {
    const jointCurrentScope_c restoring;
    if (!od_select_class_of_kit_dialog(kitDialog)) return 0;
    return models().dbGetObjectType(id) == DB_JOINT ? joint_get_selected_into_dialog(id, 1) : dia_get_macro_values_cb(id, 1);
}

// Runs later, from the note that jointShowValues leaves with the component's id. The record is
// read anew, and it is shown only if the current dialog is still the one for its type.
void dia_show_component_again(int id, int subDialog) {
    db_macro_c_tag record;
    if (models().dbGetObjectType(id) == DB_JOINT) {
        dia_get_joint_dialog_values(id, subDialog);
    } else if (models().ReadObjectRecord(id, DB_MACRO, record) && isOfCurrentDialog(record)) {
        const geometry::SystemScope global{geoTransformation_t()};
        jointShowValues(id, subDialog, readerOf(record));
    }
}

// --- Modify

int dia_modify_macros(int subDialog) {
    Ids_t components = selectedOfType(DB_MACRO);
    // Asks by trial: jointTakeCustomType changes a record that is thrown away, so nothing is
    // modified yet. The list of components may become shorter during the question.
    const auto wouldChangeType = [](int id) {
        db_macro_c_tag record;
        return models().ReadObjectRecord(id, DB_MACRO, record) && !isOfCurrentDialog(record) && jointTakeCustomType(record, DB_MACRO);
    };
    return jointAskAboutOtherTypes(components, wouldChangeType) ? modifyAll(components, subDialog) : 0;
}

int dia_modify_plan_macro(int) {
    const int plan = diaPlanGetSelectedPlan();
    return plan && diaPlanModifyProperties(plan);
}

int dia_modify_parametric_user_joints() {
    const int count = dia_modify_joints(1) + dia_modify_macros(1);
    if (!count) logText(1, "ERROR: Failed to modify selected parametric userjoint\n");
    return count;
}

int dia_modify_plugin_dialog(const char* kitDialog) {
    const jointCurrentScope_c restoring;
    // The count turns into a plain yes or no here: five modified components answer 1, none answers
    // 0.
    return od_select_class_of_kit_dialog(kitDialog) && dia_modify_parametric_user_joints();
}

int diaComponentModifyCB(const char* kitDialog) {
    const jointCurrentScope_c restoring;
    if (!kitDialog || !od_take_dialog_values(kitDialog)) return 0;
    // A plug-in runs by its name with a prefix, so "Rail" is started as "PLUGIN_Rail". If the
    // class belongs to no plug-in, the current object is created by its number.
    const std::string plugin = PluginOfDialog(od_get_current_class_name(od_current_object_dialog()));
    if (!plugin.empty())
        macroRunPluginOrMacro(macroInputClear(), ("PLUGIN_" + plugin).c_str(), nullptr);
    else
        createMacro(*od_current_object());
    if (GetPluginRecordFlag(plugin)) models().CommitChanges();  // also without a plug-in
    return 0;
}

// Both take the same route and differ only in the layer that is read: the applied values here,
// those of the dialog below.
int dia_apply_macro_attributes(int component) { return apply(component, od_applied_attr_to_db_attr); }
int dia_apply_macro_dialog_values(int component) { return apply(component, od_dial_attr_to_db_attr); }
