// What is cut out of a part stays at its edges when that changes late: by hand, by its dialog, by the grid.

#include <gtest/gtest.h>

#include <ostream>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Plays scripted modelling sessions as text commands, changes a part by hand, through its dialog
// or through the grid, and checks that cuts and holes keep their place relative to the part's
// edges. The free functions build the scripts, cases() pairs each model with a change and two
// expected cut volumes, and EdgeCuts runs those pairs. The fixtures after it cover changes with an
// unclear outcome, where a message must name what could not follow, and holes, whose places are
// mostly compared as text. Loops over several changes of one model take each back with Undo before
// the next.
struct Case_s {
    const char* what;
    std::string made;  // with its cut
    std::string change;
    double before, after;  // cm³ that are cut away
};
// gtest prints a failing parameter through this operator, so the report shows the sentence, while
// the name of the test has just its number.
std::ostream& operator<<(std::ostream& out, const Case_s& one) { return out << one.what; }

class EdgeCuts : public Steps, public testing::WithParamInterface<Case_s> {
protected:
    // Sums gross minus net volume over the parts in the model. Because it is one total, material
    // lost in one place and gained in another would cancel out, so the cases are chosen to make a
    // misplaced cut change the sum.
    static double TakenAway() {
        double all = 0;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            for (const auto& [field, sign] : {std::pair("VOLUME_GROSS", 1e-3), std::pair("VOLUME_NET", -1e-3)}) {
                // Starts out holding a double, the alternative that std::get asks for below;
                // another one would make it throw.
                model::store::Value_t volume = 0.0;
                // EXPECT and not ASSERT, because gtest's fatal assertions need a function that
                // returns void.
                EXPECT_TRUE(models().GetReportValue(id, field, volume));
                all += std::get<double>(volume) * sign;
            }
        return all;
    }
};

// The closing Interrupt ends the running command, so that the next action doesn't take further
// places as its own.
std::string typed(const std::vector<std::string>& places) {
    std::string lines;
    for (const std::string& place : places) lines += "keyin " + place + '\n';
    return lines + "action Interrupt\n";
}

// Relies on the naming of the commands: "Column" gives both ColumnProperties and CreateColumn. The
// values have to be confirmed with ok before the create command starts, since the new object takes
// them from the dialog.
std::string made(const std::string& action, const std::string& dialog, const std::vector<std::string>& values,
                 const std::vector<std::string>& places) {
    std::string lines = "action " + action + "Properties\n";
    for (const std::string& value : values) lines += "set " + dialog + ' ' + value + '\n';
    return lines + "push " + dialog + " ok\naction Create" + action + '\n' + typed(places);
}

// Beam, Polybeam and CurvedBeam share the dialog of PartProperties, so only the create command
// differs. Middle in plane and depth centres the profile on its line, on which the picks and
// volumes below depend: a plate 1200 wide reaches from -600 to 600 in y.
std::string steel(const std::string& action, const std::string& profile, const std::vector<std::string>& places) {
    const std::string values = "action PartProperties\nset part_attrib profile " + profile +
                               "\nset part_attrib position_plane Middle\nset part_attrib position_depth Middle\npush part_attrib ok\n";
    return values + "action Create" + action + '\n' + typed(places);
}

// Seen along an axis of the model: the corners by the two others.
std::string cut(const std::string& pick, char axis, std::vector<std::string> corners) {
    // Turns the work plane so that the two typed coordinates are y,z for axis x, x,z for axis y
    // and x,y for axis z. Afterwards the plane is set back to x and y, or later input would land
    // in the turned one.
    const std::string x = axis == 'x' ? "!0,1000,0" : "!1000,0,0", y = axis == 'z' ? "!0,1000,0" : "!0,0,1000";
    // Repeats the first corner to close the polygon. The vector is passed by value, so the
    // caller's list stays as it was.
    corners.push_back(corners.front());
    return "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin " + x + "\nkeyin " + y +
           "\naction CutWithPolygon\npick \"View_01 window_1\" " + pick + '\n' + typed(corners) +
           "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0\n";
}

