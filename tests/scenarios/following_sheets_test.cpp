// After a change of the building one update puts the whole sheet right: its name, what was measured by hand, texts and clouds.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"

#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records/list_entry.h"
#include "plana/records/objects.h"
#include "support/steps.h"

namespace {

// The tests build something, open a drawing of it, note what it tells, change the building and let
// Update put the sheet right. Most of them save and close the drawing before the change, because
// Update opens it again from the list and what was added by hand has to be in the file by then.
class FollowingSheets : public Steps {
protected:
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }

    // Each field is the name of an input followed by its value. The magnetism gets a step of its
    // own before the fields, so that the parts already hang on the lines when these move. It stays
    // with the grid: later calls without it still take parts along. The answer has to be given
    // before the push that raises the question.
    static void SetGrid(std::initializer_list<std::string> fields, const std::string& question = "", bool isMagnetic = false) {
        Do({"action SelectAll", "action CreateGrid"});
        if (isMagnetic) Do({"set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
        for (const std::string& field : fields) Do({"set dia_grid_dialog " + field});
        if (!question.empty()) Do({"answer \"" + question + "\" 1"});
        Do({"push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    }
    // Works for any view that GridViews makes, such as "GRID A" or "PLAN +0". The numbering comes
    // first because the drawing shows the marks of the parts. The drawing is left open, as Click
    // needs.
    static void OpenDrawingOf(const std::string& view) {
        Do({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"', "set \"Create GA-drawing\" dia_open_drawing 1",
            "push \"Create GA-drawing\" create"});
    }
    // Updates all drawings and leaves the first of the list open. A test that expects a warning
    // can't use this, since the line that updates then reports a failure; such tests play it
    // themselves.
    static void Update() {
        Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all",
            "push Drawing_selection dia_draw_select_update", "activate Drawing_selection dia_draw_select_list 1"});
    }
    // Turns a point of the view into a place on the sheet, for which the view has to be the
    // current one; the scope sees to that. The drawing must be open. In a list of steps all clicks
    // are worked out before the first step is played, so they rest on the sheet as it was then.
    // The button is appended as it is and needs its leading blank.
    static std::string Click(const Vector_c& inView, const std::string& button = "") {  // in its first view
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
        const drawings::ViewScope scope(view.world);
        const Vector_c at = All().GroupToSheet(All().ProjectPoint(inView));
        return "pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0" + button;
    }
    // The third click puts the line of the dimension 2000 above the first point, and its button 2
    // ends the input. The last object of the list is taken for the new one.
    static int MeasureAlongX(const Vector_c& from, const Vector_c& to) {  // answers the dimension
        Do({"action DimensionX", Click(from), Click(to), Click({(from.x + to.x) / 2, from.y + 2000, 0}, " 2"), "action Interrupt"});
        return All().GetObjectIds(GR_O_DIMENSION).back();
    }
    // A dimension that is gone gives -1, so a comparison with a length fails instead of passing by
    // chance.
    static double Told(int dimension) {
        drDimension_s d;
        return All().ReadRecord(dimension, d) ? drToldLength(d) : -1;
    }
    // The direction is the one in which the line stands away from what it measures. For a
    // dimension along x it points up or down, so its x is near 0.
    static std::vector<int> ToldAlongX() {
        std::vector<int> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d) && std::abs(d.direction.x) < 0.01)
                told.push_back(int(std::lround(drToldLength(d))));
        return told;
    }
};

struct Box_s {
    double x0, y0, x1, y1;
};
std::vector<Box_s> piecesOf(int type, bool areFigures) {  // of objects of this type, on paper; else all that is no text
    std::vector<Box_s> boxes;
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    for (const int id : all.GetObjectIds(type))
        if (const auto tree = all.CreatePresentation(*all.GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto box = grprGetExtrema(piece);
                // Both sides are true for a text when texts are wanted, and both are false for a
                // line when they are not; any other pair is left out.
                if ((dynamic_cast<const grprTextPrimitive_ci*>(&piece) != nullptr) == areFigures)
                    boxes.push_back({box.min.x, box.min.y, box.max.x, box.max.y});
            });
    return boxes;
}
// Two boxes overlap if they do so in x and in y. Boxes that just touch count as apart: 0 to 10 and
// 10 to 20 share an edge but no area.
void expectApart(const std::vector<Box_s>& figures, const std::vector<Box_s>& others) {
    for (const Box_s& a : figures)
        for (const Box_s& b : others)
            EXPECT_FALSE(a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1) << a.x0 << ' ' << a.y0 << ", " << b.x0 << ' ' << b.y0;
}

}  // namespace

// The lines get the letters of their neighbours: what was A is B now, so the view of B has to be
// called C and that of C has to be called D. The lowest level goes from +0 to EG. An update that
// looked the lines up by their old letters would find the wrong ones without noticing.
TEST_F(FollowingSheets, AreCalledAsTheirLinesAndLevelsAreNow) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:0;12000:0:0", "run acmd_create_part_by_two_points beam pos#0:5000:0;6000:5000:0",
        "action GridViews", "push dia_grid_views_dialog grid_views_create", "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list \"GRID B\" \"GRID C\" \"PLAN +0\"",
        "set \"Create GA-drawing\" dia_creation_mode \"One drawing of all selected views\"", "push \"Create GA-drawing\" create"});
    const auto name = [] {
        db_drawing_c_tag drawing;
        EXPECT_TRUE(All().ReadDrawingEntry(All().FindDrawing("G   [1]"), drawing));
        return drawing.name;
    };
    ASSERT_EQ(name(), "GRID B, GRID C, PLAN +0");
    SetGrid({"dia_grid_ytext \"B C D E\"", "dia_grid_ztext \"EG OG DG\""});
    Update();
    EXPECT_EQ(name(), "GRID C, GRID D, PLAN EG");
    std::set<std::string> titles;
    for (const int id : All().GetViews())
        if (drView_s view; All().ReadRecord(id, view)) titles.insert(view.name);
    // The name in the list and the titles on the sheet are kept in different records, so both are
    // checked.
    EXPECT_EQ(titles, (std::set<std::string>{"GRID C", "GRID D", "PLAN EG"}));
}

TEST_F(FollowingSheets, MeasureCrossingsAndWhateverElseWasClickedOnAPart) {
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt",
        "run acmd_create_part_by_two_points beam pos#0:0:3600;6000:0:3600",
        "run acmd_create_part_by_two_points beam pos#6000:0:3600;6000:5000:3600", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close"});
    OpenDrawingOf("PLAN +3600");
    const int crossing = MeasureAlongX({0, 0, 0}, {6005, 0, 0});
    EXPECT_NEAR(Told(crossing), 6000, 0.1) << "not to the corner of the web beside it";
    std::vector<std::pair<int, double>> others;
    // These 24 clicks lie around the joint of beams and column. Which corner or edge each of them
    // catches isn't laid down here; what counts is that it is still the same one after the change,
    // so the length told at first is kept for each.
    for (const double x : {5780., 5820., 5860., 5900., 5950., 6050., 6100., 6150.})
        for (const double y : {-120., 0., 60.}) {
            const int dimension = MeasureAlongX({0, 0, 0}, {x, y, 0});
            others.emplace_back(dimension, Told(dimension));
        }
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_xcoord \"0 6600 5400 3*6000\""}, "Confirm", true);
    Update();
    EXPECT_NEAR(Told(crossing), 6600, 0.1);
    for (const auto& [dimension, before] : others) EXPECT_NEAR(Told(dimension), before + 600, 0.2) << before;
}

// The clicks miss their corners by a few millimetres, and the cases say what else lies close by
// and must not be caught.
TEST_F(FollowingSheets, MeasureFromTheCornersThatPeopleSee) {  // and a little beside which they click
    Do({"action PartProperties",
        "set part_attrib profile SHS150*8",
        "set part_attrib position_depth Middle",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 500,0,1000",
        "keyin 5500,0,1000",
        "action Interrupt",
        "action ColumnProperties",
        "set column_attrib profile HEB260",
        "set column_attrib bottom 0",
        "set column_attrib top 3000",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 8000,0",
        "action Interrupt",
        "action ColumnProperties",
        "set column_attrib profile SHS150*8",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 10000,0",
        "action Interrupt"});
    struct Case_s {
        std::string name, along;
        Vector_c from, to;
        double expected;
    };
    const auto measure = [](const std::vector<Case_s>& cases) {
        for (const Case_s& c : cases) {
            Do({"action Dimension" + c.along, Click(c.from), Click(c.to), Click({c.to.x + 700, c.to.y + 700, 0}, " 2"),
                "action Interrupt"});
            EXPECT_NEAR(Told(All().GetObjectIds(GR_O_DIMENSION).back()), c.expected, 0.1) << c.name;
        }
    };
    OpenDrawingOf("GRID A");
    // The tube runs from 500 to 5500 at the height 1000, so its edges are at 925 and 1075. The
    // first clicks are 8 beyond its ends, the second ones 7 inside its edges. The column of 260
    // reaches from 7870 to 8130 and is clicked 12 inside. The last case goes from a corner to the
    // axis at 8000: 7500.
    measure({{"not to the ends of a centre line that sticks out", "X", {492, 1000, 0}, {5508, 1000, 0}, 5000},
             {"nor to the facets of a rounding", "Y", {505, 1068, 0}, {505, 932, 0}, 150},
             {"nor to the inner edge of a flange", "X", {7882, 5, 0}, {8118, 5, 0}, 260},
             {"but to an axis that was hit", "X", {500, 1075, 0}, {8000, 0, 0}, 7500}});
    Do({"action SaveDrawing", "action CloseDrawing"});
    OpenDrawingOf("PLAN +0");
    // The tube of 150 stands at 10000, so its corners are 75 away from that in both directions and
    // the clicks miss them by 3.
    measure(
        {{"a tube as wide as it is", "X", {9928, 72, 0}, {10072, 72, 0}, 150}, {"and as high", "Y", {9928, 72, 0}, {9928, -72, 0}, 150}});
}

