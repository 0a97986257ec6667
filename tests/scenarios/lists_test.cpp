// Lists that purchasing, the bending shop and the site work from. The figures are those of a calculation by hand.

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

#include "corpa/records/crud.h"
#include "fenestra/frames.h"
#include "fundora/file.h"
#include "reports/content/template_files.h"
#include "shell/startup/appl_script.h"
#include "support/comma_locale.h"
#include "support/list_text.h"
#include "support/system.h"

namespace {

using Lines_t = std::vector<std::string>;

// Runs the lines in order and goes on after one that fails, so a test reports each failing line by
// its text, along with whatever its lists then lack.
void play(const Lines_t& lines) {
    for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
}

// Every test starts with a model of its own, "hall", and goes the same way: play() sets properties
// and Create() draws with them, NumberModified gives the marks, List() writes a report into the
// model's folder and reads it back, and expectPieces() looks for rows in it. Properties that were
// confirmed with ok stay in force for what is drawn later, so their order between the Create()
// calls matters.
class Lists : public testing::Test {
protected:
    Lists() { system.NewModel("hall", false); }

    // The pick, if there is one, comes before the points, as for a cut that first needs its part.
    // Beams take points in pairs, so one call can draw several. A polybeam ends with its last
    // point typed twice, and the outline of a plate with its first point typed again. Interrupt
    // leaves the command, so that the next call starts afresh.
    static void Create(const std::string& action, const std::string& pick, const Lines_t& points) {
        play({"action " + action});
        if (!pick.empty()) play({"pick \"View_01 window_1\" " + pick});
        for (const std::string& point : points) play({"keyin " + point});
        play({"action Interrupt"});
    }
    // The report is chosen by its row in the dialog, which counts from 1, hence the + 1 on the
    // index. The ending of the file decides the form: .txt gives a list to read, .csv a table for
    // spreadsheets. With "create_selected" as the button the list is limited to what is selected
    // at the time.
    std::string List(const std::string& name, const std::string& file, const std::string& button = "create_all") {
        const Lines_t names = ListReportTemplates();
        const auto row = std::ranges::find(names, name) - names.begin() + 1;
        play({"action CreateReport", "set qz_report_dialog show_report 0", "select qz_report_dialog qz_report_list " + std::to_string(row),
              "set qz_report_dialog qz_report_file " + file, "push qz_report_dialog " + button, "push qz_report_dialog close"});
        return readFile(system / ("hall/" + file));
    }

    System system;
};

// Pieces may stand anywhere and in any order. One that begins or ends with a line break is tied to
// the start or end of its row, so it can't match in the middle of another. Most tests pass the
// list through squeezed() first, so that the pieces don't depend on the width of columns.
void expectPieces(const std::string& list, const Lines_t& pieces) {
    for (const std::string& piece : pieces) EXPECT_NE(list.find(piece), list.npos) << piece << " is missing in\n" << list;
}

}  // namespace

TEST_F(Lists, TellThePainterTheAreaByFinishAndTheDriverHisLot) {
    for (const char* const finish : {"PAINT", "GALV"}) {
        // The finish differs between the two beams, and so do name and place. GALV comes last and
        // stays set, so the beam drawn after the loop is a second galvanized one.
        const bool isFirst = finish == std::string("PAINT");
        play({"action PartProperties", "set part_attrib profile PL10*1000", std::string("set part_attrib finish ") + finish,
              isFirst ? "set part_attrib name \"CANOPY BRACKET\"" : "set part_attrib name BEAM", "push part_attrib ok"});
        const std::string y = isFirst ? "0" : "3000";
        Create("CreateBeam", "", {"0," + y + ",0", "2000," + y + ",0"});
    }
    Create("CreateBeam", "", {"0,6000,0", "2000,6000,0"});
    play({"action NumberModified"});
    // A plate of 10 by 1000 by 2000 has two faces of 2 m2 and edges of 0.06 m2, together 4.06, and
    // weighs 0.01 * 1 * 2 * 7850 = 157 kg. The two galvanized ones make 8.12 m2 and 314 kg.
    expectPieces(squeezed(List("surface_finish_list", "finish.txt")),
                 {"Total GALV 2 8.12 314.0\n", "Total PAINT 1 4.06 157.0\n", "GALV A\\2 2 BEAM PL10*1000 2000 8.12 314.0\n",
                  "PAINT A\\1 1 CANOPY BRACKET PL10*1000 2000 4.06 157.0\n"});

    // The lot takes the three plates that exist now, 471 kg of the 1000 it may carry. What is
    // drawn after this stays outside it.
    play({"action Lots", "set lot_attrib lot_number 7", "set lot_attrib lot_name Lorry", "set lot_attrib lot_max_weight 1000",
          "push lot_attrib insert", "push lot_attrib fill", "select lotting lot_list 1", "action SelectAll", "push lotting apply"});
    Create("CreateBeam", "", {"0,9000,0", "1000,9000,0"});
    Create("CreateConcreteBeam", "", {"0,12000,0", "4000,12000,0"});
    // Set after the first concrete beam was drawn, so only the second one is cast in place.
    play({"action ConcreteBeamProperties", "set diaConcreteBeam optionmenu_cast_unit_type \"Cast in place\"", "push diaConcreteBeam ok"});
    Create("CreateConcreteBeam", "", {"0,15000,0", "4000,15000,0"});
    play({"action NumberModified"});
    // The steel beam of 1000 mm is half a plate, 78.5 kg, and has a row of its own outside the
    // lot. Of the two concrete beams just one is counted, since what is cast in place is not
    // carried by a lorry.
    expectPieces(squeezed(List("transport_list", "lots.txt")),
                 {"7 Lorry A\\1 1 CANOPY BRACKET PL10*1000 2000 10 1000 157.0\n7 Lorry A\\2 2 BEAM PL10*1000 2000 10 1000 314.0\n",
                  "\nTotal 7 Lorry 3 471.0\n", "\nIn no lot A\\3 1 BEAM PL10*1000 1000 10 1000 78.5\nTotal in no lot 1 78.5\n",
                  "\nCast units in no lot 1 1800.0\n"});

    // SelectAll takes the concrete beams too, and a steel profile isn't for them. The message
    // about concrete parts is therefore announced with expect before the push that brings it up.
    play({"push lotting cancel", "push lot_attrib cancel", "action SelectAll", "action PartProperties", "set part_attrib profile PL25*1000",
          "expect \"Concrete parts\"", "push part_attrib modify", "push part_attrib cancel", "action NumberModified"});
    // Plates of 25 mm instead of 10 weigh 471 * 2.5 = 1177.5 kg, which is over the limit of 1000.
    // The parts are still in their lot after they were changed and numbered again.
    expectPieces(squeezed(List("transport_list", "heavier.txt")), {"\nTotal 7 Lorry 3 Too heavy: 1177.5 of 1000.0 kg 1177.5\n"});
}

