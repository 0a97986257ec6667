// What the running command waits for: the 3-D views and the cursors behave accordingly.

#include <optional>
#include <string>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/status_message.h"
#include "commands/acmd_command_stack.h"
#include "commands/model/pick_helpers.h"
#include "view/manipulation/notices.h"
#include "view/windows/interaction.h"

namespace {

std::string textOf(const char* text) { return text ? text : ""; }

// Any failure gives nullopt. The loops in acmd_getinputinfo rely on this to find the end of a
// repeated attribute.
std::optional<std::string> readText(int object, const char* attribute, int number = 0) {
    std::string value;
    if (dao_getattributes(object, {{attribute, &value, number}}) != FNK_ERROR_OK) return std::nullopt;
    return value;
}

std::optional<int> readNumber(int object, const char* attribute, int number) {
    int value;
    if (dao_getattributes(object, {{attribute, &value, number}}) != FNK_ERROR_OK) return std::nullopt;
    return value;
}

bool isOwnParameter(const std::string& text) { return text.starts_with('\2'); }  // "$parameter" in a description

// What the command's state asks for in this input.
std::string parameterOfState(const std::string& input) {
    const std::string running = textOf(das_getcommandname());
    // A command is looked up first and a subcommand only if there is none. Which it was is kept,
    // because each has its own source for the parameter.
    int described = kit_dao_findobject(1, "command", running.c_str(), 0);
    const bool isSubcommand = !described;
    if (isSubcommand) described = kit_dao_findobject(1, "subcommand", running.c_str(), 0);
    for (int state = described ? kit_dao_findobject(described, "state", nullptr, 0) : 0; state;
         state = kit_dao_findobject(described, "state", nullptr, state)) {
        // A state without INPUT gives nullopt, which equals no text. The first state that matches
        // decides.
        if (readText(state, "INPUT") != input) continue;
        const std::string parameter = readText(state, "INPUTPARAMETER").value_or("");
        if (!isOwnParameter(parameter)) return parameter;
        // The description only refers to a parameter, so the value the command was started with is
        // returned.
        return textOf(isSubcommand ? das_getsubcommandparameter() : das_getcommandparameter());
    }
    return {};
}

int acmd_getinputinfo(void*, void*, const char* name) {
    const std::string input = textOf(name);
    // An interrupt leaves an empty state behind and returns before any input is looked up.
    if (input == "INTERRUPT") {
        diaDropMessageOfInput();
        acmd_stack_set_input_state({});
        return 0;
    }
    diaKeepMessageBesidePrompt();
    const int described = kit_dao_findobject(1, "input", input.c_str(), 0);
    dmNotifyPickerStarted(input.c_str());

    acmd_input_state_t state;
    for (int i = 0; const auto event = readText(described, "EVENT", i); ++i) state.events.push_back(*event);
    for (int i = 0;; ++i) {
        const auto event = readNumber(described, "CURSOREVENT", i), type = readNumber(described, "CURSORTYPE", i);
        // Both lists grow together or not at all, so an index always means the same pair.
        if (!event || !type) break;
        state.cursorEvents.push_back(*event);
        state.cursorTypes.push_back(*type);
    }
    const auto parameter = readText(described, "DRAWERPARAMETER");
    const std::string asked = parameterOfState(input);
    // A literal parameter of the input wins; a reference or a missing one gives way to what the
    // state asks for.
    state.parameter = parameter && !isOwnParameter(*parameter) ? *parameter : asked;
    state.subcommandParameter = asked.empty() ? textOf(das_getsubcommandparameter()) : asked;  // what lights up under the pointer

    // Must come before the move below, which empties the state.
    glSetState(&state);
    acmd_stack_set_input_state(std::move(state));
    glSetInteractionSwitch(acmd_is_pick_object_command(input.c_str()));
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_getinputinfo);
