/*
 * Keeps a table row for each analysis model, keyed by the model's id, and finds out whether the
 * results of the active model still fit it. Commits, changed options and changed surroundings lead
 * to analysisModelsTableFollowModel, a choice in the table to diaAnalysisModelsTableCB. Rows are
 * built whole from the model by rowOf, while the count callbacks alter one field through setCount.
 * Work on the table needs a dialog scope, which is false while the dialog is closed. Commits and
 * options are followed only once analysisFillModelsTable has run for the first time.
 */
#include "analysis/manager/models_table.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <functional>
#include <utility>

#include "analysis/design/model_status_dialog.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_run.h"
#include "analysis/manager/lock_files.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/result_view.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "calvix/surroundings.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "fundora/timer.h"

namespace {

constexpr char table[] = "tableAnalysisModels";

struct dia_analysis_model_table_item_t {
    char NameOfTheModel[256], column_5945[64], CreationMethod[64], Status[64];
    int NumberOfMembers, NumberOfLoads, unused, NumberOfWarnings;
};
using Row_t = dia_analysis_model_table_item_t;

DA_RECORD(dia_analysis_model_table_item_t);
// Ties each column to its field in the row, so a new column needs a member above and an entry
// here. The empty entry ends the list.
constexpr da_field_t columns[] = {DA_FIELD(Row_t, "NameOfTheModel", NameOfTheModel),     DA_FIELD(Row_t, "column_5945", column_5945),
                                  DA_FIELD(Row_t, "CreationMethod", CreationMethod),     DA_FIELD(Row_t, "Status", Status),
                                  DA_FIELD(Row_t, "NumberOfMembers", NumberOfMembers),   DA_FIELD(Row_t, "NumberOfLoads", NumberOfLoads),
                                  DA_FIELD(Row_t, "NumberOfWarnings", NumberOfWarnings), {}};
DA_DIALOG(diaAnalysisModels, columns);

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }
// Null also when there is no model set, so callers need to test only the result.
analysis::AnalysisModel_i* modelOf(int id) { return library().GetModelSet() ? library().GetModelSet()->Get(id) : nullptr; }

// The model holds the engine's name, the table shows its display name. An engine that is not in
// the list gives an empty text.
std::string engineOf(analysis::AnalysisModel_i& model) {
    const std::vector<Engine_s> engines = library().GetEngines();
    const auto found = std::ranges::find(engines, model.GetEngine(), &Engine_s::name);
    return found == engines.end() ? std::string() : found->displayName;
}

// Number 1, the full model, also matters in analysisUpdateModelsDialogEnables, where it keeps the
// buttons for adding and removing off.
const char* creationMethodOf(analysis::AnalysisModel_i& model) {
    switch (model.GetCreationMethod()) {
        case 1: return diaGetLabelText("albl_full_model");
        case 2: return diaGetLabelText("albl_by_workarea");
        case 3: return diaGetLabelText("albl_by_selected_parts");
        case 4: return diaGetLabelText("albl_by_selected_parts_and_load");
        case 11: return diaGetLabelText("albl_floor_by_selected_parts_and_load");
        default: return "????";
    }
}

// The status is handed in, because finding it out can take long and the caller decides whether to.
Row_t rowOf(analysis::AnalysisModel_i& model, const std::string& status) {
    Row_t row{};
    tools::CopyUtf8(row.NameOfTheModel, model.GetName());
    tools::CopyUtf8(row.column_5945, engineOf(model));
    tools::CopyUtf8(row.CreationMethod, creationMethodOf(model));
    tools::CopyUtf8(row.Status, status);
    row.NumberOfMembers = static_cast<int>(model.GetParts().size());
    row.NumberOfLoads = static_cast<int>(model.GetLoads().size());
    row.NumberOfWarnings = model.GetWarningCount();
    return row;
}

// Reads the row, changes the one field that member points to and writes the row back, so that the
// other columns, the status among them, stay as they are. Does nothing where the model has no row
// yet.
void setCount(int id, int Row_t::*member, int count) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    Row_t row;
    if (!scope || !diaTableGetRowSelector(table, id, &row)) return;
    row.*member = count;
    diaTableSetRow(table, id, FNK_BY_KEY, &row);
}

// The text as it stands in the table, not a new check; empty without a dialog or a row.
std::string shownStatus(int id) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    Row_t row{};
    return scope && diaTableGetRowSelector(table, id, &row) ? row.Status : "";
}

