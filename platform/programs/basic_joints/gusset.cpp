// Gusset: a brace lies flat on a plate that is welded to the main part, and is bolted to it. It begins where it and the plate are clear of
// all that other components have joined to the main part: the beam in the corner, its end plate, the base plate.

#include <algorithm>
#include <array>
#include <numbers>
#include <optional>
#include <tuple>

#include "geometry/vector_math.h"
#include "workshop.h"

using namespace geometry;

namespace {

constexpr double clearance = 10, farthest = 2000;

struct Obstacle_s {
    std::vector<Vector_c> corners;
    bool isBrace = false;  // others may cross it, in an X
};

// The brace in the plane of the two axes: x along the main part, y away from it, z from the axes to the face that the gusset lies on.
struct Brace_s {
    int id = 0;
    Vector_c node{}, x{}, y{}, z{};
    Vector_c way{};    // along the brace, away from the node, in these axes
    double width = 0;  // in the plane
    double face = 0;   // where the gusset touches it, with its thickness on
    double side = 1;   // this side
    double length = 0;
};

// The side of the section that is flat, with nothing beside it that stands out farther: how far from the middle, and which one. Tubes are
// rounded at its edges.
std::pair<double, double> flatFace(Workshop_c& shop, int brace, const Vector_c& middle, const Vector_c& across, const Vector_c& z,
                                   double width) {
    constexpr double beyond = 1000, rounding = 1;
    for (const double side : {1.0, -1.0}) {
        std::array<double, 3> heights;
        for (size_t i = 0; i < heights.size(); ++i) {
            const Vector_c p = middle + across * (width * 0.4 * (double(i) - 1));
            heights[i] = -beyond;
            for (const Vector_c& met : shop.system.PiercingPoints(brace, p - z * beyond, p + z * beyond))
                heights[i] = std::max(heights[i], Dot(met - middle, z) * side);
        }
        const auto [low, high] = std::ranges::minmax(heights);
        if (low > -beyond && high - low < rounding && high - heights[1] < 0.1) return {high * side, side};
    }
    throw Refused_s();
}

Brace_s braceOf(Workshop_c& shop, int id) {
    const std::vector<Vector_c> main = shop.system.CenterLine(shop.order.joint.Get(component::qz_joint_t::main)),
                                line = shop.system.CenterLine(id);
    if (main.size() < 2 || line.size() != 2) throw Refused_s();
    const Vector_c along = Normalised(main.back() - main.front());
    const auto toAxis = [&](const Vector_c& p) { return Length(Cross(p - main.front(), along)); };
    const bool atStart = toAxis(line[0]) < toAxis(line[1]);
    const Vector_c &end = line[atStart ? 0 : 1], &other = line[atStart ? 1 : 0], back = Normalised(other - end);

    Brace_s brace{.id = id, .x = along, .y = Normalised(back - along * Dot(back, along))};
    if (std::abs(Dot(back, along)) > 0.98) throw Refused_s();
    brace.z = Cross(brace.x, brace.y);
    brace.way = {Dot(back, brace.x), Dot(back, brace.y), 0};
    brace.length = Distance(end, other);
    brace.node = end - back * (Dot(end - main.front(), brace.y) / brace.way.y);
    const Section_s section = shop.SectionOf(id);
    const Vector_c across = Cross(brace.z, back), side = Cross(back, section.up);
    brace.width = std::abs(Dot(section.up, across)) * section.height + std::abs(Dot(side, across)) * section.width;
    const Vector_c middle = (end + other) / 2;
    std::tie(brace.face, brace.side) = flatFace(shop, id, middle, across, brace.z, brace.width);
    brace.face += Dot(middle - brace.node, brace.z);
    return brace;
}

// Another brace in the same plane: the strip that it covers, as its box would fill the whole bay.
std::optional<Obstacle_s> leaningOf(Workshop_c& shop, const Brace_s& brace, int id) {
    std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2 || Length(line[1] - line[0]) < 1000) return {};  // plates are shorter
    for (Vector_c& p : line) p = {Dot(p - brace.node, brace.x), Dot(p - brace.node, brace.y), Dot(p - brace.node, brace.z)};
    const Vector_c along = Normalised(line[1] - line[0]);
    if (std::min(std::abs(along.x), std::abs(along.y)) < 0.1 || std::abs(along.z) > 0.1) return {};
    const Section_s section = shop.SectionOf(id);
    const Vector_c aside = Vector_c{-along.y, along.x, 0} * (std::max(section.height, section.width) / 2 + clearance);
    return Obstacle_s{{line[0] - aside, line[1] - aside, line[1] + aside, line[0] + aside}, true};
}

