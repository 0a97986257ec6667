// Gusset: a brace lies flat on a plate that is welded to the main part, and is bolted to it. It begins where it and the plate are clear of
// all that other components have joined to the main part: the beam in the corner, its end plate, the base plate.

#include <algorithm>
#include <array>
#include <map>
#include <numbers>
#include <optional>

#include "geometry/convex_hull.h"
#include "geometry/vector_math.h"
#include "meeting.h"

using namespace geometry;

namespace {

constexpr double clearance = 10, farthest = 2000;
constexpr double mostAside = 0.25;  // sine: so far a brace may lean out of the plane of another one, as in a sloping roof

struct Obstacle_s {
    std::vector<Vector_c> corners;
    int brace = 0;                // if it is one: others may cross it, in an X
    std::vector<Vector_c> bar{};  // of a long one, what is near the gusset's plane: it fills no more than that of its box
    bool isBehind = false;        // a brace or a gusset on the other side of the main part
    int part = 0;                 // if it is no brace
    bool isBesideGusset = false;  // so far that only the brace could run into it
};

// The brace in the plane in which it lies flat, about that of the two axes: x along the main part, y away from it, z from the axes to the
// face that the gusset lies on.
struct Brace_s {
    int id = 0;
    Vector_c node{}, x{}, y{}, z{};
    Vector_c wall{};      // out of the face of the main part at which the gusset ends
    double wallAt = 0.5;  // where on the main part's length that face is asked for
    Vector_c way{};       // along the brace, away from the node, in these axes
    double width = 0;     // in the plane
    double face = 0;      // where the gusset touches it, with its thickness on
    double side = 1;      // this side
    double length = 0;
    double diameter = 0;  // of a round bar or a tube, which has no side for bolts: a lug ends it, and is as wide as told above
    bool isTube = false, isSquare = false;
    bool isTurnedTee = false;                        // its stem lies in the plane, its flange stands across
    std::optional<std::pair<double, double>> web{};  // of a stay: from where to where there is room, along x
    bool leansAcross = false;                        // out of the plane of the beam's web, as the branches of a tree do under their girder
};

// A stay holds the lower flange of a beam sideways, square to that: its gusset stands between the flanges. x is up, then.
bool isStay(Workshop_c& shop, int id, const Vector_c& along, const Vector_c& back, const Section_s& carrier) {
    constexpr double mostAlong = 0.34, least = 0.34, most = 0.94, widest = 100, slenderest = 0.4,
                     longest = 3000;  // sines of 20 and 70 degrees
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const double rise = std::abs(Dot(back, carrier.up));
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (!shop.HasNewValues(StaysOnCleats) || std::abs(Dot(along, shop.Upwards())) > 0.7 || std::abs(Dot(back, along)) > mostAlong)
        return false;
    if (rise < least || rise > most || Distance(line.front(), line.back()) > longest || shop.IsTube(main) || !IsAngle(shop, id))
        return false;
    const Section_s own = shop.SectionOf(id);
    const double size = std::max(own.width, own.height);
    return size < widest && size < slenderest * carrier.height;
}

// The flat of a web, measured from the axis of its beam. None: it has no two flanges.
std::optional<std::pair<double, double>> flatOfWeb(Workshop_c& shop, const Vector_c& at, const Section_s& carrier, const Vector_c& side) {
    constexpr double step = 2, touching = 0.2;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const auto thicknessAt = [&](double high) {
        const Vector_c p = at + carrier.up * high;
        const std::vector<Vector_c> faces = shop.system.PiercingPoints(main, p, p + side);
        return faces.size() == 2 ? Distance(faces[0], faces[1]) : 0;
    };
    const double web = thicknessAt(0);
    if (web <= 0 || web > carrier.width / 4) return {};
    std::array<double, 2> ends{};
    for (const size_t i : {0, 1}) {
        const double way = i ? 1 : -1;
        while (std::abs(ends[i]) < carrier.height / 2 && std::abs(thicknessAt(ends[i] + way * step) - web) < touching)
            ends[i] += way * step;
        if (std::abs(ends[i]) + step > carrier.height / 2) return {};
    }
    return std::pair(ends[0], ends[1]);
}

using Heights_t = std::array<double, 3>;  // of the surface over the middle, on both sides of it and in it

Heights_t heightsOf(Workshop_c& shop, int brace, const Vector_c& middle, const Vector_c& across, const Vector_c& z, double width) {
    constexpr double beyond = 1000;
    Heights_t heights;
    for (size_t i = 0; i < heights.size(); ++i) {
        const Vector_c p = middle + across * (width * 0.4 * (double(i) - 1));
        heights[i] = -beyond;
        for (const Vector_c& met : shop.system.PiercingPoints(brace, p - z * beyond, p + z * beyond))
            heights[i] = std::max(heights[i], Dot(met - middle, z));
    }
    return heights;
}

struct FlatFace_s {
    double height = 0, side = 0;  // how far from the middle, and on which side of it; 0: there is none
    bool isBesideFlange = false;  // of a tee, which stands out on both sides along one edge
};

// The side of the section that is flat, with nothing beside it that stands out farther. Tubes are rounded at its edges.
FlatFace_s flatFace(Workshop_c& shop, int brace, const Vector_c& middle, const Vector_c& across, const Vector_c& z, double width) {
    constexpr double least = -900, rounding = 1;
    for (const double side : {1.0, -1.0}) {
        const Heights_t heights = heightsOf(shop, brace, middle, across, z * side, width);
        const auto [low, high] = std::ranges::minmax(heights);
        if (low > least && high - low < rounding && high - heights[1] < 0.1) return {high * side, side};
    }
    const auto hasFlangeOnOneEdge = [&](const Vector_c& out) {
        const Heights_t heights = heightsOf(shop, brace, middle, across, out, 1.25 * (width - 3));  // 1.5 mm inside the edges
        const auto [low, high] = std::ranges::minmax(heights);
        return low > least && std::abs(std::min(heights[0], heights[2]) - heights[1]) < rounding && high > heights[1] + rounding;
    };
    return {.isBesideFlange = hasFlangeOnOneEdge(z) && hasFlangeOnOneEdge(-z)};
}

bool isRound(Workshop_c& shop, int brace, const Vector_c& middle, const Vector_c& across, const Vector_c& z, const Section_s& section) {
    const double size = section.width;
    if (std::abs(section.height - size) > 0.01 * size) return false;
    const Heights_t heights = heightsOf(shop, brace, middle, across, z, size);
    const double edge = 0.3 * size, uneven = 0.1 * size;  // 0.4 from the middle of a circle it is so high; small ones have few facets
    return std::abs(heights[0] - edge) < uneven && std::abs(heights[2] - edge) < uneven && std::abs(heights[1] - size / 2) < uneven;
}

// How wide the lug is that ends a round bar or tube
double lugWidth(Workshop_c& shop, double diameter, bool isTube) {
    const double step = shop.Usual(10, 0.5), noise = shop.HasNewValues(EqualAnywhere) ? 0.01 : 0;
    if (isTube) return std::ceil((diameter + 2 * step) / step - noise) * step;
    return diameter < 18 ? shop.Usual(50, 2) : diameter < 26 ? shop.Usual(60, 2.5) : shop.Usual(80, 3);
}

// Out of the axes of the section the one that points most that way, in that direction.
Vector_c nearestAxis(const Vector_c& up, const Vector_c& side, const Vector_c& way) {
    const Vector_c& axis = std::abs(Dot(up, way)) > std::abs(Dot(side, way)) ? up : side;
    return Dot(axis, way) < 0 ? -axis : axis;
}

bool hasTwoWalls(Workshop_c& shop, int brace, const Vector_c& middle, const Vector_c& way) {
    return shop.system.PiercingPoints(brace, middle, middle + way).size() > 2;
}

// Where the axis of the main part, so far from its start, looks out of it; not through a bolt hole.
std::optional<Vector_c> wallAt(Workshop_c& shop, double share, const Vector_c& beside, const Vector_c& outwards) {
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const Vector_c along = axis.back() - axis.front(), inside = axis.front() + along * share + beside;
    std::optional<Vector_c> first;
    for (const double farther : {0.0, 20.0, 30.0, 45.0}) {
        const Vector_c aside = Normalised(along) * farther;
        std::optional<Vector_c> farthestOut;
        for (const Vector_c& p : shop.system.PiercingPoints(main, inside + aside, inside + aside + outwards))
            if (!farthestOut || Dot(p - aside - *farthestOut, outwards) > 0) farthestOut = p - aside;
        if (farthestOut && Dot(*farthestOut - inside, outwards) > 0) return farthestOut;
        if (farther == 0) first = farthestOut;
    }
    return first;
}

// The flange of a tapered member isn't parallel to its axis.
void followTaper(Workshop_c& shop, Brace_s& brace, double share) {
    constexpr double apart = 0.1, uneven = 0.5;
    share = std::clamp(share, apart, 1 - apart);
    const auto middle = wallAt(shop, 0.5, {}, brace.wall), here = wallAt(shop, share, {}, brace.wall);
    if (!middle || !here || std::abs(Dot(*here - *middle, brace.wall)) < uneven) return;
    const auto next = wallAt(shop, share < 0.5 ? share + apart : share - apart, {}, brace.wall);
    if (!next || std::abs(Dot(*next - *here, brace.wall)) < uneven / 5) return;
    const Vector_c along = Normalised(*next - *here);
    brace.wall = Normalised(brace.wall - along * Dot(brace.wall, along));
    brace.wallAt = share;
}

// Both lie on one side of the brace: above it, or to the left of who looks up along it.
Vector_c sideOfLugs(Workshop_c& shop, const std::vector<Vector_c>& line, const Section_s& section, const Vector_c& z) {
    constexpr double level = 0.1;
    const Vector_c along = line[1] - line[0], upwards = shop.Upwards();
    if (!shop.HasNewValues(HoweverDrawn)) return std::abs(Dot(section.up, z)) > 0.7 ? section.up : Cross(along, section.up);
    return std::abs(Dot(upwards, z)) > level ? upwards : Cross(upwards, Dot(along, upwards) < 0 ? -along : along);
}

Brace_s braceOf(Workshop_c& shop, int id) {
    constexpr double inLine = 0.99999, mostTurned = 0.94, mostAcross = 0.5;  // cosines; the others of 20 and 60 degrees
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const std::vector<Vector_c> axis = shop.system.CenterLine(main), line = shop.system.CenterLine(id);
    if (axis.size() < 2 || line.size() != 2) throw Refused_s();
    const Vector_c along = Normalised(axis.back() - axis.front());
    const auto onAxis = [&](const Vector_c& p) { return axis.front() + along * Dot(p - axis.front(), along); };
    const bool atStart = Distance(line[0], onAxis(line[0])) < Distance(line[1], onAxis(line[1]));
    const Vector_c &end = line[atStart ? 0 : 1], &other = line[atStart ? 1 : 0], back = Normalised(other - end);
    if (std::abs(Dot(back, along)) > 0.98) throw Refused_s();

    Brace_s brace{.id = id, .x = along, .y = Normalised(back - along * Dot(back, along))};
    brace.z = Cross(brace.x, brace.y);
    const Section_s section = shop.SectionOf(id), carrier = shop.SectionOf(main);
    const Vector_c middle = (end + other) / 2;
    const auto web =
        isStay(shop, id, along, back, carrier) ? flatOfWeb(shop, onAxis(end), carrier, Cross(along, carrier.up)) : std::nullopt;
    if (web) {
        brace.x = carrier.up;
        brace.y = Normalised(back - along * Dot(back, along) - carrier.up * Dot(back, carrier.up));
        brace.z = Cross(brace.x, brace.y);
    }
    brace.wall = nearestAxis(carrier.up, Cross(along, carrier.up), brace.y);
    const double across = Dot(brace.wall, brace.y);
    brace.leansAcross = shop.HasNewValues(AtRakingBraces) && across < mostTurned && across > mostAcross && !shop.IsTube(main) &&
                        std::abs(Dot(along, shop.Upwards())) < 0.7;
    if (!brace.leansAcross && (across < mostTurned || (across < inLine && isRound(shop, main, onAxis(end), brace.z, brace.y, carrier))))
        brace.wall = brace.y;
    if (isRound(shop, id, middle, Cross(brace.z, back), brace.z, section)) {
        brace.diameter = section.width;
        brace.isTube = hasTwoWalls(shop, id, middle, brace.z);
    } else if (const Vector_c flat = nearestAxis(section.up, Cross(back, section.up), brace.z); Dot(flat, brace.z) < inLine) {
        // The gusset follows the brace: in a sloping roof it isn't quite parallel to the rafter.
        if (Dot(flat, brace.z) < mostTurned) throw Refused_s{"brace_is_turned", DegreesTo(brace.z, flat, Normalised(line[1] - line[0]))};
        brace.z = flat;
    }
    followTaper(shop, brace, Dot(end - axis.front(), along) / Distance(axis.front(), axis.back()));
    brace.x = Normalised(Cross(brace.wall, brace.z));
    brace.y = Cross(brace.z, brace.x);
    brace.way = {Dot(back, brace.x), Dot(back, brace.y), 0};
    brace.length = Distance(end, other);
    brace.node = end - back * (Dot(end - onAxis(end), brace.y) / brace.way.y);
    if (web) {
        const double ofAxis = Dot(onAxis(end) - brace.node, brace.x);
        brace.web = {ofAxis + web->first, ofAxis + web->second};
    }
    if (Distance(end, brace.node) > farthest) throw Refused_s{"part_points_past"};  // it has been taken away
    const Vector_c aside = Cross(brace.z, back), side = Cross(back, section.up);
    if (shop.HasNewValues(WithinWhatHolds) && brace.diameter == 0 && hasTwoWalls(shop, id, middle, aside) &&
        hasTwoWalls(shop, id, middle, brace.z)) {
        brace.diameter = std::abs(Dot(section.up, aside)) * section.height + std::abs(Dot(side, aside)) * section.width;
        brace.isTube = brace.isSquare = true;
    }
    if (brace.diameter > 0) {
        brace.width = lugWidth(shop, brace.diameter, brace.isTube);
        brace.side = Dot(sideOfLugs(shop, line, section, brace.z), brace.z) < 0 ? -1 : 1;
        return brace;
    }
    brace.width = std::abs(Dot(section.up, aside)) * section.height + std::abs(Dot(side, aside)) * section.width;
    const FlatFace_s flat = flatFace(shop, id, middle, aside, brace.z, brace.width);
    brace.isTurnedTee = flat.isBesideFlange;
    if (flat.side == 0 && !brace.isTurnedTee) throw Refused_s{"brace_has_no_flat_side"};
    brace.side = flat.side;
    brace.face = flat.height + Dot(middle - brace.node, brace.z);
    return brace;
}

// Another brace in the same plane: the strip that it covers, as its box would fill the whole bay.
std::optional<Obstacle_s> leaningOf(Workshop_c& shop, const Brace_s& brace, int id) {
    std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2 || Length(line[1] - line[0]) < 1000) return {};  // plates are shorter
    for (Vector_c& p : line) p = {Dot(p - brace.node, brace.x), Dot(p - brace.node, brace.y), Dot(p - brace.node, brace.z)};
    const Vector_c along = Normalised(line[1] - line[0]);
    if (std::min(std::abs(along.x), std::abs(along.y)) < 0.1 || std::abs(along.z) > mostAside) return {};
    const Section_s section = shop.SectionOf(id);
    const Vector_c aside = Vector_c{-along.y, along.x, 0} * (std::max(section.height, section.width) / 2 + clearance);
    const bool isBehind = std::ranges::max(line, {}, [](const Vector_c& p) { return std::abs(p.y); }).y < 0;
    return Obstacle_s{.corners = {line[0] - aside, line[1] - aside, line[1] + aside, line[0] + aside}, .brace = id, .isBehind = isBehind};
}

