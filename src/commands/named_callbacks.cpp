/*
 * Looks up a handler by name, builds its context from the texts of the picks and calls it. While
 * it runs, its name stands in one static, from which the command is told. An unknown name or picks
 * that can't be read lead to a log entry at most, and the result is 0 in every case.
 */
#include "commands/named_callbacks.h"

#include <utility>
#include <vector>

#include "base/messages/status_message.h"
#include "commands/acmd_context.h"
#include "fenestra/overview.h"
#include "fundora/log.h"

static std::string running;  // the name of a callback

int acmd_execute_named_callback(const char* const* texts, int count) {
    if (count < 3 || !texts[0] || !texts[1]) return 0;
    const char *name = texts[0], *parameter = texts[1];
    logPrintf(1, "vpicker_begin\n");
    diaNextDeedBegins();
    if (const da_handler_t handler = da_findcallback(name)) {
        acmd_context_t context;
        if (acmd_context_add_from_text(context, texts + 2, count - 2)) {
            logPrintf(1, " execute(%s,\"%s\")\n", name, parameter);
            // A handler may itself run a callback by name, so the outer name is put back
            // afterwards.
            const std::string outer = std::exchange(running, name);
            da_call(handler, DA_STATE, {reinterpret_cast<intptr_t>(&context), 0, 0, reinterpret_cast<intptr_t>(parameter)});
            running = outer;
            acmd_context_clear(context);
        }
    } else {
        logPrintf(1, " unknown function %s\n", name);
    }
    logPrintf(1, "vpicker_end\n");
    return 0;
}

std::string acmd_get_named_command() {
    if (running.empty()) return {};
    const std::vector<std::string> commands = fenestra::drive::CommandsWithStep(running);
    return commands.size() == 1 ? commands[0] : "command";
}
