/*
 * Turns parts of the model into transfer records and such records into parts. Reading works in
 * global coordinates: it finds the axis or plate frame, expresses corners and cutting planes in
 * the part's own system, and last moves the location into the plane that was current on entry.
 * Creating goes the other way: codes and offsets become placement attributes and the part is made
 * in its own system. Chamfers, GUID and cuts follow, because they need the made part.
 */
#include "exchange/xml/xml_part.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/objects/treated_faces.h"
#include "exchange/api/catalog_names.h"
#include "exchange/api/member_axis.h"
#include "exchange/api/parts.h"
#include "exchange/api/points.h"
#include "fundora/log.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Normalised, geometry::TransformDirection, geometry::TransformPoint;

namespace {

constexpr int right = 2, behind = 2;  // position codes whose offsets count the other way
constexpr int top = 1;                // rotation
constexpr int lineChamfer = 1, rounding = 2, hollow = 3, arcPoint = 4;

struct Unit_s {
    std::string_view name;
    double factor;
};
// The index here is the code that qzXMLUnits_c holds, and its other constructor accepts 0 to 3, so
// a new unit needs both changed. Name() hands out data() as a C string, which holds only while the
// names are literals.
constexpr Unit_s units[] = {{"MILLIMETER", 1}, {"METER", 1000}, {"INCH", 25.4}, {"FOOT", 304.8}};

// A line chamfer needs both lengths between 0.05 and 1e30, so 10 by 0 is refused. A rounding needs
// a radius of at least 0.05, while a hollow may also be negative. Other kinds, 0 for none
// included, pass unchecked.
bool isSoundChamfer(const db_corner_s& corner) {
    constexpr double least = 0.05, most = 1e30;
    switch (corner.chamfer) {
        case lineChamfer: return std::min(corner.x, corner.y) >= least && std::max(corner.x, corner.y) <= most;
        case rounding: return corner.x >= least;
        case hollow: return std::abs(corner.x) >= least;
    }
    return true;
}

geoTransformation_t systemOf(const qzXMLLocation_c& at) { return geometry::CoordinateSystem(at.origin, at.x, at.y); }

// Corners are stored relative to out.location, so that must be final before the call. One bad
// chamfer gives false, and the callers then drop the whole part.
bool addVertices(int id, const std::vector<db_corner_s>& corners, qzXMLPart_c& out) {
    const geoTransformation_t own = systemOf(out.location);
    for (const db_corner_s& corner : corners) {
        if (!isSoundChamfer(corner)) {
            logPrintf(1, "Illegal parameters for chamfer: Object id: %d. Object dropped.\n", id);
            return false;
        }
        out.vertices.push_back({TransformPoint(own.toLocal, corner.p), corner.chamfer, corner.x, corner.y});
    }
    return true;
}

bool readPlate(int id, const model::objects::PlateFrame_s& frame, const std::vector<db_corner_s>& contour, const db_place_s& place,
               qzXMLPart_c& out) {
    out.kind = qzXMLPart_c::ContourPlate;
    // The record has no place for corner heights, so the plate is written flat and only the flag
    // tells of them.
    out.hasLost = std::ranges::any_of(contour, [](const db_corner_s& corner) { return corner.dz1 != 0 || corner.dz2 != 0; });
    out.location = {frame.origin, frame.x, frame.y};
    out.thickness = frame.to - frame.from;
    out.depth = place.depth;
    // offsetZ counts along the axis of the location whatever the code is: with the code behind, an
    // offset of 10 is stored as -10. qzCreatePartFromXML turns the sign back.
    out.offsetZ = place.depth == behind ? -place.depthOffset : place.depthOffset;
    return addVertices(id, contour, out);
}

std::vector<qzXMLPart_c> readSurface(int id) {
    db_surface_s surface;
    std::vector<qzXMLPart_c> plates;
    if (!models().ReadObjectRecord(id, DB_SURFACING, surface)) return plates;
    db_place_s place;
    place.depth = surface.depth;
    place.depthOffset = surface.depthOffset;
    for (const auto& [contour, outward] : model::objects::TreatedAreas(surface)) {
        qzXMLPart_c plate;
        // One GUID can stand for only one part, so the first plate that is kept gets it and the
        // later ones go without.
        if (plates.empty()) plate.guid = models().GetGuidText(id);
        plate.name = surface.name;
        plate.material = surface.material;
        plate.profile = surface.surfacingName;
        model::objects::PlateFrame_s frame;
        // An area that cannot be placed is skipped and the others go on, whereas a bad chamfer
        // below gives up the whole treatment.
        if (!model::objects::PlacePlate(contour, outward, surface.thickness, place.depth, place.depthOffset, frame)) continue;
        if (!readPlate(id, frame, contour, place, plate)) return {};
        plates.push_back(std::move(plate));
    }
    return plates;
}

// The first third gives code 1, the last code 2, and the middle one 0.
int codeOf(int third) { return third == 0 ? 1 : third == 2 ? 2 : 0; }

// Fills in the line, the position and the kind. Straight beams, and curved ones for a file that
// knows arcs, return early; the rest of the method is for polybeams and for arcs that have to be
// told as polybeams through three corners.
bool readBeam(const db_part_s& part, bool withArcs, qzXMLPart_c& out) {
    const bool isBent = part.radius != 0, isPolybeam = model::objects::isPolybeam(part);
    db_part_s first = part;  // leg
    // The axis is sought for the first leg alone, so the copy is cut to two corners. The record
    // itself keeps them all for the vertices below.
    if (isPolybeam) first.contour.resize(2);
    if (isBent && withArcs) first.radius = 0;  // its chord: who reads it bends it again
    qzMemberAxis_s axis;
    if (!qzFindMemberAxis(first, axis)) return false;
    out.plane = codeOf(axis.row);
    out.depth = codeOf(axis.column);
    out.offsetY = axis.offsetY;
    out.offsetZ = axis.offsetZ;
    // Taking the offset off the start leads back from the line of the section to the line that the
    // part was placed at.
    out.location = {axis.start - axis.Offset(), axis.x, axis.y};
    out.length = Distance(axis.start, axis.end);
    if (!isBent && !isPolybeam) {  // offsets at its ends may make it slope; it lies beside its own line then, not beside the picked one
        // x follows the real ends. Taking its share out of axis.y keeps y square to it on a
        // sloping beam, and z completes the system. The distance beside the line is measured along
        // the old axes but laid off along the new ones, so codes and offsets keep their meaning.
        const Vector_c x = Normalised(axis.end - axis.start), y = Normalised(axis.y - x * Dot(axis.y, x)), z = Cross(x, y);
        const Vector_c toMiddle = axis.ToMiddle(), beside = axis.Offset() + toMiddle;
        out.location = {axis.start + toMiddle - y * Dot(beside, axis.y) - z * Dot(beside, axis.z), x, y};
        return true;
    }
    if (isBent && withArcs) {
        out.kind = qzXMLPart_c::CurvedBeam;
        out.radius = part.radius;
        out.bendsInXY = part.curvePlane == 0;
        return true;
    }

    out.kind = qzXMLPart_c::PolyBeam;
    std::vector<db_corner_s> corners = part.contour;
    if (isBent) {  // through the middle of the section, between its shifted ends
        const Vector_c a = axis.start + axis.ToMiddle(), b = axis.end + axis.ToMiddle(), side = part.curvePlane ? axis.z : axis.y;
        // The radius is raised to at least half the chord, or the root below would be taken of a
        // negative number.
        const double half = Distance(a, b) / 2, radius = std::max(std::abs(axis.radius), half);
        // The height of the arc over its chord, equal to radius minus root but without subtracting
        // two nearly equal numbers when the arc is flat. For a chord of 6000 and a radius of 5000,
        // half is 3000, the root 4000, and the rise 9000000 / 9000 = 1000.
        const double rise = half * half / (radius + std::sqrt(radius * radius - half * half));
        corners = {{a}, {(a + b) / 2 + side * (part.radius < 0 ? -rise : rise)}, {b}};
        corners[1].chamfer = arcPoint;
        // The corners already run through the middle of the section, so the codes found for the
        // axis must not shift it again.
        out.plane = out.depth = 0;
        out.offsetY = out.offsetZ = 0;
        out.location.origin = corners[0].p;
        // The first leg climbs from the start to the point of the arc, so x is no longer the
        // chord. The axis that is square to the plane of the bend stays as it was, and only the
        // other one is turned with x.
        const Vector_c x = Normalised(corners[1].p - corners[0].p), z = Cross(axis.x, axis.y);
        out.location.x = x;
        out.location.y = part.curvePlane ? axis.y : Cross(z, x);
    }
    // All of it runs beside the corners as its first leg does.
    const Vector_c beside = out.location.origin - corners[0].p, along = out.location.x * Dot(beside, out.location.x);
    // What separates the location from the first corner is split: the share along the leg moves
    // that corner, the share across it goes into the offsets. If it is 30 along and 20 along y,
    // the corner moves by 30 and offsetY grows by 20.
    const Vector_c across = beside - along;
    out.offsetY += Dot(across, out.location.y);
    out.offsetZ += Dot(across, Cross(out.location.x, out.location.y));
    const Vector_c atEnd = Normalised(corners.back().p - corners.end()[-2].p);
    corners[0].p += along;
    out.location.origin = corners[0].p;
    // The offset at the end lengthens the last leg. An arc is left out, since its corners were
    // taken from ends that are shifted already.
    if (!isBent) corners.back().p += atEnd * part.place.d2[0];
    out.length = 0;
    for (size_t i = 1; i < corners.size(); ++i) out.length += Distance(corners[i - 1].p, corners[i].p);
    // The location now starts at the moved first corner, so the first vertex comes out at 0, 0, 0.
    return addVertices(part.id, corners, out);
}

// Needs out.kind and out.location filled in. If the part has no coordinate system, it is kept
// without planes.
void readPlanes(int id, bool isBent, qzXMLPart_c& out) {
    Vector_c p[3];
    if (!models().GetCoordinateSystem(id, p)) return;
    const Vector_c x = Normalised(p[1] - p[0]), inPlane = p[2] - p[0];
    // A curved beam lies along its chord, the polybeam that stands for it along its first leg.
    const geoTransformation_t own = isBent && out.kind == qzXMLPart_c::PolyBeam
                                        ? systemOf(out.location)
                                        : geometry::CoordinateSystem(p[0], x, Normalised(inPlane - x * Dot(inPlane, x)));
    for (const int type : {DB_CUT, DB_FITTING})
        for (const int plane : models().GetChildren(id, type)) {
            db_cut_s cut;
            // Fittings of plates are passed over; their cuts are still read.
            if ((type == DB_FITTING && out.kind == qzXMLPart_c::ContourPlate) || !models().ReadObjectRecord(plane, type, cut)) continue;
            // The third point need not be square to the first edge, so its share along that edge
            // is taken out before it serves as y.
            const Vector_c along = Normalised(cut.p[1] - cut.p[0]), side = cut.p[2] - cut.p[0];
            out.planes.push_back({models().GetGuidText(plane),
                                  type == DB_FITTING,
                                  {TransformPoint(own.toLocal, cut.p[0]), TransformDirection(own.toLocal, along),
                                   TransformDirection(own.toLocal, Normalised(side - along * Dot(side, along)))}});
        }
}

bool readPart(int id, int type, bool withArcs, qzXMLPart_c& out) {
    db_part_s part;
    if (!models().ReadObjectRecord(id, type, part) || model::objects::isItem(part)) return false;
    out.guid = models().GetGuidText(id);
    out.name = part.name;
    out.material = part.material;
    out.profile = part.profile;
    out.prefix = part.partNumber.prefix;
    out.start = part.partNumber.start;
    model::objects::PlateFrame_s frame;
    const bool isPlate = model::objects::isPlate(part);
    if (isPlate ? !model::objects::PlacePlate(part, frame) || !readPlate(id, frame, part.contour, part.place, out)
                : !readBeam(part, withArcs, out))
        return false;
    // Comes last because it asks for the kind and the location that readPlate or readBeam has set.
    readPlanes(id, part.radius != 0, out);
    return true;
}

void cut(int part, const qzXMLPlane_c& plane) {
    Vector_c p[3];
    if (!models().GetCoordinateSystem(part, p)) return;
    const Vector_c x = Normalised(p[1] - p[0]), inPlane = p[2] - p[0];
    // The lambda runs before the scope takes effect, so the points are still turned to global from
    // the caller's plane. The location of the cut counts in the part's system, which is why this
    // scope must stand before the next one.
    const geometry::SystemScope own([&] {
        const Vector_c y = Normalised(inPlane - x * Dot(inPlane, x));
        return geometry::CoordinateSystem(geometry::ToGlobal(p[0]), geometry::DirectionToGlobal(x), geometry::DirectionToGlobal(y));
    }());
    const auto& [origin, along, side] = plane.location;
    // x is the normal of the cutting plane and y runs along it, which makes z its side direction.
    // The cutting plane therefore stands upright on the working plane, and the line from 0 to 1000
    // on y draws it.
    const geometry::SystemScope upright(geometry::CoordinateSystem(
        geometry::ToGlobal(origin), geometry::DirectionToGlobal(Cross(along, side)), geometry::DirectionToGlobal(along)));
    const int made = (plane.isFitting ? qz_fitting : qz_line_cut)(part, {}, {0, 1000, 0});
    if (made && !plane.guid.empty()) models().SetGuid(made, plane.guid);  // refused when the file was read before
}

// Legs that climb turn about what was upright when they were drawn, which the file doesn't tell: as a rule the height of the section.
bool turnsWithHeight(const qzXMLPart_c& part) {
    // If a beam with this GUID is already in the model, its own rotation decides: 1 and 3 are odd
    // and count as turned, 0 and 2 do not. Without such a beam, or if it has no contour, the
    // answer is yes.
    const int standing = part.guid.empty() ? 0 : models().GetObjectByGuid(part.guid);
    const auto* const own = standing ? model::store::Db().Get<db_part_s>(standing) : nullptr;
    return !own || own->contour.empty() || own->place.rotation % 2 == top;
}

}  // namespace

