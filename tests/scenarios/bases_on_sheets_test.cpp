// Column bases in elevations and anchor plans: a column with its base or nothing of it, and every line of the grid from which it is set
// out.

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "shell/script/appl_drawing_summary.h"
#include "support/steps.h"

namespace {

// Drives the program by script steps as a user would and checks the sheet that comes out. A test
// builds its model with Column and Base, has Sheet number it, draw one view and open that drawing,
// and then searches the text listing of the sheet with Count or PlaceOf, or walks the drawn pieces
// through Drawings_i. What links these steps is the state of the running program: its model, the
// open drawing and the property dialogs. So a base needs its column first, a drawing is closed
// before the model is changed, and dialog settings that a test switches on are switched off again
// at its end.
class BasesOnSheets : public Steps {
protected:
    // Some tests end with their drawing still open, and a failed ASSERT leaves a test before its
    // closing steps. The destructor runs in both cases, so the next test doesn't start inside a
    // drawing.
    ~BasesOnSheets() override { gr_close_drawing_and_editor(); }

    // Coordinates are strings because they are pasted into script lines. The foot is put at height
    // 0; tests with columns at other heights go through the dialog and the create command instead.
    static void Column(const std::string& x, const std::string& y) { Do({"run acmd_create_column \"\" pos#" + x + ':' + y + ":0"}); }
    // Picks the column by its place in the view and then keys in the same point as the place of
    // the base, so the column must already stand there with its foot at height 0. The view is
    // turned first because the pick depends on it, and Interrupt ends the command, which would
    // otherwise wait for a further pick.
    static void Base(const std::string& x, const std::string& y) {
        Do({"view3d 0 -90", "action \"Detail 1101\"", "pick \"View_02 window_1\" " + x + ' ' + y + " 0", "keyin !" + x + ',' + y + ",0",
            "action Interrupt"});
    }
    // Makes the views of the grid, numbers the model and then creates the drawing of the one view
    // named, which must be a name that the grid gives, such as "GRID 1" or "PLAN +0". The 1 for
    // dia_open_drawing matters: the listing returned is that of the open drawing. It stays open
    // for the caller to close.
    static std::string Sheet(const std::string& view) {
        Do({"action GridViews", "push dia_grid_views_dialog grid_views_create", "action NumberModified", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"', "set \"Create GA-drawing\" dia_open_drawing 1",
            "push \"Create GA-drawing\" create"});
        return applGetDrawingObjects();
    }
    // Counts overlapping finds too, as the search goes on one character after the last hit.
    // Callers fence their figures in: "  250\n" with its two spaces and line end doesn't match "
    // 1250\n" or "  2500\n", where a bare "250" would match both.
    static int Count(const std::string& text, const std::string& piece) {
        int count = 0;
        for (size_t at = text.find(piece); at != text.npos; at = text.find(piece, at + 1)) ++count;
        return count;
    }
    // Gives the position of the first listed object whose line holds the text. If there is none,
    // the failure is recorded but the test goes on with 0, 0, so a comparison after it may fail as
    // well.
    static std::pair<double, double> PlaceOf(const std::string& sheet, const std::string& text) {
        std::istringstream lines(sheet);
        for (std::string line, kind; std::getline(lines, line);) {
            int id = 0;
            double x = 0, y = 0;
            // A line of the listing has to begin with a word, a whole number and two coordinates.
            // One that holds the text but doesn't start like that is passed over, and the search
            // goes on.
            if (line.find(text) != line.npos && std::istringstream(line) >> kind >> id >> x >> y) return {x, y};
        }
        ADD_FAILURE() << text << " isn't on the sheet: " << sheet;
        return {};
    }
};

}  // namespace

// The second column lies outside the view, but the edge of its base plate reaches in. The plate
// must not be drawn without its column, so the first column, which has no base, is the one part
// left.
TEST_F(BasesOnSheets, StandInAnElevationUnderTheirColumnsOnly) {
    Column("0", "0");
    Column("1250", "5000");  // beyond the depth of the view, but for the edge of its base
    Base("1250", "5000");
    const std::string sheet = Sheet("GRID 1");
    // The space after DRAWING_PART keeps out kinds of objects whose names merely begin with this
    // word.
    EXPECT_EQ(Count(sheet, "DRAWING_PART "), 1) << sheet;
}

