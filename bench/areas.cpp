// Union, intersection and difference of two outlines with 1,000 corners, beside the polygon library called directly: at most twice its
// time.

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "geometry/geo_boolean.h"
#include "polyboolean/polyboolean.h"

namespace {

// Builds two jagged outlines from fixed seeds and times the same Boolean operation on them in two
// ways. One way hands the coordinates straight to geo_polygon_boolean; the other turns them into
// integer rings for the polygon library, runs its operation and frees the rings. Both take the
// operation from the range argument, so their rows can be compared pair by pair.
constexpr int corners = 1000;

// A corner moves on by less than 0.8 of a step, so corner i stays before corner i + 1 and the
// boundary cannot cross itself.
std::vector<Vector_c> outline(int seed) {  // around the origin, with a boundary that goes in and out
    std::mt19937 engine(seed);
    std::uniform_real_distribution<double> radius(3000, 5000), step(0, 0.8);
    std::vector<Vector_c> points;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * (i + step(engine)) / corners, r = radius(engine);
        points.push_back({r * std::cos(angle), r * std::sin(angle), 0});
    }
    return points;
}

polyboolean::AreaRing_s* ringOf(const std::vector<Vector_c>& points) {
    polyboolean::Contour_s* contour = nullptr;
    // The library takes whole numbers, here hundredths: 3000.456 becomes 300045, since the cast
    // cuts off the rest.
    for (const Vector_c& p : points) polyboolean::AppendVertex(&contour, {static_cast<int>(p.x * 100), static_cast<int>(p.y * 100)});
    polyboolean::PrepareContour(contour);
    polyboolean::AreaRing_s* ring = nullptr;
    polyboolean::IncludeContour(&ring, contour);
    return ring;
}

void areaLists(benchmark::State& state) {
    const std::vector<Vector_c> a = outline(1), b = outline(2);
    for (auto _ : state)
        benchmark::DoNotOptimize(geo_polygon_boolean(corners, a.data(), corners, b.data(), static_cast<int>(state.range(0))));
}

void polygonLibrary(benchmark::State& state) {
    const std::vector<Vector_c> a = outline(1), b = outline(2);
    for (auto _ : state) {
        polyboolean::AreaRing_s *first = ringOf(a), *second = ringOf(b), *result = nullptr;
        polyboolean::Boolean(first, second, &result, static_cast<int>(state.range(0)) - 1);
        // Without this each iteration would leave three rings behind. Building and freeing them
        // count in the time.
        for (auto* ring : {&first, &second, &result}) polyboolean::DeleteAreaRing(ring);
    }
}

}  // namespace

BENCHMARK(areaLists)->DenseRange(geoUnion, geoDifference)->Unit(benchmark::kMillisecond);
BENCHMARK(polygonLibrary)->DenseRange(geoUnion, geoDifference)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
