/*
 * Splits, joins, deletes and reshapes objects, then settles what refers to them. In a split the
 * old object keeps its identifier and shrinks to the first piece, a second record is inserted, and
 * what lies on the part stays, moves, is copied or is divided by its place relative to the joint.
 * Combining runs the other way: what ended the parts at their joint goes, the second part's
 * referrers pass to the first, and the second is erased. Faces, records and lists needed from the
 * old state are read before the first change. Points from callers are in the current system and
 * become global first.
 */
#include "corpa/objects/modify.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>
#include <optional>
#include <set>

#include "corpa/model/analysis_callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/adaptivity.h"
#include "corpa/objects/changed_cuts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/divided_bars.h"
#include "corpa/objects/divisions.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/magnets.h"
#include "corpa/objects/partner_lists.h"
#include "corpa/objects/pieces.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/taken_in.h"
#include "corpa/objects/tapered_profiles.h"
#include "corpa/objects/ties.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/grid.h"
#include "corpa/records/load.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "corpa/records/types.h"
#include "corpa/store/body.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/segments.h"
#include "indexa/profile_manager.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

// This is also the gap along the axis that CheckCombine still takes for touching, and the step
// between offsets that joinAlong evens out, so a new value changes more than the sideways check.
constexpr double InLine = 1;  // how far the axes of parts that become one may lie apart

// Plates are divided by an outline instead, in SplitByPolygon. Cutting bodies and added material
// have another type than DB_PART and fail here, as does a null record, so callers may pass what
// read returns without a check.
bool isDivisible(const db_part_s* part) { return part && part->type == DB_PART && !isPlate(*part) && !isItem(*part); }

// Solves for the step along the axis at which the distance to the plane becomes 0. With `on` at
// the origin, `along` as x, a normal of (0.8, 0.6, 0) and a plane through (500, 0, 0), the step is
// 400 / 0.8 = 500. A plane almost parallel to the axis has no such point, and its own first point
// stands in.
Vector_c fittingPoint(const db_cut_s& cut, const Vector_c& on, const Vector_c& along) {  // where the axis meets the plane
    const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
    const double towards = Dot(normal, along);
    return std::abs(towards) < 1e-6 ? cut.p[0] : on + along * (Dot(normal, cut.p[0] - on) / towards);
}

// The line along which a part runs, and how far along it things lie.
class Axis_c {
public:
    // `leg` counts the straight stretches from 0, and `at` is the length from the start of the
    // line to `on`, so places on different legs can be compared by one number.
    struct Place_s {
        size_t leg = 0;
        Vector_c on;  // the nearest point of the line
        double at = 0;
    };

    // Takes the corners of a bent part, points along the curve of a part with a radius, or else
    // the two end points. `from` gets one entry for each point: legs of 3000 and 2000 give 0,
    // 3000, 5000. The points are copied, so the axis still describes the old part after its record
    // has changed.
    explicit Axis_c(const db_part_s& part) : points(pointsOf(part.contour)), from{0} {
        if (points.size() < 2) points = part.radius != 0 ? CurvePoints(part) : std::vector{pointAt(part.start), pointAt(part.end)};
        for (size_t i = 1; i < points.size(); ++i) from.push_back(from.back() + Distance(points[i - 1], points[i]));
    }

    double Length() const { return from.back(); }
    // The leg must have a point behind it, so it has to be below points.size() - 1.
    Vector_c Along(size_t leg) const { return Normalised(points[leg + 1] - points[leg]); }
    // Clamps the foot of the perpendicular to each leg and keeps the closest. A point beyond an
    // end gives that end, so `at` stays between 0 and Length(). At a corner both legs are equally
    // near and the earlier one wins, which the division of contours in split relies on.
    Place_s Nearest(const Vector_c& p) const {
        Place_s best;
        double nearest = 1e300;
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            const Vector_c along = Along(i), on = points[i] + along * std::clamp(Dot(p - points[i], along), 0.0, from[i + 1] - from[i]);
            if (const double away = Distance(on, p); away < nearest) {
                nearest = away;
                best = {i, on, from[i] + Distance(points[i], on)};
            }
        }
        return best;
    }
    // How far along it a bar stands that leans against it or crosses it; nothing: it is none, or runs along.
    std::optional<double> Foot(int id) const {
        // Looks for the closest approach of each leg of the bar to each leg of this line. For an
        // axis along x from the origin and a bar from (1000, 0, 200) up to (1000, 0, 3200) the
        // result is 1000, although the bar stops 200 short of the axis.
        const db_part_s* part = read<db_part_s>(id);
        if (!isDivisible(part)) return {};
        const std::vector<Vector_c> bar = Axis_c(*part).points;
        std::optional<double> foot;
        double nearest = 1e300;
        for (size_t i = 0; i + 1 < bar.size(); ++i)
            for (size_t leg = 0; leg + 1 < points.size(); ++leg) {
                const Vector_c way = bar[i + 1] - bar[i], along = Along(leg), from = bar[i] - points[leg];
                const double skew = Dot(way, along), across = Dot(way, way) - skew * skew;
                // `across` is the squared length of the bar's leg times the squared sine of the
                // angle between them. Below a sine of 0.1, about 6 degrees, the legs count as
                // parallel; this also keeps the division below away from 0.
                if (across < 0.01 * Dot(way, way)) continue;
                // The unclamped share is where two endless lines come closest. Clamping it to 0
                // and 1 keeps the point on the bar, so that a bar which stops before the axis is
                // measured at its end.
                const Vector_c p = bar[i] + way * std::clamp((Dot(from, along) * skew - Dot(from, way)) / across, 0.0, 1.0);
                const Place_s place = Nearest(p);
                if (const double away = Distance(place.on, p); away < nearest) {
                    nearest = away;
                    foot = place.at;
                }
            }
        return foot;
    }
    // Gives the extent as lengths along the axis. For planes and boxes the values aren't clamped:
    // something that sticks out before the start has a `low` below 0. False means that neither
    // extents nor a position could be found, and low and high are then not set.
    bool Reach(int id, double& low, double& high) const {  // from where to where an object lies
        if (const db_cut_s* cut = read<db_cut_s>(id)) {
            // A cutting plane has no extent along the axis, so both ends become the point where
            // the leg nearest to its first point meets it.
            const size_t leg = Nearest(cut->p[0]).leg;
            const Vector_c along = Along(leg);
            low = high = from[leg] + Dot(fittingPoint(*cut, points[leg], along) - points[leg], along);
            return true;
        }
        geometry::Extrema_c box;
        // Measures in the system of the given plane, which holds only until the lambda returns.
        // `box` is overwritten by each call.
        const auto measure = [&](const geoTransformation_t& plane) {
            const geometry::SystemScope system(plane);
            return Model_i::Get()->GetExtrema(id, 4, box);
        };
        // The first measurement serves to find the leg. An object without extents is placed by the
        // first point of its frame instead, as a single spot.
        if (db_frame_s frame; !measure({})) {
            if (!ReadPosition(id, 0, frame)) return false;
            low = high = Nearest(frame.p[0]).at;
            return true;
        }
        const size_t leg = Nearest((box.min + box.max) / 2).leg;
        // Any direction that isn't parallel to the leg will do to set up the second system, since
        // only x of the box is used. A steep leg takes x for it, the others z; with z for a
        // vertical leg the cross product would be 0.
        const Vector_c along = Along(leg), aside = std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
        // Measured again with x along the leg and the origin at its start, so that x of the box
        // added to from[leg] is a length along the whole line. A box in the first system would
        // come out too long for a sloping leg.
        measure(geometry::CoordinateSystem(points[leg], along, Normalised(Cross(aside, along))));
        low = from[leg] + box.min.x;
        high = from[leg] + box.max.x;
        return true;
    }

    std::vector<Vector_c> points;

private:
    std::vector<double> from;  // the length up to each of them
};

// The polyline that lies inside the contour, and the edges at which it comes in and goes out.
bool divide(const std::vector<Vector_c>& contour, const std::vector<Vector_c>& line, std::vector<Vector_c>& inside, size_t& in,
            size_t& out) {
    // `along` counts in segments of the line, not in length: 1.5 is the middle of the second
    // segment. That is enough to put the crossings in order.
    struct Crossing_s {
        size_t segment, edge;
        double along;
        Vector_c at;
    };
    std::vector<Crossing_s> crossings;
    for (size_t i = 0; i + 1 < line.size(); ++i)
        for (size_t j = 0; j < contour.size(); ++j) {
            // Solves a + u * s = c + v * t in x and y alone, so both polylines must have been
            // flattened into the plane before. With a = (0, 2), u = (10, 0), c = (5, 0) and v =
            // (0, 4) the denominator is 40 and both shares are 0.5, which is the point (5, 2).
            const Vector_c a = line[i], u = line[i + 1] - a, c = contour[j], v = contour[(j + 1) % contour.size()] - c;
            const double denominator = u.x * v.y - u.y * v.x;
            // Parallel pairs have no single crossing. A line that runs along an edge is still
            // found through the neighbouring edges that it meets.
            if (std::abs(denominator) < 1e-12) continue;
            const double s = ((c.x - a.x) * v.y - (c.y - a.y) * v.x) / denominator,
                         t = ((c.x - a.x) * u.y - (c.y - a.y) * u.x) / denominator;
            const auto isWithin = [](double share, const Vector_c& way) {
                // Turns the tolerance from a length into a share of this segment, so that a line
                // which ends just short of an edge still counts as reaching it, however long
                // either of them is.
                const double slack = PointTolerance / std::max(Length(way), PointTolerance);
                return share > -slack && share < 1 + slack;
            };
            // The point is taken from the edge and clamped to it, so a crossing accepted within
            // the tolerance still lies on the contour.
            const Vector_c at = c + v * std::clamp(t, 0.0, 1.0);
            // Through a corner it meets both edges there.
            const auto isThere = [&](const Crossing_s& other) { return Distance(other.at, at) < 3 * PointTolerance; };
            if (isWithin(s, u) && isWithin(t, v) && std::ranges::none_of(crossings, isThere)) crossings.push_back({i, j, i + s, at});
        }
    // Exactly two crossings make two pieces. One crossing means that the line ends inside or only
    // touches a corner, and four that it crosses a contour with a recess twice; both are refused.
    if (crossings.size() != 2) return false;
    // Puts them in the order of the line, so that `in` and `out` fit the direction in which
    // `inside` runs.
    if (crossings[0].along > crossings[1].along) std::swap(crossings[0], crossings[1]);
    inside = {crossings[0].at};
    // The line's own corners between the crossings stay in the joint: crossings on segments 0 and
    // 2 bring line[1] and line[2] along. With both on one segment nothing is added and the joint
    // is straight.
    for (size_t i = crossings[0].segment + 1; i <= crossings[1].segment; ++i) inside.push_back(line[i]);
    inside.push_back(crossings[1].at);
    in = crossings[0].edge;
    out = crossings[1].edge;
    return true;
}

