/*
 * Turns a record and points given in the current coordinate system into stored parts, surfaces,
 * fittings and cuts. Reach, contour and profile are checked first; then a copy of the record is
 * brought to global coordinates and inserted. Part operations meet in storePart: column, curved,
 * cross-section and twin beams get there through CreateBeam, a folded plate through
 * CreatePolybeam. Fittings and line cuts are three global points whose order tells which side
 * goes, while a cut by a contour or by another part is itself a part record of another type.
 * Planes refer to their part, and PlanesOf finds them that way when a cutter is copied.
 */
#include "corpa/objects/create.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/access.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/fitted_ends.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/level_sections.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/part_forms.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/reach.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/solid_source.h"
#include "geometry/current_system.h"
#include "geometry/geo_box_index.h"
#include "voluma/facets.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

// Reach is measured in global coordinates, so a point that looks near in a shifted current system
// can still be refused.
bool isUsable(const Vector_c& local) { return IsWithinReach(geometry::ToGlobal(local)); }

// The last digit of a kind tells the form and the tens stay: 80 with units 2 becomes 82, 14 with
// units 0 becomes 10. Used here are 0 for a straight beam, 2 for a contour plate, 3 for a folded
// plate and 4 for a polybeam.
void setUnits(db_part_s& part, int units) { part.kind = part.kind / 10 * 10 + units; }

// Stores a copy in global coordinates and tells the caller's record what became of it.
int storePart(db_part_s& part, const Vector_c& a, const Vector_c& b) {
    db_part_s stored = part;
    productmodel::ToGlobal(stored);
    const Vector_c from = geometry::ToGlobal(a), to = geometry::ToGlobal(b);
    // A ring ends where it begins, so `to - from` is shorter than the tolerance and gives no
    // usable direction.
    const bool isClosed = stored.contour.size() > 1 && Distance(from, to) < PointTolerance;  // it runs as its first leg does
    StandInPlane(stored.up, isClosed ? stored.contour[1].p - stored.contour[0].p : to - from);
    // A plate that stands on that plane has its front where its corners run counter-clockwise.
    if (PlateFrame_s drawn;
        isPlate(stored) && PlacePlate(stored.contour, {}, 0, 0, 0, drawn) && std::abs(Dot(drawn.normal, stored.up)) < 1e-6)
        stored.up = drawn.normal;
    const int id = InsertPart(stored, from, to);
    // Contour and `up` of the copy are global by now and must not go back to the caller, whose
    // record stays in the current system. After a refusal the caller's id keeps its old value; the
    // 0 that is returned tells.
    if (id) {
        part.id = id;
        part.state = stored.state;
        part.start = stored.start;
        part.end = stored.end;
        part.assembly = stored.assembly;
        part.phase = stored.phase;
    }
    return id;
}

// Chamfers and the like are taken over by the index of the kept corner, not of the given point: of
// A, A, B the second A is dropped and B takes the properties of given[1]. Corners beyond the end
// of `given` get default ones. First and last point are not compared, so a closed line keeps its
// repeated end.
std::vector<db_corner_s> cornersOf(const std::vector<Vector_c>& points, const std::vector<db_corner_s>& given) {
    std::vector<db_corner_s> corners;
    for (const Vector_c& p : points) {
        // Measured from the last corner kept, not from the previous point: with a tolerance of
        // 0.1, points at 0, 0.06 and 0.12 leave 0 and 0.12.
        if (!corners.empty() && Distance(corners.back().p, p) < PointTolerance) continue;
        db_corner_s corner = corners.size() < given.size() ? given[corners.size()] : db_corner_s();
        corner.p = p;
        corners.push_back(corner);
    }
    return corners;
}

