/*
 * Runs the analysis of the active model and tells the user what came of it. The entry point picks
 * between a run behind a chain of questions and, for a model that tracks its status while autorun
 * is off, a run without them. Both refresh the model, calculate, and end in the same closing step,
 * which commits and updates the models table even when the user has backed out. A successful run
 * also refreshes the result view, the coloured views and the member graph, and then warns of gaps
 * in the combinations.
 */
#include "analysis/manager/analysis_run.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>
#include <utility>

#include "analysis/dialogs/combination_generation.h"
#include "analysis/dialogs/load_combinations.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/analysis_results.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_dialog.h"
#include "analysis/manager/models_table.h"
#include "analysis/manager/result_view.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/long_work.h"
#include "fundora/text.h"
#include "groups/applied_representation.h"
#include "os/process.h"
#include "view/drawers/colour_by.h"
#include "view/libio/draw_views.h"

namespace {

void log(const std::string& line) { analysis::Analysis_i::Get()->WriteLog(line); }

std::string namesOf(const std::vector<LoadCombination_c>& combinations) {
    std::string names;
    for (const LoadCombination_c& combination : combinations) names += (names.empty() ? "" : ", ") + combination.name;
    return names;
}
std::string outdatedCombinations(analysis::AnalysisModel_i& model) {
    std::string kinds;
    for (const int kind : model.GetOutdatedCombinationKinds()) kinds += (kinds.empty() ? "" : ", ") + CombinationKindText(kind);
    return kinds;
}
// A limit state of 0 leaves the name alone. COMBINATION_SLS adds the serviceability text in
// brackets, and every other value the ultimate one.
std::string uncombinedGroups(analysis::AnalysisModel_i& model) {
    std::string names;
    for (const UncombinedGroup_s& group : model.GetUncombinedGroups()) {
        names += (names.empty() ? "" : ", ") + group.name;
        const char* const state = group.limitState == COMBINATION_SLS ? "albl_Serviceability_Limit_State" : "albl_Ultimate_Limit_State";
        if (group.limitState) names += std::string(" (") + diaGetLabelText(state) + ')';
    }
    return names;
}

// What makes results too small, though they are there. What was changed after the combinations were made counts in none of them, or by
// factors of before. Told once, until it is something else.
void tellOfGaps(analysis::AnalysisModel_i& model) {
    static std::string told;
    std::string message;
    // Each label is paired with the names to put into it, and an empty list of names drops its
    // paragraph. The first pair is spelled out because the braced ones after it take their type
    // from it.
    for (const auto& [text, names] : {std::pair("albl_AD_groups_not_combined", uncombinedGroups(model)),
                                      {"albl_AD_combinations_outdated", outdatedCombinations(model)},
                                      {"albl_AD_combinations_incomplete", namesOf(model.GetIncompleteCombinations())},
                                      {"albl_AD_combinations_without_results", namesOf(model.GetCombinationsWithoutResults())},
                                      {"albl_AD_frame_buckles", model.GetCaseOfFall()}})
        if (!names.empty()) message += (message.empty() ? "" : "\n\n") + tools::FormatText(diaGetLabelText(text), names.c_str());
    // Folder and model name belong to the remembered text, so the same gaps in another model are
    // told again. Only the last text is kept, and a run without gaps leaves it as it is, since the
    // exchange happens only for a message that isn't empty.
    const std::string all = db_get_project_directory_name() + '\n' + model.GetName() + '\n' + message;
    if (!message.empty() && std::exchange(told, all) != all) analysisWarn(message.c_str());
}

// Runs, and tells why there are no results.
void calculate(analysis::AnalysisModel_i& model, int runFlag) {
    bool success = false, isCancelled = false;
    {
        // The box lives in a block of its own: it has to stand while the model runs and while the
        // cancel button is read, and it is gone before a warning or a redraw follows.
        const cnclBox_c box(model.GetAnalysisParts().size(), "albl_AnalysisProgressModel");
        model.Run(runFlag, success);
        isCancelled = cncl_cancel_pressed();
    }
    // Committed before the outcome is looked at, so this happens after a failed or cancelled run
    // as well.
    models().CommitChanges();
    // A cancelled run ends without a message, since the user knows why there are no results.
    // Everything below is for a run that succeeded and wasn't cancelled.
    if (!success && !isCancelled) analysisTellWhyItFailed();
    if (!success || isCancelled) return;
    analysisRefreshResultView();
    if (analysisAreViewsColoured()) io_redraw_model();
    analysisRefreshMemberGraph();
    tellOfGaps(model);
}

// What the user must know before results are made. An engine that calculates more says so in its description.
std::string warningOf(analysis::AnalysisModel_i& model) {
    const std::string text = diaGetLabelText("albl_AD_run_warning");
    std::string can;
    // An engine without this property leaves the text empty, which counts as not calculating
    // plates.
    analysis::Analysis_i::Get()->GetEngineProperty(model.GetEngine(), "Plates", can);
    // Classes 3 to 5 count, both ends included, unless the part is ignored in the analysis. A part
    // that can't be selected doesn't count, so it can't bring up the sentence on plates by itself.
    const auto isArea = [](int id) {
        coAnalysisPart_c part;
        constexpr int wall = 3, plate = 5;
        return part.Select(id) && part.GetAnalysisClass() >= wall && part.GetAnalysisClass() <= plate &&
               part.GetAnalysisType() != ANALYSIS_IGNORED;
    };
    return can == "1" || std::ranges::none_of(model.GetAnalysisParts(), isArea) ? text
                                                                                : text + "\n\n" + diaGetLabelText("albl_AD_run_plates");
}

// Whether to go on, after the questions that the state of the model asks for
bool confirm(analysis::AnalysisModel_i& model) {
    // Answers are numbered from 1 in the order of the buttons. "Yes" opens the generation of
    // combinations and ends this run, so the user starts it again afterwards; only "No" goes on
    // without combinations.
    if (!model.MayRunWithoutCombinations() && model.GetCombinationCount() == 0) {
        const int answer = analysisAsk("albl_RunWithNoCombinations", {"albl__Yes", "albl__No", "albl__Cancel"});
        if (answer == 1) diaGenerateLoadCombinations();
        if (answer == 1 || answer == 3) return false;
    }
    // Two questions in opposite senses: the run goes on only after "No" to the first and "Yes" to
    // the second. The second isn't asked when the first has already ended the run.
    if (model.GetResultsFrozen() && (analysisAsk("albl_RunResultsAreFreezed", {"albl__Yes", "albl__No"}) == 1 ||
                                     analysisAsk("albl_RunResultsAreFreezed2", {"albl__Yes", "albl__No"}) == 2))
        return false;

    cncl_display_cancel_dialog(1000, "albl_Vam_Check");
    // The status starts at 3, the value that skips the question below, so a check that doesn't set
    // it leads straight on to the run.
    int status = 3;
    model.CheckStatus(status);
    const bool isCancelled = cncl_cancel_pressed();
    cncl_delete_cancel_dialog();
    if (isCancelled) return false;
    if (status != 3 && model.TracksStatus() && model.AreResultsUpToDate()) {
        const std::string state = analysisResultStateText(model);  // they may be those of a model that lacks something
        // The state is compared as a label text, so both sides have to come from the same label. A
        // state that differs is put into the question, to show the user what the present results
        // lack.
        const bool isWhole = state == diaGetLabelText("albl_Up_to_date");
        const std::string question =
            isWhole ? "albl_RunResultsAreUpToDate" : tools::FormatText(diaGetLabelText("albl_RunResultsLackSomething"), state.c_str());
        const int answer = analysisAsk(question.c_str(), {"albl_Run", "albl_View_results", "albl__Cancel"});
        int shown = 0;
        // Viewing the results takes the place of the run, hence the false below for this answer
        // too.
        if (answer == 2) model.ViewResults(shown);
        if (answer == 2 || answer == 3) return false;
    }
    // The log is started only after the questions above, so a run given up there doesn't start
    // one.
    analysisStartLog();
    // With the environment variable set the warning is skipped, but the check for a running engine
    // is still made. That check comes last because it can wait for seconds, and it is left out
    // when the warning is declined.
    return (std::getenv("QZT_IAM_QUALIFIED_ENGINEER") ||
            analysisAsk(warningOf(model).c_str(), {"albl__OK", "albl__Cancel"}, "warning") == 1) &&
           analysisCheckEngineNotRunning() == 1;
}

// Called after each run, and also when the questions have ended it, since they may have changed
// the model, for example by new combinations.
void finish(analysis::AnalysisModel_i& model) {
    model.Refresh();
    models().CommitChanges();
    analysisModelsTableRefreshRow(&model, true, "albl_Up_to_date");  // a failed run has not made it so
}

}  // namespace

