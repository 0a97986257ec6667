/*
 * Works the connection dialogs as a user would and reads the result from the model. Selecting
 * connections and opening their dialog fills the fields, a test then types or chooses values, and
 * the modify button writes the enabled ones to the selected objects. Apply, in contrast, sets the
 * values for connections made later. The selection and the current dialog class are shared by the
 * helpers, so a selection is cleared where leftovers would count, and values are typed only after
 * the dialog has been filled. Further tests cover the conversion between fields and records,
 * standard types, custom components, assemblies and macros.
 */
#include "dialogs/object/connections/connection_dialog.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "catalogs/components/user_connections.h"
#include "components/inp/dialog_frame.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component_input.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/choice_list.h"
#include "dialogs/object/connections/connection_record.h"
#include "dialogs/object/connections/connection_transfer.h"
#include "dialogs/object/connections/connection_values.h"
#include "dialogs/object/connections/standard_types.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/object_dialog_names.h"
#include "dotnet/hosting.h"
#include "fenestra/commands.h"
#include "geometry/vector_math.h"
#include "misc/dstv_dialog.h"
#include "openapi/plugins/plugin_exports.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using model::store::Value_t;

namespace {

constexpr char dialog[] = "joint_101";

// Gives each test a new model with a column at the origin and one beam joined to it at a height of
// 3000 by a connection of type 101.
class ConnectionDialog : public testing::Test {
protected:
    ConnectionDialog() {
        system.NewModel();
        system.Run("acmd_create_column", "", {"pos#0:0:0"});
        column = Last(DB_PART);
        joint = Connect("6000:0:3000");
    }
    // The body of a destructor runs before the members are destroyed, so a running command is
    // ended while the System still exists.
    ~ConnectionDialog() override { das_sendmessage("INTERRUPT"); }

    // Gives the newest object of a type, so it must be called before another command creates one
    // of the same type.
    static int Last(int type) { return models().db_last_object_id(type); }
    // Adds a beam that starts on the column and connects the two, with the column picked first as
    // the main part. The new connection takes the values last applied in the dialog, which the
    // test of saved settings relies on.
    int Connect(const std::string& beamEnd) {
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:3000", "pos#" + beamEnd});
        const int beam = Last(DB_PART);
        dia_set_object_dialog_class("joint", 101);
        system.Run("acmd_create_joint", "", {"obj#" + std::to_string(column), "obj#" + std::to_string(beam)});
        return Last(DB_JOINT);
    }
    int DefineStub() {  // a custom connection of the column and the first beam
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:100", "pos#500:0:100"});
        selt_unselect_all();
        selt_select_object(SELT_ADD, Last(DB_PART), 0, SEL_PART);
        db_joint_c_tag custom;
        custom.name = "Stub";
        // A connection with a name of its own carries -1 here, as the plugin further down does.
        // Its dialog is found by the name, as Stub_1.
        custom.joint_no = -1;
        const int instance = models().DefineComponent(custom, column, Read(joint).secondaries, {});
        EXPECT_TRUE(instance && appl_create_custom_component_dialog("coJointUserJoint", "Stub", false));
        models().CommitChanges();
        return instance;
    }
    // Replaces the selection and fills the dialog from it. Of several connections the first one's
    // values are shown, so the order of the ids matters.
    static void Open(std::initializer_list<int> ids) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, SEL_JOINT);
        EXPECT_TRUE(dia_set_dialog_from_selection(""));
    }
    // Fetches a fresh copy each time, so a record read before a press doesn't show what the press
    // changed.
    static db_joint_c_tag Read(int id) {
        db_joint_c_tag record;
        EXPECT_TRUE(models().ReadObjectRecord(id, DB_JOINT, record));
        return record;
    }
    // Puts type, group, up vector and all component attributes into one text, so a single
    // comparison notices a change in any of them.
    static std::string Values(int id) {
        const db_joint_c_tag record = Read(id);
        std::ostringstream all;
        all << record.joint_no << ' ' << record.group << ' ' << record.up.x << ' ' << record.up.y << ' ' << record.up.z;
        for (const model::ComponentAttribute_s& one : models().GetComponentAttributes(id))
            std::visit([&](const auto& value) { all << '\n' << one.name << '=' << value; }, one.value);
        return all.str();
    }
    void Modify() { system.Press(dialog, "modify_button"); }
    // One press may switch all fields on first when only some were on, so a second may be needed.
    // The switch of tpl1 tells when they are off, and the limit of two keeps a failure from
    // looping forever.
    void DisableAll() {
        for (int press = 0; press < 2 && drive::Text(dialog, "tpl1_en") != "0"; ++press) system.Press(dialog, "on_off_button");
    }

    System system;
    int column = 0, joint = 0;
};

}  // namespace