// Twice the signed area of the triangle in XY, positive where c lies to the left of a→b: (0,0),
// (1,0), (0,1) gives 1.
double turn(const Vector_c& a, const Vector_c& b, const Vector_c& c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

bool cross(const Vector_c& a, const Vector_c& b, const Vector_c& c, const Vector_c& d) {  // also when they touch
    const double abc = turn(a, b, c), abd = turn(a, b, d), cda = turn(c, d, a), cdb = turn(c, d, b);
    // Two lines cross properly when the ends of each lie on different sides of the other. A zero
    // would pass for the right-hand side, so ends that lie exactly on the other line are left to
    // `on`.
    if (((abc > 0) != (abd > 0)) && ((cda > 0) != (cdb > 0)) && abc != 0 && abd != 0 && cda != 0 && cdb != 0) return true;
    // A side of nearly zero puts p on the endless line; the box around the two ends then limits
    // that to the piece between them.
    const auto on = [](double side, const Vector_c& from, const Vector_c& to, const Vector_c& p) {
        return std::abs(side) < 1e-6 && std::min(from.x, to.x) <= p.x && p.x <= std::max(from.x, to.x) && std::min(from.y, to.y) <= p.y &&
               p.y <= std::max(from.y, to.y);
    };
    return on(abc, a, b, c) || on(abd, a, b, d) || on(cda, c, d, a) || on(cdb, c, d, b);
}

// The points in the plane that they span, as 2-D points. Empty: they span none.
std::vector<Vector_c> flattened(const std::vector<Vector_c>& points) {
    Vector_c normal;
    // A fan of triangles from the first point: their cross products add up to twice the enclosed
    // area, and at a concave corner the surplus cancels out.
    for (size_t i = 1; i + 1 < points.size(); ++i) normal += Cross(points[i] - points[0], points[i + 1] - points[0]);
    if (Length(normal) < PointTolerance * PointTolerance) {  // a figure of eight has no area, but a plane
        // (0,0), (10,10), (10,0), (0,10) gives -100 and +100, together nothing. The first triangle
        // with an area then stands for the plane, so that CheckContour can go on and find the
        // crossing.
        for (size_t i = 1; i + 1 < points.size() && Length(normal) < PointTolerance * PointTolerance; ++i)
            normal = Cross(points[i] - points[0], points[i + 1] - points[0]);
        if (Length(normal) < PointTolerance * PointTolerance) return {};
    }
    normal = Normalised(normal);
    // The helper axis must not run along the normal, or the cross product would vanish. For a
    // normal straight up this gives x = (1,0,0) and y = (0,1,0).
    const Vector_c x = Normalised(Cross(std::abs(normal.z) > 0.9 ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, normal)), y = Cross(normal, x);
    std::vector<Vector_c> flat;
    // Heights above the plane are dropped here, so slightly uneven corners do not disturb the
    // crossing test.
    for (const Vector_c& p : points) flat.push_back({Dot(p - points[0], x), Dot(p - points[0], y), 0});
    return flat;
}

// Reads the record before it follows its `part` field, so an id that is no part is refused without
// touching a null pointer.
bool isValidPart(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && !RefuseCutting(id) && !RefuseCutting(part->part);  // what it is added to, or cut from
}

// The first leg has to be long enough before it is normalised. The cross product with that unit
// vector is then the distance of p[2] from the line: (0,0), (1000,0), (500,0.05) gives 0.05, too
// little for a tolerance of 0.1.
bool isPlane(const Vector_c p[3]) {
    return isUsable(p[0]) && isUsable(p[1]) && isUsable(p[2]) && Distance(p[0], p[1]) >= PointTolerance &&
           Length(Cross(Normalised(p[1] - p[0]), p[2] - p[0])) >= PointTolerance;
}

// Fittings and line cuts share this record and differ in type alone. The points have to be global
// already, as nothing is converted here.
int createCut(int type, int part, std::array<Vector_c, 3> p) {
    db_cut_s cut;
    cut.type = type;
    cut.part = part;
    cut.p = p;
    return Insert(cut);
}

}  // namespace

