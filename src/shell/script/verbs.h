#pragma once

// The verbs of scripts. A verb and its line of "--help" stand in one place, a row in the table of its topic:
//
//     applProblem_t sayHello(applScriptLine_s& line) { return line.shown = "Hello, " + line.Word(1) + '\n', ""; }
//     {"hello", "NAME [MORE…]", "greets somebody", sayHello},
//
// A verb is not called when a word is missing that its form names outside brackets. It need not look for errors and warnings that
// the program tells meanwhile: listener.h hears those.

#include <string>
#include <string_view>
#include <vector>

struct applScriptLine_s {
    std::string_view text;           // as it was written
    std::vector<std::string> words;  // the verb first
    std::string shown;               // what the verb prints, in whole lines

    std::string Word(size_t i) const { return i < words.size() ? words[i] : ""; }
};

using applProblem_t = std::string;  // why a line could not be done; empty when it is done
constexpr const char* applNoModel = "no model is open";
inline std::string applInQuotes(const std::string& text) { return '"' + text + '"'; }

struct applScriptVerb_s {
    const char *name, *form, *help;  // the help may have several lines
    applProblem_t (*run)(applScriptLine_s&);
};

using applScriptVerbs_t = std::vector<applScriptVerb_s>;
extern const applScriptVerbs_t applCommandVerbs, applViewVerbs;    // command_verbs.cpp
extern const applScriptVerbs_t applDialogVerbs, applReadingVerbs;  // dialog_verbs.cpp, reading_verbs.cpp
extern const applScriptVerbs_t applAnswerVerbs, applControlVerbs;  // shell/startup/appl_script.cpp

applProblem_t applRunScriptVerb(applScriptLine_s&);
applProblem_t applRunMacroVerb(const std::vector<std::string>& words, std::string& shown);  // all but those about the script itself
std::string applDescribeScriptVerbs();
applProblem_t applRunKitOperation(applScriptLine_s&);  // for the verbs that fenestra/drive.h knows
