#pragma once

#include <string>

#include "fenestra/commands.h"
#include "fenestra/inside/tree.h"

// Starting actions, and handing events to the running command.

namespace fenestra {

struct Entry_s {  // where an action was started from
    std::string frame, name;
    int check = 0;
    bool isToggle = false;
};
fnk_error RunAction(const Object_s& source, const Entry_s& entry);  // an action, or an entry with attributes of its own
// By a user: refused while disabled; recorded, unless the caller has done that.
fnk_error StartEntry(const Object_s& entry, const std::string& frame, int check = 0, bool isRecorded = false);

// Beside virtual keys drive::Key takes signs: this + a character such as '@', whichever keys make it on the user's keyboard.
inline constexpr int SignKeys = 256;
bool AreKeys(std::string_view text);  // "Ctrl+Shift+K", as an action's ACCELERATOR names them

bool IsCommandWaiting();
void CallStep(da_handler_t, const std::string& parameter);            // of a command that has picked nothing
bool HandleEvent(const fnk_event_t* event, const std::string& name);  // a message has no event. false: the waiting input has no row for it
void HandleCursor(const fnk_event_t& event);
fnk_error CancelCommand();  // Esc

}  // namespace fenestra
