// What the user is asked before the open model gives way to another one, or the program ends.

#include <gtest/gtest.h>

#include <filesystem>

#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "fenestra/dialogs.h"
#include "fenestra/menus.h"
#include "shell/lifecycle/open_model.h"
#include "support/host_program.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/libio/autosave.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Compares with state 3 alone, so whatever else the call returns for a dialog counts as not shown.
bool isShown(const char* dialog) { return dad_getdialogstate(dialog) == 3; }

}  // namespace

// Takes the three answers in turn: cancel, save, forget. The beam counts tell the models apart,
// because "first" is left empty while "second" gets a beam.
TEST(Leaving, AnOpenModelIsSavedOrForgottenAsTheUserWants) {
    System system;
    system.NewModel("first");
    system.NewModel("second");
    addBeam(0);

    system.Run("acmdDisplayOpenModelDialog");
    // The request has to wait behind the question; if the dialog came up already here, a cancel
    // would come too late.
    EXPECT_FALSE(isShown("OpenModelDialog"));
    system.Press("close_confirm_dialog", "close_confirm_cancel");
    EXPECT_FALSE(isShown("OpenModelDialog"));
    EXPECT_TRUE(cmdModelHasUnsavedChanges());

    system.Run("acmdDisplayOpenModelDialog");
    system.Press("close_confirm_dialog", "close_confirm_save");
    EXPECT_TRUE(models().IsModelOpen()) << "until the next one is chosen";
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    drive::Type("OpenModelDialog", "ModelNameOptionMenu", system / "first");
    system.Press("OpenModelDialog", "OpenModelOkButton");
    // Zero beams proves that "first" was opened, as the beam was added after "second" had replaced
    // it.
    EXPECT_EQ(beams(), 0);
    EXPECT_FALSE(isShown("OpenModelDialog"));

    addBeam(0);
    system.Run("acmdDisplayOpenModelDialog");
    system.Press("close_confirm_dialog", "close_confirm_forget");
    ASSERT_TRUE(isShown("OpenModelDialog"));
    drive::Type("OpenModelDialog", "ModelNameOptionMenu", system / "second");
    system.Press("OpenModelDialog", "OpenModelOkButton");
    // "second" has the beam that was saved on leaving it. The one put into "first" was forgotten,
    // so that model is empty again below.
    EXPECT_EQ(beams(), 1);
    system.OpenModel("first");
    EXPECT_EQ(beams(), 0);
    // Switching the orthogonal pick isn't a change of the model, so no question comes, yet the
    // setting is written to the user's file. Both values are tried, since a fixed default would
    // pass one of them.
    for (const int isOrthogonal : {1, 0}) {
        dam_setcheckvalue("ortho_pick", isOrthogonal);
        system.Run("acmdDisplayOpenModelDialog");
        EXPECT_TRUE(isShown("OpenModelDialog") && !isShown("close_confirm_dialog")) << "there is nothing to save";
        EXPECT_NE(readFile(system / "first/qz_user.tester").find("\nORTH " + std::to_string(isOrthogonal)), std::string::npos);
    }
}

TEST(Leaving, WhatUndoHasBroughtBackNeedsNoSave) {
    System system;
    system.NewModel();
    addBeam(0);
    ASSERT_TRUE(system.SaveModel());
    // Runs the steps in order and reports the flag after the last one; an empty list just reads
    // the present state.
    const auto hasChanged = [&](std::initializer_list<const char*> steps) {
        for (const char* step : steps) system.Run(step);
        return cmdModelHasUnsavedChanges();
    };
    EXPECT_TRUE(hasChanged({"acmd_undo"}));
    EXPECT_FALSE(hasChanged({"acmd_redo"}));
    addBeam(1);
    EXPECT_TRUE(hasChanged({}));
    // An autosave doesn't move the saved state: one beam was saved, a second was added and
    // autosaved, and undo leads back to the one beam that counts as saved.
    EXPECT_TRUE(io_autosave_now());
    EXPECT_FALSE(hasChanged({"acmd_undo"}));
    EXPECT_TRUE(system.SaveModel());
    EXPECT_TRUE(hasChanged({"acmd_redo"})) << "a save takes nothing away";
    EXPECT_EQ(beams(), 2);
    // The last save was made with one beam. Redo made it two and this deletion one, so two undos
    // are needed to get back: the first restores the deleted beam, the second takes the redone one
    // away.
    ASSERT_TRUE(models().DeleteObject(productmodel::Structural().ObjectIds(DB_PART).front()) && models().CommitChanges());
    EXPECT_FALSE(hasChanged({"acmd_undo", "acmd_undo"}));
    system.Run("acmdDisplayOpenModelDialog");
    EXPECT_TRUE(isShown("OpenModelDialog") && !isShown("close_confirm_dialog"));
}

TEST(Leaving, ACommentIsAskedForWhereTheSiteWantsIt) {
    System system;
    system.NewModel("first");
    optOptions_c::Get().SetBool("QZ_SAVE_WITH_COMMENT", true);
    addBeam(0);
    system.Run("acmd_save_model");
    // Cancelling the comment cancels the save as well, so the beam stays unsaved.
    system.Press("SaveComment", "save_comment_cancel");
    EXPECT_TRUE(cmdModelHasUnsavedChanges());
    system.Run("acmd_save_model");
    drive::Type("SaveComment", "text_comment", "Roof finished");
    system.Press("SaveComment", "save_comment_ok");
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    EXPECT_NE(readFile(system / "first/first.db1.log").find("Roof finished"), std::string::npos);

    addBeam(1);
    // Two questions stand in a row here, whether to save and with what comment. The new dialog
    // waits for both, and the comment field starts with the text used last.
    system.Run("acmdDisplayNewModelDialog");
    system.Press("close_confirm_dialog", "close_confirm_save");
    EXPECT_FALSE(isShown("NewModelDialog"));
    EXPECT_EQ(drive::Text("SaveComment", "text_comment"), "Roof finished");
    system.Press("SaveComment", "save_comment_ok");
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    EXPECT_TRUE(isShown("NewModelDialog"));
    optOptions_c::Get().SetBool("QZ_SAVE_WITH_COMMENT", false);
}

TEST(Leaving, TheProgramSavesBeforeItEnds) {
    System system;
    for (const char* name : {"frame", "hall"}) {
        system.NewModel(name);
        addBeam(0);
        system.SaveModel();
    }
    system.CloseModel();
    // A script for the second program: it copies the beam of "frame" into the open "hall", which
    // leaves that model with unsaved work.
    const std::string copy = "run acmd_copy_from_model \"\"\nset qz_copy_model curdir " + system / "frame" +
                             "\nanswer \"Similar objects\" 1\npush qz_copy_model copy_model_copy\n";
    HostProgram program;
    // Answer 3 keeps the program running, so the script reaches its last line and ends with code
    // 7. The copied beam was not saved, and "hall" still has one.
    EXPECT_EQ(program.Run(copy + "answer \"not saved\" 3\nrun acmd_exit_program \"\"\nexit 7\n", {system / "hall"}).code, 7) << "he stays";
    system.OpenModel("hall");
    EXPECT_EQ(beams(), 1);
    system.CloseModel();
    // This script has no exit line of its own, so code 0 comes from the exit command. Answer 1
    // saves first: one beam and the copied one make two.
    EXPECT_EQ(program.Run(copy + "answer \"not saved\" 1\nrun acmd_exit_program \"\"\n", {system / "hall"}).code, 0);
    EXPECT_FALSE(fs::exists(system / "hall/hall.db1.locked"));
    system.OpenModel("hall");
    EXPECT_EQ(beams(), 2);
}
