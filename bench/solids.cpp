// Solids: how long bodies take to build, and that a cached one costs next to nothing however large the model is.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <vector>

#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

using namespace solids;

namespace {

// An I section of HEA300 with its roundings, 6 m long, in rows; each beam with the cuts asked for.
Body_s beam(int number, int planes, const Solid_t& cutter) {
    Body_s body;
    // Half measures from the middle of the section: 290 high, 300 wide, a web of 8.5, and flanges
    // of 14 between 131 and 145.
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
    // A row holds 100 beams: beam 250 lies at y = 50 * 500 = 25000 and z = 2 * 500 = 1000.
    const Vector_c at{0, 500.0 * (number % 100), 500.0 * (number / 100)};
    body.path = {{at}, {{6000, at.y, at.z}}};
    for (int i = 0; i < planes; ++i) {
        Cut_s cut;
        // The first plane stands at 100, the second at 5900. Turning the sign of way turns the
        // order of the three points, so the normal p01 x p02 points along -x at the near end and
        // +x at the far one. The 0.3 in the last point makes both planes slant. More than two
        // would only repeat the one at 5900.
        const double x = i ? 5900 : 100, way = i ? 1 : -1;
        cut.p[0] = {x, at.y, at.z};
        cut.p[1] = {x, at.y + way, at.z};
        cut.p[2] = {x + 0.3, at.y, at.z + 1};
        body.cuts.push_back(cut);
    }
    if (cutter) {
        Cut_s cut;
        cut.kind = Cut_s::Subtract;
        geoMatrix4x3_t place;
        // The cutter is described about the origin, so it is shifted to each beam's own axis.
        place.t = {5900, at.y, at.z};
        cut.body = Transform(cutter, place);
        body.cuts.push_back(cut);
    }
    return body;
}

// Stands in for a model of count beams. It is the solid source from construction to destruction,
// so it has to outlive the queries that are made on it.
class Model_c : public SolidSource_i {
public:
    explicit Model_c(int count) : count(count) { GetQueryInterface()->SetSolidSource(this); }
    ~Model_c() override { GetQueryInterface()->SetSolidSource(nullptr); }
    // Describes an object afresh from its number alone, with both slanted end cuts.
    bool Describe(int object, unsigned, int, int, Body_s& body, std::vector<int>&) override {
        body = beam(object, 2, nullptr);
        return true;
    }
    // Answers 1 below count and 0 from there on, the same at each call, so no object looks
    // modified between two questions.
    uint64_t Modification(int object) override { return object < count; }

private:
    int count;
};

// One iteration is 10,000 beams, and describing them is timed along with building them: 1000 ms
// would mean 0.1 ms for each.
void buildBeams(benchmark::State& state) {
    for (auto _ : state)
        for (int i = 0; i < 10000; ++i) benchmark::DoNotOptimize(Build(beam(i, int(state.range(0)), nullptr)));
}

void buildBeamsWithCutPart(benchmark::State& state) {
    Body_s cutter;
    cutter.start = {{{{-200, -100}, {20, -100}, {20, 100}, {-200, 100}}}};
    cutter.path = {{{0, 0, 0}}, {{500, 0, 0}}};
    // Built once, outside the timing. Moved by beam() it reaches from x = 5900 to 6400 and so
    // takes its piece out of the last 100 mm of the beam.
    const Solid_t notch = Build(cutter);
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i) benchmark::DoNotOptimize(Build(beam(i, 0, notch)));
}

void buildWithManyCuts(benchmark::State& state) {  // one beam, notched from both sides all along
    Body_s body = beam(0, 0, nullptr);
    for (int i = 0; i < state.range(0); ++i) {
        // Cuts are spread evenly, each in the middle of its share: 20 of them stand at 150, 450,
        // 750 and so on, by turns on the negative and the positive z side.
        const double x = 6000 * (i + 0.5) / double(state.range(0)), side = i % 2 ? 1 : -1;
        Body_s cutter;
        cutter.start = {{{{-150, -8, 2, 3, 0}, {150, -8, 2, 3, 0}, {150, 8, 2, 3, 0}, {-150, 8, 2, 3, 0}}}};
        cutter.path = {{{x, 0, side * 100}}, {{x + 4, 0, side * 200}}};
        cutter.up = {1, 0, 0};
        Cut_s& cut = body.cuts.emplace_back();
        cut.kind = Cut_s::Subtract;
        // The cutters are finished before the timed loop, which then measures the beam with all
        // its cuts.
        cut.body = Build(cutter);
        cut.source = i + 1;
    }
    for (auto _ : state)
        if (const Solid_t solid = Build(body); !solid || solid->flags & SolidCutLeftOut) state.SkipWithError("a cut failed");
}

