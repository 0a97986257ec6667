#pragma once

// Macros: text files of Lua that repeat what a user did, one call for each step, such as push("dia_column", "apply").
// The steps are the verbs of the dialog kit (fenestra::drive::Operation_s); a macro can do exactly what a user can. One runs at a time, a
// step for each idle call; others wait in a queue. A step whose dialog is not open yet or whose command is busy is tried again.
// Besides the verbs, and those of MacroSetOwnVerbs, a macro has log(text), param(n), setting(name), wait(ms), run(name), start(program,
// arguments), exit(code).

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace common {
struct Option_i;
}
namespace fenestra::drive {
struct Operation_s;
}

// The folders that the list shows, and Lua files, separated by ';', that are loaded before each macro. May be called again.
bool MacroInitialize(std::string_view globalFolder, std::string_view localFolder = {}, std::string_view = {},
                     std::string_view references = {}, std::string_view = {});
// Runs a verb that the dialog kit doesn't know: the words of the step; what it tells goes to `answer`. Why it was not done, else empty.
using MacroVerb_t = std::function<std::string(const std::vector<std::string>& words, std::string& answer)>;
void MacroSetOwnVerbs(MacroVerb_t);
// Called before each step. What it answers is called after it, with the step and its line, and tells why the program has refused what the
// user asked for, else "". The macro goes on, but the step answers false and that reason: assert(push(…)) ends it there.
struct MacroRefusal_s {
    std::string why;
    bool isTold = false;  // to the script that has started the macro. A user learns it at the end
};
using MacroVerdict_t = std::function<MacroRefusal_s(const std::string& step)>;
void MacroSetWitness(std::function<MacroVerdict_t()>);
void MacroSetTimestamps(bool on);  // a comment with the time before each recorded step

// Any thread may call the next four. Codes: 0 done, 1 an error in the text, 2 a step could not be done, 3 stopped, else that of exit(code).
bool MacroRun(std::string_view path, std::function<int(int code)> finished = {});  // false when the file can't be read
int MacroRunAndWait(std::string_view path);
bool MacroIsRunning();    // or waits in the queue
int MacroCountSettled();  // that have ended by exit(0): what their steps have complained of was dealt with
bool MacroIsInStep();     // of which the caller is a part: the macro can't go on before it returns
void MacroStop();         // the running one and those that wait

// For whoever starts macros beside a user, who then hears nothing of them.
struct MacroCompany_i {
    virtual ~MacroCompany_i() = default;
    virtual std::shared_ptr<void> BeginStep() = 0;  // lives as long as the step
    // Empty: it has not broken off. Steps may have been refused all the same, unless it ends with exit(0).
    virtual void OnEnd(const std::string& problem, bool hasRefusedSteps) = 0;
};
using MacroCompany_t = std::shared_ptr<MacroCompany_i>;
MacroCompany_t MacroSetCompany(MacroCompany_t);  // of the macros that are started from now on; the one before

bool MacroStartRecording(std::string_view name);  // into <local or global folder>/<name>.lua
bool MacroStopRecording();                        // true when it was written
bool MacroIsRecording();

// Hears every step, recorded or not. Each listener has a name of its own; without a function it hears no more.
void MacroSetRecordCallback(std::string_view listener, std::function<void(const std::string& line, const std::string& time)>);

bool MacroRefreshList();                // also that of the open dialog
bool MacroEdit(std::string_view name);  // opens the file with the desktop's program

namespace scriva {
std::string ToLua(const fenestra::drive::Operation_s&);  // one step as a call
void SetOptions(common::Option_i*);                      // where setting(name) looks
}  // namespace scriva

// Named callbacks of the dialog "Macros", for the system's binding table.
int MacroShowDialog(const char* dialog, const char* field, const char* parameter);
int MacroFormatCB(const char* dialog, const char* field, const char* parameter);
int MacroRunCB(const char* dialog, const char* field, const char* parameter);
int MacroStopCB(const char* dialog, const char* field, const char* parameter);
int MacroEditCB(const char* dialog, const char* field, const char* parameter);
int MacroCreateCB(const char* dialog, const char* field, const char* parameter);
int MacroRecordCB(const char* dialog, const char* field, const char* parameter);
int MacroDeleteCB(const char* dialog, const char* field, const char* parameter);
int MacroListCB(const char* dialog, const char* field, const char* parameter);
int MacroLocationCB(const char* dialog, const char* field, const char* parameter);
