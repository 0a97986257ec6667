/*
 * Describes a part as a row of legs, which are boxes with axes of their own, and carries a point
 * from the shape that a part had to the one it has now. ShapeOf builds the legs and mitres them
 * where they meet. FollowShape picks the leg nearest to the point, expresses the point in its old
 * axes, adapts each coordinate and leaves through the axes of the new leg. Legs and corners are
 * paired by their index, so both shapes must have equally many, which AreAlike tells. For plates
 * the outline decides within the plane, either direction by direction or edge by edge.
 */
#include "corpa/objects/part_shapes.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/place.h"
#include "corpa/objects/runs.h"

using geometry::Dot;

namespace model::objects {

namespace {

// One leg with x and y in the plane of the plate and its thickness along z. The corners keep the
// order of the contour, as all that compares two outlines relies on it. A plate that can't be
// placed has no shape.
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
    // The sum of both directions is the normal of the cut, here in the axes of the leg. The cut is
    // kept as the length at y = z = 0 and a slope: where a leg along x meets one along y, the
    // normal is (1, 1, 0) and the slope in y is -1, so at y = 100 the leg ends 100 earlier than on
    // its axis.
    const Vector_c both = leg.x + otherLeg, normal{Dot(both, leg.x), Dot(both, leg.y), Dot(both, leg.z)};
    constexpr double back = 0.01;  // it returns on itself
    // Dividing by next to nothing would throw the end far off, so it stays square.
    if (normal.x < back) return;
    slant = {0, -normal.y / normal.x, -normal.z / normal.x};
    const Vector_c at = leg.ToLocal(corner);
    end = at.x - Dot(slant, at);
}

// Measured to the box of the leg, whose ends are taken at the point's own place across, so that
// the slant of a mitre counts.
double distanceTo(const Shape_s& leg, const Vector_c& global) {  // 0: inside
    const Vector_c p = leg.ToLocal(global);
    const auto outside = [](double at, double low, double high) { return std::max({low - at, at - high, 0.0}); };
    return std::hypot(outside(p.x, leg.From(p), leg.To(p)), outside(p.y, leg.low.y, leg.high.y), outside(p.z, leg.low.z, leg.high.z));
}

// Where two edges lie as far beside it as asked.
Vector_c besideBoth(const Edge_s& a, double besideA, const Edge_s& b, double besideB) {
    // Shifts both edges aside and intersects the lines. With one along y = 0 shifted by 5, and one
    // along x = 100 with its side towards +x shifted by -20, the result is (80, 5). Edges that are
    // nearly parallel would divide by zero: the caller has to rule them out.
    const Vector_c p = a.Aside(), q = b.Aside();
    const double sine = p.x * q.y - p.y * q.x, toA = besideA + Dot(a.from, p), toB = besideB + Dot(b.from, q);
    return {(toA * q.y - toB * p.y) / sine, (toB * p.x - toA * q.x) / sine, 0};
}

// The sign of the area tells which way round the outline runs, and a corner that turns against it
// points inward. So it works for either order of corners. One on a straight edge doesn't count.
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
    const Edge_s old = EdgeOf(before, edge), its = EdgeOf(now, edge);
    // At its own ends the edge would find its own corners, and these are left to the usual way.
    if (at < tolerance || at > old.length - tolerance) return {};
    // If an inward corner level with 100 on the old edge is level with 150 on the new one, a point
    // at 100.3 goes to 150.
    for (size_t i = 0; i < before.size(); ++i)
        if (std::abs(old.At(before[i]) - at) < tolerance && isInward(before, i)) return its.At(now[i]);
    return {};
}

// Measured to the edge itself and not to its line beyond the ends. An edge that has no length in
// one of the two outlines is passed over, since it gives no direction to follow.
size_t nearestEdge(Vector_c p, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    p.z = 0;
    size_t nearest = 0;
    double least = std::numeric_limits<double>::max();
    for (size_t i = 0; i < before.size(); ++i) {
        const Edge_s edge = EdgeOf(before, i);
        if (edge.length < PointTolerance || EdgeOf(now, i).length < PointTolerance) continue;
        const double distance = geometry::Distance(p, edge.from + edge.along * std::clamp(edge.At(p), 0.0, edge.length));
        if (distance >= least) continue;
        least = distance;
        nearest = i;
    }
    return nearest;
}

