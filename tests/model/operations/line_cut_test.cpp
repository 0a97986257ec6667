/*
 * Cuts a column 3000 mm high with a line picked in a tilted work plane, and checks both the count
 * returned by cmdCreatePlaneCut and the solid that is left.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/operations/part_creation.h"
#include "support/system.h"
#include "view/libio/draw_views.h"
#include "voluma/query_interface.h"

TEST(CutWithLine, StandsOnTheWorkPlaneIn3dViewsAndTellsWhenItMisses) {
    System system;
    system.NewModel("hall", false);
    constexpr int view = 1;
    ASSERT_NE(io_get_view_mode_word(view), 0);
    db_part_s part;
    part.profile = "400*400";
    part.material = "C25/30";
    const int column = models().CreateBeam(part, {0, 0, 0}, {0, 0, 3000});
    // The plane's second axis points up, so y in the picks below is the height in the model.
    const geometry::SystemScope upright(geometry::CoordinateSystem({0, 0, 0}, {1, 0, 0}, {0, 0, 1}));
    EXPECT_EQ(cmdCreatePlaneCut({column}, {-1000, 4000, 0}, {1000, 4000, 0}, {0, 5000, 0}, view), 0) << "above it";
    EXPECT_EQ(cmdCreatePlaneCut({column}, {-1000, 2000, 0}, {1000, 2000, 0}, {500, 2000, 0}, view), 0) << "no side is told";
    // The last point tells which side goes: 2500 is above the line at 2000, so 0 to 2000 remains.
    EXPECT_EQ(cmdCreatePlaneCut({column}, {-1000, 2000, 0}, {1000, 2000, 0}, {0, 2500, 0}, view), 1);
    const solids::Solid_t rest = solids::GetQueryInterface()->sol_create(column);
    ASSERT_TRUE(rest);
    EXPECT_NEAR(rest->box.min.z, 0, 1e-6);
    EXPECT_NEAR(rest->box.max.z, 2000, 1e-6);
}
