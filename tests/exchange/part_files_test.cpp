/*
 * Builds small models, writes them through the export macros and checks the outcome, either by
 * searching the text or by importing it into a fresh model and comparing shapes(). The "type"
 * parameter picks the format, and export and import number the formats differently. One current
 * model is shared, and NewModel replaces it, so whatever is needed from the old one is read before
 * that call. Tests that create their parts directly commit them before exporting. The log and the
 * message listener are shared too: the log is taken beforehand to drop older text, and a replaced
 * listener is put back at the end.
 */
#include <array>
#include <iterator>
#include <numbers>
#include <sstream>

#include "base/messages/error_listener.h"
#include "exchange/exchange_run.h"
#include "geometry/polygons.h"
#include "support/arcs.h"

namespace {

// Macro numbers for exportAll, import and run, which name their file parameter "file". The other
// pair used below, 1000004 and 1000005, calls it "filename".
constexpr int exporting = 1000007, importing = 1000008;

// Each search starts behind the previous match, so a piece that is listed twice has to occur
// twice. Text between the pieces is ignored.
void expectPieces(const std::string& file, std::initializer_list<const char*> pieces) {  // in this order
    size_t at = 0;
    for (const std::string piece : pieces) {
        const size_t found = file.find(piece, at);
        EXPECT_NE(found, std::string::npos) << piece << "\nafter\n" << file.substr(at);
        // A missing piece leaves the position alone, so the later ones are still looked for behind
        // the last match and one gap gives one failure. Adding the length to npos would wrap round
        // to a small number and begin again near the start.
        if (found != std::string::npos) at = found + piece.size();
    }
}

}  // namespace

TEST(PartText, BeamsComeBackAndPlatesAreSkipped) {
    System system;
    system.NewModel("from");
    makeBeams();
    Arc_s unused;
    // Taken before the plates are made, because the import brings back only the beams and the
    // comparison must not count the plates.
    const std::vector<std::string> before = shapes(unused);
    for (const char* profile : {"PL10", "PL12.7"}) {
        db_part_s plate = part(profile);
        models().CreatePlate(plate, {{6000, 0, 0}, {6400, 0, 0}, {6400, 300, 0}, {6000, 300, 0}});
    }
    models().CommitChanges();
    // The shift of 100 on the way out and of -100 on the way in must cancel, otherwise the shapes
    // would differ by it.
    const std::string file = exportAll(exporting, "file", {{"type", "3"}, {"origin_x", "100"}});
    // The plates do get into the file, so it is the import that passes over them and counts them
    // in its log.
    expectPieces(file, {" PL10 0\n4\n", " PL12.7 0\n4\n"});
    system.NewModel("to");
    // Drops what the export logged, so that the sentence about two plates can only come from the
    // import.
    system.TakeLog();
    import(importing, "file", file, {{"type", "1"}, { "origin_x", "-100" }});
    EXPECT_EQ(shapes(unused), before) << file;
    EXPECT_NE(system.TakeLog().find("2 contour plates of the file are not imported"), std::string::npos);

    system.NewModel("broken");
    // Cuts the file at the end of its first line, then of its second and so on up to the seventh,
    // leaving out the line break itself. Not one of these beginnings is a complete file, so each
    // has to log an error.
    for (size_t end = file.find('\n'), line = 1; line < 8; ++line, end = file.find('\n', end + 1)) {
        // Without this the error of the previous round would satisfy the check.
        system.TakeLog();
        import(importing, "file", file.substr(0, end), {{ "type", "1" }});
        EXPECT_NE(system.TakeLog().find("Error: "), std::string::npos) << "cut off in line " << line;
    }
    // None of the seven failed imports may leave a part behind: a broken file is refused as a
    // whole and not read up to its gap.
    EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_PART).empty());
}

