/*
 * Chooses the colours and materials of what 3-D views show. A colour in tenths comes from the
 * palette, an object's own red, green and blue, its change status, an option or a fixed value;
 * with a layer, a mode, two line widths and flags it is then exchanged for a material number. Most
 * requests pass through dglSetMaterial, where an option can override the widths. Without a layer
 * of the wanted type the material is 0. Switches kept here for continuous materials and joint
 * pictures act on requests made after they change.
 */
#include "view/dgl/view_colors.h"

#include <algorithm>
#include <bit>
#include <locale>
#include <sstream>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/model/plan_setup.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/object_colours.h"
#include "view/libio/plot_buffer.h"
#include "view/scene/scene_tables.h"

namespace {

bool usesEightColours = false;
bool isContinuous = false;
bool isShadedForJointBitmaps = false;  // blue and yellow as the pictures in connection dialogs have them

struct PaletteRow_s {
    int number;
    glColour_t normal, dark;
};
// The numbers jump from 8 to 58, so rows are found by number and not by position. Each has a
// bright and a darker shade, in tenths.
constexpr PaletteRow_s palette[] = {{0, {0, 0, 0}, {0, 0, 0}},   {1, {10, 10, 10}, {6, 6, 6}}, {2, {10, 2, 2}, {9, 0, 0}},
                                    {3, {5, 10, 5}, {3, 9, 3}},  {4, {5, 5, 10}, {0, 3, 9}},   {5, {7, 10, 10}, {0, 7, 8}},
                                    {6, {10, 10, 2}, {9, 9, 2}}, {7, {10, 2, 10}, {9, 0, 9}},  {8, {8, 8, 8}, {6, 6, 6}},
                                    {58, {6, 6, 6}, {4, 4, 4}},  {59, {9, 4, 5}, {7, 2, 3}},   {60, {6, 9, 4}, {4, 7, 2}},
                                    {61, {4, 8, 9}, {2, 6, 7}},  {62, {9, 6, 10}, {8, 4, 9}},  {63, {10, 6, 2}, {9, 4, 0}},
                                    {64, {4, 6, 10}, {2, 4, 8}}, {65, {9, 5, 2}, {6, 3, 0}},   {66, {9, 10, 2}, {7, 9, 0}}};
constexpr glColour_t jointBitmapBlue{4, 6, 8}, jointBitmapYellow{10, 8, 4};

// An unknown number gives a grey row whose own number is -1, by which dglMaterialFromObjectColour
// recognises it. The row is static because a reference to it is returned.
const PaletteRow_s& paletteRow(int number) {
    static constexpr PaletteRow_s unknown{-1, {6, 6, 6}, {6, 6, 6}};
    const auto found = std::ranges::find(palette, number, &PaletteRow_s::number);
    return found == std::end(palette) ? unknown : *found;
}

dglFloatColour_t asFloats(glColour_t c) { return {c.red / 10.f, c.green / 10.f, c.blue / 10.f, c.opacity / 10.f}; }
glColour_t withOpacity(glColour_t c, int opacity) { return {c.red, c.green, c.blue, opacity}; }

int continuousFlag() { return isContinuous ? DGL_CONTINUOUS : 0; }
// A negative opacity means that the caller has none of its own; 0 is a real value and sets the
// flag.
int flagsFor(bool highlighted, int opacity) {
    return (highlighted ? DGL_HIGHLIGHTED : 0) | (opacity >= 0 ? DGL_OWN_OPACITY : 0) | continuousFlag();
}

// Black can't be told from no colour here: 0, 0, 0 falls back to the palette number.
bool hasOwnRgb(const drObjectColour_t& look) { return look.red || look.green || look.blue; }
// Multiplies before dividing, else every value below 255 would become 0. The result is rounded
// down: 255 gives 10, 128 gives 5 and 25 gives 0. The transparency is passed on as the opacity.
glColour_t ownRgb(const drObjectColour_t& look) {
    return {look.red * 10 / 255, look.green * 10 / 255, look.blue * 10 / 255, look.transparency};
}

// Only pieces 1 and 2 depend on the settings of the view; others count as exact.
bool isExact(const dglWorldContext_t& context, int piece) {
    return piece == 1 ? context.Forms() & DGL_EXACT_BOLTS : piece == 2 ? context.Forms() & DGL_EXACT_HOLES : true;
}
// Read at each call, unlike the label and dimension colours below, which keep the value of their
// first use.
glColour_t fastBoltColour() { return dglReadColorOption("QZ_VIEW_FAST_BOLT_COLOR").value_or(glColour_t()); }

// Goes past dglSetMaterial, so the option for wide highlights doesn't change the widths of bolts.
int boltMaterial(const glObject_t& object, int layerType, int mode, glColour_t colour, int opacity) {
    GlLayerRow* layer = glSelectLayerOfType(object, layerType);
    return layer ? glGetLayerTypeMaterial(layer, mode, withOpacity(colour, opacity), 1, 2, DGL_OWN_OPACITY) : 0;
}

// The switch is off if the dialog gives no value. It must be set before the refresh, so that what
// is drawn then sees it.
int dglUseJointBitmapYellowAndBlueShadeCB() {
    int isOn = 0;
    kit_dam_getcheckvalue("chkOptUseJointDialogYellowAndBlue", &isOn);
    isShadedForJointBitmaps = isOn;
    glRefreshWindowsOfCurrentWorld();
    return PlotBufferFlush();
}

}  // namespace

