// Concrete that is cast in place, as in an underground car park: columns, downstand beams and the slab on them hold their bars together.

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <memory>
#include <set>
#include <sstream>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "clashcheck/clash_run.h"
#include "corpa/inquire/bar_picture.h"
#include "corpa/inquire/content_value.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/records/crud.h"
#include "corpa/records/rebar.h"
#include "corpa/records/types.h"
#include "fenestra/drive.h"
#include "geometry/vector_math.h"
#include "scenarios/pours.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/list_text.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"

namespace drive = fenestra::drive;

namespace {

using Lines_t = std::vector<std::string>;

// Text from script lines run with a callback is collected here, and nothing empties it by itself.
// A test that looks for a message therefore clears it right before the deed in question, or takes
// the text out with std::exchange. Otherwise words from an earlier step would satisfy, or spoil,
// the expectation.
std::string printed;

// Runs the lines in order and expects each one to succeed. The expectation is not fatal: after a
// refused line the rest still runs, and the failure shows the line together with the text gathered
// so far. Lines that may rightly be refused go straight to vgRunScriptLine instead, where the
// result can be ignored.
void play(const Lines_t& lines) {
    for (const std::string& line : lines)
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { printed += text; })) << line << '\n' << printed;
}

// Each test drives the program as a user would, by script lines for dialogs, picks and typed
// points, and then reads the result from the model, from a log or from the printed text. The
// static helpers keep no state of their own: they work on whichever model is open and hand ids
// around as plain ints.
class CastInPlace : public testing::Test {
protected:
    // The text is emptied here because it is a global that outlives each fixture, so a test would
    // else begin with the words of the one before. The name of the model matters too: the logs are
    // read from the folder "carpark" under the system's path.
    CastInPlace() {
        printed.clear();
        system.NewModel("carpark", false);
    }

    // Footings go by their bare name in commands, other parts get a prefix: "PadFooting" gives
    // "action CreatePadFooting", but "Beam" gives "action CreateConcreteBeam". Dialog names don't
    // follow this rule. They carry "diaConcrete" before every kind, footings too, and are
    // therefore put together separately.
    static std::string Named(const std::string& kind) { return kind.ends_with("Footing") ? kind : "Concrete" + kind; }
    // Fills in the properties dialog of the kind, confirms it, starts the command and types the
    // points. Callers have to close the line in the way its kind needs: outlines of slabs repeat
    // their first point, panels and strip footings repeat their last one, a beam has two points
    // and a column one.
    static int Create(const std::string& kind, const Lines_t& values, const Lines_t& points) {  // "Beam"
        const std::string dialog = " diaConcrete" + kind + ' ';
        // The cast unit type comes before the caller's values, so that one of those can still
        // override it. A slab that is created with "optionmenu_cast_unit_type Precast" among its
        // values ends up precast, though this line has just asked for the opposite.
        play({"action " + Named(kind) + "Properties", "set" + dialog + "optionmenu_cast_unit_type \"Cast in place\""});
        for (const std::string& value : values) play({"set" + dialog + value});
        play({"push" + dialog + "ok", "action Create" + Named(kind)});
        return Pick(points, DB_PART);
    }
    // Types the points into the command that is running, ends it and returns the last id of the
    // given type. Nothing compares the ids with those from before: if the command made nothing, an
    // older object's id comes back, or 0 if there is none. Callers that only want the points typed
    // ignore the result.
    static int Pick(const Lines_t& points, int type) {
        // The question about objects outside the work area may or may not come, and it would come
        // in the midst of the command. The answer is therefore laid down beforehand, and
        // UnusedAnswers below deals with it when nobody has asked.
        vgRunScriptLine("answer \"Objects outside\" 1", nullptr);
        for (const std::string& point : points) play({"keyin !" + point});
        play({"action Interrupt"});
        drive::UnusedAnswers();  // most of it lies in the work area
        const Ids_t ids = productmodel::Structural().ObjectIds(type);
        return ids.empty() ? 0 : ids.back();
    }
    // Draws a group of bars in the part that is picked at `part`, three coordinates parted by
    // blanks. The points are first the shape of one bar, then its last point once more to end the
    // shape, then the two ends of the range over which the bars are spread. By default a bar
    // stands at each end of that range.
    static int Bars(const std::string& part, const Lines_t& points, const std::string& number = "2") {
        play({"action RebarGroupProperties"});
        // These values are set anew at each call, so that what a test changes in the dialog
        // doesn't shift later bars. With a cover of 30 and bars of 12 mm the axis lies 36 inside
        // the face on which the bar is drawn, a number that many expectations use. Fields not
        // named here, such as hooks and size, keep what was set before.
        for (const char* value : {"txtFldOffsetXY 30", "txtFldOffsetZ 30", "txtFldStartOffset 0", "txtFldEndOffset 0",
                                  "optMnuRebarMethod \"Equal spacing, by number of bars\""})
            play({std::string("set rebar_group ") + value});
        play({"set rebar_group txtFldNumberOfBars " + number});
        play({"push rebar_group ok", "action CreateRebarGroup", "pick \"View_01 window_1\" " + part});
        return Pick(points, DB_REBAR);
    }
    // The points as they are stored with the group, without cover or bar thickness: a bar drawn on
    // a face at y = -100 has -100 here, where its axis would be at -64. Only the first polygon is
    // read, which for a tapered group is the shape at its beginning. A group without any makes
    // at() throw.
    static std::vector<Vector_c> DrawnPoints(int bars) {
        db_rebar_s record;
        record.id = bars;
        std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Read(record);
        return record.polygons.at(0).points;
    }
    // Measures the bars as they are made, cover included, and rounds to whole millimetres, so that
    // pairs can be compared exactly. A leg drawn down to an underside at -600 with 30 of cover
    // counts as -564 here, whereas Reach would tell -600.
    static std::pair<double, double> Levels(int bars) {  // of the axes of its lowest and highest legs
        geometry::Extrema_c box;
        for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines())
            for (const Vector_c& p : bar.points) box.Add(p);
        return {std::round(box.min.z), std::round(box.max.z)};
    }
    // Alters only what is named in `values`. "get" first loads the dialog from the selected
    // object. Without it "modify" would also write what the last part of that kind left in the
    // fields, such as its profile or position. "cancel" closes the dialog at the end, after the
    // change is made.
    static void Change(const std::string& kind, int id, const Lines_t& values) {
        const std::string dialog = " diaConcrete" + kind + ' ';
        play({"objects " + std::to_string(id), "action " + Named(kind) + "Properties", "push" + dialog + "get"});
        for (const std::string& value : values) play({"set" + dialog + value});
        play({"push" + dialog + "modify", "push" + dialog + "cancel"});
    }
    // Volumes come in cubic millimetres, so a division by 1e6 gives litres. A multiset keeps two
    // pours of equal size apart and makes the order of the ids irrelevant. Rounding to whole
    // litres lets a test write its expectation as a plain product of the sides.
    static std::multiset<long> LitresOfPours() {
        std::multiset<long> litres;
        for (const int id : productmodel::Structural().ObjectIds(DB_POUR_OBJECT))
            litres.insert(std::lround(std::get<double>(*model::GetContentValue("POUR_OBJECT", id, "VOLUME")) / 1e6));
        return litres;
    }
    // `what` is any script line that selects, be it "objects 42" or a pick of a single corner, in
    // which case only that corner moves. The dialog is cleared first, as a distance from the move
    // before would else be added in another direction.
    static void Move(const std::string& what, const std::string& by) {  // "objects 42", "dz 600"
        play({what, "action MoveTranslate", "push Move dia_move_clear", "set Move " + by, "push Move dia_move_apply",
              "push Move dia_move_ok"});
    }
    static void Raise(int id, const std::string& by) { Move("objects " + std::to_string(id), "dz " + by); }
    // The member pointer chooses the direction, so one function serves for x, y and z. All
    // polygons count, and with them both ends of a tapered group. Like DrawnPoints it tells where
    // the faces of the concrete were when drawn or followed, without cover, which gives round
    // numbers to compare.
    static std::pair<long, long> Reach(int bars, double Vector_c::*axis) {  // as they were drawn
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : model::store::Db().Get<db_rebar_s>(bars)->polygons)
            for (const Vector_c& p : polygon.points) box.Add(p);
        return {std::lround(box.min.*axis), std::lround(box.max.*axis)};
    }

    // As a member it is constructed before the body of the constructor runs, which already opens a
    // model on it, and it lives until the test has ended.
    System system;
};

}  // namespace

TEST_F(CastInPlace, BarsThatReachIntoTheSlabStayUnderItsTop) {
    // The levels fit on each other: the column ends at -600, the beam of 320 reaches from there to
    // -280, and the slab of 280 from there to 0. The bars of the column go on to -100 and so pass
    // through the whole beam into the slab.
    const int column = Create("Column", {"profile 400*400", "bottom -3200", "top -600"}, {"0,0"});
    const int upright = Bars("0 -200 -1500", {"-200,-200,-3200", "-200,-200,-100", "-200,-200,-100", "-200,-200,-3200", "200,-200,-3200"});
    const int beam = Create("Beam", {"profile 320*400", "position_depth Behind"}, {"0,-3000,-280", "0,3000,-280"});
    const int slab = Create("Slab", {"profile 280", "position_depth Behind"},
                            {"-3000,-3000,0", "6000,-3000,0", "6000,3000,0", "-3000,3000,0", "-3000,-3000,0"});
    const int stirrups = Bars("-200 1000 -500", {"-200,-3000,-20", "200,-3000,-20", "200,-3000,-600", "-200,-3000,-600", "-200,-3000,-20",
                                                 "-200,-3000,-20", "-200,-3000,-20", "-200,3000,-20"});
    // The check writes a log rather than printing, and the log marks a lack of cover with an
    // arrow. That none is found shows that the ends of the bars, which lie beyond the column, are
    // judged by the concrete into which they go on.
    play({"action SelectAll", "action CheckCoverThickness"});
    EXPECT_EQ(readFile(system / "carpark/CoverThicknessCheck.log").find("->"), std::string::npos)
        << "through the beam the column's bars reach the slab";
    // Taken before any change, these pairs are what all later states are measured against. Both
    // hold axes, so a change in cover would be noticed as well as a change in the points.
    const auto ofStirrups = Levels(stirrups), ofUpright = Levels(upright);

    const auto changeSlab = [&](const char* thickness) { Change("Slab", slab, {std::string("profile ") + thickness}); };
    const auto changeBeam = [&](const char* profile) { Change("Beam", beam, {std::string("profile ") + profile}); };
    // A slab of 320 under an unchanged top and a beam of 280 under it again reach down to -600.
    // Between the two lines the parts don't fit together, and a stirrup that followed each step by
    // itself would end too high or too low. It has to come out as if both had been changed at
    // once.
    changeSlab("320");
    changeBeam("280*400");
    EXPECT_EQ(Levels(stirrups), ofStirrups);
    changeBeam("320*400");
    changeSlab("280");
    EXPECT_EQ(Levels(stirrups), ofStirrups);

    Change("Beam", beam, {"optionmenu_cast_unit_type Precast"});  // the slab is cast on it
    changeSlab("320");
    changeBeam("280*400");
    EXPECT_EQ(Levels(stirrups), ofStirrups);
    changeBeam("320*400");
    changeSlab("280");
    Change("Beam", beam, {"optionmenu_cast_unit_type \"Cast in place\""});

    // The storey gets higher, by less and by more than the slab is thick, whatever is changed first.
    double raised = 0;
    // Each distance is used twice, once with the slab first and once with the column first, and
    // nothing is undone. `raised` therefore runs through 150, 300, 700, 1100, 950, 800, 400 and 0,
    // which ends where the storey began.
    for (const double by : {150., 400., -150., -400.})
        for (const bool isSlabFirst : {true, false}) {
            raised += by;
            if (isSlabFirst) Raise(slab, std::to_string(by));
            Change("Column", column, {"top " + std::to_string(raised - 600)});
            if (!isSlabFirst) Raise(slab, std::to_string(by));
            // The lower end has to stay and the upper one has to rise by the sum so far, not by
            // the last step. A bar that had lost its hold in one round would be off in all rounds
            // after it as well.
            EXPECT_EQ(Levels(upright), std::pair(ofUpright.first, ofUpright.second + raised)) << by << isSlabFirst;
        }
}

TEST_F(CastInPlace, BarsThatEndAtAFreeFaceHaveNoCoverThereThoughTheyMayAtAJoint) {
    Create("Panel",
           {"profile 3000*200", "CoverThicknessStart 30", "CoverThicknessEnd 30", "CoverThicknessTop 30", "CoverThicknessBottom 30",
            "CoverThicknessLeft 30", "CoverThicknessRight 30"},
           {"0,0,0", "5000,1000,0", "5000,1000,0"});  // askew
    const std::string foot = "BOTTOM - 0.0 < 30.0", head = "TOP - 0.0 < 30.0";
    // `along` is the unit direction of the wall, and its cross product with the vertical points
    // square out of one side. Times 100, half of the thickness of 200, it leads from the axis to
    // the face. The wall is 5099 long, the root of 5000² + 1000², hence the far end of the range.
    const Vector_c along = geometry::Normalised({5000, 1000, 0}), face = geometry::Cross(along, {0, 0, 1}) * 100;
    // Turns a distance along the wall and a height into typed coordinates on its face. With a wall
    // that isn't parallel to an axis this keeps the bars exactly on the concrete, so that a
    // missing cover at the ends can't be confused with one at the side.
    const auto at = [&](double x, double z) {
        const Vector_c p = along * x + face;
        return std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(z);
    };
    Bars("2500 500 1500", {at(0, 0), at(0, 3000), at(0, 3000), at(0, 0), at(5099, 0)});
    // Runs the check over the whole model anew and tells whether the foot and the head of the bars
    // are named in its log. The bars run from 0 to 3000, the full height, with no offset at their
    // ends, so both lack the whole 30 at first.
    const auto isShort = [&] {
        play({"action SelectAll", "action CheckCoverThickness"});
        const std::string log = readFile(system / "carpark/CoverThicknessCheck.log");
        return std::pair(log.find(foot) != log.npos, log.find(head) != log.npos);
    };
    EXPECT_EQ(isShort(), std::pair(true, true));
    // With its top at 0 the slab touches the foot of the wall and makes a joint of it, so the foot
    // is no longer named. The head stays free and goes on being named. Making the slab precast
    // afterwards doesn't change this.
    const int floor = Create("Slab", {"profile 200", "position_depth Behind"},
                             {"-500,-500,0", "6000,-500,0", "6000,2000,0", "-500,2000,0", "-500,-500,0"});
    EXPECT_EQ(isShort(), std::pair(false, true));
    Change("Slab", floor, {"optionmenu_cast_unit_type Precast"});
    EXPECT_EQ(isShort(), std::pair(false, true));
}

TEST_F(CastInPlace, StartersNeedTheCoverOfTheWallInWhichTheyStand) {
    const Lines_t covers{"CoverThicknessStart 50",  "CoverThicknessEnd 50",  "CoverThicknessTop 50",
                         "CoverThicknessBottom 50", "CoverThicknessLeft 50", "CoverThicknessRight 50"};
    // All six covers are set for both parts, so that the demand of 50 is the same on whichever
    // face is looked at. The lambda copies the list and adds the profile, which leaves `covers` as
    // it was for the next call.
    const auto with = [&covers](const char* profile) {
        Lines_t values = covers;
        values.push_back(std::string("profile ") + profile);
        return values;
    };
    const int footing = Create("StripFooting", with("500*2600"), {"0,0,0", "4000,0,0", "4000,0,0"});
    const int wall = Create("Panel", with("3000*300"), {"0,0,0", "4000,0,0", "4000,0,0"});
    // Draws one row of starters, checks only the given selection and returns the words of the log
    // about the wall, or nothing if no failure is logged. The bars are deleted in the same go, so
    // that the next call finds the footing and the wall as bare as before.
    const auto told = [&](const std::string& face, const std::string& top, const Ids_t& selected) {
        const std::string leg = "0," + face + ',';
        const int bars = Bars("2000 -1300 -250", {"0,500,-430", leg + "-430", leg + top, leg + top, "100,0,-400", "3900,0,-400"});
        std::string ids;
        for (const int id : selected) ids += ' ' + std::to_string(id);
        play({"objects" + ids, "action CheckCoverThickness", "objects " + std::to_string(bars), "action DeleteSelected"});
        const std::string log = readFile(system / "carpark/CoverThicknessCheck.log");
        const size_t found = log.find("Failing");
        // In the log the profile is followed by one character and then by the face with its
        // numbers. Nine places skip "3000*300" and that character, and the next 19 are exactly as
        // long as "RIGHT - 30.0 < 50.0".
        return found == log.npos ? std::string() : log.substr(log.find("3000*300") + 9, 19);
    };
    const std::string tooNear = "RIGHT - 30.0 < 50.0";  // 30 off the face at which they are drawn
    for (const Ids_t& selected : {Ids_t{footing, wall}, {footing}, {wall}}) {
        // The wall is 300 thick, so its face is at -150. Bars drawn there with 30 of cover fall 20
        // short of what is asked. Drawn at -130 they have 20 + 30 = 50, which is just enough.
        EXPECT_EQ(told("-150", "900", selected), tooNear) << selected.size() << ' ' << selected[0];
        EXPECT_EQ(told("-130", "900", selected), "") << selected.size() << ' ' << selected[0];
    }
    // The slab stands in front of its level and so lies on the wall from 3000 upwards. The bars
    // now go on to 3200, which makes a joint at each end of the wall. Its side faces are free all
    // the same, and the lack there must still be told.
    Create("Slab", {"profile 250", "position_depth Front"},
           {"0,-2000,3000", "4000,-2000,3000", "4000,2000,3000", "0,2000,3000", "0,-2000,3000"});
    EXPECT_EQ(told("-150", "3200", {footing, wall}), tooNear) << "though both ends of the wall are joints";
}

TEST_F(CastInPlace, ARampThatRisesRoundACurveIsLevelAcross) {
    // Five points on a circle of 8000, each 500 higher than the last: 7391² + 3061² is again
    // 8000². The doubled one ends the polyline.
    const Lines_t way{"8000,0,0", "7391,3061,500", "5657,5657,1000", "3061,7391,1500", "0,8000,2000", "0,8000,2000"};
    play({"action ConcreteBeamProperties", "set diaConcreteBeam profile 250*4000", "push diaConcreteBeam ok",
          "action CreateConcretePolybeam"});
    const int ramp = Pick(way, DB_PART);
    // Keeps the corners that lie in the end face. The direction is that of the last piece of the
    // line, from 3061,7391,1500 to 0,8000,2000, and a corner counts if it is less than 1 mm behind
    // the plane through the last point. The width is divided by 10, which makes it 400 for 4000.
    const auto heightOfLastEnd = [ramp] {  // and how wide it is
        geometry::Extrema_c end;
        for (const Vector_c& p : models().GetVertices(ramp))
            if (geometry::Dot(p - Vector_c{0, 8000, 2000}, geometry::Normalised({-3061, 609, 500})) > -1) end.Add(p);
        return std::pair(std::lround(end.max.z - end.min.z), std::lround(std::hypot(end.max.x - end.min.x, end.max.y - end.min.y) / 10));
    };
    const auto drawn = heightOfLastEnd();
    // An end that is level across is about as high as the section, 250 and a little for the slope.
    // A tilt of a single degree over the width of 4000 would add some 70, so 260 leaves no room
    // for one.
    EXPECT_LT(drawn.first, 260);
    EXPECT_NEAR(double(drawn.second), 400, 2);
    Change("Beam", ramp, {"profile 300*4000"});
    EXPECT_LT(heightOfLastEnd().first, 310);
    EXPECT_GT(heightOfLastEnd().first, 290) << "any Modify keeps it level";
}

TEST_F(CastInPlace, WhatGoesOnIntoTheNextPartLiesInThatOne) {
    const int raft = Create("Slab", {"profile 800", "position_depth Behind"}, {"0,0,0", "9000,0,0", "9000,6000,0", "0,6000,0", "0,0,0"});
    // Five points for the starter: from the bottom of the raft at -800 up to 500, then a range
    // along y from 500 to 5500 at the top of the raft. A foot, if one is named, goes before them
    // at the same depth, to the left or right of the upright leg.
    const auto starters = [](const char* foot, const char* x) {
        const std::string face = x, at = face + ",500,";
        Lines_t points{at + "-800", at + "500", at + "500", at + "0", face + ",5500,0"};
        if (*foot) points.insert(points.begin(), std::string(foot) + ",500,-800");
        return Bars("9000 3000 -400", points);
    };
    const int early = starters("", "2000");
    // The check leaves its summary in the prompt, so that is what is wanted and not what ran
    // before it. Hence the text is emptied between the two lines. `printed` keeps it afterwards
    // for the failure messages.
    const auto told = [] {
        play({"action SelectAll", "action CheckCoverThickness"});
        printed.clear();
        play({"prompt"});
        return printed;
    };
    // There is no wall yet, and the legs that leave the raft are taken for starters of one still
    // to come. Once the wall of 240 stands around 1880, with faces at 1760 and 2000, the same bars
    // drawn on its face count as bars outside the concrete.
    EXPECT_NE(told().find("as starters do"), printed.npos) << printed;
    Create("Panel", {"profile 2700*240"}, {"1880,500,0", "1880,5500,0", "1880,5500,0"});
    EXPECT_NE(told().find("outside the concrete"), printed.npos) << "they stand beside that wall: " << printed;
    play({"objects " + std::to_string(early), "action DeleteSelected"});
    // Three shapes on two faces. The axis must be 36 inside the wall in each of the six cases, at
    // 1796 or at 1964, although a foot to one side or the other turns the shape around and with it
    // the side to which the cover would go by the shape alone.
    for (const char* const foot : {"", "1600", "2200"})  // straight, and with a foot to either side
        for (const auto& [face, axis] : {std::pair("1760", 1760. + 36), {"2000", 2000. - 36}}) {
            const int bars = starters(foot, face);
            const std::unique_ptr<coRebar_c> rebar(model::GetCoCreatorInterface()->OpenRebar(bars));
            EXPECT_NEAR(rebar->GetBarPolylines()[0].points.back().x, axis, 0.1) << face << " with a foot from " << foot;
        }
    // This wall begins at the first one's face and ends its row of bars there. Its near face is at
    // 5620 - 120 = 5500, which is also where the first wall stops, so at the first bar there is
    // concrete before and behind the face. The bars along the rest of the row settle the side.
    Create("Panel", {"profile 2700*240"}, {"1760,5620,0", "8000,5620,0", "8000,5620,0"});
    const int inner = Bars("9000 3000 -400", {"1760,5500,-800", "1760,5500,500", "1760,5500,500", "1760,5500,0", "8000,5500,0"});
    const std::unique_ptr<coRebar_c> row(model::GetCoCreatorInterface()->OpenRebar(inner));
    EXPECT_NEAR(row->GetBarPolylines()[0].points.back().y, 5500 + 36, 0.1) << "though there is concrete on both sides at its beginning";
    EXPECT_NE(told().find("ask for no cover"), printed.npos) << "none lies outside: " << printed;

    // The cross bars change sides between the rounds while the expected places stay the same: the
    // wires that stand up are to keep 30 to the face of the wall at 2000, and the foot 30 to the
    // underside at -800.
    for (const char* const side : {"Above", "Below"}) {
        play({"action RebarMeshProperties", "set rebar_mesh optMnuMeshForm Bent", "set rebar_mesh txtFldOffsetXY 30",
              "set rebar_mesh txtFldBendingRadius 24", std::string("set rebar_mesh optMnuCrossBarLocation ") + side, "push rebar_mesh ok",
              "action CreateRebarMesh", "pick \"View_01 window_1\" 9000 3000 -400"});
        const int mesh = Pick({"2400,500,-800", "2000,500,-800", "2000,500,500", "2000,500,500", "2000,500,0", "2000,5500,0"}, DB_REBAR);
        double outermost = 0, lowest = 0;
        for (const BarLine_s& wire : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(mesh))->GetBarPolylines())
            for (const Vector_c& p : wire.points) {
                lowest = std::min(lowest, p.z);
                // The foot runs out to 2400 within the raft, so only points above 0, those in the
                // wall, may tell how far out the mesh stands. `lowest` takes all points, as
                // nothing lies deeper than the foot.
                if (p.z > 0) outermost = std::max(outermost, p.x);
            }
        EXPECT_NEAR(outermost, 2000 - 30 - 3, 0.1) << "a wire of 6 mm, with the cross bars " << side;
        EXPECT_NEAR(lowest, -800 + 30 + 3, 0.1) << side;
    }

    // The second slab is only 200 thick and ends at -200, where the soffit bars go after climbing
    // from the raft's underside. The highest axis is then -200 + 36 = -164, which shows that the
    // cover was laid upwards, into the thinner slab.
    Create("Slab", {"profile 200", "position_depth Behind"}, {"9000,0,0", "12000,0,0", "12000,6000,0", "9000,6000,0", "9000,0,0"});
    const int soffit = Bars("9000 3000 -400", {"8000,0,-800", "9000,0,-200", "12000,0,-200", "12000,0,-200", "8000,0,0", "8000,6000,0"});
    EXPECT_NEAR(Levels(soffit).second, -200 + 36, 1) << "in the thinner slab beside " << raft;
}

TEST_F(CastInPlace, BarsKeepToTheFacesOfTheSectionInWhichTheyLie) {
    // The faces are given across the beam and in height, first for the section as drawn and then
    // for the later one. The top of the beam is at 1000 and stays there, so a section of 1200 has
    // its underside at -200 and one of 900 at 100.
    struct Case_s {
        std::string profile;
        int y0, z0, y1, z1;  // of links that are open above, drawn on the faces of the beam
        std::string later;
        int newY0, newZ0, newY1, newZ1;
    };
    // The places follow from the profiles. T1000*200*150*600 has a web of 200, thus -100 to 100,
    // and a flange of 600 by 150, thus -300 to 300 from 850 up. The rows are chosen so that in
    // some cases only a part changes in which the links don't lie, as with the first flange that
    // gets wider, and nothing may move.
    const std::vector<Case_s> cases{
        {"T1000*200*150*600", -100, 0, 100, 1000, "T1000*200*150*900", -100, 0, 100, 1000},
        {"T1000*200*150*600", -100, 0, 100, 1000, "T1200*300*250*500", -150, -200, 150, 1000},
        {"T1000*200*150*600", -300, 850, 300, 1000, "T900*120*250*900", -450, 750, 450, 1000},
        {"HI1000-150-200*400", -75, 0, 75, 1000, "HI1000-150-200*600", -75, 0, 75, 1000},
        {"HI1000-150-200*400", -75, 0, 75, 1000, "HI800-250-100*400", -125, 200, 125, 1000},
        {"HI1000-150-200*400-200*400", -200, 0, 200, 200, "HI1000-150-200*600-150*500", -250, 0, 250, 150},
        {"RCDL800*400-200*150", -200, 200, 200, 1000, "RCDL800*400-200*300", -200, 200, 200, 1000},
        {"RCDL800*400-200*150", -350, 200, 350, 400, "RCDL900*500-300*150", -400, 100, 400, 400},
        {"HK1000-150-200*800", -400, 0, -250, 1000, "HK1000-250-200*900", -450, 0, -200, 1000},
    };
    // The beams stay in the model, and each new one is put 2000 farther towards the viewer. Its
    // side is then free for the pick that tells which part the links belong to.
    int y = 0;
    for (const Case_s& one : cases) {
        y -= 2000;  // in front of the others
        const auto at = [&](int x, int across, int z) {
            return std::to_string(x) + ',' + std::to_string(y + across) + ',' + std::to_string(z);
        };
        const int beam = Create("Beam", {"profile " + one.profile, "position_depth Behind"}, {at(0, 0, 1000), at(6000, 0, 1000)});
        const std::string start = at(0, one.y0, one.z1), end = at(0, one.y1, one.z1);
        // A link goes down one side, across and up the other, and isn't closed. The pick is at
        // half the height of the side on which it begins, so it hits the very web or flange that
        // is meant and not what lies above it.
        const int stirrups = Bars("3000 " + std::to_string(y + one.y0) + ' ' + std::to_string((one.z0 + one.z1) / 2),
                                  {start, at(0, one.y0, one.z0), at(0, one.y1, one.z0), end, end, start, at(6000, one.y0, one.z1)});
        // The extent of the links as text, with y measured from the axis of the beam. That makes
        // the numbers the same for each beam, wherever it stands, and gives a readable message
        // when two differ.
        const auto box = [&] {
            geometry::Extrema_c found;
            for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(stirrups))->GetBarPolylines())
                for (const Vector_c& p : bar.points) found.Add(p);
            const auto text = [](double value) { return std::to_string(std::lround(value)) + ' '; };
            return text(found.min.y - y) + text(found.min.z) + text(found.max.y - y) + text(found.max.z);
        };
        // Three sides are 36 farther in than the faces. The upper one is the bare face, as both
        // ends of an open link lie there and the offset at the ends is 0. A web from -100 to 100
        // between 0 and 1000 thus gives "-64 36 64 1000 ".
        const auto inside = [](int y0, int z0, int y1, int z1) {
            constexpr int cover = 36;  // to the axis
            return std::to_string(y0 + cover) + ' ' + std::to_string(z0 + cover) + ' ' + std::to_string(y1 - cover) + ' ' +
                   std::to_string(z1) + ' ';
        };
        const std::string before = box();
        EXPECT_EQ(before, inside(one.y0, one.z0, one.y1, one.z1)) << one.profile;
        Change("Beam", beam, {"profile " + one.later});
        EXPECT_EQ(box(), inside(one.newY0, one.newZ0, one.newY1, one.newZ1)) << one.profile << " to " << one.later;
        // Going back to the first section has to give the very same text. An error that is small
        // in one direction, or a link that settled on another face, would show here even if the
        // first change had come out right.
        Change("Beam", beam, {"profile " + one.profile});
        EXPECT_EQ(box(), before) << one.later << " back to " << one.profile;
    }
}

TEST_F(CastInPlace, BarsOfRoundColumnsKeepToTheNearerFace) {
    // `place` is both the x and, turned round, the y of an upright bar, which puts it on a
    // diagonal. Its distance from the middle is then 1.414 times that number.
    struct Case_s {
        std::string profile, later;
        int place, newPlace;  // to both sides of the middle
    };
    // 177 on each axis is 250 from the middle, 50 inside the face of D600; for D800 it has to be
    // 350, or 248 on each axis. In the pipe of the last row 247 means 349, some 50 from the inner
    // face at 300. As its wall gets 100 thicker the bar goes inwards, to 250 or 177.
    const std::vector<Case_s> cases{
        {"D600", "D800", 177, 248},                // 50 mm from the face
        {"SPD1000*200", "SPD1200*200", 318, 389},  // also outside
        {"SPD1000*200", "SPD1000*300", 247, 177},  // inside
    };
    int y = 0;
    for (const auto& [profile, later, place, newPlace] : cases) {
        y -= 3000;
        // Each column stands 3000 before the last, so that it can be picked from the front at 300
        // before its middle, on its own surface or just before it, with nothing in between.
        const int column = Create("Column", {"profile " + profile, "bottom 0", "top 3000"}, {"0," + std::to_string(y)});
        const std::string at = std::to_string(place) + ',' + std::to_string(y - place) + ',';
        play({"action CreateSingleRebar", "pick \"View_01 window_1\" 0 " + std::to_string(y - 300) + " 1000"});
        const int bar = Pick({at + "50", at + "2950", at + "2950"}, DB_REBAR);
        Change("Column", column, {"profile " + later});
        const Vector_c now = DrawnPoints(bar)[0];
        EXPECT_NEAR(now.x, newPlace, 1) << profile << " to " << later;
        EXPECT_NEAR(now.y - y, -newPlace, 1) << profile << " to " << later;
    }
}

TEST_F(CastInPlace, StirrupsThatStayWhereAColumnGetsRoundAreNamed) {
    const int column = Create("Column", {"profile 400*400", "bottom 0", "top 3600"}, {"0,0"});
    Bars("0 -200 2000",
         {"-200,-200,0", "200,-200,0", "200,200,0", "-200,200,0", "-200,-200,0", "-200,-200,0", "-200,-200,0", "-200,-200,3600"});
    // Does what Change does, but pushes "modify" without expecting success, and looks at the words
    // that come with it. They are emptied at the start, so the answer is about this one change.
    const auto change = [&](const char* profile) {
        printed.clear();
        play({"objects " + std::to_string(column), "action ConcreteColumnProperties", "push diaConcreteColumn get",
              std::string("set diaConcreteColumn profile ") + profile});
        vgRunScriptLine("push diaConcreteColumn modify", [](const char* text) { printed += text; });
        play({"push diaConcreteColumn cancel"});
        return printed.find("Bars now stand outside the concrete") != std::string::npos;
    };
    // Between rectangles the corners of the stirrups can follow those of the column. A round
    // column of 400 has none: with the cover the corners are at 164 on both axes, 232 from the
    // middle, while the concrete ends at 200.
    EXPECT_FALSE(change("500*300"));
    EXPECT_FALSE(change("400*400"));
    EXPECT_TRUE(change("D400")) << printed;
}

TEST_F(CastInPlace, LongBarsOfACurvedRampStayInItsSlopeWhenItGetsWiderAndWhoLosesThemIsTold) {
    // The beam is curved in plan by its radius and rises 1400 over 8000, so its faces are no
    // planes that are parallel to an axis. The edges of the group below are five points on each
    // side, typed to one decimal.
    const int ramp =
        Create("Beam", {"profile 250*4000", "radius -8000", "no_of_segments 24", "beam_curve \"Plane XZ\""}, {"0,0,0", "8000,0,1400"});
    play({"action RebarGroupProperties"});
    for (const char* value : {"txtFldOffsetXY 0", "txtFldOffsetZ 10", "txtFldStartOffset 50", "txtFldEndOffset 50",
                              "optmnuRebarGroupType Tapered", "optMnuRebarMethod \"Equal spacing, by target\"", "txtFldTargetSpacing 150"})
        play({std::string("set rebar_group ") + value});
    play({"push rebar_group ok", "action CreateRebarGroup", "pick \"View_01 window_1\" 4000 1107 0"});
    // Two polylines, each closed by a doubled point, are the first and the last bar of a tapered
    // group. The bars between them get a shape somewhere between both, and how many there are
    // follows from the spacing of 150.
    const int bars = Pick({"950,-1619.8,107.4", "2424.1,-988.3,365.3", "4010,-772.7,642.9", "5595.9,-988.3,920.4", "7070,-1619.8,1178.4",
                           "7070,-1619.8,1178.4", "-960,1671.5,-226.9", "1434.3,2697.1,192.1", "4010,3047.3,642.9", "6585.7,2697.1,1093.6",
                           "8980,1671.5,1512.6", "8980,1671.5,1512.6"},
                          DB_REBAR);
    const auto lines = [&] { return std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines(); };
    EXPECT_EQ(lines().size(), 25U) << "though the points, typed in tenths of a millimetre, lie in no plane";

    Change("Beam", ramp, {"profile 250*4600"});
    // The ramp gets 600 wider, and at 150 apart this makes room for four bars more, 25 + 4. The
    // number is therefore a sign that the group has taken in the full new width.
    EXPECT_EQ(lines().size(), 29U);
    // Square to the slope of the axis, since 8000 * -1400 + 1400 * 8000 is 0. Already the typed
    // points have -58 in this direction, for instance (-1400 * 4010 + 8000 * 642.9) / 8121.6. A
    // bar that left the slope after the change would have another value at some of its points.
    const Vector_c upwards = geometry::Normalised({-1400, 0, 8000});
    for (const BarLine_s& bar : lines())
        for (const Vector_c& p : bar.points) EXPECT_NEAR(geometry::Dot(p, upwards), -58, 0.5);

    printed.clear();
    // At 20 wide the ramp has no room for a bar. The change isn't refused, but the text has to
    // tell how many bars it costs. A single undo then brings back all 29, so the loss belongs to
    // the same step as the new profile.
    Change("Beam", ramp, {"profile 250*20"});
    EXPECT_NE(printed.find("cost 29 of 29 bars"), std::string::npos) << printed;
    printed.clear();
    play({"action Undo"});
    EXPECT_EQ(lines().size(), 29U);
}

TEST_F(CastInPlace, BarsThatStickOutOfASlabAreNamedWhenItsCornerMoves) {
    const int slab = Create("Slab", {"profile 250"}, {"0,0,0", "6000,0,0", "6000,6000,0", "0,6000,0", "0,0,0"});
    Bars("3000 0 -50", {"0,0,-50", "6000,0,-50", "6000,0,-50", "0,0,-50", "0,6000,-50"});
    printed.clear();
    // With the slab selected a pick on its corner takes only that corner along. The edge at 6000
    // turns into a slanting one that ends at 4500, while the bars still run the full 6000 in each
    // row, so those farther back stick out.
    play({"objects " + std::to_string(slab), "pick \"View_01 window_1\" 6000 6000 0", "action MoveTranslate", "set Move dx -1500"});
    vgRunScriptLine("push Move dia_move_apply", [](const char* text) { printed += text; });
    play({"push Move dia_move_ok"});
    EXPECT_NE(printed.find("Bars now stand outside the concrete"), std::string::npos) << printed;
}

