/*
 * Turns raw pointer input, given in pixels of a work area's frame, into events for the waiting
 * command, the selector hooks or the handler of an external frame. The drive function Pointer is
 * the way in: it notes the screen position, then either passes the input to that handler or
 * converts it to world coordinates for the 2-D functions. Those share one drag record, which a
 * press fills, moves advance and a release or cancel ends, so a release without its matching press
 * does nothing. The scripted gestures at the end send the same inputs through Pointer, and
 * finished picks, drags and double clicks are reported as operations.
 */
#include "fenestra/inside/pointer.h"

#include <chrono>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "fenestra/commands.h"
#include "fenestra/frames.h"
#include "fenestra/gestures.h"
#include "fenestra/inside/actions.h"
#include "fenestra/inside/callbacks.h"
#include "fenestra/inside/hooks.h"
#include "fenestra/inside/loop.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/workarea_state.h"
#include "os/input.h"

namespace fenestra {
namespace {

// Bits of the keys arguments. They stay clear of the values that ButtonFlag returns, because both
// are joined in one flags word for external frames.
enum { Shift = 4, Control = 8 };
constexpr int shiftKey = 16, controlKey = 17;

// The one press in progress, whichever button it was. Only kind is reset when it ends; the other
// fields keep their values and are still read while the end is being told.
struct Drag_s {
    // Pressed has not yet been claimed by anything, Command belongs to the waiting command, and
    // the last four are selector drags chosen by BeginDrag.
    enum Kind_e { None, Pressed, Command, Box, Move, Resize, Rotate } kind = None;
    std::string workarea;
    WorldPoint_s start{};
    // The keys as they were at the press. Choosing between move, resize and rotate, or between
    // select, extend and toggle, goes by these and not by what is held later.
    int button = 0, keys = 0;
    bool hasMoved = false;
};
Drag_s drag;
std::string inside;              // the 2-D work area that the pointer is in
int pointerX = 0, pointerY = 0;  // screen

std::string EventName(int type) {
    static const std::map<int, std::string> names{
        {FNK_EVENT_DOWN1, "FNK_EVENT_DOWN1"},   {FNK_EVENT_DOWN2, "FNK_EVENT_DOWN2"},   {FNK_EVENT_DRAG1, "FNK_EVENT_DRAG1"},
        {FNK_EVENT_DRAG2, "FNK_EVENT_DRAG2"},   {FNK_EVENT_UP1, "FNK_EVENT_UP1"},       {FNK_EVENT_UP2, "FNK_EVENT_UP2"},
        {FNK_EVENT_CLICK1, "FNK_EVENT_CLICK1"}, {FNK_EVENT_CLICK2, "FNK_EVENT_CLICK2"}, {FNK_EVENT_MOVE, "FNK_EVENT_MOVE"}};
    const auto found = names.find(type);
    return found != names.end() ? found->second : "";
}

// An event with its own copies of everything, since callbacks may change the points and delete the work area.
class Event_c {
public:
    Event_c(int type, const std::string& workarea, std::initializer_list<WorldPoint_s> points, int button, int keys, int delta = 0)
        : name(workarea) {
        // The name may be null, in which case world stays empty and the event carries a null
        // pointer for it.
        if (const char* shown = daw_getworkareaworld(workarea.c_str())) world = shown;
        for (const WorldPoint_s& point : points) {
            // There is room for two points only: one for a place, two for the start and end of a
            // drag. Callers may also pass none.
            x[event.count] = point.x;
            y[event.count++] = point.y;
        }
        const Object_s* object = FindWorkArea(workarea);
        event.type = type;
        event.workarea = name.c_str();
        event.world = world.empty() ? nullptr : world.c_str();
        event.object = object ? object->id : 0;
        event.button = button;
        event.keys = keys;
        event.delta = delta;
        event.x = x;
        event.y = y;
    }
    // The event points into the strings and arrays of this object, so a copy would still point at
    // the first one.
    Event_c(const Event_c&) = delete;

