#pragma once

// Lines and triangles of a few objects as a camera sees them: opaque triangles cut from the lines what they hide, whichever comes first.
// Global millimetres.

#include <array>
#include <vector>

#include "view/scene/kit_calls.h"

class PrimitiveStore {
public:
    using Segment_t = std::array<Vector_c, 2>;
    using Triangle_t = std::array<Vector_c, 3>;

    struct Line_s {
        int object;
        Segment_t visible, whole;
    };
    struct Face_s {
        int object;
        Triangle_t corners;  // anticlockwise for the camera
    };

    explicit PrimitiveStore(const glCamera_t& camera) : camera(camera) {}

    int AddObject(bool isSeenThrough, bool isTwoSided);  // its number, from 0
    void AddLine(int object, const Segment_t& part, const Segment_t& whole);
    void AddTriangle(int object, Triangle_t);  // not what has no area, nor the back of a one-sided object

    const std::vector<Line_s>& Lines() const { return lines; }
    std::vector<Face_s> Triangles() const;  // the opaque ones first

private:
    struct Object_s {
        bool isSeenThrough, isTwoSided;
    };

    void Hide(std::vector<Line_s>&, const Triangle_t&) const;

    const glCamera_t camera;
    std::vector<Object_s> objects;
    std::vector<Line_s> lines;
    std::vector<Face_s> opaque, seenThrough;
};
