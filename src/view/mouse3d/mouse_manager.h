#pragma once

// The mouse manager passes the mouse of 3-D views on to the listeners of the programming interface. For each event it runs the picker once,
// for all that they have asked for. A listener may unregister itself or another one while it is called.

#include <cstdint>
#include <memory>

#include "view/mouse3d/picker.h"

enum glModifier_e { GL_BUTTON_1 = 1, GL_BUTTON_2 = 4, GL_KEY_SHIFT = 8, GL_KEY_CONTROL = 32, GL_KEY_TAB = 128 };

struct glPickResults_t {  // null: not asked for, or there is none. Valid until the next event
    const glPickerRow_t *nearestObject = nullptr, *nearestLine = nullptr, *nearestFace = nullptr;
    const glPickerRows_t *objects = nullptr, *lines = nullptr, *faces = nullptr;
    const glSnapPoints_t* snapPoints = nullptr;
};

class glMouseListener_c {
public:
    virtual ~glMouseListener_c() = default;
    virtual glPickRequest_t GetPickRequest() const = 0;
    virtual void SetPickResults(const glPickResults_t&) = 0;  // before each event that needs them
};

class glDMHandleListener_c : public glMouseListener_c {  // owns handles that can be dragged
public:
    virtual int HitTest(const glPickerData&, int modifiers) = 0;  // the handle; 0 none
    virtual void OnRollover(const glPickerData&, int modifiers) = 0;
    virtual void OnSelect(int handle, const glPickerData&, int modifiers) = 0;
    virtual void OnDragStart(int handle, int modifiers, const glPickerData&) = 0;
    virtual void OnDrag(int handle, int modifiers, const glPickerData&) = 0;
    virtual void OnDragEnd(int handle, int modifiers, const glPickerData&) = 0;
    virtual bool OnKeyPressed(int count) = 0;  // whether it has taken the key
};

class glTolerationListener_c : public glMouseListener_c {  // sees, changes or takes the point that a view would pick
public:
    virtual int GetPriority() const = 0;  // 1 only records, and may not consume; then come 2 and 3
    virtual void OnMouseMove(int modifiers, const glPickerData&) = 0;
    virtual void ToleratePickedPoint(int modifiers, const glPickerData&, const Vector_c& point, uint32_t kind) = 0;
    virtual void GetToleratedPoint(Vector_c& point, uint32_t& kind) = 0;  // after it has consumed that call
};

class glMouseManager_c {
public:
    virtual ~glMouseManager_c() = default;

    virtual bool RegisterHandleListener(std::unique_ptr<glDMHandleListener_c>) = 0;
    virtual bool UnregisterHandleListener(const glDMHandleListener_c*) = 0;  // deletes it; false: unknown
    virtual void UnregisterAllHandleListeners() = 0;
    virtual bool RegisterTolerationListener(std::unique_ptr<glTolerationListener_c>) = 0;
    virtual bool UnregisterTolerationListener(const glTolerationListener_c*) = 0;
    virtual void UnregisterAllTolerationListeners() = 0;
    virtual bool TolerationListenersWantSnapPoints() const = 0;

    virtual void ConsumeEvent() = 0;  // by a listener: neither later ones nor the view get the event
    virtual bool IsEventConsumed() const = 0;

    virtual void OnMouseMove(const glPickerData&, bool skipsHandles) = 0;  // the same event again reaches nobody
    virtual void OnMouseMoveStore(const glPickerData&, bool skipsHandles) = 0;
    virtual void OnMouseMoveFinish(const glPickerData&, bool skipsHandles) = 0;  // consumed, it ends a snap override
    virtual void SetLastMouseEvent(const glPickerData&) = 0;
    virtual void RepeatMouseMove(bool skipsHandles) = 0;  // these two: with the stored event
    virtual void RepeatMouseMoveNoSecondButton(bool skipsHandles) = 0;
    virtual bool TolerateAtCursor(Vector_c& point, uint32_t& kind, bool force) = 0;  // whether a listener took the point, perhaps moved

    virtual int HitTestHandles(const glPickerData&) = 0;
    virtual void SetGrabbedHandle(int handle, const glPickerData&) = 0;
    virtual bool IsNearStoredEvent(const glPickerData&) const = 0;
    virtual void OnHandleSelect(const glPickerData&) = 0;
    virtual void OnHandleDragStart() = 0;
    virtual void OnHandleDrag(const glPickerData&) = 0;
    virtual void OnHandleDragEnd(const glPickerData&) = 0;

    virtual void OnKeyPressed(const glPickerData&, int count) = 0;  // steps through the snap points, until the pointer moves away
    virtual void ResetCycling() = 0;
};
glMouseManager_c* glGetMouseManager();  // never null

inline bool glRegisterHandleListener(std::unique_ptr<glDMHandleListener_c> listener) {
    return glGetMouseManager()->RegisterHandleListener(std::move(listener));
}
inline bool glRegisterTolerationListener(std::unique_ptr<glTolerationListener_c> listener) {
    return glGetMouseManager()->RegisterTolerationListener(std::move(listener));
}
