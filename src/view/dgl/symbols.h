#pragma once

// Symbols of 3-D views: defined once in a layer, from a file or from geometry, and placed any number of times.

#include <array>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "view/scene/graphics_primitives.h"

struct dglSymbol_t {
    int kind = 0, variant = 0;  // its key: mostly the selection type of the object, and the look
    std::string file;           // along GRK_SYMBOLPATH; a grey cross stands for one that can't be read
    double scale = 1;
    int highlight = 0;                             // 100 to 102: wide lines
    std::optional<std::array<float, 4>> colour{};  // in place of the file's
    bool isUnlit = false;
    bool isInFront = true;  // no part hides a flat one: most stand on a part or inside it
};
int dglAddSymbol(glObject_t&, int subId, int layerType, const dglSymbol_t&, const glPlacement_t&);  // not 0: placed

// In place of the one that the object has there as a whole, where it stands. 0: it has none.
int dglExchangeSymbol(const glObject_t&, int layerType, const dglSymbol_t&);
int dglGetSymbolFromFile(const glObject_t&, int layerType, const dglSymbol_t&);  // defined when it is missing; 0 none
const std::string& dglGetSymbolPath();

struct dglMeshLoop_t {
    glLoop_t points;
    std::vector<std::array<float, 2>> uv{};  // of a texture, for each point; or none
};
// Defined where it is shown, and placed as piece subVariant. The symbol; 0 none.
int dglAddMeshSymbol(glObject_t&, int variant, int subVariant, int kind, std::span<const dglMeshLoop_t>, int layerType, int material);
int dglAddLineSymbol(glObject_t&, int variant, int subVariant, int kind, std::span<const glSegment_t>, int layerType, int material,
                     int style);
int dglAddPolylineSymbol(glObject_t&, int variant, int subVariant, int kind, std::span<const Vector_c>, int layerType, int material,
                         int style);

int dglShowTemporaryPolyline(int world, std::span<const Vector_c>, int colour);  // global, in wide lines. Not 0: shown
