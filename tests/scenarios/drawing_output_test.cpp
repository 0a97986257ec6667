// Drawings leave the program: as PDF on the chosen paper, and as CAD files.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "dialogs/parts/part_values.h"
#include "drawings/output/device_choice.h"
#include "drawings/output/plot_devices.h"
#include "drawings/output/plot_file_names.h"
#include "drawings/output/plot_run.h"
#include "drawings/output/plot_settings.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fundora/directory.h"
#include "os/process.h"
#include "plana/drawings.h"
#include "shell/startup/appl_script.h"
#include "support/host_program.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
namespace fs = std::filesystem;

namespace {

// Drives the program through script lines and dialogs, and judges the PDF and DXF files that its
// drawings leave behind. Each DrawingOutput test starts from a model of two equal columns and a
// beam, whose four drawings stand in the list as A_1, A_2, P_1 and P_2; the beam owns A_2 and P_2.
// Typically a test changes the beam, renumbers, updates, prints or exports, and then compares a
// folder through Files or the layers of a DXF through LayersOf. List, dialogs and options keep
// their state from one script line to the next, so the order of steps matters and some choices are
// put back at the end. One test runs the program as a process of its own, over two sessions.
class DrawingOutput : public testing::Test {
protected:
    DrawingOutput() {
        // Numbering has to come before the drawings, since these go by mark: the two columns share
        // one mark and so one pair of drawings. Row numbers used in the tests depend on this
        // setup; another member here would shift them and the expected file names.
        system.NewModel();
        for (const char* line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3600",
                                 "keyin 6000,0,3600", "action NumberModified", "action SelectAll", "action CreateSinglePartDrawings",
                                 "action CreateAssemblyDrawings", "action DrawingList"})
            Do(line);
        drive::Idle(50);
    }

    ~DrawingOutput() override {  // the dialogs remember folders outside of the model, and the layout
        diaSetRegistryString("GUI", "PlotDialog.", "PlotDirectory", "");
        diaSetRegistryString("GUI", "DrawingExportDialog.", "Filename", "");
        diaSetRegistryInt("GUI", "DrawingExportDialog.", "UsePaperSpace", 0);
    }

    // A refused line fails the test under its own text but does not end it, so later lines still
    // run and may fail in its wake. Where a refusal is expected or doesn't matter, the tests call
    // vgRunScriptLine themselves.
    static void Do(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
    static void Select(std::vector<int> rows) { EXPECT_TRUE(drive::SelectRows(drawingListDialog, drawingListTable, rows)); }
    // Goes by the name of the part instead of an id, and drops the former selection first. Were a
    // second part called BEAM, both would be selected.
    static void SelectBeam() {
        selt_unselect_all();
        for (const int id : productmodel::Structural().ObjectIds())
            if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == "BEAM")
                selt_select_object(SELT_ADD, id, 0, SEL_PART);
    }
    // A folder that does not exist gives the same empty text as an empty one. Each file ends with
    // a bar, so counting bars counts files.
    static std::string Files(const std::string& folder) {  // "name type of content|…"
        std::string all;
        // The directory iterator promises no order; the set sorts the paths, so that the result
        // can be compared with a fixed text.
        std::set<fs::path> files;
        if (fs::exists(folder))
            for (const auto& file : fs::directory_iterator(folder)) files.insert(file.path());
        // Four bytes are enough to tell the formats: "%PDF" for a PDF, and for a DXF either
        // "999\n", a comment group, or "0\nSE", the beginning of its first SECTION.
        for (const fs::path& file : files) all += file.filename().string() + ' ' + readFile(file).substr(0, 4) + '|';
        return all;
    }

    System system;
};

// The entities of a DXF file: how many of each layer.
struct Layer_s {
    int count = 0;
    // Heights of horizontal lines, each kept once; the order of the set is what HasLevelsApart
    // searches by.
    std::set<double> levels;  // of its level lines
    // Tells whether two level lines lie the given height apart, within 0.01. With levels 100 and
    // 129 and a height of 29, the search from 100 begins at 128.99, finds 129, and that is below
    // 129.01. Only the first level at or above the lower bound needs a look, because the next ones
    // are higher still.
    bool HasLevelsApart(double height) const {
        return std::ranges::any_of(levels, [&](double y) {
            const auto above = levels.lower_bound(y + height - 0.01);
            return above != levels.end() && *above < y + height + 0.01;
        });
    }
};
// Reads the DXF as pairs of lines, a group code and its value. Codes are compared as text, so they
// must stand without leading blanks. Only the ENTITIES section counts; layers that are merely
// declared in the tables of the file do not appear in the result.
std::map<std::string, Layer_s> LayersOf(const std::string& path) {
    std::map<std::string, Layer_s> layers;
    std::istringstream file(readFile(path));
    std::string code, value, section, layer;
    double y = 0;
    while (std::getline(file, code) && std::getline(file, value)) {
        // The name of a section follows in the pair after its start, so "?" marks the time between
        // the two. Code 2 has other uses elsewhere, and without the mark a block name could pass
        // for a section.
        if (code == "2" && section == "?") section = value;
        if (code == "0" && value == "SECTION") section = "?";
        if (section != "ENTITIES") continue;
        // In an entity the layer comes before the coordinates, so the name is remembered for the
        // levels that follow. Each entity names its layer once, which makes the count one of
        // entities.
        if (code == "8") layers[layer = value].count++;
        if (code == "20") y = std::stod(value);
        // Codes 20 and 21 are the y of the first and the second point; equal values mean a
        // horizontal line. The exact comparison of doubles works as both are read from text in the
        // same way.
        if (code == "21" && std::stod(value) == y) layers[layer].levels.insert(y);
    }
    return layers;
}

}  // namespace

