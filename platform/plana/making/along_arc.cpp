#include "plana/making/along_arc.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "corpa/objects/profile_data.h"
#include "geometry/current_system.h"

namespace drawings {

double radiusOfFace(int part, double near) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> axis = isAlongArc(part) ? model::objects::MiddleLineOf(part) : std::vector<Vector_c>();
    solids::Arc_s arc;
    if (axis.size() < 3 || !solids::ArcThrough(axis.front(), axis[axis.size() / 2], axis.back(), arc)) return near;
    const model::ProfileSize_s& size = model::GetProfileSize(drawings::model().Get<db_part_s>(part)->profile);
    const double away = std::abs(near - arc.radius);
    const std::array halves{0.0, size.height / 2, size.width / 2};
    const double half = *std::ranges::min_element(halves, {}, [away](double one) { return std::abs(one - away); });
    return arc.radius + std::copysign(half, near - arc.radius);
}

}  // namespace drawings
