#pragma once

// The message log: a dialog bar with a pane for each channel. Kinds as those of logPrintf, and 3 numbering, 4 drawing history, 5 command
// messages. While it is hidden, the last 1,000 texts of each channel wait for it.

#include <cstdarg>

void diaMessageLogPrintf(int kind, const char* format, ...) __attribute__((format(printf, 2, 3)));
void diaMessageLogPrintHandler(int kind, const char* format, va_list) __attribute__((format(printf, 2, 0)));
bool diaMessageLogWrite(int channel, const char* text, bool stamp);  // the time stands at the beginning of a line. From any thread

bool diaShowMessageDialog();
bool diaShowMessagesOfCommands();  // the same, with their pane in front
bool diaHideMessageDialog();

constexpr int logOfCommands = 5;        // the kind of what commands tell
int diaMessageChannelOfKind(int kind);  // 0: dropped
const char* diaMessagePaneName(int channel);