    fnk_event_t event{};

private:
    std::string name, world;
    double x[2] = {}, y[2] = {};
};

// A work area without a world, or whose world is not found, counts as taking input as long as a
// command is waiting.
bool TakesInput(const std::string& workarea) {  // of commands; some worlds are only for selecting
    const char* name = daw_getworkareaworld(workarea.c_str());
    const Object_s* world = name ? SearchRoot("world", name) : nullptr;
    return IsCommandWaiting() && !(world && world->Switch("NOINPUT", false));
}

// True only if the hook answers 1. Work area, button and keys come from the drag record, so that
// must be filled in before this is called, even for a press that is not a drag.
bool AskSelector(int type, std::initializer_list<WorldPoint_s> points) {
    Event_c sent(type, drag.workarea, points, drag.button, drag.keys);
    static const std::string parameter;
    return CallHook("SELECTORFILTER", DA_EVENT, {Place(&sent.event), Place(parameter)}, 1) == 1;
}

void TellSelectorCursor(int type, std::initializer_list<WorldPoint_s> points) {
    Event_c sent(type, drag.workarea, points, drag.button, drag.keys);
    static const std::string parameter;
    CallHook("SELECTORCURSOR", DA_EVENT, {Place(&sent.event), Place(parameter)});
}

void TellCursor(int type, const std::string& workarea, std::initializer_list<WorldPoint_s> points, int button, int keys) {
    const Event_c sent(type, workarea, points, button, keys);
    HandleCursor(sent.event);
}

// Tolerance counts pixels, so it is scaled by the world width of one pixel. With an area from 0 to
// 200 shown 400 pixels wide, a pixel is 0.5; a tolerance of 3 then makes distances above 1.5 far,
// and exactly 1.5 is still near. A work area that is not displayed gives false.
bool IsFar(const std::string& workarea, WorldPoint_s a, WorldPoint_s b) {
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown) return false;
    const double pixel = (shown->area[2] - shown->area[0]) / shown->width;
    return std::hypot(a.x - b.x, a.y - b.y) > Tolerance() * pixel;
}

bool HasHook(std::string_view name) {
    const Object_s* globals = SearchRoot("globals", "globals");
    return FindHandler(*globals, name) != nullptr;
}

// A drag begins: the selector tells what lies under its start.
void BeginDrag() {
    // A box is what remains when no selector hook is set or when it refuses the queries below.
    drag.kind = Drag_s::Box;
    if (!HasHook("SELECTORFILTER")) return;
    // Asks whether this kind of drag is possible at the start point. Only after a yes does the
    // kind change and the start get told, first to the filter and then to the cursor hook.
    const auto begin = [](Drag_s::Kind_e kind, int query, int start) {
        if (!AskSelector(query, {drag.start})) return false;
        drag.kind = kind;
        AskSelector(start, {drag.start});
        TellSelectorCursor(start, {drag.start});
        return true;
    };
    // Control is tested first and does not fall back on moving: with both keys held (12) only
    // rotation is asked for, and a refusal leaves a box.
    if (drag.keys & Control) {
        begin(Drag_s::Rotate, FNK_EVENT_QUERYROTATE, FNK_EVENT_STARTROTATE);
        return;
    }
    // A refused resize goes on to the move query, unlike a refused rotation.
    if (drag.keys & Shift && begin(Drag_s::Resize, FNK_EVENT_QUERYRESIZE, FNK_EVENT_STARTRESIZE)) return;
    begin(Drag_s::Move, FNK_EVENT_QUERYMOVE, FNK_EVENT_STARTMOVE);
}

// Control wins over Shift, as it does in BeginDrag.
int Select(int plain, int extend, int toggle) { return drag.keys & Control ? toggle : drag.keys & Shift ? extend : plain; }

// The kind comes as an argument because ReleasePointer has already reset the one in the record.
void EndSelectorDrag(Drag_s::Kind_e kind, WorldPoint_s end) {
    const auto finish = [&](int type) {
        TellSelectorCursor(type, {drag.start, end});
        AskSelector(type, {drag.start, end});
    };
    switch (kind) {
        case Drag_s::Move: return finish(FNK_EVENT_MOVE);
        case Drag_s::Resize: return finish(FNK_EVENT_RESIZE);
        case Drag_s::Rotate: return finish(FNK_EVENT_ROTATE);
        case Drag_s::Box:
            if (drag.button == 1)
                AskSelector(Select(FNK_EVENT_MULTISELECT, FNK_EVENT_MULTIEXTEND, FNK_EVENT_MULTITOGGLE), {drag.start, end});
            return;
        default: break;
    }
    // Reached for a press that never became a drag, so it is a click, and only the end point is
    // sent.
    if (drag.button == 1) AskSelector(Select(FNK_EVENT_SELECT, FNK_EVENT_EXTEND, FNK_EVENT_TOGGLE), {end});
    if (drag.button == 2) AskSelector(FNK_EVENT_MIDDLEDOUBLE, {end});  // the selector measures the time between two of them
}

// --- External frames -----------------------------------------------------------------------------

struct External_s {
    std::string workarea;  // the pointer is in
    int held = 0;          // button flags
    int lastButton = 0, lastX = 0, lastY = 0;
    std::chrono::steady_clock::time_point lastPress;
    // A set time replaces the clock for one press and is used up by it.
    std::optional<std::chrono::steady_clock::time_point> nextPress;
};
External_s external;
drive::FindPixel_t findPixel = nullptr;

void Record(const char* verb, std::vector<drive::Value_t> arguments, int button, int keys) {  // the plain left button goes without saying
    // Button and keys are added together or not at all. A left click with Shift thus ends in 1, 4,
    // and a plain middle click in 2, 0.
    if (button != 1 || keys) arguments.insert(arguments.end(), {int64_t{button}, int64_t{keys}});
    NotifyOperation({verb, std::move(arguments)});
}

// What ends with the release of a button, for macros. The second button only pans when it is dragged, the third opens a menu.
void RecordRelease(const std::string& workarea, WorldPoint_s end, int button) {
    // The same conditions as in ReleasePointer, so that only a release that ends something there
    // is reported.
    if (drag.kind == Drag_s::None || drag.workarea != workarea || drag.button != button || button == 3) return;
    const WorldPoint_s& start = drag.start;
    // The end point is measured as well, because the button may come up far away without a move in
    // between.
    if (!drag.hasMoved && !IsFar(workarea, start, end))
        Record("pick", {workarea, start.x, start.y, 0.0}, button, drag.keys);
    else if (button == 1)
        Record("drag", {workarea, start.x, start.y, end.x, end.y}, button, drag.keys);
}

int ButtonFlag(int button) { return button == 1 ? 1 : button == 2 ? 16 : 2; }

// Call it exactly once for each press, because it remembers the press for the next comparison.
// With a limit of 500 ms, presses on one spot at 0, 300, 600 and 900 ms give false, true, false,
// true.
bool IsDoubleClick(const drive::PointerInput_s& input) {
    const auto now = std::exchange(external.nextPress, {}).value_or(std::chrono::steady_clock::now());
    const bool isDouble = external.lastButton == input.button && std::abs(external.lastX - input.x) <= Tolerance() &&
                          std::abs(external.lastY - input.y) <= Tolerance() &&
                          std::chrono::abs(now - external.lastPress) < std::chrono::milliseconds(dau_getdoubleclicktime());
    // Forgetting the button after a double click keeps a third quick press from forming another
    // pair with the second.
    external.lastButton = isDouble ? 0 : input.button;
    external.lastX = input.x;
    external.lastY = input.y;
    external.lastPress = now;
    return isDouble;
}

}  // namespace

// Makes the key state agree with the given keys while this object lives. Keys are only added: one
// that was already down stays down even if its bit is missing.
HeldKeys::HeldKeys(int keys) : shift(os::GetKeyState(shiftKey)), control(os::GetKeyState(controlKey)) {
    os::SetKeyState(shiftKey, shift || keys & Shift);
    os::SetKeyState(controlKey, control || keys & Control);
}
// Puts back what the constructor found, so nested objects unwind correctly in reverse order.
HeldKeys::~HeldKeys() {
    os::SetKeyState(shiftKey, shift);
    os::SetKeyState(controlKey, control);
}

WorldPoint_s ToWorld(const std::string& workarea, int x, int y) {
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown) return {};
    const auto& [x1, y1, x2, y2] = shown->area;
    // Pixels count down from the top while world y counts up, hence the subtraction from y2. In an
    // area from (0, 0) to (200, 100) shown at 400 by 200 pixels, pixel (100, 50) becomes (50, 75).
    return {x1 + (x2 - x1) * x / shown->width, y2 - (y2 - y1) * y / shown->height};
}

// --- 2-D work areas ------------------------------------------------------------------------------

bool MovePointer(const std::string& workarea, WorldPoint_s point, int keys) {
    if (!DisplayedWorkArea(workarea)) return false;
    const HeldKeys held(keys);
    if (inside != workarea) {
        LeavePointer(inside);
        inside = workarea;
        if (TakesInput(workarea)) TellCursor(FNK_EVENT_SHOW, workarea, {point}, 0, keys);
    }
    if (Hooks().event) {
        Event_c sent(FNK_EVENT_MOTION, workarea, {point}, drag.button, keys);
        Hooks().event(&sent.event);
    }
    // A drag belongs to the work area where it began. Movement in another one is reported as plain
    // movement with button 0, and only to a waiting command.
    if (drag.kind == Drag_s::None || drag.workarea != workarea) {
        if (TakesInput(workarea)) TellCursor(FNK_EVENT_MOVE, workarea, {point}, 0, keys);
        return true;
    }
    // Once far, it stays a drag, even if the pointer returns to its start before the release.
    drag.hasMoved = drag.hasMoved || IsFar(workarea, drag.start, point);
    if (drag.kind == Drag_s::Command) {
        if (drag.button == 2 && drag.hasMoved)
            TellCursor(FNK_EVENT_DRAG2, workarea, {drag.start, point}, 2, keys);
        else
            TellCursor(FNK_EVENT_MOVE, workarea, {point}, drag.button, keys);
        return true;
    }
    // This may change the kind, and the tests below then see the new one, so the move that starts
    // a drag also sends its first progress event.
    if (drag.kind == Drag_s::Pressed && drag.hasMoved) BeginDrag();
    if (drag.kind == Drag_s::Move) TellSelectorCursor(FNK_EVENT_INMOVE, {drag.start, point});
    if (drag.kind == Drag_s::Resize) TellSelectorCursor(FNK_EVENT_INRESIZE, {drag.start, point});
    if (drag.kind == Drag_s::Rotate) TellSelectorCursor(FNK_EVENT_INROTATE, {drag.start, point});
    return true;
}

bool PressPointer(const std::string& workarea, WorldPoint_s point, int button, int keys, bool isDouble) {
    if (!DisplayedWorkArea(workarea) || button < 1 || button > 3) return false;
    const HeldKeys held(keys);
    ActivateWorkArea(workarea);
    // Checked again because activation may have taken the work area off the display. The press
    // still counts as handled.
    if (!DisplayedWorkArea(workarea)) return true;
    // Filled in before anything is told, since AskSelector reads its work area, button and keys
    // from here.
    drag = {Drag_s::Pressed, workarea, point, button, keys, false};
    if (button == 3) return true;  // its release opens the popup menu
    if (TakesInput(workarea)) {
        drag.kind = Drag_s::Command;
        TellCursor(button == 1 ? FNK_EVENT_DOWN1 : FNK_EVENT_DOWN2, workarea, {point}, button, keys);
    } else if (isDouble && button == 1) {
        // With no press left in the record, the release that follows is ignored and does not
        // select on top of the activation.
        drag.kind = Drag_s::None;
        AskSelector(FNK_EVENT_ACTIVATE, {point});
    }
    return true;
}

bool ReleasePointer(const std::string& workarea, WorldPoint_s point, int button, int keys) {
    if (drag.kind == Drag_s::None || drag.workarea != workarea || drag.button != button) return DisplayedWorkArea(workarea);
    const HeldKeys held(keys);
    // A copy, because the callbacks below may start or cancel a press and so change the record.
    const Drag_s ended = drag;
    const bool isDrag = ended.hasMoved || IsFar(workarea, ended.start, point);
    if (ended.kind == Drag_s::Command) {
        // Reset before the command hears of it, so a CancelDrag from within its work finds nothing
        // to cancel.
        drag.kind = Drag_s::None;
        TellCursor(button == 1 ? FNK_EVENT_UP1 : FNK_EVENT_UP2, workarea, {point}, button, keys);
        // After the button-up cursor event comes one event for the whole gesture: a drag with its
        // start and end, or a click with one point.
        const int type = button == 1 ? (isDrag ? FNK_EVENT_DRAG1 : FNK_EVENT_CLICK1) : (isDrag ? FNK_EVENT_DRAG2 : FNK_EVENT_CLICK2);
        if (isDrag) {
            const Event_c sent(type, workarea, {ended.start, point}, button, keys);
            HandleEvent(&sent.event, EventName(type));
        } else {
            const Event_c sent(type, workarea, {point}, button, keys);
            HandleEvent(&sent.event, EventName(type));
        }
        return true;
    }
    if (button == 3) {
        drag.kind = Drag_s::None;
        if (!isDrag) OpenPopupAt(workarea, "", &point);
        return true;
    }
    // The pointer may have jumped without a move event. The selector then still gets its query and
    // start before the end, and the line below picks up the kind that BeginDrag set.
    if (ended.kind == Drag_s::Pressed && isDrag) BeginDrag();
    EndSelectorDrag(std::exchange(drag.kind, Drag_s::None), point);  // over before the work begins, which must not be cancelled as a drag
    return true;
}

bool TurnWheel(const std::string& workarea, WorldPoint_s point, int delta, int keys) {
    if (!DisplayedWorkArea(workarea)) return false;
    const HeldKeys held(keys);
    Event_c sent(FNK_EVENT_WHEEL, workarea, {point}, 0, keys, delta);
    if (Hooks().event) Hooks().event(&sent.event);
    return true;
}

bool LeavePointer(const std::string& workarea) {
    // An empty name is refused first, since it would equal the empty name that stands for being
    // nowhere.
    if (workarea.empty() || inside != workarea) return false;
    inside.clear();
    if (DisplayedWorkArea(workarea) && TakesInput(workarea)) TellCursor(FNK_EVENT_HIDE, workarea, {}, 0, 0);
    return true;
}

bool CancelDrag() {
    if (drag.kind == Drag_s::None) return false;
    // A command hears of the cancel through the cursor; otherwise both selector hooks do, even
    // when the press had not yet become a drag. No points are sent.
    if (drag.kind == Drag_s::Command) {
        TellCursor(FNK_EVENT_CANCEL, drag.workarea, {}, drag.button, drag.keys);
    } else {
        AskSelector(FNK_EVENT_CANCEL, {});
        TellSelectorCursor(FNK_EVENT_CANCEL, {});
    }
    drag.kind = Drag_s::None;
    return true;
}

void ReleaseButtons() {
    CancelDrag();
    // Without this, later flags for external frames would still show a button as down.
    external.held = 0;
}

// --- 3-D views translate their own input ---------------------------------------------------------