// A brace in another plane: it begins at its own gusset, which stands in the way in its place.
bool leavesPlane(Workshop_c& shop, const Brace_s& brace, int id) {
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2 || Length(line[1] - line[0]) < 1000) return false;
    const Vector_c along = Normalised(line[1] - line[0]);
    const bool isColumn = std::abs(Dot(along, shop.Upwards())) > 0.999;  // which a sloping roof doesn't meet squarely either
    if (isColumn && shop.HasNewValues(EqualAnywhere)) return false;
    return std::abs(Dot(along, brace.z)) > mostAside && std::abs(Dot(along, brace.x)) > 0.1;
}

// Between the ends of both. What the brace runs into with its own end, as into the second rafter of a tie, will cut it there.
bool doCross(Workshop_c& shop, int brace, int other) {
    const std::vector<Vector_c> line = shop.system.CenterLine(brace), passed = shop.system.CenterLine(other);
    const Vector_c x = Normalised(line.back() - line.front()), u = Normalised(passed.back() - passed.front()),
                   between = passed.front() - line.front();
    const double parallel = Dot(x, u), square = 1 - parallel * parallel;
    if (square < 0.01) return false;
    const Section_s section = shop.SectionOf(other);
    const double along = (Dot(between, x) - Dot(between, u) * parallel) / square,
                 reach = std::max(section.height, section.width) / 2 / std::sqrt(square) + clearance;
    return along > reach && along < Distance(line.front(), line.back()) - reach;
}

