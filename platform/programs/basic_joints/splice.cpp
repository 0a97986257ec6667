// Splice: where the ends of two members meet, each ends in a plate, and bolts hold the two together. At a ridge the plates stand halfway
// between both. Hand rails are mitred there and welded.

#include <array>

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

constexpr double farthest = 500;   // between the ends
constexpr double sharpest = 0.67;  // cosine of the angle between the members: both may fall by 66 degrees

struct End_s {
    int member = 0;
    Vector_c at, inwards;
    Vector_c tangent;  // inwards, too: the first leg of an arc leaves that by some degrees
    Section_s section;

    Vector_c OnPlane(const Vector_c& p, const Vector_c& normal) const {  // through the origin, along the member
        return p - inwards * (Dot(p, normal) / Dot(inwards, normal));
    }
    double Reach(const Vector_c& way, const Vector_c& normal) const {  // of the section that such a plane cuts, from its axis
        double farthest = 0;
        for (const Vector_c& corner : section.CornersOn(normal, inwards)) farthest = std::max(farthest, Dot(corner, way));
        return farthest;
    }
};

Vector_c tangentOf(const Vector_c& end, const Vector_c& next, const Vector_c& afterNext) {
    constexpr double even = 0.01, sharpest = 0.9;
    const Vector_c first = Normalised(next - end), second = Normalised(afterNext - next);
    const double cosine = Dot(first, second), length = Distance(end, next);
    const bool isArc = cosine > sharpest && std::abs(Distance(next, afterNext) - length) < even * length;
    return isArc ? Normalised(first * (1 + 2 * cosine) - second) : first;
}

std::array<End_s, 2> endsOf(Workshop_c& shop, int member) {
    const std::vector<Vector_c> line = shop.system.CenterLine(member);
    if (line.size() < 2) throw Refused_s();
    const auto endOf = [&](auto p) {
        const Vector_c inwards = Normalised(p[1] - p[0]);
        return End_s{member, p[0], inwards, line.size() > 2 ? tangentOf(p[0], p[1], p[2]) : inwards, shop.SectionAt(member, p[0], inwards)};
    };
    return {endOf(line.begin()), endOf(line.rbegin())};
}

struct Interval_s {
    double low, high;
    double Middle() const { return (low + high) / 2; }
    double Size() const { return high - low; }
};

// What both members have on a line through the plates, seen from `centre`
std::vector<double> wallsAlong(Workshop_c& shop, const End_s (&ends)[2], const Vector_c& centre, const Vector_c& way) {
    constexpr double behindPlate = 100;
    std::vector<double> walls;
    for (const End_s& end : ends) {
        const Vector_c inside = centre + end.inwards * behindPlate;
        for (const Vector_c& wall : shop.system.PiercingPoints(end.member, inside - way * farthest, inside + way * farthest))
            walls.push_back(Dot(wall - inside, way));
    }
    return walls;
}

// Of two channels that turn their backs outwards; empty for others
Interval_s betweenWebs(Workshop_c& shop, const End_s (&ends)[2], const Vector_c& centre, const Vector_c& way) {
    std::vector<double> webs = wallsAlong(shop, ends, centre, way);
    if (webs.size() != 4) return {};
    std::ranges::sort(webs);
    return {webs[1], webs[2]};
}