// The outline returns to its first point, which makes one panel of four walls. Their axes run from
// 100 to 3400 and they are 200 thick, so the outer faces are at 0 and 3500, where the ring of bars
// is drawn.
TEST_F(CastInPlace, BarsFollowAllCornersOfWallsThatCloseARing) {
    const int walls =
        Create("Panel", {"profile 3000*200"}, {"100,100,0", "3400,100,0", "3400,3400,0", "100,3400,0", "100,100,0", "100,100,0"});
    const int ring = Bars("1700 0 2900", {"0,0,0", "3500,0,0", "3500,3500,0", "0,3500,0", "0,0,0", "0,0,0", "0,0,0", "0,0,3000"});
    Change("Panel", walls, {"profile 3000*300"});
    const std::vector<Vector_c> corners = DrawnPoints(ring);
    // 100 more in thickness is 50 on each side of the axes, and so each outer corner goes 50
    // outwards in both directions. The first corner comes twice as the shape is closed, and both
    // must go along or the ring would come open.
    const std::vector<Vector_c> expected{{-50, -50, 0}, {3550, -50, 0}, {3550, 3550, 0}, {-50, 3550, 0}, {-50, -50, 0}};
    ASSERT_EQ(corners.size(), expected.size());
    for (size_t i = 0; i < corners.size(); ++i)
        EXPECT_LT(geometry::Distance(corners[i], expected[i]), 1) << i << ' ' << corners[i].x << ' ' << corners[i].y;
}