// A rafter that slopes, or leaves the plane. Nothing for plates and other short parts.
std::vector<Vector_c> barNearPlane(Workshop_c& shop, int id, const Vector_c& low, const Vector_c& high, double reach) {
    constexpr double shortest = 1000;
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2 || Distance(line[0], line[1]) < shortest) return {};
    const Section_s section = shop.SectionOf(id);
    const Vector_c way = Normalised(line[1] - line[0]), side = Cross(way, section.up);
    const auto halfAlong = [&](double Vector_c::*axis) {
        return (std::abs(section.up.*axis) * section.height + std::abs(side.*axis) * section.width) / 2 + clearance;
    };
    const double x = halfAlong(&Vector_c::x), y = halfAlong(&Vector_c::y), z = reach + halfAlong(&Vector_c::z);
    double from = -1e6, to = 1e6;  // along the axis, which may end before its steel does
    const auto keepWithin = [&](double Vector_c::*axis, double least, double most) {
        if (std::abs(way.*axis) < 1e-6) return;
        const auto [first, last] = std::minmax({(least - line[0].*axis) / (way.*axis), (most - line[0].*axis) / (way.*axis)});
        from = std::max(from, first);
        to = std::min(to, last);
    };
    keepWithin(&Vector_c::x, low.x, high.x);
    keepWithin(&Vector_c::y, low.y, high.y);
    keepWithin(&Vector_c::z, -z, z);
    if (from > to) from = to = (from + to) / 2;  // it passes beside the plane
    std::vector<Vector_c> corners;
    for (const double along : {from, to}) {
        const Vector_c p = line[0] + way * along;
        for (const Vector_c& corner : {Vector_c{-x, -y, 0}, {x, -y, 0}, {x, y, 0}, {-x, y, 0}})
            corners.push_back({p.x + corner.x, p.y + corner.y, 0});
    }
    return HullInPlan(std::move(corners));
}

