/*
 * Answers geometric questions about one model object, given by its id: its lines and contour,
 * outline for drawing, length, mass, end angles and concrete top face. The methods start from the
 * stored record and, where cuts, fittings or chamfers matter, measure a solid that is made or
 * looked up in a chosen mode. Records, placed axes and solids are worked with in global
 * coordinates, and points are converted to the current system late, so the two must not be mixed
 * in one calculation. Pen lines instead belong to the system through the three points of their
 * request. For lengths and end angles, bent beams are first laid straight and the flat solid is
 * measured.
 */
#include "corpa/objects/geometry.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>
#include <span>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/grid_lines.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/level_sections.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/plain_mass.h"
#include "corpa/objects/rules.h"
#include "corpa/objects/sawn_length.h"
#include "corpa/objects/solid_source.h"
#include "corpa/records/pour.h"
#include "fundora/common.h"
#include "geometry/current_system.h"
#include "indexa/catalogs.h"
#include "voluma/form.h"
#include "voluma/frame.h"
#include "voluma/query_interface.h"
#include "voluma/unfold.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace model {

using namespace objects;

namespace {

std::vector<Vector_c> local(std::vector<Vector_c> points) {
    for (Vector_c& p : points) p = geometry::ToLocal(p);
    return points;
}

// Fills all three points even if the stored frame has fewer, by repeating its last one: with two
// points, p[2] equals p[1]. On failure p is left untouched.
bool localFrame(int id, int kind, Vector_c p[3]) {
    db_frame_s frame;
    if (!ReadPosition(id, kind, frame)) return false;
    for (int i = 0; i < 3; ++i) p[i] = geometry::ToLocal(frame.p[std::min(i, frame.count - 1)]);
    return true;
}

// sol_create takes no mode, so the mode is handed over by the scope object, which has to live
// until the solid has been made.
solids::Solid_t solidIn(int id, unsigned mode) {
    const solids::SolidMode scope(mode);
    return solids::GetQueryInterface()->sol_create(id);
}

// The solid found may lie somewhere else. Its vertices count for this object only after the
// accompanying offset `by` has been added, as GetCenterLine and GetContour do.
solids::Like_s likeIn(int id, unsigned mode) {  // for measuring: nothing is copied to its place
    const solids::SolidMode scope(mode);
    return solids::FindLike(id);
}

// The first face of that name wins. A solid without such a face gives an empty polygon, which
// callers take as a sign to fall back on the record.
std::vector<Vector_c> polygonOf(const solids::Solid_t& solid, const char* face) {
    for (const solids::Face_s& one : solid->faces)
        if (one.name == face) return solids::GetQueryInterface()->sol_face_polygon(&one);
    return {};
}

// The result is in global coordinates, and callers convert it with local() once they have finished
// calculating. An id of any other record type gives an empty line.
std::vector<Vector_c> referenceLine(int id) {  // along the definition points
    if (const db_part_s* part = read<db_part_s>(id)) {
        // The contour goes before the radius, so polybeams and plates are followed corner by
        // corner. Only a part with fewer than two corners uses its curve or its start and end
        // points.
        if (part->contour.size() > 1) return pointsOf(part->contour);
        return part->radius != 0 ? CurvePoints(*part) : std::vector{pointAt(part->start), pointAt(part->end)};
    }
    if (const db_bolt_s* bolt = read<db_bolt_s>(id)) return {pointAt(bolt->start), pointAt(bolt->end)};
    // A plane that belongs to a grid takes the line which the grid works out for it. If there is
    // no grid, or none of its lines names this plane, the plane's own first two points serve.
    if (const db_plane_s* plane = read<db_plane_s>(id)) {
        if (const db_grid_s* grid = read<db_grid_s>(plane->grid))
            for (const GridLine_s& line : LinesOf(*grid))
                if (line.plane == id) return {line.a, line.b};
        return {plane->p[0], plane->p[1]};
    }
    if (const db_construction_s* line = read<db_construction_s>(id)) return {line->p[0], line->p[1]};
    return {};
}

// Each command refers to a point by its number from 1, hence the + 1 on the old size. Closing adds
// a command back to the first point but no new point: a closed triangle drawn into empty lines
// gives three points, commands 0 1 1 1 and at 1 2 3 1. Fewer than two points draw nothing.
void drawTo(PenLines_s& lines, std::span<const Vector_c> points, bool closed, bool ownPiece = false) {
    if (points.size() < 2) return;
    const int first = int(lines.points.size()) + 1;
    lines.points.insert(lines.points.end(), points.begin(), points.end());
    lines.commands.push_back(ownPiece ? -1 : 0);
    lines.at.push_back(first);
    for (size_t i = 1; i < points.size(); ++i) {
        lines.commands.push_back(1);
        lines.at.push_back(first + int(i));
    }
    if (closed) {
        lines.commands.push_back(1);
        lines.at.push_back(first);
    }
}

// Lets callers write the points in braces. They live until the call ends, long enough for the
// span, and the other overload copies them into the lines.
void drawTo(PenLines_s& lines, std::initializer_list<Vector_c> points, bool closed, bool ownPiece = false) {
    drawTo(lines, std::span(points.begin(), points.end()), closed, ownPiece);
}

// For each bolt, as a piece of its own: its axis, and across its head a cross as wide as its hole.
PenLines_s boltSigns(const std::vector<BoltPlace_s>& bolts) {
    PenLines_s lines;
    for (const BoltPlace_s& bolt : bolts) {
        // The cross takes the larger of hole and pick value: with hole 22 and cross 30 each arm
        // reaches 15 to either side. The axis line starts the bolt's piece with -1, and the two
        // arms follow with 0, so that all three strokes stay in that piece.
        const Vector_c head = bolt.at + bolt.axis * bolt.front, size = bolt.reference * (std::max(bolt.hole, bolt.cross) / 2);
        drawTo(lines, {head, bolt.at - bolt.axis * bolt.back}, false, true);
        for (const Vector_c& arm : {size, Cross(bolt.axis, size)}) drawTo(lines, {head - arm, head + arm}, false);
    }
    return lines;
}

// A ring repeats its first point at the end, so a triangle counts from four points on. besideLine
// relies on that repeated point when it wraps round.
bool isRing(const std::vector<Vector_c>& line) { return line.size() > 3 && Distance(line.front(), line.back()) < PointTolerance; }

// Through the same place of the section all along a bent line: where legs meet, on their mitre, also where a ring closes.
std::vector<Vector_c> besideLine(const std::vector<Vector_c>& line, const Vector_c& atStart) {
    std::vector<Vector_c> beside{line.front() + atStart};
    const Vector_c first = Normalised(line[1] - line[0]);
    // Only the part of the offset that is square to the leg is carried on from corner to corner.
    // The first point alone keeps the whole offset, including any share along the leg.
    Vector_c offset = atStart - first * Dot(atStart, first);
    const bool closes = isRing(line);
    // An open line handles its inner corners only: with 4 points i is 1 and 2. A ring of 5 points
    // goes on to i = 4, where the next leg is taken towards line[1], because line[4] and line[0]
    // are the same place.
    for (size_t i = 1; i + !closes < line.size(); ++i) {
        const Vector_c x = Normalised(line[i] - line[i - 1]), next = Normalised(line[i + 1 < line.size() ? i + 1 : 1] - line[i]),
                       axis = Cross(x, next);
        const double sine = Length(axis), cosine = Dot(x, next);
        // Legs in one direction have no axis to turn about, and the division by the sine below
        // would fail, so the offset is passed on as it is.
        if (sine < 1e-6) {
            beside.push_back(line[i] + offset);
            continue;
        }
        const Vector_c around = axis / sine;
        // Turns the offset about the corner's axis by the angle between the legs, so that the
        // section keeps its position relative to each leg without twisting.
        const Vector_c turned = offset * cosine + Cross(around, offset) * sine + around * (Dot(around, offset) * (1 - cosine));
        // Goes along the incoming leg to where the two shifted legs meet. Example: a leg along x
        // turns into y with offset (0, 10, 0). Then turned is (-10, 0, 0), the sine 1 and the
        // cosine 0, the step along x is -10, and the point lies at the corner plus (-10, 10, 0).
        beside.push_back(line[i] + offset + x * ((Dot(turned, x) + cosine * Dot(offset, next)) / (sine * sine)));
        offset = turned;
    }
    // The start of a ring was set before its closing corner was known. It now takes the mitre
    // found there, so first and last point coincide again.
    if (closes)
        beside.front() = beside.back();
    else
        beside.push_back(line.back() + offset);
    return beside;
}

bool isBent(const db_part_s& part) { return isPolybeam(part) || part.radius != 0; }

// Returns points along the curve, with enough chords to look smooth but none turning so little
// that it would pass for straight. A smaller number of segments set on the part itself is
// respected.
std::vector<Vector_c> finely(const db_part_s& curved) {  // its middle
    constexpr int fine = 720, coarse = 8;
    constexpr double leastTurn = 2e-4;  // from chord to chord: less counts as straight when they are laid flat
    PartAxes_s axes;
    // The distance between the frame's ends over the radius stands for the whole turn. With 5100
    // and 1000000 it is 0.0051, which allows 25 chords. If the part cannot be placed the turn is 0
    // and the lower limit of 8 applies.
    const double turn = PlacePart(curved, axes) ? Distance(axes.frame.start, axes.frame.end) / std::abs(axes.radius) : 0;
    // The limit of 720 is applied while the value is still a double, so that a tiny radius cannot
    // overflow the conversion to int.
    const int most = std::clamp(int(std::min(turn / leastTurn, double(fine))), coarse, fine);
    return MiddleOfCurve(curved, curved.segments > 0 ? std::min(curved.segments, most) : most);
}

// A bent beam as it comes from the saw; its cuts stay where they are on the bar.
void straighten(const db_part_s& part, solids::Body_s& body) {
    // Unfold works on the path, so a curved beam first swaps its radius for a path of short
    // chords. The radius must be cleared too, or the body would describe the bend twice. A
    // polybeam keeps the path that its body already has.
    if (!isPolybeam(part)) {
        body.radius = 0;
        body.curveUp = false;
        body.path.clear();
        for (const Vector_c& p : finely(part)) body.path.push_back({p});
    }
    solids::Unfold(body, true);
}

// Angle between the end face and the square cut, seen along an axis of the section.
double faceAngle(const solids::Solid_t& solid, const Vector_c& along, const Vector_c& across) {
    const solids::Face_s* best = nullptr;
    double largest = 0;
    for (const solids::Face_s& face : solid->faces) {
        // 0.17 is the cosine of about 80 degrees: faces turned further than that from the end
        // direction are left out.
        if (Dot(face.normal, along) < 0.17) continue;  // a side of the part
        Vector_c area;
        const std::vector<Vector_c> polygon = solids::GetQueryInterface()->sol_face_polygon(&face);
        // Sums the triangles of a fan from the first corner. Adding them as vectors lets the
        // triangles of a hollow corner subtract themselves. The result is twice the area, which is
        // enough for comparing faces.
        for (size_t i = 1; i + 1 < polygon.size(); ++i) area += Cross(polygon[i] - polygon[0], polygon[i + 1] - polygon[0]);
        if (Length(area) > largest) {
            largest = Length(area);
            best = &face;
        }
    }
    // A square cut gives 0, and a normal that leans towards `across` gives a positive angle: 0.5
    // across and 0.866 along is 30 degrees. With no end face found the answer is also 0.
    return best ? std::atan2(Dot(best->normal, across), Dot(best->normal, along)) * 180 / M_PI : 0;
}

}  // namespace

