/*
 * Keeps the one state that the library shares, and fills it with the interfaces handed in at
 * startup. Other code reads them through state() and callbacks(), and they stay null until
 * registered. It also opens and closes the set of analysis models, gives the revision numbers by
 * which computed data is known to be out of date, and writes the log.
 */
#include <filesystem>

#include "calvix/figures.h"
#include "calvix/state.h"
#include "calvix/surroundings.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/roles.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"

namespace analysis {

State_s& state() {
    // Built at the first call, so it can be used while other static objects are still being set
    // up.
    static State_s state;
    return state;
}

bool ModelAdapter_c::Register(model::Model_i* model, model::ModelCoCreator_i* creator, productmodel::StructuralPM_i* structural) {
    // Checked before anything is stored, so a failed call leaves the state as it was.
    if (!model || !creator || !structural) return false;
    state().model = model;
    state().creator = creator;
    state().structural = structural;
    model::store::RegisterRecords<db_analysis_model_s, db_load_combination_s, db_analysis_section_s, db_analysis_part_s, db_analysis_node_s,
                                  db_analysis_nodelink_s>();
    for (const char* list : {"parts", "loads"}) model::RegisterList(DB_ANALYSIS_MODEL, list);
    creator->RegisterClass(DB_ANALYSIS_PART, []() -> coCommonObject_c* { return new coAnalysisPart_c; });
    creator->RegisterClass(DB_ANALYSIS_NODE, []() -> coCommonObject_c* { return new coAnalysisNode_c; });
    creator->RegisterClass(DB_ANALYSIS_NODELINK, []() -> coCommonObject_c* { return new coAnalysisNodeLink_c; });
    registerFigures();
    return true;
}

bool ProfileAdapter_c::Register(catalogs::ProfileCatalogs_i* profiles) {
    // Null returns false and keeps the interface given earlier. SetInstance and RegisterAnalysisCB
    // do the same.
    if (profiles) state().profiles = profiles;
    return profiles;
}

bool options::SetInstance(common::Option_i* options) {
    if (options) state().options = options;
    return options;
}

bool AnalysisCB_i::RegisterAnalysisCB(AnalysisCB_i* object) {
    if (object) state().application = object;
    return object;
}

AnalysisCB_i* callbacks() { return state().application; }

Analysis_i* Analysis_i::Get() {
    static Analysis_i all;
    return &all;
}

namespace {
std::function<uint64_t()> filterRevision;
}
void SetFilterRevision(std::function<uint64_t()> ask) { filterRevision = std::move(ask); }

uint64_t SurroundingsRevision() {
    catalogs::ProfileManager_i* const profiles = state().profiles ? state().profiles->GetProfileManager() : nullptr;
    // A source that is missing counts as 0, also the filter's while no function has been set.
    return (profiles ? profiles->Revision() : 0) + mdbMaterialManager_i().Revision() + call(filterRevision);
}

// The surroundings go into the upper half, so that their changes are not mixed up with the
// store's: store 5 and surroundings 2 give 2 * 2^32 + 5.
uint64_t sourcesRevision() { return db().Revision() + (SurroundingsRevision() << 32); }

void Analysis_i::SetLanguage(int language) { state().language = language; }
std::string Analysis_i::GetStaleFile() { return (std::filesystem::temp_directory_path() / "girdex_analysis_results.tmp").string(); }
ModelCallbacks_s& Analysis_i::Callbacks() { return state().callbacks; }
// Drops all callbacks at once, so those still wanted have to be set again afterwards.
void Analysis_i::BeginCallbacks() { state().callbacks = {}; }
void Analysis_i::EndCallbacks() {}

void Analysis_i::OpenModels() {
    // The map owns the models: clearing it destroys them, and pointers that callers kept are no
    // longer valid.
    state().models.clear();
    state().open = true;
}

void Analysis_i::CloseModels() {
    // Results are flushed and the current model's data released while the models still exist.
    // Clearing the map comes after that.
    FlushResults(false);
    ReleaseCurrentModelData();
    CloseLog();
    state().models.clear();
    state().open = false;
}

void Analysis_i::BeforeSave() {  // settings that nobody has committed belong to the model all the same
    for (const auto& [id, model] : state().models) model->Commit();
}

// The log -----------------------------------------------------------------------------------------------------------------------------

namespace {

std::string logPath;  // empty: none is written

}  // namespace

std::string Analysis_i::GetLogPath() {
    const std::string folder = db_get_project_directory_name();
    return folder.empty() ? std::string() : (std::filesystem::path(folder) / "Analysis.log").string();
}

void Analysis_i::StartLog() {
    const std::string path = GetLogPath();
    // Opening with "w" empties the log of an earlier run. If that fails, the path stays empty and
    // WriteLog leaves the file out.
    logPath = !path.empty() && tool_open(path, "w") ? path : "";
}

void Analysis_i::CloseLog() { logPath.clear(); }

void Analysis_i::WriteLog(const std::string& line, bool isProblem) {
    constexpr int aProblem = 2, analysisLog = 7;
    // Opened anew for each line, so no handle is held between calls.
    if (const ToolFilePtr file = logPath.empty() ? nullptr : tool_open(logPath, "a")) tool_fwrite(line + '\n', file.get());
    // Problems go to the general log even when no file is written, other lines only while one is.
    if (isProblem || !logPath.empty()) logText(isProblem ? aProblem : analysisLog, line + '\n');
}

}  // namespace analysis
