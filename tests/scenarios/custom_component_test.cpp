/*
 * Drives the wizard, dialogs, editor and commands for components of the user's own by their names,
 * as a user would, and checks the geometry and records that result. A typical test models a joint
 * by hand, turns it into a definition, places that at members of other sizes or directions and
 * compares rounded boxes of its parts with literal text. The steps share the open model, the
 * component chosen last, and the selection, which grows until something clears it. Later tests go
 * on into the editor, whose edits reach placed instances only on saving, and into drawings, grids
 * and automatic connections.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <numbers>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/rule_data.h"
#include "components/editor/custom_object_wizard.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/parameter_dialog.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/component_editor_views.h"
#include "dialogs/object/dialog_dispatch.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/selected_parts.h"
#include "plana/drawings.h"
#include "shell/script/appl_model_summary.h"
#include "shell/startup/appl_script.h"
#include "support/component_length.h"
#include "support/ends_by_program.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

// An end plate, modelled by hand between an HEA300 column and an IPE300 beam, becomes a connection of the user's own.
// The column's flange faces stand at x = ±145, the plate in front of them reaches to 165, and 10 mm above and below the beam.

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

// The wizard's dialog name, under which the fixture's helpers and the tests find its fields and
// buttons.
constexpr const char* wizard = "diaCustomObjectCreate";

// Every test starts in a new model. The destructor's body runs before the member system is
// destroyed, so the editor is closed and the selection cleared while the model they refer to still
// exists.
class CustomComponents : public testing::Test {
protected:
    CustomComponents() { system.NewModel(); }
    ~CustomComponents() override {
        jointCloseCustomComponentEditor();
        selt_unselect_all();
    }

    // Material and group are the same for every member, so tests differ only in profile, place and
    // turn. Nothing is committed here; callers do that once their members stand.
    static int Member(const char* profile, Vector_c a, Vector_c b, Vector_c side) {  // side: where the edges of its flanges point
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.group = "3";
        part.up = side;
        return models().CreateBeam(part, a, b);
    }
    // A column and a beam that leaves its flange in a direction of the plan.
    static std::pair<int, int> Pair(Vector_c at, Vector_c to, const char* columnProfile, const char* beamProfile) {
        // The horizontal normal to the beam, so that its web stands upright and the column turns a
        // flange to it. For to = (1, 0, 0) it is (0, 1, 0), for (0, -1, 0) it is (1, 0, 0). The
        // direction must have length 1, or the beam won't be 6000 long.
        const Vector_c side = geometry::Cross({0, 0, 1}, to);
        const int column = Member(columnProfile, at, at + Vector_c{0, 0, 4000}, side);
        // The beam starts on the column's axis, not at its face, and so runs through half the
        // column. Only a fitting shortens it, which is what lets the tests see from its box
        // whether one was made.
        const int beam = Member(beamProfile, at + Vector_c{0, 0, 3000}, at + Vector_c{0, 0, 3000} + to * 6000, side);
        return {column, beam};
    }
    // Keeps the order in which the store lists the children. An empty result is normal for a
    // component without members of that type; callers that need one use at(0), which throws
    // instead of reading past the end.
    static Ids_t Members(int component, int type) {
        Ids_t ids = Db().Children(component);
        std::erase_if(ids, [&](int id) { return Db().Find(id)->type != type; });
        return ids;
    }

    // The solid of a part beside a pair: along the beam, across, up.
    static std::string Box(int part, Vector_c at, Vector_c to) {
        // The system's origin is the point where the beam meets the column's axis, 3000 above the
        // foot, so the same text is expected wherever a pair stands. Details that aren't 3000 up
        // pass a point 3000 lower to cancel this.
        const geometry::SystemScope there(geometry::CoordinateSystem(at + Vector_c{0, 0, 3000}, to, geometry::Cross({0, 0, 1}, to)));
        geometry::Extrema_c box;
        for (const Vector_c& p : models().GetVertices(part)) box.Add(p);
        // Rounding to whole millimetres lets boxes be compared as text: a web face at 4.25 reads
        // 4, and far from the origin small floating point errors vanish.
        const auto whole = [](double v) { return int(std::lround(v)); };
        return tools::FormatText("%d..%d %d..%d %d..%d", whole(box.min.x), whole(box.max.x), whole(box.min.y), whole(box.max.y),
                                 whole(box.min.z), whole(box.max.z));
    }

    // Adds to the selection and never clears it, so a test that needs exactly these objects calls
    // selt_unselect_all first. Listeners are told after each object, as they would be if the user
    // clicked them one by one.
    static void Select(const Ids_t& objects) {
        for (const int id : objects) {
            selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
            sel_notify_listeners();
        }
    }
    void Next() { system.Press(wizard, "NextButton"); }
    // The position is fixed at 0:0:3000, so the column has to stand at the origin. At the end the
    // detail is the chosen component, ready for acmd_create_user_joint. A failed ASSERT leaves
    // only this helper; the calling test goes on.
    void DefineCleat(const Ids_t& objects, int column) {  // a detail, 3 m above the foot of the column
        ASSERT_TRUE(drive::RunAction("DefineCustomComponent"));
        ASSERT_TRUE(drive::Choose(wizard, "Optionmenu_120", "Detail"));
        ASSERT_TRUE(drive::Type(wizard, "ConnectionName", "Cleat"));
        Next();
        Select(objects);
        Next();
        Select({column});
        Next();
        system.Run("acmdSelectCustomObjectPosition", "", {"pos#0:0:3000"});
        system.Press(wizard, "FinishButton");
        ASSERT_TRUE(jointSelectUserComponent("Cleat"));
    }

    // Plate, fitting, weld and bolts between the two, and a fitting at the beam's other end that is none of the connection's business.
    Ids_t ModelEndPlate(int column, int beam, double face = 145) {  // of the column
        const double front = face + 20;
        // The axis lies half the thickness in front of the face: with face 145 it is at 155, so
        // the 20 thick plate fills 145 to 165. From 2840 to 3160 it is 320 long, 10 more than an
        // IPE300 at each end.
        const int plate = Member("PL20*170", {face + 10, 0, 2840}, {face + 10, 0, 3160}, {1, 0, 0});
        // Three points make a plane, and their order turns its normal. The near points give +x,
        // the far ones, with the last two swapped, -x, so both normals look towards the piece of
        // beam that is kept.
        const Vector_c near[] = {{front, 0, 3000}, {front, 1000, 3000}, {front, 0, 4000}},
                       far[] = {{5900, 0, 3000}, {5900, 0, 4000}, {5900, 1000, 3000}};
        const int fitting = models().CreateFitting(beam, near);
        EXPECT_GT(models().CreateFitting(beam, far), 0);
        db_weld_s weld;
        EXPECT_GT(models().CreateWeld(weld, beam, plate), 0);
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 20;
        bolts.distX = "200";
        bolts.distY = "100";
        bolts.up = {1, 0, 0};
        bolts.cutLength = 200;
        // The line from 2900 to 3100 is as long as distX, so a bolt row stands at each end of it,
        // and distY puts the two bolts of a row 100 apart. The cut length of 200 reaches through
        // both the plate and the column's flange.
        const int group = models().CreateBolts(bolts, {column, plate}, {front, 0, 2900}, {front, 0, 3100});
        EXPECT_GT(group, 0);
        models().CommitChanges();
        return {plate, fitting, group};
    }

    // Leaves the wizard's type as it is, unlike DefineCleat, which chooses one. The model must
    // hold no joint before, because the end of this method expects exactly one.
    void MakeConnection(const Ids_t& objects, int column, int beam) {
        ASSERT_TRUE(drive::RunAction("DefineCustomComponent"));
        // The refusals must leave the wizard on its first page, since the proper name is typed
        // into the same field straight afterwards.
        for (const char* name : {"beam", "grid", "task"}) {
            drive::Type(wizard, "ConnectionName", name);
            EXPECT_FALSE(drive::PressButton(wizard, "NextButton")) << name << " is a name that the system uses itself";
        }
        ASSERT_TRUE(drive::Type(wizard, "ConnectionName", "My end plate"));
        Next();
        Select(objects);
        Next();
        EXPECT_FALSE(drive::PressButton(wizard, "NextButton")) << "no main part";
        Select({column});
        Next();
        Select({beam});
        system.Press(wizard, "FinishButton");
        // An empty dump means that the wizard has closed. If it is still open, the failure prints
        // the status bar, where the reason stands.
        EXPECT_EQ(drive::Dump(wizard), "") << daf_getstatusbartext("main_frame", "status_text_1");
        // Finishing doesn't only store a definition: it also puts an instance in place of what was
        // modelled. That one is the first joint in later lists of ids.
        const Ids_t made = Db().Ids(DB_JOINT);
        ASSERT_EQ(made.size(), 1u);
    }

    // Runs the create command as if main and secondary had been picked in that order, and takes
    // the last id of the list as the new one. Returns 0 if no joint was added, so a caller that
    // goes on with the id should check it first.
    int Place(const char* name, int main, int secondary) {
        EXPECT_TRUE(jointSelectUserComponent(name));
        const Ids_t before = Db().Ids(DB_JOINT);
        system.Run("acmd_create_user_joint", "", {"obj#" + std::to_string(main), "obj#" + std::to_string(secondary)});
        const Ids_t after = Db().Ids(DB_JOINT);
        EXPECT_EQ(after.size(), before.size() + 1);
        return after.size() > before.size() ? after.back() : 0;
    }

    // Members are built before the fixture's constructor body and destroyed after its destructor
    // body, so both can use it.
    System system;
};

}  // namespace

TEST_F(CustomComponents, AnEndPlateOfOnesOwnFitsOtherBeams) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    const Ids_t objects = ModelEndPlate(column, beam);
    MakeConnection(objects, column, beam);
    // The box follows from the sections. An HEA400 is 390 deep, so its flange is at 195 and the
    // plate at 195..215; an IPE500 reaches 250 up, and with the 10 beyond it the plate ends at
    // 260. The width of 170 stays as modelled.
    const struct {
        Vector_c at, to;
        const char *column, *beam, *plate;
    } others[] = {{{0, 20000, 0}, {1, 0, 0}, "HEA300", "IPE300", "145..165 -85..85 -160..160"},
                  {{20000, 0, 0}, {0, -1, 0}, "HEA300", "IPE300", "145..165 -85..85 -160..160"},
                  {{1e6, 1e6, 500}, {0.6, 0.8, 0}, "HEA400", "IPE500", "195..215 -85..85 -260..260"}};
    for (const auto& [at, to, columnProfile, beamProfile, plate] : others) {
        const auto [main, secondary] = Pair(at, to, columnProfile, beamProfile);
        models().CommitChanges();
        const int placed = Place("My end plate", main, secondary);
        ASSERT_GT(placed, 0);
        const Ids_t plates = Members(placed, DB_PART);
        ASSERT_EQ(plates.size(), 1u);
        EXPECT_EQ(Box(plates[0], at, to), plate) << beamProfile;
        EXPECT_EQ(Members(placed, DB_SCREW).size(), 1u);
        EXPECT_EQ(Members(placed, DB_WELDING).size(), 1u);
        EXPECT_EQ(Members(placed, DB_FITTING).size(), 1u) << "not that of the other end";
        const std::string length = Box(secondary, at, to);
        // Characters 5 to 7 of the plate's box are its front, "165" of "145..165", and there the
        // beam has to begin. That it still ends at 6000 shows that the far fitting, which cut the
        // first beam at 5900, wasn't carried over.
        EXPECT_TRUE(length.starts_with(std::string(plate).substr(5, 3) + "..6000 ")) << length;
    }

    // A girder that falls ends at the plate, too: 20 mm before the flange, and square to it.
    {
        const Vector_c foot{0, 80000, 0}, from = foot + Vector_c{0, 0, 3000};
        const int main = Member("HEA300", foot, foot + Vector_c{0, 0, 4000}, {0, 1, 0});
        // This girder drops 600 over 6000. Its box is measured along the horizontal, not along its
        // own axis, so a start at exactly 165 means that no corner of its end comes nearer to the
        // flange.
        const int girder = Member("IPE300", from, from + Vector_c{6000, 0, -600}, {0, 1, 0});
        models().CommitChanges();
        const int placed = Place("My end plate", main, girder);
        EXPECT_TRUE(Box(Members(placed, DB_PART).at(0), foot, {1, 0, 0}).starts_with("145..165 "));
        EXPECT_TRUE(Box(girder, foot, {1, 0, 0}).starts_with("165..")) << Box(girder, foot, {1, 0, 0});
    }
    // Where it comes in skew, the plate lies on the flange all the same, in the beam's way.
    Vector_c foot{0, 100000, 0};
    for (const double angle : {1.0, -37.0}) {
        // Each pair gets a place of its own 15 m further on, because beams 6 m long that share a
        // column or cross would be different situations.
        foot.x += 15000;
        const double turn = angle * std::numbers::pi / 180;
        const Vector_c from = foot + Vector_c{0, 0, 3000}, to{std::cos(turn), std::sin(turn), 0};
        const int main = Member("HEA300", foot, foot + Vector_c{0, 0, 4000}, {0, 1, 0});
        const int skew = Member("IPE300", from, from + to * 6000, geometry::Cross({0, 0, 1}, to));
        models().CommitChanges();
        // The beam's axis crosses the middle of the plate, 155 from the column's axis, this far to
        // the side. At 1 degree that is 2.7, giving -82..88; at -37 degrees it is -116.8, giving
        // -202..-32. The plate itself isn't turned, so its width stays 170.
        const double aside = 155 * std::tan(turn);
        EXPECT_EQ(Box(Members(Place("My end plate", main, skew), DB_PART).at(0), foot, {1, 0, 0}),
                  tools::FormatText("145..165 %ld..%ld -160..160", std::lround(aside - 85), std::lround(aside + 85)));
    }

    // It belongs to the phase in which it was placed, also when a later phase builds it anew.
    models().CreatePhaseHandler()->Add();
    models().SetCurrentPhase(2);
    const auto [main, secondary] = Pair({0, 120000, 0}, {1, 0, 0}, "HEA300", "IPE300");
    const int placed = Place("My end plate", main, secondary);
    models().SetCurrentPhase(1);
    // The current phase is 1 by now, so a rebuild that gave new members the current phase would
    // show here.
    ASSERT_TRUE(models().RunComponent(placed));
    for (const int type : {DB_PART, DB_SCREW, DB_WELDING})
        EXPECT_EQ(dynamic_cast<const db_object_s&>(*Db().Find(Members(placed, type).at(0))->record).phase, 2) << type;

    // Beams at columns that stand like the first one: to the other flange, to webs, to the wall of a tube.
    const struct {
        const char* column;
        Vector_c to;
        const char* plate;
    } sides[] = {{"HEA300", {-1, 0, 0}, "145..165"},
                 {"HEA300", {0, 1, 0}, "4..24"},
                 {"UPN300", {0, 1, 0}, "50..70"},     // its back
                 {"UPN300", {0, -1, 0}, "-40..-20"},  // between its flanges
                 {"RHS200*120*8", {0, 1, 0}, "60..80"}};
    Vector_c at{0, 40000, 0};
    for (const auto& [column, to, plate] : sides) {
        at.x += 15000;
        const int main = Member(column, at, at + Vector_c{0, 0, 4000}, {0, 1, 0});
        const Vector_c from = at + Vector_c{0, 0, 3000};
        const int secondary = Member("IPE300", from, from + to * 6000, geometry::Cross({0, 0, 1}, to));
        models().CommitChanges();
        const Ids_t plates = Members(Place("My end plate", main, secondary), DB_PART);
        ASSERT_EQ(plates.size(), 1u);
        EXPECT_EQ(Box(plates[0], at, to), std::string(plate) + " -85..85 -160..160") << column;
    }
}

TEST_F(CustomComponents, ClipAnglesLieOnTheWebOfEachBeamAndShareTheirBolts) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEB240", "IPE300");
    // Half the 7.1 web of an IPE300 plus half the 100 leg, 53.55, which lays the back of each
    // angle against the web. On a beam with another web the angles have to move, as the boxes
    // below ask.
    const double middle = 7.1 / 2 + 50;
    // The angles mirror each other across the web. An angle with equal legs becomes its own mirror
    // image by a quarter turn, so the two differ in their side vector and not in the profile.
    const int left = Member("L100*100*10", {170, middle, 2900}, {170, middle, 3050}, {-1, 0, 0}),
              right = Member("L100*100*10", {170, -middle, 2900}, {170, -middle, 3050}, {0, 1, 0});
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.distX = "70";
    bolts.shape = model::objects::BOLTS_IN_ARRAY;
    bolts.cutLength = 100;
    bolts.up = {0, 1, 0};
    // One group goes through three parts, angle, web and angle. Starting at 2940 with 70 between
    // them, its bolts stand at 2940 and 3010, each 40 from an end of the angles at 2900 and 3050.
    // That is the edge distance expected at the end of this test.
    ASSERT_GT(models().CreateBolts(bolts, {beam, left, right}, {175, 0, 2940}, {175, 0, 3050}), 0);
    // The same record describes the second group. Positions left in it from the first are emptied,
    // so that the new distances and direction alone count.
    bolts.positions.clear();
    bolts.distY = "117";
    bolts.up = {1, 0, 0};
    ASSERT_GT(models().CreateBolts(bolts, {column, left, right}, {125, 0, 2940}, {125, 0, 3050}), 0);
    // The beam ends at 130, 10 in front of the HEB240's flange at 120. The points run in the order
    // that turns the normal into the beam.
    const Vector_c end[] = {{130, 0, 3000}, {130, 1000, 3000}, {130, 0, 4000}};
    Ids_t objects = Db().Ids(DB_SCREW);
    objects.insert(objects.end(), {left, right, models().CreateFitting(beam, end)});
    models().CommitChanges();
    MakeConnection(objects, column, beam);
    for (const auto& [columnProfile, beamProfile, boxes] :
         {std::tuple("HEB300", "IPE400", "150..250 4..104 150..250 -104..-4"), {"HEB240", "HEA360", "120..220 5..105 120..220 -105..-5"}}) {
        // The fourth character of the profile is used as a number: '3' is 51 and '2' is 50 in
        // ASCII, so the pairs stand at y 51000 and 50000, apart from each other and from the first
        // one. A profile with another digit there would move its pair.
        const Vector_c at{0, columnProfile[3] * 1e3, 0};
        const auto [main, secondary] = Pair(at, {1, 0, 0}, columnProfile, beamProfile);
        models().CommitChanges();
        const int placed = Place("My end plate", main, secondary);
        std::string found;
        for (const int id : Members(placed, DB_PART)) {
            const std::string box = Box(id, at, {1, 0, 0});
            // Cuts off the last range, the height, and keeps those along and across the beam,
            // which show whether the angles found flange and web. An HEB300 flange is at 150; the
            // web of an IPE400 is 8.6 thick, so the angle starts at 4.3, read as 4.
            found += (found.empty() ? "" : " ") + box.substr(0, box.rfind(' '));
        }
        EXPECT_EQ(found, boxes) << beamProfile;
        EXPECT_EQ(models().GetJointStatus(placed), 0) << beamProfile << ": " << model::objects::ReasonOfStatus(placed);
        // Wider profiles must push the bolts along with the angles. If they stayed where they were
        // modelled, the smallest edge distance would no longer be 40.
        for (const int id : Members(placed, DB_SCREW)) {
            model::store::Value_t edge;
            models().GetReportValue(id, "EDGE_DISTANCE_MIN", edge);
            EXPECT_NEAR(std::get<double>(edge), 40, 0.1) << beamProfile;
        }
    }
}

// Whatever way was up for the user who defined it: a plate that isn't in the middle of the beam stands on the same side everywhere.
TEST_F(CustomComponents, StandAsTheyWereModelledWhateverTheirUpDirection) {
    // Each direction gets a definition of its own name and two pairs, one to define it with and
    // one to place it at, with 20 m between the rows.
    for (int up = 1; up <= 7; ++up) {
        const Vector_c at{0, up * 20000.0, 0}, there = at + Vector_c{20000, 0, 0};
        const auto [column, beam] = Pair(at, {1, 0, 0}, "HEA300", "IPE300");
        // Off the middle in both directions: y 30 with a width of 100 gives -20..80, and 2900 to
        // 3250 gives -100..250. A mirrored or turned copy can't have the same box, as it could
        // with a plate in the middle.
        const int plate = Member("PL20*100", at + Vector_c{155, 30, 2900}, at + Vector_c{155, 30, 3250}, {1, 0, 0});
        const auto [main, secondary] = Pair(there, {0, -1, 0}, "HEA300", "IPE300");
        models().CommitChanges();
        const std::string name = "Up " + std::to_string(up);
        ASSERT_TRUE(drive::RunAction("DefineCustomComponent"));
        ASSERT_TRUE(drive::Type(wizard, "ConnectionName", name.c_str()));
        ASSERT_TRUE(drive::Choose(wizard, "up_direction", std::to_string(up)));
        ASSERT_TRUE(drive::Type(wizard, "ConnectionNote", "C7"));
        Next();
        Select({plate});
        Next();
        Select({column});
        Next();
        Select({beam});
        system.Press(wizard, "FinishButton");
        // The members picked for the wizard would otherwise stay selected when the placing command
        // runs.
        selt_unselect_all();
        const int placed = Place(name.c_str(), main, secondary);
        ASSERT_EQ(Members(placed, DB_PART).size(), 1u);
        EXPECT_EQ(Db().Get<db_joint_c_tag>(placed)->code, "C7");
        EXPECT_EQ(Box(Members(placed, DB_PART)[0], there, {0, -1, 0}), "145..165 -20..80 -100..250") << up;
        if (up != 1) continue;

        // Definitions of before don't know. Their instances were placed upside down, and stay so, also when the definition is edited.
        Db(2).SetAttribute(models().FindDefinition(name), "__turn", std::nullopt);
        ASSERT_TRUE(models().RunComponent(placed));
        EXPECT_EQ(Box(Members(placed, DB_PART)[0], there, {0, -1, 0}), "145..165 -80..20 -250..100");
        for (int edits = 0; edits < 2; ++edits) {
            ASSERT_TRUE(jointOpenCustomComponentEditor(name.c_str()));
            db_joint_c_tag edited = *Db().Get<db_joint_c_tag>(jointGetEditedCustomComponentId());
            // The first round points up straight down, (0, 0, -1000), the second slants it to (0,
            // 1000, -999). With zdir_auto at 0 the direction is set by hand, and the placed
            // instance must follow neither.
            edited.up = {0, edits * 1000.0, edits - 1000.0};
            edited.attributes.Set("zdir_auto", 0);
            Db().Update(edited);
            EXPECT_TRUE(jointSaveCustomComponent(name.c_str(), 0));
            jointCloseCustomComponentEditor();
            EXPECT_EQ(Box(Members(placed, DB_PART)[0], there, {0, -1, 0}), "145..165 -80..20 -250..100") << edits;
        }
    }
}

TEST_F(CustomComponents, AConnectionBecomesAnotherOneButNoDetail) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    MakeConnection(ModelEndPlate(column, beam), column, beam);
    const Vector_c at{0, 20000, 0};
    const auto [main, secondary] = Pair(at, {1, 0, 0}, "HEA300", "IPE300");
    db_joint_c_tag standard, basePlate;
    standard.joint_no = 101;
    basePlate.joint_no = 1101;
    ASSERT_TRUE(models().InsertComponent(standard, main, {secondary}, {}));
    // A component with a stored point in place of a second part: it stands at a place on the
    // column and joins nothing to it. The calls below use the ids that InsertComponent has written
    // into the records.
    ASSERT_TRUE(models().InsertComponent(basePlate, main, {models().StorePoint(at, 3)}, {}));
    EXPECT_FALSE(models().ChangeComponentType(basePlate.id, "My end plate"));
    // A refused change must leave the record as it was, number included. The same holds in the
    // other direction at the end of the test, where the connection still has its one plate.
    EXPECT_EQ(Db().Get<db_joint_c_tag>(basePlate.id)->joint_no, 1101);
    ASSERT_TRUE(models().ChangeComponentType(standard.id, "My end plate"));
    EXPECT_EQ(Box(Members(standard.id, DB_PART).at(0), at, {1, 0, 0}), "145..165 -85..85 -160..160");
    EXPECT_FALSE(models().ChangeComponentType(standard.id, "1101"));
    EXPECT_EQ(Members(standard.id, DB_PART).size(), 1u);
}

TEST_F(CustomComponents, AutomaticConnectionsTakeThem) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    MakeConnection(ModelEndPlate(column, beam), column, beam);
    model::AutoSettings_s settings;
    // The rules know a component of the user's own by a billion plus the id of its definition.
    // Every kind of connection gets it, so it doesn't matter which one the beams fall under.
    std::ranges::fill(settings.type, 1'000'000'000 + models().FindDefinition("My end plate"));
    models().SetAutoSettings(settings);
    const Vector_c at{0, 20000, 0};
    const auto [main, right] = Pair(at, {1, 0, 0}, "HEA300", "IPE300");
    // A second beam at the opposite flange. Both plates are measured in the same system, so the
    // one for this beam has negative values along x.
    const int left = Member("IPE300", at + Vector_c{0, 0, 3000}, at + Vector_c{-6000, 0, 3000}, {0, 1, 0});
    // The dialog is set to another component beforehand, so that a change made by the automatic
    // connection would be noticed.
    ASSERT_TRUE(jointSetComponentDialogClass(101));
    selt_unselect_all();
    Select({main, right, left});
    EXPECT_EQ(jointAutoConnectSelection(), 2);
    EXPECT_EQ(dia_get_object_dialog_handle("joint"), 101) << "the rules choose nothing for the user";
    std::string plates;  // one for each beam
    // The text fixes the order as well: the plate of the left beam comes first, although the right
    // one was created and selected before it.
    for (const int joint : models().GetComponents(main)) plates += Box(Members(joint, DB_PART).at(0), at, {1, 0, 0}) + '|';
    models().SetAutoSettings({});
    autoJointRuleData_c& rules = autoJointRuleData();  // read before the component was made
    // The rules were filled before the definition existed, so they are loaded and applied again
    // before a group is looked for that names it.
    rules.files.Load(autoJointDefaults);
    rules.Apply(autoJointDefaults, false);
    EXPECT_TRUE(std::ranges::any_of(rules.Of(autoJointDefaults).working->groups, [](const autoJointGroup_t& group) {
        return std::ranges::count(group.joints, "My end plate", &autoJointJoint_t::name) > 0;
    })) << "it gets defaults, too";
    EXPECT_EQ(plates, "-165..-145 -85..85 -160..160|145..165 -85..85 -160..160|");

    // The number is put into both lists on purpose. Ids of definitions count within one model
    // only, so after the change of model neither list may still hold it.
    diaAutoConnectionSettings().type[0] = diaAutoConnectionSettings().offered[0] = settings.type[0];
    system.NewModel("other");
    EXPECT_EQ(diaAutoConnectionSettings().type[0], -1) << "its number belongs to the model before";
    EXPECT_EQ(diaAutoConnectionSettings().offered[0], 144);
}

TEST_F(CustomComponents, WhatStandsOnAWebFollowsIt) {
    // Here the column turns the edges of its flanges to the beam, which therefore runs against the
    // web. The web of an HEA300 is 8.5 thick; half of that is the 4.25 given as the face.
    const int column = Member("HEA300", {}, {0, 0, 4000}, {1, 0, 0}), beam = Member("IPE200", {0, 0, 3000}, {6000, 0, 3000}, {0, 1, 0});
    MakeConnection(ModelEndPlate(column, beam, 4.25), column, beam);
    // An HEB400 has a web of 13.5, so the plate starts at 6.75 and reads 7..27. With the column
    // turned, the beam meets the flange at 200 and the plate has to go there, though it was
    // modelled on a web.
    for (const auto& [side, plate] : {std::pair(Vector_c{1, 0, 0}, "7..27"), {{0, 1, 0}, "200..220"}}) {
        const Vector_c at{0, side.y * 9000 + 9000, 0}, from = at + Vector_c{0, 0, 3000};
        const int main = Member("HEB400", at, at + Vector_c{0, 0, 4000}, side),
                  other = Member("IPE200", from, from + Vector_c{6000, 0, 0}, {0, 1, 0});
        models().CommitChanges();
        const Ids_t plates = Members(Place("My end plate", main, other), DB_PART);
        ASSERT_EQ(plates.size(), 1u);
        EXPECT_EQ(Box(plates[0], at, {1, 0, 0}), std::string(plate) + " -85..85 -160..160");
    }
}

TEST_F(CustomComponents, ThePlateOfTheEditorIsThatOfAllInstancesAlsoWhenItIsChangedBack) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    MakeConnection(ModelEndPlate(column, beam), column, beam);
    // The instance that the wizard left in place of the modelled plate. It must follow the edits
    // just as the placed one does.
    const int first = Db().Ids(DB_JOINT).at(0);
    const auto [main, secondary] = Pair({20000, 0, 0}, {0, -1, 0}, "HEA300", "IPE300");
    models().CommitChanges();
    const int second = Place("My end plate", main, secondary);
    const auto plateOf = [this](int component) { return Db().Get<db_part_s>(Members(component, DB_PART).at(0))->profile; };
    // The profile goes from 20 to 25 and back twice, opened now from one instance and now from the
    // other. Each round ends with both alike, so neither the instance used for opening nor a value
    // held before may stop an update.
    for (const auto& [editedIn, profile] :
         {std::pair(second, "PL25*170"), {first, "PL20*170"}, {second, "PL25*170"}, {second, "PL20*170"}}) {
        selt_unselect_all();
        Select({editedIn});
        ASSERT_TRUE(drive::RunAction("EditLibraryConnection"));
        // The edited component also holds copies of the column and beam it joins, so the plate is
        // picked by its profile and not by its place in the list.
        for (const int id : Members(jointGetEditedCustomComponentId(), DB_PART))
            if (db_part_s plate = *Db().Get<db_part_s>(id); plate.profile.starts_with("PL2")) {
                plate.profile = profile;
                ASSERT_TRUE(models().db_update_Interface(plate));
            }
        models().CommitChanges();
        // An answer is set up before the press that brings the question: 1 as the save goes out to
        // the other instances, 2 as the editor closes.
        system.Answer("The model has other", 1);
        ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "SaveComponent"));
        system.Answer("The model has other", 2);
        ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "CloseComponentEditor"));
        for (const int component : {first, second}) EXPECT_EQ(plateOf(component), profile);
    }
}

TEST_F(CustomComponents, TheEditorChangesAllInstances) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    MakeConnection(ModelEndPlate(column, beam), column, beam);
    const Vector_c at{20000, 0, 0}, to{0, -1, 0};
    const auto [main, secondary] = Pair(at, to, "HEA300", "IPE500");
    models().CommitChanges();
    const int other = Place("My end plate", main, secondary);
    // The editor works on copies inside the same model. This count, taken before it opens, shows
    // at the end that none of them stayed behind.
    const size_t parts = Db().Ids(DB_PART).size();

    selt_unselect_all();
    Select({other});
    const std::vector<int> views = applGetOpenViewIds();
    ASSERT_TRUE(drive::RunAction("EditLibraryConnection"));
    EXPECT_EQ(applGetOpenViewIds().size(), views.size() + 4);
    const int edited = jointGetEditedCustomComponentId();
    ASSERT_GT(edited, 0);
    db_joint_c_tag settings = *Db().Get<db_joint_c_tag>(edited);
    // Set behind the settings dialog's back. Its ok button writes the record again, and must
    // change the description without dropping an attribute that it has no field for.
    settings.attributes.Set("vertical_offset", 12.0);
    ASSERT_TRUE(models().db_update_Interface(settings) && diaDisplayCustomComponentSettingsDialog());
    ASSERT_TRUE(drive::Type("diaCustomComponentSettings", "Text_133", "for beams"));
    system.Press("diaCustomComponentSettings", "ok");
    settings = *Db().Get<db_joint_c_tag>(edited);
    EXPECT_EQ(settings.description, "for beams");
    EXPECT_EQ(settings.attributes.Get("vertical_offset"), model::store::Value_t(12.0)) << "this dialog doesn't show it";

    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "ComponentVariables"));
    constexpr const char *dialog = "diaParameterTable", *table = "diaParameterTableTable";
    // Writes into the last row: rows count from 1, so the number of records is also the row of the
    // newest one. The records are read anew at each call because add changes their number. That
    // EditCell succeeds says only that the text was typed; whether it was taken is checked on the
    // record.
    const auto write = [&](const char* column, const char* text) {
        const auto records = models().GetParameterRecords(edited);
        EXPECT_TRUE(drive::SelectRows(dialog, table, {int(records.size())}));
        EXPECT_TRUE(drive::EditCell(dialog, table, int(records.size()), column, text)) << text;
    };
    system.Press(dialog, "add");
    write("ParameterNameCol", "Overlap");
    write("ParameterEquationCol", "30");

    // The label is made longer than the table's cell takes. Writing another cell of the same row
    // must not send the shortened text back into the record. Visibility goes off and on again, so
    // it ends as it began.
    db_parameter_s overlap = *Db().Get<db_parameter_s>(models().GetParameterRecords(edited).back().id);
    overlap.label = std::string(150, 'o');
    ASSERT_TRUE(models().db_update_Interface(overlap) && RefreshParameterTable());
    write("ParameterVisibility", "0");
    write("ParameterVisibility", "1");
    EXPECT_EQ(models().GetParameterRecords(edited).back().label, overlap.label) << "its cell holds less";
    write("ParameterLabelCol", "Overlap");

    // The plate's ends keep a distance from the flanges: from now on the parameter tells it.
    int row = 0;
    for (const auto& distance : models().GetParameterRecords(edited)) {
        // Counted before the filter, so that the row stays in step with the records that are
        // skipped.
        ++row;
        const auto* record = Db().Get<db_distance_s>(distance.id);
        // Picks the distances that run along z and are 10, those by which the plate stands out
        // beyond the beam's flanges. With both set to Overlap, 30, the plate becomes 300 + 2 * 30
        // = 360 long. The editor shows the IPE300 of the definition, though it was opened from the
        // instance at the IPE500.
        if (!record || record->direction.z == 0 || distance.value != model::store::Value_t(10.0)) continue;
        drive::SelectRows(dialog, table, {row});
        EXPECT_TRUE(drive::EditCell(dialog, table, row, "ParameterEquationCol", "=Overlap"));
    }
    const Ids_t inside = Members(edited, DB_PART);
    const auto plate = std::ranges::find_if(inside, [](int id) { return Db().Get<db_part_s>(id)->profile == "PL20*170"; });
    ASSERT_NE(plate, inside.end());

    // A corner of the plate, bound to the column by hand, though the wizard has bound it in all directions.
    selt_unselect_all();
    // The third argument is 1 here, where Select passes 0 for a whole object: only a point of the
    // plate is picked.
    selt_select_object(SELT_ADD, *plate, 1, sel_get_object_select_type(*plate));
    // Only visible distances are counted. The binding made next has to add one of these, even
    // where the direction is already bound.
    const auto countShown = [&] {
        return std::ranges::count_if(models().GetParameterRecords(edited),
                                     [](const auto& one) { return one.type == DB_DISTANCE && one.visible; });
    };
    const auto before = countShown();
    system.Run("acmdCreateDistancesForSelectedObjects", "", {"obj#" + std::to_string(Db().Get<db_joint_c_tag>(edited)->main)});
    EXPECT_EQ(countShown(), before + 1);
    EXPECT_NEAR(models().GetLength(*plate), 360, 0.01) << "at once";
    std::string fault;
    const int group = Members(edited, DB_SCREW).at(0);
    // The bolts hang on the same parameter: 30 * 6 = 180, which has to be the last bolt's position
    // at once, without a save in between.
    EXPECT_TRUE(model::SetFormula(edited, group, "proBOLT_GROUP_DISTX", "Overlap * 6", fault)) << fault;
    EXPECT_NEAR(Db().Get<db_bolt_s>(group)->positions.back().x, 180, 0.01) << "the bolts stand there, too";

    // Neither the new name nor the deletion may go through. The distances and the bolt formula
    // refer to Overlap by its name and would lose what they point to.
    write("ParameterNameCol", "Gap");
    system.Press(dialog, "delete");
    EXPECT_EQ(models().GetParameterRecords(edited).back().name, "Overlap") << "formulas speak of it";
    EXPECT_NEAR(models().GetLength(*plate), 360, 0.01);

    // Three entries that have no value: a formula that refers to itself, one with an open bracket,
    // and a number with the letter o in it. The parameter has to keep its 30 through all of them.
    write("ParameterEquationCol", "=Overlap*2");
    EXPECT_NE(std::string(daf_getstatusbartext("main_frame", "status_text_1")), "") << "it can't depend on itself";
    write("ParameterEquationCol", "=(30");
    write("ParameterEquationCol", "3o");
    EXPECT_EQ(models().GetParameterRecords(edited).back().value, model::store::Value_t(30.0));
    system.Press(dialog, "add");
    write("ParameterNameCol", "Overlap");
    EXPECT_NE(models().GetParameterRecords(edited).back().name, "Overlap") << "the name is taken";
    write("ParameterNameCol", "=Out");
    EXPECT_NE(models().GetParameterRecords(edited).back().name, "=Out") << "no formula could speak of it";
    // This name is special: its value becomes the password of the component, asked for when the
    // editor is opened again.
    write("ParameterNameCol", "Password");
    write("ParameterEquationCol", "sesame");
    system.Press(dialog, "close");

    system.Answer("The model has other", 1);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "SaveComponent"));
    system.Answer("The model has other", 2);  // nothing more to save
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "CloseComponentEditor"));
    EXPECT_EQ(Db().Ids(DB_PART).size(), parts);
    EXPECT_EQ(applGetOpenViewIds(), views);
    EXPECT_TRUE(models().HasPassword("My end plate") && models().CheckPassword("My end plate", "sesame"));
    // Upper and lower case count. The wrong spelling comes first and must leave the editor shut;
    // the right one comes last, so the editor is open for the steps after the loop.
    for (const char* typed : {"Sesame", "sesame"}) {
        const bool isRight = *typed == 's';
        selt_unselect_all();
        Select({other});
        ASSERT_TRUE(drive::RunAction("EditLibraryConnection"));
        ASSERT_TRUE(drive::Type("diaComponentPassword", "PasswordTextField", typed));
        if (!isRight) system.Answer("Protected component", 1);
        system.Press("diaComponentPassword", "password_ok");
        EXPECT_EQ(jointIsCustomComponentEditorOpen(), isRight);
    }

    // What kept a distance from the deleted bolts doesn't hinder the next save.
    const Ids_t bolts = Members(jointGetEditedCustomComponentId(), DB_SCREW);
    ASSERT_EQ(bolts.size(), 1u);
    ASSERT_TRUE(models().DeleteObject(bolts[0]));
    models().CommitChanges();
    system.Answer("The model has other", 1);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "SaveComponent"));
    EXPECT_EQ(Members(other, DB_SCREW).size(), 0u);
    system.Answer("The model has other", 2);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "CloseComponentEditor"));
    EXPECT_EQ(applGetOpenViewIds(), views) << "nor the second time";
    EXPECT_FALSE(Db().Journal().CanStep(0)) << "undo would bring the edited copy back beside the model";
    EXPECT_EQ(Db().Ids(DB_PART).size(), parts);
    // Reads the ids anew each time, so it also works after undo, redo and reopening the model.
    // Each plate is measured in the system of its own pair. With Overlap at 30 the IPE300 gives
    // 150 + 30 = 180 and the IPE500 250 + 30 = 280.
    const auto boxes = [&] {
        const auto joints = Db().Ids(DB_JOINT);
        return Box(Members(joints[0], DB_PART)[0], {}, {1, 0, 0}) + ", " + Box(Members(joints[1], DB_PART)[0], at, to);
    };
    EXPECT_EQ(boxes(), "145..165 -85..85 -180..180, 145..165 -85..85 -280..280");

    // Its own dialog offers the parameter. The plate keeps its identity, by which drawings and the user's notes hold on to it.
    const int kept = Members(other, DB_PART).at(0);
    ASSERT_TRUE(models().SetAttribute(kept, "comment", std::string("galvanised")));
    selt_unselect_all();
    Select({other});
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    // The dialog of a component goes by the component's name with "_1" behind it.
    constexpr const char* own = "My end plate_1";
    const auto shows = [&](const char* overlap) {
        return drive::Dump(own).find("text Overlap = \"" + std::string(overlap)) != std::string::npos;
    };
    EXPECT_TRUE(shows("30.00")) << "with which it was made";
    ASSERT_TRUE(drive::Type(own, "Overlap", "50")) << drive::Dump(own);
    // 50 is saved under a name, 12 typed over it, and loading has to bring 50 back. Only then does
    // modify write to the model, and only to the selected instance: its plate grows to 250 + 50 =
    // 300, while the first keeps 180.
    ASSERT_TRUE(drive::Type(own, "saveas_file", "long"));
    system.Press(own, "saveas");
    drive::Type(own, "Overlap", "12");
    system.Press(own, "load");
    EXPECT_TRUE(shows("50.00")) << "saved and loaded";
    system.Press(own, "modify_button");
    EXPECT_EQ(boxes(), "145..165 -85..85 -180..180, 145..165 -85..85 -300..300");
    EXPECT_EQ(Members(other, DB_PART), Ids_t{kept});
    EXPECT_TRUE(Db().Find(kept)->Attribute("comment"));
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(boxes(), "145..165 -85..85 -180..180, 145..165 -85..85 -280..280");
    ASSERT_TRUE(drive::RunAction("Redo"));

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(boxes(), "145..165 -85..85 -180..180, 145..165 -85..85 -300..300");
}

TEST_F(CustomComponents, WhatTheEditorWorksOnIsNoPartOfTheModelYet) {
    const auto [column, beam] = Pair({}, {1, 0, 0}, "HEA300", "IPE300");
    MakeConnection(ModelEndPlate(column, beam), column, beam);
    // Runs a script line by line, so that a failure names its line and the others still run.
    const auto play = [](const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    const std::string folder = db_get_project_directory_name();
    const auto listed = [&] {
        std::string lists = applGetModelSummary();
        for (const char* button : {"create_all", "create_selected"}) {
            // Removing the old file first keeps a report that fails to be written from passing
            // with the content of the one before.
            std::filesystem::remove(folder + "/parts.csv");
            play(
                "action SelectAll\naction CreateReport\nselect qz_report_dialog qz_report_list part_list\n"
                "set qz_report_dialog qz_report_file parts.csv\npush qz_report_dialog " +
                std::string(button) + "\nclose qz_report_dialog");
            lists += readFile(folder + "/parts.csv");
        }
        return lists;
    };
    // Numbers are given before the first listing. Otherwise numbering with the editor open would
    // change the lists by itself, and the comparison below would tell nothing about the copies.
    play("action NumberModified");
    const std::string before = listed();
    const size_t parts = Db().Ids(DB_PART).size();
    selt_unselect_all();
    Select(Db().Ids(DB_JOINT));
    ASSERT_TRUE(drive::RunAction("EditLibraryConnection"));
    // Makes sure that the copies really exist in the model. Without them the checks that follow
    // would pass for no reason.
    ASSERT_EQ(Db().Ids(DB_PART).size(), 2 * parts) << "with copies of what it joins";

    play(
        "action NumberModified\naction SelectAll\naction CreateSinglePartDrawings\naction CreateAssemblyDrawings\n"
        "action CreateNCFiles\nset diaNCFilesDialog PartsOption 1\npush diaNCFilesDialog create\npush diaNCFilesDialog close");
    EXPECT_EQ(listed(), before);
    const std::filesystem::directory_iterator files(folder + "/DSTV_Profiles");
    // One file each for column, beam and plate. Copies that took part would raise the number here,
    // just as they would in the analysis model and the drawings.
    EXPECT_EQ(std::distance(begin(files), end(files)), 3);
    play(
        "action NewAnalysisModel\nset diaAnalysisModelAttributesNew optMnuCreationMethod \"Full model\"\npush "
        "diaAnalysisModelAttributesNew ok");
    EXPECT_EQ(Db().Ids(DB_ANALYSIS_PART).size(), parts);
    EXPECT_EQ(Db().Ids(DB_DRAWING).size(), 2 * parts) << "one of each part, one of each assembly";
}

TEST_F(CustomComponents, AVariableTellsHowManyOfTheirMembersAreMade) {
    Ids_t treads;
    // Three treads, each 300 further and 300 higher. The third member is the one that gets the
    // condition later.
    for (const double x : {0, 300, 600}) treads.push_back(Member("PL10*250", {x, 0, x}, {x, 1000, x}, {1, 0, 0}));
    const int flight = models().DefineCustomPart("Flight", "", treads, {{0, 0, 0}}, true);
    models().CommitChanges();
    Select({flight});
    ASSERT_TRUE(drive::RunAction("EditLibraryConnection"));
    const int edited = jointGetEditedCustomComponentId(), last = Members(edited, DB_PART).at(2);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "ComponentVariables"));
    system.Press("diaParameterTable", "add");
    ASSERT_TRUE(drive::SelectRows("diaParameterTable", "diaParameterTableTable", {1}));
    for (const auto& [column, text] : {std::pair("ParameterNameCol", "Treads"), std::pair("ParameterEquationCol", "2")})
        EXPECT_TRUE(drive::EditCell("diaParameterTable", "diaParameterTableTable", 1, column, text)) << text;
    system.Press("diaParameterTable", "close");

    constexpr const char *browser = "diaModelBrowser", *tree = "model_tree";
    selt_unselect_all();
    Select({last});
    // Finds the row of a property below the selected part. The label alone isn't enough, since
    // other parts in the tree can have a row of the same name: choosing the row must also leave
    // the tread as the only selected object. 0 means not found.
    const auto rowOf = [&](const std::string& label) {
        // The tree calls name no dialog, so the browser is made the current one for as long as
        // they run.
        const diaCurrentDialogScope_c current{browser};
        int selected = 0;
        dad_treegetrowselected(tree, nullptr, &selected, nullptr, nullptr);
        drive::OpenTreeRow(browser, tree, selected, true);
        std::string text;
        for (int row = selected; dad_treegetrow(tree, 0, row, FNK_BY_KEY, &text) == FNK_ERROR_OK; ++row)
            if (text == label && drive::SelectTreeRow(browser, tree, row) && selt_get_selected_ids() == Ids_t{last}) return row;
        return 0;
    };
    const int row = rowOf("Creation");
    ASSERT_TRUE(row) << drive::Dump(browser);
    // With Treads at 2 the condition 2 > 2 is false, and a saved flight gets two treads. With 3
    // typed into its dialog it holds, and the third appears. The editor leaves the condition
    // aside, or the member could no longer be reached there.
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, row, "Creation = Treads > 2"));
    EXPECT_EQ(Members(edited, DB_PART).size(), 3u) << "the editor shows all";
    system.Answer("The model has other", 1);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "SaveComponent"));
    system.Answer("The model has other", 2);
    ASSERT_TRUE(drive::PressToolButton("qz_library_connection_toolbar", "CloseComponentEditor"));
    EXPECT_EQ(Members(flight, DB_PART).size(), 2u);

    Select({flight});
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    ASSERT_TRUE(drive::Type("Flight_1", "Treads", "3")) << drive::Dump("Flight_1");
    system.Press("Flight_1", "modify_button");
    EXPECT_EQ(Members(flight, DB_PART).size(), 3u);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Members(flight, DB_PART).size(), 2u);
}

TEST_F(CustomComponents, DetailsSeamsAndPartsGoTheSameRoad) {
    const Vector_c side{0, 1, 0};
    // Brings the wizard to the page after the objects, from where the types differ. The ASSERTs
    // leave only this lambda, not the test.
    const auto begin = [&](const char* type, const char* name, const Ids_t& objects) {
        selt_unselect_all();
        ASSERT_TRUE(drive::RunAction("DefineCustomComponent"));
        ASSERT_TRUE(drive::Choose(wizard, "Optionmenu_120", type));
        ASSERT_TRUE(drive::Type(wizard, "ConnectionName", name));
        Next();
        Select(objects);
        Next();
    };
    constexpr const char* catalog = "ElementCatalogDialog";
    // The catalog is set to the user's own components and closed again. When it is opened near the
    // end, it has to show that collection without being asked.
    ASSERT_TRUE(drive::RunAction("ComponentCatalog"));
    ASSERT_TRUE(drive::Choose(catalog, "optMnuCollections", "Custom"));
    ASSERT_TRUE(drive::CloseFrame(catalog));
    const int beam = Member("IPE300", {0, 0, 0}, {6000, 0, 0}, side), other = Member("HEA200", {0, 5000, 0}, {6000, 5000, 0}, side);

    // The stiffener stops 10 short of the outer faces of the 300 high beam, 140 of 150. On the
    // HEA200 the same rule gives 95 - 10 = 85, so it follows the beam's height and isn't copied as
    // long as it was.
    begin("Detail", "Stiffener", {Member("PL10*100", {0, 0, -140}, {0, 0, 140}, {1, 0, 0})});
    Select({beam});
    Next();
    system.Run("acmdSelectCustomObjectPosition", "", {"pos#0:0:0"});
    system.Press(wizard, "FinishButton");
    ASSERT_TRUE(jointSelectUserComponent("Stiffener"));
    // Given an assembly and not a part, the command has to refuse. The count stays at the one
    // instance that the wizard left.
    system.Run("acmd_create_user_joint", "", {"obj#" + std::to_string(Db().Ids(DB_ASSEMBLY).back()), "pos#2000:5000:0"});
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), 1u) << "it would lie on no part";
    system.Run("acmd_create_user_joint", "", {"obj#" + std::to_string(other), "pos#2000:5000:0"});
    ASSERT_EQ(Db().Ids(DB_JOINT).size(), 2u);
    EXPECT_EQ(Box(Members(Db().Ids(DB_JOINT)[1], DB_PART).at(0), {2000, 5000, -3000}, {1, 0, 0}), "-5..5 -50..50 -85..85")
        << "an HEA200 is 190 high";
    db_joint_c_tag moved = *Db().Get<db_joint_c_tag>(Db().Ids(DB_JOINT)[1]);
    for (const double sideways : {30.0, 0.0}) {
        // An offset of 30 shifts the plate from -50..50 to -80..20. The second round sets 0 again
        // and must give the first box back, so offsets don't add up from one rebuild to the next.
        moved.attributes.Set("horizontal_offset", sideways);
        Db().Update(moved);
        models().RunComponent(moved.id);
        EXPECT_EQ(Box(Members(moved.id, DB_PART).at(0), {2000, 5000, -3000}, {1, 0, 0}),
                  sideways ? "-5..5 -80..20 -85..85" : "-5..5 -50..50 -85..85");
    }
    // The beam moves 500 along x, and the detail placed at 2000 is expected at 2500 with no call
    // to rebuild it.
    SetEndsByProgram(other, {500, 5000, 0}, {6500, 5000, 0});
    EXPECT_EQ(Box(Members(moved.id, DB_PART).at(0), {2500, 5000, -3000}, {1, 0, 0}), "-5..5 -50..50 -85..85") << "it goes with its beam";

    begin("Seam", "Strip", {Member("PL10*100", {1000, 0, 155}, {2000, 0, 155}, side)});
    Select({beam});
    Next();
    // The page after the main part is passed with nothing chosen; a seam here takes its place from
    // two positions on the beam's top face instead.
    Next();
    system.Run("acmdSelectCustomObjectTwoPositions", "", {"pos#1000:0:150", "pos#2000:0:150"});
    system.Press(wizard, "FinishButton");
    EXPECT_TRUE(models().IsSeam("Strip"));

    begin("Part", "Post", {Member("HEA200", {0, 9000, 0}, {0, 9000, 1000}, side)});
    system.Run("acmdSelectCustomObjectPositionOne", "", {"pos#0:9000:0"});
    // Called directly by the test after the position is given and before Finish is pressed.
    diaSetCustomObjectFinishButtonActiveCallback();
    system.Press(wizard, "FinishButton");
    // A part of the user's own joins nothing. Its definition is looked up as DB_MACRO, and it is
    // placed with acmd_create_user_macro, not with the command for joints.
    EXPECT_TRUE(models().FindDefinition("Post", DB_MACRO));
    ASSERT_TRUE(drive::RunAction("ComponentCatalog"));
    for (const char* name : {"Stiffener", "Strip", "Post"}) EXPECT_NE(drive::Dump(catalog).find(name), std::string::npos) << name;

    // Built anew they keep their marks and drawings. Another thickness tells the drawings that they are old, in all instances.
    ASSERT_TRUE(jointSelectUserComponent("Post"));
    system.Run("acmd_create_user_macro", "", {"pos#3000:9000:0"});
    selt_unselect_all();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    ASSERT_TRUE(drive::RunAction("SelectAll") && drive::RunAction("CreateSinglePartDrawings"));
    ASSERT_TRUE(drive::RunAction("SelectAll") && drive::RunAction("CreateAssemblyDrawings"));
    // Both the part and its assembly need a drawing, and both drawings must have the status of an
    // existing one. A part without a drawing counts as not up to date.
    const auto areUpToDate = [](int part) {
        auto* all = drawings::Drawings_i::Get();
        return std::ranges::all_of(std::array{part, models().GetAssemblyOf(part)}, [&](int object) {
            const int drawing = all->GetDrawingOfObject(object);
            return drawing && all->GetDrawingStatus(drawing) == drawings::STATUS_EXISTS;
        });
    };
    std::string marks = applGetPartPlaces();
    EXPECT_EQ(marks.find(" - "), std::string::npos) << marks;
    for (const char* name : {"Stiffener", "Strip", "Post"}) {
        // The ids are gathered once, over every instance, and used after both saves. This works
        // only because a rebuild keeps its parts, and it would fail if they were made anew under
        // other ids.
        Ids_t members;
        for (const int instance : models().GetInstances(name, 0))
            for (const int part : Members(instance, DB_PART)) members.push_back(part);
        EXPECT_TRUE(std::ranges::all_of(members, areUpToDate)) << name << " at first";
        ASSERT_TRUE(jointOpenCustomComponentEditor(name));
        const size_t open = applGetOpenViewIds().size();
        // Closing the views leaves the component being edited. The command for opening it again
        // must bring back as many views as there were.
        editorCloseViews();
        ASSERT_TRUE(cmdOpenCustomComponentEditor(name));
        EXPECT_EQ(applGetOpenViewIds().size(), open) << "its views are back";
        // A save without a change: the instances are rebuilt, yet marks and drawings have to come
        // through as they were.
        ASSERT_TRUE(jointSaveAndCloseCustomComponentEditor(name, 0));
        EXPECT_EQ(applGetPartPlaces(), marks) << name;
        EXPECT_TRUE(std::ranges::all_of(members, areUpToDate)) << name;

        ASSERT_TRUE(jointOpenCustomComponentEditor(name));
        const db_component_fields_s& edited =
            dynamic_cast<const db_component_fields_s&>(*Db().Find(jointGetEditedCustomComponentId())->record);
        for (const int part : Members(jointGetEditedCustomComponentId(), DB_PART))
            if (db_part_s thicker = *Db().Get<db_part_s>(part); part != edited.main) {
                thicker.profile = "PL25*100";
                Db().Update(thicker);
            }
        ASSERT_TRUE(jointSaveAndCloseCustomComponentEditor(name, 0));
        for (const int part : members) EXPECT_EQ(Db().Get<db_part_s>(part)->profile, "PL25*100") << name;
        EXPECT_TRUE(std::ranges::none_of(members, areUpToDate)) << name;
        ASSERT_TRUE(drive::RunAction("NumberModified"));
        // The new profile brings new marks. They are the state that the next component in the loop
        // is compared with.
        marks = applGetPartPlaces();
    }
}

TEST_F(CustomComponents, TheDialogOfOneMakesOthersLikeIt) {
    // The number is how many points define the component: Post and Mast stand on one, Rail runs
    // between two. That is what later decides whether one can become the other.
    for (const auto& [name, profile, ends] : {std::tuple("Post", "HEA200", 1), {"Mast", "IPE300", 1}, {"Rail", "UPN100", 2}}) {
        const std::vector<Vector_c> points{{0, 0, 0}, {0, 0, 1000}};
        const int part = Member(profile, points[0], points[1], {0, 1, 0});
        ASSERT_TRUE(models().DefineCustomPart(name, "", {part}, {points.begin(), points.begin() + ends}, true));
        ASSERT_TRUE(componentDefineDialog(models().FindDefinition(name)));
    }
    models().CommitChanges();
    Ids_t placed;
    for (const auto& [name, at] : {std::pair("Post", "pos#3000:0:0"), {"Mast", "pos#6000:0:0"}, {"Rail", "pos#0:2000:0;5000:2000:0"}}) {
        ASSERT_TRUE(jointSelectUserComponent(name));
        system.Run("acmd_create_user_macro", "", {at});
        placed.push_back(Db().Ids(DB_MACRO).back());
    }
    selt_unselect_all();
    Select({placed[1]});
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    constexpr const char* mast = "Mast_1";
    const auto profiles = [&] {
        std::string all;
        for (const int id : placed) all += Db().Get<db_part_s>(Members(id, DB_PART).at(0))->profile + ' ';
        return all;
    };
    // The dialog was opened for the Mast, but modify works on what is selected when it is pressed,
    // here the Post and the Rail.
    selt_unselect_all();
    Select({placed[0], placed[2]});
    // With name_enable at 0 the name isn't passed on, and nothing changes. With 1 the Post becomes
    // a Mast and takes its IPE300. The profiles are read through the old ids, so the instance has
    // to stay the same object.
    for (const auto& [mode, all] : {std::pair("0", "HEA200 IPE300 UPN100 "), {"1", "IPE300 IPE300 UPN100 "}}) {  // a rail has two ends
        ASSERT_TRUE(drive::Choose(mast, "name_enable", mode));
        if (*mode == '1') system.Answer("1 of the 2 selected ones are of another type", 1);
        system.Press(mast, "modify_button");
        EXPECT_EQ(profiles(), all);
    }
}

TEST_F(CustomComponents, TheDialogShowsADistanceThatFollowsTheDefinitionAndLeavesItSo) {
    const int arm = Member("HEA200", {}, {400, 0, 0}, {0, 1, 0}), placed = models().DefineCustomPart("Arm", "", {arm}, {{}}, true);
    addLength(placed, "Reach", arm, 400, {1, 0, 0});
    // The definition was made before the distance was added, so it is stored again; otherwise the
    // dialog would know no Reach.
    ASSERT_TRUE(models().StoreDefinition(placed, "Arm", {}));
    componentTakeDialogFile("Arm", "");
    ASSERT_TRUE(componentDefineDialog(models().FindDefinition("Arm")));
    models().CommitChanges();
    selt_unselect_all();
    Select({placed});
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    EXPECT_EQ(drive::Text("Arm_1", "Reach"), "400.00") << drive::Dump("Arm_1");
    system.Press("Arm_1", "modify_button");
    // Pressing modify without a change must not write the shown 400 to the instance as its own
    // value. With such an attribute it would no longer follow the definition.
    EXPECT_FALSE(Db().Find(placed)->Attribute("Reach"));
}

TEST_F(CustomComponents, PartsOfOlderModelsStretchOnceTheUserWantsIt) {
    const int beam = Member("IPE300", {0, 0, 0}, {3000, 0, 0}, {0, 1, 0});
    ASSERT_TRUE(models().DefineCustomPart("Girder", "", {beam}, {{0, 0, 0}, {3000, 0, 0}}, true));
    // Without this mark the definition counts as one of an older version, and its instances don't
    // stretch to their second point.
    Db(2).SetAttribute(models().FindDefinition("Girder"), "__format", std::nullopt);
    models().CommitChanges();
    ASSERT_TRUE(jointSelectUserComponent("Girder"));
    system.Run("acmd_create_user_macro", "", {"pos#0:2000:0;5000:2000:0"});
    const int placed = Db().Ids(DB_PART).back();
    // Placed over 5000, the girder keeps the modelled 3000 after answer 2 and gets its 5000 only
    // after answer 1. The refusal comes first, because after the consent the question isn't asked
    // again.
    for (const auto& [answer, length] : {std::pair(2, 3000.0), {1, 5000.0}}) {
        system.Answer("made by an older version", answer);
        ASSERT_TRUE(jointOpenCustomComponentEditor("Girder"));
        ASSERT_TRUE(jointSaveAndCloseCustomComponentEditor("Girder", 0));
        EXPECT_NEAR(models().GetLength(placed), length, 0.01);
    }
    ASSERT_TRUE(jointOpenCustomComponentEditor("Girder")) << "without a question";
}

TEST_F(CustomComponents, DetailsGoWithTheStoreyInWhichTheyStand) {
    const int column = Member("HEA200", {0, 0, 0}, {0, 0, 3600}, {0, 1, 0}),
              other = Member("HEA200", {6000, 0, 0}, {6000, 0, 7200}, {0, 1, 0});
    Member("IPE300", {0, 0, 3600}, {6000, 0, 3600}, {0, 0, 1});
    DefineCleat({Member("PL10*100", {100, 0, 3000}, {200, 0, 3000}, {0, 1, 0})}, column);
    for (const char* height : {"3000", "3600", "6000"})
        system.Run("acmd_create_user_joint", "", {"obj#" + std::to_string(other), std::string("pos#6000:0:") + height});
    // Reads where each detail stands from its plate's axis. The first value belongs to the
    // instance that the wizard left at the short column, the other three to those placed here.
    const auto heights = [] {
        std::vector<int> all;
        for (const int id : Db().Ids(DB_JOINT))
            all.push_back(int(std::lround(models().GetAxisPoints(Members(id, DB_PART).at(0)).front().z)));
        return all;
    };
    ASSERT_EQ(heights(), (std::vector{3000, 3000, 3600, 6000}));
    // The z coordinates are steps from level to level: 0, 4200 and 7800 in place of 0, 3600 and
    // 7200. The detail at 3600 goes with its level to 4200. At 6000, between two levels that both
    // rise by 600, it comes to 6600. At 3000 it keeps its height above the floor and isn't
    // stretched to 3500.
    for (const char* line : {"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
                             "set dia_grid_dialog dia_grid_zcoord \"0 4200 3600\"", "answer \"New coordinates\" 1",
                             "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_EQ(heights(), (std::vector{3000, 3000, 4200, 6600}));
}

TEST_F(CustomComponents, ADetailThatStandsBeyondItsPartIsTold) {
    const int column = Member("HEA200", {0, 0, 0}, {0, 0, 3600}, {0, 1, 0}),
              plate = Member("PL10*100", {95, 0, 3000}, {195, 0, 3000}, {0, 1, 0});
    // The column gets a name because the message looked for below calls the part by name and id.
    db_part_s named = *Db().Get<db_part_s>(column);
    named.name = "COLUMN";
    ASSERT_TRUE(models().db_update_Interface(named));
    db_weld_s weld;
    const int seam = models().CreateWeld(weld, column, plate);
    DefineCleat({plate, seam}, column);
    // The callback is a lambda without captures, which can reach only variables with static
    // storage. It is cleared before each round, so that no text from the last one is found again.
    static std::string told;
    // The column ends at 3600: a cleat at 2000 touches it, one at 9000 stands far above its top.
    for (const auto& [place, isBeyond] : {std::pair("0:0:2000", false), {"0:0:9000", true}}) {
        told.clear();
        const std::string line = "run acmd_create_user_joint \"\" obj#" + std::to_string(column) + " pos#" + place;
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { told += text; }));
        EXPECT_EQ(
            told.find("don't touch there: lengthen one of them, or move it to the other: COLUMN " + std::to_string(column)) != told.npos,
            isBeyond)
            << told;
    }
}

TEST_F(CustomComponents, GoWithTheMagneticGridLinesOnWhichTheyWerePlaced) {
    for (const auto& [name, ends] : {std::pair("Post", 1), {"Rail", 2}}) {
        // The Post's second point lies 1000 above the first, the Rail's 1000 beside it. The Post
        // is defined by the first point alone, so its height comes from the part and not from a
        // position.
        const std::vector<Vector_c> points{{0, 0, 0}, {ends == 1 ? 0.0 : 1000.0, 0, ends == 1 ? 1000.0 : 0}};
        const int part = Member("HEA200", points[0], points[1], {0, 1, 0});
        ASSERT_TRUE(models().DefineCustomPart(name, "", {part}, {points.begin(), points.begin() + ends}, true));
    }
    models().CommitChanges();
    for (const auto& [name, at] : {std::pair("Post", "pos#6000:5000:0"), {"Rail", "pos#0:2000:0;6000:2000:0"}}) {
        ASSERT_TRUE(jointSelectUserComponent(name));
        system.Run("acmd_create_user_macro", "", {at});
    }
    Ids_t made = Db().Ids(DB_MACRO);
    made.erase(made.begin(), made.end() - 2);  // those that they were defined by
    const auto places = [&] {
        std::vector<std::vector<Vector_c>> axes;
        for (const int id : made) axes.push_back(models().GetAxisPoints(Members(id, DB_PART).at(0)));
        return axes;
    };
    // Magnetism is switched on and applied first, and the coordinates change in a second step, so
    // the components are already tied to the lines when these move.
    for (const char* line :
         {"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
          "set dia_grid_dialog dia_grid_xcoord \"0 6600 5400\"", "set dia_grid_dialog dia_grid_ycoord \"0 5450\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // The Post goes with both its lines, from 6000, 5000 to 6600, 5450. The Rail's end follows x
    // to 6600, but its y of 2000 lies on no line and stays, so it grows longer instead of moving.
    const std::vector<std::vector<Vector_c>> moved{{{6600, 5450, 0}, {6600, 5450, 1000}}, {{0, 2000, 0}, {6600, 2000, 0}}};
    EXPECT_EQ(places(), moved);
    // Rebuilding takes the parts from the component's own points. If the grid had moved only the
    // parts, they would jump back here.
    for (const int id : made) models().RunComponent(id);
    EXPECT_EQ(places(), moved) << "made anew";
}
