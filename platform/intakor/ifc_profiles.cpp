/*
 * Turns curve and profile entities of an IFC file into loops of points in millimetres. Curve picks
 * a routine by entity type; rounded ones end in arc, which cuts them into chords. Profile takes
 * its outlines from Curve or, for shapes with dimensions, from shaped, and sends both through
 * placed, which flattens, cleans and orients the loops. Points and curve flags are parallel
 * arrays, so code that adds, drops or reverses points has to treat the flags alike. An entity that
 * can't be built gives nullopt, and nesting is bounded by depth and by a counter that Profile
 * resets at depth 0.
 */
#include "intakor/ifc_profiles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "geometry/corner_chamfer.h"
#include "geometry/matrix_math.h"
#include "geometry/polygons.h"

namespace Intakor {

using geometry::AreaVector, geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised, geometry::Distance;
using step::Entity_s, step::Value_s;

namespace {

constexpr double pi = std::numbers::pi;
// Depth alone doesn't bound the work: a composite that lists itself twice would double the calls
// at each level. The second number therefore limits the Profile calls below one outermost call.
constexpr int deepest = 50, mostInProfile = 10'000;  // curves in curves, profiles in profiles; a file may make them contain themselves
constexpr size_t mostInCurve = 1'000'000;            // points
constexpr double farthest = 1e13;                    // millimetres: beyond it the digits no longer tell one from another

bool isPoint(const Vector_c& p) { return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}) < farthest; }

// A chord over the angle s strays from its arc by r * (1 - cos(s / 2)); solved for s this gives
// the step. It is held between 5 and 22.5 degrees, so a huge radius doesn't ask for endless points
// and a tiny one still looks round. Radius 100 with tolerance 0.1 gives a step of about 0.0894,
// hence 71 chords for a full turn.
int pieces(double radius, double angle, double tolerance) {  // chords of an arc
    const double step = 2 * std::acos(std::clamp(1 - tolerance / std::max(radius, tolerance), -1.0, 1.0));
    return static_cast<int>(std::clamp(std::ceil(std::abs(angle) / std::clamp(step, pi / 36, pi / 8)), 1.0, 1000.0));
}

// A flag belongs to the edge that begins at its point, so after reversal it must move on by one.
// Points A B C with flags a b c become C B A with b a c: the edge C to B is still b, and the
// closing edge keeps the last place. The loop must have at least one point, or there is nothing to
// rotate about.
void reverse(IfcLoop_s& loop) {
    std::ranges::reverse(loop.points);
    std::ranges::reverse(loop.curve);
    std::ranges::rotate(loop.curve, loop.curve.begin() + 1);
}

// Judged by the z of the area vector, so it holds for loops that lie in the xy plane.
void turnTo(IfcLoop_s& loop, bool counterClockwise) {
    if ((AreaVector(loop.points).z > 0) != counterClockwise) reverse(loop);
}

// Nothing when a loop has no area.
std::optional<std::vector<IfcArea_s>> placed(IfcArea_s area, const geoMatrix4x3_t& place) {
    // The first loop is the outer one, which decides the orientation below. A single loop that
    // fails, even a hole, discards the whole area.
    for (size_t i = 0; i < area.loops.size(); ++i) {
        IfcLoop_s& loop = area.loops[i];
        for (Vector_c& p : loop.points) {
            p = geometry::TransformPoint(place, p);
            p.z = 0;
        }
        // Done after z is cleared, so that points which differed in z alone count as doubled, and
        // before the count, so that a closing point that repeats the first isn't taken for a third
        // corner.
        Drop(loop, 0.01);
        if (loop.points.size() < 3 || 2 * Length(AreaVector(loop.points)) < 1e-3) return std::nullopt;
        turnTo(loop, i == 0);
    }
    return std::vector{std::move(area)};
}

bool hasParameters(std::string_view curve) {  // that tell a point on it without its neighbours
    return curve == "IFCLINE" || curve == "IFCCIRCLE" || curve == "IFCELLIPSE" || curve == "IFCPOLYLINE";
}

