/*
 * Tests the exchange of beam models with analysis programs. A round trip builds members through
 * models(), commits them, takes the file as a string from exportAll, imports it into a new model
 * and compares what arrives; other tests search the written text or import text of their own.
 * NewModel must stand between writing and reading, or the old parts would be found again. boxes
 * and partList turn the current model into comparable text, and expectRefused covers imports that
 * must add nothing.
 */
#include "base/messages/error_listener.h"
#include "base/options/opt_options.h"
#include "corpa/objects/profile_data.h"
#include "exchange/exchange_run.h"

namespace {

constexpr int exporting = 1000004, importing = 1000005;

// Five profiles, four directions and two turns give 5 * 4 * 2 = 40 members, the number that its
// caller asserts.
void makeTurnedMembers() {  // in every direction, on every side of their lines
    int row = 0;
    for (const char* profile : {"UPN200", "L100*100*10", "P200*100*8", "PD168.3*7.1", "PL10*100"})
        for (const Vector_c& way : {Vector_c{3000, 0, 0}, {-1000, 2000, 500}, {0, 0, 3000}, {0, 0, -3000}})
            for (const double turn : {0.0, 30.0}) {
                // The first value runs 0, 1, 2 and the third 0, 1, 2, 0, so the first 12 rows hold
                // each of the nine pairs; row 5 gives 2 and 1. The last two triples differ, 25
                // against -15, so that mixing them up shows.
                db_part_s member = part(profile);
                member.place = {row % 3, 0, row % 4 % 3, 12, turn, -7, {25, 3, 4}, {-15, 3, 4}};
                const Vector_c start{0, ++row * 1000.0, 0};
                EXPECT_TRUE(models().CreateBeam(member, start, start + way)) << profile;
            }
    models().CommitChanges();
}

// Sorted, so that the order in which an import makes its parts does not matter. The text before
// the first " (" is cut off; where there is none, npos + 1 is 0 and the text stays whole.
std::vector<std::string> boxes() {
    Arc_s unused;
    std::vector<std::string> found = shapes(unused);
    for (std::string& shape : found) shape = shape.substr(shape.find(" (") + 1);
    std::ranges::sort(found);
    return found;
}

std::string partList() {
    std::string list;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        const Vector_c height = (p[2] - p[0]).GetNormal() * 100;
        list += part.name + " " + part.profile + " " + part.material;
        // The thousandth settles halves before rounding: %.0f would print 3042.5 as 3042, its even
        // neighbour, but 3042.501 gives 3043. It also keeps a tiny negative value from being
        // printed as -0.
        for (const Vector_c& v : {p[0], p[1], height}) list += tools::FormatText(" (%.0f %.0f %.0f)", v.x + 1e-3, v.y + 1e-3, v.z + 1e-3);
        list += "\n";
    }
    return list;
}

// The log is taken once beforehand and thrown away, so that an earlier error cannot pass for this
// one. The model may hold parts already, as their number is compared with the one before and not
// with zero.
void expectRefused(System& system, const Parameters_t& parameters, const std::string& text, const std::string& what) {
    system.TakeLog();
    const size_t before = productmodel::Structural().ObjectIds(DB_PART).size();
    import(importing, "filename", text, parameters);
    EXPECT_NE(system.TakeLog().find("Error: "), std::string::npos) << what;
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), before) << what;
}

}  // namespace

// Goes round twice, with prefer_parametric_shapes off and on. It compares boxes, which leave out
// names and materials; the import is given no material here.
TEST(Staad, EveryMemberComesBack) {
    System system;
    for (const char* bySizes : {"0", "1"}) {
        system.NewModel(std::string("from") + bySizes);
        makeTurnedMembers();
        const std::vector<std::string> before = boxes();
        // Stops the test if members are missing, since two empty lists would be equal further
        // down.
        ASSERT_EQ(before.size(), 40u);
        const std::string file =
            exportAll(exporting, "filename", {{"type", "2"}, {"proftable", "2"}, {"prefer_parametric_shapes", bySizes}});
        EXPECT_NE(file.find("TABLE ST L100X100X10\n"), file.npos) << "as the table of sections has it\n" << file;
        system.NewModel(std::string("to") + bySizes);
        import(importing, "filename", file, {{ "stype", "4" }});
        EXPECT_EQ(boxes(), before) << file;
    }
}

