/*
 * Manages work planes, the coordinate systems of views and the faces found along a ray, all in one
 * Planes_s per model. Points come in and go out in the current system, are turned into global ones
 * for the work, and systemThrough makes a system from three of them. SetWorkPlane changes both the
 * remembered handle and the current system of the geometry, and BasePlaneScope puts both back. A
 * face search cuts the ray to the box of the model, tests the solids along it, and showFace gives
 * the hit a handle that stays valid until it is removed or tracking is reset.
 */
#include "corpa/model/planes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <tuple>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "fundora/search_tree.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

// Has no entry in the map of planes: SetWorkPlane lets it pass explicitly, and
// GetPlaneTransformation answers with a default transformation. Created planes therefore start at
// 2.
constexpr int globalPlane = 1;

struct Ucs_s {
    geoTransformation_t system;
    bool active = false;
};
struct Face_s {
    int part = 0;
    std::string name;
    FacePolygon_s polygon;
};
struct Planes_s {
    std::map<int, geoTransformation_t> planes;  // beside the global one
    int next = globalPlane + 1, current = globalPlane;
    int editContext = 0;

    std::map<int, Ucs_s> systems;  // by view
    int cursorView = 0;
    // Raised by the two cursor setters, read and lowered by EndCursorFeedback.
    bool changing = false;

    std::map<int, Face_s> faces;  // shown ones, by handle
    // Goes on counting after ResetFaceTracking, so an old handle cannot come to mean another face.
    int nextFace = 1;
    bool tracking = false;
};
Planes_s& planes() { return perModel<Planes_s>(); }

// False when the points lie on a line.
bool systemThrough(const Vector_c& origin, const Vector_c& onX, const Vector_c& onPlane, geoTransformation_t& system) {
    const Vector_c x = geometry::Normalised(onX - origin);
    // As x has length 1, the length of z is the distance of the third point from the x axis. For
    // origin 0, x point (1,0,0) and plane point (3,5,0), z is (0,0,5) and y becomes (0,1,0).
    // `system` is set only on success.
    const Vector_c z = geometry::Cross(x, onPlane - origin);
    if (geometry::Length(z) < 1e-6) return false;
    system = geometry::CoordinateSystem(origin, x, geometry::Cross(geometry::Normalised(z), x));
    return true;
}

int keepPlane(const geoTransformation_t& system) {
    planes().planes[planes().next] = system;
    // Handles are not reused, so a released one stays unknown to SetWorkPlane.
    return planes().next++;
}

// ---- Faces under the pointer

struct Hit_s {
    double distance = 0;
    const solids::Face_s* face = nullptr;
    solids::Solid_t solid;
};

bool isInside(const std::vector<Vector_c>& loop, const Vector_c& p, const Vector_c& normal) {  // winding in the face's plane
    // Adds up the signed angles under which p sees the edges: about 6.28 in all from inside, 0
    // from outside, hence the limit of 3 between them. The sign depends on the direction of the
    // loop, so only the size counts. The normal must have length 1, or the angles come out wrong.
    double angle = 0;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c a = loop[i] - p, b = loop[(i + 1) % loop.size()] - p;
        angle += std::atan2(geometry::Dot(geometry::Cross(a, b), normal), geometry::Dot(a, b));
    }
    return std::abs(angle) > 3;
}

std::vector<Vector_c> pointsOf(const solids::Solid_c& solid, const solids::Loop_s& loop) {
    std::vector<Vector_c> points;
    for (const int vertex : loop.vertices) points.push_back(solid.vertices[static_cast<size_t>(vertex)]);
    return points;
}

// The nearest face of the solid that the ray meets.
void hitSolid(const solids::Solid_t& solid, const Vector_c& from, const Vector_c& direction, Hit_s& nearest) {
    for (const solids::Face_s& face : solid->faces) {
        const double slope = geometry::Dot(face.normal, direction);
        // A ray parallel to the face has no single meeting point, and the division below would
        // fail.
        if (std::abs(slope) < 1e-12) continue;
        const double distance = (face.distance - geometry::Dot(face.normal, from)) / slope;
        // Faces behind the start, or no nearer than the best hit so far, are left out before the
        // costlier test of the loops.
        if (distance < 0 || (nearest.face && distance >= nearest.distance)) continue;
        const Vector_c p = from + direction * distance;
        bool inside = false;
        // Each loop around the point flips the answer: inside the outline gives true, inside a
        // hole as well gives false again.
        for (int i = 0; i < face.loopCount; ++i)
            inside ^= isInside(pointsOf(*solid, solid->loops[static_cast<size_t>(face.firstLoop + i)]), p, face.normal);
        // The solid goes along, as showFace reads its loops and vertices.
        if (inside) nearest = {distance, &face, solid};
    }
}

