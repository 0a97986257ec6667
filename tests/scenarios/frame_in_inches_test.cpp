// A small frame in feet and inches, from the first click to what the workshop gets, in the real program and its own environment.

#include <gtest/gtest.h>

#include <cmath>
#include <regex>
#include <set>

#include "support/host_program.h"

namespace {

constexpr const char *inches = "Default imperial", *millimetres = "Default metric";

// The name typed here is also the name of the folder that Folder, NcFiles and the reports are read
// from, so two models of one test need different names.
std::string begin(const std::string& name) {
    return "action FileNew\nset NewModelDialog ModelNameTextField " + name + "\npush NewModelDialog NewModelOkButton\n";
}

// Goes after frame() with a span of 24', as it picks the two columns by their place. Picks in a
// view are in millimetres: 7465.2 is 24', or 7315.2, plus the same 150 by which the first pick
// lies beside its column. The two base details are placed before AutoConnection joins the rest.
const std::string connect = R"(action "Detail 1101"
pick "View_01 window_1" 150 0 2000
keyin 0,0,0
pick "View_01 window_1" 7465.2 0 2000
keyin 24',0,0
action Interrupt
action SelectAll
action AutoConnection
push diaAutoConnection connect
push diaAutoConnection close
)";

// A footing of 20' with stirrups. The five corners from 9'-6 to 10'-6 and back close the stirrup,
// the last corner typed a second time ends its shape, and the two points after that give the
// length over which the bars are spread. The 12 is a target: 21 bars leave 20 gaps, and at 11 7/8"
// these take 237 1/2" of the 240", which is what the drawing is asked for below.
const std::string footing = R"(action ConcreteBeamProperties
push diaConcreteBeam ok
action CreateConcreteBeam
keyin 0,10',0
keyin 20',10',0
action Interrupt
action RebarGroupProperties
set rebar_group optMnuStartHook "Hook of 135°"
set rebar_group optMnuEndHook "Hook of 135°"
set rebar_group optMnuRebarMethod target
set rebar_group txtFldTargetSpacing 12
push rebar_group ok
action CreateRebarGroup
pick "View_01 window_1" 3000 2900 -300
keyin 0,9'-6,0
keyin 0,9'-6,-2'
keyin 0,10'-6,-2'
keyin 0,10'-6,0
keyin 0,9'-6,0
keyin 0,9'-6,0
keyin 0,10',0
keyin 20',10',0
action Interrupt
)";

// Numbering goes first because the files are named by the numbers of the parts, such as P_1.nc1.
// NcFiles reads what this leaves in the folder of the model.
const std::string ncFiles = R"(action NumberModified
action CreateNCFiles
set diaNCFilesDialog PartsOption 0
push diaNCFilesDialog create
push diaNCFilesDialog close
)";

// Both arguments are typed as they stand, so the same frame can be given in either system: 12'-6"
// and 24' are 3810 and 7315.2. The top serves twice, as the top of the columns and as the level of
// the beam.
std::string frame(const char* top, const char* span) {  // W10X49 and W12X26 are what the dialogs of the environment in inches begin with
    return "action ColumnProperties\nset column_attrib profile W10X49\nset column_attrib material A992\nset column_attrib top " +
           std::string(top) + "\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin " + span +
           ",0\naction Interrupt\naction PartProperties\nset part_attrib profile W12X26\nset part_attrib material A992\n"
           "push part_attrib ok\naction CreateBeam\nkeyin 0,0," +
           top + "\nkeyin " + span + ",0," + top + "\naction Interrupt\n";
}

// Runs the whole program on typed scripts and reads its output and the files it leaves. A test
// mostly joins pieces of script, hands them to Play, then looks through the returned text, the
// reports in Folder or the maps of NcFiles.
class FrameInInches : public testing::Test {
protected:
    // Without a model the script has to make one with begin(); with one, its folder is handed over
    // and the program starts on it. A failed run is marked with EXPECT, so the test goes on and
    // the checks after it show the output as well.
    std::string Play(const std::string& script, const char* environment, const std::string& model = "") {
        std::vector<std::string> arguments{"--environment", environment};
        if (!model.empty()) arguments.push_back(Folder(model));
        const auto result = program.Run(script, arguments);
        EXPECT_EQ(result.code, 0) << result.output;
        return result.output;
    }
    std::string Folder(const std::string& model) const { return program.home / ("VorskGirdexModels/" + model); }
    // Keyed by file name, so comparing two maps compares the names and the contents at once.
    // Asking the map for a file that was not written gives an empty text, and the search in it
    // then fails. A folder that does not exist makes the iterator throw, which fails the test too.
    std::map<std::string, std::string> NcFiles(const std::string& model) const {
        std::map<std::string, std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(Folder(model) + "/DSTV_Profiles"))
            files[entry.path().filename()] = readFile(entry.path());
        return files;
    }
    // A new one for each test, as the fixture is built anew. Within a test its home stays, which
    // lets a later Play open a model that an earlier one saved.
    HostProgram program;
};

// Goes line by line so that a failure shows the line with its figure, and goes on to the next one.
// Besides units, the pattern looks for scales such as 1:20, bolts such as M20, and profiles and
// grades of the metric catalogs.
void expectInches(const std::string& text, const std::string& what) {
    static const std::regex metric(R"(mm|kg|c/c|\b1:\d|\bM\d\d|HEA|S235|C25/30|A500HW)");
    std::smatch found;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        EXPECT_FALSE(std::regex_search(line, found, metric)) << what << " has the metric figure " << found.str() << ": " << line;
}

}  // namespace

