/*
 * Turns calls that name a camera by context, window and number into calls on the window's camera
 * interface, and turns its answers into DZ_ERROR codes. The interface is looked up afresh for each
 * call and no pointer is kept, so a window that is gone is noticed at once. The public functions
 * mostly pass a member pointer to one of a few helpers, which differ in what they add: a cleared
 * output, a separate code for a refused value, or a redraw after success. Of the setters, those
 * for fog and sphere ask for a redraw; those for pose, projection, scale and viewport do not.
 */
#include "view/kit/dzx_cameras.h"

#include <algorithm>

#include "view/kit/dzx_access.h"
#include "view/kit/dzx_windows.h"

namespace {

using Camera_t = IDxWindowInterfaceCamera;

// One interface serves all cameras of a window, so the camera number goes along as the first
// argument of its methods. A null result means that there is nothing to call, and the callers turn
// it into DZ_ERROR_NO_WINDOW.
Camera_t* find(int context, int window) { return dzx::Ask(dzx_getwindow(context, window), dzx::windowCamera); }

// The common path for setters and getters alike: the trailing arguments are passed on in the order
// in which the interface method takes them. Nothing is written to outputs here, so a caller that
// needs a defined value after a failure must set it beforehand.
template <class Operation, class... Arguments>
int call(int context, int window, int camera, Operation operation, Arguments... arguments) {
    return dzx::Call(find(context, window), DZ_ERROR_NO_WINDOW, operation, camera, arguments...);
}

// T is deduced from the method and from the pointer, so the two must agree exactly: an int getter
// cannot be paired with a double output. The value is cleared before the window is looked up,
// which is why even a missing window yields 0 and not an old number.
template <class T>
int getNumber(int context, int window, int camera, int (Camera_t::*get)(int, T*), T* value) {
    *value = 0;
    return call(context, window, camera, get, value);
}

// Used for position, direction and up. It makes the call itself because the raw answer is needed:
// 10 has to be caught before the general translation, so that callers can tell a refused vector
// from other failures.
int setPose(int context, int window, int camera, int (Camera_t::*set)(int, DxPoint_s), DxPoint_s value) {
    Camera_t* cameras = find(context, window);
    if (!cameras) return DZ_ERROR_NO_WINDOW;
    const int answer = (cameras->*set)(camera, value);
    return answer == 10 ? DZ_ERROR_INVALID_VALUE : dzx::Result(answer);
}

// The redraw is asked for only once the value has been taken, so a refused value costs no drawing.
// The setter's result is what the caller gets.
template <class T>
int setAndRedraw(int context, int window, int camera, int (Camera_t::*set)(int, T), T value) {
    const int result = call(context, window, camera, set, value);
    if (result == DZ_ERROR_OK) dzx_windowredraw(context, window);
    return result;
}

}  // namespace

// There is no camera number to pass yet, so this goes round the shared helper. The handle is not
// cleared here; the caller should set it before the call.
int dzx_windowcreatecamera(int context, int window, int* camera) {
    return dzx::Call(find(context, window), DZ_ERROR_NO_WINDOW, &Camera_t::NewCamera, camera);
}

int dzx_camerasetviewport(int context, int window, int camera, int x1, int y1, int x2, int y2) {
    return call(context, window, camera, &Camera_t::SetViewport, x1, y1, x2, y2);
}

int dzx_camerasetscene(int context, int window, int camera, int scene, int sceneContext) {
    return call(context, window, camera, &Camera_t::SetScene, scene, sceneContext);
}

int dzx_camerasetposition(int context, int window, int camera, DxPoint_s point) {
    return setPose(context, window, camera, &Camera_t::SetPosition, point);
}

int dzx_cameragetposition(int context, int window, int camera, DxPoint_s* point) {
    return call(context, window, camera, &Camera_t::GetPosition, point);
}

int dzx_camerasetdirection(int context, int window, int camera, DxPoint_s point) {
    return setPose(context, window, camera, &Camera_t::SetDirection, point);
}

int dzx_cameragetdirection(int context, int window, int camera, DxPoint_s* point) {
    return call(context, window, camera, &Camera_t::GetDirection, point);
}

int dzx_camerasetup(int context, int window, int camera, DxPoint_s point) {
    return setPose(context, window, camera, &Camera_t::SetUp, point);
}

int dzx_cameragetup(int context, int window, int camera, DxPoint_s* point) {
    return call(context, window, camera, &Camera_t::GetUp, point);
}

int dzx_camerasetprojection(int context, int window, int camera, int projection) {
    return call(context, window, camera, &Camera_t::SetProjection, projection);
}

int dzx_cameragetprojection(int context, int window, int camera, int* projection) {
    return getNumber(context, window, camera, &Camera_t::GetProjection, projection);
}

int dzx_camerasetfieldofview(int context, int window, int camera, double degrees) {
    return call(context, window, camera, &Camera_t::SetFieldOfView, degrees);
}

int dzx_cameragetfieldofview(int context, int window, int camera, double* degrees) {
    return getNumber(context, window, camera, &Camera_t::GetFieldOfView, degrees);
}

