/*
 * The tests type, press and drag in dialogs built from a description, and judge the dialog objects
 * by what these append to one shared trace string. The fixture loads the description, registers a
 * factory for it with the process's manager and shows the dialog, so each of its tests starts with
 * an open Beam_c and an empty trace. Kit callbacks named in the description lead to the virtual
 * methods of that object, which note their arguments and answer yes or no. Those answers decide
 * whether a dialog closes, a command is repeated or a search stops. The last two tests need no
 * such object.
 */
#include "dialogs/framework/dialog_manager.h"

#include <set>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "dialogs/described.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_callbacks.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

struct test_beam_t {
    char name[16] = "BEAM";
    double length = 6000;
    int32_t length_en = 0;
};
DA_RECORD(test_beam_t);
constexpr da_field_t fields[] = {
    DA_FIELD(test_beam_t, "name", name), DA_FIELD(test_beam_t, "length", length), DA_FIELD(test_beam_t, "length_en", length_en), {}};
DA_DIALOG(test_beam, fields);

std::string trace;
// Reading also empties the trace, so each expectation covers just what happened since the previous
// call.
std::string heard() { return std::exchange(trace, ""); }

class Beam_c : public diaCommonDialog_ci {
public:
    // Display gets the address of values in the constructor body, when the member already holds
    // its defaults: BEAM, 6000 and 0.
    Beam_c(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) { Display(&values); }
    ~Beam_c() override { trace += "end;"; }

    bool Apply() override {
        trace += values.name + (' ' + std::to_string(int(values.length))) + ';';
        // A length of 0 is the refusal the tests use: Ok passes it on and the dialog has to stay
        // open.
        return values.length > 0;
    }
    bool Ok() override { return Apply(); }
    bool SetAllEnables(const int* state) override { return diaSetFieldValue("length_en", state); }
    bool GetFromObject(const int* id) override {
        asked.push_back(*id);
        // Accepts the second object it is asked about, so a search that goes on too long shows up
        // as a third id in asked.
        return asked.size() == 2;
    }
    bool OnTableInput(const DString_c&, const DString_c&, const DString_c& typed) override {
        trace += typed + ";";
        return true;
    }
    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        trace += command + "=" + value + ";";
        // Refusing COMMAND_APPLY makes the caller send it again without a value, which then
        // arrives at Apply and adds BEAM to the trace.
        return command != "COMMAND_APPLY";
    }
    bool OnCommand(const DString_c& command) override {
        if (command != "RENEW") return diaCommonDialog_ci::OnCommand(command);
        // The object closes itself here and still reads m_Name below. That works only while its
        // deletion is put off until the command has returned, which is why the trace must have
        // "still" before "end".
        diaCloseDialogByName(m_Name);
        diaShowDialogByName(m_Name);
        trace += "still " + m_Name + ";";
        return true;
    }

    test_beam_t values;
    std::vector<int> asked;
};

class DialogObjects : public testing::Test {
protected:
    DialogObjects() {
        // Each callback stands for one way into Beam_c: a change of name and a dragged scale
        // arrive at OnCommandValue, keys in the table at OnTableInput, get at GetFromObject and
        // toggle at SetAllEnables. The length field names length_en as the box to tick when
        // something is typed.
        describe(system, R"(dialog test_beam STRUCT test_beam_t {
            text name TYPE char LENGTH 15 CALLBACK diaCommonValueChangedCallback CALLBACKPARAMETER COMMAND_APPLY
            checkbutton length_en
            text length TYPE double FORMATCALLBACK diaInputLengthFormatCB CALLBACK diaEnableOnCB CALLBACKPARAMETER length_en
            scale transparency DRAGCALLBACK diaCommonScaleDraggedCallback
            table sizes KEYCALLBACK diaCommonTableKeyboardCallback { column size }
            pushbutton ok CLASS OK CALLBACK diaOkBCB; pushbutton apply CLASS APPLY CALLBACK diaApplyBCB
            pushbutton get CALLBACK diaGetBCB; pushbutton toggle CALLBACK diaToggleEnablesBCB
            pushbutton cancel CLASS CANCEL CALLBACK diaCancelBCB
        })");
        // The factory goes by the name of the definition, not of the dialog, so a dialog called
        // "second" can be made from it too.
        manager.RegisterFactory("test_beam",
                                [](const std::string& name, const DString_c& definition) { return new Beam_c(name, definition); });
        // EXPECT is used because a fatal assertion returns from its function, which a constructor
        // does not allow.
        EXPECT_TRUE(diaShowDialogByName("test_beam"));
        // The trace is global, so this also drops what the end of an earlier test's dialog may
        // have added.
        heard();
    }

    System system;
    diaDialogManager_c& manager = *diaGetDialogManager();
};

}  // namespace