// What stands in the way, in the plane of the brace.
std::vector<Obstacle_s> obstacles(Workshop_c& shop, const Brace_s& brace, double thickness) {
    const component::qz_joint_t& joint = shop.order.joint;
    const double reach = std::abs(brace.face) + thickness + clearance;
    std::vector<int> secondaries;
    for (int i = 0; i < joint.Get(joint.count); ++i) secondaries.push_back(joint.Get(joint.secondaries[i]));
    std::vector<Obstacle_s> found;
    std::vector<int> parts = shop.system.JoinedParts(joint.Get(joint.main), joint.Get(joint.id), 0, shop.HasNewValues(BesideHandwork));
    std::erase_if(parts, [&](int id) {
        const bool isOwn = std::ranges::count(secondaries, id) > 0;
        if (isOwn || leavesPlane(shop, brace, id)) return true;
        const std::optional<Obstacle_s> other = leaningOf(shop, brace, id);
        if (other) found.push_back(*other);
        return other.has_value();
    });
    // In the plane of both axes, as long members would fill all of a box that is turned with the brace.
    const std::vector<Vector_c> axis = shop.system.CenterLine(joint.Get(joint.main));
    const Vector_c along = brace.web ? brace.x : Normalised(axis.back() - axis.front()),
                   away = brace.x * brace.way.x + brace.y * brace.way.y;
    if (!shop.system.SetPlane(brace.node, brace.node + along * 1000, brace.node + SquareTo(along, away) * 1000)) throw Refused_s();
    const bool seesBars = shop.HasNewValues(AsFarAsBarsReach);
    constexpr double thickest = 40;  // of a gusset. Others are bolted through the web
    constexpr double roomForWelding = 40;
    for (const int id : parts) {
        const auto& [low, high] = shop.system.Extrema(id, seesBars ? component::Commands_c::AsCut : component::Commands_c::Whole);
        const double x0 = low.x - clearance, y0 = low.y - clearance, x1 = high.x + clearance, y1 = high.y + clearance;
        if (low.z >= reach || high.z <= -reach) continue;
        const double beside = brace.face * brace.side + std::min(low.z * -brace.side, high.z * -brace.side);
        const bool isBehind = high.z - low.z < thickest && high.y < 0;
        const bool isBesideGusset = beside > roomForWelding && shop.HasNewValues(OneByOne);
        found.push_back({.corners = {{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}},
                         .isBehind = isBehind,
                         .part = id,
                         .isBesideGusset = isBesideGusset});
        if (seesBars) found.back().bar = barNearPlane(shop, id, low, high, reach);
    }
    shop.LeavePlane();
    return found;
}

// Both are convex: no line may part them.
bool overlap(const std::vector<Vector_c>& polygon, const std::vector<Vector_c>& other, double slack) {
    std::vector<Vector_c> axes;
    for (const std::vector<Vector_c>* one : {&polygon, &other})
        for (size_t i = 0; i < one->size(); ++i) axes.push_back(Cross((*one)[(i + 1) % one->size()] - (*one)[i], {0, 0, 1}));
    return std::ranges::none_of(axes, [&](const Vector_c& axis) {
        const auto along = [&](const Vector_c& p) { return Dot(p, axis); };
        const auto [a, b] = std::ranges::minmax(polygon, {}, along);
        const auto [c, d] = std::ranges::minmax(other, {}, along);
        const double touching = slack * Length(axis);
        return along(b) <= along(c) + touching || along(d) <= along(a) + touching;
    });
}

// On which side of the leg that lies on the gusset the other leg of an angle stands: 1 or -1, 0 where there is none or two.
int heelOf(Workshop_c& shop, const Brace_s& brace) {
    const std::vector<Vector_c> line = shop.system.CenterLine(brace.id);
    const Vector_c middle = (line.front() + line.back()) / 2, across = brace.x * -brace.way.y + brace.y * brace.way.x;
    const auto isThickAt = [&](double side) {
        constexpr double edge = 1.5;
        const Vector_c at = middle + across * (side * (brace.width / 2 - edge));
        double low = 0, high = 0;
        bool isFirst = true;
        for (const Vector_c& p : shop.system.PiercingPoints(brace.id, at, at + brace.z)) {
            const double height = Dot(p - at, brace.z);
            low = isFirst ? height : std::min(low, height);
            high = isFirst ? height : std::max(high, height);
            isFirst = false;
        }
        return high - low > brace.width / 3;
    };
    return int(isThickAt(1)) - int(isThickAt(-1));
}

struct Web_s {                              // behind the flange that lies on the gusset: no bolt goes through the middle of that
    bool isThere = false, isOfTee = false;  // a beam has a second flange
};

Web_s webOf(Workshop_c& shop, const Brace_s& brace) {
    const std::vector<Vector_c> line = shop.system.CenterLine(brace.id);
    const Vector_c middle = (line.front() + line.back()) / 2, across = brace.x * -brace.way.y + brace.y * brace.way.x,
                   inwards = brace.z * -brace.side;
    const auto facesAt = [&](double aside) {
        const Vector_c at = middle + across * aside;
        std::vector<double> depths;
        for (const Vector_c& p : shop.system.PiercingPoints(brace.id, at, at + inwards)) depths.push_back(Dot(p - at, inwards));
        std::ranges::sort(depths);
        return depths;
    };
    const std::vector<double> atWeb = facesAt(0), beside = facesAt(0.35 * brace.width);
    if (atWeb.size() < 2 || beside.size() < 2 || atWeb[1] - atWeb[0] < 2 * (beside[1] - beside[0])) return {};
    return {true, beside.size() == 2};
}