TEST_F(DrawingOutput, PrintsTheSelectedDrawingsAsPdf) {
    // Neither folder exists yet; printing has to create it.
    const std::string plots = system / "plots", again = system / "again";
    // Rows of the device list in the dialog, counted from 1. They hold for the catalog that a new
    // model begins with.
    enum { DXF_FILE = 1, PDF_A4 = 8 };
    Select({1, 2, 4});
    for (const char* line : {"action PrintDrawings", "set Plot print_on_multiple_sheets 1", "set Plot plot_to_file 1", "push Plot cancel"})
        Do(line);  // tried, but not printed
    Do("action PrintDrawings");
    EXPECT_TRUE(drive::SelectRows("Plot", "component_list", {PDF_A4})) << drive::Dump("Plot");
    Do("set Plot plot_to_file 1");
    Do("set Plot file_name " + plots);
    system.Press("Plot", "butPrint");
    // Row 3, P_1, was not selected and must be missing, and the dialog that was cancelled before
    // must have left nothing.
    EXPECT_EQ(Files(plots), "A_1.pdf %PDF|A_2.pdf %PDF|P_2.pdf %PDF|");
    // PDF measures in points of 1/72 inch: 297 mm / 25.4 * 72 = 841.89 and 210 mm / 25.4 * 72 =
    // 595.28. The greater one comes first, so the sheet lies on its long side.
    EXPECT_NE(readFile(plots + "/P_2.pdf").find("/MediaBox [ 0 0 841.889764 595.275591 ]"), std::string::npos) << "A4, as the drawing lies";

    // A CAD file is one in any case; that is not the user's choice for printers.
    Do("set Plot plot_to_file 0");
    EXPECT_TRUE(drive::SelectRows("Plot", "component_list", {DXF_FILE}));
    system.Press("Plot", "butPrint");
    // Loads what a new session would find, apart from the open dialog. Printing to the DXF device
    // wrote a file although the box was off, and the remembered value must still be 0.
    plotdip_dialog_t nextSession;
    plotdip_load_remembered_values(nextSession);
    EXPECT_EQ(nextSession.plot_to_file, 0);
    EXPECT_TRUE(drive::SelectRows("Plot", "component_list", {PDF_A4}));
    Do("set Plot plot_to_file 1");

    // One that is not up to date raises the question.
    for (const char* line : {"set part_attrib profile IPE300", "push part_attrib modify", "action NumberModified", "action DrawingList"}) {
        // Only the first of these lines begins with "set". It needs the beam selected and its
        // properties open, so both are done just before it.
        if (std::string_view(line).starts_with("set")) {
            SelectBeam();
            Do("action PartProperties");
        }
        Do(line);
    }
    drive::Idle(50);
    Select({1, 2, 3, 4});
    Do("set Plot file_name " + again);
    // The answer is registered before the button is pressed, since the question comes up during
    // printing. Answer 3 writes nothing at all, answer 2 leaves out what is out of date.
    system.Answer("not up to date", 3);
    system.Press("Plot", "butPrint");
    EXPECT_EQ(Files(again), "");
    system.Answer("not up to date", 2);
    system.Press("Plot", "butPrint");
    // The changed beam makes A_2 and P_2 out of date, so of the four selected only the drawings of
    // the columns remain.
    EXPECT_EQ(Files(again), "A_1.pdf %PDF|P_1.pdf %PDF|") << "those that are up to date";

    // Without the dialog nobody is asked: only drawings that are up to date are written.
    const plotSettings_s settings{.devices = {"PDF, A3"}};
    // Counted from 0, unlike the rows of the list: at(0) is A_1, still up to date, and at(1) is
    // A_2 of the changed beam. The first is written and the second refused, without a question.
    const gr_drawing_list_t drawings = gr_get_dialog_drawings();
    EXPECT_TRUE(plotdip_print_drawing_to_file(drawings.at(0).id, again + "/one.pdf", settings));
    EXPECT_FALSE(plotdip_print_drawing_to_file(drawings.at(1).id, again + "/two.pdf", settings));
    EXPECT_EQ(Files(again), "A_1.pdf %PDF|P_1.pdf %PDF|one.pdf %PDF|");
    // A scale of 1000 lengthens the drawing a thousandfold both ways, so it would take about a
    // million times the sheets. Such a choice must be refused, while scale 1 is accepted.
    for (const double scale : {1.0, 1000.0}) {
        plotChoice_s choice;
        const plotSettings_s tiled{.devices = {"PDF, A4"}, .isScaleGiven = true, .scale = scale, .isMultisheet = true};
        EXPECT_EQ(plotdip_choose_device(drawings.at(0).id, tiled, choice), scale == 1) << "not on a million sheets";
        EXPECT_EQ(choice.origin.x, 0) << "a file has no margins, so each sheet goes on where the last one ends";
    }
}

// Two sessions of the program share one model and one folder outside of it. The first prints two
// beams; the second deletes an object and prints only P\2. The program must then name P_1.pdf as
// outdated and leave it where it is, whereas files in the model's own folder are moved away.
TEST(PrintsInAFolderOfTheUser, AreNamedWhenTheyNoLongerHold) {
    HostProgram program;
    const std::string model = program.home / "VorskGirdexModels/Job", folder = program.home / "customer";
    const std::string print =
        "action DrawingList\nselect Drawing_selection dia_draw_select_list \"[P\\2]\"\naction PrintDrawings\n"
        "select Plot component_list 8\nset Plot plot_to_file 1\nset Plot file_name " +
        folder + "\npush Plot butPrint\n";
    // The first session prints both rows instead of the one drawing. The 7 characters replaced are
    // the key with its two quotation marks, so what remains is a list of rows.
    std::string both = print;
    both.replace(both.find("\"[P\\2]\""), 7, "1 2");
    const HostProgram::Result_s made = program.Run(
        "action FileNew\nset NewModelDialog ModelNameTextField Job\npush NewModelDialog NewModelOkButton\naction CreateBeam\n"
        "keyin 0,0\nkeyin 3000,0\nkeyin 0,1000\nkeyin 4000,1000\naction Interrupt\naction SelectAll\naction NumberModified\n"
        "action CreateSinglePartDrawings\n" +
        both + "action acmd_save_model\n");
    // Without a model saved by the first session the second one would prove nothing, so the test
    // ends here if that failed.
    ASSERT_EQ(made.code, 0) << made.output;
    const HostProgram::Result_s later = program.Run("objects 126\naction DeleteSelected\n" + print, {model});
    EXPECT_NE(later.output.find("P_1.pdf. Delete them"), std::string::npos) << later.output;
    EXPECT_TRUE(fs::exists(folder + "/P_1.pdf")) << "it may be somebody else's by now";
}

TEST_F(DrawingOutput, ALongTextOfARevisionIsPrintedWhole) {
    // Together with the blank between them the two texts have 80 characters, and 83 bytes in UTF-8
    // because of the three umlauts. They are looked for one by one further down, as the text may
    // be broken into two lines on the sheet.
    const std::string first = "Erdgeschoss höher, fünf Fenster versetzt,", second = "Vordach verlängert, Werkstattdach +300";
    Select({1});
    Do("action DrawingRevisions");
    Do("set dia_mod_revh_dialog mod_revh_text4 \"" + first + ' ' + second + '"');
    Do("push dia_mod_revh_dialog add");
    // 200 characters are too many for the field. The script line has to fail, so that whoever
    // types it learns of the limit.
    EXPECT_FALSE(vgRunScriptLine(("set dia_mod_revh_dialog mod_revh_text4 " + std::string(200, 'x')).c_str(), nullptr))
        << "not cut in silence";
    Do("push dia_mod_revh_dialog close");
    const std::string plots = system / "plots", text = system / "text.txt";
    Do("action PrintDrawings");
    Do("set Plot plot_to_file 1");
    Do("set Plot file_name " + plots);
    system.Press("Plot", "butPrint");
    auto reader = os::Start("pdftotext", {"-layout", plots + "/A_1.pdf", text});
    // Waits for the converter to end before its output is read, and stops the test if it could not
    // start or failed.
    ASSERT_TRUE(reader && reader->Wait() == 0);
    const std::string printed = readFile(text);
    for (const std::string& line : {first, second}) EXPECT_NE(printed.find(line), std::string::npos) << printed;
}

