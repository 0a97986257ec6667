/*
 * Drives the steel connections end to end: members are modelled, a connection is run on them, and
 * the solids and bolts that come out are compared with sizes worked out by hand. The fixture makes
 * a new model with a column, which is the main part of what Connect inserts; tests that need
 * another main part replace it first. Results are mostly read back as one line of text, so a wrong
 * plate, bolt group, cut or weld shows in a single comparison. Some tests work through model
 * calls, others through dialogs and mouse clicks, and two run a script in a separate program and
 * parse what it prints.
 */
#include <gtest/gtest.h>

#include <set>
#include <sstream>
#include <tuple>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/played_application.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/component_input.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/commands.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "os/environment.h"
#include "plana/drawings.h"
#include "support/host_program.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "support/view_mouse.h"
#include "view/selection/selection_table.h"

// An IPE400 beam gets an end plate against an HEA240 column, computed by the program that ships.
// The column stands at the origin, its flanges' faces at x = ±115.

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// Tests share nothing but this set-up: gtest builds a new fixture for each of them, so ids and
// boxes from one test mean nothing in the next.
class EndPlate : public testing::Test {
protected:
    // The model must exist before the column is created in it, which is why column is set in the
    // body and not in an initialiser.
    EndPlate() {
        system.NewModel();
        column = Member("HEA240", {0, 0, 0}, {0, 0, 4000}, {0, 1, 0});
    }
    // This body runs before system is destroyed, so the interrupt and the closing of the
    // connections happen while the fixture's model is still there.
    ~EndPlate() override {
        das_sendmessage("INTERRUPT");
        rpc_CloseAllConnections();
    }

    // Commits at once, so a member is a step of its own: an Undo after Connect takes back the
    // connection and leaves the beam standing.
    static int Member(const char* profile, Vector_c a, Vector_c b, Vector_c side) {  // side: where the edges of its flanges point
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "MEMBER";
        part.group = "3";
        part.up = side;
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    // The cross product with the vertical gives a horizontal side, so the web stands upright even
    // on a sloping beam. For b - a = (6000, 0, 0) it is (0, -6000, 0), normalised to (0, -1, 0). A
    // vertical member has no such product and must go through Member with a side of its own.
    static int Beam(Vector_c a, Vector_c b) { return Member("IPE400", a, b, geometry::Normalised(geometry::Cross(b - a, {0, 0, 1}))); }

    // The main part is whatever column holds at the time of the call. Number 101 is the end plate;
    // the tests of base plates pass 1101 and a stored point in place of a beam. The id comes back
    // even when the connection fails, so its status can be asked for.
    int Connect(const Ids_t& secondaries, int number = 101, AttributeBlock_c values = {}) {
        db_joint_c_tag joint;
        joint.joint_no = number;
        joint.attributes = values;
        const int id = models().InsertComponent(joint, column, secondaries, {});
        models().CommitChanges();
        return id;
    }

    // With type 0 everything but the points is returned, otherwise just the objects of that type.
    // The order is that of Children, which lets tests compare two lists to show that the same
    // objects were kept and not made anew.
    static Ids_t Members(int joint, int type = 0) {
        Ids_t ids = Db().Children(joint);
        std::erase_if(ids, [&](int id) { return type ? Db().Find(id)->type != type : Db().Find(id)->type == DB_POINT; });
        return ids;
    }
    static std::string Box(int part) {  // of its solid
        // Vertices are read in the global system whatever work plane the caller has set, so the
        // expected numbers hold in a turned plane too.
        const geometry::SystemScope global({});
        geometry::Extrema_c box;
        for (const Vector_c& p : models().GetVertices(part)) box.Add(p);
        // Rounds to whole millimetres, so a web plate that reaches from 3.75 to 13.75 reads as
        // 4..14.
        const auto whole = [](double v) { return int(std::lround(v)); };
        return tools::FormatText("%d..%d %d..%d %d..%d", whole(box.min.x), whole(box.max.x), whole(box.min.y), whole(box.max.y),
                                 whole(box.min.z), whole(box.max.z));
    }
    // Plates come first, then bolt groups, then the counts of fittings and welds. Tests rely on
    // this order when they look at the start of the text for the plate's profile.
    static std::string Told(int joint) {
        std::string text;
        for (const int id : Members(joint, DB_PART)) text += Db().Get<db_part_s>(id)->profile + " " + Box(id) + ", ";
        for (const int id : Members(joint, DB_SCREW)) {
            const auto bolts = models().GetBoltPositions(id);
            // The number after "through" is the smallest count of parts that a bolt of the group
            // passes, so one bolt that misses a plate lowers it. The group must have at least one
            // bolt, as the minimum of an empty range is undefined.
            text +=
                tools::FormatText("%zu bolts through %d, ", bolts.size(), std::ranges::min(bolts, {}, &model::BoltPlace_s::parts).parts);
        }
        return text + tools::FormatText("%zu fitted, %zu welded", Members(joint, DB_FITTING).size(), Members(joint, DB_WELDING).size());
    }

    System system;
    // Id of the main part for Connect. Tests assign to it to connect to a web, a tube or another
    // beam.
    int column;
};

}  // namespace

TEST_F(EndPlate, OnlyFlangesThatWouldTouchTheColumnAreNotched) {
    column = Member("HEA200", {0, 0, 0}, {0, 0, 4000}, {0, 1, 0});
    // The first element names the tuple type and the braced one takes it over. The flanges reach
    // 75 and 80 mm to each side of the beam's axis.
    for (const auto& [profile, halfWidth, notches] : {std::tuple("IPE300", 75.0, 0u), {"IPE330", 80.0, 2u}}) {
        const int beam = Member(profile, {0, 0, 3000}, {0, 6000, 3000}, {1, 0, 0}), joint = Connect({beam});
        EXPECT_EQ(Members(joint, DB_ANTIMATERIAL).size(), notches) << profile;
        const geometry::SystemScope global({});
        // Starts at the far end of the beam and falls to the smallest y at which a vertex lies on
        // the flange's edge. A notch removes the corner there, so the value then lies further from
        // the web.
        double full = 6000;  // from where the flange has its whole width
        for (const Vector_c& p : models().GetVertices(beam))
            if (std::abs(p.x - halfWidth) < 0.1) full = std::min(full, p.y);
        // The beam should end at 6.5 / 2 + 10 = 13.25 mm from the column's axis. Unnotched, the
        // full width begins right there; notched, it begins at 23.25 or later because of the
        // rounding.
        constexpr double web = 6.5, plate = 10, rounding = 10, end = web / 2 + plate;
        EXPECT_GE(full, end + (notches ? rounding : 0) - 0.01) << profile;
        EXPECT_EQ(full < end + 0.01, !notches) << profile;
        // The next profile goes to the same place on the same column, so this beam has to leave
        // first.
        models().DeleteObject(beam);
        models().CommitChanges();
    }
}

