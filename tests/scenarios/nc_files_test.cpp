// The demonstration's frame goes to the workshop.

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>

#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fabrication/mis/mis_run.h"
#include "fabrication/nc/nc_run.h"
#include "fabrication/nc/nc_settings.h"
#include "fenestra/frames.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "openapi/model/core_interface.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "shell/startup/appl_script.h"
#include "support/nc_reader.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

VG_EXPORT int dotExportCreateNC(dotNCRecord_s*);  // as programs call it

namespace {

constexpr char dialog[] = "diaNCFilesDialog";

// A line that fails is reported with its text, but the script goes on with the next one.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

class NcFiles : public testing::Test {
protected:
    NcFiles() {
        // The values of the part dialogs outlive a model, and the scripts change them; they are
        // saved before anything is played and put back in the destructor, together with an emptied
        // record for the NC dialog.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        // Passes over the head of the example up to its first "action SelectAll", since the model
        // is open already.
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        // The line that ended the search is still to be played, hence the loop that tests at its
        // end. It stops before the line that begins with "say Numbered", or at the end of the
        // file.
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
    }
    ~NcFiles() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        *diaGetNcFilesRecord() = {};
    }

    static std::string Folder() { return db_get_project_directory_name() + "/DSTV_Profiles"; }
    // Name, quantity, profile, code and length of each file
    static std::vector<std::string> Files() {
        std::vector<std::string> found;
        for (const std::string& name : tool_get_files_from_dir(Folder(), "*.nc1")) {
            // The indexes count from 0, so these are the eighth to the eleventh line. A file with
            // fewer lines makes at() throw, which fails the test; the short files that some tests
            // write themselves must not be there when this is called.
            const std::vector<std::string> lines = tool_read_lines(Folder() + "/" + name, 4);
            found.push_back(name + " " + lines.at(7) + " " + lines.at(8) + " " + lines.at(9) + " " + lines.at(10));
        }
        return found;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(NcFiles, OfNewPartsSayNothingOfOthersWithoutNumber) {
    selt_unselect_all();
    // One part alone is selected and numbered, and the rest of the frame keeps no number. Parts
    // without a number must not be taken for parts that share a mark.
    selt_select_object(SELT_ADD, productmodel::Structural().ObjectIds(DB_PART).back(), 0, SEL_PART);
    play("action NumberSelected");
    play("action CreateNCFiles");
    // In this dialog 1 stands for the selected parts and 0 for all parts; the tests below rely on
    // both.
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
    system.Press(dialog, "create");
    EXPECT_EQ(Files().size(), 1u);
    const std::string log = tools::LoadFile(db_get_project_directory_name() + "/dstv_nc.log").value_or("");
    EXPECT_EQ(log.find("is the mark of different parts"), log.npos) << log;
}

TEST_F(NcFiles, OfTheDemonstration) {
    play("action NumberModified");
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    // The thirteen pieces of the frame come down to three marks, with 6, 3 and 4 pieces.
    const std::vector<std::string> expected{"P_1.nc1 6 HEA240 I 3600.00", "P_2.nc1 3 IPE400 I 7200.00", "P_3.nc1 4 IPE200 I 6000.00"};
    EXPECT_EQ(Files(), expected);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P_2.nc1", tools::LoadFile(db_get_project_directory_name() + "/dstv_nc.log").value_or(""));

    tool_remove_file(Folder() + "/P_2.nc1");
    // None of these three names itself in a comment line, so they are not taken for the program's
    // own and stay. P_30 is told of as a leftover, while P_2_A and P_1@2, which add something to a
    // mark in use, are not.
    for (const char* name : {"P_30.nc1", "P_2_A.nc1", "P_1@2.nc1"}) ASSERT_TRUE(tools::SaveFile(Folder() + "/" + name, "ST\n"));
    ASSERT_TRUE(tools::SaveFile(Folder() + "/P_31.nc1", "ST\n** P_31.nc1\n"));  // as this program writes them
    // This one has the program's comment line but other contents: it is written anew, and the
    // altered text must be found in the folder for old files.
    ASSERT_TRUE(tools::SaveFile(Folder() + "/P_3.nc1", "ST\n** P_3.nc1\n as the workshop has it\n"));
    system.Press(dialog, "create");
    // The status bar holds the report of the last run. The checks include the full stop after a
    // name, so that a further name in the same list would fail them.
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Not the same as before: P_3.nc1. New: P_2.nc1. ", told);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "no longer exist are there, too: P_30.nc1. ", told);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "moved to DSTV_Profiles_old: P_31.nc1. ", told);
    EXPECT_FALSE(tool_exist_file(Folder() + "/P_31.nc1"));
    EXPECT_TRUE(tool_exist_file(Folder() + "_old/P_31.nc1"));
    EXPECT_EQ(tools::LoadFile(Folder() + "_old/P_3.nc1"), "ST\n** P_3.nc1\n as the workshop has it\n");

    // One of the six columns is selected. Its file still counts all six, which the report has to
    // mention.
    play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()));
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
    system.Press(dialog, "create");
    const char* const ofSelected = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "count equal parts that were not selected", std::string(ofSelected));
    system.Press(dialog, "close");

    for (const char* line : {"action DeleteSelected", "action NumberModified", "action CreateNCFiles"}) play(line);
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    const std::string ofFewer = daf_getstatusbartext("main_frame", "status_text_1");
    // The selected column has been deleted, so five of six are left. A file in which nothing but
    // the quantity differs is listed apart from those whose piece has changed.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Only their quantities have changed: P_1.nc1: 5 instead of 6", ofFewer);
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Not the same as before", ofFewer);
    system.Press(dialog, "close");
}