// The first pick takes the part and the later ones the points of it that are to move, so a beam
// picked with its end gets longer instead of shifting as a whole. Clearing the selection first
// keeps earlier selected objects out of the move, and clearing the dialog leaves just the one
// component given in "by".
std::string moved(const std::vector<std::string>& picks, const std::string& by) {
    std::string lines = "action UnselectAll\nview3d -20 40\n";
    for (const std::string& pick : picks) lines += "pick \"View_02 window_1\" " + pick + '\n';
    return lines + "action MoveTranslate\npush Move dia_move_clear\nset Move " + by + "\npush Move dia_move_apply\npush Move dia_move_ok\n";
}

// Needs the grid and its dialog from an earlier CreateGrid. Coordinates are spacings: "0 6500
// 4*6000" puts the second line at 6500 and four more 6000 apart. The answer is given ahead of the
// push that brings up the question.
std::string grid(const std::string& coordinates) {
    return "set dia_grid_dialog dia_grid_" + coordinates + "\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n";
}

// Changes the profile of everything selected in the model. The action and the dialog have to
// belong together, so a caller that passes ConcretePanel must pass diaConcretePanel too.
std::string profile(const std::string& name, const std::string& action = "Part", const std::string& dialog = "part_attrib") {
    return "action SelectAll\naction " + action + "Properties\npush " + dialog + " all_values\nset " + dialog + " profile_enable 1\nset " +
           dialog + " profile " + name + "\npush " + dialog + " modify\npush " + dialog + " cancel\n";
}