TEST_F(DialogObjects, OkClosesOnlyWhatWasAccepted) {
    drive::Type("test_beam", "length", "0");
    system.Press("test_beam", "ok");
    // There is no "end;" here: Apply returned false for 0, so the object is still alive.
    EXPECT_EQ(heard(), "BEAM 0;");
    EXPECT_EQ(drive::Text("test_beam", "length_en"), "1") << "typing has ticked it";

    drive::Type("test_beam", "length", "2500");
    EXPECT_TRUE(diaShowDialogByName("test_beam")) << "raises it, with what was typed";
    system.Press("test_beam", "ok");
    // 2500 rather than the default 6000 shows that the second showing kept the same object and its
    // values.
    EXPECT_EQ(heard(), "BEAM 2500;end;");
    // The manager's object and the kit's frame are separate things, and closing has to remove
    // both.
    EXPECT_FALSE(manager.IsDialogOpen("test_beam") || diaIsDialogDisplayed("test_beam"));

    diaShowDialogByName("test_beam");
    drive::CloseFrame("test_beam");
    EXPECT_EQ(heard(), "end;") << "the close box applies nothing";
    EXPECT_FALSE(manager.IsDialogOpen("test_beam") || diaIsDialogDisplayed("test_beam"));
}

TEST_F(DialogObjects, CommandsReachTheirOwnDialogAndLeaveTheCurrentOne) {
    ASSERT_TRUE(manager.ShowDialog("second", "test_beam")) << "by the factory of its definition";
    diaSetCurrentDialog("test_beam");
    // The toggle state is global too; starting from 0 makes the next toggle switch on whatever ran
    // before.
    dia_enable_toggle_state = 0;
    EXPECT_TRUE(manager.SendCommand("second", "COMMAND_TOGGLE_ENABLES"));
    // The two texts are joined: "1" from second, which got the command, and "0" from test_beam,
    // which must not notice it.
    EXPECT_EQ(drive::Text("second", "length_en") + drive::Text("test_beam", "length_en"), "10");
    EXPECT_STREQ(dad_getcurrentdialog(), "test_beam");
    EXPECT_STREQ(daf_getcurrentframe(), "second") << "Esc and zoom keys go to where the user is, not to where a command went";

    daf_hideframe("second");
    // A hidden dialog takes no commands. The single "BEAM 6000;" below confirms that this one
    // never came to Apply, and that hiding and showing again did not end the object.
    EXPECT_FALSE(manager.SendCommand("second", "COMMAND_APPLY"));
    manager.ShowDialog("second", "test_beam");
    EXPECT_TRUE(manager.SendCommand("second", "COMMAND_APPLY"));
    EXPECT_EQ(heard(), "BEAM 6000;");
    EXPECT_FALSE(manager.SendCommand("second", "COMMAND_MODIFY")) << "it can't";
}

TEST_F(DialogObjects, FieldsReportToTheObject) {
    drive::Type("test_beam", "name", "GIRDER");
    EXPECT_TRUE(heard().starts_with("COMMAND_APPLY=name;BEAM")) << "refused with a value, the command comes once more without";
    drive::DragScale("test_beam", "transparency", 40);
    EXPECT_EQ(heard(), "transparency=40;");

    diaSelectDialogField("test_beam:sizes");
    for (const int key : {'H', 'E', 'E'}) {
        drive::Key(key, true);
        drive::Key(key, false);
    }
    // Letters add up to a longer text, but the same letter twice running starts anew: H, then HE,
    // then E alone.
    EXPECT_EQ(heard(), "H;HE;E;");
    constexpr int signs = 256;  // before what is no letter and no digit
    // The underscore is sent as 256 + 95 = 351, while the space goes without the offset. Both
    // extend the text begun by the E.
    for (const int key : {int('E'), signs + '_', int(' ')}) {
        drive::Key(key, true);
        drive::Key(key, false);
    }
    EXPECT_EQ(heard(), "E;E_;E_ ;");
}

