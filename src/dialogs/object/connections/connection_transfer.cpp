/*
 * Carries values between connection records and the layers of the dialog engine: the applied
 * values, the dialog layer and the fields on screen. A reader or writer bound to one record is
 * passed to the engine, which calls it for each attribute it transfers. User-defined attributes of
 * a stored connection are loaded around such a transfer and stored afterwards. On this rest the
 * commands of the open dialog: load a file, get the selected connection, modify it, or apply the
 * automatic defaults. Most of these need the right dialog object to be current.
 */
#include "dialogs/object/connections/connection_transfer.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "corpa/objects/connection_rules.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/connection_dialog.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/object_values.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/selection/selection_table.h"

namespace {

// The function returned refers to the record and doesn't copy it, so the record has to outlive it.
// The same holds for writerOf.
od_value_getter_t readerOf(const db_joint_c_tag& record) {
    return [&](const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
        joint_db_attr_to_dialog_attr(name, record, kind, value);
    };
}

od_value_setter_t writerOf(db_joint_c_tag& record) {
    return [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
        joint_dialog_attr_to_record(name, record, kind, value);
    };
}

// A named component has a dialog of its own, found by its name. Numbered ones share "joint", where
// the object that is already current there is used and the record's number isn't compared.
bool selectDialogOf(const db_joint_c_tag& record) {
    if (models().IsNamedComponent(record)) return jointSelectDialogObject(jointDialogOfName(record.name), 1);
    return od_select_object_dialog("joint") && od_current_object();
}

// With the user-defined attributes of a stored connection at hand. What is changed of them is stored.
template <class Transfer>
int withAttributesOf(const db_joint_c_tag& record, Transfer transfer) {
    models().AttributeList().Load({record.id});
    const int result = transfer();
    // A record without an id isn't in the model yet, so there is nothing to store its attributes
    // on. The list is cleared in either case, so that they don't reach the next connection.
    if (record.id) models().AttributeList().Store({record.id});
    models().AttributeList().Clear();
    return result;
}

template <class Converter>
int transferAll(const db_joint_c_tag& record, int (*transfer)(int, const Converter&, bool), const Converter& converter) {
    const jointCurrentScope_c restoring;
    // 0 when there is no dialog for the record, and then nothing is loaded or transferred.
    // Otherwise 1, whatever the single transfers answer.
    return selectDialogOf(record) && withAttributesOf(record, [&] {
               for (const int subDialog : jointSubDialogs(1)) transfer(subDialog, converter, false);
               return 1;
           });
}

void show(db_joint_c_tag& record, int subDialog) {
    if (subDialog == 1 && !od_get_current_object_index()) {  // the dialog for components without one tells which it is
        record.attributes.Set("prof", record.name);
        record.attributes.Set("typ", record.joint_no);
    }
    jointShowValues(record.id, subDialog, readerOf(record));
}

int showSubDialog(int subDialog) {
    od_open_object_dialog(subDialog);
    // The kit dialog is made the current one only after it has been opened.
    diaSetCurrentDialog(od_current_kit_dialog(subDialog).c_str());
    return 0;
}

bool readFirstSelected(db_joint_c_tag& record) {
    const Ids_t selected = selt_get_selected_ids();
    return !selected.empty() && models().ReadObjectRecord(selected[0], DB_JOINT, record);
}

}  // namespace

// Writes the dialog layer of the record's dialog, while joint_record_to_applied_values writes the
// applied values and so skips the step of applying.
int joint_record_to_dialog_values(const db_joint_c_tag& record) { return transferAll(record, od_db_attr_to_dial_attr, readerOf(record)); }

int joint_record_to_applied_values(const db_joint_c_tag& record) {
    return transferAll(record, od_db_attr_to_applied_attr, readerOf(record));
}

int joint_applied_values_to_record(db_joint_c_tag& record) { return transferAll(record, od_applied_attr_to_db_attr, writerOf(record)); }

int set_dialog_fields_from_joint(db_joint_c_tag& record, int subDialog) {
    const jointCurrentScope_c restoring;
    // Custom components and plug-ins have dialogs of their own, so the shared one refuses them
    // with 0.
    if (models().IsCustomComponent(record) || models().IsPluginComponent(record) || !od_select_object_dialog("joint")) return 0;
    // -1 stands for a custom component in the shared dialog. This is logged and no field is
    // filled, yet the answer is 1.
    if (od_get_current_object_index() == -1) {
        logText(1, "Tried to open a custom connection dialog as a system connection\n");
        return 1;
    }
    show(record, subDialog);
    return 1;
}

int SetAutoDefaultAttributesToJointInterface(db_joint_c_tag& record) {
    const jointCurrentScope_c restoring;
    // A named component has to be known to the dialogs by its name before its dialog can be
    // selected.
    if (models().IsNamedComponent(record) && !od_is_component_name(record.name)) return 0;
    if (!selectDialogOf(record)) return 0;
    show(record, 1);
    return 1;
}

// --- The current dialog object

int joint_dialog_class1_to_record(db_joint_c_tag& record) {
    // Takes the values of the dialog layer for the dialog itself, without bolts and welds, whether
    // or not they have been applied.
    return withAttributesOf(record, [&] { return od_dial_attr_to_db_attr(1, writerOf(record), true); });
}

