/*
 * Turns stored records into geometry: reference lines, section frames, arcs, plate planes, bolt
 * systems and the three points that stand for an object's position. For parts, PlacePart finds the
 * two reference points, has the solids library place the section, and lets followCurve bend the
 * result when there is a radius; CurvePoints and MiddleOfCurve then sample that outcome.
 * ReadPosition tries one record type after another and, for records without a place of their own,
 * calls itself on the object they belong to. SystemThrough makes a coordinate system of its three
 * points. Records are only read here, and an output argument counts only when the function
 * returned true.
 */
#include "corpa/objects/place.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "corpa/objects/access.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double Reach = 1000;  // how far direction points stand from the origin

solids::Placement_s placement(const db_place_s& place) {
    solids::Placement_s result{place.plane,          place.rotation,    place.depth, place.planeOffset,
                               place.rotationOffset, place.depthOffset, {},          {}};
    // The end offsets are plain arrays in the solids type, so they start as zeros above and are
    // filled element by element.
    std::ranges::copy(place.d1, result.start);
    std::ranges::copy(place.d2, result.end);
    return result;
}

// Takes from each candidate what is square to the axis and returns the first remainder that is not
// negligible. The test is relative to the candidate's length, so a very short wish still counts,
// while a zero or parallel one falls through to Z and then Y. No unit axis is parallel to both of
// these, so the last return is left for an axis that is not a proper unit vector.
Vector_c squareTo(const Vector_c& axis, const Vector_c& wish) {  // unit vector near `wish`, perpendicular to the unit vector `axis`
    for (const Vector_c& candidate : {wish, Vector_c{0, 0, 1}, Vector_c{0, 1, 0}}) {
        const Vector_c across = candidate - axis * Dot(axis, candidate);
        if (Length(across) > 1e-6 * std::max(Length(candidate), 1e-300)) return Normalised(across);
    }
    return {1, 0, 0};
}

void set(db_frame_s& frame, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    frame.count = 3;
    frame.p[0] = origin;
    frame.p[1] = x;
    frame.p[2] = y;
}

void setAxes(db_frame_s& frame, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    set(frame, origin, origin + x * Reach, origin + y * Reach);
}

// The third point is the first corner more than PointTolerance off the line of the first edge.
// When all corners lie on one line, a y direction is made up instead: (0,0,0), (500,0,0),
// (900,0,0) gives (0,1000,0) as third point, and the second stays at (500,0,0). A single point
// gets the global X direction.
bool setPolygon(db_frame_s& frame, const std::vector<Vector_c>& points) {  // x along the first edge, y in the plane
    if (points.empty()) return false;
    const Vector_c x = points.size() > 1 ? Normalised(points[1] - points[0]) : Vector_c{1, 0, 0};
    for (size_t i = 2; i < points.size(); ++i)
        if (const Vector_c out = points[i] - points[0]; Length(Cross(x, out)) > PointTolerance) {
            set(frame, points[0], points[1], points[i]);
            return true;
        }
    setAxes(frame, points[0], x, squareTo(x, {0, 1, 0}));
    if (points.size() > 1) frame.p[1] = points[1];
    return true;
}

// Gives the points themselves rather than axes, so unlike the other ways to fill a frame this one
// may leave count at 1 or 2; entries of p beyond count are not written.
bool picked(const store::Record_s& record, db_frame_s& frame) {  // kind 31
    std::vector<Vector_c> points;
    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) {
        if (part->contour.size() > 1)
            points = pointsOf(part->contour);
        else
            points = {pointAt(part->start), pointAt(part->end)};
    } else if (const auto* bolt = dynamic_cast<const db_bolt_s*>(&record)) {
        points = {pointAt(bolt->start), pointAt(bolt->end)};
    } else if (const auto* component = dynamic_cast<const db_component_fields_s*>(&record)) {
        // A component's own points come first; only without them are its inputs searched, where
        // ids that are not points are skipped.
        points = component->points;
        if (points.empty())
            for (const db_input_s& input : component->inputs)
                for (const int id : input.values)
                    if (const db_point_s* point = read<db_point_s>(id)) points.push_back(point->p);
    } else {
        return false;
    }
    frame.count = int(std::min<size_t>(points.size(), 3));
    std::copy_n(points.begin(), frame.count, frame.p);
    return frame.count > 0;
}

// The curve plane picks the axis, z when it is set and y otherwise. The centre of the arc lies on
// the opposite side of the chord.
Vector_c bulgeOf(const db_part_s& part, const PartAxes_s& axes) {  // towards +y of the section's frame, with a negative radius away from it
    return (part.curvePlane ? axes.frame.z : axes.frame.y) * (part.radius < 0 ? -1 : 1);
}

