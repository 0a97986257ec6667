/*
 * Moves the cameras of 3-D views and keeps the record of each view in step with them. A typical
 * command finds a window row, takes a snapshot of its camera with look, changes the camera and
 * hands the outcome to finish, which on success lets glSyncViewWithCamera write the new axes to
 * the record and the zoom history. glApplyViewRecordToWindow runs the other way, from record to
 * window, and the sync calls it with the view trigger switched off. Shared state is the zoom rows
 * of the current world, the map of framed views and the near distance mark, which glSetWindowEye
 * clears.
 */
#include "view/windows/view_camera.h"

#include <algorithm>
#include <limits>
#include <map>
#include <numbers>
#include <utility>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "fenestra/workareas.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "view/containers/grid_lines.h"
#include "view/dgl/work_area_marks.h"
#include "view/kit/dzx_cameras.h"
#include "view/kit/dzx_hosts.h"
#include "view/kit/dzx_interactor.h"
#include "view/kit/dzx_scenes.h"
#include "view/libio/draw_views.h"
#include "view/mouse3d/camera_placing.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/space/view_state.h"
#include "view/table/appl_view.h"
#include "view/table/e3_view.h"
#include "view/table/looking.h"
#include "view/table/view_table.h"
#include "view/windows/interaction.h"
#include "view/world/current_world.h"
#include "view/world/view_extents.h"
#include "view/world/world_views.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised, geometry::TransformDirection;

namespace {

constexpr double toRadians = std::numbers::pi / 180, farthest = std::numeric_limits<double>::max();
constexpr Vector_c alongX{1, 0, 0}, alongY{0, 1, 0}, alongZ{0, 0, 1};

// The farthest value stands for no mark, so that a comparison with any real distance finds the
// real one nearer.
double nearDistanceMark = farthest;
std::map<int, std::pair<glCamera_t, Vector_c>> framed;  // by view: camera and centre of rotation when it last showed its work area

// The camera part is a copy and keeps the old values after the window has been changed, which the
// zooms rely on when they compute from the old scale. The row is a reference and does change, for
// instance its Centre.
struct Seen_s : glCamera_t {  // a window and its camera as it stands
    GlWindowRow& window;
    bool IsPerspective() const { return projection == GL_PERSPECTIVE; }
};

// Folds a missing window row and an unreadable camera into one empty result, so callers need a
// single test.
std::optional<Seen_s> look(GlWindowRow* window) {
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    return camera ? std::optional(Seen_s{*camera, *window}) : std::nullopt;
}

// The answer tells whether the camera was moved. Whether the record needed writing afterwards
// doesn't affect it.
int finish(const Seen_s& seen, bool isDone) {
    if (isDone) glSyncViewAndNotify(seen.window.ViewNum);
    return isDone;
}

// Compares axis by axis, not by distance. The same 0.01 serves for positions and for unit vectors,
// where it comes to roughly half a degree.
bool isNear(const Vector_c& a, const Vector_c& b) {
    return std::max({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)}) <= 0.01;
}

// Compares directions only; two systems with different origins count as equal.
bool glAxesEqual(const geoTransformation_t& a, const geoTransformation_t& b) {
    return std::ranges::all_of(std::array{alongX, alongY, alongZ}, [&](const Vector_c& axis) {
        return isNear(TransformDirection(a.toGlobal, axis), TransformDirection(b.toGlobal, axis));
    });
}

// ---- Moving

bool setCentre(GlWindowRow& window, const Vector_c& centre) {
    // The row takes the new centre only after the camera has accepted it, so the two can't drift
    // apart when the call fails.
    if (!glCameraSetRotationCentre(window, centre)) return false;
    window.Centre = centre;
    drShowTargetPoint(window.ViewNum, centre);
    return true;
}

// Turns the eye about the centre of rotation, and up and direction by the same angle, so the
// centre keeps its place in the picture. The axis must have unit length. The record isn't written
// here; that is left to the caller.
bool rotate(const Seen_s& seen, const Vector_c& axis, double degrees) {
    const auto turned = [&](const Vector_c& v) { return glRotateVectorAboutAxis(v, axis, degrees); };
    const GlWindowRow& window = seen.window;
    const glCameraChange_c change(window);
    return glSetWindowEye(window, window.Centre + turned(seen.eye - window.Centre)) && glCameraSetUp(window, turned(seen.up)) &&
           glCameraSetDirection(window, turned(seen.direction));
}