// Runs while gtest registers the tests, before a fixture exists, so it may build strings but not
// touch the model.
std::vector<Case_s> cases() {
    // An HEA300 is 290 high, so around z 3600 its top lies at 3745 and the pick at 3740 hits the
    // upper flange.
    const std::string beam = steel("Beam", "HEA300", {"!0,0,3600", "!6000,0,3600"}), onBeam = "3000 0 3740";
    // The cope takes 100 of the length and 45 of the depth, from 3700 to 3745. An HEA400 has its
    // top at 3795, so the same depth then starts at 3750 and cuts 630.4 out of the thicker flange.
    // The second cut runs along the whole beam, so its volume grows with the length: 10978.2 *
    // 6500 / 6000 = 11893.0.
    const std::string coped = beam + cut(onBeam, 'y', {"5900,3700", "6100,3700", "6100,3800", "5900,3800"}),
                      narrowed = beam + cut(onBeam, 'x', {"20,3700", "200,3700", "200,3800", "20,3800"});
    // Comes in through the start and stops 300 before the other end. With 500 more length it has
    // to run over 6200 instead of 5700, and 20858.6 * 6200 / 5700 = 22688.3.
    const std::string trimmed = beam + cut(onBeam, 'z', {"-50,20", "5700,20", "5700,200", "-50,200"});
    // Takes one place, as bottom and top come from the dialog. A storey of 4000 instead of 3600
    // raises the cut volume to 10136.0 * 4000 / 3600 = 11262.2.
    const std::string column = made("Column", "column_attrib", {"profile HEA300", "bottom 0", "top 3600"}, {"!0,0,0"});
    // Two walls 400 high with a floor between them, the last place given twice. The notch takes
    // 100 x 100 x 6 from each wall, 120 cm³ in all. The slant is a triangle 240 wide at the top of
    // a wall; on a wall of 500 it widens to 300, which adds 27000 mm² * 6 = 162 cm³ to the 577.3.
    const std::string chute = steel("Polybeam", "PL6*1200", {"!0,0,400", "!0,0,0", "!500,0,0", "!500,0,400", "!500,0,400"}),
                      notched = chute + cut("0 0 200", 'x', {"500,300", "700,300", "700,500", "500,500"}),
                      slanted = chute + cut("0 0 200", 'x', {"300,500", "700,500", "700,0", "600,0"});
    // The same notch with the walls 6000 apart, so that the far one stands on a grid line and
    // moves with it.
    const std::string wide = steel("Polybeam", "PL6*1200", {"!0,0,400", "!0,0,0", "!6000,0,0", "!6000,0,400", "!6000,0,400"}) +
                             cut("0 0 200", 'x', {"500,300", "700,300", "700,500", "500,500"});
    // The outline ends on its first place again. With 8 of thickness the comb's cut of 800 x 100
    // makes 640 cm³; 200 more width must all go into the cut, 1000 x 100 x 8 = 800, so that the
    // teeth stay 100 wide.
    const std::string plate =
        made("ContourPlate", "contour_plate_dialog", {"profile PL8"}, {"!0,0,0", "!1000,0,0", "!1000,500,0", "!0,500,0", "!0,0,0"});
    const std::string cornerCut =
        "action CutWithLine\npick \"View_01 window_1\" 300 0 0\n" + typed({"!900,0,0", "!1000,100,0", "!1000,0,0"});
    // Lies from -100 to 100 in z. The rebate along its edge is 200 wide and 150 deep, so 6000 of
    // length give 180000 cm³ and 6500 give 195000.
    const std::string slab = made("ConcreteSlab", "diaConcreteSlab", {"profile 200", "position_depth Middle"},
                                  {"!0,0,0", "!6000,0,0", "!6000,4000,0", "!0,4000,0", "!0,0,0"});
    // Ends 300 before the far edge: 5700 * 400 * 200 makes 456000 cm³. Moving that edge by 200
    // gives 5900 and 472000, the wider bay 6200 and 496000.
    const std::string shortRebate = slab + cut("3000 0 0", 'z', {"-100,1800", "5700,1800", "5700,2200", "-100,2200"});
    // The gate reaches from the foot up to 2700: 2000 * 2700 * 200 makes 1080000 cm³. In a wall of
    // 3500 this must stay, since the gate belongs to the lower edge and not to the upper one.
    const std::string panel = made("ConcretePanel", "diaConcretePanel", {"profile 3000*200"}, {"!0,0,0", "!6000,0,0", "!6000,0,0"});
    // Both corners of the plate's right side are picked, so the side moves parallel to itself; for
    // the chute just the top of the wall at x 500 is.
    const std::string longer = moved({onBeam, "6000 0 3600"}, "dx 500"), higherWall = moved({"250 0 0", "500 0 400"}, "dz 100"),
                      widerPlate = moved({"300 250 0", "1000 0 0", "1000 500 0 1 4"}, "dx 200");
    // The line at x 6000 goes to 6500, and the level at 3600 goes to 4000.
    const std::string widerBay = grid("xcoord \"0 6500 4*6000\""), higherStorey = grid("zcoord \"0 4000 3600\"");
    return {
        {"a cope goes with its end", coped, longer, 478.1, 478.1},
        {"a cope goes with its end in a wider bay", coped, widerBay, 478.1, 478.1},
        {"a cope stays as deep under a higher flange", coped, profile("HEA400"), 478.1, 630.4},
        {"what runs along goes on to the end", narrowed, longer, 10978.2, 11893.0},
        {"what runs along goes on to the end in a wider bay", narrowed, widerBay, 10978.2, 11893.0},
        {"what runs nearly to the other end keeps its distance from that", trimmed, longer, 20858.6, 22688.3},
        {"and from the end through which it comes", trimmed, moved({onBeam, "0 0 3600"}, "dx -500"), 20858.6, 22688.3},
        {"also in a wider bay", trimmed, widerBay, 20858.6, 22688.3},
        {"a strip between both ends goes on to both", beam + cut(onBeam, 'z', {"400,20", "5600,20", "5600,200", "400,200"}), longer,
         19028.9, 20858.6},
        {"a comb keeps both its outer teeth", plate + cut("300 0 0", 'z', {"100,400", "900,400", "900,600", "100,600"}), widerPlate, 640,
         800},
        {"a column is as narrow all the way up", column + cut("0 0 1800", 'z', {"0,0", "200,0", "200,200", "0,200"}), higherStorey, 10136.0,
         11262.2},
        {"both walls keep their notch when one gets higher", notched, higherWall, 120, 120},
        {"a slant goes on up one wall, and stays on the other", slanted, higherWall, 577.3, 739.3},
        {"both walls keep their notch in a wider bay", wide, widerBay, 120, 120},
        {"notches stay at the edge of a wider blank", notched, profile("PL6*1400"), 120, 120},
        {"a notch goes with the edge of its plate", plate + cut("300 0 0", 'z', {"900,200", "1100,200", "1100,300", "900,300"}), widerPlate,
         80, 80},
        {"an opening goes with the edge beside which it lies", plate + cut("300 0 0", 'z', {"900,200", "980,200", "980,300", "900,300"}),
         moved({"300 250 0", "1000 0 0", "1000 500 0 1 4"}, "dx -60"), 64, 64},
        {"a notch goes with the edge of its slab", slab + cut("3000 0 0", 'z', {"5800,1800", "6100,1800", "6100,2200", "5800,2200"}),
         moved({"3000 1000 0", "6000 0 0", "6000 4000 0 1 4"}, "dx 200"), 16000, 16000},
        {"a rebate is as long as its slab", slab + cut("3000 0 0", 'x', {"3800,-100", "4100,-100", "4100,50", "3800,50"}), widerBay, 180000,
         195000},
        {"a rebate ends before the other edge of its slab", shortRebate, moved({"3000 1000 0", "6000 0 0", "6000 4000 0 1 4"}, "dx 200"),
         456000, 472000},
        {"also in a wider bay of that", shortRebate, widerBay, 456000, 496000},
        {"a gate is as high in a higher wall", panel + cut("3000 0 2900", 'y', {"2000,-100", "4000,-100", "4000,2700", "2000,2700"}),
         profile("3500*200", "ConcretePanel", "diaConcretePanel"), 1080000, 1080000},
        {"a notch stays at the end of its wall", panel + cut("3000 0 1500", 'y', {"5800,2800", "6100,2800", "6100,3100", "5800,3100"}),
         widerBay, 8000, 8000},
    };
}

}  // namespace

