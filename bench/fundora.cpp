// Finding objects in a box, and reading lines.

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "fundora/file.h"
#include "fundora/search_tree.h"
#include "fundora/units.h"

namespace {

// Times searches for objects in a box, the reading of lines and the formatting of a length. One
// generator with a fixed seed supplies both the stored boxes and the search boxes, so a run can be
// repeated with the same data. fillTree only marks ids as changed and leaves a callback to supply
// their boxes; the benchmarks then time a search after all ids were marked, or after a single one.
// Two line readers work on files with the same text, one through the kit and one through the
// standard library.
std::mt19937 generator(1);

geometry::Extrema_c randomBox(double size) {  // in a building of 200 x 100 x 50 m
    const Vector_c corner{generator() % 200'000 + 0.0, generator() % 100'000 + 0.0, generator() % 50'000 + 0.0};
    // Long in x and a tenth of that across, like a beam: a size of 6000 gives 6000 x 600 x 600.
    return {corner, {corner.x + size, corner.y + size / 10, corner.z + size / 10}};
}

void fillTree(int count) {
    // Static, because the callback below captures nothing and can still be called after this
    // function has returned.
    static std::vector<geometry::Extrema_c> boxes;
    boxes.clear();
    // One box more than there are objects: ids start at 1 and serve directly as the index, so box
    // 0 stays unused.
    for (int id = 0; id <= count; ++id) boxes.push_back(randomBox(6000));
    srchClearSearchTree(1);
    srchSetBoxProvider(1, [](int id, int& kind, geometry::Extrema_c& box) {
        kind = 1;
        box = boxes[id];
        return true;
    });
    for (int id = 1; id <= count; ++id) srchMarkChanged(1, id);
}

void SearchAfterOpening(benchmark::State& state) {
    for (auto _ : state) {
        // Making and marking the boxes is left out of the time; what the marks cause in the first
        // search is in it.
        state.PauseTiming();
        fillTree(static_cast<int>(state.range()));
        state.ResumeTiming();
        benchmark::DoNotOptimize(srchStartSearch(-1, randomBox(100)));
    }
}
BENCHMARK(SearchAfterOpening)->Arg(200'000)->Unit(benchmark::kMillisecond);

void SearchAfterOneChange(benchmark::State& state) {
    fillTree(static_cast<int>(state.range()));
    for (auto _ : state) {
        // An id from 1 to the count. Its box stays the same, so the tree keeps its shape over the
        // whole run.
        srchMarkChanged(1, 1 + static_cast<int>(generator() % state.range()));
        benchmark::DoNotOptimize(srchStartSearch(-1, randomBox(3000)));
    }
}
BENCHMARK(SearchAfterOneChange)->Arg(10'000)->Arg(200'000);

const std::string linesFile = (std::filesystem::temp_directory_path() / "vorskgirdex_bench_lines").string();

void ReadLines(benchmark::State& state) {
    // The argument picks the mode for writing, 0 for "w" and 1 for "wz". Both files are opened
    // with the same "r" below.
    ToolFilePtr file = tool_open(linesFile, state.range() ? "wz" : "w");
    for (int i = 0; i < 100'000; ++i) tool_fprintf(file.get(), "part_attributes.name%d \"a value of the usual length\"\n", i);
    tool_close(file);
    std::string line;
    for (auto _ : state)
        for (file = tool_open(linesFile, "r"); tool_read_line(file.get(), line, 7);) benchmark::DoNotOptimize(line);
    std::filesystem::remove(linesFile);
}
BENCHMARK(ReadLines)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void ReadLinesOfTheLibrary(benchmark::State& state) {  // to compare with
    std::ofstream file(linesFile);
    for (int i = 0; i < 100'000; ++i) file << "part_attributes.name" << i << " \"a value of the usual length\"\n";
    // Brings the buffered text to the disk before the first pass reads it.
    file.close();
    std::string line;
    for (auto _ : state)
        for (std::ifstream lines(linesFile); std::getline(lines, line);) benchmark::DoNotOptimize(line);
    std::filesystem::remove(linesFile);
}
BENCHMARK(ReadLinesOfTheLibrary)->Unit(benchmark::kMillisecond);

void FormatLength(benchmark::State& state) {
    // Created once, so the row shows the formatting alone.
    const auto settings = units::CreateSettingsInstance(nullptr);
    for (auto _ : state) benchmark::DoNotOptimize(units::FormatUnitValue(*settings, 10, 1, 1234.5));
}
BENCHMARK(FormatLength);

}  // namespace

BENCHMARK_MAIN();