TEST_F(NcFiles, StayAsTheyAreWhenAnEqualPieceLiesThereTheOtherWay) {
    const auto write = [] {
        // Numbers, writes the files of all parts and gives the report. The dialog is closed again,
        // so a later call starts from the same state.
        for (const char* line : {"action NumberModified", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0",
                                 "push diaNCFilesDialog create", "push diaNCFilesDialog close"})
            play(line);
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    // With an end that is cut off askew
    const auto draw = [](const std::string& profile, const std::string& rotation, const std::string& from, const std::string& to, int y) {
        // Draws a beam and cuts its end askew along a line from (2800, y - 100) to (3000, y +
        // 100). At y - 40 that line is at x = 2860, so the last pick, at 2990, lies on the end
        // that is to go.
        const std::string at = std::to_string(y);
        const std::vector<std::string> lines{"action PartProperties",
                                             "set part_attrib profile " + profile,
                                             "set part_attrib position_depth Middle",
                                             "set part_attrib rotation " + rotation,
                                             "push part_attrib ok",
                                             "action CreateBeam",
                                             "keyin " + from + ',' + at,
                                             "keyin " + to + ',' + at,
                                             "action Interrupt",
                                             "action CutWithLine",
                                             "pick \"View_01 window_1\" 1500 " + at + " 0",
                                             "keyin 2800," + std::to_string(y - 100),
                                             "keyin 3000," + std::to_string(y + 100),
                                             "pick \"View_01 window_1\" 2990 " + std::to_string(y - 40) + " 0",
                                             "action Interrupt"};
        for (const std::string& line : lines) play(line);
    };
    draw("IPE200", "Top", "0", "3000", 3000);
    draw("UPN200", "Top", "0", "3000", 9000);
    write();
    const std::vector<std::string> before = Files();
    // The picks at x = 1000 hit the beams well away from their cut ends. Both must go before the
    // new ones are drawn in their place.
    for (const char* line : {"pick \"View_01 window_1\" 1000 3000 0", "action DeleteSelected", "pick \"View_01 window_1\" 1000 9000 0",
                             "action DeleteSelected"})
        play(line);
    // The same pieces in the same place, with start and end exchanged. The I-profile needs nothing
    // more, but the channel opens to one side and has to be turned from Top to Below to be the
    // same piece again.
    draw("IPE200", "Top", "3000", "0", 3000);
    draw("UPN200", "Below", "3000", "0", 9000);
    // The marks may now be carried by beams that run the other way, and yet neither the report nor
    // the heads of the files may differ.
    EXPECT_EQ(write().find("Not the same as before"), std::string::npos);
    EXPECT_EQ(Files(), before);
}

TEST_F(NcFiles, OfPartsThatHaveChangedDontStayWhenOthersAreWritten) {
    const auto write = [&](const char* which) {
        // The dialog is opened and closed on each call, so that calls can stand between other
        // actions that work on the selection.
        play("action CreateNCFiles");
        ASSERT_TRUE(drive::Choose(dialog, "PartsOption", which));
        play("push diaNCFilesDialog create");  // also where it tells of files that were put aside: it has done its work
        system.Press(dialog, "close");
    };
    const auto partsOf = [](const char* profile) {
        // The profile is read from the store as it is now, so the result depends on when this is
        // called.
        Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        std::erase_if(parts, [&](int id) { return model::store::Db().Get<db_part_s>(id)->profile != profile; });
        return parts;
    };
    // Collected before any profile changes: the ids go on standing for the former columns after
    // these have become HEA260.
    const Ids_t columns = partsOf("HEA240"), girders = partsOf("IPE400");
    play("action NumberModified");
    write("0");
    play("objects " + std::to_string(girders[0]));
    // Writes for one girder only. The files of the other marks lie in the same folder and must not
    // be put aside just because they were not asked for.
    write("1");
    EXPECT_EQ(Files().size(), 3u) << "all still hold";

    // The phase is changed directly in the store, without numbering anew, and the settings get a
    // stamp afterwards. Neither makes a column another piece, so the file of the columns must stay
    // when a girder is written.
    for (const int id : columns) {
        db_part_s part = *model::store::Db().Get<db_part_s>(id);
        part.phase = 2;
        ASSERT_TRUE(model::store::Db().Update(part));
    }
    models().CommitChanges();
    for (const char* line :
         {"action CreateNCFiles", "select diaNCFilesDialog tableNCFileSettings 1", "push diaNCFilesDialog nc_files_pushbutton_edit",
          "select diaNCFileSettingsDialog tableHardStampElement Material", "push diaNCFileSettingsDialog nc_stamp_add",
          "push diaNCFileSettingsDialog ok", "push diaNCFilesDialog close"})
        play(line);
    write("1");
    EXPECT_EQ(Files().size(), 3u) << "another phase, and no stamp yet: the pieces are right";

    // Changes the stored profile without numbering, so the part differs from its mark until
    // NumberModified is played.
    const auto change = [](int id) {
        db_part_s part = *model::store::Db().Get<db_part_s>(id);
        part.profile = "HEA260";
        EXPECT_TRUE(model::store::Db().Update(part));
        models().CommitChanges();
    };
    // One column no longer fits the mark, but five still do, and their file has to stay.
    change(columns[0]);
    write("1");
    EXPECT_EQ(Files().size(), 3u) << "the other columns are still made by it";
    for (const int id : columns) change(id);
    play("action NumberModified");
    play("objects " + std::to_string(girders[0]));
    write("1");
    // P_1 has lost all its pieces and is put aside. No file takes its place in this run, because
    // the changed columns were not selected; two are left.
    const std::vector<std::string> expected{"P_2.nc1 3 IPE400 I 7200.00", "P_3.nc1 4 IPE200 I 6000.00"};
    EXPECT_EQ(Files(), expected);
    EXPECT_TRUE(tool_exist_file(Folder() + "_old/P_1.nc1"));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P_1.nc1", drive::Dump("nc_outdated")) << "the folder lacks it: nobody may overlook that";
}

TEST(NcFilesOfEqualPieces, StayThoughTheDrawingShowsOneThatLiesTurnedOver) {
    System system;
    system.NewModel();
    const auto write = [&](const char* which) {
        play("action CreateNCFiles");
        ASSERT_TRUE(drive::Choose(dialog, "PartsOption", which));
        system.Press(dialog, "create");
        system.Press(dialog, "close");
    };
    // One main beam along y and two equal beams that meet it: the first starts at the main beam,
    // the second ends there. After they are connected, their worked ends lie at opposite ends of
    // their own axes.
    for (const char* line : {"action PartProperties",
                             "set part_attrib profile IPE300",
                             "push part_attrib ok",
                             "action CreateBeam",
                             "keyin 0,0,3600",
                             "keyin 0,6000,3600",
                             "action Interrupt",
                             "action PartProperties",
                             "set part_attrib profile IPE200",
                             "push part_attrib ok",
                             "action CreateBeam",
                             "keyin 0,1000,3600",
                             "keyin 3000,1000,3600",
                             "keyin 3000,4000,3600",
                             "keyin 0,4000,3600",
                             "action Interrupt",
                             "action SelectAll",
                             "action AutoConnection",
                             "push diaAutoConnection connect",
                             "push diaAutoConnection close",
                             "action NumberModified"})
        play(line);
    write("0");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The drawing is made from the second of the equal beams, so it shows the piece that lies the
    // other way.
    play("objects " + std::to_string(parts.at(2)));
    play("action CreateSinglePartDrawings");
    // Another group makes both beams count as modified for the numbering, though nothing in their
    // steel changes.
    play("objects " + std::to_string(parts.at(1)) + ' ' + std::to_string(parts.at(2)));
    for (const char* line : {"action PartProperties", "set part_attrib part_group 7", "push part_attrib modify", "action NumberModified"})
        play(line);
    // Files are asked for the main beam alone. That of the equal beams must be recognised as still
    // right although the drawing shows the turned one.
    play("objects " + std::to_string(parts.at(0)));
    write("1");
    EXPECT_TRUE(tool_exist_file(db_get_project_directory_name() + "/DSTV_Profiles/P_2.nc1"));
}

// 1000 by 2000 mm with a notch in one corner: drawn once, then turned in its plane, then mirrored. Nobody can turn them over.
TEST(NcFilesOfChequerPlates, ShowTheRibsAndAreOneForThoseThatAreTurnedInTheirPlane) {
    // The ribs lie on the upper face in the first round and on the lower one in the second; the
    // view looks from that side, so that the picks hit the face.
    for (const bool isOnTop : {true, false}) {
        System system;
        system.NewModel();
        play("action ContourPlateProperties");
        play("set contour_plate_dialog profile PL6");
        play("push contour_plate_dialog ok");
        play("action CreateContourPlate");
        // The plates stand 2000 mm apart. The notch's inner corner at (300, 1800) becomes (2700,
        // 200) when the plate is turned by half a turn, with both coordinates reversed, and (4700,
        // 1800) when it is mirrored, with x alone reversed.
        for (int which = 0; which < 3; ++which)
            for (const auto& [x, y] : {std::pair(0, 0), {1000, 0}, {1000, 2000}, {300, 2000}, {300, 1800}, {0, 1800}, {0, 0}})
                play(tools::FormatText("keyin %d,%d,0", 2000 * which + (which ? 1000 - x : x), which == 1 ? 2000 - y : y));
        for (const char* line :
             {"action Interrupt", "action SurfacingProperties", "set surfacing_dialog type_menu \"Steel finish\"",
              "set surfacing_dialog material S235JR", "push surfacing_dialog ok", isOnTop ? "view3d 0 90" : "view3d 0 -90",
              "action CreateSurfacingByFace", "pick \"View_02 window_1\" 500 1000 0", "pick \"View_02 window_1\" 2500 1000 0",
              "pick \"View_02 window_1\" 4500 1000 0", "action Interrupt", "close \"View_02 window_1\"", "action NumberModified",
              "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0", "push diaNCFilesDialog create", "push diaNCFilesDialog close"})
            play(line);
        const std::string folder = db_get_project_directory_name() + "/DSTV_Profiles/";
        // Three plates but two files: the turned one shares the mark of the first, and the
        // mirrored one needs its own because the ribs forbid turning it over.
        ASSERT_EQ(tool_get_files_from_dir(folder, "*.nc1").size(), 2u) << isOnTop;
        for (const auto& [name, isMirrored] : {std::pair("P_1.nc1", false), {"P_2.nc1", true}}) {
            const MachinedPart_c plate(tools::LoadFile(folder + name).value_or(""));
            // Looks at half the thickness of the 6 mm plate. The plate lies with its 2000 mm along
            // x here, and points 100 mm from two edges are well inside a notch of 300 by 200 mm.
            const auto isCutOff = [&](double x, double y) { return plate.At({x, y, 3}) == MachinedPart_c::AIR; };
            // Half a turn in the plane takes a corner to the one diagonally opposite, so either
            // corner of a pair will do. Which pair it is depends on the ribs' side and on the
            // mirroring: changing one of them swaps the pair, changing both leaves it.
            EXPECT_EQ(isCutOff(1900, 900) || isCutOff(100, 100), isOnTop != isMirrored) << name;
            EXPECT_EQ(isCutOff(1900, 100) || isCutOff(100, 900), isOnTop == isMirrored) << name;
        }
    }
}

TEST(NcFilesOfLostMarks, DontStayForAnAssemblyOfThatMark) {
    System system;
    system.NewModel();
    const auto write = [&] {
        // Numbers before writing, so changes made since the last call are already in the marks.
        for (const char* line : {"action NumberModified", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0",
                                 "push diaNCFilesDialog create", "push diaNCFilesDialog close"})
            play(line);
        return tool_get_files_from_dir(db_get_project_directory_name() + "/DSTV_Profiles", "*.nc1");
    };
    // The prefix P for assemblies gives parts and assemblies marks of the same look. The two
    // columns differ in height, 3000 and 3500, so they get two marks and two files.
    for (const char* line : {"action ColumnProperties", "set column_attrib assembly_number_prefix P", "set column_attrib profile HEA160",
                             "set column_attrib top 3000", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "action Interrupt",
                             "action ColumnProperties", "set column_attrib top 3500", "push column_attrib ok", "action CreateColumn",
                             "keyin 6000,0", "action Interrupt"})
        play(line);
    EXPECT_EQ(write().size(), 2u);
    play("objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).front()));
    // The new start number gives the part the mark P/7, while its assembly stays P/1. The file P_1
    // must go, since a mark that only an assembly bears does not need one.
    for (const char* line : {"action ColumnProperties", "set column_attrib part_number_start_no 7", "push column_attrib modify"})
        play(line);
    EXPECT_EQ(write(), (std::vector<std::string>{"P_2.nc1", "P_7.nc1"})) << "the assembly is P/1 still";
}

TEST(NcHeaders, TellThePhaseThatIsOrderedWhicheverPieceIsDrawn) {
    System system;
    system.NewModel();
    const auto setPhase = [](const std::string& phase) {
        for (const std::string& line : {std::string("action PhaseManager"), "select diaPhaseManager tablePhases " + phase,
                                        std::string("push diaPhaseManager butSetCurrentPhase"), std::string("push diaPhaseManager butOk")})
            play(line);
    };
    // Two phases are added to the one that is there, which makes 1, 2 and 3 available.
    for (const char* line :
         {"action PhaseManager", "push diaPhaseManager butAddPhase", "push diaPhaseManager butAddPhase", "push diaPhaseManager butOk"})
        play(line);
    // Modelled in the order 3, 1, 2, so that columns[0] is in phase 3, columns[1] in phase 1 and
    // columns[2] in phase 2. A mix-up of model order and phase order would show.
    for (const char* phase : {"3", "1", "2"}) {  // equal columns
        setPhase(phase);
        for (const std::string& line :
             {std::string("action CreateColumn"), "keyin " + std::string(phase) + "000,0", std::string("action Interrupt")})
            play(line);
    }
    // The three columns are equal and share P_1, so one drawing stands for all of them. The phase
    // must come from the selected columns and not from the one that was drawn.
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings"}) play(line);
    // Writes the files for the given columns and returns the fourth line of P_1, where the phase
    // stands; a file that is shorter gives an empty text and so fails the comparison.
    const auto phaseInFileOf = [&](const Ids_t& selected) {
        std::string objects = "objects";
        for (const int id : selected) objects += " " + std::to_string(id);
        play(objects);
        play("action CreateNCFiles");
        EXPECT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
        system.Press(dialog, "create");
        system.Press(dialog, "close");
        const std::vector<std::string> lines = tool_read_lines(db_get_project_directory_name() + "/DSTV_Profiles/P_1.nc1", 4);
        return lines.size() > 3 ? lines[3] : "";
    };
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(columns.size(), 3u);
    EXPECT_EQ(phaseInFileOf({columns[0]}), "3");
    EXPECT_EQ(phaseInFileOf({columns[1]}), "1");
    EXPECT_EQ(phaseInFileOf({columns[2]}), "2");
    // Phases 3 and 2 are ordered together, and the lower number is named although its column was
    // modelled later.
    EXPECT_EQ(phaseInFileOf({columns[0], columns[2]}), "2") << "the first of several, in whichever order they were modelled";
    EXPECT_EQ(phaseInFileOf({columns[1]}), "1");
    // The run before wrote another phase into the same file. That alone must not be reported as a
    // changed piece.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "Not the same as before",
                        std::string(daf_getstatusbartext("main_frame", "status_text_1")));

    // From here on, a file counts the selected pieces and not all of its mark. The option belongs
    // to the program and not to the model, hence the reset at the end of the test.
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", true);
    // Both lots consist of one column, so the second needs the same file with the same quantity.
    // It has to be told of as needed again, or the workshop would make one column for two.
    phaseInFileOf({columns[0]});
    phaseInFileOf({columns[1]});  // another lot needs as many
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Unchanged, and needed again: P_1.nc1",
                        std::string(daf_getstatusbartext("main_frame", "status_text_1")));
    play("objects " + std::to_string(columns[1]));  // the lot of phase 1 takes other columns
    for (const char* line : {"action ColumnProperties", "set column_attrib profile HEA260", "push column_attrib modify",
                             "push column_attrib cancel", "action NumberModified"})
        play(line);
    // The column now has a mark of its own, P_2. Its lot had P_1 before, so that file is put
    // aside, although other columns still bear the mark.
    phaseInFileOf({columns[1]});
    const std::string folder = db_get_project_directory_name() + "/DSTV_Profiles";
    EXPECT_FALSE(tool_exist_file(folder + "/P_1.nc1"));
    EXPECT_TRUE(tool_exist_file(folder + "_old/P_1.nc1"));
    EXPECT_TRUE(tool_exist_file(folder + "/P_2.nc1"));
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", false);
}

