#pragma once

// The verbs of scripts. A verb and its line of "--help" stand in one place, in any source of this folder:
//
//     applProblem_t sayHello(applScriptLine_s& line) { return line.shown = "Hello, " + line.Word(1) + '\n', ""; }
//     const applScriptVerbs_c verbs(applVerbTopic_e::Reading, {{"hello", "NAME [MORE…]", "greets somebody", sayHello}});
//
// A verb is not called when a word is missing that its form names outside brackets. It need not look for errors and warnings that
// the program tells meanwhile: listener.h hears those.

#include <initializer_list>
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

enum class applVerbTopic_e { Commands, Views, Dialogs, Answers, Reading, Script };  // the sections of the help

struct applScriptVerbs_c {
    applScriptVerbs_c(applVerbTopic_e, std::initializer_list<applScriptVerb_s>);
};

applProblem_t applRunScriptVerb(applScriptLine_s&);
std::string applDescribeScriptVerbs();
applProblem_t applRunKitOperation(applScriptLine_s&);  // for the verbs that fenestra/drive.h knows
