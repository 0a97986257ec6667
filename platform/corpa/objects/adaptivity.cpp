#include "corpa/objects/adaptivity.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/dragged.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/joined_ends.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/part_details.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/section_faces.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/rebar.h"
#include "geometry/matrix_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Shape_s {  // a box around a part, or around one of its legs, in axes of its own
    Vector_c origin, x, y, z, low, high;
    std::vector<Vector_c> corners = {};      // of a plate, in these axes
    Section_s section = {};                  // of a concrete beam or column
    Vector_c lowSlant = {}, highSlant = {};  // of the ends at which the next leg begins: how far they move along x for each mm aside

    double From(const Vector_c& local) const { return low.x + Dot(lowSlant, local); }
    double To(const Vector_c& local) const { return high.x + Dot(highSlant, local); }
    // Where the other leg begins at a corner, with its inner face
    double InnerFrom() const { return low.x + std::abs(lowSlant.y) * high.y + std::abs(lowSlant.z) * high.z; }
    double InnerTo() const { return high.x - std::abs(highSlant.y) * high.y - std::abs(highSlant.z) * high.z; }
    Vector_c ToLocal(const Vector_c& p) const { return {Dot(p - origin, x), Dot(p - origin, y), Dot(p - origin, z)}; }
    Vector_c DirectionToGlobal(const Vector_c& d) const { return x * d.x + y * d.y + z * d.z; }
    bool operator==(const Shape_s&) const = default;
};
using Shapes_t = std::vector<Shape_s>;  // of the legs
enum Reached_e { OF_ITS_UNIT, OPENING, CAST_AROUND };
using Axis_t = double Vector_c::*;
struct Change_s {  // of a part
    Shapes_t before, now;
    Reached_e as = OF_ITS_UNIT;
    int opening = 0;
    double reach = 0;       // so far from an edge of the opening what belongs to bars goes with it
    Axis_t flat = nullptr;  // in this direction the bars have no room: each handle goes with the opening that it belongs to
    bool isItsOwn = false;
};
std::map<int, Shapes_t> former;                     // by part
std::map<int, Shapes_t> formerOpenings;             // that have changed by themselves
std::map<int, std::vector<Piece_s>> formerPieces;   // of parts with cuts
std::map<int, std::array<Vector_c, 2>> formerEnds;  // of parts with components
std::map<int, CutEnds_t> formerCutEnds;             // of parts that the user has cut
std::set<int> draggedByGrid;                        // of these
std::map<int, std::array<Vector_c, 2>> movedEnds;   // of those whose details have followed
std::set<int> changed;                              // bars, chamfers, cuts, details and their points
std::map<int, Shapes_t> concreteBefore;             // of that which has changed
const std::set<int>* following = nullptr;           // only these do. Null: all that haven't changed
bool isMoving = false;

const store::Store_c& model() { return store::Db(store::DB_MODEL); }

bool hasCutChanged(int id) {  // also by its points, as one with the shape of a column
    const auto* cutter = model().Get<db_part_s>(id);
    return HasChanged(id) || (cutter && (changed.contains(cutter->start) || changed.contains(cutter->end)));
}

Shapes_t shapeOfPlate(const db_part_s& part) {
    PlateFrame_s frame;
    if (!PlacePlate(part, frame)) return {};
    Shape_s shape{frame.origin, frame.x, frame.y, frame.normal, {}, {}};
    for (const db_corner_s& corner : part.contour) {
        const Vector_c p = shape.ToLocal(corner.p);
        shape.low = {std::min(shape.low.x, p.x), std::min(shape.low.y, p.y), frame.from};
        shape.high = {std::max(shape.high.x, p.x), std::max(shape.high.y, p.y), frame.to};
        shape.corners.push_back(p);
    }
    return {shape};
}

// Cuts the end at `corner`, half way between the directions of both legs.
void mitre(const Shape_s& leg, const Vector_c& corner, const Vector_c& otherLeg, double& end, Vector_c& slant) {
    const Vector_c both = leg.x + otherLeg, normal{Dot(both, leg.x), Dot(both, leg.y), Dot(both, leg.z)};
    constexpr double back = 0.01;  // it returns on itself
    if (normal.x < back) return;
    slant = {0, -normal.y / normal.x, -normal.z / normal.x};
    const Vector_c at = leg.ToLocal(corner);
    end = at.x - Dot(slant, at);
}

// None for items. Its definition points stand, or stood, at `start` and `end`.
Shapes_t shapeOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (isPlate(part)) return shapeOfPlate(part);
    if (isItem(part)) return {};
    db_part_s leg = part;
    leg.contour.resize(2);
    leg.contour[0].p = start;
    leg.contour[1].p = end;
    constexpr int segments = 16;  // of any curve, so that each has its like after a change
    const std::vector<Vector_c> line = isPolybeam(part)   ? pointsOf(part.contour)
                                       : part.radius != 0 ? CurvePoints(leg, segments)
                                                          : std::vector{start, end};
    leg.radius = 0;
    const Section_s section = isConcretePart(part) ? SectionOf(part.profile) : Section_s();
    Shapes_t legs;
    for (size_t i = 1; i < line.size(); ++i) {
        leg.contour[0].p = line[i - 1];
        leg.contour[1].p = line[i];
        PartAxes_s axes;
        if (!PlacePart(leg, axes)) return {};
        const double length = geometry::Distance(axes.frame.start, axes.frame.end);
        legs.push_back({axes.frame.start,
                        axes.frame.x,
                        axes.frame.y,
                        axes.frame.z,
                        {0, -axes.height / 2, -axes.width / 2},
                        {length, axes.height / 2, axes.width / 2},
                        {},
                        section});
    }
    for (size_t i = 1; i < legs.size(); ++i) {
        mitre(legs[i - 1], line[i], legs[i].x, legs[i - 1].high.x, legs[i - 1].highSlant);
        mitre(legs[i], line[i], legs[i - 1].x, legs[i].low.x, legs[i].lowSlant);
    }
    if (part.radius != 0 && !isPolybeam(part) && legs.size() > 1) {  // an arc ends along its radius, as if it went on
        const double cosine = Dot(legs[0].x, legs[1].x);
        mitre(legs[0], line.front(), legs[0].x * (2 * cosine) - legs[1].x, legs[0].low.x, legs[0].lowSlant);
        mitre(legs.back(), line.back(), legs.back().x * (2 * cosine) - legs[legs.size() - 2].x, legs.back().high.x, legs.back().highSlant);
    }
    if (isPolybeam(part) && legs.size() > 2 && geometry::Distance(line.front(), line.back()) < 1) {  // it closes as a ring does
        mitre(legs.back(), line[0], legs[0].x, legs.back().high.x, legs.back().highSlant);
        mitre(legs[0], line[0], legs.back().x, legs[0].low.x, legs[0].lowSlant);
    }
    return legs;
}

double distanceTo(const Shape_s& leg, const Vector_c& global) {  // 0: inside
    const Vector_c p = leg.ToLocal(global);
    const auto outside = [](double at, double low, double high) { return std::max({low - at, at - high, 0.0}); };
    return std::hypot(outside(p.x, leg.From(p), leg.To(p)), outside(p.y, leg.low.y, leg.high.y), outside(p.z, leg.low.z, leg.high.z));
}

size_t nearestLeg(const Shapes_t& legs, const Vector_c& global) {
    return size_t(std::ranges::min_element(legs, {}, [&](const Shape_s& leg) { return distanceTo(leg, global); }) - legs.begin());
}

bool isInside(const Shapes_t& legs, const Vector_c& global) {
    constexpr double tolerance = 1;
    return std::ranges::any_of(legs, [&](const Shape_s& leg) { return distanceTo(leg, global) < tolerance; });
}

bool isTurned(const Shape_s& a, const Shape_s& b) { return Dot(a.x, b.x) < 0.9999 || Dot(a.y, b.y) < 0.9999; }

// False when it has got or lost a corner.
bool areAlike(const Shapes_t& before, const Shapes_t& now) {
    return std::ranges::equal(before, now, [](const Shape_s& a, const Shape_s& b) { return a.corners.size() == b.corners.size(); });
}

struct Range_s {
    double low, high;
};

struct Edge_s {  // of a plate, in its axes
    Vector_c from, along;
    double length = 0;

    Vector_c Aside() const { return {-along.y, along.x, 0}; }
    double At(const Vector_c& p) const { return Dot(p - from, along); }
    double Beside(const Vector_c& p) const { return Dot(p - from, Aside()); }
};

