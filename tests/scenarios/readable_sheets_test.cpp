// Drawings go out as they come: nobody has to push figures apart, or to check whether a dimension ends at something.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <initializer_list>
#include <map>
#include <numbers>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/classes/view.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/making/plan_levels.h"
#include "plana/making/room.h"
#include "plana/presentation.h"
#include "plana/records/grids.h"
#include "plana/records/objects.h"
#include "plana/view_map.h"
#include "shell/startup/appl_script.h"
#include "support/arcs.h"
#include "support/folders.h"
#include "support/steps.h"

namespace {

// Models are built and drawings made by script lines given to Do and Play; after that the records
// and pictures of the open drawing are read back and compared. A test first models, then opens a
// sheet by OpenDrawingOf or Open, and only then asks Tells, TimesTold or Texts, since these look
// at whatever drawing is open at that moment. The helpers are static, so lambdas without a capture
// can call them as well.
class ReadableSheets : public Steps {
protected:
    // Coordinates are written as in the dialog: the first is a place, those after it are distances
    // from the line before. So "0 9000 6000" gives lines at 0, 9000 and 15000, and "0 5*5400" goes
    // on to 27000. For heights, "-1800 1800 3200" means -1800, 0 and 3200. The values hold blanks,
    // hence the quotes round them. The work area is fitted last, to the lines as they are by then.
    static void SetGrid(const std::string& x, const std::string& y, const std::string& z = "0") {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"" + x + '"',
            "set dia_grid_dialog dia_grid_ycoord \"" + y + '"', "set dia_grid_dialog dia_grid_zcoord \"" + z + '"',
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action FitWorkArea"});
    }
    // Numbers the parts, makes the views of the grid lines and then one drawing of the view named
    // here, in this order, because the list in the dialog can offer a view only once it exists.
    // The names follow the grid: "GRID A" is the line at the first y, "GRID B" at the second,
    // "GRID 1" the one at the first x, and "PLAN +0" lies at level 0.
    static void OpenDrawingOf(const std::string& view) {
        Do({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
            "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
            "select \"Create GA-drawing\" dia_view_name_list \"" + view + '"', "push \"Create GA-drawing\" create",
            "push \"Create GA-drawing\" close"});
        // The key is fixed, so this opens the first general drawing of the model even when the
        // call has just made a second. A test that wants the later one has to call Open with "G
        // [2]" itself, and a loop has to begin a new model for each round.
        Open("G   [1]");
    }
    // A failed ASSERT_TRUE leaves just this helper and not the test that called it, so the checks
    // after it still run and may fail as well. The key in the message then tells which sheet was
    // missing. A backslash in a key, as in "A [A\\1]", is a single one once the compiler has read
    // it.
    static void Open(const char* key) { ASSERT_TRUE(All().OpenDrawing(All().FindDrawing(key), 3)) << key; }
    static drawings::Drawings_i& All() { return *drawings::Drawings_i::Get(); }
    static bool Tells(double length) { return TimesTold(length) > 0; }
    // Counts records and not written figures: a dimension that is told together with its equal
    // neighbours still counts by itself. A length fits if it is less than 0.5 away, so 37.7
    // accepts 37.3 as well as 38.1. Two figures that a test must tell apart therefore have to
    // differ by more than that. The count takes in every view of the open drawing.
    static long TimesTold(double length) {
        return std::ranges::count_if(All().GetObjectIds(GR_O_DIMENSION), [&](int id) {
            drDimension_s d;
            // A record that cannot be read counts as no match, and the order of the two conditions
            // keeps an unread one from being measured.
            return All().ReadRecord(id, d) && std::abs(drToldLength(d) - length) < 0.5;
        });
    }
    // Collects the boxes of the texts and the line segments of the dimensions in the open drawing,
    // and compares each box with the lines of other sets. Lines of the figure's own set are left
    // out, as a figure stands right beside its own dimension line and extension lines.
    static void ExpectFiguresClearOfLines() {  // of other chains
        // Serves for texts and for lines alike: a text fills the box and leaves the two points
        // empty, a line does the reverse. The set is what both have in common and what the
        // comparison goes by.
        struct Piece_s {
            int set;
            drawings::Rect_s text;
            Vector_c from, to;
        };
        std::vector<Piece_s> figures, lines;
        // A dimension may have no picture of its own, for instance when it is told with its
        // neighbours, so the pointer is tested before the pieces are visited.
        for (const int id : All().GetObjectIds(GR_O_DIMENSION))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    // The set is asked for by the dimension and not by the piece, so each text and
                    // line of one dimension gets the same number, and dimensions of one chain
                    // share it.
                    const int set = All().GetDimensionSetOf(id);
                    const auto box = grprGetExtrema(piece);
                    if (dynamic_cast<const grprTextPrimitive_ci*>(&piece))
                        figures.push_back({set, {box.min.x, box.min.y, box.max.x, box.max.y}, {}, {}});
                    if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
                        lines.push_back({set, {}, line->m_Start, line->m_End});
                });
        // A text box that is higher than it is wide counts as written upright: a figure of four
        // digits turned by 90 degrees is much higher than wide.
        const auto isUpright = [](const Piece_s& figure) { return figure.text.Height() > figure.text.Width(); };
        // Without this the check below could pass on a sheet that has no upright figure at all,
        // and would then say nothing about the case it is meant for.
        EXPECT_TRUE(std::ranges::any_of(figures, isUpright));
        for (const Piece_s& figure : figures)
            EXPECT_TRUE(std::ranges::none_of(
                lines, [&](const Piece_s& line) { return line.set != figure.set && figure.text.IsCrossedBy(line.from, line.to); }))
                << figure.text.x0 << ' ' << figure.text.y0;
    }
    // Gives the texts of one kind of object, with a line break after each. Tests rely on that
    // break: "2x\n" finds a text that ends there, and "1010\n" cannot be the beginning of a longer
    // figure. It does not guard the front, where "65\n" would also fit the end of 165; a test that
    // cares puts a break before the whole and searches for "\n65\n".
    static std::string Texts(int type) {
        std::string texts;
        for (const int id : All().GetObjectIds(type))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) texts += text->m_Text + '\n';
                });
        // Stays empty if the drawing has no such object or none with a text, which is what a test
        // compares with when a mark has to be gone.
        return texts;
    }
};

}  // namespace

// The slab is 320 thick and hangs below level 0, so its underside is at -320. The beam is drawn
// along -280 but set 40 deeper, which brings its top to -320 too. A section that measured to the
// reference line would tell 280, a place inside the concrete.
TEST_F(ReadableSheets, MeasureABeamWhereItIsAndNotItsReferenceLine) {
    SetGrid("0 6000", "0 6000");
    Do({"action ConcreteSlabProperties",
        "set diaConcreteSlab profile 320",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin 0,0,0",
        "keyin 6000,0,0",
        "keyin 6000,6000,0",
        "keyin 0,6000,0",
        "keyin 0,0,0",
        "action Interrupt",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 280*400",
        "set diaConcreteBeam position_depth Behind",
        "set diaConcreteBeam value_position_depth 40",
        "push diaConcreteBeam ok",
        "action CreateConcreteBeam",
        "keyin 0,0,-280",
        "keyin 6000,0,-280",
        "action Interrupt"});
    // Line A runs along y = 0, where the beam lies, so the section shows the beam from the side
    // with the slab on top of it.
    OpenDrawingOf("GRID A");
    EXPECT_TRUE(Tells(320)) << "the slab, to the top of the beam";
    EXPECT_FALSE(Tells(280)) << "in the middle of the slab";
}

// The same building is made in two ways. A slab of 260 placed by its middle reaches from 130 to
// -130, and a beam hanging from -130 begins right there. A slab hanging from 0 reaches to -260,
// and a beam 500 high with its middle at -510 has its top at -510 + 250 = -260. Both times the
// thickness has to be told, and no distance to a middle or to a drawn line.
TEST_F(ReadableSheets, MeasureSectionsAtFacesHoweverThePartsWerePlaced) {
    for (const auto& [slab, beam, level] : {std::tuple("Middle", "Behind", "-130"), std::tuple("Behind", "Middle", "-510")}) {
        // A fresh model for each round, named by how the slab is placed. Without it the second
        // round would add its parts to the first ones, and OpenDrawingOf would open the drawing of
        // the first round again.
        system.NewModel(slab);
        SetGrid("0 6000", "0 6000");
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 260", std::string("set diaConcreteSlab position_depth ") + slab,
            "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,0", "keyin 6000,0,0", "keyin 6000,6000,0", "keyin 0,6000,0",
            "keyin 0,0,0", "action Interrupt", "action ConcreteBeamProperties", "set diaConcreteBeam profile 500*300",
            std::string("set diaConcreteBeam position_depth ") + beam, "push diaConcreteBeam ok", "action CreateConcreteBeam",
            std::string("keyin 0,0,") + level, std::string("keyin 6000,0,") + level, "action Interrupt"});
        OpenDrawingOf("GRID A");
        EXPECT_TRUE(Tells(260)) << slab;
        // 130 is half the slab, from its middle to a face, and 510 is the depth at which the
        // second beam was drawn. Either would show that a reference line was taken for an edge.
        for (const double wrong : {130, 510}) EXPECT_FALSE(Tells(wrong)) << slab << ' ' << wrong;
    }
}

// The slab takes up 0 to -160. One beam has its top at -160 and the other at -300, so along line B
// the levels are 0, -160 and -300, with 160 and 140 between them. On paper that is little more
// than the height of a figure, and both still have to be told.
TEST_F(ReadableSheets, MeasureSectionsWhoseLevelsLieCloseTogether) {
    SetGrid("0 7200", "0 5400");
    // A command for beams goes on until it is interrupted: the four points at the end make two
    // beams, the first along y at x = 0, the second along x at y = 5400.
    Do({"action ConcreteSlabProperties",
        "set diaConcreteSlab profile 160",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin 0,0,0",
        "keyin 7200,0,0",
        "keyin 7200,5400,0",
        "keyin 0,5400,0",
        "keyin 0,0,0",
        "action Interrupt",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 300*300",
        "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok",
        "action CreateConcreteBeam",
        "keyin 0,0,-160",
        "keyin 0,5400,-160",
        "keyin 0,5400,-300",
        "keyin 7200,5400,-300",
        "action Interrupt"});
    OpenDrawingOf("GRID B");
    for (const double height : {160, 140}) EXPECT_TRUE(Tells(height)) << height;
}

// Puts slabs and footings side by side at many different depths, so that the heights in the
// section crowd at the same places, and then checks for each height that its figure stands next to
// the stretch it measures.
TEST_F(ReadableSheets, WriteNoHeightBesideAnotherStretchThanItsOwn) {  // also where a higher storey leaves room for all of them
    SetGrid("0 24000", "0 6000", "-1800 1800 3200");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab position_depth Behind", "set diaConcreteSlab profile 300",
        "push diaConcreteSlab ok", "answer \"Objects outside\" 1"});
    for (const auto& [x, z] : {std::pair("9000", "-1800"), std::pair("12000", "900"), std::pair("15000", "0")}) {
        // Each slab is a strip of 2000 by 1000 across the line y = 0. The end is found by reading
        // the x as a number and adding 2000, so "9000" goes on to "11000"; the level is kept as
        // text and hung on to each corner.
        const std::string from = std::string("keyin ") + x, to = "keyin " + std::to_string(std::stoi(x) + 2000),
                          level = std::string(",") + z;
        Do({"action CreateConcreteSlab", from + ",-500" + level, to + ",-500" + level, to + ",500" + level, from + ",500" + level,
            from + ",-500" + level, "action Interrupt"});
    }
    // Place, top and bottom of five footings. They are 700, 700, 500, 780 and 430 high, but no two
    // have the same top, so their stretches overlap in height without being equal.
    for (const auto& [x, top, bottom] :
         {std::array{"0", "-30", "-730"}, std::array{"3000", "-630", "-1330"}, std::array{"6000", "-330", "-830"},
          std::array{"18000", "-150", "-930"}, std::array{"21000", "-500", "-930"}})
        Do({"action PadFootingProperties", std::string("set diaConcretePadFooting top ") + top,
            std::string("set diaConcretePadFooting bottom ") + bottom, "push diaConcretePadFooting ok", "action CreatePadFooting",
            std::string("keyin ") + x + ",0", "action Interrupt"});
    // The scale is fixed at 1:100, so that the sizes on paper do not depend on what the program
    // would choose: a slab of 300 is 3 mm high there, less than the row of 4 mm that the check
    // allows beside it.
    Do({"action ColumnProperties", "set column_attrib top 3000", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
        "action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100",
        "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("GRID A");
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), view));
    // The record holds points in the model and the pictures are on paper. This map turns the one
    // into the other, so both can be compared below.
    const drawings::ViewMap_c map(view);
    int heights = 0;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        // The direction is the one in which the dimension line is set off from what it measures.
        // Where it points sideways the dimension tells a height. Those with other than two points
        // are passed over, as they have no single stretch.
        if (!All().ReadRecord(id, d) || std::abs(d.direction.x) < 0.9 || d.points.size() != 2) continue;
        // Counted before the picture is looked at, so heights that are told together with their
        // neighbours add to the number that is asked for at the end.
        ++heights;
        // The braces matter: std::minmax of a list returns its two values by copy. Given two plain
        // arguments it would return references, here to temporaries that end with this statement.
        const auto [low, high] = std::minmax({map.ToPaper(d.points[0]).y, map.ToPaper(d.points[1]).y});
        const auto tree = All().CreatePresentation(*All().GetObjectById(id));
        if (!tree) continue;  // told with its equal neighbours
        // The two bindings are copied into variables of the lambda by name, as not every compiler
        // lets a lambda capture structured bindings by the default alone.
        grprForEach(*tree, [&, low = low, high = high](const grprPrimitive_c& piece, auto*) {
            constexpr double row = 4;
            const auto box = grprGetExtrema(piece);
            if (!dynamic_cast<const grprTextPrimitive_ci*>(&piece)) return;
            // The text has to overlap the stretch after that was made longer by a row at both
            // ends. A height of 300 is 3 mm on paper at 1:100, so the text has to touch a band of
            // 4 + 3 + 4 = 11 mm. This leaves room for a figure just above or below a short
            // stretch, but not for one beside the next stretch.
            EXPECT_TRUE(box.min.y < high + row && box.max.y > low - row) << drToldLength(d) << " at " << box.min.y << ", not " << low;
        });
    }
    // Guards against a section that tells few heights or none, where the loop above would have had
    // nothing to find fault with.
    EXPECT_GT(heights, 10);
}

