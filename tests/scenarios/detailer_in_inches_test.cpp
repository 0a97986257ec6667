// What a detailer in feet and inches measures, reads and lists, from the first click, in the real program.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <iomanip>
#include <regex>
#include <set>
#include <sstream>

#include "support/host_program.h"

namespace {

// Drives the real program with scripts in feet and inches under the "Default imperial" environment
// and checks what it prints and the reports, NC files and PDF it writes. Each script starts with
// `begin`, which makes the model Piers; the helpers `measured`, `beam` and `slab` return further
// steps as text, to be joined in the order in which they are to run. The fixture's Play runs a
// script and expects exit code 0, while tests that call program.Run themselves look at the output
// alone. An `answer` or `file` step stands before the push that it serves. Tests that run several
// scripts in one program remove the model's folder after each run, as `begin` makes a model of the
// same name again.
const std::string begin = "action FileNew\nset NewModelDialog ModelNameTextField Piers\npush NewModelDialog NewModelOkButton\n";

// A column on a base plate of 20"; its anchors stand 8" beside the lines of the grid.
const std::string anchored = begin + R"(action ColumnProperties
set column_attrib profile W12X65
push column_attrib ok
action CreateColumn
keyin "20',16'"
action Interrupt
action ComponentCatalog
activate ElementCatalogDialog tableElements 1
set joint_1101 hpl1 "20"
set joint_1101 bpl1 "20"
push joint_1101 OK_button
view3d -30 20
action "Detail 1101"
pick "View_02 window_1" 6096 4776 1000
keyin "20',16',0"
action Interrupt
close "View_02 window_1"
action NumberModified
action GADrawingProperties
push gdraw_dial gr_gdraw_smark
set gdsm_dial create Yes
push gdsm_dial ok
push gdraw_dial ok
action GridViews
push dia_grid_views_dialog grid_views_create
push dia_grid_views_dialog grid_views_cancel
close "Modelling named views"
action CreateGADrawing
select "Create GA-drawing" dia_view_name_list "PLAN +0"
push "Create GA-drawing" create
push "Create GA-drawing" close
action DrawingList
activate Drawing_selection dia_draw_select_list 1
close Drawing_selection
)";

// Takes one dimension with three picks. The first, on the grid line, is made in a fixed area
// around the base; then the view is zoomed to `area` before the anchor is picked, so a caller
// chooses how closely the anchor is seen at that moment. The third pick is made with that second
// zoom still in force, even if it lies outside `area`.
std::string measured(const char* area, const char* anchor) {  // from the grid line beside the anchor
    return std::string("action ZoomArea\ndrag \"View_10 window_1\" 43.4 156.1 73.4 174.1\naction DimensionX\n") +
           "pick \"View_10 window_1\" 58.4 165.1 0\naction ZoomArea\ndrag \"View_10 window_1\" " + area + "\npick \"View_10 window_1\" " +
           anchor + " 0\npick \"View_10 window_1\" 58.4 174.1 0 2\naction Interrupt\n";
}

class InFeetAndInches : public testing::Test {
protected:
    // Returns the whole output for the caller to search. The exit code is checked with EXPECT, not
    // ASSERT, so after a failing run the test goes on and its own checks report as well.
    std::string Play(const std::string& script) {
        const auto result = program.Run(script, {"--environment", "Default imperial"});
        EXPECT_EQ(result.code, 0) << result.output;
        return result.output;
    }
    // GoogleTest makes a new fixture for each test, so tests do not share this object; several
    // runs within one test do, and with it the same home folder.
    HostProgram program;
};

}  // namespace

TEST_F(InFeetAndInches, AnchorsInAPlanAreMeasuredAtTheirCentresAndMarkedByNumberAndSize) {
    // `base` is the same area as in the first zoom of `measured`. `nut` is a window of only 2 by
    // 1.2 with its middle at 54.15 169.35, the very anchor that is picked first, so that anchor is
    // measured from afar and from close by.
    constexpr const char *base = "43.4 156.1 73.4 174.1", *nut = "53.15 168.75 55.15 169.95";
    // The last pick, at 54.45 169.15, is 0.3 and 0.2 off the middle of the anchor and must still
    // give 8": what counts is the centre, not the spot that was clicked.
    const std::string told = Play(anchored + measured(base, "54.15 169.35") + measured(base, "62.75 169.68") +
                                  measured(nut, "54.15 169.35") + measured(nut, "54.45 169.15") + "drawing\n");
    // Looks at the last listing alone, so that earlier output cannot add to the count. If the
    // listing is missing, rfind gives npos and substr throws, which fails the test.
    const std::string drawn = told.substr(told.rfind("> drawing"));
    // Two spaces before 8" keep a longer figure such as 1'-8" from matching, and [^\n]* keeps a
    // match within one line.
    const std::regex dimension(R"(DIMENSION [^\n]*  8")"), mark(R"(MARK [^\n]*4 Ø 3/4")");
    // One match for each of the four calls of `measured`; the {} is a default-made iterator, which
    // marks the end of the matches.
    EXPECT_EQ(std::distance(std::sregex_iterator(drawn.begin(), drawn.end(), dimension), {}), 4) << drawn;
    EXPECT_TRUE(std::regex_search(drawn, mark)) << drawn;
}