// The slab is 26 m by 23 m and is drawn at 1:75, so a few pixels on the screen are a lot of the
// building. The corner of the opening has the base plate beside it, and the corner of the column
// the lines of the grid.
TEST_F(FollowingSheets, MeasureFromTheCornerRightUnderThePointer) {  // on a large sheet others lie few pixels beside it
    Do({"action ConcreteSlabProperties",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "answer \"outside work area\" 1",
        "action CreateConcreteSlab",
        "keyin -1000,-22000,0",
        "keyin 25000,-22000,0",
        "keyin 25000,1000,0",
        "keyin -1000,1000,0",
        "keyin -1000,-22000,0",
        "action CutWithPolygon",
        "pick \"View_01 window_1\" -1000 -2000 -100",
        "keyin 3700,-1800,0",
        "keyin 5600,-1800,0",
        "keyin 5600,-200,0",
        "keyin 3700,-200,0",
        "keyin 3700,-1800,0",
        "action Interrupt",
        "action ColumnProperties",
        "set column_attrib profile HEA240",
        "set column_attrib rotation Top",
        "set column_attrib bottom 30",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 6000,0",
        "action Interrupt",
        "action \"Detail 1101\"",
        "pick \"View_01 window_1\" 6000 115 1000",
        "keyin 6000,0,30",
        "action Interrupt",
        "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view",
        "set gdv_dial gr_dv_main_scale 75",
        "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    const struct {
        std::string what;
        // The point that is clicked exactly. Since the dimension starts at y = 0, it must tell the
        // distance of the corner from there: 200 for the opening, and 115 for the column, which is
        // half of its height of 230.
        Vector_c corner;
    } cases[] = {{"of an opening, not of the base plate", {5600, -200, 0}}, {"of a column, not the lines of the grid", {5880, -115, 0}}};
    for (const auto& [what, corner] : cases) {
        Do({"action DimensionY", Click({0, 0, 0}), Click(corner), Click({3000, -3000, 0}, " 2"), "action Interrupt"});
        EXPECT_NEAR(Told(All().GetObjectIds(GR_O_DIMENSION).back()), -corner.y, 0.1) << what;
    }
}

// A dimension may end on an edge between two corners. It then belongs to the place where the edge
// passes its level, which shifts with the profile as well as with the post.
TEST_F(FollowingSheets, MeasureFromTheEdgeOfALeaningPostAtItsLevel) {
    Do({"action PartProperties", "set part_attrib profile SHS150*8", "set part_attrib position_depth Middle", "push part_attrib ok",
        "answer \"outside work area\" 1", "action CreateBeam", "keyin 3000,0,0", "keyin 1300,0,6800", "action Interrupt",
        "action CreateColumn", "keyin 12000,0", "action Interrupt"});
    const std::string post = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    OpenDrawingOf("GRID A");
    // The post goes 1700 sideways on 6800 of height, so its axis is at 3000 - 0.25 * 3600 = 2100
    // at this level. A level cut through it is longer than the profile by 1.031: with 150 the edge
    // is at 2177.3.
    const double lean = 1700. / 6800, level = 3600, width = std::sqrt(1 + lean * lean);  // of a level cut through 1 mm of the post
    const auto edge = [&](double size) { return 3000 - lean * level + size / 2 * width; };
    const int dimension = MeasureAlongX({edge(150), level, 0}, {12000, level, 0});
    ASSERT_NEAR(Told(dimension), 12000 - edge(150), 0.1);
    // The offsets of the last move are cleared first; otherwise the -500 along x would be applied
    // again with the second move.
    const auto move = [&post](const std::string& way) {
        Do({post, "action MoveTranslate", "push Move dia_move_clear", "set Move " + way, "push Move dia_move_apply",
            "push Move dia_move_ok"});
    };
    Do({"action SaveDrawing", "action CloseDrawing", "action PartProperties", post, "set part_attrib profile SHS250*8",
        "push part_attrib modify", "push part_attrib cancel"});
    move("dx -500");
    Update();
    // The wider profile puts the edge at 2100 + 125 * 1.031 = 2228.8, and the move takes it 500 to
    // the left, so 10271.2 is told up to the column at 12000.
    EXPECT_NEAR(Told(dimension), 12500 - edge(250), 0.1);
    Do({"action SaveDrawing", "action CloseDrawing"});
    // The top goes from 6800 down to 2800, below the level of 3600 at which the dimension was put.
    // It has no edge to follow any more, and the update must say so.
    move("dz -4000");
    // Empties the log, so that what is read from it further down comes from the update.
    system.TakeLog();
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all"});
    EXPECT_FALSE(vgRunScriptLine("push Drawing_selection dia_draw_select_update", nullptr)) << "the post ends below that level";
    const std::string told = system.TakeLog();
    EXPECT_NE(told.find("begin where nothing is drawn"), told.npos) << told;
}

TEST_F(FollowingSheets, TellTheLevelOfARafterWhereTheMarkStands) {
    Do({"action PartProperties", "set part_attrib profile IPE300", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateBeam", "keyin 0,0,4000", "keyin 10000,0,6000", "action Interrupt"});
    const std::string rafter = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    OpenDrawingOf("GRID A");
    const double fall = 0.2, upright = std::sqrt(1 + fall * fall);  // of a cut through 1 mm of the rafter
    // The upper edge at x: the axis rises from 4000 by 0.2 for each millimetre, and half the
    // height is stretched by 1.02 because the cut is upright. At 3000 with a height of 300 that is
    // 4600 + 153 = 4753.
    const auto edge = [&](double x, double height) { return 4000 + fall * x + height / 2 * upright; };
    constexpr double line = 6000, places[] = {3000, line, 8200};
    std::vector<int> marks;
    for (const double x : places) {
        Do({"action CreateLevelMark", Click({x, edge(x, 300), 0}), "action Interrupt"});
        marks.push_back(All().GetObjectIds(GR_O_TEXT).back());
        ASSERT_NEAR(All().GetText(marks.back())->Fields().level, edge(x, 300), 0.1);
    }
    Do({"action SaveDrawing", "action CloseDrawing", "action PartProperties", rafter, "set part_attrib profile IPE400",
        "push part_attrib modify", "push part_attrib cancel", rafter, "action MoveTranslate", "push Move dia_move_clear", "set Move dx 500",
        "set Move dz 300", "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    for (size_t i = 0; i < marks.size(); ++i) {
        // The mark at 6000 stands on a line of the grid and stays there while the rafter slides by
        // 500 beneath it, so it now meets the place that was at 5500: 4000 + 1100 + 204 + 300 =
        // 5604. The other two keep their place on the rafter and change by its new height and the
        // lift of 300.
        const double along = places[i] == line ? line - 500 : places[i];  // the others go with the rafter
        EXPECT_NEAR(All().GetText(marks[i])->Fields().level, edge(along, 400) + 300, 0.1) << places[i];
    }
}

// The drawing is made when beams join the first one at 1000 and 2000. The one at 3000 comes later,
// and connecting again gives the first beam new holes there.
TEST_F(FollowingSheets, HaveCloudsAtNewHolesNotAtTheEndBehindThem) {
    const std::initializer_list<std::string> connect{"action Interrupt", "action SelectAll", "action AutoConnection",
                                                     "push diaAutoConnection connect", "push diaAutoConnection close"};
    Do({"action CreateBeam", "keyin 0,0,0", "keyin 0,4000,0", "keyin 0,1000,0", "keyin 3000,1000,0", "keyin 0,2000,0",
        "keyin 3000,2000,0"});
    Do(connect);
    Do({"action NumberModified", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()),
        "action CreateSinglePartDrawings", "action CreateBeam", "keyin 0,3000,0", "keyin 3000,3000,0"});
    Do(connect);
    Update();
    // A set, because several chains may sign the same place. What remains are the places of two
    // rows of holes.
    std::set<long> signs;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d))
            for (const Vector_c& p : d.clouds) signs.insert(std::lround(p.x));
    ASSERT_EQ(signs.size(), 2u) << testing::PrintToString(signs);
    // The holes lie on both sides of the axis of the new beam, so their middle is at 3000. A cloud
    // at the end of the beam, at 4000, would shift it.
    EXPECT_NEAR(double(*signs.begin() + *signs.rbegin()) / 2, 3000, 1);
}

TEST_F(FollowingSheets, HaveTheCloudOfAChangeAroundTheFigureThatTellsIt) {
    Do({"action CreateColumn", "keyin 0,0", "action Interrupt", "action SelectAll", "action NumberModified",
        "action CreateSinglePartDrawings", "action ColumnProperties", "set column_attrib top 3750", "push column_attrib modify",
        "push column_attrib cancel"});
    Update();
    // The colour that tells the lines of a cloud from the other lines of a dimension, which have
    // the same kind of primitive.
    constexpr int ofChanges = 154;
    int changed = 0;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION)) {
        geometry::Extrema_c figure, cloud;
        const auto tree = All().CreatePresentation(*All().GetObjectById(id));
        ASSERT_TRUE(tree);
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const auto* pen) {
            const auto box = grprGetExtrema(piece);
            // Texts add to the box of the figure and lines in the colour of changes to that of the
            // cloud. All else is skipped, or the line of the dimension would stretch the boxes.
            // The height z is set to 0 so that Contains compares in the plane of the paper.
            geometry::Extrema_c* const whole = dynamic_cast<const grprTextPrimitive_ci*>(&piece) ? &figure
                                               : pen && pen->m_LineColour == ofChanges           ? &cloud
                                                                                                 : nullptr;
            if (!whole) return;
            whole->Add(Vector_c{box.min.x, box.min.y, 0});
            whole->Add(Vector_c{box.max.x, box.max.y, 0});
        });
        const bool tellsLength = std::abs(Told(id) - 3750) < 1;
        // Holds in both directions: the figure 3750 must have a cloud, and a figure that hasn't
        // changed must have none.
        EXPECT_EQ(cloud.IsEmpty(), !tellsLength) << Told(id);
        if (!tellsLength) continue;
        ++changed;
        EXPECT_TRUE(cloud.Contains(figure.min) && cloud.Contains(figure.max));
    }
    EXPECT_EQ(changed, 1);
}

