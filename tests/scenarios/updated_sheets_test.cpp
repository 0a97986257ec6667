// Drawings that are updated after a late change tell what those tell that are made anew. tools/redraw looks for other cases.

#include <gtest/gtest.h>

#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/presentation.h"
#include "plana/view_map.h"
#include "shell/script/appl_drawing_summary.h"
#include "support/steps.h"

namespace {

// What the tests here share: PlayWithParts plays a script that names parts by their place in the
// model, and Told reads back what a drawing says. A test makes a model and a drawing, notes what
// the drawing tells, changes the model and compares. The model has to be numbered after each
// change, before the drawing is updated or read again.
class UpdatedSheets : public Steps {
protected:
    // Runs a script line by line, with $0 to $9 replaced by ids of parts. An id is looked up just
    // before its line runs, so a script can name parts that its own earlier lines have made.
    static void PlayWithParts(const std::string& script) {  // $1 is the second part of the model
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) {
            // A line may have several placeholders, as in "obj#$0 obj#$1". The search goes on
            // behind the place of the last one; what was put there is an id and has no $ in it.
            for (size_t at = line.find('$'); at != line.npos; at = line.find('$', at + 1)) {
                // Asked anew for each placeholder, since the lines before may have made or deleted
                // parts. After the part $1 is deleted, what was $2 is $1.
                const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
                // Two characters are replaced, the $ and one digit, so ten parts can be named and
                // "$12" would be part 1 followed by a 2. With fewer parts than that, at() throws,
                // and the script doesn't go on with a wrong id.
                line.replace(at, 2, std::to_string(parts.at(size_t(line[at + 1] - '0'))));
            }
            // Run at once and not gathered, because the ids for the next line depend on what this
            // one does.
            Do({line});
        }
    }
    // Opens the first drawing of the list, gathers the texts of its dimensions and marks and
    // closes it again. Ids and places are left out, as a new drawing may differ in them and still
    // tell the same. It is a multiset because a figure that stands there twice must still do so
    // afterwards. The list of drawings stays open, and scripts that follow push its buttons
    // without opening it.
    static std::multiset<std::string> Told() {  // on the first drawing of the list: figures and marks
        Play("action DrawingList\nactivate Drawing_selection dia_draw_select_list 1");
        // The text is copied into the stream here, so it may still be read after the drawing is
        // closed.
        std::istringstream objects(applGetDrawingObjects());
        std::multiset<std::string> told;
        for (std::string line; std::getline(objects, line);) {
            std::istringstream words(line);
            std::string kind, id, x, y, text;
            // A line has a kind, an id and two coordinates before its text. The blanks behind them
            // are skipped, so that the text begins with its first character.
            words >> kind >> id >> x >> y >> std::ws;
            // The rest of the line is taken whole, as texts such as "4 Ø22" have blanks in them. A
            // line without a text fails here and is passed over.
            if (std::getline(words, text) && (kind == "DIMENSION" || kind == "MARK")) told.insert(text);
        }
        // Closed before returning, so that the caller may update or delete the drawing, or open it
        // again.
        Play("action CloseDrawing");
        return told;
    }
};

}  // namespace

