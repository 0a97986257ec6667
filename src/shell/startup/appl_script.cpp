#include "shell/startup/appl_script.h"

#include <chrono>
#include <string>
#include <vector>

#include "commands/named_callbacks.h"
#include "corpa/model/model.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/process.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_model_summary.h"
#include "shell/startup/appl_startup.h"
#include "shell/views/view_table.h"
#include "shell/windows/application_window.h"
#include "view/selection/selection_table.h"
#include "view/world/view_worlds.h"

using namespace fenestra;

namespace {

using Words_t = std::vector<std::string>;

Words_t wordsOf(std::string_view line) {
    Words_t words = os::SplitCommandLine(line);
    for (std::string& word : words)
        if (word.starts_with("~/")) word.replace(0, 1, os::GetEnv("HOME"));
    return words;
}

drive::Run_e runCallback(const Words_t& words) {
    std::vector<const char*> texts;
    for (size_t i = 1; i < words.size(); ++i) texts.push_back(words[i].c_str());
    if (texts.size() < 3) return drive::Run({"callback", {words.begin() + 1, words.end()}}, nullptr);
    return acmd_execute_named_callback(texts.data(), static_cast<int>(texts.size())), drive::Run_e::Done;
}

// The position dialog opens with the first key; its OK button hands the text to the command.
drive::Run_e keyIn(const Words_t& words) {
    if (words.size() != 2) return drive::Run_e::Failed;
    drive::Run({"callback", {std::string("acmdKeyInCB"), words[1].substr(0, 1)}}, nullptr);
    if (!drive::Type("KeyIn", "LocationTF", words[1])) return drive::Run_e::Failed;
    const int frame = dao_findobject(1, "frame", "KeyIn", 3);
    for (int button = dao_findobject(frame, "pushbutton", nullptr, 3); button;
         button = dao_findobject(frame, "pushbutton", nullptr, button)) {
        std::string name, kind;
        dao_getattributes(button, {{"CLASS", &kind}});
        if (kind == "OK" && dao_getobjectname(button, &name) == FNK_ERROR_OK && drive::PressButton("KeyIn", name))
            return drive::Run_e::Done;
    }
    return drive::Run_e::Failed;
}

drive::Run_e selectObjects(const Words_t& words) {
    selt_unselect_all();
    bool isEachFound = true;
    for (size_t i = 1; i < words.size(); ++i) isEachFound &= selt_select_object_by_text(words[i].c_str(), false) != 0;
    sel_notify_listeners();
    return isEachFound ? drive::Run_e::Done : drive::Run_e::Failed;
}

drive::Run_e openPlan(drive::Value_t& workarea) {
    model::Model_i& models = *model::Model_i::Get();
    const diaViewSettingsScope_c restored;
    diaSharedViewSettings().v1_view_type = diaSharedViewSettings().v1_perspective = 0;
    const int view = applGetFreeModelViewNumber();
    if (!models.IsModelOpen() || !wrld_open_view_on_work_plane()) return drive::Run_e::Failed;
    models.CommitChanges();
    workarea = applGetViewFirstWindowName(view);
    return drive::Run_e::Done;
}

drive::Run_e runUserOperation(const Words_t& words, drive::Value_t& answer) {
    const drive::Operation_s operation{words[0], {words.begin() + 1, words.end()}};
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    auto result = drive::Run(operation, &answer);
    while (result == drive::Run_e::NotYet && std::chrono::steady_clock::now() < end) {  // the dialog may still open by itself
        das_processevents(20);
        result = drive::Run(operation, &answer);
    }
    return result;
}

class NewLogLines_c {
public:
    std::string Take() {
        const int64_t end = applGetLogSize("log");
        const ToolFilePtr file = end > begin ? tool_open(applGetLogFilePath("log"), "r") : nullptr;
        if (!file) return {};
        std::string lines(end - begin, '\0');
        tool_fseek(file.get(), std::exchange(begin, end));
        lines.resize(tool_fread(lines.data(), lines.size(), file.get()));
        return lines;
    }

private:
    int64_t begin = applGetLogSize("log");
};

}  // namespace

int vgRunScriptLine(const char* line, void (*print)(const char* text)) {
    static const drive::Hurry hurry;
    static NewLogLines_c log;
    const std::string_view text = tools::Trimmed(line ? line : "");
    const Words_t words = wordsOf(text);
    if (words.empty() || text.starts_with('#')) return 1;

    static bool isEnding = false, isLogShown = true;
    if (isEnding) return 1;

    const std::string verb = words[0], argument = words.size() > 1 ? words[1] : "";
    drive::Value_t answer;
    auto result = drive::Run_e::Done;
    std::string shown;
    if (verb == "run")
        result = runCallback(words);
    else if (verb == "keyin")
        result = keyIn(words);
    else if (verb == "objects")
        result = selectObjects(words);
    else if (verb == "plan")
        result = openPlan(answer);
    else if (verb == "show")
        result = (shown = drive::Dump(argument)).empty() ? drive::Run_e::Failed : result;
    else if (verb == "model")
        result = (shown = applGetModelSummary()).empty() ? drive::Run_e::Failed : result;
    else if (verb == "log")
        isLogShown = argument != "off";
    else if (verb == "wait")
        das_processevents(tools::ReadInteger(argument).value_or(0));
    else if (verb == "exit")
        vgApplicationExit(tools::ReadInteger(argument).value_or(0)), isEnding = true;
    else
        result = runUserOperation(words, answer);
    das_processevents(0);

    if (const auto value = std::get_if<std::string>(&answer)) shown = *value + '\n';
    if (const std::string logged = log.Take(); isLogShown) shown += logged;
    if (result != drive::Run_e::Done) shown += "Could not be done: " + std::string(text) + '\n';
    if (print && !shown.empty()) print(shown.c_str());
    return result == drive::Run_e::Done;
}

int vgMainLoop() {
    const int code = das_mainloop();
    applExitFunction();  // here everything still lives that the exit list of the process would find half destroyed
    return code;
}