TEST(NcFilesOfLots, TellEachLotWhatDiffersFromItsOwnLastFiles) {
    System system;
    system.NewModel();
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", true);
    // Two equal plates in phases 1 and 2 share the mark P_1, and the angle in phase 2 gets P_2.
    // The first lot is the one plate, the second lot the other plate and the angle.
    for (const char* line : {"action PhaseManager",
                             "push diaPhaseManager butAddPhase",
                             "push diaPhaseManager butOk",
                             "action PartProperties",
                             "set part_attrib profile PL10*200",
                             "push part_attrib ok",
                             "action CreateBeam",
                             "keyin 0,0",
                             "keyin 500,0",
                             "action Interrupt",
                             "action PhaseManager",
                             "select diaPhaseManager tablePhases 2",
                             "push diaPhaseManager butSetCurrentPhase",
                             "push diaPhaseManager butOk",
                             "action CreateBeam",
                             "keyin 0,1000",
                             "keyin 500,1000",
                             "action Interrupt",
                             "action PartProperties",
                             "set part_attrib profile L50*50*5",
                             "push part_attrib ok",
                             "action CreateBeam",
                             "keyin 0,2000",
                             "keyin 800,2000",
                             "action Interrupt",
                             "action NumberModified"})
        play(line);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 3u);
    const std::string first = "objects " + std::to_string(parts[0]), plateOfSecond = "objects " + std::to_string(parts[1]),
                      barOfSecond = "objects " + std::to_string(parts[2]), second = plateOfSecond + " " + std::to_string(parts[2]);
    // Selects a lot, writes its files and returns what the report says after the name of the
    // folder.
    const auto toldOf = [&](const std::string& lot) {
        play(lot);
        play("action CreateNCFiles");
        EXPECT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
        system.Press(dialog, "create");
        system.Press(dialog, "close");
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        // 13 is the length of "DSTV_Profiles". The minimum keeps the start within the text,
        // because substr throws beyond its end.
        return told.substr(std::min(told.size(), told.find("DSTV_Profiles") + 13));
    };
    // Changes both plates together, so they stay equal and go on sharing one file.
    const auto thicken = [&](const std::string& profile) {
        play(plateOfSecond + " " + std::to_string(parts[0]));
        for (const std::string& line : {std::string("action PartProperties"), "set part_attrib profile " + profile,
                                        std::string("push part_attrib modify"), std::string("action NumberModified")})
            play(line);
    };
    EXPECT_EQ(toldOf(first), "");
    EXPECT_EQ(toldOf(first), "") << "the same again";
    // P_1 was written for the first lot with the same piece and quantity, so it is needed a second
    // time; the angle's file is the new one.
    EXPECT_EQ(toldOf(second), ". New: P_2.nc1. Unchanged, and needed again: P_1.nc1");
    EXPECT_EQ(toldOf(first), ". Also in the folder, of other lots: P_2.nc1");
    // Now the plates go from 10 to 12 mm, back to 10 and to 12 again, and the lots are written in
    // between. What counts as changed is measured by what the same lot got last, not by what lies
    // in the folder.
    thicken("PL12*200");
    const std::string formers = ". The former files are in DSTV_Profiles_old";
    EXPECT_EQ(toldOf(second), ". Not the same as before: P_1.nc1" + formers);
    thicken("PL10*200");
    EXPECT_EQ(toldOf(first), ". Also in the folder, of other lots: P_2.nc1") << "it was cut so, whatever the other lot has got since";
    thicken("PL12*200");
    // This lot last got 10 mm and now gets 12, so the change is news to it, although the second
    // lot had the thicker plate before.
    EXPECT_EQ(toldOf(first), ". Not the same as before: P_1.nc1" + formers + ". Also in the folder, of other lots: P_2.nc1");
    EXPECT_EQ(toldOf(second), "");
    // With its plate deleted, the second lot is the angle alone. The file P_1 that it got earlier
    // no longer belongs to it.
    play(plateOfSecond);
    for (const char* line : {"action DeleteSelected", "action NumberModified"}) play(line);
    EXPECT_EQ(toldOf(barOfSecond), ". No longer in their lot: P_1.nc1" + formers);
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", false);
}

