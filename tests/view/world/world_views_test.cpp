/*
 * Checks the worlds in which views are drawn: which one is current, how points pass between view
 * and work plane, moving, rotating, and the display contexts handed to the drawers. The fixture
 * opens view 3 and makes it current. Tests change its record through the model and then ask the
 * world functions, which must have followed. The last test needs no model and asks for the cached
 * view record directly.
 */
#include "view/world/world_views.h"

#include <gtest/gtest.h>

#include "corpa/model/model.h"
#include "geometry/geo_transformation.h"
#include "support/system.h"
#include "view/dgl/world_contexts.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/view_moves.h"

namespace {

class Worlds : public testing::Test {
protected:
    void SetUp() override {
        system.NewModel();
        system.OpenView(3);
        ASSERT_TRUE(wrld_set_current_world(3));
    }
    template <class Change>
    static void ChangeView(Change change) {
        applView_t view;
        // If the record can't be read, this returns before anything is written.
        ASSERT_TRUE(applGetViewRecord(view, 3));
        change(view);
        ASSERT_TRUE(model::Model_i::Get()->UpdateView(view));
    }

    System system;
};

// Gives the projection, then the rotations about z and x in whole degrees.
std::string angles() {
    applView_t view;
    applGetViewRecord(view, 3);
    return std::to_string(view.projection) + " " + std::to_string(std::lround(view.rotate_z)) + " " +
           std::to_string(std::lround(view.rotate_x));
}

}  // namespace

TEST_F(Worlds, KeepTheCurrentViewUntilThereIsAnother) {
    // View 8 isn't open. The call fails and leaves view 3 current.
    EXPECT_FALSE(wrld_set_current_world(8));
    EXPECT_EQ(wrld_get_current_world(), 3);
    double up = 5, down = 5;
    EXPECT_FALSE(wrld_get_view_depths(8, up, down));
    // On failure both depths are set to zero and don't keep the 5 they came with.
    EXPECT_EQ(up + down, 0);
    ChangeView([](applView_t& view) { view.depth_up = 700; });
    EXPECT_TRUE(wrld_get_view_depths(3, up, down));
    EXPECT_EQ(up, 700) << "the drawers' copy follows the row";
}

TEST_F(Worlds, ConvertPointsBetweenTheirSystems) {
    ChangeView([](applView_t& view) {
        // Setting the view's system goes through the current one, which this puts back when the
        // change is done.
        const geometry::SystemScope restored(geometry::Current());
        geo_set_transformation_by_three_global_points({1000, 0, 0}, {1000, 1, 0}, {1000, 0, 1});  // looks along x
        view.view_system = view.display_system = geometry::Current();
        view.projection = 1;
    });
    const geometry::SystemScope local(geometry::Current());
    // From here points are given in a plane 500 above the global one.
    geo_set_transformation_by_three_global_points({0, 0, 500}, {1, 0, 500}, {0, 1, 500});

    Vector_c point[] = {{1200, 10, 20}};
    ASSERT_TRUE(wrld_points_to_view_coordinates(3, point));
    // The point is (1200, 10, 520) globally. The view has global y as its x, global z as its y,
    // and looks along x from 1000, which gives 10, 520 and 200.
    EXPECT_EQ(point[0], (Vector_c{10, 520, 200}));
    ASSERT_TRUE(wrld_points_from_view_coordinates(3, point));
    EXPECT_NEAR(point[0].x, 1200, 1e-6);
    EXPECT_NEAR(point[0].z, 20, 1e-6);
    EXPECT_FALSE(wrld_points_to_view_coordinates(8, point));

    // The line of sight lies in the work plane, so it doesn't meet the plane in one point.
    EXPECT_FALSE(wrld_project_points_to_work_plane(3, point)) << "seen along the plane";
    EXPECT_TRUE(wrld_rotate_view(3, 0, 0));
}

TEST_F(Worlds, ShowTheModelWhereTheyHaveMoved) {
    const auto height = [] {  // of the work area that the depth leaves
        applView_t view;
        applGetViewRecord(view, 3);
        const double plane = view.view_system.toGlobal.t.z;
        // The height common to the box and the depth range around the plane. It would shrink if
        // the view moved out of its box and the box didn't follow.
        return std::min(view.box_max.z, plane + view.depth_up) - std::max(view.box_min.z, plane - view.depth_down);
    };
    ChangeView([](applView_t& view) {
        view.depth_up = view.depth_down = 500;
        view.box_min = {0, 0, -500};
        view.box_max = {9000, 9000, 500};
    });
    // The moves add up, so the plane stands at 6000, 0 and 3000. Only the first leaves the box,
    // which grows to 6000 + 500; the others stay inside it.
    for (const double by : {6000, -6000, 3000}) {
        EXPECT_TRUE(wrld_move_view(3, {0, 0, by}));
        EXPECT_NEAR(height(), 1000, 1e-6) << by;
    }
    applView_t view;
    ASSERT_TRUE(applGetViewRecord(view, 3));
    EXPECT_EQ(view.box_max.z, 6500) << "it has grown only once";
}