// One base on a single crossing is enough here: the plan must still show the lines where nothing
// stands, with their labels and the distances between them.
TEST_F(BasesOnSheets, AreSetOutFromAllLinesOfTheGrid) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    Column("0", "0");  // those of the other lines stand on another level
    Base("0", "0");
    const std::string sheet = Sheet("PLAN +0");
    // Two spaces before and a line end after make each label a text of its own, so an A within a
    // longer word doesn't count.
    for (const char* line : {"  A\n", "  B\n", "  D\n", "  1\n", "  6\n"}) EXPECT_NE(sheet.find(line), sheet.npos) << line << sheet;
    EXPECT_GE(Count(sheet, "  5000\n"), 3) << sheet;
    // The drawing is closed before the properties are opened, and the anchor plan setting goes
    // back to No, so that drawings made later in the same run are ordinary ones again.
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// Three equal bases have different grid lines near them. That difference must not split them into
// separate details, so one title with "3 x " is expected.
TEST_F(BasesOnSheets, ThatAreEqualAreShownOnceWhateverLinesRunBesideThem) {
    // Adds a second grid beside the present one. Its coordinates count from x0, and each is the
    // distance from the line before, so its lines across x are at 6000 and 8400. The first of
    // these is the place where the last column will stand.
    Do({"action SelectAll", "action CreateGrid", "action UnselectAll", "set dia_grid_dialog dia_grid_xcoord \"0 2400\"",
        "set dia_grid_dialog dia_grid_ycoord \"0 2400\"", "set dia_grid_dialog dia_grid_ztext T", "set dia_grid_dialog dia_grid_x0 6000",
        "push dia_grid_dialog grid_create", "push dia_grid_dialog grid_close", "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    for (const char* x : {"0", "3000", "6000"}) {  // on a crossing, on one line, and where two grids have a line
        Column(x, "0");
        Base(x, "0");
    }
    // The rail passes 300 beside all three columns at a height of 1200. It isn't shown in the
    // plan, and the status bar must not report it for that, which is what the search for "neither"
    // checks.
    Do({"action CreateBeam", "keyin !0,-300,1200", "keyin !6000,-300,1200", "action Interrupt",  // no anchor plan shows rails
        "action SelectAll"});
    const std::string sheet = Sheet("PLAN +0"), told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_EQ(Count(sheet, "3 x "), 1) << sheet;
    EXPECT_EQ(told.find("neither"), told.npos) << told;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// Two grids cross at the origin, one of them turned by 30 degrees. Bases on a turned line must be
// measured along that line, and their detail drawn square, so that turned and unturned bases share
// one.
TEST_F(BasesOnSheets, OnRadialLinesAreSetOutAlongTheseAndShownSquare) {
    // Reduces the first grid to one line each way through the origin, then makes the same grid
    // again in a turned work plane. The x axis goes through 866.025, 500, which is 1000 times the
    // cosine and sine of 30 degrees, and the y axis is at right angles to it. The last three
    // points put the work plane back, as the coordinates that follow are meant in the unturned
    // one.
    Do({"action SelectAll",
        "action CreateGrid",
        "set dia_grid_dialog dia_grid_xcoord 0",
        "set dia_grid_dialog dia_grid_ycoord 0",
        "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !866.025,500,0",
        "keyin !-500,866.025,0",
        "push dia_grid_dialog grid_create",
        "push dia_grid_dialog grid_close",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !1000,0,0",
        "keyin !0,1000,0",
        "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "push gdv_dial ok",
        "push gdraw_dial ok"});
    // All three are 3000 from the origin: 3000 * cos 30° = 2598.076 and 3000 * sin 30° = 1500. The
    // second is opposite the first on the same turned line, and the third is on the unturned one.
    const char* const places[][2] = {{"2598.076", "1500"}, {"-2598.076", "-1500"}, {"3000", "0"}};
    for (int i = 0; i < 3; ++i) {
        // The columns on the turned line are turned with it. The last pass sets the rotation to 0,
        // which also leaves the dialog as other tests need it.
        Do({"action ColumnProperties", "set column_attrib value_rotation " + std::string(i < 2 ? "30" : "0"), "push column_attrib ok"});
        Column(places[i][0], places[i][1]);
        Base(places[i][0], places[i][1]);
    }
    const std::string sheet = Sheet("PLAN +0");
    // Each base has its 3000 along its own line. Measured square to the unturned grid, the first
    // two would show 2598 and 1500 instead.
    EXPECT_EQ(Count(sheet, "  3000\n"), 3) << sheet;
    // The angles belong to the two turned bases: 30 degrees to one line and 90 - 30 = 60 to the
    // other, so each figure comes twice and not three times.
    EXPECT_EQ(Count(sheet, "  30°\n"), 2) << sheet;
    EXPECT_EQ(Count(sheet, "  60°\n"), 2) << sheet;
    // Two views are the plan itself and a single detail for the three bases. A third would mean
    // that the rotation had set them apart.
    EXPECT_EQ(Count(sheet, "DRAWING_VIEWS"), 2) << "all three bases are alike\n" << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// The other grid begins 70000 away in x, but its line Y runs at y = 300, much nearer to the
// column's y = 0 than line B of its own building. A choice by distance across the line alone would
// therefore pick up Y.
TEST_F(BasesOnSheets, AreNotMeasuredFromTheGridOfAnotherBuilding) {
    Do({"action SelectAll", "action CreateGrid", "action UnselectAll", "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
        "set dia_grid_dialog dia_grid_xtext \"98 99\"", "set dia_grid_dialog dia_grid_ycoord \"300 9000\"",
        "set dia_grid_dialog dia_grid_ytext \"Y Z\"", "set dia_grid_dialog dia_grid_x0 70000", "push dia_grid_dialog grid_create",
        "push dia_grid_dialog grid_close"});
    Column("0", "0");
    Base("0", "0");
    // The work area is fitted round everything before the views are made, so that it takes in the
    // far grid too; otherwise Y might be absent for the wrong reason.
    Do({"action SelectAll", "action FitWorkArea"});
    const std::string sheet = Sheet("GRID 1");
    EXPECT_NE(sheet.find("  A\n"), sheet.npos) << sheet;
    EXPECT_EQ(sheet.find("  Y\n"), sheet.npos) << sheet;
}

// A mark placed when its base stood on a grid line has to find a new place once the base has moved
// and the line runs on without it.
TEST_F(BasesOnSheets, KeepTheirMarksOffTheGridLineThatTheyHaveLeft) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    for (const char* y : {"0", "5000"}) {
        Column("0", y);
        Base("0", y);
    }
    Sheet("PLAN +0");
    // The index counts on the order of the part ids, so a part made earlier in this test would
    // shift it and something else would be moved. The move is -600 in y, from 5000 to 4400 for the
    // second column. Numbering comes before the update in the drawing list, and the last step
    // opens the drawing again.
    Do({"action CloseDrawing", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART)[2]), "action MoveTranslate",
        "push Move dia_move_clear", "set Move dy -600", "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified",
        "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    // Runs through the pieces of all objects of one type as they would be drawn. The presentation
    // is made for the one call, so take has to copy what it needs, as the line collector does with
    // y, and not keep the piece.
    const auto forEachPiece = [&all](int type, const auto& take) {
        for (const int id : all.GetObjectIds(type))
            grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) { take(piece); });
    };
    std::vector<double> lines;  // that run across
    forEachPiece(GR_O_GRID_LINE, [&lines](const grprPrimitive_c& piece) {
        // Equal y at both ends picks the lines that run across, and different x leaves out those
        // without length.
        const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
        if (line && line->m_Start.y == line->m_End.y && line->m_Start.x != line->m_End.x) lines.push_back(line->m_Start.y);
    });
    int texts = 0;
    forEachPiece(GR_O_MARK, [&](const grprPrimitive_c& piece) {
        if (!dynamic_cast<const grprTextPrimitive_ci*>(&piece)) return;
        const auto box = grprGetExtrema(piece);
        // Height alone is compared, as if each line ran over the full width of the sheet. The
        // comparison is strict, so a text that just touches a line passes.
        for (const double y : lines) EXPECT_FALSE(y > box.min.y && y < box.max.y) << applGetDrawingObjects();
        ++texts;
    });
    // The checks above are inside loops and would pass if no lines or no texts were found. These
    // two counts rule that out.
    EXPECT_GE(lines.size(), 4u);
    EXPECT_GE(texts, 2);
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// Eight posts stand 1100 apart in x and 1300 in y. At 1:100 that is 11 and 13 mm on paper, little
// room for the text of a mark, and no two texts may overlap.
TEST_F(BasesOnSheets, OfPostsCloseTogetherHaveMarksThatCanBeRead) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok", "view3d 0 -90"});
    // The steps of Base are written out here without its view step, since the view has been set
    // once for all eight.
    for (const std::string y : {"1200", "2500"})
        for (const std::string x : {"1000", "2100", "3200", "4300"}) {
            Column(x, y);
            Do({"action \"Detail 1101\"", "pick \"View_02 window_1\" " + x + ' ' + y + " 0", "keyin !" + x + ',' + y + ",0",
                "action Interrupt"});
        }
    const std::string sheet = Sheet("PLAN +0");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    std::vector<geometry::Extrema_c> texts;  // of each mark
    for (const int id : all.GetObjectIds(GR_O_MARK)) {
        // Each mark gets its own box, even if no text is found in it, so the count below is one of
        // marks. The box grows by text pieces alone: leader lines and frames may cross without
        // harm to reading.
        texts.emplace_back();
        grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
            const auto box = grprGetExtrema(piece);
            if (!dynamic_cast<const grprTextPrimitive_ci*>(&piece)) return;
            texts.back().Add(box.min);
            texts.back().Add(box.max);
        });
    }
    // One mark for each post. If marks were merged or dropped, the pairs below could be apart and
    // prove nothing.
    EXPECT_EQ(texts.size(), 8u);
    for (size_t i = 0; i < texts.size(); ++i)
        for (size_t k = i + 1; k < texts.size(); ++k) EXPECT_FALSE(texts[i].Overlaps(texts[k])) << i << " lies on " << k << '\n' << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// A base belongs to the plan of the storey in which it stands, not just when it stands exactly on
