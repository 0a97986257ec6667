#pragma once

// Small shapes for drawers and commands: boxes with faces, arrowheads, corner arcs, and what they do with extrema boxes.

#include <list>
#include <utility>
#include <vector>

#include "geometry/geo_extrema.h"

namespace geometry {

// More of Extrema_c
inline void Merge(Extrema_c& box, const Extrema_c& other) { geo_extrema_extend(other, box); }
bool AddPoint(Extrema_c&, const Vector_c& point);  // ignores what lies outside by 0.001 or less; true when the box has grown
inline void Shrink(Extrema_c& box, double by) { geo_extrema_grow(box, -by); }
inline Vector_c GetCentre(const Extrema_c& box) { return (box.min + box.max) / 2; }
bool IsFlat(const Extrema_c&);                                                     // thinner than 0.001 along an axis
bool HasSameSizeWithin(const Extrema_c& a, const Extrema_c& b, double tolerance);  // wherever they lie
inline bool HasSameSize(const Extrema_c& a, const Extrema_c& b) { return HasSameSizeWithin(a, b, 0.05); }
inline bool Overlaps(const Extrema_c& a, const Extrema_c& b, double margin) {  // by at least the margin
    return geo_extrema_overlap_tolerance(a, b, -margin);
}
inline void GetCorners(const Extrema_c& box, geoPointArray_t& points) { geo_extrema_corner_array(points, box.min, box.max); }

struct Segment_t {
    Vector_c start, end;
    friend bool operator==(const Segment_t&, const Segment_t&) = default;
};
inline void AppendSegment(std::vector<Segment_t>& segments, const Vector_c& start, const Vector_c& end) {
    segments.push_back({start, end});
}

struct ShapePrimitive_t {
    std::vector<Vector_c> vertices;
    std::list<std::vector<int>> faces;  // each a loop of indices of vertices
};
ShapePrimitive_t MakeBox(const Vector_c& origin, const Vector_c& a, const Vector_c& b, const Vector_c& c);  // spanned by three edges

// Walks the edges of all faces, one face after the other: `for (ShapeEdgeCursor edge(shape); !edge.IsAtEnd(); ++edge)`.
class ShapeEdgeCursor {
public:
    explicit ShapeEdgeCursor(const ShapePrimitive_t& shape) : shape(&shape), face(shape.faces.begin()) { SkipEmptyFaces(); }
    static ShapeEdgeCursor End(const ShapePrimitive_t& shape) {
        ShapeEdgeCursor end(shape);
        end.face = shape.faces.end();
        end.index = 0;
        return end;
    }

    bool IsAtEnd() const { return face == shape->faces.end(); }
    ShapeEdgeCursor& operator++() {
        if (++index == face->size()) {
            ++face;
            index = 0;
            SkipEmptyFaces();
        }
        return *this;
    }
    std::pair<int, int> GetEdge() const { return {(*face)[index], (*face)[(index + 1) % face->size()]}; }  // two indices of vertices
    Segment_t GetSegment() const {
        const auto [from, to] = GetEdge();
        return {shape->vertices.at(static_cast<size_t>(from)), shape->vertices.at(static_cast<size_t>(to))};
    }
    friend bool operator==(const ShapeEdgeCursor& a, const ShapeEdgeCursor& b) { return a.face == b.face && a.index == b.index; }

private:
    void SkipEmptyFaces() {
        while (!IsAtEnd() && face->empty()) ++face;
    }

    const ShapePrimitive_t* shape;
    std::list<std::vector<int>>::const_iterator face;
    size_t index = 0;
};

// The tip and the two ends of the barbs, which stand level, `width` apart. Without a direction: false, and no change.
bool MakeArrowhead(const Vector_c* direction, double length, double width, const Vector_c* tip, geoPointArray_t& out);

// Two arcs about the corner, each as start, middle and end: from the farther of the two points and from the nearer one, both up to the
// direction of the other. False when the three points make no frame (nothing is written) or the nearer one lies on the corner.
bool MakeCornerArcs(const Vector_c& corner, const Vector_c& first, const Vector_c& second, Vector_c points[6]);

double GetDirectionAngle(const Vector_c&);  // from the x axis, negative for a negative y

}  // namespace geometry
