/*
 * Lets the user set properties of construction planes and distances, and binds selected objects to
 * a picked one inside the edited custom component. A dialog object keeps a record that its fields
 * are read into; Modify then passes each selected object to Change, which opens it in the model,
 * copies the values that are switched on and saves it. Planes also share one remembered set of
 * values, which Apply updates and new dialogs start from. The open functions show a dialog first
 * and then send it the object's id, since the commands go to the dialog by name.
 */
#include "components/editor/distance_dialogs.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "components/editor/component_names.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/sketch_dialogs.h"
#include "corpa/model/bindings.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/co_creator.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/object/distances.h"
#include "dialogs/object/object_openers.h"
#include "dialogs/questions/question.h"
#include "expression/expression.h"
#include "fundora/log.h"
#include "model/components/component_editor.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

struct dia_distance_dialog_save_t {
    double unused = 0;
    double value = 0;
    char name[81]{}, label[81]{};
    int32_t valueEnable = 1, nameEnable = 1, labelEnable = 1;
    int32_t last = 0;
};

namespace {

using Plane_t = dia_plane_dialog_save_t;
using Distance_t = dia_distance_dialog_save_t;

// Ties each dialog field to a member of the record. The strings are the same ones that the
// diaFieldSet calls use, so a field renamed here has to be renamed there too.
constexpr da_field_t planeFields[] = {DA_FIELD(Plane_t, "Name", name),
                                      DA_FIELD(Plane_t, "MagneticButton", magnetic),
                                      DA_FIELD(Plane_t, "EnableName", nameEnable),
                                      DA_FIELD(Plane_t, "EnableMagnetic", magneticEnable),
                                      {}};
constexpr da_field_t distanceFields[] = {DA_FIELD(Distance_t, "proVALUE", value),
                                         DA_FIELD(Distance_t, "Name", name),
                                         DA_FIELD(Distance_t, "EnableValue", valueEnable),
                                         DA_FIELD(Distance_t, "EnableName", nameEnable),
                                         {}};
// Outlives the dialogs: each plane dialog copies it when constructed and writes name and magnetic
// back on Apply. Until then it has the defaults of the struct, "Plane" and 0.
Plane_t newPlane;

constexpr int gridPlane = 3;

// Both kinds share their buttons: OK and Apply keep the values for what is made next, Modify gives them to the selected objects.
class VariableDialog_c : public diaCommonDialog_ci {
public:
    using diaCommonDialog_ci::diaCommonDialog_ci;
    bool Ok() override { return Apply(); }
    // Reads the fields first so that Change works with what is typed now. The loop ends at the
    // first refusal, and objects handled before it have already been saved; nothing here rolls
    // them back.
    bool CanModify() override {
        if (!diaFieldGetValues()) return false;
        for (const int id : Selected())
            if (!Change(id)) return false;
        return true;
    }

protected:
    virtual Ids_t Selected() const { return selt_get_selected_ids(); }
    virtual bool Change(int id) = 0;  // false: the model refuses it. Objects of other kinds are passed over
};

class PlaneDialog_c : public VariableDialog_c {
public:
    PlaneDialog_c(const DString_c& name, const DString_c& definition, bool isNew) : VariableDialog_c(name, definition) {
        // An edit dialog takes both switches from the common enable state. They are set in
        // newPlane before the copy below, so they reach this record and also the dialogs
        // constructed later.
        if (!isNew) newPlane.nameEnable = newPlane.magneticEnable = diaGetDialogEnableState();
        record = newPlane;
        Display(&record);
    }
    // Keeps only the name and the magnetic setting. The two switches in newPlane are left as they
    // were.
    bool Apply() override {
        diaFieldGetValues();
        std::copy(std::begin(record.name), std::end(record.name), newPlane.name);
        newPlane.magnetic = record.magnetic;
        return true;
    }
    // Fills the fields, not the record; the record follows at the next diaFieldGetValues. An id
    // that does not open as a plane gives false and leaves the fields alone.
    bool GetFromObject(const int* id) override {
        const std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(*id));
        if (!plane) return false;
        return diaFieldSetString("Name", plane->Record().name) && diaFieldSetInt("MagneticButton", plane->Record().magnetic);
    }
    bool ToggleEnables() override {
        diaFieldGetValues();
        // Both switches follow the one for the name, so a mixed state becomes uniform: with name 1
        // and magnetic 0 the first call turns both off, the next turns both on.
        const int on = !record.nameEnable;
        return diaFieldSetInt("EnableName", on) && diaFieldSetInt("EnableMagnetic", on);
    }

private:
    Ids_t Selected() const override { return models().MapSelection(selt_get_selected_ids()); }  // with those that are grouped with them
    bool Change(int id) override {
        const std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(id));
        // Returning true here means "passed over", which lets CanModify go on to the other
        // selected objects. Grid planes are left unchanged in the same way.
        if (!plane || plane->Record().kind == gridPlane) return true;
        // With several planes selected, a property that is switched off keeps its own value in
        // each of them.
        if (record.nameEnable) plane->Record().name = record.name;
        if (record.magneticEnable) plane->Record().magnetic = record.magnetic;
        return plane->Modify();
    }
    Plane_t record;
};

