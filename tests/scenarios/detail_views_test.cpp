// Details and sections of plans and elevations, from the mark in the drawing to what its view shows.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <map>
#include <numbers>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/production/drawing_list.h"
#include "drawings/production/general_drawings.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/table/e3_view.h"

namespace {

// Runs one line of script and returns whether it was accepted. Tests call it directly where a
// refusal is itself the result they want to look at.
bool can(const std::string& line) { return vgRunScriptLine(line.c_str(), nullptr); }
// A refused line fails the test and is named in the message, but the lines after it still run,
// because this expects and does not assert. Later failures in the same test may therefore be mere
// consequences of the first.
void play(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) EXPECT_TRUE(can(line)) << line;
}

// A point on the sheet. Both coordinates start at zero, so a place that no row of the summary has
// filled reads as 0,0.
struct Place_s {
    double x = 0, y = 0;
};
// Reads the text summary of the open drawing, one object per row: its kind, a number, x, y and
// then whatever else the row holds. The places keep the order of the rows, on which the tests rely
// when they index them.
std::vector<Place_s> placesOf(const std::string& kind) {
    std::vector<Place_s> places;
    std::istringstream lines(applGetDrawingObjects());
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word;
        int id = 0;
        Place_s place;
        // The extractions are evaluated first, so a row without numbers in the expected places is
        // skipped even if its kind fits.
        if (words >> word >> id >> place.x >> place.y && word == kind) places.push_back(place);
    }
    return places;
}

// Its tests start with an open drawing that holds an elevation and one detail of it, so that they
// need to script no more than what they are about.
class DetailOfAColumnHead : public testing::Test {
protected:
    // The order matters: parts come before their numbering, the views of the grid before the
    // drawing that picks one of them, and the drawing has to be open for the detail. Of the four
    // picks the first is the middle of the detail, the second tells how far it reaches and the
    // last where it is put on the sheet.
    DetailOfAColumnHead() {
        system.NewModel();
        play({"action ColumnProperties",
              "set column_attrib profile HEA200",
              "push column_attrib ok",
              "action CreateColumn",
              "keyin 0,0",
              "action Interrupt",
              "action PartProperties",
              "set part_attrib profile IPE300",
              "push part_attrib ok",
              "action CreateBeam",
              "keyin -2000,0,3900",
              "keyin 2000,0,3900",
              "action Interrupt",
              "action NumberModified",
              "action GridViews",
              "push dia_grid_views_dialog grid_views_create",
              "push dia_grid_views_dialog grid_views_cancel",
              "action CreateGADrawing",
              "show \"Create GA-drawing\"",
              "select \"Create GA-drawing\" dia_view_name_list 7",
              "push \"Create GA-drawing\" create",
              "push \"Create GA-drawing\" close",
              "action DrawingList",
              "select Drawing_selection dia_draw_select_list 1",
              "action OpenDrawing",
              "action DetailView",
              pick(108.2, 160),
              pick(116, 160),
              pick(113.2, 170),
              pick(225, 120),
              "action Interrupt"});
    }
    // The body of a destructor runs before the members are destroyed, so the drawing is closed
    // while system still exists.
    ~DetailOfAColumnHead() override { gr_close_drawing_and_editor(); }

    // std::to_string writes six decimals, so 108.2 goes into the script as 108.200000. The 0 at
    // the end is the third coordinate.
    static std::string pick(double x, double y) {
        return "pick \"View_10 window_1\" " + std::to_string(x) + " " + std::to_string(y) + " 0";
    }
    System system;
};

}  // namespace

// A dimension may start where a part ends, but not where the frame of the detail merely cuts the
// part off.
TEST_F(DetailOfAColumnHead, MeasuresPartsOnlyWhereTheyEnd) {
    // Places on the sheet, within the detail. The IPE300 is 300 mm deep and takes 150 - 120 = 30
    // here, so the detail is at 1:10.
    constexpr double undersideOfBeam = 120, topOfBeam = 150, column = 215, border = 264;
    play({"action DimensionX"});
    // The refused point comes first, so the accepted one after it also shows that the command goes
    // on waiting for a point after a refusal.
    EXPECT_FALSE(can(pick(border, topOfBeam))) << "the beam goes on";
    EXPECT_TRUE(can(pick(column, undersideOfBeam)));
    play({"action Interrupt"});
}

TEST_F(DetailOfAColumnHead, ShowsTheGridAlsoOnceViewPropertiesWereConfirmed) {
    const size_t before = placesOf("GRID_LINE").size();
    // The detail of the fixture stays. This adds a second one with the same middle and reach, but
    // put at 320 instead of 225, so the count can rise only if the new one brings grid lines of
    // its own.
    play({"action DrawingViewProperties", "push view_dial ok", "action DetailView", pick(108.2, 160), pick(116, 160), pick(113.2, 170),
          pick(320, 120), "action Interrupt"});
    EXPECT_GT(placesOf("GRID_LINE").size(), before);
}

// The whole model goes up by 200 mm and the drawing is updated. In the elevation the mark has to
// follow the beam, while the parts in the detail stay where they were on the sheet, because the
// detail moves along with them.
TEST_F(DetailOfAColumnHead, GoesWithItsParts) {
    const std::vector<Place_s> parts = placesOf("DRAWING_PART"), marks = placesOf("DETAIL_MARK");
    // Rows 0 and 1 are the column and the beam in the elevation, rows 2 and 3 the same two in the
    // detail. This is asserted, since the indexes below would otherwise run past the end.
    ASSERT_EQ(parts.size(), 4u) << applGetDrawingObjects();
    ASSERT_EQ(marks.size(), 1u);
    // Becomes one script line that selects the parts by their ids, so no clicks in a view are
    // needed once the drawing is closed.
    std::string objects = "objects";
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) objects += ' ' + std::to_string(part);
    play({"action SaveDrawing", "action CloseDrawing", objects, "action MoveTranslate", "push Move dia_move_clear", "set Move dz 200",
          "push Move dia_move_apply", "push Move dia_move_ok", "action NumberModified", "action DrawingList",
          "select Drawing_selection dia_draw_select_list 1", "action UpdateDrawing", "action OpenDrawing"});
    const std::vector<Place_s> now = placesOf("DRAWING_PART");
    ASSERT_EQ(now.size(), 4u) << applGetDrawingObjects();
    // Takes the distance between mark and beam instead of the place of either, so a shift of the
    // whole view on the sheet would not count as an error.
    const auto belowBeam = [](const std::vector<Place_s>& places, const Place_s& beam) { return beam.y - places[0].y; };
    EXPECT_NEAR(belowBeam(placesOf("DETAIL_MARK"), now[1]), belowBeam(marks, parts[1]), 0.1);
    // Here the places themselves are compared: a detail that had stayed at its old height would
    // show its parts 200 mm higher, which at 1:10 is 20 on the sheet.
    for (const size_t inDetail : {2, 3}) EXPECT_NEAR(now[inDetail].y, parts[inDetail].y, 0.1);
}

