// For programs that bring or take results, or compare models by their dumps.

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>
#include <vector>

#include "calvix/calculating/engine_input.h"
#include "calvix/calculating/warnings.h"
#include "calvix/changes.h"
#include "calvix/result_store.h"
#include "calvix/state.h"
#include "fundora/directory.h"
#include "fundora/file.h"

namespace analysis {

namespace {

// Id of the model that InsertResult writes to and that resultFolder prefers; 0 while no transfer
// is open. There is one for the whole program, so a second OpenTransfer replaces the first.
int transferModel = 0;

AnalysisModel_i* modelOf(int id) {
    ModelSet_i* models = Analysis_i::Get()->GetModelSet();
    return models && id ? models->Get(id) : nullptr;
}

// Empty when there is no such model or it has no results; the readers below take that as nothing
// to find.
std::string resultFolder() {  // of the transfer, else of the active model
    AnalysisModel_i* model = modelOf(transferModel ? transferModel : Analysis_i::Get()->GetActiveModel());
    return model && model->HasResults() ? model->GetFolder() : std::string();
}

// One line per member, in the order of GetMembers. Coordinates are rounded to one decimal, so
// 1200.04 and 1200.0 give the same text, and CompareGeometryDump sees no difference between them.
std::string geometryText(AnalysisModel_i& model) {
    std::string text;
    char line[200];
    for (const int id : model.GetMembers()) {
        AnalysisMember_c member;
        model.GetMember(id, member);
        std::snprintf(line, sizeof line, "member %d %.1f %.1f %.1f  %.1f %.1f %.1f  ", member.label.number, member.start.point.x,
                      member.start.point.y, member.start.point.z, member.end.point.x, member.end.point.y, member.end.point.z);
        // The section is added outside the buffer, so its length isn't bound by the 200
        // characters.
        text += line + member.start.section + '\n';
    }
    return text;
}

}  // namespace

// Keeps only the id and ignores the other arguments. Without a model it returns false and leaves a
// transfer that is already open as it was.
bool Analysis_i::OpenTransfer(const AnalysisModel_i* model, const std::string&, int, PositionCallback_t) {
    if (!model) return false;
    transferModel = const_cast<AnalysisModel_i*>(model)->GetId();
    return true;
}

void Analysis_i::CloseTransfer() { transferModel = 0; }

// Needs an open transfer. Returns 1 for a stored row; object 0, a position or value that isn't
// finite, and a row that the store refuses give 0.
int Analysis_i::InsertResult(int, int object, const std::string&, int loadCase, double position, double, double, double, int valueType,
                             double value) {
    AnalysisModel_i* model = modelOf(transferModel);
    if (!model || !object || !std::isfinite(position) || !std::isfinite(value)) return 0;
    // Asked before Add, so that it tells how the model stood without this row.
    const bool isFirst = !model->HasResults();
    ResultStore_c results = model->data->Results();
    if (!results.Add({object, loadCase, position, valueType, value})) return 0;
    // All bits set, 2^64 - 1: a number that a counted revision doesn't reach in practice. It is
    // set for each stored row, unlike the steps after the next line, which are for the first one.
    model->data->partValuesRevision = ~uint64_t(0);
    if (!isFirst) return 1;
    results.SetState(stateOf(*model, EngineInput_c(*model, model->data->Frame(), model->data->Loads()).input));
    // Comes before Read() in the next line, so that what is remembered is read after the row and
    // its state have gone to the store.
    model->data->ForgetResults();
    rememberCalculated(model->GetFolder(), model->data->Read(), model->data->Frame(), loadGroupsOf(*model), digestOfCombinations(*model));
    call(state().callbacks.modelChanged, model->GetId());
    return 1;
}

// Works on the model with the given id, whatever transfer is open.
int Analysis_i::DeleteResults(int id, int object) {
    AnalysisModel_i* model = modelOf(id);
    if (!model) return 0;
    const int count = model->data->Results().Delete(object);
    model->data->ForgetResults();
    return count;
}

// Equal positions are listed once, compared exactly. The limit applies while rows are taken in the
// store's order, and sorting comes last: rows at 3000, 0 and 1500 with a count of 2 give 0 and
// 3000.
int Analysis_i::GetResultPositions(Result_s& wanted, std::vector<double>& positions, int count) {
    positions.clear();
    const std::string folder = resultFolder();
    if (folder.empty()) return 0;
    for (const Row_s& row : ResultStore_c(folder).Read(wanted.object, wanted.loadCase, wanted.valueType))
        if (static_cast<int>(positions.size()) < count && !std::ranges::count(positions, row.position)) positions.push_back(row.position);
    std::ranges::sort(positions);
    return static_cast<int>(positions.size());
}

// Takes the stored row nearest to the wanted position, without interpolation, and writes its data
// back into the request. With rows at 0, 1500 and 3000, a wish for 1600 returns 1500 and its
// value; of two equally near rows the first one wins.
int Analysis_i::QueryResult(Result_s& wanted) {
    const std::string folder = resultFolder();
    if (folder.empty()) return 0;
    const std::vector<Row_s> rows = ResultStore_c(folder).Read(wanted.object, wanted.loadCase, wanted.valueType);
    if (rows.empty()) return 0;
    const Row_s& row = *std::ranges::min_element(rows, {}, [&](const Row_s& r) { return std::abs(r.position - wanted.position); });
    wanted.position = row.position;
    wanted.value = row.value;
    wanted.loadCase = row.loadCase;
    wanted.valueType = row.valueType;
    return 1;
}

bool Analysis_i::WriteGeometryDump(int id) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    if (!model) return false;
    tool_mkdir(model->GetFolder());
    return tools::SaveFile(model->GetFolder() + "/geometry.txt", geometryText(*model));
}

// Each line gets its line end anew, so a reference without one after its last line still matches.
// The model is tested first, because geometryText needs one.
bool Analysis_i::CompareGeometryDump(int id, const std::string& reference) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    std::string text;
    for (const std::string& line : tool_read_lines(reference)) text += line + '\n';
    return model && text == geometryText(*model);
}

// Writes the name and the counts, not the contents: models with equal names and counts give equal
// dumps.
bool Analysis_i::WriteDatabaseDump(int id) {
    AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(id) : nullptr;
    if (!model) return false;
    tool_mkdir(model->GetFolder());
    std::ostringstream file;
    file << "model " << model->GetName() << "\nparts " << model->GetParts().size() << "\nloads " << model->GetLoads().size() << "\nbars "
         << model->GetBars().size() << "\nmembers " << model->GetMembers().size() << "\nnodes " << model->GetNodes().size()
         << "\ncombinations " << model->GetCombinationCount() << '\n';
    return tools::SaveFile(model->GetFolder() + "/database.txt", file.str());
}

}  // namespace analysis