// The window reaches from 2000 to 3200 along the panel and from 900 to 2000 in height. That gives
// 1200 and 1100 for itself, 2000 and 8800 beside it, and 900 and 500 below and above it in a panel
// of 2500.
TEST_F(FollowingSheets, HaveCloudsAtAllFiguresOfANewWindow) {  // though no chain told anything on one of its sides before
    Do({"action CreateConcretePanel", "keyin 0,0,0", "keyin 12000,0,0", "keyin 12000,0,0", "action Interrupt", "action SelectAll",
        "action NumberModified", "action CreateCastUnitDrawings"});
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()) +
        " posc#2000:0:900;3200:0:900;3200:0:2000;2000:0:2000"});
    Update();
    std::set<long> signedFigures, others;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d)) (d.clouds.empty() ? others : signedFigures).insert(std::lround(drToldLength(d)));
    // A figure that is told twice, once with and once without a cloud, would turn up in both sets
    // and fail one of the comparisons. Length, height and thickness of the panel were there before
    // and stay unsigned.
    EXPECT_EQ(signedFigures, (std::set<long>{500, 900, 1100, 1200, 2000, 8800}));
    EXPECT_EQ(others, (std::set<long>{120, 2500, 12000}));
}

// The coat lies on the plate before the opening is cut, so in the drawing it could hide the edges
// of the opening.
TEST_F(FollowingSheets, ShowOpeningsThatACoatCoversAndNothingClashesWithThat) {
    Do({"action ContourPlateProperties",
        "set contour_plate_dialog profile PL6",
        "push contour_plate_dialog ok",
        "action CreateContourPlate",
        "keyin 0,0,0",
        "keyin 2000,0,0",
        "keyin 2000,1000,0",
        "keyin 0,1000,0",
        "keyin 0,0,0",
        "action Interrupt",
        "action SurfacingProperties",
        "set surfacing_dialog type_menu \"Steel finish\"",
        "set surfacing_dialog material S235JR",
        "push surfacing_dialog ok",
        "view3d 0 90",
        "action CreateSurfacingByFace",
        "pick \"View_02 window_1\" 300 300 6",
        "action Interrupt",
        "action CreateBeam",
        "keyin 500,500,3",
        "keyin 500,500,1000",
        "action Interrupt",
        "action SelectAll",
        "action ClashCheckManager"});
    const std::string plate = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    ASSERT_EQ(productmodel::Structural().ObjectIds(DB_SURFACING).size(), 1u);
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + plate + " posc#800:300:0;1200:300:0;1200:700:0;800:700:0", "action NumberModified",
        "objects " + plate, "action CreateSinglePartDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    std::set<int> lineTypes;
    for (const int id : All().GetObjectIds(GR_O_DRAWING_PART))
        if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c&, const auto* state) {
                if (state) lineTypes.insert(state->m_LineType);
            });
    // All that is drawn has one type of line. Edges of the opening that were taken for hidden
    // would add a second one.
    EXPECT_EQ(lineTypes, (std::set<int>{1}));
}