// the level. The plan +0 takes those at 0, 1500 and 2500 but not the one at 3600, both when it is
// created and when it is updated.
TEST_F(BasesOnSheets, ComeHoweverHighTheyStandInTheirStorey) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    // Like Column and Base, but with the foot at height z. The height goes into three places that
    // must agree: the bottom of the column, the point where it is picked and the point where the
    // base is put.
    const auto stand = [](const std::string& x, const std::string& z) {
        Do({"action ColumnProperties", "set column_attrib bottom " + z, "set column_attrib top 6000", "push column_attrib ok",
            "action CreateColumn", "keyin " + x + ",0", "action Interrupt", "view3d 0 -90", "action \"Detail 1101\"",
            "pick \"View_02 window_1\" " + x + " 0 " + z, "keyin !" + x + ",0," + z, "action Interrupt"});
    };
    stand("0", "0");
    stand("6000", "1500");
    stand("12000", "3600");  // on the next level
    const std::string sheet = Sheet("PLAN +0");
    // Levels are written in metres, so 1500 shows as (+1.500). The first entry has to name
    // std::pair, because the type of the list is deduced from it and the bare braces after it give
    // none.
    for (const auto& [level, count] : {std::pair("(+0.000)", 1), {"(+1.500)", 1}, {"(+3.600)", 0}})
        EXPECT_EQ(Count(sheet, level), count) << level << sheet;
    Do({"action CloseDrawing"});
    // This base comes when the drawing already exists, so it tests the update: the drawing is
    // closed, the column added, and the plan updated from the list and opened again.
    stand("18000", "2500");
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    EXPECT_EQ(Count(applGetDrawingObjects(), "(+2.500)"), 1) << applGetDrawingObjects();
    Do({"action CloseDrawing", "action ColumnProperties", "set column_attrib bottom 0", "push column_attrib ok",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok",
        "push gdraw_dial ok"});
}