// Each piece of a polyline counts one.
IfcLoop_s stretch(const IfcLoop_s& whole, double from, double to) {
    // Needs at least two points; with fewer the unsigned subtractions here and in the lambda would
    // wrap around. Parameter 1.25 is a quarter of the way along the second piece.
    const double most = static_cast<double>(whole.points.size() - 1);
    const auto at = [&](double parameter) {
        // The end of the last piece has no piece of its own: with three points, parameter 2 is
        // read as piece 1 with share 1.
        const size_t i = std::min(static_cast<size_t>(parameter), whole.points.size() - 2);
        return whole.points[i] + (whole.points[i + 1] - whole.points[i]) * (parameter - static_cast<double>(i));
    };
    from = std::clamp(from, 0.0, most);
    // The lower bound is the clamped start, so a reversed range shrinks to one place, given twice,
    // instead of running backwards.
    to = std::clamp(to, from, most);
    IfcLoop_s part;
    part.Add(at(from), false);
    // Corners strictly between the ends; an end that falls on a corner is added by at() and must
    // not appear twice. From 0.5 to 2.25 this adds points 1 and 2.
    for (auto i = static_cast<size_t>(from) + 1; static_cast<double>(i) < to; ++i) part.Add(whole.points[i], false);
    part.Add(at(to), false);
    return part;
}

// The inverse of the counting in stretch: projects the point onto each piece and keeps the nearest
// place. With equal distances the earlier piece wins, so the common start and end of a closed
// polyline gives 0.
double parameterOf(const IfcLoop_s& polyline, const Vector_c& point) {
    double found = 0, nearest = std::numeric_limits<double>::max();
    for (size_t i = 0; i + 1 < polyline.points.size(); ++i) {
        const Vector_c &start = polyline.points[i], along = polyline.points[i + 1] - start;
        // The lower limit of the divisor keeps a piece of no length from dividing by zero; its
        // share is then 0.
        const double share = std::clamp(Dot(point - start, along) / std::max(Dot(along, along), 1e-12), 0.0, 1.0);
        const double distance = Distance(point, start + along * share);
        if (distance >= nearest) continue;
        nearest = distance;
        found = static_cast<double>(i) + share;
    }
    return found;
}

}  // namespace

// Takes the loop as closed. Distances are measured from the last kept point, not from the last one
// seen, so a run of tiny steps doesn't vanish: of 0, 0.006 and 0.012 within 0.01 the middle one
// goes and the third stays.
void Drop(IfcLoop_s& loop, double within) {
    IfcLoop_s kept;
    for (size_t i = 0; i < loop.points.size(); ++i) {
        if (!kept.points.empty() && Distance(kept.points.back(), loop.points[i]) <= within) {
            // The edge between the two merged points is gone; the one that now begins at the kept
            // point is that of the dropped point, so its flag moves over.
            kept.curve.back() = loop.curve[i];
            continue;
        }
        kept.points.push_back(loop.points[i]);
        kept.curve.push_back(loop.curve[i]);
    }
    // The flag that goes with the last point belongs to the closing edge, which had next to no
    // length. The edge that led to it now leads to the first point and keeps its own flag.
    while (kept.points.size() > 1 && Distance(kept.points.back(), kept.points[0]) <= within) {
        kept.points.pop_back();
        kept.curve.pop_back();
    }
    loop = std::move(kept);
}

std::optional<Vector_c> IfcCurves_c::Point(int id) const {
    const auto e = file.Take(id);
    if (!e || e->type != "IFCCARTESIANPOINT") return std::nullopt;
    const auto at = (*e)[0].List();
    // Two-dimensional points have no third coordinate; what isn't there counts as 0.
    const auto value = [&](size_t i) { return i < at.size() ? at[i].Real() * units.length : 0; };
    const Vector_c p{value(0), value(1), value(2)};
    return isPoint(p) ? std::optional(p) : std::nullopt;
}

// Gives a unit vector, without the file's length unit. What the caller passes as missing comes
// back untouched, also for a vector that is zero or not finite.
Vector_c IfcCurves_c::Direction(int id, const Vector_c& missing) const {
    const auto e = id ? file.Take(id) : std::nullopt;
    if (!e || e->type != "IFCDIRECTION") return missing;
    const auto at = (*e)[0].List();
    const Vector_c d{at.size() > 0 ? at[0].Real() : 0, at.size() > 1 ? at[1].Real() : 0, at.size() > 2 ? at[2].Real() : 0};
    const double length = Length(d);
    return length > 1e-12 && std::isfinite(length) ? d * (1 / length) : missing;
}

