/*
 * Keeps the properties of grid planes in a dialog and moves them between its fields, a shared
 * record and planes in the model. Reading goes from a plane into `values` and on to the fields;
 * modifying goes from the fields into `values`, through a check of the lengths, and on to the
 * selected planes. Apply takes the same checked path but ends in `applied`, the record which the
 * function registered for planes uses and which other code can ask for. Each property has a switch
 * beside it, and one whose switch is off leaves the plane as it was.
 */
#include <algorithm>
#include <cstdio>
#include <memory>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/views/grid_dialogs.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "model/operations/xbc_object.h"
#include "view/selection/operation_lists.h"

namespace {

using Record = dia_grid_plane_dialog_t;

constexpr const char* dialogName = "dia_grid_plane_dialog";
// `values` backs the displayed fields and can hold input that was refused; `applied` changes only
// when Apply succeeds or the model is left. Both outlive the dialog, which is given the address of
// `values`.
Record values, applied;

// This has more members than kitFields: Color, ExtForMagneticArea and Locked with their switches
// have no field below, so they come from the record, not from what the user types.
constexpr gr_resource_field_t fileFields[] = {GR_FIELD(Record, aInFile),
                                              GR_FIELD(Record, aOutFile),
                                              GR_FIELD(Record, LabelEnabled),
                                              GR_FIELD(Record, Label),
                                              GR_FIELD(Record, DepthInViewPlaneEnabled),
                                              GR_FIELD(Record, DepthInViewPlane),
                                              GR_FIELD(Record, ColorEnabled),
                                              GR_FIELD(Record, Color),
                                              GR_FIELD(Record, LineExtLeftBelowEnabled),
                                              GR_FIELD(Record, LineExtLeftBelow),
                                              GR_FIELD(Record, LineExtRightAboveEnabled),
                                              GR_FIELD(Record, LineExtRightAbove),
                                              GR_FIELD(Record, MagneticGridPlaneEnable),
                                              GR_FIELD(Record, MagneticGridPlane),
                                              GR_FIELD(Record, ExtForMagneticAreaEnabled),
                                              GR_FIELD(Record, ExtForMagneticArea),
                                              GR_FIELD(Record, LockedEnabled),
                                              GR_FIELD(Record, Locked),
                                              GR_FIELD(Record, DrwVisibilityEnabled),
                                              GR_FIELD(Record, DrwVisibility),
                                              GR_FIELD(Record, UserDefinedAttrEnabled),
                                              GR_FIELD(Record, AutomaticDimensioningEnabled),
                                              GR_FIELD(Record, AutomaticDimensioning)};

// The empty entry at the end closes the list, so new fields go before it.
constexpr da_field_t kitFields[] = {DA_FIELD(Record, "get_menu", aInFile),
                                    DA_FIELD(Record, "saveas_file", aOutFile),
                                    DA_FIELD(Record, "chkbutLabelEnabled", LabelEnabled),
                                    DA_FIELD(Record, "text_Label", Label),
                                    DA_FIELD(Record, "chkbutDepthInViewPlaneEnabled", DepthInViewPlaneEnabled),
                                    DA_FIELD(Record, "text_DepthInViewPlane", DepthInViewPlane),
                                    DA_FIELD(Record, "chkbutLineExtLeftBelowEnabled", LineExtLeftBelowEnabled),
                                    DA_FIELD(Record, "dia_grid_xleft", LineExtLeftBelow),
                                    DA_FIELD(Record, "chkbutLineExtRightAboveEnabled", LineExtRightAboveEnabled),
                                    DA_FIELD(Record, "dia_grid_xright", LineExtRightAbove),
                                    DA_FIELD(Record, "chkbutMagneticGridPlaneEnable", MagneticGridPlaneEnable),
                                    DA_FIELD(Record, "chkbutMagneticGridPlane", MagneticGridPlane),
                                    DA_FIELD(Record, "chkbutDrwVisibilityEnabled", DrwVisibilityEnabled),
                                    DA_FIELD(Record, "optmnuDrwVisibility", DrwVisibility),
                                    DA_FIELD(Record, "chkbutUserDefinedAttributesEnabled", UserDefinedAttrEnabled),
                                    DA_FIELD(Record, "chkbutAutomaticDimensioningEnabled", AutomaticDimensioningEnabled),
                                    DA_FIELD(Record, "optmnuAutomaticDimensioning", AutomaticDimensioning),
                                    {}};

// Pairs the name of a check box with its switch in the record, for SetAllEnables. A new property
// needs a row here, or its switch won't follow the others.
constexpr std::pair<const char*, int Record::*> toggles[] = {{"chkbutLabelEnabled", &Record::LabelEnabled},
                                                             {"chkbutDepthInViewPlaneEnabled", &Record::DepthInViewPlaneEnabled},
                                                             {"chkbutColorEnabled_1", &Record::ColorEnabled},
                                                             {"chkbutLineExtLeftBelowEnabled", &Record::LineExtLeftBelowEnabled},
                                                             {"chkbutLineExtRightAboveEnabled", &Record::LineExtRightAboveEnabled},
                                                             {"chkbutMagneticGridPlaneEnable", &Record::MagneticGridPlaneEnable},
                                                             {"chkbutExtForMagneticAreaEnabled", &Record::ExtForMagneticAreaEnabled},
                                                             {"chkbutLockedEnabled", &Record::LockedEnabled},
                                                             {"chkbutDrwVisibilityEnabled", &Record::DrwVisibilityEnabled},
                                                             {"chkbutUserDefinedAttributesEnabled", &Record::UserDefinedAttrEnabled},
                                                             {"chkbutAutomaticDimensioningEnabled", &Record::AutomaticDimensioningEnabled}};

// The whole record is copied first and the three exceptions are put back from the old one, so a
// new member is copied without a change here. If `to` had the switch of the user-defined
// attributes at 0 and `from` has 1, it stays 0.
void copyValues(const Record& from, Record& to) {  // all but the names of files and the switch of the user-defined attributes
    const Record kept = std::exchange(to, from);
    std::ranges::copy(kept.aInFile, to.aInFile);
    std::ranges::copy(kept.aOutFile, to.aOutFile);
    to.UserDefinedAttrEnabled = kept.UserDefinedAttrEnabled;
}

// The four extensions lie in two interleaved pairs: `end` and `end + 2`. With "500 700" and end 1,
// extensions[1] becomes 500 and extensions[3] becomes 700. Text that doesn't parse, or holds fewer
// than two numbers, leaves both as they were; numbers after the second are ignored.
void applyExtension(const char* text, db_plane_s& plane, int end) {  // end 0 left or below, 1 right or above
    if (std::vector<double> list; model::Model_i::Get()->ParseList(text, list) && list.size() >= 2) {
        plane.extensions[end] = list[0];
        plane.extensions[end + 2] = list[1];
    }
}

// Gathers the lengths that are switched on and has them judged together: depth 1000 and left "500
// 700", with right off, give 1000, 500 and 700. A length switched off can't refuse the input, as
// it won't be written either. Text that doesn't parse adds nothing here, and applyExtension skips
// it too.
bool isWithinReach(const Record& record) {
    std::vector<double> lengths, list;
    if (record.DepthInViewPlaneEnabled) lengths.push_back(record.DepthInViewPlane);
    for (const auto& [isOn, text] : {std::pair(record.LineExtLeftBelowEnabled, record.LineExtLeftBelow),
                                     std::pair(record.LineExtRightAboveEnabled, record.LineExtRightAbove)})
        if (isOn && model::Model_i::Get()->ParseList(text, list)) lengths.insert(lengths.end(), list.begin(), list.end());
    return diaGridIsWithinReach(lengths);
}

// The reverse of applyExtension, in the form it parses: extensions 500, 600, 700, 800 give
// "500.000 700.000" for end 0. Lengths are rounded to three decimals on the way.
std::string extensionText(const db_plane_s& plane, int end) {
    return tools::FormatText("%.3f %.3f", plane.extensions[end], plane.extensions[end + 2]);
}

// The caller owns the result, and it is null both when nothing opens under the id and when the
// plane found is not a grid plane. Test it before use.
std::unique_ptr<coPlane_c> openGridPlane(int id) {
    std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(id));
    return plane && plane->IsGridPlane() ? std::move(plane) : nullptr;
}

