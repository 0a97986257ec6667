// Views that were made for the lines and levels of a grid, and the drawings made from them, when the building changes.

#include <gtest/gtest.h>

#include <algorithm>
#include <initializer_list>
#include <string>

#include "corpa/records/crud.h"
#include "corpa/records/grid.h"
#include "corpa/store/store.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/table/e3_view.h"

namespace {

// Starts with grid lines at 0, 6000 and 12000, levels at 0 and 3600, a column at the foot of each
// of the three lines, and views made for lines and levels. The tests then change grid, parts or
// views and look at where a view lies or how many parts its drawing holds.
class GridViews : public testing::Test {
protected:
    GridViews() {
        system.NewModel();
        // The grid is made magnetic before the columns are placed, and the views come last, when
        // there is a building for them to show.
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 2*6000\"",
            "set dia_grid_dialog dia_grid_zcoord \"0 3600\"", "set dia_grid_dialog dia_grid_ztext \"+0 +3600\"",
            "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close", "action FitWorkArea", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0",
            "action Interrupt", "action GridViews", "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel"});
    }
    // PartsDrawnIn leaves its drawing open. It is closed here, while the system member still
    // exists.
    ~GridViews() override { gr_close_drawing_and_editor(); }

    static void Do(std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    // grid_get loads the present values first, so that the one field given here is the only
    // difference. The question about new coordinates is answered just for the "coord" fields; a
    // change of labels needs no answer.
    static void ChangeGrid(const std::string& field, const std::string& value) {
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
            "set dia_grid_dialog " + field + " \"" + value + '"'});
        if (field.ends_with("coord")) Do({"answer \"New coordinates\" 1"});
        Do({"push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    }
    // The origin of the view in model coordinates. An unknown name counts as a failure, and the
    // default vector lets the caller finish.
    static Vector_c PlaceOf(const std::string& name) {
        for (const applView_t& view : applReadAllViewRows())
            if (view.name == name) return view.view_system.toGlobal.t;
        ADD_FAILURE() << "no view " << name;
        return {};
    }
    // The drawing has to be opened when it is created, because the parts are counted in the
    // drawing that is open.
    static size_t PartsDrawnIn(const std::string& view) {
        Do({"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"',
            "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
        return drawings::Drawings_i::Get()->GetObjectIds(GR_O_DRAWING_PART).size();
    }
    System system;
};

}  // namespace

TEST_F(GridViews, GoWithTheirLinesAndLevels) {
    // The values are spacings: 0, 9000 and 9000 more give lines at 0, 9000 and 18000.
    ChangeGrid("dia_grid_xcoord", "0 9000 9000");  // both lines by what lies between two
    EXPECT_NEAR(PlaceOf("GRID 2").x, 9000, 0.5);
    EXPECT_NEAR(PlaceOf("GRID 3").x, 18000, 0.5);
    // One undo has to take back the grid and its views together.
    Do({"action Undo"});
    EXPECT_NEAR(PlaceOf("GRID 2").x, 6000, 0.5);

    int second = 0;
    for (const int id : productmodel::Structural().ObjectIds(DB_PLANE))
        if (const auto* plane = model::store::Db().Get<db_plane_s>(id); plane && plane->name == "2") second = id;
    Do({"objects " + std::to_string(second), "action MoveTranslate", "set Move dx 1500", "push Move dia_move_apply",
        "push Move dia_move_ok"});
    EXPECT_NEAR(PlaceOf("GRID 2").x, 7500, 0.5);
    EXPECT_NEAR(PlaceOf("GRID 3").x, 12000, 0.5);

    ChangeGrid("dia_grid_zcoord", "0 4400");
    // Only the height was typed, yet the view is looked up by a new name: the label and the view's
    // name have followed the level.
    EXPECT_NEAR(PlaceOf("PLAN +4400").z, 4400, 0.5);
    ChangeGrid("dia_grid_xtext", "1 3 4");  // each has the name that another one had
    EXPECT_NEAR(PlaceOf("GRID 3").x, 7500, 0.5);
    EXPECT_NEAR(PlaceOf("GRID 4").x, 12000, 0.5);
    EXPECT_EQ(PartsDrawnIn("GRID 3"), 1u);
}

TEST_F(GridViews, ShowTheRoofThatCameLaterAndTellWhatLiesBesideThem) {
    // Two beams lie outside the work area and each raises the question, so the answer is given
    // twice, each time before the positions. The first runs above the three columns, the second
    // beyond the last line at 12000.
    Do({"answer \"Objects outside work area\" 1", "action PartProperties", "set part_attrib profile IPE200", "push part_attrib ok",
        "action CreateBeam", "keyin 0,0,6500", "keyin 12000,0,6500", "answer \"Objects outside work area\" 1", "keyin 15000,0,3600",
        "keyin 18000,0,3600", "action Interrupt"});
    EXPECT_EQ(PartsDrawnIn("GRID A"), 4u) << "three columns and the ridge";
    // The beam from 15000 to 18000 is missing from the count above and has to be named in the
    // status bar instead.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "aren't shown there: GRID A 1.", daf_getstatusbartext("main_frame", "status_text_1"));
}

TEST_F(GridViews, KeepWhatIsChangedOnThemAndTheirDrawingsShowIt) {
    // The beam at 5600 is above what the plan of level 0 is made for. With a depth of 6000 upwards
    // it falls inside, and the drawing must go by the changed depth and the new name.
    Do({"answer \"Objects outside work area\" 1", "action CreateBeam", "keyin 0,0,5600", "keyin 12000,0,5600", "action Interrupt",
        "activate \"Modelling named views\" dia_named_view_list \"PLAN +0\"", "action ViewProperties", "set dia_view_dialog v1_name Roof",
        "set dia_view_dialog v1_depth_up 6000", "push dia_view_dialog v1_modify", "push dia_view_dialog v1_cancel",
        "close \"View_02 window_1\""});
    EXPECT_EQ(PartsDrawnIn("Roof"), 4u) << "three columns and the beam over them";
}

TEST_F(GridViews, HoldACanopyThatReachesFarBeyondTheGrid) {
    const std::string stay = "answer \"Objects outside work area\" 2";
    // The views are made a second time while the first ones still exist, so the new ones get "-1"
    // behind their names.
    Do({stay, "run acmd_create_part_by_two_points beam pos#0:0:3600;0:-4500:3600", stay,
        "run acmd_create_part_by_two_points beam pos#0:-4400:3600;6000:-4400:3600", "action NumberModified", "action GridViews",
        "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel"});
    // The column at 0,0, the arm that reaches out to -4500, and the beam along its tip, which
    // starts on this line.
    EXPECT_EQ(PartsDrawnIn("GRID 1-1"), 3u);
}

TEST_F(GridViews, HoldLegsThatLeanOutOfTheirLine) {
    const std::string stay = "answer \"Objects outside work area\" 2";
    Do({stay, "run acmd_create_part_by_two_points beam pos#0:-1500:-4000;0:0:3600", "action GridViews",
        "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel"});
    for (const auto& [name, isWhole] : {std::pair("GRID A-1", true), {"GRID A", false}})  // the latter was made before
        for (const applView_t& view : applReadAllViewRows()) {
            if (view.name != name) continue;
            // In the view's own coordinates z is the distance from its plane. The foot of the leg
            // is 1500 off line A, so it is held only if the depth on that side is larger.
            const double out = geometry::TransformPoint(view.view_system.toLocal, {0, -1500, -4000}).z;
            EXPECT_EQ(out < view.depth_up && out > -view.depth_down, isWhole) << name << ": " << out;
        }
}

TEST_F(GridViews, GoOnShowingTheirBuildingWhenTheGridOfTheNextOneMoves) {
    // The first pick, at -1500, takes the grid of the building; the second, at 18500, the one that
    // starts at 20000. Only the latter is moved to 50000, so GRID A-1 has to keep its three
    // columns.
    Do({"action CreateGrid", "push dia_grid_dialog grid_get", "set dia_grid_dialog dia_grid_x0 20000", "push dia_grid_dialog grid_create",
        "push dia_grid_dialog grid_close", "action FitWorkArea", "plan", "pick \"View_02 window_1\" -1500 0 0", "action GridViews",
        "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
        "pick \"View_02 window_1\" 18500 0 0", "action CreateGrid", "push dia_grid_dialog grid_get",
        "set dia_grid_dialog dia_grid_x0 50000", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    EXPECT_EQ(PartsDrawnIn("GRID A-1"), 3u);
}

TEST_F(GridViews, TakeTheirDrawingsAlongWhereAnotherGridHasALineInThatPlace) {
    const std::string grid = "set dia_grid_dialog dia_grid_";
    Do({"action CreateGrid", grid + "xcoord \"0 2*6000\"", grid + "xtext \"11 12 13\"", grid + "ycoord \"0 6000\"", grid + "ytext \"R S\"",
        grid + "y0 24000", "push dia_grid_dialog grid_create", "push dia_grid_dialog grid_close", "answer \"Objects outside\" 1",
        "action CreateColumn", "keyin 6000,24000", "action Interrupt", "plan", "pick \"View_02 window_1\" -1500 30000 0",
        "action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
        "action NumberModified"});
    ASSERT_GT(PartsDrawnIn("GRID 12"), 0u);
    // The drawing is saved and closed before the grid changes, so that it is the update from the
    // list that moves its view. The last line opens it again for the check.
    Do({"action SaveDrawing", "action CloseDrawing", "pick \"View_02 window_1\" -1500 30000 0", "action CreateGrid",
        "push dia_grid_dialog grid_get", grid + "xcoord \"0 2*7000\"", grid + "zcoord \"0 4400\"", grid + "ztext \"+0 +4400\"",
        "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action NumberModified",
        "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    drView_s view;
    ASSERT_TRUE(drawings::Drawings_i::Get()->ReadRecord(drawings::Drawings_i::Get()->GetViews().at(0), view));
    EXPECT_NEAR(view.system.origin.x, 7000, 0.5);
    // The second grid's level carries its "-1" over to the new height, while the plan of the first
    // grid keeps both name and place.
    EXPECT_NEAR(PlaceOf("PLAN +4400-1").z, 4400, 0.5);
    EXPECT_NEAR(PlaceOf("PLAN +3600").z, 3600, 0.5) << "of the other grid";
}
