// Gussets that a detailer has drawn, welded and bolted himself.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "support/told.h"

using geometry::Distance, geometry::Dot, geometry::Normalised;
using model::store::Db;

namespace {

// Drives the program by script for grids, plates and members, and creates bolts and welds directly
// in the model. The helpers are static because they work on the model that is open and keep
// nothing themselves; what they hand back is the id of the newest part or the messages that were
// told.
class JointsByHand : public ConnectedSteel {
protected:
    // Enters new coordinates for one axis of the grid while everything is selected and the grid is
    // magnetic, so that the objects follow it. The answer to the question about new coordinates is
    // given before the button that may raise it. Returns what the program told. It hides the Type
    // of the base class, which tests must therefore call as ConnectedSteel::Type.
    static std::string Type(const std::string& axis, const std::string& coordinates) {
        return Told(
            "action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n"
            "answer \"New coordinates\" 1\nset dia_grid_dialog dia_grid_" +
            axis + "coord \"" + coordinates + "\"\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
    }
    // The first work plane is upright, spanned by x and z, and the second is the ground plan.
    // Helpers that switch to the wall switch back before they return, since the tests type their
    // other members in plan.
    static constexpr const char *wall = "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,0,1000",
                                *plan = "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0";
    static int Gusset(double x1, double z1, double x2, double z2) {  // in the plane of the first row
        const auto at = [](double x, double z) { return tools::FormatText("keyin !%g,0,%g\n", x, z); };
        Play(wall);
        // The first corner is typed again at the end to close the outline. The points are given as
        // x, 0, z even though the work plane is upright, because "!" makes them independent of it.
        Play(
            "action ContourPlateProperties\nset contour_plate_dialog profile PL10\npush contour_plate_dialog ok\n"
            "action CreateContourPlate\n" +
            at(x1, z1) + at(x2, z1) + at(x2, z2) + at(x1, z2) + at(x1, z1) + "action Interrupt");
        Play(plan);
        return Last();
    }
    // Relies on the ids being listed in the order in which the parts were made, and on there being
    // at least one part.
    static int Last() { return productmodel::Structural().ObjectIds(DB_PART).back(); }
    static int Brace(const std::string& from, const std::string& to, const std::string& side = "Front") {  // a leg flat on the gusset
        Play(wall);
        // The offset of 5 is half the thickness of the PL10 gusset, whose middle lies in the plane
        // of the row. The leg thus touches the face of the plate, on the one side or, with
        // "Behind", on the other.
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth " + side +
             "\nset part_attrib value_position_depth 5\npush part_attrib ok");
        Beams("BRACE", "L70*70*7", '!' + from + " !" + to);
        Play(plan);
        return Last();
    }
    // The first bolt sits 35 from the start towards the end, the others follow at the given
    // distances. The default "50" gives bolts at 35 and 85, while "0" gives a single one. The two
    // points must differ, since their difference is normalised into a direction.
    static void Bolt(const Ids_t& parts, const Vector_c& from, const Vector_c& to, const std::string& distances = "50") {
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 16;
        bolts.hole = 18;
        bolts.distX = distances;
        bolts.distY = "0";
        bolts.shape = model::objects::BOLTS_IN_ARRAY;
        bolts.up = {0, 1, 0};
        const Vector_c x = Normalised(to - from);
        EXPECT_GT(models().CreateBolts(bolts, parts, from + x * 35, to), 0);
    }
    // The order of the arguments counts: the second part joins the assembly of the first, which
    // later tests check.
    static void Weld(int main, int part) {
        db_weld_s weld;
        weld.connectAssemblies = 1;
        EXPECT_GT(models().CreateWeld(weld, main, part), 0);
    }
    // The mirror line stands at x = 6000 with an angle of 90, so x = 4000 lands on 8000.
    static void Mirror(const Ids_t& objects) {  // about x = 6000
        std::string ids;
        for (const int id : objects) ids += " " + std::to_string(id);
        Play("objects" + ids +
             "\naction CopyMirror\nset Copy/mirror x0 6000\nset Copy/mirror y0 0\nset Copy/mirror angle 90\n"
             "push Copy/mirror dia_copy_mirror_apply\npush Copy/mirror dia_copy_mirror_ok");
    }
    // How far each bolt is from the nearer end of each member, and beside the line along which that was drawn.
    static std::multiset<std::string> Edges() {
        // A multiset, because equal distances occur more than once and the order in which bolts
        // and parts are stored shouldn't matter.
        std::multiset<std::string> edges;
        for (const int id : Db().Ids(DB_SCREW)) {
            const auto& bolts = *Db().Get<db_bolt_s>(id);
            for (const int part : bolts.parts) {
                // Plates have no member axis to measure along, so just the bars that a bolt group
                // holds are counted.
                if (models().IsPlate(part)) continue;
                const Vector_c a = models().GetAxisPoints(part).front(), b = models().GetAxisPoints(part).back(), x = Normalised(b - a);
                for (const Vector_c& p : model::objects::BoltPoints(bolts)) {
                    // The bolt is projected onto the axis to get its distance from the start, and
                    // the smaller of that and the rest of the length counts. A bolt 35 from the
                    // end of a brace reads "35.0, 0.0". Beyond 500 the exact distance is dropped,
                    // as it changes rightly when a member gets longer.
                    const double along = Dot(p - a, x), beside = Distance(p, a + x * along), end = std::min(along, Distance(a, b) - along);
                    edges.insert(end > 500 ? tools::FormatText("within, %.1f", beside) : tools::FormatText("%.1f, %.1f", end, beside));
                }
            }
        }
        return edges;
    }
};

}  // namespace

