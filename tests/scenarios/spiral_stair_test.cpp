// Treads round a newel and the rail beside them: what the workshop reads about them is how they are built.

#include <gtest/gtest.h>

#include <cmath>
#include <initializer_list>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/drive.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace {

// Each test builds its own small model through script lines and commands, then reads the text of a
// drawing, a clash check or an exported file.
class SpiralStair : public testing::Test {
protected:
    SpiralStair() { system.NewModel(); }
    // Closes the drawing that a test may have left open, before `system` is destroyed.
    ~SpiralStair() override { gr_close_drawing_and_editor(); }

    static void Do(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
    static void Do(std::initializer_list<const char*> lines) {
        for (const char* line : lines) Do(std::string(line));
    }
    // The list's last id is taken for the newest part, so call this right after a part is made.
    // The model must hold at least one.
    static int LastPart() { return productmodel::Structural().ObjectIds(DB_PART).back(); }
    static int Plate(std::initializer_list<const char*> corners) {
        Do("action CreateContourPlate");
        for (const char* corner : corners) Do("keyin " + std::string(corner));
        // Keying the first corner again closes the contour and ends the command.
        Do("keyin " + std::string(*corners.begin()));
        return LastPart();
    }
    // The profile has to be applied in the dialog before the part is made. In these tests the
    // points lie half a diameter off in y, such as 84.15 for a tube of 168.3, and the tube then
    // stands round the origin.
    int Round(const std::string& profile, const char* points) {
        Do({"action PartProperties"});
        Do("set part_attrib profile " + profile);
        Do({"push part_attrib ok"});
        system.Run("acmd_create_part_by_two_points", "beam", {points});
        return LastPart();
    }
    void Join(const char* command, int one, int other) {
        system.Run(command, "", {"obj#" + std::to_string(one), "obj#" + std::to_string(other)});
    }
    // Saves the model, opens the drawing list and activates its first row, so the wanted drawing
    // must be created beforehand and be the first listed. The result is the text of the objects on
    // the sheet.
    static std::string Sheet() {
        Do({"action UnselectAll", "action acmd_save_model", "action DrawingList"});
        fenestra::drive::Idle(50);
        Do({"activate Drawing_selection dia_draw_select_list 1"});
        return applGetDrawingObjects();
    }
    // Pieces are given with leading blanks and a line end, so that "  30\n" matches neither 130
    // nor 30°.
    static int Count(const std::string& text, const std::string& piece) {
        int count = 0;
        for (size_t at = text.find(piece); at != text.npos; at = text.find(piece, at + 1)) ++count;
        return count;
    }
    System system;
};

}  // namespace

TEST_F(SpiralStair, TellsByWhichAngleEachTreadIsTurnedFromTheOneBelow) {
    const int tread = Plate({"60,0,1000", "1000,-200,1000", "1000,200,1000"}), newel = Round("CHS168.3*8", "pos#0:84.15:0;0:84.15:3000");
    Join("acmd_create_welding", newel, tread);
    // Tread and weld are selected together so that the copies are welded to the newel too.
    Do("objects " + std::to_string(tread) + " " + std::to_string(productmodel::Structural().ObjectIds(DB_WELDING).at(0)));
    Do({"action CopyRotate", "set \"Copy/rotate\" rot_angle 24", "set \"Copy/rotate\" no_of_copies 2",
        "push \"Copy/rotate\" dia_copy_rotate_apply", "action NumberModified", "action CreateAssemblyDrawings"});
    const std::string sheet = Sheet();
    // The tread and its two copies make three, with two steps of 24° between them. The second
    // count makes sure that no other angle is written.
    EXPECT_EQ(Count(sheet, " 24°"), 2) << sheet;
    EXPECT_EQ(Count(sheet, "°"), 2) << sheet;
}

