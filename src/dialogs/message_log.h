#pragma once

// The message log: a dialog with a pane for each kind of line. Kinds as those of logPrintf, and 3 numbering, 4 drawing history, 5 command
// messages.

void diaMessageLogPrintf(int kind, const char* format, ...) __attribute__((format(printf, 2, 3)));
bool diaShowMessageDialog();
