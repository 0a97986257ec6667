// A frame in which every second beam goes through a column: with ten times the parts at most twelve times as long.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "clashcheck/clash_run.h"
#include "corpa/records/part.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

// Builds a frame in groups of four parts and times one clash check of it in this process. In each
// group the first beam keeps 145 away from the column axes at both ends, while the second starts
// on the axis and so runs through the column. Building, committing and selecting come before the
// timed loop and do not count.
void checkFrame(benchmark::State& state) {
    System system;
    system.NewModel();
    const auto beam = [](const char* profile, const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        models().CreateBeam(part, a, b);
    };
    // 1,000 parts make 250 groups, in rows of 100 columns.
    for (int i = 0; i < state.range(0) / 4; ++i) {
        const double x = i % 100 * 6000.0, y = i / 100 * 5000.0;
        beam("HEA300", {x, y, 0}, {x, y, 4000});
        beam("IPE300", {x + 145, y, 3000}, {x + 6000 - 145, y, 3000});
        beam("IPE300", {x, y, 1500}, {x + 3000, y, 1500});
        beam("IPE200", {x, y + 150, 3000}, {x, y + 5000 - 150, 3000});
    }
    models().CommitChanges();
    selt_select_all_parts();
    int clashes = 0;
    for (auto _ : state) clashes = expClashCheckPartsInProcess(1);
    state.counters["clashes"] = clashes;
    selt_unselect_all();
}

}  // namespace

BENCHMARK(checkFrame)->Arg(1'000)->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