// Autorun counts only where it is offered: for a model that tracks its status, or with the option
// on. It then takes precedence over the tracked run. The run flag is 0 for autorun and 1
// otherwise; both of these need an engine to be selected first.
void analysisRun() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return;
    const bool isOffered = model->TracksStatus() || optOptions_c::Get().GetBool("QZ_AD_ENABLE_AUTORUN");
    if (isOffered && analysisAutorunEnabled()) {
        if (analysisCheckEngineSelected()) analysisRunModel(0);
    } else if (model->TracksStatus()) {
        analysisRunTrackedModel();
    } else if (analysisCheckEngineSelected()) {
        analysisRunModel(1);
    }
}

void analysisTellWhyItFailed() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const std::string problem = model ? model->GetRunProblem() : "";
    if (problem.empty()) return;
    // The advice hangs on these words in the problem text. If the solver words it differently, the
    // user still gets the problem, but without the advice.
    const bool isMechanism = problem.find("moves freely") != problem.npos;  // the frame solver's words
    const std::string advice = isMechanism ? std::string("\n\n") + diaGetLabelText("albl_AD_run_mechanism") : "";
    analysisWarn((std::string(diaGetLabelText("albl_Analysis_failed_")) + "\n\n" + problem + advice).c_str());
}

bool analysisAreViewsColoured() {
    constexpr int byUtility = 8;
    return drGetColorByMode() == byUtility || diaAppliedRepresentationHasAnalysisColors();
}

