/*
 * Puts the status and pointer conventions of QzTestingApi on top of the qzt functions. Most
 * members are one line: they turn pointer and count into a span, call the function and pass its
 * result through a helper. answer turns a truth value into a status, while the handOver family
 * writes a result through the caller's pointer and gives the status for it. Named counters come
 * from a table of functions. The members at the end share one refusal.
 */
#include "testing/testing_api.h"

#include <algorithm>
#include <map>
#include <span>
#include <string_view>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "base/plugins/refusals.h"
#include "comra/comra.h"
#include "corpa/records/crud.h"
#include "dialogs/frame/selection_switches.h"
#include "fundora/log.h"
#include "scriva/macro.h"
#include "shell/startup/appl_startup.h"
#include "testing/drawing_runs.h"
#include "testing/model_runs.h"
#include "testing/object_operations.h"
#include "testing/object_search.h"
#include "testing/outside_call.h"
#include "testing/savepoints.h"
#include "testing/session_logs.h"
#include "testing/test_macros.h"
#include "view/selection/selection_table.h"

namespace {

// The functions behind it give nonzero for success, the members 0, so the sense is turned round
// here: 1 becomes 0, and 0 becomes 1.
int answer(int result) { return result ? 0 : 1; }

// A null pointer is a failure, but the work behind `result` has been done by then. Members that
// must not work in vain test the pointer before.
int handOver(int result, int* to) {
    if (!to) return 1;
    *to = result;
    return 0;
}

int handOverDone(int isDone, const char* whatFailed, int* to) {  // the status is good all the same: the reason must come with it
    if (!isDone) msgTellErrorListener(whatFailed);
    return handOver(isDone, to);
}

// For functions whose 0 means that there is nothing to give. The caller's variable then keeps its
// old value.
int handOverUnlessNone(int result, int* to) { return result ? handOver(result, to) : 1; }

// The caller owns the array and must release it with the counterpart of cmr_malloc. An empty list
// is a failure, so a good status always comes with at least one id. Both outputs are written only
// after the allocation has succeeded; on failure they stay as they were.
int handOver(const std::vector<int>& ids, int* count, int** to) {
    if (!count || !to || ids.empty()) return 1;
    int* const copy = static_cast<int*>(cmr_malloc(ids.size() * sizeof(int)));
    if (!copy) return 1;
    std::ranges::copy(ids, copy);
    *to = copy;
    *count = static_cast<int>(ids.size());
    return 0;
}

// A null pointer or a negative count gives an empty span: -3 becomes 0. The span only refers to
// the caller's array, which must therefore last as long as it is used.
std::span<const int> idList(int count, const int* ids) { return {ids, static_cast<size_t>(ids ? std::max(count, 0) : 0)}; }

int modelSize() { return static_cast<int>(productmodel::Structural().ObjectIds().size()); }

constexpr char noDrawing[] = "no drawing was made";

// The functions run when GetValue asks, so each answer is of that moment. An entry must convert to
// a plain function pointer, so a lambda here can't capture anything. Asking for MACRO_IS_RUNNING
// can also write the log lines of qztMacroRunning.
const std::map<std::string_view, int (*)()> values = {
    {"SMARTHEAP_MEMPOOLSIZE", [] { return 0; }},
    {"MODELSIZE_ALL", modelSize},
    {"OBJECTS_SELECTED_ALL", [] { return static_cast<int>(qztGetSelectedObjects().size()); }},
    {"OBJECTS_SELECTED_MAIN", [] { return selt_count_selected(false); }},
    {"NEXT_OBJECT_ID", [] { return models().PeekNextObjectId(); }},
    {"KEEP_MISSES_TOTAL", [] { return models().GetKeepMisses(); }},
    {"SELECTION_TYPES_BITMASK", diaGetSelectionSwitchMask},
    {"LOG_MESSAGES_TOTAL", [] { return static_cast<int>(logger::GetTotalMessageCount()); }},
    {"MESSAGES_TOTAL_BYTES_LOG", [] { return static_cast<int>(applGetLogSize("log")); }},
    {"MESSAGES_TOTAL_BYTES_ERR", [] { return static_cast<int>(applGetLogSize("err")); }},
    {"DB_PROBLEMS_TOTAL", [] { return models().CountProblems(0, 1, 1); }},
    {"MACRO_IS_RUNNING", qztMacroRunning},
};

}  // namespace

