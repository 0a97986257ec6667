/*
 * Exercises writing, reading, copying, renaming and saving on a real file system: what is stored,
 * what is refused, and what stays behind when a write fails or its process is killed. Each test
 * makes its own TemporaryFolder, writes through the functions under test and looks at the result
 * through readFile, a second open or a folder listing. The model folder and the compression
 * settings outlive a single call, so the test that sets them puts them back at its end. Two tests
 * skip themselves where the machine gives them no small disk or no locale with a decimal comma.
 */
#include "fundora/file.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <random>

#include "fundora/archive.h"
#include "fundora/directory.h"
#include "fundora/save_files.h"
#include "os/process.h"
#include "support/comma_locale.h"
#include "support/folders.h"

namespace {

// The seed is fixed, so equal sizes give equal bytes and a test can build its expected content
// again. About one byte in five is a line end and the others are letters from a to t. There is
// never a zero byte, which lets the text pass through "%s" whole.
std::string randomBytes(size_t size) {
    std::mt19937 random(7);
    std::string bytes(size, 0);
    for (char& c : bytes) c = static_cast<char>(random() % 5 ? 'a' + random() % 20 : '\n');
    return bytes;
}

}  // namespace

TEST(File, ThatOnlyItsUserMayReadStaysSo) {
    const TemporaryFolder folder;
    const std::string path = folder / "passwords";
    ASSERT_TRUE(tools::SaveFile(path, "old"));
    std::filesystem::permissions(path, std::filesystem::perms(0600));
    // The second save meets a file whose mode was narrowed to 0600. If it put a new file with
    // default rights in its place, the passwords would become readable to others.
    ASSERT_TRUE(tools::SaveFile(path, "new"));
    EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0600));
}

