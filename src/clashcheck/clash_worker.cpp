/*
 * Takes one clash check from its written input to a finished or cancelled run, with the engine
 * either as a separate program or as a library called on a thread. IClashCheckProgress::Start
 * launches the engine and sets a timer; each tick reads new findings from the output file and
 * hands them to OnMessage, then reports to OnProgress. The engine writes to the control file to
 * show that it is there, and deleting that file asks it to stop. SetEngineFolder has to succeed
 * before Start, and Finish deletes the run, so nothing may use it afterwards.
 */
#include "clashcheck/clash_worker.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <optional>
#include <thread>

#include "clashcheck/engine_settings.h"
#include "dialogs/questions/questions.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/environment.h"
#include "os/library.h"
#include "os/process.h"

namespace ClashCheck {

namespace {

constexpr int tickMs = 100, patienceMs = 10'000;  // for an engine that starts or stops
constexpr const char *library = "clashcheck.dll", *loader = "clashcheckldr";

// Tests before it sleeps, so a condition that holds already costs nothing. It sleeps up to 1000
// times 10 ms and tests once more before it gives up; the calling thread is blocked meanwhile.
bool waitUntil(const std::function<bool()>& isReached) {
    for (int waited = 0; !isReached(); waited += 10) {
        if (waited >= patienceMs) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return true;
}

}  // namespace

class Worker {
public:
    virtual ~Worker() { StopTicks(); }

    bool LocateEngine(const std::string& folder) {
        const std::string program = os::ExecutablePath();
        const std::string path = tool_create_full_filename(program.substr(0, program.rfind('/')), folder + "/" + library);
        engine = os::FindModule(path).empty() ? "" : path;
        return !engine.empty();
    }

    bool Start(std::unique_ptr<ClashCheckInputWriter> writer, void (*tick)(void*), void* run) {
        input = std::move(writer);
        if (engine.empty() || !input || !input->Finish() || output.Path().empty() || control.Path().empty() || !Run()) return false;
        // The engine says that it is there; after that its files are its own.
        waitUntil([this] { return tool_get_file_size(control.Path()) > 0 || HasEnded(); });
        // The outcome of the wait isn't looked at: ticks begin even after ten seconds of silence,
        // and an engine that has already ended is dealt with by the first tick.
        timer = das_settimer(tickMs, tick, run);
        return true;
    }
    void StopTicks() {
        // The id is cleared as it is taken, so a second call, as from the destructor after Stop,
        // does nothing.
        if (const int id = std::exchange(timer, 0)) das_killtimer(id);
    }
    void Stop() {
        StopTicks();
        control.Remove();  // the engine looks for it
        if (!waitUntil([this] { return HasEnded(); })) End();
    }

    virtual bool HasEnded() = 0;
    virtual std::optional<int> Result() = 0;  // of an engine that has ended; 0 done

    ClashCheckResultReader& Reader() { return reader; }

protected:
    virtual bool Run() = 0;
    virtual void End() = 0;  // by force

    std::string engine;
    std::unique_ptr<ClashCheckInputWriter> input;
    TemporaryFile_c output{"CCC"}, control{"CCCC"};

private:
    // Built from output.Path(), so output has to be declared before it.
    ClashCheckResultReader reader{output.Path()};
    int timer = 0;
};

namespace {

class WorkerProcess : public Worker {
public:
    // Runs before the base class gives up its files, so the process is stopped while they still
    // exist.
    ~WorkerProcess() override {
        if (process && process->IsRunning()) process->Stop();
    }
    bool HasEnded() override { return !process || !process->IsRunning(); }
    std::optional<int> Result() override { return process ? process->Wait(0) : std::nullopt; }

private:
    bool Run() override {
        const std::string program = engine.substr(0, engine.rfind('/') + 1) + loader;
        os::StartOptions_s options;
        options.environment = {{"CLASHCHECK_IN", input->DataFile()},
                               {"CLASHCHECK_RULES", input->RulesFile()},
                               {"CLASHCHECK_OUT", output.Path()},
                               {"CLASHCHECK_CONTROL", control.Path()}};
        process = os::Start(program, {"clash"}, options);
        if (!process) logPrintf(1, "ClashCheck: cannot find %s\n", program.c_str());
        return process.has_value();
    }
    void End() override { process->Stop(0); }

