#pragma once

// Materials of 3-D views. The same description on the same layer always gives the same material, which is defined for each of the layer's
// five presentations (wire frame ... ) and for each display state. Colours and opacities are tenths. 0 is no material.

#include <functional>
#include <string>

#include "view/scene/graphics_objects.h"

struct glColour_t {
    int red = 0, green = 0, blue = 0, opacity = 10;
    friend bool operator==(const glColour_t&, const glColour_t&) = default;
};

// Colour modes: 0 default, 1 and 2 shaded, 3 by presentation, 4 the same in all. Normal and selected mode: line widths 1, 2 or 4.
// Flags: 0x1, 0x4 (two-sided), 0x8, 0x10 switches of the kit; 0x2 bars keep their opacity; 0x20 lines lie in concrete.
int glGetMaterial(GlLayerRow*, int colourMode, glColour_t, int normalMode, int selectedMode, const std::string& texture, int flags);
int glGetLayerTypeMaterial(GlLayerRow*, int colourMode, glColour_t, int normalMode, int selectedMode, int flags);
int glGetMaterialFromFloats(GlLayerRow*, int colourMode, double red, double green, double blue, double opacityTenths, int normalMode,
                            int selectedMode, int flags);

struct glMaterialRecord_t {
    glColour_t colour{0, 0, 0, 0};
    int normalMode = 1, selectedMode = 1, colourMode = 0, layerType = 1;
    std::string texture;
    int flags = 0;
};
int glGetMaterialFromRecord(const glObject_t&, const glMaterialRecord_t&);
// For edges, derived from a material of its layer of type 1: seen unless the object is selected, and seen only then.
int glGetOutlineMaterial(const glObject_t&, int material);
int glGetSelectedOutlineMaterial(const glObject_t&, int material);

bool glGetMaterialColour(int material, const GlLayerRow&, glColour_t&);  // layer types 1, 2, 256 and 512
bool glGetMaterialOpacity(int material, const GlLayerRow&, int& opacity);
int glGetObjectRowMaterial(const GlLayerRow&, const ObjectRow&);
int glGetTextureId(const std::string& file);  // 0: it can't be read

// ---- Objects that are drawn. subId 0: all parts

int glSetObjectColour(int id, int objectType, glColour_t);
int glSetObjectOpacity(int id, int subId, int objectType, int opacity);  // needs an active view window
// The function answers whether the part is to get the colour that it has filled in. True when any part did.
bool glRecolourObject(int id, int subId, const std::function<bool(const ObjectRow&, bool& twoSided, glColour_t&)>&);
// Until the function answers true, which is then the answer. objectType 0: any. Needs an active view window.
bool glForEachPartColour(int id, int subId, int objectType, const std::function<bool(const ObjectRow&, GlLayerRow&, glColour_t)>&);

bool glShowBarAsShadow(GlLayerRow&, int glId, bool on);  // others are shadows by their index: scene_tables.h. False: there is no such bar

// ---- Presentations

int glCreateLayerPresentations(GlLayerRow&);
int glDeleteLayerPresentations(GlLayerRow&);
int glGetLayerPresentationByIndex(const GlLayerRow&, int index, bool ofShadows = false);  // 1 to 5