// The columns of the result are the x, y and z axes; between reads them back that way. The frame
// is right-handed, with z taken as given and x bent to fit it.
geoMatrix4x3_t IfcCurves_c::Axes(int id) const {
    geoMatrix4x3_t m;
    const auto e = id ? file.Take(id) : std::nullopt;
    if (!e) return m;
    const bool isFlat = e->type == "IFCAXIS2PLACEMENT2D";
    const Vector_c z = isFlat ? Vector_c{0, 0, 1} : Direction((*e)[1].Reference(), {0, 0, 1});
    Vector_c x = Direction((*e)[isFlat ? 1 : 2].Reference(), {1, 0, 0});
    // Takes away the share of x along z, so that the two are perpendicular even if the file's
    // aren't.
    x = x - z * Dot(x, z);
    // Here x was parallel to z, and normalising it would divide by almost zero. A coordinate axis
    // well away from z helps out: for z = (1, 0, 0) it is (0, 1, 0), and x becomes (0, 0, -1).
    if (Length(x) < 1e-6) x = Cross(std::abs(z.x) < 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0}, z);
    x = x * (1 / Length(x));
    const Vector_c y = Cross(z, x);
    m = {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, Point((*e)[0].Reference()).value_or(Vector_c())};
    return m;
}

// Works like Axes, but the frame may be mirrored and stretched. On nullopt isScaled is left as it
// was, so the caller has to initialise it.
std::optional<geoMatrix4x3_t> IfcCurves_c::Operator(int id, bool* isScaled) const {  // Axis1, Axis2, LocalOrigin, Scale, Axis3 …
    const auto e = id ? file.Take(id) : std::nullopt;
    if (!e || !e->type.starts_with("IFCCARTESIANTRANSFORMATIONOPERATOR")) return std::nullopt;
    const bool isFlat = e->type.find("2D") != std::string_view::npos, isUneven = e->type.ends_with("NONUNIFORM");
    const Entity_s& o = *e;
    // A scale of 0 would flatten the shape to nothing, so it counts as not given: the first scale
    // then is 1, the others follow the first.
    const auto scale = [](const Value_s& v, double missing) { return v.IsNull() || v.Real() == 0 ? missing : v.Real(); };
    // The further scales stand behind Axis3 in the 3D form and directly behind Scale in the 2D
    // form, hence the different positions.
    const double s = scale(o[3], 1), s2 = isUneven ? scale(o[isFlat ? 4 : 5], s) : s, s3 = isUneven && !isFlat ? scale(o[6], s) : s;
    const Vector_c z = isFlat ? Vector_c{0, 0, 1} : Direction(o[4].Reference(), {0, 0, 1});
    Vector_c x = Direction(o[0].Reference(), {1, 0, 0});
    x = x - z * Dot(x, z);
    if (Length(x) < 1e-6) x = Cross(std::abs(z.x) < 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 1, 0}, z);
    x = x * (1 / Length(x));
    Vector_c y = Cross(z, x);
    // Axis2 decides no more than the side on which y lies; its exact direction is dropped. If it
    // is missing, y is compared with itself and stays.
    if (Dot(y, Direction(o[1].Reference(), y)) < 0) y = y * -1;  // mirrored
    // Must come before x and y are scaled, while the product with z is still plainly 1 or -1. The
    // scales are compared exactly, so 1.0001 counts as scaled.
    if (isScaled) *isScaled = s != 1 || s2 != 1 || s3 != 1 || Dot(Cross(x, y), z) < 0;
    x = x * s;
    y = y * s2;
    const Vector_c w = z * s3;
    return geoMatrix4x3_t{{{x.x, y.x, w.x}, {x.y, y.y, w.y}, {x.z, y.z, w.z}}, Point(o[2].Reference()).value_or(Vector_c())};
}

