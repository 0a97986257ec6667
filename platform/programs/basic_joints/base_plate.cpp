// Base plate: the column ends on a plate through the picked point, with anchor bolts around its section. It lies level on a foundation,
// or upright against a wall, even if the member leans. A strut stands on the floor with its lower end, however flat it is.
// A girder that lies on concrete gets a level plate under its flange.

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

// The side of the concrete that the member meets, towards it
Vector_c facing(Workshop_c& shop, const Vector_c& axis) {
    constexpr double half = 0.7071, nearlyLevel = 0.17;  // the way up
    const Vector_c upwards = shop.Upwards();
    const double rise = Dot(axis, upwards);
    if (!shop.HasNewValues(LevelFeet)) return axis;
    const bool isOnFloor = rise > nearlyLevel && shop.HasNewValues(FeetOfStruts);
    return !isOnFloor && std::abs(rise) < half ? Normalised(axis - upwards * rise) : upwards * std::copysign(1, rise);
}

// From where the column's axis meets the plate to the plate's middle, by the place in the section and the offsets that the dialog tells.
Vector_c besideAxis(Workshop_c& shop, const Vector_c& toPoint, const Plate_s& cut, const Vector_c& left) {
    constexpr double asPicked = 2;
    const auto along = [&](const char* place, const char* offset, const Vector_c& way, double size) {
        const double at = shop.Ordered(place);
        return way * ((at >= asPicked ? Dot(toPoint, way) : at * size / 2) + shop.Ordered(offset));
    };
    return along("vertical_position", "vertical_offset", cut.up, cut.height) +
           along("horizontal_position", "horizontal_offset", left, cut.width);
}

// As those of a railing: the plates of columns would stand over the edge of a balcony.
bool isSlender(Workshop_c& shop, const Section_s& section) {
    return shop.HasNewValues(SmallFeet) && std::max(section.height, section.width) <= shop.Usual(60, 2.5);
}

// Nuts of large anchors need more room, on both sides.
double edgeOfAnchors(Workshop_c& shop, bool isSmall) {
    const double usual = isSmall ? shop.Usual(25, 1) : shop.Usual(50, 2), step = shop.Usual(isSmall ? 5 : 10, 0.5),
                 needed = 1.25 * shop.BoltSize(isSmall ? shop.Usual(12, 0.625) : shop.Usual(20, 0.75)) + shop.Usual(3, 0.125);
    return shop.HasNewValues(ByTheTables) ? std::max(usual, std::ceil(needed / step - 0.01) * step) : usual;
}

// How far the plate of a girder stands above the wall. Its anchors are beside the flanges, so it can end lower by as much as it is higher.
double aboveWall(Workshop_c& shop, const Plate_s& plate, const Vector_c& end, double overhang) {
    constexpr double upright = 0.999;
    const Vector_c up = plate.up * std::copysign(1, Dot(plate.up, shop.Upwards()));
    const std::optional<double> above = shop.HasNewValues(BelowTheTop) ? shop.Given("__above") : std::nullopt;
    if (!above || Dot(up, shop.Upwards()) < upright) return 0;
    return std::clamp(Dot(plate.centre - end, up) + plate.height / 2 - *above, 0.0, overhang);
}

double usualAnchorLength(Workshop_c& shop, bool isSmall) {
    const double usual = isSmall ? shop.Usual(120, 5) : shop.Usual(350, 14), cover = shop.Usual(50, 2), step = shop.Usual(10, 0.5);
    const std::optional<double> depth = shop.HasNewValues(WithinConcrete) ? shop.Given("__concrete") : std::nullopt;
    return depth ? std::clamp(shop.AtMost(*depth - cover, step), cover, usual) : usual;
}