TEST_F(EndPlate, AUserPicksItAndMovesTheBeamWhileAnotherProgramConnects) {
    // Runs the connection in this process first, so that its application is already going when the
    // other program makes one of its own. Emptying the log then leaves just what happens
    // afterwards for the last check.
    const int joint = Connect({Beam({0, 0, 3000}, {6000, 0, 3000})});
    system.TakeLog();

    HostProgram user;
    // Hands this process's runtime directory on to the other program, so the two work with the
    // same one.
    user.environment = {{"XDG_RUNTIME_DIR", os::GetEnv("XDG_RUNTIME_DIR")}};
    // The script prints the parts three times: as connected, after the beam went down by 500, and
    // after Undo. These are the three entries compared below.
    const HostProgram::Result_s result = user.Run(R"(
        action FileNew
        push NewModelDialog NewModelOkButton
        action ColumnProperties
        set column_attrib profile HEA240
        set column_attrib top 4000
        push column_attrib ok
        action PartProperties
        set part_attrib profile IPE400
        push part_attrib ok
        action CreateColumn
        keyin 0,0
        action CreateBeam
        keyin 0,0,3000
        keyin 6000,0,3000
        action "Joint 101"
        pick "View_01 window_1" -100 110 0
        pick "View_01 window_1" 3000 0 3000
        pick "View_01 window_1" 3000 3000 0 2
        key 27
        model
        parts
        pick "View_01 window_1" 3000 0 3000
        action MoveTranslate
        set Move dz -500
        push Move dia_move_apply
        parts
        action Undo
        parts)");
    EXPECT_EQ(result.code, 0) << result.output;
    EXPECT_NE(result.output.find("Bolts: 4, bolt groups: 1, welds: 1, cuts and fittings: 1"), std::string::npos);
    std::string plates;
    std::set<int> ids;
    std::istringstream lines(result.output);
    for (std::string line; std::getline(lines, line);) {
        char profile[20];
        int x, bottom, top, id;
        // Skipped fields (%*d) don't count, so 5 means that profile, x, bottom, top and id were
        // all read. The width of 19 leaves room for the terminator in the 20 characters. Other
        // lines of the output fail to match and are passed over.
        if (std::sscanf(line.c_str(), "END PLATE - %19s %d %*d %d %*d %*d %d %d", profile, &x, &bottom, &top, &id) == 5) {
            plates += tools::FormatText("%s %d %d..%d, ", profile, x, bottom, top);
            ids.insert(id);
        }
    }
    // The x of 120 is the middle of a plate from 115 to 125. The beam hangs below the picked
    // points, from 2600 to 3000, and the plate stands out 10 mm on both sides.
    EXPECT_EQ(plates, "PL10*180 120 2590..3010, PL10*180 120 2090..2510, PL10*180 120 2590..3010, ");
    // One id in three listings: moving the beam and undoing that change the plate in place and
    // don't replace it.
    EXPECT_EQ(ids.size(), 1u);

    EXPECT_TRUE(models().RunComponent(joint));
    EXPECT_EQ(system.TakeLog().find("Starting program"), std::string::npos) << "our application has outlived the other one's";
}

TEST_F(EndPlate, IsMadeChangedFollowsUndoneAndReopened) {
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000});
    // Counted after the beam and before the connection, so that Undo can be shown to leave no
    // stray object behind.
    const size_t before = Db().Count();
    const int joint = Connect({beam});
    // The plate begins at the flange's face at 115 and is 10 thick. The beam is 400 high, from
    // 2800 to 3200, so 10 mm above and below make 2790..3210.
    const std::string first = "PL10*180 115..125 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded";
    ASSERT_EQ(Told(joint), first);
    EXPECT_EQ(Box(beam), "125..6000 -90..90 2800..3200");
    const Ids_t members = Members(joint);
    // The weld puts the plate into the beam's assembly with the beam as its main part, while the
    // bolts leave the column in an assembly of its own.
    EXPECT_EQ(models().GetMainPart(models().GetAssemblyOf(Members(joint, DB_PART)[0])), beam);
    EXPECT_NE(models().GetAssemblyOf(column), models().GetAssemblyOf(beam));

    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Db().Count(), before);
    EXPECT_EQ(Box(beam), "0..6000 -90..90 2800..3200");
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_EQ(Told(joint), first);

    // In these lists the third entry goes with the kind of value: 0 with a whole number, 1 with a
    // double, 2 with text. Setting the value is not enough, the connection has to be run again to
    // take it up.
    models().ApplyAttributes(joint, {{"tpl1", "", 1, 20.0}});
    models().RunComponent(joint);
    models().CommitChanges();
    EXPECT_EQ(Told(joint), "PL20*180 115..135 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded");
    EXPECT_EQ(Members(joint), members);

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    // The connection isn't run by hand here: moving the beam has to bring plate, bolts and fitting
    // along, also after the model was closed and read again.
    models().MoveObjects({beam}, {0, 0, -500});
    models().CommitChanges();
    EXPECT_EQ(Told(joint), "PL20*180 115..135 -90..90 2290..2710, 4 bolts through 2, 1 fitted, 1 welded");
    EXPECT_EQ(Box(beam), "135..6000 -90..90 2300..2700");
    EXPECT_EQ(Members(joint), members);
    EXPECT_EQ(models().GetMainPart(models().GetAssemblyOf(Members(joint, DB_PART)[0])), beam);
    // Takes back the move alone; the 20 mm were saved with the model and stay.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Told(joint), "PL20*180 115..135 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded");
}