bool PointerInExternalFrame(const std::string& workarea, const drive::PointerInput_s& input) {
    const Object_s* object = FindWorkArea(workarea);
    if (!object || !DisplayedWorkArea(workarea)) return false;
    // Only the id is kept across the activation below, and the handler is looked up after it.
    const int id = object->id;
    const HeldKeys held(input.keys);
    if (input.kind == drive::PointerInput_s::Press) ActivateWorkArea(workarea);
    IDawEventHandler* handler = EventHandlerOf(id);
    if (!handler) return false;
    // Computed at each call, so it sees the change to held just before. Pressing button 2 with
    // Control gives 16 + 8 = 24 on the way down and 8 on the way up.
    const auto flags = [&] { return external.held | (input.keys & (Shift | Control)); };
    switch (input.kind) {
        case drive::PointerInput_s::Move: {
            const bool entered = external.workarea != workarea;
            external.workarea = workarea;
            handler->OnMouseMove(flags() | (entered ? 0x40 : 0), input.x, input.y);
            break;
        }
        case drive::PointerInput_s::Press:
            external.held |= ButtonFlag(input.button);
            if (IsDoubleClick(input))
                handler->OnDoubleClick(input.button, flags(), input.x, input.y);
            else
                handler->OnButtonDown(input.button, flags(), input.x, input.y);
            break;
        case drive::PointerInput_s::Release:
            external.held &= ~ButtonFlag(input.button);
            handler->OnButtonUp(input.button, flags(), input.x, input.y);
            // Here the popup gets its place in pixels of the frame, not in world coordinates, and
            // opens whether or not the pointer was dragged.
            if (WorldPoint_s pixel{double(input.x), double(input.y)}; input.button == 3) OpenPopupAt(workarea, "", &pixel);
            break;
        case drive::PointerInput_s::Wheel: handler->OnWheel(flags(), input.delta, input.x, input.y); break;
        case drive::PointerInput_s::Leave:
            external.workarea.clear();
            handler->OnMouseMove(flags() | 0x20, input.x, input.y);
            break;
    }
    return true;
}

}  // namespace fenestra

// Zero rules out double clicks altogether, because IsDoubleClick wants an interval strictly below
// it.
int dau_getdoubleclicktime() { return fenestra::IsHurried() ? 0 : 500; }

fnk_error dau_getscreensize(int* width, int* height) {
    if (!width || !height) return FNK_ERROR_REFUSED;
    const fenestra::Object_s* globals = fenestra::SearchRoot("globals", "globals");  // a presenter tells the real one there
    *width = globals->Number("SCREENWIDTH", 1920);
    *height = globals->Number("SCREENHEIGHT", 1080);
    return FNK_ERROR_OK;
}

fnk_error dau_clickpointer(int button) {  // where it stands, in the work area that it is in
    const std::string workarea = fenestra::inside.empty() ? fenestra::external.workarea : fenestra::inside;
    if (workarea.empty() || button < 1 || button > 3) return FNK_ERROR_REFUSED;
    fenestra::drive::PointerInput_s input;
    input.button = button;
    int left = 0, top = 0;
    // The stored position is on the screen, while Pointer expects it relative to the frame. For a
    // frame at (100, 50) and a pointer at (340, 200) the input is (240, 150), which Pointer turns
    // back into the same screen position.
    daf_getframelocation(workarea.c_str(), &left, &top);
    input.x = fenestra::pointerX - left;
    input.y = fenestra::pointerY - top;
    input.kind = fenestra::drive::PointerInput_s::Press;
    const bool isPressed = fenestra::drive::Pointer(workarea, input);
    input.kind = fenestra::drive::PointerInput_s::Release;
    return isPressed && fenestra::drive::Pointer(workarea, input) ? FNK_ERROR_OK : FNK_ERROR_REFUSED;
}

bool fenestra::drive::Pointer(std::string_view name, const PointerInput_s& input) {
    const std::string workarea(name);
    const WorkArea_s* shown = DisplayedWorkArea(workarea);
    if (!shown) return false;
    int left = 0, top = 0;
    daf_getframelocation(workarea.c_str(), &left, &top);
    pointerX = left + input.x;
    pointerY = top + input.y;
    if (shown->isExternal) return PointerInExternalFrame(workarea, input);
    const WorldPoint_s point = ToWorld(workarea, input.x, input.y);
    switch (input.kind) {
        case PointerInput_s::Move: return MovePointer(workarea, point, input.keys);
        case PointerInput_s::Press: {
            // Asked even when a command will ignore the answer, so that the press is remembered
            // for the next one.
            const bool isDouble = IsDoubleClick(input);
            if (isDouble && input.button == 1 && !TakesInput(workarea)) Record("doubleclick", {workarea, point.x, point.y}, 1, 0);
            return PressPointer(workarea, point, input.button, input.keys, isDouble);
        }
        case PointerInput_s::Release:
            // Must come before ReleasePointer, which resets the drag record that this reads.
            RecordRelease(workarea, point, input.button);
            return ReleasePointer(workarea, point, input.button, input.keys);
        case PointerInput_s::Wheel: return TurnWheel(workarea, point, input.delta, input.keys);
        case PointerInput_s::Leave: return LeavePointer(workarea);
    }
    return false;
}

