// A model from an office with profiles and grades of its own, opened where the catalogs don't have them.

#include <gtest/gtest.h>

#include <filesystem>

#include "base/catalog_library.h"
#include "catalogs/bolts/bolt_dialogs.h"
#include "corpa/inquire/content_value.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "indexa/bolts.h"
#include "indexa/profile_manager.h"
#include "shell/startup/appl_script.h"
#include "support/model_support.h"
#include "support/system.h"

TEST(MissingEntries, AreToldWhenTheModelIsOpened) {
    System system;
    system.NewModel();
    // Works on a copy of the record, so nothing changes in the model until Update. The id must
    // belong to an existing part, because the result of Get is dereferenced unchecked.
    const auto change = [](int id, const char* profile, const char* material, int kind) {
        db_part_s part = *model::store::Db().Get<db_part_s>(id);
        part.profile = profile;
        part.material = material;
        part.kind = kind;
        ASSERT_TRUE(model::store::Db().Update(part));
        models().CommitChanges();
    };
    constexpr int concreteBeam = 60;
    const int concrete = addBeam(0), steel = addBeam(1000);
    addBeam(2000);
    change(concrete, "600*300", "OFFC60", concreteBeam);
    // Saves, opens the model again and returns the message from its first line break on, without
    // the heading. Where there is no line break, find gives npos, min cuts that to the length, and
    // the result is empty.
    const auto reopen = [&] {
        EXPECT_TRUE(system.SaveModel() && system.OpenModel());
        const std::string told = fenestra::drive::Text("Missing entries dialog", "message_text");
        fenestra::drive::CloseFrame("Missing entries dialog");
        return told.substr(std::min(told.find('\n'), told.size()));
    };
    // The part's profile 600*300 isn't in the list, just its grade.
    EXPECT_EQ(reopen(), "\nMaterial OFFC60 (1)");
    EXPECT_EQ(reopen(), "") << "the user knows";
    change(steel, "OFI350", "S235JR", 0);
    // A list with the missing profile comes back on both openings, unlike the grade alone, which
    // was told once. The grade is listed again along with it.
    for (const bool isFirst : {true, false})
        EXPECT_EQ(reopen(), "\nMaterial OFFC60 (1)\nProfile OFI350 (1)") << "each list lacks its weight, " << isFirst;

    // 6 m by 0.6 m by 0.3 m is 1.08 cubic metres, which at 2500 gives 2700 kg. Taken as steel at
    // 7850 it would be 8478 kg, far outside the tolerance of 1.
    const auto weight = model::GetContentValue("PART", concrete, "WEIGHT");
    ASSERT_TRUE(weight);
    EXPECT_NEAR(std::get<double>(*weight), 6 * 0.6 * 0.3 * 2500, 1) << "not that of steel";
}

