// Plans of large buildings, and of those with wings that stand askew: what a site reads on them.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "drawings/production/drawing_list.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/records/objects.h"
#include "support/steps.h"

namespace {

using drawings::Rect_s;

// Builds a model by script lines, has a plan of it drawn and reads back what stands on the sheet.
// A test first creates its parts, then calls MakePlan, which numbers them and leaves the new
// drawing open; PiecesOf, Figures and Marked look through the objects of that open drawing. A test
// that wants a second plan saves and closes the first. Boxes are in millimetres of paper, so a
// length in the building must be divided by the scale before it is compared with them.
class LargePlans : public Steps {
protected:
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }

    // With a scale of 0 the drawing properties stay as they are. Another figure is set there
    // before the drawing is created, as a new drawing starts from them. The grid views come first
    // too, because the view named PLAN +0 has to exist before it can be selected.
    static void MakePlan(int scale = 0) {
        Play(
            "action NumberModified\naction GridViews\npush dia_grid_views_dialog grid_views_create\n"
            "push dia_grid_views_dialog grid_views_cancel");
        if (scale)
            Play("action GADrawingProperties\npush gdraw_dial gr_gdraw_view\nset gdv_dial gr_dv_main_scale " + std::to_string(scale) +
                 "\npush gdv_dial ok\npush gdraw_dial ok");
        Play(
            "action CreateGADrawing\nselect \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"\n"
            "set \"Create GA-drawing\" dia_open_drawing 1\npush \"Create GA-drawing\" create");
    }
    // Gives one entry for each primitive of the wanted kind, with the id of the drawing object it
    // belongs to. A mark with two texts therefore comes twice under one id, and callers compare
    // ids to tell marks apart. Objects that yield no presentation are skipped.
    template <class Piece>
    static std::vector<std::pair<int, Rect_s>> PiecesOf(int type) {
        std::vector<std::pair<int, Rect_s>> pieces;
        for (const int id : All().GetObjectIds(type))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    const auto box = grprGetExtrema(piece);
                    if (dynamic_cast<const Piece*>(&piece)) pieces.emplace_back(id, Rect_s{box.min.x, box.min.y, box.max.x, box.max.y});
                });
        return pieces;
    }
    // A multiset, since the same figure may stand on a sheet several times and tests count how
    // often it does.
    static std::multiset<std::string> Figures() {
        std::multiset<std::string> figures;
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) figures.insert(text->m_Text);
                });
        return figures;
    }
    // Counts parts, not marks: one mark may stand for its own part and for those merged into it,
    // so a merged mark for three purlins still gives PURLIN 3.
    static std::map<std::string, int> Marked() {  // names of parts
        std::map<std::string, int> marked;
        for (const int id : All().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; All().ReadRecord(id, mark)) {
                const auto nameOf = [](int part) { return model::store::Db().Get<db_part_s>(part)->name; };
                ++marked[nameOf(mark.model)];
                for (const int part : mark.merged) ++marked[nameOf(part)];
            }
        return marked;
    }
};
// The parameter is the scale that the test hands to MakePlan.
class LargePlansAt : public LargePlans, public testing::WithParamInterface<int> {};

}  // namespace

