// Part files against figures worked out by hand.

#include "fabrication/nc/nc_part_file.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>
#include <sstream>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/model/marks.h"
#include "corpa/objects/rules.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/dialogs/nc_settings_names.h"
#include "fabrication/nc/hard_stamps.h"
#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_faces.h"
#include "fabrication/nc/nc_header.h"
#include "fabrication/nc/nc_hole_changes.h"
#include "fabrication/nc/nc_log.h"
#include "fabrication/nc/nc_run.h"
#include "fabrication/nc/nc_translate.h"
#include "fabrication/nc/pop_marks.h"
#include "fabrication/nc/scribing.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"
#include "support/system.h"
#include "voluma/queries.h"

namespace {

// Builds small models through models(), has the NC text of one part written, and compares it with
// figures that follow from the sizes drawn. Most tests create parts with steel(), cut, drill, bend
// or weld them, and pass the id to FileOf; Blocks then reduces the text to the kinds of block that
// matter, while NcParsePartFile gives numbers where areas, angles or lengths are compared. Faults
// are a running count: NcTakeFaults returns and clears it, so many tests call it once before
// writing and again after. Rules, options and dialog records are shared by the whole program, so
// tests that change them put them back.
db_part_s steel(const std::string& profile, int rotation = 0) {
    db_part_s part;
    part.name = "BEAM";
    part.profile = profile;
    part.material = "S235JR";
    part.place.rotation = rotation;
    return part;
}

// GoogleTest makes a new object of this class for each test, so each test starts with a new model
// and ids from one never serve another.
class NcPartFile : public testing::Test {
protected:
    NcPartFile() { system.NewModel(); }

    // Writes the file of a single part, which is also the whole list of parts, under the name P1.
    // With the default record the run asks for no marks, scribing or stamp; tests that want them
    // pass their own.
    std::string FileOf(int part, ncRunRecord_t record = {}) {
        const std::vector<int> parts{part};
        const std::optional<ncPartText_t> text = NcWritePartFile(part, {record, "P1.nc1", "P1", parts, true});
        // A part for which no file is written gives the empty text, so comparing with "" is how
        // the tests check a refusal.
        return text ? text->text : "";
    }
    // The blocks of a kind, blanks made one
    std::string Blocks(const std::string& file, const std::string& codes) {
        std::istringstream lines(file);
        std::string result, code;
        for (std::string line; std::getline(lines, line);) {
            // A line without a leading blank opens a block and becomes the current code; indented
            // lines belong to the code before them. The code line itself falls through and is kept
            // too, so the result shows where each block begins.
            if (!line.starts_with(' ')) code = line;
            // Codes are looked up as a substring of the wanted list, as "IK" in "AK IK BO", hence
            // the check for two letters. ST, the header, is left out even if it were listed, since
            // its lines are no coordinates.
            if (code.size() != 2 || codes.find(code) == codes.npos || code == "ST") continue;
            std::istringstream words(line);
            // After joining the words with one blank, zeros at the end of a line are dropped one
            // by one. "3000.00 0.00 0.00" becomes "3000.00", so a y of 0 vanishes along with an
            // absent radius or bevel; "1000.00 0.00 0.00 45.00" keeps its zeros because a bevel
            // follows. Expected texts must be written in the same short form.
            std::string word, joined;
            while (words >> word) joined += (joined.empty() ? "" : " ") + word;
            while (joined.ends_with(" 0.00")) joined.resize(joined.size() - 5);
            result += joined + "\n";
        }
        return result;
    }

    // A beam with a notch below its start, four holes in the web and two in the upper flange, in the current system
    int NotchedBeam() {
        db_part_s beam = steel("IPE400", 1), cutter = steel("PL10");
        const int id = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
        // The cutter sticks out beyond the start and below the beam, so no sliver stays at its
        // edges. Its top at z = -150 is 50 above the lower edge of the IPE400, which lies at -200;
        // its end is at x = 100.
        EXPECT_TRUE(models().CreatePolygonCut(cutter, id, {{-50, 0, -260}, {100, 0, -260}, {100, 0, -150}, {-50, 0, -150}}, 1, 10));
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 20;
        bolts.hole = 22;
        bolts.place.rotation = 1;
        // The places count from the first point given, (400, 0, 0): x becomes 400 and 500. Across,
        // 50 to each side of the axis gives 150 and 250 above the lower edge of the web.
        bolts.positions = {{0, -50, 0}, {0, 50, 0}, {100, -50, 0}, {100, 50, 0}};
        EXPECT_TRUE(models().CreateBolts(bolts, {id}, {400, 0, 0}, {600, 0, 0}));
        db_bolt_s upper;
        upper.standard = "7990";
        upper.size = 16;
        upper.hole = 18;
        // These lie in the upper flange, 180 wide, so 45 to each side of its middle at 90 gives y
        // = 45 and 135 in the file.
        upper.positions = {{0, -45, 0}, {0, 45, 0}};
        EXPECT_TRUE(models().CreateBolts(upper, {id}, {2000, 0, 200}, {2100, 0, 200}));
        return id;
    }

    // Runs the numbering of the whole model, then lists the numbers of the given beams in the
    // order given, each after a blank. An empty list is good for the numbering alone.
    std::string Numbered(const std::vector<int>& beams) {
        EXPECT_TRUE(fenestra::drive::RunAction("NumberModified"));
        std::string text;
        for (const int id : beams) text += " " + std::to_string(model::store::Db().Get<db_part_s>(id)->number.number);
        return text;
    }

    System system;
};

}  // namespace

TEST_F(NcPartFile, ANotchedAndDrilledBeam) {
    const std::string file = FileOf(NotchedBeam());
    // The web begins at y = 50 above the notch, and the inner corner (100, 50) stands twice, the
    // second time with the letter w. The upper flange keeps its full 3000, while the lower one
    // begins at 100, where the notch has taken it away.
    EXPECT_EQ(Blocks(file, "AK IK"),
              "AK\n"
              "v 0.00s 50.00\n100.00 50.00\n100.00 50.00w\n100.00\n3000.00\n3000.00 400.00\n0.00 400.00\n0.00 50.00\n"
              "AK\n"
              "o 0.00s\n0.00 180.00\n3000.00 180.00\n3000.00\n0.00\n"
              "AK\n"
              "u 100.00s\n3000.00\n3000.00 180.00\n100.00 180.00\n100.00\n")
        << file;
    EXPECT_EQ(Blocks(file, "BO"),
              "BO\no 2000.00s 45.00 18.00\no 2000.00s 135.00 18.00\n"
              "BO\nv 400.00s 150.00 22.00\nv 400.00s 250.00 22.00\nv 500.00s 150.00 22.00\nv 500.00s 250.00 22.00\n");
}

// An IPE400 has flanges of 13.5, so with a clearance of 10 a cope must reach at least 23.5 into
// the web. The cuts reach 15, 20 and 15, which are all deepened to 23.5 or, from above, to 400 -
// 23.5 = 376.5. The fourth reaches 40 and stays where it is drawn, at 360.
TEST_F(NcPartFile, CopesKeepClearOfTheFlanges) {
    db_part_s beam = steel("IPE400", 1), cutter = steel("PL10");
    const int id = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    // Three copes take little more than the flange, one takes more than the clearance.
    for (const auto& [x, from, to] : {std::tuple(0, -250, -185), {3000, -250, -180}, {3000, 185, 250}, {0, 160, 250}})
        ASSERT_TRUE(models().CreatePolygonCut(
            cutter, id,
            {{x - 100.0, 0, double(from)}, {x + 100.0, 0, double(from)}, {x + 100.0, 0, double(to)}, {x - 100.0, 0, double(to)}}, 1, 200));
    ncRunRecord_t record;
    record.flangeClearance = 10;
    record.cornerKind = NC_CORNER_RADIUS;
    // The radius of 8 shows on both sides of each inner corner: at the lower cope the arc runs
    // from 92.00 to 100.00 along the bar and from 23.50 down to 15.50 across it.
    record.cornerSize = 8;
    const std::string web = Blocks(FileOf(id, record), "AK").substr(0, 500);
    // The search starts at 3 to pass over the AK at the very beginning, so the text ends before
    // the second outline and holds the web alone.
    EXPECT_EQ(web.substr(0, web.find("AK", 3)),
              "AK\nv 0.00s 23.50\n92.00 23.50 -8.00\n100.00 23.50t -8.00\n100.00 15.50\n100.00\n2900.00\n2900.00 15.50 -8.00\n"
              "2900.00 23.50t -8.00\n2908.00 23.50\n3000.00 23.50\n3000.00 376.50\n2908.00 376.50 -8.00\n2900.00 376.50t -8.00\n"
              "2900.00 384.50\n2900.00 400.00\n100.00 400.00\n100.00 368.00 -8.00\n100.00 360.00t -8.00\n92.00 360.00\n0.00 360.00\n"
              "0.00 23.50\n");
}

TEST_F(NcPartFile, CornersAreNoLargerThanTheStepsBesideThem) {
    db_part_s plate = steel("PL20");
    // The step near the last two corners is 200 - 194 = 6 high, less than the corner size of 10
    // asked for below. The inner corner that gets the rounding is (100, 194).
    const int id = models().CreatePlate(plate, {{0, 0, 0}, {500, 0, 0}, {500, 200, 0}, {100, 200, 0}, {100, 194, 0}, {0, 194, 0}});
    ncRunRecord_t record;
    record.cornerSize = 10;
    // Both kinds shrink to 6. The radius leaves the step at 200 and meets the lower edge at 100 -
    // 6 = 94. The notch is an arc of the same radius about the corner itself, so it swings through
    // 106 = 100 + 6 before it ends at 94.
    for (const auto& [kind, corner] :
         {std::pair(NC_CORNER_RADIUS, "100.00 200.00 -6.00\n100.00 194.00t -6.00\n94.00 194.00\n"),
          {NC_CORNER_NOTCH, "100.00 200.00 -6.00\n100.00 194.00w -6.00\n106.00 194.00 -6.00\n94.00 194.00\n"}}) {
        record.cornerKind = kind;
        const std::string outline = Blocks(FileOf(id, record), "AK");
        EXPECT_NE(outline.find(corner), outline.npos) << outline;
    }
}

// The same beam is built twice, first in the model's own system and then in one that is turned in
// space and more than a million away from the origin. The whole text is compared, header included,
// so even a hundredth lost in the transformation shows.
TEST_F(NcPartFile, IsTheSameWhereverThePartLies) {
    const std::string file = FileOf(NotchedBeam());
    // The cross product makes y exactly square to x, whichever vector it starts from; both are
    // then brought to length 1.
    const Vector_c x = geometry::Normalised({3, 2, 1}), y = geometry::Normalised(geometry::Cross({1, 5, 2}, x));
    const geometry::SystemScope turned(geometry::CoordinateSystem({1234567.8, -765432.1, 4321.9}, x, y));
    EXPECT_EQ(FileOf(NotchedBeam()), file);
}

