#pragma once

// Questions about solids. Points and directions that go in or come out are in the current coordinate system, except where a line says
// "global"; the solids themselves are global.

#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "voluma/solid.h"

namespace solids {

bool GetSolidExtrema(const Solid_t&, geometry::Extrema_c&);  // false, and the box untouched, without a solid

struct Mass_s {
    double volume = 0, area = 0;
    Vector_c moment;  // first moments, global: moment / volume is the centre of gravity
};
Mass_s GetMass(const Solid_t&);

// Points of the surface along a -> b in order, entry and exit in turn; touching an edge counts once. `inside`: length in the material.
bool IntersectLine(const Solid_t&, const Vector_c& a, const Vector_c& b, std::vector<Vector_c>&, double* inside = nullptr);

struct SectionEdge_s {
    const Face_s* face = nullptr;  // that the plane cuts here
};
struct SectionLoop_s {  // edges[i] starts at points[i]
    std::vector<Vector_c> points;
    std::vector<SectionEdge_s> edges;
};
struct SectionPolygon_s {
    std::vector<SectionLoop_s> loops;  // the outer one first
};
struct Section_s {
    std::vector<SectionPolygon_s> polygons;
    Solid_t solid;  // keeps the faces
};
// The plane through the first three points (origin, x point, plane point). A plane on a face gives that face.
Section_s IntersectPlane(const Solid_t&, const Vector_c p[3]);
const Face_s* FaceOfSectionEdge(const SectionEdge_s&);

std::pair<const Face_s*, const Face_s*> FacesAt(const Solid_t&, const Vector_c&);  // faces that meet there; the second null inside a face

struct Touch_s {
    const Edge_s* edge = nullptr;  // of the first solid
    const Face_s* face = nullptr;  // of the second
    Vector_c a, b;                 // the part of the edge that lies on the face
};
std::vector<Touch_s> FindTouching(const Solid_t&, const Solid_t&, double tolerance);

enum SolidRelation_e { SolidsApart = 0, SolidsTouch = 2, SolidsOverlap = 3, FirstInside = 4, SecondInside = 5 };
int TestSolids(const Solid_t&, const Solid_t&);
std::vector<geometry::Extrema_c> OverlapBoxes(const Solid_t&, const Solid_t&);  // of each piece of the common volume
double Distance(const Solid_t&, const Solid_t&);                                // 0 when they meet; negative: one of them is no solid

double ShadowArea(std::span<const Solid_t>, const Vector_c& direction);

// Results are merged and checked. Null when nothing is left or the operation failed.
Solid_t Unite(const Solid_t&, const Solid_t&);
Solid_t Subtract(const Solid_t&, const Solid_t&);
Solid_t Common(const Solid_t&, const Solid_t&);
Solid_t Transform(const Solid_t&, const geoMatrix4x3_t&);                         // global; a mirroring matrix turns the faces round
Solid_t FromMesh(const geometry::PolymeshData_s&, std::string* error = nullptr);  // global
geometry::PolymeshData_s ToMesh(const Solid_t&);

struct HiddenLine_s {                 // settings of the exact views
    bool use = true, hidden = false;  // hide at all; hand out the hidden pieces, too
    bool own = false, on = true;      // tell apart what only the object itself hides
    int bolts = 0, settings[2] = {9, 0};
    unsigned classes = 0x102;  // what hides: 0x102 parts, 0x50A bolts too. The caller chooses the solids by it
    int rest[2] = {};
};
struct HiddenEdge_s {
    int object = 0;
    Vector_c a, b;  // global
    bool visible = true;
    bool byItself = false;  // hidden by its own object only
    int type = EdgeSharp;
};
// Edges divided where their visibility changes, seen against z of the view. Smooth edges only as silhouettes and as lines of flat faces.
// `cancelled` is asked now and then; true ends the work with an empty list.
std::vector<HiddenEdge_s> HiddenLines(std::span<const Solid_t>, const geoTransformation_t& view, const HiddenLine_s& = {},
                                      const std::function<bool()>& cancelled = {});

}  // namespace solids