TEST_F(EndPlate, OpenedByADoubleClickIsWhatModifyChanges) {
    HostProgram user;
    user.environment = {{"XDG_RUNTIME_DIR", os::GetEnv("XDG_RUNTIME_DIR")}};
    // Column and beam keep the profiles that their dialogs start with. The beam is the selected
    // object when the double click comes, so the 33 reaches the plate only if the double click has
    // turned the selection and the dialog to the connection.
    const HostProgram::Result_s result = user.Run(R"(
        action FileNew
        push NewModelDialog NewModelOkButton
        action CreateColumn
        keyin 0,0
        action CreateBeam
        keyin 0,0,3000
        keyin 6000,0,3000
        action "Joint 101"
        pick "View_01 window_1" 0 0 1000
        pick "View_01 window_1" 3000 0 3000
        pick "View_01 window_1" 0 0 0 2
        action Interrupt
        pick "View_01 window_1" 3000 0 3000
        # The first of these clicks takes the handle of the beam's end.
        doubleclick "View_01 window_1" 200 0 2702
        set joint_101 tpl1 33
        push joint_101 modify_button
        parts)");
    EXPECT_NE(result.output.find("PL33*300"), std::string::npos) << result.output;
}

TEST_F(EndPlate, TakesClassAndWeldsFromItsDialog) {
    constexpr char dialog[] = "joint_101", welds[] = "joint_101_weld";
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000});
    // The double click on the button opens the dialog, whose values are then used for the
    // connection that is created below.
    ASSERT_TRUE(drive::DoubleClickToolButton("qz_joint_icon_menu1", "Joint 101"));
    ASSERT_TRUE(drive::Type(dialog, "group_no", "7"));
    system.Press(dialog, "welds");
    ASSERT_TRUE(drive::Choose(welds, "w1_stitch", "2"));
    for (const auto& [field, value] : {std::pair{"length", "40"}, {"cc", "80"}, {"effective_throat", "5"}, {"root_opening", "2"}})
        ASSERT_TRUE(drive::Type(welds, std::string("w1_") + field, value));
    // The weld dialog is confirmed before the one it was opened from, so that its values are in
    // place when the connection's own are taken.
    system.Press(welds, "weld_OK_button");
    system.Press(dialog, "OK_button");
    // Main part first, then the secondary, the order that Connect uses as well.
    system.Run("acmd_create_joint", "", {"obj#" + std::to_string(column), "obj#" + std::to_string(beam)});

    const int joint = models().db_last_object_id(DB_JOINT);
    EXPECT_EQ(Db().Get<db_part_s>(Members(joint, DB_PART).at(0))->group, "7");
    const db_seam_s seam = Db().Get<db_weld_s>(Members(joint, DB_WELDING).at(0))->seams[0];
    // The second choice of the list is stored as 1.
    EXPECT_EQ(seam.intermittent, 1) << "in a chain";
    EXPECT_EQ(seam.length, 40);
    EXPECT_EQ(seam.pitch, 80);
    EXPECT_EQ(seam.throat, 5);
    EXPECT_EQ(seam.rootOpening, 2);
}

TEST_F(EndPlate, OnAWebTheBeamGivesWayToTheFlanges) {
    // The carrying beam is an IPE400 on z = 3000, so it reaches from 2800 to 3200 and its flanges
    // 90 mm to each side.
    column = Beam({0, 0, 3000}, {6000, 0, 3000});  // carries the others
    struct Case_s {
        const char* profile;
        double top;  // above the axis of the one that carries it
        const char* told;
    };
    // Heights are relative to the carrier's axis. The first beam spans -100..200: its plate goes
    // 10 below, to -110, but stops at 165 under the top flange, which takes one cope. The second
    // spans -150..150 and has its 10 mm at both ends. The third spans -250..250, so both ends stop
    // at 165 and it is coped twice.
    for (const auto& [profile, top, told] :
         {Case_s{"IPE300", 200, "-110..165, 1 coped"}, {"IPE300", 150, "-160..160, 0 coped"}, {"IPE500", 250, "-165..165, 2 coped"}}) {
        // Turns the wanted top into the height of the beam's axis: for the first case 3000 + 200 -
        // 150 = 3050.
        const double half = profile == std::string("IPE500") ? 250 : 150, z = 3000 + top - half;
        const int beam = Member(profile, {3000, 0, z}, {3000, 4000, z}, {1, 0, 0}), joint = Connect({beam});
        const std::string plate = Box(Members(joint, DB_PART).at(0));
        int low = 0, high = 0;
        // The last of the three ranges is the height; scanning skips the space in front of it.
        std::sscanf(plate.substr(plate.rfind(' ')).c_str(), "%d..%d", &low, &high);
        EXPECT_EQ(tools::FormatText("%d..%d, %zu coped", low - 3000, high - 3000, Members(joint, DB_ANTIMATERIAL).size()), told) << profile;
        const geometry::SystemScope global({});
        // Within 90 mm of the carrier's axis the beam has to stay inside the plate's height, to a
        // millimetre, since above and below that are the flanges.
        for (const Vector_c& p : models().GetVertices(beam))
            EXPECT_TRUE(p.y > 90 || (p.z > low - 1 && p.z < high + 1)) << profile << " stands in a flange at " << p.z;
        models().DeleteObject(beam);
    }
}