namespace {

// Gives the same line as pick in the fixture above, but as a free function, so that Plan_s and the
// tests of the other fixture can use it.
std::string clickAt(double x, double y) { return "pick \"View_10 window_1\" " + std::to_string(x) + " " + std::to_string(y) + " 0"; }

// Finds where a grid line and a level cross on the sheet: the upright line gives x and the level
// gives y. A label that is not found leaves its coordinate at 0, and if a label occurs in several
// rows the last one wins.
Place_s crossingOf(const std::string& line, const std::string& level) {  // in an elevation
    Place_s crossing;
    std::istringstream lines(applGetDrawingObjects());
    // All five are read as words, and a coordinate is turned into a number only in a row whose
    // label matches. The label is read up to the first blank, which is enough for labels such as 1
    // or +0.
    for (std::string row, kind, id, x, y, text; std::getline(lines, row);) {
        if (!(std::istringstream(row) >> kind >> id >> x >> y >> text) || kind != "GRID_LINE") continue;
        if (text == line) crossing.x = std::stod(x);
        if (text == level) crossing.y = std::stod(y);
    }
    return crossing;
}

// Unlike the fixture above, this one builds nothing by itself. A test first calls system.NewModel,
// then creates its parts and then calls Open, because the drawing shows the model as it is at that
// moment.
struct PlanOfGroundFloor : testing::Test {
    // Some tests have closed their drawing by the time they end, so this may run with none open.
    ~PlanOfGroundFloor() override { gr_close_drawing_and_editor(); }
    // Numbers the parts, creates the views along the grid and makes a drawing of the one named.
    // The name goes into quotes because names such as PLAN +0 have a blank in them. Setting
    // dia_open_drawing to 1 leaves the new drawing open, so its summary can be read right after
    // this.
    void Open(const std::string& name = "PLAN +0") {
        play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
              "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
              "select \"Create GA-drawing\" dia_view_name_list \"" + name + "\"", "set \"Create GA-drawing\" dia_open_drawing 1",
              "push \"Create GA-drawing\" create"});
    }
    System system;
};

}  // namespace

// The beam starts at the axis of the column at a height of 2000, and the automatic connection
// makes the joint that the detail shows. Its dimensions have to be there once each, neither
// missing nor repeated.
TEST_F(PlanOfGroundFloor, DetailsBetweenTheLevelsTellTheirJointAndItsBeamInLinesOfTheirOwn) {
    system.NewModel();
    play({"action CreateColumn", "keyin 0,0", "action Interrupt", "run acmd_create_part_by_two_points beam pos#0:0:2000;4000:0:2000",
          "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    Open("GRID A");
    play({"action DetailView", clickAt(75, 129.6), clickAt(82, 127), clickAt(90, 140), clickAt(240, 120), "action Interrupt"});
    const std::string sheet = applGetDrawingObjects();
    // If no row mentions DETAIL, find returns npos, for which substr would throw. The minimum
    // turns this into an empty text, so the counts below fail with a readable message instead.
    const std::string detail = sheet.substr(std::min(sheet.find("DETAIL"), sheet.size()));
    // Goes on one character after each hit and stops when find returns npos.
    const auto count = [&detail](const std::string& figure) {
        int found = 0;
        for (size_t at = detail.find(figure); at != detail.npos; at = detail.find(figure, at + 1)) ++found;
        return found;
    };
    // The blanks in front and the line end behind make a figure stand alone: neither 1290 nor 2900
    // is taken for 290.
    for (const char* figure : {"  290\n", "  170\n", "  195\n"})  // the beam, its bolts, and how far the plate is from the axis
        EXPECT_EQ(count(figure), 1) << figure << detail;
}

// Two of the three columns stand at y 6000, and the box reaches from the line to beyond them.
// Neither the direction in which the line is drawn nor a corner a little off the line may change
// what is seen: both of these columns, in the same order.
TEST_F(PlanOfGroundFloor, SectionsLookIntoTheirBoxFromTheLineWhereTheyAreCut) {
    system.NewModel();
    play({"action CreateConcreteColumn", "keyin 0,0", "keyin 0,6000", "keyin 12000,6000", "action Interrupt"});
    Open();
    // aside puts the corner of the box just off the line, on one side or the other. across puts it
    // 12.5 behind the line, which is 625 mm at 1:50.
    constexpr double left = 53, right = 302, cut = 187.5, beyond = 250, aside = 0.02, across = 12.5;
    // from and to are the ends of the line in x, and corner is the y at which the box begins. The
    // line itself lies at cut in all cases.
    const struct {
        double from, to, corner;
    } cases[] = {
        {left, right, cut},         {right, left, cut},         {left, right, cut - aside},
        {right, left, cut - aside}, {left, right, cut + aside}, {left, right, cut - across},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.from << " to " << c.to << ", box from " << c.corner);
        const size_t before = placesOf("DRAWING_PART").size();
        play({"action CutView", clickAt(c.from, cut), clickAt(c.to, cut), clickAt(c.from, c.corner), clickAt(c.to, beyond),
              clickAt(170, 60), "action Interrupt"});
        const std::vector<Place_s> parts = placesOf("DRAWING_PART");
        // Asserted, because the next check reads the two rows that have been added.
        ASSERT_EQ(parts.size(), before + 2) << applGetDrawingObjects();
        // The column at x 0 was created before the one at 12000 and comes first in the summary.
        // Seen from the other side, the two would change places on the sheet.
        EXPECT_LT(parts[before].x, parts[before + 1].x) << "seen from the line, not from behind";
        // Takes the section away again, so that the next case starts from the plan alone.
        play({"action Undo"});
    }
}

// The wall runs round a rectangle and its last point is its first one. It is a single part with
// four sides, hence the 1. The pick that ends in 2 finishes it, where other tests key in the last
// point a second time.
TEST_F(PlanOfGroundFloor, ShowsWallsThatCloseARing) {
    system.NewModel();
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 2600*250", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 0,0", "keyin 6000,0", "keyin 6000,5000", "keyin 0,5000", "keyin 0,0",
          "pick \"View_01 window_1\" 0 0 0 2", "action Interrupt"});
    Open();
    EXPECT_EQ(placesOf("DRAWING_PART").size(), 1u) << "cut at the height of the plan\n" << applGetDrawingObjects();
}

// The lower wall reaches from -2800 to -200, the slab from -200 to 0 and the upper wall from 0 to
// 2600. With a depth of 250 downwards the plan ends at -250, so it holds just the top of the lower
// wall, from -250 to -200.
TEST_F(PlanOfGroundFloor, ASectionMarksWallsInThePieceThatItShows) {
    system.NewModel();
    play({"answer \"view depth\" 1", "action ConcretePanelProperties", "set diaConcretePanel profile 2600*250", "push diaConcretePanel ok",
          "action CreateConcretePanel"});
    for (const char* z : {"-2800", "0"})  // the lower one ends at the underside of the slab
        play({std::string("keyin 0,0,") + z, std::string("keyin 8000,0,") + z, "pick \"View_01 window_1\" 0 0 0 2"});
    play({"action Interrupt", "action ConcreteSlabProperties", "set diaConcreteSlab profile 200",
          "set diaConcreteSlab position_depth Behind", "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0",
          "keyin 8000,0,0", "keyin 8000,3000,0", "keyin 0,3000,0", "keyin 0,0,0", "action Interrupt", "action GridViews",
          "push dia_grid_views_dialog grid_views_create", "activate \"Modelling named views\" dia_named_view_list \"PLAN +0\"",
          "action ViewProperties", "set dia_view_dialog v1_depth_down 250", "push dia_view_dialog v1_modify"});
    Open();
    constexpr double left = 30, right = 240, cut = 140, beyond = 95;
    play({"action CutView", clickAt(left, cut), clickAt(right, cut), clickAt(left, cut), clickAt(right, beyond), clickAt(330, 60),
          "action Interrupt"});
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    drView_s section;
    // The view made last is at the back of the list. The record is read before its type is looked
    // at, and the type makes sure that this is the section and not still the plan.
    ASSERT_TRUE(all.ReadRecord(all.GetViews().back(), section) && section.view_type == GR_V_SECTION);
    EXPECT_GT(section.box.max.y - section.box.min.y, 2600) << "the wall to its top, though the plan ends below that";
    size_t marks = 0;
    for (const int id : all.GetObjectIds(GR_O_MARK, section.world)) {
        drMark_s mark;
        ASSERT_TRUE(all.ReadRecord(id, mark));
        // The marks were asked for in the world of the section, so their positions can be compared
        // with its box directly.
        const bool isInSection = mark.position.y > section.box.min.y && mark.position.y < section.box.max.y;
        // Checks both directions at once: the mark of the wall has to lie within the height of the
        // section, and any other mark outside it.
        EXPECT_EQ(isInSection, mark.shown == "A\\1") << "the slab is thinner than its mark: " << mark.shown;
        ++marks;
    }
    EXPECT_EQ(marks, 2u) << "the upper wall and the slab: of the lower one only 50 mm show";
}