TEST_F(Lists, TellTheWholeNameOfTheProject) {
    const std::string name = "Station Nordfeld, platform roofs and footbridge over lines 7 to 12";
    play({"action ProjectProperties", "set dia_project_dialog Text_324 \"" + name + '"', "push dia_project_dialog ok"});
    Create("CreateColumn", "", {"0,0"});
    play({"action NumberModified"});
    // The list is searched as it was written, not squeezed, so the name has to begin a line and
    // stand there unbroken with its own blanks.
    expectPieces(List("part_list", "parts.txt"), {"\n" + name});
}

TEST_F(Lists, APlateThatIsCastIntoAColumnTravelsWithIt) {
    Create("CreateConcreteColumn", "", {"0,0"});
    play({"action PartProperties", "set part_attrib profile PL20*200", "push part_attrib ok"});
    Create("CreateBeam", "", {"-100,0,3000", "100,0,3000"});
    // The answer is given before the action that asks for it. It puts the steel plate into the
    // cast unit of the column.
    play({"action SelectAll", "answer \"Add to cast unit\" 1", "action CreateCastUnit", "action NumberModified"});
    const std::string inNoLot = squeezed(List("transport_list", "free.txt"));
    // The plate is 20 by 200 by 200 and weighs 6.28 kg, which leaves 1440.0 for the column. One
    // unit with the weight of both is expected, and no row for the plate itself.
    expectPieces(inNoLot, {"\nCast units in no lot 1 1446.3\n"});
    EXPECT_EQ(inNoLot.find("PL20*200"), inNoLot.npos) << inNoLot;

    play({"action Lots", "set lot_attrib lot_number 7", "set lot_attrib lot_name Lorry", "set lot_attrib lot_max_weight 20000",
          "push lot_attrib insert", "push lot_attrib fill", "select lotting lot_list 1", "action SelectAll", "push lotting apply",
          "push lotting cancel", "push lot_attrib cancel"});
    // The same weight has to come out once the unit is in a lot, again without a row for the
    // plate. The lot may carry 20000 kg, so no warning gets into the row.
    const std::string inLot = squeezed(List("transport_list", "lot.txt"));
    expectPieces(inLot, {"\nCast units 7 Lorry 1 1446.3\n"});
    EXPECT_EQ(inLot.find("PL20*200"), inLot.npos) << inLot;
}

TEST_F(Lists, CopiesOfWhatLiesInALotAreStillToBeLoaded) {
    Create("CreateBeam", "", {"0,0,0", "6000,0,0"});
    play({"action NumberModified", "action Lots", "set lot_attrib lot_number 1", "set lot_attrib lot_name Lorry",
          "set lot_attrib lot_max_weight 0", "push lot_attrib insert", "push lot_attrib fill", "select lotting lot_list 1",
          "action SelectAll", "push lotting ok", "push lot_attrib cancel", "action SelectAll", "action CopyTranslate",
          "push Copy dia_copy_clear", "set Copy dy 3000", "push Copy dia_copy_apply", "push Copy dia_copy_ok", "action NumberModified"});
    // The copy has the same mark as the beam it was made from, yet the two may not be added up in
    // one row: one is in the lot, the other in none.
    expectPieces(squeezed(List("transport_list", "copied.txt")), {"\n1 Lorry A\\1 1 BEAM ", "\nIn no lot A\\1 1 BEAM "});
}

