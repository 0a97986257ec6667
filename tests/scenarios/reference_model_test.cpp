// Another office's model is seen, asked and checked against ours.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <set>
#include <sstream>

#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "model/lifecycle/save_as.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "shell/startup/appl_script.h"
#include "support/ifc_house.h"
#include "support/system.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

// Fails the test softly when the program refuses a line: the refused line becomes the message and
// the test goes on, so one run can name several refused lines.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// Places the beam with its axis points a and b in model millimetres and returns its id. It commits
// nothing; the tests call CommitChanges once after their last beam.
int beam(const Vector_c& a, const Vector_c& b) {
    db_part_s part;
    part.profile = "IPE200";
    part.material = "S235JR";
    part.name = "BEAM";
    part.place.rotation = 1;
    part.place.depth = 0;
    return models().CreateBeam(part, a, b);
}

// Deletes the old log first, so that what is read back can only come from this run. Piece 0 adds
// the reference model as a whole to the selection. Callers must have something to report, a clash
// or a file that couldn't be read, because the check's line is expected to fail. The selection is
// left standing for the caller to clear.
std::string checkAll(const System& system, int referenceModel) {  // for clashes; the log
    const std::string log = system / "hall/ClashCheck.log";
    std::filesystem::remove(log);
    play("action SelectAll");
    selt_select_object(SELT_ADD, referenceModel, 0, SEL_REFERENCE);
    EXPECT_FALSE(vgRunScriptLine("action ClashCheckManager", nullptr)) << "what it finds is told with this line, not with the next";
    return readFile(log);
}

// Keeps only the lines that begin with "Clash", so notes about files that couldn't be read don't
// count as clashes.
std::vector<std::string> clashLines(const std::string& log) {
    std::vector<std::string> lines;
    std::istringstream text(log);
    for (std::string line; std::getline(text, line);)
        if (line.starts_with("Clash")) lines.push_back(line);
    return lines;
}

}  // namespace

// Six files, each with one thing the reader can't take over. Every insertion must say so and still
// leave a model behind, and the clash check must repeat that the test wasn't whole.
TEST(ReferenceModel, TellsWhichObjectsItsFileSpoils) {
    System system;
    system.NewModel();
    // The first line is good and runs from x 1000 to 2000; the second has "abc" for the x of its
    // start. Were that read as 0, the box would begin at 0 instead of 1000, which is what the
    // check on inserted[0] rules out.
    writeFile(system / "survey.dxf",
              "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nW\n10\n1000\n20\n0\n30\n0\n11\n2000\n21\n0\n31\n0\n"
              "0\nLINE\n8\nW\n10\nabc\n20\n0\n30\n0\n11\n3000\n21\n0\n31\n0\n0\nENDSEC\n0\nEOF\n");
    // The solid stands only inside block P, and the drawing itself holds just an INSERT of it. The
    // warning therefore has to find its way from the block to the place where the block is used.
    writeFile(system / "pier.dxf",
              "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nP\n10\n0\n20\n0\n0\n3DSOLID\n8\nW\n70\n1\n0\nENDBLK\n0\nENDSEC\n"
              "0\nSECTION\n2\nENTITIES\n0\nINSERT\n8\nW\n2\nP\n10\n0\n20\n0\n0\nENDSEC\n0\nEOF\n");
    std::string house = ifcHouse;
    const size_t profile = house.find("=IFCRECTANGLEPROFILEDEF(");
    // A profile that isn't found would make replace throw on npos, so the test stops here with a
    // plain message instead.
    ASSERT_NE(profile, house.npos);
    writeFile(system / "house.ifc", house.replace(profile, 24, "=IFCNOSUCHPROFILE("));
    std::string door = ifcHouse;  // whose form can't be read: the wall is filled there
    // The search runs from the end and finds the last profile, not the first one spoiled above.
    // The assertion below makes sure they are two different ones; otherwise door.ifc would only
    // repeat house.ifc.
    const size_t opening = door.rfind("=IFCRECTANGLEPROFILEDEF(");
    ASSERT_NE(opening, profile);
    writeFile(system / "door.ifc", door.replace(opening, 24, "=IFCNOSUCHPROFILE("));
    std::string altar = ifcHouse;  // a wall less a sphere
    const std::string solid = "#27=IFCEXTRUDEDAREASOLID(";
    // Entity #27 keeps its number but becomes the difference, so whatever refers to it now reaches
    // the cut wall. The old extrusion moves to #201 and keeps its arguments, which follow in the
    // untouched rest of the text. STEP allows #27 to name #201 before it is defined.
    altar.replace(altar.find(solid), solid.size(),
                  "#200=IFCSPHERE(#10,400.);\n#27=IFCBOOLEANRESULT(.DIFFERENCE.,#201,#200);\n#201=IFCEXTRUDEDAREASOLID(");
    writeFile(system / "altar.ifc", altar);
    std::string rod = ifcHouse;  // along a line that has no end
    // Here #27 becomes a disk of radius 100 swept along an IFCLINE, with both trimming parameters
    // left out as $. The old arguments need an entity to belong to, so they are left under #201,
    // which the new #27 doesn't use.
    rod.replace(rod.find(solid), solid.size(),
                "#200=IFCCARTESIANPOINT((0.,0.,0.));\n#202=IFCDIRECTION((0.,0.,1.));\n#203=IFCVECTOR(#202,1.);\n#204=IFCLINE(#200,#203);\n"
                "#27=IFCSWEPTDISKSOLID(#204,100.,$,$,$);\n#201=IFCEXTRUDEDAREASOLID(");
    writeFile(system / "rod.ifc", rod);
    for (const char* file : {"survey.dxf", "house.ifc", "pier.dxf", "door.ifc", "altar.ifc", "rod.ifc"}) {
        // The answer is laid ready before the command that asks for the file, and the expected
        // message is announced before the point is keyed in. Interrupt ends the command, so each
        // file begins with a fresh one.
        fenestra::drive::AnswerFile("Import", system / file);
        play("action InsertReferenceModel");
        play("expect \"missing or incomplete\"");
        play("keyin 0,0,0");
        play("action Interrupt");
    }
    const std::vector<int> inserted = models().GetReferenceModels();
    // A spoiled file is still inserted: six files give six models. The next check relies on the
    // first id belonging to survey.dxf, the first file of the list.
    ASSERT_EQ(inserted.size(), 6u);
    EXPECT_NEAR(model::GetReferenceBox(inserted[0]).min.x, 1000, 0.01) << "no line to the origin";
    play("action SelectAll");
    // Announced before the check runs, since the message comes while that line is being played.
    play("expect \"Not tested whole\"");
    play("action ClashCheckManager");
    selt_unselect_all();
}