Edge_s edgeOf(const std::vector<Vector_c>& corners, size_t i) {
    const Vector_c from = corners[i], by = corners[(i + 1) % corners.size()] - from;
    const double length = geometry::Length(by);
    return {from, length < PointTolerance ? Vector_c() : by / length, length};
}

// Where two edges lie as far beside it as asked.
Vector_c besideBoth(const Edge_s& a, double besideA, const Edge_s& b, double besideB) {
    const Vector_c p = a.Aside(), q = b.Aside();
    const double sine = p.x * q.y - p.y * q.x, toA = besideA + Dot(a.from, p), toB = besideB + Dot(b.from, q);
    return {(toA * q.y - toB * p.y) / sine, (toB * p.x - toA * q.x) / sine, 0};
}

bool isInward(const std::vector<Vector_c>& corners, size_t i) {
    const size_t count = corners.size();
    double area = 0;
    for (size_t k = 0; k < count; ++k) area += corners[k].x * corners[(k + 1) % count].y - corners[(k + 1) % count].x * corners[k].y;
    const Vector_c in = corners[i] - corners[(i + count - 1) % count], out = corners[(i + 1) % count] - corners[i];
    return (in.x * out.y - in.y * out.x) * area < 0;
}

// Bars that end level with an inward corner fill the leg beside it: they stay level with it.
std::optional<double> levelWithCorner(double at, size_t edge, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    constexpr double tolerance = 0.5;
    const Edge_s old = edgeOf(before, edge), its = edgeOf(now, edge);
    if (at < tolerance || at > old.length - tolerance) return {};
    for (size_t i = 0; i < before.size(); ++i)
        if (std::abs(old.At(before[i]) - at) < tolerance && isInward(before, i)) return its.At(now[i]);
    return {};
}

// Beside the nearest edge, as far from its nearer end. What lies in a corner stays as far from both edges: as neither is the nearest one,
// the way back would else be another one.
Vector_c followEdge(Vector_c p, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    p.z = 0;
    const size_t count = before.size();
    size_t nearest = count;
    double least = std::numeric_limits<double>::max();
    for (size_t i = 0; i < count; ++i) {
        const Edge_s edge = edgeOf(before, i);
        if (edge.length < PointTolerance || edgeOf(now, i).length < PointTolerance) continue;
        const double distance = geometry::Distance(p, edge.from + edge.along * std::clamp(edge.At(p), 0.0, edge.length));
        if (distance >= least) continue;
        least = distance;
        nearest = i;
    }
    if (nearest == count) return p;
    const Edge_s edge = edgeOf(before, nearest), newEdge = edgeOf(now, nearest);
    const double at = edge.At(p), beside = edge.Beside(p);

    if (const auto level = levelWithCorner(at, nearest, before, now))
        return newEdge.from + newEdge.along * *level + newEdge.Aside() * beside;

    const size_t next = (nearest + (at < edge.length / 2 ? count - 1 : 1)) % count;
    const Edge_s other = edgeOf(before, next), newOther = edgeOf(now, next);
    const auto isCorner = [](const Edge_s& a, const Edge_s& b) { return std::abs(Dot(a.Aside(), b.along)) > 0.3; };
    const bool isInCorner = std::abs(other.Beside(p)) < 2 * std::abs(beside) && isCorner(edge, other) && isCorner(newEdge, newOther);
    if (isInCorner) return besideBoth(newEdge, beside, newOther, other.Beside(p));
    return newEdge.from + newEdge.along * FollowBetween(at, 0, edge.length, 0, newEdge.length, KEEPS_DISTANCE) + newEdge.Aside() * beside;
}

std::optional<OnSection_s> followSection(const Vector_c& local, const Shape_s& before, const Shape_s& now, int how) {
    return FollowSection({local.y, local.z, 0}, before.section, now.section, how);
}

// In a corner it goes with the nearer face of the other leg, but for the leg of a bar that ends somewhere in a wide one.
double followAlong(const Vector_c& p, const Vector_c& to, const Shape_s& before, const Shape_s& now, int how) {
    constexpr double onFace = 0.5, besideFace = 50;
    const double from = before.From(p), end = before.To(p);
    if (how == KEEPS_DISTANCE && p.x > before.InnerTo() - onFace && p.x < std::min(end, before.InnerTo() + besideFace))
        return FollowBetween(p.x, before.InnerTo(), end, now.InnerTo(), now.To(to), how);
    if (how == KEEPS_DISTANCE && p.x < before.InnerFrom() + onFace && p.x > std::max(from, before.InnerFrom() - besideFace))
        return FollowBetween(p.x, from, before.InnerFrom(), now.From(to), now.InnerFrom(), how);
    return FollowBetween(p.x, from, end, now.From(to), now.To(to), how);
}

Vector_c follow(const Vector_c& global, const Shape_s& before, const Shape_s& now, int how) {
    const Vector_c p = before.ToLocal(global);
    Vector_c to{0, FollowBetween(p.y, before.low.y, before.high.y, now.low.y, now.high.y, how),
                FollowBetween(p.z, before.low.z, before.high.z, now.low.z, now.high.z, how)};
    if (const auto onSection = followSection(p, before, now, how)) to = {0, onSection->p.x, onSection->p.y};
    to.x = followAlong(p, to, before, now, how);
    if (how == KEEPS_DISTANCE && !before.corners.empty()) {
        const Vector_c flat = followEdge(p, before.corners, now.corners);
        to.x = flat.x;
        to.y = flat.y;
    }
    return now.origin + now.DirectionToGlobal(to);
}

Vector_c follow(const Vector_c& global, const Shapes_t& before, const Shapes_t& now, int how) {
    const size_t leg = nearestLeg(before, global);
    return follow(global, before[leg], now[leg], how);
}

geometry::Extrema_c boxOf(const Shapes_t& legs, const Shape_s& axes) {
    geometry::Extrema_c box;
    for (const Shape_s& leg : legs)
        for (const double x : {leg.low.x, leg.high.x})
            for (const double y : {leg.low.y, leg.high.y})
                for (const double z : {leg.low.z, leg.high.z}) box.Add(axes.ToLocal(leg.origin + leg.DirectionToGlobal({x, y, z})));
    return box;
}

double distanceToOutline(const Vector_c& p, const std::vector<Vector_c>& corners) {
    double least = std::numeric_limits<double>::max();
    for (size_t i = 0; i < corners.size(); ++i) {
        const Edge_s edge = edgeOf(corners, i);
        const Vector_c nearest = edge.from + edge.along * std::clamp(edge.At(p), 0.0, edge.length);
        least = std::min(least, std::hypot(p.x - nearest.x, p.y - nearest.y));
    }
    return least;
}

bool isRectangle(const Shape_s& plate) {
    const auto isAtEnd = [](double at, double low, double high) { return std::min(std::abs(at - low), std::abs(at - high)) < 1; };
    return plate.corners.size() == 4 && std::ranges::all_of(plate.corners, [&](const Vector_c& p) {
               return isAtEnd(p.x, plate.low.x, plate.high.x) && isAtEnd(p.y, plate.low.y, plate.high.y);
           });
}

// Bars reach only into concrete that is cast around them. One that ends before the far face of another part, as stirrups do under the top
// of the slab above their beam, keeps to that face as long as neither face moves farther than the bar reaches. Else a
// storey gets another height: the bar goes with its own part then, whichever of the two is changed first.
std::optional<double> besideFarFace(double at, const Range_s& own, double byOwn, const Range_s& was, const Range_s& is, double unmoved) {
    const double out = at > own.high ? 1 : -1, reach = out > 0 ? at - own.high : own.low - at,
                 toFace = out > 0 ? was.high - at : at - was.low;
    if (reach < 1 || toFace > reach / 2) return {};
    const double with = out > 0 ? is.high - toFace : is.low + toFace, byOther = with - unmoved;
    const auto isLittle = [](double by, double before, double after) { return std::abs(by) < std::min(before, after); };
    const bool keeps = isLittle(byOwn, reach, reach - byOwn * out) && isLittle(byOther, reach, reach + byOther * out);
    return keeps ? std::optional(with) : std::nullopt;
}

struct InLeg_s {  // a place of a part, in the axes of the leg in which it lies
    InLeg_s(const Shapes_t& part, const Vector_c& global) : leg(part[nearestLeg(part, global)]), at(leg.ToLocal(global)) {
        box.Add(Vector_c{leg.From(at), leg.low.y, leg.low.z});
        box.Add(Vector_c{leg.To(at), leg.high.y, leg.high.z});
    }

    const Shape_s& leg;
    Vector_c at;
    geometry::Extrema_c box;  // of the leg
};