// One footing and 25 copies at 12 m make a row of 300 m with 26 marks.
TEST_F(LargePlans, MarksOfARowOfFootingsCanBeRead) {
    Play(
        "action CreatePadFooting\nkeyin 0,0\naction Interrupt\naction SelectAll\naction CopyTranslate\nset Copy dx 12000\n"
        "set Copy no_of_copies 25\nanswer \"outside\" 1\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    MakePlan();
    const auto texts = PiecesOf<grprTextPrimitive_ci>(GR_O_MARK);
    // Ids are gathered in a set because a mark can consist of several texts.
    std::set<int> marks;
    for (const auto& [id, text] : texts) marks.insert(id);
    ASSERT_EQ(marks.size(), 26u);
    for (const auto& [id, text] : texts) {
        // Texts of one mark may touch each other, hence the comparison of ids. The box is made 0.3
        // smaller on each side, so that texts which merely meet at their edges don't count as
        // overlapping.
        for (const auto& [other, its] : texts) EXPECT_TRUE(id == other || !text.Grown(-0.3).Touches(its)) << text.x0 << ' ' << text.y0;
    }
}

// A bracket is 300 mm long: 0.6 mm on paper at 1:500, but 6 mm at 1:50. The purlins of 30 m still
// measure 60 mm at the smaller scale and keep their marks. The first copying makes a row of 20
// brackets, the second takes that whole row nine times more, which gives 200.
TEST_F(LargePlans, LeaveOutMarksOfSmallPartsUntilThereIsRoom) {
    Play(
        "action PartProperties\nset part_attrib name BRACKET\nset part_attrib profile L60*60*6\npush part_attrib ok\n"
        "run acmd_create_part_by_two_points beam pos#500:1000:0;500:1300:0\naction SelectAll\naction CopyTranslate\n"
        "set Copy dx 1500\nset Copy no_of_copies 19\npush Copy dia_copy_apply\naction SelectAll\n"
        "push Copy dia_copy_clear\nset Copy dy 2000\nset Copy no_of_copies 9\nanswer \"outside\" 1\npush Copy dia_copy_apply\n"
        "push Copy dia_copy_ok\naction UnselectAll\n"
        "action PartProperties\nset part_attrib name PURLIN\nset part_attrib profile IPE240\npush part_attrib ok");
    for (const std::string y : {"0", "6000", "12000"}) Play("run acmd_create_part_by_two_points beam pos#0:" + y + ":0;30000:" + y + ":0");
    MakePlan(500);
    EXPECT_EQ(Marked(), (std::map<std::string, int>{{"PURLIN", 3}}));

    grclaView_c view;
    ASSERT_TRUE(view.Select(All().GetViews().at(0)));
    // The same view is enlarged here instead of making a new plan, so marks left out at creation
    // must come back by a change of scale alone.
    view.SetScale(50);
    ASSERT_TRUE(view.Modify());
    EXPECT_EQ(Marked(), (std::map<std::string, int>{{"BRACKET", 200}, {"PURLIN", 3}}));

    Play("action SaveDrawing\naction CloseDrawing");
    MakePlan(50);
    // Static, because the lambda is passed as a plain function pointer and so can't capture a
    // local variable.
    static std::string told;
    Play("action GADrawingProperties\npush gdraw_dial gr_gdraw_view\nset gdv_dial gr_dv_main_scale 500\npush gdv_dial ok");
    EXPECT_TRUE(vgRunScriptLine("push gdraw_dial modify", [](const char* text) { told += text; }));
    EXPECT_EQ(Marked(), (std::map<std::string, int>{{"PURLIN", 3}}));
    EXPECT_NE(told.find("some parts have no marks"), told.npos) << "who makes the scale smaller is told so";
}

// The beams lie 700 mm apart, which is 1.4 mm on paper at 1:500. Their lengths run from 4000 to
// 4390, so no two are alike and no mark can be merged with another. Some marks must then be left
// out, but not nearly all: more than 5 and fewer than 40 texts are expected.
TEST_F(LargePlans, WriteNoMarkOnAnother) {
    Play("action PartProperties\nset part_attrib profile IPE160\npush part_attrib ok");
    for (int i = 0; i < 40; ++i)  // each with a mark of its own
        Play("run acmd_create_part_by_two_points beam pos#" + std::to_string(i * 700) + ":0:0;" + std::to_string(i * 700) + ":" +
             std::to_string(4000 + 10 * i) + ":0");
    MakePlan(500);
    const auto texts = PiecesOf<grprTextPrimitive_ci>(GR_O_MARK);
    EXPECT_GT(texts.size(), 5u);
    EXPECT_LT(texts.size(), 40u);
    for (const auto& [id, text] : texts)
        for (const auto& [other, its] : texts) EXPECT_TRUE(id == other || !text.Grown(-0.5).Touches(its)) << text.x0 << ' ' << text.y0;
}

TEST_F(LargePlans, OverviewsLeaveOutFittingsThatAreLessThanALine) {
    Play(
        "action CreateColumn\nkeyin 0,0\naction Interrupt\naction PartProperties\nset part_attrib profile IPE240\n"
        "push part_attrib ok\nrun acmd_create_part_by_two_points beam pos#0:0:400;6000:0:400\n"
        "action UnselectAll");
    const Ids_t members = model::store::Db().Ids(DB_PART);
    ASSERT_EQ(members.size(), 2u);
    // Joint 101 adds an end plate, the third part, and bolts. Later counts rest on this: three
    // parts and one group of bolts make four drawing objects when nothing is left out.
    Play("callback acmd_set_current_joint_type 101\nrun acmd_create_joint \"\" obj#" + std::to_string(members[0]) + " obj#" +
         std::to_string(members[1]));
    ASSERT_EQ(model::store::Db().Count(DB_PART), 3u);
    MakePlan(1000);
    // Counts the parts of the model that have at least one line on the sheet. Looking up the model
    // object as a part keeps bolts out of the figure.
    const auto drawn = [] {
        std::set<int> parts;
        for (const auto& [id, line] : PiecesOf<grprLineSegmentPrimitive_ci>(GR_O_DRAWING_PART))
            if (drPart_s part; All().ReadRecord(id, part) && model::store::Db().Get<db_part_s>(part.model)) parts.insert(part.model);
        return parts.size();
    };
    EXPECT_EQ(drawn(), 2u);
    const auto kept = [] { return All().GetObjectIds(GR_O_DRAWING_PART).size(); };
    EXPECT_EQ(kept(), 2u) << "neither the end plate nor its bolts";
    // The beam gets another profile and a new number while the drawing is closed. The update from
    // the list then has to apply the same rule as the creation did.
    Play("action SaveDrawing\naction CloseDrawing\nobjects " + std::to_string(members[1]) +
         "\naction PartProperties\npush part_attrib get\nset part_attrib profile IPE270\npush part_attrib modify\naction NumberModified\n"
         "action DrawingList\nselect Drawing_selection dia_draw_select_list 1\naction UpdateDrawing\naction OpenDrawing");
    EXPECT_EQ(kept(), 2u) << "nor does an update bring them";
    grclaView_c view;
    ASSERT_TRUE(view.Select(All().GetViews().at(0)));
    view.SetScale(50);
    ASSERT_TRUE(view.Modify());
    EXPECT_EQ(drawn(), 3u) << "the end plate has room now";
    EXPECT_EQ(kept(), 4u);
}

// Three columns end at 9000 and one at 12000. In plan they must look alike, and each must stand at
// its own place whatever its height.
TEST_F(LargePlans, ColumnsThatGoOnAboveAreCutOffAtTheirPlaces) {
    Play(
        "action ColumnProperties\nset column_attrib top 9000\npush column_attrib ok\naction CreateColumn\nanswer \"outside\" 1\n"
        "keyin 0,0\nkeyin 6000,0\nkeyin 6000,5000\naction Interrupt\naction ColumnProperties\nset column_attrib top 12000\n"
        "push column_attrib ok\naction CreateColumn\nanswer \"outside\" 1\nkeyin 0,5000\naction Interrupt");
    MakePlan(1000);
    std::map<int, Rect_s> columns;  // on paper
    for (const auto& [id, line] : PiecesOf<grprLineSegmentPrimitive_ci>(GR_O_DRAWING_PART)) {
        // The first line of a column starts its box and later lines widen it, so in the end the
        // box spans the whole outline.
        const auto [known, isNew] = columns.try_emplace(id, line);
        if (!isNew) known->second = known->second.With(line);
    }
    ASSERT_EQ(columns.size(), 4u);
    const Rect_s first = columns.begin()->second;
    std::set<std::pair<long, long>> places;
    for (const auto& [id, column] : columns) {
        // Distances are taken from the column with the lowest id, the one at 0,0. At 1:1000 a bay
        // of 6000 by 5000 becomes 6 by 5 on paper.
        places.emplace(std::lround(column.x0 - first.x0), std::lround(column.y0 - first.y0));
        EXPECT_NEAR(column.Width(), first.Width(), 0.01);
        EXPECT_NEAR(column.Height(), first.Height(), 0.01);
    }
    EXPECT_EQ(places, (std::set<std::pair<long, long>>{{0, 0}, {6, 0}, {6, 5}, {0, 5}}));
}

// Looks at drawings from the outside: the plan is made and closed, the model is changed, and the
// list of drawings is asked whether the plan is still up to date.
class OverviewsOfBolts : public LargePlans {
protected:
    // Needs a model without parts, as it takes the first two for the column and the beam.
    static int MakeBoltedBeam() {  // its bolts
        Play(
            "action CreateColumn\nkeyin 0,0\naction Interrupt\naction PartProperties\nset part_attrib profile IPE240\n"
            "push part_attrib ok\nrun acmd_create_part_by_two_points beam pos#0:0:400;6000:0:400\naction UnselectAll");
        const Ids_t members = model::store::Db().Ids(DB_PART);
        Play("callback acmd_set_current_joint_type 101\nrun acmd_create_joint \"\" obj#" + std::to_string(members[0]) + " obj#" +
             std::to_string(members[1]));
        return model::store::Db().Ids(DB_SCREW).at(0);
    }
    static void MakeOverview(int scale) {
        MakePlan(scale);
        Play("action SaveDrawing\naction CloseDrawing");
    }
    // Gives a single blank for a drawing that is up to date. Unless there is exactly one drawing
    // the answer is a question mark, which fails the comparison with a blank.
    static std::string Changes() {
        gr_drawing_list_t drawings;
        return gr_get_all_drawings(drawings) == 1 ? drawings.front().changes : "?";
    }
};

// At 1:1000 the bolts aren't on the sheet, yet the plan must notice that they are gone, and must
// count as up to date again after the undo.
TEST_F(OverviewsOfBolts, AreOutOfDateWithoutThemUntilTheseAreBack) {
    const int bolts = MakeBoltedBeam();
    MakeOverview(1000);
    EXPECT_EQ(Changes(), " ");
    Play("objects " + std::to_string(bolts) + "\naction DeleteSelected");
    EXPECT_NE(Changes(), " ");
    Play("action Undo");
    EXPECT_EQ(Changes(), " ");
}

TEST_F(OverviewsOfBolts, AreOutOfDateWhenTheirMarksTellAnotherLength) {
    const int bolts = MakeBoltedBeam();
    // Bolt length is added to the contents of the bolt marks, so that an extra length of 20
    // changes what a mark says.
    Play(
        "action GADrawingProperties\npush gdraw_dial gr_gdraw_smark\nselect gdsm_dial gr_mark_elements \"Bolt length\"\n"
        "push gdsm_dial gr_add_element\nset gdsm_dial create Yes\nset gdsm_dial in_all_views Yes\npush gdsm_dial ok\npush gdraw_dial ok");
    MakeOverview(500);  // which has room for marks
    EXPECT_EQ(Changes(), " ");
    Play("objects " + std::to_string(bolts) +
         "\naction BoltProperties\npush screw_attrib all_values\nset screw_attrib sp_extralen_enable 1\nset screw_attrib sp_extralen 20\n"
         "push screw_attrib modify");
    EXPECT_NE(Changes(), " ");
}

// The building measures 120 by 210 m. At the 1:200 asked for that is 600 by 1050 mm of paper; at
// 1:300 it is 400 by 700.
TEST_F(LargePlans, ComeAtTheNextScaleForWhichASheetHasRoom) {
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"0 8*15000\"\n"
        "set dia_grid_dialog dia_grid_ycoord \"0 21*10000\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
        "push dia_grid_dialog grid_close\naction FitWorkArea\naction CreateColumn\nkeyin 0,0\nkeyin 120000,210000\naction Interrupt");
    MakePlan(200);
    // The largest figure among the views is taken, so the order in which they are listed doesn't
    // matter.
    double scale = 0;
    for (const int id : All().GetViews())
        if (drView_s view; All().ReadRecord(id, view)) scale = std::max(scale, view.scale);
    EXPECT_EQ(scale, 300);
}

