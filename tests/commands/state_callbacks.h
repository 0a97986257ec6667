#pragma once

#include <set>
#include <string>
#include <utility>

#include "fenestra/objects.h"

// Every callback that a state of a command calls, with the parameter that it gets there.
inline std::set<std::pair<std::string, std::string>> CallbacksOfStates() {
    std::set<std::pair<std::string, std::string>> callbacks;
    for (const char* kind : {"command", "subcommand"})
        for (int command = 0; (command = dao_findobject(1, kind, nullptr, command));)
            for (int state = 0; (state = dao_findobject(command, "state", nullptr, state));) {
                std::string callback, parameter;
                dao_getattributes(state, {{"CALLBACK", &callback}});
                dao_getattributes(state, {{"CALLBACKPARAMETER", &parameter}});
                if (!callback.empty()) callbacks.emplace(callback, parameter == "$parameter" ? "" : parameter);
            }
    return callbacks;
}
