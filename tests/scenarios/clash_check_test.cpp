// What collides is found, told once, and shown.

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "base/model_library.h"
#include "base/process/vg_export.h"
#include "clashcheck/clash_run.h"
#include "corpa/records/part.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

// Scripted scenarios for the clash check: they build small models, run the check over the current
// selection and compare what it reports with what the geometry must give. Beams are put straight
// into the model library and committed before they are selected, while commands, dialogs and
// messages go through script lines. A message that is expected is announced before the action that
// raises it. Results are read from the log, the open report, the status bar or the two exported
// functions declared here, and a fresh System with a new model separates the tests.
VG_EXPORT int dotExportRunOrStopClashCheck(uint8_t run);
// The count comes back through the pointer and the return value is a status of its own, so a
// caller looks at both. The first scenario expects 1 from each: the call succeeded, and the
// selected pair has one clash.
VG_EXPORT int dotExportGetNumberOfClashes(int32_t* count);

namespace {

// EXPECT rather than ASSERT: a line that fails is reported with its text, and the lines after it
// are still played.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// Puts a beam into the model library without a dialog and returns its id, which the scenarios keep
// to select, compare or delete the part. The name matters where clashes are counted by kind.
int beam(const char* profile, const Vector_c& a, const Vector_c& b, const char* name = "BEAM") {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.name = name;
    part.place.rotation = 1;
    // The scenarios count on sections centred on their line with this placement: members 190 and
    // 120 high touch when their lines are 95 + 60 = 155 mm apart.
    part.place.depth = 0;
    return models().CreateBeam(part, a, b);
}

// Keeps the lines of the log that begin with "Clash", in their order, so its size is the number of
// reported pairs. Headings and the "***" summary fall out because they begin otherwise.
std::vector<std::string> clashLines(const std::string& log) {
    std::vector<std::string> lines;
    std::istringstream text(readFile(log));
    for (std::string line; std::getline(text, line);)
        if (line.starts_with("Clash")) lines.push_back(line);
    return lines;
}

}  // namespace

TEST(ClashCheck, NamesEachClashingPairOnceAndShowsIt) {
    System system;
    system.NewModel();
    // Turned, a kilometre away: what only touches must not clash there either.
    const double angle = 0.3;
    // Turns by 0.3 rad and then shifts, so at(3000, 0, z) becomes about 1002866, 2000887. The end
    // of one beam and the start of the next come from the same call and are equal to the last bit;
    // any overlap found there would come from the check's own arithmetic.
    const auto at = [&](double x, double y, double z) {
        return Vector_c{1e6 + x * std::cos(angle) - y * std::sin(angle), 2e6 + x * std::sin(angle) + y * std::cos(angle), z};
    };
    const int left = beam("IPE300", at(0, 0, 3000), at(3000, 0, 3000));
    beam("IPE300", at(3000, 0, 3000), at(6000, 0, 3000));  // butts against it
    // The braces run parallel, 1000 mm apart along x, which is 1000 * sqrt(2/3) = 816 mm square to
    // them, far more than their 20 mm. Their bounding boxes overlap widely, though, so comparing
    // boxes would not be enough.
    beam("D20", at(0, 2000, 0), at(3000, 5000, 3000));     // two braces beside each other
    beam("D20", at(1000, 2000, 0), at(4000, 5000, 3000));
    const int column = beam("HEA300", at(1500, 0, 0), at(1500, 0, 6000));
    models().CommitChanges();

    play("action SelectAll");
    play("expect \"<-> Part id\"");
    play("action ClashCheckManager");
    const std::vector<std::string> lines = clashLines(system / "hall/ClashCheck.log");
    // ASSERT, because lines[0] is used from here on and would not exist in an empty list.
    ASSERT_EQ(lines.size(), 1u) << readFile(system / "hall/ClashCheck.log");

    EXPECT_NE(fenestra::drive::Dump("qz_report").find(lines[0]), std::string::npos) << "the log opens";
    std::vector<int> shown = selt_get_selected_ids();
    EXPECT_GE(shown.size(), 5u) << "the selection stays";
    EXPECT_TRUE(fenestra::drive::SelectRows("qz_report", "list_list", {2}));
    shown = selt_get_selected_ids();
    // Sorted, since the order of a selection is not what is tested. The expected pair is in
    // ascending order because the beam was created before the column.
    std::ranges::sort(shown);
    EXPECT_EQ(shown, (std::vector{left, column}));

    int32_t count = 0;  // for .NET code: of the selected pair
    EXPECT_EQ(dotExportRunOrStopClashCheck(1), 1);
    EXPECT_EQ(dotExportGetNumberOfClashes(&count), 1);
    EXPECT_EQ(count, 1);
    EXPECT_EQ(dotExportRunOrStopClashCheck(0), 0) << "it has finished";
    selt_unselect_all();

    // The report stays open from the first run. With the column gone, the second check has to take
    // the old line out of it, and no message is announced this time because nothing clashes any
    // more.
    models().DeleteObject(column);
    models().CommitChanges();
    play("action SelectAll");
    play("action ClashCheckManager");
    EXPECT_EQ(fenestra::drive::Dump("qz_report").find(lines[0]), std::string::npos) << "what is mended leaves the open list";
    selt_unselect_all();
}

