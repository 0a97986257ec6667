#include "fundora/timer.h"

#include <time.h>

#include <thread>

namespace {

using Clock_t = std::chrono::steady_clock;

const Clock_t::time_point programBegin = Clock_t::now();

}  // namespace

int64_t tools::program_run_time() { return std::chrono::duration_cast<std::chrono::milliseconds>(Clock_t::now() - programBegin).count(); }

int64_t tools::GetCurrentUserTime() {
    timespec used;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
    return used.tv_sec * 10'000'000ll + used.tv_nsec / 100;
}

void tools::sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }
