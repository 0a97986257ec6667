#pragma once

// A plane face with holes. Its plane is not stored: it is that of the first corner whose edges are not parallel. What needs the plane is
// false for a face without one, and results then keep their value.

#include <string>
#include <utility>
#include <vector>

#include "geometry/geo_point_array.h"
#include "geometry/geo_shape_primitives.h"

namespace geometry {

class Plane_c {
public:
    explicit Plane_c(std::vector<Vector_c> vertices = {}) : vertices(std::move(vertices)) {}
    virtual ~Plane_c() = default;
    Plane_c(const Plane_c&) = default;
    Plane_c& operator=(const Plane_c&) = default;

    virtual bool ProjectPoints(geoPointArray_t& points) const;
    virtual bool IntersectPlane(const Plane_c& other, Vector_c& out1, Vector_c& out2) const;  // two points of the common line
    // With the parallelogram that has the corner a and its neighbours b and c.
    virtual bool IntersectParallelogram(const Vector_c& a, const Vector_c& b, const Vector_c& c, Vector_c& out1, Vector_c& out2) const;

    std::string text;  // carried along

    const std::vector<Vector_c>& GetVertices() const { return vertices; }
    void SetVertices(const Vector_c& a, const Vector_c& b, const Vector_c& c) { vertices = {a, b, c}; }
    void SetVertices(const geoPointArray_t& points) { vertices.assign(points.begin(), points.end()); }
    toolArray_c<geoPointArray_t>& Holes() { return holes; }
    const toolArray_c<geoPointArray_t>& GetHoles() const { return holes; }
    void SetHoles(const toolArray_c<geoPointArray_t>& loops) { holes = loops; }
    int GetAttributeA() const { return attributeA; }
    int GetAttributeB() const { return attributeB; }
    int GetAttributeC() const { return attributeC; }
    void SetAttributeA(int value) { attributeA = value; }
    void SetAttributeB(int value) { attributeB = value; }
    void SetAttributeC(int value) { attributeC = value; }

    bool GetSystemPoints(Vector_c& origin, Vector_c& x, Vector_c& y) const;
    bool GetNormal(Vector_c& normal) const;
    bool GetExtrema(Vector_c& min, Vector_c& max) const;
    friend bool operator==(const Plane_c& a, const Plane_c& b);  // the same loops from the same vertex on, within 0.01

    // Points. Inside: the boundaries of the loops belong to the face.
    bool ProjectPoint(const Vector_c& point, Vector_c& out) const;
    bool IsPointNearPlane(const Vector_c& point, double distance) const;
    bool IsPointInsideOuterLoop(const Vector_c& point, double threshold) const;  // by more than the threshold
    // `hole` becomes 0 outside the outer loop and k + 1 in hole k.
    bool IsPointInside(const Vector_c& point, double boundaryTolerance, double planeTolerance, int* hole = nullptr,
                       bool* offPlane = nullptr) const;
    bool GetNearestPoint(const Vector_c& point, double boundaryTolerance, Vector_c& out, bool& inside) const;
    bool LocatePointOnBoundary(const Vector_c& point, double tolerance, std::vector<int>& edges, std::vector<double>& fromStart,
                               std::vector<double>& toEnd) const;

    // Lines and other faces
    bool GetLineIntersection(const Vector_c& p1, const Vector_c& p2, Vector_c& out, double& t) const;
    bool GetLoopIntersections(const Vector_c& p1, const Vector_c& p2, geoPointArray_t& out) const;  // appends
    bool GetCommonPoint(const Plane_c& second, const Plane_c& third, Vector_c& out) const;
    bool GetCommonPointInside(const Plane_c& second, const Plane_c& third, Vector_c& out) const;
    // Where the faces cross, without regard to holes; appends, and answers the number of segments found.
    int GetIntersectionSegments(const Plane_c& other, std::vector<Segment_t>& out, double tolerance) const;
    int GetIntersectionSegmentsWithFallback(const Plane_c& other, std::vector<Segment_t>& out, double tolerance) const;  // corner to corner

    bool ToLocal(geoPointArray_t& points) const;
    bool ToGlobal(geoPointArray_t& points) const;
    bool PointToLocal(Vector_c& point) const;
    void ReverseOrientation();  // of all loops; their first vertices stay the first

private:
    geoPointArray_t OuterLoop() const;

    std::vector<Vector_c> vertices;
    toolArray_c<geoPointArray_t> holes;
    int attributeA = 5, attributeB = 0, attributeC = 0;
};

}  // namespace geometry

// The points where the edges of a polygon cross a face, and the segments from each to the next. Both append and answer the new count.
int geo_face_crossing_points(const geometry::Plane_c&, const std::vector<Vector_c>& polygon, std::vector<Vector_c>& out, double tolerance);
int geo_face_crossing_segments(const geometry::Plane_c&, const std::vector<Vector_c>& polygon, std::vector<geometry::Segment_t>& out,
                               double tolerance);