// Up becomes the part of Z that is square to the line of sight. For direction (0.6, 0, -0.8) that
// is (0.48, 0, 0.36), normalised (0.8, 0, 0.6). Looking almost straight up or down leaves next to
// nothing of Z, so the up vector is then left as it is. The direction comes from the camera, so a
// caller that wants a new one must set it first.
bool setEyeUpright(const GlWindowRow& window, const Vector_c& eye) {
    const auto camera = glGetCamera(window);
    if (!camera || !glSetWindowEye(window, eye)) return false;
    const Vector_c& way = camera->direction;
    return std::abs(std::abs(way.z) - 1) <= 0.01 || glCameraSetUp(window, Normalised(alongZ - way * way.z));
}

// A scale below 1e-7 is refused before anything is changed. The pan is in model units, not in
// pixels.
bool zoomOrthogonal(const Seen_s& seen, double scale, double panRight, double panUp) {
    const glCameraChange_c change(seen.window);
    return scale >= 1e-7 && glCameraSetScale(seen.window, scale) && glPanWindow(seen.window, panRight, panUp);
}

// The state may name another window than the one asked, as glFindPointerWindow also allows for;
// its pixels would mean nothing in this one.
std::optional<glPointer_t> pointerIn(const GlWindowRow& window) {
    const auto pointer = glInteractorGetState(window);
    return pointer && pointer->GlWindow == window.GlWindow ? pointer : std::nullopt;
}

Vector_c pointAimedAt(const Seen_s& seen) {  // what the pointer is on; else straight ahead, as far as the centre of rotation
    if (const auto found = glTolerateViewPoint(seen.window, false)) return found->point;
    // At least one unit ahead, so that the way from the eye to this point doesn't vanish when the
    // eye stands on the centre of rotation.
    return seen.eye + seen.direction * std::max(Distance(seen.eye, seen.window.Centre), 1.0);
}

geometry::Extrema_c glGetSceneBox(const GlWindowRow& window) {
    const int kit = glGetCurrentGlWorld();
    geometry::Extrema_c box;
    int count = 0;
    dzx_scenegetlayercount(kit, window.GlScene, &count);
    // A kit call that answers other than 0 has failed. That ends the loop when a layer can't be
    // fetched, while a layer without a box is just passed over.
    for (int i = 0, layer = 0; i < count && !dzx_scenegetlayer(kit, window.GlScene, i, &layer); ++i)
        if (Vector_c low, high; !dzx_scenecontextgetlayerbox(kit, window.GlScene, window.GlSceneContext, layer, &low, &high))
            box.Add({glFromKit(low), glFromKit(high)});
    // An empty scene gives a box of the origin alone, so glFitOrthogonalEye has corners to work
    // with.
    if (box.IsEmpty()) box.Add(Vector_c());
    return box;
}

// ---- The record of the view, and the two last zooms

WindowZoomRow* zoomRow(int view, int id) {
    // Row 1 of a view is the older zoom and row 2 the latest. Null means that it hasn't been
    // stored yet.
    auto& zooms = glGetCurrentWorld()->zooms;
    const auto found = zooms.find({view, id});
    return found == zooms.end() ? nullptr : &found->second;
}

bool glViewZoomChanged(const Seen_s& seen) {
    const WindowZoomRow* last = zoomRow(seen.window.ViewNum, 2);
    // With perspective the position of the eye tells, without it the scale, compared exactly.
    // Panning or sliding an orthogonal view is therefore no new zoom.
    return !last || (seen.IsPerspective() ? !isNear(last->Location, seen.eye) : last->Scale != seen.scale);
}

// Views A, B and C stored in turn leave A in row 1, then A and B, then B and C. A view that
// matches row 2 isn't stored again, otherwise both rows would come to hold the same one and there
// would be nothing to go back to.
void glStoreZoomHistory(const Seen_s& seen) {
    const int view = seen.window.ViewNum;
    WindowZoomRow *before = zoomRow(view, 1), *last = zoomRow(view, 2);
    if (last && std::abs(last->Scale - seen.scale) <= 0.01 && isNear(last->Location, seen.eye) && isNear(last->Direction, seen.direction) &&
        isNear(last->Up, seen.up))
        return;
    if (before && last) *before = *last;
    glGetCurrentWorld()->zooms[{view, before ? 2 : 1}] = {seen.scale, seen.eye, seen.direction, seen.up};
}

