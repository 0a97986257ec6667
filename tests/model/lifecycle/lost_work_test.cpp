// Everything here tries to lose a user's work.

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <functional>

#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/options/opt_options.h"
#include "drawings/editor/drawing_session.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/timer.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "model/lifecycle/save_as.h"
#include "model/lifecycle/save_model.h"
#include "plana/drawings.h"
#include "shell/lifecycle/open_model.h"
#include "support/host_program.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/libio/autosave.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Runs the program as a separate process, so that its lock and autosave files belong to a real
// other session. The script ends in a long wait, which keeps the model open until Kill or the
// destructor ends it.
class OtherSession {  // the program, with a model open, until it is killed
public:
    // The wait is appended directly to the script, so a script that is passed in must end with a
    // line break.
    OtherSession(const std::string& model, const std::string& user, const std::string& script = {}) {
        program.environment = {{"USERNAME", user}};
        writeFile(program.home / "script.txt", script + "wait 60000\n");
        process = program.Start({"--trace", program.home / "script.txt", model}, program.home / "output.txt");
    }
    ~OtherSession() { Kill(); }
    void WaitFor(const std::string& file) {
        // Starting the program and opening its model take time, so the file is polled up to 2000
        // times. If it never appears, the program's output goes into the failure message.
        for (int tries = 0; tries < 2000 && !fs::exists(file); ++tries) tools::sleep(10);
        EXPECT_TRUE(fs::exists(file)) << readFile(program.home / "output.txt");
    }
    void Kill() {
        if (!process) return;
        // SIGKILL cannot be caught, so the program gets no chance to tidy up and leaves its files
        // as a crash would. The reset below makes a second Kill, such as the one from the
        // destructor, do nothing.
        kill(process->Id(), SIGKILL);
        process->Wait(10000);
        process.reset();
    }

private:
    HostProgram program;
    std::optional<os::Process_c> process;
};

void makeModel(System& system, const std::string& name, int count) {
    system.NewModel(name);
    for (int i = 0; i < count; ++i) addBeam(i);
    EXPECT_TRUE(system.SaveModel());
    system.CloseModel();
}

}  // namespace

TEST(LostWork, AProgramThatWasKilledLeavesAnAutosavedModel) {
    System system;
    makeModel(system, "frame", 2);
    makeModel(system, "hall", 1);
    const std::string autosaved = system / "hall/hall.db1_tester";
    {
        // Copies the 2 beams of "frame" into "hall" and autosaves without saving. The autosave
        // then holds 1 + 2 = 3 beams and the model file still 1, so the beam count tells which of
        // them was loaded.
        OtherSession session(system / "hall", "tester",
                             "run acmd_copy_from_model \"\"\n"
                             "set qz_copy_model curdir " +
                                 system / "frame" +
                                 "\n"
                                 "answer \"Similar objects\" 1\n"
                                 "push qz_copy_model copy_model_copy\n"
                                 "run acmd_autosave_model \"\"\n");
        session.WaitFor(autosaved);
    }
    const std::string dialog = system / "hall/CustomComponentDialogFiles/Clip.inp";  // of a component that this session has changed, too
    writeFile(dialog, "autosaved");
    writeFile(system / "hall/.session/1", "saved");
    // Maps the changed dialog file to its saved copy, named 1. Refusing the autosave must bring
    // that copy back, while accepting it must leave the changed file alone.
    writeFile(system / "hall/.session/items.json", R"([{"path": "CustomComponentDialogFiles/Clip.inp", "copy": "1"}])");

    EXPECT_TRUE(system.OpenModel()) << "a question comes first";
    EXPECT_FALSE(models().IsModelOpen());
    system.Press("dia_load_autosave_confirm", "load_autosave_cancel");
    EXPECT_FALSE(models().IsModelOpen());

    system.OpenModel();
    system.Press("dia_load_autosave_confirm", "load_autosave_no");
    EXPECT_EQ(beams(), 1);
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    EXPECT_EQ(readFile(dialog), "saved");

    system.Run("acmdDisplayOpenModelDialog");  // he has thought better of it
    addBeam(2);
    // This session has 1 + 1 = 2 beams when it autosaves, which is neither the 1 of the model file
    // nor the 3 of the killed session.
    EXPECT_TRUE(io_autosave_now());
    system.Run("acmdDisplayOpenModelDialog");
    system.Press("close_confirm_dialog", "close_confirm_forget");
    system.OpenModel();
    system.Press("dia_load_autosave_confirm", "load_autosave_yes");
    // The 3 beams and the dialog text below come from the killed session, not from the one just
    // forgotten. Neither the earlier refusal nor the autosave in between may cost the user that
    // older work.
    EXPECT_EQ(beams(), 3);
    EXPECT_EQ(readFile(dialog), "autosaved");
    // The model file still has 1 beam, so the loaded autosave counts as unsaved until the save
    // below, which also removes the autosave file and with it the question at the next opening.
    EXPECT_TRUE(cmdModelHasUnsavedChanges());
    EXPECT_TRUE(system.SaveModel());
    EXPECT_FALSE(fs::exists(autosaved));
    system.OpenModel();
    EXPECT_EQ(beams(), 3);
}

