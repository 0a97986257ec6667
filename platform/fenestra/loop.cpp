#include "fenestra/inside/loop.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <utility>

#include "fenestra/asking.h"
#include "fenestra/drive.h"
#include "fenestra/guard.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/refusals.h"
#include "fenestra/screen.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "lineara/worlds.h"

namespace fenestra {
namespace {

using Clock_t = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr int deepest = 16;

struct Timer_s {
    milliseconds interval;
    void (*handler)(void*);
    void* data;
    Clock_t::time_point due;
};

struct Loop_s {
    void (*idle)() = nullptr;
    void (*asking)() = nullptr;
    milliseconds idleInterval{50};
    Clock_t::time_point pauseEnd;  // of the pause after an idle call; input ends it early, a timer does not
    std::map<int, Timer_s> timers;
    int nextTimer = 1;
    int depth = 0, hurries = 0;
    bool isStopped = false;
    int code = 0;
};
Loop_s loop;

struct Posted_s {  // the one thing that other threads touch
    std::mutex mutex;
    std::condition_variable arrived;
    std::deque<std::function<void()>> calls;
};
Posted_s& Posted() {
    static Posted_s posted;
    return posted;
}

// One at a time, so that a loop inside a call goes on in the same order. What the calls post waits for the next turn.
bool RunPosted() {
    std::unique_lock lock(Posted().mutex);
    auto& calls = Posted().calls;
    const size_t count = calls.size();
    for (size_t done = 0; done < count && !calls.empty(); ++done) {
        std::function<void()> call = std::move(calls.front());
        calls.pop_front();
        lock.unlock();
        Guarded(std::exchange(call, nullptr));
        lock.lock();
    }
    return count > 0;
}

void RunTimers() {
    const auto now = Clock_t::now();
    std::vector<int> due;
    for (const auto& [id, timer] : loop.timers)
        if (timer.due <= now) due.push_back(id);
    for (const int id : due)
        if (const auto found = loop.timers.find(id); found != loop.timers.end()) {  // another one may have killed it
            found->second.due = now + found->second.interval;
            const Timer_s timer = found->second;
            Guarded([&] { timer.handler(timer.data); });
        }
}

void Wait(Clock_t::time_point until) {
    for (const auto& [id, timer] : loop.timers) until = std::min(until, timer.due);
    const auto patience = std::chrono::ceil<milliseconds>(until - Clock_t::now()).count();
    if (patience > 0 && PumpObservers(static_cast<int>(patience))) return;  // a toolkit spends the time, and hears input meanwhile
    std::unique_lock lock(Posted().mutex);
    Posted().arrived.wait_until(lock, until, [] { return !Posted().calls.empty(); });
}

void Turn(Clock_t::time_point end) {
    bool wasBusy = RunPosted();
    if (wasBusy) loop.pauseEnd = {};
    RunTimers();
    Guarded([&] {
        wasBusy |= PaintExternalFrames();
        ziv_w_flush();
    });
    wasBusy |= PumpObservers(0);
    if (wasBusy) return;
    if (loop.hurries || Clock_t::now() >= loop.pauseEnd) {
        Guarded([] {
            if (loop.idle) loop.idle();
            PaintExternalFrames();
            ziv_w_flush();
        });
        loop.pauseEnd = std::min(end, Clock_t::now() + loop.idleInterval);
    }
    if (!loop.hurries && !loop.isStopped) Wait(std::min(end, loop.pauseEnd));
}

class DepthScope {
public:
    DepthScope() { ++loop.depth; }
    ~DepthScope() { --loop.depth; }
    static bool IsTooDeep() {
        if (loop.depth < deepest) return false;
        logText(2, "Error: the event loop is nested too deep\n");
        return true;
    }
};

}  // namespace

bool IsHurried() { return loop.hurries > 0; }

void ServeWaitingInput() {
    if (DepthScope::IsTooDeep()) return;
    const DepthScope scope;
    PumpObservers(0);
    RunPosted();
}

void ServeWhileAsking() {
    if (loop.asking) loop.asking();
}

bool HasPostedCalls() {
    const std::lock_guard lock(Posted().mutex);
    return !Posted().calls.empty();
}

namespace drive {

Hurry::Hurry() { ++loop.hurries; }
Hurry::~Hurry() { --loop.hurries; }
bool IsAttended() { return loop.depth > 0 && !loop.hurries; }

void Idle(int calls) {
    for (; calls > 0 && loop.idle; --calls) loop.idle();
}

void Post(std::function<void()> call) {
    if (!call) return;
    {
        const std::lock_guard lock(Posted().mutex);
        Posted().calls.push_back(std::move(call));
    }
    Posted().arrived.notify_one();
    WakeScreen();
}

}  // namespace drive
}  // namespace fenestra

using namespace fenestra;

fnk_error das_setidlehandler(void (*handler)(), int interval) {
    loop.idle = handler;
    loop.pauseEnd = {};
    loop.idleInterval = milliseconds(std::max(interval, 0));
    return FNK_ERROR_OK;
}

fnk_error das_setaskinghandler(void (*handler)()) {
    loop.asking = handler;
    return FNK_ERROR_OK;
}

int das_mainloop() {
    if (DepthScope::IsTooDeep()) return FNK_ERROR_REFUSED;
    const DepthScope scope;
    while (!loop.isStopped) Turn(Clock_t::time_point::max());
    loop.isStopped = loop.depth > 1;  // the outer ones end too
    return loop.code;
}

int das_processevents(int time) {
    if (DepthScope::IsTooDeep()) return FNK_ERROR_REFUSED;
    const DepthScope scope;
    const auto end = Clock_t::now() + milliseconds(std::max(time, 0));
    do Turn(end);
    while (!loop.isStopped && Clock_t::now() < end);
    return FNK_ERROR_OK;
}

int das_exit(int code) {
    KeepMainFrame();
    loop.isStopped = true;
    loop.code = code;
    Posted().arrived.notify_one();
    return FNK_ERROR_OK;
}

int das_settimer(int time, void (*handler)(void*), void* data) {
    if (!handler || time < 0) return 0;
    const milliseconds interval(std::max(time, 1));
    loop.timers.emplace(loop.nextTimer, Timer_s{interval, handler, data, Clock_t::now() + interval});
    return loop.nextTimer++;
}

fnk_error das_killtimer(int id) { return loop.timers.erase(id) ? FNK_ERROR_OK : FNK_ERROR_REFUSED; }