TEST_F(FollowingSheets, TakeTextsAndCloudsAlongWithBeamsAndOpenings) {
    Do({"run acmd_create_part_by_two_points beam pos#6000:0:0;6000:10000:0", "action CreateConcreteSlab", "keyin 12000,0", "keyin 24000,0",
        "keyin 24000,10000", "keyin 12000,10000", "keyin 12000,0", "action CutWithPolygon", "pick \"View_01 window_1\" 18000 0 0",
        "keyin 16000,3000", "keyin 18000,3000", "keyin 18000,6000", "keyin 16000,6000", "keyin 16000,3000", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    Do({"action CreateText",           Click({6050, 2000, 0}),  "action Interrupt",      "action CreateText",
        Click({9000, 2000, 0}),        "action Interrupt",      "action DrawCloud",      Click({16000, 3000, 0}),
        Click({18000, 3000, 0}),       Click({18000, 6000, 0}), Click({16000, 6000, 0}), Click({0, 0, 0}, " 2"),
        "action CreateTextWithLeader", Click({16000, 6000, 0}), "action Interrupt",      "action DrawLine",
        Click({6000, 2000, 0}),        Click({6000, 8000, 0}),  "action Interrupt",      "action DrawRectangle",
        Click({5500, 4000, 0}),        Click({6500, 6000, 0}),  "action Interrupt"});
    // Texts are told by their position and shapes by their first point, in the order in which they
    // were drawn. The type is asked first because the two have different records.
    const auto placesOf = [](int type) {  // in the coordinates of the plan
        std::vector<double> places;
        for (const int id : All().GetObjectIds(type)) {
            drText_s text;
            drGraphic_s graphic;
            if (type == GR_O_TEXT && All().ReadRecord(id, text)) places.push_back(text.position.x);
            if (type == GR_O_GRAPHIC_OBJECT && All().ReadRecord(id, graphic)) places.push_back(graphic.points.at(0).point.x);
        }
        return places;
    };
    const std::vector<double> texts = placesOf(GR_O_TEXT), clouds = placesOf(GR_O_GRAPHIC_OBJECT);
    ASSERT_EQ(texts.size(), 3u);
    ASSERT_EQ(clouds.size(), 3u);
    // The drag spans the opening with 100 to spare on each side, which catches the opening without
    // the slab around it.
    Do({"action SaveDrawing", "action CloseDrawing", "plan", "drag \"View_02 window_1\" 15900 2900 18100 6100", "action MoveTranslate",
        "set Move dx 1000", "push Move dia_move_apply", "push Move dia_move_ok"});
    SetGrid({"dia_grid_xcoord \"0 7000 5000 3*6000\""}, "Confirm", true);
    Update();
    const std::vector<double> textsNow = placesOf(GR_O_TEXT), cloudsNow = placesOf(GR_O_GRAPHIC_OBJECT);
    EXPECT_NEAR(textsNow.at(0), texts[0] + 1000, 1) << "on the beam of line 2";
    EXPECT_NEAR(textsNow.at(1), texts[1], 1) << "in an empty bay";
    EXPECT_NEAR(textsNow.at(2), texts[2] + 1000, 1) << "at the opening";
    for (const size_t shape : {0u, 1u, 2u})
        EXPECT_NEAR(cloudsNow.at(shape), clouds[shape] + 1000, 1) << "cloud, line, and rectangle around a piece of the beam";
}

// The second beam joins the first at 1500, and its bolts make the holes there. Moving it by 900
// moves the holes by as much, while the first beam, which the drawing shows, stays as it is.
TEST_F(FollowingSheets, TakeTextsAndSymbolsAlongWithTheHoleAtWhichTheyAre) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:0;0:4000:0", "run acmd_create_part_by_two_points beam pos#0:1500:0;3000:1500:0",
        "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action NumberModified"});
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    Do({"objects " + std::to_string(beams.at(0)), "action CreateAssemblyDrawings", "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1"});
    constexpr int sheet = 10, ofBolts = 1;
    Vector_c hole;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark) && mark.kind == ofBolts) {
            // The mark of the bolts points at the hole. Its point is in the coordinates of the
            // view that holds the mark and is converted to those of the sheet, in which the picks
            // below are given.
            hole = mark.base.point;
            All().ConvertPoint(mark.view, sheet, hole);
        }
    const auto pick = [](const Vector_c& at) {
        return "pick \"View_10 window_1\" " + std::to_string(at.x) + ' ' + std::to_string(at.y) + " 0";
    };
    for (const std::string text : {"Text", "TextWithLeader", "Symbol"}) Do({"action Create" + text, pick(hole), "action Interrupt"});
    const auto places = [] {  // what they point to, or where they stand
        std::vector<double> all;
        for (const int id : All().GetObjectIds(GR_O_TEXT)) {
            drText_s text;
            EXPECT_TRUE(All().ReadRecord(id, text));
            // For a text with a leader the tip is what has to stay at the hole, so it takes the
            // place of the position. The text itself may be put elsewhere if there is no room.
            double x = text.position.x;
            for (const int line : All().GetObjectIds(GR_O_LEADERLINE))
                if (drLeaderLine_s leader; All().ReadRecord(line, leader) && leader.owner == id) x = leader.points.back().x;
            all.push_back(x);
        }
        return all;
    };
    const std::vector<double> before = places();
    ASSERT_EQ(before.size(), 3u);
    Do({"action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(beams.at(1)), "action MoveTranslate", "set Move dy 900",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    const std::vector<double> now = places();
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(now.at(i), before[i] + 900, 1) << i;
}

// The window is 1200 by 1400 and begins at 1000 and 900. Its cut is moved by 500 along the panel,
// and the shapes that were drawn round it have to go along though the outline of the panel hasn't
// changed.
TEST_F(FollowingSheets, TakeShapesAlongThatWereDrawnRoundAWindowForItsFormwork) {
    Do({"action ConcretePanelProperties",
        "set diaConcretePanel profile 3000*200",
        "push diaConcretePanel ok",
        "view3d 0 0",
        "action CreateConcretePanel",
        "keyin 0,0,0",
        "keyin 6000,0,0",
        "keyin 6000,0,0",
        "action CutWithPolygon",
        "pick \"View_02 window_1\" 5500 0 300",
        "keyin 1000,0,900",
        "keyin 2200,0,900",
        "keyin 2200,0,2300",
        "keyin 1000,0,2300",
        "keyin 1000,0,900",
        "action Interrupt",
        "action NumberModified",
        "action SelectAll",
        "action CreateCastUnitDrawings",
        "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1"});
    drView_s front;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), front));
    // The box of the view is larger than the panel by 1 on each side, so adding 1 gives the corner
    // of the panel itself, from which the window is laid out.
    const Vector_c corner = front.box.min + Vector_c{1, 1, 0}, low = corner + Vector_c{1000, 900, 0},
                   high = corner + Vector_c{2200, 2300, 0};
    const Vector_c right{high.x, low.y, 0}, left{low.x, high.y, 0};
    Do({"action DrawCloud", Click(low), Click(right), Click(high), Click(left), Click(left, " 2"), "action DrawRectangle", Click(low),
        Click(high), "action DrawArcByThreePoints", Click(low), Click(right), Click(high), "action Interrupt"});
    const auto starts = [] {
        std::vector<double> all;
        for (const int id : All().GetObjectIds(GR_O_GRAPHIC_OBJECT))
            if (drGraphic_s shape; All().ReadRecord(id, shape)) all.push_back(shape.points.at(0).point.x);
        // The first point of each shape is a corner of the window, the left one at the bottom, so
        // its x tells how far the shape has gone.
        return all;
    };
    const std::vector<double> before = starts();
    ASSERT_EQ(before.size(), 3u);
    Do({"action SaveDrawing", "action CloseDrawing", "drag \"View_02 window_1\" 950 0 850 2250 0 2350", "action MoveTranslate",
        "set Move dx 500", "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    const std::vector<double> now = starts();
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(now.at(i), before[i] + 500, 1) << i;
}

// The right edge of the slab is pulled from 7500 to 9000. The line at 5500 and the box go along
// with it, so dimensions from them to that edge keep their lengths, and the note at the line moves
// by 1500.
TEST_F(FollowingSheets, TakeDimensionsAndTextsAlongWithTheLinesThatWereDrawnByHand) {
    Do({"action ConcreteSlabProperties", "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 7500,0,0",
        "keyin 7500,4000,0", "keyin 0,4000,0", "keyin 0,0,0", "action Interrupt", "action NumberModified", "action SelectAll",
        "action CreateCastUnitDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
    const Vector_c corner = view.box.min + Vector_c{1, 1, 0};
    const auto at = [&corner](double x, double y) { return corner + Vector_c{x, y, 0}; };
    Do({"action DrawLine", Click(at(5500, 0)), Click(at(5500, 4000)), "action Interrupt", "action DrawRectangle", Click(at(6000, 2000)),
        Click(at(6500, 2500)), "action Interrupt", "action CreateTextWithLeader", Click(at(5500, 1900)), "action Interrupt"});
    const int toLine = MeasureAlongX(at(5500, 0), at(7500, 0)), toBox = MeasureAlongX(at(6500, 2000), at(7500, 4000));
    Do({"action DrawLine", Click(at(3000, 0)), Click(at(3000, 4000)), "action Interrupt"});
    // Measures to a line and then deletes it, so this dimension begins at nothing. After the
    // change it tells 6000 instead of 4500, and that is what the update has to warn of.
    const int deleted = All().GetObjectIds(GR_O_GRAPHIC_OBJECT).back(), toNothing = MeasureAlongX(at(3000, 0), at(7500, 0));
    All().DeleteObjectById(deleted);
    // The tip of the leader that belongs to a text; leaders of other objects are skipped. Without
    // any the result is 0 and the comparison below fails.
    const auto tip = [] {
        drLeaderLine_s leader;
        for (const int id : All().GetObjectIds(GR_O_LEADERLINE))
            if (All().ReadRecord(id, leader) && All().GetObjectType(leader.owner) == GR_O_TEXT) return leader.points.back().x;
        return 0.0;
    };
    const double line = Told(toLine), box = Told(toBox), nothing = Told(toNothing), text = tip();
    ASSERT_NEAR(line, 2000, 2);
    ASSERT_NEAR(box, 1000, 2);
    // The two picks add the corners at the right edge to the slab, so the move stretches it
    // instead of shifting all of it.
    Do({"action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()),
        "pick \"View_01 window_1\" 7500 0 0", "pick \"View_01 window_1\" 7500 4000 0 1 4", "action MoveTranslate", "set Move dx 1500",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    system.TakeLog();
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all"});
    EXPECT_FALSE(vgRunScriptLine("push Drawing_selection dia_draw_select_update", nullptr)) << "it warns";
    Do({"activate Drawing_selection dia_draw_select_list 1"});
    const std::string told = system.TakeLog(), words = "begin where nothing is drawn, and tell something else now:";
    EXPECT_NEAR(Told(toLine), line, 0.1);
    EXPECT_NEAR(Told(toBox), box, 0.1);
    EXPECT_NEAR(tip(), text + 1500, 0.1);
    EXPECT_NEAR(Told(toNothing), nothing + 1500, 0.1);
    ASSERT_NE(told.find(words), told.npos) << told;
    // The first 60 characters after the heading are enough for the list of a single dimension. The
    // new length has to be in them, and the 2000 of the dimension that still has its line must not
    // be.
    const std::string named = told.substr(told.find(words) + words.size(), 60);
    EXPECT_NE(named.find(": " + std::to_string(std::lround(nothing + 1500)) + "\n"), named.npos) << named;
    EXPECT_EQ(named.find(std::to_string(std::lround(line))), named.npos) << named;
}

TEST_F(FollowingSheets, KeepWhatWasDrawnMetresBelowTheTopOfAWallAtItsHeight) {
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 12000*200", "push diaConcretePanel ok",
        "answer \"outside work area\" 1", "action CreateConcretePanel", "keyin 0,0,0", "keyin 3000,0,0", "keyin 3000,0,0",
        "action Interrupt"});
    OpenDrawingOf("GRID A");
    constexpr double heights[] = {6975, 10475, 11900};  // the last one beside the top
    for (const double height : heights)
        Do({"action DrawLine", Click({0, height, 0}), Click({3000, height, 0}), "action Interrupt", "action CreateText",
            Click({1500, height, 0}), "action Interrupt"});
    Do({"action DrawCircle", Click({1500, 9000, 0}), Click({1700, 9000, 0}), "action Interrupt"});
    // The order matters for the comparison: three lines and the circle come first because they are
    // shapes, then the three texts.
    const auto drawn = [] {  // lines, the circle, texts
        std::vector<double> all;
        for (const int id : All().GetObjectIds(GR_O_GRAPHIC_OBJECT))
            if (drGraphic_s shape; All().ReadRecord(id, shape)) all.push_back(shape.points.at(0).point.y);
        for (const int id : All().GetObjectIds(GR_O_TEXT))
            if (drText_s text; All().ReadRecord(id, text)) all.push_back(text.position.y);
        return all;
    };
    const std::vector<double> before = drawn();
    ASSERT_EQ(before.size(), 7u);
    Do({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "action ConcretePanelProperties",
        "set diaConcretePanel profile 13500*200", "push diaConcretePanel modify", "push diaConcretePanel cancel"});
    Update();
    std::vector<double> up;
    for (size_t i = 0; i < before.size(); ++i) up.push_back(std::round(drawn().at(i) - before[i]));
    // The third line and the third text are the ones beside the top; the circle at 9000 stays with
    // the rest.
    EXPECT_EQ(up, (std::vector<double>{0, 0, 1500, 0, 0, 0, 1500}));
    Do({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "action MoveTranslate", "set Move dz 400",
        "answer \"Objects outside\" 1", "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    // Moving the wall is different from raising its top: all seven go up by 400, on top of what
    // they had moved before.
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(drawn().at(i) - before[i], up[i] + 400, 1) << "the whole wall goes up: " << i;
}

TEST_F(FollowingSheets, GetDimensionsAndNotesByHandBackWithAPartWhoseDeletionIsUndone) {
    Do({"action CreateColumn", "keyin 0,0", "keyin 3000,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    // The left corners at the heads: the profile is 390 wide, so they lie 195 before the axes at
    // 0, 3000 and 6000.
    const Vector_c corners[] = {{-195, 3600, 0}, {2805, 3600, 0}, {5805, 3600, 0}};  // of the columns
    MeasureAlongX(corners[0], corners[1]);
    Do({"action DimensionX", Click(corners[0]), Click(corners[1]), Click(corners[2]), Click({3000, 6500, 0}, " 2"), "action Interrupt",
        "action CreateNoteWithLeader", Click({3000, 1000, 0}), "action Interrupt"});
    // Counts lengths and notes in one multiset, with -1 standing for a note since no length is
    // negative. Equal lengths are counted separately, so a dimension that comes back twice is
    // noticed as well.
    const auto byHand = [] {
        std::multiset<long> told;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; All().ReadRecord(id, d)) told.insert(std::lround(drToldLength(d)));
        for (const int id : All().GetObjectIds(GR_O_TEXT))
            if (drText_s text; All().ReadRecord(id, text) && text.category == GR_T_NOTE) told.insert(-1);
        return told;
    };
    const std::multiset<long> before = byHand();
    ASSERT_EQ(before.count(-1), 1u);
    // The middle column goes. Both dimensions by hand and the note hang on it, and the update has
    // to remove what has lost its hold.
    Do({"action SaveDrawing", "action CloseDrawing", "action UnselectAll", "pick \"View_01 window_1\" 3000 0 0", "action DeleteSelected",
        "action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    EXPECT_EQ(byHand().count(-1), 0u);
    EXPECT_EQ(byHand().count(3000), 0u);
    // The numbering came after the deletion, so one step back isn't enough to bring the column
    // back. The drawing is closed without being saved.
    Do({"action CloseDrawing", "action Undo", "action Undo"});
    Update();
    EXPECT_EQ(byHand(), before);
}

// Seven revisions make the table grow over what is drawn on the sheet. A frozen drawing isn't laid
// out again, so the printing has to name it; a free one makes room.
TEST_F(FollowingSheets, MakeRoomForTheTableOfRevisionsOrAreNamedAtPrinting) {
    // Needs the list of drawings to be open. The marks are added one by one to all drawings that
    // it selects.
    const auto revise = [] {
        Do({"push Drawing_selection select_all", "action DrawingRevisions"});
        for (const char mark : std::string("ABCDEFG"))
            Do({std::string("set dia_mod_revh_dialog mod_revh_mark ") + mark, "push dia_mod_revh_dialog add"});
    };
    Do({"action CreateColumn", "keyin 0,0", "keyin 3000,0", "keyin 6000,0", "action Interrupt", "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 50", "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("GRID A");
    Do({"action SaveDrawing", "action CloseDrawing", "action UnselectAll", "pick \"View_01 window_1\" 0 0 0",
        "action CreateAssemblyDrawings", "action DrawingList", "push Drawing_selection select_all", "action FreezeDrawing"});
    const std::string print = "push Plot butPrint", words = "Tables on the sheet";
    // Before there are revisions the same sheets print without a warning, so the one below comes
    // from the table.
    Do({"action PrintDrawings", "set Plot plot_to_file 1", print});
    revise();
    system.TakeLog();
    EXPECT_FALSE(vgRunScriptLine(print.c_str(), nullptr)) << "it warns of what is frozen";
    const std::string told = system.TakeLog();
    EXPECT_NE(told.find(words), told.npos) << told;
    EXPECT_NE(told.find("GRID A"), told.npos) << told;
    Do({"action UnfreezeDrawing", "action UpdateDrawing", print});
    // Another seven rows, and this time the drawing isn't frozen: it must make room at the
    // printing without an update in between.
    revise();
    Do({print});
}

// The dialog is cancelled after its values were saved as standard. So a new drawing can know the
// 45 just from the saved file.
TEST_F(FollowingSheets, StayInsideTheFrameThatTheFirmHasSavedForAll) {
    Do({"action DrawingFrames", "set dia_drframe_dialog x1 45", "set dia_drframe_dialog saveas_file standard",
        "push dia_drframe_dialog save_as", "push dia_drframe_dialog cancel", "action CreateColumn", "keyin 0,0", "keyin 6000,0",
        "action Interrupt"});
    OpenDrawingOf("GRID A");
    const auto expectInside = [](double frame) {
        drView_s view;
        ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
        const std::vector<Box_s> figures = piecesOf(GR_O_DIMENSION, true);
        // Without this a sheet that has no figures would pass, as the loop would have nothing to
        // look at.
        ASSERT_FALSE(figures.empty());
        // The boxes are measured from the origin of the view, which is added to get the distance
        // from the edge of the paper.
        for (const Box_s& figure : figures) EXPECT_GT(figure.x0 + view.origin.x, frame);
    };
    expectInside(45);
    // Pushing ok changes the open drawing, so its figures have to move away from the wider margin
    // at once, with no update.
    Do({"action DrawingFrames", "set dia_drframe_dialog x1 80", "push dia_drframe_dialog ok"});
    expectInside(80);
}

// The line of the dimension is put 5 below the upper edge of the paper, by a pick in the
// coordinates of the sheet. The labels of the grid go beyond the dimensions, and an update that
// left the view where it is would push them off the paper.
TEST_F(FollowingSheets, KeepTheLabelsOfTheGridOnPaperBeyondADimensionByHand) {
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    drSheet_s sheet;
    ASSERT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_SHEET).at(0), sheet));
    Do({"action DimensionX", Click({0, 3600, 0}), Click({6000, 3600, 0}),
        "pick \"View_10 window_1\" 100 " + std::to_string(sheet.height - 5) + " 0 2", "action Interrupt", "action SaveDrawing",
        "action CloseDrawing", "view3d 0 0", "pick \"View_02 window_1\" 0 0 1800", "action ColumnProperties",
        "set column_attrib profile HEA220", "push column_attrib modify", "push column_attrib cancel"});
    Update();
    EXPECT_TRUE(All().GetViewsBeyondSheet().empty());
}

// The cloud is wider than the foot it surrounds, so part of it lies at the edge of what the view
// shows. The columns then grow by 2000 and the view has to be placed anew.
TEST_F(FollowingSheets, KeepACloudRoundAFootAtTheEdgeOfItsView) {
    Do({"action ColumnProperties", "set column_attrib top 3600", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
        "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    Do({"action DrawCloud", Click({-900, 100, 0}), Click({900, 100, 0}), Click({900, 800, 0}), Click({-900, 800, 0}),
        Click({0, 0, 0}, " 2"), "action Interrupt"});
    // Both points are converted to the sheet before they are subtracted, so the result doesn't
    // depend on where the view stands. The foot is the zero point of the view, which is what a new
    // vector holds.
    const auto lowest = [] {  // above the foot, on the sheet
        drGraphic_s cloud;
        EXPECT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_GRAPHIC_OBJECT).at(0), cloud));
        Vector_c at = cloud.points.at(0).point, foot;
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
        constexpr int sheet = 10;
        All().ConvertPoint(cloud.view, sheet, at);
        All().ConvertPoint(view.world, sheet, foot);
        return at.y - foot.y;
    };
    const double before = lowest();
    Do({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "action ColumnProperties", "set column_attrib top 5600",
        "push column_attrib modify", "push column_attrib cancel"});
    Update();
    EXPECT_NEAR(lowest(), before, 0.1);
}

TEST_F(FollowingSheets, GiveTheEqualBeamOfANewBayNoMarkOfItsOwn) {
    // Takes the two ends as one text, "12000 18000", and splits it at the blank. It makes two
    // equal beams, at y = 0 and y = 4000.
    const auto beams = [](const std::string& x) {
        for (const std::string y : {"0", "4000"})
            Do({"run acmd_create_part_by_two_points beam pos#" + x.substr(0, x.find(' ')) + ':' + y + ":3000;" + x.substr(x.find(' ') + 1) +
                ':' + y + ":3000"});
    };
    beams("12000 18000");
    OpenDrawingOf("GRID 3");
    Do({"action SaveDrawing", "action CloseDrawing"});
    beams("6000 12000");
    Update();
    std::vector<size_t> others;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark)) others.push_back(mark.merged.size());
    // Two marks for four beams, each with one more beam merged into it. A mark of its own for a
    // new beam would make the list longer.
    EXPECT_EQ(others, (std::vector<size_t>{1, 1})) << "for which each mark stands besides its own";
}

// Two girts with posts of a window on the first: these move along it, and the other girt moves as a whole.
TEST_F(FollowingSheets, SignWhatIsBuiltOtherwiseUnderTheSameMark) {
    // The girts come first and the posts after them, so the posts are the third and the fourth
    // part. They join the first girt to an assembly, within which they will move.
    for (const char* const line :
         {"0:0:1000;6000:0:1000", "6500:0:1000;11000:0:1000", "2000:0:1000;2000:0:2500", "3200:0:1000;3200:0:2500"})
        Do({std::string("run acmd_create_part_by_two_points beam pos#") + line});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const std::string posts = ' ' + std::to_string(parts.at(2)) + ' ' + std::to_string(parts.at(3));
    Do({"objects " + std::to_string(parts[0]) + posts, "action MakeAssembly"});
    OpenDrawingOf("GRID A");
    // The dialog stays open after the first push: the second girt is selected then, and 300
    // replaces the 600 before the next one.
    Do({"action CloseDrawing", "objects" + posts, "action MoveTranslate", "set Move dx 600", "push Move dia_move_apply",
        "objects " + std::to_string(parts[1]), "set Move dx 300", "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    std::map<int, bool> signs;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark)) signs[models().GetAssemblyOf(mark.model)] |= mark.changed;
    EXPECT_EQ(signs, (std::map<int, bool>{{models().GetAssemblyOf(parts[0]), true}, {models().GetAssemblyOf(parts[1]), false}}));
}

// The new bay puts columns at -6000, where the chains on the left of the building used to stand.
// They have to move out beyond these.
TEST_F(FollowingSheets, KeepTheirChainsOutsideOfABuildingThatGetsABayOnTheLeft) {
    Do({"action CreateColumn", "keyin 0,0", "keyin 0,10000", "keyin 6000,0", "keyin 6000,5000", "keyin 6000,7000", "keyin 6000,10000",
        "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    Do({"action SaveDrawing", "action CloseDrawing", "action CreateColumn", "answer \"Objects outside\" 1", "keyin -6000,0",
        "keyin -6000,10000", "action Interrupt"});
    SetGrid({"dia_grid_xcoord \"-6000 6*6000\"", "dia_grid_xtext \"0 1 2 3 4 5 6\""}, "New coordinates");
    Update();
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
    std::set<int> told;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        // Looks just at dimensions whose line stands to the left of what they measure, which is
        // the direction -1 along x.
        if (!All().ReadRecord(id, d) || d.direction.x > -0.99) continue;
        told.insert(int(std::lround(drToldLength(d))));
        // The distance of the line is in millimetres of paper, so the scale turns it into
        // millimetres of the building.
        EXPECT_LT(d.reference.x - d.distance * view.scale, -6000) << drToldLength(d);
    }
    // The depth of 10000 as a whole, and in pieces between the columns at 0, 5000, 7000 and 10000.
    EXPECT_EQ(told, (std::set{2000, 3000, 5000, 10000}));
}

// The holes are at 500, 640, 3140 and 3280. The middle distance goes from 2500 to 2600, which puts
// the last two at 3240 and 3380.
TEST_F(FollowingSheets, GoOnTellingAllHolesBesideWhatWasMeasuredByHand) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:0;4000:0:0", "action BoltProperties", "set screw_attrib sp_distx \"140 2500 140\"",
        "set screw_attrib sp_disty 80", "set screw_attrib sp_dx1 500", "push screw_attrib apply", "action CreateBolts",
        "pick \"View_01 window_1\" 2000 0 0", "pick \"View_01 window_1\" 0 0 0 2", "keyin 0,0", "keyin 4000,0", "action Interrupt",
        "action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1"});
    std::vector<Vector_c> holes;  // as its chain measures them
    int world = 0;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d) && std::lround(drToldLength(d)) == 140) {
            holes.insert(holes.end(), d.points.begin(), d.points.end());
            world = d.view;
        }
    ASSERT_EQ(holes.size(), 4u);
    const auto [first, last] = std::ranges::minmax(holes, {}, &Vector_c::x);
    // Runs from the first hole to the last one, over 2780. This must not keep the chain from
    // measuring the holes in between after the change.
    ASSERT_TRUE(All().CreateDimension(world, {first, last, {2000, first.y - 1500, 0}}, "x"));
    Do({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "set screw_attrib sp_distx \"140 2600 140\"",
        "push screw_attrib modify"});
    Update();
    const std::vector<int> told = ToldAlongX();
    // 500 to the first hole, 140 in a pair, 2600 between the pairs, 620 from the last hole to the
    // end at 4000, and 2880 for what was measured by hand.
    for (const int figure : {500, 140, 2600, 620, 2880}) EXPECT_TRUE(std::ranges::count(told, figure)) << figure;
}