// The user's text has to keep its place and all its lines, while a new base detail that the update
// brings must find room beside it.
TEST_F(BasesOnSheets, KeepOffTheTextsThatTheUserHasPlaced) {  // and these are shown whole, however long they have got
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 50",
        "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    Column("0", "0");
    Base("0", "0");
    Sheet("PLAN +0");
    const std::string file = db_get_project_directory_name() + "/table.txt";
    std::ofstream lines(file);
    for (int i = 0; i < 30; ++i) lines << "line " << i << '\n';
    // Closed before the program reads the file, as lines still in the buffer would be lacking from
    // the inserted text.
    lines.close();
    // The two picked corners are 240 apart in x but just 10 in y, far too low for 30 lines, so the
    // text must reach beyond its frame to be shown whole. The drawing is saved before it is closed
    // to keep the text. The other profile makes the next base unlike the first, which calls for a
    // detail of its own.
    Do({"action InsertTextFile", "set fo_asc_dial identifier " + file, "push fo_asc_dial ok", "pick \"View_10 window_1\" 140 150 0",
        "pick \"View_10 window_1\" 380 140 0", "action Interrupt", "action SaveDrawing", "action CloseDrawing", "action ColumnProperties",
        "set column_attrib profile HEB300", "push column_attrib ok"});
    Column("12000", "0");
    Base("12000", "0");
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    size_t shown = 0;
    geometry::Extrema_c text;
    for (const int id : all.GetObjectIds(GR_O_GRAPHIC_OBJECT))
        if (const auto tree = all.CreatePresentation(*all.GetObjectById(id))) {
            text = grprGetExtrema(*tree);
            // Adds 1 for each text piece and 0 for anything else. As each line of the file is one
            // piece, 30 means that none was cut off.
            grprForEach(
                *tree, [&](const grprPrimitive_c& piece, auto*) { shown += dynamic_cast<const grprTextPrimitive_ci*>(&piece) != nullptr; });
        }
    EXPECT_EQ(shown, 30u);
    // The text grows as it gets longer, and must not run below the lower edge of the sheet at y =
    // 0.
    EXPECT_GE(text.min.y, 0);
    size_t bases = 0;
    for (const int id : all.GetViews()) {
        drView_s view;
        if (!all.ReadRecord(id, view) || view.view_type != GR_V_BOLT) continue;
        ++bases;
        // The box of a view is in model size and its origin in sheet size, so the box is divided
        // by the scale: at 1:50, 1000 mm of the model become 20 mm on the sheet.
        const Vector_c low = view.origin + view.box.min * (1 / view.scale), high = view.origin + view.box.max * (1 / view.scale);
        // Two boxes are apart if one lies wholly to the left, right, below or above the other, so
        // one of the four is enough.
        EXPECT_TRUE(high.x < text.min.x || low.x > text.max.x || high.y < text.min.y || low.y > text.max.y) << low.x << ' ' << low.y;
    }
    EXPECT_GE(bases, 2u);
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

TEST_F(BasesOnSheets, AreSetOutFromTheLastLineWhereTheyStandBesideTheBuilding) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    Column("32100", "7300");  // a canopy beyond line 6, between B and C
    Base("32100", "7300");
    const std::string sheet = Sheet("PLAN +0");
    for (const char* figure : {"  2100\n", "  2300\n"}) EXPECT_EQ(Count(sheet, figure), 1) << figure << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// Welding makes the two posts one assembly, yet each has a base of its own. The plan must show the
// second one too, with the distance 3200 - 2000 = 1200 between them.
TEST_F(BasesOnSheets, ShowEachPostOfAWeldedFrameOnItsPlate) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    Column("2000", "1500");
    Column("3200", "1500");
    // Read while the model holds just the two columns, so that the first two ids are these. After
    // the bases are made the list may hold their plates as well.
    const Ids_t posts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(posts[0]) + " obj#" + std::to_string(posts[1])});
    Base("2000", "1500");
    Do({"action \"Detail 1101\"", "pick \"View_02 window_1\" 3200 1500 0", "keyin !3200,1500,0", "action Interrupt"});
    const std::string sheet = Sheet("PLAN +0");
    EXPECT_GE(Count(sheet, "  1200\n"), 1) << sheet;
    // Both bases share one detail and are counted there as two, while the level is written at each
    // post and so comes twice.
    EXPECT_EQ(Count(sheet, "2 x A"), 1) << sheet;
    EXPECT_EQ(Count(sheet, "(+0.000)"), 2) << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

