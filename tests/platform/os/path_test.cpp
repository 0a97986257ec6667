/*
 * Checks how paths in foreign spelling are turned into native ones and matched with files on disk
 * regardless of case. The lookup may remember folder listings, so some tests change a folder
 * between two lookups and expect the new file to be found. File locks and the names of the shipped
 * files are covered as well.
 */
#include "os/path.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "os/listing.h"
#include "os/text.h"
#include "support/folders.h"

TEST(Path, IsNativeWhateverTheSeparators) {
    const std::pair<const char*, const char*> cases[] = {
        {"C:\\models\\hall", "C:/models/hall"},
        {"\\\\server\\share\\x", "/server/share/x"},
        {"a//b\\/c", "a/b/c"},
        {".\\a\\.\\b.txt", "a/b.txt"},
        {"./", "."},
        {".//a", "a"},
        {"/", "/"},
        {"", ""},
        {"a\\", "a/"},
        {"..\\x", "../x"},
        {".hidden", ".hidden"},
    };
    for (const auto& [path, native] : cases) EXPECT_EQ(os::NativePath(path), native) << path;
}

TEST(Path, IsFoundWhateverTheCaseOfItsLetters) {
    const TemporaryFolder folder;
    writeFile(folder / "Träger und Stützen/Größe 1.INP", "x");
    writeFile(folder / "same/Name", "x");
    writeFile(folder / "same/name", "x");
    const std::string base = folder.path();

    EXPECT_EQ(os::FindPath(base + "\\träger UND stützen\\GRÖSSE 1.inp"), std::nullopt) << "ß has no capital here";
    EXPECT_EQ(os::FindPath(base + "\\TRÄGER und stützen\\grÖße 1.inp"), base + "/Träger und Stützen/Größe 1.INP");
    // Here the umlauts are a plain letter followed by the combining mark U+0308, while the lookup
    // below uses single characters. Both forms must match, but a name without the umlaut must not.
    writeFile(folder / "same/Pla\u0308ne Su\u0308d.dxf", "x");  // as it comes out of an archive that was packed elsewhere
    EXPECT_EQ(os::FindPath(base + "/same/PLÄNE Süd.dxf"), base + "/same/Pla\u0308ne Su\u0308d.dxf");
    EXPECT_EQ(os::FindPath(base + "/same/Plane Süd.dxf"), std::nullopt);
    EXPECT_EQ(os::FindPath(base + "/SAME/name"), base + "/same/name") << "the exact name wins";
    // Neither file is spelled NAME. N is 0x4E and n is 0x6E, so Name comes first.
    EXPECT_EQ(os::FindPath(base + "/same/NAME"), base + "/same/Name") << "else the first in byte order";
    EXPECT_EQ(os::FindPath(base + "/same/none/name"), std::nullopt);

    // Files that are written don't get a second spelling, neither do new ones in a folder.
    EXPECT_EQ(os::PathForWriting(base + "/SAME/NAME"), base + "/same/Name");
    // The folder exists and keeps its spelling same; New.txt doesn't exist and is taken as it was
    // given.
    EXPECT_EQ(os::PathForWriting(base + "\\Same\\New.txt"), base + "/same/New.txt");

    // A listing that was read just before the folder changed is not used again.
    EXPECT_EQ(os::FindPath(base + "/same/LATER"), std::nullopt);
    // The failed lookup above has just read the folder. Without a fresh look, this file would stay
    // unseen.
    writeFile(folder / "same/later", "x");
    EXPECT_EQ(os::FindPath(base + "/same/LATER"), base + "/same/later");

    // One that is remembered is read again as soon as the folder changes.
    const timespec old[2] = {{1000, 0}, {1000, 0}};
    // Dates the folder far back, so that its listing counts as settled and can be remembered.
    // Writing the next file moves the time on, which must make the listing invalid.
    utimensat(AT_FDCWD, (folder / "same").c_str(), old, 0);
    EXPECT_EQ(os::FindPath(base + "/same/LAST"), std::nullopt);
    writeFile(folder / "same/last", "x");
    EXPECT_EQ(os::FindPath(base + "/same/LAST"), base + "/same/last");
}

TEST(Path, LocksExcludeEachOther) {
    const TemporaryFolder folder;
    // The two objects stand for two programs: a lock excludes another one even within the same
    // process.
    os::FileLock_c one, other;
    EXPECT_TRUE(one.TryLock(folder / "lock"));
    EXPECT_FALSE(other.TryLock(folder / "lock"));
    EXPECT_FALSE(other.Lock(folder / "lock", 20));
    // Assigning an empty lock releases the file, so that the shared locks below can be had.
    one = {};
    EXPECT_TRUE(one.TryLock(folder / "lock", true) && other.TryLock(folder / "lock", true)) << "readers share";
    EXPECT_FALSE(one.TryLock(folder / "none/lock"));
}

TEST(Path, ShippedNamesDifferInMoreThanTheCaseOfTheirLetters) {
    if (!std::filesystem::exists(runFolder())) GTEST_SKIP() << "the environment is not built";
    std::map<std::string, std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(runFolder())) {
        const std::string name = entry.path();
        // Folds the whole path to lower case. try_emplace keeps the first path under that key, so
        // on a clash the message can name both.
        const auto [known, isNew] = names.try_emplace(os::ToLower(name), name);
        EXPECT_TRUE(isNew) << name << " and " << known->second;
    }
}