// The opening is a rectangle of 2000 by 3000 turned by 30 degrees, so its four corners differ in x
// and in y. From left to right they lie at 2500, 4000, 4232 and 5732 in a slab of 12000, which
// leaves 2500, 1500, 232, 1500 and 6268 between them.
TEST_F(ReadableSheets, SetOutEachCornerOfAnOpeningThatStandsAskew) {
    SetGrid("0 12000", "0 10000");
    Do({"action CreateConcreteSlab", "keyin 0,0", "keyin 12000,0", "keyin 12000,10000", "keyin 0,10000", "keyin 0,0",
        "action CutWithPolygon", "pick \"View_01 window_1\" 6000 0 0", "keyin 4000,3000", "keyin 5732,4000", "keyin 4232,6598",
        "keyin 2500,5598", "keyin 4000,3000", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    // The last four belong to the other direction: the corners lie at 3000, 4000, 5598 and 6598 of
    // 10000, hence 3000, 1000, 1598, 1000 and 3402. The small step of 232 is the one that is
    // easily lost.
    for (const double distance : {2500, 1500, 232, 6268, 3000, 1000, 1598, 3402}) EXPECT_TRUE(Tells(distance)) << distance;
}

// A footing of 1200 by 1400 that is keyed in at a crossing of the grid has its middle there, so
// its faces are 600 and 700 away from the two lines.
TEST_F(ReadableSheets, SetOutFootingsAsTheirDialogMakesThem) {
    SetGrid("0 6000", "0 6000");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1200*1400", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    for (const double toFace : {600, 700}) EXPECT_TRUE(Tells(toFace)) << toFace;
}

// Two beams make the floor at level 0, three lie a metre below it, and a rail beside it consists
// of four short pieces at 350. The floor has the fewest parts of the three, so a level that was
// picked by counting parts would come out wrong.
TEST_F(ReadableSheets, TellTheLevelOfTheFloorAndNotThatOfItsRailsOrOfTheOneBelow) {
    SetGrid("0 6000", "0 1500");
    Do({"action PartProperties", "set part_attrib profile HEA300", "push part_attrib ok", "action CreateBeam", "keyin 0,0,0",
        "keyin 6000,0,0", "keyin 0,1500,0", "keyin 6000,1500,0"});
    Do({"answer \"Objects outside\" 1"});
    // The command for beams is still active from the lines above, so these points go on with it
    // and make three more beams of the same profile.
    for (const char* y : {",0,-1000", ",500,-1000", ",1000,-1000"}) Do({std::string("keyin 0") + y, std::string("keyin 6000") + y});
    Do({"action Interrupt", "action PartProperties", "set part_attrib profile CHS33.7*2.6", "push part_attrib ok", "action CreateBeam"});
    for (int x = 0; x < 6000; x += 1500) Do({"keyin " + std::to_string(x) + ",-80,350", "keyin " + std::to_string(x + 1500) + ",-80,350"});
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    // The functions that tell levels want the world of a view and not the id of the view, hence
    // the step between. Just the end of the text is compared, as words come before the number.
    EXPECT_TRUE(drawings::topOfSteel(All().GetWorldOfView(All().GetViews().at(0))).ends_with("+0.000"));
}

// Two beams under the slab have their tops at -120, at the underside of a floor 120 thick. Four
// others at -450 lie beside it. The beams that carry the floor have to be told although they are
// half as many.
TEST_F(ReadableSheets, TellTheLevelOfTheSteelUnderAFloorThoughMoreRailsOfWallsLieNear) {
    SetGrid("0 6000", "0 6000");
    Do({"action PartProperties", "set part_attrib profile IPE200", "push part_attrib ok", "action CreateBeam"});
    // The four points come one by one and are taken in pairs, so they make two beams: one along y
    // = 0, one along y = 6000, both from x = 0 to 3000.
    for (const char* end : {"0,0,-120", "3000,0,-120", "0,6000,-120", "3000,6000,-120"}) Do({std::string("keyin ") + end});
    for (const char* y : {",0", ",2000", ",4000", ",6000"})
        Do({"keyin 3000" + std::string(y) + ",-450", "keyin 6000" + std::string(y) + ",-450"});
    Do({"action Interrupt", "action ConcreteSlabProperties", "set diaConcreteSlab profile 120", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0", "keyin 3000,0", "keyin 3000,6000", "keyin 0,6000", "keyin 0,0",
        "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    const std::string told = drawings::topOfSteel(All().GetWorldOfView(All().GetViews().at(0)));
    EXPECT_TRUE(told.ends_with("-0.120")) << told;
}

// Between the two columns lies a single tube with its line at 120. It is the one lying part in the
// model, but it says nothing of a floor, so the text has to stay empty rather than name a level of
// about +0.120.
TEST_F(ReadableSheets, TakeTheTubesOfAGateForNoLevelOfTheSteel) {
    Do({"action ColumnProperties", "set column_attrib profile HEA340", "set column_attrib top 5000", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action PartProperties", "set part_attrib profile SHS100*5",
        "push part_attrib ok", "action CreateBeam", "keyin 1000,0,120", "keyin 5000,0,120", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    EXPECT_EQ(drawings::topOfSteel(All().GetWorldOfView(All().GetViews().at(0))), "");
}

// The beams round the field lie at level 0 and need no level of their own. The beam in the middle
// is 480 long and lies 250 higher, so that has to stand in its mark even though the part is short.
TEST_F(ReadableSheets, TellTheLevelOfShortBeamsToo) {
    SetGrid("0 6000", "0 1500");
    Do({"action PartProperties", "set part_attrib profile IPE200", "push part_attrib ok", "action CreateBeam", "keyin 0,0,0",
        "keyin 6000,0,0", "keyin 0,1500,0", "keyin 6000,1500,0", "keyin 1000,700,250", "keyin 1480,700,250", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    std::vector<std::string> levels;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark) && mark.shown.find('(') != std::string::npos)
            levels.push_back(mark.shown.substr(mark.shown.find('(')));
    // Compares the whole list, so a level at one of the beams on 0 would fail the test as surely
    // as a missing one at the short beam.
    EXPECT_EQ(levels, std::vector<std::string>{"(+0.250)"});
}

// The beams stand 1000, 1000, 2000 and 2000 apart between the grid lines at 9000 and 15000, and
// run the full 27000 of the grid. Chains in both directions come close to each other there.
TEST_F(ReadableSheets, KeepDimensionLinesOffUprightFigures) {
    SetGrid("0 9000 6000", "0 5*5400");
    Do({"action PartProperties", "set part_attrib profile HEA200", "push part_attrib ok", "action CreateBeam"});
    for (const char* x : {"10000", "11000", "13000"}) Do({std::string("keyin ") + x + ",0,0", std::string("keyin ") + x + ",27000,0"});
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    ExpectFiguresClearOfLines();
}

// The plate stands in the plane y = 0 and rises from its foot at z = 0 to 1500 at x = 2000. Its
// longest edges slope, so a view laid along one of them would not show its foot at the bottom.
TEST_F(ReadableSheets, ShowUprightPlatesWithTheirFootBelow) {
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL10", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin 0,0,0", "keyin 200,0,0", "keyin 2000,0,1200", "keyin 2000,0,1500", "keyin 0,0,200",
        "keyin 0,0,0", "action Interrupt", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
    // The axis of the view that goes up the sheet runs from the origin to yPoint. Its end lies
    // higher in the model, so up on paper is up in the building.
    EXPECT_GT(view.system.yPoint.z, view.system.origin.z);
}

// The rafter is about 7800 long, from the root of 4488² + 6383², while the ridge plate it is
// welded to is 550 high. The plate comes first in the weld, yet the drawing has to be scaled for
// the rafter.
TEST_F(ReadableSheets, ShowARafterLargeEnoughThoughItIsWeldedToItsRidgePlate) {
    Do({"action PartProperties", "set part_attrib profile PL12*150", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateBeam", "keyin 4494,0,6110", "keyin 4494,0,6660", "action PartProperties", "set part_attrib profile IPE300",
        "push part_attrib ok", "action CreateBeam", "keyin 0,0,0", "keyin 4488,0,6383", "action Interrupt"});
    // Relies on the ids coming in the order in which the parts were made: parts[0] is the ridge
    // plate and parts[1] the rafter.
    const std::vector<int> parts = model::store::Db().Ids(DB_PART);
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(parts[1]), "action NumberModified",
        "action SelectAll", "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    for (const int id : All().GetViews()) {
        drView_s view;
        ASSERT_TRUE(All().ReadRecord(id, view));
        // The scale is the number below the line, so at most 40 means 1:40 or larger. At that
        // scale the rafter takes about 195 mm.
        EXPECT_LE(view.scale, 40);
    }
}

// The welds here come from the connection between beam and column. The dialog is asked to give
// them a letter, which it cannot do for welds that a connection owns, and the line at the foot of
// the main window has to say so.
TEST_F(ReadableSheets, MayLackALetterAtWeldsOfConnectionsWhichModifyTells) {
    Do({"action ColumnProperties",
        "set column_attrib top 3600",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,0",
        "action PartProperties",
        "set part_attrib profile IPE300",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,0,3000",
        "keyin 3000,0,3000",
        "action Interrupt",
        "action SelectAll",
        "action AutoConnection",
        "push diaAutoConnection connect",
        "push diaAutoConnection close",
        "action SelectAll",
        "action WeldProperties",
        "push welding_attrib all_values",
        "set welding_attrib grSizePrefix a",
        "push welding_attrib modify"});
    const std::string status = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(status.starts_with("Not changed, as they belong to connections: ")) << status;
}

// Eighteen footings stand on the crossings of a grid of 15000 by 27000. At 1:150 that would be 100
// by 180 mm on paper, at 1:100 it is 150 by 270 mm. The larger scale is wanted for the sake of the
// marks between the footings.
TEST_F(ReadableSheets, TakeALargerScaleWhereMarksHaveNoRoom) {
    SetGrid("0 9000 6000", "0 5*5400");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1400*1400", "push diaConcretePadFooting ok",
        "action CreatePadFooting"});
    for (const char* x : {"0", "9000", "15000"})
        for (int y = 0; y <= 27000; y += 5400) Do({"keyin " + std::string(x) + ',' + std::to_string(y)});
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), plan));
    EXPECT_EQ(plan.scale, 100) << "1:150 would do for the building";
}

// The view lies at 1000, looks up by 0 and down by 1100. The wall of 3000 reaches through that
// height, and the slab with its middle at 1000 takes up 900 to 1100, so the plane runs through
// both. Still just the wall has to be hatched.
TEST_F(ReadableSheets, HatchTheWallsThatAPlanCutsAndNotItsFloor) {
    SetGrid("0 6000", "0 6000");
    // The wall is given by its two ends, and the last point is keyed in twice to finish the line.
    // The slab in contrast is closed by giving its first corner again.
    Do({"action ConcretePanelProperties",
        "set diaConcretePanel profile 3000*300",
        "push diaConcretePanel ok",
        "answer \"Objects outside work area\" 1",
        "action CreateConcretePanel",
        "keyin 0,0,0",
        "keyin 6000,0,0",
        "keyin 6000,0,0",
        "action ConcreteSlabProperties",
        "set diaConcreteSlab profile 200",
        "set diaConcreteSlab position_depth Middle",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin 0,1000,1000",
        "keyin 6000,1000,1000",
        "keyin 6000,6000,1000",
        "keyin 0,6000,1000",
        "keyin 0,1000,1000",
        "action Interrupt",
        "action ViewProperties",
        "set dia_view_dialog get_menu storey",
        "push dia_view_dialog v1_load",
        "set dia_view_dialog v1_name CUT",
        "set dia_view_dialog v1_depth_up 0",
        "set dia_view_dialog v1_depth_down 1100",
        "push dia_view_dialog v1_ok",
        "action CreateView",
        "set \"Modelling create view\" v1_coordinate 1000",
        "push \"Modelling create view\" v1_create",
        "action NumberModified",
        "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list CUT",
        "push \"Create GA-drawing\" create",
        "push \"Create GA-drawing\" close"});
    Open("G   [1]");
    std::vector<double> hatched;  // how deep the areas are on paper
    for (const int id : All().GetObjectIds(GR_O_DRAWING_PART))
        if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto box = grprGetExtrema(piece);
                if (dynamic_cast<const grprAreaPrimitive_ci*>(&piece)) hatched.push_back(box.max.y - box.min.y);
            });
    // Stops here if the number is wrong, since the lines after it take the first element, which an
    // empty list does not have.
    ASSERT_EQ(hatched.size(), 1u);
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), view));
    // Brings the depth on paper back to that in the building: 3 mm at a scale of 100 are the 300
    // of the wall. The slab would give 5000, so this also tells which of the two was hatched.
    EXPECT_NEAR(hatched.front() * view.scale, 300, 0.5);
}

// The columns begin 100 above level 0, on a foot that is not modelled. That small distance has to
// be told beside the 3500 of the columns themselves.
TEST_F(ReadableSheets, TellWhereColumnsStandBesideTheirLevel) {
    SetGrid("0 6000", "0 6000");
    Do({"action ColumnProperties", "set column_attrib bottom 100", "set column_attrib top 3600", "push column_attrib ok",
        "answer \"Objects outside work area\" 1", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    OpenDrawingOf("GRID A");
    EXPECT_TRUE(Tells(100));
}

// Unlike SetGrid this does not fit the work area after the levels were changed, so it stays as
// small as it was while the column reaches up to 9000. The elevation has to show the column to its
// top in both rounds.
TEST_F(ReadableSheets, ShowAllLevelsHoweverSmallTheWorkArea) {
    for (const std::string levels : {"0 4500 4500", "0 3600"}) {  // up to the top of the columns, and far below it
        // The names come from the lengths of the texts, 11 and 6 characters, which is enough to
        // keep the two models apart.
        system.NewModel("levels" + std::to_string(levels.size()), false);
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"" + levels + '"',
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close",
            "action ColumnProperties", "set column_attrib top 9000", "push column_attrib ok", "answer \"Objects outside work area\" 2",
            "action CreateColumn", "keyin 0,0", "action Interrupt"});
        OpenDrawingOf("GRID A");
        drView_s elevation;
        ASSERT_TRUE(All().ReadRecord(All().GetViews().at(0), elevation));
        EXPECT_GE(elevation.box.max.y, 9000) << levels;
        // Compares two truths: in the first round the levels add up to 4500 + 4500 = 9000, so the
        // height is that of a level and has to be told. In the second they end at 3600, and the
        // figure must be absent.
        EXPECT_EQ(Tells(9000), levels.ends_with("4500")) << levels;
    }
}

// The brace goes 6000 along x, 6000 along y and 600 up, askew to both beams. Its ends are slotted
// for the plates of its connections. A view that looked at the slots from an angle would not show
// their true width of 11.
TEST_F(ReadableSheets, ShowTheSlotsOfATubeSquare) {
    Do({"action PartProperties", "set part_attrib profile IPE500", "set part_attrib position_depth Middle", "push part_attrib ok",
        "run acmd_create_part_by_two_points beam pos#0:0:3000;12000:0:4200",
        "run acmd_create_part_by_two_points beam pos#0:6000:3000;12000:6000:4200", "action PartProperties", "set part_attrib name BRACE",
        "set part_attrib profile CHS76.1*4", "push part_attrib ok",
        "run acmd_create_part_by_two_points beam pos#1000:0:3100;7000:6000:3700", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close", "action NumberModified", "action SelectAll",
        "action CreateSinglePartDrawings"});
    Open("W [P\\2]");
    EXPECT_TRUE(Tells(11)) << "their width";
    EXPECT_TRUE(Tells(76.1));
}

// The rail rises 679 on 1000, which is 34.2 degrees. Across the 40 of the post it climbs by about
// 27, so it enters one wall lower than it leaves the other, and the openings in the two walls lie
// at different heights.
TEST_F(ReadableSheets, TellEachOpeningOfAPostWhereARailGoesThroughAtASlope) {
    Play(
        "action ColumnProperties\nset column_attrib profile SHS40*4\nset column_attrib bottom 0\nset column_attrib top 1000\n"
        "push column_attrib ok\naction CreateColumn\nkeyin 3000,3000\naction Interrupt\naction PartProperties\n"
        "set part_attrib profile CHS26.9*2.6\nset part_attrib position_depth Middle\npush part_attrib ok\naction CreateBeam\n"
        "keyin 3000,2500,160.5\nkeyin 3000,3500,839.5\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\naction SelectAll\n"
        "action CreateSinglePartDrawings");
    Open("W [P\\1]");
    // Twice, once for each wall. Seen through the post the two openings overlap, and measured as
    // one they would give the 62 that the next line rules out.
    EXPECT_EQ(TimesTold(37.7), 2) << "26.9 / cos 34.2 and 4 * tan 34.2 in each wall";
    EXPECT_FALSE(Tells(62)) << "both together";
}

// The two rafters fall 1875 on 7000, which is 15 degrees, and the brace crosses from one to the
// other. Its gusset therefore leans along the rafter as well as across it, and none of its edges
// lies square to a level view.
TEST_F(ReadableSheets, TellTheHeightsOfAGussetThatLeansBothWays) {  // of a brace in a roof
    Play(
        "action PartProperties\nset part_attrib profile IPE360\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,5000\n"
        "keyin 0,7000,3125\nkeyin 5000,0,5000\nkeyin 5000,7000,3125\naction Interrupt\naction PartProperties\n"
        "set part_attrib name BRACE\nset part_attrib profile L70*70*7\npush part_attrib ok\naction CreateBeam\nkeyin 0,500,4680\n"
        "keyin 5000,6500,3073\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
        "push diaAutoConnection close\naction NumberModified\naction SelectAll\naction CreateAssemblyDrawings");
    Open("A [A\\1]");
    EXPECT_TRUE(Tells(28.9)) << "from end to end of its foot";
    EXPECT_TRUE(Tells(20.3)) << "from there to the corner that stands out furthest";
}

