/*
 * Queues macros, runs them piece by piece from the event loop, and records the user's operations
 * as macro text. MacroRun appends a job to the waiting queue; turn, installed through SetTurn,
 * moves the first one to the running stack and continues whatever lies on top. A macro called by a
 * step goes straight onto that stack, so its caller rests until it has ended. The shared state has
 * no lock and belongs to the user-interface thread: running, waiting for and stopping macros from
 * other threads goes through Post, and only the count of unfinished jobs is atomic.
 */
#include "scriva/macro.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <deque>
#include <future>
#include <map>

#include "fundora/common.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/text_order.h"
#include "scriva/folders.h"
#include "scriva/run.h"

namespace scriva {
namespace {

struct Job_s {
    Source_s source;
    std::function<int(int)> finished;
    std::unique_ptr<Run_c> run;  // once it has begun
    MacroCompany_t company = {};
    bool isInStep = false;
};

struct Recording_s {
    std::string name, path, text;
    size_t lastStep = 0;             // where it begins in the text
    std::vector<Value_t> slid = {};  // the dialog and slider that it has moved

    // The kit tells how a question was answered after the step that has raised it. A macro needs the answer before.
    void Add(const Step_s& step, const std::string& lines) {
        const bool isAnswer = IsAnswer(step.verb);
        const bool isSlider = step.verb == "set" && step.arguments.size() == 3 && std::holds_alternative<int64_t>(step.arguments[2]);
        const std::vector<Value_t> slider(step.arguments.begin(), step.arguments.begin() + (isSlider ? 2 : 0));
        // set("d", "s", 3) followed by set("d", "s", 7) leaves only the second line. Any other
        // step that is not an answer empties slid, so a later move of the same slider is kept as a
        // new one.
        if (isSlider && slider == slid) text.resize(lastStep);  // only the end of its way counts
        if (!isAnswer) slid = slider;
        if (!isAnswer) lastStep = text.size();
        // Say the text has 40 characters and a step adds 10: lastStep is 40. An answer of 12 is
        // then inserted at 40 and lastStep becomes 52, so the next answer lands behind the first
        // and still before the step.
        text.insert(lastStep, lines);
        if (isAnswer) lastStep += lines.size();
    }
};

struct State_s {
    std::string folders[2];  // global, local
    std::string references;
    common::Option_i* options = nullptr;

