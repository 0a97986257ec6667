/*
 * Turns calls of the mouse manager into .NET events. The listeners put cursor, keys and pick
 * results into shared static objects, raise the event, read the answer that handlers left there,
 * and clear the event data again. Handles and toleration have separate event objects, so one
 * doesn't overwrite the other. dmCreateListeners has to run before the mouse manager can call
 * them.
 */
#include "view/manipulation/events.h"

#include <cstdlib>
#include <utility>

#include "base/plugins/dotnet_calls.h"
#include "view/manipulation/direct_manipulation.h"

dmEvents_t& dmEvents() {
    static dmEvents_t events;
    return events;
}

// The answer is a shared slot that handlers write while the event runs. It is cleared before, so
// that an old answer can't count, and after, so that this one can't leak into the next event.
// While direct manipulation is inactive the result is false.
bool dmAskHandler(const char* event, bool& answer) {
    answer = false;
    if (dmIsActive()) dotRaiseEvent(event);
    return std::exchange(answer, false);
}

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

// Leaves event.found alone, as SetPickResults may have filled it beforehand. The reset at the end
// clears that too, so pick results serve one event only.
void tell(dmMouseEvent_t& event, const glPickerData& cursor, int modifiers, int handle, const char* name) {
    event.cursor = cursor;
    event.modifiers = modifiers;
    event.handle = handle;
    dotRaiseEvent(name);
    event = {};
}

class HandleListener_c : public glDMHandleListener_c {
public:
    glPickRequest_t GetPickRequest() const override { return everything; }
    void SetPickResults(const glPickResults_t& found) override { dmHandleEvent().found = found; }

    // A handler answers by writing dmHitHandle; 0, which is also the result while inactive, means
    // that no handle was hit.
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
        // dmAskHandler passes only the name of the event, so the key has to be in place before it
        // and is cleared by hand afterwards.
        dmHandleEvent().key = key;
        const bool isTaken = dmAskHandler("OnDMKeyPressed", dmEvents().isKeyTaken);
        dmHandleEvent() = {};
        return isTaken;
    }
};

class TolerationListener_c : public glTolerationListener_c {
public:
    int GetPriority() const override { return 2; }
    // An empty request until dmRequestToleration has been called.
    glPickRequest_t GetPickRequest() const override { return isTolerationWanted ? everything : glPickRequest_t(); }
    void SetPickResults(const glPickResults_t& found) override { dmTolerationEvent().found = found; }

    void OnMouseMove(int modifiers, const glPickerData& cursor) override {
        tell(dmTolerationEvent(), cursor, modifiers, 0, "OnDMTolerationChange");
    }
    void ToleratePickedPoint(int modifiers, const glPickerData& cursor, const Vector_c& point, uint32_t kind) override {
        // Stored before the check for activity, because GetToleratedPoint reads it in either case.
        // Assigning the whole struct also resets isMoved, so a move of an earlier point doesn't
        // count for this one.
        dmPickedToleration() = {point, kind};
        if (!dmIsActive()) return;
        tell(dmTolerationEvent(), cursor, modifiers, 0, "OnDMToleratePickedPoint");
        // Only a moved point uses up the mouse event; otherwise it goes on as usual.
        if (dmPickedToleration().isMoved) glGetMouseManager()->ConsumeEvent();
    }
    void GetToleratedPoint(Vector_c& point, uint32_t& kind) override {
        point = dmPickedToleration().point;
        // The bit is added to the kinds already there, which stay set.
        kind = dmPickedToleration().kind | GR_HIT_FREE;  // which alone makes picks take it
    }
};

}  // namespace

void dmCreateListeners() {
    static bool areThere = false;
    // Later calls return here, so that dmStart can be called again without registering a second
    // pair of listeners.
    if (std::exchange(areThere, true)) return;
    glRegisterTolerationListener(std::make_unique<TolerationListener_c>());
    glRegisterHandleListener(std::make_unique<HandleListener_c>());
    std::atexit([] {
        glGetMouseManager()->UnregisterAllTolerationListeners();
        glGetMouseManager()->UnregisterAllHandleListeners();
    });
}

// Nothing sets this back: once wanted, the full pick request stays for the rest of the run.
void dmRequestToleration() { isTolerationWanted = true; }