// The sizes are plain fractions of an inch, 323.85 being 12.75 and 9.525 being 0.375, so a size
// rounded in inches would move the corners of the box.
TEST(Staad, SizesAreThoseOfTheFileAlsoInInches) {
    System system;
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    std::string file;
    for (const char* profile : {"PD323.85*9.525", "HI311.15-9.525-12.7*203.2"}) {
        db_part_s member = part(profile);
        // file still holds the text of the round before, so its first character makes the second
        // name differ; in the first round it is empty and adds nothing.
        system.NewModel("from" + file.substr(0, 1));
        models().CreateBeam(member, {0, 0, 0}, {3000, 0, 0});
        models().CommitChanges();
        geometry::Extrema_c before, after;
        models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(0), 0, before);
        file = exportAll(exporting, "filename", {{"type", "2"}, {"proftable", "2"}, {"prefer_parametric_shapes", "1"}});
        system.NewModel("to" + std::to_string(file.size()));
        import(importing, "filename", file, {{ "stype", "4" }});
        models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(0), 0, after);
        EXPECT_LT(geometry::Distance(before.min, after.min) + geometry::Distance(before.max, after.max), 0.2) << profile << "\n" << file;
    }
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
}

// No table has them: height at the start, web, height at the end, then width and thickness of each flange
TEST(Staad, BeamsOfPlatesAreWrittenByTheirSizes) {
    System system;
    const struct {
        const char *profile, *property;
    } cases[] = {{"HI400-8-12*200", "400 8 400 200 12"},
                 {"HI600-360-8-12*200", "600 8 360 200 12"},
                 {"HI400-8-12*200-15*250", "400 8 400 200 12 250 15"}};
    for (const auto& [profile, property] : cases) {
        system.NewModel("from" + std::string(property));
        db_part_s beam = part(profile);
        models().CreateBeam(beam, {0, 0, 0}, {9000, 0, 0});
        models().CommitChanges();
        const std::string file = exportAll(exporting, "filename", {{"type", "2"}});
        const size_t at = file.find(" TAPERED ");
        ASSERT_NE(at, file.npos) << file;
        // " TAPERED " has 9 characters, and the rest of its line is read as numbers, so that
        // 400.000000 equals the 400 of the table.
        std::istringstream numbers(file.substr(at + 9, file.find('\n', at) - at - 9)), wanted(property);
        using Numbers_t = std::istream_iterator<double>;
        EXPECT_EQ(std::vector<double>(Numbers_t(numbers), {}), std::vector<double>(Numbers_t(wanted), {})) << file;
        system.NewModel("to" + std::string(property));
        import(importing, "filename", file, {{ "stype", "4" }});
        EXPECT_NE(partList().find(profile), std::string::npos) << partList();
    }
}

// The height falls from 600 to 360 over 9000, which is 80 for each 3000. So the purlins at 3000
// and 6000 cut the rafter where it is 520 and 440 high, and each piece must be written with its
// own two heights.
TEST(AnalysisFiles, ARafterThatPurlinsPartGoesOnTapering) {
    System system;
    system.NewModel();
    db_part_s rafter = part("HI600-360-8-12*200"), purlin = part("HEA200");
    rafter.place.rotation = 1;
    rafter.place.depth = 2;  // upright, below its line
    models().CreateBeam(rafter, {0, 0, 0}, {9000, 0, 0});
    for (const double x : {3000.0, 6000.0}) models().CreateBeam(purlin, {x, 0, 0}, {x, 5000, 0});
    models().CommitChanges();
    const struct {
        const char *type, *pieces[3];
    } cases[] = {{"0", {"'HI600-520-8-12*200'", "'HI520-440-8-12*200'", "'HI440-360-8-12*200'"}},
                 {"1", {"HI600-520-8-12*200  ", "HI520-440-8-12*200  ", "HI440-360-8-12*200  "}},
                 {"2",
                  {" TAPERED 600.000000 8.000000 520.000000 ", " TAPERED 520.000000 8.000000 440.000000 ",
                   " TAPERED 440.000000 8.000000 360.000000 "}}};
    for (const auto& [type, pieces] : cases) {
        const std::string file = exportAll(exporting, "filename", {{"type", type}, {"split_members", "1"}});
        for (const char* piece : pieces) EXPECT_NE(file.find(piece), file.npos) << piece << "\n" << file;
        EXPECT_EQ(file.find("HI600-360"), file.npos) << file;
        size_t level = 0;  // its axis has no steps
        // The rafter hangs below its line, so its middle starts 600 / 2 = 300 under it, and each
        // piece keeps that offset. Set by its own height, the second would get 520 / 2 = 260, and
        // the axis a step. The other types count 0, as they do not use this wording.
        for (size_t at = 0; (at = file.find(" START 0.000000 -300.000000 0.000000\n", at)) != file.npos; ++at) ++level;
        EXPECT_EQ(level, *type == '2' ? 3u : 0u) << file;
    }
}