// Crossing and area are judged in the contour's own plane, the sense of rotation in the current XY
// plane. An early refusal leaves `clockwise` false, and so does a contour that stands upright in
// the current system, whose area there is 0.
bool ObjectCreation_i::CheckContour(const std::vector<Vector_c>& given, bool& clockwise) {
    clockwise = false;
    std::vector<Vector_c> points = given;
    // Left in, the repeated point would make the last leg touch the first, and touching counts as
    // crossing.
    if (points.size() > 1 && Distance(points.front(), points.back()) < PointTolerance) points.pop_back();
    if (points.size() < 3 || !std::ranges::all_of(points, isUsable)) return false;
    const std::vector<Vector_c> flat = flattened(points);
    if (flat.empty()) return false;
    const size_t n = flat.size();
    // Neighbouring legs share a corner and are left out: j starts two further on, and the modulo
    // test skips the last leg against the first. With four corners, legs 0 and 2 and legs 1 and 3
    // are compared.
    for (size_t i = 0; i < n; ++i)
        for (size_t j = i + 2; j < n; ++j)
            if ((j + 1) % n != i && cross(flat[i], flat[i + 1], flat[j], flat[(j + 1) % n])) return false;
    double area = 0;  // as seen in the current plane
    for (size_t i = 0; i < n; ++i) area += points[i].x * points[(i + 1) % n].y - points[(i + 1) % n].x * points[i].y;
    clockwise = area < 0;
    // Both sides of the comparison below are twice an area, so the area itself has to exceed
    // PointTolerance squared. The sign depends on the direction of the plane's normal and is
    // dropped.
    double enclosed = 0;
    for (size_t i = 0; i < n; ++i) enclosed += flat[i].x * flat[(i + 1) % n].y - flat[(i + 1) % n].x * flat[i].y;
    return std::abs(enclosed) > 2 * PointTolerance * PointTolerance;
}

// A radius in the record is left alone, as CreateCurvedBeam relies on it. Items keep their kind
// and are checked against their own sort of profile.
int ObjectCreation_i::CreateBeam(db_part_s& part, const Vector_c& a, const Vector_c& b) {
    if (!isUsable(a) || !isUsable(b) || Distance(a, b) < PointTolerance ||
        !CheckProfile(part.profile, isItem(part) ? FORM_ITEM : FORM_SECTION))
        return 0;
    if (!isItem(part)) setUnits(part, 0);
    // The same record may have served for a polybeam or a plate; storePart would take the
    // direction of a leftover contour for that of a ring.
    part.contour.clear();
    return storePart(part, a, b);
}

// Both levels are distances along `direction`, whatever its length: direction (0,0,2) with bottom
// -200 and top 3000 gives a column of 3200.
int ObjectCreation_i::CreateColumn(db_part_s& part, const Vector_c& point, const Vector_c& direction, double bottom, double top) {
    const Vector_c up = Normalised(direction);
    // A unit vector has length 1, so a length below one half means that there was no direction.
    if (Length(up) < 0.5) return 0;
    return CreateBeam(part, point + up * bottom, point + up * top);
}

// Changes the record and stores nothing. Radius, curvePlane and perhaps `up` are set so that an
// arc from a to c passes through b; the points and part.up have to be in the same coordinate
// system.
bool ObjectCreation_i::MakeCurve(db_part_s& part, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    const Vector_c chord = c - a, normal = Cross(b - a, chord);
    // The length of `normal` divided by the chord is the distance of b from the chord, so b has to
    // lie at least the tolerance beside it.
    if (Length(chord) < PointTolerance || Length(normal) < PointTolerance * Length(chord)) return false;
    // A radius tells the smaller arc: of a larger one, this is how far it would miss b.
    if (Dot(a - b, c - b) * Length(chord) / Length(normal) > 1) return false;
    // Radius of the circle through three points: the product of the sides over four times the
    // triangle's area, where `normal` is twice that area. For (0,0), (50,50), (100,0) this is 5000
    // * 100 / (2 * 5000) = 50.
    part.radius = Distance(a, b) * Distance(b, c) * Length(chord) / (2 * Length(normal));
    // The section's axes below are found from `rotation` alone; an offset left in the record would
    // turn the bending axis away from them.
    part.place.rotationOffset = 0;
    // It bends about an axis of its section, towards b. An arch stands as a straight beam would; where the points lie askew, in their
    // plane.
    const Vector_c bulge = Normalised(Cross(chord, normal));
    // Takes the section axis that lies closer to the bulge and gives the radius a minus sign where
    // the bulge points against it. The answer is whether the bulge runs along that axis exactly
    // enough; the fields are set either way.
    const auto bends = [&] {
        const solids::PartFrame_s section = solids::PlacePart(a, c, part.up, {.rotation = part.place.rotation}, 0, 0);
        const double up = Dot(bulge, section.z), aside = Dot(bulge, section.y);
        part.curvePlane = std::abs(up) > std::abs(aside);
        part.radius = std::copysign(part.radius, part.curvePlane ? up : aside);
        return std::abs(part.curvePlane ? up : aside) > 1 - 1e-12;
    };
    if (!bends()) {
        part.up = Normalised(Dot(normal, part.up) < 0 ? -normal : normal);  // behind it stays behind
        // Called again for what it sets: plane and sign belong to the old `up` until then.
        bends();
    }
    return true;
}