// The magnetic grid has to exist before the parts are made, since the grid cases count on the
// parts following it.
TEST_P(EdgeCuts, StayWithTheirEdges) {
    const Case_s& one = GetParam();
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" + one.made);
    // Proves first that the cut was made as planned; otherwise the volume after the change would
    // say nothing.
    EXPECT_NEAR(TakenAway(), one.before, 0.1);
    const std::string told = Told(one.change);
    EXPECT_NEAR(TakenAway(), one.after, 0.1);
    // These cuts can be placed without doubt, so no message may mention them.
    EXPECT_EQ(told.find("Cuts"), std::string::npos) << told;
}
// The sentences contain spaces, which gtest doesn't allow in test names, hence the index. A case
// added in the middle renumbers those after it.
INSTANTIATE_TEST_SUITE_P(All, EdgeCuts, testing::ValuesIn(cases()), [](const auto& one) { return std::to_string(one.index); });

class CutsInDoubt : public Steps {};

TEST_F(CutsInDoubt, AreNamed) {  // one corner of the floor goes down, and it slopes: the cut lay in it and in both walls
    // From z -50 to 50 the cut goes through the floor and 50 up each wall, so it touches three
    // legs of the chute at once.
    Play(steel("Polybeam", "PL6*1200", {"!0,0,400", "!0,0,0", "!500,0,0", "!500,0,400", "!500,0,400"}) +
         cut("0 0 200", 'x', {"500,-50", "700,-50", "700,50", "500,50"}));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Cuts don't lie in their part as before", Told(moved({"250 0 0", "0 0 0"}, "dz -100")));
}

TEST_F(CutsInDoubt, ThatRunOverMostOfABeamAreNamedWhenItGetsLonger) {
    // The cut stops 800 before the end. The beam that may be trimmed without a message leaves 300
    // there; here it is unclear whether the cut should grow along.
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
         steel("Beam", "HEA300", {"!0,0,3600", "!6000,0,3600"}) + cut("3000 0 3740", 'z', {"-50,20", "5200,20", "5200,200", "-50,200"}));
    // The move by hand and the wider bay lengthen the beam by the same 500, so both ways have to
    // give the same message.
    for (const std::string& change :
         {moved({"3000 0 3740", "6000 0 3600"}, "dx 500"), "action SelectAll\n" + grid("xcoord \"0 6500 4*6000\"")}) {
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Cuts don't lie in their part as before", Told(change));
        Play("action Undo");
    }
}

TEST_F(CutsInDoubt, OfACurvedBeamAreNamedWhenAWiderBayBendsItAnew) {
    // The arc rises 600 over 6000, a radius of 7800. With its end at 7000 it is a different curve,
    // so the part under the cut no longer has the shape it was cut for.
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
         steel("CurvedBeam", "HEA300", {"!0,0,3600", "!3000,0,4200", "!6000,0,3600"}) +
         cut("3000 0 4200", 'y', {"4400,4000", "4600,4000", "4600,4300", "4400,4300"}));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Cuts don't lie in their part as before",
                        Told("action SelectAll\n" + grid("xcoord \"0 7000 4*6000\"")));
}

