#include "exchange/api/member_axis.h"

#include <cmath>
#include <numbers>

#include "corpa/objects/place.h"
#include "geometry/vector_math.h"

using geometry::Dot;

Vector_c qzMemberAxis_s::Offset() const { return y * offsetY + z * offsetZ; }
Vector_c qzMemberAxis_s::ToMiddle() const { return y * ((1 - row) * height / 2) + z * ((1 - column) * width / 2); }

bool qzFindMemberAxis(const db_part_s& part, qzMemberAxis_s& axis) {
    db_part_s straight = part;
    if (part.contour.size() > 2) straight.contour = {part.contour.front(), part.contour.back()};
    model::objects::PartAxes_s axes;
    if (model::objects::isPlate(part) || !model::objects::PlacePart(straight, axes)) return false;
    const auto& [start, end, x, y, z] = axes.frame;
    axis.x = x, axis.y = y, axis.z = z, axis.height = axes.height, axis.width = axes.width;

    // The plane's directions, which its position codes and offsets mean
    const db_place_s& place = part.place;
    const double angle = (place.rotation * 90 + place.rotationOffset) * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    const Vector_c left = y * c - z * s, outward = y * s + z * c;
    const auto inPlane = [&](const std::array<double, 3>& d) { return x * d[0] + left * d[1] + outward * d[2]; };
    axis.startOffset = inPlane(place.d1), axis.endOffset = inPlane(place.d2);

    // A turned section has no such point on the line: then its middle runs beside it.
    if (std::abs(c * s) < 1e-9) {
        const auto side = [](int code) { return code == 1 ? 1 : code == 2 ? -1 : 0; };
        const Vector_c toMiddle = left * side(place.plane) + outward * side(place.depth);
        axis.row = 1 - int(std::lround(Dot(toMiddle, y))), axis.column = 1 - int(std::lround(Dot(toMiddle, z)));
    }
    axis.start = start - axis.ToMiddle(), axis.end = end - axis.ToMiddle();
    const Vector_c offset = axis.start - axes.a - axis.startOffset;
    axis.offsetY = Dot(offset, y), axis.offsetZ = Dot(offset, z);
    return true;
}
