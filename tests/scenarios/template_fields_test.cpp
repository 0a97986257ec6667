// What is typed in dialogs, and what reports say of it.

#include <gtest/gtest.h>

#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/object/definitions/definition_store.h"
#include "dialogs/parts/part_values.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using namespace std::chrono_literals;

namespace {

// Runs one script line without a listener for its messages. A line that fails is reported with its
// own text, and since this is EXPECT and not ASSERT, the lines after it are still played.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
// Plays the lines in the order given, through the overload above. Braces around two literals
// choose this overload, since C++ prefers an initializer_list here to building one string from two
// pointers.
void play(std::initializer_list<std::string> lines) {
    for (const std::string& line : lines) play(line);
}

// Gives each test a new model and puts the values of the part dialogs back afterwards. Those
// values outlive a test, so without this a profile or name typed in one test would turn up in the
// parts of the next.
class TemplateFields : public testing::Test {
protected:
    TemplateFields() {
        // Copied before the new model is made, so that the state put back is the one from before
        // the test touched anything.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
    }
    ~TemplateFields() override {
        // Copies are matched to dialogs by position alone, so this relies on dia_part_dialogs()
        // giving the same dialogs in the same order as in the constructor.
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    // Of a template with these rows, in the folder of the model
    static std::string Report(const std::string& rows, const std::vector<std::string>& complaints = {}) {
        // Removing the old result has a second use: if the report isn't made this time, the file
        // is missing and the text comes back empty, instead of being that of an earlier call in
        // the same test.
        tool_remove_file(db_get_project_directory_name() + "/a_fields.qzr");  // nothing is asked then
        // The rows are pasted into the JSON as they are, so several of them have to come already
        // joined by commas. The template has to be on disk before the dialog is opened and asked
        // for it by name.
        EXPECT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/a_fields.rpt",
                                    R"({"template": 3.0, "width": 200, "rows": [)" + rows + "]}"));
        play({"action CreateReport", "select qz_report_dialog qz_report_list a_fields"});
        // Complaints are announced ahead of the push that brings them about. A test that names
        // none therefore plays no "expect" line at all.
        for (const std::string& complaint : complaints) play("expect " + complaint);
        play({"push qz_report_dialog create_all", "close qz_report", "push qz_report_dialog close"});
        // A report that can't be read becomes an empty string, so the comparison in the test fails
        // with both texts shown instead of an exception.
        return tools::LoadFile(db_get_project_directory_name() + "/a_fields.qzr").value_or("");
    }
    // One row of a template with one line in it, sorted by ID so that objects come in a fixed
    // order that tests can compare. Nothing is escaped: a quotation mark within the line ends the
    // JSON string, which TellWhatWasTyped uses to put several lines in one row.
    static std::string Row(const std::string& content, const std::string& line) {
        return R"({"content": ")" + content + R"(", "sort": ["ID"], "lines": [")" + line + R"("]})";
    }

    // Declared before the saved values, so it is built first and destroyed last, and it still
    // exists while the destructor above puts the values back.
    System system;
    std::vector<dia_part_attr_t> applied;
};

// Ties a field of a dialog to the field of a template that has to tell its value. The content is
// the kind of object the row is about, and entries with the same content end up in one row.
struct Typed_s {
    const char *dialog, *field, *value;
    const char *content, *name;  // of a template
    // Null means that the report repeats the typed text. If set, it also makes the template ask
    // for one decimal, so the text here needs one: 20 typed for the bolt size is told as 20.0.
    const char* told = nullptr;  // where it is more than what was typed
};

