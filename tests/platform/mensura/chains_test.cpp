/*
 * Checks that SortAlong returns point indices ordered along a direction and drops point 0, which
 * shares x = 300 with point 2 but lies farther off.
 */
#include "mensura/chains.h"

#include <gtest/gtest.h>

using namespace dimensioning;

TEST(Chains, MeasurePointsInOrder) {
    const std::vector<Vector_c> points{{300, 50, 0}, {0, 0, 0}, {300, 10, 0}, {900, 0, 0}, {600, 20, 0}};
    EXPECT_EQ(SortAlong(points, {2, 0, 0}), (std::vector<int>{1, 2, 4, 3})) << "of two points at one place the one near the line";
    EXPECT_EQ(SortAlong(points, {-1, 0, 0}), (std::vector<int>{3, 4, 2, 1}));
    EXPECT_TRUE(SortAlong({}, {1, 0, 0}).empty());
}
