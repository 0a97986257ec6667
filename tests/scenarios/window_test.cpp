// What a hand expects of the window: the view in front is the one that counts, what is seen can be picked, and Enter does it.

#include <gtest/gtest.h>

#include <array>
#include <regex>
#include <set>

#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/screen.h"
#include "fenestra/workareas.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/host_program.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"

namespace drive = fenestra::drive;

namespace {

// The tests drive the program by script lines and key presses within this process and read the
// model or the views afterwards. Those on HostProgram further down start the program by itself and
// judge it by what it prints.
class ViewWindows : public testing::Test {
protected:
    ViewWindows() { system.NewModel(); }
    // The running command, the selection and the last picked point belong to the process and
    // outlive the model, so they are cleared here for the next test.
    ~ViewWindows() override {
        Play({"action Interrupt", "action UnselectAll"});
        acmd_forget_last_pick_point();
    }

    static void Play(const std::vector<std::string>& lines) {
        // Static because the callback is a plain function pointer and its lambda can capture
        // nothing. It is cleared before each line, so a failure prints just what that line said.
        static std::string told;
        for (const std::string& line : lines) {
            told.clear();
            EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; })) << line << '\n' << told;
        }
    }
    // Two opposite corners of the area that the window shows, so [2] - [0] is its width. The tests
    // use it to see whether a view kept its frame.
    static std::array<double, 4> Shown(const std::string& view) {
        std::array<double, 4> area{};
        EXPECT_EQ(daw_getworkareacoordinates(view.c_str(), area.data()), FNK_ERROR_OK);
        return area;
    }
    static void Resize(const std::string& view, int width, int height) {
        EXPECT_TRUE(drive::ResizeArea(dao_findobject(1, "workarea", view.c_str(), 0), width, height));
    }
    static double Depth(int number) {
        applView_t view;
        EXPECT_TRUE(applGetViewRecord(view, number));
        return view.depth_up;
    }
    // Finds a plate that stands across the x axis by its box: x lies within it and it is less than
    // 20 thick in that direction, which leaves out beams along x and columns. The result is the
    // middle of the box in y, so a plate that moved with a beam gives another value.
    static double PlateAt(double x) {  // its y
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            if (geometry::Extrema_c box; models().GetExtrema(id, 3, box) && box.min.x < x && x < box.max.x && box.max.x - box.min.x < 20)
                return (box.min.y + box.max.y) / 2;
        ADD_FAILURE() << "no plate at " << x;
        return 0;
    }

    System system;
};

}  // namespace

// Two plan views are opened, one on the floor and one at 7200. The roof is opened last but the
// floor is brought to the front, so a copy made there must leave the depth of the roof's view as
// it was.
TEST_F(ViewWindows, ACopyIsComparedWithTheViewInFrontAndNotWithTheLastOneThatWasOpened) {
    Play({"action CreateBeam", "keyin 0,0", "keyin 6000,0", "action Interrupt", "plan"});
    const int floor = applGetViewNumberFromName(dau_getactiveworkareaname());
    Play({"action WorkPlaneByOnePoint", "keyin 0,0,7200", "action Interrupt", "plan"});
    const int roof = applGetViewNumberFromName(dau_getactiveworkareaname());
    ASSERT_NE(floor, roof);
    const double before = Depth(roof);
    daw_mdi_activate(applGetViewFirstWindowName(floor).c_str());
    Play({"pick \"" + applGetViewFirstWindowName(floor) + "\" 3000 0 0", "action CopyTranslate", "set Copy dy 500"});
    // Counted before Enter, since the copy must add exactly one part.
    const auto parts = productmodel::Structural().ObjectIds(DB_PART).size();
    drive::Key(13, true);  // an unexpected question would fail the test
    drive::Key(13, false);
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts + 1) << "Enter copies";
    EXPECT_EQ(Depth(roof), before);
}

// A view is squeezed and widened again, then given a new work area, then closed and brought back.
// The frame must survive each of these.
TEST_F(ViewWindows, AFlatViewKeepsItsFrameBehindATabAndGetsItBackByHomeAndByUndo) {
    Play({"plan"});
    const std::string view = dau_getactiveworkareaname();
    Resize(view, 1300, 570);
    // Read after the first resize, so both readings are for a window of the same size.
    const auto whole = Shown(view);
    Resize(view, 500, 500);  // as a tab's window is while another one is in front
    Resize(view, 1300, 570);
    const auto again = Shown(view);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(again[i], whole[i], 1) << i;

    // The work area runs from -500 to 6500 in x, which is 7000. The tolerance of 300 leaves room
    // for a margin around it.
    Play({"action PickWorkArea", "keyin -500,-500", "keyin 6500,500", "action ZoomOriginal"});
    EXPECT_NEAR(Shown(view)[2] - Shown(view)[0], 7000, 300) << "Home goes to the work area as it is now";
    // Undo brings the view back under the name it had, and the frame must be that of the new work
    // area.
    Play({"close \"" + view + '"', "action Undo"});
    EXPECT_NEAR(Shown(view)[2] - Shown(view)[0], 7000, 300);
}