// The column leans by 600 on 6000. Cut level at its foot the section grows by the factor 1.005:
// 200 becomes 201 and 190 becomes 191. The two columns are the same but for their rotation, so one
// shows its 201 where the other shows its 191.
TEST_F(ReadableSheets, TellHowTheBasePlateOfALeaningColumnSits) {
    // Each round draws its column at the same place and then moves the whole model by 3000. That
    // leaves the place free, so that the pick half way up, at 0, 300, 3000, finds the new column
    // and not the one before.
    for (const char* rotation : {"Front", "Top"})  // the plate is seen from its edge along its reference line, or across it
        Do({"action PartProperties", "set part_attrib profile HEA200", std::string("set part_attrib rotation ") + rotation,
            "set part_attrib position_depth Middle", "push part_attrib ok", "action CreateBeam", "keyin 0,600,0", "keyin 0,0,6000",
            "action Interrupt", "action \"Detail 1101\"", "pick \"View_01 window_1\" 0 300 3000", "keyin 0,600,0", "action Interrupt",
            "action SelectAll", "action MoveTranslate", "set Move dx 3000", "push Move dia_move_apply", "push Move dia_move_ok"});
    Do({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    EXPECT_TRUE(Tells(300) && Tells(290)) << "between the anchors";
    EXPECT_TRUE(Tells(201)) << "where the column stands on it";
    Open("A [A\\2]");
    // The same anchors as on the first sheet, 290 and 300 apart, but the column is turned and so
    // measures 191 along the view. The limit of 0.5 in Tells keeps the neighbouring figures 290
    // and 300 well apart.
    EXPECT_TRUE(Tells(290) && Tells(300) && Tells(191));
}

// The wall is 250 thick round the line y = 0, so its face is at -125. The work plane is laid on
// that face with x along the wall and y upward, and the door can then be given as if on paper:
// 2500 to 3500 wide, 0 to 2135 high.
TEST_F(ReadableSheets, CutAWallBesideItsDoor) {
    Do({"action ConcretePanelProperties",
        "set diaConcretePanel profile 2600*250",
        "push diaConcretePanel ok",
        "action CreateConcretePanel",
        "keyin 0,0",
        "keyin 6000,0",
        "pick \"View_01 window_1\" 0 0 0 2",
        "action WorkPlaneByThreePoints",
        "keyin !0,-125,0",
        "keyin !1000,-125,0",
        "keyin !0,-125,1000",
        "action CutWithPolygon",
        "pick \"View_01 window_1\" 500 -125 2000",
        "keyin 2500,0",
        "keyin 3500,0",
        "keyin 3500,2135",
        "keyin 2500,2135",
        "keyin 2500,0",
        "action Interrupt",
        "action NumberModified",
        "action SelectAll",
        "action CreateCastUnitDrawings"});
    Open("C [A\\1]");
    EXPECT_EQ(TimesTold(2600), 2) << "in the front view and in the section";
    // Over the door 2600 - 2135 = 465 of the wall is left. It has to be told once, although the
    // height of the wall itself stands in two views.
    EXPECT_EQ(TimesTold(465), 1) << "the lintel";
}

TEST_F(ReadableSheets, TellHowWideADoorIsWhereverFootingsLie) {
    // A point with an exclamation mark is one of the model, one without it lies in the work plane.
    // The plane is therefore put back to the origin before the footing is made; otherwise 6000,585
    // would be read in the plane of the wall.
    Do({"action ConcretePanelProperties",
        "set diaConcretePanel profile 3000*115",
        "push diaConcretePanel ok",
        "action CreateConcretePanel",
        "keyin 3000,0",
        "keyin 3000,5000",
        "pick \"View_01 window_1\" 0 0 0 2",
        "action WorkPlaneByThreePoints",
        "keyin !3057.5,0,0",
        "keyin !3057.5,1000,0",
        "keyin !3057.5,0,1000",
        "action CutWithPolygon",
        "pick \"View_01 window_1\" 3000 300 3000",
        "keyin 1000,0",
        "keyin 1885,0",
        "keyin 1885,2135",
        "keyin 1000,2135",
        "keyin 1000,0",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !1000,0,0",
        "keyin !0,1000,0",
        "action PadFootingProperties",
        "set diaConcretePadFooting profile 1800*1800",
        "set diaConcretePadFooting top -500",
        "set diaConcretePadFooting bottom -1000",
        "push diaConcretePadFooting ok",
        "action CreatePadFooting",
        "keyin 6000,585",
        "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    // The footing is 1800 wide round y = 585, so it ends at 585 + 900 = 1485 and is set out by
    // that. Its distance from the edge of the door, 1485 - 1000 = 485, means nothing to anyone on
    // the site and is ruled out below.
    for (const double figure : {1000.0, 885.0, 3115.0, 1485.0}) EXPECT_EQ(TimesTold(figure), 1) << figure;
    EXPECT_FALSE(Tells(485)) << "from the door to a footing";
}

// The plinth is 850 high and begins at -250, so its top is at 600. It is 10 shorter than the grid
// at either end, to leave a joint.
TEST_F(ReadableSheets, TellTheTopOfAPlinthAndSetOutItsDoorFromTheGrid) {  // its ends lie at a joint beside the lines
    SetGrid("0 6000", "0 6000");
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 850*200", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin 10,0,-250", "keyin 5990,0,-250", "keyin 5990,0,-250", "action Interrupt"});
    OpenDrawingOf("GRID A");
    EXPECT_TRUE(Tells(600)) << Texts(GR_O_DIMENSION);
    // The second drawing is made line by line and not by OpenDrawingOf, since that would open the
    // first one again. The opening goes up to 700 and so cuts through the top of the plinth at
    // 600.
    Do({"view3d 0 0",
        "action WorkPlaneByThreePoints",
        "keyin !0,-100,0",
        "keyin !6000,-100,0",
        "keyin !0,-100,1000",
        "action CutWithPolygon",
        "pick \"View_02 window_1\" 3000 -100 100",
        "keyin 2500,0",
        "keyin 3500,0",
        "keyin 3500,700",
        "keyin 2500,700",
        "keyin 2500,0",
        "action Interrupt",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !6000,0,0",
        "keyin !0,6000,0",
        "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
        "push \"Create GA-drawing\" create",
        "push \"Create GA-drawing\" close"});
    Open("G   [2]");
    EXPECT_EQ(TimesTold(2500), 2) << Texts(GR_O_DIMENSION);
}

// Cuts an elevation with columns, footings and a short wall across, and looks at the lines of
// dimensions below the section. Either two of them share one row or they keep a fair distance.
TEST_F(ReadableSheets, KeepTheRowsOfASectionApart) {
    SetGrid("0 6000", "0 3*6000");
    Do({"action CreateColumn", "answer \"Objects outside\" 1", "keyin 0,0", "keyin 0,18000", "action Interrupt",
        "action PadFootingProperties", "set diaConcretePadFooting profile 1400*1400", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 0,0", "keyin 0,18000", "action ConcretePanelProperties", "set diaConcretePanel profile 850*200",
        "push diaConcretePanel ok", "action CreateConcretePanel", "keyin -1000,-320,0", "keyin 1000,-320,0", "keyin 1000,-320,0",
        "action Interrupt"});
    OpenDrawingOf("GRID 1");
    drView_s elevation;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), elevation));
    // Turns a place in the elevation into one on the sheet for a pick: divided by the scale and
    // set off from the origin of the view. At a scale of 100 a point 1000 to the right lies 10 mm
    // from the origin.
    const auto at = [&](double x, double y) {
        return "pick \"View_10 window_1\" " + std::to_string(elevation.origin.x + x / elevation.scale) + ' ' +
               std::to_string(elevation.origin.y + y / elevation.scale) + " 0";
    };
    // The cut begins and ends 1000 outside the box of the view, so it runs through the whole
    // building.
    const double left = elevation.box.min.x - 1000, right = elevation.box.max.x + 1000;
    Do({"action DrawingList", "activate Drawing_selection dia_draw_select_list 1", "action CutView", at(left, 1000), at(right, 1000),
        at(right, -1000), at(left, 1010), at(0, 12000), "action Interrupt"});
    drView_s section;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().back(), section));
    // Had the cut made no view, the last view would still be the elevation, and the rows of the
    // wrong view would be compared.
    ASSERT_NE(section.id, elevation.id);
    // The set puts the rows in order by itself, so neighbours in it are neighbours on paper.
    std::set<double> rows;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION, section.world))
        if (drDimension_s d; All().ReadRecord(id, d) && d.direction.y < -0.99) rows.insert(d.distance - d.reference.y / section.scale);
    EXPECT_GE(rows.size(), 3u);
    for (auto row = rows.begin(); row != rows.end() && std::next(row) != rows.end(); ++row) {
        const double gap = *std::next(row) - *row;
        // Less than 0.01 is the same row, apart from rounding, and more than 3.4 is room enough
        // for the figures of one row above the line of the next. What lies between would be two
        // rows that run into each other.
        EXPECT_TRUE(gap < 0.01 || gap > 3.4) << gap;
    }
}

// Two beams rise from 3700 to 3805, the second of them drawn from its high end, and a third lies
// level at 3805. The sheet names +3.805 as the top of steel, so the level beam needs no text while
// the sloping ones have to tell both ends.
TEST_F(ReadableSheets, TellBothLevelsOfASlopingBeamBesideTheTopOfSteel) {
    Do({"action PartProperties", "set part_attrib profile IPE160", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3700",
        "keyin 2000,0,3805", "keyin 2000,5000,3805", "keyin 0,5000,3700", "keyin 2000,0,3805", "keyin 2000,5000,3805", "action Interrupt"});
    OpenDrawingOf("PLAN +3600");
    const int world = All().GetWorldOfView(All().GetViews().at(0));
    const std::vector<int> beams = productmodel::Structural().ObjectIds(DB_PART);
    EXPECT_EQ(drawings::topOfSteel(world), "Top of steel +3.805");
    EXPECT_EQ(drawings::placeInPlan(beams.at(0), world), "(+3.700 / +3.805)");
    EXPECT_EQ(drawings::placeInPlan(beams.at(1), world), "(+3.700 / +3.805)") << "from left to right, however it was drawn";
    EXPECT_EQ(drawings::placeInPlan(beams.at(2), world), "");
}

// Seven cross beams lie 900 apart, each 55 higher than the last. Wanted is the rise of the whole,
// 6 * 55 = 330, and the spacing along the ramp; a 55 for each step would fill the sheet with the
// same small figure.
TEST_F(ReadableSheets, TellWhereARampBeginsAndEndsAndNotTheHeightOfEachCrossBeam) {
    Do({"action PartProperties", "set part_attrib profile IPE160", "push part_attrib ok", "action CreateBeam"});
    // Beam i lies at x = 1000 + 900 * i and z = 400 + 55 * i, so the last one is at 6400 and 730.
    for (int i = 0; i < 7; ++i)  // the view looks between the girders
        for (const int y : {-1000, 1000}) Do({tools::FormatText("keyin %d,%d,%d", 1000 + 900 * i, y, 400 + 55 * i)});
    Do({"action Interrupt"});
    OpenDrawingOf("GRID A");
    EXPECT_TRUE(Tells(6 * 55) && !Tells(55) && TimesTold(900) > 0) << Texts(GR_O_DIMENSION);
}

// Makes a drawing of each of two views, opens one and copies the view of the other into it. The
// copy must not lie over what is there already, nor reach beyond the sheet.
TEST_F(ReadableSheets, GiveCopiedViewsRoomOfTheirOwn) {
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 0,5000", "action Interrupt", "action NumberModified", "action GridViews",
        "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
        "set \"Create GA-drawing\" dia_creation_mode \"One drawing for each view\"",
        "select \"Create GA-drawing\" dia_view_name_list \"GRID A\" \"GRID B\"", "push \"Create GA-drawing\" create", "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1", "select Drawing_selection dia_draw_select_list 2",
        "openpopup Drawing_selection dia_draw_select_list", "popup \"Copy views into the open drawing\""});
    // Has to hold before the loop, which takes the views by their index.
    ASSERT_EQ(All().GetViews().size(), 2u);
    std::vector<geometry::Extrema_c> drawn(2);
    for (size_t i = 0; i < 2; ++i)
        for (const int id : All().GetObjectIds(0, All().GetWorldOfView(All().GetViews()[i])))
            if (const auto picture = All().CreatePresentation(*All().GetObjectById(id))) {
                drView_s view;
                All().ReadRecord(All().GetViews()[i], view);
                const geometry::Extrema_c own = grprGetExtrema(*picture);
                // A picture is placed relative to the origin of its view, so that is added to have
                // both views in the coordinates of the sheet.
                drawn[i].Add(own.min + view.origin);
                drawn[i].Add(own.max + view.origin);
            }
    // Being apart in one direction is enough: the first view lies wholly above the second or
    // wholly to the left of it.
    EXPECT_TRUE(drawn[0].min.y > drawn[1].max.y || drawn[0].max.x < drawn[1].min.x);
    EXPECT_TRUE(All().GetViewsBeyondSheet().empty());
}

// The building is 12 * 6000 = 72000 long, which calls for a small scale, and the levels 3000 and
// 3400 are just 400 apart. Their labels would be written over each other unless one is moved
// aside.
TEST_F(ReadableSheets, KeepLabelsOfCloseLevelsApartAtASmallScale) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_ycoord \"0 12*6000\"",
        "set dia_grid_dialog dia_grid_zcoord \"0 3000 400\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close", "action FitWorkArea", "action CreateColumn", "keyin 0,0", "keyin 0,72000", "action Interrupt"});
    OpenDrawingOf("GRID 1");
    std::map<std::string, double> offsets;
    for (const int id : All().GetObjectIds(GR_O_GRID_LINE))
        if (drGridLine_s line; All().ReadRecord(id, line)) offsets[line.text] = line.offset;
    constexpr double label = 10;
    // Asks for the lines by their text; at() throws if one of them was not drawn, so a missing
    // level fails the test too.
    EXPECT_GT(std::abs(offsets.at("+3000") - offsets.at("+3400")), label);
}

// The rail climbs, goes along one side, cuts the corner from 2450,1000 to 1000,2450 and goes along
// the other side. The slanting piece takes 1450 in both directions, hence the figure twice. The
// last point is given twice to end the line.
TEST_F(ReadableSheets, TellTheBendsOfAHandRailThatGoesRoundACorner) {
    Do({"action PartProperties", "set part_attrib profile CHS42.4*2.6", "push part_attrib ok", "action CreatePolybeam", "keyin 2450,400,0",
        "keyin 2450,400,1000", "keyin 2450,1000,1000", "keyin 1000,2450,1000", "keyin 0,2450,1000", "keyin 0,2450,1000",
        "action NumberModified", "action SelectAll", "action CreateSinglePartDrawings"});
    Open("W [P\\1]");
    EXPECT_EQ(TimesTold(1450), 2) << "over the corner, both ways";
    EXPECT_EQ(TimesTold(1000), 1);
}

// The second leg runs at 45 degrees and the holes lie along it. Seen in the direction of the first
// leg a distance of 100 would look like 100 * 0.707 = 70.7, which nobody can mark off on the
// steel.
TEST_F(ReadableSheets, TellHolesInASlantingLegAsTheyAreDrilled) {
    // The work plane is laid along the slanting leg, with its y axis upright, so that the holes
    // are drilled square to the face of that leg.
    Do({"action CreatePolybeam", "keyin 0,3000,1000", "keyin 1000,3000,1000", "keyin 2000,4000,1000", "keyin 2000,4000,1000",
        "action Interrupt", "action WorkPlaneByThreePoints", "keyin !1000,3000,1000", "keyin !2000,4000,1000", "keyin !1000,3000,2000"});
    const int beam = productmodel::Structural().ObjectIds(DB_PART).at(0);
    system.Run("acmd_create_screw", "", {"obj#" + std::to_string(beam), "pos#1300:3300:800;1800:3800:800"});
    Do({"action NumberModified", "objects " + std::to_string(beam), "action CreateSinglePartDrawings"});
    Open("W [P\\1]");
    EXPECT_EQ(TimesTold(70.7), 0);
    EXPECT_GE(TimesTold(100), 2);
}

// Twenty equal distances of 150 make one figure with their number and sum, 20x150=3000. Three are
// still written one by one. The texts are compared with their line breaks, so the three have to
// follow each other without another figure between.
TEST_F(ReadableSheets, TellALongRowOfEqualDistancesInOneFigure) {
    for (const auto& [distances, told] : {std::pair("20*150", "20x150=3000\n"), std::pair("3*150", "150\n150\n150\n")}) {
        // The model is named by the first digit of the distances, "holes 2" and "holes 3", so each
        // round has its own.
        system.NewModel(std::string("holes ") + distances[0]);
        Do({"run acmd_create_part_by_two_points beam pos#0:0:0;4000:0:0", "action BoltProperties",
            std::string("set screw_attrib sp_distx ") + distances, "set screw_attrib sp_disty 0", "set screw_attrib sp_dx1 400",
            "push screw_attrib apply", "action CreateBolts", "pick \"View_01 window_1\" 2000 0 0", "pick \"View_01 window_1\" 0 0 0 2",
            "keyin 0,0", "keyin 4000,0", "action Interrupt", "action NumberModified", "action SelectAll",
            "action CreateSinglePartDrawings"});
        Open("W [P\\1]");
        const std::string figures = Texts(GR_O_DIMENSION);
        EXPECT_NE(figures.find(told), std::string::npos) << figures;
    }
}

// The beams go 3000 along x while they go 5196 along y, which is 30 degrees. Two of them leave the
// column one above the other, the third runs parallel but begins 9 and 15 beside them. Seen from
// above that makes two places, so the angle is wanted twice.
TEST_F(ReadableSheets, TellTheAngleOfAPlateThatSlantsFromItsColumn) {
    Do({"action ColumnProperties",
        "set column_attrib profile SHS150*8",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,5000",
        "action PartProperties",
        "set part_attrib profile IPE300",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,5000,3400",
        "keyin 3000,-196,3400",
        "keyin 0,5000,2400",
        "keyin 3000,-196,2400",
        "keyin 9,5015,1400",
        "keyin 3009,-181,1400",
        "action Interrupt",
        "action SelectAll",
        "action AutoConnection",
        "push diaAutoConnection connect",
        "push diaAutoConnection close",
        "action NumberModified",
        "action SelectAll",
        "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    std::vector<geometry::Extrema_c> angles;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        grprForEach(*All().CreatePresentation(*All().GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
            const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
            if (text && text->m_Text == "30\u00b0") angles.push_back(grprGetExtrema(piece));
        });
    ASSERT_EQ(angles.size(), 2u) << "once for two plates that stand one above the other, and for the one beside them";
    // Two texts at nearly the same spot would easily cover each other, so their boxes are compared
    // as well as counted.
    EXPECT_FALSE(angles[0].Overlaps(angles[1]));
}

namespace {
// The line that is drawn is the outer face, as the walls lie to one side of it, so the room inside
// measures 6000 - 2 * 240 = 5520 by 4520. The door lies in the wall at y = 0 and may be moved by
// the two arguments. The last corner is given twice, to close the line and to end it.
void drawOuterWalls(const std::string& from = "1000", const std::string& to = "2260") {  // 5 by 6 m, in one go, with a door
    const std::vector<std::string> lines{"action ConcretePanelProperties",
                                         "set diaConcretePanel profile 3000*240",
                                         "set diaConcretePanel position_plane Right",
                                         "push diaConcretePanel ok",
                                         "action CreateConcretePanel",
                                         "keyin 0,0",
                                         "keyin 0,5000",
                                         "keyin 6000,5000",
                                         "keyin 6000,0",
                                         "keyin 0,0",
                                         "keyin 0,0",
                                         "view3d 0 0",
                                         "action CutWithPolygon",
                                         "pick \"View_02 window_1\" 5000 0 1500",
                                         "keyin " + from + ",0,0",
                                         "keyin " + to + ",0,0",
                                         "keyin " + to + ",0,2135",
                                         "keyin " + from + ",0,2135",
                                         "keyin " + from + ",0,0",
                                         "action Interrupt"};
    // An expectation for each line, so a script line that is refused is named in the report
    // instead of showing up later as a missing wall.
    for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
}
}  // namespace

TEST_F(ReadableSheets, TellOuterWallsThatWereDrawnInOneGoAsSingleOnes) {
    drawOuterWalls();
    OpenDrawingOf("PLAN +0");
    // The front wall is divided by its door into 1000, then 1260 from 1000 to 2260, and 3740 up to
    // 6000.
    for (const double figure : {1000.0, 1260.0, 3740.0, 240.0}) EXPECT_TRUE(Tells(figure)) << figure;
    Do({"action SelectAll", "action CreateCastUnitDrawings"});
    Open("C [A\\1]");
    // The thickness and the clear sizes inside, 5000 - 480 and 6000 - 480. The 120 below would be
    // half the thickness, from a face to the line in the middle of the wall, which nobody can see
    // on the spot.
    for (const double figure : {240.0, 4520.0, 5520.0}) EXPECT_TRUE(Tells(figure)) << figure;
    EXPECT_FALSE(Tells(120)) << "to the middle of the wall";
}

