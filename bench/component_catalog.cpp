// Ten times the entries in the catalog of components may take thirteen times as long to merge, to open and to search.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include "catalogs/components/element_catalog.h"
#include "catalogs/components/element_manager.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// Makes lists of numbered components and times merging and sorting them in memory, and refreshing
// and searching the catalog dialog that shows them. The two dialog benchmarks first build a
// Catalog_c, which saves the entries as the catalog of a new model and then shows the dialog, so
// that this preparation stays out of their times.
dccElements_t entries(int64_t count) {
    dccElements_t made;
    for (int64_t i = 0; i < count; ++i) {
        // The numbers run from 1 to 900 and then repeat: entry 900 has number 1 again, like entry
        // 0, and differs from it by name.
        made.push_back(dcc::MakeComponent(int(i % 900 + 1), "Connection of our own " + std::to_string(i)));
        made.back().attributeFile = "saved as " + std::to_string(i);
        made.back().keywords = {"bolted", "beam to column " + std::to_string(i % 10)};
    }
    return made;
}

void merge(benchmark::State& state) {
    System system;
    const dccElements_t source = entries(state.range(0));
    for (auto _ : state) {
        // Has to be new in each iteration; otherwise the first merge would find the entries known
        // from the second iteration on.
        dccElements_t target;
        for (int i = 0; i < 2; ++i) dcc::Merge(target, source, false);  // all new, all known
    }
}

void sortByName(benchmark::State& state) {
    System system;
    const dccElements_t source = entries(state.range(0));
    for (auto _ : state) {
        // SortElements works in place, so each iteration needs a copy in the old order. The
        // copying counts in the time.
        dccElements_t sorted = source;
        dccElementManager_c().SortElements(sorted);
    }
}

class Catalog_c {
public:
    explicit Catalog_c(int64_t count) {
        system.NewModel();
        dccElementManager_c manager;
        manager.InitializePaths();
        manager.SaveModelCatalog({}, entries(count));
        catalogShowElementCatalogDialog();
    }

private:
    // A member, so that the system lasts as long as the catalog; as a local of the constructor it
    // would be gone before the timed loop.
    System system;
};

void openCatalog(benchmark::State& state) {
    const Catalog_c catalog(state.range(0));
    for (auto _ : state) catalogRefreshComponentCatalog();
}

void search(benchmark::State& state) {
    const Catalog_c catalog(state.range(0));
    for (bool isOther = false; auto _ : state) {
        // The flag turns before it is read: "column" comes first, then "bolt*", so no search
        // repeats the text of the one before.
        drive::Type("ElementCatalogDialog", "txtFldSearch", (isOther = !isOther) ? "column" : "bolt*");
        drive::PressButton("ElementCatalogDialog", "butSearchButton");
    }
}

}  // namespace

BENCHMARK(merge)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(sortByName)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(openCatalog)->Arg(1000)->Arg(10000)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(search)->Arg(1000)->Arg(10000)->Iterations(4)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv) {
    mallopt(M_MMAP_THRESHOLD, 1 << 30);  // in memory that the process has already, as that of a large model
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