TEST_F(DrawingOutput, UprightSheetsAreCalledByTheirPaperToo) {
    Do("activate Drawing_selection dia_draw_select_list 1");
    // Fixes the sheet of A_1 at 287 by 410, the A3 drawing area set upright. The drawing is saved
    // and closed, and the list opened again, before the list and the print are asked for the size.
    for (const char* line :
         {"action DrawingProperties", "tree adraw_dial gratCastUnitDrawingAttributesMenuTree select \"Assembly drawing properties/Layout\"",
          "set adraw_dial gr_size_searching_mode Fixed", "set adraw_dial gr_dl_width 287", "set adraw_dial gr_dl_height 410",
          "push adraw_dial modify", "push adraw_dial cancel", "action SaveDrawing", "action CloseDrawing", "action DrawingList"})
        Do(line);
    // The size is compared as the list shows it, blanks included: width, height, then the paper.
    EXPECT_STREQ(gr_get_dialog_drawings().at(0).size, " 287* 410  A3");
    Select({1});
    const std::string plots = system / "plots", text = system / "text.txt";
    Do("action PrintDrawings");
    Do("set Plot plot_to_file 1");
    Do("set Plot file_name " + plots);
    system.Press("Plot", "butPrint");
    auto reader = os::Start("pdftotext", {plots + "/A_1.pdf", text});
    ASSERT_TRUE(reader && reader->Wait() == 0);
    // The line break before A3 demands that the name begins a line of the printed text, so an A3
    // in the middle of other words does not count.
    EXPECT_NE(readFile(text).find("\nA3"), std::string::npos) << readFile(text);
}

// Compares how large the drawing comes out on several papers. The ratio must be 1 wherever it
// fits, also on A2, where it is not blown up to fill the sheet, and it must be the same in both
// directions, or the drawing would be distorted.
TEST_F(DrawingOutput, MeasuresOnPaperAreThoseOfTheDrawing) {
    const int drawing = drawings::Drawings_i::Get()->FindDrawing("W [P\\2]");
    double width = 0, height = 0;
    ASSERT_TRUE(drawings::Drawings_i::Get()->GetPaperSize(drawing, width, height));
    ASSERT_EQ(std::pair(width, height), std::pair(410.0, 287.0)) << "a sheet for A3";
    for (const auto& [device, size] :
         std::map<std::string, double>{{"PDF (paper as the drawing)", 1}, {"PDF, A3", 1}, {"PDF, A2", 1}, {"PDF, A4", 200.0 / 287}}) {
        plotChoice_s choice;
        ASSERT_TRUE(plotdip_choose_device(drawing, {.devices = {device}}, choice));
        // On A4 lying on its side, 5 mm of margin all round leave 287 by 200. The width would
        // allow 287 / 410 = 0.700, the height only 200 / 287 = 0.697, so the height decides.
        EXPECT_NEAR(choice.window.width / (choice.paper.width / choice.scale), size, 1e-9) << device;
        EXPECT_NEAR(choice.window.height / (choice.paper.height / choice.scale), size, 1e-9) << device;
        if (device != "PDF (paper as the drawing)") continue;
        EXPECT_EQ(std::pair(choice.paper.width, choice.paper.height), std::pair(420.0, 297.0));
        // The 410 by 287 drawing sits in the middle of the A3 sheet: (420 - 410) / 2 = 5 and (297
        // - 287) / 2 = 5.
        EXPECT_EQ(std::pair(choice.origin.x, choice.origin.y), std::pair(5.0, 5.0));
    }
}

TEST_F(DrawingOutput, ExportsThemAsDxfWithLayers) {
    // Two levels are missing, "cad" and the folder in it, and the name holds a blank; the export
    // has to cope with both.
    const std::string folder = system / "cad/first issue";  // isn't there yet
    Select({1, 4});
    Do("action ExportDrawings");
    Do("set diaExportDrawings textFileName " + folder);
    system.Press("diaExportDrawings", "export");
    EXPECT_EQ(Files(folder), "A_1.dxf 0\nSE|P_2.dxf 0\nSE|");
    auto layers = LayersOf(folder + "/P_2.dxf");
    std::string names;
    for (const auto& [name, layer] : layers) names += name + '|';
    // The map sorts by name, so the text does not depend on the order in which the entities were
    // written. An entity on any further layer would make it differ.
    EXPECT_EQ(names, "0|Dimension|Drawing sheet|Part|Part mark|");
    // 290 mm drawn at 1:10 are 29 mm on paper, the distance between the upper and the lower edge
    // of the beam.
    EXPECT_TRUE(layers["Part"].HasLevelsApart(29)) << "a beam of 290 at 1:10";
    EXPECT_GT(layers["Part mark"].count, 1) << "with its leader line";

    // With a layout the part stands in its own size in the model.
    Do("set diaExportDrawings chkUsePaperSpace 1");
    system.Press("diaExportDrawings", "export");
    layers = LayersOf(folder + "/P_2.dxf");
    // The same file is written again, now at full size: the edges are 290 apart where they were
    // 29.
    EXPECT_TRUE(layers["Part"].HasLevelsApart(290));

    // 0.0394 is 1 / 25.4 rounded to four places, and the header is expected to say inches. The
    // edges are then 290 / 25.4 = 11.417 apart; 290 * 0.0394 = 11.426 differs by less than the
    // 0.01 that HasLevelsApart allows.
    Do("set diaExportDrawings textScaleFactor 0.0394");
    system.Press("diaExportDrawings", "export");
    layers = LayersOf(folder + "/P_2.dxf");
    EXPECT_TRUE(layers["Part"].HasLevelsApart(290 / 25.4));
    EXPECT_NE(readFile(folder + "/P_2.dxf").find("$INSUNITS\n70\n1\n"), std::string::npos) << "who opens it is told of inches";
    // The destructor of the fixture clears the file name and the choice of paper space, but not
    // this factor, so it is put back here.
    Do("set diaExportDrawings textScaleFactor 1");
}