TEST_F(JointsByHand, KeepTheirDistancesFromEndsAndEdgesInAnotherBayOrStorey) {
    Type("x", "0 6000 6000");
    Type("z", "0 4000");
    Columns("HEA200", 0, 4000, "0,0 6000,0 12000,0");
    Beams("GIRDER", "HEA200", "0,0,4000 6000,0,4000 6000,0,4000 12000,0,4000");
    const int girder = Last(), rising = Brace("200,0,300", "5800,0,3700"), falling = Brace("5800,0,300", "200,0,3700", "Behind");
    // The diagonals cross at (3000, 2000), and the rising one has the direction (5600, 3400) /
    // 6551 = (0.8548, 0.519). Starting 35 before the crossing makes up for the 35 that Bolt adds,
    // so the single bolt sits exactly where they cross.
    Bolt({rising, falling}, {3000 - 35 * 0.8548, 0, 2000 - 35 * 0.519}, {5800, 0, 3700}, "0");
    const int gusset = Gusset(8810, 3560, 9190, 3810), left = Brace("6200,0,300", "8900,0,3700"),
              right = Brace("11800,0,300", "9100,0,3700");
    Bolt({gusset, left}, {8900, 0, 3700}, {6200, 0, 300});
    Bolt({gusset, right}, {9100, 0, 3700}, {11800, 0, 300});
    Weld(girder, gusset);

    // The bolt at the crossing counts once for each diagonal, which makes the two "within". The
    // two braces at the gusset have a bolt at 35 and one at 85 each.
    const std::multiset<std::string> drawn{"within, 0.0", "within, 0.0", "35.0, 0.0", "35.0, 0.0", "85.0, 0.0", "85.0, 0.0"};
    ASSERT_EQ(Edges(), drawn);
    Type("x", "0 7500 7500");
    EXPECT_EQ(Edges(), drawn);
    Type("z", "0 5000");
    EXPECT_EQ(Edges(), drawn);
    // Going back to the first grid must restore the geometry as well. Otherwise small errors could
    // add up with each change.
    Type("x", "0 6000 6000");
    Type("z", "0 4000");
    EXPECT_EQ(Edges(), drawn);
    EXPECT_NEAR(models().GetAxisPoints(left).back().x, 8900, 0.01);

    // In a bay of 14000 the braces lie much flatter. Their own end distances still hold, so what
    // is told of bolts here concerns the gusset, which Edges leaves out.
    const std::string told = Type("x", "0 6000 14000");
    EXPECT_EQ(Edges(), drawn);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Bolts miss a part now, or come too near to its edge: 2", told);
}