TEST_F(InFeetAndInches, AnchorsInASectionAreMeasuredAtTheirAxes) {
    std::string script = anchored;
    // The same model and steps serve for a section once another view is chosen in the list. The 7
    // is the length of "PLAN +0", which must be in `anchored`, as replace throws if find gives
    // npos.
    script.replace(script.find("PLAN +0"), 7, "GRID B");
    // The two anchors stand 8" to either side of the grid line, hence 16" apart. At a scale of 1
    // to 48 that is 406.4 / 48 = 8.47 mm on paper, but the picks are 73.44 - 64.9 = 8.54 apart, so
    // a reading of exactly 1'-4" has to come from the axes.
    const std::string told = Play(script + R"(action ZoomArea
drag "View_10 window_1" 54 85 84 103
action DimensionX
pick "View_10 window_1" 64.9 95.25 0
pick "View_10 window_1" 73.44 95.25 0
pick "View_10 window_1" 69 100 0 2
action Interrupt
drawing
discard
)");
    EXPECT_TRUE(std::regex_search(told, std::regex(R"(DIMENSION [^\n]*  1'-4")"))) << told;
}

TEST_F(InFeetAndInches, ListsHaveRoomForTheLongestBeams) {
    std::string script = begin + "action CreateBeam\n";
    // The fractions in sixteenths make these figures about as wide as lengths get, with one, two
    // and three digits of feet.
    const std::vector<std::string> lengths{"7'-11 13/16\"", "24'-11 15/16\"", "100'-11 15/16\""};
    for (size_t i = 0; i < lengths.size(); ++i) {
        const std::string y = std::to_string(5 * i) + "'";
        // The closing inch sign is cut off because the point stands in quotes itself: the first
        // beam is keyed as "7'-11 13/16,0',0". The beams lie 5' apart, so they do not cover one
        // another.
        script += "keyin \"0," + y + ",0\"\nkeyin \"" + lengths[i].substr(0, lengths[i].size() - 1) + "," + y + ",0\"\n";
    }
    script += "action Interrupt\naction NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\n";
    const std::vector<std::string> lists{"assembly_list", "material_list", "part_list", "surface_finish_list", "transport_list"};
    for (const std::string& list : lists)
        script += "select qz_report_dialog qz_report_list " + list + "\npush qz_report_dialog create_all\n";
    Play(script + "action acmd_save_model\n");
    for (const std::string& list : lists) {
        const std::string text = readFile(program.home / ("VorskGirdexModels/Piers/" + list + ".qzr"));
        // The space in front is part of the check: a figure that has lost its first digit or runs
        // into the column before it is not found.
        for (const std::string& length : lengths) EXPECT_NE(text.find(' ' + length), std::string::npos) << list << '\n' << text;
    }
}

TEST_F(InFeetAndInches, AJoistThatLiesTooSlantwiseForBoltsIsTold) {
    // The first beam goes 8' along x while it goes 13'-10 1/4" back along y, which is 30 degrees
    // off the y axis. Its middle is at 20',20', where the second beam, running straight along y
    // from 5' to 22', crosses it. The script goes through program.Run, so its exit code is not
    // looked at.
    const auto result = program.Run(begin + R"(action PartProperties
set part_attrib profile W16X26
push part_attrib ok
action CreateBeam
keyin 16',26'-11 1/8",10'
keyin 24',13'-0 7/8",10'
action PartProperties
set part_attrib profile W8X10
set part_attrib position_depth Front
push part_attrib ok
action CreateBeam
keyin 20',5',10'
keyin 20',22',10'
action SelectAll
action AutoConnection
push diaAutoConnection connect
discard
)",
                                    {"--environment", "Default imperial"});
    EXPECT_NE(result.output.find("It lies too slantwise on the other part for bolts"), std::string::npos) << result.output;
}

// Follows the program's advice in two steps: the first run tells the angle, the second, with that
// angle set, tells the distance, and the third, with both set, must have nothing left to tell.
TEST_F(InFeetAndInches, WhoTurnsAndMovesAPurlinAsToldIsDone) {
    // Each call has a HostProgram of its own, so the three runs do not meet each other's models.
    // The rafter rises 2' in 14', so 6" along it the height has grown by 6/7"; the purlin is
    // therefore keyed at 10'-0 7/8", close to the rafter's line.
    const auto tellOf = [](const std::string& turned, const std::string& moved) {
        HostProgram own;
        const std::string script = begin + R"(action PartProperties
set part_attrib profile W10X22
push part_attrib ok
action CreateBeam
keyin 0,0,10'
keyin 0,14',12'
action PartProperties
set part_attrib profile C8X11.5
set part_attrib position_depth Front
set part_attrib value_rotation )" + turned +
                                   "\nset part_attrib value_position_depth " + moved + R"(
push part_attrib ok
action CreateBeam
keyin "0,6\",10'-0 7/8\""
keyin "20',6\",10'-0 7/8\""
action SelectAll
action AutoConnection
answer "could not" 0
push diaAutoConnection connect
discard
)";
        return own.Run(script, {"--environment", "Default imperial"}).output;
    };
    // Gives the first group of the pattern. If the text is not found, the expectation fails here
    // and "0" is returned, so that the later runs still have a number to put into their scripts.
    const auto valueIn = [](const std::string& told, const char* pattern) {
        std::smatch found;
        EXPECT_TRUE(std::regex_search(told, found, std::regex(pattern))) << told;
        return found.empty() ? "0" : found[1].str();
    };
    // The declarators are worked out from left to right, and this order matters: `moved` needs
    // `turned`, and `told` needs both. The distance gets a minus sign because the purlin must go
    // back towards the rafter. \S+ stops at a space, so the distance must be told as one word.
    const std::string turned = valueIn(tellOf("0", "0"), "turn it by (\\S+) degrees"),
                      moved = '-' + valueIn(tellOf(turned, "0"), "It lies (\\S+)\" from the other part"), told = tellOf(turned, moved);
    // The words that are looked for are common to the message about distance and the one about
    // lying slantwise, so either of them would fail the test.
    EXPECT_EQ(told.find("the other part"), std::string::npos) << turned << ' ' << moved << '\n' << told;
}

// Holes for anchors are much larger than these: usual washers would dish into them.
TEST_F(InFeetAndInches, AnchorsGetPlateWashersThatCoverTheirHoles) {
    Play(anchored +
         "action CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list bolt_list\n"
         "push qz_report_dialog create_all\ndiscard\n");
    // The spaces with + allow for however wide the columns of the report are; what must be right
    // is the material and the size on a row for a washer.
    EXPECT_TRUE(std::regex_search(readFile(program.home / "VorskGirdexModels/Piers/bolt_list.qzr"), std::regex("Washer +A36-PLATE +3/4")));
}