// Compares distances rather than testing for inside, so that callers can also assign points that
// lie on neither piece to the nearer one.
double distanceOutside(const std::vector<Vector_c>& contour, const Vector_c& p) {  // 0 inside; all in one plane
    bool isInside = false;
    double least = 1e300;
    for (size_t i = 0; i < contour.size(); ++i) {
        const Vector_c a = contour[i], b = contour[(i + 1) % contour.size()], u = b - a;
        // Counts the edges to the right of the point; an odd number means inside. A level edge
        // fails the first half of the condition, so the division by u.y never meets a 0.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + u.x * (p.y - a.y) / u.y) isInside = !isInside;
        least = std::min(least, geometry::DistanceToSegment(p, a, b));
    }
    return isInside ? 0 : least;
}

// Where a bar that leans against a plane or crosses it meets it; nothing: it is none, or lies along it.
std::optional<Vector_c> footIn(const geoTransformation_t& plane, int id) {
    const db_part_s* part = read<db_part_s>(id);
    std::optional<Vector_c> foot;
    double nearest = 1e300;
    const std::vector<Vector_c> bar = isDivisible(part) ? Axis_c(*part).points : std::vector<Vector_c>();
    for (size_t i = 0; i + 1 < bar.size(); ++i) {
        const Vector_c a = geometry::TransformPoint(plane.toLocal, bar[i]), b = geometry::TransformPoint(plane.toLocal, bar[i + 1]);
        // A leg that rises less than a tenth of its length, about 6 degrees, lies along the plane
        // and has no foot. This also rules out equal heights, which would make the next division
        // fail.
        if (std::abs(a.z - b.z) < 0.1 * Distance(a, b)) continue;
        // The share at which the height becomes 0: from -100 to 300 it is -100 / -400 = 0.25. For
        // heights of 200 and 3200 it is below 0 and is clamped, so the lower end is projected into
        // the plane.
        const Vector_c p = a + (b - a) * std::clamp(a.z / (a.z - b.z), 0.0, 1.0);
        if (std::abs(p.z) < nearest) {
            nearest = std::abs(p.z);
            foot = {p.x, p.y, 0};
        }
    }
    return foot;
}

// Where an object lies in a plane, by points spread over it.
std::vector<Vector_c> spread(int id, const geoTransformation_t& plane) {
    // Both ToLocal and the extents below refer to the current system, so it has to be that of the
    // plane while the points are gathered.
    const geometry::SystemScope system(plane);
    std::vector<Vector_c> points;
    geometry::Extrema_c box;
    if (const db_bolt_s* group = read<db_bolt_s>(id)) {
        // A bolt group is represented by its bolts, since its box could reach over a joint that no
        // bolt is near.
        for (const Vector_c& p : BoltPoints(*group)) points.push_back(geometry::ToLocal(p));
    } else if (Model_i::Get()->GetExtrema(id, 4, box)) {
        // A grid of 9 by 9 points over the box, whose share on either piece callers take as the
        // share of the object. Without extents the list stays empty, and an object with no points
        // on the second piece stays with the first.
        constexpr int steps = 8;
        for (int i = 0; i <= steps; ++i)
            for (int j = 0; j <= steps; ++j)
                points.push_back({box.min.x + (box.max.x - box.min.x) * i / steps, box.min.y + (box.max.y - box.min.y) * j / steps, 0});
    }
    for (Vector_c& p : points) p.z = 0;
    return points;
}

// Planes match by type and their three points in the same order. Bodies match by type, profile,
// the positions of contour corners and ends, and their own planes in whatever order. A plane
// against a body, or two missing records, gives false.
bool isSameCut(int a, int b) {
    const db_part_s *one = read<db_part_s>(a), *other = read<db_part_s>(b);
    constexpr auto isNear = [](const Vector_c& p, const Vector_c& q) { return Distance(p, q) < PointTolerance; };
    if (const db_cut_s* plane = read<db_cut_s>(a), *next = read<db_cut_s>(b); plane && next)
        return plane->type == next->type && std::ranges::equal(plane->p, next->p, isNear);
    return one && other && one->type == other->type && one->profile == other->profile &&
           std::ranges::equal(one->contour, other->contour, isNear, &db_corner_s::p, &db_corner_s::p) &&
           isNear(pointAt(one->start), pointAt(other->start)) && isNear(pointAt(one->end), pointAt(other->end)) &&
           std::ranges::is_permutation(PlanesOf(a), PlanesOf(b), isSameCut);
}

// There must be points of the hull on both sides by more than the tolerance. A plane that merely
// touches an end face doesn't run through the part, nor does one through a part with an empty
// hull.
bool runsThrough(const db_cut_s& cut, int part) {
    const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
    const auto above = [&](const Vector_c& p) { return Dot(normal, p - cut.p[0]); };
    const std::vector<Vector_c> hull = HullOf(part);
    return std::ranges::any_of(hull, [&](const Vector_c& p) { return above(p) > PointTolerance; }) &&
           std::ranges::any_of(hull, [&](const Vector_c& p) { return above(p) < -PointTolerance; });
}

int insertLike(int original, store::Record_s& copy) {
    // Without an identifier the record goes in as a new object instead of standing for the
    // original.
    copy.id = 0;
    auto* cutter = dynamic_cast<db_part_s*>(&copy);
    // A body is inserted with the positions of its ends and then gets the planes of the original,
    // which are records of their own and don't come with the copy. Other records need no more than
    // the insertion.
    const int made = cutter ? InsertPart(*cutter, pointAt(cutter->start), pointAt(cutter->end)) : Insert(copy);
    if (made && cutter) CopyPlanes(original, made);
    IsPieceOf(made, original);
    return made;
}

// The user must exist, as its record is read without a check. The original stays where it is; only
// the copy refers to `to`.
int copyTo(int user, int from, int to) {  // cuts and the like, which now belong to both
    return insertLike(user, *Redirected(*find(user)->record, from, to));
}

// Tasks, categories and the like that list an object list its new piece, too.
void listToo(int original, int piece) {
    const Roles_c any = read<db_load_s>(original) ? Roles_c::All() : listing;  // analysis models list their loads
    for (const int user : db().Referrers(original)) {
        const std::shared_ptr<store::Record_s> copy = find(user)->record->Clone();
        // Only lists that already hold the original take the piece, and it is added once, so a
        // second call doesn't list it twice.
        EachList(*copy, any, [&](Ids_t& ids) {
            if (has(ids, original)) addOnce(ids, piece);
        });
        db().Update(*copy);
    }
}

// Fewer than three corners enclose no area. Such a surface belongs to a whole part or to a face by
// name, so its position can't decide which piece it goes to.
bool hasNoPlace(int user) {
    const db_surface_s* surface = read<db_surface_s>(user);
    return surface && surface->contour.size() < 3;
}

// Does it lie on the part? Its assembly, its twin, its analysis and what lists it refer to it, too.
bool liesOn(int user, int part) {
    const store::Object_s* row = find(user);
    // Surfaces without a contour of their own are left out because shareTreatments deals with them
    // once the rest has been shared.
    return row && RolesTowards(*row->record, part, hanging | Role_e::IsUnder).Has(Roles_c::All()) && !hasNoPlace(user);
}

bool shapes(int user, int part) {  // or covers it: then both pieces need one
    const db_part_s* body = read<db_part_s>(user);
    return read<db_cut_s>(user) || read<db_surface_s>(user) || (body && body->part == part);
}

// A connection cuts the piece that it joins. The other one keeps its cuts as its own, or else the next run would take them back.
void keepCuts(int piece, int joined) {
    // Setting the father to 0 cuts the tie to the connection, so that the object stays with the
    // piece on its own.
    store::HeaderChange_s free;
    free.father = 0;
    for (const int user : db().Referrers(piece)) {
        if (!shapes(user, piece) && !read<db_chamfer_s>(user)) continue;
        const Ids_t parts = Model_i::Get()->GetConnection(find(user)->father).parts;
        // Frees only what comes from a connection that now joins the other piece and not this one.
        // If part 7 was split into 7 and 9 and the connection moved to 9, its cuts on 7 are freed
        // and those on 9 still belong to it.
        if (has(parts, piece) || !has(parts, joined)) continue;
        db().SetHeader(user, free);
        // A body has two end points with headers of their own, which must leave the connection
        // together with it.
        if (const db_part_s* body = read<db_part_s>(user))
            for (const int point : {body->start, body->end}) db().SetHeader(point, free);
    }
}

