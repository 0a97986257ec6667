// No failure passes in silence: what the program itself prints, and the code with which it ends.

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <chrono>
#include <filesystem>
#include <regex>
#include <thread>

#include "support/host_program.h"

namespace fs = std::filesystem;

namespace {

// What passes from one run of the program to the next is only what lies on disk below
// program.home. Each test begins with the saved model of the constructor, which holds one column
// at 0,0; many expected counts and the word COLUMN rest on it.
class Failures : public testing::Test {
protected:
    struct Result_s {
        int code;
        std::string output;
    };
    // Only a slash with a space on both sides parts two lines, so paths keep theirs. All calls
    // share script.txt and output.txt, so the runs must follow each other. Without a folder among
    // the arguments no model is opened.
    Result_s Play(std::string script, std::vector<std::string> arguments = {}) {  // " / " between its lines
        writeFile(program.home / "script.txt", std::regex_replace(script, std::regex(" / "), "\n"));
        arguments.push_back("script.txt");
        // A run that gives no exit code within 60000 ms counts as -1, which no test expects, so a
        // hanging program fails the comparison of codes.
        const int code = program.Start(arguments, program.home / "output.txt").value().Wait(60000).value_or(-1);
        return {code, readFile(program.home / "output.txt")};
    }
    // An empty piece is found at position 0 of any output, so Expect(0, "", ...) checks the code
    // alone. A wrong case doesn't end the test: the cases after it still run.
    void Expect(int code, const std::string& piece, const std::string& script) {
        const Result_s result = Play(script, {folder});
        EXPECT_EQ(result.code, code) << script << '\n' << result.output;
        EXPECT_NE(result.output.find(piece), std::string::npos) << script << '\n' << result.output;
    }

    // No folder is passed, since this script is what creates it. GoogleTest's ASSERT macros can't
    // stand in a constructor, so after a failure here the test body runs nevertheless and fails in
    // its turn.
    Failures() { EXPECT_EQ(Play("action FileNew / push NewModelDialog NewModelOkButton / " + column + save).code, 0); }

    // These pieces end with the separator so that another command can follow directly; at the end
    // of a script it becomes a mere line break.
    const std::string column = "action CreateColumn / keyin 0,0 / action Interrupt / ", save = "action acmd_save_model / ",
                      beam = "action CreateBeam / keyin 0,0,0 / keyin 6000,0,0 / action Interrupt / ";
    // It must be declared before folder and database: members are initialised in the order of
    // declaration, and both paths are built from program.home.
    HostProgram program;
    const std::string folder = program.home / "VorskGirdexModels/New model", database = folder + "/New model.db1";
};

}  // namespace

TEST_F(Failures, AreToldWithTheirReason) {
    // Each script must end with code 1 and tell the reason beside it. With the beam added,
    // SelectAll takes two parts, so ColumnProperties has to tell of 1 that is no column. An expect
    // line that no message fulfils is a failure too.
    const std::pair<std::string, const char*> cases[] = {
        {"action PartProperties / set part_attrib profile NOSUCH", "catalog"},
        {"action PartProperties / expect carried / expect catalog / set part_attrib profile NOSUCH / push part_attrib ok",
         "not in the catalog"},
        {"action CreateColumn / keyin 6000,5,0,0", "Write it like 6000,0"},
        {beam, "not saved"},
        {beam + "action SelectAll / action ColumnProperties / push column_attrib modify", "no columns were left as they are: 1"},
        {"run acmd_read_dump", "model.dmp"},
        {"action SelectAll / action CreateGrid / set dia_grid_dialog dia_grid_xcoord \"0 900000 900000\" / push dia_grid_dialog "
         "grid_modify",
         "at most"},
        {"action CreateGrid / set dia_grid_dialog dia_grid_ycoord \"0 900000 900000\" / push dia_grid_dialog grid_create", "at most"},
        {"action SelectAll / action CreateSinglePartDrawings / action DrawingList", "push run_numbering_selected numbering_run"},
        {"action SelectAll / action CreateSinglePartDrawings / parts / discard", "waits for an answer: Numbering not up to date"},
        {"action SelectAll / action NumberModified / action SelectAll / action CreateSinglePartDrawings / action DrawingList / "
         "push Drawing_selection select_all / action ExportDrawings / set diaExportDrawings textFileName " +
             std::string(255, '9') + " / push diaExportDrawings export",
         "could not be written"},
        {"expect broken / say whole", "no error or warning came"},
        {"push NewModelDialog", "a word is missing: push DIALOG BUTTON"},
        {"say Tr\xE4ger", "UTF-8"}};
    for (const auto& [script, reason] : cases) Expect(1, reason, script);
    // Expect passes the folder each time, so the case without a model has to call Play itself.
    const Result_s withoutModel = Play("run acmd_create_part_by_two_points beam pos#0:0:0;1000:0:0");
    EXPECT_EQ(withoutModel.code, 1);
    EXPECT_NE(withoutModel.output.find("no model is open"), std::string::npos);
    // The expect line announces the failed reading, which then no longer spoils the exit code. The
    // discard is needed as well: a beam left unsaved ends a run with code 1, as among the cases
    // above.
    Expect(0, "", "expect model.dmp / run acmd_read_dump / " + beam + "discard");
}

