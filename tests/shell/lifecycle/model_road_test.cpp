// The main road of a model: made, changed, undone, saved, closed, opened again, continued under another name.

#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <string>

#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/observer.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/save_as.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/open_model.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace fs = std::filesystem;

// Follows one model through its states on disk and in memory. The counts to keep apart: two beams
// are drawn, one is in the model when it is saved, and a second, unsaved one is there when it is
// closed.
TEST(Models, AreMadeChangedSavedAndOpenedAgain) {
    System system;
    system.NewModel("bridge");
    EXPECT_TRUE(fs::exists(system / "bridge/bridge.db1"));
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    EXPECT_TRUE(dam_isactionenabled("save_grp"));
    EXPECT_EQ(frameTitle(), "Vorsk Girdex - " + system / "bridge" + " ");

    addBeam(0);
    addBeam(1);
    EXPECT_EQ(beams(), 2);
    system.Run("acmd_undo");
    EXPECT_EQ(beams(), 1);
    system.Run("acmd_redo");
    // Two beams are there to be undone, so the third undo finds no beam left. It must neither fail
    // nor close the model.
    for (int i = 0; i < 3; ++i) system.Run("acmd_undo");  // the opening itself stays
    EXPECT_EQ(beams(), 0);
    EXPECT_TRUE(models().IsModelOpen());
    // One redo brings back one of the two beams, so the file holds exactly one. The counts after
    // reopening rest on this.
    system.Run("acmd_redo");
    system.Run("acmd_save_model");
    EXPECT_FALSE(cmdModelHasUnsavedChanges());

    // Left unsaved on purpose: the model has two beams when it closes, and finding one later shows
    // that closing did not write the second.
    addBeam(2);
    cmdCloseModel(0);
    EXPECT_FALSE(models().IsModelOpen());
    EXPECT_FALSE(dam_isactionenabled("save_grp"));
    EXPECT_EQ(frameTitle(), "Vorsk Girdex ");
    cmdCloseModel(0);  // harmless

    EXPECT_TRUE(cmdOpenModelFromCommandLine((system / "bridge/bridge.db1").c_str()));
    EXPECT_EQ(beams(), 1) << "what was saved, not what was drawn after it";
    // Given the folder instead of the database file, and without a close in between. A count of 2
    // would mean the beams were read on top of those already there.
    EXPECT_TRUE(cmdOpenModelFromCommandLine((system / "bridge").c_str())) << "again, over the open one";
    EXPECT_EQ(beams(), 1);
    EXPECT_EQ(lastModel(), system / "bridge");
}

TEST(Models, TellThatTheyAreBeingOpened) {
    struct : fenestra::Observer_i {
        // The text is gone again once the opening returns, so it can only be caught while messages
        // are pumped. The set keeps each text once, however many pumps see it.
        bool OnPump(int) override {
            shown.insert(daf_getstatusbartext("main_frame", "status_text_1"));
            return false;
        }
        std::set<std::string> shown;
    } screen;
    System system;
    system.NewModel("bridge");
    cmdCloseModel(0);

    // Attached only around the opening, so that texts of the creation and closing before it are
    // not collected. The observer lives on the stack and has to be detached before the test ends.
    fenestra::Attach(&screen);
    EXPECT_TRUE(cmdOpenModelFromCommandLine((system / "bridge").c_str()));
    fenestra::Detach(&screen);
    EXPECT_TRUE(screen.shown.contains("Opening model"));
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), "");
}