// An edge chamfer that runs over the joint: each piece has the part of it that lies on its own edge.
void divideChamfer(const db_chamfer_s& chamfer, const Vector_c& at, int second, bool startsOnSecond) {
    // Both copies are taken before anything is written, because the given chamfer may be the
    // stored record itself.
    db_chamfer_s head = chamfer, tail = chamfer;
    head.end = tail.start = at;
    // The new ends at the joint get no offset, bevel or end type. The old ones keep theirs, so the
    // two halves together look like the undivided chamfer.
    head.offset[1] = tail.offset[0] = head.bevel[1] = tail.bevel[0] = 0;
    head.endType2 = tail.endType1 = 0;
    // The half that is updated under the old identifier has to be the one on the first piece. A
    // chamfer that starts on the second piece therefore gives up its head and keeps its tail.
    if (startsOnSecond) std::swap(head, tail);
    tail.part = second;
    insertLike(chamfer.id, tail);
    Update(head);
}

// What has no place of its own: treatments of the whole part belong to both pieces, those of a face to the pieces that have some of it.
void shareTreatments(int first, int second, const TreatedFaces_c& before) {
    for (const int id : db().Referrers(first, DB_SURFACING)) {
        // A copy, as redirecting and editing below change the stored record while its old face
        // name is still needed.
        const db_surface_s surface = *read<db_surface_s>(id);
        if (surface.contour.size() > 2) continue;
        if (!LiesOnNamedFace(id)) {
            copyTo(id, first, second);
            continue;
        }
        // An empty name means that the piece has nothing of the old face. A face on the second
        // piece alone moves the treatment, one on both copies it, and one on the first alone
        // leaves it in place. With neither it stays as it was.
        const std::string here = before.NameOn(first, surface.face), there = before.NameOn(second, surface.face);
        int other = 0;
        if (!there.empty() && here.empty()) {
            Redirect(id, first, second);
            other = id;
        } else if (!there.empty()) {
            other = copyTo(id, first, second);
        }
        // A face can have another name on a piece than it had on the whole, so the old name is
        // replaced even where the treatment didn't move.
        if (!here.empty()) edit<db_surface_s>(id, [&](db_surface_s& one) { one.face = here; });
        if (other) edit<db_surface_s>(other, [&](db_surface_s& one) { one.face = there; });
    }
}

Vector_c flattened(const geoTransformation_t& plane, const Vector_c& global) {
    const Vector_c p = geometry::TransformPoint(plane.toLocal, global);
    return {p.x, p.y, 0};
}
std::vector<Vector_c> flattened(const geoTransformation_t& plane, const std::vector<db_corner_s>& corners) {
    std::vector<Vector_c> points;
    for (const db_corner_s& one : corners) points.push_back(flattened(plane, one.p));
    return points;
}

void shareChamfer(const db_chamfer_s& chamfer, int second, const geoTransformation_t& plane,
                  const std::array<std::vector<Vector_c>, 2>& contours) {
    const Vector_c start = flattened(plane, chamfer.start), way = flattened(plane, chamfer.end) - start;
    // Compares how far a point of the chamfer lies outside each piece; inside counts as 0. Equal
    // distances leave it to the first piece.
    const auto isOnSecond = [&](double share) {
        return distanceOutside(contours[1], start + way * share) < distanceOutside(contours[0], start + way * share);
    };
    const auto isCorner = [&](const Vector_c& p) {  // of the first piece
        return std::ranges::any_of(contours[0], [&](const Vector_c& q) { return Distance(p, q) < PointTolerance; });
    };
    // Searches for the end of the joint on the chamfered edge: a corner that both pieces have and
    // that lies within 1 of the chamfer's line.
    for (const Vector_c& p : contours[1]) {
        // The position of the corner as a share of the chamfer: 400 along one of 1000 gives 0.4.
        // The lower bound on the divisor keeps a chamfer without length from dividing by 0.
        const double share = Dot(p - start, way) / std::max(Dot(way, way), 1e-12);
        // A joint at the very ends of the chamfer doesn't divide it. It then goes whole to one
        // piece, by its middle.
        if (share < 0.001 || share > 0.999 || Distance(p, start + way * share) > 1 || !isCorner(p)) continue;
        // Half the share is the middle of the stretch before the joint, which tells on which piece
        // the chamfer begins.
        return divideChamfer(chamfer, chamfer.start + (chamfer.end - chamfer.start) * share, second, isOnSecond(share / 2));
    }
    if (isOnSecond(0.5)) Redirect(chamfer.id, chamfer.part, second);
}

// Each thing on a plate goes to the piece where it lies.
void shareUsers(int first, int second, const geoTransformation_t& plane, const std::array<std::vector<Vector_c>, 2>& contours) {
    const auto isOnSecond = [&](const Vector_c& p) { return distanceOutside(contours[1], p) < distanceOutside(contours[0], p); };
    // Of a partner that leans against the plate only the foot counts, as its box can cover far
    // more of the plate than it touches. Without a foot its points are spread over its box.
    const auto placesOf = [&](int id, bool isPartner) {
        const std::optional<Vector_c> foot = isPartner ? footIn(plane, id) : std::nullopt;
        return foot ? std::vector{*foot} : spread(id, plane);
    };
    SharePartners(first, second, [&](int partner) {
        const std::vector<Vector_c> points = placesOf(partner, true);
        // More than half of the points must lie on the second piece. A tie, or no points at all,
        // leaves the partner with the first.
        return 2 * std::ranges::count_if(points, isOnSecond) > std::ssize(points);
    });
    for (const int user : db().Referrers(first)) {
        if (!liesOn(user, first)) continue;
        const store::Object_s* row = find(user);
        if (read<db_cut_s>(user)) {  // a plane, which cuts whatever it meets
            // A plane that misses a piece does nothing there, so it is copied without asking where
            // it lies.
            copyTo(user, first, second);
            continue;
        }
        if (row->type == DB_TEMPERATURE_LOAD) {  // both are as warm, wherever it was picked
            // The copy must also be named by whatever lists the original load, or it would be left
            // out wherever loads are gathered through such lists.
            listToo(user, copyTo(user, first, second));
            continue;
        }
        if (const db_chamfer_s* chamfer = read<db_chamfer_s>(user)) {
            shareChamfer(*chamfer, second, plane, contours);
            continue;
        }
        const bool joins = row->type == DB_WELDING || IsComponentType(row->type);
        // If there are several partners the last one found decides. A weld or connection without
        // another partner is placed by its own extents.
        int other = user;  // of a weld or connection it is the partner that shows where it is
        for (const int partner : joins ? Model_i::Get()->GetConnection(user).parts : Ids_t())
            if (partner != first) other = partner;
        const std::vector<Vector_c> points = placesOf(other, other != user);
        const auto onSecond = std::ranges::count_if(points, isOnSecond);
        if (!onSecond) continue;
        const bool isWhole = onSecond == std::ssize(points);
        // Welds, connections and bars can't be copied or hold both pieces here, so they move when
        // more than half lies on the second piece. Other things move only if they lie there as a
        // whole, and are shared by the branches below if they reach over the joint.
        if (isWhole || joins || row->type == DB_REBAR) {
            if (isWhole || 2 * onSecond > std::ssize(points)) Redirect(user, first, second);
        } else if (const db_bolt_s* group = read<db_bolt_s>(user)) {
            db_bolt_s bolts = *group;
            // A bolt group over the joint holds both pieces from now on. Its first piece is in the
            // list already, and a second entry for the same part is kept out.
            addOnce(bolts.parts, second);
            Update(bolts);
        } else if (shapes(user, first)) {
            copyTo(user, first, second);
        } else if (read<db_load_s>(user)) {
            edit<db_load_s>(user, [](db_load_s& load) { load.part = 0; });  // it finds both where they lie
        }
    }
}

db_corner_s corner(const Vector_c& p) {
    db_corner_s made;
    made.p = p;
    return made;
}

bool isArcPoint(const db_corner_s& corner) { return corner.chamfer == geometry::CornerArcPoint; }

// Each arc as many arc points, close enough for a line to meet it between two of them.
std::vector<db_corner_s> withFineArcs(const std::vector<db_corner_s>& outline) {
    std::vector<geometry::Corner_s> given;
    // Only arc points are handed over with their chamfer. Other corners go in with 0, so they stay
    // single points and keep their own chamfer for later.
    for (const db_corner_s& one : outline) given.push_back({one.p, isArcPoint(one) ? one.chamfer : 0, 0, 0});
    std::vector<db_corner_s> fine;
    for (const geometry::ChamferedPoint_s& point : geometry::ApplyChamfers(given, true, 0.05, 64)) {
        const bool isGiven = Distance(point.p, outline[point.corner].p) < 1e-6;
        // Where a point matches a given corner the whole corner is taken over, with its chamfer.
        // withPlainArcs later recognises such corners by their exact position, so they mustn't be
        // recalculated.
        fine.push_back(isGiven ? outline[point.corner] : corner(point.p));
        if (!isGiven) fine.back().chamfer = geometry::CornerArcPoint;
    }
    return fine;
}