// Two beams meet a column at x = 6000 from both sides. The first half picks a connection with a
// dragged box, the second moves the left beam away and looks at the plate on the right.
TEST_F(ViewWindows, TheConeOfAConnectionIsPickedAndANeighboursPlateStaysWhenOneBeamMoves) {
    Play({"action ColumnProperties",
          "set column_attrib bottom 0",
          "set column_attrib top 4000",
          "push column_attrib ok",
          "action CreateColumn",
          "keyin 6000,0",
          "action CreateBeam",
          "keyin 0,0,3500",
          "keyin 6000,0,3500",
          "keyin 6000,0,3500",
          "keyin 12000,0,3500",
          "action Interrupt",
          "action SelectAll",
          "action AutoConnection",
          "push diaAutoConnection connect",
          "push diaAutoConnection close",
          "action UnselectAll",
          "view3d -30 20",
          "option main_frame sel_all 0",
          "option main_frame sel_joints 1"});
    const std::string view = dau_getactiveworkareaname();
    // With sel_all off and sel_joints on, the box can pick connections alone, although columns,
    // beams and plates lie in it too.
    Play({"drag \"" + view + "\" 2000 -6000 -3000 9000 6000 8000"});
    ASSERT_EQ(selt_get_selected_ids().size(), 1u);
    EXPECT_EQ(models().dbGetObjectType(selt_get_selected_ids()[0]), DB_JOINT);

    Play({"option main_frame sel_all 1", "option main_frame select_assemblies 1", "view3d 0 0"});
    // The pick at z = 3400 lies just below the axis at 3500, on the left beam. Moved 5000
    // sideways, it leaves its connection behind, and the expect line names the message that this
    // brings.
    Play({"pick \"" + std::string(dau_getactiveworkareaname()) + "\" 3000 0 3400", "action MoveTranslate", "set Move dy 5000",
          "expect \"could not be built\"", "push Move dia_move_apply", "push Move dia_move_ok", "option main_frame select_assemblies 0"});
    // x = 6200 is on the right of the column, where the beam that did not move is connected. A
    // plate dragged along would lie near y = 5000.
    EXPECT_NEAR(PlateAt(6200), 0, 1) << "its beam has stayed";
}

TEST(SnappingToLines, GivesAColumnTheNearEndAndAPlateTheNextEdge) {
    // Three beams form an open frame through 0,0 and 6000,0 and 6000,5000 and 0,5000, seen from
    // above. Snapping to lines is left on and the other kinds named here are off, so what the
    // clicks find comes from lines.
    const std::string lines =
        "action FileNew\npush NewModelDialog NewModelOkButton\naction CreateBeam\nkeyin 0,0\nkeyin 6000,0\nkeyin 6000,0\nkeyin 6000,5000\n"
        "keyin 6000,5000\nkeyin 0,5000\nkey 27\nview3d 0 90\noption main_frame line_tb 1\noption main_frame end_tb 0\n"
        "option main_frame intersection_tb 0\noption main_frame perpendicular_tb 0\n";
    // A drag that ends where it began is a click at that point in the model.
    const auto click = [](const std::string& at) { return "drag \"View_02 window_1\" " + at + ' ' + at + '\n'; };
    HostProgram program;
    // The column is clicked at x = 5000 on the first beam, 1000 from one end and 5000 from the
    // other, so it must stand at 6000,0. The plate's three clicks are on three different beams,
    // and it is enough that a plate comes of them.
    const auto told = program.Run(lines + "action CreateColumn\n" + click("5000 0 0") + "key 27\naction CreateContourPlate\n" +
                                  click("3200 0 0") + click("6000 2800 0") + click("2800 5000 0") + "action FinishPolygonInput\nparts\n");
    EXPECT_TRUE(std::regex_search(told.output, std::regex("COLUMN .* A/2 +6000 +0 +0 "))) << told.output << told.errors;
    EXPECT_NE(told.output.find("PLATE "), std::string::npos) << told.output << told.errors;
}