class HolesByHand : public Steps {
protected:
    // Gives the holes as "x,y " rounded to whole millimetres, with a space after the last one too,
    // so the expected strings need that space. The order is that of the objects and of the points
    // within each; z is left out.
    static std::string Places() {
        std::string places;
        for (const int id : productmodel::Structural().ObjectIds(DB_SCREW))
            for (const Vector_c& p : model::objects::BoltPoints(*model::store::Db(model::store::DB_MODEL).Get<db_bolt_s>(id)))
                places += tools::FormatText("%.0f,%.0f ", p.x, p.y);
        return places;
    }
};

TEST_F(HolesByHand, KeepTheirDistanceFromTheEdgeBesideWhichTheyLie) {
    // The holes start at "first" and go on towards "direction" at the given distances: 300 from
    // 5950,100 towards 5950,400 gives a second hole at 5950,400. The last row lies beside both
    // ends, so neither following nor staying is plainly right; it stays, and a message has to say
    // so.
    struct {
        const char *first, *direction, *distances, *before, *after;  // in a plate of 6000 x 500 that gets 500 longer
        bool isNamed;
    } const cases[] = {
        {"!5950,100,0", "!5950,400,0", "300", "5950,100 5950,400 ", "6450,100 6450,400 ", false},
        {"!50,100,0", "!50,400,0", "300", "50,100 50,400 ", "50,100 50,400 ", false},
        {"!3000,50,0", "!3500,50,0", "200", "3000,50 3200,50 ", "3000,50 3200,50 ", false},
        {"!50,50,0", "!5950,50,0", "5900", "50,50 5950,50 ", "50,50 5950,50 ", true},  // or farther apart, or more of them?
    };
    const std::string byHand = moved({"3000 250 0", "6000 0 0", "6000 500 0 1 4"}, "dx 500"),
                      byGrid = "action SelectAll\n" + grid("xcoord \"0 6500 4*6000\"");
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
         made("ContourPlate", "contour_plate_dialog", {"profile PL8"}, {"!0,0,0", "!6000,0,0", "!6000,500,0", "!0,500,0", "!0,0,0"}));
    // Each row is tried with both changes on the same plate, so a round has to leave the plate as
    // it found it.
    for (const auto& one : cases)
        for (const std::string& change : {byHand, byGrid}) {
            Play("action BoltProperties\nset screw_attrib sp_bolt 0\nset screw_attrib sp_disty 0\nset screw_attrib sp_distx " +
                 std::string(one.distances) +
                 "\npush screw_attrib ok\naction CreateBolts\npick \"View_01 window_1\" 3000 0 0\npick \"View_01 window_1\" 0 0 0 2\n" +
                 typed({one.first, one.direction}));
            EXPECT_EQ(Places(), one.before);
            const std::string told = Told(change);
            EXPECT_EQ(Places(), one.after) << change;
            EXPECT_EQ(told.find("Holes have stayed") != std::string::npos, one.isNamed) << told;
            // Has to come before the deletion below, or Undo would bring back the holes instead of
            // the old plate.
            Play("action Undo");
            EXPECT_EQ(Places(), one.before);
            // Places() reads all the holes in the model, so the old group must go before the next
            // one is made.
            Play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_SCREW).front()) + "\naction DeleteSelected");
        }
}

