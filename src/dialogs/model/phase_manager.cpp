#include "dialogs/model/phase_manager.h"

#include <algorithm>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/tools/tool_scan.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/phase_table.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"
#include "fundora/process.h"
#include "model/lifecycle/save_model.h"
#include "model/operations/whole_change.h"
#include "view/libio/plot_buffer.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

using Row_t = dia_phase_manager_table_t;

constexpr char dialogName[] = "diaPhaseManager", numberFilter[] = "txtFldNumberFilter", nameFilter[] = "txtFldNameFilter";

struct FormatRequest_s {
    const char *value, *column;
    int callbackType;
    const void* result = nullptr;
};

int onPhaseRecord(int kind, int id) {  // 0 removed, 1 drawn, 2 both
    if (kind != 1) diaSendData(dialogName, "COMMAND_UNPLOT_PHASE", &id);
    if (kind != 0) diaSendData(dialogName, "COMMAND_PLOT_PHASE", &id);
    return 1;
}

void onSelection() { diaSend(dialogName, "COMMAND_OBJECT_SELECTION_CHANGE"); }

void onStore() {
    if (!db_get_jobname().name.empty()) diaUpdatePhaseManagerList();
}

void tell(const char* title, const char* message) {
    diaQuestion_c question;
    question.SetTitle(title);
    question.SetMessage(message);
    question.SetThirdText("win_message");
    question.SetButton1("albl__OK", 1);
    question.Ask();
}

bool selectionHasPhase() {
    return std::ranges::any_of(selt_get_selected_ids(), [](int id) {
        const int kind = models().dbGetObjectType(id);
        return kind == DB_ASSEMBLY || models().KindHasPhase(kind);
    });
}

class diaPhaseManager_ci : public diaCommonDialog_ci {
public:
    diaPhaseManager_ci(const DString_c& name, const DString_c& definition);
    ~diaPhaseManager_ci() override;

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

private:
    bool Refresh(int id = 0);  // 0: all phases
    bool Filter();
    bool UpdateTableButtons();
    bool UpdateObjectButtons();

    bool CommitOwnEdit();
    bool Renumber();
    bool Rename();
    bool SetAttribute(const std::string& column);
    bool Delete();
    bool MakeCurrent();

    bool MoveSelection();
    void MoveSelectionTo(int phase);
    bool SelectObjects(bool withAssemblies);
    bool SelectPhasesOfObjects();
    bool SelectRows(const std::vector<int>& numbers) {
        table->SelectNumbers(numbers);
        return UpdateTableButtons();
    }

    std::unique_ptr<model::PhaseHandler_c> phases = models().CreatePhaseHandler();
    std::unique_ptr<diaPhaseTableControl_ci> table;
    bool follows = true;  // rows are rebuilt when the model tells of a change
};

diaPhaseManager_ci::diaPhaseManager_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
    DisplayDirect(true);
    diaFieldSetAttribute1("butCancel", false);
    table = std::make_unique<diaPhaseTableControl_ci>("tablePhases", m_FrameObject);
    Filter();
    table->SortBy("colPhaseName");
    table->SortBy("colPhaseNumber");
    PlotBufferAddListener(DB_PHASE, onPhaseRecord);
    sel_add_listener(onSelection);
    storeRegisterCallback(onStore);
    UpdateObjectButtons();
}

diaPhaseManager_ci::~diaPhaseManager_ci() {
    PlotBufferRemoveListener(DB_PHASE, onPhaseRecord);
    sel_remove_listener(onSelection);
    storeUnregisterCallback(onStore);
}

// --- Commands

