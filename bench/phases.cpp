// Phases and options in large models. Opening their dialogs: with ten times the parts at most half as much again. Selecting by phase: at
// most twice "select all"; moving everything to a phase or lot: at most twice "change all" (first_road.cpp).

#include <benchmark/benchmark.h>

#include <cstdlib>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fenestra/services.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char *manager = "diaPhaseManager", *table = "tablePhases";

// Each benchmark gets a model of its own with state.range(0) beams. Building it and prepare come
// before the loop, so that work alone is timed.
void measure(benchmark::State& state, void (*prepare)(System&), void (*work)(System&)) {
    System system;
    system.NewModel();
    for (int i = 0; i < state.range(0); ++i) {
        db_part_s beam;
        beam.name = "BEAM";
        beam.profile = "IPE400";
        beam.material = "S235JR";
        // Rows of 300 beams, with 2000 between the end of one and the start of the next. Beam 301
        // gets x = 1 * 6000 and, by integer division, y = 1 * 1000.
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        models().CreateBeam(beam, {x, y, 0}, {x + 4000, y, 0});
    }
    models().CommitChanges();
    prepare(system);
    for (auto _ : state) work(system);
}

// One pass, since the work leaves its result behind: a second would meet the dialog already open
// or the beams already moved.
void sizes(benchmark::internal::Benchmark* run) { run->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond); }

void nothing(System&) {}
// Adds a phase as well, for moveAllToPhase picks row 2 of the table.
void open(System& system) {
    drive::RunAction("PhaseManager");
    system.Press(manager, "butAddPhase");
}

}  // namespace

BENCHMARK_CAPTURE(measure, openPhases, nothing, [](System&) { drive::RunAction("PhaseManager"); })->Apply(sizes);
BENCHMARK_CAPTURE(measure, openOptions, nothing, [](System&) { drive::RunAction("Options"); })->Apply(sizes);
BENCHMARK_CAPTURE(measure, selectAll, nothing, [](System&) { drive::RunAction("SelectAll"); })->Apply(sizes);
BENCHMARK_CAPTURE(measure, selectByPhase, open, [](System& system) {
    drive::SelectRows(manager, table, {1});
    system.Press(manager, "butSelectObjects");
})->Apply(sizes);
BENCHMARK_CAPTURE(
    measure, moveAllToPhase,
    [](System& system) {
        open(system);
        // Selected here and not in the timed part, which is to measure the move alone.
        drive::RunAction("SelectAll");
    },
    [](System& system) {
        drive::SelectRows(manager, table, {2});
        system.Press(manager, "butModifyObjects");
    })
    ->Apply(sizes);

BENCHMARK_CAPTURE(
    measure, moveAllToLot,
    [](System& system) {
        drive::RunAction("Lots");
        drive::Type("lot_attrib", "lot_number", "7");
        // So high a limit leaves room for the whole model in one lot.
        drive::Type("lot_attrib", "lot_max_weight", "1000000000");
        system.Press("lot_attrib", "insert");
        system.Press("lot_attrib", "fill");
        drive::SelectRows("lotting", "lot_list", {1});
        drive::RunAction("SelectAll");
    },
    [](System& system) {
        system.Press("lotting", "apply");
        // 10,000 is the smaller of the two sizes, so this bound serves both runs. The lookup
        // counts in the time.
        if (models().LotAssemblies(models().FindLot(7)).size() < 10'000) std::abort();
    })
    ->Apply(sizes);

BENCHMARK_MAIN();
