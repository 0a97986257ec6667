/*
 * Runs the object dialog engine through a small dialog that the fixture defines in code and
 * deletes again. The tests type into the displayed dialog, write its values to parts of a new
 * model, and compare the stored attributes, the applied values and the files. The od_ calls work
 * on a current dialog, object and attribute instead of taking them as arguments, so the order of
 * calls matters: creating or selecting something decides what the next call is about. A value
 * passes from the typed field to the applied value, to an attribute of the part or to an attribute
 * file.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/attributes/attribute_files.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/buttons.h"
#include "dialogs/object/engine/definitions.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/field_values.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/object/engine/unit_kinds.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/user_attribute_values.h"
#include "dialogs/object/user_attributes.h"
#include "fundora/file.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;
using model::store::Value_t;

namespace {

// A dialog for parts, by its name, that no shipped definition touches.
constexpr char name[] = "beam_sample", dialog[] = "beam_sample_1";

// Every test starts with a new model and the same definition: a text, a distance, a number, two
// menus, a page and an OK button. Opening the dialog is left to the tests, because some of them
// change the definition first or check that nothing is built yet.
class ObjectDialog : public testing::Test {
protected:
    // The tab and the default text length are settings for the attributes created after them. That
    // is why they are set before the fields, and why both are set anew at the end.
    ObjectDialog() {
        system.NewModel();
        od_find_or_create_object_dialog(name, ".", "");
        od_create_object(1, name, 0);
        od_set_new_attribute_tab(1);
        od_set_default_text_length(79);
        Add(OD_STRING, OD_UNIT_TEXT, "note");
        Add(OD_FLOAT, OD_UNIT_DISTANCE, "gap");
        Add(OD_INTEGER, OD_UNIT_NUMBER, "count");
        for (const char* menu : {"side", "OBJECT_LOCKED"}) {
            Add(OD_OPTION, OD_UNIT_NOTHING, menu);
            // The options go to the attribute that Add has just made current. The value -1 with an
            // empty label stands for no choice, which keeps it apart from 0, the stored value of
            // "No".
            od_set_attribute_options(**od_current_attribute(), {.values = {-1, 0, 1}, .labels = {"", "No", "Yes"}, .currentValue = -1});
        }
        od_create_attribute({.valueType = OD_TAB_PAGE, .name = "tab1", .label = "Page", .width = 500, .height = 200});
        od_set_new_attribute_tab(OD_ROW_BELOW);
        od_create_attribute({.valueType = OD_PUSHBUTTON, .name = "ok", .label = "OK"});
        od_set_field_callback(da_bind<od_main_ok_cb>, "");
        // Back to the first tab, so that fields which a test adds later land beside the others and
        // not in the row of the OK button.
        od_set_new_attribute_tab(1);
        od_set_default_text_length(0);
    }
    // The definition outlives the model. If it stayed, the next constructor would find it again,
    // and its fields would be refused because their names are taken.
    ~ObjectDialog() override { od_delete_object_dialog(name); }

    // Places each field 30 below the one before: y starts at 30, so "note" is at 60, "gap" at 90
    // and "count" at 120. The tick beside a field takes the field's name with "_en" appended.
    void Add(od_value_type_e type, od_unit_kind_e kind, const std::string& field) {
        od_create_attribute({type, kind, 1, field, field, 130, true, field + "_en", 270, y += 30, 108, 24});
        // Menus and floats start from the unset integer as well; only texts have an empty string
        // for no value.
        od_set_attribute_value(type == OD_STRING ? Value_t("") : Value_t(OD_UNSET_INTEGER));
        od_set_attribute_formatter_by_unit_kind(type, kind);
    }
    // Creates a column at 1000 times the number of parts there are, so the first stands at 0 and
    // the second at 1000. The newest part is taken from the end of the id list. It becomes the
    // only selected object, and the dialog is made current for the od_ calls that follow.
    int SelectNewPart() {
        system.Run("acmd_create_column", "",
                   {"pos#" + std::to_string(1000 * productmodel::Structural().ObjectIds(DB_PART).size()) + ":0:0"});
        const int part = productmodel::Structural().ObjectIds(DB_PART).back();
        selt_unselect_all();
        selt_select_object(SELT_ADD, part, 0, SEL_PART);
        EXPECT_EQ(dia_open_object_dialog_by_name(name), 1);
        od_select_object_dialog(name);
        return part;
    }
    static void Get() { od_update_user_attribute_dialog(name); }
    // Writes to whatever is selected at the moment, then commits, so that each call is finished
    // before Stored reads the result.
    static void Modify() {
        uda_modify_objects_with_dialog(name, selt_get_selected_ids());
        models().CommitChanges();
    }
    // Joins the attributes in the order in which the model returns them, with a space after each.
    // Expected strings therefore end in a space too.
    static std::string Stored(int id) {
        std::string all;
        for (const model::AttributeRow_s& row : models().GetAttributes(id)) all += row.name + '=' + row.text + ' ';
        return all;
    }

    System system;
    int y = 30;
};

}  // namespace

// Object 1 uses the name of the dialog as its file extension, while object 12 uses its number.
// Creating object 12 also makes it current, which is why object 1 has to be selected before the
// second extension is read. A kit name such as "beam_sample_12_bolt" then leads back to object 12.
TEST_F(ObjectDialog, NamesLeadToKitDialogsAndBack) {
    od_create_object(12, "Second", 0);
    EXPECT_EQ(od_sub_dialog_kit_name(3, 12), "beam_sample_12_weld");
    EXPECT_EQ(od_get_attribute_file_extension(), ".12");
    od_select_object(1);
    EXPECT_EQ(od_get_attribute_file_extension(), ".beam_sample");
    EXPECT_TRUE(od_select_class_of_kit_dialog("beam_sample_12_bolt"));
    EXPECT_EQ(od_get_current_object_index(), 12);

    // Names are matched with and without a number behind them. An unknown name counts as a joint
    // with "_1" but has no type with "_2".
    const std::pair<const char*, int> types[] = {{"beamortho", DB_PART},      {"rebar_splice_attr", DB_REBAR_SPLICE},
                                                 {"rebar_bending", DB_REBAR}, {"grid_plane", DB_PLANE},
                                                 {"xyz_1", DB_JOINT},         {"xyz_2", 0}};
    for (const auto& [objectDialog, type] : types) EXPECT_EQ(get_object_type_by_name(objectDialog), type) << objectDialog;
}

TEST_F(ObjectDialog, IsBuiltWhenFirstShownAndAgainAfterARedefinition) {
    EXPECT_EQ(od_create_attribute({.valueType = OD_FLOAT, .name = "gap"}), 0) << "the name is taken";
    EXPECT_EQ(od_created_kit_dialog(dialog), -1);
    ASSERT_EQ(dia_open_object_dialog_by_name(name), 1);
    const auto place = [](const char* object) {
        int x = 0, y = 0, width = 0;
        dao_getattributes(diaFindKitObject(od_created_kit_dialog(dialog), object), {{"X", &x}, {"Y", &y}, {"WIDTH", &width}});
        return std::array{x, y, width};
    };
    // The definition has 270, 60 and 108 for this field, and the kit object gets 200, 50 and 80,
    // as the two use different units of length across and down.
    EXPECT_EQ(place("note"), (std::array{200, 50, 80}));
    EXPECT_EQ(place("note_lb"), (std::array{103, 52, 78}));
    EXPECT_EQ(place("note_en"), (std::array{182, 50, 17}));

    // Turns the text field into a menu while the dialog is displayed. The next opening has to
    // rebuild the kit dialog, or there would be no entry "b" to choose; its value is 7, which OK
    // then applies.
    ASSERT_TRUE(od_redefine_attribute("note", name, {"Note", OD_OPTION, OD_UNIT_NOTHING, 0, 0, {.values = {5, 7}, .labels = {"a", "b"}}}));
    ASSERT_EQ(dia_open_object_dialog_by_name(name), 1);
    ASSERT_TRUE(drive::Choose(dialog, "note", "b"));
    system.Press(dialog, "ok");
    EXPECT_FALSE(diaIsDialogDisplayed(dialog));
    EXPECT_EQ(od_find_attribute("note")->applied.integer, 7);
}

TEST_F(ObjectDialog, WritesWhatIsEnabledAndRemovesWhatIsEmptied) {
    const int part = SelectNewPart();
    od_main_on_off_cb(dialog);
    drive::Type(dialog, "gap", "12.5");
    drive::Choose(dialog, "side", "No");
    drive::Type(dialog, "count", "3");
    drive::SetCheck(dialog, "count_en", false);
    Modify();
    // "No" is stored as 0, a real value. The number was typed but its tick is off, so it leaves no
    // attribute.
    EXPECT_EQ(Stored(part), "gap=12.5 side=0 ");

    Get();
    EXPECT_EQ(drive::Text(dialog, "count"), "");
    drive::Type(dialog, "gap", "");
    // With its tick on, "side" is written again as 0, while the emptied "gap" loses its attribute.
    drive::SetCheck(dialog, "side_en", true);
    Modify();
    EXPECT_EQ(Stored(part), "side=0 ");
}

TEST_F(ObjectDialog, LeavesStoredValuesOfAnotherTypeAlone) {
    const int part = SelectNewPart();
    // Each value is at odds with its field: a number for a text, a word for a distance, a text
    // with decimals for an integer, and 9 for a menu that has -1, 0 and 1. The dialog shows what
    // it can, such as 12 for "12.7", but Modify must not write such a conversion back.
    const std::pair<const char*, Value_t> values[] = {{"note", 2.5}, {"gap", "abc"}, {"count", "12.7"}, {"side", 9}};
    for (const auto& [attribute, value] : values) models().SetAttribute(part, attribute, value);
    const std::string before = Stored(part);
    Get();
    EXPECT_EQ(drive::Text(dialog, "note") + ' ' + drive::Text(dialog, "count"), "2.500 12");
    Modify();
    EXPECT_EQ(Stored(part), before);
}

// The lock and the note change in one Modify. When locking, the note has to be written before the
// lock, or the part would refuse it. When unlocking, the lock has to go first for the same reason.
TEST_F(ObjectDialog, ALockClosesLastAndOpensFirst) {
    const int part = SelectNewPart();
    drive::Type(dialog, "note", "one");
    drive::Choose(dialog, "OBJECT_LOCKED", "Yes");
    Modify();
    EXPECT_EQ(Stored(part), "OBJECT_LOCKED=1 note=one ");

    od_set_dialog_value_by_name("note", "two");
    EXPECT_EQ(ModifyObjectFromDialog(1, part, 0, 4), 0) << "not stored";
    // Takes away what the refused attempt left on record before the next one is made.
    productmodel::TakeRefused();
    od_set_dialog_value_by_name("OBJECT_LOCKED", 0);
    EXPECT_EQ(ModifyObjectFromDialog(1, part, 0, 4), 1);
    EXPECT_EQ(Stored(part), "OBJECT_LOCKED=0 note=two ");
}

// The new field has the same type and unit as "note", so only its name "mat" marks it as a
// material. Both ways out of the dialog, to the model and to the applied values, must fail for
// "cheese", and the applied material stays the one from the first round.
TEST_F(ObjectDialog, AMaterialThatTheCatalogLacksGoesNowhere) {
    Add(OD_STRING, OD_UNIT_TEXT, "mat");
    od_set_toggles_to_applied_and_dial_attr(1, 1);
    for (const auto& [material, kept] : {std::pair("S235JR", "S235JR"), std::pair("cheese", "")}) {
        od_set_dialog_value_by_name("mat", material);
        std::string written;
        const auto write = [&](const std::string& field, od_kind_e, const od_value_s& value, const std::string&) {
            if (field == "mat") written = value.text;
        };
        // The first character of kept is tested: it is the terminating zero for the empty string,
        // so the calls are expected to return false there.
        EXPECT_EQ(od_dial_attr_to_db_attr(1, write, true), *kept != 0);
        EXPECT_EQ(od_dial_attr_to_applied_attr(1, od_current_object_dialog()), *kept != 0);
        EXPECT_EQ(written, kept);
        EXPECT_EQ(od_find_attribute("mat")->applied.text, "S235JR");
    }
    EXPECT_TRUE(diaIsDialogDisplayed("dia_part_material_not_in_catalog"));
}

TEST_F(ObjectDialog, FilesKeepValuesAndDamagedLinesChangeNothing) {
    const auto applied = [] {
        return od_find_attribute("note")->applied.text + '|' + std::to_string(od_find_attribute("gap")->applied.real) + '|' +
               std::to_string(od_find_attribute("count")->applied.integer);
    };
    SelectNewPart();
    for (const auto& [field, text] : {std::pair("note", "a \"b\""), std::pair("gap", "2.5"), std::pair("count", "4")})
        drive::Type(dialog, field, text);
    const std::string file = "standard" + od_get_attribute_file_extension();
    ToolFile_c* stream = OpenAttributeFile(file, "w");
    od_write_attribute_file(stream, 1, dialog);
    ASSERT_TRUE(CloseAttributeFile(stream, file, "w"));
    // Forces a new read. The typed values were only written to the file and not applied, so they
    // can turn up here only by way of the file.
    od_current_object()->valuesLoaded = false;
    EXPECT_EQ(applied(), "a \"b\"|2.500000|4") << "the standard file is read at the next use";

    // A last line without its end, a quote that isn't closed, and values that don't fit their
    // fields, among them 1.5 and 1e99 for an integer. None of them may change an applied value.
    for (const char* damaged : {"x.count 12", "x.note \"cut\n", "x.count \"text\"\nx.note 7\nx.gap \"\"\nx.count 1.5\nx.count 1e99\n"}) {
        // The stream is a temporary, closed at the end of the statement, so the file is complete
        // before it is loaded.
        std::ofstream(FindAttributeFileInFolders(file)) << damaged;
        EXPECT_EQ(od_load_named_attribute_file("standard"), 0) << damaged;
        EXPECT_EQ(applied(), "a \"b\"|2.500000|4") << damaged;
    }
    // The letter takes two bytes in UTF-8, so the text has 78 + 2 = 80 bytes against a text length
    // of 79. The whole letter is dropped. The prefix "other." shows that the name before the dot
    // isn't compared.
    std::ofstream(FindAttributeFileInFolders(file)) << "other.note \"" << std::string(78, 'x') << "ä\"\n";
    od_load_named_attribute_file("standard");
    EXPECT_EQ(drive::Text(dialog, "note"), std::string(78, 'x')) << "never half a letter";
}

TEST_F(ObjectDialog, RulesFollowTheirMenu) {
    // The callback is set before the dialog is first opened, so the rules hold from the start,
    // while the menu is still at its empty entry.
    od_find_attribute("side")->fieldCallback = {da_bind<od_enable_rules_cb>, "gap=0,1;!count=2;enable=note"};
    SelectNewPart();
    EXPECT_FALSE(drive::Type(dialog, "gap", "1")) << "from the beginning";
    od_main_on_off_cb(dialog);
    ASSERT_TRUE(drive::Choose(dialog, "side", "Yes"));
    EXPECT_TRUE(drive::Type(dialog, "gap", "1"));
    EXPECT_FALSE(drive::Type(dialog, "count", "1"));
    EXPECT_TRUE(diaIsCheckBoxOn("note_en"));
}

TEST_F(ObjectDialog, TemplatesAreCopiedWithTheirMenusAndDescribedWithTheirPage) {
    od_object_s* const sample = od_current_object();
    // Templates share one dialog named "tab". It is deleted at the end only if this test has made
    // it.
    const bool hadTemplates = od_object_dialog_exists("tab");
    od_find_or_create_object_dialog("tab", ".t", "");
    od_create_object(0, "Sample page", 1);
    od_create_attribute({.valueType = OD_STRING_OPTION, .unitKind = OD_UNIT_TEXT, .name = "finish"});
    od_add_option_text("Painted", "P");
    // Creating the template page made it current, so the sample has to be made current again to
    // receive the copy.
    od_make_object_current(sample);
    EXPECT_EQ(od_insert_template_tab("Sample page", 1, 1), 1);
    EXPECT_EQ(od_find_attribute("finish")->options.at(0).text, "P");
    if (!hadTemplates) od_delete_object_dialog("tab");

    std::string described;
    for (const od_attribute_info_s& info : od_describe_dialog_attributes(name))
        described += info.tabLabel + ':' + info.name + ':' + std::to_string(info.unitCode) + ' ';
    // The two integer menus are left out, but "finish", a menu of texts, is listed with the same
    // unit code as "note".
    EXPECT_EQ(described, "Page:note:-1 Page:gap:10 Page:count:-2 Page:finish:-1 ");
}

// "bolt_1" is a screw by the beginning of its name. A component defined in the model has to win
// over that rule, with and without the number of its dialog.
TEST_F(ObjectDialog, AComponentIsNoBoltHoweverItsNameBegins) {
    const int main = SelectNewPart(), secondary = SelectNewPart();
    SelectNewPart();
    db_joint_c_tag definition;
    definition.name = "bolted_cleat";
    ASSERT_GT(models().DefineComponent(definition, main, {secondary}, {}), 0);
    EXPECT_EQ(get_object_type_by_name("bolted_cleat"), DB_JOINT);
    EXPECT_EQ(get_object_type_by_name("bolted_cleat_1"), DB_JOINT);
    EXPECT_EQ(get_object_type_by_name("bolt_1"), DB_SCREW);
}