constexpr std::array<Axis_t, 3> axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};
Vector_c unit(Axis_t axis) {
    Vector_c one;
    one.*axis = 1;
    return one;
}
double toNearest(double at, double a, double b) { return std::min(std::abs(at - a), std::abs(at - b)); }
bool goesThrough(const geometry::Extrema_c& opening, const geometry::Extrema_c& leg, Axis_t axis) {
    return opening.min.*axis < leg.min.*axis + 1 && opening.max.*axis > leg.max.*axis - 1;
}

// A bar goes with what it was drawn along, or up to: so far beside it. Past an opening its ends keep their length, up to that of an
// anchorage; what reaches farther ends at something else. Bent bars keep their legs.
constexpr double besideEdge = 150, longestAnchorage = 1000, longestLeg = 2000;

struct Beside_s {
    double distance;
    bool isPassed;
};

// The nearest edge that the bar passes, at least as far as its middle, or at which it ends. None: it has nothing to do with this opening.
std::optional<Beside_s> nearestEdge(const std::vector<Vector_c>& bar, const Shapes_t& part, const Shape_s& opening) {
    const Vector_c middle = opening.origin + opening.DirectionToGlobal((opening.low + opening.high) / 2);
    std::optional<Beside_s> nearest;
    for (size_t i = 1; i < bar.size(); ++i) {
        const Vector_c leg = bar[i] - bar[i - 1];
        const double share = Dot(middle - bar[i - 1], leg) / std::max(Dot(leg, leg), PointTolerance);
        const InLeg_s place(part, bar[i - 1] + leg * std::clamp(share, 0.0, 1.0));
        const geometry::Extrema_c hole = boxOf({opening}, place.leg);
        const bool passes = share > 0 && share < 1;
        if (!hole.Overlaps(place.box)) continue;
        double outside = 0;
        for (const Axis_t axis : axes) outside = std::max({outside, hole.min.*axis - place.at.*axis, place.at.*axis - hole.max.*axis});
        for (const Axis_t axis : axes) {
            const bool endsAtIt = std::abs(Dot(geometry::Normalised(leg), place.leg.DirectionToGlobal(unit(axis)))) > 0.5;
            if (goesThrough(hole, place.box, axis) || !(passes || endsAtIt)) continue;
            const double distance = std::max(outside, toNearest(place.at.*axis, hole.min.*axis, hole.max.*axis));
            if (distance <= (nearest ? nearest->distance : besideEdge)) nearest = {distance, passes || (nearest && nearest->isPassed)};
        }
    }
    return nearest;
}

double withinFaces(double to, double at, const Range_s& was, const Range_s& is) {  // an end that goes on with an opening stays in the part
    constexpr double least = 50;
    if (at < was.low || at > was.high) return to;
    const double low = is.low + std::min(at - was.low, least), high = is.high - std::min(was.high - at, least);
    return low < high ? std::clamp(to, low, high) : to;
}

std::vector<Vector_c> lastOfRow(const db_rebar_s& bars) {  // of equal bars, where their range ends. Empty: there is no such row
    if (bars.form != 0 || bars.polygons.size() != 2 || bars.polygons[0].points.empty() || bars.polygons[1].points.size() != 2) return {};
    std::vector<Vector_c> last = bars.polygons[0].points;
    const Vector_c &from = bars.polygons[1].points[0], &to = bars.polygons[1].points[1], along = geometry::Normalised(to - from),
                   by = along * Dot(to - last[0], along);
    for (Vector_c& p : last) p += by;
    return last;
}

// Whether some bars of a row end before the opening, though others may pass beside it.
bool endsBefore(const std::vector<Vector_c>& bar, const std::vector<Vector_c>& last, const Shapes_t& part, const Shape_s& opening) {
    if (bar.size() < 2 || last.empty() || geometry::Distance(bar.front(), bar.back()) < 1) return false;
    return std::ranges::any_of(std::array{true, false}, [&](bool atStart) {
        const Vector_c &end = atStart ? bar.front() : bar.back(),
                       leg = geometry::Normalised(end - (atStart ? bar[1] : bar[bar.size() - 2]));
        const InLeg_s place(part, end);
        const geometry::Extrema_c hole = boxOf({opening}, place.leg);
        const Vector_c endOfRow = place.leg.ToLocal(atStart ? last.front() : last.back());
        return hole.Overlaps(place.box) && std::ranges::all_of(axes, [&](Axis_t axis) {
                   if (std::abs(Dot(leg, place.leg.DirectionToGlobal(unit(axis)))) > 0.5)
                       return toNearest(place.at.*axis, hole.min.*axis, hole.max.*axis) < besideEdge;
                   const auto [low, high] = std::minmax(place.at.*axis, endOfRow.*axis);
                   return low < hole.max.*axis && high > hole.min.*axis;
               });
    });
}

// The openings that these bars trim: the nearest one of the first bar, and that of the last one, and those at which they end. How far they
// go with each.
std::map<size_t, double> trimmedBy(const db_rebar_s& bars, const Shapes_t& part, const std::vector<Change_s>& openings) {
    std::map<size_t, double> found;
    const std::vector<Vector_c> last = lastOfRow(bars);
    std::vector<std::vector<Vector_c>> lines{last};
    for (int i = 0; i < ShapeCount(bars); ++i) lines.push_back(bars.polygons[size_t(i)].points);
    for (const std::vector<Vector_c>& line : lines) {
        std::vector<std::optional<Beside_s>> edges;
        double nearest = besideEdge;
        for (const Change_s& opening : openings)
            if (const auto& edge = edges.emplace_back(nearestEdge(line, part, opening.before[0])))
                nearest = std::min(nearest, edge->distance);
        for (size_t i = 0; i < openings.size(); ++i)
            if (edges[i] && edges[i]->distance < nearest + 1)
                found[i] = std::max(found[i], line.size() > 2 ? longestLeg : edges[i]->isPassed ? longestAnchorage : besideEdge);
    }
    for (size_t i = 0; i < openings.size(); ++i)
        if (!found.contains(i) && endsBefore(bars.polygons[0].points, last, part, openings[i].before[0])) found.emplace(i, besideEdge);
    return found;
}

// Bars that reach from their part into others, as the ties of a corbel do, or trim an opening: in each direction a handle goes with the
// face that is nearest. Where two parts have a face there, it waits until both have gone.
using Openings_t = std::array<int, 3>;  // with which a handle goes in each direction. 0: none
Vector_c follow(const Vector_c& global, const Change_s& own, const std::vector<Change_s>& reached, int how, Openings_t* takenBy = nullptr) {
    const InLeg_s place(own.before, global);
    const Shape_s &before = place.leg, &now = own.now[size_t(&before - own.before.data())];
    const Vector_c &at = place.at, &low = place.box.min, &high = place.box.max, unmoved = now.ToLocal(global);
    Vector_c to = before == now ? unmoved : now.ToLocal(follow(global, before, now, how));
    const bool hasOutline = !before.corners.empty() && !isRectangle(before), isUnchanged = before == now,
               keepsCorners =
                   before.corners.empty() || isUnchanged || (isRectangle(before) && isRectangle(now));  // else handles go with their edge
    const auto onSection = followSection(at, before, now, how);
    const double toOutline = hasOutline ? distanceToOutline(at, before.corners) : std::numeric_limits<double>::max();
    for (const Axis_t& axis : axes) {
        double nearest = toNearest(at.*axis, low.*axis, high.*axis);
        if (axis != &Vector_c::z) nearest = std::min(nearest, toOutline);
        if (onSection && axis != &Vector_c::x) nearest = std::min(nearest, onSection->distances[axis == &Vector_c::z]);
        const double withOwn = to.*axis;
        bool isWithOwn = true;
        for (const Change_s& other : reached) {
            const geometry::Extrema_c was = boxOf(other.before, before), is = boxOf(other.now, now);
            if (other.as == CAST_AROUND) {
                const auto with = besideFarFace(at.*axis, {low.*axis, high.*axis}, withOwn - unmoved.*axis, {was.min.*axis, was.max.*axis},
                                                {is.min.*axis, is.max.*axis}, unmoved.*axis);
                if (with && isInside(other.before, global)) to.*axis = *with;
                continue;
            }
            if (other.as == OPENING && (goesThrough(was, place.box, axis) || !was.Overlaps(place.box) || !keepsCorners)) continue;
            const double distance = toNearest(at.*axis, was.min.*axis, was.max.*axis);
            if (other.as == OPENING) {
                if (other.flat == axis ? !other.isItsOwn : distance > other.reach + 1) continue;
                if (other.flat == axis || (isWithOwn && nearest > besideEdge)) nearest = std::numeric_limits<double>::max();
            }
            double with = FollowBetween(at.*axis, was.min.*axis, was.max.*axis, is.min.*axis, is.max.*axis, how);
            if (other.as == OPENING) with = withinFaces(with, at.*axis, {low.*axis, high.*axis}, {now.low.*axis, now.high.*axis});
            const bool isAsNear = std::abs(distance - nearest) < 1,
                       movesLess = std::abs(with - unmoved.*axis) < std::abs(to.*axis - unmoved.*axis);
            if (isAsNear ? !movesLess : distance > nearest) continue;
            nearest = distance;
            to.*axis = with;
            isWithOwn = false;
            if (other.as == OPENING && takenBy) (*takenBy)[size_t(&axis - axes.data())] = other.opening;
        }
    }
    return global + now.DirectionToGlobal(to - unmoved);
}