// The section is made from the plan of the upper level, yet it has to go down through the posts to
// the bottom of the footings, also where a floor lies between them.
TEST_F(PlanOfGroundFloor, ASectionOfAPlatformShowsItsPostsAndAllThatTheyStandOn) {
    // The beam is at 3600. Footings down to -530 make 3600 + 530 = 4130, which has to exceed 4100,
    // and those down to -830 make 4430, to exceed 4400. In the second case the footings begin at
    // -230, the underside of a floor 200 thick with its top at -30.
    const struct {
        const char *top, *bottom;
        bool hasFloor;
        double height;
    } cases[] = {{"-30", "-530", false, 4100}, {"-230", "-830", true, 4400}};
    for (const auto& c : cases) {
        system.NewModel(std::string("footings at ") + c.top);
        play({"run acmd_create_column \"\" pos#0:0:0", "run acmd_create_column \"\" pos#6000:0:0",
              "run acmd_create_part_by_two_points beam pos#0:0:3600;6000:0:3600", "action PadFootingProperties",
              std::string("set diaConcretePadFooting top ") + c.top, std::string("set diaConcretePadFooting bottom ") + c.bottom,
              "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
        // The floor comes after the footings and reaches 300 mm past the posts on three sides, so
        // the posts stand on it and not directly on their footings.
        if (c.hasFloor)
            play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
                  "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin -300,-300,-30", "keyin 6300,-300,-30",
                  "keyin 6300,2000,-30", "keyin -300,2000,-30", "keyin -300,-300,-30", "action Interrupt"});
        Open("PLAN +3600");
        const std::vector<Place_s> parts = placesOf("DRAWING_PART");
        ASSERT_EQ(parts.size(), 3u);
        // The outer two of the three parts in x are the posts, as the beam between them has its
        // place in the middle. For a range, minmax returns copies, so left and right do not refer
        // into the vector.
        const auto [left, right] = std::ranges::minmax(parts, {}, &Place_s::x);
        const double from = left.x - 5, to = right.x + 5, y = left.y;
        // The box reaches 5 to both sides of the line, which itself runs along the row of posts.
        play({"action CutView", clickAt(from, y), clickAt(to, y), clickAt(from, y - 5), clickAt(to, y + 5), clickAt(170, 60),
              "action Interrupt"});
        auto& all = *drawings::Drawings_i::Get();
        drView_s section;
        ASSERT_TRUE(all.ReadRecord(all.GetViews().back(), section) && section.view_type == GR_V_SECTION);
        EXPECT_GT(section.box.max.y - section.box.min.y, c.height);
    }
}

// The floor has its top at -2200 and is 300 thick. The walls are 2200 high and stand on it, so
// they end at 0. The section is drawn in the plan at that level, which shows the walls but not the
// floor.
TEST_F(PlanOfGroundFloor, ASectionThroughAPitShowsTheFloorOnWhichItsWallsStand) {
    system.NewModel();
    // The first coordinate is a height and the others are distances from the one before: -2200,
    // then 0, then 3500, as the labels say. The answer is given before the button is pushed, so
    // that it is there when the question comes.
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"-2200 2200 3500\"",
          "set dia_grid_dialog dia_grid_ztext \"-2.20 +0.00 +3.50\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close"});
    play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 750,750,-2200", "keyin 5250,750,-2200", "keyin 5250,4250,-2200",
          "keyin 750,4250,-2200", "keyin 750,750,-2200"});
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 2200*250", "push diaConcretePanel ok"});
    // The walls are 250 thick, so with their axes at 875 and 5125 their outer faces lie at 750 and
    // 5250, in line with the edges of the floor. Keying in the last point again ends a wall.
    for (const std::string x : {"875", "5125"})
        play({"action CreateConcretePanel", "keyin " + x + ",1000,-2200", "keyin " + x + ",4000,-2200", "keyin " + x + ",4000,-2200",
              "action Interrupt"});
    Open("PLAN +0.00");
    const std::vector<Place_s> walls = placesOf("DRAWING_PART");
    ASSERT_EQ(walls.size(), 2u) << applGetDrawingObjects();
    // The wall at 875 was made first, so walls[0] is the left one. The line begins and ends 10
    // outside the two places.
    const double from = walls[0].x - 10, to = walls[1].x + 10, y = walls[0].y;
    play(
        {"action CutView", clickAt(from, y), clickAt(to, y), clickAt(from, y), clickAt(to, y + 30), clickAt(260, 200), "action Interrupt"});
    // The two walls in the plan, the same two in the section, and the floor.
    EXPECT_EQ(placesOf("DRAWING_PART").size(), 5u) << applGetDrawingObjects();
    drView_s section;
    ASSERT_TRUE(drawings::Drawings_i::Get()->ReadRecord(drawings::Drawings_i::Get()->GetViews().back(), section));
    // From 0 down to -2200 and through the 300 of the floor makes 2500. A section that ended at
    // the top of the floor would have 2200.
    EXPECT_GT(section.box.max.y - section.box.min.y, 2500) << "down to its underside";
}

// Slab and curved beam are both 12000 long, far longer than the detail is wide, so a part that is
// not clipped at the frame stands out at once. The beam rises by 400 in its middle and runs along
// the line of the section.
TEST_F(PlanOfGroundFloor, DetailsOfASectionAreHatchedAndEndAtTheirFrame) {
    system.NewModel();
    play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 12000,0,0", "keyin 12000,5000,0", "keyin 0,5000,0",
          "keyin 0,0,0", "action Interrupt", "action CreateCurvedBeam", "keyin 0,2500,0", "keyin 6000,2500,400", "keyin 12000,2500,0",
          "action Interrupt"});
    Open();
    // The detail is clicked at a height of 60, where the section has just been put, so it is a
    // detail of the section and not of the plan. The section has to be there first.
    play({"action CutView", clickAt(62, 160), clickAt(292, 160), clickAt(62, 160), clickAt(292, 215), clickAt(170, 60), "action Interrupt",
          "action DetailView", clickAt(86, 60), clickAt(96, 60), clickAt(100, 85), clickAt(350, 220), "action Interrupt"});
    auto& all = *drawings::Drawings_i::Get();
    const int detail = all.GetViews().back();
    const drFrame_s frame = all.GetViewFrame(detail);
    size_t hatched = 0, shown = 0;
    for (const int id : all.GetObjectIds(GR_O_DRAWING_PART, all.GetWorldOfView(detail))) {
        const auto picture = all.CreatePresentation(*all.GetObjectById(id));
        // A part without a picture has nothing to measure and is not counted as shown.
        if (!picture) continue;
        ++shown;
        const geometry::Extrema_c extent = grprGetExtrema(*picture);
        constexpr double beyond = 2;  // centre lines stand out a little
        EXPECT_LT(extent.max.x - extent.min.x, frame.width + beyond);
        // Counts the filled areas among the pieces of the picture, not the parts that have one. A
        // slab hatched in two pieces would give 2.
        grprForEach(*picture,
                    [&](const grprPrimitive_c& piece, auto*) { hatched += dynamic_cast<const grprAreaPrimitive_ci*>(&piece) != nullptr; });
    }
    EXPECT_EQ(shown, 2u);
    EXPECT_EQ(hatched, 1u) << "the slab, which the section cuts";
}

