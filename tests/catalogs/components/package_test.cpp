/*
 * Packs custom components into a file and imports them into a model, first through the catalog
 * dialog's export and import entries, then from a package put together with a writer. An import
 * that must leave things alone is judged by the library database's revision in the first test, and
 * by cross-section areas and picture contents in the second. Answers to questions and file dialogs
 * are registered ahead of the call that asks for them.
 */
#include "catalogs/components/package_exchange.h"

#include <gtest/gtest.h>

#include "base/catalog_library.h"
#include "base/model_library.h"
#include "catalogs/components/catalog_files.h"
#include "catalogs/components/element_catalog.h"
#include "corpa/model/package.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "indexa/profile_manager.h"
#include "support/system.h"

using namespace fenestra;

TEST(ComponentPackages, CarryACustomPartToAnotherModel) {
    constexpr char catalog[] = "ElementCatalogDialog", table[] = "tableElements";
    System system;
    const auto select = [&](const char* collection) {
        return drive::Choose(catalog, "optMnuCollections", collection) && drive::SelectRows(catalog, table, {1});
    };
    const auto choose = [&](const char* entry) { return !drive::OpenPopup(catalog, table).empty() && drive::ChoosePopup(entry); };
    // Gives the profile of the single library part, or a text such as "2 parts" when there isn't
    // exactly one, so that the comparison fails readably instead of throwing.
    const auto profile = [] {
        const auto& library = model::store::Db(model::store::DB_LIBRARY);
        const Ids_t parts = library.Ids(DB_PART);
        return parts.size() == 1 ? library.Get<db_part_s>(parts[0])->profile : std::to_string(parts.size()) + " parts";
    };

    system.NewModel("old");
    system.Run("acmd_create_column", "", {"pos#0:0:0"});
    const std::string original = model::store::Db().Get<db_part_s>(model::store::Db().Ids(DB_PART).at(0))->profile;
    ASSERT_GT(models().DefineCustomPart("Post", "", {model::store::Db().Ids(DB_PART)[0]}, {{0, 0, 0}}, true), 0);
    models().CommitChanges();
    const std::string secret = system / "id_rsa";
    // The file named as thumbnail lies beside the model folder, not in it. The catalog text must
    // be in place before the dialog is refreshed.
    ASSERT_TRUE(tools::SaveFile(secret, "mine") &&
                tools::SaveFile(system / "old/ComponentCatalog.txt", "-10\tPost\tAll|Custom\nTHUMBNAIL\t" + secret + '\n'));
    ASSERT_TRUE(catalogShowElementCatalogDialog() && catalogRefreshComponentCatalog());
    ASSERT_TRUE(select("Custom")) << drive::Dump(catalog);
    const std::string package = system / "post.uel";
    // The name is given without an extension and the package is expected as post.uel, so the
    // export has to add it.
    drive::AnswerFile("Export", system / "post");
    ASSERT_TRUE(choose("SubOptExport"));
    ASSERT_TRUE(tool_exist_file(package));
    EXPECT_EQ(tools::LoadFile(package)->find("thumbnails/id_rsa"), std::string::npos) << "what a received catalog calls a picture";
    system.CloseModel();

    system.NewModel("new");
    drive::AnswerFile("Import", package);
    ASSERT_TRUE(choose("SubOptImport"));
    EXPECT_EQ(profile(), original);
    ASSERT_TRUE(select("Custom")) << drive::Dump(catalog);
    EXPECT_NE(drive::Dump(catalog).find("Post"), std::string::npos) << drive::Dump(catalog);

    // Post is in the library by now, so the imports below meet an existing component. An unchanged
    // revision shows that they wrote nothing there.
    const uint64_t before = model::store::Db(model::store::DB_LIBRARY).Revision();
    for (const int answer : {3, 5}) {  // no, cancel
        system.Answer("Replace custom component", answer);
        bool areProfilesChanged = false;
        dccImportUserConnections(package, system / "new", areProfilesChanged, false, false);
        EXPECT_EQ(model::store::Db(model::store::DB_LIBRARY).Revision(), before) << answer;
    }
    bool areProfilesChanged = false;
    dccImportUserConnections(package, system / "new", areProfilesChanged, true, true);
    EXPECT_EQ(model::store::Db(model::store::DB_LIBRARY).Revision(), before) << "kept, also without questions";
    ASSERT_TRUE(tools::SaveFile(package, "no package"));
    EXPECT_FALSE(dccImportUserConnections(package, system / "new", areProfilesChanged, false, true));
    system.CloseModel();
}

