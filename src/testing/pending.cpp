/*
 * Answers a set of test commands without doing their work: each function hands its own name to
 * pendingCall and, if that returns, gives back 0, an empty text or list, or nothing. The
 * parameters have no names because nothing reads them, so a null pointer does here what a real
 * argument does. No state is kept between calls. Some of these functions are also defined in
 * savepoints.cpp and session_logs.cpp; a program may hold just one definition of each, so a
 * placeholder has to go when its working counterpart is linked.
 */
#include "fundora/pending_call.h"
#include "testing/component_tests.h"
#include "testing/drawing_runs.h"
#include "testing/model_runs.h"
#include "testing/object_search.h"
#include "testing/savepoints.h"
#include "testing/session_logs.h"
#include "testing/test_macros.h"

// The comma runs pendingCall first, drops its result if it has one, and makes 0 the value that is
// returned.
int qztRunMacroWithParameters(const char*) { return pendingCall("qztRunMacroWithParameters"), 0; }
int qztRunMacroInThread(const char*, int) { return pendingCall("qztRunMacroInThread"), 0; }
// The working one gives 0 on failure, so a caller that checks the number takes this for a
// savepoint that wasn't made.
int qztCreateSavepoint() { return pendingCall("qztCreateSavepoint"), 0; }
int qztRollbackToSavepoint(int) { return pendingCall("qztRollbackToSavepoint"), 0; }
// The caller's number stays as it is here, while the working one sets it to 0 once it has found
// the savepoint.
int qztDeleteSavepoint(int*) { return pendingCall("qztDeleteSavepoint"), 0; }
int qztMarkSessionLog(const char*) { return pendingCall("qztMarkSessionLog"), 0; }
int qztSaveSessionLog(const char*, const char*) { return pendingCall("qztSaveSessionLog"), 0; }
int qztDumpEnvironmentToLog() { return pendingCall("qztDumpEnvironmentToLog"), 0; }
int qztSetSelectionMode() { return pendingCall("qztSetSelectionMode"), 0; }
int qztTarvoExtendedCommand(const char*, const char* const*, int) { return pendingCall("qztTarvoExtendedCommand"), 0; }
int qztOpenAllDrawings() { return pendingCall("qztOpenAllDrawings"), 0; }
int qztOpenAndSaveAllDrawings() { return pendingCall("qztOpenAndSaveAllDrawings"), 0; }
int qztOpenAndSaveAllDrawingsWithRefreshAssociativity() { return pendingCall("qztOpenAndSaveAllDrawingsWithRefreshAssociativity"), 0; }
int qztOpenAndSaveAllDrawingsNoPresentation() { return pendingCall("qztOpenAndSaveAllDrawingsNoPresentation"), 0; }
// The name is a literal that the compiler doesn't compare with the function, so a renaming has to
// change both.
int qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity() {
    return pendingCall("qztOpenAndSaveAllDrawingsNoPresentationWithRefreshAssociativity"), 0;
}
int qztUpdateAllDrawings() { return pendingCall("qztUpdateAllDrawings"), 0; }
int qztUpdateAllDrawingsCommand() { return pendingCall("qztUpdateAllDrawingsCommand"), 0; }
int qztDeleteAllDrawings() { return pendingCall("qztDeleteAllDrawings"), 0; }
int qztExportAllDrawings(const char*, int) { return pendingCall("qztExportAllDrawings"), 0; }
int qztCreateGADrawings() { return pendingCall("qztCreateGADrawings"), 0; }
int qztRemoveUnnecessaryDrawingFiles() { return pendingCall("qztRemoveUnnecessaryDrawingFiles"), 0; }
int qztCreateReportToFile(const char*, const char*, int) { return pendingCall("qztCreateReportToFile"), 0; }
int qztRegisterCreateAllReports() { return pendingCall("qztRegisterCreateAllReports"), 0; }
int qztOpenModel(const char*) { return pendingCall("qztOpenModel"), 0; }
int qztOpenModelFromCommandLine(const char*) { return pendingCall("qztOpenModelFromCommandLine"), 0; }
int qztExitProgram(int) { return pendingCall("qztExitProgram"), 0; }
int qztSetActiveAnalysis(const char*, int) { return pendingCall("qztSetActiveAnalysis"), 0; }
int qztSetActiveAnalysisModel(const char*) { return pendingCall("qztSetActiveAnalysisModel"), 0; }
int qztClearDatabaseHistory() { return pendingCall("qztClearDatabaseHistory"), 0; }
int qztSetKeepDisabled(int) { return pendingCall("qztSetKeepDisabled"), 0; }
int qztSelectObjectByGuid(const std::string&) { return pendingCall("qztSelectObjectByGuid"), 0; }
int qztFindObjectsByAssemblyPosition(const std::string&) { return pendingCall("qztFindObjectsByAssemblyPosition"), 0; }
int qztFindObjectsByPartPosition(const std::string&) { return pendingCall("qztFindObjectsByPartPosition"), 0; }
// An empty list looks the same to the caller as a search without a hit.
std::vector<int> qztCollectObjectIds(const std::string&) { return pendingCall("qztCollectObjectIds"), std::vector<int>(); }
int qztSelectAllComponentHandles() { return pendingCall("qztSelectAllComponentHandles"), 0; }
std::string qztGetObjectTypeName(int) { return pendingCall("qztGetObjectTypeName"), std::string(); }
int qztTouchObjects(int, bool, bool, bool, bool) { return pendingCall("qztTouchObjects"), 0; }
// There is no value to give back, so the call needs no comma after it.
void qztEditCustomComponents(int) { pendingCall("qztEditCustomComponents"); }
int qztMinimizeModelComponents(int, const char*, int) { return pendingCall("qztMinimizeModelComponents"), 0; }
int qztWriteModelInfo(const char*) { return pendingCall("qztWriteModelInfo"), 0; }
int qztExportModelState(const char*) { return pendingCall("qztExportModelState"), 0; }