TEST(LostWork, TheOpenDrawingIsSavedAutomaticallyWithTheModel) {
    System system;
    system.NewModel();
    addBeam(0);
    for (const char* action : {"NumberModified", "SelectAll", "CreateSinglePartDrawings", "acmd_save_model"}) drive::RunAction(action);
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    const int drawing = all.GetAllDrawingIds().front();
    ASSERT_TRUE(gr_open_drawing_by_id(drawing));
    const size_t marks = all.GetObjectIds(GR_O_MARK).size();
    const auto deleteMark = [&] { all.DeleteObjectById(all.GetObjectIds(GR_O_MARK).front()); };
    deleteMark();
    drive::RunAction("Undo");
    EXPECT_FALSE(all.HasUnsavedChanges());
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks);
    // Saves between an undo and its redo: the redo must still find the deletion, so saving may not
    // empty the undo history.
    EXPECT_TRUE(all.SaveDrawing(drawing, 1));
    drive::RunAction("Redo");
    EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks - 1) << "a save takes nothing away";
    drive::RunAction("Undo");
    deleteMark();
    EXPECT_TRUE(io_autosave_now());
    EXPECT_TRUE(all.HasUnsavedChanges()) << "it still waits to be saved";
    // Saves the model while the drawing keeps its unsaved change. The autosaved drawing must
    // survive this, or the question in the loop below would have nothing to offer.
    EXPECT_TRUE(cmdSaveModel({})) << "as programs do: the drawing has no other copy yet";
    // Refusing comes first on purpose of the check: the second round can only succeed if the
    // refusal left the autosaved drawing in place. The flag counts as 0 or 1, so one mark less is
    // expected after accepting.
    for (const bool isWanted : {false, true}) {
        system.CloseModel();  // as after a crash
        system.OpenModel();
        system.Press("dia_load_autosave_confirm", isWanted ? "load_autosave_yes" : "load_autosave_no");
        ASSERT_TRUE(gr_open_drawing_by_id(drawing));
        EXPECT_EQ(all.GetObjectIds(GR_O_MARK).size(), marks - isWanted);
    }
}