// Where the ray runs inside the box; false when it misses it.
bool clipRay(const geometry::Extrema_c& box, const Vector_c& from, const Vector_c& direction, double& near, double& far) {
    // Starting at 0 keeps the part of the box behind the start out; a start inside the box gives
    // 0.
    near = 0;
    far = 1e12;
    for (const auto& [low, high, start, step] :
         {std::tuple(box.min.x, box.max.x, from.x, direction.x), std::tuple(box.min.y, box.max.y, from.y, direction.y),
          std::tuple(box.min.z, box.max.z, from.z, direction.z)}) {
        // The ray does not move along this axis: it either stays between the two sides or misses
        // the box.
        if (std::abs(step) < 1e-12) {
            if (start < low || start > high) return false;
            continue;
        }
        const double a = (low - start) / step, b = (high - start) / step;
        // Min and max put entry and exit in order for either direction: sides 10 and 20, start 30
        // and step -1 give a = 20 and b = 10, so the ray enters at 10.
        near = std::max(near, std::min(a, b));
        far = std::min(far, std::max(a, b));
    }
    return near <= far;
}

bool modelBox(geometry::Extrema_c& box) {
    const int before = srchGetCurrentSearchTree();
    srchSetCurrentSearchTree(1);
    const bool found = gettreeminmax(box);
    // The current tree is shared state, so it is put back before returning, whether a box was
    // found or not.
    srchSetCurrentSearchTree(before);
    return found;
}

// Modes: 0 outline, 1 with holes, 2 with cuts, 3 both. Without cuts the face is that of the uncut part.
unsigned solidModeFor(int mode) {
    // Modes 2 and 3 give the same solid; the bit for holes matters only without cuts.
    return mode & 2 ? solids::ModeUsual : solids::ModeBody | solids::ModeCornerChamfers | (mode & 1 ? solids::ModeBoltHoles : 0u);
}

int showFace(const Hit_s& hit, int mode, FacePolygon_s& polygon) {
    const solids::Face_s& face = *hit.face;
    polygon = {};
    polygon.kind = mode ? 2 : 1;
    polygon.part = hit.solid->object;
    for (int i = 0; i < face.loopCount; ++i) {
        std::vector<Vector_c> loop = pointsOf(*hit.solid, hit.solid->loops[static_cast<size_t>(face.firstLoop + i)]);
        // Solids are global, while the caller expects its own current system.
        for (Vector_c& p : loop) p = geometry::ToLocal(p);
        // The first loop of a face is its outline, each further one a hole.
        if (i == 0)
            polygon.points = std::move(loop);
        else
            polygon.holes.push_back(std::move(loop));
    }
    for (const auto& [handle, shown] : planes().faces)  // the same face keeps its handle while the pointer moves over it
        if (shown.part == polygon.part && shown.name == face.name) return handle;
    planes().faces[planes().nextFace] = {polygon.part, face.name, polygon};
    return planes().nextFace++;
}

}  // namespace

// ---- Work planes

int ModelPlanes_i::GetWorkPlane() { return planes().current; }
bool ModelPlanes_i::SetWorkPlane(int plane) {
    if (plane != globalPlane && !planes().planes.contains(plane)) return false;
    planes().current = plane;
    // Commands read the system from the geometry, not from the handle, so both must change
    // together.
    geometry::SetCurrent(GetPlaneTransformation(plane));
    return true;
}
int ModelPlanes_i::CreateWorkPlane(const WorkPlane_s& plane) {
    geoTransformation_t system;
    return systemThrough(plane.p[0], plane.p[1], plane.p[2], system) ? keepPlane(system) : 0;
}
void ModelPlanes_i::ReleaseWorkPlane(int plane) {
    planes().planes.erase(plane);
    // The released plane must not remain current, as its handle would then lead to nothing.
    if (planes().current == plane) planes().current = globalPlane;
}

