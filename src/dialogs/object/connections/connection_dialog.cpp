/*
 * Moves values between the dialogs of connections and their records in the model. A new connection
 * is built from the applied values of its component, Get reads a stored record into the dialog,
 * and Modify writes the dialog's values into the selected records. Components with a number share
 * the dialog "joint", while named ones are found by their name. These functions work on the
 * current dialog object, so it has to be selected before values are moved, and several of them
 * hold a scope object that restores it. Modify may also turn a connection into another type, after
 * asking.
 */
#include "dialogs/object/connections/connection_dialog.h"

#include <tuple>

#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "components/editor/creation_settings.h"
#include "corpa/objects/modify.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/connections/component_scope.h"
#include "dialogs/object/connections/connection_record.h"
#include "dialogs/object/connections/connection_transfer.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/current_user_joint.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/object/object_openers.h"
#include "geometry/current_system.h"
#include "model/components/macro_input.h"
#include "view/selection/selection_table.h"

using model::store::Value_t;

namespace {

constexpr int pluginFlag = 0x100;
const std::string lock = "OBJECT_LOCKED";

// Unset values are left out of the list. The kind decides which member of the value counts.
void dia_joint_attr_to_macro_param_cb(const std::string& name, macroParamList_t& list, od_kind_e kind, const od_value_s& value) {
    if (od_is_unset(value.Get(kind))) return;
    if (kind == OD_KIND_INTEGER) macroParamListSetInt(list, name, value.integer);
    if (kind == OD_KIND_DOUBLE) macroParamListSetDouble(list, name, value.real);
    if (kind == OD_KIND_TEXT) macroParamListSetString(list, name, value.text);
}

bool isDetail(int number) { return models().GetDetailBaseNumber(number) != 0; }

// Nothing: the dialog leaves it as it is.
std::optional<bool> lockOfDialog(int subDialog) {
    // The lock belongs to the dialog itself, so bolts and welds give no answer. Neither does a
    // menu that is switched off, that doesn't stand for one value, or that is unset. Otherwise 1
    // means lock and another number unlock.
    const od_attribute_s* menu = subDialog == 1 ? od_find_attribute(lock) : nullptr;
    if (!menu || !menu->dialog.toggle || menu->dialog.state != OD_ONE_VALUE || menu->dialog.integer == OD_UNSET_INTEGER) return {};
    return menu->dialog.integer == 1;
}

// What tells one type from another. Compared before and after dia_take_joint_type, it shows
// whether the type has changed.
std::tuple<int, int, std::string> typeOf(const db_joint_c_tag& record) { return {record.joint_no, record.definition, record.name}; }

bool modify(db_joint_c_tag& record, int subDialog) {
    const auto write = [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
        joint_dialog_attr_to_record(name, record, kind, value);
    };
    // The order matters: a connection that is refused as locked gets no values, and a record is
    // stored only after its values have been taken.
    return !productmodel::RefuseLocked(record.id) && jointTakeEnabledValues(record.id, record, subDialog, write) &&
           jointStoreComponent(record);
}

}  // namespace

// --- New connections

int construct_joint(db_joint_c_tag& record, int number, macroParamList_t* others) {
    const jointCurrentScope_c restoring;
    record = {};
    // Named components have no number of their own and carry -1; their name and definition tell
    // what they are.
    record.joint_no = number > 0 ? number : -1;
    if (number <= 0) {
        record.name = dia_get_current_user_joint_name();
        record.definition = models().FindDefinition(record.name, DB_JOINT);
        if (IsPluginName(record.name)) record.classFlags |= pluginFlag;
    }
    const bool isPlugin = models().IsPluginComponent(record);
    if (isPlugin) record.attributes.Set("zdir_auto", 1);

    if (number > 0 ? jointSelectDialogObject("joint", number) : jointSelectDialogObject(jointDialogOfName(record.name), 1)) {
        const od_object_s& component = *od_current_object();
        if (number > 0) record.name = component.name;
        // A component without an origin type has a negative one, which becomes position type 0.
        record.positionType = std::max(component.originType, 0);
        record.attributes.Set("autodir_type", component.autodirType);
        const auto write = [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
            // A plug-in's values skip the record and go straight to the list. For other components
            // the record is tried first, also when there is no list, and -1 sends the value to the
            // list. Without a list, what remains is dropped.
            if ((isPlugin || joint_dialog_attr_to_db_attr(name, record, kind, value) == -1) && others)
                dia_joint_attr_to_macro_param_cb(name, *others, kind, value);
        };
        for (const int subDialog : jointSubDialogs(1)) od_applied_attr_to_db_attr(subDialog, write, false);
    }
    // The code of the library definition fills in only where the dialog has given none.
    if (const auto* definition = model::store::Db(model::store::DB_LIBRARY).Get<db_joint_c_tag>(record.definition);
        definition && record.code.empty())
        record.code = definition->code;
    return number > 0 || record.definition || isPlugin;
}