TEST_F(HolesByHand, GoAlongWithTheEndOfABarUnlessTheyAreOneEvenRow) {
    // Distances are spacings, so "2*100" makes three holes. The holes of a joint at the end move
    // along, and one group may split: of "4*480 80" the last two, 80 apart, go to 6320 and 6400
    // while the other four stay. An even row such as "3*300" up to the end stays whole and is
    // named; "4*1000" ends 1500 before the end and needs no message.
    struct {
        const char *first, *distances, *before, *after;  // along 6000 that get 500 longer
        bool isNamed;
    } const cases[] = {
        {"!5700,0,0", "2*100", "5700,0 5800,0 5900,0 ", "6200,0 6300,0 6400,0 ", false},   // of a joint at that end
        {"!5420,0,0", "80 120", "5420,0 5500,0 5620,0 ", "5920,0 6000,0 6120,0 ", false},  // which reaches beyond what is near the end
        {"!100,0,0", "2900 2900", "100,0 3000,0 5900,0 ", "100,0 3000,0 6400,0 ", false},  // of both ends and the middle
        {"!5000,0,0", "3*300", "5000,0 5300,0 5600,0 5900,0 ", "5000,0 5300,0 5600,0 5900,0 ", true},
        {"!500,0,0", "4*1300", "500,0 1800,0 3100,0 4400,0 5700,0 ", "500,0 1800,0 3100,0 4400,0 5700,0 ", true},
        {"!500,0,0", "4*1000", "500,0 1500,0 2500,0 3500,0 4500,0 ", "500,0 1500,0 2500,0 3500,0 4500,0 ", false},  // far from it
        {"!3900,0,0", "200 400 200 400 200 400 200", "3900,0 4100,0 4500,0 4700,0 5100,0 5300,0 5700,0 5900,0 ",  // bearings with two each
         "3900,0 4100,0 4500,0 4700,0 5100,0 5300,0 5700,0 5900,0 ", true},
        {"!3900,0,0", "4*480 80", "3900,0 4380,0 4860,0 5340,0 5820,0 5900,0 ",  // and the holes of a joint
         "3900,0 4380,0 4860,0 5340,0 6320,0 6400,0 ", true},
    };
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
         steel("Beam", "HEA300", {"!0,0,0", "!6000,0,0"}));
    for (const auto& one : cases)
        for (const std::string& change :
             {moved({"3000 0 145", "6000 0 0"}, "dx 500"), "action SelectAll\n" + grid("xcoord \"0 6500 4*6000\"")}) {
            // The distances stand in quotes here because several of them contain spaces.
            Play("action BoltProperties\nset screw_attrib sp_bolt 0\nset screw_attrib sp_disty 0\nset screw_attrib sp_distx \"" +
                 std::string(one.distances) +
                 "\"\npush screw_attrib ok\naction CreateBolts\npick \"View_01 window_1\" 3000 0 0\npick \"View_01 window_1\" 0 0 0 2\n" +
                 typed({one.first, "!6000,0,0"}));
            EXPECT_EQ(Places(), one.before);
            const std::string told = Told(change);
            EXPECT_EQ(Places(), one.after) << change;
            EXPECT_EQ(told.find("Evenly spaced holes") != std::string::npos, one.isNamed) << told;
            Play("action Undo");
            Play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_SCREW).front()) + "\naction DeleteSelected");
        }
}

// Here the row consists of four groups of one hole each, so its evenness shows only when the
// groups are looked at together.
TEST_F(HolesByHand, AreOneEvenRowAlsoAsCopiesOfOne) {
    Play(steel("Beam", "HEA300", {"!0,0,0", "!6000,0,0"}) +
         "action BoltProperties\nset screw_attrib sp_bolt 0\nset screw_attrib sp_disty 0\nset screw_attrib sp_distx 0\npush screw_attrib "
         "ok\n"
         "action CreateBolts\npick \"View_01 window_1\" 3000 0 0\npick \"View_01 window_1\" 0 0 0 2\n" +
         typed({"!4400,0,0", "!6000,0,0"}));
    // Three copies of the hole at 4400, each 500 further, give 4900, 5400 and 5900.
    Play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_SCREW).front()) +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 500\nset Copy no_of_copies 3\npush Copy dia_copy_apply\npush Copy "
         "dia_copy_ok");
    const std::string before = Places();
    EXPECT_EQ(before, "4400,0 4900,0 5400,0 5900,0 ");
    // The grid is created only for the second change, so the move by hand runs without one.
    for (const std::string& change :
         {moved({"3000 0 145", "6000 0 0"}, "dx 500"),
          "action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\n" + grid("xcoord \"0 6500 4*6000\"")}) {
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "Evenly spaced holes", Told(change));
        EXPECT_EQ(Places(), before);
        Play("action Undo");
    }
}