TEST_F(DrawingOutput, WhatAPatchCoversIsNeitherPrintedNorExported) {
    // Prints A_1 into a folder of its own and turns the page into a grey picture of 50 dots per
    // inch, then counts the dark dots. Separate folders keep the prints before and after the patch
    // apart.
    const auto darkDots = [this](const std::string& folder) {
        Select({1});
        Do("action PrintDrawings");
        Do("set Plot plot_to_file 1");
        Do("set Plot file_name " + (system / folder));
        system.Press("Plot", "butPrint");
        Do("push Plot cancel");
        const std::string picture = system / folder + "/page";
        auto painter = os::Start("pdftoppm", {"-gray", "-r", "50", "-singlefile", system / folder + "/A_1.pdf", picture});
        EXPECT_TRUE(painter && painter->Wait() == 0);
        // The parameter has to be unsigned: with a signed char white would be -1, below 200, and
        // so every dot would count as dark. The few bytes of the picture's header are counted too,
        // which hardly matters against the page.
        return std::ranges::count_if(readFile(picture + ".pgm"), [](unsigned char grey) { return grey < 200; });
    };
    const auto before = darkDots("before");
    const std::string window = "\"View_10 window_1\" ";
    // The two picks are opposite corners of the patch, and Interrupt ends the command. The list is
    // closed before the picks in the drawing window and opened again afterwards, because darkDots
    // selects in it.
    const std::vector<std::string> patch{"activate Drawing_selection dia_draw_select_list 1",
                                         "close Drawing_selection",
                                         "action DrawPatch",
                                         "pick " + window + "1 125 0",
                                         "pick " + window + "230 190 0",
                                         "action Interrupt",
                                         "action SaveDrawing",
                                         "action CloseDrawing",
                                         "action DrawingList"};
    for (const std::string& line : patch) Do(line);
    // At least a quarter of the dark dots must have gone. A limit this coarse does not depend on
    // single lines or on how they are smoothed.
    EXPECT_LT(darkDots("after"), before * 3 / 4) << "it begins beside the view, and covers the part all the same";

    Select({1});
    Do("action ExportDrawings");
    Do("set diaExportDrawings textFileName " + (system / "cad"));
    system.Press("diaExportDrawings", "export");
    // With one drawing selected, a name that is no existing folder becomes the file itself:
    // cad.dxf, not cad/A_1.dxf.
    const std::string file = readFile(system / "cad.dxf");
    // Entities are drawn in the order of the file, so the last WIPEOUT has to stand after the last
    // mention of the layer Part to hide it.
    EXPECT_GT(file.rfind("\nWIPEOUT\n"), file.rfind("\nPart\n")) << "drawn over the part";
}

TEST_F(DrawingOutput, TheMenuOfTheListPrintsAndExportsWhatIsSelectedThereWhileADrawingIsOpen) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // Row 1 is opened, then rows 2 and 3 are selected, so the drawing that is open and those
    // selected differ. The menu of the list must take the selected ones.
    for (const char* line :
         {"activate Drawing_selection dia_draw_select_list 1", "select Drawing_selection dia_draw_select_list 2 3",
          "openpopup Drawing_selection dia_draw_select_list", "popup \"Print drawings\"", "set Plot plot_to_file 1", "push Plot butPrint",
          "openpopup Drawing_selection dia_draw_select_list", "popup \"Export drawings\"", "push diaExportDrawings export"})
        Do(line);
    const std::string selected = Files(folder);
    // Two drawings, each as PDF and as DXF, make four files.
    EXPECT_EQ(std::ranges::count(selected, '|'), 4) << selected;
    for (const char* line : {"action PrintDrawings", "push Plot butPrint", "push Plot cancel", "action CloseDrawing"}) Do(line);
    // Now the open drawing A_1 is meant, which adds one PDF. Had the selected ones been printed
    // again, their files would have been replaced and the count would still be 4.
    EXPECT_EQ(std::ranges::count(Files(folder), '|'), 5) << "the open one, from its own menu";
}

TEST_F(DrawingOutput, AnAssemblyDoesNotTakeThePlaceOfThePartOfItsMark) {
    auto& all = *drawings::Drawings_i::Get();
    const int part = all.FindDrawing("W [P\\2]"), assembly = all.FindDrawing("A [A\\2]");
    const auto name = [](int drawing, const char* key, const char* typed = "") {
        return plotfile_make_name(drawing, key, typed, false, true, false);
    };
    EXPECT_EQ(name(assembly, "A [A\\2]"), "A_2");
    // Puts the assembly under the mark of the part, so that both would be called P_2. The part
    // keeps the plain name and the assembly gets the addition, even though neither call is told of
    // the other drawing.
    all.ReRegisterDrawing(assembly, "A [P\\2]", drawings::KIND_ASSEMBLY);
    EXPECT_EQ(name(part, "W [P\\2]") + ' ' + name(assembly, "A [P\\2]"), "P_2 P_2_assembly") << "each written alone";
    // A name that was typed is taken as it is, without the addition.
    EXPECT_EQ(name(assembly, "A [P\\2]", "plan.dxf"), "plan.dxf");
    optOptions_c::Get().SetString("QZ_DRAWING_PLOT_FILE_NAME_A", "assembly %s");
    EXPECT_EQ(name(assembly, "A [P\\2]"), "assembly P_2") << "they are told apart already";
    // The options are shared by the whole process; left in place, the pattern would change the
    // names in the tests that follow.
    optOptions_c::Get().SetString("QZ_DRAWING_PLOT_FILE_NAME_A", "");
}

TEST_F(DrawingOutput, APartThatIsPrintedLaterLeavesTheAssemblyOfItsMark) {
    system.NewModel("one mark");
    // Has to be asked for after NewModel, since the folder belongs to the model that is open.
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    for (const char* line :
         {"action ColumnProperties", "set column_attrib assembly_number_prefix P", "push column_attrib ok", "action CreateColumn",
          "keyin 0,0", "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList"})
        Do(line);
    // Writes one row of the list both as PDF and as DXF without typing a name, so the program
    // chooses the names in its own folder.
    const auto write = [](int row) {
        Select({row});
        for (const char* line : {"action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint", "action ExportDrawings",
                                 "push diaExportDrawings export"})
            Do(line);
    };
    write(1);
    // At this time no part drawing exists, so the assembly alone holds the plain name P_1. Its
    // content is kept to recognise it later.
    const std::string assembly = readFile(folder + "/P_1.dxf");
    for (const char* line : {"action SelectAll", "action CreateSinglePartDrawings"}) Do(line);
    // The drawing of the part is now row 2. It claims P_1, and the files of the assembly must make
    // way under a new name instead of being overwritten.
    write(2);
    EXPECT_EQ(Files(folder), "P_1.dxf 999\n|P_1.pdf %PDF|P_1_assembly.dxf 999\n|P_1_assembly.pdf %PDF|");
    // Only the part was written the second time, so equal content shows that the assembly's file
    // was kept and renamed. Comparing inside EXPECT_TRUE spares the report two whole files if they
    // differ.
    EXPECT_TRUE(readFile(folder + "/P_1_assembly.dxf") == assembly);
}