// Nuts and washers have to keep off webs and flanges: small beams take smaller bolts, channels one column of them in front of their web.
void keepOffWalls(Workshop_c& shop, const End_s (&ends)[2], const Vector_c& side, Plate_s& field, BoltSpan_s& span) {
    const auto washerOf = [](double size) { return 1.05 * size; };
    const double smallest = shop.SmallestBolt(), step = shop.Usual(5, 0.25), half = field.width / 2, beyondNut = shop.Usual(10, 0.5);
    const std::vector<double> webs = wallsAlong(shop, ends, field.centre, side);
    if (webs.empty()) return;
    const auto [low, high] = std::ranges::minmax(webs);
    double room = span.width / 2 - std::max(-low, high);
    if (room < washerOf(smallest)) {
        Interval_s free = half - high > half + low ? Interval_s{high, half} : Interval_s{-half, low};
        if (const Interval_s between = betweenWebs(shop, ends, field.centre, side);
            shop.HasNewValues(TightCorners) && between.Size() > free.Size())
            free = between;
        field.centre += side * free.Middle();
        field.width = free.Size();
        span.columns = 1;
        room = free.Size() / 2;
    }
    double flange = field.height / 2;
    for (const double wall : wallsAlong(shop, ends, field.centre + side * (span.columns > 1 ? span.width / 2 : 0), field.up))
        flange = std::min(flange, std::abs(wall));
    double slope = 0;  // at a ridge the flanges come nearer to the bolts behind the plates
    for (const End_s& end : ends)
        if (shop.HasNewValues(InReachOfWrenches))
            slope = std::max(slope, std::abs(Dot(end.inwards, field.up) / Dot(end.inwards, field.normal)));
    for (const double size : shop.BoltSizes({shop.Usual(20, 0.75), shop.Usual(16, 0.625), shop.Usual(12, 0.5), smallest})) {
        const double nut = shop.HasNewValues(WashersAtRidges) ? 1.3 * size : size,  // with its washer
            atNut = slope * (field.thickness + nut) + washerOf(size),
                     atTip = shop.HasNewValues(EqualAnywhere) ? slope * (field.thickness + size + beyondNut) + size / 2 : 0,
                     highest = shop.AtMost(2 * (flange - std::max(atNut, atTip)), step);
        span.size = size;
        const bool isOffEdge =
            shop.HasNewValues(SawnAndDrilled) && shop.WidthOfColumns(span) / 2 + shop.LeastEdgeOf(size) >= field.width / 2;
        if (washerOf(size) > room || isOffEdge || highest < std::min(span.height, 2.4 * size)) continue;
        span.height = std::min(span.height, highest);
        return;
    }
}

}  // namespace

