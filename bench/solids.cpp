// Solids: how long bodies take to build, and that a cached one costs next to nothing however large the model is.

#include <benchmark/benchmark.h>

#include <vector>

#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

using namespace solids;

namespace {

// An I section of HEA300 with its roundings, 6 m long, in rows; each beam with the cuts asked for.
Body_s beam(int number, int planes, const Solid_t& cutter) {
    Body_s body;
    const double h = 145, b = 150, s = 4.25, f = 131;
    body.start = {{{{-h, -b},
                    {-f, -b},
                    {-f, -s, 2, 27, 0},
                    {f, -s, 2, 27, 0},
                    {f, -b},
                    {h, -b},
                    {h, b},
                    {f, b},
                    {f, s, 2, 27, 0},
                    {-f, s, 2, 27, 0},
                    {-f, b},
                    {-h, b}}}};
    const Vector_c at{0, 500.0 * (number % 100), 500.0 * (number / 100)};
    body.path = {{at}, {{6000, at.y, at.z}}};
    for (int i = 0; i < planes; ++i) {
        Cut_s cut;
        const double x = i ? 5900 : 100, way = i ? 1 : -1;
        cut.p[0] = {x, at.y, at.z}, cut.p[1] = {x, at.y + way, at.z}, cut.p[2] = {x + 0.3, at.y, at.z + 1};
        body.cuts.push_back(cut);
    }
    if (cutter) {
        Cut_s cut;
        cut.kind = Cut_s::Subtract;
        geoMatrix4x3_t place;
        place.t = {5900, at.y, at.z};
        cut.body = Transform(cutter, place);
        body.cuts.push_back(cut);
    }
    return body;
}

class Model_c : public SolidSource_i {
public:
    explicit Model_c(int count) : count(count) { GetQueryInterface()->SetSolidSource(this); }
    ~Model_c() override { GetQueryInterface()->SetSolidSource(nullptr); }
    bool Describe(int object, unsigned, int, int, Body_s& body, std::vector<int>&) override {
        return body = beam(object, 2, nullptr), true;
    }
    uint64_t Modification(int object) override { return object < count; }

private:
    int count;
};

void buildBeams(benchmark::State& state) {
    for (auto _ : state)
        for (int i = 0; i < 10000; ++i) benchmark::DoNotOptimize(Build(beam(i, int(state.range(0)), nullptr)));
}

void buildBeamsWithCutPart(benchmark::State& state) {
    Body_s cutter;
    cutter.start = {{{{-200, -100}, {20, -100}, {20, 100}, {-200, 100}}}};
    cutter.path = {{{0, 0, 0}}, {{500, 0, 0}}};
    const Solid_t notch = Build(cutter);
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i) benchmark::DoNotOptimize(Build(beam(i, 0, notch)));
}

void askForKnownSolids(benchmark::State& state) {  // the same thousand in a small and a large model
    Model_c model(int(state.range(0)));
    Query_i* query = GetQueryInterface();
    for (int i = 0; i < state.range(0); ++i) query->sol_create(i);
    for (auto _ : state)
        for (int i = int(state.range(0)) - 1000; i < state.range(0); ++i) benchmark::DoNotOptimize(query->sol_create(i));
}

void hideLines(benchmark::State& state) {  // a frame of beams, seen from a corner
    std::vector<Solid_t> all;
    for (int i = 0; i < 5000; ++i) all.push_back(Build(beam(i, 0, nullptr)));
    const Vector_c x{0.8, 0.6, 0}, y{-0.36, 0.48, 0.8};
    const geoTransformation_t view = geometry::CoordinateSystem({}, x, y);
    for (auto _ : state) benchmark::DoNotOptimize(HiddenLines(all, view));
}

}  // namespace

BENCHMARK(buildBeams)->ArgName("cuts")->Arg(0)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(buildBeamsWithCutPart)->Unit(benchmark::kMillisecond);
BENCHMARK(hideLines)->Unit(benchmark::kMillisecond);
BENCHMARK(askForKnownSolids)->ArgName("beams")->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