TEST_F(ConnectionDialog, OnlyEnabledValuesReachTheSelectedConnectionsInOneStep) {
    const int other = Connect("0:6000:3000");
    Open({other});
    ASSERT_TRUE(drive::Type(dialog, "bpl1", "222"));
    Modify();

    Open({joint, other});
    EXPECT_EQ(diaGetObjectDialogName(joint, 0), dialog);
    EXPECT_EQ(drive::Text(dialog, "bpl1"), "") << "the first one is shown";
    // The shown bpl1 is empty and would otherwise overwrite the 222 of the other connection.
    // Typing into tpl1 then switches that field on again.
    DisableAll();
    ASSERT_TRUE(drive::Type(dialog, "tpl1", "20"));
    Modify();
    for (const int id : {joint, other}) EXPECT_EQ(Read(id).attributes.Get("tpl1"), Value_t(20.0));
    EXPECT_EQ(Read(other).attributes.Get("bpl1"), Value_t(222.0));

    // A single undo has to take the value from both connections, which shows that they were
    // changed in one step.
    ASSERT_TRUE(drive::RunAction("Undo"));
    for (const int id : {joint, other}) EXPECT_TRUE(od_is_unset(Read(id).attributes.Get("tpl1")));
}

TEST_F(ConnectionDialog, APluginIsShownInTheDialogThatItNames) {
    // Stands in for the managed side: the handler runs when the plugin manager is initialized and
    // registers one plugin. The guard must exist before that call.
    const dotnet::HandlerGuard manager("RunTestManager", [](const dotnet::Call_s&) {
        const plgPluginDescriptor_s descriptor{"Cleat", "cleat_dialog", "test.dll", 1, 0, 0};
        const plgPluginProperties_s properties{true, {1}};
        dotExportAddPlugin(&descriptor, &properties);
        return 0;
    });
    ASSERT_TRUE(InitPluginManager("Test", "RunTestManager"));
    // The dialog is built from the outside in. The attribute names no dialog, so it goes to the
    // object that was made just before it.
    od_find_or_create_object_dialog("cleat_dialog", ".cleat", "");
    od_create_object(1, "cleat_dialog", 0);
    od_create_attribute({.valueType = OD_STRING, .name = "comment"});
    // Turns the existing connection into one of the plugin, so that its dialog has to be looked up
    // by the plugin's name.
    db_joint_c_tag plugin = Read(joint);
    plugin.name = "Cleat";
    plugin.joint_no = -1;
    plugin.classFlags |= 0x100;
    ASSERT_TRUE(model::store::Db().Update(plugin));
    models().SetAttribute(joint, "comment", "check");

    EXPECT_TRUE(diaGetObjectDialogName(joint, 0).starts_with("cleat_dialog"));
    EXPECT_EQ(joint_get_selected_into_dialog(joint, 1), 1);
    EXPECT_EQ(od_find_attribute("comment")->dialog.text, "check");
    od_delete_object_dialog("cleat_dialog");
}

TEST_F(ConnectionDialog, GetThenModifyLeavesItAsItIs) {
    const std::string before = Values(joint);
    Open({joint});
    // The weld dialog is passed through as well, because values that are merely shown there
    // mustn't reach the record as changes either.
    system.Press(dialog, "welds");
    system.Press("joint_101_weld", "weld_apply_button");
    Modify();
    EXPECT_EQ(Values(joint), before);
}