// The bar ends behind the gusset in a plate that the workshop welds on: in a slot of a tube, at the side of a rod.
int makeLug(Workshop_c& shop, const Brace_s& brace, const Vector_c& start, double lap, double thickness) {
    const double gap = shop.Usual(10, 0.375), step = shop.Usual(5, 0.25), weld = brace.isTube ? 1.5 * brace.diameter : 5 * brace.diameter,
                 held = std::ceil(weld / step - (shop.HasNewValues(EqualAnywhere) ? 0.01 : 0)) * step,
                 middle = brace.face - brace.side * thickness / 2, half = brace.width / 2;
    const Vector_c back = brace.x * brace.way.x + brace.y * brace.way.y, across = Cross(brace.z, back), end = start + back * (lap + gap);
    shop.EndAt(brace.id, end, back);
    if (brace.isTube) {
        const double beyond = shop.Usual(20, 0.75), clearance = shop.Usual(1, 1.0 / 16), depth = brace.diameter + 2 * beyond;
        shop.CutOut({brace.id, end + back * held - across * (depth / 2), -back, across, held + beyond, depth, thickness + clearance});
    }
    const double length = lap + gap + held;
    return shop.MakeGusset(
        {start + brace.z * middle, back, across, {{0, -half, 0}, {length, -half, 0}, {length, half, 0}, {0, half, 0}}, thickness, brace.id},
        "LUG");
}

// Two angles or channels back to back: how wide the gap is in which their gusset lies.
std::optional<double> gapBetween(const Brace_s& brace, const Brace_s& other) {
    constexpr double overlapping = -5, most = 40, aside = 5;
    const Vector_c apart = other.node - brace.node;
    const double gap = (other.face + Dot(apart, brace.z) - brace.face) * brace.side;
    const bool isAlike = brace.diameter == 0 && other.diameter == 0 && other.side == -brace.side &&
                         Distance(brace.way, other.way) < 0.001 && Dot(brace.z, other.z) > 0.9999;
    const bool arePair = isAlike && std::abs(Dot(apart, brace.x)) < aside && gap > overlapping && gap < most;
    return arePair ? std::optional(gap) : std::nullopt;
}

// A gusset that isn't parallel to the flanges of a sloping chord comes to the round root of one of them. So far it ends before the web.
double beforeRoot(Workshop_c& shop, const Brace_s& brace, double middle, double thickness, double surface, double from, double to) {
    constexpr double step = 10, deepest = 3;
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    double highest = 0;
    for (const double z : {middle - thickness / 2, middle + thickness / 2})
        for (double x = from; x < to + step; x += step) {
            const Vector_c at = brace.node + brace.x * std::min(x, to) + brace.z * z;
            for (const Vector_c& p : shop.system.PiercingPoints(main, at, at + brace.y))
                if (const double in = Dot(p - at, brace.y) - surface; in < deepest) highest = std::max(highest, in);
        }
    constexpr double touching = 0.02;
    const double unit = shop.Usual(1, 1.0 / 16);
    return highest > touching && shop.HasNewValues(FitForTheSite) ? std::ceil(highest / unit) * unit : 0;
}

// What the brace runs through farther away from the main part than that: behind it the gusset would be a cantilever. 0: nothing
int passedBeyond(Workshop_c& shop, const Brace_s& brace, const std::vector<Obstacle_s>& inTheWay, double away) {
    constexpr double shortest = 1000;  // plates are shorter
    const std::vector<Vector_c> line = shop.system.CenterLine(brace.id);
    const Vector_c back = Normalised(brace.x * brace.way.x + brace.y * brace.way.y);
    const double half = Dot((line.front() + line.back()) / 2 - brace.node, back),  // beyond is the other end's
        most = std::min(half, away + farthest);
    for (const Obstacle_s& one : inTheWay) {
        const std::vector<Vector_c> bar = one.part ? shop.system.CenterLine(one.part) : std::vector<Vector_c>();
        if (bar.size() != 2 || Distance(bar[0], bar[1]) < shortest) continue;
        const std::vector<Vector_c> met = shop.system.PiercingPoints(one.part, line.front(), line.back());
        const Vector_c aside = Cross(brace.z, Normalised(bar[1] - bar[0]));
        const double ofNode = Dot(brace.node - bar[0], aside), ofBrace = Dot((line.front() + line.back()) / 2 - bar[0], aside);
        const Section_s section = shop.SectionOf(one.part);
        const bool isPassed = ofNode * ofBrace < 0 && std::abs(ofNode) > std::max(section.height, section.width) / 2;
        if (met.size() < 2 || !isPassed) continue;
        const double first = Dot(std::ranges::min(met, {}, [&](const Vector_c& p) { return Dot(p, back); }) - brace.node, back);
        if (first > away && first < most) return one.part;
    }
    return 0;
}

// What stands on the main part between the gusset and the place to which the brace points: it pulls beside that. 0: nothing
int standsBefore(Workshop_c& shop, const std::vector<Obstacle_s>& inTheWay, double pointsTo, double gussetFrom) {
    constexpr double shortest = 1000;  // plates are shorter
    const auto [low, high] = std::minmax(pointsTo, gussetFrom);
    for (const Obstacle_s& one : inTheWay) {
        const std::vector<Vector_c> bar = one.part ? shop.system.CenterLine(one.part) : std::vector<Vector_c>();
        const auto [first, last] = std::ranges::minmax(one.corners, {}, &Vector_c::x);
        if (bar.size() == 2 && Distance(bar[0], bar[1]) > shortest && first.x > low && last.x < high + clearance) return one.part;
    }
    return 0;
}

