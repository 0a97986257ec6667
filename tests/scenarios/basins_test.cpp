// Concrete of a sewage works: round walls and floors, closed rings of walls, joints, and what a change of the grid does to them.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/hull.h"
#include "corpa/records/crud.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "scenarios/pours.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/list_text.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace {

using Lines_t = std::vector<std::string>;

// Fixture of the tests here: a fresh model for each test, and helpers that work the program
// through script lines as a user would, then read the result back from the model, a report or a
// drawing. Lengths are in millimetres and volumes are compared in whole litres.
class Basins : public testing::Test {
protected:
    Basins() { system.NewModel("basin", false); }

    // A line that fails is reported with its own text and the rest are still played, so the first
    // failure in the output is the one to look at; later ones may just follow from it.
    static void Play(const Lines_t& lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    // Takes the end of the list of ids as the object made last, so call it straight after the
    // command that creates one. The list must not be empty, since back() has no answer then.
    static int Last(int type) { return productmodel::Structural().ObjectIds(type).back(); }
    // Sets just the fields named in values and leaves the others as the dialog has them. Callers
    // lean on this: a second wall that names its cast unit type alone goes on with the profile of
    // the first. The points are x,y,z, and the id of the new wall comes back.
    static int Wall(const Lines_t& values, const Lines_t& points) {
        Play({"action ConcretePanelProperties"});
        for (const std::string& value : values) Play({"set diaConcretePanel " + value});
        Play({"push diaConcretePanel ok", "action CreateConcretePanel"});
        for (const std::string& point : points) Play({"keyin !" + point});
        Play({"pick \"View_01 window_1\" 0 0 0 2", "action Interrupt"});
        return Last(DB_PART);
    }
    // The radius is that of the centre line, so with a thickness of 300 the faces lie at 4650 -
    // 150 = 4500 and 4650 + 150 = 4800. The points must lie 4650 from the centre for the ring to
    // be round it.
    static int Quarter(const Lines_t& points) {  // of a ring with its centre at 10000,10000
        return Wall({"profile 3000*300", "beam_curve \"Plane XZ\"", "radius 4650"}, points);
    }
    // Lays curved bars with a cover of 40 into the wall that is hit at 13288,13288, which is on
    // the centre line at 45 degrees (3288 * 1.4142 = 4650) and at its top. arc holds three points
    // in plan: start, a point between, and end. The last two points, at the foot and at 3000, give
    // the height over which the bars are spread.
    static int Rings(const Lines_t& arc) {
        Play({"action CurvedRebarProperties", "set rebar_curve txtFldOffsetXY 40", "push rebar_curve ok", "action CreateCurvedRebar",
              "pick \"View_01 window_1\" 13288 13288 3000"});
        for (const std::string& at : arc) Play({"keyin !" + at + ",0"});
        Play({"keyin !" + arc[0] + ",0", "keyin !" + arc[0] + ",3000", "action Interrupt"});
        return Last(DB_REBAR);
    }
    // Returns the least and the greatest distance, rounded to the millimetre. Two equal figures
    // mean that the ends of all bars lie on one circle; a group without bars would give the two
    // starting values instead.
    static std::pair<long, long> Radii(int bars) {  // from the centre to the ends of the bars, and to where they bend
        double least = 1e9, most = 0;
        for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines())
            for (const Vector_c& p : {bar.points.front(), bar.points.back()}) {
                least = std::min(least, std::hypot(p.x - 10000, p.y - 10000));
                most = std::max(most, std::hypot(p.x - 10000, p.y - 10000));
            }
        return {std::lround(least), std::lround(most)};
    }
    // Gives one axis of the grid new spacings, such as "0 7000 4*6000" for a first bay of 7000 and
    // four of 6000. The first push of modify comes while the coordinates are still the old ones,
    // so that the magnetic setting is in force before the lines move and the objects on them go
    // along. The answer is given ahead of the push that it is meant for. One Undo afterwards takes
    // back the new coordinates.
    static void SetGrid(const std::string& field, const std::string& coordinates) {
        Play({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get", "set dia_grid_dialog chkbutMagnetic_1 1",
              "push dia_grid_dialog grid_modify", "set dia_grid_dialog " + field + " \"" + coordinates + '"',
              "answer \"Confirm replacement\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
        fenestra::drive::UnusedAnswers();
    }
    // Pours are brought up to date first, as the volumes are read from the pour objects. A
    // multiset makes the order of ids irrelevant and still counts two pours of equal size as two.
    static std::multiset<long> LitresOfPours() {
        models().UpdatePours(0);
        std::multiset<long> litres;
        for (const int id : productmodel::Structural().ObjectIds(DB_POUR_OBJECT))
            litres.insert(std::lround(std::get<double>(*model::GetContentValue("POUR_OBJECT", id, "VOLUME")) / 1e6));
        return litres;
    }
    // Numbers the model before it makes the drawings, opens the first one in the list and reads
    // its objects while it is open. The drawing is closed again, so that the next script lines
    // work in the model.
    static std::string Drawn() {  // on the cast unit drawing of all
        Play({"action SelectAll", "action NumberModified", "action CreateCastUnitDrawings", "action DrawingList",
              "activate Drawing_selection dia_draw_select_list 1", "close Drawing_selection"});
        std::string all = applGetDrawingObjects();
        Play({"action CloseDrawing"});
        return all;
    }

    // Built before the body of the constructor runs, which already needs it for the new model, and
    // destroyed after the members of a derived fixture.
    System system;
};

// Adds what the tests about pours and pour breaks need on top of the model.
class PouredBasins : public Basins {
protected:
    // pick is the x, y and z at which the object to be parted is hit; from and to are the two
    // points of the joint. A joint may be given shorter than the concrete that it parts.
    static void Joint(const std::string& pick, const std::string& from, const std::string& to) {
        Play({"action CreatePourBreak", "pick \"View_01 window_1\" " + pick, "keyin !" + from, "keyin !" + to, "action Interrupt"});
    }
    // Constructed after the base class, so the new model is there already, and destroyed before
    // the system goes.
    const Pours pours;
};

// The unsqueezed text of the last report that listed() made. It is kept here so that a failing
// check can print it after listed() has returned its own copy.
std::string printed;

// Numbers the model, creates the named report and returns its text squeezed, so that expected rows
// need not copy the column widths. The counter runs on through all tests of the process and gives
// each report a file name of its own. The text may arrive in several pieces, hence the appending.
std::string listed(const std::string& report) {
    static int count = 0;
    for (const std::string& line :
         {std::string("action NumberModified"), std::string("action CreateReport"), std::string("set qz_report_dialog show_report 1"),
          "select qz_report_dialog qz_report_list " + report, "set qz_report_dialog qz_report_file " + std::to_string(++count),
          std::string("push qz_report_dialog create_all")})
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    printed.clear();
    EXPECT_TRUE(vgRunScriptLine("show qz_report", [](const char* text) { printed += text; }));
    return squeezed(printed);
}

// Wants two blanks before the value and a line end right after it, so "40" is not found in a line
// that ends in 240, nor in one with 4000.8.
bool tells(const std::string& drawing, const std::string& dimension) { return drawing.find("  " + dimension + '\n') != std::string::npos; }

}  // namespace

TEST_F(Basins, AWallWithARadiusCurvesInPlan) {
    const int wall = Wall({"profile 3000*300", "radius 4650"}, {"14650,10000,0", "10000,14650,0"});
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(wall, 0, box));
    EXPECT_NEAR(box.max.z, 3000, 0.1);
    // The outer face at 4650 + 150 = 4800 from the centre reaches x = 14800. A straight wall
    // between the same points would stop near 14650 + 150 * 0.7071 = 14756, so this figure shows
    // the curve.
    EXPECT_NEAR(box.max.x, 14800, 0.1);
}