// Lays a 10 mm bar along each profile at a given place of its cross-section and asks whether the
// log names that profile. For HI300-10-15*100-15*400 the bar lies 170 aside and 142 down: beyond
// the upper flange, which ends at 50, but inside the lower one, which reaches 200 and fills the
// depth from 135 to 150.
TEST(ClashCheck, FindsWhatStandsInLedgesAndFlangesThatReachBeyondTheWidthOfAProfile) {
    const struct {
        const char* profile;
        double aside, up;  // of a bar along it, from the middle of the section
        bool isClash;
    } cases[] = {
        {"RCL450*150-150*300", 180, -150, true},   {"RCL500*150-150*300", 180, 100, false},  // above the ledge
        {"RCDL450*300-150*300", -400, -150, true}, {"HI300-10-15*100-15*400", 170, -142, true},
        {"HI300-600-10-15*200", 0, 250, true},  // where it has become high enough
        {"ZZ200*70*20*2", 60, -99, true},
    };
    System system;
    system.NewModel();
    double y = 0;
    for (const auto& [profile, aside, up, isClash] : cases) {
        beam(profile, {0, y, 0}, {3000, y, 0});
        // The bar ends 100 mm before the beam at both ends, so the result depends on the
        // cross-section and not on the end faces.
        beam("D10", {100, y + aside, up}, {2900, y + aside, up});
        // Rows 2 m apart keep a bar from meeting the profile of another case. The log is searched
        // by profile name, which works because no two cases share one.
        y += 2000;
    }
    models().CommitChanges();
    play("action SelectAll");
    play("expect \"<-> Part id\"");
    play("action ClashCheckManager");
    const std::string log = readFile(system / "hall/ClashCheck.log");
    for (const auto& [profile, aside, up, isClash] : cases) EXPECT_EQ(log.find(profile) != log.npos, isClash) << profile << '\n' << log;
    selt_unselect_all();
}

TEST(ClashCheck, OfSomePartsSaysThatItLeavesOutTheOthers) {
    System system;
    system.NewModel();
    beam("IPE300", {0, 0, 0}, {3000, 0, 0});
    // Crosses the first beam at 1500,0,0, yet that beam is not selected at first: the check has to
    // report no clashes and say that others were left out. With both selected the note must
    // disappear.
    const int added = beam("IPE300", {1500, -1000, 0}, {1500, 1000, 0});
    models().CommitChanges();
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    const std::string note = "Only what is selected was checked";
    play("objects " + std::to_string(added));
    play("action ClashCheckManager");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "no clashes. " + note, told());
    EXPECT_PRED_FORMAT2(testing::IsSubstring, note, readFile(system / "hall/ClashCheck.log"));
    play("action SelectAll");
    play("expect \"<-> Part id\"");
    play("action ClashCheckManager");
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, note, told());
}

TEST(ClashCheck, CountsThemByKindWhereThereAreMany) {
    System system;
    system.NewModel();
    for (const double y : {0, 1000, 2000, 3000}) beam("IPE300", {0, y, 0}, {4000, y, 0}, "JOIST");
    // Three beams cross all four joists, which makes 12 pairs. The trimmer ends at y = 500 and
    // meets just the joist at y = 0, so there are 13 in all.
    for (const double x : {1000, 2000, 3000}) beam("IPE300", {x, -1000, 0}, {x, 4000, 0});
    beam("IPE300", {3500, -1000, 0}, {3500, 500, 0}, "TRIMMER");
    models().CommitChanges();
    play("action SelectAll");
    play("expect \"<-> Part id\"");
    play("action ClashCheckManager");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "\n*** 13 in all\n***   12 BEAM with JOIST\n***   1 JOIST with TRIMMER\nClash -> ",
                        readFile(system / "hall/ClashCheck.log"));
}

