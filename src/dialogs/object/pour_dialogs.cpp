// Pours: concrete that is cast in one go. They arise from the parts; the user gives them a number and a type.

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/objects/modify.h"
#include "corpa/records/pour.h"
#include "dialogs/object/connections/component_dialogs.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attribute_values.h"
#include "dialogs/object/user_attributes.h"
#include "misc/interaction/small_dialogs.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char* dialogName = "pour_object";

// Points into the given record, so the result is valid only as long as that record. Null sends the
// attribute to the user attributes instead.
std::string* fieldOf(db_pour_s& pour, const std::string& attribute) {  // the others are the user's own
    return attribute == "POUR_NUMBER" ? &pour.number : attribute == "POUR_TYPE" ? &pour.kind : nullptr;
}

// Works on its own copy of the record. Number and type go into that copy, the other attributes
// into the shared attribute list, and both are stored at the end.
bool modifyPour(db_pour_s pour) {
    const auto write = [&](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string&) {
        if (std::string* const field = fieldOf(pour, name))
            *field = value.text;
        else
            uda_value_to_db(name, kind, value, {});
    };
    model::AttributeList_c& list = models().AttributeList();
    // Must come before the values are written: uda_value_to_db compares each one with what the
    // list holds for this pour.
    list.Load({pour.id});
    od_dial_attr_to_db_attr(1, write, true);
    // The attributes are stored only if the record was updated. The list is cleared either way, so
    // that nothing of this pour stays in it for the next user.
    const bool isStored = models().db_update_Interface(pour) && list.Store({pour.id});
    list.Clear();
    return isStored;
}

}  // namespace

// Fills the values without opening the dialog. The scope makes the previous object dialog current
// again on every return.
int dia_set_pour_dialog_from_object(int id) {
    db_pour_s pour;
    const diaObjectDialogScope_c scope{dialogName};
    // Fails before the attribute list is touched, so this way out has nothing to clear.
    if (!scope || !od_select_object(1) || !models().ReadObjectRecord(id, DB_POUR_OBJECT, pour)) return 0;
    od_set_toggles_to_applied_and_dial_attr(1, diaGetDialogEnableState());
    models().AttributeList().Load({id});
    const auto read = [&](const std::string& name, od_kind_e kind, od_value_s& value, const std::string&) {
        const std::string* const field = fieldOf(pour, name);
        field ? value.Set(kind, *field) : uda_value_from_db(name, kind, value, {});
    };
    od_db_attr_to_dial_attr(1, read, false);
    // The id is captured by value, since the callback can be run after this function has returned.
    od_note_shown_object(id, [=] { dia_set_pour_dialog_from_object(id); });
    models().AttributeList().Clear();
    // Only a dialog on the screen has fields to refresh; otherwise the values just wait in the
    // classes.
    if (diaIsDialogDisplayed(od_current_kit_dialog())) od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    return 1;
}

int dia_display_pour_object_dialog(int id) {
    if (!dia_set_pour_dialog_from_object(id)) return 0;
    od_load_dialog_values(nullptr, dialogName);
    return 1;
}

// Returns how many pours were stored; selected objects of other types are passed over.
int dia_modify_pour_objects() {
    // Takes over what the user has typed. Without it the loop would write the values from before.
    od_find_class_and_apply(1, od_current_object_dialog());
    const model::ChangeBracket bracket;
    int modified = 0;
    // A fresh record for each id, so no number or type is carried over from one pour to the next.
    for (const int id : selt_get_selected_ids())
        if (db_pour_s pour; models().dbGetObjectType(id) == DB_POUR_OBJECT && models().ReadObjectRecord(id, DB_POUR_OBJECT, pour))
            modified += modifyPour(pour);
    return modified;
}

// The attributes are brought up to date before the dialog is loaded with them.
int pourBreakShowProperties() {
    od_update_user_attribute_dialog("pour_break");
    return od_load_dialog_values(nullptr, "pour_break");
}