// Returns 0 if the part cannot be placed or described, and GetLength takes that as a reason to
// measure a line instead. The length runs from tip to tip, so slanting ends count in full.
double objects::SawnLength(const db_part_s& part, bool alongReference, bool withCutParts) {
    solids::Body_s body;
    PartAxes_s axes;
    const unsigned mode = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts | (withCutParts ? solids::ModeCutParts : 0u);
    if (!PlacePart(part, axes) || !DescribeBody(part.id, body, mode)) return 0;
    if (alongReference) solids::SetSection(body, part.profile);  // its middle lies on the line
    // With nothing cut away, a curved beam is as long as its chords together, and no solid has to
    // be built.
    if (!isPolybeam(part) && body.cuts.empty()) {
        const std::vector<Vector_c> curve = finely(part);
        double length = 0;
        for (size_t i = 1; i < curve.size(); ++i) length += Distance(curve[i - 1], curve[i]);
        return length;
    }
    straighten(part, body);
    const Vector_c start = body.path.front().p, way = body.path.back().p - start;
    // Without cuts the straightened path already has the right length. The same length is the
    // fallback when the flat solid cannot be built.
    const solids::Solid_t flat = body.cuts.empty() ? nullptr : solids::Build(body);
    if (!flat) return Length(way);
    // Position of a point along the straightened bar, measured from the start of its path. The
    // lowest and highest vertex then give the length, even where material reaches beyond the ends
    // of the path.
    const auto along = [&](const Vector_c& p) { return Dot(p - start, Normalised(way)); };
    const auto [low, high] = std::ranges::minmax(flat->vertices, {}, along);
    return along(high) - along(low);
}

