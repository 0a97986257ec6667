/*
 * Passes camera, interactor and picking calls on to the rendering kit, turning millimetres into
 * its metres and its error codes into true or false. The helpers onCamera and onInteractor add the
 * current world and the numbers from the window's row. Points and lengths are scaled by 1000 on
 * the way in or out, while directions go through as they are. Picking runs the other way: Run
 * gives its renderer the window's camera and the pick planes and draws the scene, and the kit's
 * callbacks hand the hits to the listener in millimetres.
 */
#include "view/scene/kit_calls.h"

#include <algorithm>

#include "lumora/renderers.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_context.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_picker.h"
#include "view/scene/scene_tables.h"

namespace {

// The argument types are deduced from the kit's function alone: type_identity_t keeps the values
// passed out of the deduction, so that a nullptr, say, converts to the callback type.
template <class... Arguments>
bool onCamera(int (*call)(int, int, int, Arguments...), const GlWindowRow& window, std::type_identity_t<Arguments>... arguments) {
    return call(glGetCurrentGlWorld(), window.GlWindow, 0, arguments...) == DZ_ERROR_OK;
}

template <class... Arguments>
bool onInteractor(int (*call)(int, int, Arguments...), const GlWindowRow& window, std::type_identity_t<Arguments>... arguments) {
    return call(glGetCurrentGlWorld(), window.GlInteractor, arguments...) == DZ_ERROR_OK;
}

glPickListener_i& listener(void* user) { return *static_cast<glPickListener_i*>(user); }
Vector_c pointOf(const double metres[3]) { return glFromKit({metres[0], metres[1], metres[2]}); }

// A size can be scaled like a point, as the change of units has no offset.
int onBox(const DxHit_s& hit, void* user, const double origin[3], int, const double size[3]) {
    return listener(user).OnBox(hit, pointOf(origin), pointOf(size));
}
int onSegment(const DxHit_s& hit, void* user, const double a[3], const double b[3], int vertexFlag) {
    return listener(user).OnSegment(hit, pointOf(a), pointOf(b), vertexFlag);
}
// The arrays handed over are temporaries of this call: a listener that wants to keep the points
// must copy them.
int onLine(const DxHit_s& hit, void* user, const double inside[2][3], const double whole[2][3]) {
    return listener(user).OnLine(hit, {pointOf(inside[0]), pointOf(inside[1])}, {pointOf(whole[0]), pointOf(whole[1])});
}
int onTriangle(const DxHit_s& hit, void* user, const double points[3][3], const int[3]) {
    return listener(user).OnTriangle(hit, {pointOf(points[0]), pointOf(points[1]), pointOf(points[2])});
}
int onObject(const DxHit_s& hit, void* user) { return listener(user).OnObject(hit); }

}  // namespace

// ---- Cameras

std::optional<glCamera_t> glGetCamera(const GlWindowRow& window) {
    // One getter that fails makes the whole answer empty, so a caller never sees a camera that is
    // half filled.
    glCamera_t camera;
    if (!onCamera(dzx_cameragetposition, window, &camera.eye) || !onCamera(dzx_cameragetdirection, window, &camera.direction) ||
        !onCamera(dzx_cameragetup, window, &camera.up) || !onCamera(dzx_cameragetprojection, window, &camera.projection) ||
        !onCamera(dzx_cameragetscale, window, &camera.scale) || !onCamera(dzx_cameragetfieldofview, window, &camera.fieldOfView))
        return std::nullopt;
    camera.eye = glFromKit(camera.eye);
    camera.scale *= 1000;
    // The kit's up need not be perpendicular to the direction, so it is made so by two cross
    // products. With direction (0, 0.6, -0.8) and up (0, 0, 1) the side is (0.6, 0, 0), and side x
    // direction is (0, 0.48, 0.36), normalised (0, 0.8, 0.6).
    camera.up = geometry::Normalised(geometry::Cross(camera.Side(), camera.direction));
    return camera;
}

bool glCameraSetEye(const GlWindowRow& window, const Vector_c& eye) { return onCamera(dzx_camerasetposition, window, glToKit(eye)); }
bool glCameraSetDirection(const GlWindowRow& window, const Vector_c& way) { return onCamera(dzx_camerasetdirection, window, way); }
bool glCameraSetUp(const GlWindowRow& window, const Vector_c& up) { return onCamera(dzx_camerasetup, window, up); }
bool glCameraSetScale(const GlWindowRow& window, double scale) { return onCamera(dzx_camerasetscale, window, scale / 1000); }
bool glCameraSetProjection(const GlWindowRow& window, int projection) { return onCamera(dzx_camerasetprojection, window, projection); }
bool glCameraSetFieldOfView(const GlWindowRow& window, double degrees) {
    return onCamera(dzx_camerasetfieldofview, window, std::clamp(degrees, 10.0, 170.0));
}

bool glWindowPointToModelLine(const GlWindowRow& window, double x, double y, Vector_c& on, Vector_c& direction) {
    if (!onCamera(dzx_camerascreentoworld, window, x, y, &on, &direction)) return false;
    on = glFromKit(on);
    return true;
}

// The converted point is a temporary of its own, so the kit can write its answer over the point
// that was asked about.
bool glModelPointToWindow(const GlWindowRow& window, Vector_c& point) {
    return onCamera(dzx_cameraworldtoscreen, window, glToKit(point), &point.x, &point.y, &point.z);
}

