/*
 * Runs script lines inside the test process with the settings switched to feet and inches, then
 * compares what dialogs, lists and marks show with what the model stores in millimetres. The
 * fixture sets the switches before each test and takes them back afterwards, since options and
 * unit settings are shared by the whole process. Some tests change a unit halfway, to see that the
 * same stored value is read rightly in both systems. Expected numbers are mostly written as inches
 * times 25.4.
 */
#include <array>

#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "commands/model/model_view.h"
#include "components/played_application.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "plana/contents.h"
#include "plana/drawings.h"
#include "reports/content/report_run.h"
#include "shell/startup/appl_script.h"

// A detailer works in feet, inches and fractions; what is stored are millimetres, and a colleague reads them in millimetres.

namespace drive = fenestra::drive;

namespace {

constexpr double inch = 25.4;

class FeetAndInches : public ModelView {
protected:
    // The destructor has to undo this, because the settings outlive the fixture and later tests
    // would otherwise start in inches.
    FeetAndInches() { SetImperial(true); }
    ~FeetAndInches() override { SetImperial(false); }

    // Options and input units are switched together. It can be called in the middle of a test,
    // also while a dialog is open. The unit of output weights is not among them.
    static void SetImperial(bool isOn) {
        for (const char* option : {"QZ_IMPERIAL", "QZ_IMPERIAL_INPUT"}) optOptions_c::Get().SetBool(option, isOn);
        untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", isOn ? 1005 : 1000);
        untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_DIMENSION", isOn ? 1406 : 1400);
    }
    // A refused line is reported with its text, and the lines after it are still run.
    static void Play(std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    }
};

}  // namespace

TEST_F(FeetAndInches, ANewPlateBeginsWithAThicknessThatOneCanBuy) {
    Play({"action PartProperties", "push part_attrib select_prof", "set diaSelectProfileDialog txtFldFilterString *",
          "push diaSelectProfileDialog butFilter", "tree diaSelectProfileDialog treeProfileControl select \"Plate profiles/PL\""});
    // The thickness must come as a fraction of an inch, not as a converted round number of
    // millimetres.
    EXPECT_EQ(drive::Text("diaSelectProfileDialog", "txtFldProfileName"), "PL3/4\"");
}

