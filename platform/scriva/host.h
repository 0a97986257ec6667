#pragma once

// What macros need of the dialog kit. Only kit_host.cpp knows the kit.

#include <cstdint>
#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "scriva/macro.h"

namespace scriva {

using Value_t = std::variant<bool, int64_t, double, std::string>;
struct Step_s {
    std::string verb;
    std::vector<Value_t> arguments;
    std::string place = {};  // in the macro: "row:3: "
};
std::string ToLua(const Step_s&);
inline bool IsAnswer(const std::string& verb) { return verb == "answer" || verb == "file" || verb == "colour" || verb == "font"; }

namespace host {

void Initialize();  // on the user-interface thread

enum class Outcome_e { Failed, Done, NotYet };  // NotYet: the dialog is not open, a command is busy
Outcome_e RunStep(const Step_s& step, Value_t& answer);
std::string WhyNot(const Step_s& step);  // right after it was not done
MacroRefusal_s Refusal();                // by the program, though the last one was done as a user can; else empty

void ForgetAnswers();  // that macros have given and nobody asked for: they would answer the user's next question

bool IsUserThread();
void Post(std::function<void()> call);  // to the user-interface thread, from any
void ServeEvents();                     // a short turn of the event loop, for waits inside callbacks

// Called in each turn of the event loop, between the user's input and the idle calls; an empty function ends it. Nobody waits for a clock
// then.
void SetTurn(std::function<void()> turn);
// Hears what the user does. A step without a verb: the last one was a click that has met nothing.
void SetListener(std::function<void(const Step_s&)> listener);

void ShowList();     // renews the open macro dialog
void ShowRunning();  // there: a macro has begun, or the last one has ended
void TellFailure(const std::string& problem);
void TellRefusals(const std::string& refusals);  // of a macro that went on

}  // namespace host
}  // namespace scriva
