/*
 * Feeds window events into two outlets: moves of camera 0 and calls to the registered handlers.
 * MouseMove tracks the window under the pointer and the position in it, and Button tracks the held
 * buttons and the press point. While a button is held, each motion goes through drag, which serves
 * modes 2, 4, 5 and 6; Tick serves mode 3, and the forward motion of mode 6. Both write to the
 * camera first and then call CameraChanged. Handlers are told last, so what they ask back already
 * shows the new state.
 */
#include "lumora/interactor.h"

#include <cmath>

#include "lumora/kit.h"

namespace lumora {

using geometry::Cross;
using geometry::Dot;

namespace {

// Rodrigues' formula; the axis must have length 1. Turning (1,0,0) around (0,0,1) by a quarter
// turn gives (0,1,0).
DxPoint_s turned(DxPoint_s v, DxPoint_s axis, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    return v * c + Cross(axis, v) * s + axis * (Dot(axis, v) * (1 - c));
}

constexpr double turnOfPixel = 0.01;  // radians
constexpr double zoomOfPixel = 0.01;

}  // namespace

Interactor_c::~Interactor_c() {
    for (IDxEventHandler* handler : std::vector(handlers)) handler->OnDetach();
}

template <class Call>
void Interactor_c::tell(Call&& call) {
    for (IDxEventHandler* handler : std::vector(handlers)) call(*handler);  // a handler may remove itself
}

int Interactor_c::AddHandler(IDxEventHandler* handler) {
    if (!handler) return 1;
    handlers.push_back(handler);
    return 0;
}

// A handler added twice gets its events twice, yet one removal erases both entries.
int Interactor_c::RemoveHandler(IDxEventHandler* handler) { return std::erase(handlers, handler) ? 0 : 1; }

int Interactor_c::GetPointer(int* w, int* px, int* py, int* width, int* height) {
    Window_c* found = context.windows.Get(window);
    if (!found) return 1;
    const Projector_c projector = found->ProjectorOf(0);
    *w = window;
    *px = x;
    *py = y;
    *width = projector.width;
    *height = projector.height;
    return 0;
}

int Interactor_c::GetPointerRay(int* w, DxPoint_s* on, DxPoint_s* direction) {
    Window_c* found = context.windows.Get(window);
    if (!found) return 1;
    *w = window;
    // Half a pixel is added so that the ray goes through the middle of the pixel, not its corner.
    found->ProjectorOf(0).ToWorld(x + 0.5, y + 0.5, on, direction);
    return 0;
}

int Interactor_c::SetMode(int m) {
    if (m < 1 || m > 6) return 1;
    mode = m;
    // It may begin while a button is held.
    pressX = x;
    // Scrolling measures from the press point, so starting here gives an offset of zero instead of
    // a jump from an older press.
    pressY = y;
    return 0;
}

int Interactor_c::SetCentre(DxPoint_s c) {
    if (!IsUsable(c)) return 10;
    centre = c;
    return 0;
}

int Interactor_c::SetNavigation(int n) {
    if (n < 1 || n > 12 || n == 8) return 1;
    navigation = n;
    if (Window_c* found = context.windows.Get(window)) showCursor(*found);
    showPointer();
    return 0;
}

int Interactor_c::SetGuideLines(int count, const DxPoint_s* points) {
    // A negative count ends the test before the range of points is formed. The count is of lines,
    // so 3 means 6 points.
    if (count < 0 || !std::all_of(points, points + 2 * count, IsUsable)) return count < 0 ? 1 : 10;
    if (count == 0 && guideLines.empty()) return 0;
    guideLines.assign(points, points + 2 * count);
    showPointer();
    return 0;
}

int Interactor_c::SetCursorWidth(int pixels) {
    if (pixels != 1 && pixels != 2 && pixels != 4) return 1;
    cursorWidth = pixels;
    return 0;
}

// Pressed at (50,80) with the pointer at (20,100), the result is left 20, top 80, right 50, bottom
// 100.
DxRectangle_s Interactor_c::RubberBand(int view) {
    DxRectangle_s r{pressX, pressY, x, y};
    if (rectangleCallback) rectangleCallback(context.handle, handle, view, &r);  // may hand it back ordered
    return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right), std::max(r.top, r.bottom)};
}

void Interactor_c::showPointer() {
    const Window_c* under = context.windows.Get(window);
    // Tell without Touch: the scene itself has not changed, only what is laid over it.
    if (View_c* view = under ? context.views.Get(under->view) : nullptr) view->Tell();
}

void Interactor_c::showCursor(Window_c& w) {
    // Entries 0 and 8 merely fill the table, as SetNavigation refuses both numbers.
    static constexpr int cursors[] = {1, 1, 1, 1, 2, 3, 4, 5, 1, 7, 8, 7, 6};  // by navigation type
    const View_c* view = context.views.Get(w.view);
    if (view && view->screen) view->screen->SetCursor(cursors[navigation]);
}

void Interactor_c::MouseMove(Window_c& w, int toX, int toY, int state) {
    const int windowHandle = w.handle, view = w.view;
    // This has to come before window is overwritten, because showPointer looks up the view being
    // left.
    if ((state == 3 || window != windowHandle) && (HasRubberBand() || !guideLines.empty())) showPointer();  // it takes them along
    if (state == 3) {
        window = 0;
        tell([&](IDxEventHandler& h) { h.OnLeave(context.handle, windowHandle, 0); });
        return;
    }
    // A motion in another window counts as entering even without state 1. Taking over the position
    // makes dx and dy zero, so the camera does not jump.
    if (state == 1 || window != windowHandle) {
        window = windowHandle;
        x = toX;
        y = toY;
        showCursor(w);
        tell([&](IDxEventHandler& h) { h.OnEnter(context.handle, windowHandle, view); });
    }
    const int dx = toX - x, dy = toY - y;
    // A handler may have deleted the window during OnEnter, so it is looked up by its copied
    // handle before w is used again.
    if (buttons && mode > 1 && context.windows.Get(windowHandle)) drag(w, dx, dy);
    x = toX;
    y = toY;
    if (navigation == 9 || navigation == 10) showPointer();
    if (changeCallback) changeCallback(context.handle, handle);
    tell([&](IDxEventHandler& h) { h.OnMotion(context.handle, windowHandle, view, toX, toY, dx, dy); });
}