DA_CALLBACK(dglUseJointBitmapYellowAndBlueShadeCB);

// ---- Colours

std::function<void(bool)> dglMakeEightColorsListener() {
    return [](bool on) { usesEightColours = on; };
}
// This count is all that the eight-colour switch changes here; the palette itself stays complete.
int dglGetColorCount() { return usesEightColours ? 7 : 14; }

glColour_t dglGetPaletteColour(int number) { return paletteRow(number).normal; }
glColour_t dglGetDarkPaletteColour(int number) { return paletteRow(number).dark; }

// Answers none for an unset option, so that callers can put in their own default. "0.5 0.25 2"
// gives 5, 2 and 10: values are held within 0 to 1 and then cut to tenths.
std::optional<glColour_t> dglReadColorOption(const char* name) {
    const std::string text = optOptions_c::Get().GetString(name);
    if (text.empty()) return {};
    std::istringstream numbers(text);
    // With the classic locale the decimal sign is a point, whatever the language of the user.
    numbers.imbue(std::locale::classic());
    glColour_t colour;
    // After one unreadable number the stream refuses the rest too, so the remaining components
    // keep their defaults.
    for (int* component : {&colour.red, &colour.green, &colour.blue})
        if (float value = 0; numbers >> value) *component = static_cast<int>(std::clamp(value, 0.f, 1.f) * 10);
    return colour;
}

dglFloatColour_t dglGetTextColour(int number) { return asFloats(dglGetPaletteColour(number)); }

dglFloatColour_t dglGetPartLabelColour() {
    static const glColour_t colour = dglReadColorOption("QZ_VIEW_PART_LABEL_COLOR").value_or(glColour_t{1, 0, 4});
    return asFloats(colour);
}
glColour_t dglGetDimensionLineColour() {
    static const glColour_t colour = dglReadColorOption("QZ_VIEW_DIM_LINE_COLOR").value_or(glColour_t{9, 0, 9});
    return colour;
}
glColour_t dglGetDimensionTextColour() {
    static const glColour_t colour = dglReadColorOption("QZ_VIEW_DIM_TEXT_COLOR").value_or(glColour_t());
    return colour;
}

// The shade without a layer or a material, chosen by the same order as in
// dglMaterialFromObjectColour: own colour first, then the dark palette.
glColour_t dglGetObjectShade(int id, int objectClass) {
    const drObjectColour_t look = drGetObjectColour(id, objectClass);
    return hasOwnRgb(look) ? ownRgb(look) : withOpacity(dglGetDarkPaletteColour(look.colour), look.transparency);
}

// ---- Materials

int dglSetMaterial(GlLayerRow* layer, int mode, glColour_t colour, int width, int selectedWidth, int flags) {
    // Read once. When it is on, the widths the caller asks for are replaced by 1, and 4 for what
    // is selected.
    static const bool isWide = optOptions_c::Get().GetBool("QZ_VIEW_WIDE_HIGHLIGHTS");
    return layer ? glGetLayerTypeMaterial(layer, mode, colour, isWide ? 1 : width, isWide ? 4 : selectedWidth, flags) : 0;
}

