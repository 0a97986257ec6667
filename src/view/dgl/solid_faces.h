#pragma once

// The faces and edges of a solid as geometry of a graphics object, in its part (subId, 0). Answers: something was added.

#include <array>
#include <vector>

#include "view/dgl/view_colors.h"
#include "voluma/solid.h"

// Faces at pour breaks go to part (subId, 3), in the material of cut faces. Without allFaces only those that are seen from outside.
bool dglCreateSolidFaces(const solids::Solid_c&, int subId, glObject_t&, bool allFaces, const dglMaterialTable_t&, int layerType);

struct dglTiles_t {  // a pattern that repeats on a surface
    double width = 0, height = 0;
    struct Entry_s {
        std::array<double, 6> measures{};  // x, y, width, height, angle; as in "lumora/tiles.h"
        std::array<int, 3> colour{};
    };
    std::vector<Entry_s> entries;       // one over the other
    double x = 0, y = 0, rotation = 0;  // where it starts from the object's origin; degrees
};
// Each face as a symbol with the pattern, just before the face itself. Courses are level on walls. Layer types 16 and 32.
bool dglCreateTiledSolidFaces(const solids::Solid_c&, glObject_t&, bool allFaces, const dglTiles_t&, int layerType);

enum dglEdgeMode_e { DGL_EDGES_SOLID = 1, DGL_EDGES_BROKEN = 4 };  // none where a surface is smooth: they would cover a tube

// within: only the edges that reach into this box.
bool dglCreateSolidEdges(const solids::Solid_c&, glPart_t, glObject_t&, dglEdgeMode_e, const geometry::Extrema_c* within = nullptr);
bool dglAddSolidEdgesAndMaterial(const solids::Solid_c&, int subId, glObject_t&, int material, dglEdgeMode_e, int layerType);

// Of a corner of a loop: that of its face, turned towards the faces into which that runs smoothly there.
Vector_c dglGetSolidVertexNormal(const solids::Solid_c&, const solids::Loop_s&, size_t corner);