// b shapes the arc and is no end of the part. MakeCurve has to come first, because the record is
// copied when it is stored.
int ObjectCreation_i::CreateCurvedBeam(db_part_s& part, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    return MakeCurve(part, a, b, c) ? CreateBeam(part, a, c) : 0;
}

// Unlike in CreateColumn, the length of `direction` counts: it is the length of the beam.
int ObjectCreation_i::CreateCrossSectionBeam(db_part_s& part, const Vector_c& point, const Vector_c& direction) {
    return CreateBeam(part, point, point + direction);
}

int ObjectCreation_i::CreateTwinProfile(db_part_s& part, const Vector_c& a, const Vector_c& b, double dx, double dy, int& second) {
    second = 0;
    ChangeBracket bracket;
    // Copied before CreateBeam writes the id, the points and the assembly of the first beam into
    // `part`, so the second starts from the same fresh record.
    db_part_s other = part;
    const int first = CreateBeam(part, a, b);
    if (!first) return 0;
    part.twin = second = CreateBeam(other, a, b);
    edit<db_part_s>(second, [&](db_part_s& p) { p.twin = first; });
    db_part_s described;
    // The first beam was stored before the second had an id, so its record is read back and passed
    // on with that link and the two offsets.
    Model_i::Get()->ReadObjectRecord(first, DB_PART, described);
    described.twin = second;
    WriteTwinProfile(described, {dx, dy});
    return first;
}

// Corner properties come from the contour already in the record. Three points of which two
// coincide leave two corners and become a plain straight beam. A line that returns to its first
// point keeps both ends, which storePart recognises as a ring.
int ObjectCreation_i::CreatePolybeam(db_part_s& part, const std::vector<Vector_c>& points) {
    if (!std::ranges::all_of(points, isUsable)) return 0;
    std::vector<db_corner_s> corners = cornersOf(points, part.contour);
    if (corners.size() < 2 || corners.size() > 1000 || !CheckProfile(part.profile, FORM_SECTION)) return 0;
    if (corners.size() == 2) return CreateBeam(part, corners[0].p, corners[1].p);
    part.contour = std::move(corners);
    setUnits(part, 4);
    KeepLevel(part);
    return storePart(part, part.contour.front().p, part.contour.back().p);
}

int ObjectCreation_i::CreatePlate(db_part_s& part, const std::vector<Vector_c>& given, int kind) {
    // A folded plate is stored as a polybeam first, so its profile is checked as a section, not as
    // a plate. Afterwards the units 4 become 3 in the stored record and, separately, in the
    // caller's.
    if (kind == PLATE_FOLDED) {
        const int id = given.size() > 2 ? CreatePolybeam(part, given) : 0;
        if (id)
            edit<db_part_s>(id, [](db_part_s& p) {
                setUnits(p, 3);
                KeepLevel(p);
                TurnFoldedPlate(p);
            });
        if (id) setUnits(part, 3);
        return id;
    }
    bool clockwise = false;
    if (!CheckContour(given, clockwise) || !CheckProfile(part.profile, FORM_PLATE)) return 0;
    std::vector<db_corner_s> corners = cornersOf(given, part.contour);
    // CheckContour drops the repeated end from its own copy, so it has to go here again. At least
    // three corners stay.
    if (corners.size() > 3 && Distance(corners.front().p, corners.back().p) < PointTolerance) corners.pop_back();
    if (corners.size() > 1000) return 0;

    // Corners that were picked a little above or below the others go into their common plane.
    std::vector<Vector_c> points;
    for (const db_corner_s& corner : corners) points.push_back(corner.p);
    Vector_c normal;
    for (size_t i = 1; i + 1 < points.size(); ++i) normal += Cross(points[i] - points[0], points[i + 1] - points[0]);
    normal = Normalised(normal);
    // Moves each corner along the normal by its height above the first one. `points` still holds
    // the old positions, so the reference does not move with them; the normal enters twice, so its
    // sign does not matter.
    for (db_corner_s& corner : corners) corner.p -= normal * Dot(corner.p - points[0], normal);

    part.contour = std::move(corners);
    // The tens have to be set before the units: a slab ends up as 82.
    if (kind == PLATE_SLAB) part.kind = 80;
    setUnits(part, 2);
    return storePart(part, part.contour.front().p, part.contour.back().p);
}

