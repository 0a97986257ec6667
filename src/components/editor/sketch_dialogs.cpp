/*
 * Shows and edits the dimensions and chamfers of the current sketch. A dialog for a new item keeps
 * its applied values in newDistance or newChamfer, which supply the starting values next time. To
 * edit, an item's dialog is shown first and then sent the item's id, so that Load() can fill the
 * fields. Modifying goes the other way: the fields are read once and Change() puts them into the
 * selected items one after another. The shared base class does the looking up and drawing, and the
 * derived classes know the kinds of item.
 */
#include "components/editor/sketch_dialogs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <memory>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "view/drawers/sketch_drawers.h"
#include "view/selection/selection_table.h"

// The three enable flags decide which of value, name and label Change() takes over; a value that
// is switched off leaves the item's own in place.
struct dia_sketch_distance_t {
    double value = 0;
    char name[81]{}, label[81]{};
    int32_t valueEnable = 1, nameEnable = 1, labelEnable = 1;
};
// Type 0 uses neither size, type 1 uses both, and the others use x alone, as AllowSizes() sets the
// fields.
struct dia_sketch_chamfer_t {
    int32_t type = 1;
    double x = 10, y = 10;
};

namespace {

using Item_t = std::shared_ptr<coSketchItem_c>;
using Distance_t = dia_sketch_distance_t;
using Chamfer_t = dia_sketch_chamfer_t;

constexpr da_field_t distanceFields[] = {DA_FIELD(Distance_t, "proVALUE", value),
                                         DA_FIELD(Distance_t, "Name", name),
                                         DA_FIELD(Distance_t, "Label", label),
                                         DA_FIELD(Distance_t, "EnableValue", valueEnable),
                                         DA_FIELD(Distance_t, "EnableName", nameEnable),
                                         DA_FIELD(Distance_t, "EnableLabel", labelEnable),
                                         {}};
constexpr da_field_t chamferFields[] = {
    DA_FIELD(Chamfer_t, "chamfer_type", type), DA_FIELD(Chamfer_t, "proCHAMFER_X", x), DA_FIELD(Chamfer_t, "proCHAMFER_Y", y), {}};
Distance_t newDistance;
Chamfer_t newChamfer;

// Null if there is no current sketch or it has no item with this id; callers must test for it.
Item_t itemOf(int id) {
    const int sketch = models().GetCurrentSketch();
    return sketch ? models().Sketches().Find(sketch, id) : nullptr;
}

bool isDimension(int kind) {
    return kind == SKETCH_DISTANCE || kind == SKETCH_HORIZONTAL_DISTANCE || kind == SKETCH_VERTICAL_DISTANCE || kind == SKETCH_RADIUS ||
           kind == SKETCH_ANGLE;
}

// Get reads the first selected item of its kind; Modify gives the values to all selected ones, and draws the sketch once.
class SketchItemDialog_c : public diaCommonDialog_ci {
public:
    using diaCommonDialog_ci::diaCommonDialog_ci;
    bool Ok() override { return Apply(); }
    // id must not be null. Returns false if the item is gone or of a kind that this dialog does
    // not show.
    bool GetFromObject(const int* id) override {
        const Item_t item = itemOf(*id);
        return item && Load(item->Record());
    }
    bool CanModify() override {
        const int sketch = models().GetCurrentSketch();
        if (!sketch || !diaFieldGetValues()) return false;
        const bool wasDrawn = drIsSketchDrawingOn();
        // Switched off so that the changes in the loop don't draw the sketch one by one. The
        // earlier state is put back before the final drawing.
        drSetSketchDrawingOn(false);
        bool areChanged = true;
        // After the first Change() that returns false the remaining items are left alone, while
        // those before it keep their new values. Ids without an item in the current sketch are
        // passed over.
        for (const int id : selt_get_selected_ids())
            if (const Item_t item = itemOf(id)) areChanged = areChanged && Change(*item, sketch);
        drSetSketchDrawingOn(wasDrawn);
        drDrawSketchWithItems(sketch);
        return areChanged;
    }

protected:
    virtual bool Load(const db_sketch_item_s&) = 0;  // false: it is of another kind
    // False if the item is of another kind or the change was not accepted.
    virtual bool Change(coSketchItem_c&, int sketch) = 0;
};

class SketchDistanceDialog_c : public SketchItemDialog_c {
public:
    SketchDistanceDialog_c(const DString_c& name, const DString_c& definition) : SketchItemDialog_c(name, definition) {
        // One class serves both dialogs. The one for a new distance starts with the values applied
        // last; the other keeps the defaults until an item is loaded.
        if (name == "diaSketchDistanceDialogNew") record = newDistance;
        Display(&record);
    }
    bool Apply() override {
        if (!diaFieldGetValues()) return false;
        newDistance = record;
        return true;
    }
    // The flag of the name decides for the three together: if the name is on and the others are
    // off, all go off. The fields are read first, so the flag is the one on the screen.
    bool ToggleEnables() override {
        diaFieldGetValues();
        const int on = !record.nameEnable;
        return diaFieldSetInt("EnableName", on) && diaFieldSetInt("EnableLabel", on) && diaFieldSetInt("EnableValue", on);
    }

private:
    bool Load(const db_sketch_item_s& item) override {
        if (!isDimension(item.kind)) return false;
        // Set before the value is written below, so that the number is shown in the right way: an
        // angle must not be formatted as a length.
        kit_dao_setattributes(kit_dao_findobject(m_FrameObject, "text", "proVALUE", 2), "FORMATCALLBACK",
                              item.kind == SKETCH_ANGLE ? "" : "dia_format_length_callback");
        return diaFieldSetString("Name", item.name) && diaFieldSetString("Label", item.label) && diaFieldSetDouble("proVALUE", item.value);
    }

