/*
 * Tests grids and their single lines through the two grid dialogs: creating, reading, modifying,
 * labelling and, for magnetic grids, taking parts along. The fixture keeps the id of the standard
 * grid and opens the grid dialog; tests select a grid, type values and press Modify, with the
 * answers to the question about new coordinates laid ready beforehand. Results are read from the
 * stored grid, its lines and the axes of parts, not from the dialog. Many tables change the same
 * grid row by row, so the order of their rows is part of the test.
 */
#include "dialogs/views/grid_dialogs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <numbers>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_creator.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char *gridDialog = "dia_grid_dialog", *planeDialog = "dia_grid_plane_dialog";
// Numbers of the answers to the question that Modify asks when coordinates change.
constexpr int yes = 1, no = 2, cancel = 3;

// Tests count on the standard grid at index 0 and one created later at index 1.
Ids_t grids() { return productmodel::Structural().ObjectIds(DB_RASTER); }
// The caller owns the opened grid, so a temporary from this call lives until the end of the full
// expression. That is enough to read a record or to loop over returned lines.
std::unique_ptr<grdGrid_c> open(int grid) { return std::unique_ptr<grdGrid_c>(model::GetCoCreatorInterface()->OpenGrid(grid)); }
// The line number is that of the sub-object in its grid. Where no plane can be opened, a default
// record comes back in place of a null access.
db_plane_s planeOf(int grid, int line) {
    const std::unique_ptr<coPlane_c> plane(model::GetCoCreatorInterface()->OpenPlane(models().GetSubObject(grid, line)));
    return plane ? plane->Record() : db_plane_s();
}

// Cuts places to whole numbers and takes x for axis 0, y otherwise. A line without a label begins
// with the sign, as in "@12100".
std::string lines(int grid, int axis = 0) {  // label@place, of those that have their plane
    std::string text;
    for (const GridLine_s& line : open(grid)->GetLines())
        if (line.axis == axis && line.plane) text += line.label + '@' + std::to_string(int(axis ? line.a.y : line.a.x)) + ' ';
    return text;
}

class Grids : public testing::Test {
protected:
    // The model has to exist before its grid can be looked up and the dialog opened. EXPECT is
    // used because the fatal checks of the test library cannot stand in a constructor.
    Grids() {
        system.NewModel();
        standard = grids().at(0);
        EXPECT_TRUE(drive::RunAction("CreateGrid"));
    }
    // The body runs before the members are destroyed, so the dialogs close while the system still
    // exists.
    ~Grids() override {
        diaCloseGridDialog();
        diaCloseGridPlaneDialog();
    }

    void Type(const char* field, const char* text, const char* dialog = gridDialog) { EXPECT_TRUE(drive::Type(dialog, field, text)); }
    // Adds the grid to what is selected already. Tests that must reach one grid alone clear the
    // selection first.
    void Get(int grid) {
        selt_select_object(SELT_ADD, grid, 0, SEL_GRID);
        system.Press(gridDialog, "grid_get");
    }
    // Queues one answer per expected question, in order, before the press that asks them. An empty
    // list stands for a change that must not ask at all.
    void Modify(std::initializer_list<int> answers) {
        for (const int answer : answers) system.Answer("New coordinates", answer);
        system.Press(gridDialog, "grid_modify");
    }

    System system;
    int standard;
};

// The places of "0 5*6000": a start followed by five spacings.
const std::string standardLines = "1@0 2@6000 3@12000 4@18000 5@24000 6@30000 ";

}  // namespace

TEST_F(Grids, ANewModelHasTheStandardOneForGood) {
    // The first grid is no undo step of the user, and opening the model without saving it here
    // must find it as well.
    drive::RunAction("Undo");
    ASSERT_TRUE(system.OpenModel());
    ASSERT_EQ(grids().size(), 1u);
    EXPECT_EQ(lines(grids()[0]), standardLines);
    EXPECT_EQ(lines(grids()[0], 1), "A@0 B@5000 C@10000 D@15000 ");
}