// Its footings stand deeper, and end below the grout
TEST(AnalysisFiles, NameTheMembersThatMeetNoneAndNotTheFrameAboveThem) {
    System system;
    system.NewModel();
    db_part_s steel = part("HEA200"), footing = part("600*600");
    // The footings end at -50 and the columns begin at 0, so they share no point, while the
    // columns meet the beam at 4000. The log must therefore count two members, not five.
    for (const double x : {0.0, 6000.0}) {
        models().CreateBeam(steel, {x, 0, 0}, {x, 0, 4000});
        models().CreateBeam(footing, {x, 0, -700}, {x, 0, -50});
    }
    models().CreateBeam(steel, {0, 0, 4000}, {6000, 0, 4000});
    models().CommitChanges();
    for (const char* type : {"0", "2"}) {
        system.TakeLog();
        exportAll(exporting, "filename", {{"type", type}, {"split_members", "1"}});
        const std::string log = system.TakeLog();
        EXPECT_NE(log.find("as their axes end beside those: 2 ("), log.npos) << log;
    }
}

TEST(Staad, NamesThePartsWhoseSectionsItCannotHold) {
    System system;
    system.NewModel();
    std::vector<std::string> ids;
    for (const char* profile :
         {"HEA300", "UPN200", "L100*100*10", "PD200*5", "P200*100*5", "HI600-360-8-12*200", "PD300*100*5", "HK400-10-20*300"}) {
        db_part_s beam = part(profile);
        const double y = 1000.0 * double(ids.size());
        ids.push_back(std::to_string(models().CreateBeam(beam, {0, y, 0}, {9000, y, 0})));
    }
    models().CommitChanges();
    std::string told;
    // The listener writes into told, a local of this test, so the former listener has to be put
    // back before the test ends.
    const msgErrorListener_t before = msgSetErrorListener([&](const std::string& text) { told += text; });
    system.TakeLog();
    exportAll(exporting, "filename", {{"type", "2"}, {"proftable", "2"}});
    msgSetErrorListener(before);
    const std::string log = system.TakeLog();
    // The id stands between the colon and the end of the line, so it must be the one part named.
    // It belongs to PD300*100*5; the tapered HI600-360-8-12*200 must not be listed with it, as
    // TAPERED holds both its heights.
    EXPECT_NE(log.find("with the section of their start: " + ids[6] + "\n"), log.npos) << log;
    EXPECT_NE(log.find("give their values there: " + ids[7] + "\n"), log.npos) << log;
    EXPECT_TRUE(told.starts_with("All parts were exported, but some lack ")) << told;
}

TEST(Staad, JoinsOnlyMembersOfOneSection) {
    System system;
    for (const char* upper : {"HEA200", "HEA300"}) {
        const bool isSame = upper == std::string("HEA300");
        system.NewModel(upper);
        db_part_s column = part("HEA300");
        models().CreateBeam(column, {0, 0, 0}, {0, 0, 3000});
        column.profile = upper;
        models().CreateBeam(column, {0, 0, 3000}, {0, 0, 6000});
        models().CommitChanges();
        const std::string file = exportAll(exporting, "filename", {{"type", "2"}, {"combine_segmented", "1"}});
        EXPECT_NE(file.find(" TABLE ST HE300A\n"), file.npos) << "as the table of sections has it\n" << file;
        EXPECT_NE(file.find("E 210 ALL"), file.npos) << file;
        system.NewModel(std::string("back") + upper);
        import(importing, "filename", file, {{ "stype", "4" }});
        // The columns meet at 3000, so combine_segmented makes one member of them when both are
        // HEA300, and one part comes back. With HEA200 above they stay two.
        EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), isSame ? 1u : 2u) << file;
        size_t properties = 0;
        for (size_t at = 0; (at = file.find(" TABLE ST ", at)) != file.npos; ++at) ++properties;
        EXPECT_EQ(properties, isSame ? 1u : 2u) << "only members of the file have them\n" << file;
    }
}