// An id that is no point list gives an empty list; in indexed any number is then out of range.
std::vector<Vector_c> IfcCurves_c::PointList(int id) const {
    std::vector<Vector_c> points;
    if (const auto e = file.Take(id); e && e->type.starts_with("IFCCARTESIANPOINTLIST"))
        for (const Value_s& one : (*e)[0].List()) {
            const auto at = one.List();
            const auto value = [&](size_t i) { return i < at.size() ? at[i].Real() * units.length : 0; };
            const Vector_c p{value(0), value(1), value(2)};
            points.push_back(isPoint(p) ? p : Vector_c());  // others are told by their number
        }
    return points;
}

// Adds both ends, so a full turn closes with its first point again; for profiles Drop removes it
// later. The angles are parameters of the ellipse, and to below from runs clockwise in the plane
// of the axes. The last point is flagged as straight, because the edge that begins there is no
// longer part of this arc.
void IfcCurves_c::arc(IfcLoop_s& loop, const geoMatrix4x3_t& axes, double a, double b, double from, double to) const {
    const int count = pieces(std::max(a, b), to - from, tolerance);
    for (int i = 0; i <= count; ++i) {
        const double t = from + (to - from) * i / count;
        loop.points.push_back(geometry::TransformPoint(axes, {a * std::cos(t), b * std::sin(t), 0}));
        loop.curve.push_back(i < count);
    }
}

std::optional<IfcLoop_s> IfcCurves_c::trimmed(const Entity_s& e, int depth) const {  // BasisCurve, Trim1, Trim2, SenseAgreement
    const auto basis = file.Take(e[0].Reference());
    if (!basis) return std::nullopt;
    // Without parameters there is nothing to measure the trims by, so such a basis comes back
    // whole.
    if (!hasParameters(basis->type)) return Curve(e[0].Reference(), depth + 1);
    End_s ends[2];
    // A trim may give a point, a parameter or both. Both are kept, and between chooses: the point
    // for a line, the parameter for polylines and round curves.
    for (int i = 0; i < 2; ++i)
        for (const Value_s& trim : e[i + 1].List()) {
            if (trim.Reference()) ends[i].point = Point(trim.Reference());
            if (trim.Typed() == "IFCPARAMETERVALUE") ends[i].parameter = trim.Real();
        }
    return between(*basis, ends[0], ends[1], e[3].Enum() != "F");
}

std::optional<IfcLoop_s> IfcCurves_c::Part(int id, const Value_s& from, const Value_s& to, bool* isLonger) const {
    const auto path = file.Take(id);
    if (!path || (path->type == "IFCLINE" && to.IsNull())) return std::nullopt;  // a line has no end of its own
    const bool isAll = from.Real() == 0 && (to.IsNull() || to.Real() == 1);  // some write 0 to 1 for all of a path, whatever it consists of
    if (path->type != "IFCLINE" && isAll) return Curve(id);
    *isLonger = !hasParameters(path->type) && from.Real() > 0;
    if (!hasParameters(path->type)) return Curve(id);
    const bool isRound = path->type == "IFCCIRCLE" || path->type == "IFCELLIPSE";
    // In the file's angle unit, since between multiplies by it again: with degrees this is 360.
    // For a polyline the largest double stands for the end, as stretch clamps it to the last
    // point.
    const double last = !to.IsNull() ? to.Real() : isRound ? 2 * pi / units.angle : std::numeric_limits<double>::max();
    return between(*path, {{}, from.Real()}, {{}, last}, true);
}