// display_system must already hold the axes of the camera, because its comparison with view_system
// decides between the projections that take angles, 1 and 12, and the others.
void glSetViewAnglesFromCamera(applView_t& record, const Seen_s& seen) {
    if (glAxesEqual(record.view_system, record.display_system))
        record.projection = record.projection == 1 ? 0 : 2;
    else
        record.projection = record.projection == 2 ? 12 : 1;
    const Vector_c side = seen.Side();
    // Rounding can push the value just past 1, where the arc cosine gives no number; hence the
    // clamp.
    const double fromAbove = std::acos(std::clamp(-seen.direction.z, -1.0, 1.0)) / toRadians;
    record.rotate_z = std::atan2(-side.y, side.x) / toRadians;
    // A level view with up along Z is 90 degrees from the vertical and gets 0; one from straight
    // above gets 90. With up pointing downwards the angle is added instead, which goes beyond 90.
    record.rotate_x = 90 - (seen.up.z > 0 ? fromAbove : -fromAbove);
}

void glUpdateAxisCamera(const Seen_s& seen) {
    const int kit = glGetCurrentGlWorld(), window = seen.window.GlWindow, camera = seen.window.AxisCamera;
    if (!camera) return;
    geoTransformation_t plane;
    wrld_get_work_plane(plane);
    const Vector_c direction = TransformDirection(plane.toLocal, seen.direction);
    // Fifteen units back along its own direction, so this camera looks at the origin from wherever
    // the main one looks. Direction and up are first turned into the work plane's axes.
    dzx_camerasetposition(kit, window, camera, direction * -15);
    dzx_camerasetdirection(kit, window, camera, direction);
    dzx_camerasetup(kit, window, camera, TransformDirection(plane.toLocal, seen.up));
}

}  // namespace

// ---- Windows

GlWindowRow* glGetActiveWindow() {
    const char* workarea = dau_getactiveworkareaname();
    int kit = 0, glView = 0;
    if (!workarea || !glGetCurrentWorld() || dzx_hostfindview(workarea, workarea, &kit, &glView)) return nullptr;
    GlWindowRow* window = kit == glGetCurrentGlWorld() ? glSelectWindowRowByGlView(glView) : nullptr;
    if (window) {
        wrld_set_current_world(window->ViewNum);
        wrld_set_draw_world(window->ViewNum);
    }
    return window;
}

GlWindowRow* glFindPointerWindow() {
    if (const GlWorldRow* world = glGetCurrentWorld())
        for (const auto& [view, window] : world->windows)
            if (const auto pointer = glInteractorGetState(window)) return glSelectWindowRowByGlWindow(pointer->GlWindow);
    return nullptr;
}

int glGetCurrentView() {
    const GlWindowRow* window = glFindPointerWindow();
    return window ? window->ViewNum : 0;
}

// With perspective the result runs from the eye to the point and isn't normalised. Otherwise all
// rays are parallel and the point has no influence. The direction is left untouched when the
// answer is 0.
int glGetViewRayDirection(const Vector_c& point, Vector_c& direction) {
    const auto seen = look(glFindPointerWindow());
    if (!seen) return 0;
    direction = seen->IsPerspective() ? point - seen->eye : seen->direction;
    return 1;
}

// ---- From the record to the camera

int glApplyViewRecordToWindow(int view) {
    constexpr unsigned grids = 16384;
    wrld_invalidate_view_record_cache();
    applView_t record;
    if (!glSelectWindowRow(view) || !wrld_get_view_record(view, record)) return 0;
    geoTransformation_t display = record.view_system;
    // Projection 2 shows the view along the work plane, 1 and 12 take the two angles of the
    // record, and others use the view's own system.
    if (record.projection == 2) wrld_get_work_plane(display);
    const bool isRotated = record.projection == 1 || record.projection == 12;
    const int isDone =
        isRotated ? wrld_set_view_angles(view, record.rotate_z, record.rotate_x, true) : applSetViewDisplayTransformation(view, display);
    // Dropped a second time because the calls above may have changed the record since it was read.
    wrld_invalidate_view_record_cache();
    if (record.projection == 2 || record.projection == 12) io_redraw_view_flags(view, grids, grids);
    return isDone;
}

int glApplyViewProjection(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    applView_t record;
    return window && applGetViewRecord(record, view) && glSetViewProjection(*window, record.flags_e & 0x2 ? GL_PERSPECTIVE : GL_ORTHOGONAL);
}

