/*
 * Passes mouse moves, handle drags and snap stepping to two lists of registered listeners, one for
 * handles and one for tolerated points. For drags and tolerations the listeners' pick requests are
 * summed, the picker runs once for that sum, and a listener is handed only the results it asked
 * for before it is called. By consuming a move or a toleration, a listener keeps it from those
 * after it in its own list. A drag needs SetGrabbedHandle first, then start, moves and end, which
 * share the grabbed handle, the stored event and the cycling state.
 */
#include "view/mouse3d/mouse_manager.h"

#include <algorithm>
#include <utility>

#include "fundora/log.h"
#include "fundora/process.h"
#include "geometry/vector_math.h"
#include "view/mouse3d/dm_handles.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_events.h"
#include "view/scene/scene_tables.h"

namespace {

constexpr int recording = 1, tabKey = 9;

template <class Listener>
using Listeners_t = std::vector<std::shared_ptr<Listener>>;

// Walks a snapshot of weak pointers, so a listener may register or unregister others, or itself,
// during its call. One removed meanwhile fails to lock and is skipped, one added waits for the
// next round, and the locked pointer keeps the current one alive until its call returns.
template <class Listener, class Call>
void forEach(const Listeners_t<Listener>& listeners, Call call) {  // until the call answers true
    for (const std::weak_ptr<Listener>& known : std::vector<std::weak_ptr<Listener>>(listeners.begin(), listeners.end()))
        if (const auto listener = known.lock(); listener && call(*listener)) return;
}

template <class Listener>
bool remove(Listeners_t<Listener>& listeners, const Listener* gone) {
    return std::erase_if(listeners, [=](const auto& listener) { return listener.get() == gone; });
}

int modifiers() {
    return (glIsButton1Down() ? GL_BUTTON_1 : 0) | (glIsButton2Down() ? GL_BUTTON_2 : 0) | (glIsShiftHeld() ? GL_KEY_SHIFT : 0) |
           (glIsControlHeld() ? GL_KEY_CONTROL : 0) | (tools::getasynckeystate(tabKey) ? GL_KEY_TAB : 0);
}

// Without a usable view direction and up vector there is nothing to aim a pick along; such events
// are dropped before a listener hears of them.
bool hasRay(const glPickerData& event) { return geometry::Length(event.direction) > 0.0001 && geometry::Length(event.up) > 0.0001; }

class glMouseManager_ci final : public glMouseManager_c {
public:
    ~glMouseManager_ci() override {
        qzAssert(handleListeners.empty(), "Some handle listeners not unregistered before mouse manager destruction");
        qzAssert(tolerationListeners.empty(), "Some toleration listeners not unregistered before mouse manager destruction");
    }

    bool RegisterHandleListener(std::unique_ptr<glDMHandleListener_c> listener) override {
        if (!listener) return false;
        handleListeners.push_back(std::move(listener));
        return true;
    }
    bool UnregisterHandleListener(const glDMHandleListener_c* listener) override { return remove(handleListeners, listener); }
    void UnregisterAllHandleListeners() override { handleListeners.clear(); }

    // Takes ownership even when it refuses: a listener with a priority outside 1 to 3 is destroyed
    // on return. The priority must not change afterwards, because the list is sorted only on
    // insertion.
    bool RegisterTolerationListener(std::unique_ptr<glTolerationListener_c> listener) override {
        if (!listener) return false;
        const int priority = listener->GetPriority();
        if (!qzAssert(priority >= 1 && priority <= 3, "Attempt to register toleration listener of unknown priority")) return false;
        // Equal priorities keep their order of registration: with 1, 2, 2, 3 in the list, another
        // 2 goes in just before the 3.
        const auto place = std::ranges::upper_bound(tolerationListeners, priority, {}, &glTolerationListener_c::GetPriority);
        tolerationListeners.insert(place, std::move(listener));
        return true;
    }
    bool UnregisterTolerationListener(const glTolerationListener_c* listener) override { return remove(tolerationListeners, listener); }
    void UnregisterAllTolerationListeners() override { tolerationListeners.clear(); }
    bool TolerationListenersWantSnapPoints() const override { return TolerationRequest().SnapPoints > 0; }

    void ConsumeEvent() override { isConsumed = true; }
    bool IsEventConsumed() const override { return isConsumed; }

    // ---- Moves and picks

    void OnMouseMove(const glPickerData& event, bool skipsHandles) override { DispatchMove(event, skipsHandles, modifiers()); }
    void OnMouseMoveStore(const glPickerData& event, bool skipsHandles) override { OnMouseMove(stored = event, skipsHandles); }
    void OnMouseMoveFinish(const glPickerData& event, bool skipsHandles) override {
        OnMouseMove(event, skipsHandles);
        if (isConsumed) picker->ResetSnapOverride();
    }
    void SetLastMouseEvent(const glPickerData& event) override { stored = event; }
    // Sends the stored event again; DispatchMove drops it unless the keys, the cycling or the last
    // dispatch have changed since.
    void RepeatMouseMove(bool skipsHandles) override { OnMouseMove(stored, skipsHandles); }
    void RepeatMouseMoveNoSecondButton(bool skipsHandles) override { DispatchMove(stored, skipsHandles, modifiers() & ~GL_BUTTON_2); }

