// The dialogs of options, and the files in which their settings go from model to model.

#include <gtest/gtest.h>

#include <fstream>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/options/option_files.h"
#include "dialogs/options/option_records.h"
#include "dialogs/options/options_dialogs.h"
#include "fundora/file.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char options[] = "dia_option_settings", advanced[] = "diaEnvironmentVariableDialog", table[] = "tblEnvironmentVariables";

// The dialogs and the option files work on this same registry, so a test can change an option here
// and look for it there, or the other way round.
optOptions_c& registry() { return optOptions_c::Get(); }

}  // namespace

// Changes every option the three dialogs have, saves the set in one model and reads it in another.
// Text dumps of the registry are compared, so an option that doesn't make the journey shows up as
// a difference.
TEST(Options, GoToAnotherModelByFile) {
    System system;
    system.NewModel("first");
    const auto dump = [&](const char* file) {
        EXPECT_TRUE(registry().DumpToFile(false, true, false, system / file, false));
        return tools::LoadFile(system / file).value_or("");
    };
    const std::string before = dump("before.txt");
    int changed = 0;
    for (const auto fields : {diaGeneralOptionFields(), diaUnitOptionFields(), diaLoadOptionFields()})
        for (const diaOptionField_s& field : fields) {
            // Fields without an option have nothing to save and don't count.
            if (field.option.empty()) continue;
            ++changed;
            // Each kind gets a value that differs from its present one: a Bool is turned round, a
            // Double grows by 0.25, and an Int becomes 1 if it was 2 and otherwise 2.
            if (field.kind == diaOptionField_s::Bool) registry().SetBool(field.option, !registry().GetBool(field.option));
            if (field.kind == diaOptionField_s::Double) registry().SetDouble(field.option, registry().GetDouble(field.option) + 0.25);
            // Relies on the order of the kinds: all from Text onwards are stored as strings. The
            // running number makes the texts distinct, such as "w 12", so swapped options are
            // noticed; fields of size 2 or less get "~".
            if (field.kind >= diaOptionField_s::Text)
                registry().SetString(field.option, field.size > 2 ? "w " + std::to_string(changed) : "~");
            if (field.kind == diaOptionField_s::Int) registry().SetInt(field.option, registry().GetInt(field.option) == 2 ? 1 : 2);
        }
    // The lists have 59, 86 and 494 fields, two of them without an option, which makes 637. Adding
    // a field to a dialog means changing this sum.
    EXPECT_EQ(changed, 59 - 2 + 86 + 494);
    const std::string wanted = dump("wanted.txt");
    ASSERT_NE(wanted, before);
    EXPECT_TRUE(diaOptionSettingsSave(*diaFindAttributeDialogEntry(options), "all"));

    // Read into memory first, as the next model gets a folder of its own.
    const std::string file = *tools::LoadFile(system / "first/attributes/all.opt");
    system.NewModel("second");
    // The new model must start from the old values, or finding the wanted ones later would prove
    // nothing.
    EXPECT_EQ(dump("second.txt"), before);
    std::ofstream(system / "second/attributes/half.opt") << file.substr(0, file.size() / 2);
    std::ofstream(system / "second/attributes/all.opt") << file;
    ASSERT_TRUE(drive::RunAction("Options"));
    // A file cut in half must be refused as a whole. The apply that follows would otherwise carry
    // the half that was read into the registry.
    for (const char* name : {"half", "missing"}) EXPECT_FALSE(diaReadOptionFile(name));
    system.Press(options, "apply");
    EXPECT_EQ(dump("second.txt"), before);
    EXPECT_TRUE(diaReadOptionFile("all"));
    // Reading fills only the records; this call passes them on to the registry.
    WriteAllOptions(diaOptionRecords(), false);
    EXPECT_EQ(dump("second.txt"), wanted);
    drive::CloseFrame(options);
}

TEST(Options, TakeDecimalsWhereTheUnitHasThem) {
    System system;
    system.NewModel();
    diaDisplayOptionSettingsDialog("CMD_DISPLAY_UNITS_AND_DECIMALS_CONTAINER");
    EXPECT_TRUE(drive::Type(options, "Decimals_10", "20"));
    // The field accepts the typing but holds the number at 10.
    EXPECT_EQ(drive::Text(options, "Decimals_10"), "10");
    ASSERT_TRUE(drive::Choose(options, "Optionmenu_10", "1005"));
    EXPECT_FALSE(drive::Type(options, "Decimals_10", "2")) << "feet and inches have fractions";
    ASSERT_TRUE(drive::Choose(options, "Optionmenu_10", "1002"));
    EXPECT_TRUE(drive::Type(options, "Decimals_10", "2"));
    drive::CloseFrame(options);
}