// The outer bars are expected at 4800 - 40 - 6 = 4754 and the inner ones at 4500 + 40 + 6 = 4546,
// the 6 being half a bar of 12. The inner arc is entered the other way round, so the cover has to
// go into the concrete whichever way the points run.
TEST_F(Basins, RingBarsHaveTheirCoverOnBothFacesOfARoundWall) {
    const int wall = Quarter({"14650,10000,0", "10000,14650,0"});
    const int outer = Rings({"14800,10000", "13394.11,13394.11", "10000,14800"});
    const int inner = Rings({"10000,14500", "13181.98,13181.98", "14500,10000"});
    EXPECT_EQ(Radii(outer), std::pair(4754L, 4754L));
    EXPECT_EQ(Radii(inner), std::pair(4546L, 4546L));
    Play({"objects " + std::to_string(wall), "action MoveRotate", "set Move/rotate x0 10000", "set Move/rotate y0 10000",
          "set Move/rotate rot_angle 90", "push Move/rotate dia_move_rotate_apply", "push Move/rotate dia_move_rotate_ok"});
    // The turn is about the centre of the ring and so changes no radius; a cover taken to the
    // wrong side after the turn would show as another figure.
    EXPECT_EQ(Radii(inner), std::pair(4546L, 4546L)) << "also when the wall is turned";
}

// From 300 to 500 thick about the same centre line, the outer face goes from 4800 to 4650 + 250 =
// 4900, and the arc of the bars has to follow it there without leaving the ends of the wall.
TEST_F(Basins, RingBarsReachToTheEndsOfARoundWallThatGetsThicker) {
    const int wall = Quarter({"14650,10000,0", "10000,14650,0"});
    const int outer = Rings({"14800,10000", "13394.11,13394.11", "10000,14800"});
    Play({"objects " + std::to_string(wall), "action ConcretePanelProperties", "push diaConcretePanel get",
          "set diaConcretePanel profile 3000*500", "push diaConcretePanel modify"});
    // Reads the stored input polygon and not the bars made from it, so the expected 14900 is the
    // face itself, without cover or half a bar.
    db_rebar_s bars;
    ASSERT_TRUE(models().ReadObjectRecord(outer, DB_REBAR, bars));
    const std::vector<Vector_c>& arc = bars.polygons.at(0).points;
    EXPECT_NEAR(arc.front().x, 14900, 0.5);
    EXPECT_NEAR(arc.front().y, 10000, 0.1) << "on the end of the wall";
    EXPECT_NEAR(arc.back().x, 10000, 0.1);
}

// The two quarters share the end at 10000,14650 and make a half ring of 180 degrees. The bar and
// its 47 copies are 48 bars at 3.75 degrees, which fill it exactly.
TEST_F(Basins, BarsCopiedAllRoundBelongToTheQuarterInWhichTheyStand) {
    const int first = Quarter({"14650,10000,0", "10000,14650,0"}), second = Quarter({"10000,14650,0", "5350,10000,0"});
    Play({"action CreateSingleRebar", "pick \"View_01 window_1\" 13288 13288 2500", "keyin !14645.6,10201.5,40",
          "keyin !14645.6,10201.5,2460", "keyin !14645.6,10201.5,2460", "action Interrupt"});
    Play({"objects " + std::to_string(Last(DB_REBAR)), "action CopyRotate", "set Copy/rotate x0 10000", "set Copy/rotate y0 10000",
          "set Copy/rotate rot_angle 3.75", "set Copy/rotate no_of_copies 47", "push Copy/rotate dia_copy_rotate_apply",
          "push Copy/rotate dia_copy_rotate_ok"});
    // The first bar stands at about 2.5 degrees (201.5 across, 4645.6 along), so bar 24 is at 2.5
    // + 23 * 3.75 = 88.7 degrees, still in the first wall, and bar 25 at 92.5 is in the second.
    // Copies that stayed with the wall of the original would give 48 and 0.
    EXPECT_EQ(models().GetRebars(first).size(), 24u);
    EXPECT_EQ(models().GetRebars(second).size(), 24u);
}

