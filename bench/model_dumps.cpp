// A dump of ten times the parts may cost fifteen times as much; a rollback costs what has changed since the savepoint.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "support/system.h"
#include "testing/model_dump.h"
#include "testing/savepoints.h"
#include "view/libio/plot_buffer.h"

namespace {

int beam(int i) {
    db_part_s part;
    part.name = "BEAM";
    part.profile = i % 2 ? "IPE400" : "HEA300";
    part.material = "S235JR";
    const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
    return models().CreateBeam(part, {x, y, 0}, {x + 3000 + i % 2000, y, 0});
}

void makeFrame(System& system, int64_t parts) {
    system.NewModel();
    for (int i = 0; i < parts; ++i) beam(i);
    models().CommitChanges();
    PlotBufferFlush();  // the picture of the new parts is not part of what is measured
}

void dump(benchmark::State& state, const char* kind) {
    System system;
    makeFrame(system, state.range(0));
    for (auto _ : state)
        if (!qztWriteModelDump(kind, (system / "dump").c_str())) state.SkipWithError("not written");
}

void rollback(benchmark::State& state) {
    System system;
    makeFrame(system, state.range(0));
    int savepoint = qztCreateSavepoint();
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < 10; ++i) beam(i);
        models().CommitChanges();
        state.ResumeTiming();
        if (!qztRollbackToSavepoint(savepoint)) state.SkipWithError("not taken back");
    }
}

}  // namespace

BENCHMARK_CAPTURE(dump, positions, "objectpos_v4")->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(dump, solids, "solids_v4")->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(rollback)->Arg(10'000)->Arg(100'000)->Iterations(5)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
