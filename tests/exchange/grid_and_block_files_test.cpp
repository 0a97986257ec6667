/*
 * Feeds short member files of several formats to the import macros and compares the parts they
 * make with a full listing. importInto opens a new model, runs the macro and returns partList, so
 * an expected text shows names, profiles, materials, groups, axes, heights and boxes at once. The
 * listing is not sorted, so the expected texts also fix the order in which the model lists its
 * parts. The last test imports damaged files and looks for a complaint in the log instead.
 */
#include "exchange/exchange_run.h"

namespace {

constexpr int importingModels = 1000005, importingParts = 1000008;

std::string partList() {  // where each part's middle line runs, and where its height points to
    std::string list;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        geometry::Extrema_c box;
        models().GetExtrema(id, 0, box);
        const Vector_c height = (p[2] - p[0]).GetNormal() * 100;
        list += part.name + " " + part.profile + " " + part.material + " " + part.group;
        // Whole numbers suffice here, and the 1e-3 settles halves the same way despite small
        // noise: -37.5 becomes -37.499 and prints as -37, 37.5 becomes 37.501 and prints as 38.
        for (const Vector_c& v : {p[0], p[1], height, box.min, box.max})
            list += tools::FormatText(" (%.0f %.0f %.0f)", v.x + 1e-3, v.y + 1e-3, v.z + 1e-3);
        list += "\n";
    }
    return list;
}

std::string importInto(System& system, int macro, const char* file, const std::string& text, const Parameters_t& parameters) {
    // Counts across all tests of the program run, so that two imports do not get the same model
    // name and the listing holds the parts of one file.
    static int model = 0;
    system.NewModel("m" + std::to_string(++model));
    import(macro, file, text, parameters);
    return partList();
}

}  // namespace

TEST(Stan3d, MembersByTheirOrientation) {
    System system;
    // Mixes what the reader has to put up with: CRLF line ends, a space before a number, a blank
    // line among the nodes and a section whose profile name is a blank.
    const std::string file =
        "TITLE\r\nNODE\r\n 1,0,0,0,\r\n2,0,0,3,\r\n\r\n3,5,0,3,\r\nSECT\r\n"
        "C1,x,3,7,0,0,0,0,,,,,,,,,,,\"HEA200\"\r\nB1,x,4,5,0,0,0,0,,,,,,,,,,,\"IPE300\"\r\nHW300,x,4,5,0,0,0,0,,,,,,,,,,,\" \"\r\n"
        "MEMBER\r\n1,1,2,,,,,,,C1,,0,0,\r\n2,2,3,,,,,,,B1,,0,0,\r\n3,2,3,,,,,,,B1,,5,0,0,1000,\r\n4,2,3,,,,,,,HW300,,0,0,\r\n"
        "TRUSS\r\n5,1,3,C1,\r\nSTOP\r\n";
    // Coordinates are in metres: node 3 at 5, 0, 3 becomes 5000, 0, 3000. The group is the number
    // behind the x of the section, 3 for C1 and 4 for B1. Members 2 and 3 share nodes and section,
    // but the values at the end of member 3 turn its height to -y, so its box is 300 wide and 150
    // high. Member 4, whose section has the blank name, makes no part.
    EXPECT_EQ(importInto(system, importingModels, "filename", file, {{"stype", "5"}, {"stan_3d_material", "S235JR"}}),
              "HEA200 HEA200 S235JR 3 (0 0 0) (0 0 3000) (-100 0 0) (-95 -100 0) (95 100 3000)\n"
              "IPE300 IPE300 S235JR 4 (0 0 3000) (5000 0 3000) (0 0 100) (0 -75 2850) (5000 75 3150)\n"
              "IPE300 IPE300 S235JR 4 (0 0 3000) (5000 0 3000) (0 -100 0) (0 -150 2925) (5000 150 3075)\n"
              "HEA200 HEA200 S235JR 3 (0 0 0) (5000 0 3000) (-51 0 86) (-49 -100 -81) (5049 100 3081)\n");
}

