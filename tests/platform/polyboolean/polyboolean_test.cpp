/*
 * Checks the union, intersection and difference of polygons, and the cleaning of their contours,
 * against sizes that can be worked out by hand. Ring builds an operand contour by contour and
 * frees it at the end of its scope. shape() boils a ring down to a short text, and combine() runs
 * operations 0, 1 and 2 on a pair and joins the three texts, so that one string comparison covers
 * the number of areas, their holes and their size.
 */
#include "polyboolean/polyboolean.h"

#include <gtest/gtest.h>

#include <string>

using namespace polyboolean;

namespace {

struct Ring {
    AreaRing_s* ring = nullptr;
    ~Ring() { DeleteAreaRing(&ring); }
    void add(std::initializer_list<GridPoint_s> points) {
        Contour_s* contour = nullptr;
        for (const GridPoint_s p : points) AppendVertex(&contour, p);
        IncludeContour(&ring, contour);
    }
    void box(int x0, int y0, int x1, int y1) { add({{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}}); }
    // Runs round the opposite way to box(), which makes the contour a hole and its signed size
    // negative.
    void hole(int x0, int y0, int x1, int y1) { add({{x0, y0}, {x0, y1}, {x1, y1}, {x1, y0}}); }

    std::string shape() const {  // areas, holes and size: "2 areas, 1 holes, 300"
        if (!ring) return "empty";
        size_t holes = 0;
        double size = 0;
        for (const Area_s& area : ring->areas) {
            holes += area.contours.size() - 1;
            for (const auto& c : area.contours) {
                EXPECT_EQ(c->counterClockwise, c == area.contours.front());
                // Shoelace formula; j starts at the last point, so the closing edge counts too.
                // Holes subtract themselves: the frame below gives 10000 - 6400 + 400 - 100 =
                // 3900.
                for (size_t i = 0, j = c->points.size() - 1; i < c->points.size(); j = i++)
                    size += (double(c->points[j].x) * c->points[i].y - double(c->points[i].x) * c->points[j].y) / 2;
            }
        }
        return std::to_string(ring->areas.size()) + " areas, " + std::to_string(holes) + " holes, " + std::to_string(int64_t(size));
    }
};

std::string combine(const Ring& a, const Ring& b) {
    std::string all;
    for (int operation = 0; operation < 3; ++operation) {
        Ring result;
        EXPECT_EQ(Boolean(a.ring, b.ring, &result.ring, operation), 0);
        all += (operation ? " | " : "") + result.shape();
    }
    return all;
}

}  // namespace

TEST(PolyBoolean, UnionIntersectionAndDifference) {
    Ring a, b, none;
    a.box(0, 0, 100, 100);
    b.box(50, 0, 150, 100);
    EXPECT_EQ(combine(a, b), "1 areas, 0 holes, 15000 | 1 areas, 0 holes, 5000 | 1 areas, 0 holes, 5000");
    EXPECT_EQ(combine(a, none), "1 areas, 0 holes, 10000 | empty | 1 areas, 0 holes, 10000");
    EXPECT_EQ(combine(none, a), "1 areas, 0 holes, 10000 | empty | empty");
    EXPECT_EQ(combine(none, none), "empty | empty | empty");

    // Two combs whose teeth touch along whole edges: one rectangle together, nothing in common.
    Ring comb, teeth;
    comb.add({{0, 0}, {50, 0}, {50, 40}, {40, 40}, {40, 10}, {30, 10}, {30, 40}, {20, 40}, {20, 10}, {10, 10}, {10, 40}, {0, 40}});
    teeth.add({{10, 10}, {20, 10}, {20, 40}, {30, 40}, {30, 10}, {40, 10}, {40, 50}, {10, 50}});
    // The comb is 50 x 40 less two gaps of 10 x 30, so 1400; the teeth are 30 x 40 less one such
    // gap, so 900.
    EXPECT_EQ(combine(comb, teeth), "1 areas, 0 holes, 2300 | empty | 1 areas, 0 holes, 1400");

    // An island in a hole is an area of its own.
    Ring frame, plate;
    frame.box(0, 0, 100, 100);
    frame.hole(10, 10, 90, 90);
    frame.box(40, 40, 60, 60);
    frame.hole(45, 45, 55, 55);
    plate.box(-10, -10, 200, 50);
    EXPECT_EQ(frame.shape(), "2 areas, 2 holes, 3900") << "a hole belongs to the smallest area around it";
    // The plate has 210 x 60 = 12600 and covers the lower half of the frame, 1950 of 3900.
    // Together that is 12600 + 3900 - 1950 = 14550.
    EXPECT_EQ(combine(frame, plate), "1 areas, 2 holes, 14550 | 2 areas, 0 holes, 1950 | 2 areas, 0 holes, 1950");
}

TEST(PolyBoolean, HolesOfNestedFramesStayWithTheirOwn) {
    Ring frames, result;
    for (const int size : {100, 60, 20}) {
        frames.box(-size, -size, size, size);
        frames.hole(10 - size, 10 - size, size - 10, size - 10);
    }
    ASSERT_EQ(Boolean(frames.ring, nullptr, &result.ring, 0), 0);
    ASSERT_EQ(result.ring->areas.size(), 3u);
    for (const Area_s& area : result.ring->areas) {
        ASSERT_EQ(area.contours.size(), 2u);
        // Each hole was made 10 smaller than its own frame. The hole that ends at 50, put into the
        // frame that ends at 100, would differ by 50.
        EXPECT_EQ(area.contours[1]->right, area.contours[0]->right - 10);
    }
}

TEST(PolyBoolean, HoleMayTouchItsOutline) {
    Ring a, b, rest;
    // The outline has size 12, the triangle 1.5. Its corners (0, 2) and (3, 5) lie just outside:
    // the left edge is at x = 0.4 there, the upper one at y = 4.6.
    a.add({{0, 0}, {1, 1}, {6, 4}, {1, 5}});
    b.add({{3, 5}, {0, 2}, {3, 4}});
    EXPECT_EQ(Boolean(a.ring, b.ring, &rest.ring, 2), 0);
    EXPECT_EQ(rest.shape(), "1 areas, 1 holes, 11");
}

TEST(PolyBoolean, CleansContoursAndRefusesWhatIsNone) {
    struct Case {
        std::vector<GridPoint_s> points;
        size_t left;  // points after preparation, 0: refused
    };
    for (const auto& [points, left] : std::vector<Case>{
             {{{0, 0}, {0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}, 4},    // doubled points, closed again
             {{{0, 0}, {10, 0}, {30, 0}, {10, 0}, {10, 10}, {0, 10}}, 4},  // a spike
             {{{-20, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}, 4},          // a spike whose tip is the first point
             {{{0, 0}, {10, 0}, {5, 0}}, 0},
             {{{0, 0}, {10, 10}}, 0},
         }) {
        Contour_s contour{points};
        EXPECT_EQ(PrepareContour(&contour) ? contour.points.size() : 0, left);
    }

    Ring ring, result;
    EXPECT_THROW(ring.hole(0, 0, 10, 10), std::invalid_argument);
    ring.box(0, 0, 524286, 10);
    EXPECT_EQ(Boolean(ring.ring, nullptr, &result.ring, 3), 1);
    EXPECT_EQ(Boolean(ring.ring, nullptr, &result.ring, 0), 0);
    // Frees the first result before the same pointer is handed to Boolean again.
    DeleteAreaRing(&result.ring);
    ring.box(0, 20, 524287, 30);
    EXPECT_EQ(Boolean(ring.ring, nullptr, &result.ring, 0), 2) << "the grid ends before 524287";
}
