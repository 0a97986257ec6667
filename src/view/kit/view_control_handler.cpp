/*
 * Translates events of a dialog frame into calls on a view of the rendering kit, and carries out
 * what the view asks of its screen: creation, invalidation, cursor. Attach joins the two sides and
 * the destructor parts them. The view is looked up again by handle for each event, so an event
 * that finds no view goes nowhere. Between paints, a pending flag and two counters record what was
 * asked for; OnPaint resets them and decides between a full and a partial picture.
 */
#include "view/kit/view_control_handler.h"

#include <algorithm>

#include "os/input.h"
#include "view/kit/dzx_access.h"
#include "view/kit/dzx_pictures.h"

namespace {

// The first two are compared after kitKey has run, so they stand for 88 and 90 of the frame. The
// other two are numbers for os::GetKeyState.
constexpr int kitShift = 78, kitControl = 80, leftShift = 160, leftControl = 162;
constexpr int tickMilliseconds = 10;
constexpr int mostPartialInvalidations = 21, mostPaintedRectangles = 31;
constexpr int mostEventsBeforePaint = 5;  // so that a stream of pointer events does not starve the picture

// 1 to 70 stay, 81 to 109 become 71 to 99, and the rest becomes 0.
int kitKey(int key) { return key >= 1 && key <= 70 ? key : key >= 81 && key <= 109 ? key - 10 : 0; }
int kitButton(int button) { return button == 1 ? 0 : button == 2 ? 1 : 2; }

// An inverted rectangle becomes an empty one: 10, 10, 4, 20 turns into 10, 10, 10, 20, which
// isEmpty recognises.
DxRectangle_s normalised(const int r[4]) { return {r[0], r[1], std::max(r[0], r[2]), std::max(r[1], r[3])}; }
std::array<int, 4> sides(const DxRectangle_s& r) { return {r.left, r.top, r.right, r.bottom}; }
bool isEmpty(const DxRectangle_s& r) { return r.left == r.right || r.top == r.bottom; }

// std::clamp needs a box that is not inverted, which normalised provides. What lies wholly outside
// collapses onto an edge: 120 to 150 in a box from 0 to 100 becomes 100 to 100, thus empty.
DxRectangle_s cut(const DxRectangle_s& r, const DxRectangle_s& box) {
    return {std::clamp(r.left, box.left, box.right), std::clamp(r.top, box.top, box.bottom), std::clamp(r.right, box.left, box.right),
            std::clamp(r.bottom, box.top, box.bottom)};
}

}  // namespace

int dzx_attachviewhandler(CDxViewControlHandlerFenestra* handler, int context, int view, const char* frame, const char* subFrame) {
    CDawExternalFrame* external =
        dau_getextframeinterface(subFrame ? dau_getsubframeptr(frame, subFrame) : dau_getworkareaframeptr(frame), 3);
    return external ? handler->Attach(*external, context, view) : DZ_ERROR_FAILED;
}

int CDxViewControlHandlerFenestra::Attach(CDawExternalFrame& external, int kitContext, int kitView) {
    // Looked up before any member changes, so a missing view leaves the handler as it was.
    auto* init = dzx::Ask(dzx_getview(kitContext, kitView), dzx::viewInit);
    if (!init) return DZ_ERROR_FAILED;
    frame = &external;
    context = kitContext;
    view = kitView;
    // The members are set by now, so a call back from the frame or the view finds both sides.
    frame->SetEventHandler(this);
    return dzx::Result(init->SetScreen(this));
}

void CDxViewControlHandlerFenestra::TakeEvents() {
    if (!frame) return;
    frame->SetEventHandler(this);
    // Create sets isCreated before it comes here, as the timer is started only for a created
    // window.
    if (isCreated) frame->SetTimer(tickMilliseconds);
}

CDxViewControlHandlerFenestra::~CDxViewControlHandlerFenestra() {
    // By now the view may have another screen, which must not be taken away from it.
    if (IDxView* shown = dzx_getview(context, view); dzx::Ask(shown, dzx::viewScreen) == this)
        dzx::Ask(shown, dzx::viewInit)->SetScreen(nullptr);
    // Null after OnDestroy or ForgetFrame; then there is nothing to unhook.
    if (!frame) return;
    frame->SetEventHandler(nullptr);
    frame->SetTimer(0);
}

// Null when there is no view to tell, so callers test it each time.
IDxViewEventHandler* CDxViewControlHandlerFenestra::events() const { return dzx::Ask(dzx_getview(context, view), dzx::viewEvents); }

DxRectangle_s CDxViewControlHandlerFenestra::clientRectangle() const {
    int client[4] = {};
    if (frame) frame->GetClientRect(client);
    return normalised(client);
}

// What the rendering kit asks of its screen

void* CDxViewControlHandlerFenestra::GetWindow() { return frame ? frame->GetWindow() : nullptr; }

int CDxViewControlHandlerFenestra::Create(bool partial) {
    paintsParts = partial;
    if (GetWindow()) {  // left by an earlier view: it will not tell its size again
        // Creation and size are reported by hand here, in the order in which a new window would be
        // announced.
        OnCreate();
        OnSize(clientRectangle().right, clientRectangle().bottom);
    } else if (!frame || !frame->CreateWindow("fenestra external view for lumora", 0x56000000, nullptr)) {
        return 1;
    }
    isCreated = true;
    isShown = false;
    TakeEvents();
    return 0;
}

int CDxViewControlHandlerFenestra::Show() {
    if (!isCreated || !frame) return 1;
    isShown = true;
    frame->Show();
    return 0;
}

int CDxViewControlHandlerFenestra::InvalidateAll(const char*) {
    if (!frame) return 1;
    frame->Invalidate(nullptr);
    // While this is set, single rectangles need no invalidation of their own, since the whole
    // window will be painted.
    isPaintPending = true;
    return 0;
}

int CDxViewControlHandlerFenestra::InvalidateRectangle(const DxRectangle_s& rectangle) {
    if (!frame) return 1;
    if (isPaintPending) return 0;
    // The 22nd rectangle since the last paint turns into an invalidation of the whole window.
    if (++partialInvalidations > mostPartialInvalidations) return InvalidateAll("partial triggers full screen draw");
    frame->Invalidate(sides(rectangle).data());
    return 0;
}

int CDxViewControlHandlerFenestra::ValidateRectangle(const DxRectangle_s& rectangle) {
    if (!frame) return 1;
    frame->Validate(sides(rectangle).data());
    return 0;
}

int CDxViewControlHandlerFenestra::SetCursor(int kind) {
    if (!frame) return 1;
    // The frame hears only of changes. The kind is remembered as it was asked for, even where 1 is
    // shown instead: 12 asked for twice sets cursor 1 once.
    if (std::exchange(cursor, kind) != kind) frame->SetCursor(kind >= 1 && kind <= 8 ? kind : 1);
    return 0;
}

int CDxViewControlHandlerFenestra::PaintNow() {
    // The pending paint will cover the whole window anyway.
    if (isPaintPending) return 0;
    return dzx::Call(events(), 1, &IDxViewEventHandler::OnPaintNow, clientRectangle());
}

// What happens to the window

void CDxViewControlHandlerFenestra::OnCreate() {
    if (auto* handler = events()) handler->OnCreated();
}

void CDxViewControlHandlerFenestra::OnDestroy() {
    // Cleared before the view is told, so that whatever it asks of its screen in answer finds no
    // window.
    frame = nullptr;
    isCreated = false;
    // Only a window that was never shown since its creation is reported as destroyed.
    if (auto* handler = events(); handler && !isShown) handler->OnDestroyed();
}

void CDxViewControlHandlerFenestra::OnPaint() {
    // Reset before the view draws, so that an invalidation made while painting counts towards the
    // next paint.
    isPaintPending = false;
    pointerEvents = partialInvalidations = 0;
    IDxViewEventHandler* handler = events();
    int count = 0, bounds[4] = {};
    if (!frame || !handler || frame->GetUpdateRegion(&count, bounds) <= 1 || count == 0) return;
    const DxRectangle_s full = clientRectangle(), update = cut(normalised(bounds), full);
    if (isEmpty(update)) return;
    // The bounds of the update region are compared, not its parts: two small rectangles in
    // opposite corners already lead to a full paint. So do 32 or more rectangles.
    if (!paintsParts || count > mostPaintedRectangles || sides(update) == sides(full)) {
        handler->OnPaint(full, true, isInteraction, 1, &full);
        return;
    }
    std::vector<DxRectangle_s> kept;
    for (int i = 0; i < count; ++i) {
        frame->GetUpdateRect(i, bounds);
        if (const DxRectangle_s r = cut(normalised(bounds), full); isEmpty(r))
            dx3dRuntime().printf("    (%d, %d) - (%d, %d) was ignored\n", r.left, r.top, r.right, r.bottom);
        else
            kept.push_back(r);
    }
    // The rectangles live only as long as this call, so the view must not keep the pointer.
    handler->OnPaint(full, false, false, int(kept.size()), kept.data());
}