// A nonzero answer from qztInterruptsMacro ends the call with 1, and `||` then leaves the work on
// the right undone. The same pattern guards the other members that begin with it.
int QzTestingApi::OpenModel(const char* folder) { return qztInterruptsMacro() || answer(qztOpenModel(folder)); }
int QzTestingApi::SaveModel(const char*) { return qztInterruptsMacro() || answer(qztSaveModel()); }
int QzTestingApi::ExitProgram(int save) { return answer(qztExitProgram(save)); }
int QzTestingApi::Undo() { return qztInterruptsMacro() || answer(qztUndo()); }
int QzTestingApi::Numbering(int full, int renumberAll) { return answer(qztNumbering(full, renumberAll)); }
// The pointer is tested first, so no savepoint is made whose number couldn't be handed back.
int QzTestingApi::CreateSavepoint(int* savepoint) {
    return !savepoint || qztInterruptsMacro() || handOverUnlessNone(qztCreateSavepoint(), savepoint);
}
int QzTestingApi::RollbackToSavepoint(int savepoint) { return qztInterruptsMacro() || answer(qztRollbackToSavepoint(savepoint)); }
int QzTestingApi::DeleteSavepoint(int* savepoint) { return answer(qztDeleteSavepoint(savepoint)); }
// An unknown name is no failed call: the status is 0, isFound becomes 0 and the error listener
// gets the reason.
int QzTestingApi::SetActiveAnalysis(const char* name, int* isFound) {
    return handOverDone(qztSetActiveAnalysis(name, 1), "there is no such analysis model", isFound);
}

int QzTestingApi::Copy(int copies, double dx, double dy, double dz, int count, const int* ids) {
    return answer(qztCopy(copies, {dx, dy, dz}, idList(count, ids)));
}
int QzTestingApi::Move(double dx, double dy, double dz, int count, const int* ids) {
    return answer(qztMove({dx, dy, dz}, idList(count, ids)));
}
// The null test in handOver comes before `*type` is read. Type 0 is written as well, but the
// status is then 1.
int QzTestingApi::GetObjectType(int id, int* type) { return handOver(qztGetObjectType(id), type) || !*type; }
int QzTestingApi::SelectAllObjects(const char* filter) { return answer(qztSelectAllObjects(filter)); }
int QzTestingApi::GetSelectedObjects(int* count, int** ids) {
    const int status = handOver(qztGetSelectedObjects(), count, ids);
    if (status) dotRefuse("nothing is selected");
    return status;
}

int QzTestingApi::AutoConnect(int count, int* ids) { return answer(qztAutoConnect(idList(count, ids))); }
int QzTestingApi::CreateConnection(const char* name, int main, int count, const int* others, int* component) {
    return handOverUnlessNone(qztCreateConnection(name, main, idList(count, others)), component);
}
int QzTestingApi::GetConnectionStatus(int id, int* status) { return handOverUnlessNone(qztGetConnectionStatus(id), status); }
int QzTestingApi::GetConnectionChildren(int id, int* count, int** ids) { return handOver(qztGetConnectionChildren(id), count, ids); }
// The null test must stand to the left, so that the name isn't passed on without one.
int QzTestingApi::SetObjectParameterInt(int id, const char* name, int value) {
    return answer(name && qztSetObjectParameter(id, name, value));
}
int QzTestingApi::SetObjectParameterDouble(int id, const char* name, double value) {
    return answer(name && qztSetObjectParameter(id, name, value));
}
// Building a std::string from a null pointer is undefined, so `value` is tested before the
// conversion. The explicit string also settles which overload is called.
int QzTestingApi::SetObjectParameterString(int id, const char* name, const char* value) {
    return answer(name && value && qztSetObjectParameter(id, name, std::string(value)));
}
int QzTestingApi::SetJointParameterDefault(int id, const char* name) { return answer(name && qztSetJointParameterDefault(id, name)); }