// Without points the contour in the record is used as it is; with points, their corners take over
// its properties by index. The caller's contour stays in the current system.
int ObjectCreation_i::CreateSurface(db_surface_s& surface, int part, const std::vector<Vector_c>& points) {
    bool clockwise = false;
    if (!isValidPart(part) || (!points.empty() && !CheckContour(points, clockwise))) return 0;
    db_surface_s stored = surface;
    stored.id = 0;
    stored.part = part;
    if (!points.empty()) stored.contour = cornersOf(points, surface.contour);
    productmodel::ToGlobal(stored);
    surface.part = part;
    return surface.id = Insert(stored);
}

// Makes the normal point away from the piece that is to stay, however the three points were
// picked. Mirroring plane[1] at plane[0] reverses the normal and keeps the plane: (1,0) becomes
// (-1,0) about the origin.
void objects::TurnFitting(int part, std::array<Vector_c, 3>& plane) {
    const db_part_s* const found = read<db_part_s>(part);
    if (!found) return;
    const db_part_s& record = *found;
    const Vector_c normal = Normalised(Cross(plane[1] - plane[0], plane[2] - plane[0]));
    std::vector<Vector_c> line;  // of a bent part
    if (isPolybeam(record))
        for (const db_corner_s& corner : record.contour) line.push_back(corner.p);
    else if (record.radius != 0)
        line = MiddleOfCurve(record, 0);
    if (line.size() > 2) {  // the outer leg counts that is nearer
        // Compares legs in this order: one parallel to the plane comes last, then the smaller
        // distance to plane[0] wins. The leg may be extended beyond its end but not back past the
        // inner corner. `way` points outwards, so a negative last value means that the normal
        // looks into the part.
        const auto rank = [&](const Vector_c& inner, const Vector_c& end) {
            const Vector_c way = Normalised(end - inner), foot = inner + way * std::max(0.0, Dot(plane[0] - inner, way));
            return std::tuple(std::abs(Dot(normal, way)) < 1e-6, Distance(foot, plane[0]), Dot(normal, way));
        };
        if (std::get<2>(std::min(rank(line[1], line[0]), rank(line.end()[-2], line.back()))) < 0) plane[1] = plane[0] * 2 - plane[1];
    } else if (PartAxes_s axes; PlacePart(record, axes)) {
        // Signed distances of both ends; the farther one belongs to the longer piece and has to
        // lie behind the plane. From 0 to 6000, cut at 5900 with the normal towards the start,
        // they are 5900 and -100: the plane is turned.
        const double start = Dot(axes.frame.start - plane[0], normal), end = Dot(axes.frame.end - plane[0], normal);
        if ((std::abs(start) < std::abs(end) ? end : start) > 0) plane[1] = plane[0] * 2 - plane[1];
    }
}

Ids_t objects::PlanesOf(int part) {
    Ids_t planes = db().Referrers(part, DB_FITTING);
    std::ranges::copy(db().Referrers(part, DB_CUT), std::back_inserter(planes));
    return planes;
}

// The points are global already and keep their order, so the same side goes as on the first part;
// TurnFitting is not asked again.
void objects::CopyPlanes(int from, int to) {
    for (const int id : PlanesOf(from)) createCut(typeOf(id), to, read<db_cut_s>(id)->p);
}