TEST_F(DrawingOutput, ARevisionOfAPartLeavesTheAssemblyOfItsMark) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    const auto print = [] {
        for (const char* line : {"push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1",
                                 "set Plot add_revision_info_to_filename 1", "push Plot butPrint"})
            Do(line);
    };
    // With the prefix P the beam's assembly becomes P\1, the mark that the part of the columns
    // already has.
    SelectBeam();
    for (const char* line : {"action PartProperties", "set part_attrib assembly_number_prefix P", "push part_attrib modify",
                             "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action DrawingList"})
        Do(line);
    print();
    const std::string before = Files(folder);
    EXPECT_NE(before.find("P_1_assembly.pdf"), std::string::npos) << before;
    // Row 3 is the part P\1. Its file becomes P_1_A.pdf, and P_1.pdf is no longer valid.
    for (const char* line : {"select Drawing_selection dia_draw_select_list 3", "action DrawingRevisions",
                             "set dia_mod_revh_dialog mod_revh_mark A", "push dia_mod_revh_dialog add", "close dia_mod_revh_dialog"})
        Do(line);
    print();
    Do("set Plot add_revision_info_to_filename 0");
    // The assembly keeps its addition although the plain name P_1 is free by now, and it is not
    // mistaken for an older revision of the part.
    EXPECT_EQ(Files(folder), "A_1.pdf %PDF|P_1_A.pdf %PDF|P_1_assembly.pdf %PDF|P_2.pdf %PDF|");
}

TEST_F(DrawingOutput, WhatWasWrittenJustNowIsNeverPutAside) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // Both arguments are the text "0" or "1" for the boxes in the dialogs. The scale of 2 on A4 is
    // set each time, so that the same drawings need several sheets as soon as these are allowed.
    const auto write = [](const char* sheets, const char* hasRevision) {
        for (const std::string& line :
             {std::string("push Drawing_selection select_all"), std::string("action PrintDrawings"), std::string("set Plot plot_to_file 1"),
              std::string("set Plot add_revision_info_to_filename ") + hasRevision, std::string("select Plot component_list \"PDF, A4\""),
              std::string("set Plot scale_radio 1"), std::string("set Plot plotscale 2"),
              std::string("set Plot print_on_multiple_sheets ") + sheets, std::string("push Plot butPrint"),
              std::string("action ExportDrawings"), std::string("set diaExportDrawings chkButRevisionMark ") + hasRevision,
              std::string("push diaExportDrawings export")})
            Do(line);
    };
    // The whole content expected of the folder: one DXF and one PDF for each of the four marks,
    // with the given ending and in sorted order. A file left over from an earlier revision would
    // make the comparison fail.
    const auto all = [](const std::string& end) {
        std::string files;
        for (const char* mark : {"A_1", "A_2", "P_1", "P_2"}) files += mark + end + ".dxf 999\n|" + mark + end + ".pdf %PDF|";
        return files;
    };
    // Marks that are easily confused follow each other: "a" and "A" differ only in the capital,
    // "02" and "2" are the same number, and digits look like the number of a sheet. After each one
    // only the files of the newest revision may remain.
    for (const std::string mark : {"1", "a", "A", "w", "02", "2"}) {
        for (const std::string& line : {std::string("push Drawing_selection select_all"), std::string("action DrawingRevisions"),
                                        "set dia_mod_revh_dialog mod_revh_mark " + mark, std::string("push dia_mod_revh_dialog add"),
                                        std::string("close dia_mod_revh_dialog")})
            Do(line);
        write("0", "1");
        EXPECT_EQ(Files(folder), all('_' + mark));
    }
    // Sheets are numbered in the same way as revisions are added: A_1_2.pdf may be the second
    // sheet or revision 2. Sheets just written must not push each other out.
    write("1", "0");
    const int sheets = int(tool_get_files_from_dir(folder, "A_1_*.pdf").size());
    EXPECT_GT(sheets, 2) << "the numbers of sheets are no revisions";
    write("0", "0");
    // Printing A_1 on one sheet writes A_1.pdf, and the numbered sheets of the same drawing stay.
    EXPECT_EQ(int(tool_get_files_from_dir(folder, "A_1_*.pdf").size()), sheets) << "they are as valid as the one sheet";
}

TEST_F(DrawingOutput, DrawingsOfOneTitleKeepTheirFilesWheneverTheyArePrinted) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // Clears the option when the test is left, in whatever way, as the other tests rely on the
    // usual names.
    const struct Template_s {
        explicit Template_s(const char* name) { optOptions_c::Get().SetString("QZ_DRAWING_PLOT_FILE_NAME", name); }
        ~Template_s() { optOptions_c::Get().SetString("QZ_DRAWING_PLOT_FILE_NAME", ""); }
    } pattern("sheet%TITLE?%");
    // Counts the different titles inside the PDFs, not the files. Had one drawing overwritten the
    // file of another, a title would be missing although the names look right.
    const auto shown = [&folder] {
        std::set<std::string> titles;
        for (const std::string& file : tool_get_files_from_dir(folder, "*.pdf")) {
            const std::string pdf = readFile(folder + '/' + file);
            const size_t at = pdf.rfind("/Title ");
            titles.insert(pdf.substr(at, pdf.find('\n', at) - at));
        }
        return titles.size();
    };
    const auto print = [](const std::vector<int>& rows) {
        Select(rows);
        for (const char* line : {"action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint"}) Do(line);
    };
    print({1, 2, 3, 4});
    EXPECT_EQ(shown(), 4u) << Files(folder);
    // The order differs from that of the first print, so a name that depended on which drawing
    // comes first would show. Four titles in four files mean that nothing was overwritten and
    // nothing was written twice.
    for (const int row : {4, 1, 3, 2}) {
        print({row});
        EXPECT_EQ(shown(), 4u) << row << ": " << Files(folder);
        EXPECT_EQ(tool_get_files_from_dir(folder, "*.pdf").size(), 4u) << row << ": " << Files(folder);
    }
}

