/*
 * Brings results of the analysis model to the user: fetched into the model, as values for colours
 * and reports, as texts for sheets and as views and graphs. Colouring and reporting start with
 * analysisShowResults(true), ask for values part by part and finish with
 * analysisShowResults(false). Requests are counted between, so that missing or doubtful results
 * are told once at the end and not for each part, and only if somebody asked. One ranking of
 * doubts serves the status line, reports and the question before fetching.
 */
#include "analysis/manager/analysis_results.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

#include "analysis/design/analysis_toolbar.h"
#include "analysis/manager/analysis_questions.h"
#include "analysis/manager/analysis_run.h"
#include "analysis/manager/member_graph.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "analysis/manager/result_units.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/records/types.h"
#include "dialogs/questions/error_dialogs.h"
#include "fundora/cancel.h"
#include "fundora/text.h"
#include "model/operations/selected_objects.h"

namespace {

analysis::Analysis_i& library() { return *analysis::Analysis_i::Get(); }

int requests = 0;                          // for results of parts, since results were last shown or hidden
std::optional<std::string> textForSheets;  // each page of a report asks for it
bool isReporting = false;

// The request is counted first, even if it then fails, because failed requests are what the
// warning at the end is for. On failure the caller's value stays untouched.
bool valueOf(int kind, int part, double& value) {
    analysisResultsAreAsked();
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    double found = 0;
    if (!model || !model->GetResultValue(kind, part, found)) return false;
    value = found;
    return true;
}

void showGraph(analysis::AnalysisModel_i& model, int kind) {
    constexpr int oneMemberOnly = 4052;
    const Ids_t parts = analysisSelectedPartIds();
    // A graph is of a single member, so an empty selection is refused just as one of several
    // parts.
    if (parts.size() != 1)
        diaShowErrorDialog(oneMemberOnly, nullptr, nullptr);
    else if (!analysisShowMemberGraph(model, parts.front(), kind))
        analysisReportNoResults();
}

const char* whatIsMissing(analysis::AnalysisModel_i* model) {  // for results to be shown; null: nothing
    return !model ? "albl_NoActiveAnalysisModel" : !model->HasResults() ? "albl_NoAnalysisResults" : nullptr;
}

struct Doubt_s {  // what is wrong with results that are shown, as the status line, a report and the question before they are taken over say
                  // it
    const char *info, *ofReport, *question;
};
constexpr Doubt_s isOutdated{"analysis_results_outdated", "report_analysis_not_up_to_date", "albl_Fetch_outdated_results"},
    isOfFall{"analysis_frame_buckles", "report_analysis_frame_buckles", "albl_Fetch_results_of_buckling_frame"},
    lacksCombinations{"analysis_results_lack_combinations", "report_analysis_lacks_combinations",
                      "albl_Fetch_results_without_combinations"},
    hasOldCombinations{"analysis_combinations_outdated", "report_analysis_combinations_outdated", "albl_Fetch_results_of_old_combinations"},
    lacksLoads{"analysis_results_lack_loads", "report_analysis_lacks_loads", "albl_Fetch_results_without_loads"},
    lacksParts{"analysis_results_lack_parts", "report_analysis_lacks_parts", "albl_Fetch_results_without_parts"};
// Gives the first doubt that applies, so the order of the tests is their rank and the user hears
// of one at a time. Without results there is nothing to doubt; whatIsMissing() covers that case.
const Doubt_s* doubtOf(analysis::AnalysisModel_i& model) {
    if (!model.HasResults()) return nullptr;
    if (!model.AreResultsUpToDate()) return &isOutdated;
    if (!model.GetCaseOfFall().empty()) return &isOfFall;
    if (!model.GetCombinationsWithoutResults().empty()) return &lacksCombinations;
    if (model.LacksLoads()) return &lacksLoads;
    if (!model.GetLaterParts().empty()) return &lacksParts;
    return model.GetOutdatedCombinationKinds().empty() ? nullptr : &hasOldCombinations;
}
void tellOfDoubt(analysis::AnalysisModel_i& model) {
    if (const Doubt_s* doubt = doubtOf(model)) msgShowInfo("info", doubt->info);
}

}  // namespace

DA_CALLBACK_AS(cmdDisplayAnalysisResultView, analysisResultViewCommand);