TEST_F(JointsByHand, OfRailsThatLapKeepTheirLapInALongerBay) {
    Type("x", "0 6000");
    Columns("HEA200", 0, 4000, "0,0 6000,0");
    const int first = Brace("100,0,2000", "3100,0,2000"), last = Brace("2900,0,2000", "5900,0,2000", "Behind");
    // The rails lap from 2900 to 3100. The bolts sit at 2935 and 3065, which is 165 and 35 from
    // the end of the first rail, and 35 and 165 from the start of the last.
    Bolt({first, last}, {2900, 0, 2000}, {3100, 0, 2000}, "130");
    const std::multiset<std::string> drawn = Edges();
    EXPECT_EQ(drawn, (std::multiset<std::string>{"165.0, 0.0", "165.0, 0.0", "35.0, 0.0", "35.0, 0.0"}));
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Bolts miss", Type("x", "0 7500"));
    EXPECT_EQ(Edges(), drawn);
}

TEST_F(JointsByHand, TurnWithTheirRafter) {
    Type("x", "0 8000");
    Columns("HEA200", 0, 4000, "0,0 8000,0");
    Beams("RAFTER", "HEA140", "0,0,4600 8000,0,6200");
    const int rafter = Last(), gusset = Gusset(3700, 5050, 4100, 5270), strut = Brace("2100,0,4200", "3900,0,5200");
    // The second plate hangs on the first and not on the rafter, so it shows whether the turn is
    // passed on through a chain of welds.
    const int onGusset = Gusset(3700, 4900, 4100, 5050);
    Weld(rafter, gusset);
    Weld(gusset, onGusset);
    Bolt({gusset, strut}, {3900, 0, 5200}, {2100, 0, 4200});
    const auto belowRafter = [&] {
        const std::vector<Vector_c> axis = models().GetAxisPoints(rafter);
        std::multiset<long> all;
        for (const int plate : {gusset, onGusset})
            for (const db_corner_s& corner : Db().Get<db_part_s>(plate)->contour)
                all.insert(std::lround(geometry::Length(geometry::Cross(corner.p - axis[0], Normalised(axis[1] - axis[0])))));
        return all;
    };
    const std::multiset<long> drawn = belowRafter();
    for (const char* bay : {"0 12000", "0 8000"}) {
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Bolts miss", Type("x", bay));
        EXPECT_EQ(belowRafter(), drawn);
        EXPECT_EQ(Edges(), (std::multiset<std::string>{"35.0, 0.0", "85.0, 0.0"}));
    }
}

TEST_F(JointsByHand, OfTreadsStayInTheirHolesWhenTheStringerGetsSteeper) {  // these are bought punched
    Type("z", "0 3600");
    Beams("STRINGER", "UPN200", "0,0,0 5400,0,3600");
    const int stringer = Last();
    Beams("TREAD", "PL8*70", "2600,40,1780 2850,40,1780 4900,40,3313 5150,40,3313");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The tread is named first, since inTreads takes the first part of a group as its reference.
    // The bolts sit at 2675 and 2775, which is 75 and 175 from the tread's start at 2600.
    Bolt({parts[1], stringer}, {2640, 0, 1780}, {2800, 0, 1780}, "100");
    Bolt({parts[2], stringer}, {4940, 0, 3313}, {5100, 0, 3313}, "100");
    const auto inTreads = [&] {
        std::vector<long> places;
        for (const int id : Db().Ids(DB_SCREW)) {
            const auto& bolts = *Db().Get<db_bolt_s>(id);
            const Vector_c from = models().GetAxisPoints(bolts.parts[0]).front();
            // Offsets are kept in tenths of a millimetre, in x and z. Two groups of two bolts with
            // two values each make the eight that are expected below.
            for (const Vector_c& p : model::objects::BoltPoints(bolts))
                for (const double value : {p.x - from.x, p.z - from.z}) places.push_back(std::lround(value * 10));
        }
        return places;
    };
    const std::vector<long> drawn = inTreads();
    ASSERT_EQ(drawn.size(), 8u);
    Type("z", "0 3750");
    // Proves that the stringer did follow the new level. Without this, unchanged bolts would also
    // pass if nothing had moved at all.
    EXPECT_NEAR(models().GetAxisPoints(stringer).back().z, 3750, 0.01);
    EXPECT_EQ(inTreads(), drawn);
}