TEST(PartFiles, ItemsThatAreLeftOutAreTold) {  // none of these formats can hold their shapes
    System system;
    system.NewModel();
    db_part_s beam = part("HEA200"), item = part("Anchor"), rafter = part("HI300-600-8-12*200");
    item.kind = 5;
    // This gives the beam the twist, and the rafter, which grows from 300 to 600, gives the taper
    // that the messages below have to mention.
    beam.warping2 = 10;
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    models().CreateBeam(rafter, {0, 5000, 0}, {3000, 5000, 0});
    // Asserted because the file is later searched for the absence of "Anchor", which would also
    // hold if the item had never been made.
    ASSERT_TRUE(models().CreateBeam(item, {0, 1000, 0}, {0, 1000, 500}));
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    std::string told;
    // The listener refers to the local string told, so the earlier one has to be back in place
    // before this test ends.
    const msgErrorListener_t before = msgSetErrorListener([&](const std::string& text) { told += text; });
    // The first row is spelled as a tuple since it alone gives the list its element type; the
    // braced rows are converted to it.
    for (const auto& [macro, parameter, type] : {std::tuple(exporting, "file", "1"),
                                                 {exporting, "file", "2"},
                                                 {exporting, "file", "3"},
                                                 {exporting, "file", "4"},
                                                 {1000004, "filename", "2"}}) {
        told.clear();
        const std::string file = exportAll(macro, parameter, {{"type", type}});
        // The beam proves that the export worked at all. The two macros write its profile
        // differently, as HEA200 and as HE200A, and the rafter's name contains neither text.
        EXPECT_NE(file.find(macro == exporting ? "HEA" : "HE200A"), std::string::npos);
        EXPECT_EQ(file.find("Anchor"), std::string::npos);
        EXPECT_TRUE(told.starts_with("Some parts were not transferred.")) << told << macro << " " << type;
        const bool isScia = macro == exporting && std::string_view(type) == "2";  // it has one outline for each part
        // Compared for equality, so the formats that can hold a taper must also keep quiet about
        // it.
        EXPECT_EQ(told.find("tapers") != told.npos, isScia) << told;
        EXPECT_EQ(told.find("twists") != told.npos, macro == exporting) << told;
        told.clear();
        // /dev/null is no directory, so opening a file below it fails for any user, even one who
        // may write everywhere. The message is cleared before, because starts_with looks at the
        // beginning of the collected text.
        run(macro, {{"type", type}, {parameter, "/dev/null/out.txt"}});
        EXPECT_TRUE(told.starts_with("Nothing was exported: /dev/null/out.txt could not be written.")) << macro << " " << type << told;
    }
    msgSetErrorListener(before);
}

TEST(PartFiles, ABoxOfPlatesStaysHollowOrIsNamed) {
    System system;
    system.NewModel();
    // The box is 400 by 300 outside with plates of 20 and 10, which leaves a hollow of 360 by 280.
    // The rafter is only there for the message about tapers.
    db_part_s box = part("HK400-10-20*300"), rafter = part("HI300-600-8-12*200");
    const int id = models().CreateBeam(box, {0, 0, 0}, {3000, 0, 0});
    models().CreateBeam(rafter, {0, 5000, 0}, {3000, 5000, 0});
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    const std::string scia = exportAll(exporting, "file", {{"type", "2"}});
    // Narrows the text to the outline of the box, from its first point to the length that follows.
    // If a mark is missing, npos is handed on from search to search and ends in the assertion
    // below.
    const size_t from = scia.find("   O ", scia.find("tp \"HK\"")), end = scia.find("ln ", from);
    ASSERT_NE(end, scia.npos) << scia;
    std::istringstream lines(scia.substr(from, end - from));
    std::vector<Vector_c> loops[2], closing;
    for (auto [letter, p] = std::pair(' ', Vector_c()); lines >> letter >> p.x >> p.y;)
        (letter == 'N' ? closing : loops[letter == 'I' || !loops[1].empty()]).push_back(p);
    const auto area = [](const std::vector<Vector_c>& loop) { return geometry::AreaVector(loop).z; };
    EXPECT_NEAR(std::abs(area(loops[0])), 400 * 300, 1) << scia;
    // The areas carry a sign, so adding them subtracts the hole: 120000 - 100800 = 19200. If both
    // loops turned the same way, the sum would be 220800.
    EXPECT_NEAR(std::abs(area(loops[0]) + area(loops[1])), 400 * 300 - 360 * 280, 1) << "a hole turns the other way";
    // Exactly one N line is expected, and it returns to the first point of the outer loop.
    EXPECT_EQ(closing, std::vector{loops[0][0]});

    std::string told;
    const msgErrorListener_t before = msgSetErrorListener([&](const std::string& text) { told += text; });
    for (const char* type : {"0", "5"}) {  // PML, PDMS
        told.clear();
        system.TakeLog();
        exportAll(exporting, "file", {{"type", type}});
        const std::string log = system.TakeLog();
        // The line break behind the number shows that the box is the only part listed, and that
        // its number is not just the beginning of a longer one.
        EXPECT_NE(log.find("as solid bars: " + std::to_string(id) + "\n"), log.npos) << type << log;
        EXPECT_TRUE(told.starts_with("All parts were exported, but some lack ")) << told;
        EXPECT_NE(told.find("tapers"), told.npos) << told;
    }
    msgSetErrorListener(before);
}

TEST(PartFiles, AnArcIsOneInPmlFilesHoweverItWasDrawn) {
    System system;
    // Indexed by isPolybeam: the curved beam is written to 0 and the polybeam to 1.
    std::string files[2];
    for (const bool isPolybeam : {false, true}) {
        system.NewModel(isPolybeam ? "polybeam" : "curved beam");
        // drawArc is given points but no profile, so the profile is set in the part properties
        // before drawing, in either model.
        EXPECT_TRUE(vgRunScriptLine("action PartProperties", nullptr));
        EXPECT_TRUE(vgRunScriptLine("set part_attrib profile HEA300", nullptr));
        EXPECT_TRUE(vgRunScriptLine("push part_attrib ok", nullptr));
        drawArc(isPolybeam, "0,0,0", "6000,0,2000", "12000,0,0");
        files[isPolybeam] = exportAll(exporting, "file", {{"type", "0"}});
    }
    // Two files without an arc could be equal as well, so the arc itself is looked for first.
    EXPECT_NE(files[0].find("plc_arc"), std::string::npos) << files[0];
    EXPECT_EQ(files[0], files[1]);
}

