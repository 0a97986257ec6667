// Everything here tries to lose work: a model must survive it on disk, in memory or both.

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "corpa/model/autosave_worker.h"
#include "corpa/model/open_elsewhere.h"
#include "fundora/directory.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

// The last argument overwrites a value that is already there. A forked process has its own
// environment, so a name set there leaves the one of the test as it is.
void setUser(const char* name) { setenv("USERNAME", name, 1); }

class OtherProgram {  // that opens a model, and has it until it is told to end or dies
public:
    enum Then_e { Keeps, Closes };
    // Forks a process that opens the model, and returns only when that process has sent one byte
    // with the outcome. After the constructor isOpen is therefore settled, and tests need no
    // waiting of their own.
    OtherProgram(const std::string& model, const char* user, Then_e then = Keeps) {
        int ready[2];
        EXPECT_EQ(pipe(ready), 0);
        process = fork();
        if (process == 0) {
            // Has the kernel kill the child when the test program dies. Otherwise it would sit in
            // pause() for good and keep the model.
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            setUser(user);
            closeModel();  // its copy of ours, whose lock stays
            const char opened = openModel(model) ? 'y' : 'n';
            // Closing comes before the answer is written, so a test that goes on after the
            // constructor can rely on the model being closed already, while the process itself
            // still lives.
            if (then == Closes) closeModel();
            if (write(ready[1], &opened, 1) == 1) pause();
            // Leaves without running the exit handlers and destructors that the child has
            // inherited from the test program.
            _exit(0);
        }
        // With this end closed here, the read below returns 0 if the child dies before it answers.
        // It would block forever if the parent kept a writing end open itself. The answer then
        // stays 'n'.
        close(ready[1]);
        char answer = 'n';
        EXPECT_EQ(read(ready[0], &answer, 1), 1);
        close(ready[0]);
        isOpen = answer == 'y';
    }
    ~OtherProgram() { Kill(); }
    // SIGKILL gives the process no chance to tidy up, so its lock file stays as after a crash.
    // waitpid makes sure that it is really gone before the test goes on. The id is set to 0, which
    // makes a second call and the destructor harmless, and the check above it also keeps the -1 of
    // a failed fork away from kill(), where it would mean every process.
    void Kill() {
        if (process <= 0) return;
        kill(process, SIGKILL);
        waitpid(std::exchange(process, 0), nullptr, 0);
    }
    bool isOpen = false;

private:
    pid_t process = 0;
};

// Returns the kind of the last entry in the results, and checks on the way that Commit() reports
// success exactly when this entry says SAVE_DONE.
int saveKind() {  // SaveResult_e of a save
    const auto save = Model_i::Get()->SaveModel(false);
    const bool done = save->Commit();
    EXPECT_EQ(done, save->Results().list.back()->kind == db::SAVE_DONE);
    return save->Results().list.back()->kind;
}

// Loads the file into a store of its own, so the open model is not touched. The result has one
// line with the GUID for each part, hence an empty text means no parts and the number of line ends
// is the number of parts.
std::string contentOnDisk(const std::string& path) {
    std::string content;
    store::Store_c file, library(file, 2);
    EXPECT_TRUE(file.Load(path));
    for (const int id : file.Ids(DB_PART)) content += file.Find(id)->guid.Text() + "\n";
    return content;
}

}  // namespace

class ModelFiles : public testing::Test {
    void SetUp() override { setUser("eva"); }
};

TEST_F(ModelFiles, ComeBackAsTheyWereSaved) {
    const OpenModel m;
    // A new model may count as unsaved only as long as it has no file yet.
    EXPECT_FALSE(m->HasUnsavedChanges() && std::filesystem::exists(m.path));
    const int part = addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    store::Db().SetAttribute(part, "comment", "first");
    m->CommitChanges();
    EXPECT_TRUE(m->HasUnsavedChanges());
    ASSERT_TRUE(saveModel());
    EXPECT_FALSE(m->HasUnsavedChanges());
    const std::string content = modelContent(), guid = m->GetModelGuid();
    const int stamp = m->GetChangeStamp();
    EXPECT_EQ(m->GetCreatorName(), "eva");

    closeModel();
    EXPECT_FALSE(m->IsModelOpen());
    EXPECT_EQ(m->CheckLock(m.folder), 0);
    ASSERT_TRUE(openModel(m.path));
    EXPECT_EQ(modelContent(), content);
    EXPECT_EQ(m->GetModelGuid(), guid);
    EXPECT_EQ(m->GetChangeStamp(), stamp);
    EXPECT_FALSE(m->HasUnsavedChanges());
}

