/*
 * Runs the dialog that lists variables and lets the user add, delete, edit and sort them. A button
 * or list callback sends a command string through the dialog manager; OnCommand, OnCommandData or
 * OnCommandValue receives it and hands the work to table, and callbacks that change variables then
 * commit through complete(). The list in categories holds the choice of whose variables are shown,
 * and Reload and Category read it back. A store listener asks for a reload when a commit touches a
 * variable, so the rows also follow changes made outside the dialog.
 */
#include "components/editor/parameter_dialog.h"

#include <algorithm>
#include <cstring>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "catalogs/sketch/sketch_editor.h"
#include "components/editor/component_names.h"
#include "components/editor/editor_dialogs.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/objects.h"
#include "fundora/text.h"
#include "model/components/component_editor.h"

namespace {

constexpr const char* dialogName = "diaParameterTable";
constexpr int failed = 8;

constexpr da_field_t columns[] = {
    DA_FIELD(dia_parameter_table_t, "ParameterNameCol", name),         DA_FIELD(dia_parameter_table_t, "ParameterLabelCol", label),
    DA_FIELD(dia_parameter_table_t, "ParameterEquationCol", equation), DA_FIELD(dia_parameter_table_t, "ParameterValueCol", value),
    DA_FIELD(dia_parameter_table_t, "ParameterTypeCol", type),         DA_FIELD(dia_parameter_table_t, "ParameterValueTypeCol", valueType),
    DA_FIELD(dia_parameter_table_t, "ParameterVisibility", visible),   {}};

bool send(const char* dialog, const char* command) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && manager->SendCommand(dialog, command);
}

// Variables also change elsewhere: in the browser, with bound objects, by Undo.
class VariableListener_c : model::store::StoreListener_i {
public:
    // The store is given a bare pointer to this object, so the destructor has to withdraw it
    // before the memory goes.
    VariableListener_c() { model::store::Db().AddListener(this); }
    ~VariableListener_c() override { model::store::Db().RemoveListener(this); }

private:
    void OnCommit(std::span<const model::store::Change_s> changes, model::store::Reason_e) override {
        const auto isVariable = [](int type) { return type == DB_DISTANCE || type == DB_PARAMETER || type == DB_EQUATION; };
        // One refresh is sent however many variables the commit touched. Without a name it goes to
        // the common dialog, and the false that comes back when that is not open can be ignored.
        if (std::ranges::any_of(changes, isVariable, &model::store::Change_s::type)) RefreshParameterTable();
    }
};

// --- Buttons and lists of the dialog. 0 handled, 8 not.

int complete(bool isHandled) {
    // Nothing is committed after a failed step, so a caller must join all steps of one action into
    // isHandled.
    if (!isHandled) return failed;
    models().CommitChanges();
    return 0;
}

// The reload runs only after a successful ADD. DELETE needs no second command, because OnCommand
// reloads as part of it.
int diaParameterTableAddBCB(const char* dialog) { return complete(send(dialog, "ADD") && send(dialog, "REFRESH_PARAMETER_TABLE")); }
int diaParameterTableDeleteBCB(const char* dialog) { return complete(send(dialog, "DELETE")); }
int diaParameterTableECB(const char* dialog) { return complete(send(dialog, "EDIT_PARAMETER_TABLE_ROW")); }
int diaParameterTableCB(const char* dialog) { return send(dialog, "HIGHLIGHT_PARAMETER") ? 0 : failed; }
int diaParameterTableACB(const char* dialog) { return send(dialog, "DISPLAY_VARIABLE_PROPERTIES") ? 0 : failed; }
int diaParameterListCB(const char* dialog) { return send(dialog, "SET_PARAMETER_TABLE") ? 0 : failed; }

int diaParameterTableCloseBCB(const char* dialog) {
    // COMMAND_OK goes first, while the table still exists, so that an edit left in the selected
    // row reaches the model. Closing and the commit follow only if it was handled.
    const bool isHandled = send(dialog, "COMMAND_OK");
    return complete(isHandled && diaCloseDialogByName(dialog));
}

int diaParameterTableSCB(const char* dialog, const char*, int, const int* column) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !dialog || !column) return failed;
    // The number is an object id, which OnCommandData turns into a column name. It is copied
    // because command data travels as a pointer to non-const.
    int object = *column;
    return manager->SendCommandData(dialog, "SORT_PARAMETER_TABLE", &object) ? 0 : failed;
}

}  // namespace

