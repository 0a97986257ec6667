// Folded plates go to the press by their drawing: it shows them flat, with where to bend, by what angle and which way.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/records.h"
#include "shell/script/appl_drawing_summary.h"
#include "support/steps.h"

namespace {

// Folds plates in the model, opens their drawings and reads from these what the press would be
// told. The numbering has to come before a drawing is made, and the helpers leave the plate
// selected for the step that follows.
class FlatPatterns : public Steps {
protected:
    // Runs before the destructor of Steps, so the drawing is closed while what the base class
    // holds is still there.
    ~FlatPatterns() override { gr_close_drawing_and_editor(); }

    // The pick with button 2 ends the row of corners. SelectAll comes last because the callers go
    // on with the selection, be it for the properties of a drawing or for the drawing itself.
    static void FoldPlate(const std::vector<std::string>& corners) {
        Do({"action CreateFoldedPlate"});
        for (const std::string& corner : corners) Do({"keyin " + corner});
        Do({"pick \"View_01 window_1\" 0 0 0 2", "action NumberModified", "action SelectAll"});
    }
    // Makes drawings of what is selected. The short idling lets the list take in the new drawing
    // before its first row is opened.
    static void OpenDrawing() {
        Do({"action CreateSinglePartDrawings", "action DrawingList"});
        fenestra::drive::Idle(50);
        Do({"activate Drawing_selection dia_draw_select_list 1"});
    }
    // A bar follows each text, so that one comparison covers the number of the bends, their order
    // and their words.
    static std::string TextsOnParts() {  // beside their lines
        std::string texts;
        for (const int id : drawings::Drawings_i::Get()->GetObjectIds(GR_O_DRAWING_PART))
            if (const auto tree = drawings::Drawings_i::Get()->CreatePresentation(*drawings::Drawings_i::Get()->GetObjectById(id)))
                grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                    if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) texts += text->m_Text + '|';
                });
        return texts;
    }
};

}  // namespace

TEST_F(FlatPatterns, TellWhereToBendByWhatAngleAndWhichWay) {
    // The legs are 300, 400, 200 and 150 long, so the flat plate measures 1050 and has three bends
    // of 90 degrees.
    FoldPlate({"0,0,0", "0,300,0", "0,300,400", "0,500,400", "0,500,550"});  // up, down, up
    Do({"action SinglePartDrawingProperties",
        "tree wdraw_dial gratCastUnitDrawingAttributesMenuTree select \"Single drawing properties/View creation\"",
        "set wdraw_dial gr_dv_unfolded_en 1", "set wdraw_dial gr_dv_unfolded Yes", "push wdraw_dial ok"});
    OpenDrawing();
    const std::string sheet = applGetDrawingObjects(), texts = TextsOnParts();
    for (const char* figure : {"  1050\n", "  300\n", "  400\n", "  200\n", "  150\n"})
        EXPECT_NE(sheet.find(figure), sheet.npos) << figure << sheet;
    for (const int id : drawings::Drawings_i::Get()->GetViews()) {
        const drCoordinateSystem_s system = drawings::Drawings_i::Get()->GetViewObject(id, 0)->GetRecord().system;
        // The cross product of the two axes of a view points to whoever looks at it. A positive z
        // is a look from above, where the first bend goes up; from below the same bend goes down,
        // so all words swap. Near 0 the view sees the plate from its side and settles neither.
        const double fromAbove = geometry::Cross(system.xPoint - system.origin, system.yPoint - system.origin).z;
        if (std::abs(fromAbove) < 0.5) continue;  // from its edge
        EXPECT_EQ(texts, fromAbove > 0 ? "90° up|90° down|90° up|" : "90° down|90° up|90° down|");
    }
}

TEST_F(FlatPatterns, AreWholeWhenAnExistingViewIsUnfolded) {
    FoldPlate({"0,0,0", "0,300,0", "0,300,400"});
    OpenDrawing();
    // 700 is 300 + 400, the flat length. It must be missing before the view is unfolded, or
    // finding it afterwards would prove nothing.
    EXPECT_EQ(applGetDrawingObjects().find("  700\n"), std::string::npos);
    Do({"action SelectAll", "action DrawingViewProperties", "set view_dial gr_view_unfolded_en 1", "set view_dial gr_view_unfolded Yes",
        "push view_dial modify"});
    const std::string sheet = applGetDrawingObjects();
    EXPECT_NE(sheet.find("  700\n"), sheet.npos) << sheet;
    for (const int id : drawings::Drawings_i::Get()->GetViews()) {
        const drView_s view = drawings::Drawings_i::Get()->GetViewObject(id, 0)->GetRecord();
        const Vector_c size = view.box.max - view.box.min;
        // The frame of the view has to grow with the plate; one that had kept the size of the
        // folded plate would cut the drawing off.
        EXPECT_GT(std::max(size.x, size.y), 699) << view.name;
    }
}