TEST_F(SpiralStair, IsDrawnAsAMastWhoseBracketsOfAngleAreSetByTheirSides) {
    const int mast = Round("CHS168.3*8", "pos#0:84.15:0;0:84.15:3000");
    Do({"action PartProperties", "set part_attrib profile L60*60*6", "set part_attrib rotation Below", "push part_attrib ok"});
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#86.6025:50:1000;433.0127:250:1000"});  // at 30 degrees
    Join("acmd_create_welding", mast, LastPart());
    Do({"action NumberModified"});
    Do("objects " + std::to_string(mast));
    Do({"action CreateAssemblyDrawings"});
    const std::string sheet = Sheet();
    // The bracket runs from 100 to 500 from the mast's axis: 86.6025 and 50 give 100, 433.0127 and
    // 250 give 500. Hence 100 to its start and 400 for its length.
    for (const char* figure : {"  30°\n", "  100\n", "  400\n"}) EXPECT_EQ(Count(sheet, figure), 1) << figure << sheet;
    EXPECT_EQ(Count(sheet, "  30\n"), 2) << "from its middle line to both edges: " << sheet;
}

TEST_F(SpiralStair, IsDrawnAsAMastWhoseTaperedLugsHaveTheirTrueSizes) {
    const int mast = Round("CHS168.3*8", "pos#0:84.15:0;0:84.15:3000");
    // At 30 degrees, and drawn from the side that doesn't taper
    Join("acmd_create_welding", mast,
         Plate({"101.603,24.019,1000", "274.808,124.019,1000", "254.808,158.660,1000", "56.603,101.962,1000"}));
    Do({"action NumberModified"});
    Do("objects " + std::to_string(mast));
    Do({"action CreateAssemblyDrawings"});
    const std::string sheet = Sheet();
    // Turned back by 30 degrees, the corners lie at 100 and 300 from the axis, which gives the
    // length of 200. One side runs straight at 30 from the middle line; the other tapers from 60
    // at the mast to 10.
    for (const char* figure : {"  30°\n", "  100\n", "  200\n", "  30\n", "  60\n"}) EXPECT_EQ(Count(sheet, figure), 1) << figure << sheet;
}

// The inner corners are about 81.4 from the axis, inside the newel's radius of 84.15, so the tread
// fits only because it is cut. It spans some 21 degrees at most, less than the 24 of the turn, and
// neighbours stay apart.
TEST_F(SpiralStair, HasTreadsThatFitTheNewelAllRound) {
    const int tread = Plate({"80,-15,1000", "1000,-150,1000", "1000,150,1000", "80,15,1000"});
    Join("acmd_create_cut_with_part", tread, Round("CHS168.3*8", "pos#0:84.15:0;0:84.15:3000"));
    Do("objects " + std::to_string(tread));
    Do({"action CopyRotate", "set \"Copy/rotate\" rot_angle 24", "set \"Copy/rotate\" no_of_copies 1",
        "push \"Copy/rotate\" dia_copy_rotate_apply", "action SelectAll", "action ClashCheckManager"});

    Round("CHS168.3*8", "pos#700:84.15:0;700:84.15:3000");
    // The expected message is announced before the action that brings it.
    Do({"action SelectAll", "expect \"<-> Part id\"", "action ClashCheckManager"});  // this one goes through
}

TEST_F(SpiralStair, TellsTheRadiusOfTheTubeThatATreadFitsAndNoPlaceBetweenItsCorners) {
    const int tread = Plate({"400,0,0", "1300,-350,0", "1300,350,0"});
    Join("acmd_create_cut_with_part", tread, Round("D1000", "pos#0:500:-100;0:500:100"));
    Do({"action NumberModified"});
    Do("objects " + std::to_string(tread));
    Do({"action CreateSinglePartDrawings"});
    const std::string sheet = Sheet();
    EXPECT_EQ(Count(sheet, "  R 500\n"), 1) << sheet;
    // The arc's corners lie at y 38.3 and -38.3, thus 76.6 apart. Measured square to a slanting
    // edge, which runs 900 along and 350 aside, that is 76.6 * 900 / 965.7 = 71.4.
    EXPECT_EQ(Count(sheet, "  71.4\n"), 1) << sheet;
}