TEST_F(FrameInInches, HasNoMetricFigureInListsAndDrawings) {
    // The order matters: the connections and the footing have to stand before ncFiles numbers the
    // parts, and the reports and drawings made after that tell those numbers.
    std::string script = begin("Frame") + frame("12'-6\"", "24'") + connect + footing + ncFiles +
                         "action CreateReport\nset qz_report_dialog show_report 0\n";
    for (const char* list : {"bolt_list", "part_list", "phase_list", "rebar_list"})
        script += std::string("select qz_report_dialog qz_report_list ") + list + "\npush qz_report_dialog create_all\n";
    script +=
        "push qz_report_dialog close\naction SelectAll\naction CreateAssemblyDrawings\naction CreateCastUnitDrawings\naction DrawingList\n";
    // The command "drawing" writes the texts of the open drawing to the output. They are cut out
    // of it again further down.
    for (const char* row : {"1", "2", "3"})
        script += std::string("activate Drawing_selection dia_draw_select_list ") + row + "\ndrawing\naction CloseDrawing\n";
    const std::string told = Play(script + "action acmd_save_model\n", inches);
    std::map<std::string, std::string> lists;
    for (const char* name : {"part_list", "bolt_list", "rebar_list"}) {
        lists[name] = readFile(Folder("Frame") + "/" + name + ".qzr");
        expectInches(lists[name], name);
    }
    // The blank before 20'-0" keeps a longer figure that ends the same way from passing. No steel
    // is set out at that length; it is the footing.
    for (const char* row : {"W12X26", "PL3/8X6-1/2", "PL3/4X18", " 20'-0\""})
        EXPECT_NE(lists["part_list"].find(row), std::string::npos) << lists["part_list"];
    // These are patterns and not plain texts: a blank with a plus takes the padding of a column
    // however wide it is.
    for (const char* row : {"A325N +3/4\" +2 1/4\" ", "F1554-36 +3/4\" +1'-4\""})
        EXPECT_TRUE(std::regex_search(lists["bolt_list"], std::regex(row))) << lists["bolt_list"];
    // A question mark in the list stands for a length that was not found.
    EXPECT_EQ(lists["bolt_list"].find('?'), std::string::npos) << "the catalog has these lengths\n" << lists["bolt_list"];

    // The line breaks on both sides ask for a line that holds the thickness and nothing else, so
    // PL3/8 followed by a width, or a fraction split in two, would fail.
    EXPECT_NE(NcFiles("Frame")["P_1002.nc1"].find("\n  PL3/8\n"), std::string::npos) << "3/8 is one size";

    std::string drawn;  // the texts of the drawings
    // Takes each stretch from the echo of the command "drawing" to the next echoed command.
    // DrawingList is not caught, as it is written with a capital and comes after "action". If no
    // command follows, the stretch runs to the end of the output.
    for (size_t at = told.find("> drawing"); at != std::string::npos; at = told.find("> drawing", at + 1))
        drawn += told.substr(at, told.find("\n>", at) - at);
    // Two words and two figures at the head of a row say what an object is and where it stands.
    // They are not texts on the sheet, so they are taken out before the search for metric figures.
    expectInches(std::regex_replace(drawn, std::regex(R"((\w+ +){2}[\d.]+ +[\d.]+)"), ""), "a drawing");
    // The holes of 1 5/16" are those of the base plates: rods of 3/4" with a tolerance of 9/16",
    // the figure that the test of the anchor holes reads from the dialog.
    for (const char* text : {"21 - #4", "@  11 7/8\"", "PL3/4X18", "1\" = 1'-0\"", "4 Ø1 5/16\""})
        EXPECT_NE(drawn.find(text), std::string::npos) << text << drawn;
}

TEST_F(FrameInInches, CombinesItsLoadsByTheCodeOfItsEnvironment) {
    // The open dialogs are listed while the one for generating is still up, as its title names the
    // code. The table is shown after ok, when the factors are in it.
    const std::string told = Play(begin("Loads") + frame("12'-6\"", "24'") + R"(action SelectAll
action NewAnalysisModel
push diaAnalysisModelAttributesNew ok
action LoadCombinations
push dia_all_combinations generate
dialogs
push dia_load_combination_generation_ibc ok
show dia_all_combinations
)",
                                  inches);
    EXPECT_NE(told.find("Generate load combinations - IBC"), std::string::npos) << told;
    EXPECT_NE(told.find("1.4"), std::string::npos) << "times the dead load\n" << told;
}

TEST_F(FrameInInches, IsConnectedAsShopsSetItOut) {
    // One beam from start to end. The closing Interrupt ends the command, so that these pieces can
    // be put one after another in any order.
    const auto part = [](const std::string& profile, const std::string& start, const std::string& end) {
        return "action PartProperties\nset part_attrib profile " + profile + "\npush part_attrib ok\naction CreateBeam\nkeyin " + start +
               "\nkeyin " + end + "\naction Interrupt\n";
    };
    // The tops of the floor beams are at 13'-10 1/2", which is 166.5"; the count of rows further
    // down starts from that figure. The column goes on to 20', well above them. The landing and
    // the stringer have no column.
    const std::string column =
                          "action ColumnProperties\nset column_attrib top 20'\npush column_attrib ok\naction CreateColumn\nkeyin 0,20'\n",
                      beams =
                          part("W18X40", "0,20',13'-10 1/2", "30',20',13'-10 1/2") + part("W16X26", "0,20',13'-10 1/2", "0,40',13'-10 1/2"),
                      other = part("W16X26", "0,20',13'-10 1/2", "0,0,13'-10 1/2"),
                      stringer = part("W18X35", "0,0,13'-6", "25',0,13'-6") + part("C12X20.7", "10',18',0", "10',0,13'-6"),
                      landing = part("C8X11.5", "20',0,14'", "20',4',14'") + part("C10X15.3", "20',6\",14'", "4',6\",0");
    // A case puts these together in the order joined, tabs, all: the dialog has to be open before
    // its type can be set, and the type has to be set before connect is pushed. Without tabs the
    // type stays as the dialog has it.
    const std::string joined = "action SelectAll\naction AutoConnection\n",
                      all = "push diaAutoConnection connect\npush diaAutoConnection close\n",
                      tabs = "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n";
    // In the first case 6, 12, 18 and 24 half inches are rows 3" apart that start 3" below the top
    // of the beams; the 35 of the second is 17 1/2". An empty set for a case with a column says
    // that the column itself gets no such holes.
    const struct {
        const char* name;
        std::string script;
        const char* told;
        std::set<int> rows;  // of holes in the column, in half inches below the top of its beams
    } cases[] = {
        {"Floor", column + beams + joined + all, "Bolts: 16, bolt groups: 2", {6, 12, 18, 24}},
        {"Both sides of the web", column + beams + other + joined + all, "Bolts: 18, bolt groups: 3", {6, 12, 18, 24, 35}},
        {"Shear tabs", column + beams + other + joined + tabs + all, "Bolts: 12, bolt groups: 3", {}},
        {"Twelve inches", column + part("W12X40", "0,20',13'-10 1/2", "30',20',13'-10 1/2") + joined + tabs + all, "Bolts: 3,", {}},
        {"Deep stringer", landing + joined + tabs + all, "Bolts: 2,", {}},
        {"Steep stringer", stringer + joined + all, "Bolts: 3,", {}}};  // its file says when it falls to pieces
    for (const auto& c : cases) {
        const std::string told = Play(begin(c.name) + c.script + ncFiles + "model\ndiscard\n", inches);
        EXPECT_NE(told.find(c.told), std::string::npos) << c.name << told;
        std::set<int> rows;
        // The column is made first in the cases that have one, and its file is looked for under
        // P_1. In the others the rows are gathered too but not compared.
        std::istringstream lines(NcFiles(c.name)["P_1.nc1"]);
        double along = 0, aside = 0, hole = 0;
        for (std::string line; std::getline(lines, line);)
            if (std::sscanf(line.c_str(), " %*c %lf%*c %lf %lf", &along, &aside, &hole) == 3 && hole > 20 && hole < 21)
                rows.insert(int(std::lround((166.5 - along / 25.4) * 2)));
        // The cases are told apart by how their script begins, so a new case with a column has to
        // put it first or its rows go unchecked.
        if (c.script.starts_with(column)) {
            EXPECT_EQ(rows, c.rows) << c.name;
        }
    }
}