TEST_F(FlatPatterns, AreNamedAsTooLongUntilAllTheirBendsGetARadiusAtOnce) {
    Do({"action PartProperties", "set part_attrib profile PL5*120", "set part_attrib position_depth Middle", "set part_attrib rotation Top",
        "push part_attrib ok"});
    for (const std::vector<std::string>& corners : {std::vector<std::string>{"0,0,0", "0,0,80", "100,0,80", "100,0,80"},
                                                    {"0,1000,0", "0,1000,80", "100,1000,80", "100,1000,160", "100,1000,160"}}) {
        Do({"action CreatePolybeam"});
        for (const std::string& corner : corners) Do({"keyin " + corner});
    }
    // Leaves everything selected at its end: the dialog of the chamfers changes both plates at
    // once because of that.
    const auto writeFiles = [] {
        Do({"action NumberModified", "action SelectAll", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0",
            "push diaNCFilesDialog create", "push diaNCFilesDialog close", "action SelectAll"});
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    const auto lengths = [] {
        std::vector<long> found;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            double length = 0;
            EXPECT_TRUE(drawings::Drawings_i::Get()->GetReportProperty("LENGTH", id, length));
            found.push_back(std::lround(length));
        }
        return found;
    };
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "bends have no radius: P_1.nc1, P_2.nc1", writeFiles());
    // The first plate is 80 + 100 long, the second 80 + 100 + 80; the corner that is keyed in
    // twice just ends the input. A rounding of 20 replaces two tangents of 20 by an arc of 31.4,
    // so a bend saves 8.6: 180 becomes 171.4, and 260 with its two bends 242.8.
    EXPECT_EQ(lengths(), (std::vector<long>{180, 260}));
    Do({"action ChamferProperties", "set dia_chamfer_dialog chamfer_type Rounding", "set dia_chamfer_dialog proCHAMFER_X 20",
        "push dia_chamfer_dialog modify", "push dia_chamfer_dialog cancel"});
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "radius", writeFiles());
    EXPECT_EQ(lengths(), (std::vector<long>{171, 243})) << "each bend is 2 * 20 - 20 * pi / 2 shorter";

    // The dialog still holds the rounding of 20 from the plates. The rail is selected together
    // with them, yet it has to keep its 300 + 400.
    Do({"action PartProperties", "set part_attrib profile CHS42.4*3.2", "push part_attrib ok", "action CreatePolybeam", "keyin 0,2000,0",
        "keyin 0,2000,300", "keyin 400,2000,300", "keyin 400,2000,300", "action Interrupt", "action SelectAll", "action ChamferProperties",
        "push dia_chamfer_dialog modify"});
    EXPECT_EQ(lengths().back(), 700) << "a hand rail isn't bent like the plates beside it";
}

TEST_F(FlatPatterns, StandBesideTheViewsOfASheetThatTheseDontShowSquare) {
    Do({"action PartProperties", "set part_attrib profile PL3*1000", "set part_attrib rotation Top",
        "set part_attrib position_depth Middle", "push part_attrib ok", "action CreatePolybeam", "keyin 0,0,100", "keyin 0,0,0",
        "keyin 1000,0,577.35", "keyin 1000,0,500", "keyin 1000,0,500", "action WorkPlaneByThreePoints", "keyin !0,0,0",
        "keyin !1000,0,577.35", "keyin !0,1000,0"});
    const std::string sheet = "obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    system.Run("acmd_create_screw", "", {sheet, "pos#500:300:0;600:300:0"});
    Do({"action CutWithPolygon"});
    // The sheet is 1000 wide and ends at -500. The polygon reaches from beyond that edge to -420,
    // which leaves a notch 80 deep.
    Do({"pick \"View_01 window_1\" 700 -300 0", "keyin -10,-510,0", "keyin 200,-510,0", "keyin 200,-420,0", "keyin -10,-420,0",
        "keyin -10,-510,0", "action NumberModified", "action SelectAll"});
    OpenDrawing();
    const std::string told = applGetDrawingObjects();
    for (const char* figure : {"  1154.7\n", "  80\n", "  300\n", "  1000\n"}) EXPECT_NE(told.find(figure), told.npos) << figure << told;
    // The sheet rises by 30 degrees, so its sloping leg is 1154.7 long. A hole 500 up the slope is
    // 433 away in plan, and half the thickness of 3 makes that 434.5. Such a figure beside the
    // flat view would contradict it.
    EXPECT_EQ(told.find("  434.5\n"), told.npos) << "of a hole, as the plan sees it: " << told;
}

