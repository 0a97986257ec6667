#pragma once

// Meshes from what the rest of the system holds: index loops, polygons with holes, segments. Vertices that coincide are joined on the way.
// No builder throws for a bad description: null is the answer when there is no mesh in it.

#include "geometry/geo_polymesh.h"

namespace geometry {

struct PolymeshData_t {
    std::vector<Vector_c> vertices;
    std::vector<PolymeshFace_t> faces;
    std::vector<PolymeshEdge_t> edges;
};

// From indices. Vertices closer than the tolerance are joined; the list is then sorted. With a tolerance of 0 everything stays as it is.
std::unique_ptr<Polymesh_c> CreatePolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                           double tolerance, int& errorCode);  // a PolymeshErrorCode_e, written on failure only
std::unique_ptr<Polymesh_c> CreatePolymeshWithEdges(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                                    const std::vector<PolymeshEdge_t>& edges, double tolerance);
std::unique_ptr<Polymesh_c> CreatePolymeshFromLoops(const std::vector<Vector_c>& vertices, const std::vector<PolymeshLoop_t>& loops,
                                                    double tolerance);

// From coordinates. Corners up to 0.01 apart become one vertex; a segment that does not run between two of them gives no edge.
std::unique_ptr<Polymesh_c> CreatePolymeshFromPolygons(const std::vector<PolygonWithHoles_c>& polygons);
std::unique_ptr<Polymesh_c> CreatePolymeshFromPolygonsAndSegments(const std::vector<PolygonWithHoles_c>& polygons,
                                                                  const std::vector<PolymeshFlaggedSegment_t>& segments);
std::unique_ptr<Polymesh_c> CreatePolymeshFromOuterLoops(const std::vector<Polygon_c>& loops);

// The band of four-cornered faces that a polyline sweeps along a direction between two planes. The planes stand across the axis that is
// nearest to the direction, each through one of the points.
std::unique_ptr<Polymesh_c> SweepPolylineToPolymesh(const std::vector<Vector_c>& polyline, const Vector_c& direction,
                                                    const Vector_c planePoints[2]);

PolymeshData_t MergePolygonVertices(const std::vector<PolygonWithHoles_c>& polygons);
// An index without a vertex stays one, for the mesh to report.
PolymeshData_t MergeDuplicateVertices(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                                      const std::vector<PolymeshEdge_t>& edges, double tolerance);

// Polygons of one plane (parallel, less than 0.8 apart) in one group.
enum geoCoplanarGrouping_e {
    geoGroupByPlane = 0,
    geoGroupByOutline = 1,  // and with the same outline
    geoGroupByLoops = 2,    // and with the same holes
};
std::vector<std::vector<PolygonWithHoles_c>> GroupCoplanarPolygons(const std::vector<PolygonWithHoles_c>& polygons,
                                                                   geoCoplanarGrouping_e mode = geoGroupByPlane);
std::vector<PolygonWithHoles_c> MergeCoplanarPolygons(const std::vector<PolygonWithHoles_c>& polygons);  // each plane's polygons united

}  // namespace geometry