TEST_F(JointsByHand, HoldADiagonalThatNeedsNoSecondGussetAtTheColumnBesideIt) {
    Columns("HEA240", 0, 6000, "0,0");
    Beams("CHORD", "HEA140", "0,0,6000 6000,0,6000");
    const int chord = Last(), diagonal = Brace("168,0,5808", "1856,0,4542"), gusset = Gusset(130, 5692, 340, 5867);
    Bolt({gusset, diagonal}, {168, 0, 5808}, {1856, 0, 4542});
    Weld(chord, gusset);
    Connect();
    // The diagonal ends close to the column but is already held by the gusset under the chord. One
    // component may come, for the chord, and the five parts are column, chord, diagonal, gusset
    // and the new end plate.
    EXPECT_EQ(Components().size(), 1u) << "the chord at the column";
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 5u) << "with its end plate";
}

TEST_F(JointsByHand, HoldARailOnAFlatCleatThatNeedsNoEndPlate) {
    Columns("HEA260", 0, 4000, "0,0");
    const int column = Last();
    Play("action PartProperties\nset part_attrib rotation Front\nset part_attrib position_plane Left\npush part_attrib ok");
    Beams("RAIL", "UPN120", "135,76,1000 5000,76,1000");
    const int rail = Last();
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL10\nset contour_plate_dialog position_depth Front\n"
        "push contour_plate_dialog ok\naction CreateContourPlate");
    ConnectedSteel::Type("125,30,1000 290,30,1000 290,180,1000 125,180,1000 125,30,1000");
    const int cleat = Last();
    Weld(column, cleat);
    // The bolts sit at x = 205 and 255, within the cleat that reaches from 125 to 290. As the
    // cleat is welded to the column, the rail counts as connected and no joint may be added.
    Bolt({cleat, rail}, {170, 136, 1000}, {290, 136, 1000});
    Connect();
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), 0u);
}

TEST_F(JointsByHand, ComeWithTheirWeldsAndBoltsToTheOtherHalfOfATruss) {
    Beams("CHORD", "HEA140", "0,0,4500 12000,0,4500");
    const int chord = Last();
    Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib value_position_depth 5\npush part_attrib ok");
    Beams("POST", "L70*70*7", "4000,0,4516 4000,0,5851 8000,0,4516 8000,0,5851");  // the legs of both on the same side
    const int post = productmodel::Structural().ObjectIds(DB_PART)[1], gusset = Gusset(3730, 4500, 4060, 4675);
    Weld(chord, gusset);
    Bolt({gusset, post}, {4000, 0, 4516}, {4000, 0, 5851});
    // The gusset and its bolts are selected, but not the weld. A mirrored post already stands at x
    // = 8000, so the bolts find their part there, and the weld must come along to tie the copy to
    // the same chord.
    Mirror({gusset, Db().Ids(DB_SCREW)[0]});
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_EQ(models().GetAssemblyOf(Last()), models().GetAssemblyOf(chord));

    // At y = 2000 there is no chord, so the weld can't be copied, and the user must be told that
    // by name.
    const std::string told = Told("objects " + std::to_string(gusset) +
                                  "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dy 2000\npush Copy dia_copy_apply\n"
                                  "push Copy dia_copy_ok");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "nothing that they could join: Weld", told);
}

