// The buttons of the dialogs of bolts and welds. Apply keeps the values for new objects, Modify gives them to the selected ones in one step
// to undo, Get takes those of the first selected one.

#include "dialogs/object/connector_dialogs.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/other_objects.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/parts/bolt_checks.h"
#include "dialogs/parts/bolt_fields.h"
#include "dialogs/parts/weld_attributes.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/selection/selection_table.h"

namespace {

// The answer of Apply when the fields were refused; OK hands it on instead of closing the dialog,
// so that the entries can be corrected.
constexpr int staysOpen = 8;

void showAppliedUserAttributes(const char* objectDialog) {
    if (const diaObjectDialogScope_c scope{objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
}

// Goes by the order of the selection. Without one of the type it gives 0, which the callers pass
// on to the reading functions as an id that can't be read.
int firstSelected(int type) {
    for (const int id : selt_get_selected_ids())
        if (models().dbGetObjectType(id) == type) return id;
    return 0;
}

Ids_t selectedOf(int type) {
    Ids_t selected = models().MapSelection(selt_get_selected_ids());
    std::erase_if(selected, [type](int id) { return models().dbGetObjectType(id) != type; });
    return selected;
}

// Looks through the selected objects and their members, and at the bolts and welds of each.
// Counted are those of the type that weren't selected themselves and have another object as
// father. A set holds them, so a group that joins two selected parts counts once: a beam with two
// groups, one of them belonging to a connection, gives 1.
void tellOfThoseInConnections(int type) {  // of selected parts, or selected as wholes
    const Ids_t selected = models().MapSelection(selt_get_selected_ids());
    const std::set<int> own(selected.begin(), selected.end());
    std::set<int> left;
    for (const int id : models().WithMembers(selected))
        for (const Ids_t& some : {Ids_t{id}, models().GetBolts(id), models().GetWelds(id)})
            for (const int other : some)
                if (models().dbGetObjectType(other) == type && !own.contains(other) && models().GetFather(other) != other)
                    left.insert(other);
    if (!left.empty()) msgShowInfoText("info", "those_in_connections_stay", std::to_string(left.size()));
}

template <class Modify>
void modifySelected(int type, const char* objectDialog, bool withUserAttributes, Modify modify) {  // modify: false, it was refused
    {
        // The inner block ends the bracket before the changes are committed, so that objects, user
        // attributes and the news to others fall into one step.
        const model::ChangeBracket bracket;
        Ids_t modified;
        // The predicate does the work: it changes the object, and its answer decides whether the
        // id is among the modified ones. Those refused therefore get no user attributes either.
        std::ranges::copy_if(selectedOf(type), std::back_inserter(modified), modify);
        if (withUserAttributes) uda_modify_objects_with_dialog(objectDialog, modified);
        diaTellOtherObjects(modified);
    }
    models().CommitChanges();
    tellOfThoseInConnections(type);
}

// --- Bolts ---------------------------------------------------------------------------------------

std::optional<db_bolt_s> readBolts(int id) {
    db_bolt_s bolts;
    const bool isRead = models().dbGetObjectType(id) == DB_SCREW && models().ReadObjectRecord(id, DB_SCREW, bolts);
    return isRead && models().CompleteRecord(bolts) ? std::optional(bolts) : std::nullopt;
}

// Reads and checks without touching the applied values. After an error the user has already been
// told, and the caller only has to stop.
std::optional<dia_screw_attr_t> checkedBoltFields() {
    const dia_screw_attr_t values = dia_screw_read_fields();
    if (const char* error = dia_screw_check_attr(values)) {
        msgShowMessageDialog("dialog_err", error);
        return std::nullopt;
    }
    return values;
}

void showBolts(const db_bolt_s& bolts) {
    dia_screw_attr_t values = dia_screw_read_fields();
    // Toggles are set before the group's values go in, because that step may switch off the toggle
    // of a distance list that doesn't fit.
    dia_screw_set_all_enables(values, diaGetDialogEnableState());
    dia_screw_bolt_to_attr(bolts, values);
    if (!dia_screw_write_fields(values))
        msgShowNumbered(dia_screw_read_fields().sp_standard == bolts.standard ? msgBoltSizeUnknown : msgBoltStandardUnknown,
                        msgPromptAndBell);
    // The callback keeps the id and not the record, so it shows the group as it is by then; if it
    // can no longer be read, the dialog stays as it is.
    diaNoteShownObject(bolts.id, [id = bolts.id] {
        if (const std::optional<db_bolt_s> now = readBolts(id)) showBolts(*now);
    });
    od_update_user_attribute_dialog("bolt", bolts.id);
}

int dia_screw_attr_apply_cb() {
    const std::optional<dia_screw_attr_t> values = checkedBoltFields();
    if (!values) return staysOpen;
    // Only checked values get here, so a refused entry leaves those for new bolts as they were.
    dia_screw_get_attr() = *values;
    uda_apply("bolt");
    diaNoteAppliedFields(diaBoltDialog);
    return 0;
}

int dia_screw_attr_modify_cb() {
    // Made before the fields are read, and alive until the end of the function.
    const diaWithoutUntouched_c othersKeepTheirs(selectedOf(DB_SCREW));
    const std::optional<dia_screw_attr_t> values = checkedBoltFields();
    if (!values) return 0;
    const char* refusal = nullptr;
    const std::vector<da_field_t> kept = diaKeptFields(diaBoltDialog, diaBoltDialog);
    Ids_t modified;
    modifySelected(DB_SCREW, "bolt", values->sp_more_enable, [&](int id) {
        // Each group is read, compared and written in the global system, whatever system is
        // current in the view.
        const geometry::SystemScope global{geoTransformation_t()};
        std::optional<db_bolt_s> bolts = readBolts(id);
        if (!bolts) return false;
        // Copied anew for each group, as the kept fields take the group's own values; with a
        // shared copy, those of one group would pass to the next. The second copy starts from the
        // dialog and is then filled from the group.
        dia_screw_attr_t given = *values, own = given;
        dia_screw_bolt_to_attr(*bolts, own);
        diaPutOwnValues(kept, &given, &own);
        if (const char* error = dia_screw_attr_to_bolt(given, *bolts)) {
            // A later refusal replaces an earlier one: if two of three groups are refused, the
            // third is still changed and the user sees the reason of the second refusal.
            refusal = error;
            return false;
        }
        models().db_update_Interface(*bolts);
        modified.push_back(id);
        return true;
    });
    if (!modified.empty()) diaNoteTakenFields(diaBoltDialog);  // what was refused is changed further
    if (!modified.empty() && othersKeepTheirs) diaTellOfUntouched();
    if (refusal)
        msgShowMessageDialog("dialog_err", refusal);
    else if (std::ranges::none_of(modified, dia_screw_tell_if_useless))
        dia_screw_tell_of_steel(modified);
    return 0;
}

int dia_screw_attr_set_cb() {
    // Without a selected group nothing happens, and the fields keep their entries.
    if (const std::optional<db_bolt_s> bolts = readBolts(firstSelected(DB_SCREW))) showBolts(*bolts);
    return 0;
}

int dia_screw_attr_cancel_cb() {
    dia_close_object_dialog("bolt");
    return 0;
}

int dia_screw_attr_ok_cb() { return dia_screw_attr_apply_cb() ? staysOpen : dia_screw_attr_cancel_cb(); }

int dia_screw_attr_more_cb(const char* dialog) {
    od_load_dialog_values(dialog, "bolt");
    return 0;
}

// --- Welds ---------------------------------------------------------------------------------------

constexpr const char* weldDialog = "welding_attrib";

// The record that the weld dialog is bound to. Unlike the bolt dialog, it isn't the applied one:
// entries land here and reach the applied values only through dia_welding_store_applied.
welding_attr_t shown{};

// The kit gets a bare pointer, so the list is static and ends at its first entry without a name.
const da_field_t* weldFields() {
    static std::vector<da_field_t> fields = {
#define VALUE(member, field) DA_FIELD(welding_attr_t, field, member),
#define TOGGLE VALUE
#include "dialogs/parts/weld_attr_fields.inc"
#undef VALUE
#undef TOGGLE
    };
    std::ranges::stable_partition(fields, [](const da_field_t& field) { return field.name != nullptr; });  // the first without ends them
    return fields.data();
}

void takeApplied() {
    shown = dia_welding_get_applied_attr();
    // A position of 0 is turned into a vector and back, which gives the code of the position that
    // this vector stands for.
    if (shown.w_Position == 0) shown.w_Position = dia_welding_vector_to_position(dia_welding_position_to_vector(0));
}

void dia_welding_set_position_state(bool isPolygon) {  // the polygon tells where its weld lies, and how long it is
    for (const char* field : {"optMnuPosition", "chkButPositionEnable"}) diaSetFieldAttributeFlag(field, diaFieldSensitive, !isPolygon);
    // The length toggles are only ever switched off here; for a weld without a polygon they stay
    // as they are.
    if (isPolygon) {
        diaFieldSetInt("chkButLengthEnable", 0);
        diaFieldSetInt("chkButLength2Enable", 0);
    }
}

void writeWeldFields() {  // a code that its menu doesn't offer has its toggle switched off
    using W = welding_attr_t;
    constexpr std::pair<int W::*, int W::*> menus[] = {{&W::w_Type, &W::w_Type_enable},
                                                       {&W::w_Type2, &W::w_Type2_enable},
                                                       {&W::w_Contour, &W::w_Contour_enable},
                                                       {&W::w_Contour2, &W::w_Contour2_enable},
                                                       {&W::w_Finish, &W::w_Finish_enable},
                                                       {&W::w_Finish2, &W::w_Finish2_enable},
                                                       {&W::w_ElectrodeClass, &W::w_ElectrodeClass_enable},
                                                       {&W::w_WeldingProcessType, &W::w_WeldingProcessType_enable},
                                                       {&W::w_NDTInspection, &W::w_NDTInspection_enable}};
    // The values are written, read back and compared. If a menu shows another code than the one
    // wanted, its toggle goes off and the second write brings that to the dialog: a wanted 7 that
    // comes back as 0 leaves the record with 0 and the toggle off, so Modify doesn't give the 0 to
    // welds.
    const W wanted = shown;
    diaSetFieldValues();
    diaGetFieldValues();
    for (const auto& [code, toggle] : menus)
        if (shown.*code != wanted.*code) shown.*toggle = 0;
    diaSetFieldValues();
}

void showWeldAgain(int id) {
    // A weld that can't be read any more leaves fields and states alone.
    if (bool isPolygon = false; dia_welding_read_weld(id, shown, isPolygon)) {
        writeWeldFields();
        dia_welding_set_position_state(isPolygon);
    }
}

// Expects the record to be filled already, and changes its toggles to the state of the dialog. A
// weld of 0 means that no existing one is shown, and the dialog is noted as that for the next
// object.
bool displayWeldDialog(bool isPolygon, int weld = 0) {
    const bool wasDisplayed = diaIsDialogDisplayed(weldDialog);
    dia_welding_set_all_enables(shown, diaGetDialogEnableState());
    if (!diaShowKitDialog(weldDialog, weldDialog, &shown)) return false;
    writeWeldFields();
    dia_welding_set_position_state(isPolygon);
    weld ? diaNoteShownObject(weld, [=] { showWeldAgain(weld); }) : diaNoteShownObject(diaNextObject);
    if (!wasDisplayed) FillAttributeFileOptionMenu("get_menu", ".wld");
    return true;
}

// True also means that the user has been prompted, so a caller needs no message of its own.
bool refusesLogicalWeld(int id) {
    if (!models().IsPartOfLogicalWeld(id) && !models().IsLogicalWeld(id)) return false;
    msgShowPrompt("prompt", "Weld_is_part_of_a_logical_weld_and_cannot_be_modified");
    return true;
}

bool takeWeldFields() {
    // The record takes the entries even if the check then fails; only the applied values are kept
    // from them.
    diaGetFieldValues();
    const char* error = dia_welding_check_attr(shown);
    if (error) msgShowMessageDialog("dialog_err", error);
    return !error;
}

int dia_welding_attr_apply_cb() {
    if (!takeWeldFields()) return staysOpen;
    // Copies the record into the applied values, which works here because the dialog is on
    // display.
    dia_welding_store_applied();
    uda_apply("welding");
    diaNoteAppliedFields(weldDialog);
    return 0;
}

int dia_welding_attr_modify_cb() {
    // The scope object lives as long as this if statement, so it is gone when the fields are read
    // again below.
    if (const diaWithoutUntouched_c othersKeepTheirs(selectedOf(DB_WELDING)); takeWeldFields()) {
        modifySelected(DB_WELDING, "welding", shown.w_more_enable, [&](int id) {
            // A weld of a logical weld is passed over with a prompt, while the others selected are
            // still modified.
            if (refusesLogicalWeld(id)) return false;
            dia_welding_modify_weld(id, shown);
            return true;
        });
        diaNoteTakenFields(weldDialog);
        if (othersKeepTheirs) diaTellOfUntouched();
    }
    diaGetFieldValues();  // the record, too, has its ticks again
    return 0;
}

int dia_welding_attr_from_welding_cb() {
    // Fetches the entries first, so that what the weld doesn't set stays as the user has it.
    diaGetFieldValues();
    const int weld = firstSelected(DB_WELDING);
    if (bool isPolygon; dia_welding_read_weld(weld, shown, isPolygon) && displayWeldDialog(isPolygon, weld))
        od_update_user_attribute_dialog("welding", weld);
    return 0;
}

int dia_welding_all_values_cb() {
    static bool areOn = true;
    diaGetFieldValues();
    // The state is turned, stored as the toggle of the button itself and passed on, in that order.
    // The first press therefore switches all off.
    dia_welding_set_all_enables(shown, shown.w_all_values_enable = areOn = !areOn);
    diaSetFieldValues();
    return 0;
}

int dia_welding_attr_cancel_cb() {
    dia_close_object_dialog("welding");
    return 0;
}

int dia_welding_attr_ok_cb() { return dia_welding_attr_apply_cb() ? staysOpen : dia_welding_attr_cancel_cb(); }

int dia_welding_attr_more_cb(const char* dialog) {
    od_load_dialog_values(dialog, "welding");
    return 0;
}

}  // namespace

DA_CALLBACK(dia_screw_attr_ok_cb);
DA_CALLBACK(dia_screw_attr_apply_cb);
DA_CALLBACK(dia_screw_attr_modify_cb);
DA_CALLBACK(dia_screw_attr_set_cb);
DA_CALLBACK(dia_screw_attr_cancel_cb);
DA_CALLBACK(dia_screw_attr_more_cb);

int dia_screw_open_dialog() {
    // The user attributes are loaded before the dialog of the bolts is shown.
    showAppliedUserAttributes("bolt");
    return dia_screw_display_dialog();
}

int dia_set_dialog_from_bolt(int id) {
    const std::optional<db_bolt_s> bolts = readBolts(id);
    // Showing the dialog puts the applied values into it; those of the group replace them in the
    // fields afterwards, while the applied record stays. The group is read first, so an id that
    // isn't a bolt group opens nothing.
    if (!bolts || !dia_screw_display_dialog()) return 0;
    showBolts(*bolts);
    return 1;
}

int dia_screw_refresh_after_load() {
    const diaCurrentDialogScope_c scope{diaBoltDialog};
    // Gives 0 if there is no dialog to write to, and also if the catalog lacks the applied
    // standard or size.
    return scope && dia_screw_write_fields(dia_screw_get_attr());
}

DA_RECORD(welding_attr_t);
DA_DIALOG(welding_attrib, weldFields());
DA_CALLBACK(dia_welding_attr_ok_cb);
DA_CALLBACK(dia_welding_attr_apply_cb);
DA_CALLBACK(dia_welding_attr_modify_cb);
DA_CALLBACK(dia_welding_attr_from_welding_cb);
DA_CALLBACK(dia_welding_all_values_cb);
DA_CALLBACK(dia_welding_attr_cancel_cb);
DA_CALLBACK(dia_welding_attr_more_cb);

int dia_welding_open_dialog() {
    // Starts from the applied values again, so entries left from a cancelled dialog don't return.
    takeApplied();
    showAppliedUserAttributes("welding");
    return displayWeldDialog(false);
}

int dia_set_dialog_from_welding(int id) {
    bool isPolygon = false;
    if (!dia_welding_read_weld(id, shown, isPolygon)) return 0;
    logPrintf(1, "dia_set_dialog_from_welding  %d \n", id);
    if (!displayWeldDialog(isPolygon, id)) return 0;
    od_update_user_attribute_dialog("welding", id);
    // Called for its prompt alone: the weld is shown all the same, and the refusal itself comes
    // with Modify.
    refusesLogicalWeld(id);
    return 1;
}

int dia_welding_store_applied() {
    if (diaIsDialogDisplayed(weldDialog)) dia_welding_get_applied_attr() = shown;  // a closed one may hold what was cancelled
    return 1;
}

int dia_welding_restore_applied() {
    takeApplied();
    // The record is renewed even when there is no dialog; only the writing depends on one.
    if (const diaCurrentDialogScope_c scope{weldDialog}) writeWeldFields();
    return 1;
}