int ObjectCreation_i::CreateFitting(int part, const Vector_c p[3]) {
    if (!isValidPart(part) || !isPlane(p)) return 0;
    std::array<Vector_c, 3> plane = {geometry::ToGlobal(p[0]), geometry::ToGlobal(p[1]), geometry::ToGlobal(p[2])};
    objects::TurnFitting(part, plane);
    return createCut(DB_FITTING, part, plane);
}

// The order of the points decides which side goes, as the plane is not turned here the way a
// fitting is.
int ObjectCreation_i::CreateLineCut(int part, const Vector_c p[3]) {
    if (!isValidPart(part) || !isPlane(p)) return 0;
    return createCut(DB_CUT, part, {geometry::ToGlobal(p[0]), geometry::ToGlobal(p[1]), geometry::ToGlobal(p[2])});
}

namespace {

// An opening goes through one wall of a ring, not through the opposite one as well. Nothing: the part has no such walls.
std::optional<Piece_s> nearestWall(const db_part_s& part, const std::vector<db_corner_s>& opening, const Vector_c& normal) {
    if (!isConcretePart(part) || !isPolybeam(part)) return {};
    // The first point gathers the middle of the opening, the corners follow it. They are tried in
    // that order, and the search ends with the first point that meets a wall.
    std::vector<Vector_c> points{{}};
    for (const db_corner_s& corner : opening) {
        points[0] += corner.p / double(opening.size());
        points.push_back(corner.p);
    }
    std::optional<Piece_s> nearest;
    double least = std::numeric_limits<double>::max();
    for (const Vector_c& p : points) {  // its middle may lie beside them: then its corners
        for (const Piece_s& wall : PiecesOf(part, {}, {})) {
            const std::optional<double> distance = DistanceAlong(normal, p, wall);
            if (!distance || *distance >= least) continue;
            least = *distance;
            nearest = wall;
        }
        if (nearest) break;
    }
    return nearest;
}

}  // namespace

// Without `flag` the depth comes from the record's profile and place. With it both are replaced,
// and `thickness` is the reserve on each side.
int ObjectCreation_i::CreatePolygonCut(db_part_s& cut, int part, const std::vector<Vector_c>& points, int flag, double thickness) {
    bool clockwise = false;
    if (!isValidPart(part) || !CheckContour(points, clockwise)) return 0;
    db_part_s stored = cut;
    stored.type = DB_ANTIMATERIAL;
    stored.part = part;
    stored.contour = cornersOf(points, cut.contour);
    setUnits(stored, 2);
    productmodel::ToGlobal(stored);
    if (flag) {  // through the whole part, with some reserve on both sides
        PlateFrame_s frame;
        if (!PlacePlate(stored.contour, stored.up, 0, 0, 0, frame)) return 0;
        double low = 0, high = 0;
        bool first = true;
        geometry::Extrema_c box;
        {
            // While this scope lasts, the plate's plane is the current system, so the z values of
            // the box are heights above the contour. The block ends it before other coordinates
            // are used.
            const geometry::SystemScope along(geometry::CoordinateSystem(frame.origin, frame.x, frame.y));
            if (Model_i::Get()->GetExtrema(part, 0, box)) {
                low = box.min.z;
                high = box.max.z;
                first = false;
            }
        }
        // The extent of the one wall replaces that of the whole ring, which would reach the
        // opposite wall too.
        if (const auto wall = nearestWall(*read<db_part_s>(part), stored.contour, frame.normal)) {
            const auto height = [&frame](const Vector_c& p) { return Dot(p - frame.origin, frame.normal); };
            const auto [lowest, highest] = std::ranges::minmax(wall->corners, {}, height);
            low = height(lowest);
            high = height(highest);
        }
        // Where no extent was found, the record's own profile and place stay.
        if (!first) {
            low -= thickness;
            high += thickness;
            // The contour goes to the middle of the range. With -300 to 100 and a reserve of 10
            // the range is -310 to 110: the corners move by -100 and the profile becomes PL420,
            // rounded up so that it does not fall short.
            for (db_corner_s& corner : stored.contour) corner.p += frame.normal * ((low + high) / 2);
            stored.profile = "PL" + std::to_string(int(std::ceil(high - low)));
            stored.place = {};
        }
    }
    const int id = InsertPart(stored, stored.contour.front().p, stored.contour.back().p);
    cut.id = id;
    cut.part = part;
    return id;
}