TEST_F(EndPlate, IsOfAThicknessThatTheWorkshopHasAndDrilledAtWholeSixteenths) {
    // The option counts while the connection is computed. It is set back before the first check,
    // because an ASSERT that fails leaves the test at once and the option would stay on.
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    AttributeBlock_c values;
    values.Set("nb", 3);
    const int joint = Connect({Beam({0, 0, 3000}, {6000, 0, 3000})}, 101, values);
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
    // 9.525 mm is 3/8 of an inch, in place of the 10 mm that the same beam gets otherwise.
    EXPECT_TRUE(Told(joint).starts_with("PL9.525*")) << Told(joint);
    const auto bolts = models().GetBoltPositions(Members(joint, DB_SCREW).at(0));
    ASSERT_EQ(bolts.size(), 6u);
    for (const model::BoltPlace_s& bolt : bolts) {
        // Distances are taken from the first bolt, in units of 25.4 / 16 = 1.5875 mm, so it is the
        // spacing that is checked and not where the group lies.
        const Vector_c sixteenths = (bolt.at - bolts[0].at) / (25.4 / 16);
        EXPECT_NEAR(sixteenths.y, std::round(sixteenths.y), 1e-3);
        EXPECT_NEAR(sixteenths.z, std::round(sixteenths.z), 1e-3);
    }
}

TEST_F(EndPlate, AUserPicksItsPartsAndMakesItThicker) {
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000});
    const int view = openShadedView([](dia_view1_dialog_t& shown) {
        shown.sd_joint_parts = 1;
        shown.sd_joint_object_display_type = 2;
    });
    // Looks from the side on which the plate's face towards the beam can be seen, as it is clicked
    // on below.
    lookAt(view, {1000, 0, 2500}, geometry::Normalised({-1, 1, -0.1}), 6);
    ViewMouse mouse(view);
    ASSERT_TRUE(drive::PressToolButton("qz_joint_icon_menu1", "Joint 101"));
    mouse.Click(mouse.At({0, 0, 1500}));
    mouse.Click(mouse.At({2000, 0, 3000}));
    // The middle button ends the picking of beams, and with this the connection is created.
    mouse.Click(mouse.At({2000, 0, 1500}), mouse.Middle);  // no second beam
    drive::RunAction("Interrupt");
    const int joint = models().db_last_object_id(DB_JOINT);
    const std::string first = "PL10*180 115..125 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded";
    ASSERT_EQ(Told(joint), first);
    const Ids_t members = Members(joint);

    selt_unselect_all();
    // The point is on the face at x = 125, which the beam's web leaves free at y = -55. The click
    // has to give the connection and not the plate that was hit.
    mouse.Click(mouse.At({125, -55, 3000}));  // the plate, beside the web
    ASSERT_EQ(selt_get_selected_ids(), Ids_t{joint});
    ASSERT_TRUE(dia_set_dialog_from_selection(""));
    ASSERT_TRUE(drive::Type("joint_101", "tpl1", "20"));
    system.Press("joint_101", "modify_button");
    EXPECT_EQ(Told(joint), "PL20*180 115..135 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded");
    EXPECT_EQ(Box(beam), "135..6000 -90..90 2800..3200");
    EXPECT_EQ(Members(joint), members);

    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Told(joint), first);
    selt_select_object(SELT_ADD, joint, 0, SEL_JOINT);
    system.Press("joint_101", "get_button");
    // Undo took back the value along with the plate. Reading the connection into the dialog
    // therefore empties the field, which still held the 20 typed above.
    EXPECT_EQ(drive::Text("joint_101", "tpl1"), "");
}

// The two connections start with the same values, so the test fails if a change to one were to
// reach the other through something that equal ones share after loading.
TEST_F(EndPlate, OfEqualOnesInAModelThatWasOpenedOnlyTheModifiedOneChanges) {
    AttributeBlock_c values;
    values.Set("tpl1", 10);
    const int upper = Connect({Beam({0, 0, 3000}, {6000, 0, 3000})}, 101, values);
    const int lower = Connect({Beam({0, 0, 1500}, {6000, 0, 1500})}, 101, values);
    // Runs both again first, so the text shows the values stored now and not plates left from an
    // earlier run. Four characters are enough for a thickness of two digits.
    const auto made = [&] {  // by the values that each has now
        for (const int joint : {upper, lower}) models().RunComponent(joint);
        models().CommitChanges();
        return Told(upper).substr(0, 4) + " " + Told(lower).substr(0, 4);
    };
    // An ASSERT in here leaves just this lambda and not the test, and it compiles because the
    // lambda returns nothing.
    const auto reopen = [&] {
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel());
    };
    reopen();
    models().ApplyAttributes(lower, {{"tpl1", "", 1, 15.0}});
    models().CommitChanges();
    // Undoes the committed change to the lower one; had the value stayed, the run in made() would
    // show PL15.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(made(), "PL10 PL10");
    models().ApplyAttributes(lower, {{"tpl1", "", 1, 15.0}});
    EXPECT_EQ(made(), "PL10 PL15");

    selt_select_object(SELT_ADD, upper, 0, SEL_JOINT);
    ASSERT_TRUE(dia_set_dialog_from_selection(""));
    ASSERT_TRUE(drive::Type("joint_101", "tpl1", "20"));
    system.Press("joint_101", "modify_button");
    EXPECT_EQ(made(), "PL20 PL15");
    // Thicknesses that now differ have to be saved and read separately.
    reopen();
    EXPECT_EQ(made(), "PL20 PL15");
}

TEST_F(EndPlate, GroupedOnesAreModifiedTogether) {
    const int upper = Connect({Beam({0, 0, 3000}, {6000, 0, 3000})}), lower = Connect({Beam({0, 0, 1500}, {6000, 0, 1500})});
    ASSERT_TRUE(models().GroupObjects({upper, lower}));
    selt_select_object(SELT_ADD, upper, 0, SEL_JOINT);
    ASSERT_TRUE(dia_set_dialog_from_selection(""));
    ASSERT_TRUE(drive::Type("joint_101", "tpl1", "20"));
    system.Press("joint_101", "modify_button");
    for (const int joint : {upper, lower}) EXPECT_TRUE(Told(joint).starts_with("PL20*180")) << Told(joint);
    // The change went to the whole group, but the selection is still the one connection that was
    // picked.
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{upper});
}

