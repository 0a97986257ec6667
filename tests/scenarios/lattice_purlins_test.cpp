// A purlin of angles and round bars, each drawn by itself, stays one through late changes of what carries it.

#include <cmath>
#include <string>

#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "scenarios/connected_steel.h"

namespace {

// Draws a lattice purlin between two HEA160 beams 7000 mm apart and checks that it follows changes
// made after it was connected. The constructor sets up a magnetic grid, draws the beams, the
// angles and then the bars, connects them and keeps what Components() returns in whole. The tests
// change the beams, the bay or the bars; where the bars stay the same ones, Components() has to
// equal whole again.
class LatticePurlins : public ConnectedSteel {
protected:
    LatticePurlins() {
        Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1");
        TypeBay(7000);
        Play("action FitWorkArea");
        LieInTheMiddle();
        Beams("CHORD", "HEA160", "-500,0,4000 3500,0,4000 -500,7000,4000 3500,7000,4000");
        chords = model::store::Db().Ids(DB_PART);
        Play("action PartProperties\nset part_attrib position_plane Left\nset part_attrib position_depth Front\npush part_attrib ok");
        Beams("TOP", "L60*60*6", "1500,4,4076 1500,6996,4076");
        Beams("BOTTOM", "L60*60*6", "1500,815,3726 1500,6185,3726");
        bottom = model::store::Db().Ids(DB_PART).back();
        Play("action PartProperties\nset part_attrib position_plane Middle\npush part_attrib ok");
        LieInTheMiddle();
        DrawWebs(4);
        Connect();
        whole = Components();
    }
    static void DrawWebs(int nodes) {  // of the bottom chord
        std::string webs;
        const int half = 3500 / nodes;
        for (int i = 0; i < nodes; ++i) {
            // Four nodes give half = 875 and nodes at 875, 2625, 4375 and 6125. The first two bars
            // run from 200 down to 863 and from 887 up to 1738. Ends that meet keep 12 mm on
            // either side of their point, and the outermost ends are fixed at 200 and 6800.
            const int node = half * (2 * i + 1), before = i ? node - half + 12 : 200, behind = i < nodes - 1 ? node + half - 12 : 6800;
            for (const auto& [y, z] : {std::pair(before, 4106), {node - 12, 3756}, {node + 12, 3756}, {behind, 4106}})
                webs += " 1508," + std::to_string(y) + ',' + std::to_string(z);
        }
        Beams("WEB", "D16", webs);
    }
    static void TypeBay(int width) {
        Play("set dia_grid_dialog dia_grid_ycoord \"0 " + std::to_string(width) +
             "\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify");
    }
    static Vector_c EndOf(int part, bool isLast) {
        const std::vector<Vector_c> axis = models().GetAxisPoints(part);
        return isLast ? axis.back() : axis.front();
    }

    Ids_t chords;
    int bottom = 0;
    std::map<int, int> whole;
};

}  // namespace

TEST_F(LatticePurlins, AllOfThemRiseWithHeavierTrusses) {
    // A missing key would be added here as zero, but then the assertion ends the test before whole
    // is compared.
    ASSERT_GT(whole[11], 0) << "webs are welded to their chords";
    const int web = model::store::Db().Ids(DB_PART).back();
    const double before = EndOf(bottom, false).z, ofWeb = EndOf(web, false).z;
    Play("objects " + std::to_string(chords[0]) + ' ' + std::to_string(chords[1]) +
         "\naction PartProperties\nset part_attrib profile HEA200\npush part_attrib modify");
    // HEA160 is 152 mm high and HEA200 190, so the upper face rises by half the difference, 19.
    EXPECT_NEAR(EndOf(bottom, false).z, before + 19, 0.1);
    EXPECT_NEAR(EndOf(web, false).z, ofWeb + 19, 0.1);
    EXPECT_EQ(Components(), whole);
}

TEST_F(LatticePurlins, TheirBottomChordsAreAsLongAsTheBarsNeedInAWiderBay) {
    TypeBay(8500);  // a connection that fails would end it
    // Each end keeps its share of the bay: 815 becomes 989.6 and 6185 becomes 7510.4.
    EXPECT_NEAR(EndOf(bottom, false).y, 815 * 8500. / 7000, 1);
    EXPECT_NEAR(EndOf(bottom, true).y, 6185 * 8500. / 7000, 1);
    EXPECT_EQ(Components(), whole);
}

TEST_F(LatticePurlins, FlatBarsAreWeldedToTheirChordsAsSteeperOnesAre) {
    std::string webs = "objects";
    for (const int id : model::store::Db().Ids(DB_PART))
        if (model::store::Db().Get<db_part_s>(id)->name == "WEB") webs += ' ' + std::to_string(id);
    Play(webs + "\naction DeleteSelected");
    // With three nodes a bar covers up to 1142 mm along the bay, with four it was at most 851,
    // over the same height of 350.
    DrawWebs(3);
    Connect();
    Components();
    EXPECT_EQ(model::store::Db().Count(DB_JOINT), 14u) << "two at each of six bars, and the purlin's ends";
    EXPECT_EQ(Clashes(), "");
}
