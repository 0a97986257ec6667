/*
 * Connects macros to the dialog kit in both directions and serves the dialog where macros are
 * chosen, recorded and started. RunStep sends a step to the installed own verbs or to the kit's
 * driver, and keeps the problem and the refusal of that step for WhyNot and Refusal, which must be
 * asked before the next step overwrites them. In the other direction, one observer passes on what
 * the user does and another gives macros their turn in the event loop. The dialog callbacks read
 * their fields while a CurrentDialog_c holds the macro dialog current, and leave running and
 * recording to the Macro functions.
 */
#include <unistd.h>

#include <algorithm>
#include <thread>

#include "dotnet/hosting.h"
#include "fenestra/dialogs.h"
#include "fenestra/lists.h"
#include "fenestra/observer.h"
#include "fenestra/questions.h"
#include "fenestra/refusals.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "scriva/folders.h"
#include "scriva/host.h"
#include "scriva/macro.h"

// The bridge to the dialog kit: steps, the user's operations, turns of the event loop, and the macro dialog.

namespace scriva {
namespace {

bool hasAnswered = false;                                 // a macro, questions to come
std::thread::id userThread = std::this_thread::get_id();  // the one that loads the library, until MacroInitialize tells better

using host::Outcome_e;
MacroVerb_t ownVerbs;
std::string ownProblem;  // of the last step
MacroRefusal_s refusal;  // of it
std::function<MacroVerdict_t()> witness;

// Own verbs take plain words. A number borrows its spelling from ToLua with an empty verb, and the
// parentheses around it are cut off again.
std::string textOf(const Value_t& value) {
    if (const auto text = std::get_if<std::string>(&value)) return *text;
    if (const auto on = std::get_if<bool>(&value)) return *on ? "1" : "0";
    const std::string call = ToLua(Step_s{"", {value}});  // (3.5)
    return call.substr(1, call.size() - 2);
}

// The verb is the first word. An empty result means success, and the answer is changed only when
// the verb has told something.
Outcome_e runOwnVerb(const Step_s& step, Value_t& answer) {
    std::vector<std::string> words{step.verb};
    for (const Value_t& argument : step.arguments) words.push_back(textOf(argument));
    std::string told;
    ownProblem = ownVerbs(words, told);
    if (!told.empty()) answer = told;
    return ownProblem.empty() ? Outcome_e::Done : Outcome_e::Failed;
}

bool hasLengths(const Step_s& step) {  // 9'-6", which only the application reads
    if (step.verb != "pick" && step.verb != "drag" && step.verb != "doubleclick") return false;
    // Adding the negated empty() skips the first argument, yet stays at the end when there are
    // none.
    return std::any_of(step.arguments.begin() + !step.arguments.empty(), step.arguments.end(), [](const Value_t& value) {
        const auto text = std::get_if<std::string>(&value);
        return text && text->find_first_of("'\"") != text->npos;
    });
}

Outcome_e runStep(const Step_s& step, Value_t& answer) {
    // Once own verbs are installed they get what the kit doesn't know and positions with lengths.
    // Without them every step goes to the kit, even one with lengths.
    if (ownVerbs && (hasLengths(step) || !fenestra::drive::IsVerb(step.verb))) return runOwnVerb(step, answer);
    // Noted before the step runs and kept over later steps, until ForgetAnswers clears it.
    hasAnswered |= IsAnswer(step.verb);
    const auto isText = [&step](size_t i, const char* text) {
        return step.arguments.size() > i && step.arguments[i] == Value_t(std::string(text));
    };
    if (step.verb == "set" && isText(0, "KeyIn"))  // the dialog of a typed position opens with its first key, which nobody presses here
        fenestra::drive::Run({"callback", {std::string("acmdKeyInCB"), std::string("0")}}, nullptr);
    switch (fenestra::drive::Run({step.verb, step.arguments}, &answer)) {
        case fenestra::drive::Run_e::Done: return Outcome_e::Done;
        case fenestra::drive::Run_e::NotYet: return Outcome_e::NotYet;
        default: return Outcome_e::Failed;
    }
}

struct Listener_c : fenestra::Observer_i {
    void OnOperation(const fenestra::drive::Operation_s& operation) override {
        const fenestra::drive::Operation_s told = WithRowsByText(operation);
        function({told.verb, told.arguments});
    }
    void OnMissed() override { function({}); }
    std::function<void(const Step_s&)> function;
};
struct Turn_c : fenestra::Observer_i {
    // False: the idle calls go on.
    bool OnPump(int) override {
        // The copy keeps the callable alive: SetTurn called from within it would otherwise destroy
        // the function that is being executed.
        const auto turn = function;  // it may replace itself
        turn();
        return false;
    }
    std::function<void()> function;
    std::unique_ptr<fenestra::drive::Hurry> hurry;
};

// They live as long as the kit.
Listener_c& listener() {
    static Listener_c& only = *new Listener_c;
    return only;
}

Turn_c& turns() {
    static Turn_c& only = *new Turn_c;
    return only;
}

}  // namespace

std::string ToLua(const fenestra::drive::Operation_s& operation) { return ToLua(Step_s{operation.verb, operation.arguments}); }

namespace host {

void Initialize() {
    userThread = std::this_thread::get_id();
    // The handler returns 0 for success. An empty parameter counts as success, and for a path
    // success means only that the macro could be read and queued, not that it has ended.
    dotnet::SetHandler("MacroRun", [](const dotnet::Call_s& call) { return call.parameter.empty() || MacroRun(call.parameter) ? 0 : 1; });
}

Outcome_e RunStep(const Step_s& step, Value_t& answer) {
    // Steps that go to the kit never set this, so an old text left here would hide the kit's own
    // reason in WhyNot.
    ownProblem.clear();
    // The witness is called before the step and hands back a verdict function, which is called
    // after it with the place and the text of the step. Without a witness the refusal becomes
    // empty.
    const MacroVerdict_t verdict = witness ? witness() : nullptr;
    const Outcome_e outcome = runStep(step, answer);
    refusal = verdict ? verdict(step.place + ToLua(step)) : MacroRefusal_s();
    return outcome;
}

MacroRefusal_s Refusal() { return refusal; }

std::string WhyNot(const Step_s& step) { return !ownProblem.empty() ? ownProblem : fenestra::drive::WhyNot({step.verb, step.arguments}); }

void ForgetAnswers() {
    // The flag is cleared in the same move, so the kit is told once for each batch of answers.
    if (std::exchange(hasAnswered, false)) fenestra::drive::UnusedAnswers();
}

bool IsUserThread() { return std::this_thread::get_id() == userThread; }
void Post(std::function<void()> call) { fenestra::drive::Post(std::move(call)); }
void ServeEvents() { das_processevents(0); }

void SetTurn(std::function<void()> turn) {
    turns().function = std::move(turn);
    if (turns().function) {
        // One Hurry is held for as long as there is a turn; replacing the turn by another keeps
        // the one that exists.
        if (!turns().hurry) turns().hurry = std::make_unique<fenestra::drive::Hurry>();
        fenestra::Attach(&turns());
    } else {
        turns().hurry = nullptr;
        fenestra::Detach(&turns());
    }
}

void SetListener(std::function<void(const Step_s&)> function) {
    listener().function = std::move(function);
    if (listener().function)
        fenestra::Attach(&listener());
    else
        fenestra::Detach(&listener());
}

}  // namespace host

// ---- The dialog "Macros": one folder at a time

namespace {

constexpr const char* list = "macros";

// These may be nested: an inner one finds the macro dialog current and gives it back, so the outer
// one still works on the right dialog. Test it before relying on the fields, since the dialog may
// not be open.
class CurrentDialog_c {  // works on the macro dialog and gives the place back
public:
    CurrentDialog_c()
        : previous(dad_getcurrentdialog() ? dad_getcurrentdialog() : ""),
          isOpen(dad_setcurrentdialog(macroDialog.c_str()) == FNK_ERROR_OK) {}
    ~CurrentDialog_c() {
        if (isOpen && !previous.empty()) dad_setcurrentdialog(previous.c_str());
    }
    explicit operator bool() const { return isOpen; }

private:
    // The order of these two members matters. They are initialised as declared, so the old name is
    // copied before isOpen's initialiser switches dialogs; the other way round the macro dialog
    // itself would be remembered.
    std::string previous;
    bool isOpen;
};

// The macro dialog must be current. If the field gives no value, the answer is the global folder.
bool showsLocal() {
    int32_t local = 0;
    dad_getfieldvalue("location", &local);
    return local != 0;
}

// This changes the field only. The list keeps its rows until ShowList runs, so callers set the
// folder first and refresh afterwards.
void showFolder(bool local) {
    const CurrentDialog_c dialog;
    const int32_t value = local;
    if (dialog) dad_setfieldvalue("location", &value);
}

std::vector<std::string> macrosIn(bool local) {
    std::vector<std::string> names;
    if (const std::string folder = GetFolder(local); !folder.empty())
        for (const std::string& file : tool_get_files_from_dir(folder, "*.lua")) names.push_back(toolStripExtension(file));
    return names;
}

// Only the first selected row counts. With "row" selected the result is row.lua in the folder
// shown, and it is empty when nothing is selected.
std::string selectedMacro() {  // its path
    std::vector<int> keys;
    std::vector<std::string> names;
    if (dad_listgetselecteditems(list, &keys) != FNK_ERROR_OK || keys.empty()) return {};
    dad_listitemstostrings(list, keys.data(), 1, &names);
    return names.empty() ? std::string() : tool_create_full_filename(GetFolder(showsLocal()), names[0] + ".lua");
}

std::string typedName() {
    char name[256] = "";
    dad_getfieldvalue("name", name);
    return name;
}

void enableButtons() {
    const int32_t isSelected = !selectedMacro().empty(), hasName = tool_is_valid_filename(typedName()), isRecording = MacroIsRecording();
    for (const char* button : {"run", "edit", "delete"}) dad_setfieldattribute(button, 0, &isSelected);
    dad_setfieldattribute("create", 0, &hasName);
    // While recording, the button must work without a valid name too, because the same button
    // stops the recording.
    const int32_t mayRecord = hasName || isRecording;
    dad_setfieldattribute("record", 0, &mayRecord);
    dad_labeltext("record", isRecording ? "albl_Stop" : "albl_Record");
    const int32_t isRunning = MacroIsRunning();
    dad_setfieldattribute("stop", 0, &isRunning);
}

// Remembered from the start of a recording, since the user may switch the folder or type another
// name before stopping it.
struct Recorded_s {  // the last one
    std::string name;
    bool local = true;
} recorded;

bool recordsLocally() {  // the global folder may belong to an administrator
    const std::string global = GetFolder(false);
    // The folder is created before the test for write access: a missing one would fail that test
    // and send the recording to the local folder for no good reason.
    if (!global.empty()) tool_mkdir(global);
    return !GetFolder(true).empty() && (showsLocal() || access(global.c_str(), W_OK) != 0);
}

// True at once when no such file exists; otherwise only the first button, Yes, permits it.
bool mayReplace(const std::string& name, bool local) {
    const std::string path = tool_create_full_filename(GetFolder(local), name + ".lua");
    return !tool_exist_file(path) ||
           dad_displayquestiondialog("albl_Macros", macroDialog.c_str(), "win_question", "albl_Do_you_want_to_replace_fileQ", "albl__Yes",
                                     "albl__No", nullptr, nullptr, nullptr, nullptr) == 1;
}

void selectInList(const std::string& name) {
    const std::vector<std::string> names = macrosIn(showsLocal());
    const auto found = std::ranges::find(names, name);
    // List positions count from 1, so the third name, at index 2, is selected as position 3. This
    // relies on ShowList having filled the list from the same folder in the same order.
    if (found != names.end()) dad_listselectpos(list, static_cast<int>(found - names.begin()) + 1, 1);
}

}  // namespace

void host::ShowList() {
    const CurrentDialog_c dialog;
    if (!dialog) return;
    const std::vector<std::string> names = macrosIn(showsLocal());
    // These point into the strings of names, which must stay unchanged until the list has been
    // set.
    std::vector<const char*> texts;
    std::vector<int> keys;
    for (const std::string& name : names) {
        texts.push_back(name.c_str());
        keys.push_back(static_cast<int>(keys.size()) + 1);
    }
    dad_listsetitems(list, texts.data(), keys.data(), static_cast<int>(keys.size()));
    enableButtons();
}

namespace {
void tell(const char* what, const std::string& details) {
    const std::string text = std::string(das_getstring(what)) + ":\n" + details;
    dad_displayquestiondialog("albl_Macros", "main_frame", "warning", text.c_str(), "albl__OK", nullptr, nullptr, nullptr, nullptr,
                              nullptr);
}
}  // namespace

void host::TellFailure(const std::string& problem) { tell("albl_The_macro_broke_off", problem); }
void host::TellRefusals(const std::string& refusals) { tell("albl_The_macro_went_on_after_steps_that_were_refused", refusals); }

void host::ShowRunning() {
    const CurrentDialog_c dialog;
    if (dialog) enableButtons();
}

}  // namespace scriva