// The rows may stand in another order, so they are sorted before the comparison, which relies on
// GetIds being in ascending order. Rows 7 and 3 match the ids 3 and 7; once undo brings back 5
// they no longer do. True also means that there is nothing to compare, so that no caller fills a
// closed table.
bool areAllShown() {  // undo brings models back, and takes them away
    std::vector<int> rows;
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    if (!scope || !library().GetModelSet()) return true;
    kit_dad_listgetitems(table, &rows);
    std::ranges::sort(rows);
    return rows == library().GetModelSet()->GetIds();
}

void diaAnalysisModelsTableCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return;
    std::vector<int> rows, positions;
    diaTableGetSelection(table, rows, positions);
    // Only the first selected row counts. An empty selection and a row whose model is gone both
    // end with no active model.
    analysis::AnalysisModel_i* const model = rows.empty() ? nullptr : modelOf(rows.front());
    if (!model) {
        analysisDeactivateModel();
    } else if (!analysisConfirmLockedModel(model->GetName())) {
        analysisDeactivateModel();
        // Takes the selection away too, or the table would show a model as chosen that is not
        // active.
        analysisModelsTableSelect(0);
    } else {
        analysisActivateModel(rows.front());
        diaAnalysisModelStatusCB(nullptr, nullptr, 0, "refresh");
    }
    acmdAnalysisUpdateActionStates(2);
}

// Gives the id of the first row whose model has this name, or 0. The caller must hold the dialog
// scope, as the rows are read without opening one here.
int findRow(const char* name) {
    std::vector<int> rows;
    kit_dad_listgetitems(table, &rows);
    const auto found = std::ranges::find_if(rows, [name](int id) { return modelOf(id) && modelOf(id)->GetName() == name; });
    return name && found != rows.end() ? *found : 0;
}
void logActive(const char* name, int id) { logPrintf(1, "Set active analysis model \"%s\" Result=%d\n", name ? name : "", id != 0); }

}  // namespace

DA_CALLBACK(diaAnalysisModelsTableCB);

// Also after each change of the building model. Where it takes too long the row only says that nobody knows.
int analysisModelsTableFollowModel() {
    using Clock_t = std::chrono::steady_clock;
    static Clock_t::duration last{};  // of the processor: what else the machine does makes no check long
    static Clock_t::time_point checked{};
    static int lastModel = 0;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // An id without a model means that the active one has vanished, for example by undo. This is
    // done even while the dialog is closed.
    if (!model && analysisGetCurrentModelId()) analysisDeactivateModel();
    if (!diaIsDialogDisplayed(std::string(analysisModelsDialog))) return 0;
    if (!areAllShown()) analysisFillModelsTable();
    if (!model) return 0;
    // The time measured belongs to one model. For another it starts at zero, which makes the first
    // check of that model count as quick.
    if (lastModel != model->GetId()) {
        last = {};
        lastModel = model->GetId();
    }
    const int64_t begin = tools::GetCurrentUserTime();
    // A check that took 40 ms is made every time. One that took 2 s is made again only when more
    // than 40 s have passed since the last; until then the row shows the unknown status.
    const bool isQuick = last < std::chrono::milliseconds(100) || Clock_t::now() - checked > 20 * last;  // or nobody waits for it often
    const std::string before = shownStatus(model->GetId());
    analysisModelsTableRefreshRow(model, isQuick, "albl_Status_unknown");
    // Compares the shown texts around the refresh, so the message comes when the status leaves "up
    // to date" and not again while it stays away. Turning to unknown counts as leaving.
    if (before == diaGetLabelText("albl_Up_to_date") && shownStatus(model->GetId()) != before && analysisAreViewsColoured())
        msgShowInfo("info", "analysis_results_outdated");
    analysisRefreshMemberGraph(isQuick);
    // Only real checks are timed. A skipped one takes next to no time, and storing that would let
    // the slow check run at the very next call.
    if (isQuick) {
        checked = Clock_t::now();
        // User time comes in steps of 100 ns: a difference of 500000 makes 50 ms. The refresh of
        // the member graph is part of it.
        last = std::chrono::nanoseconds(100 * (tools::GetCurrentUserTime() - begin));
    }
    return 0;
}

namespace {
uint64_t optionChanges = 0;
// Must run only once, as every call would add all the listeners again; the static in
// analysisFillModelsTable sees to that.
bool listen() {
    models().AddCommitListener(analysisModelsTableFollowModel);
    const auto count = [](const std::string& name, const auto&) {
        // Adds 1 for a matching name and 0 for others. It only counts and checks nothing yet, so
        // that many options changed in one operation cost a single check later.
        optionChanges += name == "QZ_ANALYSISCODE" || name.starts_with("QZ_LC_");  // by which load combinations are made
    };
    optOptions_c& options = optOptions_c::Get();
    // Options have four types of value, each with its own listener. The lambda ignores the value,
    // so one serves them all.
    options.AddAllOptionsListener(std::function<void(const std::string&, double)>(count));
    options.AddAllOptionsListener(std::function<void(const std::string&, const std::string&)>(count));
    options.AddAllOptionsListener(std::function<void(const std::string&, bool)>(count));
    options.AddAllOptionsListener(std::function<void(const std::string&, int)>(count));
    return true;
}
}  // namespace

