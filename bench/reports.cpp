// The part list of ten times the parts may cost twelve times as much, and twice as much as numbering them all. MODEL_TOTAL grows alike.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fundora/file.h"
#include "reports/content/report_run.h"
#include "support/system.h"

namespace {

void createParts(int count) {
    for (int i = 0; i < count; ++i) {
        db_part_s beam;
        beam.name = "BEAM";
        // Profiles alternate and lengths run from 4000 to 4490 in steps of 10. As 50 is even, a
        // length always meets the same profile, which makes 50 different beams: beam 51 is an
        // IPE400 of 4010, like beam 1.
        beam.profile = i % 2 ? "IPE400" : "HEA300";
        beam.material = "S235JR";
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        models().CreateBeam(beam, {x, y, 0}, {x + 4000 + i % 50 * 10, y, 0});
    }
    models().CommitChanges();
}

void number() {
    numbering::Settings_s settings;
    settings.full = true;
    // The lock is taken within the call, so it lasts no longer than the numbering.
    models().CreateNumberer()->Run(settings, {}, models().GetNumberingDatabase()->Lock(), nullptr);
}

void numberAll(benchmark::State& state) {
    System system;
    system.NewModel();
    createParts(state.range(0));
    for (auto _ : state) number();
}

void report(benchmark::State& state, const char* name) {
    System system;
    system.NewModel();
    createParts(state.range(0));
    // Numbered before the loop, so that the report's time does not include it.
    number();
    // Written for either benchmark, but read only by the one that asks for "totals".
    tools::SaveFile(qzResolveReportPath("./totals.rpt"),
                    R"json({"template": 3.0, "rows": [{"content": "PART", "lines": ["{MODEL_TOTAL} {[NUMBER_IN_PHASE(1)]}"]}]})json");
    for (auto _ : state)
        if (!qzRunReportTemplate(name, "./list.qzr", false)) state.SkipWithError("no report");
}

// A single pass, since building 100,000 parts and working through them takes long enough.
void sizes(benchmark::internal::Benchmark* run) { run->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond); }

}  // namespace

BENCHMARK(numberAll)->Apply(sizes);
BENCHMARK_CAPTURE(report, parts, "part_list")->Apply(sizes);
BENCHMARK_CAPTURE(report, totals, "totals")->Apply(sizes);

BENCHMARK_MAIN();
