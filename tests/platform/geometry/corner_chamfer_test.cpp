/*
 * Cuts and rounds the corners of outlines and checks the result mostly by its area, since the
 * exact points depend on how finely arcs are divided. Expected areas come from plain geometry: the
 * full outline less what the corner takes. Other cases look at the number of points and at the
 * direction of the turns.
 */
#include "geometry/corner_chamfer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"

using namespace geometry;

namespace {
// Sums the cross products of neighbouring points, the last one with the first. The result is
// positive for an outline that runs counterclockwise, as the ones here do, and z is ignored.
double area(const std::vector<ChamferedPoint_s>& points) {
    double twice = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector_c &a = points[i].p, &b = points[(i + 1) % points.size()].p;
        twice += a.x * b.y - b.x * a.y;
    }
    return twice / 2;
}
}  // namespace

TEST(CornerChamfer, TableOfCorners) {
    constexpr double pi = std::numbers::pi;
    struct Case_s {
        int type;
        double x, y, taken;  // from a square of 100
    };
    // A line of 20 by 10 takes a triangle of 100, a square notch the whole 200. A rounding of 20
    // takes about 86, the square less a quarter disc, and a hollow the quarter disc itself, about
    // 314. The 500 is reduced to 100, the length of the edges, and a negative size takes nothing.
    for (const Case_s& c : {Case_s{CornerSharp, 10, 10, 0},
                            {CornerLine, 20, 10, 100},
                            {CornerRounding, 20, 0, 400 * (1 - pi / 4)},
                            {CornerHollow, 20, 0, 400 * pi / 4},
                            {CornerSquare, 20, 10, 200},
                            {CornerSquareParallel, 20, 10, 200},
                            {CornerRounding, 500, 0, 10000 * (1 - pi / 4)} /* reduced to what fits */,
                            {CornerRounding, -5, 0, 0}}) {
        const std::vector<Corner_s> square{{{0, 0, 0}}, {{100, 0, 0}}, {{100, 100, 0}, c.type, c.x, c.y}, {{0, 100, 0}}};
        EXPECT_NEAR(area(ApplyChamfers(square, true, 0.001)), 10000 - c.taken, 1) << c.type << " " << c.x;
    }
    // The corner lies on the arc between its neighbours: half a disc on a square
    const std::vector<Corner_s> arch{{{0, 0, 0}}, {{100, 0, 0}}, {{100, 100, 0}}, {{50, 150, 0}, CornerArcPoint, 0, 0}, {{0, 100, 0}}};
    // The arc through the three upper points has a radius of 50, which adds about 3927.
    EXPECT_NEAR(area(ApplyChamfers(arch, true, 0.001)), 10000 + pi * 2500 / 2, 1);
    // Neighbours share an edge that is too short for both
    const std::vector<Corner_s> slot{{{0, 0, 0}, 2, 30, 0}, {{200, 0, 0}, 2, 30, 0}, {{200, 40, 0}, 2, 30, 0}, {{0, 40, 0}, 2, 30, 0}};
    // Two roundings of 30 don't fit on an edge of 40, so each becomes 20. The four together take 4
    // * 400 * (1 - pi / 4), about 343.
    EXPECT_NEAR(area(ApplyChamfers(slot, true, 0.001)), 8000 - 1600 * (1 - pi / 4), 1);
}

TEST(CornerChamfer, NotchesOfAnyAngleStayWithinTheOutline) {  // square to edges that are nearly one they would be 800 deep
    const std::vector<Corner_s> wide{{{0, 0, 0}}, {{100, -8, 0}, CornerSquare, 20, 20}, {{200, 0, 0}}, {{200, 60, 0}}, {{0, 60, 0}}};
    // The outline is 200 * 60 plus a flat triangle of 200 * 8 / 2, together 12800. The notch may
    // change that only slightly.
    EXPECT_NEAR(area(ApplyChamfers(wide, true, 0.1)), 12800, 100);
    const std::vector<Corner_s> pointed{{{0, 0, 0}, CornerSquare, 10, 80}, {{200, 0, 0}}, {{200, 100, 0}}};
    // The sine of the corner's angle is 100 / sqrt(200² + 100²), the root of 0.2. The triangle
    // between 10 and 80 along the edges thus has an area of about 179.
    EXPECT_NEAR(area(ApplyChamfers(pointed, true, 0.1)), 10000 - 10 * 80 * std::sqrt(0.2) / 2, 1) << "a plain cut";
}

TEST(CornerChamfer, AnArcOfAThousandKilometresHasNoMillionChords) {
    const std::vector<Corner_s> arc{{{0, 0, 0}}, {{5e8, 5e8, 0}, CornerArcPoint}, {{1e9, 0, 0}}};
    // With a radius of 5e8 a tolerance of 0.1 alone would need some 78,500 chords, so the number
    // has to be limited apart from it.
    EXPECT_LT(ApplyChamfers(arc, false, 0.1).size(), 10000u);
}

TEST(CornerChamfer, LeavesTheNextEdgeAlone) {
    for (const double top : {130., 70.}) {  // an arc over the square, or into it
        std::vector<Corner_s> plain{{{0, 0, 0}}, {{100, 0, 0}}, {{100, 100, 0}}, {{50, top, 0}, CornerArcPoint}, {{0, 100, 0}}};
        const std::vector<ChamferedPoint_s> expected = ApplyChamfers(plain, true, 0.1);
        // Corners 2 and 4 are the ends of the arc. Asking for a rounding there must change neither
        // the number of points nor the area.
        for (const int corner : {2, 4}) {
            plain[corner].chamfer = CornerRounding;
            plain[corner].x = 20;
        }
        const std::vector<ChamferedPoint_s> points = ApplyChamfers(plain, true, 0.1);
        ASSERT_EQ(points.size(), expected.size()) << top;
        EXPECT_NEAR(area(points), area(expected), 1e-6) << top << ": what meets an arc stays sharp";
    }
    std::vector<Corner_s> square{{{0, 0, 0}}, {{100, 0, 0}}, {{100, 100, 0}}, {{0, 100, 0}}};
    for (Corner_s& corner : square) corner = {corner.p, CornerLineAndArc, 40, 40};
    const std::vector<ChamferedPoint_s> points = ApplyChamfers(square, true, 0.1);
    for (size_t i = 0, n = points.size(); i < n; ++i) {
        const Vector_c &a = points[i].p, &b = points[(i + 1) % n].p, &c = points[(i + 2) % n].p;
        // A counterclockwise outline that only turns left has no negative cross product. Cuts from
        // two corners that overlapped on an edge would make it run back.
        EXPECT_GT(Cross(b - a, c - b).z, -1e-6) << "the outline turns back at " << b.x << ' ' << b.y;
    }
}