// Its legs would each begin with the depth of the whole.
TEST(PartFiles, ABentPartGoesOnTaperingBehindItsCorner) {
    System system;
    system.NewModel();
    db_part_s knee = part("HI600-360-8-12*200");
    // The depth falls by 240 over 6000 + 3000 mm. At the corner it is therefore 600 - 240 * 6000 /
    // 9000 = 440, which is where the first piece must end and the second begin.
    models().CreatePolybeam(knee, {{0, 0, 0}, {6000, 0, 0}, {6000, 3000, 0}});
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    for (const char* type : {"1", "3", "4"}) {  // HLI, text, SDNF
        const std::string file = exportAll(exporting, "file", {{"type", type}});
        expectPieces(file, {"HI600-440-8-12*200", "HI440-360-8-12*200"});
    }
}

TEST(PartFiles, WhatIsAttachedToAPartIsWrittenBesideIt) {
    System system;
    system.NewModel();
    db_part_s column = part("400*400"), corbel = part("300*250");
    const int bearer = models().CreateBeam(column, {0, 0, 0}, {0, 0, 6000});
    // The corbel starts at the face of the 400 wide column, and the head stands on its top. The
    // head would make the column 6200 long if the two were written as one body.
    const int attached = models().CreateBeam(corbel, {200, 0, 3000}, {500, 0, 3000}),
              head = models().CreateBeam(corbel, {0, 0, 6000}, {0, 0, 6200});
    ASSERT_TRUE(models().AttachToPart(bearer, attached) && models().AttachToPart(bearer, head));
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    // Within the loop bearer is the text that shows the column's length of 6000 and hides the id
    // of the same name. The middle text occurs once for each body in that format.
    for (const auto& [type, body, bearer] : {std::tuple("0", "merge_id = 1,", "thickness = 6000.0"),  // which ends where its own body does
                                             {"1", "_PROFILE'", " 6000.0"},
                                             {"2", "\npl\n", "   L -6000.0"},
                                             {"3", " PART\n", " 6000.0"},
                                             {"4", "\"PART\"", " 6000.0"},
                                             {"5", "NEW EQUI", "HEIGH 6000.0"},
                                             {"7", "<Part ", "Length=\"6000.0"}}) {
        const std::string file = exportAll(exporting, "file", {{"type", type}});
        EXPECT_NE(file.find(bearer), std::string::npos) << file;
        int count = 0;
        // Moves on by one character after a match, so that the next search does not find the same
        // place again.
        for (size_t at = 0; (at = file.find(body, at)) != file.npos; ++at) ++count;
        EXPECT_EQ(count, 3) << file;
    }
}

TEST(Scia, BentPartsAndInnerAssembliesAreThereOnce) {
    System system;
    system.NewModel();
    db_part_s angle = part("HEA200"), strip = part("PL10*200"), slab = part("PL100"), hole = part("PL300");
    // The legs are 3000 and 2000 long, those of the strip 300 and 400. The expected text below
    // tells the four pieces apart by these lengths.
    const int bent = models().CreatePolybeam(angle, {{0, 0, 0}, {3000, 0, 0}, {3000, 2000, 0}});
    const int folded = models().CreatePolybeam(strip, {{0, 5000, 0}, {300, 5000, 0}, {300, 5400, 0}});
    models().CreatePlate(slab, {{0, 9000, 0}, {4000, 9000, 0}, {4000, 12000, 0}, {0, 12000, 0}});
    models().CreatePlate(hole, {{1000, 10000, 0}, {2000, 10000, 0}, {2000, 11000, 0}, {1000, 11000, 0}});
    models().CutPartWithPart(slab.id, hole.id);
    // The cutter may go once it has cut: the opening stays with the slab, as the warning at the
    // end shows. Its id and the slab's were filled in by CreatePlate.
    models().DeleteObject(hole.id);
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 2;
    bolts.distX = "0";
    bolts.distY = "0";
    bolts.standard = "4014-8.8";
    models().CreateBolts(bolts, {bent}, {3000, 1500, 0}, {3000, 1600, 0});
    // Puts the whole assembly of the strip inside that of the bent beam. Its parts must then
    // appear in the outer group and not in one of their own.
    ASSERT_TRUE(models().GetAssemblyService()->MakeAssembly({bent, models().GetAssemblyOf(folded)}));
    models().CommitChanges();
    system.Run("acmd_partnumbers_all");
    system.TakeLog();
    const std::string file = exportAll(exporting, "file", {{"type", "2"}});
    // The bolt at y = 1500 belongs to the second leg, which starts at the corner (3000, 0, 0), so
    // it is written 1500 along that leg and is absent from the first.
    expectPieces(file, {"bg\n", "ln 0.000000 3000.0", "epr\n", "ln 0.000000 2000.0", "bo\nlb 1\n0.000000 0.000000 1500.0", "epr\n",
                        "   L -300.0", "epl\n", "   L -400.0", "epl\neg\nbg\n", "   O -4000.0", "epl\neg\n"});
    // The 10 is the length of "epl\neg\nbg\n", so the search begins behind the start of the second
    // group and would find a third.
    EXPECT_TRUE(file.ends_with("epl\neg\n") && file.find("bg\n", file.find("epl\neg\nbg\n") + 10) == file.npos) << "two groups\n" << file;
    EXPECT_NE(system.TakeLog().find("openings or cuts: " + std::to_string(slab.id)), std::string::npos);
}

