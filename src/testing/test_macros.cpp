/*
 * Starts macros and logs how they went. A start through qztStartMacro notes the path and two
 * clocks, which qztMacroRunning reads when it is asked. Two idle functions start macros while none
 * is running: runPrepared works off a queue once, runEndless goes round a list. Each takes itself
 * off the idle functions when it has nothing left, and the two entry points at the end put it
 * back.
 */
#include "testing/test_macros.h"

#include <cstdlib>
#include <deque>

#include "base/plugins/refusals.h"
#include "base/process/appl_idlehandler.h"
#include "base/process/appl_path.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/timer.h"
#include "os/environment.h"
#include "scriva/folders.h"
#include "scriva/macro.h"
#include "shell/settings/appl_macro.h"
#include "testing/outside_call.h"
#include "testing/session_logs.h"

namespace {

struct Job_s {
    std::string path;
    std::vector<std::string> parameters;
};

std::string lastMacro;
tools::Timer_c sinceStart("macro");
int64_t userTimeAtStart = 0;

std::deque<Job_s> prepared;
std::vector<std::string> endless;
size_t nextEndless = 0;
bool isEndlessRunning = false;

int wholeNumber(const char* variable) { return std::atoi(os::GetEnv(variable).c_str()); }
bool isLoggingRuns() {
    static const bool isOn = wholeNumber("QZT_EXTENSIVE_MACRO_LOGGING") != 0;
    return isOn;
}
bool isLoggingTimes() {
    static const bool isOn = wholeNumber("QZT_LOG_MACRO_TIMES") != 0;
    return isOn;
}

// Not by worker threads: a macro changes the model, which belongs to the thread of the user interface.
void runPrepared() {
    if (MacroIsRunning()) return;
    if (prepared.empty()) return applRemoveIdleFunction(runPrepared);
    // The job is taken out before it starts, so after the last one the queue is empty while this
    // function is still registered. The next idle call that finds no macro running takes it off.
    const Job_s job = std::move(prepared.front());
    prepared.pop_front();
    qztRunMacroWithParams(job.path, job.parameters, true, false);
}

void runEndless() {
    if (MacroIsRunning()) return;
    // The end is noticed at the first idle call after it, so the seconds include the wait for that
    // call.
    if (isEndlessRunning) logPrintf(1, ">>> %f : End run macro\n", sinceStart.Seconds());
    isEndlessRunning = false;
    std::erase_if(endless, [](const std::string& path) { return !tool_exist_file(path); });  // else it would spin
    if (endless.empty()) return applRemoveIdleFunction(runEndless);
    // The counter only grows, and the remainder keeps the index in range even after paths have
    // dropped out. Three paths give 0, 1, 2, 0.
    const std::string path = endless[nextEndless++ % endless.size()];
    sinceStart.Restart();
    logPrintf(1, ">>> ===\n>>> %f : Begin run macro %s\n", 0.0, path.c_str());
    qztFlushAllLogs();
    isEndlessRunning = true;
    applRunMacroByName(path.c_str(), 0);
}

}  // namespace

int qztRunMacro(const char* path) {
    if (scriva::FindMacro(path ? path : "").empty()) return dotRefuse("there is no macro " + dotQuoted(path ? path : ""));
    if (qztInterruptsUser()) return 0;
    applStartMacroAction(path);
    return 1;
}

// Only the branch for a copy passes `wait` on. A null or empty path leaves the noted macro and its
// clocks as they were.
void qztStartMacro(const char* path, bool asCopy, bool wait) {
    if (!path || !*path) return;
    lastMacro = path;
    userTimeAtStart = tools::GetCurrentUserTime();
    sinceStart.Restart();
    if (isLoggingRuns()) logPrintf(1, ">>> RunMacro %s\n", path);
    if (asCopy)
        applRunMacroByName(path, wait);
    else
        applStartMacroAction(path);
}

int qztMacroRunning() {
    bool isRunning = MacroIsRunning();
    // Looked up at each call, unlike the two logging switches. While it is set, applGetMacroResult
    // decides instead of MacroIsRunning.
    if (std::getenv("QZT_MACRO_RUN_NEW")) {
        int code = 0;
        isRunning = !applGetMacroResult(&code);
        if (!isRunning) logPrintf(1, "NewRunMacro macroresult=%d\n", code);
    }
    if (isRunning) return 1;
    if (isLoggingRuns())
        logPrintf(1, ">>> Macro %s finished in %f secs\n", lastMacro.empty() ? "N/A" : lastMacro.c_str(), sinceStart.Seconds());
    if (isLoggingTimes()) {
        const size_t separator = lastMacro.find_last_of("/\\");
        // User time comes in steps of 1e-7 seconds: a difference of 25000000 is logged as 2.5.
        logPrintf(1, ">>> Macro %s took %f seconds usertime\n", separator == lastMacro.npos ? "N/A" : lastMacro.c_str() + separator + 1,
                  static_cast<double>(tools::GetCurrentUserTime() - userTimeAtStart) / 1e7);
    }
    return 0;
}

void qztRunMacroWithParams(const std::string& path, const std::vector<std::string>& parameters, bool asCopy, bool wait) {
    const size_t count = parameters.size();
    // Two parameters set the variables 1 and 2 and unset 3 to 12. This comes before the start, so
    // that the macro finds them in place.
    for (size_t i = 1; i <= count + 10; ++i) {  // ten more, left by the macro before
        const std::string variable = "QAT_MACRO_PARAM_" + std::to_string(i);
        i <= count ? os::SetEnv(variable, parameters[i - 1]) : os::UnsetEnv(variable);
    }
    qztStartMacro(path.c_str(), asCopy, wait);
    if (isLoggingRuns())
        for (size_t i = 0; i < count; ++i) logPrintf(1, ">>>    Param[%zu]=\"%s\"\n", i, parameters[i].c_str());
}

int qztRunParametricMacro(const char* lines) {
    std::vector<std::string> pieces = applSplitAtSeparator(lines ? lines : "", '\n');
    if (pieces.empty()) return 0;
    const std::string path = pieces.front();
    pieces.erase(pieces.begin());
    qztRunMacroWithParams(path, pieces, false, false);
    return 0;
}

int qztRunMacroWithParameters(const char* jobs) {
    const bool wasEmpty = prepared.empty();
    for (const std::string& job : applSplitAtSeparator(jobs ? jobs : "", ',')) {
        // "a;b;5;6,c;d" makes two jobs: path b with 5 and 6, and path d without parameters. The
        // first piece is dropped, and a job without a second one is passed over.
        const std::vector<std::string> pieces = applSplitAtSeparator(job, ';');
        if (pieces.size() > 1) prepared.push_back({pieces[1], {pieces.begin() + 2, pieces.end()}});
    }
    if (wasEmpty && !prepared.empty()) {
        // An empty queue doesn't mean that runPrepared is off the idle functions, as it leaves
        // them one call later. Removing it first keeps it from being registered twice.
        applRemoveIdleFunction(runPrepared);
        applAddIdleFunction(1, runPrepared);
    }
    return 0;
}

int qztRunMacroInThread(const char* list, int) {
    endless = applSplitAtSeparator(list ? list : "", '\n');
    nextEndless = 0;
    // A new list replaces the old one and begins at its first path. A macro of the old list that
    // is still running is waited for, and its end is logged.
    applRemoveIdleFunction(runEndless);
    applAddIdleFunction(1, runEndless);
    return 0;
}