TEST_F(FrameInInches, AMonorailHangsFromItsBeamsByTheGaugesOfTheTrade) {
    // The beams have their tops at 14', or 168". Less 13.8" and 18" of height that gives the
    // undersides, 154.2" and 150", where the top of the rail is put.
    const struct {
        std::string beam, underside;
        // Half of what the gauge leaves of the flange is the distance to its edge: 6.73" less 3
        // 1/2" gives twice 41.02 mm, 7.5" gives twice 50.80, and 5" less 2 3/4" gives twice 28.57.
        // The letter u is the lower flange, of the beam, and o the upper one, of the rail.
        std::set<std::string> holes;  // of 3/4" bolts: gauges of 3 1/2" on 6.73" and 7.5", and of 2 3/4" on 5"
    } cases[] = {{"W14X30", "154.2\"", {"u 41.02      20.64", "u 129.92      20.64", "o 28.57      20.64", "o 98.42      20.64"}},
                 {"W18X50", "150\"", {"u 50.80      20.64", "u 139.70      20.64", "o 28.57      20.64", "o 98.42      20.64"}}};
    for (const auto& [beam, underside, expected] : cases) {
        const std::string beams = "action PartProperties\nset part_attrib profile " + beam +
                                  "\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,14'\nkeyin 0,10',14'\n"
                                  "action Interrupt\naction PartProperties\nset part_attrib profile S12X31.8\npush part_attrib ok\n"
                                  "action CreateBeam\nkeyin -5',5'," +
                                  underside + "\nkeyin 5',5'," + underside + "\naction Interrupt\n";
        Play(begin(beam) + beams + "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\n" + ncFiles + "discard\n",
             inches);
        std::set<std::string> holes;
        // The holes are in two parts, the beam and the rail, so the files are read together. The
        // pattern leaves out the place along the part, and the set then makes one entry of the
        // holes that share a gauge line.
        for (const auto& [name, file] : NcFiles(beam)) {
            static const std::regex hole(R"(  ([uo]) +[\d.]+. +([\d.]+ +[\d.]+)\n)");
            for (std::sregex_iterator at(file.begin(), file.end(), hole), end; at != end; ++at)
                holes.insert((*at)[1].str() + ' ' + (*at)[2].str());
        }
        EXPECT_EQ(holes, expected) << beam;
    }
}

TEST_F(FrameInInches, ConnectionsHoldWhatTheyJoin) {
    // The top is typed without quotes and the place as two coordinates, the foot being at level 0.
    const auto column = [](const std::string& profile, const std::string& top, const std::string& at) {
        return "action ColumnProperties\nset column_attrib profile " + profile + "\nset column_attrib top " + top +
               "\npush column_attrib ok\naction CreateColumn\nkeyin " + at + "\naction Interrupt\n";
    };
    // With the depth at Middle the typed points are at half the height of the beam and not at its
    // top. The levels in the cases below are worked out for that.
    const auto beam = [](const std::string& profile, const std::string& start, const std::string& end) {
        return "action PartProperties\nset part_attrib profile " + profile +
               "\nset part_attrib position_depth Middle\npush part_attrib ok\naction CreateBeam\nkeyin " + start + "\nkeyin " + end +
               "\naction Interrupt\n";
    };
    // Here connect hides the one above, which also sets base details, and all selects, connects
    // and then looks for clashes. The clash check selects anew, so that it takes in the plates and
    // bolts that the connection has just made.
    const std::string check = "action SelectAll\naction ClashCheckManager\n", select = "action SelectAll\naction AutoConnection\n",
                      tabs = "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n",
                      connect = "push diaAutoConnection connect\npush diaAutoConnection close\n", all = select + connect + check,
                      post = column("HSS8X8X3/8", "2'", "10',0");
    // Many levels are set so that steel touches steel. The lifting beam: 156" less 6.11", half of
    // the W12X26, less 5", half of the S10X25.4, is 144.89". The post: 24" and 6.87", half of the
    // W14X22, is 30.87" or 2.5725'. Whoever changes a profile has to change its level too.
    const struct {
        const char* name;
        std::string script;
        const char* told;
    } cases[] = {
        {"Lifting beam", beam("W12X26", "20',0,13'", "20',18',13'") + beam("S10X25.4", "19'-6,9',144.89", "30',9',144.89") + all,
         "Bolts: 4, bolt groups: 1, welds: 0"},
        {"Steep round brace", column("HSS8X8X3/8", "13'", "0,0") + beam("HSS4.500X0.237", "0,0,0", "9',0,12'-6") + all,
         "Bolts: 2, bolt groups: 1, welds: 2"},
        {"Square brace", column("W10X49", "13'", "0,0") + beam("HSS4X4X1/4", "0,0,0", "9',0,12'-6") + all,
         "Bolts: 2, bolt groups: 1, welds: 2"},
        {"Square chevron", beam("W12X26", "0,0,10'", "20',0,10'") + beam("HSS4X4X1/4", "4',0,2'", "10',0,10'") + all,
         "Bolts: 2, bolt groups: 1, welds: 2"},
        {"Post", post + beam("W14X22", "0,0,2.5725'", "20',0,2.5725'") + all, "Bolts: 4, bolt groups: 1"},
        {"Post across", post + beam("W14X22", "10',-8',2.5725'", "10',8',2.5725'") + all, "Bolts: 4, bolt groups: 1"},
        {"Corner", beam("C10X15.3", "0,0,3'", "0,5',3'") + beam("C10X15.3", "0,5',3'", "12',5',3'") + all, "bolt groups: 1, welds: 1"},
        {"Under a wide girder", column("W8X31", "14'", "10',0") + beam("W24X55", "10',-5',14.9833'", "10',5',14.9833'") + all,
         "Bolts: 4, bolt groups: 1"},
        {"Canopy behind a beam",
         column("W10X33", "14'", "10',0") + beam("W14X22", "10',0,10'", "10',10',10'") +
             beam("HSS6X4X1/4", "10',0,9.073'", "10',-5',9.073'") + all,
         "Bolts: 10, bolt groups: "},
        {"Canopy behind a tab",
         column("W10X33", "14'", "10',0") + beam("W14X22", "10',0,10'", "10',10',10'") +
             beam("HSS6X4X1/4", "10',0,9.073'", "10',-5',9.073'") + select + tabs + connect + check,
         "Bolts: 7, bolt groups: 2"},
        {"Tab", beam("W14X30", "0,0,3'", "20',0,3'") + beam("W16X26", "10',0,2.92'", "10',16',2.92'") + select + tabs + connect + check,
         "Bolts: 4, bolt groups: 1"}};
    for (const auto& c : cases) {
        // The command "model" comes last, so its counts of bolts, groups and welds are those after
        // the connection. The expected text is a stretch of that row, and a case may leave off the
        // end of it.
        const std::string told = Play(begin(c.name) + c.script + ncFiles + "model\ndiscard\n", inches);
        EXPECT_NE(told.find(c.told), std::string::npos) << c.name << told;
    }
    std::set<int> rows;  // of the tab, in hundredths of an inch: as punches and tables have them, though the girder is lower than the beam
    // Takes the holes of 13/16" on the face v and keeps the second figure, across the part. The
    // first one, along it, is passed over, so the holes of one row give one entry.
    static const std::regex hole(R"(  v +[\d.]+. +([\d.]+) +20.64\n)");
    const std::string file = NcFiles("Tab")["P_2.nc1"];
    for (std::sregex_iterator at(file.begin(), file.end(), hole), end; at != end; ++at)
        rows.insert(int(std::lround(std::stod((*at)[1].str()) / 0.254)));
    // This has to stop the test: with no rows the next line would read from an empty set.
    ASSERT_EQ(rows.size(), 4u) << file;
    // Four rows 3" apart, 9" from the first to the last. A pitch that was rounded to millimetres,
    // 75 or 76, would not give 900.
    EXPECT_EQ(*rows.rbegin() - *rows.begin(), 900);
}