TEST(ClashCheck, EndsWhereAProgramThatHearsOfAClashStopsIt) {
    System system;
    system.NewModel();
    for (const double y : {0, 1000, 2000}) beam("IPE300", {0, y, 0}, {3000, y, 0});
    beam("HEA300", {1500, -500, 0}, {1500, 2500, 0});
    models().CommitChanges();

    // Static, so that lambdas without captures can reach them, as plain callbacks need. They are
    // reset here because statics keep their values when the test is repeated in one process.
    static int heard, stopped, ended;
    heard = stopped = ended = 0;
    ASSERT_TRUE(expClashCheckSetEventCallbacks(
        [] {
            ++heard;
            // Stops the check from inside its own callback. The sum shows that the call answered 1
            // while the check was running, in contrast to the 0 it gives afterwards.
            stopped += dotExportRunOrStopClashCheck(0);
        },
        [] { ++ended; }));
    play("action SelectAll");
    EXPECT_EQ(dotExportRunOrStopClashCheck(1), 1);
    // Empty callbacks replace the counting ones, so that later checks in the same process don't
    // touch these counters.
    expClashCheckSetEventCallbacks([] {}, [] {});
    EXPECT_EQ(heard, 1) << "of three";
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(clashLines(system / "hall/ClashCheck.log").size(), 1u);
    EXPECT_EQ(dotExportRunOrStopClashCheck(0), 0) << "nothing runs any more";
    selt_unselect_all();
}

