#include "fundora/timer.h"

#include <time.h>

#include <array>
#include <thread>

#include "fundora/log.h"

namespace {

using Clock_t = std::chrono::steady_clock;

const Clock_t::time_point programBegin = Clock_t::now();

struct {
    int starts = 0;
    bool running = false;
    Clock_t::time_point start;
    Clock_t::duration total{};
} watches[32];

bool isWatch(int timer) { return timer >= 0 && timer < static_cast<int>(std::size(watches)); }

}  // namespace

int64_t tools::program_run_time() { return std::chrono::duration_cast<std::chrono::milliseconds>(Clock_t::now() - programBegin).count(); }

int64_t tools::GetCurrentUserTime() {
    timespec used;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
    return used.tv_sec * 10'000'000ll + used.tv_nsec / 100;
}

void tools::sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

void tools::clk_init_timers() {
    for (auto& watch : watches) watch = {};
}

void tools::clk_start(int timer) {
    if (!isWatch(timer) || watches[timer].running) return;
    ++watches[timer].starts;
    watches[timer].running = true;
    watches[timer].start = Clock_t::now();
}

void tools::clk_stop(int timer) {
    if (!isWatch(timer) || !watches[timer].running) return;
    watches[timer].total += Clock_t::now() - watches[timer].start;
    watches[timer].running = false;
}

void tools::clk_print_timers() {
    for (int i = 0; i < static_cast<int>(std::size(watches)); ++i)
        if (const auto& watch = watches[i]; watch.starts > 0)
            logPrintf(6, "Timer %d: %.3f s in %d runs\n", i, std::chrono::duration<double>(watch.total).count(), watch.starts);
}