TEST(NcFilesOfLots, KnowPiecesAndNumbersAgainThatCameAndWent) {
    System system;
    system.NewModel();
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", true);
    // One plate 500 mm long at the given y. Calls that differ in nothing but y make equal pieces.
    const auto plate = [](const std::string& profile, const std::string& y) {
        for (const std::string& line :
             {std::string("action PartProperties"), "set part_attrib profile " + profile, std::string("push part_attrib ok"),
              std::string("action CreateBeam"), "keyin 0," + y, "keyin 500," + y, std::string("action Interrupt")})
            play(line);
    };
    plate("PL10*200", "0");
    plate("PL10*200", "1000");
    for (const char* line : {"action PhaseManager", "push diaPhaseManager butAddPhase", "select diaPhaseManager tablePhases 2",
                             "push diaPhaseManager butSetCurrentPhase", "push diaPhaseManager butOk"})
        play(line);
    // Made after the second phase has become the current one. The three plates share P_1 over both
    // phases, and the angle gets a mark of its own.
    plate("PL10*200", "2000");
    plate("L50*50*5", "3000");
    play("action NumberModified");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 4u);
    // Takes positions in the list of parts, 0 to 3, and not ids.
    const auto select = [&](std::initializer_list<size_t> which) {
        std::string objects = "objects";
        for (const size_t i : which) objects += " " + std::to_string(parts[i]);
        play(objects);
    };
    const auto toldOf = [&](std::initializer_list<size_t> which) {
        select(which);
        play("action CreateNCFiles");
        EXPECT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
        system.Press(dialog, "create");
        system.Press(dialog, "close");
        return std::string(daf_getstatusbartext("main_frame", "status_text_1"));
    };
    // Changes a single plate and numbers, which takes it out of the mark that it shares with the
    // others or brings it back.
    const auto thicken = [&](size_t which, const std::string& profile) {
        select({which});
        for (const std::string& line : {std::string("action PartProperties"), "set part_attrib profile " + profile,
                                        std::string("push part_attrib modify"), std::string("action NumberModified")})
            play(line);
    };
    toldOf({0, 1});
    // The file was written for two plates and this lot needs one. The count is replaced, so the
    // report has to say that the earlier order is still open.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "files of other lots, which are needed as well: P_1.nc1: 1 instead of 2", toldOf({2}));
    thicken(2, "PL12*200");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "No longer in their lot: P_1.nc1", toldOf({2}));
    // The plate returns to its old mark. The lot has had this file before, so it is not new to it
    // but needed once more.
    thicken(2, "PL10*200");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Unchanged, and needed again: P_1.nc1.", toldOf({2})) << "the lot began with it";

    toldOf({0, 1});
    // One of the two plates of the first lot leaves the mark and later comes back. The count of
    // its file is put right, to 1 and then to 2, even while files are written for the angle alone.
    thicken(1, "PL12*200");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(P_1.nc1: 1 instead of 2)", toldOf({3})) << "which has none of them";
    thicken(1, "PL10*200");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(P_1.nc1: 2 instead of 1)", toldOf({3}));
    // The lot itself gets two pieces, just what the file says since the last correction, so there
    // is no difference to tell.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "instead of", toldOf({0, 1}));
    optOptions_c::Get().SetBool("QZ_DSTV_NUMBER_OF_PARTS_BY_SELECTION", false);
}