// A section beside the line bends about the same centre as that, and ends on the same radii. Offsets along it go on around that centre.
void followCurve(const db_part_s& part, PartAxes_s& axes) {
    // Placed once more without end offsets, so that `beside` holds just the shift of the section
    // from the reference line. Its share along the bulge, `out`, is positive away from the centre.
    solids::Placement_s place = placement(part.place);
    for (double(*end)[3] : {&place.start, &place.end}) std::ranges::fill(*end, 0);
    const Vector_c beside = solids::PlacePart(axes.a, axes.b, part.up, place, axes.height, axes.width).start - axes.a,
                   bulge = bulgeOf(part, axes), x = axes.frame.x;
    // A radius below half the chord cannot span it, so it is raised to a half circle.
    const double half = Distance(axes.a, axes.b) / 2, radius = std::max(std::abs(part.radius), half), out = Dot(beside, bulge);
    axes.radius = part.radius;
    if (radius + out < 1) return;  // beyond its centre there is no such arc
    // The sign still tells the side of the bulge, so it is carried over to the new radius.
    axes.radius = std::copysign(radius + out, part.radius);
    const double widest = std::asin(std::min(1.0, half / radius)), sine = half / radius, cosine = std::sqrt(std::max(0.0, 1 - sine * sine));
    // The section was shifted straight along the bulge; this moves each end onto the radius
    // through its reference point. With radius 5000, chord 6000 and out 100, sine is 0.6 and
    // cosine 0.8: both ends go back 20 along the bulge and 60 outwards along x, which gives a
    // chord of 6120 at radius 5100.
    axes.frame.start += bulge * (out * (cosine - 1)) - x * (out * sine);
    axes.frame.end += bulge * (out * (cosine - 1)) + x * (out * sine);

    // Offsets along x are lengths on the shifted arc, turned into angles from its crown: 51 at a
    // radius of 5100 is 0.01 radians. A positive one at the start shortens the beam, a positive
    // one at the end makes it longer.
    const double before = part.place.d1[0], behind = part.place.d2[0], around = radius + out;
    double from = before / around - widest, to = behind / around + widest;
    // Without offsets the ends are already right, and offsets that use up the whole arc are not
    // followed round the curve.
    if ((before == 0 && behind == 0) || to - from < 1e-6) return;
    if (to - from > std::numbers::pi + 1e-9) {  // no curved beam is longer than a half circle
        // Back at the original angles, onCurve yields just minus the given offset, so both offsets
        // are taken back entirely.
        from = -widest;
        to = widest;
    }
    const auto onCurve = [&](double angle, double end, double given) {  // seen from where the given offset has brought the end
        // Equal to around * (cos(angle) - cos(end)), but as a product it stays accurate for flat
        // arcs, where the two cosines are nearly the same.
        const double rise = 2 * around * std::sin((end + angle) / 2) * std::sin((end - angle) / 2);
        return x * (around * (std::sin(angle) - std::sin(end)) - given) + bulge * rise;
    };
    axes.frame.start += onCurve(from, -widest, before);
    axes.frame.end += onCurve(to, widest, behind);
    // Unequal offsets move the crown, so the frame turns with it: x becomes the tangent at the new
    // crown and the axis in the curve plane its radius. With equal and opposite angles at the
    // ends, turn is 0 and the axes stay.
    const double turn = (from + to) / 2;
    Vector_c& towardsCentre = part.curvePlane ? axes.frame.z : axes.frame.y;
    const double side = part.radius < 0 ? -1 : 1;
    axes.frame.x = x * std::cos(turn) - bulge * std::sin(turn);
    towardsCentre = (x * std::sin(turn) + bulge * std::cos(turn)) * side;
}

// A count set in the part wins. Otherwise half the arc is divided by the step and the result
// doubled, so the number is even and a corner falls on the crown. Radius 5000 with chord 6000 has
// a half angle of 0.6435 and a step of 0.04, which makes 2 * (16 + 1) = 34.
int segmentsOf(const db_part_s& part, double chord) {
    if (part.segments > 0) return part.segments;
    const double radius = std::max(std::abs(part.radius), chord / 2), half = std::asin(std::min(1.0, chord / 2 / radius));
    const double step = 4 * std::asin(std::sqrt(std::min(1.0, 0.5 / radius)));  // its chord is 1 mm off the arc
    return std::max(8, 2 * (int(half / step) + 1));                             // one ends at the crown
}