std::optional<IfcLoop_s> IfcCurves_c::between(const Entity_s& basis, const End_s& first, const End_s& last, bool isForward) const {
    const End_s* ends[] = {&first, &last};
    if (std::ranges::any_of(ends, [](const End_s* end) { return !end->point && !end->parameter; })) return std::nullopt;
    IfcLoop_s loop;
    if (basis.type == "IFCLINE") {
        const Vector_c start = Point(basis[0].Reference()).value_or(Vector_c());
        const auto vector = file.Take(basis[1].Reference());
        // Parameters of a line count in lengths of its vector. In a file in metres, a vector of
        // length 2 and parameter 1.5 lead 3000 mm from the start. The sense plays no part here, as
        // the order of the ends gives the direction.
        const Vector_c along = vector ? Direction((*vector)[0].Reference(), {1, 0, 0}) * ((*vector)[1].Real() * units.length) : Vector_c();
        for (const End_s* end : ends) loop.Add(end->point ? *end->point : start + along * *end->parameter, false);
        return loop;
    }
    if (basis.type == "IFCPOLYLINE") {
        const auto whole = polyline(basis);
        if (!whole || whole->points.size() < 2) return whole;
        double at[2];
        for (int i = 0; i < 2; ++i) at[i] = ends[i]->parameter ? *ends[i]->parameter : parameterOf(*whole, *ends[i]->point);
        // The ends are sorted first, so the direction comes from the sense alone and not from
        // which trim is larger.
        loop = stretch(*whole, std::min(at[0], at[1]), std::max(at[0], at[1]));
        if (!isForward) reverse(loop);
        return loop;
    }
    const geoMatrix4x3_t axes = Axes(basis[0].Reference());
    const double r1 = basis[1].Real() * units.length, r2 = basis.type == "IFCCIRCLE" ? r1 : basis[2].Real() * units.length;
    // Written as a negation so that a radius that is not a number is refused too.
    if (!(r1 > 0 && r2 > 0)) return std::nullopt;
    double angles[2];
    for (int i = 0; i < 2; ++i) {
        if (ends[i]->parameter) {
            angles[i] = *ends[i]->parameter * units.angle;
        } else {
            const Vector_c d = *ends[i]->point - axes.t;
            const Vector_c x{axes.r[0][0], axes.r[1][0], axes.r[2][0]}, y{axes.r[0][1], axes.r[1][1], axes.r[2][1]};
            // Dividing by the radii gives the ellipse's parameter, which arc expects, not the
            // angle seen from the centre. With radii 2 and 1 the point (1.414, 0.707) has
            // parameter 45 degrees, though it is seen at about 27.
            angles[i] = std::atan2(Dot(d, y) / r2, Dot(d, x) / r1);
        }
    }
    // Brings the difference to within half a turn and then shifts it to the side the sense asks
    // for. From 350 to 10 degrees is 20 forwards and -340 backwards. Equal ends make a full turn,
    // not an empty arc; the small margin keeps rounding from deciding that.
    double turn = std::remainder(angles[1] - angles[0], 2 * pi);
    if (isForward && turn <= 1e-9) turn += 2 * pi;
    if (!isForward && turn >= -1e-9) turn -= 2 * pi;
    arc(loop, axes, r1, r2, angles[0], angles[0] + turn);
    return loop;
}

// A bare IFCLINE gives nothing here, as it has no ends; it becomes points by way of trimmed or
// Part.
std::optional<IfcLoop_s> IfcCurves_c::Curve(int id, int depth) const {
    const auto entity = file.Take(id);
    if (!entity || depth > deepest) return std::nullopt;
    const Entity_s& e = *entity;
    if (e.type == "IFCPOLYLINE") return polyline(e);
    if (e.type == "IFCCIRCLE" || e.type == "IFCELLIPSE") return ellipse(e);
    if (e.type == "IFCTRIMMEDCURVE") return trimmed(e, depth);
    if (e.type == "IFCCOMPOSITECURVE" || e.type == "IFC2DCOMPOSITECURVE") return composite(e, depth);
    if (e.type == "IFCINDEXEDPOLYCURVE") return indexed(e);
    return std::nullopt;
}

std::optional<IfcLoop_s> IfcCurves_c::polyline(const Entity_s& e) const {
    IfcLoop_s loop;
    for (const Value_s& one : e[0].List()) {
        const auto p = Point(one.Reference());
        // Leaving out one bad point would change the shape and shift the parameters by which
        // stretch counts, so the whole polyline is refused.
        if (!p) return std::nullopt;
        loop.Add(*p, false);
    }
    return loop;
}

std::optional<IfcLoop_s> IfcCurves_c::ellipse(const Entity_s& e) const {
    const double r1 = e[1].Real() * units.length, r2 = e.type == "IFCCIRCLE" ? r1 : e[2].Real() * units.length;
    if (!(r1 > 0 && r2 > 0)) return std::nullopt;
    IfcLoop_s loop;
    arc(loop, Axes(e[0].Reference()), r1, r2, 0, 2 * pi);
    return loop;
}