// An angle at the edge of a slab, which goes on round its end: anchors and studs hold it whether or not the slab was picked, but only where
// they end in that.
TEST_F(JointsByHand, AnchorsAndStudsHoldTheConcreteInWhichTheyEnd) {
    // The pick ends with its own line break, so it can be put into the script below or left out as
    // an empty text without disturbing the lines round it.
    const std::string slab = "pick \"View_02 window_1\" 4000 2500 0\n";
    const struct {
        std::string standard, rotation, picked;
        // Whether the bolts end in the slab. Anchors do so with "Below" and studs with "Top"; the
        // opposite rotation sends either away from the concrete.
        bool isRight;
    } ways[] = {{"Anchor-8.8", "Below", slab, true},
                {"Anchor-8.8", "Below", "", true},
                {"Anchor-8.8", "Top", slab, false},
                {"13918-SD1", "Top", slab, true},
                {"13918-SD1", "Below", slab, false}};
    for (const auto& [standard, rotation, picked, isRight] : ways) {
        const std::string way = standard + ' ' + rotation + (picked.empty() ? " alone" : "");
        system.NewModel(way);
        Play(
            "action ConcreteSlabProperties\nset diaConcreteSlab profile 500\nset diaConcreteSlab position_depth Behind\n"
            "push diaConcreteSlab ok\naction CreateConcreteSlab");
        // The slab has its edge at x = 3000 up to y = 4000, then widens to x = 2000. The angle
        // runs along the first stretch and ends where the slab goes on round it.
        ConnectedSteel::Type("3000,0 5000,0 5000,5000 2000,5000 2000,4000 3000,4000 3000,0");
        Play("action PartProperties\nset part_attrib position_plane Left\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("EDGE", "L80*80*8", "3000,1000,0 3000,4000,0");
        // The first bolt comes 500 after the start at y = 1000, and "4*500" adds four more, so
        // they stand from y = 1500 to 3500, all within the length of the angle.
        Play("view3d 0 90\naction BoltProperties\nset screw_attrib sp_standard " + standard +
             "\nset screw_attrib sp_size 16\nset screw_attrib sp_distx \"4*500\"\nset screw_attrib sp_disty 0\nset screw_attrib "
             "sp_rotation " +
             rotation + "\nset screw_attrib sp_dx1 500\nset screw_attrib sp_perflen 100\npush screw_attrib ok\naction CreateBolts\n" +
             "pick \"View_02 window_1\" 2960 2500 -72\n" + picked + "pick \"View_02 window_1\" 0 0 0 2\nkeyin 3000,1000,-40");
        // The log is on just for the last point, the one that places the bolts, so that its
        // message isn't mixed up with those of the earlier steps.
        const std::string placed = Told("log on\nkeyin 3000,4000,-40\nlog off");
        EXPECT_EQ(placed.find("nor end in them") == placed.npos, isRight) << way << placed;
        const std::string connected = Told("action Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect");
        // Placing and connecting must come to the same verdict. Both compare the absence of a
        // complaint with isRight, so a missing warning fails as surely as a needless one.
        EXPECT_EQ(connected.find("Nothing holds these on the concrete") == connected.npos, isRight) << way << connected;
        Play("push diaAutoConnection close");
    }
}

TEST_F(JointsByHand, OfAStakeInItsSocketStayAsTheyAre) {
    const struct {
        double gap;  // above the beam on which the socket stands
        bool isPinned;
    } stakes[] = {{0, true}, {10, true}, {40, true}, {10, false}};
    for (const auto& [gap, isPinned] : stakes) {
        const std::string what = tools::FormatText("%g %s", gap, isPinned ? "pinned" : "loose");
        system.NewModel(what);
        LieInTheMiddle();
        Beams("BEAM", "RHS120*80*5", "0,0,600 1000,0,600");
        const int beam = Last();
        // The beam is 120 high about z = 600, so its top and the foot of the socket are both at
        // 660. The stake starts the gap higher, inside the socket.
        Beams("SOCKET", "CHS76.1*5", "500,0,660 500,0,960");
        const int socket = Last();
        Beams("STAKE", "CHS60.3*4", tools::FormatText("500,0,%g 500,0,2170", 660 + gap));
        const int stake = Last();
        // Bolt adds 35 to 465, which puts the pin at x = 500, on the common axis of socket and
        // stake.
        if (isPinned) Bolt({socket, stake}, {465, 0, 900}, {600, 0, 900}, "0");
        const std::string told =
            Told("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        // The stake was drawn from 660 + gap to 2170, so this is its length unchanged: pinned or
        // not, it must not be stretched down to the beam. It also stays an assembly of its own,
        // and is named just when no pin holds it.
        EXPECT_NEAR(models().GetLength(stake), 1510 - gap, 0.01) << what;
        EXPECT_EQ(models().GetAssemblyOf(socket), models().GetAssemblyOf(beam)) << what;
        EXPECT_NE(models().GetAssemblyOf(stake), models().GetAssemblyOf(beam)) << what;
        EXPECT_EQ(told.find("STAKE") == told.npos, isPinned) << what << told;
    }
}

TEST_F(JointsByHand, DontExcuseAFlatThatStandsInItsPost) {  // as the sheets of purlins may that lap
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Middle\npush part_attrib ok");
    Beams("POST", "PL20*60", "0,0,0 0,0,1000");
    // The bolts point along x. With the thicknesses that way, the stile reaches from 5 to 13 and
    // the post to 10, so they share 5 mm. The bolts through both must not silence that clash.
    Beams("STILE", "PL8*40", "9,0,50 9,0,950");
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 12;
    bolts.hole = 14;
    bolts.distX = "700";
    bolts.distY = "0";
    bolts.shape = model::objects::BOLTS_IN_ARRAY;
    bolts.up = {1, 0, 0};
    ASSERT_GT(models().CreateBolts(bolts, Db().Ids(DB_PART), {10, 0, 150}, {10, 0, 1000}), 0);
    EXPECT_NE(Clashes(), "");
}

TEST_F(JointsByHand, AreNamedWhenTheirHolesComeTooNearToAnEdge) {
    Play("action PartProperties\nset part_attrib position_depth Middle\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("PLATE", "PL5*160", "0,0,0 400,0,0 100,0,5 500,0,5");
    const Ids_t plates = Db().Ids(DB_PART);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 12;
    bolts.hole = 14;
    bolts.distX = "80";
    bolts.distY = "0";
    bolts.shape = model::objects::BOLTS_IN_ARRAY;
    bolts.up = {0, 0, 1};
    // The bolts sit at y = -30 and 50. The plates are 160 wide, so the edge is at 80 and the
    // nearer bolt has 30 left.
    ASSERT_GT(models().CreateBolts(bolts, plates, {250, -30, 0}, {250, 50, 0}), 0);
    const std::string select = "objects " + std::to_string(Db().Ids(DB_SCREW).front());
    // The dialog first gets the values of the selected bolts, so that modify changes the distance
    // and nothing else.
    const auto space = [&select](const std::string& distance) {
        return select + "\naction BoltProperties\npush screw_attrib get\nset screw_attrib sp_distx " + distance +
               "\npush screw_attrib modify\npush screw_attrib cancel";
    };
    const auto move = [&select](const std::string& way) {
        return select + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy " + way +
               "\npush Move dia_move_apply\npush Move dia_move_ok";
    };
    // Each change starts from the result of the one before, so the order matters. A distance of
    // 100 puts a bolt at y = 70, 10 from the edge, and 80 brings it back. A move by 20 leads to
    // the same 70, and -20 undoes it. The count of 2 stands for the two plates.
    const struct {
        std::string change;
        const char* told;
    } changes[] = {{space("100"), "too near to the edge of these parts: 2"},
                   {space("80"), ""},
                   {move("20"), "come too near to its edge: 2"},
                   {move("-20"), ""}};
    for (const auto& [change, expected] : changes) {
        const std::string told = Told(change);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, expected, told) << change;
        // An empty text is found in anything, so the check above passes by itself for the harmless
        // changes. This one makes sure that they give no warning.
        EXPECT_EQ(told.find("too near") == told.npos, !*expected) << change << told;
    }
}

TEST_F(JointsByHand, AreNamedWhereFlatWashersLieOnTheSlopeOfAChannel) {
    LieInTheMiddle();
    Beams("CHANNEL", "UPN300", "0,0,0 1000,0,0");
    const int channel = Last();
    // The flange of the channel ends at z = 150, and the foot, 12 thick about 156, lies on it from
    // 150 to 162.
    Beams("FOOT", "PL12*100", "400,0,156 600,0,156");
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 12;
    bolts.hole = 14;
    bolts.distX = "100";
    bolts.distY = "0";
    bolts.shape = model::objects::BOLTS_IN_ARRAY;
    bolts.up = {0, 0, 1};
    const int group = models().CreateBolts(bolts, {channel, Last()}, {450, 0, 150}, {550, 0, 150});
    ASSERT_GT(group, 0);
    // The values must be empty or end with a line break, since the next command follows directly.
    // With empty values the bolts are modified without a change, which still has to bring the
    // message.
    const auto choose = [group](const std::string& values) {
        return "objects " + std::to_string(group) + "\naction BoltProperties\npush screw_attrib get\n" + values +
               "push screw_attrib modify\npush screw_attrib cancel";
    };
    constexpr const char* told = "no bevelled washers";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, told, Told(choose("")));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, told, Told(choose("set screw_attrib sp_standard 7990-U\n")));
    // Here both washers are switched on, and the message must go. Another standard alone, as in
    // the check before, isn't enough.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, told, Told(choose("set screw_attrib sp_wash1 1\nset screw_attrib sp_wash2 1\n")));
}