TEST_F(CastInPlace, AnOpeningInOneWallLeavesCornerBarsAsTheyWere) {
    // "Left" puts the typed line on one face instead of in the middle, and that face is the outer
    // one here. More thickness then grows inwards only, and bars on the outer face have no reason
    // to move.
    const int wall = Create("Panel", {"profile 3000*250", "position_plane Left"}, {"0,0,0", "8000,0,0", "8000,6000,0", "8000,6000,0"});
    const int bars = Bars("1000 0 2800", {"7000,0,0", "8000,0,0", "8000,1000,0", "8000,1000,0", "7000,0,0", "7000,0,3000"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#3800:0:1000;4200:0:1000;4200:0:2000;3800:0:2000"});
    const std::vector<Vector_c> before = DrawnPoints(bars);
    Change("Panel", wall, {"profile 3000*300"});
    // The comparison is exact, without a tolerance. The opening between 3800 and 4200 cuts the
    // long face into pieces, and bars near the corner must not take a piece for a face that has
    // moved.
    EXPECT_EQ(DrawnPoints(bars), before) << "on the outer face, which stays";
}

TEST_F(CastInPlace, PinsOverAnOpeningKeepTheirLegsAndTheirRowItsEndInTheCorner) {
    const int wall = Create("Panel", {"profile 3000*200"}, {"0,0,0", "5000,0,0", "5000,4000,0", "5000,4000,0"});
    // The pins are open below: up one side from 2300, across the top at 3000 and down again. The
    // row ends at 4900, the inner face of the cross wall, which is 200 thick around 5000.
    const int pins =
        Bars("1000 -100 2900", {"0,-100,2300", "0,-100,3000", "0,100,3000", "0,100,2300", "0,100,2300", "0,-100,2300", "4900,-100,2300"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#1200:0:900;1700:0:900;1700:0:2100;1200:0:2100"});
    Change("Panel", wall, {"profile 3350*300"});
    // The wall rises to 3350. The top of the pins follows with its cover, to 3350 - 36, and the
    // free ends go along to 2650 so that the legs stay 700 long. They have no cover at their ends,
    // hence no 36 there.
    EXPECT_EQ(Levels(pins), std::pair(2650. + 0, 3350. - 36)) << "700 long";
    double last = 0;
    for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(pins))->GetBarPolylines())
        last = std::max(last, bar.points[0].x);
    // At 300 thick the other wall's inner face is at 5000 - 150 = 4850, and the last pin has to
    // stand 36 before it. The opening from 1200 to 1700 lies along the row and must not be taken
    // for its end.
    EXPECT_NEAR(last, 4850 - 36, 1) << "beside the inner face of the other wall";
}

TEST_F(CastInPlace, BarsAlongTheEdgesOfAnOpeningGoWithItWhenItIsWidened) {
    const int wall = Create("Panel", {"profile 3000*200"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#2000:0:900;3000:0:900;3000:0:2100;2000:0:2100"});
    // Adds the doubled last point and the range to a bare shape. The braces make copies of the
    // strings before the vector grows, which is why shape.back() can be used in the insertion into
    // the same vector.
    const auto bars = [](Lines_t shape, const char* from, const char* to) {
        shape.insert(shape.end(), {shape.back(), from, to});
        return Bars("5000 -100 200", shape);
    };
    // One row for each way in which bars can lie at the opening: upright along its right edge,
    // level over its head and reaching 500 past it, level under its sill along the whole wall, and
    // upright at 4500, away from it.
    const int uprights = bars({"3000,-100,0", "3000,-100,3000"}, "3000,-100,0", "3200,-100,0"),
              lintel = bars({"1500,-100,2100", "3500,-100,2100"}, "1500,-100,2100", "1500,-100,2300"),
              sill = bars({"0,-100,900", "6000,-100,900"}, "0,-100,900", "0,-100,700"),
              others = bars({"4500,-100,0", "4500,-100,3000"}, "4500,-100,0", "4800,-100,0");
    // Only the two corners on the right side of the opening are picked, in a view from the front,
    // so it gets 400 wider instead of moving. A move of the whole opening would drag the left end
    // of the lintel along, too.
    play({"view3d 0 0", "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL)), "action ZoomSelected",
          "pick \"View_02 window_1\" 3000 0 900", "pick \"View_02 window_1\" 3000 0 2100 1 8", "action MoveTranslate",
          "push Move dia_move_clear", "set Move dx 400", "push Move dia_move_apply", "push Move dia_move_ok"});
    using Points_t = std::vector<Vector_c>;
    // What lies at the edge goes with it, to 3400, and the lintel keeps its 500 beyond it by
    // ending at 3900, while its left end stays. The sill bars end at the ends of the wall and not
    // near the opening, so they don't change.
    EXPECT_EQ(DrawnPoints(uprights), (Points_t{{3400, -100, 0}, {3400, -100, 3000}}));
    EXPECT_EQ(DrawnPoints(lintel), (Points_t{{1500, -100, 2100}, {3900, -100, 2100}}));
    EXPECT_EQ(DrawnPoints(sill), (Points_t{{0, -100, 900}, {6000, -100, 900}}));
    EXPECT_EQ(DrawnPoints(others), (Points_t{{4500, -100, 0}, {4500, -100, 3000}}));
}

TEST_F(CastInPlace, BothLegsOfUBarsAtAHatchStayAsLongThoughFeetOfStartersLieBesideThem) {
    const int slab = Create("Slab", {"profile 500", "position_depth Behind"}, {"0,0,0", "5450,0,0", "5450,5000,0", "0,5000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#3500:2000:0;4300:2000:0;4300:2800:0;3500:2800:0"});
    // Each bar lies like a U around the edge of the hatch: 600 along the top, down 500 and 600
    // back below. The range goes along the side from 2000 to 2800.
    const int hatch = models().db_last_object_id(DB_ANTIMATERIAL),
              bars = Bars("2500 1000 0", {"4900,2000,0", "4300,2000,0", "4300,2000,-500", "4900,2000,-500", "4900,2000,-500", "4300,2000,0",
                                          "4300,2800,0"});
    // These starters have their feet from 4750 to 5150 at the bottom of the slab, which is right
    // beside the ends of the lower legs at 4900. If the U-bars took them or the wall above for
    // their neighbour, the lower leg alone would get another length.
    Bars("2500 1000 0", {"4750,0,-500", "5150,0,-500", "5150,0,700", "5150,0,700", "5150,0,0", "5150,5000,0"});
    const int wall = Create("Panel", {"profile 2800*300"}, {"5000,0,0", "5000,5000,0", "5000,5000,0"});
    const auto legs = [&] {
        const std::vector<Vector_c> p = DrawnPoints(bars);
        return std::pair(std::lround(p[0].x - p[1].x), std::lround(p[3].x - p[2].x));
    };
    // The wall gets thicker first. It stands over the ends of the U-bars, but they belong to the
    // hatch, so both legs must still be 600. Then the hatch moves by -300 and the bars go from
    // 4300 to 4000 with their whole length.
    Change("Panel", wall, {"profile 2800*350"});
    EXPECT_EQ(legs(), std::pair(600L, 600L));
    Move("objects " + std::to_string(hatch), "dx -300");
    EXPECT_EQ(legs(), std::pair(600L, 600L));
    EXPECT_EQ(Reach(bars, &Vector_c::x), std::pair(4000L, 4600L));
}

TEST_F(CastInPlace, BarsGoWithTheNearestOpeningAndKeepTheirLengthBehindIt) {
    const int wall = Create("Panel", {"profile 2700*240"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    // Cuts a window from 900 to 2300 in height between two places along the wall and returns the
    // id of the opening. It has to be asked for at once, since the next cut would be the last
    // object of its type.
    const auto window = [&](const std::string& from, const std::string& to) {
        play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + from + ":-120:900;" + to + ":-120:900;" +
              to + ":-120:2300;" + from + ":-120:2300"});
        return models().db_last_object_id(DB_ANTIMATERIAL);
    };
    const int left = window("900", "2100"), right = window("3500", "4700");
    // The bars run level along the wall on the near face, and the range goes through its thickness
    // to the other face. There is thus one bar on each side of the wall, both at the height `z`.
    const auto bars = [](const std::string& from, const std::string& to, const std::string& z) {
        const std::string start = from + ",-120," + z, end = to + ",-120," + z;
        return Bars("200 -120 1300", {start, end, end, start, from + ",120," + z});
    };
    // The left window reaches from 900 to 2100 and the right one from 3500 to 4700. The lintels go
    // 500 past both sides of theirs. The sill bars start beyond the left window and end beyond the
    // right one, so each end has its own neighbour.
    const int lintel = bars("400", "2600", "2300"), beside = bars("400", "2600", "2400"), next = bars("3000", "5200", "2300"),
              sill = bars("400", "5200", "900"), higher = bars("400", "2600", "2500");
    const auto reach = [](int id) { return std::pair(std::lround(DrawnPoints(id)[0].x), std::lround(DrawnPoints(id)[1].x)); };
    const auto move = [](int id, const std::string& by) {
        play({"objects " + std::to_string(id), "action MoveTranslate", "push Move dia_move_clear", "set Move dx " + by,
              "push Move dia_move_apply", "push Move dia_move_ok"});
    };
    using Reach_t = std::pair<long, long>;
    move(left, "400");
    // Both ends go 400 along, and the length of 2200 stays. The row 100 above the head still
    // counts as belonging to the window, the one 200 above doesn't. Of the sill bars only the end
    // near the moved window follows.
    EXPECT_EQ(reach(lintel), Reach_t(800, 3000));
    EXPECT_EQ(reach(beside), Reach_t(800, 3000)) << "100 mm above its edge";
    EXPECT_EQ(reach(higher), Reach_t(400, 2600)) << "200 mm above it";
    EXPECT_EQ(reach(next), Reach_t(3000, 5200));
    EXPECT_EQ(reach(sill), Reach_t(800, 5200)) << "of both windows";
    play({"action Undo"});
    move(right, "600");
    EXPECT_EQ(reach(next), Reach_t(3600, 5800));
    EXPECT_EQ(reach(lintel), Reach_t(400, 2600));
    // The grid is made magnetic and then its first bay is widened from 6000 to 6300, which
    // stretches what is tied to it. The windows change their places, but the bars over them must
    // keep 2200, as a lintel doesn't get longer with the bay.
    play({"action Undo", "action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
          "push dia_grid_dialog grid_modify", "action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 6300 4*6000\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    for (const int one : {lintel, beside, next}) EXPECT_EQ(reach(one).second - reach(one).first, 2200) << "in another bay";
}

TEST_F(CastInPlace, TheWholeLintelGoesWithItsWindowThoughItsBarsReachIntoTheNextOne) {
    const int wall = Create("Panel", {"profile 2800*200"}, {"0,0,0", "8000,0,0", "8000,0,0"});
    std::vector<std::string> windows;
    std::vector<int> tops;
    // The windows are 1200 wide with 400 between them, and the upper bars reach 500 past each
    // side. Those of the first window therefore end at 3200, within the second one, which starts
    // at 3100. That is the doubtful end.
    for (const int from : {1500, 3100}) {
        const std::string left = std::to_string(from), right = std::to_string(from + 1200), before = std::to_string(from - 500),
                          behind = std::to_string(from + 1700);
        play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + left + ":-100:900;" + right + ":-100:900;" +
              right + ":-100:2200;" + left + ":-100:2200"});
        windows.push_back("objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL)));
        tops.push_back(Bars("500 -100 500", {before + ",-100,2800", behind + ",-100,2800", behind + ",-100,2800", before + ",-100,2800",
                                             before + ",100,2800"}));
        const std::string foot = left + ",-100,2200";
        Bars("500 -100 500", {foot, left + ",100,2200", left + ",100,2800", left + ",-100,2800", foot, foot, foot, right + ",-100,2200"});
    }
    // The first window goes 150 to the right, and both ends of its bars go with it, from 1000 and
    // 3200 to 1150 and 3350. The end that lies over the second window must not be held back by
    // that one.
    Move(windows[0], "dx 150");
    EXPECT_EQ(Reach(tops[0], &Vector_c::x), std::pair(1150L, 3350L));
    // Nothing has been undone, so the first row is still at 1150 to 3350. It has to stay there
    // while the second window takes its own bars 1500 along, though it leaves the place where they
    // overlapped.
    Move(windows[1], "dx 1500");
    EXPECT_EQ(Reach(tops[1], &Vector_c::x), std::pair(4100L, 6300L));
    EXPECT_EQ(Reach(tops[0], &Vector_c::x), std::pair(1150L, 3350L));
}

TEST_F(CastInPlace, BarsThatPassADoorKeepTheirLapsAndEndAtTheNextWindow) {
    const int wall = Create("Panel", {"profile 2700*240"}, {"0,0,0", "14000,0,0", "14000,0,0"});
    // `low` and `high` are the heights and `from` and `to` the places along the wall. The result
    // is a ready selection line and not an id, as openings are only selected for a move below.
    const auto opening = [&](const std::string& low, const std::string& high, const std::string& from, const std::string& to) {
        play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + from + ":-120:" + low + ';' + to +
              ":-120:" + low + ';' + to + ":-120:" + high + ';' + from + ":-120:" + high});
        return "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    };
    const std::string door = opening("0", "2010", "4000", "5010"), window = opening("2200", "2600", "9000", "10200");
    const auto bars = [](const std::string& from, const std::string& to) {
        const std::string start = from + ",-120,2010", end = to + ",-120,2010";
        return Bars("200 -120 1300", {start, end, end, start, from + ",-120,2700"});
    };
    // `first` and `second` lap by 600 beyond the door, `second` ends at the window's edge at 9000,
    // and `through` and `next` meet at 7500. The rows fill the height from 2010, the head of the
    // door, up to 2700.
    const int first = bars("0", "5900"), second = bars("5300", "9000"), through = bars("0", "7500"), next = bars("7500", "14000");
    using Reach_t = std::pair<long, long>;
    struct Case_s {
        std::string what, by;
        std::vector<Reach_t> expected;
    };
    // For the door's moves nothing may change, as the laps and meetings beside it would come
    // apart. Only `second` follows the window, by 600 and at its end alone. Each case is undone,
    // so the expected numbers all start from the drawing.
    for (const Case_s& one : {Case_s{door, "dx -600", {{0, 5900}, {5300, 9000}, {0, 7500}, {7500, 14000}}},
                              Case_s{door, "dx 300", {{0, 5900}, {5300, 9000}, {0, 7500}, {7500, 14000}}},
                              Case_s{window, "dx 600", {{0, 5900}, {5300, 9600}, {0, 7500}, {7500, 14000}}}}) {
        Move(one.what, one.by);
        std::vector<Reach_t> found;
        for (const int id : {first, second, through, next}) found.push_back(Reach(id, &Vector_c::x));
        EXPECT_EQ(found, one.expected) << one.what << ' ' << one.by;
        play({"action Undo"});
    }
}

TEST_F(CastInPlace, BarsThatLapBesideAnOpeningKeepTheirLapAndLieBesideEachOther) {
    const int slab =
        Create("Slab", {"profile 300", "position_depth Behind"}, {"0,0,0", "20000,0,0", "20000,14000,0", "0,14000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#9000:3000:0;11000:3000:0;11000:5000:0;9000:5000:0"});
    const std::string opening = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    // The corners are given whole, with their depth, because these rows run in both directions.
    // The last argument is where the row ends, its beginning being the first point of the bar.
    const auto bars = [](const std::string& from, const std::string& to, const std::string& lastOfRow) {
        return Bars("10000 0 -150", {from, to, to, from, lastOfRow});
    };
    // In each row two or three groups follow one another along x: beyond the opening with a lap of
    // 11050 - 10450 = 600, before it with laps of 9200 - 8500 = 700 and 11600 - 11000 = 600. The
    // last three groups run across, with rows from edge to edge of the opening, 9000 to 11000.
    const int first = bars("50,5000,-300", "11050,5000,-300", "50,8000,-300"),
              second = bars("10450,8000,-300", "19950,8000,-300", "10450,5000,-300"),
              left = bars("50,50,-300", "9200,50,-300", "50,3000,-300"), middle = bars("8500,50,-300", "11600,50,-300", "8500,3000,-300"),
              right = bars("11000,50,-300", "19950,50,-300", "11000,3000,-300"),
              before = bars("9000,50,-300", "9000,3000,-300", "11000,50,-300"),
              behind = bars("9000,5000,-300", "9000,9000,-300", "11000,5000,-300"),
              farther = bars("9000,8400,-300", "9000,13950,-300", "11000,8400,-300");
    using Reach_t = std::pair<long, long>;
    struct Case_s {
        bool isWhole;
        std::string by;
        Reach_t besideIt;
    };
    play({"view3d 0 90", opening, "action ZoomSelected"});
    // Two moves of the whole opening and two of its right side alone. `across` is where the sides
    // are afterwards, for instance 9000 to 12000 when the right one goes out by 1000.
    for (const auto& [isWhole, by, across] : {Case_s{true, "dx -300", {8700, 10700}}, Case_s{true, "dx 300", {9300, 11300}},
                                              Case_s{false, "dx -500", {9000, 10500}}, Case_s{false, "dx 1000", {9000, 12000}}}) {
        play({opening});
        if (!isWhole) play({"pick \"View_02 window_1\" 11000 3000 0", "pick \"View_02 window_1\" 11000 5000 0 1 8"});
        play({"action MoveTranslate", "push Move dia_move_clear", "set Move " + by, "push Move dia_move_apply", "push Move dia_move_ok"});
        for (const auto& [one, next, lap] : {std::tuple(first, second, 600), {left, middle, 700}, {middle, right, 600}})
            EXPECT_EQ(Reach(one, &Vector_c::x).second - Reach(next, &Vector_c::x).first, lap) << by;
        // The groups that run across fill the width of the opening. `farther` lies 3400 behind it,
        // but is in line with the two others, and goes along so that the rows still lie beside
        // each other.
        for (const int id : {before, behind, farther}) EXPECT_EQ(Reach(id, &Vector_c::x), across) << by;
        play({"action Undo"});
    }
    // The delete comes last and isn't undone. The bars that stopped at the opening would leave a
    // hole in the mat where concrete now is, so the text has to speak of them.
    printed.clear();
    play({opening, "action DeleteSelected"});
    EXPECT_NE(printed.find("Bars ended at the opening that you deleted"), printed.npos) << printed;
}

TEST_F(CastInPlace, RowsBesideAnOpeningLapWithAWiderOneAndGetWiderWithTheSlab) {
    // The wall stands under the slab, from -3000 to its underside at -200, around x = 5000. The
    // bars lap over it, from 4700 to 5300, which is 300 to each side.
    const int wall = Create("Panel", {"profile 2800*240"}, {"5000,0,-3000", "5000,8000,-3000", "5000,8000,-3000"}),
              slab = Create("Slab", {"profile 200", "position_depth Behind"},
                            {"-120,0,0", "10120,0,0", "10120,8000,0", "-120,8000,0", "-120,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#5600:2000:0;7600:2000:0;7600:5000:0;5600:5000:0"});
    const std::string opening = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto bars = [](const std::string& from, const std::string& to, const std::string& y, const std::string& last, const char* z) {
        const std::string start = from + ',' + y + ',' + z, end = to + ',' + y + ',' + z;
        return Bars("9000 0 -100", {start, end, end, start, from + ',' + last + ',' + z});
    };
    // `whole` fills the depth of the slab in one row. Its counterpart is made of two: `beside`
    // behind the opening, and `upToIt` before its left edge at 5600. Both have to keep their lap
    // with the single wider row.
    const int whole = bars("-120", "5300", "0", "8000", "-200"), beside = bars("4700", "10120", "5000", "8000", "-200"),
              upToIt = bars("4700", "5600", "2000", "5000", "-200"), top = bars("3500", "6500", "5000", "8000", "0");
    // The wall is moved to both sides and then the opening is. Each of these draws on one end of
    // some of the rows, and each is undone before the next.
    for (const auto& [what, by] :
         {std::pair("objects " + std::to_string(wall), "dx 150"), {"objects " + std::to_string(wall), "dx -300"}, {opening, "dx 300"}}) {
        Move(what, by);
        // Both laps were 5300 - 4700 = 600 and must come out so again. This fails if a row that
        // ends at the opening is treated apart from the one that lies next to it.
        for (const int id : {beside, upToIt}) EXPECT_EQ(Reach(whole, &Vector_c::x).second - Reach(id, &Vector_c::x).first, 600) << by;
        EXPECT_EQ(Reach(upToIt, &Vector_c::x).second, what == opening ? 5900 : 5600);
        play({"action Undo"});
    }
    play({"view3d 0 90", "objects " + std::to_string(slab), "action ZoomSelected", "pick \"View_02 window_1\" -120 8000 0",
          "pick \"View_02 window_1\" 10120 8000 0 1 8", "action MoveTranslate", "push Move dia_move_clear", "set Move dy 600",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    // The far edge of the slab goes from 8000 to 8600 by its two corners. The rows behind the
    // opening run from 5000 to the old edge and must fill the new strip, whether they lie at the
    // bottom or at the top.
    for (const int id : {beside, top}) EXPECT_EQ(Reach(id, &Vector_c::y), std::pair(5000L, 8600L));
}

TEST_F(CastInPlace, WhoDeletesADoorIsToldWhichBarsLayAlongIt) {
    const int wall = Create("Panel", {"profile 2700*240"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) +
          " posc#2000:-120:0;3000:-120:0;3000:-120:2100;2000:-120:2100"});
    const std::string door = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const Lines_t lintel{"1500,-120,2100", "3500,-120,2100", "3500,-120,2100", "1500,-120,2100", "1500,120,2100"};
    // A row of uprights that always begins at the end of the wall and ends where `last` says.
    // Ending at 2000 it stops at the door's edge; ending at 1500 it lies 500 clear of it.
    const auto upright = [](const std::string& last) {
        return Lines_t{"0,-120,0", "0,-120,2700", "0,-120,2700", "0,-120,0", last + ",-120,0"};
    };
    // In the second case nothing was lost with the door, so its words would be noise. The bars are
    // drawn anew for each case and removed after the undo, so that one row can't cause the message
    // of another.
    for (const auto& [points, isTold] : {std::pair(upright("2000"), true), {upright("1500"), false}, {lintel, true}}) {
        const int bars = Bars("500 -120 500", points);
        printed.clear();
        play({door, "action DeleteSelected"});
        EXPECT_EQ(printed.find("or lay along it") != printed.npos, isTold) << points.back() << printed;
        play({"action Undo", "objects " + std::to_string(bars), "action DeleteSelected"});
    }
}

TEST_F(CastInPlace, BarsBesideADoorThatReachIntoTheSlabGoWithTheTopOfTheirWall) {
    const int wall = Create("Panel", {"profile 2700*300"}, {"0,0,0", "12000,0,0", "12000,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) +
          " posc#6000:-150:0;9000:-150:0;9000:-150:2300;6000:-150:2300"});
    // The bars reach 250 above the wall, to 2950, as they are to stand in a slab that isn't there.
    // Two rows go from the end of the wall to the door's edge at 6000, and the lintel fills the
    // door's width from its head at 2300.
    const int bent = Bars("2000 -150 1500", {"0,-150,0", "0,-150,2950", "0,550,2950", "0,550,2950", "0,-150,0", "6000,-150,0"}),
              straight = Bars("2000 150 1500", {"0,150,0", "0,150,2950", "0,150,2950", "0,150,0", "6000,150,0"}),
              lintel = Bars("2000 -150 1500",
                            {"6000,-150,2300", "6000,-150,2950", "6000,550,2950", "6000,550,2950", "6000,-150,2300", "9000,-150,2300"});
    Change("Panel", wall, {"profile 3200*300"});
    // The wall rises from 2700 to 3200, and the upper ends go with it by 500 to 3450. The lower
    // ends tell the two sorts apart: at the floor they stay 0, over the door 2300, as the door
    // doesn't move.
    for (const int id : {bent, straight, lintel}) EXPECT_EQ(Reach(id, &Vector_c::z), std::pair(id == lintel ? 2300L : 0L, 3450L));
}

TEST_F(CastInPlace, RowsOfBarsBeginWhereTheNextOneEndsThoughTheOpeningBesideThemMoves) {
    const int slab =
        Create("Slab", {"profile 200", "position_depth Behind"}, {"4000,0,0", "15000,0,0", "15000,10000,0", "4000,10000,0", "4000,0,0"});
    const auto opening = [&](const std::string& from, const std::string& to) {
        play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#6000:" + from + ":0;12500:" + from +
              ":0;12500:" + to + ":0;6000:" + to + ":0"});
        return "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    };
    // The pool and the hatch leave a strip between them from 7500 to 8000. One row runs along it
    // and one across it, and the two rows before the pool meet at 1650, where there is no edge at
    // all.
    const std::string pool = opening("2500", "7500"), hatch = opening("8000", "9000");
    const auto rows = [](const std::string& from, const std::string& to) {
        return Bars("15000 1000 -100", {"4000," + from + ",-200", "15000," + from + ",-200", "15000," + from + ",-200",
                                        "4000," + from + ",-200", "4000," + to + ",-200"});
    };
    const int outer = rows("0", "1650"), inner = rows("1650", "2500"), strip = rows("7500", "8000"),
              across = Bars("15000 1000 -100", {"6000,7500,-200", "6000,8000,-200", "6000,8000,-200", "6000,7500,-200", "12500,7500,-200"});
    const auto found = [&] {
        std::vector<std::pair<long, long>> all;
        for (const int id : {outer, inner, strip, across}) all.push_back(Reach(id, &Vector_c::y));
        return all;
    };
    using Reaches_t = std::vector<std::pair<long, long>>;
    // The side to which the cover is laid is kept aside, since the strip is about to shrink to
    // nothing. From a row without width that direction can't be found again by its points.
    const Vector_c up = model::store::Db().Get<db_rebar_s>(strip)->up;
    Move(pool, "dy 500");  // the strip has no room for its bars
    // The pool now ends at 8000, where the hatch begins. The rows in the strip lie on one line
    // there and are kept, so that they can open up again. The meeting at 1650 stays and only the
    // inner row grows, to 3000.
    EXPECT_EQ(found(), (Reaches_t{{0, 1650}, {1650, 3000}, {8000, 8000}, {8000, 8000}}));
    Move(hatch, "dy 300");
    // These moves build on each other without undo. The hatch makes 300 of room, and the collapsed
    // rows take it, from 8000 to 8300; when the pool goes back they widen to 7500.
    EXPECT_EQ(found(), (Reaches_t{{0, 1650}, {1650, 3000}, {8000, 8300}, {8000, 8300}}));
    Move(pool, "dy -500");
    EXPECT_EQ(found(), (Reaches_t{{0, 1650}, {1650, 2500}, {7500, 8300}, {7500, 8300}}));
    EXPECT_EQ(model::store::Db().Get<db_rebar_s>(strip)->up, up) << "they have their cover on the same side";
}

TEST_F(CastInPlace, HolesUnderTheCeilingStayThereWhenTheStoreyGetsDeeper) {
    // The wall ends at 2800 under the slab, whose top is at 3000. Of the four holes one is a door,
    // one a window, one lies 50 under the ceiling and one goes right up to it.
    const int wall = Create("Panel", {"profile 2800*250"}, {"0,0,0", "9000,0,0", "9000,0,0"});
    Create("Slab", {"profile 200", "position_depth Behind"},
           {"0,-125,3000", "9000,-125,3000", "9000,4000,3000", "0,4000,3000", "0,-125,3000"});
    std::vector<int> holes;
    for (const auto& [from, low, high] :
         {std::tuple("1000", "0", "2010"), {"3000", "900", "2300"}, {"5000", "2500", "2750"}, {"7000", "2300", "2800"}}) {
        // Each half holds the place along the wall and the face at -125, and the height is put
        // behind it for each corner. The text is turned into a number and back only to add the
        // width of 400.
        const std::string left = std::string(from) + ":-125:", right = std::to_string(std::stoi(from) + 400) + ":-125:";
        play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#" + left + low + ';' + right + low + ';' +
              right + high + ';' + left + high});
        holes.push_back(models().db_last_object_id(DB_ANTIMATERIAL));
    }
    // First a grid line is given the height of the slab, then the grid is made magnetic, and only
    // then does the line rise by 300. Were it magnetic from the beginning, the first step might
    // already shift the model.
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"0 3000\"", "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify", "action SelectAll", "set dia_grid_dialog chkbutMagnetic_1 1",
          "push dia_grid_dialog grid_modify", "action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"0 3300\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    std::vector<std::pair<long, long>> found;
    for (const int id : holes) {
        geometry::Extrema_c box;
        models().GetExtrema(id, 3, box);
        found.emplace_back(std::lround(box.min.z), std::lround(box.max.z));
    }
    // Door and window keep their heights above the floor. The two upper holes go up by the full
    // 300, so that the pipes which they are for still run as far below the ceiling, which is now
    // at 3100.
    EXPECT_EQ(found, (std::vector<std::pair<long, long>>{{0, 2010}, {900, 2300}, {2800, 3050}, {2600, 3100}}));
}

TEST_F(CastInPlace, StartersAtTheEdgeOfASlabGoWithTheirWallAndStandSquareToIt) {
    Create("Slab", {"profile 300", "position_depth Behind"}, {"1000,0,0", "6000,0,0", "6000,5000,0", "1000,5000,0", "1000,0,0"});
    // The foot lies in the slab from 4200 to the edge at 5000, and the leg rises there on the
    // outer face of the wall to come, which is 250 thick around 4875.
    const int starters =
        Bars("3500 2500 0", {"1000,4200,-300", "1000,5000,-300", "1000,5000,600", "1000,5000,600", "1000,5000,-300", "6000,5000,-300"});
    const int wall = Create("Panel", {"profile 2500*250"}, {"1000,4875,0", "6000,4875,0", "6000,4875,0"});
    Move("objects " + std::to_string(wall), "dy -500");
    // Compares the given points one by one with what is stored. at() fails loudly if the shape has
    // fewer points than expected.
    const auto expect = [&](const std::vector<Vector_c>& points) {
        constexpr double tolerance = 4;  // a trapezoid has been in between
        const std::vector<Vector_c> found = DrawnPoints(starters);
        for (size_t i = 0; i < points.size(); ++i)
            EXPECT_LT(geometry::Distance(found.at(i), points[i]), tolerance) << i << ' ' << found[i].x;
    };
    // The wall went 500 inwards and the starters with it, as a whole: the foot from 4200 to 3700
    // and the leg from 5000 to 4500. The edge of the slab, on which they were drawn, has not
    // moved.
    expect({{1000, 3700, -300}, {1000, 4500, -300}, {1000, 4500, 600}});
    play({"action Undo", "view3d 0 90"});
    const std::string slab = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    // The two left corners are moved one after the other, so for a while that side of the slab is
    // slanting. The row must neither lean with it nor follow it, since the wall still begins at
    // 1000.
    for (const char* const corner : {"1000 0 0", "1000 5000 0"}) {
        play({slab, "action ZoomSelected"});
        Move(std::string("pick \"View_02 window_1\" ") + corner, "dx -1000");
    }
    expect({{1000, 4200, -300}, {1000, 5000, -300}, {1000, 5000, 600}});  // the wall isn't longer yet
    play({"objects " + std::to_string(wall), "action ZoomSelected"});
    // Now the end of the wall goes to 0 as well, and only this brings the row there. The foot has
    // to keep its 800 and stand square to the wall in spite of the detour.
    Move("pick \"View_02 window_1\" 1000 4875 0", "dx -1000");
    expect({{0, 4200, -300}, {0, 5000, -300}, {0, 5000, 600}});
}

TEST_F(CastInPlace, StartersGoWithTheWallThatHoldsTheirWholeRow) {
    Create("Slab", {"profile 500", "position_depth Behind"}, {"-500,-500,0", "12500,-500,0", "12500,6500,0", "-500,6500,0", "-500,-500,0"});
    // The long wall has its faces at -120 and 120, and the cross wall begins at 120. The starters
    // of the latter thus begin right at the face of the former, and their first bar touches both.
    const int wall = Create("Panel", {"profile 2700*240"}, {"-120,0,0", "12120,0,0", "12120,0,0"}),
              cross = Create("Panel", {"profile 2700*240"}, {"6000,120,0", "6000,5880,0", "6000,5880,0"});
    const int starters = Bars("9000 3000 -250", {"5880,120,-450", "5880,120,700", "5880,120,700", "5880,120,0", "5880,5880,0"});
    play({"objects " + std::to_string(cross), "action MoveTranslate", "push Move dia_move_clear", "set Move dx 600",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    // The cross wall moved by 600, from a face at 5880 to one at 6480. In y the row must go on
    // beginning at 120: the long wall touches only its first bar and has not moved.
    EXPECT_NEAR(DrawnPoints(starters)[0].x, 6480, 0.1);
    EXPECT_NEAR(DrawnPoints(starters)[0].y, 120, 0.1);

    // A third wall is added for the opposite doubt. The row on the far face of the long wall
    // begins where this one does, but only the long wall runs along the whole of it.
    Create("Panel", {"profile 2700*240"}, {"0,120,0", "0,5880,0", "0,5880,0"});  // begins where the row does
    const int row = Bars("9000 3000 -250", {"-120,120,-450", "-120,120,700", "-120,120,700", "-120,120,0", "12120,120,0"});
    using Reach_t = std::pair<long, long>;
    // The face at 120 goes to 20 with the wall and, after the undo, to 150 when the wall gets 300
    // thick. In both cases beginning and end must go together, or the row would lie askew.
    Move("objects " + std::to_string(wall), "dy -100");
    EXPECT_EQ(Reach(row, &Vector_c::y), Reach_t(20, 20));
    play({"action Undo"});
    Change("Panel", wall, {"profile 2700*300"});
    EXPECT_EQ(Reach(row, &Vector_c::y), Reach_t(150, 150));
}

TEST_F(CastInPlace, StartersKeepToWhatAllConcreteAroundThemHasInCommon) {
    const int lower = Create("Panel", {"profile 2800*240"}, {"0,0,0", "0,6000,0", "0,6000,0"});
    Create("Slab", {"profile 200", "position_depth Behind"},
           {"-120,0,3000", "6000,0,3000", "6000,6000,3000", "-120,6000,3000", "-120,0,3000"});
    const int upper = Create("Panel", {"profile 2600*240"}, {"0,0,3000", "0,6000,3000", "0,6000,3000"});
    // The ids and the way are put into a text that the returned function holds by value. It runs
    // long after this call has ended, when `walls` is gone.
    const auto by = [](const Ids_t& walls, const std::string& way) {
        std::string objects = "objects";
        for (const int wall : walls) objects += ' ' + std::to_string(wall);
        return [objects, way] { Move(objects, way); };
    };
    const auto thick = [](int wall, const char* profile) { return [=] { Change("Panel", wall, {profile}); }; };
    // The same bars are given to the slab, to the lower wall and to the upper wall in turn. What
    // they follow must depend on the concrete around them and not on which of the three was
    // picked.
    for (const char* const owner : {"6000 6000 2900", "-120 3000 1500", "-120 3000 4500"}) {
        std::array<int, 2> rows{};
        for (const auto& [row, x] : {std::pair(0, "-120"), {1, "120"}}) {
            const std::string foot = std::string(x) + ",0,2500", head = std::string(x) + ",0,3700";
            // From 2500 to 3700 a bar stands in the lower wall, which ends at 2800, in the slab up
            // to 3000 and in the upper wall beyond. There is one row on each face of the walls,
            // which are both 240 thick.
            rows[size_t(row)] = Bars(owner, {foot, head, head, foot, std::string(x) + ",6000,2500"});
        }
        struct Case_s {
            std::vector<std::function<void()>> steps;
            std::pair<long, long> at;
            bool isTold = false, isFartherInside = false;
        };
        for (const auto& [steps, at, isTold, isFartherInside] :
             {Case_s{{thick(upper, "profile 2600*180")}, {-90, 90}}, Case_s{{thick(upper, "profile 2600*300")}, {-120, 120}},
              Case_s{{by({upper}, "dx 100")}, {-20, 120}, false, true},
              Case_s{{by({upper}, "dx 100"), by({lower}, "dx 100")}, {-20, 220}, false, true},
              Case_s{{by({lower, upper}, "dx 600")}, {480, 720}},
              Case_s{{by({lower}, "dx 600"), by({upper}, "dx 600")}, {480, 720}, true}}) {
            printed.clear();
            for (const auto& step : steps) step();
            const auto x = [&](int row) { return Reach(row, &Vector_c::x); };
            // A row is upright and level, so its beginning and end have the same x, and each
            // expected number is used twice.
            EXPECT_EQ(std::pair(x(rows[0]), x(rows[1])), std::pair(std::pair(at.first, at.first), std::pair(at.second, at.second)))
                << owner;
            EXPECT_EQ(printed.find("less concrete around them") != printed.npos, isTold) << owner << ' ' << at.first << printed;
            EXPECT_EQ(printed.find("farther inside a wall") != printed.npos, isFartherInside) << owner << ' ' << at.first << printed;
            // As many undos as there were steps, so that the next case starts with both walls at 0
            // and 240 thick.
            for (size_t i = 0; i < steps.size(); ++i) play({"action Undo"});
        }
    }
}

TEST_F(CastInPlace, StartersFromTheCornerOfAWallStayInLine) {
    // Footing and wall share the line with its corner at 6000,0. The starters stand on the outer
    // face of the second leg and begin at the outer corner, 6120,-120, which belongs to the first
    // leg just as well.
    const Lines_t line{"0,0,0", "6000,0,0", "6000,5000,0", "6000,5000,0"};
    Create("StripFooting", {"profile 400*800"}, line);
    const int wall = Create("Panel", {"profile 2800*240"}, line),
              starters = Bars("3000 -400 -200", {"6120,-120,-400", "6120,-120,700", "6120,-120,700", "6120,-120,-400", "6120,5000,-400"});
    Move("objects " + std::to_string(wall), "dx 100");
    EXPECT_EQ(Reach(starters, &Vector_c::x), std::pair(6220L, 6220L));
    play({"action Undo"});
    Change("Panel", wall, {"profile 2800*180"});
    EXPECT_EQ(Reach(starters, &Vector_c::x), std::pair(6090L, 6090L));
    // At 180 thick the outer faces are 90 from the axes. The corner goes to 6090,-90, while the
    // other end of the row stays at 5000, the end of the wall. A row whose two ends followed
    // different legs would no longer have one x.
    EXPECT_EQ(Reach(starters, &Vector_c::y), std::pair(-90L, 5000L));
}

TEST_F(CastInPlace, WhoMovesASlabFromUnderAWallIsToldWhichStartersStandBesideItsEdge) {
    // The outline has a notch: for x above 3000 the slab ends at y = 3000, to the left it goes on
    // to 6000. The wall stands along that shorter edge, with its faces at 2760 and 3000.
    const int slab = Create("Slab", {"profile 300", "position_depth Behind"},
                            {"0,0,0", "6000,0,0", "6000,3000,0", "3000,3000,0", "3000,6000,0", "0,6000,0", "0,0,0"});
    Bars("0 6000 -100", {"3000,2760,-300", "3000,2760,700", "3000,2760,700", "3000,2760,-300", "6000,2760,-300"});
    Create("Panel", {"profile 2600*240"}, {"3000,2880,0", "6000,2880,0", "6000,2880,0"});
    // By -500 the edge gets to 2500 and leaves both the starters at 2760 and the wall without
    // concrete below. By +500 it only moves farther beyond them, so there is nothing to tell.
    for (const auto& [by, isTold] : {std::pair("dy -500", true), {"dy 500", false}}) {
        printed.clear();
        Move("objects " + std::to_string(slab), by);
        EXPECT_EQ(printed.find("less concrete around them") != printed.npos, isTold) << printed;
        play({"action Undo"});
    }
}

TEST_F(CastInPlace, StartersStayInTheirWallThoughTheyBeginInTheNextFootingAndWhicheverMoves) {
    // The two footings meet in a T. The first bar stands at y = 120, in the main footing that
    // reaches to 400, while the rest of the row stands in the second one.
    const int main = Create("StripFooting", {"profile 400*800"}, {"-400,0,0", "12400,0,0", "12400,0,0"});
    Create("StripFooting", {"profile 400*800"}, {"6000,400,0", "6000,6000,0", "6000,6000,0"});
    Create("Panel", {"profile 2800*240"}, {"-120,0,0", "12120,0,0", "12120,0,0"});
    const int cross = Create("Panel", {"profile 2800*240"}, {"6000,120,0", "6000,6000,0", "6000,6000,0"}),
              starters = Bars("1000 -400 -200", {"5880,120,-400", "5880,120,700", "5880,120,700", "5880,120,-400", "5880,6000,-400"});
    using Reach_t = std::pair<long, long>;
    // Tells where the row has to be in all three directions and then undoes the change. In y it is
    // 120 to 6000 each time, so that the row keeps its length whichever part is changed.
    const auto expect = [&](Reach_t x, Reach_t z) {
        EXPECT_EQ(Reach(starters, &Vector_c::x), x);
        EXPECT_EQ(Reach(starters, &Vector_c::y), Reach_t(120, 6000));
        EXPECT_EQ(Reach(starters, &Vector_c::z), z);
        play({"action Undo"});
    };
    Move("objects " + std::to_string(cross), "dx 150");
    expect({6030, 6030}, {-400, 700});
    Change("Panel", cross, {"profile 2800*200"});
    expect({5900, 5900}, {-400, 700});
    // The main footing moves along its own length, under the first bar, and the row must not be
    // drawn after it. When it is lowered by 50, however, the feet go down to -450 while the tips
    // stay at 700 in the wall.
    Move("objects " + std::to_string(main), "dx 100");
    expect({5880, 5880}, {-400, 700});
    Move("objects " + std::to_string(main), "dz -50");
    expect({5880, 5880}, {-450, 700});
}

TEST_F(CastInPlace, WhoDeletesAWallButNotItsStartersIsTold) {
    // The starters belong to the footing, which is the part that is picked for them, but stand in
    // the wall's face at -100. The third wall begins behind that wall and holds none of them.
    const int footing = Create("StripFooting", {"profile 400*600"}, {"0,0,0", "6000,0,0", "6000,0,0"}),
              wall = Create("Panel", {"profile 2600*200"}, {"0,0,0", "6000,0,0", "6000,0,0"}),
              beside = Create("Panel", {"profile 2600*200"}, {"3000,100,0", "3000,3000,0", "3000,3000,0"});
    const int starters = Bars("5000 -300 -200", {"0,-100,-400", "0,-100,700", "0,-100,700", "0,-100,-400", "6000,-100,-400"});
    // Deletes and undoes in one go and then looks at what was said. The undo leaves all four
    // objects in place for the next question.
    const auto isTold = [](const Ids_t& deleted) {
        std::string objects = "objects";
        for (const int id : deleted) objects += ' ' + std::to_string(id);
        printed.clear();
        play({objects, "action DeleteSelected", "action Undo"});
        return printed.find("Bars of other parts stood in what you deleted") != printed.npos;
    };
    // Without the wall the starters stick out of the footing for nothing. There is nothing to say
    // if a wall goes that held none, if the starters go with their wall, or if the footing to
    // which they belong goes as well.
    EXPECT_TRUE(isTold({wall}));
    EXPECT_FALSE(isTold({beside}));
    EXPECT_FALSE(isTold({wall, starters}));
    EXPECT_FALSE(isTold({wall, footing}));
}

TEST_F(CastInPlace, BarsInAnOpeningAreNamedWhenThePartThatHasCutItIsDeleted) {
    Create("Panel", {"profile 2600*300"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    Bars("3000 0 2600", {"2500,-150,0", "2500,-150,2600", "2500,-150,2600", "2500,-150,0", "2600,-150,0"});
    const int pipe = Create("Beam", {"profile D300", "position_depth Middle"}, {"2500,-1500,500", "2500,1500,500"});
    // The first pick is the part to be cut and the second the one that cuts. The pipe of 300 goes
    // through the wall at a height of 500, around x = 2500, where the first bar stands.
    play({"action CutWithPart", "pick \"View_01 window_1\" 4000 0 2600", "pick \"View_01 window_1\" 2500 -1500 500", "action Interrupt"});
    printed.clear();
    play({"objects " + std::to_string(pipe), "action DeleteSelected"});
    // While the pipe was there the bars ran into it; without it they stand free in its hole. The
    // other text, which proposes to delete bars, must not come, since the bars belong to a wall
    // that stays.
    EXPECT_NE(printed.find("Bars stand in the opening"), printed.npos) << printed;
    EXPECT_EQ(printed.find("Delete them"), printed.npos) << printed;
}

TEST_F(CastInPlace, AClickOnThePartThatHasCutAWallMeansThePartAndNotItsCut) {
    const int wall = Create("Panel", {"profile 3200*300", "position_plane Left"}, {"300,0,0", "300,5000,0", "300,5000,0"});
    const int pipe = Create("Beam", {"profile D300", "position_depth Middle"}, {"-50,1200,800", "350,1200,800"});
    // The view looks at the wall from its left side, where the pipe sticks out at -50. The first
    // pick is on the bare wall, the second on the pipe. The doubled interrupt leaves the command
    // for good.
    play({"view3d -90 0", "action CutWithPart", "pick \"View_02 window_1\" 0 200 200", "pick \"View_02 window_1\" -50 1200 800",
          "action Interrupt", "action Interrupt"});
    const int cut = models().db_last_object_id(DB_ANTIMATERIAL);
    play({"pick \"View_02 window_1\" -50 1200 800", "action DeleteSelected"});
    // The end of the pipe and the cut that it made cover the same place on the screen. That the
    // cut is still known and the pipe isn't shows which of them the click has taken.
    EXPECT_TRUE(models().IsKnownObject(wall) && models().IsKnownObject(cut));
    EXPECT_FALSE(models().IsKnownObject(pipe));
}

TEST_F(CastInPlace, ShortLegsAtAHatchKeepTheirLengthThoughTheyEndNearTheEdgeOfTheSlab) {
    // The legs run from the hatch's edge at 650 back to 150, so that their free ends are 150 from
    // the edge of the slab. That edge is nearer to the ends than the hatch is.
    const int slab = Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,0", "6000,0,0", "6000,5000,0", "0,5000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#650:2000:0;1650:2000:0;1650:3000:0;650:3000:0"});
    const int hatch = models().db_last_object_id(DB_ANTIMATERIAL),
              bars = Bars("4000 3000 0",
                          {"150,2000,-200", "650,2000,-200", "650,2000,0", "150,2000,0", "150,2000,0", "650,2000,-200", "650,3000,-200"});
    Move("objects " + std::to_string(hatch), "dx 300");
    // Moved by 300, the bars go from 150 and 650 to 450 and 950. If the free ends held on to the
    // slab's edge, the legs would be 800 long instead of 500.
    EXPECT_EQ(Reach(bars, &Vector_c::x), std::pair(450L, 950L));
}

TEST_F(CastInPlace, EachEndOfAStarterBelongsToTheConcreteInWhichItLies) {
    const auto number = [](int id) { return std::to_string(id); };
    const int footing = Create("StripFooting", {"profile 400*600"}, {"0,0,0", "6000,0,0", "6000,0,0"}),
              lower = Create("Panel", {"profile 2600*200"}, {"0,0,0", "6000,0,0", "6000,0,0"}),
              upper = Create("Panel", {"profile 2600*200"}, {"0,0,2800", "6000,0,2800", "6000,0,2800"}),
              slab = Create("Slab", {"profile 200", "position_depth Behind"},
                            {"0,-100,2800", "6000,-100,2800", "6000,4000,2800", "0,4000,2800", "0,-100,2800"});
    // The doors are as wide and stand at the same place in both walls, from 2000 to 3000. They
    // reach 50 below the foot of their wall, so their lower edge doesn't count as one within the
    // concrete.
    const auto opening = [&](int wall, const std::string& low, const std::string& high) {
        play({"run acmd_create_cut_with_polygon \"\" obj#" + number(wall) + " posc#2000:-150:" + low + ";3000:-150:" + low +
              ";3000:-150:" + high + ";2000:-150:" + high});
        return "objects " + number(models().db_last_object_id(DB_ANTIMATERIAL));
    };
    const std::string door = opening(lower, "-50", "2100"), upperDoor = opening(upper, "2750", "4900");
    // The starters of the footing end at the lower door. `left` and `right` stand in three parts,
    // from 2100 in the lower wall through the slab to 3300 in the upper one, and they lie beside
    // both doors at once.
    const int ofFooting =
                  Bars("5000 -300 -200", {"0,150,-400", "0,-100,-400", "0,-100,700", "0,-100,700", "0,-100,-400", "2000,-100,-400"}),
              left = Bars("500 -100 1000", {"0,-100,2100", "0,-100,3300", "0,-100,3300", "0,-100,2100", "2000,-100,2100"}),
              right = Bars("500 -100 1000", {"3000,-100,2100", "3000,-100,3300", "3000,-100,3300", "3000,-100,2100", "6000,-100,2100"});
    using Reach_t = std::pair<long, long>;
    struct Case_s {
        // `steps` is how many undos take the change back. It is 1 unless given, and 3 for the
        // cases in which a wall, the slab and the other wall are changed one after the other.
        std::string what;
        std::function<void()> change;
        Reach_t ofFooting, left, right, heights;
        int steps = 1;
    };
    const auto height = [&](int wall, const char* size) { Change("Panel", wall, {std::string("profile ") + size}); };
    // Only the footing's starters go with the lower door, to 2500, though the other rows end at
    // the same x. The upper door moves those by -300, on both of its sides. A lower head of the
    // door changes no row at all.
    for (const Case_s& one :
         {Case_s{"the lower door by 500", [&] { Move(door, "dx 500"); }, {0, 2500}, {0, 2000}, {3000, 6000}, {2100, 3300}},
          Case_s{"the upper door by -300", [&] { Move(upperDoor, "dx -300"); }, {0, 2000}, {0, 1700}, {2700, 6000}, {2100, 3300}},
          Case_s{"a lower head", [&] { Move(door, "dz -200"); }, {0, 2000}, {0, 2000}, {3000, 6000}, {2100, 3300}},
          Case_s{"a thicker floor, and so a lower wall",
                 [&] { Change("Slab", slab, {"profile 300"}); },
                 {0, 2000},
                 {0, 2000},
                 {3000, 6000},
                 {2000, 3300}},
          Case_s{"a higher storey, from below",
                 [&] {
                     height(lower, "3200*200");
                     Raise(slab, "600");
                     Raise(upper, "600");
                 },
                 {0, 2000},
                 {0, 2000},
                 {3000, 6000},
                 {2700, 3900},
                 3},
          Case_s{"a higher storey, from above",
                 [&] {
                     Raise(upper, "100");
                     Raise(slab, "100");
                     height(lower, "2700*200");
                 },
                 {0, 2000},
                 {0, 2000},
                 {3000, 6000},
                 {2200, 3400},
                 3}}) {
        one.change();
        EXPECT_EQ(Reach(ofFooting, &Vector_c::x), one.ofFooting) << one.what << " on footing " << footing;
        EXPECT_EQ(Reach(left, &Vector_c::x), one.left) << one.what;
        EXPECT_EQ(Reach(right, &Vector_c::x), one.right) << one.what;
        // A floor of 300 lowers the wall under it to 2500, and the lower ends go from 2100 to 2000
        // while the upper ones stay at 3300. In a higher storey both ends rise by the same
        // distance, 600 or 100, in whichever order the three parts are changed.
        for (const int id : {left, right}) EXPECT_EQ(Reach(id, &Vector_c::z), one.heights) << one.what;
        for (int i = 0; i < one.steps; ++i) play({"action Undo"});
    }
}

TEST_F(CastInPlace, StartersOfAnUpperWallStayBesideItsDoorWhenTheLowerOneMoves) {
    const int lower = Create("Panel", {"profile 2800*240"}, {"0,0,0", "9000,0,0", "9000,0,0"}),
              upper = Create("Panel", {"profile 2600*240"}, {"0,0,2800", "9000,0,2800", "9000,0,2800"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(upper) +
          " posc#2000:-120:2800;3000:-120:2800;3000:-120:4900;2000:-120:4900"});
    // The row starts at the common end of both walls and ends at the upper wall's door, at 2000.
    // The bars reach 700 down into the lower wall and as far up from 2800.
    const int starters = Bars("5000 -120 4000", {"0,-120,2100", "0,-120,3500", "0,-120,3500", "0,-120,2800", "2000,-120,2800"});
    Move("objects " + std::to_string(lower), "dx 100");
    // The lower wall takes its end 100 along and with it the beginning of the row. The other end
    // is held by the door above, which hasn't moved, so the row gets 100 shorter.
    EXPECT_EQ(Reach(starters, &Vector_c::x), std::pair(100L, 2000L));
}

TEST_F(CastInPlace, ALintelsCageGoesWithItsDoorAsOne) {
    const int wall = Create("Panel", {"profile 2600*200"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) +
          " posc#2000:-150:-50;3000:-150:-50;3000:-150:2100;2000:-150:2100"});
    const std::string door = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto along = [](const std::string& z) {
        return Bars("500 -100 1000", {"1500,-100," + z, "3500,-100," + z, "3500,-100," + z, "1500,-100," + z, "1500,100," + z});
    };
    const int bottom = along("2100"), top = along("2600");
    // The hooks are set in the dialog before the stirrups are drawn. Bars leaves these two fields
    // alone, so they hold for the group that it draws next.
    play({"action RebarGroupProperties", "set rebar_group optMnuStartHook \"Hook of 135°\"",
          "set rebar_group optMnuEndHook \"Hook of 135°\"", "push rebar_group apply"});
    printed.clear();
    // Stirrups from the head of the door at 2100 up to 2600, between the two layers of long bars
    // and over a range from 1800 to 3200, 200 more than the door on each side. They are drawn
    // last, as the hooks are meant for them only.
    const int stirrups = Bars("500 -100 1000", {"1800,-100,2100", "1800,100,2100", "1800,100,2600", "1800,-100,2600", "1800,-100,2100",
                                                "1800,-100,2100", "1800,-100,2100", "3200,-100,2100"});
    EXPECT_EQ(printed.find("stand in the opening"), printed.npos) << "their hooks turn above it: " << printed;
    Move(door, "dx 500");
    using Reach_t = std::pair<long, long>;
    // The three groups go by the same 500. Bars and stirrups lie to different lengths past the
    // door, 500 and 200, so the cage would come apart if any of them took only its nearer end
    // along.
    for (const int id : {bottom, top}) EXPECT_EQ(Reach(id, &Vector_c::x), Reach_t(2000, 4000));
    EXPECT_EQ(Reach(stirrups, &Vector_c::x), Reach_t(2300, 3700));
}

TEST_F(CastInPlace, TheBeginningOfARangeIsMovedWhereACornerOfItsBarsLies) {
    Create("StripFooting", {"profile 400*600"}, {"0,0,0", "6000,0,0", "6000,0,0"});
    const int starters =
        Bars("5000 -300 -200", {"2000,150,-400", "2000,-100,-400", "2000,-100,700", "2000,-100,700", "2000,-100,-400", "5000,-100,-400"});
    // The first pick selects the group on one of its bars, the second one takes a single point of
    // it. At 2000,-100,-400 the bend of the bar and the beginning of the range coincide.
    play({"view3d 0 0", "pick \"View_02 window_1\" 2000 -100 500"});
    Move("pick \"View_02 window_1\" 2000 -100 -400", "dx 500");
    // All three points of the shape have moved by 500, and the bar is still upright in its plane.
    // Had the pick been taken for the bend alone, only the middle point would have changed.
    EXPECT_EQ(DrawnPoints(starters), (std::vector<Vector_c>{{2500, 150, -400}, {2500, -100, -400}, {2500, -100, 700}}));
}

TEST_F(CastInPlace, ACopiedWallHasStartersWhereItStandsOnConcrete) {
    const int raft = Create("Slab", {"profile 500", "position_depth Behind"},
                            {"-500,-500,0", "9500,-500,0", "9500,6500,0", "-500,6500,0", "-500,-500,0"});
    const int wall = Create("Panel", {"profile 2700*240"}, {"0,0,0", "0,6000,0", "0,6000,0"});
    // The starters belong to the raft, which is picked for them at its side, and stand on the
    // wall's face at -120. A copy of the wall alone therefore doesn't contain them by itself.
    Bars("3000 3000 -250", {"-120,0,-450", "-120,0,700", "-120,0,700", "-120,0,0", "-120,6000,0"});
    // Sets a copy by dx and dz and then lets `by` overrule one of them, so that nothing is left
    // from the copy before. It returns the ids of all groups of bars in the model, in which the
    // new ones come last.
    const auto copy = [&](const std::string& what, const std::string& by, const std::string& up = "0") {
        play({"objects " + what, "action CopyTranslate", "set Copy no_of_copies 1", "set Copy dx 0", "set Copy dz " + up, "set Copy " + by,
              "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
        return productmodel::Structural().ObjectIds(DB_REBAR);
    };
    const Ids_t all = copy(std::to_string(wall), "dx 3000");
    ASSERT_EQ(all.size(), 2);
    // 3000 to the right of -120 is 2880, and the depth of -450 in the raft is the same. That the
    // raft lists both groups shows that the new one belongs to it like the first.
    EXPECT_EQ(DrawnPoints(all[1])[0], (Vector_c{2880, 0, -450}));
    EXPECT_EQ(models().GetRebars(raft), all);
    drive::Answer("Objects outside", 1);
    EXPECT_EQ(copy(std::to_string(wall), "dz 6000").size(), 2) << "up there nothing is below it";
    // The wall and its starters are selected together here. One group more is right, two would
    // mean that the bars were copied once by the selection and once more for the wall.
    EXPECT_EQ(copy(std::to_string(wall) + ' ' + std::to_string(all[0]), "dx 6000").size(), 3) << "with those that were selected, too";
    Create("Slab", {"profile 200", "position_depth Behind"},
           {"-500,-500,3000", "9500,-500,3000", "9500,6500,3000", "-500,6500,3000", "-500,-500,3000"});
    // The copy stands on a slab of 200 at 3000. The starters reach 450 down from the foot of the
    // wall and would come out below it, so none are made and the number stays at three.
    EXPECT_EQ(copy(std::to_string(wall), "dx 8000", "3000").size(), 3) << "too long for a thin slab";
}

TEST_F(CastInPlace, StartersOfACopiedWallThatStandOutIntoAnOpeningAreNamed) {
    const auto floor = [](const std::string& z) {
        return Create("Slab", {"profile 200", "position_depth Behind"},
                      {"-100,-100," + z, "5100,-100," + z, "5100,6100," + z, "-100,6100," + z, "-100,-100," + z});
    };
    const int upper = floor("3200");
    floor("0");
    const int wall = Create("Panel", {"profile 3000*200"}, {"-100,0,0", "5100,0,0", "5100,0,0"});
    // The foot of the starters lies at the bottom of the slab, from 150 to the wall's outer face
    // at -100. It is this foot that reaches into the place of the later opening.
    Bars("3000 5000 0", {"300,150,-200", "300,-100,-200", "300,-100,600", "300,-100,600", "300,-100,0", "5100,-100,0"});
    // Copies the wall to the upper floor and expects one group of starters more, whether or not
    // something is said of it. The text is emptied after the dialog is filled in, so that only the
    // copy itself and the prompt are searched.
    const auto copyUp = [&] {
        drive::Answer("Objects outside", 1);
        play({"objects " + std::to_string(wall), "action CopyTranslate", "set Copy no_of_copies 1", "set Copy dx 0", "set Copy dy 0",
              "set Copy dz 3200"});
        printed.clear();
        play({"push Copy dia_copy_apply", "push Copy dia_copy_ok", "prompt"});
        drive::UnusedAnswers();
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_REBAR).size(), 2u);
        return printed.find("Bars stand in the opening") != printed.npos;
    };
    EXPECT_FALSE(copyUp());
    // The first copy is undone before the opening is cut. It lies between 100 and 2300 along the
    // wall and begins at y = 100, so the feet end in it at 150 for the bars up to 2300, while the
    // wall stands on the 200 that remain.
    play({"action Undo", "run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(upper) +
                             " posc#100:100:3200;2300:100:3200;2300:3460:3200;100:3460:3200"});
    EXPECT_TRUE(copyUp());
}

TEST_F(CastInPlace, AStoreyThatIsCopiedOntoARoofIsNamedAsNothingLapsWithItsColumns) {
    // One storey of a column of 3000 and a slab of 200 on it. `head` is how far up the column's
    // bars go, which decides whether the storey above has something to lap with. The result
    // selects column and slab, but not the bars.
    const auto storey = [](int floor, int head) {
        const auto z = [](int level) { return ',' + std::to_string(level); };
        const int column = Create("Column", {"profile 300*300", "bottom " + std::to_string(floor), "top " + std::to_string(floor + 3000)},
                                  {"0,0"}),
                  slab = Create("Slab", {"profile 200", "position_depth Behind"},
                                {"-900,-900" + z(floor + 3200), "900,-900" + z(floor + 3200), "900,900" + z(floor + 3200),
                                 "-900,900" + z(floor + 3200), "-900,-900" + z(floor + 3200)});
        Bars("0 -150 " + std::to_string(floor + 1500),
             {"-150,-150" + z(floor), "-150,-150" + z(head), "-150,-150" + z(head), "-150,-150" + z(floor), "150,-150" + z(floor)});
        return "objects " + std::to_string(column) + ' ' + std::to_string(slab);
    };
    // The lower bars go to 3850, which is 650 above the floor at 3200. The upper ones stop at
    // 6350, 50 under the top of the slab at 6400, as nothing was meant to follow.
    const std::string lower = storey(0, 3850), upper = storey(3200, 6350);
    const auto isNamed = [](const std::string& what, int up) {
        printed.clear();
        vgRunScriptLine("answer \"Objects outside\" 1", nullptr);
        play({what, "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dz " + std::to_string(up), "set Copy no_of_copies 1",
              "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
        drive::UnusedAnswers();
        return printed.find("lap with none from below, as those end under them: 1 COLUMN") != printed.npos;
    };
    // A copy of the upper storey stands on that roof at 6400, and its column finds only bars that
    // end below it. That must be told for the one column. In the second case both storeys are
    // copied high above, where there is nothing to lap with in the first place.
    EXPECT_TRUE(isNamed(upper, 3200));
    play({"action Undo"});
    // The first seven characters are the word "objects", so what is appended starts with a blank
    // and brings only the ids of the lower storey.
    EXPECT_FALSE(isNamed(upper + lower.substr(7), 10000)) << "in the air, and on each other";
}

TEST_F(CastInPlace, StartersOfACopiedColumnBelongToTheSlabAsThoseOfTheFirstOneDo) {
    Create("Beam", {"profile 500*300", "position_depth Behind"}, {"0,3000,2800", "9000,3000,2800"});
    const int slab = Create("Slab", {"profile 200", "position_depth Behind"},
                            {"0,0,3000", "9000,0,3000", "9000,6000,3000", "0,6000,3000", "0,0,3000"}),
              column = Create("Column", {"profile 300*300", "bottom 3000", "top 6000"}, {"2000,3000,3000"});
    // The starters begin at 2400, within the beam that lies from 2300 to 2800 under the slab, and
    // they are given to the slab. For the copied column, 3000 farther on, both beam and slab are
    // possible owners again, and the slab has to be the one.
    Bars("5000 0 2900", {"1850,2850,2400", "1850,2850,3700", "1850,2850,3700", "1850,2850,3000", "1850,3150,3000"});
    play({"objects " + std::to_string(column), "action CopyTranslate", "set Copy no_of_copies 1", "set Copy dx 3000", "set Copy dy 0",
          "set Copy dz 0", "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    EXPECT_EQ(models().GetRebars(slab).size(), 2);
}

TEST_F(CastInPlace, ACopiedWallLeavesTheBarsOfTheStoreyBelowThoughTheyReachUpIntoIt) {
    Create("Panel", {"profile 3000*240"}, {"0,0,0", "0,6000,0", "0,6000,0"});
    const int upper = Create("Panel", {"profile 3000*240"}, {"0,0,3000", "0,6000,3000", "0,6000,3000"});
    // The bars of the lower wall end at 3800, 800 up in the wall that is copied. They stand in the
    // copied wall as starters would, but begin at 50, near the foot of their own storey.
    Bars("0 3000 1500", {"-90,0,50", "-90,0,3800", "-90,0,3800", "-90,0,50", "-90,6000,50"});
    drive::Answer("Objects outside", 1);
    play({"objects " + std::to_string(upper), "action CopyTranslate", "set Copy no_of_copies 1", "set Copy dx 0", "set Copy dy 0",
          "set Copy dz 3000", "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 3);
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_REBAR).size(), 1);
}

TEST_F(CastInPlace, BarsOfASlabGoWithTheWallAcrossWhichTheyLieOrOverWhichTheyEnd) {
    // The fourth wall stands at 9450, between two others and close to the opening that is cut
    // later. It serves to show that bars beside that opening belong to the opening and not to the
    // wall.
    std::vector<std::string> walls;
    for (const std::string x : {"0", "6000", "12000", "9450"})
        walls.push_back(std::to_string(Create("Panel", {"profile 2700*240"}, {x + ",0,0", x + ",5000,0", x + ",5000,0"})));
    const int slab = Create("Slab", {"profile 200", "position_depth Behind"},
                            {"-120,-120,2900", "12120,-120,2900", "12120,5120,2900", "-120,5120,2900", "-120,-120,2900"});
    const auto bars = [](const std::string& from, const std::string& to, const std::string& z) {
        const std::string start = from + ",0," + z, end = to + ",0," + z;
        return Bars("3000 -120 2800", {start, end, end, start, from + ",5000," + z});
    };
    // Each group has another reason for its place. `top` lies across the middle wall, `bottom`
    // ends over it, `through` runs from edge to edge of the slab, `others` ends over no wall.
    // `along` lies in the direction of the walls, with its range across the middle one.
    const int top = bars("4500", "7500", "2900"), bottom = bars("0", "6000", "2700"), through = bars("-120", "12120", "2700"),
              others = bars("7000", "9000", "2700"),
              along = Bars("3000 -120 2800", {"4500,0,2900", "4500,5000,2900", "4500,5000,2900", "4500,0,2900", "7500,0,2900"});
    // A mesh needs its outline first, which isn't a polyline of bars but a closed rectangle, and
    // then two points for the direction of its wires. The last two go through Pick, which also
    // ends the command.
    const auto mesh = [](const std::string& from, const std::string& to, const std::string& z) {
        const std::string start = from + ",0," + z, end = to + ",0," + z;
        play({"action CreateRebarMesh", "pick \"View_01 window_1\" 3000 -120 2800"});
        for (const std::string& point : {start, end, to + ",5000," + z, from + ",5000," + z, start}) play({"keyin !" + point});
        return Pick({start, end}, DB_REBAR);
    };
    const int topMesh = mesh("4500", "7500", "2900"), bottomMesh = mesh("0", "6000", "2700");
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) +
          " posc#9600:1500:2900;10800:1500:2900;10800:3500:2900;9600:3500:2900"});
    const int trimmers = Bars("3000 -120 2800", {"9570,800,2700", "9570,4200,2700", "9570,4200,2700", "9570,800,2700", "9370,800,2700"}),
              upToIt = Bars("3000 -120 2800", {"6000,2000,2700", "9600,2000,2700", "9600,2000,2700", "6000,2000,2700", "6000,3000,2700"});
    // Like Reach, but for x alone. The rows of `along` and `trimmers` are measured across their
    // bars and so tell where the row lies.
    const auto reach = [](int id) {
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : model::store::Db().Get<db_rebar_s>(id)->polygons)
            for (const Vector_c& p : polygon.points) box.Add(p);
        return std::pair(std::lround(box.min.x), std::lround(box.max.x));
    };
    struct Case_s {
        const char* what;
        Lines_t change;
        std::vector<std::pair<long, long>> expected;
    };
    const auto moved = [](const std::string& part, const std::string& by) {
        return Lines_t{"objects " + part,   "action MoveTranslate",     "push Move dia_move_clear",
                       "set Move dx " + by, "push Move dia_move_apply", "push Move dia_move_ok"};
    };
    // The order is that of the list in the loop below: top, along, bottom, through, others,
    // trimmers, upToIt. A change in one of them needs the same change in the other.
    const std::vector<std::pair<long, long>> unmoved{{4500, 7500}, {4500, 7500}, {0, 6000},   {-120, 12120},
                                                     {7000, 9000}, {9370, 9570}, {6000, 9600}};
    // With the middle wall 600 farther, the bars over it move whole and the ones that end on it
    // get longer or shorter by 600. A move of 9000 puts it beyond the slab's edge at 12120, and
    // then nothing may follow it there.
    const std::vector<Case_s> cases{
        {"the middle wall by 600",
         moved(walls[1], "600"),
         {{5100, 8100}, {5100, 8100}, {0, 6600}, {-120, 12120}, {7000, 9000}, {9370, 9570}, {6600, 9600}}},
        {"the wall beside the opening", moved(walls[3], "-300"), unmoved},
        {"the middle wall out of the house", moved(walls[1], "9000"), unmoved},
        {"the last wall", moved(walls[2], "-300"), unmoved},
        {"another bay",
         {"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
          "action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 6300 4*6000\"", "answer \"New coordinates\" 1",
          "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"},
         {{4800, 7800}, {4800, 7800}, {0, 6300}, {-120, 12420}, {7300, 9300}, {9670, 9870}, {6300, 9900}}},
    };
    for (const Case_s& one : cases) {
        play(one.change);
        std::vector<std::pair<long, long>> found;
        for (const int id : {top, along, bottom, through, others, trimmers, upToIt}) found.push_back(reach(id));
        EXPECT_EQ(found, one.expected) << one.what << " under slab " << slab;
        // The meshes were drawn over the same lengths as two of the groups and must end up like
        // them. Comparing the two saves a second table of numbers.
        EXPECT_EQ(reach(topMesh), reach(top)) << one.what;
        EXPECT_EQ(reach(bottomMesh), reach(bottom)) << one.what;
        play({"action Undo"});
    }
}

TEST_F(CastInPlace, EachEndOfASlabsBarsGoesWithTheWallThatCarriesItThere) {
    const auto wall = [](const std::string& x, const std::string& z) {
        return "objects " + std::to_string(Create("Panel", {"profile 2800*240"}, {x + ",0," + z, x + ",5000," + z, x + ",5000," + z}));
    };
    const std::string lower = wall("4000", "0"), last = wall("9000", "0"), upper = wall("4000", "3000");
    Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,3000", "12000,0,3000", "12000,5000,3000", "0,5000,3000", "0,0,3000"});
    const std::string column =
        "objects " + std::to_string(Create("Column", {"profile 300*300", "bottom 3000", "top 5600"}, {"6500,2500,3000"}));
    const auto bars = [](const std::string& from, const std::string& to, const std::string& z) {
        return Bars("6000 0 2900", {from + ",0," + z, to + ",0," + z, to + ",0," + z, from + ",0," + z, from + ",5000," + z});
    };
    // The lower bars reach from the axis of one wall to that of the other, 4000 to 9000. The upper
    // ones lie over the first wall with 1200 to each side. The column stands between the walls on
    // the slab and carries nothing.
    const int bottom = bars("4000", "9000", "2800"), top = bars("2800", "5200", "3000");
    using Reach_t = std::pair<long, long>;
    // There is no undo here, so each row of the table shows the sum of all moves so far. Moving
    // the upper wall after the lower one changes nothing more, because the bars are already where
    // the two walls stand again. The last wall takes only the far end of the lower bars.
    for (const auto& [what, ofBottom, ofTop] : {std::tuple(column, Reach_t(4000, 9000), Reach_t(2800, 5200)),
                                                {lower, Reach_t(4300, 9000), Reach_t(3100, 5500)},
                                                {upper, Reach_t(4300, 9000), Reach_t(3100, 5500)},
                                                {last, Reach_t(4300, 9300), Reach_t(3100, 5500)}}) {
        Move(what, "dx 300");
        EXPECT_EQ(Reach(bottom, &Vector_c::x), ofBottom) << what;
        EXPECT_EQ(Reach(top, &Vector_c::x), ofTop) << what;
    }
}

// A floor with a clipped corner, a balcony and a stair's opening, an outer wall along it, and a wall that ends there.
TEST_F(CastInPlace, BarsStayAtWhatTheyWereDrawnAtInAnotherBay) {
    // Types new spacings for the whole grid, with the magnet on, so that walls, floor and opening
    // go with the lines. Giving the old spacings again serves as the way back.
    const auto grid = [](const std::string& x, const std::string& y) {
        play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
              "set dia_grid_dialog dia_grid_xcoord \"" + x + '"', "set dia_grid_dialog dia_grid_ycoord \"" + y + '"',
              "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    };
    grid("0 6000 6000", "0 4500 4500 4500 4500");
    Create("Panel", {"profile 2600*200"}, {"12000,0,0", "12000,18000,0", "12000,18000,0"});
    Create("Panel", {"profile 2600*200"}, {"6000,9000,0", "11900,9000,0", "11900,9000,0"});
    const int floor = Create("Slab", {"profile 200", "position_depth Behind"},
                             {"0,500,2800", "500,0,2800", "12100,0,2800", "12100,18000,2800", "8000,18000,2800", "7600,19500,2800",
                              "4000,19500,2800", "4000,18000,2800", "0,18000,2800", "0,500,2800"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(floor) +
          " posc#9100:9100:2800;11850:9100:2800;11850:11800:2800;9100:11800:2800"});
    const std::string stair = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto inFloor = [](const Lines_t& points) { return Bars("3000 0 2700", points); };
    const auto inWall = [](const Lines_t& points) { return Bars("12100 1000 1000", points); };
    // A bar that rises in the wall at 12060 and is bent into the floor at 2750. Its range runs
    // along the wall, from one y to the other. Owner is the wall, as it is with the horizontal
    // ones at its joint below.
    const auto toFloor = [&](const std::string& from, const std::string& to) {
        return inWall({"12060," + from + ",2100", "12060," + from + ",2750", "11500," + from + ",2750", "11500," + from + ",2750",
                       "12000," + from + ",0", "12000," + to + ",0"});
    };
    // Five groups that end at different things: the edge of the stair's opening at 11800, a place
    // 60 beyond it, the cross wall at 9000 with 50 past its middle, again 50 behind the stair's
    // edge, and both faces of the cross wall.
    const Ids_t bars{
        inFloor({"9100,12300,2800", "9100,11800,2800", "9100,11800,2600", "9100,12300,2600", "9100,12300,2600", "9100,11800,2800",
                 "11850,11800,2800"}),  // round its far edge, and along it up to that of the floor
        inFloor({"8600,11860,2600", "12070,11860,2600", "12070,11860,2600", "8600,11860,2600", "8600,11960,2600"}),
        toFloor("0", "9050"),
        toFloor("11850", "18000"),
        inWall({"11000,8900,100", "12060,8900,100", "12060,9100,100", "11000,9100,100", "11000,9100,100", "12000,9000,100",
                "12000,9000,2500"}),
    };
    const auto reaches = [&bars] {
        std::vector<std::pair<long, long>> all;
        for (const int id : bars) all.push_back(Reach(id, &Vector_c::y));
        return all;
    };
    using Reaches_t = std::vector<std::pair<long, long>>;
    const Reaches_t before = reaches();
    EXPECT_EQ(before, (Reaches_t{{11800, 12300}, {11860, 11960}, {0, 9050}, {11850, 18000}, {8900, 9100}}));
    // A wider third bay, 400 more from 13500 on, moves only the far end of the outer wall, to
    // 18400. A wider first bay moves the stair and the cross wall, too, so that each number except
    // the first 0 grows by 400.
    for (const auto& [y, expected] :
         {std::pair("0 4500 4500 4900 4500", Reaches_t{{11800, 12300}, {11860, 11960}, {0, 9050}, {11850, 18400}, {8900, 9100}}),
          {"0 4900 4500 4500 4500", Reaches_t{{12200, 12700}, {12260, 12360}, {0, 9450}, {12250, 18400}, {9300, 9500}}}}) {
        grid("0 6000 6000", y);
        EXPECT_EQ(reaches(), expected) << y;
        grid("0 6000 6000", "0 4500 4500 4500 4500");
        EXPECT_EQ(reaches(), before) << y;
    }
    Move(stair, "dy 300");
    // The stair alone goes 300 back. The links around the end of the cross wall stay, as that wall
    // didn't move, but the bars that lead up to the stair and away from it go along at that end.
    EXPECT_EQ(reaches(), (Reaches_t{{12100, 12600}, {12160, 12260}, {0, 9350}, {12150, 18000}, {8900, 9100}}));
}

TEST_F(CastInPlace, SheetsThatLapGoOnDoingSoInALongerFloor) {
    const int floor = Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,0", "6000,0,0", "6000,12000,0", "0,12000,0", "0,0,0"});
    play({"action RebarMeshProperties", "set rebar_mesh optMnuMeshForm Rectangle", "set rebar_mesh txtFldLength 6000",
          "set rebar_mesh txtFldWidth 2300", "push rebar_mesh ok"});
    Ids_t sheets;
    // Sheets of 2300 are laid 1940 apart, so each covers 360 of the last. The sixth begins at 9700
    // and ends at the floor's edge at 12000.
    for (const std::string y : {"0", "1940", "3880", "5820", "7760", "9700"}) {
        play({"action CreateRebarMesh", "pick \"View_01 window_1\" 3000 0 -100"});
        sheets.push_back(Pick({"0," + y + ",-200", "6000," + y + ",-200"}, DB_REBAR));
    }
    const auto places = [&sheets] {
        std::vector<long> all;
        for (const int id : sheets) all.push_back(Reach(id, &Vector_c::y).first);
        return all;
    };
    const std::vector<long> before = places();
    play({"view3d 0 90", "objects " + std::to_string(floor), "action ZoomSelected", "pick \"View_02 window_1\" 6000 12000 0"});
    // The two far corners move together and the floor gets 400 longer. If the sheets were spread
    // over the new length, the laps would shrink, and if the last one grew it would no longer be a
    // sheet as delivered.
    Move("pick \"View_02 window_1\" 0 12000 0 1 8", "dy 400");
    EXPECT_EQ(places(), before);
    play({"action NumberModified"});
    const auto markOf = [](int id) {
        model::Value_t mark;
        EXPECT_TRUE(models().GetReportValue(id, "REBAR_POS", mark));
        return mark;
    };
    // Equal marks mean equal sheets. This finds what the places can't show, namely that one of
    // them was made wider while it still begins where it did.
    for (const int id : sheets) EXPECT_EQ(markOf(id), markOf(sheets[0]));
}

TEST_F(CastInPlace, BarsOverAColumnStayThereInALongerFloorThoughABeamLiesBetween) {
    const int floor = Create("Slab", {"profile 200", "position_depth Behind"},
                             {"0,0,3000", "6000,0,3000", "6000,12000,3000", "0,12000,3000", "0,0,3000"});
    Create("Beam", {"profile 500*300", "position_depth Behind"}, {"3000,0,2800", "3000,12000,2800"});
    // The column ends at 2300, under the beam that reaches from there to the slab at 2800. It
    // doesn't touch the slab itself. The bars lie 500 to each side of its middle at 8000.
    Create("Column", {"profile 300*300", "bottom 0", "top 2300"}, {"3000,8000,0"});
    const int bars = Bars("3000 0 2900", {"2000,7500,3000", "4000,7500,3000", "4000,7500,3000", "2000,7500,3000", "2000,8500,3000"});
    const auto before = Reach(bars, &Vector_c::y);
    play({"view3d 0 90", "objects " + std::to_string(floor), "action ZoomSelected", "pick \"View_02 window_1\" 6000 12000 3000"});
    Move("pick \"View_02 window_1\" 0 12000 3000 1 8", "dy 600");
    // This makes sure that the slab has really grown, to 12000 + 600. Without it the next line
    // would also hold if the move had failed.
    EXPECT_EQ(model::objects::PointsThatLie(floor).at(2).y, 12600);
    EXPECT_EQ(Reach(bars, &Vector_c::y), before);
}

// Rows to all sides, studs slantwise and a row along a side farther out; links at the end of a wall; some at an edge, and along a strip.
TEST_F(CastInPlace, LinksAroundAColumnGoWithItAsAWhole) {
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3000", "14000,0,3000", "14000,12000,3000", "0,12000,3000", "0,0,3000"});
    // The columns end at 2750, right under the slab of 250. The result is a selection line, so it
    // can be given to Move as it is.
    const auto column = [](const std::string& at) {
        return "objects " + std::to_string(Create("Column", {"profile 400*400", "bottom 0", "top 2750"}, {at + ",0"}));
    };
    const std::string inner = column("4000,6000"), outer = column("4000,300"), next = column("8000,6000"),
                      wall = "objects " +
                             std::to_string(Create("Panel", {"profile 2750*240"}, {"11000,1000,0", "11000,6000,0", "11000,6000,0"}));
    // A link that is open above: down from the slab's top, across at its underside and up again.
    // The range goes on from the first corner to `last`. Only the places in plan differ, so that
    // is what callers give.
    const auto links = [](const std::string& a, const std::string& b, const std::string& last) {
        return Bars("2000 0 2900", {a + ",3000", a + ",2750", b + ",2750", b + ",3000", b + ",3000", a + ",3000", last + ",3000"});
    };
    const auto studs = [](const std::string& at, const std::string& last) {
        return Bars("2000 0 2900", {at + ",2750", at + ",3000", at + ",3000", at + ",2750", last + ",2750"});
    };
    // The first four rows stand around the inner column, the next two around the one at the slab's
    // edge and two more at the end of the wall at 6000. The last runs from the inner column to the
    // next one, and so touches both.
    const Ids_t around{links("4300,5850", "4300,6150", "4900,5850"),
                       links("3850,6300", "4150,6300", "3850,6900"),
                       studs("3750,5750", "3300,5300"),
                       links("4500,5400", "4750,5400", "4500,6600"),
                       studs("4300,300", "4900,300"),
                       links("3850,600", "4150,600", "3850,1200"),
                       links("10850,6100", "11150,6100", "10850,6700"),
                       links("11200,5500", "11200,5800", "11800,5500"),
                       links("4250,6000", "4250,6200", "7750,6000")};
    using Points_t = std::vector<std::vector<db_polygon_s>>;
    const auto points = [&around] {
        Points_t all;
        for (const int id : around) all.push_back(model::store::Db().Get<db_rebar_s>(id)->polygons);
        return all;
    };
    // Tells whether every point of a group now lies where it was plus `by`, to within 1 mm. With a
    // shift of zero it asks whether the group has stayed. Both lists must have the same shape, as
    // they are walked in step.
    const auto haveGone = [](const std::vector<db_polygon_s>& then, const std::vector<db_polygon_s>& now, const Vector_c& by) {
        for (size_t i = 0; i < now.size(); ++i)
            for (size_t k = 0; k < now[i].points.size(); ++k)
                if (geometry::Distance(now[i].points[k], then[i].points[k] + by) > 1) return false;
        return true;
    };
    // `what` is a reference and not a copy, which is fine as the four selection lines live until
    // the test ends.
    struct Case_s {
        const std::string& what;
        Vector_c by;
        const char* expected;  // of each row: whether it goes along, stays, or gets longer
    };
    // Nothing is undone, and each round compares with the state just before it. The last row gets
    // longer or shorter when one of its two columns moves along it, but stays when the inner one
    // moves sideways by 300.
    for (const auto& [what, by, expected] : {Case_s{inner, {500, 0, 0}, "gggg----~"},
                                             {inner, {0, -300, 0}, "gggg-----"},
                                             {outer, {50, 0, 0}, "----gg---"},
                                             {next, {300, 0, 0}, "--------~"},
                                             {wall, {200, 0, 0}, "------gg-"},
                                             {wall, {0, 200, 0}, "------gg-"}}) {
        const Points_t then = points();
        Move(what, by.x != 0 ? "dx " + std::to_string(int(by.x)) : "dy " + std::to_string(int(by.y)));
        const Points_t now = points();
        std::string found;
        // The order of the questions matters: first whether a row went along, then whether it
        // stayed, and what is neither has changed its length. One letter for each row gives a text
        // that shows all nine at a glance.
        for (size_t i = 0; i < now.size(); ++i) found += haveGone(then[i], now[i], by) ? 'g' : haveGone(then[i], now[i], {}) ? '-' : '~';
        EXPECT_EQ(found, expected) << what << ' ' << by.x << ' ' << by.y;
    }
}

TEST_F(CastInPlace, LinksThatWouldStandOutsideTheirSlabOrInAnOpeningAreLeftOutAndNamed) {
    const int slab =
        Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3000", "7200,0,3000", "7200,9000,3000", "0,9000,3000", "0,0,3000"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) +
          " posc#4800:4000:3000;4800:6000:3000;4000:6000:3000;4000:4000:3000"});
    const std::string column = "objects " + std::to_string(Create("Column", {"profile 400*400", "bottom 0", "top 2750"}, {"6000,5000,0"}));
    // A row of six links beginning beside the column and going away from it, with both legs of a
    // link 300 apart in y. The number is given as text, as it goes straight into the dialog.
    const auto links = [](const std::string& from, const std::string& to) {
        const std::string a = from + ",4850", b = from + ",5150";
        return Bars("2000 0 2900", {a + ",3000", a + ",2750", b + ",2750", b + ",3000", b + ",3000", a + ",3000", to + ",4850,3000"}, "6");
    };
    const Ids_t rows{links("6300", "6850"), links("5700", "5150")};
    // For each row how many links are made and between which places they were drawn or put, in one
    // line. A lost link and a shortened row are thus seen together.
    const auto places = [&rows] {
        std::ostringstream all;
        for (const int id : rows) {
            const std::unique_ptr<coRebar_c> bars(model::GetCoCreatorInterface()->OpenRebar(id));
            const auto [left, right] = Reach(id, &Vector_c::x);
            all << bars->GetBarPolylines().size() << " in " << left << '-' << right << "; ";
        }
        return all.str();
    };
    struct {
        // The slab ends at 7200 and the opening at 4800. By 400 the right row would reach to 7250,
        // so one link is dropped and the row ends at 7154. By -400 the left row would reach to
        // 4750, and it ends at 4846. Both stop 46 before the edge.
        const char *by, *expected, *told;
    } const cases[] = {{"dx 300", "6 in 6600-7150; 6 in 5450-6000; ", ""},
                       {"dx 400", "5 in 6700-7154; 6 in 5550-6100; ", "some were left out: "},
                       {"dx -400", "6 in 5900-6450; 5 in 4846-5300; ", "some were left out: "},
                       {"dx 1300", "6 in 6300-6850; 6 in 6450-7000; ", "no room in their slab"}};
    for (const auto& [by, expected, told] : cases) {
        printed.clear();
        Move(column, by);
        EXPECT_EQ(places(), expected) << by;
        // Where nothing is to be told, the text is searched for the word "links" instead, which
        // must then be missing. The second half turns the expectation round accordingly.
        EXPECT_EQ(printed.find(*told ? told : "links") != printed.npos, *told != 0) << by << printed;
        play({"action Undo"});
    }
}

TEST_F(CastInPlace, StripsOfAFloorGoOnMeetingThoughExtraBarsBesideThemGoWithTheirColumn) {
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3000", "12000,0,3000", "12000,12000,3000", "0,12000,3000", "0,0,3000"});
    const std::string column = "objects " + std::to_string(Create("Column", {"profile 400*400", "bottom 0", "top 2750"}, {"6000,6000,0"}));
    const auto row = [](const std::string& from, const std::string& to, const std::string& y, const std::string& last) {
        const std::string start = from + ',' + y + ",3000", end = to + ',' + y + ",3000";
        return Bars("3000 0 2900", {start, end, end, start, from + ',' + last + ",3000"});
    };
    // The two strips meet at 7250 and cover the floor from edge to edge. The extra bars lie from
    // 4800 to 7200, 1200 to each side of the column, and so end only 50 from that meeting.
    const int before = row("0", "12000", "0", "7250"), behind = row("0", "12000", "7250", "12000"),
              extra = row("4800", "7200", "4800", "7200");
    Move(column, "dy 400");
    EXPECT_EQ(Reach(before, &Vector_c::y), std::pair(0L, 7250L));
    EXPECT_EQ(Reach(behind, &Vector_c::y), std::pair(7250L, 12000L));
    // The extra bars move by 400 and now reach over the line at 7250. That is no reason for the
    // strips to follow: the column has nothing to do with where they meet.
    EXPECT_EQ(Reach(extra, &Vector_c::y), std::pair(5200L, 7600L));
}

TEST_F(CastInPlace, WhoPartsRowsOfBarsThatCoveredAFloorIsTold) {
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3000", "12000,0,3000", "12000,8000,3000", "0,8000,3000", "0,0,3000"});
    const std::string wall = "objects " + std::to_string(Create("Panel", {"profile 2750*240"}, {"6000,0,0", "6000,8000,0", "6000,8000,0"}));
    const int fixed = Bars("2000 0 2900", {"6000,0,2750", "12000,0,2750", "12000,0,2750", "6000,0,2750", "6000,8000,2750"});
    // The first row gets its adaptivity switched off, so that it stays where it is when the wall
    // moves. The other one is tapered and named BEFORE, which is the name to be looked for.
    play({"objects " + std::to_string(fixed), "menu main_menu Detailing/Adaptivity/Off", "action RebarGroupProperties",
          "set rebar_group txtFldName BEFORE", "set rebar_group optmnuRebarGroupType Tapered", "push rebar_group ok",
          "action CreateRebarGroup", "pick \"View_01 window_1\" 2000 0 2900"});
    Pick({"0,0,2750", "6000,0,2750", "6000,0,2750", "0,8000,2750", "6000,8000,2750", "6000,8000,2750"}, DB_REBAR);
    // The second move starts from where the first one ended. After 400 the bars end at 6400 and
    // overlap the fixed row that begins at 6000; after -800 more they end at 5600, which leaves
    // 400 without bars.
    for (const auto& [by, isTold] : {std::pair("dx 400", false), {"dx -800", true}}) {  // they lap, then lie apart
        printed.clear();
        Move(wall, by);
        EXPECT_EQ(printed.find("BEFORE in SLAB") != std::string::npos, isTold) << by << '\n' << printed;
    }
}

// In strips, as many as its corners ask for; round its right edge, and beside that.
TEST_F(CastInPlace, BarsThatEndAtAnOctagonalOpeningGoWithEachOfItsEdges) {
    const int floor =
        Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,0", "12000,0,0", "12000,10000,0", "0,10000,0", "0,0,0"});
    // The eight corners make an opening that is 2000 wide, with its slanting edges of 500 by 500
    // at the corners. The straight part of its right side goes from 4500 to 5500.
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(floor) +
          " posc#7000:5500:0;6500:6000:0;5500:6000:0;5000:5500:0;5000:4500:0;5500:4000:0;6500:4000:0;7000:4500:0"});
    const std::string opening = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto row = [](const std::string& from, const std::string& to, const std::string& last) {
        return Bars("2000 0 -100", {from + ",0", to + ",0", to + ",0", from + ",0", last + ",0"});
    };
    // The first two rows leave from the right side, the one at its straight part and the other
    // along the slanting edge behind it. Others come from the left, go away behind, lie 50 beside
    // the right edge, or are bent around it as a U.
    const Ids_t bars{row("7000,4500", "12000,4500", "7000,5500"),
                     row("7000,5500", "12000,5500", "7000,6000"),
                     row("0,4500", "5000,4500", "0,5500"),
                     row("5500,6000", "5500,10000", "6500,6000"),
                     row("7050,3500", "7050,6500", "7150,3500"),
                     Bars("2000 0 -100", {"7600,4500,0", "7000,4500,0", "7000,4500,-250", "7600,4500,-250", "7600,4500,-250", "7000,4500,0",
                                          "7000,5500,0"})};
    // Places in x and y for each group, in the order of the list. As one text the whole state is
    // compared at once, and a difference shows which group went wrong.
    const auto places = [&bars] {
        std::ostringstream all;
        for (const int id : bars) {
            const auto [left, right] = Reach(id, &Vector_c::x);
            const auto [low, high] = Reach(id, &Vector_c::y);
            all << left << '-' << right << ',' << low << '-' << high << ' ';
        }
        return all.str();
    };
    Move(opening, "dx 300");
    EXPECT_EQ(places(),
              "7300-12000,4500-5500 7300-12000,5500-6000 0-5300,4500-5500 5800-6800,6000-10000 7350-7450,3500-6500 7300-7900,4500-5500 ");
    Move(opening, "dy 200");
    EXPECT_EQ(places(),
              "7300-12000,4700-5700 7300-12000,5700-6200 0-5300,4700-5700 5800-6800,6200-10000 7350-7450,3700-6700 7300-7900,4700-5700 ");
    // First a click on the left edge, in its middle, selects the opening as a whole. Then come the
    // corners at its right side, already at their new places after both moves: 7000,5500 is now at
    // 7300,5700.
    play({"view3d 0 90", "objects " + std::to_string(floor), "action ZoomSelected", "pick \"View_02 window_1\" 5300 5200 0",
          "pick \"View_02 window_1\" 7300 5700 0 1 0", "pick \"View_02 window_1\" 7300 4700 0 1 4"});
    Move("pick \"View_02 window_1\" 6800 4200 0 1 4", "dx 200");
    // Three corners go 200 to the right, so what hangs on the right side goes along and the left
    // rows stay. The group behind the opening gets wider, from 5800-6800 to 5800-7000, as only one
    // of its sides has moved.
    EXPECT_EQ(places(),
              "7500-12000,4700-5700 7500-12000,5700-6200 0-5300,4700-5700 5800-7000,6200-10000 7550-7650,3700-6700 7500-8100,4700-5700 ");
}

TEST_F(CastInPlace, BarsBesideAnOpeningAndOverAColumnGoEachForItselfThoughTheyBeginAtOneLine) {
    const int floor = Create("Slab", {"profile 200", "position_depth Behind"},
                             {"0,0,3000", "12000,0,3000", "12000,12000,3000", "0,12000,3000", "0,0,3000"});
    Create("Column", {"profile 300*300", "bottom 0", "top 2800"}, {"6000,6000,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(floor) +
          " posc#7400:5000:3000;9500:5000:3000;9500:7000:3000;7400:7000:3000"});
    const std::string opening = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    const auto row = [](const std::string& from, const std::string& to, const std::string& y, const std::string& last) {
        const std::string start = from + ',' + y + ",3000", end = to + ',' + y + ",3000";
        return Bars("3000 0 2900", {start, end, end, start, from + ',' + last + ",3000"});
    };
    // Two rows start at the same line, y = 5000, and are as wide, but one ends at the opening's
    // edge at 7400 and the other lies over the column at 6000. The two others are a strip beside
    // the opening and a row over the column that begins elsewhere.
    const int upToIt = row("6200", "7400", "5000", "7000"), overColumn = row("4800", "7000", "5000", "7000"),
              beside = row("5600", "10500", "4600", "5000"), overColumnToo = row("4600", "7000", "4800", "7300");
    Move(opening, "dy 300");
    // By 300 go only the row that ends at the opening and the one along its near side. The rows
    // over the column keep their places although they share a line, or nearly so, with those that
    // leave.
    EXPECT_EQ(Reach(upToIt, &Vector_c::y), std::pair(5300L, 7300L));
    EXPECT_EQ(Reach(beside, &Vector_c::y), std::pair(4900L, 5300L));
    EXPECT_EQ(Reach(overColumn, &Vector_c::y), std::pair(5000L, 7000L));
    EXPECT_EQ(Reach(overColumnToo, &Vector_c::y), std::pair(4800L, 7300L));
}

TEST_F(CastInPlace, TiesOfACorbelReachTheFarFaceOfAWiderColumnThoughItsUndersideSlopes) {
    const int column = Create("Column", {"profile 400*300", "bottom 0", "top 6000"}, {"3000,0,0"});
    // The work plane is stood upright so that the corbel can be drawn by its side view, and laid
    // flat again afterwards. The points stay those of the model in both cases, as they are typed
    // with an exclamation mark.
    play({"action WorkPlaneByThreePoints", "keyin !3000,0,0", "keyin !4000,0,0", "keyin !3000,0,1000"});
    // The underside rises from 2000 at the column to 2200 at the tip, so it isn't parallel to the
    // ties at the top. It begins at 3200, the right face of a column that is 400 wide around 3000.
    const int corbel = Create("Slab", {"profile 300", "position_depth Middle"},
                              {"3200,0,2400", "3600,0,2400", "3600,0,2200", "3200,0,2000", "3200,0,2400"});
    play({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    const int ties = Bars("3560 -150 2360", {"2800,-150,2400", "3600,-150,2400", "3600,150,2400", "2800,150,2400", "2800,-150,2400",
                                             "2800,-150,2400", "2800,-150,2400", "2800,-150,2250"});
    // The ties belong to the corbel but go through the column to its far face at 2800. Joining
    // both to one cast unit makes them concrete that hangs together.
    play({"objects " + std::to_string(column) + ' ' + std::to_string(corbel), "action CreateCastUnit", "action UnselectAll"});
    Change("Column", column, {"profile 500*300"});
    // At 500 wide the column has faces at 2750 and 3250. The corbel goes 50 outwards with the near
    // one, to 3650, and the ties have to get longer at both ends. The other cases follow in the
    // same way, each after an undo.
    EXPECT_EQ(Reach(ties, &Vector_c::x), std::pair(2750L, 3650L)) << "it goes along";
    play({"action Undo"});
    Change("Column", column, {"profile 300*200"});
    EXPECT_EQ(Reach(ties, &Vector_c::x), std::pair(2850L, 3550L)) << "though they lie beside the column for a moment";
    play({"action Undo"});
    Change("Column", column, {"profile 200*100"});
    EXPECT_EQ(Reach(ties, &Vector_c::x), std::pair(2900L, 3500L)) << "100 narrower on each side";
}

TEST_F(CastInPlace, BarsOfAFloorThatSteelCarriesStayOverTheLineAtWhichTheyBegin) {
    const auto grid = [](const std::string& x) {
        play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
              "set dia_grid_dialog dia_grid_xcoord \"" + x + '"', "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
              "push dia_grid_dialog grid_close"});
    };
    grid("0 6000 6000");
    Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,3000", "12000,0,3000", "12000,5000,3000", "0,5000,3000", "0,0,3000"});
    const auto row = [](const std::string& from, const std::string& to) {
        const std::string start = from + ",0,2800", end = to + ",0,2800";
        return Bars("3000 0 2900", {start, end, end, start, from + ",5000,2800"});
    };
    // The slab has no concrete under it, so there is no wall or beam that could hold the meeting
    // at 6000. The grid line there is the only thing left that tells where the rows belong.
    const int before = row("0", "6000"), behind = row("6000", "12000");
    grid("0 6000 6600");
    EXPECT_EQ(Reach(before, &Vector_c::x), std::pair(0L, 6000L));
    // Only the second bay grows, by 600, and with it the slab. The first row keeps its length, and
    // the second has to begin where that one ends and to reach the new edge at 12600.
    EXPECT_EQ(Reach(behind, &Vector_c::x), std::pair(6000L, 12600L));
}

TEST_F(CastInPlace, BarsAtAnEdgeOfTheirSlabOrOfItsOpeningStayThereThoughAWallStandsBeside) {
    const int base = Create("Slab", {"profile 300", "position_depth Behind"}, {"0,0,0", "2400,0,0", "2400,2800,0", "0,2800,0", "0,0,0"});
    play({"action RebarMeshProperties", "push rebar_mesh ok", "action CreateRebarMesh", "pick \"View_01 window_1\" 1000 0 -100"});
    // The mesh goes from edge to edge of the slab at its bottom. The wall that is put on it stands
    // from 2000 to 2200, only 200 from the edge at 2400 at which the wires end.
    const int mesh = Pick({"0,0,-300", "2400,0,-300", "2400,2800,-300", "0,2800,-300", "0,0,-300", "0,0,-300", "2400,0,-300"}, DB_REBAR);
    Create("Panel", {"profile 2500*200"}, {"2100,400,0", "2100,2400,0", "2100,2400,0"});
    play({"view3d 0 90", "objects " + std::to_string(base), "action ZoomSelected", "pick \"View_02 window_1\" 2400 0 0"});
    Move("pick \"View_02 window_1\" 2400 2800 0 1 8", "dx 200");
    EXPECT_EQ(Reach(mesh, &Vector_c::x), std::pair(0L, 2600L));

    const int floor = Create("Slab", {"profile 220", "position_depth Behind"},
                             {"0,0,3000", "10000,0,3000", "10000,5000,3000", "0,5000,3000", "0,0,3000"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(floor) +
          " posc#5000:1500:3000;6600:1500:3000;6600:3500:3000;5000:3500:3000"});
    const std::string shaft = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    // U-bars around the far edge of the shaft at 6600, with legs of 500. The wall that comes after
    // them begins at that very edge, as it is 200 thick around 6700.
    const int around = Bars("10000 1000 2900", {"7100,1500,2780", "6600,1500,2780", "6600,1500,3000", "7100,1500,3000", "7100,1500,3000",
                                                "6600,1500,3000", "6600,3500,3000"}),
              wall = Create("Panel", {"profile 2780*200"}, {"6700,1500,0", "6700,3500,0", "6700,3500,0"});
    // The shaft moves first and takes the bars to 6300. When the wall then follows it by the same
    // distance, the bars must not go another 300: they are at the edge already.
    for (const std::string& what : {shaft, "objects " + std::to_string(wall)}) {
        Move(what, "dx -300");
        EXPECT_EQ(Reach(around, &Vector_c::x), std::pair(6300L, 6800L)) << what;
    }
}

TEST_F(CastInPlace, BarsThatBeginWhereAnotherWallTouchesTheirPartStayUprightWhenThatGetsThicker) {
    const int front = Create("Panel", {"profile 2600*240"}, {"-120,0,0", "6120,0,0", "6120,0,0"}),
              side = Create("Panel", {"profile 2600*240"}, {"0,120,0", "0,5880,0", "0,5880,0"});
    Create("Beam", {"profile 300*300", "position_depth Behind"}, {"120,3000,2600", "6000,3000,2600"});
    Create("Slab", {"profile 200", "position_depth Behind"},
           {"-120,-120,2800", "6120,-120,2800", "6120,6000,2800", "-120,6000,2800", "-120,-120,2800"});
    // Three rows that begin at a wall they don't belong to, or at a corner that two walls share.
    // The stirrups are those of the beam between the walls and start at the inner face at 120.
    const int stirrups = Bars("3000 2850 2400", {"120,2850,2300", "120,3150,2300", "120,3150,2800", "120,2850,2800", "120,2850,2300",
                                                 "120,2850,2300", "120,2850,2300", "6000,2850,2300"}),
              ofFront = Bars("3000 -120 1000",
                             {"-120,-120,1900", "-120,-120,2800", "-120,900,2800", "-120,900,2800", "-120,-120,2600", "6120,-120,2600"}),
              ofSide = Bars("-120 3000 1000",
                            {"-120,120,1900", "-120,120,2800", "900,120,2800", "900,120,2800", "-120,120,2600", "-120,5880,2600"});
    // Both walls get 60 thicker, the front one first. In between only one of them has its new
    // face, and a bar that begins at the corner could get a lean if its ends followed different
    // walls.
    for (const int wall : {front, side}) Change("Panel", wall, {"profile 2600*300"});
    for (const Vector_c& p : DrawnPoints(stirrups)) EXPECT_EQ(std::lround(p.x), 150);
    const auto legs = [](int bars) {
        const std::vector<Vector_c> line = DrawnPoints(bars);
        return std::pair(std::lround(geometry::Distance(line[0], line[1])), std::lround(geometry::Distance(line[1], line[2])));
    };
    // The upright leg stays 900 long. The other one now goes from -150 instead of -120, and its
    // tip from 900 to 930, as it keeps its 780 beyond the inner face. That makes 1080 where it was
    // 1020.
    EXPECT_EQ(legs(ofFront), std::pair(900L, 1080L)) << "as far into the slab as before";
    EXPECT_EQ(legs(ofSide), legs(ofFront));
}

TEST_F(CastInPlace, BentBarsBesideADoorGoWithItButStayAsHigh) {
    // The wall begins at -1100, far below the door that stands on 0. It ends at 2600, right under
    // a slab of 200.
    const int wall = Create("Panel", {"profile 3700*200"}, {"0,0,-1100", "6000,0,-1100", "6000,0,-1100"});
    Create("Slab", {"profile 200", "position_depth Behind"},
           {"0,-100,2800", "6000,-100,2800", "6000,5000,2800", "0,5000,2800", "0,-100,2800"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) +
          " posc#2000:-100:0;3000:-100:0;3000:-100:2100;2000:-100:2100"});
    const std::string door = "objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL));
    // The first group is a stack of corner bars from the foot of the wall to its top, each ending
    // at 1950, 50 before the door. The second is a row from the door's other side at 3000 to the
    // end of the wall, bent over into the slab.
    const int corner =
                  Bars("5000 -100 0", {"1950,-100,-1100", "0,-100,-1100", "0,2900,-1100", "0,2900,-1100", "0,-100,-1100", "0,-100,2600"}),
              upright = Bars("5000 -100 0",
                             {"3000,-100,1800", "3000,-100,2800", "3000,900,2800", "3000,900,2800", "3000,-100,2600", "6000,-100,2600"});
    Move(door, "dx 300");
    EXPECT_EQ(Reach(corner, &Vector_c::x), std::pair(0L, 2250L)) << "though the first one lies below it";
    EXPECT_EQ(Reach(upright, &Vector_c::x), std::pair(3300L, 6000L));
    Move(door, "dz 200");
    // The door goes up by 200 and its head to 2300. The bars beside it end below and above that
    // height, from 1800 to 2800, and have to ignore it, because they are held by the wall's top
    // and the slab.
    EXPECT_EQ(Reach(upright, &Vector_c::z), std::pair(1800L, 2800L));
    printed.clear();
    Change("Panel", wall, {"profile 4000*200"});
    // At 4000 the wall goes up to 2900, past the slab's top at 2800. The bars that were bent into
    // the slab have less around them for the time being. One message about this is enough, so the
    // other one, which would fit too, must not come.
    EXPECT_NE(printed.find("less concrete around them"), printed.npos) << "the slab isn't higher yet: " << printed;
    EXPECT_EQ(printed.find("Bars now stand outside the concrete"), printed.npos) << "told once: " << printed;
}

TEST_F(CastInPlace, WallsThatPartOrStandInASlabAfterAChangeAreNamed) {
    const std::string wall = std::to_string(Create("Panel", {"profile 2700*240"}, {"0,0,0", "6000,0,0", "6000,0,0"})),
                      cross = std::to_string(Create("Panel", {"profile 2700*240"}, {"3000,120,0", "3000,5000,0", "3000,5000,0"})),
                      end = std::to_string(Create("Panel", {"profile 2700*240"}, {"6000,120,0", "6000,5000,0", "6000,5000,0"}));
    const int slab = Create("Slab", {"profile 200", "position_depth Behind"},
                            {"-120,-120,2900", "6120,-120,2900", "6120,5000,2900", "-120,5000,2900", "-120,-120,2900"});
    // Selects the part, runs the change, undoes it and reads the number that stands behind the
    // message. stoi stops at the first character that is no digit, so the names that follow don't
    // matter. Without the message the result is 0.
    const auto told = [](const std::string& part, const Lines_t& change) {  // how many pairs
        printed.clear();
        play({"objects " + part});
        play(change);
        const std::string words = "stand apart, or in each other: ";
        const size_t at = printed.find(words);
        play({"action Undo"});
        return at == printed.npos ? 0 : std::stoi(printed.substr(at + words.size()));
    };
    const auto moved = [](const std::string& dx, const std::string& dy) {
        return Lines_t{"action MoveTranslate", "push Move dia_move_clear", "set Move dx " + dx,
                       "set Move dy " + dy,    "push Move dia_move_apply", "push Move dia_move_ok"};
    };
    const auto changed = [](const std::string& value) {
        return Lines_t{"action ConcreteSlabProperties", "push diaConcreteSlab get", "set diaConcreteSlab " + value,
                       "push diaConcreteSlab modify", "push diaConcreteSlab cancel"};
    };
    EXPECT_EQ(told(std::to_string(slab), changed("profile 220")), 0) << "the walls end under it";
    // A change that moves nothing must not lead to a search that names old contacts. With 220 the
    // slab reaches down to 2680, where the walls ended at 2700, and they have to get lower to keep
    // this at 0.
    EXPECT_EQ(told(std::to_string(slab), changed("name ROOF")), 0);
    EXPECT_EQ(told(cross, moved("600", "0")), 0) << "along the wall and under the slab";
    EXPECT_EQ(told(cross, moved("0", "150")), 1) << "away from the wall " << wall;
    // Moved by 300 the wall's near face is at 6180, while both the long wall and the slab end at
    // or before 6120. It has lost two neighbours at once. By 9000 it is so far away that it counts
    // as put elsewhere on purpose.
    EXPECT_EQ(told(end, moved("300", "0")), 2) << "past the end of the wall and the slab";
    EXPECT_EQ(told(end, moved("9000", "0")), 0) << "elsewhere";
}

TEST_F(CastInPlace, WhatEndsUnderAFloorGoesOnDoingSoWhereThatGetsThicker) {
    const auto slab = [](const std::string& thickness, const std::string& z) {
        return Create("Slab", {"profile " + thickness, "position_depth Behind"},
                      {"-100,-100," + z, "6100,-100," + z, "6100,5000," + z, "-100,5000," + z, "-100,-100," + z});
    };
    // The beam hangs under the upper floor, with its top at 2800, and is 400 high. The first
    // column ends under it at 2400, the second one under the floor itself, so each has another
    // underside to follow.
    const Lines_t hanging{"profile 400*300", "position_depth Behind"};
    const Ids_t floors{slab("300", "0"), slab("200", "3000")};
    const Ids_t parts{
        Create("Panel", {"profile 2800*200"}, {"0,0,0", "6000,0,0", "6000,0,0"}),
        Create("Beam", hanging, {"3000,100,2800", "3000,5000,2800"}),
        Create("Column", {"profile 300*300", "bottom 0", "top 2400"}, {"3000,4000,0"}),
        Create("Column", {"profile 300*300", "bottom 0", "top 2800"}, {"5500,4000,0"}),
        Create("StripFooting", {"profile 400*800"}, {"0,0,-300", "6000,0,-300", "6000,0,-300"}),
        Create("PadFooting", {"profile 1200*1200", "bottom -800", "top -300"}, {"3000,4000,0"}),
        Create("Slab", {"profile 250", "position_depth Behind"},
               {"900,1500,-800", "2100,1500,-800", "2100,2900,-800", "900,2900,-800", "900,1500,-800"}),
        Create("Panel", {"profile 500*300"}, {"900,1650,-800", "2100,1650,-800", "2100,1650,-800"}),     // a side of the sump
        Create("Panel", {"profile 750*200"}, {"800,3000,-1050", "2200,3000,-1050", "2200,3000,-1050"}),  // and one beside its bottom
    };
    // The lower and upper level of each part, in the order in which they were created above. The
    // later single checks use this order: [2] is the column under the beam and [7] the side of the
    // sump.
    const auto heights = [&parts] {
        std::vector<std::pair<long, long>> all;
        for (const int id : parts) {
            geometry::Extrema_c box;
            EXPECT_TRUE(models().GetExtrema(id, 3, box));
            all.emplace_back(std::lround(box.min.z), std::lround(box.max.z));
        }
        return all;
    };
    using Heights_t = std::vector<std::pair<long, long>>;
    const Heights_t before = heights();
    EXPECT_EQ(
        before,
        (Heights_t{{0, 2800}, {2400, 2800}, {0, 2400}, {0, 2800}, {-700, -300}, {-800, -300}, {-1050, -800}, {-800, -300}, {-1050, -300}}));
    // The upper floor comes down to 2740 and the lower one to -350. What stands under them gets
    // shorter, as the wall does from 2800 to 2740, while beam and footings keep their size and
    // move down as a whole. The bottom of the sump touches neither floor and stays.
    Change("Slab", floors[1], {"profile 260"});
    Change("Slab", floors[0], {"profile 350"});
    EXPECT_EQ(
        heights(),
        (Heights_t{{0, 2740}, {2340, 2740}, {0, 2340}, {0, 2740}, {-750, -350}, {-850, -350}, {-1050, -800}, {-800, -350}, {-1050, -350}}));
    Change("Slab", floors[1], {"profile 200"});
    Change("Slab", floors[0], {"profile 300"});
    // Back at the old thicknesses all nine must be as at first. This also shows that a part that
    // was shortened can find its floor again.
    EXPECT_EQ(heights(), before);
    Change("Beam", parts[1], {"profile 500*300"});
    EXPECT_EQ(heights()[2], std::pair(0L, 2300L)) << "under a deeper beam";
    // The floor would reach down to -790 while the side of the sump stands on -800. Ten
    // millimetres are no wall, so it keeps its old height instead of being squeezed to nothing.
    Change("Slab", floors[0], {"profile 790"});
    EXPECT_EQ(heights()[7], std::pair(-800L, -300L)) << "no room is left for a side of the sump";
}

TEST_F(CastInPlace, BeamsAndWallsWithCornersGoOnEndingUnderAThickerFloor) {
    const int slab = Create("Slab", {"profile 250", "position_depth Behind"},
                            {"0,0,3000", "12000,0,3000", "12000,9000,3000", "0,9000,3000", "0,0,3000"});
    // A beam with a corner is made by another command than the usual beam, so Create can't be
    // used. The dialog is the same, and the properties are set in the same order.
    play({"action ConcreteBeamProperties", "set diaConcreteBeam profile 300*250", "set diaConcreteBeam position_depth Behind",
          "push diaConcreteBeam ok", "action CreateConcretePolybeam"});
    const int beam = Pick({"1000,3000,2750", "5000,3000,2750", "9000,5000,2750", "9000,5000,2750"}, DB_PART),
              wall = Create("Panel", {"profile 2750*200"}, {"1000,6000,0", "5000,6000,0", "5000,8000,0", "5000,8000,0"});
    const auto levels = [](int id) {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(id, 3, box));
        return std::pair(std::lround(box.min.z), std::lround(box.max.z));
    };
    // With a thickness of 290 the underside is at 3000 - 290 = 2710. The beam goes down whole,
    // still 300 high, and the wall loses 40 at its top but not at its foot. 250 brings both back.
    for (const auto& [profile, underside] : {std::pair("profile 290", 2710L), {"profile 250", 2750L}}) {
        Change("Slab", slab, {profile});
        EXPECT_EQ(levels(beam), std::pair(underside - 300, underside));
        EXPECT_EQ(levels(wall), std::pair(0L, underside));
    }
}