TEST_F(FrameInInches, ARoofOfPurlinsAndTiesIsConnectedAsTheTradeDoes) {
    // The depth decides what the typed level means: Behind hangs the beam below it, Front sets it
    // on top, Middle centres it. A purlin at Front and a rafter at Behind can thus both be typed
    // at 12' and touch there. The question about the work area is answered beforehand, before the
    // points that may raise it.
    const auto beam = [](const std::string& profile, const std::string& start, const std::string& end, const char* depth = "Front") {
        return "action PartProperties\nset part_attrib profile " + profile + "\nset part_attrib position_depth " + depth +
               "\npush part_attrib ok\nanswer \"Objects outside work area\" 1\naction CreateBeam\nkeyin " + start + "\nkeyin " + end +
               "\naction Interrupt\n";
    };
    // The rafters of the tie rise 15' over 20', so 12' in from the eaves they are 9' higher, at
    // 21', and both ends of the tie lie on their lines. The beam on the column rises 20" over 20',
    // or 1 in 12. The steep one rises 12' over 16'.
    const std::string rafter = beam("W12X26", "0,0,12'", "16',0,12'", "Behind"),
                      tie = beam("W12X26", "0,0,12'", "0,20',27'", "Middle") + beam("W12X26", "0,40',12'", "0,20',27'", "Middle") +
                            beam("HSS4X4X1/4", "0,12',21'", "0,28',21'", "Middle"),
                      onColumn =
                          "action ColumnProperties\nset column_attrib rotation Top\n"
                          "set column_attrib top \"20'-1\\\"\"\npush column_attrib ok\naction CreateColumn\nkeyin 0,40'\n"
                          "action Interrupt\n" +
                          beam("W24X62", "0,40',20'", "0,20',21'-8\"", "Behind"),
                      steep =
                          "action ColumnProperties\nset column_attrib profile HSS8X8X3/8\nset column_attrib top 13'\n"
                          "push column_attrib ok\naction CreateColumn\nkeyin 0,0\naction Interrupt\n" +
                          beam("W12X26", "0,0,12'", "16',0,24'", "Middle"),
                      reports =
                          "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\n"
                          "select qz_report_dialog qz_report_list bolt_list\npush qz_report_dialog create_all\n"
                          "select qz_report_dialog qz_report_list weld_list\npush qz_report_dialog create_all\n"
                          "select qz_report_dialog qz_report_list connection_list\npush qz_report_dialog create_all\n"
                          "push qz_report_dialog close\n";
    // The field roots is the type chosen in the dialog, list the report to be read and row a
    // pattern for a line of it. The two cases with the steep rafter have the same steel and ask
    // for the same fin plate, though the second one chooses end plates.
    const struct {
        const char* name;
        std::string script;
        const char* roots;
        const char *list, *row;
    } cases[] = {
        {"Channel", rafter + beam("C8X11.5", "8',-5',12'", "8',5',12'"), "End plates", "bolt_list", "Washer +F436-BEVEL +5/8\" .* 2 "},
        {"Free end", rafter + beam("C8X11.5", "8',-5',12'", "8',8\",12'"), "End plates", "weld_list", "Welds 0"},
        {"Steep rafter", steep, "Fin plates (shear tabs)", "connection_list", "Fin plate .* ok"},
        {"On its post", steep, "End plates", "connection_list", "Fin plate .* ok"},
        {"Collar tie", tie, "Fin plates (shear tabs)", "weld_list", "2 +P.1 +P.2 +Site"},
        {"Flange over its plate", onColumn, "End plates", "weld_list", "Welds 1 .* 6'-1 3/4\""}};
    for (const auto& c : cases) {
        Play(begin(c.name) + c.script + "action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"" +
                 c.roots + "\"\npush diaAutoConnection connect\npush diaAutoConnection close\n" + reports + ncFiles + "discard\n",
             inches);
        // The reports have the three lists in every case, whichever of them the case names, as the
        // connection list is read for each of them below.
        const std::string list = readFile(Folder(c.name) + "/" + c.list + ".qzr");
        EXPECT_TRUE(std::regex_search(list, std::regex(c.row))) << c.name << '\n' << list;
        // No connection may come with a warning, also where the case itself looks at bolts or
        // welds.
        EXPECT_EQ(readFile(Folder(c.name) + "/connection_list.qzr").find("warning"), std::string::npos) << c.name;
    }
    // 34.92 mm is 1 3/8", and 17.46 is 11/16", the hole of the 5/8" bolts that the washers of this
    // case are for.
    EXPECT_NE(NcFiles("Channel")["P_2.nc1"].find("s     34.92      17.46"), std::string::npos) << "1 3/8\" from its back";
}

TEST_F(FrameInInches, TheSpliceOfTwoGirdersOverAPostEndsAboveItsPlate) {
    // The posts end at 126.3125", which is 144" less the 17 11/16" of the girder, so the girders
    // rest on them. The point at 30' is typed twice because one girder ends there and the next one
    // starts.
    const std::string told = Play(begin("Spliced") + R"(action ColumnProperties
set column_attrib profile HSS10X10X1/2
set column_attrib top 126.3125"
push column_attrib ok
action CreateColumn
keyin 0,0
keyin 30',0
keyin 60',0
action Interrupt
action PartProperties
set part_attrib profile W18X35
set part_attrib position_depth Behind
push part_attrib ok
action CreateBeam
keyin 0,0,12'
keyin 30',0,12'
keyin 30',0,12'
keyin 60',0,12'
action Interrupt
action SelectAll
action AutoConnection
push diaAutoConnection connect
push diaAutoConnection close
model
action acmd_save_model
)",
                                  inches);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "2 x SPLICE PLATE", told);
    // The program says this when parts of one connection get in the way of those of another. At
    // the middle post the splice and the cap meet, and it must not be said there.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "stand in those of the connection beside it", told);
}

