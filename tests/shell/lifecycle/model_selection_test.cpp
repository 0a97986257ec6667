/*
 * Tests how models are found, listed, opened, created and copied from one another, through the
 * dialogs as well as the command line. Each test first builds model folders on disk, then acts on
 * them and judges the result by the number of beams, the dialog texts and the files left behind.
 * One model is open at a time, so a test saves a model before it makes the next one and renames or
 * damages a folder only after another model has taken its place.
 */
#include "shell/lifecycle/model_selection.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/model_list.h"
#include "fenestra/dialogs.h"
#include "indexa/profile_manager.h"
#include "shell/lifecycle/open_model.h"
#include "support/model_support.h"
#include "support/system.h"

namespace drive = fenestra::drive;

TEST(ModelSelection, FindsMakesAndCopiesModels) {
    System system;
    system.NewModel("bridge 2");
    addBeam(0);
    system.SaveModel();
    system.NewModel("bridge 10");
    // The name "x" is only a handle for getting at the folder that holds the models; nothing is
    // created under it.
    const std::string folder = std::filesystem::path(system / "x").parent_path();
    std::filesystem::create_directories(folder + "/archive");
    const auto shown = [&](const char* dialog) {
        std::string text = drive::Dump(dialog);
        // The folder differs from run to run, so it is replaced by "~" before the text is
        // compared. The search starts over each time and ends because "~" does not contain the
        // folder.
        for (size_t place; (place = text.find(folder)) != std::string::npos;) text.replace(place, folder.size(), "~");
        return text;
    };

    cmdOpenOrNewModelByName("open", nullptr);
    EXPECT_EQ(drive::Text("dia_modsel", "curdir"), folder + "/bridge 10") << "the last one";
    drive::Type("dia_modsel", "filter_string", folder + "/archive");
    drive::ActivateRow("dia_modsel", "directory_list", 2);  // up
    // "bridge 2" stands before "bridge 10", so numbers in names are compared as numbers; plain
    // text order would turn them round. The folder "archive" holds no model and appears among the
    // folders only.
    EXPECT_EQ(shown("dia_modsel"), R"(dia_modsel "Open model"
  text filter_string "Folder" = "~"
  list directory_list "Folders"
      ~/.
      ~/..
      ~/archive
  list model_list "Models"
      bridge 2
      bridge 10
  text curdir "Model" = "~"
  pushbutton modsel_ok "OK"
  pushbutton modsel_cancel "Cancel"
)");
    // Rows count from 1, so this is "bridge 2", the only one of the two with a beam. The empty
    // dump shows that the dialog has gone.
    drive::ActivateRow("dia_modsel", "model_list", 1);
    EXPECT_EQ(beams(), 1);
    EXPECT_EQ(shown("dia_modsel"), "");

    // Static, because the callback captures nothing and could not reach an ordinary local
    // variable.
    static bool isTold = false;
    cmdOpenOrNewModelByName("new", [] { isTold = true; });
    drive::Type("dia_modsel", "curdir", folder + "/bridge 2");
    // The answer is laid ready before the button is pressed, as the question comes up during the
    // press. The dialog stays open afterwards and takes the next name.
    system.Answer("exists already", 1);
    system.Press("dia_modsel", "modsel_ok");
    EXPECT_EQ(beams(), 1) << "the open one stays";
    drive::Type("dia_modsel", "curdir", folder + "/archive/old");
    system.Press("dia_modsel", "modsel_ok");
    EXPECT_EQ(beams(), 0);
    EXPECT_EQ(lastModel(), folder + "/archive/old");
    EXPECT_TRUE(isTold);

    // Only the folder is renamed, the database inside is still "bridge 2.db1". The copy has to
    // find it under that name and leave the name alone.
    std::filesystem::rename(folder + "/bridge 2", folder + "/bridge of others");
    system.Run("acmd_copy_from_model");
    drive::Type("qz_copy_model", "curdir", folder + "/bridge of others");
    system.Press("qz_copy_model", "copy_model_copy");
    EXPECT_EQ(beams(), 1);
    EXPECT_TRUE(std::filesystem::exists(folder + "/bridge of others/bridge 2.db1")) << "it is only read";
    drive::Type("qz_copy_model", "curdir", folder + "/nowhere");
    system.Press("qz_copy_model", "copy_model_copy");
    EXPECT_EQ(beams(), 1);
}

