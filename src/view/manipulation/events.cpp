#include "view/manipulation/events.h"

#include <cstdlib>
#include <utility>

#include "base/kit/callback.h"
#include "base/plugins/dotnet_calls.h"
#include "base/plugins/plugin_manager.h"
#include "model/components/macro_commands.h"
#include "view/manipulation/direct_manipulation.h"

dmEvents_t& dmEvents() {
    static dmEvents_t events;
    return events;
}

namespace {

bool isCommandRunning = false, isPickerRunning = false;

int raise(const char* event, int otherwise = 1) { return dmIsActive() ? (dotRaiseEvent(event), 1) : otherwise; }

bool ask(const char* event, bool& answer) {  // whether a handler has taken it
    answer = false;
    if (dmIsActive()) dotRaiseEvent(event);
    return std::exchange(answer, false);
}

int raiseOfView(const char* event) {  // also while a drawing is open
    if (dmTellsOfViews()) dotRaiseEvent(event);
    return 1;
}

}  // namespace

// --- Commands and plug-ins ---------------------------------------------------------------------------------

bool dmNotifyCommandStarted(const char* command, const char* parameter, bool isLasting) {
    if (!dmIsActive()) return dmEventState().isCommandTaken;
    dmEvents_t& events = dmEvents();
    const std::string name = command ? command : "";
    model::PluginArguments_s values;
    const bool isOfPlugin = name == "ail_create_user_joint" && events.plugin && IsPluginName(events.plugin->name) &&
                            macroReadPluginValues(events.plugin->name, values);
    if (isOfPlugin) BeginPluginRun(events.plugin->name, values);  // the handler asks for the values of its dialog
    dmEventState().isCommandTaken = false, isCommandRunning = true;
    events.command = name, events.parameter = parameter ? parameter : "", events.isLasting = isLasting;
    dotRaiseEvent("OnDMCommandStarted");
    events.command.clear(), events.parameter.clear(), events.isLasting = false;
    if (isOfPlugin) EndPluginRun();
    return dmEventState().isCommandTaken;
}

void dmNotifyCommandEnded() { isCommandRunning = false; }

void SetDirectManipulationPlugin(const dmPlugin_t& plugin) { dmEvents().plugin = plugin, dmEvents().isPluginTaken = false; }
bool GetDirectManipulationPlugin(dmPlugin_t& plugin) { return dmEvents().plugin && (plugin = *dmEvents().plugin, true); }
void ClearDirectManipulationPlugin() { dmEvents().plugin.reset(), dmEvents().isPluginTaken = false; }

bool dmHasPlugin(const std::string& component, int number) {
    if (!dmIsActive()) return false;
    if (isCommandRunning && dmEventState().isCommandTaken) return true;  // what was said outside a command doesn't count for the next one
    SetDirectManipulationPlugin({number, component});
    dotRaiseEvent("OnDMStartPlugin");
    const bool isTaken = dmEvents().isPluginTaken;
    ClearDirectManipulationPlugin();
    return isTaken;
}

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
bool dmNotifyPopupMenuRequested() { return ask("OnDMPopupMenuRequested", dmEvents().isMenuTaken); }

// --- Picks -------------------------------------------------------------------------------------------------

void dmNotifyPickerStarted(const char* input) {
    if (!dmIsActive()) return;
    isPickerRunning = true, dmEvents().picker = input ? input : "";
    dotRaiseEvent("OnDMPickerStarted");
    dmEvents().picker.clear();
}

void dmNotifyPickerEnded() {
    if (std::exchange(isPickerRunning, false) && isCommandRunning) raise("OnDMPickerEnded");
}

int dmNotifyObjectsPicked(int kind, std::span<const int> ids, std::span<const Vector_c> points) {
    if (!dmIsActive()) return 1;
    if (kind == dmPickedLine && ids.size() > 1) ids = ids.first(1);
    dmEvents_t& events = dmEvents();
    events.pickKind = kind, events.pickedIds.assign(ids.begin(), ids.end()), events.pickedPoints.assign(points.begin(), points.end());
    return raise("OnDMObjectPicked");
}

int dmNotifyPointPicked(int kind, int id, const Vector_c& point) { return dmNotifyObjectsPicked(kind, {&id, 1}, {&point, 1}); }
int dmNotifyUndoLastObjectPicked() { return raise("OnDMUndoLastObjectPicked"); }

bool dmNotifyNumericInputRequested() { return ask("OnDMNumericInputRequested", dmEvents().isTypingTaken); }

bool dmNotifyNumericInputComplete(const dmNumericInput_t& input) {
    dmEvents().typed = &input;
    const bool isTaken = ask("OnDMNumericInputComplete", dmEvents().isTypedTaken);
    dmEvents().typed = nullptr;
    return isTaken;
}