TEST(Options, OfTheModelAreAskedAboutAtTheExit) {
    System system;
    system.NewModel();
    diaDisplayOptionSettingsDialog("CMD_DISPLAY_COMPONENTS_CONTAINER");
    // Applies the dialog once before saving, so that anything it writes by itself is already saved
    // and the unsaved change below comes from the typed value alone.
    system.Press(options, "apply");
    ASSERT_TRUE(system.SaveModel());
    EXPECT_TRUE(drive::Type(options, "txtPos1WeldedToPrimary", "1101")) << drive::Dump(options);
    system.Press(options, "ok");
    EXPECT_TRUE(models().HasUnsavedChanges());

    // Saved again, so that the second half starts without changes and tests the other dialog by
    // itself.
    ASSERT_TRUE(system.SaveModel());
    ASSERT_TRUE(drive::RunAction("AdvancedOptions"));
    drive::SetCheck(advanced, "AllCategoriesCheckButton", true);
    drive::Type(advanced, "FindString", "connect_plate_profiles");
    system.Press(advanced, "find");
    EXPECT_TRUE(drive::EditCell(advanced, table, 1, "colValue", "TRUE"));
    system.Press(advanced, "ok");
    EXPECT_TRUE(models().HasUnsavedChanges());
}

TEST(Options, AreFoundAndChangedByName) {
    System system;
    system.NewModel();
    ASSERT_TRUE(drive::RunAction("AdvancedOptions"));
    // Searches in all categories, because the option may be outside the one that is selected.
    const auto find = [&](const char* name) {
        drive::SetCheck(advanced, "AllCategoriesCheckButton", true);
        drive::Type(advanced, "FindString", name);
        system.Press(advanced, "find");
    };
    const auto edit = [&](const char* column, const char* text) { return drive::EditCell(advanced, table, 1, column, text); };
    const auto isShown = [&](const char* text) { return drive::Dump(advanced).find(text) != std::string::npos; };

    find("adaptive_objects");
    EXPECT_FALSE(isShown("QZ_ADAPTIVE_OBJECTS")) << "nothing asks for it";
    drive::SetCheck(advanced, "WithoutEffectCheckButton", true);
    EXPECT_TRUE(isShown("QZ_ADAPTIVE_OBJECTS"));

    find("basicview_height");
    const int height = registry().GetInt("QZ_BASICVIEW_HEIGHT");
    // A word is no value for an integer option, so the cell doesn't keep it.
    edit("colValue", "tall");
    EXPECT_FALSE(isShown("tall"));
    edit("colValue", "400");
    EXPECT_EQ(registry().GetInt("QZ_BASICVIEW_HEIGHT"), height) << "not before it is applied";
    system.Press(advanced, "apply");
    EXPECT_EQ(registry().GetInt("QZ_BASICVIEW_HEIGHT"), 400);
    // Puts the old height back, so that the changed one doesn't reach later tests.
    registry().SetInt("QZ_BASICVIEW_HEIGHT", height);

    const std::string ofSystem = "QZ_MACRO_REFERENCES";
    const std::string before = registry().GetString(ofSystem);
    find("macro_references");
    edit("colValue", "the model's own");
    // The edit gives this model a value of its own above that of the system, and the level column
    // says so.
    EXPECT_TRUE(isShown("MODEL(SYSTEM)")) << drive::Dump(advanced);
    // The answer 0 declines the question, so OK must leave the dialog open with its edits; the
    // answer 1 lets it finish.
    system.Answer("opened again", 0);
    EXPECT_FALSE(drive::PressButton(advanced, "ok") && drive::Dump(advanced).empty()) << "its edits would be lost";
    system.Answer("opened again", 1);
    system.Press(advanced, "ok");
    EXPECT_EQ(registry().GetString(ofSystem), "the model's own");
    ASSERT_TRUE(system.SaveModel());
    // The model's own value goes with the model: closing it uncovers the system's value, and
    // opening it brings the other back.
    system.CloseModel();
    EXPECT_EQ(registry().GetString(ofSystem), before);
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(registry().GetString(ofSystem), "the model's own");
    ASSERT_TRUE(drive::RunAction("AdvancedOptions"));
    find("macro_references");
    // Choosing the level of the system drops the model's own value, so the original is in force
    // again.
    edit("colLevel", "SYSTEM");
    system.Answer("opened again", 1);
    system.Press(advanced, "ok");
    EXPECT_EQ(registry().GetString(ofSystem), before);
}