// After the connections are made, an end plate lies close to the node at 7500,0,3600. The brace's
// second click is on that node, and the parts list must show the brace ending there and not at a
// corner of the plate.
TEST(SnappingToLines, LeadsABraceToTheNodeAndNotToTheEndPlateBesideIt) {
    HostProgram program;
    const auto told = program.Run(
        "action FileNew\npush NewModelDialog NewModelOkButton\naction ColumnProperties\nset column_attrib top 7200\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,0\nkeyin 7500,0\naction CreateBeam\nkeyin 0,0,3600\nkeyin 7500,0,3600\nkeyin 7500,0,3600\n"
        "keyin 7500,5000,3600\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
        "push diaAutoConnection close\naction UnselectAll\nview3d -30 20\naction PartProperties\nset part_attrib name BRACE\n"
        "push part_attrib ok\naction CreateBeam\ndrag \"View_02 window_1\" 0 0 0 0 0 0\n"
        "drag \"View_02 window_1\" 7500 0 3600 7500 0 3600\naction Interrupt\nparts\ndiscard\n");
    EXPECT_TRUE(std::regex_search(told.output, std::regex("BRACE .* 7500 +0 +3600 "))) << told.output << told.errors;
}

// The first run hides a toolbar and leaves by the menu command. The second run is a new process,
// so it can know of this only from what the first one stored.
TEST(Leaving, KeepsTheToolbarsByTheMenuAsByTheCloseBox) {
    HostProgram program;
    program.Run("option main_menu qz_model2_toolbar_concrete 0\naction ExitProgram\n");
    // Asking for a tool's properties on the hidden toolbar must be refused, and that refusal is
    // the sign that the setting was kept. Both outputs are searched, as the message may come on
    // either.
    const auto next = program.Run("toolproperties qz_model2_toolbar_concrete CreateConcreteColumn\n");
    EXPECT_NE((next.output + next.errors).find("Could not be done"), std::string::npos) << next.output << "it is hidden";
}

// A column with a base plate stands on the grid line at 6000. When the spacing is changed to 8000,
// the column goes with its line and the connection must follow.
TEST_F(ViewWindows, TheConeOfABasePlateGoesWithAMagneticGridLine) {
    Play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
          "action CreateColumn", "keyin 6000,0", "action Interrupt", "action \"Detail 1101\"", "pick \"View_01 window_1\" 6000 0 2000",
          "pick \"View_01 window_1\" 6000 0 0", "action Interrupt", "action SelectAll", "answer \"Confirm replacement\" 1",
          "set dia_grid_dialog dia_grid_xcoord \"0 8000 4*6000\"", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    const auto joints = productmodel::Structural().ObjectIds(DB_JOINT);
    ASSERT_EQ(joints.size(), 1u);
    Vector_c place[3];
    // The first of the three points is the origin of the connection's system, which shows where
    // the connection itself has gone.
    ASSERT_TRUE(models().GetCoordinateSystem(joints[0], place));
    EXPECT_NEAR(place[0].x, 8000, 1);
}

