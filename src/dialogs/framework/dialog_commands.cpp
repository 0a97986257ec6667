/*
 * Hands events of the kit to the dialog object of the given name and turns its answer into a
 * status. Each function ends in deliver, which refuses when there is no manager, no name or no
 * dialog that takes the command. The menu variant first reads the name from its parameter, and the
 * closing one closes only after acceptance.
 */
#include "dialogs/framework/dialog_commands.h"

#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_scan.h"
#include "dialogs/framework/dialog_manager.h"

namespace {

template <class Send>
int deliver(const char* dialog, Send send) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    return manager && dialog && *dialog && send(*manager) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

}  // namespace

int diaSend(const char* dialog, const char* command) {
    return deliver(dialog, [&](auto& manager) { return manager.SendCommand(dialog, command); });
}

int diaSendValue(const char* dialog, const char* command, const char* value) {
    // The value is tested before the call because it would be converted to a DString_c there.
    return deliver(dialog, [&](auto& manager) { return value && manager.SendCommandValue(dialog, command, value); });
}

int diaSendData(const char* dialog, const char* command, void* data) {
    return deliver(dialog, [&](auto& manager) { return manager.SendCommandData(dialog, command, data); });
}

int diaSendFromMenu(const char* parameter, const char* command) {
    std::string dialog;
    return parameter && tool_get_key_value(parameter, "DialogName", dialog) ? diaSend(dialog.c_str(), command) : FNK_ERROR_REFUSED;
}

int diaSendAndClose(const char* dialog, const char* command) {
    // A null name becomes an empty one, which deliver refuses.
    const std::string name = dialog ? dialog : "";  // the text may go with the dialog
    if (const int refused = diaSend(name.c_str(), command)) return refused;
    diaCloseDialogByName(name.c_str());
    return FNK_ERROR_OK;
}
