/*
 * Brings up the options dialog and, given a command, has it turn to that page.
 */
#include "dialogs/options/options_dialogs.h"

#include "dialogs/framework/dialog_manager.h"

int diaDisplayOptionSettingsDialog(const char* command) {
    constexpr char dialog[] = "dia_option_settings";
    if (diaShowDialogByName(dialog) && command && *command) diaSendCommandToDialog(dialog, command, nullptr);
    return 0;
}