int joint_load_attribute_file(db_joint_c_tag& record, const std::string& name) {
    const auto load = [&](int subDialog) { return od_read_attribute_file_with_callback(name, subDialog, writerOf(record)); };
    return withAttributesOf(record, [&] {
        // The part for the dialog itself decides whether the file counts as loaded. Bolts and
        // welds may be missing from it, so their answers are ignored.
        if (!load(1)) return false;
        load(2);
        load(3);
        return true;
    });
}

int joint_load_named_attributes(const std::string& name) {
    const bool isLoaded = od_load_named_attribute_file(name);
    for (const int subDialog : jointSubDialogs(1)) {
        // A loaded file arrives in the applied values and is copied from there to the dialog
        // layer, which then fills the fields. Without a file the fields are still refreshed from
        // the dialog layer.
        if (isLoaded) od_applied_attr_to_dial_attr(subDialog, od_current_object_dialog());
        od_set_dialog_fieldvalues_by_class(subDialog, od_current_object_dialog());
    }
    return 1;
}

int joint_show_bolt_dialog() { return showSubDialog(2); }
int joint_show_weld_dialog() { return showSubDialog(3); }

// The dialog object selected here stays current afterwards, unlike in the functions that hold a
// jointCurrentScope_c.
int joint_get_selected_into_dialog(int connection, int number) {
    const geometry::SystemScope global{geoTransformation_t()};
    db_joint_c_tag record;
    if (!models().ReadObjectRecord(connection, DB_JOINT, record)) {
        jointTellInStatusBar("albl_You_must_select_object");
        return 0;
    }
    const std::string dialog = od_get_current_class_name(od_current_object_dialog());
    // In the shared dialog the numbers have to agree. In the dialog of a custom component its name
    // decides, and the number is only used to select the object.
    const bool fits = dialog == "joint" ? number == record.joint_no : dialog == jointDialogOfName(record.name);
    if (!fits || !jointSelectDialogObject(dialog, number)) {
        jointTellInStatusBar("albl_Wrong_object_type_selected");
        return 0;
    }
    show(record, 1);
    return 1;
}

int joint_modify_selected_from_dialog(int number) {
    const jointCurrentScope_c restoring;
    const geometry::SystemScope global{geoTransformation_t()};
    db_joint_c_tag record;
    if (!jointSelectDialogObject("joint", number) || !readFirstSelected(record) || !dia_modify_joints({record.id}, 1)) return 0;
    // Read again after the change, so that the dialog shows what the model now holds and not what
    // was asked for.
    return readFirstSelected(record) && SetAutoDefaultAttributesToJointInterface(record);
}

// Works out what the rules give for the first selected connection and shows it in the dialog, on
// top of the values already there. The record serves as a working copy: it may take the type of
// the dialog's component, but is not stored.
int joint_apply_automatic_defaults() {
    const geometry::SystemScope global{geoTransformation_t()};
    db_joint_c_tag record;
    if (!od_current_object() || !readFirstSelected(record)) {
        jointTellInStatusBar("albl_You_must_select_object");
        return 0;
    }
    const bool isNamed = od_current_object()->objectDialog->name != "joint";
    if (isNamed ? od_current_object()->objectDialog->name != jointDialogOfName(record.name) : !dia_take_joint_type(record)) {
        jointTellInStatusBar("albl_Wrong_object_type_selected");
        return 0;
    }

    // Nothing is stored before Modify: all values go to the dialog layer, and those of the rules over them.
    od_find_class_and_apply(1, od_current_object_dialog());
    // The record now has the connection's own values with the enabled ones of the dialog over
    // them. The loop below puts this mixture into the dialog layer, as the base for the files of
    // the rules.
    if (!jointTakeEnabledValues(record.id, record, 1, writerOf(record))) return 0;
    for (const int subDialog : jointSubDialogs(1)) od_db_attr_to_dial_attr(subDialog, readerOf(record), false);
    models().AttributeList().Clear();
    // Definitions of named components are moved to a range of their own, so that they can't be
    // mistaken for component numbers: definition 57 is passed as 1000000057, while component 144
    // stays 144.
    const int component = isNamed ? 1000000000 + record.definition : record.joint_no;
    const model::store::Value_t chosen = record.attributes.Get("ad_root");  // in its dialog
    const auto* group = std::get_if<std::string>(&chosen);
    // An attribute that isn't a text, or the entry for no group, leads to an empty name being
    // passed for the rule group.
    const bool isCurrent = !group || *group == "albl_no_root";
    std::string missing;
    // The files are read in the order given, one after another into the same layer. One that can't
    // be read doesn't stop the others; its name is collected for a single message at the end.
    for (const std::string& file :
         model::objects::DefaultFiles(record.main, record.secondaries, component, isCurrent ? std::string() : *group))
        if (!od_read_attribute_file_to_dial(file) && !file.starts_with("standard.")) missing += '\n' + file;  // those need not exist
    if (!missing.empty()) msgShowMessageDialogWithArgument("Missing settings dialog", "info", "rule_settings_missing", missing, msgWarning);
    for (const int subDialog : jointSubDialogs(1)) {
        // The toggles are set before the fields are filled, so that the fields show the final
        // state of the layer.
        od_set_toggles_to_applied_and_dial_attr(subDialog, diaGetDialogEnableState());
        od_set_dialog_fieldvalues_by_class(subDialog, od_current_object_dialog());
    }
    return 1;
}