// BETA in the title and in the client's name, and METER in the comment, must not be taken for
// commands. Joint 4 goes on after the hyphen and gets z 2. _ROOF stands for members 2 and 3, and
// BETA is given up to member 7, though the file has no 4 to 7. Member 9, with its T section, is
// not among the expected parts.
TEST(Staad, ReadsWhatOthersWrite) {
    System system;
    system.NewModel();
    import(importing, "filename", R"(STAAD SPACE A frame with a BETA angle
START JOB INFORMATION
JOB CLIENT BETA Ltd
END JOB INFORMATION
* METER is a word of the next line
UNIT KN METER
JOINT COORDINATES
1 0 0 0; 2 0 3 0; 3 5 3 0 ; 4 5 3 -
 2
MEMBER INCIDENCES
1 1 2; 2 2 3
3 3 4; 9 4 1
START GROUP DEFINITION
MEMBER
_ROOF 2 TO 3
END GROUP DEFINITION
MEMBER PROPERTY EUROPEAN
1 TABLE ST PIPE OD 0.2 ID 0.18
_ROOF TABLE D UPN200 SP 0.01
9 TABLE T IPE300
CONSTANTS
BETA 90 MEMB 1 TO 7
SUPPORTS
1 FIXED
FINISH
)",
           {{"stype", "4"},
            { "material",
              "S355JR" }});
    // Metres become millimetres, the file's y becomes our z and its z our -y. The pipe's wall is
    // (200 - 180) / 2 = 10. D makes two channels for a member: half the gap of 10 and half the
    // width of 75 put them 5 + 37.5 = 42.5 to each side of 3000, printed as 3043 and 2958. The
    // second runs the other way with its height unchanged, so their backs face each other.
    EXPECT_EQ(partList(),
              "noname PD200*10 S355JR (0 0 0) (0 0 3000) (0 -100 0)\n"
              "noname UPN200 S355JR (0 0 3043) (5000 0 3043) (0 -100 0)\n"
              "noname UPN200 S355JR (5000 0 2958) (0 0 2958) (0 -100 0)\n"
              "noname UPN200 S355JR (5000 0 3043) (5000 -2000 3043) (-100 0 0)\n"
              "noname UPN200 S355JR (5000 -2000 2958) (5000 0 2958) (-100 0 0)\n");
}

TEST(Staad, OffsetsMoveAllPartsOfAMember) {
    System system;
    // Hides the function models() within this test, so the lambda has to call ::models().
    int models = 0;
    // Gives the lowest z of each part made for one member. offsets must be empty or end in a line
    // break, as FINISH follows it directly.
    const auto lowest = [&](const std::string& property, const std::string& offsets) {
        system.NewModel("m" + std::to_string(++models));
        import(importing, "filename",
               "STAAD SPACE\nJOINT COORDINATES\n1 0 3000 0\n2 5000 3000 0\nMEMBER INCIDENCES\n1 1 2\nMEMBER PROPERTIES\n1 TABLE " +
                   property + "\n" + offsets + "FINISH\n",
               {{ "stype",
                  "4" }});
        std::vector<double> found;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            geometry::Extrema_c box;
            ::models().GetExtrema(id, 0, box);
            found.push_back(std::round(box.min.z));
        }
        return found;
    };
    for (const char* property : {"ST HEA200", "D UPN200 SP 10", "LD L100X100X10 SP 10", "SD L100X100X10 SP 10", "TB HEA200 WP 250 TH 10"}) {
        std::vector<double> expected = lowest(property, "");
        ASSERT_FALSE(expected.empty()) << property;
        // The member runs level along x without BETA, so its local y is the global one, and the
        // offsets must lower each part by 200 with LOCAL and without it.
        for (double& z : expected) z -= 200;
        EXPECT_EQ(lowest(property, "MEMBER OFFSETS\n1 START 0 -200 0\n1 END 0 -200 0\n"), expected) << property;
        EXPECT_EQ(lowest(property, "MEMBER OFFSETS\n1 START LOCAL 0 -200 0\n1 END LOCAL 0 -200 0\n"), expected) << property;
    }
}

