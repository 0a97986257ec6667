// The 2-D graphics kit with a wire-frame view of 100,000 parts, 20 lines each.

#include <benchmark/benchmark.h>

#include <cmath>

#include "lineara/lineara.h"
#include "pixela/raster.h"

namespace {

// Times a 2-D world of 316 x 316 = 99,856 parts: building it, painting it, picking, moving a part
// and dragging a line. The window and the segments are shared. Build throws its world away and
// clears the window, and view() builds a lasting one for whichever later benchmark asks first.
// From then on the benchmarks use the same world, including the moves made in it.
constexpr int side = 316, spacing = 10;
std::vector<dxksegment_s*> parts;
dxkwindow_s* window = nullptr;

void drawPart(double x, double y) {
    for (int i = 0; i < 20; ++i) {
        // The lines start 0.4 apart, so the last one ends at x + 8.6 and the part stays inside its
        // cell of 10.
        dxg_move(x + i * 0.4, y);
        dxg_line(x + i * 0.4 + 1, y + 8);
    }
}

void build() {
    static int number = 0;
    // A new name for each world, as Build makes many of them.
    dxkworld_s* world = dxw_createworld(("bench" + std::to_string(number++)).c_str());
    dxw_setcurrentworld(world);
    window = dxw_createwindow(world, "area");
    dxw_setwindowsize(window, 1280, 800);
    // 1.6 is 1280 / 800, so the area of 5056 x 3160 has the proportions of the window and fills
    // it.
    dxw_setwindowarea(window, 0, 0, side * spacing * 1.6, side * spacing);
    dxw_setwindoworiginal(window, 0, 0, side * spacing * 1.6, side * spacing);
    parts.clear();
    for (int i = 0; i < side * side; ++i) {
        parts.push_back(dxs_beginsegment(5, 2, i + 1));
        drawPart(i % side * spacing, i / side * spacing);
        dxs_endsegment();
    }
}

void view() {
    if (!window) build();
}

void Build(benchmark::State& state) {
    for (auto _ : state) {
        build();
        state.PauseTiming();
        dxw_deletewindow(window);
        // Tells view() that there is no world to reuse.
        window = nullptr;
        dxw_deleteworld(dxw_getcurrentworld());
        state.ResumeTiming();
    }
}
BENCHMARK(Build)->Unit(benchmark::kMillisecond);

void PaintAll(benchmark::State& state) {
    view();
    for (auto _ : state) ras_destroy(lineara::Picture(window));
}
BENCHMARK(PaintAll)->Unit(benchmark::kMillisecond);

void Pick(benchmark::State& state) {
    view();
    int i = 0;
    for (auto _ : state) {
        ++i;
        // Walks from part to part, 3 units in from the corner, which is among its lines: i = 317
        // picks at 13, 13. The second remainder starts again at the first row after the last one.
        dxp_pick_window(window, nullptr, 0, i % side * spacing + 3, i / side % side * spacing + 3, 5);
    }
}
BENCHMARK(Pick)->Unit(benchmark::kMicrosecond);

void MovePartAndFlush(benchmark::State& state) {
    view();
    int i = 0;
    for (auto _ : state) {
        dxksegment_s* part = parts[++i % parts.size()];
        // Marks the place that the part is about to leave. After the move its bounds are those of
        // the new place, and the old picture would remain.
        dxw_invalidateworld_bounding(part);
        dxs_movesegment(part, 1, 0);
        ziv_w_flush();
    }
}
BENCHMARK(MovePartAndFlush)->Unit(benchmark::kMicrosecond);

void RubberBand(benchmark::State& state) {  // erased and drawn again, as the pointer moves
    view();
    double x = 0;
    // In this mode a line drawn a second time in the same place erases itself. The mode is set
    // back so that other drawing is not affected.
    const auto band = [](double to) {
        ziv_w_setdispf(2);
        dxg_move(10, 10);
        dxg_line(to, 500);
        ziv_w_setdispf(0);
    };
    band(x);
    for (auto _ : state) {
        // Erases the band of the pass before, then draws it one unit further. This needs the band
        // drawn ahead of the loop, and the one after the loop removes the last.
        band(x);
        band(x += 1);
    }
    band(x);
}
BENCHMARK(RubberBand)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