int glResetWindowCamera(int view) {
    const auto seen = look(glSelectWindowRow(view));
    return seen && finish(*seen, glRecenterView(seen->window, true));
}

// ---- The centre of rotation

int glSetViewCentreFromWorkArea(int view) {
    GlWindowRow* window = glSelectWindowRow(view);
    Vector_c min, max;
    return window && applGetViewCamera(view, min, max) && setCentre(*window, (min + max) / 2);
}

int glSetActiveRotationCentre(const Vector_c& centre) {
    GlWindowRow* window = glGetActiveWindow();
    return window && setCentre(*window, centre);
}

// The centre is copied first, as the zoom to the work area may replace it. With keep 0 the copy is
// put back before the sync; otherwise what the zoom has left stands.
int glResetRotationCentre(int keep) {
    const GlWindowRow* window = glGetActiveWindow();
    if (!window) return 0;
    const int view = window->ViewNum;
    const Vector_c centre = window->Centre;
    wrld_invalidate_view_record_cache();
    const int isDone = wrld_zoom_to_workarea();
    if (!keep) glSetActiveRotationCentre(centre);
    if (isDone) glSyncViewAndNotify(view);
    return isDone;
}

// ---- Panning and turning

int glPanViewSteps(int view, double right, double up) {
    const auto seen = look(glSelectWindowRow(view));
    if (!seen) return 0;
    if (seen->IsPerspective() && glIsAreaSelectionActive()) glResetInteraction();
    // Scale is model units per pixel. A window 800 pixels wide at scale 10 shows 8000 units, so
    // one step to the right is 1000.
    const double step = seen->scale / 8;
    return finish(*seen, glPanWindow(seen->window, seen->window.Width * step * right, seen->window.Height * step * up));
}

int glCentreViewOnPointer() {
    const auto seen = look(glGetActiveWindow());
    const auto pointer = seen ? pointerIn(seen->window) : std::nullopt;
    if (!pointer) return 0;
    if (!seen->IsPerspective())
        return finish(*seen, glPanWindow(seen->window, (pointer->x - pointer->width / 2.0) * seen->scale,
                                         (pointer->height / 2.0 - pointer->y) * seen->scale));
    const Vector_c way = pointAimedAt(*seen) - seen->eye;
    // Only the parts along side and up are used, so the camera slides across without coming nearer
    // to the point.
    return finish(*seen, glPanWindow(seen->window, Dot(way, seen->Side()), Dot(way, seen->up)));
}

int glRotateViewAboutZ(int view, double degrees) {
    const auto seen = look(glSelectWindowRow(view));
    return seen && rotate(*seen, alongZ, degrees);
}

int glRotateViewAboutSide(int view, double degrees) {
    const auto seen = look(glSelectWindowRow(view));
    return seen && rotate(*seen, seen->Side(), degrees);
}

int glRotateView(int view, double aboutZ, double aboutSide) {
    if (glIsAreaSelectionActive()) glResetInteraction();
    // aboutZ wins when both angles are given; with both at 0 nothing is done and the answer is 0.
    if (!(aboutZ != 0 ? glRotateViewAboutZ(view, aboutZ) : aboutSide != 0 && glRotateViewAboutSide(view, aboutSide))) return 0;
    glSyncViewAndNotify(view);
    return 1;
}

int glSetActiveEyeUpright(const Vector_c& eye) {
    const auto seen = look(glGetActiveWindow());
    return seen && finish(*seen, setEyeUpright(seen->window, eye));
}

// ---- Zooming

