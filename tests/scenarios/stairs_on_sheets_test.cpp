// A stair of steel, its treads welded between two stringers, and a railing: sections through it, and the drawings by which both are made.

#include <gtest/gtest.h>

#include <string>

#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "shell/script/appl_drawing_summary.h"
#include "support/steps.h"

namespace {

// The constructor builds the whole stair and the destructor closes the drawing, so a test on this
// fixture begins with two stringers and five treads, welded and numbered, and may leave its sheet
// open when it ends or fails.
class StairsOnSheets : public Steps {
protected:
    StairsOnSheets() {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 3600\"",
            "set dia_grid_dialog dia_grid_ycoord \"0 3600\"", "set dia_grid_dialog dia_grid_zcoord \"0 900\"",
            "set dia_grid_dialog dia_grid_ztext \"GF +900\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
            "push dia_grid_dialog grid_close", "action FitWorkArea", "action PartProperties", "set part_attrib profile PL12*300",
            "set part_attrib position_depth Middle", "push part_attrib ok", "action CreateBeam"});
        // The y brings its own commas, so the pieces join to "keyin 1000,1000,0" and "keyin
        // 2350,1000,900". The rise of 900 over 1350 is the same slope as the 180 on 270 of the
        // treads.
        for (const char* y : {",1000,", ",2500,"}) Do({std::string("keyin 1000") + y + "0", std::string("keyin 2350") + y + "900"});
        Do({"action Interrupt", "action PartProperties", "set part_attrib profile PL8*280", "set part_attrib rotation Front",
            "set part_attrib position_depth Behind", "push part_attrib ok", "action CreateBeam"});
        for (int step = 0; step < 5; ++step) {  // the last one ends at the end of the stringers
            // The treads run from 1135,180 to 2215,900. Their ends at y 1006 and 2494 stay 6
            // inside the axes of the stringers, which is half the thickness of a PL12 set to
            // Middle, so they touch the plates without entering them.
            const std::string x = std::to_string(1135 + 270 * step), z = std::to_string(180 + 180 * step);
            Do({"keyin " + x + ",1006," + z, "keyin " + x + ",2494," + z});
        }
        Do({"action Interrupt"});
        // The first id serves as main part in six welds, one for each other part, which ties the
        // seven parts into one assembly.
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        for (const int part : parts)
            if (part != parts.front())
                Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts.front()) + " obj#" + std::to_string(part)});
        // Numbering has to follow the welding, since the welds decide which parts share an
        // assembly and its mark.
        Do({"action NumberModified"});
    }
    ~StairsOnSheets() override { gr_close_drawing_and_editor(); }

    // The search goes on one character after a hit, so overlapping matches count too: "aa" is
    // found twice in "aaa".
    static int Count(const std::string& text, const std::string& piece) {
        int count = 0;
        for (size_t at = text.find(piece); at != text.npos; at = text.find(piece, at + 1)) ++count;
        return count;
    }
};

}  // namespace

TEST_F(StairsOnSheets, AreSeenInASectionBetweenTheirStringers) {  // the nearer one is the main part
    Do({"action GridViews", "push dia_grid_views_dialog grid_views_create", "action CreateGADrawing",
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +900\"", "set \"Create GA-drawing\" dia_open_drawing 1",
        "push \"Create GA-drawing\" create"});
    // The plan already shows parts of its own, so they are counted before the cut and the section
    // is judged by the difference.
    const int before = Count(applGetDrawingObjects(), "DRAWING_PART ");
    Do({"action CutView"});
    for (const char* place : {"60 149.4", "110 149.4", "60 149.4", "110 175", "200 130"})
        Do({std::string("pick \"View_10 window_1\" ") + place + " 0"});
    const std::string sheet = applGetDrawingObjects();
    EXPECT_EQ(Count(sheet, "DRAWING_PART "), before + 6) << "five treads and the stringer behind them: " << sheet;
    EXPECT_EQ(Count(sheet, "  A\\1\n"), 2) << sheet;
    // The two leading spaces and the line end pin down a whole text, so "  900\n" is not found
    // inside "  +900\n". The first two are the level labels given to the grid, the third is the
    // distance between those levels.
    for (const char* text : {"  GF\n", "  +900\n", "  900\n"}) EXPECT_EQ(Count(sheet, text), 1) << text << sheet;
}

