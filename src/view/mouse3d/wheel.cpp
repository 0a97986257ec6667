/*
 * Turns the mouse wheel into camera movement, tilting or a change of the hierarchic level,
 * depending on the interaction state and on Shift. In perspective the eye moves along the line to
 * the tolerated point, in steps that depend on the distance left and on how fast the wheel turns.
 * Other projections use the zoom of the work area.
 */
#include "view/mouse3d/wheel.h"

#include <algorithm>
#include <numbers>

#include "fundora/date.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_events.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/view_switches.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/world/work_area_zoom.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

double glWheelSpeedFactor() {
    static glWheelSpeed_c speed(tools::current_time_ms());
    return speed.Factor(tools::current_time_ms());
}

void approach(const GlWindowRow& window, Vector_c eye, int steps) {
    Vector_c low, high;
    const auto target = glTolerateViewPoint(window, false);
    if (!target || !applGetViewCamera(window.ViewNum, low, high)) return;
    const Vector_c way = Normalised(target->point - eye) * glWheelSpeedFactor();
    const double longest = std::max({std::abs(high.x - low.x) / 5, std::abs(high.y - low.y) / 5, 1000.0}), sign = steps > 0 ? 1 : -1;
    double left = Length(target->point - eye), step = glGetNearDistanceMark();
    for (int i = 0; i < std::abs(steps); ++i) {
        // A step is at most a fifth of the way left and 1.3 times the step before, but at least
        // 30. With 10000 left, a last step of 1000 and longest 2000 it is 1300, then 1690.
        step = std::max(std::min({left / 5, 1.3 * std::min(step, longest), longest}), 30.0);
        eye += way * (sign * step);
        left -= sign * step;
    }
    glCameraSetEye(window, eye);
    // Kept so that the next turn of the wheel grows from this step instead of starting over.
    glSetNearDistanceMark(step);
}

}  // namespace

double glWheelSpeed_c::Factor(int64_t now) {
    int64_t span = now - times[2];
    // The span normally covers the last three intervals. After a pause it takes the last two,
    // scaled to three, so that one old event doesn't slow the wheel down.
    if (span > 1000) span = (now - times[1]) * 3 / 2;
    times = {now, times[0], times[1]};
    // Events 200 ms apart give a span of 600 and a factor of 0.67; the result stays between 0.4
    // and 1.5.
    return span < 300 ? 1.5 : std::max(400.0 / double(span), 0.4);
}

bool glWheelMoveCamera(const GlWindowRow& window, int steps) {
    if (glIsAreaSelectionActive()) glCancelAreaSelection();
    const int view = window.ViewNum;
    const auto camera = glGetCamera(window);
    if (!camera || !steps) return false;
    if (camera->projection == GL_PERSPECTIVE) {
        approach(window, camera->eye, steps);
    } else {
        const std::string workarea = applGetViewFirstWindowName(view);
        const waPoint_t pointer{{}, workarea.c_str()};
        waZoomWheel(steps * 120, &pointer);
    }
    glSyncViewAndNotify(view);
    return camera->projection == GL_PERSPECTIVE;
}

bool glWheelTiltCamera(const GlWindowRow& window, int steps) {
    const auto camera = glGetCamera(window);
    if (!camera) return false;
    const Vector_c axis = camera->Side();
    Vector_c direction = glRotateVectorAboutAxis(camera->direction, axis, steps * 2),
             up = glRotateVectorAboutAxis(camera->up, axis, steps * 2);
    // Within 1.5 degrees of the horizon the view becomes level. A step turns by 2 degrees, so the
    // next one gets away from it again.
    if (const Vector_c level = Normalised({direction.x, direction.y, 0}); Dot(level, direction) > std::cos(1.5 * std::numbers::pi / 180)) {
        direction = level;
        up = {0, 0, 1};
    } else if (up.z < 0) {  // never past the vertical
        // Up is laid flat and the direction rebuilt from it and the axis, which keeps the two
        // perpendicular.
        up = Normalised({up.x, up.y, 0});
        direction = Cross(up, axis);
    }
    const glCameraChange_c change(window);
    return glCameraSetDirection(window, direction) && glCameraSetUp(window, up);
}

int glMouseWheelCB(int, int glWindow, int, int steps) {
    const GlWindowRow* window = glSelectWindowRowByGlWindow(glWindow);
    if (!window) return 0;
    if (glGetInteractionState() == GL_STATE_FLYING) {
        glWheelTiltCamera(*window, steps);
        return 0;
    }
    if (!glIsShiftHeld()) {
        glWheelMoveCamera(*window, steps);
        return 0;
    }
    sel_change_hierarchic_level(steps);
    // The level has changed under a resting pointer, so a hover event is posted to bring the
    // highlight up to date.
    if (sel_rollover_highlight_active()) glPostHoverEvent(*window);
    return 0;
}
