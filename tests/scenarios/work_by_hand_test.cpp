// What users have put into plans and elevations by hand goes on telling the truth when the building changes.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/making/making.h"
#include "plana/records/objects.h"
#include "plana/view_map.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// Builds the same small model for each test and then works through script lines, as a user would.
// The helpers assume one drawing: Open makes and opens it, Draw adds to its first view, and
// ChangeGrid or Update brings it up to date and opens it again, after which records have to be
// read anew.
class WorkByHand : public testing::Test {
protected:
    WorkByHand() {  // a bay with a beam in its middle, on a magnetic grid
        system.NewModel();
        // Gives grid lines at x = 0, 6000 and 12000, y = 0 and 5000, and levels 0 and 3600. Three
        // columns stand along y = 0. The points for beams go in pairs: two beams from column to
        // column, then one across from the middle of the first at x = 3000. Tests rely on this
        // order of making.
        Do({"action SelectAll",
            "action CreateGrid",
            "set dia_grid_dialog dia_grid_xcoord \"0 2*6000\"",
            "set dia_grid_dialog dia_grid_ycoord \"0 5000\"",
            "set dia_grid_dialog dia_grid_zcoord \"0 3600\"",
            "set dia_grid_dialog chkbutMagnetic_1 1",
            "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close",
            "action FitWorkArea",
            "action ColumnProperties",
            "set column_attrib profile HEA200",
            "set column_attrib bottom 0",
            "set column_attrib top 3600",
            "push column_attrib ok",
            "action CreateColumn",
            "keyin 0,0",
            "keyin 6000,0",
            "keyin 12000,0",
            "action PartProperties",
            "set part_attrib profile IPE300",
            "push part_attrib ok",
            "action CreateBeam",
            "keyin 0,0,3600",
            "keyin 6000,0,3600",
            "keyin 6000,0,3600",
            "keyin 12000,0,3600",
            "keyin 3000,0,3600",
            "keyin 3000,5000,3600",
            "action Interrupt",
            "action NumberModified",
            "action GridViews",
            "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel"});
    }
    // Runs before the member system is destroyed, so the editor is closed while the model still
    // exists.
    ~WorkByHand() override { gr_close_drawing_and_editor(); }

    // A line that fails is reported with its text, but the lines after it still run, so one
    // failure can bring others after it.
    static void Do(std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static void Open(const std::string& view) {
        Do({"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"',
            "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
    }
    // Points are given in the plane of the view, so in an elevation y is the height. They are
    // scaled to paper and shifted by the origin of the view to become places on the sheet. With
    // isOpenLine the last pick gets an extra 2: for three points left goes 2, 1, 0, and the 0 adds
    // it.
    static void Draw(const char* action, std::initializer_list<Vector_c> points, bool isOpenLine = false) {  // in the first view
        const drawings::ViewMap_c map(View(0));
        Do({std::string("action ") + action});
        size_t left = points.size();
        for (const Vector_c& p : points) {
            const Vector_c at = map.ToPaper(p) + map.Origin();
            Do({"pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0" +
                (--left || !isOpenLine ? "" : " 2")});
        }
        Do({"action Interrupt"});
    }
    // The drawing is saved and closed before the model changes. The dialog fetches the values of
    // the grid before the one field is set, so the other fields keep what the grid has.
    static void ChangeGrid(const std::string& field, const std::string& value) {  // and update the drawing
        Do({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
            "set dia_grid_dialog " + field + " \"" + value + '"', "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close"});
        Update();
    }
    // Numbering comes before the update, and the drawing is taken from the first row of the list.
    // It is opened again at the end, because the tests read from the open drawing.
    static void Update() {
        Do({"action NumberModified", "action DrawingList", "select Drawing_selection dia_draw_select_list 1", "action UpdateDrawing",
            "action OpenDrawing"});
    }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    // Returns a copy of the record, so a view kept from before a change can be compared with the
    // one after it. A number without a view throws.
    static drView_s View(size_t number) { return All().GetViewObject(All().GetViews().at(number), 0)->GetRecord(); }
    // Takes the world of a view, not its number as PartsIn does. The order is that of the ids, and
    // tests take the last one as the dimension made by hand.
    static std::vector<drDimension_s> Dimensions(int view) {
        std::vector<drDimension_s> all;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION, view))
            if (drDimension_s d; All().ReadRecord(id, d)) all.push_back(d);
        return all;
    }
    static size_t PartsIn(size_t view) { return All().GetObjectIds(GR_O_DRAWING_PART, View(view).world).size(); }
    System system;
};

}  // namespace