TEST_F(NcPartFile, AHalfRoundIsToldSoThatHundredthsDoNotMoveIt) {
    db_part_s plate = steel("PL20");
    for (const double angle : {0.27, 0.3, 0.31, 0.35, 0.4}) {  // by which its tongue leans
        // The tongue points along up, a unit vector that leans by the angle, and is 140 wide, 70
        // to each side of its tip. Leaning it puts the ends of the arcs at uneven figures, which
        // the file rounds to hundredths.
        const Vector_c up{std::sin(angle), std::cos(angle), 0}, aside = Vector_c{up.y, -up.x, 0} * 70, tip{500, 800, 0};
        const int id = models().CreatePlate(
            plate, {{0, 0, 0}, {1000, 0, 0}, tip + aside - up * 300, tip + aside, tip - aside, tip - aside - up * 300});
        db_corner_s corner;
        corner.chamfer = 2;
        // Half the tongue's width, so the roundings of corners 3 and 4 meet at the tip and make
        // one half circle with nothing straight between them.
        corner.x = 70;
        ASSERT_TRUE(models().SetCornerChamfer(id, 3, corner) && models().SetCornerChamfer(id, 4, corner));
        ncPartFile_t read;
        ASSERT_TRUE(NcParsePartFile(FileOf(id), read));
        // Sums the angles of all arcs, each from its radius and the chord to the next point: 2
        // asin(chord / 2 / radius).
        double turn = 0;
        const std::vector<ncBlockLine_t>& lines = read.blocks.at(0).lines;
        for (size_t i = 0; i + 1 < lines.size(); ++i)
            if (const double radius = std::abs(lines[i].value1); radius > 0)
                turn += 2 * std::asin(std::hypot(lines[i].x - lines[i + 1].x, lines[i].y - lines[i + 1].y) / 2 / radius);
        // A half circle told as a single arc would not pass. If rounding made its chord 139.99
        // instead of 140, asin would give about 0.024 less than pi, and a chord above 140 would
        // give no number at all. Shorter arcs hardly feel a hundredth.
        EXPECT_NEAR(turn, M_PI, 0.002) << FileOf(id);
    }
}

TEST_F(NcPartFile, APlateWithARoundingAnOpeningAndASlot) {
    db_part_s plate = steel("PL20"), cutter = steel("PL10");
    const int id = models().CreatePlate(plate, {{0, 0, 0}, {600, 0, 0}, {600, 400, 0}, {0, 400, 0}});
    db_corner_s corner;
    corner.chamfer = 2;
    corner.x = 50;
    ASSERT_TRUE(models().SetCornerChamfer(id, 2, corner));
    ASSERT_TRUE(models().CreatePolygonCut(cutter, id, {{100, 100, 0}, {200, 100, 0}, {200, 150, 0}, {100, 150, 0}}, 1, 10));
    db_bolt_s slots;
    slots.standard = "7990";
    slots.size = 20;
    slots.hole = 22;
    slots.slotX = 30;
    slots.slots = 1;
    slots.positions = {{0, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(slots, {id}, {300, 200, 0}, {400, 200, 0}));
    const std::string file = FileOf(id);
    // Corner 2 is (600, 400), so its rounding of 50 runs from (600, 350) to (550, 400). The slot
    // is told by the middle of its first end: 300 - 30 / 2 = 285, followed by its length of 30.
    // The opening runs the other way round than the outer edge.
    EXPECT_EQ(Blocks(file, "AK IK BO"),
              "AK\nv 0.00u\n600.00\n600.00 350.00 50.00\n550.00 400.00\n0.00 400.00\n0.00\n"
              "IK\nv 100.00u 100.00\n100.00 150.00\n200.00 150.00\n200.00 100.00\n100.00 100.00\n"
              "BO\nv 285.00s 200.00 22.00 0.00l 30.00\n")
        << file;

    ncPartFile_t read;  // what the machine leaves is what the model has
    ASSERT_TRUE(NcParsePartFile(file, read));
    // Starts with what the slot removes, a full circle of radius 11 and a rectangle of 22 by 30.
    // The loop below passes over BO blocks, so the slot is not counted twice.
    double area = -(M_PI * 11 * 11 + 22 * 30);
    for (const ncBlock_t& block : read.blocks)
        for (size_t i = 0; block.code != "BO" && i + 1 < block.lines.size(); ++i) {
            const ncBlockLine_t &a = block.lines[i], &b = block.lines[i + 1];
            // The sum of cross products gives twice the area with a sign. The outer edge adds
            // 240000 before its rounding is counted, and the opening, which runs the other way,
            // takes off its 100 by 50 without any special case.
            area += (a.x * b.y - b.x * a.y) / 2;
            if (a.value1 == 0) continue;
            const double turn = 2 * std::asin(std::hypot(b.x - a.x, b.y - a.y) / 2 / a.value1);
            // The straight line between two points misses the piece between chord and arc, r * r *
            // (turn - sin(turn)) / 2. A negative radius makes turn negative and the piece is taken
            // off.
            area += a.value1 * a.value1 * (turn - std::sin(turn)) / 2;
        }
    EXPECT_NEAR(area * 20 / models().GetMass(id).volume, 1, 1e-4);
}

TEST_F(NcPartFile, RebatesOfHalfTheThicknessLeaveThePlateWhole) {
    db_part_s plate = steel("PL20");
    const int id = models().CreatePlate(plate, {{0, 0, 0}, {1000, 0, 0}, {1000, 600, 0}, {0, 600, 0}});
    // The bar lies flat and is 20 thick about z, so it takes the upper or the lower half of the
    // plate's thickness. Its middle falls on the corner (1000, 600) for z = 10 and on (0, 0) for z
    // = -10, so each rebate covers 100 by 100 of another corner.
    for (const double z : {10.0, -10.0}) {  // one from above, one from below
        db_part_s bar = steel("PL200*20", 1);
        const double x = 500 + 50 * z, y = 300 + 30 * z;
        const int cutter = models().CreateBeam(bar, {x - 100, y, z}, {x + 100, y, z});
        ASSERT_TRUE(models().CutPartWithPart(id, cutter));
    }
    for (const int group : {1, 2}) {  // in one place
        db_bolt_s bolt;
        bolt.standard = "7990";
        // The two bolts are of size 17 and 18 but have the same hole at the same point. The file
        // must drill it once, and that is no fault: the single fault counted below is for the
        // rebates.
        bolt.size = 16 + group;
        bolt.hole = 18;
        bolt.positions = {{0, 0, 0}};
        ASSERT_TRUE(models().CreateBolts(bolt, {id}, {300, 200, 0}, {400, 200, 0}));
    }
    NcTakeFaults();
    EXPECT_EQ(Blocks(FileOf(id), "AK BO"), "AK\nv 0.00u\n1000.00\n1000.00 600.00\n0.00 600.00\n0.00\nBO\nv 300.00s 200.00 18.00\n");
    EXPECT_EQ(NcTakeFaults(), 1) << "the user learns of the rebates";
}

TEST_F(NcPartFile, HolesOfTwoConnectionsThatRunIntoEachOtherAreAFault) {
    // Holes of 22 that coincide are one hole and no fault. At 3 apart they overlap, which counts
    // as one fault although two pairs of holes do so. At 30 apart 8 mm of steel remain between
    // them.
    for (const auto& [apart, faults] : {std::pair{0.0, 0}, {3.0, 1}, {30.0, 0}}) {
        db_part_s plate = steel("PL20");
        const int id = models().CreatePlate(plate, {{0, 0, 0}, {600, 0, 0}, {600, 400, 0}, {0, 400, 0}});
        for (const double x : {200.0, 200 + apart}) {
            db_bolt_s bolts;
            bolts.standard = "7990";
            bolts.size = 20;
            bolts.hole = 22;
            bolts.positions = {{0, -50, 0}, {0, 50, 0}};
            ASSERT_TRUE(models().CreateBolts(bolts, {id}, {x, 200, 0}, {x + 100, 200, 0}));
        }
        NcTakeFaults();
        FileOf(id);
        EXPECT_EQ(NcTakeFaults(), faults) << apart;
    }
}

TEST_F(NcPartFile, APlateMayBeAPieceOfABarThatIsAsWideAsThePlateIsLong) {
    const std::string folder = db_get_project_directory_name() + "/attributes";
    tool_mkdir(folder);
    // One line of the list: a pattern for the material, the thickness 10 and the width 200. The
    // plate below is of S235JR, 10 thick and 200 by 120, so it fits the bar across and not along.
    ASSERT_TRUE(tools::SaveFile(folder + "/flats.inp", "S235* 10 200\n"));
    const char* const flats[] = {"QZ_USE_FLAT_DESIGNATION", "QZ_CHECK_FLAT_LENGTH_ALSO"};
    for (const char* option : flats) optOptions_c::Get().SetBool(option, true);
    db_part_s plate = steel("PL10");
    const std::string text = FileOf(models().CreatePlate(plate, {{0, 0, 0}, {200, 0, 0}, {200, 120, 0}, {0, 120, 0}}));
    // Put back before the first ASSERT after the file is written, since a failed ASSERT leaves the
    // test at once and the options would stay on for the tests that follow.
    for (const char* option : flats) optOptions_c::Get().ResetToDefault(option);
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(text, file));
    // Length and height are exchanged against the way the plate is drawn: it is cut 120 off a bar
    // that is 200 wide, and the outline is turned with it.
    EXPECT_EQ(std::pair(file.length, file.height), std::pair(120.0, 200.0));
    EXPECT_EQ(Blocks(text, "AK"), "AK\nv 0.00u\n120.00\n120.00 200.00\n0.00 200.00\n0.00\n");
}

TEST_F(NcPartFile, OutlinesAreWholeWhereverTheirArcsAre) {
    db_part_s plate = steel("PL10"), cutter = steel("PL10");
    // Its leftmost point lies on a rounding, and so does that of the opening, which stands on a corner.
    const int id = models().CreatePlate(plate, {{300, -200, 0}, {600, 0, 0}, {300, 200, 0}, {0, 0, 0}});
    for (const int corner : {1, 3}) ASSERT_TRUE(models().SetCornerChamfer(id, corner, {{}, 2, 0, 50, 0}));
    // The same four corners as the opening's outline below, each with a rounding of 20, go into
    // the cutter's contour so that its arcs are known when the cut is made.
    for (const Vector_c& p : {Vector_c{300, -60, 0}, {360, 0, 0}, {300, 60, 0}, {240, 0, 0}}) cutter.contour.push_back({p, 2, 0, 20, 0});
    ASSERT_TRUE(models().CreatePolygonCut(cutter, id, {{300, -60, 0}, {360, 0, 0}, {300, 60, 0}, {240, 0, 0}}, 1, 20));
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(FileOf(id), file));
    double area = 0;
    for (const ncBlock_t& block : file.blocks)
        for (size_t i = 0; i + 1 < block.lines.size(); ++i) {
            const ncBlockLine_t &a = block.lines[i], &b = block.lines[i + 1];
            const double r = a.value1, half = std::hypot(a.x - b.x, a.y - b.y) / 2;
            // The straight part of the sum; the next step adds the piece between chord and arc
            // with the sign of the radius, so arcs that turn the other way take off. The root
            // holds for arcs of no more than half a circle.
            area += (a.x * b.y - b.x * a.y) / 2;
            if (r != 0) area += std::copysign(r * r * std::asin(half / std::abs(r)) - half * std::sqrt(r * r - half * half), r);
        }
    // The plate's 10 mm of thickness turn the limit of 2000 into 200 square millimetres, beside
    // about 120000 for the whole rhombus. An outline that lost an arc where it starts would show
    // up here.
    EXPECT_NEAR(area * 10, models().GetMass(id).volume, 2000);
}

