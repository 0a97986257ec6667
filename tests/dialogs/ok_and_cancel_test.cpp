// OK keeps what was typed, Cancel forgets it, in the dialogs behind a dialog, too.

#include <gtest/gtest.h>

#include "support/system.h"

namespace drive = fenestra::drive;

// The attribute dialog is confirmed with its own OK each time, so only the button of the dialog
// before it decides whether the text is still there when both are opened again.
TEST(OkAndCancel, HoldForUserDefinedAttributes) {
    System system;
    system.NewModel();
    struct Case_s {
        const char *action, *dialog, *attributes, *button;
        bool isKept;
    };
    for (const auto& [action, dialog, attributes, button, isKept] :
         {Case_s{"ProjectProperties", "dia_project_dialog", "project_1", "ok", true},
          {"ProjectProperties", "dia_project_dialog", "project_1", "cancel", false},
          {"ConcreteBeamProperties", "diaConcreteBeam", "concrete_beam_1", "ok", true},
          {"PartProperties", "part_attrib", "beam_1", "cancel", false}}) {
        SCOPED_TRACE(std::string(dialog) + ' ' + button);
        // Names the button, so that "by ok", kept by the first case, isn't taken for the text of
        // the second, which uses the same dialog.
        const std::string typed = std::string("by ") + button;
        const auto open = [&] {
            ASSERT_TRUE(drive::RunAction(action));
            system.Press(dialog, "more");
        };
        open();
        ASSERT_TRUE(drive::Type(attributes, "comment", typed));
        system.Press(attributes, "OK_button");
        system.Press(dialog, button);
        open();
        EXPECT_EQ(drive::Dump(attributes).find(typed) != std::string::npos, isKept) << drive::Dump(attributes);
        system.Press(attributes, "CANCEL_button");
        system.Press(dialog, "cancel");
    }
}

TEST(OkAndCancel, HoldForDisplaySettings) {
    System system;
    system.NewModel();
    const char* const dialog = "Modelling view setup";
    // Cancel comes first because it must leave the grids on. After the OK they are off, and a
    // cancelled change could no longer be told from a kept one.
    for (const auto& [button, isKept] : {std::pair("sd_cancel", false), {"sd_ok", true}}) {
        ASSERT_TRUE(drive::RunAction("DisplaySettings"));
        ASSERT_TRUE(drive::SetCheck(dialog, "sd_grids", false));
        system.Press(dialog, button);
        ASSERT_TRUE(drive::RunAction("DisplaySettings"));
        EXPECT_EQ(drive::Dump(dialog).find("sd_grids \"Grids\" = off") != std::string::npos, isKept) << drive::Dump(dialog);
        system.Press(dialog, "sd_cancel");
    }
}
