// The frame of the demonstration leaves the office as lists.

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/process.h"
#include "reports/content/report_creation.h"
#include "reports/content/template_files.h"
#include "reports/creators/report_dialog.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using Rows_t = std::vector<std::vector<std::string>>;

namespace {

// The dialog that the tests drive by name. The last script line in the constructor of the fixture
// opens it.
constexpr char dialog[] = "qz_report_dialog";

// A line that fails is told by its own text, and the lines after it still run, since this only
// expects and doesn't assert.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
std::string inModel(const std::string& file) { return db_get_project_directory_name() + '/' + file; }

// Splitting at white space makes the layout irrelevant, so the text report and the text taken from
// the PDF can be compared row by row. A position is known by the slash or backslash in its first
// word, which keeps titles and headings out.
Rows_t figuresOf(const std::string& text) {  // the words of the lines that have a position or the total
    Rows_t rows;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::vector<std::string> row{std::istream_iterator<std::string>(words), {}};
        // Without this the total would read "Total 13 parts 3271.6". Dropping the word leaves
        // three words, so index 2 exists in that row as well.
        std::erase(row, "parts");
        if (!row.empty() && (row[0] == "Total" || row[0].find_first_of("/\\") != std::string::npos)) rows.push_back(row);
    }
    return rows;
}

// Gives each test a new model with the demonstration frame, numbered, and the report dialog open.
// The part dialogs and the record of the report dialog outlive a test, so the constructor keeps
// the values of the former and the destructor puts them back and empties the latter.
class Reports : public testing::Test {
protected:
    Reports() {
        // Copied before the script runs, because its lines may apply other values to these
        // dialogs.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        // The loop above stops with "action SelectAll" already in the variable, so that line has
        // to be played before the next is read. The closing "say Numbered" line is read but not
        // played.
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
        // The parts need their numbers before a report lists them by position.
        play("action NumberModified");
        play("action CreateReport");
    }
    ~Reports() override {
        // Values go back by index, which relies on the dialogs keeping the order they had in the
        // constructor.
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        *qzGetReportDialogRecord() = {};
    }

