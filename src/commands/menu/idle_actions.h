#pragma once

// An action from which nothing comes tells why, on the status line: "Select the marks to merge first." Nothing came of it when no command
// waits, no window or message appeared, and neither the model, the selection nor a picture has changed. The sentence is the text
// "idle_NAME" of the message files; an action without one stays silent. The same holds
// for the buttons Get and Modify of dialogs, and for others by "idle_DIALOG_BUTTON".

void acmdTellOfIdleActions();  // from now on
void acmdNoticeEffect();       // of what the watcher does not hear itself: changes of drawings

// The same for commands that work on picks: nothing came of them. Their sentence "idle_COMMAND" stands beside the next prompt, unless
// somebody has told the user something since.
int acmdToldSoFar();
void acmdTellOfIdleCommand(int toldBefore);