int glZoomView(double factor, int view, int flags) {
    const auto seen = look(glSelectWindowRow(view));
    // Written as a negation so that a factor that isn't a number is refused as well.
    if (!seen || !(factor > 0)) return 0;
    if (!seen->IsPerspective()) {
        const auto pointer = flags & 16 ? std::nullopt : pointerIn(seen->window);
        const int right = pointer ? pointer->x - pointer->width / 2 : 0, up = pointer ? pointer->height / 2 - pointer->y : 0;
        // The pan makes up for the change of scale and so keeps the point under the pointer in
        // place. At scale 10 and factor 0.5, a point 200 pixels right of the middle lies 2000
        // units off; panning 1000 leaves 1000, which at scale 5 is 200 pixels again.
        const double shrinks = seen->scale * (1 - factor);
        return finish(*seen, zoomOrthogonal(*seen, seen->scale * factor, right * shrinks, up * shrinks));
    }
    // While flying the eye moves by itself, so zooming in or out changes the speed instead.
    if (glGetInteractionState() == GL_STATE_FLYING) return finish(*seen, glChangeFlySpeed(factor < 1 ? 1 : -1));
    const Vector_c way = pointAimedAt(*seen) - seen->eye;
    // A quarter of the way, but from 7.5 to 2500 units, so that steps neither die out close to a
    // thing nor leap when it is far. The factor only chooses between forward and back.
    const Vector_c step = Normalised(way) * (std::clamp(Length(way), 30.0, 10000.0) / 4);
    return finish(*seen, glSetWindowEye(seen->window, factor > 1 ? seen->eye - step : seen->eye + step));
}

int glZoomArea(int out) {
    const auto seen = look(glGetActiveWindow());
    int corners[4];
    if (!seen || !glGetAreaCorners(corners)) return 0;
    const GlWindowRow& window = seen->window;
    const auto [x1, y1, x2, y2] = corners;
    if (!window.Width || !window.Height) logPrintf(1, "WARNING: glZoomArea: ViewHeight or ViewWidth is 0\n");
    const auto share = [](int pixels, int of) { return of ? std::abs(pixels) / double(of) : 1; };
    // The larger share counts, so the whole rectangle fits. One of 200 by 300 pixels in a window
    // of 800 by 600 gives 0.25 and 0.5, hence a ratio of 0.5. A window side of 0 counts as a full
    // share, which avoids dividing by it.
    const double ratio = std::max(share(x2 - x1, window.Width), share(y2 - y1, window.Height));
    const int x = (x1 + x2) / 2, y = (y1 + y2) / 2;
    // A click without a drag has no extent, and zooming out would divide by this ratio.
    if (ratio == 0) return 0;
    if (!seen->IsPerspective())
        return finish(*seen, zoomOrthogonal(*seen, out ? seen->scale / ratio : seen->scale * ratio, (x - window.Width / 2) * seen->scale,
                                            (window.Height / 2 - y) * seen->scale));
    Vector_c target, on, direction;
    if (!glGetClosestPickHit(target)) target = pointAimedAt(*seen);
    // The direction has to be set before setEyeUpright, which reads it back from the camera to
    // work out up.
    if (!glWindowPointToModelLine(window, x, y, on, direction) || !glCameraSetDirection(window, direction)) return 0;
    // With a ratio of 0.25 and a target 4000 away the eye moves 3000 and stops 1000 short of it.
    // Zooming out goes back by the same length.
    const double way = (1 - ratio) * Distance(seen->eye, target);
    return finish(*seen, setEyeUpright(window, seen->eye + Normalised(direction) * (out ? -way : way)));
}

int glZoomToBox(int view, const geometry::Extrema_c& box) {
    const auto seen = look(glSelectWindowRow(view));
    if (!seen || box.IsEmpty() || seen->window.Width < 1 || seen->window.Height < 1) return 0;
    const GlWindowRow& window = seen->window;
    const Vector_c size = box.max - box.min, centre = (box.min + box.max) / 2;
    if (!seen->IsPerspective()) {
        // Twice the size per pixel leaves the box half of the window: 8000 units in 800 pixels
        // give scale 20, at which the window shows 16000. The lower limit keeps a box without
        // width or height from giving scale 0.
        const double scale = std::max({size.x / window.Width * 2, size.y / window.Height * 2, 1e-7});
        const double distance = std::min(Length(size), glGetMaxClipDistance());
        return finish(*seen, glCameraSetScale(window, scale) && glLookAtFromDistance(window, geometry::ToGlobal(centre), distance, false));
    }
    const auto [narrow, wide] = std::minmax(window.Width, window.Height);
    // The tangent of the whole angle has no meaning from 90 degrees on; below it the distance is never less than is needed.
    const double spread =
        std::min(std::tan(std::min(seen->fieldOfView, 89.0) * toRadians), 4 * std::tan(seen->fieldOfView / 2 * toRadians));
    // A box 1732 wide at 60 degrees in a window of 800 by 400 pixels gives 1000, doubled for the
    // shape of the window and doubled again for room: 4000.
    const double distance = std::max(size.x, size.y) / spread * wide / narrow * 2;
    return finish(*seen, setEyeUpright(window, geometry::ToGlobal({centre.x, centre.y, box.max.z + distance})));
}

