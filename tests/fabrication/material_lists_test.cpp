// Material lists of a small assembly against figures worked out by hand.

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "fabrication/mis/mis_details.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/mis/mis_values.h"
#include "fundora/conversion.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// Two beams with a name and a finish that hold separators, side by side: each carries its twin and a plate, and has four shop bolts, four
// site bolts and a hole without a bolt.
class MaterialLists : public testing::Test {
protected:
    MaterialLists() {
        system.NewModel();
        for (const double y : {0.0, 5000.0}) {
            const int beam = Beam(y), twin = Beam(y + 300);
            db_part_s plate = Part("PL10");
            plate.name = "PLATE";
            // Begins at the middle line of the beam and reaches 150 to one side, beyond the edge
            // of the flange; the length of the weld in the KISS list depends on it.
            const int other = models().CreatePlate(plate, {{0, y, 205}, {400, y, 205}, {400, y + 150, 205}, {0, y + 150, 205}});
            for (const int secondary : {twin, other}) {
                db_weld_s weld;
                weld.seams[0].type = 10;
                weld.seams[0].size = 5;
                weld.shop = weld.connectAssemblies = weld.around = 1;
                EXPECT_TRUE(models().CreateWeld(weld, beam, secondary));
            }
            for (const int kind : {0, 1, 2}) {  // holes only, shop, site
                db_bolt_s bolts;
                bolts.standard = "7990";
                bolts.size = 20;
                bolts.hole = 22;
                bolts.place.rotation = 1;
                bolts.structure = kind ? 0x16 : 1;
                bolts.assemblyType = kind == 1;
                bolts.positions = {{0, -50, 0}, {0, 50, 0}, {100, -50, 0}, {100, 50, 0}};
                // One hole and twice four bolts make nine holes in the beam, and 18 in both.
                if (!kind) bolts.positions.resize(1);
                EXPECT_TRUE(models().CreateBolts(bolts, {beam}, {400 + 500.0 * kind, y, 0}, {600 + 500.0 * kind, y, 0}));
            }
        }
        models().CommitChanges();
        // The lists go by marks, so the numbering must have run before any test asks for one.
        EXPECT_TRUE(vgRunScriptLine("action NumberModified", nullptr));
    }

    static db_part_s Part(const char* profile) {
        db_part_s part;
        // Holds what would break a list apart: the # between the fields of DSTV, the comma between
        // those of KISS, and a line break.
        part.name = "BEAM, #1\nWEST";
        part.finish = "RED#2,3";
        part.profile = profile;
        part.material = "S235JR";
        part.place.rotation = 1;
        return part;
    }
    static int Beam(double y) {
        db_part_s beam = Part("IPE400");
        return models().CreateBeam(beam, {0, y, 0}, {3000, y, 0});
    }

    // Lines that begin with one of the letters; marks and dates left out by the columns asked for
    static std::string List(nc_mis_list_settings_t settings, const std::string& letters, char separator, std::vector<size_t> columns) {
        std::string text, found;
        MisWriteList(settings, productmodel::Structural().ObjectIds(DB_PART), text);
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            // An empty line gives a null character here, which is in none of the letters, and so
            // drops out.
            if (letters.find(line[0]) == letters.npos) continue;
            std::vector<std::string> fields;
            std::istringstream stream(line);
            // An empty field at the very end of a line is not found and shows as "-".
            for (std::string field; std::getline(stream, field, separator);) fields.push_back(field);
            // The line ends at the number equal to the last one asked for, so that number must not
            // stand earlier in the list as well.
            for (const size_t i : columns) found += (i < fields.size() ? fields[i] : "-") + (i == columns.back() ? "\n" : "|");
        }
        return found;
    }

    System system;
};

}  // namespace