qzXMLUnits_c::qzXMLUnits_c(std::string_view name) : code(0) {
    const auto unit = std::ranges::find(units, name, &Unit_s::name);
    if (unit != std::end(units)) code = int(unit - units);
}

const char* qzXMLUnits_c::Name() const { return units[code].name.data(); }
double qzXMLUnits_c::Factor() const { return units[code].factor; }

std::vector<qzXMLPart_c> qzReadPartForXML(int id, bool withArcs) {
    // Must be taken before the next line replaces the current system; the loop at the end needs it
    // to bring the locations back.
    const geoTransformation_t plane = geometry::Current();
    const geometry::SystemScope global{geoTransformation_t()};
    const int type = models().dbGetObjectType(id);
    std::vector<qzXMLPart_c> parts;
    if (type == DB_SURFACING)
        parts = readSurface(id);
    else if (qzXMLPart_c part; readPart(id, type, withArcs, part))
        parts.push_back(std::move(part));
    // Vertices and cutting planes count from the part's own system, so moving the location carries
    // them along.
    for (qzXMLPart_c& part : parts) {
        part.location.origin = TransformPoint(plane.toLocal, part.location.origin);
        part.location.x = TransformDirection(plane.toLocal, part.location.x);
        part.location.y = TransformDirection(plane.toLocal, part.location.y);
    }
    return parts;
}