// Each office has profiles of its own, and names collide.
TEST(MissingEntries, OfOtherSizesThanTheModelWasSavedWithAreTold) {
    System system;
    system.NewModel("theirs");
    // The flange of IPE200 becomes 17 thick, and the changed catalog is written into the model's
    // folder, where it can be deleted later on to leave the model without it.
    const auto thick = profiles()->GetProfileByName("IPE200");
    ASSERT_TRUE(thick && thick->SetNumber("FLANGE_THICKNESS", 1, 17) && profiles()->UpdateProfile(*thick));
    const std::string catalog = system / "theirs/profdb.bin", screws = system / "theirs/screwdb.db";
    ASSERT_TRUE(profiles()->SaveToFile(catalog));
    catalogs::BoltCatalog_i& bolts = *catalogs::BoltCatalog_i::Get();
    catalogs::Screw_s nut;
    // Doubles the weight of one nut of size 20. The nuts of size 16 stay as they were, which
    // matters for the two bolt groups below.
    ASSERT_TRUE(bolts.FindScrew(nut, 20, "4032", 0));
    nut.weight *= 2;
    ASSERT_TRUE(bolts.UpdateRecord(catalogs::ScrewTable, &nut));
    ASSERT_TRUE(bolts.SaveDatabase("QZ_PROFDB", "screwdb.db", catalogs::ScrewTable, 2, scdb_feedback()));
    // IPE200 is the one profile that was altered; the other two are there to show that unchanged
    // ones aren't reported.
    for (const char* profile : {"IPE200", "IPE300", "PL10*200"}) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        ASSERT_TRUE(models().CreateBeam(part, {0, 0, 0}, {5000, 0, 0}) && models().CommitChanges());
    }
    // Just the group of size 20 uses the heavier nut, so 4014-8.8 must be told and 4017-8.8 must
    // not. The size also sets the place: 100 * 20 puts one group at 2000, 100 * 16 the other at
    // 1600.
    for (const auto& [standard, size] : {std::pair("4014-8.8", 20.0), {"4017-8.8", 16.0}}) {  // with such nuts, but of other diameters
        db_bolt_s group;
        group.standard = standard;
        group.size = size;
        group.positions = {{0, 0, 0}};
        ASSERT_TRUE(models().CreateBolts(group, {addBeam(100 * size)}, {500, 100 * size, 0}, {600, 100 * size, 0}) &&
                    models().CommitChanges());
    }
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    for (const std::string& file : {catalog, screws}) std::filesystem::remove(file);  // they were those of their firm

    system.NewModel("ours");
    // Copying from the other model raises the same differences as opening it, but in two dialogs,
    // one for sizes and one for other values.
    system.Run("acmd_copy_from_model");
    fenestra::drive::Type("qz_copy_model", "curdir", system / "theirs");
    system.Press("qz_copy_model", "copy_model_copy");
    const auto told = [](const char* dialog) {
        const std::string text = fenestra::drive::Text(dialog, "message_text");
        fenestra::drive::CloseFrame(dialog);
        return text.substr(std::min(text.find('\n'), text.size()));
    };
    // The first number is the thickness in the catalog at hand, the one in brackets that with
    // which the model was saved.
    EXPECT_EQ(told("Other sizes dialog"), "\nIPE200  t 8.5 (17)");
    const std::string values = fenestra::drive::Text("Other values dialog", "message_text");
    EXPECT_TRUE(values.ends_with(": 4014-8.8")) << values;

    // Opening alone settles nothing, so the message returns until the model is saved. The third
    // round still shows it and then saves, after which the opening below is silent.
    for (const bool isSaved : {false, false, true}) {
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel("theirs"));
        EXPECT_EQ(told("Missing entries dialog"), "\nIPE200  t 8.5 (17)\n4014-8.8");
        EXPECT_TRUE(!isSaved || system.SaveModel());
    }
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel("theirs"));
    EXPECT_EQ(told("Missing entries dialog"), "") << "it is ours now";
}

TEST(MissingEntries, AGradeOfAnotherDensityIsTold) {  // all that is made of it has another weight
    System system;
    system.NewModel("theirs");
    // Changes the density of C30/37 through the dialogs, as a user would, and saves the material
    // catalog.
    for (const char* line : {"action MaterialCatalog", "tree diaModifyMaterialDialog treeMaterialControl select Concrete/C30/37",
                             "set diaModifyMaterialDialog textProfileDensity 1800", "push diaModifyMaterialDialog butUpdate",
                             "push diaModifyMaterialDialog butOk", "push diaMaterialDatabaseSave butSave"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    db_part_s deck;
    deck.profile = "250*2400";
    deck.material = "C30/37";
    ASSERT_TRUE(models().CreateBeam(deck, {0, 0, 0}, {6000, 0, 0}) && models().CommitChanges() && system.SaveModel());
    system.CloseModel();
    // The removal succeeds only if the file is there, so it also shows that the save above wrote
    // the catalog into the model's folder.
    ASSERT_TRUE(std::filesystem::remove(system / "theirs/matdb.bin"));  // it was that of their firm
    ASSERT_TRUE(system.OpenModel("theirs"));
    EXPECT_TRUE(fenestra::drive::Text("Missing entries dialog", "message_text").ends_with("\nC30/37"));
}
