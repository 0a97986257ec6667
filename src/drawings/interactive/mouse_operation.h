#pragma once

// A drag in the drawing window, from the press of the button to its release. Concrete ones choose an interactive object and handles for
// each object that takes part.

#include <memory>
#include <vector>

#include "drawings/interactive/drag_cursors.h"
#include "drawings/interactive/handle_point.h"
#include "plana/classes.h"

using grcmdObjects_t = std::vector<std::unique_ptr<drObject_c>>;

class grcmdMouseOperation_ci : protected grclaObjectVisitor_c {
public:
    explicit grcmdMouseOperation_ci(const Vector_c& start) : m_StartPoint(start), m_Cursors(start) {}
    ~grcmdMouseOperation_ci() override;  // shows all as it is stored
    grcmdMouseOperation_ci(const grcmdMouseOperation_ci&) = delete;
    grcmdMouseOperation_ci& operator=(const grcmdMouseOperation_ci&) = delete;

    void Initialize(grcmdObjects_t);  // kinds that this operation doesn't know stay where they are
    void MouseMove(const Vector_c& point, const ToleratedPoint_t& snap, int view);
    virtual bool Finish() = 0;  // stores what has moved
    void Redraw();
    bool SetShowCursors(bool on) {
        m_ShowCursors = on;
        return true;
    }
    bool GetShowCursors() const { return m_ShowCursors; }

protected:
    // For the visits. The object that is visited goes over to whoever takes it.
    template <class T>
    std::unique_ptr<T> Take(T* visited) {
        m_Visited.release();
        return std::unique_ptr<T>(visited);
    }
    bool Add(std::unique_ptr<gruiObject_c>);  // without handles yet. False for null
    bool AddWithMoveHandle(std::unique_ptr<gruiObject_c>);
    // To the object added last
    bool AddHandle(int identifier, int tag = 0, std::unique_ptr<gruiHandleRestrictor_c> = nullptr, int world = 0);

    void ModifyThoseOf(std::initializer_list<int> types);
    gruiObject_c& Last() { return *m_Objects.back(); }
    const Vector_c& StartPoint() const { return m_StartPoint; }

private:
    std::vector<std::unique_ptr<gruiObject_c>> m_Objects;
    struct Handle_s {
        std::unique_ptr<gruiHandlePoint_ci> point;
        Vector_c start;
    };
    std::vector<Handle_s> m_Handles;
    const Vector_c m_StartPoint;
    std::unique_ptr<drObject_c> m_Visited;
    gruiDragCursors_c m_Cursors;
    bool m_ShowCursors = true;
};

// With the handles that are selected; objects without one move as a whole.
std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateMoveObjects(grcmdObjects_t, const Vector_c& start);
std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateMoveObjectsUnrestricted(grcmdObjects_t, const Vector_c& start);  // all as a whole
std::unique_ptr<grcmdMouseOperation_ci> grcmdCreateCopyObjects(grcmdObjects_t, const Vector_c& start);  // shows copies, makes none