void MakeSplice(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    if (joint.Get(joint.count) != 1) throw Refused_s();
    End_s main, other;
    double gap = farthest;
    for (const End_s& a : endsOf(shop, joint.Get(joint.main)))
        for (const End_s& b : endsOf(shop, joint.Get(joint.secondaries[0]))) {
            const double angle = Dot(a.inwards, b.inwards), distance = Distance(a.at, b.at);
            if (angle > sharpest || distance > gap || (angle > -0.999 && distance > a.section.height)) continue;
            gap = distance;
            main = a;
            other = b;
        }
    if (!main.member) throw Refused_s();

    // The plates cover both sections, and the bolts stand where these overlap. Up and aside are seen from the axis of the second part.
    const Vector_c normal = Normalised(other.inwards - main.inwards),
                   up = Normalised(other.section.up - normal * Dot(other.section.up, normal)), side = Cross(normal, up);
    const Vector_c between = (main.at + other.at) / 2, middle = between + other.OnPlane(other.at - between, normal),
                   aside = between + main.OnPlane(main.at - between, normal) - middle;
    const component::qz_joint_parameters_t& given = shop.order.parameters;
    if (shop.Ordered("__mitre") > 0 && given.Get(given.tpl) == component::UnsetDouble) {
        constexpr double past = 6;  // so much larger no wall of a tube meets one of the other
        const bool isOpen = shop.IsTube(main.member) && std::abs(main.section.height - other.section.height) > past &&
                            std::abs(main.section.width - other.section.width) > past;
        if (isOpen) shop.system.Warn("sections_differ");
        const Vector_c seam = Normalised(other.tangent - main.tangent);
        shop.EndAt(main.member, middle, -seam);
        shop.EndAt(other.member, middle, seam);
        constexpr double onSite = 2;
        return shop.Ordered("__mitre") == onSite ? shop.WeldOnSite(other.member) : shop.WeldAround(other.member, true);
    }
    Interval_s all[2], common[2];
    for (int i = 0; i < 2; ++i) {
        const Vector_c& way = i ? side : up;
        const double at = Dot(aside, way);
        const Interval_s own{-other.Reach(-way, normal), other.Reach(way, normal)},
            mains{at - main.Reach(-way, normal), at + main.Reach(way, normal)};
        all[i] = {std::min(own.low, mains.low), std::max(own.high, mains.high)};
        common[i] = {std::max(own.low, mains.low), std::min(own.high, mains.high)};
        if (common[i].Size() < all[i].Size() / 3) throw Refused_s{"sections_differ"};  // a post on a column is no splice
    }
    // In a tube nobody gets at the nuts: there the bolts stand around it.
    const Vector_c inside = other.at + other.inwards * 100 + side * (other.section.width / 4);
    const bool isTube = shop.IsEnclosed(other.member, inside, side * other.section.width) ||
                        (shop.HasNewValues(RoomForNuts) && shop.IsTube(main.member));  // below a column of an open section
    const double overhang = isTube ? shop.Usual(60, 2.5) : shop.Usual(10, 0.375), step = shop.Usual(10, 0.5),
                 underFloor = !isTube && shop.HasNewValues(LevelUnderNuts) && shop.Ordered("__floor") > 0 ? overhang : 0,
                 onOther = shop.HasNewValues(HoweverDrawn) && shop.Ordered("__below") > 0 ? overhang : 0;  // which has no room for plates
    constexpr double isAbove = 2;                                                                          // that one
    const Vector_c down = Dot(up, shop.Upwards()) > 0 ? -up : up;
    const bool liesFlat = std::abs(Dot(side, shop.Upwards())) > std::abs(Dot(up, shop.Upwards()));
    const double fromHeight = liesFlat ? 0 : onOther, fromWidth = liesFlat ? onOther : 0;
    const Vector_c highest = liesFlat ? side * std::copysign(1, Dot(side, shop.Upwards())) : -down,
                   free = shop.Ordered("__below") == isAbove ? -highest : highest;
    const double size = all[liesFlat].Size(), beyond = shop.HasNewValues(AboveCapPlates) && onOther > 0 ? shop.RoundedUp(size) - size : 0;
    const Vector_c centre =
        middle + up * all[0].Middle() + side * all[1].Middle() + down * (underFloor / 2) + free * ((onOther + beyond) / 2);
    const Plate_s usual{other.member,
                        centre,
                        normal,
                        up,
                        shop.Usual(20, 0.75),
                        shop.RoundedUp(all[1].Size()) + 2 * overhang - fromWidth,
                        shop.RoundedUp(all[0].Size()) + 2 * overhang - underFloor - fromHeight};
    Plate_s counterpart = usual;
    counterpart.member = main.member;
    counterpart.normal = -normal;
    counterpart.before = 1;
    const Plate_s plate = shop.AsOrdered(usual);
    counterpart = shop.AsOrdered(counterpart);
    const int plates[] = {shop.MakePlate(plate, "SPLICE PLATE"), shop.MakePlate(counterpart, "SPLICE PLATE")};
    if (isTube) {
        shop.MakeBolts(plate, {all[0].Size() + overhang - fromHeight, all[1].Size() + overhang - fromWidth}, {plates[0], plates[1]},
                       shop.UsualBolts());
        return;
    }
    Plate_s field = plate;
    field.centre = middle + up * common[0].Middle() + side * common[1].Middle();
    field.height = std::min(plate.height, common[0].Size());
    field.width = std::min(plate.width, common[1].Size());
    const auto rounded = [step](double size) { return Workshop_c::Nearest(size, step); };
    BoltSpan_s span{rounded(field.height * 0.6), rounded(field.width * 0.55)};
    if (shop.HasNewValues(ByEdgesAndNuts)) keepOffWalls(shop, {main, other}, side, field, span);
    shop.MakeBolts(field, span, {plates[0], plates[1]}, shop.UsualBolts());
}
