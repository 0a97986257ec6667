// End plate: each secondary ends in a plate that lies on the face of the main part and is bolted to it.

#include <algorithm>
#include <array>
#include <utility>

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

constexpr double reach = 2000;  // how far from its end a secondary looks for the main part
constexpr double thickestWeb = 60;

struct Meeting_s {
    Vector_c at, back;  // on the main part; the way back along the secondary
    double gap = 0;     // from the secondary's end
};

// Where somebody who walks along the line from the middle of the secondary to its end, and on, first meets the main part.
std::optional<Vector_c> firstPiercing(Workshop_c& shop, const Vector_c& end, const Vector_c& back, double length) {
    std::optional<Vector_c> first;
    for (const Vector_c& p :
         shop.system.PiercingPoints(shop.order.joint.Get(component::qz_joint_t::main), end + back * length, end - back * reach))
        if (const double at = Dot(p - end, back); at <= length && at >= -reach && (!first || at > Dot(*first - end, back))) first = p;
    return first;
}

Meeting_s meetingOf(Workshop_c& shop, int secondary) {
    const std::vector<Vector_c> line = shop.system.CenterLine(secondary);
    if (line.size() < 2) throw Refused_s();
    std::optional<Meeting_s> nearest;
    for (const auto& [end, before] : {std::pair(line[0], line[1]), std::pair(line.back(), line[line.size() - 2])}) {
        const Vector_c back = Normalised(before - end);
        const auto at = firstPiercing(shop, end, back, line.size() == 2 ? Distance(end, before) / 2 : reach);
        if (at && (!nearest || Distance(*at, end) < nearest->gap)) nearest = {*at, back, Distance(*at, end)};
    }
    return nearest ? *nearest : throw Refused_s();
}

// The way along the main part's surface, from the axis of the secondary to that side: on the nearest flat, so not in the round root of a
// flange, where there is one.
std::optional<Vector_c> wayAlong(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& side) {
    constexpr double flat = 20, farthest = 30, depth = 50, beside = 1;
    const auto at = [&](double aside) { return firstPiercing(shop, meeting.at + side * aside, meeting.back, depth); };
    for (double from = 0; from <= farthest; from += flat / 2)
        for (const double way : {1.0, -1.0}) {
            const auto a = from > 0 ? at(way * from) : std::optional(meeting.at), b = at(way * (from + flat / 2)),
                       c = at(way * (from + flat));
            if (a && b && c && Distance(*b, (*a + *c) / 2) < 0.01) return (*c - *a) * way;
        }
    const auto near = at(beside);
    return near ? std::optional(*near - meeting.at) : std::nullopt;
}

// Of the face that the secondary meets. Where that is no face to lie on, the axis itself.
Vector_c faceNormal(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& up) {
    const auto a = wayAlong(shop, meeting, up), b = wayAlong(shop, meeting, Cross(meeting.back, up));
    const Vector_c normal = a && b ? Normalised(Cross(*a, *b)) : Vector_c{};
    return Dot(normal, meeting.back) > 0.5 ? normal : meeting.back;
}

Vector_c squareTo(const Vector_c& normal, const Vector_c& direction) { return Normalised(direction - normal * Dot(direction, normal)); }

// How much of the width lies flat: beside a web the roots of the flanges stand in the way.
double flatWidth(Workshop_c& shop, const Meeting_s& meeting, const Vector_c& normal, const Vector_c& aside, double width) {
    constexpr double depth = 50;
    const auto isFlat = [&](double half) {
        return std::ranges::none_of(std::array{half, -half}, [&](double way) {
            const auto met = firstPiercing(shop, meeting.at + aside * way, meeting.back, depth);
            return met && Dot(*met - meeting.at, normal) > 0.1;
        });
    };
    if (isFlat(width / 2)) return width;
    double low = 0, high = width / 2;
    while (high - low > 0.25) (isFlat((low + high) / 2) ? low : high) = (low + high) / 2;
    return low > width / 4 ? std::floor(2 * low) : width;  // less would hold no bolts
}