namespace {

// Connects whatever the model holds when it runs, so it has to follow the steps that make the
// members. It does not close the dialog, which is why a test can push connect again right after
// it.
const std::string withShearTabs =
    "action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
    "push diaAutoConnection connect\n";

// `fields` is a row of names and values divided by blanks, such as: name HEADER profile W16X31.
// The points are keyed as they are given, without quotes, so they may hold inch signs but no
// blanks.
std::string beam(const std::string& fields, const std::string& from, const std::string& to) {
    std::string script = "action PartProperties\n";
    std::istringstream each(fields);
    // std::quoted reads a value in quotes as one, so beam_curve "Plane XZ" works, and a value
    // without quotes up to the next blank. Each is written back in quotes without escapes, hence a
    // value must not hold a quote itself. A name at the end without a value is dropped.
    for (std::string field, value; each >> field >> std::quoted(value);) script += "set part_attrib " + field + " \"" + value + "\"\n";
    return script + "push part_attrib ok\naction CreateBeam\nkeyin " + from + "\nkeyin " + to + "\naction Interrupt\n";
}

}  // namespace

// The column stands at the middle of a beam of 20' that passes over it. The choice of shear tabs
// must not reach this joint: the column needs a plate at its head, where a fin plate would be of
// no use.
TEST_F(InFeetAndInches, AColumnGetsItsPlateUnderTheBeamThoughBeamsGetShearTabs) {
    const std::string told =
        Play(begin + "action CreateColumn\nkeyin 10',0\naction Interrupt\n" +
             beam("profile W16X31 position_depth Front", "0,0,12'", "20',0,12'") + withShearTabs + "parts\nmodel\ndiscard\n");
    EXPECT_NE(told.find("END PLATE"), std::string::npos) << told;
    EXPECT_EQ(told.find("FIN PLATE"), std::string::npos) << told;
    // The comma closes the number, so 40 or 48 bolts would not pass for 4.
    EXPECT_NE(told.find("Bolts: 4,"), std::string::npos) << told;
}

TEST_F(InFeetAndInches, HolesOfARoofThatFallsAQuarterOfAnInchInTwelveNeedNoCheck) {
    // The fall is 7 1/2" over the 30' between the two girders, 7.5 / 30 = 1/4" in each foot. The
    // W10X12 follows it from 10'7-1/2" down to 10' and is thus slightly out of square with both
    // girders.
    Play(begin + beam("profile W16X31 position_depth Behind", "0,30',10'", "20',30',10'") +
         beam("profile W16X31 position_depth Behind", "0,0,10'7-1/2\"", "20',0,10'7-1/2\"") +
         beam("profile W10X12 position_depth Front", "8',0,10'7-1/2\"", "8',30',10'") + withShearTabs +
         "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption \"All parts\"\n"
         "push diaNCFilesDialog create\ndiscard\n");
    const std::string log = readFile(program.home / "VorskGirdexModels/Piers/dstv_nc.log");
    // Shows first that the beam was written to the log at all; without this an empty log would
    // pass the check for errors below.
    EXPECT_NE(log.find("W10X12"), std::string::npos);
    EXPECT_EQ(log.find("ERROR"), std::string::npos) << log;
}

TEST_F(InFeetAndInches, WhatAutoConnectionLeavesIsListedWholeWhereItsMessageCannotNameAll) {
    // Six pairs, 8' apart. Each angle is keyed 8" below the line of its tube, at 8'4" under 9',
    // which is the depth of an HSS8X4, so it lies along the underside of the tube. Angles go the
    // other way, from 16' to 0.
    std::string script = begin;
    for (const std::string y : {"0", "8'", "16'", "24'", "32'", "40'"})
        script += beam("name HEADER profile HSS8X4X1/4 material A500-B position_depth Behind", "0," + y + ",9'", "16'," + y + ",9'") +
                  beam("name SHELF profile L6X4X3/8 material A36 position_depth Front", "16'," + y + ",8'4\"", "0," + y + ",8'4\"");
    const std::string told = Play(script + withShearTabs + "show left_unconnected\ndiscard\n");
    const size_t list = told.find("What Auto-connection leaves");
    // Has to be an ASSERT: the count below starts at this position and means nothing without it.
    ASSERT_NE(list, std::string::npos) << told;
    int shelves = 0;
    // Counts from the heading on, so shelves named earlier in the output are left out. ++at steps
    // past the match just found; otherwise find would return the same place for ever.
    for (size_t at = list; (at = told.find("SHELF", at)) != std::string::npos; ++at) ++shelves;
    EXPECT_EQ(shelves, 6) << told;
}

// In both cases the roof beam crosses the head of the column at 0,30', where the girder also ends.
// Three groups of bolts are expected: the two ends of the girder and the beam on the column. One
// more between the beam and the girder's flange would raise the count.
TEST_F(InFeetAndInches, ARoofBeamOnTheHeadOfAColumnIsBoltedToThatAloneBesideAGirderAtItsFlange) {
    for (const char* end : {"0,30',12'", "0,50',12'"}) {  // it ends there, or goes on
        // Connect is pushed twice, once within `withShearTabs` and once after it, so the totals
        // also show that a second push adds no bolts to joints that are there already.
        const std::string told =
            Play(begin +
                 "action ColumnProperties\nset column_attrib profile W10X33\nset column_attrib top 12'\npush column_attrib ok\n"
                 "action CreateColumn\nkeyin 0,30'\nkeyin 20',30'\naction Interrupt\n" +
                 beam("profile W16X31 position_depth Behind", "0,30',12'", "20',30',12'") +
                 beam("profile W10X12 position_depth Front", "0,0,12'", end) + withShearTabs +
                 "push diaAutoConnection connect\naction SelectAll\naction ClashCheckManager\nmodel\ndiscard\n");
        EXPECT_NE(told.find("Bolts: 12, bolt groups: 3"), std::string::npos) << told;
        EXPECT_EQ(told.find("Clash ->"), std::string::npos) << told;
        std::filesystem::remove_all(program.home / "VorskGirdexModels/Piers");
    }
}

TEST_F(InFeetAndInches, AHangerOfSmallTubeHasRoomForItsWashersUnderANarrowFlange) {
    // The tube reaches from 4' to 10', and the beam stands with position Front on the line at 10',
    // so the tube hangs from its lower flange. The output must be free of "no room" and the bolts
    // must be there, as a joint that was left out would also be silent.
    const std::string told = Play(begin + beam("profile W10X12 position_depth Front", "0,-5',10'", "0,5',10'") +
                                  "action ColumnProperties\nset column_attrib profile HSS3X3X3/16\nset column_attrib bottom 4'\n"
                                  "set column_attrib top 10'\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\naction Interrupt\n" +
                                  withShearTabs + "model\ndiscard\n");
    EXPECT_EQ(told.find("no room"), std::string::npos) << told;
    EXPECT_NE(told.find("Bolts: 4,"), std::string::npos) << told;
}