// Without a model the answer is false and nothing is said; the warning is for a model whose engine
// is empty.
bool analysisCheckEngineSelected() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return false;
    if (model->GetEngine().empty()) {
        analysisWarn("albl_AnalysisEngineNotSelected");
        return false;
    }
    return true;
}

// Starts the log itself, because it skips the questions, where the other way of running does that.
void analysisRunTrackedModel() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return;
    analysisStartLog();
    model->Refresh();
    calculate(*model, 1);
    finish(*model);
}

void analysisRunModel(int runFlag) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) return;
    model->Refresh();
    if (confirm(*model)) calculate(*model, runFlag);
    finish(*model);
}

// No model, or an engine that names no process to look for, means there is nothing to wait for,
// and the answer is 1.
int analysisCheckEngineNotRunning() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    std::string program;
    if (!model || !analysis::Analysis_i::Get()->GetEngineProperty(model->GetEngine(), "RunCheckProcessName", program) || program.empty())
        return 1;
    const std::string message = model->GetEngine() + " - " + program + ' ' + diaGetLabelText("albl_ADRunningAlreadyRunning");
    // The first look waits briefly; each "Try again" takes the longer wait, to give the program
    // time to close.
    for (bool isFirst = true; analysisIsProcessRunning(program.c_str(), isFirst); isFirst = false) {
        const int answer = analysisAsk(message.c_str(), {"albl_TryAgain", "albl_Cancel", "albl_Ignore"});
        if (answer == 2) return 0;
        if (answer == 3) return 1;
    }
    return 1;
}

// Counts the processes, sleeping 5 seconds between counts, and stops as soon as there are none. A
// short wait makes 2 counts over 5 seconds, a long one 5 counts over 20 seconds. The calling
// thread is blocked meanwhile.
bool analysisIsProcessRunning(const char* program, bool shortWait) {
    if (!program) return false;
    for (int passes = shortWait ? 1 : 4; os::CountProcesses(program) > 0; --passes) {
        if (passes == 0) return true;
        std::this_thread::sleep_for(std::chrono::seconds(5));
    }
    return false;
}

// The log has to be started before the first line is written. The warning goes in first, so that
// it stands in the log even where the user wasn't asked.
void analysisStartLog() {
    analysis::Analysis_i::Get()->StartLog();
    log(std::string(diaGetLabelText("albl_AD_run_warning")) + '\n');
    log("Model name: " + db_get_project_directory_name());
    if (analysis::AnalysisModel_i* const model = analysisGetCurrentModel()) log("Analysis model name: " + model->GetName());
}