TEST_F(WorkByHand, GoesWithTheGridOfAPlan) {
    Open("PLAN +3600");
    // Counted first, because the view has dimensions of its own and the one made by hand has to be
    // told from them.
    const size_t before = Dimensions(View(0).world).size();
    Draw("DimensionX", {{3000, 0, 0}, {6000, 0, 0}, {4500, -900, 0}}, true);  // over the middle of the first beam begins another one
    ASSERT_EQ(Dimensions(View(0).world).size(), before + 1);
    Draw("DrawCloud", {{5600, 400, 0}, {6400, 400, 0}, {6400, -400, 0}, {5600, -400, 0}, {5600, -400, 0}}, true);
    // The middle line moves from 6000 to 6600 while the last stays at 12000, so both bays change
    // and the total does not.
    ChangeGrid("dia_grid_xcoord", "0 6600 5400");
    const std::vector<drDimension_s> dimensions = Dimensions(View(0).world);
    // The beam across stays at the middle of the first one, which goes from 3000 to 3300. To the
    // line at 6600 that leaves 3300.
    EXPECT_NEAR(drToldLength(dimensions.back()), 3300, 0.5);
    drGraphic_s cloud;
    ASSERT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_GRAPHIC_OBJECT).at(0), cloud));
    // The first point lay 400 before the old line at 6000, and 6600 - 400 = 6200.
    EXPECT_NEAR(cloud.points.at(0).point.x, 6200, 30);
    for (const double told : {6600.0, 5400.0, 12000.0}) {
        const auto found = std::ranges::find_if(dimensions, [told](const auto& d) { return std::abs(drToldLength(d) - told) < 0.5; });
        ASSERT_NE(found, dimensions.end()) << told;
        // A figure that has changed gets a cloud. The total of 12000 is as before and must have
        // none.
        EXPECT_EQ(found->clouds.empty(), told == 12000) << told;
    }
}

TEST_F(WorkByHand, IsNotWrittenOverByNewChains) {
    Open("PLAN +3600");
    const drView_s plan = View(0);
    // The distance is wanted on paper, so 8.5 is multiplied by the scale to get it in the model.
    const double beside = plan.box.min.y - 8.5 * plan.scale;  // on paper 1.5 mm from the dimensions of the beams
    Draw("DimensionX", {{6000, 0, 0}, {12000, 0, 0}, {9000, beside, 0}}, true);
    ChangeGrid("dia_grid_xcoord", "0 6600 5400");
    const std::vector<drDimension_s> dimensions = Dimensions(View(0).world);
    // The set tells the dimension made by hand from the others. Without this test its texts would
    // be compared with themselves and touch.
    const int byHand = dimensions.back().set;
    for (const drawings::Rect_s& own : drawings::textsOf(dimensions.back().id))
        for (const drDimension_s& d : dimensions)
            for (const drawings::Rect_s& other : drawings::textsOf(d.id))
                EXPECT_FALSE(d.set != byHand && own.Touches(other)) << drToldLength(d);
}

TEST_F(WorkByHand, GoesWithTheLevelOfAPlan) {
    Open("PLAN +3600");
    Draw("DetailView", {{6000, 0, 0}, {6400, 0, 0}, {6700, 500, 0}, {16000, 2000, 0}});
    const size_t shown = PartsIn(1);
    // The middle column and the ends of the two beams that meet on it; the beam across at x = 3000
    // lies outside the circle. Checked before the change, so that the comparison below can't pass
    // with an empty detail.
    ASSERT_EQ(shown, 3u);
    ChangeGrid("dia_grid_zcoord", "0 4400");
    EXPECT_EQ(PartsIn(1), shown);
}

TEST_F(WorkByHand, MeasuresARakingColumnInADetailOnlyWhereItIsShown) {
    // The column leans from x = 9000 at its foot to 9540 at the top, and a girder ends beside its
    // top at 9400.
    Do({"action PartProperties", "set part_attrib profile CHS244.5*10", "push part_attrib ok", "action CreateBeam", "keyin 9000,2500,0",
        "keyin 9540,2500,3600", "action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok", "action CreateBeam",
        "keyin 6000,2500,3600", "keyin 9400,2500,3600", "action Interrupt"});
    Open("PLAN +3600");
    Draw("DetailView", {{9540, 2500, 0}, {10440, 2500, 0}, {10000, 3500, 0}, {16000, 2000, 0}});
    const std::vector<drDimension_s> dimensions = Dimensions(View(1).world);
    // Without a dimension the loop below would prove nothing.
    ASSERT_FALSE(dimensions.empty());
    // The foot at 9000 is 400 from the end of the girder at 9400, but it lies outside the level
    // that the detail shows.
    for (const drDimension_s& d : dimensions) EXPECT_GT(std::abs(drToldLength(d) - 400), 1) << "from the girder to its foot, 3.6 m below";
}

