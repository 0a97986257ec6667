/*
 * Places the camera of a 3-D view: pans, moves, zooms, fits and turns it back to the view's
 * display system. Most methods read the present camera, work out an eye in display or global
 * coordinates and write it back through the window setters, giving false when the camera or the
 * view's data can't be had. Changes of several properties are held together by a glCameraChange_c
 * that lives across the setters. Zooming and changing the projection end in glRecenterView, which
 * relies on glLookAtFromDistance for direction, up and depth.
 */
#include "view/mouse3d/camera_placing.h"

#include <algorithm>
#include <numbers>

#include "view/mouse3d/toleration.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"

using geometry::Dot, geometry::TransformDirection, geometry::TransformPoint;

namespace {

// Width of a pixel at depth 1. The field of view is in degrees and spans the longer side, so pi /
// 360 gives half of it in radians. With 90 degrees and 1000 x 800 pixels it is tan 45 / 500 =
// 0.002, or 10 mm at a depth of 5000. The 1 keeps a window without size from dividing by zero.
double pixelAtUnitDepth(const GlWindowRow& window, const glCamera_t& camera) {
    return std::tan(camera.fieldOfView * std::numbers::pi / 360) / (std::max({window.Width, window.Height, 1}) / 2.0);
}

std::optional<double> pixelSizeAtPointer(const GlWindowRow& window) {
    const auto camera = glGetCamera(window);
    const auto pointed = glTolerateViewPoint(window, false);
    if (!camera || !pointed) return {};
    return geometry::Distance(camera->eye, pointed->point) * pixelAtUnitDepth(window, *camera);
}

}  // namespace

bool glPanWindow(const GlWindowRow& window, double right, double up) {
    const auto camera = glGetCamera(window);
    return camera && glSetWindowEye(window, camera->eye + camera->Side() * right + camera->up * up);
}

bool glLookAtFromDistance(const GlWindowRow& window, const Vector_c& target, double distance, bool withOffset) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    if (!camera || !applGetViewDisplayTransformation(window.ViewNum, display)) return false;
    // The offset is measured along the old camera's side and up, and used below as x and y of the
    // display system. That keeps the target at its place on the screen while the view turns.
    const Vector_c offset = withOffset ? camera->eye - target : Vector_c();
    const Vector_c eye{Dot(offset, camera->Side()), Dot(offset, camera->up), distance + 10000};
    const glCameraChange_c change(window);
    return glCameraSetDirection(window, TransformDirection(display.toGlobal, {0, 0, -1})) &&
           glCameraSetUp(window, TransformDirection(display.toGlobal, {0, 1, 0})) &&
           glSetWindowEye(window, target + TransformDirection(display.toGlobal, eye));
}

bool glRecenterView(const GlWindowRow& window, bool withOffset) {
    Vector_c min, max;
    // The distance is the diagonal of the work area, but no more than the greatest clip distance.
    return applGetViewCamera(window.ViewNum, min, max) &&
           glLookAtFromDistance(window, window.Centre, std::min(geometry::Distance(min, max), glGetMaxClipDistance()), withOffset);
}

bool glSetViewProjection(const GlWindowRow& window, int projection) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    if (!camera || !applGetViewDisplayTransformation(window.ViewNum, display)) return false;
    // The cosine 0.999 allows about 2.6 degrees. It is read before the change, and only a switch
    // to perspective from an unturned view keeps the eye where it is.
    const bool isTurned = Dot(camera->direction, TransformDirection(display.toGlobal, {0, 0, -1})) < 0.999;
    const glCameraChange_c change(window);
    return glCameraSetProjection(window, projection) && ((projection == GL_PERSPECTIVE && !isTurned) || glRecenterView(window, true));
}

bool glMoveViewCamera(const GlWindowRow& window, double along, double up) {
    const auto camera = glGetCamera(window);
    return camera && glSetWindowEye(window, camera->eye + geometry::Normalised(camera->direction) * along + camera->up * up);
}