bool diaPhaseManager_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_OK" || command == "COMMAND_CANCEL") return diaCloseDialogByName(m_Name);
    if (command == "COMMAND_MODIFY") return MoveSelection();
    if (command == "COMMAND_ADD_PHASE") return phases->Add() && phases->Commit();
    if (command == "COMMAND_DELETE_PHASE") return Delete();
    if (command == "COMMAND_SET_CURRENT_PHASE") return MakeCurrent();
    if (command == "COMMAND_SELECT_OBJECTS") return SelectObjects(false);
    if (command == "COMMAND_SELECT_OBJECTS_AND_ASSEMBLIES") return SelectObjects(true);
    if (command == "COMMAND_SELECT_PHASES") return SelectPhasesOfObjects();
    if (command == "COMMAND_FILTER_PHASES" || command == "REFRESH_TABLE_DATA") return Filter();
    if (command == "COMMAND_PHASE_NUMBER_CHANGED") return Renumber();
    if (command == "COMMAND_PHASE_NAME_CHANGED") return Rename();
    if (command == "COMMAND_TABLE_SELECT") return UpdateTableButtons();
    if (command == "COMMAND_OBJECT_SELECTION_CHANGE") return UpdateObjectButtons();
    if (command == "COMMAND_SELECT_CURRENT_PHASE") return SelectRows({phases->GetCurrent()});
    if (command == "COMMAND_UPDATE_PHASE_LIST") return Refresh();
    return false;
}

bool diaPhaseManager_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "COMMAND_PHASE_ATTRIBUTE_CHANGED") return SetAttribute(value.String());
    DString_c column;
    if (command != "COMMAND_SORT_TABLE" || !diaGetObjectName(column, value.ToInt())) return false;
    table->SortBy(column.String());
    return true;
}

bool diaPhaseManager_ci::OnCommandData(const DString_c& command, void* data) {
    if (!data) return false;
    if (command == "COMMAND_FORMAT_PHASE_ATTRIBUTE") {
        auto& request = *static_cast<FormatRequest_s*>(data);
        const int index = table->AttributeIndex(request.column);
        diaTextFieldFormatter_c formatter(request.value, index < 0 ? 0 : table->Attribute(index).unitKind);
        request.result = *request.value ? formatter.Format(request.callbackType) : "";
        return true;
    }
    if (command == "COMMAND_PLOT_PHASE") return !follows || Refresh(*static_cast<int*>(data));
    if (command != "COMMAND_UNPLOT_PHASE") return false;
    if (follows) table->DeleteRows(*static_cast<int*>(data), FNK_BY_KEY);
    return UpdateTableButtons();
}

// --- The list

bool diaPhaseManager_ci::Refresh(int id) {
    const auto fields = table->ReadAttributeDefinitions();
    std::vector<model::Phase_s> listed = id ? phases->One(id, fields) : phases->All(fields);
    const std::string numbers = diaFieldText(numberFilter), names = diaFieldText(nameFilter);
    std::erase_if(listed, [&](const model::Phase_s& phase) {
        return !tool_match_wildcard(numbers.c_str(), std::to_string(phase.number).c_str(), 1) ||
               !tool_match_wildcard(names.c_str(), phase.name.c_str(), 1);
    });
    if (!id) table->Clear();
    table->Insert(listed, phases->GetCurrent());
    return UpdateTableButtons();
}

bool diaPhaseManager_ci::Filter() {
    for (const char* field : {numberFilter, nameFilter})
        if (diaFieldText(field).empty()) diaFieldSetString(field, "*");
    return Refresh();
}

bool diaPhaseManager_ci::UpdateTableButtons() {
    int first = 0, count = 0;
    table->GetSelectedRows(&first, &count);
    diaFieldSetAttribute0("butSetCurrentPhase", count == 1);
    for (const char* button : {"butDeletePhase", "butSelectObjects"}) diaFieldSetAttribute0(button, count > 0);
    return true;
}

bool diaPhaseManager_ci::UpdateObjectButtons() {
    const bool on = selectionHasPhase();
    for (const char* button : {"butGetObjectPhases", "butModifyObjects", "butSelectPhases"})
        if (kit_dad_existfield(button)) diaFieldSetAttribute0(button, on);
    return true;
}

// --- Editing phases

bool diaPhaseManager_ci::CommitOwnEdit() {  // the row shows it already, and stays where the user is typing
    const bool followed = std::exchange(follows, false);
    const bool isCommitted = phases->Commit();
    follows = followed;
    return isCommitted;
}