int ModelPlanes_i::GetBasePlane(int editorObject, bool& created) {
    created = false;
    if (editorObject < 11) return globalPlane;
    Vector_c p[3];
    {
        // CreateWorkPlane takes global points, so the coordinate system is asked for under the
        // default one. The scope ends before the plane is made.
        const geometry::SystemScope global({});
        if (!Model_i::Get()->GetCoordinateSystem(editorObject, p)) return 0;
    }
    const int plane = CreateWorkPlane({{p[0], p[1], p[2]}});
    // Zero means that the points lie on a line; then there is nothing for the caller to release.
    created = plane != 0;
    return plane;
}
geoTransformation_t ModelPlanes_i::GetPlaneTransformation(int plane) {
    const auto found = planes().planes.find(plane);
    return found == planes().planes.end() ? geoTransformation_t() : found->second;
}
void ModelPlanes_i::ResetWorkPlanes(const std::string&) { SetWorkPlane(globalPlane); }

// The old system and handle are read before the body changes them. If there is no plane, `set`
// stays false and the work plane is not touched.
BasePlaneScope::BasePlaneScope(int editorObject) : before(geometry::Current()), previous(Model_i::Get()->GetWorkPlane()) {
    plane = Model_i::Get()->GetBasePlane(editorObject, created);
    set = plane && Model_i::Get()->SetWorkPlane(plane);
}
BasePlaneScope::~BasePlaneScope() {
    if (set) Model_i::Get()->SetWorkPlane(previous);
    if (created) Model_i::Get()->ReleaseWorkPlane(plane);
    // Must come last, as SetWorkPlane above also sets the current system.
    geometry::SetCurrent(before);  // it may never have been one of the planes
}

int ModelPlanes_i::GetEditContext() { return planes().editContext; }
int ModelPlanes_i::SetEditContext(int component) { return std::exchange(planes().editContext, component); }
int ModelPlanes_i::GetActiveEditorObject() {
    const int sketch = Model_i::Get()->GetCurrentSketch();
    // An open sketch goes before the edited component.
    return sketch ? sketch : Model_i::Get()->GetEditedComponentId();
}

// ---- User coordinate systems of views

bool ModelPlanes_i::SetUcsOrigin(const Vector_c& origin, int view) {
    Ucs_s& ucs = planes().systems[view];
    // An active system keeps its axes and only moves; without one, the axes are those of the
    // current system, even if a switched-off one was stored.
    if (!ucs.active) ucs.system = geometry::Current();
    const geoMatrix4x3_t& m = ucs.system.toGlobal;
    ucs.system =
        geometry::CoordinateSystem(geometry::ToGlobal(origin), {m.r[0][0], m.r[1][0], m.r[2][0]}, {m.r[0][1], m.r[1][1], m.r[2][1]});
    return ucs.active = true;
}
bool ModelPlanes_i::SetUcsByPoints(const Vector_c& origin, const Vector_c& x, int view) {
    const geoMatrix4x3_t m = geometry::Current().toGlobal;
    const Vector_c normal{m.r[0][2], m.r[1][2], m.r[2][2]};
    const Vector_c from = geometry::ToGlobal(origin), to = geometry::ToGlobal(x);
    geoTransformation_t system;
    // The third point is the x direction turned by 90 degrees in the current plane: normal (0,0,1)
    // and direction (2,0,0) give (0,2,0). A direction along the normal gives no such point, and
    // the view keeps what it had.
    if (!systemThrough(from, to, from + geometry::Cross(normal, to - from), system)) return false;
    planes().systems[view] = {system, true};
    return true;
}
bool ModelPlanes_i::ToggleUcs(int view) {
    const auto found = planes().systems.find(view);
    if (found == planes().systems.end()) return false;
    // The system stays stored while it is off, so the next toggle brings it back.
    found->second.active = !found->second.active;
    return true;
}
bool ModelPlanes_i::ResetUcs(int view) { return planes().systems.erase(view) > 0; }
bool ModelPlanes_i::SetUcsCursor(int, const Vector_c&) { return planes().changing = true; }
bool ModelPlanes_i::SetUcsTwoPointCursor(int, const Vector_c&) { return planes().changing = true; }

