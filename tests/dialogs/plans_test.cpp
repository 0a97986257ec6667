#include <gtest/gtest.h>

#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/plan_setup.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "model/lifecycle/model_state.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/dgl/object_highlight.h"
#include "view/libio/draw_views.h"
#include "view/table/application_view.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/world/view_worlds.h"

namespace drive = fenestra::drive;

namespace {

constexpr char list[] = "plan_open_plan_dialog", newDialog[] = "plan_new_plan_dialog";

class Plans : public testing::Test {  // "hall" has a column; "theirs" is a copy of it with two more
protected:
    Plans() {
        system.NewModel();
        system.Run("acmd_create_column", "", {"pos#0:0:0"});
        system.SaveModel();
        for (const char* place : {"pos#6000:0:0", "pos#12000:0:0"}) system.Run("acmd_create_column", "", {place});
        std::filesystem::copy_file(system / "hall/hall.db1", system / "one.db1");
        system.SaveModel();
        system.CloseModel();
        std::filesystem::rename(system / "hall/hall.db1", system / "theirs.db1");
        std::filesystem::rename(system / "one.db1", system / "hall/hall.db1");
        EXPECT_TRUE(system.OpenModel());
    }

    void Create(const char* name) {
        EXPECT_TRUE(drive::RunAction("OpenPlan"));
        system.Press(list, "new_pb");
        drive::Type(newDialog, "plan_name", name);
        system.Press(newDialog, "ok");
    }
    void Import(const std::string& file) {
        drive::AnswerFile("Import", file);
        system.Press(list, "import_pb");
    }
    void OpenFirst() {
        EXPECT_TRUE(drive::RunAction("OpenPlan"));
        EXPECT_TRUE(drive::SelectRows(list, "model_list", {1})) << drive::Dump(list);
        system.Press(list, "open_pb");
    }
    static size_t Parts() { return productmodel::Structural().ObjectIds(DB_PART).size(); }

    System system;
};

}  // namespace

TEST_F(Plans, AreCreatedImportedAcceptedAndRemoved) {
    Create("week 12");
    ASSERT_TRUE(std::filesystem::exists(system / "hall/week 12.db3")) << "in the model's folder, whatever the current one is";
    Import(system / "theirs.db1");
    OpenFirst();
    EXPECT_FALSE(dam_isactionenabled("CreateColumn"));
    {
        const int view = openShadedView(), column = productmodel::Structural().ObjectIds(DB_PART).at(0);
        EXPECT_TRUE(dglIsObjectShown(column, 0, 4, view));
        applView_t row;
        ASSERT_TRUE(applGetViewRecord(row, view));
        row.flags_a &= ~2u;  // no parts
        applUpdateViewRowAndRedraw(row);
        EXPECT_FALSE(dglIsObjectShown(column, 0, 4, view));
        applDeleteAllViews();
    }
    system.Press("plan_info_dialog", "close_plan");
    EXPECT_NE(drive::Text("plan_close_plan_dialog2", "count"), "0");
    system.Press("plan_close_plan_dialog2", "accept_all");
    system.Press("plan_close_plan_dialog", "save");
    EXPECT_EQ(Parts(), 3u);
    EXPECT_TRUE(dam_isactionenabled("CreateColumn"));
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(Parts(), 1u);

    OpenFirst();
    system.Press("plan_info_dialog", "reject_all");
    EXPECT_EQ(models().Plans().Count(diaPlanGetActionList()), 0);
    system.Press("plan_close_plan_dialog", "discard");
    EXPECT_EQ(Parts(), 1u);

    drive::RunAction("OpenPlan");
    drive::Type(list, "plan_name", "week 12");
    system.Press(list, "remove_pb");
    system.Press("plan_remove_confirm", "ok");
    EXPECT_FALSE(std::filesystem::exists(system / "hall/week 12.db3"));
    EXPECT_FALSE(drive::SelectRows(list, "model_list", {1}));
}

TEST_F(Plans, LeaveWhatTheUserHasBuiltMeanwhile) {
    system.Run("acmd_create_column", "", {"pos#0:6000:0"});
    const int own = productmodel::Structural().ObjectIds(DB_PART).back();
    Create("week 12");
    Import(system / "theirs.db1");
    OpenFirst();
    EXPECT_TRUE(io_comparison_shows(own)) << "though their new columns were numbered alike";
    system.Press("plan_info_dialog", "accept_all");
    system.Press("plan_close_plan_dialog", "save");
    EXPECT_EQ(Parts(), 4u);
    EXPECT_TRUE(models().IsKnownObject(own));
}

TEST_F(Plans, ShowTheNewStateWhenTheyAreImportedAgain) {
    const auto partsIn = [](const std::string& file) {
        model::store::Store_c content;
        EXPECT_TRUE(content.Load(file));
        return content.Ids(DB_PART).size();
    };
    Create("week 12");
    Import(system / "theirs.db1");
    const size_t before = partsIn(system / "hall/week 12.db3");
    {
        model::store::Store_c theirs;
        ASSERT_TRUE(theirs.Load(system / "theirs.db1"));
        theirs.Erase(theirs.Ids(DB_PART).back());
        ASSERT_TRUE(theirs.Save(system / "theirs.db1"));
    }
    ASSERT_TRUE(drive::RunAction("OpenPlan"));
    ASSERT_TRUE(drive::SelectRows(list, "model_list", {1}));
    Import(system / "theirs.db1");
    EXPECT_EQ(partsIn(system / "hall/week 12.db3"), before - 1);
}