// Two half circles of radius 4000 make the room, from 3500 to 11500 and back again, so its middle
// is at 7500 in x and 6000 in y. That is 1500 past 6000 and 4500 short of 12000, which are two of
// the figures.
TEST_F(PlanOfGroundFloor, ARoundRoomIsSetOutByItsMiddleAndOneRadiusOfEachFace) {
    system.NewModel();
    play({"action ConcretePanelProperties", "set diaConcretePanel radius 4000", "push diaConcretePanel ok", "action CreateConcretePanel"});
    // Six points for two walls: the second and third are the same and end the first wall, and the
    // last two do so for the other.
    for (const char* place : {"3500", "11500", "11500", "11500", "3500", "3500"}) play({"keyin " + std::string(place) + ",6000"});
    play({"action Interrupt"});
    Open();
    std::multiset<std::string> figures;
    std::istringstream lines(applGetDrawingObjects());
    // The text is read to the end of the row, as a figure like R 3940 has a blank in it. std::ws
    // first drops the blanks in front.
    for (std::string line, kind, id, x, y, text; std::getline(lines, line);)
        if (std::istringstream words(line); words >> kind >> id >> x >> y && std::getline(words >> std::ws, text) && kind == "DIMENSION")
            figures.insert(text);
    // Comparing multisets also refuses figures that are told twice or not wanted at all. The faces
    // lie 60 to either side of the radius of 4000, hence 3940 and 4060.
    EXPECT_EQ(figures, (std::multiset<std::string>{"1000", "1500", "4000", "4500", "5000", "6000", "R 3940", "R 4060"}));
}

// The window reaches from 1000 to 2510. A column at 1700 stands in front of it, 400 before the
// axis of the wall, and must not split the width of 1510.
TEST_F(PlanOfGroundFloor, ElevationsTellWindowsApartFromWhatStandsBeforeThem) {
    system.NewModel();
    play({"action CreateConcretePanel", "keyin 0,0", "keyin 12000,0", "keyin 12000,0", "action Interrupt", "view3d 0 0",
          "action CutWithPolygon", "pick \"View_02 window_1\" 300 0 1000", "keyin 1000,0,900", "keyin 2510,0,900", "keyin 2510,0,2100",
          "keyin 1000,0,2100", "keyin 1000,0,900", "action Interrupt", "action CreateColumn", "keyin 1700,-400", "action Interrupt"});
    Open("GRID A");
    EXPECT_NE(applGetDrawingObjects().find(" 1510\n"), std::string::npos) << applGetDrawingObjects();
}

// The first cut reaches from 2000 to 3500 and the second from there to 4010, which leaves one
// opening of 2010. The edge they share at 3500 is no longer an edge of the wall, so a figure of
// 1500 would be wrong in plan and elevation alike.
TEST_F(PlanOfGroundFloor, ADoorThatASecondCutHasMadeWiderIsToldAsOneDoor) {
    system.NewModel();
    play({"action CreateConcretePanel", "keyin 0,0", "keyin 6000,0", "keyin 6000,0", "action Interrupt", "view3d 0 0"});
    for (const auto& [from, to] : {std::pair("2000", "3500"), {"3500", "4010"}}) {
        // Made into strings because the pair holds plain character pointers, which cannot be
        // joined with +.
        const std::string left = from, right = to;
        play({"action CutWithPolygon", "pick \"View_02 window_1\" 300 0 1000", "keyin " + left + ",0,0", "keyin " + right + ",0,0",
              "keyin " + right + ",0,2210", "keyin " + left + ",0,2210", "keyin " + left + ",0,0", "action Interrupt"});
    }
    for (const char* const view : {"PLAN +0", "GRID A"}) {
        Open(view);
        const std::string sheet = applGetDrawingObjects();
        EXPECT_NE(sheet.find(" 2010\n"), std::string::npos) << view << sheet;
        EXPECT_EQ(sheet.find(" 1500\n"), std::string::npos) << "where the first cut ended" << sheet;
        // The next round opens a drawing of its own, so this one is closed first.
        gr_close_drawing_and_editor();
    }
}

// The sill is at 900, the head at 2200 and the level above at 3000, so the figures are 900, 1300
// and 800. The steps in front of the wall end at other heights and must not take the place of
// these.
TEST_F(PlanOfGroundFloor, ElevationsTellTheHeightsOfWindowsBehindSteps) {
    system.NewModel();
    play({"action SelectAll",
          "action CreateGrid",
          "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
          "set dia_grid_dialog dia_grid_zcoord \"-450 450 3000\"",
          "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close",
          "action ConcretePanelProperties",
          "set diaConcretePanel profile 3000*200",
          "push diaConcretePanel ok",
          "action CreateConcretePanel",
          "keyin 0,0",
          "keyin 6000,0",
          "keyin 6000,0",
          "action Interrupt",
          "view3d 0 0",
          "action CutWithPolygon",
          "pick \"View_02 window_1\" 300 0 1000",
          "keyin 2000,0,900",
          "keyin 4000,0,900",
          "keyin 4000,0,2200",
          "keyin 2000,0,2200",
          "keyin 2000,0,900",
          "action Interrupt",
          "action StripFootingProperties",
          "set diaConcreteStripFooting profile 500*600",
          "push diaConcreteStripFooting ok",
          "action CreateStripFooting",
          "keyin 0,0,-250",
          "keyin 6000,0,-250",
          "keyin 6000,0,-250",
          "action Interrupt",
          "run acmd_create_part_by_two_points beam pos#1000:-600:3040;1000:3000:3040"});
    // Each step is a slab in front of the wall. The tops go down from -20 to -310, and the thicker
    // second one ends at the same depth as the third: -165 - 285 = -310 - 140 = -450, the lowest
    // level of the grid.
    const struct {
        int from, to, top;
        const char* thickness;
    } steps[] = {{3000, 4800, -20, "200"}, {4800, 5100, -165, "285"}, {5100, 5400, -310, "140"}};
    for (const auto& step : steps) {
        // Gives the corner of a step at the height of its top. The slab is set to lie behind its
        // points, so its thickness goes downwards from there.
        const auto corner = [&step](int x, int y) {
            return "keyin " + std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(step.top);
        };
        play({"action ConcreteSlabProperties", "set diaConcreteSlab profile " + std::string(step.thickness),
              "set diaConcreteSlab position_depth Behind", "push diaConcreteSlab ok", "action CreateConcreteSlab", corner(step.from, -1700),
              corner(step.to, -1700), corner(step.to, -120), corner(step.from, -120), corner(step.from, -1700), "action Interrupt"});
    }
    // The scale is set before Open, since it is meant for the drawing that Open creates.
    play({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok",
          "push gdraw_dial ok"});
    Open("GRID A");
    const std::string sheet = applGetDrawingObjects();
    for (const char* const figure : {" 900\n", " 1300\n", " 800\n"}) EXPECT_NE(sheet.find(figure), std::string::npos) << figure << sheet;
}