TEST_F(BasesOnSheets, ShowTheBearingPlatesOfABeamOnItsFootings) {
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1500*1500", "set diaConcretePadFooting top 0",
        "set diaConcretePadFooting bottom -600", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,5000",
        "keyin 12000,5000", "action Interrupt"});
    Do({"action PartProperties", "set part_attrib profile IPE450", "push part_attrib ok", "action CreateBeam", "keyin 0,5000,500",
        "keyin 12000,5000,500", "action Interrupt"});
    // Both passes pick the beam at the same point in its middle; the point keyed in afterwards
    // decides which end gets the plate.
    for (const char* end : {"keyin !0,5000,500", "keyin !12000,5000,500"})
        Do({"view3d 0 -90", "action \"Detail 1101\"", "pick \"View_02 window_1\" 6000 5000 500", end, "action Interrupt"});
    const std::string sheet = Sheet("PLAN +0");
    // In the sheet the text has a single backslash; the second one here is the C++ escape.
    EXPECT_EQ(Count(sheet, "2 x A\\2, 2 M20x500"), 1) << sheet;
    EXPECT_EQ(Count(sheet, "  250\n"), 2) << "from the grid lines, on which the beam ends, to its anchors" << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No",
        "push gdv_dial ok", "push gdraw_dial ok"});
}