using namespace scriva;

void MacroSetOwnVerbs(MacroVerb_t run) { ownVerbs = std::move(run); }
void MacroSetWitness(std::function<MacroVerdict_t()> begin) { witness = std::move(begin); }

int MacroShowDialog(const char*, const char*, const char*) {
    if (dad_displaydialog(macroDialog.c_str(), macroDialog.c_str(), nullptr) != FNK_ERROR_OK) return 0;
    // The first opening shows the local folder when the global one has no macros. It has to come
    // before ShowList, which reads the location field.
    if (macrosIn(false).empty() && !GetFolder(true).empty()) showFolder(true);
    host::ShowList();
    return 1;
}

int MacroFormatCB(const char*, const char*, const char*) {  // a name was typed
    const CurrentDialog_c dialog;
    if (dialog) enableButtons();
    return 1;
}

int MacroListCB(const char*, const char*, const char*) {
    const CurrentDialog_c dialog;
    if (!dialog) return 0;
    enableButtons();
    return 1;
}

int MacroLocationCB(const char*, const char*, const char*) { return MacroRefreshList(); }

int MacroRunCB(const char* dialog, const char*, const char* parameter) {
    // Also the method of the action "MacroRun", which has no dialog: the path is its parameter, and an empty one runs nothing.
    if (!dialog || dialog != macroDialog) return parameter && *parameter && MacroRun(parameter);
    const CurrentDialog_c current;
    // With nothing selected the path is empty, and MacroRun refuses that, so the callback returns
    // 0.
    return current && MacroRun(selectedMacro());
}