// Height can stand in the head of a polyline instead of at its vertices, and a point has no
// extent, yet both must count for the box. MLINE isn't taken over and has to be named in the
// message.
TEST(ReferenceModel, ShowsContourLinesAtTheirHeightAndThePointsOfASurvey) {
    System system;
    system.NewModel();
    writeFile(system / "site.dxf",
              "0\nSECTION\n2\nENTITIES\n0\nPOLYLINE\n66\n1\n10\n0\n20\n0\n30\n500\n70\n0\n0\nVERTEX\n10\n0\n20\n0\n30\n0\n"
              "0\nVERTEX\n10\n1000\n20\n1000\n30\n0\n0\nSEQEND\n0\nPOINT\n10\n5000\n20\n4000\n30\n800\n0\nMLINE\n0\nENDSEC\n0\nEOF\n");
    fenestra::drive::AnswerFile("Import", system / "site.dxf");
    play("action InsertReferenceModel");
    play("expect MLINE");
    play("keyin 0,0,0");
    play("action Interrupt");
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    const int model = models().GetReferenceModels()[0];
    const geometry::Extrema_c box = model::GetReferenceBox(model);
    // The polyline's head says 500 while its vertices say 0. If the vertices' own z counted, the
    // lower corner would lie at 0 instead of 500.
    EXPECT_LT(geometry::Distance(box.min, {0, 0, 500}), 0.1);
    // Only the single POINT reaches this corner; the polyline ends at 1000, 1000.
    EXPECT_LT(geometry::Distance(box.max, {5000, 4000, 800}), 0.1);
}