// The ring beam is 500 wide round the same outline on which the walls have their outer face, so it
// stands out 250 beyond them and covers their 240 with the rest. The section has to tell that,
// together with the 4520 between the walls.
TEST_F(ReadableSheets, MeasureABasinBetweenItsWallsAndNotToTheLinesAlongWhichItWasDrawn) {
    SetGrid("0 3000", "-1000 7000");
    Do({"answer \"Objects outside work area\" 1"});
    drawOuterWalls();
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile 300*500", "push diaConcreteBeam ok", "action CreateConcretePolybeam",
        "keyin !0,0,3150", "keyin !0,5000,3150", "keyin !6000,5000,3150", "keyin !6000,0,3150", "keyin !0,0,3150", "keyin !0,0,3150",
        "action Interrupt"});
    OpenDrawingOf("GRID 2");
    for (const double figure : {250.0, 240.0, 4520.0}) EXPECT_TRUE(Tells(figure)) << figure << '\n' << Texts(GR_O_DIMENSION);
    // From the grid line at -1000 to the outline at 0 it would be 1000, a distance to the line
    // along which the parts were drawn.
    EXPECT_FALSE(Tells(1000));
}

// The walls are 250 thick with their middles at 125 and 4075, so they take up 0 to 250 and 3950 to
// 4200. Between the faces that leaves 3700, between the middles it would be 3950.
TEST_F(ReadableSheets, MeasureWallsThatASectionCutsAtTheirFaces) {
    SetGrid("0 6000", "0 4200");
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 3000*250", "push diaConcretePanel ok", "action CreateConcretePanel",
        "answer \"Objects outside\" 1", "keyin 0,125", "keyin 6000,125", "keyin 6000,125", "action Interrupt", "action CreateConcretePanel",
        "keyin 0,4075", "keyin 6000,4075", "keyin 6000,4075", "action Interrupt"});
    OpenDrawingOf("GRID 1");
    for (const double figure : {250.0, 3700.0}) EXPECT_TRUE(Tells(figure)) << figure << '\n' << Texts(GR_O_DIMENSION);
    EXPECT_FALSE(Tells(3950)) << "from middle to middle";
}

// Moves the mark of the walls to another place and looks where its leader line then goes. The
// walls are one part whose middle lies in the empty room, so a leader to the middle would cross
// the floor and end at nothing.
TEST_F(ReadableSheets, PointFromAMovedMarkToTheNearestOfTheOuterWalls) {
    drawOuterWalls();
    // The picks are places on the sheet: they find the mark as long as the plan keeps its scale
    // and its place there. A change in how sheets are laid out moves the mark from under them.
    Do({"action NumberModified", "action CreateReport", "set qz_report_dialog show_report 0",
        "select qz_report_dialog qz_report_list part_list", "push qz_report_dialog create_all", "push qz_report_dialog close",
        "action GridViews", "push dia_grid_views_dialog grid_views_create", "push dia_grid_views_dialog grid_views_cancel",
        "action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
        "set \"Create GA-drawing\" dia_open_drawing 1", "push \"Create GA-drawing\" create", "pick \"View_10 window_1\" 113.6 254.3 0",
        "action DrawingMove", "pick \"View_10 window_1\" 113.6 254.3 0", "pick \"View_10 window_1\" 150 162 0", "action Interrupt"});
    const std::string list = readFile(system / "hall/part_list.qzr");
    // The length in the list is that of the middle line, 120 inside the outer face: 2 * (5760 +
    // 4760) = 21040. The blanks round the number keep it from being found within a longer one.
    EXPECT_NE(list.find(" 21040 "), list.npos) << "along the middle of the walls, once round\n" << list;
    drLeaderLine_s leader;
    // Leaves the last leader line in the record. If there is none, the number of points asked for
    // below does not fit.
    for (const int id : All().GetObjectIds(GR_O_LEADERLINE)) ASSERT_TRUE(All().ReadRecord(id, leader));
    ASSERT_EQ(leader.points.size(), 2u);
    EXPECT_LT(std::abs(leader.points.back().y - leader.points.front().y), 1000) << "not across the room";
}

// The column has a base plate with anchors and, a storey higher, a beam with bolts. A detail cut
// out of the plan at level 0 must tell the anchors, and not the bolts that lie above the same
// spot.
TEST_F(ReadableSheets, LeaveTheBoltsOfTheNextStoreyOutOfADetail) {
    Do({"action CreateColumn",
        "keyin 0,0",
        "action \"Detail 1101\"",
        "pick \"View_01 window_1\" 0 -195 1700",
        "keyin 0,0,0",
        "action CreateBeam",
        "keyin 0,0,3600",
        "keyin 0,5000,3600",
        "action SelectAll",
        "action AutoConnection",
        "push diaAutoConnection connect",
        "action NumberModified",
        "action GridViews",
        "push dia_grid_views_dialog grid_views_create",
        "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"",
        "set \"Create GA-drawing\" dia_open_drawing 1",
        "push \"Create GA-drawing\" create",
        "action DetailView",
        "pick \"View_10 window_1\" 58.7 159.5 0",
        "pick \"View_10 window_1\" 70 159.5 0",
        "pick \"View_10 window_1\" 80 175 0",
        "pick \"View_10 window_1\" 150 140 0"});
    // The count goes over the plan and the detail together.
    for (const double figure : {245.0, 200.0}) EXPECT_EQ(TimesTold(figure), 2) << "from the axes to the anchors";
    EXPECT_FALSE(Tells(160)) << "between the bolts of the beam";
}

// The window has its sill at 900, well above the floor on which the plan lies. It has to be set
// out all the same: 1000 to its edge, 1510 wide up to 2510, and 3490 to the end of the wall.
TEST_F(ReadableSheets, ShowWindowsInThePlanOfTheirStorey) {
    Do({"action CreateConcretePanel", "keyin 0,0", "keyin 6000,0", "keyin 6000,0", "view3d 0 0", "action CutWithPolygon",
        "pick \"View_02 window_1\" 5000 0 1500", "keyin 1000,0,900", "keyin 2510,0,900", "keyin 2510,0,2160", "keyin 1000,0,2160",
        "keyin 1000,0,900", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    for (const double figure : {1000.0, 1510.0, 3490.0}) EXPECT_TRUE(Tells(figure)) << figure;
}

// Two walls stand on top of each other with the same ends, 250 beyond the outer grid lines at 0
// and 6000. The figure is wanted twice, once for each end; if the lower wall were set out as well
// it would come four times.
TEST_F(ReadableSheets, SetOutAWallThatStandsOnTheOneBelow) {
    SetGrid("0 6000", "0 6000");
    Play(
        "answer \"Objects outside work area\" 1\naction ConcretePanelProperties\nset diaConcretePanel profile 3600*200\npush "
        "diaConcretePanel ok\n"
        "action CreateConcretePanel\nkeyin 0,-250,0\nkeyin 0,6250,0\nkeyin 0,6250,0\naction Interrupt\n"
        "answer \"Objects outside work area\" 1\naction CreateConcretePanel\nkeyin 0,-250,-3600\nkeyin 0,6250,-3600\nkeyin "
        "0,6250,-3600\naction Interrupt");
    OpenDrawingOf("PLAN +0");
    EXPECT_EQ(TimesTold(250), 2) << "from both lines of the grid to its ends";
}

// The same outline with one corner cut off, first as a slab and then as a wall along three of its
// sides. The slanting edge goes from 12000,6000 to 9500,10000, so its ends have to be set out by
// 2500 in one direction and 4000 in the other.
TEST_F(ReadableSheets, SetOutFormworkThatIsNotSquare) {
    for (const auto& [what, first] : {std::pair("Slab", "keyin 0,0"), std::pair("Panel", "keyin 0,10000")}) {
        system.NewModel(what);
        const bool isWall = std::string(what) == "Panel";
        // The two kinds end differently: a slab is closed by its first corner, a wall by giving
        // its last point again. That is why the choice between wall and slab comes up at so many
        // places of this one list.
        Do({"action ConcretePanelProperties", "set diaConcretePanel position_plane Left", "push diaConcretePanel ok",
            std::string("action CreateConcrete") + what, first, isWall ? "keyin 9500,10000" : "keyin 12000,0", "keyin 12000,6000",
            isWall ? "keyin 12000,0" : "keyin 9500,10000", isWall ? "keyin 12000,0" : "keyin 0,10000", isWall ? "action Interrupt" : first,
            "action Interrupt"});
        OpenDrawingOf("PLAN +0");
        for (const double figure : {3500.0, 2500.0, 1000.0, 4000.0}) EXPECT_TRUE(Tells(figure)) << what << ' ' << figure;
    }
}

// Builds a floor 280 thick with a thicker part hanging under one corner, a beam beside that and a
// flight of stairs. The plan has to set out the edges of what hangs under the floor, and a section
// its heights.
TEST_F(ReadableSheets, SetOutTheDropPanelsAndBeamsUnderAFloor) {
    SetGrid("0 8000", "0 7500");
    // Draws a rectangle from its lower left to its upper right corner, hanging down from the level
    // z. The first corner comes again at the end, which closes the outline.
    const auto addSlab = [](const std::string& profile, int x, int y, int right, int top, const std::string& z) {
        const auto corner = [&z](int x, int y) { return "keyin " + std::to_string(x) + ',' + std::to_string(y) + ',' + z; };
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab position_depth Behind",
            "set diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"", "set diaConcreteSlab profile " + profile,
            "push diaConcreteSlab ok", "action CreateConcreteSlab", corner(x, y), corner(right, y), corner(right, top), corner(x, top),
            corner(x, y), "action Interrupt"});
    };
    addSlab("280", -200, -200, 8200, 7700, "0");
    // Begins at the underside of the floor, so it reaches from -280 to -430. That is the level its
    // mark has to tell as its underside.
    addSlab("150", 6900, -200, 8200, 1250, "-280");
    // The flight is drawn as an outline in an upright plane at x = 3600, so its profile of 1200 is
    // its width and not its height. The work plane is put back afterwards, or the beam that
    // follows would be keyed into the wrong plane.
    Play(
        "action WorkPlaneByThreePoints\nkeyin !3600,0,-3000\nkeyin !3600,1000,-3000\nkeyin !3600,0,-2000\naction ConcreteSlabProperties\n"
        "set diaConcreteSlab profile 1200\npush diaConcreteSlab ok\nanswer \"Objects outside\" 1\naction CreateConcreteSlab\nkeyin 2000,0\n"
        "keyin 2000,1800\nkeyin 3500,1800\nkeyin 3500,2800\nkeyin 5000,2800\nkeyin 2000,0\naction Interrupt\n"
        "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0");
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile 510*400",
        "set diaConcreteBeam optionmenu_cast_unit_type \"Cast in place\"", "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok", "action CreateConcreteBeam", "keyin 0,0,-280", "keyin 6900,0,-280", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    // The thicker part begins at 6900 and is 1100 away from the grid line at 8000; its other edge
    // lies at 1250.
    for (const double figure : {6900.0, 1100.0, 1250.0}) EXPECT_TRUE(Tells(figure)) << figure;
    EXPECT_TRUE(Tells(1200)) << "the width of the stair flight";
    EXPECT_FALSE(Tells(3600)) << "of the middle of the stair flight, which is no panel";
    EXPECT_NE(Texts(GR_O_MARK).find("150 (Underside -0.430)"), std::string::npos) << Texts(GR_O_MARK);
    Do({"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list \"GRID A\"", "push \"Create GA-drawing\" create"});
    Open("G   [2]");
    // The beam is 510 high below -280, so it ends at -790. Below the thicker part, which ends at
    // -430, 360 of it can be seen.
    for (const double figure : {280.0, 150.0, 360.0}) EXPECT_TRUE(Tells(figure)) << figure << '\n' << Texts(GR_O_DIMENSION);
}

// The steps are drawn in an upright plane, and the underside goes from 1000,0 to 3000,1300, not
// parallel to them. The rise of 1300 has to be told, since no single thickness describes the
// flight.
TEST_F(ReadableSheets, TellTheSoffitOfAStairThatIsNotEquallyThick) {
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000", "action CreateConcreteSlab", "keyin 0,0",
        "keyin 0,500", "keyin 1000,500", "keyin 1000,1000", "keyin 2000,1000", "keyin 2000,1500", "keyin 3000,1500", "keyin 3000,1300",
        "keyin 1000,0", "keyin 0,0", "action Interrupt", "action NumberModified", "action SelectAll", "action CreateCastUnitDrawings"});
    Open("C [A\\1]");
    EXPECT_TRUE(Tells(1300));
    // The 964.2 is how far the corner 0,500 lies from the line of the underside, measured square
    // to it: (1300 * 1000 + 2000 * 500) / 2385.4. Drawing and list must call the part by the same
    // size.
    EXPECT_NE(Texts(GR_O_MARK).find("250*964.2\n"), std::string::npos) << "as in its list\n" << Texts(GR_O_MARK);
}

// Each stair has eight treads, 270 apart and 178 higher each time, so between the first and the
// last there are 7 * 270 = 1890. The stringers go on to the ninth step, at 2430 and 1602.
TEST_F(ReadableSheets, TellTheStepsOfEachStairInOneFigure) {  // two that climb toward each other
    const auto at = [](const char* x, int y, int z) {
        return std::string("keyin ") + x + ',' + std::to_string(y) + ',' + std::to_string(z);
    };
    // The second stair begins at 9000 and goes back, its way is -1. The same sums then count down
    // from its foot, and the treads come in the reverse order along y.
    for (const auto& [foot, way] : {std::pair(1000, 1), std::pair(9000, -1)}) {
        Do({"action PartProperties", "set part_attrib profile UPN200", "push part_attrib ok", "action CreateBeam"});
        for (const char* x : {"300", "1300"}) Do({at(x, foot, 0), at(x, foot + way * 2430, 1602)});
        Do({"action PartProperties", "set part_attrib profile PL270*40", "push part_attrib ok", "action CreateBeam"});
        for (int step = 1; step < 9; ++step)
            for (const char* x : {"340", "1260"}) Do({at(x, foot + way * 270 * step, 178 * step)});
        Do({"action Interrupt"});
    }
    OpenDrawingOf("GRID 1");
    const std::string told = Texts(GR_O_DIMENSION), steps = "7x270=1890";
    const size_t first = told.find(steps);
    // Looks for the figure a second time behind the first, so both stairs must have theirs. If the
    // first is missing, the second search is not made.
    EXPECT_TRUE(first != told.npos && told.find(steps, first + 1) != told.npos) << told;
}

// Four footings of one name stand in a row at 2000 and a fifth of another name at the end. The
// size is wanted once for the four and once for the other, so twice; the level in brackets stands
// at all five.
TEST_F(ReadableSheets, TellTheSizeOfEqualFootingsOnceWhereTheyStandClose) {
    SetGrid("0 4*2000", "0 6000");
    const auto create = [](const std::string& name, const std::vector<std::string>& places) {
        Do({"action PadFootingProperties", "set diaConcretePadFooting name " + name, "set diaConcretePadFooting profile 900*900",
            "push diaConcretePadFooting ok", "action CreatePadFooting"});
        for (const std::string& x : places) Do({"keyin " + x + ",0"});
        Do({"action Interrupt"});
    };
    create("OTHER", {"8000"});  // with a mark of its own
    create("FOOTING", {"0", "2000", "4000", "6000"});
    OpenDrawingOf("PLAN +0");
    const std::string marks = Texts(GR_O_MARK), size = "900*900";
    int sizes = 0;
    // Goes on one character behind the last find. When nothing more is found the loop ends, so a
    // text without the size gives 0.
    for (size_t at = marks.find(size); at != marks.npos; at = marks.find(size, at + 1)) ++sizes;
    EXPECT_EQ(sizes, 2) << marks;
    EXPECT_EQ(std::ranges::count(marks, '('), 5) << marks << "the level of each";
}

// The slab goes round a shaft from 3900 to 6000 in x and from 800 to 3000 in y. The mark has to
// point to the broad part left of the shaft; the strips above and below it are not accepted,
// though they are slab as well.
TEST_F(ReadableSheets, PointToASlabAndNotToTheShaftThatItGoesRound) {
    SetGrid("0 6000", "0 6000");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 180", "push diaConcreteSlab ok", "action CreateConcreteSlab"});
    for (const char* corner : {"0,0", "6000,0", "6000,800", "3900,800", "3900,3000", "6000,3000", "6000,6000", "0,6000", "0,0"})
        Do({std::string("keyin ") + corner});
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    const Ids_t marks = All().GetObjectIds(GR_O_MARK);
    drMark_s mark;
    ASSERT_TRUE(marks.size() == 1 && All().ReadRecord(marks[0], mark));
    EXPECT_LT(mark.base.point.x, 3900);
}