bool diaPhaseManager_ci::Renumber() {
    Row_t row;
    if (!table->ReadCurrentRow(row)) return false;
    if (row.number < 1) {
        msgShowMessageDialog("info", "phase_number_has_to_be_positive");
        return true;
    }
    int reason = 0;
    if (const int number = phases->ChangeNumber(row.id, row.number, reason); std::exchange(row.number, number) == number)
        CommitOwnEdit();
    else
        table->SetRowAllColumns(row.id, &row);
    if (reason == 1) msgShowMessageDialog("info", "phase_number_of_current_phase_cannot_be_changed");
    if (reason == 2) msgShowMessageDialog("info", "phase_number_not_changed_because_in_use");
    if (reason == 3) msgShowMessageDialog("info", "phase_number_already_exists");
    return true;
}

bool diaPhaseManager_ci::Rename() {
    Row_t row;
    if (!table->ReadCurrentRow(row) || !phases->Rename(row.id, row.name)) return false;
    if (CommitOwnEdit() && *row.mark) diaShowCurrentPhase(phases->GetCurrent());
    return true;
}

bool diaPhaseManager_ci::SetAttribute(const std::string& column) {
    const int index = table->AttributeIndex(column);
    Row_t row;
    if (index < 0 || !table->ReadCurrentRow(row)) return false;
    const model::AttributeField_s field = table->Attribute(index).stored;
    if (!phases->SetAttribute(row.id, field.name, field.unitKind, row.attributes[index])) return false;
    CommitOwnEdit();
    return true;
}

bool diaPhaseManager_ci::Delete() {
    for (const Row_t& row : table->SelectedRows()) {
        if (row.number == phases->GetCurrent()) {
            tell("albl_phase_not_deleted", "albl_Cannot_delete_current_phase");
        } else if (!phases->Delete(row.id)) {
            std::string text = diaGetLabelText("albl_phase_not_deleted_because_in_use");
            if (const size_t place = text.find("%d"); place != text.npos) text.replace(place, 2, std::to_string(row.number));
            tell("albl_phase_not_deleted", text.c_str());
        }
    }
    phases->Commit();
    return true;
}

bool diaPhaseManager_ci::MakeCurrent() {
    const std::vector<Row_t> rows = table->SelectedRows();
    if (rows.size() != 1) return true;
    phases->SetCurrent(rows[0].number);
    return Refresh();
}

// --- Phases and objects

void diaPhaseManager_ci::MoveSelectionTo(int phase) {
    const bool isKept = mopChangeWhole({}, [&] {
        if (phases->MoveSelection(phase)) phases->Commit();
    });
    const auto hasStayed = [phase](int id) {
        const int its = models().GetPhaseOfObject(id);
        return its && its != phase;
    };
    if (isKept && std::ranges::any_of(models().WithMembers(selt_get_selected_ids()), hasStayed))
        msgShowWarning("stays_in_phase_of_assembly");
}

bool diaPhaseManager_ci::MoveSelection() {
    const std::vector<Row_t> rows = table->SelectedRows();
    if (rows.size() != 1)
        tell("albl_Phase_manager", rows.empty() ? "albl_No_phase_selected" : "albl_Several_phases_selected");
    else
        MoveSelectionTo(rows[0].number);
    return true;
}

bool diaPhaseManager_ci::SelectObjects(bool withAssemblies) {
    std::vector<int> numbers;
    for (const Row_t& row : table->SelectedRows()) numbers.push_back(row.number);
    selt_unselect_all();
    const int wholeComponents = std::exchange(sel_get_select_switches().sel_custom_objects, 0);
    sel_suppress_selection_dimensions();
    drSelection_t objects;
    for (const int id : phases->Objects(numbers, withAssemblies)) objects.push_back({id, 0, sel_get_object_select_type(id)});
    selt_add_list(objects, true);  // this dialog's buttons follow
    sel_get_select_switches().sel_custom_objects = wholeComponents;
    sel_allow_selection_dimensions();
    return true;
}