class DistanceDialog_c : public VariableDialog_c {
public:
    DistanceDialog_c(const DString_c& name, const DString_c& definition) : VariableDialog_c(name, definition) { Display(&record); }

    bool OnCommandData(const DString_c& command, void* data) override {
        // Commands without data, and those with another name, are left to the base class; the cast
        // below needs a pointer to an int.
        if (!data || command != "CommandFieldSensitivity") return VariableDialog_c::OnCommandData(command, data);
        const int kind = *static_cast<int*>(data);  // what only measures has no value to set
        const bool isFixed = kind == 1 || kind == 3 || kind == 5;
        diaFieldSetAttribute0("proVALUE", !isFixed);
        diaFieldSetAttribute0("EnableValue", !isFixed);
        return true;
    }
    bool Apply() override {  // distances are measured: what is typed is for the one that is shown
        // With no distance shown this succeeds and changes nothing. Change is called directly
        // rather than through CanModify, so AfterModify is called here, and only after success.
        if (!diaFieldGetValues() || !(!shown || Change(shown))) return false;
        AfterModify();
        return true;
    }
    bool GetFromObject(const int* id) override {
        const std::unique_ptr<coDistance_c> distance(model::GetCoCreatorInterface()->OpenDistance(*id));
        // Reset to 0 when the id does not open, so that a later Apply cannot change the distance
        // shown before.
        shown = distance ? *id : 0;
        return distance && diaFieldSetString("Name", distance->Record().name) && diaFieldSetDouble("proVALUE", distance->Record().value);
    }
    bool ToggleEnables() override {
        diaFieldGetValues();
        const int on = !record.nameEnable;
        return diaFieldSetInt("EnableName", on) && diaFieldSetInt("EnableValue", on);
    }

private:
    bool Change(int id) override {
        const std::unique_ptr<coDistance_c> distance(model::GetCoCreatorInterface()->OpenDistance(id));
        if (!distance) return true;
        // An empty name field counts as no change, as does a name that is switched off.
        const std::string before = distance->Record().name, name = record.nameEnable && *record.name ? record.name : before;
        if (name != before) {  // one variable for each name
            const int component = models().GetFather(id);
            // The first fault found is the one reported. The formula check uses the old name,
            // because formulas that refer to it would lose their variable after a rename.
            const char* const fault = !CanFormulasName(name)                       ? "albl_No_name_for_formulas"
                                      : model::IsUsedInFormulas(component, before) ? "albl_Variable_is_used_in_a_formula"
                                      : models().HasParameter(component, name)     ? "albl_ParameterAlreadyExists"
                                                                                   : nullptr;
            if (fault) {
                msgShowInfoLabel(fault);
                return false;
            }
            // Only a warning: the reserved name is still given to the distance.
            if (expression::IsReservedName(name)) msgShowInfoLabel("albl_ConstantAsParameterName");
            distance->Record().name = name;
        }
        // A formula survives as long as the number is untouched. If it gave 100 and the field
        // still has 100, nothing happens; typing 120 clears the formula and stores 120.
        if (record.valueEnable && record.value != distance->Record().value) {
            std::string fault;
            model::SetFormula(models().GetFather(id), id, model::VariableValue, "", fault);  // a number in place of the formula
            distance->Record().value = record.value;
        }
        if (!distance->Modify()) return false;
        // The id is 0 when no custom component is being edited, and then there is nothing to mark
        // or refresh. The refresh comes after Modify so that it follows the saved name and value.
        if (const int edited = jointGetEditedCustomComponentId()) {
            jointSetCustomComponentModified();
            models().RefreshParameters(edited);
        }
        return true;
    }
    Distance_t record;
    // 0 stands for none.
    int shown = 0;  // whose values the fields have
};