TEST(LostWork, AfterSoManyCommandsModelAndSettingsAreSavedAutomatically) {
    System system;
    system.NewModel();
    optOptions_c& options = optOptions_c::Get();
    // The options object is reached through a global accessor, so the interval is remembered here
    // and put back once the counting is done.
    const int interval = options.GetInt("QZ_AUTOSAVE_INTERVAL");
    EXPECT_GT(interval, 1) << "as it ships";
    options.SetInt("QZ_AUTOSAVE_INTERVAL", 3);
    addBeam(0);
    options.SetString("QZ_PLATE_NAME", "PLT");
    const auto profiles = [] { return catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); };
    const auto hasProfile = [&] { return profiles()->GetCrossSectionArea("HEA100", 0) > 0; };
    // The order matters: the profile must exist first, then be deleted, then be missing, or its
    // later return would prove nothing.
    ASSERT_TRUE(hasProfile() && profiles()->DeleteProfile("HEA100") && !hasProfile());
    io_set_autosave_counter(0);
    // With an interval of 3 and a counter of 0, the third command triggers the save. Waiting for
    // the autosave to finish comes before the look at the file, as it may still be being written.
    for (const bool isSaved : {false, false, true}) {
        io_autosave_on_command();
        io_finish_autosave();
        EXPECT_EQ(fs::exists(system / "hall/hall.db1_tester"), isSaved);
    }
    options.SetInt("QZ_AUTOSAVE_INTERVAL", interval);
    EXPECT_TRUE(cmdModelHasUnsavedChanges()) << "the model itself was not";

    // Beam, option and profile must go together: refusing gives 0 beams, "PL" and the profile,
    // accepting gives 1 beam, "PLT" and no profile. Refusing first also shows that it does not use
    // up the autosave.
    for (const bool isWanted : {false, true}) {
        system.CloseModel();
        system.OpenModel();
        system.Press("dia_load_autosave_confirm", isWanted ? "load_autosave_yes" : "load_autosave_no");
        EXPECT_EQ(beams(), isWanted);
        EXPECT_EQ(options.GetString("QZ_PLATE_NAME"), isWanted ? "PLT" : "PL");
        EXPECT_EQ(hasProfile(), !isWanted);
    }
    EXPECT_TRUE(system.SaveModel());
    system.OpenModel();
    EXPECT_EQ(options.GetString("QZ_PLATE_NAME"), "PLT");
    EXPECT_FALSE(hasProfile());
}

TEST(LostWork, ChangesCountForTheAutosaveHoweverTheyAreMade) {
    System system;
    system.NewModel();
    das_processevents(0);
    optOptions_c& options = optOptions_c::Get();
    const int interval = options.GetInt("QZ_AUTOSAVE_INTERVAL");
    options.SetInt("QZ_AUTOSAVE_INTERVAL", 4);
    // A counter of 10 is already past the interval of 4, so an autosave is due at once and only
    // the open cancel dialog holds it back.
    io_set_autosave_counter(10);
    cncl_display_cancel_dialog(0);
    addBeam(2000);
    EXPECT_EQ(dad_getprogressdialogstatus(), 0);
    drive::Idle(50);
    EXPECT_FALSE(fs::exists(system / "hall/hall.db1_tester")) << "not in the middle of a long job";
    cncl_delete_cancel_dialog();
    drive::Idle(50);
    io_finish_autosave();
    // Removing the file proves that it was written and also clears the way for the counting below,
    // which looks for the same file.
    EXPECT_TRUE(fs::remove(system / "hall/hall.db1_tester")) << "but after it, though nobody gives another command";
    io_set_autosave_counter(0);
    io_autosave_on_command();  // counts with its first change
    // The file appears in the fourth round, so the command and the first change count as one. The
    // two beams of a round also count once, because events are processed only after both; counted
    // singly, they would reach 4 in the second round.
    for (const bool isSaved : {false, false, false, true}) {
        addBeam(0);
        addBeam(1000);  // one operation
        das_processevents(0);
        io_finish_autosave();
        EXPECT_EQ(fs::exists(system / "hall/hall.db1_tester"), isSaved);
    }
    options.SetInt("QZ_AUTOSAVE_INTERVAL", interval);
}

TEST(LostWork, AnAutosaveLeavesTheMessageThatNobodyHasReadYet) {
    System system;
    system.NewModel();
    // Returns a copy of the status bar text, so a message kept from before an autosave can be
    // compared with what stands there afterwards.
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    msgShowNumbered(msgNothingCopied, msgPrompt);
    const std::string message = told();
    io_autosave_now();
    EXPECT_EQ(told(), message);
    diaMessageIsRead();
    io_autosave_now();
    EXPECT_EQ(told(), "Automatic save done.");
}