bool ObjectGeometry_i::GetCoordinateSystem(int id, Vector_c p[3]) { return localFrame(id, 0, p); }

bool ObjectGeometry_i::MakeCurrent(int id) {
    geoTransformation_t system;
    if (!FrameOf(id, system)) return false;
    geometry::SetCurrent(system);
    return true;
}

bool ObjectGeometry_i::GetSegmentSystem(int id, int segment, int, Vector_c p[3]) {
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    if (!part || segment < 0 || !PlacePart(*part, axes)) return false;
    // This is the whole bent line and already in the current system, so the axes of the section
    // below are converted with DirectionToLocal before they are combined with it.
    const std::vector<Vector_c> line = GetCenterLine(id);
    if (size_t(segment) + 1 >= line.size()) return false;
    p[0] = line[segment];
    p[1] = line[segment + 1];
    // The height of the section, carried along the line and square to this leg.
    const Vector_c x = Normalised(p[1] - p[0]), up = geometry::DirectionToLocal(axes.frame.z);
    // A leg that runs along the section's height leaves no cross product to work with, and the
    // section's own y direction takes over.
    Vector_c y = Cross(up, x);
    if (Length(y) < 1e-6) y = geometry::DirectionToLocal(axes.frame.y);
    p[2] = p[0] + Normalised(y) * 1000;
    return true;
}

bool ObjectGeometry_i::GetPoints(int id, Vector_c p[3]) {
    db_frame_s frame;
    if (!localFrame(id, 0, p)) return false;
    // A position of kind 31, where there is one, replaces the first two points. The third always
    // stays the one from kind 0.
    if (ReadPosition(id, 31, frame))
        for (int i = 0; i < std::min(frame.count, 2); ++i) p[i] = geometry::ToLocal(frame.p[i]);
    return true;
}

Ids_t ObjectGeometry_i::GetPointIds(int id) {
    if (const db_part_s* part = read<db_part_s>(id)) return {part->start, part->end};
    if (const db_bolt_s* bolt = read<db_bolt_s>(id)) return {bolt->start, bolt->end};
    return Model_i::Get()->GetRelated(id, INPUT_POINTS);
}

// Numbers count from 1. For a bolt group the ends come after the bolts: with 6 bolts, end 1 is
// handle 7. For a contour with more than two corners end 2 is the last corner, so 5 corners give
// 5.
int ObjectGeometry_i::GetHandleNumber(int id, int end) {
    const int corners = GetCornerCount(id);
    if (const db_bolt_s* bolt = read<db_bolt_s>(id)) return int(bolt->positions.size()) + end;  // behind the bolts
    return end == 2 && corners > 2 ? corners : end;
}