TEST_F(ConnectionDialog, OneAngleKeepsTheDirectionOfEachConnection) {  // the end plate's own follows its beam
    const int first = DefineStub();
    db_joint_c_tag another = Read(first);
    const int other = models().InsertComponent(another, column, Read(Connect("0:6000:3000")).secondaries, {});
    models().CommitChanges();
    // The two get different directions, so a modification that copied the shown one to both would
    // be noticed.
    for (const auto& [id, direction] : {std::pair{first, "2"}, {other, "3"}}) {
        Open({id});
        ASSERT_TRUE(drive::Choose("Stub_1", "zsuunta", direction));
        system.Press("Stub_1", "modify_button");
    }
    Open({first, other});
    // Everything but the angle has to be off, or the direction of the first would be written to
    // the other too.
    for (int press = 0; press < 2 && drive::Text("Stub_1", "zang1_en") != "0"; ++press) system.Press("Stub_1", "on_off_button");
    ASSERT_TRUE(drive::Type("Stub_1", "zang1", "30"));
    system.Press("Stub_1", "modify_button");
    // The vectors are 1000 long: cos 30° gives 866.025 and sin 30° gives 500. The first lies 30
    // degrees from z towards x, the other 30 degrees from x towards y.
    EXPECT_LT(geometry::Distance(Read(first).up, {500, 0, 866.025}), 0.01);
    EXPECT_LT(geometry::Distance(Read(other).up, {866.025, 500, 0}), 0.01);
}

TEST_F(ConnectionDialog, ALockedOneTakesNothingUntilItIsUnlocked) {
    Open({joint});
    ASSERT_TRUE(drive::Choose(dialog, "OBJECT_LOCKED", "Yes"));
    Modify();
    ASSERT_TRUE(drive::Type(dialog, "tpl1", "20"));
    Modify();
    EXPECT_TRUE(od_is_unset(Read(joint).attributes.Get("tpl1")));
    EXPECT_FALSE(models().DeleteObject(joint));

    // The 20 still stands in its field, so the press that unlocks the connection also writes the
    // thickness.
    ASSERT_TRUE(drive::Choose(dialog, "OBJECT_LOCKED", "No"));
    Modify();
    EXPECT_EQ(Read(joint).attributes.Get("tpl1"), Value_t(20.0));
}

TEST_F(ConnectionDialog, AnotherTypeIsTakenOverOnlyWhenAsked) {
    db_joint_c_tag record = Read(joint);
    record.joint_no = 77;
    ASSERT_TRUE(models().db_update_Interface(record));
    selt_select_object(SELT_ADD, joint, 0, SEL_JOINT);
    // Opens the dialog of the given type over the selected connection. The mode decides whether
    // Modify may change the type too: "0" leaves the number alone, "1" takes it over where that is
    // possible.
    const auto modifyWith = [&](int number, const char* mode) {
        const std::string name = "joint_" + std::to_string(number);
        dia_set_object_dialog_class("joint", number);
        dia_open_object_dialog_by_name("joint");
        EXPECT_TRUE(drive::Choose(name, "name_enable", mode));
        system.Press(name, "modify_button");
        return Read(joint).joint_no;
    };
    EXPECT_EQ(modifyWith(101, "0"), 77);
    EXPECT_EQ(modifyWith(1101, "1"), 77) << "a connection can't become a detail";
    EXPECT_EQ(modifyWith(101, "1"), 101);
    EXPECT_EQ(Read(joint).name, "End plate");

    const int other = Connect("0:-6000:3000");
    record = Read(other);
    record.joint_no = 77;
    ASSERT_TRUE(models().db_update_Interface(record));
    // The first connection is still selected, so there are now two, and only this one is of
    // another type than the dialog.
    selt_select_object(SELT_ADD, other, 0, SEL_JOINT);
    constexpr int cancel = 3, onlyOfThisType = 2, all = 1;
    // The answer for all must come last: it turns the other connection into a 101, after which
    // there would be nothing left to ask. Each round has its own thickness, so a value from an
    // earlier one can't pass for the new one.
    for (const auto& [answer, thickness, number] : {std::tuple(cancel, 20, 77), {onlyOfThisType, 22, 77}, {all, 24, 101}}) {
        ASSERT_TRUE(drive::Type("joint_101", "tpl1", std::to_string(thickness)));
        system.Answer("1 of the 2 selected ones are of another type", answer);
        system.Press("joint_101", "modify_button");
        EXPECT_EQ(Read(joint).attributes.Get("tpl1") == Value_t(double(thickness)), answer != cancel) << answer;
        EXPECT_EQ(Read(other).joint_no, number) << answer;
    }
}