bool CDxViewControlHandlerFenestra::OnRender(int width, int height, unsigned char* rgb) {
    return dzx_viewgetpicture(context, view, width, height, rgb) == DZ_ERROR_OK;
}

void CDxViewControlHandlerFenestra::OnTimer() {
    // Asks again on each tick for as long as the paint has not come.
    if (isPaintPending) InvalidateAll("onTimer, pending paint");
    if (auto* handler = events()) handler->OnTimer();
}

void CDxViewControlHandlerFenestra::OnSize(int width, int height) {
    if (auto* handler = events()) handler->OnSize(width, height);
}

void CDxViewControlHandlerFenestra::OnMove() {
    if (auto* handler = events()) handler->OnMove();
}

void CDxViewControlHandlerFenestra::OnClose() {
    if (auto* handler = events()) handler->OnClose();
}

void CDxViewControlHandlerFenestra::OnKillFocus() {
    if (auto* handler = events()) handler->OnKillFocus();
}

template <class Event>
void CDxViewControlHandlerFenestra::passPointerEvent(Event&& pass) {
    // The event may delete this handler. The weak pointer is a local and outlives it, so it must
    // be tested before any member is read again.
    const std::weak_ptr alive = life;
    const bool wasPending = isPaintPending;
    if (auto* handler = events()) pass(*handler);
    if (alive.expired() || !isPaintPending) return;
    // Set only when this very event caused the pending paint.
    if (!wasPending) isInteraction = true;
    // The sixth event with a paint pending makes the frame update; OnPaint then starts the count
    // again.
    if (++pointerEvents > mostEventsBeforePaint && frame) frame->Update();
}

void CDxViewControlHandlerFenestra::OnMouseMove(int flags, int x, int y) {
    // 0x40 goes before 0x20, so flags of 0x60 give 1. Neither gives 2.
    passPointerEvent([&](IDxViewEventHandler& handler) { handler.OnMouseMove(x, y, flags & 0x40 ? 1 : flags & 0x20 ? 3 : 2); });
}

void CDxViewControlHandlerFenestra::OnWheel(int, int delta, int, int) {
    // Keeps the low 16 bits with their sign: 65416 becomes -120.
    passPointerEvent([&](IDxViewEventHandler& handler) { handler.OnWheel(int16_t(delta)); });
}

void CDxViewControlHandlerFenestra::OnButtonDown(int button, int, int, int) {
    if (auto* handler = events()) handler->OnButtonDown(kitButton(button));
}

void CDxViewControlHandlerFenestra::OnButtonUp(int button, int, int x, int y) {
    const std::weak_ptr alive = life;
    // For kit buttons 0 and 1 the view first gets a move to the point of release, because
    // OnButtonUp carries no position. That move may already delete this handler, hence the test
    // before the second lookup.
    if (auto* handler = events(); handler && kitButton(button) != 2) handler->OnMouseMove(x, y, 2);
    if (auto* handler = alive.expired() ? nullptr : events()) handler->OnButtonUp(kitButton(button));
}

void CDxViewControlHandlerFenestra::OnDoubleClick(int button, int, int, int) {
    if (auto* handler = events()) handler->OnDoubleClick(kitButton(button));
}

// Of Shift and Ctrl only the left ones count.

void CDxViewControlHandlerFenestra::OnKeyDown(int key) {
    key = kitKey(key);
    // A press of 88 or 90 while the left key is not down comes from the other one and is dropped.
    if ((key == kitShift && !os::GetKeyState(leftShift)) || (key == kitControl && !os::GetKeyState(leftControl))) return;
    if (auto* handler = events()) handler->OnKeyDown(key);
}

void CDxViewControlHandlerFenestra::OnKeyUp(int key) {
    key = kitKey(key);
    // The test is the reverse of that for presses: while the left key is still down, the release
    // belongs to the other one, and the view must go on seeing the key as held.
    if (key == kitShift && os::GetKeyState(leftShift)) return;
    if (key == kitControl && os::GetKeyState(leftControl))
        return dx3dRuntime().printf("CDxViewControlHandlerFenestra Ignored lcontrol up\n");
    if (auto* handler = events()) handler->OnKeyUp(key);
}