// The concrete ends 30 below the foot of the column, so the anchors are partly in the footing and
// partly above it. The side view must give both lengths and the level of the concrete.
TEST_F(BasesOnSheets, TellHowFarTheAnchorsStandOutOfTheirFooting) {
    Column("0", "0");
    Base("0", "0");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1600*1600", "set diaConcretePadFooting top -30",
        "set diaConcretePadFooting bottom -630", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0",
        "action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    const std::string sheet = Sheet("PLAN +0");
    // 419 and 81 add up to 500, the whole anchor. The top of the footing at -30 is written in
    // metres, as -0.030.
    for (const char* figure : {"  419\n", "  81\n", "  -0.030\n"})  // below and above the concrete, and its top
        EXPECT_EQ(Count(sheet, figure), 1) << figure << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// Slab and pier are both near the base, but the slab is cut away just where the pier stands. The
// figures must be taken from the pier under the plate and not from the slab around it.
TEST_F(BasesOnSheets, StandOnTheirPierWhereTheSlabIsNotchedRoundIt) {
    Column("6000", "5000");
    Base("6000", "5000");
    // The notch is exactly as large as the pier: 700 wide round 6000, 5000 gives 5650 to 6350 in x
    // and 4650 to 5350 in y. The slab is picked at 4500, 3500, well away from column and pier, and
    // the first corner is keyed in again at the end to close the polygon.
    Do({"action ConcreteColumnProperties",
        "set diaConcreteColumn profile 700*700",
        "set diaConcreteColumn top -50",
        "set diaConcreteColumn bottom -800",
        "push diaConcreteColumn ok",
        "action CreateConcreteColumn",
        "keyin 6000,5000",
        "action Interrupt",
        "action ConcreteSlabProperties",
        "set diaConcreteSlab profile 150",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "run acmd_create_polygon_plate concrete_slab posc#4000:3000:0;8000:3000:0;8000:8000:0;4000:8000:0",
        "view3d 0 -90",
        "action CutWithPolygon",
        "pick \"View_02 window_1\" 4500 3500 0",
        "keyin 5650,4650,0",
        "keyin 6350,4650,0",
        "keyin 6350,5350,0",
        "keyin 5650,5350,0",
        "keyin 5650,4650,0",
        "action Interrupt"});
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    const std::string sheet = Sheet("PLAN +0");
    // Again 399 + 101 = 500 for the anchor. The pier ends at -50, 20 lower than the footing at -30
    // in the test before, so 20 less is in the concrete (419 - 20) and 20 more above it (81 + 20).
    // The 50 of grout is from -50 up to 0.
    for (const char* figure : {"  399\n", "  50\n", "  101\n", "  -0.050\n"})  // in the pier, grout, above the pier, and its top
        EXPECT_EQ(Count(sheet, figure), 1) << figure << sheet;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// Alike bases share their details, one with another plate gets its own, and all of this must stay
// the same when the level on which they stand is raised.
TEST_F(BasesOnSheets, AreDrawnOnceWhereTheyLookAlikeAndGoWithTheirLevel) {
    // Loads the present values of the grid into the dialog first, so that the other directions are
    // kept and just the levels change. Each coordinate is the distance from the one before: "0
    // 3000 6000" gives levels at 0, 3000 and 9000, and "0 4000 6000" gives 0, 4000 and 10000.
    const auto setLevels = [](const std::string& coordinates) {
        Do({"action UnselectAll", "action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
            "set dia_grid_dialog dia_grid_zcoord \"" + coordinates + '"', "set dia_grid_dialog dia_grid_ztext \"below base head\"",
            "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close", "action UnselectAll"});
    };
    setLevels("0 3000 6000");
    Do({"action ColumnProperties", "set column_attrib bottom 3000", "set column_attrib top 9000", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 9000,0", "action Interrupt", "view3d -30 20", "action \"Detail 1101\""});
    // The detail command stays active for all three columns and is interrupted after the loop. The
    // pick is at mid-height, 4500 + 0 in z and 95 in front of the axis, as the view is a slanted
    // one here.
    for (const std::string x : {"0", "6000", "9000"})  // the last one stands beside all lines
        Do({"pick \"View_02 window_1\" " + x + " -95 4500", "keyin !" + x + ",0,3000"});
    // Changes one of the three bases from 20 to 22. What this doesn't touch is still drawn for all
    // three, and the rest splits into two and one, hence "3 x ", "2 x " and "1 x " once each.
    Do({"action Interrupt", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_JOINT)[1]),
        "action acmd_display_selected_object_dialog", "push joint_1101 get_button", "set joint_1101 tpl1 22",
        "push joint_1101 modify_button", "push joint_1101 CANCEL_button", "action PartProperties", "push part_attrib ok",
        "action CreateBeam", "keyin 0,0,7500", "keyin 6000,0,7500", "action Interrupt",  // a rail that no anchor plan shows
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    // Used for the new drawing and again for the updated one, so that both are held to the same
    // result.
    const auto expectDetails = [](const std::string& sheet) {
        for (const auto& [text, count] : {std::pair("3 x ", 1), {"2 x ", 1}, {"1 x ", 1}, {"  20\n", 1}, {"  22\n", 1}})
            EXPECT_EQ(Count(sheet, text), count) << text << sheet;
    };
    expectDetails(Sheet("PLAN base"));
    Do({"action CloseDrawing"});
    // Raises the level "base" from 3000 to 4000 with the drawing closed. The columns and their
    // bases have to follow for the plan of that level to keep its details.
    setLevels("0 4000 6000");
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    expectDetails(applGetDrawingObjects());
    Do({"action CloseDrawing", "action ColumnProperties", "set column_attrib bottom 0", "push column_attrib ok",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// The detail keeps its place on the sheet when the column moves by 12000 in the model, and the
// level of the slab must stay beside it rather than move off with the model coordinates.
TEST_F(BasesOnSheets, KeepTheLevelOfTheirSlabBesideThemWhenTheyMove) {
    Column("0", "0");
    Base("0", "0");
    // The slab runs from -500 to 30500 in x, so the column stands on it both at 0 and at 12000 and
    // the level to be shown is -0.030 before and after.
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 600", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "run acmd_create_polygon_plate concrete_slab posc#-500:-500:-30;30500:-500:-30;30500:9500:-30;-500:9500:-30",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    const std::string before = Sheet("PLAN +0");
    Do({"action CloseDrawing", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()), "action MoveTranslate",
        "set Move dx 12000", "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified", "action DrawingList",
        "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    const std::string now = applGetDrawingObjects();
    for (const char* text : {"from the side", "  -0.030"}) {
        // Positions are compared on the sheet, each with a tolerance of 1, for the title of the
        // side view and for the level beside it.
        EXPECT_NEAR(PlaceOf(now, text).first, PlaceOf(before, text).first, 1) << text;
        EXPECT_NEAR(PlaceOf(now, text).second, PlaceOf(before, text).second, 1) << text;
    }
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// Here slab and base change by different amounts, so a level mark that went with the slab would
// drift away from the base it belongs to.
TEST_F(BasesOnSheets, KeepThatLevelWhenTheSlabGetsLongerByMoreThanTheyMove) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 2*6000\"",
        "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close", "action UnselectAll"});
    Column("9000", "0");
    Base("9000", "0");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 600", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "run acmd_create_polygon_plate concrete_slab posc#-500:-500:-30;12500:-500:-30;12500:9500:-30;-500:9500:-30",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    // Takes the place of the level from the title of the side view, since the detail itself may be
    // put elsewhere on the sheet. Rounding to whole units lets the two pairs be compared for
    // equality.
    const auto fromItsBase = [](const std::string& sheet) {
        const auto base = PlaceOf(sheet, "from the side"), level = PlaceOf(sheet, "  -0.030");
        return std::pair(std::round(level.first - base.first), std::round(level.second - base.second));
    };
    const auto before = fromItsBase(Sheet("PLAN +0"));
    // The lines go from 0, 6000 and 12000 to 0, 9000 and 18000. The dialog gets the present grid
    // first, so that nothing but the x coordinates is changed.
    Do({"action CloseDrawing", "action UnselectAll", "action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
        "set dia_grid_dialog dia_grid_xcoord \"0 2*9000\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close", "action NumberModified", "action DrawingList", "push Drawing_selection select_all",
        "push Drawing_selection dia_draw_select_update", "activate Drawing_selection dia_draw_select_list 1"});
    EXPECT_EQ(fromItsBase(applGetDrawingObjects()), before);
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// The same base and footing as in the test of the anchor lengths, but the figures in feet and
// inches take more room and must still not run into each other.
TEST_F(BasesOnSheets, KeepTheFiguresOfAnchorsApartInFeetAndInches) {  // which are longer
    Column("0", "0");
    Base("0", "0");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1600*1600", "set diaConcretePadFooting top -30",
        "set diaConcretePadFooting bottom -630", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0",
        "action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes",
        "set gdv_dial optMnuCreateDetailViews Yes", "push gdv_dial ok", "push gdraw_dial ok"});
    // Switched on after the model is built, so that the lengths typed into the dialogs above are
    // still read as millimetres.
    optOptions_c::Get().SetBool("QZ_IMPERIAL", true);
    Sheet("PLAN +0");
    // The view is kept with each box because the check below compares figures of the same view
    // alone.
    std::vector<std::pair<int, geometry::Extrema_c>> figures;  // with their views
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
            if (dynamic_cast<const grprTextPrimitive_ci*>(&piece)) figures.emplace_back(all.GetViewOfObject(id), grprGetExtrema(piece));
        });
    // Switched off only when the boxes have been gathered, as the texts are made anew for each
    // presentation, but before the checks and closing steps.
    optOptions_c::Get().SetBool("QZ_IMPERIAL", false);
    // With few or no figures the pairs below would pass without testing anything.
    EXPECT_GT(figures.size(), 8u);
    for (size_t i = 0; i < figures.size(); ++i)
        for (size_t k = 0; k < i; ++k)
            EXPECT_FALSE(figures[i].first == figures[k].first && figures[i].second.Overlaps(figures[k].second)) << i << ' ' << k;
    Do({"action CloseDrawing", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuCreateDetailViews No",
        "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok", "push gdraw_dial ok"});
}

// The second column is within the depth of the view at x = 900 and leaves it at 900 + 400 = 1300;
// the first test takes 1250 for outside already. The user must be told which part the elevation
// has lost.
TEST_F(BasesOnSheets, AreToldWhenAnUpdatedElevationShowsTheirColumnNoMore) {
    Column("0", "0");
    Column("900", "5000");
    Sheet("GRID 1");
    // The expected message is given ahead of the push that brings it up. The last part in the list
    // is the column made last, the one to be moved.
    Do({"action CloseDrawing", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()), "action MoveTranslate",
        "set Move dx 400", "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified", "action DrawingList",
        "push Drawing_selection select_all", "expect \"GRID 1: COLUMN\"", "push Drawing_selection dia_draw_select_update"});
}