// The work plane is turned by about 15 degrees, as 259 / 966 is its slope, and gets a grid of its
// own. A bay of 5000 measured along the axes of the main building would read about 4830, which is
// why figures with a decimal point are refused below.
TEST_F(LargePlans, AWingIsSetOutByItsOwnGrid) {
    Play(
        "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 12000,0,0\nkeyin 12000,0,0\naction WorkPlaneByThreePoints\n"
        "keyin !-16889,3882,0\nkeyin !-15923,3623,0\nkeyin !-16630,4848,0\naction CreateGrid\n"
        "set dia_grid_dialog dia_grid_xcoord \"0 3*5000\"\nset dia_grid_dialog dia_grid_xtext \"11 12 13 14\"\n"
        "set dia_grid_dialog dia_grid_ycoord \"0 7000\"\nset dia_grid_dialog dia_grid_ytext \"M N\"\n"
        "push dia_grid_dialog grid_create\nanswer \"Objects outside work area\" 1\naction CreateConcretePanel\n"
        "keyin 0,7000,0\nkeyin 15000,7000,0\nkeyin 15000,7000,0\naction Interrupt\naction WorkPlaneByThreePoints\n"
        "keyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0\nplan\npick \"View_02 window_1\" 6000 3000 0");
    MakePlan();
    const std::multiset<std::string> figures = Figures();
    EXPECT_GE(figures.count("5000"), 3u) << testing::PrintToString(figures);
    EXPECT_EQ(figures.count("15000"), 1u);
    for (const std::string& figure : figures) EXPECT_EQ(figure.find('.'), std::string::npos) << figure;

    const auto labels = PiecesOf<grprTextPrimitive_ci>(GR_O_GRID_LINE);
    // Labels of different grid lines need 2 mm of clear paper between them.
    for (const auto& [id, label] : labels)
        for (const auto& [other, its] : labels) EXPECT_TRUE(id == other || !label.Grown(2).Touches(its)) << label.x0 << ' ' << label.y0;
}