// The factories construct dialogs from a name and a definition alone, so the choice between new
// and edit is fixed by the type.
struct diaPlaneDialogNew_ci : PlaneDialog_c {
    diaPlaneDialogNew_ci(const DString_c& name, const DString_c& definition) : PlaneDialog_c(name, definition, true) {}
};
struct diaPlaneDialogEdit_ci : PlaneDialog_c {
    diaPlaneDialogEdit_ci(const DString_c& name, const DString_c& definition) : PlaneDialog_c(name, definition, false) {}
};
using diaDistanceDialogNew_ci = DistanceDialog_c;
using diaDistanceDialogEdit_ci = DistanceDialog_c;

// The picked objects come last among the selected ones.
void bind(int component, int object, int sub, int target, int& failure) {
    // A negative result is a failure code with its sign turned: -4 becomes 4. Successes leave
    // failure alone, so after several calls it has the last failure, or 0 if there was none.
    const int made = model::BindToObject(component, object, sub, target);
    if (made < 0) failure = -made;
}

}  // namespace

DA_RECORD(dia_plane_dialog_save_t);
DA_RECORD(dia_distance_dialog_save_t);
DA_DIALOG(diaPlaneDialog, planeFields);
DA_DIALOG(diaDistanceDialog, distanceFields);
// ShowDialog below is given these names without the _ci ending, followed by the name from
// DA_DIALOG, so the strings and these lines must be kept in step.
DIA_FACTORY(diaPlaneDialogNew_ci);
DIA_FACTORY(diaPlaneDialogEdit_ci);
DIA_FACTORY(diaDistanceDialogNew_ci);
DIA_FACTORY(diaDistanceDialogEdit_ci);

bool diaGetPlaneDialogValues(dia_plane_dialog_save_t* values) {
    if (!values) return false;
    *values = newPlane;
    return true;
}

int diaShowUserPlaneDialog() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog("diaPlaneDialogNew", "diaPlaneDialog");
}

bool diaShowPlaneDialogEdit() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog("diaPlaneDialogEdit", "diaPlaneDialog");
}

bool diaOpenPlaneDialogForObject(int plane) {
    // The id is sent only once the dialog is shown, which also means that the manager was found.
    return diaShowPlaneDialogEdit() && diaGetDialogManager()->SendCommandData("diaPlaneDialogEdit", "COMMAND_GET", &plane);
}

int diaOpenDistanceDialogForObject(int distance) {
    constexpr const char* dialog = "diaDistanceDialogEdit";
    // Opened before the dialog is shown, so an id that is not a distance brings up no dialog.
    const std::unique_ptr<coDistance_c> object(model::GetCoCreatorInterface()->OpenDistance(distance));
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!object || !manager || !manager->ShowDialog(dialog, "diaDistanceDialog")) return 0;
    // Copied to an int of its own because the receiver reads the data through an int pointer.
    int kind = object->Record().kind;
    return manager->SendCommandData(dialog, "COMMAND_GET", &distance) && manager->SendCommandData(dialog, "CommandFieldSensitivity", &kind);
}