// A gusset that reaches out farther than the main part holds it would bend there. A beam that runs along its edge holds it, too: it gets as
// high as that, beside what ends the beam. Answers the beam.
std::optional<int> reachBeam(Workshop_c& shop, const std::vector<Obstacle_s>& inTheWay, const Brace_s& brace, const Vector_c& origin,
                             std::vector<Vector_c>& outline) {
    constexpr double shortest = 1000, parallel = 0.9999, most = 25, even = 0.5, touching = 0.1, leastWeld = 100;
    const double side = brace.way.x > 0 ? -1 : 1;  // of the edge, along the main part
    const auto along = [&](const Vector_c& p) { return p.x * side; };
    const double edge = along(std::ranges::max(outline, {}, along)), wall = std::ranges::min(outline, {}, &Vector_c::y).y;
    double tip = wall, held = 0;  // the edge ends there
    for (const Vector_c& p : outline) {
        if (along(p) > edge - touching) tip = std::max(tip, p.y);
        if (p.y < wall + touching) held = std::max(held, edge - along(p));
    }
    if (std::ranges::max(outline, {}, &Vector_c::y).y - wall < held) return {};
    const auto gapAt = [&](int beam, double out) -> std::optional<double> {
        const Vector_c at = origin + brace.x * (edge * side) + brace.y * out;
        std::optional<double> gap;
        for (const Vector_c& p : shop.system.PiercingPoints(beam, at, at + brace.x))
            if (const double there = Dot(p - at, brace.x) * side; there > -even) gap = std::min(gap.value_or(there), there);
        return gap;
    };
    for (const Obstacle_s& one : inTheWay) {
        const std::vector<Vector_c> bar = one.part ? shop.system.CenterLine(one.part) : std::vector<Vector_c>();
        if (bar.size() != 2 || Distance(bar[0], bar[1]) < shortest) continue;
        if (std::abs(Dot(Normalised(bar[1] - bar[0]), brace.y)) < parallel) continue;
        const auto gap = gapAt(one.part, (wall + tip) / 2), atTip = gapAt(one.part, tip);
        if (!gap || !atTip || std::abs(*gap - *atTip) > even || *gap > most) continue;
        double from = wall;  // beside the end plate of the beam
        for (const Obstacle_s& other : inTheWay) {
            const auto [first, last] = std::ranges::minmax(other.corners, {}, along);
            if (other.part != one.part && along(last) > edge && along(first) < edge + *gap)
                from = std::max(from, std::ranges::max(other.corners, {}, &Vector_c::y).y);
        }
        if (tip - from < leastWeld) continue;
        std::vector<Vector_c> higher;
        const double top = (edge + *gap) * side;
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector_c &p = outline[i], &next = outline[(i + 1) % outline.size()];
            const auto isOnEdge = [&](const Vector_c& q) { return along(q) > edge - touching; };
            const bool isTip = isOnEdge(p) && p.y > tip - touching;
            higher.push_back(isTip || (isOnEdge(p) && from == wall) ? Vector_c{top, p.y, 0} : p);
            if (from == wall || !isOnEdge(p) || !isOnEdge(next)) continue;
            const Vector_c below{edge * side, from, 0}, above{top, from + *gap, 0};
            higher.push_back(isTip ? above : below);
            higher.push_back(isTip ? below : above);
        }
        outline = higher;
        return one.part;
    }
    return {};
}

// A tube begins behind the lap, in the gusset's own plane, and a bar so near to it that a wide gusset would stand in it.
bool reachesBar(Workshop_c& shop, const Brace_s& brace, const Vector_c& lapEnd, std::vector<Vector_c> gusset, const Vector_c& tip) {
    if (brace.isTube || brace.diameter == 0) return brace.isTube && shop.HasNewValues(WithinWhatHolds);
    const Vector_c start = lapEnd + brace.way * shop.Usual(10, 0.375), end = start + brace.way * farthest,
                   aside = Vector_c{-brace.way.y, brace.way.x, 0} * (brace.diameter / 2);
    gusset.push_back(tip);
    return overlap(HullInPlan(std::move(gusset)), {start - aside, start + aside, end + aside, end - aside}, 0);
}

