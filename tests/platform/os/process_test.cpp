/*
 * Covers splitting command lines, starting and stopping programs, finding them, and preparing the
 * environment they run in. The process test uses real shells and lets them report through files,
 * so it polls until those files or processes appear. The tests for programs and environment change
 * the current folder and variables of this whole process and must put them back at the end.
 */
#include "os/process.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>

#include "os/environment.h"
#include "os/path.h"
#include "support/folders.h"

TEST(Process, CommandLinesAreSplitAtBlanksOutsideQuotes) {
    using Words_t = std::vector<std::string>;
    // A backslash is an ordinary character unless a quote follows it. Quotes may open within a
    // word, so a"b c"d becomes the one word ab cd; an empty pair gives an empty word, and an open
    // quote runs to the end. Characters that are special to a shell mean nothing here.
    const std::pair<const char*, Words_t> cases[] = {
        {"\"C:\\My Tools\\a.exe\" -i  \"x y\" z", {"C:\\My Tools\\a.exe", "-i", "x y", "z"}},
        {"a\\b \\\"q\\\" \"\"", {"a\\b", "\"q\"", ""}},
        {"a\"b c\"d", {"ab cd"}},
        {"\"open end", {"open end"}},
        {"  ", {}},
        {"$(x) `y` ;z", {"$(x)", "`y`", ";z"}},
    };
    for (const auto& [line, words] : cases) EXPECT_EQ(os::SplitCommandLine(line), words) << line;
}

TEST(Process, StartsProgramsWithNothingOfOurs) {
    const TemporaryFolder folder;
    // If this descriptor were handed on, ls would count 5 entries instead of 4.
    const int ours = open("/dev/null", O_RDONLY);  // as a library leaves it: without close-on-exec
    auto run = os::Start("sh", {"-c", "echo $GREETING; pwd; ls /proc/self/fd | wc -l; kill -9 $$"},
                         {.folder = folder.path(), .environment = {{"GREETING", "hello"}}, .output = folder / "output"});
    ASSERT_TRUE(run);
    // The shell's last command kills the shell itself; an end by signal is reported as 128 plus
    // its number, here 128 + 9 = 137.
    EXPECT_EQ(run->Wait(), 128 + SIGKILL);
    close(ours);
    EXPECT_EQ(readFile(folder / "output"), "hello\n" + folder.path().string() + "\n4\n") << "three streams and the folder that ls reads";

    // Ending a program ends those that it started, too.
    run = os::Start("sh", {"-c", "sleep 100 & echo $! > child; wait"}, {.folder = folder.path()});
    while (!std::filesystem::exists(folder / "child") || readFile(folder / "child").empty()) usleep(1000);
    // The shell creates the file before it writes the number, which is why the loop above waits
    // for content and not just for the file.
    const int child = std::stoi(readFile(folder / "child"));
    for (int tries = 0; tries < 2000 && !os::CountProcesses("bin/SLEEP"); ++tries) usleep(1000);  // until then it is a copy of the shell
    // The name is given in capitals on purpose: the case of the letters doesn't matter to the
    // count.
    EXPECT_EQ(os::CountProcesses("bin/SLEEP") > 0, true);
    EXPECT_TRUE(run->IsRunning());
    EXPECT_TRUE(run->Stop());
    EXPECT_FALSE(run->IsRunning());
    // Signal 0 just asks whether the process exists. One that has ended but was not yet collected
    // by its parent still does, and shows the state Z after the closing bracket in its stat file;
    // that counts as ended, too.
    for (int i = 0;
         i < 1000 && kill(child, 0) == 0 && readFile("/proc/" + std::to_string(child) + "/stat").find(") Z") == std::string::npos; ++i)
        usleep(1000);
    EXPECT_TRUE(kill(child, 0) != 0 || readFile("/proc/" + std::to_string(child) + "/stat").find(") Z") != std::string::npos);

    testing::internal::CaptureStderr();
    EXPECT_FALSE(os::Start("no such program", {}));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Error: no such program: no such program\n");
}

TEST(Process, AModelFolderCannotReplaceInstalledPrograms) {
    const TemporaryFolder folder;
    // One name is also that of an installed program, the other exists nowhere else. Both files are
    // made executable, so that only their place can rule them out.
    for (const char* name : {"true", "only here"}) {
        writeFile(folder / name, "#!/bin/sh\n");
        chmod((folder / name).c_str(), 0700);
    }
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(folder.path());
    // A bare name is not looked up in the current folder, even if nothing else bears it. With ./
    // in front it is, and then the case and the ending .exe are ignored.
    EXPECT_NE(os::FindProgram("true.exe"), folder / "true");
    EXPECT_EQ(os::FindProgram("only here"), "");
    EXPECT_EQ(os::FindProgram("./ONLY here.EXE"), folder / "only here");
    EXPECT_EQ(os::FindProgram("./true"), folder / "true");
    std::filesystem::current_path(before);
}

TEST(Environment, GivesWhatTheProgramExpects) {
    const TemporaryFolder folder;
    const char* const names[] = {"USERNAME", "TMP", "TEMP", "TMPDIR", "USER", "XDG_CONFIG_HOME"};
    std::map<std::string, std::string> before;
    for (const char* name : names) {
        // Saved for the last line of the test, which takes an empty value as one that was not set.
        before[name] = os::GetEnv(name);
        unsetenv(name);
    }
    setenv("USER", "anna", 1);
    setenv("TMPDIR", folder.path().c_str(), 1);
    // Somebody waits under the name of our folder.
    std::filesystem::create_directory_symlink("/tmp", folder / "vorskgirdex-" + std::to_string(getuid()));
    os::PrepareEnvironment();
    // USERNAME was removed above, so the value must have come from USER; the lookup ignores the
    // case of the name.
    EXPECT_EQ(os::GetEnv("username"), "anna");
    const std::string temporary = os::GetEnv("TMP");
    struct stat state;
    // lstat doesn't follow links, so the link made above would fail S_ISDIR and a different folder
    // must have been chosen. The mask 077 covers the rights of the group and others: mode 0700
    // gives 0, mode 0755 would give 055.
    EXPECT_TRUE(temporary.starts_with(folder / "vorskgirdex-") && lstat(temporary.c_str(), &state) == 0 && S_ISDIR(state.st_mode) &&
                (state.st_mode & 077) == 0)
        << temporary;
    EXPECT_TRUE(os::TemporaryFile("a", ".txt").starts_with(temporary + "/a"));

    setenv("XDG_CONFIG_HOME", (folder / "config").c_str(), 1);
    EXPECT_EQ(os::KnownFolder(os::Folder_e::Settings), folder / "config/vorskgirdex");
    EXPECT_TRUE(std::filesystem::is_directory(folder / "config/vorskgirdex"));
    // GetEnv is linked into the test program, so the module that holds its address is the program
    // itself.
    EXPECT_EQ(std::filesystem::path(os::ModulePath(reinterpret_cast<const void*>(&os::GetEnv))).filename(), "test_platform_os");
    for (const char* name : names) before[name].empty() ? unsetenv(name) : setenv(name, before[name].c_str(), 1);
}