TEST_F(CastInPlace, WallsGetLowerUnderAThickerFloorThatEndsOnThemOrBeforeTheirAxis) {
    // The slab ends either on the axes of the walls or 10 beyond them, towards the middle of the
    // room. In both cases it lies on less than half of each wall, whose faces are 150 from the
    // axis.
    for (const char* end : {"0", "10"}) {
        Ids_t walls;
        for (const std::string y : {"0", "3000"})
            walls.push_back(Create("Panel", {"profile 3000*300"}, {"0," + y + ",-3000", "5000," + y + ",-3000", "5000," + y + ",-3000"}));
        const std::string low = std::string(",") + end + ",150", high = std::string(",") + std::to_string(3000 - std::stoi(end)) + ",150";
        const int floor =
            Create("Slab", {"profile 150", "position_depth Behind"}, {"0" + low, "5000" + low, "5000" + high, "0" + high, "0" + low});
        // The top is at 150 and the slab was 150 thick, so it rested on the walls at 0. With 180
        // it reaches to -30, and that is how high the walls may go.
        Change("Slab", floor, {"profile 180"});
        for (const int wall : walls) {
            geometry::Extrema_c box;
            EXPECT_TRUE(models().GetExtrema(wall, 3, box));
            EXPECT_EQ(std::pair(std::lround(box.min.z), std::lround(box.max.z)), std::pair(-3000L, -30L)) << end;
        }
        play({"action SelectAll", "action DeleteSelected"});
    }
}