// Of the arc points that follow each other only those that the outline had, or else the middle one: it makes the same arc.
std::vector<db_corner_s> withPlainArcs(std::vector<db_corner_s> fine, const std::vector<db_corner_s>& outline) {
    // Starts the outline at a corner that is no arc point, as otherwise a run of arc points could
    // begin at the end of the list and go on at its start, and would be taken for two arcs. An
    // outline of nothing but arc points stays as it is.
    std::ranges::rotate(fine, std::ranges::find_if_not(fine, isArcPoint));
    std::vector<db_corner_s> plain;
    for (size_t i = 0; i < fine.size(); ++i) {
        if (!isArcPoint(fine[i])) {
            plain.push_back(fine[i]);
            continue;
        }
        const size_t from = i, before = plain.size();
        for (; i < fine.size() && isArcPoint(fine[i]); ++i)
            if (std::ranges::any_of(outline, [&](const db_corner_s& one) { return one.p == fine[i].p; })) plain.push_back(fine[i]);
        // A run cut off by the joint may contain none of the original points. Three points fix an
        // arc, so the middle of the run is enough: for entries 4 to 8 `i` is 9, and (4 + 9) / 2
        // gives 6.
        if (plain.size() == before) plain.push_back(fine[(from + i) / 2]);
        // The inner loop stops one behind the run, and the outer loop steps on once more.
        --i;
    }
    return plain;
}

// A line across an outline makes two of it. False: it doesn't cross it twice.
bool divideOutline(const std::vector<db_corner_s>& given, const geoTransformation_t& plane, const std::vector<Vector_c>& points,
                   std::vector<db_corner_s>& first, std::vector<db_corner_s>& second) {
    // divide works with straight edges only, so an outline with arcs is first made finer and the
    // pieces are simplified again at the end.
    const bool hasArcs = std::ranges::any_of(given, isArcPoint);
    const std::vector<db_corner_s> outline = hasArcs ? withFineArcs(given) : given;
    const std::vector<Vector_c> contour = flattened(plane, outline);
    std::vector<Vector_c> line, inside;
    for (const Vector_c& p : points) line.push_back(flattened(plane, geometry::ToGlobal(p)));
    size_t in = 0, out = 0;
    if (!divide(contour, line, inside, in, out)) return false;
    // `in` and `out` are edges, each named by the corner at which it begins. If the line comes in
    // and goes out through the same edge, one piece keeps all corners and the other consists of
    // the joint alone.
    const bool isOneEdge = in == out;  // a piece is taken out of it
    // The first piece then ends its corners at the start of that edge and must go on with the
    // crossing nearer to it. Taken the other way round its outline would cross itself.
    const bool isBackwards = isOneEdge && Distance(inside.front(), contour[in]) > Distance(inside.back(), contour[in]);

    // One piece keeps the corners behind the way out, the other those behind the way in.
    const auto piece = [&](size_t from, size_t to, bool backwards, bool hasCorners) {
        std::vector<db_corner_s> corners;
        // Goes round the outline from the corner behind `from` up to and including `to`. In a
        // square entered through edge 0 and left through edge 2 the first piece gets corners 3 and
        // 0 and the second 1 and 2, each followed by the joint.
        for (size_t i = from; hasCorners;) {
            i = (i + 1) % outline.size();
            corners.push_back(outline[i]);
            if (i == to) break;
        }
        std::vector<Vector_c> joint = inside;
        if (backwards) std::ranges::reverse(joint);
        for (const Vector_c& p : joint) corners.push_back(corner(geometry::TransformPoint(plane.toGlobal, p)));
        std::vector<db_corner_s> clean;
        // A line through a corner yields that corner twice, once from the outline and once from
        // the joint. Such repeats are dropped here, and in the next step also across the closing
        // edge.
        for (const db_corner_s& one : corners)
            if (clean.empty() || Distance(clean.back().p, one.p) > PointTolerance) clean.push_back(one);
        if (clean.size() > 1 && Distance(clean.front().p, clean.back().p) <= PointTolerance) clean.pop_back();
        return clean;
    };
    first = piece(out, in, isBackwards, true);
    // The second piece walks the joint the opposite way, so both outlines keep the turning
    // direction of the original.
    second = piece(in, out, !isBackwards, !isOneEdge);
    if (hasArcs)
        for (std::vector<db_corner_s>* half : {&first, &second}) *half = withPlainArcs(*half, given);
    // Fewer than three corners left enclose nothing, which callers treat like a line that doesn't
    // cross. The stored records haven't been touched by then.
    return first.size() > 2 && second.size() > 2;
}

int splitSurface(const db_surface_s& surface, const std::vector<Vector_c>& points) {
    const std::vector<db_corner_s>& outline = surface.contour;
    Vector_c normal;
    // Adds up the triangles seen from the first corner. Their sum points along the normal even for
    // an outline with recesses, where a single triangle could point the other way.
    for (size_t i = 2; i < outline.size(); ++i) normal += Cross(outline[i - 1].p - outline[0].p, outline[i].p - outline[0].p);
    // Returns before the next line reads the second corner, which such a surface may not have.
    if (Length(normal) < PointTolerance) return 0;  // of a whole face or part
    const Vector_c x = Normalised(outline[1].p - outline[0].p);
    db_surface_s first = surface, second = surface;
    if (!divideOutline(outline, geometry::CoordinateSystem(outline[0].p, x, Cross(Normalised(normal), x)), points, first.contour,
                       second.contour))
        return 0;
    ChangeBracket bracket;
    second.id = 0;
    const int made = Insert(second);
    IsPieceOf(made, first.id);
    Update(first);
    return made;
}

// The way back: the profile of which two parts that follow each other are pieces; empty: there is none.
std::string joinedProfile(const db_part_s& one, const PartAxes_s& first, const db_part_s& other, const PartAxes_s& second) {
    const Vector_c way = first.b - first.a;
    // Pieces of one profile run the same way; parts that face each other are never taken for such
    // pieces.
    if (Dot(way, second.b - second.a) < 0) return {};
    const bool isBehind = Dot(way, second.a - first.a) > 0;  // the other one
    const double lengths[] = {Distance(first.frame.start, first.frame.end), Distance(second.frame.start, second.frame.end)};
    // The profiles are passed in the order along the axis with the share of the one that comes
    // first. For 3000 and 1000 with the second behind it is 3000 / 4000 = 0.75; with the second in
    // front it is 0.25.
    return JoinProfiles((isBehind ? one : other).profile, (isBehind ? other : one).profile, lengths[!isBehind] / (lengths[0] + lengths[1]));
}

// Which part of its body lies before the joint? `before` and `behind` it: the lengths of its axis.
double shareAt(const db_part_s& part, double before, double behind) {
    // The body can begin and end beyond its axis, and a profile that changes does so over the
    // body. For 3000 before and 2000 behind the joint, with offsets of -100 at the start and 100
    // at the end, the share is 3100 / 5200, about 0.6.
    const double start = part.place.d1[0], end = part.contour.size() > 1 ? 0 : part.place.d2[0];  // a bent one ends at its last corner
    return std::clamp((before - start) / std::max(before + behind + end - start, PointTolerance), 0.0, 1.0);
}

// What changes along a part goes on doing so in its two pieces.
void shareAlong(const db_part_s& part, double share, db_part_s& first, db_part_s& second) {
    const db_place_s& place = part.place;
    const bool isBent = part.contour.size() > 1;  // it keeps the offsets of its start
    // Offsets that differ at the two ends change evenly between them: 0 and 40 give 10 at a share
    // of 0.25. Both pieces get this value at the joint, or they would show a step there.
    const auto atJoint = [&](double start, double end) { return isBent ? start : std::lerp(start, end, share); };
    // Lengthwise the offset at the joint is 0, so the pieces meet without a gap or an overlap.
    const std::array joint{0.0, atJoint(place.d1[1], place.d2[1]), atJoint(place.d1[2], place.d2[2])};
    first.place.d2 = second.place.d1 = joint;
    if (isBent) second.place.d2 = joint;
    first.warping2 = second.warping1 = std::lerp(part.warping1, part.warping2, share);
    first.shortening = part.shortening * share;
    second.shortening = part.shortening - first.shortening;
    // The rise of a flat arc grows with the square of its length. A part with 16, split at a share
    // of 0.75, gives pieces with 9 and 1. joinAlong reverses this with square roots, so the two
    // formulas must change together.
    first.cambering = part.cambering * share * share;  // of the same arc
    second.cambering = part.cambering * (1 - share) * (1 - share);
}

