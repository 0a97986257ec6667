/*
 * Does to given objects what a user would do by selecting them and using a dialog or command, and
 * answers questions about them. Functions that work on a list check with qztAreThere that every
 * object exists before they change the selection. Copy and move then share pressMovement, which
 * fills in and applies the dialog. A component's value is set in its record where the record has
 * such an attribute, else through its own list of attributes.
 */
#include "testing/object_operations.h"

#include <algorithm>
#include <memory>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "clashcheck/clash_run.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/settings_dialogs.h"
#include "corpa/objects/co_component.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/object/engine/records.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "fenestra/drive.h"
#include "fundora/text.h"
#include "model/components/dialog_values.h"
#include "testing/session_logs.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

struct LogFlush_s {  // around a test, when the environment asks for it
    // Both ends flush, so a function that holds one of these also flushes on its early returns.
    LogFlush_s() { qztFlushLogsWhenAsked(); }
    ~LogFlush_s() { qztFlushLogsWhenAsked(); }
};

// The dialog stays as the user has left it, if it was open.
int pressMovement(int (*show)(), const char* dialog, const std::string& prefix, const Vector_c& by, int copies) {
    // The stamp and the state of the dialog must be read before it is shown: afterwards it would
    // always count as open, and an early change would be missed.
    const int stamp = models().GetChangeStamp();
    const bool wasOpen = diaIsDialogDisplayed(dialog);
    show();
    {
        // The field functions work on the current dialog, which this scope sets. The inner braces
        // end it before the button is pressed.
        const diaCurrentDialogScope_c scope{dialog};
        if (!scope) return 0;
        // For a copy by 1500 along x, the field "dx" gets "1500.000000" and
        // "copy_x_direction_enable" gets 1. All three axes are written, so an offset left from
        // earlier use can't remain.
        for (const auto& [axis, offset] : {std::pair("x", by.x), std::pair("y", by.y), std::pair("z", by.z)}) {
            diaFieldSetString((std::string("d") + axis).c_str(), tools::FormatText("%f", offset).c_str());
            diaFieldSetInt((prefix + axis + "_direction_enable").c_str(), 1);
        }
        // qztMove passes 0, and then this field is left alone.
        if (copies) diaFieldSetInt("no_of_copies", copies);
        diaGetFieldValues();
    }
    fenestra::drive::PressButton(dialog, "dia_" + prefix + "apply");
    if (!wasOpen) diaDeleteKitDialog(dialog);
    return models().GetChangeStamp() != stamp;
}

// The caller owns the result; empty when the object is not a component. Ownership passes by
// release, so that only one pointer deletes the object; anything else is deleted here.
std::unique_ptr<coJoint_c> openComponent(int id) {
    std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    auto* component = dynamic_cast<coJoint_c*>(object.get());
    if (component) object.release();
    return std::unique_ptr<coJoint_c>(component);
}

// The field must bear exactly this name and hold the same kind of value as the one given. The
// class of the connection has to be selected first, as the search goes through the selected class.
bool hasDialogFor(int connection, const std::string& name, const model::store::Value_t& value) {  // though nobody has typed one yet
    const jointDialogScope_c scope;
    const od_attribute_s* const field = jointSelectDialogClass("joint", connection) ? od_find_attribute(name) : nullptr;
    return field && field->name == name && field->Kind() != OD_KIND_NONE && field->applied.Get(field->Kind()).index() == value.index();
}

// Copy and move need objects by name, unlike qztClashCheck, which takes an empty list to mean the
// present selection.
bool areGiven(std::span<const int> ids) { return ids.empty() ? dotRefuse("it names no objects") : qztAreThere(ids); }

}  // namespace

// Type 0 means that there is no such object. Only the first missing one is named, and an empty
// list passes.
bool qztAreThere(std::span<const int> ids) {
    const auto missing = std::ranges::find_if(ids, [](int id) { return models().dbGetObjectType(id) == 0; });
    if (missing == ids.end()) return true;
    const std::string reason = "the model has no object " + std::to_string(*missing);
    msgTellErrorListener(reason);
    return dotRefuse(reason);
}

// Objects without a select type are left out. The old selection goes even if no row remains.
void qztSelectObjects(std::span<const int> ids) {
    drSelection_t rows;
    for (const int id : ids)
        if (const int type = sel_get_object_select_type(id)) rows.push_back({id, 0, type});
    selt_unselect_all();
    selt_add_list(rows, true);
}

// Calls the action of the dialog directly instead of pressing its button, then removes the dialog
// whether or not connections were made.
int qztAutoConnect(std::span<const int> ids) {
    if (!qztAreThere(ids)) return 0;
    qztSelectObjects(ids);
    if (!diaShowAutoConnectionDialog()) return 0;
    const int made = diaAutoConnectionCB();
    diaDeleteKitDialog("diaAutoConnection");
    if (!made) dotSuspect("none of these parts ends at another one of them, or all that do are joined already");
    return made != 0;
}

