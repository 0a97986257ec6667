// NC files and material lists of ten times the parts, of 2,000 different shapes, may cost twelve times as much.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/nc/nc_run.h"
#include "support/system.h"

namespace {

// Beams are laid out, committed and numbered before the clock starts, and then one run of NC files
// or of a material list is timed. Each benchmark makes its own model for each size. A run that
// does not report that it is done is marked as an error, so a quick failure cannot pass for a good
// time.
void makeFrame(System& system, int64_t parts) {
    system.NewModel();
    for (int i = 0; i < parts; ++i) {
        db_part_s beam;
        beam.name = "BEAM";
        beam.profile = i % 2 ? "IPE400" : "HEA300";
        beam.material = "S235JR";
        const double x = i % 300 * 6000.0, y = i / 300 * 1000.0;
        // Lengths go from 3000 to 4999, and since 2000 is even a given length comes with one
        // profile only. That makes 2,000 shapes, not 4,000: five beams of each among 10,000 parts,
        // fifty among 100,000.
        models().CreateBeam(beam, {x, y, 0}, {x + 3000 + i % 2000, y, 0});
    }
    models().CommitChanges();
    numbering::Settings_s settings;
    settings.full = true;
    models().CreateNumberer()->Run(settings, {}, models().GetNumberingDatabase()->Lock(), nullptr);
}

void ncFiles(benchmark::State& state) {
    System system;
    makeFrame(system, state.range(0));
    ncRunRecord_t record;
    for (auto _ : state) {
        // The list is reset before each run, so that none starts from what the one before it has
        // written.
        NcResetWrittenList();
        if (NcCreateAll(record) != NC_DONE) state.SkipWithError("not numbered");
    }
}

void materialList(benchmark::State& state, int type) {
    System system;
    makeFrame(system, state.range(0));
    for (auto _ : state)
        if (MisRunListAll({.MIS_type = type}) != MIS_DONE) state.SkipWithError("not written");
}

}  // namespace

BENCHMARK_CAPTURE(materialList, dstv, MIS_DSTV)->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(materialList, kiss, MIS_KISS)->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ncFiles)->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