TEST_F(EndPlate, IsNumberedAndMovedToAPhaseWithAllThatItHas) {  // a click on a plate selects its connection
    const int thick = Beam({0, 0, 3000}, {6000, 0, 3000}), thin = Beam({0, 0, 1500}, {6000, 0, 1500});
    // Collects the beams and then their plates, so parts[2] and parts[3] are the plates. In
    // members each connection stands before what it made, so members[0] is the connection of the
    // thick plate.
    Ids_t parts{thick, thin}, members;
    for (const auto& [beam, plate] : {std::pair(thick, 30.0), {thin, 15.0}}) {
        AttributeBlock_c values;
        values.Set("tpl1", plate);
        const int joint = Connect({beam}, 101, values);
        members.push_back(joint);
        for (const int id : Members(joint)) members.push_back(id);
        for (const int id : Members(joint, DB_PART)) parts.push_back(id);
        selt_select_object(SELT_ADD, joint, 0, SEL_JOINT);
    }
    // Just the two connections are selected here, and their plates have to be numbered through
    // them.
    ASSERT_TRUE(drive::RunAction("NumberSelected"));
    ASSERT_EQ(parts.size(), 4u);
    for (const int id : Ids_t{parts[2], parts[3]}) EXPECT_TRUE(models().AreNumbered({{id}}));
    selt_unselect_all();
    selt_select_object(SELT_ADD, thick, 0, SEL_PART);
    selt_select_object(SELT_ADD, thin, 0, SEL_PART);
    ASSERT_TRUE(drive::RunAction("NumberSelected"));
    const auto markOf = [](int part) { return drawings::Drawings_i::Get()->GetPositionText(part, 1); };
    EXPECT_NE(markOf(thick), markOf(thin)) << "their plates differ";

    db_phase_c_tag phase;
    phase.number = 2;
    phase.name = "Second";
    // The phase must be in the model before anything can be moved to it.
    ASSERT_TRUE(Db().Insert(phase));
    selt_unselect_all();
    selt_select_object(SELT_ADD, members[0], 0, SEL_JOINT);
    // Moving the connection takes its bolts, while the plate belongs to the beam's assembly and
    // stays in phase 1 until the beam itself is moved.
    ASSERT_TRUE(models().CreatePhaseHandler()->MoveSelection(2));
    for (const int id : Members(members[0], DB_PART)) EXPECT_EQ(models().GetPhaseOfObject(id), 1) << "welded to its beam";
    for (const int id : Members(members[0], DB_SCREW)) EXPECT_EQ(models().GetPhaseOfObject(id), 2);
    selt_select_object(SELT_ADD, thick, 0, SEL_PART);
    ASSERT_TRUE(models().CreatePhaseHandler()->MoveSelection(2));
    for (const int id : Members(members[0], DB_PART)) EXPECT_EQ(models().GetPhaseOfObject(id), 2);
}

TEST_F(EndPlate, LiesOnTheFaceThatEachBeamMeetsInAnyWorkPlane) {
    // The beams are made before the plane is turned, as their coordinates are global. East runs
    // towards the column and west stops 300 mm short of its axis, so the plate has to find the
    // right end by itself.
    const int east = Beam({6000, 0, 1000}, {0, 0, 1000}), west = Beam({-300, 0, 1000}, {-6000, 0, 1000});
    const int north = Beam({0, 0, 2000}, {0, 6000, 2000}), south = Beam({0, 0, 2000}, {0, -6000, 2000});
    const int rafter = Beam({0, 0, 3000}, {4000, 0, 6000}), astray = Beam({0, 1000, 0}, {6000, 1000, 0});
    // Stays in force to the end of the test, so all the connections below are computed in a plane
    // that is shifted and turned.
    const geometry::SystemScope turned(geometry::CoordinateSystem({1e6, 500, -70}, {0.6, 0.8, 0}, {0, 0, 1}));

    EXPECT_EQ(Told(Connect({east, west})),
              "PL10*180 115..125 -90..90 790..1210, PL10*180 -125..-115 -90..90 790..1210, 4 bolts through 2, 4 bolts through 2, "
              "2 fitted, 2 welded");
    EXPECT_EQ(Box(west), "-6000..-125 -90..90 800..1200") << "a short beam grows to its plate";
    // On the web the two plates face each other and share one group: its bolts pass plate, web and
    // plate, hence 3.
    EXPECT_EQ(Told(Connect({north, south})),
              "PL10*164 -82..82 4..14 1790..2210, PL10*164 -82..82 -14..-4 1790..2210, 4 bolts through 3, 2 fitted, 2 welded");
    // The slope is 3 in 4, so the cut through the 400 mm beam is 400 / 0.8 = 500 high. At the
    // plate's face, x = 125, the axis is at 3000 + 125 * 0.75 = 3093.75, which gives
    // 2843.75..3343.75 and with 10 mm more at both ends 2834..3354.
    EXPECT_EQ(Told(Connect({rafter})), "PL10*180 115..125 -90..90 2834..3354, 4 bolts through 2, 1 fitted, 1 welded");
    // One beam at y = 1000 passes the column by. The connection fails as a whole with status 2 and
    // makes nothing for the good beam either.
    const int failed = Connect({east, astray});
    EXPECT_EQ(Told(failed), "0 fitted, 0 welded");
    EXPECT_EQ(models().GetJointStatus(failed), 2);
}