// A notch, bolts and parts of several kinds are put on a line at y = 6000, some beyond the grid's
// last lines or levels. Then the line and the level are moved, and everything on them must keep
// its place relative to them.
TEST_F(ViewWindows, WhatLiesOnAMagneticGridLineGoesWithItAsAWhole) {
    // The answer is given before the push, because the question comes up while the push is being
    // carried out.
    const auto moveGrid = [](const std::string& field, const std::string& coordinates) {
        Play({"set dia_grid_dialog " + field + " \"" + coordinates + "\"", "answer \"New coordinates\" 1",
              "push dia_grid_dialog grid_modify"});
    };
    Play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 6000\"",
          "set dia_grid_dialog dia_grid_zcoord 0", "set dia_grid_dialog chkbutMagnetic_1 1"});
    // The coordinates are spacings, so "0 2*6000" gives lines at 0, 6000 and 12000.
    moveGrid("dia_grid_ycoord", "0 2*6000");

    // An answer serves the question that the next command may raise, so expand is repeated before
    // each input that lies outside the grid.
    const std::string onColumn = "pick \"View_01 window_1\" 0 6000 0", expand = "answer \"Objects outside\" 1";
    Play({"action CreateColumn", expand, "keyin 0,6000", "action Interrupt", "action CutWithPolygon", onColumn, "keyin -200,5800",
          "keyin 200,5800", "keyin 200,5900", "keyin -200,5900", "keyin -200,5800", "action Interrupt", "action CreateBolts", onColumn,
          onColumn + " 2", "keyin 0,5900", "keyin 0,6100", "action Interrupt"});
    // Reports a failure and gives 0 if there are none, and reports one too if there are several,
    // so the checks below do not run on a wrong object unnoticed.
    const auto only = [](int type) {
        const auto ids = productmodel::Structural().ObjectIds(type);
        EXPECT_EQ(ids.size(), 1u) << type;
        return ids.empty() ? 0 : ids[0];
    };
    const int notch = only(DB_ANTIMATERIAL), bolts = only(DB_SCREW);
    Play({"action CreateBeam", expand, "keyin 0,6000,3600", "keyin 0,6000,7200",  // above the only level
          expand, "keyin -5000,6000,0", "keyin 11000,6000,0",                     // beyond the last lines
          "keyin 6000,6000,3600", "keyin 6000,0,3600",                            // ends on the line
          "keyin 3000,5900,0", "keyin 3000,5900,3000", "action Interrupt"});

    // The spacings now give lines at 0, 6450 and 12000: the middle line moves by 450 and the last
    // one stays. After it the level goes from 0 to 500.
    moveGrid("dia_grid_ycoord", "0 6450 5550");
    moveGrid("dia_grid_zcoord", "500");
    std::vector<std::vector<Vector_c>> axes;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) axes.push_back(models().GetAxisPoints(id));
    // The list is in the order of creation. An end moves in a direction just when it lies on the
    // line or level that moved: the column goes to y = 6450 and its foot to 500, while its head
    // stays at 3600. The fourth part keeps its end at y = 0. The last one, 100 beside the line,
    // keeps that distance: 5900 + 450 = 6350.
    EXPECT_EQ(axes, (std::vector<std::vector<Vector_c>>{{{0, 6450, 500}, {0, 6450, 3600}},
                                                        {{0, 6450, 3600}, {0, 6450, 7200}},
                                                        {{-5000, 6450, 500}, {11000, 6450, 500}},
                                                        {{6000, 6450, 3600}, {6000, 0, 3600}},
                                                        {{3000, 6350, 500}, {3000, 6350, 3000}}}));
    // The notch and the bolts keep their distance as well: 5800 + 450 = 6250 for the notch's first
    // corner and 5900 + 450 = 6350 for the bolts.
    EXPECT_NEAR(model::store::Db().Get<db_part_s>(notch)->contour[0].p.y, 6250, 0.01);
    Vector_c place[3];
    ASSERT_TRUE(models().GetCoordinateSystem(bolts, place));
    EXPECT_NEAR(place[0].y, 6350, 0.01);
    Play({"push dia_grid_dialog grid_close"});
}

// The double click opens the properties of the beam and the profile is typed without pressing a
// button. Enter must then apply it to that beam.
TEST_F(ViewWindows, EnterChangesThePartWhosePropertiesAreOpen) {
    Play({"action CreateBeam", "keyin 0,0", "keyin 6000,0", "action Interrupt", "plan"});
    const std::string view = dau_getactiveworkareaname();
    Play({"doubleclick \"" + view + "\" 3000 0", "set part_attrib profile IPE300"});
    drive::Key(13, true);
    drive::Key(13, false);
    const int beam = productmodel::Structural().ObjectIds(DB_PART).at(0);
    EXPECT_EQ(model::store::Db().Get<db_part_s>(beam)->profile, "IPE300") << "not the next new one";
}

TEST_F(ViewWindows, EnterChangesTheLoadWhosePropertiesAreOpen) {
    Play({"action CreatePointLoad", "keyin 0,0", "action Interrupt"});
    const int load = model::store::Db().Ids(DB_POINT_LOAD).at(0);
    const auto magnitude = [load] { return model::store::Db().Get<db_load_s>(load)->magnitudes[0].z; };
    // Compared with the value before, and not with 12, so the test does not depend on the unit of
    // the dialog.
    const double before = magnitude();
    Play({"objects " + std::to_string(load), "action acmd_display_selected_object_dialog", "set diaLoadMPointLoad loadm_Pz_input 12"});
    drive::Key(13, true);
    drive::Key(13, false);
    EXPECT_NE(magnitude(), before) << "not the next new one";
}

