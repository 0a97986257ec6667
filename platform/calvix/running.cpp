// Calculating: the frame goes to the program of the engine, its results come back. The folder `calculating` has both, and what the log
// warns of.

#include "calvix/calculating/warnings.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

#include "calvix/calculating/engine_input.h"
#include "calvix/changes.h"
#include "calvix/design.h"
#include "calvix/engine_files.h"
#include "calvix/result_store.h"
#include "calvix/state.h"
#include "fundora/common.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "geometry/current_system.h"
#include "os/process.h"

using nlohmann::json;
namespace fs = std::filesystem;

namespace analysis {

namespace {

// Runs an analysis model through the program of its engine. Run first checks what would stop it,
// builds the input from frame and loads, and writes it as input.json to an emptied folder. It then
// starts the process, follows its messages and reads results.json. A trial leaves its utilisations
// in `data` and doesn't touch the stored results; another run replaces them together with their
// state. Run answers false where no process could be started and true once one has run or the user
// cancelled, so `success` alone tells whether there are results.
std::string pathOfProgram(const std::string& program) {
    if (program.empty() || fs::path(program).is_absolute()) return program;
    std::error_code error;
    const std::string installed = state().options ? state().options->GetString("QZBIN") : std::string();
    // The folder of the option comes before that of the running executable. With the error code an
    // unreadable link gives an empty path instead of an exception, and empty folders are passed
    // over.
    for (const fs::path& folder : {fs::path(installed), fs::read_symlink("/proc/self/exe", error).parent_path()})
        if (!folder.empty() && fs::exists(folder / program, error)) return (folder / program).string();
    // Found in neither folder, the bare name goes back as it is, and os::FindProgram in Run
    // decides about it.
    return program;
}

}  // namespace

// An engine calculates by the first order, and only loads that rest, unless its description says more.
std::string beyond(AnalysisModel_i& model) {
    // One character is looked for in the property's text: with "13" methods 1 and 3 are there, 2
    // is not. An engine without the property can't do it.
    const auto can = [engine = model.GetEngine()](const char* property, char what) {
        std::string text;
        return Analysis_i::Get()->GetEngineProperty(engine, property, text) && text.find(what) != text.npos;
    };
    const int method = model.GetAnalysisMethod();
    if (method != FIRST_ORDER && !can("AnalysisMethods", static_cast<char>('0' + method)))
        return method == P_DELTA ? "second-order (P-delta) analysis" : "non-linear analysis";
    for (const int id : model.GetAnalysisParts())
        if (const auto* part = db().Get<db_analysis_part_s>(id);
            part && (part->analysisType == ANALYSIS_TENSION || part->analysisType == ANALYSIS_COMPRESSION) && !can("OneWayMembers", '1'))
            return "members that take only tension or only compression";
    Modal_s modal;
    // A wish for modes counts only if something gives mass, be it load groups or the self weight;
    // otherwise it doesn't stop the run.
    if (model.GetModal(modal) && modal.count > 0 && (!modal.groups.empty() || modal.selfWeightMass) && !can("Modal", '1'))
        return "modal analysis";
    Seismic_s seismic;
    if (model.GetSeismic(seismic) && seismic.values[0] > 0 && !can("Seismic", '1')) return "seismic analysis";
    return {};
}

// One set for all models, which Run reads in trials only; it has to be filled before them.
Ids_t tried;  // parts to which the optimisation may give other profiles

// A path in the engine's description is enough here; whether a program is there is found out in
// Run.
bool AnalysisModel_i::TracksStatus() { return !programOf(GetEngine()).path.empty(); }
std::string AnalysisModel_i::GetRunProblem() { return data->problem; }

bool AnalysisModel_i::Run(int runFlag, bool& success) {
    success = false;
    data->problem.clear();
    data->runWarnings.clear();
    // Answers false so that the checks before the start can return it directly. Once the process
    // has run, its answer is dropped and Run returns true.
    const auto fail = [this](const std::string& problem) {
        data->problem = problem;
        writeLog("ERROR: " + problem);
        return false;
    };
    const std::string program = pathOfProgram(programOf(GetEngine()).path);
    if (program.empty() || os::FindProgram(program).empty())
        return fail("the engine \"" + GetEngine() +
                    "\" has no program that calculates. Write its file by \"Exchange with other programs\", or choose another one in the "
                    "properties of the analysis model");
    if (const std::string what = beyond(*this); !what.empty()) return fail("the engine \"" + GetEngine() + "\" can do no " + what);
    // Only the answer 0 of the callback cancels; without a callback nothing does.
    const auto isCancelled = [] { return state().callbacks.engineMessage && state().callbacks.engineMessage(CANCELLED, 0, "") == 0; };
    const auto stop = [] {
        writeLog("cancelled");
        return true;
    };
    if (GetMembers().empty())
        return fail("the analysis model \"" + GetName() + "\" has no members" +
                    (GetAreas().empty() ? "" : ". Slabs and walls aren't calculated"));
    if (isCancelled()) return stop();
    // The loads aren't used yet: getting them between two questions lets a cancel be heard before
    // the input is built.
    data->Loads();
    if (isCancelled()) return stop();
    EngineInput_c input(*this, data->Frame(), data->Loads());
    if (!input.problem.empty()) return fail(input.problem);
    if (isCancelled()) return stop();
    if (data->isTrial) input.input["onlyUtilities"] = combinationsThatCount(*this);
    // Such a trial is of the first order even where the model's method has put this key into the
    // input.
    if (data->isTrial && data->isOfFirstOrder) input.input.erase("secondOrder");
    if (data->isTrial) {  // what such a frame buckles for may be what was tried
        json& members = input.input["tried"] = json::array();
        for (const int part : tried)
            for (const int member : GetPartMembers(part)) members.push_back(member);
    }
    if (data->isTrial && data->isOfService) {
        input.input["ofService"] = combinationsOfService(*this);
        input.input["spans"] = spansOf(data->Frame());
    }
    if (runFlag != whileOptimising) {
        const geometry::SystemScope global{geoTransformation_t()};
        for (const std::string& warning : data->Frame().warnings) writeLog("WARNING: " + warning);
        tellOfLoads(*this, data->WeightGroup());
        tellOfOverhangs(*this, data->Frame(), data->Loads());
        tellOfBareEdges(*this, data->Frame(), data->Loads());
        tellOfPartsWithoutLoad(*this, data->Frame(), data->Loads());
        tellOfFarLoads(*this, data->Loads());
        tellOfPassedBeams(*this, data->Loads());
        tellOfOpenings(*this, data->Frame(), data->Loads());
        tellOfPartsBelowSlabs(*this, data->Loads());
        tellOfWalls(*this, data->Loads());
        tellOfHeatedFloors(*this, data->Frame(), data->Loads());
        tellOfNewParts(*this);
    }
    // The last question before the disk is touched: whoever cancels up to here keeps the folder of
    // the run before.
    if (isCancelled()) return stop();

    const fs::path folder = fs::path(GetFolder()) / "run";
    // The folder must be empty, or a results.json left by an earlier run could be read as the
    // answer of this one.
    const bool isEmpty = tool_rmdir(folder.string(), true) && tool_mkdir(folder.string());
    json& file = input.input;
    file["stays"] = input.Stays();  // it follows from the rest, which tells whether results are up to date
    if (!isEmpty || !tools::SaveFile((folder / "input.json").string(), file.dump())) return fail(folder.string() + " cannot be written");
    // Taken out as soon as the file is written, because stateOf below makes the state of the
    // results from this same input.
    file.erase("stays");
    std::vector<std::string> arguments = programOf(GetEngine()).arguments;
    arguments.push_back(folder.string());
    const std::string output = (folder / "messages.txt").string();
    auto process = os::Start(program, arguments, {.folder = folder.string(), .output = output});
    if (!process) return fail(program + " cannot be started");

    size_t told = 0;
    const auto listen = [&] {
        if (const std::string problem = tellMessages(output, told, *this, data->Frame()); !problem.empty()) data->problem = problem;
    };
    std::optional<int> code;
    // Wait gives nothing while the process runs. 100 ms a round make 36,000 rounds an hour, after
    // which it is stopped; the time that listening takes isn't counted.
    for (int waited = 0; !(code = process->Wait(100)); waited += 100) {
        listen();
        const bool tooLong = waited > 3600 * 1000;
        if (tooLong || isCancelled()) {
            process->Stop();
            // Both ways out return true without success; the problem set here tells a run that
            // took too long from a cancelled one.
            if (tooLong) fail("the engine did not end");
            return stop();
        }
    }
    // Once more, for what the engine wrote between the last round and its end.
    listen();
    if (*code != 0) {
        // What the engine said itself is more exact than this general sentence, so it stays.
        if (data->problem.empty()) fail("the engine ended without results");
        return true;
    }
    std::vector<Row_s> rows;
    std::vector<Sum_s> sums;
    std::string problem;
    const std::string answer = (folder / "results.json").string();
    const bool isRead = readResults(answer, data->Frame(), rows, sums, problem);
    std::error_code error;
    if (isRead) fs::remove(answer, error);  // it is longer than all that is kept of it
    if (data->isTrial) {
        data->trialUtilities.clear();
        data->caseOfTrialFall.clear();
        for (const Row_s& row : rows)
            if (row.valueType == VALUE_UTILITY) {
                // A part is as utilised as its worst member: 0.6 and 0.9 give 0.9.
                double& most = data->trialUtilities[GetMemberPart(row.object)];
                most = std::max(most, row.value);
            } else if (row.valueType == VALUE_FALL) {
                data->caseOfTrialFall = withLoads("LOAD$" + std::to_string(row.loadCase), *this);
            }
        success = isRead;
        if (!isRead) fail(problem);
        if (runFlag != whileOptimising) tellOfDesign(*this, input.notes);
        return true;
    }
    // Replace is called only with an answer that could be read; otherwise the old results stay in
    // the file with their old state.
    if (isRead && !data->Results().Replace(rows, sums, stateOf(*this, input.input))) problem = "the results cannot be stored";
    data->ForgetResults();
    if (!problem.empty()) {
        fail(problem);
        return true;
    }
    tellOfDesign(*this, input.notes);
    // These read from the store, so they come after Replace and ForgetResults.
    tellOfFarNodes(*this, data->Frame(), data->Results());
    tellOfRelievedParts(*this, data->Frame(), data->Results(), data->Loads());
    tellOfCrammedParts(*this, input.input, rows);
    tellOfOldEndForces(*this, data->Frame(), data->Results());
    // A message may have set a problem although the engine ended well and its results are stored.
    data->problem.clear();
    success = true;
    Commit();  // settings that count in them
    rememberCalculated(GetFolder(), data->Read(), data->Frame(), loadGroupsOf(*this), digestOfCombinations(*this));
    call(state().callbacks.modelChanged, GetId());
    return true;
}

}  // namespace analysis