TEST(Bus, GridAndMembers) {
    System system;
    // Lengths of the grid are in centimetres and those of the sections in millimetres: BLX/600*2
    // is two bays of 6000, BLZ/350,300 puts the floors at 3500 and 6500, while SSG/3,400,200,8,13
    // becomes HI400-8-13*200.
    const std::string file =
        "BLD/2,1,2\nBLX/600*2\nBLY/500\nBLZ/350,300\nBNX/X1,X2,X3\nBLR/X3,3,3,1,2,5\n"
        "SSG/3,400,200,8,13\nSSC/1,5,318.5,6\nSBW/7,2,,,2,10,100\nCSG/4,200,300,300,8,12,150\nBMS/,2,3,1\n"
        "PG1/2,3,1,2,3\nC/3\nPG2/2,X1,1,9\nPC1/1,1,1,1,1\nFSA/X1,1,2,1,,30\nPW2/1,X1,1,7\nPCG/2,2,1,1,X1,4,0,0\n";
    const Parameters_t parameters{{"stype", "6"}, {"origin_x", "1000"}};
    // Two floors, two bays and two lines in y give 8 girders, but PG2 assigns section 9 to the
    // first bay at 3500, which no SSG line defines, so 7 remain. BLR raises the nodes at X3 on the
    // upper floor by 5, hence 6550 and heights leaning by -1. The 30 of FSA turns the column: its
    // height is (87 50 0), the cosine and sine of 30 degrees. origin_x adds 1000 to all x, so the
    // cantilever of 150 runs from 1000 to -500.
    EXPECT_EQ(importInto(system, importingModels, "filename", file, parameters),
              "CANTILEVER HI300-8-12*200 S235JR 5 (1000 0 3500) (-500 0 3500) (0 0 100) (-500 -100 3350) (1000 100 3650)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (1000 5000 3500) (7000 5000 3500) (0 0 100) (1000 4900 3300) (7000 5100 3700)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (7000 0 3500) (13000 0 3500) (0 0 100) (7000 -100 3300) (13000 100 3700)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (7000 5000 3500) (13000 5000 3500) (0 0 100) (7000 4900 3300) (13000 5100 3700)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (1000 0 6500) (7000 0 6500) (0 0 100) (1000 -100 6300) (7000 100 6700)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (1000 5000 6500) (7000 5000 6500) (0 0 100) (1000 4900 6300) (7000 5100 6700)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (7000 0 6500) (13000 0 6550) (-1 0 100) (6998 -100 6300) (13002 100 6750)\n"
              "GIRDER HI400-8-13*200 S235JR 1 (7000 5000 6500) (13000 5000 6550) (-1 0 100) (6998 4900 6300) (13002 5100 6750)\n"
              "COLUMN PD318.5*6 SS400 2 (1000 0 0) (1000 0 3500) (87 50 0) (841 -159 0) (1159 159 3500)\n"
              "BRACE PL10*100 SS400 4 (1000 0 0) (7000 0 3500) (-50 0 86) (975 -5 -43) (7025 5 3543)\n");
}

TEST(Bus, ACantileverMayGetLower) {
    System system;
    const std::string file =
        "BLD/1,1,1\nBLX/600\nBLY/500\nBLZ/350\nSSG/1,400,200,8,13\nCSG/1,150,300,200,6.5,9,150\nPCG/2,2,102,102,1,0,1,0\n";
    // The section goes from 300 high to 200, and both heights enter the profile name. No BNX line
    // names the grid here, and 102 leads to the second line in x, at 6000.
    EXPECT_EQ(importInto(system, importingModels, "filename", file, {{"stype", "6"}}),
              "CANTILEVER HI300-200-6.5-9*150-9*150 SS400 5 (6000 0 3500) (6000 1500 3500) (0 0 100) (5925 0 3350) (6075 1500 3650)\n");
}