int dia_set_dialog_from_distance(int id) {
    // While a sketch is current, the id is handled as a sketch item instead.
    return models().GetCurrentSketch() ? diaOpenSketchItemDialog(id) : diaOpenDistanceDialogForObject(id);
}

bool diaShowDistanceCreationFailed(int code) {
    // The order matters: code 1 takes the first entry and code 9 the last, so code 4 gives
    // "albl_Plane_already_bound_". A code outside 1 to 9 shows the general message without a
    // reason.
    constexpr std::array reasons = {"albl_Point_already_bound_in_direction_",
                                    "albl_Point_already_bound_in_3_directions_",
                                    "albl_Planes_should_be_parallel_",
                                    "albl_Plane_already_bound_",
                                    "albl_You_can_only_bind_in_plate_plane_",
                                    "albl_You_can_only_bind_in_bolt_plane_",
                                    "albl_Impossible_to_bind_to_that_plane_",
                                    "albl_Impossible_to_bind_single_bolts_",
                                    "albl_Impossible_to_bind_connection_input_parts_"};
    // With dialogs disabled nothing is shown or logged, and the caller gets false.
    if (!diaAreDialogsEnabled()) return false;
    if (code == model::BOUND_ALREADY) logPrintf(1, "Distance creation failed. A binding between the objects already exists.\n");
    if (code == model::BOUND_TO_ITSELF) logPrintf(1, "Distance creation failed. You can not bind object to itself.\n");
    const bool isNamed = code > 0 && code <= std::ssize(reasons);
    diaQuestion_c question;
    question.SetSecondText("main_frame");
    question.SetThirdText("warning");
    question.SetTitle("albl_Distance_creation_failed");
    question.SetMessage((std::string(diaGetLabelText("albl_Could_not_create_distance_")) + "\n" +
                         (isNamed ? diaGetLabelText(reasons[static_cast<size_t>(code) - 1]) : ""))
                            .c_str());
    question.SetButton1("albl__OK", 1);
    kit_daf_setstatusbartext("main_frame", "status_text_1", diaGetLabelText("albl_Distance_creation_failed"));
    return question.Ask() == 1;
}

void diaCreateDistancesForSelectedObjects(const Ids_t& picked) {
    const int component = jointGetEditedCustomComponentId();
    if (picked.empty() || !component) return;
    int failure = 0;
    // Parallel arrays: the same index gives an object's id, its sub id and its type.
    std::vector<int> ids, subs, types;
    selt_get_selected_arrays(ids, subs, types);
    if (ids.empty()) return void(msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell));
    // Must come after the check for an empty selection, since all_of is true for an empty range
    // and would report the wrong failure.
    if (std::ranges::all_of(ids, [&](int id) { return id == picked[0]; }))
        return void(diaShowDistanceCreationFailed(model::BOUND_TO_ITSELF));
    // Two passes over the selection: first entries with a nonzero sub id, then those with 0. Sub
    // ids 0, 2, 0 are bound in the order second, first, third. The picked object itself is
    // skipped.
    for (const bool whole : {false, true})  // handles first
        for (size_t i = 0; i < ids.size(); ++i)
            if (ids[i] != picked[0] && (subs[i] == 0) == whole) bind(component, ids[i], subs[i], picked[0], failure);
    jointSetCustomComponentModified();
    std::string fault;
    if (models().CheckDefinition(component, fault)) editorWarnCycle(fault);
    // Shown once after all bindings have been tried, so one failure does not stop the others.
    if (failure) diaShowDistanceCreationFailed(failure);
}

void cmdCreateAutomaticDistances(const Ids_t& picked) {
    const int component = jointGetEditedCustomComponentId();
    int made = 0;
    // Adds up what BindToInputs returns for each picked object. Without an edited component the
    // sum stays 0 and nothing is marked as modified, but the commit below still runs.
    for (const int id : picked) made += component ? model::BindToInputs(component, id) : 0;
    if (made) jointSetCustomComponentModified();
    models().CommitChanges();
}