TEST(Scia, OneGroupForEachAssembly) {
    System system;
    system.NewModel();
    db_part_s beam = part("P200*100*8"), plate = part("PL10"), block = part("PL250");
    const int main = models().CreateBeam(beam, {1000, 0, 0}, {4000, 0, 0});
    const int end = models().CreatePlate(plate, {{4000, -150, -150}, {4000, 150, -150}, {4000, 150, 150}, {4000, -150, 150}});
    db_weld_s weld;
    // The weld joins beam and end plate into one assembly, which is why the expected text has a
    // single group holding both.
    models().CreateWeld(weld, main, end);
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.hole = 2;
    bolts.distX = "0";
    bolts.distY = "0";
    bolts.standard = "4014-8.8";
    models().CreateBolts(bolts, {main}, {2000, 0, 0}, {3000, 0, 0});
    // The plane is x = 3900 + z. The section reaches 50 above the axis, so the longest fibre ends
    // at 3950, 2950 from the start, while the axis is cut at 3900, giving 2900 and 45 degrees.
    const Vector_c slanting[] = {{3900, 0, 0}, {3900, 1000, 0}, {4900, 0, 1000}};  // 45 degrees, longer above
    models().CreateFitting(main, slanting);
    const int notch = models().CreatePlate(block, {{950, 0, 20}, {1150, 0, 20}, {1150, 0, 150}, {950, 0, 150}});
    models().CutPartWithPart(main, notch);
    models().DeleteObject(notch);
    models().CommitChanges();
    std::string file = exportAll(exporting, "file", {{"type", "2"}});
    // An unnumbered model yields no text at all in this format, so the same export is repeated
    // after numbering.
    EXPECT_TRUE(file.empty()) << "not numbered yet";
    system.Run("acmd_partnumbers_all");
    file = exportAll(exporting, "file", {{"type", "2"}});
    // The file's three numbers are y, z and x of the model: the beam's start at x = 1000 appears
    // as 0, 0, 1000 and the plate's first corner as -150, -150, 4000. The lb numbers run on
    // through end cut, notch and bolt.
    expectPieces(file, {"in \"Info\"\nbg\nid \"/1\"\ntr\n0.000000 -1.000000 0.000000\n1.000000 0.000000 0.000000\n"
                        "0.000000 0.000000 1.000000\n0.000000 0.000000 1000.000000\npr\n",
                        "tp \"K\"\nco \"200/100/8\"\nst 0\nvo\n  gc\n   O -50.000000 -100.000000\n", "   I -42.000000 -92.000000\n",
                        "ln 0.000000 2950.000000\n", "za\nlb 1\n0.000000 0.000000 2900.000000 -45.000000\n", "ra\nlb 2\n",
                        "d 16.0\nt 0\nbr c\n", "bo\nlb 3\n0.000000 0.000000 1000.000000\ndiam 20.000000\n", "rich X\nepr\neg\nbg\n",
                        "0.000000 0.000000 1.000000\n-150.000000 -150.000000 4000.000000\npl\n", "   L -300.000000 300.000000\n",
                        "di -5.000000 5.000000\n", "epl\neg\n"});
}

TEST(Hli, MembersComeBack) {
    System system;
    system.NewModel("from");
    makeBeams();
    db_part_s column = part("HEA200");
    column.place.rotationOffset = 20;
    models().CreateBeam(column, {0, 9000, 0}, {0, 9000, 3000});
    models().CommitChanges();
    Arc_s unused;
    const std::vector<std::string> before = shapes(unused);
    // The units are given to the export only; the import has to arrive at the same lengths without
    // being told.
    const std::string file = exportAll(exporting, "file", {{"type", "1"}, {"units", "1"}});
    system.NewModel("to");
    import(importing, "file", file, {{ "type", "2" }});
    EXPECT_EQ(shapes(unused), before) << file;
    // Half a file must bring in nothing, even though complete members stand before the break.
    system.NewModel("broken");
    import(importing, "file", file.substr(0, file.size() / 2), {{ "type", "2" }});
    EXPECT_TRUE(productmodel::Structural().ObjectIds(DB_PART).empty());
}

