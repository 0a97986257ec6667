// What it costs to draw the model into 3-D views, in processor time and without the picture.
//
//     bench_drawing3d [PARTS…]
//
// The exit code is 1 when a target is missed; they are checked with the usual sizes, 1,000, 10,000 and 100,000.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "voluma/query_interface.h"

namespace {

double seconds(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

struct Costs_s {
    double solids, firstView, secondView, change;
};

Costs_s measure(int count) {
    System system;
    system.NewModel();
    Ids_t parts;
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = i % 2 ? "HEA240" : "IPE400", part.group = std::to_string(i % 14);
        const Vector_c start{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * 3500.};
        parts.push_back(models().CreateBeam(part, start, start + Vector_c{3000. + i % 2000, 0, 0}));
    }
    models().CommitChanges();

    Costs_s costs;
    solids::Query_i& query = *solids::GetQueryInterface();
    query.DropSolids();
    costs.solids = seconds([&] {
        const solids::SolidMode fast(solids::ModeFittings);
        for (const int part : parts) query.sol_create(part);
    });
    query.DropSolids();
    costs.firstView = seconds([] { openShadedView(); });
    costs.secondView = seconds([] { openShadedView(); });

    std::vector<double> changes;
    for (int i = 0; i < 101; ++i)
        changes.push_back(seconds([&] { models().MoveObjects({parts[i * 7 % count]}, {0, 0, 1}), models().CommitChanges(); }));
    std::ranges::sort(changes);
    costs.change = changes[changes.size() / 2];
    return costs;
}

bool holds(const char* what, double value, double limit) {
    std::printf("%-56s%8.2f  at most %.2f%s\n", what, value, limit, value <= limit ? "" : "  MISSED");
    return value <= limit;
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<int> sizes;
    for (int i = 1; i < argc; ++i) sizes.push_back(std::max(std::atoi(argv[i]), 1));
    if (sizes.empty()) sizes = {1'000, 10'000, 100'000};

    std::vector<Costs_s> costs;
    std::printf("%10s%14s%14s%14s%14s\n", "parts", "solids, ms", "first view", "second view", "one change");
    for (const int size : sizes) {
        const Costs_s& c = costs.emplace_back(measure(size));
        std::printf("%10d%14.0f%14.0f%14.0f%14.3f\n", size, c.solids * 1000, c.firstView * 1000, c.secondView * 1000, c.change * 1000);
    }
    if (argc > 1) return 0;

    constexpr double loadingTheKit = 3;  // seconds for 100,000 parts that come as triangles and lines; see bench_graphics3d
    bool isGood = holds("growth of the first view", costs[2].firstView / costs[1].firstView, 12);
    isGood &= holds("first view over building solids and loading the kit", costs[2].firstView / (costs[2].solids + loadingTheKit), 2);
    isGood &= holds("one change over its cost among 1,000", costs[2].change / costs[0].change, 2);
    return !isGood;
}