std::vector<int> selectedPlanes() {  // by themselves, or as lines of their grids
    std::vector<int> planes;
    for (const drSelected_s& row : sel_get_selected_rows()) {
        // A row with sub 0 stands for the object itself, so id 57 gives 57; id 40 with sub 3 asks
        // the model for the object behind that part of 40. Whatever is not a grid plane drops out
        // in the next step.
        const int plane = row.sub ? model::Model_i::Get()->GetSubObject(row.id, row.sub) : row.id;
        if (openGridPlane(plane)) planes.push_back(plane);
    }
    // The order of the rows is kept, because Get reads the first plane.
    return planes;
}

void followVisibility(const char* field = "optmnuDrwVisibility") {  // what drawings don't show is not dimensioned
    // Starts at 1 so that the dimensioning menu stays usable if the field gives no value.
    int visibility = 1;
    diaGetFieldValue(field, &visibility);
    diaSetFieldAttributeFlag("optmnuAutomaticDimensioning", diaFieldSensitive, visibility != 0);
}

// The dimensioning menu is set first, then the visibility's own check box is handed to
// diaEnableOnCB, whose result is returned. A missing name is refused before either is touched.
int diaDRWVisibilityChangedCB(const char* dialog, const char* field) {
    if (!dialog || !field) return FNK_ERROR_REFUSED;
    followVisibility(field);
    return diaEnableOnCB(dialog, field, "chkbutDrwVisibilityEnabled");
}