// The tank has an outer radius of 6300, and the ring bars are laid along that face over the
// quarter from 0,-6300 to 6300,0, which is where the clicks fall.
TEST_F(Basins, AClickOnARoundWallTakesThatAndNotARingBarInIt) {
    Play({"action ConcreteColumnProperties", "set diaConcreteColumn profile PD12600*300", "set diaConcreteColumn top 5000",
          "push diaConcreteColumn ok", "action CreateConcreteColumn", "answer \"Objects outside\" 1", "keyin 0,0", "action Interrupt"});
    const int tank = Last(DB_PART);
    Play({"action CurvedRebarProperties", "set rebar_curve txtFldOffsetXY 50", "set rebar_curve txtFldStartOffset -500",
          "set rebar_curve txtFldEndOffset -500", "push rebar_curve ok", "action CreateCurvedRebar",
          "pick \"View_01 window_1\" 0 -6300 3000", "keyin !6300,0,0", "keyin !4454.773,-4454.773,0", "keyin !0,-6300,0", "keyin !6300,0,0",
          "keyin !6300,0,5000", "action Interrupt", "view3d -60 30"});
    // Goes round that quarter from -88 to -2 degrees, 44 clicks at half the height. The ends at
    // -90 and 0 are left out. Selection is emptied before each click, so an id found afterwards
    // comes from that click.
    for (double degrees = -88; degrees < 0; degrees += 2) {
        const double angle = degrees / 180 * std::numbers::pi;
        Play({"action UnselectAll", "pick \"View_02 window_1\" " + std::to_string(6300 * std::cos(angle)) + ' ' +
                                        std::to_string(6300 * std::sin(angle)) + " 2500"});
        EXPECT_EQ(selt_get_selected_ids(), std::vector{tank}) << degrees;
    }
}

// The top of the wall at 3600 goes with its level to 4600, which makes the profile 4600*200. The
// parapet ends at 1000, between the levels, and has to keep its height. One Undo must give the
// wall its old profile back.
TEST_F(Basins, WallsGetAsHighAsTheirStorey) {
    const int wall = Wall({"profile 3600*200"}, {"0,0,0", "6000,0,0"}), parapet = Wall({"profile 1000*200"}, {"0,5000,0", "6000,5000,0"});
    SetGrid("dia_grid_zcoord", "0 4600 3600");
    const auto profileOf = [](int id) { return std::get<std::string>(*model::GetContentValue("PART", id, "PROFILE")); };
    EXPECT_EQ(profileOf(wall), "4600*200");
    EXPECT_EQ(profileOf(parapet), "1000*200");
    Play({"action Undo"});
    EXPECT_EQ(profileOf(wall), "3600*200");
}

// The top of the floor falls from 380 to 0 along x, and the walls start at 0, so the cut takes
// away a wedge. When the grid makes the bay longer, floor, wall and cut must change together.
TEST_F(Basins, AWallThatASlopingFloorCutsOffGoesOnEndingOnIt) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 400", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,-1000,380", "keyin !6000,-1000,0", "keyin !6000,5000,0",
          "keyin !0,5000,380", "keyin !0,-1000,380", "action Interrupt"});
    // The floor stretches to 7000 and the wedge is 190 high on average, which leaves 3500 - 190 =
    // 3310. The first wall is then 7000 long: 7000 * 3310 * 300 is 6951 litres. The second stands
    // 150 clear of both lines, keeps that distance and becomes 6700 long: 6653 litres.
    for (const auto& [from, to, litres] : {std::tuple("0", "6000", 6951), {"150", "5850", 6653}}) {
        const int wall = Wall({"profile 3500*300", "position_depth Front"}, {std::string(from) + ",0,0", std::string(to) + ",0,0"});
        Play({"action CutWithPart", "pick \"View_01 window_1\" 3000 -150 3000", "pick \"View_01 window_1\" 3000 -1000 100",
              "action Interrupt"});
        SetGrid("dia_grid_xcoord", "0 7000 4*6000");
        EXPECT_EQ(std::lround(std::get<double>(*model::GetContentValue("PART", wall, "VOLUME")) / 1e6), litres);
        // Undo takes the grid back, and with it the floor, before the wall is deleted; the second
        // wall thus starts from the same floor of 6000 as the first.
        Play({"action Undo", "objects " + std::to_string(wall), "action DeleteSelected"});
    }
}

