// The table of variables of the edited sketch: its dimensions, with a name, and a value or a formula.

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <regex>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/editor/parameter_dialog.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "expression/expression.h"
#include "view/drawers/sketch_drawers.h"

namespace {

constexpr const char *dialogName = "dobSketchParameterTableDialog", *observerName = "ParameterChangedObserver";
constexpr int lengthQuantity = 10, lengthType = 1, angleType = 3;

using Row_t = dia_parameter_table_t;
constexpr da_field_t columns[] = {DA_FIELD(Row_t, "ParameterNameCol", name),
                                  DA_FIELD(Row_t, "ParameterLabelCol", label),
                                  DA_FIELD(Row_t, "ParameterEquationCol", equation),
                                  DA_FIELD(Row_t, "ParameterValueCol", value),
                                  DA_FIELD(Row_t, "ParameterTypeCol", type),
                                  DA_FIELD(Row_t, "ParameterVisibility", visible),
                                  {}};

SketchService_c& sketches() { return models().Sketches(); }

// Rows of the table for the current sketch. An edited row is tried on the item it belongs to, and
// afterwards the whole table is read again from the model, so it shows what was accepted there.
class dobSketchParameterTableControl_ci : public diaParameterTableControl_ci {
public:
    using diaParameterTableControl_ci::diaParameterTableControl_ci;

    // The categories passed in are ignored, as there is one list: the variables of the current
    // sketch. Without a sketch the answer is false and no rows are filled.
    bool LoadCategory(const std::vector<int>&) override {
        const int sketch = models().GetCurrentSketch();
        return sketch && FillRows(models().GetParameterRecords(sketch));
    }

    bool ApplySelectedRow() override {
        Row_t row;
        int key = 0, count = 0;
        const int sketch = models().GetCurrentSketch();
        // isBusy keeps a change from starting another one: notifications sent while an item is
        // altered could lead back here.
        if (isBusy || !sketch || !GetSelectedRows(&key, &count, &row)) return false;
        const auto item = sketches().Find(sketch, IdOfRow(key));
        if (!item) return false;
        isBusy = true;
        // Drawing is off during the change, which may move several items; one redraw follows if it
        // succeeded.
        drSetSketchDrawingOn(false);
        const bool isChanged = Change(*item, row, sketch);
        drSetSketchDrawingOn(true);
        isBusy = false;
        if (isChanged) drDrawSketchWithItems(sketch);
        LoadCategory({});
        SelectRow(key, true);
        return isChanged;  // all that follow from it, or the old values
    }

private:
    // Writes the row into the item and passes it to the service through ItemChanged once the tests
    // have succeeded. A failure returns midway with the item partly altered, which is why the
    // caller reloads the rows.
    static bool Change(coSketchItem_c& item, const Row_t& row, int sketch) {
        // Comes before record.name is overwritten, because the check compares the new name with
        // the one in the item.
        if (const char* fault = edobFaultOfVariableName(row.name, item)) {
            msgShowInfoLabel(fault);
            return false;
        }
        std::string typed = row.equation;
        // If the text is nothing but blanks, the search returns npos and the erase empties it.
        typed.erase(0, typed.find_first_not_of(' '));
        const bool isFormula = typed.starts_with('=');
        db_sketch_item_s& record = item.Record();
        record.name = row.name;
        record.label = row.label;
        // A variable with a formula is stored as not visible, whatever the row says. " =W/2" has
        // become "=W/2" by now and is kept as "W/2".
        record.visible = row.visible && !isFormula;
        record.formula = isFormula ? typed.substr(1) : "";
        int error = 0;
        const int type = record.kind == SKETCH_ANGLE ? angleType : lengthType;
        std::string degrees = typed;
        // Lets an angle be typed with a comma: "22,5" is read as 22.5. Lengths go through the unit
        // parser with the text as typed.
        std::ranges::replace(degrees, ',', '.');
        const double value = type == angleType ? std::strtod(degrees.c_str(), nullptr) : untParseUnitValue(lengthQuantity, typed);
        // Compares with the text the table would show for the stored value. If 123.456 is shown
        // rounded and the cell was left alone, the exact value stays instead of being replaced by
        // the rounded one.
        const bool isTyped = typed != parameterShown(type, expression::Text(record.value));  // shown lengths are rounded
        if (!isFormula && isTyped && !item.SetValue(value, error)) {
            msgShowInfoLabel("albl_LineLengthMustExceedZero");
            return false;
        }
        // The record already has its new name here, so a formula that uses this name is found to
        // depend on itself. An empty formula passes.
        if (const char* const fault = edobFaultOfFormula(record.formula, record.name)) {
            msgShowInfoLabel(fault);
            return false;
        }
        if (sketches().ItemChanged(item, sketch)) return true;
        msgShowInfoLabel("albl_Constraints_contradict_each_other");
        return false;
    }
};

// Keeps the open table in step with the sketch: added or removed items reload it, a changed item
// refreshes its own row.
class ParameterChangedObserver_c : public SketchObserver_i {
    std::string GetName() const override { return observerName; }
    void OnItemAdded(coSketchItem_c&) override { RefreshParameterTable(dialogName); }
    void OnItemRemoved(coSketchItem_c&) override { RefreshParameterTable(dialogName); }
    void OnItemChanged(coSketchItem_c& item) override {
        int id = item.GetId();
        if (diaDialogManager_c* const manager = diaGetDialogManager())
            manager->SendCommandData(dialogName, "REFRESH_PARAMETER_TABLE_ROW", &id);
    }
};

class dobSketchParameterTable_ci : public diaParameterTableCommon_ci {
public:
    dobSketchParameterTable_ci(const DString_c& name, const DString_c& definition) : diaParameterTableCommon_ci(name, definition) {
        Display(nullptr, true);
        table = std::make_unique<dobSketchParameterTableControl_ci>("dobParameterTable", m_FrameObject);
        table->LoadCategory({SketchParameters});
        categories = std::make_unique<diaCommonListControl_ci>("dobParameterList");
        const int shown = SketchParameters;
        categories->AddEntry(diaGetLabelText("albl_Sketch_parameters"), shown);
        // The list beside the table has a single entry, which is selected at once to match the
        // rows loaded above.
        categories->UpdateList();
        categories->SelectItems(&shown, 1);
    }
    bool DeleteObject(int id) override {
        const int sketch = models().GetCurrentSketch();
        const auto item = sketch ? sketches().Find(sketch, id) : nullptr;
        // Removing a variable that a formula uses would leave that formula speaking of something
        // unknown.
        if (item && edobIsVariableUsed(item->Record().name)) {
            msgShowInfoLabel("albl_Variable_is_used_in_a_formula");
            return false;
        }
        return item && sketches().Remove(*item, sketch);
    }
};

std::vector<model::ParameterRecord_s> variables() { return models().GetParameterRecords(models().GetCurrentSketch()); }

}  // namespace

