#include <gtest/gtest.h>

#include <memory>
#include <set>

#include "openapi/model/catalog_lists.h"
#include "support/system.h"

TEST(NetCatalogs, ListEachProfileOnceInPieces) {
    System system;
    system.NewModel();
    auto list = std::make_unique<dotcatProfileList_t>();
    list->client = {{3, 3}};
    ASSERT_EQ(dotcatExportEnumerateProfiles(list.get()), 1);  // and is abandoned
    for (const int isTree : {0, 1}) {
        std::multiset<std::string> names;
        list->start = 0, list->isTree = isTree;
        do {
            ASSERT_EQ(dotcatExportEnumerateProfiles(list.get()), 1);
            for (int i = 0; i < list->count; ++i) names.insert(dotRead(list->names[i]));
            EXPECT_TRUE(!isTree || dotRead(list->paths[0]).ends_with('|' + dotRead(list->names[0]))) << list->paths[0];
            list->start += list->count;
        } while (list->hasMore);
        EXPECT_EQ(names.count("HEA300"), 1u);
        EXPECT_GT(names.size(), 300u);
    }
}

TEST(NetCatalogs, DescribeAProfile) {
    System system;
    system.NewModel();
    auto profile = std::make_unique<dotcatProfileItem_t>();
    dotWrite(profile->name, "HEA300");
    ASSERT_EQ(dotcatExportSelectProfileItem(profile.get()), 1);
    EXPECT_EQ(profile->type, 1);
    std::set<double> values;
    for (int i = 0; i < profile->parameters[0].count; ++i) values.insert(double(profile->parameters[0].values[i].value));
    EXPECT_TRUE(values.contains(290) && values.contains(300)) << "height and width";
    EXPECT_EQ(dotcatExportProfileItemToFile(profile.get(), (system / "one.lis").c_str()), 1);
    EXPECT_NE(readFile(system / "one.lis").find("HEA300"), std::string::npos);
    EXPECT_EQ(dotcatExportProfileTreeToFile("no such branch", (system / "tree").c_str()), 0);
    dotWrite(profile->name, "HEA3OO");
    EXPECT_EQ(dotcatExportSelectProfileItem(profile.get()), 0);
}

TEST(NetCatalogs, KeepMaterialsUntilTheyAreDeleted) {
    System system;
    system.NewModel();
    dotcatMaterialItem_t steel{};
    dotWrite(steel.name, "S235JR");
    ASSERT_EQ(dotcatExportSelectMaterialItem(&steel), 1);
    EXPECT_EQ(steel.type, 1);
    EXPECT_EQ(dotcatExportInsertMaterialItem(&steel), 0) << "the name is taken";

    dotcatMaterialItem_t own{};
    dotWrite(own.name, "OAK"), own.type = 3, own.profileDensity = own.plateDensity = 700, own.elasticity = 11000;
    EXPECT_EQ(dotcatExportInsertMaterialItem(&own), 1);
    own.profileDensity = 710;
    EXPECT_EQ(dotcatExportModifyMaterialItem(&own), 1);
    dotcatMaterialItem_t read{};
    dotWrite(read.name, "OAK");
    EXPECT_EQ(dotcatExportSelectMaterialItem(&read), 1);
    EXPECT_EQ(std::pair(read.type, double(read.profileDensity)), std::pair(3, 710.0));
    EXPECT_EQ(dotcatExportMaterialItemToFile("OAK", (system / "oak.lis").c_str()), 1);
    EXPECT_EQ(dotcatExportDeleteMaterialItem(&read), 1);
    EXPECT_EQ(dotcatExportMaterialExists(&read), 0);
    EXPECT_EQ(dotcatExportMaterialItemToFile("OAK", (system / "none.lis").c_str()), 0);
    EXPECT_EQ(dotcatExportImportMaterialsFromFolder((system / "").c_str()), 1);
    EXPECT_EQ(dotcatExportMaterialExists(&read), 1);
    dotWrite(own.name, std::string(32, 'x'));
    EXPECT_EQ(dotcatExportInsertMaterialItem(&own), 0);
}
