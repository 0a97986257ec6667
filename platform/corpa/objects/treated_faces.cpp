/*
 * Turns the surface records of a part into contours with outward normals, and carries face names
 * and the top face number over to a changed body. TreatedFaces_c takes its snapshot in the
 * constructor, so it must be made before the part changes. NameOn and Follow afterwards build the
 * new body, move the old faces by the given matrix and look for a face in the same plane that
 * overlaps. Names are compared on bodies built with the treatment modes, the top on the plain
 * body, each the same way before and after.
 */
#include "corpa/objects/treated_faces.h"

#include <algorithm>
#include <cmath>

#include "corpa/objects/access.h"
#include "corpa/objects/geometry.h"
#include "corpa/objects/place.h"
#include "geometry/matrix_math.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

constexpr unsigned TreatedBody = solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts | solids::ModeCutParts;

// Counts how often a ray from p along the first edge's direction crosses the outline; an odd count
// is inside. In a square from 0 to 10, p = (2, 3) meets the right edge 8 ahead and the left one 2
// behind: one crossing, so inside. Winding doesn't matter, but the first two corners must differ.
bool isWithin(const Vector_c& p, const std::vector<Vector_c>& polygon, const Vector_c& normal) {  // in its plane
    const Vector_c x = geometry::Normalised(polygon[1] - polygon[0]), y = geometry::Cross(normal, x);
    bool isInside = false;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector_c a = polygon[i] - p, b = polygon[(i + 1) % polygon.size()] - p;
        const double ay = geometry::Dot(a, y), by = geometry::Dot(b, y), ax = geometry::Dot(a, x), bx = geometry::Dot(b, x);
        if ((ay > 0) != (by > 0) && ax + (bx - ax) * ay / (ay - by) > 0) isInside = !isInside;
    }
    return isInside;
}

// Does one of two faces of one plane lie on the other? Faces of one body never overlap, so a corner of it tells.
bool covers(const std::vector<Vector_c>& polygon, const Vector_c& normal, const std::vector<Vector_c>& other) {
    for (size_t i = 0, n = other.size(); i < n; ++i) {
        const Vector_c &p = other[i], before = other[(i + n - 1) % n] - p, behind = other[(i + 1) % n] - p;
        // Steps 0.3 along both edges, so a square corner at (0, 0) is tested at (0.3, 0.3). On a
        // straight edge the two directions cancel out and the corner is skipped.
        const Vector_c way = geometry::Normalised(before) + geometry::Normalised(behind), in = p + way * 0.3;  // of an inner corner: out
        if (geometry::Length(way) > 0.01 && isWithin(in, other, normal) && isWithin(in, polygon, normal)) return true;
    }
    return false;
}

// The side of the face that a contour lies on. A contour often begins at a corner or an edge of the part, where other faces meet as well.
Vector_c outwardOf(const std::vector<db_corner_s>& contour, const solids::Solid_t& part) {
    Vector_c outward = {0, 0, 1};
    PlateFrame_s own;
    if (!part || !PlacePlate(contour, outward, 0, 0, 0, own)) return outward;
    // At an edge the origin lies in the planes of several faces, so the one most parallel to the
    // contour wins. Planes almost square to it never count.
    double best = 0.1;
    for (const solids::Face_s& face : part->faces)
        if (const double parallel = std::abs(geometry::Dot(face.normal, own.normal));
            parallel > best && std::abs(geometry::Dot(face.normal, own.origin) - face.distance) < 1) {
            best = parallel;
            outward = face.normal;
        }
    return outward;
}

}  // namespace

std::vector<TreatedArea_s> TreatedAreas(const db_surface_s& surface) {
    // What covers the whole part goes on over its openings, unless these are to cut it: their walls lie below.
    const bool coversOpenings = surface.kind == 1 && !surface.cutByFatherCuts && db().Referrers(surface.part, DB_ADDMATERIAL).empty();
    const solids::SolidMode simple(coversOpenings ? TreatedBody & ~unsigned(solids::ModeCutParts) : TreatedBody);
    const solids::Solid_t part = surface.part ? solids::GetQueryInterface()->sol_create(surface.part) : nullptr;
    // A contour of its own needs no body: without one, its outward direction is simply up.
    if (surface.contour.size() > 2) return {{surface.contour, outwardOf(surface.contour, part)}};
    std::vector<TreatedArea_s> areas;
    if (!part) return areas;
    for (const solids::Face_s& face : part->faces) {
        // The underscore keeps similar names apart: "f2_1" lies on "f2", but "f21_1" doesn't.
        const bool isIt = face.name == surface.face || surface.face.starts_with(face.name + '_');  // of one leg, before it is folded
        if (surface.kind != 1 && !isIt) continue;
        TreatedArea_s& area = areas.emplace_back();
        for (const Vector_c& p : solids::GetQueryInterface()->sol_face_polygon(&face)) area.contour.emplace_back().p = p;
        area.outward = face.normal;
    }
    return areas;
}