std::optional<IfcLoop_s> IfcCurves_c::composite(const Entity_s& e, int depth) const {
    IfcLoop_s loop;
    for (const Value_s& one : e[0].List()) {
        const auto segment = file.Take(one.Reference());
        auto part = segment ? Curve((*segment)[2].Reference(), depth + 1) : std::nullopt;
        // An empty part must be refused before reverse, which needs a point. The size is checked
        // before the part is added, so the loop can exceed the limit by one part.
        if (!part || part->points.empty() || loop.points.size() > mostInCurve) return std::nullopt;
        if ((*segment)[1].Enum() == "F") reverse(*part);
        // The new part's first point replaces the old end because it brings the right flag: an
        // arc's end is flagged as straight, and keeping it would mark the first chord of a
        // following arc wrongly.
        loop.DropLast();  // they meet here
        for (size_t i = 0; i < part->points.size(); ++i) loop.Add(part->points[i], part->curve[i]);
    }
    return loop;
}

std::optional<IfcLoop_s> IfcCurves_c::indexed(const Entity_s& e) const {  // Points, Segments: their numbers from 1
    const std::vector<Vector_c> points = PointList(e[0].Reference());
    IfcLoop_s loop;
    // Without segments the points are joined in the order of the list.
    if (e[1].IsNull())
        for (const Vector_c& p : points) loop.Add(p, false);
    for (const Value_s& segment : e[1].List()) {
        std::vector<Vector_c> p;
        for (const Value_s& index : segment.List()) {
            if (index.Int() < 1 || size_t(index.Int()) > points.size()) return std::nullopt;
            p.push_back(points[index.Int() - 1]);
        }
        // Three points on a line make no arc; they fall through to the straight edges below.
        if (segment.Typed() == "IFCARCINDEX" && p.size() == 3 && arcThrough(loop, p)) continue;
        // A segment begins where the one before ended, so its first point is skipped unless the
        // loop is still empty.
        for (size_t i = loop.points.empty() ? 0 : 1; i < p.size(); ++i) loop.Add(p[i], false);
    }
    return loop;
}

// False: they lie on a line. The loop has reached the first of them.
bool IfcCurves_c::arcThrough(IfcLoop_s& loop, const std::vector<Vector_c>& p) const {
    // n is perpendicular to the plane of the three points, and its length is twice the triangle's
    // area. The next lines find the centre of the circle through them: (1, 0), (0, 1) and (-1, 0)
    // give n = (0, 0, 2) and the centre (0, 0).
    const Vector_c u = p[1] - p[0], v = p[2] - p[0], n = Cross(u, v);
    if (!(Dot(n, n) > 1e-9)) return false;
    const Vector_c middle = p[0] + (Cross(n, u) * Dot(v, v) + Cross(v, n) * Dot(u, u)) * (1 / (2 * Dot(n, n)));
    // x points to the first point, so the arc starts at angle 0. As z follows the order of the
    // points, turning in the positive sense passes the second before the third; a negative angle
    // to the third thus means more than half a turn.
    const Vector_c x = Normalised(p[0] - middle), z = Normalised(n), y = Cross(z, x), end = p[2] - middle;
    double turn = std::atan2(Dot(end, y), Dot(end, x));
    if (turn <= 0) turn += 2 * pi;
    const double radius = Distance(p[0], middle);
    loop.DropLast();
    arc(loop, {{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}}, middle}, radius, radius, 0, turn);
    return true;
}