Ids_t ObjectGeometry_i::GetCornerNumbers(int id) {
    Ids_t numbers;
    for (int i = 0; i < GetCornerCount(id); ++i) numbers.push_back(i);
    return numbers;
}

// For a part this is the line through the middle of the section, for other objects simply the
// definition line. `cuts` has an effect only on a part's line of two points; a bent line comes
// back whole.
std::vector<Vector_c> ObjectGeometry_i::GetCenterLine(int id, bool cuts, bool polyline) {
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    if (!part) return local(referenceLine(id));
    if (isPlate(*part)) {  // along the middle plane, through the first edge's direction
        geoTransformation_t system;
        if (!FrameOf(id, system)) return {};
        geometry::Extrema_c box;
        // The box is taken in the plate's own system, so the line runs along the plate's x
        // direction however the plate lies in the model.
        for (const Vector_c& p : HullOf(id)) box.Add(geometry::TransformPoint(system.toLocal, p));
        const Vector_c middle = (box.min + box.max) / 2;
        return local({geometry::TransformPoint(system.toGlobal, {box.min.x, middle.y, middle.z}),
                      geometry::TransformPoint(system.toGlobal, {box.max.x, middle.y, middle.z})});
    }
    if (!PlacePart(*part, axes)) return {};
    std::vector<Vector_c> line = {axes.frame.start, axes.frame.end};
    if ((isPolybeam(*part) || part->radius != 0) && polyline) {
        line = isPolybeam(*part) ? referenceLine(id) : MiddleOfCurve(*part);
        // How far the placed section lies from the definition line at the start. The corners of a
        // polybeam are shifted by this much, either at a constant level or with the offset turning
        // from leg to leg.
        const Vector_c aside = axes.frame.start - axes.a;
        if (line.size() > 1 && isPolybeam(*part))
            line = StaysLevel(*part) ? BesideLevelLine(line, part->up, aside) : besideLine(line, aside);
    } else if (isPolybeam(*part)) {
        // Without the polyline a polybeam becomes one straight line from its start to its last
        // corner, and both ends carry the same shift.
        line = {line.front(), part->contour.back().p + (axes.frame.start - axes.a)};
    }
    if (cuts && line.size() == 2) {  // only as far as material is left
        if (const auto [solid, by] = likeIn(id, solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts); solid) {
            // The ends move to the outermost vertices along the axis. A fitting can also lengthen:
            // on a line of 6000 with vertices from 50 to 6200, the result runs from 50 to 6200.
            double low = 1e300, high = -1e300;
            for (const Vector_c& p : solid->vertices) {
                low = std::min(low, Dot(p + by - line[0], axes.frame.x));
                high = std::max(high, Dot(p + by - line[0], axes.frame.x));
            }
            line = {line[0] + axes.frame.x * low, line[0] + axes.frame.x * high};
        }
    }
    return local(line);
}

std::vector<Vector_c> ObjectGeometry_i::GetReferenceLine(int id, bool cuts, bool polyline) {
    std::vector<Vector_c> line = referenceLine(id);
    if (!polyline && line.size() > 2) line = {line.front(), line.back()};
    if (cuts && line.size() == 2) {
        // The cut ends are found on the centre line and then projected square onto the reference
        // line. GetCenterLine answers in the current system while `line` is still global, hence
        // ToGlobal. If the centre line has more than two points, the ends stay uncut.
        const std::vector<Vector_c> centre = GetCenterLine(id, true);
        const Vector_c x = Normalised(line[1] - line[0]), on = line[0];
        if (centre.size() == 2)
            for (int i = 0; i < 2; ++i) line[i] = on + x * Dot(geometry::ToGlobal(centre[i]) - on, x);
    }
    return local(line);
}

std::vector<Vector_c> ObjectGeometry_i::GetAxisPoints(int id) {
    const std::vector<Vector_c> line = referenceLine(id);
    return line.size() < 2 ? std::vector<Vector_c>() : local({line.front(), line.back()});
}

std::vector<Vector_c> ObjectGeometry_i::GetVertices(int id) {
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    return solid ? local(solid->vertices) : std::vector<Vector_c>();
}

// With chamfers the result can have more points than the record has corners, so its indices are no
// corner numbers for SetCornerChamfer. Pass false to get the corners as stored.
std::vector<db_corner_s> ObjectGeometry_i::GetContour(int id, bool chamfers) {
    const db_part_s* part = read<db_part_s>(id);
    const db_surface_s* surface = part ? nullptr : read<db_surface_s>(id);
    std::vector<db_corner_s> contour = part ? part->contour : surface ? surface->contour : std::vector<db_corner_s>();
    if (chamfers && part && isPlate(*part) && std::ranges::any_of(contour, [](const db_corner_s& corner) { return corner.chamfer != 0; })) {
        // The solid is asked for with corner chamfers only, so fittings and cuts do not alter the
        // contour. Without a usable face "a" the recorded corners are returned.
        const auto [solid, by] = likeIn(id, solids::ModeBody | solids::ModeCornerChamfers);
        PlateFrame_s frame;
        const std::vector<Vector_c> polygon = solid ? polygonOf(solid, "a") : std::vector<Vector_c>();
        if (!polygon.empty() && PlacePlate(*part, frame)) {
            contour.clear();
            // Face "a" lies `from` along the normal away from the contour's plane, and this is
            // taken off again. The new corners carry only their point, since their chamfers are
            // already in the shape.
            for (const Vector_c& p : polygon) contour.emplace_back().p = p + by - frame.normal * frame.from;
        }
    }
    for (db_corner_s& corner : contour) corner.p = geometry::ToLocal(corner.p);
    return contour;
}