    std::deque<Job_s> waiting;
    std::vector<std::unique_ptr<Job_s>> running;  // each called by a step of the one before
    MacroCompany_t company;
    bool withTimestamps = false;
    int settled = 0;
    std::optional<Recording_s> recording;
    std::map<std::string, std::function<void(const std::string&, const std::string&)>, std::less<>> listeners;
};

State_s& state() {
    static State_s& all = *new State_s;
    return all;
}

// Counts from acceptance to the end, so it includes jobs posted from other threads that have not
// reached the queue yet.
std::atomic<int> unfinished = 0;

std::string nameOf(const std::string& path) { return toolStripExtension(tools::GetFileName(path)); }

// The references are read anew for each macro and placed before it, with the macro itself as the
// last source. Empty entries between semicolons are skipped, and an unreadable one costs a
// warning, not the run.
void begin(Job_s job) {
    std::vector<Source_s> sources;
    std::istringstream references(state().references);
    for (std::string path; std::getline(references, path, ';');) {
        if (path.empty()) continue;
        if (auto text = tools::LoadFile(path))
            sources.push_back({nameOf(path), std::move(*text)});
        else
            logText(2, "Warning: the macro reference " + path + " can't be read\n");
    }
    sources.push_back(std::move(job.source));
    job.run = std::make_unique<Run_c>(std::move(sources));
    state().running.push_back(std::make_unique<Job_s>(std::move(job)));
}

// The count drops before the callback, which may ask MacroIsRunning or start another macro.
void finish(const std::function<int(int)>& finished, int code) {
    if (!--unfinished) host::ShowRunning();
    if (finished) finished(code);
}

bool continueWith(const MacroCompany_t& company, Run_c& run) {
    // Held until Continue has returned; its release marks the end of the step for the company.
    const std::shared_ptr<void> step = company ? company->BeginStep() : nullptr;
    return run.Continue();
}

void turn() {
    if (state().running.empty()) {
        if (state().waiting.empty()) return host::SetTurn({});
        begin(std::move(state().waiting.front()));
        state().waiting.pop_front();
    }
    // The plain pointer survives a step that starts further macros: the vector may move its
    // unique_ptrs, but the jobs stay where they are.
    Job_s* job = state().running.back().get();
    if (job->isInStep) return;  // the event loop of a dialog that this step has opened
    // The outermost macro decides the company for all those it calls. The copy is still needed
    // after that job has left the stack.
    const MacroCompany_t company = state().running.front()->company;
    job->isInStep = true;
    const bool hasEnded = continueWith(company, *job->run);
    job->isInStep = false;
    if (!hasEnded) return;
    // Searched by address, because a macro started during the last step may now lie above this
    // one.
    const auto found = std::ranges::find(state().running, job, &std::unique_ptr<Job_s>::get);
    const std::unique_ptr<Job_s> ended = std::move(*found);
    state().running.erase(found);
    if (!state().running.empty()) {  // the macro that has called this one gets its code
        state().running.back()->run->NoteRefusalsOf(*ended->run);
    } else {
        host::ForgetAnswers();
        state().settled += ended->run->IsSettled();
        // A stopped macro reports no problem. A company hears of the end in any case; without one
        // the user sees either the problem or, failing that, the refusals.
        const std::string problem = ended->run->IsStopped() ? "" : ended->run->Problem();
        if (company)
            company->OnEnd(problem, ended->run->HasRefusedSteps());
        else if (!problem.empty())
            host::TellFailure(problem);
        else if (const std::string refusals = ended->run->UntoldRefusals(); !refusals.empty())
            host::TellRefusals(refusals);
    }
    // Last, because the callback may start or await other macros and must find this one gone from
    // the stack.
    finish(ended->finished, ended->run->Code());
}

void enqueue(Job_s job, bool atOnce) {  // user-interface thread
    // Taken when the job is queued, so a later MacroSetCompany does not affect jobs that already
    // wait.
    job.company = state().company;
    if (atOnce)
        begin(std::move(job));
    else
        state().waiting.push_back(std::move(job));
    host::SetTurn(turn);
    if (!atOnce) host::ShowRunning();
}

// The text is loaded now, so changes to the file after this don't reach a macro that is still
// waiting. An empty path gives nothing.
std::optional<Source_s> readMacro(const std::string& path) {
    auto text = path.empty() ? std::nullopt : tools::LoadFile(path);
    if (!text) return {};
    return Source_s{nameOf(path), std::move(*text)};
}

void listen(const Step_s& step) {
    if (step.verb.empty()) {
        // The click has met nothing, so its line is cut off again, while answers placed before it
        // stay.
        if (state().recording && state().running.empty()) state().recording->text.resize(state().recording->lastStep);
        return;
    }
    if (!step.arguments.empty() && step.arguments[0] == Value_t(macroDialog)) return;  // the buttons of the recorder itself
    const std::string line = ToLua(step), time = tools::get_current_time_string(false);
    // Steps made while a macro runs are not recorded, yet the listeners below still hear them.
    if (state().recording && state().running.empty()) {
        state().recording->Add(step, (state().withTimestamps ? "-- " + time + '\n' : "") + line + '\n');
    }
    for (const auto& [name, hear] : std::map(state().listeners)) hear(line, time);  // one may end itself or another
}

void updateListener() {
    const bool isWanted = state().recording || !state().listeners.empty();
    host::SetListener(isWanted ? listen : std::function<void(const Step_s&)>());
}

}  // namespace

std::string ToLua(const Step_s& step) {
    std::string line = step.verb + '(';
    for (const Value_t& value : step.arguments) {
        if (&value != step.arguments.data()) line += ", ";
        char number[32];
        if (const bool* on = std::get_if<bool>(&value)) {
            line += *on ? "true" : "false";
        } else if (const int64_t* whole = std::get_if<int64_t>(&value)) {
            line += std::to_string(*whole);
        } else if (const double* real = std::get_if<double>(&value)) {
            // This is the shortest text that reads back as the same number, which fits well within
            // 32 characters. A whole value loses its point: 3.0 becomes 3.
            line.append(number, std::to_chars(number, number + sizeof number, *real).ptr);
        } else {
            line += '"';
            for (const char c : std::get<std::string>(value)) {
                if (c == '"' || c == '\\') {
                    line += '\\';
                    line += c;
                } else if (c == '\n') {
                    line += "\\n";
                } else if (static_cast<unsigned char>(c) < ' ') {
                    // Two hexadecimal digits, so a tab becomes \x09. The cast in the condition
                    // keeps bytes above 127 out of this branch where char is signed, and they pass
                    // through unchanged.
                    line += "\\x" + std::string{"0123456789abcdef"[c / 16], "0123456789abcdef"[c % 16]};
                } else {
                    line += c;
                }
            }
            line += '"';
        }
    }
    return line + ')';
}

// The result points to -1 until the macro has ended. Its code is raised to at least 0, so the
// caller can always tell the two apart. Null means that no such macro could be read.
std::shared_ptr<int> RunInside(const std::string& name) {
    std::optional<Source_s> source = readMacro(FindMacro(name));
    if (!source) return nullptr;
    auto code = std::make_shared<int>(-1);
    unfinished++;
    enqueue({std::move(*source), [code](int result) { return *code = std::max(result, 0); }, nullptr}, true);
    return code;
}

std::string GetSetting(const std::string& name) { return state().options ? state().options->GetString(name) : std::string(); }

void SetOptions(common::Option_i* options) { state().options = options; }

std::string GetFolder(bool local) { return state().folders[local]; }

// For "row" this tries row.lua and then row in the local folder, then both in the global one.
std::string FindMacro(const std::string& name) {
    if (name.empty()) return {};
    for (const bool local : {true, false})
        for (const char* ending : {".lua", ""})
            if (const std::string path = tool_create_full_filename(GetFolder(local), name + ending); tool_exist_file(path)) return path;
    // A plain name means a macro of these folders: the current one may be a model that somebody else sent.
    return name.find_first_of("/\\") != std::string::npos && tool_exist_file(name) ? name : std::string();
}

}  // namespace scriva

