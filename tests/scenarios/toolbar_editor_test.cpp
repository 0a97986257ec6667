/*
 * Plays the toolbar editor from a new toolbar to its removal and return, and checks the toolbars
 * and keys in the object tree after each step. The steps build on each other: the restore, the
 * file and the reset at the end rely on what was changed before. Changes have to take effect at
 * once and also be stored, which is tested by spoiling the state in memory and restoring it.
 */
#include <gtest/gtest.h>

#include "fenestra/drive.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/lists.h"
#include "support/system.h"

// "Customize toolbars": a toolbar of the user's own, a changed one, and keys for a command.

using namespace fenestra;

namespace {

constexpr const char* editor = "ToolbarEditor";

// The names in order, each followed by a blank, with a bar for a separator. A toolbar that doesn't
// exist gives an empty string.
std::string entriesOf(const char* toolbar) {
    std::string names;
    if (const Object_s* found = SearchObject(Root(), "toolbar", toolbar))
        for (const Object_s* entry : found->children) names += (entry->Is("separator") ? "|" : entry->Name()) + ' ';
    return names;
}

void choose(const char* command) {  // the only one that is left by the filter
    drive::Type(editor, "ToolFilter", command);
    drive::SelectRows(editor, "ToolFunctions", {1});
}

void chooseRow(const char* text) { drive::SelectTreeRow(editor, "ToolTree", dad_treefindrow("ToolTree", text)); }

}  // namespace

TEST(ToolbarEditor, ChangesToolbarsAndKeysForGood) {
    System system;
    const std::string before = entriesOf("qz_model2_toolbar_steel");
    ASSERT_TRUE(drive::RunAction("EditToolbars"));
    drive::PressButton(editor, "new");
    choose("Phase manager");
    drive::PressButton(editor, "add");
    drive::PressButton(editor, "separator");
    choose("Create report");
    drive::PressButton(editor, "add");
    EXPECT_EQ(entriesOf("UserToolbar1"), "PhaseManager | CreateReport ");
    // The entry just added is still the chosen one: the first push takes it past the separator,
    // the second past PhaseManager.
    drive::PressButton(editor, "up");
    drive::PressButton(editor, "up");
    EXPECT_EQ(entriesOf("UserToolbar1"), "CreateReport PhaseManager | ");

    drive::Type(editor, "ToolAccelerator", "Ctrl+,");
    EXPECT_EQ(SearchRoot("action", "CreateReport")->Text("ACCELERATOR"), "Ctrl+,");
    // Refused keys have to leave the earlier ones in place.
    for (const char* refused : {"Ctrl+Z", "Ctrl+Nonsense"}) {  // another command's, and no keys
        drive::Type(editor, "ToolAccelerator", refused);
        EXPECT_EQ(SearchRoot("action", "CreateReport")->Text("ACCELERATOR"), "Ctrl+,");
    }

    choose("Phase manager");
    drive::Type(editor, "ToolAccelerator", "Ctrl+Shift+R");

    chooseRow("Column");
    drive::PressButton(editor, "remove");
    // Column was the first entry, so putting its name back in front gives the old list.
    EXPECT_EQ("CreateColumn " + entriesOf("qz_model2_toolbar_steel"), before);

    // As at the next start
    RemoveObject(*SearchObject(Root(), "toolbar", "UserToolbar1"));
    Object_s& frame = *FindFrame("main_frame");
    // A wrong key on purpose, so that finding Ctrl+, afterwards proves it was restored and not
    // merely left alone.
    SetAttribute(*SearchRoot("action", "CreateReport"), "ACCELERATOR", "Ctrl+B");
    RestoreToolbars(frame);
    EXPECT_EQ(entriesOf("UserToolbar1"), "CreateReport PhaseManager | ");
    EXPECT_EQ(SearchRoot("action", "CreateReport")->Text("ACCELERATOR"), "Ctrl+,");
    EXPECT_EQ(SearchRoot("action", "PhaseManager")->Text("ACCELERATOR"), "Ctrl+Shift+R");

    // Handed to a colleague, who has none yet
    drive::AnswerFile("Save own", system / "office.toolbars");
    drive::PressButton(editor, "write");
    RemoveObject(*SearchObject(Root(), "toolbar", "UserToolbar1"));
    // Read twice, since a second load must not add the same toolbar under the next free name.
    for (int times = 0; times < 2; ++times) {
        drive::AnswerFile("Load", system / "office.toolbars");
        drive::PressButton(editor, "read");
    }
    EXPECT_EQ(entriesOf("UserToolbar1"), "CreateReport PhaseManager | ");
    EXPECT_EQ(SearchObject(Root(), "toolbar", "UserToolbar2"), nullptr) << "once is enough";

    // Undoes the removal of Column above, while the user's own toolbar isn't touched by this
    // choice.
    chooseRow("Steel");
    drive::PressButton(editor, "reset");
    EXPECT_EQ(entriesOf("qz_model2_toolbar_steel"), before);
}