TEST_F(FrameInInches, ABeamThatIsPlacedByItsTopRestsOnItsPosts) {
    // 156.1875" is the 12' of the posts and 12 3/16" for the beam, which is placed by its top. It
    // reaches 8" past the posts at both ends. The question is answered before RunAnalysis, which
    // would otherwise wait for it.
    const std::string told = Play(begin("Posts") + R"(action ColumnProperties
set column_attrib profile HSS8X8X3/8
set column_attrib top 12'
push column_attrib ok
action CreateColumn
keyin 0,0
keyin 20',0
action Interrupt
action PartProperties
set part_attrib profile W12X26
push part_attrib ok
action CreateBeam
keyin -8",0,156.1875"
keyin 248",0,156.1875"
action Interrupt
action SelectAll
action AutoConnection
push diaAutoConnection connect
push diaAutoConnection close
action NumberModified
action PointLoadProperties
set diaLoadMPointLoad loadm_Pz_input -1.8
set diaLoadMPointLoad optmnu_load_group Snow
push diaLoadMPointLoad ok
action CreatePointLoad
keyin 10',0,156.1875"
action Interrupt
action SelectAll
action NewAnalysisModel
push diaAnalysisModelAttributesNew ok
action AnalysisPartProperties
set analysis_part_column_dialog restraint_combination1 "Support fixed"
push analysis_part_column_dialog modify
push analysis_part_column_dialog cancel
answer qualified 1
action RunAnalysis
action CreateReport
set qz_report_dialog show_report 0
select qz_report_dialog qz_report_list member_force_list
push qz_report_dialog create_all
push qz_report_dialog close
discard
)",
                                  inches);
    const std::string forces = readFile(Folder("Posts") + "/member_force_list.qzr");
    // The load of 1.8 stands at 10', midway between posts at 0 and 20', so either one carries half
    // of it, pressed and hence with a minus.
    EXPECT_TRUE(std::regex_search(forces, std::regex("COLUMN .* -0.90 "))) << told << forces;
}

TEST_F(FrameInInches, HolesEdgesAndPlatesAreThoseOfTheTablesThatDetailersKnow) {
    // The places are whole lines with "keyin" and a line break, so one call can set several
    // columns of a profile.
    const auto columns = [](const char* profile, const std::string& places) {
        return std::string("action ColumnProperties\nset column_attrib profile ") + profile +
               "\npush column_attrib ok\naction CreateColumn\n" + places + "action Interrupt\n";
    };
    // Rises 2' over 6', starting at the column, with its middle on the line.
    const auto slope = [](const char* profile) {
        return std::string("action PartProperties\nset part_attrib profile ") + profile +
               "\nset part_attrib position_depth Middle\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,8'\nkeyin 0,6',10'\n"
               "action Interrupt\n";
    };
    // The pieces are joined to one column or to two. The beam sets its bolts in the dialog of the
    // joint and is then connected by hand, by picks. The bases pick a second column at 6216, which
    // is 20', or 6096 mm, plus 120, so they need the W10X45 that they bring along.
    const std::string beam =
                          "action PartProperties\nset part_attrib profile W12X26\npush part_attrib ok\naction CreateBeam\n"
                          "keyin 0,0,8'\nkeyin 0,6',8'\naction Interrupt\nplan\naction ComponentCatalog\n"
                          "activate ElementCatalogDialog tableElements 2\nset joint_101 diameter 1 1/4\"\n"
                          "push joint_101 apply_button\naction \"Joint 101\"\npick \"View_02 window_1\" 120 0 1500\n"
                          "pick \"View_02 window_1\" 0 1200 2400\npick \"View_02 window_1\" 0 0 0 2\naction Interrupt\n",
                      bases = columns("W10X45", "keyin 20',0\n") +
                              "action \"Detail 1101\"\npick \"View_01 window_1\" 120 0 1500\nkeyin 0,0,0\n"
                              "pick \"View_01 window_1\" 6216 0 1500\nkeyin 20',0,0\naction Interrupt\n",
                      angles = "action CreateTwinProfile\nkeyin 0,0,0\nkeyin 20',0,12'\naction Interrupt\n",
                      arm =
                          "action PartProperties\nset part_attrib profile HSS6X4X1/4\npush part_attrib ok\naction CreateBeam\n"
                          "keyin 0,0,9'\nkeyin 0,5',9'\nkeyin 20',0,9'\nkeyin 25',0,9'\nkeyin 0,0,9'\nkeyin 0,-5',9'\naction Interrupt\n",
                      select = "action SelectAll\naction AutoConnection\n",
                      join = "push diaAutoConnection connect\npush diaAutoConnection close\n",
                      connect = select + "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n" + join,
                      two = columns("W10X33", "keyin 0,0\nkeyin 20',0\n"), one = columns("W10X33", "keyin 0,0\n");
    // The field told is a pattern, while hole is a plain text in which the blanks count too. Bolts
    // of 1 1/4" get holes of 34.93 mm, or 1 3/8", 1 3/4" from the edge and 101.6 mm, or 4", apart.
    // The two bases have columns of different weight and yet one plate, hence 2 x, with holes of 1
    // 5/16".
    const struct {
        const char* name;
        std::string script;
        const char *told, *file, *hole;
    } cases[] = {{"Large bolts", one + beam, "Bolts: 4,", "P_1001.nc1", "  v     155.57s     44.45      34.93\n  v     155.57s    146.05"},
                 {"Bases", one + bases, "2 x BASE PLATE +P.1001 PL3/4\".16\" .* 1'-6\"", "P_1001.nc1", "50.80      33.34"},
                 {"Twin angles", two + angles + connect, "Bolts: 4,", "P_2.nc1", " 63.50      20.64"},
                 {"Slope", one + slope("W16X26") + select + join, "Bolts: 8,", "P_1001.nc1", " 20.64"},
                 {"Sloping tube", one + slope("HSS8X4X3/8") + select + join, "Bolts: 4,", "P_1001.nc1", "357.19s    114.30"},
                 {"Arms", two + arm + connect, "Bolts: 8, bolt groups: 2, welds: 3", "P_1001.nc1", " 20.64"}};
    for (const auto& c : cases) {
        // The order of the two names matters: the files can be read only after Play has written
        // them.
        const std::string told = Play(begin(c.name) + c.script + ncFiles + "model\ndiscard\n", inches), file = NcFiles(c.name)[c.file];
        EXPECT_TRUE(std::regex_search(told, std::regex(c.told))) << c.name << told;
        EXPECT_NE(file.find(c.hole), std::string::npos) << c.name << '\n' << file;
    }
}

