#pragma once

// Dialogs of whole drawings that show everything below them in panels beside a tree.

void SetupDialogsWithPanels();  // at each model opening, by the settings in force