// Two straight parts of one line become the first one, which reaches from `start` to `end` of these two: it has at each end what the part
// had that ends there.
struct OuterEnd_s {
    const db_part_s* part;
    const PartAxes_s* axes;
    bool isStart;  // of its part
};
void joinAlong(db_part_s& whole, const db_part_s& other, const OuterEnd_s& start, const OuterEnd_s& end) {
    const db_part_s own = whole;
    // The offsets are cleared so that PlacePart gives the plain axis between the new end points,
    // which the caller must have moved already. The new offsets are then measured against that
    // axis.
    whole.place.d1 = whole.place.d2 = {};
    PartAxes_s axes;
    if (!PlacePart(whole, axes)) return;
    const solids::PartFrame_s plain = solids::PlacePart(axes.a, axes.b, whole.up, {}, 0, 0);
    const auto offsets = [&](const OuterEnd_s& outer, const Vector_c& from) {
        // The distance from the plain end to where the body really ended, taken apart into the
        // directions of the part without offsets.
        const Vector_c by = (outer.isStart ? outer.axes->frame.start : outer.axes->frame.end) - from;
        std::array offset{Dot(by, plain.x), Dot(by, plain.y), Dot(by, plain.z)};
        // Removes noise of the calculation, so that offsets that should be equal or 0 compare as
        // such.
        for (double& value : offset) value = std::round(value * 1e6) / 1e6;
        // With an own offset of 10 at both ends and 10.6 measured at the far one, the 0.6 is
        // within InLine and 10 is kept. Own offsets that differ between the ends are not evened
        // out.
        for (const int i : {1, 2})  // a small step between the parts doesn't tilt the whole
            if (own.place.d1[i] == own.place.d2[i] && std::abs(offset[i] - own.place.d1[i]) <= InLine) offset[i] = own.place.d1[i];
        return offset;
    };
    whole.place.d1 = offsets(start, axes.frame.start);
    whole.place.d2 = offsets(end, axes.frame.end);
    const auto warping = [](const OuterEnd_s& outer, bool atStart) {
        const double value = outer.isStart ? outer.part->warping1 : outer.part->warping2;
        // The warping at the end of a part that is turned round changes its sign, as it is then
        // seen from the other side.
        return outer.isStart == atStart ? value : -value;  // the part runs the other way
    };
    whole.warping1 = warping(start, true);
    whole.warping2 = warping(end, false);
    // One part covers the whole length and the other lies within it, so there is nothing to add
    // up.
    if (start.part == end.part) {
        whole.shortening = start.part->shortening;
        whole.cambering = start.part->cambering;
        return;
    }
    whole.shortening = own.shortening + other.shortening;
    // Keeps the sign, since a part can be cambered either way. Rises of 9 and 1 have the roots 3
    // and 1, whose sum squared is 16.
    const auto root = [](double rise) { return std::copysign(std::sqrt(std::abs(rise)), rise); };
    const double rise = root(own.cambering) + root(other.cambering);  // both on one arc
    whole.cambering = std::round(rise * std::abs(rise) * 1e6) / 1e6;
}

void joinTreatments(int part, const std::array<const TreatedFaces_c*, 2>& before, const Ids_t& ofSecond) {
    Ids_t kept;
    for (const int id : db().Referrers(part, DB_SURFACING)) {
        if (!hasNoPlace(id)) continue;
        if (LiesOnNamedFace(id)) {
            // The index is 1 for treatments that came from the second part and 0 for the others,
            // which picks the faces by which their stored names are to be read.
            const std::string face = before[has(ofSecond, id)]->NameOn(part, read<db_surface_s>(id)->face);
            if (face.empty()) {  // it was in the joint
                Erase(id);
                continue;
            }
            edit<db_surface_s>(id, [&](db_surface_s& one) { one.face = face; });
        }
        const auto isSame = [&](int other) { return store::SameBody(*find(other)->record, *find(id)->record); };
        // A treatment that a split copied to both pieces would now lie on the part twice; the
        // first is kept and others with the same content go. The faces have been renamed by then,
        // so equal names mean equal faces.
        std::ranges::any_of(kept, isSame) ? void(Erase(id)) : kept.push_back(id);
    }
}

void joinChamfers(int part) {  // those that meet on one edge
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return Distance(p, q) < InLine; };
    for (const int id : db().Referrers(part, DB_CHAMFER))
        for (const int next : db().Referrers(part, DB_CHAMFER)) {
            // Read again on each round, because an earlier round may have erased either of them or
            // lengthened the first.
            const db_chamfer_s *one = read<db_chamfer_s>(id), *other = read<db_chamfer_s>(next);
            if (!one || !other || id == next || one->kind != other->kind || one->x != other->x || one->y != other->y) continue;
            const bool isBehind = isNear(one->end, other->start), isBefore = isNear(other->end, one->start);
            // Meeting at neither end or at both is no continuation. The directions must also agree
            // within about 0.8 degrees, so two chamfers that meet at a corner of the part stay
            // apart.
            if (isBehind == isBefore || Dot(Normalised(one->end - one->start), Normalised(other->end - other->start)) < 0.9999) continue;
            db_chamfer_s whole = isBehind ? *one : *other;
            const db_chamfer_s tail = isBehind ? *other : *one;
            // The result keeps the identifier of the outer loop even if the other one comes first,
            // so that it can take up a further chamfer in the following rounds.
            whole.id = id;
            whole.end = tail.end;
            whole.offset[1] = tail.offset[1];
            whole.bevel[1] = tail.bevel[1];
            whole.endType2 = tail.endType2;
            Update(whole);
            Erase(next);
        }
}

// A load on both pieces. A temperature is that of each; others are attached to none from now on, and reach as far as the part lies.
void shareLoad(const db_load_s& given, int second, double share, const Axis_c& axis) {
    db_load_s load = given;
    if (load.type == DB_TEMPERATURE_LOAD) {
        db_load_s other = load;
        other.part = second;
        // The first three temperatures hold for both pieces unchanged. The fourth belongs to the
        // length and is divided: 10 at a share of 0.3 becomes 3 and 7.
        load.temperatures[3] *= share;
        other.temperatures[3] *= 1 - share;  // the elongation of the whole
        listToo(load.id, insertLike(load.id, other));
    } else {
        load.part = 0;
        // Without a part the load finds its parts by its reach, which is widened in each direction
        // to the distance between its points and the axis. An existing larger reach is kept.
        for (const Vector_c& p : load.points) {
            const Vector_c away = axis.Nearest(p).on - p;
            load.reach = {std::max(load.reach[0], std::abs(away.x)), std::max(load.reach[1], std::abs(away.y)),
                          std::max(load.reach[2], std::abs(away.z))};
        }
    }
    db().Update(load);
}

// The way back: two parts that become one are as warm as each of them was. False: it is no temperature that the other part has, too.
bool joinTemperature(int id, int part, std::set<int>& joined) {  // `joined`: those that have met theirs
    const db_load_s* load = read<db_load_s>(id);
    for (const int other : load ? db().Referrers(part, DB_TEMPERATURE_LOAD) : Ids_t()) {
        db_load_s whole = *read<db_load_s>(other);
        // Puts the elongation of both loads on the same value for the comparison, as it may differ
        // between the pieces, and keeps the old one to add them up afterwards. A record that isn't
        // there gives an empty list and false.
        const double elongation = std::exchange(whole.temperatures[3], load->temperatures[3]);
        if (load->type != whole.type || load->loadGroup != whole.loadGroup || load->temperatures != whole.temperatures) continue;
        // Each load of the first part takes up at most one of the second, so two equal loads on
        // the second part need two counterparts.
        if (!joined.insert(other).second) continue;
        whole.temperatures[3] += elongation;
        db().Update(whole);
        return Erase(id);
    }
    return false;
}

// Two pieces, and what lies on them is shared.
void shareRest(int id, int made, const TreatedFaces_c& before) {
    shareTreatments(id, made, before);
    // Runs after the users have been shared, since it asks which piece each connection joins now,
    // and in both directions, since a connection may have gone to either.
    keepCuts(id, made);
    keepCuts(made, id);
    listToo(id, made);
    const int component = find(made)->father;
    // Only for a part that a component made, and not while that component is running or an edit
    // context is open.
    if (IsComponentType(typeOf(component)) && !IsRunning(component) && !Model_i::Get()->GetEditContext()) MarkPieces(id, made);
    analysisCallbacks().AnalysisOp06(id, made);
    KeepBars(id);
}