// A girder of 14" and 90 lb has 10" between its fillets as mills roll them, one of 18" and 35 lb 15 1/2".
TEST_F(FrameInInches, EndPlatesLieBetweenTheFilletsAsMillsRollThem) {
    // The field most is the room between the fillets in inches, and rows the rows of bolts that
    // are expected in it.
    const struct {
        const char *girder, *beam;
        double most, rows;
    } cases[] = {{"W14X90", "W14X22", 10, 3}, {"W18X35", "W18X35", 15.5, 4}};
    for (const auto& c : cases) {
        const auto beam = [](const std::string& profile, const std::string& places) {
            return "action PartProperties\nset part_attrib profile " + profile + "\npush part_attrib ok\naction CreateBeam\n" + places;
        };
        // The beam starts at 20', in the middle of the girder of 40', and their tops are level.
        // The text is kept under a name because the matches below point into it.
        const std::string told = Play(begin(c.girder) + beam(c.girder, "keyin 0,16',12'\nkeyin 40',16',12'\n") +
                                          beam(c.beam, "keyin 20',16',12'\nkeyin 20',32',12'\n") +
                                          "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\nmodel\ndiscard\n",
                                      inches);
        std::smatch length;
        // Three shapes of a length have to be read: 10", 9 7/8" and 1'-3 1/2". The foot and the
        // fraction may be missing, the inches may not. It is an ASSERT because the figures below
        // are taken from the match.
        ASSERT_TRUE(std::regex_search(told, length, std::regex("END PLATE .* A36 +(1'-)?(\\d+)(?: (\\d+)/(\\d+))?\""))) << told;
        const double plate =
            12 * length[1].matched + std::stod(length[2]) + (length[3].matched ? std::stod(length[3]) / std::stod(length[4]) : 0);
        EXPECT_LE(plate, c.most) << told;
        // The plate may fall short by less than a quarter of an inch, so one that is merely small
        // enough does not pass.
        EXPECT_GT(plate, c.most - 0.25) << told;
        // Two bolts to a row: 6 for the first girder and 8 for the second.
        EXPECT_NE(told.find("Bolts: " + std::to_string(int(2 * c.rows)) + ","), std::string::npos) << told;
    }
}

TEST_F(FrameInInches, DrawingsOfRaftersAndCornerColumnsCanBeHandedOut) {
    // The ends go in pairs, start and end of one beam after another. The profile is pasted in
    // before a line break, so a caller can add further settings behind it, as the beam with its
    // depth does below.
    const auto beams = [](const char* profile, std::initializer_list<const char*> ends) {
        std::string script =
            std::string("action PartProperties\nset part_attrib profile ") + profile + "\npush part_attrib ok\naction CreateBeam\n";
        for (const char* end : ends) script += std::string("keyin ") + end + '\n';
        return script + "action Interrupt\n";
    };
    // Connects, numbers, draws and opens the first drawing of the list. The last test of this
    // group puts another type and another row into this text, so its wording has to stay findable.
    const std::string tabs =
        "action SelectAll\naction AutoConnection\n"
        "set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
        "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\n"
        "action CreateAssemblyDrawings\naction DrawingList\nshow Drawing_selection\n"
        "activate Drawing_selection dia_draw_select_list 1\ndrawing\ndiscard\n";
    // With 1/2" to the foot the rafter is 2 1/2" higher at 5' and 5" higher at 10', which are the
    // levels of the purlins. The same slope is 2.39°, so a plumb purlin meets the rafter at
    // 87.61°.
    const std::string rafter = beams("W12X19", {"20',0,10'", "20',20',10'10"}) +  // 1/2" to the foot, with purlins on both sides
                               beams("W8X10", {"0,5',10'2-1/2", "20',5',10'2-1/2", "20',5',10'2-1/2", "40',5',10'2-1/2", "0,10',10'5",
                                               "20',10',10'5", "20',10',10'5", "40',10',10'5"}),
                      column =
                          "action ColumnProperties\nset column_attrib profile W10X33\nset column_attrib top 22'\n"
                          "push column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 20',0\naction \"Detail 1101\"\n"
                          "pick \"View_01 window_1\" 120 0 1500\nkeyin 0,0,0\naction Interrupt\n" +
                          beams("W12X14",
                                {"0,0,11'", "0,16',11'", "0,0,22'", "0,16',22'8", "0,0,11'", "20',0,11'", "0,0,22'", "20',0,22'"}) +
                          beams("HSS4X4X1/4", {"0,0,0", "20',0,11'"});
    // Counts how often a pattern is found, so that the checks can ask for exactly one mark and not
    // just for some.
    const auto count = [](const std::string& drawn, const char* pattern) {
        const std::regex wanted(pattern);
        return std::distance(std::sregex_iterator(drawn.begin(), drawn.end(), wanted), {});
    };
    const std::string ofRafter = Play(begin("Rafter") + rafter + tabs, inches);
    EXPECT_EQ(count(ofRafter, "SECTION_MARK"), 1) << "one for all pairs of tabs\n" << ofRafter;
    EXPECT_EQ(count(ofRafter, "2 Ø13/16"), 2) << "each sort of hole is told once, where one sees it\n" << ofRafter;
    EXPECT_EQ(count(ofRafter, "87\\.61°"), 1) << "of all tabs, as their purlins hang plumb\n" << ofRafter;
    const std::string ofColumn = Play(begin("Column") + column + tabs, inches);
    // The dots stand for the brackets and the backslash of the mark, which would need escaping in
    // a pattern.
    EXPECT_EQ(count(ofColumn, "A.1. . COLUMN .*ARCH C"), 1) << "rather than figures that nobody can read\n" << ofColumn;
    // The commands with "run" take millimetres: 6096 and 4877 are 20' and 16'. The first beam is
    // connected on its own as the dialog has it; the two across it come later and get their tabs
    // from the text that is added below.
    const std::string middleColumn =
        "run acmd_create_column \"\" pos#6096:4877:0\nrun acmd_create_part_by_two_points beam pos#6096:4877:3600;12192:4877:3600\n"
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\n"
        "run acmd_create_part_by_two_points beam pos#6096:4877:3600;6096:9754:3600\n"
        "run acmd_create_part_by_two_points beam pos#6096:0:3600;6096:4877:3600\nview3d 0 -90\naction \"Detail 1101\"\n"
        "pick \"View_02 window_1\" 5976 4877 0\nkeyin 20',16',0\naction Interrupt\n";
    const std::string ofMiddle = Play(begin("Middle") + middleColumn + tabs, inches);
    EXPECT_EQ(count(ofMiddle, "A.1. . COLUMN .*ARCH C"), 1) << "rather than holes that are dots\n" << ofMiddle;

    // One of two beams on a web has a longer plate, so its ends are named. Beside it they would leave it a third of its scale.
    std::string beam =
        "action ColumnProperties\npush column_attrib ok\naction CreateColumn\nkeyin 0,0\nkeyin 0,16'\nkeyin 0,32'\n"
        "action Interrupt\n" +
        beams("W14X22\nset part_attrib position_depth Behind", {"0,0,12'", "0,16',12'", "0,16',12'", "0,32',12'"}) + tabs;
    // The counts 23 and 13 are the lengths of the texts that are replaced. Change the texts in
    // tabs and these have to follow.
    beam.replace(beam.find("Fin plates (shear tabs)"), 23, "End plates");
    beam.replace(beam.find("select_list 1"), 13, "select_list 3");
    const std::string ofBeam = Play(begin("Beam") + beam, inches);
    std::vector<double> heights;
    // Keeps the second figure of place, the height on the sheet, of views whose name begins with A
    // or B.
    static const std::regex view(R"(DRAWING_VIEWS +\d+ +[\d.]+ +([\d.]+) +[AB])");
    for (std::sregex_iterator at(ofBeam.begin(), ofBeam.end(), view), end; at != end; ++at) heights.push_back(std::stod((*at)[1]));
    // Stops here if a view is missing, as the next line takes three of them by their index.
    ASSERT_EQ(heights.size(), 3u) << ofBeam;
    EXPECT_GT(heights[0], std::max(heights[1], heights[2]) + 50) << "the beam stands above its ends\n" << ofBeam;
}