Ids_t addedTo(int id) { return model().Referrers(id, DB_ADDMATERIAL); }

// The other parts of its cast unit, and what was added to it.
Ids_t castWith(int id) {
    const auto* part = model().Get<db_part_s>(id);
    if (!part || !isConcretePart(*part)) return {};
    Ids_t others = part->assembly ? MembersOf(part->assembly) : Ids_t();
    std::erase_if(others, [&](int other) { return other == id || !isPart(typeOf(other)); });
    for (const int added : addedTo(id)) addOnce(others, added);
    return others;
}

bool isOfConcrete(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part && isConcretePart(*part);
}

geometry::Extrema_c boxAround(const Shapes_t& legs) {
    constexpr double touching = 1;
    geometry::Extrema_c box = boxOf(legs, {{}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}, {}});
    box.Grow(touching);
    return box;
}

int adaptivityOf(const store::Object_s& bar) {
    const store::Value_t* own = bar.Attribute(AdaptivityAttribute);
    const int32_t* mode = own ? std::get_if<int32_t>(own) : nullptr;
    return mode ? *mode : Model_i::Get()->GetDefaultAdaptivity();
}

void note(int id, const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (!RunningComponent() && !model().Referrers(id, DB_JOINT).empty()) formerEnds.try_emplace(id, std::array{start, end});
    const bool isSection = part.type == DB_PART && !isPlate(part) && !isItem(part);
    if (isSection && !RunningComponent() && !formerCutEnds.contains(id) && HasOwnCuts(id)) {
        formerCutEnds.emplace(id, EndsOf(part, start, end));
        if (IsGridDragging()) draggedByGrid.insert(id);
    }
    if (!formerPieces.contains(id) && !CuttersOf(id).empty()) formerPieces.emplace(id, PiecesOf(part, start, end));
    const auto hasBars = [](int one) { return !model().Referrers(one, DB_REBAR).empty(); };
    const auto has = [id](int type) { return !model().Referrers(id, type).empty(); };
    if (former.contains(id)) return;
    if (!hasBars(id) && !has(DB_CHAMFER) && !has(DB_SURFACING) && !isOfConcrete(id) && std::ranges::none_of(castWith(id), hasBars)) return;
    if (Shapes_t shape = shapeOf(part, start, end); !shape.empty()) former.emplace(id, std::move(shape));
}

Vector_c placeOf(int point) {
    const auto* stored = model().Get<db_point_s>(point);
    return stored ? stored->p : Vector_c();
}

geometry::Extrema_c reachBeyond(const Ids_t& bars, const Shapes_t& ofPart) {  // none: they all lie in it
    geometry::Extrema_c beyond;
    for (const int bar : bars)
        if (const db_rebar_s& one = *model().Get<db_rebar_s>(bar); !one.polygons.empty())
            for (const Vector_c& p : one.polygons[0].points)
                if (!isInside(ofPart, p)) beyond.Add(p);
    return beyond;
}

// Starters stand in the narrower concrete that is cast on their part, as in a column on its footing: across it they keep to its faces.
struct Hold_s {
    Shape_s before, now;
    double Vector_c::*axis;

    Vector_c Take(const Vector_c& from, const Vector_c& to, int how) const {
        const double at =
            FollowBetween(before.ToLocal(from).*axis, before.low.*axis, before.high.*axis, now.low.*axis, now.high.*axis, how);
        Vector_c by;
        by.*axis = at - now.ToLocal(to).*axis;
        return to + now.DirectionToGlobal(by);
    }
};

std::vector<Hold_s> holdsIn(const Change_s& other, const std::vector<Vector_c>& line, const Change_s& own) {
    std::vector<Hold_s> holds;
    for (size_t i = 1; i < line.size() && holds.empty(); ++i)
        for (const auto& [in, out] : {std::pair(line[i], line[i - 1]), std::pair(line[i - 1], line[i])}) {
            if (!isInside(other.before, in) || isInside(own.before, in) || !isInside(own.before, out)) continue;
            const size_t leg = nearestLeg(other.before, in);
            const Shape_s& there = other.before[leg];
            const geometry::Extrema_c ownBox = boxOf(own.before, there);
            const Vector_c p = there.ToLocal(in), stem = p - there.ToLocal(out);
            const Shape_s& ownLeg = own.before[nearestLeg(own.before, in)];
            const double toOutline =
                ownLeg.corners.empty() ? std::numeric_limits<double>::max() : distanceToOutline(ownLeg.ToLocal(in), ownLeg.corners);
            for (const Axis_t axis : axes) {
                constexpr double thickest = 1000;  // of walls and columns: their starters stand in them at the edge of a slab, too
                const double width = there.high.*axis - there.low.*axis, toBox = toNearest(p.*axis, ownBox.min.*axis, ownBox.max.*axis),
                             toOwnFace = width < thickest ? toBox + 1 : std::min(toBox, toOutline) - 1;
                const bool isAcross = std::abs(stem.*axis) < 0.1 * geometry::Length(stem),
                           isNarrower = width < ownBox.max.*axis - ownBox.min.*axis - 1;
                if (isAcross && isNarrower && toNearest(p.*axis, there.low.*axis, there.high.*axis) < toOwnFace)
                    holds.push_back({there, other.now[leg], axis});
            }
        }
    return holds;
}

// A row that begins at the face of another wall stands in the one that holds its last bar, too.
std::vector<Hold_s> holdsOf(const db_rebar_s& bars, const Change_s& own, const std::vector<Change_s>& reached) {
    const std::vector<Vector_c> last = lastOfRow(bars);
    std::vector<Hold_s> first;
    for (const Change_s& other : reached) {
        std::vector<Hold_s> holds = other.as == CAST_AROUND ? holdsIn(other, bars.polygons[0].points, own) : std::vector<Hold_s>();
        if (!holds.empty() && !holdsIn(other, last, own).empty()) return holds;
        if (first.empty()) first = std::move(holds);
    }
    return first;
}

// A row of equal bars stays level where only its beginning stands in the other concrete: how far its end goes aside for that.
Vector_c alongRow(const std::vector<Vector_c>& row, const Change_s& own, const std::vector<Change_s>& reached, int how) {
    std::vector<Change_s> others = reached;
    std::erase_if(others, [](const Change_s& other) { return other.as == CAST_AROUND; });
    if (others.size() == reached.size()) return {};
    const auto byOthers = [&](const Vector_c& p) { return follow(p, own, reached, how) - follow(p, own, others, how); };
    const Vector_c along = geometry::Normalised(row[1] - row[0]), by = byOthers(row[0]) - byOthers(row[1]);
    return by - along * Dot(by, along);
}

// Bars of a slab go with the wall, beam or column below or above it across which they were laid, if they end not far from that on both
// sides, and others with one over which they end. At the edge of an opening that they trim they stay.
class Supports_c {
public:
    Supports_c(const db_rebar_s& bars, const Shape_s& slab, const std::vector<Change_s>& supports, const std::vector<Change_s>& trimmed,
               bool haveTrimmedChanged)
        : slab(slab), supports(supports), trimmed(trimmed), haveTrimmedChanged(haveTrimmedChanged) {
        const std::vector<Vector_c>&line = bars.polygons[0].points, last = lastOfRow(bars);
        Vector_c leg, middle;  // the longest one
        for (size_t i = 1; i < line.size(); ++i)
            if (const Vector_c next = line[i] - line[i - 1]; geometry::Length(next) > geometry::Length(leg)) {
                leg = next;
                middle = (line[i] + line[i - 1]) / 2;
            }
        const Vector_c row = last.empty() ? Vector_c() : last[0] - line[0];
        centre = middle + row / 2;
        for (const Vector_c& way : {leg, row}) {
            const double half = geometry::Length(way) / 2;
            const auto isAcross = [half](double low, double high) {
                constexpr double least = 100, farthest = 2500;
                const auto reaches = [](double past) { return past > least && past < farthest; };
                return reaches(low + half) && reaches(half - high);
            };
            if (half < 1) continue;
            constexpr double widestTrim = 500;  // some bars side by side, of which the first one lies at the edge
            const Vector_c direction = way / (2 * half);
            if (2 * half < widestTrim && (isAtOpening(centre - way / 2, direction) || isAtOpening(centre + way / 2, direction))) continue;
            ways.push_back({direction, shiftOf(centre, direction, isAcross)});
        }
    }