// Expects a and b apart, since it divides by the chord. Both are put in unchanged, so the ends fit
// exactly; fewer than two segments give just these two points.
std::vector<Vector_c> arcPoints(const Vector_c& a, const Vector_c& b, double given, const Vector_c& towards, int segments) {
    const double chord = Distance(a, b), radius = std::max(std::abs(given), chord / 2);
    // End offsets may have turned the frame against the chord, so the part of `towards` along the
    // chord is removed first.
    const Vector_c x = (b - a) / chord, middle = (a + b) / 2, bulge = Normalised(towards - x * Dot(towards, x));
    const double half = std::asin(std::min(1.0, chord / 2 / radius));
    constexpr int most = 1000;  // as solids have
    segments = std::min(segments, most);
    std::vector<Vector_c> points = {a};
    for (int i = 1; i < segments; ++i) {  // measured from the chord, not from the centre: that may be as far away as a user likes
        const double angle = half * (2.0 * i / segments - 1);
        // The height above the chord, zero at both ends. At the crown of radius 5000 over chord
        // 6000 it is 10000 * sin(0.3217)², that is 1000.
        const double rise = 2 * radius * std::sin((half + angle) / 2) * std::sin((half - angle) / 2);
        points.push_back(middle + x * (radius * std::sin(angle)) + bulge * rise);
    }
    points.push_back(b);
    return points;
}

}  // namespace

// Only the last digit of the kind decides, here and in the two tests below, so 2 and 12 are both
// plates.
bool isPlate(const db_part_s& part) { return part.kind % 10 == 2; }
bool isPolybeam(const db_part_s& part) { return (part.kind % 10 == 4 || part.kind % 10 == 3) && part.contour.size() > 1; }
bool isItem(const db_part_s& part) { return part.kind % 10 == 5; }

// The reference line runs between the first two contour points, or between the start and end
// points when there is no such contour. It fails if a point is missing or the two coincide within
// PointTolerance, and may have written part of `axes` by then. A polybeam is thus placed along its
// first segment, and its radius is ignored.
bool PlacePart(const db_part_s& part, PartAxes_s& axes) {
    if (part.contour.size() > 1) {
        axes.a = part.contour[0].p;
        axes.b = part.contour[1].p;
    } else {
        const db_point_s *start = read<db_point_s>(part.start), *end = read<db_point_s>(part.end);
        if (!start || !end) return false;
        axes.a = start->p;
        axes.b = end->p;
    }
    if (Distance(axes.a, axes.b) < PointTolerance) return false;
    const ProfileSize_s& size = GetProfileSize(part.profile);
    axes.height = size.height;
    axes.width = size.width;
    axes.frame = solids::PlacePart(axes.a, axes.b, part.up, placement(part.place), size.height, size.width);
    if (part.radius != 0 && !isPolybeam(part)) followCurve(part, axes);
    return true;
}