TEST_F(FrameInInches, AnUpdatedPlanMarksARailingOnceThatItCutsBelowItsTop) {
    // The view is chosen by the name that the grid gives to its second level, so the grid with its
    // MEZZ has to be made before this runs.
    const std::string plan =
        "action GridViews\npush dia_grid_views_dialog grid_views_create\npush dia_grid_views_dialog grid_views_cancel\n"
        "close \"Modelling named views\"\naction CreateGADrawing\nselect \"Create GA-drawing\" dia_view_name_list \"PLAN MEZZ\"\n"
        "push \"Create GA-drawing\" create\npush \"Create GA-drawing\" close\n";
    // Selecting first lets the second call change the grid that is there. The question about the
    // coordinates is answered before the push that raises it.
    const auto grid = [](const std::string& fields) {
        return "action SelectAll\naction CreateGrid\n" + fields + "answer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n";
    };
    // Three posts of 3'-6" on a beam at 12', a rail over them and a lower one in two lengths at
    // 13'-9. With the prefix R the assembly can be found among the marks. The depth at Middle puts
    // the centre of the pipe at 15'-6.
    const std::string railing =
        "action PartProperties\nset part_attrib profile W16X26\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,12'\nkeyin 20',0,12'\n"
        "action Interrupt\naction PartProperties\nset part_attrib profile PIPE1-1/2STD\nset part_attrib assembly_number_prefix R\n"
        "set part_attrib position_depth Middle\npush part_attrib ok\naction CreateBeam\n"
        "keyin 1',0,12'\nkeyin 1',0,15'6\nkeyin 10',0,12'\nkeyin 10',0,15'6\nkeyin 19',0,12'\nkeyin 19',0,15'6\n"
        "keyin 9\",0,15'6\nkeyin 19'3,0,15'6\nkeyin 1',0,13'9\nkeyin 10',0,13'9\nkeyin 10',0,13'9\nkeyin 19',0,13'9\naction Interrupt\n"
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\n";
    // The levels are given as distances from one to the next, so the two 12' are the mezzanine and
    // the eaves at 24'. After the drawing is made the grid grows from 20' to 22' and the drawing
    // is updated; it is then opened anew, as the marks wanted are those after the update.
    const std::string drawn =
        Play(begin("Mezzanine") +
                 grid("set dia_grid_dialog dia_grid_xcoord \"0 20'\"\nset dia_grid_dialog dia_grid_ycoord \"0 20'\"\n"
                      "set dia_grid_dialog dia_grid_zcoord \"0 12' 12'\"\nset dia_grid_dialog dia_grid_ztext \"FLOOR MEZZ EAVES\"\n"
                      "set dia_grid_dialog chkbutMagnetic_1 1\n") +
                 railing + plan + grid("set dia_grid_dialog dia_grid_xcoord \"0 22'\"\n") +
                 "action NumberModified\naction DrawingList\npush Drawing_selection select_all\naction UpdateDrawing\n"
                 "close Drawing_selection\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1\ndrawing\ndiscard\n",
             inches);
    std::vector<std::string> marks;
    static const std::regex mark(R"(MARK .*(R\\1.*))");
    for (std::sregex_iterator at(drawn.begin(), drawn.end(), mark), end; at != end; ++at) marks.push_back((*at)[1]);
    // One mark, although the plan cuts through three posts and the update has gone over the
    // drawing again.
    ASSERT_EQ(marks.size(), 1u) << drawn;
    // The pipe is centred on 15'-6 and half of its 1.9" is added, 15/16" when rounded to
    // sixteenths.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(+15'-6 15/16\")", marks[0]) << "the level of its top";
}

TEST_F(FrameInInches, ARodOfALeaningRoofIsDrawnFlatOnItsLugs) {
    // The roof rises 2' over 24', or 1" to the foot. At 3' and 21' it is at 10'-3" and 11'-9", and
    // the rod is typed 6" lower at both, so it lies in a plane parallel to the roof although it
    // runs across it. The drawing is chosen by its mark and not by its row.
    const std::string drawn = Play(begin("Rod") + R"(action CreateBeam
keyin 0,0,10'
keyin 0,24',12'
keyin 20',0,10'
keyin 20',24',12'
action PartProperties
set part_attrib profile D3/4
push part_attrib ok
action CreateBeam
keyin 0,3',9'-9"
keyin 20',21',11'-3"
action SelectAll
action AutoConnection
push diaAutoConnection connect
push diaAutoConnection close
action NumberModified
action CreateAssemblyDrawings
action DrawingList
activate Drawing_selection dia_draw_select_list "[A\3]"
drawing
discard
)",
                                   inches);
    EXPECT_NE(drawn.find("D3/4"), std::string::npos) << drawn;
    // A degree sign anywhere in the output would be an angle given for a lug or for the rod.
    EXPECT_EQ(drawn.find("°"), std::string::npos) << "nothing is tilted\n" << drawn;
}

TEST_F(FrameInInches, TheViewFromAboveStandsAbove) {  // third angle: workshops drill the flange that they see there
    // The beam is typed by its top and the purlin, at Front, stands on it at the same 12', so the
    // four holes are in the upper flange.
    const std::string beam = "action PartProperties\npush part_attrib ok\naction CreateBeam\nkeyin 0,0,12'\nkeyin 10',0,12'\n",
                      purlin =
                          "action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok\naction CreateBeam\n"
                          "keyin 2',-3',12'\nkeyin 2',3',12'\naction Interrupt\naction SelectAll\naction AutoConnection\n"
                          "push diaAutoConnection connect\npush diaAutoConnection close\naction NumberModified\naction SelectAll\n"
                          "action CreateAssemblyDrawings\naction DrawingList\n"
                          "activate Drawing_selection dia_draw_select_list 1\ndrawing\ndiscard\n";
    const std::string told = Play(begin("Flange") + beam + "action Interrupt\n" + purlin, inches);
    // The figure right before a text, with two blanks between, is its height on the sheet. For a
    // text that is not drawn this gives NAN, and as no comparison with it holds, the check fails
    // instead of passing by chance.
    const auto heightOf = [&told](const char* text) {
        std::smatch found;
        return std::regex_search(told, found, std::regex("([\\d.]+)  " + std::string(text))) ? std::stod(found[1]) : NAN;
    };
    // 1'-0 3/16" is the height of the W12X26, told in the front view. The view with the holes has
    // to be more than 20 higher on the sheet.
    EXPECT_GT(heightOf("4 Ø13/16\""), heightOf("1'-0 3/16\"") + 20) << "holes in the top flange, and the height of the front view\n"
                                                                    << told;
}