// Values differ within a dialog wherever possible, so that two swapped fields are noticed. Most
// are told as typed, but the hole diameter is a sum: size 20 and tolerance 3 give 23.0. An entry
// added here is typed, reported and checked without further code, provided that the objects made
// in the test include its content.
constexpr Typed_s fields[] = {
    {"dia_project_dialog", "pd_projectno", "P-77", "PROJECT", "NUMBER"},
    {"dia_project_dialog", "Text_324", "Mill", "PROJECT", "NAME"},
    {"dia_project_dialog", "pd_projectno_1", "Smith", "PROJECT", "BUILDER"},
    {"dia_project_dialog", "pd_projectno_2", "Hall 3", "PROJECT", "OBJECT"},
    {"dia_project_dialog", "pd_projectno_3", "High St 1", "PROJECT", "ADDRESS"},
    {"dia_project_dialog", "pd_projectno_4", "Jones", "PROJECT", "DESIGNER"},
    {"dia_project_dialog", "pd_projectno_5", "1.2.2027", "PROJECT", "DATE_START"},
    {"dia_project_dialog", "pd_projectno_6", "3.4.2027", "PROJECT", "DATE_END"},
    {"dia_project_dialog", "pd_projectno_7", "first", "PROJECT", "INFO1"},
    {"dia_project_dialog", "pd_projectno_8", "second", "PROJECT", "INFO2"},
    {"dia_project_dialog", "DescriptionText", "Roof only", "PROJECT", "DESCRIPTION"},

    {"part_attrib", "part_number_prefix", "PP", "PART", "PART_PREFIX"},
    {"part_attrib", "part_number_start_no", "21", "PART", "PART_START_NUMBER"},
    {"part_attrib", "assembly_number_prefix", "AA", "PART", "ASSEMBLY_PREFIX"},
    {"part_attrib", "assembly_number_start_no", "31", "PART", "ASSEMBLY_START_NUMBER"},
    {"part_attrib", "name", "RAFTER", "PART", "NAME"},
    {"part_attrib", "profile", "IPE240", "PART", "PROFILE"},
    {"part_attrib", "material", "S355JR", "PART", "MATERIAL"},
    {"part_attrib", "finish", "galvanised", "PART", "FINISH"},
    {"part_attrib", "part_group", "7", "PART", "CLASS_ATTR"},
    {"part_attrib", "WarpingAngle2", "4", "PART", "TWIST", "4.0"},

    {"screw_attrib", "sp_standard", "4014-8.8", "BOLT", "STANDARD"},
    {"screw_attrib", "sp_size", "20", "BOLT", "DIAMETER", "20.0"},
    {"screw_attrib", "sp_assemblytype", "Workshop", "BOLT", "SITE_WORKSHOP"},
    {"screw_attrib", "sp_extralen", "15", "BOLT", "EXTRA_LENGTH", "15.0"},
    {"screw_attrib", "sp_tolerance", "3", "BOLT", "SCREW_HOLE_DIAMETER", "23.0"},

    {"welding_attrib", "grSizePrefix", "a", "WELD", "WELD_SIZE_PREFIX_ABOVE"},
    {"welding_attrib", "Optionmenu", "Fillet", "WELD", "TYPE1"},
    {"welding_attrib", "txtFldSize", "7", "WELD", "SIZE1", "7.0"},
    {"welding_attrib", "Text_347", "45", "WELD", "ANGLE1", "45.0"},
    {"welding_attrib", "Optionmenu_1", "Convex", "WELD", "FILLTYPE1"},
    {"welding_attrib", "Optionmenu_348", "Chip", "WELD", "FINISH1"},
    {"welding_attrib", "RootFace", "1.5", "WELD", "ROOT_FACE_THICKNESS", "1.5"},
    {"welding_attrib", "EffectiveThroat", "5.5", "WELD", "WELD_EFFECTIVE_THROAT", "5.5"},
    {"welding_attrib", "RootOpening", "2.5", "WELD", "WELD_ROOT_OPENING", "2.5"},
    {"welding_attrib", "grSizePrefix2", "z", "WELD", "WELD_SIZE_PREFIX_BELOW"},
    {"welding_attrib", "Optionmenu_394", "Fillet", "WELD", "TYPE2"},
    {"welding_attrib", "txtFldSize2", "4", "WELD", "SIZE2", "4.0"},
    {"welding_attrib", "Optionmenu_399", "Flush", "WELD", "FILLTYPE2"},
    {"welding_attrib", "Optionmenu_397", "Grind", "WELD", "FINISH2"},
    {"welding_attrib", "Optionmenu_424", "Around", "WELD", "WELD_EDGE_AROUND"},
    {"welding_attrib", "Optionmenu_422", "Site", "WELD", "ASSEMBLYTYPE"},
    {"welding_attrib", "Optionmenu_8424", "Staggered intermittent", "WELD", "WELD_INTERMITTENT_TYPE"},
    {"welding_attrib", "optMnuNDTInspection", "B", "WELD", "WELD_NDT_INSPECTION"},
    {"welding_attrib", "w_electrode_classification", "E70XX", "WELD", "WELD_ELECTRODE_CLASSIFICATION"},
    {"welding_attrib", "electrode_strength", "482", "WELD", "WELD_ELECTRODE_STRENGTH"},
    {"welding_attrib", "welding_process_type", "SAW", "WELD", "WELD_PROCESS_TYPE"},
    {"welding_attrib", "Text_352", "see WPS 4", "WELD", "TEXT"},
};

}  // namespace