TEST_F(DrawingOutput, WhatIsNoLongerValidMovesBesideTheFolder) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles", former = folder + "_old";
    // Changes the beam to the profile and renumbers, then updates, prints and exports all
    // drawings. An empty profile skips the change and the update and only writes again what is
    // there.
    const auto write = [](const std::string& profile) {
        SelectBeam();
        if (!profile.empty())
            for (const std::string& line : {std::string("action PartProperties"), "set part_attrib profile " + profile,
                                            std::string("push part_attrib modify"), std::string("action NumberModified")})
                Do(line);
        for (const char* line : {"action DrawingList", "push Drawing_selection select_all"}) Do(line);
        if (!profile.empty()) Do("push Drawing_selection dia_draw_select_update");
        for (const char* line : {"push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1",
                                 "push Plot butPrint", "action ExportDrawings", "push diaExportDrawings export"})
            Do(line);
    };
    write("");
    write("");  // the same again
    // Writing the same drawings twice replaces the files and puts none aside, so the second folder
    // has not come into being or is empty.
    EXPECT_EQ(Files(former), "");
    write("IPE300");
    EXPECT_EQ(Files(former), "A_2.dxf 999\n|A_2.pdf %PDF|P_2.dxf 999\n|P_2.pdf %PDF|") << "other drawings of the same marks";

    // The name begins like that of P_2, but the program did not write this file; it has to stay
    // where it is.
    writeFile(folder + "/P_2 signed.pdf", "%PDF of somebody else");
    for (const char* line :
         {"action NumberingSettings", "set m3_dialog m3_modified_options_om \"Take new number\"", "push m3_dialog m3_ok"})
        Do(line);
    // With new numbers for changed parts the beam gets mark 3 in place of 2, so nothing writes A_2
    // and P_2 any more. Their files have to go although no new ones replace them.
    write("IPE330");
    const auto valid = [](const std::string& beam, const std::string& others) {
        const auto files = [](const std::string& mark) { return mark + ".dxf 999\n|" + mark + ".pdf %PDF|"; };
        return files("A_1") + files("A_" + beam) + files("P_1") + others + files("P_" + beam);
    };
    EXPECT_EQ(Files(folder), valid("3", "P_2 signed.pdf %PDF|"));
    // P_2.pdf of the first change is already there, and the second one gets a number instead of
    // overwriting it.
    EXPECT_TRUE(fs::exists(former + "/P_2 (2).pdf"));

    Do("action CreateGADrawing");
    EXPECT_TRUE(drive::SelectRows("Create GA-drawing", "dia_view_name_list", {1}));
    for (int plans = 0; plans < 3; ++plans) system.Press("Create GA-drawing", "create");
    write("");
    const auto deletePlan = [](const char* key) {
        auto& all = *drawings::Drawings_i::Get();
        EXPECT_TRUE(all.DeleteDrawing(all.FindDrawing(key))) << key;
    };
    EXPECT_TRUE(fs::exists(folder + "/G3.pdf"));
    deletePlan("G   [3]");
    // After a plan is deleted its file is put aside with the next print, even though that print
    // does not contain the plan.
    write("");
    EXPECT_TRUE(fs::exists(former + "/G3.pdf") && !fs::exists(folder + "/G3.pdf"));
    deletePlan("G   [1]");
    Do("action RenumberGADrawings");  // [2] is [1] now
    // No print comes in between: renumbering itself puts both aside. G1 showed the plan that was
    // deleted, and G2 carries a number that its plan no longer has.
    EXPECT_TRUE(fs::exists(former + "/G1.pdf") && fs::exists(former + "/G2.pdf"));
    EXPECT_FALSE(fs::exists(folder + "/G1.pdf") || fs::exists(folder + "/G2.pdf"));

    for (const char* line : {"push Drawing_selection select_all", "action PrintDrawings", "select Plot component_list \"PDF, A4\"",
                             "set Plot print_on_multiple_sheets 1", "set Plot scale_radio 1", "set Plot plotscale 4", "push Plot butPrint"})
        Do(line);
    EXPECT_TRUE(fs::exists(folder + "/A_1_9.pdf"));
    for (const char* line : {"set Plot plotscale 2", "push Plot butPrint", "set Plot print_on_multiple_sheets 0"}) Do(line);
    // At scale 2 fewer than nine sheets are needed. The ninth of the larger print would be taken
    // for a part of the new set, so it is put aside, while the second was written anew.
    EXPECT_TRUE(fs::exists(former + "/A_1_9.pdf") && !fs::exists(folder + "/A_1_9.pdf") && fs::exists(folder + "/A_1_2.pdf"));
}

TEST_F(DrawingOutput, OlderFilesInOtherFormatsAreNoLongerValidEither) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // PDF and DXF are written, then the PDF once more. An unchanged drawing must not cost the DXF
    // its place.
    for (const char* line : {"action DrawingList", "push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1",
                             "push Plot butPrint", "action ExportDrawings", "push diaExportDrawings export", "push Plot butPrint"})
        Do(line);
    EXPECT_TRUE(fs::exists(folder + "/P_2.dxf")) << "the same printed again";
    SelectBeam();
    // This time only the PDF is printed. The DXF still shows the old profile, so it has to go
    // although no new DXF was exported.
    for (const char* line : {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib modify", "action NumberModified",
                             "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update",
                             "push Drawing_selection select_all", "push Plot butPrint"})
        Do(line);
    EXPECT_TRUE(!fs::exists(folder + "/P_2.dxf") && fs::exists(folder + "_old/P_2.dxf")) << Files(folder);

    const auto revise = [](const std::string& mark) {
        for (const std::string& line : {std::string("push Drawing_selection select_all"), std::string("action DrawingRevisions"),
                                        "set dia_mod_revh_dialog mod_revh_mark " + mark, std::string("push dia_mod_revh_dialog add"),
                                        std::string("close dia_mod_revh_dialog"), std::string("set Plot add_revision_info_to_filename 1"),
                                        std::string("push Plot butPrint")})
            Do(line);
    };
    // The PDFs carry revision A before the DXFs are exported with the same mark; printing B as PDF
    // then makes the DXFs of A outdated.
    revise("A");
    for (const char* line : {"set diaExportDrawings chkButRevisionMark 1", "push diaExportDrawings export"}) Do(line);
    EXPECT_TRUE(fs::exists(folder + "/P_2_A.dxf"));
    revise("B");
    EXPECT_TRUE(!fs::exists(folder + "/P_2_A.dxf") && fs::exists(folder + "_old/P_2_A.dxf")) << Files(folder);
}

