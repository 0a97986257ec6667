/*
 * Runs the view commands as a user would, through actions, menu items and callbacks, and checks
 * how the views change. The fixture opens three flat views, and the commands work on the active
 * one or on those selected. Row reads the stored settings of a view, while Area and Eighths tell
 * which part of the model its window shows and how far that has moved. Do dispatches events after
 * each action, so the results can be read at once.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <tuple>

#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "fenestra/frames.h"
#include "fenestra/workareas.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"

namespace drive = fenestra::drive;

namespace {

class ViewCommands : public testing::Test {  // a model with the plane views 1 "Plan", 2 "(draft)" and 3 "Roof", which is active
protected:
    ViewCommands() {
        system.NewModel();
        applDeleteAllViews();
        Settle();
        for (const char* name : {"Plan", "(draft)", "Roof"}) {
            // With all views deleted, asking for 0 gives the first free number, so the names get
            // 1, 2 and 3 in this order.
            const int view = applCreateModelView(0);
            Settle();
            applView_t row = Row(view);
            row.name = name;
            row.view_type = row.projection = 0;
            // The display takes over the view's own system, so the flat view starts out looking
            // straight at its plane.
            row.display_system = row.view_system;
            EXPECT_TRUE(library.UpdateView(row) && wrld_open_view_window(view, 1));
            Settle();
        }
        // Separates the setup from the commands of the tests, so that undo there starts from the
        // three open views.
        library.CommitChanges();
    }

    static void Settle() { drawings::Drawings_i::Get()->DispatchEvents(); }
    static void Do(const char* action) {
        EXPECT_TRUE(drive::RunAction(action)) << action;
        Settle();
    }
    static applView_t Row(int view) {
        applView_t row;
        EXPECT_TRUE(applGetViewRecord(row, view)) << view;
        return row;
    }
    // The order is left, bottom, right, top in the view's display coordinates.
    static std::array<double, 4> Area(int view) {
        std::array<double, 4> area{};
        daw_getworkareacoordinates(applGetViewFirstWindowName(view).c_str(), area.data());
        return area;
    }
    // Compares the right and bottom edges with those before and divides by the earlier width and
    // height. In a view 8000 wide, a move of 1000 to the right gives 8 * 1000 / 8000 = 1. Rounding
    // absorbs small deviations, and the earlier area must not be empty.
    static std::pair<long, long> Eighths(int view, const std::array<double, 4>& before) {  // of its size, by which the window has moved
        const auto now = Area(view);
        return {std::lround(8 * (now[2] - before[2]) / (before[2] - before[0])),
                std::lround(8 * (now[1] - before[1]) / (before[3] - before[1]))};
    }

    System system;
    model::Model_i& library = *model::Model_i::Get();
};

}  // namespace

TEST_F(ViewCommands, MoveTheActiveViewInSteps) {
    const auto other = Area(1);
    // In these cases sizes from 3 to 10 move the view by one eighth, 11 and 12 by two, and 0.3 not
    // at all. Z goes to the right and X downwards, with a minus sign reversing either, and both
    // may stand in one text. A letter without a number moves nothing.
    for (const auto& [steps, right, up] : std::vector<std::tuple<const char*, long, long>>{{"Z5", 1, 0},
                                                                                           {"Z12", 2, 0},
                                                                                           {"Z-10", -1, 0},
                                                                                           {"Z0.3", 0, 0},
                                                                                           {"X3", 0, -1},
                                                                                           {"Z-11X-11", -2, 2},
                                                                                           {"", 0, 0},
                                                                                           {"Zoom", 0, 0}}) {
        // Measured anew for each case, because the moves add up.
        const auto before = Area(3);
        system.Run("acmd_move_view", steps);
        EXPECT_EQ(Eighths(3, before), std::pair(right, up)) << steps;
    }
    EXPECT_EQ(Area(1), other);

    const auto before = Area(3);
    Do("MoveUp");
    EXPECT_EQ(Eighths(3, before), std::pair(0L, 1L));
    Do("ZoomPrevious");
    EXPECT_EQ(Eighths(3, before), std::pair(0L, 0L));
}

TEST_F(ViewCommands, RotateItUnlessThatIsSwitchedOff) {
    const double factor = optOptions_c::Get().GetDouble("QZ_VIEW_ROTATION_FACTOR");
    // With a factor of 0 the expected angles would equal the initial 0 and 90, and the test would
    // prove nothing.
    ASSERT_GT(factor, 0);
    const auto angles = [] { return std::tuple(Row(3).projection, Row(3).rotate_z, Row(3).rotate_x); };
    Do("RotateRight");
    Do("RotateUp");
    // One step is 5 times the factor. A factor of 2, for example, gives 10 about z and 80 about x.
    // The projection changes from 0 to 1, as a flat view can't show the turn.
    const auto turned = std::tuple(1, 5 * factor, 90 - 5 * factor);
    EXPECT_EQ(angles(), turned);
    EXPECT_EQ(Row(1).projection, 0);

    ASSERT_TRUE(drive::ChooseMenu("main_menu", "tools/switches/disable_view_rotation"));
    const auto before = Area(3);
    Do("RotateRight");
    EXPECT_EQ(angles(), turned);
    EXPECT_EQ(Eighths(3, before), std::pair(1L, 0L)) << "it moves instead";
    // The menu item is a toggle, so choosing it again allows rotation for the steps below.
    drive::ChooseMenu("main_menu", "tools/switches/disable_view_rotation");

    Do("TogglePerspective");
    EXPECT_EQ(Row(3).projection, 0) << "its plane again";
    Do("TogglePerspective");
    EXPECT_EQ(angles(), turned);
}

TEST_F(ViewCommands, AFlatViewThatIsTurnedKeepsItsWorkAreaInSight) {
    constexpr Vector_c middle{906000, 4000, 2000};  // far from the origin, about which its lines are turned
    // The work area reaches from 900000, 0, 0 to 912000, 8000, 4000, with middle at its centre.
    ASSERT_TRUE(applSetViewCamera(3, middle - Vector_c{6000, 4000, 2000}, middle + Vector_c{6000, 4000, 2000}));
    ASSERT_TRUE(wrld_zoom_view_to_workarea(3));
    for (const char* action : {"RotateRight", "RotateUp", "TogglePerspective", "TogglePerspective"}) {
        Do(action);
        // Each action changes the display system, so the centre is converted again before it is
        // compared with the visible area. An area left at its old coordinates would no longer
        // contain it.
        const Vector_c seen = geometry::TransformPoint(Row(3).display_system.toLocal, middle);
        const auto [x1, y1, x2, y2] = Area(3);
        EXPECT_TRUE(x1 < seen.x && seen.x < x2 && y1 < seen.y && seen.y < y2) << action;
    }
}

TEST_F(ViewCommands, AFlatViewIsSeenStraightOnTheWorkPlaneWherePicksLieInThat) {
    // The snap settings outlive the view commands, so the earlier ones are kept and put back at
    // the end.
    const diaSnapSettings_t before = diaGetSnapSettings();
    diaSnapSettings_t settings = before;
    settings.type_plane = diaSnapWorkPlane;
    diaSetSnapSettings(settings, true);
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    const auto isStraight = [&] { return geo_transformations_equal(Row(3).display_system, plane); };
    // The second round shows that returning to the plane works repeatedly, not just from the
    // initial state.
    for (int round = 0; round < 2; ++round) {
        Do("TogglePerspective");
        EXPECT_FALSE(isStraight());
        Do("TogglePerspective");
        EXPECT_TRUE(isStraight());
    }
    Do("RotateUp");
    EXPECT_FALSE(isStraight());
    diaSetSnapSettings(before, true);
}

TEST_F(ViewCommands, CloseTheSelectedViewsOrAll) {
    Do("DeleteView");
    EXPECT_EQ(applGetOpenViewIds(), (std::vector{1, 2, 3})) << "none is selected";

    for (const int view : {1, 2}) selt_select_object(SELT_ADD, view, 0, DB_VIEW);
    Do("DeleteView");
    EXPECT_EQ(applGetOpenViewIds(), std::vector{3});
    // Closing keeps the row of the named view, so its name is still taken, while the draft's row
    // is gone.
    EXPECT_TRUE(applViewNameExists("Plan"));
    EXPECT_FALSE(applViewNameExists("(draft)"));

    Do("CloseViews");
    EXPECT_EQ(applGetOpenViewIds(), std::vector<int>());
    for (const char* callback : {"acmd_move_view", "acmd_rotate_view", "acmd_toggle_view_perspective", "acmd_redraw_view"})
        system.Run(callback, "Z5");  // without a view they leave no step to undo
    // This must take back CloseViews. If one of the four callbacks had recorded a step, that one
    // would be undone instead and view 3 would stay closed.
    Do("Undo");
    EXPECT_EQ(applGetOpenViewIds(), std::vector{3});
    EXPECT_STREQ(daf_getframetitle("View_03 window_1"), "View 3 - Roof");
    EXPECT_EQ(system.TakeLog().find("Assertion"), std::string::npos);
}

TEST_F(ViewCommands, HiddenLinesAreOfTheSelectedParts) {
    const auto prompt = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    system.Run("acmd_create_column", "", {"world#3", "pos#0:0:0"});
    // Nothing is selected yet, so the command stops with its prompt even though the picks are
    // valid.
    system.Run("acmd_draw_hidden_lines", "", {"world#3", "pos#0:0:0"});
    EXPECT_EQ(prompt(), "Select parts first that the view shows.");

    // The column created above supplies the part; with it selected, the same call goes through.
    selt_select_object(SELT_ADD, productmodel::Structural().ObjectIds(DB_PART).at(0), 0, SEL_PART);
    system.Run("acmd_draw_hidden_lines", "", {"world#3", "pos#0:0:0"});
    EXPECT_EQ(prompt(), "Hidden lines computed.");
}