TEST_F(CastInPlace, WallsAndFloorsGoOnEndingAtWallsThatGetThickerOrThinner) {
    // In each of these walls one end lies at another wall: the first begins at the second's outer
    // face, -150, and the second at the first's inner face, 150. The third begins at the second's
    // inner face.
    const Ids_t walls{Create("Panel", {"profile 2700*300"}, {"0,-150,0", "0,5000,0", "0,5000,0"}),
                      Create("Panel", {"profile 2700*300"}, {"150,0,0", "5000,0,0", "5000,0,0"}),
                      Create("Panel", {"profile 2700*300"}, {"5000,150,0", "5000,5000,0", "5000,5000,0"})};  // half of its end lies there
    const auto slab = [](const std::string& corner, const std::string& z) {                                  // from the corner of the walls
        const std::string end = ",5000," + z;
        return Create(
            "Slab", {"profile 200", "position_depth Behind"},
            {corner + ',' + corner + ',' + z, "5000," + corner + ',' + z, "5000" + end, corner + end, corner + ',' + corner + ',' + z});
    };
    // One floor lies between the walls, with its corner on the inner faces at 150, the other on
    // top of them, with its corner at the outer faces at -150. The one has to get smaller and the
    // other larger when the walls grow.
    const Ids_t floors{slab("150", "1500"), slab("-150", "2900")};  // between them, and on them
    const auto ends = [&] {
        std::vector<std::pair<long, long>> ends;
        for (const Ids_t& parts : {walls, floors})
            for (const int id : parts) {
                const Vector_c p = model::objects::PointsThatLie(id).at(0);
                ends.emplace_back(std::lround(p.x), std::lround(p.y));
            }
        return ends;
    };
    const auto before = ends();
    // The three walls are selected together and changed in one step, so that each of them has to
    // find the new face of a wall that is being changed itself.
    const auto change = [&](const std::string& thickness) {
        std::string all = "objects";
        for (const int wall : walls) all += ' ' + std::to_string(wall);
        play({all, "action ConcretePanelProperties", "push diaConcretePanel get", "set diaConcretePanel profile 2700*" + thickness,
              "push diaConcretePanel modify", "push diaConcretePanel cancel"});
    };
    printed.clear();
    change("350");
    // 350 thick means faces 175 from the axes. Each end and each corner thus moves by 25, outwards
    // or inwards, in the one direction that is square to the face that it touches. The end at 5000
    // of the third wall stays in x.
    EXPECT_EQ(ends(), (std::vector<std::pair<long, long>>{{0, -175}, {175, 0}, {5000, 175}, {175, 175}, {-175, -175}}));
    change("300");
    EXPECT_EQ(ends(), before);
    EXPECT_EQ(printed.find("stand apart"), printed.npos) << printed;
}

TEST_F(CastInPlace, TheNextWallInLineGoesOnBeginningWhereOneEndsFlushWithAThickerWall) {
    // With "Right" each wall lies wholly on one side of its line. The wall across therefore goes
    // from 6000 to 6300, and the first one ends flush with its far face, where the next one
    // begins.
    const Lines_t right{"profile 2700*300", "position_plane Right"};
    const int first = Create("Panel", right, {"0,0,0", "6300,0,0", "6300,0,0"}),
              across = Create("Panel", right, {"6000,0,0", "6000,4000,0", "6000,4000,0"}),
              next = Create("Panel", right, {"6300,0,0", "8600,0,0", "8600,0,0"});
    const auto change = [across](const std::string& profile) { Change("Panel", across, {"profile " + profile}); };
    const auto meeting = [&] {
        return std::pair(std::lround(model::objects::PointsThatLie(first).at(1).x),
                         std::lround(model::objects::PointsThatLie(next).at(0).x));
    };
    // The wall across grows to 6350. The first wall must follow to stay flush, and the next one
    // must follow that, although it touches the wall across only at the same place.
    change("2700*350");
    EXPECT_EQ(meeting(), std::pair(6350L, 6350L));
    change("2700*250");
    EXPECT_EQ(meeting(), std::pair(6250L, 6250L));
}

TEST_F(CastInPlace, WhatLiesFlushWithColumnsStaysFlushWhereTheyGetThickerOrThinner) {
    const auto column = [](int bottom, const std::string& place) {
        return Create("Column", {"profile 300*300", "bottom " + std::to_string(bottom), "top " + std::to_string(bottom + 2800)}, {place});
    };
    Ids_t lower;
    for (const char* place : {"0,0", "5000,0", "0,4500", "5000,4500"}) lower.push_back(column(0, place));
    const Lines_t beam{"profile 400*200", "position_depth Behind"};
    // Each of these lies flush with a face of the columns for another reason, at 150 from their
    // middle: with its side, with its end, or at a fixed gap of 20 before them as the last panel
    // does.
    const Ids_t followers{
        Create("Beam", beam, {"-150,-50,3200", "5150,-50,3200"}),  // on their heads
        Create("Beam", beam, {"-150,4550,3200", "5150,4550,3200"}),
        Create("Slab", {"profile 200", "position_depth Front"},
               {"-150,-150,3200", "5150,-150,3200", "5150,4650,3200", "-150,4650,3200", "-150,-150,3200"}),
        Create("Panel", {"profile 800*150"}, {"-150,-75,3400", "5150,-75,3400", "5150,-75,3400"}),  // a parapet
        Create("Panel", {"profile 2800*200"}, {"150,-50,0", "4850,-50,0", "4850,-50,0"}),           // between two of them
        Create("Panel", {"profile 2800*150"}, {"-245,-150,0", "-245,4650,0", "-245,4650,0"}),       // before them, with a joint
    };
    // The steel beam lies between two columns with its side on their far face at 4650. It is made
    // by the general command, which has its own dialog and therefore doesn't go through Create.
    play({"action PartProperties", "set part_attrib profile UPE200", "push part_attrib ok", "action CreateBeam"});
    const int steel = Pick({"150,4610,2000", "4850,4610,2000"}, DB_PART);
    // This column stands on the slab over one of the lower ones, but isn't selected with them. It
    // keeps its size and has to keep its place as well, even if the faces below it go out.
    const int upper = column(3400, "0,4500");
    // Four numbers in each line, the extent of a part in plan, in the order of the list and with
    // the steel beam and the upper column at the end. The heights play no part in being flush and
    // are left out.
    const auto places = [&] {
        std::string text;
        const auto add = [&text](int id) {
            geometry::Extrema_c box;
            EXPECT_TRUE(models().GetExtrema(id, 3, box));
            for (const double at : {box.min.x, box.max.x, box.min.y, box.max.y}) text += std::to_string(std::lround(at)) + ' ';
            text += '\n';
        };
        std::ranges::for_each(followers, add);
        add(steel);
        add(upper);
        return text;
    };
    const std::string before = places();
    const auto change = [&lower](const std::string& profile) {
        std::string all = "objects";
        for (const int id : lower) all += ' ' + std::to_string(id);
        play({all, "action ConcreteColumnProperties", "push diaConcreteColumn get", "set diaConcreteColumn profile " + profile,
              "push diaConcreteColumn modify", "push diaConcreteColumn cancel"});
    };
    change("400*400");
    // Columns of 400 have their faces at 200, so each flush side moves by 50. The first beam goes
    // as a whole from -150..50 to -200..0 and gets longer at both ends, while the panel between
    // two columns gets shorter, from 150..4850 to 200..4800.
    EXPECT_EQ(places(),
              "-200 5200 -200 0 \n-200 5200 4500 4700 \n-200 5200 -200 4700 \n-200 5200 -200 -50 \n200 4800 -200 0 \n"
              "-370 -220 -200 4700 \n150 4850 4620 4700 \n-150 150 4350 4650 \n");
    change("300*300");
    EXPECT_EQ(places(), before);
    Change("Column", lower[0], {"profile 400*400"});
    // Only the one column at 0,0 has grown. Its beam begins at -200 now, but ends at 5150 and
    // stays at -150 in y, as the other column still has its face there. The 14 characters are just
    // these three numbers.
    EXPECT_EQ(places().substr(0, 14), "-200 5150 -150") << "one column takes the end of its beam along, and neither beam nor floor aside";
}

TEST_F(CastInPlace, BeamsAsWideAsTheirColumnsStayFlushWithTheOuterFacesOfThoseAndWhatStandsOutIsNamed) {
    // The ids are gathered as a text with a blank before each. That suits the selection of all
    // six, and the first one alone can be cut out up to the second blank.
    std::string columns;
    Ids_t beams;
    for (const std::string y : {"0", "4500", "9000"}) {
        for (const std::string x : {"0,", "5000,"})
            columns += ' ' + std::to_string(Create("Column", {"profile 300*300", "bottom 0", "top 2800"}, {x + y}));
        beams.push_back(Create("Beam", {"profile 400*300", "position_depth Behind"}, {"-150," + y + ",3200", "5150," + y + ",3200"}));
    }
    const int slab = Create("Slab", {"profile 200", "position_depth Front"},
                            {"-150,-150,3200", "5150,-150,3200", "5150,9150,3200", "-150,9150,3200", "-150,-150,3200"});
    const auto change = [](const std::string& ids, const std::string& profile) {
        printed.clear();
        play({"objects" + ids, "action ConcreteColumnProperties", "push diaConcreteColumn get", "set diaConcreteColumn profile " + profile,
              "push diaConcreteColumn modify", "push diaConcreteColumn cancel"});
    };
    // The y of the slab's first corner and then of the axis of each beam. The two ends and the
    // middle of the building must behave differently, so all three beams are looked at.
    const auto places = [&] {
        std::vector<long> y{std::lround(model::objects::PointsThatLie(slab).at(0).y)};
        for (const int id : beams) y.push_back(std::lround(models().GetAxisPoints(id).front().y));
        return y;
    };
    change(columns, "360*360");
    // The columns of 360 stand out 180 from their middle. The slab's edge goes to -180, and the
    // first beam, 300 wide, has to have its outer face there, which puts its axis at -180 + 150 =
    // -30. The last one is the mirror image, and the middle one stays.
    EXPECT_EQ(places(), (std::vector<long>{-180, -30, 4500, 9030}));
    EXPECT_EQ(printed.find("stand out"), printed.npos) << printed;
    change(columns, "300*300");
    EXPECT_EQ(places(), (std::vector<long>{-150, 0, 4500, 9000}));
    // A single column gets larger while its neighbour in the same row doesn't. Beam and slab can't
    // be flush with both, so they stay where they are and the column is named.
    change(columns.substr(0, columns.find(' ', 1)), "360*360");
    EXPECT_EQ(places(), (std::vector<long>{-150, 0, 4500, 9000}));
    EXPECT_NE(printed.find("stand out now: 1. COLUMN"), printed.npos) << printed;
    // This column stands at 25, so its face is at -125, 25 within the slab's edge at -150. With
    // 340 it comes to -145 and is still inside, with 400 to -175 and beyond the edge. Only the
    // latter is worth a word.
    const std::string inside = ' ' + std::to_string(Create("Column", {"profile 300*300", "bottom 0", "top 3200"}, {"25,2500"}));
    change(inside, "340*340");
    EXPECT_EQ(printed.find("stand out"), printed.npos) << printed;
    change(inside, "400*400");
    EXPECT_NE(printed.find("stand out now: 1. COLUMN"), printed.npos) << "it stood 5 inside the edge: " << printed;
}

TEST_F(CastInPlace, SteelGirdersOnTheHeadsOfColumnsStayFlushWithTheirOuterFaces) {
    std::string columns;
    for (const char* const x : {"0,0", "5000,0", "10000,0"})
        columns += ' ' + std::to_string(Create("Column", {"profile 300*300", "bottom 0", "top 3000"}, {x}));
    // The girder lies on the heads, from end to end of the row. Its axis is at y = 75, and half
    // its width of 150 brings its side to 150, the face of the columns.
    play({"action PartProperties", "set part_attrib profile IPE300", "set part_attrib position_depth Front", "push part_attrib ok",
          "action CreateBeam", "keyin -150,75,3000", "keyin 10150,75,3000", "action Interrupt"});
    const int girder = models().db_last_object_id(DB_PART);
    // For columns of 400 the face is at 200 and the axis has to be at 200 - 75 = 125. The second
    // round brings the columns back and the girder with them.
    for (const auto& [profile, y] : {std::pair("400*400", 125), std::pair("300*300", 75)}) {
        play({"objects" + columns, "action ConcreteColumnProperties", "push diaConcreteColumn get",
              std::string("set diaConcreteColumn profile ") + profile, "push diaConcreteColumn modify", "push diaConcreteColumn cancel"});
        EXPECT_EQ(std::lround(models().GetAxisPoints(girder).front().y), y) << profile;
    }
    printed.clear();
    // The middle column is found by a small box within its foot. Moved by 400 it leaves the
    // girder, which goes on over it unsupported.
    Move("objects " + std::to_string(models().ObjectsInBox({{4900, -10, 100}, {5100, 10, 200}}).at(0)), "dy 400");
    EXPECT_NE(printed.find("stand apart, or in each other: 2."), printed.npos) << "the middle column no longer carries it: " << printed;
}

TEST_F(CastInPlace, BarsSnapToCornersOfTheConcreteAndOtherPartsAsSwitched) {
    Create("Panel", {"profile 2700*240"}, {"0,0,0", "5000,0,0", "5000,0,0"});
    // A drag that ends where it begins counts as a click that may snap, unlike "pick", which takes
    // the point as it is.
    const auto corner = [](const std::string& x) {  // a click that snaps
        return "drag \"View_02 window_1\" " + x + " -120 2700 " + x + " -120 2700";
    };
    // The settings are put back to what a user finds at first, since another choice would decide
    // where the clicks land.
    diaSetSnapSettings({}, true);  // as a user finds them
    play({"view3d -30 20", "action CreateSingleRebar", "pick \"View_02 window_1\" 2500 -120 1300", corner("0"), corner("5000"),
          "pick \"View_02 window_1\" 5000 -120 2700 2", "action Interrupt"});
    // Both ends have to be at the wall's upper corners to within a tenth of a millimetre. In a
    // view that is turned by 30 and 20 degrees a point that was only clicked would have no certain
    // depth, so this can't come out by chance.
    const std::vector<Vector_c> bar = DrawnPoints(productmodel::Structural().ObjectIds(DB_REBAR).at(0));
    EXPECT_LT(geometry::Distance(bar.front(), {0, -120, 2700}), 0.1);
    EXPECT_LT(geometry::Distance(bar.back(), {5000, -120, 2700}), 0.1);
    // The same two clicks while a beam is drawn give another point: its axis is near z = 0, where
    // the wall was drawn, and not at its top edge at 2700.
    play({"action Undo", "action CreateConcreteBeam", corner("0"), corner("5000"), "action Interrupt"});
    EXPECT_LT(models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).back()).front().z, 1) << "on the line of the wall";
}

TEST_F(CastInPlace, BarsThatEndAtAnOpeningFollowItWhicheverEndOfTheirRangeIsThere) {
    const int slab = Create("Slab", {"profile 250"}, {"0,0,0", "10000,0,0", "10000,6000,0", "0,6000,0", "0,0,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) + " posc#4000:2000:0;5200:2000:0;5200:2800:0;4000:2800:0"});
    const int opening = models().db_last_object_id(DB_ANTIMATERIAL);
    const char *from = "0,0,0", *to = "0,6000,0";
    // The first two rows are the same but for the direction of their range: the one ends at the
    // opening's edge at 4000, the other begins there. The third lies across it and reaches 1000
    // past each side.
    const int left = Bars("9000 5000 125", {from, to, to, from, "4000,0,0"}),
              turned = Bars("9000 5000 125", {"4000,0,0", "4000,6000,0", "4000,6000,0", "4000,0,0", from}),
              trimmer = Bars("9000 5000 125", {"3000,2000,0", "6200,2000,0", "6200,2000,0", "3000,2000,0", "3000,1800,0"});
    play({"objects " + std::to_string(opening), "action MoveTranslate", "push Move dia_move_clear", "set Move dx 400",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    const auto reach = [](int bars) {
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : model::store::Db().Get<db_rebar_s>(bars)->polygons)
            for (const Vector_c& p : polygon.points) box.Add(p);
        return std::pair(box.min.x, box.max.x);
    };
    // Beginning or end, the side at the opening goes to 4400 and the other one stays at 0. The
    // trimmer moves whole. Exact doubles can be compared here since the shift of 400 is a whole
    // number.
    EXPECT_EQ(reach(left), std::pair(0.0, 4400.0));
    EXPECT_EQ(reach(turned), std::pair(0.0, 4400.0));
    EXPECT_EQ(reach(trimmer), std::pair(3400.0, 6600.0));
}

TEST_F(CastInPlace, BarsFillTheLegOfASlabWithAnInwardCornerThatMoves) {
    // The outline has an inward corner at 2500,2000, so the slab has a wide part up to 2000 and a
    // narrow leg beyond. One group fills the leg, the other the wide part, and they meet at that
    // height.
    const int slab =
        Create("Slab", {"profile 200"}, {"0,0,0", "6000,0,0", "6000,2000,0", "2500,2000,0", "2500,5000,0", "0,5000,0", "0,0,0"});
    const int beyond = Bars("300 300 0", {"0,2000,0", "2500,2000,0", "2500,2000,0", "0,2000,0", "0,5000,0"});
    const int upTo = Bars("300 300 0", {"0,0,0", "0,2000,0", "0,2000,0", "0,0,0", "6000,0,0"});
    play({"view3d 0 90", "objects " + std::to_string(slab), "action ZoomSelected", "pick \"View_02 window_1\" 6000 2000 0",
          "pick \"View_02 window_1\" 2500 2000 0 1 8", "action MoveTranslate", "push Move dia_move_clear", "set Move dy 600",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    using Points_t = std::vector<Vector_c>;
    // The inner edge goes from 2000 to 2600, though no outer edge of the leg has moved. The bars
    // beyond begin 600 later, and the ones before it get 600 longer, so that they still meet.
    EXPECT_EQ(DrawnPoints(beyond), (Points_t{{0, 2600, 0}, {2500, 2600, 0}}));
    EXPECT_EQ(DrawnPoints(upTo), (Points_t{{0, 0, 0}, {0, 2600, 0}}));
}

TEST_F(CastInPlace, CornerBarsOfAStripFootingKeepTheirLegs) {
    const int footing = Create("StripFooting", {"profile 400*1000"}, {"0,0,0", "5000,0,0", "5000,4500,0", "5000,4500,0"});
    // The footing is 1000 wide around a line with a corner at 5000,0, and the bars lie along its
    // outer side there, with two legs of 900.
    const int bars =
        Bars("2500 -500 -200", {"4600,-500,-400", "5500,-500,-400", "5500,400,-400", "5500,400,-400", "4600,-500,-400", "4600,-500,0"});
    Change("StripFooting", footing, {"profile 400*800"});
    // At 800 wide the outer corner goes from 5500,-500 to 5400,-400. The free ends have to make
    // the same move, or the legs would get shorter or longer: 5400 - 4500 and 500 + 400 are 900
    // each.
    EXPECT_EQ(DrawnPoints(bars), (std::vector<Vector_c>{{4500, -400, -400}, {5400, -400, -400}, {5400, 500, -400}}));
}

TEST_F(CastInPlace, StartersStayInTheColumnWhenItsFootingOrTheColumnGetsAnotherSize) {
    const int footing = Create("PadFooting", {"profile 2000*1800", "bottom -600", "top 0"}, {"0,0"});
    // The starters are drawn before the column exists, in the footing and 800 above it. Their
    // upright leg is at -200,-200, which becomes the corner of the column that is created next.
    const int starters =
        Bars("0 -900 -300", {"-500,-200,-600", "-200,-200,-600", "-200,-200,800", "-200,-200,800", "-500,-200,-600", "-500,200,-600"});
    const int column = Create("Column", {"profile 400*400", "bottom 0", "top 3000"}, {"0,0"});
    Change("PadFooting", footing, {"profile 1200*1400"});
    using Points_t = std::vector<Vector_c>;
    // The footing shrinks to 1200 by 1400, and its faces come as near as 600 and 700. The feet
    // reach out to -500 and still lie inside, so nothing has to change.
    EXPECT_EQ(DrawnPoints(starters), (Points_t{{-500, -200, -600}, {-200, -200, -600}, {-200, -200, 800}}));
    Change("Column", column, {"profile 300*500"});
    // The column is now 300 by 500, with its corner at -150,-250. The bars move by 50 in both
    // directions, and the feet with them, so that each keeps its 300.
    EXPECT_EQ(DrawnPoints(starters), (Points_t{{-450, -250, -600}, {-150, -250, -600}, {-150, -250, 800}}));
}

TEST_F(CastInPlace, StartersOfARoundColumnGoOutwardsWithItsFace) {
    Create("PadFooting", {"profile 2000*2000", "bottom -600", "top 0"}, {"0,0"});
    Ids_t starters;
    // Three bars on one circle: 90 and 120 give 150, like the first. One lies on an axis and two
    // aslant, so that a shift along x or y alone would fail for the latter.
    for (const std::string at : {"150,0", "90,120", "-90,-120"}) {
        play({"action CreateSingleRebar", "pick \"View_01 window_1\" 0 -1000 -300"});
        starters.push_back(Pick({at + ",-500", at + ",900", at + ",900"}, DB_REBAR));
    }
    const int column = Create("Column", {"profile D400", "bottom 0", "top 3000"}, {"0,0"});
    const auto radii = [&starters] {
        std::vector<double> all;
        for (const int id : starters)
            for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines())
                for (const Vector_c& p : bar.points) all.push_back(std::hypot(p.x, p.y));
        return all;
    };
    std::vector<double> before = radii();
    // From D400 to D500 the face goes out by 50, then to D440 back by 30. Every bar must keep its
    // angle and change only its distance from the middle. `before` is renewed in each round, since
    // the sizes follow one another.
    for (const auto& [profile, by] : {std::pair("profile D500", 50.0), {"profile D440", -30.0}}) {
        Change("Column", column, {profile});
        const std::vector<double> now = radii();
        for (size_t i = 0; i < now.size(); ++i) EXPECT_NEAR(now[i], before[i] + by, 0.1) << profile;
        before = now;
    }
}

TEST_F(CastInPlace, ARowOfWallBarsStaysLevelOnAFootingThatIsStillTooShort) {
    // The footing is 4000 long and the wall and its bars 6500. The last bars have no footing under
    // them, which is the state of a model in which one part has been made longer and the other not
    // yet.
    const int footing = Create("StripFooting", {"profile 400*800"}, {"0,0,0", "4000,0,0", "4000,0,0"});
    Create("Panel", {"profile 3000*200"}, {"0,0,0", "6500,0,0", "6500,0,0"});
    const int bars = Bars("2000 -100 2950", {"0,-100,-400", "0,-100,3000", "0,-100,3000", "0,-100,-400", "6500,-100,-400"});
    const double before = Levels(bars).first;
    Change("StripFooting", footing, {"profile 500*800"});
    std::set<long> levels;
    for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines())
        levels.insert(std::lround(bar.points[0].z));
    // The footing is 100 deeper, so all feet go 100 down. The set must hold a single level: if
    // only the bars over the footing went along, there would be two, or a slanting row.
    EXPECT_EQ(levels, std::set<long>{std::lround(before) - 100});
}

TEST_F(CastInPlace, WallBarsEndWithTheirWallThoughItsFootingGetsShorterLater) {
    const int footing = Create("StripFooting", {"profile 400*800"}, {"0,0,0", "6500,0,0", "6500,0,0"}),
              wall = Create("Panel", {"profile 3000*200"}, {"0,0,0", "6500,0,0", "6500,0,0"}),
              bars = Bars("2000 -100 2950", {"0,-100,-400", "0,-100,3000", "0,-100,3000", "0,-100,-400", "6500,-100,-400"});
    play({"view3d 0 90"});
    // The wall is shortened first and takes the bars with it, while the footing is 1500 too long.
    // When the footing follows, the bars are at 5000 already and must not be moved a second time.
    for (const int part : {wall, footing}) {
        play({"objects " + std::to_string(part), "action ZoomSelected"});
        Move("pick \"View_02 window_1\" 6500 0 0", "dx -1500");
    }
    EXPECT_EQ(Reach(bars, &Vector_c::x), std::pair(0L, 5000L));
}

TEST_F(CastInPlace, WhoTypesTheLowerCornerOfARampStraightBelowTheUpperOneIsToldWhySomeBarsLieOutside) {
    // The slab is 400 thick square to its surface, which rises 360 over 3000. Its lower corners
    // therefore don't lie below the upper ones but some 48 to the side, and points typed as
    // straight below miss the concrete at one end.
    Create("Slab", {"profile 400", "position_depth Behind"}, {"0,0,0", "3000,0,360", "3000,2000,360", "0,2000,0", "0,0,0"});
    printed.clear();
    Bars("1500 0 -20", {"0,0,-400", "0,2000,-400", "0,2000,-400", "0,0,-400", "3000,0,-40"});
    EXPECT_NE(printed.find("its lower corners don't lie straight below"), std::string::npos) << printed;
}

TEST_F(CastInPlace, StirrupsStayCloseAtBothEndsOfAColumnThatGetsAnotherHeight) {
    const int column = Create("Column", {"profile 400*400", "bottom 0", "top 3600"}, {"0,0"});
    // Ten spaces of 100, eight of 200 and nine of 100 make 3500 in a column of 3600. The close
    // ones at both ends are what has to survive, so the middle has to take up each difference.
    play({"action RebarGroupProperties", "set rebar_group optMnuRebarMethod \"Exact spacings\"",
          "set rebar_group txtFldExactSpacingValues \"10*100 8*200 9*100\"", "push rebar_group ok", "action CreateRebarGroup",
          "pick \"View_01 window_1\" 0 -200 2000"});
    const int stirrups = Pick(
        {"-200,-200,0", "200,-200,0", "200,200,0", "-200,200,0", "-200,-200,0", "-200,-200,0", "-200,-200,0", "-200,-200,3600"}, DB_REBAR);
    // How far below the head the last stirrup lies. Taken from the drawing, it is the measure for
    // all other heights.
    const double below = 3600 - Levels(stirrups).second;
    // The heights follow each other without undo, down to 1800, where the two close zones of 1000
    // and 900 hardly fit, and then back to the first. A zone that was lost at the low height would
    // be missing at the end.
    for (const int height : {4500, 3150, 2700, 2005, 1800, 3600}) {
        Change("Column", column, {"top " + std::to_string(height)});
        std::vector<double> levels;
        for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(stirrups))->GetBarPolylines())
            levels.push_back(bar.points[0].z);
        EXPECT_NEAR(height - levels.back(), below, 1) << height;
        for (size_t i = 1; i < levels.size(); ++i) {
            // A space counts as one at an end if it lies within 900 of the foot or the head. There
            // it may be 100 at most, elsewhere 200, with 1 mm to spare for rounding. Smaller ones
            // are allowed, as the last ones may have to be squeezed.
            const bool isAtEnd = levels[i] < 900 || levels[i - 1] > height - 900;
            EXPECT_LT(levels[i] - levels[i - 1], isAtEnd ? 101 : 201) << height << " at " << levels[i];
        }
    }
}

TEST_F(CastInPlace, ALineOnAWallOrColumnIsAJointStraightThroughIt) {
    const int wall = Create("Panel", {"profile 6000*200"}, {"0,100,0", "3500,100,0", "3500,100,0"}),
              column = Create("Column", {"profile 400*400", "bottom 0", "top 6000"}, {"0,-5000"}),
              slab = Create("Slab", {"profile 250", "position_depth Behind"},
                            {"0,-9000,0", "6000,-9000,0", "6000,-6000,0", "0,-6000,0", "0,-9000,0"});
    const Pours pours;
    // Draws a joint, tells in which direction it is flat and where, and undoes it. An extent below
    // 1 mm in one axis is taken for the plane of the joint, so "z 3000" is a level one. "none" is
    // returned if nothing was made, and then there is nothing to undo either.
    const auto joint = [](const std::string& pick, const Lines_t& line) {  // where it lies
        const size_t before = productmodel::Structural().ObjectIds(DB_POUR_BREAK).size();
        play({"action CreatePourBreak", "pick \"View_01 window_1\" " + pick});
        // These points aren't given to play, since the last one may rightly be refused, and
        // whether a joint has come of it is found by counting.
        for (const std::string& point : line) vgRunScriptLine(("keyin !" + point).c_str(), nullptr);  // the last one may be refused
        play({"action Interrupt"});
        const Ids_t breaks = productmodel::Structural().ObjectIds(DB_POUR_BREAK);
        geometry::Extrema_c box;
        if (breaks.size() == before || !models().GetExtrema(breaks.back(), 0, box)) return std::string("none");
        play({"action Undo"});
        std::string found;
        for (const auto& [name, axis] : {std::pair("x ", &Vector_c::x), {"y ", &Vector_c::y}, {"z ", &Vector_c::z}})
            if (box.max.*axis - box.min.*axis < 1) found += name + std::to_string(std::lround(box.min.*axis));
        return found;
    };
    EXPECT_EQ(joint("1700 0 3000", {"0,0,3000", "3500,0,3000"}), "z 3000") << wall;
    // The joint at 3000 is brought back to see what happens to it when the wall rises by 500. It
    // has to be at 3500 then: 3400 and 3600 lie in different pours and 2900 and 3400 in the same
    // one. The first undo lowers the wall, the second removes the joint.
    play({"action Redo"});
    Raise(wall, "500");  // its joint goes along
    EXPECT_NE(models().GetPourAt(wall, {1700, 100, 3400}), models().GetPourAt(wall, {1700, 100, 3600}));
    EXPECT_EQ(models().GetPourAt(wall, {1700, 100, 2900}), models().GetPourAt(wall, {1700, 100, 3400}));
    play({"action Undo"});
    EXPECT_NE(models().GetPourAt(wall, {1700, 100, 2900}), models().GetPourAt(wall, {1700, 100, 3100}));
    play({"action Undo"});
    // A line in the middle of the wall instead of on its face gives the same joint. So do a line
    // up the face and one across the top, which both mean a cut at 1200. Beside the wall, or along
    // the very edge of the slab, there is nothing to divide.
    EXPECT_EQ(joint("1700 0 3000", {"0,100,3000", "3500,100,3000"}), "z 3000") << "no two skins";
    EXPECT_EQ(joint("1700 0 3000", {"1200,0,0", "1200,0,6000"}), "x 1200");
    EXPECT_EQ(joint("1700 0 3000", {"1200,0,0", "1200,200,0"}), "x 1200") << "as in a plan";
    EXPECT_EQ(joint("1700 0 3000", {"0,-50,3000", "3500,-50,3000"}), "none") << "beside it";
    EXPECT_EQ(joint("0 -5200 3000", {"-200,-5200,3000", "200,-5200,3000"}), "z 3000") << column;
    EXPECT_EQ(joint("3000 -8000 0", {"2000,-9000,0", "2000,-6000,0"}), "x 2000") << slab;
    EXPECT_EQ(joint("3000 -8000 0", {"0,-9000,-100", "0,-6000,-100"}), "none") << "at its edge";
}

TEST_F(CastInPlace, ALiftGoesAroundAllWallsOfARing) {
    const Pours pours;
    Create("Panel", {"profile 3000*250"}, {"0,0,0", "12000,0,0", "12000,8000,0", "0,8000,0", "0,0,0", "0,0,0"});
    // Each lift is undone after its pours are measured, so that the second one starts from an
    // undivided ring.
    const auto lift = [](const char* pick, const Lines_t& line) {
        play({std::string("action CreatePourBreak"), std::string("pick \"View_01 window_1\" ") + pick});
        for (const std::string& point : line) play({"keyin !" + point});
        play({"action Interrupt"});
        const std::multiset<long> litres = LitresOfPours();
        play({"action Undo"});
        return litres;
    };
    // The axis of the ring is 40000 long, and with 250 by 3000 this is 30000 litres. A joint at
    // half the height gives two halves, one at 1000 a third and two thirds. If it stayed in the
    // wall that was picked, the pieces would still hang together around the corners.
    EXPECT_EQ(lift("1000 -125 2000", {"0,-125,1500", "12000,-125,1500"}), (std::multiset<long>{15000, 15000}));
    EXPECT_EQ(lift("12125 1000 2000", {"12125,0,1000", "12125,8000,1000"}), (std::multiset<long>{10000, 20000}));
}

TEST_F(CastInPlace, AFloorThatLeavesTheWallItIsCastWithIsNamedWhereTheirJointPartsNothingAnyMore) {
    const Pours pours;
    // The wall ends at -250, right under the slab, and the two are cast as one. The joint at 3000
    // is drawn on the slab but parts the wall below as well.
    const int slab = Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,0", "6000,0,0", "6000,4000,0", "0,4000,0", "0,0,0"}),
              wall = Create("Panel", {"profile 2700*200"}, {"0,2000,-2950", "6000,2000,-2950", "6000,2000,-2950"});
    play({"action CreatePourBreak", "pick \"View_01 window_1\" 500 500 0", "keyin !3000,0,0", "keyin !3000,4000,0", "action Interrupt"});
    ASSERT_EQ(LitresOfPours().size(), 2u);
    const std::string both = std::to_string(slab) + ' ' + std::to_string(wall);
    // The slab is 4000 deep. Moved by 8000 it leaves the wall alone with no joint through it, by
    // 500 it still lies on it. When both move together nothing between them changes.
    for (const auto& [what, by, isTold] :
         {std::tuple(std::to_string(slab), "dy 8000", true), {std::to_string(slab), "dy 500", false}, {both, "dy 8000", false}}) {
        printed.clear();
        vgRunScriptLine("answer \"Objects outside\" 1", nullptr);
        Move("objects " + what, by);
        drive::UnusedAnswers();
        EXPECT_EQ(printed.find("cast in fewer pours now") != printed.npos, isTold) << what << by << printed;
        play({"action Undo"});
    }
}

TEST_F(CastInPlace, AnUprightJointLeavesTheOppositeWallWhole) {
    const Pours pours;
    // The line crosses only the near wall of the ring, from -200 to 200 in y. Its second point may
    // be refused and so isn't given to play. No undo follows, so the joints add up.
    const auto joint = [](const std::string& x) {
        play({"action CreatePourBreak", "pick \"View_01 window_1\" 1000 -125 2000", "keyin !" + x + ",-200,3000"});
        vgRunScriptLine(("keyin !" + x + ",200,3000").c_str(), nullptr);  // false: it divides nothing
        play({"action Interrupt"});
        return LitresOfPours();
    };
    const int ring = Create("Panel", {"profile 3000*250"}, {"0,0,0", "12000,0,0", "12000,8000,0", "0,8000,0", "0,0,0", "0,0,0"});
    EXPECT_EQ(joint("4000"), (std::multiset<long>{30000})) << "a ring with one joint still hangs together";
    // Two joints, at 4000 and 9000, cut out 5000 of the front wall: 5000 * 250 * 3000 is 3750
    // litres, and the other 26250 go around the ring in one piece.
    EXPECT_EQ(joint("9000"), (std::multiset<long>{3750, 26250}));
    const int between = models().GetPourAt(ring, {6000, 0, 1000});
    EXPECT_NE(between, models().GetPourAt(ring, {1000, 0, 1000}));
    // The back wall at the same x belongs to the larger piece. That shows that the joints weren't
    // drawn on through the whole ring.
    EXPECT_EQ(models().GetPourAt(ring, {6000, 8000, 1000}), models().GetPourAt(ring, {1000, 0, 1000}));
    Change("Panel", ring, {"profile 3000*300"});
    models().UpdatePours(0);
    // With a thickness of 300 the volumes grow in proportion, to 4500 of 36000 litres. The number
    // of the pour must be the old one, as people refer to it.
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{4500, 31500}));
    EXPECT_EQ(models().GetPourAt(ring, {6000, 0, 1000}), between) << "with the number that the user gave it";

    play({"objects " + std::to_string(ring), "action DeleteSelected"});
    // Three separate walls take the place of the ring, and the joints are still there without a
    // part of their own. The front wall is divided again, into 3000, 3750 and 2250, and the last
    // piece hangs together with the two others: 2250 + 6300 + 9000 = 17550.
    for (const Lines_t& ends : {Lines_t{"0,0,0", "12000,0,0"}, {"12125,-125,0", "12125,8275,0"}, {"12000,8000,0", "0,8000,0"}})
        Create("Panel", {"profile 3000*250"}, {ends[0], ends[1], ends[1]});  // each wall by itself
    models().UpdatePours(0);
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{3000, 3750, 17550})) << "the joints still stand there";
}