TEST_F(DrawingOutput, AFileOfAnotherNameLeavesThatOfTheSheetAsLongAsItHolds) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // Exports row 4, the drawing P_2. The name stands in quotation marks so that an empty one can
    // be given too, which leaves the choice to the program.
    const auto write = [](const std::string& name) {
        for (const std::string& line :
             {std::string("select Drawing_selection dia_draw_select_list 4"), std::string("action ExportDrawings"),
              "set diaExportDrawings textFileName \"" + name + '"', std::string("push diaExportDrawings export")})
            Do(line);
    };
    write("");
    write("surveyor");
    // The drawing has not changed, so its file under the usual name is as valid as the one under
    // the typed name.
    EXPECT_EQ(Files(folder), "P_2.dxf 999\n|surveyor.dxf 999\n|");
    SelectBeam();
    for (const char* line : {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib modify", "action NumberModified",
                             "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"})
        Do(line);
    write("surveyor");
    // The beam has changed, so P_2.dxf shows an old state and is put aside, though the new export
    // has another name.
    EXPECT_EQ(Files(folder), "surveyor.dxf 999\n|");
}

TEST_F(DrawingOutput, ChangedSheetsNeedANewRevisionOnceTheyWereIssued) {
    // The function that receives the messages is passed as a plain pointer, and a lambda can
    // become one only without captures. A static variable can be used in it all the same.
    static std::string told;
    // Prints all drawings and returns whether the program warned of sheets that changed without a
    // new revision. The text is emptied first, or an earlier warning would count again.
    const auto print = [] {
        told.clear();
        for (const char* line :
             {"push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint"})
            EXPECT_TRUE(vgRunScriptLine(line, [](const char* text) { told += text; })) << line;
        return told.find("of the same revision: ") != told.npos;
    };
    for (const char* line : {"push Drawing_selection select_all", "action IssueDrawing"}) Do(line);
    EXPECT_FALSE(print()) << told;
    SelectBeam();
    for (const char* line : {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib modify", "action NumberModified",
                             "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"})
        Do(line);
    EXPECT_TRUE(print()) << told;
    for (const char* line : {"push Drawing_selection select_all", "action DrawingRevisions", "set dia_mod_revh_dialog mod_revh_mark B",
                             "push dia_mod_revh_dialog add", "push dia_mod_revh_dialog close"})
        Do(line);
    // The new revision B settles the warning, before the sheets are issued again.
    EXPECT_FALSE(print()) << told;

    // Issues B, adds C and issues that too. With C the drawings themselves did not change, only
    // the revision did.
    for (const char* line : {"push Drawing_selection select_all", "action IssueDrawing", "push Drawing_selection select_all",
                             "action DrawingRevisions", "set dia_mod_revh_dialog mod_revh_mark C", "push dia_mod_revh_dialog add",
                             "push dia_mod_revh_dialog close", "push Drawing_selection select_all", "action IssueDrawing"})
        Do(line);
    for (const char* line : {"push Drawing_selection select_all", "action RemoveChangeSymbolsInDrawings"}) Do(line);
    EXPECT_FALSE(print()) << "without its signs of changes a sheet tells the same: " << told;
    SelectBeam();
    for (const char* line : {"action PartProperties", "set part_attrib profile IPE270", "push part_attrib modify", "action NumberModified",
                             "push Drawing_selection select_all", "push Drawing_selection dia_draw_select_update"})
        Do(line);
    EXPECT_TRUE(print()) << "the whole set got C, also what hadn't changed since B: " << told;
}

TEST_F(DrawingOutput, WhoOrdersDrawingsAgainIsToldWhichIssuedOnesShowSomethingElseNow) {
    static std::string told;
    for (const char* line : {"push Drawing_selection select_all", "action IssueDrawing"}) Do(line);
    SelectBeam();
    for (const char* line : {"action PartProperties", "set part_attrib profile IPE300", "push part_attrib modify", "action NumberModified",
                             "action SelectAll"})
        Do(line);
    // The first order brings the drawings up to date and must tell of it; the second finds nothing
    // changed and must be silent. Both kinds of drawings are tried, as each has to tell of its
    // own.
    for (const char* const order : {"action CreateSinglePartDrawings", "action CreateAssemblyDrawings"})
        for (const bool isFirst : {true, false}) {
            told.clear();
            EXPECT_TRUE(vgRunScriptLine(order, [](const char* text) { told += text; })) << told;
            EXPECT_EQ(told.find("of the same revision: ") != told.npos, isFirst) << order << ": " << told;
        }
}

TEST_F(DrawingOutput, MarksThatDifferOnlyInCapitalsAreTakenForNoOther) {
    const std::string model = db_get_project_directory_name(), folder = model + "/PlotFiles", former = folder + "_old";
    const auto issue = [] {
        for (const char* line : {"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action SelectAll",
                                 "action CreateAssemblyDrawings", "action DrawingList", "push Drawing_selection select_all"})
            Do(line);
        // The result is ignored, since the button refuses when there is nothing to update, as in
        // the first round.
        vgRunScriptLine("push Drawing_selection dia_draw_select_update", nullptr);  // grey where none is out of date
        for (const char* line :
             {"push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1", "set Plot print_on_multiple_sheets 0",
              "push Plot butPrint", "action ExportDrawings", "push diaExportDrawings export"})
            Do(line);
    };
    const auto givePrefix = [](const std::string& prefix) {
        for (const std::string& line :
             {std::string("action PartProperties"), "set part_attrib part_number_prefix " + prefix, std::string("push part_attrib modify")})
            Do(line);
    };
    issue();
    SelectBeam();
    givePrefix("a");  // as the assembly of the columns, A\1, but for the capital
    issue();
    const auto files = [](const std::string& mark) { return mark + ".dxf 999\n|" + mark + ".pdf %PDF|"; };
    // On a disk that ignores capitals a_1 and A_1 would be one file, so the assembly A\1 gets an
    // addition as soon as the part a\1 exists.
    EXPECT_EQ(Files(folder), files("A_1_assembly") + files("A_2") + files("P_1") + files("a_1"));
    EXPECT_TRUE(fs::exists(former + "/A_1.pdf") && fs::exists(former + "/A_1.dxf"));

    for (const char* line : {"action CreateBeam", "keyin 0,3000,0", "keyin 2000,3000,0", "action Interrupt"}) Do(line);
    selt_unselect_all();
    // The last id is that of the beam just created; SelectBeam would find the first beam as well.
    selt_select_object(SELT_ADD, productmodel::Structural().ObjectIds(DB_PART).back(), 0, SEL_PART);
    givePrefix("A");
    issue();
    // The new part is A\1, the same mark as the assembly of the columns and, but for the capital,
    // as the part a\1. All three need names that differ in more than capitals: A_1_assembly,
    // A_1_part and a_1.
    EXPECT_EQ(Files(folder), files("A_1_assembly") + files("A_1_part") + files("A_2") + files("A_3") + files("P_1") + files("a_1"));
    for (const char* line : {"action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "push diaNCFilesDialog create"}) Do(line);
    // The NC files of a\1 and A\1 must both exist, neither written over the other.
    EXPECT_EQ(tool_get_files_from_dir(model + "/DSTV_Profiles", "a_1*.nc1").size(), 2u);
}

TEST_F(DrawingOutput, MarksThatDifferOnlyInSeparatorsHaveFilesOfTheirOwn) {
    const std::string folder = db_get_project_directory_name() + "/PlotFiles";
    // With nothing selected the properties apply to the beams created next, not to one that
    // exists.
    selt_unselect_all();
    for (const auto& [prefix, y] : {std::pair("A/B", "3000"), {"A_B", "6000"}})
        for (const std::string& line :
             {std::string("action PartProperties"), std::string("set part_attrib part_number_prefix ") + prefix,
              std::string("push part_attrib ok"), std::string("action CreateBeam"), std::string("keyin 0,") + y + ",0",
              std::string("keyin 2000,") + y + ",0", std::string("action Interrupt")})
            Do(line);
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings", "action DrawingList",
                             "push Drawing_selection select_all", "action PrintDrawings", "set Plot plot_to_file 1", "push Plot butPrint"})
        Do(line);
    // Both the slash and the separator before the number become an underscore, so A/B and A_B lead
    // to the same A_B_1; one of the two parts gets the addition.
    EXPECT_TRUE(fs::exists(folder + "/A_B_1.pdf") && fs::exists(folder + "/A_B_1_part.pdf")) << Files(folder);
    // Both files come from one print, and neither may be put aside as an older state of the other.
    EXPECT_FALSE(fs::exists(folder + "_old")) << Files(folder + "_old");
}

