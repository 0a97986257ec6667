#pragma once

// For a command that shows a dialog and goes on picking points for its fields: it ends when the dialog is closed, as then nobody takes
// them.

void acmdEndCommandWithDialog(const char* dialog);  // the running command; called once the dialog is there
