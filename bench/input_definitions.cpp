// The attribute definitions that ship may add 20 ms to the opening of a model.

#include <benchmark/benchmark.h>

#include "components/inp/input_definitions.h"
#include "support/system.h"

namespace {

void readObjectsFiles(benchmark::State& state) {
    System system;
    system.NewModel();
    for (auto _ : state) {
        appl_delete_object_dialogs();
        appl_read_objects_files();
    }
}

}  // namespace

BENCHMARK(readObjectsFiles)->Iterations(20)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