    Vector_c Take(const Vector_c& from, Vector_c to) const {
        const auto isAbove = [](double low, double high) { return low < besideEdge && high > -besideEdge; };
        for (const Way_s& way : ways) {
            if (isAtOpening(from, way.direction)) continue;
            const Vector_c inRow = from - centre, place = centre + way.direction * Dot(inRow, way.direction);  // of the middle one
            const auto by = way.acrossIt || isBesideFace(from, way.direction) ? way.acrossIt : shiftOf(place, way.direction, isAbove);
            if (by) to += way.direction * (*by - Dot(to - from, way.direction));
        }
        return to;
    }

private:
    struct Way_s {
        Vector_c direction;
        std::optional<double> acrossIt;  // with what all bars lie across
    };

    // Of what `holds` there, by its faces as seen from the place. Where it goes on above the slab, bars wait for both.
    template <class Holds>
    std::optional<double> shiftOf(const Vector_c& place, const Vector_c& direction, const Holds& holds) const {
        constexpr double widest = 1000, thickestSlab = 1000;
        const Vector_c upwards = Vector_c{0, 0, 1} - direction * direction.z;
        if (geometry::Length(upwards) < 0.7) return {};
        const Vector_c up = geometry::Normalised(upwards);
        const Shape_s axes{place, direction, geometry::Cross(up, direction), up, {}, {}};
        std::optional<double> shift;
        for (const Change_s& support : supports) {
            const geometry::Extrema_c was = boxOf(support.before, axes), is = boxOf(support.now, axes);
            const bool isAbove = was.min.z > -1 && was.min.z < thickestSlab, isBelow = was.max.z < 1 && was.max.z > -thickestSlab;
            if (!(isAbove || isBelow) || was.min.y > besideEdge || was.max.y < -besideEdge) continue;
            if (was.max.x - was.min.x > widest || !holds(was.min.x, was.max.x)) continue;
            const double low = is.min.x - was.min.x, high = is.max.x - was.max.x,
                         by = low * high > 0 ? (std::abs(low) < std::abs(high) ? low : high) : 0;  // 0: it only gets thicker
            if (!shift || std::abs(by) < std::abs(*shift)) shift = by;
        }
        return shift;
    }

    bool isAtOpening(const Vector_c& p, const Vector_c& direction) const {
        return std::ranges::any_of(trimmed, [&](const Change_s& opening) {
            const geometry::Extrema_c hole = boxOf(opening.before, {p, direction, {}, {}, {}, {}});
            return toNearest(0, hole.min.x, hole.max.x) < (haveTrimmedChanged ? opening.reach + 1 : besideEdge);
        });
    }

    bool isBesideFace(const Vector_c& p, const Vector_c& direction) const {  // of the slab
        const Vector_c at = slab.ToLocal(p);
        for (size_t i = 0; i < slab.corners.size(); ++i) {
            const Edge_s edge = edgeOf(slab.corners, i);
            const double along = edge.At(at);
            if (std::abs(Dot(slab.DirectionToGlobal(edge.Aside()), direction)) > 0.7 && std::abs(edge.Beside(at)) < besideEdge &&
                along > -besideEdge && along < edge.length + besideEdge)
                return true;
        }
        return false;
    }

    const Shape_s& slab;
    const std::vector<Change_s>&supports, &trimmed;
    bool haveTrimmedChanged;
    Vector_c centre;
    std::vector<Way_s> ways;
};

// The face of a plate at which a bar was drawn to end slopes otherwise when a corner of the plate has moved.
void turnFace(Vector_c& face, const Vector_c& end, const Shape_s& before, const Shape_s& now) {
    if (geometry::Length(face) < 0.5 || before.corners == now.corners) return;
    Vector_c at = before.ToLocal(end);
    at.z = 0;
    for (size_t i = 0; i < before.corners.size(); ++i) {
        const Edge_s edge = edgeOf(before.corners, i), newEdge = edgeOf(now.corners, i);
        const double along = edge.At(at), way = Dot(before.DirectionToGlobal(edge.Aside()), face);
        if (std::abs(edge.Beside(at)) > 1 || along < -1 || along > edge.length + 1 || std::abs(way) < 0.9999) continue;
        face = now.DirectionToGlobal(newEdge.Aside()) * (way < 0 ? -1 : 1);
        return;
    }
}

// A strip between two openings may have no room for its bars for a moment. Then they remember in which direction, and with which opening
// each of their handles goes.
constexpr const char* noRoomAttribute = "__no_room";

struct NoRoom_s {
    size_t axis = 0;
    Ids_t openings;

    explicit NoRoom_s(const store::Object_s& bars) {
        const store::Value_t* const value = bars.Attribute(noRoomAttribute);
        const auto* const text = value ? std::get_if<std::string>(value) : nullptr;
        std::istringstream in(text ? *text : "");
        if (in >> axis && axis < axes.size())
            for (int id = 0; in >> id;) openings.push_back(id);
    }
    static bool IsIn(const std::vector<db_polygon_s>& polygons, const Shape_s& leg, Axis_t axis) {
        geometry::Extrema_c box;
        for (const db_polygon_s& polygon : polygons)
            for (const Vector_c& p : polygon.points) box.Add(leg.ToLocal(p));
        return box.max.*axis - box.min.*axis < 1;
    }
    std::vector<Change_s> Of(size_t handle, std::vector<Change_s> reached) const {
        for (Change_s& one : reached) {
            one.flat = axes[axis];
            one.isItsOwn = one.opening == openings[handle];
        }
        return reached;
    }
};

struct Around_s {  // a part with bars
    std::vector<Change_s> castWithIt{}, openings{}, supports{};
};

