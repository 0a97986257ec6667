#include "components/rpc/launch.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "component_client/channel.h"
#include "components/inp/applications.h"
#include "components/rpc/rpclib.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "os/process.h"

namespace {

bool hasFolder(const std::string& name) { return name.find_first_of("/\\") != std::string::npos; }

std::string taken(char* heapText) {
    const std::string text = heapText ? heapText : "";
    tool_free_string(&heapText);
    return text;
}

std::string collapsed(const std::string& path) {
    char* text = tool_strdup(path.c_str());
    tool_collapse_backslashes(&text);
    return taken(text);
}

std::string expanded(const char* text) { return taken(tool_expand_percent_variables(text, optGetStringCopy, tool_free_string)); }

void tellOfMissing(const char* program) { msgShowTextByMode("info", "program_not_installed", program, msgPromptAndBell); }

// Unless a firm has put editors of its own there, these look for one of texts. They end at once when there is none.
bool startEditor(const std::string& program, const std::vector<std::string>& words, const os::StartOptions_s& options = {}) {
    constexpr int enough = 300;
    std::optional<os::Process_c> editor = os::Start(program, words, options);
    if (editor && editor->Wait(enough).value_or(0)) msgShowByMode("info", "no_text_editor", msgPromptAndBell);
    return editor.has_value();
}

std::string inProject(const std::string& name) { return name.starts_with('.') ? db_get_project_directory_name() + name : name; }

}  // namespace

int LaunchComponentApplication(const std::string& folder, const std::string& program, ShellHandle_t* process) {
    const std::string path = hasFolder(program) ? program : tool_create_full_file_name(appl_get_application_path(folder), program);
    std::string shown = path;
    std::ranges::replace(shown, '\\', '/');
    const auto fail = [&](const char* why) {
        logPrintf(1, "%s '%s'\n", why, path.c_str());
        msgShowInfoText("info", "starting_application_failed", shown);
        return 0;
    };

    const std::string name = tools::GetFileName(std::string(component::WithoutEnding(program)));  // all that a user needs when it starts
    logPrintf(1, "Starting program '%s'\n", path.c_str());
    const std::string told = diaUnreadInfo();  // by an import, say, whose connections this program makes
    msgShowInfoText("info", "starting_application", name);
    os::FoundFamily();
    ShellHandle_t started = tools::start_panora_process(path, {});
    if (!tools::is_valid_shell(started)) return fail("Couldn't find application");
    if (process) *process = started;
    if (rpc_OpenConnection(std::string(component::WithoutEnding(program)), started.process) != 0) {
        tools::kill_process(started);
        return fail("Failed to start RPC to");
    }
    told.empty() ? msgShowInfoText("info", "starting_application_ok", name) : diaShowInfoAgain(told);
    return 1;
}

// The editors get their words one by one, so that no file name can become two.

void LaunchSymbolEditor(const char* file) {
    const std::string folder = optOptions_c::Get().GetString("QZBIN");
    std::vector<std::string> words = {tool_create_full_file_name(folder, "Emblara.aid")};
    if (file) words.push_back(inProject(collapsed(file)));
    if (!startEditor(tool_create_full_file_name(folder, "Emblara.exe"), words)) tellOfMissing("Emblara");
}

void LaunchTemplateEditor(const char* file, const char* folder) {
    const std::string home = collapsed(expanded("%QZ_PATRONA_DIRECTORY%"));
    const std::string settings = tool_create_full_file_name(collapsed(expanded("%QZ_PATRONA_INI%")), "Patrona.ini");
    std::vector<std::string> words = {"-L", kit_das_getcurrentlanguage(), "-i", settings};
    if (folder) words.insert(words.end(), {"-w", inProject(folder)});
    if (file) words.push_back(inProject(collapsed(file)));
    if (startEditor(tool_create_full_file_name(home, "Patrona.exe"), words, {.folder = home, .environment = {{"APPL_ERROR_LOG", ""}}}))
        return;
    // Templates are texts: without their editor any other one does.
    if (!file || !tools::OpenDocument(words.back())) tellOfMissing("Patrona");
}
