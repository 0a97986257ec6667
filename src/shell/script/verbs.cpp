#include "shell/script/verbs.h"

#include <algorithm>
#include <chrono>

#include "base/model_library.h"
#include "fenestra/drive.h"
#include "fenestra/refusals.h"
#include "fenestra/services.h"

using namespace fenestra;

namespace {

const struct {
    const char* heading;
    const applScriptVerbs_t& verbs;
} topics[] = {{"Commands", applCommandVerbs}, {"Views", applViewVerbs},
              {"Dialogs", applDialogVerbs},   {"Questions and warnings", applAnswerVerbs},
              {"Reading", applReadingVerbs},  {"The script itself", applControlVerbs}};

const applScriptVerb_s* findVerb(std::string_view name) {
    for (const auto& [heading, verbs] : topics)
        if (const auto found = std::ranges::find(verbs, name, &applScriptVerb_s::name); found != verbs.end()) return &*found;
    return nullptr;
}

size_t countNeededWords(std::string_view form) {
    form = form.substr(0, form.find('['));
    return std::ranges::count(form, ' ') + (!form.empty() && form.back() != ' ');
}

drive::Operation_s operationIn(const applScriptLine_s& line) { return {line.words[0], {line.words.begin() + 1, line.words.end()}}; }

std::string helpOf(const applScriptVerb_s& verb) {
    constexpr ptrdiff_t column = 40;
    std::string text = std::string("  ") + verb.name + ' ' + verb.form;
    const ptrdiff_t width = std::ranges::count_if(text, [](char c) { return (c & 0xc0) != 0x80; });
    text.append(std::max<ptrdiff_t>(column - width, 2), ' ');
    for (const char c : std::string_view(verb.help)) text += c == '\n' ? '\n' + std::string(column, ' ') : std::string(1, c);
    return text + '\n';
}

}  // namespace

applProblem_t applRunScriptVerb(applScriptLine_s& line) {
    const applScriptVerb_s* verb = findVerb(line.Word(0));
    if (!verb) return "there is no operation " + applInQuotes(line.Word(0)) + "; --help lists them";
    if (line.words.size() <= countNeededWords(verb->form)) return "a word is missing: " + line.Word(0) + ' ' + verb->form;
    const bool isCommand = std::ranges::any_of(applCommandVerbs, [verb](const applScriptVerb_s& one) { return &one == verb; });
    if (applProblem_t question = isCommand ? drive::QuestionBefore(operationIn(line)) : ""; !question.empty()) return question;
    return verb->run(line);
}

applProblem_t applRunMacroVerb(const std::vector<std::string>& words, std::string& shown) {
    applScriptLine_s line{"", words, {}};
    for (const applScriptVerbs_t* verbs : {&applCommandVerbs, &applViewVerbs, &applReadingVerbs})
        if (std::ranges::find(*verbs, line.Word(0), &applScriptVerb_s::name) != verbs->end()) {
            applProblem_t problem = applRunScriptVerb(line);
            shown = line.shown;
            return problem;
        }
    return "there is no operation " + applInQuotes(line.Word(0));
}

std::string applDescribeScriptVerbs() {
    std::string text;
    for (const auto& [heading, verbs] : topics) {
        text += std::string("\n") + heading + '\n';
        for (const applScriptVerb_s& verb : verbs) text += helpOf(verb);
    }
    return text;
}

applProblem_t applRunKitOperation(applScriptLine_s& line) {
    const drive::Operation_s operation = operationIn(line);
    if (applProblem_t flaw = drive::FlawOf(operation); !flaw.empty()) return flaw;
    static std::string missing;  // the dialog that an earlier line has waited for in vain
    const bool isHopeless = !missing.empty() && line.Word(1) == missing;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(isHopeless ? 200 : 5000);
    drive::Value_t answer;
    auto result = drive::Run(operation, &answer);
    while (result == drive::Run_e::NotYet && std::chrono::steady_clock::now() < end) {  // the dialog may still open by itself
        das_processevents(20);
        result = drive::Run(operation, &answer);
    }
    missing = result == drive::Run_e::NotYet ? line.Word(1) : "";
    if (const auto value = std::get_if<std::string>(&answer)) line.shown = *value + '\n';
    if (result == drive::Run_e::Done && answer != drive::Value_t(false)) return "";
    const applProblem_t problem = drive::WhyNot(operation);
    return problem.ends_with(" chosen now") && !models().IsModelOpen() ? problem + ": " + applNoModel : problem;
}