TEST_F(ViewWindows, BoltsAreShownAsTheViewSaysThatSomebodyChanges) {  // though another one has them otherwise
    Play({"action CreateContourPlate", "keyin 0,0", "keyin 700,0", "keyin 700,400", "keyin 0,400", "keyin 0,0", "action Interrupt"});
    const std::string plate = std::to_string(productmodel::Structural().ObjectIds(DB_PART).front());
    Play({"run acmd_create_bolt \"\" obj#" + plate + " pos#100:200:0;600:200:0", "view3d -10 70"});
    // The 3-D view opened just now is the last in the list. It is then selected, so that the
    // dialog of view properties reads its settings and not those of the plan.
    const int view = applGetOpenViewIds().back();
    selt_unselect_all();
    selt_select_object(SELT_ADD, view, 0, DB_VIEW);
    Play({"action ViewProperties", "push dia_view_dialog v1_get", "action DisplaySettings"});
    // Taken before the first change, as the picture that the others are compared with.
    const ViewPicture fast(view);
    // Exact must change the picture, and Fast must bring back the very same one. In the other
    // order the first step would change nothing and the second would leave the view altered.
    for (const bool isExact : {true, false}) {
        Play({std::string("set \"Modelling view setup\" sd_bolt_display_type ") + (isExact ? "Exact" : "Fast"),
              "push \"Modelling view setup\" sd_modify"});
        EXPECT_EQ(ViewPicture(view).From(fast).pixels > 0, isExact);
    }
}

// Two uses of Enter: in the dialog of an opened connection it changes that connection, but once
// the tool's own part properties have been called up it sets the values for new parts and leaves
// the selected beam alone.
TEST_F(ViewWindows, EnterChangesTheOpenedConnectionAndKeepsWhatAToolIsGivenForNewParts) {
    Play({"action CreateColumn", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000", "action Interrupt",
          "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    const auto press = [] {
        drive::Key(13, true);
        drive::Key(13, false);
    };
    const auto profiles = [] {
        std::set<std::string> all;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) all.insert(model::store::Db().Get<db_part_s>(id)->profile);
        return all;
    };
    const int joint = productmodel::Structural().ObjectIds(DB_JOINT).at(0);
    Play({"objects " + std::to_string(joint), "action acmd_display_selected_object_dialog", "set joint_101 tpl1 25"});
    press();
    // The connection's plate was given the thickness 25, so a profile that begins with PL25 must
    // have appeared.
    EXPECT_TRUE(std::ranges::any_of(profiles(), [](const std::string& profile) { return profile.starts_with("PL25"); }));

    // The column was made first, so the beam is the second part.
    const int beam = productmodel::Structural().ObjectIds(DB_PART).at(1);
    Play({"objects " + std::to_string(beam), "action acmd_display_selected_object_dialog", "action PartProperties",
          "set part_attrib profile IPE330"});
    press();
    EXPECT_FALSE(profiles().contains("IPE330"));
    Play({"action CreateBeam", "keyin 0,3000", "keyin 6000,3000", "action Interrupt"});
    // The value was not lost: the next beam made takes it.
    EXPECT_TRUE(profiles().contains("IPE330"));
}

// Two channels rise side by side, 900 apart, and the tread spans between them halfway up, at x =
// 2500 and z = 1800. No connection is made for it, and the message must say which part that was.
TEST_F(ViewWindows, TreadsThatAreNotConnectedAreNamed) {
    Play({"action PartProperties", "set part_attrib profile UPN200", "push part_attrib ok", "action CreateBeam", "keyin 0,0",
          "keyin 5000,0,3600", "keyin 0,900", "keyin 5000,900,3600", "action PartProperties", "set part_attrib name TREAD",
          "set part_attrib profile PL250*40", "push part_attrib ok", "action CreateBeam", "keyin 2500,0,1800", "keyin 2500,900,1800",
          "action Interrupt", "action SelectAll", "action AutoConnection", "push diaAutoConnection connect"});
    // Read before the dialog is closed, since closing it could bring another text.
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("TREAD"), std::string::npos) << told;
    Play({"push diaAutoConnection close"});
}

// The post ends at z = 980 below a rail with its axis at 1000. A tube of 42.4 around that axis
// reaches down to 978.8, so the two touch, and the post must still be named as not connected.
TEST_F(ViewWindows, FlatPostsOfABalustradeThatAreNotConnectedAreNamed) {
    Play({"action PartProperties", "set part_attrib name RAIL", "set part_attrib profile CHS42.4*3.2", "push part_attrib ok",
          "action CreateBeam", "keyin 0,0,1000", "keyin 3000,0,1000", "action PartProperties", "set part_attrib name POST",
          "set part_attrib profile FL60*12", "push part_attrib ok", "action CreateBeam", "keyin 1500,0,0", "keyin 1500,0,980",
          "action Interrupt", "action SelectAll", "action AutoConnection", "push diaAutoConnection connect"});
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("POST"), std::string::npos) << told;
    Play({"push diaAutoConnection close"});
}