// The leg leans 1500 over 6000, so a new foot turns its axis. Holes that kept their old places
// would lie beside it, and holes shifted one by one could change their spacing.
TEST_F(HolesByHand, InARakingLegStayTogetherWhenItsFootMoves) {
    Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify\n" +
         steel("Beam", "HEB400", {"!0,0,0", "!1500,0,6000"}) +
         "action BoltProperties\nset screw_attrib sp_distx 200\nset screw_attrib sp_disty 0\npush screw_attrib ok\n");
    const int leg = productmodel::Structural().ObjectIds(DB_PART).front();
    // Both places lie on the axis, where z is four times x, about 2900 and 3100 from the foot and
    // thus 200 apart.
    Play("run acmd_create_screw \"\" obj#" + std::to_string(leg) + " pos#703.355:0:2813.418;751.862:0:3007.447");
    // Reads the group anew at each call, as the changes and Undo alter it.
    const auto places = [] {
        return model::objects::BoltPoints(
            *model::store::Db(model::store::DB_MODEL).Get<db_bolt_s>(productmodel::Structural().ObjectIds(DB_SCREW).front()));
    };
    // Spacings of -1000 and 7000 move the first grid line to -1000 and leave the second at 6000,
    // so the grid shifts the foot just as the move does.
    for (const std::string& change :
         {moved({"750 -200 3000", "0 0 0"}, "dx -1000"), "action SelectAll\n" + grid("xcoord \"-1000 7000 4*6000\"")}) {
        Play(change);
        const std::vector<Vector_c> line = models().GetAxisPoints(leg), holes = places();
        // Makes sure that the foot has moved; with an unmoved leg the checks below would pass
        // without proving anything.
        EXPECT_NEAR(line.front().x, -1000, 1) << change;
        EXPECT_NEAR(geometry::Distance(holes.front(), holes.back()), 200, 0.1) << change;
        // Sets y to 0, so that just the distance within the plane of the leaning axis counts.
        for (const Vector_c& hole : holes)
            EXPECT_LT(geometry::DistanceToSegment({hole.x, 0, hole.z}, line.front(), line.back()), 0.1) << change;
        Play("action Undo");
    }
}

class BranchOfAPipe : public Steps {};

TEST_F(BranchOfAPipe, TakesTheOpeningAlongThatWasCutForIt) {
    const auto pipe = [](const std::string& profile, const std::vector<std::string>& places) { return steel("Beam", profile, places); };
    // The bar D129.7 fits the inside of the branch, 139.7 - 2 * 5, and serves as the cutter for
    // the opening. It sticks out to 5000 so that it can be picked at 4500, beyond the end of the
    // branch at 1200.
    Play(pipe("CHS219.1*6.3", {"!0,0,0", "!0,0,3000"}) + pipe("CHS139.7*5", {"!109.55,0,1500", "!1200,0,1500"}) +
         pipe("D129.7", {"!0,0,1500", "!5000,0,1500"}) +
         "view3d 0 0\naction CutWithPart\npick \"View_02 window_1\" 0 -109 2500\npick \"View_02 window_1\" 4500 0 1500\naction Interrupt");
    // Taken before the bar is deleted. The indices rely on the order of creation: the main pipe,
    // its branch, the bar.
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    // With the bar gone, the weld is what ties the branch to the main pipe and so to the opening
    // in it.
    Play("objects " + std::to_string(parts.back()) + "\naction DeleteSelected\naction CreateWeld\npick \"View_02 window_1\" 0 -109 2500\n" +
         "pick \"View_02 window_1\" 900 -69 1500\naction Interrupt");
    const std::string told = Told("objects " + std::to_string(parts[1]) +
                                  "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 300\npush Move dia_move_apply\n"
                                  "push Move dia_move_ok\n");
    EXPECT_EQ(told, "");
    // Compares min plus max with twice the height, which checks the middle of the opening whatever
    // its size. A failing ASSERT leaves this lambda but not the test.
    const auto isAt = [](double height) {
        geometry::Extrema_c opening;
        ASSERT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_ANTIMATERIAL).front(), 3, opening));
        EXPECT_NEAR(opening.min.z + opening.max.z, 2 * height, 0.1);
    };
    isAt(1800);
    const std::string down =
        "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -200\npush Move dia_move_apply\npush Move dia_move_ok\n";
    // The steps build on each other without Undo. Here the main pipe alone goes down 200, and the
    // opening must not go with it.
    Play("objects " + std::to_string(parts[0]) + down);
    isAt(1800);  // where its branch has stayed
    // With both pipes moved, the opening goes down 200 just once, to 1600; following the main pipe
    // and the branch separately would take it to 1400.
    Play("objects " + std::to_string(parts[0]) + ' ' + std::to_string(parts[1]) + down);
    isAt(1600);
}