int glZoomPrevious() {
    const auto seen = look(glGetActiveWindow());
    if (!seen) return 0;
    const GlWindowRow& window = seen->window;
    WindowZoomRow *before = zoomRow(window.ViewNum, 1), *last = zoomRow(window.ViewNum, 2);
    if (!before || !last) return 0;
    // Row 1 takes over the latest view and row 2 is emptied, so the sync at the end stores the
    // restored view there. With A and B in the rows the camera goes to A and the rows become B and
    // A, so the next call leads back to B.
    const WindowZoomRow wanted = std::exchange(*before, *last);
    glGetCurrentWorld()->zooms.erase({window.ViewNum, 2});
    std::optional<glCameraChange_c> change(window);
    const bool isDone = glSetWindowEye(window, wanted.Location) && glCameraSetDirection(window, wanted.Direction) &&
                        glCameraSetScale(window, wanted.Scale) && glCameraSetUp(window, wanted.Up);
    // The change has to end before finish reads the camera.
    change.reset();
    return finish(*seen, isDone);
}

// ---- Framing

int glFrameRectangle(int view, const double (&area)[4]) {
    const GlWindowRow* window = glSelectWindowRow(view);
    if (!window || !glRecenterView(*window, false) || !glZoomViewToRectangle(*window, area[0], area[1], area[2], area[3])) return 0;
    // Read back from the camera, not computed, so that glIsStillFramed compares with what the
    // window really got.
    if (const auto camera = glGetCamera(*window)) framed[view] = {*camera, window->Centre};
    glSyncViewAndNotify(view);
    return 1;
}

bool glWasFramed(int view) { return framed.contains(view); }
void glForgetFraming(int view) { framed.erase(view); }

bool glIsStillFramed(int view) {
    const auto seen = look(glSelectWindowRow(view));
    if (!seen || !glWasFramed(view)) return false;
    const auto& [then, centre] = framed[view];
    if (seen->projection != then.projection || !isNear(seen->window.Centre, centre) || Distance(seen->direction, then.direction) > 1e-4)
        return false;
    if (seen->IsPerspective()) return isNear(seen->eye, then.eye);
    // The cross product leaves out movement along the line of sight, which glFitOrthogonalEye
    // causes on its own. An eye moved 500 units that way still counts as framed, one moved 500
    // sideways doesn't.
    return seen->scale == then.scale && isNear(Cross(seen->eye - then.eye, then.direction), {});  // its eye keeps in front of everything
}

// ---- Perspective

int glChangeFieldOfView(int view, double degrees) {
    const auto seen = look(glSelectWindowRow(view));
    if (!seen || !seen->IsPerspective() || !glCameraSetFieldOfView(seen->window, seen->fieldOfView + degrees)) return 0;
    // The angle is read back so that the message shows what the camera holds, which may differ
    // from the sum asked for.
    return msgShowTextByMode("info", "field_of_view", tools::FormatText("%.0f", glGetCamera(seen->window)->fieldOfView), msgPrompt);
}

int glChangeFlySpeed(int direction) {
    const GlWindowRow* window = glGetActiveWindow();
    double speed = 0;
    if (!window || dzx_interactorgetstep(glGetCurrentGlWorld(), window->GlInteractor, &speed)) return 0;
    // From rest the speed goes to 0.3, then 0.39, in the given direction. Against the movement it
    // is divided by 1.3, and anything below 0.3 becomes 0: 0.35 would drop to 0.27 and so stops.
    // The next step then starts the other way.
    speed = std::abs(speed) < 0.1 ? 0.3 * direction : speed * direction > 0 ? speed * 1.3 : speed / 1.3;
    return !dzx_interactorsetstep(glGetCurrentGlWorld(), window->GlInteractor, std::abs(speed) < 0.3 ? 0 : speed);
}

int glStopFly() {
    const auto seen = look(glGetActiveWindow());
    if (!seen || !seen->IsPerspective() || dzx_interactorsetstep(glGetCurrentGlWorld(), seen->window.GlInteractor, 0)) return 0;
    glSetViewNavigationMode(GL_REQUEST_FLY);
    return 1;
}