TEST_F(StairsOnSheets, TellWhereEachTreadIsWelded) {
    Do({"action SelectAll", "action CreateAssemblyDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    const std::string sheet = applGetDrawingObjects();
    // Five treads leave four gaps. Along the slope a gap is the root of 270² + 180², about
    // 324.4996, so close to the edge of a rounding step that either figure may be printed; the sum
    // of both counts must be four.
    EXPECT_EQ(Count(sheet, "  324.4\n") + Count(sheet, "  324.5\n"), 4) << sheet;
    // Measured along the slope from the corner of the last tread at x 2075, z 892 (half of 280
    // back, 8 down) to the end at 2350,900: (275 * 270 + 8 * 180) / 324.5 = 233.3.
    EXPECT_EQ(Count(sheet, "  233.3\n"), 1) << "from the last one to the end of the stringer: " << sheet;
    EXPECT_EQ(Count(sheet, "PL12*300"), 1) << "both stringers in one mark: " << sheet;
}

TEST_F(Steps, ARailingIsSetOutByItsPosts) {  // between which its knee rails end
    Do({"action PartProperties", "set part_attrib profile CHS42.4*2.6", "set part_attrib position_depth Middle", "push part_attrib ok",
        "action CreateBeam", "keyin 0,0,1000", "keyin 3000,0,1000"});
    for (const char* x : {"0", "1500", "3000"}) Do({std::string("keyin ") + x + ",0,0", std::string("keyin ") + x + ",0,1000"});
    // The knee rails stop 14 short of the post axes at 0, 1500 and 3000, which makes each 1486 -
    // 14 = 1472 long. Neither figure may turn up on the sheet, where the post spacing of 1500
    // must.
    Do({"keyin 14,0,500", "keyin 1486,0,500", "keyin 1514,0,500", "keyin 2986,0,500", "action Interrupt"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    for (const int part : parts)
        if (part != parts.front())
            Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts.front()) + " obj#" + std::to_string(part)});
    Do({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1"});
    const std::string sheet = applGetDrawingObjects();
    // This test stands on Steps, so the destructor of StairsOnSheets does not close the drawing
    // for it. The text has been copied by then and can still be searched.
    gr_close_drawing_and_editor();
    EXPECT_NE(sheet.find("  1500\n"), sheet.npos) << sheet;
    for (const char* figure : {"  14\n", "  1472\n"}) EXPECT_EQ(sheet.find(figure), sheet.npos) << figure << sheet;
}

TEST_F(Steps, EqualTreadsAndBarsShareALine) {  // which tells the step from one to the next
    // In main stands the command together with its points, so that it can be put straight after
    // "action "; pieces holds the points of the treads or bars, two for each.
    struct Case_s {
        std::string name, main, profile;
        std::vector<std::string> pieces;
    };
    std::vector<std::string> treads, bars;
    for (int i = 0; i < 4; ++i) {
        // Four pieces at a step of 180 give the same "3x180=540" in all cases: treads fall by 180
        // in height, from 1410 to 870, and bars advance by 180 along y, from 200 to 740.
        const std::string x = std::to_string(150 + 300 * i), z = std::to_string(1410 - 180 * i), y = std::to_string(200 + 180 * i);
        treads.insert(treads.end(), {x + ",0," + z, x + ",1000," + z});
        bars.insert(bars.end(), {"1000," + y + ",0", "1000," + y + ",1000"});
    }
    // The point typed twice at the end finishes the polybeam. In the rails, made as single beams,
    // the repeated 1000,0,1000 is the start of the second one instead.
    const std::string stringer = "CreatePolybeam\nkeyin 0,0,1500\nkeyin 1500,0,600\nkeyin 2500,0,600\nkeyin 3500,0,0\nkeyin 3500,0,0",
                      rails = "CreateBeam\nkeyin 0,0,1000\nkeyin 1000,0,1000\nkeyin 1000,0,1000\nkeyin 1000,1000,1000";
    for (const Case_s& c : {Case_s{"treads beside a landing", stringer, "PL8*240", treads},
                            {"the same, which stand upright", stringer, "PL240*8", treads},
                            {"a railing that goes on round a corner", rails, "PL12*12", bars}}) {
        SCOPED_TRACE(c.name);
        // Ten characters are enough to keep the names of the three models apart.
        system.NewModel(c.name.substr(0, 10));
        Play(
            "action PartProperties\nset part_attrib profile PL12*200\nset part_attrib position_depth Middle\npush part_attrib ok\naction " +
            c.main + "\naction PartProperties\nset part_attrib profile " + c.profile +
            "\nset part_attrib rotation Front\npush part_attrib ok\naction CreateBeam");
        for (const std::string& place : c.pieces) Do({"keyin " + place});
        Play(
            "action Interrupt\naction SelectAll\naction MakeAssembly\naction NumberModified\naction SelectAll\n"
            "action CreateAssemblyDrawings\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1");
        const std::string sheet = applGetDrawingObjects();
        gr_close_drawing_and_editor();
        EXPECT_NE(sheet.find("  3x180=540\n"), sheet.npos) << sheet;
        EXPECT_EQ(sheet.find("B  -  B"), sheet.npos) << "one section tells all treads: " << sheet;
    }
}

TEST_F(Steps, AnchorsOfTheSiteStayOutOfTheDrawingOfABeamWhateverReachesOverThem) {
    // The panel is 250 thick about x 0, so the beam starts at its face, x 125. The tube begins at
    // -600 and passes through the panel above the beam, which is what could draw things behind the
    // face into the sheet.
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 3600*250", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin 0,0,0", "keyin 0,3000,0", "keyin 0,3000,0", "action Interrupt", "action PartProperties", "set part_attrib profile IPE300",
        "set part_attrib position_depth Behind", "push part_attrib ok", "action CreateBeam", "keyin 125,1500,3000", "keyin 3000,1500,3000",
        "action Interrupt", "action \"Detail 1101\"", "pick \"View_01 window_1\" 1500 1500 2850", "keyin 125,1500,3000", "action Interrupt",
        "action PartProperties", "set part_attrib profile SHS100*5", "set part_attrib position_depth Front", "push part_attrib ok",
        "action CreateBeam", "keyin -600,1500,3000", "keyin 1500,1500,3000", "action Interrupt"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The weld below takes parts[1] and parts[3], so a wrong number of parts must stop the test
    // here.
    ASSERT_EQ(parts.size(), 4u);  // with the plate
    Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[1]) + " obj#" + std::to_string(parts[3]), "action NumberModified",
        "objects " + std::to_string(parts[1]), "action CreateAssemblyDrawings", "action DrawingList",
        "activate Drawing_selection dia_draw_select_list 1"});
    const std::string sheet = applGetDrawingObjects();
    // Count belongs to the other fixture, hence the loops. Parts are compared with views, three to
    // one, so the test does not depend on how many views the sheet gets.
    size_t drawn = 0, views = 0;
    for (size_t at = 0; (at = sheet.find("DRAWING_PART ", at)) != sheet.npos; ++at) ++drawn;
    for (size_t at = 0; (at = sheet.find("DRAWING_VIEWS ", at)) != sheet.npos; ++at) ++views;
    EXPECT_EQ(drawn, 3 * views) << "beam, plate and tube: " << sheet;
    gr_close_drawing_and_editor();
}
