// Get and Modify of one object's user-defined attributes may cost twice as much with 100,000 parts as with 1,000. Modify of all may cost
// twice what it does to change their material.

#include <benchmark/benchmark.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "beam_1";

int openWithBeams(System& system, int64_t count) {  // the last of them
    system.NewModel();
    int id = 0;
    for (int i = 0; i < count; ++i) {
        db_part_s beam;
        beam.profile = "HEA300";
        beam.material = "S235JR";
        const Vector_c start{i % 300 * 6000.0, i / 300 * 1000.0, 0};
        id = models().CreateBeam(beam, start, start + Vector_c{5000, 0, 0});
    }
    models().CommitChanges();
    drive::RunAction("PartProperties");
    system.Press("part_attrib", "more");
    return id;
}

void getAndModifyOne(benchmark::State& state) {
    System system;
    const int beam = openWithBeams(system, state.range(0));
    selt_select_object(SELT_ADD, beam, 0, SEL_PART);
    int round = 0;
    const auto change = [&] {
        system.Press(dialog, "get_button");
        drive::Type(dialog, "comment", std::to_string(++round));
        system.Press(dialog, "modify_button");
    };
    change();  // the step after a huge one pays for that, once
    for (auto _ : state) change();
    if (std::string text; !models().GetAttribute(beam, "comment", text) || text != std::to_string(round)) state.SkipWithError("not stored");
}

void modifyAll(benchmark::State& state, const char* kitDialog, const char* field, const char* button) {
    System system;
    openWithBeams(system, state.range(0));
    drive::RunAction("SelectAll");
    system.Press("part_attrib", "all_values");
    drive::Type(kitDialog, field, "S355JR");
    for (auto _ : state) system.Press(kitDialog, button);
}

}  // namespace

BENCHMARK(getAndModifyOne)->Arg(1000)->Arg(100000)->Iterations(200)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(modifyAll, comment, dialog, "comment", "modify_button")->Arg(20000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(modifyAll, material, "part_attrib", "material", "modify")->Arg(20000)->Iterations(1)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
