/*
 * Keeps one record per object id with its event handler, window and shown flags, timer and the
 * rectangles still to be painted. A view asks for a frame by name, turns it into the interface,
 * sets its handler, then creates and shows the window. Invalidate gathers rectangles; Update and
 * PaintExternalFrames let the handler paint and then empty the list. Closing resets the record.
 */
#include <algorithm>
#include <map>
#include <memory>

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/workarea_state.h"
#include "fenestra/services.h"

// The windows in which the 3-D views draw themselves. Frames stay allocated: a view may still hold one after its window has gone.

struct CDawFrame {
    int object;
};

struct CDawFrames {
    struct Frame_s {
        // The id in frame is what dau_getextframeinterface follows back to this record.
        explicit Frame_s(int object) : frame{object}, external(object) {}
        CDawFrame frame;
        CDawExternalFrame external;
        IDawEventHandler* handler = nullptr;
        bool hasWindow = false, isShown = false;
        std::vector<std::array<int, 4>> dirty;  // left, top, right, bottom
        int timer = 0;
    };

    // Each record sits on the heap at a fixed address, which views and the timer hold as a plain
    // pointer.
    static std::map<int, std::unique_ptr<Frame_s>>& All() {
        static std::map<int, std::unique_ptr<Frame_s>> frames;
        return frames;
    }
    // Looks without creating, so that asking about an object that never had a frame leaves no
    // entry.
    static Frame_s* Find(int object) {
        const auto found = All().find(object);
        return found != All().end() ? found->second.get() : nullptr;
    }
    // A new id first gets an empty pointer in the map, which is filled here before anyone sees it.
    static Frame_s& Get(int object) {
        auto& frame = All()[object];
        if (!frame) frame = std::make_unique<Frame_s>(object);
        return *frame;
    }
};

using namespace fenestra;

namespace {

using Rectangle_t = std::array<int, 4>;
constexpr size_t mostRectangles = 64;  // more are joined into one

// Left and top are 0, so right and bottom are also the width and height that OnSize gets. A work
// area has its size in its state, other objects in attributes, 300 by 200 by default and at least
// 1. An object that is gone gives zeros.
Rectangle_t ClientRectangle(int object) {
    const Object_s* found = FindObject(object);
    if (!found) return {};
    if (found->Is("workarea") && found->state) {
        const auto& workarea = static_cast<const WorkArea_s&>(*found->state);
        return {0, 0, workarea.width, workarea.height};
    }
    return {0, 0, std::max(found->Number("WIDTH", 300), 1), std::max(found->Number("HEIGHT", 200), 1)};
}

// Needs at least one rectangle, which both callers make sure of. {0, 0, 10, 10} and {20, 5, 30, 8}
// give {0, 0, 30, 10}.
Rectangle_t Bounds(const std::vector<Rectangle_t>& rectangles) {
    Rectangle_t all = rectangles.front();
    for (const Rectangle_t& r : rectangles)
        all = {std::min(all[0], r[0]), std::min(all[1], r[1]), std::max(all[2], r[2]), std::max(all[3], r[3])};
    return all;
}

CDawFrames::Frame_s& StateOf(int object) { return CDawFrames::Get(object); }

// The data is the record that SetTimer passed on. Its handler can be null, as views may take it
// away.
void OnTimer(void* data) {
    if (const auto& frame = *static_cast<CDawFrames::Frame_s*>(data); frame.handler) frame.handler->OnTimer();
}

// Tells whether the handler was called. The rectangles must still be there during OnPaint, since
// the handler can ask for them with GetUpdateRegion and GetUpdateRect.
bool Paint(CDawFrames::Frame_s& frame) {
    if (!frame.handler || !frame.isShown || frame.dirty.empty()) return false;
    frame.handler->OnPaint();
    frame.dirty.clear();  // painting validates what it was told
    NotifyObject(Change_e::Changed, frame.frame.object, "PICTURE");
    return true;
}

}  // namespace

void CDawExternalFrame::SetEventHandler(IDawEventHandler* handler) { StateOf(workarea).handler = handler; }

// The arguments are not used. It fails for an object that is gone and for a second window. The
// flag is set before OnCreate, so that GetWindow already answers inside it.
bool CDawExternalFrame::CreateWindow(const char*, unsigned, const char*) {
    auto& frame = StateOf(workarea);
    if (!FindObject(workarea) || frame.hasWindow) return false;
    frame.hasWindow = true;
    if (frame.handler) frame.handler->OnCreate();
    return true;
}

// The handle is the interface itself and tells only that there is a window.
void* CDawExternalFrame::GetWindow() { return StateOf(workarea).hasWindow ? this : nullptr; }

void CDawExternalFrame::Show() {
    auto& frame = StateOf(workarea);
    if (!frame.hasWindow || frame.isShown) return;
    frame.isShown = true;
    const Rectangle_t client = ClientRectangle(workarea);
    // The view learns its size before anything is marked for painting.
    if (frame.handler) frame.handler->OnSize(client[2], client[3]);
    Invalidate(nullptr);
}

void CDawExternalFrame::GetClientRect(int rectangle[4]) {
    if (rectangle) std::ranges::copy(ClientRectangle(workarea), rectangle);
}

// Null marks the whole client area, in place of all single rectangles. Others are clipped first:
// with 300 by 200, {250, 150, 400, 260} becomes {250, 150, 300, 200}, while {300, 0, 350, 50} has
// no width left and is dropped.
void CDawExternalFrame::Invalidate(const int* rectangle) {
    auto& dirty = StateOf(workarea).dirty;
    const Rectangle_t client = ClientRectangle(workarea);
    if (!rectangle) {
        dirty = {client};
        return;
    }
    const Rectangle_t clipped{std::max(rectangle[0], client[0]), std::max(rectangle[1], client[1]), std::min(rectangle[2], client[2]),
                              std::min(rectangle[3], client[3])};
    if (clipped[0] >= clipped[2] || clipped[1] >= clipped[3]) return;
    dirty.push_back(clipped);
    // The 65th rectangle turns the list into a single one around them all, which may cover more
    // than was asked for.
    if (dirty.size() > mostRectangles) dirty = {Bounds(dirty)};
}

