// What the settings make of a part: which they take, and how its holes change.

#include "fabrication/nc/nc_translate.h"

#include <gtest/gtest.h>

#include "fabrication/nc/nc_hole_changes.h"
#include "support/system.h"

namespace {

// Wraps the given blocks between a header and the closing EN, so that a case spells out only what
// it is about. The header fixes the part at 500 by 200 by 10, which the S rules and the mirrored
// positions further down depend on; the profile code alone can be chosen.
std::string plateWith(const std::string& blocks, const char* code = "B") {
    return std::string("ST\n** P1.nc1\n  1\n  1\n  P1\n  P1\n  S235JR\n  2\n  PL10\n  ") + code +
           "\n     500.00\n     200.00\n      10.00\n      10.00\n      10.00\n       0.00\n      78.500\n       2.000\n"
           "       0.000\n       0.000\n       0.000\n       0.000\n  \n  \n  \n  \n" +
           blocks + "EN\n";
}
// The corners run counter-clockwise, the last repeats the first, and only the first row carries
// the face letter. The checks on the turned part rely on this.
const std::string outline =
    "AK\n  v       0.00u      0.00       0.00       0.00       0.00       0.00       0.00\n"
    "        500.00       0.00       0.00       0.00       0.00       0.00       0.00\n"
    "        500.00     200.00       0.00       0.00       0.00       0.00       0.00\n"
    "          0.00     200.00       0.00       0.00       0.00       0.00       0.00\n"
    "          0.00       0.00       0.00       0.00       0.00       0.00       0.00\n";
// The 40 is the distance between the centres of the round ends, so the slot reaches from 100 - 11
// = 89 to 140 + 11 = 151.
const std::string slot = "BO\n  v     100.00s    50.00      22.00      0.00l     40.00      0.00      0.00\n";
const std::string hole = "BO\n  v     100.00s    50.00      30.00\n";

// ASSERT_TRUE cannot be used in a function that returns a value, so after a failed parse the test
// goes on with whatever was filled in.
ncPartFile_t read(const std::string& text) {
    ncPartFile_t file;
    EXPECT_TRUE(NcParsePartFile(text, file));
    return file;
}
// "v 100 50 22" for each line of the blocks that are no outer contour
std::string holesOf(const ncPartFile_t& file) {
    std::string text;
    for (const ncBlock_t& block : file.blocks) {
        if (block.code == "AK") continue;
        text += (text.empty() ? "" : " ") + block.code;
        for (const ncBlockLine_t& line : block.lines) {
            char words[80];
            snprintf(words, sizeof words, " %c%g,%g,%g", line.face, line.x, line.y, line.value1);
            text += words;
        }
    }
    return text;
}

}  // namespace

TEST(NcSecondPass, SettingsTakeThePartsThatFit) {
    System system;
    const ncPartFile_t plate = read(plateWith(outline + hole));
    // The S limits are inclusive. A single 0 does not lift one limit: S 500 0 0 refuses the plate
    // although S 0 0 0 takes it.
    for (const auto& [rules, fits] : {std::pair("S 0 0 0", true),
                                      {"S 500 200 10", true},
                                      {"S 499 200 10", false},
                                      {"S 500 200 9", false},
                                      {"S 500 0 0", false},
                                      {"P IB", true},
                                      {"P IU", false},
                                      {"H 1 30 10", true},
                                      {"H 1 29 10", false},
                                      {"H 2 60\n 5\n 30 12", true},
                                      {"* S 1 1 1", true}})
        EXPECT_EQ(NcClassifyPart(plate, NcParseClassification(rules), false), fits) << rules;
}