TEST_F(NcPartFile, CountersinksLieWhereTheHeadsAre) {
    // Two plates, one on the other, screwed together from above and from below: a screw of 12 has a head of 26.88 by 7.44 mm.
    db_part_s lower = steel("PL15"), upper = steel("PL15");
    lower.place.depth = 2;  // behind its plane
    const int below = models().CreatePlate(lower, {{0, 0, 0}, {300, 0, 0}, {300, 100, 0}, {0, 100, 0}});
    upper.place.depth = 1;
    const int above = models().CreatePlate(upper, {{0, 0, 0}, {300, 0, 0}, {300, 100, 0}, {0, 100, 0}});
    for (const int turn : {0, 2}) {
        db_bolt_s bolt;
        bolt.standard = "10642-8.8";
        bolt.size = 12;
        bolt.hole = 13;
        bolt.structure = 0x16;
        bolt.positions = {{0, 0, 0}};
        bolt.place.rotation = turn;
        // With turn 0 the screw stands at x = 100 and its head is above, with turn 2 it stands at
        // 200 and is turned over. Both go through both plates, so each plate has two holes but one
        // head.
        const int id = models().CreateBolts(bolt, {below, above}, {100 + 50.0 * turn, 50, 0}, {290, 50, 0});
        ASSERT_TRUE(id);
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(id, 0, box));
        EXPECT_NEAR(turn ? -box.min.z : box.max.z, 15, 0.01) << "the head lies level with its plate";
    }
    // The cone narrows from 26.88 to the hole of 13 at 90 degrees, so its depth is half the
    // difference, 6.94. The screw at 200 has its head in the other plate and leaves a plain hole
    // here.
    EXPECT_EQ(Blocks(FileOf(above), "BO"),
              "BO\nv 100.00s 50.00s 26.88 6.94 0.00 0.00 90.00\nv 100.00s 50.00 13.00\nv 200.00s 50.00 13.00\n");
    // The lower plate has the head of the second screw on its back, so the cone stands in a block
    // of face h, while both holes stay with v.
    EXPECT_EQ(Blocks(FileOf(below), "BO"),
              "BO\nh 200.00s 50.00s 26.88 6.94 0.00 0.00 90.00\nBO\nv 100.00s 50.00 13.00\nv 200.00s 50.00 13.00\n");

    // A wider hole leaves less of the cone. Nobody sinks a slot by machine.
    const int single = models().CreatePlate(upper, {{0, 900, 0}, {300, 900, 0}, {300, 1000, 0}, {0, 1000, 0}});
    for (const int oversized : {1, 0}) {
        db_bolt_s bolt;
        bolt.standard = "10642-8.8";
        bolt.size = 12;
        bolt.hole = 13;
        bolt.structure = 0x16;
        bolt.positions = {{0, 0, 0}};
        bolt.slots = 1;
        bolt.slotX = 4;
        bolt.slotType = oversized;
        ASSERT_TRUE(models().CreateBolts(bolt, {single}, {oversized ? 100.0 : 200.0, 950, 0}, {290, 950, 0}));
    }
    NcTakeFaults();
    // The oversized hole is 13 + 4 = 17 wide, so the cone is (26.88 - 17) / 2 = 4.94 deep. The
    // slot begins at 200 - 4 / 2 = 198 and gets no cone, and that omission is the one fault
    // expected.
    EXPECT_EQ(Blocks(FileOf(single), "BO"),
              "BO\nv 100.00s 50.00s 26.88 4.94 0.00 0.00 90.00\nv 100.00s 50.00 17.00\nv 198.00s 50.00 13.00 0.00l 4.00\n");
    EXPECT_EQ(NcTakeFaults(), 1) << "the slot";
}

TEST_F(NcPartFile, CountersinksOfABentPlateAreSunkWhileItIsFlat) {
    db_bolt_s bolt;
    bolt.standard = "10642-8.8";
    bolt.size = 12;
    bolt.hole = 13;
    bolt.structure = 0x16;
    bolt.positions = {{0, 0, 0}};
    db_part_s crank = steel("PL10*100", 1), bracketOf = crank;
    // A cranked plate is screwed on from both sides of its sloped leg, which is 250 long.
    const int cranked = models().CreatePolybeam(crank, {{0, 0, 0}, {300, 0, 0}, {500, 150, 0}, {800, 150, 0}});
    // Turn 1 puts the screw at (400, 75), which is 125 up the sloped leg, and turn 3 at (480,
    // 135), which is 225 up. Laid flat, after the first leg of 300, these become 425 and 525. The
    // turns also send the heads to opposite faces.
    for (const int turn : {1, 3}) {
        bolt.place.rotation = turn;
        ASSERT_TRUE(models().CreateBolts(bolt, {cranked}, {360 + 40.0 * turn, 45 + 30.0 * turn, 0}, {500, 150, 0}));
    }
    NcTakeFaults();
    EXPECT_EQ(Blocks(FileOf(cranked), "BO"),
              "BO\nh 525.00s 50.00s 26.88 6.94 0.00 0.00 90.00\n"
              "BO\nv 425.00s 50.00s 26.88 6.94 0.00 0.00 90.00\nv 425.00s 50.00 13.00\nv 525.00s 50.00 13.00\n");

    // One screw through both legs of a bracket has its head in one of them.
    const int bracket = models().CreatePolybeam(bracketOf, {{0, 900, 0}, {200, 900, 0}, {200, 960, 0}, {0, 960, 0}});
    // The screw crosses both legs at x = 100. Along the flat plate that is 100 in the first leg
    // and 200 + 60 + 100 = 360 in the last. The bolt keeps turn 3 from the loop above, which
    // places its head in the last leg.
    ASSERT_TRUE(models().CreateBolts(bolt, {bracket}, {100, 930, 0}, {200, 930, 0}));
    EXPECT_EQ(Blocks(FileOf(bracket), "BO"),
              "BO\nv 100.00s 50.00 13.00\nv 360.00s 50.00s 26.88 6.94 0.00 0.00 90.00\nv 360.00s 50.00 13.00\n");
    // Counts for both bent plates, since the last call that cleared the count came before the
    // first of them was written.
    EXPECT_EQ(NcTakeFaults(), 0);
}

TEST_F(NcPartFile, TellsOfHolesThatBreakThroughAnEdge) {
    db_part_s part = steel("PL15");
    const int plate = models().CreatePlate(part, {{0, 0, 0}, {300, 0, 0}, {300, 100, 0}, {0, 100, 0}});
    db_bolt_s bolt;
    bolt.standard = "7990";
    bolt.size = 16;
    bolt.hole = 18;
    bolt.slotX = 40;
    bolt.positions = {{0, 0, 0}};
    // Drills the plate once, writes it and returns the faults of that writing. The bolt is deleted
    // before the return, so the next call finds the plate undrilled and its faults are its own.
    const auto faultsWith = [&](double x, double y, int slots) {
        bolt.slots = slots;
        const int id = models().CreateBolts(bolt, {plate}, {x, y, 0}, {x + 100, y, 0});
        NcTakeFaults();
        FileOf(plate);
        models().DeleteObject(id);
        return NcTakeFaults();
    };
    // The hole has a radius of 9: at 8 from the edge it breaks through by 1, at 10 it leaves 1.
    // The slot reaches 40 / 2 + 9 = 29 from its middle, more than the 25 to the edge; without
    // slots the length in slotX has no effect.
    EXPECT_EQ(faultsWith(100, 8, 0), 1);
    EXPECT_EQ(faultsWith(100, 10, 0), 0);
    EXPECT_EQ(faultsWith(25, 50, 1), 1) << "the end of a slot";
    EXPECT_EQ(faultsWith(25, 50, 0), 0);
}

TEST_F(NcPartFile, ABentPlateIsLaidFlat) {
    db_part_s part = steel("PL10*100", 1);
    part.contour = {{{0, 0, 0}}, {{1000, 0, 0}, 2, 0, 100}, {{1000, 1000, 0}}};
    const int id = models().CreatePolybeam(part, {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}});
    db_bolt_s bolts;  // in the second leg, 400 from its end
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.place.rotation = 1;
    bolts.positions = {{0, -20, 0}, {100, 20, 0}};
    ASSERT_TRUE(models().CreateBolts(bolts, {id}, {1000, 600, 0}, {1000, 700, 0}));
    bolts.slots = 1;
    bolts.slotX = 30;
    bolts.positions = {{0, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(bolts, {id}, {1000, 900, 0}, {1000, 1000, 0}));
    const std::string file = FileOf(id);
    // The flat plate has 900 of the first leg and 157.08 of the bend before the second leg begins
    // at y = 100. The hole at y = 600 lands at 900 + 157.08 + 500 = 1557.08, and the slot at 900
    // begins at 1857.08 - 15 = 1842.08.
    EXPECT_EQ(Blocks(file, "BO"), "BO\nv 1557.08s 30.00 22.00\nv 1657.08s 70.00 22.00\nv 1842.08s 50.00 22.00 0.00l 30.00\n") << file;
    // 900 + a quarter of a circle of 100 + 900
    EXPECT_EQ(Blocks(file, "AK KA"), "AK\nv 0.00u\n1957.08\n1957.08 100.00\n0.00 100.00\n0.00\nKA\n978.54 0.00 978.54 100.00 90.00 95.00\n")
        << file;
}

TEST_F(NcPartFile, BendLinesRunAcrossTheFront) {  // a bend within that face has none there
    // The bend is told by a line across the bar in the middle of its arc: 2200 + 800 * pi / 4 =
    // 2828.32. Its last number is the radius on the inside, 800 less half the size in the plane of
    // the bend: 800 - 75 = 725 for the IPE300 and 800 - 24.15 = 775.85 for the tube.
    for (const auto& [profile, rotation, line] : {std::tuple("IPE300", 1, "KA\n2828.32 0.00 2828.32 300.00 90.00 725.00\n"),
                                                  {"IPE300", 0, ""},
                                                  {"CHS48.3*4", 1, "KA\n2828.32 0.00 2828.32 48.30 90.00 775.85\n"},
                                                  {"CHS48.3*4", 0, "KA\n2828.32 0.00 2828.32 48.30 90.00 775.85\n"},  // it has no front
                                                  {"PL10*100", 0, ""},
                                                  {"L100*50*8", 0, ""}}) {
        SCOPED_TRACE(profile);
        db_part_s part = steel(profile, rotation);
        part.contour = {{{0, 0, 0}}, {{3000, 0, 0}, 2, 0, 800}, {{3000, 3000, 0}}};
        const int id = models().CreatePolybeam(part, {{0, 0, 0}, {3000, 0, 0}, {3000, 3000, 0}});
        NcTakeFaults();
        EXPECT_EQ(Blocks(FileOf(id), "KA"), line);
        // An empty expected line doubles as the expectation of one fault: where no bend line can
        // be given, the user must hear of it.
        EXPECT_EQ(NcTakeFaults(), *line == 0) << "the file is that of a straight one";
    }
}