std::vector<Vector_c> ObjectGeometry_i::GetPolygon(int id, int, int, int, int) {
    const db_part_s* part = read<db_part_s>(id);
    if (!part) return {};
    std::vector<Vector_c> first;
    Vector_c across;
    if (isPlate(*part)) {
        PlateFrame_s frame;
        if (!PlacePlate(*part, frame)) return {};
        // GetContour answers in the contour's own plane and in the current system, so the shift to
        // the first face is converted as a direction before it is added.
        for (const db_corner_s& corner : GetContour(id)) first.push_back(corner.p + geometry::DirectionToLocal(frame.normal * frame.from));
        across = geometry::DirectionToLocal(frame.normal * (frame.to - frame.from));
    } else {
        PartAxes_s axes;
        if (!PlacePart(*part, axes)) return {};
        for (const Vector_c& p : GetProfileOutline(part->profile).outer)
            first.push_back(geometry::ToLocal(axes.frame.start + axes.frame.y * p.x + axes.frame.z * p.y));
        across = geometry::DirectionToLocal(axes.frame.end - axes.frame.start);
    }
    const size_t n = first.size();
    // Corner i and corner n + i face each other. GetOutline depends on this when it splits the
    // list in half and joins the pairs.
    for (size_t i = 0; i < n; ++i) first.push_back(first[i] + across);
    return first;
}

bool ObjectGeometry_i::SetCornerChamfer(int id, int corner, const db_corner_s& chamfer) {
    // The range check also proves that the id is a part or a surface with a contour, because the
    // count is 0 for everything else. The last line may therefore read the surface without asking.
    if (corner < 0 || corner >= GetCornerCount(id) || productmodel::RefuseLocked(id)) return false;
    // Works on a copy of the record, so a refused change leaves the model as it was. The incoming
    // corner brings its chamfer, but its point is overwritten by the old one.
    const auto change = [&](auto changed) {
        const Vector_c p = changed.contour[corner].p;
        changed.contour[corner] = chamfer;
        changed.contour[corner].p = p;
        return !RefuseReshaping(find(id)->record.get(), &changed) && Update(changed);
    };
    const db_part_s* part = read<db_part_s>(id);
    return part ? change(*part) : change(*read<db_surface_s>(id));
}

int ObjectGeometry_i::GetCornerCount(int id) {
    if (const db_part_s* part = read<db_part_s>(id)) return int(part->contour.size());
    const db_surface_s* surface = read<db_surface_s>(id);
    return surface ? int(surface->contour.size()) : 0;
}

bool ObjectGeometry_i::GetCurve(int id, double& radius, int& plane, int& segments) {
    const db_part_s* part = read<db_part_s>(id);
    if (!part || part->radius == 0) return false;
    radius = part->radius;
    plane = part->curvePlane;
    // A curve of 17 points has 16 segments, hence the - 1. The result stays between 1 and
    // GetMaxSegments, whatever is stored on the part.
    segments = std::clamp(part->segments > 0 ? part->segments : int(CurvePoints(*part).size()) - 1, 1, GetMaxSegments());
    return true;
}

int ObjectGeometry_i::GetPartCode(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part ? part->kind : 0;
}

bool ObjectGeometry_i::IsColumn(int id) {
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    // Upright means within half a degree of the vertical. The absolute value lets a part that was
    // drawn from top to bottom count as well.
    return part && !isPlate(*part) && !isItem(*part) && PlacePart(*part, axes) && std::abs(axes.frame.x.z) > std::cos(0.5 * M_PI / 180);
}

bool ObjectGeometry_i::IsPolybeam(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && isPolybeam(*part);
}

bool ObjectGeometry_i::IsContourPlate(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && isPlate(*part);
}

bool ObjectGeometry_i::IsCurvedBeam(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && part->radius != 0 && part->contour.empty();
}

bool ObjectGeometry_i::IsPlate(int id) {  // by its form or by its profile
    const db_part_s* part = read<db_part_s>(id);
    return part && (isPlate(*part) || part->kind % 10 == 3 || GetProfileSize(part->profile).type == FlatProfile);
}

bool ObjectGeometry_i::IsItem(int id) {
    const db_part_s* part = read<db_part_s>(id);
    return part && isItem(*part);
}

int ObjectGeometry_i::GetOffsetKind(int id) { return IsContourPlate(id) ? 2 : 0; }

int ObjectGeometry_i::GetPartClassification(int id) {
    const db_part_s* part = read<db_part_s>(id);
    int type = 0;
    if (!part) return 0;
    // A material that the catalogue does not know is judged by the part itself. A known one of any
    // type other than 2 or 5 is reported as 1, and 0 is left for ids that are no part.
    if (!::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part->material, type)) return isConcretePart(*part) ? 2 : 1;
    return type == 2 || type == 5 ? type : 1;
}