TEST_F(Grids, AreCreatedWithEveryValueWhateverTheCheckBoxesSay) {
    // The first number is the start and the rest are spacings: 0, 4000 and 8000, moved by the
    // origin 500, give 500, 4500 and 8500.
    Type("dia_grid_xcoord", "0 2*4000");
    Type("dia_grid_x0", "500");
    // The boxes are cleared after typing, as typing switches them on. They limit Modify, not
    // Create.
    for (const char* box : {"chkbutXCoordEnabled", "chkbutX0Enabled"}) ASSERT_TRUE(drive::SetCheck(gridDialog, box, false));
    system.Press(gridDialog, "grid_create");
    ASSERT_EQ(grids().size(), 2u);
    EXPECT_EQ(lines(grids()[1]), "1@500 2@4500 3@8500 ");
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(grids(), Ids_t{standard});
}

TEST_F(Grids, ModifyTellsThatNoneIsSelected) {
    // Presses Modify again with each call; the calls behind the stream operator run only when a
    // check fails.
    const auto told = [this] {
        system.Press(gridDialog, "grid_modify");
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    selt_unselect_all();
    EXPECT_TRUE(told().ends_with("Select a grid first, by one of its lines.")) << told();
    // Switching everything off and on again does not bring the grids back, so the second message
    // has to name the switch that is missing.
    for (const char* on : {"0", "1"}) ASSERT_TRUE(drive::SetToolOption("main_frame", "sel_all", on));  // which leaves out the grids
    EXPECT_NE(told().find("switch on \"Select grids\""), std::string::npos) << told();
    ASSERT_TRUE(drive::SetToolOption("main_frame", "sel_grid", "1"));
}

TEST_F(Grids, ChangeAsTheUserAnswers) {
    const struct {
        const char* coordinates;
        int answer;  // 0: refused before the question
        std::string lines;
    } cases[] = {
        {"0 1000000", yes, "a@100 b@1000100 "},
        {"0 7000", cancel, standardLines},
        {"0 7000", no, "a@100 b@6100 @12100 @18100 @24100 @30100 "},
        {"0 1000001", 0, "a@100 b@6100 @12100 @18100 @24100 @30100 "},
        {"", yes, ""},
    };
    for (const auto& [coordinates, answer, expected] : cases) {
        SCOPED_TRACE(coordinates);
        Get(standard);
        Type("dia_grid_xcoord", coordinates);
        Type("dia_grid_xtext", "a b");
        Type("dia_grid_x0", "100");
        answer ? Modify({answer}) : Modify({});
        EXPECT_EQ(lines(standard), expected);
        // The refusal has to be logged exactly in the case that has no answer.
        EXPECT_EQ(system.TakeLog().find("exceed min/max value +-1000000.000\n") != std::string::npos, !answer);
        // After Cancel there is nothing to undo, and an Undo would reach back beyond this case.
        if (answer != cancel) drive::RunAction("Undo");
        ASSERT_EQ(lines(standard), standardLines);
    }
}

TEST_F(Grids, HaveLabelsThatTellTheirHeightsUntilOthersAreTyped) {
    // Each row starts from the labels the row before has left. A label that states its height
    // follows it: "GF +4000" becomes "GF +4150 +6950" when the level moves by 150 and another
    // comes 2800 above. Words stay as they are, also when fewer levels remain. Labels in metres
    // stay in metres and gain decimals where needed, so 3755 turns +3.60 into +3.755.
    const struct {
        const char *coordinates, *labels, *expected;
    } cases[] = {{"0 2800", nullptr, "+0 +2800"},
                 {"-150.5 1150.5 2*3000", nullptr, "-150.5 +1000 +4000 +7000"},
                 {"0 3000", "ground roof", "ground roof"},
                 {"0 4000", "GF +4000", "GF +4000"},
                 {"0 4150 2800", nullptr, "GF +4150 +6950"},
                 {"0 3600 2800", "+0.00 +3.60 roof", "+0.00 +3.60 roof"},
                 {"0 3755 2800", nullptr, "+0.00 +3.755 roof"},
                 {"0 4000 2800", "ground first roof", "ground first roof"},
                 {"0 6800", nullptr, "ground first roof"},
                 {"0 4000", "ground roof", "ground roof"},
                 {"0 4100", nullptr, "ground roof"}};
    Type("dia_grid_zcoord", "0 3*2500");
    system.Press(gridDialog, "grid_create");
    // A new grid gets labels from its own coordinates, though none were typed.
    EXPECT_EQ(open(grids().at(1))->Record().labels[2], "+0 +2500 +5000 +7500");
    Get(standard);
    for (const auto& [coordinates, labels, expected] : cases) {
        SCOPED_TRACE(coordinates);
        Type("dia_grid_zcoord", coordinates);
        if (labels) Type("dia_grid_ztext", labels);
        Modify({yes});
        EXPECT_EQ(open(standard)->Record().labels[2], expected);
    }

    // Lengths are typed in feet and inches from here on; the last line of the test sets the option
    // back.
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1006);
    Type("dia_grid_zcoord", "0 12'");
    Type("dia_grid_ztext", "+0 +12'");
    Modify({yes});
    Type("dia_grid_zcoord", "0 10'6\"");
    Modify({yes});
    EXPECT_EQ(open(standard)->Record().labels[2], "+0 +10'-6");
    Type("dia_grid_ztext", "+0 +10.5'");  // as older models have it
    // Labels alone do not raise the question, so no answer is laid ready.
    Modify({});
    Type("dia_grid_zcoord", "0 12' 11'8-1/2\"");
    Modify({yes});
    EXPECT_EQ(open(standard)->Record().labels[2], "+0 +12' +23'-8-1/2");
    // The inches after a space still belong to the repeated 10', which makes two spacings of
    // 10'-6": from 12'-6" the levels go on to 23' and 33'-6".
    Type("dia_grid_zcoord", "0 12' 0'-6\" 2@10' 6\"");
    Modify({yes});
    EXPECT_EQ(open(standard)->Record().labels[2], "+0 +12' +12'-6 +23' +33'-6");
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST_F(Grids, TakeOnlyCheckedValuesAndAskOnlyAboutCoordinates) {
    Type("dia_grid_xcoord", "0 1000");
    system.Press(gridDialog, "grid_create");
    // Both grids are selected from here on, so one press of Modify works on two of them.
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    system.Press(gridDialog, "grid_toggle");
    Type("dia_grid_xtext", "P Q R S T U");  // switches its box on
    Modify({});
    // The dialog still holds "0 1000" from creating the second grid. The standard one keeps its
    // spacing because the coordinates are not switched on.
    EXPECT_EQ(lines(grids()[0]), "P@0 Q@6000 R@12000 S@18000 T@24000 U@30000 ");
    EXPECT_EQ(lines(grids()[1]), "P@0 Q@1000 ");

    system.Press(gridDialog, "grid_toggle");
    Type("dia_grid_xcoord", "0 3000");
    // The question comes once for each grid: Cancel spares the first, and Yes still changes the
    // second.
    Modify({cancel, yes});
    EXPECT_EQ(open(grids()[0])->Record().coordinates[0], "0 5*6000");
    EXPECT_EQ(lines(grids()[1]), "P@0 Q@3000 ");
}

TEST_F(Grids, StayInPlaceWhenReadAndModifiedInAnotherWorkPlane) {
    {
        // Both directions are set, since a transformation whose halves do not match would not lead
        // back to the same point.
        geoTransformation_t shifted;
        shifted.toGlobal.t.x = 700;
        shifted.toLocal.t.x = -700;
        // The work plane holds until the end of the block, so the checks after it run in the
        // former one.
        const geometry::SystemScope workPlane(shifted);
        Get(standard);
        Modify({});
        system.Press(gridDialog, "grid_create");
    }
    EXPECT_EQ(lines(standard), standardLines);
    EXPECT_TRUE(lines(grids().at(1)).starts_with("1@700 ")) << "a new one stands in the work plane";
}

TEST_F(Grids, InASlopingPlaneSurviveGetAndModifyInFeetAndInches) {
    // Remembers the current system and restores it at the end, because the next call changes it
    // for everything that follows.
    const geometry::SystemScope restored(geometry::Current());
    ASSERT_TRUE(geo_set_transformation_by_three_points({100, 200, 700}, {1100, 500, 900}, {0, 1200, 1300}));
    system.Press(gridDialog, "grid_create");
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1006);
    // The revision of the store would rise with any write. Values shown in feet and inches can be
    // rounded, and Modify must not take such a rounded text for a change.
    const uint64_t revision = model::store::Db().Revision();
    for (const int grid : grids()) {
        selt_unselect_all();
        // The selection was cleared just before, as Get would otherwise add this grid to the one
        // of the previous round.
        Get(grid);
        Modify({});
        EXPECT_EQ(model::store::Db().Revision(), revision);
        ASSERT_TRUE(diaShowGridDialogForObject(grid, 2));
        selt_unselect_all();
        selt_select_object(SELT_ADD, grid, 2, SEL_GRID_PLANE);
        system.Press(planeDialog, "plane_modify");
        EXPECT_EQ(model::store::Db().Revision(), revision);
    }
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST_F(Grids, ThatAreMagneticTakeTheirPartsAlong) {
    for (const char* place : {"pos#6000:0:0", "pos#12000:0:0", "pos#30000:15000:0", "pos#7000:0:0"})
        system.Run("acmd_create_column", "", {place});
    const auto columns = [] {
        std::vector<int> places;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) places.push_back(int(models().GetAxisPoints(id)[0].x));
        return places;
    };
    Get(standard);
    ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutMagnetic_1", true));
    Modify({});

    const std::pair<const char*, std::vector<int>> steps[] = {
        {"0 5*12000", {12000, 24000, 60000, 13000}},  // onto the old place of the next line
        {"0 5*6000", {6000, 12000, 30000, 7000}},           {"0 2*3000 4*6000", {6000, 12000, 30000, 7000}},  // a line more moves nothing
        {"0 3000 3600 2*6000", {6600, 12600, 30000, 7600}},  // two lines less, and a wider bay
        {"0 3000 4000 3*6000", {7000, 13000, 30000, 8000}},  // one more, and the same
    };
    // The columns are not reset between steps, so each expectation builds on the one before.
    for (const auto& [coordinates, expected] : steps) {
        Type("dia_grid_xcoord", coordinates);
        Modify({yes});
        EXPECT_EQ(columns(), expected) << coordinates;
    }
}

