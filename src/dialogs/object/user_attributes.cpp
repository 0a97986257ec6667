/*
 * Moves attribute values between objects of the model and the object dialogs. Reading loads an
 * object into the shared attribute list, converts it through uda_value_from_db, shows the result
 * and clears the list again; for a new object the applied values go the other way and are stored.
 * A diaObjectDialogScope_c makes the named dialog the current one while a function runs. Readers
 * of an object note a callback that can read it again.
 */
#include "dialogs/object/user_attributes.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/model_library.h"
#include "corpa/records/rebar.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attribute_values.h"
#include "drawings/production/drawing_list_dialog.h"
#include "plana/drawings.h"
#include "view/selection/operation_lists.h"

namespace {

constexpr int project = 7;

void show(int subDialog) { od_set_dialog_fieldvalues_by_class(subDialog, od_current_object_dialog()); }

// The open drawing goes before the selected ones; 0 when there is neither.
int firstDrawing() {
    if (const int open = drawings::Drawings_i::Get()->GetActiveDrawingId()) return open;
    std::vector<int> selected;
    return gr_get_selected_drawings(selected) && !selected.empty() ? selected[0] : 0;
}

// Turns the first selected row into the id the dialog is about: for DB_ASSEMBLY the assembly of
// the row's object, for DB_PLANE the sub-object if the row names one, otherwise the row's own id.
int firstSelected(int objectType) {
    const drSelection_t selected = sel_get_selected_rows();
    if (selected.empty()) return 0;
    const auto [id, sub, type] = selected.front();
    return objectType == DB_ASSEMBLY ? models().GetAssemblyOf(id) : objectType == DB_PLANE && sub ? models().GetSubObject(id, sub) : id;
}

}  // namespace

// --- Reading

int uda_read_object_into_dialog(int id, int subDialog, int objectType) {
    // A type of 0 is refused, and so is a mismatch, except that three types pass for whatever
    // dialog asks.
    const int type = models().dbGetObjectType(id);
    if (!type || (type != objectType && type != DB_ANTIMATERIAL && type != DB_ADDMATERIAL && type != DB_COMPONENT)) return 0;
    // The conversions in the loop read from this list, so it is loaded before them and cleared
    // only after.
    models().AttributeList().Load({id});
    for (const int each : {1, 2, 3}) {
        od_db_attr_to_dial_attr(each, uda_value_from_db, false);
        od_set_toggles_to_applied_and_dial_attr(each, diaGetDialogEnableState());
    }
    show(subDialog);
    od_note_shown_object(id, [=] { uda_read_object_into_dialog(id, subDialog, objectType); });
    models().AttributeList().Clear();
    return 1;
}

void uda_refresh_from_selection(int objectType) {
    if (const int id = objectType == DB_DRAWING ? firstDrawing() : firstSelected(objectType))
        uda_read_object_into_dialog(id, 1, objectType);
}

int uda_read_into_dialog_or_default(int id, const std::string& objectDialog) {
    if (id == -1)
        od_clear_current_dialog_values(1);
    else
        uda_read_object_into_dialog(id, 1, get_object_type_by_name(objectDialog));
    return 0;
}

// Works by reading from an emptied list: the conversion runs as for an object, but finds no stored
// values.
int od_clear_current_dialog_values(int subDialog) {
    models().AttributeList().Clear();
    od_db_attr_to_dial_attr(1, uda_value_from_db, false);
    show(subDialog);
    return 1;
}

void od_update_user_attribute_dialog(const char* objectDialog, int id) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope) return;
    const int type = get_object_type_by_name(objectDialog);
    if (id)
        uda_read_object_into_dialog(id, 1, type);
    else
        uda_refresh_from_selection(type);
}

void uda_read_project_into_dialog() {
    const diaObjectDialogScope_c scope{"project"};
    if (!scope) return;
    models().AttributeList().Load({project});
    od_db_attr_to_dial_attr(1, uda_value_from_db, false);
    show(1);
    od_note_shown_object(project, uda_read_project_into_dialog);
    models().AttributeList().Clear();
}

// --- Opening

int od_load_dialog_values(const char* callingDialog, const char* objectDialog) {
    // An unknown name ends the call, while a null or empty one goes on even without a scope.
    const std::string name = objectDialog ? objectDialog : "";
    const diaObjectDialogScope_c scope{name.c_str()};
    if (!scope && !name.empty()) return 0;
    if (name == "rebar" && callingDialog) od_select_rebar_object(callingDialog);
    uda_open_object_dialog(name);
    od_set_toggles_to_applied_and_dial_attr(1, 0);  // Modify changes what the user touches, and no more
    show(1);
    od_note_ticks();
    if (callingDialog && diaIsOfTool(callingDialog)) {
        od_note_shown_object(diaNextObject);
        diaNoteOpenedFrom(od_current_kit_dialog(), callingDialog);
    }
    return 0;
}

// Raises the dialog and returns 0 if it can be made current, otherwise opens it and returns what
// that gives.
int uda_open_object_dialog(const std::string& objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog.c_str()};
    if (!scope) return 0;
    const std::string dialog = od_current_kit_dialog();
    if (diaSetCurrentDialog(dialog.c_str())) {
        diaRaiseKitDialog(dialog.c_str());
        return 0;
    }
    return od_open_object_dialog(1);
}

// --- New objects

bool od_read_dialog_record(int id, const char* objectDialog) {
    const diaObjectDialogScope_c scope{objectDialog};
    if (!scope) return false;
    const int ofDialog = get_object_type_by_name(objectDialog), type = models().dbGetObjectType(id);
    // The object must be of the dialog's type; components pass with any dialog, and the project
    // dialog takes any object.
    if (type != ofDialog && type != DB_COMPONENT && ofDialog != DB_PROJECT) return false;
    if (db_rebar_s bars; type == DB_REBAR && models().ReadObjectRecord(id, type, bars)) od_select_rebar_object_by_type(bars.kind);
    const auto write = [](const std::string& name, od_kind_e kind, const od_value_s& value, const std::string& extra) {
        if (!od_is_unset(value.Get(kind))) uda_value_to_db(name, kind, value, extra);
    };
    // Load, then overwrite, then store: the applied values go on top of what the list got from the
    // object.
    models().AttributeList().Load({id});
    for (const int subDialog : {1, 2, 3}) od_applied_attr_to_db_attr(subDialog, write, subDialog != 1);
    return models().AttributeList().Store({id});
}

int ApplyUserAttributesToObject(int id, const std::string& objectDialog) {
    od_read_dialog_record(id, objectDialog.c_str());
    return 0;
}

void uda_apply_to_new_drawing(int drawing) { ApplyUserAttributesToObject(drawing, uda_dialog_of_drawing(drawing)); }
