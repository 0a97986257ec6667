/*
 * Checks what happens when objects.inp declares an attribute otherwise than the open model knows
 * it. A test writes the file into the model's directory, then saves, closes and opens the model so
 * that the declaration is read. It then looks at the dialog's field, or goes through the conflicts
 * dialog to accept or hide the difference. The option tests follow the numbers behind the labels
 * of a menu, since parts store the number and must keep their meaning when labels are sorted,
 * translated, added or dropped. The last test feeds declarations to the conflict list directly.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <functional>

#include "ambra/attributes.h"
#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/object/definitions/conflicts.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/engine/object_files.h"
#include "dialogs/object/engine/records.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "diaObjectDialogConflicts";

// The model knows LOAD as a text. Then its file declares it as an integer.
class AttributeDefinitions : public testing::Test {
protected:
    // The order counts: the first type read becomes the model's own, and the second is then only a
    // difference from it.
    AttributeDefinitions() {
        system.NewModel();
        Reopen("string");
        Reopen("integer");
    }
    // Replaces the whole file and reopens the model. The stream is a temporary that closes at the
    // end of its statement, so the text is on disk before the model is opened again.
    void Reopen(const std::string& type) {
        std::ofstream(db_get_project_directory_name() + "/objects.inp")
            << "beam(0, \"Beam\") { tab_page(\"\", \"Own\", 20) { attribute(\"LOAD\", \"Load\", " << type
            << ", \"%s\", no, none, \"0.0\", \"0.0\") { value(\"\", 0) } } modify(1) }\n";
        EXPECT_TRUE(system.SaveModel());
        system.CloseModel();
        EXPECT_TRUE(system.OpenModel());
    }
    static od_kind_e KindInDialog() { return od_find_object_dialog("beam")->objects[0]->byName.at("LOAD")->Kind(); }
    // Row 1 of the attributes must be selected before the differences have a row to select. False
    // therefore means that one of the steps failed, which the tests use to show that no difference
    // is listed.
    static bool SelectDifference() {
        return drive::RunAction("DiagnoseAttributes") && drive::SelectRows(dialog, "table_attributes", {1}) &&
               drive::SelectRows(dialog, "table_differences", {1});
    }

    System system;
};

// The model has an attribute COAT with these values.
void ReopenWithCoats(System& system, const std::string& values, const std::string& model = "hall") {
    std::ofstream(db_get_project_directory_name() + "/objects.inp")
        << "beam(0, \"Beam\") { tab_page(\"\", \"Own\", 20) { attribute(\"COAT\", \"Coat\", option, \"%s\", no, none, \"0.0\", "
           "\"0.0\") { "
        << values << " } } modify(1) }\n";
    EXPECT_TRUE(system.SaveModel());
    system.CloseModel();
    // A model that was created under another name than the default must be reopened under that
    // name.
    EXPECT_TRUE(system.OpenModel(model));
}

// Lists the labels in menu order, each with the number that a part stores, which is the option's
// value less the field's offset. Then come the default and the value that a new part gets, and
// these two can differ.
std::string menu() {
    std::string all;
    const od_attribute_s& field = *od_find_object_dialog("beam")->objects[0]->byName.at("COAT");
    for (const od_option_s& option : field.options) all += option.label + std::to_string(option.value - field.optionOffset) + ' ';
    return all + "default " + std::to_string(field.DefaultValue()) + " new " + std::to_string(field.applied.integer);
}

}  // namespace

TEST_F(AttributeDefinitions, TheModelsHoldsUntilTheUserAcceptsAnother) {
    EXPECT_EQ(KindInDialog(), OD_KIND_TEXT);
    ASSERT_TRUE(SelectDifference());
    EXPECT_NE(drive::Dump(dialog).find("type=integer"), std::string::npos) << drive::Dump(dialog);
    // The answer is laid ready before the press, because the question comes up while the button is
    // being handled.
    system.Answer("Use this definition", 1);
    system.Press(dialog, "pb_accept_inp");
    EXPECT_EQ(KindInDialog(), OD_KIND_INTEGER);
    EXPECT_TRUE(environment::Attributes()->IsLinked("LOAD", "beam"));
    EXPECT_FALSE(drive::SelectRows(dialog, "table_attributes", {1})) << "the shipped files agree with themselves\n" << drive::Dump(dialog);

    Reopen("integer");
    system.Answer("agree about all", 1);
    EXPECT_TRUE(drive::RunAction("DiagnoseAttributes"));

    // An empty file leaves nothing to compare, and that must be told apart from agreement, so
    // another message is expected.
    std::ofstream(db_get_project_directory_name() + "/objects.inp") << "";
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    system.Answer("no definition file has", 1);
    EXPECT_TRUE(drive::RunAction("DiagnoseAttributes"));
}

TEST_F(AttributeDefinitions, DontAgreeWithAFileThatBreaksOff) {
    // Appending keeps the valid beam declaration and adds one that ends in the middle, so the file
    // is readable only up to there.
    std::ofstream(db_get_project_directory_name() + "/objects.inp", std::ios::app) << "assembly(0\n";
    EXPECT_TRUE(system.SaveModel());
    system.CloseModel();
    EXPECT_TRUE(system.OpenModel());
    constexpr char warning[] = "Message 1 dialog";
    // Clears away a message that opening the model may have left, so the text examined below comes
    // from the action.
    drive::CloseFrame(warning);
    EXPECT_TRUE(drive::RunAction("DiagnoseAttributes"));
    EXPECT_NE(drive::Dump(warning).find("objects.inp ("), std::string::npos) << drive::Dump(warning);
}

TEST_F(AttributeDefinitions, AHiddenDifferenceShowsAgainWhenItsDeclarationChanges) {
    ASSERT_TRUE(SelectDifference());
    system.Press(dialog, "pb_hide_diff");
    EXPECT_FALSE(drive::SelectRows(dialog, "table_differences", {1}));
    // The same declaration again stays hidden. Only the float below, which is a new difference,
    // brings the row back.
    Reopen("integer");
    EXPECT_FALSE(SelectDifference());
    Reopen("float");
    EXPECT_TRUE(SelectDifference());

    ASSERT_TRUE(drive::SetCheck(dialog, "cb_show_all_diff", true));
    ASSERT_TRUE(drive::EditCell(dialog, "table_differences", 1, "column_hidden", "1"));
    EXPECT_TRUE(diaIsAttributeDifferenceHidden("LOAD", "beam"));
    // None of these entries is kept. The call also replaces the earlier list, so the difference
    // hidden through the table is gone too.
    diaSetHiddenAttributeDifferences({"LOAD/beam", "LOAD", "", "//", "LOAD/beam/17"});
    EXPECT_TRUE(diaGetHiddenAttributeDifferences().empty());
}

TEST(AttributeOptions, KeepTheirMeaningInTheModelWhateverTheFileSays) {
    System system;
    system.NewModel();
    const auto reopenWith = [&](const std::string& values) { ReopenWithCoats(system, values); };
    // The second argument marks the default, it isn't the option's number. Numbers follow the
    // order, red 0, green 1 and blue 2, so the default is 1.
    reopenWith("value(\"red\", 0) value(\"green\", 1) value(\"blue\", 0)");
    EXPECT_EQ(menu(), "red0 green1 blue2 default 1 new 1");
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    const int beam = models().CreateBeam(part, {0, 0, 0}, {6000, 0, 0});
    models().SetAttribute(beam, "COAT", 0);
    models().CommitChanges();

    reopenWith("value(\"blue\", 0) value(\"green\", 1) value(\"red\", 0)");
    EXPECT_EQ(menu(), "blue2 green1 red0 default 1 new 1") << "sorted";
    // No label matches the model's list now, so the position in that list decides: rot takes the 0
    // of red and blau the 2 of blue.
    reopenWith("value(\"rot\", 0) value(\"grün\", 1) value(\"blau\", 0)");
    EXPECT_EQ(menu(), "rot0 grün1 blau2 default 1 new 1") << "translated";

    // Settings that were saved in a model with other numbers, and those of an earlier version
    ASSERT_TRUE(od_select_object_dialog("beam"));
    for (const auto& [text, value] :
         {std::pair{"beam_attributes.COAT 0\nbeam_attributes.COAT/text \"blau\"\n", 2}, {"beam_attributes.COAT 1\n", 1}}) {
        writeFile(system / "saved", text);
        const ToolFilePtr file = tool_open(system / "saved", "r");
        const auto values = od_parse_attribute_file(file.get());
        ASSERT_EQ(values.size(), 1u);
        // A saved text outranks the number beside it: 0 with "blau" gives 2. Without a text the
        // number is taken as it stands.
        EXPECT_EQ(values[0].value.integer, value);
    }
    {
        // The block ends before the text is read back, so the file is closed and completely
        // written by then.
        const ToolFilePtr file = tool_open(system / "saved", "w");
        od_write_attribute_file(file.get(), 1, "");
    }
    EXPECT_NE(readFile(system / "saved").find("beam_attributes.COAT 1\nbeam_attributes.COAT/text \"grün\"\n"), std::string::npos);

    // A failed ASSERT in here leaves only the lambda, and the test goes on after the call.
    const auto accept = [&] {
        system.Answer("Use this definition", 1);
        ASSERT_TRUE(drive::RunAction("DiagnoseAttributes") && drive::SelectRows(dialog, "table_attributes", {1}) &&
                    drive::SelectRows(dialog, "table_differences", {1}));
        system.Press(dialog, "pb_accept_inp");
    };
    // Before acceptance black isn't offered, and only the value for new parts follows the file.
    // Afterwards black gets 3, the next free number, and the others keep theirs.
    reopenWith("value(\"black\", 0) value(\"blue\", 1) value(\"green\", 0) value(\"red\", 0)");
    EXPECT_EQ(menu(), "red0 green1 blue2 default 1 new 2") << "the model's list holds; new parts are blue";
    accept();
    EXPECT_EQ(menu(), "black3 blue2 green1 red0 default 2 new 2");

    // The file drops red and blue. Red stays with its 0 because the beam has it, while blue, which
    // no part has, disappears and its 2 isn't given to black.
    reopenWith("value(\"black\", 1) value(\"green\", 0)");
    accept();
    EXPECT_EQ(menu(), "black3 green1 red0 default 3 new 3") << "blue is gone, the beam is still red";
}

TEST(AttributeOptions, KeepTheirMeaningWhenTheyComeFromAnotherModel) {
    System system;
    system.NewModel();
    ReopenWithCoats(system, "value(\"red\", 1) value(\"green\", 0) value(\"blue\", 0) value(\"pink\", 0)");
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    // Each beam is named after its old number, so it can be recognized after the import has
    // changed the number.
    for (const int coat : {0, 1, 3}) {
        part.name = std::to_string(coat);
        models().SetAttribute(models().CreateBeam(part, {0, 0, 0}, {6000, 0, 0}), "COAT", coat);
    }
    models().CommitChanges();
    ASSERT_TRUE(system.SaveModel());
    // The path is noted now, because the function returns another one as soon as a new model is
    // open.
    const std::string old = db_get_project_directory_name();
    const std::string blackToo = "value(\"blue\", 1) value(\"green\", 0) value(\"red\", 0) value(\"black\", 0)",
                      translated = "value(\"rot\", 1) value(\"grün\", 0) value(\"blau\", 0)";
    const auto importAll = [&] { system.Run("diaImportModelFileCB", old); };
    const auto importPlan = [&] {
        constexpr char list[] = "plan_open_plan_dialog", name[] = "plan_new_plan_dialog";
        ASSERT_TRUE(drive::RunAction("OpenPlan"));
        system.Press(list, "new_pb");
        ASSERT_TRUE(drive::Type(name, "plan_name", "theirs"));
        system.Press(name, "ok");
        drive::AnswerFile("Import", old + "/hall.db1");
        system.Press(list, "import_pb");
        ASSERT_TRUE(drive::RunAction("OpenPlan") && drive::SelectRows(list, "model_list", {1}));
        system.Press(list, "open_pb");
        system.Press("plan_info_dialog", "accept_all");
        system.Press("plan_close_plan_dialog", "save");
    };
    // The new model's own numbers hold, and pink, unknown there, is added as 4. Old red 0 thus
    // becomes 2, green stays 1 and pink goes from 3 to 4.
    const std::string blackAndPink = "blue0 green1 red2 black3 pink4 default 0 new 0";
    for (const auto& [name, import, values, all, expected] :
         {std::tuple{"new", std::function<void()>(importAll), blackToo, blackAndPink, "0 is 2 1 is 1 3 is 4 "},
          {"planned", importPlan, blackToo, blackAndPink, "0 is 2 1 is 1 3 is 4 "},
          {"neu", importAll, translated, "rot0 grün1 blau2 pink3 default 0 new 0", "0 is 0 1 is 1 3 is 3 "}}) {
        system.NewModel(name);
        ReopenWithCoats(system, values, name);
        import();
        EXPECT_EQ(menu(), all);
        std::string coats;
        for (const int id : model::store::Db().Ids(DB_PART))
            coats += model::store::Db().Get<db_part_s>(id)->name + " is " +
                     std::to_string(std::get<int>(*model::store::Db().Find(id)->Attribute("COAT"))) + ' ';
        EXPECT_EQ(coats, expected);
    }
}

TEST(AttributeConflicts, WhatTheStoreRefusesIsNotAccepted) {
    const System system;  // without a model there is no store
    diaObjectDialogConflicts_c all;
    diaObjectDBAttribute_c holding;
    const auto declare = [&](const char* objectType, std::vector<int> options, bool numbering) {
        diaObjectUIAttribute_c declared;
        declared.name = "A";
        declared.objectType = objectType;
        declared.valueType = 0;
        declared.integerOptions = options;
        declared.numbering = numbering;
        return all.AddDeclaration(declared, holding);
    };
    // The first declaration becomes the reference. The order of the integers doesn't matter but
    // their frequency does: {2, 1, 1} agrees with {1, 1, 2}, while {1, 2, 2} and {2, 2, 1} form
    // one variant together. The item differs only in its numbering and forms the second variant.
    EXPECT_EQ(declare("beam", {1, 1, 2}, false), 0);
    EXPECT_EQ(declare("multidrawing", {2, 1, 1}, true), 0) << "drawings are not numbered";
    EXPECT_EQ(declare("column", {1, 2, 2}, false), 1);
    EXPECT_EQ(declare("bolt", {2, 2, 1}, false), 1);
    EXPECT_EQ(declare("item", {1, 1, 2}, true), 1);
    // After the refusal the conflict must still be listed as before, which the lines below check.
    EXPECT_FALSE(all.AcceptVariant("A", "bolt"));
    const auto& [reference, agreeing, variants] = all.Conflicts().at(0);
    EXPECT_EQ(reference.integerOptions, (std::vector{1, 1, 2}));
    ASSERT_EQ(variants.size(), 2u);
    EXPECT_EQ(variants[0].objectTypes, (std::vector<std::string>{"column", "bolt"}));

    diaObjectUIAttribute_c declared;  // fingerprints stand in users' files
    declared.valueType = 2;
    declared.dialogFieldType = 4;
    declared.defaultString = "more than nineteen bytes";
    declared.unique = true;
    declared.defaultFloat = -2.9;
    declared.integerOptions = {7, -1};
    declared.stringOptions = {"a", "b", "c"};
    // The number is written out, because comparing two results of the same code wouldn't reveal a
    // changed calculation.
    EXPECT_EQ(declared.GetDefinitionHash(), 469385043);
}
