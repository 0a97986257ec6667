/*
 * Starts the system in a home folder of its own and drives it by script lines. Do joins words to a
 * line; DoLine writes it down, runs it, and then looks for assertions, uncommitted changes and
 * flaws in the model. While the line runs, the kit and the store call back: questions are answered
 * and noted ahead of the line, and commits collect the changed objects that DoLine examines
 * afterwards. What the program says gathers in one string, which Told hands out until the next
 * line clears it.
 */
#include "session.h"

#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "base/process/appl_resources.h"
#include "base/tools/tool_strlist.h"
#include "content.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/inside/tree.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "os/crash.h"
#include "scriva/macro.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_language.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_script.h"
#include "shell/startup/appl_startup.h"

namespace {

std::string reason;  // why the last step could not be done, in the program's words

// Clears everything first, so that a run does not depend on the shell that started it. Relative
// paths are resolved against home from here on.
void setEnvironment(const std::string& home, const std::string& installation) {
    clearenv();
    for (const char* name : {"HOME", "TMP", "TMPDIR", "XDG_RUNTIME_DIR"}) setenv(name, home.c_str(), 1);
    setenv("USERNAME", "soak", 1);
    setenv("QZ_DIR", installation.c_str(), 1);
    std::filesystem::current_path(home);
}

void logIn(const std::string& installation) {
    applSetApplicationFileName(installation + "/bin/VorskGirdex");
    applSetApplicationLanguage("ENGLISH");
    application_init(0, nullptr);
    tool_strlist_t paths;
    vgGetAvailableEnvironments(nullptr, &paths, nullptr);
    if (paths.count == 0) throw Failure_s("no environment below " + installation);
    vgDoLogin(paths.items[0], "", nullptr);
    vgFreeStringTable(&paths);
}

// The system takes the error stream and the signals for its own log; here they belong to whoever watches, and to the sanitizers.
void start(const std::string& home) {
    // Two steps up from the binary, then down: a program at /w/bin/soak gives /w/run.
    const std::string installation = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "run";
    setEnvironment(home, installation);
    const int errors = dup(STDERR_FILENO);
    std::map<int, struct sigaction> handlers;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, nullptr, &handlers[signal]);
    logIn(installation);
    dup2(errors, STDERR_FILENO);
    close(errors);
#ifdef __SANITIZE_ADDRESS__
    for (const auto& [signal, handler] : handlers) sigaction(signal, &handler, nullptr);
#else
    os::InstallCrashHandler({}, home + "/crash.log");
#endif
    struct sigaction hangs = {};
    hangs.sa_flags = SA_RESETHAND | SA_NODEFER;  // the second alarm ends the process, where the trace hangs, too
    hangs.sa_handler = [](int) {
        constexpr std::string_view text = "soak: the last step hangs\n";
        std::ignore = write(STDERR_FILENO, text.data(), text.size());
        alarm(20);
        abort();
    };
    sigaction(SIGALRM, &hangs, nullptr);
}

bool isOfScreen(int type) { return type == DB_VIEW || type == DB_WINDOW; }

// Empty if the step holds nothing but views and windows. Otherwise all its objects are listed,
// views included, each as name(type) id.
std::string uncommitted() {  // what the open step holds: it would be taken back together with the next command
    const model::store::Journal_c& journal = model::store::Db().Journal();
    if (!journal.HasOpenChanges()) return "";
    const model::store::StepInfo_s step = journal.Info(0);
    std::string text;
    if (!std::ranges::all_of(step.types, isOfScreen))
        for (size_t i = 0; i < step.types.size(); ++i)
            text += (i ? ", " : "") + std::string(TypeName(step.types[i])) + '(' + std::to_string(step.types[i]) + ") " +
                    std::to_string(step.ids[i]);
    return text;
}

// An empty word must be quoted or it would vanish from the line and shift those behind it: the
// words answer, nothing and 2 become answer "" 2.
std::string lineOf(const Session_c::Words_t& words) {
    std::string line;
    for (const std::string& word : words) {
        const char* quote = word.empty() || word.find_first_of(" \t") != std::string::npos ? "\"" : "";
        (line += line.empty() ? "" : " ") += quote;
        for (const char c : word) line += c == '"' ? "\\\"" : std::string(1, c);
        line += quote;
    }
    return line;
}

// A macro goes on by itself while the user works. Here it gets a few steps: what it does later would seem to come of other lines.
void letMacroEnd() {
    constexpr int mostTurns = 50;
    // Fifty rounds of events are left to the macro, then it is stopped. Events are still handled
    // until it reports its end, under the alarm that DoLine has set.
    for (int turn = 0; MacroIsRunning(); ++turn) {
        if (turn == mostTurns) MacroStop();
        das_processevents(0);
    }
}

}  // namespace

