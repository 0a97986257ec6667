/*
 * Plays the .NET side of plugin dialogs, and of the shape and bar catalogues, against the native
 * exports. A HandlerGuard puts a lambda under the name of a .NET call; when native code makes that
 * call, the lambda calls exports in turn, so control goes from the test into native code, back
 * into the lambda and into native code again. The dialog tests register a dialog, make it the
 * active one and then work through it. The catalogue test moves shapes and bars through files in
 * the System's folder.
 */
#include <gtest/gtest.h>

#include "base/plugins/plugin_manager.h"
#include "corpa/records/component_input.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "dotnet/hosting.h"
#include "geometry/vector_math.h"
#include "indexa/reinforcement.h"
#include "openapi/catalogs/shape_exports.h"
#include "openapi/plugins/dialog_bridge.h"
#include "openapi/plugins/dialog_events.h"
#include "openapi/plugins/plugin_exports.h"
#include "support/system.h"

TEST(NetDialogs, AreObjectDialogsWhoseValuesDotNetCodeReadsAndWrites) {
    System system;
    system.NewModel();
    ASSERT_EQ(dotdiaRegisterDialog("net_stairs"), 1);
    EXPECT_EQ(dotdiaRegisterDialog("net_stairs"), 0);
    dotDialogAttribute_s steps{"net_stairs", "steps", "Steps", 0, 0};
    ASSERT_EQ(dotdiaAddAttribute(&steps), 1);
    EXPECT_EQ(dotdiaAddAttribute(&steps), 0);

    dotdiaSetActiveDialog("net_stairs");
    dotDialogValue_s value{"net_stairs", 0, 5, 0, ""};
    // Reading a field that has no value still returns 1, so a caller has to look for INT32_MIN in
    // integer.
    EXPECT_EQ(dotdiaGetDialogValue("steps", &value), 1);
    EXPECT_EQ(value.integer, INT32_MIN) << "it has none yet";
    value.integer = 12;
    EXPECT_EQ(dotdiaSetDialogValue("steps", &value), 1);
    value.integer = 0;
    dotdiaGetDialogValue("steps", &value);
    EXPECT_EQ(value.integer, 12);
    EXPECT_EQ(dotdiaSetDialogValue("no such field", &value), 0);
    EXPECT_NE(system.TakeLog().find("Setting dialog value failed for dialog net_stairs while setting no such field"), std::string::npos);

    std::string file(1024, 0);
    // Values can be put on the stack while the native load is running, which is when this lambda
    // is called: its 7 for steps ends up in loaded, and the same call after the load returns 0.
    // The file name arrives as "big", without the dialog's name and ".xml".
    const dotnet::HandlerGuard loading("dotdiaLoadAttributeFileToStack", [&](const dotnet::Call_s&) {
        dotdiaGetAttributeFileName(file.data());
        value.integer = 7;
        dotdiaAddAttributeToStack("steps", &value);
        return 0;
    });
    macroParamList_t loaded;
    EXPECT_EQ(dotdiaLoadAttributeFileToStack("net_stairs", "big.net_stairs.xml", loaded), 1);
    EXPECT_STREQ(file.c_str(), "big");
    ASSERT_EQ(loaded.entries.size(), 1u);
    EXPECT_EQ(std::pair(loaded.entries[0].name, loaded.entries[0].number), std::pair(std::string("steps"), 7.0));
    EXPECT_EQ(dotdiaAddAttributeToStack("steps", &value), 0) << "nothing is being loaded";
}

TEST(NetDialogs, RunThePluginThatMakesNoComponentsWithModify) {  // it has no objects of its own to change
    System system;
    system.NewModel();
    const dotnet::HandlerGuard manager("RunTestManager", [](const dotnet::Call_s&) {
        const plgPluginDescriptor_s descriptor{"Renumberer", "net_renumber", "test.dll", 0, 0, 0};
        const plgPluginProperties_s properties{};
        dotExportAddPlugin(&descriptor, &properties);
        return 0;
    });
    ASSERT_TRUE(InitPluginManager("Test", "RunTestManager"));
    std::string ran(256, 0);
    // The plugin goes by Renumberer while its dialog is net_renumber: Modify has to get from the
    // active dialog to the plugin and then call RunPlugin.
    const dotnet::HandlerGuard run("RunPlugin", [&](const dotnet::Call_s&) {
        dotExportGetPluginName(ran.data());
        return 0;
    });
    ASSERT_EQ(dotdiaRegisterDialog("net_renumber"), 1);
    dotdiaSetActiveDialog("net_renumber");
    EXPECT_EQ(dotdiaModifyCB(), 1);
    EXPECT_STREQ(ran.c_str(), "Renumberer");
}

