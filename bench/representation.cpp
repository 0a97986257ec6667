// What it costs to colour a model by rules, in processor time, with a rendered view open.
//
//     bench_representation [SMALL LARGE]
//
// The exit code is 1 when one changed part costs more than twice as much in the large model (100,000) as in the small one (1,000).

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "base/model_library.h"
#include "corpa/objects/rules.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "groups/applied_representation.h"
#include "support/coloured_model.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/drawers/dr_records.h"
#include "view/libio/draw_views.h"

namespace {

// std::clock() counts the processor time of the process, so waiting does not add to the result.
double milliseconds(auto work) {
    const std::clock_t start = std::clock();
    work();
    return 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC;
}

struct Costs_s {
    double all, one;
};

Costs_s measure(int count) {
    System system;
    system.NewModel();
    Ids_t parts;
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = "100*100";
        part.name = i % 2 ? "POST" : "RAIL";
        // 100 along x, 100 rows along y, then the next layer up. Part 12,345 gets x = 45 * 8000, y
        // = 23 * 500 and z = 1 * 3500.
        const Vector_c start{i % 100 * 8000., i / 100 % 100 * 500., i / 10000 * 3500.};
        parts.push_back(models().CreateBeam(part, start, start + Vector_c{3000, 0, 0}));
    }
    models().CommitChanges();
    openShadedView();
    // Half of the parts are called POST. Renaming one moves it into this group or out of it, so
    // each change below also changes which rule applies to it.
    saveColourGroup("posts", {partsNamed("POST")});
    diaSetAppliedRepresentation({colourRow("posts", 2), colourRow("All", diaColorByClass)}, "");
    const double all = milliseconds([] { io_refresh_all_views(1); });

    std::vector<double> changes;
    for (int i = 0; i < 101; ++i) {
        // Takes every seventh part, starting over at the end of a small model. The record is read
        // afresh, so a part that comes up again is renamed back.
        db_part_s part = *drReadRecord<db_part_s>(parts[i * 7 % count]);
        part.name = part.name == "POST" ? "RAIL" : "POST";
        changes.push_back(milliseconds([&] {
            model::objects::Update(part);
            models().CommitChanges();
        }));
    }
    std::ranges::sort(changes);
    // The middle of 101 sorted times, index 50, which a few slow passes do not shift.
    return {all, changes[changes.size() / 2]};
}

}  // namespace

int main(int argc, char** argv) {
    // The sizes are taken from the command line only as a pair. At least 1 each, because measure()
    // divides by the count.
    const int sizes[] = {argc > 2 ? std::max(std::atoi(argv[1]), 1) : 1'000, argc > 2 ? std::max(std::atoi(argv[2]), 1) : 100'000};
    const Costs_s costs[] = {measure(sizes[0]), measure(sizes[1])};
    for (int i = 0; i < 2; ++i)
        std::printf("%8d parts: all recoloured %8.0f ms, one renamed %.3f ms\n", sizes[i], costs[i].all, costs[i].one);
    const double ratio = costs[1].one / costs[0].one;
    std::printf("one renamed, large over small: %.2f, at most 2%s\n", ratio, ratio <= 2 ? "" : "  MISSED");
    // True becomes exit code 1. The time for recolouring everything is printed but does not count
    // here.
    return ratio > 2;
}