void Interactor_c::Button(Window_c& w, int button, bool down) {
    if (button < 0 || button > 2) return;
    const int windowHandle = w.handle, view = w.view;
    buttons = down ? buttons | 1u << button : buttons & ~(1u << button);
    if (down) {
        pressX = x;
        pressY = y;
    }
    if (navigation == 9) showPointer();
    tell([&](IDxEventHandler& h) {
        down ? h.OnButtonDown(context.handle, windowHandle, view, button) : h.OnButtonUp(context.handle, windowHandle, view, button);
    });
}

void Interactor_c::DoubleClick(Window_c& w, int button) {
    const int windowHandle = w.handle, view = w.view;
    buttons |= 1u << button;  // it is held as after any press
    tell([&](IDxEventHandler& h) { h.OnDoubleClick(context.handle, windowHandle, view, button); });
}

void Interactor_c::Wheel(Window_c& w, int steps) {
    const int windowHandle = w.handle, view = w.view;
    tell([&](IDxEventHandler& h) { h.OnWheel(context.handle, windowHandle, view, steps); });
}

void Interactor_c::Resize(Window_c& w, int width, int height) {
    const int windowHandle = w.handle, view = w.view;
    tell([&](IDxEventHandler& h) { h.OnResize(context.handle, windowHandle, view, width, height, 0); });
}

void Interactor_c::Key(Window_c& w, int key, bool down) {
    const int windowHandle = w.handle, view = w.view;
    tell([&](IDxEventHandler& h) {
        down ? h.OnKeyDown(context.handle, windowHandle, view, key) : h.OnKeyUp(context.handle, windowHandle, view, key);
    });
}

// What a drag by so many pixels does to the main camera.
void Interactor_c::drag(Window_c& w, int dx, int dy) {
    if (dx == 0 && dy == 0) return;
    Camera_s& camera = *w.Camera(0);
    const Projector_c p = w.ProjectorOf(0);
    switch (mode) {
        case 2: {  // the model follows the pointer
            // In perspective the length of a pixel depends on depth, so the host supplies it;
            // otherwise the scale is that length.
            const double pixel = p.isPerspective ? distanceA : camera.scale;
            camera.position = camera.position - p.right * (dx * pixel) + p.up * (dy * pixel);
            break;
        }
        case 4: {  // around the centre; z stays up
            const auto turn = [&](DxPoint_s axis, double angle) {
                camera.position = centre + turned(camera.position - centre, axis, angle);
                camera.direction = turned(camera.direction, axis, angle);
                camera.up = turned(p.up, axis, angle);
            };
            turn({0, 0, 1}, -dx * turnOfPixel);
            // The turn around z has moved the camera, so the tilt needs the new right vector.
            const Projector_c then = w.ProjectorOf(0);
            const double rise = std::asin(std::clamp(then.direction.z, -1.0, 1.0)), angle = -dy * turnOfPixel;
            const double limit = 1.5607;  // not quite straight up or down, where left and right would change places
            // With rise 1.5 and angle 0.2 the sum is cut to 1.5607, which allows 0.0607. A camera
            // already beyond the limit is not pulled back, but cannot go further.
            const double allowed = std::clamp(rise + angle, -std::max(limit, -rise), std::max(limit, rise)) - rise;
            camera.position = centre + turned(camera.position - centre, then.right, allowed);
            camera.direction = turned(camera.direction, then.right, allowed);
            camera.up = turned(then.up, then.right, allowed);
            break;
        }
        case 5: {
            // The exponential stays positive, so no drag passes through the centre, and dragging
            // back undoes it. 100 pixels down multiply by about 2.72.
            const double factor = std::exp(dy * zoomOfPixel);
            if (p.isPerspective)
                camera.position = centre + (camera.position - centre) * factor;
            else
                camera.scale *= factor;
            break;
        }
        case 6: {  // the pointer turns the way of flight
            const DxPoint_s z{0, 0, 1};
            // Half the speed of rotating: 100 pixels turn by 0.5 radians. The position is left to
            // Tick.
            camera.direction = turned(turned(camera.direction, z, -dx * turnOfPixel / 2), p.right, -dy * turnOfPixel / 2);
            camera.up = z;
            break;
        }
        default: return;  // scrolling goes on with the ticks
    }
    w.CameraChanged(0);
}

void Interactor_c::Tick(Window_c& w) {
    if (w.handle != window || (mode == 3 && !buttons) || (mode != 3 && mode != 6)) return;
    Camera_s& camera = *w.Camera(0);
    const Projector_c p = w.ProjectorOf(0);
    DxPoint_s move;
    if (mode == 6) {
        move = p.direction * step;
    } else {
        const double pixel = p.isPerspective ? distanceA : camera.scale;
        // With distanceB 0.1, a scale of 2 and the pointer 50 pixels right of the press, the
        // camera moves 10 to the right each tick, even while the pointer rests.
        move = (p.right * double(x - pressX) - p.up * double(y - pressY)) * (distanceB * pixel);
    }
    // Without this a resting scroll would repaint and call back at every tick.
    if (move == DxPoint_s{}) return;
    camera.position += move;
    w.CameraChanged(0);
}

}  // namespace lumora