TEST_F(CastInPlace, BeamsThatMeetOnlyAlongAnEdgeAreNoPour) {
    const Pours pours;
    const auto countPours = [] {
        models().UpdatePours(0);
        return productmodel::Structural().ObjectIds(DB_POUR_OBJECT).size();
    };
    // The first beam fills 800 to 1000 in y and begins at x = 1000. The other fills 800 to 1000 in
    // x and begins at y = 1000. They have only an upright edge in common, at 1000,1000, and
    // concrete can't flow through that.
    Create("Beam", {"profile 400*200", "position_depth Behind"}, {"1000,900,3000", "4000,900,3000"});
    const int other = Create("Beam", {"profile 400*200", "position_depth Behind"}, {"900,1000,3000", "900,4000,3000"});
    EXPECT_EQ(countPours(), 2u);
    // 150 farther to the right the second beam overlaps the end of the first one with a real face,
    // and the two become one pour.
    Move("objects " + std::to_string(other), "dx 150");
    EXPECT_EQ(countPours(), 1u);
}

TEST_F(CastInPlace, AnOpeningGoesThroughOneWallOfARing) {
    const int ring = Create("Panel", {"profile 3000*250"}, {"0,0,0", "4000,0,0", "4000,5000,0", "0,5000,0", "0,0,0", "0,0,0"});
    // The volume tells how many walls a cut went through: 1000 by 1000 through 250 is 250 litres,
    // and 500 would mean that the wall on the other side was hit as well.
    const auto litres = [&] { return std::lround(std::get<double>(*model::GetContentValue("PART", ring, "VOLUME")) / 1e6); };
    const long whole = litres();
    const std::string cut = "run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(ring) + " posc#";
    play({cut + "1000:0:1000;2000:0:1000;2000:0:2000;1000:0:2000"});
    EXPECT_EQ(litres(), whole - 250);
    // This outline lies at x = 4200, outside the ring, whose face is at 4125. It has to be taken
    // to the wall behind it, and only to that one, so the volume drops by another 250.
    play({cut + "4200:1000:1000;4200:2000:1000;4200:2000:2000;4200:1000:2000"});
    EXPECT_EQ(litres(), whole - 500) << "drawn before the wall";
}

TEST_F(CastInPlace, MeshIsOrderedWithoutWhatOpeningsLeaveOut) {
    const Lines_t outline{"0,0,0", "24000,0,0", "24000,12000,0", "0,12000,0", "0,0,0"};
    const int slab = Create("Slab", {"profile 250", "position_depth Behind"}, outline);
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 9000 1000 0"});
    for (const std::string& point : outline) play({"keyin !" + point});
    const int mesh = Pick({"0,0,0", "24000,0,0"}, DB_REBAR);
    const auto value = [&](const char* name) { return *model::GetContentValue("MESH", mesh, name); };
    // The mesh keeps 25 to each edge of the slab, which makes 23.95 by 11.95 in metres. The report
    // gives square millimetres.
    EXPECT_NEAR(std::get<double>(value("AREA")) / 1e6, 23.95 * 11.95, 0.01);
    const int sheets = std::get<int32_t>(value("SHEETS"));
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(slab) +
          " posc#2000:2000:0;22000:2000:0;22000:10000:0;2000:10000:0"});
    // The opening of 20 by 8 takes away more than its own size, as the mesh keeps 25 to it on all
    // sides: 20.05 by 8.05. What is left is about 125 square metres.
    EXPECT_NEAR(std::get<double>(value("AREA")) / 1e6, 23.95 * 11.95 - 20.05 * 8.05, 0.01);
    // Fewer sheets have to be ordered, but they still have to cover what is left. At most two
    // thirds of the former number shows that the opening counts, and at 4.8 by 2.4 each the sheets
    // together must have at least 126 square metres.
    EXPECT_LE(std::get<int32_t>(value("SHEETS")), sheets * 2 / 3);
    EXPECT_GE(std::get<int32_t>(value("SHEETS")) * 4.8 * 2.4, 126);
}

TEST_F(CastInPlace, AJointInADeckLeavesTheRampBelowItWhole) {
    const Pours pours;
    Create("Slab", {"profile 250"}, {"0,0,3000", "8000,0,3000", "8000,6000,3000", "0,6000,3000", "0,0,3000"});
    const int ramp = Create("Slab", {"profile 250"}, {"0,1000,0", "8000,1000,2800", "8000,3000,2800", "0,3000,0", "0,1000,0"});
    // The ramp gets a pour phase of its own. It rises to the deck and might else be cast with it.
    Change("Slab", ramp, {"pour_phase 4"});
    play({"action CreatePourBreak", "pick \"View_01 window_1\" 1000 5000 3125", "keyin !4000,0,3125", "keyin !4000,6000,3125",
          "action Interrupt"});
    // Three pours are the two halves of the deck and the ramp. The line of the joint at 4000 also
    // crosses the ramp when seen from above, and a fourth pour would mean that it was cut there.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_POUR_OBJECT).size(), 3u) << "two of the deck";
}

TEST_F(CastInPlace, AJointEndsWhereItsLineDoesOnAnotherOneAndGoesAroundNoCorner) {
    const Pours pours;
    // An outline, the lines that are drawn on it one after the other, and the volumes that the
    // pours have to have. `told` only names the case when it fails.
    struct Case_s {
        const char* told;
        Lines_t outline;
        std::vector<Lines_t> joints;
        std::multiset<long> litres;
    };
    const Lines_t square{"0,0,0", "9000,0,0", "9000,9000,0", "0,9000,0", "0,0,0"}, across{"2000,0,0", "2000,9000,0"},
        fromThere{"2000,5000,0", "9000,5000,0"};
    const Case_s cases[] = {
        {"ends at the first", square, {across, fromThere}, {5400, 8400, 10500}},
        {"was drawn before that", square, {fromThere, across}, {5400, 8400, 10500}},
        {"crosses it", square, {across, {"0,5000,0", "9000,5000,0"}}, {2400, 3000, 8400, 10500}},
        {"across one leg",
         {"0,0,0", "9000,0,0", "9000,6000,0", "6000,6000,0", "6000,2000,0", "3000,2000,0", "3000,6000,0", "0,6000,0", "0,0,0"},
         {{"0,4000,0", "3000,4000,0"}},
         {1800, 10800}},
        {"along the inner corner",
         {"0,0,0", "9000,0,0", "9000,3000,0", "4000,3000,0", "4000,6000,0", "0,6000,0", "0,0,0"},
         {{"4000,0,0", "4000,3000,0"}},
         {4500, 7200}},
    };
    for (const Case_s& one : cases) {
        const int slab = Create("Slab", {"profile 300", "position_depth Behind"}, one.outline);
        for (const Lines_t& line : one.joints)
            play({"action CreatePourBreak", "pick \"View_01 window_1\" 300 0 -150", "keyin !" + line[0], "keyin !" + line[1],
                  "action Interrupt"});
        EXPECT_EQ(LitresOfPours(), one.litres) << one.told;
        play({"objects " + std::to_string(slab), "action DeleteSelected"});
        // The joints outlive the slab on which they were drawn, so they are deleted one by one.
        // They would else divide the slab of the next case, too.
        for (const int joint : productmodel::Structural().ObjectIds(DB_POUR_BREAK)) models().DeleteObject(joint);
    }
}

TEST_F(CastInPlace, AJointStaysInAColumnThatGetsLarger) {
    const Pours pours;
    const int column = Create("Column", {"profile 400*400", "bottom 0", "top 6000"}, {"0,0"});
    play({"action CreatePourBreak", "pick \"View_01 window_1\" 0 -200 3000", "keyin !-200,-200,2000", "keyin !200,-200,2000",
          "action Interrupt"});
    // The joint was typed over the width of the old column, -200 to 200, and has to divide the new
    // one fully. At 2000 of 6000 in height, 700 by 800 gives 1120 litres below and 2240 above. If
    // it stayed too short, there would be one pour.
    Change("Column", column, {"profile 700*800"});
    models().UpdatePours(0);
    EXPECT_EQ(LitresOfPours(), (std::multiset<long>{1120, 2240}));
}

TEST_F(CastInPlace, ALineOverADoorSplitsTheBarsThatItCrosses) {
    Create("Panel", {"profile 6000*200"}, {"0,100,0", "3500,100,0", "3500,100,0"});
    play({"action RebarGroupProperties", "set rebar_group optMnuRebarMethod target", "set rebar_group txtFldTargetSpacing 150",
          "push rebar_group ok", "action CreateRebarGroup", "pick \"View_01 window_1\" 1700 0 5900"});
    Pick({"0,0,0", "0,0,6000", "0,0,6000", "0,0,0", "3500,0,0"}, DB_REBAR);
    // A bar is told by where it stands and by its two ends. Rounded to whole millimetres, these
    // triples can be compared as a set whatever groups the bars are in.
    const auto bars = [] {  // where each stands, and from where to where
        std::multiset<std::tuple<long, long, long>> found;
        for (const int id : productmodel::Structural().ObjectIds(DB_REBAR))
            for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines())
                found.emplace(std::lround(bar.points.front().x), std::lround(bar.points.front().z), std::lround(bar.points.back().z));
        return found;
    };
    // Built from the bars as they are before the split. Those between 900 and 1910 are expected as
    // two pieces that meet at 2135, the others unchanged. The actual spacing needn't be known for
    // this.
    std::multiset<std::tuple<long, long, long>> expected;
    for (const auto& [x, from, to] : bars())
        if (x > 900 && x < 1910) {
            expected.emplace(x, from, 2135);
            expected.emplace(x, 2135, to);
        } else {
            expected.emplace(x, from, to);
        }
    play({"action SplitReinforcement", "pick \"View_01 window_1\" 1675 31 3000", "keyin 900,25,2135", "keyin 1910,25,2135",
          "action Interrupt"});
    EXPECT_EQ(bars(), expected);
    // One group has become four: to the left of the door, to the right of it, and below and above
    // the line. They can't be fewer, as a group has bars of one length along one range.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_REBAR).size(), 4u) << "beside the door, in it and above it";
}

TEST_F(CastInPlace, ALineAslantSplitsEachBarWhereItCrossesIt) {
    const struct {
        std::string beside, far, opposite;  // corners of the slab; its bars run from 0 to `far`
        Vector_c from, to;                  // the line
    } cases[] = {{"4000,0", "0,14000", "4000,14000", {0, 6000, -300}, {4000, 8000, -300}},
                 {"3900,0", "5000,12000", "8900,12000", {2038.462, 6192.308, -300}, {6376.923, 4384.615, -300}}};  // a skew one
    for (const auto& [beside, far, opposite, from, to] : cases) {
        const int slab =
            Create("Slab", {"profile 300", "position_depth Behind"}, {"0,0,0", beside + ",0", opposite + ",0", far + ",0", "0,0,0"});
        const std::string end = far + ",-300";
        Bars("1950 0 -150", {"0,0,-300", end, end, "0,0,-300", beside + ",-300"});
        const auto bars = [] {
            std::vector<BarLine_s> found;
            for (const int id : productmodel::Structural().ObjectIds(DB_REBAR))
                std::ranges::move(std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines(),
                                  std::back_inserter(found));
            return found;
        };
        const auto text = [](const Vector_c& p, char between) {
            return std::to_string(p.x) + between + std::to_string(p.y) + between + std::to_string(p.z);
        };
        ASSERT_EQ(bars().size(), 2u);
        // The pick is at three tenths of the first bar, so it surely lies on a bar and off the
        // line at which it is to be split. The line itself is typed with all decimals.
        play({"action SplitReinforcement", "pick \"View_01 window_1\" " + text(bars()[0].points[0] * 0.7 + bars()[0].points[1] * 0.3, ' '),
              "keyin !" + text(from, ','), "keyin !" + text(to, ','), "action Interrupt"});
        EXPECT_EQ(bars().size(), 4u);
        // A level direction square to the line. The distance of a point from the line in plan is
        // then a dot product, which takes both slabs with the same check.
        const Vector_c across = geometry::Normalised(geometry::Cross(to - from, {0, 0, 1}));
        // Each of the four pieces must have one of its ends on the line, to within 1 mm. If all
        // were cut at one common length instead, the two bars would miss it on different sides.
        for (const BarLine_s& bar : bars())
            EXPECT_LT(
                std::min(std::abs(geometry::Dot(bar.points[0] - from, across)), std::abs(geometry::Dot(bar.points[1] - from, across))), 1);
        play({"objects " + std::to_string(slab), "action DeleteSelected"});
    }
}

// A deck with a tapered edge gets thicker, and a wing wall whose top falls gets longer.
TEST_F(CastInPlace, BarsAlongSlopingFacesStayThere) {
    const int deck = Create("Slab", {"profile 500", "position_depth Behind"}, {"0,0,0", "4000,0,0", "4000,6000,0", "0,6000,0", "0,0,0"});
    // The chamfer takes 1500 from the soffit and 250 from the edge. The deck's underside then
    // slopes from -250 at the edge to -500, and goes on level from there.
    play({"action EdgeChamferProperties", "set chamfer x 1500", "set chamfer y 250", "push chamfer apply", "push chamfer cancel",
          "action ChamferEdge", "pick \"View_01 window_1\" 2000 0 -250", "keyin !4000,0,-500", "keyin !0,0,-500", "action Interrupt"});
    const int soffit = Bars("2000 0 -150", {"0,0,-250", "0,1500,-500", "0,6000,-500", "0,6000,-500", "0,0,-250", "4000,0,-250"});
    Change("Slab", deck, {"profile 600"});
    // The deck gets 100 thicker below, and both the slope and the level part go down by that. All
    // three points move by 100, and the bend stays at 1500, where the slope ends.
    EXPECT_EQ(DrawnPoints(soffit), (std::vector<Vector_c>{{0, 0, -350}, {0, 1500, -600}, {0, 6000, -600}}));

    const int wing =
        Create("Panel", {"profile 2600*300", "position_plane Left", "position_depth Front"}, {"0,9000,0", "5000,9000,0", "5000,9000,0"});
    // The cut is drawn in a work plane that stands in the wall, so its points have two numbers and
    // no exclamation mark: 0,2600 is the upper left corner. Afterwards the plane is laid flat
    // again for the points of the bars.
    play({"action WorkPlaneByThreePoints", "keyin !0,9000,0", "keyin !1000,9000,0", "keyin !0,9000,1000", "action CutWithLine",
          "pick \"View_01 window_1\" 2500 9000 500", "keyin 0,2600", "keyin 5000,1000", "keyin 5000,2600", "action Interrupt",
          "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0", "action RebarGroupProperties",
          "set rebar_group optmnuRebarGroupType Tapered", "push rebar_group ok", "action CreateRebarGroup",
          "pick \"View_01 window_1\" 2500 9000 500"});
    const int uprights = Pick({"0,9000,0", "0,9000,2600", "0,9000,2600", "5000,9000,0", "5000,9000,1000", "5000,9000,1000"}, DB_REBAR);
    // The far end of the wall is picked and moved by 1000 with two typed points, the difference
    // between which is the shift.
    play({"objects " + std::to_string(wing), "pick \"View_01 window_1\" 5000 9000 0", "action Move", "keyin !0,0,0", "keyin !1000,0,0"});
    EXPECT_EQ(Reach(uprights, &Vector_c::x), std::pair(0L, 6000L));
    const std::vector<Vector_c> last = model::store::Db().Get<db_rebar_s>(uprights)->polygons.at(1).points;
    // The top falls by 1600 over 5000. Carried on for 1000 more it is at 1000 - 320 = 680, and
    // that is where the last bar has to end.
    EXPECT_NEAR(last.at(1).z, 680, 0.1) << "the top falls on";
}

TEST_F(CastInPlace, OnlyBarsWhoseEndsMeetAreSpliced) {
    Create("Beam", {"profile 400*400", "position_depth Behind"}, {"0,0,0", "20000,0,0"});
    for (const char* column : {"0,3000", "0,6000"}) Create("Column", {"profile D450", "bottom 0", "top 2600"}, {column});
    const auto bars = [](const std::string& from, const std::string& to, const std::string& y = "-200") {
        const std::string a = from + ',' + y + ",-400", b = to + ',' + y + ",-400";
        Bars("10000 -200 -200", {a, b, b, a, from + ",200,-400"});
    };
    // Four rows in one beam: the first is 5000 long, the second lies beside it over nearly the
    // same length, the third goes on 100 after the first, and the fourth begins 3000 after that
    // one's end.
    bars("0", "5000");
    bars("50", "4900", "-100");
    bars("5100", "10000");
    bars("13000", "20000");
    play({"action CircularRebarProperties", "set rebar_circle optMnuRebarMethod \"Equal spacing, by number of bars\"",
          "set rebar_circle txtFldNumberOfBars 3", "push rebar_circle ok"});
    // A ring of three bars in each of the two round columns. It is typed by three points on its
    // circle of 225 and then by its range, up the column.
    for (const int y : {3000, 6000}) {
        const std::string at = std::to_string(y), beyond = std::to_string(y + 225);
        play({"action CreateCircularRebar", "pick \"View_01 window_1\" 0 " + std::to_string(y - 225) + " 1000"});
        Pick({"225," + at + ",0", "0," + beyond + ",0", "-225," + at + ",0", "225," + at + ",0", "225," + at + ",2600"}, DB_REBAR);
    }
    // Whether a splice came of it is found by counting before and after, since the second pick may
    // be refused and is therefore not given to play.
    const auto isSpliced = [](const std::string& one, const std::string& other) {
        const size_t before = productmodel::Structural().ObjectIds(DB_REBAR_SPLICE).size();
        play({"action CreateRebarSplice", "pick \"View_01 window_1\" " + one});
        vgRunScriptLine(("pick \"View_01 window_1\" " + other).c_str(), nullptr);
        play({"action Interrupt"});
        return productmodel::Structural().ObjectIds(DB_REBAR_SPLICE).size() > before;
    };
    EXPECT_FALSE(isSpliced("2500 -170 -370", "2500 -70 -370")) << "side by side over their whole length";
    EXPECT_FALSE(isSpliced("7000 -170 -370", "16000 -170 -370")) << "far apart in one line";
    EXPECT_FALSE(isSpliced("0 2806 1300", "0 5806 1300")) << "rings of two columns";
    // Only this pair meets end to end, with a gap of 100 in one line. The others fail for
    // different reasons, which the messages name, so this last line makes sure that the command
    // works at all.
    EXPECT_TRUE(isSpliced("2500 -170 -370", "7000 -170 -370"));
}

TEST_F(CastInPlace, SplicedBarsKeepTheirLapWhenAllGetAnotherCoverAtTheirEnds) {
    Create("Beam", {"profile 400*400", "position_depth Behind"}, {"0,0,0", "16000,0,0"});
    Bars("8000 -200 -200", {"0,-200,-400", "16000,-200,-400", "16000,-200,-400", "0,-200,-400", "0,200,-400"});
    // The long bars are split in the middle and spliced at once, which makes them lap. The picks
    // are on the axes, 36 inside the faces at -200 and -400.
    play({"action SplitReinforcement", "pick \"View_01 window_1\" 8000 -164 -364", "keyin !8000,-300,-400", "keyin !8000,300,-400",
          "action Interrupt", "action CreateRebarSplice", "pick \"View_01 window_1\" 4000 -164 -364",
          "pick \"View_01 window_1\" 12000 -164 -364", "action Interrupt"});
    // Beginning and end of each bar as a set. Both bars of a group have the same pair, so two
    // pairs are left for two groups, and the left one comes first as its beginning is smaller.
    const auto ends = [] {
        std::set<std::pair<long, long>> found;
        for (const int id : productmodel::Structural().ObjectIds(DB_REBAR))
            for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines())
                found.emplace(std::lround(bar.points.front().x), std::lround(bar.points.back().x));
        return found;
    };
    const auto before = ends();
    ASSERT_EQ(before.size(), 2u);
    // Both groups are changed in one go. "all_values" lets the dialog write only those fields that
    // are ticked, so nothing but the two offsets changes.
    play({"action SelectAll", "action RebarGroupProperties", "push rebar_group all_values"});
    for (const char* value : {"chkButStartOffsetEnable 1", "txtFldStartOffset 40", "chkButEndOffsetEnable 1", "txtFldEndOffset 45"})
        play({std::string("set rebar_group ") + value});
    play({"push rebar_group modify", "push rebar_group all_values", "push rebar_group cancel"});
    // The new offsets may apply only to the ends of the beam, at 40 and at 16000 - 45. The two
    // ends in the lap must stay, although they are ends of a group as well. Taken from `before`,
    // they need no number here.
    const std::set<std::pair<long, long>> expected{{40, before.begin()->second}, {before.rbegin()->first, 16000 - 45}};
    EXPECT_EQ(ends(), expected);
    EXPECT_GT(before.begin()->second, before.rbegin()->first + 100) << "they lap";
}

TEST_F(CastInPlace, AMeshCountsInEachPourThroughWhichItGoesAndIsOrderedWhole) {
    const Pours pours;
    const Lines_t outline{"0,0,0", "6000,0,0", "6000,20000,0", "0,20000,0", "0,0,0"};
    Create("Slab", {"profile 280", "position_depth Behind"}, outline);
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 3000 1000 0"});
    for (const std::string& point : outline) play({"keyin !" + point});
    Pick({"0,0,0", "6000,0,0"}, DB_REBAR);
    // The joint is at 5000 of 20000, so a quarter of the mesh lies in the first pour. Pick is used
    // only to type the line and to end the command, and its result has no meaning here.
    play({"action CreatePourBreak", "pick \"View_01 window_1\" 3000 1000 0"});
    Pick({"0,5000,0", "6000,5000,0"}, DB_REBAR);
    // The work plane is lowered so that levels would come out differently if they were told from
    // it. The list of pours still has to give +0.000 and -0.280.
    play({"action NumberModified", "action WorkPlaneByThreePoints", "keyin !0,0,-3300", "keyin !1000,0,-3300", "keyin !0,1000,-3300"});
    // Each pour lists its share of the mass, 66.1 and 198.8, which is one to three like the areas.
    // The list of reinforcement has a single row with both pours and the sum, 264.90, as the mesh
    // is ordered once.
    for (const auto& [list, rows] : {std::pair("pour_list", Lines_t{"1 Meshes: 1 A142 66.1", "2 Meshes: 1 A142 198.8", "+0.000 -0.280"}),
                                     std::pair("rebar_list", Lines_t{"1, 2 1 A142 B500A Mesh 5950 x 19950 264.90"})}) {
        printed.clear();
        play({"action CreateReport", "set qz_report_dialog show_report 1", std::string("select qz_report_dialog qz_report_list ") + list,
              "push qz_report_dialog create_all", "show qz_report"});
        for (const std::string& row : rows) EXPECT_NE(squeezed(printed).find(row), printed.npos) << row << '\n' << printed;
    }
}

TEST_F(CastInPlace, CurvedFloorsGoOnEndingAtTheirCurvedWalls) {
    const int wall = Create("Panel", {"profile 3000*250", "radius 3000"}, {"3000,3000,0", "0,0,0", "0,0,0"});
    // A quarter of a disc: centre, beginning, a point between and end. That third corner is then
    // picked and turned into a point of an arc, which makes the two straight edges beside it
    // round.
    const auto floor = [](const char* top, double radius) {  // a quarter of a disc around 3000, 0
        const auto at = [&](double angle) {
            return std::to_string(3000 - radius * std::sin(angle)) + ',' + std::to_string(radius * std::cos(angle)) + ',' + top;
        };
        const std::string centre = std::string("3000,0,") + top;
        const int id = Create("Slab", {"profile 200", "position_depth Behind"}, {centre, at(0), at(0.8), at(1.5707963267948966), centre});
        play({"objects " + std::to_string(id),
              "pick \"View_01 window_1\" " + std::to_string(3000 - radius * std::sin(0.8)) + ' ' + std::to_string(radius * std::cos(0.8)) +
                  ' ' + top,
              "action ChamferProperties", "set dia_chamfer_dialog chamfer_type \"Arc point\"", "push dia_chamfer_dialog modify",
              "push dia_chamfer_dialog cancel", "action UnselectAll"});
        return id;
    };
    const int below = floor("0", 3125), within = floor("1500", 2875);
    // Works the radius out from the volume. A quarter of a disc that is 200 thick has the volume
    // 200 * pi * r² / 4, solved here for r. A floor that lost its arc would have less volume and
    // so a smaller radius.
    const auto radiusOf = [](int id) {
        return std::lround(std::sqrt(std::get<double>(*model::GetContentValue("PART", id, "VOLUME")) / 200 * 4 / 3.14159265));
    };
    // The wall is 250 thick around a radius of 3000. One floor goes out to its outer face at 3125,
    // the other one ends at its inner face at 2875. An ASSERT is used because the rest would mean
    // nothing if the arcs had failed.
    ASSERT_EQ(std::pair(radiusOf(below), radiusOf(within)), std::pair(3125L, 2875L));
    Change("Panel", wall, {"profile 3000*300"});
    EXPECT_EQ(std::pair(radiusOf(below), radiusOf(within)), std::pair(3150L, 2850L));
    EXPECT_EQ(printed.find("stand out"), printed.npos) << printed;
    // The lower floor is locked, so it can't follow. The question about this has to come, which
    // the "expect" line sees to. With 400 the inner face goes to 2800 and the free floor follows,
    // while the locked one stays at 3150 and the wall then stands out over it.
    models().SetAttribute(below, "OBJECT_LOCKED", 1);
    play({"objects " + std::to_string(wall), "action ConcretePanelProperties", "push diaConcretePanel get",
          "set diaConcretePanel profile 3000*400", "expect \"locked\"", "push diaConcretePanel modify", "push diaConcretePanel cancel"});
    EXPECT_EQ(std::pair(radiusOf(below), radiusOf(within)), std::pair(3150L, 2800L));
    EXPECT_NE(printed.find("stand out now: 1. PANEL"), printed.npos) << printed;
}

TEST_F(CastInPlace, BarsStandBeforeTheFirstPourAroundThemIsCast) {
    const Pours pours;
    Create("StripFooting", {"profile 500*1600", "pour_phase 1"}, {"0,0,0", "5000,0,0", "5000,0,0"});
    Create("Panel", {"profile 4500*300", "pour_phase 2"}, {"0,0,0", "5000,0,0", "5000,0,0"});
    const auto joint = [](const Lines_t& line) {
        play({"action CreatePourBreak", "pick \"View_01 window_1\" 2500 0 4500", "keyin !" + line[0], "keyin !" + line[1],
              "action Interrupt"});
    };
    joint({"0,-150,1200", "5000,-150,1200"});
    // The number of the pour at a place, found through the part that is there: below 0 the
    // footing, which was created first, else the wall. The coordinates come as text and are turned
    // into numbers here.
    const auto pourAt = [](const char* x, const char* z) {
        const Vector_c p{std::stod(x), 0, std::stod(z)};
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        const int pour = models().GetPourAt(parts[p.z < 0 ? 0 : 1], p);
        return std::get<std::string>(*model::GetContentValue("POUR_OBJECT", pour, "POUR_NUMBER"));
    };
    const auto pourOf = [](int bars) { return std::get<std::string>(*model::GetContentValue("REBAR", bars, "POUR")); };
    const auto wallBars = [](const std::string& from, const std::string& to) {
        const std::string a = "0,-150," + from, b = "0,-150," + to;
        return Bars("2500 0 4500", {a, b, b, a, "5000,-150," + from});
    };
    // The wall is cast in two lifts that meet at 1200. One row begins in the lower lift and one
    // above it, one comes out of the footing. The last one lies level in the upper lift, over the
    // full length of the wall.
    const int through = wallBars("0", "4500"), upper = wallBars("1300", "4500"), ofFooting = wallBars("-400", "4500"),
              level = Bars("2500 0 4500", {"0,-150,2000", "5000,-150,2000", "5000,-150,2000", "0,-150,2000", "0,-150,4000"});
    // Bars that go through both lifts have to be there for the lower one. Those from 1300 belong
    // to the upper, and the ones that begin at -400 to the footing, which is cast before the wall.
    EXPECT_EQ(pourOf(through), pourAt("2500", "600"));
    EXPECT_EQ(pourOf(upper), pourAt("2500", "3000"));
    EXPECT_EQ(pourOf(ofFooting), pourAt("2500", "-200"));
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 2500 0 4500"});
    for (const char* corner : {"0,-150,0", "5000,-150,0", "5000,-150,4500", "0,-150,4500", "0,-150,0"})
        play({std::string("keyin !") + corner});
    EXPECT_EQ(pourOf(Pick({"0,-150,0", "5000,-150,0"}, DB_REBAR)), pourAt("2500", "600")) << "a sheet is long enough for both lifts";
    joint({"1500,-150,1200", "1500,-150,4500"});
    // A second, upright joint divides the upper lift at 1500, and the level bars pass through both
    // bays. Of two bays in the same lift the one with the smaller number counts. The last line
    // makes sure that there are really two.
    EXPECT_EQ(pourOf(level), std::min(pourAt("1000", "3000"), pourAt("3000", "3000"))) << "bays are cast by their numbers";
    EXPECT_NE(pourAt("1000", "3000"), pourAt("3000", "3000"));
}

TEST_F(CastInPlace, APourHasTheChamfersOfItsParts) {
    Create("Slab", {"profile 500", "position_depth Behind"}, {"0,0,0", "4000,0,0", "4000,6000,0", "0,6000,0", "0,0,0"});
    play({"action EdgeChamferProperties", "set chamfer x 1500", "set chamfer y 250", "push chamfer apply", "action ChamferEdge",
          "pick \"View_01 window_1\" 2000 0 -250", "keyin !4000,0,-500", "keyin !0,0,-500", "action Interrupt", "push chamfer cancel"});
    const Pours pours;
    models().UpdatePours(0);
    // 4000 by 6000 by 500 is 12000 litres. The chamfer is a triangle of 1500 by 250 over 4000, 750
    // litres, so 11250 are left for the pour.
    EXPECT_EQ(LitresOfPours(), std::multiset<long>{11250});
}

TEST_F(CastInPlace, ChamfersAreAsWideInWhicheverDirectionTheirEdgesArePicked) {
    Create("Slab", {"profile 500", "position_depth Behind"}, {"0,0,0", "4000,0,0", "4000,6000,0", "0,6000,0", "0,0,0"});
    play({"action EdgeChamferProperties", "set chamfer x 1500", "set chamfer y 250", "push chamfer apply", "push chamfer cancel",
          "action ChamferEdge"});
    // Both edges are picked from x = 0 to 4000, so that the slab lies to the left of the one and
    // to the right of the other. If the 1500 went to the wrong face at one of them, the two would
    // take away different volumes. Together they have to take 2 * 750.
    for (const char* y : {"0", "6000"})
        play({"pick \"View_01 window_1\" 2000 0 -20", std::string("keyin !0,") + y + ",-500", std::string("keyin !4000,") + y + ",-500"});
    play({"action Interrupt"});
    const Pours pours;
    models().UpdatePours(0);
    EXPECT_EQ(LitresOfPours(), std::multiset<long>{10500});
}