    bool Change(coSketchItem_c& item, int sketch) override {
        if (!isDimension(item.Record().kind)) return false;
        // A copy, because the item's record is changed in place and the old value is needed if the
        // change is refused.
        const db_sketch_item_s before = item.Record();
        // Tells whether at least one part of the input was accepted. A label can't be refused, so
        // switching it on is enough.
        bool isAny = record.labelEnable != 0;
        if (record.nameEnable) {
            // A faulty name is reported and the old one stays, but label and value are still
            // tried.
            const char* const fault = edobFaultOfVariableName(record.name, item);
            fault ? void(diaShowSketchError(fault)) : void(item.Record().name = record.name);
            isAny |= !fault;
        }
        if (record.labelEnable) item.Record().label = record.label;
        if (record.valueEnable) isAny |= SetValue(item);
        if (!isAny) return false;
        // Tells the sketch about name, label and value in one go. If it refuses, the field goes
        // back to the value from before.
        if (models().Sketches().ItemChanged(item, sketch)) return true;
        diaFieldSetDouble("proVALUE", before.value);
        diaShowSketchError("albl_Constraints_contradict_each_other");
        return false;
    }

    bool SetValue(coSketchItem_c& item) {
        constexpr std::array messages = {"albl_LineLengthMustExceedZero", "albl_RadiusMustExceedZero", "albl_AngleMustExceedZero"};
        // Reduces an angle clearly above a full turn: 361 becomes 1 and 725 becomes 5, while 360
        // and 360.5 stay as entered.
        if (item.Record().kind == SKETCH_ANGLE && record.value - 360 >= 0.9) {
            record.value = std::fmod(record.value, 360);
            diaFieldSetDouble("proVALUE", record.value);
        }
        // An equal value counts as accepted but is not set, since setting it would clear the
        // formula: with a formula that gives 100 and 100 in the field, the formula survives.
        if (double now = 0; item.GetValue(now) && std::abs(now - record.value) < 1e-9) return true;  // a formula stays
        int error = 0;
        if (item.SetValue(record.value, error)) {  // a number in place of the formula
            item.Record().formula.clear();
            return true;
        }
        // The item refused the number, so the field shows again what the item has.
        item.GetValue(record.value);
        diaFieldSetDouble("proVALUE", record.value);
        // Error codes start at 1 and the array at 0, so code 1 gives the message about line
        // length. Codes outside 1 to 3 show no message.
        if (error >= 1 && error <= std::ssize(messages)) diaShowSketchError(messages[static_cast<size_t>(error) - 1]);
        return false;
    }