TEST(File, TakesNoPlaceOfAPipeOrDevice) {
    const TemporaryFolder folder;
    const std::string pipe = folder / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Opening a pipe for writing waits until somebody reads it, so the save has to refuse by the
    // kind of file and return. The pipe must still be a pipe afterwards, not replaced by a regular
    // file.
    EXPECT_FALSE(tools::SaveFile(pipe, "x"));
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST(File, ReadsBackWhatWasWrittenPlainOrCompressed) {
    const TemporaryFolder folder;
    const std::string content = randomBytes(300'000);
    for (const char* mode : {"w", "wbz", "wz"}) {
        const std::string path = folder / "file";
        ToolFilePtr file = tool_open(path, mode);
        // The content goes in by two calls, 70,000 bytes and then 230,000 through the formatter,
        // which must have no smaller limit for one "%s".
        ASSERT_TRUE(tool_fwrite(std::string_view(content).substr(0, 70'000), file.get()));
        EXPECT_EQ(tool_fprintf(file.get(), "%s", content.substr(70'000).c_str()), 230'000);
        // The position counts bytes of content, also where fewer bytes reach the disk.
        EXPECT_EQ(tool_ftell(file.get()), 300'000);
        ASSERT_TRUE(tool_close(file));
        // Two truths are compared: the size on disk is 300,000 for "w" and must be something else
        // for the two compressed modes.
        EXPECT_EQ(tool_get_file_size(path) == 300'000, std::string(mode) == "w");
        EXPECT_EQ(tools::LoadFile(path), content) << mode;

        file = tool_open(path, "a");  // more of the same kind
        tool_fwrite("the end", file.get());
        ASSERT_TRUE(tool_close(file));

        file = tool_open(path, "r");
        std::string lines;
        // Lines come without their line end, so the loop adds one to each. The last line has none
        // in the file, hence the additional one after "the end" in the expected text.
        for (std::string line; tool_read_line(file.get(), line);) lines += line + "\n";
        EXPECT_EQ(lines, content + "the end\n");
        EXPECT_TRUE(tool_feof(file.get()));
        char bytes[4];
        // The first place reads across the seam of the append: two bytes of the old content, then
        // "th". The next goes far back and the last forward again, which a compressed stream can't
        // do by simply moving a file offset.
        for (const int64_t place : {299'998, 100, 150'000}) {
            ASSERT_TRUE(tool_fseek(file.get(), place));
            ASSERT_EQ(tool_fread(bytes, 4, file.get()), 4u);
            EXPECT_EQ(std::string(bytes, 4), (content + "the end").substr(place, 4)) << mode << place;
            EXPECT_EQ(tool_ftell(file.get()), place + 4);
        }
    }
    // A compressed file that was cut off is no whole file.
    const std::string packed = readFile(folder / "file");
    // The loop ended with mode "wz", so the file cut in half here is a compressed one. Loading
    // must give nothing instead of the readable first half, and a failed copy must not leave its
    // target.
    writeFile(folder / "file", packed.substr(0, packed.size() / 2));
    EXPECT_EQ(tools::LoadFile(folder / "file"), std::nullopt);
    EXPECT_FALSE(tool_copy_file_with_compression(folder / "file", folder / "copy", false));
    EXPECT_FALSE(tool_exist_file(folder / "copy"));
}

TEST(File, OnlyFilesOfTheModelAreCompressedUnasked) {
    const TemporaryFolder folder;
    db_initjobname(folder / "model");
    std::filesystem::create_directories(folder / "model/drawings");
    // Tells whether a new file was compressed: 1000 equal letters take less than 1000 bytes on
    // disk only then. The file is closed before its size is asked, since buffered bytes are not
    // yet on disk.
    const auto packed = [&](const std::string& name) {
        ToolFilePtr file = tool_open(folder / name, "w");
        tool_fwrite(std::string(1000, 'x'), file.get());
        return tool_close(file) && tool_get_file_size(folder / name) < 1000;
    };
    EXPECT_FALSE(packed("model/a.dat"));
    dbSetFileCompressEnabled(true);
    EXPECT_TRUE(packed("model/a.dat") && packed("model/drawings/b.DG"));
    // Settings and logs stay plain even inside the model. "models.dat" only begins with the same
    // letters as the model folder, so comparing the path's start without its separator would
    // wrongly pack it.
    EXPECT_FALSE(packed("model/options.ini") || packed("model/a.LOG") || packed("outside.dat") || packed("models.dat"));
    // A filter entry may be a bare ending or a pattern, with blanks after the semicolon. It
    // replaces the default choice, so a.dat is plain again.
    dbSetFileCompressFilter("dg; *.dgx");
    EXPECT_TRUE(packed("model/b.dg") && packed("model/b.dgx"));
    EXPECT_FALSE(packed("model/a.dat"));
    dbSetFileCompressFilter({});
    dbSetFileCompressEnabled(false);
    db_set_jobname({}, {});
}

TEST(File, SkipsWhatTheReaderDoesNotWant) {
    const TemporaryFolder folder;
    const std::string path = folder / "a.ini";
    writeFile(path, "first \r\n\n  // no\n#no\n;no\n #yes\n/* block\nno */ after\n/* one */\n  last");
    using Lines_t = std::vector<std::string>;
    // Without flags only the line ends go, "\r\n" as well as "\n". The blank after "first", the
    // empty line and all comments stay.
    EXPECT_EQ(tool_read_lines(path),
              (Lines_t{"first ", "", "  // no", "#no", ";no", " #yes", "/* block", "no */ after", "/* one */", "  last"}));
    // With 7 the lines are trimmed, and empty ones and those with a comment sign are dropped. A #
    // counts only in the first column, so " #yes" stays as "#yes", and block comments are not
    // understood here.
    EXPECT_EQ(tool_read_lines(path, 7), (Lines_t{"first", "#yes", "/* block", "no */ after", "/* one */", "last"}));

    const auto sensible = [&](int kind) {
        Lines_t lines;
        const ToolFilePtr file = tool_open(path, "r");
        // An empty result means the end of the file, so the reader has to pass over empty and
        // commented lines itself. Otherwise this loop would stop at the file's second line.
        for (std::string line; !(line = tools::ReadLineIgnoreComments(file.get(), kind)).empty();) lines.push_back(line);
        return lines;
    };
    // Kind 0 drops lines with # even when indented, kind 1 keeps them. Both follow a block comment
    // over the line end and keep the "after" behind it.
    EXPECT_EQ(sensible(0), (Lines_t{"first", ";no", "after", "last"}));
    EXPECT_EQ(sensible(1), (Lines_t{"first", "#no", ";no", "#yes", "after", "last"}));
}

TEST(File, ChangesAFileInItsMiddle) {
    const TemporaryFolder folder;
    writeFile(folder / "file", "0123456789");
    ToolFilePtr file = tool_open(folder / "file", "r+");
    char byte;
    ASSERT_EQ(tool_fread(&byte, 1, file.get()), 1u);
    // C streams demand a seek between reading and writing. None is made here, so the tool
    // functions have to keep the position themselves: read 0, overwrite 1 and 2, then read 3.
    ASSERT_TRUE(tool_fwrite("AB", file.get()));
    ASSERT_EQ(tool_fread(&byte, 1, file.get()), 1u);
    EXPECT_EQ(byte, '3');
    ASSERT_TRUE(tool_close(file));
    EXPECT_EQ(readFile(folder / "file"), "0AB3456789");
}

TEST(File, IsFoundUnderNamesFromOtherSystems) {
    const TemporaryFolder folder;
    std::string deep = folder.path();
    while (deep.size() < 3750) deep += "/" + std::string(120, 'd') + " Gebäude";
    // The folder ends between 3750 and 3879 bytes, as each turn adds 130. With 205 more for the
    // name the path has at most 4084, just below Linux's limit of 4096.
    const std::string path = deep + "/" + std::string(200, 'f') + ".txt";
    EXPECT_TRUE(tool_mkdir(deep));
    EXPECT_TRUE(tools::SaveFile(path, "x")) << path.size() << " bytes long";

    std::string foreign = path;
    std::ranges::replace(foreign, '/', '\\');
    // Finds an f ten bytes before the end, inside the run of 200. Twenty letters from fifty before
    // it become capitals, so the name differs in case and the path in its separators.
    const size_t name = foreign.rfind('f', foreign.size() - 10);
    foreign.replace(name - 50, 20, 20, 'F');
    EXPECT_EQ(tools::LoadFile(foreign), "x");
    EXPECT_TRUE(tools::SaveFile(foreign, "y"));
    EXPECT_EQ(tool_get_dir_files(deep).size(), 1u) << "no second file that differs only in case";
    EXPECT_EQ(tools::LoadFile(path), "y");

    EXPECT_FALSE(tools::SaveFile(path + std::string(4000, 'x'), "x"));
    EXPECT_EQ(tool_fopen(std::string(100'000, 'x'), "w"), nullptr);
    EXPECT_EQ(tool_fopen(folder.path().string(), "r"), nullptr) << "a folder is no file";
}

TEST(File, RenamingReplacesAndComparingLooksInside) {
    const TemporaryFolder folder;
    writeFile(folder / "old", "old");
    writeFile(folder / "new", "new");
    EXPECT_TRUE(tool_rename_file(folder / "new", folder / "old"));
    EXPECT_EQ(readFile(folder / "old"), "new");
    EXPECT_FALSE(tool_exist_file(folder / "new"));
    // Both names mean the same file when case is ignored, so a rename that first removes its
    // target would lose the content.
    EXPECT_TRUE(tool_rename_file(folder / "old", folder / "OLD")) << "only other letters";
    EXPECT_EQ(tool_get_dir_files(folder.path().string()), (std::vector<std::string>{"OLD"}));

    ASSERT_TRUE(tool_copy_file_with_compression(folder / "old", folder / "packed", true));
    // These two bytes begin every gzip file. The source was asked for as "old" although the disk
    // now says "OLD".
    EXPECT_EQ(readFile(folder / "packed").substr(0, 2), "\x1F\x8B");
    EXPECT_EQ(tool_get_file_modification_time(folder / "packed"), tool_get_file_modification_time(folder / "OLD"));
    EXPECT_TRUE(tool_compare_files(folder / "packed", folder / "OLD"));
    // "new" is the beginning of "new!", so a comparison that stops at the shorter end would call
    // them equal.
    writeFile(folder / "longer", "new!");
    EXPECT_FALSE(tool_compare_files(folder / "longer", folder / "OLD"));

    writeFile(folder / "tree/a/b", "b");
    EXPECT_TRUE(tool_rename_file(folder / "tree", folder / "moved"));
    EXPECT_FALSE(tool_rename_file(folder / "moved", folder.path().string())) << "never over a folder";
    // The system's rename can't cross file systems, so the tree must be copied and then removed at
    // its old place. The process number keeps simultaneous runs apart.
    EXPECT_TRUE(tool_rename_file(folder / "moved", "/dev/shm/vorskgirdex_moved_" + std::to_string(getpid())));  // another file system
    EXPECT_EQ(readFile("/dev/shm/vorskgirdex_moved_" + std::to_string(getpid()) + "/a/b"), "b");
    EXPECT_FALSE(tool_exist_directory(folder / "moved"));
    EXPECT_TRUE(tool_rmdir("/dev/shm/vorskgirdex_moved_" + std::to_string(getpid()), true));
}

TEST(File, AFullDiskLeavesTheOldFileWhole) {
    ToolFilePtr full = tool_open("/dev/full", "w");
    // The byte may wait in a buffer, so this result is not checked. The device refuses it at the
    // latest when the file is closed.
    tool_fwrite("x", full.get());
    EXPECT_FALSE(tool_close(full)) << "closing tells";

    const TemporaryFolder folder;
    if (mount("tmpfs", folder.path().c_str(), "tmpfs", 0, "size=64k") != 0)
        GTEST_SKIP() << "a small disk can't be mounted here: " << strerror(errno);
    // Declared after the folder and therefore destroyed before it, also when an ASSERT leaves the
    // test early. The folder can be removed only once nothing is mounted on it.
    struct Unmount_s {
        std::string path;
        ~Unmount_s() { umount2(path.c_str(), MNT_DETACH); }
    } const unmount{folder.path()};

    const std::string path = folder / "settings", large = randomBytes(100'000);
    ASSERT_TRUE(tools::SaveFile(path, "old"));
    // 100,000 bytes don't fit into 64k, so this and each later attempt runs out of space midway.
    // After all of them "old" must still be there.
    EXPECT_FALSE(tools::SaveFile(path, large));

    ToolFilePtr file(gr_fopen(path, "w", false));
    tool_fwrite(large, file.get());
    EXPECT_FALSE(tool_close(file));
    // The failed close must be remembered: moving the unfinished file into place now would destroy
    // the good one.
    EXPECT_FALSE(gr_fmove(path));

    testing::internal::CaptureStdout();
    Archive_c archive;
    archive.Open(path, Archive_c::Store);
    archive << large;
    EXPECT_FALSE(archive.Close());
    EXPECT_NE(testing::internal::GetCapturedStdout().find("Error: cannot store"), std::string::npos);

    writeFile("/tmp/vorskgirdex_large_" + std::to_string(getpid()), large);
    // The source lies on another file system, so this needs a copy, which fails. Removing the
    // source afterwards succeeds only if the failed move left it there.
    EXPECT_FALSE(tool_rename_file("/tmp/vorskgirdex_large_" + std::to_string(getpid()), path));
    EXPECT_TRUE(tool_remove_file("/tmp/vorskgirdex_large_" + std::to_string(getpid())));

    EXPECT_EQ(readFile(path), "old");
    EXPECT_EQ(tool_get_dir_files(folder.path().string()).size(), 1u) << "nothing half-written stays";
}

TEST(File, KilledAtAnyMomentOfASave) {  // as catalogs, settings and drawing layouts are saved
    const TemporaryFolder folder;
    const std::string path = folder / "catalog", contents[] = {randomBytes(300'000), randomBytes(2'000'000)};
    std::mt19937 random(5);
    int found[2] = {};
    // At least 40 kills, and up to 400 until both the old and the new content were found at least
    // once.
    for (int kills = 0; kills < 40 || (kills < 400 && (!found[0] || !found[1])); ++kills) {  // a busy machine saves more slowly
        ASSERT_TRUE(tools::SaveFile(path, contents[0]));
        const pid_t saver = fork();
        // The child saves without end, the large content first, and never returns into the test
        // framework.
        if (saver == 0)
            for (int turn = 1;; ++turn) tools::SaveFile(path, contents[turn % 2]);
        // The moment is random below 8 ms. That limit grows by 8 ms after each 40 kills, so from
        // the 81st on it is 24 ms.
        usleep(random() % (8000 * (1 + kills / 40)));
        kill(saver, SIGKILL);
        // Waits until the saver is really gone, so that nothing writes while the file is read.
        waitpid(saver, nullptr, 0);
        const std::string content = readFile(path);
        ASSERT_TRUE(content == contents[0] || content == contents[1]) << "neither the old nor the new content";
        ++found[content == contents[1]];
    }
    EXPECT_GT(found[0], 0) << "the moments were badly chosen";
    EXPECT_GT(found[1], 0);
}

TEST(File, ManyAreSavedAtOnce) {
    const TemporaryFolder folder;
    writeFile(folder / "B7", "an old one");
    ASSERT_TRUE(tool_mkdir(folder / "b9"));
    std::vector<tools::NewFile_s> files;
    for (int i = 0; i < 50; ++i) files.push_back({"b" + std::to_string(i), std::to_string(i)});
    // The result lists the indexes of files that could not be saved. Only b9 fails, because a
    // folder stands there, and the others are saved all the same.
    EXPECT_EQ(tools::SaveFiles(folder / "", files), std::vector<size_t>{9}) << "a folder has that name";
    // b7 went into the existing B7, so the two contents read "7" and "49".
    EXPECT_EQ(readFile(folder / "B7") + readFile(folder / "b49"), "749");
    EXPECT_EQ(tool_get_files_from_dir(folder / "", "*").size(), 49u) << "nothing is left beside them";
    // Without the folder each of the 50 files is reported.
    EXPECT_EQ(tools::SaveFiles(folder / "missing", files).size(), files.size());
}

TEST(File, NumbersHaveAPointWhateverTheLocale) {
    const TemporaryFolder folder;
    const CommaLocale comma;
    if (!comma) GTEST_SKIP() << "no locale with a decimal comma can be made here";

    ToolFilePtr file = tool_open(folder / "a", "w");
    tool_fprintf(file.get(), "%.2f", 1234.5);
    tool_close(file);
    EXPECT_EQ(readFile(folder / "a"), "1234.50");

    tools::FOut_c stream(folder / "b", 9, false);
    // The locale could also group thousands, which would break 1234567 apart.
    stream.Stream() << 1234567 << ' ' << 0.5;
    EXPECT_TRUE(stream.Close());
    EXPECT_EQ(readFile(folder / "b"), "1234567 0.5");

    Archive_c archive;
    archive.Open(folder / "c", Archive_c::Store);
    archive << 0.1 << 1e-7;
    archive.Close();
    archive.Open(folder / "c", Archive_c::Load);
    double a = 0, b = 0;
    archive >> a >> b;
    // Compared exactly: the archive must write enough digits to bring back the same double.
    EXPECT_EQ(a, 0.1);
    EXPECT_EQ(b, 1e-7);
}
