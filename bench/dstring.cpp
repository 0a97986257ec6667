// DString_c beside std::string, which it may cost twice as much as at most.

#include "base/tools/dstring.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <vector>

namespace {

// Mostly short texts, as in a model, with an empty one and one of 46 characters, too long for the
// buffer that common std::string versions keep inside the object.
const char* const names[] = {"BEAM", "HEA300", "S355J2", "Standard connection of a column to its footing", "1", ""};

template <class Text>
void makeAndCopy(benchmark::State& state) {
    for (auto _ : state)
        for (const char* name : names) {
            // One round makes, copies and moves all six names. The move goes into a text that
            // already holds something, so its old contents must be dealt with too.
            Text text(name), copy(text);
            benchmark::DoNotOptimize(copy = std::move(text));
        }
}

template <class Text>
void assign(benchmark::State& state) {
    // Lives through all rounds, so that storage from the long name can serve again.
    Text text;
    for (auto _ : state)
        for (const char* name : names) benchmark::DoNotOptimize(text = name);
}

template <class Text>
void appendPieces(benchmark::State& state) {  // a text of 10,000 characters
    for (auto _ : state) {
        // Begins empty each round, so growing to 2,000 times 5 characters is part of the cost.
        Text text;
        for (int i = 0; i < 2000; ++i) {
            text += "beam";
            text += ' ';
        }
        benchmark::DoNotOptimize(text);
    }
}

template <class Text>
void sortNames(benchmark::State& state) {
    std::vector<Text> unsorted;
    // 7919 and 1000 share no factor, so 0 to 999 each come once, in mixed order: 0, 919, 838. They
    // sort as text, with "10" before "9".
    for (int i = 0; i < 1000; ++i) unsorted.emplace_back(std::to_string(i * 7919 % 1000).c_str());
    for (auto _ : state) {
        // Each round needs the unsorted order again, so the copy is timed with the sort.
        auto sorted = unsorted;
        std::ranges::sort(sorted);
        benchmark::DoNotOptimize(sorted);
    }
}

template <class Text>
void join(benchmark::State& state) {
    const Text folder("/models/hall"), name("attributes");
    // Two additions, the first making a temporary; the result has 23 characters.
    for (auto _ : state) benchmark::DoNotOptimize(folder + "/" + name);
}

}  // namespace

// The two types stand next to each other for each task. The limit of twice the cost is for the
// reader to compare; nothing here checks it.
BENCHMARK(makeAndCopy<DString_c>);
BENCHMARK(makeAndCopy<std::string>);
BENCHMARK(assign<DString_c>);
BENCHMARK(assign<std::string>);
BENCHMARK(appendPieces<DString_c>);
BENCHMARK(appendPieces<std::string>);
BENCHMARK(sortNames<DString_c>);
BENCHMARK(sortNames<std::string>);
BENCHMARK(join<DString_c>);
BENCHMARK(join<std::string>);
BENCHMARK_MAIN();