void fit(int bar, const Change_s& own, const Around_s& around = {}) {
    const int how = adaptivityOf(*model().Find(bar));
    const db_rebar_s old = *model().Get<db_rebar_s>(bar);
    if (how == STAYS || old.polygons.empty() || old.polygons[0].points.empty()) return;
    std::vector<Change_s> reached = around.castWithIt;
    std::erase_if(reached, [&](const Change_s& other) {
        return std::ranges::none_of(old.polygons[0].points,
                                    [&](const Vector_c& p) { return !isInside(own.before, p) && isInside(other.before, p); });
    });
    const auto isUnchanged = [](const Change_s& one) { return one.before == one.now; };
    const size_t leg = nearestLeg(own.before, (old.polygons[0].points.front() + old.polygons[0].points.back()) / 2);
    NoRoom_s hadNoRoom(*model().Find(bar));
    size_t handles = 0;
    for (const db_polygon_s& polygon : old.polygons) handles += polygon.points.size();
    const auto isKnown = [&](int id) { return id == 0 || std::ranges::count(around.openings, id, &Change_s::opening); };  // not in a copy
    if (hadNoRoom.openings.size() != handles || !std::ranges::all_of(hadNoRoom.openings, isKnown) ||
        !NoRoom_s::IsIn(old.polygons, own.before[leg], axes[hadNoRoom.axis]))
        hadNoRoom.openings.clear();
    std::vector<Change_s> trimmed;
    if (how == KEEPS_DISTANCE) {
        std::map<size_t, double> reaches = trimmedBy(old, own.before, around.openings);
        for (size_t i = 0; i < around.openings.size(); ++i)
            if (has(hadNoRoom.openings, around.openings[i].opening)) reaches.emplace(i, besideEdge);
        for (const auto& [i, reach] : reaches) {
            trimmed.push_back(around.openings[i]);
            trimmed.back().reach = reach;
        }
    }
    if (!isUnchanged(own) || !std::ranges::all_of(trimmed, isUnchanged)) reached.insert(reached.end(), trimmed.begin(), trimmed.end());
    const bool isTrimmer = std::ranges::any_of(reached, [](const Change_s& other) { return other.as == OPENING; });
    std::optional<Supports_c> supports;
    if (how == KEEPS_DISTANCE && !around.supports.empty()) supports.emplace(old, own.before[0], around.supports, trimmed, isTrimmer);
    if (isUnchanged(own) && std::ranges::all_of(reached, isUnchanged) && (!supports || std::ranges::all_of(around.supports, isUnchanged)))
        return;
    const auto system = [](const Shape_s& shape) { return geometry::CoordinateSystem(shape.origin, shape.x, shape.y); };
    const geoMatrix4x3_t by = FromTo(system(own.before[leg]), system(own.now[leg]));
    const std::vector<Hold_s> holds = holdsOf(old, own, reached);
    std::vector<Openings_t> takenBy;
    const auto placed = [&](bool isHeld) {
        std::vector<db_polygon_s> polygons = old.polygons;
        takenBy.clear();
        for (db_polygon_s& polygon : polygons)
            for (const std::vector<Vector_c> line = polygon.points; const Vector_c& p : line) {
                const size_t at = size_t(&p - line.data()), handle = takenBy.size();
                const std::vector<Change_s> its = hadNoRoom.openings.empty() ? reached : hadNoRoom.Of(handle, reached);
                Vector_c to = follow(p, own, its, how, &takenBy.emplace_back());
                const bool isEndOfRow = old.form == 0 && polygons.size() == 2 && &polygon == &polygons[1] && line.size() == 2 && at == 1;
                if (isEndOfRow) to += alongRow(line, own, its, how);
                if (isHeld)
                    for (const Hold_s& hold : holds) to = hold.Take(p, to, how);
                polygon.points[at] = isHeld && supports ? supports->Take(p, to) : to;
            }
        return polygons;
    };
    const auto anyPoint = [&](const std::vector<db_polygon_s>& polygons, const auto& is) {
        for (size_t i = 0; i < polygons.size(); ++i)
            for (size_t k = 0; k < polygons[i].points.size(); ++k)
                if (is(old.polygons[i].points[k], polygons[i].points[k])) return true;
        return false;
    };
    const auto leaves = [&](const Vector_c& p, const Vector_c& to) { return isInside(own.before, p) && !isInside(own.now, to); };
    const auto moves = [](const Vector_c& p, const Vector_c& to) { return geometry::Distance(p, to) > PointTolerance; };
    std::vector<db_polygon_s> polygons = placed(true);
    if (anyPoint(polygons, leaves)) polygons = placed(false);  // what held them has gone beyond the part
    if (isUnchanged(own) && !anyPoint(polygons, moves)) return;
    std::optional<store::Value_t> noRoom;
    for (size_t axis = 0; axis < axes.size(); ++axis) {
        const bool had = hadNoRoom.openings.empty() ? !NoRoom_s::IsIn(old.polygons, own.before[leg], axes[axis]) : axis == hadNoRoom.axis;
        if (how != KEEPS_DISTANCE || !had || !NoRoom_s::IsIn(polygons, own.now[leg], axes[axis])) continue;
        std::string text = std::to_string(axis);
        for (size_t i = 0; i < handles; ++i)
            text += ' ' + std::to_string(hadNoRoom.openings.empty() ? takenBy[i][axis] : hadNoRoom.openings[i]);
        noRoom = text;
    }
    const bool isFlat = noRoom || !hadNoRoom.openings.empty();
    if (noRoom || model().Find(bar)->Attribute(noRoomAttribute)) db().SetAttribute(bar, noRoomAttribute, noRoom);
    edit<db_rebar_s>(bar, [&](db_rebar_s& rebar) {
        rebar.polygons = polygons;
        rebar.inside = geometry::TransformDirection(by, old.inside);
        TurnSkewEnds(rebar, by);
        if (!own.before[leg].corners.empty()) {
            const std::vector<Vector_c>& drawn = old.polygons[0].points;
            turnFace(rebar.startFace, drawn.front(), own.before[leg], own.now[leg]);
            turnFace(rebar.endFace, drawn.back(), own.before[leg], own.now[leg]);
        }
        if (isFlat) return true;  // its points don't tell to which side it lies
        TurnWithPoints(rebar, old, by);
        SpreadAsBefore(rebar, old);
        return true;
    });
}

// Two bars in one part that run past each other's end hold each other there, and so do those that are spliced: their lap stays as long.
// Where one row of bars begins beside another one, it goes on doing so.
class Laps_c {
public:
    Laps_c(const Ids_t& bars, const Shapes_t& part, const std::vector<Change_s>& openings) {
        constexpr size_t most = 500;  // pairs of them are many more
        if (bars.size() >= most) return;
        std::vector<End_s> ends;
        for (const int id : bars)
            if (const auto* one = model().Get<db_rebar_s>(id); one->form == 0 && !one->polygons.empty())
                for (const Place_e place : {FIRST, LAST, FIRST_OF_ROW, LAST_OF_ROW})
                    if (const End_s end = endOf(id, place); end.length > 0) ends.push_back(end);
        const auto held = [&](const End_s& end) {
            Held_s found;
            for (const auto& [i, reach] : trimmedBy(*model().Get<db_rebar_s>(end.bar), part, openings)) {
                const geometry::Extrema_c hole = boxOf(openings[i].before, {end.at, end.out, {}, {}, {}, {}});
                const auto isAnchorage = [reach](double past) { return reach > besideEdge && past > 0 && past < longestAnchorage + 1; };
                if (isAnchorage(-hole.max.x)) found.behind.insert(i);
                found.isHeld |=
                    toNearest(0, hole.min.x, hole.max.x) < besideEdge || (isAnchorage(-hole.max.x) && isAnchorage(hole.min.x + end.length));
            }
            return found;
        };
        const auto areHeld = [&](const End_s& one, const End_s& other) {  // by one opening, or by one each
            const Held_s a = held(one), b = held(other);
            return a.isHeld || b.isHeld || (!a.behind.empty() && !b.behind.empty() && std::ranges::none_of(a.behind, [&](size_t i) {
                       return b.behind.contains(i);
                   }));
        };
        for (size_t i = 0; i < ends.size(); ++i)
            for (size_t j = i + 1; j < ends.size(); ++j) {
                const End_s &a = ends[i], &b = ends[j];
                if (a.bar == b.bar || a.IsOfRow() != b.IsOfRow()) continue;
                const std::optional<double> lap = a.IsOfRow() ? lapOfRows(a, b) : lapOf(a, b);
                if (lap && (a.IsOfRow() || !areHeld(a, b))) laps.push_back({a, b, *lap});
            }
    }

    void Keep() const {  // the end that has moved less leads, and a row of shorter bars
        for (const Lap_s& lap : laps) {
            const End_s a = endOf(lap.a.bar, lap.a.place), b = endOf(lap.b.bar, lap.b.place);
            const double longer = Dot(a.at - b.at, a.out) - lap.length;
            if (std::abs(longer) < 1 || Dot(a.out, b.out) > -0.99) continue;
            bool leadsA = std::abs(Dot(a.at - lap.a.at, a.out)) < std::abs(Dot(b.at - lap.b.at, b.out));
            const double ofA = geometry::Length(a.bars), ofB = geometry::Length(b.bars);
            if (a.IsOfRow() && std::min(ofA, ofB) < 0.9 * std::max(ofA, ofB)) leadsA = ofA < ofB;
            const End_s& follower = leadsA ? b : a;
            if (follower.length < longer + 1) continue;
            edit<db_rebar_s>(follower.bar, [&](db_rebar_s& bars) {
                const db_rebar_s before = bars;
                const Vector_c by = follower.out * -longer;
                std::vector<Vector_c>&line = bars.polygons[0].points, &row = bars.polygons.back().points;
                if (follower.place == FIRST) line.front() += by;
                if (follower.place == LAST) line.back() += by;
                if (follower.place == LAST_OF_ROW) row.back() += by;
                if (follower.place == FIRST_OF_ROW) {
                    row.front() += by;
                    for (Vector_c& p : line) p += by;
                }
                if (follower.IsOfRow()) SpreadAsBefore(bars, before);
            });
        }
    }

private:
    enum Place_e { FIRST, LAST, FIRST_OF_ROW, LAST_OF_ROW };
    struct End_s {
        int bar = 0;
        Place_e place = FIRST;
        Vector_c at, out;
        double length = 0;   // of its leg, or of the row
        Vector_c bars = {};  // of a row

        bool IsOfRow() const { return place == FIRST_OF_ROW || place == LAST_OF_ROW; }
    };
    struct Held_s {               // an end, by the openings that its bar trims
        std::set<size_t> behind;  // which it has its anchorage
        bool isHeld = false;      // it ends at the edge of one, or the whole bar trims it
    };
    struct Lap_s {
        End_s a, b;
        double length;
    };

