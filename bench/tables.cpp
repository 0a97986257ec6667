// Tables in memory beside std containers that do the same, and an option read by its name.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cstring>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

#include "ambra/options.h"
#include "tables/tabra.h"

namespace {

// Times the same work on tabra tables and on standard containers: inserting, finding and walking a
// million rows, and further the first ordered read of a table and the lookup of options by name.
// Both sides of a comparison take their keys from the same function, in the same order. The insert
// benchmarks build the container inside the timed loop, those that find or walk fill it
// beforehand. main() sets up malloc before any benchmark runs.
constexpr int rowCount = 1'000'000;

struct Row_s {  // as a row of the 3-D scene
    int id = 0, kind = 0;
    double box[6] = {};
};

std::vector<int> identifiers(bool shuffled) {  // objects get ascending identifiers; whoever looks them up may come in any order
    std::vector<int> ids(rowCount);
    for (int i = 0; i < rowCount; i++) ids[static_cast<size_t>(i)] = 101 + i;
    // The seed is fixed, so each benchmark meets the same shuffled order.
    if (shuffled) std::shuffle(ids.begin(), ids.end(), std::mt19937(1));
    return ids;
}

struct Table_s {
    tabra::Table_c<Row_s> table;
    // Members are initialised in the order of their declaration, so the table has to stand above
    // the index it hands out. A copy of this struct would still refer to the index of the
    // original.
    tabra::Index_c<Row_s>& byId = table.AddIndex(true, &Row_s::id);
};

void insertTabra(benchmark::State& state) {
    const auto ids = identifiers(state.range(0));
    for (auto _ : state) {
        // Made anew in each iteration, so building and freeing the table are both in the time.
        Table_s rows;
        for (const int id : ids) rows.table.Insert({id, 2, {}});
        benchmark::DoNotOptimize(rows.table.Size());
    }
}
void insertStd(benchmark::State& state) {
    const auto ids = identifiers(state.range(0));
    for (auto _ : state) {
        std::unordered_map<int, Row_s> rows;
        for (const int id : ids) rows.emplace(id, Row_s{id, 2, {}});
        benchmark::DoNotOptimize(rows.size());
    }
}

void findTabra(benchmark::State& state) {
    Table_s rows;
    for (const int id : identifiers(false)) rows.table.Insert({id, 2, {}});
    const auto wanted = identifiers(state.range(0));
    for (auto _ : state) {
        int sum = 0;
        // Every wanted identifier was inserted above, so the result is used without a test. Adding
        // up kind makes the loop touch the row itself and not just the index; the sum, 2,000,000,
        // fits an int.
        for (const int id : wanted) sum += rows.byId.Find(id)->kind;
        benchmark::DoNotOptimize(sum);
    }
}
void findStd(benchmark::State& state) {
    std::unordered_map<int, Row_s> rows;
    for (const int id : identifiers(false)) rows.emplace(id, Row_s{id, 2, {}});
    const auto wanted = identifiers(state.range(0));
    for (auto _ : state) {
        int sum = 0;
        for (const int id : wanted) sum += rows.find(id)->second.kind;
        benchmark::DoNotOptimize(sum);
    }
}

void walkTabra(benchmark::State& state) {
    Table_s rows;
    for (const int id : identifiers(false)) rows.table.Insert({id, 2, {}});
    for (auto _ : state) {
        int sum = 0;
        auto cursor = rows.table.All();
        while (const Row_s* row = cursor.Next()) sum += row->kind;
        benchmark::DoNotOptimize(sum);
    }
}
// A plain vector, with its rows side by side and no index, is the yardstick for walking.
void walkStd(benchmark::State& state) {
    std::vector<Row_s> rows;
    for (const int id : identifiers(false)) rows.push_back({id, 2, {}});
    for (auto _ : state) {
        int sum = 0;
        for (const Row_s& row : rows) sum += row.kind;
        benchmark::DoNotOptimize(sum);
    }
}

// Inserts the shuffled rows and reads only the first in order, so what it takes beyond insertTabra
// with shuffled = 1 is mainly the sorting.
void orderedTabra(benchmark::State& state) {  // the first question for an order sorts the rows
    const auto ids = identifiers(true);
    for (auto _ : state) {
        Table_s rows;
        for (const int id : ids) rows.table.Insert({id, 2, {}});
        auto cursor = rows.byId.All();
        benchmark::DoNotOptimize(cursor.Next());
    }
}

std::vector<std::string> optionNames() {
    std::vector<std::string> names;
    // 7919 and 1600 have no common factor, so each number from 0 to 1599 comes up exactly once,
    // but out of order: 0, 1519, 1438 and so on.
    for (int i = 0; i < 1600; i++) names.push_back("QZ_USE_SOMETHING_IN_DRAWINGS_" + std::to_string(i * 7919 % 1600));
    return names;
}

void optionFromTable(benchmark::State& state) {  // as the option registry keeps them
    struct Option_s {
        char name[128];
        int value;
    };
    tabra::Table_c<Option_s> table;
    auto& byName = table.AddIndex(true, &Option_s::name);
    const auto names = optionNames();
    for (const std::string& name : names) {
        Option_s option{"", 5};
        // The names have at most 33 characters, well within the 128 of the array, ending zero
        // included.
        std::strcpy(option.name, name.c_str());
        table.Insert(option);
    }
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(byName.Find(names[next])->value);
        // Goes through the names in turn and starts again after the last, so the lookups do not
        // keep hitting one entry.
        next = next + 1 == names.size() ? 0 : next + 1;
    }
}
void optionFromStore(benchmark::State& state) {
    environment::envOptions_c options(environment::Model);
    const auto names = optionNames();
    // The same names and the same value as in the table above, so that only the way of keeping
    // them differs.
    for (const std::string& name : names) options.Add(environment::OptionIntItem_c(name, 5));
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(options.GetInt(names[next]));
        next = next + 1 == names.size() ? 0 : next + 1;
    }
}

}  // namespace

BENCHMARK(insertTabra)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(insertStd)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(findTabra)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(findStd)->ArgName("shuffled")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(walkTabra)->Unit(benchmark::kMillisecond);
BENCHMARK(walkStd)->Unit(benchmark::kMillisecond);
BENCHMARK(orderedTabra)->Unit(benchmark::kMillisecond);
BENCHMARK(optionFromTable);
BENCHMARK(optionFromStore);

int main(int argc, char** argv) {
    mallopt(M_MMAP_THRESHOLD, 1 << 30);  // in memory that the process has already: new pages would cost more than all else
    // Freed memory at the top of the heap stays with the process up to 1 GiB, so the next
    // iteration can use it again.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