TEST_F(Worlds, Rotate) {
    EXPECT_EQ(angles().substr(0, 1), "0");
    EXPECT_TRUE(wrld_rotate_view(3, 10, 20));
    // Rotating switches the projection from 0 to 1 and adds to the angles that the view had.
    EXPECT_EQ(angles(), "1 10 110");
    // Angles wrap at a full turn: 10 + 355 = 365 becomes 5.
    EXPECT_TRUE(wrld_rotate_view(3, 355, 0));
    EXPECT_EQ(angles(), "1 5 110");
    EXPECT_TRUE(wrld_cycle_projection(3));
    EXPECT_EQ(angles(), "0 5 110");
}

TEST_F(Worlds, DisplayContextsAreSharedForLongWork) {
    ChangeView([](applView_t& view) {
        view.flags_c = 0xD5;
        view.flags_d = 5;
        view.text_value = 50;
    });
    // World 0 stands for the current one, here 3.
    dglWorldContext_t* own = dglGetWorldContext(0, 1);
    EXPECT_EQ(own->world, 3);
    EXPECT_EQ(own->display[2], 0xD5u);
    EXPECT_EQ(own->scale, 50);
    EXPECT_TRUE(own->labels && !own->firstLine && own->secondLine && !own->isPlain);
    // Freeing takes the address of the pointer and clears it.
    EXPECT_EQ(dglFreeWorldContext(&own), 0);
    EXPECT_EQ(own, nullptr);

    // Returns the setting before, so 0 here and 1 when it is switched off again below.
    EXPECT_EQ(dglSetStaticWorldContexts(1), 0);
    // While contexts are shared, a second request for a view gets the first context, whatever its
    // last argument. A view that doesn't exist still gives a context, but an unfilled one, and it
    // is freed like the others.
    dglWorldContext_t *first = dglGetWorldContext(3, 0), *second = dglGetWorldContext(3, 1), *none = dglGetWorldContext(9, 1);
    EXPECT_EQ(first, second);
    EXPECT_EQ(second->display[2], 0x12Au) << "as it was first asked for";
    EXPECT_EQ(none->isFilled, 0);
    for (dglWorldContext_t** context : {&first, &second, &none}) dglFreeWorldContext(context);
    EXPECT_EQ(dglSetStaticWorldContexts(0), 1);
    // With sharing off, the request is filled anew from the view's own flags.
    first = dglGetWorldContext(3, 1);
    EXPECT_EQ(first->display[2], 0xD5u);
    dglFreeWorldContext(&first);
}

TEST(ViewState, HasItsAnswersWithoutAView) {
    // The cache is shared by the whole program, so it is emptied before and after, to keep a
    // record from reaching other tests.
    wrld_invalidate_view_record_cache();
    const auto answers = [] {
        // All answers are turned into double so that one vector can hold them.
        return std::vector{double(wrld_view_property_word()), wrld_view_level_percent(false),
                           wrld_view_level_percent(true),     double(wrld_view_part_mode()),
                           double(wrld_view_mode_bit3()),     double(wrld_view_mode_bits56()),
                           double(wrld_view_mode_bits2425()), wrld_view_double()};
    };
    EXPECT_EQ(answers(), (std::vector{-1.0, 0.0, 0.0, 0.0, 1.0, 1.0, 0.0, 100.0}));
    applView_t view;
    view.view_type = 1;
    view.limit_ranges = 0x8F0;
    // Bits 5 and 6 together read as 3. Of bits 24 and 25 only the upper one is set, which reads as
    // 2.
    view.flags_c = 1 << 25 | 1 << 6 | 1 << 5 | 1 << 3 | 3;
    view.text_value = 20;
    wrld_put_view_record_cache(view);
    EXPECT_EQ(answers(), (std::vector{1.0, 100.0, 50.0, 1.0, 2.0, 3.0, 2.0, 20.0}));
    wrld_invalidate_view_record_cache();
}