TEST_F(CastInPlace, UprightsOfALowWallUnderARoofSwingWithIt) {
    const auto wall = [](const std::string& place, const Lines_t& line) {
        return Create("Panel", {"profile 1900*300", "position_depth Front", "position_plane " + place}, line);
    };
    const int swung = wall("Middle", {"150,0,0", "150,12000,0", "150,12000,0"});
    wall("Right", {"300,0,0", "-2700,-4000,0", "-2700,-4000,0"});  // a wing at its end
    // The bars stand on the right face of the wall, at 300, along its whole length. The wall is
    // low and its top is free, and another wall meets it at the first end.
    const int bars = Bars("150 6000 1000", {"300,0,0", "300,0,1900", "300,0,1900", "300,0,0", "300,12000,0"});
    play({"objects " + std::to_string(swung), "pick \"View_01 window_1\" 150 12000 0", "action Move", "keyin !0,0,0", "keyin !1000,0,0"});
    // The second polygon is the last bar, at the end that was swung by 1000, so its x has to be
    // about 1300. The tolerance of 15 leaves room for the face being slightly aslant now. The wing
    // at the fixed end must not hold the row back.
    EXPECT_NEAR(model::store::Db().Get<db_rebar_s>(bars)->polygons.at(1).points.back().x, 1300, 15);
}

TEST_F(CastInPlace, BarsOfASkewSlabHaveOneMarkForEachLength) {
    Create("Slab", {"profile 300", "position_depth Behind"}, {"0,0,0", "4000,0,0", "7000,4000,0", "3000,4000,0", "0,0,0"});
    // The bars lie along the slanting sides, and 1500 by 2000 is 2500 in length. Each row fills
    // one half of the slab's depth.
    Bars("2000 0 -150", {"0,0,-300", "1500,2000,-300", "1500,2000,-300", "0,0,-300", "4000,0,-300"});
    // Numbers what is new and gathers the marks as a set, so that its size is how many different
    // bars there are.
    const auto marks = [] {
        play({"action NumberModified"});
        std::set<std::string> all;
        for (const int id : productmodel::Structural().ObjectIds(DB_REBAR))
            all.insert(std::get<std::string>(*model::GetContentValue("REBAR", id, "REBAR_POS")));
        return all;
    };
    Bars("2000 0 -150", {"1500,2000,-300", "3000,4000,-300", "3000,4000,-300", "1500,2000,-300", "5500,2000,-300"});
    EXPECT_EQ(marks().size(), 1) << "both are 2500 long";
    // The third row goes from 600,800 to 2065,2753.3 and is about 2442 long. This is 58 less than
    // the others, and it needs a mark of its own.
    Bars("2000 0 -150", {"600,800,-300", "2065,2753.3,-300", "2065,2753.3,-300", "600,800,-300", "4600,800,-300"});
    EXPECT_EQ(marks().size(), 2);
}

TEST_F(CastInPlace, PoursAreStillSwitchedOnWhenTheModelIsOpenedAgain) {
    const Pours pours;
    Create("Slab", {}, {"0,0,0", "4000,0,0", "4000,4000,0", "0,4000,0", "0,0,0"});
    EXPECT_TRUE(system.SaveModel());
    // The option is put back as if the program had just been started. After this only what was
    // saved with the model can switch the pours on again.
    optOptions_c::Get().ResetToDefault("QZ_ENABLE_POUR_MANAGEMENT");  // as when the program begins
    ASSERT_TRUE(system.OpenModel("carpark"));
    printed.clear();
    play({"action CreateReport", "set qz_report_dialog show_report 1", "select qz_report_dialog qz_report_list pour_list",
          "push qz_report_dialog create_all", "show qz_report"});
    // The one pour is 4 by 4 metres and 0.25 thick, so it has 16.00 square metres and 4.000 cubic
    // metres. The slab lies half above and half below its level, hence +0.125 and -0.125.
    EXPECT_NE(squeezed(printed).find("1 0 C25/30 +0.125 -0.125 16.00 4.000"), printed.npos) << printed;
}

TEST_F(CastInPlace, BarsDontShineThroughTheirSlabSeenFromAfar) {
    Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,0", "30000,0,0", "30000,20000,0", "0,20000,0", "0,0,0"});
    play({"action RebarMeshProperties", "push rebar_mesh ok", "action CreateRebarMesh", "pick \"View_01 window_1\" 30000 3000 -100"});
    // A mesh in one half of the slab and a group of bars in the other, both just under its top
    // face. From far away the difference in depth is tiny, and they could be drawn through the
    // concrete.
    Pick({"1000,1000,0", "20000,1000,0", "20000,9000,0", "1000,9000,0", "1000,1000,0", "1000,1000,0", "1000,9000,0"}, DB_REBAR);
    Bars("30000 3000 -100", {"1000,10000,0", "20000,10000,0", "20000,10000,0", "1000,10000,0", "1000,19000,0"});
    play({"action UnselectAll"});
    const int view = openShadedView();
    lookAt(view, {15000, 10000, 0}, {1, 2, -0.8}, 60);
    // A picture with the bars is taken first and one without them afterwards, from the same place.
    // If the bars are hidden, the two are nearly equal, and 20 pixels are left for the edges.
    const ViewPicture reinforced(view);
    const Ids_t bars = productmodel::Structural().ObjectIds(DB_REBAR);
    ASSERT_EQ(bars.size(), 2);
    for (const int id : bars) models().DeleteObject(id);
    models().CommitChanges();
    EXPECT_LT(ViewPicture(view).From(reinforced).pixels, 20);
}

TEST_F(CastInPlace, EachPieceOfASlabHasItsOwnBarsThatLapThroughTheJoint) {
    const Lines_t outline{"0,0,0", "16000,0,0", "16000,8000,0", "0,8000,0", "0,0,0"};
    const int slab = Create("Slab", {"profile 250", "position_depth Behind"}, outline);
    // Two rows at different depths and a mesh. The first runs along x and is cut by the joint at
    // 9000. The second runs along y with one bar near each end, and so has nothing to be cut.
    Bars("8000 0 -100", {"0,0,-250", "16000,0,-250", "16000,0,-250", "0,0,-250", "0,8000,-250"});  // across the joint
    Bars("8000 0 -100", {"0,0,-230", "0,8000,-230", "0,8000,-230", "0,0,-230", "16000,0,-230"});   // beside it
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 8000 0 -100"});
    for (const std::string& point : outline) play({"keyin !" + point});
    Pick({"0,0,0", "16000,0,0"}, DB_REBAR);
    play({"run acmdSplitPolygonPlate \"\" obj#" + std::to_string(slab) + " poso#9000:0:0;9000:8000:0"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 2u);
    // The extent in x of each group that belongs to the piece, in the order in which the model
    // lists them. Cover is included, so the bars of the second row have 36 and 15964.
    const auto alongX = [](int part) {
        std::vector<std::pair<double, double>> all;
        for (const int bars : models().GetRebars(part)) {
            geometry::Extrema_c box;
            for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines())
                for (const Vector_c& p : bar.points) box.Add(p);
            all.emplace_back(std::round(box.min.x), std::round(box.max.x));
        }
        return all;
    };
    using Reaches_t = std::vector<std::pair<double, double>>;
    // Bars of 12 mm lap by 600, so those of the first piece go on to 9600 while the second ones
    // begin at 9000. The mesh overlaps from 8800 to 9200. Each piece has one bar of the cross row,
    // the one at its own end.
    EXPECT_EQ(alongX(parts[0]), (Reaches_t{{0, 9600}, {36, 36}, {25, 9200}})) << "bars lap by 50 diameters, meshes by two spaces";
    EXPECT_EQ(alongX(parts[1]), (Reaches_t{{9000, 16000}, {15964, 15964}, {8800, 15975}}));
    // Run last for the sake of its result: play expects success, and a check that finds clashes is
    // refused. The laps thus don't count as bars in each other.
    play({"action SelectAll", "action ClashCheckManager"});
}

TEST_F(CastInPlace, DimensionsByHandTellTheConcreteAndNotWhereTheViewEnds) {
    Create("Panel", {"profile 3600*250"}, {"0,125,0", "6000,125,0", "6000,125,0"});
    // Makes views along the grid and a drawing of the first one, and opens it. The view of the
    // model is only the way there; what follows is done with the drawing.
    play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel", "close \"Modelling named views\"", "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"GRID 1\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close", "action DrawingList", "activate Drawing_selection dia_draw_select_list \"GRID 1\"",
          "close Drawing_selection"});
    // Looks through the list of what is drawn, one object in each line, for the grid line with the
    // label, and returns its place on the sheet. If there is none, the failure shows the whole
    // list and two zeros are returned.
    const auto placeOf = [](const std::string& label) {
        std::istringstream lines(applGetDrawingObjects());
        double x = 0, y = 0;
        for (std::string line, kind, id, text; std::getline(lines, line);)
            if (std::istringstream(line) >> kind >> id >> x >> y >> text && kind == "GRID_LINE" && text == label) return std::pair(x, y);
        ADD_FAILURE() << label << " in\n" << applGetDrawingObjects();
        return std::pair(x, y);
    };
    const double x = placeOf("A").first, low = placeOf("+0").second, high = placeOf("+3600").second;
    const auto click = [](double atX, double atY) {
        return "pick \"View_10 window_1\" " + std::to_string(atX) + ' ' + std::to_string(atY) + " 0";
    };
    // The two ends are clicked up to 0.2 beside and above the true corners, as a hand would. The
    // wall is 3600 high and the view reaches a little farther, so a dimension that took the edge
    // of the view would tell 1 or 2 mm too much.
    for (const double beside : {-0.2, 0., 0.2})
        for (const double above : {-0.2, 0.1, 0.2})
            play({"action DimensionY", click(x + beside, low - above), click(x - beside, high + above), click(x + 40, low) + " 2",
                  "action Interrupt"});
    const std::string all = applGetDrawingObjects();
    // Nine dimensions have been drawn by now, and they are searched together. Only the wrong
    // figures are looked for.
    EXPECT_EQ(all.find("3601"), all.npos) << all;
    EXPECT_EQ(all.find("3602"), all.npos) << all;
    play({"action CloseDrawing"});
}

TEST_F(CastInPlace, SectionsAndPlansTellHowBigTheFormworkIs) {
    play({"action StripFootingProperties", "set diaConcreteStripFooting optionmenu_cast_unit_type \"Cast in place\"",
          "push diaConcreteStripFooting ok", "action CreateStripFooting"});
    // Two strip footings are drawn by one command, each ended by a doubled point. The second is
    // 4000 long, while the wall on it is only 3000, with 500 free at both ends.
    Pick({"0,125,0", "6000,125,0", "6000,125,0", "1000,4000,0", "5000,4000,0", "5000,4000,0"}, DB_PART);
    const Lines_t walls{"0,125,0", "6000,125,0", "6000,125,0", "1500,4000,0", "4500,4000,0", "4500,4000,0"};
    Create("Panel", {"profile 3350*250"}, walls);
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3600", "6000,0,3600", "6000,6000,3600", "0,6000,3600", "0,0,3600"});
    play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel", "close \"Modelling named views\""});
    // For each view the figures that someone who builds the formwork needs. In the first plan 4000
    // is the length of the footing, and 1500 and 3000 set out the wall from the end of the house.
    // Blank and line end around a figure keep it from being found within a longer one.
    for (const auto& [view, told] : {std::pair("GRID 1", Lines_t{"250", "3350", "300", "175"}),  // slab and wall, its height, the footing
                                     std::pair("PLAN +0", Lines_t{"4000", "1500", "3000"}),      // footing and wall, each from end to end
                                     std::pair("PLAN +3600", Lines_t{"1500", "3000", "250 (+3.600)"})}) {
        const std::string name = std::string("\"") + view + '"';
        play({"action CreateGADrawing", "select \"Create GA-drawing\" dia_view_name_list " + name, "push \"Create GA-drawing\" create",
              "push \"Create GA-drawing\" close", "action DrawingList", "activate Drawing_selection dia_draw_select_list " + name,
              "close Drawing_selection"});
        const std::string all = applGetDrawingObjects();
        for (const std::string& text : told) EXPECT_NE(all.find(' ' + text + '\n'), all.npos) << view << ": " << text << '\n' << all;
        play({"action CloseDrawing"});
    }
}

TEST_F(CastInPlace, HooksOfSmallStirrupsAreToldOnceInBendingSchedules) {
    Create("Column", {"profile 240*240", "bottom 0", "top 2600"}, {"0,0"});
    // Size and hooks are set apart from Bars, which leaves those fields alone. After the stirrup
    // the hooks are set back.
    const auto setHooks = [](const std::string& shape) {
        play({"action RebarGroupProperties", "set rebar_group txtFldSize 8", "set rebar_group optMnuStartHook \"" + shape + '"',
              "set rebar_group optMnuEndHook \"" + shape + '"', "push rebar_group ok"});
    };
    setHooks("Hook of 135°");
    const int stirrup = Bars("0 -120 1000", {"-120,-120,0", "120,-120,0", "120,120,0", "-120,120,0", "-120,-120,0", "-120,-120,0",
                                             "-120,-120,0", "-120,-120,2600"});
    setHooks("No hook");
    // The picture asks for the width of its texts and for how a length is written. Both are given
    // here in the simplest way, so that no font is needed.
    const model::PictureTexts_s texts{.widthOf = [](const std::string& text) { return 2.0 * double(text.size()); },
                                      .lengthOf = [](double length) { return std::to_string(std::lround(length)); }};
    std::multiset<std::string> told;
    for (const auto& text : model::BarPicture_c(stirrup).Draw({}, texts).texts) told.insert(text.text);
    // A column of 240 with 30 of cover all round leaves 180 for each side of the stirrup, told
    // four times. Both hooks are alike and so are told once, with 98, not twice at almost the same
    // place.
    EXPECT_EQ(told.count("180"), 4u);
    EXPECT_EQ(told.count("98"), 1u) << testing::PrintToString(told);
}

TEST_F(CastInPlace, PlansSetOutTheJointsBetweenPoursAndFollowThem) {
    const Pours pours;
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,3600", "6000,0,3600", "6000,5000,3600", "0,5000,3600", "0,0,3600"});
    const auto addJoint = [](const std::string& x) {
        play({"action CreatePourBreak", "pick \"View_01 window_1\" 1000 1000 3600", "keyin !" + x + ",0,3600", "keyin !" + x + ",5000,3600",
              "action Interrupt"});
    };
    addJoint("1700");
    play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel", "close \"Modelling named views\"", "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"PLAN +3600\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    // The joint lies 1700 from the edge. The figure is looked for with a blank before and the line
    // end behind it, so that it can't be a part of another number.
    EXPECT_NE(applGetDrawingObjects().find(" 1700\n"), std::string::npos) << applGetDrawingObjects();
    play({"action CloseDrawing"});
    // The second joint is drawn after the drawing was closed, at 4100. The update has to add it to
    // the same chain, so that the new figure is the space between the two, 4100 - 1700 = 2400.
    addJoint("4100");
    play({"push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
          "activate Drawing_selection dia_draw_select_list 1"});
    for (const char* figure : {" 1700\n", " 2400\n"})
        EXPECT_NE(applGetDrawingObjects().find(figure), std::string::npos) << figure << applGetDrawingObjects();
    play({"action CloseDrawing"});
}

TEST_F(CastInPlace, APlanIsOutOfDateWhenItsLevelMovesAndGoesWithIt) {
    // The heights are spacings, each counted from the line before: "-3000 3000" means levels at
    // -3000 and 0. The labels are given apart and have to be changed with them.
    const auto setLevels = [](const std::string& heights, const std::string& labels) {
        play({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
              "set dia_grid_dialog dia_grid_zcoord \"" + heights + '"', "set dia_grid_dialog dia_grid_ztext \"" + labels + '"',
              "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    };
    setLevels("-3000 3000", "-3.00 0.00");
    Create("Panel", {"profile 3000*250"}, {"0,0,-3000", "6000,0,-3000", "6000,0,-3000"});
    play({"action NumberModified", "action GridViews", "push dia_grid_views_dialog grid_views_create",
          "push dia_grid_views_dialog grid_views_cancel", "close \"Modelling named views\"", "action CreateGADrawing",
          "select \"Create GA-drawing\" dia_view_name_list \"PLAN -3.00\"", "push \"Create GA-drawing\" create",
          "push \"Create GA-drawing\" close"});
    // Opens the list, has it shown and closes it. squeezed takes out the blanks that only align
    // the columns, so the rows can be searched as plain text.
    const auto listed = [] {
        printed.clear();
        play({"action DrawingList", "show Drawing_selection", "close Drawing_selection"});
        return squeezed(printed);
    };
    EXPECT_NE(listed().find("PLAN -3.00 | |"), std::string::npos) << printed;
    // The lower level goes from -3000 to -3300 and gets a new name. The drawing must at first keep
    // its old name and be marked as out of date, and only the update makes it "PLAN -3.30".
    setLevels("-3300 3300", "-3.30 0.00");
    EXPECT_NE(listed().find("PLAN -3.00 | Parts modified"), std::string::npos) << printed;
    play({"action DrawingList", "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
          "close Drawing_selection"});
    EXPECT_NE(listed().find("PLAN -3.30 | Drawing updated"), std::string::npos) << printed;
}

TEST_F(CastInPlace, TheListOfACancelledClashCheckSaysSo) {
    // Two places with two beams each, which lie in each other. A check that is stopped at the
    // first clash has then at least one more before it, so the list is really incomplete.
    for (const char* y : {"0", "1000"})
        for (int i = 0; i < 2; ++i)
            Create("Beam", {"profile 400*400"}, {std::string("0,") + y + ",0", (i ? "6000," : "5000,") + std::string(y) + ",0"});
    // The first callback stops the check as soon as something is reported. Both are replaced by
    // empty ones right after the run, as they would else stop the checks that follow.
    expClashCheckSetEventCallbacks([] { expClashCheckStop(); }, [] {});
    play({"action SelectAll", "action ClashCheckManager"});
    expClashCheckSetEventCallbacks([] {}, [] {});
    const std::string log = readFile(system / "carpark/ClashCheck.log");
    EXPECT_NE(log.find("Clash"), log.npos);
    EXPECT_EQ(log.find("finished"), log.npos) << log;
    // The word has to stand near the beginning, five places after the end of the first line, and
    // not only at the end, which someone who reads a long list may never reach.
    EXPECT_EQ(log.find("CANCELLED"), log.find('\n') + 5) << "below its title, too\n" << log;
}

TEST_F(CastInPlace, BarsInAnOpeningAndBarsOfAnotherPartAreNamed) {
    const int beam = Create("Beam", {"profile 600*400", "position_depth Behind"}, {"0,0,0", "9000,0,0"});
    const int column = Create("Column", {"profile 400*400", "bottom -3000", "top 0"}, {"6000,0"});
    const int far = Create("Beam", {"profile 600*400", "position_depth Behind"}, {"0,4000,0", "9000,4000,0"});
    const Lines_t line{"0,-200,-600", "9000,-200,-600", "9000,-200,-600", "0,-200,-600", "0,200,-600"};
    // Takes the text out while it looks, so that the next question is about what comes after it. A
    // message is therefore never counted twice.
    const auto says = [](const std::string& text) { return std::exchange(printed, "").find(text) != std::string::npos; };
    // Runs the check for clashes over the whole model and reads its list for the heading about
    // bars outside. The result of the run itself is ignored.
    const auto listed = [&] {
        play({"action SelectAll"});
        vgRunScriptLine("action ClashCheckManager", nullptr);  // false: there are clashes
        return readFile(system / "carpark/ClashCheck.log").find("Outside the concrete") != std::string::npos;
    };
    Bars("3000 -200 -300", line);
    EXPECT_FALSE(says("Bars stand")) << printed;
    // The column cuts its shape out of the beam, and the bars go through that hole. But it is
    // filled by the column's concrete, and so neither the text nor the list may speak of bars in
    // the open.
    play({"run acmd_create_cut_with_part \"\" obj#" + std::to_string(beam) + " obj#" + std::to_string(column)});
    EXPECT_FALSE(says("Bars stand")) << "the column is cast about them";
    EXPECT_FALSE(listed());

    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(far) + " posc#1000:3800:0;1500:3800:0;1500:4200:0;1000:4200:0"});
    Bars("3000 3800 -300", {"2500,3800,-600", "9000,3800,-600", "9000,3800,-600", "2500,3800,-600", "2500,4200,-600"});
    // The opening is before the first bar at first, between 1000 and 1500. Its copy lies 2000
    // farther, at 3000 to 3500, right across the bars that begin at 2500.
    play({"objects " + std::to_string(models().db_last_object_id(DB_ANTIMATERIAL)), "action CopyTranslate", "push Copy dia_copy_clear",
          "set Copy dx 2000", "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    EXPECT_TRUE(says("Bars stand in the opening")) << "where it was copied to";
    EXPECT_TRUE(listed());
    play({"action Undo"});
    EXPECT_FALSE(listed());

    // The line lies in the first beam, at y = -200, while the pick is on the other one at 3800.
    // The bars do lie in concrete, but not in that of their owner.
    Bars("3000 3800 -300", line);
    EXPECT_TRUE(says("None of the bars lies in the part"));
    EXPECT_TRUE(listed());
}

TEST_F(CastInPlace, BarsOfASlabThatWereGivenToASlopingBeamBelowAreNamed) {
    // The beam rises with half the slope, so the pick at 4500 and 2250 is on it. It passes below
    // and beside the slab and is easily hit when the slab is meant.
    Create("Beam", {}, {"5000,0,0", "5000,6000,3000"});
    Create("Slab", {"profile 250"}, {"0,0,1500", "5000,0,1500", "5000,1000,1500", "0,1000,1500", "0,0,1500"});
    printed.clear();
    Bars("5000 4500 2250", {"0,0,1500", "5000,0,1500", "5000,0,1500", "0,0,1500", "0,1000,1500"});
    EXPECT_NE(printed.find("None of the bars lies in the part"), std::string::npos) << printed;
    // The second row lies at 9000, beyond both parts. The two messages are different, as in the
    // first case another part would be right and in the second there is none.
    Bars("5000 4500 2250", {"0,9000,1500", "5000,9000,1500", "5000,9000,1500", "0,9000,1500", "0,9500,1500"});
    EXPECT_NE(printed.find("None of the bars lies in concrete"), std::string::npos) << printed;
}

TEST_F(CastInPlace, BarsOfABeamThatWereGivenToTheSlabOnItAreNamedAndThoseOfTheSlabInTheBeam) {
    Create("Slab", {"profile 250", "position_depth Behind"}, {"0,0,0", "8000,0,0", "8000,6000,0", "0,6000,0", "0,0,0"});
    Create("Beam", {"profile 400*400", "position_depth Behind"}, {"-1000,3000,-250", "8000,3000,-250"});
    const std::string slab = "4000 0 -100", beam = "-900 2800 -450";
    // The beam reaches from -650 to -250 under the slab, which goes down to -250, and both are
    // cast together. `told` is the part that must be named as wrongly picked, or empty if nothing
    // is wrong.
    const struct {
        std::string part, from, to, z, told;
    } cases[] = {{slab, "2800", "3200", "-650", "SLAB"},
                 {beam, "2800", "3200", "-650", ""},
                 {beam, "2800", "3200", "-200", ""},  // upper ones
                 {beam, "0", "6000", "-200", "BEAM"}};
    for (const auto& [part, from, to, z, told] : cases) {
        printed.clear();
        const std::string start = "0," + from + ',' + z, end = "8000," + from + ',' + z;
        Bars(part, {start, end, end, start, "0," + to + ',' + z});
        const std::string words = "None of the bars lies in the part that was picked, ";
        EXPECT_EQ(printed.find(words) != printed.npos, !told.empty()) << z << printed;
        // With nothing to tell, an empty text is searched, which is always found, so this line
        // then asks nothing and the one before it does the work.
        EXPECT_NE(printed.find(told.empty() ? "" : words + told), printed.npos) << z << printed;
    }
}

TEST_F(CastInPlace, BarsOfALandingThatWereGivenToTheWallBesideItAreNamed) {
    Create("Slab", {"profile 200", "position_depth Behind"}, {"0,0,1500", "3000,0,1500", "3000,4000,1500", "0,4000,1500", "0,0,1500"});
    Create("Panel", {"profile 3000*200"}, {"3100,-500,0", "3100,5000,0", "3100,5000,0"});
    printed.clear();
    // The bars run up to the landing's edge at 3000, which is also the face of the wall of 200
    // around 3100. They touch the wall without lying in it.
    Bars("3200 -500 2800", {"1500,500,1500", "3000,500,1500", "3000,500,1500", "1500,500,1500", "1500,3500,1500"});
    EXPECT_NE(printed.find("None of the bars lies in the part that was picked, PANEL"), std::string::npos) << printed;
    printed.clear();
    Bars("3200 -500 2800", {"3100,500,1500", "3100,3500,1500", "3100,3500,1500", "3100,500,1500", "3100,500,2500"});
    // Bars in the middle of the wall are right for it, and in this case no text at all may come.
    EXPECT_EQ(printed, "");
}

TEST_F(CastInPlace, BarsOfAFootingThatWereGivenToTheWallOnItAreNamed) {
    Create("StripFooting", {"profile 300*600", "position_depth Behind"}, {"0,0,0", "0,6000,0", "0,6000,0"});
    Create("Panel", {"profile 2650*250"}, {"0,0,0", "0,6000,0", "0,6000,0"});
    // Cross bars at the bottom of the footing, given to the wall on it. Over the full width of 600
    // they are bars of the footing. With 125 they are as wide as the wall, and could tie together
    // its starters, so they are let pass.
    for (const std::string half : {"300", "125"}) {  // the latter as links of its starters
        printed.clear();
        Bars("-125 3000 1500",
             {'-' + half + ",0,-300", half + ",0,-300", half + ",0,-300", '-' + half + ",0,-300", '-' + half + ",6000,-300"});
        EXPECT_EQ(printed.find("None of the bars lies in the part that was picked, PANEL") != printed.npos, half == "300") << printed;
    }
}

TEST_F(CastInPlace, AMeshThatFollowsItsWallIsNotNamedThoughTheWindowsGoElsewhere) {
    // Types new levels into the magnetic grid and tells whether bars are said to lie farther from
    // an edge than before. `expected` goes in just before the change, for a question that only
    // comes in some of the calls.
    const auto type = [](const char* levels, const Lines_t& expected = {}) {
        play({"action UnselectAll", "action SelectAll", "action CreateGrid",
              std::string("set dia_grid_dialog dia_grid_zcoord \"") + levels + '"', "set dia_grid_dialog chkbutMagnetic_1 1",
              "answer \"New coordinates\" 1"});
        play(expected);
        play({"push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
        return std::exchange(printed, "").find("farther from the edge") != std::string::npos;
    };
    type("-2700 2700");
    const std::string wall = std::to_string(Create("Panel", {"profile 2650*250"}, {"0,0,-2850", "10000,0,-2850", "10000,0,-2850"}));
    for (const std::string x : {"1500:-125:", "3600:-125:"}) {
        const std::string end = (x[0] == '1' ? "2500:-125:" : "4600:-125:");
        // Two windows at -1050 to -450, in a wall that stands from -2850 to -200. They lie between
        // the two levels and needn't keep their distance to the mesh's edges.
        play({"run acmd_create_cut_with_polygon \"\" obj#" + wall + " posc#" + x + "-1050;" + end + "-1050;" + end + "-450;" + x + "-450"});
    }
    play({"action RebarMeshProperties", "push rebar_mesh select_mesh", "tree rebar_mesh_catalog treeMeshControl select B500A/A393",
          "push rebar_mesh_catalog ok", "set rebar_mesh txtFldOffsetXY 30", "set rebar_mesh txtFldOffsetZ 30", "push rebar_mesh ok",
          "action CreateRebarMesh", "pick \"View_01 window_1\" 1200 -125 -1500"});
    const int mesh =
        Pick({"0,-125,-2850", "10000,-125,-2850", "10000,-125,-200", "0,-125,-200", "0,-125,-2850", "0,-125,-2850", "10000,-125,-2850"},
             DB_REBAR);
    // The lower level goes from -2700 to -2950, and the wall gets deeper with it. The mesh follows
    // the wall's foot, and that its holes may now be elsewhere is nothing to be told.
    EXPECT_FALSE(type("-2950 2950")) << "it follows";
    // A locked mesh stays behind when the level goes down once more. Its edge is then truly
    // farther from the wall's, and the change must say so both in the text and in the list of
    // changes.
    ASSERT_TRUE(models().SetAttribute(mesh, "OBJECT_LOCKED", 1) && models().CommitChanges());
    EXPECT_TRUE(type("-3200 3200", {"expect \"locked\""}));
    EXPECT_NE(drive::Dump("grid_changes").find("Bars end or lie farther from the edge of their concrete than before:"), std::string::npos);
}

TEST_F(CastInPlace, ABackWallThatIsLevelWithItsDeckGetsHigherOnALowerShelf) {
    const auto wall = [](const std::string& profile, const std::string& x, const std::string& z) {
        return Create("Panel", {"profile " + profile}, {x + ",0," + z, x + ",8000," + z, x + ",8000," + z});
    };
    // The back wall stands on the shelf, at 3000, and is 550 high, so its top is at 3550. The
    // shelf is 1000 thick and the wall stands 350 off its middle.
    const int shelf = wall("3000*1000", "0", "0"), back = wall("550*300", "-350", "3000");
    // Lowers the shelf by 100, measures the back wall and raises the shelf again. The state is
    // then as before, so the same question can be put once without the deck and once with it.
    const auto heights = [&] {
        Change("Panel", shelf, {"profile 2900*1000"});
        geometry::Extrema_c box;
        models().GetExtrema(back, 0, box);
        Change("Panel", shelf, {"profile 3000*1000"});
        return std::pair(std::lround(box.min.z), std::lround(box.max.z));
    };
    EXPECT_EQ(heights(), std::pair(2900L, 3450L)) << "nothing but the shelf tells where it ends";
    Create("Slab", {"profile 500", "position_depth Behind"},
           {"-180,0,3550", "9000,0,3550", "9000,8000,3550", "-180,8000,3550", "-180,0,3550"});
    // The deck has its top at 3550, level with the wall. Now the top has a reason to stay, so the
    // wall gets 650 high from 2900 instead of going down whole as it did without the deck.
    EXPECT_EQ(heights(), std::pair(2900L, 3550L));
}

TEST_F(CastInPlace, BarsThatAreBentIntoWallsGetAsLongAsTheirFloor) {
    const auto grid = [](const std::string& y) {
        play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_ycoord \"" + y + '"',
              "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
              "push dia_grid_dialog grid_close"});
    };
    grid("0 4400");
    const int floor =
        Create("Slab", {"profile 500", "position_depth Behind"}, {"0,-200,0", "8000,-200,0", "8000,4600,0", "0,4600,0", "0,-200,0"});
    // The walls stand on the floor with their outer faces at its edges, -200 and 4600, as they are
    // 400 thick. Bars that are bent up at the edges thus go into them.
    for (const std::string y : {"0", "4400"})
        Create("Panel", {"profile 2700*400", "position_depth Front"}, {"0," + y + ",0", "8000," + y + ",0", "8000," + y + ",0"});
    // A bar along the floor's bottom that can be bent up at either side. An empty height leaves
    // that leg out. The last of the points is then doubled to end the shape, whichever it is.
    const auto bent = [](const std::string& nearZ, const std::string& farZ) {  // empty: the bar ends there
        Lines_t points{"0,-200,-500", "0,4600,-500"};
        if (!nearZ.empty()) points.insert(points.begin(), "0,-200," + nearZ);
        if (!farZ.empty()) points.push_back("0,4600," + farZ);
        points.insert(points.end(), {points.back(), "0,-200,-500", "8000,-200,-500"});
        return Bars("500 -200 -300", points);
    };
    const std::string starter = "800", inFloor = "-50";
    // What tells the two lists apart is the far end. In `free` it stops at the edge or is bent up
    // within the floor, to -50; in `held` it goes up to 800 and so stands in the far wall.
    const Ids_t free{bent(starter, ""), bent(starter, inFloor)}, held{bent("", starter), bent(starter, starter)};
    const auto reach = [](const Ids_t& bars) {
        std::set<std::pair<long, long>> found;
        for (const int id : bars) found.insert(Reach(id, &Vector_c::y));
        return found;
    };
    using Reach_t = std::set<std::pair<long, long>>;
    // The bay gets 500 wider and takes the far wall and the floor's edge along. All four kinds
    // have to reach 5100 now, and 4600 again after the way back. A set with one pair means that
    // they agree.
    grid("0 4900");
    EXPECT_EQ(reach(free), (Reach_t{{-200, 5100}}));
    EXPECT_EQ(reach(held), (Reach_t{{-200, 5100}}));
    grid("0 4400");
    EXPECT_EQ(reach(free), (Reach_t{{-200, 4600}}));
    EXPECT_EQ(reach(held), (Reach_t{{-200, 4600}}));

    printed.clear();
    play({"objects " + std::to_string(floor), "pick \"View_01 window_1\" 0 4600 0"});
    // Only the floor's edge is moved here, by its two corners, while the wall stays at 4400. The
    // free bars go along to 5100. The others are held by the wall, so they now end 500 before the
    // edge, which has to be told.
    Move("pick \"View_01 window_1\" 8000 4600 0 1 4", "dy 500");
    EXPECT_EQ(reach(free), (Reach_t{{-200, 5100}}));
    EXPECT_EQ(reach(held), (Reach_t{{-200, 4600}})) << "they stay in the wall, which has not moved";
    EXPECT_NE(printed.find("Bars end or lie farther from the edge"), printed.npos);
}

TEST_F(CastInPlace, BothLegsOfStarterPinsStayAtTheFacesOfTheirWall) {
    Create("Slab", {"profile 300", "position_depth Behind"}, {"0,-500,0", "4000,-500,0", "4000,500,0", "0,500,0", "0,-500,0"});
    const int wall = Create("Panel", {"profile 3000*300", "position_plane Middle"}, {"0,0,0", "4000,0,0", "4000,0,0"}),
              pins = Bars("2000 -500 -150",
                          {"0,-150,700", "0,-150,-300", "0,150,-300", "0,150,700", "0,150,700", "0,-150,700", "4000,-150,700"});
    for (const double half : {100.0, 200.0}) {
        Change("Panel", wall, {"profile 3000*" + std::to_string(std::lround(2 * half))});
        // Each leg goes to its own face, so the pin gets narrower at 200 and wider at 400. The
        // foot at -300 and the tips at 700 don't change.
        EXPECT_EQ(DrawnPoints(pins), (std::vector<Vector_c>{{0, -half, 700}, {0, -half, -300}, {0, half, -300}, {0, half, 700}}));
    }
}

TEST_F(CastInPlace, AThickBarThatIsTypedAfterAStirrupIsBentAsAMainBar) {
    // Types a size and asks the dialog for the radius that it proposes. The text is emptied first,
    // so it holds only the number and can be converted at once.
    const auto radiusOf = [](const std::string& size) {
        printed.clear();
        play({"set rebar_group txtFldSize " + size, "value rebar_group txtFldBendingRadius"});
        return std::stod(printed);
    };
    play({"action RebarGroupProperties", "set rebar_group txtFldGrade B500B", "set rebar_group txtFldSize 8",
          "set rebar_group txtFldBendingRadius 16"});
    // 20 for a bar of 10 is twice its size, as was the 16 for the bar of 8. At 20 mm the radius
    // has to be five times the size, 100, instead of the 40 that the stirrup's rule would give.
    EXPECT_EQ(radiusOf("10"), 20) << "another stirrup";
    EXPECT_EQ(radiusOf("20"), 100);
}

TEST_F(CastInPlace, AJointAcrossACornerLeavesBarsWholeThatItDoesNotMeet) {
    Create("Slab", {"profile 300", "position_depth Behind", "optionmenu_cast_unit_type Precast"},
           {"0,0,0", "8000,0,0", "8000,4000,0", "0,4000,0", "0,0,0"});
    play({"action RebarGroupProperties", "set rebar_group txtFldOffsetXY 30", "set rebar_group txtFldStartOffset 0",
          "set rebar_group txtFldEndOffset 0", "set rebar_group optMnuRebarMethod \"Equal spacing, by number of bars\"",
          "set rebar_group txtFldNumberOfBars 5", "set rebar_group txtFldOffsetZ 0", "push rebar_group ok", "action CreateRebarGroup",
          "pick \"View_01 window_1\" 4000 0 -300"});
    // Five bars over the full length of 8000, about 1000 apart from y = 0 to 4000. The joint goes
    // from 5000 at y = 0 to the right edge at y = 2500, so it meets only the first three.
    Pick({"0,0,-300", "8000,0,-300", "8000,0,-300", "0,0,-300", "0,4000,-300"}, DB_REBAR);
    play({"action UnselectAll", "action SplitPlate", "pick \"View_01 window_1\" 0 2000 0", "keyin !5000,0,0", "keyin !8000,2500,0",
          "keyin !8000,2500,0", "action Interrupt"});
    std::multiset<long> beginnings;  // of the bars beyond the joint
    size_t whole = 0;
    for (const int id : productmodel::Structural().ObjectIds(DB_REBAR))
        for (const BarLine_s& bar : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(id))->GetBarPolylines()) {
            const auto [from, to] = std::minmax(bar.points.front().x, bar.points.back().x);
            // The joint is at x = 5000 + 1.2 * y, as it goes 3000 in x over 2500 in y. Each
            // difference from it is divided by 50 before rounding, so a beginning within 25 mm
            // counts as 0. The two bars behind it have to run from edge to edge.
            if (from > 1) beginnings.insert(std::lround((from - 5000 - 1.2 * bar.points[0].y) / 50));
            whole += from < 1 && to > 7999;
        }
    EXPECT_EQ(beginnings, (std::multiset<long>{0, 0, 0})) << "on the joint";
    EXPECT_EQ(whole, 2u);
}

TEST_F(CastInPlace, BarsThatAreBentIntoColumnsKeepToTheirFarFaces) {
    Ids_t columns;
    for (const char* x : {"0,0", "6000,0"}) columns.push_back(Create("Column", {"profile 400*400", "bottom 0", "top 3000"}, {x}));
    Create("Beam", {"profile 500*400", "position_depth Behind"}, {"200,0,3000", "5800,0,3000"});
    // The bars go from the far face of one column to that of the other, -200 to 6200, and are bent
    // down 800 there. They belong to the beam that lies between the columns' inner faces.
    const int bars = Bars("3000 -200 2800", {"-200,-200,2200", "-200,-200,3000", "6200,-200,3000", "6200,-200,2200", "6200,-200,2200",
                                             "-200,-200,3000", "-200,200,3000"});
    // Both columns get 600 wide, one after the other, and their far faces go to -300 and 6300. In
    // y they grow as well, but the beam does not, and the row has to keep to that.
    for (const int id : columns) Change("Column", id, {"profile 600*600"});
    EXPECT_EQ(Reach(bars, &Vector_c::x), std::pair(-300L, 6300L));
    EXPECT_EQ(Reach(bars, &Vector_c::y), std::pair(-200L, 200L)) << "the beam is as wide as before";
}

TEST_F(CastInPlace, WhoAsksForMoreCoverThanBarsHaveIsTold) {
    const int footing = Create("PadFooting", {"profile 1200*1200", "bottom -1000", "top 0"}, {"0,0"});
    const Lines_t line{"-600,-600,-1000", "600,-600,-1000", "600,-600,-1000", "-600,-600,-1000", "-600,600,-1000"};
    // Takes any deed that can be called, so that drawing, changing the part and changing the bars
    // can all be asked the same question.
    const auto isTold = [](const auto& deed) {
        printed.clear();
        deed();
        return printed.find("less concrete cover than their part asks for") != std::string::npos;
    };
    // Returns a deed that is carried out only later, within isTold, when the text has been
    // emptied. The value is held by copy.
    const auto change = [&](const char* value) { return [=] { Change("PadFooting", footing, {value}); }; };
    const auto draw = [&] { Bars("0 -600 0", line); };
    EXPECT_FALSE(isTold(draw)) << printed;
    // The bars have 30 at the bottom, which is just what the footing asks for now. Equal is
    // enough.
    EXPECT_FALSE(isTold(change("CoverThicknessBottom 30"))) << printed;
    const int bars = models().db_last_object_id(DB_REBAR);
    const auto give = [bars](const char* cover) {
        return [=] {
            play({"objects " + std::to_string(bars), "action RebarGroupProperties", "push rebar_group get",
                  std::string("set rebar_group txtFldOffsetXY ") + cover, "push rebar_group modify", "push rebar_group cancel"});
        };
    };
    // The message comes when the lack is new. From 10 to 12 the bars are still short of 30, but
    // they were before, so it isn't repeated. At 50 all is well again.
    EXPECT_TRUE(isTold(give("10"))) << printed;
    EXPECT_FALSE(isTold(give("12"))) << "it is known";
    EXPECT_FALSE(isTold(give("50"))) << printed;
    // A cover of -900 puts the bars far below the footing. Then it would be beside the point to
    // speak of too little cover, and another message has to come.
    give("-900")();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "None of these bars lies in concrete any more", printed);
    // With 0 the bars touch the face from inside, and with -5 they lie partly out of the concrete.
    // Both still count as too little cover. The 50 before each of them makes the lack new again.
    for (const char* flushAndHalfOut : {"0", "-5"}) {
        give("50")();
        EXPECT_TRUE(isTold(give(flushAndHalfOut))) << flushAndHalfOut << printed;
    }
    give("50")();
    // The bars have 50 and the footing now asks for 55, so this time the change of the part is at
    // fault. Another name for the footing brings no new lack, but a new group drawn with 30 does.
    EXPECT_TRUE(isTold(change("CoverThicknessBottom 55"))) << printed;
    EXPECT_FALSE(isTold(change("name FOOTING"))) << "it is known";
    EXPECT_TRUE(isTold(draw)) << printed;
}

TEST_F(CastInPlace, WhoDrawsOrChangesBarsOfAGroupThatStandInEachOtherIsTold) {
    Create("Panel", {"profile 3000*250"}, {"0,0,0", "5000,0,0", "5000,0,0"});
    const auto isTold = [] { return std::exchange(printed, "").find("stand in each other") != std::string::npos; };
    // The range goes up from 1000 to `top`, with one bar near each end. Each lies 36 inside, so
    // 200 leaves 128 between the two axes, but 80 leaves only 8, less than the 12 of a bar.
    const auto draw = [](const std::string& top) {  // 36 less at both ends
        return Bars("2500 -125 1500", {"0,-125,1000", "5000,-125,1000", "5000,-125,1000", "0,-125,1000", "0,-125," + top});
    };
    isTold();
    draw("1200");
    EXPECT_FALSE(isTold());
    const std::string bars = std::to_string(draw("1080"));
    EXPECT_TRUE(isTold()) << "8 from centre to centre";
    const auto setOffset = [&](const char* value) {
        play({"objects " + bars, "action RebarGroupProperties", "push rebar_group get",
              std::string("set rebar_group txtFldOffsetZ ") + value, "push rebar_group modify", "push rebar_group cancel"});
    };
    // With an offset of 10 instead of 30 both bars move 20 outwards, and the space between their
    // axes grows from 8 to 48. Back at 30 they stand in each other again, and this is told again.
    setOffset("10");
    EXPECT_FALSE(isTold());
    setOffset("30");
    EXPECT_TRUE(isTold());
}

TEST_F(CastInPlace, WhoGivesTheOuterLayerThickerBarsIsToldWhichOnesTheyReach) {
    Create("Panel", {"profile 3000*250"}, {"0,0,0", "5000,0,0", "5000,0,0"});
    // Changes one field of one group and tells whether the bars are said to reach others now.
    // `printed` is kept, so a caller can look for another message in it.
    const auto set = [](const std::string& id, const char* field, const char* value) {
        printed.clear();
        play({"objects " + id, "action RebarGroupProperties", "push rebar_group get", std::string("set rebar_group ") + field + ' ' + value,
              "push rebar_group modify", "push rebar_group cancel"});
        return printed.find("Thicker bars now stand in these") != printed.npos;
    };
    // Draws a group and gives it a size of 16 and its cover afterwards, as Bars has fixed values
    // for the latter. It returns the id as text, for use in selections.
    const auto draw = [&](const std::vector<std::string>& points, const char* cover) {
        const std::string id = std::to_string(Bars("2500 -125 1500", points));
        set(id, "txtFldSize", "16");
        set(id, "txtFldOffsetXY", cover);
        return id;
    };
    // The outer bars lie level with a cover of 40 and so reach to 56 from the face. The inner ones
    // are upright and begin right there, with 56. They touch but don't overlap.
    const std::string outer = draw({"0,-125,0", "5000,-125,0", "5000,-125,0", "0,-125,0", "0,-125,3000"}, "40"),
                      inner = draw({"0,-125,0", "0,-125,3000", "0,-125,3000", "0,-125,0", "5000,-125,0"}, "56");
    // At 20 the outer bars reach to 60 and so 4 into the inner ones. Moved in to 60 these are just
    // clear, so the step down to 12 and back up to 20 has nothing more to tell.
    EXPECT_TRUE(set(outer, "txtFldSize", "20"));
    EXPECT_FALSE(set(inner, "txtFldOffsetXY", "60")) << printed;
    EXPECT_FALSE(set(outer, "txtFldSize", "12")) << printed;
    EXPECT_FALSE(set(outer, "txtFldSize", "20")) << "there is room now" << printed;

    const auto isReached = [&](const char* cover) {
        set(outer, "txtFldOffsetXY", cover);
        return printed.find("With their new cover the bars stand in these") != printed.npos;
    };
    // With 45 the outer bars of 20 reach to 65, past the 60 at which the inner ones begin. This
    // time the cover is the reason and the message another one. With 30 they end at 50.
    EXPECT_TRUE(isReached("45"));
    EXPECT_FALSE(isReached("30")) << printed;
}

TEST_F(CastInPlace, MeshesEndBeforePipesWithTheCoverOfTheirSlabAndNothingIsToldOfThem) {
    constexpr double cover = 40;
    play({"action RebarMeshProperties", "push rebar_mesh select_mesh", "tree rebar_mesh_catalog treeMeshControl select B500A/A393",
          "push rebar_mesh_catalog ok", "set rebar_mesh txtFldOffsetXY 40", "set rebar_mesh txtFldOffsetZ 40", "push rebar_mesh ok"});
    const Lines_t outline{"0,0,0", "4000,0,0", "3600,3000,0", "0,3000,0", "0,0,0"};
    Create("Slab",
           {"profile 200", "position_depth Behind", "CoverThicknessStart 40", "CoverThicknessEnd 40", "CoverThicknessTop 40",
            "CoverThicknessBottom 40", "CoverThicknessLeft 40", "CoverThicknessRight 40"},
           outline);
    // Wires lie every 200 from 40. The last pipes touch one with their cover, from both sides.
    for (const auto& [size, x, y] :
         {std::tuple(200, 1470.0, 1230.0), {110, 1367.0, 1701.4}, {200, 2000.0, 1184.9}, {200, 2000.0, 1295.1}}) {
        const std::string at = std::to_string(x) + ',' + std::to_string(y) + ',',
                          pick = "pick \"View_01 window_1\" " + std::to_string(x) + ' ' + std::to_string(y) + " 500";
        const int pipe = Create("Beam", {"profile D" + std::to_string(size), "position_depth Middle"}, {at + "500", at + "-700"});
        // The pipe only serves to cut the hole and is deleted again. The mesh is drawn afterwards,
        // so it has to find the opening by itself.
        play({"action CutWithPart", "pick \"View_01 window_1\" 3990 0 0", pick, "action Interrupt", "objects " + std::to_string(pipe),
              "action DeleteSelected"});
        printed.clear();
        play({"action CreateRebarMesh", "pick \"View_01 window_1\" 3990 0 0"});
        Lines_t points = outline;
        points.insert(points.end(), {outline[0], outline[1]});
        const int mesh = Pick(points, DB_REBAR);
        EXPECT_EQ(printed, "") << at;
        double nearest = 1e9;  // of the corners of the wires
        // Each wire is taken as a strip as wide as its diameter. From its two ends the four
        // corners are worked out, as it is a corner and not the axis that comes nearest to a round
        // hole.
        for (const BarLine_s& wire : std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(mesh))->GetBarPolylines()) {
            const Vector_c from = wire.points.front(), way = geometry::Normalised(wire.points.back() - from),
                           side = Vector_c{-way.y, way.x, 0} * (wire.diameter / 2);
            for (const Vector_c& end : {from, wire.points.back()})
                for (const Vector_c& corner : {end + side, end - side})
                    nearest = std::min(nearest, std::hypot(corner.x - x, corner.y - y) - size / 2.0);
        }
        // The smallest distance must be the cover, with 0.3 to spare, so no wire ends too near.
        // The upper bound is one space between wires more and makes sure that wires were in fact
        // cut at this pipe.
        EXPECT_GT(nearest, cover - 0.3) << at;
        EXPECT_LT(nearest, cover + 200) << "it is cut there at all";
        // Four steps to take back: the mesh, the deleting of the pipe, the cut and the pipe. The
        // slab is left without a hole for the next round.
        play({"action Undo", "action Undo", "action Undo", "action Undo"});
    }
}