// The fall is 180 on 9000, and the arc tangent of 0.02 is 1.15 degrees. The two sumps are cut
// upright through the sloping floor, and their edges must not make the drawing repeat the angle.
TEST_F(Basins, AFloorTellsItsFallOnceBesideItsUprightSumps) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 400", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,0,180", "keyin !9000,0,0", "keyin !9000,9000,0",
          "keyin !0,9000,180", "keyin !0,0,180", "action Interrupt"});
    // Each sump is a square of 1000, from 7600 to 8600 in x, near the low end of the floor; in y
    // they reach from 1500 to 2500 and from 5500 to 6500.
    for (const std::string low : {"1500", "5500"}) {
        const std::string high = std::to_string(std::stoi(low) + 1000);
        Play({"action CutWithPolygon", "pick \"View_01 window_1\" 4000 0 0", "keyin !7600," + low + ",100", "keyin !8600," + low + ",100",
              "keyin !8600," + high + ",100", "keyin !7600," + high + ",100", "keyin !7600," + low + ",100", "action Interrupt"});
    }
    Play({"action CreateRebarGroup", "pick \"View_01 window_1\" 4000 0 0"});  // a view of its own shows the starters
    for (const char* point : {"0,4700,-220", "0,4000,-220", "0,4000,1000", "0,4000,1000", "0,4000,-220", "9000,4000,-400"})
        Play({std::string("keyin !") + point});
    Play({"action Interrupt"});
    const std::string all = Drawn();
    EXPECT_TRUE(tells(all, "1.15°")) << all;
    // The first and the last place being the same means that it is written once. If it were
    // missing, both searches would give npos and be equal too, which is why the line before asks
    // for it first.
    EXPECT_EQ(all.find("1.15°"), all.rfind("1.15°")) << all;
}

// The floor is 800 thick so that it still reaches below the foot of the wall after it has been
// raised; otherwise a strip of wall would be left under it and the volumes would not come out.
TEST_F(Basins, AWallGoesOnEndingOnASlopingFloorThatIsChangedByHand) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 800", "set diaConcreteSlab position_depth Behind",
          "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,-1000,380", "keyin !6000,-1000,0", "keyin !6000,5000,0",
          "keyin !0,5000,380", "keyin !0,-1000,380", "action Interrupt"});
    const std::string floor = "objects " + std::to_string(Last(DB_PART));
    const int wall = Wall({"profile 3500*300", "position_depth Front"}, {"0,0,0", "6000,0,0"});
    Play(
        {"action CutWithPart", "pick \"View_01 window_1\" 3000 -150 3000", "pick \"View_01 window_1\" 3000 -1000 100", "action Interrupt"});
    const auto litres = [wall] { return std::lround(std::get<double>(*model::GetContentValue("PART", wall, "VOLUME")) / 1e6); };
    // The wedge is 190 high on average: 6000 * (3500 - 190) * 300 is 5958 litres.
    EXPECT_EQ(litres(), 5958);
    // Moves by 100 upwards whatever is selected once the given line has been played, be it whole
    // objects or corners. The fields are cleared first so that no x or y from an earlier move is
    // added.
    const auto move = [](const std::string& what) {
        Play({what, "action MoveTranslate", "push Move dia_move_clear", "set Move dz 100", "push Move dia_move_apply",
              "push Move dia_move_ok"});
    };
    // Selects the floor, then its two corners at x = 6000, one here and one in the call of move.
    // Both must go up together or the floor would twist.
    Play({floor, "pick \"View_01 window_1\" 6000 -1000 0"});
    move("pick \"View_01 window_1\" 6000 5000 0 1 4");
    // With one edge 100 higher and the other unmoved, the floor rises by 50 on average: 6000 * 50
    // * 300 is 90 litres less, 5958 - 90 = 5868.
    EXPECT_EQ(litres(), 5868) << "its lower edge";
    Play({"action Undo"});
    EXPECT_EQ(litres(), 5958);
    Play({floor, "action ConcreteSlabProperties", "push diaConcreteSlab get", "set diaConcreteSlab position_depth Middle",
          "push diaConcreteSlab modify", "push diaConcreteSlab cancel"});
    // Half of the 800 now lies above the line. 6000 * 400 * 300 is 720 litres, and 5958 - 720 =
    // 5238.
    EXPECT_EQ(litres(), 5238) << "400 higher";
}

// The counterforts stand at 1500, 3000 and 4500, the quarter points of a wall of 6000, and on none
// of its ends. Once the wall is 6800 long the quarter points are 1700, 3400 and 5100; a plain
// shift or standing still would miss them.
TEST_F(Basins, CounterfortsGoOnDividingALongerTankEvenly) {
    Wall({"profile 3500*300", "position_depth Front"}, {"0,0,0", "6000,0,0"});
    Ids_t counterforts;
    // Each one is a slab drawn upright in a work plane across the wall at its own x. The feet rise
    // by 45 from one to the next, so the three differ in shape and cannot be told to belong
    // together by being alike.
    for (const auto& [x, foot] : {std::pair("1500", "-200"), {"3000", "-155"}, {"4500", "-110"}}) {  // on a floor that falls
        const std::string at = "keyin !" + std::string(x) + ',';
        Play({"action WorkPlaneByThreePoints", at + "0,0", at + "1000,0", at + "0,1000", "action ConcreteSlabProperties",
              "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Middle", "push diaConcreteSlab ok",
              "action CreateConcreteSlab", at + "-150," + foot, at + "-1350," + foot, at + "-1350,200", at + "-150,3000",
              at + "-150," + foot, "action Interrupt"});
        counterforts.push_back(Last(DB_PART));
    }
    // The work plane is still that of the last counterfort; it goes back to the ground plan before
    // the grid is changed.
    Play({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    SetGrid("dia_grid_xcoord", "0 6800 4*6000");
    std::vector<long> middles;
    for (const int id : counterforts) {
        const geometry::Extrema_c box = model::objects::BoxOf(id);
        // The slabs lie with their middle on the plane in which they were drawn, so the middle of
        // the box in x is the place of the counterfort.
        middles.push_back(std::lround((box.min.x + box.max.x) / 2));
    }
    EXPECT_EQ(middles, (std::vector<long>{1700, 3400, 5100}));
}

// At 3000 * 300 a metre of wall is 900 litres. The joint at 6000 parts 18 metres into 5400 and
// 10800. With the first bay at 7000 the joint goes along: 7 metres make 6300, and the 12 beyond it
// stay 10800.
TEST_F(PouredBasins, AJointOnAGridLineStaysThere) {
    Wall({"profile 3000*300", "optionmenu_cast_unit_type \"Cast in place\""}, {"0,5000,0", "18000,5000,0"});
    Joint("9000 5000 3000", "6000,4000,0", "6000,6000,0");
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{5400, 10800}));
    SetGrid("dia_grid_xcoord", "0 7000 4*6000");
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{6300, 10800}));
}

