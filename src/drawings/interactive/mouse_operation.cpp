/*
 * Runs a drag in the drawing window, one at a time. grcmdDispatchMouseOperation builds the
 * operation from the selected objects at the start, passes mouse moves on to it, and destroys it
 * at release or cancel; only a release calls Finish before. Each move places the handles, which
 * change their interactive objects, and redraws. The destructor restores the objects and posts
 * events to have them rebuilt, so it must run after Finish.
 */
#include "drawings/interactive/mouse_operation.h"

#include <algorithm>

#include "drawings/editor/drawing_window.h"
#include "drawings/interactive/object_drag.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/selected_views.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

int worldOfHandles(drObject_c& object) {  // views move on the sheet
    constexpr int sheet = 10;
    return object.GetType() == GR_O_DRAWING_VIEWS ? sheet : object.GetViewId();
}

// Null while nothing is dragged. The dispatcher returns whether it is set.
std::unique_ptr<grcmdMouseOperation_ci> running;

std::unique_ptr<grcmdMouseOperation_ci> create(grcmdOperationMode_e mode, const Vector_c& start) {
    switch (mode) {
        case GRCMD_MOVE_OBJECTS: return grcmdCreateMoveObjects(grcmdCollectDragObjects(), start);
        case GRCMD_MOVE_UNRESTRICTED: return grcmdCreateMoveObjectsUnrestricted(grcmdCollectDragObjects(), start);
        case GRCMD_COPY_OBJECTS: return grcmdCreateCopyObjects(grcmdCollectDragObjects(), start);
    }
    return nullptr;
}

void begin(grcmdOperationMode_e mode, const Vector_c& start) {
    qzAssert(!running, "!s_pCurrentOperation");
    // An operation left over must go before the new one collects its objects; a plain assignment
    // would create the new one first.
    running.reset();
    grseUnhighlightSelection();
    running = create(mode, start);
    qzAssert(running != nullptr, "s_pCurrentOperation && \"Cannot create operation\"");
    gr_redraw_drawing_window();
}

}  // namespace

// --- One drag

void grcmdMouseOperation_ci::Initialize(grcmdObjects_t objects) {
    // Accept leads to a Visit of the concrete class, so this can't be called from the constructor.
    // m_Visited owns the object during the visit. A Visit that wants it calls Take; otherwise the
    // reset destroys it and it has no part in the drag.
    for (std::unique_ptr<drObject_c>& object : objects) {
        if (!qzAssert(object != nullptr, "!\"nullptr pointer was not expected\"")) continue;
        const drawings::ViewScope scope(object->GetViewId());
        m_Visited = std::move(object);
        m_Visited->Accept(*this);
        m_Visited.reset();
    }
}

grcmdMouseOperation_ci::~grcmdMouseOperation_ci() {
    if (m_ShowCursors) m_Cursors.Erase();
    for (const auto& object : m_Objects) {
        const drObject_c& drawn = *object->GetDrawingObject();
        object->Restore();
        const int id = drawn.GetId(), type = drawn.GetType();
        plana().PostEvent(type == GR_O_DRAWING_VIEWS ? GR_E_VIEW_FRAME : GR_E_REBUILD, 0, id, plana().GetViewOfObject(id), type);
    }
}

void grcmdMouseOperation_ci::MouseMove(const Vector_c& point, const ToleratedPoint_t& snap, int view) {
    // Measured from the start of the drag, not from the last move, so rounding doesn't add up.
    // With a start at (10, 10) and the mouse at (25, 10), a handle that began at (100, 40) in the
    // projection goes to (115, 40).
    const Vector_c displacement = point - m_StartPoint;
    for (const Handle_s& handle : m_Handles) {
        const drawings::ViewScope scope(handle.point->GetWorld());
        handle.point->MoveTo(plana().UnprojectPoint(plana().ProjectPoint(handle.start) + displacement));
    }
    m_Cursors.MoveTo(point, snap, view);
    Redraw();
}

// All are erased before any is drawn, as erasing one could otherwise damage a neighbour that is
// already drawn.
void grcmdMouseOperation_ci::Redraw() {
    if (m_ShowCursors) m_Cursors.Erase();
    for (const auto& object : m_Objects) object->Erase();
    for (const auto& object : m_Objects) object->Draw();
    if (m_ShowCursors) m_Cursors.Draw();
}