TEST_F(ConnectionDialog, SavedSettingsCoverTheWeldsAndServeNewConnections) {
    Open({joint});
    ASSERT_TRUE(drive::Type(dialog, "tpl1", "25"));
    system.Press(dialog, "welds");
    ASSERT_TRUE(drive::Type("joint_101_weld", "w1_size", "9"));
    system.Press("joint_101_weld", "weld_OK_button");
    ASSERT_TRUE(drive::Type(dialog, "saveas_file", "heavy"));
    system.Press(dialog, "saveas");
    EXPECT_TRUE(od_is_unset(Read(Connect("0:-6000:3000")).attributes.Get("tpl1"))) << "saved, but not applied";

    // The defaults are loaded and applied in between, or the 25 still standing in the field would
    // hide a settings file that isn't read.
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "< Defaults >"));
    system.Press(dialog, "load");
    system.Press(dialog, "apply_button");
    EXPECT_TRUE(od_is_unset(Read(Connect("0:6000:3000")).attributes.Get("tpl1")));

    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "heavy"));
    system.Press(dialog, "load");
    EXPECT_EQ(drive::Text(dialog, "saveas_file"), "heavy");
    system.Press(dialog, "apply_button");
    const db_joint_c_tag made = Read(Connect("-6000:0:3000"));
    EXPECT_EQ(made.attributes.Get("tpl1"), Value_t(25.0));
    // The weld size was typed in the other dialog but comes back with the same saved settings.
    EXPECT_EQ(made.attributes.Get("w1_size"), Value_t(9.0));

    // Applied values go into connections made later, so the defaults are put back at the end.
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "< Defaults >"));
    system.Press(dialog, "load");
    system.Press(dialog, "OK_button");
}

TEST_F(ConnectionDialog, BoltSizesFollowTheStandard) {
    Open({joint});
    EXPECT_EQ(drive::Text(dialog, "diameter"), "Default");
    ASSERT_TRUE(drive::Choose(dialog, "diameter", "24")) << "the sizes of the default standard";
    // The standard is chosen after the size, and the 24 has to survive the change of the list.
    ASSERT_TRUE(drive::Choose(dialog, "screwdin", "7990"));
    Modify();
    EXPECT_EQ(Read(joint).attributes.Get("diameter"), Value_t(24.0));
    EXPECT_EQ(Read(joint).attributes.Get("screwdin"), Value_t("7990"));
}

TEST_F(ConnectionDialog, EachPartHasItsOwnRestraints) {
    Open({joint});
    EXPECT_FALSE(drive::Choose(dialog, "ux_type", "2")) << "the main part is pinned";
    ASSERT_TRUE(drive::Choose(dialog, "restraints_sec", "1"));
    // The spring field takes nothing until the type below is set to 2, a spring.
    EXPECT_FALSE(drive::Type(dialog, "uz_spring", "5"));
    ASSERT_TRUE(drive::Choose(dialog, "uz_type", "2"));
    // Going back to the main part must not lose what was chosen for the secondary one: its 2 is
    // the middle digit of the 121 expected below.
    ASSERT_TRUE(drive::Choose(dialog, "restraints_sec", "0"));
    ASSERT_TRUE(drive::Choose(dialog, "restraint_comb", "1"));
    Modify();
    EXPECT_EQ(Read(joint).attributes.Get("uz_type"), Value_t(121));
    EXPECT_EQ(Read(joint).attributes.Get("rx_type"), Value_t(11)) << "a digit for each part, 0 for the main one";
    EXPECT_EQ(Read(joint).attributes.Get("restraint_comb"), Value_t(144));

    // Saved while the secondary part is shown; loading returns to the main part, and the field
    // must then show that part's digit.
    ASSERT_TRUE(drive::Choose(dialog, "restraints_sec", "1"));
    ASSERT_TRUE(drive::Type(dialog, "saveas_file", "held"));
    system.Press(dialog, "saveas");
    system.Press(dialog, "load");
    EXPECT_EQ(drive::Text(dialog, "restraints_sec"), "Main part");
    EXPECT_EQ(drive::Text(dialog, "uz_type"), "Fixed") << "of the secondary part it is a spring";
}