int dzx_camerasetscale(int context, int window, int camera, double metresForPixel) {
    return call(context, window, camera, &Camera_t::SetScale, metresForPixel);
}

int dzx_cameragetscale(int context, int window, int camera, double* metresForPixel) {
    return getNumber(context, window, camera, &Camera_t::GetScale, metresForPixel);
}

int dzx_camerasetlodscale(int context, int window, int camera, double scale) {
    // The kit gets the nearest limit, yet the caller is told that its value was not used as given.
    // For example, 0.000001 is set as 0.00001 and 500000 as 100000, both with DZ_ERROR_FAILED,
    // while 2 is set unchanged with DZ_ERROR_OK. A failure from the kit itself is returned as it
    // is.
    const double limited = std::clamp(scale, 0.00001, 100000.0);
    const int result = call(context, window, camera, &Camera_t::SetLodScale, limited);
    return result == DZ_ERROR_OK && limited != scale ? DZ_ERROR_FAILED : result;
}

int dzx_cameragetlodscale(int context, int window, int camera, double* scale) {
    return getNumber(context, window, camera, &Camera_t::GetLodScale, scale);
}

// Unlike the readers of one number, this does not clear near and far first, so they need a start
// value if they are used without checking the result.
int dzx_cameragetviewvolume(int context, int window, int camera, double* near, double* far) {
    return call(context, window, camera, &Camera_t::GetDepthRange, near, far);
}

int dzx_cameragetpixelsize(int context, int window, int camera, int* width, int* height) {
    return call(context, window, camera, &Camera_t::GetPixelSize, width, height);
}

// Both outputs are written before the call, so neither pointer may be null, and after a missing
// window they hold the zero vector. A direction of zero is therefore no usable ray.
int dzx_camerascreentoworld(int context, int window, int camera, double x, double y, DxPoint_s* on, DxPoint_s* direction) {
    *on = *direction = {};
    return call(context, window, camera, &Camera_t::ScreenToWorld, x, y, on, direction);
}

int dzx_cameraworldtoscreen(int context, int window, int camera, DxPoint_s point, double* x, double* y, double* depth) {
    *x = *y = *depth = 0;
    return call(context, window, camera, &Camera_t::WorldToScreen, point, x, y, depth);
}

int dzx_camerasetcallback(int context, int window, int camera, dzxCameraCallback_t* callback) {
    return call(context, window, camera, &Camera_t::SetCallback, callback);
}

int dzx_cameragetcallback(int context, int window, int camera, dzxCameraCallback_t** callback) {
    *callback = nullptr;
    // Cleared above so that a failure reads as having no callback, and a caller cannot run a stale
    // pointer.
    return call(context, window, camera, &Camera_t::GetCallback, callback);
}

int dzx_camerasetfogmode(int context, int window, int camera, int mode) {
    // Modes other than 1 and 2 are folded to 0 before the kit sees them: 3 or -1 switches the fog
    // off and still counts as a success.
    return setAndRedraw(context, window, camera, &Camera_t::SetFogMode, mode == 1 || mode == 2 ? mode : 0);
}

int dzx_cameragetfogmode(int context, int window, int camera, int* mode) {
    return getNumber(context, window, camera, &Camera_t::GetFogMode, mode);
}

int dzx_camerasetfogparameter(int context, int window, int camera, double value) {
    return setAndRedraw(context, window, camera, &Camera_t::SetFogParameter, value);
}

int dzx_cameragetfogparameter(int context, int window, int camera, double* value) {
    return getNumber(context, window, camera, &Camera_t::GetFogParameter, value);
}

int dzx_camerasetfogstart(int context, int window, int camera, double value) {
    return setAndRedraw(context, window, camera, &Camera_t::SetFogStart, value);
}

int dzx_cameragetfogstart(int context, int window, int camera, double* value) {
    return getNumber(context, window, camera, &Camera_t::GetFogStart, value);
}

int dzx_camerasetfogend(int context, int window, int camera, double value) {
    return setAndRedraw(context, window, camera, &Camera_t::SetFogEnd, value);
}

int dzx_cameragetfogend(int context, int window, int camera, double* value) {
    return getNumber(context, window, camera, &Camera_t::GetFogEnd, value);
}

// A point goes through the redrawing helper here, not through the one for poses, so an answer of
// 10 gets no special treatment.
int dzx_camerasetspherecentre(int context, int window, int camera, DxPoint_s point) {
    return setAndRedraw(context, window, camera, &Camera_t::SetSphereCentre, point);
}

int dzx_cameragetspherecentre(int context, int window, int camera, DxPoint_s* point) {
    return call(context, window, camera, &Camera_t::GetSphereCentre, point);
}

int dzx_camerasetsphereradius(int context, int window, int camera, double value) {
    return setAndRedraw(context, window, camera, &Camera_t::SetSphereRadius, value);
}

int dzx_cameragetsphereradius(int context, int window, int camera, double* value) {
    return getNumber(context, window, camera, &Camera_t::GetSphereRadius, value);
}
