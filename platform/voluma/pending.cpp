// Operations whose module is not built yet.
#include "fundora/pending_call.h"
#include "voluma/builder.h"
#include "voluma/frame.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"
#include "voluma/solid.h"

// clang-format off
namespace solids {
Solid_t Build(const Body_s&, std::string*) { return pendingCall("Build"), Solid_t(); }
PartFrame_s PlacePart(const Vector_c&, const Vector_c&, const Vector_c&, const Placement_s&, double, double) { return pendingCall("PlacePart"), PartFrame_s(); }
Outline_s SectionOutline(const catalogs::Outlines_t&) { return pendingCall("SectionOutline"), Outline_s(); }
bool SetSection(Body_s&, const std::string&) { return pendingCall("SetSection"), false; }
bool GetSolidExtrema(const Solid_t&, geometry::Extrema_c&) { return pendingCall("GetSolidExtrema"), false; }
Mass_s GetMass(const Solid_t&) { return pendingCall("GetMass"), Mass_s(); }
bool IntersectLine(const Solid_t&, const Vector_c&, const Vector_c&, std::vector<Vector_c>&, double*) { return pendingCall("IntersectLine"), false; }
Section_s IntersectPlane(const Solid_t&, const Vector_c [3]) { return pendingCall("IntersectPlane"), Section_s(); }
int SectionEdgeOwner(const SectionEdge_s&) { return pendingCall("SectionEdgeOwner"), 0; }
const Face_s* FaceOfSectionEdge(const SectionEdge_s&) { return pendingCall("FaceOfSectionEdge"), nullptr; }
std::pair<const Face_s*, const Face_s*> FacesAt(const Solid_t&, const Vector_c&) { return pendingCall("FacesAt"), std::pair<const Face_s*, const Face_s*>(); }
std::vector<Touch_s> FindTouching(const Solid_t&, const Solid_t&, double) { return pendingCall("FindTouching"), std::vector<Touch_s>(); }
std::vector<std::vector<Vector_c>> ContactCurves(const Solid_t&, const Solid_t&) { return pendingCall("ContactCurves"), std::vector<std::vector<Vector_c>>(); }
int TestSolids(const Solid_t&, const Solid_t&) { return pendingCall("TestSolids"), 0; }
std::vector<geometry::Extrema_c> OverlapBoxes(const Solid_t&, const Solid_t&) { return pendingCall("OverlapBoxes"), std::vector<geometry::Extrema_c>(); }
double Distance(const Solid_t&, const Solid_t&) { return pendingCall("Distance"), 0.0; }
std::vector<const Face_s*> FacesToward(const Solid_t&, const Vector_c&, double, double) { return pendingCall("FacesToward"), std::vector<const Face_s*>(); }
double ShadowArea(std::span<const Solid_t>, const Vector_c&) { return pendingCall("ShadowArea"), 0.0; }
Solid_t Unite(const Solid_t&, const Solid_t&) { return pendingCall("Unite"), Solid_t(); }
Solid_t Subtract(const Solid_t&, const Solid_t&) { return pendingCall("Subtract"), Solid_t(); }
Solid_t Common(const Solid_t&, const Solid_t&) { return pendingCall("Common"), Solid_t(); }
Solid_t Transform(const Solid_t&, const geoMatrix4x3_t&) { return pendingCall("Transform"), Solid_t(); }
Solid_t FromMesh(const geometry::PolymeshData_s&, std::string*) { return pendingCall("FromMesh"), Solid_t(); }
geometry::PolymeshData_s ToMesh(const Solid_t&) { return pendingCall("ToMesh"), geometry::PolymeshData_s(); }
unsigned GetSolidMode() { return pendingCall("GetSolidMode"), unsigned(); }
void SetSolidMode(unsigned) { pendingCall("SetSolidMode"); }
int GetSectionMode() { return pendingCall("GetSectionMode"), 0; }
void SetSectionMode(int) { pendingCall("SetSectionMode"); }
const std::vector<SolidError_s>& GetErrors() { static const std::vector<SolidError_s> none; return pendingCall("GetErrors"), none; }
void ClearErrors() { pendingCall("ClearErrors"); }
Solid_t Query_i::sol_create(int, int) { return pendingCall("sol_create"), Solid_t(); }
Solid_t Query_i::sol_create(const SolidRequest_s&) { return pendingCall("sol_create"), Solid_t(); }
int Query_i::sol_face_count(const Solid_t&) { return pendingCall("sol_face_count"), 0; }
int Query_i::sol_vertex_count(const Solid_t&) { return pendingCall("sol_vertex_count"), 0; }
int Query_i::sol_loop_count(const Solid_t&) { return pendingCall("sol_loop_count"), 0; }
int Query_i::sol_edge_count(const Solid_t&) { return pendingCall("sol_edge_count"), 0; }
bool Query_i::sol_is_valid(const Solid_t&) { return pendingCall("sol_is_valid"), false; }
bool Query_i::sol_first_face(const Solid_t&, FaceCursor_s&) { return pendingCall("sol_first_face"), false; }
const Face_s* Query_i::sol_next_face(FaceCursor_s*) { return pendingCall("sol_next_face"), nullptr; }
bool Query_i::sol_first_loop(const Solid_t&, LoopCursor_s&) { return pendingCall("sol_first_loop"), false; }
const Loop_s* Query_i::sol_next_loop(LoopCursor_s*) { return pendingCall("sol_next_loop"), nullptr; }
bool Query_i::sol_first_vertex(const Solid_t&, VertexCursor_s&) { return pendingCall("sol_first_vertex"), false; }
const Vector_c* Query_i::sol_next_vertex(VertexCursor_s*) { return pendingCall("sol_next_vertex"), nullptr; }
bool Query_i::sol_first_edge(const Solid_t&, EdgeCursor_s&) { return pendingCall("sol_first_edge"), false; }
const Edge_s* Query_i::sol_next_edge(EdgeCursor_s*) { return pendingCall("sol_next_edge"), nullptr; }
bool Query_i::sol_face_plane(const Face_s*, Vector_c&, double&) { return pendingCall("sol_face_plane"), false; }
std::vector<Vector_c> Query_i::sol_loop_points(const Solid_t&, const Loop_s&) { return pendingCall("sol_loop_points"), std::vector<Vector_c>(); }
std::vector<Vector_c> Query_i::sol_face_polygon(const Face_s*) { return pendingCall("sol_face_polygon"), std::vector<Vector_c>(); }
Vector_c Query_i::sol_vertex_point(const Solid_t&, int) { return pendingCall("sol_vertex_point"), Vector_c(); }
EdgeGeometry_s Query_i::sol_edge(const Edge_s*) { return pendingCall("sol_edge"), EdgeGeometry_s(); }
void Query_i::SetSolidSource(SolidSource_i*) { pendingCall("SetSolidSource"); }
void Query_i::DropSolids() { pendingCall("DropSolids"); }
CacheStatistics_s Query_i::Statistics() { return pendingCall("Statistics"), CacheStatistics_s(); }
void Query_i::SetCacheLimit(size_t) { pendingCall("SetCacheLimit"); }
Query_i* GetQueryInterface() { return pendingCall("GetQueryInterface"), nullptr; }
int MakeUnfolded(int, bool) { return pendingCall("MakeUnfolded"), 0; }
int MakeUndeformed(int) { return pendingCall("MakeUndeformed"), 0; }
bool SelectShape(int) { return pendingCall("SelectShape"), false; }
int GetSelectedShape() { return pendingCall("GetSelectedShape"), 0; }
void ReleaseShape(int) { pendingCall("ReleaseShape"); }
bool ExpandCutFaces(int, int, const std::function<void(const Face_s&)>&) { return pendingCall("ExpandCutFaces"), false; }
bool IsClosed(const Solid_c&) { return pendingCall("IsClosed"), false; }
}  // namespace solids