TEST_F(Grids, TakeTheSteelOfTheirBaysAlongWhenOthersComeOrGo) {
    const struct {
        const char *was, *labels, *now, *newLabels;  // no labels: those of the series
        std::string columns, beams;                  // first one on each line, one in each bay
    } cases[] = {
        // A bay comes: in the middle, where labels tell, at the left, at the end, two at once, beside one that is wider now.
        {"0 2*5400 5000 12000", "1 2 3 4 5", "0 3*5400 5000 12000", "1 2 3 4 5 6", "0 5400 10800 21200 33200 ",
         "0-5400 5400-10800 16200-21200 21200-33200 "},
        {"0 2*5400 5000", "A B C D", "0 3*5400 5000", "A B B1 C D", "0 5400 16200 21200 ", "0-5400 5400-10800 16200-21200 "},
        {"0 5000 6000", "1 2 3", "0 4000 5000 6000", "1 2 3 4", "4000 9000 15000 ", "4000-9000 9000-15000 "},
        {"0 2*6000", "A B C", "0 3*6000", "Z A B C", "6000 12000 18000 ", "6000-12000 12000-18000 "},
        {"0 2*6000", "A B C", "0 3*6000", nullptr, "0 6000 12000 ", "0-6000 6000-12000 "},
        {"0 2*6000", "A B C", "-6000 3*6000", nullptr, "0 6000 12000 ", "0-6000 6000-12000 "},
        {"0 2*6000", "A B C", "-5000 5000 7000 6000", nullptr, "0 7000 13000 ", "0-7000 7000-13000 "},
        {"0 6000 5000 4000", "1 2 3 4", "0 6000 3000 5000 2000 4000", nullptr, "0 6000 14000 20000 ", "0-6000 9000-14000 16000-20000 "},
        {"0 6000 5000 4000", "1 2 3 4", "0 6000 5500 4000 7000", nullptr, "0 6000 11500 15500 ", "0-6000 6000-11500 11500-15500 "},
        {"0 12000 5000", "1 2 3", "0 2*6000 5000", nullptr, "0 12000 17000 ", "0-12000 12000-17000 "},
        // One goes: its own steel stays.
        {"0 2*5400 5000", "1 2 3 4", "0 5400 5000", "1 2 3", "0 5400 10800 10400 ", "0-5400 5400-10800 5400-10400 "},
        {"0 2*5400 5000", "1 2 3 4", "0 5400 5000", "1 3 4", "0 5400 5400 10400 ", "0-5400 5400-10800 5400-10400 "},
        // One goes and another comes; or one is only wider.
        {"0 5400 6000 5000 12000", "1 2 3 4 5", "0 5400 5000 12000 7000", nullptr, "0 5400 11400 10400 22400 ",
         "0-5400 5400-11400 5400-10400 10400-22400 "},
        {"0 4000 5000 6000", "1 2 3 4", "0 5000 6000 7000", nullptr, "0 5000 11000 18000 ", "0-5000 5000-11000 11000-18000 "},
        {"0 6000 5000", "1 2 3", "0 7000 5000", nullptr, "0 7000 12000 ", "0-7000 7000-12000 "},
        // Line 1 is still the first one.
        {"0 2*6000", "1 2 3", "0 7000 2*6000", nullptr, "0 7000 13000 ", "0-7000 7000-13000 "},
    };
    Get(standard);
    ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutMagnetic_1", true));
    for (const auto& [was, labels, now, newLabels, columns, beams] : cases) {
        SCOPED_TRACE(std::string(was) + " → " + now);
        Type("dia_grid_xcoord", was);
        Type("dia_grid_xtext", labels);
        Modify({yes});
        std::vector<std::string> places;
        // Read before the change, so that the parts stand on the old lines.
        for (const GridLine_s& line : open(standard)->GetLines())
            if (line.axis == 0) places.push_back("pos#" + std::to_string(int(line.a.x)) + ":0:0");
        for (const std::string& place : places) system.Run("acmd_create_column", "", {place});
        // Both points of a beam go into one text separated by a semicolon, so the second one loses
        // its leading "pos#", which has four characters.
        for (size_t i = 1; i < places.size(); ++i)
            system.Run("acmd_create_part_by_two_points", "beam", {places[i - 1] + ';' + places[i].substr(4)});

        Type("dia_grid_xcoord", now);
        if (newLabels) Type("dia_grid_xtext", newLabels);
        Modify({yes});
        std::string standing, lying;
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        // A column has the same x at both ends, a beam has not. The texts keep the order of the
        // parts, so a column that has overtaken another shows, as in "0 5400 10800 10400".
        for (const int id : parts) {
            const std::vector<Vector_c> ends = models().GetAxisPoints(id);
            const std::string from = std::to_string(int(ends.front().x)), to = std::to_string(int(ends.back().x));
            (from == to ? standing : lying) += from == to ? from + ' ' : from + '-' + to + ' ';
        }
        EXPECT_EQ(standing, columns);
        EXPECT_EQ(lying, beams);
        // The next case needs an empty model, or its lists would contain these parts, too.
        EXPECT_TRUE(models().DeleteObjects(parts));
    }
}