TEST(LostWork, ADamagedModelComesBackAsItWasBeforeItsLastSave) {
    System system;
    makeModel(system, "hall", 1);
    ASSERT_TRUE(system.OpenModel());
    addBeam(1);
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    // The last save holds 2 beams and the one before it 1. Half of the file is cut off, which
    // leaves something that exists but cannot be read as a whole.
    const std::string database = system / "hall/hall.db1", good = readFile(database), damaged = good.substr(0, good.size() / 2);
    writeFile(database, damaged);

    // Answer 2 declines the repair, and the damaged file must then stay byte for byte as it is.
    // Answer 1 brings back the state with 1 beam and keeps the damaged file under another name.
    system.Answer("damaged", 2);
    EXPECT_FALSE(system.OpenModel());
    EXPECT_EQ(readFile(database), damaged);
    system.Answer("damaged", 1);
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(beams(), 1);
    EXPECT_EQ(readFile(database + ".damaged"), damaged);
}

TEST(LostWork, ALockedModelIsOpenedOnlyWhenTheUserWantsIt) {
    System system;
    makeModel(system, "hall", 1);
    const std::string lock = system / "hall/hall.db1.locked";
    OtherSession other(system / "hall", "udo");
    other.WaitFor(lock);
    const std::string owner = readFile(lock);

    // The question is found by the name of the other user, which the session got through its
    // environment. Declining must leave the owner's lock untouched.
    system.Answer("udo", 2);
    EXPECT_FALSE(system.OpenModel());
    EXPECT_EQ(readFile(lock), owner);
    system.Answer("udo", 1);
    EXPECT_TRUE(system.OpenModel());
    EXPECT_EQ(beams(), 1);
    system.CloseModel();

    // Puts the other session's entry back into the lock file before that session is killed. The
    // lock then names a process that no longer runs, and opening has to work without an answer
    // being lined up.
    writeFile(lock, owner);
    other.Kill();
    EXPECT_TRUE(system.OpenModel()) << "nobody is left to ask about";
}

TEST(LostWork, AModelThatIsOpenInASecondWindowOfItsUserIsNotReplaced) {
    System system;
    makeModel(system, "hall", 1);
    OtherSession other(system / "hall", "tester");
    other.WaitFor(system / "hall/hall.db1.locked");
    system.NewModel("frame");
    // Lines up the consent to overwrite on every call, so a refusal comes from the other window
    // and not from the user's answer.
    const auto replaceHall = [&] {
        system.Answer("Overwrite", 1);
        return cmdSaveModel_ci::cmdSaveModelAsFlag0("hall", fs::path(system / "hall").parent_path().string() + "/");
    };
    EXPECT_FALSE(replaceHall());
    EXPECT_NE(drive::Text("Message dialog", "message_text").find("another window of yours"), std::string::npos);
    dad_deletedialog("Message dialog");
    // With the process gone, the same call must succeed, although a killed program does not remove
    // its own lock.
    other.Kill();
    EXPECT_TRUE(replaceHall());
}