void dmNotifyNumericInputCancelled() { raise("OnDMNumericInputCancelled"); }

// --- Views -------------------------------------------------------------------------------------------------

int dmNotifyViewOpened() { return raiseOfView("OnDMViewOpened"); }
int dmNotifyViewClosed() { return raiseOfView("OnDMViewClosed"); }
int dmNotifyViewChanged() { return raiseOfView("OnDMViewChanged"); }

// --- The mouse ---------------------------------------------------------------------------------------------

dmMouseEvent_t& dmHandleEvent() {
    static dmMouseEvent_t event;
    return event;
}

dmMouseEvent_t& dmTolerationEvent() {
    static dmMouseEvent_t event;
    return event;
}

dmToleration_t& dmPickedToleration() {
    static dmToleration_t toleration;
    return toleration;
}

int& dmHitHandle() {
    static int handle = 0;
    return handle;
}

namespace {

bool isTolerationWanted = false;

constexpr glPickRequest_t everything{1, 1, 1, 1, 1, 1, 1};

void tell(dmMouseEvent_t& event, const glPickerData& cursor, int modifiers, int handle, const char* name) {
    event.cursor = cursor, event.modifiers = modifiers, event.handle = handle;
    dotRaiseEvent(name);
    event = {};
}

class HandleListener_c : public glDMHandleListener_c {
public:
    glPickRequest_t GetPickRequest() const override { return everything; }
    void SetPickResults(const glPickResults_t& found) override { dmHandleEvent().found = found; }

    int HitTest(const glPickerData& cursor, int modifiers) override {
        dmHitHandle() = 0;
        if (dmIsActive()) tell(dmHandleEvent(), cursor, modifiers, 0, "OnDMHandleHitTest");
        return std::exchange(dmHitHandle(), 0);
    }
    void OnRollover(const glPickerData& cursor, int modifiers) override {
        if (dmIsActive()) tell(dmHandleEvent(), cursor, modifiers, 0, "OnDMHandleRollover");
    }
    void OnSelect(int handle, const glPickerData& cursor, int modifiers) override {
        if (dmIsActive()) tell(dmHandleEvent(), cursor, modifiers, handle, "OnDMHandleSelect");
    }
    void OnDragStart(int handle, int modifiers, const glPickerData& cursor) override {
        tell(dmHandleEvent(), cursor, modifiers, handle, "OnDMHandleDragStart");
    }
    void OnDrag(int handle, int modifiers, const glPickerData& cursor) override {
        tell(dmHandleEvent(), cursor, modifiers, handle, "OnDMHandleDragOngoing");
    }
    void OnDragEnd(int handle, int modifiers, const glPickerData& cursor) override {
        tell(dmHandleEvent(), cursor, modifiers, handle, "OnDMHandleDragEnd");
    }
    bool OnKeyPressed(int key) override {
        dmHandleEvent().key = key;
        const bool isTaken = ask("OnDMKeyPressed", dmEvents().isKeyTaken);
        dmHandleEvent() = {};
        return isTaken;
    }
};

class TolerationListener_c : public glTolerationListener_c {
public:
    int GetPriority() const override { return 2; }
    glPickRequest_t GetPickRequest() const override { return isTolerationWanted ? everything : glPickRequest_t(); }
    void SetPickResults(const glPickResults_t& found) override { dmTolerationEvent().found = found; }

    void OnMouseMove(int modifiers, const glPickerData& cursor) override {
        tell(dmTolerationEvent(), cursor, modifiers, 0, "OnDMTolerationChange");
    }
    void ToleratePickedPoint(int modifiers, const glPickerData& cursor, const Vector_c& point, uint32_t kind) override {
        dmPickedToleration() = {point, kind};
        if (!dmIsActive()) return;
        tell(dmTolerationEvent(), cursor, modifiers, 0, "OnDMToleratePickedPoint");
        if (dmPickedToleration().isMoved) glGetMouseManager()->ConsumeEvent();
    }
    void GetToleratedPoint(Vector_c& point, uint32_t& kind) override {
        point = dmPickedToleration().point, kind = dmPickedToleration().kind | GR_HIT_FREE;  // which alone makes picks take it
    }
};

}  // namespace

void dmCreateListeners() {
    static bool areThere = false;
    if (std::exchange(areThere, true)) return;
    glRegisterTolerationListener(std::make_unique<TolerationListener_c>());
    glRegisterHandleListener(std::make_unique<HandleListener_c>());
    std::atexit([] { glGetMouseManager()->UnregisterAllTolerationListeners(), glGetMouseManager()->UnregisterAllHandleListeners(); });
}

void dmRequestToleration() { isTolerationWanted = true; }