// Rods have whole lengths: where the next one would stand out of the far side of the concrete, a shorter one is taken.
void makeAnchors(Workshop_c& shop, const Plate_s& plate, const BoltSpan_s& span, const std::vector<int>& parts, bool isSmall,
                 double grout) {
    constexpr double overPlate = 1.55;  // of a rod, with its nut and washer, in diameters
    BoltKind_s anchors{shop.UsualAnchors(), usualAnchorLength(shop, isSmall), Workshop_c::washerUnderHead | Workshop_c::washerAndNut, true};
    anchors.grout = grout;
    const double least = shop.Usual(50, 2), step = shop.Usual(10, 0.5), cover = shop.Usual(20, 0.75),
                 size = shop.BoltSize(isSmall ? shop.Usual(12, 0.625) : shop.Usual(20, 0.75)),
                 above = plate.thickness + (parts.size() > 1 ? shop.system.Value(plate.member, "FLANGE_THICKNESS") : 0) + overPlate * size;
    const std::optional<double> depth = shop.HasNewValues(WholeRods) ? shop.Given("__concrete") : std::nullopt;
    const bool isOrdered = shop.order.screws.Get(component::qz_screw_parameters_t::extraLength) != component::UnsetDouble;
    while (shop.MakeBolts(plate, span, parts, anchors) && depth && !isOrdered && anchors.extraLength > least) {
        if (shop.system.Value(shop.LastMade(), "LENGTH") - above - grout <= *depth - cover) return;
        shop.TakeBackLast();
        anchors.extraLength -= step;
    }
}

// Anchors stand beside the flange, or go through it where the concrete is too narrow for that.
void makeBearing(Workshop_c& shop, int girder, const std::vector<Vector_c>& line, double place) {
    constexpr double mostBolted = 0.052, steepest = 0.21;  // sines: grout fills what a girder rises by 3 degrees, a tapered plate the rest
    const Vector_c along = Normalised(line.back() - line.front()), up = shop.Upwards();
    const double rise = Dot(along, up), run = std::sqrt(1 - rise * rise);
    if (std::abs(rise) > steepest) throw Refused_s{"rises_too_steeply"};
    const bool isTapered = std::abs(rise) > mostBolted;
    const Vector_c axis = line.front() + along * (Dot(shop.order.point - line.front(), along) + place), over = (up - along * rise) / run;
    const Section_s section = shop.SectionAt(girder, axis, along);

    const double step = shop.Usual(10, 0.5), least = shop.Usual(60, 2.5), length = shop.Ordered("__bearing_length") * run;
    if (length < least) throw Refused_s{"lies_on_too_little"};
    const double edge = edgeOfAnchors(shop, false), size = shop.BoltSize(shop.Usual(20, 0.75)), width = shop.Nearest(section.width, step),
                 around = std::min(1.5 * size, shop.Usual(45, 1.75));
    const bool isBeside = shop.Ordered("__bearing_room") >= width / 2 + edge + around || shop.IsTube(girder);
    BoltSpan_s span{.height = 0, .width = width + 2 * edge, .rows = 1};
    const double needed = isBeside ? width + 4 * edge : shop.FitAcross(span, section.width);

    Plate_s plate{.member = girder, .normal = isTapered ? up : over, .thickness = shop.Usual(20, 0.75)};
    plate.up = isTapered ? Normalised(along - up * rise) : along;
    plate.height = shop.AtMost(std::min(length, shop.Usual(200, 8)), step);
    plate.width = isBeside ? needed : std::max(needed, width);
    plate = shop.AsOrdered(plate);
    const Vector_c flange = axis - over * (section.height / 2), left = Cross(plate.up, plate.normal);
    const double taper = isTapered ? std::abs(rise) / run * plate.height : 0, thinnest = plate.thickness;
    if (isTapered) plate.thickness = shop.AtLeast(thinnest + taper, shop.Usual(5, 0.25));
    const double below = thinnest + taper / 2;  // the middle of the flange
    plate.centre = flange - plate.normal * below + plate.up * shop.Ordered("vertical_offset") + left * shop.Ordered("horizontal_offset");
    const int id = shop.LayPlate(plate, "BEARING PLATE");
    if (isTapered) shop.CutAt(id, flange, -over);

    const double gap = shop.Ordered("__bearing_gap"), lacking = below - gap;
    makeAnchors(shop, plate, span, isBeside ? std::vector{id} : std::vector{id, girder}, false, std::max(-lacking, 0.0));
    constexpr double mostGrout = 100;
    if (lacking > 0.5) shop.system.Warn("no_room_for_bearing", shop.ToldToClear(lacking));
    if (-lacking > mostGrout) shop.system.Warn("lies_too_far", shop.ToldToTouch(-lacking));
}

}  // namespace