TEST(NcFilesOfBentBars, AreOnlyMadeWhereNoCornerIsMitred) {
    System system;
    system.NewModel();
    // Each bar runs 300 mm along x and then turns at a right angle for 600 mm, without a radius at
    // the corner.
    for (const std::string profile : {"CHS48.3*3.2", "L60*60*6"}) {
        for (const std::string& line :
             {std::string("action PartProperties"), "set part_attrib profile " + profile, std::string("push part_attrib ok"),
              std::string("action CreatePolybeam"), std::string("keyin 0,0"), std::string("keyin 300,0"), std::string("keyin 300,600"),
              std::string("action FinishPolygonInput"), std::string("action Interrupt")})
            play(line);
    }
    // The straight beam takes the profile that was set last, the angle. It shows that the missing
    // files are due to the corners and not to the profile.
    for (const char* line : {"action CreateBeam", "keyin 0,1000", "keyin 500,1000", "action Interrupt", "action NumberModified",
                             "action SelectAll", "action CreateNCFiles"})
        play(line);
    system.Press(dialog, "create");
    system.Press(dialog, "close");
    const std::string folder = db_get_project_directory_name() + "/DSTV_Profiles";
    EXPECT_EQ(tool_get_files_from_dir(folder, "*.nc1").size(), 1u) << "of the straight bar";
    const std::string log = tools::LoadFile(db_get_project_directory_name() + "/dstv_nc.log").value_or("");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "is mitred at its sharp corners", log);
}

