// What it costs to select, with a wire-frame and a rendered view open; in processor time and without the pictures.
//
//     bench_selecting [PARTS PARTS]
//
// The exit code is 1 when a target is missed. The second size is ten times the first: usually 10,000 and 100,000.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <vector>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

double seconds(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

struct Costs_s {
    double all, none, click;
};

Costs_s measure(int count) {
    constexpr int clicks = 200;
    System system;
    system.NewModel();
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = "IPE400";
        const Vector_c start{i % 100 * 8000., i / 100 * 500., 0};
        models().CreateBeam(part, start, start + Vector_c{3000. + i % 2000, 0, 0});
    }
    models().CommitChanges();
    openShadedView();
    optOptions_c::Get().SetBool("QZ_DISPLAY_DIMENSIONS_WHEN_SELECTING_OBJECTS", true);

    Costs_s costs;
    costs.all = seconds(selt_select_all_selectable);
    costs.none = seconds(selt_unselect_all);
    std::vector<double> times;
    for (int i = 0; i < clicks; ++i)
        times.push_back(seconds([=] { fenestra::drive::Click("View_01 window_1", 1500 + i % 2 * 8000, 590); }));
    std::ranges::sort(times);
    costs.click = times[clicks / 2];
    return costs;
}

}  // namespace

int main(int argc, char** argv) {
    const int sizes[] = {argc > 2 ? std::atoi(argv[1]) : 10'000, argc > 2 ? std::atoi(argv[2]) : 100'000};
    const Costs_s costs[] = {measure(sizes[0]), measure(sizes[1])};
    std::printf("%10s%16s%16s%12s\n", "parts", "select all, ms", "unselect all", "one click");
    for (const int i : {0, 1})
        std::printf("%10d%16.0f%16.0f%12.3f\n", sizes[i], costs[i].all * 1000, costs[i].none * 1000, costs[i].click * 1000);
    const double growth = costs[1].all / costs[0].all;
    std::printf("growth of selecting all %.1f, at most 12%s\n", growth, growth <= 12 ? "" : "  MISSED");
    return growth > 12;
}