std::optional<std::vector<IfcArea_s>> IfcCurves_c::Profile(int id, int depth) const {
    const auto entity = file.Take(id);
    // The counter is shared by the whole nested call tree, so nested calls must pass a depth above
    // 0 or they would refill it. As it is a member, one object must not run Profile on two threads
    // at once.
    if (!depth) leftInProfile = mostInProfile;
    // The check of the prefix also makes sure that substr(3) below stays within the name.
    if (!entity || depth > deepest || --leftInProfile < 0 || !entity->type.starts_with("IFC")) return std::nullopt;
    const Entity_s& e = *entity;
    const std::string_view type = e.type.substr(3);
    if (type == "ARBITRARYCLOSEDPROFILEDEF" || type == "ARBITRARYPROFILEDEFWITHVOIDS") {
        const auto outer = Curve(e[2].Reference());
        if (!outer) return std::nullopt;
        IfcArea_s area{{*outer}};
        // A hole whose curve can't be read is left out, while an outer curve that can't be read
        // refuses the profile.
        for (const Value_s& hole : e[3].List())
            if (const auto inner = Curve(hole.Reference())) area.loops.push_back(*inner);
        return placed(std::move(area), {});
    }
    if (type == "COMPOSITEPROFILEDEF") {
        std::vector<IfcArea_s> all;
        // Parts that fail are skipped; the result is nothing if none is left.
        for (const Value_s& one : e[2].List())
            if (auto part = Profile(one.Reference(), depth + 1)) std::ranges::move(*part, std::back_inserter(all));
        return all.empty() ? std::nullopt : std::optional(std::move(all));
    }
    if (type == "DERIVEDPROFILEDEF" || type == "MIRROREDPROFILEDEF") {
        auto parent = Profile(e[2].Reference(), depth + 1);
        const auto change = type == "MIRROREDPROFILEDEF" ? geoMatrix4x3_t{{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {}}
                                                         : Operator(e[3].Reference()).value_or(geoMatrix4x3_t());
        if (!parent) return std::nullopt;
        for (IfcArea_s& one : *parent)
            for (size_t i = 0; i < one.loops.size(); ++i) {
                for (Vector_c& p : one.loops[i].points) p = geometry::TransformPoint(change, p);
                // Mirroring turns counter-clockwise into clockwise, so the order that IfcArea_s
                // promises has to be restored.
                turnTo(one.loops[i], i == 0);
            }
        return parent;
    }

    // Shapes with dimensions are built around their own origin and then moved by their position.
    // The arbitrary profiles above have none.
    const std::optional<IfcArea_s> area = shaped(e);
    return area ? placed(*area, Axes(e[2].Reference())) : std::nullopt;
}

// Of a shape with dimensions; they stand behind type, name and position.
std::optional<IfcArea_s> IfcCurves_c::shaped(const Entity_s& e) const {
    const std::string_view type = e.type.substr(3);
    // Negative dimensions count as 0, which the cases below treat as absent or which leaves an
    // outline without area for placed to refuse.
    const auto size = [&](size_t i) { return std::max(e[i].Real(), 0.0) * units.length; };
    IfcArea_s area;
    using geometry::Corner_s;
    const auto corner = [](double x, double y, double radius = 0) {
        return Corner_s{{x, y, 0}, radius > 0 ? geometry::CornerRounding : geometry::CornerSharp, radius, radius};
    };
    const auto add = [&](std::initializer_list<Corner_s> corners) {
        IfcLoop_s loop;
        for (const auto& p : geometry::ApplyChamfers(std::vector<Corner_s>(corners), true, tolerance, 16)) {
            loop.points.push_back(p.p);
            loop.curve.push_back(p.curve);
        }
        area.loops.push_back(std::move(loop));
    };
    const auto box = [&](double x, double y, double radius) {
        add({corner(-x, -y, radius), corner(x, -y, radius), corner(x, y, radius), corner(-x, y, radius)});
    };
    // The first two dimensions mean different things by type: for circles and ellipses they are
    // not halved, and x and y go unused.
    const double a = size(3), b = size(4), x = a / 2, y = b / 2;
    if (type == "RECTANGLEPROFILEDEF" || type == "ROUNDEDRECTANGLEPROFILEDEF") {
        box(x, y, type.starts_with("ROUNDED") ? size(5) : 0);
    } else if (type == "RECTANGLEHOLLOWPROFILEDEF") {
        const double t = size(5);
        box(x, y, size(7));
        // A wall that reaches the middle leaves no hole, and the section is then solid. For 100 by
        // 60 with wall 5 the hole spans 90 by 50.
        if (t > 0 && t < std::min(x, y)) box(x - t, y - t, size(6));
    } else if (type == "CIRCLEPROFILEDEF" || type == "CIRCLEHOLLOWPROFILEDEF" || type == "ELLIPSEPROFILEDEF") {
        if (a <= 0) return std::nullopt;
        arc(area.loops.emplace_back(), {}, a, type.starts_with("ELL") ? b : a, 0, 2 * pi);
        if (type == "CIRCLEHOLLOWPROFILEDEF" && b > 0 && b < a) arc(area.loops.emplace_back(), {}, a - b, a - b, 0, 2 * pi);
    } else if (type == "ISHAPEPROFILEDEF" || type == "ASYMMETRICISHAPEPROFILEDEF") {
        const bool isEven = type == "ISHAPEPROFILEDEF";
        // Here x and y are half the width and half the depth, w is half the web. An upper flange
        // without a width or thickness of its own takes those of the lower one; its fillet has no
        // such fallback.
        const double w = size(5) / 2, t = size(6), r = size(7), top = isEven || size(8) == 0 ? x : size(8) / 2,
                     t2 = isEven || size(9) == 0 ? t : size(9), r2 = isEven ? r : size(10);
        add({corner(-x, -y), corner(x, -y), corner(x, t - y), corner(w, t - y, r), corner(w, y - t2, r2), corner(top, y - t2),
             corner(top, y), corner(-top, y), corner(-top, y - t2), corner(-w, y - t2, r2), corner(-w, t - y, r), corner(-x, t - y)});
    } else if (type == "LSHAPEPROFILEDEF") {  // depth, width, thickness, fillet, edge
        // A missing width means equal legs: a depth of 80 alone gives 80 by 80. The outline is
        // centred on its bounding box.
        const double h = a / 2, w = (b > 0 ? b : a) / 2, t = size(5), edge = size(7);
        add({corner(-w, -h), corner(w, -h), corner(w, t - h, edge), corner(t - w, t - h, size(6)), corner(t - w, h, edge), corner(-w, h)});
    } else if (type == "TSHAPEPROFILEDEF") {  // depth, flange width, web, flange, fillet, flange edge, web edge
        const double h = a / 2, w = b / 2, web = size(5) / 2, t = size(6), r = size(7);
        add({corner(-web, -h, size(9)), corner(web, -h, size(9)), corner(web, h - t, r), corner(w, h - t, size(8)), corner(w, h),
             corner(-w, h), corner(-w, h - t, size(8)), corner(-web, h - t, r)});
    } else if (type == "USHAPEPROFILEDEF") {  // depth, flange width, web, flange, fillet, edge
        const double h = a / 2, w = b / 2, web = size(5), t = size(6), r = size(7), edge = size(8);
        add({corner(-w, -h), corner(w, -h), corner(w, t - h, edge), corner(web - w, t - h, r), corner(web - w, h - t, r),
             corner(w, h - t, edge), corner(w, h), corner(-w, h)});
    } else if (type == "CSHAPEPROFILEDEF") {  // depth, width, wall, girth, inner radius
        // The outer radius is the inner one plus the wall, so both bends share a centre and the
        // wall stays equally thick: wall 2 and inner radius 3 give 5. Without an inner radius both
        // are sharp.
        const double h = a / 2, w = b / 2, t = size(5), g = size(6), r = size(7), outer = r > 0 ? r + t : 0;
        add({corner(-w, -h, outer), corner(w, -h, outer), corner(w, g - h), corner(w - t, g - h), corner(w - t, t - h, r),
             corner(t - w, t - h, r), corner(t - w, h - t, r), corner(w - t, h - t, r), corner(w - t, h - g), corner(w, h - g),
             corner(w, h, outer), corner(-w, h, outer)});
    } else if (type == "ZSHAPEPROFILEDEF") {  // depth, flange width, web, flange, fillet, edge
        // Here w is the full flange width, since the two flanges run to opposite sides of a web
        // centred on the origin. Width 60 and web 10 reach from -55 to 55.
        const double h = a / 2, w = b, web = size(5) / 2, t = size(6), r = size(7), edge = size(8);
        add({corner(-web, -h), corner(w - web, -h), corner(w - web, t - h, edge), corner(web, t - h, r), corner(web, h), corner(web - w, h),
             corner(web - w, h - t, edge), corner(-web, h - t, r)});
    } else if (type == "TRAPEZIUMPROFILEDEF") {  // bottom, top, height, offset of the top's left end
        // The offset may be negative, so it is read directly and not through size. Bottom 100, top
        // 60 and offset 20 put the top from -30 to 30.
        const double h = size(5) / 2, left = e[6].Real() * units.length - x;
        add({corner(-x, -h), corner(x, -h), corner(left + b, h), corner(left, h)});
    } else {
        return std::nullopt;
    }
    return area;
}

}  // namespace Intakor