TEST_F(CastInPlace, MeshesEndBeforeDrainsThatSlantThroughTheirWall) {
    play({"action RebarMeshProperties", "push rebar_mesh select_mesh", "tree rebar_mesh_catalog treeMeshControl select B500A/A393",
          "push rebar_mesh_catalog ok", "set rebar_mesh txtFldOffsetXY 40", "set rebar_mesh txtFldOffsetZ 40", "push rebar_mesh ok"});
    const std::string wall =
        std::to_string(Create("Panel",
                              {"profile 3000*200", "position_plane Left", "CoverThicknessStart 40", "CoverThicknessEnd 40",
                               "CoverThicknessTop 40", "CoverThicknessBottom 40", "CoverThicknessLeft 40", "CoverThicknessRight 40"},
                              {"0,0,0", "4000,0,0", "4000,0,0"}));
    printed.clear();
    play({"action CreateRebarMesh", "pick \"View_01 window_1\" 3990 0 3000"});
    Pick({"0,0,0", "4000,0,0", "4000,0,3000", "0,0,3000", "0,0,0", "0,0,0", "4000,0,0"}, DB_REBAR);
    // Each pipe rises by 400 over 1200 while it goes through the wall, so its hole is an oval, and
    // it lies higher at the one face than at the other. The mesh is there before the holes are
    // cut.
    for (const auto& [size, x, z] : {std::tuple("D110", "1685", 2139), {"D160", "1466", 1121}, {"D110", "3100", 700}}) {
        const std::string at = std::string(x) + ",-700," + std::to_string(z);
        Create("Beam", {std::string("profile ") + size, "position_depth Middle"}, {at, std::string(x) + ",500," + std::to_string(z + 400)});
        play({"action CutWithPart", "pick \"View_01 window_1\" 3990 0 3000",
              "pick \"View_01 window_1\" " + std::string(x) + " -700 " + std::to_string(z), "action Interrupt"});
    }
    // Three openings show that all the cuts were made. Otherwise the check would find nothing to
    // complain of simply because there is nothing in the way.
    EXPECT_EQ(models().GetRelated(std::stoi(wall), DB_ANTIMATERIAL).size(), 3u);
    play({"objects " + wall, "action CheckCoverThickness"});
    EXPECT_EQ(printed, "");
    EXPECT_EQ(readFile(system / "carpark/CoverThicknessCheck.log").find("Failing"), std::string::npos);
}

TEST_F(CastInPlace, WhoDrawsStartersIsToldWhatIsWrongWithThemInTheWallAbove) {
    Create("Slab", {"profile 300", "position_depth Behind"},
           {"-1000,-1000,0", "7000,-1000,0", "7000,4000,0", "-1000,4000,0", "-1000,-1000,0"});
    const int wall = Create("Panel", {"profile 2500*200", "position_plane Middle", "CoverThicknessLeft 30", "CoverThicknessRight 30"},
                            {"0,1000,0", "6000,1000,0", "6000,1000,0"});
    play({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(wall) + " posc#3500:900:0;4500:900:0;4500:900:2100;3500:900:2100"});
    // A row of straight starters from 250 down in the slab to 800 up in the wall, at one y and
    // between two places along the wall. It returns what was said while it was drawn.
    const auto draw = [](const std::string& from, const std::string& to, const std::string& y) {
        const std::string foot = from + ',' + y + ",-250", tip = from + ',' + y + ",800";
        printed.clear();
        Bars("6900 -900 0", {foot, tip, tip, foot, to + ',' + y + ",-250"});
        return printed;
    };
    const std::string none;
    // The wall fills 900 to 1100. At 950 the bars lie well inside it. At 890 they are drawn 10
    // before its face and have too little cover, and at 810 they stand beside it. Between 3700 and
    // 4300 they are right in the door.
    EXPECT_EQ(draw("500", "3000", "950"), none);
    EXPECT_NE(draw("500", "3000", "890").find("less concrete cover there"), none.npos) << printed;
    EXPECT_NE(draw("500", "3000", "810").find("beside the next one"), none.npos) << printed;
    EXPECT_NE(draw("3700", "4300", "950").find("Bars stand in the opening"), none.npos) << printed;
    // There is no wall at y = 3000, and this must not be taken for a mistake, as starters are
    // often drawn before the wall.
    EXPECT_EQ(draw("500", "3000", "3000"), none) << "for a wall that is still to come";
}

TEST_F(CastInPlace, AFloorThatIsCopiedWithoutItsWallIsCastInAsManyPours) {
    const Pours pours;
    const int wall = Create("Panel", {"profile 3000*300", "position_plane Left"}, {"0,0,-3300", "12000,0,-3300", "12000,0,-3300"}),
              floor = Create("Slab", {"profile 300", "position_depth Behind"}, {"0,0,0", "12000,0,0", "12000,6000,0", "0,6000,0", "0,0,0"});
    play({"action CreatePourBreak", "pick \"View_01 window_1\" 3000 3000 0", "keyin !4000,0,0", "keyin !4000,6000,0", "action Interrupt"});
    const std::multiset<long> before = LitresOfPours();
    // The wall and the floor on it are 10800 and 21600 litres. The joint at 4000 of 12000 parts
    // them both, into a third and two thirds of 32400.
    ASSERT_EQ(before, (std::multiset<long>{10800, 21600}));
    // Copies one of the two parts, takes the volumes and the number of joints and undoes the copy.
    // Both have to be read before that.
    const auto copy = [](int part, const std::string& by) {
        play({"objects " + std::to_string(part), "action CopyTranslate", "push Copy dia_copy_clear", "set Copy " + by,
              "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
        const std::multiset<long> litres = LitresOfPours();
        const size_t joints = productmodel::Structural().ObjectIds(DB_POUR_BREAK).size();
        play({"action Undo"});
        return std::pair(litres, joints);
    };
    // The copied floor has its own joint and gives 7200 and 14400, a third and two thirds of
    // 21600. With the wall it is 3600 and 7200. In both cases there are two joints, though the
    // first one was drawn for both parts together.
    EXPECT_EQ(copy(floor, "dz 5000"), std::pair(std::multiset<long>{7200, 10800, 14400, 21600}, size_t(2)));
    EXPECT_EQ(copy(wall, "dz 5000"), std::pair(std::multiset<long>{3600, 7200, 10800, 21600}, size_t(2)));
}

TEST_F(CastInPlace, RingsAtTheInnerFaceOfATankHaveTheCoverThatTheyWereGiven) {
    // A pipe with an outer radius of 6300 and a wall of 300, so the inner face is at 6000. The
    // ring is typed by three points on that circle, the middle one at 6000 / 1.414 on both axes.
    Create("Column", {"profile PD12600*300", "top 3000", "CoverThicknessLeft 50", "CoverThicknessRight 50"}, {"0,0"});
    // 50 is exactly what the column asks for, and 49.8 is too little. On a curved face that is
    // made of straight pieces, the distance to the pieces could differ by more than these 0.2 and
    // give a false message.
    for (const auto& [cover, isTold] : {std::pair("50", false), {"49.8", true}}) {
        play({"action CurvedRebarProperties", std::string("set rebar_curve txtFldOffsetXY ") + cover, "set rebar_curve txtFldOffsetZ 50",
              "push rebar_curve ok", "action CreateCurvedRebar", "pick \"View_01 window_1\" 0 -6300 1500"});
        printed.clear();
        Pick({"6000,0,0", "4242.641,-4242.641,0", "0,-6000,0", "6000,0,0", "6000,0,3000"}, DB_REBAR);
        EXPECT_EQ(printed.find("less concrete cover") != printed.npos, isTold) << cover << printed;
    }
}

TEST_F(CastInPlace, BarsOfAnLUnitThatGetsLongerHaveAsMuchConcreteAroundThem) {
    const int unit = Create("Beam", {"profile RCL3000*200-200*1600", "position_depth Front"}, {"0,0,0", "0,1980,0"});
    // Bars in the foot of the unit, along its whole length of 1980. They are the ones that would
    // seem to lose concrete if they didn't get longer together with it.
    Bars("900 1000 2000", {"700,0,0", "700,1980,0", "700,1980,0", "700,0,0", "700,0,3000"});
    printed.clear();
    play({"view3d 0 90", "objects " + std::to_string(unit), "pick \"View_02 window_1\" 0 1980 0", "action Move", "keyin 0,0,0",
          "keyin 0,500,0", "action Interrupt"});
    geometry::Extrema_c box;
    // The end went from 1980 to 2480, which shows that the unit did get longer. Without this the
    // missing message would prove nothing.
    ASSERT_TRUE(models().GetExtrema(unit, 0, box));
    EXPECT_NEAR(box.max.y, 2480, 1);
    EXPECT_EQ(printed.find("less concrete"), printed.npos) << printed;
}

TEST_F(CastInPlace, CurvedBarsHaveTheCoverThatTheyWereGivenAtTheEndsOfTheirWall) {
    // The wall follows a quarter of a circle of 3000 around 3000,0, and its ends stand square to
    // the arc. The pick below is at its middle, 3000 - 2121.32 in x and 2121.32 in y.
    Create("Panel", {"profile 1500*250", "radius 3000", "CoverThicknessStart 40", "CoverThicknessEnd 40"},
           {"3000,3000,0", "0,0,0", "0,0,0"});
    // As with the tank, 40 is enough and 39.8 is not. Here it is the distance at the two ends that
    // is tried, which has to be measured along the arc.
    for (const auto& [cover, isTold] : {std::pair("40", false), {"39.8", true}}) {
        play({"action CurvedRebarProperties", "set rebar_curve txtFldOffsetXY 40", "set rebar_curve txtFldOffsetZ 40",
              std::string("set rebar_curve txtFldStartOffset ") + cover, std::string("set rebar_curve txtFldEndOffset ") + cover,
              "push rebar_curve ok", "action CreateCurvedRebar", "pick \"View_01 window_1\" 878.68 2121.32 1500"});
        printed.clear();
        Pick({"-125,0,0", "790.3,2209.7,0", "3000,3125,0", "-125,0,0", "-125,0,1500"}, DB_REBAR);
        EXPECT_EQ(printed.find("less concrete cover") != printed.npos, isTold) << cover << printed;
    }
}

TEST_F(CastInPlace, AClickOnTheSideOfAFloorFlushWithItsWallTakesTheFloorAlsoThroughALabelOfTheGrid) {
    Create("Slab", {"profile 300", "position_depth Behind"}, {"1000,0,0", "5000,0,0", "5000,4000,0", "1000,4000,0", "1000,0,0"});
    Create("Panel", {"profile 1500*300"}, {"1000,150,0", "5000,150,0", "5000,150,0"});
    play({"action FitWorkArea"});
    // There is no expectation but the one in play: each of the clicks along the floor's side has
    // to be accepted as a pick for a group of bars. The places are 200 apart, so some of them meet
    // a label of the grid.
    for (int x = 1100; x < 5000; x += 200)
        play({"action CreateRebarGroup", "pick \"View_01 window_1\" " + std::to_string(x) + " 0 -150", "action Interrupt"});
}

TEST_F(CastInPlace, RingsOfARoundColumnHaveTheirCoverAndFollowItsHeight) {
    const int column = Create("Column", {"profile D400", "top 3600", "CoverThicknessLeft 30"}, {"0,0"});
    // Draws rings with the given cover and leaves only the words that came with them. The spacing
    // is close at both ends: ten of 100, ten of 150 and ten of 100.
    const auto draw = [](const char* cover) {
        play({"action CircularRebarProperties", std::string("set rebar_circle txtFldOffsetXY ") + cover,
              "set rebar_circle txtFldOffsetZ 25", "set rebar_circle optMnuRebarMethod \"Exact spacings\"",
              "set rebar_circle txtFldExactSpacingValues \"10*100 10*150 10*100\"", "push rebar_circle ok", "action CreateCircularRebar",
              "pick \"View_01 window_1\" 0 -200 1800"});
        printed.clear();
        return Pick({"200,0,0", "0,200,0", "-200,0,0", "200,0,0", "200,0,3600"}, DB_REBAR);
    };
    draw("29");
    EXPECT_NE(printed.find("less concrete cover"), printed.npos);
    const int rings = draw("30");
    EXPECT_EQ(printed.find("less concrete cover"), printed.npos) << printed;

    Change("Column", column, {"top 4000"});
    const std::vector<BarLine_s> bars = std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(rings))->GetBarPolylines();
    const auto heightOf = [&](size_t i) { return bars.at(i).points[0].z; };
    // 30 spaces made 31 rings at 3600. The 400 more in height are filled with three rings, in the
    // middle where they are 150 apart.
    ASSERT_EQ(bars.size(), 34u);
    EXPECT_GT(heightOf(33), 3900) << "up to its head";
    // Ring 23 is ten spaces below the last one, and these ten have to be 100 still. So the close
    // part at the head has gone up with it and wasn't stretched.
    EXPECT_NEAR(heightOf(33) - heightOf(23), 1000, 0.1) << "where they stay as close as they were";
}

TEST_F(CastInPlace, BarsKeepTheirLapInAColumnThatGetsAnotherHeight) {
    const int column = Create("Column", {"top 3600"}, {"0,0"});
    Ids_t bars;
    // Two single bars one over the other: up to 2400 and from 1800, thus with 600 in common. They
    // are separate objects, and nothing but their places ties them together.
    for (const Lines_t& line : {Lines_t{"0,-200,0", "0,-200,2400"}, Lines_t{"0,-200,1800", "0,-200,3600"}}) {
        play({"action CreateSingleRebar", "pick \"View_01 window_1\" 0 -200 1000"});
        bars.push_back(Pick({line[0], line[1], line[1]}, DB_REBAR));
    }
    const auto lap = [&] {
        const auto lineOf = [](int bar) { return model::store::Db().Get<db_rebar_s>(bar)->polygons.at(0).points; };
        return lineOf(bars[0]).back().z - lineOf(bars[1]).front().z;
    };
    EXPECT_NEAR(lap(), 600, 0.1);
    // The heights are changed one after the other. Only the bars' outer ends are at the foot and
    // the head of the column, so the lap has to go somewhere else without getting longer or
    // shorter.
    for (const char* top : {"top 3000", "top 4200", "top 2700"}) {
        Change("Column", column, {top});
        EXPECT_NEAR(lap(), 600, 0.1) << top;
    }
}

TEST_F(CastInPlace, WhoLapsThickBarsByLittleIsTold) {
    Create("Beam", {}, {"0,0,0", "6000,0,0"});
    play({"action SingleRebarProperties", "set single_rebar txtFldSize 25", "push single_rebar ok"});
    // Two bars of 25 mm that meet at 3000, end to end. The splice makes them lap by as much as its
    // dialog says.
    for (const Lines_t& line : {Lines_t{"0,-100,-300", "3000,-100,-300"}, Lines_t{"3000,-100,-300", "6000,-100,-300"}}) {
        play({"action CreateSingleRebar", "pick \"View_01 window_1\" 3000 -150 0"});
        Pick({line[0], line[1], line[1]}, DB_REBAR);
    }
    play({"view3d 20 30"});
    // A lap of 200 is eight times the size and gets a word, 400 doesn't. The short one is undone,
    // and the other stays for the last question.
    for (const bool isShort : {true, false}) {
        play({"action RebarSpliceProperties", std::string("set rebar_splice TxtFldSpliceLapLength ") + (isShort ? "200" : "400"),
              "push rebar_splice ok"});
        printed.clear();
        play({"action CreateRebarSplice", "pick \"View_02 window_1\" 1500 -119 -280", "pick \"View_02 window_1\" 4500 -119 -280",
              "action Interrupt"});
        EXPECT_EQ(printed.find("lap by only 200") != printed.npos, isShort) << printed;
        if (isShort) play({"action Undo"});
    }
    printed.clear();
    play({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_REBAR).at(0)), "action SingleRebarProperties",
          "push single_rebar all_values", "set single_rebar chkButRebarSizeEnable 1", "set single_rebar txtFldSize 40"});
    // The first bar gets 40 mm. The lap of 400 was enough for 25 but is ten times the size now, so
    // it has to be named again, although the splice itself wasn't touched.
    vgRunScriptLine("push single_rebar modify", [](const char* text) { printed += text; });
    EXPECT_NE(printed.find("lap by only 400"), printed.npos) << "too short for thicker bars: " << printed;
}

TEST_F(CastInPlace, WhoMovesBarsOutOfTheirConcreteIsTold) {
    const int footing = Create("PadFooting", {"profile 1200*1200", "bottom 1000", "top 2000", "CoverThicknessBottom 30"}, {"0,0"});
    Bars("0 -600 2000", {"-600,-600,1000", "600,-600,1000", "600,-600,1000", "-600,-600,1000", "-600,600,1000"});
    // The bars alone, and the bars together with their footing. In the second case they take their
    // concrete along, and nothing can be wrong with them.
    const std::string bars = std::to_string(models().db_last_object_id(DB_REBAR)), both = bars + ' ' + std::to_string(footing);
    // A null in `told` means that nothing about bars may be said. The cover is 30 at the bottom:
    // 20 lower leaves 10, 300 higher leaves them well inside the footing of 1000, and 3000 takes
    // them out of it.
    const struct {
        std::string objects, deed, dz;
        const char* told;
    } cases[] = {{bars, "Move", "-20", "less concrete cover"},
                 {bars, "Copy", "-20", "less concrete cover"},
                 {bars, "Move", "3000", "None of these bars lies in concrete any more"},
                 {bars, "Move", "300", nullptr},
                 {bars, "Copy", "300", nullptr},
                 {both, "Move", "3000", nullptr},
                 {both, "Copy", "3000", nullptr}};
    for (const auto& [objects, deed, dz, told] : cases) {
        // The two dialogs have buttons of the same sort under different names. Everything is
        // undone at the end of the line, so each case finds the bars at 1000 again.
        const std::string button = "push " + deed + (deed == "Move" ? " dia_move_" : " dia_copy_");
        printed.clear();
        play({"objects " + objects, "action " + deed + "Translate", button + "clear", "set " + deed + " dz " + dz, button + "apply",
              button + "ok", "action Undo"});
        const bool isAsExpected = told ? printed.find(told) != printed.npos : printed.find("bars") == printed.npos;
        EXPECT_TRUE(isAsExpected) << deed << ' ' << objects << ' ' << dz << ": " << printed;
    }
}

TEST_F(CastInPlace, AStepDrawnByItsSectionIsSelectedByItsMiddle) {
    // The outline stands upright at x = 10 and is the section of a step. The thickness of 4980 is
    // then its length. Picked at 2500, on top of the tread, it is far from any corner that was
    // typed.
    const int step = Create("Slab", {"profile 4980", "position_depth Front"},
                            {"10,2000,0", "10,2000,400", "10,1100,400", "10,1100,280", "10,1880,280", "10,1880,0", "10,2000,0"});
    play({"action UnselectAll", "pick \"View_01 window_1\" 2500 1500 400"});
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{step});
}

TEST_F(CastInPlace, WhoGivesBarsMoreCoverThanTheyHaveRoomForIsTold) {
    Create("Beam", {"profile 600*400", "position_depth Behind"}, {"0,0,0", "6000,0,0"});
    // Two bars in a range of only 100, from -50 to 50, while the beam itself is 400 wide. The
    // offset is what each of them keeps to its end of the range.
    const int bars = Bars("3000 -200 -300", {"0,-50,-600", "6000,-50,-600", "6000,-50,-600", "0,-50,-600", "0,50,-600"});
    // "modify" is run without expecting success, as it may be refused when bars get lost. The
    // words are returned for the caller to judge.
    const auto cover = [&](const char* value) {
        printed.clear();
        play({"objects " + std::to_string(bars), "action RebarGroupProperties", "push rebar_group get",
              std::string("set rebar_group txtFldOffsetZ ") + value});
        vgRunScriptLine("push rebar_group modify", [](const char* text) { printed += text; });
        play({"push rebar_group cancel"});
        return printed;
    };
    const double radius = std::unique_ptr<coRebar_c>(model::GetCoCreatorInterface()->OpenRebar(bars))->GetBarPolylines().at(0).diameter / 2;
    EXPECT_EQ(cover("35"), "");
    // With 50 less half the bar's thickness both axes fall on the middle of the range, and one bar
    // is all that fits. At 60 the two would have passed each other and none is left. At 30 both
    // are back, without a word.
    EXPECT_NE(cover(std::to_string(50 - radius).c_str()).find("only 1 of 2 are made"), std::string::npos) << printed;
    EXPECT_NE(cover("60").find("none are made"), std::string::npos) << printed;
    EXPECT_EQ(cover("30"), "");
}

TEST_F(CastInPlace, EachColumnKeepsItsOwnBars) {
    // A single bar in the column at 0,`y`: drawn 100 to the left and before its middle, and given
    // to the column by a click on its front face, 150 before it.
    const auto barOf = [](int y) {
        const std::string at = "-100," + std::to_string(y - 100) + ',';
        play({"action CreateSingleRebar", "pick \"View_01 window_1\" 0 " + std::to_string(y - 150) + " 1000"});
        return Pick({at + "50", at + "2950", at + "2950"}, DB_REBAR);
    };
    const auto copyTo = [](int bar, const std::string& dx, const std::string& dy) {
        play({"objects " + std::to_string(bar), "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dx " + dx,
              "set Copy dy " + dy, "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
        return productmodel::Structural().ObjectIds(DB_REBAR).back();
    };
    // Selects the bars and tries to make a group of them. Its result isn't expected to be true, as
    // bars of different columns can't be joined.
    const auto group = [](const Ids_t& bars) {
        std::string ids;
        for (const int id : bars) ids += ' ' + std::to_string(id);
        play({"objects" + ids, "action GroupRebars"});
        return vgRunScriptLine("pick \"View_01 window_1\" -100 -100 1300", nullptr);
    };
    const Lines_t size{"profile 300*300", "bottom 0", "top 3000"};
    const int column = Create("Column", size, {"0,0"}), other = Create("Column", size, {"0,8000"});
    const int first = barOf(0), far = copyTo(first, "0", "8000"), second = copyTo(first, "200", "0");
    // The copy to the other side of the same column belongs to it, the one 8000 away to the column
    // that stands there. What counts is the place to which a bar is copied and not where it came
    // from.
    EXPECT_EQ(models().GetRebars(column), (Ids_t{first, second}));
    EXPECT_EQ(models().GetRebars(other), Ids_t{far}) << "it was copied there";

    // At 4000 there is nothing between the two columns, so this copy has no part and has to be
    // named.
    copyTo(first, "0", "4000");
    EXPECT_NE(printed.find("Bars were copied to where no part is"), printed.npos);

    // With one bar of the other column among them nothing may be joined, or a column would lose
    // its bar to a group elsewhere. The two of the first column then do become one.
    group({first, second, far});
    EXPECT_EQ(models().GetRebars(other), Ids_t{far});
    group({first, second});
    EXPECT_EQ(models().GetRebars(column).size(), 1u) << "bars of one column become a group";
}

TEST_F(CastInPlace, BarsAreListedInThePhaseOfTheirPart) {
    // Selects what is in the phase, makes the list of just that and tells whether a mark of the
    // bars is in it. The box about the earlier list is answered beforehand, and that answer may
    // stay unused.
    const auto inPhase = [](int phase, const std::string& list) {
        play({"action PhaseManager", "select diaPhaseManager tablePhases " + std::to_string(phase), "push diaPhaseManager butSelectObjects",
              "push diaPhaseManager butOk", "action CreateReport", "set qz_report_dialog show_report 1",
              "select qz_report_dialog qz_report_list " + list});
        vgRunScriptLine("answer Message 1", nullptr);  // the list of before
        printed.clear();
        play({"push qz_report_dialog create_selected", "show qz_report"});
        drive::UnusedAnswers();
        return printed.find("R\\1") != std::string::npos;
    };
    const int beam = Create("Beam", {"profile 600*400", "position_depth Behind"}, {"0,0,0", "9000,0,0"});
    // The beam is put into a second phase before its bars are drawn. They are made while the first
    // one is current, so it is only through the beam that they can get into the second.
    play({"action PhaseManager", "push diaPhaseManager butAddPhase", "push diaPhaseManager butOk", "objects " + std::to_string(beam),
          "action PhaseManager", "select diaPhaseManager tablePhases 2", "push diaPhaseManager butModifyObjects",
          "push diaPhaseManager butOk"});
    const int bars = Bars("3000 -200 -300", {"0,-200,-600", "9000,-200,-600", "9000,-200,-600", "0,-200,-600", "0,200,-600"});
    play({"action NumberModified"});
    EXPECT_FALSE(inPhase(1, "rebar_list")) << printed;
    EXPECT_TRUE(inPhase(2, "rebar_list")) << printed;

    // Now the bars themselves are given a phase. What was chosen for them by hand counts more than
    // that of their part, so they change from the second list to the first although the beam
    // stays.
    play({"objects " + std::to_string(bars), "action PhaseManager", "select diaPhaseManager tablePhases 1",
          "push diaPhaseManager butModifyObjects", "push diaPhaseManager butOk"});
    EXPECT_TRUE(inPhase(1, "rebar_list")) << "somebody has put them there" << printed;
    EXPECT_FALSE(inPhase(2, "rebar_list")) << printed;
}