TEST_F(NcPartFile, ABarBentInSpaceHasNoBendLines) {  // they can't tell how it turns about itself between them
    for (const char* profile : {"CHS48.3*4", "SHS50*4"})
        for (const double height : {0.0, 1000.0}) {
            db_part_s rail = steel(profile, 1);
            // With height 0 the last point falls on the one before it and leaves a single bend in
            // one plane, which can be told. With 1000 the last leg climbs out of that plane, and
            // the bend lines are left out with a fault.
            const int id = models().CreatePolybeam(rail, {{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {1000 - height, 1000, height}});
            NcTakeFaults();
            EXPECT_EQ(Blocks(FileOf(id), "KA").empty(), height > 0) << profile;
            EXPECT_EQ(NcTakeFaults(), height > 0) << profile;
        }
}

TEST_F(NcPartFile, AStringerRoundACurveStandsUprightAllTheWayWithItsHoles) {
    std::vector<Vector_c> way;
    // A helix of radius 1500 in steps of 15 degrees, rising 166.67 each. A leg is the root of
    // 391.58 squared and 166.67 squared, about 425.57 long.
    for (int i = 0; i <= 18; ++i) way.push_back({1500 * std::cos(i * M_PI / 12), 1500 * std::sin(i * M_PI / 12), i * 500 / 3.0});
    db_part_s flat = steel("FL300*12");
    const int id = models().CreatePolybeam(flat, way);
    // Leg 15 to 16 is drilled in its middle. The cross product with the vertical gives the
    // horizontal direction out of the curve, and the one with the leg again points up within the
    // flat. Moving 100 that way puts the hole at 150 + 100 = 250 from the lower edge of the 300
    // wide flat.
    const Vector_c leg = geometry::Normalised(way[16] - way[15]), outward = geometry::Normalised(geometry::Cross(leg, {0, 0, 1})),
                   at = (way[15] + way[16]) / 2 + geometry::Cross(outward, leg) * 100;
    db_bolt_s bolt;
    bolt.standard = "7990";
    bolt.size = 16;
    bolt.hole = 18;
    bolt.place.rotation = 1;
    bolt.positions = {{0, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(bolt, {id}, at, at + leg * 100));
    NcTakeFaults();
    const std::string file = FileOf(id);
    EXPECT_EQ(Blocks(file, "BO"), "BO\nv 6596.37s 250.00 18.00\n") << "after 15.5 legs of 425.6 mm";
    EXPECT_EQ(Blocks(file, "KA"), "");
    EXPECT_EQ(NcTakeFaults(), 1) << "it is rolled and twisted, which no bend line tells";
}

TEST_F(NcPartFile, AFlatIsAsThickAsItsSmallerSize) {
    std::string files[2];
    for (const int isWidthFirst : {0, 1}) {
        // The two spellings of the size need different rotations to stand the same way in the
        // model. Both bars then get the same slanting cut, so that a mix-up of width and thickness
        // would change the outline as well as the header.
        db_part_s flat = steel(isWidthFirst ? "PL200*20" : "PL20*200", isWidthFirst ? 0 : 1);
        const int id = models().CreateBeam(flat, {0, 0, 0}, {1000, 0, 0});
        const Vector_c corner[] = {{900, 0, 100}, {1000, 0, 0}, {900, 100, 100}};
        ASSERT_TRUE(models().CreateLineCut(id, corner));
        files[isWidthFirst] = FileOf(id);
    }
    EXPECT_EQ(files[0], files[1]);
    EXPECT_NE(files[0].find("PL20\n"), std::string::npos) << files[0];
}

TEST_F(NcPartFile, AMitreThroughTheThicknessIsABevelOfTheLongerSide) {
    db_part_s bar = steel("PL20*200", 1);
    const int id = models().CreateBeam(bar, {0, 0, 0}, {1000, 0, 0});
    // The plane is x = 990 + y and the bar is 20 thick about the axis, so the cut meets one side
    // at 980 and the other at 1000. The outline goes to the longer side and the bevel of 45
    // degrees takes the rest off.
    const Vector_c mitre[3] = {{990, 0, 0}, {1000, 10, 0}, {990, 0, 100}};
    ASSERT_TRUE(models().CreateLineCut(id, mitre));
    const std::string file = FileOf(id);
    EXPECT_EQ(Blocks(file, "AK"), "AK\nv 0.00u\n1000.00 0.00 0.00 45.00\n1000.00 200.00\n0.00 200.00\n0.00\n") << file;
}

TEST_F(NcPartFile, OutlinesStayWhereThePartIsCutForMachinesThatFindTheLongerSideThemselves) {
    constexpr char option[] = "QZ_DISABLE_NC_FACET_FIX";
    db_part_s bar = steel("PL20*200", 1);
    const int id = models().CreateBeam(bar, {0, 0, 0}, {1000, 0, 0});
    const Vector_c mitre[3] = {{990, 0, 0}, {1000, 10, 0}, {990, 0, 100}};
    ASSERT_TRUE(models().CreateLineCut(id, mitre));
    optOptions_c::Get().SetBool(option, true);
    const std::string file = FileOf(id);
    optOptions_c::Get().ResetToDefault(option);
    // With the option set the outline ends at 990, where the plane crosses the middle of the
    // thickness, and not at the 1000 of the longer side. The bevel is the same in both cases.
    EXPECT_EQ(Blocks(file, "AK"), "AK\nv 0.00u\n990.00 0.00 0.00 45.00\n990.00 200.00\n0.00 200.00\n0.00\n") << file;
}

TEST_F(NcPartFile, AMitredHollowSectionHasItsBevelsInTheWall) {
    db_part_s part = steel("RHS200*100*8", 1);
    const int id = models().CreateBeam(part, {0, 0, 0}, {1000, 0, 0});
    // The plane is x = 900 + z. The upper flange is longest outside, at z = 100, so x = 1000. The
    // lower one is longest inside the wall, at z = -92, so 808 and not the 800 of its outer side.
    // Hence the bevels have opposite signs.
    const Vector_c mitre[3] = {{900, 0, 0}, {900, 100, 0}, {1000, 0, 100}};  // longer above
    ASSERT_TRUE(models().CreateLineCut(id, mitre));
    const std::string file = Blocks(FileOf(id), "AK");  // each flange is as long as its longer side
    EXPECT_NE(file.find("AK\no 0.00s\n0.00 100.00\n1000.00 100.00 0.00 -45.00 8.00\n"), file.npos) << file;
    EXPECT_NE(file.find("AK\nu 0.00s\n808.00 0.00 0.00 45.00\n"), file.npos) << file;
}

TEST_F(NcPartFile, AHoleBesideTheAxisOfATubeLeansAllRound) {
    db_part_s part = steel("CHS168.3*5", 1);
    const int id = models().CreateBeam(part, {0, 0, 0}, {1000, 0, 0});
    db_bolt_s bolt;
    bolt.standard = "7990";
    bolt.size = 20;
    bolt.hole = 22;
    bolt.place.rotation = 1;
    bolt.positions = {{0, 20, 0}};
    ASSERT_TRUE(models().CreateBolts(bolt, {id}, {500, 0, 0}, {600, 0, 0}));
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(FileOf(id), file));
    int openings = 0;
    for (const ncBlock_t& block : file.blocks) {
        if (block.code != "IK") continue;
        // The bevel changes around the rim of the hole, so the extremes are compared. A bolt 20
        // off the axis with a hole of 22 gives edges at 9 and 31, and their asin over the radius
        // of 81.65 is about 6.3 and 22.3 degrees, with opposite signs.
        const auto [least, most] = std::ranges::minmax(block.lines, {}, &ncBlockLine_t::value2);
        // Its edges lie 9 and 31 beside the axis, the middle of the wall 81.65 from it.
        EXPECT_NEAR(most.value2, std::asin(9 / 81.65) * 180 / M_PI, 0.5);
        EXPECT_NEAR(least.value2, -std::asin(31 / 81.65) * 180 / M_PI, 0.5);
        ++openings;
    }
    // The bolt goes through both walls of the tube, so each must have its own opening.
    EXPECT_EQ(openings, 2);
}

TEST_F(NcPartFile, ThereIsNoneOfWhatNoMachineCuts) {
    db_shape_s cube;
    cube.box = {0, 0, 0, 100, 100, 100};
    // The bits of i choose the corner: 1 for x, 2 for y, 4 for z. The faces below name their
    // corners by these numbers.
    for (int i = 0; i < 8; ++i) cube.vertices.push_back({i & 1 ? 100. : 0, i & 2 ? 100. : 0, i & 4 ? 100. : 0});
    cube.faces = {{{0, 2, 3, 1}}, {{4, 5, 7, 6}}, {{0, 1, 5, 4}}, {{2, 6, 7, 3}}, {{0, 4, 6, 2}}, {{1, 3, 7, 5}}};
    db_part_s casting = steel(std::to_string(model::store::Db(model::store::DB_LIBRARY).Insert(cube))), cone = steel("PD200*100*8", 1);
    casting.kind = 5;
    const int item = model::objects::InsertPart(casting, {0, 0, 0}, {1000, 0, 0});
    // Shows that the item has a body of 100 cubed, so the empty file below comes from its kind and
    // not from a missing solid.
    EXPECT_NEAR(models().GetMass(item).volume, 1e6, 1);
    EXPECT_EQ(FileOf(item), "") << "the number of its shape is no thickness";
    EXPECT_EQ(FileOf(models().CreateBeam(cone, {0, 0, 0}, {1000, 0, 0})), "");
    db_part_s bent = steel("CHS114.3*5", 1);
    // A rounding of 50 is less than the tube's own radius of 57.15, so the inside of the bend
    // would fold over itself.
    bent.contour = {{{0, 0, 0}}, {{1000, 0, 0}, 2, 0, 50}, {{1000, 0, 1000}}};
    EXPECT_EQ(FileOf(models().CreatePolybeam(bent, {{0, 0, 0}, {1000, 0, 0}, {1000, 0, 1000}})), "") << "its radius is less than its own";
    model::store::Db(model::store::DB_LIBRARY).Clear();
}

TEST_F(NcPartFile, TellsOfHolesThatLean) {
    // A lean of 20 degrees is still drilled at the point on the web's middle, 145 of 290, and
    // reported; at 40 degrees the hole is left out and reported. The count is one in both cases.
    for (const auto& [angle, holes] : {std::pair(20.0, "BO\nv 1000.00s 145.00 22.00\n"), {40.0, ""}}) {
        db_part_s beam = steel("HEA300", 1);
        const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
        db_bolt_s skew;
        skew.standard = "7990";
        skew.size = 20;
        skew.hole = 22;
        skew.place.rotation = 1;
        skew.place.rotationOffset = angle;
        skew.positions = {{0, 0, 0}};
        ASSERT_TRUE(models().CreateBolts(skew, {id}, {1000, 0, 0}, {1100, 0, 0}));
        NcTakeFaults();
        EXPECT_EQ(Blocks(FileOf(id), "BO"), holes);
        EXPECT_EQ(NcTakeFaults(), 1);
    }
    for (const int depth : {0, 1, 2}) {  // through both flanges of a turned beam, and the web between them
        db_part_s turned = steel("IPE200", 1);
        turned.place.depth = depth;
        turned.place.rotationOffset = 10;
        const int id = models().CreateBeam(turned, {0, 0, 0}, {2000, 0, 0});
        db_bolt_s upright;
        upright.standard = "7990";
        upright.size = 20;
        upright.hole = 22;
        // Long enough to reach both flanges at each of the three depths, which move the beam up or
        // down against the bolt.
        upright.cutLength = upright.perfLength = 600;
        upright.positions = {{0, 0, 0}};
        ASSERT_TRUE(models().CreateBolts(upright, {id}, {1000, 0, 0}, {1100, 0, 0}));
        // From the axis to the middle of a flange are 100 - 4.25 = 95.75, and a turn of 10 degrees
        // shifts the hole by 95.75 * tan(10) = 16.88. From the middle at 50 that gives 33.12 above
        // and 66.88 below. Nothing is drilled in the web, which the bolt runs along.
        EXPECT_EQ(Blocks(FileOf(id), "BO"), "BO\no 1000.00s 33.12 22.00\nBO\nu 1000.00s 66.88 22.00\n") << depth;
    }
}

TEST_F(NcPartFile, AFlangeIsDrilledAboveTheWeb) {
    db_part_s beam = steel("HEA300", 1);
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    db_bolt_s slot;
    slot.standard = "7990";
    slot.size = 12;
    slot.hole = 14;
    slot.slots = 1;
    slot.slotX = 20;
    slot.positions = {{0, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(slot, {id}, {1000, 0, 145}, {1100, 0, 145}));
    // The slot lies over the web at the middle of the 300 wide flange, and its first end is at
    // 1000 - 20 / 2 = 990. It must be told once, on the flange.
    EXPECT_EQ(Blocks(FileOf(id), "BO"), "BO\no 990.00s 150.00 14.00 0.00l 20.00\n");
}

TEST_F(NcPartFile, WallsAreDrilledAndStudsMarkedFromTheSideWhereTheyAre) {
    for (const char* profile : {"HK400-10-20*300", "HQ400-10-20*300-20*500"}) {
        db_part_s girder = steel(profile, 1);
        const int id = models().CreateBeam(girder, {0, 0, 0}, {2000, 0, 0});
        for (const double side : {145.0, -145.0}) {
            db_bolt_s bolt;
            bolt.standard = "7990";
            bolt.size = 20;
            bolt.hole = 22;
            bolt.place.rotation = 1;
            bolt.positions = {{0, 0, 0}};
            // The side also shifts the hole along the beam, to 1145 or 855, so the expected text
            // shows which wall each block belongs to. The wall at y = 145 is face h and the one at
            // -145 is v.
            ASSERT_TRUE(models().CreateBolts(bolt, {id}, {1000 + side, side, 0}, {1900, side, 0}));
        }
        EXPECT_EQ(Blocks(FileOf(id), "BO"), "BO\nh 1145.00s 200.00 22.00\nBO\nv 855.00s 200.00 22.00\n") << profile;
    }

    db_part_s beam = steel("HEA300", 1);
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    for (const int turn : {0, 1, 2, 3}) {
        db_bolt_s stud;
        stud.standard = "13918-SD1";
        stud.size = 19;
        stud.length = 100;
        stud.positions = {{0, 0, 0}};
        stud.place.rotation = turn;
        // Each stud gets its own x, so the marks can be told apart: 100 on the upper flange, 300
        // on the lower, 200 and 400 on the web. The foot at y = 4 is marked on v, the face towards
        // negative y, so for studs the turn decides the face and not the side of the web on which
        // the foot was picked.
        const Vector_c foot = std::array<Vector_c, 4>{{{100, 0, 145}, {200, 4, 0}, {300, 0, -145}, {400, -4, 0}}}[size_t(turn)];
        ASSERT_TRUE(models().CreateBolts(stud, {id}, foot, foot + Vector_c{100, 0, 0}));
    }
    ncRunRecord_t record;
    record.popMarksOn = record.popMarkHoles = true;
    record.profileCodes = {"I"};
    EXPECT_EQ(Blocks(FileOf(id, record), "BO"),
              "BO\nh 400.00s 145.00m\nBO\no 100.00s 150.00m\nBO\nu 300.00s 150.00m\nBO\nv 200.00s 145.00m\n");
}

TEST_F(NcPartFile, OfATaperedBeamOnlyTheWebIsCut) {
    db_part_s beam = steel("HI300-500-10-16*200", 1);
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    NcTakeFaults();
    const std::string file = FileOf(id);
    // The web grows from 300 to 500 about its axis. Measured from the lowest point of the part, it
    // begins (500 - 300) / 2 = 100 up at the start and ends at 400 there.
    EXPECT_EQ(Blocks(file, "AK"), "AK\nv 0.00s 100.00\n2000.00\n2000.00 500.00\n0.00 400.00\n0.00 100.00\n");
    EXPECT_EQ(NcTakeFaults(), 2) << "its flanges lie aslant";
    ncPartFile_t read;
    ASSERT_TRUE(NcParsePartFile(file, read));
    EXPECT_DOUBLE_EQ(read.height, 500);
    // The average height is 400, less two flanges of 16, which gives the 368 of the web. Together
    // with the flanges that is 10080 square millimetres, or about 79.1 kg per metre.
    EXPECT_NEAR(read.weight, (2 * 16 * 200 + 368 * 10) * 7.85e-3, 0.2) << "a metre on an average";
}

TEST_F(NcPartFile, OffsetsOfItsEndsTurnABarButLeaveItsFile) {
    for (const char* profile : {"IPE300", "UPN200", "RHS200*100*5", "PL10*200", "HI700-400-8-12*200"})
        for (const int across : {1, 2}) {
            db_part_s drawn = steel(profile, 1), moved = drawn;
            // The moved bar is drawn level and its end shifted by 300 in y or z, which puts it
            // where the other one is drawn aslant. Both get the same bolts, so files and faults
            // must agree.
            moved.place.d2[across] = 300;
            const Vector_c start{0, 0, 0}, end = across == 1 ? Vector_c{6000, 300, 0} : Vector_c{6000, 0, 300};
            std::string files[2];
            int faults[2];
            const int beams[] = {models().CreateBeam(drawn, start, end), models().CreateBeam(moved, start, {6000, 0, 0})};
            for (const int i : {0, 1}) {
                db_bolt_s bolts;
                bolts.standard = "7990";
                bolts.size = 16;
                bolts.hole = 18;
                bolts.place.rotation = 1;
                bolts.positions = {{0, 0, 0}, {100, 0, 0}};
                EXPECT_TRUE(models().CreateBolts(bolts, {beams[i]}, end * 0.5, end * 0.6));
                NcTakeFaults();
                files[i] = Blocks(FileOf(beams[i]), "AK IK BO");
                faults[i] = NcTakeFaults();
            }
            // Two parts without a file would also be equal, so the first is checked to have
            // something in it.
            EXPECT_NE(files[0], "") << profile;
            EXPECT_EQ(files[1], files[0]) << profile << ", offset " << across;
            EXPECT_EQ(faults[1], faults[0]) << profile << ", offset " << across;
        }
}

TEST_F(NcPartFile, TheSawCutsWhatFittingsAndCutsLeave) {
    db_part_s beam = steel("HEA200", 1);
    const int id = models().CreateBeam(beam, {0, 0, 0}, {6000, 0, 0});
    // The order of the three points tells which side goes. For the fitting y comes before z and
    // the normal points to +x; for the cut z comes before y and it points to -x. So both ends are
    // removed and 5880 - 120 = 5760 remain.
    const Vector_c fitting[3] = {{5880, 0, 0}, {5880, 100, 0}, {5880, 0, 100}}, cut[3] = {{120, 0, 0}, {120, 0, 100}, {120, 100, 0}};
    ASSERT_TRUE(models().CreateFitting(id, fitting));
    ASSERT_TRUE(models().CreateLineCut(id, cut));
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(FileOf(id), file));
    EXPECT_DOUBLE_EQ(file.length, 5760);
}

TEST_F(NcPartFile, ASaddledTubeIsAsLongAsItsDrawingSays) {
    db_part_s tube = steel("SHS100*5"), post = steel("D168.3");
    const int id = models().CreateBeam(tube, {0, 0, 0}, {1500, 0, 0}), cutter = models().CreateBeam(post, {1500, -400, 0}, {1500, 400, 0});
    ASSERT_TRUE(models().CutPartWithPart(id, cutter));
    geometry::Extrema_c box;  // sheets take their lengths from there
    ASSERT_TRUE(models().GetExtrema(id, 0, box));
    // The round post of radius 84.15 bites deepest at its middle. At the tube's edges, 50 off, it
    // reaches back by 67.69, so the tube is longest there, about 1432.3, and that is its length on
    // the drawing and in the file.
    EXPECT_NEAR(box.max.x, 1500 - std::sqrt(84.15 * 84.15 - 50 * 50), 0.15);
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(FileOf(id), file));
    EXPECT_NEAR(file.length, box.max.x, 0.05);
}