// A brace in another plane: it begins at its own gusset, which stands in the way in its place.
bool leavesPlane(Workshop_c& shop, const Brace_s& brace, int id) {
    const std::vector<Vector_c> line = shop.system.CenterLine(id);
    if (line.size() != 2 || Length(line[1] - line[0]) < 1000) return false;
    const Vector_c along = Normalised(line[1] - line[0]);
    return std::abs(Dot(along, brace.z)) > 0.3 && std::abs(Dot(along, brace.x)) > 0.1;
}

// What stands in the way, in the plane of the brace.
std::vector<Obstacle_s> obstacles(Workshop_c& shop, const Brace_s& brace, double thickness) {
    const component::qz_joint_t& joint = shop.order.joint;
    const double reach = std::abs(brace.face) + thickness + clearance;
    std::vector<int> secondaries;
    for (int i = 0; i < joint.Get(joint.count); ++i) secondaries.push_back(joint.Get(joint.secondaries[i]));
    std::vector<Obstacle_s> found;
    std::vector<int> parts = shop.system.JoinedParts(joint.Get(joint.main), joint.Get(joint.id));
    std::erase_if(parts, [&](int id) {
        const bool isOwn = std::ranges::count(secondaries, id) > 0;
        if (isOwn || leavesPlane(shop, brace, id)) return true;
        const std::optional<Obstacle_s> other = leaningOf(shop, brace, id);
        if (other) found.push_back(*other);
        return other.has_value();
    });
    if (!shop.system.SetPlane(brace.node, brace.node + brace.x * 1000, brace.node + brace.y * 1000)) throw Refused_s();
    for (const int id : parts) {
        const auto& [low, high] = shop.system.Extrema(id);
        const double x0 = low.x - clearance, y0 = low.y - clearance, x1 = high.x + clearance, y1 = high.y + clearance;
        if (low.z < reach && high.z > -reach) found.push_back({{{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}}});
    }
    shop.LeavePlane();
    return found;
}

bool overlap(const std::vector<Vector_c>& polygon, const std::vector<Vector_c>& other) {  // both are convex: no line may part them
    std::vector<Vector_c> axes;
    for (const std::vector<Vector_c>* one : {&polygon, &other})
        for (size_t i = 0; i < one->size(); ++i) axes.push_back(Cross((*one)[(i + 1) % one->size()] - (*one)[i], {0, 0, 1}));
    return std::ranges::none_of(axes, [&](const Vector_c& axis) {
        const auto along = [&](const Vector_c& p) { return Dot(p, axis); };
        const auto [a, b] = std::ranges::minmax(polygon, {}, along);
        const auto [c, d] = std::ranges::minmax(other, {}, along);
        return along(b) <= along(c) || along(d) <= along(a);
    });
}