// Three sides and a fourth wall make a closed ring. One joint merely opens a ring and leaves one
// pour, yet it has to be kept, because the second joint across the other long side parts the basin
// only together with it.
TEST_F(PouredBasins, AClosedBasinGetsItsFirstJointAndTheSecondDividesIt) {
    const std::string inPlace = "optionmenu_cast_unit_type \"Cast in place\"";
    Wall({"profile 3000*300", inPlace}, {"1000,8000,0", "1000,1000,0", "19000,1000,0", "19000,8000,0"});
    Wall({inPlace}, {"1000,8000,0", "19000,8000,0"});
    Joint("9000 8000 2500", "9000,7000,0", "9000,9000,0");
    EXPECT_EQ(LitresOfPours().size(), 1u);
    Joint("9000 1000 2500", "9000,0,0", "9000,2000,0");
    EXPECT_EQ(LitresOfPours().size(), 2u);
}

// The same ring as above: the first joint alone divides nothing, and the list has to say so with a
// count. After the second joint both do their work and the remark must be gone.
TEST_F(PouredBasins, TheListTellsOfAJointThatPartsNothing) {
    const std::string inPlace = "optionmenu_cast_unit_type \"Cast in place\"";
    Wall({"profile 3000*300", inPlace}, {"1000,8000,0", "1000,1000,0", "19000,1000,0", "19000,8000,0"});
    Wall({inPlace}, {"1000,8000,0", "19000,8000,0"});
    Joint("9000 8000 2500", "9000,7000,0", "9000,9000,0");
    EXPECT_NE(listed("pour_list").find("part no pours: 1."), printed.npos) << printed;
    Joint("9000 1000 2500", "9000,0,0", "9000,2000,0");
    EXPECT_EQ(listed("pour_list").find("part no pours"), printed.npos) << printed;
}

// At first floor and wall belong to the same pour phase, so a joint given on the wall goes through
// both and leaves two pours. Once the wall has phase 1 it is cast by itself: its two halves and an
// undivided floor make three.
TEST_F(PouredBasins, AJointOfAWallPartsTheFloorThatIsCastWithItAndNoOther) {
    const std::string inPlace = "optionmenu_cast_unit_type \"Cast in place\"";
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "set diaConcreteSlab " + inPlace, "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,-1000,180",
          "keyin !9000,-1000,0", "keyin !9000,1000,0", "keyin !0,1000,180", "keyin !0,-1000,180", "action Interrupt"});
    const int floor = Last(DB_PART);
    const int wall = Wall({"profile 3000*300", "position_depth Front", inPlace}, {"0,0,-100", "9000,0,-100"});
    Play({"action CutWithPart", "pick \"View_01 window_1\" 3000 -150 1500", "pick \"View_01 window_1\" 3000 -1000 0", "action Interrupt"});
    Joint("3000 -150 2000", "4000,-150,2900", "4000,150,2900");
    const std::multiset<long> together = LitresOfPours();
    EXPECT_EQ(together.size(), 2u);
    Play({"action NumberModified", "objects " + std::to_string(floor), "action CreateCastUnitDrawings", "action DrawingList",
          "activate Drawing_selection dia_draw_select_list 1", "close Drawing_selection"});
    const std::string drawn = applGetDrawingObjects();
    // Measured along the slope, lengths grow by the factor 9001.8 / 9000, so the joint at 4000 is
    // at 4000.8 and the remaining 5000 read 5001.
    for (const char* told : {"4000.8", "5001"}) EXPECT_TRUE(tells(drawn, told)) << told << " along the fall\n" << drawn;
    Play({"action CloseDrawing", "objects " + std::to_string(wall), "action ConcretePanelProperties", "push diaConcretePanel get",
          "set diaConcretePanel pour_phase 1", "push diaConcretePanel modify", "push diaConcretePanel cancel"});
    const std::multiset<long> apart = LitresOfPours();
    EXPECT_EQ(apart.size(), 3u) << testing::PrintToString(apart);
    // The floor is 9001.8 long on the slope: times 2000 * 300 that is 5401 litres, in one piece.
    EXPECT_EQ(apart.count(5401), 1u) << "the floor is whole: " << testing::PrintToString(apart);
}

// The other way round: the joint at 4000 is given on the floor and parts it into 4000 and 5000 of
// length, 2400 and 3000 litres. The wall has a later phase and stays whole; it reaches from the
// floor at 0 to 2900, and 9000 * 2900 * 300 is 7830 litres.
TEST_F(PouredBasins, AJointOfTheFloorLeavesTheWallOnItWholeThatIsCastLater) {
    const std::string inPlace = "optionmenu_cast_unit_type \"Cast in place\"";
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "set diaConcreteSlab " + inPlace, "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,-1000,0",
          "keyin !9000,-1000,0", "keyin !9000,1000,0", "keyin !0,1000,0", "keyin !0,-1000,0", "action Interrupt"});
    Wall({"profile 3000*300", "position_depth Front", inPlace, "pour_phase 1"}, {"0,0,-100", "9000,0,-100"});
    Play({"action CutWithPart", "pick \"View_01 window_1\" 3000 -150 1500", "pick \"View_01 window_1\" 3000 -1000 -150",
          "action Interrupt"});
    Joint("1000 -1000 -150", "4000,-1000,0", "4000,1000,0");
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{2400, 3000, 7830}));
}