    // Returns true only if a listener consumed the toleration. Without force, a repeat with the
    // same event, keys and cycle returns false at once and leaves point and kind untouched.
    bool TolerateAtCursor(Vector_c& point, uint32_t& kind, bool force) override {
        const GlWindowRow* window = glSelectWindowRow(glGetViewUnderMouse());
        const auto event = window ? glBuildPickerData(*window) : std::nullopt;
        const int keys = modifiers();
        if (!event || (!force && last == Dispatch_s{*event, keys, cycle, false})) return false;
        isConsumed = false;
        EndCyclingAwayFrom(*event);
        TellTolerationListeners(*event, [&](glTolerationListener_c& listener) {
            listener.ToleratePickedPoint(keys, *event, point, kind);
            if (isConsumed && listener.GetPriority() != recording) listener.GetToleratedPoint(point, kind);
        });
        last = {*event, keys, cycle, false};
        return isConsumed;
    }

    // ---- Handles

    int HitTestHandles(const glPickerData& event) override {
        int handle = 0;
        // The first listener to report a nonzero handle wins, and the later ones are not asked.
        if (hasRay(event)) forEach(handleListeners, [&](auto& listener) { return (handle = listener.HitTest(event, modifiers())) != 0; });
        return handle;
    }

    void SetGrabbedHandle(int handle, const glPickerData& event) override {
        grabbedHandle = handle;
        stored = event;
    }
    // Measured from the event last stored, by a grab or by a move: an offset of 3 and 4 gives 5
    // and is near, 6 and 0 is not.
    bool IsNearStoredEvent(const glPickerData& event) const override { return std::hypot(event.x - stored.x, event.y - stored.y) < 6; }

    void OnHandleSelect(const glPickerData& event) override {
        forEach(handleListeners, [&](auto& listener) {
            listener.OnSelect(grabbedHandle, event, modifiers());
            return false;
        });
        // Cleared only after the round, since the listeners are given this handle in it.
        grabbedHandle = 0;
    }

    void OnHandleDragStart() override {
        glSetSnappingReferencePoint(nullptr, false);
        // Has to come before the dispatch, or RunPicker would pick where the cycling began instead
        // of where the handle was grabbed.
        ResetCycling();
        DispatchDrag(&glDMHandleListener_c::OnDragStart, stored);
    }

    void OnHandleDrag(const glPickerData& event) override {
        EndCyclingAwayFrom(event);
        DispatchDrag(&glDMHandleListener_c::OnDrag, event);
    }

    void OnHandleDragEnd(const glPickerData& event) override {
        DispatchDrag(&glDMHandleListener_c::OnDragEnd, event);
        // Reset after the dispatch, so that the drag ends on the snap point the user has stepped
        // to.
        ResetCycling();
        grabbedHandle = 0;
    }

    // ---- Cycling

    void OnKeyPressed(const glPickerData& event, int count) override {
        if (!cycle) cycleEvent = event;
        // Keeps the cycle from going below zero: at 2, a count of -5 becomes -2. The same clamped
        // count is subtracted again if the key is taken.
        count = std::max(count, -cycle);
        cycle += count;
        if (grabbedHandle) return DispatchDrag(&glDMHandleListener_c::OnDrag, cycleEvent);
        bool isTaken = false;
        forEach(handleListeners, [&](auto& listener) {
            isTaken = listener.OnKeyPressed(1);
            return false;
        });
        if (isTaken)
            cycle -= count;
        else
            DispatchMove(cycleEvent, true, modifiers());
    }

    void ResetCycling() override {
        cycle = 0;
        cycleEvent = {};
    }

private:
    // What was last dispatched, compared as a whole to drop repeats. The isMove flag keeps a move
    // and a toleration at the same place from suppressing each other.
    struct Dispatch_s {
        glPickerData event;
        int modifiers = 0, cycle = 0;
        bool isMove = false;
        bool operator==(const Dispatch_s&) const = default;
    };

    // Allows for a trembling hand: cycling begun at 100, 100 survives a move to 102, 102 but ends
    // at 103, 100. An event without a view never ends it.
    bool EndCyclingAwayFrom(const glPickerData& event) {
        const bool isAway =
            cycleEvent.view && event.view && (std::abs(event.x - cycleEvent.x) >= 3 || std::abs(event.y - cycleEvent.y) >= 3);
        if (isAway) ResetCycling();
        return isAway;
    }

    // Recording listeners are left out, so they alone never make the picker run; they are told
    // only when another listener wants something. The list is walked directly here, so
    // GetPickRequest must not register or unregister listeners.
    glPickRequest_t TolerationRequest() const {
        glPickRequest_t sum;
        for (const auto& listener : tolerationListeners)
            if (listener->GetPriority() != recording) sum += listener->GetPickRequest();
        return sum;
    }