void MakeBasePlate(Workshop_c& shop) {
    const int column = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> line = shop.system.CenterLine(column);
    if (shop.Ordered("__foundation") > 0) throw Refused_s{"is_foundation"};
    if (line.size() < 2) throw Refused_s();
    if (const std::optional<double> place = shop.Given("__bearing")) return makeBearing(shop, column, line, *place);
    const bool atStart = Distance(line.front(), shop.order.point) <= Distance(line.back(), shop.order.point);
    const Vector_c foot = atStart ? line.front() : line.back(), axis = Normalised(line[atStart ? 1 : line.size() - 2] - foot);

    constexpr double farthest = 1000;
    const Vector_c off = shop.order.point - foot, aside = off - axis * Dot(off, axis);
    if (shop.HasNewValues(ByEdgesAndNuts) && Length(aside) > farthest) throw Refused_s{"point_is_elsewhere", shop.Told(Length(aside))};

    const double before = -Dot(off, axis);
    if (shop.HasNewValues(SquareAnywhere) && before > farthest) throw Refused_s{"point_is_beyond_end", shop.Told(before)};

    const Section_s section = shop.SectionAt(column, foot, axis);
    const bool isSmall = isSlender(shop, section);
    const double thickness = isSmall ? shop.Usual(10, 0.375) : shop.Usual(20, 0.75), edgeDistance = edgeOfAnchors(shop, isSmall),
                 overhang = 2 * edgeDistance;
    const Vector_c normal = facing(shop, axis), across = Normalised(section.up - axis * Dot(section.up, axis));
    Plate_s plate{
        .member = column, .centre = foot + axis * (Dot(off, normal) / Dot(axis, normal)), .normal = normal, .thickness = thickness};
    plate.up = Normalised(across - normal * Dot(across, normal));
    const Vector_c left = Cross(plate.up, atStart ? normal : -normal);
    for (const Vector_c& corner : section.CornersOn(normal, axis, across)) {
        plate.height = std::max(plate.height, 2 * Dot(corner, plate.up));
        plate.width = std::max(plate.width, 2 * Dot(corner, left));
    }
    plate.centre += besideAxis(shop, shop.order.point - plate.centre, plate, left);
    // Columns of one series get one plate, and their anchors stay where they are when a size becomes heavier.
    const auto rounded = [&](double size) {
        return shop.HasNewValues(ByTheTables) ? shop.Nearest(size, shop.Usual(10, 1)) : shop.RoundedUp(size);
    };
    plate.width = rounded(plate.width) + 2 * overhang;
    plate.height = rounded(plate.height) + 2 * overhang;
    const double lower = aboveWall(shop, plate, foot, overhang);
    const Vector_c down = plate.up * -std::copysign(1, Dot(plate.up, shop.Upwards()));
    plate.height -= lower;
    const double usualHeight = plate.height;
    plate = shop.AsOrdered(plate);
    if (lower > 0) plate.centre += down * (lower + plate.height - usualHeight) / 2;
    const int id = shop.MakePlate(plate, "BASE PLATE");
    const BoltSpan_s span{.height = plate.height - 2 * edgeDistance,
                          .width = plate.width - 2 * edgeDistance,
                          .size = isSmall ? shop.Usual(12, 0.625) : 0};  // 0: the usual ones
    makeAnchors(shop, plate, span, {id}, isSmall, shop.HasNewValues(ThroughGrout) ? shop.Ordered("__grout") : 0);
}