TEST_F(NcPartFile, ASlightCutAlongThePartIsOutlinedToItsEnd) {
    db_part_s beam = steel("HEA200", 1);  // of its web 150 mm are left at the start, 145 at the end
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    // The plane falls by 5 over the length of the beam and rises by 5 for each 100 across it, so
    // the two sides of the web end at slightly different heights.
    const Vector_c cut[3] = {{0, 0, 55}, {2000, 0, 50}, {0, 100, 60}};
    ASSERT_TRUE(models().CreateLineCut(id, cut));
    ncPartFile_t file;
    ASSERT_TRUE(NcParsePartFile(FileOf(id), file));
    std::string edgeOfTheWeb;
    for (const ncBlock_t& block : file.blocks)
        for (const ncBlockLine_t& line : block.lines)
            if (block.lines[0].face == 'v') edgeOfTheWeb += tools::FormatText("%.2f,%.2f ", line.x, line.y);
    // With the lower edge at -95 the middle of the web is 150 high at the start and 145 at the
    // end. Its sides lie 3.25 from the middle, where the plane is 0.16 higher, and the outline
    // follows the longer side.
    EXPECT_EQ(edgeOfTheWeb, "0.00,0.00 2000.00,0.00 2000.00,145.16 0.00,150.16 0.00,0.00 ");
}

TEST_F(NcPartFile, ARandomCutAlongThePartIsOutlinedWhereMaterialIsLeft) {
    // The seed is fixed, so a failure can be repeated and the number i in the message leads back
    // to the same bar and cut.
    std::mt19937 random(1);
    const auto between = [&](double a, double b) { return std::uniform_real_distribution(a, b)(random); };
    for (int i = 0; i < 120; ++i) {
        const char* profile =
            std::array{"SHS100*5", "CC200*70*20*2", "HK200-10-12*150", "D80", "ZZ200*70*20*2", "HQ300-10-20*200-20*400"}[size_t(i % 6)];
        db_part_s bar = steel(profile, 1);
        const int id = models().CreateBeam(bar, {0, 0, 0}, {2000, 0, 0});
        const double turn = between(0, 2 * M_PI), slope = between(-0.05, 0.05);
        // The vector out points across the bar at a random angle. The plane goes through a point
        // near the middle of the bar, moved 30 outwards; its second point climbs by the slope
        // along the bar and its third is square to both, so the cut runs nearly lengthwise.
        const Vector_c out{0, std::cos(turn), std::sin(turn)}, at = Vector_c{1000, between(-50, 50), between(-50, 50)} + out * 30;
        const Vector_c cut[3] = {at, at + Vector_c{1000, 0, 0} + out * (1000 * slope), at + Vector_c{0, -out.z, out.y} * 100};
        const std::optional<ncPart_t> part = models().CreateLineCut(id, cut) ? NcReadPart(id) : std::nullopt;
        if (!part) continue;  // nothing is left
        const geometry::SystemScope scope{geoTransformation_t()};
        for (const char letter : {'v', 'o', 'u', 'h'}) {
            const std::optional<ncFace_t> face = NcFace(*part, letter);
            if (!face) continue;
            const std::vector<ncOutline_t> outlines = NcOutlines(*part, *face);
            // Behind the corners of a wall lie others.
            const double width = geometry::Dot(face->y, part->box.max - part->box.min), inside = 2 * face->section - face->high;
            // For a wall away from the axis the probes keep its thickness and 1 mm more from both
            // edges, since material of the adjoining walls would otherwise be measured there.
            const double corner = inside > 0 ? face->high - face->low + 1 : 0;
            for (int probe = 0; probe < 200; ++probe) {
                const Vector_c p{between(0, part->Length()), std::lerp(corner, width - corner, between(0, 1)), 0};
                bool isOutlined = false;
                double nearest = 1e9;
                for (const ncOutline_t& outline : outlines)
                    for (size_t k = 0; k < outline.points.size(); ++k) {
                        const Vector_c &a = outline.points[k], &b = outline.points[(k + 1) % outline.points.size()], way = b - a;
                        // Counts the edges to one side of the point and turns the answer over at
                        // each, so openings inside an outline need no case of their own. The first
                        // condition lets through no edge that is level in y, which keeps the
                        // division from having a zero below it.
                        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + way.x * (p.y - a.y) / way.y) isOutlined = !isOutlined;
                        const double along = std::clamp(geometry::Dot(p - a, way) / geometry::Dot(way, way), 0.0, 1.0);
                        nearest = std::min(nearest, geometry::Distance(p, a + way * along));
                    }
                std::vector<Vector_c> hits;
                double thickness = 0;
                const Vector_c under = face->origin + Vector_c{p.x, 0, 0} + face->y * p.y;
                // Measures the steel actually left under the probe, from the inner to the outer
                // side of the wall, as the check that does not depend on the outline.
                solids::IntersectLine(part->solid, under + face->out * inside, under + face->out * face->high, hits, &thickness);
                // Outline and solid must agree on whether there is steel, except within 0.5 mm of
                // an outline edge, where rounding can decide either way.
                ASSERT_TRUE(isOutlined == (thickness > 0.001) || nearest < 0.5)
                    << i << ' ' << profile << ' ' << letter << ' ' << p.x << ',' << p.y << " is " << thickness << " thick, " << nearest
                    << " off";
            }
        }
    }
}

