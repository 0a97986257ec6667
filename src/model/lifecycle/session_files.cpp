/*
 * Passes each step in keeping a session's files on to the .NET plugin SessionFileRestore and hands
 * its number back unchanged; no state is held here.
 */
#include "model/lifecycle/session_files.h"

#include "base/plugins/dotnet_calls.h"

namespace {

// The method is named with its class in front; steps that concern no single path send a null
// parameter.
int tell(const char* method, const char* parameter) { return RunDotNetMethodWithParameter("SessionFileRestore", method, parameter); }

}  // namespace

int cmdSessionFileRestore(const char* modelFolder) { return tell("SessionFileRestore.Initialize", modelFolder); }
int cmdSessionFileRestoreAddItem(const char* path) { return tell("SessionFileRestore.AddItem", path); }
int cmdSessionFileRestoreRenewItem(const char* path) { return tell("SessionFileRestore.RenewItem", path); }
int cmdSessionFileRestoreRollback(const char* modelFolder) { return tell("SessionFileRestore.Rollback", modelFolder); }
int cmdSessionFileRestoreClearAll() { return tell("SessionFileRestore.ClearAll", nullptr); }
int cmdSessionFileRestoreDisconnect() { return tell("SessionFileRestore.Disconnect", nullptr); }