TEST(Pml, MembersPlatesArcsAndCutters) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA200"), unknown = part("PL10*100"), plate = part("PL10"), arc = part("HEA200");
    beam.place = {0, 1, 2, 0, 0, 0, {}, {}};
    models().CreateBeam(beam, {0, 0, 3000}, {6000, 0, 3000});
    models().CreateBeam(unknown, {0, 1000, 0}, {0, 1000, 3000});
    const int base = models().CreatePlate(plate, {{0, 2000, 0}, {400, 2000, 0}, {400, 2300, 0}, {0, 2300, 0}});
    const int hole = models().CreatePlate(plate, {{100, 2100, 0}, {200, 2100, 0}, {200, 2200, 0}, {100, 2200, 0}});
    models().CutPartWithPart(base, hole);
    models().DeleteObject(hole);
    models().CreateCurvedBeam(arc, {0, 4000, 0}, {2000, 4417.424305, 0}, {4000, 4000, 0});  // of radius 5000
    models().CommitChanges();
    // Only HEA200 has a name in the conversion file. The flat PL10*100 has none and is therefore
    // expected as an area that is 3 m thick.
    ASSERT_TRUE(tools::SaveFile(path("names.cnv"), "HEA200 HE200A\nS235JR Steel\n"));
    std::string file =
        exportAll(exporting, "file", {{"type", "0"}, {"units", "2"}, {"export_cut_parts", "1"}, {"prof_conv_file", "./names.cnv"}});
    // Such an area lies at mid-length: z = 1.5 for a post from 0 to 3. The cutter repeats merge_id
    // = 3 of the plate that it cuts. The centre of the arc is 4000 + 417.424 - 5000 = -582.576 in
    // y, and its sweep twice asin(2000 / 5000), or 47.15 degrees.
    expectPieces(file, {"units linear_input = \"M\";\n\nplc_beam\n     end1 = 0.000000, 0.000000, 3.000000,\n"
                        "     end2 = 6.000000, 0.000000, 3.000000,\n     card_pnt = 8,\n",
                        "merge_id = 1,\n", "section = \"HE200A\",\n", "xsec_orient_vec = 0.000000, 0.000000, 1.000000;\n\n",
                        "plc_area\nvert1=-0.0500,1.0050,1.5000,\n", "thickness = 3.000000,\n",  // a section that the file does not know
                        "plc_area\nvert1=0.0000,2.0000,0.0000,\n", "merge_id = 3,\n", "thickness = 0.010000,\n", "class = 4,\n",
                        "grade = \"Antimaterial\",\n     merge_id = 3,\n", "status = 4,\n",
                        "plc_arc\n     start_pnt = 0.000000, 4.000000, 0.000000,\n     origin_a = 2.000000, -0.582576, 0.000000,\n"
                        "     norm = 0.000000, 0.000000, -1.000000,\n     sweep = 47.15"});
}

TEST(Pml, PartsWithoutASectionLieWhereTheyAre) {
    System system;
    system.NewModel();
    db_part_s strip = part("600*300"), ring = part("600*300");
    models().CreatePolybeam(strip, {{0, 0, 0}, {5000, 0, 0}, {5000, 3000, 0}});
    models().CreateCurvedBeam(ring, {0, 9000, 0}, {2000, 11000, 0}, {4000, 9000, 0});
    models().CommitChanges();
    // now collects the corners of the area being read, leg keeps the second one, and half gathers
    // the areas from the third on. This relies on the strip being written before the ring, with
    // one area per leg.
    geometry::Extrema_c now, leg, half, whole, arc;
    models().GetExtrema(strip.id, 0, whole);
    models().GetExtrema(ring.id, 0, arc);
    std::istringstream file(exportAll(exporting, "file", {{"type", "0"}}));
    int count = 0;
    for (std::string line; std::getline(file, line);) {
        if (line == "plc_area") {
            ++count;
            now = {};
        }
        Vector_c p;
        // Only lines with three coordinates count; the number behind "vert" is skipped and not
        // part of the 3.
        if (std::sscanf(line.c_str(), "vert%*d=%lf,%lf,%lf", &p.x, &p.y, &p.z) != 3) continue;
        now.Add(p);
        if (count == 2) leg = now;
        if (count > 2) half.Add(p);
    }
    // The second leg runs at x = 5000 from y = 0 to 3000, so its area is expected at y = 1500. It
    // is symmetrical about x = 5000: if it reaches 5150 on one side, it must reach 10000 - 5150 =
    // 4850 on the other.
    const Vector_c most{whole.max.x, 1500, whole.max.z}, least{10000 - most.x, 1500, -most.z};
    EXPECT_LT(geometry::Distance(leg.min, least) + geometry::Distance(leg.max, most), 0.1) << leg.min.x << " " << leg.min.y;
    // Two areas belong to the strip, so the half circle has to be split into at least five.
    EXPECT_GT(count, 6);
    EXPECT_NEAR(half.max.y, arc.max.y, 100) << "over the top of the arc";
}

