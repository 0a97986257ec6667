/*
 * Carries out the menu commands that work on the active analysis model: adding and removing
 * members, optimising profiles, recreating parts and writing dumps. A command fetches the current
 * model, does its work through it, commits to the model library and then refreshes the toolbar,
 * table or note that shows the outcome. The selection reaches the model as a list of part ids, in
 * which an empty list can stand for the whole model. The functions for tests drive the same dialog
 * callback as the user does, and set engine and design codes before each run.
 */
#include "analysis/manager/analysis_commands.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <set>
#include <string_view>
#include <thread>

#include "analysis/design/analysis_toolbar.h"
#include "analysis/design/optimisation_results.h"
#include "analysis/manager/action_states.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/analysis_run.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/models_table.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/part.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/cancel.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/long_work.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"
#include "model/operations/whole_change.h"
#include "os/process.h"
#include "reports/content/report_creation.h"
#include "view/selection/operation_lists.h"

namespace {

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }
std::string_view textOf(const char* text) { return text ? text : ""; }

// Set whenever the action states are updated, and read when an optimisation starts.
bool canOptimiseService = false;

int diaAnalysisModelsTableActivateCb() { return diaAnalysisModelsCB(nullptr, nullptr, 0, "attributes"); }
int diaAnalysisModelsActionCB(const char*, const char*, const char* action) { return diaAnalysisModelsCB(nullptr, nullptr, 0, action); }

// Gives 0 after telling the user that there is neither model, so callers needn't report it again.
int dumpedModel() {  // the active one, else that of the defaults
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) return model->GetId();
    analysis::AnalysisModel_i* const defaults = library().GetModelSet() ? library().GetModelSet()->GetPartDefaults(0) : nullptr;
    if (defaults) return defaults->GetId();
    kit_dad_displayquestiondialog("albl_Analysis_et_Design", "main_frame", "win_message", "No active or part defaults model", "OK", nullptr,
                                  nullptr, nullptr, nullptr, nullptr);
    return 0;
}

// A variable that is unset, isn't a number or isn't positive means no wait, since atoi gives 0 for
// text without digits.
void sleepFor(const char* variable) {
    const char* const value = std::getenv(variable);
    if (const int ms = value ? std::atoi(value) : 0; ms > 0) std::this_thread::sleep_for(std::chrono::milliseconds(ms));
}

// Waits for the command to end. A failure is logged but doesn't stop the run.
void prepareEngine() {  // a command of whoever set up the test
    const char* const command = std::getenv("QZT_SHELL_PREPARE_ANALYSIS_ENGINE");
    if (!command) return;
    if (std::system(command) != 0) logPrintf(1, "Shell_execute failed\n");
    logPrintf(1, "Shell_execute \"%s\"\n", command);
}

// Takes one model from activation to report. Engine and codes act on the current model, so
// activation has to come first, and the engine is prepared twice: before the run and again before
// results are fetched.
void runOne(const std::string& name, const char* report, const char* engine, const char* steel, const char* concrete, const char* timber) {
    analysisSetActiveModelByName(name.c_str(), true);
    analysisSetEngine(engine);
    analysisSetDesignCodes(steel, concrete, timber);
    prepareEngine();
    sleepFor("QZT_SLEEP_BEFORE_RUN_ANALYSIS");
    diaAnalysisModelsCB(nullptr, nullptr, 0, "run");
    sleepFor("QZT_SLEEP_AFTER_RUN_ANALYSIS");
    prepareEngine();
    sleepFor("QZT_SLEEP_BEFORE_FETCH_RESULTS");
    diaAnalysisModelsCB(nullptr, nullptr, 0, "fetchresults");
    sleepFor("QZT_SLEEP_AFTER_FETCH_RESULTS");
    // Slashes in a model name would be read as folders. A model "A/B" with report "R" gives
    // "A_B_log.qzr" and "A_B_R.qzr".
    std::string file = name;
    std::ranges::replace(file, '/', '_');
    anaCloseAndCopyLog((file + "_log.qzr").c_str());
    // The report is made for what is selected, so the objects have to be selected before it.
    diaAnalysisModelsCB("", "", 0, "selectobjects");
    qzCreateReport(report, file + '_' + report + ".qzr", "selected", "", "", "", false);
    analysisCloseModelsDialog();
}

}  // namespace

DA_CALLBACK(diaAnalysisModelsTableActivateCb);
DA_CALLBACK(diaAnalysisModelsActionCB);

