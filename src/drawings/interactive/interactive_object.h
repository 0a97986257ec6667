#pragma once

// What the user drags in the drawing window: the interfaces through which operations drive it. An interactive object lives for one
// interaction. Its calls may come in any order and any number of times, and leave the current view as it was.

#include <memory>

#include "geometry/plain.h"

class drObject_c;

class gruiDrawable_c {  // draws temporary feedback
public:
    virtual ~gruiDrawable_c() = default;
    virtual bool Draw() = 0;  // as it stands now
    virtual bool DrawHandles() { return true; }
    virtual bool EraseHandles() { return true; }
    virtual bool Erase() = 0;    // what Draw has drawn
    virtual bool Restore() = 0;  // every trace: also what it has changed in the display of the drawing
};

class gruiObject_c : public gruiDrawable_c {  // stands for an object of the drawing library, which it owns
public:
    virtual drObject_c* GetDrawingObject() = 0;
    virtual bool Modify() = 0;  // stores what has become of it
};

class gruiView_c : public virtual gruiObject_c {};
class gruiDetailMark_c : public virtual gruiObject_c {};

class gruiHandlePoint_c : public gruiDrawable_c {
public:
    virtual int GetIdentifier() const = 0;  // its owner decides what it means
    virtual int GetTag() const = 0;         // so with this one
    virtual int GetWorld() const = 0;       // of the view in which it is shown
    virtual Vector_c GetPoint() const = 0;  // in the coordinates of that view
};

constexpr int gruiMoveHandle = 10000;  // moves the object as a whole; everybody who follows handles knows it

class gruiUpdateable_c {  // owns handle points, which whoever made them deletes
public:
    virtual ~gruiUpdateable_c() = default;
    virtual bool UpdateFromHandle(const gruiHandlePoint_c&) = 0;                               // it has moved
    virtual Vector_c& GetHandlePosition(Vector_c& point, const gruiHandlePoint_c&) const = 0;  // where it belongs; answers the point
};
