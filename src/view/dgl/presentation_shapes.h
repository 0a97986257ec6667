#pragma once

// What the visitors that bring primitives of drawings into 3-D views have in common.

#include <vector>

#include "plana/presentation.h"
#include "view/scene/graphics_primitives.h"

inline bool dglIsInvisibleColour(int colour) { return colour == 0 || colour == 150; }

std::vector<Vector_c> dglPointsOfArc(const grprArcSegmentPrimitive_ci&);                    // 14, from its start to its end
std::vector<glSegment_t> dglDashesOf(const Vector_c& a, const Vector_c& b, double period);  // half dash, half gap
Vector_c dglPlaceInText(const grprTextPrimitive_ci&, double x, double y);                   // turned and moved with the text

// These visit all, and answer whether all were drawn. `state` is the group meanwhile.
bool dglVisitChildren(const grprGraphicalPrimitiveGroup_ci&, const grprGraphicalPrimitiveGroup_ci*& state, grprConstPrimitiveVisitor_c&);
bool dglVisitSegments(const grprPathPrimitive_ci&, grprConstPrimitiveVisitor_c&);
bool dglVisitOutlines(const grprAreaPrimitive_ci&, grprConstPrimitiveVisitor_c&);
bool dglVisitExploded(const grprSymbolPrimitive_ci&, const grprGraphicalPrimitiveGroup_ci* state, grprConstPrimitiveVisitor_c&);
