/*
 * Turns commands, picks, typed coordinates and view changes into .NET events. Each notice puts its
 * details into the shared dmEvents() and then raises the event, whose handler reads them and
 * answers through flags that are read once the event returns. Details of a command, a picker or
 * typed input are cleared again afterwards, while those of a pick stay until the next one. Two
 * flags remember whether a command and a picker are running, so start and end notices have to come
 * in pairs.
 */
#include "view/manipulation/notices.h"

#include <utility>

#include "base/kit/callback.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "base/plugins/plugin_runs.h"
#include "model/components/macro_commands.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/manipulation/events.h"

namespace {

bool isCommandRunning = false, isPickerRunning = false;

// While nothing is active no event goes out and the caller gets its own fallback; otherwise the
// result is 1, whatever the handler did.
int raise(const char* event, int otherwise = 1) {
    if (!dmIsActive()) return otherwise;
    dotRaiseEvent(event);
    return 1;
}

int raiseOfView(const char* event) {  // also while a drawing is open
    if (dmTellsOfViews()) dotRaiseEvent(event);
    return 1;
}

}  // namespace

// --- Commands and plug-ins ---------------------------------------------------------------------------------

bool dmNotifyCommandStarted(const char* command, const char* parameter, bool isLasting) {
    // With nothing active the last answer stands, because it is reset only below, just before an
    // event.
    if (!dmIsActive()) return dmEventState().isCommandTaken;
    dmEvents_t& events = dmEvents();
    const std::string name = command ? command : "";
    model::PluginArguments_s values;
    // The order matters: the name is tested before the plug-in is used, and the values are read
    // last, only for a plug-in that is set and has a known name.
    const bool isOfPlugin = name == "ail_create_user_joint" && events.plugin && IsPluginName(events.plugin->name) &&
                            macroReadPluginValues(events.plugin->name, values);
    if (isOfPlugin) BeginPluginRun(events.plugin->name, values);  // the handler asks for the values of its dialog
    // Cleared before the event, so that a yes can only come from this command's handler.
    dmEventState().isCommandTaken = false;
    isCommandRunning = true;
    events.command = name;
    events.parameter = parameter ? parameter : "";
    events.isLasting = isLasting;
    dotRaiseEvent("OnDMCommandStarted");
    events.command.clear();
    events.parameter.clear();
    events.isLasting = false;
    if (isOfPlugin) EndPluginRun();
    return dmEventState().isCommandTaken;
}

// The answer in isCommandTaken stays; dmHasPlugin disregards it once no command is running.
void dmNotifyCommandEnded() { isCommandRunning = false; }

void SetDirectManipulationPlugin(const dmPlugin_t& plugin) {
    dmEvents().plugin = plugin;
    dmEvents().isPluginTaken = false;
}

bool GetDirectManipulationPlugin(dmPlugin_t& plugin) {
    if (!dmEvents().plugin) return false;
    plugin = *dmEvents().plugin;
    return true;
}

void ClearDirectManipulationPlugin() {
    dmEvents().plugin.reset();
    dmEvents().isPluginTaken = false;
}

// A running command that was taken over answers for its components without another event.
// Otherwise the plug-in is set only while the event runs, and the answer is copied before
// clearing, which resets it.
bool dmHasPlugin(const std::string& component, int number) {
    if (!dmIsActive()) return false;
    if (isCommandRunning && dmEventState().isCommandTaken) return true;  // what was said outside a command doesn't count for the next one
    SetDirectManipulationPlugin({number, component});
    dotRaiseEvent("OnDMStartPlugin");
    const bool isTaken = dmEvents().isPluginTaken;
    ClearDirectManipulationPlugin();
    return isTaken;
}

// The run begins before the event so that the values are there when the handler asks, and it ends
// whatever the answer was.
bool dmStartPluginWithAttributes(int number, const std::string& name, const model::PluginArguments_s& values) {
    if (!dmIsActive()) return false;
    BeginPluginRun(name, values);
    const bool isTaken = dmHasPlugin(name, number);
    EndPluginRun();
    return isTaken;
}

// For those who write handlers.
int dmStartDebugFeature() {
    raise("OnDMStartDebugFeature", 0);
    return 0;
}
DA_CALLBACK_AS(dotOnDMStartDebugFeature, dmStartDebugFeature);

int dmNotifyInterrupt() { return raise("OnDMInterrupt", 0); }
void dmRepeatLastCommandHook() { dmNotifyInterrupt(); }
bool dmNotifyPopupMenuRequested() { return dmAskHandler("OnDMPopupMenuRequested", dmEvents().isMenuTaken); }

// --- Picks -------------------------------------------------------------------------------------------------

void dmNotifyPickerStarted(const char* input) {
    if (!dmIsActive()) return;
    isPickerRunning = true;
    dmEvents().picker = input ? input : "";
    dotRaiseEvent("OnDMPickerStarted");
    dmEvents().picker.clear();
}

void dmNotifyPickerEnded() {
    // The picker's flag is cleared even when no command is running, so a late end is not reported
    // with the next command.
    if (std::exchange(isPickerRunning, false) && isCommandRunning) raise("OnDMPickerEnded");
}

int dmNotifyObjectsPicked(int kind, std::span<const int> ids, std::span<const Vector_c> points) {
    if (!dmIsActive()) return 1;
    // A line is reported by its first id alone; the points are passed on in full.
    if (kind == dmPickedLine && ids.size() > 1) ids = ids.first(1);
    dmEvents_t& events = dmEvents();
    events.pickKind = kind;
    events.pickedIds.assign(ids.begin(), ids.end());
    events.pickedPoints.assign(points.begin(), points.end());
    return raise("OnDMObjectPicked");
}

int dmNotifyPointPicked(int kind, int id, const Vector_c& point) { return dmNotifyObjectsPicked(kind, {&id, 1}, {&point, 1}); }
int dmNotifyUndoLastObjectPicked() { return raise("OnDMUndoLastObjectPicked"); }

bool dmNotifyNumericInputRequested() { return dmAskHandler("OnDMNumericInputRequested", dmEvents().isTypingTaken); }

bool dmNotifyNumericInputComplete(const dmNumericInput_t& input) {
    // This points to the caller's own object, so it must be null again before returning.
    dmEvents().typed = &input;
    const bool isTaken = dmAskHandler("OnDMNumericInputComplete", dmEvents().isTypedTaken);
    dmEvents().typed = nullptr;
    return isTaken;
}

void dmNotifyNumericInputCancelled() { raise("OnDMNumericInputCancelled"); }

// --- Views -------------------------------------------------------------------------------------------------

int dmNotifyViewOpened() { return raiseOfView("OnDMViewOpened"); }
int dmNotifyViewClosed() { return raiseOfView("OnDMViewClosed"); }
int dmNotifyViewChanged() { return raiseOfView("OnDMViewChanged"); }
