#pragma once

// A solid: flat faces that enclose a volume, in global millimetres. Never changed once it is built, shared by everybody who asked
// for it; faces and edges stay where they are as long as somebody holds the solid.

#include <memory>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace solids {

struct Solid_c;
using Solid_t = std::shared_ptr<const Solid_c>;

enum EdgeType_e {
    EdgeSharp = 0,
    EdgeSmooth = 1,   // inside one curved surface
    EdgeTangent = 2,  // between a curved surface and one that goes on from it
    EdgeOfHole = 3,
    EdgeInsidePour = 4,  // in-situ parts of one pour meet here
};

enum FaceType_e { FaceSeen = 1, FacePartition = 2, FacePourBreak = 4, FacePourBreakOther = 8, FaceCovered = 64 };

enum SolidFlag_e { SolidCutLeftOut = 0x1, SolidInPour = 0x200 };

struct Face_s {
    const Solid_c* solid = nullptr;
    int index = 0, firstLoop = 0, loopCount = 0;
    Vector_c normal;      // outward
    double distance = 0;  // normal * p = distance for each point p of the face
    int type = FaceSeen;
    int surface = 0;   // facets of one curved surface share a number from 1; 0: a flat face
    std::string name;  // "a" start, "b" end, "s3" along outline edge 3, "c1234" made by cut 1234, "h1234" by the holes of 1234; survives
                       // changes of length and new cuts
};

struct Loop_s {  // the outer loop of a face comes first, counter-clockwise seen against the normal; holes run clockwise
    int face = 0, type = 0;
    std::vector<int> vertices, edges;  // edges[i] leads from vertices[i] to the next one
};

struct Edge_s {  // each edge once
    const Solid_c* solid = nullptr;
    int index = 0, a = 0, b = 0;  // vertices
    int left = 0, right = 0;      // faces beside a -> b, seen from outside
    int type = EdgeSharp;
};

struct Solid_c {
    std::vector<Vector_c> vertices;
    std::vector<Loop_s> loops;
    std::vector<Face_s> faces;
    std::vector<Edge_s> edges;
    geometry::Extrema_c box;
    int object = 0;      // identifier of the object it stands for
    unsigned flags = 0;  // SolidFlag_e

    Solid_c() = default;
    Solid_c(const Solid_c&) = delete;  // faces and edges point back
    Solid_c& operator=(const Solid_c&) = delete;
};

bool IsClosed(const Solid_c&);  // every edge between two faces, no zero edge or face, a volume above 0, finite coordinates

}  // namespace solids