TEST_F(ConnectionDialog, ItsToolButtonStartsTheCommandAndOpensTheDialog) {
    ASSERT_TRUE(drive::DoubleClickToolButton("qz_joint_icon_menu1", "Detail 1101"));
    EXPECT_NE(drive::Dump("joint_1101"), "");
    ASSERT_TRUE(drive::PressToolButton("qz_joint_icon_menu1", "qz_change_forw_joint_icon")) << "the only page stays";
    ASSERT_TRUE(drive::PressToolButton("qz_joint_icon_menu1", "Joint 101"));
    EXPECT_EQ(dia_get_object_dialog_handle("joint"), 101);
}

TEST(ConnectionValues, LiveWhereTheirNamesSay) {
    System system;
    system.NewModel();
    db_joint_c_tag record;
    // Writes a value to the record and reads it back. The returned place is 1 for a value kept
    // under its own name, 0 for one kept elsewhere, such as a part of a composed number, and -1
    // for a name that nobody knows.
    const auto roundTrip = [&](const char* name, const Value_t& given, int expectedPlace) {
        // Takes the kind from the position in the variant, so the order of the kinds must match
        // that of the variant's types.
        const auto kind = od_kind_e(given.index());
        od_value_s value, back;
        value.Set(kind, given);
        EXPECT_EQ(joint_dialog_attr_to_db_attr(name, record, kind, value), expectedPlace) << name;
        joint_db_attr_to_dialog_attr(name, record, kind, back);
        return back.Get(kind);
    };
    joint_remember_composed_values(record);
    EXPECT_EQ(roundTrip("tpl1", 12, 1), Value_t(12)) << "an integer field may show a double";
    EXPECT_EQ(roundTrip("prof", "   ", 1), Value_t(""));
    // Thirty characters go in and 21 come back, so a text that is too long is cut and not refused.
    EXPECT_EQ(roundTrip("joint_code", std::string(30, 'c'), 0), Value_t(std::string(21, 'c')));
    EXPECT_EQ(roundTrip("wash22", 1, 0), Value_t(1));
    EXPECT_EQ(roundTrip("bolt_or_hole2", 0, 0), Value_t(0));
    // Both fields above share this one number, so writing the second must keep what the first has
    // set.
    EXPECT_EQ(record.attributes.Get("screw_structure2"), Value_t(0b101)) << "only a hole, and the second washer";
    EXPECT_EQ(roundTrip("unheard_of", 3, -1), Value_t(OD_UNSET_INTEGER));

    // Empties the log, so the comparison sees only the two messages of the next call, one for each
    // direction.
    system.TakeLog();
    roundTrip("cut", 1.5, 1);
    EXPECT_EQ(system.TakeLog(), "illegal value type (int_to_db) 'cut'\nillegal value type (int_from_db)'cut'\n");
    EXPECT_TRUE(od_is_unset(record.attributes.Get("cut")));

    for (int code = 1; code <= 6; ++code) {
        // The angles differ in size and sign, so exchanging them or losing a sign on the way there
        // and back would be noticed.
        const jointUpDirection_s back = joint_up_direction(*joint_up_vector({code, 20, -35}));
        EXPECT_EQ(back.code, code);
        EXPECT_NEAR(back.angle1, 20, 1e-9);
        EXPECT_NEAR(back.angle2, -35, 1e-9);
    }
}