TEST(InitializeBlocks, Members) {
    System system;
    // Values are found by their column, so the runs of 108 and 36 spaces are part of the data and
    // have to keep their length.
    const std::string file =
        "* Release 1\nSTART INITIALIZE\n  2  3    1 1\nA title\n\n\nM\nEND INITIALIZE\nSTART JOINT\n"
        "        0.0        0.0        0.0\n        5.0        0.0        0.0\n        5.0        0.0        3.0\nEND JOINT\n"
        "START MEMBER\n  1  2 1 1 3\n  2  3 1 1 4       90.0\nEND\nSTART PROPERTY\n" +
        std::string(108, ' ') + "200 HEA\nEND\nSTART MATERIAL\n" + std::string(36, ' ') + "    355.0\nEND\n";
    // Joints are in metres, and "200 HEA" is turned round to HEA200. The second member is upright,
    // and its angle of 90.0 makes the height point to -y.
    EXPECT_EQ(importInto(system, importingModels, "filename", file, {{"stype", "2"}}),
              "MEMBER HEA200 50 3 (0 0 0) (5000 0 0) (0 0 100) (0 -100 -95) (5000 100 95)\n"
              "MEMBER HEA200 50 4 (5000 0 0) (5000 0 3000) (0 -100 0) (4900 -95 0) (5100 95 3000)\n");
}

// An upright member has no height that points up, so its direction has to be taken from elsewhere,
// and a small angle must not make that choice jump. Upward, downward and slanting members are each
// imported with and without the angle. A turn of 0.3 degrees moves the tip of a unit vector by
// about 0.0052, which stays below the limit of 0.01.
TEST(InitializeBlocks, ASmallAngleTurnsALittle) {
    System system;
    for (const std::string end :
         {"        0.0        0.0        3.0\n", "        0.0        0.0       -3.0\n", "        3.0        3.0        3.0\n"}) {
        Vector_c heights[2];
        for (const bool isTurned : {false, true}) {
            const std::string file =
                "* Release 1\nSTART INITIALIZE\n  1  2    1 1\n\n\n\nM\nSTART JOINT\n        0.0        0.0        0.0\n" + end +
                "START MEMBER\n  2  1 1 1 3        " + (isTurned ? "0.3" : "0.0") + "\nSTART PROPERTY\n" + std::string(108, ' ') +
                "200 HEA\nSTART MATERIAL\n" + std::string(36, ' ') + "    355.0\n";
            // An import without parts has to stop the test here, since the next lines take the
            // first id of the list.
            ASSERT_NE(importInto(system, importingModels, "filename", file, {{"stype", "2"}}), "");
            Vector_c p[3];
            models().GetCoordinateSystem(productmodel::Structural().ObjectIds(DB_PART)[0], p);
            heights[isTurned] = (p[2] - p[0]).GetNormal();
        }
        EXPECT_LT(geometry::Distance(heights[0], heights[1]), 0.01) << end;
    }
}

TEST(Knoten, Elements) {
    System system;
    // The elements come before the nodes and sections they refer to, so they can be resolved only
    // after the whole file is read.
    const std::string file =
        "ELEMENTE;\n1 a S235JR b 1 2 3 1 0 0 M x 0 0\n2 a S235JR b 2 3 1 1 0 0 V x 20 10\nKNOTEN;\nK1 0 0 0\nK2 0 0 3000\nK3 4000 0 3000\n"
        "QUERSCHNITTE;\n1 UPN200 U200 x y\nENDE;\n";
    // These elements have no name, hence the leading space. The second is set off by 20 and 10
    // from its nodes, counted to the faces of the UPN200, 75 wide and 200 high: its top is at 3000
    // - 10 = 2990 and its near side at y = -20, which puts the middle line at -57.5 and 2890.
    EXPECT_EQ(importInto(system, importingModels, "filename", file, {{"stype", "3"}}),
              " UPN200 S235JR 1 (0 0 0) (0 0 3000) (-100 0 0) (-100 -37 0) (100 38 3000)\n"
              " UPN200 S235JR 1 (0 -57 2890) (4000 -57 2890) (0 0 100) (0 -95 2790) (4000 -20 2990)\n");
}