// Two cuts side by side from the floor make one door, whose width is told along the wall. A cut
// that begins above the floor is a window, so its edge towards the door stays.
TEST_F(PlanOfGroundFloor, TellsDoorsOfTwoCutsAlsoInWallsThatStandAskewOrAreRound) {
    struct Wall_s {
        const char *end, *radius;
        std::vector<const char*> cuts, figures;
    };
    // The second wall is 6000 long, as 4800 and 3600 are the sides of a right triangle with that
    // length. Its cuts begin at 1600,1200, which is 2000 along it, and end at 3360,2520, which is
    // 4200, so the door is 2200 wide and 1800 remain. In the first wall door and window are told
    // separately, as 1000 and 1200.
    const std::vector<Wall_s> walls{
        {"6000,0",
         "0",
         {"2000:0:0;3000:0:0;3000:0:2200;2000:0:2200", "3000:0:900;4200:0:900;4200:0:2200;3000:0:2200"},  // a window beside the door
         {" 2000\n", " 1000\n", " 1200\n", " 1800\n"}},
        {"4800,3600",
         "0",
         {"1600:1200:0;2400:1800:0;2400:1800:2200;1600:1200:2200", "2400:1800:0;3360:2520:0;3360:2520:2200;2400:1800:2200"},
         {" 2000\n", " 2200\n", " 1800\n"}},
        {"6000,0", "8000", {"2000:0:0;3000:0:0;3000:0:2200;2000:0:2200", "3000:0:0;4200:0:0;4200:0:2200;3000:0:2200"}, {" 2200\n"}}};
    for (const Wall_s& wall : walls) {
        // The first round has no model to close. The place of the wall in the list, from the
        // difference of the addresses, gives each model a name of its own.
        if (&wall != &walls.front()) system.CloseModel();
        system.NewModel("wall" + std::to_string(&wall - &walls.front()), false);
        play({"action ConcretePanelProperties", std::string("set diaConcretePanel radius ") + wall.radius, "push diaConcretePanel ok",
              "action CreateConcretePanel", "keyin 0,0", std::string("keyin ") + wall.end, std::string("keyin ") + wall.end,
              "action Interrupt"});
        // The wall is the part created last, so its id is at the back. The cuts name it by that id
        // and need no click in a view.
        const std::string part = std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
        for (const char* cut : wall.cuts) play({"run acmd_create_cut_with_polygon \"\" obj#" + part + " posc#" + cut});
        Open();
        const std::string sheet = applGetDrawingObjects();
        for (const char* figure : wall.figures) EXPECT_NE(sheet.find(figure), std::string::npos) << wall.end << figure << sheet;
        gr_close_drawing_and_editor();
    }
}

// The beam runs along y from 0 to 6000, so one of its ends looks north. Its drawing depends on
// which end that is, not on the exact angle.
TEST_F(PlanOfGroundFloor, ADrawingIsOutOfDateWhenAnotherEndOfItsPartLooksNorth) {
    system.NewModel();
    play({"action CreateBeam", "keyin 0,0,3000", "keyin 0,6000,3000", "action Interrupt", "action SelectAll", "action NumberModified",
          "action CreateAssemblyDrawings"});
    // Turns the beam about 0,3000, its own middle, so that it changes its direction but not its
    // place. The numbering afterwards comes before each look at the list.
    const auto turnBy = [](const std::string& angle) {
        play({"action SelectAll", "action MoveRotate", "set \"Move/rotate\" x0 0", "set \"Move/rotate\" y0 3000",
              "set \"Move/rotate\" rot_angle " + angle, "push \"Move/rotate\" dia_move_rotate_apply",
              "push \"Move/rotate\" dia_move_rotate_ok", "action SelectAll", "action NumberModified"});
    };
    // A single blank stands for no changes. If there is not exactly one drawing, the question mark
    // makes the first check fail.
    const auto changes = [] {
        gr_drawing_list_t drawings;
        return gr_get_all_drawings(drawings) == 1 ? std::string(drawings.front().changes) : "?";
    };
    turnBy("10");
    EXPECT_EQ(changes(), " ") << "its arrow points to the same end";
    // The turns add up: 10 and 170 make 180, so now the other end points north.
    turnBy("170");
    EXPECT_NE(changes(), " ");
}

// The long wall lies along y 0 and is 250 thick, so its face is at 125, where the other wall
// begins. That one ends at 4000, hence 4000 - 125 = 3875 and 5000 - 4000 = 1000. Its own face is
// at 6000 - 125 = 5875.
TEST_F(PlanOfGroundFloor, WallsAreSetOutByFacesAndEndsOnAnySheet) {
    system.NewModel();
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*250", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 0,0,0", "keyin 20000,0,0", "keyin 20000,0,0", "keyin 6000,125,0", "keyin 6000,4000,0",
          "keyin 6000,4000,0", "action Interrupt"});
    Open();
    const auto figures = [] {
        std::multiset<std::string> figures;
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line, kind, id, x, y, text; std::getline(lines, line);)
            if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "DIMENSION") figures.insert(text);
        return figures;
    };
    const std::multiset<std::string> before = figures();
    for (const char* figure : {"3875", "1000", "5875"}) EXPECT_TRUE(before.contains(figure)) << figure << '\n' << applGetDrawingObjects();
    play({"action DrawingProperties", "push gdraw_dial gr_gdraw_layout", "set gdl_dial gr_size_searching_mode Fixed",
          "set gdl_dial gr_dl_sheet A1", "push gdl_dial ok", "push gdraw_dial modify"});
    // Another size of sheet may move the dimensions, but what they tell has to remain the same,
    // including how often each figure occurs.
    EXPECT_EQ(figures(), before);
}

// The points are at -150 and 5850, and the offsets lengthen the part by 200 at both ends, to -350
// and 6050. So 350 is told before 0 and 1050 after 5000. Without the offsets it would be 150 and
// 850.
TEST_F(PlanOfGroundFloor, PartsAreSetOutWhereTheirEndOffsetsLetThemEnd) {
    const struct {
        std::string properties, dialog, create;
        std::vector<std::string> figures;
    } cases[] = {{"ConcretePanelProperties", "diaConcretePanel", "CreateConcretePanel", {"350", "1050"}},
                 {"PartProperties", "part_attrib", "CreateBeam", {"1050"}}};
    for (const auto& [properties, dialog, create, figures] : cases) {
        system.NewModel(create);
        play({"action " + properties, "set " + dialog + " dx1 -200", "set " + dialog + " dx2 200", "push " + dialog + " ok",
              "action " + create, "keyin 0,-150,0", "keyin 0,5850,0"});
        // A wall takes any number of points and ends when the last is repeated. A beam is complete
        // with its two points.
        if (create == "CreateConcretePanel") play({"keyin 0,5850,0"});
        play({"action Interrupt"});
        Open();
        const std::string sheet = applGetDrawingObjects();
        for (const std::string& figure : figures)
            EXPECT_NE(sheet.find(' ' + figure + '\n'), sheet.npos) << create << figure << '\n' << sheet;
        gr_close_drawing_and_editor();
    }
}