// Beside the nearest edge, as far from its nearer end. What lies in a corner stays as far from both edges: as neither is the nearest one,
// the way back would else be another one.
Vector_c followEdge(Vector_c p, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now) {
    p.z = 0;
    const size_t count = before.size(), nearest = nearestEdge(p, before, now);
    const Edge_s edge = EdgeOf(before, nearest), newEdge = EdgeOf(now, nearest);
    const double at = edge.At(p), beside = edge.Beside(p);

    if (const auto level = levelWithCorner(at, nearest, before, now))
        return newEdge.from + newEdge.along * *level + newEdge.Aside() * beside;

    // The neighbour at the nearer end: the previous edge in the first half, the next one in the
    // second.
    const size_t next = (nearest + (at < edge.length / 2 ? count - 1 : 1)) % count;
    const Edge_s other = EdgeOf(before, next), newOther = EdgeOf(now, next);
    // The sine of the angle between both edges. It has to be large enough before and now, as
    // besideBoth divides by it.
    const auto isCorner = [](const Edge_s& a, const Edge_s& b) { return std::abs(Dot(a.Aside(), b.along)) > 0.3; };
    // In a corner means here that the other edge is less than twice as far away as the nearest
    // one.
    const bool isInCorner = std::abs(other.Beside(p)) < 2 * std::abs(beside) && isCorner(edge, other) && isCorner(newEdge, newOther);
    if (isInCorner) return besideBoth(newEdge, beside, newOther, other.Beside(p));
    return newEdge.from + newEdge.along * FollowBetween(at, 0, edge.length, 0, newEdge.length, KEEPS_DISTANCE) + newEdge.Aside() * beside;
}

bool isSkew(const Edge_s& edge) { return std::min(std::abs(edge.along.x), std::abs(edge.along.y)) > 1e-4; }

// Each direction counts for itself: there it goes with the nearer of the two edges between which it lies. Bars that end level with an
// inward corner fill the leg beside it: they stay level with it.
double followAcross(const Vector_c& p, const std::vector<Vector_c>& before, const std::vector<Vector_c>& now, Axis_t axis) {
    constexpr double same = 0.5;
    const Axis_t along = axis == &Vector_c::x ? &Vector_c::y : &Vector_c::x;
    struct Bound_s {
        double at = 0, now = 0;
    };
    // The closest edges below and above the point, each with where it was and where it is now.
    // `nearest` starts as the closest corner, for a point that has no edge on either side.
    std::optional<Bound_s> low, high, nearest;
    const Vector_c* inward = nullptr;
    const auto aside = [&](const Vector_c& corner) { return std::abs(corner.*along - p.*along); };
    for (size_t i = 0; i < before.size(); ++i) {
        const size_t next = (i + 1) % before.size();
        const Vector_c &from = before[i], &to = before[next];
        const double way = p.*axis - from.*axis;
        // Of several inward corners level with the point, the one closest to it in the other
        // direction counts.
        if (std::abs(way) < same && isInward(before, i) && (!inward || aside(from) < aside(*inward))) inward = &from;
        if (!nearest || std::abs(way) < std::abs(p.*axis - nearest->at)) nearest = {from.*axis, now[i].*axis};
        // Where the edge passes the point: at 50 along an edge that goes from 0 to 200 the share
        // is 0.25, and the bound lies at a quarter of the way between its ends, both before and
        // now. If the edge runs along the axis, the share is useless, and the next line drops it
        // before it is used.
        const double length = to.*along - from.*along, place = p.*along - from.*along, share = place / length;
        if (std::abs(length) < same || place * length < -same * std::abs(length) || std::abs(place) > std::abs(length) + same) continue;
        const Bound_s bound{std::lerp(from.*axis, to.*axis, share), std::lerp(now[i].*axis, now[next].*axis, share)};
        // The tolerance lets a point on an edge, or just outside it, take that edge as its lower
        // bound.
        if (bound.at < p.*axis + same) {
            if (!low || bound.at > low->at) low = bound;
        } else if (!high || bound.at < high->at) {
            high = bound;
        }
    }
    if (inward)
        nearest = {inward->*axis, now[size_t(inward - before.data())].*axis};
    else if (low && high)
        return FollowBetween(p.*axis, low->at, high->at, low->now, high->now, KEEPS_DISTANCE);
    else if (low || high)
        nearest = low ? low : high;
    // Keeps its distance to the one bound: if that went from 100 to 120, a point at 110 goes to
    // 130.
    return nearest->now + p.*axis - nearest->at;
}

