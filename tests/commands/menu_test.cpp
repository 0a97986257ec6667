/*
 * Runs commands of the test menu and some neighbours by name, the way a menu entry would, and
 * checks their effects through the log, dialogs, written files, the selection or the model's
 * switches. Taking the log also empties it, so a test takes it once before the step whose output
 * it compares. State outside the test system, such as the working directory or the callback of the
 * host program, is put back afterwards.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "base/process/vg_export.h"
#include "commands/menu/kit_dumps.h"
#include "commands/menu/test_values.h"
#include "commands/menu/toolbar_buttons.h"
#include "commands/model/user_commands.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "model/operations/selected_objects.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

VG_EXPORT acmdExternalAction_t acmdSetExternalActionCallback(acmdExternalAction_t callback);  // what the host program calls

TEST(ToolbarButtons, TellWhatTheyStart) {
    System system;
    struct Case {
        const char *button, *start, *parameter;
    };
    // The second button has a command but no parameter; an unknown name and a null pointer find
    // nothing.
    for (const auto& [button, start, parameter] :
         {Case{"MeasureDistance", "ail_create_measure", "b"}, Case{"PhaseManager", "acmd_display_sysnum_dialog", ""},
          Case{"NoSuchButton", "", ""}, Case{nullptr, "", ""}}) {
        const auto found = acmd_toolbar_button_command("main_frame", "qz_model1_toolbar", button);
        // A command that wasn't found and a missing parameter are both compared as empty texts.
        EXPECT_EQ(found ? found->command : "", start);
        EXPECT_EQ(found ? found->parameter.value_or("") : "", parameter);
    }
}

TEST(TestMenu, AsksForValuesAndUsesThem) {
    System system;
    system.Run("acmdTestWriteEntryInLog");
    ASSERT_TRUE(drive::Type("dia_ask_value", "ValueTF", "here I am"));
    // Drops what opening the dialog may have logged, so that the comparison sees the answer alone.
    system.TakeLog();
    system.Press("dia_ask_value", "ask_ok");
    EXPECT_EQ(system.TakeLog(), "here I am\n");

    // The commas of the variable become line breaks in the field.
    setenv("QZT_PREPARE_RUN_PANORA_MACROS", "first,a,second,b", 1);
    system.Run("acmdTestExecutePreparedMacros");
    EXPECT_EQ(drive::Text("dia_ask_value_multiline", "ValueML"), "first\na\nsecond\nb");
}

TEST(TestMenu, LoopsAsOftenAsTold) {
    System system;
    // Counts the lines that one run adds; the first TakeLog removes those of earlier runs.
    const auto linesOf = [&](const char* entry, const char* count) {
        system.TakeLog();
        system.Run(entry, count);
        const std::string log = system.TakeLog();
        return std::ranges::count(log, '\n');
    };
    // An empty count means 1000, but "0" is taken at its word. Text after the number is ignored.
    EXPECT_EQ(linesOf("acmdTestLoopLogPrintf", ""), 1000);
    EXPECT_EQ(linesOf("acmdTestLoopLogPrintf", " 3 times"), 3);
    EXPECT_EQ(linesOf("acmdTestLoopLogPrintf", "0"), 0);
    // A negative count is accepted, too, and ends without errors.
    system.Run("acmdTestLoopMemory", "-3");
    EXPECT_EQ(system.TakeLog(), "acmdTestLoopMemory passed with 0 errors\n");
    system.Run("acmdTestLoopMemoryRandom", "1");
    EXPECT_EQ(system.TakeLog(), "acmdTestLoopMemoryRandom passed with 0 errors\n");
}

TEST(TestMenu, SelectsObjectsByIdentifier) {
    System system;
    system.NewModel();
    const int point = model::Model_i::Get()->CreatePoint({1000, 2000, 0});
    ASSERT_GT(point, 0);
    // The line break at the end doesn't keep the number from being read as an identifier.
    acmd_zoom_to_object_cb((std::to_string(point) + "\n").c_str());
    EXPECT_EQ(mopGetSelectedObjects(), Ids_t{point});
    acmd_zoom_to_object_cb("0");
    // The earlier selection is emptied, not kept, when nothing is found.
    EXPECT_EQ(mopGetSelectedObjects(), Ids_t{}) << "no identifier, but a phrase that names nothing";
}

TEST(KitDumps, ListMenusAndDialogs) {
    System system;
    std::filesystem::create_directory(system / "dumps");
    // The dumps are written to the working directory, so it is changed for the three commands and
    // set back before anything is checked.
    std::filesystem::current_path(system / "dumps");
    system.Run("acmdTestListMenuItems");
    system.Run("acmdTestDumpDialogDefsToFiles");
    system.Run("acmdTestFindMissingResources");
    std::filesystem::current_path(system.Home());

    const std::string menus = readFile(system / "dumps/MenuList.tfr");
    EXPECT_NE(menus.find("\nmain_menu\n"), std::string::npos);
    EXPECT_NE(menus.find("File -> Import -> "), std::string::npos) << menus.substr(0, 500);
    const std::string dialog = readFile(system / "dumps/gr_divide.adef");
    EXPECT_TRUE(dialog.starts_with("BEGIN_DIALOG\nNAME gr_divide\nTITLE ")) << dialog;
    EXPECT_TRUE(dialog.ends_with("END_DIALOG\n"));
    EXPECT_TRUE(std::filesystem::exists(system / "dumps/missing_resources.tfr"));

    // The names are joined to compare three in one go; 16 lies beyond the known kinds and is named
    // by its number.
    EXPECT_EQ(acmd_macro_input_kind_name(-1) + acmd_macro_input_kind_name(15) + acmd_macro_input_kind_name(16),
              "NULL_COMMANDCREATE_NO_PICKUNKNOWN_16");
    EXPECT_EQ(acmd_joint_input_type_name(5), "DETAIL_WITHOUT_POINT");
}

TEST(SolidSwitches, FollowTheirCheckMarks) {
    System system;
    // The callbacks read check marks from menu entries, so the test makes a menu with those it
    // needs and deletes it at the end.
    const int menu = dao_createobject(1, "menu", "test_debug_menu", 0, {});
    for (const char* entry :
         {"chkOptDebugWarping", "chkOptUseOldPolybeamSweep", "chkOptAllow3DPolybeamUnfolding", "chkOptWireDrawSolidEdges"})
        dao_createobject(menu, "checkoption", entry, 0, {{"LABEL", entry}});
    model::ModelTest_i& switches = *model::Model_i::Get()->GetModelTestInterface();
    // The mark has to be set before the callback runs, because the callback takes over the state
    // it finds there.
    const auto switchTo = [&](const char* entry, int value, const char* callback) {
        dam_setcheckvalue(entry, value);
        system.Run(callback);
    };

    switchTo("chkOptDebugWarping", 1, "solDebugWarpingCB");
    switchTo("chkOptAllow3DPolybeamUnfolding", 1, "solAllow3DPolybeamUnfoldingCB");
    EXPECT_EQ(switches.Get("chkOptDebugWarping"), 1);
    EXPECT_EQ(switches.Get("chkOptAllow3DPolybeams"), 1) << "two entries, one switch";
    switchTo("chkOptAllow3DPolybeamUnfolding", 0, "solAllow3DPolybeamUnfoldingCB");
    EXPECT_EQ(switches.Get("chkOptAllow3DPolybeams"), 0);

    // Here the parameter chooses the type, 2 for curved edges; without one the type goes back to
    // 0.
    system.Run("solSetDrawSolidDebugTypeCB", "chkOptWireDrawSolidCurvedEdges");
    EXPECT_EQ(model::Model_i::Get()->GetSolidDebugType(), 2);
    system.Run("solSetDrawSolidDebugTypeCB");
    EXPECT_EQ(model::Model_i::Get()->GetSolidDebugType(), 0);
    dao_deleteobject(menu);
}

TEST(Sharing, IsDoneByTheHostProgram) {
    System system;
    // Static, so that the lambda can write to it without a capture.
    static std::string asked;
    const auto before = acmdSetExternalActionCallback([](const char* action) { asked += std::string(action) + '\n'; });
    // The action has to match as a whole: "start" reaches the host, while "starting" and the empty
    // text ask for nothing.
    for (const char* action : {"start", "starting", ""}) system.Run("acmdLaunchModelSharingActions", action);
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(asked, "SharingUI.TarvoStartSharing\nSharingUI.ReadIn\n");
    // The text belongs to this test, so the earlier callback is put back.
    acmdSetExternalActionCallback(before);
}