// Types the whole table into four dialogs, makes objects from them, and looks for one line of the
// report for each entry. Lines are labelled with content and name, so a value that shows up under
// the wrong field doesn't count.
TEST_F(TemplateFields, TellWhatWasTyped) {
    play({"action ProjectProperties", "action PartProperties", "action BoltProperties", "action WeldProperties"});
    std::map<std::string, std::string> lines;
    std::set<std::string> expected;
    for (const auto& [dialog, field, value, content, name, told] : fields) {
        play("set " + std::string(dialog) + ' ' + field + " \"" + value + '"');
        // Lines of one content are joined by a closing quote, a comma and an opening quote, which
        // Row completes at both ends. Two entries give PART NAME: {NAME}", "PART PROFILE:
        // {PROFILE}, which is two strings in the JSON list.
        lines[content] +=
            (lines[content].empty() ? "" : "\", \"") + std::string(content) + ' ' + name + ": {" + name + (told ? ":.1}" : "}");
        // The same label as in the template, followed by the value: the tolerance gives "BOLT
        // SCREW_HOLE_DIAMETER: 23.0".
        expected.insert(std::string(content) + ' ' + name + ": " + (told ? told : value));
    }
    // The dialogs are confirmed before anything is created, because new objects take the values
    // that were applied, not those that merely stand in an open dialog.
    play({"push dia_project_dialog ok", "push part_attrib ok", "push screw_attrib ok", "push welding_attrib ok"});
    // Two beams, since the weld below needs a main and a second part. The bolts go through the
    // first one alone.
    play({"run acmd_create_part_by_two_points beam pos#0:0:0;3000:0:0",
          "run acmd_create_part_by_two_points beam pos#1000:0:300;1000:0:3000"});
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    std::string rows;
    // The map is ordered by content, so the rows are BOLT, PART, PROJECT and WELD. The comma goes
    // in front of each row but the first.
    for (const auto& [content, text] : lines) rows += (rows.empty() ? "" : ",") + Row(content, text);
    play("run acmd_create_bolt \"\" obj#" + std::to_string(beams[0]) + " pos#400:0:0 pos#600:0:0");
    play("run acmd_create_welding \"\" obj#" + std::to_string(beams[0]) + " obj#" + std::to_string(beams[1]));
    play("action NumberModified");
    std::istringstream report(Report(rows));
    // A set, because both beams print the same lines and the order doesn't matter here. Trimming
    // drops blanks around a line that would spoil the exact match.
    std::set<std::string> told;
    for (std::string line; std::getline(report, line);) told.insert(std::string(tools::Trimmed(line)));
    for (const std::string& line : expected) EXPECT_TRUE(told.contains(line)) << line;
}