// Joints 1 to 4 are spread evenly over 3000, which puts 2 at 1000 and 3 at 2000. "1 1 2 3" makes
// members 1 to 3, each one joint further on. "5 1 11 7 2 2" goes from member 5 to 7 in steps of 2,
// and its joints too: 7 joins 3 and 13, hence the last entry, from x 2000 to x 0.
TEST(Staad, ReadsGeneratedJointsAndMembers) {
    System system;
    system.NewModel();
    import(importing, "filename",
           "STAAD SPACE\nJOINT COORDINATES\n1 0 0 0 4 3000 0 0\n11 0 2000 0 ; 13 0 2000 500\nMEMBER INCIDENCES\n1 1 2 3\n5 1 11 7 2 2\n"
           "MEMBER PROPERTIES\n1 TO 7 TABLE ST HEA200\nFINISH\n",
           {{"stype", "4"},
            { "material",
              "S355JR" }});
    std::string lines;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        Vector_c p[3];
        models().GetCoordinateSystem(id, p);
        lines += tools::FormatText("%.0f %.0f %.0f, ", p[0].x + 1e-3, p[1].x + 1e-3, p[1].z + 1e-3);
    }
    EXPECT_EQ(lines, "0 1000 0, 1000 2000 0, 2000 3000 0, 0 0 2000, 2000 0 2000, ");
}

// REPEAT ALL copies what stands before it, REPEAT the last line. Joints take a count and shifts;
// members take a count, a step for their numbers and one for their joints. In the first case
// members 1 to 3 become 4 to 6 and 7 to 9, so the ends 0, 5, 5 return as 10, 15, 15 and 20, 25,
// 25.
TEST(Staad, RepeatsJointsAndMembers) {
    const std::string first = "1 0 0 0; 2 0 3 0; 3 5 3 0; 4 5 0 0\n", members = "1 1 2; 2 2 3\n3 3 4\n";
    // In the second case the shifts add up, so x 5 is copied to 15 and then to 5 + 10 + 20 = 35.
    // In the third, REPEAT ALL 0 sets a new beginning, which keeps joint 90 out of the later copy.
    // Rows without ends must bring in no part: steps are missing, a shift is no number, the copies
    // are two billion, or the step of -1 gives the copy of member 3 the number 2.
    const struct {
        std::string joints, members;
        std::vector<int> ends;  // x of the members' second joints, in metres
    } cases[] = {
        {first + "REPEAT ALL 2 10 0 0\n13 99 0 0; 14 99 3 0\n",
         members + "REPEAT ALL 2 3 4\n10 13 14\n",
         {0, 5, 5, 10, 15, 15, 20, 25, 25, 99}},
        {first + "REPEAT 2 10 0 0 20 0 0\n", members + "REPEAT 2 1 4\n", {0, 5, 5, 15, 35}},  // of members the last line only
        {"90 0 0 7\nREPEAT ALL 0\n1 0 0 0\n2 1 0 0\nREPEAT 1 1 0 0\nREPEAT ALL 1 10 0 0\n",
         "1 1 2\nREPEAT 1 1 1\nREPEAT ALL 1 2 3\n",
         {1, 2, 11, 12}},
        {first, members + "REPEAT 2\n", {}},
        {first + "REPEAT ALL 2 nan 0 0\n", members, {}},
        {first, members + "REPEAT ALL 2000000000 1 0\n", {}},
        {first, members + "REPEAT 1 -1 0\n", {}},  // there is such a member
    };
    System system;
    int models = 0;
    for (const auto& row : cases) {
        system.NewModel("m" + std::to_string(++models));
        import(importing, "filename",
               "STAAD SPACE\nUNIT METER KN\nJOINT COORDINATES\n" + row.joints + "MEMBER INCIDENCES\n" + row.members +
                   "MEMBER PROPERTIES\n1 TO 99 TABLE ST HEA200\nFINISH\n",
               {{ "stype",
                  "4" }});
        std::vector<int> ends;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            const std::vector<Vector_c> axis = ::models().GetAxisPoints(id);
            ends.push_back(int(std::lround(axis.back().x / 1000)));
        }
        EXPECT_EQ(ends, row.ends) << row.joints << row.members;
    }
}

