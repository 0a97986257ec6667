/*
 * Starts the real program as a process of its own and judges it by exit code, output, log and
 * files. Most tests send a short script that ends with an exit code such as 7, which shows that
 * the program came as far as obeying it. Tests that spoil or crash the program work on a linked
 * copy of the installation, and each program has a home folder for its files. Where a session must
 * stay open, it reads its orders from a pipe and tells by a file that it is ready.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "fundora/timer.h"
#include "support/host_program.h"

namespace fs = std::filesystem;

namespace {

bool has(const std::string& text, const std::string& part) { return text.find(part) != std::string::npos; }

// Two such maps are equal only if no file or folder was added, removed or written to in between.
std::map<std::string, fs::file_time_type> filesOf(const fs::path& folder) {
    std::map<std::string, fs::file_time_type> files;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) files[entry.path()] = entry.last_write_time();
    return files;
}

// An installation whose parts are links to the real ones, so that a test can replace one of them.
void linkInstallation(const fs::path& to) {
    const fs::path from = runFolder();
    fs::create_directories(to / "bin");
    // bin is made as a real folder and its entries are linked one by one; as a single link it
    // would let a test change the real one.
    for (const fs::path& folder : {fs::path(), fs::path("bin")})
        for (const auto& entry : fs::directory_iterator(from / folder))
            if (entry.path().filename() != "bin") fs::create_symlink(entry.path(), to / folder / entry.path().filename());
    // Through a symbolic link the program would find its way back to the real folder. A hard link
    // has no such way back, but both folders must lie on the same file system.
    fs::remove(to / "bin/VorskGirdex");
    fs::create_hard_link(from / "bin/VorskGirdex", to / "bin/VorskGirdex");  // it finds everything else from its own path
}
// The file is a link at first. Writing without removing it would go through the link and change
// the real installation.
void replace(const std::string& file, const std::string& content) {
    fs::remove_all(file);
    writeFile(file, content);
}

}  // namespace

TEST(Start, AFreshMachineLogsInAndLeavesTheInstallationAlone) {
    // Taken before the start, so that the last check can show that the session wrote nothing into
    // the installation.
    const auto before = filesOf(runFolder());
    HostProgram program;
    const auto [code, output, log, errors] = program.Run("show main_frame\nexit 7\n");
    EXPECT_EQ(code, 7) << output;
    EXPECT_TRUE(has(output, "main_frame \"Vorsk Girdex \"")) << output;
    for (const char* problem : {"Error ", "Error:", "Assertion", "failed", "Passed over", "There is no"})
        EXPECT_FALSE(has(log + errors, problem)) << problem << "\n" << log;
    // Keys of texts begin like this; one in the output would be a label shown without its text.
    EXPECT_FALSE(has(output, "albl_")) << output;
    EXPECT_TRUE(has(log, "QZ_SYSTEM=" + runFolder()));
    EXPECT_EQ(filesOf(runFolder()), before);
}

TEST(Start, GoesOnWithWhatIsSound) {
    // Each case takes something away or asks for something unknown. The program must say so, and
    // still reach the script and leave with 7.
    const struct {
        const char* what;
        std::function<void(HostProgram&, const std::string& installation)> spoil;
        std::vector<std::string> arguments;
        const char* told;
    } cases[] = {
        {"no settings of the program", [](auto&, auto& folder) { fs::remove(folder + "/bin/VorskGirdex.ini"); }, {}, "Error opening file"},
        {"no language", [](auto&, auto& folder) { fs::remove(folder + "/bin/lang_enu.ini"); }, {}, "Error opening file"},
        {"no environments", [](auto&, auto& folder) { fs::remove(folder + "/environments"); }, {}, "There is no environment"},
        {"an unknown environment", [](auto&, auto&) {}, {"--environment", "Moon"}, "There is no environment \"Moon\""},
        {"an unknown role", [](auto&, auto&) {}, {"--role", "Painter"}, "There is no role \"Painter\", only: All, "},
        {"no resources", [](auto&, auto& folder) { fs::remove(folder + "/bin/vorskgirdex_resources"); }, {}, "no resources in"},
        {"a log folder that is a file",
         [](auto& program, auto&) { writeFile(program.home / ".local/state/vorskgirdex", ""); },
         {},
         "the log can't be written into"},
        {"settings that are a picture",
         [](auto&, auto& folder) { replace(folder + "/bin/fonts_enu.ini", std::string(100000, '\x89')); },
         {},
         "fonts_enu.ini' read failed"},
    };
    for (const auto& [what, spoil, arguments, told] : cases) {
        // A new copy for each case, so that the damage of one doesn't reach the next.
        const TemporaryFolder installation;
        linkInstallation(installation.path());
        HostProgram program(installation.path());
        spoil(program, installation.path());
        const auto [code, output, log, errors] = program.Run("exit 7\n", arguments);
        EXPECT_EQ(code, 7) << what << "\n" << output;
        // The complaint may come by any of the three ways, depending on how early the trouble is
        // met.
        EXPECT_TRUE(has(output + log + errors, told)) << what << "\n" << output << log;
    }
}

TEST(Start, FindsAnEnvironmentByAPieceOfItsName) {
    HostProgram program;
    // The piece "imperial" is enough to choose the environment, and the new model then shows its
    // grid in feet.
    const auto told = program.Run("action FileNew\npush NewModelDialog NewModelOkButton\nmodel\ndiscard\n", {"--environment", "imperial"});
    EXPECT_TRUE(has(told.output, "+12' at 12'")) << told.output;
    EXPECT_FALSE(has(told.output, "There is no")) << told.output;
}

TEST(Start, ASecondSessionKeepsItsOwnLog) {
    HostProgram program;
    const std::string orders = program.home / "orders", ready = program.home / "ready";
    // Reading from a pipe waits for a writer, which keeps the first session open until its orders
    // are written below.
    ASSERT_EQ(mkfifo(orders.c_str(), 0600), 0);
    program.environment = {{"QZT_READY_FOR_TESTING_FILE", ready}};
    auto first = program.Start({"--trace", orders}, program.home / "first.txt");
    // The second session may start only when the first is ready, or it could be the one to get the
    // plain log name. The number of tries is limited, so that a failed start doesn't hang the
    // test.
    for (int tries = 0; tries < 2000 && !fs::exists(ready); ++tries) tools::sleep(10);

    EXPECT_EQ(program.Run("exit 7\n", {"second"}).code, 7);
    // Opens the pipe for writing and so lets the first session go on; its 8 can't be mistaken for
    // the other's 7.
    writeFile(orders, "exit 8\n");
    EXPECT_EQ(first->Wait(60000), 8);
    const std::string logs = program.home / ".local/state/vorskgirdex/VorskGirdex_tester";
    // The word "second" is an argument of the second session alone, so it shows whose log this is.
    EXPECT_FALSE(has(readFile(logs + ".log"), "second"));
    EXPECT_TRUE(has(readFile(logs + "_2.log"), "second"));
    EXPECT_TRUE(has(readFile(logs + "_2.log"), "Another session writes into"));
}

TEST(Start, RunsTheToolsOfTheSiteUnlessTheyAreSwitchedOff) {
    for (const bool isOff : {false, true}) {
        HostProgram program;
        const std::string folder = program.home / "tools", settings = program.home / "site.ini", begun = program.home / "tools/begun";
        // The tool writes to a relative path, so the file turns up in the folder of tools only if
        // the tool is started there.
        writeFile(folder + "/hello", "#!/bin/sh\npwd > begun\n");
        fs::permissions(folder + "/hello", fs::perms::owner_all);
        // Lies in the same folder but is no program, and must not disturb the start.
        writeFile(folder + "/notes.txt", "no program");
        writeFile(settings, "set QZ_RUN_AT_STARTUP=" + folder + "\nset QZ_DISABLE_DOTNET_FEATURES=" + (isOff ? "TRUE" : "FALSE"));
        EXPECT_EQ(program.Run("exit 7\n", {"-I", settings}).code, 7);
        // The tool runs beside the program and may finish after it, hence the wait. When tools are
        // off there is nothing to wait for.
        for (int tries = 0; tries < 300 && !isOff && !fs::exists(begun); ++tries) tools::sleep(10);
        EXPECT_EQ(fs::exists(begun), !isOff);
    }
}

TEST(Start, ACrashLeavesATraceAndCallsTheSitesProgram) {
    const TemporaryFolder installation;
    linkInstallation(installation.path());
    HostProgram program(installation.path());
    // The space in the name of the site's program tests that the quotes in the command are
    // respected.
    const std::string orders = program.home / "orders", ready = program.home / "ready", told = program.home / "told",
                      site = program.home / "site program";
    ASSERT_EQ(mkfifo(orders.c_str(), 0600), 0);
    writeFile(site, "#!/bin/sh\necho \"$@\" > " + told + "\n");
    fs::permissions(site, fs::perms::owner_all);
    // The process id fills both %d, the exception code fills %08X, and the doubled percent sign
    // comes out as one.
    program.environment = {{"QZT_READY_FOR_TESTING_FILE", ready}, {"QZ_EXTERNAL_EXCEPTION_HANDLER", '"' + site + "\" -p %d %d %08X 100%%"}};

    auto session = program.Start({"--trace", orders}, program.home / "output.txt");
    // The signal must not come before the program is ready to handle it.
    for (int tries = 0; tries < 2000 && !fs::exists(ready); ++tries) tools::sleep(10);
    kill(session->Id(), SIGSEGV);
    EXPECT_EQ(session->Wait(60000), 255);
    const std::string id = std::to_string(session->Id());
    // The signal is handed on as C0000005, the code that Windows uses for an access violation.
    EXPECT_EQ(readFile(told), "-p " + id + ' ' + id + " C0000005 100%\n");
    // The trace is written beside the program, which is why this test needs an installation of its
    // own.
    EXPECT_TRUE(has(readFile(installation / "bin/VorskGirdex.crash.log"), "Crash: signal 11"));
}