TEST_F(Grids, TakeAlongWhatStandsBetweenTheirLinesAndBeyond) {
    // A part follows the nearer line: a joist at 4000 is 2000 from the line at 6000 and 4000 from
    // the one at 0, so it moves by 600 with the former. Beyond the last line that line decides, so
    // the roof at 6600 rises by 200. The column that ends at 4300 is nearest to the level at 3300,
    // which stays, so its top does not follow the level above.
    const struct {
        const char *what, *field, *was, *now;
        std::vector<Vector_c> axis, moved;
    } cases[] = {
        {"a joist keeps its distance from the nearer line",
         "xcoord",
         "0 6000 4000",
         "0 6600 4000",
         {{4000, 0, 0}, {4000, 5000, 0}},
         {{4600, 0, 0}, {4600, 5000, 0}}},
        {"between lines that move alike",
         "xcoord",
         "0 6000 4000",
         "0 6600 4000",
         {{8000, 0, 0}, {8000, 5000, 0}},
         {{8600, 0, 0}, {8600, 5000, 0}}},
        {"a rail keeps its distance from the columns",
         "xcoord",
         "0 6000 4000",
         "0 6600 4000",
         {{5700, 0, 0}, {5700, 5000, 0}},
         {{6300, 0, 0}, {6300, 5000, 0}}},
        {"a long arm beyond the last line",
         "xcoord",
         "0 6000 4000",
         "0 6600 4000",
         {{10000, 0, 0}, {15000, 0, 0}},
         {{10600, 0, 0}, {15600, 0, 0}}},
        {"a roof above the last level",
         "zcoord",
         "0 3300 3300",
         "0 3500 3300",
         {{0, 0, 6600}, {0, 5000, 9100}},
         {{0, 0, 6800}, {0, 5000, 9300}}},
        {"a column with its splice above a floor",
         "zcoord",
         "0 3300 3300",
         "0 3300 3500",
         {{0, 0, 0}, {0, 0, 4300}},
         {{0, 0, 0}, {0, 0, 4300}}},
    };
    Get(standard);
    ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutMagnetic_1", true));
    for (const auto& [what, field, was, now, axis, moved] : cases) {
        SCOPED_TRACE(what);
        const std::string name = std::string("dia_grid_") + field;
        Type(name.c_str(), was);
        Modify({yes});
        const auto at = [](const Vector_c& p) { return std::to_string(p.x) + ':' + std::to_string(p.y) + ':' + std::to_string(p.z); };
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#" + at(axis[0]) + ';' + at(axis[1])});
        // Index 0 is the part just made, since each round deletes its own at the end.
        const int part = productmodel::Structural().ObjectIds(DB_PART).at(0);
        Type(name.c_str(), now);
        Modify({yes});
        for (const size_t end : {0, 1}) EXPECT_LT(geometry::Distance(models().GetAxisPoints(part)[end], moved[end]), 0.01);
        models().DeleteObjects({part});
    }
}