PenLines_s ObjectGeometry_i::GetOutline(const OutlineRequest_s& request) {
    PenLines_s lines;
    const db_part_s* part = read<db_part_s>(request.id);
    const double length = Distance(request.p[0], request.p[1]);
    if (length < PointTolerance) return lines;
    if (const db_surface_s* surface = read<db_surface_s>(request.id); (part && isItem(*part)) || (surface && surface->contour.size() < 3)) {
        lines = GetEdgeLines(request);  // only the solid knows its form
        // GetEdgeLines makes every edge a piece of its own. An outline is to be one piece, so the
        // piece marks become plain moves.
        std::ranges::replace(lines.commands, -1, 0);
        return lines;
    }
    if (!part || isPlate(*part)) {
        Vector_c global[3];
        // The points must be made global before the scope below changes the current system, since
        // they are given in the one that is current now. After that, the contour and bolt queries
        // answer directly in the system of the request.
        for (int i = 0; i < 3; ++i) global[i] = geometry::ToGlobal(request.p[i]);
        const geometry::SystemScope scope(SystemThrough(global));
        if (typeOf(request.id) == DB_SCREW) return boltSigns(GetBoltPositions(request.id));
        if (!part) {
            drawTo(lines, pointsOf(GetContour(request.id)), true);
            return lines;
        }
        // The corners of both faces
        std::vector<Vector_c> points = GetPolygon(request.id);
        const size_t n = points.size() / 2;
        drawTo(lines, {points.begin(), points.begin() + n}, true);
        drawTo(lines, {points.begin() + n, points.end()}, true);
        for (size_t i = 0; i < n; ++i) drawTo(lines, {points[i], points[n + i]}, false);
        return lines;
    }
    const ProfileOutline_s outline = GetProfileOutline(part->profile);
    const Vector_c view = Normalised({request.measures[1], request.measures[0], 0});  // within the section
    // An edge changes from facing the viewer to facing away where the outline turns out of sight.
    // The small threshold puts edges seen end-on on one fixed side.
    const auto facesViewer = [&](const Vector_c& edge) { return Cross(view, edge).z > 1e-9; };
    static std::vector<Vector_c> points;  // kept for its memory
    const auto loop = [&](const std::vector<Vector_c>& section) {
        // Each end takes a move and as many lines as the section has points, and each lengthwise
        // edge takes two commands. A section of 8 points needs at most 2 * 9 + 16 = 34.
        const size_t most = 4 * section.size() + 2;  // both ends, and an edge at each corner
        lines.points.reserve(lines.points.size() + most);
        lines.commands.reserve(lines.commands.size() + most);
        lines.at.reserve(lines.at.size() + most);
        // Bit 1 of `ends` asks for the section at the start, bit 2 for the one at the far end.
        // Profile x and y become y and z here, because x runs along the part.
        for (const auto& [flag, x] : {std::pair(1, 0.0), std::pair(2, length)}) {
            if (!(request.ends & flag)) continue;
            points.clear();
            for (const Vector_c& p : section) points.push_back({x, p.x, p.y});
            drawTo(lines, points, true);
        }
        for (size_t i = 0; i < section.size(); ++i) {  // edges along the part, where the section has a corner or turns out of sight
            const Vector_c in = Normalised(section[i] - section[(i + section.size() - 1) % section.size()]);
            const Vector_c out = Normalised(section[(i + 1) % section.size()] - section[i]);
            // Below 0.9 the outline turns by more than about 26 degrees and counts as a corner. A
            // round section in 24 steps turns by 15 degrees each time, so it shows lengthwise
            // edges only where it turns out of sight.
            if (Dot(in, out) < 0.9 || facesViewer(in) != facesViewer(out))
                drawTo(lines, {{0, section[i].x, section[i].y}, {length, section[i].x, section[i].y}}, false);
        }
    };
    loop(outline.outer);
    for (const auto& hole : outline.holes) loop(hole);
    return lines;
}

PenLines_s ObjectGeometry_i::GetEdgeLines(const OutlineRequest_s& request, const BoltDisplay_s*) {
    PenLines_s lines;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(request.id);
    if (!solid) return lines;
    Vector_c global[3];
    for (int i = 0; i < 3; ++i) global[i] = geometry::ToGlobal(request.p[i]);
    const geoTransformation_t system = SystemThrough(global);
    // Edges inside a rounded surface are left out, as they only come from dividing it into flat
    // faces.
    for (const solids::Edge_s& edge : solid->edges)
        if (edge.type != solids::EdgeSmooth && edge.type != solids::EdgeTangent)
            drawTo(lines,
                   {geometry::TransformPoint(system.toLocal, solid->vertices[edge.a]),
                    geometry::TransformPoint(system.toLocal, solid->vertices[edge.b])},
                   false, true);
    return lines;
}

