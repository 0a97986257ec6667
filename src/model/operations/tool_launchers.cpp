/*
 * Starts programs that lie beside this one and opens files, folders or addresses with whatever the
 * system has for them. Launching builds a path below the QZBIN folder, checks that the program is
 * there and starts it, with variables in the parameters expanded on request. Tools that need .NET
 * are refused first if the options disable it. Some functions merely report failure by 0, and
 * others wrap them to tell the user as well.
 */
#include "model/operations/tool_launchers.h"

#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "dialogs/framework/dialog_callbacks.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "os/environment.h"
#include "os/process.h"

namespace {

bool hasDotNet() { return !optOptions_c::Get().GetBool("QZ_DISABLE_DOTNET_FEATURES"); }

constexpr const char* miniToolbar = "ApplicationStartup/Dudedod.exe";

std::string pathOf(const std::string& program) {
    return applJoinPath(optOptions_c::Get().GetString("QZBIN"), "applications/vorsk/" + program);
}

bool launch(const std::string& program, const char* parameters, bool expand) {
    const std::string path = pathOf(program);
    const auto valueOf = [](const std::string& name) { return optOptions_c::Get().GetString(name); };
    // A null parameter becomes an empty one. Names between percent signs are looked up in the
    // options, not in the environment.
    const std::string given = parameters ? parameters : "", words = expand ? tools::ExpandVariables(given, valueOf) : given;
    if (os::FindProgram(path).empty()) return false;  // most are optional: a missing one is no error
    if (tools::is_valid_shell(tools::StartProgram(path, words))) return true;
    logPrintf(1, "Couldn't start application '%s'\n", path.c_str());
    return false;
}

int exchangeNeutralFile(const char* method, const char* parameter) {
    const std::string extension = applJoinPath(optOptions_c::Get().GetString("QZBIN"), "plugins/Vorsk/Model/NeutralFileIOLib.dll");
    // Looked for before the call, so that the user is offered the installation when the extension
    // isn't there.
    if (tool_exist_file(extension)) return RunDotNetMethodWithParameter("NeutralFileIOLib", method, parameter);
    diaAskInstallFromDepotra(diaGetLabelText("lbl_VorskAnaformRun"), "albl_Please_install_ANF_integrator",
                             diaGetLabelText("anf_integrator_address"), false);
    return 0;
}

}  // namespace

int LaunchApplicationTool(const char* program, const std::string& parameters, bool expand) {
    return program && launch(program, parameters.c_str(), expand);
}

int LaunchDotNetTool(const char* program, const char* parameters, bool expand) {
    // The null check has to come first, since the string can't be built from a null pointer.
    return program && hasDotNet() && launch(std::string("model/") + program, parameters, expand);
}

int StartTool(const char* program, const char* parameters, bool expand) {
    // The message below also appears when .NET is disabled or the start itself failed.
    if (LaunchDotNetTool(program, parameters, expand)) return 1;
    std::string name = program ? program : "";
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole name stays.
    // "Presso/PressoCommand.exe" is shown as "PressoCommand".
    name = name.substr(name.rfind('/') + 1);
    msgShowTextByMode("info", "program_not_installed", name.substr(0, name.rfind('.')), msgPromptAndBell);
    return 0;
}

int cmdDrawingPdfPrinter() { return StartTool("Presso/PressoCommand.exe", "dialog:wpf", true); }

int cmdExportToAnaform() { return exchangeNeutralFile("NeutralFileIO.Export", "ExportToANFCxl"); }
int cmdImportFromAnaform() { return exchangeNeutralFile("NeutralFileIO.Import", "ImportFromANF"); }

bool HasMiniToolbar() { return hasDotNet() && !os::FindProgram(pathOf(miniToolbar)).empty(); }

int StartMiniToolbarProcess(int visible) {
    const std::string wanted = os::GetEnv("QZT_SET_ENABLE_DUDEDOD");
    // The environment variable, if set, wins over the argument. Text that isn't a number gives 0
    // and so ends the toolbar.
    if (!wanted.empty()) visible = std::atoi(wanted.c_str());
    // Ending it also means starting the program, this time with a parameter that tells it to shut
    // down.
    return hasDotNet() && launch(miniToolbar, visible ? "" : "/shutdown", false);
}

int ShellOpen(const char* target) {
    std::string_view left = target ? target : "";
    while (!left.empty()) {
        const std::string_view one = left.substr(0, left.find('|'));
        // Takes off the piece and its '|'. The last piece has none after it, and min keeps the
        // length within what is left. In "a||b" the empty piece in the middle is passed over, and
        // b is tried if a doesn't open.
        left.remove_prefix(std::min(one.size() + 1, left.size()));
        if (!one.empty() && tools::OpenDocument(tools::ExpandVariables(one))) return 1;
    }
    return 0;
}

int cmdOpenModelFolder() {
    std::error_code error;  // it may have been deleted
    // The model folder is the current directory of the process. With the error code a deleted
    // folder doesn't throw, and "." is tried instead.
    const std::filesystem::path folder = std::filesystem::current_path(error);
    return OpenOrTell(error ? "." : folder.c_str());
}

int OpenOrTell(const char* target) {
    if (ShellOpen(target)) return 1;
    msgShowTextByMode("info", "nothing_opens_this", target ? target : "", msgPromptAndBell);
    return 0;
}