TEST_F(NcPartFile, EachProfileHasItsFacesAndIsDrilledFromThem) {
    // The numbers are the widths of the outlines. Where flanges go to both sides of the web they
    // are measured across all of it with the thickness counted once: 80 + 80 - 5 = 155 for
    // BLZ200*80*5 and 70 + 60 - 2 = 128 for EF200*70*60*20*2.
    for (const auto& [profile, faces, holes] : {std::tuple("BLU200*75*5", "v200 o75 u75", "v"),
                                                {"L100*80*10", "v100 u80", "v"},
                                                {"T150-10-15*140", "v140 o150", "o"},
                                                {"SHS100*5", "v100 o100 u100 h100", "hv"},
                                                {"CC200*70*20*2", "v200 o70 u70 h20 h200", "v"},
                                                {"BLZ200*80*5", "v200 o155 u80", "v"},
                                                {"EF200*70*60*20*2", "v200 o128 u60", "v"},
                                                {"CW200*70*20*2", "v200 o70 u70 h20 h200", "v"},
                                                {"CU100*80*30*2", "v100 o108 u30 u136 h100", "hv"},
                                                {"D50", "v50", "v"}}) {
        db_part_s beam = steel(profile, 1);
        const int id = models().CreateBeam(beam, {0, 0, 0}, {1000, 0, 0});
        ASSERT_TRUE(id) << profile;
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 12;
        bolts.hole = 14;
        bolts.place.rotation = 1;
        bolts.positions = {{0, 0, 0}};
        models().CreateBolts(bolts, {id}, {200, 0, 0}, {400, 0, 0});
        const std::string file = FileOf(id);
        ncPartFile_t read;
        ASSERT_TRUE(NcParsePartFile(file, read)) << profile;
        std::string outlines, drilled;
        for (const ncBlock_t& block : read.blocks) {
            const auto& lines = block.lines;
            if (block.code == "BO") drilled += lines[0].face;
            if (block.code != "AK") continue;
            // Five lines are a closed rectangle, the fifth repeating the first. More would mean
            // that roundings or neighbouring walls had left steps in the outline of an uncut bar.
            EXPECT_EQ(lines.size(), 5u) << file;
            // The small addition keeps a width like 199.9999 from being cut down to 199.
            outlines += (outlines.empty() ? "" : " ") + std::string(1, lines[0].face) +
                        std::to_string(int(std::ranges::max(lines, {}, &ncBlockLine_t::y).y + 0.001));
        }
        EXPECT_EQ(outlines, faces) << profile << file;
        EXPECT_EQ(drilled, holes) << profile;
    }

    pdbProfileItem_c purlin;
    purlin.name = "ROUNDED Z";
    ASSERT_TRUE(purlin.SetType(15, 15001) && purlin.SetNumber("ROUNDING_RADIUS", 1, 4) && profiles()->AddProfile(purlin));
    db_part_s uncut = steel(purlin.name, 1);
    const std::string file = Blocks(FileOf(models().CreateBeam(uncut, {0, 0, 0}, {2000, 0, 0})), "AK");
    // The rounding of 4 must leave no extra points: the front of the uncut bar is a plain
    // rectangle.
    EXPECT_TRUE(file.starts_with("AK\nv 0.00o\n2000.00\n2000.00 200.00\n0.00 200.00\n0.00\nAK\n")) << file;
    EXPECT_TRUE(profiles()->DeleteProfile(purlin.name));
}

TEST_F(NcPartFile, ShowsWhereAStiffenerBelongs) {
    db_part_s beam = steel("IPE400", 1), plate = steel("PL10");
    const int id = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    for (const double side : {1.0, -1.0}) {  // between the flanges, one on each side of the web
        // The web is 8.6 thick, so each plate begins 4.3 from its middle. Their different x, 1000
        // and 2000, tell the two sides apart in the file.
        const double web = side * 4.3, edge = side * 90, x = side > 0 ? 1000 : 2000;
        const int stiffener = models().CreatePlate(plate, {{x, web, -186.5}, {x, edge, -186.5}, {x, edge, 186.5}, {x, web, 186.5}});
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 5;
        weld.shop = 1;
        ASSERT_TRUE(models().CreateWeld(weld, id, stiffener));
    }
    // The first line is a comment and the second is for another kind of part. The third matches by
    // the pattern IPE* and sets the marks 30 from the ends of the foot: 13.5 + 30 = 43.5 and 386.5
    // - 30 = 356.5.
    NcSetPopMarkRules("# comment\nI * L * LEFT NONE 30 0 ALL\nI IPE* B * LEFT NONE 30 0 ALL");
    NcSetScribingRules("I * B * 0 1 0 0");
    ncRunRecord_t record;
    record.popMarksOn = record.scribingOn = true;
    record.profileCodes = {"I"};
    const std::string file = FileOf(id, record);
    // The feet measure 10 by 373 and begin 13.5 above the beam's lower edge; the first one stands behind the web.
    EXPECT_EQ(Blocks(file, "BO"), "BO\nh 995.00s 43.50m\nh 995.00s 356.50m\nBO\nv 1995.00s 43.50m\nv 1995.00s 356.50m\n");
    EXPECT_EQ(Blocks(file, "KO"),
              "KO\nh 1005.00s 386.50\nh 995.00s 386.50\nh 995.00s 13.50\nh 1005.00s 13.50\nh 1005.00s 386.50\n"
              "KO\nv 1995.00s 386.50\nv 2005.00s 386.50\nv 2005.00s 13.50\nv 1995.00s 13.50\nv 1995.00s 386.50\n");
    const std::optional<ncPart_t> part = NcReadPart(id);
    EXPECT_NEAR(NcPointOnPart(*part, 'v', {1995, 43.5, 0}).z, 4.3, 0.01) << "views show them on the web";
    EXPECT_NEAR(NcPointOnPart(*part, 'h', {995, 43.5, 0}).z, -4.3, 0.01);
    ncPartFile_t read;
    ASSERT_TRUE(NcParsePartFile(file, read));
    // Writes again what was read and compares the scribed outlines, so nothing of them may be lost
    // in either direction.
    EXPECT_EQ(Blocks(NcFormatPartFile(read), "KO"), Blocks(file, "KO")) << "the lines survive the settings";
    NcSetPopMarkRules("");
    NcSetScribingRules("");
    // The record still asks for marks and scribing, but without rules there is nothing to set.
    // Clearing the rules also keeps them from the tests that follow.
    EXPECT_EQ(Blocks(FileOf(id, record), "BO KO"), "");
}

TEST_F(NcPartFile, MarksAreOnlyOnTheFaceThatAPartStandsOn) {
    NcSetPopMarkRules("* * B * LEFT NONE 0 0 ALL");
    ncRunRecord_t record;
    record.popMarksOn = true;
    record.profileCodes = {"I", "SO"};
    // A gusset above the web, in line with it, and a cleat on a web of 2 mm
    for (const auto& [profile, y, z, marks] : {std::tuple("IPE400", 0.0, 200.0, "BO\no 1000.00s 95.00m\no 1300.00s 95.00m\n"),
                                               {"ZZ200*70*20*2", 1.0, 0.0, "BO\nh 1000.00o 105.00m\nh 1300.00o 105.00m\n"}}) {
        db_part_s beam = steel(profile, 1), plate = steel("PL10");
        const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
        const Vector_c out = z > 0 ? Vector_c{0, 0, 100} : Vector_c{0, 100, 0}, a{1000, y, z}, b{1300, y, z};
        const int gusset = models().CreatePlate(plate, {a, b, b + out, a + out});
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 5;
        weld.shop = 1;
        ASSERT_TRUE(models().CreateWeld(weld, id, gusset));
        EXPECT_EQ(Blocks(FileOf(id, record), "BO"), marks);
    }
    NcSetPopMarkRules("");
}

TEST_F(NcPartFile, PopMarksStandWhereTheirRuleSays) {
    // A plate of 1000 by 400 carries one of 100 by 300 with three holes, which runs towards smaller y.
    db_part_s carrier = steel("PL20"), small = steel("PL10");
    carrier.place.depth = 2;
    const int id = models().CreatePlate(carrier, {{0, 0, 0}, {1000, 0, 0}, {1000, 400, 0}, {0, 400, 0}});
    small.place.depth = 1;
    const int other = models().CreatePlate(small, {{200, 350, 0}, {200, 50, 0}, {300, 50, 0}, {300, 350, 0}});
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 5;
    weld.shop = 1;
    ASSERT_TRUE(models().CreateWeld(weld, id, other));
    db_bolt_s holes;
    holes.standard = "7990";
    holes.size = 16;
    holes.hole = 18;
    holes.structure = 1;
    holes.cutLength = 8;
    // The bolts run towards larger y from (250, 125), so an offset of 25 lands at x = 225 and one
    // of -25 at 275. Two holes are on the right and one is on the left, at 275, 275 and 225, which
    // lets the rules for holes differ.
    holes.positions = {{0, -25, 0}, {0, 25, 0}, {150, -25, 0}};
    ASSERT_TRUE(models().CreateBolts(holes, {other}, {250, 125, 10}, {250, 300, 10}));
    ncRunRecord_t record;
    record.popMarksOn = true;
    record.profileCodes = {"B"};
    std::string found;
    for (const char* position : {"LEFT", "CROSSLEFT", "CROSSRIGHT", "SECLEFT", "SECRIGHT", "HOLESLEFT", "HOLESRIGHT", "HOLESBOTH"}) {
        // LEFT keeps 30 from the ends of the small plate, 50 and 350, which gives 80 and 320. The
        // CROSS rules keep 30 from the edges of the carrier instead, which gives 30 and 370.
        NcSetPopMarkRules("B * B * " + std::string(position) + " NONE 30 0 ALL");
        std::string marks;
        for (const ncPopMark_t& mark : NcPopMarks(*NcReadPart(id)))
            marks += " " + std::to_string(int(std::lround(mark.at.x))) + "," + std::to_string(int(std::lround(mark.at.y)));
        found += position + marks + "\n";
    }
    // An angle on its end, its heel at x = 600
    db_part_s angle = steel("L100*100*10", 1);
    // The angle covers x from 600 to 700 and y from 150 to 250. With a distance of 20 the marks
    // stand on the side of its heel at 170 and 230.
    NcSetPopMarkRules("B * L * ANGLE NONE 20 0 ALL");
    const int standing = models().CreateBeam(angle, {650, 200, 0}, {650, 200, 500});
    ASSERT_TRUE(models().CreateWeld(weld, id, standing));
    for (const ncPopMark_t& mark : NcPopMarks(*NcReadPart(id)))
        found += " " + std::to_string(int(std::lround(mark.at.x))) + "," + std::to_string(int(std::lround(mark.at.y)));
    NcSetPopMarkRules("");
    EXPECT_EQ(found,
              "LEFT 200,80 200,320\nCROSSLEFT 200,30 200,370\nCROSSRIGHT 300,30 300,370\nSECLEFT 300,320 300,80\nSECRIGHT 200,320 200,80\n"
              "HOLESLEFT 225,125\nHOLESRIGHT 275,125 275,275\nHOLESBOTH 275,125 225,125 275,275\n 600,170 600,230");
}

