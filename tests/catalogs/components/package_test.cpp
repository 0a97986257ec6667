#include "catalogs/components/package_exchange.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "catalogs/components/element_catalog.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "support/system.h"

using namespace fenestra;

TEST(ComponentPackages, CarryACustomPartToAnotherModel) {
    constexpr char catalog[] = "ElementCatalogDialog", table[] = "tableElements";
    System system;
    const auto select = [&](const char* collection) {
        return drive::Choose(catalog, "optMnuCollections", collection) && drive::SelectRows(catalog, table, {1});
    };
    const auto choose = [&](const char* entry) { return !drive::OpenPopup(catalog, table).empty() && drive::ChoosePopup(entry); };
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
    ASSERT_TRUE(catalogShowElementCatalogDialog() && catalogRefreshComponentCatalog());
    ASSERT_TRUE(select("Custom")) << drive::Dump(catalog);
    const std::string package = system / "post.uel";
    drive::AnswerFile("Export", system / "post");
    ASSERT_TRUE(choose("SubOptExport"));
    ASSERT_TRUE(tool_exist_file(package));
    system.CloseModel();

    system.NewModel("new");
    drive::AnswerFile("Import", package);
    ASSERT_TRUE(choose("SubOptImport"));
    EXPECT_EQ(profile(), original);
    ASSERT_TRUE(select("Custom")) << drive::Dump(catalog);
    EXPECT_NE(drive::Dump(catalog).find("Post"), std::string::npos) << drive::Dump(catalog);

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