int split(int id, const Vector_c& at) {
    const db_part_s* stored = read<db_part_s>(id);
    if (!isDivisible(stored) || productmodel::RefuseLocked(id)) return 0;
    // A copy of the state before the split. The store changes from here on, and the shares and
    // offsets of the whole are still needed.
    const db_part_s part = *stored;
    const Vector_c point = geometry::ToGlobal(at);

    const Axis_c axis(part);
    const auto [leg, where, joint] = axis.Nearest(point);
    // Nearest clamps to the ends, so a point beyond the part ends up here as well and nothing is
    // split.
    if (Distance(where, axis.points.front()) < PointTolerance || Distance(where, axis.points.back()) < PointTolerance) return 0;

    ChangeBracket bracket;
    // Taken before the first change, as NoteDivision below is told what the whole was like.
    const PartThen_s whole = *PartNow(id);
    db_part_s first = part, second = part;
    const Vector_c end = axis.points.back();
    const double share = shareAt(part, joint, axis.Length() - joint);
    std::string rest = part.profile;
    // The profile is divided before anything is stored, so a profile that can't be divided leaves
    // the model as it was.
    if (!DivideProfile(part.profile, share, first.profile, rest)) return 0;
    shareAlong(part, share, first, second);
    GiveProfile(second, rest);
    // The second piece must not share the end points of the first, one of which is moved below.
    second.start = second.end = 0;
    const TreatedFaces_c faces(id);
    if (part.contour.size() > 1) {
        // With four corners and the joint on leg 1 the first piece gets corners 0 and 1 and the
        // joint, and the second the joint and corners 2 and 3. A joint on a corner is not added
        // again beside it.
        first.contour.resize(leg + 1);
        if (Distance(first.contour.back().p, where) > PointTolerance) first.contour.push_back(corner(where));
        second.contour.erase(second.contour.begin(), second.contour.begin() + leg + 1);
        if (Distance(second.contour.front().p, where) > PointTolerance) second.contour.insert(second.contour.begin(), corner(where));
        for (db_part_s* piece : {&first, &second})
            if (piece->contour.size() == 2) {
                // Two corners are just a straight line, which is described by the end points
                // alone. The last digit of the kind is set to 0 to go with it.
                piece->contour.clear();
                piece->kind = piece->kind / 10 * 10;  // a straight one
            }
    }
    const int made = InsertPart(second, where, end);
    if (!made) return 0;
    IsPieceOf(made, id);
    NoteDivision(made, whole, {point});
    // A piece without a contour gets its length from its end points, so the old end moves to the
    // joint. One with a contour has been shortened by its corners already.
    if (first.contour.empty()) {
        db_point_s moved = *read<db_point_s>(part.end);
        moved.p = where;
        db().Update(moved);
    }
    Update(first);

    PartAxes_s axes;  // with offsets of its ends the part itself runs askew to its axis
    const bool isAskew = part.contour.empty() && part.radius == 0 && PlacePart(first, axes);
    // Chamfers and bars are divided square to the body, not to the line between the end points;
    // with different offsets at the ends the two directions differ.
    const Vector_c cutAt = isAskew ? axes.frame.end : where,
                   cutAcross = isAskew ? Normalised(axes.frame.end - axes.frame.start) : axis.Along(leg);

    // Gives the extent relative to the joint: below 0 is the first piece, above 0 the second. With
    // the joint at 3000 a brace whose foot is at 4200 gives 1200 for both.
    const auto reach = [&](int other, bool isPartner, double& low, double& high) {  // from the joint
        const std::optional<double> foot = isPartner ? axis.Foot(other) : std::nullopt;
        // A foot right at the joint doesn't tell the side, so the extent of the whole partner
        // decides instead.
        if (foot && std::abs(*foot - joint) > InLine)
            low = high = *foot;
        else if (!axis.Reach(other, low, high))
            return false;
        low -= joint;
        high -= joint;
        return true;
    };
    SharePartners(id, made, [&](int partner) {
        double low = 0, high = 0;
        // The sum is twice the middle of the extent, so the partner goes to the piece on which its
        // middle lies.
        return reach(partner, true, low, high) && low + high > 0;
    });

    // Everything on the part goes to the piece where it lies; what reaches over the joint belongs to both.
    Ids_t bars;
    for (const int user : db().Referrers(id)) {
        if (!liesOn(user, id)) continue;
        const store::Object_s* row = find(user);
        // Both pieces have their final length by now. A plane through both, such as one along the
        // part, is needed by each, while one at an end is placed like other objects.
        if (row->type == DB_CUT && runsThrough(*read<db_cut_s>(user), id) && runsThrough(*read<db_cut_s>(user), made)) {
            copyTo(user, id, made);
            continue;
        }
        int other = user;  // of a weld or connection it is the partner that shows where it is
        const Connection_s connection = Model_i::Get()->GetConnection(user);
        if (row->type == DB_WELDING || IsComponentType(row->type))
            for (const int partner : connection.parts)
                if (partner != id) other = partner;
        double low = 0, high = 0;
        // What can't be located stays with the first piece, as does what ends before the joint.
        if (!reach(other, other != user, low, high)) continue;
        if (high <= PointTolerance) continue;
        if (low >= -PointTolerance || row->type == DB_WELDING || IsComponentType(row->type)) {
            // Things wholly behind the joint have a middle above 0 and move. Welds and connections
            // also come here when they reach over it, and then go by their middle.
            if (low + high > 0) Redirect(user, id, made);
        } else if (const db_chamfer_s* chamfer = read<db_chamfer_s>(user)) {
            const Vector_c way = chamfer->end - chamfer->start;
            // Signed distances of the chamfer's ends from the cutting plane. With -300 and 700 the
            // joint is at a share of -300 / -1000 = 0.3, and the chamfer starts on the first
            // piece.
            const double from = Dot(chamfer->start - cutAt, cutAcross), to = Dot(chamfer->end - cutAt, cutAcross);
            divideChamfer(*chamfer, chamfer->start + way * (from / (from - to)), made, from > 0);
        } else if (row->type == DB_REBAR) {
            // Bars over the joint are only gathered here and then divided together by ShareBars,
            // once the loop is through.
            bars.push_back(user);
        } else if (db_bolt_s bolt; const db_bolt_s* group = read<db_bolt_s>(user)) {
            bolt = *group;
            addOnce(bolt.parts, made);
            Update(bolt);
        } else if (shapes(user, id)) {
            copyTo(user, id, made);
        } else if (const db_load_s* load = read<db_load_s>(user)) {
            shareLoad(*load, made, share, axis);
        }
    }
    ShareBars(bars, id, made, cutAt, cutAcross);
    shareRest(id, made, faces);
    return made;
}

int twinOf(int id) {
    const db_part_s* part = read<db_part_s>(id);
    const db_part_s* other = part ? read<db_part_s>(part->twin) : nullptr;
    // The two must name each other. A reference from one side only, or to a part that is gone,
    // counts as no twin.
    return other && other->twin == id ? other->id : 0;
}

void pair(int one, int other) {
    edit<db_part_s>(one, [&](db_part_s& part) { part.twin = other; });
    edit<db_part_s>(other, [&](db_part_s& part) { part.twin = one; });
}

// An end of a construction line, or the point that tells how wide a circle is. The centre takes all of the circle along.
bool moveEnd(db_construction_s line, size_t end, const Vector_c& by) {
    auto& p = line.p;
    if (end > 1) return false;
    if (line.type != DB_CIRCLE) {
        p[end] += by;
    } else if (end == 0) {
        // Moving the centre shifts the other points by the same amount, so size and plane of the
        // circle stay.
        for (Vector_c& each : p) each += by;
    } else {
        // `axis` is square to the circle and `beside` lies in its plane, square to the new radius.
        // With the centre at the origin, points at (1000, 0, 0) and (0, 1000, 0) and a move of 500
        // in x, the third point becomes (0, 1500, 0).
        const Vector_c before = p[1] - p[0], axis = Cross(before, p[2] - p[0]), now = before + by, beside = Cross(axis, now);
        p[1] += by;
        // If the new radius runs along the old axis there is no such direction, and the old radius
        // serves instead, which is square to it.
        p[2] = p[0] + Normalised(Length(beside) > 1e-6 * Length(axis) ? beside : before) * Length(now);  // also on the circle
    }
    if (Distance(p[0], p[1]) < PointTolerance) return false;
    const std::unordered_set<int> moving = TakeLeftBehind();  // by themselves: neither this line nor the next one drags them
    const Ids_t ids(moving.begin(), moving.end());
    // Put back for the update of this line, and again after it for that of the next line in the
    // same movement.
    LeaveBehind(ids);
    const bool isMoved = Update(line);
    LeaveBehind(ids);
    return isMoved;
}

// A pour break that was made by a line through the concrete: an end of that line takes the edge below it along, so that it stays a plane.
bool moveEnd(db_pour_break_s between, size_t end, const Vector_c& by) {
    std::vector<Vector_c>& p = between.vertices;
    if (end > 1 || p.size() != 4) return false;
    // Corners 0 and 3 form one upright edge and 1 and 2 the other, so 3 - end is the corner below.
    const size_t below = 3 - end;
    // Takes the share along the edge out of the movement: with a vertical edge a move of (100, 0,
    // 50) becomes (100, 0, 0), and the break keeps its depth.
    const Vector_c depth = Normalised(p[below] - p[end]), shift = by - depth * Dot(by, depth);
    p[end] += shift;
    p[below] += shift;
    return Distance(p[0], p[1]) >= PointTolerance && Update(between);
}

Vector_c wayOf(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return pointAt(part->end) - pointAt(part->start);
}

}  // namespace

bool ObjectChanges_i::DeleteObject(int id) { return find(id) && !productmodel::RefuseLocked(id) && EraseUnlessHeld(id); }

bool ObjectChanges_i::DeleteObjects(const Ids_t& ids) {
    ChangeBracket bracket;
    Ids_t order = ids;
    // DeletionOrder decides which of two objects goes first; those it doesn't rank keep the order
    // in which they were given.
    std::ranges::stable_sort(order, [](int a, int b) { return Model_i::Get()->DeletionOrder(a, b) > 0; });
    bool all = true;
    // A refusal doesn't stop the rest. The result is false if one of the objects was refused,
    // though others may be deleted by then.
    for (const int id : order) all &= !find(id) || DeleteObject(id);  // gone with another one
    return all;
}

bool ObjectChanges_i::CanMoveSubObject(int selectType) {
    // Only the remainder by 100 is compared, so whatever is added in whole hundreds makes no
    // difference.
    switch (selectType % 100) {
        case SEL_PART:
        case SEL_LINE:
        case SEL_POUR_BREAK:
        case SEL_ADDED_PART:
        case SEL_CUT:
        case SEL_BOLT:
        case SEL_REBAR:
        case SEL_LOAD:
        case SEL_SURFACE: return true;
        default: return false;
    }
}

