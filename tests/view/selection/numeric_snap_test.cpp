/*
 * Sets numeric locks, sends a point through the snap and compares the rounded result as text. The
 * lock values outlive a call, so the snap can also change them, and they are reset after each
 * test.
 */
#include "view/selection/numeric_snap.h"

#include <gtest/gtest.h>

#include <cmath>

#include "dialogs/frame/numeric_snap.h"
#include "support/system.h"

namespace {

class NumericSnap : public testing::Test {
protected:
    void TearDown() override { diaNumericSnapResetValues(diaSnapAll, 1); }

    std::string Snapped(Vector_c point, const dia_snap_numeric_values_t& values, const Vector_c* previous = nullptr) {
        diaNumericSnapSetValues(diaSnapAll, &values);
        // The point is a by-value parameter that the snap changes in place.
        EXPECT_TRUE(selt_apply_numeric_snap(0, previous, point, true, true));
        std::string text;
        for (const double value : {point.x, point.y, point.z}) text += (text.empty() ? "" : " ") + std::to_string(std::lround(value));
        return text;
    }

    System system;
    const Vector_c previous{100, 200, 0};
};

}  // namespace

TEST_F(NumericSnap, KeepsToRightAngles) {
    const dia_snap_numeric_values_t ortho{.lock_ortho = 1};
    EXPECT_EQ(Snapped({1100, 230, 0}, ortho, &previous), "1100 200 0");
    EXPECT_EQ(Snapped({130, 1200, 0}, ortho, &previous), "100 1200 0");
    // Offsets of 900 and 800 are nearest to the diagonal, so the larger one goes both ways:
    // 100+900 and 200+900.
    EXPECT_EQ(Snapped({1000, 1000, 0}, ortho, &previous), "1000 1100 0");
    EXPECT_EQ(Snapped({80, -800, 0}, ortho, &previous), "100 -800 0");
    EXPECT_EQ(Snapped({1100, 230, 0}, ortho), "1100 230 0") << "the first point is free";
}

TEST_F(NumericSnap, KeepsWhatIsLocked) {
    EXPECT_EQ(Snapped({1, 2, 3}, {.lock_relative = 1, .lock_x = 1, .x = 50}, &previous), "150 2 3");
    EXPECT_EQ(Snapped({300, 0, 400}, {.lock_r = 1, .r = 1000}), "600 0 800");
    // The length settles the free coordinate: the root of 10000² - 6000² - 6000² is about 5291.5.
    EXPECT_EQ(Snapped({0, 0, 9}, {.lock_x = 1, .lock_y = 1, .lock_r = 1, .x = 6000, .y = 6000, .r = 10000}), "6000 6000 5292");
    EXPECT_EQ(Snapped({500, 1, 0}, {.lock_r = 1, .lock_xy_angle = 1, .r = 100, .xy_angle = 90}), "0 100 0");
    EXPECT_EQ(Snapped({300, 400, 1}, {.lock_xz_angle = 1, .xz_angle = 45}), "300 400 500");
    // At 45 degrees a height of 100 needs 100 on the ground, along (0.6, 0.8).
    EXPECT_EQ(Snapped({3, 4, 0}, {.lock_z = 1, .lock_xz_angle = 1, .z = 100, .xz_angle = 45}), "60 80 100");

    // An upright line doesn't reach another x: the angle gives way.
    EXPECT_EQ(Snapped({1, 70, 0}, {.lock_x = 1, .lock_xy_angle = 1, .x = 50, .xy_angle = 90}), "50 70 0");
    dia_snap_numeric_values_t values;
    diaNumericSnapGetValues(&values);
    // The snap writes back to the stored values: the angle lock is dropped and the y it reached is
    // kept.
    EXPECT_EQ(values.lock_xy_angle, 0);
    EXPECT_EQ(values.y, 70);
    selt_release_numeric_locks(true);
    diaNumericSnapGetValues(&values);
    EXPECT_EQ(values.lock_x, 0);
}