void makeGusset(Workshop_c& shop, Brace_s brace, const Brace_s* partner) {
    if (brace.isTurnedTee) throw Refused_s{"brace_is_turned", "90"};
    const int main = shop.order.joint.Get(component::qz_joint_t::main), secondary = brace.id;
    const double gap = partner ? gapBetween(brace, *partner).value_or(0) : 0;
    if (constexpr double least = 3; partner && gap < least) throw Refused_s{"no_gap_for_gusset"};
    const double thickness = shop.AsOrdered({.thickness = partner ? gap : shop.Usual(10, 0.375), .width = 1, .height = 1}).thickness;
    if (partner && std::abs(thickness - gap) > 0.5) throw Refused_s{"gusset_fills_gap", shop.Told(gap)};
    const double lug = shop.AsOrdered({.thickness = shop.Usual(10, 0.375), .width = 1, .height = 1, .before = 1}).thickness;
    if (brace.diameter > 0) {  // the gusset stands beside the lug: that of a tube lies in its slot, that of a bar beside it
        brace.face = brace.side * (brace.isTube ? lug : brace.diameter) / 2;
        if (!brace.isTube) brace.side = -brace.side;
    }
    const double middle = brace.face + brace.side * thickness / 2;

    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const auto [start, end] =
        brace.web.value_or(std::pair(Dot(axis.front() - brace.node, brace.x), Dot(axis.back() - brace.node, brace.x)));
    const Vector_c origin = brace.node + brace.z * middle;
    // A brace may lie beside the axis of the main part: where its gusset stands, that ends at the stem of a tee, not at its flange, or
    // under the middle of a flange.
    const Vector_c along = Normalised(axis.back() - axis.front()), ofNode = brace.node - axis.front();
    const bool isColumn = std::abs(Dot(along, shop.Upwards())) > 0.7, isBesideAxis = brace.leansAcross ||
                                                                                     (isColumn && shop.HasNewValues(WhereTheyStand)) ||
                                                                                     (partner && shop.HasNewValues(LevelUnderNuts));
    const double aside = middle + (isBesideAxis ? Dot(ofNode - along * Dot(ofNode, along), brace.z) : 0);
    const double nearest = std::clamp(0.0, aside - thickness / 2, aside + thickness / 2);  // to the axis: there a tube stands out most
    const auto wall = wallAt(shop, brace.wallAt, brace.z * nearest, brace.y);  // not at the node, which the main part may not reach
    const bool isBesideWall = shop.HasNewValues(ClearOfAll) && !wallAt(shop, brace.wallAt, brace.z * aside, brace.y);
    if (!wall || isBesideWall) throw Refused_s{"brace_misses_part"};
    if (shop.HasNewValues(PastTubes) && shop.IsTube(main) && shop.DiameterOf(main) == 0) {
        constexpr double flat = 0.5;
        const auto edge = wallAt(shop, brace.wallAt, brace.z * (aside + std::copysign(thickness / 2, aside)), brace.y);
        if (const auto turned = TurnedEdgeTo(shop, brace.y))
            shop.system.Warn("tube_is_turned", *turned);
        else if (!edge || std::abs(Dot(*edge - *wall, brace.wall)) > flat)
            shop.system.Warn("gusset_on_corner", shop.Told(std::abs(aside)));
    }
    const double slant = std::abs(Dot(brace.z, brace.wall));  // of a gusset that isn't quite square to the wall: its lower edge touches
    const double surface = (Dot(*wall - origin, brace.wall) + slant * thickness / 2) / Dot(brace.y, brace.wall);
    double clearFrom = surface;
    if (shop.HasNewValues()) {  // nobody gets at bolts between the flanges of a column
        const Section_s section = shop.SectionOf(main);
        const double upwards = std::abs(Dot(section.up, brace.y)), sideways = std::abs(Dot(Cross(brace.x, section.up), brace.y));
        clearFrom = std::max(surface, (upwards * section.height + sideways * section.width) / 2);
    }

    // Bolts that the leg has room for, in a row along the brace.
    const double leg = brace.width + (shop.HasNewValues(ByEdgesAndNuts) ? 0.01 : 0);  // equal braces get equal bolts wherever they lie
    const double small = !shop.HasNewValues(TightCorners) || leg > 37 ? 12 : leg > 32 ? 10 : 8;
    const double size = shop.BoltSize(leg < (shop.HasNewValues() ? 55 : 50) ? shop.Usual(small, 0.5)
                                      : leg < 70                            ? shop.Usual(16, 0.625)
                                                                            : shop.Usual(20, 0.75));
    BoltSpan_s span{3 * size, brace.width / 2, 2, 1, size};
    if (brace.diameter == 0 && webOf(shop, brace).isThere) {
        span.columns = 2;
        span.width = shop.FlangeGauge(brace.width);
        for (const double smaller : shop.BoltSizes({shop.Usual(16, 0.625), shop.Usual(12, 0.5)}))
            if (shop.EdgeOf(span.size) > (brace.width - span.width) / 2 + 0.1) span.size = std::min(span.size, smaller);
    }
    const std::vector<double> rows = shop.BoltRows(span);
    const double lap = (rows.empty() ? 0 : rows.back() - rows.front()) + 4 * size;
    const Vector_c across = Vector_c{-brace.way.y, brace.way.x, 0} * (brace.width / 2);
    double heel = shop.HasNewValues() && brace.diameter == 0 ? heelOf(shop, brace) : 0;
    if (partner && heelOf(shop, *partner) != heel) heel = 0;  // they form a cross
    const Vector_c gauge = Normalised(across) * (-heel * shop.GaugeBeyondMiddle(brace.width));

    std::vector<Obstacle_s> inTheWay = obstacles(shop, brace, thickness);
    if (shop.HasNewValues(WebsOnStems))  // a web between them keeps them apart
        std::erase_if(inTheWay, [](const Obstacle_s& one) { return one.isBehind; });
    if (shop.HasNewValues(OnLeaningSteel)) {
        const double reach = (clearFrom + clearance + brace.width / 2 * std::abs(brace.way.x)) / brace.way.y + lap;  // without that bar
        if (const int passed = passedBeyond(shop, brace, inTheWay, reach)) throw Refused_s{"brace_runs_through", shop.system.Name(passed)};
    }
    std::map<int, bool> clashes;
    const auto standsInBrace = [&](int part) {  // not what it passes at a little distance
        if (!part || !shop.HasNewValues(PastOthers)) return true;
        const auto [known, isNew] = clashes.try_emplace(part);
        if (isNew) known->second = shop.system.Clash(secondary, part);
        return known->second;
    };
    const double step = shop.Usual(5, 0.25);
    const bool isNew = shop.HasNewValues(EqualAnywhere);
    bool isInTheWay = false;
    std::optional<double> lacking;  // of the main part, where the gusset is clear of it
    for (double from = step; from < farthest; from += step) {
        const Vector_c a = brace.way * from, b = brace.way * (from + lap),
                       c = brace.way *
                           std::max(from + lap, std::min(from + lap + farthest, brace.length / 2));  // beyond is the other end's
        const std::vector<Vector_c> corners{a - across, a + across, b + across, b - across},
            besideGusset{b - across, b + across, b + brace.way * lap + across, b + brace.way * lap - across},
            body{a - across, a + across, c + across, c - across};
        const auto [low, high] = std::ranges::minmax(corners, {}, &Vector_c::x);
        const auto [nearest, farthestOut] = std::ranges::minmax(corners, {}, &Vector_c::y);
        if (nearest.y < clearFrom + clearance) continue;
        if (const double over = std::max(start - low.x, high.x - end); over > 0) {
            const double upwards = Dot(brace.x, shop.Upwards()) * (over == high.x - end ? 1 : -1);
            if (!lacking && upwards > Workshop_c::nearlyUpright) shop.columnLacks = over;  // at its head
            if (!lacking) lacking = over;
            continue;
        }
        // Where it is welded it is the deeper the farther it reaches, on the side to which the brace goes.
        const double deeper = (farthestOut.y - surface) / 2;
        std::vector<Vector_c> outline = corners;
        double lowest = std::max(low.x - deeper, start), highest = std::min(high.x + deeper, end);
        if (reachesBar(shop, brace, b, corners, {brace.way.x < 0 ? lowest : highest, surface, 0})) {
            const double behindLap = b.x + (b.y - surface) * brace.way.y / brace.way.x;
            (brace.way.x < 0 ? lowest : highest) = brace.way.x < 0 ? std::max(lowest, behindLap) : std::min(highest, behindLap);
        }
        outline.push_back({brace.way.x < 0 ? lowest : low.x, surface, 0});
        outline.push_back({brace.way.x > 0 ? highest : high.x, surface, 0});
        const double unit = shop.Usual(1, 1.0 / 16), slack = isNew ? unit / 2 : 0;  // as much as the outline is rounded by
        const auto rounded = [&](double at) { return isNew ? shop.Nearest(at, unit) : std::round(at / unit) * unit; };
        const std::vector<Vector_c> exact = HullInPlan(outline);
        for (Vector_c& p : outline) p = {rounded(p.x), surface + rounded(p.y - surface), 0};
        outline = HullInPlan(std::move(outline));
        const auto isMet = [&](const Obstacle_s& one) {
            const auto reaches = [&](const std::vector<Vector_c>& shape) {
                return overlap(shape, one.corners, slack) && (one.bar.empty() || overlap(shape, one.bar, slack));
            };
            return reaches(one.isBesideGusset ? corners
                           : isNew            ? exact
                                              : outline) ||
                   (!one.brace && (reaches(besideGusset) || (reaches(body) && standsInBrace(one.part))));
        };
        if (std::ranges::any_of(inTheWay, isMet)) {
            isInTheWay = true;
            continue;
        }

        const auto inSpace = [&](const Vector_c& p) { return brace.node + brace.x * p.x + brace.y * p.y; };
        const Vector_c back = brace.x * brace.way.x + brace.y * brace.way.y;
        const double before = beforeRoot(shop, brace, middle, thickness, surface, std::min(lowest, low.x), std::max(highest, high.x));
        for (Vector_c& p : outline)
            if (p.y < surface + before) p.y = surface + before;
        const auto beam = shop.HasNewValues(ChevronsOfTube) ? reachBeam(shop, inTheWay, brace, origin, outline) : std::nullopt;
        const int gusset = shop.MakeGusset({origin, brace.x, brace.y, outline, thickness}, "GUSSET");
        if (beam) shop.WeldOnSiteTo(*beam, gusset);
        const Plate_s field{secondary, inSpace((a + b) / 2 + gauge) + brace.z * brace.face, brace.z * -brace.side, back, 0, brace.width,
                            lap};
        std::vector<int> bolted{gusset, secondary};
        if (brace.diameter > 0)
            bolted[1] = makeLug(shop, brace, inSpace(a), lap, lug);
        else
            shop.EndAt(secondary, inSpace(a), back);
        if (partner) {
            shop.EndAt(partner->id, inSpace(a), back);
            bolted.push_back(partner->id);
        }
        shop.MakeBolts(field, span, bolted, shop.UsualBolts());
        const auto isCrossed = [&](const Obstacle_s& one) {
            return one.brace && doCross(shop, secondary, one.brace) && shop.system.Clash(secondary, one.brace);
        };
        if (std::ranges::any_of(inTheWay, isCrossed)) shop.system.Warn("braces_clash");
        const double pointsTo = brace.way.x / brace.way.y * surface, gussetFrom = brace.way.x > 0 ? low.x : high.x;
        if (const int before = standsBefore(shop, inTheWay, pointsTo, gussetFrom))
            shop.system.Warn("gusset_stands_behind", shop.system.Name(before));
        return;
    }
    if (lacking && !isInTheWay) throw Refused_s{"part_ends_at_gusset", shop.ToldToClear(*lacking)};
    throw Refused_s{"no_room_for_gusset"};
}

}  // namespace

