// A new assembly of bolts appears in the dialog of bolts, and stays with the model.

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "indexa/bolts.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char screws[] = "scdb_dialog", assemblies[] = "scdb_ass_dialog", bolts[] = "screw_attrib", save[] = "scdb_savedb_dialog";
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

}  // namespace

TEST(BoltCatalog, ANewAssemblyCanBeChosen) {
    System system;
    system.NewModel();
    play("action BoltProperties");
    EXPECT_FALSE(drive::Choose(bolts, "sp_standard", "SITE-8.8"));

    play("action BoltAssemblyCatalog");
    ASSERT_TRUE(drive::Type(assemblies, "ass_din", "SITE-8.8"));
    ASSERT_TRUE(drive::Choose(assemblies, "screw_din_om", "4014"));
    ASSERT_TRUE(drive::Choose(assemblies, "nut1_din_om", "4032"));
    ASSERT_TRUE(drive::Choose(assemblies, "washer2_din_om", "7089"));
    system.Press(assemblies, "insert");
    system.Press(assemblies, "ok");
    system.Press(save, "ok");
    EXPECT_FALSE(diaIsDialogDisplayed(save));
    EXPECT_TRUE(drive::Choose(bolts, "sp_standard", "SITE-8.8"));
    EXPECT_TRUE(drive::Choose(bolts, "sp_size", "16"));

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    catalogs::Assembly_s found;
    EXPECT_EQ(catalogs::BoltCatalog_i::Get()->GetAssembly(found, "SITE-8.8", false), 1);
    EXPECT_STREQ(found.nut1, "4032");
}

TEST(BoltCatalog, AStandardGetsAnotherSize) {
    System system;
    system.NewModel();
    play("action BoltCatalog");
    ASSERT_TRUE(drive::Type(screws, "din_filter", "4014"));
    system.Press(screws, "filter");
    const std::string first = drive::Text(screws, "screwname");
    EXPECT_EQ(first, "4014-M8*40");
    system.Press(screws, "insert");  // this name exists
    ASSERT_TRUE(drive::Type(screws, "screwname", "4014-M14*50"));
    ASSERT_TRUE(drive::Type(screws, "diam", "14") && drive::Type(screws, "length", "50"));
    system.Press(screws, "insert");
    EXPECT_TRUE(std::ranges::count(catalogs::BoltCatalog_i::Get()->GetSizes("4014-8.8"), 14.0));

    ASSERT_TRUE(drive::Choose(screws, "screwtype_om", "Washer"));
    EXPECT_FALSE(drive::Type(screws, "p6", "1")) << "washers have no additional distance";
    system.Press(screws, "delete");
    EXPECT_FALSE(std::ranges::count(catalogs::BoltCatalog_i::Get()->GetSizes("4014-8.8"), 14.0));
    system.Press(screws, "ok");
    ASSERT_TRUE(drive::Choose(save, "save_choice", "Do not save"));
    system.Press(save, "ok");
}