    std::optional<os::Process_c> process;
};

class WorkerThread : public Worker {
public:
    bool HasEnded() override { return !state || state->hasEnded; }
    std::optional<int> Result() override { return state ? std::optional<int>(state->result) : std::nullopt; }

private:
    struct State_s {  // lives as long as the thread does
        std::atomic<bool> hasEnded = false;
        std::atomic<int> result = 0;
    };

    bool Run() override {
        clashEngineFiles_s files{input->DataFile(), input->RulesFile()};
        // Comes before the library is loaded, because it sets the engine's environment and may
        // replace both names in files with those of a logged input.
        const auto folders = clashReadEngineSettings(engine.substr(0, engine.rfind(".dll")) + ".config", files);
        if (!folders) return false;
        // Each folder ends with ':', so the old value can follow directly: "/a:/b:" and "/usr/bin"
        // give "/a:/b:/usr/bin".
        if (!folders->empty()) os::SetEnv("PATH", *folders + os::GetEnv("PATH"));
        std::string error;
        void* module = os::LoadModule(engine, &error);
        if (!module) {
            diaShowWarningMessage(nullptr, "Error", (engine + " could not be loaded: " + error).c_str(), "error");
            return false;
        }
        using DoClashCheck_t = int (*)(const char*, const char*, const char*, const char*);
        const auto doClashCheck = reinterpret_cast<DoClashCheck_t>(os::FindFunction(module, "doClashCheck"));
        if (!doClashCheck) {
            os::FreeModule(module);
            logPrintf(1, "ClashCheck: cannot find a proper clashcheck.dll\n");
            return false;
        }
        state = std::make_shared<State_s>();
        // The thread holds copies of the names and its own share of the state, since this Worker
        // may be gone before it ends.
        std::thread([=, shared = state, out = output.Path(), stop = control.Path()] {
            shared->result = doClashCheck(files.input.c_str(), files.rules.c_str(), out.c_str(), stop.c_str());
            os::FreeModule(module);
            // Set last: whoever sees it finds the result in place and the library released.
            shared->hasEnded = true;
        }).detach();
        return true;
    }
    void End() override {}  // a thread can't be ended: it finds its files gone

    std::shared_ptr<State_s> state;
};

}  // namespace

}  // namespace ClashCheck

IClashCheckProgress::IClashCheckProgress(bool isInProcess) {
    if (isInProcess)
        worker = std::make_unique<ClashCheck::WorkerThread>();
    else
        worker = std::make_unique<ClashCheck::WorkerProcess>();
}
// Defined here, where Worker is a complete type, as unique_ptr needs that to delete it.
IClashCheckProgress::~IClashCheckProgress() = default;

bool IClashCheckProgress::SetEngineFolder(const std::string& folder) { return worker->LocateEngine(folder); }

bool IClashCheckProgress::Start(std::unique_ptr<ClashCheckInputWriter> writer) {
    return worker->Start(
        std::move(writer), [](void* run) { static_cast<IClashCheckProgress*>(run)->Tick(); }, this);
}

void IClashCheckProgress::Cancel() {
    // Called from OnMessage or OnProgress, this only leaves a mark, because Finish would delete
    // the run under the Tick that is still using it. Tick calls again when it is through.
    if (isTicking) {
        isCancelled = true;
        return;
    }
    worker->Stop();
    Finish(true);
}

bool IClashCheckProgress::HasFailed() const { return worker->Result().value_or(1) != 0; }

void IClashCheckProgress::Tick() {
    const bool hasEnded = worker->HasEnded();  // asked first: what it wrote before is then complete
    ClashCheckResultReader& reader = worker->Reader();
    isTicking = true;
    for (ClashCheckMessage message; !isCancelled && reader.Next(message);) OnMessage(message);
    OnProgress(static_cast<int>(reader.Done()), static_cast<int>(reader.Total()));
    isTicking = false;
    if (isCancelled) return Cancel();
    if (!hasEnded) return;
    worker->StopTicks();
    Finish(false);
}

void IClashCheckProgress::Finish(bool isCancelled) {
    // Owns the run from here on, so it is deleted even if OnFinished throws.
    const std::unique_ptr<IClashCheckProgress> self(this);
    OnFinished(isCancelled);
}