TEST_F(NcFiles, ArePutAsideWhenTheirPartCanHaveNoneAnyMore) {
    play("action NumberModified");
    play("action CreateNCFiles");
    const auto create = [&](const char* parts) {
        // Static because the callback captures nothing and must still reach it; it is cleared so
        // that a call does not return the text of the one before.
        static std::string told;
        told.clear();
        EXPECT_TRUE(drive::Choose(dialog, "PartsOption", parts));
        // The outcome of the line is left unchecked on purpose: where files have been put aside it
        // reports a fault, and the text is what matters.
        vgRunScriptLine("push diaNCFilesDialog create", [](const char* text) { told += text; });  // which tells of a fault
        return told;
    };
    create("0");
    // Both lists begin with all parts; the girders are then kept in one and removed from the
    // other, so together they are the whole frame.
    Ids_t girders = productmodel::Structural().ObjectIds(DB_PART), others = girders;
    const auto isGirder = [](int id) { return model::store::Db().Get<db_part_s>(id)->profile == "IPE400"; };
    std::erase_if(girders, [&](int id) { return !isGirder(id); });
    std::erase_if(others, isGirder);
    const auto select = [](const Ids_t& parts) {
        std::string line = "objects";
        for (const int id : parts) line += " " + std::to_string(id);
        play(line);
    };
    // The first round writes all parts, the second the selected others alone. The girders' file
    // has to be put aside in both, also where the girders are not part of the order.
    for (const auto& [parts, radius] : {std::pair("0", "30000"), {"1", "40000"}}) {  // of all, then of the others alone
        EXPECT_TRUE(tool_exist_file(Folder() + "/P_2.nc1"));
        select(girders);
        for (const std::string& line : {std::string("action PartProperties"), "set part_attrib radius " + std::string(radius),
                                        std::string("push part_attrib modify"), std::string("action NumberModified")})
            play(line);
        // Selected in both rounds, though it matters only in the second, where the girders must be
        // left out.
        select(others);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "moved to DSTV_Profiles_old: P_2.nc1", create(parts));
        EXPECT_FALSE(tool_exist_file(Folder() + "/P_2.nc1"));
        EXPECT_TRUE(tool_exist_file(Folder() + "_old/P_2.nc1"));
        select(girders);
        // Straight girders can have a file again. Writing all parts brings P_2 back, which the
        // next round expects at its start.
        for (const char* line : {"set part_attrib radius 0", "push part_attrib modify", "action NumberModified"}) play(line);
        create("0");
    }
}

TEST_F(NcFiles, OfMarksThatLosePiecesCountThoseThatAreLeft) {
    play("action NumberModified");
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    const std::string before = tools::LoadFile(Folder() + "/P_1.nc1").value_or("");

    Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    std::erase_if(columns, [](int id) { return model::store::Db().Get<db_part_s>(id)->profile != "HEA240"; });
    // Two of the six columns become HEA260 and get the new mark P_4, which leaves four for P_1.
    // They stay selected for the run that follows.
    play("objects " + std::to_string(columns.at(0)) + " " + std::to_string(columns.at(1)));
    for (const char* line : {"action PartProperties", "set part_attrib profile HEA260", "push part_attrib modify", "action NumberModified"})
        play(line);
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "1"));
    system.Press(dialog, "create");
    // The run was for the two changed columns, yet the count of P_1 has to be put right from 6 to
    // 4, for its file would otherwise have two columns too many made.
    const std::vector<std::string> expected{"P_1.nc1 4 HEA240 I 3600.00", "P_2.nc1 3 IPE400 I 7200.00", "P_3.nc1 4 IPE200 I 6000.00",
                                            "P_4.nc1 2 HEA260 I 3600.00"};
    EXPECT_EQ(Files(), expected);
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "(P_1.nc1: 4 instead of 6)", told);
    // The file with the old quantity is kept unchanged, so it can still be seen what the workshop
    // was given.
    EXPECT_EQ(tools::LoadFile(Folder() + "_old/P_1.nc1"), before);
    // The second run finds the corrected quantity in place and must not report it again.
    system.Press(dialog, "create");
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "instead of", std::string(daf_getstatusbartext("main_frame", "status_text_1")));
    system.Press(dialog, "close");
}