// A base in the cellar is shown in the plan +0 until the cellar floor is lowered. The update then
// drops it, which must be reported in a message and signed on the sheet where it stood.
TEST_F(BasesOnSheets, AreToldAndSignedWhenADeeperCellarTakesThemOutOfTheirPlan) {
    // Puts the lowest level at -depth and keeps the others: each coordinate is the distance from
    // the one before, so "-3000 3000 4000" gives -3000, 0 and 4000, and with 3300 the levels are
    // -3300, 0 and 4000.
    const auto digTo = [](const std::string& depth) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"-" + depth + ' ' + depth + " 4000\"",
            "set dia_grid_dialog dia_grid_ztext \"-" + depth + " +0 +4000\"", "set dia_grid_dialog chkbutMagnetic_1 1",
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    };
    // The place comes as "x,y" for keyin, while pick wants spaces, so a copy gets its comma
    // replaced: "1000,-3000" becomes "1000 -3000". The column is picked at its top and the base
    // put at its bottom.
    const auto stand = [](const std::string& place, const std::string& bottom, const std::string& top) {
        Do({"action ColumnProperties", "set column_attrib bottom " + bottom, "set column_attrib top " + top, "push column_attrib ok",
            "action CreateColumn", "keyin !" + place + ",0", "action Interrupt", "view3d 0 0", "action \"Detail 1101\"",
            "pick \"View_02 window_1\" " + std::string(place).replace(place.find(','), 1, " ") + ' ' + top,
            "keyin !" + place + ',' + bottom, "action Interrupt"});
    };
    digTo("3000");
    Do({"action FitWorkArea", "answer \"Objects outside\" 1", "action PadFootingProperties", "set diaConcretePadFooting top -1900",
        "set diaConcretePadFooting bottom -3000", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin !1000,-3000,0",
        "action Interrupt"});
    stand("1000,-3000", "-1900", "-200");
    stand("0,0", "0", "3600");
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing Yes", "push gdv_dial ok",
        "push gdraw_dial ok"});
    const std::string sheet = Sheet("PLAN +0");
    // An ASSERT, because the rest is about this base vanishing and would say nothing if it had not
    // been shown at first.
    ASSERT_EQ(Count(sheet, "(-1.900)"), 1) << sheet;
    Do({"action CloseDrawing"});
    digTo("3300");
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all"});
    // The lambda below has no captures and can still write to this, as a static needs none. For
    // the same reason the text outlives the test, so it is cleared in case the test is run again.
    static std::string told;
    told.clear();
    // Runs the step directly instead of through Do, to gather what the program says. The text is
    // appended, as it may come in more than one call.
    EXPECT_TRUE(vgRunScriptLine("push Drawing_selection dia_draw_select_update", [](const char* text) { told += text; }));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "PLAN +0: BASE PLATE, COLUMN", told);
    Do({"activate Drawing_selection dia_draw_select_list 1"});
    // The drawing had no graphic objects of the user, so the one found is the cloud that the
    // update has drawn.
    EXPECT_EQ(drawings::Drawings_i::Get()->GetObjectIds(GR_O_GRAPHIC_OBJECT).size(), 1u) << "a cloud where it stands";
    Do({"action CloseDrawing", "action ColumnProperties", "set column_attrib bottom 0", "push column_attrib ok",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial optMnuIsAnchorPlanDrawing No", "push gdv_dial ok",
        "push gdraw_dial ok"});
}