TEST(Staad, TheVerticalAxisMayBeZ) {
    System system;
    const auto boxOf = [&](const std::string& axis, const std::string& joints) {
        system.NewModel(axis.substr(0, 3));
        import(importing, "filename",
               "STAAD SPACE\n" + axis + "JOINT COORDINATES\n" + joints +
                   "\nMEMBER INCIDENCES\n1 1 2\nMEMBER PROPERTIES\n1 TABLE ST IPE300\nCONSTANTS\nBETA 90 ALL\nFINISH\n",
               {{ "stype",
                  "4" }});
        return boxes();
    };
    // With Z up, 0 2000 3000 is the point that is 0 3000 -2000 with y up, so both files must give
    // one box.
    EXPECT_EQ(boxOf("SET Z UP\n", "1 0 2000 3000\n2 5000 2000 3000"), boxOf("* y\n", "1 0 3000 -2000\n2 5000 3000 -2000"));
    // Reads the model imported last. BETA 90 lays the IPE300 on its side, so its height of 300
    // spans y from 1850 to 2150 and its width of 150 spans z from 2925 to 3075.
    EXPECT_EQ(boxes(), (std::vector<std::string>{"(0.0 1850.0 2925.0) (5000.0 2150.0 3075.0) (0.0 -100.0 0.0)"}));
}

TEST(Staad, ABrokenFileChangesNothing) {
    System system;
    system.NewModel();
    const std::string whole =
        "STAAD SPACE\nJOINT COORDINATES\n1 0 0 0\n2 5000 0 0\nMEMBER INCIDENCES\n1 1 2\nMEMBER PROPERTIES\n"
        "1 TABLE ST HEA200\nFINISH\n";
    // Each pair changes the first place where good occurs in a fresh copy of whole. 1 1 2 2 2 3
    // would count from member 1 to 2 in steps of 2 and so miss its last, and the final pair breaks
    // off right after TABLE.
    for (const auto& [good, bad] : std::initializer_list<std::pair<std::string, std::string>>{{"STAAD", "SPACE"},
                                                                                              {"5000", "nan"},
                                                                                              {"5000", "1e99"},
                                                                                              {"1 1 2", "1 1 x"},
                                                                                              {"1 1 2", "1 1 2 2 2 3"},
                                                                                              {"TABLE ST", "TABLE XX"},
                                                                                              {"FINISH\n", ""},
                                                                                              {" ST HEA200\nFINISH\n", ""}}) {
        std::string text = whole;
        expectRefused(system, {{"stype", "4"}}, text.replace(text.find(good), good.size(), bad), bad);
    }
}