// A section is drawn in x and y, which are y and z of the leg.
std::optional<OnSection_s> followSection(const Vector_c& local, const Shape_s& before, const Shape_s& now, int how) {
    return FollowSection({local.y, local.z, 0}, before.section, now.section, how);
}

// In a corner it goes with the nearer face of the other leg, but for the leg of a bar that ends somewhere in a wide one.
double followAlong(const Vector_c& p, const Vector_c& to, const Shape_s& before, const Shape_s& now, int how) {
    // A point counts as in the corner from half a unit before the inner end of the leg up to 50
    // beyond it. There it is placed between the inner end and the mitre, and otherwise between
    // both ends of the leg. The new ends are taken at `to`, so y and z of the result must be known
    // by then.
    constexpr double onFace = 0.5, besideFace = 50;
    const double from = before.From(p), end = before.To(p);
    if (how == KEEPS_DISTANCE && p.x > before.InnerTo() - onFace && p.x < std::min(end, before.InnerTo() + besideFace))
        return FollowBetween(p.x, before.InnerTo(), end, now.InnerTo(), now.To(to), how);
    if (how == KEEPS_DISTANCE && p.x < before.InnerFrom() + onFace && p.x > std::max(from, before.InnerFrom() - besideFace))
        return FollowBetween(p.x, from, before.InnerFrom(), now.From(to), now.InnerFrom(), how);
    return FollowBetween(p.x, from, end, now.From(to), now.To(to), how);
}

// Height lies along y and width along z, and the box starts as a plain one from 0 to the length of
// the axis. Any slant is added afterwards by mitre.
Shape_s legOf(const PartAxes_s& axes, const Section_s& section) {
    geometry::Extrema_c box;  // the foot of an L unit lies beside its nominal size, that of its wall
    for (const double side : {-0.5, 0.5}) box.Add(Vector_c{axes.height * side, axes.width * side, 0});
    for (const std::vector<Vector_c>& loop : section.loops)
        for (const Vector_c& p : loop) box.Add(p);
    return {axes.frame.start,
            axes.frame.x,
            axes.frame.y,
            axes.frame.z,
            {0, box.min.x, box.min.y},
            {geometry::Distance(axes.frame.start, axes.frame.end), box.max.x, box.max.y},
            {},
            section};
}

// Needs all legs in place, since the cut of each depends on the direction of the other. Leg i - 1
// ends at line[i], where leg i begins.
void mitreCorners(Shapes_t& legs, const std::vector<Vector_c>& line) {
    for (size_t i = 1; i < legs.size(); ++i) {
        mitre(legs[i - 1], line[i], legs[i].x, legs[i - 1].high.x, legs[i - 1].highSlant);
        mitre(legs[i], line[i], legs[i - 1].x, legs[i].low.x, legs[i].lowSlant);
    }
}

// All its legs lie in the plane of the curve, which may slope, as that of a ramp does.
Shapes_t shapeOfCurve(const db_part_s& part) {
    constexpr int segments = 16;  // of any curve, so that each has its like after a change
    PartAxes_s axes;
    if (!PlacePart(part, axes)) return {};
    const Section_s section = isConcretePart(part) ? SectionOf(part.profile) : Section_s();
    const std::vector<Vector_c> line = MiddleOfCurve(part, segments);
    Shapes_t legs;
    for (size_t i = 1; i < line.size(); ++i) {
        solids::PartFrame_s& frame = axes.frame;
        // Each chord gets its own frame. The axis square to the plane of the curve is the same for
        // all, and the other one is derived from it and the chord, so that the section doesn't
        // twist along the way.
        frame.start = line[i - 1];
        frame.end = line[i];
        frame.x = geometry::Normalised(frame.end - frame.start);
        if (part.curvePlane)
            frame.z = geometry::Cross(frame.x, frame.y);
        else
            frame.y = geometry::Cross(frame.z, frame.x);
        legs.push_back(legOf(axes, section));
    }
    mitreCorners(legs, line);
    if (legs.size() > 1) {  // it ends along its radius, as if it went on
        // With equal angles between the chords, the direction before the first is 2 * cos * first
        // - second. For 0 and 10 degrees that gives -10 degrees, and the same rule continues the
        // last chord. The cut between a chord and this imagined one runs along the radius.
        const double cosine = Dot(legs[0].x, legs[1].x);
        mitre(legs[0], line.front(), legs[0].x * (2 * cosine) - legs[1].x, legs[0].low.x, legs[0].lowSlant);
        mitre(legs.back(), line.back(), legs.back().x * (2 * cosine) - legs[legs.size() - 2].x, legs.back().high.x, legs.back().highSlant);
    }
    return legs;
}

}  // namespace

