/*
 * Checks that a scoped work plane governs the point and direction conversions, and that its end
 * restores the former system.
 */
#include "geometry/current_system.h"

#include <gtest/gtest.h>

#include "geometry/vector_math.h"

TEST(CurrentSystem, ConvertsBothWaysAndReturnsToTheOneBefore) {
    // A work plane turned by 90 degrees about z, its origin aside.
    const geoTransformation_t turned = geometry::CoordinateSystem({100, 20, 3}, {0, 1, 0}, {-1, 0, 0});
    {
        const geometry::SystemScope scope(turned);
        // 100 - 1, 20 + 10 and 3: ten along the turned x axis, one along y.
        EXPECT_EQ(geometry::ToGlobal({10, 1, 0}), (Vector_c{99, 30, 3}));
        EXPECT_EQ(geometry::ToLocal({99, 30, 3}), (Vector_c{10, 1, 0}));
        EXPECT_EQ(geometry::DirectionToLocal({0, 5, 1}), (Vector_c{5, 0, 1}));
    }
    EXPECT_EQ(geometry::ToGlobal({10, 1, 0}), (Vector_c{10, 1, 0}));
}