TEST_F(Failures, AMacroRefusesWhatAScriptRefuses) {
    const std::string macros = program.home / ".local/share/vorskgirdex/macros/modeling";
    fs::create_directories(macros);
    // The refused value stands in the second line of the macro, hence "height:2:" in the message.
    // It ends in two letters o, not in zeros.
    writeFile(macros + "/height.lua", "action('ColumnProperties')\nset('column_attrib', 'top', '36oo')\naction('CreateColumn')\n");
    Expect(1, "height:2: set(\"column_attrib\", \"top\", \"36oo\") can't be done: the field \"top\" does not take \"36oo\"",
           "action Macros / set Macros location Local / select Macros macros 1 / push Macros run / wait 500");
}

TEST_F(Failures, AWindowInAMacroTakesTheSamePartsFromAnotherDistance) {
    // The same button starts and ends a recording. Between the two pushes the beam is dragged over
    // and deleted; Undo brings it back and ZoomOriginal changes the view before the macro runs.
    // "no parts" after the replay shows that the recorded window still caught the beam.
    const std::string record = "push Macros record / ";
    Expect(0, "recorded:\n   no parts\nrepeated:\n   no parts\n",
           "action SelectAll / action DeleteSelected / action CreateBeam / keyin 3000,9000,100 / keyin 6000,9000,100 / action Interrupt / "
           "view3d -30 20 perspective / action SelectAll / action ZoomSelected / action UnselectAll / action Macros / "
           "set Macros location Local / set Macros name window / " +
               record + "drag \"View_02 window_1\" 2300 9000 900 6700 9000 -700 / action DeleteSelected / " + record +
               "say recorded: / parts / action Undo / action ZoomOriginal / select Macros macros window / push Macros run / wait 3000 / "
               "say repeated: / parts / discard");
}

