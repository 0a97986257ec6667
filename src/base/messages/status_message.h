#pragma once

// The message of commands: two parts, shown as "prompt -- info" and added to the message log. Null keeps a part as it is.
int diaPrintStatusMessage(const char* prompt, const char* info);
void diaKeepMessageBesidePrompt();  // the dialog kit has just written what a command expects next, over a message that nobody has read yet
