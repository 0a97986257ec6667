#pragma once

#include <string>

// The message of commands: two parts, shown as "prompt -- info" and added to the message log. Null keeps a part as it is,
// unless the user has gone on to something else since: "Model saved." does not stand before the answer to the next button.
int diaPrintStatusMessage(const char* prompt, const char* info);
// Of what the program does by itself: it covers no message that the user may still be reading, and then stands in the log alone.
void diaTellInPassing(const std::string& text);
// A warning stays in front of what else is told until the user's next deed, and beside the others of the same deed.
void diaAddWarningToMessage(const std::string& text);
void diaNextDeedBegins();
int diaDeedCount();           // begun so far
int diaMessageCount();        // told so far
std::string diaUnreadInfo();  // of the deed that goes on; empty: none
void diaShowInfoAgain(const std::string&);
void diaMessageIsRead();
void diaMessageIsRefusal();  // the one that is shown: it goes when the next button or action has nothing to say
void diaForgetReadRefusal();
void diaKeepMessageBesidePrompt();  // the dialog kit has just written what a command expects next, over a message that nobody has read yet
void diaForgetPrompt();             // the command has ended
void diaDropMessageOfInput();       // the user gives the command up: what was said since its prompt means nothing more