// The line of the section runs from -800 to 12700, beyond both beams, so its arrows stand where
// the chains have their figures.
TEST_F(FollowingSheets, PrintNoFigureUnderTheArrowOfASection) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:0;12400:0:0",
        "run acmd_create_part_by_two_points beam pos#0:12000:0;12400:12000:0"});
    SetGrid({"dia_grid_xcoord \"0 7900 4500\""}, "New coordinates");
    OpenDrawingOf("PLAN +0");
    Do({"action CutView", Click({9500, -800, 0}), Click({9500, 12700, 0}), Click({9500, 12700, 0}), Click({11000, -800, 0}),
        "pick \"View_10 window_1\" 320 130 0", "action Interrupt"});
    ASSERT_FALSE(All().GetObjectIds(GR_O_SECTION_MARK).empty());
    // Takes the lines of the sign as well as its letters, since a figure is unreadable under
    // either.
    std::vector<Box_s> signs = piecesOf(GR_O_SECTION_MARK, false);
    std::ranges::copy(piecesOf(GR_O_SECTION_MARK, true), std::back_inserter(signs));
    expectApart(piecesOf(GR_O_DIMENSION, true), signs);
}

// The footings begin at -230 and end at -900, so their figures come close below the level 0 with
// its line.
TEST_F(FollowingSheets, PrintNoLevelLineAcrossTheFigureOfAFooting) {
    Do({"action FitWorkArea", "action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3600",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action PadFootingProperties",
        "set diaConcretePadFooting profile 1000*1000", "set diaConcretePadFooting top -230", "set diaConcretePadFooting bottom -900",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    const std::vector<Box_s> figures = piecesOf(GR_O_DIMENSION, true);
    ASSERT_FALSE(figures.empty());
    // Just the lines of the grid count here, not the labels at their ends.
    expectApart(figures, piecesOf(GR_O_GRID_LINE, false));
}

// The joining beam is moved from 1800 to 2250 after the drawing was made. The section through its
// plate has to go there instead of staying behind or getting a second one beside it.
TEST_F(FollowingSheets, CutABeamWhereThePlateIsNow) {
    Do({"run acmd_create_part_by_two_points beam pos#0:0:3600;0:5500:3600",
        "run acmd_create_part_by_two_points beam pos#0:1800:3600;1800:1800:3600", "action SelectAll", "action AutoConnection",
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"", "push diaAutoConnection connect",
        "push diaAutoConnection close", "action NumberModified"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"objects " + std::to_string(parts.at(0)), "action CreateAssemblyDrawings", "objects " + std::to_string(parts.at(1)), "action Move",
        "keyin 0,0,0", "keyin 0,450,0", "action Interrupt"});
    Update();
    std::vector<double> cuts;
    for (const int id : All().GetViews())
        if (drView_s view; All().ReadRecord(id, view) && view.view_type == GR_V_SECTION) cuts.push_back(view.system.origin.y);
    ASSERT_EQ(cuts.size(), 1u) << "none is left behind, and none is new";
    drSectionMark_s line;
    drView_s front;
    ASSERT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_SECTION_MARK).at(0), line) && All().ReadRecord(All().GetViews().at(0), front));
    EXPECT_NEAR(cuts.front(), 2250, 100);
    // The sign is in the coordinates of the front view. Its x is laid along that view's axis to
    // get the place in the building, which must be where the section was really cut.
    EXPECT_NEAR(front.system.origin.y + line.start.x * (front.system.xPoint.y - front.system.origin.y), cuts.front(), 1);
}

