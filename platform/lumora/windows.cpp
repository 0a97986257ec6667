/*
 * Binds a view, a scene, an interactor and a device by their handles, and answers for the cameras.
 * Handles are looked up in the context at each use, so a bound object may disappear without
 * leaving a dangling pointer here. Most camera setters check their value and pass it to set, which
 * stores it and calls CameraChanged; that marks the view for redrawing and then runs the camera's
 * callback. ProjectorOf and DepthRange work out from the stored values what the getters for sizes,
 * depths and conversions answer.
 */
#include "lumora/windows.h"

#include <cmath>

#include "lumora/kit.h"

namespace lumora {

IDxInterface* Window_c::GetInterface(int kind) {
    if (kind == 1) return &handlers;
    return kind == 3 ? &cameraInterface : nullptr;
}

// The main camera shows the window's own scene. The others, whose numbers are not 0, count only
// with the scene given to them by SetScene, even though GetDepthRange falls back on the window's
// scene for a camera without one.
bool Window_c::Shows(int layer, bool byMainCamera) const {
    const auto has = [&](int sceneHandle) {
        const Scene_c* found = context.scenes.Get(sceneHandle);
        return found && std::ranges::find(found->layers, layer) != found->layers.end();
    };
    return byMainCamera ? has(scene) : std::ranges::any_of(cameras, [&](const auto& c) { return c.first && has(c.second.scene); });
}

void Window_c::Touch() {
    if (View_c* found = context.views.Get(view)) found->Touch();
}

int Window_c::SetView(int v) {
    if (v && !context.views.Get(v)) return 1;
    // Assigned before Touch, which therefore reaches the newly bound view.
    view = v;
    Touch();
    return 0;
}

int Window_c::SetScene(int s) {
    if (s && !context.scenes.Get(s)) return 1;
    scene = s;
    Touch();
    return 0;
}

int Window_c::SetSceneContext(int s) {  // the scene may be bound later
    sceneContext = s;
    Touch();
    return 0;
}

int Window_c::SetInteractor(int i) {
    if (i && !context.interactors.Get(i)) return 1;
    interactor = i;
    return 0;
}

int Window_c::SetDevice(int d, int r) {
    // Device and renderer are checked as a pair. With a device of 0 there is no check, and the
    // renderer is kept as given.
    if (d && !context.Renderer(d, r)) return 1;
    device = d;
    renderer = r;
    Touch();
    return 0;
}

int Window_c::Handlers_s::AddHandler(int registration, Handler_t* handler) {
    if (!handler) return 1;
    // Nothing looks for duplicates: a handler added twice is called twice for each event.
    registered.emplace_back(registration, handler);
    return 0;
}

void Window_c::Handlers_s::Send(int event, int a, int b) {
    const int contextHandle = window.context.handle, windowHandle = window.handle;  // a handler may delete the window
    // The loop runs over a copy, since a handler may also add handlers, which would move the list
    // under it. One added now hears the next event first.
    for (const auto& [registration, handler] : std::vector(registered)) handler(contextHandle, windowHandle, registration, event, a, b);
}

// Null for an unknown number. ProjectorOf and CameraChanged use the result unchecked, so their
// callers must have tested the camera before.
Camera_s* Window_c::Camera(int camera) {
    const auto found = cameras.find(camera);
    return found == cameras.end() ? nullptr : &found->second;
}

Projector_c Window_c::ProjectorOf(int camera) {
    const View_c* v = context.views.Get(view);
    // Without a view the picture counts as one pixel, so that the projector still has a size.
    const int width = v ? v->width : 1, height = v ? v->height : 1;
    const Camera_s& c = *Camera(camera);
    const int* p = c.viewport;
    // A right or bottom corner of 0 stands for the whole view.
    if (!p[2] || !p[3]) return Projector_c(c, 0, 0, width, height);
    // Negative corners: a rectangle of that size in the lower left corner.
    const int left = std::max(p[0], 0), top = p[1] < 0 ? height - p[3] : p[1];
    // In a view 600 pixels high, (-80, -80, 80, 80) gives left 0, top 520 and a size of 80 x 80.
    // With corners from 0 up, (100, 50, 300, 250) gives left 100, top 50 and 200 x 200.
    return Projector_c(c, left, top, p[2] - left, p[1] < 0 ? p[3] : p[3] - top);
}

void Window_c::CameraChanged(int camera) {
    Touch();
    // The pointer is read before the call because the callback may replace itself. The call comes
    // last, when the view is already marked and nothing of the window is needed any more.
    IDxWindowInterfaceCamera::Callback_t* callback = Camera(camera)->callback;
    if (callback) callback(context.handle, handle);
}

std::pair<double, double> Window_c::DepthRange(const Camera_s& camera, int sceneHandle, int contextHandle) {
    // One pixel is enough, as only the depth of the projected corners is used.
    const Projector_c projector(camera, 0, 0, 1, 1);
    // The range starts inside out, so the first corner sets both ends. If it is still inside out
    // after the loop, nothing was visible.
    double near = std::numeric_limits<double>::max(), far = -near;
    SceneContext_c* sceneContext = context.SceneContext(sceneHandle, contextHandle);
    const Scene_c* shown = context.scenes.Get(sceneHandle);
    for (const int layer : shown&& sceneContext ? shown->layers : std::vector<int>())
        for (const int index : context.layers.Get(layer)->Indexes()) {
            // Stays false if GetVisibility fails, which leaves the index out of the range.
            bool visible = false;
            sceneContext->GetVisibility(layer, index, &visible);
            const Box_t box = visible ? context.layers.Get(layer)->IndexBox(index) : Box_t{};
            for (int corner = 0; corner < 8 && !box.IsEmpty(); ++corner) {
                const double depth = projector.ToScreen(CornerOf(box, corner)).z;
                near = std::min(near, depth);
                far = std::max(far, depth);
            }
        }
    if (near > far) {
        near = 0;
        far = 1;
    }
    // One percent and a centimetre on either side: 10 to 110 becomes 8.99 to 111.01. The
    // centimetre keeps a flat scene, seen from the front, from having a range of no depth.
    const double room = (far - near) / 100 + 0.01;
    near -= room;
    far += room;
    if (camera.projection == 1) {  // nothing is seen behind the eye
        // Far comes first because near depends on it. If everything lies behind the eye, the range
        // becomes 0.00001 to 0.1, still positive and in order. The ratio of 10,000 at most saves
        // precision in the depth buffer. An empty scene, 0 to 1 before the margin, ends as
        // 0.000102 to 1.02.
        far = std::max(far, 0.1);
        near = std::max(near, far / 10000);
    }
    return {near, far};
}

// The camera interface: each value has a check, and each change that has an effect is told.

template <class T>
int Window_c::CameraInterface_c::get(int camera, T Camera_s::*part, T* value) {
    const Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    *value = c->*part;
    return 0;
}

// The order of the tests decides the answer: an unknown camera gives 1 even when the value is bad,
// too. An equal value returns before CameraChanged, so a callback that sets the same value again
// does not call itself without end.
template <class T>
int Window_c::CameraInterface_c::set(int camera, T Camera_s::*part, T value, bool valid) {
    Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    if (!valid) return 10;
    if (c->*part == value) return 0;
    c->*part = value;
    window.CameraChanged(camera);
    return 0;
}

int Window_c::CameraInterface_c::setDirection(int camera, DxPoint_s Camera_s::*part, DxPoint_s value, bool mayBeNull) {
    const double length = geometry::Length(value);
    const bool valid = std::isfinite(length) && (length > 0 || mayBeNull);
    // Scaled before set compares, so (0, 0, 2) after (0, 0, 1) is no change; (0, 3, 4) is kept as
    // (0, 0.6, 0.8). A null vector is passed on undivided, and set refuses it with 10 unless
    // mayBeNull.
    return set(camera, part, length > 0 ? value / length : value, valid);
}

int Window_c::CameraInterface_c::NewCamera(int* camera) {
    // Counting up first means that a number is not given out twice in this window.
    window.cameras.emplace(*camera = ++window.lastCamera, Camera_s{});
    return 0;
}

int Window_c::CameraInterface_c::SetViewport(int camera, int x1, int y1, int x2, int y2) {
    Camera_s* c = window.Camera(camera);
    // The first corner may be negative, the second may not. As 0 is refused, this call cannot
    // bring back the whole view that ProjectorOf takes a 0 for.
    if (!c || x2 <= 0 || y2 <= 0) return 1;
    c->viewport[0] = x1;
    c->viewport[1] = y1;
    c->viewport[2] = x2;
    c->viewport[3] = y2;
    window.CameraChanged(camera);
    return 0;
}

int Window_c::CameraInterface_c::GetViewport(int camera, int* x1, int* y1, int* x2, int* y2) {
    const Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    *x1 = c->viewport[0];
    *y1 = c->viewport[1];
    *x2 = c->viewport[2];
    *y2 = c->viewport[3];
    return 0;
}

int Window_c::CameraInterface_c::SetScene(int camera, int scene, int sceneContext) {
    Camera_s* c = window.Camera(camera);
    if (!c || !window.context.SceneContext(scene, sceneContext)) return 1;
    c->scene = scene;
    c->sceneContext = sceneContext;
    // Only the view is told, not the callback: the picture changes, but the camera stays where it
    // was.
    window.Touch();
    return 0;
}

int Window_c::CameraInterface_c::GetScene(int camera, int* scene, int* sceneContext) {
    const Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    *scene = c->scene;
    *sceneContext = c->sceneContext;
    return 0;
}

int Window_c::CameraInterface_c::SetPosition(int c, DxPoint_s v) { return set(c, &Camera_s::position, v, IsUsable(v)); }
int Window_c::CameraInterface_c::GetPosition(int c, DxPoint_s* v) { return get(c, &Camera_s::position, v); }
int Window_c::CameraInterface_c::SetDirection(int c, DxPoint_s v) { return setDirection(c, &Camera_s::direction, v, false); }
int Window_c::CameraInterface_c::GetDirection(int c, DxPoint_s* v) { return get(c, &Camera_s::direction, v); }
int Window_c::CameraInterface_c::SetUp(int c, DxPoint_s v) { return setDirection(c, &Camera_s::up, v, true); }
int Window_c::CameraInterface_c::GetUp(int c, DxPoint_s* v) { return get(c, &Camera_s::up, v); }
int Window_c::CameraInterface_c::SetProjection(int c, int v) { return set(c, &Camera_s::projection, v, v == 1 || v == 2); }
int Window_c::CameraInterface_c::GetProjection(int c, int* v) { return get(c, &Camera_s::projection, v); }
// Both ends are excluded. Not-a-number fails each comparison and so gets 10 without a test of its
// own, here and for the scales.
int Window_c::CameraInterface_c::SetFieldOfView(int c, double v) { return set(c, &Camera_s::fieldOfView, v, v > 0 && v < 180); }
int Window_c::CameraInterface_c::GetFieldOfView(int c, double* v) { return get(c, &Camera_s::fieldOfView, v); }
int Window_c::CameraInterface_c::SetScale(int c, double v) { return set(c, &Camera_s::scale, v, v > 0 && v < 1e9); }
int Window_c::CameraInterface_c::GetScale(int c, double* v) { return get(c, &Camera_s::scale, v); }
int Window_c::CameraInterface_c::SetLodScale(int c, double v) { return set(c, &Camera_s::lodScale, v, v > 0); }
int Window_c::CameraInterface_c::GetLodScale(int c, double* v) { return get(c, &Camera_s::lodScale, v); }

int Window_c::CameraInterface_c::GetDepthRange(int camera, double* near, double* far) {
    const Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    // A camera without a scene of its own is measured against the window's scene and context.
    std::tie(*near, *far) =
        c->scene ? window.DepthRange(*c, c->scene, c->sceneContext) : window.DepthRange(*c, window.scene, window.sceneContext);
    return 0;
}

int Window_c::CameraInterface_c::GetPixelSize(int camera, int* width, int* height) {
    if (!window.Camera(camera)) return 1;
    const Projector_c projector = window.ProjectorOf(camera);
    *width = projector.width;
    *height = projector.height;
    return 0;
}

int Window_c::CameraInterface_c::ScreenToWorld(int camera, double x, double y, DxPoint_s* on, DxPoint_s* direction) {
    if (!window.Camera(camera) || !std::isfinite(x) || !std::isfinite(y)) return 1;
    window.ProjectorOf(camera).ToWorld(x, y, on, direction);
    return 0;
}

int Window_c::CameraInterface_c::WorldToScreen(int camera, DxPoint_s p, double* x, double* y, double* depth) {
    if (!window.Camera(camera) || !IsUsable(p)) return 1;
    const DxPoint_s screen = window.ProjectorOf(camera).ToScreen(p);
    // Tested before the outputs are written, so that they stay untouched on failure.
    if (!std::isfinite(screen.x) || !std::isfinite(screen.y)) return 1;  // in the plane of the eye
    *x = screen.x;
    *y = screen.y;
    *depth = screen.z;
    return 0;
}

int Window_c::CameraInterface_c::SetCallback(int camera, Callback_t* callback) {
    Camera_s* c = window.Camera(camera);
    if (!c) return 1;
    // Does not go through set, which would call the new callback at once. Null takes the callback
    // away.
    c->callback = callback;
    return 0;
}

int Window_c::CameraInterface_c::GetCallback(int c, Callback_t** v) { return get(c, &Camera_s::callback, v); }
int Window_c::CameraInterface_c::SetFogMode(int c, int v) { return set(c, &Camera_s::fogMode, v, v >= 0 && v <= 2); }
int Window_c::CameraInterface_c::GetFogMode(int c, int* v) { return get(c, &Camera_s::fogMode, v); }
int Window_c::CameraInterface_c::SetFogParameter(int c, double v) { return set(c, &Camera_s::fogParameter, v, std::isfinite(v)); }
int Window_c::CameraInterface_c::GetFogParameter(int c, double* v) { return get(c, &Camera_s::fogParameter, v); }
// Start and end may lie outside 0 to 1, and their order is not checked.
int Window_c::CameraInterface_c::SetFogStart(int c, double v) { return set(c, &Camera_s::fogStart, v, std::isfinite(v)); }
int Window_c::CameraInterface_c::GetFogStart(int c, double* v) { return get(c, &Camera_s::fogStart, v); }
int Window_c::CameraInterface_c::SetFogEnd(int c, double v) { return set(c, &Camera_s::fogEnd, v, std::isfinite(v)); }
int Window_c::CameraInterface_c::GetFogEnd(int c, double* v) { return get(c, &Camera_s::fogEnd, v); }
int Window_c::CameraInterface_c::SetSphereCentre(int c, DxPoint_s v) { return set(c, &Camera_s::sphereCentre, v, IsUsable(v)); }
int Window_c::CameraInterface_c::GetSphereCentre(int c, DxPoint_s* v) { return get(c, &Camera_s::sphereCentre, v); }
// The comparison already refuses not-a-number; isfinite is there for infinity.
int Window_c::CameraInterface_c::SetSphereRadius(int c, double v) { return set(c, &Camera_s::sphereRadius, v, v > 0 && std::isfinite(v)); }
int Window_c::CameraInterface_c::GetSphereRadius(int c, double* v) { return get(c, &Camera_s::sphereRadius, v); }

}  // namespace lumora
