/*
 * Checks the line segments generated for drawing: the edges of a box and a pointer symbol made of
 * five lines.
 */
#include "geometry/geo_symbols.h"

#include "geometry_support.h"

using namespace geometry;

TEST(Symbols, EveryEdgeOfABoxOnce) {
    const ShapePrimitive_t box = MakeBox({1, 2, 3}, {10, 0, 0}, {0, 20, 0}, {0, 0, 30});
    // Six faces with four edges each name 24 edges, and each edge belongs to two faces, so 12
    // remain.
    const std::vector<Segment_t> edges = GetUniqueEdgeSegments(box);
    ASSERT_EQ(edges.size(), 12u);
    double length = 0;
    for (const auto& [start, end] : edges) length += Distance(start, end);
    EXPECT_EQ(length, 4 * (10 + 20 + 30));
    EXPECT_EQ(edges[0], (Segment_t{box.vertices[0], box.vertices[1]}));
}

TEST(Symbols, PointerTurnsWithItsDirection) {
    const struct {
        Vector_c direction;
        double size;
        // Offsets from the origin. The corner lies twice the size ahead, the tip as far to the
        // left of the direction; a negative size puts the tip on the right but leaves the corner
        // ahead.
        Vector_c corner, tip;
    } cases[] = {
        {{1, 0, 0}, 10, {20, 0, 0}, {20, 20, 0}}, {{0, -1, 0}, 10, {0, -20, 0}, {20, -20, 0}}, {{1, 0, 0}, -10, {20, 0, 0}, {20, -20, 0}}};
    const Vector_c origin{7, 8, 9};
    for (const auto& test : cases) {
        std::vector<Segment_t> lines;
        AddPointerSymbol(origin, test.direction, test.size, lines);
        ASSERT_EQ(lines.size(), 5u);
        expectNear(lines[0].start, origin);
        expectNear(lines[0].end, origin + test.corner);
        expectNear(lines[1].end, origin + test.tip);
        expectNear((lines[4].start + lines[4].end) / 2, origin + (test.corner + test.tip) / 2);
    }
}