TEST_F(Grids, TakeAlongWhatStandsBesideALineThatIsMovedAlone) {
    Get(standard);
    ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutMagnetic_1", true));
    Type("dia_grid_xcoord", "0 6000 4000");
    Modify({yes});
    for (const char* points : {"pos#0:0:0;6000:0:0", "pos#2000:0:0;2000:5000:0", "pos#8000:0:0;8000:5000:0"})
        system.Run("acmd_create_part_by_two_points", "beam", {points});
    const int line = models().GetSubObject(standard, 2);
    // Moves the line as an object, without the dialog and its question; the magnetic grid has to
    // take parts along here as well.
    ASSERT_TRUE(models().MoveObjects({line}, {600, 0, 0}));
    models().CommitChanges();
    std::vector<int> places;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) places.push_back(int(std::lround(models().GetAxisPoints(id)[1].x)));
    // The beam end follows to 6600 and the one at 2000 stays. At 8000 both neighbours are 2000
    // away and just one moves by 600, so the beam takes half of it and reaches 8300.
    EXPECT_EQ(places, (std::vector{6600, 2000, 8300}));
}

TEST_F(Grids, TurnPurlinsWithTheRafterOnWhichTheyLie) {
    Get(standard);
    ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutMagnetic_1", true));
    Type("dia_grid_xcoord", "0 6000");
    Modify({yes});
    constexpr double lift = 200, rise = 900;
    // The rafter rises by 900 over the bay, so its middle is at 3450. The purlin lies 200 above
    // it, measured square to the slope; as a height that is 200 * hypot / width. For 6000 this
    // gives about 202.2, so z is near 3652.2, and for 9000 about 201.0.
    const auto purlinAt = [](double width) {  // in the middle of the bay
        return Vector_c{width / 2, 0, 3000 + rise / 2 + lift * std::hypot(width, rise) / width};
    };
    const Vector_c p = purlinAt(6000);
    // The rotation is set in the part properties first, because the beam created next takes it
    // from there.
    const auto draw = [&](const char* rotation, const std::string& points) {
        ASSERT_TRUE(drive::RunAction("PartProperties"));
        Type("value_rotation", rotation, "part_attrib");
        system.Press("part_attrib", "ok");
        system.Run("acmd_create_part_by_two_points", "beam", {points});
    };
    const auto text = [](double value) { return std::to_string(value); };
    draw("0", "pos#0:0:3000;6000:0:3900");
    draw(text(-std::atan2(rise, 6000) * 180 / std::numbers::pi).c_str(),
         "pos#" + text(p.x) + ":0:" + text(p.z) + ';' + text(p.x) + ":5000:" + text(p.z));
    // Its axis meets that of the rafter, which is at 3600 for x = 4000, but it is not turned to
    // the slope. It must therefore stay upright when the slope changes.
    draw("0", "pos#4000:0:3600;4000:5000:3600");  // upright

    Type("dia_grid_xcoord", "0 9000");
    Modify({yes});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    EXPECT_LT(geometry::Distance(models().GetAxisPoints(parts.at(1))[0], purlinAt(9000)), 0.01);
    // The wider bay flattens the slope from 0.15 to 0.1, and the purlin has to turn with it. The
    // other beam keeps 0.
    for (const auto& [part, slope] : {std::pair(parts.at(1), rise / 9000), {parts.at(2), 0.0}}) {
        Vector_c system[3];  // origin, x point, plane point
        ASSERT_TRUE(models().GetCoordinateSystem(part, system));
        // The up direction of a part square to a slope s runs along (-s, 0, 1), so -x / z gives
        // the slope back.
        const Vector_c up = geometry::Normalised(system[2] - system[0]);
        EXPECT_NEAR(-up.x / up.z, slope, 1e-5);
    }
}