void ObjectGeometry_i::AdjustOutline(const OutlineRequest_s& request, PenLines_s& lines) {
    // What a fitting or a plane cut takes away is drawn back to its plane. A fitting also draws its end of a beam forward.
    Vector_c global[3];
    for (int i = 0; i < 3; ++i) global[i] = geometry::ToGlobal(request.p[i]);
    const geoTransformation_t system = SystemThrough(global);
    // Fittings go first, so that an end which a fitting has drawn forward can still be taken back
    // by a plane cut.
    for (const int type : {DB_FITTING, DB_CUT})
        for (const int id : find(request.id) ? db().Referrers(request.id, type) : Ids_t()) {
            const db_cut_s* cut = read<db_cut_s>(id);
            const Vector_c on = geometry::TransformPoint(system.toLocal, cut->p[0]);
            const Vector_c normal =
                geometry::TransformDirection(system.toLocal, Normalised(Cross(cut->p[1] - cut->p[0], cut->p[2] - cut->p[0])));
            // A plane almost parallel to the part would move points very far along x, as the shift
            // below divides by this value.
            if (std::abs(normal.x) < 0.01) continue;
            const bool lengthens = type == DB_FITTING && !IsContourPlate(request.id) && !IsItem(request.id);
            // The sign of the normal tells which end the fitting belongs to: positive is the far
            // end, negative the start.
            const double end = normal.x > 0 ? Distance(request.p[0], request.p[1]) : 0;
            for (Vector_c& p : lines.points)
                if (const double beyond = Dot(p - on, normal); beyond > 0 || (lengthens && std::abs(p.x - end) < PointTolerance))
                    p.x -= beyond / normal.x;
        }
}

bool ObjectGeometry_i::DrawExact(int id, bool simple) {
    const unsigned mode =
        simple ? solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts | solids::ModeCornerChamfers : solids::GetSolidMode();
    DrawnObject_s object;
    object.id = id;
    object.type = typeOf(id);
    if (object.type != DB_SCREW || Model_i::Get()->GetBoltDrawMode() != 3) object.solids.push_back(solidIn(id, mode));  // 3: as signs
    if (object.type == DB_SCREW && Model_i::Get()->GetHoleDrawMode()) object.solids.push_back(solidIn(id, mode | solids::ModeHoleBodies));
    // Solids that could not be made are dropped. If none is left the callback is not called and
    // the answer is false, as for bolts shown as signs without their holes.
    std::erase(object.solids, nullptr);
    return !object.solids.empty() && callbacks().DrawObject(object) > 0;
}

double ObjectGeometry_i::GetLength(int id) {
    const int type = typeOf(id);
    if (type == DB_REBAR) {
        // The total of all bars, lengthwise and across, not the length of a single one.
        const Bars_s bars = MakeBars(*read<db_rebar_s>(id));
        double length = 0;
        for (const auto* some : {&bars.longitudinal, &bars.cross})
            for (const reinforcement::Bar_s& bar : *some) length += reinforcement::Length(bar);
        return length;
    }
    if (type == DB_SCREW) {
        const std::vector<BoltPlace_s> places = GetBoltPositions(id);
        return places.empty() ? 0 : places[0].length;
    }
    if (IsContourPlate(id)) {
        geoTransformation_t system;
        geometry::Extrema_c box;
        if (!FrameOf(id, system)) return 0;
        // The extent is to be measured along the plate's own axes, so they are made current for
        // the call. The longer of its x and y sides is the length.
        const geometry::SystemScope scope(system);
        return Model_i::Get()->GetExtrema(id, 0, box) ? std::max(box.max.x - box.min.x, box.max.y - box.min.y) : 0;
    }
    const bool isAlongReference =
        IsPolybeam(id) && options::Instance() && options::Instance()->GetBool("QZ_CALCULATE_POLYBEAM_LENGTH_ALONG_REFERENCE_LINE");
    const db_part_s* part = read<db_part_s>(id);
    // A polybeam with just two corners is straight and is measured by its line, although it still
    // counts as a polybeam for the option above.
    const bool isBent = part && (part->contour.size() > 2 || (part->contour.empty() && part->radius != 0));
    const bool isCastRing =
        isBent && isRing(referenceLine(id)) && Model_i::Get()->IsConcrete(id);  // others are sawn, with tips at both ends
    // A length of 0 stands for not sawn or not measurable, and both cases go on to add up the line
    // below.
    double length = isBent && !isCastRing ? SawnLength(*part, isAlongReference, true) : 0;
    if (length > 0) return length;
    const std::vector<Vector_c> line = isAlongReference ? GetReferenceLine(id) : GetCenterLine(id, true);
    for (size_t i = 1; i < line.size(); ++i) length += Distance(line[i - 1], line[i]);
    return length;
}

bool ObjectGeometry_i::GetMassProperties(int id, solids::Mass_s& mass) {
    // Only if GetPlainMass has no answer is a solid looked for.
    if (GetPlainMass(id, solids::GetSolidMode(), mass)) return true;
    const solids::Like_s like = solids::FindLike(id, -1);  // fine: a coarse round bar is a tenth too light
    if (like.solid) mass = solids::GetMass(like);
    return like.solid != nullptr;
}

