// A magnetic grid is turned, with what stands on it: updated drawings tell what new ones would.

#include <gtest/gtest.h>

#include <cmath>
#include <ostream>
#include <set>
#include <string>
#include <vector>

#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "support/steps.h"

namespace {

// The constructor sets up one magnetic grid, and each test models on it. Those that compare
// drawings open one with OpenDrawingOf, note what it tells, turn a grid with TurnAndUpdate and
// compare the reopened drawing with the notes. The helpers read the drawing through All(), so they
// need one that is open.
class TurnedGrids : public Steps {
protected:
    using Lines_t = std::vector<std::string>;

    // The grid gets lines at x 0, 5000, 10000 and 15000, at y 0 and 6000, and levels 0 and 3600.
    // The columns and picks in the tests are placed by these numbers, so other spacings here mean
    // other coordinates there.
    TurnedGrids() {
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get", "set dia_grid_dialog chkbutMagnetic_1 1",
            "set dia_grid_dialog dia_grid_xcoord \"0 3*5000\"", "set dia_grid_dialog dia_grid_ycoord \"0 6000\"",
            "set dia_grid_dialog dia_grid_zcoord \"0 3600\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close", "action FitWorkArea"});
    }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }

    // The names in views are pasted into the command as they are, so the caller puts each in
    // quotation marks of its own. One drawing of all the views is needed because Click and
    // ShownInViews find them by their place in the open drawing.
    static void OpenDrawingOf(const std::string& views) {
        Do({"action NumberModified", "plan", "pick \"View_02 window_1\" -1000 0 0", "action GridViews",
            "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list " + views,
            "set \"Create GA-drawing\" dia_creation_mode \"One drawing of all selected views\"",
            "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
    }
    // The drawing is saved and closed first, since the grid is picked in the model view. At the
    // end the first drawing in the list is opened again, so the caller can read it at once. The
    // angle adds to earlier turns, and the line picked must be where those left it.
    static void TurnAndUpdate(const std::string& line, double x0, double degrees) {  // the grid that is picked there
        Do({"action SaveDrawing", "action CloseDrawing", "pick \"View_02 window_1\" " + line, "action MoveRotate",
            "push Move/rotate dia_move_rotate_clear", "set Move/rotate x0 " + std::to_string(x0),
            "set Move/rotate rot_angle " + std::to_string(degrees), "answer \"Objects outside work area\" 1",
            "push Move/rotate dia_move_rotate_apply", "push Move/rotate dia_move_rotate_ok", "action DrawingList",
            "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
            "activate Drawing_selection dia_draw_select_list 1"});
    }
    // Takes a point in the coordinates of the view and gives the pick at its place on the sheet.
    // The place is worked out when the string is built, so the clicks in one Do list go by the
    // views as they were before its first command ran.
    static std::string Click(const Vector_c& inView, size_t view) {
        drView_s drawn;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().at(view), drawn));
        // It has to stand before the two conversions below and last until they are done, as they
        // are meant for this view.
        const drawings::ViewScope scope(drawn.world);
        const Vector_c at = All().GroupToSheet(All().ProjectPoint(inView));
        return "pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0";
    }
    struct Shown_s {
        size_t parts = 0;
        // A multiset, so that equal figures count as often as they occur and the order of the
        // objects doesn't matter. Rounding to tenths hides the noise of turning: 5000.04 becomes
        // 50000, as 5000 does.
        std::multiset<long> figures;  // in tenths
        bool operator==(const Shown_s&) const = default;
        friend void PrintTo(const Shown_s& shown, std::ostream* out) { *out << shown.parts << testing::PrintToString(shown.figures); }
    };
    // The entries keep the order of GetViews, and the comparison goes entry by entry: a part that
    // moved from one view to another is a difference even if the totals agree.
    static std::vector<Shown_s> ShownInViews() {
        std::vector<Shown_s> views;
        for (const int id : All().GetViews()) {
            const int world = All().GetWorldOfView(id);
            Shown_s& shown = views.emplace_back();
            shown.parts = All().GetObjectIds(GR_O_DRAWING_PART, world).size();
            for (const int dimension : All().GetObjectIds(GR_O_DIMENSION, world))
                if (drDimension_s d; All().ReadRecord(dimension, d)) shown.figures.insert(std::lround(10 * drToldLength(d)));
        }
        return views;
    }
    // Clouds are found in two places, in the list that a dimension carries and as graphic objects
    // of their own. Without a world in the query, the count isn't kept to one view.
    static size_t Clouds() {
        size_t clouds = 0;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) clouds += d.clouds.size();
        for (const int id : All().GetObjectIds(GR_O_GRAPHIC_OBJECT))
            if (drGraphic_s g; All().ReadRecord(id, g)) clouds += g.shape == GR_S_CLOUD;
        return clouds;
    }
};

}  // namespace