    Distance_t record;
};

class SketchChamferDialog_c : public SketchItemDialog_c {
public:
    // Starts with the chamfer applied last, for a new item as well as for editing, where Load()
    // then replaces the values.
    SketchChamferDialog_c(const DString_c& name, const DString_c& definition) : SketchItemDialog_c(name, definition), record(newChamfer) {
        Display(&record);
        // Must follow Display(), because the type is read from the field and not from the record.
        AllowSizes();
    }
    bool OnCommand(const DString_c& command) override {
        if (command == "CommandFieldSensitivity") {
            AllowSizes();
            return true;
        }
        return SketchItemDialog_c::OnCommand(command);
    }
    bool Apply() override {
        if (!diaFieldGetValues()) return false;
        newChamfer = record;
        return true;
    }
    // The chamfer has no enable flags, so there is nothing to switch.
    bool ToggleEnables() override { return true; }

private:
    static void AllowSizes() {  // a rounding has only a radius
        int32_t type = 0;
        diaFieldGetValue("chamfer_type", &type);
        diaFieldSetAttribute0("proCHAMFER_X", type != 0);
        diaFieldSetAttribute0("proCHAMFER_Y", type == 1);
    }
    bool Load(const db_sketch_item_s& item) override {
        if (item.kind != SKETCH_CHAMFER) return false;
        // A chamfer keeps its settings in its first point: ten times the type in x and the two
        // sizes in y and z. So (20, 15, 0) loads as type 2 with sizes 15 and 0. Without points
        // everything loads as 0.
        const Vector_c size = item.points.empty() ? Vector_c{} : item.points[0];
        const bool isSet = diaFieldSetInt("chamfer_type", static_cast<int>(size.x) / 10) && diaFieldSetDouble("proCHAMFER_X", size.y) &&
                           diaFieldSetDouble("proCHAMFER_Y", size.z);
        AllowSizes();
        return isSet;
    }
    bool Change(coSketchItem_c& item, int sketch) override {
        if (item.Record().kind != SKETCH_CHAMFER) return false;
        // The reverse of Load(): type 1 with sizes 10 and 5 becomes (10, 10, 5). The whole list is
        // replaced by this one point.
        item.Record().points = {{record.type * 10.0, record.x, record.y}};
        return models().Sketches().ItemChanged(item, sketch);
    }
    Chamfer_t record;
};

using diaSketchDistanceDialogNew_ci = SketchDistanceDialog_c;
using diaSketchDistanceDialogEdit_ci = SketchDistanceDialog_c;
using diaSketchChamferDialogNew_ci = SketchChamferDialog_c;
using diaSketchChamferDialogEdit_ci = SketchChamferDialog_c;

// The dialog must be showing before it gets the id, because loading writes into its fields. The
// address of item is valid during this call only.
bool open(const char* dialog, const char* definition, int item) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog(dialog, definition) && manager->SendCommandData(dialog, "COMMAND_GET", &item);
}

}  // namespace

DA_RECORD(dia_sketch_distance_t);
DA_RECORD(dia_sketch_chamfer_t);
DA_DIALOG(diaSketchDistanceDialog, distanceFields);
DA_DIALOG(diaSketchChamferDialog, chamferFields);
// The aliases above give each class one name for the new dialog and one for the edit dialog;
// without _ci they are the dialog names used in this file.
DIA_FACTORY(diaSketchDistanceDialogNew_ci);
DIA_FACTORY(diaSketchDistanceDialogEdit_ci);
DIA_FACTORY(diaSketchChamferDialogNew_ci);
DIA_FACTORY(diaSketchChamferDialogEdit_ci);

bool diaOpenSketchItemDialog(int id) {
    const Item_t item = itemOf(id);
    // A missing item gets kind 0, which is not meant to match a dialog, so the result is false.
    const int kind = item ? item->Record().kind : 0;
    if (kind == SKETCH_CHAMFER) return open("diaSketchChamferDialogEdit", "diaSketchChamferDialog", id);
    return isDimension(kind) && open("diaSketchDistanceDialogEdit", "diaSketchDistanceDialog", id);
}

// Returns true in each case, with or without a message, so the result does not tell whether there
// was an error.
bool diaShowSketchError(const char* message) {
    if (!message) return true;
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetMessage(message);
    question.SetButton1("albl__Close", 1);
    question.Ask();
    return true;
}

bool diaShowNewSketchChamferDialog() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialog("diaSketchChamferDialogNew", "diaSketchChamferDialog");
}

// Packs the values as Change() does for an existing chamfer, so the two must stay alike. Before
// the first Apply() the defaults give (10, 10, 10).
Vector_c diaGetNewSketchChamfer() { return {newChamfer.type * 10.0, newChamfer.x, newChamfer.y}; }