TEST(NetCatalogs, HaveShapesBarsAndMeshes) {
    System system;
    system.NewModel();
    {
        const model::store::DbGuard library(model::store::DB_LIBRARY);
        db_shape_s shape;
        shape.name = "ANCHOR";
        shape.text1 = "cast";
        shape.box = {0, 0, 0, 10, 20, 30};
        ASSERT_GT(model::store::Db().Insert(shape), 0);
    }
    auto shapes = std::make_unique<dotShapeEnumeration_s>();
    ASSERT_EQ(dotcatEnumerateShapes(shapes.get()), 1);
    // This call moves start on by itself, so a caller must not add count again as it does for the
    // profile list.
    EXPECT_EQ(shapes->start, shapes->count);
    dotShapeItem_s shape{"ANCHOR", "", "", "", {}, {}, 0, 0};
    ASSERT_EQ(dotcatSelectShape(&shape), 1);
    EXPECT_EQ(std::pair(dotRead(shape.text1), shape.max), std::pair(std::string("cast"), Vector_c{10, 20, 30}));
    EXPECT_EQ(dotcatDeleteShape("ANCHOR"), 1);
    EXPECT_EQ(dotcatSelectShape(&shape), 0);

    writeFile(system / "plate.dxf",
              "0\nSECTION\n2\nENTITIES\n0\n3DFACE\n8\n0\n10\n0\n20\n0\n30\n0\n11\n100\n21\n0\n31\n0\n12\n100\n22\n200\n32\n0\n13\n0\n23\n"
              "200\n33\n0\n0\nENDSEC\n0\nEOF\n");
    // The file's points are measured from origin along x and y, whose length of 5 doesn't scale
    // them. Corner (0, 0) becomes (0, 100) and corner (100, 200) becomes (200, 0), so the box
    // reaches from (0, 0, 0) to (200, 100, 0).
    dotShapeImport_s import{};
    import.kind = 1;
    import.origin = {100, 0, 0};
    import.x = {0, 5, 0};
    import.y = {-5, 0, 0};
    dotWrite(import.folder, system / "");
    dotWrite(import.file, "plate.dxf");
    dotWrite(import.texts[0], "PLATE");
    ASSERT_EQ(dotcatImportShape(&import, &shape), 1);
    EXPECT_EQ(dotRead(shape.name), "PLATE");
    EXPECT_LT(geometry::Distance(shape.min, {0, 0, 0}) + geometry::Distance(shape.max, {200, 100, 0}), 0.01);
    EXPECT_EQ(dotcatImportShape(&import, &shape), 5) << "there is one";
    ASSERT_EQ(dotcatExportShapeItemToFile("PLATE", (system / "plate.vgc").c_str()), 1);
    import.kind = 2;
    import.overwrites = 1;
    dotWrite(import.file, "plate.vgc");
    EXPECT_EQ(dotcatImportShape(&import, &shape), 1);
    import.kind = 3;
    EXPECT_EQ(dotcatImportShape(&import, &shape), 2);

    // Needs at least one bar in the catalogue, since front() of an empty list is undefined.
    const catalogs::Rebar_s bar = catalogs::GetRebarCatalog()->All().front();
    dotCatalogItemToFile_s order{};
    dotWrite(order.item, bar.size);
    dotWrite(order.file, system / "bars.rexp");
    EXPECT_EQ(dotcatExportRebarToFile(&order), 0) << "of which grade?";
    dotWrite(order.grade, bar.grade);
    EXPECT_EQ(dotcatExportRebarToFile(&order), 1);
    EXPECT_EQ(dotcatExportImportRebarsFromFolder((system / "").c_str()), 1);
    EXPECT_NE(readFile(system / "hall/rebar_database.inp").find(bar.grade), std::string::npos);
    EXPECT_EQ(dotcatExportImportMeshesFromFolder((system / "").c_str()), 0);
    // The database file is removed first, so finding the grade in it afterwards proves that the
    // second import wrote it: bars.rexp is taken in although damaged.rexp makes the call return 0.
    std::filesystem::remove(system / "hall/rebar_database.inp");
    writeFile(system / "damaged.rexp", "no bars");
    EXPECT_EQ(dotcatExportImportRebarsFromFolder((system / "").c_str()), 0);
    EXPECT_NE(readFile(system / "hall/rebar_database.inp").find(bar.grade), std::string::npos) << "those of the other file";
}