void analysisModelsTableFollowSurroundings() {
    static uint64_t followed = 0;
    const uint64_t now = analysis::SurroundingsRevision() + optionChanges;
    // Stores the new sum and compares it with the old in one step. With a revision of 3 and 2
    // option changes the sum is 5: the first call follows, later ones do nothing until either
    // number moves.
    if (std::exchange(followed, now) != now) analysisModelsTableFollowModel();
}

int analysisFillModelsTable() {
    [[maybe_unused]] static const bool isListening = listen();
    analysisRegisterModelCallbacks();
    analysisSetManagerUsed();
    {
        // The block ends this scope before the rows are added, since analysisModelsTableAddRow
        // opens its own.
        const diaCurrentDialogScope_c scope{analysisModelsDialog};
        if (scope) diaTableDeleteAllRows(table);
    }
    if (analysis::ModelSet_i* const all = library().GetModelSet())
        for (const int id : all->GetIds()) analysisModelsTableAddRow(id);
    // Deleting the rows took the selection with them; with no current model the id is 0 and
    // nothing is selected.
    analysisModelsTableSelect(analysisGetCurrentModelId());
    return 1;
}

void analysisModelsTableAddRow(int id) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    analysis::AnalysisModel_i* const model = modelOf(id);
    if (!scope || !model) return;
    // Results are not rechecked here, or filling a table of many models would take as long as all
    // their checks together. A model with results starts as unknown.
    const Row_t row = rowOf(*model, analysisModelStatusText(model, false, "albl_Status_unknown"));
    if (Row_t known; !diaTableGetRowSelector(table, id, &known)) diaTableInsertRowAt(table, id, &row);
    // Brings a row that was already there up to date as well, and shows the result state if this
    // is the current model.
    analysisModelsTableRefreshRow(model, false, "albl_Status_unknown");
}

int analysisModelsTableDeleteRow(int id) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    if (scope) diaTableDeleteRow(table, id);
    return 1;
}

void analysisModelsTableSelect(int id) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    if (!scope) return;
    diaTableSelectRow(table, FNK_ALL, FNK_ALL_ROWS, 0, false);
    if (id) diaTableSelectRow(table, id, FNK_BY_KEY, 0, true);
}

// Writes the whole row, so that name and counts follow along with the status. An empty status,
// from a model that does not track it, leaves the shown result state alone.
void analysisModelsTableRefreshRow(analysis::AnalysisModel_i* model, bool recheck, const char* statusKey) {
    if (const diaCurrentDialogScope_c scope{analysisModelsDialog}; scope && model) {
        const std::string status = analysisModelStatusText(model, recheck, statusKey);
        const Row_t row = rowOf(*model, status);
        diaTableSetRow(table, model->GetId(), FNK_BY_KEY, &row);
        if (!status.empty() && model->GetId() == analysisGetCurrentModelId()) analysisShowResultState(status);
    }
    // Outside the condition, so the status dialog is refreshed even without a model or with the
    // models dialog closed. The scope has ended by then.
    diaAnalysisModelStatusCB(nullptr, nullptr, 0, "refresh");
}

std::string analysisResultStateText(analysis::AnalysisModel_i& model) {
    const auto isAnyLeftOut = [&model] { return !model.GetUncombinedGroups().empty() || !model.GetLostLoads().empty(); };
    // The first condition that holds gives the text, so the order is one of weight: a frame that
    // buckles is reported as such even if loads are missing too. Missing loads alone read as a
    // combination that lacks loads; with an uncombined group or a lost load they read as results
    // without all loads.
    if (model.AreResultsUpToDate())
        return diaGetLabelText(!model.GetCaseOfFall().empty()                   ? "albl_Frame_buckles"
                               : !model.GetCombinationsWithoutResults().empty() ? "albl_Combination_without_results"
                               : model.LacksLoads() ? (isAnyLeftOut() ? "albl_Results_without_all_loads" : "albl_Combination_lacks_loads")
                               : !model.GetLaterParts().empty()               ? "albl_Results_without_all_parts"
                               : !model.GetOutdatedCombinationKinds().empty() ? "albl_Combinations_out_of_date"
                                                                              : "albl_Up_to_date");
    return diaGetLabelText(model.GetResultsFrozen() ? "albl_Frozen_not_up_to_date" : "albl_Not_up_to_date");
}