TEST(ClashCheck, TestsSurveysWhoseFacesCloseNothing) {
    // Writes one point as DXF group codes: number 2 gives 12, 22 and 32 for x, y and z. A 3DFACE
    // takes the points 0 to 3, a LINE takes 0 and 1.
    const auto point = [](int code, const Vector_c& p) {
        return tools::FormatText("%d\n%g\n%d\n%g\n%d\n%g\n", 10 + code, p.x, 20 + code, p.y, 30 + code, p.z);
    };
    const auto columnAt = [&](double x, double halfLength = 150) {  // four sides, without top or bottom
        std::string faces;
        const double corners[][2] = {{-halfLength, -150}, {halfLength, -150}, {halfLength, 150}, {-halfLength, 150}};
        for (int i = 0; i < 4; ++i) {
            // The remainder leads from the last corner back to the first, so the four sides form a
            // closed ring.
            const auto &a = corners[i], &b = corners[(i + 1) % 4];
            faces += "0\n3DFACE\n8\nCOLUMNS\n" + point(0, {x + a[0], a[1], 0}) + point(1, {x + b[0], b[1], 0}) +
                     point(2, {x + b[0], b[1], 7000}) + point(3, {x + a[0], a[1], 7000});
        }
        return faces;
    };
    const auto level = [&](double z) {
        return "0\n3DFACE\n8\nCOLUMNS\n" + point(0, {-1000, -150, z}) + point(1, {9000, -150, z}) + point(2, {9000, 150, z}) +
               point(3, {-1000, 150, z});
    };
    const auto outline = [](double aside) {  // closed, and 7 m high
        std::string text = "0\nLWPOLYLINE\n8\nWALLS\n90\n4\n70\n1\n39\n7000\n";
        for (const auto& [x, y] : {std::pair(-1000 - aside, -150 - aside),
                                   {9000 + aside, -150 - aside},
                                   {9000 + aside, 150 + aside},
                                   {-1000 - aside, 150 + aside}})
            text += tools::FormatText("10\n%g\n20\n%g\n", x, y);
        return text;
    };
    // 5000 to each side of x = 4000, so the wall reaches from -1000 to 9000. That is the extent of
    // the faces made by level, which close it at the bottom and the top.
    const std::string wall = columnAt(4000, 5000);
    const std::string line = "0\nLINE\n8\nWALLS\n" + point(0, {0, 0, 3600}) + point(1, {8000, 0, 3600});
    struct Case_s {
        const char* name;
        std::string entities;
        Vector_c from, to;
        size_t clashes;
        const char* told;
    };
    const Case_s cases[] = {
        {"through both", columnAt(0) + columnAt(8000), {0, 0, 3600}, {8000, 0, 3600}, 2, "The log names the clashes"},
        {"between their faces", columnAt(0) + columnAt(8000), {150, 0, 3600}, {7850, 0, 3600}, 0, nullptr},
        {"inside a box of faces", wall + level(0) + level(7000), {0, 0, 3600}, {8000, 0, 3600}, 1, "The log names the clashes"},
        {"inside a closed line with a thickness", outline(0), {0, 0, 3600}, {8000, 0, 3600}, 1, "The log names the clashes"},
        {"in the room between walls", outline(0) + outline(200), {0, 0, 3600}, {8000, 0, 3600}, 0, nullptr},
        {"in a hall", outline(1500), {0, 0, 3600}, {8000, 0, 3600}, 0, nullptr},
        {"above that", outline(0), {0, 0, 7600}, {8000, 0, 7600}, 0, nullptr},
        {"a plan", line, {0, 0, 3600}, {8000, 0, 3600}, 0, "lines only: "}};
    for (const Case_s& c : cases) {
        SCOPED_TRACE(c.name);
        System system;
        system.NewModel();
        writeFile(system / "survey.dxf",
                  "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n4\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n" + c.entities + "0\nENDSEC\n0\nEOF\n");
        play("file \"Import\" " + (system / "survey.dxf"));
        for (const char* step : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt"}) play(step);
        beam("IPE300", c.from, c.to);
        models().CommitChanges();
        play("action SelectAll");
        // Announced just for the cases that carry a text. The plan has one although it has no
        // clashes: bare lines bound no body, and the user is told so.
        if (c.told) play("expect \"" + std::string(c.told) + "\"");
        play("action ClashCheckManager");
        EXPECT_EQ(clashLines(system / "hall/ClashCheck.log").size(), c.clashes) << readFile(system / "hall/ClashCheck.log");
        selt_unselect_all();
    }
}

TEST(ClashCheck, PassesOverWhatRoundedSizesOfSectionsOverlap) {
    for (const auto& [overlap, count] : {std::pair(0.2, 0u), {0.7, 0u}, {1.5, 1u}}) {
        System system;
        system.NewModel();
        beam("HEA200", {0, 0, 0}, {0, 4000, 0});
        // The axis lies half of each height above the other one, less the overlap: 95 + 60 - 0.7 =
        // 154.3. The cases put the limit between 0.7 mm, which is passed over, and 1.5 mm, which
        // counts.
        beam("UPE120", {-1000, 2000, 190.0 / 2 + 60 - overlap}, {1000, 2000, 190.0 / 2 + 60 - overlap});
        models().CommitChanges();
        play("action SelectAll");
        vgRunScriptLine("action ClashCheckManager", nullptr);  // false where there are clashes
        EXPECT_EQ(clashLines(system / "hall/ClashCheck.log").size(), count) << overlap;
    }
}

TEST(ClashCheck, WithACoverNamesStartersOnlyWhereTheyLieTooNearToAFaceOfTheirWall) {
    System system;
    system.NewModel("hall", false);
    for (const char* line : {"action StripFootingProperties",
                             "set diaConcreteStripFooting profile 500*2600",
                             "push diaConcreteStripFooting ok",
                             "action CreateStripFooting",
                             "keyin !0,0,0",
                             "keyin !4000,0,0",
                             "keyin !4000,0,0",
                             "action Interrupt",
                             "action ConcretePanelProperties",
                             "set diaConcretePanel profile 3000*300",
                             "set diaConcretePanel position_plane Middle",
                             "push diaConcretePanel ok",
                             "action CreateConcretePanel",
                             "keyin !0,0,0",
                             "keyin !4000,0,0",
                             "keyin !4000,0,0",
                             "action Interrupt",
                             "action RebarGroupProperties",
                             "set rebar_group txtFldSize 12",
                             "set rebar_group txtFldOffsetXY 0",
                             "set rebar_group txtFldOffsetZ 0",
                             "set rebar_group txtFldStartOffset 0",
                             "set rebar_group txtFldEndOffset 0",
                             "push rebar_group ok",
                             "action Options",
                             "select dia_option_settings listCategory \"Clash check\"",
                             "set dia_option_settings RebarCoverThicknessEnable 1",
                             "set dia_option_settings RebarCoverThickness 20",
                             "push dia_option_settings ok"})
        play(line);
    // The panel is 300 thick about its middle, so its face lies at -150. Bars at -100 keep 50 mm
    // from it and those at -145 only 5, with a cover of 20 asked for.
    for (const char* face : {"-100", "-145"}) {
        play("action CreateRebarGroup");
        play("pick \"View_01 window_1\" 2000 -1300 -250");
        const std::string leg = std::string("keyin !100,") + face;
        for (const std::string& line : {std::string("keyin !100,500,-430"), leg + ",-430", leg + ",900", leg + ",900",
                                        std::string("keyin !100,0,-400"), std::string("keyin !3900,0,-400")})
            play(line);
        play("action Interrupt");
        play("action SelectAll");
        // Made a std::string so that the texts are compared and not two pointers. The result
        // serves as the expected number of clashes, too: false is 0 and true is 1.
        const bool isTooNear = face == std::string("-145");
        if (isTooNear) play("expect \"3000*300\"");
        play("action ClashCheckManager");
        EXPECT_EQ(clashLines(system / "hall/ClashCheck.log").size(), isTooNear) << readFile(system / "hall/ClashCheck.log");
        // Takes the bars out again, so that the second round checks the wall with its own group
        // alone.
        play("action Undo");
    }
}