TEST_F(Failures, AScriptHearsOfClashesAndFindsMacrosDone) {
    Expect(1, "nothing is selected", "action ClashCheckManager");
    // At x = 0 this beam runs through the constructor's column, so the check has a clash to tell.
    const std::string through = "action CreateBeam / keyin -1000,0,1000 / keyin 6000,0,1000 / action Interrupt / ";
    Expect(1, "Part id:", through + "action SelectAll / action ClashCheckManager / discard");
    Expect(0, "", through + "action SelectAll / expect \"names the clashes\" / action ClashCheckManager / discard");

    const std::string macros = program.home / ".local/share/vorskgirdex/macros/modeling";
    fs::create_directories(macros);
    // The last of the 500 columns lands at x = 500 * 20 = 10000. The script saves right after the
    // push, without a wait, so finding 10000 in the next run proves that the save came after the
    // whole macro.
    writeFile(macros + "/row.lua", "action('CreateColumn')\nfor i = 1, 500 do keyin(i * 20 .. ',3000') end\naction('Interrupt')\n");
    const std::string run = "action Macros / set Macros location Local / select Macros macros 1 / push Macros run / ";
    Expect(0, "", run + save);
    Expect(0, "10000   3000   3600", "parts");
    // The list still picks macro 1, as the same file is written anew. The wait lets the macro end
    // some time after the push, and its code other than 0 must still reach the script.
    writeFile(macros + "/row.lua", "wait(200)\nexit(3)");
    Expect(1, "row: it ends with code 3", run + "discard");
    // The refused set doesn't stop the macro. If it simply runs out, the refusal counts against
    // the script; an explicit exit(0) takes it back, and the script goes on to "next".
    const std::string refused = "set('part_attrib', 'profile', 'IPE301')\n";
    writeFile(macros + "/row.lua", refused);
    Expect(1, "IPE301 is not in the catalog", "action PartProperties / " + run + "say next / discard");
    writeFile(macros + "/row.lua", refused + "exit(0)");  // it has dealt with that
    Expect(0, "next", "action PartProperties / " + run + "say next / discard");
    // The columns go to x = 90000 and 180000. The assert would break off the macro if keyin
    // returned false or nil, so both calls must report success although a question comes up.
    const std::string outside = "action('CreateColumn')\nfor i = 1, 2 do assert(keyin(i * 90000 .. ',0')) end\n";  // it isn't refused
    writeFile(macros + "/row.lua", outside);
    const std::string asked = Play(run + "discard", {folder}).output;
    EXPECT_NE(asked.find("must answer it"), std::string::npos) << asked;
    // The first and the last place are the same only if the text occurs once; the check before it
    // rules out that it is absent.
    EXPECT_EQ(asked.find("must answer it"), asked.rfind("must answer it")) << "once for both: " << asked;
    writeFile(macros + "/row.lua", outside + "exit(0)");
    Expect(0, "180000      0   3600", run + "parts / discard");
    writeFile(macros + "/row.lua", "wait(200)\nexit(3)");
    // The trace writes each script line after "> ", so this piece fixes the order: the end of the
    // macro is told before the next line runs.
    const std::string traced = Play(run + "say next / discard", {folder, "--trace"}).output;
    EXPECT_NE(traced.find("ends with code 3\n> say next\nnext\n"), std::string::npos) << traced;
}

TEST_F(Failures, AModelThatAnotherProgramHasOpenStaysWithIt) {
    // The holder needs a script file of its own, because Play writes script.txt while the holder
    // is still running.
    writeFile(program.home / "holder.txt", "wait 60000\n");
    auto holder = program.Start({folder, "holder.txt"}, program.home / "holder.out").value();
    // Start doesn't wait for the model to be opened, so the test looks for the lock file, at most
    // 600 * 50 ms = 30 seconds. Without this the next run could come first and get the model
    // itself.
    for (int i = 0; i < 600 && !fs::exists(database + ".locked"); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(50));
    Expect(1, "open in another program", column + save);
    Expect(0, "COLUMN", "answer \"Model in use\" 1 / parts / discard");
    holder.Stop(0);
}

TEST_F(Failures, ASaveOrAutosaveWithoutRoomIsTold) {
    std::string commands;
    for (int i = 0; i < 25; ++i) commands += "action CreateBeam / ";
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const std::string many =  // at once, so that the model outgrows its side files before an autosave comes
        "action SelectAll / action CopyTranslate / push Copy dia_copy_clear / set Copy dy 10 / set Copy no_of_copies 600 / "
        "push Copy dia_copy_apply / close Copy / ";
    // Child processes inherit this limit, which holds for each single file. The two options files
    // together plus 100000 bytes leave room for either of them, but not for a model of 601
    // columns. The hard limit stays, so that the old soft limit can be set again.
    const rlimit limit{fs::file_size(folder + "/options_model.db") + fs::file_size(folder + "/options_drawings.db") + 100'000,
                       before.rlim_max};
    const std::string saved = readFile(database);
    setrlimit(RLIMIT_FSIZE, &limit);
    Expect(1, "could not be written", many + save);
    Expect(1, "could not be saved automatically", many + commands + "discard");
    // The limit also binds the test process itself, so it is lifted before anything else is
    // checked and before other tests run.
    setrlimit(RLIMIT_FSIZE, &before);
    // Compared with EXPECT_TRUE, since EXPECT_EQ would print both databases in full on a
    // difference.
    EXPECT_TRUE(readFile(database) == saved);
    EXPECT_FALSE(fs::exists(database + "_tester"));
}