TEST_F(Plans, ThatAreEmptyOrDamagedChangeNothing) {
    Create("week 12");
    writeFile(system / "broken.db1", "no model");
    Import(system / "broken.db1");
    EXPECT_TRUE(diaIsDialogDisplayed(list));
    OpenFirst();
    system.Press("plan_info_dialog", "accept_all");
    system.Press("plan_close_plan_dialog", "save");
    EXPECT_EQ(Parts(), 1u);

    writeFile(system / "hall/week 12.db3", "no model");
    OpenFirst();
    EXPECT_EQ(models().Plans().GetOpenPlan(), 0);
    EXPECT_FALSE(diaIsDialogDisplayed("plan_info_dialog"));
}

TEST_F(Plans, KeepTheirOwnProperties) {
    constexpr char properties[] = "macro_1000012";
    const auto show = [&](const char* plan) {
        drive::Type(list, "plan_name", plan);
        system.Press(list, "properties_pb");
    };
    Create("other");
    Create("week 12");
    show("week 12");
    ASSERT_TRUE(drive::Type(properties, "file", system / "theirs.db1")) << drive::Dump(list);
    system.Press(properties, "modify_and_close_button");
    show("other");
    EXPECT_EQ(drive::Text(properties, "file"), "");
    show("week 12");
    EXPECT_EQ(drive::Text(properties, "file"), system / "theirs.db1");
    system.Press(list, "import_pb");  // without a question
    models().Plans().Open(models().Plans().Find("week 12"));
    EXPECT_GT(models().Plans().Count(diaPlanGetActionList()), 0);
}

TEST_F(Plans, TakeAndLeavePartsWithTheirAssemblies) {
    Create("week 12");
    Import(system / "theirs.db1");
    OpenFirst();
    Ids_t theirs;
    {
        const model::store::DbGuard guard(model::store::DB_COMPARE);
        theirs = model::store::Db().Ids(DB_PART);
        ASSERT_TRUE(models().Plans().Accept(theirs.at(1), diaPlanGetActionList()));
    }
    const model::store::Store_c& ours = model::store::Db();
    ASSERT_EQ(Parts(), 2u);
    for (const int part : ours.Ids(DB_PART)) EXPECT_TRUE(ours.Find(ours.Get<db_part_s>(part)->assembly));
    ASSERT_TRUE(models().Plans().Reject(theirs.at(2)));
    system.Press("plan_info_dialog", "accept_all");
    EXPECT_EQ(Parts(), 2u);
    EXPECT_EQ(ours.Ids(DB_ASSEMBLY).size(), 2u);
}

TEST_F(Plans, KeepSavingOffOnlyWhileOneIsOpen) {
    const auto canSave = [] {
        std::string menu;
        dao_getattributes(dao_findobject(1, "frame", "main_frame", 0), {{"MENU", &menu}});
        return menu == "main_menu" && dam_isactionenabled("acmd_save_model");
    };
    Create("week 12");
    EXPECT_TRUE(canSave());
    OpenFirst();
    EXPECT_FALSE(dam_isactionenabled("acmd_save_model"));
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    drive::RunAction("SketchClose");
    EXPECT_FALSE(dam_isactionenabled("acmd_save_model")) << "the plan is still open";
    system.CloseModel();
    system.NewModel("next");
    EXPECT_TRUE(canSave());

    Create("undone");
    OpenFirst();
    while (drive::RunAction("Undo") && models().Plans().Find("undone")) continue;
    drive::RunAction("ClosePlan");
    system.Press("plan_close_plan_dialog", "discard");
    EXPECT_EQ(models().Plans().GetOpenPlan(), 0);
    EXPECT_TRUE(canSave());

    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    cmdUpdateMenuStates(1);
    EXPECT_FALSE(dam_isactionenabled("acmd_save_model")) << "whatever else opens or closes";
    drive::RunAction("SketchClose");
    EXPECT_TRUE(canSave());
}

TEST_F(Plans, HaveNamesThatAreNoPaths) {
    Create("taken");
    for (const char* name : {"", "taken", "../hall", "a\\b", ".."}) {
        Create(name);
        system.Press("plan_name_invalid", "ok");
    }
}

TEST_F(Plans, TakeTheirActionsFromTheSetup) {
    diaPlanShowSetupDialog();
    ASSERT_TRUE(drive::Choose("plan_setup_dialog", "Optionmenu_6", "0"));
    system.Press("plan_setup_dialog", "apply");
    EXPECT_EQ(diaPlanGetAction(0x84), 0);
    system.Press("plan_setup_dialog", "defaults");
    system.Press("plan_setup_dialog", "ok");
    EXPECT_EQ(diaPlanGetActionList(), model::usualPlanActions);
    for (const auto& [flags, action] : {std::pair(0x11, 1), {0x22, 2}, {0x84, 3}, {0x44, 0}, {0x41, 0}, {0x10, 0}})
        EXPECT_EQ(diaPlanGetAction(flags), action) << flags;
}