TEST_F(MaterialLists, DstvCountsEachPartAndBoltOnce) {
    // The twin has the beam's own mark, and is a part of its own all the same.
    EXPECT_EQ(List({.MIS_type = MIS_DSTV}, "HW", '#', {0, 1, 2, 3, 5, 6, 9}),
              "H|IPE400|3000||2|S235JR|BEAM,  1 WEST\n"
              "W|IPE400|3000||2|S235JR|BEAM,  1 WEST\n"
              "W|PL10*150|400|150|2|S235JR|PLATE\n");
    // The last column has the holes: 1 + 4 + 4 in the beam, none in its twin or the plate, as the
    // bolts go through the beam alone.
    EXPECT_EQ(List({.MIS_type = MIS_DSTV}, "HW", '#', {17, 18, 19, 22}), "RED 2,3||10|9\nRED 2,3||10|0\nRED 2,3||11|0\n");
    EXPECT_EQ(List({.MIS_type = MIS_DSTV}, "S", '#', {1, 4}), "20|500002\n20|600003\n") << "shop and site bolts, and no holes";
    // One twin, one plate, four shop bolts and four site bolts; the hole without a bolt adds no
    // line.
    EXPECT_EQ(List({.MIS_type = MIS_DSTV}, "A", '#', {2}), "1\n1\n4\n4\n") << "in one assembly";
}

