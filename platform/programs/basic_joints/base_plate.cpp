// Base plate: the column ends on a plate whose underside is level with the picked point, with anchor bolts around its section.

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

// From the column's axis to the middle of the plate, by the place in the section and the offsets that the dialog tells.
Vector_c besideAxis(Workshop_c& shop, const Section_s& section, const Vector_c& foot, const Vector_c& up, const Vector_c& left) {
    constexpr double asPicked = 2;
    const auto along = [&](const char* place, const char* offset, const Vector_c& way, double size) {
        const double at = shop.Ordered(place);
        return way * ((at >= asPicked ? Dot(shop.order.point - foot, way) : at * size / 2) + shop.Ordered(offset));
    };
    return along("vertical_position", "vertical_offset", up, section.height) +
           along("horizontal_position", "horizontal_offset", left, section.width);
}

}  // namespace

void MakeBasePlate(Workshop_c& shop) {
    const double thickness = shop.Usual(20, 0.75), overhang = shop.Usual(100, 4), edgeDistance = shop.Usual(50, 2);
    const int column = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> line = shop.system.CenterLine(column);
    if (line.size() < 2) throw Refused_s();
    const bool atStart = Distance(line.front(), shop.order.point) <= Distance(line.back(), shop.order.point);
    const Vector_c foot = atStart ? line.front() : line.back(), axis = Normalised(line[atStart ? 1 : line.size() - 2] - foot);

    constexpr double farthest = 1000;
    const Vector_c off = shop.order.point - foot, aside = off - axis * Dot(off, axis);
    if (shop.HasNewValues(ByEdgesAndNuts) && Length(aside) > farthest) throw Refused_s{"point_is_elsewhere", shop.Told(Length(aside))};

    const Section_s section = shop.SectionAt(column, foot, axis);
    const Vector_c up = Normalised(section.up - axis * Dot(section.up, axis));
    const Vector_c middle =
        foot + axis * Dot(shop.order.point - foot, axis) + besideAxis(shop, section, foot, up, Cross(up, atStart ? axis : -axis));
    const Plate_s plate = shop.AsOrdered(
        {column, middle, axis, up, thickness, shop.RoundedUp(section.width) + 2 * overhang, shop.RoundedUp(section.height) + 2 * overhang});
    const int id = shop.MakePlate(plate, "BASE PLATE");
    shop.MakeBolts(plate, {plate.height - 2 * edgeDistance, plate.width - 2 * edgeDistance}, {id},
                   {shop.UsualAnchors(), shop.Usual(350, 14), Workshop_c::washerUnderHead | Workshop_c::washerAndNut, true});
}