TEST_F(NcFiles, OfOtherRevisionsAreNotLeftBesideTheNewOnes) {
    for (const char* line : {"action NumberModified", "action SelectAll", "action CreateSinglePartDrawings"}) play(line);
    const auto filesWith = [](bool hasRevision) {
        // The list of files written so far is cleared, so the runs don't take names from one
        // another as already used. With this plain record the files lie in the model's own folder,
        // not in DSTV_Profiles.
        NcResetWrittenList();
        ncRunRecord_t record;
        record.includeRevision = hasRevision;
        EXPECT_EQ(NcCreateAll(record), NC_DONE);
        std::vector<std::string> names = tool_get_files_from_dir(db_get_project_directory_name(), "*.nc1");
        // Sorted, because the comparison with the expected names depends on the order.
        std::ranges::sort(names);
        return names;
    };
    const std::vector<std::string> plain{"P_1.nc1", "P_2.nc1", "P_3.nc1"}, revised{"P_1_A.nc1", "P_2.nc1", "P_3.nc1"};
    // Without a revision in the store, a file name stays plain even if revisions are asked for.
    EXPECT_EQ(filesWith(true), plain);
    db_revision_c_tag revision;
    // The revision is tied to the drawing of P\1, so one of the three names changes and the other
    // two stay.
    revision.drawing = drawings::Drawings_i::Get()->FindDrawing("W [P\\1]");
    revision.number = 1;
    revision.mark = "A";
    ASSERT_TRUE(model::store::Db(1).Insert(revision));
    // The complete list is compared: besides the new P_1_A, it proves that the plain P_1 is gone.
    // The next run goes the other way.
    EXPECT_EQ(filesWith(true), revised);
    EXPECT_EQ(filesWith(false), plain);
}

TEST_F(NcFiles, AreToldOfWhenTheLastSettingsFoundNone) {
    play("action NumberModified");
    // Settings that fit none of the frame's profiles. They are stored before the dialog opens, so
    // that it can list them.
    ncFileSettings_t tubes;
    tubes.name = "Tubes";
    tubes.classification.profiles = "M";
    ASSERT_TRUE(NcWriteFileSettings(tubes));
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    // Both settings are ticked. The first writes the three files and the second finds nothing; the
    // report must still tell of the files that were made and not end with the empty result.
    for (const char* row : {"1", "2"}) play(std::string("cell diaNCFilesDialog tableNCFileSettings ") + row + " ColCheckMark Yes");
    system.Press(dialog, "create");
    EXPECT_EQ(Files().size(), 3u);
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), ("The files for the workshop were created in " + Folder()).c_str());
    system.Press(dialog, "close");
}

TEST_F(NcFiles, AreNoLongerWrittenOnceTheUserCancels) {
    play("action NumberModified");
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    cncl_display_cancel_dialog(0);
    // The button is pressed before the run starts, so the run finds itself cancelled from the
    // beginning and must not write a single file.
    cnclPressForTest();
    system.Press(dialog, "create");
    // The cancel dialog is removed before the second run, which would otherwise meet the same
    // request to stop.
    cncl_delete_cancel_dialog();
    EXPECT_TRUE(Files().empty());
    system.Press(dialog, "create");
    EXPECT_EQ(Files().size(), 3u) << "nothing counts as written that was not";
    system.Press(dialog, "close");
}

namespace {

// Keeps empty fields between two separators, so the positions of later fields hold. A separator at
// the end adds no empty field: "a,,b," gives a, an empty text and b.
std::vector<std::string> fieldsOf(const std::string& line, char separator) {
    std::vector<std::string> fields;
    std::istringstream stream(line);
    for (std::string field; std::getline(stream, field, separator);) fields.push_back(field);
    return fields;
}

}  // namespace

TEST_F(NcFiles, AndMaterialListsAgree) {
    play("action NumberModified");
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    system.Press(dialog, "close");

    // A reader for each format: where profile, count and length stand in the lines that begin with one of the words.
    const struct {
        misListType_e type;
        const char *file, *words;
        size_t profile, count, length;
        char separator;
    } lists[] = {{MIS_DSTV, "list.qzr", "HW", 1, 5, 2, '#'},
                 {MIS_KISS, "list.kss", "D", 6, 5, 9, ','},
                 {MIS_STEEL2000, "list.txt", "A", 4, 2, 9, ','}};
    *diaGetMisRecord() = {};
    // The dialog's record is shared with the program, so it is emptied before the dialog opens and
    // again at the end of the test.
    play("action CreateMISList");
    for (const auto& list : lists) {
        tools::CopyUtf8(diaGetMisRecord()->list_file, list.file);
        diaGetMisRecord()->MIS_type = list.type;
        ASSERT_EQ(MisRunListAll(*diaGetMisRecord()), MIS_DONE) << list.file;
        double weight = 0;
        int count = 0;
        std::set<std::string> lines;
        for (const std::string& line : tool_read_lines(db_get_project_directory_name() + "/" + list.file)) {
            const std::vector<std::string> fields = fieldsOf(line, list.separator);
            // Passes over lines of other kinds and those with fewer than ten fields. The highest
            // index used below is 9, so the accesses stay in range.
            if (std::string_view(list.words).find(line[0]) == std::string_view::npos || fields.size() < 10) continue;
            std::string profile = fields[list.profile];
            // This format spreads the profile over the fields 6 and 7; joined, they give a name
            // such as HEA240.
            if (list.type == MIS_KISS) profile += fields[7];
            const int pieces = std::stoi(fields[list.count]), length = int(std::stod(fields[list.length]));
            // Kilograms per metre. The last value stands for IPE200, the one profile of the frame
            // that is left.
            const double perMetre = profile == "HEA240" ? 60.3 : profile == "IPE400" ? 66.3 : 22.4;  // the catalogs of the mills
            count += pieces;
            weight += pieces * length * perMetre / 1000;
            lines.insert(std::to_string(pieces) + " " + profile + " " + std::to_string(length));
        }
        // A set ignores the order of the lines but also swallows one that comes twice; the count
        // and the weight below would show that.
        EXPECT_EQ(lines, (std::set<std::string>{"6 HEA240 3600", "3 IPE400 7200", "4 IPE200 6000"})) << list.file;
        EXPECT_EQ(count, 13) << list.file;
        // 6 x 3.6 m x 60.3 gives 1302.5 kg, 3 x 7.2 m x 66.3 gives 1432.1 and 4 x 6 m x 22.4 gives
        // 537.6, together 3272.
        EXPECT_NEAR(weight, 3272, 10) << "of the part list";
    }
    system.Press("mis_attrib", "close");
    *diaGetMisRecord() = {};
}