TEST(ColumnData, Members) {
    System system;
    const std::string file =
        "// of a plant\nMETERS IN USE\nCOLUMN DATA\n1 1 x VC-HEA200 x 0 y x 0 x E 1 N 2 U 0 x E 1 N 2 U 3\n-\n"
        "BEAM DATA\n2 1 x VG-L100*100*10 x 0 y x 0 x E 1 N 2 U 3 x W 4 S 0 U 3\n-\nHBRA DATA\n-\nVBRA DATA\n"
        "3 1 x HG-UPN200 x 0 y x 0 x E1 N2 U0 x E1 N5 U3\n-\n";
    // West and south count as negative, so W 4 becomes x = -4000. The beam starts at the second
    // point of its row. The brace shows that a letter and its number may also stand together, as
    // in E1.
    EXPECT_EQ(importInto(system, importingParts, "file", file, {{"type", "3"}}),
              "COLUMN HEA200 S235JR 1 (1000 2000 0) (1000 2000 3000) (0 100 0) (900 1905 0) (1100 2095 3000)\n"
              "BEAM L100*100*10 S235JR 1 (-3981 -46 3021) (1019 1954 3021) (0 0 100) (-4000 -93 2971) (1037 2000 3071)\n"
              "VBRA UPN200 S235JR 1 (983 1929 71) (983 4929 3071) (0 71 -71) (945 1859 0) (1020 5000 3141)\n");
    const std::string inMillimetres =  // whatever the file before was in
        "UNIT MM\n-\nCOLUMN DATA\n1 1 x VC-HEA200 x 0 y x 0 x E 1 N 2 U 0 x E 1 N 2 U 300\n-\nBEAM DATA\n-\nHBRA DATA\n-\nVBRA DATA\n-\n";
    // The same figures now mean millimetres, so the column stands at 1, 2 and is 300 high.
    EXPECT_EQ(importInto(system, importingParts, "file", inMillimetres, {{"type", "3"}}),
              "COLUMN HEA200 S235JR 1 (1 2 0) (1 2 300) (0 100 0) (-99 -93 0) (101 97 300)\n");
    std::string unknown = inMillimetres;
    importInto(system, importingParts, "file", unknown.replace(unknown.find("HEA200"), 6, "W13X27"), {{"type", "3"}});
    // The profile that is not known is reported by name in a dialog, with (1) behind it; the file
    // uses it once.
    EXPECT_NE(fenestra::drive::Text("Unknown names dialog", "message_text").find("W13X27 (1)"), std::string::npos);
}

TEST(GridAndBlockFiles, ABrokenFileIsTold) {
    // Each good text differs from its bad one in the fault under test: no STOP, no storey height,
    // counts far too large to build, a grid line Q that does not exist, or a node and an element
    // with too few values. The good one must stay silent, or a reader that always complains would
    // pass.
    System system;
    const struct {
        const char *type, *good, *bad;
    } cases[] = {{"5", "NODE\n1,0,0,0,\nSTOP\n", "NODE\n1,0,0,0,\n"},
                 {"6", "BLD/1,1,1\nBLX/600\nBLY/600\nBLZ/300\n", "BLD/1,1,1\nBLX/600\nBLY/600\nBLZ/\n"},
                 {"6", "BLD/1,1,1\nBLX/600\nBLY/600\nBLZ/300\n", "BLD/1,1,100000\nBLX/600*2000000000\nBLY/600\nBLZ/300\n"},
                 {"6", "BLD/1,1,1\nBLX/600\nBLY/600\nBLZ/300\nSSG/3,400,200,8,13\nPG2/2,101,1,3\n",
                  "BLD/1,1,1\nBLX/600\nBLY/600\nBLZ/300\nSSG/3,400,200,8,13\nPG2/2,Q,1,3\n"},
                 {"3", "KNOTEN;\nELEMENTE;\nENDE;\n", "KNOTEN;\nK1 0 0\nELEMENTE;\n1 a b c 1\nENDE;\n"}};
    system.NewModel();
    for (const auto& [type, good, bad] : cases) {
        // Takes the log once before the import to drop older messages. One of three wordings is
        // enough, as the readers do not report alike.
        const auto told = [&](const char* text) {
            system.TakeLog();
            import(importingModels, "filename", text, {{ "stype", type }});
            const std::string log = system.TakeLog();
            return log.find("Error") != std::string::npos || log.find("Warning: point") != std::string::npos ||
                   log.find("parts not transferred") != std::string::npos;
        };
        EXPECT_FALSE(told(good)) << good;
        EXPECT_TRUE(told(bad)) << bad;
    }
}