TEST_F(JointsByHand, TellOfCurvesThatTheValuesOfAStraightPartTakeAway) {
    Play("action CreateCurvedBeam\nkeyin 9000,0,3000\nkeyin 10000,3000,3000\nkeyin 9000,6000,3000\naction Interrupt");
    const int curved = Last();
    Beams("STRAIGHT", "IPE300", "0,0,3000 0,6000,3000");
    const std::string both = "objects " + std::to_string(Last()) + ' ' + std::to_string(curved) +
                             "\naction PartProperties\npush part_attrib get\n",
                      modify = "push part_attrib modify\npush part_attrib cancel";
    // With the radius switched off, modify leaves the curve alone. This has to run first, because
    // the next line applies the radius field as well and makes the curved beam straight.
    EXPECT_EQ(Told(both + "set part_attrib radius_enable 0\n" + modify).find("Curved parts"), std::string::npos);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Curved parts that are straight now, as the dialog has no radius: 1", Told(both + modify));
}

TEST_F(JointsByHand, HoldBracketsThatRiseWithTheirRakerAndSoDoTheSeatsOnThem) {
    Type("x", "0 4000");
    Type("z", "0 2300");
    LieInTheMiddle();
    Beams("RAKER", "RHS100*50*4", "!0,0,300 !4000,0,2300");
    const int raker = Last();
    Ids_t brackets;
    for (const int x : {200, 1000, 1800, 2600}) {
        // The raker's axis is at 300 + x / 2, so the top of a bracket lies 100 above it: at x =
        // 1000 the axis is at 800 and the top at 900.
        const int top = 500 + x / 2 - 100;
        if (x == 1000) {
            brackets.push_back(Gusset(x - 80, top - 140, x + 80, top));
        } else if (x == 1800) {
            Beams("BRACKET", "L60*60*6", tools::FormatText("!%d,30,%d !%d,30,%d", x - 100, top - 30, x + 100, top - 30));
            brackets.push_back(Last());
        } else {
            Play("action PartProperties\nset part_attrib profile PL5*160\nset part_attrib rotation Front\npush part_attrib ok");
            Play("action CreatePolybeam");
            for (const auto& [y, z] : {std::pair(28, top - 160), {28, top - 3}, {118, top - 3}, {118, top - 3}})
                Play(tools::FormatText("keyin !%d,%d,%d", x, y, z));
            // The rotation is set back to Top, because the seat made next would otherwise take
            // over the one meant for the bent plate.
            Play("action Interrupt\naction PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
            brackets.push_back(Last());
        }
        Weld(raker, brackets.back());
        // The seat is 40 thick and centred 20 above the bracket, so it rests on it. It has no weld
        // and can follow just because it lies there.
        Beams("SEAT", "PL40*250", tools::FormatText("!%d,0,%d !%d,1500,%d", x, top + 20, x, top + 20));
        brackets.push_back(Last());
    }
    const auto heights = [&brackets] {
        std::vector<long> found;
        for (const int id : brackets) {
            geometry::Extrema_c box;
            constexpr int global = 3;
            EXPECT_TRUE(models().GetExtrema(id, global, box));
            found.push_back(std::lround(box.max.z));
        }
        return found;
    };
    const std::vector<long> drawn = heights();
    std::vector<long> risen = drawn;
    // Raising the upper end by 200 over a length of 4000 lifts the raker by x / 20: 10, 50, 90 and
    // 130 at the four places. The list holds bracket and seat in turn, so i / 2 gives both of a
    // pair the same rise.
    for (size_t i = 0; i < risen.size(); ++i) risen[i] += std::vector<long>{10, 50, 90, 130}[i / 2];
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Parts that lay side by side", Type("z", "0 2500"));
    EXPECT_EQ(heights(), risen);
    Type("z", "0 2300");
    EXPECT_EQ(heights(), drawn);
}

TEST_F(JointsByHand, HoldAPipeThatStaysOnItsBracketsAlongASteeperRafter) {
    Type("x", "0 8000");
    Type("z", "0 4000 1000");
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "!0,0,4000 !8000,0,5000");
    const int rafter = Last();
    Beams("PIPE", "CHS88.9*4", "!1000,300,4201.5 !7000,300,4951.5");
    const int pipe = Last();
    for (const int x : {2000, 4000, 6000}) {
        // The rafter climbs 1 in 8, so each stub starts on its axis: x = 2000 gives z = 4250. The
        // divisions leave no remainder for these three places.
        const int z = 4000 + x / 8;
        Beams("STUB", "RHS60*60*4", tools::FormatText("!%d,4,%d !%d,900,%d", x, z, x, z));
        Weld(rafter, Last());
        Weld(pipe, Last());
    }
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Parts that lay side by side", Type("z", "0 4000 1800"));
    const std::vector<Vector_c> ends = models().GetAxisPoints(pipe);
    // The rafter's axis is now at 4225 for x = 1000 and at 5575 for x = 7000, so the pipe lies
    // 80.3 above it at both ends. It was drawn 76.5 above, and on a steeper slope it needs more
    // height to clear the stubs.
    EXPECT_NEAR(ends[0].z, 4305.3, 0.5) << "a little higher above their edges";
    EXPECT_NEAR(ends[1].z, 5655.3, 0.5);
}