TEST(LostWork, ADiskThatIsFullReadOnlyOrGoneKeepsModelFileAndSession) {
    const std::string temporary = fs::temp_directory_path();
    // The folder for temporary files is switched only while the System is built, then set back.
    // Its parent is opened to others below, because the test may go on as another user who must
    // still reach the model.
    setenv("TMPDIR", "/tmp", 1);  // others may look into it
    System system;
    setenv("TMPDIR", temporary.c_str(), 1);
    makeModel(system, "hall", 1);
    fs::permissions(fs::path(system / "hall").parent_path(), fs::perms(0755));
    ASSERT_TRUE(system.OpenModel());
    // By default this signal ends the process when a file grows past the limit. Ignored, it lets
    // the write fail with an error that the save can report.
    signal(SIGXFSZ, SIG_IGN);
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);

    const auto limitFiles = [&](rlim_t size) {
        // Only the soft limit changes; the hard one stays as it was, so the limit can be raised
        // again without special rights.
        const rlimit limit{size, unlimited.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    };
    // Read once in advance, since getuid gives another value while root has switched to the other
    // user.
    const uid_t user = getuid();
    const auto protectFolder = [&](bool isProtected) {
        // The saved user id stays 0, and that is what permits the way back to root afterwards.
        if (user == 0) setresuid(isProtected ? 65534 : 0, isProtected ? 65534 : 0, 0);  // root may write everywhere
        if (user != 0) fs::permissions(system / "hall", fs::perms(isProtected ? 0555 : 0755));
    };
    const struct {
        const char* name;
        std::function<void(bool)> cause;
        const char* told;
    } troubles[] = {
        {"full", [&](bool isBegin) { limitFiles(isBegin ? 4096 : unlimited.rlim_cur); }, "could not be written"},
        {"read-only", protectFolder, "read-only"},
        {"gone", [&](bool isBegin) { fs::rename(system / (isBegin ? "hall" : "elsewhere"), system / (isBegin ? "elsewhere" : "hall")); },
         "could not be written"},
    };
    // Each round saves successfully at its end, so the next one starts from a good file and adds a
    // beam that only the session knows.
    for (const auto& [name, cause, told] : troubles) {
        const std::string before = readFile(system / "hall/hall.db1");
        addBeam(5);
        const int count = beams();
        const bool isQuestion = std::string_view(told) == "read-only";
        if (isQuestion) system.Answer(told, 1);
        cause(true);
        EXPECT_FALSE(system.SaveModel()) << name;
        // The trouble ends before anything is checked, as the file could not be read while its
        // folder is renamed.
        cause(false);
        const std::string message = drive::Text("Message dialog", "message_text");
        // A read-only folder is told in a question, which has been answered by now, so the message
        // dialog must not contain the text; for the other troubles it must.
        EXPECT_EQ(message.find(told) == std::string::npos, isQuestion) << name << ": " << message;
        dad_deletedialog("Message dialog");
        EXPECT_EQ(readFile(system / "hall/hall.db1"), before) << name;
        EXPECT_EQ(beams(), count) << name;
        EXPECT_TRUE(cmdModelHasUnsavedChanges()) << name;
        EXPECT_TRUE(system.SaveModel()) << name << ": all is well again";
    }
    const int count = beams();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(beams(), count);

    // Opening again while the folder is protected is declined, and the model that was open before
    // must survive the attempt with its beams.
    protectFolder(true);
    system.Answer("read-only", 1);
    EXPECT_FALSE(system.OpenModel());
    protectFolder(false);
    EXPECT_EQ(beams(), count) << "the open one stays";
}

TEST(LostWork, OptionsThatFindNoRoomAreToldAndSavedNextTime) {
    System system;
    system.NewModel();
    optOptions_c::Get().SetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD", 33);
    signal(SIGXFSZ, SIG_IGN);
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // Room for the model file but not for its options: the save still succeeds and says what is
    // missing, and the next save without the limit must catch up.
    const rlimit enoughForTheModel{50000, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &enoughForTheModel);
    system.Answer("not all of its options", 1);
    EXPECT_TRUE(system.SaveModel());
    setrlimit(RLIMIT_FSIZE, &unlimited);
    EXPECT_TRUE(system.SaveModel());
    EXPECT_TRUE(cmdAreSettingsSaved());

    const std::string sections = sysSystemDirectories_c::GetModelDirectory() + "/attributes/UserDefinedWeldCrossSections.udwcs";
    // The text is 600005 bytes long, above the limit of 500000 set below, so this one file cannot
    // be written completely.
    const std::string large = "own\t" + std::string(600000, 'x') + "\n";
    ASSERT_TRUE(tools::SaveFile(sections, large) && system.OpenModel());
    // The content was loaded when the model was opened, so the next save has to write the file
    // anew from memory, and that is where the limit strikes.
    fs::remove(sections);  // as in the copy of a model
    const rlimit enoughForTheOptions{500000, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &enoughForTheOptions);
    system.Answer("not all of its options", 1);
    EXPECT_TRUE(system.SaveModel());
    EXPECT_FALSE(cmdAreSettingsSaved());
    setrlimit(RLIMIT_FSIZE, &unlimited);
    EXPECT_TRUE(system.SaveModel());

    system.OpenModel();
    EXPECT_EQ(optOptions_c::Get().GetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD"), 33);
    // The file was gone from the folder, so equal content shows that the failed save did not drop
    // what was in memory and the later one wrote it in full.
    EXPECT_EQ(tools::LoadFile(sections), large);
}