// Each leg goes about 400 in plan and rises 200, and each bend turns it by 45 degrees, so the rail
// lies in no single plane. The last point is keyed twice to end the polybeam.
TEST_F(SpiralStair, HasARailWhoseBendsAreToldInEachView) {
    Do({"action PartProperties", "set part_attrib profile CHS42.4*3.2", "push part_attrib ok", "action CreatePolybeam", "keyin 0,0,0",
        "keyin 400,0,200", "keyin 683,283,400", "keyin 683,683,600", "keyin 400,966,800", "keyin 400,966,800", "action NumberModified",
        "action SelectAll", "action CreateSinglePartDrawings"});
    const std::string sheet = Sheet();
    EXPECT_GE(Count(sheet, "  448.6\n"), 2) << "to the first bend, from the front and from above: " << sheet;
    EXPECT_GE(Count(sheet, "  409.1\n"), 2) << "between the next two, from above and from the end: " << sheet;
}

TEST_F(SpiralStair, HasTreadsThatANestingMachineCutsInOneClosedLine) {
    const int tread = Plate({"0,0,200", "900,-200,200", "900,200,200"});
    Join("acmd_create_cut_with_part", tread, Round("CHS168.3*8", "pos#0:84.15:0;0:84.15:3000"));
    Do({"action NumberModified"});
    Do("objects " + std::to_string(tread));
    Do({"action CreateSinglePartDrawings", "action DrawingList"});
    fenestra::drive::Idle(50);
    Do({"push Drawing_selection select_all", "action ExportDrawings", "set diaExportDrawings chkUsePaperSpace 1"});
    Do("set diaExportDrawings textFileName " + std::string(system / "tread.dxf"));
    // The check box is cleared again after the export, so that the setting doesn't stay in the
    // dialog.
    Do({"push diaExportDrawings export", "set diaExportDrawings chkUsePaperSpace 0"});

    std::istringstream file(readFile(system / "tread.dxf"));
    std::string code, value, layer;
    std::vector<Vector_c> points;  // of all lines and arcs; z: how an arc bulges
    // A DXF file is read as pairs of lines, a group code and its value. Code 0 starts an entity, 8
    // names its layer, 10 and 11 hold x, 20 and 21 hold y, and 42 is the bulge of a polyline's
    // vertex.
    for (bool isLine = false; std::getline(file, code) && std::getline(file, value);) {
        const int number = std::stoi(code);
        if (number == 0) isLine = value == "LINE" || value == "LWPOLYLINE";
        if (number == 8) layer = value;
        if (!isLine || layer != "Part") continue;
        if (number == 10 || number == 11) points.push_back({std::stod(value), 0, 0});
        // An x opens a new point and the y that follows completes it, so this relies on x being
        // written first.
        if (number == 20 || number == 21) points.back().y = std::stod(value);
        if (number == 42) points.back().z = std::stod(value);
    }
    std::vector<double> radii;
    // A bulge belongs to the stretch from its vertex to the next. It is the tangent of a quarter
    // of the arc's angle, so the radius is chord * (1 + b²) / (4b). Here the chord is about 36.51
    // and b about 0.1098: 36.51 * 1.01205 / 0.4391 = 84.15.
    for (size_t i = 0; i + 1 < points.size(); ++i)
        if (const double bulge = std::abs(points[i].z); bulge > 0)
            radii.push_back(std::hypot(points[i].x - points[i + 1].x, points[i].y - points[i + 1].y) * (1 + bulge * bulge) / (4 * bulge));
    ASSERT_EQ(radii.size(), 1u);
    EXPECT_NEAR(radii[0], 84.15, 0.01);
    std::set<std::pair<long, long>> corners;
    // Rounding to steps of 0.02 lets the end of one line and the start of the next count as one
    // corner. A gap in the contour would leave more than four.
    for (const Vector_c& p : points) corners.insert({std::lround(p.x * 50), std::lround(p.y * 50)});
    EXPECT_EQ(corners.size(), 4u) << "three lines and the arc, each ends where the next begins";
}
