#pragma once

// Colours and materials of 3-D views. Components and opacities are tenths; 0 is no material, the answer when the layer is missing.
// Colour mode 0 is for lines, texts and symbols, which take the normal palette; shaded objects (1 and more) take the dark one.

#include <array>
#include <functional>
#include <optional>

#include "view/scene/materials.h"

struct dglWorldContext_t;

using dglFloatColour_t = std::array<float, 4>;  // of texts: red, green, blue, alpha, to 1

// ---- Colours

std::function<void(bool)> dglMakeEightColorsListener();  // of QZ_USE_EIGHT_COLORS_IN_MODELING_VIEWS
int dglGetColorCount();                                  // 7 or 14

glColour_t dglGetPaletteColour(int number);  // grey for unknown numbers
glColour_t dglGetDarkPaletteColour(int number);
std::optional<glColour_t> dglReadColorOption(const char* name);  // "1 0.5 0"; nothing when it is empty

dglFloatColour_t dglGetTextColour(int number);
dglFloatColour_t dglGetPartLabelColour();
glColour_t dglGetDimensionLineColour();
glColour_t dglGetDimensionTextColour();

glColour_t dglGetObjectShade(int id, int objectClass);  // its own red, green and blue, else its number in the dark palette

// Fixed colours of drawers
inline constexpr glColour_t dglGridColour{9, 0, 9}, dglWorkPlaneGridColour{9, 5, 0};
inline constexpr glColour_t dglCyan{7, 10, 10}, dglMagenta{10, 2, 10}, dglGreen{5, 10, 5}, dglRed{10, 2, 2}, dglYellow{10, 10, 2};
inline constexpr glColour_t dglBlue{5, 5, 10}, dglOlive{5, 5, 0}, dglWeldColour{3, 7, 9}, dglClearWeldColour{3, 7, 9, 6};

// ---- Materials

enum dglMaterialFlag_e { DGL_HIGHLIGHTED = 1, DGL_OWN_OPACITY = 2, DGL_CONTINUOUS = 4, DGL_IN_CONCRETE = 32 };

// The widths are those of lines, normally and when selected. QZ_VIEW_WIDE_HIGHLIGHTS overrides them.
int dglSetMaterial(GlLayerRow*, int mode, glColour_t, int width, int selectedWidth, int flags);
int dglMaterialFromPalette(GlLayerRow*, int number, int mode, bool highlighted, int opacity, int width, int selectedWidth);  // -1: opaque
int dglMaterialFromObjectColour(int id, int objectClass, int index, bool highlighted, GlLayerRow*,
                                int* opacity = nullptr);                                                   // mode index + 1
int dglMaterialFromStatus(int id, int index, GlLayerRow*);                                                 // the same
int dglGetObjectMaterial(int id, int objectClass, GlLayerRow*, bool highlighted, int* opacity = nullptr);  // by status in a comparison

int dglGetPaletteMaterial(const glObject_t&, int number, int layerType, bool highlighted);
int dglGetFixedMaterial(const glObject_t&, int layerType, glColour_t, int flags = 0, int width = 1);
int dglGetGridMaterial(const glObject_t&, int layerType, bool ofWorkPlane, dglFloatColour_t& text);
int dglSetDimensionColours(const glObject_t&, dglFloatColour_t& text);  // the material of their lines, in the view's library layer

struct dglConstructionMaterials_t {
    int inWorkPlane, elsewhere;
};
dglConstructionMaterials_t dglSetConstructionMaterials(const glObject_t&, int number, int layerType);  // -1: yellow and red

// ---- All materials of one object

enum dglSlot_e {
    DGL_SLOT_NORMAL,
    DGL_SLOT_CUT_FACES,
    DGL_SLOT_SECOND,
    DGL_SLOT_CUT_PART,  // from here on fixed colours: blue, cyan, magenta twice, red, yellow
    DGL_SLOT_WELD_CUT,
    DGL_SLOT_ADDED_MATERIAL,
    DGL_SLOT_CHAMFER,
    DGL_SLOT_ERROR,
    DGL_SLOT_WARNING,
    DGL_SLOTS
};
using dglMaterialSlots_t = std::array<int, DGL_SLOTS>;

class dglMaterialTable_t {  // by layer type
public:
    dglMaterialSlots_t& operator[](int layerType) { return slots[IndexOf(layerType)]; }
    const dglMaterialSlots_t& operator[](int layerType) const { return slots[IndexOf(layerType)]; }

private:
    static int IndexOf(int layerType);
    std::array<dglMaterialSlots_t, 10> slots{};
};

// Layer types 1 and 2 get all slots, 8, 32 and 128 the two normal ones. False: the object has none of those in the mask.
bool dglSetObjectLayerColours(int objectClass, const glObject_t&, int layerMask, bool highlighted, dglMaterialTable_t&);

// Piece 1 the bolt, 2 its hole: black, or QZ_VIEW_FAST_BOLT_COLOR, unless the view shows it exactly. Workshop bolts are redder.
int dglGetBoltMaterial(const glObject_t&, const dglWorldContext_t&, int layerType, int piece, int opacity, bool isWorkshop);
void dglSetBoltColours(const glObject_t&, const dglWorldContext_t&, int layerType, int piece, int opacity, bool isWorkshop,
                       dglMaterialTable_t&);

int dglRecolourObject(int id, int sub, int objectType, int opacity);  // what is drawn of it keeps its colour, and gets this opacity

bool dglSetContinuousMaterialMode(bool on);  // while a part of a pour is drawn; the value before
bool dglGetContinuousMaterialMode();