void analysisFetchResults(bool selectedOnly) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // Results can't be fetched while the engine is still at work.
    if (!model || !analysisCheckEngineNotRunning()) return;
    Ids_t parts;
    if (selectedOnly) parts = analysisSelectedPartIds();
    int count = 0;
    // With only selected parts wanted and none selected, the transfer is skipped and the message
    // below reports 0. The empty list must not reach the model as if parts had been chosen.
    if (!selectedOnly || !parts.empty()) {
        const Doubt_s* const doubt = doubtOf(*model);
        // Buttons count from 1, so anything but Yes leaves, before a dialog or transfer has been
        // opened that would need closing.
        if (doubt && analysisAsk(doubt->question, {"albl__Yes", "albl__No"}) != 1) return;
        cncl_display_cancel_dialog(1000, "albl_Fetch_results");
        analysisBeginResultTransfer();
        const bool isDone = model->FetchResults(parts, selectedOnly, count);
        // Transfer and cancel dialog are closed before the outcome is looked at, so that a failure
        // doesn't leave them open.
        library().CloseTransfer();
        cncl_delete_cancel_dialog();
        if (!isDone) return analysisWarn("albl_Fetch_results_to_model_failed");
        models().CommitChanges();
    }
    // A negative count ends without a message.
    if (count < 0) return;
    std::string message = diaGetLabelText("albl_Fetch_results_to_model_count");
    // Only the first "%d" of the label is replaced. A translation without one is shown as it is.
    if (const size_t place = message.find("%d"); place != message.npos) message.replace(place, 2, std::to_string(count));
    analysisAsk(message.c_str(), {"albl__OK"}, "win_message");
}

int analysisNotifyObjects(const Ids_t& ids) {
    constexpr int beforeTransfer = 4;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // The condition covers both tests: an empty list means all parts of the model, but without a
    // model it stays empty and nobody is notified.
    for (const int id : ids.empty() && model ? model->GetParts() : ids) library().NotifyObject(beforeTransfer, id);
    return 1;
}

// Unlike analysisCollectSelectedParts(), this drops selected analysis parts and doesn't replace
// them by their physical ones.
Ids_t analysisSelectedPartIds() {
    Ids_t ids = mopGetSelectedForFrame();
    std::erase_if(ids, [](int id) { return models().GetObjectType(id) != DB_PART; });
    return ids;
}

bool analysisBeginResultTransfer() {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    return model && library().OpenTransfer(model, model->GetName(), model->GetTransferValue(), {});
}

// --- Results of parts, for colours and reports

bool analysisShowResults(bool on) {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    isReporting = on;
    // The text kept for sheets belongs to one report, so it is thrown away at the start and at the
    // end.
    textForSheets.reset();
    if (model) model->ShowResults(on);
    // The exchange has to stand first in the test: it sets the count back to 0 also when results
    // are switched on. Warnings come only when they are switched off after at least one request.
    if (!std::exchange(requests, 0) || on) return model;
    if (const char* missing = whatIsMissing(model)) analysisWarn(missing);
    if (model) tellOfDoubt(*model);
    return model;
}

// Has to be called before analysisShowResults(false), which clears the count this depends on.
// Without requests a report needs no remark on results.
const char* analysisDoubtOfAskedResults() {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    const Doubt_s* const doubt = requests && model ? doubtOf(*model) : nullptr;
    return doubt ? doubt->ofReport : nullptr;
}

std::string analysisTextForSheets() {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    if (!model || !model->HasResults()) return {};
    // The kept text is used only while a report is being made. At other times it is built again,
    // as the state of the results may have changed.
    if (isReporting && textForSheets) return *textForSheets;
    const std::vector<int> cases = model->GetCountingCases();
    // Combinations have negative numbers among the cases. The first case speaks for the whole
    // list, and an empty list counts as load groups.
    const bool isOfCombinations = !cases.empty() && cases.front() < 0;
    const char* const what = isOfCombinations ? "albl_Greatest_of_all_combinations" : "albl_Each_load_group_by_itself";
    textForSheets = tools::FormatText(diaGetLabelText("albl_Analysis_results_on_sheet"), model->GetName().c_str(),
                                      analysisResultStateText(*model).c_str(), diaGetLabelText(what));
    return *textForSheets;
}

// Adds up the self-weight loads and names the group they are in. The text is empty without a
// model, without such loads or if the group can't be read.
std::string analysisTextOfWeight(analysis::AnalysisModel_i* model) {
    constexpr int selfWeight = 1;
    int in = 0;
    double sum = 0;
    // Forces that point down have a negative z, so subtracting makes the weight positive: -12.5
    // and -7.5 give 20. The group named is that of the last load read, while the sum runs over all
    // of them.
    for (const int id : model ? model->GetDecomposedLoads(selfWeight) : Ids_t())
        if (SelfWeightLoad_s load; model->GetSelfWeightLoad(id, load)) {
            in = load.group;
            sum -= load.force.z;
        }
    LoadGroup_s group;
    if (!in || !model->GetLoadGroup(in, group)) return {};
    const std::string size =
        model->GetAreas().empty() ? ", " + analysisResultText(ANALYSIS_FORCE, sum, 2) + ',' : "";  // slabs aren't in it
    return tools::FormatText(diaGetLabelText("albl_Weight_of_parts_in_group"), size.c_str(), group.name.c_str());
}

// Writes a combination as a sum, such as "1.35 G + 1.5 Q". A group that can't be read appears by
// its number.
std::string analysisFactorsOf(analysis::AnalysisModel_i& model, const LoadCombination_c& combination) {
    std::string text;
    for (const auto& [id, millionths] : combination.Products()) {
        LoadGroup_s group;
        const std::string name = model.GetLoadGroup(id, group) ? group.name : std::to_string(id);
        // Rounds to four decimals: 1350000 becomes 13500 and then 1.35, and 1333333 becomes 13333
        // and then 1.3333.
        const double factor = std::round(static_cast<double>(millionths) / 100) / 10000;
        // The sign is written apart from the number, whose absolute value follows. A first factor
        // has a bare minus or nothing, later ones have spaces around their sign.
        const char* const sign = text.empty() ? (factor < 0 ? "-" : "") : factor < 0 ? " - " : " + ";
        text += sign + tools::ShortestNumber(std::abs(factor)) + ' ' + name;
    }
    return text;
}

