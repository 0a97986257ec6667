// One object: under 20 ms, and with ten times the parts at most half as much again. Model size: at most twice as much as selecting all.
// The centre of gravity: at most as much as numbering all (reports.cpp).

#include "model/operations/inquiry.h"

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "model/operations/selected_inquiry.h"
#include "reports/inquiry/totals.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

void inquire(benchmark::State& state, bool selectsAll, void (*work)(int part)) {
    System system;
    system.NewModel();
    int part = 0;
    for (int i = 0; i < state.range(0); ++i) {
        db_part_s beam;
        beam.name = "BEAM";
        beam.profile = i % 2 ? "IPE400" : "HEA300";
        beam.material = "S235JR";
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        part = models().CreateBeam(beam, {x, y, 0}, {x + 4000 + i % 50 * 10, y, 0});
    }
    models().CommitChanges();
    if (selectsAll) selt_select_all_parts();
    for (auto _ : state) work(part);
}

void sizes(benchmark::internal::Benchmark* run) { run->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond); }

}  // namespace

BENCHMARK_CAPTURE(inquire, onePart, false, [](int part) { InquireObject(part, 0); })->Apply(sizes);
BENCHMARK_CAPTURE(inquire, selectAll, false, [](int) { selt_select_all_parts(); })->Apply(sizes);
BENCHMARK_CAPTURE(inquire, modelSize, false, [](int) { io_display_model_size_dialog(); })->Apply(sizes);
BENCHMARK_CAPTURE(inquire, centreOfGravity, true, [](int) { InquireCentreOfGravity(); })->Apply(sizes);

BENCHMARK_MAIN();
