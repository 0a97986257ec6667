// Walking over the objects of a type while changing them, and listing the selection: the cost for one object may not grow with their
// number.

#include <benchmark/benchmark.h>

#include "components/commands/library_access.h"
#include "components/commands/object_lists.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

void walkAndChange(benchmark::State& state) {
    System system;
    system.NewModel();
    for (int i = 0; i < state.range(); ++i) models().CreatePoint({double(i), 0, 0});
    int round = 0;
    for (auto _ : state)
        for (int id = models().db_last_object_id(DB_POINT); id; id = models().db_previous_object_id(DB_POINT, id))
            models().SetAttribute(id, "seen", ++round);
}

void listSelection(benchmark::State& state) {
    System system;
    system.NewModel();
    for (int i = 0; i < state.range(); ++i) selt_select_object(SELT_ADD, models().CreatePoint({double(i), 0, 0}), 0, DB_POINT);
    component::qz_list_t list;
    for (auto _ : state)
        for (int cursor = 0; ucmd_get_all_selected_objects(cursor, list);) {
        }
}

}  // namespace

BENCHMARK(walkAndChange)->Arg(10'000)->Arg(100'000)->Iterations(2)->Unit(benchmark::kMillisecond);
BENCHMARK(listSelection)->Arg(10'000)->Arg(100'000)->Iterations(10)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