TEST_F(ConnectionDialog, AStandardTypeFillsPlateAndBolts) {
    std::vector<std::string> type(28, "0");  // cut short
    // Noted beforehand, because the empty column below must leave this value as it is.
    const Value_t washersAndNuts = Read(joint).attributes.Get("screw_structure");
    type[14].clear();  // a list without this column
    type[5] = "'S235JR'";
    type[15] = "3";
    type[16] = "4";
    type[20] = "15";
    type[22] = "70";
    type[23] = "80";
    type[26] = "90";
    type[27] = "60";
    Open({joint});
    ASSERT_TRUE(od_dstv_attr_to_dial_attr(type));
    // Brings the values from the dialog class into the open fields, from which Modify takes them.
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    Modify();
    const AttributeBlock_c values = Read(joint).attributes;
    EXPECT_EQ(values.Get("mat"), Value_t("S235JR"));
    EXPECT_EQ(values.Get("tpl1"), Value_t(15.0));
    EXPECT_EQ(values.Get("lbd"), Value_t("70.0 80.0"));
    // Column 27 gives the first and the last distance and column 26 the one between them. The
    // quotes around the material and the order of the columns are thus both checked.
    EXPECT_EQ(values.Get("lwd"), Value_t("60.0 90.0 60.0"));
    EXPECT_EQ(values.Get("screw_structure"), washersAndNuts);

    type[14] = "20";
    ASSERT_TRUE(od_dstv_attr_to_dial_attr(type));
    od_set_dialog_fieldvalues_by_class(1, od_current_object_dialog());
    Modify();
    EXPECT_EQ(Read(joint).attributes.Get("screw_structure"), Value_t(20));
}

TEST_F(ConnectionDialog, AStandardTypeIsChosenFromItsList) {
    // The line with the asterisk names the columns and isn't a choice, so row 1 is IH1. Its value
    // 17 under DP becomes the plate thickness.
    std::ofstream(system / "dstv.lis") << "*IH ST PR HP BP DP NV NH\nIH1 DSTV IPE300 300 150 17 2 2\n";
    optOptions_c::Get().SetString("QZ_INP", system / "");
    Open({joint});
    dia_show_dstv_dialog(dialog);
    EXPECT_TRUE(drive::SelectRows("Dstv joint attributes", "dstv_list", {1}));
    system.Press("Dstv joint attributes", "ok");
    EXPECT_EQ(drive::Dump("Dstv joint attributes"), "");
    // Only two characters are compared, so the number of decimals shown doesn't matter.
    EXPECT_EQ(drive::Text(dialog, "tpl1").substr(0, 2), "17");
    // The option isn't part of the model, so it is set back to keep the directory of this test out
    // of later ones.
    optOptions_c::Get().ResetToDefault("QZ_INP");
}

TEST_F(ConnectionDialog, ACustomComponentKeepsItsValuesAsAttributesAndGoesWithItsInstances) {
    const int instance = DefineStub();

    // The instance comes first, so its dialog opens. The ordinary connection is selected too, but
    // its group must stay at 99.
    Open({instance, joint});
    ASSERT_TRUE(drive::Type("Stub_1", "analysis_offset_x", "12"));
    ASSERT_TRUE(drive::Type("Stub_1", "group_no", "4"));
    system.Press("Stub_1", "modify_button");
    std::string offset;
    EXPECT_TRUE(models().GetAttribute(instance, "analysis_offset_x", offset) && offset.starts_with("12")) << offset;
    EXPECT_EQ(Read(instance).group, 4);
    EXPECT_EQ(Read(joint).group, 99);

    // One locked instance is enough to keep the whole definition. After unlocking, the deletion
    // takes the instance, the definition and the dialog together.
    models().SetAttribute(instance, "OBJECT_LOCKED", 1);
    EXPECT_EQ(dia_delete_user_joint("Stub"), 0);
    models().RemoveAttribute(instance, "OBJECT_LOCKED");
    EXPECT_EQ(dia_delete_user_joint("Stub"), 1);
    EXPECT_FALSE(models().dbGetObjectType(instance) || models().FindDefinition("Stub") || od_object_dialog_exists("Stub"));
}