TEST(CommandFile, HasItsBlocksInOrder) {
    System system;
    system.NewModel();
    db_part_s beam = part("HEA300"), pipe = part("PD168.3*7.1");
    models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    models().CreateBeam(beam, {2000, 0, 0}, {5000, 0, 0});
    beam.place.rotation = 1;
    models().CreateBeam(pipe, {5000, 0, 0}, {5000, 0, 3000});
    models().CommitChanges();
    std::string file = exportAll(exporting, "filename", {{"type", "1"}, {"combine_segmented", "1"}});
    // Drops the head before UNITS, then the $ signs and the empty lines they leave, so that the
    // blocks and their order are compared up to the first ***. The two beams in line become member
    // 6, which keeps two segments, the first 2000 long, each with its own section and material.
    file = file.substr(file.find("UNITS"));
    std::erase(file, '$');
    while (file.find("\n\n") != std::string::npos) file.erase(file.find("\n\n"), 1);
    EXPECT_EQ(file.substr(0, file.find("***")),
              "UNITS MM N KG DEG\nJOINT COORDINATES\n3  X 0.000000  Y 0.000000  Z 0.000000\n7  X 5000.000000  Y 0.000000  Z 0.000000\n"
              "11  X 5000.000000  Y 0.000000  Z 3000.000000\nMEMBER INCIDENCES TYPE TUBE\n13 7 11\nMEMBER INCIDENCES TYPE BEAM\n6 3 7\n"
              "MEMBER SEGMENT\n6  SEGMENT  1 2000.000000  2 0.000000\nSECTION PROPERTIES TYPE TUBE\n"
              "PD168.3*7.1  OD 168.300000  T 7.100000\nSECTION PROPERTIES TYPE BEAM\nHEA300\nMEMBER PROPERTIES\n"
              "HEA300  6  SEGMENT 1\nHEA300  6  SEGMENT 2\nPD168.3*7.1  13\nMATERIAL PROPERTIES\nS235JR\nMEMBER MATERIALS\n"
              "S235JR  6  SEGMENT 1\nS235JR  6  SEGMENT 2\nS235JR  13\nMEMBER BETA\n-90.000000  6\n180.000000  13\n");
}

TEST(CommandFile, MembersNameSectionsThatItDefinesAlsoInInches) {
    System system;
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", true);
    system.NewModel();
    db_part_s beam = part("HI311.15-9.525-12.7*203.2");
    models().CreateBeam(beam, {0, 0, 0}, {3000, 0, 0});
    models().CommitChanges();
    const std::string file = exportAll(exporting, "filename", {{"type", "1"}});
    optOptions_c::Get().SetBool("QZ_IMPERIAL_INPUT", false);
    // Gives the first word behind a title. The titles include the line with $ that follows them,
    // as the text is not stripped here.
    const auto after = [&](const std::string& title) {
        const size_t at = file.find(title) + title.size();
        return file.substr(at, file.find_first_of(" \n", at) - at);
    };
    // Two empty names would be equal as well, so the name must first be long enough to hold sizes.
    EXPECT_GT(after("SECTION PROPERTIES TYPE BEAM\n$\n").size(), 10u) << file;
    EXPECT_EQ(after("SECTION PROPERTIES TYPE BEAM\n$\n"), after("MEMBER PROPERTIES\n$\n")) << file;
}

TEST(Sacs, SectionsGroupsAndOffsets) {
    System system;
    system.NewModel();
    // The blanks count, as cards are read by column. Sections are in centimetres and joints in
    // metres plus centimetres, so 0A1 lies at 10000 0 500. MEMBER1 announces a card of offsets.
    const std::string cards =
        "LDOPT       NF+Z\n"
        "OPTIONS      MN\n"
        "SECT\n"
        "SECT GIRDER    WF                                   30.  2.0   60.  1.2\n"
        "GRUP\n"
        "GRUP GIR GIRDER                         35.5                                2.0\n"
        "GRUP GIR GIRDER                         23.5\n"
        "GRUP LEG         100.0  2.0             35.5\n"
        "JOINT\n"
        "JOINT 101     0.0    0.0    0.0\n"
        "JOINT 0A1    10.0    0.0    0.0    0.0    0.0   50.0\n"
        "JOINT 103     0.0    0.0    5.0\n"
        "MEMBER\n"
        "MEMBER  101 A1  GIR\n"
        "MEMBER1 101 103 LEG\n"
        "MEMBER OFFSETS                     10.0  0.0   0.0   10.0  0.0   0.0\n"
        "END\n";
    // A yield stress of 35.5 in a card means 355, above the limit of 300, and gets the strong
    // material; 23.5 means 235 and gets the weak one.
    const Parameters_t parameters{
        {"stype", "1"}, {"weak_material", "S235JR"}, {"strong_material", "S355JR"}, {"yield_stress_limit", "300"}};
    import(importing, "filename", cards, parameters);
    // GIR has two lines, the first 2.0 m long, so the girder becomes two parts. Measured along the
    // slope, 2000 ends at x 1997.5, printed as 1998, and z 100. The offsets of 10.0 cm set the leg
    // 100 beside its joints.
    EXPECT_EQ(partList(),
              "GIR HI600.0-12.0-20.0*300.0 S355JR (0 0 0) (1998 0 100) (-5 0 100)\n"
              "GIR HI600.0-12.0-20.0*300.0 S235JR (1998 0 100) (10000 0 500) (-5 0 100)\n"
              "LEG PD1000.0*20.0 S355JR (100 0 0) (100 0 5000) (-100 0 0)\n");
    for (const auto& [good, bad] : std::initializer_list<std::pair<std::string, std::string>>{
             {"WF ", "XX "}, {"MEMBER OFFSETS", "JOINT  OFFSETS"}, {"MEMBER  101", "NUMBER  101"}}) {
        std::string text = cards;
        text.replace(text.find(good), good.size(), bad);
        // For the third pair the file is cut off before its members, changed card included, so
        // what must be refused is a file with sections and joints alone.
        if (bad.starts_with('N')) text.resize(text.find("MEMBER\n"));
        expectRefused(system, parameters, text, bad);
    }
}

