// A hard stamp put together as a user does it.

#include <gtest/gtest.h>

#include "fabrication/nc/nc_settings.h"
#include "support/system.h"

namespace drive = fenestra::drive;

// Puts a hard stamp together through the dialogs and reads the saved settings back to see which
// elements were kept and in what order. Rows activated in the table of offers join the chosen
// ones, some after a dialog asks for their value; a chosen row is then edited and another moved
// up. The rows count from 1: activating row 2 reopens the text "-A", and row 3 is the user-defined
// one that changes places with it.
TEST(HardStampDialogs, ElementsAreChosenAskedForAndEdited) {
    System system;
    system.NewModel();
    const char *settings = "diaNCFileSettingsDialog", *offered = "tableHardStampElement", *chosen = "tableSelectedHardStampElement";
    ASSERT_TRUE(drive::RunAction("CreateNCFiles"));
    system.Press("diaNCFilesDialog", "nc_files_pushbutton_add");
    const auto offer = [&](int position) { EXPECT_TRUE(drive::ActivateRow(settings, offered, position)); };
    offer(4);  // the part's position needs no value
    offer(9);
    EXPECT_TRUE(drive::Type("dia_nc_text", "txtText", "-A"));
    system.Press("dia_nc_text", "pushButtonOk");
    offer(8);
    EXPECT_TRUE(drive::Type("dia_nc_user_defined", "txtText", "PRELIM_MARK"));
    system.Press("dia_nc_user_defined", "pushButtonOk");
    offer(10);
    EXPECT_TRUE(drive::Type("dia_nc_symbol", "symbol_number", "12"));
    system.Press("dia_nc_symbol", "pushButtonOk");
    EXPECT_TRUE(drive::ActivateRow(settings, chosen, 2));
    EXPECT_TRUE(drive::Type("dia_nc_text", "txtText", "-B"));
    system.Press("dia_nc_text", "pushButtonModify");
    EXPECT_TRUE(drive::SelectRows(settings, chosen, {3}));
    system.Press(settings, "nc_stamp_up");
    // Read while the dialog is still open, since the entry is looked up by this name after ok.
    const std::string name = drive::Text(settings, "text_266");
    system.Press(settings, "ok");

    ncFileSettings_t entry;
    ASSERT_TRUE(NcReadFileSettings(name, entry));
    std::string elements;
    for (const ncStampElement_t& element : entry.stamp.elements) elements += std::to_string(element.kind) + element.text + " ";
    EXPECT_EQ(elements, "11 4PRELIM_MARK 1-B 3bramix@12 ");
}