TEST_F(ModelFiles, AreOpenInOneProgramOnly) {
    const OpenModel m;
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    // The other program is a temporary object and is killed at the end of this line, before the
    // model is closed here.
    EXPECT_FALSE(OtherProgram(m.path, "udo").isOpen);
    closeModel();

    OtherProgram other(m.path, "udo");
    ASSERT_TRUE(other.isOpen);
    // The answers of CheckLock that occur in these tests are 0 when nobody has the model, 1 when
    // another program has it and 2 when this one has.
    EXPECT_EQ(m->CheckLock(m.folder), 1);
    std::string owner;
    int bits = 0, questions = 0;
    const auto retry = [&](const std::string& user, int64_t, bool) {
        owner = user;
        // Asks to go on after the first and the second question and gives up at the third, so
        // exactly three questions have to arrive.
        return ++questions < 3;
    };
    EXPECT_EQ(m->OpenDatabase({.path = m.path}, bits, retry), OPEN_FAILED);
    EXPECT_EQ(owner, "udo");
    EXPECT_EQ(questions, 3);
    EXPECT_FALSE(m->IsModelOpen());

    // The copy has the same folder name under another parent, and the lock file of the running
    // program is copied along with the rest. That lock must not count here, as its owner works in
    // the other folder.
    const std::filesystem::path copy = std::filesystem::path(m.folder + " mailed") / std::filesystem::path(m.folder).filename();
    std::filesystem::create_directories(copy);
    std::filesystem::copy(m.folder, copy, std::filesystem::copy_options::recursive);
    EXPECT_EQ(m->CheckLock(copy), 0) << "nobody works in it";
    EXPECT_TRUE(openModel(copy / std::filesystem::path(m.path).filename()));
    EXPECT_EQ(m->CheckLock(copy), 2) << "now we do";
    EXPECT_TRUE(saveModel());
    closeModel();
    EXPECT_FALSE(std::filesystem::exists((copy / std::filesystem::path(m.path).filename()).string() + ".locked"));

    other.Kill();  // its lock is left behind
    EXPECT_EQ(m->CheckLock(m.folder), 0);
    EXPECT_TRUE(openModel(m.path));
    EXPECT_TRUE(saveModel());
}

TEST_F(ModelFiles, ALockThatWasTakenOverStopsTheFirstProgram) {
    const OpenModel m;
    ASSERT_TRUE(saveModel());
    {
        const OtherProgram samePerson(m.path, "eva");  // may go on at another desk
        ASSERT_TRUE(samePerson.isOpen);
        addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
        m->CommitChanges();
        EXPECT_TRUE(IsOpenElsewhere(m.folder));
        // The autosave comes first, so that the loop leaves the autosave switched off for the
        // saves further down.
        for (const bool isAutosave : {true, false}) {
            m->SetAutosave(isAutosave);
            EXPECT_EQ(saveKind(), db::SAVE_LOCK_LOST) << "the file of her autosaves belongs to the other program, too";
        }
        EXPECT_TRUE(m->HasUnsavedChanges());
        EXPECT_EQ(contentOnDisk(m.path), "");
    }
    EXPECT_FALSE(IsOpenElsewhere(m.folder)) << "only its lock is left";
    std::filesystem::remove(m.path + ".locked");
    // An empty store is written over the model while no lock file exists. The save must notice the
    // foreign file itself, as there is no lock left that could tell.
    store::Store_c changedByOthers;
    ASSERT_TRUE(changedByOthers.Save(m.path));
    EXPECT_EQ(saveKind(), db::SAVE_LOCK_LOST) << "somebody else has saved the model meanwhile";

    m->SetSaveAsMode(1);  // the way out: a model of its own
    db_initjobname(m.folder + "/rescued.db1");
    EXPECT_EQ(saveKind(), db::SAVE_DONE);
    m->SetSaveAsMode(0);
    EXPECT_NE(contentOnDisk(m.folder + "/rescued.db1"), "");
}

TEST_F(ModelFiles, ALockGoesBackToThoseWhoStillHaveTheModelOpen) {
    const OpenModel m;
    ASSERT_TRUE(saveModel());
    const auto isRefused = [&] { return !OtherProgram(m.path, "udo").isOpen; };
    {
        const OtherProgram reader(m.path, "eva"), second(m.path, "eva");
        EXPECT_EQ(saveKind(), db::SAVE_LOCK_LOST);
    }
    // Both readers died without giving the lock back, yet this program still has the model open.
    // Another user has to be kept out, and saving has to work again.
    EXPECT_TRUE(isRefused()) << "readers have been killed";
    EXPECT_EQ(saveKind(), db::SAVE_DONE);
    {
        const OtherProgram reader(m.path, "eva", OtherProgram::Closes);
        ASSERT_TRUE(reader.isOpen);
        EXPECT_TRUE(isRefused()) << "it lives on, without the model";
        EXPECT_EQ(saveKind(), db::SAVE_DONE);
    }
    const OtherProgram reader(m.path, "eva");
    // Closing here must leave the lock to the reader that still has the model open.
    closeModel();
    EXPECT_TRUE(isRefused());
    EXPECT_TRUE(IsOpenElsewhere(m.folder));
}

