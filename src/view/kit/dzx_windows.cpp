/*
 * Binds views, scenes, scene contexts, interactors and renderers to kit windows, and relays window
 * events to registered functions. Most calls find the window by its handle and run one method on
 * it; some detaching calls first read what is bound and compare. Events of all windows arrive in
 * one function, which picks the callback from a shared list by its registration number. That list
 * grows with each new callback until it is emptied as a whole.
 */
#include "view/kit/dzx_windows.h"

#include <algorithm>
#include <vector>

#include "view/kit/dzx_access.h"

using dzx::Result;

namespace {

// The kit holds these indexes, so single entries must not be removed or reordered.
std::vector<dzxWindowEventCallback_t*> callbacks;  // a registration is the place of a function here, for all its windows

int dispatch(int context, int window, int registration, int kind, int a, int b) {
    // An event that comes after the list was emptied finds no entry and is dropped.
    if (registration >= std::ssize(callbacks)) return 0;
    if (kind < 1 || kind > 3) return 1;
    // A pointer event with a = 1 reaches the callback as {2, 2, 0}, and a closing one with b = 1
    // as {3, 0, 2}. Other numbers become 0.
    const auto code = [](int ofKit) { return ofKit == 1 ? 2 : ofKit == 2 ? 4 : ofKit == 3 ? 1 : 0; };
    // The callback may delete the window, so nothing of the window is used afterwards. Its answer
    // is not passed on.
    callbacks[size_t(registration)](context, window, {kind, kind == 2 ? code(a) : 0, kind == 3 ? code(b) : 0});
    return 0;
}

template <class Operation, class... Arguments>
int call(int context, int window, Operation operation, Arguments... arguments) {
    return dzx::Call(dzx_getwindow(context, window), DZ_ERROR_NO_WINDOW, operation, arguments...);
}

// A missing window is reported before a missing view: without a window the first test is skipped
// and the call below answers DZ_ERROR_NO_WINDOW. Detaching binds 0, yet the view named must still
// exist.
int bindView(int context, int window, int view, int bound) {
    if (dzx_getwindow(context, window) && !dzx_getview(context, view)) return DZ_ERROR_NO_VIEW;
    return call(context, window, &IDxWindow::SetView, bound);
}

}  // namespace

int dzx_windowsetview(int context, int window, int view) { return bindView(context, window, view, view); }
int dzx_windowdetachview(int context, int window, int view) { return bindView(context, window, view, 0); }
int dzx_windowsetscene(int context, int window, int scene) { return call(context, window, &IDxWindow::SetScene, scene); }

int dzx_windowsetscenecontext(int context, int window, int sceneContext) {
    return call(context, window, &IDxWindow::SetSceneContext, sceneContext);
}

// Both results start at 0, and the scene context is asked for only once the scene has been read.
int dzx_windowgetscene(int context, int window, int* scene, int* sceneContext) {
    *scene = *sceneContext = 0;
    if (const int failure = call(context, window, &IDxWindow::GetScene, scene)) return failure;
    return call(context, window, &IDxWindow::GetSceneContext, sceneContext);
}

int dzx_windowsetinteractor(int context, int window, int interactor) {
    return call(context, window, &IDxWindow::SetInteractor, interactor);
}

// The window is checked before the device. What SetDevice answers is ignored, so DZ_ERROR_OK does
// not prove that the renderer was accepted.
int dzx_windowsetrenderingdevice(int context, int window, int device, int renderer) {
    IDxWindow* found = dzx_getwindow(context, window);
    if (!found) return DZ_ERROR_NO_WINDOW;
    if (!dzx_getdevice(context, device)) return DZ_ERROR_RENDERING_DEVICE;
    found->SetDevice(device, renderer);  // a window without a renderer still has its cameras and its input
    return DZ_ERROR_OK;
}

// With 7 bound and 5 given, 7 stays bound and the answer is DZ_ERROR_SCENE_CONTEXT.
int dzx_windowdetachscenecontext(int context, int window, int sceneContext) {
    int bound = 0;
    if (call(context, window, &IDxWindow::GetSceneContext, &bound) != DZ_ERROR_OK) return DZ_ERROR_NO_WINDOW;
    return bound == sceneContext ? dzx_windowsetscenecontext(context, window, 0) : DZ_ERROR_SCENE_CONTEXT;
}

// A failed read and a different interactor give the same code; only a missing window is told
// apart.
int dzx_windowdetachinteractor(int context, int window, int interactor) {
    IDxWindow* found = dzx_getwindow(context, window);
    if (!found) return DZ_ERROR_NO_WINDOW;
    int bound = 0;
    return found->GetInteractor(&bound) == 0 && bound == interactor ? Result(found->SetInteractor(0)) : DZ_ERROR_INTERACTOR;
}

int dzx_windowdetachrenderingdevice(int context, int window, int device, int renderer) {
    int boundDevice = 0, boundRenderer = 0;
    if (call(context, window, &IDxWindow::GetDevice, &boundDevice, &boundRenderer) != DZ_ERROR_OK) return DZ_ERROR_NO_WINDOW;
    // Device and renderer must both match, and the device must still exist.
    if (!dzx_getdevice(context, device) || boundDevice != device || boundRenderer != renderer) return DZ_ERROR_RENDERING_DEVICE;
    return call(context, window, &IDxWindow::SetDevice, 0, 0);
}

int dzx_windowseteventcallback(int context, int window, dzxWindowEventCallback_t* callback) {
    auto* events = dzx::Ask(dzx_getwindow(context, window), dzx::windowEvents);
    if (!events) return DZ_ERROR_NO_WINDOW;
    if (!callback) return DZ_ERROR_FAILED;
    const auto known = std::ranges::find(callbacks, callback);
    // Computed before push_back, which may invalidate known. For a new callback it is the index it
    // is about to get: with two in the list, a third gets 2, while a repeated one gets its old
    // index.
    const auto registration = int(known - callbacks.begin());
    if (known == callbacks.end()) callbacks.push_back(callback);
    return Result(events->AddHandler(registration, dispatch));
}

int dzx_windowlook(int context, int window) {
    // Relies on a found window having a context, so only the window is tested.
    return dzx_getwindow(context, window) ? dzx::Result(dzx_getcontext(context)->Look(window)) : DZ_ERROR_NO_WINDOW;
}

int dzx_setsightlistener(int context, dzxSightListener_t* listener) {
    IDxContext* const found = dzx_getcontext(context);
    if (!found) return DZ_ERROR_NO_CONTEXT;
    found->SetSightListener(listener);
    return DZ_ERROR_OK;
}

// Asks the screen of the view to invalidate everything. A view without a screen gives
// DZ_ERROR_NO_VIEW.
int dzx_windowredraw(int context, int window) {
    int view = 0;
    if (call(context, window, &IDxWindow::GetView, &view) != DZ_ERROR_OK) return DZ_ERROR_NO_WINDOW;
    auto* screen = dzx::Ask(dzx_getview(context, view), dzx::viewScreen);
    return dzx::Call(screen, DZ_ERROR_NO_VIEW, &IDxViewInterfaceScreen::InvalidateAll, "ApplicationRequest");
}

// Numbers start again from 0 afterwards, so a handler still registered from before would reach a
// newer callback.
void dzx_dropwindowevents() { callbacks.clear(); }