TEST_F(Grids, KeepListsThatAreLongerThanTheirFields) {
    std::string imported = "0";
    // The spacings all differ, so they cannot be shortened to a repeated one. The text gets 1211
    // characters: the zero and 110 times 11.
    for (int i = 0; i < 110; ++i) imported += " 1000.12" + std::to_string(i + 100);
    const auto grid = open(standard);
    // Written to the record directly, because typing would already be bound by the length of the
    // field.
    grid->Record().coordinates[0] = imported;
    ASSERT_TRUE(grid->Modify());
    Get(standard);
    Type("dia_grid_x0", "10");
    Modify({});
    // Changing the origin must not write back the list as the field shows it.
    EXPECT_EQ(open(standard)->Record().coordinates[0], imported);
    EXPECT_EQ(open(standard)->Record().origin.x, 10);
}

TEST_F(Grids, HaveLinesWithValuesOfTheirOwn) {
    ASSERT_TRUE(diaShowGridDialogForObject(standard, 2));
    EXPECT_EQ(drive::Text(planeDialog, "text_Label"), "2");
    Type("text_Label", "2a", planeDialog);
    // Two numbers set both ends on the left side. The single one on the right is not taken, so
    // that side keeps 2000 at both ends.
    Type("dia_grid_xleft", "1500 2500", planeDialog);
    Type("dia_grid_xright", "900", planeDialog);  // one number is too few
    ASSERT_TRUE(drive::Choose(planeDialog, "optmnuAutomaticDimensioning", "0"));
    ASSERT_TRUE(drive::Choose(planeDialog, "optmnuDrwVisibility", "0"));
    EXPECT_FALSE(drive::Choose(planeDialog, "optmnuAutomaticDimensioning", "1")) << "what is not shown is not dimensioned";
    selt_select_object(SELT_ADD, standard, 2, SEL_GRID_PLANE);
    system.Press(planeDialog, "plane_modify");
    Type("dia_grid_xleft", "99999999999 0", planeDialog);  // no view could show the whole grid any more
    system.Press(planeDialog, "plane_modify");

    selt_unselect_all();
    Get(standard);
    Type("dia_grid_x0", "10");  // the whole grid moves, and the line keeps them
    Modify({});
    const db_plane_s plane = planeOf(standard, 2);
    // Left and right alternate in the array: 1500 and 2500 are the left values, the two 2000 the
    // right ones. The huge value typed last has not replaced 1500.
    EXPECT_EQ(std::vector(plane.extensions, plane.extensions + 4), (std::vector<double>{1500, 2000, 2500, 2000}));
    EXPECT_EQ(plane.visible + plane.automaticDimensioning, 0);
    // The line has moved by 10 with its grid and still bears the label 2a, though the grid dialog
    // knows nothing of it.
    EXPECT_TRUE(lines(standard).starts_with("1@10 2a@6010 3@12010 ")) << lines(standard);

    selt_unselect_all();
    selt_select_object(SELT_ADD, standard, 3, SEL_GRID_PLANE);
    system.Press(planeDialog, "plane_get");
    EXPECT_EQ(drive::Text(planeDialog, "text_Label"), "3");
    EXPECT_TRUE(drive::Choose(planeDialog, "optmnuAutomaticDimensioning", "1"));
}