// The box describes the real shape in the part's own system, also for a bent part, while the
// angles of a bent part come from the straightened bar. When the answer is false, neither array
// has been written.
bool ObjectGeometry_i::GetEndAngles(int id, double box[6], double angle[4]) {
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    geoTransformation_t system;
    if (!part || !solid || isPlate(*part) || !PlacePart(*part, axes) || !FrameOf(id, system)) return false;
    geometry::Extrema_c extent;
    for (const Vector_c& p : solid->vertices) extent.Add(geometry::TransformPoint(system.toLocal, p));
    const double values[6] = {extent.min.x, extent.min.y, extent.min.z, extent.max.x, extent.max.y, extent.max.z};
    std::ranges::copy(values, box);
    Vector_c x = axes.frame.x, y = axes.frame.y, z = axes.frame.z;
    solids::Solid_t cut = solid;
    if (solids::Body_s body; isBent(*part) && DescribeBody(id, body, solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts)) {
        straighten(*part, body);
        cut = solids::Build(body);
        // The axes of the placed part no longer fit once the body lies flat, so they are taken
        // from the straightened path and its up direction.
        x = Normalised(body.path.back().p - body.path.front().p);
        z = body.up;
        y = Cross(z, x);
    }
    // The start face looks backwards, so it is searched for along -x. If the flat solid cannot be
    // built all four angles are 0, but the box still holds and the answer stays true.
    angle[0] = cut ? faceAngle(cut, -x, y) : 0;
    angle[1] = cut ? faceAngle(cut, x, y) : 0;
    angle[2] = cut ? faceAngle(cut, -x, z) : 0;
    angle[3] = cut ? faceAngle(cut, x, z) : 0;
    return true;
}

Vector_c ObjectGeometry_i::ConvertPoint(int, Vector_c p) {
    Model_i::Get()->ToPresentation({&p, 1});
    return p;
}

bool ObjectGeometry_i::HasOwnTransformation(int) {
    const int state = Model_i::Get()->GetPresentationState();
    return state && Model_i::Get()->GetPresentationKind(state) != 0;
}

// Gives the number of the face, from 1, and the rectangle around it, or 0 if there is none. The
// numbers refer to the bare body without fittings and cuts, so a chosen face has to be counted on
// that body.
int ObjectGeometry_i::GetTopInFormFace(int id, Vector_c p[4]) {
    const db_part_s* part = read<db_part_s>(id);
    const solids::Solid_t solid = part && isConcretePart(*part) ? solidIn(id, solids::ModeBody) : nullptr;
    if (!solid) return 0;
    const solids::Face_s* face =
        part->topFace > 0 && size_t(part->topFace) <= solid->faces.size() ? &solid->faces[part->topFace - 1] : nullptr;
    // Of faces that look up equally, the first one stays, thanks to the small margin. A chosen
    // number beyond the last face is not replaced by this search, and the method then returns 0.
    for (const solids::Face_s& one : solid->faces)  // as long as nobody has chosen: the one that looks up
        if (!part->topFace && (!face || one.normal.z > face->normal.z + 1e-6)) face = &one;
    if (!face) return 0;
    const std::vector<Vector_c> polygon = solids::GetQueryInterface()->sol_face_polygon(face);
    if (polygon.size() < 3) return 0;
    // The face's first edge gives the x direction. The rectangle is aligned with that edge, so for
    // a triangular or notched face it covers more than the face itself.
    const geoTransformation_t system = geometry::CoordinateSystem(polygon[0], Normalised(polygon[1] - polygon[0]),
                                                                  Cross(face->normal, Normalised(polygon[1] - polygon[0])));
    geometry::Extrema_c box;
    for (const Vector_c& q : polygon) box.Add(geometry::TransformPoint(system.toLocal, q));
    const Vector_c corners[4] = {
        {box.min.x, box.min.y, 0}, {box.max.x, box.min.y, 0}, {box.max.x, box.max.y, 0}, {box.min.x, box.max.y, 0}};
    for (int i = 0; i < 4; ++i) p[i] = geometry::TransformPoint(system.toGlobal, corners[i]);
    return face->index + 1;
}

// 0 means that nobody has chosen, so it is refused here: a choice can be changed to another face
// but not taken back this way.
bool ObjectGeometry_i::SetPartTopInFormFace(int id, int face) {
    return face > 0 && edit<db_part_s>(id, [&](db_part_s& part) { part.topFace = face; });
}

std::vector<std::string> ObjectGeometry_i::GetConnectedFaces(const std::string& key, int id) {
    std::vector<std::string> faces;
    std::string text;
    if (!Model_i::Get()->GetAttribute(id, "__FACES_" + key, text)) return faces;
    // Stepping one past the end stops the loop: for "a;b" the pieces start at 0 and 2, and the
    // next start, 4, is greater than the length 3.
    for (size_t from = 0; from <= text.size();) {
        const size_t end = std::min(text.find(';', from), text.size());
        faces.push_back(text.substr(from, end - from));
        from = end + 1;
    }
    return faces;
}

// The names are joined by semicolons into one attribute, so a name must not contain one, or
// GetConnectedFaces would read it back as two.
bool ObjectGeometry_i::SetConnectedFaces(const std::string& key, int id, const std::vector<std::string>& faces) {
    std::string text;
    for (const std::string& face : faces) text += (text.empty() ? "" : ";") + face;
    return Model_i::Get()->SetAttribute(id, "__FACES_" + key, text) > 0;
}

Ids_t ObjectGeometry_i::GetPourMembers(int pour) {
    const db_pour_s* one = read<db_pour_s>(pour);
    return one ? one->parts : Ids_t();
}

}  // namespace model