TEST_F(InFeetAndInches, AColumnThatIsTooLowForAHipIsToldByHowMuchAtOnce) {
    // Goes through program.Run because the first column is meant to fail, so the exit code is left
    // out of the check. The folder is removed before returning, as the second call makes the same
    // model again.
    const auto tellOf = [this](const std::string& top) {
        const std::string script =
            begin + "action ColumnProperties\nset column_attrib profile HSS8X8X3/8\nset column_attrib top " + top +
            "\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\naction Interrupt\n" +
            beam("profile HSS4X4X1/4 position_depth Middle", "0,0,10'", "6',6',15'8\"") +
            "action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
            "answer \"could not\" 0\npush diaAutoConnection connect\ndiscard\n";
        const std::string told = program.Run(script, {"--environment", "Default imperial"}).output;
        std::filesystem::remove_all(program.home / "VorskGirdexModels/Piers");
        return told;
    };
    // The first column ends at 10' and is told to be 10" too low; the second is made just that
    // much higher, 10'10", and must be accepted. The amount told is thus enough in one go, with no
    // second message to follow.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "ends 10\" too low", tellOf("10'"));
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "could not be built", tellOf("10'10\""));
}

TEST_F(InFeetAndInches, ASlopingTubeIsWeldedToACurvedBeamHoweverCoarselyThatIsDrawn) {
    // With a radius of 60' over a chord of 50' the beam bows out by 60 - √(60² - 25²) = 5.456',
    // about 5'-5 1/2". The tube ends at just that y at mid-length, x = 50', so it meets the true
    // arc, whatever the 20 straight segments do. `radius 0` makes the tube straight after the
    // curved beam.
    const std::string told =
        Play(begin + "answer \"Objects outside\" 1\n" +
             beam("profile W10X22 radius 60' beam_curve \"Plane XZ\" no_of_segments 20", "25',0,10'", "75',0,10'") +
             beam("profile HSS4X4X1/4 radius 0", "50',0,11'", "50',-5'-5-1/2,9'-10") + withShearTabs + "model\ndiscard\n");
    EXPECT_NE(told.find("welds: 1,"), std::string::npos) << told;
}

class ExtendedPlate : public InFeetAndInches {  // which stands 4" above its beam
protected:
    // `ordered` is put in before OK is pushed, so it can change the joint before it is made. The
    // rows are then read from the NC file of the plate rather than from the output, which shows
    // what would really be drilled.
    std::set<int> Rows(const std::string& ordered) {  // in inches below the top of the plate
        Play(begin + "action CreateColumn\nkeyin 0,0\naction Interrupt\n" + beam("profile W12X26", "0,0,10'", "20',0,10'") + R"(view3d 0 0
action ComponentCatalog
activate ElementCatalogDialog tableElements 2
set joint_101 over_top 4
set joint_101 hpl1 24
set joint_101 first_row -2
)" + ordered +
             R"(push joint_101 OK_button
action "Joint 101"
pick "View_02 window_1" 0 0 1500
pick "View_02 window_1" 3000 0 2950
pick "View_02 window_1" 0 0 0 2
action Interrupt
)" +
             "action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption \"All parts\"\npush diaNCFilesDialog "
             "create\ndiscard\n");
        std::istringstream plate(readFile(program.home / "VorskGirdexModels/Piers/DSTV_Profiles/P_1001.nc1"));
        // A set, because the holes that stand side by side in one row have the same height and
        // should count once. If the file is missing or has no such holes it stays empty, and the
        // comparison in the test fails.
        std::set<int> rows;
        // Takes lines with three numbers after v; %*c skips the letter that follows the first
        // without counting it. Holes are picked by their diameter, 20.64 mm, which is 13/16". The
        // first number runs up from the lower end in millimetres, so 558.8 gives 24 - 22 = row 2.
        for (std::string line; std::getline(plate, line);)
            if (double x = 0, y = 0, hole = 0;
                std::sscanf(line.c_str(), " v %lf%*c %lf %lf", &x, &y, &hole) == 3 && std::abs(hole - 20.64) < 0.1)
                rows.insert(int(std::lround(24 - x / 25.4)));
        return rows;
    }
};

// The plate goes 4" above the beam and the first row is set to -2, so it lies 2" above the beam
// and 4 - 2 = 2" below the top of the plate. The others, at 7, 10 and 13, are 3", 6" and 9" below
// the top of the beam.
TEST_F(ExtendedPlate, HasItsFirstRowAboveTheBeam) { EXPECT_EQ(Rows(""), (std::set{2, 7, 10, 13})); }

TEST_F(ExtendedPlate, HasItsRowsSpacedFromBelowAsTheDialogSays) {
    // Read from the lowest row upwards: 12 - 2 = 10, then 10 - 4 = 6, and the last spacing is used
    // again for the fourth row, 6 - 4 = 2.
    EXPECT_EQ(Rows("set joint_101 nb 4\nset joint_101 lbd \"2 4\"\n"), (std::set{2, 6, 10, 12}));
}