bool ObjectChanges_i::MoveSubObject(int id, int sub, int, const Vector_c& local) {
    const store::Object_s* row = find(id);
    if (!row || sub < 1 || productmodel::RefuseLocked(id) || RefuseReshaping(id)) return false;
    // Only the direction is transformed; the origin of the current system must not enter a
    // movement.
    const Vector_c by = geometry::DirectionToGlobal(local);
    const size_t n = size_t(sub) - 1;
    ChangeBracket bracket;
    // The record comes as a copy and `points` returns pointers into it, so nothing is stored if
    // the number is too high. Update then writes the copy as a whole.
    const auto moveOne = [&](auto record, auto&& points) {
        auto places = points(record);
        if (n >= places.size()) return false;
        *places[n] += by;
        return Update(record);
    };
    const auto corners = [](std::vector<db_corner_s>& contour) {
        std::vector<Vector_c*> places;
        for (db_corner_s& one : contour) places.push_back(&one.p);
        return places;
    };
    if (const db_part_s* part = read<db_part_s>(id)) {
        if (part->contour.size() > 1) return moveOne(*part, [&](db_part_s& p) { return corners(p.contour); });
        // 1 is the start and 2 the end. Other numbers read object 0, which gives no point, and the
        // move is refused.
        const db_point_s *end = read<db_point_s>(sub == 1   ? part->start
                                                 : sub == 2 ? part->end
                                                            : 0),
                         *other = read<db_point_s>(sub == 1 ? part->end : part->start);
        if (!end || !other || Distance(end->p + by, other->p) < PointTolerance) return false;
        db_point_s moved = *end;
        moved.p += by;
        return Update(moved);
    }
    if (const db_surface_s* surface = read<db_surface_s>(id)) return moveOne(*surface, [&](db_surface_s& s) { return corners(s.contour); });
    if (const db_rebar_s* rebar = read<db_rebar_s>(id))
        return moveOne(*rebar, [](db_rebar_s& r) {
            std::vector<Vector_c*> places;
            // The points are numbered through all polygons: if the first has three, number 5 is
            // the second point of the second polygon.
            for (db_polygon_s& polygon : r.polygons)
                for (Vector_c& p : polygon.points) places.push_back(&p);
            return places;
        });
    if (const db_load_s* load = read<db_load_s>(id)) {
        db_load_s moved = *load;
        if (n >= moved.points.size()) return false;
        const Vector_c to = moved.points[n] + by;
        // The old place of the point is compared, too, so a movement shorter than the tolerance is
        // refused like one onto another point.
        if (std::ranges::any_of(moved.points, [&](const Vector_c& p) { return Distance(p, to) < PointTolerance; })) return false;
        moved.points[n] = to;
        return Update(moved);
    }
    if (const db_construction_s* line = read<db_construction_s>(id)) return moveEnd(*line, n, by);
    if (const db_pour_break_s* between = read<db_pour_break_s>(id)) return moveEnd(*between, n, by);
    if (const db_bolt_s* bolt = read<db_bolt_s>(id)) {  // behind the bolts: the points of the group
        if (n < bolt->positions.size()) return Model_i::Get()->MoveBolt(id, sub, local);
        // With four bolts the numbers 1 to 4 are bolts, 5 is the start point of the group and 6
        // its end. MoveBolt receives the movement as given, the end points the global one.
        const size_t end = n - bolt->positions.size();
        const db_point_s* point = end < 2 ? read<db_point_s>(end ? bolt->end : bolt->start) : nullptr;
        if (!point) return false;
        db_point_s moved = *point;
        moved.p += by;
        return Update(moved);
    }
    return false;
}

void ObjectChanges_i::RecordMoving(const Ids_t& ids) {
    TakeLeftBehind();  // of a movement that never came
    LeaveBehind(ids);
}

void ObjectChanges_i::UpdateDependant(int id) { db_touch_object_Interface(id); }

int ObjectChanges_i::CheckCombine(int a, int b) {
    // Combine and its check of the twins compare with 4 as a plain number, so IMPOSSIBLE must keep
    // its place in this list.
    enum { POSSIBLE, OTHER_PROFILE, GAP, OTHER_AXIS, IMPOSSIBLE };
    const db_part_s *one = read<db_part_s>(a), *other = read<db_part_s>(b);
    PartAxes_s first, second;
    if (a == b || !isDivisible(one) || !isDivisible(other) || isPolybeam(*one) || isPolybeam(*other) || one->radius != 0 ||
        other->radius != 0 || one->material != other->material || !PlacePart(*one, first) || !PlacePart(*other, second))
        return IMPOSSIBLE;
    const auto way = [](const PartAxes_s& axes) { return Normalised(axes.frame.end - axes.frame.start); };  // its ends may have offsets
    const Vector_c x = way(first), &y = first.frame.y;
    // The absolute values admit a second part that runs the other way or is turned by half a turn.
    // The limit of 0.9999 is about 0.8 degrees.
    if (std::abs(Dot(x, way(second))) < 0.9999 || std::abs(Dot(y, second.frame.y)) < 0.9999) return IMPOSSIBLE;
    if (Model_i::Get()->ConvertProfileName(one->profile) != Model_i::Get()->ConvertProfileName(other->profile) &&
        joinedProfile(*one, first, *other, second).empty())
        return OTHER_PROFILE;
    const Vector_c to = second.frame.start - first.frame.start, on = second.frame.end - first.frame.start;
    // Both ends of the second part are checked for their distance from the line of the first, so a
    // slight angle over a long part is noticed as well.
    if (std::max(Length(to - x * Dot(to, x)), Length(on - x * Dot(on, x))) > InLine) return OTHER_AXIS;
    const double length = Distance(first.frame.start, first.frame.end), near = std::min(Dot(to, x), Dot(on, x)),
                 far = std::max(Dot(to, x), Dot(on, x));
    // For a first part of 3000 a second one that begins at 3000.5 still touches, and one that
    // begins at 3002 leaves a gap. Parts that overlap are possible.
    return near > length + InLine || far < -InLine ? GAP : POSSIBLE;
}

int ObjectChanges_i::Combine(int a, int b) {
    // Only an impossible pair is refused. A gap, another profile or a shifted axis doesn't stop
    // the joining, so a caller who minds must ask CheckCombine first.
    if (CheckCombine(a, b) == 4 || productmodel::RefuseLocked(a) || productmodel::RefuseLocked(b)) return 0;
    const int twins[] = {twinOf(a), twinOf(b)};
    // The twins follow only if both parts have one and are not each other's. This is settled
    // before any change, so that a locked twin stops the whole operation.
    const bool areBothTwins = twins[0] && twins[1] && twins[0] != b && CheckCombine(twins[0], twins[1]) != 4;
    if (areBothTwins && std::ranges::any_of(twins, productmodel::RefuseLocked)) return 0;
    ChangeBracket bracket;
    JoinPartners(a, b);
    analysisCallbacks().AnalysisOp07(a, b);
    PartAxes_s first, second;
    // Copies, because the first record is rewritten and the second erased while both are still
    // needed.
    const db_part_s one = *read<db_part_s>(a), other = *read<db_part_s>(b);
    PlacePart(one, first);
    PlacePart(other, second);
    for (const int user : db().Referrers(b))  // what joined the two would now join a part with itself
        if (IsComponentType(typeOf(user))) {
            const Ids_t joined = Model_i::Get()->GetConnection(user).parts;
            if (has(joined, a) && std::ranges::all_of(joined, [&](int part) { return part == a || part == b; })) Erase(user);
        }
    // Read before the referrers of the second part move over, since afterwards nothing tells whose
    // face or bar something was.
    const TreatedFaces_c facesOfFirst(a), facesOfSecond(b);
    const Ids_t treatmentsOfSecond = db().Referrers(b, DB_SURFACING), barsOfSecond = db().Referrers(b, DB_REBAR);
    const Vector_c on = first.a, along = Normalised(first.b - first.a);
    const double length = Distance(first.a, first.b);
    // The ends of the second part as lengths along the first. If it runs the other way ends[0] is
    // the larger one; low and high cover both parts and a gap between them.
    const double ends[2] = {Dot(second.a - on, along), Dot(second.b - on, along)};
    const double low = std::min(0.0, std::min(ends[0], ends[1])), high = std::max(length, std::max(ends[0], ends[1]));

    // What ended the parts where they meet would now cut through the middle; what ends them at their other ends stays.
    const auto [near, far] = std::minmax(ends[0], ends[1]);
    // Compares the middles of the two parts without halving either side.
    const bool isBehind = near + far > length;  // the second one
    // Where each part meets the other and where it ends freely. For a first part of 3000 and a
    // second from 3000 to 5000 these are 3000 and 0 for the first, 3000 and 5000 for the second.
    const struct {
        int part;
        double joint, outer;
    } pieces[] = {{a, isBehind ? length : 0, isBehind ? 0 : length}, {b, isBehind ? near : far, isBehind ? far : near}};
    Ids_t connections;  // they would end the whole part where they ended a piece
    for (const auto& [part, joint, outer] : pieces)
        for (const int type : {DB_FITTING, DB_CUT})
            for (const int id : db().Referrers(part, type)) {
                const db_cut_s& cut = *read<db_cut_s>(id);
                const Vector_c normal = Normalised(Cross(cut.p[1] - cut.p[0], cut.p[2] - cut.p[0]));
                const double at = Dot(fittingPoint(cut, on, along) - on, along);
                // The normal is less than 60 degrees off the axis. Planes that run along the part
                // shape its whole length and stay.
                const bool endsPart = std::abs(Dot(normal, along)) > 0.5;  // others run along it
                if (!endsPart || std::abs(at - joint) >= std::abs(at - outer)) continue;
                const Ids_t ofPart = Model_i::Get()->GetComponents(part);
                // Goes up through nested components and notes those that belong to this part. The
                // father has to be read before the plane is erased.
                for (int by = find(id)->father; IsComponentType(typeOf(by)); by = find(by)->father)
                    if (has(ofPart, by)) addOnce(connections, by);
                Erase(id);
            }
    for (const int id : connections) {
        const store::Object_s* row = find(id);
        if (!row) continue;  // went with another one
        const std::shared_ptr<store::Record_s> copy = row->record->Clone();
        auto& left = dynamic_cast<db_component_fields_s&>(*copy);
        // The joined part is taken out of these connections. One whose main part it was, or that
        // holds nothing else, is erased; otherwise it is marked to run again without it.
        std::erase_if(left.secondaries, [&](int part) { return part == a || part == b; });
        if (left.main == a || left.main == b || left.secondaries.empty()) {
            Erase(id);
        } else {
            Update(*copy);  // it still holds others
            MarkForRun(id);
        }
    }
    ConnectAssemblies(a, {b});  // with all that is on the second one
    std::set<int> temperatures;
    for (const int user : db().Referrers(b)) {
        const store::Object_s* row = find(user);
        if (!row || row->type == DB_ASSEMBLY || row->type == DB_ANALYSIS_PART) continue;
        if (row->type == DB_PART && read<db_part_s>(user)->twin == b) continue;  // the first part itself, or a twin that stays alone
        const db_weld_s* weld = read<db_weld_s>(user);
        // A split copies planes and cutting bodies to both pieces. Where the first part already
        // has an equal one, that of the second is erased rather than moved over, as are welds
        // between the two parts.
        const Ids_t cuts =  // of a part that was split both pieces have one
            read<db_part_s>(user) || read<db_cut_s>(user) ? db().Referrers(a, row->type) : Ids_t();
        if ((weld && ((weld->main == a && weld->secondary == b) || (weld->main == b && weld->secondary == a))) ||
            std::ranges::any_of(cuts, [&](int cut) { return cut != user && isSameCut(cut, user); }))
            Erase(user);
        else if (!joinTemperature(user, a, temperatures))
            Redirect(user, b, a);
    }
    // The start goes to the low end and the end to the high one, both on the axis of the first
    // part, which keeps its direction.
    for (const auto& [point, at] : {std::pair(one.start, low), std::pair(one.end, high)}) {
        db_point_s moved = *read<db_point_s>(point);
        moved.p = on + along * at;
        Update(moved);
    }
    const bool isAlong = ends[0] < ends[1];
    db_part_s whole = *read<db_part_s>(a);
    if (const std::string profile = joinedProfile(one, first, other, second); !profile.empty()) whole.profile = profile;
    // For each end of the whole, names the part that reaches furthest and which of its ends lies
    // there. A second part that runs the other way brings its end to the start of the whole.
    joinAlong(whole, other, near < 0 ? OuterEnd_s{&other, &second, isAlong} : OuterEnd_s{&one, &first, true},
              far > length ? OuterEnd_s{&other, &second, !isAlong} : OuterEnd_s{&one, &first, false});
    Update(whole);
    NoteTakenIn(a, isBehind, b);
    NoteCombined(a);
    Erase(b);
    // Needs the updated body of the first part and the treatments of the second already moved to
    // it.
    joinTreatments(a, {&facesOfFirst, &facesOfSecond}, treatmentsOfSecond);
    joinChamfers(a);
    JoinDividedBars(a, barsOfSecond);
    KeepBars(a);
    // The inner call doesn't come back to this pair: one of the twins referred to the second part,
    // which is erased, so it has no twin any more.
    if (areBothTwins) pair(a, Combine(std::min(twins[0], twins[1]), std::max(twins[0], twins[1])));  // the older one stays
    return a;
}

