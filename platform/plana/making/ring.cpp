/*
 * Finds equal parts that stand round a tube and tells at which angle they do. ringsOf turns each
 * part back about the tube's axis by its own angle, so that equal parts look the same wherever
 * they stand, groups them by that and keeps a group if its angles, or that of a bracket in it, are
 * askew. spokeAt, traceAt and wayOfSpoke work in a view of the tube instead and give the points
 * and directions to measure by. The tube must be the first of the parts throughout, and an empty
 * result means that there is nothing to measure.
 */
#include "plana/making/ring.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>
#include <string>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/queries.h"

namespace drawings {

namespace {

struct Spoke_s {
    int part = 0;
    std::string mark;
    double along = 0, angle = 0;         // where it stands on the tube, in radians
    std::array<Vector_c, 3> turnedBack;  // its middle and two of its axes, as they would be at the angle 0
    // The place along the tube is left out, so equal parts at other heights are alike too. Middles
    // may differ by 0.5; the axes have length 1, so 1e-3 is about 0.06 degrees there.
    bool IsLike(const Spoke_s& other) const {
        const auto isNear = [&](size_t i, double tolerance) { return geometry::Distance(turnedBack[i], other.turnedBack[i]) < tolerance; };
        return mark == other.mark && isNear(0, 0.5) && isNear(1, 1e-3) && isNear(2, 1e-3);
    }
};

std::optional<Spoke_s> spokeOf(int part, const geoTransformation_t& tube, const Vector_c& axis) {
    const auto own = ownSystem(part);
    geometry::Extrema_c box;
    if (!own || !extentIn(*own, part, box)) return {};
    const geoTransformation_t system = systemOf(*own);
    const auto direction = [&](const Vector_c& p) {
        return geometry::TransformDirection(tube.toLocal, geometry::TransformDirection(system.toGlobal, p));
    };
    const Vector_c middle =
        geometry::TransformPoint(tube.toLocal, geometry::TransformPoint(system.toGlobal, (box.min + box.max) / 2)) - axis;
    // So close to the axis, the direction from it to the middle tells nothing.
    if (std::hypot(middle.y, middle.z) < 1) return {};
    Spoke_s spoke{part, all().GetPositionText(part, 2), middle.x, std::atan2(middle.z, middle.y), {}};
    const double c = std::cos(spoke.angle), s = std::sin(spoke.angle);
    // Turns by minus the angle about x: a middle at y 0, z 100 has the angle 90 degrees and comes
    // back as y 100, z 0.
    const auto back = [&](const Vector_c& p) { return Vector_c{p.x, p.y * c + p.z * s, p.z * c - p.y * s}; };
    spoke.turnedBack = {back({0, middle.y, middle.z}), back(direction({1, 0, 0})), back(direction({0, 1, 0}))};
    // Without a mark, IsLike could take different parts for equal ones.
    return spoke.mark.empty() ? std::nullopt : std::optional(spoke);
}

// Round a hoop with slanting legs the box that is turned as its first leg lies in the air.
bool hasSlantingLegs(int part) {
    // About 0.6 degrees. A cosine near 1 is 1 - a * a / 2, so the same angle also bounds legs in
    // line with the first. A leg at 45 degrees gives 0.71 and slants.
    constexpr double square = 0.01;
    if (!state().modelLibrary->IsPolybeam(part)) return false;
    const geometry::SystemScope scope{geoTransformation_t()};
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    const auto wayOf = [&line](size_t leg) { return geometry::Normalised(line[leg + 1] - line[leg]); };
    for (size_t leg = 1; leg + 1 < line.size(); ++leg) {
        const double along = std::abs(geometry::Dot(wayOf(leg), wayOf(0)));
        if (along > square && along < 1 - square * square / 2) return true;
    }
    return false;
}

// Counts the quarter turns between the angles: 0 and 270 degrees give 3, which is square, 0 and 30
// give 0.33, which is askew. The tolerance is 0.18 degrees.
bool isAskewTo(double angle, double other) {  // neither in line with it nor square
    const double quarters = (other - angle) / (std::numbers::pi / 2);
    return std::abs(quarters - std::round(quarters)) > 0.002;
}

struct Line_s {
    Vector_c a, b;
};

// Sides that run apart, as of a lug that tapers to one side only, don't tell how it stands on the tube. Its foot does, where that is
// straight.
std::optional<Vector_c> squareToFoot(const std::vector<Line_s>& edges, const Vector_c& axis, const Vector_c& out) {
    // The foot is the edge nearest to the axis whose normal is within about 26 degrees of `out`
    // and that has at least half the width of the part: at a width of 100, an edge of 40 is passed
    // over.
    constexpr double inwards = 0.9;  // cosine
    const Vector_c aside{-out.y, out.x, 0};
    double low = 1e300, high = -1e300;
    for (const Line_s& edge : edges)
        for (const Vector_c& end : {edge.a, edge.b}) {
            low = std::min(low, geometry::Dot(end, aside));
            high = std::max(high, geometry::Dot(end, aside));
        }
    std::optional<Vector_c> found;
    double nearest = 1e300;
    for (const Line_s& edge : edges) {
        const Vector_c way = edge.b - edge.a, square = geometry::Normalised(Vector_c{-way.y, way.x, 0});
        const double away = geometry::Dot((edge.a + edge.b) / 2 - axis, out), along = geometry::Dot(square, out);
        if (std::abs(along) < inwards || geometry::Length(way) < (high - low) / 2 || away > nearest) continue;
        nearest = away;
        found = along < 0 ? square * -1.0 : square;
    }
    return found;
}

struct Spread_s {            // of a part round a tube, seen from its end
    Vector_c axis, middle;   // of the tube and of the part
    Vector_c along;          // in which it runs outwards
    bool isBracket = false;  // beside the tube, and it can be set by this way
};

// `seen` flattens points to the plane square to the tube, where everything below is reckoned.
// Parallel sides give the direction themselves; otherwise the foot does, and failing that the line
// halfway between the sides.
std::optional<Spread_s> spreadOf(int part, const Vector_c& axis, const std::function<Vector_c(const Vector_c&)>& seen) {
    const solids::Solid_t solid = plainSolid(part);
    const solids::Mass_s mass = solid ? solids::GetMass(solid) : solids::Mass_s();
    if (!(mass.volume > 0)) return {};
    const Vector_c middle = seen(mass.moment / mass.volume), out = geometry::Normalised(middle - axis);
    std::vector<Line_s> edges;
    for (const solids::Edge_s& edge : solid->edges)
        edges.push_back({seen(solid->vertices[size_t(edge.a)]), seen(solid->vertices[size_t(edge.b)])});
    std::array<Vector_c, 2> sides;  // the longest on the left and on the right
    for (const auto& [a, b] : edges) {
        const Vector_c way = b - a;
        // The sign tells on which side of the line from axis to middle the edge lies.
        Vector_c& side = sides[geometry::Cross(out, (a + b) / 2 - middle).z > 0];
        constexpr double outwards = 0.7;  // cosine
        const double length = geometry::Length(way), along = geometry::Dot(way, out);
        // The longest edge within about 45 degrees of outwards wins. The 0.01 keeps the first of
        // edges that coincide in this view and shuts out those along the tube, which have no
        // length here.
        if (std::abs(along) > outwards * length && length > geometry::Length(side) + 0.01) side = along < 0 ? way * -1.0 : way;
    }
    // With a side missing, the direction to the middle has to do, and isBracket stays false.
    if (std::ranges::count(sides, Vector_c())) return Spread_s{axis, middle, out};
    constexpr double inLine = 0.001;
    // Both sides point outwards by now, so their sum halves the angle between them: 10 and 30
    // degrees give 20.
    const Vector_c left = geometry::Normalised(sides[0]), right = geometry::Normalised(sides[1]),
                   between = geometry::Normalised(left + right);
    const bool areParallel = std::abs(geometry::Cross(left, right).z) < inLine;
    const auto square = areParallel ? std::nullopt : squareToFoot(edges, axis, out);
    Spread_s spread{axis, middle, square.value_or(between)};
    const auto isBeyond = [&](const Line_s& edge) { return geometry::Dot(edge.a - axis, spread.along) > 0; };
    const bool isEven = std::abs(geometry::Cross(between, out).z) < inLine;
    // Tapering sides without a foot count if they taper evenly about the line from the axis to the
    // middle. A part that reaches back past the axis is no bracket.
    spread.isBracket = (areParallel || square || isEven) && std::ranges::all_of(edges, isBeyond);
    return spread;
}

// By its sides, which stand square to the tube; a cut plate may have any, and counts where they run outwards. None: it is no bracket, as a
// plate along the tube, which is told from its edge.
std::optional<double> angleOfBracket(const Spoke_s& spoke, const drCoordinateSystem_s& tube, const Vector_c& axis) {
    constexpr double inLine = 1 - 1e-6;
    const Vector_c &x = spoke.turnedBack[1], &y = spoke.turnedBack[2];
    const std::array ways{x, y, geometry::Cross(x, y)};
    const auto normal = normalOf(spoke.part, tube);
    const auto isOutwards = [](const Vector_c& way) { return std::abs(way.y) > inLine; };
    // A plate must lie square to the tube, and one of the part's own axes must run along it, both
    // to within about 0.08 degrees.
    if ((normal && std::abs(normal->x) < inLine) ||
        std::ranges::none_of(ways, [](const Vector_c& way) { return std::abs(way.x) > inLine; }))
        return {};
    if (state().modelLibrary->IsContourPlate(spoke.part)) {
        if (std::ranges::any_of(ways, isOutwards)) return spoke.angle;
        const auto spread = spreadOf(spoke.part, {axis.y, axis.z, 0}, [system = systemOf(tube)](const Vector_c& p) {
            const Vector_c at = geometry::TransformPoint(system.toLocal, p);
            return Vector_c{at.y, at.z, 0};
        });
        return spread && spread->isBracket ? std::optional(std::atan2(spread->along.y, spread->along.x)) : std::nullopt;
    }
    // One axis runs along the tube, so the other two are square to it. Either will do, as they
    // differ by a quarter turn, which isAskewTo doesn't count. A side at 10 degrees on a spoke at
    // 30 gives 40.
    const Vector_c& side = *std::ranges::min_element(ways, {}, [](const Vector_c& way) { return std::abs(way.x); });
    return spoke.angle + std::atan2(side.z, side.y);
}

}  // namespace

bool isRoundBar(int part) {
    model::store::Value_t type;
    const std::string* text = state().modelLibrary->GetReportValue(part, "PROFILE_TYPE", type) ? std::get_if<std::string>(&type) : nullptr;
    return text && (*text == "RU" || *text == "RO");
}

std::vector<std::vector<int>> ringsOf(const std::vector<int>& parts) {
    constexpr size_t fewest = 3;
    if (parts.size() < 2 || !model().Get<db_part_s>(parts.front()) || !isRoundBar(parts.front())) return {};
    const auto own = ownSystem(parts.front());
    geometry::Extrema_c tube;
    if (!own || !extentIn(*own, parts.front(), tube)) return {};
    const Vector_c middle = (tube.min + tube.max) / 2;
    std::vector<std::vector<Spoke_s>> alike;
    for (size_t i = 1; i < parts.size(); ++i) {
        const bool mayBeSpoke = model().Get<db_part_s>(parts[i]) && !hasSlantingLegs(parts[i]);
        const auto spoke = mayBeSpoke ? spokeOf(parts[i], systemOf(*own), {0, middle.y, middle.z}) : std::nullopt;
        if (!spoke) continue;
        // Compared with the first of each group, so that small differences can't add up from one
        // part to the next.
        const auto known = std::ranges::find_if(alike, [&](const auto& ring) { return ring.front().IsLike(*spoke); });
        known == alike.end() ? alike.push_back({*spoke}) : known->push_back(*spoke);
    }
    std::vector<std::vector<int>> rings;
    for (std::vector<Spoke_s>& ring : alike) {
        const auto isAskew = [&](const Spoke_s& spoke) { return isAskewTo(ring.front().angle, spoke.angle); };
        const auto isAskewBracket = [&](const Spoke_s& spoke) {
            const auto angle = angleOfBracket(spoke, *own, middle);
            return angle && isAskewTo(0, *angle);
        };
        // Three at 0, 120 and 240 degrees are a ring, as 120 is 1.33 quarters from the first; four
        // at quarter turns are none.
        const bool isRing = ring.size() >= fewest && std::ranges::any_of(ring, isAskew);
        // Brackets are measured from the tube's own sides, not from the first of the group, so a
        // single one can be askew.
        if (!isRing && std::ranges::none_of(ring, isAskewBracket)) continue;
        // Rounding lets parts of one level go by their angle, even if their places along the tube
        // differ by tiny errors.
        std::ranges::sort(ring, {}, [](const Spoke_s& spoke) { return std::pair(std::lround(spoke.along), spoke.angle); });
        std::ranges::transform(ring, std::back_inserter(rings.emplace_back()), &Spoke_s::part);
    }
    return rings;
}

namespace {

// Takes the view to look along the tube, so the middle of the tube's extent in x and y is its
// axis.
std::optional<Spread_s> spreadOf(int part, const drView_s& view) {
    const std::vector<int> parts = partsIn(view);
    geometry::Extrema_c tube;
    if (parts.empty() || !extentIn(view, parts.front(), tube)) return {};
    const auto seen = [system = systemOf(view.system)](const Vector_c& p) {
        const Vector_c at = geometry::TransformPoint(system.toLocal, p);
        return Vector_c{at.x, at.y, 0};
    };
    return spreadOf(part, {(tube.min.x + tube.max.x) / 2, (tube.min.y + tube.max.y) / 2, 0}, seen);
}

}  // namespace

std::optional<Vector_c> spokeAt(int part, const drView_s& view) {
    const auto spread = spreadOf(part, view);
    // Drops the middle square onto the line through the axis: one that is 100 out and 10 aside
    // gives the point 100 out on that line.
    return spread ? std::optional(spread->axis + spread->along * geometry::Dot(spread->middle - spread->axis, spread->along))
                  : std::nullopt;
}

std::optional<Vector_c> traceAt(int plate, int word, const drView_s& view) {
    const std::vector<int> parts = partsIn(view);
    const auto normal = normalOf(plate, view.system);
    geometry::Extrema_c tube, own;
    if (!normal || parts.empty() || !extentIn(view, parts.front(), tube) || !extentIn(view, plate, own)) return {};
    const geometry::SystemScope scope(systemOf(view.system));
    const double height = (own.min.z + own.max.z) / 2;
    // The cut goes halfway through the plate's extent in depth; `square` holds three points of
    // that plane.
    const Vector_c axis{(tube.min.x + tube.max.x) / 2, (tube.min.y + tube.max.y) / 2, 0},
        square[3] = {{0, 0, height}, {1, 0, height}, {0, 1, height}};
    std::vector<Vector_c> face;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(plainSolid(plate), square).polygons)
        for (const Vector_c& p : polygon.loops.front().points) face.push_back({p.x, p.y, 0});
    if (face.empty()) return {};
    const Vector_c across = geometry::Normalised(Vector_c{normal->x, normal->y, 0});
    const auto away = [&](const Vector_c& p) { return std::abs(geometry::Dot(p - axis, across)); };
    // Of faces that lie 45 and 55 from the axis, measured across the plate, the points at 55 stay.
    // Their ends nearest to and farthest from the axis are foot and tip.
    const double outer = away(*std::ranges::max_element(face, {}, away));
    std::erase_if(face, [&](const Vector_c& p) { return away(p) < outer - 0.01; });
    const auto [foot, tip] = std::ranges::minmax(face, {}, [&](const Vector_c& p) { return geometry::Distance(p, axis); });
    return word == TRACE_FOOT ? foot : tip;
}

std::optional<Vector_c> wayOfSpoke(int part, const drView_s& view) {
    const std::vector<int> parts = view.part_id && state().modelLibrary->IsContourPlate(part) ? partsIn(view) : std::vector<int>();
    const auto normal = parts.size() > 1 && parts.front() != part && model().Get<db_part_s>(parts.front()) && isRoundBar(parts.front())
                            ? normalOf(part, view.system)
                            : std::nullopt;
    // Flat to within about 0.8 degrees. isBracket isn't asked for below, so a plate without two
    // clear sides still gets the direction to its middle.
    if (!normal || std::abs(normal->z) < 0.9999) return {};
    const auto spread = spreadOf(part, view);
    return spread ? std::optional(spread->along) : std::nullopt;
}

}  // namespace drawings