TEST_F(WorkByHand, GrowsWithTheBeamThatADetailShows) {
    // The first beam: the three columns were made before it and take the places 0 to 2.
    const int beam = productmodel::Structural().ObjectIds(DB_PART).at(3);
    Open("GRID A");
    Draw("DetailView", {{3000, 3450, 0}, {3250, 3450, 0}, {3400, 3900, 0}, {16000, 2000, 0}});
    const drView_s before = View(1);
    Do({"action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(beam), "action PartProperties",
        "push part_attrib all_values", "set part_attrib profile IPE400", "push part_attrib modify", "push part_attrib cancel"});
    Update();
    const drView_s now = View(1);
    // IPE400 is 100 higher than IPE300, so the box grows by that much in height and keeps its
    // width.
    EXPECT_NEAR(now.box.max.y - now.box.min.y, before.box.max.y - before.box.min.y + 100, 0.5);
    EXPECT_NEAR(now.box.max.x - now.box.min.x, before.box.max.x - before.box.min.x, 0.5);
    drDetailMark_s mark;
    ASSERT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_DETAIL_MARK).at(0), mark));
    // The top of the beam stays at 3600 and its height is now 400, so its middle drops from 3450
    // to 3400, and the circle has to follow.
    EXPECT_NEAR(mark.centre.y, 3400, 0.5);
}

TEST_F(WorkByHand, OfAnElevationReachesToTheNewTop) {
    Open("GRID A");
    Draw("DimensionX", {{3000, 3600, 0}, {6000, 3600, 0}, {4500, 4200, 0}}, true);
    Draw("CreateLevelMark", {{3000, 3600, 0}});  // where a line of the dimension lies over the beam
    Draw("CutView", {{5000, -300, 0}, {5000, 3900, 0}, {5000, 0, 0}, {7000, 3600, 0}, {16000, 2000, 0}});
    ChangeGrid("dia_grid_zcoord", "0 4400");
    const drView_s section = View(1);
    // The cut was drawn from -300 to 3900, which is 4200 long. It would miss the new top at 4400
    // if it had kept its ends.
    EXPECT_GT(section.box.max.y - section.box.min.y, 4400);
    drText_s mark;
    ASSERT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_TEXT).at(0), mark));
    EXPECT_NEAR(mark.level, 4400, 0.5);
}

TEST_F(WorkByHand, CutsSquareToTheViewUnlessItRunsAlongSomethingAskew) {  // picks snap to what lies near
    Do({"action CreateBeam", "keyin 0,1000,3600", "keyin 12000,1300,3600", "action Interrupt"});
    Open("PLAN +3600");
    // What counts is not the angle alone. The first two cuts are off by about 1.7° and 2.7° and
    // get straightened. The one along the beam is off by 1.4°, less than either, and has to keep
    // its slope. The last one, at about 41°, is plainly meant to be askew.
    const struct {
        const char* what;
        Vector_c from, to;
        bool isSquare;
    } cuts[] = {{"nearly level", {-600, 2500, 0}, {12600, 2900, 0}, true},
                {"nearly upright", {4500, -700, 0}, {4800, 5700, 0}, true},
                {"along the beam", {0, 1000, 0}, {12000, 1300, 0}, false},
                {"askew", {-600, -600, 0}, {6600, 5600, 0}, false}};
    for (size_t i = 0; i < std::size(cuts); ++i) {
        const auto& [what, from, to, isSquare] = cuts[i];
        // Each section is placed 3000 higher than the one before, so that the views don't pile up.
        Draw("CutView", {from, to, from, {to.x - 900, to.y + 900, 0}, {16000, 2000 + 3000.0 * static_cast<double>(i), 0}});
        const std::vector<int> marks = All().GetObjectIds(GR_O_SECTION_MARK);
        drSectionMark_s mark;
        // The count is checked first, so back() is not called on an empty list, and the last mark
        // belongs to the cut just made.
        ASSERT_TRUE(marks.size() == i + 1 && All().ReadRecord(marks.back(), mark)) << what;
        const Vector_c way = mark.end - mark.start;
        EXPECT_EQ(std::min(std::abs(way.x), std::abs(way.y)) < 0.01, isSquare) << what << ' ' << way.x << ' ' << way.y;
    }
}