// The callback is taken away for the lifetime of the object. One made inside another finds no
// callback, puts none back and calls none, so the outer one still makes the single call.
glCameraChange_c::glCameraChange_c(const GlWindowRow& row, bool isTold) : window(row.GlWindow), isTold(isTold) {
    onCamera(dzx_cameragetcallback, row, &callback);
    onCamera(dzx_camerasetcallback, row, nullptr);
}

// The callback is put back before it is called, so that it runs with the camera in its usual
// state.
glCameraChange_c::~glCameraChange_c() {
    dzx_camerasetcallback(glGetCurrentGlWorld(), window, 0, callback);
    if (callback && isTold) callback(glGetCurrentGlWorld(), window);
}

// ---- Interactors

std::optional<glPointer_t> glInteractorGetState(const GlWindowRow& window) {
    // A window number of 0 or less counts as no window, even when the kit's call succeeds.
    glPointer_t p;
    if (!onInteractor(dzx_interactorgetpointer, window, &p.GlWindow, &p.x, &p.y, &p.width, &p.height) || p.GlWindow <= 0)
        return std::nullopt;
    return p;
}

bool glInteractorGetPointerPoint(const GlWindowRow& window, Vector_c& on, Vector_c& direction) {
    int under = 0;
    if (!onInteractor(dzx_interactorgetpointerray, window, &under, &on, &direction)) return false;
    on = glFromKit(on);
    return true;
}

bool glCameraGetRotationCentre(const GlWindowRow& window, Vector_c& centre) {
    if (!onInteractor(dzx_interactorgetcentre, window, &centre)) return false;
    centre = glFromKit(centre);
    return true;
}
bool glCameraSetRotationCentre(const GlWindowRow& window, const Vector_c& centre) {
    return onInteractor(dzx_interactorsetcentre, window, glToKit(centre));
}
bool glInteractorSetDistance1(const GlWindowRow& window, double value) {
    return onInteractor(dzx_interactorsetdistancea, window, value / 1000);
}
bool glInteractorSetDistance2(const GlWindowRow& window, double value) {
    return onInteractor(dzx_interactorsetdistanceb, window, value / 1000);
}

bool glSetCursorLines(const GlWindowRow& window, std::span<const Vector_c> pairs) {
    // The points are in metres already and are not converted. Of an odd number the last is
    // dropped, and an empty span sends an empty list.
    std::vector<dzxSegment_s> lines;
    for (size_t i = 1; i < pairs.size(); i += 2) lines.push_back({pairs[i - 1], pairs[i]});
    return onInteractor(dzx_interactorsetguidelines, window, lines);
}

// ---- Picking

glKitPicker_c::glKitPicker_c(int glWorld) : kit(glWorld) {
    // If either step fails the renderer stays 0, and Run then answers false.
    if (dzx_createdevice(kit, 2, &device) == DZ_ERROR_OK) dzx_createrenderer(kit, device, &renderer);
}

glKitPicker_c::~glKitPicker_c() {
    // The renderer was made on the device, so it goes first.
    if (renderer) dzx_deleterenderer(kit, device, renderer);
    if (device) dzx_deleterenderingdevice(kit, device);
}

// The renderer is used again by each Run, so everything that depends on the call is set anew
// before drawing. The listener is needed only while this runs.
bool glKitPicker_c::Run(const GlWindowRow& window, std::span<const DxPlane_s> volume, int wanted, glPickListener_i& listener) const {
    const auto camera = glGetCamera(window);
    if (!renderer || !camera) return false;
    double near = 0, far = 0, lodScale = 1;
    onCamera(dzx_cameragetviewvolume, window, &near, &far);
    onCamera(dzx_cameragetlodscale, window, &lodScale);
    dzx_renderersetcameraview(kit, device, renderer, glToKit(camera->eye), camera->direction, camera->up, near, far);
    dzx_renderersetcameraprojection(kit, device, renderer, camera->projection);
    dzx_renderersetcameralodscale(kit, device, renderer, lodScale);
    dzx_pickersetuserdata(kit, device, renderer, &listener);
    // Kinds that are not wanted are set to null, as the callback of an earlier Run would otherwise
    // stay.
    dzx_pickersetpointcallback(kit, device, renderer, wanted & Boxes ? onBox : nullptr);
    dzx_pickersetsegmentcallback(kit, device, renderer, wanted & Segments ? onSegment : nullptr);
    dzx_pickersetquadcallback(kit, device, renderer, wanted & Lines ? onLine : nullptr);
    dzx_pickersettrianglecallback(kit, device, renderer, wanted & Triangles ? onTriangle : nullptr);
    dzx_pickersetobjectcallback(kit, device, renderer, wanted & Objects ? onObject : nullptr);
    int errors = dzx_clearclipplanes(kit, device, renderer);
    // The normal has no unit of length, so only d is converted: x >= 2000 mm, which is (1, 0, 0,
    // -2000), becomes (1, 0, 0, -2). If a plane is refused nothing is drawn, since the volume
    // would be too large.
    for (const auto& [a, b, c, d] : volume) errors |= dzx_addclipplane(kit, device, renderer, {a, b, c, d / 1000});
    return !errors && !dzx_drawscenewithplanes(kit, device, renderer, window.GlScene, window.GlSceneContext);
}
