/*
 * Feeds the snap engine with hand-made lines and checks which point or line it proposes for a
 * pointer position. A small provider hands out the lines as reference lines and leaves the other
 * sources empty, so a hit can only come from them. The first test runs a table of single results,
 * the second looks at several candidates and at picked lines.
 */
#include "view/snapping/snap_engine.h"

#include <gtest/gtest.h>

namespace {

struct Lines_c : seltPickerObjectsProviderInterface_c {
    seltLineItems_t lines;

    seltLineItems_t GetReferenceLines(const seltSnapQuery_t&) override { return lines; }
    seltPointItems_t GetReferencePoints(const seltSnapQuery_t&) override { return {}; }
    seltPointItems_t GetCenterPoints(const seltSnapQuery_t&) override { return {}; }
    seltPointItems_t GetMiddlePoints(const seltSnapQuery_t&) override { return {}; }
    seltPointItems_t GetEndPoints(const seltSnapQuery_t&) override { return {}; }
    seltLineItems_t GetGeometryLines(const seltSnapQuery_t&) override { return {}; }
    seltLineItems_t GetGraphicLines(const seltSnapQuery_t&) override { return {}; }
};

seltLineItem_t line(const Vector_c& a, const Vector_c& b, int flags = 0) { return {{a, b}, {}, flags}; }

std::vector<glSnapPoint_t> snap(const seltLineItems_t& lines, uint32_t kinds, const Vector_c& at, int index = 0) {
    Lines_c provider;
    provider.lines = lines;
    // The pointer reaches 10 units. The fixed point (300, 500, 0) is where a perpendicular starts
    // from, so on a level line along x its foot is at x = 300.
    return selt_find_snap_candidates({at, 10}, {GR_HIT_REFERENCE | kinds, Vector_c{300, 500, 0}, index}, provider);
}

}  // namespace

TEST(SnapEngine, FindsEachKindOfPoint) {
    const seltLineItem_t level = line({0, 0, 0}, {1000, 0, 0}), rising = line({0, 0, 0}, {1000, 0, 500});
    // The third point lies on the arc between its ends, which makes a half circle of radius 500
    // around the origin. It passes through (300, 400), as 300² + 400² = 500².
    const seltLineItem_t arc{{Vector_c{500, 0, 0}, Vector_c{-500, 0, 0}}, Vector_c{0, 500, 0}};
    const struct {
        const char* what;
        seltLineItems_t lines;
        uint32_t kinds;
        // Distance is measured as seen along z. On the rising line the pointer (200, 5, 0) gives
        // (200, 0, 100), straight above it, and not (160, 0, 80), which is nearer in space.
        Vector_c at;
        uint32_t kind;  // 0: nothing
        // Stays at the origin where a case gives none, which is the end expected in those cases.
        Vector_c point{};
    } cases[] = {
        {"the nearer end", {level}, GR_HIT_END, {700, 5, 0}, GR_HIT_END, {1000, 0, 0}},
        {"beside the line", {level}, GR_HIT_END, {700, 50, 0}, 0},
        {"from afar", {line({0, 0, 0}, {1000, 0, 0}, SELT_ENDS_FROM_AFAR)}, GR_HIT_END, {300, 50, 0}, GR_HIT_END, {0, 0, 0}},
        {"seen from its end", {line({0, 0, 0}, {0, 0, 900})}, GR_HIT_END | GR_HIT_MIDDLE, {3, 3, 0}, GR_HIT_END, {0, 0, 900}},
        {"middle", {rising}, GR_HIT_END | GR_HIT_MIDDLE, {400, 5, 0}, GR_HIT_MIDDLE, {500, 0, 250}},
        {"just past the end",
         {level, line({1005, -99, 0}, {1005, 99, 0})},
         GR_HIT_INTERSECTION,
         {1002, 2, 0},
         GR_HIT_INTERSECTION,
         {1005, 0, 0}},
        {"too far past it", {level, line({1020, -99, 0}, {1020, 99, 0})}, GR_HIT_INTERSECTION, {1018, 2, 0}, 0},
        {"an end is more than a crossing", {level, line({0, -99, 0}, {0, 99, 0})}, GR_HIT_END | GR_HIT_INTERSECTION, {2, 2, 0}, GR_HIT_END},
        {"line and arc", {arc, line({300, 0, 0}, {300, 900, 0})}, GR_HIT_INTERSECTION, {303, 403, 0}, GR_HIT_INTERSECTION, {300, 400, 0}},
        {"perpendicular", {level}, GR_HIT_PERPENDICULAR, {600, 5, 0}, GR_HIT_PERPENDICULAR, {300, 0, 0}},
        {"nearest", {rising}, GR_HIT_NEAR, {200, 5, 0}, GR_HIT_NEAR, {200, 0, 100}},
        {"nearest of an arc", {arc}, GR_HIT_NEAR, {303, 404, 0}, GR_HIT_NEAR, {300, 400, 0}},
        {"an end beats what is nearer", {level}, GR_HIT_NEAR | GR_HIT_END, {8, 0.1, 0}, GR_HIT_END},
        {"extension", {level}, GR_HIT_EXTENSION, {1500, 5, 0}, GR_HIT_EXTENSION, {1500, 0, 0}},
        {"two of them", {level, line({1500, 100, 0}, {1500, 900, 0})}, GR_HIT_EXTENSION, {1503, 5, 0}, GR_HIT_INTERSECTION, {1500, 0, 0}},
    };
    for (const auto& [what, lines, kinds, at, kind, point] : cases) {
        const auto found = snap(lines, kinds, at);
        // Exactly one candidate is expected, also where an end and a crossing fall together.
        ASSERT_EQ(found.size(), kind ? 1u : 0u) << what;
        if (!kind) continue;
        EXPECT_EQ(found[0].HitType, GR_HIT_OBJECT | GR_HIT_REFERENCE | kind) << what;
        EXPECT_LT(geometry::Distance(found[0].point, point), 1e-6) << what;
    }
}

TEST(SnapEngine, StepsRoundThroughThePositionsAndTurnsAPickedLine) {
    const seltLineItem_t level = line({0, 0, 0}, {1000, 0, 0});
    // The line is given twice, yet each end comes up once. The pointer is in the middle, so
    // neither end is nearer.
    const auto ends = snap({level, level}, GR_HIT_END, {500, 0, 0}, 2);
    ASSERT_EQ(ends.size(), 2u);
    // With two candidates, index 2 comes round to the first one again.
    for (const int index : {0, 1, 2}) EXPECT_EQ(selt_get_snap_result(ends, index)->point.x, index == 1 ? 0 : 1000);
    // A picked line is turned so that its second point is the end nearer to the pointer.
    EXPECT_EQ(snap({level}, GR_HIT_LINE, {200, 3, 0}).at(0).line[1].x, 0);
    EXPECT_EQ(snap({level}, GR_HIT_LINE, {800, 3, 0}).at(0).line[1].x, 1000);
}