// Whichever end of a tapered member it is at, however that slopes: 10 mm stand out above and below.
TEST_F(EndPlate, CoversTheFlangesOfATaperedMember) {
    // Gives the lowest and highest z among the vertices that the condition accepts; with a limit
    // on x it measures one end of a member.
    const auto heightOf = [](int part, const std::function<bool(const Vector_c&)>& counts) {
        const geometry::SystemScope global({});
        geometry::Extrema_c box;
        for (const Vector_c& p : models().GetVertices(part))
            if (counts(p)) box.Add(p);
        return std::pair(box.min.z, box.max.z);
    };
    const auto isAnywhere = [](const Vector_c&) { return true; };
    for (const double rise : {0.0, 400.0})
        for (const bool isTowardsColumn : {true, false}) {
            const Vector_c eaves{0, 0, 3000}, inside{2000, 0, 3000 + rise};
            // The profile names the height at the start first. Swapping heights and direction
            // together keeps the 800 mm end at the column in both cases, once as the member's end
            // and once as its start.
            const char* profile = isTowardsColumn ? "HI400-800-10-14*180" : "HI800-400-10-14*180";
            const int haunch = Member(profile, isTowardsColumn ? inside : eaves, isTowardsColumn ? eaves : inside, {0, 1, 0}),
                      rafter = Member("IPE400", inside, inside + (inside - eaves) * 2, {0, 1, 0});
            // The haunch is cut at x = 125, so the limit of 126 takes in the vertices of that cut
            // and leaves out the other end. With a level axis it is 800 - 400 * 125 / 2000 = 775
            // high there.
            const auto plate = heightOf(Members(Connect({haunch}), DB_PART).at(0), isAnywhere),
                       end = heightOf(haunch, [](const Vector_c&p) { return p.x < 126; });
            EXPECT_GT(end.second - end.first, 750);
            EXPECT_NEAR(end.first - plate.first, 10, 3) << profile << " rises " << rise;
            EXPECT_NEAR(plate.second - end.second, 10, 3) << profile << " rises " << rise;

            db_joint_c_tag splice;
            splice.joint_no = 42;
            // Inserted directly because the haunch is the main part here, not the column. At its
            // 400 mm end it meets a beam of the same height, so the plate is 400 + 2 * 10 = 420.
            const int joint = models().InsertComponent(splice, haunch, {rafter}, {});
            const auto joined = heightOf(Members(joint, DB_PART).at(0), isAnywhere);
            EXPECT_NEAR(joined.second - joined.first, 420, 5) << profile << " rises " << rise;
            for (const int id : {haunch, rafter}) models().DeleteObject(id);
        }
}

TEST_F(EndPlate, StaysBehindWithItsFittingWhenOnlyTheBeamIsCopied) {
    AttributeBlock_c thick;
    thick.Set("tpl1", 30.0);
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000}), joint = Connect({beam}, 101, thick);
    EXPECT_EQ(Box(beam), "145..6000 -90..90 2800..3200");
    // The copy is back at its full length from 0, since the cut belongs to the connection and not
    // to the beam.
    const int copy = models().CopyObjects({beam}, {0, 0, -1000}, 1).at(0);
    EXPECT_EQ(Box(copy), "0..6000 -90..90 1800..2200");
    Connect({copy});
    EXPECT_EQ(Box(copy), "125..6000 -90..90 1800..2200") << "up to its own, thinner plate";
    // Copying the assembly is different: the plate is welded to the beam, so plate and cut come
    // along and the copy begins at 145.
    const int assembly = models().CopyObjects({models().GetAssemblyOf(beam)}, {0, 0, -2000}, 1).at(0);
    EXPECT_EQ(Box(Db().Get<db_assembly_s>(assembly)->mainObject), "145..6000 -90..90 800..1200") << "its plate comes along";
    const size_t parts = Db().Count(DB_PART), bolts = Db().Count(DB_SCREW);
    models().CopyObjects({beam, joint}, {0, 9000, 0}, 1);
    EXPECT_EQ(Db().Count(DB_PART), parts + 1) << "without its column the connection makes no plate";
    EXPECT_EQ(Db().Count(DB_SCREW), bolts);
    // The results are in the order of the objects passed in, with 0 for one that wasn't copied.
    // Here beam and plate have to be there; nothing is asked of the connection in the middle.
    const Ids_t chosen = models().CopyObjects({beam, joint, Members(joint, DB_PART).at(0)}, {0, 12000, 0}, 1);
    ASSERT_TRUE(chosen.at(0) && chosen.at(2)) << "a plate that was chosen comes along";
    EXPECT_NE(models().GetAssemblyOf(chosen[0]), 0);
    // The connection isn't in the list, yet it follows because both of the members it joins are
    // copied.
    const Ids_t both = models().CopyObjects({column, beam}, {0, 3000, 0}, 1);
    EXPECT_EQ(Box(both.at(1)), "145..6000 2910..3090 2800..3200") << "joint " << joint << " comes along";
}

TEST_F(EndPlate, TakesItsBoltsFromTheValues) {
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000});
    AttributeBlock_c values;
    values.Set("nb", 3);
    values.Set("lbd", "90");
    values.Set("lwd", "110");
    values.Set("diameter", 16.0);
    const int joint = Connect({beam}, 101, values);
    ASSERT_EQ(Members(joint, DB_SCREW).size(), 1u);
    const int group = Members(joint, DB_SCREW)[0];
    // Takes the distance from the web without its sign, so it doesn't matter which bolt of a row
    // comes first. The group is captured by id and can be asked again after the connection has
    // been exploded.
    const auto places = [group] {
        std::string all;
        for (const model::BoltPlace_s& bolt : models().GetBoltPositions(group))
            all += tools::FormatText("%.0f,%.0f,%.0f ", std::abs(bolt.at.y), bolt.at.z, bolt.hole);
        return all;
    };
    // Rows 90 apart around 3000 give 2910, 3000 and 3090, and 110 across gives 55 to each side. A
    // bolt of 16 gets a hole of 18.
    const std::string wanted = "55,2910,18 55,2910,18 55,3000,18 55,3000,18 55,3090,18 55,3090,18 ";
    EXPECT_EQ(places(), wanted);
    ASSERT_TRUE(models().ExplodeComponent(joint));
    models().CommitChanges();
    EXPECT_EQ(places(), wanted);
    // After exploding the group stands alone and has to carry its spacings itself, in the notation
    // of a bolt group.
    EXPECT_EQ(Db().Get<db_bolt_s>(group)->distX + ", " + Db().Get<db_bolt_s>(group)->distY, "2*90, 110") << "for a connection of one's own";
    ASSERT_TRUE(drive::RunAction("Undo"));

    // With no bolts there is no bolt group at all, while plate, fitting and weld stay as they
    // were.
    models().ApplyAttributes(joint, {{"nb", "", 0, 0}});
    models().RunComponent(joint);
    EXPECT_EQ(Told(joint), "PL10*180 115..125 -90..90 2790..3210, 1 fitted, 1 welded");

    // The spacings add up to 400, so the outer rows lie at 2800 and 3200, level with the beam's
    // edges. The plate grows to 32 mm beyond them.
    models().ApplyAttributes(joint,
                             {{"nb", "", 0, 4}, {"lbd", "", 2, "100 200 100"}});  // beyond the beam: the plate is as long as they need
    models().RunComponent(joint);
    EXPECT_EQ(Told(joint), "PL10*180 115..125 -90..90 2768..3232, 8 bolts through 2, 1 fitted, 1 welded");
}

