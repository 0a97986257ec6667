#include "components/editor/component_names.h"

#include "dialogs/framework/dialog_manager.h"

int diaCustomObjectNameChanged(const char* dialog, const char* name) {
    const DString_c receiver = dialog;
    if (diaDialogManager_c* const manager = diaGetDialogManager())
        if (receiver == "diaCustomObjectCreate" || receiver == "SaveCustomObjectAsDialog")
            manager->SendCommandValue(receiver, "COMMAND_CHECKNAME", name);
    return 0;
}