TEST_F(DialogObjects, GetStopsAtTheFirstObjectThatFits) {
    system.NewModel();
    for (const char* place : {"pos#0:0:0", "pos#6000:0:0", "pos#12000:0:0"}) system.Run("acmd_create_column", "", {place});
    selt_select_all_parts();
    std::vector<int> selected = selt_get_selected_ids();
    ASSERT_EQ(selected.size(), 3u);
    system.Press("test_beam", "get");
    // Of three columns the second is accepted, so asked must hold the first two ids in the order
    // of the selection.
    selected.pop_back();
    EXPECT_EQ(static_cast<Beam_c*>(manager.FindDialog("test_beam"))->asked, selected);
}

TEST_F(DialogObjects, ModifyClosesTheStepToUndo) {
    struct Modifying_c : diaCommonDialog_ci {
        Modifying_c() : diaCommonDialog_ci("modifying", "test_beam") {}
        // COMMAND_MODIFY is refused unless this returns true; Beam_c leaves it alone and so can't
        // modify.
        bool CanModify() override { return true; }
    } dialog;
    system.NewModel();
    const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    db_joint_c_tag connection;
    // The insert leaves a change uncommitted. The command has to commit it, so that the test's own
    // Commit finds nothing to do and returns false.
    records->Insert(connection);
    EXPECT_TRUE(dialog.OnCommand("COMMAND_MODIFY"));
    EXPECT_FALSE(records->Commit()) << "nothing is left open";
}

TEST_F(DialogObjects, MayCloseThemselvesInsideACommand) {
    EXPECT_TRUE(manager.SendCommand("test_beam", "RENEW"));
    EXPECT_EQ(heard(), "still test_beam;end;");
    EXPECT_TRUE(manager.IsDialogDisplayed("test_beam")) << "the end of the old object must not take its successor's dialog";
}

TEST_F(DialogObjects, ComeBackAfterTheirKitDialogWasDeleted) {
    // Deletes the dialog beneath the manager's object, so showing it by name must build it again
    // rather than try to raise it.
    dad_deletedialog("test_beam");
    EXPECT_TRUE(diaShowDialogByName("test_beam"));
    EXPECT_TRUE(diaIsDialogDisplayed("test_beam"));
}

TEST_F(DialogObjects, TheProfileDialogHearsThatItsDefinitionsAreClosed) {
    struct Profiles_c : Beam_c {
        using Beam_c::Beam_c;
        bool OnCommand(const DString_c& command) override {
            // No separator is added and the base class is not called, so the trace holds the bare
            // command.
            trace += command;
            return true;
        }
    };
    // A manager of its own knows none of the fixture's factories, so the class for test_beam has
    // to be registered again.
    diaDialogManager_c own;
    own.RegisterFactory("test_beam", [](const std::string& name, const DString_c& definition) { return new Profiles_c(name, definition); });
    own.ShowDialog("diaModifyProfileDialog", "test_beam");
    // The definitions dialog is not open, hence false, yet the profile dialog must still be told
    // to update.
    EXPECT_FALSE(own.CloseDialog("diaProfilePropertyDefinitions"));
    EXPECT_EQ(heard(), "UPDATE_PROFILE_ITEM");
    EXPECT_FALSE(own.ShowDialogByName("unknown"));
}

TEST(DialogFactories, EachNameHasOneClass) {
    // DIALOG keeps just the name of each entry and drops the class, so the list can be included
    // without the dialog classes being declared.
    const std::vector<std::string> names{
#define DIALOG(name, class) name,
#include "dialogs/framework/dialog_factories.inc"
#undef DIALOG
    };
    // This count has to be changed along with the list when a dialog is added or removed.
    EXPECT_EQ(names.size(), 133u);
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), names.size()) << "the later one would take the place of the earlier";
}

TEST(InstallPrompt, ShowsTheAddressOnlyWhenAskedTo) {
    System system;
    diaAskInstallFromDepotra("Tool", "albl_Warning", "https://example.org/tool", true);
    EXPECT_EQ(drive::Text("dia_ask_install_from_depotra", "ButtonDepotra"), "https://example.org/tool");
    diaAskInstallFromDepotra("Tool", "albl_Warning", "", true);
    EXPECT_EQ(drive::Text("dia_ask_install_from_depotra", "ButtonDepotra"), "https://depotra.example/");
}
