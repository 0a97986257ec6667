/*
 * Shows, applies and modifies the values of chamfer objects along part edges. The fields are bound
 * to one static record, and a second one holds what new chamfers get; applying copies the first to
 * the second, while getting and modifying leave the second alone. Each value has a tick, and a
 * modification writes just the ticked ones into the selected chamfers. One macro list yields both
 * the dialog's fields and the file layout, so the two can't drift apart.
 */
#include "dialogs/parts/edge_chamfer.h"

#include <optional>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/object_openers.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "model/operations/xbc_object.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "chamfer", *definition = "dia_chamfer_cut_dialog";

// Until something is applied, new chamfers get the defaults of dia_chamfer_t, such as 30 by 30.
dia_chamfer_t applied, shown;

// The members in the order of their files, each with its field.
// clang-format off
#define CHAMFER_MEMBERS(ROW)                                                                                     \
    ROW(aInFile, "get_menu"), ROW(aOutFile, "saveas_file"),                                                      \
    ROW(chamfer_type_enable, "chamfer_type_enable"), ROW(chamfer_type, "chamfer_type"),                          \
    ROW(chamfer_name_enable, "chamfer_name_enable"), ROW(chamfer_name, "chamfer_name"),                          \
    ROW(x_enable, "x_enable"), ROW(x, "x"), ROW(y_enable, "y_enable"), ROW(y, "y"),                              \
    ROW(end_one_type_enable, "chamfer_end_one_type_enable"), ROW(end_one_type, "chamfer_end_one_type"),          \
    ROW(end_one_distance_enable, "chamfer_end_one_distance_enable"), ROW(end_one_distance, "end_one_distance"),  \
    ROW(end_two_type_enable, "chamfer_end_two_type_enable"), ROW(end_two_type, "chamfer_end_two_type"),          \
    ROW(end_two_distance_enable, "chamfer_end_two_distance_enable"), ROW(end_two_distance, "end_two_distance")
// clang-format on
#define IN_DIALOG(member, field) DA_FIELD(dia_chamfer_t, field, member)
// Leaves the field name out. The layout follows the order of the list, so moving a row there moves
// the value in the file layout too.
#define IN_FILE(member, field) GR_FIELD(dia_chamfer_t, member)
constexpr da_field_t fields[] = {CHAMFER_MEMBERS(IN_DIALOG), {}};
constexpr gr_resource_field_t layout[] = {CHAMFER_MEMBERS(IN_FILE)};

// The type is asked first, so the id of another kind of object gives nothing.
std::optional<db_chamfer_s> readChamfer(int id) {
    db_chamfer_s chamfer;
    const bool isRead = models().dbGetObjectType(id) == DB_CHAMFER && models().ReadObjectRecord(id, DB_CHAMFER, chamfer);
    return isRead ? std::optional(chamfer) : std::nullopt;
}

// A new chamfer needs every value, whatever is ticked. For an existing one, an unticked value
// stays as it was read from the model.
void setValues(db_chamfer_s& chamfer, const dia_chamfer_t& from, bool all) {  // or only those that are ticked
    if (all || from.chamfer_type_enable) chamfer.kind = from.chamfer_type;
    if (all || from.chamfer_name_enable) chamfer.name = from.chamfer_name;
    if (all || from.x_enable) chamfer.x = from.x;
    if (all || from.y_enable) chamfer.y = from.y;
    if (all || from.end_one_type_enable) chamfer.endType1 = from.end_one_type;
    if (all || from.end_two_type_enable) chamfer.endType2 = from.end_two_type;
    if (all || from.end_one_distance_enable) chamfer.bevel[0] = from.end_one_distance;
    if (all || from.end_two_distance_enable) chamfer.bevel[1] = from.end_two_distance;
}

int giveToNew(coCommonObject_c& chamfer) {
    // The cast holds because this function is registered for DB_CHAMFER alone.
    auto& made = static_cast<coChamfer_c&>(chamfer);
    setValues(made.Record(), applied, true);
    made.TurnToLevelFace();
    return 1;
}

// Finds the ticks by the ending of their field names, so a new one needs that ending to be
// included. The last table entry has no name and must be tested before a string_view is made of
// it.
void setToggles(int value) {
    for (const da_field_t& field : fields)
        if (field.name && std::string_view(field.name).ends_with("_enable")) diaFieldSetInt(field.name, value);
}

class diaChamfer_ci : public diaCommonDialog_ci {
public:
    diaChamfer_ci(const DString_c& name, const DString_c& description) : diaCommonDialog_ci(name, description) {
        const diaCurrentDialogScope_c scope;
        // Edits that were not applied before the dialog was last closed are dropped here. The copy
        // precedes Display, which fills the fields from shown.
        shown = applied;
        if (!Display(&shown)) return;
        FillAttributeFileOptionMenu("get_menu", ".cha");
        diaRefreshChamferEndEnables();
    }

