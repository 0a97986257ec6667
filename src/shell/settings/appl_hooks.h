#pragma once

void applInstallModelHooks();     // handlers for what the model and drawing libraries report, once a process
void applRaiseSelectionChange();  // a listener of the selection, which tells .NET code; undo works without it