TEST(Pdms, NozzlesAndExtrusions) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA200"), post = part("PL10*100");
    beam.place.rotation = 1;
    models().CreateBeam(beam, {0, 0, 3000}, {6000, 0, 3000});
    models().CreateBeam(post, {0, 0, 0}, {1000, 1000, 0});
    models().CommitChanges();
    // The beam is found in this file and becomes a nozzle with a catalogue name; the post is not
    // and is written as a loop of corners at 5 and 50 from its axis, 1000 * sqrt(2) = 1414.21
    // high.
    ASSERT_TRUE(tools::SaveFile(path("names.cnv"), "HEA200 HE200A\n"));
    // The whole text is compared, including the ids 126 and 130 that a new model gives these two
    // beams. Creating anything before them would change it.
    EXPECT_EQ(exportAll(exporting, "file", {{"type", "5"}, {"prof_conv_file", "./names.cnv"}}),
              "ONERROR CONTINUE\nNEW ZONE /TWORLD/T0/Z1 AT X 0.00 Y 0.00 Z 0.00\nNEW EQUI /St_126 AT X 0.00 Y 0.00 Z 3000.00\n"
              "NEW NOZZ /Nt_126 AT E 0.00 N 0.00 U 0.00\ncatref /HE200A\nHEIGH 6000.00\n/St_126\n"
              "ORI P1 of NOZZ 1 is TOW E-3000.00 N0.00 U3000.00 and P4 of NOZZ 1 is TOW E3000.00 N0.00 U4000.00 \n"
              "NEW EQUI /St_130 AT X 0.00 Y 0.00 Z 0.00\nNEW EXTRU /Et_130 AT E 0.00 N 0.00 U 0.00\nNEW LOOP /Lt_130\n"
              "NEW VERT /Vt_130_0 AT E-5.00 N-50.00 U0.00 \nNEW VERT /Vt_130_1 AT E5.00 N-50.00 U0.00 \n"
              "NEW VERT /Vt_130_2 AT E5.00 N50.00 U0.00 \nNEW VERT /Vt_130_3 AT E-5.00 N50.00 U0.00 \n/Et_130\nHEIGH 1414.21\n"
              "/St_130\nORI Y IS W 45.00 N WRT WORLD AND Z IS E 45.00 N WRT WORLD\n");

    system.NewModel("plate");  // 20 thick, from 10 below its plane
    db_part_s plate = part("PL20");
    models().CreatePlate(plate, {{0, 0, 0}, {1000, 0, 0}, {1000, 600, 0}});
    models().CommitChanges();
    expectPieces(exportAll(exporting, "file", {{"type", "5"}}),
                 {"AT X 0.00 Y 0.00 Z -10.00\n", " AT E0.00 N0.00 U0.00 \n", " AT E1000.00 N0.00 U0.00 \n", "HEIGH 20.00\n"});
}