DA_DIALOG(dobSketchParameterTableDialog, columns);
DIA_FACTORY(dobSketchParameterTable_ci);

// Returns a message key or null. An unchanged name passes without further tests. A new one must be
// an identifier as a whole ("W_1" passes, "1W" does not), must not be reserved and must not belong
// to another variable. Renaming is also refused while a formula uses the old name, since formulas
// refer to variables by their text.
const char* edobFaultOfVariableName(const std::string& name, const coSketchItem_c& item) {
    static const std::regex word("[A-Za-z_][A-Za-z_0-9]*");
    const std::string& before = item.Record().name;
    if (name == before) return nullptr;
    if (!std::regex_match(name, word) || expression::IsReservedName(name)) return "albl_ConstantAsParameterName";
    if (std::ranges::any_of(variables(), [&](const auto& other) { return other.name == name; })) return "albl_ParameterAlreadyExists";
    return edobIsVariableUsed(before) ? "albl_Variable_is_used_in_a_formula" : nullptr;
}

// Follows the formula through the variables it names, using open as a list of work. If A gets
// "B+1", B is "C*2" and C is "A", the formulas of B and C are appended in turn, and A is met in
// the last one: it depends on itself.
const char* edobFaultOfFormula(const std::string& formula, const std::string& variable) {
    const auto records = variables();
    std::vector<std::string> open{formula}, seen;
    // By index and with the size read anew, because the loop appends to the vector it walks
    // through.
    for (size_t i = 0; i < open.size(); ++i) {  // and those of the variables that it speaks of
        if (open[i].empty()) continue;
        const auto parsed = expression::Expression_c::Parse(open[i], nullptr, expression::Degrees);
        if (!parsed) return "albl_Formula_is_not_valid";
        // Function calls are refused; names of variables and constants are what a formula may
        // contain.
        if (!parsed->GetCalls().empty()) return "albl_Formula_speaks_of_something_unknown";
        for (const std::string& name : parsed->GetNames()) {
            const auto record = std::ranges::find(records, name, &model::ParameterRecord_s::name);
            // Tested before the lookup result is used, as a variable being renamed is not yet
            // among the records under its new name.
            if (name == variable) return "albl_Formula_depends_on_itself";
            if (record == records.end() && !expression::FindConstant(name)) return "albl_Formula_speaks_of_something_unknown";
            // Constants have no formula to follow. Skipping names already seen ends the loop even
            // for a circle that does not include this variable, such as B using C and C using B.
            if (record == records.end() || std::ranges::count(seen, name)) continue;
            seen.push_back(name);
            open.push_back(record->formula);
        }
    }
    return nullptr;
}

// Looks for the name in the parsed formulas rather than in their text, so "W" is not found in
// "W_1". A formula that cannot be parsed counts as not using it, and an empty name is not used by
// definition.
bool edobIsVariableUsed(const std::string& name) {
    return !name.empty() && std::ranges::any_of(variables(), [&](const auto& other) {
        const auto parsed = expression::Expression_c::Parse(other.formula, nullptr, expression::Degrees);
        return parsed && std::ranges::count(parsed->GetNames(), name);
    });
}

bool edobShowSketchParameterTable() {
    if (!edobIsCrossSectionEditorActive()) return false;
    // The setting applies to the dialog shown next and is taken back at once, so that later
    // dialogs do not get the buttons.
    diaSetMinMaxButtons(1);
    const bool isShown = diaShowDialogByName(dialogName);
    diaSetMinMaxButtons(0);
    // Added once the table is on the screen; leave removes it by name through
    // edobRemoveParameterObserver when the editor closes.
    if (isShown) sketches().AddObserver(std::make_shared<ParameterChangedObserver_c>());
    return isShown;
}

void edobRemoveParameterObserver() { sketches().RemoveObserver(observerName); }
