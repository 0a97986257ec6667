/*
 * Checks that registry values outlive the process that wrote them, through a file named by an
 * environment variable. The tests start the disabled one below with the name of a step; its
 * expectations decide the exit code, and the file carries the state from step to step. Two
 * programs that write at the same time and a damaged file are covered as well.
 */
#include "os/registry.h"

#include <gtest/gtest.h>

#include "steps.h"
#include "support/folders.h"

// Each process has one registry, so that each step is a process of its own.
namespace {

const std::string key = "Software\\Vorsk\\Girdex\\21.0";

// Gives 0 if the expectations of the step held and -1 if the process couldn't be started.
int run(const std::string& file, const std::string& step, const std::string& output = "/dev/null") {
    return runStep("RegistryStep.*", {{"QZT_REGISTRY_FILE", file}, {"REGISTRY_STEP", step}}, output);
}

}  // namespace

// The steps write, read and two build on the file that the one before left, so they must run in
// this order.
TEST(RegistryStep, DISABLED_Run) {
    const std::string step = getenv("REGISTRY_STEP");
    if (step == "write") {
        EXPECT_TRUE(os::RegSetInt(1, key + "\\Common", "ToolbarsV14Visible", -7));
        // The value holds a line break, an equals sign and s:, which look like parts of the file's
        // own format and must come back unchanged.
        EXPECT_TRUE(os::RegSetString(1, key + "/Common", "LastModel", "C:\\Bürogebäude=s:neu\n2. line"));
        // FC is ü in the Western code page and not valid UTF-8; the next step expects it back as
        // UTF-8.
        EXPECT_TRUE(os::RegSetString(1, key + "/Common", "User", "M\xFCller"));
        // In the file this name could be mistaken for the head of a section. Its text 12 must also
        // be readable as a number.
        EXPECT_TRUE(os::RegSetString(1, key + "/Windows", "[Main]", "12"));
        // Replaces -7 by 8, since keys and names ignore case and either slash separates. The name
        // keeps the spelling it was first given.
        EXPECT_TRUE(os::RegSetInt(1, "SOFTWARE/vorsk/girdex/21.0/COMMON", "TOOLBARSV14VISIBLE", 8)) << "the same value";
        EXPECT_FALSE(os::RegSetInt(2, key, "x", 1)) << "the machine's part is read-only";
        // A name with a line break is refused, as the file keeps one value to a line.
        EXPECT_FALSE(os::RegSetInt(1, key, "a\nb", 1));
        // Saved at the exit
    } else if (step == "read") {
        EXPECT_EQ(os::RegGetInt(1, key + "/common", "toolbarsv14visible"), 8);
        EXPECT_EQ(os::RegGetString(1, key + "/Common", "ToolbarsV14Visible"), "8");
        EXPECT_EQ(os::RegGetString(1, key + "/Common", "LastModel"), "C:\\Bürogebäude=s:neu\n2. line");
        // Text that is no number gives nothing instead of 0.
        EXPECT_EQ(os::RegGetInt(1, key + "/Common", "LastModel"), std::nullopt);
        EXPECT_EQ(os::RegGetString(1, key + "/Common", "User"), "Müller");
        EXPECT_EQ(os::RegGetInt(1, key + "/Windows", "[Main]"), 12);
        EXPECT_EQ(os::RegKeys(1, key), (std::vector<std::string>{"Common", "Windows"}));
        EXPECT_EQ(os::RegNames(1, key + "/Common"), (std::vector<std::string>{"ToolbarsV14Visible", "LastModel", "User"}));
    } else if (step == "two") {
        // This program read the file before the other one changed it. Both changes last.
        EXPECT_EQ(os::RegGetInt(1, key, "Theirs"), std::nullopt);
        EXPECT_TRUE(os::RegSetInt(1, key, "Ours", 1));
        EXPECT_TRUE(os::RegDelete(1, key + "/Windows"));
        // Starts the second program while this one still works with what it read earlier.
        EXPECT_EQ(run(getenv("QZT_REGISTRY_FILE"), "other"), 0);
        // Has to merge and not just overwrite: Theirs is taken over from the file, while the
        // deleted key Windows must not return.
        EXPECT_TRUE(os::RegFlush());
        EXPECT_EQ(os::RegGetInt(1, key, "Theirs"), 2);
        EXPECT_EQ(os::RegKeys(1, key), (std::vector<std::string>{"Common"}));
    } else if (step == "other") {
        EXPECT_TRUE(os::RegSetInt(1, key, "Theirs", 2));
    } else if (step == "damaged") {
        EXPECT_EQ(os::RegGetInt(1, "A", "good"), 1);
        EXPECT_EQ(os::RegGetInt(1, "A", "bad"), std::nullopt);
        EXPECT_EQ(os::RegGetInt(1, "B", "also good"), 2);
    }
}

TEST(Registry, KeepsValuesForTheNextProgram) {
    const TemporaryFolder folder;
    const std::string file = folder / "registry.ini";
    ASSERT_EQ(run(file, "write"), 0);
    ASSERT_EQ(run(file, "read"), 0);
    ASSERT_EQ(run(file, "two"), 0);
}

TEST(Registry, SetsADamagedFileAside) {
    const TemporaryFolder folder;
    // Three lines are bad: the number 1x, the stray bytes and the last line, which breaks off. The
    // good value after them must still be read, so the reader can't stop at the first fault.
    const std::string damaged = "[A]\ngood=i:1\nbad=i:1x\n\xFF\xFE\x01\n[B]\nalso good=i:2\nhalf a li";
    writeFile(folder / "registry.ini", damaged);
    ASSERT_EQ(run(folder / "registry.ini", "damaged", folder / "output"), 0);
    EXPECT_NE(readFile(folder / "output").find("3 damaged lines"), std::string::npos);

    std::string aside;
    for (const auto& entry : std::filesystem::directory_iterator(folder.path()))
        if (entry.path().string().find(".damaged_") != std::string::npos) aside = entry.path();
    EXPECT_EQ(readFile(aside), damaged) << "nothing is lost";
    std::filesystem::remove(aside);
    // The first run has to have replaced the file by a sound one; otherwise the same lines would
    // be reported again.
    ASSERT_EQ(run(folder / "registry.ini", "damaged", folder / "output"), 0);
    EXPECT_EQ(readFile(folder / "output").find("damaged line"), std::string::npos) << "the next program finds a sound file";
}