// Two ways a HATCH can describe its boundary are tried in one entity: a polyline path for the wall
// and separate edges, a line and an arc, for the tower.
TEST(ReferenceModel, ShowsHatchedWallsByTheirOutlines) {
    System system;
    system.NewModel();
    const std::string wall = "92\n3\n72\n0\n73\n1\n93\n3\n10\n-500\n20\n0\n10\n0\n20\n0\n10\n0\n20\n-700\n97\n0\n",
                      // a quarter of a circle, clockwise: angles are measured that way, too
        tower =
            "92\n1\n93\n2\n72\n1\n10\n5000\n20\n0\n11\n5000\n21\n1000\n"
            "72\n2\n10\n5000\n20\n0\n40\n1000\n50\n270\n51\n360\n73\n0\n97\n0\n";
    // The height 200 is given once, in the head of the hatch, and must reach both outlines. The
    // seed point at 9000, 9000 belongs to the filling and must not widen the box.
    writeFile(system / "plan.dxf", "0\nSECTION\n2\nENTITIES\n0\nHATCH\n8\nW\n10\n0\n20\n0\n30\n200\n2\nSOLID\n70\n1\n91\n2\n" + wall +
                                       tower + "75\n0\n76\n1\n98\n1\n10\n9000\n20\n9000\n0\nENDSEC\n0\nEOF\n");
    fenestra::drive::AnswerFile("Import", system / "plan.dxf");
    for (const char* const line : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt"}) play(line);
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    const geometry::Extrema_c box = model::GetReferenceBox(models().GetReferenceModels()[0]);
    // The arc about 5000, 0 with radius 1000 runs from 270 to 360 degrees clockwise, that is from
    // 5000, 1000 to 6000, 0. Read counterclockwise it would start at 5000, -1000 and pull the
    // lower y from -700 down to -1000.
    EXPECT_LT(geometry::Distance(box.min, {-500, -700, 200}), 0.1);
    EXPECT_LT(geometry::Distance(box.max, {6000, 1000, 200}), 0.1);
}

// Follows one file through its life: inserted, inquired piece by piece, checked for clashes, cut
// off on disk, missing when the model is opened, and back again. The id, the GUID and the place
// must outlast all of it.
TEST(ReferenceModel, IsInsertedSeenInquiredAndCheckedAgainstOurBeams) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    play("action InsertReferenceModel");
    play("keyin 10000,0,0");
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    const int model = models().GetReferenceModels()[0];
    const geometry::Extrema_c box = model::GetReferenceBox(model);
    EXPECT_NEAR(box.min.x, 10000, 0.01);
    EXPECT_NEAR(box.max.y, 2100, 0.01);

    // The wall is the file's second object, the duct its third.
    std::string wall, duct;
    // Pieces are counted from 1, as 0 stands for the whole model. The wall and the duct are found
    // by what the inquiry says of them, so a failure shows their text and doesn't hang on their
    // numbers.
    for (int piece = 1; piece <= model::GetReferencePieceCount(model); ++piece) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, model, piece, SEL_REFERENCE);
        play("action InquireObject");
        const std::string text = fenestra::drive::Text("qz_inquire", "inquire_object");
        if (text.find("IfcWallStandardCase") != text.npos && text.find("F90") != text.npos) wall = text;
        if (text.find("Pressure class") != text.npos) duct = text;
    }
    EXPECT_NE(wall.find("Brick"), wall.npos) << wall;
    EXPECT_NE(duct.find("4000"), duct.npos) << duct;

    const int crossed = beam({12000, -1000, 2500}, {12000, 1000, 2500});  // by the duct, at y 0 and z 2500
    // Runs over the same spot but at z 4000, well above the duct and the wall, so the log must
    // hold exactly one clash.
    beam({12000, -1000, 4000}, {12000, 1000, 4000});
    models().CommitChanges();
    const std::string log = checkAll(system, model);
    const std::vector<std::string> lines = clashLines(log);
    ASSERT_EQ(lines.size(), 1u) << log;
    // A clash line must name both sides: our beam by its id, the other office's piece by its own
    // name and file.
    EXPECT_NE(lines[0].find(std::to_string(crossed)), std::string::npos) << lines[0];
    EXPECT_NE(lines[0].find("\"Duct 7\" of house.ifc, at "), std::string::npos) << lines[0] << ": what the architect knows it by";
    selt_unselect_all();

    // Taken before the file is spoiled. Loading must then fail and leave the pieces already shown
    // in place, not empty the model.
    const int pieces = model::GetReferencePieceCount(model);
    writeFile(system / "house.ifc", "ISO-10303-21;");  // another program is just writing it
    EXPECT_FALSE(model::LoadReference(model));
    EXPECT_EQ(model::GetReferencePieceCount(model), pieces) << "it goes on showing what it did";

    const std::string guid = models().GetGuidText(model);
    EXPECT_TRUE(system.SaveModel());
    system.CloseModel();
    // Removed only while the model is closed. Opening must still succeed and the reference object
    // must keep its id; it merely has no pieces, and the clash check names the file it misses.
    std::filesystem::remove(system / "house.ifc");
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(model::GetReferencePieceCount(model), 0);
    EXPECT_NE(checkAll(system, model).find("can't be read: " + system / "house.ifc"), std::string::npos);
    system.CloseModel();
    writeFile(system / "house.ifc", ifcHouse);
    ASSERT_TRUE(system.OpenModel());
    // With the file back, the same object shows it again: same id, same GUID and the same corner,
    // so the insertion point came from the saved model and not from the file.
    ASSERT_EQ(models().GetReferenceModels(), Ids_t{model});
    EXPECT_EQ(models().GetGuidText(model), guid);
    EXPECT_EQ(model::GetReferenceBox(model).min, box.min);
}