// The levels -0.20 and +0.00 are just 200 mm apart, too close for labels above each other. One of
// them is moved further out, while +3.20 stays in line with the one that has not been moved.
TEST_F(PlanOfGroundFloor, LabelsOfCloseLevelsStandOneBehindTheOther) {
    system.NewModel();
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"-200 200 3200\"",
          "set dia_grid_dialog dia_grid_ztext \"-0.20 +0.00 +3.20\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close", "action ColumnProperties", "set column_attrib bottom -500", "push column_attrib ok",
          "action CreateColumn", "keyin 0,0", "action Interrupt"});
    Open("GRID A");
    auto& all = *drawings::Drawings_i::Get();
    std::map<std::string, double> ends;
    for (const int id : all.GetObjectIds(GR_O_GRID_LINE)) {
        drGridLine_s line;
        const auto picture = all.CreatePresentation(*all.GetObjectById(id));
        // The left end of a line's picture, label included, tells how far out the label stands.
        if (picture && all.ReadRecord(id, line)) ends[line.text] = grprGetExtrema(*picture).min.x;
    }
    ASSERT_EQ(ends.size(), 4u) << applGetDrawingObjects();
    constexpr double label = 10;
    // The distance has to be more than a label is wide, and either of the two may be the one that
    // moves.
    EXPECT_GT(std::abs(ends.at("+0.00") - ends.at("-0.20")), label);
    EXPECT_NEAR(ends.at("+3.20"), std::max(ends.at("+0.00"), ends.at("-0.20")), 0.1) << "has room where it is";
}

namespace {

struct Plan_s {  // where on the sheet places of the model lie, at 1:50
    Place_s zero;
    Plan_s() {
        std::istringstream lines(applGetDrawingObjects());
        for (std::string line, kind, id, x, y, text; std::getline(lines, line);) {
            if (!(std::istringstream(line) >> kind >> id >> x >> y >> text) || kind != "GRID_LINE") continue;
            if (text == "1") zero.x = std::stod(x);
            if (text == "A") zero.y = std::stod(y);
        }
    }
    std::string Click(double x, double y) const { return clickAt(zero.x + x / 50, zero.y + y / 50); }
};

size_t countOf(const std::string& kind) { return placesOf(kind).size(); }

}  // namespace

namespace {

// The line of the section is at y 1500 and its box reaches from -500 to 4500, so the column at 0,0
// lies in the box but on the other side of the line from the two at 3000. Shown returns how many
// parts the section adds to the sheet, walls included.
struct SectionWithOneColumnBeforeItsLine : PlanOfGroundFloor {
    size_t Shown(const std::string& creation, const std::vector<std::string>& wall = {}) {
        system.NewModel();
        play(wall);
        play({creation, "keyin 0,0", "keyin 0,3000", "keyin 6000,3000", "action Interrupt"});
        Open();
        const Plan_s plan;
        const size_t before = countOf("DRAWING_PART");
        play({"action CutView", plan.Click(-500, 1500), plan.Click(6500, 1500), plan.Click(-500, -500), plan.Click(6500, 4500),
              clickAt(170, 40), "action Interrupt"});
        return countOf("DRAWING_PART") - before;
    }
};

}  // namespace

// The two columns that the section looks at. The third one, behind the line, is left out although
// the box holds it.
TEST_F(SectionWithOneColumnBeforeItsLine, LeavesOutConcrete) { EXPECT_EQ(Shown("action CreateConcreteColumn"), 2u); }
TEST_F(SectionWithOneColumnBeforeItsLine, ShowsSteelInItsBox) { EXPECT_EQ(Shown("action CreateColumn"), 3u); }
// The same number as above but with other parts: the wall, which the line crosses at 3000,1500,
// and two columns instead of three.
TEST_F(SectionWithOneColumnBeforeItsLine, LeavesOutSteelWhereItCutsWalls) {
    EXPECT_EQ(Shown("action CreateColumn", {"action CreateConcretePanel", "keyin 3000,0", "keyin 3000,3000", "keyin 3000,3000"}), 3u);
}

// The beam counts as a stair because of its name. It begins at y 700, which the plan has to tell.
// Where the section cuts it, at y 3000, it has risen to (3000 - 700) / 4000 * 3000 = 1725.
TEST_F(PlanOfGroundFloor, StairsAreSetOutAndASectionMarksWhatItShows) {
    system.NewModel();
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,5000", "action Interrupt", "action PartProperties",
          "set part_attrib name STRINGER", "push part_attrib ok", "action CreateBeam", "keyin 3000,700,0", "keyin 3000,4700,3000",
          "action Interrupt"});
    Open();
    EXPECT_NE(applGetDrawingObjects().find(" 700\n"), std::string::npos) << applGetDrawingObjects();

    const Plan_s plan;
    const size_t parts = countOf("DRAWING_PART"), marks = countOf("MARK");
    play({"action CutView", plan.Click(-500, 3000), plan.Click(6500, 3000), plan.Click(-500, 3000), plan.Click(6500, 6000),
          clickAt(170, 40), "action Interrupt"});
    // The column at 6000,5000 and the stair. The column at 0,0 is on the other side of the line
    // and outside the box.
    EXPECT_EQ(countOf("DRAWING_PART"), parts + 2) << "as high as the column, with the stair that is above the plan there";
    EXPECT_EQ(countOf("MARK"), marks + 2);
}

// The wall ends at 2700, but the slab lies on its points at 2600 and is 300 thick, so it reaches
// up to 2900. A section as high as the wall alone would cut through the slab.
TEST_F(PlanOfGroundFloor, ASectionShowsTheFloorAboveItsStoreyWhole) {
    system.NewModel();
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*200", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 0,0,0", "keyin 6000,0,0", "keyin 6000,0,0", "action Interrupt",
          "action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Front",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,100,2600", "keyin 6000,100,2600", "keyin 6000,4000,2600",
          "keyin 0,4000,2600", "keyin 0,100,2600", "action Interrupt"});
    Open();
    const Plan_s plan;
    play({"action CutView", plan.Click(3000, -500), plan.Click(3000, 4500), plan.Click(3000, -500), plan.Click(5000, 4500),
          clickAt(330, 60), "action Interrupt"});
    drView_s section;
    ASSERT_TRUE(drawings::Drawings_i::Get()->ReadRecord(drawings::Drawings_i::Get()->GetViews().back(), section));
    EXPECT_GT(section.box.max.y - section.box.min.y, 2900);
}

// The slab is 12400 long, so a dimension to one of its far edges would run out of the detail and
// across the sheet. It has to start at the frame instead.
TEST_F(PlanOfGroundFloor, DimensionsOfADetailBeginAtItsFrame) {
    system.NewModel();
    play({"action ConcreteSlabProperties", "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin -200,-200,0",
          "keyin 12200,-200,0", "keyin 12200,5200,0", "keyin -200,5200,0", "keyin -200,-200,0", "action Interrupt", "action CreateColumn",
          "keyin 6000,5000", "action Interrupt"});
    Open();
    const Plan_s plan;
    const std::vector<int> before = drawings::Drawings_i::Get()->GetObjectIds(GR_O_DIMENSION);
    play({"action DetailView", plan.Click(6000, 5000), plan.Click(6500, 5000), plan.Click(6600, 5500), clickAt(350, 100),
          "action Interrupt"});
    auto& all = *drawings::Drawings_i::Get();
    size_t told = 0;
    // Only the dimensions in the world of the detail, as those of the plan may well be longer.
    for (const int id : all.GetObjectIds(GR_O_DIMENSION, all.GetWorldOfView(all.GetViews().back()))) {
        const auto picture = all.CreatePresentation(*all.GetObjectById(id));
        if (!picture) continue;
        ++told;
        const geometry::Extrema_c extent = grprGetExtrema(*picture);
        // The detail reaches 500 to either side of its middle, which is 100 on the sheet at 1:10.
        // The rest is room for what a dimension draws beyond its ends.
        constexpr double ofDetail = 100, around = 60;
        EXPECT_LT(extent.max.x - extent.min.x, ofDetail + around);
    }
    // Without this the test would pass with no dimensions in the detail at all.
    EXPECT_GE(told, 1u) << applGetDrawingObjects();
}