// Listens only after start, so questions and commits of the login do not reach the session, which
// has no line yet to put an answer before.
Session_c::Session_c(const std::string& folder, Dice_c& dice)
    : folder(folder), dice(dice), script(std::fopen((folder + "/steps.txt").c_str(), "w")) {
    if (!script) throw Failure_s("cannot write in " + folder);
    start(folder);
    fenestra::Attach(this);
    model::store::Db().AddListener(this);
}

Session_c::~Session_c() {
    model::store::Db().RemoveListener(this);
    fenestra::Detach(this);
    std::fclose(script);
}

// Flushed at once, so that a crash cannot lose the line and a forked copy inherits no buffered
// text that it would write a second time.
void Session_c::Write(const std::string& text) {
    std::fputs((text + '\n').c_str(), script);
    std::fflush(script);
}

void Session_c::Note(const std::string& comment) { Write("# " + comment); }

const std::string& Session_c::Told() const { return reason; }

bool Session_c::Do(const Words_t& words) { return DoLine(lineOf(words)); }

// The alarm is not switched off at the end: the next line sets it anew, and a caller that works
// for long in between has to cancel it.
bool Session_c::DoLine(const std::string& line) {
    Write(running = line);
    ++tally.steps;
    changed.clear();
    alarm(longestStep);
    reason.clear();
    const bool isDone = vgRunScriptLine(running.c_str(), [](const char* text) { reason += std::string(": ") + text; });
    letMacroEnd();
    tally.commands += !changed.empty();
    if (isPlaying && !isDone) Note("  could not be done" + reason);
    if (isDone && line.starts_with("action ")) tally.actions.insert(line.substr(7));
    if (mainGetAssertCount() > 0) throw Failure_s("a counted assertion (see the session log) in: " + running);
    if (const std::string open = uncommitted(); !open.empty()) throw Failure_s("changes of " + open + " were not committed by: " + running);
    if (const std::string flaw = changed.empty() ? "" : flawOfModel(changed); !flaw.empty()) throw Failure_s(flaw + ", after: " + running);
    return isDone;
}

void Session_c::Must(const Words_t& words) {
    if (!Do(words)) throw Failure_s("could not be done: " + running + reason);
}

// The entries arrive through OnObject while Do runs. The list is emptied first because any opening
// adds to it, also one outside this method.
Session_c::Words_t Session_c::OpenPopup(const std::string& view) {
    popupEntries.clear();
    Do({"openpopup", view});
    return popupEntries;
}

void Session_c::OnObject(fenestra::Change_e, int object, const char* attribute) {
    if (!attribute || std::string_view(attribute) != "OPENED") return;
    for (const fenestra::Object_s* entry : fenestra::FindObject(object)->children)
        if (!entry->Is("separator")) popupEntries.push_back(entry->Name());
}

// A script tells the answer before the line that raises the question.
void Session_c::AnswerInScript(const Words_t& words) {
    ++tally.questions;
    // Steps back over the running line and its newline, ten bytes for a line of nine, then writes
    // the answer and the line again. The running line must therefore be the last thing in the
    // file. A second question finds it last again, so the answers stand in the order of the
    // questions.
    std::fseek(script, -static_cast<long>(running.size() + 1), SEEK_CUR);
    Write(lineOf(words) + '\n' + running);
}

std::optional<int> Session_c::OnQuestion(const fenestra::Question_s& question) {
    if (isPlaying) return {};
    const int button = fixedAnswer ? fixedAnswer : dice.Between(0, static_cast<int>(question.buttons.size()));
    AnswerInScript({"answer", "", std::to_string(button)});
    reason += ": asks \"" + question.title + ": " + question.message + '"';
    return button;
}

std::optional<std::string> Session_c::OnFile(const fenestra::FileRequest_s&) {
    if (isPlaying) return {};
    const std::string path = dice.OneOf({"", "chosen", "chosen.txt", "missing/file", "attributes"});
    AnswerInScript({"file", "", path});
    reason += ": asks for a file";
    return path;
}

void Session_c::OnCommit(std::span<const model::store::Change_s> changes, model::store::Reason_e reason) {
    using enum model::store::Reason_e;
    undone += reason == Undo ? 1 : reason == Redo ? -1 : 0;
    // Undo and redo end here. A line that does nothing else leaves the set of changed objects
    // empty, so it does not count as a command and the model is not checked.
    if (reason != Commit) return;
    for (const model::store::Change_s& change : changes) {
        if (!isOfScreen(change.type)) changed.insert(change.id);
        if (change.kind == change.Inserted) ++tally.made[change.type];
    }
}
