// From the start of the host program to its ready main frame, which shall take less than half a second on the shipped environment.
// The label tells the dearest steps, in milliseconds.

#include <benchmark/benchmark.h>

#include "support/host_program.h"

static void startToMainFrame(benchmark::State& state) {
    std::string steps;
    HostProgram program;
    program.Run("exit 0\n");  // a first start makes the user's folders
    for (auto _ : state) steps = program.Run("exit 0\n").log;
    const size_t begin = steps.find("Start: ");
    state.SetLabel(begin == std::string::npos ? "failed" : steps.substr(begin, steps.find('\n', begin) - begin));
}
BENCHMARK(startToMainFrame)->Unit(benchmark::kMillisecond)->UseRealTime();

BENCHMARK_MAIN();