// The slab ends at 5500 while the grid goes on to 12000, so there is empty room right beside it.
// Between the joists a field is 2500 or 3000 wide, which is 25 or 30 mm at the scale of 100 set
// here.
TEST_F(ReadableSheets, WriteTheMarkOfAFloorOnItAndNotIntoTheShaftBesideIt) {  // between joists that leave no room across
    SetGrid("0 12000", "0 7000");
    Do({"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok", "action CreateBeam"});
    for (const char* x : {"0", "3000", "5500"}) Do({std::string("keyin ") + x + ",0,-200", std::string("keyin ") + x + ",7000,-200"});
    Do({"action Interrupt", "action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "set diaConcreteSlab assembly_number_prefix FLOOR", "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0",
        "keyin 5500,0", "keyin 5500,7000", "keyin 0,7000", "keyin 0,0", "action Interrupt", "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan));
    const drawings::ViewMap_c map(plan);
    int floors = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        if (!All().ReadRecord(id, mark) || !mark.shown.starts_with("FLOOR")) continue;
        ++floors;
        const geometry::Extrema_c box = grprGetExtrema(*All().CreatePresentation(*All().GetObjectById(id)));
        // Both corners of the mark are brought back into the model, so the whole text has to lie
        // on the slab and not just the point where it begins.
        const Vector_c low = map.FromPaper(box.min), high = map.FromPaper(box.max);
        EXPECT_TRUE(low.x > 0 && high.x < 5500 && low.y > 0 && high.y < 7000) << low.x << ' ' << high.x;
    }
    // Also fails if the mark was left out, in which case the loop would have checked nothing.
    EXPECT_EQ(floors, 1);
}

// The trench is half a ring at -1800, between the radii 6800 and 8700, and the floor lies at 0
// inside it. A mark of the trench that is written on the floor would be read as one of the floor.
TEST_F(ReadableSheets, WriteNoMarkOfATrenchOnTheFloorThatItGoesRound) {  // there one would dig as deep as in the trench
    SetGrid("-12000 12000 12000", "-12000 12000 12000");
    // Sets the properties of one kind of part, draws one and ends the command. Values that are not
    // given stay as the last call left them: the floor below gives only its prefix and keeps the
    // 300 and the depth of the trench.
    const auto draw = [](const std::string& kind, const std::string& dialog, const std::vector<std::string>& values, const char* z,
                         const std::vector<std::string>& corners) {
        Do({"action " + kind + "Properties"});
        for (const std::string& value : values) Do({"set " + dialog + ' ' + value});
        Do({"push " + dialog + " ok", "action Create" + kind});
        for (const std::string& corner : corners) Do({"keyin " + corner + z});
        Do({"action Interrupt"});
    };
    // Seven points from 90 to 270 degrees in steps of 30, which is the left half of a circle round
    // the origin.
    const auto round = [](double radius) {  // half a ring
        std::vector<std::string> line;
        for (int i = 3; i <= 9; ++i) {
            const double angle = i * std::numbers::pi / 6;
            line.push_back(std::to_string(radius * std::cos(angle)) + ',' + std::to_string(radius * std::sin(angle)));
        }
        return line;
    };
    // Takes the first line by value, as it is added to: the way back is appended, then the first
    // point again. Appending an element of the same vector is allowed, even if that has to grow.
    const auto closed = [](std::vector<std::string> line, const std::vector<std::string>& back) {
        line.insert(line.end(), back.begin(), back.end());
        line.push_back(line.front());
        return line;
    };
    std::vector<std::string> outer = round(8700);
    // The outer arc is turned round so that the outline goes along the inner arc and comes back
    // along the outer one. In the same order the two would cross.
    std::ranges::reverse(outer);
    Do({"answer \"Objects outside\" 1"});
    draw("ConcreteSlab", "diaConcreteSlab", {"profile 300", "position_depth Behind", "assembly_number_prefix TRENCH"}, ",-1800",
         closed(round(6800), outer));
    draw("ConcreteSlab", "diaConcreteSlab", {"assembly_number_prefix FLOOR"}, ",0", closed(round(6800), {"6000,-6800", "6000,6800"}));
    for (const double radius : {7000, 8500, 10900}) {
        std::vector<std::string> line = round(radius);
        line.push_back(line.back());
        draw("ConcretePanel", "diaConcretePanel", {"profile 2500*300", "position_depth Front"}, ",-1800", line);
    }
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    int trenches = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        if (!All().ReadRecord(id, mark) || !mark.shown.starts_with("TRENCH")) continue;
        ++trenches;
        const Vector_c& at = mark.position;
        // Where the position differs from the place beside the part, the mark is tied to it by a
        // leader line, and then it may stand anywhere. Without one it has to stand outside the
        // floor, beyond 6800 to the left, above or below.
        const bool isLed = !(mark.position == mark.beside);
        EXPECT_TRUE(isLed || at.x < -6800 || std::abs(at.y) > 6800) << at.x << ' ' << at.y;
    }
    EXPECT_EQ(trenches, 1);
}

// The slab has the form of a U whose legs, 0 to 1500 and 18500 to 20000, reach across line A,
// while its back lies 6500 behind it. The middle of the part is at 10000, where the elevation
// shows nothing, so the mark must point to one of the legs.
TEST_F(ReadableSheets, PointToTheEndsOfWhatRunsRoundBehindAnElevation) {  // between them nothing of it is drawn
    SetGrid("0 20000", "0 8000");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "push diaConcreteSlab ok", "action CreateConcreteSlab"});
    for (const char* corner :
         {"0,-500", "1500,-500", "1500,6500", "18500,6500", "18500,-500", "20000,-500", "20000,8000", "0,8000", "0,-500"})
        Do({std::string("keyin ") + corner});
    Do({"action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100",
        "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("GRID A");
    const Ids_t marks = All().GetObjectIds(GR_O_MARK);
    drMark_s mark;
    ASSERT_TRUE(marks.size() == 1 && All().ReadRecord(marks[0], mark));
    EXPECT_TRUE(mark.base.point.x < 1500 || mark.base.point.x > 18500) << mark.base.point.x;
    EXPECT_FALSE(mark.position == mark.beside) << mark.position.x;
}

// Six covers lie over a pit of 5000 by 5000, three across and two deep, with walls and beams
// below. At this scale no cover has room for its mark, so all have to go outside, where no other
// cover can be meant.
TEST_F(ReadableSheets, WriteNoMarkOfACoverAcrossTheNextOne) {  // of a pit, at a scale at which none has room for its own
    SetGrid("0 5000", "0 2400 2600");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 180", "set diaConcreteSlab position_depth Front",
        "push diaConcreteSlab ok"});
    const char* const across[] = {"0", "1500", "3300", "5000"};
    for (int i = 0; i < 3; ++i)
        for (const auto& [low, high] : {std::pair("0", "2500"), {"2500", "5000"}}) {
            const std::string left = "keyin " + std::string(across[i]) + ',', right = "keyin " + std::string(across[i + 1]) + ',';
            Do({"action CreateConcreteSlab", left + low, right + low, right + high, left + high, left + low, "action Interrupt"});
        }
    Do({"action ConcretePanelProperties",
        "set diaConcretePanel profile 2000*400",
        "set diaConcretePanel position_depth Behind",
        "push diaConcretePanel ok",
        "action CreateConcretePanel",
        "keyin 0,0,-2000",
        "keyin 5000,0,-2000",
        "keyin 5000,5000,-2000",
        "keyin 0,5000,-2000",
        "keyin 0,0,-2000",
        "answer \"Objects outside\" 1",
        "action FinishPolygonInput",
        "action Interrupt",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 400*300",
        "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok",
        "action CreateConcreteBeam",
        "keyin 1500,200",
        "keyin 1500,4800",
        "keyin 3300,200",
        "keyin 3300,4800",
        "keyin 200,2500",
        "keyin 1350,2500",
        "keyin 1650,2500",
        "keyin 3150,2500",
        "keyin 3450,2500",
        "keyin 4800,2500",
        "action Interrupt",
        "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_view",
        "set gdv_dial gr_dv_main_scale 100",
        "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan));
    const drawings::ViewMap_c map(plan);
    int covers = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        ASSERT_TRUE(All().ReadRecord(id, mark));
        // Walls and beams have marks as well. Only those of the covers are looked at, told by the
        // part that the mark belongs to.
        if (!models().IsContourPlate(mark.model)) continue;
        ++covers;
        grprForEach(*All().CreatePresentation(*All().GetObjectById(id)), [&map](const grprPrimitive_c& piece, auto*) {
            // The leader lines have to cross the pit to reach their covers, so just the words are
            // tested.
            if (!dynamic_cast<const grprTextPrimitive_ci*>(&piece)) return;
            const Vector_c low = map.FromPaper(grprGetExtrema(piece).min), high = map.FromPaper(grprGetExtrema(piece).max);
            EXPECT_TRUE(high.x < 0 || low.x > 5000 || high.y < 0 || low.y > 5000) << low.x << ' ' << low.y;
        });
    }
    // Three fields times two halves. A cover whose mark was dropped for want of room would be
    // missing here.
    EXPECT_EQ(covers, 6);
}

// Under the landing lie two beams, and beyond it come the treads of a stair, 270 apart, which is
// 2.7 mm at 1:100. That is less than a line of text needs, so the marks can easily run into each
// other.
TEST_F(ReadableSheets, WriteTheMarkOfALandingOnItAndThoseOfItsBeamsOutside) {
    SetGrid("0 5000", "0 5000");
    Do({"action PartProperties", "set part_attrib profile IPE200", "set part_attrib position_depth Behind", "push part_attrib ok",
        "action CreateBeam"});
    for (const char* y : {"0", "1200", "1500", "1770", "2040", "2310"})  // two under it, and the steps of a stair
        Do({std::string("keyin 0,") + y, std::string("keyin 1400,") + y});
    Do({"action Interrupt", "action ContourPlateProperties", "set contour_plate_dialog profile PL8", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin 0,-40", "keyin 1400,-40", "keyin 1400,1240", "keyin 0,1240", "keyin 0,-40", "action Interrupt",
        "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    std::vector<drawings::Rect_s> texts;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        grprForEach(*All().CreatePresentation(*All().GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
            const auto box = grprGetExtrema(piece);
            if (dynamic_cast<const grprTextPrimitive_ci*>(&piece)) texts.push_back({box.min.x, box.min.y, box.max.x, box.max.y});
        });
    ASSERT_GE(texts.size(), 3u);
    for (size_t i = 0; i < texts.size(); ++i)
        for (size_t k = 0; k < i; ++k) EXPECT_FALSE(texts[i].Grown(-0.1).Touches(texts[k])) << texts[i].x0 << ' ' << texts[i].y0;
}