TEST_F(FlatPatterns, StandBesideViewsThatMeasureASheetAtItsCorners) {  // and not in the middle of its thickness
    Do({"action PartProperties", "set part_attrib profile PL4*500", "set part_attrib rotation Front",
        "set part_attrib position_depth Middle", "push part_attrib ok", "action CreatePolybeam", "keyin 0,0,0", "keyin 200,0,0",
        "keyin 700,0,500", "keyin 1200,0,0", "keyin 1200,0,0", "action Interrupt", "action NumberModified", "action SelectAll"});
    OpenDrawing();
    const std::string told = applGetDrawingObjects();
    // Half the thickness is 2, and the last leg falls by 45 degrees, so the corner of its end lies
    // 2 * sin 45° = 1.4 beyond the point at 1200. The figure 999.2 would run from the corner of a
    // face at the first bend, 200 + 2 * tan 22.5° = 200.8, to the middle of the end at 1200.
    EXPECT_NE(told.find("  1201.4\n"), told.npos) << told;
    EXPECT_EQ(told.find("  999.2\n"), told.npos) << told;
}

TEST_F(FlatPatterns, ShowAllOfASheetThatHasChanged) {
    // The drawing is made while the sheet is 600 wide, and the profile changes after that. So the
    // update has to unfold a sheet that the drawing already shows.
    Do({"action PartProperties",
        "set part_attrib profile PL5*600",
        "set part_attrib rotation Front",
        "set part_attrib position_depth Middle",
        "push part_attrib ok",
        "action CreatePolybeam",
        "keyin 0,0,0",
        "keyin 600,0,300",
        "keyin 1200,0,0",
        "keyin 1200,0,0",
        "action Interrupt",
        "action NumberModified",
        "action SelectAll",
        "action CreateSinglePartDrawings",
        "action SelectAll",
        "action PartProperties",
        "push part_attrib get",
        "set part_attrib profile PL5*700",
        "push part_attrib modify",
        "action NumberModified",
        "action DrawingList",
        "push Drawing_selection select_all",
        "push Drawing_selection dia_draw_select_update",
        "activate Drawing_selection dia_draw_select_list 1"});
    double longest = 0;
    for (const int view : drawings::Drawings_i::Get()->GetViews()) {
        if (!(drawings::Drawings_i::Get()->GetViewObject(view, 0)->GetRecord().flags & DR_VIEW_UNFOLDED)) continue;
        const int world = drawings::Drawings_i::Get()->GetWorldOfView(view);
        for (const int id : drawings::Drawings_i::Get()->GetObjectIds(GR_O_DRAWING_PART, world)) {
            const auto tree = drawings::Drawings_i::Get()->CreatePresentation(*drawings::Drawings_i::Get()->GetObjectById(id));
            ASSERT_TRUE(tree);
            const geometry::Extrema_c drawn = grprGetExtrema(*tree);
            longest = std::max({longest, drawn.max.x - drawn.min.x, drawn.max.y - drawn.min.y});
        }
    }
    // Each leg is the root of 600² + 300², which is 670.8; both make 1341.6. The extent of the
    // presentation is in millimetres of paper, hence a tenth of it.
    EXPECT_NEAR(longest, 134.2, 0.5) << "1341.6 at 1:10";
}

TEST_F(FlatPatterns, AreRoundedAtTheBendThatIsClickedInAViewOfTheWholeSite) {
    Do({"action PartProperties", "set part_attrib profile PL4*200", "set part_attrib rotation Top", "push part_attrib ok",
        "action CreatePolybeam", "keyin 0,0,300", "keyin 0,0,0", "keyin 400,0,0", "keyin 400,0,300", "keyin 400,0,300", "action Interrupt",
        "action ChamferProperties", "set dia_chamfer_dialog chamfer_type Rounding", "set dia_chamfer_dialog proCHAMFER_X 8",
        "push dia_chamfer_dialog ok"});
    const int sheet = productmodel::Structural().ObjectIds(DB_PART).at(0);
    // The column far away makes the second view show a large site, in which the whole sheet is
    // small and its two bends are close together. The click at 0,0,0 means the first of them.
    Do({"action CreateColumn", "keyin 30000,15000", "action Interrupt", "view3d 30 25", "action ChamferCorner",
        "pick \"View_02 window_1\" 0 0 0"});
    std::string chamfers;
    for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(sheet)->contour) chamfers += std::to_string(corner.chamfer);
    // One digit for each corner of the sheet, in their order: the clicked bend is the second
    // corner and has the rounding, while the other bend and both ends have none.
    EXPECT_EQ(chamfers, "0200");
}