// The beam is 400 high and its axis goes from 3200 to 3350, so it reaches from 3150 to 3550 now.
// The section must show all of that, though it was laid out for the lower place.
TEST_F(FollowingSheets, CutAllOfABeamThatLiesHigherOnItsPlateNow) {
    Do({"action PartProperties", "set part_attrib profile RHS400*200*12.5", "set part_attrib position_depth Middle", "push part_attrib ok",
        "run acmd_create_part_by_two_points beam pos#0:0:3200;0:5000:3200", "action PartProperties", "set part_attrib profile HEB400",
        "push part_attrib ok", "run acmd_create_part_by_two_points beam pos#0:2500:3200;3000:2500:3200", "action SelectAll",
        "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close", "action NumberModified"});
    const std::string beam = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    Do({beam, "action CreateAssemblyDrawings", beam, "action MoveTranslate", "push Move dia_move_clear", "set Move dz 150",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    Update();
    size_t sections = 0;
    for (const int id : All().GetViews()) {
        drView_s view;
        if (!All().ReadRecord(id, view) || view.view_type != GR_V_SECTION) continue;
        ++sections;
        // The box is measured from the origin of the section, whose y points up in the building.
        EXPECT_LE(view.system.origin.z + view.box.min.y, 3150);
        EXPECT_GE(view.system.origin.z + view.box.max.y, 3550);
    }
    EXPECT_EQ(sections, 1u);
}

TEST_F(FollowingSheets, AViewOfOneHouseGoesOnReachingFromLineToLine) {
    SetGrid({"dia_grid_xcoord \"0 3*6000\""}, "New coordinates", true);
    for (const char* ends : {"0:0:0;6000:0:0", "6000:0:0;12000:0:0", "12000:0:0;18000:0:0"})
        Do({std::string("run acmd_create_part_by_two_points beam pos#") + ends});
    OpenDrawingOf("PLAN +0");
    Do({"action NamedViews", "select \"Modelling named views\" dia_named_view_list \"PLAN +0\"",
        "push \"Modelling named views\" ViewToVisibleButton", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1",
        "action ViewFromModelArea", "pick \"View_02 window_1\" 5500 -600 0", "pick \"View_02 window_1\" 12400 900 0"});
    // Reads the view that was made last. Its limits are relative to its origin, so the x of the
    // origin is added.
    const auto area = [] {
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(All().GetViews().back(), view));
        const double x = view.system.origin.x;
        return std::pair(std::lround(x + view.restriction.min.x), std::lround(x + view.restriction.max.x));
    };
    ASSERT_EQ(area(), std::pair(5500L, 12400L));
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_xcoord \"0 6300 6600 6000\""}, "New coordinates");
    Update();
    EXPECT_EQ(area(), std::pair(5800L, 13300L));
}