// Flats, tubes and I sections at 90 angles, cut off by their like, notched flush, and coped by their like at 45 degrees. The median is to
// stay under 1 ms.
void cutDetails(benchmark::State& state) {
    // A rectangle from its half measures, with the same rounding at all four corners; 0 leaves
    // them sharp.
    const auto rounded = [](double y, double z, double r) {
        return std::vector<OutlinePoint_s>{{-y, -z, 2, r}, {y, -z, 2, r}, {y, z, 2, r}, {-y, z, 2, r}};
    };
    // A second loop is the inner edge of a tube: 50 and 45 give a square one with a wall of 5.
    // Where the radius equals the half measure, as with 57.15, the square becomes a circle.
    const Outline_s sections[] = {{{rounded(100, 10, 0)}},
                                  {{rounded(50, 50, 10), rounded(45, 45, 5)}},
                                  {{rounded(57.15, 57.15, 57.15), rounded(52.15, 52.15, 52.15)}},
                                  beam(0, 0, nullptr).start};
    std::vector<std::pair<Solid_t, Solid_t>> details;
    for (const Outline_s& section : sections)
        for (int degrees = 0; degrees < 90; ++degrees) {
            const Vector_c x{std::cos(degrees * M_PI / 180), std::sin(degrees * M_PI / 180), 0}, y{-x.y, x.x, 0};
            const auto bar = [&](const Outline_s& outline, const Vector_c& from, const Vector_c& to) {
                Body_s body;
                body.start = outline;
                body.path = {{from}, {to}};
                body.accuracy = int(state.range(0));
                return Build(body);
            };
            const Solid_t part = bar(section, {}, x * 1000);
            // The cutter has the same section on the same axis, so all its long faces coincide
            // with those of the part while it takes off the last 100 mm.
            details.emplace_back(part, bar(section, x * 900, x * 1100));
            // The shift lays the outer face of the cutter into that of the part. For the flat the
            // first point has y = -100, which gives 100 - 25 = 75, and a cutter of 25 to either
            // side then reaches from 50 to 100.
            details.emplace_back(part, bar({{rounded(25, 150, 0)}}, x * 400 + y * (-section.loops[0][0].y - 25),
                                           x * 500 + y * (-section.loops[0][0].y - 25)));
            // From (700, -300) to (1300, 300) the cutter crosses the axis at 45 degrees, just at
            // the end of the part. It takes the outer loop only, so the cutter of a tube is solid.
            details.emplace_back(part, bar({{section.loops[0]}}, x * 700 - y * 300, x * 1300 + y * 300));
        }
    std::vector<double> times;
    for (auto _ : state)
        for (const auto& [part, cutter] : details) {
            // This is processor time, so waiting for other programs does not count.
            const std::clock_t start = std::clock();
            if (!Subtract(part, cutter)) state.SkipWithError("a cut failed");
            times.push_back(1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC);
        }
    std::ranges::sort(times);
    // One pass gives 4 * 90 * 3 = 1080 times, so the list is not empty here; of an even number
    // this takes the upper middle one, times[540].
    state.counters["median_ms"] = times[times.size() / 2];
    state.counters["longest_ms"] = times.back();
}

void askForKnownSolids(benchmark::State& state) {  // the same thousand in a small and a large model
    Model_c model(int(state.range(0)));
    Query_i* query = GetQueryInterface();
    // Asks for every solid once before the timing, so that the loop below meets only known ones.
    for (int i = 0; i < state.range(0); ++i) query->sol_create(i);
    // Takes the last thousand, 9000 to 9999 of 10,000; a model of fewer than 1000 would give
    // negative numbers.
    for (auto _ : state)
        for (int i = int(state.range(0)) - 1000; i < state.range(0); ++i) benchmark::DoNotOptimize(query->sol_create(i));
}

void hideLines(benchmark::State& state) {  // a frame of beams, seen from a corner
    std::vector<Solid_t> all;
    for (int i = 0; i < 5000; ++i) all.push_back(Build(beam(i, 0, nullptr)));
    // Both are of length 1 and at right angles: -0.288 + 0.288 + 0 = 0.
    const Vector_c x{0.8, 0.6, 0}, y{-0.36, 0.48, 0.8};
    const geoTransformation_t view = geometry::CoordinateSystem({}, x, y);
    for (auto _ : state) benchmark::DoNotOptimize(HiddenLines(all, view));
}

}  // namespace

BENCHMARK(buildBeams)->ArgName("cuts")->Arg(0)->Arg(2)->Unit(benchmark::kMillisecond);
BENCHMARK(buildBeamsWithCutPart)->Unit(benchmark::kMillisecond);
BENCHMARK(buildWithManyCuts)->ArgName("cuts")->Arg(20)->Arg(200)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(cutDetails)->ArgName("accuracy")->Arg(0)->Arg(-1)->Unit(benchmark::kMillisecond);
BENCHMARK(hideLines)->Unit(benchmark::kMillisecond);
BENCHMARK(askForKnownSolids)->ArgName("beams")->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
