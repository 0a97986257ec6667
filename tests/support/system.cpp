/*
 * Runs the application inside the test process and gives each test a tidy session in it. The first
 * System starts and logs in the application; later ones reuse it and reset what earlier tests left
 * in dialogs and toggles. While a System lives, standard output goes to the log, and the true one
 * is kept in output and console, through which failures still reach the user. The destructor
 * closes dialogs and model before it puts standard output back.
 */
#include "support/system.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <sstream>

#include "base/process/appl_resources.h"
#include "base/tools/tool_strlist.h"
#include "commands/named_callbacks.h"
#include "components/autoconnection/connection_dialog.h"
#include "corpa/model/model.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/dialogs.h"
#include "fenestra/objects.h"
#include "fenestra/workareas.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "model/lifecycle/save_model.h"
#include "os/crash.h"
#include "os/registry.h"
#include "plana/drawings.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/new_model.h"
#include "shell/lifecycle/open_model.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_language.h"
#include "shell/startup/appl_login.h"
#include "shell/startup/appl_startup.h"
#include "view/snapping/snap_toolbar.h"
#include "view/table/application_view.h"
#include "view/world/view_worlds.h"

namespace drive = fenestra::drive;

namespace {

// Both are -1 while unset: console outside a System's life, logFile until the application has
// started, which is how the constructor knows the first System.
int console = -1, logFile = -1;

class ToConsole_c : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {  // standard output is the log meanwhile
        // Without a System, standard output is the real one and needs no second report.
        if (!result.failed() || console < 0) return;
        dprintf(console, "%s:%d: Failure\n%s\n", result.file_name() ? result.file_name() : "", result.line_number(), result.message());
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { applExitFunction(); }  // before anything is destroyed
};

// Called once the constructor has set console. The environment variables have to be in place
// before application_init, so that the application starts with the test's folders and not the
// user's.
void start() {
    static const drive::Hurry hurry;
    testing::UnitTest::GetInstance()->listeners().Append(new ToConsole_c);
    // Without these variables the XDG defaults for configuration, data and cache lie below HOME,
    // which is set to a temporary folder next.
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"}) unsetenv(name);
    setenv("HOME", System::Home().c_str(), 1);
    setenv("USERNAME", "tester", 1);
    setenv("QZ_DIR", runFolder().c_str(), 1);
    setenv("PATH", (runFolder() + "/bin:" + std::getenv("PATH")).c_str(), 1);  // programs that stand beside the application
    applSetApplicationFileName(runFolder() + "/bin/VorskGirdex");
    applSetApplicationLanguage("ENGLISH");

    // Taken before the application starts, since by the end of the start standard error no longer
    // goes here; it is put back below.
    const int errors = dup(STDERR_FILENO);
    application_init(0, nullptr);
    tool_strlist_t paths;
    vgGetAvailableEnvironments(nullptr, &paths, nullptr);
    ASSERT_GT(paths.count, 0) << "no environment below " << runFolder() << ": build the target environment";
    vgDoLogin(paths.items[0], nullptr, nullptr);
    vgFreeStringTable(&paths);

    logger::Flush();
    // Standard output is the log by now. This copy stays open for the whole process, because each
    // destructor points standard output elsewhere and the next constructor needs the log again.
    logFile = dup(STDOUT_FILENO);
    dup2(errors, STDERR_FILENO);  // so that sanitizers and crashes are heard
    close(errors);
    os::InstallCrashHandler({}, "/dev/stderr");
}

// What earlier tests typed into dialogs that remember it for the next time: a scale, a folder, sizes of windows.
void forgetDialogs() { os::RegDelete(1, "Software\\Vorsk\\Girdex\\21.0\\GUI"); }

}  // namespace

// Both objects are static, so the folder outlasts each single test and the returned reference
// stays valid.
const std::string& System::Home() {
    static const TemporaryFolder home;
    static const std::string path = home.path();
    return path;
}

System::System() : output(dup(STDOUT_FILENO)) {
    // Text still buffered belongs to the console, and would land in the log after the switch.
    std::fflush(stdout);
    console = output;
    if (logFile < 0) {
        start();
    } else {
        dup2(logFile, STDOUT_FILENO);
        forgetDialogs();
        diaAutoConnectionSettings() = {};
        dia_enable_toggle_state = 1;  // or else "All on/off" begins with on
    }
    diaSetSnapSettings({.reference_tb = 0, .free_tb = 1}, true);  // picks lie where the test puts them
    // Drops what starting or resetting has logged, so that a test reads only its own lines.
    TakeLog();
}