// Saving also stores the window geometry in the model. That change must not become an undo step of
// its own, nor cut off the steps waiting to be redone.
TEST(Models, AreSavedWithoutAStepToTakeBack) {
    System system;
    system.NewModel();
    system.OpenView(1);
    addBeam(0);
    addBeam(1);
    daf_setframelocation("View_01 window_1", 70, 80);
    daf_setframesize("View_01 window_1", 500, 300);
    ASSERT_TRUE(system.SaveModel());
    // If the save had added a step, this undo would take back the geometry and leave two beams.
    system.Run("acmd_undo");
    EXPECT_EQ(beams(), 1);
    // The second beam is now waiting for a redo. The save has to store the new place and still
    // leave that redo working, which the count of 2 below shows.
    daf_setframelocation("View_01 window_1", 90, 80);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(model::Model_i::Get()->ListModelViews().begin()->geometry.substr(0, 5), "90 80") << "though there is a step to repeat";
    EXPECT_FALSE(cmdModelHasUnsavedChanges());
    system.Run("acmd_redo");
    EXPECT_EQ(beams(), 2);

    // Puts a save between the second and the third beam, so the walk back to 0 and forward to 3
    // crosses it in both directions.
    ASSERT_TRUE(system.SaveModel());
    addBeam(2);
    for (const int count : {2, 1, 0}) {
        system.Run("acmd_undo");
        EXPECT_EQ(beams(), count);
    }
    for (const int count : {1, 2, 3}) {
        system.Run("acmd_redo");
        EXPECT_EQ(beams(), count);
    }

    for (const int x : {110, 130}) {
        daf_setframelocation("View_01 window_1", x, 80);
        ASSERT_TRUE(system.SaveModel());
    }
    system.Run("acmd_undo");
    EXPECT_EQ(beams(), 2) << "after two saves as well";
    system.Run("acmd_redo");
    // Neither the undo nor the redo brings back an older place: 130 from the last save stays, not
    // 110 or 90.
    EXPECT_EQ(model::Model_i::Get()->ListModelViews().begin()->geometry.substr(0, 6), "130 80");
}

TEST(Models, DoNotGrowByBeingOpened) {
    System system;
    system.NewModel();
    system.OpenView(1);
    ASSERT_TRUE(system.SaveModel());
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(model::store::Db().Count(DB_DELETED_TRACE), 0u) << "the windows of the last session leave no trace";
}

// A database that exists but cannot be read costs the open model its place: afterwards none is
// open. A name without a model is turned down earlier, and the open model stays.
TEST(Models, ThatCannotBeReadLeaveTheProgramReadyForOthers) {
    System system;
    system.NewModel();
    addBeam(0);
    system.SaveModel();
    const std::string good = readFile(system / "hall/hall.db1");
    std::string newer = good;
    newer[63] = 9;  // the version of the format
    // Four kinds of bad content: empty, another kind of file, cut off halfway, and whole but for
    // one byte. Each round ends with the good model open, so the next failure again starts from an
    // open model.
    for (const std::string& content : {std::string(), std::string("%PDF-1.7"), good.substr(0, good.size() / 2), newer}) {
        const std::string database = system / "bad/bad.db1";
        writeFile(database, content);
        EXPECT_FALSE(system.OpenModel("bad"));
        EXPECT_FALSE(models().IsModelOpen());
        EXPECT_FALSE(dam_isactionenabled("save_grp"));
        EXPECT_EQ(frameTitle(), "Vorsk Girdex ");
        // A failed opening must leave the file byte for byte as it was and leave no lock behind.
        EXPECT_EQ(readFile(database), content);
        EXPECT_FALSE(fs::exists(database + ".locked"));
        EXPECT_TRUE(system.OpenModel());
        EXPECT_EQ(beams(), 1);
    }
    EXPECT_FALSE(system.OpenModel("nowhere"));
    EXPECT_EQ(beams(), 1) << "the open one stays";
}

TEST(Models, KeepTheSelectionWhenAStepIsTakenBack) {
    System system;
    system.NewModel();
    // The older beam is selected, since the undo removes the newer one. The selected object itself
    // therefore exists throughout.
    const int kept = addBeam(0);
    addBeam(1);
    selt_select_object(SELT_ADD, kept, 0, DB_PART);
    const auto selected = [] {
        std::vector<int> ids, subs, types;
        selt_get_selected_arrays(ids, subs, types);
        return ids;
    };
    for (const char* command : {"acmd_undo", "acmd_redo", "acmd_redo"}) {  // the last one finds nothing to do
        system.Run(command);
        EXPECT_EQ(selected(), std::vector{kept}) << command;
    }
}
