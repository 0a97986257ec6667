/*
 * Saves the picture of an open view, first by a direct call and then through the dialog, and
 * checks the files that result by their first bytes.
 */
#include "dialogs/views/snapshot.h"

#include <gtest/gtest.h>

#include "fundora/file.h"
#include "support/system.h"

TEST(Snapshots, SaveWhatAViewShows) {
    System system;
    system.NewModel();
    system.OpenView(1);
    // A file that cannot be loaded counts as empty text and so as no picture.
    const auto isPicture = [](const std::string& file) { return tools::LoadFile(file).value_or("").starts_with("\x89PNG"); };
    const std::string file = system / "hall/view.png";
    EXPECT_EQ(diaSnapshotToFile("", file.c_str()), 1);
    EXPECT_TRUE(isPicture(file));
    EXPECT_EQ(diaSnapshotToFile("", ""), 0);

    system.Run("diaDisplaySnapshotDialog");
    const std::string first = fenestra::drive::Text("snapshot_dialog", "filename");
    system.Press("snapshot_dialog", "take_snapshot");
    EXPECT_TRUE(isPicture(first)) << first;
    EXPECT_NE(fenestra::drive::Text("snapshot_dialog", "filename"), first) << "the next one goes into a file of its own";
    fenestra::drive::Type("snapshot_dialog", "filename", first);
    // The answer is set up before the press, as the question comes up during it.
    system.Answer("exists already", 2);
    system.Press("snapshot_dialog", "take_snapshot");
}