// Four plates lie round a hole from 1900 to 4100 and from 2900 to 6100. The hole is the largest
// free place of the platform, so it is where a mark would go if the search knew nothing of what is
// missing there.
TEST_F(ReadableSheets, WriteNoMarkIntoTheHoleOfAPlatform) {  // as if a plate lay over it
    SetGrid("0 6000", "0 9000");
    Do({"action PartProperties", "set part_attrib profile IPE180", "set part_attrib assembly_number_prefix PB", "push part_attrib ok",
        "action CreateBeam"});
    for (const char* x : {"1000", "1900", "4100", "5000"}) Do({std::string("keyin ") + x + ",2000", std::string("keyin ") + x + ",7000"});
    for (const char* y : {"2000", "7000"}) Do({std::string("keyin 1000,") + y, std::string("keyin 5000,") + y});
    for (const char* y : {"2900", "6100"}) Do({std::string("keyin 1900,") + y, std::string("keyin 4100,") + y});
    Do({"action Interrupt", "action ContourPlateProperties", "set contour_plate_dialog profile PL8",
        "set contour_plate_dialog assembly_number_prefix CH", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok"});
    // Each entry gives left, right, low and high. The plates go 50 beyond the lines of the outer
    // beams and meet the hole at the lines of the inner ones.
    for (const auto& [x0, x1, y0, y1] : {std::array{"950", "1900", "1950", "7050"}, std::array{"4100", "5050", "1950", "7050"},
                                         std::array{"1900", "4100", "1950", "2900"}, std::array{"1900", "4100", "6100", "7050"}}) {
        Do({"action CreateContourPlate"});
        for (const auto& [x, y] : {std::pair(x0, y0), std::pair(x1, y0), std::pair(x1, y1), std::pair(x0, y1), std::pair(x0, y0)})
            Do({std::string("keyin ") + x + ',' + y});
        Do({"action Interrupt"});
    }
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 75", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    int plates = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        if (!All().ReadRecord(id, mark) || !mark.shown.starts_with("CH")) continue;
        ++plates;
        const Vector_c& at = mark.position;
        EXPECT_FALSE(at.x > 1900 && at.x < 4100 && at.y > 2900 && at.y < 6100) << mark.shown << ' ' << at.x << ' ' << at.y;
    }
    EXPECT_EQ(plates, 4);
}

// Two cases where the nearest free place misleads. A beam seen from its end beside a column would
// lend its mark to the column, and a beam curved in plan stands away from the straight line
// between its ends.
TEST_F(ReadableSheets, WriteTheMarkOfAPartWhereNoOtherOneIsNearer) {
    SetGrid("0 10000", "0 6000", "0 3000");
    // Returns the last mark whose text begins with the series. If there is none the record comes
    // back as it was made, and the callers see that by its id.
    const auto markOf = [](const std::string& series) {
        drMark_s found;
        for (const int id : All().GetObjectIds(GR_O_MARK))
            if (drMark_s mark; All().ReadRecord(id, mark) && mark.shown.starts_with(series)) found = mark;
        return found;
    };
    Do({"action ColumnProperties",
        "set column_attrib profile HEA200",
        "set column_attrib top 4000",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,0",
        "action Interrupt",
        "action PartProperties",
        "set part_attrib profile HEA160",
        "set part_attrib assembly_number_prefix END",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,0,3000",
        "keyin 10000,0,3000",
        "action Interrupt",
        "action PartProperties",
        "set part_attrib assembly_number_prefix BOW",
        "set part_attrib beam_curve \"Plane XZ\"",
        "set part_attrib radius 9000",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,3000,3000",
        "keyin 10000,3000,3000",
        "action Interrupt"});
    OpenDrawingOf("GRID 1");
    const drMark_s end = markOf("END");
    ASSERT_TRUE(end.id);
    EXPECT_FALSE(end.position == end.beside) << "beside the column it would be read as the mark of that: a leader line tells";
    OpenDrawingOf("PLAN +3000");
    // The line before has made a second drawing but opened the first again, so the plan has to be
    // opened by its own key.
    Open("G   [2]");
    const drMark_s bow = markOf("BOW");
    ASSERT_TRUE(bow.id);
    // Half the chord is 5000, so the middle of the circle lies 7483 from it. If the mark points to
    // a place above y = 3000 the beam bends upward and the middle is below, hence the -1.
    const double toCentre = std::sqrt(9000.0 * 9000 - 5000.0 * 5000), side = bow.base.point.y > 3000 ? -1 : 1;
    const double fromArc = std::hypot(bow.position.x - 5000, bow.position.y - 3000 - side * toCentre) - 9000;
    // The beam stands 9000 - 7483 = 1517 away from its chord in the middle. A mark at the chord
    // would give that, and the limit of 1000 lies well below it.
    EXPECT_LT(std::abs(fromArc), 1000) << "not at the chord";
}

// The flight rises 3000 on 4000 and soon passes the height at which the plan is cut. The mark must
// point to the lower steps, which are drawn, and not to the middle at about y = 2000.
TEST_F(ReadableSheets, PointToTheStepsOfAFlightThatThePlanCuts) {
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 1200", "set diaConcreteSlab position_depth Middle",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 3000,0,0", "keyin 3000,4000,3000", "keyin 3000,4000,2800",
        "keyin 3000,260,0", "keyin 3000,0,0", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    const Ids_t marks = All().GetObjectIds(GR_O_MARK);
    drMark_s mark;
    ASSERT_TRUE(marks.size() == 1 && All().ReadRecord(marks[0], mark));
    EXPECT_LT(mark.base.point.y, 1500) << "above that it is cut off";
    EXPECT_FALSE(mark.position == mark.beside) << "with a leader line";
}

// The rails at 900 and at 2700 are broken at the post in the middle, so each consists of two
// pieces. The post goes up to 3300, just below the beam of 300 that hangs from 3600. From sill to
// lintel it is 1800.
TEST_F(ReadableSheets, TellSillAndLintelOfAWindowWithAPost) {
    const auto create = [](const char* profile, const std::vector<std::string>& ends) {
        Do({"action PartProperties", std::string("set part_attrib profile ") + profile, "push part_attrib ok", "action CreateBeam"});
        for (const std::string& end : ends) Do({"keyin " + end});
        Do({"action Interrupt"});
    };
    Do({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    create("IPE300", {"0,0,3600", "6000,0,3600"});
    create("SHS100*5", {"0,0,900", "3000,0,900", "3000,0,900", "6000,0,900", "0,0,2700", "3000,0,2700", "3000,0,2700", "6000,0,2700"});
    Do({"action ColumnProperties", "set column_attrib profile SHS100*5", "set column_attrib top 3300", "push column_attrib ok",
        "action CreateColumn", "keyin 3000,0", "action Interrupt", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close"});
    OpenDrawingOf("GRID A");
    EXPECT_TRUE(Tells(1800));
}

// The stringer rises 1780 on 2700, ten steps of 178 and 270. Then the storey is made 1900 high and
// the drawing is brought up to date. It has to tell the new step of 190 and the new slope without
// being made anew.
TEST_F(ReadableSheets, TellHowTreadsLieInTheirStringerAlsoAfterAnotherStoreyHeight) {
    // The check button makes the grid magnetic, so that parts lying on its planes go along when
    // the height changes. Without it the second call would move the lines alone.
    const auto setStorey = [](const std::string& height) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
            "set dia_grid_dialog dia_grid_zcoord \"0 " + height + '"', "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close"});
    };
    setStorey("1780");
    Do({"action PartProperties", "set part_attrib profile UPN200", "push part_attrib ok", "action CreateBeam", "keyin 300,1000,0",
        "keyin 300,3700,1780", "action PartProperties", "set part_attrib profile PL270*40", "push part_attrib ok", "action CreateBeam"});
    for (int step = 1; step < 10; ++step)
        for (const char* x : {"keyin 340,", "keyin 1260,"}) Do({x + std::to_string(1000 + 270 * step) + ',' + std::to_string(178 * step)});
    Do({"action Interrupt"});
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    // The stringer was made first and is the first part of each weld, so all the treads join its
    // assembly.
    for (size_t i = 1; i < parts.size(); ++i)
        Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(parts[i])});
    Do({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    // Opens the sheet from the list and closes both again, so the model can be changed between the
    // two calls.
    const auto expectStep = [](double rise, const char* slope) {
        Do({"action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
        EXPECT_TRUE(Tells(rise) && Tells(270)) << Texts(GR_O_DIMENSION);
        EXPECT_NE(Texts(GR_O_DIMENSION).find(slope), std::string::npos) << Texts(GR_O_DIMENSION);
        Do({"action CloseDrawing", "close Drawing_selection"});
    };
    // 1780 / 2700 is the tangent of 33.4 degrees. Later 1900 / 2700 is that of 35.13 degrees.
    expectStep(178, "33.4°");
    setStorey("1900");
    Do({"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
        "close Drawing_selection"});
    expectStep(190, "35.13°");
}

// The two halves meet at x = 0 and at x = 1000, but the model has a single weld between them. The
// text therefore has to say 2x, or the shop would close one joint and leave the other.
TEST_F(ReadableSheets, CountBothJointsOfARing) {  // one weld of the model
    Do({"action PartProperties", "set part_attrib profile PL8*80", "push part_attrib ok", "action CreateCurvedBeam", "keyin 0,0,0",
        "keyin 500,500,0", "keyin 1000,0,0", "keyin 1000,0,0", "keyin 500,-500,0", "keyin 0,0,0", "action Interrupt"});
    const std::vector<int> halves = productmodel::Structural().ObjectIds(DB_PART);
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(halves[0]) + " obj#" + std::to_string(halves[1]), "action NumberModified",
        "action SelectAll", "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    EXPECT_NE(Texts(GR_O_WELD).find("2x\n"), std::string::npos) << Texts(GR_O_WELD);
}

// Three welds: the large beam to the small one, and the small one to each of two plates. When the
// first is deleted the small beam and its plates become an assembly of their own, and the mark
// that stood for both plates has nothing left to point to on the old sheet.
TEST_F(ReadableSheets, LoseAMarkOfEqualWeldsWithThePartsOfAll) {  // which go on in another assembly, one of them changed
    Do({"action PartProperties", "set part_attrib profile HEA200", "push part_attrib apply", "action CreateBeam", "keyin 0,0,0",
        "keyin 6000,0,0", "set part_attrib profile HEA100", "push part_attrib apply", "keyin 6000,0,0", "keyin 9000,0,0",
        "set part_attrib profile PL10*50", "set part_attrib position_depth Front", "push part_attrib apply", "keyin 7500,-30,0",
        "keyin 7500,-30,1000", "keyin 7500,30,0", "keyin 7500,30,1000", "action Interrupt"});
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    // The first of each pair is the part that is welded to, by its place in the order in which the
    // four parts were made.
    for (const auto& [main, secondary] : {std::pair(0, 1), {1, 2}, {1, 3}})
        Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[size_t(main)]) + " obj#" +
            std::to_string(parts[size_t(secondary)])});
    Do({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    // Kept as a list since the sheet is opened twice, before and after the change, and both times
    // from the first row.
    const std::vector<std::string> open{"action DrawingList", "activate Drawing_selection dia_draw_select_list 1"};
    Do(open);
    EXPECT_NE(Texts(GR_O_WELD).find("2x\n"), std::string::npos) << Texts(GR_O_WELD);
    const std::vector<int> welds = productmodel::Structural().ObjectIds(DB_WELDING);
    // The third weld is made thicker first, so the two welds of the mark are no longer alike.
    // After that the first one is deleted, and its id was read before, while it still existed.
    Do({"action CloseDrawing", "close Drawing_selection", "objects " + std::to_string(welds[2]), "action WeldProperties",
        "push welding_attrib all_values", "set welding_attrib txtFldSize 8", "push welding_attrib modify",
        "objects " + std::to_string(welds[0]), "action DeleteSelected", "action NumberModified", "action DrawingList",
        "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update", "close Drawing_selection"});
    Do(open);
    // No text at all, since the large beam is left alone and has no weld any more.
    EXPECT_EQ(Texts(GR_O_WELD), "");
}

// Three arcs of 120 degrees close a ring of radius 4000 round 5000,5000, and six short beams point
// to its middle. Between these lie 40, 50, 70, 80, 50 and 70 degrees, and the first is 10 degrees
// from the axis.
TEST_F(ReadableSheets, SetOutAPlatformRoundATankByItsRadiusAndAngles) {
    // A point by its radius and its angle from the x axis, written with three decimals so that the
    // ends of neighbouring arcs meet.
    const auto at = [](double radius, double degrees) {
        const double angle = degrees * std::numbers::pi / 180;
        return tools::FormatText("keyin !%.3f,%.3f,0", 5000 + radius * std::cos(angle), 5000 + radius * std::sin(angle));
    };
    SetGrid("0 10000", "0 10000");
    Do({"action PartProperties", "set part_attrib profile UPN160", "push part_attrib ok", "action CreateCurvedBeam"});
    for (const double from : {10, 130, 250}) Do({at(4000, from), at(4000, from + 60), at(4000, from + 120)});
    Do({"action Interrupt", "action CreateBeam"});
    for (const double angle : {10, 50, 100, 170, 250, 300}) Do({at(3000, angle), at(4000, angle)});
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    const std::string texts = Texts(GR_O_DIMENSION);
    for (const char* figure : {"R 4000", "10°", "40°", "50°", "70°", "80°"})
        EXPECT_NE(texts.find(figure), std::string::npos) << figure << '\n' << texts;
}

// The slab rises from 3400 to 3650 over its depth of 5000. Its text gives the thickness and then
// both levels, the lower one first.
TEST_F(ReadableSheets, TellBothLevelsOfASlopingRoofSlab) {
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,0,3400", "keyin 6000,0,3400", "keyin 6000,5000,3650",
        "keyin 0,5000,3650", "keyin 0,0,3400", "action Interrupt"});
    OpenDrawingOf("PLAN +3600");
    EXPECT_EQ(drawings::placeInPlan(productmodel::Structural().ObjectIds(DB_PART).at(0), All().GetWorldOfView(All().GetViews().at(0))),
              "200 (+3.400 / +3.650)");
}

// A rise of 3200 on half a span of 4500 gives the radius (4500² + 3200²) / 6400 = 4764. The arch
// is drawn once as a curved beam and once as a polybeam of many short pieces, and both must tell
// the same.
TEST_F(ReadableSheets, MeasureAnArchToItsCrownAndTellItsRadiusHoweverItWasDrawn) {
    for (const bool isPolybeam : {false, true}) {
        system.NewModel(isPolybeam ? "polybeam" : "curved beam");
        Do({"action PartProperties", "set part_attrib profile CHS139.7*8", "set part_attrib position_depth Middle", "push part_attrib ok"});
        drawArc(isPolybeam, "0,0,3000", "4500,0,6200", "9000,0,3000");
        Do({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
        Open("A [A\\1]");
        const std::string texts = Texts(GR_O_DIMENSION);
        // The height of 3292.8 is the rise, plus half the tube at the crown, 69.85, plus 22.9 by
        // which the inner edge of the slanting end lies lower. With straight pieces the end has a
        // slightly different slope, hence the wider limit.
        const double ofFacets = isPolybeam ? 2 : 0.2;  // its ends are square to the first and the last one
        EXPECT_TRUE(std::ranges::any_of(All().GetObjectIds(GR_O_DIMENSION), [&](int id) {
            drDimension_s d;
            return All().ReadRecord(id, d) && std::abs(drToldLength(d) - 3292.8) < ofFacets;
        })) << texts;
        EXPECT_NE(texts.find("R 4764"), texts.npos) << texts;
        // A degree sign would mean that the short pieces were taken for a line with bends.
        EXPECT_EQ(texts.find("°"), texts.npos) << "it has no corner: " << texts;
    }
}

// The arch is half a circle of radius 4500. One purlin sits at its crown, the other 50 degrees
// further down, where the flange is so steep that 65 between two holes look like 65 * cos 50 =
// 41.8 from above.
TEST_F(ReadableSheets, MeasureTheHolesOfAnArchAlongItsFlange) {  // seen from above they lie nearer to each other than they are drilled
    Do({"action PartProperties", "set part_attrib profile HEA200", "set part_attrib position_depth Front", "push part_attrib ok"});
    drawArc(false, "0,0,3000", "0,4500,7500", "0,9000,3000");
    for (const auto& [turn, place] : {std::pair("0", "4500,7747"), {"-50", "8136.41,6051.31"}})
        Do({"action PartProperties", "set part_attrib profile HEA120", "set part_attrib position_depth Middle",
            std::string("set part_attrib value_rotation ") + turn, "push part_attrib ok", "action CreateBeam",
            std::string("keyin 0,") + place, std::string("keyin 3000,") + place, "action Interrupt"});
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action NumberModified", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)),
        "action CreateSinglePartDrawings"});
    Open("W [P\\1]");
    // The break in front lets the first figure be found like the others, by a break on either
    // side.
    const std::string texts = '\n' + Texts(GR_O_DIMENSION);
    // The 4027.8 runs along the flange: its top is at the radius 4500 + 190 = 4690, where 50
    // degrees make 4092.8, less the 65 between the holes of one purlin.
    for (const char* told : {"\n65\n", "\n4027.8\n"}) EXPECT_NE(texts.find(told), texts.npos) << told << texts;
    EXPECT_EQ(texts.find("\n41."), texts.npos) << "65 seen aslant" << texts;
}

// The posts are 4000 high and the arch between them has its crown at 7000, 3000 above and 3000
// inside. So it is half a circle that leaves the posts without a bend, and there is no angle to
// tell.
TEST_F(ReadableSheets, TellTheRadiusAndNoAnglesOfAnArchThatGoesOnInItsPosts) {
    Do({"action PartProperties", "set part_attrib profile CHS139.7*8", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreatePolybeam", "keyin 0,0,0", "keyin 0,0,4000", "keyin 3000,0,7000", "keyin 6000,0,4000", "keyin 6000,0,0",
        "keyin 6000,0,0", "action Interrupt"});
    const std::string frame = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    // The points are counted from 1, so 3 is the crown. Chamfered as an arc point, it turns the
    // two straight lines beside it into one arc.
    Do({"action ChamferProperties", "set dia_chamfer_dialog chamfer_type \"Arc point\"", "push dia_chamfer_dialog ok",
        "run acmd_chamfer_polygon_vertex \"\" obj#" + frame + ":3", "action NumberModified", "action SelectAll",
        "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    const std::string texts = Texts(GR_O_DIMENSION);
    EXPECT_NE(texts.find("R 3000"), texts.npos) << texts;
    EXPECT_EQ(texts.find("°"), texts.npos) << texts;
}

// Both long walls have a door from 2400 to 3600, right in the middle of the house. That is where a
// leader line to the middle of a wall would end, in an opening where nothing is drawn.
TEST_F(ReadableSheets, PointToAWallAndNotToItsDoor) {
    drawOuterWalls("2400", "3600");
    Do({"view3d 180 0", "action CutWithPolygon", "pick \"View_03 window_1\" 5000 5000 1500", "keyin 2400,5000,0", "keyin 3600,5000,0",
        "keyin 3600,5000,2100", "keyin 2400,5000,2100", "keyin 2400,5000,0", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    drMark_s mark;
    for (const int id : All().GetObjectIds(GR_O_MARK)) ASSERT_TRUE(All().ReadRecord(id, mark));
    EXPECT_TRUE(mark.base.point.x > 0 && (mark.base.point.x < 2400 || mark.base.point.x > 3600)) << mark.base.point.x;
}

// Ten planks of 1190 by 4800 lie side by side with joints of 10. A mark written across would reach
// over the joint into the next plank, so the texts have to go along them, one to each.
TEST_F(ReadableSheets, WriteMarksAlongThePlanksOfAFloor) {
    Do({"action CreateConcreteSlab"});
    for (int x = 0; x < 12000; x += 1200)
        for (const char* corner : {"5,100", "1195,100", "1195,4900", "5,4900", "5,100"}) {
            // The text of a corner begins with its x, and std::stoi reads up to the comma. The
            // plank is moved by adding its place to that number, and the rest of the text stays as
            // it is.
            const std::string place(corner);
            const size_t comma = place.find(',');
            Do({"keyin " + std::to_string(x + std::stoi(place)) + place.substr(comma)});
        }
    Do({"action Interrupt"});
    OpenDrawingOf("PLAN +0");
    std::vector<drawings::Rect_s> marks;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (const auto tree = All().CreatePresentation(*All().GetObjectById(id))) {
            const geometry::Extrema_c box = grprGetExtrema(*tree);
            const drawings::Rect_s own{box.min.x, box.min.y, box.max.x, box.max.y};
            // Compares with the marks that came before, and after that adds its own, so no mark is
            // compared with itself.
            EXPECT_TRUE(std::ranges::none_of(marks, [&](const drawings::Rect_s& other) { return other.Touches(own); }));
            marks.push_back(own);
        }
    EXPECT_EQ(marks.size(), 10u);
}

// The outline has six corners, one of them turning inward. The walls are one hatched area with a
// hole for the rooms, and the hole has to follow the walls round that corner too.
TEST_F(ReadableSheets, HatchTheOuterWallsOfAHouseWithAnInnerCornerAndNotItsRooms) {
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 2800*240", "set diaConcretePanel position_plane Right",
        "push diaConcretePanel ok", "action CreateConcretePanel", "keyin 0,0", "keyin 0,10000", "keyin 7000,10000", "keyin 7000,6500",
        "keyin 12000,6500", "keyin 12000,0", "keyin 0,0", "keyin 0,0", "action Interrupt"});
    OpenDrawingOf("PLAN +0");
    size_t corners = 0;
    for (const int id : All().GetObjectIds(GR_O_DRAWING_PART))
        if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
            grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                const auto* area = dynamic_cast<const grprAreaPrimitive_ci*>(&piece);
                // Adds up the sides of the holes in each hatched area. Six means that the rooms
                // were left out and that no corner was cut; without a hole the sum stays 0.
                for (size_t i = 0; area && i < area->m_Inner.size(); ++i) corners += area->m_Inner[i]->m_Segments.size();
            });
    EXPECT_EQ(corners, 6u) << "of the rooms";
}

// Seven windows and a door in a wall of 24000 leave little room beside the openings. Sills and
// lintels are told in the view itself: 900, then 2285 - 900 = 1385, and 3000 - 2285 = 715 above.
TEST_F(ReadableSheets, TellSillsOfAWallWithManyWindowsClearOfItsEnd) {
    Play(
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*365\npush diaConcretePanel ok\naction CreateConcretePanel\n"
        "keyin 0,0\nkeyin 24000,0\nkeyin 24000,0\naction Interrupt");
    const std::string wall = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    for (int i = 0; i < 7; ++i) {
        // Each window is 1510 wide and the next begins 2900 further on, so the last one ends at
        // 19890, before the door at 21680.
        const std::string from = std::to_string(980 + 2900 * i), to = std::to_string(2490 + 2900 * i);
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + wall + " posc#" + from + ":0:900;" + to + ":0:900;" + to + ":0:2285;" + from +
            ":0:2285"});
    }
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + wall + " posc#21680:0:0;23440:0:0;23440:0:2260;21680:0:2260",
        "action NumberModified", "objects " + wall, "action CreateCastUnitDrawings"});
    Open("C [A\\1]");
    EXPECT_TRUE(Tells(715) && Tells(1385) && Tells(900));
    drView_s view;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), view));
    const drBox_s box = drawings::ViewMap_c(view).PaperBox();
    size_t looked = 0;
    for (const int id : All().GetObjectIds(GR_O_DIMENSION, view.world)) {
        const auto tree = All().CreatePresentation(*All().GetObjectById(id));
        if (!tree) continue;
        grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
            const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
            const auto place = grprGetExtrema(piece);
            // Keeps the texts that lie between the bottom and the top of the wall. Those in the
            // rows above and below may well stand over the line of an end.
            if (!text || place.min.y < box.min.y || place.max.y > box.max.y) return;
            ++looked;
            // A figure that begins on one side of an end and stops on the other would have the
            // edge of the wall run through it.
            for (const double end : {box.min.x, box.max.x}) EXPECT_FALSE(place.min.x < end && place.max.x > end) << text->m_Text;
        });
    }
    EXPECT_GE(looked, 3u);
}

// The wall has three legs, and the last goes 4000 along x while it goes 3000 along y. Its window
// is 1500 wide by the root of 1200² + 900², but looks 1200 wide in the elevation. The elevation
// has to leave that out, and the drawing for the formwork has to tell the 1500.
TEST_F(ReadableSheets, TellTheWindowsOfAWallThatGoesRoundCornersInElevationsAndForItsFormwork) {
    Play("action CreateConcretePanel\nkeyin 0,5000\nkeyin 0,0\nkeyin 6000,0\nkeyin 10000,3000\nkeyin 10000,3000\naction Interrupt");
    const std::string wall = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + wall + " posc#2000:0:900;3110:0:900;3110:0:2285;2000:0:2285",
        "run acmd_create_cut_with_polygon \"\" obj#" + wall + " posc#7600:1200:800;8800:2100:800;8800:2100:2180;7600:1200:2180"});
    OpenDrawingOf("GRID A");
    for (const double figure : {2000.0, 1110.0, 2890.0, 900.0, 1385.0}) EXPECT_TRUE(Tells(figure)) << figure;
    EXPECT_FALSE(Tells(1200)) << "of the leg that is seen askew";
    Do({"action SelectAll", "action CreateCastUnitDrawings"});
    Open("C [A\\1]");
    for (const double figure : {1500.0, 1380.0, 800.0}) EXPECT_TRUE(Tells(figure)) << figure;
    EXPECT_FALSE(Tells(804)) << "where it is seen askew";
}

