// Drawings: the 4,000th costs what the first did (at most 1.2 times), and eight times the parts in a plan at most ten times.

#include <benchmark/benchmark.h>

#include <ctime>

#include "platform/plana/workshop_fixture.h"

namespace {

// The fixture is meant to be run as a test. An empty body lets a benchmark make it as a plain
// object and call its methods.
struct Model_s : WorkshopDrawings {
    void TestBody() override {}
};

template <class Work>
double seconds(Work work) {
    const std::clock_t start = std::clock();
    work();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

void manyDrawings(benchmark::State& state) {
    for (auto _ : state) {
        Model_s model;
        // Counts on through all three calls of draw, so that no two drawings get the same name.
        int made = 0;
        const auto draw = [&](int count) {
            return seconds([&] {
                while (count-- > 0) model.Draw("G   [" + std::to_string(++made) + ']', [] {});
            });
        };
        // Times drawings 1 to 400, makes the next 3,200 without using their time, then times 3,601
        // to 4,000 for the growth. Seconds for 400 over 0.4 are milliseconds for one: 2 s give 5
        // ms.
        const double first = draw(400);
        draw(3200);
        state.counters["growth"] = draw(400) / first;
        state.counters["first_ms"] = first / 0.4;
    }
}
BENCHMARK(manyDrawings)->Iterations(1);

void largePlan(benchmark::State& state) {
    const auto cost = [](int parts) {
        Model_s model;
        for (int i = 0; i < parts; ++i) {
            // Forty beams in a row with gaps of 100 between them, rows 2000 apart. Building and
            // numbering stay outside the time.
            const Vector_c start{i % 40 * 3000.0, i / 40 * 2000.0, 0};
            model.Beam(start, start + Vector_c{2900, 0, 0});
        }
        model.Number();
        return seconds([&] { model.MakePlan(100); });
    };
    for (auto _ : state) {
        const double small = cost(250), large = cost(2000);
        state.counters["growth"] = large / small;
        state.counters["seconds"] = large;
    }
}
BENCHMARK(largePlan)->Iterations(1);

void densePlan(benchmark::State& state) {  // whose marks find no room beside their parts
    Model_s model;
    for (int i = 0; i < state.range(0); ++i) {
        // Beams of 600 to 649 at a spacing of 1000, rows 500 apart, leave gaps of at most 400. The
        // model is built before the loop, so the benchmark times the plan alone.
        const Vector_c start{i % 40 * 1000.0, i / 40 * 500.0, 0};
        model.Beam(start, start + Vector_c{600.0 + i % 50, 0, 0});
    }
    model.Number();
    model.Set([](drDrawing_s& d) { d.part_mark.merge = 0; });
    for (auto _ : state) model.MakePlan(100);
}
BENCHMARK(densePlan)->Arg(400)->Arg(1600)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