// The walls are 5950, 5990 and 4990 long. The first ends 50 before the line at 6000, and the other
// two leave 10 on either side of the one at 12000. Rounding an end to its grid line would lose
// these figures.
TEST_F(LargePlans, WallsAreAsLongAsTheyAreToldWhereTheyEndBesideALineOfTheGrid) {
    Play("action CreateConcretePanel");
    for (const auto& [from, to] : {std::pair("0", "5950"), {"6000", "11990"}, {"12010", "17000"}})
        Play("keyin " + std::string(from) + ",0,0\nkeyin " + to + ",0,0\nkeyin " + to + ",0,0");
    Play("action Interrupt");
    MakePlan(100);
    const std::multiset<std::string> figures = Figures();
    for (const char* const told : {"5950", "50", "5990", "10", "4990"})
        EXPECT_TRUE(figures.contains(told)) << told << " of " << testing::PrintToString(figures);
}

// 5985.4 along and 418.5 across give a length of 6000 at 4 degrees. Turning the wall by another 5
// must leave 9 degrees on the updated sheet and no trace of the 4.
TEST_F(LargePlans, AWallThatStandsAskewIsMeasuredAlongItselfAndTellsItsAngle) {
    Play("action CreateConcretePanel\nkeyin 6000,0,0\nkeyin 11985.4,418.5,0\nkeyin 11985.4,418.5,0\naction Interrupt");
    MakePlan(100);
    std::multiset<std::string> figures = Figures();
    for (const char* const told : {"6000", "4\u00b0"}) EXPECT_TRUE(figures.contains(told)) << told << testing::PrintToString(figures);
    Play(
        "action SaveDrawing\naction CloseDrawing\naction SelectAll\naction MoveRotate\nset Move/rotate x0 6000\nset Move/rotate y0 0\n"
        "set Move/rotate rot_angle 5\npush Move/rotate dia_move_rotate_apply\npush Move/rotate dia_move_rotate_ok\n"
        "action NumberModified\naction DrawingList\npush Drawing_selection select_all\n"
        "push Drawing_selection dia_draw_select_update\nactivate Drawing_selection dia_draw_select_list 1");
    figures = Figures();
    EXPECT_TRUE(figures.contains("9\u00b0") && !figures.contains("4\u00b0")) << testing::PrintToString(figures);
}