int TreatedSide(int plate, const Vector_c& normal) {
    bool isOnSide[2] = {};
    for (const int id : db().Referrers(plate, DB_SURFACING))
        if (const db_surface_s* surface = read<db_surface_s>(id))
            for (const TreatedArea_s& area : TreatedAreas(*surface))
                if (const double facing = geometry::Dot(area.outward, normal); std::abs(facing) > 0.9) isOnSide[facing > 0] = true;
    // Treatments on both sides cancel out: 1 - 1 = 0.
    return int(isOnSide[1]) - int(isOnSide[0]);
}

bool IsCoat(int treatment) {
    constexpr double thickest = 1;
    const db_surface_s* surface = read<db_surface_s>(treatment);
    return surface && surface->thickness <= thickest;
}

bool LiesOnNamedFace(int treatment) {
    const db_surface_s* surface = read<db_surface_s>(treatment);
    // One or two corners count as no contour, just as in TreatedAreas.
    return surface && surface->contour.size() < 3 && surface->kind != 1 && !surface->face.empty();
}

// The top's number counts from one and a face's index from zero, so number 5 is the face with
// index 4.
TreatedFaces_c::TreatedFaces_c(int part) {
    const db_part_s* record = read<db_part_s>(part);
    if (!record) return;
    if (std::ranges::any_of(db().Referrers(part, DB_SURFACING), LiesOnNamedFace)) faces = facesOf(part, TreatedBody);
    if (record->topFace > 0)
        for (const Face_s& face : facesOf(part, solids::ModeBody))
            if (face.index + 1 == record->topFace) top = face;
}

std::vector<TreatedFaces_c::Face_s> TreatedFaces_c::facesOf(int part, unsigned mode) {
    const solids::SolidMode scope(mode);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    std::vector<Face_s> found;
    if (solid)
        for (const solids::Face_s& face : solid->faces)
            if (const std::vector<Vector_c> polygon = solids::GetQueryInterface()->sol_face_polygon(&face); polygon.size() > 2)
                found.push_back({face.name, face.normal, polygon, face.index});
    // Faces with fewer than three corners have been left out, so matching can rely on a first
    // corner and a first edge.
    return found;
}

// The answer points into `now`, which must outlive it. Normals must agree in sign as well, or the
// far side of a thin plate could match. Overlap is tried both ways, since the new face may be a
// piece of the old one or have grown beyond it.
const TreatedFaces_c::Face_s* TreatedFaces_c::matching(const std::vector<Face_s>& now, const Face_s& before, const geoMatrix4x3_t& by) {
    const Vector_c normal = geometry::TransformDirection(by, before.normal);
    std::vector<Vector_c> polygon;
    for (const Vector_c& p : before.polygon) polygon.push_back(geometry::TransformPoint(by, p));
    for (const Face_s& face : now)
        if (geometry::Dot(face.normal, normal) > 0.999 && std::abs(geometry::Dot(face.polygon[0] - polygon[0], normal)) < 1 &&
            (covers(polygon, normal, face.polygon) || covers(face.polygon, normal, polygon)))
            return &face;
    return nullptr;
}

std::string TreatedFaces_c::NameOn(int part, const std::string& face, const geoMatrix4x3_t& by) const {
    const std::vector<Face_s> now = facesOf(part, TreatedBody);
    if (now.empty() || faces.empty()) return face;  // without a body nothing speaks against it
    // Several old faces may share a name, so the search goes on until one of them has a successor.
    for (const Face_s& before : faces)
        if (before.name == face)
            if (const Face_s* found = matching(now, before, by)) return found->name;
    return {};
}

void TreatedFaces_c::Follow(int part, const geoMatrix4x3_t& by) const {
    if (!top.polygon.empty())
        if (const std::vector<Face_s> now = facesOf(part, solids::ModeBody); const Face_s* found = matching(now, top, by))
            edit<db_part_s>(part, [&](db_part_s& record) { record.topFace = found->index + 1; });
    // A top or treatment whose face isn't found again keeps its old number or name.
    if (faces.empty()) return;
    for (const int id : db().Referrers(part, DB_SURFACING))
        if (LiesOnNamedFace(id))
            if (const std::string name = NameOn(part, read<db_surface_s>(id)->face, by); !name.empty())
                edit<db_surface_s>(id, [&](db_surface_s& surface) { surface.face = name; });
}

}  // namespace model::objects
