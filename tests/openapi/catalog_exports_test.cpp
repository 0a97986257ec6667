/*
 * Puts the catalogue calls for .NET clients to work: profiles, materials, components, bolts and
 * attribute definitions are listed, read, changed, written to files and taken in again. Each test
 * starts its own System with a new model, fills a plain record, passes it to a call and reads the
 * answer from that same record. The calls return 1 when they did what was asked and 0 when they
 * refused. Exports and imports meet in the System's folder, so a file written early in a test may
 * be what a later import finds.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <memory>
#include <set>

#include "base/model_library.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "fundora/file.h"
#include "indexa/bolts.h"
#include "openapi/catalogs/catalog_items.h"
#include "openapi/catalogs/catalog_lists.h"
#include "openapi/model/attribute_definitions.h"
#include "support/system.h"

TEST(NetCatalogs, ListEachProfileOnceInPieces) {
    System system;
    system.NewModel();
    auto list = std::make_unique<dotcatProfileList_t>();
    list->client = {{3, 3}};
    ASSERT_EQ(dotcatExportEnumerateProfiles(list.get()), 1);  // and is abandoned
    for (const int isTree : {0, 1}) {
        // A multiset keeps a name that arrives twice, so the count of exactly 1 for HEA300 fails
        // both when pieces repeat it and when it falls between two of them.
        std::multiset<std::string> names;
        list->start = 0;
        list->isTree = isTree;
        // The caller moves start on by what it got: after a piece of n names at start s the next
        // call asks from s + n, until hasMore is 0.
        do {
            ASSERT_EQ(dotcatExportEnumerateProfiles(list.get()), 1);
            for (int i = 0; i < list->count; ++i) names.insert(dotRead(list->names[i]));
            // In tree form a path ends in '|' and the name itself, as in "|HEA300". For the plain
            // list the first operand is true and the paths are not looked at.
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
    // The set leaves open at which index height and width stand. Both are whole numbers that a
    // double holds exactly, so the lookup needs no tolerance.
    std::set<double> values;
    for (int i = 0; i < profile->parameters[0].count; ++i) values.insert(double(profile->parameters[0].values[i].value));
    EXPECT_TRUE(values.contains(290) && values.contains(300)) << "height and width";
    EXPECT_EQ(dotcatExportProfileItemToFile(profile.get(), (system / "one.lis").c_str()), 1);
    EXPECT_NE(readFile(system / "one.lis").find("HEA300"), std::string::npos);
    EXPECT_EQ(dotcatExportProfileTreeToFile("no such branch", (system / "tree").c_str()), 0);
    // A plate named by its sizes isn't in the library, so isParametric decides: 0 refuses PL10*200
    // and 1 accepts it. The flag then goes back to 0, so that the last name is sought in the
    // library again; it has two letters O where HEA300 has zeros.
    dotWrite(profile->name, "PL10*200");
    EXPECT_EQ(dotcatExportSelectProfileItem(profile.get()), 0) << "none of the library";
    profile->isParametric = 1;
    EXPECT_EQ(dotcatExportSelectProfileItem(profile.get()), 1);
    profile->isParametric = 0;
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
    dotWrite(own.name, "OAK");
    own.type = 3;
    own.profileDensity = own.plateDensity = 700;
    own.elasticity = 11000;
    EXPECT_EQ(dotcatExportInsertMaterialItem(&own), 1);
    EXPECT_NE(readFile(system / "hall/matdb.bin").find("OAK"), std::string::npos) << "for the next start";
    own.profileDensity = 710;
    // The alias is stored and then emptied, and reading back shows that an empty text clears the
    // old one. The record for reading is a new one with nothing but the name in it, so 3 and 710
    // can come only from the catalogue.
    dotWrite(own.aliases[1], "Quercus");
    EXPECT_EQ(dotcatExportModifyMaterialItem(&own), 1);
    dotWrite(own.aliases[1], "");
    EXPECT_EQ(dotcatExportModifyMaterialItem(&own), 1);
    dotcatMaterialItem_t read{};
    dotWrite(read.name, "OAK");
    EXPECT_EQ(dotcatExportSelectMaterialItem(&read), 1);
    EXPECT_EQ(std::tuple(read.type, double(read.profileDensity), dotRead(read.aliases[1])), std::tuple(3, 710.0, ""));
    EXPECT_EQ(dotcatExportMaterialItemToFile("OAK", (system / "oak.lis").c_str()), 1);
    EXPECT_EQ(dotcatExportDeleteMaterialItem(&read), 1);
    EXPECT_EQ(dotcatExportMaterialExists(&read), 0);
    EXPECT_EQ(dotcatExportMaterialItemToFile("OAK", (system / "none.lis").c_str()), 0);
    // The import looks through the folder where oak.lis, written before the deletion, still lies,
    // and so OAK exists again.
    EXPECT_EQ(dotcatExportImportMaterialsFromFolder((system / "").c_str()), 1);
    EXPECT_EQ(dotcatExportMaterialExists(&read), 1);
    dotWrite(own.name, std::string(32, 'x'));
    EXPECT_EQ(dotcatExportInsertMaterialItem(&own), 0);
}

TEST(NetCatalogs, ListComponentsBoltsAndTheirFiles) {
    System system;
    system.NewModel();
    auto components = std::make_unique<dotcatComponentList_t>();
    std::map<int, uint32_t> types;
    do {
        ASSERT_EQ(dotcatExportEnumerateComponents(components.get()), 1);
        for (int i = 0; i < components->count; ++i) types[components->numbers[i]] = components->typeCodes[i];
        components->start += components->count;
    } while (components->hasMore);
    EXPECT_EQ(std::pair(types[101], types[1101]), std::pair(24u, 27u));

    auto bolts = std::make_unique<dotcatBoltList_t>();
    // One call without a loop: the diameters 20 and 24 of 7990 have to come in the first piece.
    ASSERT_EQ(dotcatExportEnumerateBolts(bolts.get()), 1);
    std::set<double> diameters;
    for (int i = 0; i < bolts->count; ++i)
        if (dotRead(bolts->names[i]) == "7990") diameters.insert(double(bolts->diameters[i]));
    EXPECT_TRUE(diameters.contains(20) && diameters.contains(24));

    dotcatBoltAssemblyExport_t order{};
    dotWrite(order.name, "7990");
    dotWrite(order.file, system / "own.bass");
    order.withBolts = 1;
    ASSERT_EQ(dotcatExportBoltAssemblyToFile(&order), 1);
    EXPECT_NE(readFile(system / "own.bass").find("7990"), std::string::npos);
    dotWrite(order.name, "no such");
    EXPECT_EQ(dotcatExportBoltAssemblyToFile(&order), 0);
    EXPECT_EQ(dotcatExportImportBoltAssembliesFromFolder((system / "hall").c_str()), 0);
}

TEST(NetCatalogs, TakeProfilesInByWhatTheCallerDecides) {
    System system;
    system.NewModel();
    auto profile = std::make_unique<dotcatProfileItem_t>();
    dotWrite(profile->name, "HEA300");
    ASSERT_EQ(dotcatExportProfileItemToFile(profile.get(), (system / "one.lis").c_str()), 1);
    auto import = std::make_unique<dotcatProfileImport_t>();
    dotWrite(import->folder, system / "");
    // Taking in has two steps on one record: this call reads the folder and lists what it found,
    // with exists set for a name the library has, and the finalizing call takes the entries in.
    ASSERT_EQ(dotcatExportInitializeImportProfilesFromFolder(import.get()), 1);
    ASSERT_EQ(std::tuple(import->total, import->isDone, dotRead(import->entries[0].name)), std::tuple(1u, 1u, std::string("HEA300")));
    EXPECT_EQ(import->entries[0].exists, 1u);
    EXPECT_EQ(dotcatExportFinalizeImportProfilesFromFolder(import.get()), 1);
    EXPECT_EQ(dotcatExportFinalizeImportProfilesFromFolder(import.get()), 0) << "it was taken in";
}

TEST(NetCatalogs, ParametricProfilesLeavePartsTheirSizes) {
    System system;
    system.NewModel();
    // Writes bar.clb anew with the given name pattern and imports its folder. The pattern tells
    // which symbol each number of a profile name fills: with [h]*[b], BAR80*20 is 80 high and 20
    // wide; with [b]*[h] it is 20 high and 80 wide. The check inside is an EXPECT because an
    // ASSERT returns without a value, which doesn't compile in a lambda that returns a number.
    const auto import = [&](const std::string& name) {
        std::filesystem::create_directories((system / "clb").c_str());
        EXPECT_TRUE(tools::SaveFile(system / "clb/bar.clb",
                                    "{\"format\":\"catalog/parametric\",\"version\":1,\"entries\":[\n{\"definition\":\"BAR\",\"name\":\"" +
                                        name +
                                        "\",\"symbols\":[{\"symbol\":\"h\",\"value\":100},{\"symbol\":\"b\",\"value\":50}],\"contours\":"
                                        "[[[\"0\",\"0\"],[\"b\",\"0\"],[\"b\",\"h\"],[\"0\",\"h\"]]]}\n]}\n"));
        return dotcatExportImportParametricProfilesFromFolder((system / "clb").c_str());
    };
    ASSERT_EQ(import("[h]*[b]"), 1);
    db_part_s bar;
    bar.profile = "BAR80*20";
    bar.material = "S235JR";
    const int id = models().CreateBeam(bar, {0, 0, 0}, {2000, 0, 0});
    ASSERT_TRUE(id);
    // The swapped pattern would turn the beam from 80 to 20 high, so the import is refused while a
    // part uses the profile, and the old definition stays. Once the beam is deleted the same file
    // is accepted.
    EXPECT_EQ(import("[b]*[h]"), 0);
    EXPECT_EQ(model::GetProfileSize("BAR80*20").height, 80);
    models().DeleteObject(id);
    EXPECT_EQ(import("[b]*[h]"), 1);
    EXPECT_EQ(model::GetProfileSize("BAR80*20").height, 20);
}

TEST(NetAttributeDefinitions, AreMadeLinkedAndFoundByTheirType) {
    System system;
    system.NewModel();
    auto item = std::make_unique<dotcatUserPropertyItem_t>();
    dotWrite(item->name, "net_colour");
    dotWrite(item->label, "Colour");
    item->type = 2;
    // 60 options are announced but 50 come back, the last at index 49: the count is cut to what is
    // kept.
    item->optionCount = 60;
    for (auto& option : item->options) {
        dotWrite(option.text, "red");
        dotWrite(option.label, "Red");
    }
    ASSERT_EQ(dotcatExportInsertUserPropertyItem(item.get()), 1);
    EXPECT_EQ(dotcatExportInsertUserPropertyItem(item.get()), 0);
    auto read = std::make_unique<dotcatUserPropertyItem_t>();
    dotWrite(read->name, "net_colour");
    // A type of 0 asks for an integer attribute, and net_colour has type 2; -1 finds the name
    // whatever its type.
    EXPECT_EQ(dotcatExportSelectUserPropertyItem(read.get()), 0) << "no integer";
    read->type = -1;
    ASSERT_EQ(dotcatExportSelectUserPropertyItem(read.get()), 1);
    EXPECT_EQ(std::tuple(read->type, read->optionCount, dotRead(read->options[49].label)), std::tuple(2, 50u, std::string("Red")));

    dotcatUserPropertyObjectTypeOperation_t link{"net_colour", 2, 1};
    EXPECT_EQ(dotcatExportUserPropertyItemObjectTypeOperation(&link), 1);
    dotcatUserPropertyObjectTypes_t types{"net_colour", 0, {}};
    dotcatExportSelectUserPropertyItemObjectTypes(&types);
    EXPECT_EQ(std::pair(types.count, types.types[0]), std::pair(1u, 2u));
    auto list = std::make_unique<dotcatUserPropertyList_t>();
    list->objectType = 2;
    std::set<std::string> names;
    ASSERT_EQ(dotcatExportEnumerateUserProperties(list.get()), 1);
    for (int i = 0; i < list->count; ++i) names.insert(dotRead(list->names[i]));
    EXPECT_TRUE(names.contains("net_colour"));
    EXPECT_EQ(dotcatExportDeleteUserPropertyItem("net_colour"), 1);
    EXPECT_EQ(dotcatExportDeleteUserPropertyItem("net_colour"), 0);
}