TEST_F(TemplateFields, TellPhasesStrandsTreatmentsAndTasks) {
    // The text for the task starts with a quotation mark that it doesn't close: the lines below
    // add the rest of the path and then the closing mark. The path needs quoting because it has
    // blanks in it.
    const std::string pick = "pick \"View_01 window_1\" 3000 -150 3000", task = "\"All tasks/Task 1",
                      begin = "/Properties/Planned start date: ";
    // The new phase is row 2 of the table, and it is made the current one before the beam is
    // created. That is why the beam reports phase 2 with its name and comment.
    play({"action PhaseManager", "push diaPhaseManager butAddPhase", "cell diaPhaseManager tablePhases 2 colPhaseName Roof",
          "cell diaPhaseManager tablePhases 2 colUA1 \"second crane\"", "select diaPhaseManager tablePhases 2",
          "push diaPhaseManager butSetCurrentPhase", "push diaPhaseManager butOk"});
    // A beam 7 m long with a section of 600 by 300 mm. Its surface is 2 * (0.6 + 0.3) * 7 = 12.6
    // m2 along the sides and 2 * 0.18 = 0.36 m2 at the ends, together the 12.96 expected below.
    play({"action ConcreteBeamProperties", "set diaConcreteBeam profile 600*300", "push diaConcreteBeam ok", "action CreateConcreteBeam",
          "keyin 0,0,3000", "keyin 7000,0,3000", "action Interrupt"});
    // Three points place three strands; the last is keyed in twice to end the list and adds no
    // fourth. The two points after that are the start and the end along the beam. Strands 1 and 3
    // are unbonded for 500 mm from the start, which the report gives as "1 3" and 500.
    play({"action StrandProperties", "set rebar_strand_pattern txtFldPullForce 77.7", "tab rebar_strand_pattern UnbondingTab",
          "push rebar_strand_pattern add", "cell rebar_strand_pattern diaUnbondingTable 1 ColStrandLocations \"1 3\"",
          "cell rebar_strand_pattern diaUnbondingTable 1 ColFromStart 500", "push rebar_strand_pattern ok", "action CreateStrands", pick,
          "keyin 0,-50,2900", "keyin 0,50,2900", "keyin 0,50,2800", "keyin 0,50,2800", "keyin 0,0,3000", "keyin 7000,0,3000",
          "action Interrupt", "action CreateSurfacingByPart", pick, "action Interrupt"});
    // A branch has to be opened before what lies under it can be selected. Editing replaces the
    // whole label, so the new text repeats the words before the date.
    play({"action TaskBrowser", "action UnselectAll", "push diaTaskBrowser create", "tree diaTaskBrowser model_tree open " + task + '"',
          "tree diaTaskBrowser model_tree open " + task + "/Properties\"", "tree diaTaskBrowser model_tree select " + task + begin + '"',
          "tree diaTaskBrowser model_tree edit " + task + begin + "\" \"Planned start date: 4.1.2027\"", "close diaTaskBrowser"});
    const std::string finish = "{AREA:.2 Area m2} {WEIGHT:.1} {LENGTH_NET:.0}";
    // One row for each content, in the order of the template. The date typed as 4.1.2027 comes
    // back with two digits for day and month.
    EXPECT_EQ(Report(Row("PART", "{PHASE} {PHASE.NAME} {PHASE.COMMENT} {SURFACING_AREA:.2 Area m2} {SURFACING_WEIGHT:.1}") + ',' +
                     Row("STRAND", "{NUMBER} {STRAND_PULL_FORCE:.1} {STRAND_UNBONDED} {STRAND_DEBOND_LEN_START_1}") + ',' +
                     Row("SURFACING", finish) + ',' + Row("TASK", "{NAME} {PLANNED_STARTDATE}")),
              "2 Roof second crane 12.96 0.0\n3 77.7 1 3 500\n12.96 0.0 7002\nTask 1 04.01.2027\n");
}