bool ModelPlanes_i::ToSnapSystem(std::span<Vector_c> points) {
    const auto found = planes().systems.find(planes().cursorView);
    if (found == planes().systems.end() || !found->second.active) return false;
    // Two steps, from the current system to global and from there into that of the view under the
    // cursor.
    for (Vector_c& p : points) p = geometry::TransformPoint(found->second.system.toLocal, geometry::ToGlobal(p));
    return true;
}
int ModelPlanes_i::GetSnapContext() {
    const auto found = planes().systems.find(planes().cursorView);
    // Same condition as in ToSnapSystem, so a view other than 0 means that points would be
    // converted.
    return found != planes().systems.end() && found->second.active ? planes().cursorView : 0;
}
void ModelPlanes_i::SetCursorView(int view) { planes().cursorView = view; }
int ModelPlanes_i::EndCursorFeedback() { return std::exchange(planes().changing, false); }

// ---- Faces

int ModelPlanes_i::FindFace(const Vector_c& from, const Vector_c& direction, int mode, const std::function<bool(int)>& isShown,
                            FacePolygon_s& polygon) {
    // Set even if no face is found; only ResetFaceTracking ends it.
    planes().tracking = true;
    polygon = {};
    const Vector_c start = geometry::ToGlobal(from), along = geometry::Normalised(geometry::DirectionToGlobal(direction));
    if (geometry::Length(along) == 0) return 0;
    // Must live until the search is over, as sol_create is called under it.
    const solids::SolidMode scope(solidModeFor(mode));
    Hit_s nearest;
    const auto test = [&](int part) {
        if (isShown && !isShown(part)) return;
        if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part)) hitSolid(solid, start, along, nearest);
    };

    // From near to far in pieces, so that only what lies along the ray is looked at.
    geometry::Extrema_c all;
    double begin, end;
    if (!modelBox(all) || !clipRay(all, start, along, begin, end)) return nearest.face ? showFace(nearest, mode, polygon) : 0;
    constexpr int pieces = 32;
    // A long part turns up in several pieces, but needs to be tested only once.
    std::set<int> tested;
    for (int i = 0; i < pieces; ++i) {
        const double from = begin + (end - begin) * i / pieces, to = begin + (end - begin) * (i + 1) / pieces;
        // A hit may lie beyond the piece in which its part was found, so the search ends only when
        // a piece starts behind it. With pieces of 100 and a hit at 250, those from 100 and 200
        // are still searched, and the one from 300 is not.
        if (nearest.face && nearest.distance <= from) break;
        geometry::Extrema_c piece;
        piece.Add(start + along * from);
        piece.Add(start + along * to);
        for (const int id : Model_i::Get()->ObjectsInBox(piece))
            if (const store::Object_s* row = db().Find(id); row && row->type == DB_PART && tested.insert(id).second) test(id);
    }
    return nearest.face ? showFace(nearest, mode, polygon) : 0;
}

int ModelPlanes_i::FindFaceThrough(const Vector_c p[4], FacePolygon_s& polygon) {
    Vector_c corners[4];
    std::transform(p, p + 4, corners, geometry::ToGlobal);
    geometry::Extrema_c around;
    for (const Vector_c& corner : corners) around.Add(corner);
    // The box of four points in one plane may have no thickness; the margin lets it reach the
    // parts that touch it.
    around.Grow(1);
    for (const int part : Model_i::Get()->ObjectsInBox(around)) {
        const store::Object_s* row = db(store::CurrentDb()).Find(part);
        if (!row || row->type != DB_PART) continue;
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
        if (!solid) continue;
        for (const solids::Face_s& face : solid->faces) {
            const auto lies = [&](const Vector_c& corner) { return std::abs(geometry::Dot(face.normal, corner) - face.distance) < 0.1; };
            // The middle is tested against the outline, since corners may lie right on it, where
            // the sum of angles is undecided. Holes are not looked at.
            const Vector_c middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4;
            if (std::ranges::all_of(corners, lies) &&
                isInside(pointsOf(*solid, solid->loops[static_cast<size_t>(face.firstLoop)]), middle, face.normal))
                return showFace({0, &face, solid}, 0, polygon);
        }
    }
    return 0;
}
void ModelPlanes_i::ResetFaceTracking() {
    planes().tracking = false;
    planes().faces.clear();
}
bool ModelPlanes_i::IsFaceTracking() { return planes().tracking; }
bool ModelPlanes_i::GetShownFace(int face, FacePolygon_s& polygon) {
    const auto shown = planes().faces.find(face);
    if (shown == planes().faces.end()) return false;
    // A copy, so it outlives RemoveShownFace and ResetFaceTracking.
    polygon = shown->second.polygon;
    return true;
}
bool ModelPlanes_i::RemoveShownFace(int face) { return planes().faces.erase(face) > 0; }

}  // namespace model
