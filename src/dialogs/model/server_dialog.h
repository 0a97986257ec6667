#pragma once

// A text box over the dialog "open" that asks for the name of a model server.

#include <string>

// With OK the name goes to the open dialog, as the value of the command. Title: a label key.
bool diaAskServerName(const char* title, const std::string& message, const char* command);
void diaCloseServerName();
void diaTellServerNotReached();  // a warning; the name can be typed again
