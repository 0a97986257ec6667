#pragma once

// Figures that are shown once, in the library layer of one view: dimensions, boxes, temporary graphics. Points are global.

#include "view/scene/graphics_primitives.h"

inline constexpr int dglNoObject = -3;                 // the identifier of graphics that stand for no model object
inline constexpr unsigned dglTemporaryFlags = 0x8000;  // of their graphics objects

// These become the piece that the graphics object names, in place of an older one.
bool dglAddLineFigure(glObject_t&, std::span<const glSegment_t>, int material, int style = GL_STYLE_SOLID);
bool dglAddFaceFigure(glObject_t&, glLoop_t, int material);
bool dglAddFigure(glObject_t&, std::vector<glSegment_t>, std::vector<glTriangle_t>, int material);

bool dglDeleteFigure(GlLayerRow&, int id, int subId, int subSubId);  // or a text; false: there was none

std::vector<glSegment_t> dglSegmentsOf(std::span<const Vector_c> polyline);