// The cheap answers come first: no text for a model that does not track its status, "none" for one
// without results. statusKey is used only for a model with results that is not rechecked.
std::string analysisModelStatusText(analysis::AnalysisModel_i* model, bool recheck, const char* statusKey) {
    if (!model || !model->TracksStatus()) return {};
    if (!model->HasResults()) return diaGetLabelText("albl_None_");
    return recheck ? analysisResultStateText(*model) : diaGetLabelText(statusKey);
}

void analysisOnObjectCountChanged(int id, int count) { setCount(id, &Row_t::NumberOfMembers, count); }
void analysisOnSecondListCountChanged(int id, int count) { setCount(id, &Row_t::NumberOfLoads, count); }
void analysisOnWarningCountChanged(int id, int count) {
    setCount(id, &Row_t::NumberOfWarnings, count);
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    // The row is updated for any model, but the button, the label and the action belong to the
    // active one.
    if (!scope || id != analysisGetCurrentModelId()) return;
    diaSetFieldAttributeFlag("Pushbutton_displaywarnings", diaFieldSensitive, count > 0);
    diaSetFieldAttributeFlag("textlabel_warning", diaFieldVisible, count > 0);
    kit_dam_setactionenabled("DisplayWarnings", count > 0);
}

void analysisUpdateModelsDialogEnables() {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    if (!scope) return;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const auto enable = [](const char* field, bool on) { diaSetFieldAttributeFlag(field, diaFieldSensitive, on); };
    const auto show = [](const char* field, bool on) { diaSetFieldAttributeFlag(field, diaFieldVisible, on); };
    for (const char* button :
         {"dia_ca_attributes", "dia_ca_run", "dia_ca_copy", "dia_ca_delete", "dia_ca_update", "Pushbutton_rebuild", "Pushbutton_details",
          "Pushbutton_loadcombinations", "Pushbutton_selectobjects", "dia_analysismodel_view_results", "dia_analysismodel_hide_results",
          "dia_analysismodel_fetch_results", "dia_analysismodel_fetch_resultssel", "Pushbutton_drawmodel", "Pushbutton_updatedrawmodel"})
        enable(button, model);
    // A full model has no choice of parts to change, so these two stay off for creation method 1.
    for (const char* button : {"Pushbutton_add", "Pushbutton_remove"}) enable(button, model && model->GetCreationMethod() != 1);
    // Shown and enabled are separate: with the option set the box is visible but grey while no
    // model is active.
    show("checkbutton_autorun", (model && model->TracksStatus()) || optOptions_c::Get().GetBool("QZ_AD_ENABLE_AUTORUN"));
    enable("checkbutton_autorun", model);
    const bool canImport = analysisEnginesSupportImport();
    for (const char* button : {"dia_analysismodel_import", "Pushbutton_new_import"}) show(button, canImport);
    std::string import;
    // The import buttons are visible if any engine can import, but this one can be pressed only if
    // the engine of the active model can.
    enable("dia_analysismodel_import", model && library().GetEngineProperty(model->GetEngine(), "Import", import) && import == "1");
    const bool hasWarnings = model && model->GetWarningCount() > 0;
    enable("Pushbutton_displaywarnings", hasWarnings);
    show("textlabel_warning", hasWarnings);
}

int analysisEnginesSupportImport() {
    // Asked once and kept until the program ends, so engines that turn up later do not change the
    // answer. The property must be exactly "1".
    static const bool isAny = std::ranges::any_of(library().GetEngines(), [](const Engine_s& engine) {
        std::string import;
        return library().GetEngineProperty(engine.name, "Import", import) && import == "1";
    });
    return isAny;
}

void analysisSetActiveModelByName(const char* name, bool showDialog) {
    // The name is looked up among the rows, so the dialog has to be open. While it is closed no
    // model is found and the active one stays.
    if (name && showDialog) analysisShowModelsDialog(nullptr);
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    const int id = scope ? findRow(name) : 0;
    if (id) {
        // Goes round the table callback, and so round its question about locked models; the
        // selected row is not changed either.
        analysisDeactivateModel();
        analysisActivateModel(id);
        diaAnalysisModelStatusCB(nullptr, nullptr, 0, "refresh");
    }
    acmdAnalysisUpdateActionStates(2);
    logActive(name, id);
}

void analysisSelectActiveModelByName(const char* name) {
    const diaCurrentDialogScope_c scope{analysisModelsDialog};
    const int id = scope ? findRow(name) : 0;
    if (id) {
        analysisModelsTableSelect(id);
        // Called by hand after the selection, so that the question about locked models and the
        // activation run as after a click.
        diaAnalysisModelsTableCB(analysisModelsDialog);
    }
    logActive(name, id);
}
