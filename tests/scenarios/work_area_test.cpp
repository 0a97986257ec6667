// A view whose work area has changed shows what it would show if it were drawn anew.

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "corpa/store/store.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/object_kinds.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/view_extents.h"

using namespace geometry;

// Walks the ids from 1 to just below the next free one, and Find skips those that stand for no
// object. The ids come back in a set, so two answers can be compared directly.
static std::set<int> shownIn(int view) {
    std::set<int> shown;
    for (int id = 1; id < model::store::Db().PeekNextId(); ++id)
        if (model::store::Db().Find(id) && glIsObjectShown(id, 0, 0, sel_get_object_select_type(id), view)) shown.insert(id);
    return shown;
}

TEST(WorkArea, ShowsWhatLiesInItAfterEachChange) {
    System system;
    std::filesystem::copy(YESTERDAY "2026-12/hall", system / "hall", std::filesystem::copy_options::recursive);
    ASSERT_TRUE(system.OpenModel());
    const int view = openShadedView();
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, view));
    const Vector_c low = row.box_min, high = row.box_max, middle = (low + high) / 2;
    // Starting from the whole box, the view first loses the upper half in x, then shrinks to one
    // corner, jumps to the opposite corner and at last gets everything back. So objects have to
    // appear as well as disappear.
    const std::pair<Vector_c, Vector_c> areas[] = {{low, {middle.x, high.y, high.z}}, {low, middle}, {middle, high}, {low, high}};
    for (const auto& [from, to] : areas) {
        ASSERT_TRUE(applGetViewRecord(row, view));
        row.box_min = from;
        row.box_max = to;
        ASSERT_TRUE(applUpdateViewRowAndRedraw(row));
        // Asked before RedrawViews, since afterwards both sides of the comparison would come from
        // the redrawn view.
        const std::set<int> followed = shownIn(view);
        ASSERT_TRUE(fenestra::drive::RunAction("RedrawViews"));
        EXPECT_EQ(followed, shownIn(view)) << to.x << ' ' << to.y << ' ' << to.z;
    }
}

TEST(WorkArea, FittedToAHigherBuildingShowsAllOfItButNoOtherStoreyInAPlan) {
    System system;
    system.NewModel();
    const int view = openShadedView();
    applView_t row;
    ASSERT_TRUE(applGetViewRecord(row, view));
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0;0:0:40000"});
    // The beam is 40000 high. From depths of 15000 the fit has to reach at least that far up; from
    // 500, which makes the view a plan here, it has to stay below.
    for (const bool isPlan : {false, true}) {
        row.depth_down = row.depth_up = isPlan ? 500 : 15000;
        ASSERT_TRUE(applUpdateViewRow(row));
        ASSERT_TRUE(wrld_fit_workarea(view, 0));
        applView_t fitted;
        ASSERT_TRUE(applGetViewRecord(fitted, view));
        EXPECT_EQ(fitted.depth_up >= 40000, !isPlan) << fitted.depth_up;
    }
}

TEST(WorkArea, GetsLongerInAllViewsThatHadTheSame) {
    System system;
    system.NewModel();
    const int first = applGetCurrentView(), second = openShadedView();
    applView_t row, other;
    ASSERT_TRUE(first != second && applGetViewRecord(row, first) && applGetViewRecord(other, second));
    // The premise of the test: both boxes end in the same corner to within 1.
    EXPECT_LT(Distance(row.box_max, other.box_max), 1);
    system.Answer("work area", 1);
    for (const char* const line : {"action CreateBeam", "keyin 0,0", "keyin 90000,0", "action Interrupt"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    for (const int view : {first, second}) {
        ASSERT_TRUE(applGetViewRecord(row, view));
        // The beam ends at x = 90000, and the view in which it was not drawn has to reach past
        // that too.
        EXPECT_GT(row.box_max.x, 90000) << view;
    }
}