// Channels beside their lines, turned and slanting: what the file says of their sections lies where their corners are, and not mirrored.
TEST(PartFiles, SectionsAreNotMirrored) {
    System system;
    system.NewModel();
    makeBeams();
    system.Run("acmd_partnumbers_all");
    const std::vector<int> beams = productmodel::Structural().ObjectIds(DB_PART);
    // Asks for a corner of the solid near each point of the section. A mirrored channel would put
    // its flange tips on the wrong side of the web, far from any corner.
    const auto expectCorners = [&](int beam, const std::vector<Vector_c>& section, const char* format) {
        const std::vector<Vector_c> corners = models().GetVertices(beam);
        ASSERT_GT(section.size(), 7u) << format;
        for (const Vector_c& p : section) {
            double nearest = 1e9;
            for (const Vector_c& q : corners) nearest = std::min(nearest, geometry::Distance(p, q));
            EXPECT_LT(nearest, 4.5) << "of a solid without roundings: " << format << " " << beam << ": " << p.x << " " << p.y << " " << p.z;
        }
    };

    // Turns a written direction into a unit vector. With "W 45 N 30 U" the last angle is the rise,
    // and the one between two compass letters turns from the first to the second; W and S make x
    // and y negative. A lone N or S stands for 90 degrees from east.
    const auto direction = [](const std::string& text) {  // "E 45.00 N 30.00 U "
        std::istringstream words(text);
        std::vector<std::string> w{std::istream_iterator<std::string>(words), {}};
        const auto degrees = [&](size_t i) { return std::stod(w[i]) * std::numbers::pi / 180; };
        const double up = w.size() > 1 && w.back() == "U" ? degrees(w.size() - 2) : 0;
        const bool isSlanting = w.size() > 2 && (w[2] == "N" || w[2] == "S");
        const double side = isSlanting ? degrees(1) : w[0] == "N" || w[0] == "S" ? std::numbers::pi / 2 : 0;
        return Vector_c{std::cos(up) * std::cos(side) * (w[0] == "W" ? -1 : 1),
                        std::cos(up) * std::sin(side) * ((isSlanting ? w[2] : w[0]) == "S" ? -1 : 1), std::sin(up)};
    };
    const Vector_c origin{1000, -2000, 100};  // of the model, in the files
    const auto exported = [](const char* type) {
        return exportAll(exporting, "file", {{"type", type}, {"origin_x", "1000"}, {"origin_y", "-2000"}, {"origin_z", "100"}});
    };
    const std::string pdms = exported("5");
    for (const int beam : beams) {
        const size_t at = pdms.find("/St_" + std::to_string(beam) + " AT X ");
        ASSERT_NE(at, pdms.npos);
        Vector_c start;
        ASSERT_EQ(std::sscanf(pdms.c_str() + pdms.find("AT", at), "AT X %lf Y %lf Z %lf", &start.x, &start.y, &start.z), 3);
        // The 9 and the 5 are the lengths of "ORI Y IS " and "Z IS ". Each direction ends at its
        // WRT.
        const size_t y = pdms.find("ORI Y IS ", at) + 9, yEnd = pdms.find("WRT", y), z = pdms.find("Z IS ", yEnd) + 5;
        const Vector_c up = direction(pdms.substr(y, yEnd - y)), way = direction(pdms.substr(z, pdms.find("WRT", z) - z));
        std::vector<Vector_c> section;
        // The corners of a beam stand before its orientation, so the search stops there and does
        // not run into the next beam.
        for (size_t v = pdms.find("NEW VERT", at); v < y; v = pdms.find("NEW VERT", v + 1)) {
            double e = 0, n = 0;
            ASSERT_EQ(std::sscanf(pdms.c_str() + pdms.find(" E", v), " E%lf N%lf", &e, &n), 2);
            // E is measured along Y x Z, which completes a right-handed frame. A file with the
            // wrong hand would therefore give points on the other side.
            section.push_back(start - origin + geometry::Cross(up, way) * e + up * n);
        }
        expectCorners(beam, section, "PDMS");
    }

    const std::string scia = exported("2");
    size_t at = 0;
    // Reads the next tr block and expresses it in the frame it is nested in. Axes are directions
    // and are only turned; the fourth line is a point and is also moved by the outer origin. The
    // shared position advances, so the calls must follow the order of the file.
    const auto frame = [&](const Vector_c(&in)[4], Vector_c(&out)[4]) {  // three axes and the origin
        at = scia.find("\ntr\n", at) + 4;
        for (int i = 0; i < 4; ++i) {
            Vector_c v;
            std::sscanf(scia.c_str() + at, "%lf %lf %lf", &v.x, &v.y, &v.z);
            at = scia.find('\n', at) + 1;
            out[i] = in[0] * v.x + in[1] * v.y + in[2] * v.z + (i == 3 ? in[3] : Vector_c());
        }
    };
    for (size_t i = 0; i < beams.size(); ++i) {
        // The first number in the file runs along y of the model, the second along z and the third
        // along x. The origin added by the export is taken off again.
        const Vector_c file[4] = {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}, Vector_c() - origin};
        Vector_c group[4], own[4];
        frame(file, group);
        std::vector<std::pair<double, double>> outline;
        // The outline is read without moving the shared position, so that the next call of frame
        // still finds the part's own block behind that of its group.
        const size_t end = scia.find("\nln", at);
        for (size_t line = scia.find("   O ", at); line < end; line = scia.find("   L ", line + 1)) {
            auto& [z, y] = outline.emplace_back();
            std::sscanf(scia.c_str() + line + 5, "%lf %lf", &z, &y);
        }
        frame(group, own);
        std::vector<Vector_c> section;
        double from = 0;
        std::sscanf(scia.c_str() + end, "\nln %lf", &from);
        for (const auto& [z, y] : outline) section.push_back(own[3] - own[0] * z + own[1] * y + own[2] * from);  // as plates: against x
        // This format is not searched for ids, so the beam is recognised by its place: its box
        // must contain the y of the part's origin and begin less than 500 before it. If none fits,
        // the index equals the number of beams and the assertion stops.
        const size_t id =
            size_t(std::ranges::find_if(beams,
                                        [&](int beam) {
                                            geometry::Extrema_c box;
                                            models().GetExtrema(beam, 0, box);
                                            return own[3].y > box.min.y - 1 && own[3].y < box.max.y + 1 && own[3].y < box.min.y + 500;
                                        }) -
                   beams.begin());
        ASSERT_LT(id, beams.size());
        expectCorners(beams[id], section, "SCIA");
    }
}