// Of two beams one lies at 1600, between the two plans and out of reach of both. When the drawing
// is made a message has to name that part, as nobody would miss it on the sheet.
TEST_F(ReadableSheets, AreNamedWithTheLandingThatNoPlanShows) {
    Do({"action PartProperties", "set part_attrib profile IPE200", "set part_attrib assembly_number_prefix LB", "push part_attrib ok",
        "action CreateBeam", "keyin 1000,2000,1600", "keyin 5000,2000,1600", "keyin 1000,2000,3600", "keyin 5000,2000,3600",
        "action Interrupt", "action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
        "push dia_grid_views_dialog grid_views_cancel", "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\""});
    // Has to be static: the lambda below is handed over with no capture, and it can use a static
    // variable without one.
    static std::string told;
    vgRunScriptLine("push \"Create GA-drawing\" create", [](const char* text) { told += text; });
    EXPECT_NE(told.find("Parts that neither PLAN +0 nor PLAN +3600 shows, as they lie between what the two reach: 1 (LB\\1)"), told.npos)
        << told;
}

// Two walls meet in a T, and each has a door of 1010 close to that corner. The chains of both then
// want the same spot. The second round makes the building longer, and with the smaller scale there
// is less room still.
TEST_F(ReadableSheets, KeepChainsOfWallsApartWhoseDoorsLieInTheSameCorner) {
    for (const char* length : {"12000", "24000"}) {  // the latter has a corridor behind the wall, at half the scale
        system.NewModel(length);
        const std::string end = std::string("keyin ") + length, corridor = end + ",7000\n";
        Play(
            "action ConcretePanelProperties\nset diaConcretePanel profile 2700*120\npush diaConcretePanel ok\naction "
            "CreateConcretePanel\n" +
            ("keyin 0,5000\n" + end + ",5000\n" + end + ",5000\nkeyin 6000,0\nkeyin 6000,4940\nkeyin 6000,4940\n") +
            (length[0] == '2' ? "keyin 0,7000\n" + corridor + corridor + "keyin 0,14000\nkeyin 6000,14000\nkeyin 6000,14000\n" : "") +
            "action Interrupt");
        const Ids_t walls = productmodel::Structural().ObjectIds(DB_PART);
        ASSERT_GE(walls.size(), 2u);
        const auto cut = [](int wall, const std::string& corners) {
            Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + corners});
        };
        cut(walls[0], "3430:5000:0;4440:5000:0;4440:5000:2135;3430:5000:2135");
        cut(walls[1], "6000:3800:0;6000:4810:0;6000:4810:2135;6000:3800:2135");
        OpenDrawingOf("PLAN +0");
        // Makes sure both doors are told. Leaving one chain out would also keep the figures clear
        // of lines, but that is not what is wanted.
        EXPECT_EQ(TimesTold(1010), 2);
        ExpectFiguresClearOfLines();
    }
}

// Two houses in a row have doors of 1010 and 1020, so a figure tells which house it belongs to. A
// second view then shows the first house alone.
TEST_F(ReadableSheets, TellNothingOfWindowsBesideTheViewOfOneHouse) {
    Play(
        "action CreateConcretePanel\nkeyin 0,0\nkeyin 6000,0\nkeyin 6000,0\nkeyin 6000,0\nkeyin 12000,0\nkeyin 12000,0\n"
        "action Interrupt");
    const Ids_t walls = productmodel::Structural().ObjectIds(DB_PART);
    for (const auto& [wall, corners] : {std::pair(walls.at(0), "1900:0:0;2910:0:0;2910:0:2135;1900:0:2135"),
                                        std::pair(walls.at(1), "7900:0:0;8920:0:0;8920:0:2135;7900:0:2135")})
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + corners});
    OpenDrawingOf("PLAN +0");
    ASSERT_TRUE(Tells(1010) && Tells(1020));
    // The two picks in the plan of the model mark the area from -300,-300 to 6030,3000. It ends
    // just behind the first house, before the door of the next one at 7900.
    Do({"action NamedViews", "select \"Modelling named views\" dia_named_view_list \"PLAN +0\"",
        "push \"Modelling named views\" ViewToVisibleButton", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1",
        "action ViewFromModelArea", "pick \"View_02 window_1\" -300 -300 0", "pick \"View_02 window_1\" 6030 3000 0"});
    EXPECT_EQ(TimesTold(1010), 2);
    // Still told once, in the plan of both houses. A second one would come from the new view and
    // measure something that lies outside it.
    EXPECT_EQ(TimesTold(1020), 1) << "the door of the next house";
    drView_s plan, house;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan) && All().ReadRecord(All().GetViews().back(), house));
    EXPECT_EQ(house.scale, plan.scale);
    for (const int kind : {GR_O_MARK, GR_O_GRID_LINE}) EXPECT_FALSE(All().GetObjectIds(kind, house.world).empty()) << kind;
    EXPECT_TRUE(All().GetViewsBeyondSheet().empty());
    gr_close_drawing_and_editor();
}

// Four houses stand side by side, each 1400 higher than the last, with two storeys of 2800. The
// windows of one storey lie at different heights from house to house and still belong in one line
// of dimensions.
TEST_F(ReadableSheets, TellWindowsOfSteppedHousesInOneLineForEachStorey) {
    constexpr int houses = 4, step = 1400, storey = 2800;
    SetGrid("0 4*6000", "0 6000");
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*240", "push diaConcretePanel ok",
        "answer \"Objects outside work area\" 1"});
    for (int i = 2 * houses - 1; i >= 0; --i) {  // the highest first: only that one lies outside
        // The number i holds both: i / 2 is the house and i % 2 the storey. For i = 5 that is the
        // third house and its upper floor, so the wall begins at x = 12000 and z = 2 * 1400 + 2800
        // = 5600.
        const int left = i / 2 * 6000, foot = i / 2 * step + i % 2 * storey, sill = foot + 900, lintel = foot + 2200;
        const auto corner = [](int x, int z) { return std::to_string(x) + ":0:" + std::to_string(z); };
        const std::string z = ",0," + std::to_string(foot), end = "keyin " + std::to_string(left + 6000) + z;
        Do({"action CreateConcretePanel", "keyin " + std::to_string(left) + z, end, end, "action Interrupt"});
        // The wall just made has the last id. The window begins 10 * i and ends 20 * i further to
        // the right, so it is 1000 + 10 * i wide and no two are alike.
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()) + " posc#" +
            corner(left + 2000 + 10 * i, sill) + ';' + corner(left + 3000 + 20 * i, sill) + ';' + corner(left + 3000 + 20 * i, lintel) +
            ';' + corner(left + 2000 + 10 * i, lintel)});
    }
    OpenDrawingOf("GRID A");
    std::map<int, double> lines;  // of the sets from left to right: how far below the building
    for (const int id : All().GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; All().ReadRecord(id, d) && d.direction.y < -0.99) lines[d.set] = d.distance;
    EXPECT_EQ(lines.size(), 4u) << "two storeys, the lines of the grid, and the whole";
    for (int i = 0; i < 2 * houses; ++i) EXPECT_EQ(TimesTold(1000 + 10 * i), 1) << i;
    EXPECT_EQ(TimesTold(6000), houses);
    // The sill is 900 above the floor of its own storey and the window 2200 - 900 = 1300 high, and
    // that holds for all eight. Measured from one common level the sills would give eight
    // different figures.
    for (const double height : {900, 1300}) EXPECT_EQ(TimesTold(height), 2 * houses) << "from each floor";
}

// The railing has sides of 1240, 3600 and 1240. The front view has to look at the long one: up on
// paper is up in the building, and right on paper is along x.
TEST_F(ReadableSheets, ShowARailingRoundThreeSidesFromItsLongestOne) {
    Play(
        "action CreatePolybeam\nkeyin 0,60,1100\nkeyin 0,1300,1100\nkeyin 3600,1300,1100\nkeyin 3600,60,1100\nkeyin 3600,60,1100\n"
        "action ColumnProperties\nset column_attrib profile SHS40*4\nset column_attrib top 1000\npush column_attrib ok\naction "
        "CreateColumn\n"
        "keyin 0,700\nkeyin 1800,1300\nkeyin 3600,700\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\naction SelectAll\n"
        "action CreateAssemblyDrawings");
    Open("A [A\\1]");
    drView_s front;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), front) && front.view_type == GR_V_FRONT);
    // The axes of a view are one long, so a difference of 1 means that the axis lies wholly in
    // that direction.
    EXPECT_NEAR(front.system.yPoint.z - front.system.origin.z, 1, 1e-6);
    EXPECT_NEAR(front.system.xPoint.x - front.system.origin.x, 1, 1e-6) << "along its front";
}

// Three frames with the axes of their stiles 2700 apart. Over all comes half a stile on both
// sides, so 2700 + 48.3 for round tubes. The clear size is told by the axes with round tubes, and
// by the faces with square tubes and flats: 2700 - 50 and 2700 - 60.
TEST_F(ReadableSheets, TellHowWideAWeldedFrameIsAndMixNoFaceWithAnAxis) {
    struct Frame_s {
        std::string stile, rail;
        double end, width, between;  // of a rail; over all, and by the axes of tubes or the faces of others
    };
    for (const Frame_s& frame : {Frame_s{"CHS48.3*3.2", "CHS33.7*2.6", 24.2, 2748.3, 2700},
                                 {"SHS50*4", "SHS40*4", 25, 2750, 2650},
                                 {"FL60*10", "D20", 30, 2760, 2640}}) {
        // The first three letters, CHS, SHS and FL6, give each round a model of its own.
        system.NewModel(frame.stile.substr(0, 3));
        const auto draw = [](const std::string& profile, const std::vector<std::string>& ends) {
            Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib position_depth Middle",
                "set part_attrib position_plane Middle", "set part_attrib rotation Top", "push part_attrib ok", "action CreateBeam"});
            for (const std::string& end : ends) Do({"keyin " + end});
            Do({"action Interrupt"});
        };
        draw(frame.stile, {"0,0,200", "0,0,1600", "2700,0,200", "2700,0,1600"});
        for (const std::string z : {"300", "700", "1100", "1500"})
            draw(frame.rail, {std::to_string(frame.end) + ",0," + z, std::to_string(2700 - frame.end) + ",0," + z});
        Do({"action SelectAll", "action MakeAssembly", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
        Open("A [A\\1]");
        for (const double told : {frame.width, frame.between}) EXPECT_EQ(TimesTold(told), 1) << frame.stile << ' ' << told;
        // Half a stile less than the axes, 2675 for the square tube, would be measured from the
        // face of one stile to the axis of the other.
        EXPECT_FALSE(Tells(2700 - (frame.width - 2700) / 2)) << frame.stile << ": from a face to the other axis";
    }
}