// The floor is a comb: a strip of 15000 by 2000 with three legs, each 3000 wide and 4000 long, in
// all 19800 litres. A joint must run on to the edges of a leg that it touches and must not jump
// over the gap into the next one.
TEST_F(PouredBasins, AJointPartsTheLegOfAFloorThatItCrossesAndNoOther) {
    Play({"action ConcreteSlabProperties",
          "set diaConcreteSlab profile 300",
          "set diaConcreteSlab position_depth Behind",
          "set diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"",
          "push diaConcreteSlab ok",
          "action CreateConcreteSlab",
          "keyin !0,0,0",
          "keyin !15000,0,0",
          "keyin !15000,6000,0",
          "keyin !12000,6000,0",
          "keyin !12000,2000,0",
          "keyin !9000,2000,0",
          "keyin !9000,6000,0",
          "keyin !6000,6000,0",
          "keyin !6000,2000,0",
          "keyin !3000,2000,0",
          "keyin !3000,6000,0",
          "keyin !0,6000,0",
          "keyin !0,0,0",
          "action Interrupt"});
    // For each joint, its two points and the pours expected. Half a leg is 3000 * 2000 * 300 =
    // 1800 litres and a whole one 3600. The joint at x = 7500 is drawn over 1000 only but goes on
    // through strip and middle leg, which halves the floor: 9900 each.
    const struct {
        const char *from, *to;
        std::multiset<long> litres;
    } joints[] = {
        {"6000,4000,0", "9000,4000,0", {1800, 18000}},
        {"7000,4000,0", "8000,4000,0", {1800, 18000}},         // it only shows the way
        {"6000,2000,0", "9000,2000,0", {3600, 16200}},         // at the root
        {"6000,4000,0", "15000,4000,0", {1800, 1800, 16200}},  // two of them
        {"7500,0,0", "7500,1000,0", {9900, 9900}},
        {"2200,4000,0", "9000,4000,0", {1800, 1800, 16200}},  // from within the first one
    };
    for (const auto& [from, to, litres] : joints) {
        Joint("300 0 -150", from, to);
        EXPECT_EQ(LitresOfPours(), litres) << from << " to " << to;
        // Takes the joint away again, so that the next one meets the undivided floor.
        Play({"action Undo"});
    }
}

// The second joint ends at the first. When that one goes from 6000 to 7500, the left side becomes
// 7500 * 6000 * 300 = 13500 litres, and the second has to begin at 7500 to leave two of 4500 *
// 3000 * 300 = 4050.
TEST_F(PouredBasins, JointsAreMovedWholeAndCopiedWithTheirFloorAndThoseThatEndAtThemGoAlong) {
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "set diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"", "push diaConcreteSlab ok", "action CreateConcreteSlab",
          "keyin !0,0,0", "keyin !12000,0,0", "keyin !12000,6000,0", "keyin !0,6000,0", "keyin !0,0,0", "action Interrupt"});
    const std::string floor = "objects " + std::to_string(Last(DB_PART));
    Joint("300 0 -150", "6000,0,0", "6000,6000,0");
    Joint("300 0 -150", "6000,3000,0", "12000,3000,0");
    // The pick is at one end of the joint, yet the whole of it has to move; a joint that was only
    // swung about its other end would give other volumes.
    Play({"action UnselectAll", "pick \"View_01 window_1\" 6000 0 0", "action Move", "keyin 0,0,0", "keyin 1500,0,0", "action Interrupt"});
    const std::multiset<long> three{4050, 4050, 13500};
    EXPECT_EQ(LitresOfPours(), three);
    Play({floor, "action ConcreteSlabProperties", "push diaConcreteSlab get", "set diaConcreteSlab position_depth Front",
          "push diaConcreteSlab modify", "push diaConcreteSlab cancel"});
    EXPECT_EQ(LitresOfPours(), three) << "on the other side of its line";
    Play({floor, "action Copy", "keyin 0,0,0", "keyin 0,8000,0", "action Interrupt"});
    // The copy lies 8000 further on, clear of the floor of 6000, and must bring both joints with
    // it: the same three volumes twice.
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{4050, 4050, 4050, 4050, 13500, 13500}));
}

// Two walls stand on a square floor and are cast with it. The joint in the first wall crosses the
// floor at y = 5000 from edge to edge; the one in the second, at x = 7000, runs from the far edge
// and ends at the first. The drawing has to show the same three pours as the list.
TEST_F(PouredBasins, TheSheetOfAFloorEndsAJointWhereTheListDoes) {
    const std::string inPlace = "optionmenu_cast_unit_type \"Cast in place\"";
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 300", "set diaConcreteSlab position_depth Behind",
          "set diaConcreteSlab " + inPlace, "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,0,0", "keyin !9000,0,0",
          "keyin !9000,9000,0", "keyin !0,9000,0", "keyin !0,0,0", "action Interrupt"});
    const int floor = Last(DB_PART);
    Wall({"profile 3000*300", "position_depth Front", inPlace}, {"150,0,0", "150,9000,0"});
    Wall({inPlace}, {"300,8850,0", "9000,8850,0"});
    Joint("0 1000 2000", "0,5000,3000", "300,5000,3000");
    Joint("5000 8700 2000", "7000,8700,3000", "7000,9000,3000");
    EXPECT_EQ(LitresOfPours().size(), 3u);
    Play({"action NumberModified", "objects " + std::to_string(floor), "action CreateCastUnitDrawings", "action DrawingList",
          "activate Drawing_selection dia_draw_select_list 1", "close Drawing_selection"});
    std::istringstream drawn(applGetDrawingObjects());
    std::vector<std::pair<double, double>> middles;  // of the longest line of the floor, then of each joint
    std::string kind;
    for (std::string line; std::getline(drawn, line);) {
        std::istringstream row(line);
        int id = 0;
        std::pair<double, double> at;
        // Rows of another kind, or without an id and two numbers, are skipped. The order of the
        // rows is kept, as the checks below go by position.
        if (row >> kind >> id >> at.first >> at.second && kind == "DRAWING_PART") middles.push_back(at);
    }
    ASSERT_GE(middles.size(), 3u);
    // A joint from edge to edge has its middle at x = 4500, the same as the floor.
    EXPECT_NEAR(middles[1].first, middles[0].first, 0.2) << "from edge to edge";
    // The second joint reaches from 5000 to 9000, with its middle at 7000. Drawn over the whole
    // floor it would have its middle at 4500, short of the first one.
    EXPECT_GT(middles[2].second, middles[1].second + 10) << "beyond the first one alone";
    Play({"action CloseDrawing"});
}

