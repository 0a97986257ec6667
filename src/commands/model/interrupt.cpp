#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "commands/model/user_commands.h"
#include "model/operations/interaction.h"
#include "openapi/interaction/synchronization.h"
#include "view/libio/highlight.h"

// Esc, and the start of another command: everything that waits for the user ends.
int acmd_interrupt() {
    ResetInteractiveState();
    das_sendmessage("INTERRUPT");
    io_redraw_highlighted();  // what the command has marked would look selected
    return 0;
}

static int acmd_interrupt_command() {
    RunSynchronizationCallback();
    return 0;
}

DA_CALLBACK(acmd_interrupt);
DA_CALLBACK(acmd_interrupt_command);
