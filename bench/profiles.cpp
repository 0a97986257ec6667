// Ten times the profiles may take twelve times as long to export or to import, and a filter answers within 100 ms at 5,000 profiles.

#include <benchmark/benchmark.h>

#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "indexa/profile_manager.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

catalogs::ProfileManager_i& profiles() { return *catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// Each item is fetched anew and renamed, so the catalogue gains count profiles, "MINE 0" and up,
// beside IPE300. They go in with a single call.
void addProfiles(int64_t count) {
    std::vector<std::unique_ptr<pdbProfileItem_c>> items;
    for (int64_t i = 0; i < count; ++i) {
        items.push_back(profiles().GetProfileByName("IPE300"));
        items.back()->SetName("MINE " + std::to_string(i));
    }
    profiles().PutProfiles(items);
}

void exportCatalog(benchmark::State& state) {
    System system;
    system.NewModel();
    addProfiles(state.range(0));
    for (auto _ : state)
        if (!dpmProfileExport_c(&profiles()).ExportCatalogToFile(system / "all.lis")) state.SkipWithError("not written");
}

void importCatalog(benchmark::State& state) {
    System system;
    system.NewModel();
    addProfiles(state.range(0));
    // The file comes from the same catalogue, so the import meets profiles that are already there
    // and has to replace them.
    dpmProfileExport_c(&profiles()).ExportCatalogToFile(system / "all.lis");
    for (auto _ : state) {
        // A new importer in each pass, so that no file added earlier is read again.
        dpmProfileImport_c import(&profiles(), {}, diaImportReplace);
        if (!import.AddFile(system / "all.lis") || !import.Import(import.GetSelections())) state.SkipWithError("not read");
    }
}

void typeFilter(benchmark::State& state) {
    System system;
    system.NewModel();
    addProfiles(state.range(0));
    drive::RunAction("ProfileCatalog");
    for (bool isOther = false; auto _ : state) {
        // isOther is turned over before it is used, so the first pass types "MINE 1*". Two passes
        // in a row never have the same filter. Of 5,000 new profiles the first pattern fits 1 + 10
        // + 100 + 1000 = 1,111, while the second fits them all, through the E in MINE.
        drive::Type("diaModifyProfileDialog", "txtFldFilterString", (isOther = !isOther) ? "MINE 1*" : "*E*");
        system.Press("diaModifyProfileDialog", "butFilter");
    }
    system.Press("diaModifyProfileDialog", "cancel");
}

}  // namespace

BENCHMARK(exportCatalog)->Arg(2000)->Arg(20000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(importCatalog)->Arg(2000)->Arg(20000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(typeFilter)->Arg(5000)->Iterations(10)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