TEST(NcSecondPass, SlotsAndLargeHoles) {
    System system;
    const struct {
        const std::string& holes;
        const char *rules, *expected;
    } cases[] = {{slot, "L X", "BO v100,50,22"},
                 {slot, "L D", ""},
                 {slot, "L C", "BO v120,50,22"},
                 {slot, "L H", "BO v100,50,22 v140,50,22"},
                 {slot, "L I", "IK v100,39,0  140,39,11  151,50,11  140,61,0  100,61,11  89,50,11  100,39,0"},
                 {hole, "I 30", "BO v100,50,30"},
                 {hole, "I 29", "IK v100,65,15  100,35,15  100,65,0"}};
    for (const auto& [holes, rules, expected] : cases) {
        // The settings change the part in place, so each case has to parse its own.
        ncPartFile_t file = read(plateWith(outline + holes));
        NcApplySettings(file, NcParseClassification(rules));
        EXPECT_EQ(holesOf(file), expected) << rules;
    }
}

TEST(NcSecondPass, MarksBehindAreDrilledOrThePartIsTurnedOver) {
    System system;
    const std::string marks = "BO\n  h     100.00s    50.00m      0.00\n  h     200.00s    50.00m      0.00\n";
    NcMarkSettings() = {.rotate = 2, .holeDiameter = 5};
    ncPartFile_t drilled = read(plateWith(outline + marks));
    NcApplySettings(drilled, {});
    EXPECT_EQ(holesOf(drilled), "BO v100,50,5 v200,50,5");

    NcMarkSettings().rotate = 1;
    ncPartFile_t withRibs = read(plateWith(outline + marks));
    NcApplySettings(withRibs, {}, false);
    EXPECT_EQ(holesOf(withRibs), "BO v100,50,5 v200,50,5");
    ncPartFile_t turned = read(plateWith(outline + marks + "KA\n     300.00      0.00    300.00    200.00     90.00\n"));
    NcApplySettings(turned, {});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "KA\n     300.00      0.00    300.00    200.00    -90.00\n", NcFormatPartFile(turned));
    // holesOf leaves out only AK, so the KA block at the end has to go before the comparison. The
    // marks then lie at 200 - 50 = 150.
    turned.blocks.pop_back();
    EXPECT_EQ(holesOf(turned), "BO v100,150,0 v200,150,0");
    double area = 0;  // its outline still runs counter-clockwise
    const auto& corners = turned.blocks[0].lines;
    // Mirroring alone would make this sum -100000, so the order of the corners has to be reversed
    // as well.
    for (size_t i = 0; i + 1 < corners.size(); ++i) area += (corners[i].x * corners[i + 1].y - corners[i + 1].x * corners[i].y) / 2;
    EXPECT_EQ(area, 500 * 200);
    EXPECT_EQ(corners[0].face, 'v');
    // These settings outlive the test and are put back for the tests after it. An ASSERT above
    // could return early and skip this line.
    NcMarkSettings() = {};
}

TEST(NcSecondPass, PlainOutlinesAreLeftOutUnlessTheyTellMoreThanTheSaw) {
    System system;
    std::string skewTube = outline;  // its longest corner is rounded: the bar ends before the side that the cut would reach
    // The cut from (470, 0) to (500, 195) would reach 470 + 30 * 200 / 195 = 500.77 at the far
    // side, beyond the part's 500.
    skewTube.replace(skewTube.find("500.00       0.00"), 6, "470.00");
    skewTube.insert(skewTube.find("        500.00     200.00"),
                    "        500.00     195.00       0.00       0.00       0.00       0.00       0.00\n");
    for (const auto& [text, edge, isPlate, stays] : {std::tuple(outline, -1, true, false),
                                                     {outline, 0, true, true},
                                                     {outline, 1, true, true},
                                                     {outline, 0, false, true},
                                                     {outline, 1, false, false},
                                                     {skewTube, 1, false, false},
                                                     {skewTube, 1, true, true}}) {
        ncPartFile_t file = read(plateWith(text, isPlate ? "B" : "M"));
        if (edge >= 0) file.blocks[0].lines[size_t(edge)].value2 = 45;  // 0 runs along the part, 1 is its end
        NcDropPlainContours(file, 200, 100, isPlate);
        EXPECT_EQ(!file.blocks.empty(), stays) << text << edge << isPlate;
    }
}