// Subdividing makes objects out of the pieces. If they were told apart by GUID alone, the wall and
// the duct would fall together and one of the two heights below would be missing.
TEST(ReferenceModel, KeepsObjectsApartThatShareAGuid) {
    System system;
    system.NewModel();
    std::string file = ifcHouse;
    const std::string wall = "IFCWALLSTANDARDCASE('", duct = "IFCFLOWSEGMENT('";
    constexpr size_t guid = 22;
    // Writes the wall's GUID over the duct's. An IFC GUID always has 22 characters, so the text
    // keeps its length and nothing else shifts.
    file.replace(file.find(duct) + duct.size(), guid, file, file.find(wall) + wall.size(), guid);
    writeFile(system / "house.ifc", file);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    for (const char* line :
         {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt", "action SelectAll", "action SubdivideReferenceModel"})
        play(line);
    // Rounded to whole millimetres so that the tops can be looked up exactly, without a tolerance.
    std::set<long> tops;
    for (const int object : models().GetReferenceObjects(models().GetReferenceModels().at(0)))
        tops.insert(std::lround(model::GetReferenceBox(object).max.z));
    EXPECT_TRUE(tops.contains(3000)) << "the wall";
    EXPECT_TRUE(tops.contains(2650)) << "the duct";
}

// The parameter says whether the view is flat. Picking must give the same rows in both kinds of
// view.
class ReferencePieces : public testing::TestWithParam<bool> {};

TEST_P(ReferencePieces, AreClickedInTheView) {
    const bool isFlat = GetParam();
    System system;
    system.NewModel("hall", isFlat);
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    play("action InsertReferenceModel");
    play("keyin 10000,0,0");
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    const int model = models().GetReferenceModels()[0];
    // A reference into the program's shared switches, not a copy. At 0 a click takes the whole
    // reference model, at 1 the single piece under it. The old value is kept and put back below,
    // before the next assertion that can leave the test early.
    int& inside = sel_get_select_switches().sel_objects_in_joints;
    const int before = std::exchange(inside, 0);
    // Returns the whole selection after the pick, not just what the pick added. That is why the
    // selection is cleared before each further click.
    const auto clicked = [&](const Vector_c& p) {
        system.Pick(p.x, p.y, p.z);
        drSelection_t rows;
        selt_get_selected_list(rows);
        return rows;
    };
    EXPECT_EQ(clicked({13000, -150, 2500}), (drSelection_t{{model, 0, 88}}));
    inside = 1;
    selt_unselect_all();
    EXPECT_EQ(clicked({13000, -150, 2500}), (drSelection_t{{model, 3, 88}})) << "the duct";
    selt_unselect_all();
    EXPECT_EQ(clicked({13500, 1900, 1000}), (drSelection_t{{model, 2, 88}})) << "the wall";
    inside = before;
    selt_unselect_all();

    // The snapping to corners that follows is tried in the flat view only.
    if (!isFlat) return;
    for (const char* line : {"option main_frame geometry_tb 1", "action CreateBeam"}) play(line);
    // Both picks miss the wall's corners on purpose, by 50 in x and 20 in y. The first, at 10050,
    // 1880, must snap to 10000, 1900.
    for (const double x : {10050, 13950}) system.Pick(x, 1880, 0);
    for (const char* line : {"action Interrupt", "option main_frame geometry_tb 0"}) play(line);
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(beams.size(), 1u);
    const std::vector<Vector_c> line = models().GetReferenceLine(beams[0]);
    EXPECT_LT(geometry::Distance(line[0], {10000, 1900, 0}), 0.1) << "a corner of the wall";
}

INSTANTIATE_TEST_SUITE_P(ShadedAndFlat, ReferencePieces, testing::Bool());

// The pick lies 5 mm from the surveyor's point in x and in y. The column must stand exactly on the
// point, so the comparison allows no tolerance, and the missing z must be taken as 0.
TEST(ReferenceModel, PointsOfASurveyorArePickedBesideAGridLine) {
    System system;
    constexpr bool isFlat = true;
    system.NewModel("stubs", isFlat);
    writeFile(system / "stubs.dxf", "0\nSECTION\n2\nENTITIES\n0\nPOINT\n8\nS\n10\n11985\n20\n6005\n0\nENDSEC\n0\nEOF\n");
    fenestra::drive::AnswerFile("Import", system / "stubs.dxf");
    for (const char* line :
         {"option main_frame reference_tb 1", "action InsertReferenceModel", "keyin 0,0,0", "action Interrupt", "action CreateColumn"})
        play(line);
    system.Pick(11990, 6010, 0);
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(columns.size(), 1u);
    EXPECT_EQ(models().GetReferenceLine(columns[0])[0], (Vector_c{11985, 6005, 0}));
    play("action Interrupt");
}

std::string surveyOfPier(double x, double y) {  // a wall 4 m high
    std::ostringstream file;
    file << std::fixed << "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nW\n39\n4000\n10\n" << x << "\n20\n" << y << "\n30\n0\n11\n";
    file << x + 500 << "\n21\n" << y << "\n31\n0\n0\nENDSEC\n0\nEOF\n";
    return file.str();
}

// National coordinates put the pier thousands of kilometres from the origin. The user must be
// told, and one Undo must take the whole insertion away again.
TEST(ReferenceModel, ComesFromTheCoordinatesOfTheCountryAndGoesWithOneUndo) {
    System system;
    system.NewModel();
    writeFile(system / "survey.dxf", surveyOfPier(3'456'789'000, 5'712'345'000));
    fenestra::drive::AnswerFile("Import", system / "survey.dxf");
    for (const char* line : {"action InsertReferenceModel", "keyin 0,0,0"}) play(line);
    // Read while the insertion is still running, before Interrupt is played.
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("more than 10 km"), told.npos) << told;
    play("action Interrupt");
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    play("action Undo");
    EXPECT_TRUE(models().GetReferenceModels().empty()) << "it lies far off, where nobody sees it";
    play("action Redo");
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);

    const int model = models().GetReferenceModels()[0];
    selt_select_object(SELT_ADD, model, 0, SEL_REFERENCE);
    // Moves the model back by exactly its coordinates. The corner must then lie within 0.1 mm of
    // the origin, so no digits may be lost at these large numbers, neither in reading nor in
    // moving.
    for (const char* line : {"action MoveTranslate", "set Move dx -3456789000", "set Move dy -5712345000", "push Move dia_move_apply"})
        play(line);
    EXPECT_LT(geometry::Distance(model::GetReferenceBox(model).min, {0, 0, 0}), 0.1);
    selt_unselect_all();
}