TEST_F(NcFiles, ListsOfAnotherJobAreReplacedOnlyWhenTheUserSaysSo) {
    play("action NumberModified");
    // A full path instead of a bare name, so the list lies outside the model's folder, where
    // another job can have put one of the same name.
    const std::string path = system / "list.kss";
    ASSERT_TRUE(tools::SaveFile(path, "of another job"));
    nc_mis_list_settings_t settings{.MIS_type = MIS_KISS};
    tools::CopyUtf8(settings.list_file, path);
    // The answer has to be laid ready before the run that asks. Button 2 declines and leaves the
    // file as it is, button 1 lets it be replaced.
    system.Answer("another job", 2);
    EXPECT_NE(MisRunListAll(settings), MIS_DONE);
    EXPECT_EQ(tools::LoadFile(path), "of another job");
    system.Answer("another job", 1);
    EXPECT_EQ(MisRunListAll(settings), MIS_DONE);
    EXPECT_EQ(MisRunListAll(settings), MIS_DONE) << "it is this model's now";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "KISS", tools::LoadFile(path).value_or(""));
    // That the list belongs to this model must be kept with the model, so it is saved, closed and
    // opened again before the next run.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(MisRunListAll(settings), MIS_DONE) << "tomorrow, too";
    // The contents stay the same and just the time moves, by an hour. That is enough for the file
    // to count as somebody else's again.
    std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    system.Answer("another job", 2);
    EXPECT_NE(MisRunListAll(settings), MIS_DONE) << "somebody has replaced it since";
}

TEST_F(NcFiles, AreMadeBySettingsThatShipUntilSomebodyChooses) {
    play("action CreateNCFiles");
    // New settings are added but not ticked. Their mere presence must not take the place of a
    // choice.
    play("push diaNCFilesDialog nc_files_pushbutton_add");
    play("set diaNCFileSettingsDialog text_266 \"Saw line\"");
    play("push diaNCFileSettingsDialog ok");
    system.Press(dialog, "close");
    *diaGetNcFilesRecord() = {};  // as when the model is opened again
    play("action CreateNCFiles");
    // The row of the settings that ship begins with Yes: they are still the ones that are ticked
    // when no choice has been made.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Yes | No | No | DSTV files", drive::Dump(dialog));
    system.Press(dialog, "close");
}

TEST_F(NcFiles, AreMadeElsewhereBySettingsOfAModelOnlyWhereSomebodyAllowsIt) {
    const std::string outside = system / "outside";
    // Stores settings in the model whose folder lies outside it. Whoever gets such a model would
    // have files written there without having asked for it.
    for (const std::string& line :
         {std::string("action NumberModified"), std::string("action CreateNCFiles"),
          std::string("push diaNCFilesDialog nc_files_pushbutton_add"), "set diaNCFileSettingsDialog FileLocationField " + outside,
          std::string("push diaNCFileSettingsDialog ok"), std::string("push diaNCFilesDialog close")})
        play(line);
    dotNCRecord_s order{};
    order.listType = -1;
    // The order names the settings just added by the name that the dialog gave them, so their
    // folder comes into play.
    dotWrite(order.settings, "NC file settings 1");
    // Refused with 0, and the check that follows makes sure that not even the folder was created.
    EXPECT_EQ(dotExportCreateNC(&order), 0);
    EXPECT_FALSE(std::filesystem::exists(outside));
    dotWrite(order.folder, outside);  // the program's own wish
    // The same place is accepted once the caller names it in the order itself, and the call
    // returns 1.
    EXPECT_EQ(dotExportCreateNC(&order), 1);
    EXPECT_TRUE(std::filesystem::exists(outside));
}

TEST_F(NcFiles, NeedNumbersAndAFolder) {
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    EXPECT_TRUE(Files().empty());
    EXPECT_NE(drive::Dump("run_numbering"), "") << "the user is asked to number first";
    // The files appear without another press on create: the run that was held up goes on by itself
    // after the numbering.
    system.Press("run_numbering", "numbering_run");
    EXPECT_EQ(Files().size(), 3u) << "and the files follow";

    const std::string earlier = tools::LoadFile(Folder() + "/P_1.nc1").value_or("");
    ASSERT_FALSE(earlier.empty());
    for (const std::string& name : tool_get_files_from_dir(Folder())) tool_remove_file(Folder() + "/" + name);
    ASSERT_TRUE(tool_rmdir(Folder(), true));
    // A file that bears the folder's name keeps the folder from being made, so the run can't
    // write. The folder must be emptied and removed first, or the name would still be taken.
    ASSERT_TRUE(tools::SaveFile(Folder(), "a file in place of the folder"));
    system.Press(dialog, "create");
    // The user has to be led to the log by a window of its own, as no file tells of the failure.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "dstv_nc.log", drive::Dump("nc_faults"));
    system.Press(dialog, "close");
}