bool glZoomViewToRectangle(const GlWindowRow& window, double x1, double y1, double x2, double y2) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    if (!camera || window.Width < 1 || window.Height < 1 || !applGetViewDisplayTransformation(window.ViewNum, display)) return false;
    // In perspective there is no scale to set, so the rectangle is ignored and the whole work area
    // is fitted.
    if (camera->projection == GL_PERSPECTIVE) return glFitPerspectiveView(window);
    // Millimetres per pixel, the larger of both ratios so that the whole rectangle fits: 4000 x
    // 1000 mm in 800 x 500 pixels gives 5 and 2, hence 5. The corners may come in any order.
    const double scale = std::max(std::abs(x2 - x1) / window.Width, std::abs(y2 - y1) / window.Height);
    if (!(scale > 1e-7)) return false;
    // Only x and y come from the rectangle; the depth is kept here and set by glRecenterView.
    const Vector_c eye{(x1 + x2) / 2, (y1 + y2) / 2, TransformPoint(display.toLocal, camera->eye).z};
    const glCameraChange_c change(window);
    return glCameraSetScale(window, scale) && glSetWindowEye(window, TransformPoint(display.toGlobal, eye)) && glRecenterView(window, true);
}

// Only the eye moves. It starts at the centre of rotation and is drawn back along the display
// system's z until the corners of the work area fit into both half angles.
bool glFitPerspectiveView(const GlWindowRow& window) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    Vector_c low, high;
    if (!camera || window.Width < 1 || window.Height < 1 || !applGetViewCamera(window.ViewNum, low, high) ||
        !applGetViewDisplayTransformation(window.ViewNum, display))
        return false;
    const double ofPixel = camera->fieldOfView * std::numbers::pi / 360 / std::max(window.Width, window.Height);
    const double across = std::tan(ofPixel * window.Width), upwards = std::tan(ofPixel * window.Height);
    Vector_c eye = TransformPoint(display.toLocal, window.Centre);
    for (int i = 0; i < 8; ++i) {
        // The three bits of i choose low or high for x, y and z, which gives the eight corners.
        const Vector_c corner = TransformPoint(display.toLocal, {i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
        // The factor leaves a tenth to spare. With a tangent of 1, a corner 5000 to the side at z
        // 3000 needs the eye at 3000 + 5500 = 8500. The maximum keeps what earlier corners needed.
        eye.z = std::max(eye.z, corner.z + 1.1 * std::max(std::abs(corner.x - eye.x) / across, std::abs(corner.y - eye.y) / upwards));
    }
    return glSetWindowEye(window, TransformPoint(display.toGlobal, eye));
}

bool glSetNavigationScaleAtCursor(const GlWindowRow& window) {
    const auto size = pixelSizeAtPointer(window);
    return size && glInteractorSetDistance1(window, *size);
}

// The kit scrolls by a share of the pointer's offset, measured in these same pixels.
bool glSetPerspectiveNavigationScale(const GlWindowRow& window) { return glSetNavigationScaleAtCursor(window); }

bool glGetViewCamera(int view, Vector_c& eye, Vector_c& direction, Vector_c& up, double& size) {
    const GlWindowRow* window = glSelectWindowRow(view);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera) return false;
    eye = camera->eye;
    direction = camera->direction;
    up = camera->up;
    size = camera->projection == GL_PERSPECTIVE ? camera->fieldOfView : camera->scale;
    return true;
}

bool glSetViewCamera(int view, const Vector_c& eye, const Vector_c& direction, const Vector_c& up, double degrees, double pixelSize) {
    const GlWindowRow* window = glSelectWindowRow(view);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    // Parallel or zero vectors have a cross product of zero and would leave the camera without a
    // side direction.
    if (!camera || !(geometry::Length(geometry::Cross(direction, up)) > 0)) return false;
    std::optional<glCameraChange_c> change(*window);
    // The projection decides whether degrees or pixelSize counts; the other is ignored. A setter
    // that fails stops the rest, but what was set before it remains.
    const bool isDone =
        (camera->projection == GL_PERSPECTIVE ? glCameraSetFieldOfView(*window, degrees) : glCameraSetScale(*window, pixelSize)) &&
        glSetWindowEye(*window, eye) && glCameraSetDirection(*window, direction) && glCameraSetUp(*window, up);
    // The change has to end before the view is synchronised, which happens even when a setter has
    // failed.
    change.reset();
    glSyncViewAndNotify(view);
    return isDone;
}

int glOnViewCameraChanged(int, int glWindow) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera) return 0;
    const glCameraChange_c unheard(*window, false);
    // The orthogonal eye is fitted first, so that the grid and the axes are updated for the final
    // camera.
    if (camera->projection == GL_ORTHOGONAL) glFitOrthogonalEye(*window);
    glUpdateGridAndAxes(window->ViewNum);
    return 0;
}
