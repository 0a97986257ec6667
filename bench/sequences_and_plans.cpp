// One sequence number with 100,000 parts may cost twice what it does with 1,000. Accepting ten times the changes of a plan may cost
// thirteen times as much.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "model/operations/sequences.h"
#include "support/system.h"

namespace {

// Fills a model with equal beams and times two operations on it: giving one sequence number to
// beam after beam, and accepting a plan that brings in a whole other model. Each benchmark opens
// its own System and new model before it adds beams, because all the work goes through models().
// Beams are committed before the timed loop, and each timed step ends with a commit, whose cost is
// thus part of the result.
Ids_t addBeams(int count) {
    Ids_t beams;
    for (int i = 0; i < count; ++i) {
        db_part_s beam;
        beam.profile = "HEA300";
        beam.material = "S235JR";
        const Vector_c start{i % 300 * 6000.0, i / 300 * 1000.0, 0};
        beams.push_back(models().CreateBeam(beam, start, start + Vector_c{5000, 0, 0}));
    }
    models().CommitChanges();
    return beams;
}

void oneSequenceNumber(benchmark::State& state) {
    System system;
    system.NewModel();
    const Ids_t beams = addBeams(static_cast<int>(state.range(0)));
    AssignSequenceNumber(beams[0], "FIRST", false);  // the step after a huge one pays for that, once
    models().CommitChanges();
    auto next = beams.begin();
    for (auto _ : state) {
        if (!AssignSequenceNumber(*next++, "SEQ", false)) state.SkipWithError("no number was given");
        models().CommitChanges();
    }
}

void acceptPlan(benchmark::State& state) {
    System system;
    system.NewModel("theirs");
    addBeams(static_cast<int>(state.range(0)));
    system.SaveModel();
    system.CloseModel();
    system.NewModel();
    model::PlanService_c& plans = models().Plans();
    const int plan = plans.Create("plan", 0);
    if (!plans.Import(system / "theirs/theirs.db1") || !plans.Open(plan)) return state.SkipWithError("no plan");
    for (auto _ : state) {
        if (plans.AcceptAll() < state.range(0)) state.SkipWithError("changes are left");
        models().CommitChanges();
    }
    plans.Close(false);
}

// Each iteration moves on by one beam without testing for the end, so the iterations must not
// exceed the smallest Arg.
BENCHMARK(oneSequenceNumber)->Arg(1000)->Arg(100000)->Iterations(1000)->Unit(benchmark::kMicrosecond);
// Each repetition runs the whole function again, import included, so AcceptAll is timed on a
// freshly imported plan.
BENCHMARK(acceptPlan)->Arg(1000)->Arg(10000)->Iterations(1)->Repetitions(3)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
