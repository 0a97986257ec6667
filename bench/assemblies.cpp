// What the commands on assemblies and cast units cost with many selected parts, in processor time.
//
//     bench_assemblies [PARTS]
//
// The exit code is 1 when ten times the parts take more than twelve times as long.

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "misc/objects/assembly_commands.h"
#include "misc/objects/cast_unit_commands.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

// Fills a model with equal parts, selects them and runs six commands in a row, once with the given
// count and once with ten times as many. The steps share one model and its selection, so each
// starts from what the one before it left, and their order in the table matters. main compares the
// two lists of times index by index and turns a failed step or too much growth into the exit code.
const struct {
    const char* name;
    bool (*run)(int firstPart);
} steps[] = {
    {"create cast unit", [](int) { return cmdCreateCastUnitFromSelectedObjects(); }},
    {"explode cast unit", [](int) { return cmdExplodeCastUnit(-1); }},
    {"add to assembly", [](int first) { return cmdAddToAssembly(-1, first) > 0; }},
    {"remove from cast unit", [](int) { return cmdRemoveFromCastUnit(-1); }},
    {"make into assembly", [](int) { return cmdMakeIntoAssembly({}) > 0; }},
    {"explode assembly", [](int) { return cmdExplodeAssembly(-1) > 0; }},
};

std::vector<double> measure(int count) {  // milliseconds for each step; -1: it failed
    System system;
    system.NewModel();
    int first = 0;
    for (int i = 0; i < count; ++i) {
        db_part_s part;
        part.profile = "400*300";
        part.material = "C30/37";
        // Rows of 100 parts: part 250 starts at x = 50 * 4000 = 200000 and y = 2 * 500 = 1000. i /
        // 100 must stay a division of integers, or the rows would slant.
        const Vector_c start{i % 100 * 4000., i / 100 * 500., 0};
        const int id = models().CreateBeam(part, start, start + Vector_c{3000, 0, 0});
        if (!first) first = id;
    }
    models().CommitChanges();
    selt_select_all_of_kind();

    std::vector<double> times;
    for (const auto& step : steps) {
        const std::clock_t start = std::clock();
        // A failed step still fills its place, so that times[i] belongs to steps[i] in main.
        times.push_back(step.run(first) ? 1000. * (std::clock() - start) / CLOCKS_PER_SEC : -1);
    }
    return times;
}

}  // namespace

int main(int argc, char** argv) {
    const int count = argc > 1 ? std::atoi(argv[1]) : 1000;
    const std::vector<double> few = measure(count), many = measure(10 * count);
    bool isMissed = false;
    std::printf("%-24s%10d%10d%10s\n", "ms with parts:", count, 10 * count, "growth");
    for (size_t i = 0; i < few.size(); ++i) {
        // The -1 of a failed step misses the target, and so does a time of 0, which gives no
        // ratio. With 40 ms for few, 480 ms is still met.
        const bool isMet = few[i] > 0 && many[i] > 0 && many[i] <= 12 * few[i];
        std::printf("%-24s%10.0f%10.0f%10.1f%s\n", steps[i].name, few[i], many[i], many[i] / few[i], isMet ? "" : "  MISSED");
        isMissed |= !isMet;
    }
    return isMissed;
}