TEST_F(EndPlate, KeepsItsMembersWhenTheApplicationDiesOrTalksNonsense) {
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000}), joint = Connect({beam});
    const std::string before = Told(joint);
    const Ids_t members = Members(joint);
    for (const bool dies : {true, false}) {
        // Takes the application's place for one pass of the loop. It first makes a fitting at x =
        // 900 that succeeds and then either breaks off or sends a call that lacks its plane, so
        // there is a half-done change to take back.
        const PlayedApplication played("basic_joints", "jcmd_run_standard_joint", [&](component::Application_c& application, auto&) {
            std::array<Vector_c, 3> plane{{{900, 0, 0}, {900, 1, 0}, {900, 0, -1}}};
            EXPECT_GT(application.Call("ucmd_create_fitting", beam, component::AsArray(plane)), 0);
            if (dies)
                throw component::Closed_s();
            else
                application.Call("ucmd_create_fitting", beam);
            return 1;
        });
        EXPECT_FALSE(models().RunComponent(joint));
        EXPECT_EQ(Told(joint), before);
        EXPECT_EQ(Members(joint), members);
        // Still cut at 125 and not at 900: the fitting made before the failure is gone as well.
        EXPECT_EQ(Box(beam), "125..6000 -90..90 2800..3200");
    }
    EXPECT_TRUE(models().RunComponent(joint));
    EXPECT_EQ(models().GetJointStatus(joint), 0);
}

TEST_F(EndPlate, TheColumnGetsABasePlate) {
    // The secondary is a point at the column's foot. The plate lies on it from 0 to 20 and the
    // column is shortened to begin on top of the plate.
    EXPECT_EQ(Told(Connect({models().StorePoint({0, 0, 0})}, 1101)),
              "PL20*440 -215..215 -220..220 0..20, 4 bolts through 1, 1 fitted, 1 welded");
    EXPECT_EQ(Box(column), "-115..115 -120..120 20..4000");
    const model::BoltPlace_s anchor = models().GetBoltPositions(models().db_last_object_id(DB_SCREW)).at(0);
    EXPECT_EQ(anchor.length, 400);
    EXPECT_NEAR(anchor.front, 20 + 3 + 18 + 9, 0.01) << "plate, washer, nut and the thread that is left";
    EXPECT_NEAR(anchor.back, 350, 0.01) << "in the concrete, as ordered";
    EXPECT_EQ(anchor.nuts, 2) << "on the plate and at the foot";
    EXPECT_TRUE(Box(models().db_last_object_id(DB_SCREW)).ends_with(" -350..50")) << "and so it is drawn";

    // Half of the section's 240 mm moves the plate from -220..220 to -340..100 in y. The 10 mm
    // shift its middle from 3000 to 3010 in x, so 430 mm reach from 2795 to 3225.
    AttributeBlock_c aside;  // at the left edge of the section, and 10 mm up from the axis
    aside.Set("horizontal_position", 1);
    aside.Set("vertical_offset", 10.0);
    column = Member("HEA240", {3000, 0, 0}, {3000, 0, 4000}, {0, 1, 0});
    const Ids_t plate = Members(Connect({models().StorePoint({3000, 0, 0})}, 1101, aside), DB_PART);
    EXPECT_EQ(Box(plate.at(0)), "2795..3225 -340..100 0..20");
}

TEST_F(EndPlate, ABasePlateLiesFlatOnTheConcreteThoughItsMemberLeans) {
    // The first two lean by 952 in 5400 and keep a level plate with upright anchors. The third
    // rises just 150 in 3000, so its plate stands against a wall, 215 mm above and below the foot
    // at 3000.
    const struct {
        Vector_c foot, head, side;
        const char* plate;
        Vector_c anchors;
    } cases[] = {
        {{0, 0, 0}, {-952, 0, 5400}, {0, 1, 0}, "-215..215 -220..220 0..20", {0, 0, 1}},  // by 10 degrees
        {{0, 0, 0}, {0, 952, 5400}, {0, 1, 0}, "-215..215 -220..220 0..20", {0, 0, 1}},
        {{0, 0, 3000}, {3000, 0, 3150}, {0, 1, 0}, "0..20 -220..220 2785..3215", {1, 0, 0}},  // at a wall
    };
    for (const auto& [foot, head, side, expected, anchors] : cases) {
        column = Member("HEA240", foot, head, side);
        const int joint = Connect({models().StorePoint(foot)}, 1101), bolts = Members(joint, DB_SCREW).at(0);
        EXPECT_EQ(Box(Members(joint, DB_PART).at(0)), expected);
        // The absolute value lets the axis point either way, as it is only the line of the anchors
        // that counts.
        EXPECT_NEAR(std::abs(geometry::Dot(models().GetBoltPositions(bolts).at(0).axis, anchors)), 1, 1e-6) << expected;
        ASSERT_TRUE(models().SetAttribute(joint, "__usual", int32_t(7)) && models().RunComponent(joint));
        EXPECT_NE(Box(Members(joint, DB_PART).at(0)), expected) << "made by an earlier version, it stays as its anchors were set";
    }
}