// Whether a plan counts as modified depends on what it shows compared with what the file says now,
// not on the file having been written again.
TEST(ReferenceModel, MakesPlansOutOfDateWhenItsFileIsReplacedUnderItsName) {
    System system;
    system.NewModel();
    writeFile(system / "survey.dxf", surveyOfPier(2000, 1000));
    beam({0, 0, 1000}, {6000, 0, 1000});
    beam({0, 3000, 1000}, {6000, 3000, 1000});
    models().CommitChanges();
    fenestra::drive::AnswerFile("Import", system / "survey.dxf");
    for (const char* line :
         {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt", "action NumberModified", "action CreateGADrawing"})
        play(line);
    EXPECT_TRUE(fenestra::drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    play("action ReferenceModels");
    // Replaces the file, pushes the button that reloads it, and reads the drawing list afresh. The
    // check for the row "Plan" keeps an empty list from passing as an unmodified one.
    const auto isListedAsModified = [&](const std::string& survey) {
        writeFile(system / "survey.dxf", survey);
        for (const char* line : {"push diaShowReferenceObjectListDialog reloadAllReferences", "action DrawingList"}) play(line);
        const std::string list = fenestra::drive::Dump("Drawing_selection");
        play("close Drawing_selection");
        EXPECT_NE(list.find("| Plan |"), list.npos) << list;
        return list.find("Parts modified") != list.npos;
    };
    EXPECT_FALSE(isListedAsModified(surveyOfPier(2000, 1000)));
    // Moved by 80 mm, the pier no longer stands where the plan draws it. Moving it back in the
    // next step must take the mark away again without the plan being touched.
    EXPECT_TRUE(isListedAsModified(surveyOfPier(2080, 1000)));
    EXPECT_FALSE(isListedAsModified(surveyOfPier(2000, 1000))) << "it is again as the plan shows it";
    play("expect \"could not be read\"");
    EXPECT_FALSE(isListedAsModified("cut off")) << "the last one that could be read is still shown";

    // This time the list is open before the file changes, and nobody pushes the reload button. The
    // open list must come to show the change by itself.
    play("action DrawingList");
    writeFile(system / "survey.dxf", surveyOfPier(2080, 1000));
    play("push Drawing_selection select_all");
    fenestra::drive::Idle(50);
    EXPECT_NE(fenestra::drive::Dump("Drawing_selection").find("Parts modified"), std::string::npos) << "also in the open list";
}

// The pier first stands at y 1000, clear of the beam along y 0. The clash check must notice by
// itself that the file was replaced, as nothing here asks for a reload.
TEST(ReferenceModel, IsReadAnewWhenSomebodyReplacesItsFile) {
    System system;
    system.NewModel();
    writeFile(system / "survey.dxf", surveyOfPier(2000, 1000));
    const int crossed = beam({0, 0, 1000}, {6000, 0, 1000});
    models().CommitChanges();
    fenestra::drive::AnswerFile("Import", system / "survey.dxf");
    for (const char* line : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt"}) play(line);
    const int model = models().GetReferenceModels().at(0);

    writeFile(system / "survey.dxf", "cut off");  // it is being copied
    play("expect \"could not be read\"");
    // The cut-off file can't be read, so the check goes by the old shape and must say that it did.
    EXPECT_NE(checkAll(system, model).find("before their files changed"), std::string::npos);
    // Now the pier stands at y 0 from x 2000 to 2500 and up to 4000, right through the beam at z
    // 1000, which gives one clash.
    writeFile(system / "survey.dxf", surveyOfPier(2000, 0));
    const std::vector<std::string> clashes = clashLines(checkAll(system, model));
    ASSERT_EQ(clashes.size(), 1u);
    EXPECT_NE(clashes[0].find(std::to_string(crossed)), std::string::npos) << clashes[0];
    selt_unselect_all();

    // Closes a list that still speaks of changed files, so that an old notice isn't taken for a
    // new one. It reopens without saving; the comparison is therefore with the content at the last
    // SaveModel.
    const auto isToldWhenOpened = [&] {
        if (fenestra::drive::Dump("Reference models").find("have changed") != std::string::npos) play("close \"Reference models\"");
        system.CloseModel();
        EXPECT_TRUE(system.OpenModel());
        return fenestra::drive::Dump("Reference models").find("since this model was last saved") != std::string::npos;
    };
    EXPECT_TRUE(system.SaveModel());
    writeFile(system / "survey.dxf", surveyOfPier(2000, 0));
    EXPECT_FALSE(isToldWhenOpened()) << "another time, but the same content";
    // Shifted by 500 mm against what was saved, so this time the notice must come.
    writeFile(system / "survey.dxf", surveyOfPier(2500, 0));
    EXPECT_TRUE(isToldWhenOpened());
}

// First the reference model must be drawn in the plan, then hidden through its row, and last given
// another look through the drawing's properties. The same dialogue also adds dimensions, and the
// grid lines must come through that unchanged in number.
TEST(ReferenceModel, StandsInPlansAndCanBeHiddenThere) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    for (const char* line : {"action InsertReferenceModel", "keyin 10000,0,0"}) play(line);
    beam({5000, -500, 1000}, {15000, -500, 1000});
    beam({9000, 2500, 1000}, {15000, 2500, 1000});
    models().CommitChanges();
    play("action NumberModified");
    play("action CreateGADrawing");
    EXPECT_TRUE(fenestra::drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    play("action acmd_save_model");
    play("action DrawingList");
    fenestra::drive::Idle(50);
    play("activate Drawing_selection dia_draw_select_list 1");

    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    // Looks for the drawing part that stands for the reference model and asks whether it has
    // anything to show. The scope must live while the presentation is made, as it sets the part's
    // view. Without such a part the answer is false.
    const auto isDrawn = [&] {
        for (const int id : plana.GetObjectIds(GR_O_DRAWING_PART))
            if (plana.GetModelObject(id) == models().GetReferenceModels()[0]) {
                const auto part = plana.GetObjectById(id);
                const drawings::ViewScope scope(part->GetViewId());
                return plana.CreatePresentation(*part) != nullptr;
            }
        return false;
    };
    EXPECT_TRUE(isDrawn());
    system.Run("grDisplayAttrDialog", "drefobj_dial");
    EXPECT_TRUE(fenestra::drive::EditCell("drefobj_dial", "tableReferenceObjects", 1, "VisibilityColumn", "Hidden"))
        << fenestra::drive::Dump("drefobj_dial");
    EXPECT_FALSE(isDrawn());

    // What is modified in the properties of the drawing
    const auto look = [&] {
        for (const int id : plana.GetObjectIds(GR_O_DRAWING_PART))
            if (drPart_s part; plana.GetModelObject(id) == models().GetReferenceModels()[0] && plana.ReadRecord(id, part))
                return std::pair(part.draw_as.value, part.visible_colour.value);
        return std::pair(0, 0);
    };
    const auto countOf = [&](int type) { return plana.GetObjectIds(type).size(); };
    // Counted before anything is modified, so that the check further down can tell if modifying
    // adds grid lines or drops them.
    const size_t gridLines = countOf(GR_O_GRID_LINE);
    play("action GADrawingProperties");
    for (const char* line : {"set drefobj_dial DrawAs Boxes", "set drefobj_dial Colour Blue", "push drefobj_dial ok"}) play(line);
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(look(), std::pair(2, 156));

    system.Press("gdraw_dial", "gr_gdraw_diming");
    for (const char* line : {"set gdcd_dial GridLineDims Yes", "push gdcd_dial ok"}) play(line);
    system.Press("gdraw_dial", "modify");
    EXPECT_EQ(countOf(GR_O_GRID_LINE), gridLines);
    EXPECT_EQ(countOf(GR_O_DIMENSION), 6u) << "between the two lines, to the beams beside them, and how far these stand out";
    gr_close_drawing_and_editor();
}

using Ends_t = std::vector<std::pair<double, double>>;
// DXF comes in pairs of lines, a code and its value. Code 0 starts a new entity, and since the
// layer follows later, each entity is judged only when the next begins, and dropped if its layer
// isn't a reference model's. So 10/5, 20/7, 11/9, 21/7 gives the points 5, 7 and 9, 7. The closing
// EOF stays as an entry without points, which adds nothing in the loops over the result.
std::vector<Ends_t> referenceLinesIn(const std::string& dxf) {
    std::vector<Ends_t> lines;
    std::istringstream file(dxf);
    std::string layer;
    for (std::string code, value; std::getline(file, code) && std::getline(file, value);) {
        const int number = std::atoi(code.c_str());
        if (number == 0) {
            if (!lines.empty() && !layer.starts_with("Reference model")) lines.pop_back();
            lines.emplace_back();
            layer.clear();
        }
        if (number == 8) layer = value;
        // Pairs ahead of the first code 0 belong to no entity, and there is no entry yet to put
        // them in.
        if (lines.empty()) continue;
        if (number == 10 || number == 11) lines.back().emplace_back(std::atof(value.c_str()), 0);
        if ((number == 20 || number == 21) && !lines.back().empty()) lines.back().back().second = std::atof(value.c_str());
    }
    return lines;
}

// The beams end at x 12000 but the wall runs on to 14000. The plan must cut the wall where it ends
// itself, leave the cut open, and still show the wall's far face beyond the beams.
TEST(ReferenceModel, StaysOpenWhereAPlanEndsAndShowsWhatStandsBesideTheSteel) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    for (const char* line : {"action InsertReferenceModel", "keyin 10000,0,0", "action Interrupt"}) play(line);
    for (const double y : {1000, 1400}) beam({9000, y, 1000}, {12000, y, 1000});  // the wall stands beside them, and goes on to 14000
    models().CommitChanges();
    for (const char* line : {"action NumberModified", "action CreateGADrawing"}) play(line);
    EXPECT_TRUE(fenestra::drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    system.Press("Create GA-drawing", "create");
    for (const char* line :
         {"action DrawingList", "push Drawing_selection select_all", "action ExportDrawings", "set diaExportDrawings chkUsePaperSpace 1",
          "set diaExportDrawings textScaleFactor 1", "push diaExportDrawings export"})
        play(line);
    std::string dxf;
    // The file's name isn't known here, so it is found by its ending; the export is expected to
    // leave one DXF.
    for (const auto& file : std::filesystem::directory_iterator(system / "hall/PlotFiles"))
        if (file.path().extension() == ".dxf") dxf = readFile(file.path());
    double farthest = 0, highest = 0;
    const std::vector<Ends_t> lines = referenceLinesIn(dxf);
    for (const Ends_t& line : lines)
        for (const auto& [x, y] : line) {
            farthest = std::max(farthest, x);
            highest = std::max(highest, y);
        }
    // The plan's edge, not the wall's end at 14000.
    EXPECT_NEAR(farthest, 12001, 1);
    EXPECT_NEAR(highest, 2100, 1) << "the far face of the wall";
    for (const Ends_t& line : lines)
        for (size_t i = 1; i < line.size(); ++i)
            EXPECT_FALSE(line[i - 1].first > 12000 && line[i].first > 12000 && std::abs(line[i].second - line[i - 1].second) > 1)
                << "the wall doesn't end there";
}

// The reference file lies outside the model's folder. Saving under another name must bring it
// along, since the sender's folder is deleted before the copy is opened.
TEST(ReferenceModel, GoesAlongWithAModelThatIsSavedUnderAnotherNameAndHandedOver) {
    System system;
    system.NewModel();
    writeFile(system / "architect/house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "architect/house.ifc");
    play("action InsertReferenceModel");
    play("keyin 10000,0,0");
    ASSERT_TRUE(cmdSaveModel_ci::cmdSaveModelAsFlag0("copy", system / ""));
    system.CloseModel();
    std::filesystem::remove_all(system / "architect");
    ASSERT_TRUE(system.OpenModel("copy"));
    ASSERT_EQ(models().GetReferenceModels().size(), 1u);
    const int model = models().GetReferenceModels()[0];
    EXPECT_GT(model::GetReferencePieceCount(model), 0);

    selt_select_object(SELT_ADD, model, 0, SEL_REFERENCE);  // who got it changes it, though its file stayed with the sender
    play("action acmd_display_selected_object_dialog");
    // The dialog is filled from the selected model first, so that the scale is the only value that
    // differs when modify is pushed.
    play("push reference_object_dialog get");
    play("set reference_object_dialog scale 2");
    play("push reference_object_dialog modify");
    const geometry::Extrema_c box = model::GetReferenceBox(model);
    // Scaled about its insertion point, which lies at y 0, the far face goes from 2100 to 4200.
    EXPECT_NEAR(box.max.y, 2 * 2100, 0.01);
    selt_unselect_all();
}

// Nothing is selected in the view beforehand, so only the double-clicked row can tell the dialog
// which model to change.
TEST(ReferenceModel, WhoseRowIsDoubleClickedIsTheOneThatModifyChanges) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    for (const char* const line : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt", "action UnselectAll"}) play(line);
    const int model = models().GetReferenceModels().at(0);
    const double size = model::GetReferenceBox(model).max.y;
    for (const char* const line :
         {"action ReferenceModels", "activate diaShowReferenceObjectListDialog tableReferenceObjects 1",
          "set reference_object_dialog scale 2", "push reference_object_dialog modify", "push diaShowReferenceObjectListDialog close"})
        play(line);
    EXPECT_NEAR(model::GetReferenceBox(model).max.y, 2 * size, 0.01);
    selt_unselect_all();
}

// Modify may write only the fields the user has changed, to all selected rows. Otherwise both
// models would get the first one's file, or a scale that has been undone would come back.
TEST(ReferenceModel, KeepsItsFileAndWhatWasUndoneWhileItsDialogStaysOpen) {
    System system;
    system.NewModel();
    for (const char* const file : {"house.ifc", "other.ifc"}) {
        writeFile(system / file, ifcHouse);
        fenestra::drive::AnswerFile("Import", system / file);
        for (const char* const line : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt"}) play(line);
    }
    const Ids_t both = models().GetReferenceModels();
    ASSERT_EQ(both.size(), 2u);
    // Gives file name and scale of both models in a fixed order, such as "house.ifc 2;other.ifc
    // 2;", so one comparison shows everything that went wrong.
    const auto told = [&] {
        std::string text;
        for (const int id : both) {
            rmReferenceObjectAggregate_c model;
            model.Select(id);
            text += std::filesystem::path(model.GetFileName()).filename().string() + " " + std::to_string(int(model.GetScale())) + ";";
        }
        return text;
    };
    for (const char* const line : {"action ReferenceModels", "activate diaShowReferenceObjectListDialog tableReferenceObjects 1",
                                   "select diaShowReferenceObjectListDialog tableReferenceObjects 1 2",
                                   "set reference_object_dialog scale 2", "push reference_object_dialog modify"})
        play(line);
    EXPECT_EQ(told(), "house.ifc 2;other.ifc 2;");
    // One Undo takes both models back to scale 1 while the dialog stays open. The next push
    // changes just the file name, and the scale of 2 set earlier must not return with it.
    play("action Undo");
    writeFile(system / "later.ifc", ifcHouse);
    play("set reference_object_dialog filename " + (system / "later.ifc"));
    play("push reference_object_dialog modify");
    EXPECT_EQ(told(), "later.ifc 1;later.ifc 1;");
    play("push diaShowReferenceObjectListDialog close");
    selt_unselect_all();
}

TEST(ReferenceModel, IsNotSelectedWithAllElseWhileItIsHidden) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    for (const char* const line : {"action InsertReferenceModel", "keyin 0,0,0", "action Interrupt", "action ReferenceModels"}) play(line);
    // Hidden first, then shown again: the second round proves that it was the hiding that kept the
    // model out of the selection.
    for (const auto& [button, isSelected] : {std::pair("hide", false), {"show", true}}) {
        play("select diaShowReferenceObjectListDialog tableReferenceObjects 1");
        play("push diaShowReferenceObjectListDialog " + std::string(button) + "ReferenceModel");
        play("action SelectAll");
        EXPECT_EQ(selt_is_object_selected(models().GetReferenceModels().at(0), 0, 0) != 0, isSelected) << button;
    }
    play("push diaShowReferenceObjectListDialog close");
    selt_unselect_all();
}

// Colouring the changes needs an earlier file to compare with. Without one the dialog must ask for
// it; with one, the status bar tells of switching on as well as off.
TEST(ReferenceModel, TellsThatItsChangesAreShownAndHidden) {
    System system;
    system.NewModel();
    writeFile(system / "house.ifc", ifcHouse);
    writeFile(system / "earlier.ifc", ifcHouse);
    fenestra::drive::AnswerFile("Import", system / "house.ifc");
    play("action InsertReferenceModel");
    play("keyin 0,0,0");
    play("action Interrupt");
    const int model = models().GetReferenceModels().at(0);
    selt_select_object(SELT_ADD, model, 0, SEL_REFERENCE);
    play("action acmd_display_selected_object_dialog");
    play("set reference_object_dialog changes Shown");
    // No previous file has been named yet, so the push that follows must bring this message.
    play("expect \"Choose the previous file\"");
    play("push reference_object_dialog modify");
    play("set reference_object_dialog filename_old " + (system / "earlier.ifc"));
    // "Not shown" carries its own quotes because it goes into a script line, where the two words
    // must stay one value.
    for (const auto& [choice, told] : {std::pair("Shown", "The changes of the reference model are coloured now."),
                                       {"\"Not shown\"", "The reference model has its own colours again."}}) {
        play(std::string("set reference_object_dialog changes ") + choice);
        play("push reference_object_dialog modify");
        EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), told);
        // Comparing with a string_view compares the letters; two plain char pointers would compare
        // only their addresses. The compared file must be set for Shown and empty again after
        // that.
        EXPECT_EQ(model::GetComparedFile(model).empty(), choice != std::string_view("Shown"));
    }
    selt_unselect_all();
}