int glBeginPerspectiveNavigation() {
    const int view = wrld_get_current_world();
    applView_t record;
    if (!glSelectWindowRow(view) || !wrld_get_view_record(view, record)) return 0;
    // Done before the mode is set. Other projections are left as they are, since cycling would
    // take them out of the one they have.
    if (record.projection == 0 || record.projection == 2) wrld_cycle_projection(view);
    glSetViewNavigationMode(GL_REQUEST_ROTATE_COMMAND);
    return 1;
}

// ---- After the camera has moved

int glSyncViewWithCamera(int view) {
    const auto seen = look(glSelectWindowRow(view));
    applView_t record;
    if (!seen || Length(seen->up) == 0 || !applGetViewRecord(record, view)) return 0;
    const geoTransformation_t system = geometry::CoordinateSystem({}, seen->Side(), seen->up);
    const bool isTurned = !glAxesEqual(system, record.display_system);
    // A display system whose axes fit but whose origin isn't zero still goes on to be rewritten.
    if (!isTurned && isNear(record.display_system.toGlobal.t, {})) {
        if (glViewZoomChanged(*seen)) glStoreZoomHistory(*seen);
        return 0;
    }
    glStoreZoomHistory(*seen);
    record.display_system = system;
    if (isTurned) glSetViewAnglesFromCamera(record, *seen);
    const applLookingScope_c looking;
    const int before = applSetViewTriggerEnabled(0);  // the camera is there already
    const bool isWritten = applUpdateViewRow(record);
    wrld_invalidate_view_record_cache();
    if (isWritten && isTurned) glApplyViewRecordToWindow(view);
    // Put back to what it was, not simply on, so that a caller who had it switched off keeps it
    // so.
    applSetViewTriggerEnabled(before);
    return isWritten;
}

// Others are notified only when the record was really written.
int glSyncViewAndNotify(int view) { return glSyncViewWithCamera(view) && applNotifyViewChanged(); }

int glSyncActiveViewAndNotify() {
    const GlWindowRow* window = glGetActiveWindow();
    return window && glSyncViewAndNotify(window->ViewNum);
}

int glFitOrthogonalEye(const GlWindowRow& window) {
    constexpr double margin = 10000;
    const auto camera = glGetCamera(window);
    if (!camera) return 0;
    geometry::Extrema_c box = glGetSceneBox(window);
    box.Grow(margin);
    const Vector_c& way = camera->direction;
    // The corner of the box that the line of sight meets first, so everything in the box lies
    // behind it.
    const Vector_c nearest{way.x > 0 ? box.min.x : box.max.x, way.y > 0 ? box.min.y : box.max.y, way.z > 0 ? box.min.z : box.max.z};
    // How far the eye stands from its place 10000 in front of that corner. Looking straight down
    // on a box with its top at 15000 from 40000, the slack is 15000 and the eye goes down to
    // 25000. Up to 100 is tolerated, so that small changes of the scene don't move the eye.
    const double slack = Dot(nearest - camera->eye, way) - margin;
    return (slack >= 0 && slack <= 100) || glSetWindowEye(window, camera->eye + way * slack);
}

int glUpdateGridAndAxes(int view) {
    const auto seen = look(glSelectWindowRow(view));
    if (!seen) return 0;
    glGridUpdateLabels(glGetCurrentGlWorld(), seen->window.GlWindow, 0, 0);
    glUpdateAxisCamera(*seen);
    return 1;
}

// ---- Small things

int glSetWindowEye(const GlWindowRow& window, const Vector_c& eye) {
    // Dropped before the move, because the mark was a distance from where the eye stood.
    nearDistanceMark = farthest;
    return glCameraSetEye(window, eye);
}

double glGetNearDistanceMark() { return nearDistanceMark; }
void glSetNearDistanceMark(double distance) { nearDistanceMark = distance; }

double glGetMaxClipDistance() {
    // Read once, at the first call; a later change of the option has no effect here.
    static const double distance = optOptions_c::Get().GetDouble("QZ_MAX_CLIP_DISTANCE");
    return distance;
}

// Keeps the part along the axis and turns the rest, counterclockwise when seen against the axis:
// (1, 0, 0) about Z by 90 degrees gives (0, 1, 0). An axis that isn't of unit length would distort
// the result.
Vector_c glRotateVectorAboutAxis(const Vector_c& v, const Vector_c& axis, double degrees) {
    const double cosine = std::cos(degrees * toRadians), sine = std::sin(degrees * toRadians);
    return v * cosine + Cross(axis, v) * sine + axis * (Dot(axis, v) * (1 - cosine));
}