DA_RECORD(dia_parameter_table_t);
DA_DIALOG(diaParameterTable, columns);
DIA_FACTORY(diaParameterTableCommon_ci);
DA_CALLBACK(diaParameterTableAddBCB);
DA_CALLBACK(diaParameterTableDeleteBCB);
DA_CALLBACK(diaParameterTableECB);
DA_CALLBACK(diaParameterTableCB);
DA_CALLBACK(diaParameterTableACB);
DA_CALLBACK(diaParameterTableSCB);
DA_CALLBACK(diaParameterTableCloseBCB);
DA_CALLBACK(diaParameterListCB);
// There is no function of the first name here: both names lead to diaParameterListCB and so to
// SET_PARAMETER_TABLE.
DA_CALLBACK_AS(diaCrossSectionListCB, diaParameterListCB);

diaParameterTableCommon_ci::diaParameterTableCommon_ci(const DString_c& name, const DString_c& definition)
    : diaCommonDialog_ci(name, definition) {
    // On this path table, categories and listener stay null until the derived class fills them,
    // which is why the commands test the pointers before use.
    if (name != dialogName) return;  // a derived dialog
    const bool isSketch = edobIsCrossSectionEditorActive(), isEditor = jointIsCustomComponentEditorOpen();
    // An open sketch goes before an open component, and that before the model. A sketch gets one
    // list entry, a component two (its own and the model's), otherwise the model stands alone.
    const int first = isSketch ? SketchParameters : isEditor ? ElementParameters : ModelParameters;
    Display(nullptr, true);
    table = std::make_unique<diaParameterTableControl_ci>("diaParameterTableTable", m_FrameObject);
    table->LoadCategory({first});
    categories = std::make_unique<diaCommonListControl_ci>("diaParameterList");
    if (!isSketch && isEditor) categories->AddEntry(diaGetLabelText("albl_Element_parameters"), ElementParameters);
    if (!isSketch) categories->AddEntry(diaGetLabelText("albl_Model_parameters"), ModelParameters);
    if (isSketch) categories->AddEntry(diaGetLabelText("albl_Sketch_parameters"), SketchParameters);
    categories->UpdateList();
    // Reload and Category go by the list, so its selection must match the category loaded into the
    // table above.
    categories->SelectItems(&first, 1);
    // Comes last, because a commit may call Reload, which needs both controls. The
    // shared_ptr<void> remembers how to delete the listener, so the header need not know its
    // class.
    listener = std::make_shared<VariableListener_c>();
}

// Members go in reverse order of declaration: listener is declared last and leaves the store
// before the controls it would refresh are gone.
diaParameterTableCommon_ci::~diaParameterTableCommon_ci() = default;

bool diaParameterTableCommon_ci::Reload() {
    std::vector<int> chosen;
    // With nothing selected in the list the rows stay as they are. The table itself is not tested
    // here; callers must have done so.
    if (!categories || !categories->GetSelected(chosen) || chosen.empty()) return false;
    table->LoadCategory(chosen);
    return true;
}

int diaParameterTableCommon_ci::Category() const {
    // These numbers differ from the list's own: ModelParameters is 2 there and becomes 1,
    // SketchParameters is 4 and becomes 3. No list, or a sketch entry without an active sketch
    // editor, gives 0.
    constexpr int ofModel = 1, ofSketch = 3;
    std::vector<int> chosen;
    if (!categories) return 0;
    categories->GetSelected(chosen);
    if (chosen.empty() || chosen[0] == ModelParameters) return ofModel;
    if (chosen[0] == ElementParameters) return jointGetEditedCustomComponentId();
    return chosen[0] == SketchParameters && edobIsCrossSectionEditorActive() ? ofSketch : 0;
}

bool diaParameterTableCommon_ci::AddParameter() {
    const std::unique_ptr<coCommonObject_c> object(model::GetCoCreatorInterface()->CreateByName("co_parameter"));
    auto* const parameter = dynamic_cast<coParameter_c*>(object.get());
    if (!parameter || !table) return false;
    const int category = Category();
    DString_c name;
    int number = 0;
    MakeParameterName(name, number, category);

    int valueType = 1;  // a length
    std::string value = "0";
    // A new parameter takes value type and value from the first selected row if that is a
    // parameter. With a distance or nothing selected it is a length of 0.
    if (const Ids_t selected = table->GetSelectedIds(); !selected.empty() && models().dbGetObjectType(selected[0]) == DB_PARAMETER) {
        const std::unique_ptr<coCommonObject_c> like(models().GetObject(selected[0]));  // another one of its kind
        if (like) {
            like->GetProperty("proVALUE_TYPE", valueType);
            like->GetProperty("proVALUE", value);
        }
    }
    db_parameter_s& record = parameter->Record();
    // The type may add its word to the name: P3 with value type 6 becomes P3_diameter.
    record.name = parameterNameFor(valueType, name.String());
    record.label = "Parameter" + std::to_string(number);
    record.valueType = valueType;
    record.value = parameterValue(valueType, value);
    record.visibility = 1;
    record.number = number;
    // A parameter of the model must be inserted in context 0 even while a component is being
    // edited. The earlier context is put back whether or not Insert succeeds, or later work would
    // land in the wrong place.
    const int before = models().SetEditContext(category == 1 ? 0 : models().GetEditContext());
    const bool isMade = parameter->Insert();
    models().SetEditContext(before);
    if (isMade && category != 1) jointSetCustomComponentModified();
    return isMade;
}