Plate_s plateFor(Workshop_c& shop, int secondary, BoltSpan_s& span) {
    const Meeting_s meeting = meetingOf(shop, secondary);
    const Section_s section = shop.SectionOf(secondary);
    const Vector_c up = squareTo(meeting.back, section.up), normal = faceNormal(shop, meeting, up);
    const auto onFace = [&](const Vector_c& v) { return v - meeting.back * (Dot(v, normal) / Dot(meeting.back, normal)); };

    // A sloping or skew secondary is cut slantwise, and its end is larger than its section.
    const Vector_c high = onFace(up * section.height), wide = onFace(Cross(meeting.back, up) * section.width);
    const Vector_c x = Normalised(high), y = Cross(normal, x);
    const double height = shop.RoundedUp(Length(high) + std::abs(Dot(wide, x))),
                 width = flatWidth(shop, meeting, normal, y, shop.RoundedUp(std::abs(Dot(wide, y))));
    Plate_s plate = shop.AsOrdered({secondary, meeting.at, normal, x, shop.Usual(10, 0.375), width, height + shop.Usual(20, 0.75)});
    plate.centre += (meeting.back / Dot(meeting.back, normal) - normal) * plate.thickness;  // the axis meets the middle of its front
    const double step = shop.Usual(10, 0.5);
    span = {std::round(std::min(height, plate.height) * 0.6 / step) * step, std::round(plate.width * 0.55 / step) * step};
    return plate;
}

// Whether the plate lies on the wall of a tube, where nobody gets at the nuts.
bool isClosedBehind(Workshop_c& shop, const Plate_s& plate) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    std::vector<double> depths;
    for (const Vector_c& p : shop.system.PiercingPoints(main, plate.centre, plate.centre - plate.normal * reach))
        if (const double depth = Dot(plate.centre - p, plate.normal); depth > -1) depths.push_back(depth);
    if (depths.size() < 4 || axis.size() < 2) return false;
    std::ranges::sort(depths);
    const Vector_c inside = plate.centre - plate.normal * ((depths[1] + depths[2]) / 2),
                   aside = Normalised(Cross(axis[1] - axis[0], plate.normal));
    bool isWallThere[2] = {};
    for (const Vector_c& p : shop.system.PiercingPoints(main, inside, inside + aside * reach))
        isWallThere[Dot(p - inside, aside) > 0] = true;
    return isWallThere[0] && isWallThere[1];
}

bool lieOnOneWeb(const Plate_s& a, const Plate_s& b) {
    const Vector_c between = b.centre - a.centre;
    return Dot(a.normal, b.normal) < -0.9999 && std::abs(Dot(a.up, b.up)) > 0.9999 && std::abs(Dot(between, a.normal)) < thickestWeb &&
           std::abs(Dot(between, a.up)) < (a.height + b.height) / 2 &&
           std::abs(Dot(between, Cross(a.normal, a.up))) < (a.width + b.width) / 2;
}

}  // namespace

void MakeEndPlates(Workshop_c& shop) {
    struct End_s {
        Plate_s plate;
        BoltSpan_s span{};
        int id = 0;
        bool isBolted = false;
    };
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    std::vector<End_s> ends(count);
    for (int i = 0; i < count; ++i) ends[i].plate = plateFor(shop, joint.Get(joint.secondaries[i]), ends[i].span);
    for (End_s& end : ends) end.id = shop.MakePlate(end.plate, "END PLATE");

    // Plates on both sides of a web share the bolts of the smaller one.
    std::ranges::stable_sort(ends, {}, [](const End_s& end) { return end.plate.height; });
    for (End_s& end : ends) {
        if (std::exchange(end.isBolted, true)) continue;
        std::vector<int> parts = {joint.Get(joint.main), end.id};
        for (End_s& other : ends)
            if (lieOnOneWeb(end.plate, other.plate) && !std::exchange(other.isBolted, true)) parts.push_back(other.id);
        if (shop.MakeBolts(end.plate, end.span, parts, shop.UsualBolts()) && isClosedBehind(shop, end.plate))
            shop.system.Warn("bolts_in_closed_section");
    }
}