TEST_F(MaterialLists, PartsWhoseMarksReadTheSameAreCountedApart) {
    // Without a separator both marks read P11: P with 11, and P1 with 1. The lengths of 11000 and
    // 1000 tell the two beams apart in the lists.
    for (const auto& [prefix, start] : {std::pair("P", 11), {"P1", 1}}) {
        db_part_s beam = Part("IPE200");
        beam.partNumber = beam.assemblyNumber = {prefix, start};
        EXPECT_TRUE(models().CreateBeam(beam, {0, 9000, 0}, {start * 1000.0, 9000, 0}));
    }
    EXPECT_TRUE(vgRunScriptLine("action NumberModified", nullptr));
    // Kept as a copy and put back on the last line. The checks in between do not end the test, so
    // that line is reached even when one of them fails.
    const std::string separator = optOptions_c::Get().GetString("QZ_PART_NUMBER_SEPARATOR");
    optOptions_c::Get().SetString("QZ_PART_NUMBER_SEPARATOR", "");
    const std::string list = List({.MIS_type = MIS_DSTV}, "H", '#', {1, 2, 5});
    // Counted together they would show as one line with a quantity of 2.
    EXPECT_NE(list.find("IPE200|11000|1\n"), list.npos) << list;
    EXPECT_NE(list.find("IPE200|1000|1\n"), list.npos) << list;

    // The EPC list counts only what stands on multi drawings, so these have to be made first.
    for (const char* line : {"action SelectAll", "action CreateAssemblyDrawings", "action SelectAll"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    system.Run("acmd_create_multi_assembly_drawing", "by_assemblies");
    std::string epc;
    MisWriteList({.MIS_type = MIS_EPC}, productmodel::Structural().ObjectIds(DB_PART), epc);
    for (const char* member : {"\nP11\n1\nIPE200\n11000.00\n", "\nP11\n1\nIPE200\n1000.00\n"}) EXPECT_NE(epc.find(member), epc.npos) << epc;
    optOptions_c::Get().SetString("QZ_PART_NUMBER_SEPARATOR", separator);
}

TEST_F(MaterialLists, KissTellsWhatTheWorkshopDoes) {
    // The line with the star has a single field, hence the dashes. Here the comma gives way to a
    // blank and the # stays, the other way round from DSTV. The eight bolts of each kind are four
    // from each beam.
    EXPECT_EQ(List({.MIS_type = MIS_KISS, .kiss_type = 1}, "D*", ',', {0, 5, 6, 7, 9, 10, 11}),
              "*|-|-|-|-|-|-\n"
              "D|2|IPE|400|3000.00|RED#2 3|BEAM  #1 WEST\n"
              "D|8|MB|20X50|50.00||Shop\n"
              "D|8|MB|20X50|50.00||Field\n"
              "D|2|IPE|400|3000.00|RED#2 3|BEAM  #1 WEST\n"
              "D|2|PL|10X150|400.00|RED#2 3|PLATE\n");
    // The 18 holes are nine in each beam, through a web of 8.6. For the weld, the plate starts at
    // the middle of a flange 180 wide: one side of 400 and two pieces of 90 lie on it, together
    // 580, while the far side hangs free.
    EXPECT_EQ(List({.MIS_type = MIS_KISS, .kiss_type = 1}, "L", ',', {1, 2, 3, 4}), "Holes|18|22.00|8.60\nWeld|2|5.00|580.00\n")
        << "the foot of a plate, 400 by 150, as far as the flange carries it";
}

TEST_F(MaterialLists, KissHasTheWidthOfAShortFlatAsDrawingsDo) {
    // Wider than it is long: the 270 of the profile must remain the width and the 170 the length,
    // though the larger number might be taken for the length.
    db_part_s flat = Part("PL10*270");
    EXPECT_TRUE(models().CreateBeam(flat, {0, 9000, 0}, {170, 9000, 0}));
    EXPECT_TRUE(vgRunScriptLine("action NumberModified", nullptr));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "PL|10X270|170.00", List({.MIS_type = MIS_KISS}, "D", ',', {6, 7, 9}));
}

TEST_F(MaterialLists, OversizedHolesAreRound) {
    const int beam = Beam(9000);
    // The two groups differ only in their slot type. With type 0 the hole keeps its 22 and is a
    // slot; with type 1 the 6 is added to the diameter, which gives a round hole of 28.
    for (const int type : {0, 1}) {
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 20;
        bolts.hole = 22;
        bolts.place.rotation = 1;
        bolts.positions = {{0, 0, 0}};
        bolts.slots = 1;
        bolts.slotX = 6;
        bolts.slotType = type;
        EXPECT_TRUE(models().CreateBolts(bolts, {beam}, {400 + 500.0 * type, 9000, 0}, {600 + 500.0 * type, 9000, 0}));
    }
    std::string holes;
    for (const MisHoleEntry& hole : MisCollectHoles(beam, 1)) holes += hole.kind + (" " + MisFormatMillimetres(hole.diameter)) + "\n";
    EXPECT_EQ(holes, "Slotted 22\nRound 28\n");
}

TEST_F(MaterialLists, BothWallsOfATubeHaveAHole) {
    db_part_s tube = Part("CHS88.9*5");
    const int id = models().CreateBeam(tube, {0, 9000, 0}, {1000, 9000, 0});
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 12;
    bolts.hole = 14;
    bolts.positions = {{0, 0, 0}, {100, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(bolts, {id}, {400, 9000, 0}, {600, 9000, 0}));
    const std::vector<MisHoleEntry> holes = MisCollectHoles(id, 1);
    // Fatal, because the next line reads the first entry.
    ASSERT_EQ(holes.size(), 1u);
    // Two positions through two walls make four holes, each as deep as one wall of 5 and not as
    // the whole tube.
    EXPECT_EQ(std::pair(holes[0].count, holes[0].depth), std::pair(4, 5.0));
}

TEST_F(MaterialLists, EpcCountsWhatStandsOnMultiDrawings) {
    std::string text;
    // Run before any drawing exists: the list then returns 0 and stays empty rather than failing.
    EXPECT_EQ(MisWriteList({.MIS_type = MIS_EPC}, productmodel::Structural().ObjectIds(DB_PART), text), 0);
    EXPECT_EQ(text, "") << "no multi drawing yet";
    for (const char* line : {"action SelectAll", "action CreateAssemblyDrawings", "action SelectAll"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    system.Run("acmd_create_multi_assembly_drawing", "by_assemblies");
    EXPECT_GT(MisWriteList({.MIS_type = MIS_EPC}, productmodel::Structural().ObjectIds(DB_PART), text), 0);
    // Two beams, each with its twin and a plate; eight records with those at the beginning and the end
    EXPECT_TRUE(
        text.ends_with("\n&D\n1\nMISC\n*\n0\n&S\n\\1\n*\n1\n1\n2\n*\n&M\n\\1\n2\nIPE400\n3000.00\n0\n*\n*\n*\n0\n"
                       "&M\n\\2\n2\nIPE400\n3000.00\n0\n*\n*\n*\n0\n&M\n\\3\n2\nPL10*150\n400.00\n0\n*\n*\n*\n0\n&H\n6\n8\n"))
        << text;

    // Made after the drawings, so it is the one part the message below has to count.
    Beam(20000);  // which no drawing shows
    for (const char* line : {"action NumberModified", "action CreateMISList", "set mis_attrib MIS_type EPC"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // Static because the callback is passed as a plain function and can capture nothing. The
    // message may come in pieces, so they are joined before the search.
    static std::string told;
    vgRunScriptLine("push mis_attrib create_all", [](const char* piece) { told += piece; });
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "missing in the EPC list (1)", told);
}

TEST_F(MaterialLists, ImperialListsMeasureMetricSections) {  // whose names would read as so many inches
    // The cleat is welded to the main part of an existing assembly, so that it is listed as a
    // member of it.
    const int first = models().GetMainPart(models().GetAssemblyOf(productmodel::Structural().ObjectIds(DB_PART)[0]));
    db_part_s angle = Part("L100*100*10");
    // The quotation mark is there to be replaced: the list shows it as an apostrophe.
    angle.name = "\"CLEAT";
    // 254 is ten inches exactly, which makes the lengths below easy to check.
    const int id = models().CreateBeam(angle, {0, 0, 900}, {254, 0, 900});
    db_weld_s weld;
    weld.connectAssemblies = weld.shop = 1;
    EXPECT_TRUE(models().CreateWeld(weld, first, id));
    models().CommitChanges();
    optOptions_c::Get().SetBool("QZ_IMPERIAL", true);
    const std::string steel = List({.MIS_type = MIS_STEEL2000}, "\\", ',', {4, 5, 6, 7, 9, 16});
    std::string eje;
    MisWriteList({.MIS_type = MIS_EJE}, {id}, eje);
    const std::string kiss = List({.MIS_type = MIS_KISS}, "D", ',', {6, 7});
    std::string dstv;
    // A second switch besides the option, set only around the DSTV list to show that its length
    // stays at 254.
    conversion::set_use_imperial_units(true);
    MisWriteList({.MIS_type = MIS_DSTV}, {id}, dstv);
    conversion::set_use_imperial_units(false);
    // Both switches are back before the first check, so a failure does not leave inches to the
    // tests that follow.
    optOptions_c::Get().SetBool("QZ_IMPERIAL", false);
    EXPECT_NE(dstv.find("#254#"), dstv.npos) << "its readers know millimetres alone: " << dstv;
    // 100 / 25.4 is 3.937 and 10 / 25.4 is 0.394; the section is measured, though its name keeps
    // the metric numbers.
    EXPECT_NE(steel.find("L100*100*10|3.937|3.937|0.394|254.000 mm|'CLEAT\n"), steel.npos) << steel;
    // In sixteenths of an inch: 100 mm is 62.99 and gives 63, 10 mm is 6.3 and gives 6, and 254 mm
    // is 160.
    EXPECT_NE(eje.find("L  63    63    6     160"), eje.npos) << eje;
    EXPECT_NE(kiss.find("MB|20X50\n"), kiss.npos) << "M20 is no 13/16 inch: " << kiss;
}

TEST(MaterialListValues, InInches) {
    System system;
    // Inches with fractions in their lowest terms: 374.65 / 25.4 is 14.75, written 14-3/4. A full
    // foot of 304.8 remains 12 inches.
    for (const auto& [mm, text] : std::initializer_list<std::pair<double, const char*>>{
             {25.4, "1"}, {19.05, "3/4"}, {374.65, "14-3/4"}, {323.85, "12-3/4"}, {304.8, "12"}})
        EXPECT_EQ(MisFormatFeetInchText(mm), text);
    // The text is read as inches but comes back in millimetres, hence the division. A text that is
    // not understood counts as 0 and fails the comparison.
    for (const auto& [text, inches] : std::initializer_list<std::pair<const char*, double>>{{"4", 4}, {"1/4", 0.25}, {"3-1/2", 3.5}})
        EXPECT_NEAR(MisParseInches(text).value_or(0) / 25.4, inches, 1e-9) << text;
    EXPECT_FALSE(MisParseInches("A"));
    // A blank before a number becomes a hyphen; those before an x and at the end vanish.
    EXPECT_EQ(MisCompactProfileName("L 4 x 4 x 1/4 "), "L-4x-4x-1/4");
    EXPECT_EQ(MisSplitProfile("PL10*200").numbers, (std::vector<std::string>{"10", "200"}));
    // What rounds to nothing is written as a bare 0, without decimals.
    EXPECT_EQ(MisFormatMillimetres(0.0004), "0");
}
