#pragma once

// A model repeats its parts: the geometry of one serves all that differ by nothing but their place.

#include "view/scene/graphics_objects.h"

struct DxShape_s;

bool glTakeOverShape(glObject_t&, glPart_t, const DxShape_s&);    // false: no part of the layer has it, so it must be built
void glNameShape(const glObject_t&, glPart_t, const DxShape_s&);  // of a part that was just built