    // Rows of the list count from one. A name that is not among the templates gives the number
    // after the last row, not a valid choice.
    void Choose(const std::string& name) {
        const std::vector<std::string> names = ListReportTemplates();
        EXPECT_TRUE(drive::SelectRows(dialog, "qz_report_list", {int(std::ranges::find(names, name) - names.begin()) + 1}));
    }
    // Returns what the file in the model folder holds after the button was pressed. A file that
    // can't be loaded gives an empty text, just like an empty one.
    std::string Create(const char* button, const std::string& file) {
        system.Press(dialog, button);
        return tools::LoadFile(inModel(file)).value_or("");
    }
    // The old output is removed first, so that a program that fails to start can't pass off the
    // result of the previous call as its own.
    std::string OutputOf(const char* program, std::vector<std::string> arguments) {
        const std::string file = system / "output.txt";
        tool_remove_file(file);
        auto process = os::Start(program, std::move(arguments), {.output = file});
        EXPECT_TRUE(process && process->Wait() == 0) << program;
        return tools::LoadFile(file).value_or("");
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(Reports, PartListOfAllAndOfTheSelectedAsTextHtmlAndPdf) {
    Choose("part_list");
    const std::string text = Create("create_all", "part_list.qzr");
    const Rows_t rows = figuresOf(text);
    // Three profiles and the total. It asserts, because a list of another shape would make the
    // figures below meaningless.
    ASSERT_EQ(rows.size(), 4u) << text;
    struct Expected_s {
        const char *profile, *count;
        // Area times 7850 kg/m³: 76.84 cm² give 60.32 kg for each metre.
        double kilogramsPerMetre, metres;  // 76.84, 84.46 and 28.48 cm² of steel
    };
    for (const auto& [profile, count, perMetre, metres] :
         {Expected_s{"HEA240", "6", 60.32, 3.6}, {"IPE400", "3", 66.30, 7.2}, {"IPE200", "4", 22.36, 6}}) {
        const auto row = std::ranges::find_if(rows, [name = profile](const auto& words) { return words[2] == name; });
        ASSERT_NE(row, rows.end()) << profile;
        EXPECT_EQ(row->at(1), count);
        EXPECT_EQ(std::stod(row->at(4)), metres * 1000);
        // The tolerance leaves room for rounding: 3 pieces of 66.30 kg/m and 7.2 m make 1432.08
        // kg, while the list of the girders alone tells 1432.2 further down.
        EXPECT_NEAR(std::stod(row->at(6)), std::stoi(count) * perMetre * metres, 0.15);
    }
    EXPECT_EQ(rows.back(), (Rows_t::value_type{"Total", "13", "3271.6"}));
    EXPECT_NE(drive::Dump("qz_report").find("HEA240"), std::string::npos) << "it is shown";

    Choose("part_list.pdf");
    Create("create_all", "part_list.pdf");
    EXPECT_EQ(figuresOf(OutputOf("pdftotext", {"-layout", inModel("part_list.pdf"), "-"})), rows);
    // At 50 dots per inch, 150 rows of pixels are the upper three inches of the page. The bytes
    // are compared as unsigned, or else light pixels could turn negative and count as dark.
    const std::string top = OutputOf("pdftoppm", {"-gray", "-r", "50", "-H", "150", inModel("part_list.pdf")});
    EXPECT_GT(std::ranges::count_if(top, [](unsigned char grey) { return grey < 128; }), 300) << "dark, at the top of the page";
    EXPECT_FALSE(tool_exist_file(inModel("part_list.pdf.dpm")));

    drive::Type(dialog, "qz_report_file", "parts.html");
    // Characters that HTML reserves, so the title has to be escaped for the page to stay well
    // formed.
    drive::Type(dialog, "title1", "<Hall & shed>");
    Create("create_all", "parts.html");
    EXPECT_EQ(OutputOf("xmllint", {"--html", "--noout", inModel("parts.html")}), "");
    // One word to a line, the form in which the query below is expected to print the text of the
    // cells.
    std::string cells;
    for (const auto& row : rows)
        for (const std::string& word : row) cells += word + '\n';
    const char* figures = "//tr[@class='PART' or td='Total']/td/text()";
    EXPECT_EQ(OutputOf("xmllint", {"--html", "--xpath", figures, inModel("parts.html")}), cells);

    selt_unselect_all();
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (model::store::Db().Get<db_part_s>(id)->profile == "IPE400") selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    Choose("part_list");
    // Answer 2 to the question about replacing keeps the file, so the earlier text comes back
    // although only girders are selected. Answer 1 below lets the shorter list take its place.
    system.Answer("replace", 2);
    EXPECT_EQ(Create("create_selected", "part_list.qzr"), text);
    system.Answer("replace", 1);
    const Rows_t girders = figuresOf(Create("create_selected", "part_list.qzr"));
    ASSERT_EQ(girders.size(), 2u);
    EXPECT_EQ(girders[0][2], "IPE400");
    EXPECT_EQ(girders[1], (Rows_t::value_type{"Total", "3", "1432.2"}));

    Choose("assembly_list");
    EXPECT_EQ(figuresOf(Create("create_all", "assembly_list.qzr")).back(), (Rows_t::value_type{"Total", "13", "assemblies", "3271.6"}));
}

TEST_F(Reports, AModelThatBringsATemplateInPlaceOfTheUsualOneSaysSoOnce) {
    tools::SaveFile(inModel("part_list.rpt"), R"({"template": 3.0, "width": 80, "rows": [{"content": "PART", "lines": ["theirs"]}]})");
    // The dialog is closed and opened again so that its list takes in the template just saved in
    // the model folder.
    kit_dad_deletedialog(dialog);
    play("action CreateReport");
    Choose("part_list");
    EXPECT_NE(drive::Dump(dialog).find("part_list   (this model)"), std::string::npos) << drive::Dump(dialog);
    for (const bool isFirst : {true, false}) {
        // Only the second round finds a report already there and has to answer the question.
        if (!isFirst) system.Answer("replace", 1);
        EXPECT_NE(Create("create_all", "part_list.qzr").find("theirs"), std::string::npos);
        EXPECT_EQ(drive::Text("Message dialog", "message_text").find("a template of its own") != std::string::npos, isFirst);
        // Closed in each round, or else the second would still read the message of the first.
        kit_dad_deletedialog("Message dialog");
    }
}

TEST_F(Reports, FailuresAreToldAndLeaveTheEarlierReport) {
    ASSERT_EQ(qzCreateAllReports(false, nullptr), 1) << "all that ship";
    const auto before = tools::LoadFile(inModel("part_list.qzr"));
    // The expression breaks off after the asterisk in the third line of the template, and the
    // failure has to name that line.
    tools::SaveFile(inModel("part_list.rpt"), "{\"template\": 3.0,\n\"rows\": [\n{\"content\": \"PART\", \"lines\": [\"{WEIGHT *}\"]}]}");
    Choose("part_list");
    system.Answer("replace", 1);
    EXPECT_EQ(Create("create_all", "part_list.qzr"), before);
    EXPECT_NE(drive::Dump("qz_report_failure").find("part_list.rpt:3: "), std::string::npos) << drive::Dump("qz_report_failure");
    EXPECT_EQ(qzCreateAllReports(false, nullptr), 0);
    // The broken template is still in the model folder, yet with this argument the call succeeds.
    EXPECT_EQ(qzCreateAllReports(false, "part_"), 1);

    EXPECT_FALSE(qzCreateReport("nothing", "x.qzr", "all", "", "", "", true));
    EXPECT_FALSE(qzCreateReport("bolt_list", "./missing/x.qzr", "all", "", "", "", true));
    tool_mkdir(inModel("taken.pdf"));
    EXPECT_FALSE(qzCreateReport("part_list.pdf", "taken.pdf", "all", "", "", "", true)) << "the printer fails";

    // Blanks, quotes and a colon have to reach the name of the finished file unchanged.
    const std::string odd = "a \"b\" out:c.pdf";
    tools::SaveFile(inModel("flat.rpt"), R"({"template": 3.0, "kind": "graphic"})");
    EXPECT_TRUE(qzCreateReport("flat", odd, "all", "", "", "", true)) << "without a height";
    EXPECT_TRUE(tool_exist_file(inModel(odd)));
}

TEST_F(Reports, ALongListGoesOnOverPagesAndTellsOfOldNumbers) {
    // The purlins come after the numbering, hence the "(?)" and the message below. Each is 10 mm
    // longer than the one before, from 1000 to 1590, so they can't share a row and the list
    // outgrows one page.
    for (int i = 0; i < 60; ++i) {
        db_part_s purlin;
        purlin.profile = "IPE100";
        purlin.material = "S235JR";
        purlin.partNumber.prefix = "U";
        models().CreateBeam(purlin, {0, i * 200.0, 4000}, {1000.0 + i * 10, i * 200.0, 4000});
    }
    drive::Type(dialog, "title1", "Dachträger");
    drive::Type(dialog, "saveas_file", "roof");
    system.Press(dialog, "save_as");
    // The title is emptied after saving, so it can reach the report only through the loaded
    // settings.
    drive::Type(dialog, "title1", "");
    drive::Choose(dialog, "get_menu", "roof");
    system.Press(dialog, "load");

    Choose("part_list.pdf");
    Create("create_all", "part_list.pdf");
    EXPECT_NE(drive::Dump("Message dialog").find("not up to date"), std::string::npos);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(?)", OutputOf("pdftotext", {"-layout", inModel("part_list.pdf"), "-"}));
    // Text from the second page on. It has to hold the longest purlin, 1590, and the total of 13 +
    // 60 = 73 parts.
    const std::string last = OutputOf("pdftotext", {"-layout", "-f", "2", inModel("part_list.pdf"), "-"});
    EXPECT_TRUE(last.starts_with("Part list")) << last;
    for (const char* piece : {"Page 2 of 2", "Dachträger", "1590", " 73 "}) EXPECT_NE(last.find(piece), last.npos) << piece << last;
}