int ObjectChanges_i::Split(int id, const Vector_c& at) {
    const int twin = twinOf(id);
    if (twin && productmodel::RefuseLocked(twin)) return 0;
    ChangeBracket bracket;
    const int made = split(id, at), other = made && twin ? split(twin, at) : 0;
    if (!other) return made;
    // Each original keeps the half at its own start. If the twin runs the opposite way, its start
    // half lies beside the new piece, so the pairs are crossed.
    const bool runsBack = Dot(wayOf(id), wayOf(twin)) < 0;
    pair(id, runsBack ? other : twin);
    pair(made, runsBack ? twin : other);
    return made;
}

int ObjectChanges_i::SplitByPolygon(int id, const std::vector<Vector_c>& points) {
    if (productmodel::RefuseLocked(id)) return 0;
    if (const db_surface_s* surface = read<db_surface_s>(id)) return splitSurface(*surface, points);
    const db_part_s* stored = read<db_part_s>(id);
    PlateFrame_s frame;
    if (!stored || stored->type != DB_PART || !isPlate(*stored) || !PlacePlate(*stored, frame)) return 0;
    const geoTransformation_t plane = geometry::CoordinateSystem(frame.origin, frame.x, frame.y);
    db_part_s first = *stored, second = *stored;
    // Everything that can fail because of the line is tried on copies, before the bracket is
    // opened and anything is stored.
    if (!divideOutline(stored->contour, plane, points, first.contour, second.contour)) return 0;
    ChangeBracket bracket;
    const TreatedFaces_c faces(id);
    const PartThen_s whole = *PartNow(id);
    second.start = second.end = 0;
    const int made = InsertPart(second, second.contour.front().p, second.contour.back().p);
    if (!made) return 0;
    IsPieceOf(made, id);
    std::vector<Vector_c> line;
    for (const Vector_c& p : points) line.push_back(geometry::ToGlobal(p));
    NoteDivision(made, whole, line);
    Update(first);
    shareUsers(id, made, plane, {flattened(plane, first.contour), flattened(plane, second.contour)});
    // The plane through the first and last point of the line, square to the plate. It can only
    // stand in for the joint if the line is close enough to straight, which liesTowards checks.
    const Vector_c on = geometry::ToGlobal(points.front()),
                   across = Normalised(Cross(frame.normal, geometry::ToGlobal(points.back()) - on));
    if (Length(across) > 0.5) {  // one plane between the pieces divides their bars as well
        // shareUsers has already moved the bars that lie mostly on the second piece, so those of
        // both pieces are gathered.
        Ids_t bars = db().Referrers(id, DB_REBAR);
        for (const int mostlyThere : db().Referrers(made, DB_REBAR)) bars.push_back(mostlyThere);
        const auto liesTowards = [&](const db_part_s& piece, const Vector_c& way) {
            return std::ranges::all_of(piece.contour, [&](const db_corner_s& one) { return Dot(one.p - on, way) > -InLine; });
        };
        // `way` must point from the first piece to the second, which depends on how the line was
        // drawn, so both directions are tried. If a piece reaches over the plane neither fits, and
        // the bars stay as they were shared.
        for (const Vector_c& way : {across, -across})
            if (liesTowards(first, -way) && liesTowards(second, way)) ShareBars(bars, id, made, on, way);
    }
    shareRest(id, made, faces);
    return made;
}

bool ObjectChanges_i::SetDeformingAxis(int id, const Vector_c& a, const Vector_c& b) {
    return edit<db_part_s>(id, [&](db_part_s& part) {
        part.deformingLine.clear();
        // Two points closer than the tolerance give no line, which is the way to remove it.
        if (Distance(a, b) >= PointTolerance) part.deformingLine = {geometry::ToGlobal(a), geometry::ToGlobal(b)};
    });
}

bool ObjectChanges_i::SetDeformingFather(int id, int father) {
    if (id == father || (father && typeOf(father) != DB_PART)) return false;
    // Follows the chain of fathers upwards and refuses one that leads back to this part. The limit
    // of 100 ends the walk if the stored chain is itself a circle. A father of 0 passes and
    // detaches the part.
    for (int above = father, depth = 0; above && depth < 100; ++depth) {  // no circle
        if (above == id) return false;
        const db_part_s* part = read<db_part_s>(above);
        above = part ? part->deformingAxis : 0;
    }
    return edit<db_part_s>(id, [&](db_part_s& part) { part.deformingAxis = father; });
}

bool ObjectChanges_i::AttachToPart(int part, int other) {
    const db_part_s* material = read<db_part_s>(other);
    if (part == other || typeOf(part) != DB_PART || !material || material->type != DB_PART || productmodel::RefuseLocked(part) ||
        productmodel::RefuseLocked(other))
        return false;
    // `other` is the one that changes, into added material of `part`; it must be an ordinary part
    // until then.
    return ChangeMaterialKind(other, DB_ADDMATERIAL, part) > 0;
}

bool ObjectChanges_i::DetachFromPart(int id) {
    return typeOf(id) == DB_ADDMATERIAL && !productmodel::RefuseLocked(id) && !RefuseReshaping(id) &&
           ChangeMaterialKind(id, DB_PART, 0) > 0;
}

bool ObjectChanges_i::ExplodePart(int part) {
    ChangeBracket bracket;
    bool any = false;
    // The list is taken before the loop, as each detached piece drops out of it. One that refuses
    // doesn't stop the rest, and the result is true if at least one came off.
    for (const int id : find(part) ? db().Referrers(part, DB_ADDMATERIAL) : Ids_t()) any |= DetachFromPart(id);
    return any;
}

bool ObjectChanges_i::db_touch_object_Interface(int id, int) {
    if (!find(id)) return false;
    ChangeBracket bracket;
    store::HeaderChange_s change;
    change.modified = std::time(nullptr);
    db().SetHeader(id, change);
    // Marks the joints and macros that refer to the object to run again, leaving out those that
    // are marked already.
    for (const int type : {DB_JOINT, DB_MACRO})
        for (const int component : db().Referrers(id, type))
            if (!IsToRun(component)) MarkForRun(component);
    return true;
}

bool ObjectChanges_i::db_update_Interface(store::Record_s& record) {
    // The factory hands over a new object, which the pointer releases on return.
    const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud->Update(record);
}

}  // namespace model