TEST_F(FrameInInches, SectionsThroughPlansGetAScaleOfTheTrade) {
    // The plan is opened as soon as it is created, since the section is cut in its window by
    // picks. Those are places in that view, so other beams or another window would need other
    // picks.
    const std::string told = Play(begin("Plan") + R"(action PartProperties
set part_attrib profile W12X26
push part_attrib ok
answer "Objects outside work area" 1
action CreateBeam
keyin 0,0,0
keyin 120',0,0
keyin 0,30',0
keyin 120',30',0
keyin 60',0,0
keyin 60',30',0
action Interrupt
action NumberModified
action GridViews
push dia_grid_views_dialog grid_views_create
push dia_grid_views_dialog grid_views_cancel
close "Modelling named views"
action CreateGADrawing
select "Create GA-drawing" dia_view_name_list "PLAN +0"
set "Create GA-drawing" dia_open_drawing 1
push "Create GA-drawing" create
action CutView
pick "View_10 window_1" 220 350 0 1 4
pick "View_10 window_1" 220 565 0 1 4
pick "View_10 window_1" 230 565 0 1 4
pick "View_10 window_1" 200 350 0 1 4
pick "View_10 window_1" 435 170 0 1 4
action Interrupt
drawing
discard
)",
                                  inches);
    // 3/8" to the foot is 1 to 32, a step that scales in feet and inches have.
    EXPECT_NE(told.find("A  -  A   3/8\" = 1'-0\""), std::string::npos) << told;
}

TEST_F(FrameInInches, AnchorHolesStayAsTheDetailerWantsThem) {
    // The same questions are put twice, before and after the changes, and between them the rods
    // get their own tolerance and the column another profile. The change of the column is what
    // might set the tolerance back to the usual one.
    const std::string tolerance = "objects 140\naction BoltProperties\npush screw_attrib get\nvalue screw_attrib sp_tolerance\n",
                      change =
                          "push screw_attrib all_values\nset screw_attrib sp_tolerance_enable 1\nset screw_attrib sp_tolerance 3/4\n"
                          "push screw_attrib modify\n",
                      heavier =
                          "push screw_attrib cancel\nobjects 126\naction ColumnProperties\npush column_attrib all_values\n"
                          "set column_attrib profile_enable 1\nset column_attrib profile W10X54\npush column_attrib modify\n"
                          "push column_attrib cancel\n";
    const std::string told = Play(begin("Rods") +
                                      "action CreateColumn\nkeyin 0,0\naction Interrupt\nview3d 0 90\naction \"Detail 1101\"\n"
                                      "pick \"View_02 window_1\" 0 0 3657\nkeyin 0,0\naction Interrupt\n" +
                                      tolerance + change + heavier + tolerance + "push screw_attrib cancel\ndiscard\n",
                                  inches);
    // The second search starts behind the first find, so 3/4" has to be told after 9/16". The line
    // that sets the tolerance has no inch sign and its echo cannot pass for the answer.
    const size_t usual = told.find("9/16\""), own = told.find("3/4\"", usual);
    EXPECT_TRUE(usual != std::string::npos && own != std::string::npos) << "a column must go over rods of 3/4, and stay there\n" << told;
}

TEST_F(FrameInInches, IsTheSameInMillimetres) {
    // Three models: Feet is connected and saved for the steps below, Steel is the bare frame in
    // feet, and Metric is that bare frame in millimetres. Only the last two can be compared, as
    // the first has plates as well.
    Play(begin("Feet") + frame("12'-6\"", "24'") + connect + ncFiles + "action acmd_save_model\n", inches);
    Play(begin("Steel") + frame("12'-6\"", "24'") + ncFiles, inches);
    Play(begin("Metric") + frame("3810", "7315.2") + ncFiles + "action acmd_save_model\n", millimetres);
    EXPECT_EQ(NcFiles("Metric"), NcFiles("Steel"));

    // The open dialogs are listed before the script runs, so the output tells whether the program
    // asked about units on opening.
    const auto opened = [&](const char* environment, const std::string& model, const std::string& script = "") {
        return Play("dialogs\n" + script + "parts\n", environment, model);
    };
    // Typed with stars and read back from the dialog when it is opened again. The answer has to be
    // a line of its own with the name as the catalog writes it.
    const std::string angle =
        "action PartProperties\nset part_attrib profile L4*4*3/8\npush part_attrib ok\naction PartProperties\n"
        "value part_attrib profile\n";
    const std::string asBefore = opened(inches, "Feet", angle);
    EXPECT_EQ(asBefore.find("Units dialog"), std::string::npos);
    EXPECT_NE(asBefore.find("\nL4X4X3/8\n"), std::string::npos) << "the rolled one\n" << asBefore;
    // Kept as the measure for the two later rounds. The folder is then removed, so that what is
    // read next was written by the next run and is not left over from this one.
    const auto before = NcFiles("Feet");
    std::filesystem::remove_all(Folder("Feet") + "/DSTV_Profiles");
    const std::string choose =  // the one that the part has
        "action ColumnProperties\nset column_attrib profile W10X49\npush column_attrib select_prof\n"
        "value diaSelectProfileDialog txtFldProfileCrossSectionAreaStart\npush diaSelectProfileDialog ok\n"
        "value column_attrib profile\npush column_attrib cancel\n";
    // Opens the model in feet in the metric environment, writes its files there and saves it, so
    // that the next opening finds what that environment has left in it.
    const std::string told = opened(millimetres, "Feet", "show \"Units dialog\"\n" + choose + ncFiles + "action acmd_save_model\n");
    EXPECT_NE(told.find("\n14.43 in²\n"), std::string::npos) << told;
    EXPECT_NE(told.find("\nW10X49\n"), std::string::npos) << "no list shows it, and the part keeps it\n" << told;
    EXPECT_NE(told.find("This model is in feet and inches"), std::string::npos) << told;
    EXPECT_NE(told.find("12'-6\""), std::string::npos) << "a model keeps its units\n" << told;
    EXPECT_EQ(NcFiles("Feet"), before);
    EXPECT_NE(opened(inches, "Metric", "show \"Units dialog\"\n").find("This model is in millimetres"), std::string::npos);

    // Whoever shares a model in the other environment leaves its catalogs there.
    for (const char* catalog : {"profdb.bin", "matdb.bin", "screwdb.db", "assdb.db", "rebar_database.inp"})
        std::filesystem::copy_file(runFolder() + "/catalogs/" + catalog, Folder("Feet") + "/" + catalog,
                                   std::filesystem::copy_options::overwrite_existing);
    std::filesystem::remove_all(Folder("Feet") + "/DSTV_Profiles");
    opened(inches, "Feet",
           ncFiles +
               "action CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list bolt_list\n"
               "push qz_report_dialog create_all\npush qz_report_dialog close\naction acmd_save_model\n");
    // The files have to be the same a third time, now with the other catalogs beside the model.
    EXPECT_EQ(NcFiles("Feet"), before);
    const std::string bolts = readFile(Folder("Feet") + "/bolt_list.qzr");
    // The bolts still get their length in inches, and no question mark stands for a length that
    // the copied catalogs lack.
    EXPECT_TRUE(bolts.find("2 1/4\"") != std::string::npos && bolts.find('?') == std::string::npos) << bolts;
}
