// A footbridge goes to the workshop: cambered girders with cross beams between them, folded treads, stiffeners and railings.

#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "plana/drawings.h"
#include "support/sheet_steps.h"

namespace {

// The steps that type scripts and look up parts come from SheetSteps. The tests compare what the
// model or its drawings tell with figures worked out by hand from the typed points, in
// millimetres.
class Footbridge : public SheetSteps {
protected:
    static double LengthOf(int part) {
        double length = 0;
        drawings::Drawings_i::Get()->GetReportProperty("LENGTH", part, length);
        return length;
    }
};

}  // namespace

TEST_F(Footbridge, HasItsCrossBeamsTightBetweenCamberedGirders) {
    UseProfile("HEA400");
    Play(
        "action CreateCurvedBeam\nkeyin 0,0,0\nkeyin 6000,0,150\nkeyin 12000,0,200\nkeyin 0,2000,0\nkeyin 6000,2000,150\nkeyin "
        "12000,2000,200");
    UseProfile("IPE200");
    Play("action CreateBeam\nkeyin 1000,0,10\nkeyin 1000,2000,10\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    // The 11 is a whole web, as half of one is lost at either girder, which leaves 1969.
    EXPECT_NEAR(LengthOf(Find("IPE200")), 2000 - 11 - 2 * 10, 0.1) << "without half a web and a plate at each end";
}

TEST_F(Footbridge, HasGirdersSawnToTheirLengthAlongTheArc) {
    UseProfile("HEA400");
    Play(
        "action CreateCurvedBeam\nkeyin 0,0,0\nkeyin 6000,0,150\nkeyin 12000,0,200\nkeyin 12000,0,200\nkeyin 18000,0,150\nkeyin 24000,0,0");
    const double whole = LengthOf(Find("HEA400"));
    // The typed points lie on the top, on an arc of about 360100 radius. Its middle is 195 lower,
    // half the height, so about 11995.7 is due and not the 12002.2 of the top.
    EXPECT_NEAR(whole, (360100 - 195) * 2 * std::asin(std::hypot(12000, 200) / 2 / 360100), 0.5) << "in the middle of the girder";
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    EXPECT_NEAR(LengthOf(Find("HEA400")), whole - 20, 0.2) << "without the plate of the splice";
}

TEST_F(Footbridge, HasDrawingsThatTellHowTreadsAreFolded) {
    UseProfile("PL5*1000");
    Play("action CreatePolybeam\nkeyin 0,0,-40\nkeyin 0,0,0\nkeyin 270,0,0\nkeyin 270,0,-60\nkeyin 270,0,-60");
    const std::string told = Dimensions("CreateSinglePartDrawings");
    // Half of the 5 mm lies on either side of the typed line: 40 + 2.5, 60 + 2.5 and 270 + 2 *
    // 2.5. The blanks keep 142.5 from passing for 42.5.
    for (const char* leg : {" 42.5 ", " 62.5 ", " 275 "}) EXPECT_PRED_FORMAT2(testing::IsSubstring, leg, told);
}

TEST_F(Footbridge, HasStiffenersDrawnSquareWhicheverCornerWasPickedFirst) {
    Play("action CreateContourPlate\nkeyin 0,27\nkeyin 27,0\nkeyin 352,0\nkeyin 352,140\nkeyin 0,140\nkeyin 0,27\naction Interrupt");
    // The first side picked is the sloping one across the corner. Measured square to the plate,
    // 140 - 27 gives 113 and 352 - 27 gives 325.
    EXPECT_EQ(Dimensions("CreateSinglePartDrawings"), " 27 27 113 140 325 352 ");
}

TEST_F(Footbridge, HasTheInfillOfItsRailingOnOneLine) {
    Play("action CreateColumn\nkeyin 0,0\naction Interrupt");
    UseProfile("D12");
    Play("action CreateBeam\nkeyin 500,0,100\nkeyin 500,0,900\nkeyin 650,0,100\nkeyin 650,0,900\naction SelectAll\naction MakeAssembly");
    const std::string told = Dimensions("CreateAssemblyDrawings");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, " 150 ", told) << "from bar to bar";
    // 455 is 650 less 195, half the height of the girders above.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, " 455 ", told) << "from the post to the second one";
}