// Two models with different catalogs and overlapping marks are brought together. The messages put
// the size in the open model first and the other one in brackets: "8.5 (17)" from one side, "17
// (8.5)" from the other.
TEST(ModelSelection, ACopyKeepsTheMarksOfTheOtherModelAndTellsOfProfilesWithOtherSizes) {
    const auto addAndNumber = [](const char* profile, double length) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        // The beam runs from x = 0 to x = length, so the x of its end point identifies it later.
        // Numbering after each beam makes the marks follow the order of creation.
        EXPECT_TRUE(models().CreateBeam(part, {0, length, 0}, {length, length, 0}) && models().CommitChanges());
        drive::RunAction("NumberModified");
    };
    const auto marks = [] {  // by length
        std::map<double, int> all;
        for (const int id : model::store::Db().Ids(DB_PART)) {
            const auto* part = model::store::Db().Get<db_part_s>(id);
            all[model::store::Db().Get<db_point_s>(part->end)->p.x] = part->number.number;
        }
        return all;
    };
    System system;
    system.NewModel("theirs");
    auto* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    const auto thick = catalog->GetProfileByName("IPE200");
    ASSERT_TRUE(thick && thick->SetNumber("FLANGE_THICKNESS", 1, 17) && catalog->UpdateProfile(*thick));
    ASSERT_TRUE(catalog->SaveToFile(system / "theirs/profdb.bin"));
    std::string materials = readFile(runFolder() + "/catalogs/matdb.bin");
    const size_t steel = materials.find("{\"material\":\"S235JR\""), density = materials.find("7850", steel);
    // Makes sure the density found belongs to the S235JR line and not to a later material. It also
    // fails when either search finds nothing.
    ASSERT_LT(density, materials.find('\n', steel));
    writeFile(system / "theirs/matdb.bin", materials.replace(density, 4, "8000"));
    // Gives 5000, 4000 and 3000 the marks 1, 2 and 3. Deleting the first leaves 2 and 3 to be
    // copied.
    for (const double length : {5000, 4000, 3000}) addAndNumber("IPE200", length);
    models().DeleteObject(model::store::Db().Ids(DB_PART)[0]);
    models().CommitChanges();
    system.SaveModel();
    system.NewModel("mine");
    for (const double length : {7000, 8000}) addAndNumber("HEA300", length);

    system.Run("acmd_copy_from_model");
    drive::Type("qz_copy_model", "curdir", system / "theirs");
    system.Press("qz_copy_model", "copy_model_copy");
    EXPECT_NE(drive::Text("Other sizes dialog", "message_text").find("IPE200  t 8.5 (17)"), std::string::npos);
    EXPECT_TRUE(drive::Text("Other values dialog", "message_text").ends_with(": S235JR"));
    drive::RunAction("NumberModified");
    // 3000 keeps its 3, which is free here. 4000 arrives with 2, which 8000 already has, and so
    // ends with the next free mark, 4.
    EXPECT_EQ(marks(), (std::map<double, int>{{7000, 1}, {8000, 2}, {3000, 3}, {4000, 4}})) << "one that is taken here stays here";

    writeFile(system / "theirs/part_list.rpt", R"({"template": 3.0, "width": 80, "rows": []})");
    // The first opening reports the model's own files, the second is silent about the same ones.
    // The old dialog is deleted first, or its text would be read again in the second round.
    for (const bool isFirst : {true, false}) {
        dad_deletedialog("Own files dialog");
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel("theirs"));
        const std::string told = drive::Text("Own files dialog", "message_text");
        EXPECT_EQ(told.find("IPE200  t 17 (8.5)") != told.npos, isFirst) << told;
        EXPECT_EQ(told.find("with other values: S235JR") != told.npos, isFirst) << told;
        EXPECT_EQ(told.find("Templates of reports: part_list") != told.npos, isFirst) << told;
    }
}

// After the renaming the folder holds "hall.db1", which no longer matches its name. The model must
// be listed under the folder's name, and after a save a database of that name exists.
TEST(ModelSelection, AModelWhoseFolderWasRenamedIsListedAndOpened) {
    System system;
    system.NewModel("hall");
    addBeam(0);
    system.SaveModel();
    system.NewModel("other");
    std::filesystem::rename(system / "hall", system / "hall, as built");
    ASSERT_TRUE(diaScanModelsFolder(std::filesystem::path(system / "x").parent_path()));
    EXPECT_TRUE(diaModelList.contains("hall, as built"));
    ASSERT_TRUE(cmdOpenModelFromCommandLine((system / "hall, as built").c_str()));
    EXPECT_EQ(beams(), 1);
    EXPECT_TRUE(system.SaveModel() && std::filesystem::exists(system / "hall, as built/hall, as built.db1"));
}

// Here too the folder has a database of another name, but a backup of the missing one lies beside
// it. So "monday.db1" must not be renamed to "hall.db1", and the backup must keep its bytes.
TEST(ModelSelection, ACopyDoesNotTakeThePlaceOfALostModelThatHasABackup) {
    System system;
    system.NewModel("hall");
    addBeam(0);
    system.SaveModel();
    std::filesystem::copy_file(system / "hall/hall.db1", system / "hall/monday.db1");
    addBeam(1000);
    system.SaveModel();
    system.NewModel("other");
    std::filesystem::remove(system / "hall/hall.db1");
    const std::string backup = readFile(system / "hall/hall.db1.bak");
    cmdOpenModel_ci::cmdOpenSelectedDatabase("hall", std::filesystem::path(system / "x").parent_path().string());
    EXPECT_TRUE(std::filesystem::exists(system / "hall/monday.db1"));
    EXPECT_FALSE(std::filesystem::exists(system / "hall/hall.db1"));
    EXPECT_EQ(readFile(system / "hall/hall.db1.bak"), backup);
}

TEST(ModelSelection, AModelIsFoundByAnyOfItsPaths) {
    System system;
    // The folder name has ".db1" in the middle, so a path cannot be taken for a database merely
    // because it contains that.
    system.NewModel("v2.db1 files");
    addBeam(0);
    system.SaveModel();
    const std::string folder = system / "v2.db1 files";
    for (const char* path : {"../v2.db1 files", "../V2.DB1 FILES/", "v2.db1 files.db1", "."}) {  // as a command line has them
        system.CloseModel();
        // The paths are relative to the model's own folder, so it is made current before each
        // opening. Whatever the spelling, the last model must be recorded as the same full path.
        std::filesystem::current_path(folder);
        EXPECT_TRUE(cmdOpenModelFromCommandLine(path)) << path;
        EXPECT_EQ(lastModel(), folder);
        EXPECT_EQ(beams(), 1) << path;
    }
    // The model is still open from the last round, and naming its folder once more must succeed.
    EXPECT_TRUE(cmdOpenModelDatabase(folder.c_str()));

    writeFile(system / "broken/broken.db1", "no model");
    EXPECT_FALSE(cmdOpenModelDatabase((system / "broken").c_str()));
}