class diaGridPlane_ci : public diaCommonDialog_ci {
public:
    diaGridPlane_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // Run by hand once the fields are displayed, since the menu must match the visibility they
        // start with, before the user has changed anything.
        if (Display(&values)) diaDRWVisibilityChangedCB(dialogName, "optmnuDrwVisibility");
    }

    // When Apply refuses the input the dialog stays open, with the fields there to correct.
    bool Ok() override { return Apply() && diaCloseGridPlaneDialog(); }
    bool GetObjectDialogName(DString_c& name) override {
        name = "grid_plane";
        return true;
    }

    bool OnCommandValue(const DString_c& command, const DString_c&) override {
        // Loaded values can bring another visibility, so the dimensioning menu is matched to it
        // again. The answer is false for this command as for others.
        if (command == "COMMAND_LOAD") followVisibility();
        return false;
    }

    bool Apply() override {
        // The fields must be fetched before the check, which looks at the record. A refusal leaves
        // `applied` and the user-defined attributes as they were.
        if (!diaGetFieldValues() || !isWithinReach(values)) return false;
        copyValues(values, applied);
        uda_apply("grid_plane");
        return true;
    }

    // Writes `values` straight to the selected planes and leaves `applied` alone, so modifying
    // doesn't change what was last applied. The check comes before the first plane is opened, so
    // lengths out of reach change none of them. With no grid plane selected it still succeeds.
    bool CanModify() override {
        if (!diaGetFieldValues() || !isWithinReach(values)) return false;
        const std::vector<int> planes = selectedPlanes();
        for (const int id : planes)
            if (const auto plane = openGridPlane(id)) {
                // This changes only the opened object's record; Modify has to follow it.
                diaGridPlaneApplyToObject(*plane, values);
                plane->Modify();
            }
        if (values.UserDefinedAttrEnabled) uda_modify_objects_with_dialog("grid_plane", planes);
        return true;
    }

    bool Get() override {
        // With several planes selected the first one fills the dialog; with none, nothing is read
        // and the answer is false.
        const std::vector<int> planes = selectedPlanes();
        return !planes.empty() && GetAndNote(planes.front());
    }
    // The same list that CanModify works through, so the two agree on what changes.
    Ids_t ObjectsToModify() const override { return selectedPlanes(); }

    // The order matters: the record is filled, then its switches are set, then both go to the
    // fields, and only then can followVisibility read the new visibility from its field. `id` is
    // dereferenced at once and must not be null. An id that is no grid plane leaves record and
    // fields untouched.
    bool GetFromObject(const int* id) override {
        const auto plane = openGridPlane(*id);
        if (!plane) return false;
        diaGridPlaneReadFromObject(*plane, values);
        // Reading a plane fills in values but no switches, so these are set to the dialog's
        // present state.
        const int state = diaGetDialogEnableState();
        SetAllEnables(&state);
        diaSetFieldValues();
        followVisibility();
        if (const diaObjectDialogScope_c scope{"grid_plane"}) uda_read_object_into_dialog(*id, 1, DB_PLANE);
        return true;
    }

    bool SetAllEnables(const int* state) override {
        // Other states are refused before any switch has changed.
        if (*state != 0 && *state != 1) return false;
        for (const auto& [field, member] : toggles) {
            // The record is set directly as well as the field, because switches without a check
            // box, such as LockedEnabled, are not among kitFields.
            values.*member = *state;
            diaSetFieldValue(field, state);  // some have no check box
        }
        return true;
    }
};

}  // namespace

DA_RECORD(dia_grid_plane_dialog_t);
DA_DIALOG(dia_grid_plane_dialog, kitFields);
DIA_FACTORY(diaGridPlane_ci);
DA_CALLBACK(diaDRWVisibilityChangedCB);

// Hands out the live record, not a copy: what a caller writes through it is what the dialog works
// with.
dia_grid_plane_dialog_t* diaGetGridPlaneDialogRecord() { return &values; }
gr_resource_t diaGridPlaneDialogLayout() { return {"dia_grid_plane_dialog_t", fileFields}; }