// For each case the drawing is updated after the change and read. Then it is deleted, drawn again
// from the same changed model by the same script and read once more. The new drawing is the
// measure, so the cases need no expected figures of their own.
TEST_F(UpdatedSheets, TellWhatNewOnesTell) {
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n";
    // Ends in the middle of a line, with a blank: each use goes on with the name of the profile
    // and the line break.
    const std::string beam = "action PartProperties\nset part_attrib position_depth Behind\nset part_attrib profile ";
    // A case in three scripts: model makes the parts and ends with a line break, while draw and
    // change don't, and the loop puts the breaks between them. The script in draw runs twice,
    // before and after the change, so its placeholders have to make sense in both models.
    struct Case_s {
        std::string name, model, draw, change;
    };
    // Some numbers hang together. The rafter rises 6532.673 over 18000, so at 5400 it is 1959.802
    // above 5400, at 7359.802, where the brace ends. Moving that end by 650 and 235.904 keeps it
    // on the slope. The wall that moves by -400 takes its window from 4000 to 3600, which is where
    // the next pick looks for it. Of the equal rafters $0 is deleted, so the second run of draw
    // takes the one that was $1 and was typed from its lower end.
    for (const Case_s& c :
         {Case_s{"a plan whose slab no longer begins at the line of the grid",
                 "action ConcretePanelProperties\nset diaConcretePanel profile 3000*240\npush diaConcretePanel ok\n"
                 "action CreateConcretePanel\nkeyin 5000,0\nkeyin 5000,5200\nkeyin 5000,5200\nkeyin 0,5200\nkeyin 5000,5200\n"
                 "keyin 5000,5200\naction Interrupt\n"
                 "run acmd_create_cut_with_polygon \"\" obj#$0 posc#5000:800:900;5000:1810:900;5000:1810:2100;5000:800:2100\n"
                 "run acmd_create_cut_with_polygon \"\" obj#$0 posc#5000:2850:900;5000:3860:900;5000:3860:2100;5000:2850:2100\n"
                 "action CreateConcreteSlab\nkeyin 0,0\nkeyin 5000,0\nkeyin 5000,5200\nkeyin 0,5200\nkeyin 0,0\naction Interrupt\n"
                 "action PadFootingProperties\nset diaConcretePadFooting profile 1500*1000\nset diaConcretePadFooting bottom -600\n"
                 "set diaConcretePadFooting top -200\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,5200\n"
                 "keyin 5000,0\naction Interrupt\n",
                 "action GridViews\npush dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\n"
                 "action CreateGADrawing\nselect \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"\n"
                 "push \"Create GA-drawing\" create\npush \"Create GA-drawing\" close",
                 "objects $2\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 500\npush Move dia_move_apply\n"
                 "push Move dia_move_ok"},
          Case_s{"a wall whose door has moved into its section",
                 "action ConcretePanelProperties\nset diaConcretePanel profile 2800*240\npush diaConcretePanel ok\n"
                 "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 4000,0,0\nkeyin 4000,0,0\naction Interrupt\n"
                 "run acmd_create_cut_with_polygon \"\" obj#$0 posc#2200:0:0;3210:0:0;3210:0:2100;2200:0:2100\n",
                 "objects $0\naction CreateCastUnitDrawings",
                 "view3d 0 0\npick \"View_02 window_1\" 2200 0 1000\naction MoveTranslate\npush Move dia_move_clear\nset Move dx -600\n"
                 "push Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"a brace with slots, whose end goes along a sloping rafter",
                 beam +
                     "IPE220\npush part_attrib ok\naction CreateBeam\nkeyin 0,6000,5400\nanswer \"outside work area\" 1\n"
                     "keyin 18000,6000,11932.673\naction Interrupt\n"
                     "action PartProperties\nset part_attrib profile CHS42.4*4\nset part_attrib position_depth Middle\n"
                     "push part_attrib ok\naction CreateBeam\nkeyin 0,0,5400\nkeyin 5400,6000,7359.802\naction Interrupt\n" +
                     connect,
                 "objects $1\naction CreateSinglePartDrawings",
                 "objects $1\nview3d -30 20\naction ZoomSelected\npick \"View_02 window_1\" 5400 6000 7359.802\naction MoveTranslate\n"
                 "set Move dx 650\nset Move dz 235.904\npush Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"holes that it shared with a beam that is gone",
                 "action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib top 3300\npush column_attrib ok\n"
                 "action CreateColumn\nkeyin 0,6000\naction Interrupt\n" +
                     beam +
                     "IPE200\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3300\nkeyin 0,6000,3300\nkeyin 0,6000,3300\n"
                     "keyin 0,12000,3300\naction Interrupt\n" +
                     connect,
                 "objects $2\naction CreateAssemblyDrawings", "objects $1\naction DeleteSelected"},
          Case_s{"of equal rafters, one that was drawn from its other end",
                 "action PartProperties\nset part_attrib position_depth Middle\nset part_attrib profile IPE200\n"
                 "push part_attrib ok\naction CreateBeam\nkeyin 4000,0,5500\nkeyin 8000,0,2500\nkeyin 0,5000,2500\n"
                 "keyin 4000,5000,5500\nkeyin 0,0,2500\nkeyin 4000,0,5500\nkeyin 4000,5000,5500\nkeyin 8000,5000,2500\n"
                 "action ColumnProperties\nset column_attrib profile CHS244.5*8\nset column_attrib top 2645\n"
                 "push column_attrib ok\naction CreateColumn\nkeyin 8000,0\nkeyin 0,5000\naction Interrupt\n" +
                     connect,
                 "objects $0\naction CreateSinglePartDrawings", "objects $0\naction DeleteSelected"},
          Case_s{"a rib on a beam whose start has moved before all did",
                 beam + "IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 5000,0,0\naction Interrupt\n"
                        "action CreateContourPlate\nkeyin 2500,5,-380\nkeyin 2500,85,-380\nkeyin 2500,85,-20\nkeyin 2500,5,-20\n"
                        "keyin 2500,5,-380\naction Interrupt\nrun acmd_create_welding \"\" obj#$0 obj#$1\n",
                 "objects $0\naction CreateAssemblyDrawings",
                 "objects $0\nview3d -30 20\naction ZoomSelected\npick \"View_02 window_1\" 0 0 0\naction MoveTranslate\n"
                 "push Move dia_move_clear\nset Move dx 500\npush Move dia_move_apply\naction SelectAll\npush Move dia_move_clear\n"
                 "set Move dy 1500\npush Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"plates on a beam whose start has moved by more than they have",
                 beam + "IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 6000,0,0\naction Interrupt\n"
                        "action CreateContourPlate\nkeyin 2000,5,-380\nkeyin 2000,85,-380\nkeyin 2000,85,-20\nkeyin 2000,5,-20\n"
                        "keyin 2000,5,-380\naction Interrupt\nrun acmd_create_welding \"\" obj#$0 obj#$1\n",
                 "objects $0\naction CreateAssemblyDrawings",
                 "objects $0\nview3d -30 20\naction ZoomSelected\npick \"View_02 window_1\" 0 0 0\naction MoveTranslate\n"
                 "push Move dia_move_clear\nset Move dx 225\npush Move dia_move_apply\nobjects $1\npush Move dia_move_clear\n"
                 "set Move dx 150\npush Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"a cap plate that has grown with its column",
                 "action ColumnProperties\nset column_attrib profile SHS150*8\nset column_attrib top 3020\npush column_attrib ok\n"
                 "action CreateColumn\nkeyin 0,0\naction Interrupt\n" +
                     beam + "IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,-100,3420\nkeyin 0,6000,3420\naction Interrupt\n" +
                     connect,
                 "objects $2\naction CreateSinglePartDrawings",
                 "objects $0\naction ColumnProperties\npush column_attrib all_values\nset column_attrib profile_enable 1\n"
                 "set column_attrib profile SHS200*8\npush column_attrib modify\npush column_attrib cancel"},
          Case_s{"a beam that gets a camber",
                 beam + "IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,0\nkeyin 9000,0\naction Interrupt\n",
                 "objects $0\naction CreateSinglePartDrawings",
                 "objects $0\naction PartProperties\npush part_attrib all_values\nset part_attrib cambering_enable 1\n"
                 "set part_attrib Cambering 20\npush part_attrib modify\npush part_attrib cancel"},
          Case_s{"a wall that has moved before its window did",
                 "action ConcretePanelProperties\nset diaConcretePanel profile 3000*400\npush diaConcretePanel ok\n"
                 "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 9000,0,0\nkeyin 9000,0,0\naction Interrupt\n"
                 "run acmd_create_cut_with_polygon \"\" obj#$0 posc#4000:0:600;5200:0:600;5200:0:1500;4000:0:1500\n",
                 "objects $0\naction CreateCastUnitDrawings",
                 "objects $0\naction MoveTranslate\npush Move dia_move_clear\nset Move dx -400\npush Move dia_move_apply\n"
                 "push Move dia_move_ok\nview3d 0 0\npick \"View_02 window_1\" 3600 0 1000\naction MoveTranslate\n"
                 "push Move dia_move_clear\nset Move dx 500\npush Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"a plan of what has got another main part",
                 beam + "IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 5000,0,0\nkeyin 5000,0,0\n"
                        "keyin 5000,3000,0\naction Interrupt\nrun acmd_create_welding \"\" obj#$0 obj#$1\n",
                 "action GridViews\npush dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\n"
                 "action CreateGADrawing\nselect \"Create GA-drawing\" dia_view_name_list \"PLAN +0\"\n"
                 "push \"Create GA-drawing\" create\npush \"Create GA-drawing\" close",
                 "objects $1\naction ChangeMainObject"},
          Case_s{"a stringer that rises more steeply to its landing",
                 beam + "UPN220\npush part_attrib ok\naction CreatePolybeam\nkeyin 0,0,2500\nkeyin 2500,0,1000\nkeyin 3800,0,1000\n"
                        "keyin 5500,0,0\nkeyin 5500,0,0\naction Interrupt\n",
                 "objects $0\naction CreateSinglePartDrawings",
                 "objects $0\nview3d 0 0\naction ZoomSelected\npick \"View_02 window_1\" 0 0 2500\naction MoveTranslate\n"
                 "push Move dia_move_clear\nset Move dz 300\npush Move dia_move_apply\npush Move dia_move_ok"},
          Case_s{"a stair that was mirrored",
                 "action PartProperties\nset part_attrib profile UPN220\nset part_attrib position_depth Middle\n"
                 "set part_attrib rotation Top\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,0\nkeyin 0,2500,1500\n"
                 "action PartProperties\nset part_attrib profile SHS50*5\npush part_attrib ok\naction CreateBeam\n"
                 "keyin 0,500,430\nkeyin 0,500,1400\naction Interrupt\nrun acmd_create_welding \"\" obj#$0 obj#$1\n",
                 "objects $0\naction CreateAssemblyDrawings",
                 "action SelectAll\naction MoveMirror\nkeyin 3000,0,0\nkeyin 3000,1000,0\npush Move/mirror dia_move_mirror_apply\n"
                 "push Move/mirror dia_move_mirror_ok"}}) {
        SCOPED_TRACE(c.name);
        // The first ten characters are enough to tell the cases apart: "a wall who" and "a wall
        // tha", "a plan who" and "a plan of ".
        system.NewModel(c.name.substr(0, 10));
        // The order matters: the parts are numbered before they are drawn, and again after the
        // change, before the update. All drawings in the list are selected for the update, and the
        // list is left open for what follows.
        PlayWithParts(c.model + "action NumberModified\n" + c.draw + '\n' + c.change +
                      "\naction NumberModified\naction DrawingList\npush Drawing_selection select_all\n"
                      "push Drawing_selection dia_draw_select_update");
        // Read now, because the next script deletes this drawing.
        const auto updated = Told();
        // The answer to the question whether to delete is given ahead of the push that asks it.
        // With the old drawing gone, the one that draw makes is the first of the list, which is
        // the one that Told opens.
        PlayWithParts("push Drawing_selection select_all\nanswer Delete 1\npush Drawing_selection dia_draw_select_delete\n" + c.draw);
        // Compares figures and marks with their numbers, in any order: one missing, one too many
        // or one with another value fails.
        EXPECT_EQ(updated, Told());
    }
}

