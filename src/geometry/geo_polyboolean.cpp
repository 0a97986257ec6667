/*
 * Moves area lists onto the integer grid of the polygon kit, runs a Boolean operation there and
 * turns the outcome back into areas. An offset and a scale for x and y link the two sides: the way
 * in adds the offset, multiplies and rounds, the way out divides and then subtracts the offset.
 * Both operands must therefore go through one grid, and the result must come back through the same
 * one. Loops have to arrive outline first, because a hole is attached to the area that was added
 * last.
 */
#include "geometry/geo_polyboolean.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "geometry/geo_offset.h"

namespace geometry {

namespace {

constexpr double gridLow = -524288, gridHigh = 524287;  // both excluded

Vector_c fromGrid(polyboolean::GridPoint_s p, const PolyBooleanGrid_t& grid) {
    // A scale this close to 0 can't be divided by, so the grid coordinates are handed out
    // unchanged.
    if (std::min(std::abs(grid.scaleX), std::abs(grid.scaleY)) <= 0.0001) return {double(p.x), double(p.y), 0};
    return Vector_c{p.x / grid.scaleX, p.y / grid.scaleY, 0} - grid.offset;
}

// Null has two meanings, told apart by `failed`: true for a point beyond the grid, false for a
// loop that PrepareContour turns down.
std::unique_ptr<polyboolean::Contour_s> makeContour(int n, const Vector_c* points, bool counterClockwise, bool& failed) {
    auto contour = std::make_unique<polyboolean::Contour_s>();
    // Must come before the casts below: converting a double that doesn't fit an int32_t is
    // undefined. A coordinate that is not a number fails the comparisons and is caught here too.
    failed = !std::all_of(points, points + std::max(n, 0), IsInPolyBooleanRange);
    if (failed) return nullptr;
    for (int i = 0; i < n; ++i)
        contour->points.push_back(
            {static_cast<int32_t>(std::floor(points[i].x + 0.5)), static_cast<int32_t>(std::floor(points[i].y + 0.5))});
    if (!polyboolean::PrepareContour(contour.get())) return nullptr;
    if (contour->counterClockwise != counterClockwise) polyboolean::InvertContour(contour.get());
    return contour;
}

}  // namespace

bool ComputePolyBooleanGridScaling(const Extrema_c& extrema, PolyBooleanGrid_t& grid) {
    if (!(Distance(extrema.min, extrema.max) > 0.0001)) return false;
    const Vector_c centre = (extrema.min + extrema.max) / 2;
    // The largest multiple of 5 that keeps half the width on the grid: half = 1000 gives 524, then
    // 520. With half = 0.2 a scale of 2621435 would put the edge right on 524287, so it drops to
    // 2621430. A half above about 104857 ends as 0, which is refused below.
    const auto scale = [](double half) {
        double whole = std::floor(gridHigh / half);
        whole -= std::fmod(whole, 5);
        return whole > 5 && whole * half >= gridHigh - 0.5 ? whole - 5 : whole;  // the outermost points must not be rounded off the grid
    };
    grid = {{-centre.x, -centre.y, 0}, scale(extrema.max.x - centre.x), scale(extrema.max.y - centre.y)};
    if (grid.scaleX > 1.0001 && grid.scaleY > 1.0001) return true;  // a width of 0 makes it not a number
    grid = {};
    return false;
}

bool IsInPolyBooleanRange(const Vector_c& p) { return p.x > gridLow && p.x < gridHigh && p.y > gridLow && p.y < gridHigh; }

bool AddOuterLoopToPolyBoolean(int n, const Vector_c* points, PolyBooleanAreas_t& areas, bool& failed) {
    auto contour = makeContour(n, points, true, failed);
    if (!contour) return false;
    if (!areas) areas = std::make_unique<polyboolean::AreaRing_s>();
    areas->areas.emplace_back().contours.push_back(std::move(contour));
    return true;
}

bool AddInnerLoopToPolyBoolean(int n, const Vector_c* points, PolyBooleanAreas_t& areas, bool& failed) {
    auto contour = makeContour(n, points, false, failed);
    if (!contour || !areas || areas->areas.empty()) return false;
    // Rounding may push a hole that touches the outline through it by a step, not further.
    const polyboolean::Contour_s& outline = *areas->areas.back().contours.front();
    failed = contour->left < outline.left - 1 || contour->right > outline.right + 1 || contour->bottom < outline.bottom - 1 ||
             contour->top > outline.top + 1;
    if (!failed) areas->areas.back().contours.push_back(std::move(contour));
    return !failed;
}

bool AddRectangleToPolyBoolean(const Extrema_c& box, PolyBooleanAreas_t& areas) {
    const Vector_c corners[] = {box.min, {box.max.x, box.min.y, 0}, box.max, {box.min.x, box.max.y, 0}};
    // makeContour sets it on each path. The caller sees one false for a box beyond the grid and
    // for one without an area.
    bool failed;
    return AddOuterLoopToPolyBoolean(4, corners, areas, failed);
}

bool AreaListToPolyBoolean(const geo_area_list_a* list, PolyBooleanAreas_t& areas, const PolyBooleanGrid_t& grid) {
    areas.reset();
    if (!list || !list->pAreas) return false;
    std::vector<Vector_c> points;
    for (auto cursor = geo_area_cursor_new(list); geo_area_cursor_next_area(cursor);) {
        for (bool inner = false; geo_area_cursor_next_loop(cursor, points); inner = true) {
            // The inverse of fromGrid. With an offset of -100 and a scale of 50, x = 103 becomes
            // 150, and 150 / 50 + 100 is 103 again.
            for (Vector_c& p : points) p = {(p.x + grid.offset.x) * grid.scaleX, (p.y + grid.offset.y) * grid.scaleY, 0};
            bool failed;
            const auto add = inner ? AddInnerLoopToPolyBoolean : AddOuterLoopToPolyBoolean;
            const bool added = add(static_cast<int>(points.size()), points.data(), areas, failed);
            if (failed) {
                areas.reset();
                return false;
            }
            // Going on would hang the holes of this area on the one added before it.
            if (!added && !inner) break;  // nothing is left of this area on the grid
        }
    }
    // Still null if no outline was added, so true does not promise a ring.
    return true;
}

bool PolyBooleanToAreaList(const polyboolean::AreaRing_s* areas, geoAreaList_t& list, const PolyBooleanGrid_t& grid) {
    if (!areas || areas->areas.empty()) return false;
    if (!list) list = geo_area_list_new();
    std::vector<Vector_c> points;
    for (const polyboolean::Area_s& from : areas->areas) {
        geo_area_a* area = nullptr;
        // The outline is the first contour, so `area` is null until it has passed
        // geo_polygon_clean. Later contours become holes, and one that doesn't pass is skipped by
        // itself.
        for (const auto& contour : from.contours) {
            PolyBooleanContourToPointArray(*contour, points, grid);
            int n = static_cast<int>(points.size());
            if (geo_polygon_clean(n, points.data())) {
                const bool inner = area;
                if (!area) area = geo_area_new(*list);
                geo_loop_add_points(*geo_loop_new(*area, inner), n, points.data());
            } else if (!area) {
                break;  // a sliver, and its holes
            }
        }
    }
    geo_area_list_update_extrema(*list);
    return true;
}

void PolyBooleanContourToPointArray(const polyboolean::Contour_s& contour, std::vector<Vector_c>& points, const PolyBooleanGrid_t& grid) {
    points.clear();
    for (const polyboolean::GridPoint_s p : contour.points) points.push_back(fromGrid(p, grid));
}

// Adds signed areas: holes count as negative because they run clockwise, the direction makeContour
// gives them.
double PolyBooleanAreaSize(const polyboolean::AreaRing_s* areas, const PolyBooleanGrid_t& grid) {
    double size = 0;
    if (!areas) return size;
    std::vector<Vector_c> points;
    for (const polyboolean::Area_s& area : areas->areas)
        for (const auto& contour : area.contours) {
            PolyBooleanContourToPointArray(*contour, points, grid);
            size += geo_polygon_signed_area_xy(static_cast<int>(points.size()), points.data());
        }
    return size;
}

bool GetPolyBooleanExtrema(const polyboolean::AreaRing_s* areas, Extrema_c& extrema) {
    if (!areas || areas->areas.empty()) return false;
    extrema = {};
    for (const polyboolean::Area_s& area : areas->areas) {
        // Relies on each stored area having at least its outline.
        const polyboolean::Contour_s& outline = *area.contours.front();
        extrema.min.x = std::min<double>(extrema.min.x, outline.left);
        extrema.min.y = std::min<double>(extrema.min.y, outline.bottom);
        extrema.max.x = std::max<double>(extrema.max.x, outline.right);
        extrema.max.y = std::max<double>(extrema.max.y, outline.top);
    }
    return true;
}

void PrintPolyBooleanAreas(const polyboolean::AreaRing_s* areas) {
    if (!areas || areas->areas.empty()) return;
    constexpr char line[] = "-------------------------------------------------\n";
    std::fputs(line, stdout);
    for (const polyboolean::Area_s& area : areas->areas) {
        std::fputs("\tPAREA\n\t\tOuter = \n", stdout);
        for (const auto& contour : area.contours) {
            for (const polyboolean::GridPoint_s p : contour->points) std::printf("\t\t%d %d\n", p.x, p.y);
            // Follows each contour, so the last heading of an area has no points under it.
            std::fputs("\t\tInner = \n", stdout);
        }
    }
    std::fputs(line, stdout);
}

bool PolyBooleanOperation(const polyboolean::AreaRing_s* a, const polyboolean::AreaRing_s* b, PolyBooleanAreas_t& result, int operation) {
    polyboolean::AreaRing_s* ring = nullptr;
    const bool done = polyboolean::Boolean(a, b, &ring, ToPolyBooleanOperation(operation)) == 0;
    // Takes ownership before success is reported, so a ring the kit hands over is freed even when
    // the operation fails.
    result.reset(ring);
    return done;
}

Extrema_c GetAreaListsExtrema(geo_area_list_a* a, geo_area_list_a* b) {
    Extrema_c both, one;
    for (geo_area_list_a* list : {a, b})
        if (list && geo_area_list_get_extrema(*list, one)) both.Add(one);
    return both.IsEmpty() ? Extrema_c{{}, {}} : both;
}

bool AreaListBooleanByPolyBoolean(geo_area_list_a* a, geo_area_list_a* b, geoAreaList_t& result, int operation) {
    PolyBooleanGrid_t grid;
    // The return value can be ignored: without a usable scaling the new grid stays at offset 0 and
    // scale 1, and the range check on each loop decides whether the operands fit.
    ComputePolyBooleanGridScaling(GetAreaListsExtrema(a, b), grid);
    PolyBooleanAreas_t kitA, kitB, kitResult;
    if (!AreaListToPolyBoolean(a, kitA, grid) || !AreaListToPolyBoolean(b, kitB, grid) ||
        !PolyBooleanOperation(kitA.get(), kitB.get(), kitResult, operation))
        return false;
    // Cleared only now, so a refusal above leaves the caller's list as it was.
    result.reset();
    // A null ring is a valid outcome, the empty one: true, with a null list.
    return !kitResult || PolyBooleanToAreaList(kitResult.get(), result, grid);
}

}  // namespace geometry