// Failure is 2 here, not 0, also when an object is missing.
int qztClashCheck(std::span<const int> ids) {
    const LogFlush_s flush;
    constexpr int isRun = 1, hasFailed = 2;
    if (!qztAreThere(ids)) return hasFailed;
    if (!ids.empty()) qztSelectObjects(ids);
    return StartClashCheck() == 0 ? isRun : hasFailed;
}

// All refusals come before the selection is changed, so a refused call leaves it alone.
int qztCopy(int copies, const Vector_c& by, std::span<const int> ids) {
    const LogFlush_s flush;
    if (copies < 1) return dotRefuse("the number of copies is less than 1");
    if (!areGiven(ids)) return 0;
    qztSelectObjects(ids);
    return pressMovement(diaShowCopyDialog, "Copy", "copy_", by, copies);
}

int qztMove(const Vector_c& by, std::span<const int> ids) {
    const LogFlush_s flush;
    if (!areGiven(ids)) return 0;
    if (by == Vector_c{}) return dotRefuse("the distance is 0");
    qztSelectObjects(ids);
    return pressMovement(diaShowMoveDialog, "Move", "move_", by, 0);
}

// Identifiers below 11 count as no object, without asking the model. Columns are stored as parts,
// and IsColumn tells them apart.
int qztGetObjectType(int id) {
    switch (id < 11 ? 0 : models().dbGetObjectType(id)) {
        case 0: return 0;
        case DB_PART: return models().IsColumn(id) ? 2 : 1;
        case DB_JOINT: return 3;
        default: return 4;
    }
}

// The stored status is moved up by one and held within 1 to 3, as 0 is kept for what is no
// connection: 0 gives 1, 1 gives 2, and 2 or more gives 3.
int qztGetConnectionStatus(int id) { return qztGetObjectType(id) == 3 ? std::clamp(models().GetJointStatus(id) + 1, 1, 3) : 0; }

std::vector<int> qztGetConnectionChildren(int id) { return qztGetObjectType(id) == 3 ? models().GetChildren(id) : std::vector<int>(); }

std::vector<int> qztGetSelectedObjects() {
    std::vector<int> ids;
    int id = 0;
    // The cursor has to be closed after the last row; the two null arguments are columns not
    // wanted here.
    const int pass = selt_open_select_cursor();
    while (selt_fetch_row(pass, &id, nullptr, nullptr)) ids.push_back(id);
    sel_close_cursor(pass);
    return ids;
}

// Tries the fixed attributes of the record first. Only a name that is not among them goes on to
// the component's own attributes, so a fixed one with a value of the wrong kind is refused at
// once.
int qztSetObjectParameter(int id, const std::string& name, const model::store::Value_t& value) {
    const std::unique_ptr<coJoint_c> component = openComponent(id);
    if (!component) return dotRefuse("only connections and other components have such values, and " + std::to_string(id) + " is none");
    bool isSet = component->Fields().attributes.Set(name, value) && component->Modify();
    if (!isSet && AttributeBlock_c::PositionOf(name) < 0) {  // one that only this component has, or could have
        std::vector<model::ComponentAttribute_s> all = component->GetAttributes();
        // Adds the variables of the component that its attribute list lacks. Where both have a
        // name, the entry of the list stays, with its prompt and type.
        for (const model::ParameterRecord_s& variable : models().GetParameterRecords(id))
            if (!std::ranges::count(all, variable.name, &model::ComponentAttribute_s::name))
                all.push_back({variable.name, {}, int(variable.value.index()), variable.value, true});
        // The dialog is asked last, only for a name that neither list knows.
        if (!std::ranges::count(all, name, &model::ComponentAttribute_s::name) && hasDialogFor(component->Fields().joint_no, name, value))
            all.push_back({name, {}, int(value.index()), value, true});
        // Name and kind must both fit: a whole number is not applied to an attribute that holds a
        // double. The component is run anew only if the attribute was applied.
        for (const model::ComponentAttribute_s& own : all)
            if (own.name == name && own.value.index() == value.index())
                isSet = models().ApplyAttributes(id, {{name, own.prompt, own.type, value}}) && models().RunComponent(id);
    }
    // Nothing is committed unless the value was set and the component built with it.
    if (!isSet) return dotRefuse("the component has no value " + dotQuoted(name) + " of this type, or can't be built with it");
    models().CommitChanges();
    return 1;
}

// The kind of the attribute isn't known here, so the unset value of each kind is tried: integer,
// double, then text. A wrong kind is refused, and the first success ends the row.
int qztSetJointParameterDefault(int id, const std::string& name) {
    return qztSetObjectParameter(id, name, AttributeBlock_c::UnsetInteger) ||
           qztSetObjectParameter(id, name, AttributeBlock_c::UnsetDouble) || qztSetObjectParameter(id, name, std::string());
}
