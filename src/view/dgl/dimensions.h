#pragma once

// Texts in 3-D views, and the dimensions that selected parts show. Points are global unless said otherwise.

#include <string>

#include "geometry/plain.h"
#include "view/dgl/view_colors.h"

// In the default size plus the step. The object needs the layer: GL_LAYER_VIEW_CONTAINERS, mostly. Not 0: added.
int dglAddText(glObject_t&, int subId, const std::string& text, const Vector_c& at, const dglFloatColour_t&, int sizeStep, int layerType);

bool dglDrawTextMarker(const Vector_c& local, int colour, const std::string& text);  // in the current view
int dglNextTextMarkerId();  // the sub-identifiers of everything that is drawn as object -3
void dglSetTextMarkerId(int);

// The length of a part (selection types 4 and 104), for a flag of 0. The caller knows whether the user wants it.
void dglShowSelectionDimension(int id, int flag, int selectType, int world);
void dglHideSelectionDimension(int id, int flag, int selectType, int world);

// From a out to a2, along to b2, and back to b. It goes with the object, or by dglRemoveTemporaryGraphic with this sub-identifier.
inline constexpr int dglDimensionSubId = 1000;
bool dglDrawDimension(int id, int world, double length, const Vector_c& a, const Vector_c& b, const Vector_c& a2, const Vector_c& b2);
