// Views of whole plants draw the details of connections only where somebody looks.

#include "view/drawers/put_off.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/views/view_settings.h"
#include "fundora/cancel.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/libio/draw_views.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/highlight_views.h"
#include "view/selection/selection_table.h"

namespace {

const Vector_c joint{0, 0, 3000}, fromTheSide{-0.5, 1, -0.4};

class LargeViews_c {  // all are, while it lives
public:
    // The setter hands back the limit that held before, and the destructor puts that one back, so
    // the limit of 0 ends with the scope.
    LargeViews_c() : before(drSetLargeView(0)) {}
    ~LargeViews_c() { drSetLargeView(before); }

private:
    size_t before;
};

int beam(const char* profile, const Vector_c& a, const Vector_c& b, const Vector_c& up) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.up = up;
    return models().CreateBeam(part, a, b);
}

// Needs at least one record of the type, since front() of an empty list is undefined.
int only(int type) { return model::store::Db().Ids(type).front(); }

}  // namespace

TEST(DetailsPutOff, AreDrawnWhereSomebodyLooks) {
    System system;
    system.NewModel();
    const int column = beam("HEA300", {}, {0, 0, 6000}, {0, 1, 0}), girder = beam("IPE300", joint, {6000, 0, 3000}, {0, 0, 1});
    system.Run("acmd_set_current_joint_type", "101");
    system.Run("acmd_create_joint", "", {"obj#" + std::to_string(column), "obj#" + std::to_string(girder)});
    ASSERT_EQ(model::store::Db().Count(DB_SCREW), 1u);
    const int bolts = only(DB_SCREW), weld = only(DB_WELDING), fitting = only(DB_FITTING);

    const auto showConnections = [](dia_view1_dialog_t& view) {
        view.sd_joint_parts = view.sd_joint_screws = view.sd_joint_weldings = view.sd_joint_joint_symbols = view.sd_joint_fittings = 1;
    };
    const int usual = openShadedView(showConnections), large = openShadedView(showConnections);
    // The usual view serves as the reference. Both get the same camera before their pictures are
    // compared, since a different one would change the pixels by itself.
    const auto looksAlike = [&](double millimetresPerPixel) {
        for (const int view : {usual, large}) lookAt(view, joint, fromTheSide, millimetresPerPixel);
        return ViewPicture(large) == ViewPicture(usual);
    };
    // At 400 mm per pixel the 300 mm deep girder is smaller than one pixel, so its connection is
    // put off. The limit returns to its former value on leaving, but the details stay put off
    // until somebody comes closer.
    const auto drawFromFar = [&] {
        const LargeViews_c all;
        lookAt(large, joint, fromTheSide, 400);
        io_redraw_view_and_symbol(large, 0, 0);
        const ViewPicture seen(large);
        for (const int id : {bolts, weld, fitting}) EXPECT_TRUE(drIsPutOff(large, id)) << id;
    };
    drawFromFar();

    // What happens to them meanwhile shows as soon as they are drawn.
    fenestra::drive::RunAction("SelectAll");
    EXPECT_TRUE(drIsPutOff(large, bolts));
    EXPECT_TRUE(looksAlike(5));
    for (const int id : {bolts, weld, fitting}) EXPECT_FALSE(drIsPutOff(large, id)) << id;
    fenestra::drive::RunAction("UnselectAll");
    EXPECT_TRUE(looksAlike(5));

    drawFromFar();
    cncl_display_cancel_dialog(0);
    cnclPressForTest();
    // Cancel is already pressed when the view comes close, so the details may stay undrawn; the
    // dialog has to go before the next comparison can bring them.
    lookAt(large, joint, fromTheSide, 5);
    const ViewPicture whileCancelling(large);
    cncl_delete_cancel_dialog();
    EXPECT_TRUE(looksAlike(5)) << "what was not drawn then comes now";

    drawFromFar();
    // Taken out of both views, as the reference would otherwise still show the bolts. In the large
    // one they are still waiting to be drawn, and coming close must not bring them back.
    for (const int view : {usual, large}) io_unplot_object_part_in_view(view, bolts, 0, false);  // as hiding them does
    EXPECT_TRUE(looksAlike(5));
    EXPECT_FALSE(glIsAnythingShown(bolts, large));

    drawFromFar();
    ASSERT_TRUE(models().DeleteObject(bolts));
    models().CommitChanges();
    EXPECT_TRUE(looksAlike(5));
}

TEST(SelectionOfMany, LooksTheSameHoweverItWasMadeAndInViewsThatAreOpenedLater) {
    System system;
    system.NewModel();
    // One beam more than the limit, in rows of 50 at steps of 500 mm: i = 51 has x = 500 and y =
    // 500.
    for (size_t i = 0; i <= selMostWithHandles; ++i) {
        const double x = 500.0 * (i % 50), y = 500.0 * (i / 50);
        ASSERT_TRUE(beam("HEA100", {x, y, 0}, {x, y, 400}, {0, 1, 0}));
    }
    models().CommitChanges();
    const auto look = [](int view) {
        lookAt(view, {12'500, 10'000, 0}, fromTheSide, 80);
        return ViewPicture(view);
    };
    const int before = openShadedView();
    fenestra::drive::RunAction("SelectAll");
    const ViewPicture wanted = look(before);
    const int later = openShadedView();
    EXPECT_EQ(look(later), wanted);

    fenestra::drive::RunAction("UnselectAll");
    // Shows that the selection does change the picture; without this the equalities would prove
    // little.
    EXPECT_NE(look(later), wanted);
    ViewMouse mouse(later);
    // At 80 mm per pixel this drag spans 39200 mm, more than the 24500 mm that a row of beams
    // takes.
    mouse.Drag({5, 5}, {495, 495});
    mouse.Leave();
    EXPECT_EQ(selt_count_selected(true), int(selMostWithHandles) + 1);
    EXPECT_EQ(look(later), wanted);
}