int MacroStopCB(const char*, const char*, const char*) {
    MacroStop();
    return 1;
}

int MacroEditCB(const char*, const char*, const char*) {
    const CurrentDialog_c dialog;
    return dialog && MacroEdit(selectedMacro());
}

int MacroCreateCB(const char*, const char*, const char*) {
    const CurrentDialog_c dialog;
    const std::string name = typedName(), folder = GetFolder(showsLocal());
    if (!dialog || folder.empty() || !tool_is_valid_filename(name)) return 0;
    const std::string path = tool_create_full_filename(folder, name + ".lua");
    tool_mkdir(folder);
    // An existing macro is left as it is and merely opened. A new one starts with a single comment
    // line, for "row" the line "-- row".
    if (!tool_exist_file(path) && !tools::SaveFile(path, "-- " + name + "\n")) return 0;
    MacroRefreshList();
    return MacroEdit(path);
}

int MacroRecordCB(const char*, const char*, const char*) {
    const CurrentDialog_c dialog;
    if (!dialog) return 0;
    if (!MacroIsRecording()) {
        const Recorded_s next{typedName(), recordsLocally()};
        const bool hasBegun = mayReplace(next.name, next.local) && StartRecording(next.local, next.name);
        // Replaced only after a real start, so a declined question leaves the earlier values
        // alone.
        if (hasBegun) recorded = next;
        enableButtons();
        return hasBegun;
    }
    // The order counts: the folder is set first because stopping refreshes the list from it, the
    // new macro can be selected only once it is listed, and the buttons depend on that selection.
    showFolder(recorded.local);
    const bool isWritten = MacroStopRecording();
    selectInList(recorded.name);  // to be run at once
    enableButtons();
    return isWritten;
}

int MacroDeleteCB(const char*, const char*, const char*) {
    const CurrentDialog_c dialog;
    const std::string path = dialog ? selectedMacro() : std::string();
    // Nothing selected, a closed dialog, or an answer other than the first button leaves the file
    // in place.
    if (path.empty() ||
        dad_displayquestiondialog("albl_Delete_confirmation", macroDialog.c_str(), "win_question", tools::GetFileName(path).c_str(),
                                  "albl_Delete", "albl__Cancel", nullptr, nullptr, nullptr, nullptr) != 1)
        return 0;
    const bool isGone = tool_remove_file(path);
    MacroRefreshList();
    return isGone;
}
