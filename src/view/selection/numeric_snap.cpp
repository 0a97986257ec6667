/*
 * Bends a picked point to the numbers, locks and right angles of the snap dialog, then writes the
 * resulting numbers back. The point is taken into the snap system, moved by Snap_c::Apply, read
 * off by Show and returned to local or global coordinates. Apply may release an angle lock that
 * can't be met, so Show and the write to the dialog have to follow it. The base of a pick is kept
 * in values.origin, from which showAgain works out the other form of the same position.
 */
#include "view/selection/numeric_snap.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

#include "corpa/model/model.h"
#include "dialogs/frame/numeric_snap.h"
#include "fenestra/workareas.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/selection/pick_state.h"
#include "view/table/application_window.h"

namespace {

using Values_t = dia_snap_numeric_values_t;

constexpr double toRadians = std::numbers::pi / 180;
constexpr double angleTolerance = 0.1, tooShort = 0.01;

double tangent(double degrees) { return std::tan(degrees * toRadians); }
double angleOf(double x, double y) { return std::atan2(y, x) / toRadians; }
// 270 becomes -90: 450 leaves 90 after 360, less 180.
double normalised(double degrees) { return std::fmod(degrees + 180, 360) - 180; }
bool isUpright(double degrees) { return std::abs(std::abs(degrees) - 90) < angleTolerance; }
bool isLevel(double degrees) { return std::abs(degrees) < angleTolerance || std::abs(std::abs(degrees) - 180) < angleTolerance; }

// Rounds the size and then restores the sign: 70 is one step and 25 over, more than 22.5, so it
// gives 90, and -70 gives -90. Exactly 22.5 goes down to 0.
double nearestOrtho(double degrees) {
    constexpr double step = 45;
    const double size = std::abs(degrees);
    const double steps = std::floor(size / step) + (std::fmod(size, step) > step / 2 ? 1 : 0);
    return degrees < -0.01 ? -steps * step : steps * step;
}

// Moves a point to where locks and right angles want it. Locked values count from the base while they are relative, else from the origin.
class Snap_c {
public:
    // values and point are references, so Apply changes the caller's own, while base is a copy.
    Snap_c(Values_t& values, const Vector_c& base, Vector_c& point, bool isModelView)
        : values(values), base(base), from(values.lock_relative ? base : Vector_c()), point(point), isModelView(isModelView) {}

    template <class IsNearOrtho>
    void Apply(bool hasPrevious, IsNearOrtho isNearOrtho) {
        // Coordinates come first, as the angle below is measured from the point they leave.
        if (values.lock_x) point.x = from.x + values.x;
        if (values.lock_y) point.y = from.y + values.y;
        if (values.lock_z && isModelView) point.z = from.z + values.z;
        if (values.lock_x && values.lock_y && values.lock_z) return;

        const double angle = angleOf(point.x - base.x, point.y - base.y);
        std::optional<double> wanted;
        // A locked angle goes before the right angles, which need a previous pick to turn about.
        if (values.lock_xy_angle)
            wanted = values.xy_angle;
        else if (hasPrevious && (values.lock_ortho || (values.lock_semi_ortho && isNearOrtho())))
            wanted = nearestOrtho(angle);
        const bool isRising = values.lock_xz_angle && isModelView;
        // Turning precedes rising, since Rise starts from the distance in the plane that the turn
        // leaves. Both deal with lock_r themselves, so Stretch is for a distance without a
        // direction.
        if (wanted) TurnInPlane(normalised(*wanted), angle);
        if (isRising) Rise(normalised(values.xz_angle));
        if (!wanted && !isRising && values.lock_r) Stretch();
    }

