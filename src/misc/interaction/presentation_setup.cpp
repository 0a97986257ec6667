// By what model views colour objects for which the object representation names no colour; and the commands of the performance test's
// dialog.

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/text.h"
#include "misc/interaction/small_dialogs.h"
#include "view/dgl/temporary_materials.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/object_colours.h"
#include "view/libio/draw_views.h"
#include "view/scene/scene_tables.h"

namespace {

// Edits by what model views colour objects, and passes commands on to the dialog of the
// performance test. The setup dialog works on one static record: showing it fills the record from
// the present colouring, each change of a field reads the fields back and adapts which are usable,
// and applying hands the record to the matching setter and redraws. The remaining callbacks each
// send a fixed text to the other dialog and report whether it was taken.
constexpr const char* dialogName = "model_presentation";

// Kept as a number in record.type and tied to the field presentation_type, so another order would
// change what an entry of that field means.
enum Type_e { AllAlike, ByClass, ByAttribute, ByPhase, ByLot, ByDate, ByAnalysisType, ByUtility };

// The dialog gets the address of this one record, which therefore has to outlive it. The values
// here are defaults for whatever readPresent does not find set.
struct dia_presentation_t {
    int32_t type = ByClass;
    char attributeName[256] = "", attributeValue[256] = "";
    int32_t amount = 1, unit = 3, userKind = 1, userNot = 0, useDateAttribute = 0;
    char dateAttribute[256] = "";
    double utilityLimits[4] = {0.5, 0.9, 1.0, 1.2};
} record;
DA_RECORD(dia_presentation_t);
// Ties each field of the dialog to a member of the record; the empty entry closes the table.
constexpr da_field_t fields[] = {DA_FIELD(dia_presentation_t, "presentation_type", type),
                                 DA_FIELD(dia_presentation_t, "attribute_name", attributeName),
                                 DA_FIELD(dia_presentation_t, "attribute_value", attributeValue),
                                 DA_FIELD(dia_presentation_t, "date_amount", amount),
                                 DA_FIELD(dia_presentation_t, "date_unit", unit),
                                 DA_FIELD(dia_presentation_t, "date_user", userKind),
                                 DA_FIELD(dia_presentation_t, "Checkbutton_dateusernot", userNot),
                                 DA_FIELD(dia_presentation_t, "date_by_attribute", useDateAttribute),
                                 DA_FIELD(dia_presentation_t, "Optionmenu_dateattribute", dateAttribute),
                                 DA_FIELD(dia_presentation_t, "Text_utility_1", utilityLimits[0]),
                                 DA_FIELD(dia_presentation_t, "Text_utility_2", utilityLimits[1]),
                                 DA_FIELD(dia_presentation_t, "Text_utility_full", utilityLimits[2]),
                                 DA_FIELD(dia_presentation_t, "Text_utility_4", utilityLimits[3]),
                                 {}};
DA_DIALOG(model_presentation, fields);

// Goes by the record, not by the fields, so the record has to be up to date, and the dialog
// current, before the call.
void showFieldsOfType() {
    diaFieldSetAttribute1("Container_attribute", record.type == ByAttribute);
    diaFieldSetAttribute1("Container_date", record.type == ByDate);
    diaFieldSetAttribute1("Container_utility_check", record.type == ByUtility);
    diaFieldSetAttribute0("Text_utility_full", false);  // fully used is 1
    if (record.type != ByDate) return;
    diaFieldSetAttribute1("Optionmenu_dateattribute", record.useDateAttribute);
    // "Not" makes no sense without a certain user: the box is cleared and disabled. The record
    // follows at the next diaGetFieldValues, with which applying begins.
    if (record.userKind == 1) diaFieldSetInt("Checkbutton_dateusernot", 0);
    diaFieldSetAttribute0("Checkbutton_dateusernot", record.userKind != 1);
}

int diaPresentationSetupVCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    diaGetFieldValues();
    showFieldsOfType();
    return 0;
}

void readPresent() {  // which a model may have brought with it
    // Indexed by the colour mode of the views, whose order differs from Type_e: mode 1 gives
    // ByPhase, mode 3 ByLot, and both 2 and 6 give ByClass. The mode has to lie within 0 to 8.
    constexpr int types[] = {AllAlike, ByPhase, ByClass, ByLot, ByDate, ByAttribute, ByClass, ByAnalysisType, ByUtility};
    record.type = types[drGetColorByMode()];
    std::string name, value;
    int amount = 0, unit = 0, user = 0, flags = 0;
    // If colouring by attribute is not set, the record keeps its earlier texts; the same goes for
    // the date values below.
    if (drGetColorByUserAttribute(name, value)) {
        tools::CopyUtf8(record.attributeName, name);
        tools::CopyUtf8(record.attributeValue, value);
    }
    if (drGetColorByDate(amount, unit, name, user, flags)) {
        record.amount = amount;
        record.unit = unit;
        // The dialog knows only two kinds: 1 for no certain user, 2 for one. An id of 0 becomes 1,
        // any other 2; userOf leads back.
        record.userKind = user ? 2 : 1;
        record.userNot = flags;
        // An attribute's name stands for the choice itself: if there is one, the date is taken
        // from that attribute.
        record.useDateAttribute = !name.empty();
        tools::CopyUtf8(record.dateAttribute, name);
    }
    drGetColorByUtility(record.utilityLimits);
}

