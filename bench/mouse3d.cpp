// What the mouse costs in a 3-D view among 1,000 and 100,000 parts, in processor time and without the picture.
// The exit code is 1 when a target is missed.

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/mouse3d/pick_hits.h"
#include "view/snapping/snap_toolbar.h"

namespace {

// The same sweep of the mouse is timed in a small and a large model, first idle and then while a
// command waits for points with snapping on. The beams under the sweep lie in the same places in
// both models, so the difference comes from the rest of the parts. Snapping and the command are
// started only after the idle sweep, which must not pay for them.
struct Costs_s {
    double hover, picking;  // milliseconds for a move
};

double millisecondsOfMove(ViewMouse& mouse) {  // along the second beam
    constexpr int moves = 200;
    int hits = 0;
    const std::clock_t start = std::clock();
    for (int i = 0; i < moves; ++i) {
        // The sweep goes from x = 8000 to 10985, within the length of the beams there, and jumps
        // between the rows at y = 0, 500, 1000 and 1500.
        mouse.Move(mouse.At({8000 + 15.0 * i, i % 4 * 500.0, 0}));
        hits += !glGetPickHits().empty();
    }
    const double spent = 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC;
    // At least 101 of the 200 moves must hit something. Otherwise a huge time is returned, so that
    // a sweep over empty space in the large model misses its target.
    return hits > moves / 2 ? spent / moves : 1e9;
}

Costs_s measure(int count) {
    System system;
    system.NewModel();
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = i % 2 ? "HEA240" : "IPE400";
        // 1,000 parts fill ten rows of one layer; 100,000 fill ten layers, each 3500 below the
        // last.
        const Vector_c start{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * -3500.};
        models().CreateBeam(part, start, start + Vector_c{3000, 0, 0});
    }
    models().CommitChanges();
    const int view = openShadedView();
    // The view is aimed at the middle of the area that the sweep covers.
    lookAt(view, {9500, 750, 0}, geometry::Normalised({0.5, 0.8, -0.4}), 10);
    ViewMouse mouse(view);
    Costs_s costs;
    costs.hover = millisecondsOfMove(mouse);
    diaSetSnapSettings({.geometry_tb = 1, .mid_tb = 1, .near_tb = 1, .free_tb = 1}, false);
    fenestra::drive::RunAction("CreateBeam");
    costs.picking = millisecondsOfMove(mouse);
    fenestra::drive::RunAction("Interrupt");
    return costs;
}

}  // namespace

int main() {
    const Costs_s few = measure(1'000), many = measure(100'000);
    std::printf("%-28s%10s%10s\n", "ms for a move among", "1,000", "100,000");
    std::printf("%-28s%10.3f%10.3f\n%-28s%10.3f%10.3f\n", "idle", few.hover, many.hover, "picking, with snapping", few.picking,
                many.picking);
    // The stricter limit counts: 0.4 ms in the small model allows 2 ms in the large one, while 2
    // ms allows 5 and not 10.
    const bool isGood = many.picking <= std::min(5.0, 5 * few.picking) && many.hover <= 5;
    std::printf("at most 5 ms, and 5 times as much among 100,000%s\n", isGood ? "" : ": MISSED");
    return !isGood;
}