// The wall is 240 thick about a radius of 6000, so its faces lie at 5880 and 6120.
TEST_F(LargePlans, ARoundWallIsSetOutByItsRadii) {
    Play(
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*240\nset diaConcretePanel beam_curve \"Plane XZ\"\n"
        "set diaConcretePanel radius 6000\npush diaConcretePanel ok");
    for (const std::string& level : {std::string("0"), std::string("-3000")})
        Play("action CreateConcretePanel\nkeyin 6000,0," + level + "\nkeyin 0,0," + level + (level == "0" ? "" : "\nanswer \"outside\" 1") +
             "\nkeyin 0,0," + level + "\naction Interrupt");
    ASSERT_EQ(model::store::Db().Count(DB_PART), 2u) << "one on the other";
    MakePlan();
    const std::multiset<std::string> figures = Figures();
    // Only the end of a text is compared, as something may stand before the number. Each radius is
    // expected once although two walls stand above each other.
    for (const std::string figure : {"5880", "6120"})
        EXPECT_EQ(std::ranges::count_if(figures, [&](const std::string& told) { return told.ends_with(figure); }), 1)
            << figure << testing::PrintToString(figures);
}

// The grid has 51 lines at 8 m, over 400 m in all.
TEST_F(LargePlans, ManyLinesOfTheGridHaveTheirLabelsInTwoRows) {
    std::string names;
    for (int line = 1; line <= 51; ++line) names += std::to_string(line) + ' ';
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"0 8*25000\"\n"
        "set dia_grid_dialog dia_grid_ycoord \"0 50*8000\"\nset dia_grid_dialog dia_grid_ytext \"" +
        names +
        "\"\nset dia_grid_dialog dia_grid_zcoord 0\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
        "push dia_grid_dialog grid_close\naction FitWorkArea\naction CreateBeam\nkeyin 0,0\nkeyin 200000,0\nkeyin 0,400000\n"
        "keyin 200000,400000\naction Interrupt");
    MakePlan();
    std::set<long> rows;
    for (const int id : All().GetObjectIds(GR_O_GRID_LINE))
        if (drGridLine_s line; All().ReadRecord(id, line) && line.points[0].y == line.points[1].y) rows.insert(std::lround(line.offset));
    EXPECT_EQ(rows.size(), 2u);
    EXPECT_TRUE(Figures().contains("50x8000=400000")) << "they have no room one by one";
}