int dia_create_custom_joint(db_joint_c_tag& record, int secondaries, bool flag) {
    // The wizard's position index picks a code here: index 0 gives code 4, which is vertical 0 and
    // horizontal 0, and index 1 gives code 0, which is 1 and 1.
    constexpr int positionCodes[] = {4, 0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11};
    construct_joint(record, -1);
    // Has to come before the header is set, which may add a flag of its own to classFlags.
    record.definition = record.classFlags = 0;  // of the component that was current
    jointCustomHeader_s header;
    jointUpDirection_s direction;
    if (!diaGetCustomObjectSeamData(header, direction)) return 0;
    // An automatic direction gives a zero vector and sets zdir_auto to 1. An unknown code leaves
    // the direction and both attributes as construct_joint made them.
    if (const std::optional<Vector_c> up = joint_up_vector(direction)) {
        record.up = *up;
        record.attributes.Set("zdir_auto", int(direction.code == direction.Automatic));
        record.attributes.Set("autodir_type", secondaries ? 1 : 4);
    }
    header.flag = flag;
    return joint_init_custom_header(&record, header, positionCodes);
}

void dia_lock_new_joint(const db_joint_c_tag& record) {
    // Needs the id that the record gets when it is stored; without one nothing happens.
    if (record.id && record.attributes.Get(lock) == Value_t(1)) models().SetAttribute(record.id, lock, 1);
}

int dia_load_joint_attribute_file(db_joint_c_tag& record, int number, const std::string& name) {
    const jointCurrentScope_c restoring;
    // The file is read into a fresh record, so no earlier attribute mixes with its values. The
    // block is replaced also when the answer is 0.
    db_joint_c_tag loaded;
    loaded.joint_no = number;
    const int isFound = jointSelectDialogObject("joint", number) && joint_load_attribute_file(loaded, name);
    record.attributes = loaded.attributes;
    return isFound;
}

int dia_load_standard_attributes() {
    for (const auto& [name, dialog] : od_object_dialogs())
        for (const auto& object : dialog->objects) object->valuesLoaded = false;
    return 1;
}

// --- Get

int dia_get_joint_dialog_values(int connection, int subDialog) {
    // Set before the record is read, so that reading and showing both happen in the global system,
    // whatever work plane is current.
    const geometry::SystemScope global{geoTransformation_t()};
    db_joint_c_tag record;
    if (!models().ReadObjectRecord(connection, DB_JOINT, record)) return 0;
    // For a named component subDialog is ignored and its bolts and welds are filled too; a
    // numbered one fills the sub-dialog asked for.
    return models().IsNamedComponent(record) ? joint_record_to_dialog_values(record) : set_dialog_fields_from_joint(record, subDialog);
}

int dia_set_dialog_from_joint(int connection, int subDialog) {
    db_joint_c_tag record;
    if (!models().ReadObjectRecord(connection, DB_JOINT, record)) return 0;
    std::optional<jointCurrentScope_c> restoring;  // usually its component is the next one to be inserted
    // With this option the earlier component becomes current again at return. Without it the one
    // selected below stays current.
    if (optOptions_c::Get().GetBool("QZ_DISABLE_VG11_CURRENT_CONNECTION_FIX")) restoring.emplace();

    if (models().IsNamedComponent(record)) {
        dia_set_current_user_joint_name(record.name.c_str());
        jointSelectDialogObject("joint", -1);
        return dia_set_dialog_from_custom_component(connection);
    }
    if (!jointSelectDialogObject("joint", record.joint_no)) {
        msgShowError(msgGetText("info", "application_unknown"));
        return 0;
    }
    // Opened before the values are fetched, so that they arrive in an open dialog.
    if (subDialog == 1) od_open_object_dialog(1);
    return dia_get_joint_dialog_values(connection, subDialog);
}

// --- Modify

int dia_set_joint_attribute(const std::string& name, int connection, int kind, const Value_t& value, int) {
    db_joint_c_tag record;
    // An object that can't be read as a connection gets the value as a plain attribute.
    if (!models().ReadObjectRecord(connection, DB_JOINT, record)) {
        models().SetAttribute(connection, name, value);
        return 1;
    }
    // Has to run while the record still holds its old values, so before the attribute is set.
    joint_remember_composed_values(record);
    joint_set_attribute_by_name(name, record, kind, value);
    models().db_update_Interface(record);
    return 1;
}