TEST_F(Lists, APartOfAnotherLotIsToldWhenItIsSelectedAndNoLonger) {
    Create("CreateBeam", "", {"0,0,0", "6000,0,0", "0,3000,0", "6000,3000,0"});
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    // Plays one step and looks at the status bar right after it, as the next step may put other
    // words there.
    const auto toldOf = [](const std::string& step) {
        play({step});
        return std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("another lot") != std::string::npos;
    };
    const std::string first = "objects " + std::to_string(beams[0]), second = "objects " + std::to_string(beams[1]);
    play({"action Lots", "set lot_attrib lot_number 1", "push lot_attrib insert", "set lot_attrib lot_number 2", "push lot_attrib insert",
          "push lot_attrib fill", "select lotting lot_list 1", first, "push lotting apply"});
    // The first beam is in lot 1 and lot 2 is chosen now. Choosing the lot says nothing by itself,
    // nor does a beam that is in no lot. The first beam brings the words up, and selecting the
    // second one again has to take them away.
    EXPECT_FALSE(toldOf("select lotting lot_list 2"));
    EXPECT_FALSE(toldOf(second));
    EXPECT_TRUE(toldOf(first));
    EXPECT_FALSE(toldOf(second));
    play({"push lotting cancel", "push lot_attrib cancel"});
}

TEST_F(Lists, AMarkHasOneRowThoughItsPiecesDifferByHundredths) {
    play({"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok"});
    // Rounded to whole millimetres these would be 1009 and 1010, though they differ by just 0.02.
    // Both lists have to show one row with two pieces, not two rows with one each.
    Create("CreateBeam", "", {"0,0,0", "1009.49,0,0", "0,1000,0", "1009.51,1000,0"});
    play({"action NumberModified"});
    expectPieces(squeezed(List("part_list", "parts.txt")), {"\nP\\1 2 IPE300 "});
    expectPieces(squeezed(List("assembly_list", "assemblies.txt")), {"\nA\\1 2 BEAM IPE300 "});
}

TEST_F(Lists, BentPiecesAreAsLargeAsTheirDrawingsShowThem) {  // whichever end they were drawn from
    play({"action PartProperties", "set part_attrib profile IPE240", "push part_attrib ok"});
    Create("CreatePolybeam", "", {"0,0,3000", "0,4500,4200", "0,9000,3000", "0,9000,3000"});
    // The middle corner of the first polybeam becomes a point on an arc. The push of ok keeps "Arc
    // point" as the current type, which the plate's corners below rely on.
    play({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()), "view3d 90 0",
          "pick \"View_02 window_1\" 0 4500 4200", "action ChamferProperties", "set dia_chamfer_dialog chamfer_type \"Arc point\"",
          "push dia_chamfer_dialog modify", "push dia_chamfer_dialog ok"});
    Create("CreatePolybeam", "",
           {"3000,0,3000", "3000,1000,3268", "3000,6000,3268", "3000,6000,3268",  // a rafter with a bent foot
            "6000,5500,3268", "6000,1000,3268", "6000,0,3000", "6000,0,3000",     // a shorter one, from its other end
            "9000,0,1000", "9500,500,1000", "9500,5500,1000", "9000,6000,1000", "9000,6000,1000", "12000,0,3000", "12000,4500,4200",
            "12000,9000,3000", "12000,9000,3000"});  // a rafter of both slopes
    // A piece of a ring about (20000, 0) with radii of 4000 and 3000, over 45 degrees. Its second
    // and fifth points lie halfway along the outer and the inner edge and become arc points below;
    // without that the edges would be straight chords.
    Create("CreateContourPlate", "",
           {"24000,0,0", "23695.518,1530.734,0", "22828.427,2828.427,0", "22121.32,2121.32,0", "22771.639,1148.05,0", "23000,0,0",
            "24000,0,0"});
    const std::string ring = std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
    for (const char* corner : {":2", ":5"}) play({"run acmd_chamfer_polygon_vertex \"\" obj#" + ring + corner});
    play({"action NumberModified"});
    // The rafter of both slopes rises 1200, and its 240 mm depth adds 240 * cos 14.9 = 232, so
    // 1432. The arc adds 240 * 0.867 = 208, so 1408. The one bent sideways at 45 degrees has end
    // corners 42.4 mm further out: 6000 + 2 * 42.4 = 6085 long and 500 + 60 + 42.4 = 602 wide. The
    // ring is as long as its outer chord, 2 * 4000 * sin 22.5 = 3061, and 4000 - 3000 * cos 22.5 =
    // 1228.4 wide.
    expectPieces(squeezed(List("transport_list", "bent.txt")), {" IPE240 9000 120 1408 ", " IPE240 6000 120 500 ", " IPE240 5500 120 500 ",
                                                                " IPE240 6085 602 240 ", " IPE240 9000 120 1432 ", " PL20*1228.4 3061 "});
}