namespace {

// A plane through a plate's thickness becomes an edge of its contour. False: it can't be told so.
bool cutContour(db_part_s& plate, const db_cut_s& plane) {
    PlateFrame_s frame;
    const Vector_c away = Normalised(Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
    const std::vector<db_corner_s>& old = plate.contour;
    // New corners come in and old ones drop out, so a chamfer or a height offset could lose the
    // edges it was meant for.
    const bool isPlain = std::ranges::all_of(old, [](const db_corner_s& corner) { return !corner.chamfer && !corner.dz1 && !corner.dz2; });
    if (!isPlain || !PlacePlate(plate, frame) || std::abs(Dot(away, frame.normal)) > 1e-6) return false;
    std::vector<db_corner_s> corners;
    int crossings = 0;
    for (size_t i = 0; i < old.size(); ++i) {
        const Vector_c &a = old[i].p, &b = old[(i + 1) % old.size()].p;
        // Negative distances lie on the side that stays. In a square from 0 to 100 cut at x = 30,
        // the lower edge runs from -30 to 70, which puts the new corner at 0.3 of its length; the
        // upper edge gives the second one, and four corners remain.
        const double from = Dot(a - plane.p[0], away), to = Dot(b - plane.p[0], away);
        if (std::abs(from) < PointTolerance) return false;  // through a corner
        if (from < 0) corners.push_back(old[i]);
        if ((from < 0) == (to < 0)) continue;
        corners.emplace_back().p = a + (b - a) * (from / (from - to));
        ++crossings;
    }
    // No crossing is refused as well: the plane then misses the contour. The plate is changed
    // after this test, so a false answer leaves it as it was.
    if (crossings != 2) return false;  // more: it leaves several pieces
    plate.contour = std::move(corners);
    return true;
}

}  // namespace

int ObjectCreation_i::CutPartWithPart(int part, int cutter, int type) {
    const db_part_s* model = read<db_part_s>(cutter);
    if (part == cutter || !model || !isValidPart(part) || (type != DB_ANTIMATERIAL && type != DB_ADDMATERIAL && type != DB_WELD_CUT))
        return 0;
    ChangeBracket bracket;
    db_part_s cut = *model;
    const bool wasCut = cut.type != DB_PART;  // made for this purpose: it does not stay beside the new one
    // Read before start and end are cleared: the copy gets points of its own, while those two
    // belong to the cutter.
    Vector_c a = pointAt(cut.start), b = pointAt(cut.end);
    cut.type = type;
    cut.part = part;
    cut.start = cut.end = 0;
    // It cuts where the cutter is, not where that has been before it was cut itself. Nobody sees its planes: who pulls a corner of a plate
    // means the edge that was there.
    Ids_t planes = PlanesOf(cutter);
    // Planes that became an edge leave the list, each working on the contour the previous one
    // left. The others are copied to the new cut below. The first and last corner may have
    // changed, hence the new a and b.
    if (isPlate(cut) && std::erase_if(planes, [&](int plane) { return cutContour(cut, *read<db_cut_s>(plane)); })) {
        a = cut.contour.front().p;
        b = cut.contour.back().p;
    }
    const int id = InsertPart(cut, a, b);
    for (const int plane : id ? planes : Ids_t()) createCut(typeOf(plane), id, read<db_cut_s>(plane)->p);
    // Comes last, because the planes copied above are read from those of the cutter.
    if (id && wasCut) Erase(cutter);
    return id;
}

int ObjectCreation_i::CreateWeldCut(int part, int cutter) { return CutPartWithPart(part, cutter, DB_WELD_CUT); }

int ObjectCreation_i::CreateFittings(const Ids_t& parts) { return FitToEachOther(parts); }

}  // namespace model