TEST_F(NcPartFile, APartMarkInTheStampCountsLooseAndWeldedParts) {
    db_part_s beam = steel("IPE400", 1), plate = steel("PL10");
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 5;
    weld.shop = 1;
    const int main = models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    std::vector<int> plates;
    // The third plate stands beyond the end of the beam and is not welded. All three have the same
    // size and so the same mark, and the count must not depend on the assembly they belong to.
    for (const double x : {500, 1000, 5000})
        plates.push_back(models().CreatePlate(plate, {{x, 4.3, -186.5}, {x, 90, -186.5}, {x, 90, 186.5}, {x, 4.3, 186.5}}));
    ASSERT_TRUE(models().CreateWeld(weld, main, plates[0]) && models().CreateWeld(weld, main, plates[1]));
    ASSERT_TRUE(fenestra::drive::RunAction("NumberModified"));
    ncRunRecord_t record;
    record.stamp.elements = {{NC_STAMP_TEXT, "A"}};
    for (const int mode : {NC_STAMP_PART, NC_STAMP_OTHER}) {
        record.hardStampMode = mode;
        for (const int id : plates) {
            EXPECT_EQ(NcPartQuantity(id, {record, "", "", plates, true}), 3) << mode;
            EXPECT_NE(Blocks(FileOf(id, record), "SI"), "") << mode;
        }
    }
}

// One file is made for all parts with the same mark.
TEST_F(NcPartFile, PartsWithOtherMarksGetOtherNumbers) {
    db_part_s beam = steel("IPE400", 1), plate = steel("PL10");
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 5;
    weld.shop = 1;
    std::vector<int> beams, stiffeners;
    for (const double x : {1000, 800, 1000}) {
        // Taken before the beam is added, so the beams lie at y = 0, 2000 and 4000 and do not
        // touch.
        const double y = 2000.0 * double(beams.size());
        beams.push_back(models().CreateBeam(beam, {0, y, 0}, {3000, y, 0}));
        stiffeners.push_back(
            models().CreatePlate(plate, {{x, y + 4.3, -186.5}, {x, y + 90, -186.5}, {x, y + 90, 186.5}, {x, y + 4.3, 186.5}}));
        ASSERT_TRUE(models().CreateWeld(weld, beams.back(), stiffeners.back()));
    }
    // The beams are alike in themselves; where a stiffener is welded on makes no difference as
    // long as no marks are made.
    EXPECT_EQ(Numbered(beams), " 1 1 1");

    ncSettingsName_ci marked;
    ASSERT_TRUE(marked.MakeText("NCFileSettings", {{.create = 1, .pop_marks = 1, .settings_name = "DSTV files"}}));
    tools::CopyUtf8(diaGetNcFilesRecord()->settings, marked.GetText());
    NcSetPopMarkRules("I * B * LEFT NONE 30 0 ALL");
    // Turning on the marks makes the numbers doubtful without any change to the model. The second
    // beam, with its stiffener at 800 instead of 1000, then gets a number of its own.
    EXPECT_FALSE(model::AreMarksNumbered(beams)) << "since nobody knows whether their marks agree";
    EXPECT_EQ(Numbered(beams), " 1 3 1");
    EXPECT_TRUE(model::AreMarksNumbered(beams));
    *diaGetNcFilesRecord() = {};
    EXPECT_EQ(Numbered(beams), " 1 3 1") << "also on the next day, before anybody has opened the dialog";

    models().DeleteObject(stiffeners[2]);
    EXPECT_FALSE(models().AreNumbered(std::vector{beams[2]}));
    EXPECT_TRUE(models().AreNumbered(std::vector{beams[0]}));
    // Without its stiffener the third beam has no marks any more, so it agrees with neither of the
    // others and gets a new number. Once the rules are gone, all three are alike again.
    EXPECT_EQ(Numbered(beams), " 1 3 4");
    NcSetPopMarkRules("");
    *diaGetNcFilesRecord() = {};
    EXPECT_EQ(Numbered(beams), " 1 1 1");
}

TEST_F(NcPartFile, BeamsWithOtherStudsGetOtherNumbersOnceStudsAreMarked) {
    db_part_s beam = steel("IPE400", 1);
    std::vector<int> beams;
    for (const double spacing : {500.0, 300.0, 500.0}) {
        const double y = 2000.0 * double(beams.size());
        beams.push_back(models().CreateBeam(beam, {0, y, 0}, {3000, y, 0}));
        db_bolt_s studs;
        studs.standard = "13918-SD1";
        studs.size = 19;
        studs.length = 100;
        studs.positions = {{0, 0, 0}, {spacing, 0, 0}};
        // The beam has been added already, so a size of 3 means the third. Its studs lie at the
        // same x as those of the first beam, and where they were picked in height must not make
        // another part of it.
        const double height = beams.size() == 3 ? 0 : 200;  // the same studs, picked in the middle of the beam
        ASSERT_TRUE(models().CreateBolts(studs, {beams.back()}, {500, y, height}, {600, y, height}));
    }
    EXPECT_EQ(Numbered(beams), " 1 1 1");
    ncSettingsName_ci marked;
    ASSERT_TRUE(marked.MakeText("NCFileSettings", {{.create = 1, .pop_marks = 1, .settings_name = "DSTV files"}}));
    tools::CopyUtf8(diaGetNcFilesRecord()->settings, marked.GetText());
    // Stud marks are an own setting shared by the program. The old value is kept here and put back
    // at the end.
    const bool before = std::exchange(NcMarkSettings().marksHoles, true);
    EXPECT_FALSE(model::AreMarksNumbered(beams));
    EXPECT_EQ(Numbered(beams), " 1 2 1");
    EXPECT_TRUE(model::AreMarksNumbered(beams));
    NcMarkSettings().marksHoles = before;
    *diaGetNcFilesRecord() = {};
}

TEST_F(NcPartFile, PartsOfOneMarkWithOtherStampsGetFilesOfTheirOwn) {
    db_part_s beam = steel("IPE400", 1);
    for (int phase = 2; phase <= 10; ++phase) models().CreatePhaseHandler()->Add();
    ncRunRecord_t record;
    record.stamp.elements = {{NC_STAMP_TEXT, "PHASE "}, {NC_STAMP_PHASE, ""}, {NC_STAMP_TEXT, " LOT "}, {NC_STAMP_LOT, ""}};
    // Adds a beam for each phase, numbers the model and writes all files anew. The beams are equal
    // and share one mark, so the files can differ in nothing but the stamp. The result lists each
    // file with its quantity and the text of its stamp.
    const auto filesAfter = [&](const std::vector<int>& phases, int mode) {
        for (const int phase : phases) {
            models().SetCurrentPhase(phase);
            EXPECT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0}));
        }
        models().SetCurrentPhase(1);
        models().CommitChanges();
        EXPECT_TRUE(fenestra::drive::RunAction("NumberModified"));
        record.hardStampMode = mode;
        const std::string folder = db_get_project_directory_name();
        // Files of the run before are removed, and the list of written files is forgotten below,
        // so the result shows this run alone.
        for (const std::string& name : tool_get_files_from_dir(folder, "*.nc1")) tool_remove_file(folder + "/" + name);
        NcResetWrittenList();
        EXPECT_EQ(NcCreateAll(record), NC_DONE);
        NcResetWrittenList();
        std::string found;
        for (const std::string& name : tool_get_files_from_dir(folder, "*.nc1")) {
            const std::string text = tools::LoadFile(folder + "/" + name).value_or("");
            ncPartFile_t file;
            EXPECT_TRUE(NcParsePartFile(text, file)) << text;
            found += name + " " + std::to_string(file.quantity);
            for (const ncBlock_t& block : file.blocks)
                if (block.code == "SI") found += " " + block.lines[0].text;
            found += "\n";
        }
        return found;
    };
    // The name of the file carries phase and lot after the @, here 2 and 0, even while it is the
    // only file. So it need not change when parts of other phases join later.
    EXPECT_EQ(filesAfter({2, 2}, NC_STAMP_OTHER), "_1@2-0.nc1 2 PHASE 2 LOT 0\n");
    EXPECT_EQ(filesAfter({1, 10}, NC_STAMP_OTHER), "_1.nc1 1 PHASE 1 LOT 0\n_1@2-0.nc1 2 PHASE 2 LOT 0\n_1@10-0.nc1 1 PHASE 10 LOT 0\n")
        << "the file of phase 2 keeps its name";
    // Without a stamp nothing sets the four beams apart, the two of phase 2 and those of phases 1
    // and 10, so one file has all four.
    EXPECT_EQ(filesAfter({}, NC_STAMP_NONE), "_1.nc1 4\n");
}

TEST_F(NcPartFile, MarksThatReadTheSameHaveFilesOfTheirOwn) {
    db_part_s beam = steel("IPE400", 1);
    for (const auto& [prefix, start] : {std::pair("P", 11), {"P1", 1}}) {
        // Without a separator P with 11 and P1 with 1 both read P11, though they are different
        // marks. The length of 1000 times the start number shows which beam went into which file.
        beam.partNumber = {prefix, start};
        EXPECT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {start * 1000.0, 0, 0}));
    }
    Numbered({});
    const std::string separator = optOptions_c::Get().GetString("QZ_PART_NUMBER_SEPARATOR");
    optOptions_c::Get().SetString("QZ_PART_NUMBER_SEPARATOR", "");
    EXPECT_EQ(NcCreateAll({}), NC_DONE);
    const std::string folder = db_get_project_directory_name();
    // The blank before the length matters: without it 1000.00 would also be found in 11000.00.
    for (const auto& [name, length] : {std::pair("P11.nc1", "11000.00"), {"P11~2.nc1", "1000.00"}})
        EXPECT_NE(tools::LoadFile(folder + "/" + name).value_or("").find(std::string(" ") + length + "\n"), std::string::npos) << name;
    NcResetWrittenList();
    optOptions_c::Get().SetString("QZ_PART_NUMBER_SEPARATOR", separator);
}

