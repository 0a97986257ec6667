/*
 * Derives a round step for lengths and angles from how close the user looks, and moves points to
 * whole steps from an origin. SnapCurrentPointByZoomLevel gathers the view and origin under the
 * mouse, SnapByZoomLevel does the rounding, and findStep picks the step from a table for both
 * lengths and angles.
 */
#include "view/snapping/snap_steps.h"

#include <span>

#include "base/tools/unit_settings.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/picker.h"
#include "view/scene/kit_calls.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/direction_guides.h"

namespace {

// Rows must ascend in both limits, because the first one that holds is taken.
struct Step_s {
    double distance, pixel;  // it holds below these: from the eye in perspective, else the size of a pixel
    double step;
};
constexpr double any = INFINITY;
constexpr Step_s angles[] = {{100, 0.05, 0.5}, {300, 0.15, 1}, {1000, 1, 5}, {7500, 10, 15}, {any, any, 45}};
constexpr Step_s metric[] = {{100, 0.05, 0.1}, {300, 0.15, 1},  {500, 0.25, 5},   {1000, 1, 10},
                             {3000, 5, 50},    {7500, 10, 100}, {15000, 20, 500}, {any, any, 1000}};
constexpr Step_s imperial[] = {{200, 0.18, 1.5875}, {625, 0.25, 6.35},  {2500, 2.5, 25.4},
                               {12000, 15, 304.8},  {20000, 20, 406.4}, {any, any, 1524}};

// Without a window the size is 0, which falls into the first row and so gives the finest step.
double pixelSizeOf(int view) {
    const GlWindowRow* window = glSelectWindowRow(view);
    return window ? glGetCamera(*window).value_or(glCamera_t()).scale : 0;
}

bool findStep(std::span<const Step_s> table, const Vector_c& point, const glPickerData& data, bool isFine, double& step) {
    const bool isPerspective = data.projection == GL_PERSPECTIVE;
    if (!qzAssert(isPerspective || data.projection == GL_ORTHOGONAL, "!\"Unknown projection type when getting snap step.\"")) return false;
    // Fine mode acts as if the eye were nearer: at distance 900 the metric step is 10, but 900 *
    // 0.3 = 270 gives 1.
    const double measure =
        (isPerspective ? geometry::Distance(data.point, geometry::ToGlobal(point)) : pixelSizeOf(data.view)) * (isFine ? 0.3 : 1);
    const auto holds = [&](const Step_s& row) { return measure < (isPerspective ? row.distance : row.pixel); };
    // The last row is left out of the search, so it is what remains when no other holds and the
    // result can always be read.
    step = std::find_if(table.begin(), table.end() - 1, holds)->step;
    return true;
}

}  // namespace

bool GetSnapLengthStep(const Vector_c& point, const glPickerData& data, bool isFine, double& step) {
    constexpr int length = 10;
    // The explicit span is needed because the two tables differ in length and so in type.
    return findStep(untGetUnitSettings().IsImperialOutput(length) ? std::span<const Step_s>(imperial) : metric, point, data, isFine, step);
}

bool GetSnapAngleStep(const Vector_c& point, const glPickerData& data, bool isFine, double& step) {
    return findStep(angles, point, data, isFine, step);
}

bool SnapByZoomLevel(Vector_c& point, const Vector_c& origin, const glPickerData& data, double& step) {
    const double length = geometry::Distance(point, origin);
    // The step is asked for first, so the caller gets it even when the point is too close to the
    // origin to have a direction.
    if (!GetSnapLengthStep(point, data, false, step) || length < 0.01) return false;
    // Scales along the direction from the origin: length 1234 with step 50 becomes 25 * 50 = 1250.
    // Below half a step the point lands on the origin.
    point = origin + (point - origin) * (std::floor(length / step + 0.5) * step / length);
    return true;
}

bool SnapCurrentPointByZoomLevel(Vector_c& point) {
    const GlWindowRow* window = glSelectWindowRow(glGetViewUnderMouse());
    const auto data = window ? glBuildPickerData(*window) : std::nullopt;
    const auto origin = glGetCursorOrigin();
    double step;
    // The cursor origin is global and has to be brought into the system of the point; without a
    // window, data or origin the point stays as it was.
    return data && origin && SnapByZoomLevel(point, geometry::ToLocal(*origin), *data, step);
}