// The ends are passed in, so that a shape can also be had for an earlier state. A straight part
// gets one leg and a polybeam one for each stretch. Items have none, and the result is empty as
// well if some stretch can't be placed, so a caller has to expect no legs.
Shapes_t ShapeOf(const db_part_s& part, const Vector_c& start, const Vector_c& end) {
    if (isPlate(part)) return shapeOfPlate(part);
    if (isItem(part)) return {};
    // Each stretch is placed as if it were a part of its own with two contour points, on a copy
    // with everything else as in the part.
    db_part_s leg = part;
    leg.contour.resize(2);
    leg.contour[0].p = start;
    leg.contour[1].p = end;
    if (part.radius != 0 && !isPolybeam(part)) return shapeOfCurve(leg);
    const std::vector<Vector_c> line = isPolybeam(part) ? pointsOf(part.contour) : std::vector{start, end};
    const Section_s section = isConcretePart(part) ? SectionOf(part.profile) : Section_s();
    Shapes_t legs;
    for (size_t i = 1; i < line.size(); ++i) {
        leg.contour[0].p = line[i - 1];
        leg.contour[1].p = line[i];
        PartAxes_s axes;
        if (!PlacePart(leg, axes)) return {};
        legs.push_back(legOf(axes, section));
    }
    mitreCorners(legs, line);
    if (isPolybeam(part) && legs.size() > 2 && geometry::Distance(line.front(), line.back()) < 1) {  // it closes as a ring does
        mitre(legs.back(), line[0], legs[0].x, legs.back().high.x, legs.back().highSlant);
        mitre(legs[0], line[0], legs.back().x, legs[0].low.x, legs[0].lowSlant);
    }
    return legs;
}

// To be asked before a point is carried over: as many legs, and as many corners on each.
bool AreAlike(const Shapes_t& before, const Shapes_t& now) {
    return std::ranges::equal(before, now, [](const Shape_s& a, const Shape_s& b) { return a.corners.size() == b.corners.size(); });
}

// The direction in which a part of one leg is thinner than a quarter of both its other sizes: 10
// by 200 by 3000 is, as 10 < 50. Otherwise the answer is a zero vector.
Vector_c AcrossPlate(const Shapes_t& shapes) {
    if (shapes.size() != 1) return {};
    constexpr double thin = 0.25;
    const Shape_s& shape = shapes[0];
    const Vector_c size = shape.high - shape.low;
    const auto isThin = [](double one, double other, double another) { return one < thin * std::min(other, another); };
    return isThin(size.x, size.y, size.z)   ? shape.x
           : isThin(size.y, size.x, size.z) ? shape.y
           : isThin(size.z, size.x, size.y) ? shape.z
                                            : Vector_c();
}

// Where legs overlap, the distance is 0 to both and the first one wins. Without legs it returns 0,
// which is no valid index then, so the list must not be empty.
size_t NearestLeg(const Shapes_t& legs, const Vector_c& global) {
    return size_t(std::ranges::min_element(legs, {}, [&](const Shape_s& leg) { return distanceTo(leg, global); }) - legs.begin());
}

// A point inside has a distance of 0 and the comparison is strict, so the tolerance has to be
// above zero.
bool IsInside(const Shapes_t& legs, const Vector_c& global, double tolerance) {
    return std::ranges::any_of(legs, [&](const Shape_s& leg) { return distanceTo(leg, global) < tolerance; });
}

bool IsTurned(const Shape_s& a, const Shape_s& b) { return Dot(a.x, b.x) < 0.9999 || Dot(a.y, b.y) < 0.9999; }

// The last edge leads back to the first corner. An edge without length gets a zero direction
// instead of a division by zero.
Edge_s EdgeOf(const std::vector<Vector_c>& corners, size_t i) {
    const Vector_c from = corners[i], by = corners[(i + 1) % corners.size()] - from;
    const double length = geometry::Length(by);
    return {from, length < PointTolerance ? Vector_c() : by / length, length};
}