bool diaPhaseManager_ci::SelectPhasesOfObjects() {
    std::vector<int> numbers;
    return !phases->OfSelection(numbers) || SelectRows(numbers);
}

// --- Callbacks

int diaAddPhaseBCB(const char* dialog) { return diaSend(dialog, "COMMAND_ADD_PHASE"); }
int diaDeletePhaseBCB(const char* dialog) { return diaSend(dialog, "COMMAND_DELETE_PHASE"); }
int diaSetCurrentPhaseBCB(const char* dialog) { return diaSend(dialog, "COMMAND_SET_CURRENT_PHASE"); }
int diaSelectPhasesByObjectsBCB(const char* dialog) { return diaSend(dialog, "COMMAND_SELECT_PHASES"); }
int diaFilterPhasesBCB(const char* dialog) { return diaSend(dialog, "COMMAND_FILTER_PHASES"); }
int diaPhaseNumberChangedCB(const char* dialog) { return diaSend(dialog, "COMMAND_PHASE_NUMBER_CHANGED"); }
int diaPhaseNameChangedCB(const char* dialog) { return diaSend(dialog, "COMMAND_PHASE_NAME_CHANGED"); }

int diaPhaseAttributeChangedCB(const char* dialog, const char* column) {
    return diaSendValue(dialog, "COMMAND_PHASE_ATTRIBUTE_CHANGED", column);
}

int diaPhaseTableSelectionCB(const char* dialog) {
    diaSend(dialog, "COMMAND_TABLE_SELECT");
    return 0;
}

int diaPhaseTableActivateCB(const char* dialog) {
    diaSetCurrentPhaseBCB(dialog);
    diaSend(dialog, "COMMAND_SELECT_CURRENT_PHASE");
    return 0;
}

int diaSelectObjectsByPhasesBCB(const char* dialog) {
    constexpr int alt = 18;
    return diaSend(dialog, tools::getasynckeystate(alt) ? "COMMAND_SELECT_OBJECTS_AND_ASSEMBLIES" : "COMMAND_SELECT_OBJECTS");
}

int diaSortPhaseTableSCB(const char* dialog, const char*, int, const int* column) {
    return diaSendValue(dialog, "COMMAND_SORT_TABLE", column ? std::to_string(*column).c_str() : nullptr);
}

const void* diaFormatPhaseAttributeFCB(const char* dialog, const char* column, int callbackType, const char* value) {
    FormatRequest_s request{value, column, callbackType};
    if (value && column) diaSendData(dialog, "COMMAND_FORMAT_PHASE_ATTRIBUTE", &request);
    return request.result;
}

}  // namespace

bool diaDisplayPhaseManager() { return diaShowDialogByName(dialogName); }

int diaShowPhaseManager() {
    diaDisplayPhaseManager();
    return 1;
}

void diaUpdatePhaseManagerList() { diaSend(dialogName, "COMMAND_UPDATE_PHASE_LIST"); }

DIA_FACTORY(diaPhaseManager_ci);
DA_CALLBACK(diaAddPhaseBCB);
DA_CALLBACK(diaDeletePhaseBCB);
DA_CALLBACK(diaSetCurrentPhaseBCB);
DA_CALLBACK(diaSelectObjectsByPhasesBCB);
DA_CALLBACK(diaSelectPhasesByObjectsBCB);
DA_CALLBACK(diaFilterPhasesBCB);
DA_CALLBACK_AS(diaFilterPhasesActivBCB, diaFilterPhasesBCB);
DA_CALLBACK(diaPhaseNumberChangedCB);
DA_CALLBACK(diaPhaseNameChangedCB);
DA_CALLBACK(diaPhaseAttributeChangedCB);
DA_CALLBACK(diaSortPhaseTableSCB);
DA_CALLBACK(diaPhaseTableSelectionCB);
DA_CALLBACK(diaPhaseTableActivateCB);
DA_CALLBACK(diaFormatPhaseAttributeFCB);