TEST_F(ModelFiles, ASaveThatFailsAtAnyStepKeepsTheOldFileAndTheNewWork) {
    const OpenModel m;
    addPart("OLD", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string before = contentOnDisk(m.path);
    addPart("NEW", "HEA300", {0, 0, 0}, {0, 6000, 0});
    m->CommitChanges();
    const std::string content = modelContent();

    // Runs one save that has to fail with the given kind, then checks both sides: the file still
    // holds the old parts, and the memory still holds the new ones and counts as unsaved. As
    // nothing may change, the calls below can follow each other on the same model.
    const auto fails = [&](const char* step, int kind, const std::function<bool()>& sideFiles) {
        const auto save = m->SaveModel(false);
        EXPECT_FALSE(save->Commit(sideFiles)) << step;
        EXPECT_EQ(save->Results().list.back()->kind, kind) << step;
        EXPECT_EQ(contentOnDisk(m.path), before) << step;
        EXPECT_EQ(modelContent(), content) << step;
        EXPECT_TRUE(m->HasUnsavedChanges()) << step;
    };
    fails("files beside the model", db::SAVE_SEE_LOG, [] { return false; });
    fails("a save inside the save", db::SAVE_SEE_LOG, [&] { return m->SaveModel(false)->Commit(); });
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    const rlimit small{4096, unlimited.rlim_max};
    // A write beyond the limit would end the process by this signal. Ignored, it makes the write
    // fail with an error instead. Only the soft limit is lowered, so that it can be raised again
    // afterwards.
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    fails("the new file", db::SAVE_DB_ERROR, {});
    setrlimit(RLIMIT_FSIZE, &unlimited);
    const std::string moved = m.folder + "_moved";
    std::filesystem::rename(m.folder, moved);
    // The helper above can't be used here, because it reads the old file, which is out of reach
    // until the folder has its name back.
    EXPECT_EQ(saveKind(), db::SAVE_WRITE_ERROR) << "the folder is gone";
    std::filesystem::rename(moved, m.folder);
    // The foreign lock is written while the save is already running, so the lock has to be looked
    // at again after the side files. This step comes last, since the lock is lost from here on.
    fails("another user's lock", db::SAVE_LOCK_LOST,
          [&] { return static_cast<bool>(std::ofstream(m.path + ".locked") << "udo\nfar\n1\n1\n"); });
}

TEST_F(ModelFiles, WhatCannotBeOpenedLeavesTheOpenModel) {
    const OpenModel m;
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    addPart("NEW", "HEA300", {0, 0, 0}, {0, 6000, 0});
    m->CommitChanges();
    const std::string content = modelContent(), good = readFile(m.path);
    std::string newer = good;
    newer[63] = 9;  // SQLite's user version: the format

    const struct {
        const char* name;
        std::string bytes;
        int errorBits;
    } files[] = {{"empty", "", OPEN_ERROR_NO_HEADER},
                 {"foreign", "%PDF-1.7 and so on", OPEN_ERROR_NO_HEADER},
                 {"damaged", good.substr(0, good.size() / 2), OPEN_ERROR_DAMAGED},
                 {"newer", newer, OPEN_ERROR_NEWER}};
    // None of these files may be changed, get a lock that stays behind, or push out the model that
    // is open with unsaved work.
    for (const auto& file : files) {
        const std::string path = m.folder + "/" + file.name + ".db1";
        writeFile(path, file.bytes);
        int errorBits = 0;
        EXPECT_FALSE(openModel(path, false, &errorBits)) << file.name;
        EXPECT_EQ(errorBits, file.errorBits) << file.name;
        EXPECT_FALSE(std::filesystem::exists(path + ".locked")) << file.name;
        EXPECT_EQ(readFile(path), file.bytes) << file.name;
    }
    EXPECT_FALSE(openModel(m.folder + "/missing.db1"));
    EXPECT_EQ(modelContent(), content);
    EXPECT_TRUE(m->HasUnsavedChanges());
    EXPECT_TRUE(saveModel());
    EXPECT_EQ(std::ranges::count(contentOnDisk(m.path), '\n'), 2);
}

TEST_F(ModelFiles, TheBackupTakesThePlaceOfADamagedFile) {
    const OpenModel m;
    for (const char* name : {"FIRST", "SECOND"}) {
        addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
        m->CommitChanges();
        ASSERT_TRUE(saveModel());
    }
    // The second save has turned the file of the first into the backup, so the backup holds one
    // part and the file two.
    const std::string before = contentOnDisk(m.path + ".bak"), good = readFile(m.path), damaged = good.substr(0, good.size() / 2);
    EXPECT_FALSE(m->RestoreBackup(m.path)) << "the model is open";
    closeModel();
    writeFile(m.path, damaged);
    EXPECT_FALSE(openModel(m.path));
    ASSERT_TRUE(m->RestoreBackup(m.path));
    EXPECT_EQ(readFile(m.path + ".damaged"), damaged);
    ASSERT_TRUE(openModel(m.path));
    EXPECT_EQ(contentOnDisk(m.path), before);
    EXPECT_EQ(std::ranges::count(before, '\n'), 1);
    closeModel();
    // Now the backup is broken as well. Restoring has to refuse it before it moves the good file
    // away.
    writeFile(m.path + ".bak", damaged);
    EXPECT_FALSE(m->RestoreBackup(m.path));
    EXPECT_TRUE(openModel(m.path)) << "nothing was touched";
}

TEST_F(ModelFiles, AutosaveIsACopyThatASaveMakesNeedless) {
    const OpenModel m;
    ASSERT_TRUE(saveModel());
    const std::string saved = readFile(m.path);
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    const std::string content = modelContent();
    m->SetAutosave(true);
    ASSERT_TRUE(saveModel());
    EXPECT_EQ(readFile(m.path), saved);
    EXPECT_TRUE(m->HasUnsavedChanges());

    closeModel();  // the program died, and the user wants the autosaved model
    // The autosave is still switched on while the model is opened, and is switched off only
    // afterwards. The content has to be that of the copy, although the model file itself has not
    // changed since the first save.
    ASSERT_TRUE(openModel(m.path));
    m->SetAutosave(false);
    EXPECT_EQ(modelContent(), content);
    EXPECT_TRUE(m->HasUnsavedChanges()) << "it was never saved";
    ASSERT_TRUE(saveModel());
    EXPECT_FALSE(m->HasUnsavedChanges());
    EXPECT_TRUE(db_remove_auto_save_files());
    EXPECT_EQ(db_get_auto_save_full_dbname(m.path), "");
    EXPECT_NE(contentOnDisk(m.path), "");
}

TEST_F(ModelFiles, SaveAsMakesAModelOfItsOwn) {
    const OpenModel m;
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string guid = m->GetModelGuid(), copy = m.folder + "/copy/copy.db1", before = contentOnDisk(m.path);
    std::filesystem::create_directories(m.folder + "/copy");

    ASSERT_TRUE(m->PrepareSaveAs(false));
    m->SetSaveAsMode(1);
    db_initjobname(copy);
    // The side files fail after the new name has been set. The model must keep its GUID and leave
    // no lock in the new folder, and the same save as has to succeed when it is tried again.
    EXPECT_FALSE(m->SaveModel(false)->Commit([] { return false; }));
    EXPECT_EQ(m->GetModelGuid(), guid) << "a failed save as leaves the model where it was";
    EXPECT_EQ(m->CheckLock(m.folder + "/copy"), 0);
    ASSERT_TRUE(saveModel());
    m->SetSaveAsMode(0);
    EXPECT_NE(m->GetModelGuid(), guid);
    EXPECT_EQ(contentOnDisk(copy), before);

    addPart("NEW", "HEA300", {0, 0, 0}, {0, 6000, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    EXPECT_NE(contentOnDisk(copy), before);
    EXPECT_EQ(contentOnDisk(m.path), before);
}

TEST_F(ModelFiles, TheWorkerOfTheAutosaveWritesTheModelAsItWasWhileTheUserGoesOn) {
    const OpenModel m;
    Ids_t parts;
    for (double y = 0; y < 2000; ++y) {
        parts.push_back(addPart("BEAM", "HEA300", {0, y, 0}, {6000, y, 0}));
        m->SetAttribute(parts.back(), "comment", "row " + std::to_string(y));
    }
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string content = modelContent();
    closeModel();
    ASSERT_TRUE(openModel(m.path));  // now the attributes are packed, and unfold when they are read

    m->SetAutosave(true);
    // The comma keeps the temporary object alive until saveModel() has returned, so the save takes
    // place while it exists.
    ASSERT_TRUE((AutosaveByWorker_c(), saveModel()));
    for (const int part : parts) m->SetAttribute(part, "comment", "changed");
    m->CommitChanges();
    // Closing has to wait for the worker, as the next lines expect that nothing is being written
    // any more and that the outcome is there to be taken.
    closeModel();
    EXPECT_FALSE(IsAutosaveBeingWritten());
    EXPECT_TRUE(TakeAutosaveOutcome().value().isSaved);
    ASSERT_NE(db_get_auto_save_full_dbname(m.path), "");
    ASSERT_TRUE(openModel(m.path));
    m->SetAutosave(false);
    // Compared with == inside EXPECT_TRUE, so that a failure does not print the text of 2000 parts
    // twice.
    EXPECT_TRUE(modelContent() == content);
}