    void RunPicker(const glPickRequest_t& request, const glPickerData& event) {
        picker->SetRequest(request);
        picker->SetSnapIndex(cycle);
        // While cycling, the pick stays where it began, so small movements do not change the snap
        // points that the index counts through.
        picker->SetPickData(cycle ? cycleEvent : event);
        picker->Pick();
    }

    // Results that a listener did not request arrive as null, even if the picker found them for
    // another one.
    void HandOver(glMouseListener_c& listener) const {
        const glPickRequest_t wants = listener.GetPickRequest();
        listener.SetPickResults({wants.NearestObject ? picker->GetNearestObjectHit() : nullptr,
                                 wants.NearestLine ? picker->GetNearestLineHit() : nullptr,
                                 wants.NearestFace ? picker->GetNearestFaceHit() : nullptr,
                                 wants.AllObjects ? picker->GetObjectHits() : nullptr, wants.AllLines ? picker->GetLineHits() : nullptr,
                                 wants.AllFaces ? picker->GetFaceHits() : nullptr, wants.SnapPoints ? picker->GetSnapPoints() : nullptr});
    }

    template <class Call>
    void TellTolerationListeners(const glPickerData& event, Call call) {
        const glPickRequest_t request = TolerationRequest();
        if (request.IsEmpty()) return;
        RunPicker(request, event);
        forEach(tolerationListeners, [&](glTolerationListener_c& listener) {
            HandOver(listener);
            call(listener);
            // Recording listeners have the lowest priority number and so come first; clearing the
            // flag here lets the round go on to the others.
            if (!qzAssert(!isConsumed || listener.GetPriority() != recording,
                          "Recording toleration listeners are not allowed to consume events."))
                isConsumed = false;
            return isConsumed;
        });
    }

    // The event is taken by value because OnKeyPressed passes cycleEvent, which ResetCycling
    // overwrites while the event is still in use.
    void DispatchMove(glPickerData event, bool skipsHandles, int keys) {
        if (last == Dispatch_s{event, keys, cycle, true} || !hasRay(event)) return;
        // EndCyclingAwayFrom stands first so that it runs whatever the keys are. If Tab was down
        // at the last dispatch and no key is now, the event counts as consumed and no listener is
        // told, unless the mouse has moved far enough to end the cycling.
        isConsumed = !EndCyclingAwayFrom(event) && keys == 0 && last.modifiers & GL_KEY_TAB;  // letting go of Tab is no move
        if (!isConsumed) {
            if (!skipsHandles)
                forEach(handleListeners, [&](auto& listener) {
                    listener.OnRollover(event, keys);
                    return isConsumed;
                });
            // A handle that consumes the move does not silence the toleration listeners. The flag
            // is cleared for their round, which would otherwise stop at the first of them, and the
            // handle's answer is merged in afterwards.
            const bool isOnHandle = std::exchange(isConsumed, false);
            TellTolerationListeners(event, [&](glTolerationListener_c& listener) { listener.OnMouseMove(keys, event); });
            isConsumed |= isOnHandle;
            // Not updated when a release of Tab is swallowed, so a following move to that new
            // place is still seen as new and dispatched.
            last.event = event;
            last.cycle = cycle;
        }
        last.modifiers = keys;
        last.isMove = true;
    }

    // Unlike a move, a drag reaches every handle listener, whether or not one consumes it. If none
    // of them requests a pick, none is told.
    void DispatchDrag(void (glDMHandleListener_c::*tell)(int, int, const glPickerData&), glPickerData event) {
        if (!qzAssert(glIsValidDMGrabbedHandle(grabbedHandle), "glIsValidDMGrabbedHandle(m_GrabbedHandleId)")) return;
        glPickRequest_t request;
        for (const auto& listener : handleListeners) request += listener->GetPickRequest();
        if (request.IsEmpty()) return;
        RunPicker(request, event);
        forEach(handleListeners, [&](auto& listener) {
            HandOver(listener);
            (listener.*tell)(grabbedHandle, modifiers(), event);
            return false;
        });
    }

    const std::unique_ptr<glPicker_c> picker = glCreatePicker();
    Listeners_t<glDMHandleListener_c> handleListeners;
    Listeners_t<glTolerationListener_c> tolerationListeners;  // by priority
    // Set by listeners through ConsumeEvent during their call. A move dropped as a repeat leaves
    // the previous answer standing.
    bool isConsumed = false;
    int grabbedHandle = 0;
    Dispatch_s last;
    glPickerData stored;
    int cycle = 0;            // how far the user has stepped through the snap points
    glPickerData cycleEvent;  // where that began
};

}  // namespace

// Created on the first call and destroyed at program exit, so listeners must be unregistered
// before then. Callers do not own the pointer.
glMouseManager_c* glGetMouseManager() {
    static glMouseManager_ci manager;
    return &manager;
}
