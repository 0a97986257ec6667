#include "shell/startup/appl_script.h"

#include <algorithm>
#include <chrono>
#include <sstream>
#include <string>
#include <vector>

#include "base/tools/unit_settings.h"
#include "commands/named_callbacks.h"
#include "corpa/model/model.h"
#include "dialogs/views/view_settings.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/refusals.h"
#include "fenestra/services.h"
#include "fundora/conversion.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "fundora/units.h"
#include "os/environment.h"
#include "os/process.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_model_summary.h"
#include "shell/startup/appl_startup.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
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

std::string inQuotes(const std::string& text) { return '"' + text + '"'; }

using Problem_t = std::string;  // what is wrong with a line; empty when it is done
const Problem_t noModel = "no model is open";

Problem_t runUserOperation(const Words_t& words, std::string& shown) {
    const drive::Operation_s operation{words[0], {words.begin() + 1, words.end()}};
    if (Problem_t flaw = drive::FlawOf(operation); !flaw.empty()) return flaw;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    drive::Value_t answer;
    auto result = drive::Run(operation, &answer);
    while (result == drive::Run_e::NotYet && std::chrono::steady_clock::now() < end) {  // the dialog may still open by itself
        das_processevents(20);
        result = drive::Run(operation, &answer);
    }
    if (const auto value = std::get_if<std::string>(&answer)) shown = *value + '\n';
    return result == drive::Run_e::Done && answer != drive::Value_t(false) ? "" : drive::WhyNot(operation);
}

Words_t split(const std::string& text, char separator) {
    Words_t pieces;
    std::istringstream stream(text);
    for (std::string piece; std::getline(stream, piece, separator);) pieces.push_back(piece);
    return pieces;
}

bool isPick(const std::string& word) {
    const size_t mark = word.find('#');
    if (mark == word.npos) return false;
    const std::string kind = word.substr(0, mark);
    if (kind != "pos" && kind != "poso" && kind != "posc") return kind == "obj" || kind == "world";
    return std::ranges::all_of(split(word.substr(mark + 1), ';'), [](const std::string& point) {
        const Words_t numbers = split(point, ':');
        return numbers.size() == 3 && std::ranges::all_of(numbers, [](const std::string& text) { return !!tools::ReadNumber(text); });
    });
}

Problem_t runCallback(Words_t words, std::string& shown) {
    if (words.size() < 2) return "a word is missing: run CALLBACK PARAMETER PICKS…";
    if (!da_findcallback(words[1].c_str())) return "there is no callback " + inQuotes(words[1]);
    if (words.size() < 4) return words[0] = "callback", runUserOperation(words, shown);
    std::vector<const char*> texts;
    for (size_t i = 1; i < words.size(); ++i) {
        if (i >= 3 && !isPick(words[i])) return inQuotes(words[i]) + " is no pick such as pos#6000:0:0 or obj#12";
        texts.push_back(words[i].c_str());
    }
    acmd_execute_named_callback(texts.data(), static_cast<int>(texts.size()));
    return {};
}

// The position dialog takes what it cannot read for 0, where a user sees it at once and a script does not.
bool isPosition(std::string text) {
    if (!text.empty() && std::string_view("@$#!").find(text[0]) != std::string_view::npos) text.erase(0, 1);
    std::ranges::replace_if(
        text, [](char c) { return c == '<' || c == '*'; }, ',');
    for (const std::string& value : split(text, ',')) {
        const auto is = [&](int quantity) { return units::ParseMetricValue(untGetUnitSettings(), value, quantity).has_value(); };
        constexpr int length = 10, angle = 5;
        if (!value.empty() && !is(length) && !is(angle) && !conversion::ParseLength(value)) return false;
    }
    return true;
}

// The position dialog opens with the first key; its OK button hands the text to the command.
Problem_t keyIn(const Words_t& words) {
    if (words.size() != 2 || !isPosition(words[1])) return "a position is written like 6000,0 or 6000,0,3600, without blanks";
    drive::Run({"callback", {std::string("acmdKeyInCB"), words[1].substr(0, 1)}}, nullptr);
    if (!drive::Type("KeyIn", "LocationTF", words[1])) return "no command waits for a position";
    const int frame = dao_findobject(1, "frame", "KeyIn", 3);
    for (int button = dao_findobject(frame, "pushbutton", nullptr, 3); button;
         button = dao_findobject(frame, "pushbutton", nullptr, button)) {
        std::string name, kind;
        dao_getattributes(button, {{"CLASS", &kind}});
        if (kind == "OK" && dao_getobjectname(button, &name) == FNK_ERROR_OK && drive::PressButton("KeyIn", name)) return {};
    }
    return "the position dialog cannot be confirmed";
}