// A steel column stands on a concrete one, and the detail is about where they meet. The height of
// the concrete column belongs to the elevation and must not be told again here.
TEST_F(PlanOfGroundFloor, ADetailTellsTheJointAndNotTheBuildingAround) {
    system.NewModel();
    play({"action ConcreteColumnProperties",
          "set diaConcreteColumn profile 500*500",
          "set diaConcreteColumn bottom 0",
          "set diaConcreteColumn top 2000",
          "push diaConcreteColumn ok",
          "action CreateConcreteColumn",
          "keyin 0,0",
          "action Interrupt",
          "action ColumnProperties",
          "set column_attrib profile HEA200",
          "set column_attrib bottom 2000",
          "set column_attrib top 3600",
          "push column_attrib ok",
          "action CreateColumn",
          "keyin 0,0",
          "action Interrupt",
          "action SelectAll",
          "action AutoConnection",
          "push diaAutoConnection connect",
          "push diaAutoConnection close"});
    Open("GRID A");
    const Place_s zero = crossingOf("1", "+0");
    const auto click = [&zero](double x, double z) { return clickAt(zero.x + x / 50, zero.y + z / 50); };
    auto& all = *drawings::Drawings_i::Get();
    const std::vector<int> before = all.GetObjectIds(GR_O_DIMENSION);
    play({"action DetailView", click(0, 2000), click(500, 2000), click(900, 2300), clickAt(300, 100), "action Interrupt"});
    std::multiset<long> told;
    // Leaves out the dimensions that the elevation had before the detail was made. The lengths are
    // rounded to whole millimetres so that they can be compared exactly.
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; !std::ranges::count(before, id) && all.ReadRecord(id, d)) told.insert(std::lround(drToldLength(d)));
    // An HEA200 is 190 deep, so it takes 95 to each side of the axis. The concrete column is 500
    // wide, 250 to each side, which leaves 250 - 95 = 155.
    EXPECT_EQ(told, (std::multiset<long>{155, 95, 95, 155}))
        << "the steel column on the concrete one from their axis, not how high that is\n"
        << applGetDrawingObjects();
}

// Four beams and a slab meet at the top of the column, and all parts of the connections get marks,
// so there is little room left. The words may stand anywhere but on the column.
TEST_F(PlanOfGroundFloor, MarksOfADetailStandBesideItsJoint) {
    system.NewModel();
    play({"action ColumnProperties",
          "set column_attrib profile HEA120",
          "set column_attrib top 1500",
          "push column_attrib ok",
          "action CreateColumn",
          "keyin 0,5000",
          "action PartProperties",
          "set part_attrib profile IPE160",
          "push part_attrib ok",
          "action CreateBeam",
          "keyin 0,5000,1500",
          "keyin 0,6500,1500",
          "keyin 0,5000,1500",
          "keyin 0,3500,1500",
          "action Interrupt",
          "action PartProperties",
          "set part_attrib profile IPE240",
          "push part_attrib ok",
          "action CreateBeam",
          "keyin 0,5000,1500",
          "keyin 1000,5000,1500",
          "keyin -1000,5000,1500",
          "keyin 0,5000,1500",
          "action Interrupt",
          "action ConcreteSlabProperties",
          "set diaConcreteSlab position_depth Front",
          "push diaConcreteSlab ok",
          "action CreateConcreteSlab",
          "keyin -1000,4000,1500",
          "keyin 1000,4000,1500",
          "keyin 1000,6000,1500",
          "keyin -1000,6000,1500",
          "keyin -1000,4000,1500",
          "action SelectAll",
          "action AutoConnection",
          "push diaAutoConnection connect",
          "push diaAutoConnection close",
          "action GADrawingProperties",
          "push gdraw_dial gr_gdraw_view",
          "set gdv_dial gr_dv_main_scale 50",
          "push gdv_dial ok",
          "push gdraw_dial gr_gdraw_pmark",
          "set gdpm_dial for_sec Yes",
          "set gdpm_dial gr_mark_tab_page_option \"Secondary parts\"",
          "set gdpm_dial gr_content_en 1",
          "select gdpm_dial gr_mark_elements \"Part position\"",
          "push gdpm_dial gr_add_element",
          "select gdpm_dial gr_mark_elements Profile",
          "push gdpm_dial gr_add_element",
          "push gdpm_dial ok",
          "push gdraw_dial gr_gdraw_smark",
          "set gdsm_dial create Yes",
          "set gdsm_dial in_all_views Yes",
          "push gdsm_dial ok",
          "push gdraw_dial ok"});
    // The joint is at y 5000, on line B. The settings for marks come before this, as the drawing
    // is created with them.
    Open("GRID B");
    const Place_s zero = crossingOf("1", "+0");
    const auto click = [&zero](double x, double z) { return clickAt(zero.x + x / 50, zero.y + z / 50); };
    play({"action DetailView", click(0, 1375), click(420, 1375), click(800, 2500), clickAt(200, 130), "action Interrupt"});
    auto& all = *drawings::Drawings_i::Get();
    const int detail = all.GetWorldOfView(all.GetViews().back());
    const auto pictureOf = [&all](int id) { return all.CreatePresentation(*all.GetObjectById(id)); };
    // The column was created first, so it has the first id. Its picture is taken in the detail,
    // not in the elevation, so that it can be compared with the marks there.
    const auto column = grprGetExtrema(*pictureOf(all.GetDrawingObjectOf(productmodel::Structural().ObjectIds(DB_PART).front(), detail)));
    size_t words = 0;
    for (const int id : all.GetObjectIds(GR_O_MARK, detail))
        grprForEach(*pictureOf(id), [&](const grprPrimitive_c& piece, auto*) {
            // Only the words are checked. The other pieces of a mark, such as a line that leads to
            // its part, may touch the column.
            if (!dynamic_cast<const grprTextPrimitive_ci*>(&piece)) return;
            EXPECT_FALSE(column.Overlaps(grprGetExtrema(piece))) << applGetDrawingObjects();
            ++words;
        });
    // Makes sure that words were there to check, as the loop alone would accept a detail without
    // marks.
    EXPECT_GT(words, 10u);
}