// Turns the selection into physical parts. Analysis parts are replaced by the part they stand for,
// and objects of other types become 0 and are dropped.
Ids_t analysisCollectSelectedParts() {
    constexpr int otherPart = 38;
    Ids_t parts;
    // The first set keeps a part from being listed twice when both it and its analysis part are
    // selected. The second holds the objects selected as a whole, that is, rows without a sub. If
    // it has any, analysis parts outside it are ignored: with 10 whole and 12 only by a sub, 12 is
    // left out. If it is empty, all selected analysis parts count.
    std::set<int> known, whole;
    for (const drSelected_s& row : sel_get_selected_rows())
        if (!row.sub) whole.insert(row.id);
    for (int id : mopGetSelectedForFrame()) {
        const int type = models().GetObjectType(id);
        if (type == DB_ANALYSIS_PART)
            id = whole.empty() || whole.contains(id) ? library().GetPhysicalPartOf(id) : 0;  // a window also takes ends that reach into it
        else if (type != DB_PART && type != otherPart)
            id = 0;
        if (id && known.insert(id).second) parts.push_back(id);
    }
    return parts;
}

// The command is sent only once the dialog has been shown, and 1 needs both to succeed.
int analysisShowOfSelected(const char* dialog) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && manager->ShowDialogByName(dialog) && manager->SendCommand(dialog, "COMMAND_GET");
}

int analysisSetOptimiseSLSAvailable(bool can) {
    canOptimiseService = can;
    return 1;
}

// Returns 1 also when nothing was there to add or remove. The user is then told so, and commit and
// refresh still take place. 0 means no model or another parameter.
int analysisModifyModel(const char* parameter) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const bool isAdding = textOf(parameter) == "Add";
    if (!model || (!isAdding && textOf(parameter) != "Remove")) return 0;
    // Works in two steps: this one starts the change from the selection, and the matching Complete
    // call below tells whether the model has changed.
    isAdding ? model->AddSelected(1) : model->RemoveSelected();
    const bool isChanged = isAdding ? model->CompleteAdd(1) : model->CompleteRemove();
    if (isChanged)
        vamToolbarRefresh();
    else
        msgShowInfo("info", isAdding ? "nothing_to_add_to_analysis" : "nothing_to_remove_from_analysis");
    models().CommitChanges();
    model->Refresh();
    acmdAnalysisUpdateActionStates(2);
    analysisModelsTableRefreshRow(model, !isChanged, "albl_Not_up_to_date");
    return 1;
}

namespace {

void tellWhatHasNoProposal(analysis::AnalysisModel_i& model, const Ids_t& parts) {  // as tapered members
    std::set<std::string> seen;
    std::string listed;
    // An empty list means the whole model here, as it does for the optimisation before.
    for (const int part : parts.empty() ? model.GetParts() : parts) {
        db_part_s record;
        const bool isMember = models().ReadObjectRecord(part, DB_PART, record) && !models().IsConcrete(part) && !models().IsPlate(part) &&
                              !models().IsContourPlate(part);
        // A profile is looked up once, at the first member that has it. Parts that aren't members
        // are skipped before they can mark it as seen.
        if (!isMember || !seen.insert(record.profile).second) continue;
        // The smallest and the largest section of a series have a neighbour on one side only, so
        // both directions are asked before a profile counts as outside a series.
        const bool isOfSeries = std::ranges::any_of(
            std::array{true, false}, [&](bool isSmaller) { return !library().GetNextSection(record.profile, isSmaller).empty(); });
        if (!isOfSeries) listed += (listed.empty() ? "" : ", ") + models().ProfileToCurrent(record.profile);
    }
    if (listed.empty()) return;
    logPrintf(1, "%s %s\n", msgGetText("info", "profiles_of_no_series").c_str(), listed.c_str());
    msgShowInfoRaw(msgGetText("info", "profiles_of_no_series") + " " + listed);
}

}  // namespace

int analysisOptimiseModel(const char* parameter) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return 0;
    Ids_t parts;
    // Has to stop at an empty selection, because an empty list passed on would have the whole
    // model optimised.
    if (textOf(parameter) == "Selected_Default" && (parts = analysisCollectSelectedParts()).empty()) return 0;
    vamOptimisationSetScope(parts, VAM_OPTIMISATION);
    int isTicked = 0;
    diaGetCheckValue("ad_optimise_sls", &isTicked);
    // The tick alone isn't enough. Where the model can't be optimised for service, the run goes on
    // without it and the note below says so.
    const bool forService = isTicked && canOptimiseService;
    bool isChanged = false, isCancelled = false;
    {
        // The block ends the cancel box before changes are committed and messages appear. Whether
        // cancel was pressed is read while the box still exists.
        const cnclBox_c box(0, "albl_AD_optimising");
        const cnclPieces_c runs;  // nobody knows how many there will be
        isChanged = model->Optimise(parts, forService, vamOptimisationIsByGroups());
        isCancelled = cncl_cancel_pressed();
    }
    models().CommitChanges();
    std::string note = diaGetLabelText("albl_Proposed_profiles_note");
    if (forService) {
        // Both limits go into the note: 250 gives 250 and 125. The division is of integers, so 325
        // gives 162.
        const int spans = model->spansPerDeflection;
        note = tools::FormatText(diaGetLabelText("albl_Proposed_profiles_of_service_note"), spans, spans / 2);
    } else if (isTicked) {
        note += std::string(" ") + diaGetLabelText("albl_No_combinations_of_service_note");
    }
    if (isChanged && vamOptimisationFailed()) note += std::string(" ") + diaGetLabelText("albl_Proposed_profiles_failed_note");
    if (const std::string fall = model->GetCaseOfProposedFall(); isChanged && !fall.empty())
        note += ' ' + tools::FormatText(diaGetLabelText("albl_Proposed_profiles_buckle_note"), fall.c_str());
    diaSetTextLabelText("diaAnalysisOptimisation", "proposed_note", note.c_str());
    // After a cancel neither the reasons for a failure nor the profiles without a proposal are
    // told, since the run wasn't completed.
    if (!isChanged && !isCancelled) analysisTellWhyItFailed();
    if (isChanged && !isCancelled) tellWhatHasNoProposal(*model, parts);
    return isChanged;
}