void MakeBraceGussets(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    if (RiseFromHead(shop)) {
        try {
            return MakeTubeJoints(shop);
        } catch (const Refused_s& refused) {  // a hip at the corner of a square column, which its beams don't let turn
            if (refused.reason != std::string_view("tube_is_turned")) throw;
            shop.TakeBack();
        }
    }
    std::vector<Brace_s> braces;
    for (int i = 0; i < count; ++i) braces.push_back(braceOf(shop, joint.Get(joint.secondaries[i])));
    while (!braces.empty()) {
        const Brace_s brace = braces.front();
        braces.erase(braces.begin());
        const auto partner = std::ranges::find_if(braces, [&](const Brace_s& other) { return gapBetween(brace, other).has_value(); });
        makeGusset(shop, brace, partner == braces.end() ? nullptr : &*partner);
        if (partner != braces.end()) braces.erase(partner);
    }
}

bool MakeStays(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    if (!shop.HasNewValues(StaysOnCleats)) return false;
    try {
        for (int i = 0; i < std::min(joint.Get(joint.count), int(joint.MostSecondaries)); ++i)
            if (!braceOf(shop, joint.Get(joint.secondaries[i])).web) return false;
        MakeBraceGussets(shop);
        return true;
    } catch (const Refused_s&) {
        shop.TakeBack();
        return false;
    }
}

bool AreBraces(Workshop_c& shop, bool maybeSquareTubes) {
    constexpr double level = 0.2, upright = 0.999;
    const double least = std::sin(std::numbers::pi / 9), most = std::cos(std::numbers::pi / 9), longestRung = 1000,  // of a ladder
        steepestTie = 0.26;
    const component::qz_joint_t& joint = shop.order.joint;
    try {
        for (int i = 0; i < std::min(joint.Get(joint.count), int(joint.MostSecondaries)); ++i) {
            const Brace_s brace = braceOf(shop, joint.Get(joint.secondaries[i]));
            const Vector_c back = brace.x * brace.way.x + brace.y * brace.way.y, inside = brace.node + back * farthest;
            const bool isRod = brace.diameter > 0 && !brace.isTube && std::abs(Dot(back, shop.Upwards())) < steepestTie,
                       isTieRod = isRod && brace.length > longestRung && shop.HasNewValues(WhereTheyStand),
                       leans = (std::abs(brace.way.x) > least || isTieRod) && std::abs(brace.way.x) < most;
            // A rafter or a hip may be a square tube, a chevron under a beam is a brace.
            const bool isUpright = std::abs(Dot(brace.x, shop.Upwards())) < level && std::abs(Dot(brace.z, shop.Upwards())) < level;
            const bool hasLug = brace.isSquare ? maybeSquareTubes && isUpright : brace.diameter > 0;
            const bool isPostOfRailing = brace.isTube && Dot(back, shop.Upwards()) > upright && shop.HasNewValues(HoweverDrawn);
            if (isPostOfRailing) return false;  // on a stringer: a lug has no stiffness sideways
            if (leans && (hasLug || brace.isTurnedTee || (!brace.isSquare && webOf(shop, brace).isOfTee))) continue;
            if (!leans || brace.isSquare || shop.IsEnclosed(brace.id, inside, brace.z * brace.width)) return false;
        }
        return true;
    } catch (const Refused_s&) {  // it has no side to lie on a gusset with
        return false;
    }
}