// Lengthens the axis to fitting planes that lie beyond its ends; it never shortens it. Only
// fittings more than 100 outside count, and of several at one end the innermost wins: planes at
// -250 and -150 move the start back by 150, one at -80 leaves it.
void ReachToFittings(int part, PartAxes_s& axes) {
    constexpr double usual = 100, mostSlanted = 0.3;
    // Copies, because `last` is measured from the old start even after the new one is set.
    const Vector_c start = axes.frame.start, x = axes.frame.x;
    const double length = Distance(start, axes.frame.end);
    std::optional<double> first, last;
    for (const int id : db().Referrers(part, DB_FITTING)) {
        const db_cut_s* plane = read<db_cut_s>(id);
        if (!plane) continue;
        const Vector_c normal = Normalised(Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
        const double slant = Dot(x, normal);
        // Planes that run nearly along the axis cross it far away or nowhere, and the division
        // below needs a slant well off zero.
        if (std::abs(slant) < mostSlanted) continue;
        const double along = Dot(plane->p[0] - start, normal) / slant;
        // The half of the axis in which the plane crosses it decides which end the fitting belongs
        // to.
        if (along < length / 2)
            first = std::max(along, first.value_or(along));
        else
            last = std::min(along, last.value_or(along));
    }
    // The reference end follows to the same point, so it then lies on the axis of the section.
    if (first && *first < -usual) axes.a = axes.frame.start = start + x * *first;
    if (last && *last > length + usual) axes.b = axes.frame.end = start + x * *last;
}

solids::PartFrame_s PlaceItem(const db_part_s& part) {
    const Vector_c a = pointAt(part.start), b = pointAt(part.end, a + Vector_c{1, 0, 0});
    db_place_s place = part.place;
    // The end offsets are cleared in a copy; the part's record keeps them.
    place.d1 = place.d2 = {};
    return solids::PlacePart(a, b, part.up, placement(place), 0, 0);
}

// The arc along the reference line; a straight part, or one that cannot be placed, gives its two
// end points.
std::vector<Vector_c> CurvePoints(const db_part_s& part, int segments) {
    PartAxes_s axes;
    if (part.radius == 0 || !PlacePart(part, axes)) return {pointAt(part.start), pointAt(part.end)};
    return arcPoints(axes.a, axes.b, part.radius, bulgeOf(part, axes),
                     segments > 0 ? segments : segmentsOf(part, Distance(axes.a, axes.b)));
}

// The same for the middle of the section, with the ends and radius that followCurve worked out.
// The number of segments still comes from the reference chord, so both functions return equally
// many points for a curved part.
std::vector<Vector_c> MiddleOfCurve(const db_part_s& part, int segments) {
    PartAxes_s axes;
    if (part.radius == 0 || !PlacePart(part, axes)) return {pointAt(part.start), pointAt(part.end)};
    return arcPoints(axes.frame.start, axes.frame.end, axes.radius, bulgeOf(part, axes),
                     segments > 0 ? segments : segmentsOf(part, Distance(axes.a, axes.b)));
}

// Needs three corners and an area that is not negligible. The normal is turned to the side of
// `up`, whichever way round the contour runs.
bool PlacePlate(const std::vector<db_corner_s>& contour, const Vector_c& up, double thickness, int depth, double depthOffset,
                PlateFrame_s& frame) {
    if (contour.size() < 3) return false;
    Vector_c area;  // twice the enclosed area, along the normal
    // A fan of triangles from the first corner; those outside a concave contour count negative, so
    // the sum holds for such shapes too.
    for (size_t i = 1; i + 1 < contour.size(); ++i) area += Cross(contour[i].p - contour[0].p, contour[i + 1].p - contour[0].p);
    if (Length(area) < PointTolerance * PointTolerance) return false;
    frame.normal = Normalised(area);
    if (Dot(frame.normal, up) < 0) frame.normal = -frame.normal;
    frame.origin = contour[0].p;
    frame.x = squareTo(frame.normal, contour[1].p - contour[0].p);
    frame.y = Cross(frame.normal, frame.x);
    // The range of the plate along its normal, measured from the contour plane. Thickness 20 with
    // offset 5 runs from 5 to 25 for depth 1, from -25 to -5 for depth 2, and from -5 to 15
    // otherwise.
    frame.from = depth == 1 ? depthOffset : depth == 2 ? -thickness - depthOffset : -thickness / 2 + depthOffset;
    frame.to = frame.from + thickness;
    return true;
}

bool PlacePlate(const db_part_s& part, PlateFrame_s& frame) {
    return PlacePlate(part.contour, part.up, GetProfileSize(part.profile).Thickness(), part.place.depth, part.place.depthOffset, frame);
}

// The system in which the bolt positions are given. An end point that is missing or coincides with
// the start is replaced by one along global X, so there is always a direction to place along.
geoTransformation_t BoltSystem(const db_bolt_s& bolt) {
    const Vector_c a = pointAt(bolt.start);
    Vector_c b = pointAt(bolt.end, a + Vector_c{1, 0, 0});
    if (Distance(a, b) < PointTolerance) b = a + Vector_c{1, 0, 0};
    const solids::PartFrame_s frame = solids::PlacePart(a, b, bolt.up, placement(bolt.place), 0, 0);
    return geometry::CoordinateSystem(frame.start, frame.x, frame.y);
}

std::vector<Vector_c> BoltPoints(const db_bolt_s& bolt) {
    const geoTransformation_t system = BoltSystem(bolt);
    std::vector<Vector_c> points;
    for (const Vector_c& p : bolt.positions) points.push_back(geometry::TransformPoint(system.toGlobal, p));
    return points;
}

// Every kind but 31 gives three points: the origin, one on the x axis and one on the side of y.
// Kind 31 gives the points by which the object was put in.
bool ReadPosition(int id, int kind, db_frame_s& frame) {
    const store::Object_s* row = find(id);
    if (!row) return false;
    const store::Record_s& record = *row->record;
    if (kind == 31) return picked(record, frame);

    if (const auto* part = dynamic_cast<const db_part_s*>(&record)) {
        if (isPlate(*part)) {
            PlateFrame_s plate;
            if (!PlacePlate(*part, plate)) return false;
            set(frame, plate.origin, part->contour[1].p, plate.origin + plate.y * Reach);
            return true;
        }
        PartAxes_s axes;
        if (!PlacePart(*part, axes)) return false;
        set(frame, axes.frame.start, axes.frame.end, axes.frame.start + axes.frame.y * Reach);
        return true;
    }
    if (const auto* bolt = dynamic_cast<const db_bolt_s*>(&record)) {
        // The system already includes the placement offsets, so the origin need not be the start
        // point; the x point stands as far from it as the two bolt points are apart.
        const geoMatrix4x3_t system = BoltSystem(*bolt).toGlobal;
        set(frame, system.t, geometry::TransformPoint(system, {Distance(pointAt(bolt->start), pointAt(bolt->end)), 0, 0}),
            geometry::TransformPoint(system, {0, Reach, 0}));
        return true;
    }
    if (const auto* cut = dynamic_cast<const db_cut_s*>(&record)) {
        set(frame, cut->p[0], cut->p[1], cut->p[2]);
        return true;
    }
    if (const auto* plane = dynamic_cast<const db_plane_s*>(&record)) {
        set(frame, plane->p[0], plane->p[1], plane->p[2]);
        return true;
    }
    if (const auto* line = dynamic_cast<const db_construction_s*>(&record)) {
        // A line uses only its first two points, so y is then chosen by setPolygon; other
        // construction objects use all they have.
        const std::vector<Vector_c> points(line->p.begin(), row->type == DB_LINE ? line->p.begin() + 2 : line->p.end());
        return setPolygon(frame, points);
    }
    if (const auto* grid = dynamic_cast<const db_grid_s*>(&record)) {
        const geoMatrix4x3_t& m = grid->frame.toGlobal;
        setAxes(frame, grid->origin, geometry::TransformDirection(m, {1, 0, 0}), geometry::TransformDirection(m, {0, 1, 0}));
        return true;
    }
    if (const auto* component = dynamic_cast<const db_component_fields_s*>(&record)) {
        // Two equal first points mean that no frame is stored, and the main object's position is
        // used instead. The check against its own id keeps a component that is its own main from
        // calling itself forever.
        if (!(component->frame[0] == component->frame[1])) {
            set(frame, component->frame[0], component->frame[1], component->frame[2]);
            return true;
        }
        return component->main && component->main != id && ReadPosition(component->main, kind, frame);
    }
    if (const auto* weld = dynamic_cast<const db_weld_s*>(&record))
        return weld->polygon.size() > 1 ? setPolygon(frame, weld->polygon) : ReadPosition(weld->main, kind, frame);
    if (const auto* surface = dynamic_cast<const db_surface_s*>(&record))
        return surface->contour.size() > 2 ? setPolygon(frame, pointsOf(surface->contour)) : ReadPosition(surface->part, kind, frame);
    if (const auto* rebar = dynamic_cast<const db_rebar_s*>(&record))
        return !rebar->polygons.empty() && setPolygon(frame, rebar->polygons[0].points);
    if (const auto* load = dynamic_cast<const db_load_s*>(&record)) return setPolygon(frame, load->points);
    if (const auto* assembly = dynamic_cast<const db_assembly_s*>(&record)) return ReadPosition(assembly->mainObject, kind, frame);
    if (const auto* reference = dynamic_cast<const db_reference_s*>(&record)) {
        // Such a reference takes the position of its model; others stand at their own point,
        // turned about global Z. A rotation of 90 gives x = (0,1,0) and y = (-1,0,0).
        if (reference->kind != 2 && reference->model) return ReadPosition(reference->model, kind, frame);
        const double angle = reference->rotation * M_PI / 180;
        setAxes(frame, reference->p, {std::cos(angle), std::sin(angle), 0}, {-std::sin(angle), std::cos(angle), 0});
        return true;
    }
    if (const auto* point = dynamic_cast<const db_point_s*>(&record)) {
        setAxes(frame, point->p, {1, 0, 0}, {0, 1, 0});
        return true;
    }
    return false;
}

// The third point only fixes the plane and the side of y, so it need not be square to x: (0,0,0),
// (1000,0,0), (300,400,0) gives y = (0,1,0). Points on one line span no plane, and a default
// system is returned.
geoTransformation_t SystemThrough(const Vector_c p[3]) {
    const Vector_c x = Normalised(p[1] - p[0]), z = Normalised(Cross(x, p[2] - p[0]));
    return Length(z) > 0.5 ? geometry::CoordinateSystem(p[0], x, Cross(z, x)) : geoTransformation_t{};
}

// Asks with kind 0, for which ReadPosition fills all three points that SystemThrough reads. On
// failure `system` is left as it was.
bool FrameOf(int id, geoTransformation_t& system) {
    db_frame_s frame;
    if (!ReadPosition(id, 0, frame)) return false;
    system = SystemThrough(frame.p);
    return true;
}

}  // namespace model::objects