// Null removes all. Otherwise a rectangle goes only when it lies wholly inside: after validating
// {0, 0, 100, 40}, {0, 0, 50, 50} stays in full.
void CDawExternalFrame::Validate(const int* rectangle) {
    auto& dirty = StateOf(workarea).dirty;
    std::erase_if(dirty, [&](const Rectangle_t& r) {
        return !rectangle || (r[0] >= rectangle[0] && r[1] >= rectangle[1] && r[2] <= rectangle[2] && r[3] <= rectangle[3]);
    });
}

// Returns 1 for nothing to paint, 2 for one rectangle and 3 for several. With nothing to paint,
// bounds is left as it was.
int CDawExternalFrame::GetUpdateRegion(int* count, int bounds[4]) {
    const auto& dirty = StateOf(workarea).dirty;
    if (count) *count = static_cast<int>(dirty.size());
    if (dirty.empty()) return 1;
    if (bounds) std::ranges::copy(Bounds(dirty), bounds);
    return dirty.size() == 1 ? 2 : 3;
}

void CDawExternalFrame::GetUpdateRect(int number, int rectangle[4]) {
    const auto& dirty = StateOf(workarea).dirty;
    if (rectangle && number >= 0 && number < static_cast<int>(dirty.size())) std::ranges::copy(dirty[number], rectangle);
}

void CDawExternalFrame::Update() { Paint(StateOf(workarea)); }

// A frame has one timer, so the old one is stopped first. Zero or less only stops it and returns
// 0.
int CDawExternalFrame::SetTimer(int milliseconds) {
    auto& frame = StateOf(workarea);
    if (frame.timer) das_killtimer(frame.timer);
    frame.timer = milliseconds > 0 ? das_settimer(milliseconds, OnTimer, &frame) : 0;
    return frame.timer;
}

void CDawExternalFrame::SetCursor(int kind) {
    if (Object_s* object = FindObject(workarea); object && object->Number("CURSOR") != kind) SetAttribute(*object, "CURSOR", kind);
}

CDawFrame* dau_getworkareaframeptr(const char* name) {
    const Object_s* workarea = name ? FindWorkArea(name) : nullptr;
    return workarea && workarea->state ? &StateOf(workarea->id).frame : nullptr;
}

CDawFrame* dau_getsubframeptr(const char* frame, const char* subframe) {
    Object_s* dialog = frame ? FindDialog(frame) : nullptr;
    const Object_s* found = dialog && subframe ? SearchObject(*dialog, "subframe", subframe) : nullptr;
    return found ? &StateOf(found->id).frame : nullptr;
}

CDawExternalFrame* dau_getextframeinterface(CDawFrame* frame, int kind) {
    return frame && kind == 3 ? &StateOf(frame->object).external : nullptr;
}

// Letters give 1 to 26, digits 27 to 36 and F1 to F12 37 to 48, without gaps. Up is 38, so
// codes[5] gives 82. Keys without a code give 0, as does end.
int KitKeyFromVirtual(int key) {
    if (key >= 'A' && key <= 'Z') return key - 'A' + 1;
    if (key >= '0' && key <= '9') return key - '0' + 27;
    if (key >= 112 && key <= 123) return key - 112 + 37;  // F1 to F12
    if (key >= 33 && key <= 40) {                         // page up, page down, end, home, left, up, right, down
        constexpr int codes[] = {85, 86, 0, 87, 81, 82, 83, 84};
        return codes[key - 33];
    }
    // The left and right keys have numbers of their own but give the same code as the general one.
    switch (key) {
        case 16:
        case 160:
        case 161: return 88;  // Shift
        case 17:
        case 162:
        case 163: return 90;  // Ctrl
        case 18:
        case 164:
        case 165: return 91;  // Alt
    }
    return 0;
}

namespace fenestra {

IDawEventHandler* EventHandlerOf(int object) {
    const auto* frame = CDawFrames::Find(object);
    return frame && frame->hasWindow ? frame->handler : nullptr;
}

// The timer stops first, so that it no longer reaches the handler. The window flag is cleared
// before OnDestroy, so a nested call does not send it twice, and the handler is dropped only after
// it was told.
void ForgetExternalFrame(int object) {
    auto* frame = CDawFrames::Find(object);
    if (!frame) return;
    if (frame->timer) das_killtimer(std::exchange(frame->timer, 0));
    frame->dirty = {};
    if (std::exchange(frame->hasWindow, false) && frame->handler) frame->handler->OnDestroy();
    frame->isShown = false;
    frame->handler = nullptr;
}

void ResizeExternalFrame(int object) {
    auto* frame = CDawFrames::Find(object);
    if (!frame || !frame->isShown) return;
    const Rectangle_t client = ClientRectangle(object);
    if (frame->handler) frame->handler->OnSize(client[2], client[3]);
    frame->external.Invalidate(nullptr);
}

bool PaintExternalFrames() {
    bool painted = false;
    // The ids are gathered first, so that no handler runs during the walk over the map. Paint then
    // checks each frame anew.
    std::vector<int> objects;
    for (const auto& [object, frame] : CDawFrames::All())
        if (!frame->dirty.empty()) objects.push_back(object);
    for (const int object : objects) painted |= Paint(StateOf(object));
    return painted;
}

}  // namespace fenestra