TEST_F(FeetAndInches, TypedLengthsAreWhatTheySay) {
    // A space before a fraction doesn't begin a new distance: 12'-6 1/2" is 150.5 inches.
    // 10-6-3/4" is 126.75, taken twice, so the lines stand at 0, 150.5, 277.25 and 404. The answer
    // is given before the push that raises the question.
    Play({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 12'-6 1/2\\\" 2*10-6-3/4\"",
          "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    std::vector<double> lines;
    for (const auto& line : model::objects::LinesOf(read<db_grid_s>(all(DB_RASTER).front())))
        if (line.axis == 0) lines.push_back(line.coordinate / inch);
    // This must end the test on a wrong count, for the loop below reads an array of four by the
    // same index.
    ASSERT_EQ(lines.size(), 4u);
    for (size_t i = 0; i < lines.size(); ++i) EXPECT_NEAR(lines[i], (std::array{0.0, 150.5, 277.25, 404.0})[i], 1e-6);

    // The profile is stored as 1.5 * 25.4 = 38.1 by 5.0625 * 25.4 = 128.5875. The minus before
    // 1'-0 1/16" holds for feet and inches alike, giving -12.0625 inches.
    Play({"action PartProperties", "set part_attrib profile PL1-1/2*5-1/16", "set part_attrib dx1 \"-1'-0 1/16\\\"\"",
          "push part_attrib ok", "action CreateBeam", "keyin 0,6\"", "keyin 20'-6\",6\"", "action Interrupt"});
    const auto beam = read<db_part_s>(all(DB_PART).front());
    EXPECT_EQ(beam.profile, "PL38.1*128.5875");
    EXPECT_NEAR(beam.place.d1[0], -12.0625 * inch, 1e-9);
    const auto axis = library().GetAxisPoints(beam.id);
    // 20'-6" is 246 inches.
    EXPECT_NEAR(axis[1].x, 246 * inch, 1e-9);
    EXPECT_NEAR(axis[1].y, 6 * inch, 1e-9);
}

TEST_F(FeetAndInches, ScriptsPickAtPlacesThatAreWrittenSo) {
    // The pick lies at 114 inches on a beam of 240. If it missed the beam, nothing would be
    // selected and DeleteSelected would leave the part there.
    Play({"action PartProperties", "push part_attrib ok", "action CreateBeam", "keyin 0,0", "keyin 20',0", "action Interrupt",
          "pick \"View_01 window_1\" 9'-6\\\" 0 0", "action DeleteSelected"});
    EXPECT_TRUE(all(DB_PART).empty());
}

TEST_F(FeetAndInches, ConnectionsDrillASixteenthWiderAndWeldAQuarter) {
    db_part_s steel;
    steel.material = "S235JR";
    steel.profile = "HEA300";
    const int column = library().CreateBeam(steel, {0, 0, 0}, {0, 0, 4000});
    steel.profile = "IPE400";
    const int beam = library().CreateBeam(steel, {0, 0, 2000}, {3000, 0, 2000});
    db_joint_c_tag joint;
    joint.joint_no = 101;
    ASSERT_GT(library().InsertComponent(joint, column, {beam}, {}), 0);
    const auto bolts = read<db_bolt_s>(all(DB_SCREW).at(0));
    // A sixteenth of an inch is 1.5875 mm, a quarter for the weld 6.35 mm. Steel and profiles are
    // metric here, so only the unit settings can bring in these values.
    EXPECT_NEAR(bolts.hole - bolts.size, inch / 16, 1e-6);
    EXPECT_NEAR(read<db_weld_s>(all(DB_WELDING).at(0)).seams[0].size, inch / 4, 1e-6);
    rpc_CloseAllConnections();
}

TEST_F(FeetAndInches, MaterialListsNameProfilesAsReportsDo) {
    Play({"action PartProperties", "set part_attrib profile L4X4X3/8", "push part_attrib ok", "action CreateBeam", "keyin 0,0",
          "keyin 8',0", "action Interrupt", "action NumberModified", "action CreateMISList", "set mis_attrib list_file list"});
    // Type 1 writes the shape and its dimensions as two fields, type 4 the name as one. The first
    // entry spells out std::tuple so that the second can take its type from it.
    for (const auto& [type, file, name] : {std::tuple("1", "list.kss", ",L,4X4X3/8,"), {"4", "list", ",L4X4X3/8,"}}) {
        EXPECT_TRUE(vgRunScriptLine((std::string("set mis_attrib MIS_type ") + type).c_str(), nullptr));
        Play({"push mis_attrib create_all"});
        const std::string path = db_get_project_directory_name() + "/" + file;
        // A file that is missing is read as empty text and so fails the check.
        EXPECT_PRED_FORMAT2(testing::IsSubstring, name, tools::LoadFile(path).value_or(""));
    }
    Play({"push mis_attrib close"});
}

TEST_F(FeetAndInches, BoltsKeepTheSizeOfTheCatalog) {
    constexpr const char* bolts = "screw_attrib";
    // The size is changed to M16 after saving and then cancelled, so that a later M20 can only
    // come from the saved file.
    Play({"action BoltProperties", "set screw_attrib sp_standard 7990", "set screw_attrib sp_size M20",
          "set screw_attrib sp_distx \"3 2*2 1/2\"", "set screw_attrib saveas_file ours", "push screw_attrib save_as",
          "set screw_attrib sp_size M16", "push screw_attrib cancel"});
    // The same saved file is read under both settings. The distances are converted, 3" to 76.2 and
    // 2 1/2" to 63.5, while the bolt size stays 20 and only its way of writing changes.
    for (const bool isImperial : {false, true}) {
        SetImperial(isImperial);
        Play({"action BoltProperties", "set screw_attrib get_menu ours", "push screw_attrib load"});
        EXPECT_EQ(drive::Text(bolts, "sp_size"), isImperial ? "M20" : "20");
        EXPECT_EQ(drive::Text(bolts, "sp_distx"), isImperial ? "3\" 2*2 1/2\"" : "76.2 2*63.5");
        Play({"push screw_attrib cancel"});
    }
}

TEST_F(FeetAndInches, AMetricJobHasListsInMillimetres) {
    // Only the length unit goes back to millimetres, the imperial options stay on; the list must
    // follow the length unit and take 70 as millimetres.
    untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", 1000);
    Play({"action BoltProperties", "set screw_attrib sp_distx \"70 2*80\""});
    EXPECT_EQ(drive::Text("screw_attrib", "sp_distx"), "70 2*80");
    untGetUnitSettings().OnUnitOption("QZ_UNIT_INPUT_LENGTH", 1002);
    std::string tooLong = "1.2 1.3";  // in metres; in millimetres each takes more room
    while (tooLong.size() < 76) tooLong += " 1.2 1.3";
    ASSERT_TRUE(drive::Type("screw_attrib", "sp_distx", tooLong));
    EXPECT_EQ(drive::Text("screw_attrib", "sp_distx"), "70 2*80") << "cut, the new one would end elsewhere";
    Play({"push screw_attrib cancel"});
}

TEST_F(FeetAndInches, ListsTellLongBoltsAsTheFirmWants) {
    db_part_s block;
    block.profile = "PL400";
    block.material = "S235JR";
    const int part = library().CreatePlate(block, {{0, 0, 0}, {500, 0, 0}, {500, 500, 0}, {0, 500, 0}});
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.distX = "100";
    bolts.cutLength = 1000;
    bolts.up = {0, 0, 1};
    ASSERT_GT(library().CreateBolts(bolts, {part}, {100, 100, 0}, {300, 100, 0}), 0);
    // Each call runs the report anew, which the test needs because the option changes between the
    // calls.
    const auto list = [] {
        EXPECT_TRUE(qzRunReportTemplate("bolt_list", "./bolts.qzr", false)) << qzGetReportFailure();
        return tools::LoadFile(qzResolveReportPath("./bolts.qzr")).value_or("");
    };
    // The plate is 400 mm thick, about 15.7 inches, so a bolt through it is longer than a foot and
    // its length begins with 1'-.
    EXPECT_NE(list().find("1'-"), std::string::npos) << list();
    optOptions_c::Get().SetBool("QZR_BOLT_LENGTH_USE_ONLY_INCHES", true);
    EXPECT_EQ(list().find("1'-"), std::string::npos) << list();
    // Set back by hand, as the fixture doesn't know this option.
    optOptions_c::Get().SetBool("QZR_BOLT_LENGTH_USE_ONLY_INCHES", false);
}

TEST_F(FeetAndInches, ListsTellMetricBoltsByTheirName) {
    db_part_s block;
    block.profile = "PL40";
    block.material = "S235JR";
    const int part = library().CreatePlate(block, {{0, 0, 0}, {500, 0, 0}, {500, 500, 0}, {0, 500, 0}});
    // 0.75 * 25.4 = 19.05 mm must be told as 3/4", the metric sizes with their M. Ten times the
    // size as y puts the rows at 160, 270 and 190.5, apart from each other.
    for (const double size : {16.0, 27.0, 0.75 * inch}) {
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = size;
        bolts.distX = "100";
        bolts.up = {0, 0, 1};
        ASSERT_GT(library().CreateBolts(bolts, {part}, {100, 10 * size, 0}, {300, 10 * size, 0}), 0);
    }
    EXPECT_TRUE(qzRunReportTemplate("bolt_list", "./bolts.qzr", false)) << qzGetReportFailure();
    const std::string list = tools::LoadFile(qzResolveReportPath("./bolts.qzr")).value_or("");
    for (const char* size : {" M16 ", " M27 ", " 3/4\" "}) EXPECT_NE(list.find(size), std::string::npos) << size << '\n' << list;
}

TEST_F(FeetAndInches, StrandsAreUnbondedForWhatIsTyped) {
    constexpr char strands[] = "rebar_strand_pattern", table[] = "diaUnbondingTable";
    Play({"action StrandProperties", "push rebar_strand_pattern add"});
    ASSERT_TRUE(drive::EditCell(strands, table, 1, "ColFromStart", "2'")) << drive::Dump(strands);
    EXPECT_NE(drive::Dump(strands).find("2' | 0\""), std::string::npos) << drive::Dump(strands);
    // The units change while the dialog is open, so the typed 2' must turn up as 2 * 304.8 =
    // 609.6.
    SetImperial(false);
    Play({"push rebar_strand_pattern apply"});
    EXPECT_NE(drive::Dump(strands).find("609.6"), std::string::npos) << drive::Dump(strands);
    Play({"push rebar_strand_pattern cancel"});
}

TEST_F(FeetAndInches, MarksTellPounds) {
    untGetUnitSettings().OnUnitOption("QZ_UNIT_OUTPUT_WEIGHT", 10303);
    Play({"action CreateBeam", "keyin 0,0", "keyin 20',0", "action Interrupt", "action NumberModified", "action SelectAll",
          "action CreateSinglePartDrawings", "action DrawingList", "activate Drawing_selection dia_draw_select_list 1"});
    // Taken only after the activate line above has opened the drawing.
    auto& drawing = *drawings::Drawings_i::Get();
    drMarkElement_s weight;
    weight.kind = 16;
    weight.name = "WEIGHT";
    const int beam = all(DB_PART).front();
    const std::string told = drawings::plainText(drawing.StoreText(0, drawing.BuildMarkContent({weight})), {beam, 0, 0, {}});
    double kilograms = 0;
    ASSERT_TRUE(drawing.GetReportProperty("WEIGHT", beam, kilograms));
    // The property comes in kilograms and a kilogram is 2.20462 pounds. A text without a number
    // counts as 0 and fails against the weight of a real beam.
    EXPECT_NEAR(tools::ReadNumber(told).value_or(0), kilograms * 2.20462, 0.01) << told;
    Play({"action CloseDrawing"});
    // SetImperial leaves the weight unit alone, so it is put back here.
    untGetUnitSettings().OnUnitOption("QZ_UNIT_OUTPUT_WEIGHT", 10300);
}
