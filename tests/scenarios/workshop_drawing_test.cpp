/*
 * Models pieces of steelwork, has them numbered and drawn by the actions a user would call, and
 * checks what the drawings then say. A test makes its parts through models() or script lines,
 * commits them, numbers them, selects them and creates the drawings, in that order. Most checks go
 * through Texts(), which writes a drawing to a file and reads the texts back, so they see the
 * sheet as it is given out and not the records behind it. Others open the drawing and look at its
 * views, dimensions or marks. The expected figures follow from the measures of the pieces.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <numbers>
#include <set>
#include <sstream>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/drive.h"
#include "fundora/cancel.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/presentation_file.h"
#include "plana/records/dimensions.h"
#include "plana/records/view.h"
#include "reports/content/drawing_templates.h"
#include "shell/lifecycle/undo_redo.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// A girder with an end plate, a stiffener, three groups of holes, a cope and an opening gets its drawing. The drawing knows when the model
// has changed, follows it, and lies in the model's folder when that is opened again.

namespace {

namespace drive = fenestra::drive;

// Starts each test with an empty model and offers the few pieces that several tests build from.
// The helpers leave the commit to their caller, except MakeGirder, which commits what it has made.
class WorkshopDrawing : public testing::Test {
protected:
    WorkshopDrawing() { system.NewModel(); }

    // The profile gives the thickness and the corners give the outline. Returns the id of the
    // part.
    static int Plate(const char* profile, const std::vector<Vector_c>& corners) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "PLATE";
        part.partNumber.prefix = "P";
        return models().CreatePlate(part, corners);
    }
    // Works in a system of its own with its origin at the first hole. The distances are steps
    // between holes, so "70 70" along and "0" across make three in a row, while "80" and "86" make
    // a rectangle of four.
    static void Holes(int part, const Vector_c& first, const Vector_c& x, const Vector_c& y, const char* along, const char* across) {
        // Has to be a named variable: the system is in force only as long as it lives, and a
        // temporary would be gone before the bolts are made.
        const geometry::SystemScope face(geometry::CoordinateSystem(first, x, y));
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.hole = 22;
        bolts.standard = "7990";
        bolts.distX = along;
        bolts.distY = across;
        bolts.shape = bolts.structure = 1;
        bolts.cutLength = 60;
        EXPECT_TRUE(models().CreateBolts(bolts, {part}, {}, {100, 0, 0}));
    }
    // Takes out a rectangle given by two opposite corners in the plane y = 0, which is that of the
    // girder's web. The cutter is 400 thick, far more than the flange is wide, so it goes right
    // through.
    static void Cut(int part, double x0, double z0, double x1, double z1) {
        db_part_s cut;
        cut.profile = "PL400";
        EXPECT_TRUE(models().CreatePolygonCut(cut, part, {{x0, 0, z0}, {x1, 0, z0}, {x1, 0, z1}, {x0, 0, z1}}));
    }
    static int MakeGirder() {  // from x = 0 to 6000, its web in the plane y = 0
        db_part_s part;
        part.profile = "IPE300";
        part.material = "S355JR";
        part.name = "GIRDER";
        part.place.rotation = 1;
        const int girder = models().CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
        // The plate is 20 thick with its middle at x = -10, so it fills -20 to 0 and makes the
        // whole 6020 long where the girder alone is 6000.
        const int endPlate = Plate("PL20", {{-10, -100, -170}, {-10, 100, -170}, {-10, 100, 230}, {-10, -100, 230}});
        // Fits between web and flanges of an IPE300: the web is 7.1 thick, which gives 3.55 to its
        // face, and the flange 10.7, which gives 150 - 10.7 = 139.3.
        const int stiffener = Plate("PL10", {{2000, 3.55, -139.3}, {2000, 70, -139.3}, {2000, 70, 139.3}, {2000, 3.55, 139.3}});
        for (const int plate : {endPlate, stiffener}) {
            db_weld_s weld;
            weld.seams[0].type = 10;
            weld.seams[0].size = 6;
            weld.shop = weld.connectAssemblies = 1;
            weld.around = plate == endPlate;
            EXPECT_TRUE(models().CreateWeld(weld, girder, plate));
        }
        // The cope runs past the end at 6000 and takes the top 40 of 150, which leaves 260 of the
        // height of 300. The opening after it lies wholly in the web, from 3200 to 3500.
        Cut(girder, 5850, 110, 6100, 200);
        Cut(girder, 3200, -60, 3500, 40);
        // Three holes up the web near its end, four in the top flange and six in the end plate.
        // The numbers differ so that the note of each group can be told from the others.
        Holes(girder, {5950, 0, -75}, {0, 0, 1}, {1, 0, 0}, "70 70", "0");
        Holes(girder, {1200, 0, 150}, {1, 0, 0}, {0, 1, 0}, "80", "86");
        Holes(endPlate, {-10, 0, -90}, {0, 0, 1}, {0, 1, 0}, "175 105", "110");
        models().CommitChanges();
        return girder;
    }
    // A multiset, because some tests ask how often a text stands there. The file is written over
    // in each call. The drawing is closed again before the return, so calls can follow each other,
    // but a drawing that a test still needs open has to be opened again.
    std::multiset<std::string> Texts(int drawing) {  // as they stand on the sheet
        std::multiset<std::string> texts;
        const std::string path = system / "sheet.dpm";
        EXPECT_TRUE(all.OpenDrawing(drawing, 4));
        EXPECT_TRUE(all.WritePresentationData(path));
        all.CloseBackgroundDrawing();
        std::ifstream stream(path, std::ios::binary);
        // The cast picks the constructor that reads from a stream.
        grprBinarySerializer_c file(static_cast<std::istream&>(stream));
        // The header comes first in the file and has to be read before the first tree. After that
        // Deserialize gives one tree at a time until it returns null.
        file.DeserializeHeader();
        while (const auto tree = file.Deserialize())
            grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) texts.insert(text->m_Text);
            });
        return texts;
    }

    System system;
    // One reference for the whole program, used on after models are closed and opened again. Being
    // static, it can be used in lambdas that don't capture this.
    inline static drawings::Drawings_i& all = *drawings::Drawings_i::Get();
};

}  // namespace

TEST_F(WorkshopDrawing, ItsTableOfBoltsListsThoseOfItsParts) {
    const int base = Plate("PL20", {{0, 0, 0}, {500, 0, 0}, {500, 200, 0}, {0, 200, 0}});
    for (const double x : {0, 300}) {  // two packing plates, with equal bolts
        const int packing = Plate("PL10", {{x, 0, 15}, {x + 200, 0, 15}, {x + 200, 200, 15}, {x, 200, 15}});
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.hole = 22;
        bolts.standard = "7990";
        bolts.distX = "100";
        bolts.distY = "0";
        bolts.cutLength = 60;
        // Puts the packing plates into the assembly of the base, whose drawing is asked for below.
        bolts.shape = bolts.connectAssemblies = 1;
        ASSERT_TRUE(models().CreateBolts(bolts, {base, packing}, {x + 50, 100, 0}, {x + 150, 100, 0}));
    }
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("NumberModified") && drive::RunAction("SelectAll") && drive::RunAction("CreateAssemblyDrawings"));
    const int drawing = all.GetDrawingOfObject(models().GetAssemblyOf(base));
    ASSERT_TRUE(all.OpenDrawing(drawing, 4));
    // Gives the press at the end of the first pass a dialog to act on, so the second pass runs in
    // a state where the user has cancelled.
    cncl_display_cancel_dialog(0);
    for (const char* when : {"as usual", "when the user has cancelled the sheets after this one"}) {
        EXPECT_TRUE(CreateDrawingTemplate("bolt_table", drawing));
        double width = 0, height = 0;
        EXPECT_TRUE(MeasureDrawingTemplate("bolt_table", width, height, 1, 0));
        EXPECT_EQ(height, 20) << "titles and one row for both plates together, " << when;
        // Deleted in each pass, so that the second one has to build the table again and can't
        // measure the first.
        DeleteDrawingTemplate("bolt_table");
        cnclPressForTest();
    }
    cncl_delete_cancel_dialog();
    all.CloseBackgroundDrawing();
}

TEST_F(WorkshopDrawing, TellsAllOfAGirderAndFollowsIt) {
    const int girder = MakeGirder();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    ASSERT_TRUE(drive::RunAction("SelectAll") && drive::RunAction("CreateAssemblyDrawings"));
    const int drawing = all.GetDrawingOfObject(models().GetAssemblyOf(girder));
    ASSERT_TRUE(drawing);
    const auto texts = Texts(drawing);
    // Among these are the lengths without and with the end plate, the places of the opening and of
    // two groups of holes, the notes of the three groups, and the height left under the cope.
    for (const char* told : {"6000", "6020", "3200", "5950", "1200", "3 Ø22", "4 Ø22", "6 Ø22", "260", "GIRDER", "1:10", "253.5"})
        EXPECT_TRUE(texts.contains(told)) << told;
    EXPECT_EQ(all.GetDrawingStatus(drawing), drawings::STATUS_EXISTS);

    // Adds two holes in a free stretch of the web. It is called twice, because the undo between
    // takes them away again.
    const auto drill = [girder] {
        Holes(girder, {4500, 0, 0}, {1, 0, 0}, {0, 0, 1}, "100", "0");
        models().CommitChanges();
    };
    drill();
    // Tests one bit, as others may be set beside it. Before the change and after the undo the
    // status has to be equal to STATUS_EXISTS, with nothing else in it.
    EXPECT_TRUE(all.GetDrawingStatus(drawing) & drawings::STATUS_PARTS_CHANGED);
    cmdPerformUndo();
    EXPECT_EQ(all.GetDrawingStatus(drawing), drawings::STATUS_EXISTS);
    drill();
    int keep = 0;
    ASSERT_TRUE(all.UpdateDrawing(drawing, drawings::KIND_ASSEMBLY, keep));
    EXPECT_TRUE(Texts(drawing).contains("2 Ø22"));

    ASSERT_TRUE(system.SaveModel());
    // After this the drawing has to come from the folder of the model, with the texts of the
    // update and not of the first version.
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_TRUE(Texts(drawing).contains("2 Ø22"));
}

TEST_F(WorkshopDrawing, SaysAfterAnUpdateWhatANewOneWould) {
    const int girder = MakeGirder(), assembly = models().GetAssemblyOf(girder);
    // Makes both kinds of drawing from scratch. It is used before the change and again after the
    // deletion, so the two results differ in their history alone.
    const auto make = [] {
        for (const char* line : {"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings",
                                 "action CreateMultidrawingOfParts", "action UnselectAll"})
            EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    const auto texts = [this, assembly] {  // the multidrawing shows the girder, too
        return std::pair(Texts(all.GetDrawingOfObject(assembly)), Texts(all.FindDrawing("M   [1]")));
    };
    make();
    // Two holes at 2800 and 2860, between the stiffener at 2000 and the opening at 3200. They have
    // to be taken into the middle of a chain, not added at its end.
    Holes(girder, {2800, 0, 0}, {1, 0, 0}, {0, 0, 1}, "60", "0");  // between those that a chain tells
    models().CommitChanges();
    for (const char* line : {"action NumberModified", "action DrawingList", "push Drawing_selection select_all", "action UpdateDrawing"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    const auto updated = texts();
    // Two empty results would be equal too, so this shows that the multidrawing was found and has
    // texts.
    EXPECT_FALSE(updated.second.empty());
    // Deletes the updated drawings first, so that make() has to create new ones.
    for (const char* line : {"answer Delete 1", "push Drawing_selection dia_draw_select_delete", "close Drawing_selection"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    make();
    EXPECT_EQ(updated, texts());
}

TEST_F(WorkshopDrawing, KeepsThroughAnUpdateWhatAUserHasSetOfADimension) {
    const int girder = MakeGirder();
    const auto play = [](std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    };
    play({"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action UnselectAll", "action DrawingList",
          "activate Drawing_selection dia_draw_select_list 1"});
    // A drag over the whole sheet, so that the change in the dialog goes to the dimensions of the
    // drawing and not to a single one.
    const std::string wholeSheet = "drag \"View_10 window_1\" 1 1 1000 1000";
    play({wholeSheet, "action DimensionProperties", "push dim_dial all_values", "set dim_dial ShortExtensionLine_en 1",
          "set dim_dial ShortExtensionLine Short", "push dim_dial modify", "push dim_dial all_values", "push dim_dial cancel",
          "action SaveDrawing", "action CloseDrawing"});
    Holes(girder, {2800, 0, 0}, {1, 0, 0}, {0, 0, 1}, "60", "0");  // between those that a chain tells
    models().CommitChanges();
    const int drawing = all.GetDrawingOfObject(models().GetAssemblyOf(girder));
    // Collects the ids, not just their number, so the comparison at the end also shows that the
    // dimensions are still the same objects after the update.
    const auto shortOnes = [drawing] {
        std::set<int> found;
        EXPECT_TRUE(all.OpenDrawing(drawing, 4));
        for (const int id : all.GetObjectIds(GR_O_DIMENSION))
            if (drDimension_s d; all.ReadRecord(id, d) && d.short_extension) found.insert(id);
        all.CloseBackgroundDrawing();
        return found;
    };
    const std::set<int> before = shortOnes();
    // An empty set would stay equal through the update and prove nothing.
    EXPECT_FALSE(before.empty());
    play({"action NumberModified", "push Drawing_selection select_all", "action UpdateDrawing"});
    // Shows that the update did take in the new holes. Otherwise the settings might be kept merely
    // because nothing was done.
    EXPECT_TRUE(Texts(drawing).contains("2 Ø22"));
    EXPECT_EQ(shortOnes(), before);
}

TEST_F(WorkshopDrawing, TakesTheSettingsOfItsViews) {
    // The settings of a view, which the file for the drawing names in the last field of its row.
    // Both have to be in place before the dialog is asked to load "plain".
    writeFile(system / "hall/attributes/plain.vi", "view_scale 20\nvsm.create 0\nvwel.create 0\n");
    writeFile(system / "hall/attributes/plain.ad", "dv.aDrawingViews \"1;1;Seen from the front;plain\"\n");
    const int girder = MakeGirder();
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    ASSERT_TRUE(drive::RunAction("AssemblyDrawingProperties") && drive::Choose("adraw_dial", "gr_adraw_get_menu", "plain"));
    system.Press("adraw_dial", "load");
    system.Press("adraw_dial", "ok");
    ASSERT_TRUE(drive::RunAction("SelectAll") && drive::RunAction("CreateAssemblyDrawings"));
    const auto texts = Texts(all.GetDrawingOfObject(models().GetAssemblyOf(girder)));
    // The girder is drawn at 1:10 by default, so 1:20 can only come from the settings, as can the
    // title.
    for (const char* told : {"1:20", "6000", "Seen from the front"}) EXPECT_TRUE(texts.contains(told)) << told;
    // The settings switch these marks off; without them the same girder has both texts.
    for (const char* left : {"3 Ø22", "4 Ø22"}) EXPECT_FALSE(texts.contains(left)) << left;
}

// What a shop would ask back about: each piece by the commands that make it, $ being the part, and what its drawing says.
TEST_F(WorkshopDrawing, TellsHowPiecesAreDrilledBevelledAndBent) {
    // Kept apart line by line, because the first piece needs the whole list and later ones just
    // the opening of the dialog.
    const std::vector<std::string> sunk{"action BoltProperties", "set screw_attrib sp_standard 10642-8.8", "set screw_attrib sp_size 20",
                                        "set screw_attrib sp_distx 150", "set screw_attrib sp_disty 0"};
    const std::string plate = "run acmd_create_polygon_plate \"\" posc#0:0:0;400:0:0;400:200:0;0:200:0";
    // The pieces are made in this order in one model, and a dialog keeps what was set for an
    // earlier one. The second piece sets no more than the side and still gets the countersunk
    // bolts of the first; a later one has to switch slotted holes off again. A new case should
    // therefore go at the end or set what it relies on.
    const struct {
        // The slots are a hole of 22 lengthened by 30, so 52 long, and run 200 along and 100 up,
        // which is 26.57°. A bevel of 8 by 12 has 33.69°. Four roundings of 150 turn a square of
        // 300 into a circle of Ø 300.
        std::vector<std::string> made;
        // These have to be among the texts, and others may stand beside them. For the beam that
        // rises 400 in 2000, a step of 80 measured level is 80 × √1.04 = 81.6 along the flange. In
        // the tube that rises 500 in 1000, by 26.6°, a level hole meets the wall at 63.4°.
        std::vector<const char*> told;
    } cases[] = {
        {{plate, sunk[0], sunk[1], sunk[2], sunk[3], sunk[4], "push screw_attrib ok",
          "run acmd_create_bolt \"\" obj#$ pos#100:60:0;400:60:0"},
         {"2 Ø22, countersunk Ø40.3x90°"}},
        {{plate, sunk[0], "set screw_attrib sp_rotation Back", "push screw_attrib ok",
          "run acmd_create_bolt \"\" obj#$ pos#100:60:0;400:60:0"},
         {"2 Ø22, countersunk from behind Ø40.3x90°"}},
        {{plate, sunk[0], "set screw_attrib sp_rotation Front", "set screw_attrib sp_standard 7990", "set screw_attrib sp_longhole1 1",
          "set screw_attrib sp_longholex 30", "push screw_attrib ok", "run acmd_create_bolt \"\" obj#$ pos#80:60:0;280:160:0"},
         {"2 Ø52x22", "26.57°"}},
        {{plate, "action EdgeChamferProperties", "set chamfer x 8", "set chamfer y 12", "push chamfer ok", "action ChamferEdge",
          "pick \"View_02 window_1\" 200 100 0", "keyin 0,0,12.5", "keyin 400,0,12.5", "action Interrupt"},
         {"8", "12", "33.69°"}},
        {{"run acmd_create_polygon_plate \"\" posc#0:0:0;300:0:0;300:300:0;0:300:0", "action ChamferProperties",
          "set dia_chamfer_dialog chamfer_type Rounding", "set dia_chamfer_dialog proCHAMFER_X 150", "push dia_chamfer_dialog ok",
          "run acmd_chamfer_polygon_vertex \"\" obj#$:1", "run acmd_chamfer_polygon_vertex \"\" obj#$:2",
          "run acmd_chamfer_polygon_vertex \"\" obj#$:3", "run acmd_chamfer_polygon_vertex \"\" obj#$:4"},
         {"Ø 300"}},
        {{"run acmd_create_polygon_plate \"\" posc#0:0:0;300:0:0;300:300:0;60:300:0;0:240:0", "action ChamferProperties",
          "set dia_chamfer_dialog proCHAMFER_X 10", "push dia_chamfer_dialog ok", "run acmd_chamfer_polygon_vertex \"\" obj#$:5"},
         {"R 10"}},
        {{"action PartProperties", "set part_attrib profile PL10*200", "set part_attrib rotation Top",
          "set part_attrib position_depth Middle", "push part_attrib ok", "action ChamferProperties",
          "set dia_chamfer_dialog proCHAMFER_X 30", "push dia_chamfer_dialog ok",
          "run acmd_create_polygon_profile \"\" poso#0:0:0;300:0:0;300:300:0", "run acmd_chamfer_polygon_vertex \"\" obj#$:2"},
         {"305", "R 25"}},
        {{"run acmd_create_polygon_profile \"\" poso#0:0:0;400:0:0;600:200:0", "run acmd_chamfer_polygon_vertex \"\" obj#$:2"},
         {"R 25", "45°"}},
        {{"run acmd_create_polygon_profile \"\" poso#0:0:0;200:0:0;200:250:0;400:400:0", "action BoltProperties",
          "set screw_attrib sp_longhole1 0", "set screw_attrib sp_rotation Top", "set screw_attrib sp_distx 0", "push screw_attrib ok",
          "run acmd_create_bolt \"\" obj#$ pos#200:110:30;200:200:30"},
         {"1 Ø22", "70", "130"}},  // in the leg between the others, which only the view from its end shows
        {{"action PartProperties", "set part_attrib profile SHS100*5", "push part_attrib ok",
          "run acmd_create_part_by_two_points beam pos#0:0:0;1000:0:500", "action BoltProperties", "set screw_attrib sp_rotation Front",
          "set screw_attrib sp_perflen 400", "push screw_attrib ok", "run acmd_create_bolt \"\" obj#$ pos#400:0:250;500:0:250"},
         {"1 Ø22 on both sides, drilled at 63.4°"}},
        {{"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok",
          "run acmd_create_part_by_two_points beam pos#0:0:0;2000:0:400", "action BoltProperties", "set screw_attrib sp_distx 80",
          "push screw_attrib ok", "run acmd_create_bolt \"\" obj#$ pos#1000:0:0;1500:0:0"},
         {"81.6"}},  // along the flange, which the bolts don't meet at a right angle
        {{"view3d -30 20", "action PartProperties", "set part_attrib profile HEB200", "set part_attrib rotation Front",
          "push part_attrib ok", "run acmd_create_part_by_two_points beam pos#0:0:0;2000:0:0", "action WorkPlaneByThreePoints",
          "keyin !2000,0,0", "keyin !2000,100,30", "keyin !1900,0,50", "action Interrupt",
          "run acmd_create_fitting \"\" obj#$ pos#2000:0:0;2000:100:30"},
         {"24.64°", "7.84°"}},
        {{"action PartProperties", "set part_attrib profile HI450-200-8-12*200", "set part_attrib rotation Top", "push part_attrib ok",
          "run acmd_create_part_by_two_points beam pos#0:0:0;3000:0:0", "action BoltProperties", "set screw_attrib sp_disty 60",
          "set screw_attrib sp_perflen 100", "push screw_attrib ok", "run acmd_create_bolt \"\" obj#$ pos#1000:0:183.33;1500:0:162.5"},
         {"4 Ø22", "200"}},  // square to a flange that slopes; and the small end, whatever plane somebody works in
    };
    // The highest id belongs to the part made last. Gives 0 as long as there is no part.
    const auto newest = [] {
        const Ids_t parts = model::store::Db().Ids(DB_PART);
        return parts.empty() ? 0 : *std::ranges::max_element(parts);
    };
    // The callback is a plain function pointer and can't capture, so the answer is static and has
    // to be cleared for each line. ASSERT leaves the lambda alone, so after a failure the test
    // goes on with the next line.
    const auto play = [](const std::string& line) {
        static std::string answer;
        answer.clear();
        ASSERT_TRUE(vgRunScriptLine(line.c_str(), [](const char* text) { answer += text; })) << line << '\n' << answer;
    };
    // Sets the view and the contour plates once, for the pieces that are made as polygon plates.
    for (const char* line : {"plan", "action ContourPlateProperties", "set contour_plate_dialog profile PL25",
                             "set contour_plate_dialog position_depth Middle", "push contour_plate_dialog ok"})
        play(line);
    for (const auto& [made, told] : cases) {
        for (std::string line : made) {
            // Looked up for each line as it is about to run, so $ means the part that the lines
            // before it have made.
            for (size_t at; (at = line.find('$')) != line.npos;) line.replace(at, 1, std::to_string(newest()));
            play(line);
        }
        const std::string part = std::to_string(newest());
        for (const std::string& line :
             {"objects " + part, std::string("action NumberModified"), std::string("action CreateSinglePartDrawings")})
            play(line);
        const auto texts = Texts(all.GetDrawingOfObject(newest(), drawings::KIND_SINGLE_PART));
        for (const char* text : told) EXPECT_TRUE(texts.contains(text)) << text << " of " << testing::PrintToString(texts);
        // Deletes the piece, so that the next one is drawn in an otherwise empty model.
        play("objects " + part);
        play("action DeleteSelected");
    }
}

TEST_F(WorkshopDrawing, TellsWhatGoesThroughNothingOrOneWallAlone) {
    const struct {
        const char *what, *profile, *cutter;
        double at;  // of the middle of the cutter, across the piece
        // A set, since the same note may stand in more than one view. It is compared as a whole,
        // so an opening that goes right through must have no note.
        std::set<std::string> told;
        // A cut that can't be seen from the front calls for a second view.
        size_t views;
    } cases[] = {
        {"a pocket", "PL40*200", "PL20", -20, {"10 deep"}, 1},
        {"one in the back of the plate", "PL40*200", "PL20", 20, {"10 deep"}, 2},
        {"an opening", "PL40*200", "PL100", 0, {}, 1},
        {"a window in the near wall", "SHS100*5", "PL40", -50, {"on this side only"}, 1},
        {"one in the far wall", "SHS100*5", "PL40", 50, {"on this side only"}, 2},
        {"one in each", "SHS100*5", "PL200", 0, {"on both sides"}, 1},
    };
    // The plate fills -20 to 20 across. A cutter of 20 with its middle at -20 fills -30 to -10 and
    // so goes 10 deep. In the tube of 100 a cutter of 40 at -50 reaches to -30, through the near
    // wall and no further.
    for (const auto& [what, profile, cutter, at, told, views] : cases) {
        SCOPED_TRACE(what);
        db_part_s part, cut;
        part.profile = profile;
        part.material = "S235JR";
        part.place.rotation = 1;
        const int piece = models().CreateBeam(part, {0, 0, 0}, {600, 0, 0});
        cut.profile = cutter;
        ASSERT_TRUE(models().CreatePolygonCut(cut, piece, {{150, at, -25}, {250, at, -25}, {250, at, 20}, {150, at, 20}}));
        models().CommitChanges();
        for (const std::string& line :
             {"objects " + std::to_string(piece), std::string("action NumberModified"), std::string("action CreateSinglePartDrawings")})
            ASSERT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
        const int drawing = all.GetDrawingOfObject(piece, drawings::KIND_SINGLE_PART);
        std::set<std::string> notes;
        // Takes out the notes on depth and side and leaves the dimensions, marks and title aside.
        for (const std::string& text : Texts(drawing))
            if (text.ends_with(" deep") || text.find(" side") != text.npos) notes.insert(text);
        EXPECT_EQ(notes, told);
        ASSERT_TRUE(all.OpenDrawing(drawing, 4));
        EXPECT_EQ(all.GetViews().size(), views);
        all.CloseBackgroundDrawing();
    }
}

TEST_F(WorkshopDrawing, SetsOutWhatLeansOnItsMainPart) {
    db_part_s part;
    part.profile = "CHS60.3*4";
    part.partNumber.prefix = "P";
    // Welds the second part to the first and draws the assembly of the first, which is the main
    // part that the other is set out from.
    const auto textsOf = [this](int main, int other) {
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = 6;
        weld.shop = weld.connectAssemblies = 1;
        EXPECT_TRUE(models().CreateWeld(weld, main, other));
        models().CommitChanges();
        for (const char* const action : {"NumberModified", "SelectAll", "CreateAssemblyDrawings"}) EXPECT_TRUE(drive::RunAction(action));
        return Texts(all.GetDrawingOfObject(models().GetAssemblyOf(main)));
    };
    const int tube = models().CreateBeam(part, {0, 0, 0}, {550, 0, 0});
    // The plate is 180 long and rises at 30° from the top of the tube, whose radius is 30.15. Its
    // far end is at about 624, beyond the end of the tube at 550.
    const double x = 468 + 180 * std::cos(std::numbers::pi / 6), z = 30.15 + 90;
    auto texts = textsOf(tube, Plate("PL10", {{468, -50, 30.15}, {468, 50, 30.15}, {x, 50, z}, {x, -50, z}}));
    // The middle of the plate starts at 468. Half its thickness, 5, shifts the corner by 5 × sin
    // 30° = 2.5, which gives 465.5.
    for (const char* const told : {"465.5", "30°"})  // though the plate reaches out over the end of its tube
        EXPECT_TRUE(texts.contains(told)) << told << " of " << testing::PrintToString(texts);
    const int base = Plate("PL20", {{0, 2000, 0}, {490, 2000, 0}, {490, 2340, 0}, {0, 2340, 0}});
    // The tube leans 20° from upright, so it stands at 70° to the plate.
    const double lean = 20 * std::numbers::pi / 180;
    texts = textsOf(base, models().CreateBeam(part, {220, 2255, 10}, {220 + 100 * std::sin(lean), 2255, 10 + 100 * std::cos(lean)}));
    EXPECT_TRUE(texts.contains("70°")) << testing::PrintToString(texts);
}

TEST_F(WorkshopDrawing, OfSeveralPiecesTellsHowManyToMake) {
    // Equal plates get one number and share one drawing, so a single row is chosen in the list
    // below.
    for (const double x : {0, 1000, 2000}) Plate("PL20", {{x, 0, 0}, {x + 500, 0, 0}, {x + 500, 200, 0}, {x, 200, 0}});
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("NumberModified") && drive::RunAction("SelectAll") && drive::RunAction("CreateSinglePartDrawings"));
    ASSERT_TRUE(drive::RunAction("DrawingList") && drive::SelectRows("Drawing_selection", "dia_draw_select_list", {1}));
    ASSERT_TRUE(drive::RunAction("CreateMultidrawing"));
    std::string name;
    ASSERT_TRUE(all.GetDrawingName(drawings::KIND_MULTI, 0, 1, name));
    // One plate has 0.5 × 0.2 × 0.02 = 0.002 m³, at 7850 kg/m³ that is 15.7 kg, and three make
    // 47.1.
    EXPECT_TRUE(Texts(all.FindDrawing(name)).contains("47.1")) << "kg, of three";
}

TEST_F(WorkshopDrawing, OfSeveralPiecesTellsWhichOfThemEachViewShows) {
    std::vector<int> girders;
    for (const char* profile : {"IPE200", "IPE600", "IPE450"}) {
        // Worked out before the girder is added, so y is 0, 2000 and 4000, and the girders are
        // 4000, 6000 and 8000 long.
        const double y = 2000. * double(girders.size());
        db_part_s part;
        part.profile = profile;
        part.material = "S355JR";
        part.place.rotation = 1;
        part.partNumber.prefix = "G";
        girders.push_back(models().CreateBeam(part, {0, y, 0}, {4000 + y, y, 0}));
        Holes(girders.back(), {500, y, 100}, {1, 0, 0}, {0, 1, 0}, "80", "86");
        Holes(girders.back(), {1500, y, 0}, {1, 0, 0}, {0, 0, 1}, "80", "86");
    }
    models().CommitChanges();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action DrawingList",
                             "select Drawing_selection dia_draw_select_list 1 2 3", "action CreateMultidrawing"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    std::string name;
    ASSERT_TRUE(all.GetDrawingName(drawings::KIND_MULTI, 0, 1, name));
    const int several = all.FindDrawing(name);

    std::set<std::string> titles;
    ASSERT_TRUE(all.OpenDrawing(several, 4));
    for (const int id : all.GetViews()) {
        drView_s view;
        ASSERT_TRUE(all.ReadRecord(id, view));
        titles.insert(view.name);
    }
    all.CloseBackgroundDrawing();
    const auto mark = [&](int girder) { return all.GetPositionText(girder, 2); };
    for (const int girder : girders) {
        EXPECT_TRUE(titles.contains(mark(girder))) << mark(girder);
        // At least twice, so the mark stands over its view and in one more place on the sheet.
        EXPECT_GE(Texts(several).count(mark(girder)), 2u) << mark(girder);
    }

    const std::string before = mark(girders[0]);
    ASSERT_TRUE(vgRunScriptLine(("objects " + std::to_string(girders[0])).c_str(), nullptr) && drive::RunAction("AssignPositionNumber"));
    ASSERT_TRUE(drive::Type("assign_part_number", "Position", "50"));
    system.Press("assign_part_number", "AssignPB");
    // If the mark stayed the same, the two checks at the end would contradict each other.
    ASSERT_NE(mark(girders[0]), before);
    int keep = 0;
    ASSERT_TRUE(all.UpdateDrawing(several, drawings::KIND_MULTI, keep));
    EXPECT_GE(Texts(several).count(mark(girders[0])), 2u);
    // The old mark has to go from all its places, not just from the title of the view.
    EXPECT_FALSE(Texts(several).contains(before));
}

TEST_F(WorkshopDrawing, ShowsPartsAndMarksAsItsViewsSay) {
    MakeGirder();
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList",
                             "activate Drawing_selection dia_draw_select_list 1", "action DrawingViewProperties"})
        ASSERT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    const int front = all.GetViews().at(0);
    // Fills the dialog with the values of this view, so that a later change sets the one field and
    // leaves the others as they were.
    grseSelectObjectById(front);
    system.Press("view_dial", "get");
    // Goes to the page of the dialog, chooses a value and applies it to the view. Fields have to
    // be reached through their page, so the row comes first.
    const auto set = [&](int row, const char* field, const char* value) {
        ASSERT_TRUE(drive::SelectTreeRow("view_dial", "gratCastUnitDrawingAttributesMenuTree", row));
        ASSERT_TRUE(drive::Choose("view_dial", field, value)) << drive::Dump("view_dial");
        system.Press("view_dial", "modify");
    };
    const auto marks = [] { return applGetDrawingObjects(); };
    // Finds the line of the girder's mark in the listing and reads the number from column 27 on.
    // This depends on the layout of the listing. Gives 0 when there is no such line.
    const auto placeOfGirder = [&] {
        std::istringstream lines(marks());
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with("MARK") && line.ends_with("IPE300")) return std::strtod(line.substr(27).c_str(), nullptr);
        return 0.0;
    };
    // Places of the pages in the tree of the dialog, which have to be changed here when pages are
    // added or moved.
    constexpr int partMarks = 7, boltMarks = 8, parts = 16;
    set(partMarks, "vpm.along_part", "At its start");
    const double start = placeOfGirder();
    set(partMarks, "vpm.along_part", "At its end");
    EXPECT_GT(placeOfGirder(), start + 100) << marks();

    // The note has to be there first, so that its absence afterwards is due to the setting.
    ASSERT_NE(marks().find("3 Ø22"), std::string::npos) << marks();
    set(boltMarks, "vsm.for_main", "No");
    EXPECT_EQ(marks().find("3 Ø22"), std::string::npos) << "in the girder";

    // Sets how the parts are drawn and then counts the pieces of their pictures, so each call
    // brings its own state and the order of the two calls below does not matter.
    const auto linesOf = [&](const char* way) {
        set(parts, "vp.draw_as", way);
        int lines = 0;
        for (const int part : all.GetObjectIds(GR_O_DRAWING_PART, all.GetWorldOfView(front)))
            if (const auto picture = all.CreatePresentation(*all.GetObjectById(part)))
                grprForEach(*picture, [&](const grprPrimitive_c&, const grprGraphicalPrimitiveGroup_ci*) { ++lines; });
        return lines;
    };
    EXPECT_LT(linesOf("Outlines"), linesOf("Exact shapes") / 2);
    // The answer has to stand ready before the drawing is closed, because the changes have not
    // been saved.
    system.Answer("Save", 2);
    drive::RunAction("CloseDrawing");
    drive::UnusedAnswers();
}

TEST_F(WorkshopDrawing, OfALadderTellsOnceHowItsRungsLieBehindEachOther) {
    std::string script =
        "action PartProperties\nset part_attrib position_depth Middle\nset part_attrib profile SHS40*4\npush part_attrib ok\n"
        "action CreateBeam\nkeyin 0,0,0\nkeyin 0,0,3000\nkeyin 0,500,0\nkeyin 0,500,3000\naction Interrupt\n"
        "action PartProperties\nset part_attrib profile CHS26.9*2.6\npush part_attrib ok\naction CreateBeam\n";
    // Ten rungs, from 280 to 2800, each from the axis of one rail to that of the other.
    for (int z = 280; z < 2900; z += 280) script += "keyin 0,0," + std::to_string(z) + "\nkeyin 0,500," + std::to_string(z) + '\n';
    std::istringstream lines(script +
                             "action Interrupt\naction SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
                             "push diaAutoConnection close\naction NumberModified\naction SelectAll\naction CreateAssemblyDrawings");
    for (std::string line; std::getline(lines, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    const int ladder = models().GetAssemblyOf(model::store::Db().Ids(DB_PART).front());
    // A rail is 40 wide, so it is 20 from its edge to the axis on which the rungs lie. Exactly two
    // of these are expected; told again for each rung, there would be many more.
    EXPECT_EQ(Texts(all.GetDrawingOfObject(ladder)).count("20"), 2u) << "from edge to edge of its rail";
}

TEST_F(WorkshopDrawing, OfALadderTellsHowFarItsHoopStandsOut) {
    for (const char* line :
         {"action PartProperties", "set part_attrib position_depth Middle", "set part_attrib profile CHS48.3*3.2", "push part_attrib ok",
          "run acmd_create_part_by_two_points beam pos#0:2775:100;0:2775:8100",
          "run acmd_create_part_by_two_points beam pos#0:3225:100;0:3225:8100", "action PartProperties", "set part_attrib profile PL8*50",
          "push part_attrib ok", "action CreatePolybeam", "keyin 0,2747,2500", "keyin -250,2650,2500", "keyin -650,2750,2500",
          "keyin -650,3250,2500", "keyin -250,3350,2500", "keyin 0,3253,2500", "action FinishPolygonInput", "action Interrupt"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    const std::vector<int> parts = model::store::Db().Ids(DB_PART);
    // The parts come in the order in which they were made: two stiles and then the hoop, which is
    // welded to both so that they form one assembly.
    for (const int stile : {parts.at(0), parts.at(1)})
        system.Run("acmd_create_welding", "", {"obj#" + std::to_string(stile), "obj#" + std::to_string(parts.at(2))});
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    // The back of the hoop is at 650 and its plate is 8 thick, so its outer face is at 654. Less
    // the radius of the tube, 24.15, that gives 629.85, told as 629.9.
    const std::multiset<std::string> told = Texts(all.GetDrawingOfObject(models().GetAssemblyOf(parts.front())));
    EXPECT_TRUE(told.contains("629.9")) << "from the tube to its back";
    EXPECT_FALSE(told.contains("824.7")) << "to a corner of the box round its first leg, where nothing is";
}

TEST_F(WorkshopDrawing, ShowsAGirderFromTheSideOnWhichItsMembersLie) {
    // The same girder is modelled in planes that lie differently in space. What the front view has
    // to show is given by its size.
    struct Case_s {
        const char* what;
        Vector_c along, up;    // of the plane that it is modelled in
        double stub;           // members between the chords, or one that stands out of the first chord
        double width, height;  // of the front view
    };
    for (const Case_s& c : {Case_s{"in a wall", {1, 0, 0}, {0, 0, 1}, 0, 6000, 1600},
                            {"in a wall across", {0, 1, 0}, {0, 0, 1}, 0, 6000, 1600},
                            {"lying", {1, 0, 0}, {0, 1, 0}, 0, 6000, 1600},
                            {"a stair", {0.8, 0, 0.6}, {0, 1, 0}, 0, 6000, 100},
                            {"a beam with a stub", {1, 0, 0}, {0, 1, 0}, 400, 6000, 100}}) {
        // Each case has a model of its own, so the assembly of the case before can't get into the
        // drawing.
        system.CloseModel();
        system.NewModel(c.what);
        // Lets the coordinates below be the same in each case. It is in force until the end of the
        // pass, and so it is gone before the next model is opened.
        const geometry::SystemScope plane(geometry::CoordinateSystem({}, c.along, c.up));
        db_part_s part;
        part.profile = "SHS100*5";
        part.material = "S235JR";
        part.place.rotation = 1;
        const int chord = models().CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
        std::vector<int> others;
        // Without a stub there are two chords 1500 apart with three members between them. Seen
        // square to that plane they are 1500 + 100 = 1600 high, since each chord is 100 wide.
        if (c.stub) {
            others = {models().CreateBeam(part, {3000, 50, 0}, {3000, 50 + c.stub, 0})};
        } else {
            others = {models().CreateBeam(part, {0, 1500, 0}, {6000, 1500, 0})};
            // From 50 to 1450, which is from face to face of the chords, as half their width is
            // 50.
            for (const double x : {1000, 3000, 5000}) others.push_back(models().CreateBeam(part, {x, 50, 0}, {x, 1450, 0}));
        }
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.shop = weld.connectAssemblies = 1;
        for (const int other : others) ASSERT_TRUE(models().CreateWeld(weld, chord, other)) << c.what;
        models().CommitChanges();
        for (const char* action : {"NumberModified", "SelectAll", "CreateAssemblyDrawings"}) ASSERT_TRUE(drive::RunAction(action));
        ASSERT_TRUE(all.OpenDrawing(all.GetDrawingOfObject(models().GetAssemblyOf(chord)), 4)) << c.what;
        const auto front = all.GetViewObject(all.GetViews().at(0), 0)->GetRecord();
        all.CloseBackgroundDrawing();
        // The size tells the direction of the view: a frame shown from its edge would be 100 high
        // and not 1600. For the stair and the beam with a stub, 100 is what is wanted.
        EXPECT_NEAR(front.box.max.x - front.box.min.x, c.width, 5) << c.what;
        EXPECT_NEAR(front.box.max.y - front.box.min.y, c.height, 5) << c.what;
    }
}