TEST_F(JointsByHand, HoldTheLevelLengthsOfAStringerWhichStayOnTheirLevels) {
    Type("x", "0 8000");
    Type("z", "0 4000 4000");
    Ids_t lengths;
    for (const char* const line : {"!0,0,4000 !500,0,4000", "!500,0,4000 !7700,0,8000", "!7700,0,8000 !8000,0,8000"}) {
        Beams("STRINGER", "UPE200", line);
        lengths.push_back(Last());
    }
    // The sloping length in the middle is the main part of both welds, yet its level neighbours
    // must not tilt with it.
    Weld(lengths[1], lengths[0]);
    Weld(lengths[1], lengths[2]);
    // The last height is the one drawn at first, so the round ends with the way back.
    for (const long top : {9000, 8250, 8000}) {
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Parts that lay side by side", Type("z", "0 4000 " + std::to_string(top - 4000)));
        std::vector<long> heights;
        for (const int id : lengths)
            for (const Vector_c& end : models().GetAxisPoints(id)) heights.push_back(std::lround(end.z));
        // Two ends for each length, from the bottom up: the lower one stays at 4000, the middle
        // one climbs from there to the new level, and the upper one lies wholly on it.
        EXPECT_EQ(heights, (std::vector<long>{4000, 4000, 4000, top, top, top}));
    }
}