using namespace scriva;

bool MacroInitialize(std::string_view globalFolder, std::string_view localFolder, std::string_view, std::string_view references,
                     std::string_view) {
    state().folders[0] = globalFolder;
    state().folders[1] = localFolder;
    state().references = references;
    // Must happen on the user-interface thread, because the calling thread is remembered as that
    // one.
    host::Initialize();
    return MacroRefreshList();
}

void MacroSetTimestamps(bool on) { state().withTimestamps = on; }

// False means the macro could not be read, and then finished is never called. True means it was
// accepted; it starts in a later turn.
bool MacroRun(std::string_view path, std::function<int(int code)> finished) {
    std::optional<Source_s> source = readMacro(std::string(path));
    if (!source) return false;
    unfinished++;
    // Shared because a std::function must be copyable, and a job that owns its run can only be
    // moved.
    auto job = std::make_shared<Job_s>(Job_s{std::move(*source), std::move(finished), nullptr});
    if (host::IsUserThread())
        enqueue(std::move(*job), false);
    else
        host::Post([job] { enqueue(std::move(*job), false); });
    return true;
}

int MacroRunAndWait(std::string_view path) {
    if (!host::IsUserThread()) {
        // The calling thread blocks on this promise until the user-interface thread has ended the
        // job, so that thread must keep serving events meanwhile.
        auto code = std::make_shared<std::promise<int>>();
        if (!MacroRun(path, [code](int result) {
                code->set_value(result);
                return 0;
            }))
            return 1;
        return code->get_future().get();
    }
    std::optional<Source_s> source = readMacro(std::string(path));
    if (!source) return 1;
    // An empty optional means not ended yet, which a plain number could not tell from code 0.
    const auto code = std::make_shared<std::optional<int>>();
    unfinished++;
    // A macro started from a step must go on top of its caller. In the queue it would wait for the
    // caller to end, while the caller waits for it here.
    const bool isCalledByStep = MacroIsInStep();
    enqueue({std::move(*source), [code](int result) { return code->emplace(result); }, nullptr}, isCalledByStep);
    while (!*code) host::ServeEvents();
    return **code;
}

bool MacroIsRunning() { return unfinished > 0; }
int MacroCountSettled() { return state().settled; }
bool MacroIsInStep() { return !state().running.empty() && state().running.back()->isInStep; }

void MacroStop() {
    if (!host::IsUserThread()) return host::Post(MacroStop);
    // Running macros are only told to stop and leave the stack in a later turn. Waiting ones
    // finish at once with code 3, and the queue is emptied first so that their callbacks may queue
    // new macros.
    for (const auto& job : state().running) job->run->Stop();
    for (const Job_s& job : std::exchange(state().waiting, {})) finish(job.finished, 3);
}

// Returns the former company, so that a caller can put it back afterwards.
MacroCompany_t MacroSetCompany(MacroCompany_t company) { return std::exchange(state().company, std::move(company)); }

// ---- Recording

bool MacroStartRecording(std::string_view name) { return StartRecording(!GetFolder(true).empty(), name); }

bool scriva::StartRecording(bool local, std::string_view name) {
    const std::string folder = GetFolder(local);
    if (state().recording || folder.empty() || !tool_is_valid_filename(name)) return false;
    // Path and name are settled here, but the file is written only when the recording stops.
    state().recording = Recording_s{std::string(name), tool_create_full_filename(folder, std::string(name) + ".lua"), {}};
    updateListener();
    return true;
}

bool MacroStopRecording() {
    if (!state().recording) return false;
    // The state is cleared before anything else, so that updateListener can detach and the
    // refreshed dialog offers to record again.
    const Recording_s recording = std::move(*std::exchange(state().recording, std::nullopt));
    updateListener();
    tool_mkdir(tool_get_dir_from_filename(recording.path));
    const std::string title = "-- " + recording.name + ", recorded " + tools::get_current_date_time_string() + "\n\n";
    const bool isWritten = tools::SaveFile(recording.path, title + recording.text);
    if (!isWritten) logText(2, "Error: the macro " + recording.path + " can't be written\n");
    MacroRefreshList();
    return isWritten;
}

bool MacroIsRecording() { return state().recording.has_value(); }

// A second function under the same name replaces the first, and an empty one removes it. The kit
// is listened to only while a recording or at least one listener remains.
void MacroSetRecordCallback(std::string_view listener, std::function<void(const std::string& line, const std::string& time)> function) {
    if (function)
        state().listeners[std::string(listener)] = std::move(function);
    else if (const auto found = state().listeners.find(listener); found != state().listeners.end())
        state().listeners.erase(found);
    updateListener();
}

// ---- The files

bool MacroRefreshList() {
    host::ShowList();
    return true;
}

bool MacroEdit(std::string_view name) {
    const std::string path = FindMacro(std::string(name));
    return !path.empty() && tools::OpenDocument(path);
}