// The order matters: y and z are found from the box, replaced by what the section says if it has
// an answer, and then used to find x along a slanted end. Where distances are kept on a plate, the
// outline replaces x and y at last, and z stays as the thickness gave it.
Vector_c FollowShape(const Vector_c& global, const Shape_s& before, const Shape_s& now, int how) {
    const Vector_c p = before.ToLocal(global);
    Vector_c to{0, FollowBetween(p.y, before.low.y, before.high.y, now.low.y, now.high.y, how),
                FollowBetween(p.z, before.low.z, before.high.z, now.low.z, now.high.z, how)};
    if (const auto onSection = followSection(p, before, now, how)) to = {0, onSection->p.x, onSection->p.y};
    to.x = followAlong(p, to, before, now, how);
    if (how == KEEPS_DISTANCE && !before.corners.empty()) {
        const auto across = [&](Axis_t axis) { return followAcross(p, before.corners, now.corners, axis); };
        const bool isBesideSkewEdge = isSkew(EdgeOf(before.corners, nearestEdge(p, before.corners, now.corners)));
        // Counting each direction for itself works while edges along the axes stay so. Beside a
        // skew edge it would change the distance to that edge, so there the point follows the edge
        // itself.
        const Vector_c flat = KeepsSquareEdges(before, now) && !isBesideSkewEdge ? Vector_c{across(&Vector_c::x), across(&Vector_c::y), 0}
                                                                                 : followEdge(p, before.corners, now.corners);
        to.x = flat.x;
        to.y = flat.y;
    }
    return now.origin + now.DirectionToGlobal(to);
}

// The leg is chosen by the old shape alone, and its index is used in the new one: both must have
// the same legs.
Vector_c FollowShape(const Vector_c& global, const Shapes_t& before, const Shapes_t& now, int how) {
    const size_t leg = NearestLeg(before, global);
    return FollowShape(global, before[leg], now[leg], how);
}

geometry::Extrema_c BoxOf(const Shapes_t& legs, const Shape_s& axes) {
    geometry::Extrema_c box;
    for (const Shape_s& leg : legs)
        for (const double x : {leg.low.x, leg.high.x})
            for (const double y : {leg.low.y, leg.high.y})
                for (const double z : {leg.low.z, leg.high.z}) box.Add(axes.ToLocal(leg.origin + leg.DirectionToGlobal({x, y, z})));
    return box;
}

// The distance to the nearest edge that bounds the plate in this direction. Edges that run nearly
// along the axis don't, and are left out. If no edge is left, the result is the largest double.
double ToEdgeAcross(const Vector_c& p, const std::vector<Vector_c>& corners, Axis_t axis) {
    double least = std::numeric_limits<double>::max();
    for (size_t i = 0; i < corners.size(); ++i) {
        const Edge_s edge = EdgeOf(corners, i);
        constexpr double slightly = 0.1;
        if (std::abs(edge.Aside().*axis) < slightly) continue;
        const Vector_c nearest = edge.from + edge.along * std::clamp(edge.At(p), 0.0, edge.length);
        least = std::min(least, std::hypot(p.x - nearest.x, p.y - nearest.y));
    }
    return least;
}

// The nearest edge is looked for in the old outline, but its direction is that in the new one, in
// the axes of the plate.
Vector_c EdgeBeside(const Vector_c& p, const Shape_s& before, const Shape_s& now) {
    return EdgeOf(now.corners, nearestEdge(p, before.corners, now.corners)).along;
}

// Compares edge by edge whether it runs square to x or y. A rectangle that gets longer passes,
// while one that becomes a trapezium fails, as an edge has become skew. Edges that are skew in
// both outlines don't matter.
bool KeepsSquareEdges(const Shape_s& before, const Shape_s& now) {
    const auto isAlong = [](const Shape_s& plate, size_t edge, Axis_t axis) {
        constexpr double slightly = 1e-4;
        return std::abs(EdgeOf(plate.corners, edge).along.*axis) < slightly;
    };
    if (before.corners.empty() || before.corners.size() != now.corners.size()) return false;
    for (size_t i = 0; i < before.corners.size(); ++i)
        for (const Axis_t axis : {&Vector_c::x, &Vector_c::y})
            if (isAlong(before, i, axis) != isAlong(now, i, axis)) return false;
    return true;
}

// Goes by the plate's own axes: a rectangle that lies askew to them is none here.
bool IsRectangle(const Shape_s& plate) {
    const auto isAtEnd = [](double at, double low, double high) { return std::min(std::abs(at - low), std::abs(at - high)) < 1; };
    return plate.corners.size() == 4 && std::ranges::all_of(plate.corners, [&](const Vector_c& p) {
               return isAtEnd(p.x, plate.low.x, plate.high.x) && isAtEnd(p.y, plate.low.y, plate.high.y);
           });
}