TEST_F(JointsByHand, InContourPlatesKeepTheDistanceOfAnEndFromEachEdge) {
    std::string plates = "action ContourPlateProperties\nset contour_plate_dialog profile PL10\npush contour_plate_dialog ok\n";
    for (const std::string z : {",0", ",10"})
        plates += "action CreateContourPlate\nkeyin 0,0" + z + "\nkeyin 200,0" + z + "\nkeyin 200,40" + z + "\nkeyin 0,40" + z +
                  "\nkeyin 0,0" + z + "\naction Interrupt\n";
    Play(plates);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 12;
    bolts.hole = 14;
    bolts.distX = "80";
    bolts.distY = "0";
    bolts.shape = model::objects::BOLTS_IN_ARRAY;
    bolts.up = {0, 0, 1};
    ASSERT_GT(models().CreateBolts(bolts, Db().Ids(DB_PART), {60, 20, 0}, {200, 20, 0}), 0);
    const std::string move = "objects " + std::to_string(Db().Ids(DB_SCREW).front()) +
                             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy ",
                      apply = "\npush Move dia_move_apply\npush Move dia_move_ok";
    // The plates are 40 wide with the bolts in the middle at y = 20. A move by 3 leaves 17 to the
    // edge, just over 1.2 times the hole of 14, which is 16.8. The second move adds 1 to that and
    // leaves 16, which is too little in both plates.
    EXPECT_EQ(Told(move + "3" + apply).find("too near"), std::string::npos) << "17 mm, which is 1.2 diameters";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "come too near to its edge: 2", Told(move + "1" + apply));
}