    void Show(bool isForced = false) {  // what isn't locked follows the point
        // Angles count from the base, coordinates and distance from where the locks count. The two
        // differ when right angles need a base but lock_relative is off.
        const Vector_c way = point - base, shown = point - from;
        const double angle = angleOf(way.x, way.y), rise = angleOf(std::hypot(way.x, way.y), way.z);
        const bool isBackwards = (values.lock_xy_angle && std::abs(values.xy_angle - angle) > 180) !=
                                 (values.lock_xz_angle && std::abs(values.xz_angle - rise) > 180);
        const auto show = [&](int32_t isLocked, double& value, double now) { value = isLocked && !isForced ? value : now; };
        show(values.lock_x, values.x, shown.x);
        show(values.lock_y, values.y, shown.y);
        show(values.lock_z, values.z, shown.z);
        show(values.lock_r, values.r, geometry::Length(shown) * (isBackwards ? -1 : 1));
        show(values.lock_xy_angle, values.xy_angle, angle);
        show(values.lock_xz_angle, values.xz_angle, rise);
    }

private:
    void TurnInPlane(double angle, double before) {
        const double x = point.x - base.x, y = point.y - base.y;
        if (values.lock_r) {
            // Puts the point at the height of the base: r 1000 at 45 degrees lands 707.1 along x
            // and y. A locked rise is added by Rise afterwards.
            point = base + values.r * Vector_c{std::cos(angle * toRadians), std::sin(angle * toRadians), 0};
        } else if (values.lock_x) {
            // x holds and y goes to the line: 100 along x at 30 degrees gives y 57.7. An upright
            // line has no usable tangent, so the angle lock yields to x.
            isUpright(angle) ? values.lock_xy_angle = 0 : point.y = base.y + tangent(angle) * x;
        } else if (values.lock_y) {
            // On a level line the tangent is nearly 0 and can't divide, so here too the angle lock
            // yields.
            isLevel(angle) ? values.lock_xy_angle = 0 : point.x = base.x + y / tangent(angle);
        } else {
            // Keeps the longer coordinate and moves the other: (30, 100) turned to 90 keeps y and
            // x falls to 0, (100, 80) turned to 45 keeps x and y grows to 100. Upright has to keep
            // y and level has to keep x, as the other formula fails there.
            const bool isSteep = std::abs(before) > 45.01 && std::abs(before) < 134.99;
            if (isUpright(angle) || (isSteep && !isLevel(angle)))
                point.x = base.x + y / tangent(angle);
            else
                point.y = base.y + tangent(angle) * x;
        }
    }

    void Rise(double angle) {
        const Vector_c way = point - base;
        const double inPlane = std::hypot(way.x, way.y);
        if (values.lock_r) {
            // A way of (300, 400) at 45 degrees climbs 500, is 707.1 long and is then scaled to r.
            // Directly over the base there is no way to climb along, and the point falls to the
            // base.
            const Vector_c direction{way.x, way.y, tangent(angle) * inPlane};
            const double length = geometry::Length(direction);
            point = length < tooShort ? base : base + direction * (values.r / length);
        } else if (values.lock_z && !values.lock_x && !values.lock_y) {
            if (isLevel(angle)) {
                values.lock_xz_angle = 0;
                return;
            }
            // The height holds and the distance gives: a climb of 100 at 30 degrees needs 173.2 in
            // the plane. Directly over the base it runs along x.
            const double distance = way.z / tangent(angle);
            const bool hasDirection = inPlane >= tooShort;
            point.x = base.x + distance * (hasDirection ? way.x / inPlane : 1);
            point.y = base.y + distance * (hasDirection ? way.y / inPlane : 0);
        } else if (isUpright(angle)) {
            values.lock_xz_angle = 0;
        } else {
            const double rise = tangent(angle) * inPlane;
            // Below the base the slope is taken downwards: 200 in the plane at 45 degrees ends 200
            // under it.
            point.z = base.z + (way.z < -0.01 ? -rise : rise);
        }
    }

    // To the locked distance, through the coordinates that are free.
    void Stretch() {
        const Vector_c way = point - from;
        const bool isFree[] = {!values.lock_x, !values.lock_y, !values.lock_z && isModelView};
        const double now[] = {way.x, way.y, way.z}, locked[] = {values.x, values.y, values.z};
        // What the locked coordinates leave of r is shared by the proportions of the free ones: r
        // 500 with x locked at 300 leaves 400, and free values of 3 and 4 become 240 and 320. In a
        // drawing z counts as locked.
        double rest = values.r * values.r, length = 0;
        for (int i = 0; i < 3; ++i) isFree[i] ? length = std::hypot(length, now[i]) : rest -= locked[i] * locked[i];
        // abs keeps the root from NaN when the locked values alone exceed r.
        rest = std::sqrt(std::abs(rest));
        double* const moved[] = {&point.x, &point.y, &point.z};
        const double start[] = {from.x, from.y, from.z};
        // Free coordinates near zero have no proportions, so the first free axis takes the whole
        // rest.
        const auto first = std::ranges::find(isFree, true) - isFree;
        for (int i = 0; i < 3; ++i)
            if (isFree[i]) *moved[i] = start[i] + rest * (length < tooShort ? i == first : now[i] / length);
    }

