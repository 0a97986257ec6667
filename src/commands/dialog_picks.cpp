/*
 * Remembers the running command under its dialog's name and hooks the deletion of the dialog, so
 * that closing it interrupts that command if it still runs.
 */
#include "commands/dialog_picks.h"

#include <map>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "commands/acmd_command_stack.h"
#include "fenestra/drive.h"

namespace {

std::map<std::string, std::string> commands;  // by their dialog

int endCommandOf(const char* dialog) {
    // The name is copied because the posted check can outlive the callback's argument. A dialog
    // that is displayed again by then keeps its command.
    fenestra::drive::Post([name = std::string(dialog)] {
        const std::string running = acmd_stack_get_command_name();
        if (!running.empty() && running == commands[name] && !diaIsDialogDisplayed(name.c_str())) das_sendmessage("INTERRUPT");
    });
    return 0;
}

}  // namespace

void acmdEndCommandWithDialog(const char* dialog) {
    commands[dialog] = acmd_stack_get_command_name();
    kit_dao_setattributes(diaFindDialogObject(dialog), {{"PDELETECALLBACK", da_bind<endCommandOf>}});
}