Problem_t selectObjects(const Words_t& words) {
    selt_unselect_all();
    Problem_t problem;
    for (size_t i = 1; i < words.size(); ++i)
        if (!selt_select_object_by_text(words[i].c_str(), false)) problem = "there is no object " + inQuotes(words[i]) + " to select";
    sel_notify_listeners();
    return problem;
}

Problem_t openPlan(std::string& shown) {
    model::Model_i& models = *model::Model_i::Get();
    if (!models.IsModelOpen()) return noModel;
    const diaViewSettingsScope_c restored;
    diaSharedViewSettings().v1_view_type = diaSharedViewSettings().v1_perspective = 0;
    const int view = applGetFreeModelViewNumber();
    if (!wrld_open_view_on_work_plane()) return "no further view can be opened";
    models.CommitChanges();
    shown = std::string(applGetViewFirstWindowName(view)) + '\n';
    return {};
}

// What the program tells and asks in boxes while a line runs, as far as no answer was waiting for it.
class Boxes_c : Observer_i {
public:
    Boxes_c() { Attach(this); }
    ~Boxes_c() override { Detach(this); }

    std::string messages;
    Problem_t unanswered;

private:
    std::optional<int> OnQuestion(const Question_s& question) override {
        if (question.buttons.size() < 2) {
            messages += question.title + ": " + question.message + '\n';
        } else {
            unanswered = "the program asks " + inQuotes(question.message) + "; a line before this one must answer it:";
            for (size_t i = 0; i < question.buttons.size(); ++i)
                unanswered += "\n    answer " + inQuotes(question.title) + ' ' + std::to_string(i + 1) + "   for " + question.buttons[i];
        }
        return std::nullopt;
    }
    void OnOperation(const drive::Operation_s& operation) override {
        if (operation.verb == "answer") unanswered.clear();  // another observer has
    }
};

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

    static bool isEnding = false, isLogShown = false;
    if (isEnding) return 1;

    const std::string verb = words[0], argument = words.size() > 1 ? words[1] : "";
    const std::optional<int> number = argument.empty() ? 0 : tools::ReadInteger(argument);
    Boxes_c boxes;
    std::string shown;
    Problem_t problem;
    if (verb == "run")
        problem = runCallback(words, shown);
    else if (verb == "keyin")
        problem = keyIn(words);
    else if (verb == "objects")
        problem = selectObjects(words);
    else if (verb == "plan")
        problem = openPlan(shown);
    else if (verb == "show")
        problem = (shown = drive::Dump(argument)).empty() ? "no dialog or window " + inQuotes(argument) + " is open" : "";
    else if (verb == "model" || verb == "parts")
        problem = (shown = verb == "model" ? applGetModelSummary() : applGetPartPlaces()).empty() ? noModel : "";
    else if (verb == "say")
        shown = std::string(tools::Trimmed(text.substr(verb.size()))) + '\n';
    else if (verb == "log")
        isLogShown = argument != "off";
    else if ((verb == "wait" || verb == "exit") && !number)
        problem = inQuotes(argument) + " is no number";
    else if (verb == "wait")
        das_processevents(*number);
    else if (verb == "exit")
        vgApplicationExit(*number), isEnding = true;
    else
        problem = runUserOperation(words, shown);
    das_processevents(0);

    const std::string logged = log.Take();  // which has the messages too
    shown += isLogShown ? logged : boxes.messages;
    if (problem.empty()) problem = boxes.unanswered;
    if (!problem.empty()) shown += "Could not be done: " + std::string(text) + "\n  " + problem + '\n';
    if (print && !shown.empty()) print(shown.c_str());
    return problem.empty();
}

int vgMainLoop() {
    const int code = das_mainloop();
    applExitFunction();  // here everything still lives that the exit list of the process would find half destroyed
    return code;
}