    Values_t& values;
    const Vector_c base, from;
    Vector_c& point;
    const bool isModelView;
};

// The way from the base is within the pick tolerance of a multiple of 45 degrees.
bool isNearOrtho(int view, Vector_c base, Vector_c point, bool isModelView) {
    if (!isModelView) {
        drawings::Drawings_i& drawing = *drawings::Drawings_i::Get();
        for (Vector_c* p : {&base, &point}) *p = drawing.GroupToSheet(drawing.ProjectPoint(*p));
    }
    const std::string workarea = view > 0 ? applGetViewFirstWindowName(view) : "";
    const char* name = workarea.empty() ? dau_getactiveworkareaname() : workarea.c_str();
    // The small addition lets a point exactly on a line pass even at a tolerance of zero.
    const double tolerance = selt_get_pick_tolerance() * selt_get_workarea_pixel_size(name) + 0.0001;
    // Distances to the four lines through the base: (100, 97) is 3 / 1.414 = 2.1 from the
    // diagonal.
    const Vector_c way = point - base;
    return std::min({std::abs(way.x), std::abs(way.y), std::abs(way.x - way.y) / std::numbers::sqrt2,
                     std::abs(way.x + way.y) / std::numbers::sqrt2}) < tolerance;
}

// Where the user's coordinate system of the view counts from, when there is one: from local coordinates and back.
class SnapSystem_c {
public:
    SnapSystem_c() { isActive = model::Model_i::Get()->ToSnapSystem(axes); }
    // axes[0] is the origin and the others are ends of axes, hence the differences: with axes[0]
    // at (10, 0, 0) and axes[1] at (11, 0, 0), x 5 gives 15.
    Vector_c To(const Vector_c& p) const {
        return isActive ? axes[0] + (axes[1] - axes[0]) * p.x + (axes[2] - axes[0]) * p.y + (axes[3] - axes[0]) * p.z : p;
    }
    // Undoes To as long as the axes are perpendicular and of unit length.
    Vector_c From(const Vector_c& p) const {
        const auto along = [&](int axis) { return geometry::Dot(p - axes[0], axes[axis] - axes[0]); };
        return isActive ? Vector_c{along(1), along(2), along(3)} : p;
    }

private:
    Vector_c axes[4] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    bool isActive;
};

void showAgain(bool isRelative) {
    Values_t values;
    if (!diaNumericSnapGetValues(&values)) return;
    Vector_c point{values.x, values.y, values.z};
    // Going absolute adds the old base and clears it: base 100 and shown 50 give 150. Going
    // relative, Snap_c takes the base off.
    if (!isRelative) point += std::exchange(values.origin, {});
    values.lock_relative = isRelative;
    // Forced, because locked numbers change too when their zero point moves.
    Snap_c(values, values.origin, point, true).Show(true);
    diaNumericSnapSetValues(diaSnapAll, &values);
}

}  // namespace

bool selt_apply_numeric_snap(int view, const Vector_c* previous, Vector_c& point, bool isModelView, bool isLocal) {
    Values_t values;
    if (!diaNumericSnapGetValues(&values)) return false;
    const SnapSystem_c system;
    const auto toSnap = [&](const Vector_c& p) { return system.To(isLocal ? p : geometry::ToLocal(p)); };
    const bool hasBase = previous && (values.lock_relative || values.lock_ortho || values.lock_semi_ortho);
    const Vector_c base = hasBase ? toSnap(*previous) : Vector_c();
    Vector_c at = toSnap(point);

    Snap_c snap(values, base, at, isModelView);
    // The test sees the point by reference, with the coordinate locks already applied.
    snap.Apply(hasBase, [&] { return isNearOrtho(view, base, at, isModelView); });
    snap.Show();
    values.origin = base;
    diaNumericSnapSetValues(diaSnapAll & ~diaSnapOrtho, &values);
    const Vector_c local = system.From(at);
    point = isLocal ? local : geometry::ToGlobal(local);
    return true;
}

// In a drawing the locks of z and of the rise stay, as Apply doesn't act on them there.
bool selt_release_numeric_locks(bool isModelView) {
    Values_t values;
    if (!diaNumericSnapGetValues(&values)) return false;
    values.lock_x = values.lock_y = values.lock_r = values.lock_xy_angle = 0;
    if (isModelView) values.lock_z = values.lock_xz_angle = 0;
    return diaNumericSnapSetValues(diaSnapLocks, &values);
}

void selt_numeric_relative_on() { showAgain(true); }
void selt_numeric_relative_off() { showAgain(false); }