TEST_F(Grids, KeepWhatNobodyTouchesInADialogFromTheMenu) {
    Type("dia_grid_ycoord", "0 900");
    system.Press(gridDialog, "grid_create");
    // The dialog is closed with "0 900" in its y field. Opened again from the menu, it may show
    // values that are not those of the selected grid.
    diaCloseGridDialog();
    selt_select_object(SELT_ADD, standard, 0, SEL_GRID);
    ASSERT_TRUE(drive::RunAction("CreateGrid"));
    Type("dia_grid_xcoord", "0 7000");
    Modify({yes});
    // No Get came before Modify, so only the typed x spacing may be applied; the four y lines
    // stay.
    EXPECT_EQ(lines(standard) + lines(standard, 1), "1@0 2@7000 A@0 B@5000 C@10000 D@15000 ");

    selt_unselect_all();
    selt_select_object(SELT_ADD, standard, 2, SEL_GRID_PLANE);
    ASSERT_TRUE(drive::RunAction("GridLineProperties"));
    Type("dia_grid_xleft", "1500 2500", planeDialog);
    system.Press(planeDialog, "plane_modify");
    EXPECT_EQ(planeOf(standard, 2).extensions[0], 1500);
    // The same holds for a single line: its extension changes, while its label and place remain.
    EXPECT_EQ(lines(standard), "1@0 2@7000 ");
}