void analysisTellOfColours() {
    // Uses the status line where analysisShowResults() would open a warning. If nothing is missing
    // there is a model, so it can be dereferenced below.
    if (const char* missing = whatIsMissing(analysisGetReportedModel()))
        msgShowInfoLabel(missing);
    else
        tellOfDoubt(*analysisGetReportedModel());
}

int analysisReportNoResults() {
    // Says nothing if the current model does have results, so a view that failed for another
    // reason stays without a message.
    if (const char* missing = whatIsMissing(analysisGetCurrentModel())) analysisWarn(missing);
    return 1;
}

void analysisResultsAreAsked() { ++requests; }
bool anaGetObjectUtilityRatio(int part, double& ratio) { return valueOf(23, part, ratio); }
bool analysisReinforcementArea(int part, double& area) { return valueOf(24, part, area); }

int anaGetObjectAnalysisValue(int part) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    // The object is only a reader: Select() fills it for this model and part. 0 stands both for no
    // model and for a part that isn't found.
    const std::unique_ptr<coAnalysisPart_c> found = library().NewPart();
    return model && found->Select(model->GetId(), part) ? found->GetAnalysisType() : 0;
}

int analysisSecondListObjectItems(int load, Ids_t& items) {
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model || !model->HasLoad(load)) return 0;
    const Ids_t found = model->GetLoadItems(load);
    // Items are appended, so what the caller's list held before is kept.
    items.insert(items.end(), found.begin(), found.end());
    return !found.empty();
}

bool analysisInquirePart(int part, analysisInquiry_s& inquiry) {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    if (!model) return false;
    inquiry = {model->GetName(), library().GetDesignGroup(part), model->GetPartMembers(part), model->GetPartNodes(part), {}, {}};
    // A position is added for each node before it is read, which keeps the two lists the same
    // length and in the same order.
    for (const int node : inquiry.nodes) model->GetNodePosition(node, inquiry.positions.emplace_back());
    // If the part isn't found in the model, composite keeps its initial value and the inquiry
    // still succeeds.
    if (const std::unique_ptr<coAnalysisPart_c> found = library().NewPart(); found->Select(model->GetId(), part))
        inquiry.composite = found->GetComposite();
    return true;
}

bool analysisInquireDesignParameter(int part, int group, int index, std::vector<std::pair<int, double>>& values, std::string& name) {
    analysis::AnalysisModel_i* const model = analysisGetReportedModel();
    return model && model->GetPartDesignParameter(part, group, index, values, name);
}

// --- Views of results

int analysisResultViewCommand(const char* command) {
    // Has to come before the current model is fetched, since it may be what makes the only model
    // current. The prefix also covers the command for selected parts.
    if (std::string_view(command ? command : "").starts_with("PostProcessor")) analysisActivateOnlyModel();
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    if (!model) {
        analysisWarn("albl_NoActiveAnalysisModel");
        return 0;
    }
    // The order matters: the place in this list plus 1 is the kind of graph, so
    // "MemberGraph_Torsion" at place 2 asks for kind 3.
    constexpr std::string_view graphs[] = {"MemberGraph_BendingY", "MemberGraph_BendingZ", "MemberGraph_Torsion", "MemberGraph_Stress",
                                           "MemberGraph_ShearZ",   "MemberGraph_ShearY",   "MemberGraph_Axial"};
    // Kept between calls for "MemberGraph_Last", which shows bending about Z until another graph
    // has been asked for.
    static std::string last = "MemberGraph_BendingZ";
    std::string wanted = command ? command : "";
    if (wanted == "MemberGraph_Last") wanted = last;
    int shown = 0;
    if (wanted == "PostProcessor" || wanted == "PostProcessorSelected") {
        if (!model->ViewResults(shown)) analysisReportNoResults();
        // The selected parts are viewed only if the viewer did show results.
        if (shown && wanted == "PostProcessorSelected") model->ViewResultsForSelected();
    } else if (wanted == "hideresults") {
        model->HideResults(shown);
    } else if (const auto graph = std::ranges::find(graphs, wanted); graph != std::end(graphs)) {
        vamToolbarRefresh();  // combinations may have come since, of which the greatest count
        showGraph(*model, static_cast<int>(graph - graphs) + 1);
        // Remembered even if the graph couldn't be shown, so the next "MemberGraph_Last" tries the
        // same one again.
        last = wanted;
    } else {
        // Commands not known above, null included, end up here and bring the model and its display
        // up to date.
        model->Update();
        vamToolbarRefresh();
        analysisModelsTableRefreshRow(model, false, "albl_Status_unknown");
    }
    return 0;
}