TEST_F(InFeetAndInches, BarsAreListedByTheBendTypesThatBarShopsKnow) {
    // Makes one group with the two hooks as named: the bar goes from -1'-10 to 1'-10, 3'-8" in
    // all, and the group is spread over 1' in y. It needs the footing at 0,0 and the view that
    // `view3d 0 0` sets, since it picks the concrete there.
    const auto bar = [](const char* start, const char* end) {
        return std::string("action RebarGroupProperties\nset rebar_group optMnuStartHook \"") + start +
               "\"\nset rebar_group optMnuEndHook \"" + end +
               R"("
push rebar_group ok
action CreateRebarGroup
pick "View_02 window_1" 0 -609 -300
keyin -1'-10,0,-1'
keyin 1'-10,0,-1'
pick "View_02 window_1" 0 0 -300 2
keyin -1'-10,0,-1'
keyin -1'-10,1',-1'
action Interrupt
)";
    };
    // The three groups give the three rows that are looked for below: one hook of 90 degrees, two
    // of them, and one of 180. The number after the grade must be 2 for both shapes with 90
    // degrees and 1 for the one with 180.
    Play(begin + "action CreatePadFooting\nkeyin 0,0\naction Interrupt\nview3d 0 0\n" + bar("Hook of 90°", "No hook") +
         bar("Hook of 90°", "Hook of 90°") + bar("Hook of 180°", "No hook") +
         "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list "
         "rebar_list\n"
         "push qz_report_dialog create_all\nselect qz_report_dialog qz_report_list bending_schedule.pdf\n"
         "push qz_report_dialog create_all\ndiscard\n");
    const std::string list = readFile(program.home / "VorskGirdexModels/Piers/rebar_list.qzr");
    // As the table of standard hooks has them for #4: 8" with 90 degrees, 6" with 180, which are 4" wide. A is the first one, G the second.
    for (const char* row : {R"(A615-60 +2 [^\n]* 8" +3'-\d[^\n]* 0" [^\n]*90\n)", R"(A615-60 +2 [^\n]* 8" +3'-6"[^\n]*90 90  G 8")",
                            R"(A615-60 +1 [^\n]* 6" +3'-\d[^\n]*180  J 4")"})
        EXPECT_TRUE(std::regex_search(list, std::regex(row))) << row << '\n' << list;
    // A PDF counts in points of 1/72", so 612 by 792 is 8 1/2" by 11".
    EXPECT_NE(readFile(program.home / "VorskGirdexModels/Piers/bending_schedule.pdf").find("MediaBox [ 0 0 612 792 ]"), std::string::npos)
        << "Letter";
    const std::string text = program.home / "schedule.txt";
    // Needs pdftotext on the machine. The -layout option keeps words where they stand on the page,
    // on which the search for a line of its own below depends.
    auto reader = os::Start("pdftotext", {"-layout", program.home / "VorskGirdexModels/Piers/bending_schedule.pdf", text});
    ASSERT_TRUE(reader && reader->Wait() == 0);
    const std::string pictures = readFile(text);
    // Matches a line with nothing on it but 6", as the size beside a picture stands, so a 6"
    // within a row of the table does not count.
    EXPECT_TRUE(std::regex_search(pictures, std::regex(R"(\n +6"\n)"))) << "the hook of 180 degrees as in the list\n" << pictures;
}

TEST_F(InFeetAndInches, SteelThatNothingHoldsOnConcreteIsNamed) {
    // The beam lies on top of two concrete columns and shear tabs are asked for, but neither end
    // meets steel to which it could be connected. Such a beam must be named instead of being
    // passed over in silence.
    const std::string told = Play(begin + "action CreateConcreteColumn\nkeyin 0,0\nkeyin 20',0\naction Interrupt\n" +
                                  beam("profile W12X26 position_depth Front", "0,0,12'", "20',0,12'") + withShearTabs + "discard\n");
    EXPECT_NE(told.find("Nothing holds these on the concrete"), std::string::npos) << told;
}

TEST_F(InFeetAndInches, ATubeIsBoltedBesideItselfBetweenTheFlangesOfAColumnThatEndsWithIt) {
    const std::string column = "profile W12X65 position_depth Middle";
    // The columns end at 10'2" and the tube, 4" deep and in the middle of its line at 10', has its
    // top at 10' + 2", level with them. There is thus no column above the tube to which a
    // connection could reach up.
    const std::string told = Play(begin + beam(column, "0,0,0", "0,0,10'2\"") + beam(column, "10',0,0", "10',0,10'2\"") +
                                  beam("profile HSS4X4X1/4 position_depth Middle", "0,0,10'", "10',0,10'") +
                                  "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n"
                                  "action SelectAll\naction ClashCheckManager\nmodel\ndiscard\n");
    // The line break in front ties this to a line of its own that starts with the total.
    EXPECT_NE(told.find("\nBolts: 8,"), std::string::npos) << told;
    EXPECT_EQ(told.find("Clash ->"), std::string::npos) << told;
}

TEST_F(InFeetAndInches, NutsAtASteepRidgeOfSmallRaftersKeepOffTheirFlanges) {
    for (const char* rafter : {"W8X18", "W6X15", "W10X33"}) {
        const std::string fields = std::string("position_depth Behind profile ") + rafter;
        // The rafters rise 7'6" over 10' from either side, a slope of about 37 degrees, and meet
        // at y = 10'. Shallow sections at such an angle leave little height between the flanges
        // for nuts. The count of bolts below keeps a ridge without any joint from passing as free
        // of clashes.
        const std::string told = Play(begin + beam(fields, "0,0,10'", "0,10',17'6\"") + beam(fields, "0,20',10'", "0,10',17'6\"") +
                                      "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
                                      "push diaAutoConnection close\naction SelectAll\naction ClashCheckManager\nmodel\ndiscard\n");
        EXPECT_EQ(told.find("Clash ->"), std::string::npos) << told;
        EXPECT_NE(told.find("Bolts: 4,"), std::string::npos) << told;
        std::filesystem::remove_all(program.home / "VorskGirdexModels/Piers");
    }
}

TEST_F(InFeetAndInches, ABraceIsHeldAtTheFootOfItsColumnWhateverThatStandsOn) {
    // Three frames 16' apart, each with two columns and a brace from the foot of the first, at 0,
    // up to 12' at the second. They differ in the top of the concrete, which lies 0, 1 1/2" or 6"
    // below the foot of the column.
    std::string script = begin;
    int y = 0;
    for (const char* pier : {"0", "-1.5", "-6"}) {  // grout below the base plate
        const std::string line = "," + std::to_string(y) + "'";
        script += "action CreateColumn\nkeyin 0" + line + "\nkeyin 20'" + line + "\naction Interrupt\n" +
                  beam("profile HSS4X4X1/4 position_depth Middle", "0" + line + ",0", "20'" + line + ",12'") +
                  "action ConcreteColumnProperties\nset diaConcreteColumn bottom -36\nset diaConcreteColumn top " + pier +
                  "\npush diaConcreteColumn ok\naction CreateConcreteColumn\nkeyin 0" + line + "\naction Interrupt\n";
        y += 16;
    }
    const std::string told = Play(script + "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\nparts\ndiscard\n");
    const std::regex gusset("\nGUSSET ");
    // Two gussets for each of the three braces, one at either end, whatever the gap below the
    // column is.
    EXPECT_EQ(std::distance(std::sregex_iterator(told.begin(), told.end(), gusset), {}), 6) << told;
    // The line must end after the second number, so exactly two columns are named as not held, and
    // no third.
    EXPECT_TRUE(std::regex_search(told, std::regex(R"(Nothing holds these[^\n]*: COLUMN \d+, COLUMN \d+\n)"))) << told;
}

TEST_F(InFeetAndInches, AnchorsReachAsDeepIntoTheFootingAsOrderedWheneverThatIsDrawn) {
    // The pieces are strings so that they can be joined in different orders. `lower` ends in the
    // middle of a command: with "2" and `down` after it, the step reads set Move dz -2", followed
    // by an inch sign and the rest of the move.
    const std::string footing =
                          "action PadFootingProperties\nset diaConcretePadFooting top -0'-1 1/2\nset diaConcretePadFooting bottom -3'\n"
                          "push diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,0\naction Interrupt\n",
                      basePlate =
                          "action ComponentCatalog\nactivate ElementCatalogDialog tableElements 1\nset joint_1101 extralen 12\"\n"
                          "push joint_1101 OK_button\naction \"Detail 1101\"\npick \"View_02 window_1\" 0 -120 1000\nkeyin 0,0\n"
                          "action Interrupt\n",
                      lower = "pick \"View_02 window_1\" 0 -300 -39\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -",
                      down = "\"\nanswer \"outside work area\" 2\npush Move dia_move_apply\npush Move dia_move_ok\n",
                      list =
                          "action CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list bolt_list\n"
                          "push qz_report_dialog create_all\ndiscard\n";
    // Drawing the footing first or last must give the same rod, 1'-4", which is 2" longer than
    // without a footing. Moving the footing down afterwards lengthens the rod by the same amount:
    // 2" gives 1'-6" and 12" gives 2'-4".
    for (const auto& [steps, length] : {std::pair(basePlate, "1'-2\""),
                                        {footing + basePlate, "1'-4\""},
                                        {basePlate + footing, "1'-4\""},
                                        {basePlate + footing + lower + "2" + down, "1'-6\""},
                                        {basePlate + footing + lower + "12" + down, "2'-4\""}}) {
        Play(begin + "view3d -30 20\naction CreateColumn\nkeyin 0,0\naction Interrupt\n" + steps + list);
        const std::string bolts = readFile(program.home / "VorskGirdexModels/Piers/bolt_list.qzr");
        EXPECT_TRUE(std::regex_search(bolts, std::regex("F1554-36 +3/4\" +" + std::string(length)))) << bolts;
        std::filesystem::remove_all(program.home / "VorskGirdexModels/Piers");
    }
}

TEST_F(InFeetAndInches, BasePlatesStandOnRodsOfAnySize) {
    std::string script = begin + "view3d -30 20\n";
    int x = 0;
    // Each size gets a column of its own, 20' from the last. The size is put in quotes with its
    // inch sign escaped, as in "1 1/4\"", since it may hold a blank. The pick is in millimetres,
    // hence x * 304.8, while the same place is keyed in feet.
    for (const char* anchor : {"1/2", "1", "1 1/4", "1 1/2"}) {
        const std::string at = std::to_string(x) + "',0";
        script += "action CreateColumn\nkeyin " + at +
                  "\naction Interrupt\naction ComponentCatalog\nactivate ElementCatalogDialog tableElements 1\nset joint_1101 diameter \"" +
                  anchor + "\\\"\"\npush joint_1101 OK_button\naction \"Detail 1101\"\npick \"View_02 window_1\" " +
                  std::to_string(x * 304.8) + " -120 1000\nkeyin " + at + ",0\naction Interrupt\n";
        x += 20;
    }
    Play(script +
         "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\n"
         "select qz_report_dialog qz_report_list connection_list\npush qz_report_dialog create_all\n"
         "select qz_report_dialog qz_report_list bolt_list\npush qz_report_dialog create_all\ndiscard\n");
    const std::string list = readFile(program.home / "VorskGirdexModels/Piers/connection_list.qzr");
    // Four connections, one for each size; together with the check for warnings this means that
    // none was skipped or made with reservations.
    EXPECT_TRUE(std::regex_search(list, std::regex("Connections +4\n"))) << list;
    EXPECT_EQ(list.find("warning"), std::string::npos) << list;
    const std::string bolts = readFile(program.home / "VorskGirdexModels/Piers/bolt_list.qzr");
    // [\s\S]* is used because a dot does not match a line break here, and the nuts stand on a
    // later row than their rods.
    EXPECT_TRUE(std::regex_search(bolts, std::regex("F1554-36 +1/2\" +1'-4\" +36 [\\s\\S]*A563DH +1/2\" +Site +8 "))) << bolts;
}

TEST_F(InFeetAndInches, StringersOfThinChannelsHangOnUsualBolts) {
    // The channel ends at the side of the W12X19 at 4', with its own web as the thin part. The
    // default connection is used, not shear tabs, and must find room for ordinary 3/4" bolts.
    const std::string told =
        Play(begin + beam("profile W12X19", "10',0,12'", "10',12',12'") + beam("profile MC12X10.6", "10',4',12'", "0,4',12'") +
             "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\naction CreateReport\n"
             "set qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list bolt_list\npush qz_report_dialog create_all\n"
             "discard\n");
    EXPECT_EQ(told.find("no room"), std::string::npos) << told;
    const std::string list = readFile(program.home / "VorskGirdexModels/Piers/bolt_list.qzr");
    EXPECT_TRUE(std::regex_search(list, std::regex(R"(Bolt +A325N +3/4" )"))) << list;
}

TEST_F(InFeetAndInches, BoltsOfAMonorailAreAlikeWhereItEndsAndWhereItPasses) {
    // The girders are 18" deep with their tops at 12', so their undersides are at 10'-6, where the
    // monorail hangs. It ends at the first girder, x = 0, and passes under the second at x = 10'.
    Play(begin + beam("profile W18X50", "0,0,12'", "0,20',12'") + beam("profile W18X50", "10',0,12'", "10',20',12'") +
         beam("profile S12X31.8 position_depth Behind", "0,10',10'-6", "20',10',10'-6") +
         "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\naction NumberModified\naction CreateReport\n"
         "set qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list bolt_list\npush qz_report_dialog create_all\n"
         "discard\n");
    const std::string list = readFile(program.home / "VorskGirdexModels/Piers/bolt_list.qzr");
    // One row must count 6 bolts of 2 1/2". If the bolts at the end had another length than those
    // where the rail passes, they would stand on rows of their own with smaller numbers.
    EXPECT_TRUE(std::regex_search(list, std::regex(R"(Bolt +A325N-BEVEL +3/4" +2 1/2" +A325 +Site +6 )"))) << list;
}

TEST_F(InFeetAndInches, TheFootingOfAPostBesideTheHallGoesAlongBelowItsGrout) {
    std::string script = begin + R"(action SelectAll
action CreateGrid
set dia_grid_dialog dia_grid_xcoord "0 2*20'"
set dia_grid_dialog dia_grid_ycoord "0 3*16'"
set dia_grid_dialog chkbutMagnetic_1 1
answer "New coordinates" 1
push dia_grid_dialog grid_modify
)";
    // The tops of the three footings, in inches below the feet of the posts. The gap differs so
    // that a footing has to follow its post across a thin as well as a thick layer of grout.
    const char* const tops[] = {"-0.5", "-1.5", "-3"};
    for (int i = 0; i < 3; ++i) {
        const std::string y = std::to_string(16 * i) + "'";
        script += "action CreateColumn\nanswer \"Objects outside\" 1\nkeyin 70'," + y + "\naction Interrupt\n" +
                  beam("profile W12X26", "40'," + y + ",11'", "70'," + y + ",11'") + "action PadFootingProperties\n" +
                  "set diaConcretePadFooting top " + tops[i] + "\npush diaConcretePadFooting ok\naction CreatePadFooting\n" +
                  "answer \"Objects outside\" 1\nkeyin 70'," + y + "\naction Interrupt\n";
    }
    // The grid lines in x were at 0, 20' and 40' and are now at 0, 22'-6" and 42'-6". The beams
    // start on the third line, so their posts, 30' beyond it and on no line themselves, should go
    // from 70' to 72'-6".
    const std::string told = Play(script + R"(pick "View_01 window_1" 0 3000 0
set dia_grid_dialog dia_grid_xcoord "0 22'-6\" 20'"
answer "New coordinates" 1
push dia_grid_dialog grid_modify
parts
discard
)");
    const std::regex moved("\n(COLUMN|FOOTING) [^\n]* 72'-6\" ");
    // Three posts and three footings; a footing left behind at 70' would make the count too low.
    EXPECT_EQ(std::distance(std::sregex_iterator(told.begin(), told.end(), moved), {}), 6) << told;
}

TEST_F(InFeetAndInches, PiecesOfOneMarkAreListedTogetherThoughTheirWeightsAreRoundedApart) {
    // The lengths differ by 1/64". At 26 lb a foot they weigh 260.54 and 260.58 lb, which rounded
    // to tenths are 260.5 and 260.6, though both pieces get the same mark. A report that groups by
    // the printed weight as well would list them apart.
    Play(begin + beam("profile W12X26", "0,0,0", "10'-0 1/4,0,0") + beam("profile W12X26", "0,4',0", "10'-0 17/64,4',0") +
         "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\n"
         "select qz_report_dialog qz_report_list part_list\npush qz_report_dialog create_all\n"
         "select qz_report_dialog qz_report_list assembly_list\npush qz_report_dialog create_all\ndiscard\n");
    // The 2 after the mark is the number of pieces: the row must hold both, in the list of parts
    // and in that of assemblies.
    for (const auto& [list, row] : {std::pair("part_list", R"(\nP.1 +2 +W12X26 )"), {"assembly_list", R"(\nA.1 +2 +BEAM )"}}) {
        const std::string text = readFile(program.home / ("VorskGirdexModels/Piers/" + std::string(list) + ".qzr"));
        EXPECT_TRUE(std::regex_search(text, std::regex(row))) << text;
    }
}

TEST_F(InFeetAndInches, APipeHasTheNameThatTheTradeGivesIt) {
    const std::string told = Play(begin + beam("profile P1-1/2", "0,0,3'", "10',0,3'") + "model\ndiscard\n");
    // The name typed, P1-1/2, is not the one reported. The weight shows that the right section was
    // found, 27 lb for 10'.
    EXPECT_TRUE(std::regex_search(told, std::regex("PIPE1-1/2STD .* 27 lb"))) << told;
}

TEST_F(InFeetAndInches, AFloorGetsTheMeshThatWasChosenFromTheCatalog) {
    // The last point is the first one again, which closes the outline. The slab and the mesh are
    // given the same one, so the mesh covers the whole floor.
    const std::string outline = "keyin 0,0,0\nkeyin 20',0,0\nkeyin 20',10',0\nkeyin 0,10',0\nkeyin 0,0,0\n";
    Play(begin +
         "action RebarMeshProperties\npush rebar_mesh select_mesh\n"
         "tree rebar_mesh_catalog treeMeshControl select A1064/4X4-W4XW4\npush rebar_mesh_catalog ok\npush rebar_mesh ok\n"
         "action CreateConcreteSlab\n" +
         outline + "action Interrupt\naction CreateRebarMesh\npick \"View_01 window_1\" 1000 1000 0\n" + outline +
         "keyin 0,0,0\nkeyin 20',0,0\naction Interrupt\naction NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\n"
         "select qz_report_dialog qz_report_list rebar_list\npush qz_report_dialog create_all\ndiscard\n");
    const std::string list = readFile(program.home / "VorskGirdexModels/Piers/rebar_list.qzr");
    // Both parts of the entry chosen in the tree, A1064/4X4-W4XW4, must come back, the grade as
    // well as the name of the mesh.
    EXPECT_TRUE(std::regex_search(list, std::regex("\nM.1 +1 +4X4-W4XW4 +A1064 "))) << list;
}

namespace {

// Goes round the four corners and back to the first: "2' 2'" and "38' 14'" give 2',2' then 38',2'
// then 38',14' then 2',14' and 2',2' again. Coordinates are split at blanks, so they must not hold
// any. `middle` is the height keyed for each corner.
std::string slab(const char* from, const char* to, const char* middle) {  // opposite corners "x y"
    std::istringstream ends(std::string(from) + ' ' + to);
    std::string x1, y1, x2, y2, script = "action CreateConcreteSlab\n";
    ends >> x1 >> y1 >> x2 >> y2;
    for (const auto& [x, y] : {std::pair(x1, y1), {x2, y1}, {x2, y2}, {x1, y2}, {x1, y1}})
        script += "keyin " + x + ',' + y + ',' + middle + '\n';
    return script + "action Interrupt\n";
}

// Counts dimensions whose whole figure is `text`: the two spaces in front and the line break
// behind keep 5'-0" from matching 15'-0". The text goes into the pattern unescaped, so it must not
// hold characters that mean something there.
int dimensions(const std::string& drawn, const std::string& text) {
    const std::regex one("DIMENSION [^\n]*  " + text + "\n");
    return int(std::distance(std::sregex_iterator(drawn.begin(), drawn.end(), one), {}));
}

}  // namespace

TEST_F(InFeetAndInches, APlanSetsOutThePadsOnASlab) {
    // The slab is keyed at -5" and the pad at 5", so that the pad stands on it, with the tops at
    // 0" and 10" by which the marks are told apart below.
    const std::string told = Play(begin + slab("2' 2'", "38' 14'", "-5\"") + slab("15' 5'", "24' 11'", "5\"") +
                                  "action GridViews\npush dia_grid_views_dialog grid_views_create\naction CreateGADrawing\n"
                                  "select \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"\npush \"Create GA-drawing\" create\n"
                                  "action DrawingList\nactivate Drawing_selection dia_draw_select_list 1\ndrawing\ndiscard\n");
    for (const char* figure : {"13'-0\"", "5'-0\"", "4'-0\"", "6'-0\""})  // along it from the slab's end and about line 2, and its width
        EXPECT_GE(dimensions(told, figure), 1) << figure << '\n' << told;
    // Gives the first coordinate of the mark with this level, or NaN if there is none. A
    // comparison with NaN is false, so a missing mark fails the test below.
    const auto markAt = [&told](const std::string& level) {
        std::smatch found;
        const std::regex mark("MARK +\\d+ +([\\d.]+)[^\n]*\\(\\+" + level);
        return std::regex_search(told, found, mark) ? std::stod(found[1]) : std::nan("");
    };
    // Half of the pad's 9', 4.5' x 304.8 / 48 = 28.6 mm on the sheet. Marks further apart than
    // this cannot both stand on the pad if one is at its middle.
    constexpr double halfPad = 4.5 * 304.8 / 48;  // on paper
    EXPECT_GT(std::abs(markAt("0\"") - markAt("10\"")), halfPad) << "the slab is not marked on the pad\n" << told;
}

TEST_F(InFeetAndInches, APadStaysAsLargeInAWiderBay) {
    // The new grid makes the first bay 21'-4" and the second 18' wide. A pad stands in each; if
    // they stretched with their bays, they would no longer be 6' long nor alike, and would not be
    // counted together as 2.
    const std::string told = Play(begin +
                                  "action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\n"
                                  "push dia_grid_dialog grid_modify\n" +
                                  slab("1' 1'", "19' 15'", "-5\"") + slab("6' 5'", "12' 11'", "5\"") + slab("22' 5'", "28' 11'", "5\"") +
                                  "set dia_grid_dialog dia_grid_xcoord \"0 21'-4\\\" 18'\"\nanswer \"New coordinates\" 1\n"
                                  "push dia_grid_dialog grid_modify\nmodel\ndiscard\n");
    EXPECT_TRUE(std::regex_search(told, std::regex(R"(  2 x SLAB .* 6' )"))) << told;
}

TEST_F(InFeetAndInches, AStringerWithItsLandingIsDrawnAsItStands) {
    // The points give the figures to look for: the landing from 9' to 12'-6 is 3'-6", the run from
    // 3' to 18'-6 is 15'-6", and the rise from 0 to 8' is 8'-0".
    const std::string told = Play(begin +
                                  "action PartProperties\nset part_attrib profile C12X20.7\npush part_attrib ok\naction CreatePolybeam\n"
                                  "keyin 3',0,0\nkeyin 9',0,4'\nkeyin 12'-6,0,4'\nkeyin 18'-6,0,8'\nkeyin 18'-6,0,8'\naction Interrupt\n"
                                  "action NumberModified\naction SelectAll\naction CreateAssemblyDrawings\naction DrawingList\n"
                                  "activate Drawing_selection dia_draw_select_list 1\ndrawing\ndiscard\n");
    for (const char* figure : {"3'-6\"", "15'-6\"", "8'-0\""})  // the landing, the run and the rise
        EXPECT_GE(dimensions(told, figure), 1) << figure << '\n' << told;
}

TEST_F(InFeetAndInches, TheExportedProfileCatalogComesBackAsItWas) {
    // Joining an empty name to the path puts a separator at its end, so that profiles.lis can be
    // added to the string directly.
    const std::string folder = program.home / "";
    const std::string told = Play(begin + "action ProfileCatalog\nfile \"xport profile\" \"" + folder +
                                  "\"\npush diaModifyProfileDialog butExport\nfile \"mport profile\" \"" + folder +
                                  "profiles.lis\"\npush diaModifyProfileDialog butImport\nshow diaProfileConflictHandling\ndiscard\n");
    // The row for W10X100 proves that the comparison was shown. Without it the next check, that no
    // row speaks of an existing profile that differs, would pass on empty output.
    EXPECT_NE(told.find("| W10X100 | Same in both"), std::string::npos) << "with its clear depth: " << told;
    EXPECT_EQ(told.find("| Existing"), std::string::npos);
}