TEST_F(NcPartFile, ATubeWithAnAttachedPartIsRefusedOnce) {
    // Two equal tubes share a mark, so the refusal must be told for the mark and not for each of
    // them.
    for (const double y : {0.0, 1000.0}) {
        db_part_s tube = steel("SPD100*5", 1), lug = steel("PL10");
        const int id = models().CreateBeam(tube, {0, y, 0}, {1000, y, 0});
        ASSERT_TRUE(models().AttachToPart(id, models().CreatePlate(lug, {{400, y, 48}, {500, y, 48}, {500, y, 120}, {400, y, 120}})));
    }
    models().CommitChanges();
    ASSERT_TRUE(fenestra::drive::RunAction("NumberModified"));
    const std::string folder = db_get_project_directory_name();
    // A refused part does not make the run fail. It returns as done, writes no file and leaves the
    // reason in the log.
    EXPECT_EQ(NcCreateAll({}), NC_DONE);
    NcResetWrittenList();
    EXPECT_TRUE(tool_get_files_from_dir(folder, "*.nc1").empty());
    const std::string log = tools::LoadFile(folder + "/dstv_nc.log").value_or("");
    const size_t told = log.find("will not be exported");
    EXPECT_NE(told, log.npos);
    EXPECT_EQ(log.find("will not be exported", told + 1), log.npos) << log;
}

TEST_F(NcPartFile, AHardStampKeepsClearOfHoles) {
    db_part_s plate = steel("PL10");
    const int id = models().CreatePlate(plate, {{0, 0, 0}, {1000, 0, 0}, {1000, 200, 0}, {0, 200, 0}});
    const std::optional<ncPart_t> part = NcReadPart(id);
    ASSERT_TRUE(part);
    // Letter case 2 writes capitals: the "-a" of the text comes out as -A after the material.
    const ncStampSettings_t settings{.elements = {{NC_STAMP_MATERIAL, ""}, {NC_STAMP_TEXT, "-a"}}, .depth = 2, .letterCase = 2};
    EXPECT_EQ(NcWriteHardStamp(*part, settings, {}), "SI\n  v   30.00u   50.00    0.00 020  S235JR-A\n");
    // The hole covers x from 60 to 80 and y from 50 to 70, where the letters would run from (30,
    // 50). The stamp moves across the plate to 90 and keeps its distance from the end.
    EXPECT_EQ(NcWriteHardStamp(*part, settings, {{'v', 70, 60, 20}}), "SI\n  v   30.00u   90.00    0.00 020  S235JR-A\n");
    EXPECT_EQ(NcWriteHardStamp(*part, {.elements = {{NC_STAMP_ATTRIBUTE, "nobody"}}}, {}), "") << "a value that the part lacks";

    // Stamps the same text on a plate of the given size. The smaller the plate, the nearer the
    // stamp comes to its edge; on one only 20 wide it finds no room and the result is empty.
    const auto onPlate = [&](double length, double width, int depth) {
        const int small = models().CreatePlate(plate, {{0, 0, 0}, {length, 0, 0}, {length, width, 0}, {0, width, 0}});
        return NcWriteHardStamp(NcReadPart(small).value(), {.elements = {{NC_STAMP_TEXT, "P123"}}, .depth = depth}, {});
    };
    EXPECT_EQ(onPlate(80, 80, 0), "SI\n  v   17.00u   52.00    0.00 020  P123\n") << "nearer to the edge than wanted, but on it";
    EXPECT_EQ(onPlate(300, 50, 1), "SI\n  v   32.00u   27.00    0.00 020  P123\n");
    EXPECT_EQ(onPlate(300, 20, 1), "");

    db_part_s channel = steel("BLU200*75*8", 1);
    const std::optional<ncPart_t> behind = NcReadPart(models().CreateBeam(channel, {0, 0, 0}, {1000, 0, 0}));
    ASSERT_TRUE(behind);
    // The channel is stamped on its back, yet a hole given on face v still pushes the stamp aside,
    // just as on the plate.
    EXPECT_EQ(NcWriteHardStamp(*behind, settings, {{'v', 70, 60, 20}}), "SI\n  h   30.00u   90.00    0.00 020  S235JR-A\n")
        << "through holes are holes there, too";
    optOptions_c::Get().SetBool("QZ_HARD_STAMP_BY_ORIENTATION_MARK", true);
    const std::string stamp = NcWriteHardStamp(*behind, settings, {});
    EXPECT_TRUE(stamp.starts_with("SI\n") && stamp.ends_with("S235JR-A\n")) << stamp;
    optOptions_c::Get().ResetToDefault("QZ_HARD_STAMP_BY_ORIENTATION_MARK");
}

TEST_F(NcPartFile, ATubeIsLaidFlatWithTheCutOfItsWall) {
    db_part_s tube = steel("CHS219.1*8", 1);
    const int id = models().CreateBeam(tube, {0, 0, 0}, {1000, 0, 0});
    ASSERT_TRUE(id);
    // The wall is 8 thick, so its middle has a diameter of 219.1 - 8 = 211.1, and that circle is
    // the width of the flat plate.
    EXPECT_EQ(Blocks(FileOf(id), "AK"), "AK\nv 0.00u\n1000.00\n1000.00 663.19\n0.00 663.19\n0.00\n") << "pi times 211.1";
    const char* const asPlate = "QZ_TUBE_UNWRAP_USE_PLATE_PROFILE_TYPE_IN_NC";
    EXPECT_NE(FileOf(id).find("\n  B\n"), std::string::npos);
    optOptions_c::Get().SetBool(asPlate, false);
    EXPECT_NE(FileOf(id).find("\n  RO\n"), std::string::npos) << "some machines roll it themselves";
    optOptions_c::Get().ResetToDefault(asPlate);
    const Vector_c mitre[3] = {{900, 0, 0}, {1000, 100, 0}, {900, 0, 100}};
    ASSERT_TRUE(models().CreateLineCut(id, mitre));
    const std::string outline = Blocks(FileOf(id), "AK");
    EXPECT_EQ(outline.find_first_of("wt"), outline.npos) << "its waves are no notches";
    // The inside of the wall is the longer one below, so the outline ends at the inner radius before the cut's middle, with 45 degrees.
    std::istringstream lines(outline);
    double shortest = 1000, angle = 0;
    for (std::string line; std::getline(lines, line);) {
        double x = 0, y = 0, radius = 0, bevel = 0;
        // The trailing zeros were dropped by Blocks, so a short line ends the reading early and
        // leaves the missing values at 0. The first line of each block starts with letters and
        // gives x = 0, which the check below passes over together with the start of the tube.
        std::istringstream(line) >> x >> y >> radius >> bevel;
        if (x > 1 && x < shortest) {
            shortest = x;
            angle = bevel;
        }
    }
    // The plane is x = 900 + y, and the inner radius is 109.55 - 8 = 101.55, so the shortest place
    // lies at 798.45. The outer side would give 790.45.
    EXPECT_NEAR(shortest, 900 - 101.55, 0.5);
    EXPECT_NEAR(angle, 45, 0.1);
}

TEST_F(NcPartFile, ABentTubeIsOutlinedAsItLooks) {
    db_part_s rail = steel("CHS48.3*4", 1), cutter = steel("PL10");
    rail.contour = {{{0, 0, 0}}, {{1000, 0, 0}, 2, 0, 200}, {{1000, 0, 1000}}};
    const int id = models().CreatePolybeam(rail, {{0, 0, 0}, {1000, 0, 0}, {1000, 0, 1000}});
    const std::string plain = "AK\nv 0.00u\n1914.16\n1914.16 48.30\n0.00 48.30\n0.00\n";  // 800 + a quarter of a circle of 200 + 800
    EXPECT_EQ(Blocks(FileOf(id), "AK IK"), plain);
    const std::vector<Vector_c> slit{{400, 0, -10}, {500, 0, -10}, {500, 0, 10}, {400, 0, 10}};
    ASSERT_TRUE(models().CreatePolygonCut(cutter, id, slit, 1, 100));
    // The slit is 20 high about the axis, so on the front of 48.3 it runs from 24.15 - 10 = 14.15
    // to 34.15.
    EXPECT_EQ(Blocks(FileOf(id), "AK IK"), plain + "IK\nv 400.00u 14.15\n400.00 34.15\n500.00 34.15\n500.00 14.15\n400.00 14.15\n");

    const int drained = models().CreatePolybeam(rail, {{0, 0, 0}, {1000, 0, 0}, {1000, 0, 1000}});
    const Vector_c y{0, 24, 0};
    // The plate of 24 lies about y = 24 and so reaches from 12 to 36. That opens the near wall of
    // the tube and leaves the far one whole, so no opening may be written and the fault tells of
    // it.
    cutter = steel("PL24");
    ASSERT_TRUE(models().CreatePolygonCut(cutter, drained, {slit[0] + y, slit[1] + y, slit[2] + y, slit[3] + y}));
    NcTakeFaults();
    EXPECT_EQ(Blocks(FileOf(drained), "AK IK"), plain);
    EXPECT_EQ(NcTakeFaults(), 1) << "it is open on one side only";
}

TEST_F(NcPartFile, TellsOfCutsThatDoNotGoThroughOrTooFar) {
    for (const char* profile : {"PL20*200", "D60"})
        for (const int thickness : {200, 20}) {  // from the middle of the cut, which lies on the part's surface
            db_part_s bar = steel(profile, 1), cutter = steel("PL" + std::to_string(thickness));
            const int id = models().CreateBeam(bar, {0, 0, 0}, {1000, 0, 0});
            geometry::Extrema_c box;
            ASSERT_TRUE(models().GetExtrema(id, 0, box));
            // The cut is centred on the surface and reaches half its thickness inwards. With 200
            // it goes 100 deep and through both profiles; with 20 it goes 10 deep, which is half
            // of the flat and a sixth of the bar of 60.
            const double y = box.max.y;
            ASSERT_TRUE(models().CreatePolygonCut(cutter, id, {{400, y, -10}, {500, y, -10}, {500, y, 10}, {400, y, 10}}));
            NcTakeFaults();
            EXPECT_EQ(Blocks(FileOf(id), "IK").empty(), thickness == 20) << profile;
            EXPECT_EQ(NcTakeFaults(), thickness == 20) << profile;
        }

    db_part_s plate = steel("PL20*200", 1), cutter = steel("PL10");
    const int id = models().CreateBeam(plate, {0, 0, 0}, {1000, 0, 0});
    // The cut is higher than the flat, 300 against 200, and so parts it completely between x = 400
    // and 500.
    ASSERT_TRUE(models().CreatePolygonCut(cutter, id, {{400, 0, -150}, {500, 0, -150}, {500, 0, 150}, {400, 0, 150}}, 1));
    FileOf(id);
    EXPECT_EQ(NcTakeFaults(), 1) << "it falls into two pieces";

    db_part_s beam = steel("HEA300", 1);
    cutter = steel("PL40");
    const int column = models().CreateBeam(beam, {0, 0, 0}, {1000, 0, 0});
    // The cut lies about the top of the beam and reaches from the middle of the flange, y = 0, out
    // past its edge at 150. What remains still hangs together, so there is nothing to report.
    ASSERT_TRUE(models().CreatePolygonCut(cutter, column, {{0, 0, 145}, {200, 0, 145}, {200, 200, 145}, {0, 200, 145}}));
    FileOf(column);
    EXPECT_EQ(NcTakeFaults(), 0) << "half of its flange is cut off, out from the middle";

    db_part_s profile = steel("IPE300"), upright = steel("HEA300");
    const int joist = models().CreateBeam(profile, {0, 0, 1500}, {2000, 0, 1500});
    // The joist starts at the middle of the column, whose web and flange are cut out of it.
    // Between them a loose piece stays behind, which the file cannot hold together with the joist.
    ASSERT_TRUE(models().CutPartWithPart(joist, models().CreateBeam(upright, {0, 0, 1000}, {0, 0, 2000})));
    FileOf(joist);
    EXPECT_EQ(NcTakeFaults(), 1) << "a piece of it is left over between the flanges";
}