std::vector<Vector_c> hullOf(std::vector<Vector_c> points) {
    std::ranges::sort(points, {}, [](const Vector_c& p) { return std::pair(p.x, p.y); });
    std::vector<Vector_c> hull;
    for (int half = 0; half < 2; ++half) {
        const size_t first = hull.size();
        for (const Vector_c& p : points) {
            while (hull.size() >= first + 2 && Cross(hull.back() - hull[hull.size() - 2], p - hull.back()).z <= 0) hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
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

// Where the bolts of an angle lie: from the middle of its leg, away from the other one.
double gaugeBeyondMiddle(Workshop_c& shop, double leg) {
    struct Row_s {
        double leg, gauge;  // in inches, from the heel
    };
    static constexpr Row_s usual[] = {{8, 4.5}, {7, 4}, {6, 3.5}, {5, 3}, {4, 2.5}, {3.5, 2}, {3, 1.75}, {2.5, 1.375}, {2, 1.125}};
    for (const auto& [width, gauge] : usual)
        if (shop.SetsOutFromTop() && std::abs(leg - width * Workshop_c::inch) < 1) return (gauge - width / 2) * Workshop_c::inch;
    return shop.Usual(5, 0.25);
}

void makeGusset(Workshop_c& shop, int secondary) {
    const Brace_s brace = braceOf(shop, secondary);
    const int main = shop.order.joint.Get(component::qz_joint_t::main);
    const double thickness = shop.AsOrdered({.thickness = shop.Usual(10, 0.375), .width = 1, .height = 1}).thickness;
    const double middle = brace.face + brace.side * thickness / 2;

    const std::vector<Vector_c> axis = shop.system.CenterLine(main);
    const double start = Dot(axis.front() - brace.node, brace.x), end = Dot(axis.back() - brace.node, brace.x);
    double surface = -farthest;  // of the main part: in its middle, as the axis of the brace may miss it
    const Vector_c origin = brace.node + brace.z * middle, inMain = origin + brace.x * ((start + end) / 2);
    for (const Vector_c& p : shop.system.PiercingPoints(main, inMain, inMain + brace.y))
        surface = std::max(surface, Dot(p - inMain, brace.y));
    if (surface <= -farthest) throw Refused_s();
    double clearFrom = surface;
    if (shop.HasNewValues()) {  // nobody gets at bolts between the flanges of a column
        const Section_s section = shop.SectionOf(main);
        const double upwards = std::abs(Dot(section.up, brace.y)), sideways = std::abs(Dot(Cross(brace.x, section.up), brace.y));
        clearFrom = std::max(surface, (upwards * section.height + sideways * section.width) / 2);
    }

    // Bolts that the leg has room for, in a row along the brace.
    const double size = brace.width < (shop.HasNewValues() ? 55 : 50) ? shop.Usual(12, 0.5)
                        : brace.width < 70                            ? shop.Usual(16, 0.625)
                                                                      : shop.Usual(20, 0.75);
    BoltSpan_s span{3 * size, brace.width / 2, 2, 1, size};
    const std::vector<double> rows = shop.BoltRows(span);
    const double lap = (rows.empty() ? 0 : rows.back() - rows.front()) + 4 * size;
    const Vector_c across = Vector_c{-brace.way.y, brace.way.x, 0} * (brace.width / 2);
    const double heel = shop.HasNewValues() ? heelOf(shop, brace) : 0;
    const Vector_c gauge = Normalised(across) * (-heel * gaugeBeyondMiddle(shop, brace.width));

    const std::vector<Obstacle_s> inTheWay = obstacles(shop, brace, thickness);
    const double step = shop.Usual(5, 0.25);
    for (double from = step; from < farthest; from += step) {
        const Vector_c a = brace.way * from, b = brace.way * (from + lap),
                       c = brace.way *
                           std::max(from + lap, std::min(from + lap + farthest, brace.length / 2));  // beyond is the other end's
        const std::vector<Vector_c> corners{a - across, a + across, b + across, b - across},
            body{a - across, a + across, c + across, c - across};
        const auto [low, high] = std::ranges::minmax(corners, {}, &Vector_c::x);
        const auto [nearest, farthestOut] = std::ranges::minmax(corners, {}, &Vector_c::y);
        if (nearest.y < clearFrom + clearance || low.x < start || high.x > end) continue;
        // Where it is welded it is the deeper the farther it reaches, on the side to which the brace goes.
        const double deeper = (farthestOut.y - surface) / 2;
        std::vector<Vector_c> outline = corners;
        outline.push_back({brace.way.x < 0 ? std::max(low.x - deeper, start) : low.x, surface, 0});
        outline.push_back({brace.way.x > 0 ? std::min(high.x + deeper, end) : high.x, surface, 0});
        const double unit = shop.Usual(1, 1.0 / 16);
        for (Vector_c& p : outline) p = {std::round(p.x / unit) * unit, surface + std::round((p.y - surface) / unit) * unit, 0};
        outline = hullOf(std::move(outline));
        const auto isMet = [&](const Obstacle_s& one) {
            return overlap(outline, one.corners) || (!one.isBrace && overlap(body, one.corners));
        };
        if (std::ranges::any_of(inTheWay, isMet)) continue;

        const auto inSpace = [&](const Vector_c& p) { return brace.node + brace.x * p.x + brace.y * p.y; };
        const Vector_c back = brace.x * brace.way.x + brace.y * brace.way.y;
        const int gusset = shop.MakeGusset({origin, brace.x, brace.y, outline, thickness}, "GUSSET");
        shop.EndAt(secondary, inSpace(a), back);
        const Plate_s field{secondary, inSpace((a + b) / 2 + gauge) + brace.z * brace.face, brace.z * -brace.side, back, 0, brace.width,
                            lap};
        shop.MakeBolts(field, span, {gusset, secondary}, shop.UsualBolts());
        return;
    }
    throw Refused_s();
}

}  // namespace

void MakeBraceGussets(Workshop_c& shop) {
    const component::qz_joint_t& joint = shop.order.joint;
    const int count = joint.Get(joint.count);
    if (count < 1 || count > int(joint.MostSecondaries)) throw Refused_s();
    for (int i = 0; i < count; ++i) makeGusset(shop, joint.Get(joint.secondaries[i]));
}

bool AreBraces(Workshop_c& shop) {
    const double least = std::sin(std::numbers::pi / 9), most = std::cos(std::numbers::pi / 9);
    const component::qz_joint_t& joint = shop.order.joint;
    try {
        for (int i = 0; i < std::min(joint.Get(joint.count), int(joint.MostSecondaries)); ++i) {
            const Brace_s brace = braceOf(shop, joint.Get(joint.secondaries[i]));
            const Vector_c inside = brace.node + (brace.x * brace.way.x + brace.y * brace.way.y) * farthest;
            const bool leans = std::abs(brace.way.x) > least && std::abs(brace.way.x) < most;
            if (!leans || shop.IsEnclosed(brace.id, inside, brace.z * brace.width)) return false;  // a rafter may be a tube
        }
        return true;
    } catch (const Refused_s&) {  // it has no side to lie on a gusset with
        return false;
    }
}