// Mode 0 takes the bright shade with its default opacity; the given opacity then affects just the
// flags. Other modes take the dark shade, and a negative opacity counts as 10.
int dglMaterialFromPalette(GlLayerRow* layer, int number, int mode, bool highlighted, int opacity, int width, int selectedWidth) {
    glColour_t colour = mode == 0 ? dglGetPaletteColour(number) : withOpacity(dglGetDarkPaletteColour(number), opacity < 0 ? 10 : opacity);
    // The two shades for joint pictures replace numbers 4 and 6, outside mode 0, and keep the
    // opacity worked out above.
    if (mode != 0 && isShadedForJointBitmaps && (number == 4 || number == 6))
        colour = withOpacity(number == 4 ? jointBitmapBlue : jointBitmapYellow, colour.opacity);
    return dglSetMaterial(layer, mode, colour, width, selectedWidth, flagsFor(highlighted, opacity));
}

// The mode is one more than the index, so index 0 doesn't fall on mode 0, which has the bright
// shades. The opacity is handed out first, even if there is no layer.
int dglMaterialFromObjectColour(int id, int objectClass, int index, bool highlighted, GlLayerRow* layer, int* opacity) {
    const drObjectColour_t look = drGetObjectColour(id, objectClass);
    if (opacity) *opacity = look.transparency;
    if (hasOwnRgb(look)) return dglSetMaterial(layer, index + 1, ownRgb(look), 1, 4, flagsFor(highlighted, look.transparency));
    // A number that the palette doesn't know is shown as 8 instead of the grey of the unknown row.
    const int number = paletteRow(look.colour).number < 0 ? 8 : look.colour;
    return dglMaterialFromPalette(layer, number, index + 1, highlighted, look.transparency, 1, 4);
}

int dglMaterialFromStatus(int id, int index, GlLayerRow* layer) {
    const unsigned status = models().GetChangeFlags(id);
    const int kind = diaPlanGetAction(status);
    // The ignored flag goes before any action. Actions 1, 2 and 3 give the colours 3, 6 and 2;
    // whatever else gives 1.
    const int number = status & DR_STATUS_IGNORED ? 8 : kind == 1 ? 3 : kind == 2 ? 6 : kind == 3 ? 2 : 1;
    glColour_t colour = index < 0 ? dglGetPaletteColour(number) : dglGetDarkPaletteColour(number);
    if (index >= 0 && number == 6 && isShadedForJointBitmaps) colour = jointBitmapYellow;
    return dglSetMaterial(layer, index + 1, colour, 1, 4, continuousFlag());
}

// A status on display hides the object's own colour, transparency included: the opacity handed out
// is then 10.
int dglGetObjectMaterial(int id, int objectClass, GlLayerRow* layer, bool highlighted, int* opacity) {
    if (!drShowsStatus(id)) return dglMaterialFromObjectColour(id, objectClass, 0, highlighted, layer, opacity);
    if (opacity) *opacity = 10;
    return dglMaterialFromStatus(id, 0, layer);
}

// Highlighting means wider lines here, 2 and 4 instead of 1 and 2; the flag for highlighted
// materials isn't set.
int dglGetPaletteMaterial(const glObject_t& object, int number, int layerType, bool highlighted) {
    return dglSetMaterial(glSelectLayerOfType(object, layerType), 0, dglGetPaletteColour(number), highlighted ? 2 : 1, highlighted ? 4 : 2,
                          continuousFlag());
}

int dglGetFixedMaterial(const glObject_t& object, int layerType, glColour_t colour, int flags, int width) {
    // The selected width is at least 2, so thin lines still change when they are selected; a width
    // of 4 stays 4.
    return dglSetMaterial(glSelectLayerOfType(object, layerType), 0, colour, width, std::max(width, 2), flags | continuousFlag());
}

// The text gets the same colour as the lines, through the last parameter.
int dglGetGridMaterial(const glObject_t& object, int layerType, bool ofWorkPlane, dglFloatColour_t& text) {
    const glColour_t colour = ofWorkPlane ? dglWorkPlaneGridColour : dglGridColour;
    text = asFloats(colour);
    return dglSetMaterial(glSelectLayerOfType(object, layerType), 2, colour, 1, 2, continuousFlag());
}