TEST_F(Failures, AScriptAnswersTheOffersOfAutosaveAndBackup) {
    // The first run leaves an autosave behind and ends without saving. The second finds the offer
    // unanswered and must name the line that answers it; the third uses that line and saves the
    // beam.
    Expect(1, "not saved", beam + "run acmd_autosave_model");
    Expect(1, "push dia_load_autosave_confirm load_autosave_yes", "parts");
    Expect(0, "BEAM", "push dia_load_autosave_confirm load_autosave_yes / parts / " + save);

    std::string bytes = readFile(database);
    // The search finds the quote of `":[`, so + 3 is the first byte inside the list. Length and
    // all other bytes stay as they were.
    bytes[bytes.find("\":[") + 3] = '\0';  // in a stored list
    writeFile(database, bytes);
    // Neither this run nor the one that answers 2 may use up the offer, for the last one must
    // still get it and open the model with answer 1.
    Expect(1, "answer \"Open\" 1", "parts");
    Expect(1, "is damaged", "answer damaged 2 / parts");
    Expect(0, "COLUMN", "answer damaged 1 / parts");
}

TEST_F(Failures, DamagedSettingsComeBackFromTheirBackup) {
    Expect(0, "", beam + save);
    for (const std::string name : {"/options_model.db", "/options_drawings.db"}) {
        std::string bytes = readFile(folder + name);
        // "saved_by" has 8 letters, so this flips the lowest bit of the byte right after the word.
        bytes[bytes.find("saved_by") + 8] ^= 1;
        writeFile(folder + name, bytes);
        Expect(0, "BEAM", "expect \"from before the last save\" / parts / " + save);
        EXPECT_TRUE(readFile(folder + name + ".damaged") == bytes);
        // The script saves after the repair; the damaged bytes must not have become the backup by
        // that, or the next damage would have nothing good to come back from.
        EXPECT_FALSE(readFile(folder + name + ".bak") == bytes);
    }
}

TEST_F(Failures, AScriptSeesWhatAUserSeesAndTypesOutlines) {
    // Slab, plate and cut are closed by typing the first corner again, polybeam and panel are
    // ended by repeating the last one.
    const std::string corners = " / keyin 0,0,0 / keyin 6000,0,0 / keyin 6000,5000,0 / ";
    const std::pair<std::string, const char*> cases[] = {
        {"action CreateConcreteSlab" + corners + "keyin 0,0,0 / parts", "SLAB"},
        {"action CreateContourPlate" + corners + "keyin 0,0,0 / parts", "PLATE"},
        {"action CreatePolybeam" + corners + "keyin 6000,5000,0 / parts", "BEAM"},
        {"action CreateConcretePanel" + corners + "keyin 6000,5000,0 / parts", "PANEL"},
        {"action CutWithPolygon / pick \"View_01 window_1\" 0 0 500" + corners + "keyin 0,0,0 / model", "cuts and fittings: 1"},
        {"action CreateBeam / prompt", "Pick"},
        {"action ColumnProperties / dialogs", "column_attrib"},
        {"doubleclick \"View_01 window_1\" 0 0 1500 / dialogs", "column_attrib"},
        {"drag \"View_01 window_1\" 900 -900 1500 -900 900 2000 / action CopyTranslate / set Copy dx 1234 / push Copy dia_copy_apply / "
         "parts",
         "1234"},
        {"actions polybeam", "CreatePolybeam"},
        {"views", "View_01 window_1"},
        {"run acmd_create_dump_output / " + beam + "run acmd_read_dump / action Undo / parts", "COLUMN"}};
    for (const auto& [script, piece] : cases) Expect(0, piece, script + " / discard");

    // With a single column the output ends in its id and a line break. The id starts after the
    // last space, and the - 2 leaves out that space and the line break.
    const std::string parts = Play("parts", {folder}).output, id = parts.substr(parts.rfind(' ') + 1, parts.size() - parts.rfind(' ') - 2);
    Expect(0, "cuts and fittings: 1", "run acmd_create_plane_cut \"\" obj#" + id + " pos#0:0:0;0:1000:0;1000:0:0 / model / discard");
}