    // If the fields can't be read, applied keeps its earlier values.
    bool Apply() override {
        if (!diaGetFieldValues()) return false;
        applied = shown;
        return true;
    }
    bool Ok() override { return Apply(); }
    bool SetAllEnables(const int* state) override {
        setToggles(*state);
        return true;
    }

    bool ToggleEnables() override {
        // The tick of the type stands for all of them: if it is on, all go off, even when some
        // others were off already.
        int isOn = 0;
        diaFieldGetValue("chamfer_type_enable", &isOn);
        setToggles(!isOn);
        return true;
    }

    bool CanModify() override {  // modifies; other objects among the selected ones are passed over
        if (!diaGetFieldValues()) return false;
        const geometry::SystemScope global{geoTransformation_t()};
        const model::ChangeBracket bracket;
        for (const int id : models().MapSelection(selt_get_selected_ids())) {
            // The whole record is read, changed in part and written back. With just x ticked and
            // 50 typed, x becomes 50 and y keeps the chamfer's own value.
            std::optional<db_chamfer_s> chamfer = readChamfer(id);
            if (!chamfer) continue;
            setValues(*chamfer, shown, false);
            models().db_update_Interface(*chamfer);
        }
        return true;
    }

    // Fills shown and not applied, so new chamfers are unaffected until the user applies. The id
    // must not be null.
    bool GetFromObject(const int* id) override {
        const std::optional<db_chamfer_s> chamfer = readChamfer(*id);
        if (!chamfer) return false;
        shown.chamfer_type = chamfer->kind;
        tools::CopyUtf8(shown.chamfer_name, chamfer->name);
        shown.x = chamfer->x;
        shown.y = chamfer->y;
        shown.end_one_type = chamfer->endType1;
        shown.end_one_distance = chamfer->bevel[0];
        shown.end_two_type = chamfer->endType2;
        shown.end_two_distance = chamfer->bevel[1];
        diaSetFieldValues();
        // The ticks are fields too, and diaSetFieldValues writes them from shown, so they are set
        // after it. The end types are then read from the filled fields.
        setToggles(diaGetDialogEnableState());
        diaRefreshChamferEndEnables();
        return true;
    }
};

// Serves both ends, since the refresh covers both. The tick's name comes from the field:
// "chamfer_end_one_type" gives "chamfer_end_one_type_enable".
int endTypeChanged(const char* dialog, const char* field) {
    diaRefreshChamferEndEnables();
    return diaEnableOnCB(dialog, field, (std::string(field) + "_enable").c_str());
}

bool show() { return diaGetDialogManager() && diaGetDialogManager()->ShowDialog(dialogName, definition); }

}  // namespace

DIA_FACTORY(diaChamfer_ci);
// Registers when the program loads, so that new chamfers get the applied values through giveToNew.
[[maybe_unused]] static const bool isRegistered = xbcObject_c::RegisterDialog(DB_CHAMFER, -1, giveToNew);
DA_RECORD(dia_chamfer_t);
DA_DIALOG(dia_chamfer_cut_dialog, fields);
DA_CALLBACK_AS(diaSetDialogByChamferEndTypeOne, endTypeChanged);
DA_CALLBACK_AS(diaSetDialogByChamferEndTypeTwo, endTypeChanged);

dia_chamfer_t& dia_chamfer_get_standard_attr() { return applied; }
dia_chamfer_t& dia_chamfer_get_dialog_attr() { return shown; }
gr_resource_t diaEdgeChamferLayout() { return {"dia_chamfer_t", layout}; }

// The result tells that the dialog is shown, not that a selected chamfer was found.
int dia_chamfer_open_and_get() {
    if (!show()) return 0;
    diaGetDialogManager()->SendCommand(dialogName, "COMMAND_GET");
    return 1;
}
// The address is that of this call's own parameter, so it is valid only until the command returns.
int dia_set_dialog_from_chamfer(int id) { return show() && diaGetDialogManager()->SendCommandData(dialogName, "COMMAND_GET", &id); }

void diaRefreshChamferEndEnables() {
    // May be called while the dialog is closed: the scope is then false and nothing happens.
    const diaCurrentDialogScope_c scope{dialogName};
    if (!scope) return;
    for (const std::string end : {"end_one", "end_two"}) {
        int32_t type = 0;
        // The type fields begin with "chamfer_" and the distance fields don't. Types 0 and 1 close
        // the distance, type 2 opens it.
        diaGetFieldValue(("chamfer_" + end + "_type").c_str(), &type);
        diaSetFieldAttributeFlag(end + "_distance", diaFieldSensitive, type != 0 && type != 1);
    }
}