TEST(Ifc, MembersOfAnAnalysisModel) {
    System system;
    system.NewModel();
    const std::string file = R"(ISO-10303-21;
HEADER; FILE_DESCRIPTION((''),'2;1'); FILE_NAME('','',(''),(''),'','',''); FILE_SCHEMA(('IFC4')); ENDSEC;
DATA;
#1=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);
#2=IFCCARTESIANPOINT((1000.,0.,0.)); #3=IFCAXIS2PLACEMENT3D(#2,$,$); #4=IFCLOCALPLACEMENT($,#3);
#5=IFCCARTESIANPOINT((0.,0.,0.)); #6=IFCCARTESIANPOINT((0.,0.,3000.)); #7=IFCCARTESIANPOINT((5000.,0.,3000.));
#8=IFCVERTEXPOINT(#5); #9=IFCVERTEXPOINT(#6); #10=IFCVERTEXPOINT(#7);
#11=IFCEDGE(#8,#9); #12=IFCEDGE(#9,#10);
#13=IFCTOPOLOGYREPRESENTATION($,'Reference','Edge',(#11)); #14=IFCTOPOLOGYREPRESENTATION($,'Reference','Edge',(#12));
#15=IFCPRODUCTDEFINITIONSHAPE($,$,(#13)); #16=IFCPRODUCTDEFINITIONSHAPE($,$,(#14));
#17=IFCDIRECTION((0.,1.,0.)); #18=IFCDIRECTION((0.,0.,1.));
#20=IFCSTRUCTURALCURVEMEMBER('0a',$,'C1',$,$,#4,#15,.RIGID_JOINED_MEMBER.,#17);
#21=IFCSTRUCTURALCURVEMEMBER('0b',$,'B1',$,$,#4,#16,.RIGID_JOINED_MEMBER.,#18);
#22=IFCMATERIAL('S355JR',$,$);
#23=IFCISHAPEPROFILEDEF(.AREA.,'HEA200',$,200.,190.,6.5,10.,18.,$,$);
#24=IFCMATERIALPROFILE($,$,#22,#23,$,$); #25=IFCMATERIALPROFILESET($,$,(#24),$); #26=IFCMATERIALPROFILESETUSAGE(#25,5,$);
#27=IFCRELASSOCIATESMATERIAL('0c',$,$,$,(#20,#21),#26);
ENDSEC;
END-ISO-10303-21;
)";
    import(importing, "filename", file, {{ "stype", "ifc" }});
    // Both members share the placement at x 1000, so the beam ends at 5000 + 1000 = 6000. The
    // direction that closes each member's record gives its height: y for the column, z for the
    // beam. The part names are not the C1 and B1 of the file.
    EXPECT_EQ(partList(),
              "COLUMN HEA200 S355JR (1000 0 0) (1000 0 3000) (0 100 0)\nBEAM HEA200 S355JR (1000 0 3000) (6000 0 3000) (0 0 100)\n");
    // The model still holds the two parts from above, and a refused import must leave it at two.
    // The second call passes the complete file, so stype alone is the reason to refuse it.
    expectRefused(system, {{"stype", "ifc"}}, file.substr(0, file.size() / 2), "half of it");
    expectRefused(system, {{"stype", "other"}}, file, "another format");
}