// The eaves go from 6000 to 6500 while the level of 4000 stays, with the strut 100 above it. The
// plan has to look 2400 down instead of 1900 to show the strut still.
TEST_F(FollowingSheets, APlanOfHigherEavesGoesOnShowingWhatLiesUnderThem) {
    SetGrid({"dia_grid_zcoord \"0 4000 2000\"", "dia_grid_ztext \"+0 +4000 +6000\""}, "New coordinates", true);
    for (const char* height : {"6000", "4100"})  // a rafter, and the strut of a lean-to
        Do({std::string("run acmd_create_part_by_two_points beam pos#0:0:") + height + ";6000:0:" + height});
    OpenDrawingOf("PLAN +6000");
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_zcoord \"0 4000 2500\"", "dia_grid_ztext \"+0 +4000 +6500\""}, "New coordinates");
    Update();
    EXPECT_EQ(All().GetObjectIds(GR_O_DRAWING_PART).size(), 2u);
    // A plan that is made now has no old depth to go by and must reach the strut all the same.
    Do({"action CloseDrawing", "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +6500\"",
        "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
    EXPECT_EQ(All().GetObjectIds(GR_O_DRAWING_PART).size(), 2u) << "a new one as well";
}

// The platform is five beams, two along x at 5850 and 9150 and three across. The section cuts
// between the long ones and looks towards the second, so it shows this one and the three across:
// four parts.
TEST_F(FollowingSheets, CutAPlatformWholeWhereverItStandsNow) {
    SetGrid({"dia_grid_xcoord \"0 2*6000\"", "dia_grid_ycoord \"0 2*7500\"", "dia_grid_ytext \"A B C\""}, "New coordinates", true);
    Do({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#12000:0:0", "run acmd_create_column \"\" pos#0:15000:0",
        "run acmd_create_part_by_two_points beam pos#1000:5850:3600;11000:5850:3600",
        "run acmd_create_part_by_two_points beam pos#1000:9150:3600;11000:9150:3600"});
    for (const std::string x : {"1000", "6000", "11000"})
        Do({"run acmd_create_part_by_two_points beam pos#" + x + ":5850:3600;" + x + ":9150:3600"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::string platform;
    // The three columns were made first, so the beams of the platform begin at index 3.
    for (size_t i = 3; i < parts.size(); ++i) platform += ' ' + std::to_string(parts[i]);
    OpenDrawingOf("PLAN +3600");
    Do({"action CutView", Click({700, 7000, 0}), Click({11400, 7000, 0}), Click({700, 9600, 0}), Click({11400, 7000, 0}),
        "pick \"View_10 window_1\" 320 130 0", "action Interrupt"});
    // What has to agree after each step: the ends and the place of the line in the plan, and how
    // many parts the section shows.
    struct Cut_s {
        long from, to, line;
        size_t parts;
        auto operator<=>(const Cut_s&) const = default;
    };
    const auto cut = [] {
        drSectionMark_s mark;
        EXPECT_TRUE(All().ReadRecord(All().GetObjectIds(GR_O_SECTION_MARK).at(0), mark));
        const size_t shown = All().GetObjectIds(GR_O_DRAWING_PART, All().GetWorldOfView(mark.made_view)).size();
        return Cut_s{std::lround(mark.start.x), std::lround(mark.end.x), std::lround(mark.start.y), shown};
    };
    const auto byHand = [&platform](const char* way) {
        Do({"objects" + platform, "action MoveTranslate", "push Move dia_move_clear", std::string("set Move ") + way,
            "push Move dia_move_apply", "push Move dia_move_ok"});
    };
    EXPECT_EQ(cut(), (Cut_s{700, 11400, 7000, 4}));
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_xcoord \"0 7500 6000\"", "dia_grid_ycoord \"0 2*8000\""}, "New coordinates");
    Update();
    EXPECT_EQ(cut(), (Cut_s{2200, 12900, 7500, 4})) << "with the lines of the grid";
    Do({"action SaveDrawing", "action CloseDrawing"});
    byHand("dy 600");
    Update();
    // The grid stands still this time and the platform moves by 600 on its own; the section has to
    // follow the parts.
    EXPECT_EQ(cut(), (Cut_s{2200, 12900, 8100, 4}));

    // A section that is drawn later doesn't follow what had moved before.
    Do({Click({2200, 8100, 0}), "action DrawingDelete"});
    ASSERT_TRUE(All().GetObjectIds(GR_O_SECTION_MARK).empty());
    Do({"action SaveDrawing", "action CloseDrawing"});
    byHand("dy -600");
    Update();
    Do({"action CutView", Click({2200, 7500, 0}), Click({12900, 7500, 0}), Click({2200, 10100, 0}), Click({12900, 7500, 0}),
        "pick \"View_10 window_1\" 320 130 0", "action Interrupt"});
    const Cut_s later = cut();
    Do({"action SaveDrawing", "action CloseDrawing", "run acmd_create_part_by_two_points beam pos#0:0:3600;0:8000:3600"});
    Update();
    // The last change is a beam at the edge of the building that has nothing to do with the
    // platform, so the new section must stay exactly where it was drawn.
    EXPECT_EQ(cut(), later);
}

TEST_F(FollowingSheets, AFrozenPlanGoesWithItsLinesAndGetsNothingNew) {
    SetGrid({"dia_grid_xcoord \"0 2*6000\"", "dia_grid_ycoord \"0 6000\""}, "New coordinates", true);
    for (const std::string x : {"0", "6000", "12000"}) Do({"run acmd_create_part_by_two_points beam pos#" + x + ":0:0;" + x + ":6000:0"});
    OpenDrawingOf("PLAN +0");
    Do({"action SaveDrawing", "action CloseDrawing", "action DrawingList", "push Drawing_selection select_all", "action FreezeDrawing"});
    SetGrid({"dia_grid_xcoord \"0 5500 6500\""}, "New coordinates");
    Do({"run acmd_create_part_by_two_points beam pos#8000:0:0;8000:6000:0"});
    const auto marks = [] { return All().GetObjectIds(GR_O_MARK).size(); };
    Update();
    std::vector<int> told = ToldAlongX();
    std::ranges::sort(told);
    // Bays of 5500 and 6500 and the whole of 12000. A chain that knew of the new beam would also
    // tell 2500 or 4000.
    EXPECT_EQ(told, (std::vector<int>{5500, 6500, 12000}));
    EXPECT_EQ(marks(), 3u);
    Do({"action CloseDrawing", "action DrawingList", "push Drawing_selection select_all", "action UnfreezeDrawing"});
    Update();
    // The update of the frozen plan must not have marked it as complete, or this one would skip it
    // and the fourth mark would never come.
    EXPECT_EQ(marks(), 4u) << "it counts as out of date until it has what it lacked";
}

// With the middle beam at 2000 the dimension by hand loses its end. It can't stay, so the update
// reports what it told.
TEST_F(FollowingSheets, SignWhereABeamWasDeletedAndTellWhatWasMeasuredThere) {
    for (const std::string y : {"0", "2000", "4500"}) Do({"run acmd_create_part_by_two_points beam pos#0:" + y + ":0;6000:" + y + ":0"});
    OpenDrawingOf("PLAN +0");
    Do({"action DimensionY", Click({6000, 0, 0}), Click({6000, 2000, 0}), Click({7000, 1000, 0}, " 2"), "action Interrupt",
        "action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1)),
        "action DeleteSelected", "action NumberModified", "action DrawingList", "push Drawing_selection select_all"});
    // Static because a lambda without captures can still write to it, and a function with a plain
    // text argument is what the script takes. It outlives the test, hence the clearing for a
    // repeated run.
    static std::string told;
    told.clear();
    EXPECT_TRUE(vgRunScriptLine("push Drawing_selection dia_draw_select_update", [](const char* text) { told += text; }));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "PLAN +0: dimensions that are gone: 2000", told);
    Do({"activate Drawing_selection dia_draw_select_list 1"});
    std::vector<int> signs;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d) && !d.clouds.empty()) signs.push_back(int(std::lround(drToldLength(d))));
    // The chain told 2000 and 2500 before. One piece of 4500 has taken their place, and it is the
    // only figure to be signed.
    EXPECT_EQ(signs, std::vector{4500});
}

// A column on a crossing of the grid leaves no gap in a chain when it goes, so a cloud round the
// empty place and signs at the marks have to tell of the change.
TEST_F(FollowingSheets, ShowWhatIsGoneAndNewOnTheLinesOfTheGridWhereNoFigureTellsIt) {
    SetGrid({"dia_grid_xcoord \"0 2*6000\"", "dia_grid_ycoord \"0 6000\""}, "New coordinates");
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0", "keyin 0,6000", "action Interrupt"});
    const std::string second = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1)),
                      third = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(2));
    OpenDrawingOf("PLAN +0");
    Do({"action SaveDrawing", "action CloseDrawing"});
    const std::string takesPartsAlong = "set dia_grid_dialog chkbutMagnetic_1 1", bays = "set dia_grid_dialog dia_grid_xcoord ",
                      answer = "answer \"New coordinates\" 1", modify = "push dia_grid_dialog grid_modify",
                      close = "push dia_grid_dialog grid_close";
    using Places_t = std::set<std::pair<long, long>>;
    // Rounds to metres, so that a cloud or mark that stands a little beside its crossing still
    // counts as being there.
    const auto rounded = [](const Vector_c& p) { return std::pair(std::lround(p.x / 1000), std::lround(p.y / 1000)); };
    // The cases build on each other, and signs stay until the change itself is undone. So the
    // fourth still has the cloud and the sign of the third, and the last one, which undoes the
    // fifth, expects the same as the fourth.
    const struct {
        std::vector<std::string> change;
        Places_t clouds, signs;  // in metres
    } cases[] = {
        {{"objects " + second, "action DeleteSelected"}, {{6, 0}}, {}},
        {{"action Undo"}, {}, {}},
        {{"objects " + second, "action MoveTranslate", "push Move dia_move_clear", "set Move dx 6000", "set Move dy 6000",
          "push Move dia_move_apply", "push Move dia_move_ok"},
         {{6, 0}},
         {{12, 6}}},
        {{"action CreateColumn", "keyin 6000,6000", "action Interrupt"}, {{6, 0}}, {{12, 6}, {6, 6}}},
        {{"action SelectAll", "action CreateGrid", takesPartsAlong, modify, bays + "\"0 8000 9000\"", answer, modify, close,
          "objects " + third, "action DeleteSelected"},
         {{8, 0}, {17, 0}},
         {{17, 6}, {8, 6}}},
        {{"action Undo", "action Undo", "action Undo"}, {{6, 0}}, {{12, 6}, {6, 6}}},
    };
    for (const auto& [change, clouds, signs] : cases) {
        for (const std::string& step : change) Do({step});
        Update();
        Places_t around, at;
        for (const int id : All().GetObjectIds(GR_O_GRAPHIC_OBJECT))
            if (drGraphic_s cloud; All().ReadRecord(id, cloud) && cloud.shape == GR_S_CLOUD)
                around.insert(rounded((cloud.points.at(0).point + cloud.points.at(2).point) / 2));
        for (const int id : All().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; All().ReadRecord(id, mark) && mark.changed) at.insert(rounded(mark.base.point));
        EXPECT_EQ(around, clouds) << change.front();
        EXPECT_EQ(at, signs) << change.front();
        Do({"action SaveDrawing", "action CloseDrawing"});
    }
}