// Enlarges a column that has beams coming in at slants, updates its drawing and looks whether the
// texts of any two dimensions in a view lie on each other.
TEST_F(UpdatedSheets, WriteNoFigureOnAnother) {
    // The beams run off by 2500 and 4330, which is a slope of 60 degrees and a length of about
    // 5000, so their connections stand askew to the column. The column goes from HEB300 to HEB340,
    // which moves its faces and with them many dimensions by a little. The last line opens the
    // drawing, and the checks below need it open.
    PlayWithParts(
        "action ColumnProperties\nset column_attrib profile HEB300\nset column_attrib top 5000\n"
        "push column_attrib ok\naction CreateColumn\nkeyin 0,0\naction Interrupt\naction PadFootingProperties\n"
        "set diaConcretePadFooting profile 1200*1200\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,0\n"
        "action Interrupt\naction PartProperties\nset part_attrib profile IPE300\npush part_attrib ok\n"
        "run acmd_create_part_by_two_points beam pos#0:0:4000;-2500:4330:4000\n"
        "run acmd_create_part_by_two_points beam pos#0:0:4000;4330:-2500:4000\naction \"Detail 1101\"\n"
        "pick \"View_01 window_1\" 150 0 2000\nkeyin 0,0,0\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\npush diaAutoConnection connect\n"
        "push diaAutoConnection close\naction NumberModified\nobjects $0\naction CreateAssemblyDrawings\naction ColumnProperties\n"
        "push column_attrib get\nset column_attrib profile HEB340\npush column_attrib modify\npush column_attrib cancel\n"
        "action NumberModified\naction DrawingList\npush Drawing_selection select_all\n"
        "push Drawing_selection dia_draw_select_update\nactivate Drawing_selection dia_draw_select_list 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    size_t figures = 0;
    // Texts are compared within a view, each view having a world of its own that its dimensions
    // are asked for by.
    for (const int view : all.GetViews()) {
        std::vector<geometry::Extrema_c> texts;
        for (const int id : all.GetObjectIds(GR_O_DIMENSION, all.GetWorldOfView(view)))
            grprForEach(*all.CreatePresentation(*all.GetObjectById(id)), [&](const grprPrimitive_c& piece, auto*) {
                // A dimension is drawn from several pieces. Those that are text count here; its
                // lines may well cross others.
                if (dynamic_cast<const grprTextPrimitive_ci*>(&piece)) texts.push_back(grprGetExtrema(piece));
            });
        // Counted over all views for the check at the end.
        figures += texts.size();
        // Compares each pair once, the later text with those before it, and no text with itself.
        for (size_t i = 0; i < texts.size(); ++i)
            for (size_t k = 0; k < i; ++k) EXPECT_FALSE(texts[i].Overlaps(texts[k])) << texts[i].min.x << ' ' << texts[i].min.y;
    }
    // Without texts the loops above would have nothing to compare and pass. More than 20 shows
    // that the drawing did have its dimensions.
    EXPECT_GT(figures, 20u);
    Play("action CloseDrawing");
}

// Deletes the beam that a column has its holes for, makes the same beam again and connects it. The
// drawing of the column is to tell the same without having been updated.
TEST_F(UpdatedSheets, KeepTheMarkOfHolesWhoseBeamHasGivenWayToAnEqualOne) {  // which puts them out of date for nobody
    // Played twice, with the same points, so that the second beam and its connection equal the
    // first.
    const std::string beam =
        "action CreateBeam\nkeyin 0,6000,2500\nkeyin 6000,6000,2500\naction Interrupt\naction SelectAll\n"
        "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n";
    PlayWithParts(
        "action ColumnProperties\nset column_attrib profile HEA300\npush column_attrib ok\naction CreateColumn\n"
        "keyin 0,6000\naction Interrupt\naction PartProperties\nset part_attrib profile IPE270\npush part_attrib ok\n" +
        beam + "action NumberModified\nobjects $0\naction CreateAssemblyDrawings");
    const auto before = Told();
    // Makes sure that the mark is there to be kept; two drawings that both lack it would be equal
    // as well.
    EXPECT_TRUE(before.contains("4 Ø22")) << testing::PrintToString(before);
    // There is no update in this script, unlike in the other tests: the drawing is read as it
    // stands after the change and the numbering.
    PlayWithParts("objects $1\naction DeleteSelected\n" + beam + "action NumberModified");
    EXPECT_EQ(Told(), before);
}

// Three beams lie side by side, 1500 apart, and a fourth, $3, spans the first bay. It is moved
// into the second bay and connected there, and the drawing of it has to keep the marks of the
// holes at both its ends.
TEST_F(UpdatedSheets, KeepTheMarksOfAllHolesOfABeamThatWasMovedOnByABayAndConnectedAgain) {
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n";
    // The dialog is opened here to choose the type of connection first. Of connect just the part
    // from its first push is needed then, without selecting and opening again.
    PlayWithParts(
        "action PartProperties\nset part_attrib profile IPE400\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3000\n"
        "keyin 6000,0,3000\nkeyin 0,1500,3000\nkeyin 6000,1500,3000\nkeyin 0,3000,3000\nkeyin 6000,3000,3000\naction Interrupt\n"
        "action PartProperties\nset part_attrib profile UPE200\npush part_attrib ok\naction CreateBeam\nkeyin 3000,0,3000\n"
        "keyin 3000,1500,3000\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n" +
        connect.substr(connect.find("push")) + "action NumberModified\nobjects $3\naction CreateSinglePartDrawings");
    const auto before = Told();
    // One mark for each end of the beam, with the same text. That is why the number is checked and
    // not just that there is one.
    EXPECT_EQ(before.count("2 Ø22"), 2u) << testing::PrintToString(before);
    // Moving by 1500 takes the beam from between 0 and 1500 to between 1500 and 3000. The expect
    // stands right before the push that applies the move, as that is what has to tell that
    // connected parts were moved apart. The second round of connecting sets no type of its own.
    PlayWithParts(
        "objects $3\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 1500\nexpect \"moved apart\"\n"
        "push Move dia_move_apply\npush Move dia_move_ok\n" +
        connect + "action NumberModified");
    // Read without an update, as in the test before.
    EXPECT_EQ(Told(), before);
    // Leaves the dialog with end plates chosen, and not with the fin plates that this test has
    // set.
    Play("action AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"End plates\"\npush diaAutoConnection close");
}

// Two equal columns with equal base details stand on one sheet of several parts. The first column
// is deleted, and the marks must stay, as the other has pieces with the same ones.
TEST_F(UpdatedSheets, ShowEachMarkOnASheetOfSeveralPartsAlsoWhenAnotherPieceHasIt) {
    PlayWithParts(
        "action CreateColumn\nkeyin 0,0\nkeyin 0,6000\naction Interrupt\nview3d 0 -90\naction \"Detail 1101\"\n"
        "pick \"View_02 window_1\" 0 0 0\nkeyin !0,0,0\npick \"View_02 window_1\" 0 6000 0\nkeyin !0,6000,0\naction Interrupt\n"
        "action NumberModified\naction SelectAll\naction CreateMultidrawingOfParts");
    const auto before = Told();
    // Checks beforehand that a plate of the detail is among the marks. The backslash is doubled
    // for C++ only; the drawing has one. The blanks inside the text are as they are told, since
    // Told keeps them.
    EXPECT_TRUE(before.contains("P\\1001   PL20*500")) << "the plate of a connection: " << testing::PrintToString(before);
    // Pushes the buttons of the list at once; it is still open from the call of Told above.
    PlayWithParts(
        "objects $0\naction DeleteSelected\naction NumberModified\npush Drawing_selection select_all\n"
        "push Drawing_selection dia_draw_select_update");
    EXPECT_EQ(Told(), before);
}

// A column with beams from all sides gets a connection and a drawing, then another profile and new
// connections. The views of the updated drawing must not be at a smaller scale than 1:10.
TEST_F(UpdatedSheets, TakeTheNextSheetWhereTheirViewsWouldGetTiny) {  // a column becomes a tube, and gets plates on all sides
    // Two levels of beams, at 3300 and 6600, come in from three sides. A lower beam comes from the
    // fourth, and a rod slants down on that side from 4100 to 2630. This puts much detail on one
    // sheet already before the change.
    PlayWithParts(
        "action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib top 6600\n"
        "set column_attrib rotation Top\npush column_attrib ok\naction CreateColumn\nkeyin 5000,5000\naction PartProperties\n"
        "set part_attrib profile IPE330\nset part_attrib position_depth Behind\npush part_attrib ok\naction CreateBeam\n"
        "keyin 5000,5000,3300\nkeyin 5000,1000,3300\nkeyin 5000,5000,6600\nkeyin 5000,1000,6600\naction PartProperties\n"
        "set part_attrib profile IPE240\npush part_attrib ok\naction CreateBeam\nkeyin 5000,5000,3300\nkeyin 1000,5000,3300\n"
        "keyin 5000,5000,3300\nkeyin 9000,5000,3300\nkeyin 5000,5000,6600\nkeyin 1000,5000,6600\nkeyin 5000,5000,6600\n"
        "keyin 9000,5000,6600\naction PartProperties\nset part_attrib profile IPE140\npush part_attrib ok\naction CreateBeam\n"
        "keyin 5000,5000,2700\nkeyin 5000,7000,2700\naction Interrupt\naction PartProperties\nset part_attrib profile D20\n"
        "set part_attrib position_depth Middle\npush part_attrib ok\naction CreateBeam\nkeyin 5000,5000,4100\n"
        "keyin 5000,6500,2630\naction Interrupt\naction \"Detail 1101\"\npick \"View_01 window_1\" 5000 5000 1000\n"
        "keyin 5000,5000,0\naction Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
        "push diaAutoConnection close\naction NumberModified\nobjects $0\naction CreateAssemblyDrawings\n");
    // Changes the profile of the column through the one field that is enabled for it, and not the
    // height or the rotation. Everything is then selected and connected again, because the tube
    // needs other connections than the HEA200 did.
    PlayWithParts(
        "action ColumnProperties\npush column_attrib all_values\nset column_attrib profile_enable 1\n"
        "set column_attrib profile SHS160*8\npush column_attrib modify\npush column_attrib cancel\naction SelectAll\n"
        "action AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\n"
        "action DrawingList\npush Drawing_selection select_all\npush Drawing_selection dia_draw_select_update\n");
    // Not through Told, as the views have to be read while the drawing is open.
    Play("activate Drawing_selection dia_draw_select_list 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    for (const int id : all.GetViews()) {
        drView_s view;
        // Stops if the record can't be read, since the scale would then mean nothing.
        ASSERT_TRUE(all.ReadRecord(id, view));
        // The scale is the number behind the colon: 10 stands for 1:10, and a smaller number is a
        // larger picture.
        EXPECT_LE(view.scale, 10) << view.name << ", as on a new drawing";
    }
    Play("action CloseDrawing");
}

// The second column stands at 6000,4000 with its beams going back towards the first, so it is the
// first one turned by 180 degrees. Deleting $2, a beam of the first column, leaves the second as
// the one that is still like the drawing.
TEST_F(UpdatedSheets, TellTheSameWhenAnEqualColumnThatStandsTurnedHasTheirMark) {  // at the other corner of the building
    PlayWithParts(
        "action ColumnProperties\nset column_attrib profile SHS200*8\nset column_attrib top 3400\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,0\nkeyin 6000,4000\naction PartProperties\nset part_attrib profile IPE300\n"
        "set part_attrib position_depth Behind\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3400\nkeyin 3000,0,3400\n"
        "keyin 6000,4000,3400\nkeyin 3000,4000,3400\naction PartProperties\nset part_attrib profile IPE200\npush part_attrib ok\n"
        "action CreateBeam\nkeyin 0,0,3400\nkeyin 0,2000,3400\nkeyin 6000,4000,3400\nkeyin 6000,2000,3400\naction Interrupt\n"
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\n"
        "action NumberModified\nobjects $0\naction CreateAssemblyDrawings");
    const auto before = Told();
    // The list of drawings is open from Told, so the update can be pushed right after the
    // numbering.
    PlayWithParts(
        "objects $2\naction DeleteSelected\naction NumberModified\npush Drawing_selection select_all\n"
        "push Drawing_selection dia_draw_select_update");
    EXPECT_EQ(Told(), before);
}

// A user has added a section to a drawing of a beam, and then the beam gets longer. The views that
// aren't sections show the same length and have to stay equally wide on the sheet.
TEST_F(UpdatedSheets, KeepTheViewsOfABeamInLineThatTheUserHasCut) {
    // The beam is lengthened at its end from 5000 to 5600. After that, $2 is moved without
    // clearing or setting anything in the dialog, so the 600 still in it is used again and the
    // cross beam goes from 3400 to 4000. Saving before closing keeps the section that was cut. The
    // last line opens the drawing again after the update.
    PlayWithParts(
        "action PartProperties\nset part_attrib profile IPE200\npush part_attrib ok\naction CreateBeam\nkeyin 0,2000,3000\n"
        "keyin 5000,2000,3000\naction Interrupt\naction PartProperties\nset part_attrib profile UPE100\n"
        "set part_attrib position_depth Front\npush part_attrib ok\naction CreateBeam\nkeyin 2000,1000,3000\nkeyin 2000,3000,3000\n"
        "keyin 3400,1000,3000\nkeyin 3400,3000,3000\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\nobjects $0\n"
        "action CreateAssemblyDrawings\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1\naction CutView\n"
        "pick \"View_10 window_1\" 94 160 0\npick \"View_10 window_1\" 94 133 0\npick \"View_10 window_1\" 94 160 0\n"
        "pick \"View_10 window_1\" 98 133 0\npick \"View_10 window_1\" 200 60 0\naction Interrupt\naction SaveDrawing\n"
        "action CloseDrawing\nobjects $0\nview3d 0 0\npick \"View_02 window_1\" 5000 2000 3000\n"
        "action MoveTranslate\npush Move dia_move_clear\nset Move dx 600\npush Move dia_move_apply\npush Move dia_move_ok\n"
        "objects $2\naction MoveTranslate\npush Move dia_move_apply\npush Move dia_move_ok\naction NumberModified\n"
        "push Drawing_selection select_all\npush Drawing_selection dia_draw_select_update\n"
        "activate Drawing_selection dia_draw_select_list 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    std::vector<long> widths;
    // Sections are passed over: they look along the beam or at a piece of it, and their width says
    // nothing about its length.
    for (const int id : all.GetViews())
        if (drView_s view; all.ReadRecord(id, view) && view.view_type != GR_V_SECTION) {
            // The box as it is on the sheet, so that the widths compared are those that a reader
            // sees.
            const drBox_s paper = drawings::ViewMap_c(view).PaperBox();
            // Rounded to whole units, so that fractions don't make a difference below.
            widths.push_back(std::lround(paper.max.x - paper.min.x));
        }
    Play("action CloseDrawing");
    // Checked before the two are read by index, and after the drawing is closed, so that a stop
    // here doesn't leave it open.
    ASSERT_EQ(widths.size(), 2u);
    EXPECT_EQ(widths[0], widths[1]);
}

// Two dimension lines beside a column have to keep their distance from each other when a beam
// moves up and other lengths are told. Measured is the difference of their places and not the
// places themselves, since the whole group may shift.
TEST_F(UpdatedSheets, KeepTheirLinesApartWhenOtherLengthsAreLeftOut) {
    // Tells the x of the first dimension with this figure. It opens and closes the drawing itself,
    // so it can be called before and after the update, and it leaves the list open for the script
    // in between.
    const auto placeOf = [](const std::string& figure) {
        Play("action DrawingList\nactivate Drawing_selection dia_draw_select_list 1");
        std::istringstream objects(applGetDrawingObjects());
        Play("action CloseDrawing");
        std::string line;
        // The blank before the figure is part of the comparison: "100" must not be found at the
        // end of 2100.
        while (std::getline(objects, line) && !(line.starts_with("DIMENSION") && line.ends_with(' ' + figure))) {
        }
        std::istringstream words(line);
        std::string kind, id;
        double x = 0;
        // EXPECT and not ASSERT, as the lambda returns a value and ASSERT works just in functions
        // that return none. If the fields can't be read, the figure that was looked for is
        // printed.
        EXPECT_TRUE(words >> kind >> id >> x) << figure;
        return x;
    };
    PlayWithParts(
        "action ColumnProperties\nset column_attrib profile HEA200\nset column_attrib top 7500\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 6000,0\naction Interrupt\naction PartProperties\nset part_attrib profile IPE400\n"
        "set part_attrib position_depth Behind\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,3600\nkeyin 6000,0,3600\n"
        "keyin 0,0,7500\nkeyin 6000,0,7500\naction Interrupt\naction SelectAll\naction AutoConnection\n"
        "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\nobjects $0\naction CreateAssemblyDrawings");
    const double apart = placeOf("100") - placeOf("200");
    // Moves the lower beam from 3600 to 4800. The one at 7500 and the column stay, so the figures
    // 100 and 200 are there before and after.
    PlayWithParts(
        "objects $1\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 1200\npush Move dia_move_apply\n"
        "push Move dia_move_ok\naction NumberModified\npush Drawing_selection select_all\n"
        "push Drawing_selection dia_draw_select_update");
    // Half a unit is allowed for rounding; lines that were pushed together or apart by more fail.
    EXPECT_NEAR(placeOf("100") - placeOf("200"), apart, 0.5);
}

// A drawing of a grid line gets a line drawn by hand beside the third column. Then that column is
// deleted and the first one becomes 60000 high. The update has to tell that the scale has changed
// and that the drawn line still stands there.
TEST_F(UpdatedSheets, TellThatTheyHaveAnotherScaleAndWhatHasLostItsPart) {
    // $2 is deleted before $0 is changed, and as it comes after $0, that doesn't shift the
    // placeholder. The script ends just before the update, because the text of that one line is
    // what is wanted.
    PlayWithParts(
        "action ColumnProperties\nset column_attrib top 4000\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 6000,0\n"
        "keyin 12000,0\naction Interrupt\naction SelectAll\naction NumberModified\naction GridViews\n"
        "push dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\naction CreateGADrawing\n"
        "select \"Create GA-drawing\" dia_view_name_list \"GRID A\"\npush \"Create GA-drawing\" create\n"
        "push \"Create GA-drawing\" close\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1\naction DrawLine\n"
        "pick \"View_10 window_1\" 312.1 251.5 0\npick \"View_10 window_1\" 350 251.5 0\naction Interrupt\naction SaveDrawing\n"
        "action CloseDrawing\nobjects $2\naction DeleteSelected\nobjects $0\naction ColumnProperties\npush column_attrib all_values\n"
        "set column_attrib top_enable 1\nset column_attrib top 60000\npush column_attrib modify\n"
        "push column_attrib cancel\naction NumberModified\npush Drawing_selection select_all\nlog on");
    // Static, so that the lambda can use it without a capture.
    static std::string told;
    // Run directly and not by Play, to get hold of what it tells.
    vgRunScriptLine("push Drawing_selection dia_draw_select_update", [](const char* text) { told += text; });
    // The old scale is 1:50. The new one is left open behind the colon, as the test asks that it
    // is told and not which it is.
    EXPECT_NE(told.find("GRID A, 1:50 → 1:"), told.npos) << told;
    // One for the one line that was drawn; the number would change with another DrawLine in the
    // script.
    EXPECT_NE(told.find("lines and shapes that still stand there: 1"), told.npos) << told;
}

// Changes how much of the building a view shows and expects no dimension to have a cloud, the sign
// of a change, since the building itself is the same.
TEST_F(UpdatedSheets, HaveNoSignsOfChangesWhereOnlyTheirViewShowsMore) {
    PlayWithParts(
        "action ColumnProperties\nset column_attrib top 9000\nanswer \"outside work area\" 1\npush column_attrib ok\n"
        "action CreateColumn\nkeyin 0,0\nkeyin 6000,0\naction Interrupt\naction CreateBeam\nkeyin 0,0,3000\nkeyin 6000,0,3000\n"
        "keyin 0,0,6000\nkeyin 6000,0,6000\naction Interrupt\naction SelectAll\naction NumberModified\naction GridViews\n"
        "push dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\naction CreateGADrawing\n"
        "select \"Create GA-drawing\" dia_view_name_list \"GRID A\"\npush \"Create GA-drawing\" create\n"
        "push \"Create GA-drawing\" close\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1\n"
        "option main_frame gr_sel_drawing_view 0\noption main_frame gr_sel_drawing_view 1");
    // Read to find out where the view is on the sheet: the loop stops at the first line of the
    // kind DRAWING_VIEWS and leaves its coordinates in x and y.
    std::istringstream objects(applGetDrawingObjects());
    std::string line, kind, id, x, y;
    while (kind != "DRAWING_VIEWS" && std::getline(objects, line)) std::istringstream(line) >> kind >> id >> x >> y;
    // The double click goes to the place just found, and the lines below work in the dialog of the
    // view.
    Play("doubleclick \"View_10 window_1\" " + x + ' ' + y);
    // The columns reach 9000 and the beams lie at 3000 and 6000. With 5000 the view loses the
    // upper beam and the ends of the columns, and with 11000 it gets them back. So dimensions go
    // and come again, and the ones that come must not count as changed.
    for (const char* const top : {"5000", "11000"})
        Play(std::string("push view_dial get\nset view_dial gr_view_size_mode 0\nset view_dial gr_view_y_max ") + top +
             "\npush view_dial modify");
    Play("push view_dial cancel\noption main_frame gr_sel_all 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    const std::vector<int> dimensions = all.GetObjectIds(GR_O_DIMENSION);
    // The loop below would pass with no dimensions at all, so there must be a good number of them.
    EXPECT_GT(dimensions.size(), 6u);
    for (const int dimension : dimensions) {
        drDimension_s d;
        // A dimension that can't be read fails as well. The whole list of objects is printed, to
        // find the one with the cloud.
        EXPECT_TRUE(all.ReadRecord(dimension, d) && d.clouds.empty()) << applGetDrawingObjects();
    }
    Play("action CloseDrawing");
}

// The user cuts a plan down at its lower side. The dimensions there have to stand below the new
// edge, right after that and also after an update.
TEST_F(UpdatedSheets, KeepTheDimensionsOfTheGridBesideAPlanThatTheUserHasMadeSmaller) {
    // Numbers, updates all drawings and opens the first one, which the checks need to be open.
    const auto update = [] {
        Play(
            "action NumberModified\naction DrawingList\npush Drawing_selection select_all\n"
            "push Drawing_selection dia_draw_select_update\nactivate Drawing_selection dia_draw_select_list 1");
    };
    // In the order of creation the columns are $0 to $4 and the beams $5 to $7. The last beam lies
    // at 2500 and runs out to -9000, so it makes the plan at 3600 reach far down until the view is
    // cut.
    PlayWithParts(
        "action ColumnProperties\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 6000,0\n"
        "keyin 12000,0\nkeyin 0,6000\nkeyin 12000,6000\naction Interrupt\naction CreateBeam\nkeyin 0,0,3600\nkeyin "
        "12000,0,3600\n"
        "keyin 0,6000,3600\nkeyin 12000,6000,3600\nanswer \"outside work area\" 1\nkeyin 2000,0,2500\nkeyin 2000,-9000,2500\naction "
        "Interrupt\naction FitWorkArea\n"
        "action NumberModified\naction GridViews\npush dia_grid_views_dialog grid_views_create\n"
        "push dia_grid_views_dialog grid_views_cancel\naction CreateGADrawing\n"
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +3600\"\npush \"Create GA-drawing\" create\n"
        "push \"Create GA-drawing\" close\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1\n"
        "option main_frame gr_sel_drawing_view 0\noption main_frame gr_sel_drawing_view 1");
    std::istringstream objects(applGetDrawingObjects());
    std::string line, kind, id, x, y;
    while (kind != "DRAWING_VIEWS" && std::getline(objects, line)) std::istringstream(line) >> kind >> id >> x >> y;
    // The lower edge goes to -500 and the depth downwards to 500. The beam at 2500 is 1100 below
    // the plan at 3600, so neither it nor its long end at -9000 is shown any more.
    Play("doubleclick \"View_10 window_1\" " + x + ' ' + y +
         "\npush view_dial get\nset view_dial gr_view_size_mode 0\nset view_dial gr_view_y_min -500\n"
         "set view_dial gr_view_depth_neg 500\nset view_dial gr_view_scale 50\npush view_dial modify\npush view_dial cancel\n"
         "option main_frame gr_sel_all 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    // Returns nothing, so ASSERT can be used in it; a failing one ends the lambda and not the
    // test. It is called twice, with the same demands before and after the update.
    const auto look = [&all] {
        drView_s plan;
        ASSERT_TRUE(all.ReadRecord(all.GetViews().front(), plan));
        // The scale that was set in the dialog; the update must not choose another one.
        EXPECT_EQ(plan.scale, 50);
        int below = 0;
        for (const int dimension : all.GetObjectIds(GR_O_DIMENSION)) {
            drDimension_s d;
            ASSERT_TRUE(all.ReadRecord(dimension, d));
            EXPECT_TRUE(d.clouds.empty()) << drToldLength(d);
            // Goes on just with dimensions whose direction points down, the ones that stand below
            // the plan. The others aren't measured here, but had to be without clouds too.
            if (d.direction.y > -0.9) continue;
            ++below;
            // The distance is one on paper and the reference a place in the model, so it is
            // multiplied by the scale: 10 on paper at 1:50 are 500 in the model. The line then
            // lies at that much below its reference, and this has to be under the lower edge of
            // the view.
            EXPECT_LT(d.reference.y - d.distance * plan.scale, plan.box.min.y);
        }
        // Makes sure that there were dimensions below to be measured.
        EXPECT_GE(below, 3);
    };
    look();
    // Saved first, so that the update starts from the view as the user left it.
    Play("action SaveDrawing\naction CloseDrawing");
    // $7 is the beam at 2500 that the view leaves out now, and its new profile must leave no sign.
    // $3 is the column at 0,6000. It is deleted last, so that it doesn't shift the $7 before it.
    PlayWithParts(  // what it no longer shows changes, and a column goes
        "objects $7\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n"
        "set part_attrib profile IPE400\npush part_attrib modify\npush part_attrib cancel\nobjects $3\naction DeleteSelected");
    update();
    look();
    // The clouds at dimensions were ruled out by look; this one is an object of its own.
    EXPECT_EQ(all.GetObjectIds(GR_O_GRAPHIC_OBJECT).size(), 1u) << "a cloud where the column was";
    Play("action CloseDrawing");
}

// One column goes and another moves, and just the figure of the one that moved may be signed. It
// has to be told anew, while the distances beside the deleted column haven't changed.
TEST_F(UpdatedSheets, SignOnlyTheFiguresThatHaveChanged) {  // and not those beside a column that is gone
    // The column $1 at 0,6000 is deleted first, so the $5 after it is the last column, made as $6
    // at 3000,-900. Moving that by -300 puts it at -1200: the figure 900 becomes 1200. The columns
    // at 6000 stand 1000 beyond the grid line at 5000, and the one at 6000,6000 is left to tell
    // it.
    PlayWithParts(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"0 6000\"\n"
        "set dia_grid_dialog dia_grid_ycoord \"0 5000 7000\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
        "push dia_grid_dialog grid_close\n"
        "action ColumnProperties\nset column_attrib top 3600\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 0,6000\n"
        "keyin 0,12000\nkeyin 6000,0\nkeyin 6000,6000\nkeyin 6000,12000\nkeyin 3000,-900\naction Interrupt\naction FitWorkArea\n"
        "action NumberModified\naction GridViews\npush dia_grid_views_dialog grid_views_create\n"
        "push dia_grid_views_dialog grid_views_cancel\naction CreateGADrawing\n"
        "select \"Create GA-drawing\" dia_view_name_list \"PLAN +3600\"\npush \"Create GA-drawing\" create\n"
        "push \"Create GA-drawing\" close\nobjects $1\naction DeleteSelected\nobjects $5\naction MoveTranslate\n"
        "push Move dia_move_clear\nset Move dy -300\npush Move dia_move_apply\npush Move dia_move_ok\naction NumberModified\n"
        "action DrawingList\npush Drawing_selection select_all\npush Drawing_selection dia_draw_select_update\n"
        "activate Drawing_selection dia_draw_select_list 1");
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    // The lengths of dimensions with a cloud and of those without, rounded to whole numbers so
    // that they can be compared exactly.
    std::multiset<long> signedFigures, others;
    for (const int dimension : all.GetObjectIds(GR_O_DIMENSION)) {
        drDimension_s d;
        ASSERT_TRUE(all.ReadRecord(dimension, d));
        (d.clouds.empty() ? others : signedFigures).insert(std::lround(drToldLength(d)));
    }
    // Exactly one signed figure, the new distance of the moved column. A second one, or the same
    // one signed twice, fails.
    EXPECT_EQ(signedFigures, std::multiset<long>{1200});
    // These must still be told, and without a sign: the grid line at 5000, and the 1000 from it to
    // the column in the row where the other was deleted.
    EXPECT_TRUE(others.contains(1000) && others.contains(5000)) << testing::PrintToString(others);
    Play("action CloseDrawing");
}