// One long wall and two that stand against it. Just the one at y 5000 becomes thicker, so clouds
// may appear at its faces and nowhere else.
TEST_F(PlanOfGroundFloor, OnlyAWallThatHasChangedGetsClouds) {
    system.NewModel();
    const auto build = [](const std::string& from, const std::string& to) {
        play({"action CreateConcretePanel", "keyin " + from, "keyin " + to, "keyin " + to, "action Interrupt"});
    };
    play({"action ConcretePanelProperties", "set diaConcretePanel profile 3000*200", "push diaConcretePanel ok"});
    // The long wall is 200 thick, so its face is at x 100, where the other two begin.
    build("0,-100,0", "0,15100,0");
    build("100,5000,0", "4000,5000,0");
    build("100,10000,0", "4000,10000,0");
    Open();
    // Collects the heights on the plan, y, of the clouds on all dimensions. As this is a set,
    // several clouds at one height count once.
    const auto signedPlaces = [] {
        std::set<long> places;
        for (const int id : drawings::Drawings_i::Get()->GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; drawings::Drawings_i::Get()->ReadRecord(id, d))
                for (const Vector_c& cloud : d.clouds) places.insert(std::lround(cloud.y));
        return places;
    };
    EXPECT_TRUE(signedPlaces().empty()) << "it is drawn for the first time";
    // The second wall that was built, the one at y 5000.
    const int wall = productmodel::Structural().ObjectIds(DB_PART).at(1);
    play({"action SaveDrawing", "action CloseDrawing", "objects " + std::to_string(wall), "action ConcretePanelProperties",
          "set diaConcretePanel profile 3000*240", "push diaConcretePanel modify", "push diaConcretePanel cancel", "action NumberModified",
          "action DrawingList", "select Drawing_selection dia_draw_select_list 1", "action UpdateDrawing", "action OpenDrawing"});
    // The wall has grown from 200 to 240, so its faces are now 120 from the axis: 5000 - 120 and
    // 5000 + 120.
    EXPECT_EQ(signedPlaces(), (std::set<long>{4880, 5120}));
}

// A longer grid alone changes nothing in the drawing. A column in the new part does, and the
// update has to widen the view so that it is shown.
TEST_F(PlanOfGroundFloor, ABayMoreIsToldAndShown) {
    system.NewModel();
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    Open();
    const auto list = [] {
        gr_drawing_list_t drawings;
        gr_get_all_drawings(drawings);
        return drawings;
    };
    // Eight bays of 6000 put the last of the nine lines at 48000, where the new column will stand.
    play({"action SaveDrawing", "action CloseDrawing", "action SelectAll", "action CreateGrid",
          "set dia_grid_dialog dia_grid_xcoord \"0 8*6000\"", "set dia_grid_dialog dia_grid_xtext \"1 2 3 4 5 6 7 8 9\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    EXPECT_EQ(std::string(list().front().changes), " ") << "nothing is built there";
    play({"action CreateColumn", "keyin 48000,0", "action Interrupt", "action NumberModified"});
    EXPECT_NE(std::string(list().front().changes), " ");
    play({"action DrawingList", "select Drawing_selection dia_draw_select_list 1", "action UpdateDrawing", "action OpenDrawing"});
    EXPECT_EQ(countOf("DRAWING_PART"), 3u);
    EXPECT_EQ(std::string(list().front().changes).find("Parts"), std::string::npos);
    // This drawing is made from the existing view of the model, without creating the views along
    // the grid again as Open does.
    play({"action CloseDrawing", "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
          "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create"});
    EXPECT_EQ(countOf("DRAWING_PART"), 3u) << "the view of the model has grown, too";
}

// Exports the plan and reads the file to see whether the parts lie at their coordinates in the
// model, also if the building stands at an angle to the axes.
TEST_F(PlanOfGroundFloor, HasTheCoordinatesOfTheModelWhereItIsExportedInFullSize) {
    for (const int degrees : {0, 30}) {  // by which the building is turned
        system.NewModel("turned" + std::to_string(degrees));
        const std::string along = "keyin !5000<" + std::to_string(degrees), across = "keyin !5000<" + std::to_string(degrees + 90);
        // For the turned building the grid is deleted and made anew in a work plane whose axes are
        // given by two points, 5000 away at the angle and at 90 degrees more. The columns are then
        // keyed in within that plane.
        if (degrees)
            play({"action SelectAll", "answer Delete 1", "key 46", "action WorkPlaneByThreePoints", "keyin !0,0,0", along, across,
                  "action CreateGrid", "push dia_grid_dialog grid_create", "push dia_grid_dialog grid_close"});
        play({"action ColumnProperties", "set column_attrib profile HEA300", "push column_attrib ok", "action CreateColumn", "keyin 6000,0",
              "keyin 12000,5000", "action Interrupt"});
        Open();
        // The division comes before the additions, so system first makes a path of the name and
        // the rest is appended to it.
        const std::string file = system / "plan" + std::to_string(degrees) + ".dxf";
        // The option for paper space is switched off again after the export, so that it does not
        // stay set in the dialog.
        play({"action SaveDrawing", "action CloseDrawing", "action DrawingList", "push Drawing_selection select_all",
              "action ExportDrawings", "set diaExportDrawings chkUsePaperSpace 1", "set diaExportDrawings textFileName " + file,
              "push diaExportDrawings export", "set diaExportDrawings chkUsePaperSpace 0", "push diaExportDrawings close"});
        std::ifstream in(file);
        geometry::Extrema_c parts;
        Vector_c p;
        std::string layer;
        // A DXF file is made of pairs of lines, a code and its value. Code 8 is the layer, 10 and
        // 11 are x, 20 and 21 the y that belongs to them. As x comes before y, the point is
        // complete when y is read.
        for (std::string code, value; std::getline(in, code) && std::getline(in, value);) {
            const int number = std::atoi(code.c_str());
            if (number == 8) layer = value;
            if (number == 10 || number == 11) p.x = std::atof(value.c_str());
            // The layers of part marks begin with the same word but are left out, as their text
            // would widen the extent.
            if ((number == 20 || number == 21) && layer.starts_with("Part") && !layer.starts_with("Part mark")) {
                p.y = std::atof(value.c_str());
                parts.Add(p);
            }
        }
        // The columns are alike and turned alike, so the middle of their common extent is the
        // middle between them, whatever their profile. For 30 degrees that is 9000 * 0.866 - 2500
        // * 0.5 = 6544 in x and 4500 + 2165 = 6665 in y.
        const double angle = degrees * std::numbers::pi / 180, x = 9000, y = 2500;  // between both columns
        EXPECT_NEAR((parts.min.x + parts.max.x) / 2, x * std::cos(angle) - y * std::sin(angle), 1);
        EXPECT_NEAR((parts.min.y + parts.max.y) / 2, x * std::sin(angle) + y * std::cos(angle), 1);
    }
}

// A part that reaches above a lower plan is seen in a plan further up. Above the highest one there
// is none left, so only there does the column up to 9000 have to be reported.
TEST_F(PlanOfGroundFloor, OnlyOfTheHighestPlanItIsToldWhatReachesAboveIt) {
    system.NewModel();
    play({"action CreateColumn", "keyin 0,0", "action Interrupt", "action ColumnProperties", "set column_attrib top 9000",
          "answer \"Objects outside work area\" 1", "push column_attrib ok", "action CreateColumn", "keyin 6000,0", "action Interrupt"});
    Open();
    std::map<std::string, std::string> told;
    for (const applView_t& view : applReadAllViewRows()) told[view.name] = gr_left_out_above({view.id});
    EXPECT_EQ(told["PLAN +0"], "");
    // A find that returns 0 means that the text begins with this sentence, so more may follow it.
    EXPECT_EQ(told["PLAN +7200"].find("Parts that reach higher than PLAN +7200 shows: 1."), 0u) << told["PLAN +7200"];
}
