/*
 * Finds out what a toolbar button would start by going from frame to toolbar to button and reading
 * the attributes of the button or of its action.
 */
#include "commands/menu/toolbar_buttons.h"

#include "base/kit/fenestra_interface.h"

namespace {

// Empty when the attribute can't be read, which differs from an attribute that is there with an
// empty text.
std::optional<std::string> attribute(int object, const char* name) {
    std::string value;
    if (dao_getattributes(object, {{name, &value}}) != FNK_ERROR_OK) return {};
    return value;
}

}  // namespace

std::optional<acmd_button_start_t> acmd_toolbar_button_command(const char* frame, const char* toolbar, const char* button) {
    if (!frame || !toolbar || !button) return {};
    // Each search needs the handle found before it; 0 means not found and ends in an empty answer.
    const int window = kit_dao_findobject(1, "frame", frame, 0);
    const int bar = window ? kit_dao_findobject(window, "toolbar", toolbar, 0) : 0;
    int object = bar ? kit_dao_findobject(bar, "toolbutton", button, 0) : 0;
    if (!object) return {};
    // A button without an action of its own stands for the one of its name.
    if (const int action = kit_dao_findobject(1, "action", attribute(object, "ACTION").value_or(button).c_str(), 0)) object = action;
    // COMMAND goes before CALLBACK. The parameter belongs to the one found, COMMANDPARAMETER or
    // CALLBACKPARAMETER, and stays empty where it can't be read.
    for (const char* kind : {"COMMAND", "CALLBACK"})
        if (const auto start = attribute(object, kind)) return {{*start, attribute(object, (std::string(kind) + "PARAMETER").c_str())}};
    return {};
}