TEST_P(LargePlansAt, JoistsThatLieCloseToEachOtherAreToldInOneFigure) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 8000\"",
        "set dia_grid_dialog dia_grid_ycoord \"0 7000 11*10000\"", "set dia_grid_dialog dia_grid_zcoord 0", "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action FitWorkArea", "action CreateBeam"});
    for (int joist = 0; joist <= 42; ++joist) {
        // Joists 0 to 10 lie 700 apart and the rest 625: joist 12 lies at 7000 + 2 * 625 = 8250,
        // joist 42 at 27000. That makes 10 spaces of the one kind and 32 of the other.
        const std::string y = std::to_string(joist < 10 ? 700 * joist : 7000 + 625 * (joist - 10));
        Do({"keyin 0," + y + ",0", "keyin 8000," + y + ",0"});
    }
    Do({"keyin 0,117000,0", "keyin 8000,117000,0", "action Interrupt"});
    MakePlan(GetParam());
    const std::multiset<std::string> figures = Figures();
    EXPECT_EQ(figures.count("10x700=7000"), 1u) << testing::PrintToString(figures);
    EXPECT_EQ(figures.count("32x625=20000"), 1u);
    EXPECT_EQ(figures.count("625"), 0u);
}

INSTANTIATE_TEST_SUITE_P(ByScale, LargePlansAt, testing::Values(100, 200));  // no sheet has room for the former: it becomes the latter