    static End_s endOf(int bar, Place_e place) {
        const db_rebar_s& bars = *model().Get<db_rebar_s>(bar);
        const std::vector<Vector_c>& line = bars.polygons[0].points;
        if (line.size() < 2 || geometry::Distance(line.front(), line.back()) < 1) return {};  // a stirrup
        if (place == FIRST || place == LAST) {
            const Vector_c at = place == LAST ? line.back() : line.front(), leg = at - (place == LAST ? line[line.size() - 2] : line[1]);
            return {bar, place, at, geometry::Normalised(leg), geometry::Length(leg)};
        }
        const std::vector<Vector_c> last = lastOfRow(bars);
        if (last.empty() || line.size() != 2 || IsMesh(bars)) return {};
        const Vector_c row = last[0] - line[0];
        return place == LAST_OF_ROW ? End_s{bar, place, last[0], geometry::Normalised(row), geometry::Length(row), line[1] - line[0]}
                                    : End_s{bar, place, line[0], -geometry::Normalised(row), geometry::Length(row), line[1] - line[0]};
    }

    static std::optional<double> lapOf(const End_s& a, const End_s& b) {
        constexpr double aside = 150;
        const Vector_c past = a.at - b.at;
        const double lap = Dot(past, a.out);
        const double most =
            std::min({a.length - 1, b.length - 1, std::max(a.length, b.length) / 2});  // else they lie side by side, staggered
        const bool isLap = Dot(a.out, b.out) < -0.99 && lap > -1 && lap < most;
        return isLap && geometry::Length(past - a.out * lap) < aside ? std::optional(lap) : std::nullopt;
    }

    static std::optional<double> lapOfRows(const End_s& a, const End_s& b) {
        constexpr double widestSpacing = 300, aside = 150;
        const Vector_c way = geometry::Normalised(a.bars), past = a.at - b.at;
        const double lap = Dot(past, a.out), other = Dot(b.bars, way), from = -Dot(past, way), to = from + other;
        const bool areParallel = Dot(a.out, b.out) < -0.99 && std::abs(other) > 0.99 * geometry::Length(b.bars),
                   areBeside = std::min(geometry::Length(a.bars), std::max(from, to)) - std::max(0.0, std::min(from, to)) >
                               std::min(geometry::Length(a.bars), std::abs(other)) / 2,
                   isNext = std::abs(lap) < std::min({widestSpacing, a.length, b.length}) &&
                            std::abs(Dot(past, geometry::Cross(way, a.out))) < aside;
        return areParallel && areBeside && isNext ? std::optional(lap) : std::nullopt;
    }

    std::vector<Lap_s> laps;
};

void noteOpening(const store::Change_s& change) {
    if (isMoving || change.kind != store::Change_s::Updated) return;
    const auto keep = [](int id, const db_part_s& opening, const Vector_c& start, const Vector_c& end) {
        if (isOfConcrete(opening.part) && !model().Referrers(opening.part, DB_REBAR).empty() && !formerOpenings.contains(id))
            formerOpenings.emplace(id, shapeOf(opening, start, end));
    };
    if (change.type == DB_ANTIMATERIAL) {
        const auto& before = dynamic_cast<const db_part_s&>(*change.before->record);
        keep(change.id, before, placeOf(before.start), placeOf(before.end));
    } else if (const auto* point = dynamic_cast<const db_point_s*>(change.before->record.get())) {
        for (const int id : model().Referrers(change.id, DB_ANTIMATERIAL))
            if (const auto* opening = model().Get<db_part_s>(id))
                keep(id, *opening, opening->start == change.id ? point->p : placeOf(opening->start),
                     opening->end == change.id ? point->p : placeOf(opening->end));
    }
}

}  // namespace

void NoteShape(const store::Change_s& change) {
    noteOpening(change);
    constexpr std::array following{DB_REBAR, DB_SURFACING, DB_CHAMFER, DB_ANTIMATERIAL, DB_WELD_CUT, DB_FITTING, DB_CUT};
    if (std::ranges::count(following, change.type) && !isMoving) changed.insert(change.id);
    if (change.kind != store::Change_s::Updated) return;
    const auto pointsOf = [](const store::Object_s& row) { return dynamic_cast<const db_joint_c_tag&>(*row.record).points; };
    const bool isOwnPlace = change.type == DB_JOINT ? pointsOf(*change.before) != pointsOf(*change.after)
                                                    : change.type == DB_POINT && model().Referrers(change.id, DB_PART).empty();
    if (isOwnPlace && !isMoving) changed.insert(change.id);
    if (const auto* part = dynamic_cast<const db_part_s*>(change.before->record.get()); part && change.type == DB_PART)
        note(change.id, *part, placeOf(part->start), placeOf(part->end));
    if (const auto* point = dynamic_cast<const db_point_s*>(change.before->record.get()))
        for (const int id : model().Referrers(change.id, DB_PART))
            if (const auto* part = model().Get<db_part_s>(id))
                note(id, *part, part->start == change.id ? point->p : placeOf(part->start),
                     part->end == change.id ? point->p : placeOf(part->end));
}

void KeepBars(int part) {
    former.erase(part);
    formerPieces.erase(part);
    formerEnds.erase(part);
    formerCutEnds.erase(part);
}

void ForgetShapes() {
    former.clear();
    formerOpenings.clear();
    formerPieces.clear();
    formerEnds.clear();
    formerCutEnds.clear();
    draggedByGrid.clear();
    movedEnds.clear();
    concreteBefore.clear();
    changed.clear();
    ForgetTakenBack();
}

bool HasNotedShapes() { return !former.empty() || !formerOpenings.empty() || !formerPieces.empty(); }
bool HasNotedEnds() { return !formerEnds.empty() || !formerCutEnds.empty(); }

bool HasChanged(int detail) { return changed.contains(detail) || (following && !following->contains(detail)); }

void NoteTakenAlong(int detail) { changed.insert(detail); }

void MoveDetails() {
    const auto isAt = [](const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) < 1; };
    isMoving = true;
    const std::set<int> ofGrid = std::exchange(draggedByGrid, {});
    for (const auto& [id, before] : std::exchange(formerCutEnds, {})) {
        const auto* part = model().Get<db_part_s>(id);
        const CutEnds_t now = part ? EndsOf(*part, placeOf(part->start), placeOf(part->end)) : before;
        const bool isTurned = isAt(now[0].at, before[1].at) && isAt(now[1].at, before[0].at);  // seen from the other end it is the same
        if (now == before || isTurned) continue;
        for (const int cutter : TakeCutsAlong(id, before, now, ofGrid.contains(id) ? EndMover_e::Grid : EndMover_e::User, hasCutChanged))
            changed.insert(cutter);
    }
    for (const auto& [id, before] : std::exchange(formerEnds, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        const std::array now{placeOf(part->start), placeOf(part->end)};
        if (now == before || (isAt(now[0], before[1]) && isAt(now[1], before[0]))) continue;  // seen from the other end it is the same
        movedEnds.try_emplace(id, before);
        const bool isWhole = isAt(now[0] - before[0], now[1] - before[1]);  // the part has kept its length and its way
        for (const int detail : model().Referrers(id, DB_JOINT)) {
            const db_joint_c_tag joint = *model().Get<db_joint_c_tag>(detail);
            const bool isFirst = joint.secondaries.empty() && (joint.points.size() == 1 || (isWhole && !joint.points.empty()));
            const int point = joint.secondaries.size() == 1 && typeOf(joint.secondaries[0]) == DB_POINT ? joint.secondaries[0] : 0;
            if (joint.main != id || !(point || isFirst) || model().Find(detail)->father || HasChanged(point ? point : detail)) continue;
            if (point && !model().Referrers(point, DB_PART).empty()) continue;  // the end itself
            const Vector_c own = point ? placeOf(point) : joint.points[0];
            const auto end = std::ranges::find_if(before, [&](const Vector_c& p) { return isAt(p, own); });
            if ((end == before.end() && !isWhole) || productmodel::RefuseLocked(detail)) continue;
            const Vector_c by = isWhole ? now[0] - before[0] : now[size_t(end - before.begin())] - *end;
            if (point) PlacePoint(point, own + by);
            const bool isPicked = isFirst || (joint.points.size() == 1 && isAt(joint.points[0], own));  // its symbol stands there
            if (isPicked)
                edit<db_joint_c_tag>(detail, [&by](db_joint_c_tag& one) {
                    for (Vector_c& p : one.points) p = p + by;
                });
        }
    }
    isMoving = false;
}

const std::array<Vector_c, 2>* EndsBefore(int part) {
    const auto found = movedEnds.find(part);
    return found == movedEnds.end() ? nullptr : &found->second;
}