// Changes the record in memory and stores nothing, so it can also be called on a copy to find out
// what would happen. There must be a current dialog object, which is used without a check.
bool dia_take_joint_type(db_joint_c_tag& record) {
    const od_object_s& component = *od_current_object();
    const bool isNamed = models().IsNamedComponent(record);
    // In the dialog of a custom component, connections with a number are left alone. A named one
    // fits if its name leads to this same dialog, or if it can take over the custom type.
    if (component.objectDialog->name != "joint")
        return isNamed && (jointDialogOfName(record.name) == component.objectDialog->name || jointTakeCustomType(record, DB_JOINT));
    // The second test covers numbers that share one dialog object: the record then keeps its own
    // number.
    if (!isNamed && (record.joint_no == component.number || od_object_by_number(record.joint_no) == &component)) return true;

    // A detail has no parts to join, and a connection no point to stand at.
    const bool hasSecondaries = !record.secondaries.empty() && models().dbGetObjectType(record.secondaries[0]) != DB_POINT;
    // The equality refuses both mismatches: a detail (true) for a connection that joins parts
    // (true), and a connection type (false) for one whose first secondary is a point or missing
    // (false).
    if (component.number <= 0 || !jointDialogModifiesOtherTypes() || isDetail(component.number) == hasSecondaries) return false;
    record.joint_no = component.number;
    record.name = component.name;
    // Now of a numbered type, it must not keep the definition or the plug-in flag of the component
    // it was before.
    record.definition = 0;
    record.classFlags &= ~pluginFlag;
    return true;
}

// The fields are applied first, because the values are later taken from the dialog object. They
// stay applied even if the user then declines the change of type.
int dia_modify_joints(int subDialog) {
    od_find_class_and_apply(subDialog, od_current_object_dialog());
    Ids_t connections = models().MapSelection(selt_get_selected_ids());  // each once, with those that are grouped with them
    std::erase_if(connections, [](int id) { return models().dbGetObjectType(id) != DB_JOINT; });
    // Tries the change on a record read for this purpose, so the question can be asked before
    // anything in the model is touched.
    const auto wouldChangeType = [](int id) {
        db_joint_c_tag record;
        if (!models().ReadObjectRecord(id, DB_JOINT, record)) return false;
        const auto before = typeOf(record);
        return dia_take_joint_type(record) && typeOf(record) != before;
    };
    const bool mayChangeType = subDialog == 1 && od_current_object();
    if (mayChangeType && !jointAskAboutOtherTypes(connections, wouldChangeType)) return 0;
    return dia_modify_joints(connections, subDialog);
}

int dia_modify_joints(const Ids_t& connections, int subDialog) {
    if (!od_current_object()) return 0;
    const jointCurrentScope_c restoring;
    const geometry::SystemScope global{geoTransformation_t()};
    // Read once for all the connections, so that they are treated alike.
    const std::optional<bool> locks = lockOfDialog(subDialog);
    Ids_t modified;
    {
        // The bracket closes with this block, before the locks are set further down.
        const model::ChangeBracket bracket;
        for (const int id : connections) {
            db_joint_c_tag record;
            if (!models().ReadObjectRecord(id, DB_JOINT, record)) {
                msgShowByMode("dialog_err", "illegal_joint_type", msgPromptAndBell);
                continue;
            }
            // Bolts and welds are modified only where the connection already has the number of the
            // current object. From the dialog itself others come through too, and
            // dia_take_joint_type decides about them.
            const bool isOfDialog = record.joint_no == od_get_current_object_index() || subDialog == 1;
            const auto typeBefore = typeOf(record);
            if (!isOfDialog || !dia_take_joint_type(record)) continue;
            std::optional<od_without_untouched_c> getsAll;  // of another type it has nothing that it could keep
            if (typeOf(record) != typeBefore) getsAll.emplace(Ids_t());
            // Unlocking has to come before modify, which refuses locked connections, and after the
            // type check, so that one the dialog leaves alone keeps its lock.
            if (locks == false) models().RemoveAttribute(id, lock);
            if (modify(record, subDialog)) modified.push_back(id);
        }
    }
    if (locks == true)  // only now: a locked one doesn't run
        for (const int id : modified) models().SetAttribute(id, lock, 1);
    // Connections that were skipped, refused or not stored are not counted, and they get no lock
    // either.
    return int(modified.size());
}
