/*
 * Shows and hides docked bars through the kit, and after each change records the state in the
 * registry and the menu.
 */
#include "base/kit/dialog_bars.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

void remember(const char* bar, bool isShown) {
    diaSetRegistryInt("GUI", bar, "Visible", isShown);
    diaSetCheckValue(bar, isShown);
}

}  // namespace

bool diaShowDialogBar(const char* bar, const char* definition, void* record) {
    if (!bar) return false;
    const bool isNew = kit_dad_getdialogstate(bar) == 1;
    // The outcome is remembered, not the wish: a bar that fails to appear is recorded as hidden.
    const bool isShown = (isNew ? kit_dad_displaydialogbar(bar, definition, record) : kit_dam_settoolbarvisible(bar, 1)) == FNK_ERROR_OK;
    remember(bar, isShown);
    return isShown;
}

bool diaHideDialogBar(const char* bar) { return diaForgetDialogBar(bar) && kit_dam_settoolbarvisible(bar, 0) == FNK_ERROR_OK; }

bool diaForgetDialogBar(const char* bar) {
    if (!bar) return false;
    remember(bar, false);
    return true;
}