// Kind 2 means whoever is using the model now; the others give 0, which readPresent takes as no
// certain user.
int userOf(int kind) { return kind == 2 ? models().GetUserId() : 0; }

int diaPresentationSetupPCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    // Takes over what was typed last, so that the setters below don't work with older values.
    diaGetFieldValues();
    switch (record.type) {
        case ByPhase: drSetColorModeCBPH(); break;
        case ByAttribute: drSetColorByUserAttribute(record.attributeName, record.attributeValue); break;
        case ByClass: drSetColorByClass(); break;
        case ByLot: drSetColorModeCBLT(); break;
        case ByDate:
            // Without the check mark no name is passed, even if the record still holds one from
            // before.
            drSetColorByDate(record.amount, record.unit, record.useDateAttribute ? record.dateAttribute : nullptr, userOf(record.userKind),
                             record.userNot);
            break;
        case ByAnalysisType: drSetColorModeCBAT(); break;
        case ByUtility: drSetColorByUtility(record.utilityLimits); break;
        default: drSetColorModeCBOB();
    }
    // Cleared before the redraw, so that the views are not drawn with materials of the previous
    // colouring.
    dglClearAllTemporaryMaterials(1);
    glRefreshWindowsOfCurrentWorld();
    io_redraw_model();
    // Only the first part is looked at, as a sample. If the representation gives it a colour, the
    // user is told why the new setting may not show.
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    const auto first = parts.empty() ? std::nullopt : drReadRecord<db_part_s>(parts.front());
    if (first && drGetObjectColour(first->id, drClassOfText(first->group)).isColourRepresented)
        msgShowInfo("info", "representation_has_colours");
    return 0;
}

// --- The dialog of the performance test, which its own program shows

constexpr int notTaken = 8;

// 0 if the dialog took the command; notTaken if it did not or if there is no dialog manager.
int send(const char* command) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->SendCommand("PerformanceTestDialog", command) ? 0 : notTaken;
}

int diaMoveToSelectedModellingBCB() { return send("Move selected name to the modelling"); }
int diaMoveToAllModellingBCB() { return send("Remove selected name from the modelling"); }
int diaModellingListSelectionCB() { return send("Modelling selected list item has been selected"); }
int diaMoveToSelectedDrawingsBCB() { return send("Move selected name to the drawings"); }
int diaMoveToAllDrawingsBCB() { return send("Remove selected name from the drawings"); }
int diaDrawingsListSelectionCB() { return send("Drawings selected list item has been selected"); }
int diaMoveToSelectedOtherBCB() { return send("Move selected name to the other"); }
int diaMoveToAllOtherBCB() { return send("Remove selected name from the other"); }
int diaOtherListSelectionCB() { return send("Other selected list item has been selected"); }
// Only the third argument counts. Without new probes nothing is sent and the answer is notTaken.
int diaRefreshProbeListsBCB(const char*, const char*, int hasNew) {
    return hasNew ? send("New probes have been added to the code and dialog must be refreshed") : notTaken;
}
int diaSettingsChangedCB(const char*, const char*, const char* settings) {
    // Here 0 from the call means success, the reverse of SendCommand in send, hence the negation.
    return settings && !diaSendCommandToDialog("PerformanceTestDialog", "Set the settings", settings) ? 0 : notTaken;
}

// Takes the number as text; a text that does not begin with a number counts as 0, by atoi.
int diaSetTestOrganization(const char* organization) { return organization ? models().SetTestOrganisation(std::atoi(organization)) : 0; }

}  // namespace

DA_CALLBACK(diaPresentationSetupVCB);
DA_CALLBACK(diaPresentationSetupPCB);
DA_CALLBACK(diaMoveToSelectedModellingBCB);
DA_CALLBACK(diaMoveToAllModellingBCB);
DA_CALLBACK(diaModellingListSelectionCB);
DA_CALLBACK(diaMoveToSelectedDrawingsBCB);
DA_CALLBACK(diaMoveToAllDrawingsBCB);
DA_CALLBACK(diaDrawingsListSelectionCB);
DA_CALLBACK(diaMoveToSelectedOtherBCB);
DA_CALLBACK(diaMoveToAllOtherBCB);
DA_CALLBACK(diaOtherListSelectionCB);
DA_CALLBACK(diaRefreshProbeListsBCB);
DA_CALLBACK(diaSettingsChangedCB);
DA_CALLBACK(diaSetTestOrganization);

int diaShowPresentationSetup() {
    // Not while the dialog is open: calling the command again would overwrite in the record what
    // the user is just entering.
    if (!diaIsDialogDisplayed(dialogName)) readPresent();
    if (!diaShowKitDialog(dialogName, dialogName, &record)) return 0;
    const diaCurrentDialogScope_c scope{dialogName};
    // Needs the scope above and a shown dialog, as it sets fields of the current one.
    showFieldsOfType();
    return 0;
}
