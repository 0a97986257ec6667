#pragma once

// Which dialogs have panels, and their trees.

#include <span>
#include <vector>

#include "drawings/panels/dialog_panels.h"

struct grPanelDialog_s {
    const char *dialog, *definition;
    std::span<const grPanelNode_s> nodes;
};
std::span<const grPanelDialog_s> grPanelDialogs();
bool grIsPanelWanted(const grPanelNode_s&);                     // some are only for some drawings
void ShowDialogPanel(const char* dialog, const char* content);  // of a displayed one, as if its row in the tree had been selected
