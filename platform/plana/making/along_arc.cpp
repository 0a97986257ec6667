/*
 * Works out where a curved part has a face, its axis or a crossing with the plane of a view.
 * radiusOfFace and axisAt go by the middle line as a row of points, read while a SystemScope is
 * set; cutOfArc calculates on the arc itself and transforms it into the view. For a straight part
 * radiusOfFace gives back its input and the other two give nothing.
 */
#include "plana/making/along_arc.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "corpa/objects/profile_data.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/view_map.h"

namespace drawings {

double radiusOfFace(int part, double near) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> axis = isAlongArc(part) ? model::objects::MiddleLineOf(part) : std::vector<Vector_c>();
    solids::Arc_s arc;
    if (axis.size() < 3 || !solids::ArcThrough(axis.front(), axis[axis.size() / 2], axis.back(), arc)) return near;
    const model::ProfileSize_s& size = model::GetProfileSize(drawings::model().Get<db_part_s>(part)->profile);
    const double away = std::abs(near - arc.radius);
    const std::array halves{0.0, size.height / 2, size.width / 2};
    // Snaps to the axis, half the height or half the width, and copysign keeps the side. At a
    // radius of 5000, with a profile 200 high and 100 wide, 4902 is 98 away and becomes 4900.
    const double half = *std::ranges::min_element(halves, {}, [away](double one) { return std::abs(one - away); });
    return arc.radius + std::copysign(half, near - arc.radius);
}

std::optional<Vector_c> axisAt(int part, const drCoordinateSystem_s& system, const Vector_c& place, double Vector_c::*free) {
    const geometry::SystemScope scope(systemOf(system));
    const std::vector<Vector_c> axis = isAlongArc(part) ? model::objects::MiddleLineOf(part) : std::vector<Vector_c>();
    std::optional<Vector_c> nearest;
    double least = HUGE_VAL;
    for (size_t i = 1; i < axis.size(); ++i) {
        Vector_c way = axis[i] - axis[i - 1], to = place - axis[i - 1];
        way.*free = to.*free = 0;
        // A piece that runs straight along `free` has no length left here: its middle is taken,
        // which avoids a division by zero.
        const double length = geometry::Dot(way, way), share = length > 0 ? std::clamp(geometry::Dot(to, way) / length, 0.0, 1.0) : 0.5;
        if (const double away = geometry::Distance(to, way * share); away < least) {
            least = away;
            nearest = axis[i - 1] + (axis[i] - axis[i - 1]) * share;
        }
    }
    return nearest;
}

std::optional<Vector_c> cutOfArc(int part, const drCoordinateSystem_s& view) {
    const auto* record = model().Get<db_part_s>(part);
    const std::optional<solids::Arc_s> arc = record ? model::objects::ArcOf(*record) : std::nullopt;
    if (!arc || arc->radius <= 0) return {};
    const geoTransformation_t system = systemOf(view);
    const Vector_c centre = geometry::TransformPoint(system.toLocal, arc->middle - arc->out * arc->radius),
                   out = geometry::TransformDirection(system.toLocal, arc->out) * arc->radius,
                   along = geometry::TransformDirection(system.toLocal, arc->along) * arc->radius;
    const double reach = std::hypot(out.z, along.z), lean = std::atan2(along.z, out.z);
    // Leaves out arcs that lie flat in the view or don't reach its plane, and keeps the ratio for
    // acos within 1.
    if (reach < 1 || std::abs(centre.z) > reach) return {};
    std::optional<double> turn;  // from its middle: the smaller one where the plane crosses it twice
    for (const double side : {-1.0, 1.0}) {
        // The height at an angle t is centre.z + reach * cos(t - lean). With centre.z -500, reach
        // 1000 and lean 90° it is zero at 30° and 150°; 30° is taken if the arc extends that far.
        const double at = std::remainder(lean + side * std::acos(-centre.z / reach), 2 * std::numbers::pi);
        if (std::abs(at) <= arc->half / arc->radius && (!turn || std::abs(at) < std::abs(*turn))) turn = at;
    }
    return turn ? std::optional(centre + out * std::cos(*turn) + along * std::sin(*turn)) : std::nullopt;
}

}  // namespace drawings