// Standard output is switched back last: failures up to then go through console, and what closing
// the model prints still goes to the log.
System::~System() {
    if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->CloseAllDialogs();
    CloseModel();
    while (const char* dialog = dad_getcurrentdialog()) dad_deletedialog(std::string(dialog).c_str());
    // Counted after the model is closed, so an answer used up by the closing isn't reported.
    EXPECT_EQ(drive::UnusedAnswers(), 0) << "questions that nobody has asked";
    std::fflush(stdout);
    dup2(output, STDOUT_FILENO);
    close(output);
    console = -1;
}

void System::Run(const std::string& callback, const std::string& parameter, const std::vector<std::string>& picks) {
    // Without picks the call goes through drive::Run, which tells whether the callback exists.
    // With picks, an array of callback, parameter and picks goes to the named callback directly,
    // and no result is checked.
    if (picks.empty()) {
        EXPECT_EQ(drive::Run({"callback", {callback, parameter}}, nullptr), drive::Run_e::Done) << "no callback " << callback;
        return;
    }
    std::vector<const char*> texts{callback.c_str(), parameter.c_str()};
    for (const std::string& pick : picks) texts.push_back(pick.c_str());
    acmd_execute_named_callback(texts.data(), static_cast<int>(texts.size()));
}

void System::Press(std::string_view dialog, std::string_view button) {
    if (!drive::PressButton(dialog, button)) ADD_FAILURE() << "cannot press " << button << " in " << dialog << ":\n" << drive::Dump(dialog);
}

void System::Pick(double x, double y, double z) {
    const char* view = dau_getactiveworkareaname();
    EXPECT_TRUE(view && drive::Pick(view, x, y, z)) << "cannot pick in " << (view ? view : "a view: there is none");
}

void System::NewModel(const std::string& name, bool beginsWithPlan) {
    if (const std::filesystem::path own = folder.path() / name / "attributes"; beginsWithPlan) {
        std::filesystem::create_directories(own);
        // Laid into the model's own attributes folder before the model is created there, under the
        // name of the standard view file.
        writeFile(own / "standard.mvi", readFile(runFolder() + "/environments/common/system/plan.mvi"));
    }
    ASSERT_TRUE(cmdNewModel_ci::cmdNewModelDialog(name, folder.path().string(), 1, {}, 0)) << TakeLog();
}
bool System::OpenModel(const std::string& name) { return cmdOpenModel_ci::cmdOpenSelectedDatabase(name, folder.path().string()); }
bool System::SaveModel() { return cmdSaveModelDefault(); }
// Does nothing when no model is open, so a test may close its model itself and the destructor can
// still call this.
void System::CloseModel() {
    if (model::Model_i::Get()->IsModelOpen()) cmdCloseModel(0);
}

void System::OpenView(int view) {
    if (applIsViewOpen(view)) return;
    // The new view must get the very number asked for, because the window is opened by that
    // number.
    ASSERT_EQ(applCreateModelView(view), view);
    drawings::Drawings_i::Get()->DispatchEvents();
    ASSERT_TRUE(wrld_open_view_window(view, 1));
    drawings::Drawings_i::Get()->DispatchEvents();
}

std::string System::TakeLog() {
    // An offset into the log, shared by all Systems as the log is. With begin at 1000 and a size
    // of 1250, the call returns 250 bytes and the next one starts at 1250.
    static int64_t begin = 0;
    const int64_t end = applGetLogSize("log");
    std::string lines(end - begin, '\0');
    if (FILE* file = std::fopen(applGetLogFilePath("log"), "r")) {
        std::fseek(file, begin, SEEK_SET);
        // Cut to what was really read, which may be less than asked for.
        lines.resize(std::fread(lines.data(), 1, lines.size(), file));
        std::fclose(file);
    }
    begin = end;
    return lines;
}

void expectSameFile(const std::string& path, const std::string& expected) {
    const std::string content = readFile(path), wanted = readFile(expected);
    if (content == wanted) return;
    std::istringstream lines(content), wantedLines(wanted);
    for (int number = 1;; ++number) {
        std::string line, wantedLine;
        // Both are read in each round, so the line numbers stay in step even when one text ends
        // first. Texts that differ only in a last newline reach the end together and are reported
        // as "(end)" on both sides.
        const bool more = !!std::getline(lines, line), wantsMore = !!std::getline(wantedLines, wantedLine);
        if (line == wantedLine && more && wantsMore) continue;
        ADD_FAILURE() << path << ':' << number << ": " << (more ? line : "(end)") << "\n  instead of "
                      << (wantsMore ? wantedLine : "(end)");
        return;
    }
}