// Two groups of 20 bars, one on either face, must share one mark and one row of 40. With 50 off at
// top and bottom the bars are 3000 - 100 = 2900 long.
TEST_F(PouredBasins, BarsOfOneMarkAreOneRowAndAllOfThemAreWeighed) {
    Wall({"profile 3000*300", "position_depth Front", "optionmenu_cast_unit_type \"Cast in place\""}, {"0,0,0", "5000,0,0"});
    Play({"action RebarGroupProperties"});
    for (const char* value : {"txtFldSize 14", "txtFldGrade B500B", "txtFldOffsetXY 50", "txtFldOffsetZ 50", "txtFldStartOffset 50",
                              "txtFldEndOffset 50", "optMnuRebarMethod \"Equal spacing, by number of bars\"", "txtFldNumberOfBars 20"})
        Play({std::string("set rebar_group ") + value});
    Play({"push rebar_group ok"});
    for (const auto& [y, foot] : {std::pair("-150", "0"), std::pair("150", "0.6")}) {  // less than the tolerance of the numbering
        const std::string low = std::string(y) + ',' + foot, high = std::string(y) + ",3000";
        Play({"action CreateRebarGroup", "pick \"View_01 window_1\" 3000 -150 2000", "keyin !0," + low, "keyin !0," + high,
              "keyin !0," + high, "keyin !0," + low, "keyin !5000," + low, "action Interrupt"});
    }
    // The length of a bar in metres times its weight per metre, about 3.51.
    const double each = 2.9 * 1.21;
    EXPECT_NE(listed("rebar_list").find("R\\1 1 40 14 B500B 00 2900 2900"), printed.npos) << printed;
    const std::string row = "1 Bars: 40 14 B500B ", pours = listed("pour_list");
    // Must stop the test when the row is missing, since the next line reads the number that stands
    // right behind it.
    ASSERT_NE(pours.find(row), pours.npos) << pours;
    EXPECT_NEAR(std::stod(pours.substr(pours.find(row) + row.size())), 40 * each, 0.5);
}

// The same two points at a height of 2000 mean different joints, depending on the view in which
// the tank is picked. Seen from above they part it upright into equal halves, ratio 1; from the
// side or aslant they part it level into 2000 and 4000 of height, ratio 2.
TEST_F(PouredBasins, ALevelJointOnTheSideOfARoundTankPartsItsLiftsAndOneInThePlanItsHalves) {
    Play({"action ConcreteColumnProperties", "set diaConcreteColumn profile PD12600*300", "set diaConcreteColumn bottom 0",
          "set diaConcreteColumn top 6000", "set diaConcreteColumn optionmenu_cast_unit_type \"Cast in place\"",
          "push diaConcreteColumn ok", "action CreateConcreteColumn", "answer \"Objects outside\" 1", "keyin 0,0", "action Interrupt",
          "view3d 0 90", "view3d 0 0", "view3d -30 30"});
    // The new views are numbered in the order of the three view3d lines, after View_01.
    for (const auto& [view, lifts] : {std::pair("View_02", 1), {"View_03", 2}, {"View_04", 2}}) {
        Play({"action CreatePourBreak", std::string("pick \"") + view + " window_1\" 0 -6300 1000", "keyin !-6300,0,2000",
              "keyin !6300,0,2000", "action Interrupt"});
        const std::multiset<long> litres = LitresOfPours();
        ASSERT_EQ(litres.size(), 2u) << view;
        EXPECT_NEAR(double(*litres.rbegin()) / double(*litres.begin()), lifts, 0.01) << view;
        Play({"action Undo"});
    }
}

// The radii are those of the faces, 4650 - 150 and 4650 + 150, and 40 is the cover that Rings()
// sets.
TEST_F(Basins, DrawingsTellTheRadiiOfARoundWallAndCutItSquare) {
    Quarter({"14650,10000,0", "10000,14650,0"});
    Rings({"14800,10000", "13394.11,13394.11", "10000,14800"});
    const std::string all = Drawn();
    for (const char* told : {"R 4500", "R 4800", "40"}) EXPECT_TRUE(tells(all, told)) << told << '\n' << all;
}

// Across the wall the section reads 40 of cover, a bar of 12 and 248 to the other face, together
// 300.
TEST_F(Basins, ASectionTellsTheCoverAtTheInnerFaceOfARoundWall) {
    Quarter({"14650,10000,0", "10000,14650,0"});
    Rings({"14500,10000", "13181.98,13181.98", "10000,14500"});
    const std::string all = Drawn();
    for (const char* told : {"40", "248"}) EXPECT_TRUE(tells(all, told)) << told << '\n' << all;
}