TEST(ComponentPackages, ReplaceProfilesAndPicturesOnlyTogetherWithComponents) {
    System system;
    system.NewModel();
    system.Run("acmd_create_column", "", {"pos#0:0:0"});
    ASSERT_GT(models().DefineCustomPart("Post", "", {model::store::Db().Ids(DB_PART).at(0)}, {{0, 0, 0}}, true), 0);
    models().CommitChanges();
    const std::string package = system / "post.uel", text = system / "profiles.lis";
    std::string profilesText = "PROFILE DATABASE EXPORT VERSION = 3\n";
    for (const char* name : {"OURS", "THEIRS"})
        profilesText += "PROFILE_NAME = \"" + std::string(name) +
                        "\";\n{\nTYPE = 1; SUB_TYPE = 1002; COORDINATE = 0;\n{\n\"HEIGHT\" 500\n\"WIDTH\" 250\n"
                        "\"WEB_THICKNESS\" 10\n\"FLANGE_THICKNESS\" 20\n}\n}\n";
    ASSERT_TRUE(tools::SaveFile(text, profilesText));
    const auto writer = models().CreatePackageWriter(package, "");
    writer->AddProfileFile(text);
    const std::string entry = system / "post_ec_uel.txt", picture = system / "own.bmp", present = system / "hall/attributes/Post.bmp";
    // The entry names a picture in another folder, and only the file name own.bmp connects it to
    // the picture added below. The model's picture starts as "old", so its content tells which one
    // an import left.
    ASSERT_TRUE(tools::SaveFile(entry, "-10\tPost\tAll|Custom\nTHUMBNAIL\telsewhere/own.bmp\n") && tools::SaveFile(picture, "new") &&
                tools::SaveFile(present, "old"));
    writer->AddCompanionFile(entry);
    writer->SetThumbnails({picture});
    ASSERT_TRUE(writer->AddCustomPart("Post") && writer->Write());

    ASSERT_TRUE(profiles()->CopyProfileItem("IPE300", "OURS"));
    // Two flanges of 250 by 20 give 10000 and the web, 500 - 2 * 20 = 460 high and 10 thick, gives
    // 4600, together 14600 mm2. The area of IPE300 stands for the model's own OURS.
    const double ours = profiles()->GetCrossSectionArea("IPE300", 0), theirs = 2 * 250 * 20 + 460 * 10;
    constexpr int no = 3, yes = 1;
    // No has to come first: after a yes, OURS and the picture would already be the package's.
    // THEIRS comes in with the first round in spite of the no, so areChanged is true there as
    // well.
    for (const int answer : {no, yes}) {
        system.Answer("Replace custom component", answer);
        bool areChanged = false;
        dccImportUserConnections(package, system / "hall", areChanged, false, false);
        EXPECT_TRUE(areChanged);
        EXPECT_NEAR(profiles()->GetCrossSectionArea("OURS", 0), answer == yes ? theirs : ours, 1);
        EXPECT_NEAR(profiles()->GetCrossSectionArea("THEIRS", 0), theirs, 1) << "the model had none";
        EXPECT_EQ(tools::LoadFile(present), answer == yes ? "new" : "old");
    }
    // The entry must now point to the picture in the model, which bears the component's name, and
    // no longer to elsewhere/own.bmp.
    const auto post = dccComponentsDataFile_c::ReadElementByName(system / "hall/ComponentCatalog.txt", "Post");
    EXPECT_TRUE(post && post->thumbnail == present);
}
