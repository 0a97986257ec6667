// What each packet of a shared model costs beside its content: two looks at the catalog entries that the model uses, here 300 profiles.

#include <benchmark/benchmark.h>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "indexa/profile_manager.h"
#include "sharing/sharing_catalogs.h"
#include "support/system.h"

namespace {

// Fills a model with 300 renamed profiles and the asked number of beams, calls shrRememberCatalogs
// once and then times shrHaveCatalogsChanged. Nothing is touched between the two, so an answer of
// true is an error. Only the number of beams differs between the runs, so the times show what the
// size of the model adds.
void lookAtCatalogs(benchmark::State& state) {
    constexpr int entries = 300;
    System system;
    system.NewModel();
    std::vector<std::unique_ptr<pdbProfileItem_c>> items;
    for (int i = 0; i < entries; ++i) {
        items.push_back(profiles()->GetProfileByName("IPE300"));
        items.back()->SetName("MINE " + std::to_string(i));
        items.back()->changed = true;
    }
    profiles()->PutProfiles(items);
    for (int i = 0; i < state.range(0); ++i) {
        db_part_s part;
        // Beam i takes profile i % 300, so that even the 1000 beams of the smallest run use every
        // entry.
        part.profile = items[static_cast<size_t>(i % entries)]->GetName();
        part.material = "S235JR";
        models().CreateBeam(part, {0, 100.0 * i, 0}, {6000, 100.0 * i, 0});
    }
    models().CommitChanges();
    shrRememberCatalogs();
    for (auto _ : state)
        if (shrHaveCatalogsChanged()) state.SkipWithError("nothing has changed");
}

}  // namespace

BENCHMARK(lookAtCatalogs)->Arg(1000)->Arg(10000)->Arg(100000)->Iterations(3)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
