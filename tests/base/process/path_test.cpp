/*
 * Checks the path helpers in two groups. The first works on texts, with results gathered in a
 * table and compared in one loop. The second needs real files in a temporary folder, and its steps
 * build on each other: create, write, search, then remove.
 */
#include "base/process/appl_path.h"

#include <gtest/gtest.h>

#include "support/folders.h"

TEST(Paths, AreJoinedCutAndNormalised) {
    const std::pair<std::string, const char*> cases[] = {
        {NormalizePathSeparators("data\\\\system//x.ini"), "data/system/x.ini"},
        {applJoinPath("", "a.ini"), "a.ini"},
        {applJoinPath("C\\data\\", "a.ini"), "C/data/a.ini"},
        {PathEnsureExtension("data.INI", "ini"), "data.INI.ini"},
        {PathEnsureExtension("data.ini", "ini"), "data.ini"},
        {PathRemoveExtension("v1.2\\data"), "v1.2\\data"},
        {PathRemoveExtension("v1.2/data.x.ini"), "v1.2/data.x"},
        {PathDirectoryOf("nowhere\\data\\a.ini"), "nowhere/data"},
        {PathDirectoryOf("a.ini"), "a.ini"},
        {DStringParentFolder("models\\hall\\\\").String(), "models"},
        {DStringParentFolder("hall").String(), ""},
        {DStringParentFolder("/").String(), ""},
        {StdPathFilenameOrEmpty("models\\hall.db1"), "hall.db1"},
        {StdPathFilenameOrEmpty("models/."), ""},
    };
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected);
    DString_c path;
    // The operands run from left to right, so a and b are in place before the empty component is
    // refused, which leaves a/b unchanged.
    EXPECT_TRUE(DStringAppendPathComponent(path, "a", '/') && DStringAppendPathComponent(path, "b", '/') &&
                !DStringAppendPathComponent(path, "", '/'));
    EXPECT_EQ(path, "a/b");
}

TEST(Paths, FilesAreFoundMadeAndRemoved) {
    const TemporaryFolder folder;
    const std::string first = folder / "first", second = folder / "second", file = second + "/User.ini";
    EXPECT_EQ(StdFsCreateDirectory(first), 1);
    EXPECT_EQ(StdFsCreateDirectory(first), 0);
    writeFile(file, "x");
    // An existing folder is returned whole, while a path that is not on disk loses its last part,
    // as nowhere/data/a.ini does above.
    EXPECT_EQ(PathDirectoryOf(second), second);
    EXPECT_EQ(applFindInFolders({first, second}, "user.ini"), file) << "whatever the case of letters";
    EXPECT_NE(applFileDateTimeText(file), "");
    EXPECT_TRUE(StdFsRemove(file) && !StdFsRemove(file));
    EXPECT_EQ(applFindInFolders({first, second}, "User.ini"), "");
}
