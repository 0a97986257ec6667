#pragma once

// The workshop of the solids: flat polygons over shared points, near the origin. Everything is built, cut and united here; only a finished
// mesh becomes a Solid_c. For the library's own sources.

#include <string>
#include <utility>
#include <vector>

#include "geometry/geo_box_index.h"
#include "geometry/vector_math.h"
#include "voluma/solid.h"

namespace solids {

constexpr double tolerance = 0.01;  // mm: points nearer than this are one, edges shorter than this are none

struct Polygon_s {
    std::vector<std::vector<int>> loops;  // the outer one first, counter-clockwise seen against the normal; holes clockwise
    Vector_c normal;
    double distance = 0;
    int type = FaceSeen, surface = 0;
    std::string name;
};

struct Mesh_s {
    std::vector<Vector_c> points;
    std::vector<Polygon_s> polygons;
    size_t inVain = 0;  // faces that Booleans have worked on without a result
};

geometry::Extrema_c BoxOf(const Mesh_s&);
void SetPlane(const Mesh_s&, Polygon_s&);                                           // from its outer loop
double FarthestFrom(const Mesh_s&, const Polygon_s& plane, const Polygon_s& face);  // how far its corners lie from the plane
int LastSurface(const Mesh_s&);
// Side by side, without a Boolean; surfaces keep apart. Who appends many tells the last surface, and gets the new one.
int Append(Mesh_s&, const Mesh_s&, int lastSurface);
inline void Append(Mesh_s& mesh, const Mesh_s& other) { Append(mesh, other, LastSurface(mesh)); }

Mesh_s MeshOf(const Solid_c&, const Vector_c& origin);  // moved so that `origin` becomes 0
// Null, with the reason, when the mesh does not enclose a volume.
Solid_t SolidOf(Mesh_s&&, const Vector_c& origin, int object, unsigned flags, std::string* error);

// Joins points that are nearly one, unites neighbours in one plane, drops points in the middle of straight edges. Closed meshes stay
// closed.
void Simplify(Mesh_s&, double within = tolerance);
bool IsClosedMesh(const Mesh_s&);  // every edge has its two faces
// Closed, and fit to cut from: no edge without length or with one face on both sides, no corner off its plane, no face that crosses
// itself, is turned over or folded back onto its neighbour.
bool IsSoundMesh(const Mesh_s&);

inline uint64_t EdgeKey(int a, int b) { return (uint64_t(uint32_t(std::min(a, b))) << 32) | uint32_t(std::max(a, b)); }
inline Vector_c PointBetween(const Vector_c& a, const Vector_c& b, double heightA, double heightB) {  // at height 0
    return a + (b - a) * (heightA / (heightA - heightB));
}
using DirectedEdge_t = std::pair<int, int>;
void AddEdges(const std::vector<int>& loop, std::vector<DirectedEdge_t>&);
std::vector<DirectedEdge_t> WithoutOpposites(std::vector<DirectedEdge_t>);  // each edge cancels one that runs back
// Directed edges into loops. False when they do not close.
bool ChainLoops(const Mesh_s&, std::vector<DirectedEdge_t>, const Vector_c& normal, std::vector<std::vector<int>>& loops);
// Loops of one plane into polygons that are like `like`: each hole with the outline around it. One that has none faces the
// other way.
void GroupLoops(const Mesh_s&, std::vector<std::vector<int>> loops, const Polygon_s& like, std::vector<Polygon_s>& polygons);

enum Clip_e { ClipNothing, ClipDone, ClipAll, ClipFailed };
// What lies on the positive side of normal * p = distance goes away; the new faces get `name`. If the mesh has faces named in `end`, only
// what hangs together with them on that side goes.
Clip_e ClipByPlane(Mesh_s&, const Vector_c& normal, double distance, const std::string& name, const std::vector<std::string>& end = {});

struct MeshSection_s {  // closed, counter-clockwise seen against the plane's normal, holes clockwise
    struct Loop_s {
        std::vector<Vector_c> points;
        std::vector<int> polygons;  // polygons[i] was cut between points[i] and the next one
    };
    std::vector<Loop_s> loops;
};
// The section a hair above (side 1) or below (-1) the plane, so that faces in the plane itself are told apart.
// Who asks many times passes an index of the boxes of the polygons.
MeshSection_s Section(const Mesh_s&, const Vector_c& normal, double distance, int side, double within = tolerance,
                      const geoBoxIndex_c* = nullptr);

enum Boolean_e { BooleanUnite, BooleanSubtract, BooleanCommon };
// The result takes the place of `a`; without polygons it is empty. False when no sound result was found; `a` is then as before.
// A mesh that has cost too much in vain gets only one try from then on.
bool Combine(Mesh_s& a, const Mesh_s& b, Boolean_e);
// Faces that were computed apart become one sound body again: what is finer than the tolerance goes, hairline cracks within `region` too.
// False, and the mesh as it was, when they don't close.
bool JoinFaces(Mesh_s&, const geometry::Extrema_c& region);

}  // namespace solids