geometry::Extrema_c ConcreteBefore(int part) {
    const auto found = concreteBefore.find(part);
    return found == concreteBefore.end() ? geometry::Extrema_c() : boxAround(found->second);
}

bool WasConcreteAt(int part, const Vector_c& place) {
    const auto found = concreteBefore.find(part);
    return found != concreteBefore.end() && isInside(found->second, place);
}

void NoteEndsBefore(int part, const std::array<Vector_c, 2>& ends) { movedEnds.try_emplace(part, ends); }

void MoveCutsAndBars() {
    isMoving = true;
    const auto shapeNow = [](int id) {
        const auto* part = model().Get<db_part_s>(id);
        return part ? shapeOf(*part, placeOf(part->start), placeOf(part->end)) : Shapes_t();
    };
    const auto isChanged = [](int cutter) {
        const auto* cut = model().Get<db_part_s>(cutter);
        return HasChanged(cutter) || HasChanged(cut->start) || HasChanged(cut->end);
    };
    std::map<int, Shapes_t> openings = std::exchange(formerOpenings, {});
    std::set<int> withBars;  // at first those whose openings have changed
    for (const auto& [id, before] : openings)
        if (const auto* opening = model().Get<db_part_s>(id)) withBars.insert(opening->part);
    std::set<int> opened = withBars;
    for (const auto& [id, before] : former)
        if (shapeNow(id) != before) opened.insert(id);
    for (const int id : opened)
        for (const int cutter : CuttersOf(id))
            if (!isChanged(cutter)) openings.emplace(cutter, shapeNow(cutter));
    for (const auto& [id, before] : std::exchange(formerPieces, {})) {
        const auto* part = model().Get<db_part_s>(id);
        if (!part) continue;
        Ids_t cutters = CuttersOf(id);
        std::erase_if(cutters, [&](int cutter) {  // a component makes its own anew
            return model().Find(cutter)->father || isChanged(cutter);
        });
        FollowFaces(cutters, before, PiecesOf(*part, placeOf(part->start), placeOf(part->end)));
    }
    const std::map<int, Shapes_t> shapes = std::exchange(former, {});
    std::map<int, Change_s> changes;
    const auto changeOf = [&](int id) -> const Change_s& {
        const auto [change, isNew] = changes.try_emplace(id);
        if (isNew) {
            const auto before = shapes.find(id);
            change->second.now = shapeNow(id);
            change->second.before = before == shapes.end() ? change->second.now : before->second;
        }
        return change->second;
    };
    std::set<int> units;
    std::map<int, geometry::Extrema_c> changedConcrete;  // those that have changed, as they were
    for (const auto& [id, before] : shapes) {
        const Change_s& change = changeOf(id);
        if (change.now == before || !areAlike(before, change.now)) continue;
        for (const int chamfer : model().Referrers(id, DB_CHAMFER))  // stays on its edge
            if (!model().Find(chamfer)->father && !HasChanged(chamfer))
                edit<db_chamfer_s>(chamfer, [&](db_chamfer_s& one) {
                    for (Vector_c* end : {&one.start, &one.end}) *end = follow(*end, before, change.now, KEEPS_DISTANCE);
                });
        for (const int treatment : model().Referrers(id, DB_SURFACING)) {  // one with an outline of its own; faces are found by name
            const int how = adaptivityOf(*model().Find(treatment));
            if (how == STAYS || model().Find(treatment)->father || HasChanged(treatment)) continue;
            edit<db_surface_s>(treatment, [&](db_surface_s& one) {
                bool isMoved = false;
                for (db_corner_s& corner : one.contour) {
                    const Vector_c to = follow(corner.p, before, change.now, how);
                    if (geometry::Distance(to, corner.p) < PointTolerance) continue;
                    corner.p = to;
                    isMoved = true;
                }
                return isMoved;
            });
        }
        withBars.insert(id);
        const auto& part = *model().Get<db_part_s>(id);
        const bool isUnitKnown = part.assembly && isConcretePart(part) && !units.insert(part.assembly).second;
        for (const int other : isUnitKnown ? addedTo(id) : castWith(id)) withBars.insert(other);
        if (!isOfConcrete(id)) continue;
        concreteBefore.try_emplace(id, before);
        const geometry::Extrema_c& box = changedConcrete.emplace(id, boxAround(before)).first->second;
        for (const int near : Model_i::Get()->ObjectsInBox(box))
            if (const auto* bars = model().Get<db_rebar_s>(near); isOfConcrete(bars ? bars->part : near))
                withBars.insert(bars ? bars->part : near);
    }
    for (const int id : withBars) {
        Ids_t bars = model().Referrers(id, DB_REBAR);
        std::erase_if(bars, [](int bar) { return model().Find(bar)->father || HasChanged(bar); });  // a component places its own
        if (bars.empty()) continue;
        const Change_s& own = changeOf(id);
        if (own.now.empty() || !areAlike(own.before, own.now)) continue;
        Around_s around;
        const geometry::Extrema_c beyond = reachBeyond(bars, own.before);
        const Ids_t unit = beyond.IsEmpty() ? Ids_t() : castWith(id);
        for (const int other : unit)
            if (const Change_s& change = changeOf(other); !change.now.empty() && areAlike(change.before, change.now))
                around.castWithIt.push_back(change);
        geometry::Extrema_c nearby = boxAround(own.now);  // what goes to another storey takes nothing along
        nearby.Grow(1000);
        const auto addConcreteIn = [&](const geometry::Extrema_c& where, std::vector<Change_s>& found) {  // as it was
            Ids_t there = Model_i::Get()->ObjectsInBox(where);
            std::erase_if(there, [&](int other) { return changedConcrete.contains(other) || !isOfConcrete(other); });
            for (const auto& [other, box] : changedConcrete)
                if (box.Overlaps(where)) there.push_back(other);
            std::erase_if(there, [&](int other) { return other == id || std::ranges::count(unit, other); });
            for (const int other : there)
                if (const Change_s& change = changeOf(other);
                    !change.now.empty() && areAlike(change.before, change.now) && nearby.Overlaps(boxAround(change.now)))
                    found.push_back({change.before, change.now, CAST_AROUND});
        };
        if (!beyond.IsEmpty() && isOfConcrete(id)) addConcreteIn(beyond, around.castWithIt);
        if (isOfConcrete(id) && !own.before[0].corners.empty()) addConcreteIn(boxAround(own.before), around.supports);
        for (const int cutter : CuttersOf(id)) {
            if (!isChanged(cutter)) openings.emplace(cutter, shapeNow(cutter));  // also where only a wall below the part has moved
            if (const auto opening = openings.find(cutter); opening != openings.end())
                if (const Shapes_t hole = shapeNow(cutter);
                    hole.size() == 1 && opening->second.size() == 1 && !isTurned(opening->second[0], hole[0]))
                    around.openings.push_back({opening->second, hole, OPENING, cutter});
        }
        const auto hasChanged = [](const Change_s& one) { return one.before != one.now; };
        const bool haveLapsMoved =
            hasChanged(own) || std::ranges::any_of(around.supports, hasChanged) || std::ranges::any_of(around.openings, hasChanged);
        const Laps_c laps(haveLapsMoved ? bars : Ids_t(), own.before, around.openings);
        for (const int bar : bars) fit(bar, own, around);
        laps.Keep();
    }
    isMoving = false;
}

void FollowShapes(const std::vector<PartThen_s>& before, const std::set<int>& details) {
    ForgetShapes();
    following = &details;
    for (const PartThen_s& one : before) note(one.part->id, *one.part, one.start, one.end);
    MoveDetails();
    MoveCutsAndBars();
    following = nullptr;
    ForgetShapes();
}

void FitCopiedBars(int source, int target, const geoMatrix4x3_t& by, const Ids_t& copies) {
    const auto *from = model().Get<db_part_s>(source), *to = model().Get<db_part_s>(target);
    if (!from || !to) return;
    Shapes_t before = shapeOf(*from, placeOf(from->start), placeOf(from->end)), now = shapeOf(*to, placeOf(to->start), placeOf(to->end));
    if (before.empty() || before.size() != now.size()) return;
    const bool haveLikeCorners = areAlike(before, now);
    for (Shape_s& leg : before) {
        leg.origin = geometry::TransformPoint(by, leg.origin);
        for (Vector_c* axis : {&leg.x, &leg.y, &leg.z}) *axis = geometry::TransformDirection(by, *axis);
    }
    if (!haveLikeCorners) {
        before[0].corners.clear();
        now[0].corners.clear();
    }
    for (const int copy : copies)
        if (const auto* bar = model().Get<db_rebar_s>(copy); bar && bar->part == target) fit(copy, {before, now});
}

}  // namespace model::objects
