// The axes of a view, and how it is turned.

#include "plana/making/views/axes.h"

#include <cmath>
#include <numbers>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Cross;
using geometry::Normalised;

namespace drawings {

// Builds and turns the systems in which views lie. A system is three points, the origin and one
// along x and y each, so systemWith adds the directions to the origin and axesOf turns them back
// into three axes. The other functions work on those axes and build a new system from them.
drCoordinateSystem_s systemWith(const Vector_c& origin, const Vector_c& x, const Vector_c& y) { return {origin, origin + x, origin + y}; }

// Column i of the matrix to global coordinates is where axis i of the system points.
Axes_s axesOf(const drCoordinateSystem_s& s) {
    const geoTransformation_t t = systemOf(s);
    const auto column = [&t](int i) { return Vector_c{t.toGlobal.r[0][i], t.toGlobal.r[1][i], t.toGlobal.r[2][i]}; };
    return {column(0), column(1), column(2)};
}

// Turns `a` towards `b`; both must be square to each other and of equal length. At 90 degrees `a`
// becomes `b` and `b` becomes the old `a` reversed, hence the copy.
void turn(Vector_c& a, Vector_c& b, double degrees) {
    const double c = std::cos(degrees * std::numbers::pi / 180), s = std::sin(degrees * std::numbers::pi / 180);
    const Vector_c before = a;
    a = a * c + b * s;
    b = b * c - before * s;
}

// The angles replace the stored ones rather than add to them. The old turns are undone in reverse
// order, x before y, since turns about different axes can't be swapped.
void turnView(drView_s& view, double aboutX, double aboutY) {
    auto [x, y, z] = axesOf(view.system);
    turn(y, z, -view.turn_x);
    turn(z, x, -view.turn_y);
    turn(z, x, aboutY);
    turn(y, z, aboutX);
    view.turn_x = aboutX;
    view.turn_y = aboutY;
    view.system = view.display_system = systemWith(view.system.origin, x, y);
}

bool isSeenFromAbove(int object, const drCoordinateSystem_s& system) {
    return axesOf(system).z.z > 0.9 && state().modelLibrary->IsConcrete(mainPartOf(object));
}

// The third axis, x cross y, points at the viewer: for GR_V_UP, x and -z give the front's y, so
// one looks down on it.
drCoordinateSystem_s systemOfView(const drCoordinateSystem_s& front, int viewType) {
    const auto [x, y, z] = axesOf(front);
    switch (viewType) {
        case GR_V_UP: return systemWith(front.origin, x, -z);
        case GR_V_DOWN: return systemWith(front.origin, x, z);
        case GR_V_BACK: return systemWith(front.origin, x, -y);
        case GR_V_LEFT:
        case GR_V_SIDE: return systemWith(front.origin, z, y);
        case GR_V_RIGHT:
        case GR_V_SECTION:
        case GR_V_MIDDLE_SECTION: return systemWith(front.origin, -z, y);
        case GR_V_3D: {
            const Vector_c toward = Normalised(z * 1.2 - x + y * 0.8);
            const Vector_c across = Normalised(Cross(y, toward));
            return systemWith(front.origin, across, Cross(toward, across));
        }
        default: return front;
    }
}

}  // namespace drawings