TEST_F(TemplateFields, TellDatesOfUsersAsDates) {
    // The user's own fields are in a dialog behind "more". It is confirmed first and the part
    // dialog after it, so that the beam created next carries the date.
    play({"action PartProperties", "push part_attrib more", "set beam_1 PLANNED_ERECTION 15.03.2027", "push beam_1 OK_button",
          "push part_attrib ok", "action CreateBeam", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action NumberModified"});
    EXPECT_EQ(Report(Row("PART", "{PLANNED_ERECTION}")), "15.03.2027\n");

    diaObjectDBAttribute_c own;  // by a name that a drawing has, too
    ASSERT_TRUE(diaReadAttributeDefinition("PLANNED_ERECTION", own));
    // A copy of a definition that is known to be a date, written under another name. The new
    // attribute is thereby a date as well, and a plain number stored in it has to be told as one.
    own.name = "DELIVERY";
    ASSERT_TRUE(diaWriteAttributeDefinition(own));
    // Seconds since 1970: 1798070400 is midnight UTC at the start of 24 December 2026, the day
    // expected below.
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) ASSERT_TRUE(models().SetAttribute(part, "DELIVERY", 1798070400));
    EXPECT_EQ(Report(Row("PART", "{DELIVERY}")), "24.12.2026\n");
}

// For an unsaved change the report names the current user, and for a saved one the user in the log
// of the model. To tell the two apart, the test writes another name into the log.
TEST_F(TemplateFields, TellWhoChangedAPartBeforeAndAfterASave) {
    // Renames the selected columns after a pause, so that the change gets a later second than the
    // save before it. Without the pause both could fall in the same second, and the change would
    // not look newer than the save.
    const auto changeIt = [&](const char* name) {
        std::this_thread::sleep_for(1100ms);  // times are kept in seconds
        play({"action SelectAll", "action ColumnProperties", "set column_attrib name " + std::string(name), "push column_attrib modify",
              "push column_attrib cancel"});
    };
    const std::string row = Row("PART", "{NAME} {MODIFIED_BY}"), user = db_get_username();
    play({"action CreateColumn", "keyin 0,0", "action Interrupt", "action acmd_save_model"});
    changeIt("POST");
    EXPECT_EQ(Report(row), "POST " + user + '\n') << "before it is saved";
    play("action acmd_save_model");
    const std::string log = system / "hall/hall.db1.log";
    std::string saves = tools::LoadFile(log).value();
    // Searching from the end finds the latest entry that names the user. The tabs make sure that a
    // whole column matches, and the + 1 leaves the first of them in place.
    saves.replace(saves.rfind('\t' + user + '\t') + 1, user.size(), "Ann from Ulm");
    tools::SaveFile(log, saves);
    EXPECT_EQ(Report(row), "POST Ann from Ulm\n") << "who saved the change";
    changeIt("MAST");
    // Changed again and not saved yet, so the name from the log has to give way to the current
    // user.
    EXPECT_EQ(Report(row), "MAST " + user + '\n');
}

TEST_F(TemplateFields, TellTheRevisionsOfDrawings) {
    // A drawing has to exist and be selected in the list before its revisions can be opened, and
    // the part is numbered before its drawing is made. The text boxes are filled with different
    // words, so that the report shows which box feeds which field: the fourth is the description,
    // the fifth the delivery.
    play({"action CreateColumn", "keyin 0,0", "action Interrupt", "action NumberModified", "action SelectAll",
          "action CreateSinglePartDrawings", "action DrawingList", "select Drawing_selection dia_draw_select_list 1",
          "action DrawingRevisions", "set dia_mod_revh_dialog mod_revh_mark A", "set dia_mod_revh_dialog mod_revh_text1 Ann",
          "set dia_mod_revh_dialog mod_revh_text4 Longer", "set dia_mod_revh_dialog mod_revh_text5 Post",
          "set dia_mod_revh_dialog mod_revh_text6 Two", "set dia_mod_revh_dialog mod_revh_text7 Three", "push dia_mod_revh_dialog add",
          "push dia_mod_revh_dialog close"});
    EXPECT_EQ(Report(Row("DRAWING",
                         "{REVISION.MARK} {REVISION.CREATED_BY} {REVISION.DESCRIPTION} {REVISION.DELIVERY} {REVISION.TEXT2} "
                         "{REVISION.TEXT3}")),
              "A Ann Longer Post Two Three\n");
}

TEST_F(TemplateFields, UnknownNamesAreEmpty) {  // they may even begin like known ones
    play({"run acmd_create_part_by_two_points beam pos#0:0:0;3000:0:0"});
    const std::string beam = std::to_string(productmodel::Structural().ObjectIds(DB_PART)[0]);
    play("run acmd_create_bolt \"\" obj#" + beam + " pos#400:0:0 pos#600:0:0");
    std::string rows;
    // One bolt is enough for all four contents. With both names empty the line shrinks to
    // "BOLT:;", so anything printed between colon and semicolon makes the search below fail.
    for (const char* content : {"BOLT", "NUT", "WASHER", "HOLE"})
        rows += (rows.empty() ? "" : ",") + Row(content, std::string(content) + ":{SCREW_HOLE_DIAMETER_Z}{SCREW_HOLE_DIAMETERS};");
    // The names are also expected as complaints, so being empty is not the same as being passed
    // over in silence.
    const std::string report = Report(rows, {"SCREW_HOLE_DIAMETER_Z", "SCREW_HOLE_DIAMETERS"});
    // Searched for and not compared as a whole, so the number of nuts, washers and holes doesn't
    // matter.
    for (const char* content : {"BOLT", "NUT", "WASHER", "HOLE"})
        EXPECT_NE(report.find(std::string(content) + ":;"), report.npos) << report;
}

TEST_F(TemplateFields, BeamsAreAsLongAsCutsAtTheirEndsLeaveThem) {  // straight or bent
    // The straight beam is 6000 mm long, the bent one 6000 + 6000 = 12000 mm. The last point of
    // the bent one is keyed in twice to end it.
    play({"action PartProperties", "set part_attrib profile IPE200", "push part_attrib ok", "action CreateBeam", "keyin 0,0",
          "keyin 6000,0", "action Interrupt", "action CreatePolybeam", "keyin 0,3000", "keyin 6000,3000", "keyin 6000,9000",
          "keyin 6000,9000", "action Interrupt"});
    const std::string row = Row("PART", "{LENGTH:.0} {LENGTH_NET:.0} {LENGTH_GROSS:.0} {WEIGHT:.1} {WEIGHT_GROSS:.1}");
    const std::string before = Report(row);
    // Cuts both beams along x = 1000 and takes off the side where the point 500,0 lies. Each loses
    // 1000 mm: 6000 becomes 5000, and 12000 becomes 11000.
    for (const char* at : {"0", "3000"})
        play({"action CutWithLine", "pick \"View_01 window_1\" 3000 " + std::string(at) + " -100", "keyin 1000,-500", "keyin 1000,3500",
              "keyin 500,0", "action Interrupt"});
    const std::string afterLines = Report(row);
    // The polygon reaches from x = 500 to 1500, but the line has already taken what lies below
    // 1000. That leaves 500 mm to lose, from 5000 to 4500. Its first point is repeated to close
    // it.
    for (const int y : {0, 3000})  // a polygon takes off another 500 mm
        play({"action CutWithPolygon", "pick \"View_01 window_1\" 3000 " + std::to_string(y) + " -100",
              "keyin 500," + std::to_string(y - 400), "keyin 1500," + std::to_string(y - 400), "keyin 1500," + std::to_string(y + 400),
              "keyin 500," + std::to_string(y + 400), "keyin 500," + std::to_string(y - 400), "action Interrupt"});
    // The earlier reports were kept as strings because each call replaces the file. Weights follow
    // the lengths at about 22.4 kg a metre: 134.2 for 6 m, 111.8 for 5 m and 100.6 for 4.5 m.
    EXPECT_EQ(before + afterLines + Report(row),
              "6000 6000 6000 134.2 134.3\n12000 12000 12000 268.6 268.6\n"
              "5000 5000 5000 111.8 111.9\n11000 11000 11000 246.2 246.2\n"
              "4500 4500 4500 100.6 100.7\n10500 10500 10500 235.0 235.0\n");
}

TEST_F(TemplateFields, PlatesAreAsLargeAsACutWithALineLeavesThem) {
    play({"action CreateContourPlate", "keyin 0,0", "keyin 1000,0", "keyin 1000,400", "keyin 0,400", "keyin 0,0", "action Interrupt"});
    const std::string row = Row("PART", "{LENGTH:.0} {HEIGHT:.0} {LENGTH_NET:.0} {WEIGHT:.1} {WEIGHT_GROSS:.1} {WEIGHT_NET:.1}");
    const std::string before = Report(row);
    // The line runs along x = 700 and the point at 900 marks the side to drop, so 700 of 1000 mm
    // stay. The weight shrinks in the same ratio: 62.8 * 0.7 = 44.0.
    play({"action CutWithLine", "pick \"View_01 window_1\" 300 200 -100", "keyin 700,-500", "keyin 700,3500", "keyin 900,0",
          "action Interrupt"});
    EXPECT_EQ(before + Report(row), "1000 400 1000 62.8 62.8 62.8\n700 400 700 44.0 44.0 44.0\n");
}

TEST_F(TemplateFields, CurvedBeamsWithSquareEndsAreNotSkew) {
    // An arc with a chord of 6000 and a rise of 1000 mm has a radius of 5000, so at its ends it
    // runs about 37 degrees off the chord. Angles measured against the chord would show that;
    // square ends have to give 0.
    play({"action CreateCurvedBeam", "keyin 0,0,3000", "keyin 3000,1000,3000", "keyin 6000,0,3000", "action Interrupt"});
    EXPECT_EQ(Report(Row("PART", "{END1_ANGLE_Y:.1} {END1_ANGLE_Z:.1} {END2_ANGLE_Y:.1} {END2_ANGLE_Z:.1} {END1_SKEW} {END2_SKEW}")),
              "0.0 0.0 0.0 0.0 0 0\n");
}

TEST_F(TemplateFields, TellWhatTheDrawingListAndTheAssemblyTell) {
    play({"action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0", "action Interrupt"});
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    const auto select = [](int one, int other) { play("objects " + std::to_string(one) + ' ' + std::to_string(other)); };
    select(columns[0], columns[2]);
    play("action MakeAssembly");
    // The first assembly, not its column, is joined with the remaining column. This nests it in a
    // second one, which the last row of the report relies on.
    select(models().GetAssemblyOf(columns[0]), columns[1]);
    play("action MakeAssembly");
    // The drawing is made before the profile changes, and numbering runs again afterwards. That
    // order is what lets the drawing report "Parts modified".
    play({"action NumberModified", "objects " + std::to_string(columns[0]), "action CreateSinglePartDrawings", "action SelectAll",
          "action ColumnProperties", "set column_attrib profile HEA200", "push column_attrib modify", "push column_attrib cancel",
          "action NumberModified", "action ProjectProperties", "push dia_project_dialog more", "set project_1 USER_FIELD_2_en 1",
          "set project_1 USER_FIELD_2 Roof", "push project_1 OK_button", "push dia_project_dialog ok"});
    // The inner assembly A\1 names A\2 as the one it is in. The outer one is in none, so its line
    // ends after "in".
    EXPECT_EQ(Report(Row("DRAWING", "{CHANGES}") + ',' + Row("PROJECT", "{USERFIELD_2} {PROJECT_USERFIELD_2}") + ',' +
                     Row("ASSEMBLY", "{ASSEMBLY_POS} in {ASSEMBLY.ASSEMBLY_POS}")),
              "Parts modified\nRoof Roof\nA\\1 in A\\2\nA\\2 in\n");
}

TEST_F(TemplateFields, LinesOfLogsSelectAndHaveAMenu) {
    // Everything is unselected first, so the one object counted below can come from nothing but
    // the chosen line of the log.
    play({"action CreateColumn", "keyin 0,0", "action Interrupt", "action NumberModified", "action UnselectAll", "action NumberingLog",
          "select qz_report list_list 2"});
    EXPECT_EQ(selt_count_selected(false), 1);
    play({"openpopup qz_report list_list", "popup HideSelected"});
}

TEST_F(TemplateFields, ContentsAndUnitsThatDontExistAreTold) {  // in place of an empty list, or of millimetres below "miles"
    play({"action CreateBeam", "keyin 0,0,0", "keyin 3000,0,0", "action Interrupt", "action NumberModified"});
    // Three rows with one mistake each (a content, a unit, a kind of unit) and one that is right.
    // The last holds things that might be mistaken for errors: two units with a bar between, a
    // kind without a unit, a number in place of a field, and a name of the user's own.
    const struct {
        std::string row;
        bool isRight;
    } cases[] = {{Row("PRT", "{NAME}"), false},
                 {Row("PART", "{LENGTH:8 Length mile}"), false},
                 {Row("PART", "{LENGTH:8 Lenght mm}"), false},
                 {Row("PART", "{LENGTH:8 Length mm|ft_in} {WEIGHT:8 Weight} {20:8 Temperature} {MY_OWN}"), true}};
    const std::string folder = db_get_project_directory_name();
    for (const auto& [row, isRight] : cases) {
        tool_remove_file(folder + "/a_fields.qzr");
        ASSERT_TRUE(tools::SaveFile(folder + "/a_fields.rpt", R"({"template": 3.0, "width": 200, "rows": [)" + row + "]}"));
        play({"action CreateReport", "select qz_report_dialog qz_report_list 1"});
        // Static, so that the lambda below can add to it without a capture. It therefore has to be
        // emptied for each case.
        static std::string told;
        told.clear();
        // Played directly and not through play(), because the messages are wanted here and the
        // line itself may fail for the wrong templates.
        vgRunScriptLine("push qz_report_dialog create_all", [](const char* piece) { told += piece; });
        // Checks both directions: a wrong row has to bring the message, and the right one must
        // not.
        EXPECT_EQ(told.find("that don't exist") == told.npos, isRight) << row << '\n' << told;
        play({"close qz_report", "push qz_report_dialog close"});
    }
}