// The first leg runs at 45 degrees, and moving the second line from 1000 to 1800 turns it to 61. A
// view that took its direction from this leg would turn with it.
TEST_F(FollowingSheets, KeepAMemberThatIsBentInPlanLevelWhenItsFirstLegTurns) {
    SetGrid({"dia_grid_xcoord \"0 1000 5000 1000\"", "dia_grid_ycoord \"0 1000\""}, "New coordinates", true);
    Do({"action CreatePolybeam", "keyin 0,0,0", "keyin 1000,1000,0", "keyin 6000,1000,0", "keyin 7000,0,0", "keyin 7000,0,0",
        "action Interrupt", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    SetGrid({"dia_grid_ycoord \"0 1800\""}, "New coordinates");
    Update();
    for (const int id : All().GetViews()) {
        drView_s view;
        EXPECT_TRUE(All().ReadRecord(id, view));
        // The point on the axis is 1 away from the origin, so a difference of 1 in x means that
        // the axis still runs along x.
        EXPECT_NEAR(std::abs(view.system.xPoint.x - view.system.origin.x), 1, 1e-6);
    }
}

// Nine bays of 6000 make a row of 54 m, for which the elevation needs a small scale. The picture
// in 3D would fit the sheet at a larger one but has to take the same.
TEST_F(FollowingSheets, HaveTheirPictureOfALongRowNoLargerThanItsElevation) {
    Do({"action FileNew", "set NewModelDialog ModelNameTextField Row", "push NewModelDialog NewModelOkButton"});
    SetGrid({"dia_grid_xcoord \"0 9*6000\""}, "New coordinates");
    Do({"action FitWorkArea"});
    for (int x = 0; x < 54000; x += 6000)
        Do({"run acmd_create_part_by_two_points beam pos#" + std::to_string(x) + ":0:0;" + std::to_string(x + 6000) + ":0:0"});
    Do({"action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
        "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"GRID A\" 3D",
        "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
    std::set<double> scales;
    for (const int id : All().GetViews())
        if (drView_s view; All().ReadRecord(id, view)) scales.insert(view.scale);
    EXPECT_EQ(scales.size(), 1u);
}

TEST_F(FollowingSheets, TellTheLevelOfAFootingAtThatFooting) {
    Do({"action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes",
        "push gdv_dial ok",
        "push gdraw_dial ok",
        "run acmd_create_column \"\" pos#6000:0:0",
        "view3d 0 -90",
        "action \"Detail 1101\"",
        "pick \"View_02 window_1\" 6000 0 0",
        "keyin !6000,0,0",
        "action Interrupt",
        "action PadFootingProperties",
        "set diaConcretePadFooting profile 1600*1600",
        "set diaConcretePadFooting top -30",
        "set diaConcretePadFooting bottom -630",
        "push diaConcretePadFooting ok",
        "action CreatePadFooting",
        "keyin 6000,0",
        "action Interrupt"});
    SetGrid({"dia_grid_xcoord \"0 3*6000\""}, "New coordinates", true);
    OpenDrawingOf("PLAN +0");
    // Gives the point to which the first mark of a level belongs, or -1 if there is none.
    const auto levelAt = [] {
        drText_s text;
        for (const int id : All().GetObjectIds(GR_O_TEXT))
            if (All().ReadRecord(id, text) && text.category == GR_T_LEVEL_MARK) return std::lround(text.first.x);
        return -1L;
    };
    const long before = levelAt();  // at the edge of its view
    EXPECT_NEAR(before, 5650, 10);
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_xcoord \"0 7500 4500 6000\""}, "New coordinates");
    Update();
    EXPECT_EQ(levelAt(), before + 1500);
    Do({"action SaveDrawing", "action CloseDrawing"});
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    // What the update has put right must be known after opening too; otherwise the drawing would
    // be listed as out of date though nothing has changed since.
    EXPECT_FALSE(All().GetDrawingStatus(All().GetAllDrawingIds().at(0)) & drawings::STATUS_PARTS_CHANGED);
}

// The name of a level is written at the end of its line, so a long one makes the view wider than
// it was when the sheet was laid out. Printing has to pass without a warning about it.
TEST_F(FollowingSheets, StandOnTheirPaperWhenALevelGetsALongName) {
    SetGrid({"dia_grid_xcoord \"0 4*6000\"", "dia_grid_ycoord \"0 8000\"", "dia_grid_ytext \"A B\"", "dia_grid_zcoord \"0 4000\"",
             "dia_grid_ztext \"+0 +4000\""},
            "New coordinates");
    Do({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#24000:0:0"});
    OpenDrawingOf("GRID A");
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_ztext \"+0 Top-of-the-parapet-of-the-annexe\""});
    Update();
    Do({"action CloseDrawing", "action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint",
        "push Plot cancel"});  // nothing warns
}

TEST_F(FollowingSheets, TellTheRadiusAndTheLengthsOfAnArchInItsWiderBay) {
    SetGrid({"dia_grid_xcoord \"0 12000\"", "dia_grid_xtext \"1 2\""}, "New coordinates");
    Do({"action PartProperties", "set part_attrib profile IPE330", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateCurvedBeam", "keyin 0,0,3600", "keyin 6000,0,5100", "keyin 12000,0,3600", "action Interrupt"});
    OpenDrawingOf("GRID A");
    // These three are points of the axis and are worked out once, while the view is as they were
    // drawn in.
    const std::string start = Click({0, 3600, 0}), crown = Click({6000, 5100, 0}), end = Click({12000, 3600, 0});
    Do({"action DimensionRadius", start, crown, end, Click({6000, 4000, 0}), "action Interrupt"});
    for (const std::string kind : {"action DimensionCurvedRadial", "action DimensionCurved"})
        Do({kind, start, crown, end, start, crown, end, Click({6000, 7000, 0}, " 2"), "action Interrupt"});
    const auto told = [] {
        std::vector<long> figures;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION)) {
            drDimension_s d;
            // The kinds up to 2 are straight dimensions that the drawing has made itself; what is
            // left was measured by hand.
            if (!All().ReadRecord(id, d) || d.main_type <= 2) continue;
            const double radius = geometry::Distance(d.points[0], d.centre), chord = geometry::Distance(d.points[0], d.points.back());
            // Kind 4 tells the radius. For the others the points are the ends of a piece: the
            // radial ones tell the length of the arc over them, 2 * r * asin(chord / 2r), the rest
            // the straight chord.
            figures.push_back(std::lround(d.main_type == 4 ? radius : d.radial ? 2 * radius * std::asin(chord / 2 / radius) : chord));
        }
        return figures;
    };
    constexpr double half = 6000, rise = 1500, wide = 7500;
    const auto expected = [](double half) {
        // The radius of an arc from half its span and its rise: (6000² + 1500²) / 3000 = 12750.
        // The wider bay has half a span of 7500 with the same rise, which gives 19500. The
        // parameter hides the constant of the same name.
        const double radius = (half * half + rise * rise) / 2 / rise;
        const long arc = std::lround(radius * std::asin(half / radius)), chord = std::lround(std::hypot(half, rise));
        // The radius was measured first, then two halves of the arch as arcs and two as chords.
        // For the first bay the halves are 6247 along the arc and 6185 straight.
        return std::vector<long>{std::lround(radius), arc, arc, chord, chord};
    };
    EXPECT_EQ(told(), expected(half));
    Do({"action SaveDrawing", "action CloseDrawing"});
    SetGrid({"dia_grid_xcoord \"0 15000\""}, "Confirm replacement", true);
    Update();
    EXPECT_EQ(told(), expected(wide));
}

// The piece of the ring crosses line B, at y = 5000, at its outermost point, x = 7083.7, which is
// 1084 from the column at 6000. Its two ends lie beside that line at 6910.4, and the 910 up to
// them is nothing that this view shows.
TEST_F(FollowingSheets, TellHowFarARingReachesWhereTheyCutItNotWhereItsPiecesEnd) {
    Do({"action CreateColumn", "keyin 6000,5000", "action Interrupt", "action CreateCurvedBeam", "keyin 6910.444,3684.251,3600",
        "keyin 7083.666,5000,3600", "keyin 6910.444,6315.749,3600", "action Interrupt"});
    OpenDrawingOf("GRID B");
    const std::vector<int> told = ToldAlongX();
    EXPECT_TRUE(std::ranges::count(told, 1084)) << testing::PrintToString(told);
    EXPECT_FALSE(std::ranges::count(told, 910)) << testing::PrintToString(told);
}