// Changes only the record; the displayed fields and `applied` are not written here.
bool diaGridPlaneSetValues(const Record& record) {
    copyValues(record, values);
    return true;
}

// Gives a copy of what was last applied, without edits still waiting in the fields. Its file names
// and user-defined switch don't come from the dialog, since copyValues leaves those out.
bool diaGetGridPlaneObjectDialogRecord(Record* record) {
    if (!record) return false;
    *record = applied;
    return true;
}

// The constant exists only so that the registration runs at start-up. The function reads `applied`
// when it is called, so a later Apply takes effect without registering again. The cast relies on
// being given planes only, as registered for DB_PLANE.
[[maybe_unused]] static const bool isRegistered = xbcObject_c::RegisterDialog(DB_PLANE, 3, [](coCommonObject_c& plane) {
    diaGridPlaneApplyToObject(static_cast<coPlane_c&>(plane), applied);
    return 1;
});

// Resets `applied` alone, so values applied in one model don't carry over to the next; `values`
// keeps its contents.
[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { applied = {}; });

int diaShowGridPlaneDialog() {
    // Has to be asked before the dialog is shown, as afterwards the answer would be yes either
    // way. A dialog already open is not read again, which would overwrite what the user has typed.
    const bool wasShown = diaIsDialogDisplayed(dialogName);
    if (!diaShowDialogByName(dialogName)) return 0;
    if (const diaCurrentDialogScope_c scope{dialogName}) FillAttributeFileOptionMenu("get_menu", ".grdp");
    if (!wasShown) diaSendCommandToDialog(dialogName, "COMMAND_GET", "");  // with its own label, a selected line keeps that
    return 1;
}

bool diaCloseGridPlaneDialog() { return diaCloseDialogByName(dialogName); }

bool diaShowGridPlaneDialogForPlane(int plane) {
    // The plane is tested first, so a wrong id opens no dialog. A newly opened dialog has already
    // read the selection by then; the command sent here comes after it, so the plane asked for
    // wins.
    const bool isShown =
        openGridPlane(plane) && diaShowGridPlaneDialog() && diaGetDialogManager()->SendCommandData(dialogName, "COMMAND_GET", &plane);
    return isShown || mainReportAssert("Result", "dia_grid_plane", __LINE__);
}

// Fills the object's record without storing it, and doesn't check the lengths: callers do both.
// With LabelEnabled 0 and Label "A", the plane keeps its name.
void diaGridPlaneApplyToObject(coPlane_c& object, const Record& record) {
    db_plane_s& plane = object.Record();
    if (record.LabelEnabled) plane.name = record.Label;
    if (record.DepthInViewPlaneEnabled) plane.depth = record.DepthInViewPlane;
    if (record.LineExtLeftBelowEnabled) applyExtension(record.LineExtLeftBelow, plane, 0);
    if (record.LineExtRightAboveEnabled) applyExtension(record.LineExtRightAbove, plane, 1);
    if (record.MagneticGridPlaneEnable) plane.magnetic = record.MagneticGridPlane;
    if (record.ExtForMagneticAreaEnabled) plane.magneticExtension = record.ExtForMagneticArea;
    if (record.LockedEnabled) plane.locked = record.Locked;
    if (record.DrwVisibilityEnabled) plane.visible = record.DrwVisibility;
    if (record.AutomaticDimensioningEnabled) plane.automaticDimensioning = record.AutomaticDimensioning;
}

// Leaves the switches alone, so a caller that wants them to match sets them itself, as
// GetFromObject does.
void diaGridPlaneReadFromObject(const coPlane_c& object, Record& record) {
    const db_plane_s& plane = object.Record();
    // The sizes come from sizeof, so these members must remain arrays; as pointers they would give
    // the wrong limit.
    tool_strncpy_safe(record.Label, plane.name.c_str(), sizeof(record.Label));
    record.DepthInViewPlane = plane.depth;
    record.Color = plane.colour;
    tool_strncpy_safe(record.LineExtLeftBelow, extensionText(plane, 0).c_str(), sizeof(record.LineExtLeftBelow));
    tool_strncpy_safe(record.LineExtRightAbove, extensionText(plane, 1).c_str(), sizeof(record.LineExtRightAbove));
    record.MagneticGridPlane = plane.magnetic;
    record.ExtForMagneticArea = plane.magneticExtension;
    record.Locked = plane.locked;
    record.DrwVisibility = plane.visible;
    record.AutomaticDimensioning = plane.automaticDimensioning;
}
