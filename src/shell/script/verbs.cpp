#include "shell/script/verbs.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "fenestra/drive.h"
#include "fenestra/refusals.h"
#include "fenestra/services.h"

using namespace fenestra;

namespace {

constexpr std::array headings{"Commands", "Views", "Dialogs", "Questions and warnings", "Reading", "The script itself"};

auto& verbsByTopic() {
    static std::array<std::vector<applScriptVerb_s>, headings.size()> verbs;
    return verbs;
}

const applScriptVerb_s* findVerb(std::string_view name) {
    for (const auto& verbs : verbsByTopic())
        if (const auto found = std::ranges::find(verbs, name, &applScriptVerb_s::name); found != verbs.end()) return &*found;
    return nullptr;
}

size_t countNeededWords(std::string_view form) {
    form = form.substr(0, form.find('['));
    return std::ranges::count(form, ' ') + (!form.empty() && form.back() != ' ');
}

std::string helpOf(const applScriptVerb_s& verb) {
    constexpr ptrdiff_t column = 40;
    std::string text = std::string("  ") + verb.name + ' ' + verb.form;
    const ptrdiff_t width = std::ranges::count_if(text, [](char c) { return (c & 0xc0) != 0x80; });
    text.append(std::max<ptrdiff_t>(column - width, 2), ' ');
    for (const char c : std::string_view(verb.help)) text += c == '\n' ? '\n' + std::string(column, ' ') : std::string(1, c);
    return text + '\n';
}

}  // namespace

applScriptVerbs_c::applScriptVerbs_c(applVerbTopic_e topic, std::initializer_list<applScriptVerb_s> verbs) {
    auto& known = verbsByTopic()[static_cast<size_t>(topic)];
    known.insert(known.end(), verbs);
}

applProblem_t applRunScriptVerb(applScriptLine_s& line) {
    const applScriptVerb_s* verb = findVerb(line.Word(0));
    if (!verb) return "there is no operation " + applInQuotes(line.Word(0)) + "; --help lists them";
    if (line.words.size() <= countNeededWords(verb->form)) return "a word is missing: " + line.Word(0) + ' ' + verb->form;
    return verb->run(line);
}

std::string applDescribeScriptVerbs() {
    std::string text;
    for (size_t topic = 0; topic < headings.size(); ++topic) {
        text += std::string("\n") + headings[topic] + '\n';
        for (const applScriptVerb_s& verb : verbsByTopic()[topic]) text += helpOf(verb);
    }
    return text;
}

applProblem_t applRunKitOperation(applScriptLine_s& line) {
    const drive::Operation_s operation{line.words[0], {line.words.begin() + 1, line.words.end()}};
    if (applProblem_t flaw = drive::FlawOf(operation); !flaw.empty()) return flaw;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    drive::Value_t answer;
    auto result = drive::Run(operation, &answer);
    while (result == drive::Run_e::NotYet && std::chrono::steady_clock::now() < end) {  // the dialog may still open by itself
        das_processevents(20);
        result = drive::Run(operation, &answer);
    }
    if (const auto value = std::get_if<std::string>(&answer)) line.shown = *value + '\n';
    return result == drive::Run_e::Done && answer != drive::Value_t(false) ? "" : drive::WhyNot(operation);
}