TEST_F(DrawingOutput, ThePrinterCatalogIsKeptWithTheModel) {
    const char* catalog = "Plotter database handling";
    Do("action PrinterCatalog");
    EXPECT_TRUE(drive::SelectRows(catalog, "component_list", {1})) << drive::Dump(catalog);
    system.Press(catalog, "browse_printer");
    EXPECT_TRUE(drive::SelectRows("SelectPrinter", "printer_list", {1})) << drive::Dump("SelectPrinter");
    system.Press("SelectPrinter", "choose");
    EXPECT_EQ(drive::Text(catalog, "device") + ' ' + drive::Text(catalog, "extension"), "DWG dwg");
    // Moves on to another entry without inserting the first, whose device was only looked at. The
    // new entry takes over what row 8 holds and changes name, paper and one pen.
    EXPECT_TRUE(drive::SelectRows(catalog, "component_list", {8})) << drive::Dump(catalog);
    EXPECT_TRUE(drive::Type(catalog, "command_string", "Workshop"));
    EXPECT_TRUE(drive::Choose(catalog, "plottype", "A3"));
    system.Press(catalog, "pens");
    EXPECT_TRUE(drive::Type("Color table", "pen1", "5"));
    system.Press(catalog, "insert");
    system.Press(catalog, "close");
    // Closing asks whether to save the catalog; without this answer the new device would not be
    // there after the model is opened again.
    system.Press("plotdip_savedb_dialog", "ok");

    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    PlotDeviceEntry device;
    ASSERT_TRUE(prdb_find("Workshop", device));
    // The field pen1 is the first element, pens[0]. The device stays the PDF of row 8, while paper
    // and pen are those entered.
    EXPECT_EQ(std::tuple(std::string(device.device), prdb_paper_code(device), device.pens[0]), std::tuple("PDF file", 8, 5));
}

TEST_F(DrawingOutput, LayersOfExportsFollowTheirRules) {
    const char *layers = "diaDrawingExportLayers", *tree = "treeLayerControl", *properties = "tableLayerProperties";
    Select({4});
    Do("action ExportDrawings");
    system.Press("diaExportDrawings", "edit_layers");
    system.Press(layers, "butModifyLayers");
    system.Press("diaModifyLayers", "butAddLayer");
    // The added layer stands in row 26, behind those that exist; the same row is chosen for the
    // rule later.
    EXPECT_TRUE(drive::EditCell("diaModifyLayers", properties, 26, "colName", "Workshop parts")) << drive::Dump("diaModifyLayers");
    system.Press("diaModifyLayers", "butOk");

    // Parts get a rule of their own below the standard one, and that the new layer.
    Do("tree diaDrawingExportLayers treeLayerControl select \"Model object/Part\"");
    std::string entries;
    for (const std::string& entry : drive::OpenPopup(layers, tree)) entries += entry + '|';
    // The menu offers only what is possible here: the rule can get one below it or move down, but
    // not up.
    EXPECT_EQ(entries, "subOptAddNextLevelRule|subOptMoveRuleDown|");
    EXPECT_TRUE(drive::ChoosePopup("subOptAddNextLevelRule"));
    system.Press("diaLayerManagerRule", "ok");
    // The second round selects the rule by its old name, which works only if the cancelled change
    // left it alone. The path with the new name is used after the loop.
    for (const char* button : {"cancel", "ok"}) {  // a rule that exists survives a cancelled change, whatever its name
        Do("tree diaDrawingExportLayers treeLayerControl select \"Model object/Part/New layer rule\"");
        drive::OpenPopup(layers, tree);
        EXPECT_TRUE(drive::ChoosePopup("subOptEditRule"));
        EXPECT_TRUE(drive::Type("diaLayerManagerRule", "txtFldRuleName", "Workshop"));
        system.Press("diaLayerManagerRule", button);
    }
    Do("tree diaDrawingExportLayers treeLayerControl select \"Model object/Part/Workshop\"");
    system.Press(layers, "butSelectLayer");
    EXPECT_TRUE(drive::SelectRows("diaSelectLayer", properties, {26}));
    system.Press("diaSelectLayer", "butOk");
    Do("set diaDrawingExportLayers txtFldLayerFile firm");
    system.Press(layers, "save_as");
    // The rules were saved under the name firm, so cancelling the dialog does not lose them; they
    // are then chosen by that name.
    system.Press(layers, "butCancel");
    Do("set diaExportDrawings optMnuLayerFile firm");
    system.Press("diaExportDrawings", "edit_layers");
    system.Press(layers, "butOk");  // begins with those that are chosen, and keeps them so

    const std::string folder = system / "cad";
    // The folder must exist before the export: with one drawing selected the name would otherwise
    // become the file cad.dxf.
    fs::create_directory(folder);
    Do("set diaExportDrawings textFileName " + folder);
    system.Press("diaExportDrawings", "export");
    const auto written = LayersOf(folder + "/P_2.dxf");
    // The part must be on the new layer alone. Were the standard rule still in force beside the
    // new one, the layer Part would appear too.
    EXPECT_TRUE(written.contains("Workshop parts") && !written.contains("Part"));
}
