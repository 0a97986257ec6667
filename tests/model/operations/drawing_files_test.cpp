// Files of drawings go when nothing can lead back to them any more, and not before.

#include "model/operations/drawing_files.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <chrono>
#include <csignal>
#include <filesystem>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "fenestra/dialogs.h"
#include "fundora/directory.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"
#include "plana/records/list_entry.h"
#include "shell/lifecycle/undo_redo.h"
#include "support/system.h"

namespace fs = std::filesystem;

namespace {

drawings::Drawings_i& all() { return *drawings::Drawings_i::Get(); }

// The scope and the open tables enclose both the view and the drawing that is stored with it. The
// commit at the end makes them a step of their own for undo.
int draw(const char* name) {
    all().BeginCreationScope();
    all().OpenTables();
    grclaView_c view;
    EXPECT_TRUE(view.Insert());
    const int drawing = all().StoreDrawing(name, 0, drawings::KIND_GENERAL, 0, {"Plan", "", "", ""}, 1);
    all().CloseTables();
    all().EndCreationScope();
    models().CommitChanges();
    return drawing;
}
// Closes with "no", so that looking does not write a file; edit() closes with "save" and adds one
// each time.
bool opens(const char* name) { return all().OpenDrawing(all().FindDrawing(name), 0) && all().CloseDrawing("no"); }
void edit(const char* name) {
    ASSERT_TRUE(all().OpenDrawing(all().FindDrawing(name), 0));
    ASSERT_TRUE(all().CloseDrawing("save"));
}

}  // namespace

TEST(DrawingFiles, GoOnceNothingLeadsBackToThem) {
    System system;
    system.NewModel();
    const fs::path folder = fs::path(db_get_project_directory_name()) / "drawings";
    const auto files = [&] {
        return std::ranges::count_if(fs::directory_iterator(folder), [](const auto& file) { return file.path().extension() == ".dg"; });
    };
    // Sets the files back in time, so that the safety period can pass without waiting.
    const auto age = [&](int hours) {
        for (const auto& file : fs::directory_iterator(folder))
            fs::last_write_time(file, fs::file_time_type::clock::now() - std::chrono::hours(hours));
    };
    optOptions_c::Get().SetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD", 2);
    draw("G   [1]");
    ASSERT_TRUE(system.SaveModel());
    edit("G   [1]");
    edit("G   [1]");
    // One file from draw() and one from each edit. The saved model names the first, the open one
    // the third, and nothing the second. A direct call removes that one at once, though it is new;
    // the age counts in the saves below.
    EXPECT_EQ(files(), 3);
    EXPECT_TRUE(RemoveUnnecessaryDrawingFiles());
    EXPECT_EQ(files(), 2) << "the saved model still names the first one";
    ASSERT_TRUE(system.OpenModel()) << "without saving";
    EXPECT_TRUE(opens("G   [1]"));

    // After a save. One that fails, with the model half written, removes nothing.
    edit("G   [1]");
    // Old enough to go, so that only the failed save can be what keeps them.
    age(24 * 30);
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // Only the soft limit is lowered, so it can be raised again afterwards. The signal has to be
    // ignored, as it would otherwise end the process instead of letting the write fail.
    const rlimit small{4096, unlimited.rlim_max};
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(system.SaveModel());
    setrlimit(RLIMIT_FSIZE, &unlimited);
    dad_deletedialog("Message dialog");
    EXPECT_EQ(files(), 3);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(files(), 2) << "the backup still names the one before";
    // With a period of 2, files aged 71 hours stay and files aged 73 hours go.
    age(24 * 3 - 1);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(files(), 2) << "too young";
    age(24 * 3 + 1);
    ASSERT_TRUE(system.SaveModel());
    EXPECT_EQ(files(), 1);
    EXPECT_TRUE(opens("G   [1]"));

    // What undo and redo bring back can still be opened.
    draw("G   [2]");
    cmdPerformUndo();
    EXPECT_TRUE(RemoveUnnecessaryDrawingFiles());
    cmdRedo();
    EXPECT_TRUE(opens("G   [2]"));
    ASSERT_TRUE(all().DeleteDrawing(all().FindDrawing("G   [2]")));
    models().CommitChanges();
    // Saved twice, so that neither the model nor its backup names the drawing and only undo can
    // still lead to its file.
    ASSERT_TRUE(system.SaveModel() && system.SaveModel());
    EXPECT_TRUE(RemoveUnnecessaryDrawingFiles());
    cmdPerformUndo();
    EXPECT_TRUE(opens("G   [2]"));
    cmdRedo();
    ASSERT_TRUE(system.SaveModel() && system.OpenModel());
    EXPECT_EQ(files(), 2);
    system.Answer("Remove the files of drawings", 1);
    system.Run("acmdRemoveUnnecessaryDrawingFiles");
    EXPECT_EQ(files(), 1) << "gone for good";
}

TEST(DrawingFiles, AreThereForAllThatUndoBringsBack) {
    System system;
    system.NewModel();
    draw("G   [1]");
    draw("G   [2]");
    db_drawing_c_tag entry;
    ASSERT_TRUE(all().ReadDrawingEntry("G   [2]", entry));
    // Changes the title only: edit() below still finds the drawing as G   [2]. The new title and
    // the deletion are committed together, so one undo is about both.
    entry.name = "Ground floor";
    ASSERT_TRUE(all().WriteDrawingEntry(entry) && all().DeleteDrawing(all().FindDrawing("G   [1]")));
    models().CommitChanges();
    edit("G   [2]");  // it stays as it is now; the other one comes back
    ASSERT_TRUE(system.SaveModel() && system.SaveModel());
    EXPECT_TRUE(RemoveUnnecessaryDrawingFiles());
    cmdPerformUndo();
    EXPECT_TRUE(opens("G   [1]"));

    // Not when a newer one has its name.
    ASSERT_TRUE(all().DeleteDrawing(all().FindDrawing("G   [1]")));
    models().CommitChanges();
    const int fresh = draw("G   [1]");
    edit("G   [1]");
    // Two steps back reach past the new drawing and the deletion before it. The new one has been
    // edited and stays, and the deleted one must not appear beside it under the same name.
    cmdPerformUndo();
    cmdPerformUndo();
    EXPECT_EQ(all().FindDrawing("G   [1]"), fresh);
    EXPECT_EQ(all().GetAllDrawingIds().size(), 2u);
}