// Callers must heed a false result: Last() would then still be the object before, or there would
// be none, and a handle would go to the wrong one.
bool grcmdMouseOperation_ci::Add(std::unique_ptr<gruiObject_c> object) {
    if (!object) return false;
    m_Objects.push_back(std::move(object));
    return true;
}

bool grcmdMouseOperation_ci::AddWithMoveHandle(std::unique_ptr<gruiObject_c> object) {
    if (!Add(std::move(object))) return false;
    AddHandle(gruiMoveHandle);
    return true;
}

// A world of 0 means the usual one of the object. The handle keeps to the address of the object,
// which stays the same when m_Objects grows, since the vector holds pointers.
bool grcmdMouseOperation_ci::AddHandle(int identifier, int tag, std::unique_ptr<gruiHandleRestrictor_c> restrictor, int world) {
    auto handle = gruiHandlePoint_ci::Create(&Last(), identifier, tag, world ? world : worldOfHandles(*Last().GetDrawingObject()),
                                             std::move(restrictor));
    if (!qzAssert(handle != nullptr, "!\"Failed to create handle\"")) return false;
    const Vector_c start = handle->GetPoint();
    m_Handles.push_back({std::move(handle), start});
    return true;
}

void grcmdMouseOperation_ci::ModifyThoseOf(std::initializer_list<int> types) {
    for (const auto& object : m_Objects)
        if (std::ranges::count(types, object->GetDrawingObject()->GetType())) object->Modify();
}

// --- The drag that is running

bool grcmdDispatchMouseOperation(grcmdMouseEvent_e event, grcmdOperationMode_e mode, const Vector_c* start, const Vector_c* current,
                                 int view, const ToleratedPoint_t* snap) {
    switch (event) {
        case GRCMD_START:
            if (start) begin(mode, *start);
            break;
        case GRCMD_MOVE:
            if (running && current && snap) running->MouseMove(*current, *snap, view);
            // Also redraws when points are missing and nothing has moved.
            if (running) gr_redraw_drawing_window();
            break;
        case GRCMD_RELEASE:
            if (running) running->Finish();
            // Finish stores first; the destructor then restores the objects and posts their
            // events.
            running.reset();
            break;
        case GRCMD_CANCEL:
            if (!running) break;
            qzAssert(mode == GRCMD_MOVE_OBJECTS, "Mode == 0");
            running.reset();
            // The destructor has just posted the events that show the objects in their old places.
            // They are dispatched here, before the highlight that begin() removed comes back.
            plana().DispatchEvents();
            grseHighlightSelection();
            break;
    }
    return running != nullptr;
}

grcmdObjects_t grcmdCollectDragObjects() {
    grcmdObjects_t objects;
    const auto add = [&objects](int id) {
        // The same object can be reached twice, for example through two leader lines of one mark.
        // It must be moved only once.
        if (std::ranges::any_of(objects, [id](const auto& object) { return object->GetId() == id; })) return;
        if (auto object = plana().GetObjectById(id)) objects.push_back(std::move(object));
    };
    const bool hasHandles = !grseSelectionInfo_c::FromSubObjects().Items().empty();
    drSelection_t items = grseSelectionInfo_c().Items();
    // Without selected handles, views of this kind are taken out and don't move as a whole. Once
    // any handle is selected, they stay in the list.
    std::erase_if(items, [&](const drSelected_s& item) {
        const auto view = item.type == GR_O_DRAWING_VIEWS && !hasHandles ? plana().GetViewObject(item.id, 0) : nullptr;
        return view && view->IsKind(DR_VIEW_SCALE_MOVES);
    });
    drawings::leaveToViews(items);
    // A dimension set is replaced by its dimensions and a leader line by its owner, as it is these
    // that have interactive objects.
    for (const drSelected_s& item : items) {
        if (item.type == GR_O_DIM_SET)
            for (const int dimension : plana().GetMembers(item.id)) add(dimension);
        else
            add(item.type == GR_O_LEADERLINE ? plana().GetOwner(item.id) : item.id);
    }
    return objects;
}