int qzCreatePartFromXML(const qzXMLPart_c& part) {
    qz_part_attributes_t attributes;
    // Prefix P and start 1 give P\1.
    attributes.partSeries = part.prefix + "\\" + std::to_string(part.start);
    attributes.name = part.name;
    attributes.number = part.guid;
    attributes.material = qz_catalog_material(part.material);
    const bool isTurned = part.kind == qzXMLPart_c::PolyBeam && turnsWithHeight(part);
    // Swaps 1 and 2 and leaves the middle, 0, as it is.
    const auto otherSide = [](int code) { return code == 0 ? 0 : 3 - code; };
    db_place_s& place = attributes.place;
    // A turned polybeam is made in axes a quarter turn about x away, where the height is z and the
    // old z is minus y. Plane 1, depth 2 and offsets 10 and 5 thus become plane 1, depth 1,
    // planeOffset -5 and depthOffset 10, and the section stays where it was.
    place.rotation = isTurned ? top : 0;
    place.plane = isTurned ? otherSide(part.depth) : part.plane;
    place.depth = isTurned ? part.plane : part.depth;
    const double left = isTurned ? -part.offsetZ : part.offsetY, outward = isTurned ? part.offsetY : part.offsetZ;
    place.planeOffset = place.plane == right ? -left : left;
    place.depthOffset = place.depth == behind ? -outward : outward;

    if (part.kind == qzXMLPart_c::CurvedBeam) {
        attributes.radius = part.radius;
        attributes.curvePlane = !part.bendsInXY;
    }

    const auto& [origin, x, height] = part.location;
    const Vector_c y = isTurned ? Cross(height, x) : height;
    const geometry::SystemScope own(
        geometry::CoordinateSystem(geometry::ToGlobal(origin), geometry::DirectionToGlobal(x), geometry::DirectionToGlobal(y)));
    std::vector<Vector_c> points;
    // The same quarter turn for the corners: y and z of 3 and 4 become -4 and 3.
    for (const qzXMLVertex_c& vertex : part.vertices) points.push_back(isTurned ? Vector_c(vertex.p.x, -vertex.p.z, vertex.p.y) : vertex.p);
    const std::string profile = qz_catalog_profile(part.profile);
    // A curved beam takes the last branch too; the radius set above bends it over its chord.
    const int made = part.kind == qzXMLPart_c::ContourPlate ? qz_polygon_plate(attributes, part.thickness, points)
                     : part.kind == qzXMLPart_c::PolyBeam   ? qz_polybeam(attributes, profile, points)
                                                            : qz_beam(attributes, profile, {}, {part.length, 0, 0});
    if (!made) return 0;
    const std::vector<db_corner_s> corners = part.vertices.empty() ? std::vector<db_corner_s>() : models().GetContour(made, false);
    // Corners are matched by place, within 0.1, and not by index, so the contour that is read back
    // may differ in order or count. The points are in the system of own, which is still current
    // here.
    for (size_t at = 0; at < points.size(); ++at)
        for (size_t i = 0; part.vertices[at].chamfer && i < corners.size(); ++i)
            if (const qzXMLVertex_c& vertex = part.vertices[at]; Distance(corners[i].p, points[at]) < 0.1) {
                models().SetCornerChamfer(made, int(i), {{}, vertex.chamfer, 0, vertex.x, vertex.y});
                break;
            }
    if (!part.guid.empty()) models().SetGuid(made, part.guid);
    // The cuts are placed from the coordinate system of the finished part, so they can only follow
    // its creation.
    for (const qzXMLPlane_c& plane : part.planes) cut(made, plane);
    return made;
}