bool diaParameterTableCommon_ci::DeleteObject(int id) {
    const std::unique_ptr<coCommonObject_c> object(id ? models().GetObject(id) : nullptr);
    const int father = id ? models().GetFather(id) : 0;
    std::string name;
    // An object that is its own father belongs to the model, whose owner number is 0. A variable
    // still named in a formula is kept, since the formula would lose its operand.
    if (object && object->GetProperty("proNAME", name) && model::IsUsedInFormulas(father == id ? 0 : father, name)) {
        msgShowError(diaGetLabelText("albl_Variable_is_used_in_a_formula"));
        return false;
    }
    return object && object->Delete();
}

bool diaParameterTableCommon_ci::DeleteSelected() {
    // While busy, the table ignores DELETE notices in OnCommandValue and refuses ApplySelectedRow,
    // so the rows stay put until the loop is through.
    table->SetBusy(true);
    Ids_t left = table->GetSelectedIds();
    const size_t count = left.size();
    // Passes repeat until one deletes nothing. If A's formula uses B and both are selected as B,
    // A, the first pass refuses B and deletes A, and the second can delete B.
    while (std::erase_if(left, [&](int id) { return DeleteObject(id); }))
        ;  // one may be used by the next
    if (left.empty()) msgClearInfo();
    const bool isDeleted = left.size() < count;
    table->SetBusy(false);
    if (table->Component()) jointSetCustomComponentModified();
    return isDeleted;
}

bool diaParameterTableCommon_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_CANCEL") return true;
    if (!table) return false;
    // The result of ApplySelectedRow is not passed on: it is false when no row is selected, and
    // the Close button must work then too.
    if (command == "COMMAND_OK" || command == "EDIT_PARAMETER_TABLE_ROW") {
        table->ApplySelectedRow();
        return true;
    }
    if (command == "ADD") return AddParameter();
    if (command == "DELETE") return DeleteSelected() && Reload();
    if (command == "SET_PARAMETER_TABLE" || command == "REFRESH_PARAMETER_TABLE" || command == "REFRESH_TABLE_DATA") return Reload();
    if (command == "HIGHLIGHT_PARAMETER") {
        table->HighlightSelectedParameter();
        return true;
    }
    if (command == "HIGHLIGHT_SELECTED_MODEL_PARAMETER") {
        table->SelectRowOfModelSelection();
        return true;
    }
    if (command == "DISPLAY_VARIABLE_PROPERTIES") {
        table->ShowVariableProperties();
        return true;
    }
    return command == "DELETE_UNNECESSARY_OPTIONS" && table->DeleteValueTypeOptions();
}

bool diaParameterTableCommon_ci::OnCommandData(const DString_c& command, void* data) {
    // What data points to depends on the command: a diaParameterNameCheck_t for
    // CHECK_PARAMETER_NAME, an int for the others. A sender with the wrong type is not noticed.
    if (!data || !table) return false;
    if (command == "SORT_PARAMETER_TABLE") {
        DString_c column;
        return diaGetObjectName(column, *static_cast<int*>(data)) && table->SortBy(column.String());
    }
    if (command == "CHECK_PARAMETER_NAME") {
        auto& check = *static_cast<diaParameterNameCheck_t*>(data);
        const bool isTaken = table->HasDuplicateName(check.name.String());
        // Written only when the name is taken, so a caller that reads found has to set it to 0
        // beforehand.
        if (isTaken) check.found = 1;
        return isTaken;
    }
    if (command == "GET_CATEGORY") {
        if (!categories) return false;
        *static_cast<int*>(data) = Category();
        return true;
    }
    return command == "REFRESH_PARAMETER_TABLE_ROW" && table->RefreshRowOf(*static_cast<int*>(data));
}

bool diaParameterTableCommon_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    // Deletes nothing itself: value is the id of an object, and the table reloads if it lists that
    // object. During DeleteSelected the busy flag holds this back, and one reload follows at the
    // end.
    return command == "DELETE" && table && value.IsInteger() && table->RowOf(value.ToInt()) && !table->IsBusy() && Reload();
}

int diaDisplayParameterTableDialog() { return diaShowDialogByName(dialogName); }

// Null and "" both mean the common dialog; derived ones have to give their name.
bool RefreshParameterTable(const char* dialog) { return send(dialog && *dialog ? dialog : dialogName, "REFRESH_PARAMETER_TABLE"); }