TEST(PartFiles, WhatLacksALineIsTold) {  // of a file that somebody has edited: unless all parts are as they were
    System system;
    system.NewModel();
    db_part_s beam = part("HEA300"), column = part("UPN200"), plate = part("PL10");
    models().CreateBeam(beam, {0, 0, 3000}, {6000, 0, 3000});
    models().CreateBeam(column, {100, 0, 0}, {100, 0, 3000});
    models().CreatePlate(plate, {{0, 2000, 100}, {500, 2000, 100}, {500, 2300, 100}});
    models().CommitChanges();
    constexpr int exportingMembers = 1000004, importingMembers = 1000005;
    const struct {
        int exporting, importing;
        const char* file;
        Parameters_t written, read;
    } formats[] = {
        {exporting, importing, "file", {{"type", "4"}, {"sdnf_version_number", "1"}}, {{"type", "0"}, {"sdnf_version_number", "1"}}},
        {exporting, importing, "file", {{"type", "4"}}, {{"type", "0"}}},
        {exporting, importing, "file", {{"type", "1"}}, {{"type", "2"}}},
        {exporting, importing, "file", {{"type", "3"}}, {{"type", "1"}}},
        {exporting, importing, "file", {{"type", "7"}}, {{"type", "5"}}},
        {exportingMembers,
         importingMembers,
         "filename",
         {{"type", "0"}, {"version", "4"}},
         {{"stype", "0"}, {"version", "4"}, {"import_static_elem", "1"}}},
        {exportingMembers, importingMembers, "filename", {{"type", "2"}}, {{"stype", "4"}}}};
    const auto isFree = [](const std::string& line) {  // nothing else in the file tells that it was there
        return std::ranges::any_of(std::array{"ELEMENT(", "CONSTANTS", "BETA", "90.000000", "180.000000"},
                                   [&](const char* piece) { return line.find(piece) != line.npos; });
    };
    // All formats are written before the first import, because partsWithout deletes the parts of
    // the model that they are written from.
    std::vector<std::vector<std::string>> files;
    for (const auto& format : formats) {
        std::istringstream text(exportAll(format.exporting, format.file, format.written));
        std::vector<std::string>& lines = files.emplace_back();
        for (std::string line; std::getline(text, line);) lines.push_back(line);
    }
    std::string told;
    const msgErrorListener_t before = msgSetErrorListener([&](const std::string& text) { told += text; });
    for (size_t i = 0; i < files.size(); ++i) {
        // Empties the model and imports the file without the given line. An index equal to the
        // number of lines drops nothing and yields the parts to compare with.
        const auto partsWithout = [&](size_t lost) {
            for (const int id : productmodel::Structural().ObjectIds(DB_PART)) models().DeleteObject(id);
            models().CommitChanges();
            std::string text;
            for (size_t line = 0; line < files[i].size(); ++line) text += line == lost ? "" : files[i][line] + "\n";
            told.clear();
            import(formats[i].importing, formats[i].file, text, formats[i].read);
            Arc_s unused;
            return shapes(unused);
        };
        const std::vector<std::string> whole = partsWithout(files[i].size());
        // Two and not three, since a format may leave out the plate.
        ASSERT_GE(whole.size(), 2u) << i << told;
        // The order of the operands matters: exempt lines skip the import, and told is looked at
        // only after partsWithout has cleared and refilled it.
        for (size_t line = 0; line < files[i].size(); ++line)
            EXPECT_TRUE(isFree(files[i][line]) || partsWithout(line) == whole || !told.empty())
                << "format " << i << ", line " << line + 1 << ": " << files[i][line];
    }
    msgSetErrorListener(before);
}

TEST(PartFiles, AreReadHoweverAnEditorSavesThem) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA300");
    beam.name = "TR\u00c4GER";
    models().CreateBeam(beam, {0, 0, 3000}, {6000, 0, 3000});
    models().CommitChanges();
    // Goes on behind the inserted text. When "\n" becomes "\r\n", the new text contains the old,
    // and starting again at its beginning would never end.
    const auto replaced = [](std::string text, const std::string& from, const std::string& to) {
        for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
        return text;
    };
    const std::pair<const char*, const char*> formats[] = {{"4", "0"}, {"1", "2"}, {"3", "1"}, {"7", "5"}};  // SDNF, HLI, text, XML
    for (const auto& [written, read] : formats) {
        const std::string file = exportAll(exporting, "file", {{"type", written}}), ansi = replaced(file, "\u00c4", "\xC4");
        std::string wide = "\xFF\xFE";
        // Writes UTF-16 with the low byte first, as the mark FF FE announces. It starts from ansi,
        // where the umlaut is the single byte C4 and so becomes C4 00; from the UTF-8 text it
        // would turn into two characters.
        for (const char c : ansi) wide += {c, '\0'};
        for (const std::string& saved :
             {replaced(file, "\n", "\r\n"), replaced(file, "\n", "\r"), "\xEF\xBB\xBF" + file, ansi, wide, file + '\x1A'}) {
            // Each variant is read into an empty model, so the one part found afterwards must come
            // from it.
            for (const int id : productmodel::Structural().ObjectIds(DB_PART)) models().DeleteObject(id);
            import(importing, "file", saved, {{ "type", read }});
            const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
            db_part_s back;
            ASSERT_EQ(parts.size(), 1u) << written << saved;
            models().ReadObjectRecord(parts[0], DB_PART, back);
            EXPECT_EQ(back.name + back.profile, "TR\u00c4GERHEA300") << written << saved;
        }
    }
}