TEST_F(Lists, MaterialListsBeginAnAssemblyWithItsMarkAndTellEachCamber) {
    play({"action PartProperties", "set part_attrib profile IPE200", "set part_attrib Cambering 40", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,0", "3000,0,0"});
    // Camber goes back to 0 before the other two beams are drawn, so only the one of 3000 mm has
    // it.
    play({"action PartProperties", "set part_attrib Cambering 0", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,0", "0,1000,0", "3000,0,0", "3000,1200,0"});
    // The beam that is welded to another one before the main part came is the main part, though not the first by its mark.
    play({"view3d 0 90", "action CreateWeld", "pick \"View_02 window_1\" 0 600 0", "pick \"View_02 window_1\" 1500 0 0", "action Interrupt",
          "action CreateWeld", "pick \"View_02 window_1\" 1500 0 0", "pick \"View_02 window_1\" 3000 600 0", "action Interrupt",
          "action NumberModified", "action CreateMISList", "set mis_attrib kiss_type 1", "push mis_attrib create_all",
          "push mis_attrib close"});
    // The main part is the beam of 1000 mm. Its row comes first and has the assembly mark A\1 in
    // the place where the beam of 3000 mm has its own mark, P\1. The camber is told in a separate
    // row.
    expectPieces(readFile(system / "hall/MIS_list.kss"),
                 {"*\nD,A\\1,,A\\1,A\\1,1,IPE,200,S235JR,1000.00,", "D,A\\1,,A\\1,P\\1,1,IPE,200,S235JR,3000.00,", "\nL,Camber,1,40,,\n"});
}

TEST_F(Lists, MaterialListsTellAssembliesOfEqualMainPartsApartAndHaveEachBoltOnce) {
    // Three equal columns in a row, the one in the middle with longer bolts, as both beams share them; and two equal rails, of which one
    // carries a cleat
    play({"action PartProperties", "set part_attrib profile HEA200", "set part_attrib rotation Top", "set part_attrib value_rotation 0",
          "set part_attrib position_depth Middle", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,0", "0,0,3600", "6000,0,0", "6000,0,3600", "12000,0,0", "12000,0,3600"});
    play({"action PartProperties", "set part_attrib profile IPE180", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,3600", "6000,0,3600", "6000,0,3600", "12000,0,3600"});
    play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
          "action PartProperties", "set part_attrib profile FL60*10", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,9000,0", "2000,9000,0", "0,12000,0", "2000,12000,0", "1000,12000,-10", "1100,12000,-10"});
    // The rail and the cleat were drawn last, so they are the last two ids. Just this rail gets
    // the weld, which makes its assembly differ from that of the other rail.
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    play({"run acmd_create_welding \"\" obj#" + std::to_string(parts[parts.size() - 2]) + " obj#" + std::to_string(parts.back()),
          "action NumberModified", "action CreateMISList"});
    for (const char* const type : {"DSTV", "EJE"}) play({std::string("set mis_attrib MIS_type ") + type, "push mis_attrib create_all"});
    play({"push mis_attrib close"});
    // All three columns are one row, A\1, despite the different bolts. The rails are two rows, A\3
    // and A\4, as only the second has the cleat P\4. Four beam ends with four bolts each would
    // make 16, but the two ends at the middle column share theirs: 8 bolts of 35 mm at the outer
    // columns and 4 of 45 mm in the middle, 12 in all.
    expectPieces(readFile(system / "hall/MIS_list.qzr"),
                 {"\nH#HEA200#3600##A\\1#3#", "\nH#FL60*10#2000#60#A\\3#1#", "\nH#FL60*10#2000#60#A\\4#1#", "\nA#P\\4#1#A\\4#\n",
                  "\nS#12#35##600001#8####4017-8.8################\nS#12#45##600002#4####4017-8.8################\n"});
    expectPieces(
        squeezed(readFile(system / "hall/MIS_list.eje")),
        {"A\\1 3 HEA 200 3600 S235JR \n 8 SB 12 35 4017-8.8\n 4 SB 12 45 4017-8.8\n", "\nA\\3 1 FL 10 60 2000", "\nA\\4 1 FL 10 60 2000"});
}

TEST_F(Lists, TellTheSizesThatTheWorkshopCuts) {
    // A flat whose end a polygon takes off, a section of four sizes, and a plate whose tip is rounded by 50 mm
    play({"action PartProperties", "set part_attrib profile FL60*10", "set part_attrib WarpingAngle2 5", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,0", "2000,0,0"});
    play({"action PartProperties", "set part_attrib WarpingAngle2 0", "push part_attrib ok"});
    // The polygon covers the flat from 1900 to beyond its end at 2000 and is wider than the flat,
    // so the whole end goes and 1900 mm remain.
    Create("CutWithPolygon", "1000 0 -5", {"1900,-100,0", "2100,-100,0", "2100,100,0", "1900,100,0", "1900,-100,0"});
    play({"action PartProperties", "set part_attrib profile CC200*70*20*2", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,1000,0", "2500,1000,0"});
    play({"action ContourPlateProperties", "set contour_plate_dialog profile PL10", "push contour_plate_dialog ok"});
    Create("CreateContourPlate", "", {"0,2000", "500,2000", "400,2300", "0,2300", "0,2000"});
    // Corner 2 is the tip at (500, 2000), where the edges meet at 71.6 degrees. A radius of 50
    // touches the lower edge 50 / tan 35.8 = 69.4 mm before the tip, so the plate reaches to 500 -
    // 69.4 + 50 = 480.6 and no longer to 500.
    play({"action ChamferProperties", "set dia_chamfer_dialog chamfer_type Rounding", "set dia_chamfer_dialog proCHAMFER_X 50",
          "push dia_chamfer_dialog ok",
          "run acmd_chamfer_polygon_vertex \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()) + ":2",
          "action NumberModified", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "push diaNCFilesDialog create",
          "push diaNCFilesDialog close"});
    // The eleventh line of each file is read as the length. The files are named with an underscore
    // where the mark has a backslash.
    for (const auto& [mark, length] : {std::pair("P_1", 1900.0), {"P_2", 2500.0}, {"P_3", 480.6}})
        EXPECT_NEAR(std::stod(tool_read_lines(system / "hall/DSTV_Profiles/" + mark + ".nc1").at(10)), length, 0.1) << mark;

    // Each format has to tell the same cut sizes in its own manner: one writes thickness before
    // width, as in 10X60, another keeps the profile FL60*10 and puts the width after the length.
    const struct {
        const char *type, *file;
        Lines_t pieces;
    } lists[] = {{"KISS", "list.kss", {",FL,10X60,S235JR,1900.00,", ",PL,10X300,S235JR,480.63,"}},
                 {"DSTV", "list.qzr", {"#FL60*10#1900#60#", "#PL10*300#480.63#300#"}},
                 {"EJE", "list.eje", {"FL 10 60 1900 S235JR", "CC 200*70*20*2 2500 S235JR"}},
                 {"Steel2000", "list.txt", {",60.000,10.000,,,1900.000 mm,"}}};
    for (const auto& list : lists) {
        play({"action CreateMISList", std::string("set mis_attrib list_file ") + list.file,
              std::string("set mis_attrib MIS_type ") + list.type, "push mis_attrib create_all", "push mis_attrib close"});
        expectPieces(squeezed(readFile(system / (std::string("hall/") + list.file))), list.pieces);
    }
}

TEST_F(Lists, TellBarsThatChangeInEvenStepsByTheFirstAndTheLast) {
    play({"action ConcreteBeamProperties", "push diaConcreteBeam ok"});
    Create("CreateConcreteBeam", "", {"0,0,600", "5000,0,600"});
    play({"action RebarGroupProperties", "set rebar_group txtFldSize 8", "set rebar_group txtFldGrade B500B",
          "set rebar_group optmnuRebarGroupType Tapered", "set rebar_group txtFldNumberOfBars 27", "push rebar_group ok"});
    // The first outline is 600 high and the last 400, over 5000 mm, so the legs of the 27 bars get
    // shorter in 26 even steps.
    Create("CreateRebarGroup", "2500 -150 300",
           {"0,-150,600", "0,-150,0", "0,150,0", "0,150,600", "0,150,600", "5000,-150,400", "5000,-150,0", "5000,150,0", "5000,150,400",
            "5000,150,400"});
    play({"action NumberModified"});
    const std::string list = squeezed(List("rebar_list", "bars.txt"));
    // The legs go from 549 down to 351 and the bars from 1294 down to 899. Their mean of 1096.5
    // times 27 is 29.6 m, which at 0.395 kg per metre makes 11.7 kg. The blank in the search for
    // bar 2 keeps the mark of bar 27 from matching.
    expectPieces(list, {"R\\1.1 27 8 B500B 21 1294 549", " 11.7 90 90\n", "to R\\1.27 8 B500B 21 899 351", "Total 11.7\n"});
    EXPECT_EQ(list.find("R\\1.2 "), list.npos) << list;

    const std::string table = List("rebar_list", "bars.CSV");
    // The 0.51 kg is for the first and longest bar, so times 27 it gives more than the total of
    // 11.7, which is summed over the real lengths. An ending in capitals gives a table just the
    // same.
    expectPieces(table, {"\r\nMark,Pour,No.,Size,Grade,Shape,Length mm,A,B,C,D,E,Radius,kg each,Total kg,Angles\r\n",
                         "\r\nR\\1.1,,27,8,B500B,21,1294,549,250,549,0,0,40,0.51,11.7,90 90\r\n", "\r\nTotal,,,,,,,,,,,,,,11.7,\r\n"});
}

TEST_F(Lists, TellWhatIsCastTogetherAndItsBars) {
    play({"action ConcreteSlabProperties", "set diaConcreteSlab name BASE", "set diaConcreteSlab profile 300",
          "set diaConcreteSlab position_depth Front", "set diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"",
          "push diaConcreteSlab ok"});
    Create("CreateConcreteSlab", "", {"0,0,0", "6000,0,0", "6000,4000,0", "0,4000,0", "0,0,0"});
    play({"action ConcretePanelProperties", "set diaConcretePanel name WALL", "set diaConcretePanel profile 2500*250",
          "set diaConcretePanel position_depth Front", "set diaConcretePanel optionmenu_cast_unit_type \"Cast in place\"",
          "push diaConcretePanel ok"});
    Create("CreateConcretePanel", "", {"0,2000,300", "6000,2000,300", "6000,2000,300"});
    play({"action RebarGroupProperties", "set rebar_group txtFldSize 12", "set rebar_group txtFldGrade B500B",
          "set rebar_group optMnuRebarMethod number", "set rebar_group txtFldNumberOfBars 30", "push rebar_group ok"});
    Create("CreateRebarGroup", "3000 100 150", {"0,0,50", "0,4000,50", "0,4000,50", "0,0,50", "6000,0,50"});
    play({"action NumberModified"});
    // As long as pours are switched off the list can't have figures, and tells the menu path where
    // they are switched on instead.
    expectPieces(List("pour_list", "off.txt"), {"Modeling > Pours > Pours and pour breaks"});

    play({"answer \"Enable pours and pour breaks\" 1", "option main_menu pours_and_pour_breaks 1"});
    Create("CreatePourBreak", "0 0 150", {"3000,0,300", "3000,4000,300"});
    const std::string pours = squeezed(List("pour_list", "on.txt"));
    // The break at x = 3000 halves everything. Slab and wall are 7.2 and 3.75 m3, so one pour has
    // 5.475 m3 and, at 2500 kg per m3, 13687.5 kg. The 12.00 is the plan area of 3 by 4 m, and the
    // top at +2.800 is 300 of slab plus 2500 of wall. The 30 bars divide into 15 and 15.
    expectPieces(pours, {"\n1 0 C25/30 +2.800 +0.000 12.00 5.475 13687.5 BASE, WALL\n", "\n2 0 C25/30 ", "\n1 Bars: 15 12 B500B 52.6\n",
                         "\n2 Bars: 15 12 B500B 52.6\n"});
    expectPieces(squeezed(List("rebar_list", "bars.txt")), {"\nR\\1 1 15 12 ", "\nR\\1 2 15 12 "});
    play({"action RebarGroupProperties", "set rebar_group optmnuRebarGroupType Tapered", "push rebar_group ok"});
    Create("CreateRebarGroup", "3000 100 150", {"0,0,50", "0,4000,50", "0,4000,50", "6000,0,50", "6000,3000,50", "6000,3000,50"});
    play({"action NumberModified"});
    // The tapered bars are numbered on through the break: 1 to 15 are in pour 2, and pour 1 goes
    // on with 16. Each pour therefore begins a row of its own with the number of its first bar.
    expectPieces(squeezed(List("rebar_list", "tapered.txt")), {"\nR\\2.1 2 15 12 ", "\nto R\\2.15 2 12 ", "\nR\\2.16 1 15 12 "});
    const auto parts = [] { return productmodel::Structural().ObjectIds(DB_PART).size(); };
    const size_t before = parts();
    Create("CreateConcretePanel", "", {"0,9000,300", "6000,9000,300", "6000,9000,300"});
    List("pour_list", "more.txt");
    // One Undo has to take back the wall. If writing the list had added a step of its own, that
    // step would be undone instead and the count would be one too high.
    play({"action Undo"});
    EXPECT_EQ(parts(), before) << "the list has made the pour of the wall, which the user didn't";
    play({"answer \"Disable pours\" 1", "option main_menu pours_and_pour_breaks 0"});
}

TEST_F(Lists, AreWrittenForSpreadsheetsAsTheirRegionReadsThem) {
    const CommaLocale comma;
    if (!comma) GTEST_SKIP() << "no locale can be made here";
    Create("CreateBeam", "", {"0,0,3000", "5000,0,3000"});
    play({"action NumberModified"});
    // The locale is in force just while the list is written, so that neither the script lines
    // before it nor the tests after it run with a decimal comma.
    setenv("LC_ALL", "comma", 1);
    const std::string table = List("part_list", "parts.csv");
    unsetenv("LC_ALL");
    // With a decimal comma the fields are parted by semicolons, or 441,7 would fall into two of
    // them. The file starts with the UTF-8 byte order mark. The weight is 5 m of HEA300 at 88.3 kg
    // per metre.
    expectPieces(table, {"\xEF\xBB\xBF"
                         "PART LIST;",
                         ";HEA300;S235JR;5000;441,7;441,7\r\n"});
}

TEST_F(Lists, TakeNamesOfAnyLengthToASpreadsheet) {  // a stranger's file may have them
    Create("CreateBeam", "", {"0,0,3000", "5000,0,3000"});
    const std::string name(300'000, '0');
    // The name is put into the template as a quoted text in a field 20 wide, far less than its
    // length. The stream is a temporary, so the file is closed before List() reads it.
    std::ofstream(system / "hall/own.rpt") << R"({"template": 3.0, "width": 80, "rows": [{"content": "PART", "lines": ["{\")" << name
                                           << R"(\":20}{PROFILE:20}"]}]})";
    // The name is all digits, so it is written as a formula, ="000...", which a spreadsheet keeps
    // as text with its zeros. Quotes within the field are doubled, as CSV wants it.
    expectPieces(List("own", "own.csv"), {"\"=\"\"" + name + "\"\"\",HEA300\r\n"});
}

TEST_F(Lists, TellNamesThatNothingHas) {
    Create("CreateBeam", "", {"0,0,3000", "5000,0,3000"});
    // Writes a template with one field and makes a list of it. The second argument is a script
    // line that is played before the push, as an expected message has to be announced first.
    const auto list = [&](const std::string& field, const std::string& before) {
        std::ofstream(system / "hall/own.rpt") << R"({"template": 3.0, "width": 80, "rows": [{"content": "PART", "lines": ["{)" + field +
                                                      R"(:20}"]}]})";
        play({"action CreateReport", "set qz_report_dialog show_report 0", "select qz_report_dialog qz_report_list own", before,
              "push qz_report_dialog create_all", "push qz_report_dialog close"});
    };
    list("WIEGHT", "expect WIEGHT");
    std::remove((system / "hall/own.qzr").c_str());
    // This name is known, only without a value here, so no message is announced. The line that
    // takes the place of expect is a mere remark in the script.
    list("PLANNED_ERECTION", "# an attribute that is empty");
}

TEST_F(Lists, KeepTheirLengthsWhenABayIsTypedIntoTheGrid) {  // and a storey; then one bay is made wider
    const auto modify = [](const std::string& x, const std::string& z) {
        play({"set dia_grid_dialog dia_grid_xcoord \"" + x + '"', "set dia_grid_dialog dia_grid_zcoord \"" + z + '"',
              "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    };
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    // Coordinates are distances from line to line: 0, 5400, 10800, 15800 and 27800 along x, and
    // levels at 0, 3600 and 8600.
    modify("0 2*5400 5000 12000", "0 3600 5000");
    play({"action FitWorkArea", "action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok"});
    Create("CreateBeam", "",
           {"0,0,3600", "5400,0,3600", "10800,0,3600", "15800,0,3600", "15800,0,8600", "27800,0,8600",  // in their bays
            "21800,0,8600", "21800,5000,8600", "0,0,3600", "0,0,8600"});                                // a joist, a post
    const auto lengths = [&](const std::string& file) {
        play({"action NumberModified"});
        return squeezed(List("part_list", file));
    };
    const std::string before = lengths("before.txt");
    expectPieces(before, {" 12000 ", " 5400 ", " 5000 "});
    play({"action SelectAll"});
    modify("0 3*5400 5000 12000", "0 2*3600 5000");
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    // Another bay of 5400 and another storey of 3600 push four of the five parts along. The first
    // beam stays, since the lines at its ends and its level are where they were.
    EXPECT_NE(told().find("Moved: 4. Longer now: 0. Shorter now: 0."), std::string::npos) << told();
    EXPECT_EQ(lengths("after.txt"), before);
    play({"action SelectAll"});
    modify("0 3*5400 5000 13000", "0 2*3600 5000");
    // Only the last bay grows now, from 12000 to 13000. Its beam gets longer, and the joist moves
    // with the middle of the bay, from 6000 to 6500 behind the line before it.
    EXPECT_NE(told().find("Moved: 1. Longer now: 1. Shorter now: 0."), std::string::npos) << told();
    EXPECT_NE(told().find("These have another size now: 1 BEAM: 1000 longer."), std::string::npos) << told();
    EXPECT_EQ(told().find("another distance"), std::string::npos) << told();  // the joist divides its bay as before
    expectPieces(lengths("wider.txt"), {" 13000 "});
}

TEST_F(Lists, NameWhatALateBayAndStoreyHaveDoneToParts) {
    // The second grid starts at 16000. The origin in the dialog goes back to 0 afterwards, so that
    // the change to the first grid below doesn't shift it there.
    play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
          "set dia_grid_dialog dia_grid_xcoord \"0 6000\"", "set dia_grid_dialog dia_grid_zcoord \"0 3000\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "action FitWorkArea", "action PartProperties",
          "set part_attrib name TABLE", "push part_attrib ok", "set dia_grid_dialog dia_grid_x0 16000", "push dia_grid_dialog grid_create",
          "set dia_grid_dialog dia_grid_x0 0"});  // of a wing
    Create("CreateBeam", "", {"2400,0,1200", "3600,0,1200", "2500,0,0", "2500,0,1200", "3500,0,0", "3500,0,1200"});
    play({"action ContourPlateProperties", "set contour_plate_dialog name PANEL", "push contour_plate_dialog ok"});
    Create("CreateContourPlate", "", {"0,0,0", "0,1000,0", "0,1000,3000", "0,0,3000", "0,0,0"});
    play({"action PartProperties", "set part_attrib name COMB", "set part_attrib profile HEA300", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,500,0", "6000,500,0"});
    Create("CutWithPolygon", "5000 500 0",
           {"200,500,0", "1200,500,0", "1500,600,0", "2700,600,0", "3000,500,0", "4200,500,0", "4500,600,0", "5800,600,0", "5800,900,0",
            "200,900,0", "200,500,0"});
    play({"action PartProperties", "set part_attrib name BENT", "push part_attrib ok"});
    Create("CreatePolybeam", "", {"0,2000,0", "3000,2000,500", "6000,2000,0", "6000,2000,0"});
    // Everything is unselected and one line of the first grid is picked, so that the new
    // coordinates go to this grid and not to that of the wing.
    play({"action UnselectAll", "pick \"View_01 window_1\" 6000 -1500 0", "set dia_grid_dialog dia_grid_xcoord \"0 6600\"",
          "set dia_grid_dialog dia_grid_zcoord \"0 3300\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    // The panel spans the storey and grows with it from 3000 to 3300. The table stands between the
    // lines, so its distances change.
    EXPECT_NE(told.find("These have another size now: 1 PANEL: 300 longer."), std::string::npos) << told;
    EXPECT_NE(told.find("another distance from their nearest line now: TABLE "), std::string::npos) << told;
    EXPECT_NE(told.find("teeth along the edges of these have another size: 1 COMB: "), std::string::npos) << told;
    // A leg goes 3000 along and 500 up, 3041.4 mm, and with 3300 along 3337.7. That is 296.3 more
    // for one leg and 592.6 for both.
    EXPECT_NE(told.find("1 BENT: 592"), std::string::npos) << "both legs: " << told;
}

TEST_F(Lists, TellWhatIsOnSelectedParts) {
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 4000", "push column_attrib ok"});
    Create("CreateColumn", "", {"0,0"});
    play({"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,3000", "5000,0,3000"});
    play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
          "action NumberModified"});
    // Picks one part and compares the list of all with the list of the selection. They have to be
    // equal, as the model has a single connection and both of its parts lead to it. The files are
    // removed at the end, since the bolt list is asked for twice under the same name.
    const auto expectFor = [&](const std::string& name, const std::string& part, const std::string& piece) {
        play({"action UnselectAll", "pick \"View_01 window_1\" " + part});
        const std::string all = List(name, name + ".txt");
        EXPECT_EQ(List(name, "of_part.txt", "create_selected"), all);
        expectPieces(all, {piece});
        for (const std::string& file : {name, std::string("of_part")}) std::remove((system / ("hall/" + file + ".txt")).c_str());
    };
    expectFor("bolt_list", "0 0 1000", "Bolt    4017-8.8            20");
    expectFor("bolt_list", "4000 0 3000", "Bolt    4017-8.8            20");
    expectFor("weld_list", "4000 0 3000", "Fillet");
    expectFor("connection_list", "4000 0 3000", "End plate                         1");
    // The grade 8.8 is written as a text formula, so that a spreadsheet can't take it for a number
    // or a date.
    expectPieces(List("bolt_list", "bolts.csv"),
                 {"\r\nBolt,4017-8.8,20,55,\"=\"\"8.8\"\"\",Site,4,0.85\r\n", "\r\nNut,4032,20,,,Site,4,0.26\r\n"});
}

TEST_F(Lists, HaveRoomForAThousandOfAKind) {
    Create("CreateColumn", "", {"0,0"});
    Create("\"Detail 1101\"", "195 0 2000", {"0,0,0"});
    // One column and 999 copies make a thousand of everything that occurs once, and four thousand
    // of what occurs four times.
    play({"action SelectAll", "action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy 1000", "set Copy no_of_copies 999",
          "answer \"Objects outside\" 2", "push Copy dia_copy_apply", "push Copy dia_copy_ok", "action NumberModified"});
    for (const char* name : {"assembly_list", "bolt_list", "connection_list", "material_list", "part_list", "surface_finish_list",
                             "transport_list", "weld_list"}) {
        const std::string list = List(name, std::string(name) + ".txt");
        // The count has to stand complete between blanks. A run of ## would show a figure that
        // didn't fit its column.
        EXPECT_TRUE(std::regex_search(list, std::regex(" [14]000 "))) << name << '\n' << list;
        EXPECT_EQ(list.find("##"), list.npos) << name << '\n' << list;
    }
}

TEST_F(Lists, CountAssembliesWhoseMainPartIsSelected) {  // the end plate of a tie lies in the rectangle round the frame before it
    play({"action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3600", "push column_attrib ok"});
    Create("CreateColumn", "", {"0,0", "0,5000"});
    play({"action PartProperties", "set part_attrib name TIE", "set part_attrib profile HEA140", "push part_attrib ok"});
    Create("CreateBeam", "", {"0,0,3000", "0,5000,3000"});
    // The rectangle in plan reaches from -1000 to 1000 and so holds the first column and the near
    // end plate of the tie, but not the tie itself, which runs on to 5000. The lot may get the
    // column only.
    play({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
          "action NumberModified", "action Lots", "set lot_attrib lot_number 1", "set lot_attrib lot_name One",
          "set lot_attrib lot_max_weight 24000", "push lot_attrib insert", "push lot_attrib apply", "push lot_attrib fill", "plan",
          "drag \"View_02 window_1\" -1000 -1000 1000 1000", "select lotting lot_list 1", "push lotting apply", "push lotting cancel",
          "push lot_attrib cancel"});
    expectPieces(squeezed(List("transport_list", "transport.txt")), {"\n1 One A\\1 1 COLUMN ", "\nIn no lot A\\2 1 TIE "});
    // Tells for the current selection whether the list has the column and whether it has the tie,
    // in this order.
    const auto listed = [&](const std::string& file) {
        const std::string list = List("assembly_list", file, "create_selected");
        return std::pair(list.find("COLUMN") != list.npos, list.find("TIE") != list.npos);
    };
    EXPECT_EQ(listed("frame.txt"), std::pair(true, false));
    // Now the rectangle reaches to 6000 and takes in the tie from end to end, so its assembly is
    // listed as well.
    play({"drag \"View_02 window_1\" -1000 -1000 1000 6000"});
    EXPECT_EQ(listed("both.txt"), std::pair(true, true));
    play({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back())});
    EXPECT_EQ(listed("plate.txt"), std::pair(false, true)) << "who picks a plate wants its assembly";
}
