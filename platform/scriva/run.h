#pragma once

// One run of a macro: a Lua coroutine that stops at each step, so that the dialogs, redraws and commands between them happen as for a user.

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "scriva/host.h"

struct lua_State;

namespace scriva {

struct Source_s {
    std::string name, text;
};

class Run_c {
public:
    explicit Run_c(std::vector<Source_s> sources);  // run one behind the other in one state; the last is the macro
    ~Run_c();
    Run_c(const Run_c&) = delete;
    Run_c& operator=(const Run_c&) = delete;

    bool Continue();  // at most one step; true when the macro has ended
    void Stop() { isStopped = true; }
    int Code() const { return code; }  // 0 done, 3 stopped by the user
    bool IsStopped() const { return isStopped; }
    bool IsSettled() const { return isExited && !code; }  // exit(0) tells that all is well
    bool HasRefusedSteps() const { return hasRefusedSteps && !IsSettled(); }
    void NoteRefusalsOf(const Run_c& called);
    const std::string& Problem() const { return problem; }  // with the name of the macro, and the line
    std::string UntoldRefusals() const;                     // a line each, the first ones

private:
    struct Functions_s;  // what Lua calls
    enum Wait_e { Nothing, Step, Clock, OtherMacro };
    bool IsReady();
    void Resume(int arguments);
    void End(int result, const std::string& why);

    std::vector<Source_s> sources;
    size_t current = 0;
    size_t memory = 0;  // in use
    lua_State* state;
    lua_State* thread;  // the coroutine
    bool isBegun = false, isEnded = false, isStopped = false, isExited = false, hasRefusedSteps = false;
    int code = 0;
    std::string problem;

    Wait_e waitsFor = Nothing;
    Step_s step;
    Value_t answer;
    int tries = 0;
    std::chrono::steady_clock::time_point wakeUp, resumed;
    std::shared_ptr<int> otherCode;   // -1 while the macro that this one has called runs
    std::string failure;              // of the last step that could not be done
    std::string refusal;              // of the last one that was done, but that the program has refused
    std::vector<std::string> untold;  // of all these
};

std::shared_ptr<int> RunInside(const std::string& name);  // a macro called by a macro; null when it can't be read
std::string GetSetting(const std::string& name);

}  // namespace scriva
