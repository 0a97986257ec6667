// Area Booleans of two polygons with 1,000 corners each: the area lists of the system beside the polygon kit alone. They may take twice
// as long, with the way onto the grid and back and every input vertex put back in its place.

#include <benchmark/benchmark.h>

#include <cmath>
#include <numbers>
#include <random>

#include "geometry/geo_polyboolean.h"
#include "geometry/geo_restored_boolean.h"

using namespace geometry;

namespace {

// Jagged: every other corner lies inward. Or smooth, as an outline of arcs.
std::vector<Vector_c> outline(int corners, bool jagged, const Vector_c& centre) {
    std::mt19937 engine(static_cast<unsigned>(corners));
    std::vector<Vector_c> points;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        const double radius = 5000 * (jagged ? std::uniform_real_distribution<double>(0.8, 1)(engine) : 1);
        points.push_back(centre + Vector_c{radius * std::cos(angle), radius * std::sin(angle), 0});
    }
    return points;
}

geoAreaList_t listOf(const std::vector<Vector_c>& points) {
    return geo_area_list_from_polygon(static_cast<int>(points.size()), points.data());
}

const Vector_c other{1234, 567, 0};

void kitAlone(benchmark::State& state) {  // from coordinates on the grid to contours on the grid
    PolyBooleanGrid_t grid{{-other.x / 2, -other.y / 2, 0}, 90, 90};
    std::vector<Vector_c> points[] = {outline(1000, state.range(0), {}), outline(1000, state.range(0), other)};
    for (auto& loop : points)
        for (Vector_c& p : loop) p = (p + grid.offset) * grid.scaleX;
    for (auto _ : state) {
        PolyBooleanAreas_t areas[2], result;
        bool failed;
        for (int i = 0; i < 2; ++i) AddOuterLoopToPolyBoolean(1000, points[i].data(), areas[i], failed);
        PolyBooleanOperation(areas[0].get(), areas[1].get(), result, static_cast<int>(state.range(1)));
        benchmark::DoNotOptimize(result);
    }
}

void areaLists(benchmark::State& state) {
    const geoAreaList_t a = listOf(outline(1000, state.range(0), {})), b = listOf(outline(1000, state.range(0), other));
    for (auto _ : state) {
        geoAreaList_t result;
        AreaListBooleanByPolyBooleanRestored(a.get(), b.get(), result, 0.25, static_cast<int>(state.range(1)));
        benchmark::DoNotOptimize(result);
    }
}

void coplanarTiles(benchmark::State& state) {  // a floor of square tiles becomes one face
    std::vector<PolygonWithHoles_c> tiles;
    for (int x = 0; x < state.range(0); ++x)
        for (int y = 0; y < state.range(0); ++y) {
            const Vector_c at{x * 300.0, y * 300.0, 3000};
            tiles.push_back({Polygon_c({at, at + Vector_c{300, 0, 0}, at + Vector_c{300, 300, 0}, at + Vector_c{0, 300, 0}}), {}});
        }
    for (auto _ : state) benchmark::DoNotOptimize(UniteCoplanarPolygons(tiles));
}

const auto outlines = {std::vector<int64_t>{0, 1}, {geoUnion, geoIntersection, geoDifference}};
BENCHMARK(kitAlone)->ArgsProduct(outlines)->ArgNames({"jagged", "operation"})->Unit(benchmark::kMicrosecond);
BENCHMARK(areaLists)->ArgsProduct(outlines)->ArgNames({"jagged", "operation"})->Unit(benchmark::kMicrosecond);
BENCHMARK(coplanarTiles)->Arg(10)->Arg(60)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
