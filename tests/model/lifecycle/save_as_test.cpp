/*
 * Runs the save-as command on real folders and looks at what ends up on disk, in memory and in the
 * frame title. The fixture leaves a model "old" that has one beam saved and a second one only in
 * memory, so the count of beams tells which state was written where. The tests then cover a plain
 * copy, overwriting, catalogs of the firm, empty folders, refused targets and a source folder that
 * has vanished. Prompts are answered in advance, before the call that raises them.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "fenestra/dialogs.h"
#include "model/lifecycle/save_as.h"
#include "shell/lifecycle/open_model.h"
#include "support/model_support.h"
#include "support/system.h"

namespace fs = std::filesystem;

namespace {

class SaveAs : public testing::Test {
protected:
    SaveAs() {
        system.NewModel("old");
        addBeam(0);
        EXPECT_TRUE(system.SaveModel());
        // Samples of what may lie in a model folder: the attributes, the drawing and the notes are
        // expected in the copy, old.db2 is expected under the new name, and the sharing state and
        // the session folder are expected to stay behind.
        for (const char* file : {"attributes/mine.set", "drawings/A.dg", "ModelSharing/state", ".session/before", "notes.txt", "old.db2"})
            writeFile(folder + "/old/" + file, file);
        addBeam(1);  // of the new one only
    }
    bool SaveInto(const std::string& name) { return cmdSaveModel_ci::cmdSaveModelAsFlag0(name, folder + "/"); }
    bool Has(const std::string& file) { return fs::exists(folder + "/" + file); }
    // Opens the model to count, so it also changes which model is current; some tests use it just
    // for that. A model that can't be opened gives -1, which no real count can equal.
    int BeamsOf(const std::string& name) { return system.OpenModel(name) ? beams() : -1; }
    std::vector<std::string> Folders() {
        std::vector<std::string> names;
        // Files ending in .xml beside the models are left out. The iterator gives no fixed order,
        // hence the sorting.
        for (const auto& entry : fs::directory_iterator(folder))
            if (entry.path().extension() != ".xml") names.push_back(entry.path().filename());
        std::ranges::sort(names);
        return names;
    }

    System system;
    // Initialized from system, so it must stay declared after it.
    const std::string folder = fs::path(system / "old").parent_path();
};

}  // namespace

TEST_F(SaveAs, GoesOnInANewFolderAndLeavesTheOldModelAlone) {
    ASSERT_TRUE(SaveInto("new"));
    EXPECT_EQ(beams(), 2);
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    EXPECT_EQ(frameTitle(), "Vorsk Girdex - " + folder + "/new ");
    EXPECT_EQ(lastModel(), folder + "/new");
    for (const char* file : {"attributes/mine.set", "drawings/A.dg", "notes.txt", "new.db2", "new.db1.locked", "logs", "environment.db"})
        EXPECT_TRUE(Has(std::string("new/") + file)) << file;
    for (const char* file : {"new/ModelSharing", "new/.session", "new/old.db1", "new/old.db2", "old/old.db1.locked"})
        EXPECT_FALSE(Has(file)) << file;
    // A later save has to go to the new folder: "new" then holds beams 0, 1 and 2, while "old"
    // still has the single one saved by the fixture.
    addBeam(2);
    EXPECT_TRUE(system.SaveModel());
    EXPECT_EQ(Folders(), (std::vector<std::string>{"new", "old"}));
    EXPECT_EQ(BeamsOf("old"), 1);
    EXPECT_EQ(BeamsOf("new"), 3);
}

TEST_F(SaveAs, ReplacesAModelOnlyWhenTheUserWantsIt) {
    ASSERT_TRUE(SaveInto("new"));
    writeFile(folder + "/new/of the new one", "");
    // Opening "old" drops the beam that was never saved there, so one beam is in memory while
    // "new" holds two. After overwriting, a count of one shows whose content has won.
    ASSERT_EQ(BeamsOf("old"), 1);

    system.Answer("Give the new one another name", 1);
    EXPECT_FALSE(SaveInto("old"));
    // Answer 2 declines and answer 1 further down agrees. The marker file written above shows
    // whether the folder was replaced or kept.
    system.Answer("Overwrite", 2);
    EXPECT_FALSE(SaveInto("new"));
    EXPECT_FALSE(cmdSaveModel_ci::cmdSaveModelAsFlag1("new", folder + "/"));
    EXPECT_TRUE(Has("new/of the new one"));

    system.Answer("Overwrite", 1);
    EXPECT_TRUE(SaveInto("new"));
    EXPECT_FALSE(Has("new/of the new one"));
    EXPECT_EQ(beams(), 1);
    EXPECT_EQ(Folders(), (std::vector<std::string>{"new", "old"}));
}

TEST_F(SaveAs, NamesTheCatalogsOfTheFirmThatOthersWillLack) {
    optOptions_c& options = optOptions_c::Get();
    const std::string before = options.GetString("QZ_PROFDB"), firm = folder + "/firm/";
    // The profile catalog is a byte for byte copy of the one in the run folder, so only matdb.bin
    // may be named; the text expected below has it directly after "too: ".
    writeFile(firm + "profdb.bin", readFile(runFolder() + "/catalogs/profdb.bin"));
    writeFile(firm + "matdb.bin", "its own");
    options.SetString("QZ_PROFDB", firm);
    system.TakeLog();
    EXPECT_TRUE(SaveInto("new"));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "too: matdb.bin (" + firm, system.TakeLog());
    options.SetString("QZ_PROFDB", before);
    msgClearPrompt();  // in the status bar it would stand before what other tests do
}

TEST_F(SaveAs, TakesAlongWhatFoldersHoldAlsoWhereNoneShallBeMadeInAdvance) {
    // With the option set, folders that hold files are still made in the copy, but an empty one is
    // not.
    fs::create_directories(folder + "/old/Shapes/empty");
    optOptions_c::Get().SetBool("QZ_DO_NOT_CREATE_MODEL_SUBDIRECTORIES", true);
    EXPECT_TRUE(SaveInto("new"));
    optOptions_c::Get().SetBool("QZ_DO_NOT_CREATE_MODEL_SUBDIRECTORIES", false);
    EXPECT_TRUE(Has("new/drawings/A.dg") && Has("new/attributes/mine.set"));
    EXPECT_FALSE(Has("new/Shapes"));
}

TEST_F(SaveAs, ThatFailsChangesNothing) {
    const std::string lock = folder + "/old/old.db1.locked", database = folder + "/old/old.db1";
    const std::string saved = readFile(database);
    fs::create_directories(folder + "/taken");
    writeFile(folder + "/file", "");
    // The failed attempt must leave title, folders, database bytes, lock and the unsaved state as
    // they were. The plain save at the end then still reaches "old" and writes both beams.
    optOptions_c::Get().SetBool("QZ_SAVE_WITH_COMMENT", false);
    system.Answer("no model with this name", 1);
    EXPECT_FALSE(SaveInto("file/inside"));  // there can be no such folder
    EXPECT_EQ(frameTitle(), "Vorsk Girdex - " + folder + "/old ");
    EXPECT_EQ(Folders(), (std::vector<std::string>{"file", "old", "taken"}));
    EXPECT_EQ(readFile(database), saved);
    EXPECT_TRUE(fs::exists(lock));
    EXPECT_TRUE(cmdModelHasUnsavedChanges());
    EXPECT_TRUE(system.SaveModel());
    EXPECT_EQ(BeamsOf("old"), 2);
}

TEST_F(SaveAs, NeverReplacesAFolderThatIsNoModel) {
    writeFile(folder + "/letters/offer.txt", "");
    // Besides a foreign folder, this tries its name in other letter case, places inside the open
    // model, and a path that leads back to the parent of all models. An empty folder, tried last,
    // is accepted since nothing in it can be lost.
    for (const char* name : {"letters", "LETTERS", "old/drawings", "old/copy", "old/.."}) {
        system.Answer("no model with this name", 1);
        EXPECT_FALSE(SaveInto(name)) << name;
    }
    EXPECT_TRUE(Has("letters/offer.txt") && Has("old/drawings/A.dg"));
    fs::create_directory(folder + "/empty");
    EXPECT_TRUE(SaveInto("empty"));
}

TEST_F(SaveAs, SavesAModelWhoseDiskIsGone) {
    // Nothing is left on disk to copy, so the new model must come from memory: two beams, and the
    // third one added after it.
    fs::remove_all(folder + "/old");
    EXPECT_FALSE(system.SaveModel());
    EXPECT_TRUE(SaveInto("new"));
    dad_deletedialog("Message dialog");
    addBeam(2);
    EXPECT_TRUE(system.SaveModel());
    EXPECT_EQ(BeamsOf("new"), 3);
}
