// Opening and saving a model of 100,000 parts through the commands, against the model library's own load and save.

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "model/lifecycle/open_model.h"
#include "model/lifecycle/save_model.h"
#include "support/system.h"

using namespace model::store;

namespace {

// The save and open commands are set against a bare store that loads and saves the same model, so
// the verdict is a ratio and does not hang on the speed of the machine. The order in main matters:
// the parts are made and saved first, which gives both ways of opening a file to read, and the
// bare store must be loaded before it has anything to save. Its copy goes to a file of its own.
template <class Function>
double best(int times, Function function) {
    double least = 1e9;
    for (; times > 0; --times) {
        const auto start = std::chrono::steady_clock::now();
        function();
        least = std::min(least, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return least;
}

void row(const char* what, double command, double library) {
    // A command of 3.0 s against 2.0 s in the library is 1.50 times and still good.
    std::fprintf(stderr, "%-46s %12.2f times     <= 1.5        %s  %.2f s, the library %.2f s\n", what, command / library,
                 command <= 1.5 * library ? "good" : "SLOW", command, library);
}

void createParts(Store_c& store, int count) {  // as a command makes them: each with two points and an assembly
    for (int i = 0; i < count; ++i) {
        db_point_s start, end;
        start.kind = end.kind = 3;
        // Beams fill rows of 100, then 100 rows, then the next level: i = 12345 starts at x = 45 *
        // 6000, y = 23 * 6000 and z = 3500.
        start.p = {i % 100 * 6000.0, i / 100 % 100 * 6000.0, i / 10000 * 3500.0};
        end.p = {start.p.x + 6000, start.p.y, start.p.z};
        db_assembly_s assembly;
        db_part_s part;
        part.name = "BEAM";
        part.profile = "IPE400";
        part.material = "S355J2";
        // The part holds the ids of its points and assembly, so these go in first. The assembly in
        // turn needs the id of the part, so it is stored without one and updated afterwards.
        part.start = store.Insert(start);
        part.end = store.Insert(end);
        part.assembly = store.Insert(assembly);
        assembly.mainObject = store.Insert(part);
        store.Update(assembly);
    }
    store.Journal().Commit("frame");
}

}  // namespace

int main() {
    System system;
    system.NewModel();
    createParts(Db(), 100'000);
    const double saved = best(3, [] { EXPECT_TRUE(cmdSaveModelDefault()); });
    const double opened = best(3, [&] { EXPECT_TRUE(system.OpenModel()); });

    // The second store is built on the first and declared after it, so it is destroyed before the
    // one it refers to.
    Store_c raw, definitions(raw, 2);
    const std::string copy = system / "copy.db1";
    const double load = best(3, [&] { raw.Load(system / "hall/hall.db1"); });
    const double save = best(3, [&] { raw.Save(copy); });
    row("Opening 100,000 parts", opened, load);
    row("Saving 100,000 parts", saved, save);
}