TEST_F(TurnedGrids, KeepTheirFiguresInPlansElevationsAndSections) {
    for (const char* x : {"0", "5000", "10000", "15000"})
        for (const char* y : {"0", "6000"}) Do({"run acmd_create_column \"\" pos#" + std::string(x) + ':' + y + ":0"});
    Do({"run acmd_create_part_by_two_points beam pos#0:0:3600;0:6000:3600"});
    OpenDrawingOf("\"GRID 1\" \"PLAN +3600\"");
    drView_s first;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), first));
    // The two views may come in either order, so the name of the first decides which index is the
    // plan.
    const size_t plan = first.name.starts_with("PLAN") ? 0 : 1;
    // The section is cut along y 3000 from x 4000 to 16000 and looks as far as y 7000. This takes
    // in the columns at x 5000, 10000 and 15000 on the line y 6000, and leaves out the beam at x
    // 0.
    Do({"action DimensionX", Click({5100, 200, 0}, plan), Click({9900, 200, 0}, plan), Click({7500, 2500, 0}, plan) + " 2",
        "action Interrupt", "action CutView", Click({4000, 3000, 0}, plan), Click({16000, 3000, 0}, plan), Click({4000, 2900, 0}, plan),
        Click({16000, 7000, 0}, plan), "pick \"View_10 window_1\" 20 20 0", "action Interrupt"});
    const std::vector<Shown_s> before = ShownInViews();
    // Plan, elevation and the new section. This stops the test if a view wasn't made, as two
    // equally incomplete lists would compare as equal below.
    ASSERT_EQ(before.size(), 3u);
    TurnAndUpdate("-1000 0 0", 0, 5);
    EXPECT_EQ(ShownInViews(), before);
    EXPECT_EQ(Clouds(), 0u);
}

TEST_F(TurnedGrids, KeepTheirFiguresAndGetNoCloudsWhenTheyAreTurnedAgain) {
    Do({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#15000:6000:0"});
    OpenDrawingOf("\"PLAN +0\"");
    const std::vector<Shown_s> before = ShownInViews();
    TurnAndUpdate("-1000 0 0", 0, 30);
    // The point picked before, turned by the first 30 degrees: -1000 * cos 30 = -866.025 and -1000
    // * sin 30 = -500. Together the turns make 45 degrees.
    TurnAndUpdate("-866.025 -500 0", 0, 15);
    EXPECT_EQ(ShownInViews(), before);
    EXPECT_EQ(Clouds(), 0u);
}

TEST_F(TurnedGrids, TellTheAngleBetweenThemThatWasDimensionedByHand) {
    // The second grid starts at (6000, 0) and its x axis is turned by 25 degrees, as 1000 * cos 25
    // = 906.308 and 1000 * sin 25 = 422.618. Its first line across is 4000 along that axis, at
    // (9625.231, 1690.473), where a column is put.
    Do({"action WorkPlaneByThreePoints", "keyin !6000,0,0", "keyin !6906.308,422.618,0", "keyin !5577.382,906.308,0", "action CreateGrid",
        "set dia_grid_dialog dia_grid_xcoord \"4000 2*5000\"", "set dia_grid_dialog dia_grid_xtext \"K L M\"",
        "set dia_grid_dialog dia_grid_ytext \"U V\"", "push dia_grid_dialog grid_create", "push dia_grid_dialog grid_close",
        "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0", "action FitWorkArea",
        "run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#9625.231:1690.473:0",
        "run acmd_create_column \"\" pos#15000:6000:0"});
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("\"PLAN +0\"");
    // Both points lie on the x axis of the turned grid, the second with no column: 4000 * tan 25 =
    // 1865.231. The leg on the straight grid ends at 6000 + 4000 / cos 25 = 10413.512, as far from
    // the corner as this second point.
    const Vector_c onColumn{9625.231, 1690.473, 0}, onLineAlone{10000, 1865.231, 0};
    for (const Vector_c& leg : {onColumn, onLineAlone})
        Do({"action DimensionAngle", Click({6000, 0, 0}, 0), Click({10413.512, 0, 0}, 0), Click(leg, 0), Click({13000, 800, 0}, 0),
            "action Interrupt"});
    // The angle comes from the cross and the dot product of the two legs, so their lengths don't
    // matter, and the absolute value makes the order of the points irrelevant. 25 degrees are told
    // as 250.
    const auto angles = [] {
        std::vector<long> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d) && d.main_type == 3) {
                const Vector_c a = d.points.at(0) - d.centre, b = d.points.at(1) - d.centre;
                told.push_back(std::lround(10 * std::abs(std::atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y)) * 180 / 3.14159265));
            }
        return told;
    };
    EXPECT_EQ(angles(), (std::vector<long>{250, 250}));
    // Turning by 5 degrees about (2000, 0) takes the origin of that grid to about (5984.8, 348.6).
    // Its axis, now at 30 degrees, meets y 0 near x 5381 instead of 6000, so the corner of the
    // dimension has to move too.
    TurnAndUpdate("20000 6528 0", 2000, 5);  // the lines cross elsewhere now
    EXPECT_EQ(angles(), (std::vector<long>{300, 300}));
}

TEST_F(TurnedGrids, StayBesideOtherObjectsAndSaySo) {
    // Everything is selected, the grids with the column, so the command gets both kinds at once.
    Do({"run acmd_create_column \"\" pos#5000:0:0", "action SelectAll", "action MoveRotate", "push Move/rotate dia_move_rotate_clear",
        "set Move/rotate rot_angle 5", "push Move/rotate dia_move_rotate_apply"});
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    // Just the beginning is compared, so the message may go on after it.
    EXPECT_TRUE(told.starts_with("Grids stay when other objects are copied or moved.")) << told;
}
