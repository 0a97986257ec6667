#include "view/mouse3d/camera_placing.h"

#include <algorithm>

#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"

using geometry::Dot, geometry::TransformDirection;

bool glPanWindow(const GlWindowRow& window, double right, double up) {
    const auto camera = glGetCamera(window);
    return camera && glSetWindowEye(window, camera->eye + camera->Side() * right + camera->up * up);
}

bool glLookAtFromDistance(const GlWindowRow& window, const Vector_c& target, double distance, bool withOffset) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    if (!camera || !applGetViewDisplayTransformation(window.ViewNum, display)) return false;
    const Vector_c offset = withOffset ? camera->eye - target : Vector_c();
    const Vector_c eye{Dot(offset, camera->Side()), Dot(offset, camera->up), distance + 10000};
    const glCameraChange_c change(window);
    return glCameraSetDirection(window, TransformDirection(display.toGlobal, {0, 0, -1})) &&
           glCameraSetUp(window, TransformDirection(display.toGlobal, {0, 1, 0})) &&
           glSetWindowEye(window, target + TransformDirection(display.toGlobal, eye));
}

bool glRecenterView(const GlWindowRow& window, bool withOffset) {
    Vector_c min, max;
    return applGetViewCamera(window.ViewNum, min, max) &&
           glLookAtFromDistance(window, window.Centre, std::min(geometry::Distance(min, max), glGetMaxClipDistance()), withOffset);
}

bool glSetViewProjection(const GlWindowRow& window, int projection) {
    const auto camera = glGetCamera(window);
    geoTransformation_t display;
    if (!camera || !applGetViewDisplayTransformation(window.ViewNum, display)) return false;
    const bool isTurned = Dot(camera->direction, TransformDirection(display.toGlobal, {0, 0, -1})) < 0.999;
    const glCameraChange_c change(window);
    return glCameraSetProjection(window, projection) && ((projection == GL_PERSPECTIVE && !isTurned) || glRecenterView(window, true));
}

int glOnViewCameraChanged(int, int glWindow) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    const auto camera = window ? glGetCamera(*window) : std::nullopt;
    if (!camera) return 0;
    const glCameraChange_c unheard(*window, false);
    if (camera->projection == GL_ORTHOGONAL) glFitOrthogonalEye(*window);
    glUpdateGridAndAxes(window->ViewNum);
    return 0;
}