// The time is a point on the steady clock's scale, not a delay. Giving 1000 before one press and
// 1200 before the next sets them 200 ms apart, however long the program really took.
void fenestra::drive::TimeNextPress(std::chrono::milliseconds time) { external.nextPress.emplace(time); }

bool fenestra::drive::DoubleClickPixel(std::string_view workarea, Pixel_s at) {
    const auto send = [&](PointerInput_s::Kind_e kind) { return Pointer(workarea, {kind, at.x, at.y, 1}); };
    // The first click is a drag of no length. It ends by leaving the frame, so a move has to bring
    // the pointer back in.
    if (!DragPixels(workarea, at, at, 1, 0) || !send(PointerInput_s::Move)) return false;
    const Object_s* area = FindWorkArea(std::string(workarea));
    IDawEventHandler* handler = area ? EventHandlerOf(area->id) : nullptr;
    if (!handler) return false;
    // Sent straight to the handler and not through IsDoubleClick, so it also works when the double
    // click time is zero.
    handler->OnDoubleClick(1, ButtonFlag(1), at.x, at.y);
    send(PointerInput_s::Release);
    send(PointerInput_s::Leave);
    return true;
}

void fenestra::drive::SetPixelFinder(FindPixel_t find) { findPixel = find; }

bool fenestra::drive::DoubleClickPoint(const std::string& workarea, const ModelPoint_t& point) {
    // Without a finder, or when the finder gives no pixel for the point, nothing is sent and the
    // result is false.
    const auto at = findPixel ? findPixel(workarea, point) : std::nullopt;
    return at && DoubleClickPixel(workarea, *at);
}

bool fenestra::drive::DragPoints(const std::string& workarea, const ModelPoint_t& from, const ModelPoint_t& to, int button, int keys) {
    // The second point is looked up only if the first was found, so no half of a drag is sent.
    const auto first = findPixel ? findPixel(workarea, from) : std::nullopt, last = first ? findPixel(workarea, to) : std::nullopt;
    return last && DragPixels(workarea, *first, *last, button, keys);
}

void fenestra::drive::TellMissed() { NotifyMissed(); }

void fenestra::drive::RecordGesture(const char* verb, const std::string& workarea, const std::vector<ModelPoint_t>& points, int button,
                                    int keys) {
    // The coordinates follow the work area in one flat list, point after point.
    std::vector<Value_t> arguments{workarea};
    for (const ModelPoint_t& point : points) arguments.insert(arguments.end(), point.begin(), point.end());
    Record(verb, std::move(arguments), button, keys);
}

bool fenestra::drive::DragPixels(std::string_view workarea, Pixel_s from, Pixel_s to, int button, int keys) {
    const auto send = [&](PointerInput_s::Kind_e kind, int x, int y) { return Pointer(workarea, {kind, x, y, button, keys}); };
    external.lastButton = 0;  // whatever came before, this is a first press
    if (!send(PointerInput_s::Move, from.x, from.y) || !send(PointerInput_s::Press, from.x, from.y)) return false;
    constexpr int steps = 4;  // the first tells a drag from a click
    // Whole-number steps that end exactly on the target: from (0, 0) to (40, 20) they are (10, 5),
    // (20, 10), (30, 15) and (40, 20). If both ends are the same pixel, the pointer stays put and
    // the gesture is a click.
    for (int i = 1; i <= steps; ++i) send(PointerInput_s::Move, from.x + (to.x - from.x) * i / steps, from.y + (to.y - from.y) * i / steps);
    // Sent whatever the moves returned, so that the press is not left hanging.
    send(PointerInput_s::Release, to.x, to.y);
    send(PointerInput_s::Leave, to.x, to.y);
    return true;
}