int analysisRecreateParts(const char* parameter) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (model && textOf(parameter) == "reset")
        mopChangeWhole({}, [&] {
            model->RecreateParts(analysisCollectSelectedParts());
            models().CommitChanges();
        });
    return 1;
}

int analysisWriteModelDbDump() {
    const int model = dumpedModel();
    // Without a model the user has already been told, and 1 is returned as after a dump. The other
    // two dump functions do the same.
    return model ? library().WriteDatabaseDump(model) : 1;
}

int analysisWriteGeometryDump() {
    const int model = dumpedModel();
    return model ? library().WriteGeometryDump(model) : 1;
}

int analysisGeometryDumpCompare(const char* reference) {
    const int model = dumpedModel();
    return model ? library().CompareGeometryDump(model, std::string(textOf(reference))) : 1;
}

// --- For tests

int anaCloseAndCopyLog(const char* file) {
    // The log is closed before its path is asked for and the file copied, so the copy isn't taken
    // while it is still open.
    library().CloseLog();
    const std::string path = library().GetLogPath();
    const bool isCopied = file && !path.empty() && tool_copy_file_with_compression(path, file, false);
    logPrintf(1, "Analysis log copied as \"%s\" Result=%d\n", file ? file : "", isCopied);
    return isCopied;
}

int analysisSetEngine(const char* name) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const std::vector<Engine_s> engines = library().GetEngines();
    bool isSet = false;
    if (model && name) {
        // A name that isn't among the engines is never passed to the model. The model is committed
        // and activated again below even then, and only the result tells the difference.
        isSet = std::ranges::count(engines, name, &Engine_s::name) && model->SetEngine(name);
        if (isSet) library().EngineChanged(*model);
        const int id = model->GetId();
        model->Commit();
        analysisOnModelChanged(id);
        analysisActivateModel(id);
    }
    logPrintf(1, "Set analysis engine as \"%s\" Result=%d\n", name ? name : "", isSet);
    return isSet;
}

int analysisSetDesignCodes(const char* steel, const char* concrete, const char* timber) {
    int errors = 0;
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) {
        // Pairs the number of each material with the code wanted for it.
        const std::pair<int, const char*> wanted[] = {{1, steel}, {2, concrete}, {5, timber}};
        for (const auto& [material, name] : wanted) {
            Ids_t codes;
            std::vector<std::string> names;
            // A name that is null or empty leaves the material's code as it is. That, or a list of
            // codes that can't be had, isn't counted as an error.
            if (textOf(name).empty() || !library().GetDesignCodes(model->GetEngine(), material, codes, names)) continue;
            // Stays -1 when no code has the name, which counts as an error without the model being
            // asked. A steel code that is set, an unknown concrete code and a null timber code
            // give Errors=1.
            int code = -1;
            for (size_t i = 0; i < codes.size(); ++i)
                if (names[i] == name) code = codes[i];
            errors += code < 0 || !model->SetDesignCode(material, code);
        }
        const int id = model->GetId();
        model->Commit();
        analysisOnModelChanged(id);
        analysisActivateModel(id);
    }
    const auto shown = [](const char* name) { return name ? name : "null"; };
    logPrintf(1, "Set analysis design code Steel=\"%s\" Concrete=\"%s\" Timber=\"%s\" Errors=%d\n", shown(steel), shown(concrete),
              shown(timber), errors);
    // The result is 0 whatever happened; the number of errors goes to the log alone.
    return 0;
}

int anaRunAllAnalysisModels(const char* report, const char* engine, const char* steel, const char* concrete, const char* timber) {
    analysisShowModelsDialog(nullptr);
    analysisCloseModelsDialog();
    analysis::ModelSet_i* const all = library().GetModelSet();
    if (!all || !report || !engine) return 0;
    // Runs are done one after another, as each makes its model the active one. Their outcome
    // doesn't change the result, which is 1 once all have been gone through.
    for (const int id : all->GetIds())
        if (analysis::AnalysisModel_i* const model = all->Get(id)) runOne(model->GetName(), report, engine, steel, concrete, timber);
    return 1;
}