int QzTestingApi::ClashCheck(int count, const int* ids, int* state) { return handOver(qztClashCheck(idList(count, ids)), state); }
int QzTestingApi::CreateSinglePartDrawings(int* isDone) { return handOverDone(qztCreateSinglePartDrawings(), noDrawing, isDone); }
int QzTestingApi::CreateAssemblyDrawings(int* isDone) { return handOverDone(qztCreateAssemblyDrawings(), noDrawing, isDone); }
int QzTestingApi::CreateCastUnitDrawings(int* isDone) { return handOverDone(qztCreateCastUnitDrawings(), noDrawing, isDone); }
int QzTestingApi::CreateGADrawings(int* isDone) { return handOverDone(qztCreateGADrawings(), noDrawing, isDone); }
int QzTestingApi::UpdateAllDrawings(int* isDone) {
    return handOverDone(qztUpdateAllDrawings(), "not all drawings could be updated", isDone);
}
// If qztTakesEditor answers nonzero, nothing is exported and isDone isn't written. Otherwise the
// reason is chosen by the format before the export runs, but told only when it fails: format 2
// then gives the sentence about DXF.
int QzTestingApi::ExportAllDrawings(const char* layerFile, int format, int* isDone) {
    constexpr int dxf = 1;
    const char* const whatFailed = format == dxf ? "not all drawings could be exported" : "the only format is 1, DXF";
    return qztTakesEditor() || handOverDone(qztExportAllDrawings(layerFile, format), whatFailed, isDone);
}
int QzTestingApi::CreateDXFFiles(const char* layerFile, int keepSelection) { return answer(qztCreateDXFFiles(layerFile, keepSelection)); }
int QzTestingApi::CreateReport(const char* reportTemplate, int selectedOnly) {
    return answer(qztCreateReport(reportTemplate, selectedOnly != 0));
}
// Unlike the drawing members it tells the listener nothing itself; a failed report shows only as 0
// in isDone.
int QzTestingApi::CreateReportEx(const char* reportTemplate, int* isDone) {
    return handOver(qztWriteReport(reportTemplate, nullptr, 1), isDone);
}

// Writing 0 first does two things: a null `result` stops the call before any macro starts, and the
// variable has a defined value whatever follows. Whether the macro was started is told by the
// status alone.
int QzTestingApi::RunMacro(const char* path, int* result) { return handOver(0, result) || answer(qztRunMacro(path)); }
// The `::` is needed: without it the name would mean this member, which takes an argument.
int QzTestingApi::MacroIsRunning(int* isRunning) { return handOver(::MacroIsRunning(), isRunning); }
int QzTestingApi::ExtendedCommand(const char* keyword, const char* argument, int* isKnown) {
    return handOverDone(qztExtendedCommand(keyword, argument), "there is no such command", isKnown);
}
// An unknown key is a good call: status 0, isKnown 0, and `*value` is left alone. A null isKnown
// gives 1, though for a known key `*value` has been written by then.
int QzTestingApi::GetValue(const char* key, int* value, int* isKnown) {
    const auto found = values.find(key && value ? key : "");
    if (found != values.end()) *value = found->second();
    return handOver(found != values.end(), isKnown);
}

int QzTestingApi::CreateNCFiles(int selectedOnly) { return answer(qztCreateNCFiles(selectedOnly != 0)); }

// Nothing stands behind these. They say so, or a driver would go on as if all were well.

namespace {

// A count or flag is set to 0, so that a driver that ignores the status doesn't go on with a stale
// number. A null pointer is allowed.
int refuse(int* result = nullptr) {
    if (result) *result = 0;
    dotRefuse("this call does nothing");
    return 1;
}

}  // namespace

// The members that return arrays or text pass no pointer to refuse for them, so those outputs are
// left untouched.
int QzTestingApi::Pick(int, int) { return refuse(); }
int QzTestingApi::FreeSelectedObjects(int*, int**) { return refuse(); }
int QzTestingApi::FreeConnectionChildren(int*, int**) { return refuse(); }
int QzTestingApi::GetConnectionTimedOutCount(int* count) { return refuse(count); }
int QzTestingApi::TouchObjects(int* count) { return refuse(count); }
int QzTestingApi::SetValue(const char*, int, int* isKnown) { return refuse(isKnown); }
int QzTestingApi::SetValueString(const char*, const char*, int* isKnown) { return refuse(isKnown); }
int QzTestingApi::GetValueString(const char*, char**, int* isKnown) { return refuse(isKnown); }