// Both rings have 48 bars, one and its 47 copies at 7.5 degrees, which close the circle. The faces
// are at 3000 and 2700, so bars at 2926 and 2774 stand equally deep, 74 from the nearer face.
TEST_F(Basins, SingleBarsCopiedAroundATankAreMarkedAndDimensionedAsAGroup) {
    Play({"action ConcreteColumnProperties", "set diaConcreteColumn profile PD6000*300", "set diaConcreteColumn top 3000",
          "push diaConcreteColumn ok", "action CreateConcreteColumn", "keyin 0,0", "action Interrupt"});
    for (const std::string at : {"2926,0,", "2774,0,"}) {
        Play({"action CreateSingleRebar", "pick \"View_01 window_1\" 0 -3000 1500", "keyin !" + at + "50", "keyin !" + at + "2950",
              "keyin !" + at + "2950", "action Interrupt"});
        Play({"objects " + std::to_string(Last(DB_REBAR)), "action CopyRotate", "set Copy/rotate x0 0", "set Copy/rotate y0 0",
              "set Copy/rotate rot_angle 7.5", "set Copy/rotate no_of_copies 47", "push Copy/rotate dia_copy_rotate_apply",
              "push Copy/rotate dia_copy_rotate_ok"});
    }
    const std::string all = Drawn();
    // Counts places where the text begins, also overlapping ones, since the search goes on one
    // character further.
    const auto count = [&all](const std::string& text) {
        size_t found = 0;
        for (size_t at = all.find(text); at != all.npos; at = all.find(text, at + 1)) ++found;
        return found;
    };
    // Both rings come under one mark of 2 * 48 = 96 bars. The second count takes in marks with
    // another number of bars, so the pair also shows that no bar is marked by itself.
    EXPECT_EQ(std::pair(count(" 96  Ø 12 "), count(" Ø 12 ")), std::pair(size_t(2), size_t(2))) << "in the elevation and the section\n"
                                                                                                << all;
    // Dimensions given bar by bar would go far beyond this limit.
    EXPECT_LT(count("\nDIMENSION "), 30u) << all;
}

// The mesh has the outline of the slab, 5560 by 2300. It is laid as one object although no single
// sheet covers it, and the list has to point that out.
TEST_F(Basins, TheBarListNamesAMeshThatIsLongerThanItsSheet) {
    const Lines_t outline{"keyin !0,0,0", "keyin !5560,0,0", "keyin !5560,2300,0", "keyin !0,2300,0", "keyin !0,0,0"};
    Play({"action CreateConcreteSlab"});
    Play(outline);
    Play({"action Interrupt", "action CreateRebarMesh", "pick \"View_01 window_1\" 1000 1000 0"});
    Play(outline);
    // After its outline the mesh takes two more points, here the first side again.
    Play({outline[0], outline[1], "action Interrupt"});
    EXPECT_NE(listed("rebar_list").find("Some meshes are larger than sheets"), printed.npos) << printed;
}

// With a cover of 30 all round, the slab of 990 by 4300 leaves a mesh of 930 by 4240. The list
// must go on giving that size after the opening is cut, while the weight goes down.
TEST_F(Basins, AMeshWithAnOpeningIsListedAsItIsCutFromItsSheet) {
    const Lines_t outline{"keyin !0,0,0", "keyin !990,0,0", "keyin !990,4300,0", "keyin !0,4300,0", "keyin !0,0,0"};
    Play({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Front",
          "push diaConcreteSlab ok", "action CreateConcreteSlab"});
    Play(outline);
    Play({"action Interrupt", "action RebarMeshProperties", "push rebar_mesh select_mesh",
          "tree rebar_mesh_catalog treeMeshControl select B500A/A393", "push rebar_mesh_catalog ok", "set rebar_mesh txtFldOffsetXY 30",
          "push rebar_mesh ok", "action CreateRebarMesh", "pick \"View_01 window_1\" 500 0 100"});
    Play(outline);
    Play({outline[0], outline[1], "action Interrupt"});
    const auto mesh = model::store::Db().Get<db_rebar_s>(Last(DB_REBAR));
    // Metres of wire in the mesh: 5 of 4.24 lengthwise and 21 of 0.93 across.
    const double wires = 5 * 4.24 + 21 * 0.93;  // 200 apart, as the sheet has them
    EXPECT_NEAR(std::get<double>(*model::GetContentValue("MESH", mesh->id, "WEIGHT")), wires * 0.6165, 0.02);
    Play({"action CutWithPolygon", "pick \"View_01 window_1\" 500 0 100", "keyin !95,750,200", "keyin !905,750,200", "keyin !905,1550,200",
          "keyin !95,1550,200", "keyin !95,750,200", "action Interrupt"});
    EXPECT_NE(listed("rebar_list").find("M\\1 1 A393 B500A Mesh 930 x 4240"), printed.npos) << printed;
    EXPECT_NE(printed.find("openings part it in 2"), printed.npos) << printed;
    // The opening is 800 long and with its cover 860, which each of the 5 long wires loses; as
    // none runs past it, the mesh falls into 2. The 5 cross wires there would keep just short
    // stubs at the sides, so they are left out entirely and 16 remain.
    const double left = 5 * (4.24 - 0.86) + (21 - 5) * 0.93;  // nothing holds the ends of five wires beside the opening
    EXPECT_NEAR(std::get<double>(*model::GetContentValue("MESH", mesh->id, "WEIGHT")), left * 0.6165, 0.02);
}
