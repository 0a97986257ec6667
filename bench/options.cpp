// Options read by their names, as drawing loops do.

#include "base/options/opt_options.h"

#include <benchmark/benchmark.h>

namespace {

// An unknown type for QZ_FIRM is taken as the sign that the options are not loaded yet. The read
// benchmarks call this before their loop, so loading stays out of their times.
optOptions_c& loggedIn() {
    optOptions_c& options = optOptions_c::Get();
    if (!options.GetOptionType("QZ_FIRM")) options.Initialise("");
    return options;
}

void readBool(benchmark::State& state) {
    optOptions_c& options = loggedIn();
    for (auto _ : state) benchmark::DoNotOptimize(options.GetBool("QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS"));
}

void readDouble(benchmark::State& state) {
    optOptions_c& options = loggedIn();
    for (auto _ : state) benchmark::DoNotOptimize(options.GetDouble("QZ_HANDLE_SCALE"));
}

void readText(benchmark::State& state) {
    optOptions_c& options = loggedIn();
    for (auto _ : state) benchmark::DoNotOptimize(options.GetString("QZ_THUMBNAIL_FONT"));
}

void login(benchmark::State& state) {
    // The check in loggedIn() is timed as well. Where this benchmark runs alone, the first pass
    // can initialise twice.
    for (auto _ : state) loggedIn().Initialise("");
}

}  // namespace

BENCHMARK(readBool);
BENCHMARK(readDouble);
BENCHMARK(readText);
BENCHMARK(login)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
