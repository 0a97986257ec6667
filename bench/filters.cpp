// Filtering ten times the parts may cost thirteen times as much.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "support/system.h"
#include "view/selection/filters/view_filters.h"

namespace {

// Builds a model of beams and times one filter on a selection of them all. The two filter rows
// look at different properties, and the parts mix these independently: i = 3 is a COLUMN with
// IPE400, i = 0 a COLUMN with HEA300, i = 1 a BEAM with IPE400.
void filterParts(benchmark::State& state) {
    System system;
    system.NewModel();
    drSelection_t all;
    for (int i = 0; i < state.range(0); ++i) {
        db_part_s beam;
        beam.name = i % 3 ? "BEAM" : "COLUMN";
        beam.profile = i % 2 ? "IPE400" : "HEA300";
        beam.material = "S235JR";
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        all.push_back({models().CreateBeam(beam, {x, y, 0}, {x + 5000, y, 0})});
    }
    selSelectFilter_c filter;
    filter.SetRowsFromText("1|co_part|==||proNAME||COLUMN|1|0|0|0|co_part|*BEGINS*||proPROFILE||IPE4|1|0|0|");
    sel_set_select_filter(filter);
    for (auto _ : state) {
        // The filter changes the selection in place, so each pass needs a full copy to start from.
        // The copying is part of the measured time.
        drSelection_t picked = all;
        sel_apply_select_filter_to_picks(picked);
    }
}

}  // namespace

BENCHMARK(filterParts)->Arg(10'000)->Arg(100'000)->Iterations(3)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