// Nine flat bars lie 100 apart, one drawn and eight copied, each with holes at 200 and 3800.
// Between them sit spacers of 92, which is 100 less the 8 of a bar. The rows of 92 and 8 would say
// nothing that the spacing of the bars does not.
TEST_F(ReadableSheets, SetOutTheBarsOfARackInOneLineAndTellTheirHolesOnce) {
    const std::string bar = "action PartProperties\nset part_attrib position_depth Middle\nset part_attrib position_plane Middle\n";
    Play(bar +
         "set part_attrib profile PL8*60\nset part_attrib rotation Front\npush part_attrib ok\naction CreateBeam\n"
         "keyin 0,0,0\nkeyin 4000,0,0\naction Interrupt\naction BoltProperties\nset screw_attrib sp_size 20\n"
         "set screw_attrib sp_bolt 1\nset screw_attrib sp_distx 3600\nset screw_attrib sp_disty 0\nset screw_attrib sp_rotation "
         "Front\npush screw_attrib ok\n"
         "action CreateBolts\npick \"View_01 window_1\" 1000 0 0\npick \"View_01 window_1\" 0 0 0 2\nkeyin 200,0,0\n"
         "keyin 3800,0,0\naction Interrupt\naction SelectAll\naction CopyTranslate\nset Copy dz 100\nset Copy no_of_copies 8\n"
         "push Copy dia_copy_apply\npush Copy dia_copy_ok");
    Do({"action PartProperties", "set part_attrib profile CHS33.7*3.2", "push part_attrib ok", "action CreateBeam"});
    for (const std::string x : {"200", "3800"})
        for (int i = 0; i < 8; ++i)
            Do({"keyin " + x + ",0," + std::to_string(100 * i + 4), "keyin " + x + ",0," + std::to_string(100 * i + 96)});
    Do({"action Interrupt", "action SelectAll", "action MakeAssembly", "action NumberModified", "action SelectAll",
        "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    EXPECT_FALSE(Tells(92)) << "each spacer between its bars";
    const std::string marks = Texts(GR_O_MARK);
    // The first and the last find are the same, so the text comes at most once. That would also
    // hold if it were missing, which the next line rules out.
    EXPECT_EQ(marks.find("Ø22"), marks.rfind("Ø22")) << marks;
    EXPECT_NE(marks.find("Ø22"), marks.npos) << marks;
}

// The stringer hangs below z = 0 and the rails have their axes at 1100 and 500. With a square tube
// or a flat they are measured from its top. With a round tube it is from its axis, 44.45 lower,
// hence 1144.5 and 544.5.
TEST_F(ReadableSheets, TellHowHighARailingIsFromTheTopOfItsStringer) {
    struct Stringer_s {
        std::string profile;
        double rail, kneeRail;
    };
    for (const Stringer_s& stringer : {Stringer_s{"SHS100*5", 1100, 500}, {"FL12*100", 1100, 500}, {"CHS88.9*5", 1144.5, 544.5}}) {
        system.NewModel(stringer.profile.substr(0, 3));
        const auto draw = [](const std::string& profile, const std::string& depth, const std::vector<std::string>& ends) {
            Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib position_depth " + depth,
                "push part_attrib ok", "action CreateBeam"});
            for (const std::string& end : ends) Do({"keyin " + end});
            Do({"action Interrupt"});
        };
        draw(stringer.profile, "Behind", {"0,0,0", "2400,0,0"});
        draw("CHS48.3*3.2", "Middle",
             {"50,0,0", "50,0,1100", "2350,0,0", "2350,0,1100", "50,0,1100", "2350,0,1100", "74,0,500", "2326,0,500"});
        Do({"action SelectAll", "action MakeAssembly", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
        Open("A [A\\1]");
        EXPECT_TRUE(Tells(stringer.rail) && Tells(stringer.kneeRail)) << stringer.profile << Texts(GR_O_DIMENSION);
    }
}

// The tube leans by 1222.5 on 8150, so its axis is at x = 6600 at the height of 4000, and that is
// where the three beams begin. They leave in three directions, and each fin plate has two holes
// 153.3 apart.
TEST_F(ReadableSheets, SetOutEachFinPlateRoundARakingTubeByItself) {
    Do({"action PartProperties", "set part_attrib profile CHS244.5*10", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateBeam", "keyin 6000,6000,0", "keyin 7222.5,6000,8150", "action Interrupt", "action PartProperties",
        "set part_attrib profile IPE300", "push part_attrib ok", "action CreateBeam"});
    const std::string column = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    for (const char* const end : {"10600,6000,4000", "8600,9000,4000", "8600,3000,4000"})
        Do({"keyin 6600,6000,4000", "keyin " + std::string(end)});
    Do({"action Interrupt", "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action NumberModified", "objects " + column, "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    constexpr double betweenHoles = 153.3, betweenPlates = 2.1;
    EXPECT_EQ(TimesTold(betweenHoles), 3) << Texts(GR_O_DIMENSION);
    // Seen in one view the holes of different plates lie almost at the same height. The 2.1
    // between them is chance and not a distance to work by.
    EXPECT_FALSE(Tells(betweenPlates)) << "from a hole to that of another plate";
}

// Four beams meet the girder at two different angles, from both sides. One goes 1900 along while
// it goes 5000 away, which is 69.19 degrees, and the other 2950, which is 59.46 degrees. The
// plates can be set by that only in a view from above.
TEST_F(ReadableSheets, ShowFromAboveHowFinPlatesOfAGirderSlant) {
    Do({"action PartProperties", "set part_attrib profile HEB300", "push part_attrib ok", "action CreateBeam", "keyin 0,6000,4000",
        "keyin 12000,6000,4000", "action Interrupt", "action PartProperties", "set part_attrib profile IPE240", "push part_attrib ok",
        "action CreateBeam"});
    const std::string girder = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    for (const auto& [from, to] : {std::pair("700", "2600,11000"), {"700", "2600,1000"}, {"1100", "4050,11000"}, {"1100", "4050,1000"}})
        Do({"keyin " + std::string(from) + ",6000,4000", "keyin " + std::string(to) + ",4000"});
    Do({"action Interrupt", "action SelectAll", "action AutoConnection",
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"", "push diaAutoConnection connect",
        "push diaAutoConnection close", "action NumberModified", "objects " + girder, "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    const std::string told = Texts(GR_O_DIMENSION);
    for (const char* const angle : {"69.19\u00b0", "59.46\u00b0"}) {
        const size_t first = told.find(angle);
        EXPECT_NE(first, told.npos) << angle << told;
        // The same angle again behind the first find, as each one occurs on both sides of the web.
        EXPECT_NE(told.find(angle, first + 1), told.npos) << angle << " on the other side of the web" << told;
    }
    for (const double toHoles : {226.2, 251.3}) EXPECT_EQ(TimesTold(toHoles), 2) << "along each plate from the web" << told;
}

// The tube is turned by 30 degrees and leans 600 one way and 900 the other on 6000. Where it meets
// the level plate its 150 become 152.4 and 151.8, which is what has to be marked on the plate.
TEST_F(ReadableSheets, ShowHowAPostThatLeansBothWaysStandsOnItsBasePlate) {
    Do({"action PartProperties",
        "set part_attrib profile SHS150*8",
        "set part_attrib position_depth Middle",
        "set part_attrib value_rotation 30",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,0,0",
        "keyin 600,900,6000",
        "action Interrupt",
        "view3d 0 -90",
        "action \"Detail 1101\"",
        "pick \"View_02 window_1\" 0 0 0",
        "keyin !0,0,0",
        "action Interrupt",
        "action PartProperties",
        "set part_attrib value_rotation 0",
        "push part_attrib ok",
        "action NumberModified",
        "action SelectAll",
        "action CreateAssemblyDrawings"});
    Open("A [A\\1]");
    const std::string told = Texts(GR_O_DIMENSION);
    EXPECT_EQ(TimesTold(250), 2) << "from hole to hole" << told;
    for (const double width : {152.4, 151.8}) EXPECT_EQ(TimesTold(width), 1) << "of the tube where it stands on the plate" << told;
    EXPECT_FALSE(Tells(138)) << "between the roundings of the tube" << told;
}

// Five pockets are cut into a plate 40 thick by small blocks whose middle lies on its face at z =
// 20. A block is 20 high, so half of it goes into the plate and the pocket is 10 deep. Three of
// them lie just 40 apart.
TEST_F(ReadableSheets, TellHowDeepSmallPocketsAreWhereNoLineRunsThroughIt) {
    Do({"action PartProperties", "set part_attrib profile PL40*200", "set part_attrib rotation Front",
        "set part_attrib position_depth Middle", "push part_attrib ok", "action CreateBeam", "keyin 0,3000,0", "keyin 600,3000,0",
        "action Interrupt"});
    // The part made last has the highest id. That gives the plate first and then each cutting
    // block in turn.
    const auto newest = [] { return std::to_string(std::ranges::max(productmodel::Structural().ObjectIds(DB_PART))); };
    const std::string plate = newest();
    for (const auto& [x, y] : {std::pair(60, 3050), {100, 3050}, {140, 3050}, {60, 2950}, {300, 3000}}) {
        const std::string at = ',' + std::to_string(y) + ",20";
        Do({"action PartProperties", "set part_attrib profile PL20*20", "push part_attrib ok", "action CreateBeam",
            "keyin " + std::to_string(x - 10) + at, "keyin " + std::to_string(x + 10) + at, "action Interrupt"});
        const std::string cutter = newest();
        // The block is needed only for the cut. It is deleted afterwards, or it would be numbered
        // and drawn as a part.
        Do({"run acmd_create_cut_with_part \"\" obj#" + plate + " obj#" + cutter, "objects " + cutter, "action DeleteSelected"});
    }
    Do({"action PartProperties", "set part_attrib rotation Top", "push part_attrib ok", "action NumberModified", "objects " + plate,
        "action CreateSinglePartDrawings"});
    Open("W [P\\1]");
    std::vector<drawings::Rect_s> notes;
    std::vector<std::pair<Vector_c, Vector_c>> lines;
    for (const int type : {GR_O_TEXT, GR_O_DIMENSION})
        for (const int id : All().GetObjectIds(type))
            grprForEach(*All().CreatePresentation(*All().GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
                const auto box = grprGetExtrema(piece);
                const auto* const text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
                const auto* const line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                if (text && text->m_Text == "10 deep") notes.push_back({box.min.x, box.min.y, box.max.x, box.max.y});
                if (line && type == GR_O_DIMENSION) lines.emplace_back(line->m_Start, line->m_End);
            });
    // One note for each pocket. Those beside each other may not share one, and a note that was
    // dropped would show here.
    EXPECT_EQ(notes.size(), 5u);
    for (const drawings::Rect_s& note : notes)
        for (const auto& [from, to] : lines) EXPECT_FALSE(note.IsCrossedBy(from, to)) << note.x0 << ' ' << note.y0;
}

// On the left the edge turns at 180 and at 300, so 180 and 120 are wanted there. On the right it
// turns at 150. Taken together, the corners of both ends would give 180 - 150 = 30, a height that
// exists at neither end.
TEST_F(ReadableSheets, SetOutTheCornersOfAPlateAtTheEndWhereTheyAre) {  // a line across it would look like a bend
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL12", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin 0,1000,0", "keyin 3000,1000,0", "keyin 3000,1150,0", "keyin 2850,1300,0", "keyin 200,1300,0",
        "keyin 0,1180,0", "keyin 0,1000,0", "action Interrupt", "action NumberModified", "action SelectAll",
        "action CreateSinglePartDrawings"});
    Open("W [P\\1]");
    for (const double height : {120, 180}) EXPECT_EQ(TimesTold(height), 1) << height;
    EXPECT_FALSE(Tells(30)) << "from a corner on the left to one on the right";
}

// The beams are short or steep enough in the plan that their marks compete with the rows of
// dimensions for the same places. The marks are collected first and then held against each line of
// a dimension.
TEST_F(ReadableSheets, WriteNoMarkOverDimensions) {
    Do({"run acmd_create_part_by_two_points beam pos#0:5000:0;0:8000:50",
        "run acmd_create_part_by_two_points beam pos#1400:5000:0;1400:8000:50",
        "run acmd_create_part_by_two_points beam pos#0:0:0;6000:0:0",
        "run acmd_create_part_by_two_points beam pos#0:15000:0;6000:15000:0"});
    OpenDrawingOf("PLAN +0");
    std::vector<drawings::Rect_s> marks;
    // Visits the pieces of one kind of object and hands them to the function given, so marks and
    // dimensions can be read in the same way.
    const auto each = [](int type, const auto& take) {
        for (const int id : All().GetObjectIds(type))
            if (const auto tree = All().CreatePresentation(*All().GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) { take(piece); });
    };
    each(GR_O_MARK, [&](const grprPrimitive_c& piece) {
        const auto box = grprGetExtrema(piece);
        if (dynamic_cast<const grprTextPrimitive_ci*>(&piece)) marks.push_back({box.min.x, box.min.y, box.max.x, box.max.y});
    });
    // Without a mark the loop below would pass for want of anything to compare.
    ASSERT_FALSE(marks.empty());
    each(GR_O_DIMENSION, [&](const grprPrimitive_c& piece) {
        const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
        for (const drawings::Rect_s& mark : marks) EXPECT_FALSE(line && mark.IsCrossedBy(line->m_Start, line->m_End)) << mark.x0;
    });
}

// Purlins at eight places cross three rows of beams, and angles run aslant below them, so hardly a
// spot is free of lines. Near 7500, where the beams are joined, two purlins stand just 260 apart.
TEST_F(ReadableSheets, WriteNoWordOfAMarkOverPurlinsNorOnTheNameOfALine) {
    SetGrid("0 15000", "0 5000 4500");
    const auto draw = [](const std::string& profile, const std::vector<std::string>& ends) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "push part_attrib ok", "action CreateBeam"});
        for (const std::string& end : ends) Do({"keyin " + end});
        Do({"action Interrupt"});
    };
    for (const std::string y : {"0", "5000", "9500"})
        draw("IPE300", {"0," + y + ",-400", "7500," + y + ",-400", "7500," + y + ",-400", "15000," + y + ",-400"});
    for (const std::string x : {"0", "2500", "5000", "7370", "7630", "10000", "12500", "15000"})
        draw("IPE140", {x + ",0,0", x + ",5000,0", x + ",5000,0", x + ",9500,0"});
    draw("L80*80*8", {"0,0,-300", "5000,5000,-200", "5000,0,-200", "7500,5000,-150", "10000,0,-200", "7500,5000,-150", "15000,0,-300",
                      "10000,5000,-200"});
    Do({"action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100", "push gdv_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    std::vector<std::pair<std::string, drawings::Rect_s>> words;
    std::vector<drawings::Segment_s> lines;
    for (const int type : {GR_O_MARK, GR_O_DRAWING_PART, GR_O_GRID_LINE})
        for (const int id : All().GetObjectIds(type))
            grprForEach(*All().CreatePresentation(*All().GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
                const auto box = grprGetExtrema(piece);
                // Texts that are a single blank are left out, as they show nothing that a line
                // could run through.
                if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece); text && type == GR_O_MARK && text->m_Text != " ")
                    words.push_back({text->m_Text, {box.min.x, box.min.y, box.max.x, box.max.y}});
                const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                if (line && type == GR_O_DRAWING_PART) lines.push_back({line->m_Start, line->m_End});
                // The circle round the name of a grid line is made of arcs. For the test the
                // diagonal of an arc's box stands in for it, so a word over the name is crossed by
                // that.
                if (type == GR_O_GRID_LINE && dynamic_cast<const grprArcSegmentPrimitive_ci*>(&piece)) lines.push_back({box.min, box.max});
            });
    // Asks for plenty of both before they are compared, so a sheet that lost its marks or its
    // parts does not pass.
    EXPECT_TRUE(words.size() > 30 && lines.size() > 100) << words.size() << ' ' << lines.size();
    for (const auto& [word, place] : words)
        EXPECT_TRUE(std::ranges::none_of(lines, [&](const auto& line) { return place.IsCrossedBy(line.a, line.b); }))
            << word << ' ' << place.x0 << ' ' << place.y0;
}

// Twelve girders point to the middle, 30 degrees apart, and rise from the eaves, so the plan shows
// them from 12000 inward to 7790. Toward the middle they come close, and a mark there could be
// read as that of the girder beside it.
TEST_F(ReadableSheets, WriteNoMarkOfARadialGirderAtTheNextOne) {
    constexpr int girders = 12;
    constexpr double eaves = 12000, inner = 7790;  // how far the plan shows a girder that rises to the middle
    const auto at = [](int i, double radius) {
        const double angle = i * 2 * std::numbers::pi / girders;
        return Vector_c{radius * std::cos(angle), radius * std::sin(angle), 0};
    };
    const auto keyIn = [&](int i, double radius, int z) {
        const Vector_c p = at(i, radius);
        Do({"keyin " + std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(z)});
    };
    SetGrid("-12000 12000 12000", "-12000 12000 12000", "0 1000");
    for (int i = 0; i < girders; ++i) {
        // The prefix holds the number of the girder, with a dash behind it. So a mark can be
        // traced to its girder: in "G11-" the number ends where the dash begins.
        Do({"action PartProperties", "set part_attrib profile IPE360", "set part_attrib position_depth Middle",
            "set part_attrib assembly_number_prefix G" + std::to_string(i) + '-', "push part_attrib ok", "action CreateBeam"});
        keyIn(i, eaves, 0);
        keyIn(i, 1600, 1700);
        Do({"action Interrupt"});
    }
    Do({"action PartProperties", "set part_attrib profile HEA160", "set part_attrib assembly_number_prefix B", "push part_attrib ok",
        "action CreateBeam"});
    // The ring of beams runs from each girder to the next. For the last one i + 1 is 12, an angle
    // of a full turn, so it ends at girder 0 again.
    for (int i = 0; i < girders; ++i)
        for (const int end : {i, i + 1}) keyIn(end, eaves, -500);
    Do({"action Interrupt", "action GADrawingProperties", "push gdraw_dial gr_gdraw_view", "set gdv_dial gr_dv_main_scale 100",
        "push gdv_dial ok", "push gdraw_dial ok"});
    OpenDrawingOf("PLAN +0");
    drView_s plan;
    ASSERT_TRUE(All().ReadRecord(All().GetViews().front(), plan));
    const drawings::ViewMap_c map(plan);
    // The distance from a point to the visible piece of a girder. The place along it is held
    // between 0 and 1, so a point beyond an end is measured to that end and not to the line drawn
    // on.
    const auto away = [&](int girder, const Vector_c& p) {
        const Vector_c from = at(girder, inner), way = at(girder, eaves) - from;
        const double along = std::clamp(geometry::Dot(p - from, way) / geometry::Dot(way, way), 0.0, 1.0);
        return geometry::Distance(from + way * along, p);
    };
    int marks = 0, led = 0;
    for (const int id : All().GetObjectIds(GR_O_MARK)) {
        drMark_s mark;
        if (!All().ReadRecord(id, mark) || !mark.shown.starts_with("G")) continue;
        ++marks;
        // A mark with a leader line is counted and then passed over: ++led is at least 1 and so
        // true. The line shows where it belongs, wherever it stands.
        if (!(mark.position == mark.beside) && ++led) continue;
        const geometry::Extrema_c box = grprGetExtrema(*All().CreatePresentation(*All().GetObjectById(id)));
        const Vector_c begin = map.FromPaper(box.min), end = map.FromPaper({box.max.x, box.min.y, 0});
        const int own = std::stoi(mark.shown.substr(1));
        // One end of the text has to be near its own girder. Both ends are tried, because a text
        // may begin or end at it.
        EXPECT_LT(std::min(away(own, begin), away(own, end)), 600) << mark.shown;
        // If the text begins within 400 of its own girder nothing more is asked. If not, it must
        // not begin within 400 of any other one.
        for (int i = 0; i < girders && away(own, begin) > 400; ++i) EXPECT_GT(away(i, begin), 400) << mark.shown << " at " << i;
    }
    EXPECT_EQ(marks, girders);
    EXPECT_LT(led, girders) << "there is room at the others";
}

// The middle line has the radius 5000 round 6000,1000. The wall of 240 gives 5000 - 120 and 5000 +
// 120, the footing of 800 gives 4600 and 5400. The door is 1010 wide and begins 5500 - 1000 = 4500
// from the end of the wall.
TEST_F(ReadableSheets, SetOutARoundWallWithItsDoorAndItsFooting) {
    const std::string arc = "keyin 1000,1000,0\nkeyin 6000,6000,0\nkeyin 11000,1000,0\nkeyin 11000,1000,0\naction Interrupt\n";
    Play("action ConcretePanelProperties\nset diaConcretePanel profile 2700*240\npush diaConcretePanel ok\naction CreateConcretePanel\n" +
         arc + "action StripFootingProperties\nset diaConcreteStripFooting profile 400*800\npush diaConcreteStripFooting ok\n" +
         "action CreateStripFooting\n" + arc +
         "action ChamferProperties\nset dia_chamfer_dialog chamfer_type \"Arc point\"\npush dia_chamfer_dialog ok\n");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Wall and footing are drawn with the same three points. The second one is made an arc point
    // in both, or they would run in two straight lines.
    for (const int part : parts) Do({"run acmd_chamfer_polygon_vertex \"\" obj#" + std::to_string(part) + ":2"});
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(parts.at(0)) +
        " posc#5500:6000:0;6510:6000:0;6510:6000:2135;5500:6000:2135"});
    OpenDrawingOf("PLAN +0");
    const std::string told = Texts(GR_O_DIMENSION);
    for (const char* figure : {"R 4880", "R 5120", "R 4600", "R 5400", "1010", "4500"})
        EXPECT_NE(told.find(std::string(figure) + '\n'), told.npos) << figure << '\n' << told;
}

// Two equal beams leave the column in opposite directions, one behind the other as seen along line
// B. They share a mark that says 2*. Marks of secondary parts are switched on, so the end plates
// have theirs too, and that must not raise the number.
TEST_F(ReadableSheets, CountBeamsOnceThoughTheirEndPlatesAreMarkedToo) {
    Do({"action CreateColumn",
        "keyin 0,5000",
        "action PartProperties",
        "set part_attrib profile IPE160",
        "set part_attrib assembly_number_prefix B",
        "push part_attrib ok",
        "action CreateBeam",
        "keyin 0,5000,3000",
        "keyin 0,8000,3000",
        "keyin 0,5000,3000",
        "keyin 0,2000,3000",
        "action Interrupt",
        "action SelectAll",
        "action AutoConnection",
        "push diaAutoConnection connect",
        "push diaAutoConnection close",
        "action GADrawingProperties",
        "push gdraw_dial gr_gdraw_pmark",
        "set gdpm_dial for_sec Yes",
        "push gdpm_dial ok",
        "push gdraw_dial ok"});
    OpenDrawingOf("GRID B");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "2*\nB\\1\n", Texts(GR_O_MARK));
}

// The purlin sits where the arch is 22 degrees steep, and is turned by the same angle, so its
// holes go square through the flange. The mark of the holes has to stand in the view from above
// and in no other.
TEST_F(ReadableSheets, LookAtTheHolesInAnArchFromTheSideOnWhichTheyAreDrilled) {
    Do({"action PartProperties", "set part_attrib profile IPE330", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateCurvedBeam", "keyin 0,0,1000", "keyin 0,6000,2500", "keyin 0,12000,1000", "action Interrupt"});
    Do({"action PartProperties", "set part_attrib profile IPE140", "set part_attrib value_rotation 22", "push part_attrib ok",
        "run acmd_create_part_by_two_points beam pos#0:1135.73:1789.48;2000:1135.73:1789.48", "action SelectAll", "action AutoConnection",
        "push diaAutoConnection connect", "push diaAutoConnection close", "action NumberModified"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)), "action CreateSinglePartDrawings",
        "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    std::vector<int> seenFrom;
    for (const int id : All().GetObjectIds(GR_O_MARK))
        if (drMark_s mark; All().ReadRecord(id, mark) && mark.shown.find("Ø14") != mark.shown.npos)
            for (const int view : All().GetViews())
                if (drView_s its; All().ReadRecord(view, its) && its.world == mark.view) seenFrom.push_back(its.view_type);
    // The whole list is compared: exactly one such mark, in the view from above.
    EXPECT_EQ(seenFrom, std::vector<int>{GR_V_UP});
    // Sets the rotation in the dialog back to 0, so that the 22 degrees do not pass on to parts
    // that are drawn later.
    Do({"action PartProperties", "set part_attrib value_rotation 0", "push part_attrib ok"});
}