// Two colours leave by two ways: that of the text through the parameter, that of the lines as a
// material for the library layer.
int dglSetDimensionColours(const glObject_t& object, dglFloatColour_t& text) {
    text = asFloats(dglGetDimensionTextColour());
    return dglGetFixedMaterial(object, GL_LAYER_VIEW_LIBRARY, dglGetDimensionLineColour());
}

// A negative number asks for the usual yellow and red; any other gives both materials the same
// palette colour.
dglConstructionMaterials_t dglSetConstructionMaterials(const glObject_t& object, int number, int layerType) {
    const auto material = [&](glColour_t usual) {
        return dglGetFixedMaterial(object, layerType, number < 0 ? usual : dglGetPaletteColour(number));
    };
    return {material(dglYellow), material(dglRed)};
}

// ---- All materials of one object

int dglMaterialTable_t::IndexOf(int layerType) {
    const unsigned bit = static_cast<unsigned>(layerType);
    return std::has_single_bit(bit) && bit <= GL_LAYER_VIEW_REBARS ? std::countr_zero(bit) : 0;
}

// Fills the table for the types in the mask for which the object has a layer, and leaves the
// others as they were. False means that there was no such layer.
bool dglSetObjectLayerColours(int objectClass, const glObject_t& object, int layerMask, bool highlighted, dglMaterialTable_t& table) {
    bool isSet = false;
    for (const int type :
         {GL_LAYER_OBJECTS, GL_LAYER_VIEW_OBJECTS, GL_LAYER_VIEW_SYMBOLS, GL_LAYER_VIEW_LIBRARY, GL_LAYER_VIEW_CONTAINERS}) {
        GlLayerRow* layer = layerMask & type ? glSelectLayerOfType(object, type) : nullptr;
        if (!layer) continue;
        isSet = true;
        dglMaterialSlots_t& slots = table[type];
        int opacity = 10;
        slots[DGL_SLOT_NORMAL] = slots[DGL_SLOT_SECOND] = dglGetObjectMaterial(object.Id, objectClass, layer, highlighted, &opacity);
        // The slots for cuts and the fixed colours are filled for object layers only.
        if (!glIsObjectLayerType(type)) continue;

        slots[DGL_SLOT_CUT_FACES] = optOptions_c::Get().GetBool("QZ_DRAW_CUT_FACES_WITH_RED_COLOR")
                                        ? glGetLayerTypeMaterial(layer, 1, {7, 0, 0, opacity}, 1, 2, DGL_OWN_OPACITY)
                                        : slots[DGL_SLOT_NORMAL];
        // The colours go into consecutive slots from here on, so their order must match that of
        // the slot constants; a constant put in between would shift the rest.
        int slot = DGL_SLOT_CUT_PART;
        for (const glColour_t& colour : {dglBlue, dglCyan, dglMagenta, dglMagenta, dglRed, dglYellow})
            slots[slot++] = dglSetMaterial(layer, 0, colour, 1, 4, continuousFlag());
    }
    return isSet;
}

int dglGetBoltMaterial(const glObject_t& object, const dglWorldContext_t& context, int layerType, int piece, int opacity, bool isWorkshop) {
    return boltMaterial(object, layerType, 1, isExact(context, piece) ? glColour_t{7, isWorkshop ? 2 : 4, 0} : fastBoltColour(), opacity);
}

// The first slot is the material that dglGetBoltMaterial gives. The second has mode 2 and, for
// exact pieces, the default colour; pieces that aren't exact have the fast colour in both.
void dglSetBoltColours(const glObject_t& object, const dglWorldContext_t& context, int layerType, int piece, int opacity, bool isWorkshop,
                       dglMaterialTable_t& table) {
    table[layerType][DGL_SLOT_NORMAL] = dglGetBoltMaterial(object, context, layerType, piece, opacity, isWorkshop);
    table[layerType][DGL_SLOT_SECOND] =
        boltMaterial(object, layerType, 2, isExact(context, piece) ? glColour_t() : fastBoltColour(), opacity);
}

int dglRecolourObject(int id, int sub, int objectType, int opacity) { return glSetObjectOpacity(id, sub, objectType, opacity); }

// Answers the earlier setting, so that a caller can put it back afterwards.
bool dglSetContinuousMaterialMode(bool on) { return std::exchange(isContinuous, on); }
bool dglGetContinuousMaterialMode() { return isContinuous; }