TEST_F(WorkByHand, MovesFiguresOffTheLineOfASection) {
    Open("GRID A");
    Draw("CutView", {{9000, -300, 0}, {9000, 3900, 0}, {9000, 0, 0}, {11000, 3600, 0}, {16000, 2000, 0}});  // in the middle of a bay
    // The stretch of paper 12 mm down from the lower end of the cut, where the dimensions below
    // the view have their figures. x = 9000 is halfway between 6000 and 12000, so the figure of
    // that bay would stand right on it.
    const Vector_c start = drawings::ViewMap_c(View(0)).ToPaper({9000, -300, 0}), end = start - Vector_c{0, 12, 0};
    for (const drDimension_s& d : Dimensions(View(0).world))
        for (const drawings::Rect_s& text : drawings::textsOf(d.id)) EXPECT_FALSE(text.IsCrossedBy(start, end)) << drToldLength(d);
}

TEST_F(WorkByHand, KeepsBesideItsViewOnALargerSheetWhichHasRoomForTheScaleAskedFor) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 25", "push gdv_dial ok",
        "push gdraw_dial gr_gdraw_layout", "set gdl_dial gr_size_searching_mode Fixed", "set gdl_dial gr_dl_sheet A3", "push gdl_dial ok",
        "push gdraw_dial apply", "push gdraw_dial cancel"});
    Open("GRID A");
    // Measures from the right edge of the view to the text. The map is made anew in each call,
    // because the scale and the place of the view are different after the change of sheet.
    const auto textBesideView = [] {
        const drawings::ViewMap_c map(View(0));
        drText_s text;
        EXPECT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_TEXT, 10).at(0), text));
        return text.position.x - map.Origin().x - map.PaperBox().max.x;
    };
    // The premise: on A3 the view does not fit at 1:25, so it was given a smaller scale than asked
    // for.
    ASSERT_GT(View(0).scale, 25);
    const drawings::ViewMap_c map(View(0));
    Do({"action CreateText", "pick \"View_10 window_1\" " + std::to_string(map.Origin().x + map.PaperBox().max.x + 30) + " 150 0",
        "action Interrupt"});
    const double beside = textBesideView();
    // The sheet is changed from the list while the drawing is closed, and opening it afterwards
    // shows the result.
    Do({"action SaveDrawing", "action CloseDrawing", "action DrawingList", "select Drawing_selection dia_draw_select_list 1",
        "action DrawingListProperties", "push gdraw_dial gr_gdraw_layout", "set gdl_dial gr_dl_sheet A1", "push gdl_dial ok",
        "push gdraw_dial modify", "push gdraw_dial cancel", "action OpenDrawing"});
    EXPECT_EQ(View(0).scale, 25);
    // At 1:25 the view is larger on paper than before. A text that had kept its place on the sheet
    // would now be nearer to the view or over it.
    EXPECT_NEAR(textBesideView(), beside, 0.1);
}

TEST_F(WorkByHand, OfASlopingPlaneIsToldWhatLeavesIt) {
    Do({"action PartProperties", "set part_attrib name PURLIN", "push part_attrib ok", "answer \"Objects outside work area\" 1",
        "action CreateBeam", "keyin 3000,0,4100", "keyin 3000,5000,4100", "action Interrupt"});
    const int purlin = productmodel::Structural().ObjectIds(DB_PART).back();
    // The plane rises from 3600 at x = 0 to 4600 at x = 6000, so at x = 3000 it is at 4100, just
    // where the purlin lies. Raised by 900, the purlin is far beyond the 300 that the view reaches
    // upwards.
    Do({"action ViewProperties", "set dia_view_dialog get_menu storey", "push dia_view_dialog v1_load", "set dia_view_dialog v1_name ROOF",
        "set dia_view_dialog v1_depth_up 300", "set dia_view_dialog v1_depth_down 400", "push dia_view_dialog v1_ok",
        "action ViewByThreePoints", "keyin 0,0,3600", "keyin 6000,0,4600", "keyin 0,5000,3600", "action Interrupt",
        "action NumberModified"});
    Open("ROOF");
    // Stops short of the update and does not use Update(), since Do would report the warning
    // expected here as a failure.
    Do({"action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(purlin), "action MoveTranslate", "set Move dz 900",
        "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified", "action DrawingList",
        "select Drawing_selection dia_draw_select_list 1"});
    vgRunScriptLine("action UpdateDrawing", nullptr);  // what it warns of counts as a failure
    const std::string told = fenestra::drive::Dump("Parts beyond their view dialog");
    EXPECT_NE(told.find("ROOF: PURLIN"), std::string::npos) << told;
}
