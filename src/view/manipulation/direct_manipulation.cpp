/*
 * Raises events for .NET handlers and passes their data and answers through one shared
 * dmEventState_t. Values are written before an event and cleared after it, so handlers can read
 * them only while it runs. Except for the notice about views, events need dmIsActive.
 */
#include "view/manipulation/direct_manipulation.h"

#include <utility>

#include "base/plugins/dotnet_calls.h"
#include "view/manipulation/events.h"
#include "view/manipulation/notices.h"
#include "view/selection/selection_table.h"

namespace {

bool isStarted = false, areNotificationsOn = true;

}  // namespace

dmEventState_t& dmEventState() {
    static dmEventState_t state;
    return state;
}

bool dmStart() {
    dmCreateListeners();
    return std::exchange(isStarted, true);
}

bool dmIsActive() { return isStarted && areNotificationsOn && !sel_is_drawing_mode(); }

bool dmTellsOfViews() { return isStarted && areNotificationsOn; }

void dmSetViewNotifications(int on) {
    // The flag is set before the event goes out, so dmTellsOfViews already reflects it for the
    // handlers. Switching on twice raises one event.
    if (!std::exchange(areNotificationsOn, on != 0) && on) dotRaiseEvent("OnDMViewIdentifiersChanged");
}

void dmOnCommandEnd(const char* command, bool isLasting) {
    if (!dmIsActive()) return;
    dmNotifyCommandEnded();
    dmEventState_t& state = dmEventState();
    state.endedCommand = command ? command : "";
    state.isEndLasting = isLasting;
    // A short command that a handler has taken ends without this event; a lasting one always
    // raises it.
    if (isLasting || !state.isCommandTaken) dotRaiseEvent("OnDMCommandEnded");
    state.endedCommand.clear();
    state.isEndLasting = state.isCommandTaken = false;
}

bool dmHandleDelete() {
    if (!dmIsActive()) return false;
    // An answer left from earlier must not count for this deletion.
    dmEventState().isDeleteTaken = false;
    dotRaiseEvent("OnDMDeleteSelectedObjects");
    return std::exchange(dmEventState().isDeleteTaken, false);
}

void dmAfterDialogApply(const std::string& name, int number) {
    if (!dmIsActive()) return;
    dmEventState().appliedDialog = name;
    dmEventState().appliedNumber = number;
    dotRaiseEvent("OnDMAppliedValuesChanged");
    dmEventState().appliedDialog.clear();
    dmEventState().appliedNumber = 0;
}