TEST_F(ConnectionDialog, AnAssemblyKeepsASeriesOfItsOwnUntilItIsEmptied) {
    const int id = models().GetAssemblyOf(column);
    const auto series = [=] {
        db_assembly_s assembly;
        models().ReadObjectRecord(id, DB_ASSEMBLY, assembly);
        return assembly.series.prefix + std::to_string(assembly.series.start);
    };
    const std::string usual = series();
    const auto modify = [&](const char* prefix, const char* start) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, id, 0, SEL_ASSEMBLY);
        EXPECT_TRUE(dia_set_dialog_from_selection(""));
        EXPECT_TRUE(drive::Type("steelassembly_1", "AssemblyPrefix", prefix) &&
                    drive::Type("steelassembly_1", "AssemblyStartNumber", start));
        system.Press("steelassembly_1", "modify_button");
    };
    modify("K", "50");
    db_part_s part;
    ASSERT_TRUE(models().ReadObjectRecord(column, DB_PART, part));
    // A new name would normally let the usual series apply again, but the assembly's own K50 must
    // outlast it.
    part.name = "POST";
    models().db_update_Interface(part);
    EXPECT_EQ(series(), "K50");
    // Empty fields give up the assembly's own series, so the usual one returns.
    modify("", "");
    EXPECT_EQ(series(), usual);
}

TEST_F(ConnectionDialog, AMacroTakesOnlyTheValuesOfItsOwnDialog) {
    // Builds the dialog for number 4711 by hand. The object must be current before its settings
    // are made and the dialog is built, since those calls aren't told which object they work on.
    od_select_object_dialog("macro");
    od_make_object_current(od_create_object(4711, "Ladder", 0));
    inp_set_usual_class_settings();
    od_current_object()->iconMenuNumber = 1;
    inp_build_class_dialog({.kind = INP_POSITIONED_DIALOG});
    const auto insert = [](int number) {
        db_macro_c_tag macro;
        macro.joint_no = number;
        macro.points = {{0, 0, 0}};
        const int id = models().InsertMacro(macro, {}, nullptr);
        models().SetAttribute(id, "AtDepthValue", 7.0);
        selt_select_object(SELT_ADD, id, 0, SEL_MACRO);
        return id;
    };
    // Each insertion adds its macro to the selection, so the clearing has to come before both. The
    // ladder is inserted first and its dialog is the one that opens.
    selt_unselect_all();
    const int ladder = insert(4711), other = insert(4712);
    ASSERT_TRUE(dia_set_dialog_from_selection(""));
    EXPECT_EQ(drive::Text("macro_4711", "AtDepthValue"), "7.00");
    ASSERT_TRUE(drive::Type("macro_4711", "AtDepthValue", "") && drive::Type("macro_4711", "OnPlaneValue", "30"));
    system.Press("macro_4711", "modify_button");
    double value = 0;
    EXPECT_TRUE(models().GetAttribute(ladder, "OnPlaneValue", value) && value == 30);
    EXPECT_TRUE(models().GetAttribute(ladder, "AtDepthValue", value) && value == 7) << "an empty position field changes nothing";
    // The second macro is selected as well but has the number 4712, so values from the dialog of
    // 4711 must not reach it.
    EXPECT_FALSE(models().GetAttribute(other, "OnPlaneValue", value));

    dia_show_macro_list();
    EXPECT_NE(drive::Dump("qz_macro_list").find("Ladder"), std::string::npos);
    std::string chosen;
    // The third argument is the preselected name, so pressing choose at once hands it to the
    // callback.
    diaShowChoiceList("albl_attribute_file_list", {"light", "heavy"}, "heavy", [&](const std::string& name) { chosen = name; });
    system.Press("choice_list", "choose");
    EXPECT_EQ(chosen, "heavy");
}