TEST_F(EndPlate, PurlinsThatWereConnectedInInchesKeepTheHolesThatTheyHave) {
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    column = Beam({0, 0, 3000}, {6000, 0, 3000});  // carries the purlin
    // The carrier's top is at 3200 and the purlin is 140 high, so with its axis at 3270 it rests
    // on the flange.
    const int joint = Connect({Member("UPN140", {3000, -1000, 3270}, {3000, 1000, 3270}, {1, 0, 0})}, 141);
    // The result is kept and checked later, so that the option is set back even if the run fails.
    const bool isBuilt = models().SetAttribute(joint, "__usual", int32_t(8)) && models().RunComponent(joint);
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
    ASSERT_TRUE(isBuilt);
    EXPECT_EQ(Db().Get<db_bolt_s>(Members(joint, DB_SCREW).at(0))->size, 8);
}

TEST_F(EndPlate, ABasePlateGoesWithTheFootOfItsColumn) {
    const int plate = Connect({models().StorePoint({0, 0, 0})}, 1101);
    db_joint_c_tag between;  // nothing to do with the ends
    between.joint_no = 1;
    between.main = column;
    // A point halfway up, which a change to one end of the column must leave alone but a move of
    // the whole column must take along.
    between.secondaries = {models().StorePoint({0, 0, 2000})};
    db_joint_c_tag atItsPoint;
    atItsPoint.joint_no = 1;
    atItsPoint.main = column;
    // This connection uses the column's own start point, so the same point is reached both through
    // the column and through the connection and could be moved twice.
    atItsPoint.secondaries = {Db().Get<db_part_s>(column)->start};
    ASSERT_TRUE(Db().Insert(between) && Db().Insert(atItsPoint) && models().CommitChanges());
    const auto places = [&] {
        const Vector_c other = Db().Get<db_point_s>(between.secondaries[0])->p;
        return Box(Members(plate, DB_PART).at(0)) + ", " + Box(column) + tools::FormatText(", %.0f", other.z);
    };
    // Moves the foot alone: plate and lower end go down by 300, the head stays at 4000 and the
    // point in between at 2000.
    ASSERT_TRUE(models().MoveSubObject(column, 1, 0, {0, 0, -300}) && models().CommitChanges());
    EXPECT_EQ(places(), "-215..215 -220..220 -300..-280, -115..115 -120..120 -280..4000, 2000");
    ASSERT_TRUE(drive::RunAction("Undo"));
    const std::string before = "-215..215 -220..220 0..20, -115..115 -120..120 20..4000, 2000";
    EXPECT_EQ(places(), before);
    {
        const model::ChangeBracket bracket;  // one storey up, as by the levels of its dialog: the foot comes to where the head was
        // The head goes first. If the foot did, it would land on the head at 4000 and the column
        // would have no length in between.
        for (const int end : {2, 1}) ASSERT_TRUE(models().MoveSubObject(column, end, 0, {0, 0, 4000}));
    }
    // The bracket has closed by now, so both ends count as one change and the point in the middle
    // has gone up by 4000 once, to 6000.
    models().CommitChanges();
    EXPECT_EQ(places(), "-215..215 -220..220 4000..4020, -115..115 -120..120 4020..8000, 6000");
    ASSERT_TRUE(models().MoveObjects({column}, {0, 0, -4000}) && models().CommitChanges());
    EXPECT_EQ(places(), before) << "as a whole, each once";
}

TEST_F(EndPlate, OnATubeTellsThatNobodyGetsAtItsNuts) {
    // Stands at y = 5000, clear of the fixture's column. The bolts are still made; a status of 1
    // reports the trouble, unlike the 2 of a connection that fails.
    column = Member("SHS200*8", {0, 5000, 0}, {0, 5000, 4000}, {0, 1, 0});
    const int joint = Connect({Beam({0, 5000, 3000}, {6000, 5000, 3000})});
    EXPECT_EQ(Members(joint, DB_SCREW).size(), 1u);
    EXPECT_EQ(models().GetJointStatus(joint), 1);
    models().ApplyAttributes(joint, {{"nb", "", 0, 0}});
    models().RunComponent(joint);
    EXPECT_EQ(models().GetJointStatus(joint), 0) << "without bolts it is right";
}

TEST_F(EndPlate, BelongsToEachCopyOfACustomPart) {
    const int beam = Beam({0, 0, 3000}, {6000, 0, 3000}), joint = Connect({beam});
    const std::string own = Told(joint);
    const int first = models().DefineCustomPart("Frame", "", {column, beam, joint}, {{0, 0, 0}}, true);
    ASSERT_TRUE(models().RunComponent(first) && models().CommitChanges());
    EXPECT_EQ(Told(joint), own);
    // Places the part at x and describes the connection in it. If there isn't exactly one
    // connection the text is empty, so the comparison fails without reading an element that isn't
    // there.
    const auto place = [&](double x) {
        db_macro_c_tag part;
        part.name = "Frame";
        part.joint_no = -1;
        part.definition = models().FindDefinition("Frame");
        part.points = {{x, 0, 0}};
        EXPECT_TRUE(models().InsertMacro(part, {}, nullptr) && models().CommitChanges());
        const Ids_t joints = Members(part.id, DB_JOINT);
        return joints.size() == 1 ? Told(joints[0]) : std::string();
    };
    EXPECT_EQ(place(20000), "PL10*180 20115..20125 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded");

    model::store::Store_c& library = Db(model::store::DB_LIBRARY);  // in models of before the plate is missing there
    // Erases what the members in the definition have made, the connection's plate among them, and
    // keeps the members themselves. A part placed afterwards has to get its plate by running the
    // connection.
    for (const int member : library.Children(models().FindDefinition("Frame")))
        for (const int id : library.Children(member)) EXPECT_TRUE(library.Erase(id));
    EXPECT_EQ(place(40000), "PL10*180 40115..40125 -90..90 2790..3210, 4 bolts through 2, 1 fitted, 1 welded");
    // Running the first part again from the reduced definition must leave its own connection
    // complete.
    ASSERT_TRUE(models().RunComponent(first) && models().CommitChanges());
    EXPECT_EQ(Told(joint), own);
}