TEST_F(Grids, GiveTheirAttributesToNothingElse) {
    // The stream is a temporary and closes at the end of this statement, so the definition is
    // complete on disk before the model is opened again below.
    std::ofstream(db_get_project_directory_name() + "/objects.inp")
        << "grid(0, \"Grid\") { tab_page(\"Site\", \"Site\", 20) { attribute(\"BAY\", \"Bay\", string, \"%s\", no, none, \"0.0\", \"0.0\") "
           "{ value(\"\", 0) } } modify(1) }\n";
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    system.Run("acmd_create_column", "", {"pos#6000:0:0"});
    const int column = productmodel::Structural().ObjectIds(DB_PART).at(0);
    // The column carries the attribute of the same name, which makes a wrong write to it visible.
    models().SetAttribute(column, "BAY", "12b");
    const auto bays = [&] {
        std::string ofGrid, ofColumn;
        models().GetAttribute(standard, "BAY", ofGrid);
        models().GetAttribute(column, "BAY", ofColumn);
        return ofGrid + '|' + ofColumn;
    };

    ASSERT_TRUE(diaShowGridDialogForObject(standard, 0));
    // Selects the column along with the grid, so Modify has the chance to reach both.
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    Modify({});
    EXPECT_EQ(bays(), "|12b");
    system.Press(gridDialog, "more");
    Type("BAY", "north", "grid_1");
    // With the box off, the typed value stays in the dialog. With it on, the grid gets "north",
    // and the column still keeps "12b".
    for (const bool isOn : {false, true}) {
        ASSERT_TRUE(drive::SetCheck(gridDialog, "chkbutUserDefinedAttributesEnabled", isOn));
        Modify({});
        EXPECT_EQ(bays(), isOn ? "north|12b" : "|12b");
    }
}
