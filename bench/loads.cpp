// What loads and their combinations cost, in processor time: spreading loads over the bars of storeys, and walking combinations.
//
//     bench_loads
//
// The exit code is 1 when four times the combinations take more than five times as long to walk.

#include <cstdio>
#include <ctime>

#include "analysis/loads/current_load_group.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "support/system.h"

namespace {

// Three experiments run in turn, each in a System of its own: loads spread over storeys, a wall
// rebuilt at two sizes, and combinations walked at two counts. Each one fills its model, hands it
// to a newly made analysis model and times the last step alone, so the cost of building stays out
// of the figures. The results leave as plain numbers, because the System is gone when they are
// printed. The ratio of the two walks alone decides the exit code.
template <class Work>
double milliseconds(Work work, int times = 1) {
    const std::clock_t start = std::clock();
    for (int i = 0; i < times; ++i) work();
    // The factor 1000. comes first so that the whole division is done in floating point; whole
    // numbers would drop the fractions of a tick.
    return 1000. * (std::clock() - start) / CLOCKS_PER_SEC / times;
}

// The library's set takes over the new model, and Insert gives the key under which Get finds it
// there. Callers therefore hold a pointer that they do not own.
analysis::AnalysisModel_i* analyse(const char* name) {
    analysis::Analysis_i& library = *analysis::Analysis_i::Get();
    auto fresh = library.NewModel();
    fresh->SetName(name);
    return library.GetModelSet()->Get(library.GetModelSet()->Insert(std::move(fresh)));
}

struct Spread_s {
    size_t bars, loads;
    double time;
};
Spread_s spread(int storeys) {  // 18 by 18 bays, each with two beams and a wall or a loaded floor
    Ids_t objects;
    for (int i = 0; i < storeys * 18 * 18; ++i) {
        // The index runs along x first, then y, then up: i = 343 gives column 1, row 1 and storey
        // 1, a corner at (6000, 6000, 4000). Five storeys have 1620 such corners, hence 3240 beams
        // and 1620 loads.
        const Vector_c corner{i % 18 * 6000., i / 18 % 18 * 6000., i / 324 * 4000.}, x{6000, 0, 0}, y{0, 6000, 0};
        for (const Vector_c& way : {x, y}) {
            db_part_s part;
            part.profile = "IPE300";
            part.material = "S235JR";
            objects.push_back(models().CreateBeam(part, corner, corner + way));
        }
        // As 18 is even, the kind depends on the column alone: odd columns get a line along x,
        // even ones a four-cornered floor.
        const bool isWall = i % 2;
        coLoad_c load(isWall ? DB_LINE_LOAD : DB_UNIFORM_LOAD);
        load.Record().loadGroup = diaGetCurrentLoadGroup();
        load.Record().spanning = 1;
        load.Record().points = isWall ? std::vector{corner, corner + x} : std::vector{corner, corner + x, corner + x + y, corner + y};
        load.Record().magnitudes[0] = load.Record().magnitudes[1] = {0, 0, -0.005};
        load.Insert();
        objects.push_back(load.GetId());
    }
    analysis::AnalysisModel_i* const model = analyse("Storeys");
    model->AddObjects(objects, true);
    const size_t bars = model->GetBars().size();
    // A braced list is evaluated from left to right, so the loads are counted before the timed
    // call runs.
    return {bars, model->GetLoads().size(), milliseconds([&] { model->GetDecomposedLoads(4); })};
}

double rebuild(int storeys) {  // a wall of 200 bays, all at one x, whose braces end on gussets
    Ids_t objects;
    const auto add = [&objects](const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = "IPE300";
        part.material = "S235JR";
        objects.push_back(models().CreateBeam(part, a, b));
    };
    // A bay adds a column, a beam, a brace and a gusset, so 10 storeys make 8000 objects and 40
    // make 32,000.
    for (int i = 0; i < storeys * 200; ++i) {
        const Vector_c corner{0, i % 200 * 6000., i / 200 * 4000.}, y{0, 6000, 0}, z{0, 0, 4000};
        add(corner, corner + z);
        add(corner + z, corner + y + z);
        // The brace starts 320 along and 240 up, inside the plate that spans 10 to 400 both ways,
        // and so not at the foot of the column.
        add(corner + Vector_c{0, 320, 240}, corner + y + z);
        db_part_s gusset;
        gusset.profile = "PL10";
        gusset.material = "S235JR";
        const auto at = [&corner](double along, double up) { return corner + Vector_c{0, along, up}; };
        objects.push_back(models().CreatePlate(gusset, {at(10, 10), at(10, 400), at(400, 400), at(400, 10)}));
    }
    analysis::AnalysisModel_i* const model = analyse("Wall");
    model->AddObjects(objects, true);
    return milliseconds(
        [model] {
            model->RecheckStatus();
            model->GetBars();
        },
        5);
}

double walk(int count) {
    analysis::AnalysisModel_i* const model = analyse("Combined");
    LoadCombination_c made;
    made.kind = COMBINATION_ULS;
    for (int id = 1; id <= count; ++id) {
        made.name = "ULS" + std::to_string(id);
        // The factor differs for each id, from 1.0001 to 1.5 at id 5000, so no two combinations
        // are equal.
        made.SetFactors(diaGetCurrentLoadGroup(), 1, 1, 1 + id * 1e-4);
        model->InsertCombination(made, id);
    }
    return milliseconds(
        [model] {
            model->BeginCombinations();
            // The condition does the work: NextCombination fills the record and ends the loop by
            // returning false.
            for (LoadCombination_c combination; model->NextCombination(combination);) {
            }
            model->EndCombinations();
        },
        50);
}

// The System must outlive the work, and the result is returned by value before it is destroyed;
// work must not return anything that points into the model.
template <class Work>
auto inNewModel(Work work) {  // whose log takes what is printed meanwhile
    System system;
    system.NewModel();
    return work();
}

}  // namespace

int main() {
    const auto [bars, loads, time] = inNewModel([] { return spread(5); });
    std::printf("%zu loads on %zu bars: spread in %.0f ms\n", loads, bars, time);
    const double low = inNewModel([] { return rebuild(10); }), high = inNewModel([] { return rebuild(40); });
    std::printf("A wall of 8000 objects: rebuilt in %.0f ms; of 32000: in %.0f ms, %.1f times as long\n", low, high, high / low);
    const double few = inNewModel([] { return walk(1250); }), many = inNewModel([] { return walk(5000); });
    std::printf("1250 combinations: walked in %.2f ms; 5000: in %.2f ms, %.1f times as long\n", few, many, many / few);
    // Time that grows in step with the count gives a ratio of 4, so the limit of 5 leaves a
    // quarter to spare.
    return many > 5 * few;
}
