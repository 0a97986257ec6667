#pragma once

// What the calls of the 3-D rendering kit's client layer have in common.
//
// Each takes the handle of a kit context first, then the handles of the objects that it works on, and answers one of the codes below.
// Lengths are metres. Where a call does not say otherwise, it answers DZ_ERROR_FAILED when the kit refuses. User-interface thread only.

#include <source_location>

#include "lumora/types.h"

enum dzxResult_e : int {
    DZ_ERROR_OK = 0,
    DZ_ERROR_FAILED = 1,
    DZ_ERROR_INVALID_VALUE = 2,
    DZ_ERROR_NO_CONTEXT = 3,  // also: the kit is not loaded
    DZ_ERROR_NO_WINDOW = 4,
    DZ_ERROR_NO_LAYER = 5,  // also: a layer of another kind
    DZ_ERROR_NO_VIEW = 6,
    DZ_ERROR_NO_SCENE = 7,
    DZ_ERROR_SCENE_CONTEXT = 8,
    DZ_ERROR_INTERACTOR = 9,
    DZ_ERROR_RENDERING_DEVICE = 10,
    DZ_ERROR_RENDERER = 11,
    DZ_ERROR_RESOURCE = 12,
};

struct dzxColour_s {  // 0 to 1 each; the kit keeps bytes
    float red = 0, green = 0, blue = 0, alpha = 1;
};

struct dzxSegment_s {
    DxPoint_s start, end;
};

// Creations tell the kit where they come from, for its report of what was never deleted. Callers leave the argument out.
using dzxPlace_t = std::source_location;

unsigned char dzx_colourtobyte(double component);  // limited to 0 to 1, rounded
float dzx_bytetocolour(unsigned char);
int dzx_roundtoint(double);  // halves away from zero, limited to ±2147483647; 0 for what is no number