// In the axes of the model, and a little larger than the legs, so that the boxes of parts that
// just touch overlap.
geometry::Extrema_c BoxAround(const Shapes_t& legs) {
    constexpr double touching = 1;
    geometry::Extrema_c box = BoxOf(legs, {{}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}, {}});
    box.Grow(touching);
    return box;
}

// The leg nearest to the point, with the point in its axes. The box is as long as the leg is at
// that point, so beside a mitre it is shorter or longer than on the axis. The part must have a
// leg.
InLeg_s::InLeg_s(const Shapes_t& part, const Vector_c& global) : leg(part[NearestLeg(part, global)]), at(leg.ToLocal(global)) {
    box.Add(Vector_c{leg.From(at), leg.low.y, leg.low.z});
    box.Add(Vector_c{leg.To(at), leg.high.y, leg.high.z});
}

Vector_c Unit(Axis_t axis) {
    Vector_c one;
    one.*axis = 1;
    return one;
}

double ToNearest(double at, double a, double b) { return std::min(std::abs(at - a), std::abs(at - b)); }

namespace {

// Turns the axes within the plane and expresses the corners in them by way of the model's axes,
// for which the old state is needed as a copy. The new x must be a unit vector square to z. The
// thickness stays, as z does.
void layAlong(Shape_s& plate, const Vector_c& x) {
    const Shape_s was = plate;
    plate.x = x;
    plate.y = geometry::Cross(plate.z, x);
    geometry::Extrema_c box;
    for (Vector_c& corner : plate.corners) {
        corner = plate.ToLocal(was.origin + was.DirectionToGlobal(corner));
        box.Add(corner);
    }
    plate.low = {box.min.x, box.min.y, was.low.z};
    plate.high = {box.max.x, box.max.y, was.high.z};
}

}  // namespace

// Takes the first axis of the part that lies in the plane of the opening both before and now, and
// gives it to both outlines, so that their coordinates can still be compared. Two rectangles keep
// their own axes, and so does an opening with no such axis.
void LayAlongPart(Change_s& opening, const Shape_s& part) {
    Shape_s &before = opening.before[0], &now = opening.now[0];
    if (before.corners.empty() || now.corners.empty() || (IsRectangle(before) && IsRectangle(now))) return;
    for (const Vector_c& axis : {part.x, part.y, part.z})
        if (std::max(std::abs(Dot(axis, before.z)), std::abs(Dot(axis, now.z))) < 0.001) {
            layAlong(before, axis);
            layAlong(now, axis);
            return;
        }
}

// Finds the edge that has the greatest length of edges along or square to it, and lays both
// outlines along it. For 200 by 100 with a corner of 50 by 50 cut off, the sides add up to 500
// against about 71 for the cut, so the sides win. They can then be followed direction by
// direction.
void LayAlongMostEdges(Change_s& plate) {
    if (plate.before.size() != 1 || plate.before[0].corners.empty() || !AreAlike(plate.before, plate.now)) return;
    const std::vector<Vector_c>& corners = plate.before[0].corners;
    const auto lengthAlong = [&corners](const Edge_s& axis) {  // or square to it
        double length = 0;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Edge_s edge = EdgeOf(corners, i);
            if (std::min(std::abs(Dot(edge.along, axis.along)), std::abs(Dot(edge.along, axis.Aside()))) < 0.001) length += edge.length;
        }
        return length;
    };
    size_t best = 0;
    // An edge has to be better by more than 1, so that rounding doesn't decide between equal ones.
    for (size_t i = 1; i < corners.size(); ++i)
        if (lengthAlong(EdgeOf(corners, i)) > lengthAlong(EdgeOf(corners, best)) + 1) best = i;
    const Edge_s edge = EdgeOf(corners, best);
    const Vector_c x = plate.before[0].DirectionToGlobal(edge.along),
                   xNow = plate.now[0].DirectionToGlobal(EdgeOf(plate.now[0].corners, best).along);
    // Nothing to do if the edge already runs along an axis. If it or the plate has turned, one
    // direction can't serve both outlines.
    if (!isSkew(edge) || Dot(x, xNow) < 0.9999 || Dot(plate.before[0].z, plate.now[0].z) < 0.9999) return;
    layAlong(plate.before[0], x);
    layAlong(plate.now[0], x);
}

}  // namespace model::objects
