/*
 * Answers calls to the macro functions without running any macro: every function passes its own
 * name to pendingCall and then returns a fixed result, whatever its arguments. Nothing is kept
 * between calls, so they may come in any order. The results agree with each other: no macro
 * starts, none is running, and no recording begins or is written.
 */
#include "fundora/pending_call.h"
#include "scriva/macro.h"

bool MacroInitialize(std::string_view, std::string_view, std::string_view, std::string_view, std::string_view) {
    // The comma operator runs pendingCall first and then yields the value behind it, so one return
    // statement does both.
    return pendingCall("MacroInitialize"), false;
}
void MacroSetTimestamps(bool) { pendingCall("MacroSetTimestamps"); }
// False tells the caller that no run has begun, and in keeping with that finished is not called.
bool MacroRun(std::string_view, std::function<int(int)>) { return pendingCall("MacroRun"), false; }
// Among the codes in macro.h, 2 stands for a step that could not be done; 0 would claim that the
// macro had done its work.
int MacroRunAndWait(std::string_view) { return pendingCall("MacroRunAndWait"), 2; }
bool MacroIsRunning() { return pendingCall("MacroIsRunning"), false; }
void MacroStop() { pendingCall("MacroStop"); }
bool MacroStartRecording(std::string_view) { return pendingCall("MacroStartRecording"), false; }
bool MacroStopRecording() { return pendingCall("MacroStopRecording"), false; }
bool MacroIsRecording() { return pendingCall("MacroIsRecording"), false; }
void MacroSetRecordCallback(std::function<void(const std::string&, const std::string&)>) { pendingCall("MacroSetRecordCallback"); }
std::vector<std::string> MacroNames() { return pendingCall("MacroNames"), std::vector<std::string>(); }
bool MacroRefreshList() { return pendingCall("MacroRefreshList"), false; }
bool MacroEdit(std::string_view) { return pendingCall("MacroEdit"), false; }
std::string scriva::ToLua(const fenestra::drive::Operation_s&) { return pendingCall("scriva::ToLua"), ""; }
void scriva::SetOptions(common::Option_i*) { pendingCall("scriva::SetOptions"); }
int MacroShowDialog(const char*, const char*, const char*) { return pendingCall("MacroShowDialog"), 0; }
int MacroFormatCB(const char*, const char*, const char*) { return pendingCall("MacroFormatCB"), 0; }
int MacroRunCB(const char*, const char*, const char*) { return pendingCall("MacroRunCB"), 0; }
int MacroEditCB(const char*, const char*, const char*) { return pendingCall("MacroEditCB"), 0; }
int MacroCreateCB(const char*, const char*, const char*) { return pendingCall("MacroCreateCB"), 0; }
int MacroRecordCB(const char*, const char*, const char*) { return pendingCall("MacroRecordCB"), 0; }
int MacroDeleteCB(const char*, const char*, const char*) { return pendingCall("MacroDeleteCB"), 0; }
int MacroListCB(const char*, const char*, const char*) { return pendingCall("MacroListCB"), 0; }
int MacroLocationCB(const char*, const char*, const char*) { return pendingCall("MacroLocationCB"), 0; }
