/*
 * Makes the kit's materials from colours in tenths, modes and flags, and gives them to parts that
 * are already drawn. The requests end in glGetMaterial, which looks in the layer's own store and
 * otherwise calls the creator for that type of layer. A material of model objects holds colours
 * for each presentation and state, so the presentations of a layer must exist before its
 * materials. Functions that recolour go through forEachPart and paint, which also handle bars
 * shown as shadows. Material 0 means none or failed throughout.
 */
#include "view/scene/materials.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/options/opt_options.h"
#include "view/dgl/view_colors.h"
#include "view/drawers/put_off.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/scene_tables.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"

namespace {

// The code tells normal from the others by testing for zero, so normal must stay 0.
constexpr int states[] = {0, 100, 101, 102};  // normal, selected, and two of being pointed at
constexpr dzxColour_s yellow{1, 1, 0, 1}, nothing{0, 0, 0, 0};

// These states have colours of their own, whatever the material; just the opacity of their faces
// is taken from it.
constexpr std::pair<int, dzxColour_s> fixedStates[] = {
    {2, {1, 0.3f, 0}},     {3, {0.5f, 1, 0.3f}},        {4, {0.2f, 0.5f, 1}},    {5, {0.5f, 1, 1}},          {6, {1, 1, 0.3f}},
    {7, {1, 0.2f, 1}},     {58, {0.46f, 0.46f, 0.46f}}, {59, {1, 0.2f, 0.5f}},   {60, {0.5f, 0.75f, 0.25f}}, {61, {0, 0.66f, 0.75f}},
    {62, {0.8f, 0.5f, 1}}, {63, {0.9f, 0.4f, 0}},       {64, {0.2f, 0.5f, 0.8f}}};

// What a creator is told: the colour is already divided by ten, the texture is the kit's number,
// and a mode of 0 leaves the kit's own setting alone.
struct Description_s {
    int colourMode;
    dzxColour_s colour;
    int normalMode, selectedMode, texture, flags;

    bool IsShaded() const { return colourMode == 1 || colourMode == 2; }
    int Mode(int state) const { return state ? selectedMode : normalMode; }
};

dzxColour_s withAlpha(dzxColour_s colour, float alpha) {
    colour.alpha = alpha;
    return colour;
}

// Alpha is left as it is. With factor 0.2 and 0.6 added, channels of 1 and 0 become 0.8 and 0.6:
// paler, but still of the same hue.
dzxColour_s mixed(dzxColour_s c, float factor, float added) {
    return {c.red * factor + added, c.green * factor + added, c.blue * factor + added, c.alpha};
}

bool isMode(int mode) { return mode == 1 || mode == 2 || mode == 4; }

// ---- Nothing is drawn in the colour of the background

std::optional<dzxColour_s> uniformBackground() {
    // The four channels are not all compared: alpha plays no part. A corner that differs from the
    // first by more than 0.05 in red, green or blue makes the background uneven, and then there is
    // no single colour to keep away from.
    const auto corners = glGetBackgroundColours();
    const dzxColour_s first = corners[0];
    for (const dzxColour_s& other : corners)
        if (std::max({std::abs(other.red - first.red), std::abs(other.green - first.green), std::abs(other.blue - first.blue)}) > 0.05f)
            return std::nullopt;
    // Times ten, to be compared with colours in tenths.
    return mixed(first, 10, 0);
}

// The background is remembered between calls and shared by the layers; it is read again when a
// layer without materials asks. A colour is near when its three differences add up to less than
// 1.5 tenths. Each channel then moves by 2, downwards from 9 or 10 and otherwise upwards: white on
// white, (10, 10, 10), becomes (8, 8, 8), and black on black (2, 2, 2).
void setOffFromBackground(const GlLayerRow& layer, glColour_t& c) {
    static std::optional<dzxColour_s> back;
    if (layer.materials.empty()) back = uniformBackground();  // a new view, whose background may be another one than before
    if (!back || std::abs(c.red - back->red) + std::abs(c.green - back->green) + std::abs(c.blue - back->blue) >= 1.5f) return;
    for (int* tenths : {&c.red, &c.green, &c.blue}) *tenths += *tenths == 9 || *tenths == 10 ? -2 : 2;
}

// ---- Materials of model objects

struct Colours_s {
    dzxColour_s faces, edges, selectedFaces, selectedEdges;
};

// Gives the colours of one presentation, numbered from 0 as in GlPres. Colour mode 4 looks the
// same in all of them, selected or not.
Colours_s coloursIn(int presentation, const Description_s& wanted) {
    const float a = std::min(wanted.colour.alpha, 1.0f), faint = std::min(a, 0.05f);
    const dzxColour_s own = withAlpha(wanted.colour, a), half = mixed(own, 0.5f, 0);
    const dzxColour_s pale = mixed(own, 0.2f, 0.6f), light = withAlpha(mixed(own, 0.4f, 0.6f), 1);
    // A shaded part of opacity 0. In the last presentation its edges vanish too, and come back at
    // 0.1 when it is selected, so that the selection can be seen.
    const bool isGone = wanted.IsShaded() && faint < 0.0001f;
    if (wanted.colourMode == 4) return {own, own, own, own};
    switch (presentation) {
        case 0: return {own, wanted.IsShaded() ? half : own, wanted.IsShaded() ? pale : own, light};               // rendered
        case 1: return {{0, 0, 0, a}, own, pale, light};                                                           // hidden lines
        case 2: return {withAlpha(own, std::min(a, 0.3f)), own, withAlpha(own, std::min(a, 0.3f) + 0.2f), light};  // shaded wire frame
        case 3: return {withAlpha(own, 0), own, withAlpha(own, 0), withAlpha(own, 1)};                             // wire frame
        // An opaque part gets faces of 0.05 and edges of 0.15 here, and its full opacity once it
        // is selected.
        default:                                                                                                   // only the selected
            return {withAlpha(own, faint), withAlpha(own, isGone ? 0 : faint + 0.1f), own, withAlpha(half, isGone ? a + 0.1f : a)};
    }
}

constexpr float shadowOpacity = 0.3f;

struct Look_s {  // of one material in one presentation of a layer of model objects
    int kit, layer, style, material;

    // Answers 0 when both colours were taken. The two calls are joined by | and not ||, so the
    // second is made even if the first fails.
    int Define(int state, dzxColour_s faces, dzxColour_s edges, int mode) const {
        if (mode) dzx_layermaterialsetmode(kit, layer, style, material, state, mode);
        return dzx_layermaterialsetcoloura(kit, layer, style, material, state, faces) |
               dzx_layermaterialsetcolourb(kit, layer, style, material, state, edges);
    }
    void Switch(decltype(dzx_layermaterialsetswitcha)* set, int state, bool on = true) const {
        set(kit, layer, style, material, state, on);
    }
    // The first of these switches is set for the normal state alone, the second for all four.
    void SwitchShading() const {
        Switch(dzx_layermaterialsetswitchd, 0);
        for (const int state : states) Switch(dzx_layermaterialsetswitche, state);
    }
};

// Rounds 0 to 4 fill the ordinary presentations and 5 to 9 those for shadows: round 7 is
// presentation 2 of the shadows. The loop ends after the first round with an error, and the answer
// is then 0.
int createObjectMaterial(int kit, const GlLayerRow& layer, const Description_s& wanted) {
    int material = 0, errors = dzx_layercreatematerial(kit, layer.GlLayer, &material);
    for (int i = 0; i < 10 && !errors; ++i) {
        const int presentation = i % 5;
        const bool isShadow = i >= 5;
        const Look_s look{kit, layer.GlLayer, (isShadow ? layer.GlShadowPres : layer.GlPres)[presentation], material};
        Description_s seen = wanted;
        // A limit and not a fixed value: opacity 1 becomes 0.3, but 0.1 stays 0.1.
        if (isShadow) seen.colour.alpha = std::min(seen.colour.alpha, shadowOpacity);
        const Colours_s colours = coloursIn(presentation, seen);
        for (const int state : states) {
            // Being pointed at shows in yellow edges, while the faces are those of a selected
            // part.
            const dzxColour_s edges = !state ? colours.edges : state == 100 ? colours.selectedEdges : yellow;
            errors |= look.Define(state, state ? colours.selectedFaces : colours.faces, edges, wanted.Mode(state));
            // The normal state of the rendered presentation is the one case left out.
            if (state || presentation) look.Switch(dzx_layermaterialsetswitcha, state);
            if (wanted.flags & 0x1) look.Switch(dzx_layermaterialsetswitchb, state);
            if (wanted.flags & 0x4) look.Switch(dzx_layermaterialsetswitchh, state);
            if (wanted.flags & 0x20) look.Switch(dzx_layermaterialsetswitchg, state);
        }
        look.Switch(dzx_layermaterialsetswitchc, 100, false);
        if (wanted.IsShaded()) look.SwitchShading();
        for (const auto& [state, colour] : fixedStates) {
            errors |= look.Define(state, withAlpha(colour, colours.faces.alpha), colour, wanted.selectedMode);
            look.Switch(dzx_layermaterialsetswitcha, state);
        }
    }
    return errors ? 0 : material;
}

// ---- Materials of the other layers

int createLibraryMaterial(int kit, const GlLayerRow& row, const Description_s& wanted) {
    const int layer = row.GlLayer;
    // The colour is the same in every state and presentation; what can differ between the states
    // are the mode, some switches and the texture.
    int material = 0, errors = dzx_layerobjlibcreatematerial(kit, layer, &material);
    if (errors) return 0;
    for (const int style : row.GlPres) {
        for (const int state : states) {
            errors |= dzx_layerobjlibmaterialsetcolor(kit, layer, style, material, state, wanted.colour);
            if (wanted.Mode(state)) dzx_layerobjlibmaterialsetmode(kit, layer, style, material, state, wanted.Mode(state));
            if (wanted.flags & 0x1) dzx_layerobjlibmaterialsetswitcha(kit, layer, style, material, state, true);
            if (wanted.flags & 0x8) dzx_layerobjlibmaterialsetswitchb(kit, layer, style, material, state, true);
            // This comes after flag 0x8, so in the states other than normal it wins when both are
            // given.
            if (wanted.flags & 0x10)
                (state ? dzx_layerobjlibmaterialsetswitchb : dzx_layerobjlibmaterialsetswitchc)(kit, layer, style, material, state, false);
        }
        // The texture belongs to the normal state only; the others keep the plain colour.
        if (!wanted.texture) continue;
        errors |= dzx_layerobjlibmaterialsetvalue(kit, layer, style, material, 0, wanted.texture);
        dzx_layerobjlibmaterialsetswitchd(kit, layer, style, material, 0, true);
    }
    return errors ? 0 : material;
}

// A symbol's material has one colour and no styles or states, so the modes are not used, and its
// colour is always made opaque.
int createSymbolMaterial(int kit, const GlLayerRow& layer, const Description_s& wanted) {
    int material = 0;
    if (dzx_symbollibrarycreatematerial(kit, layer.GlLayer, &material)) return 0;
    dzx_symbolmaterialsetswitchc(kit, layer.GlLayer, material, wanted.flags & 0x8);  // in front of all
    dzx_symbolmaterialsetswitchd(kit, layer.GlLayer, material, !(wanted.flags & 0x10));
    return dzx_symbolmaterialsetcolour(kit, layer.GlLayer, material, withAlpha(wanted.colour, 1)) ? 0 : material;
}

// Bars have just two different styles, the first standing for presentations 0 to 3 as well, so two
// definitions cover all five.
int createRebarMaterial(int kit, const GlLayerRow& layer, const Description_s& wanted) {
    int material = 0, errors = dzx_layerrebarcreatematerial(kit, layer.GlLayer, &material);
    const dzxColour_s own = wanted.colour, pointedAt = withAlpha(yellow, own.alpha);
    const auto define = [&](int style, dzxColour_s normal, dzxColour_s selected) {
        for (const int state : states)
            errors |= dzx_layerrebarmaterialsetcolor(kit, layer.GlLayer, style, material, state,
                                                     !state         ? normal
                                                     : state == 100 ? selected
                                                                    : pointedAt);
    };
    // A selected bar turns white but keeps its opacity.
    define(layer.GlPres[0], own, {1, 1, 1, own.alpha});
    // Where only the selected should stand out, the others fade to 0.05 and a selected bar gets
    // its own colour at half brightness.
    define(layer.GlPres[4], withAlpha(own, 0.05f), mixed(own, 0.5f, 0));
    return errors ? 0 : material;
}

// ---- Drawn objects

bool forEachPart(int id, int subId, auto visit) {  // of model objects and bars, until the answer is true
    // Called before the rows are listed, so that any rows it makes are visited too. Visitors that
    // have to reach all parts must answer false, since true ends the walk.
    drDrawPutOff(0, id);
    for (GlLayerRow* layer : glListLayers())
        if (glIsObjectLayerType(layer->GlLayerType) || glIsRebarLayerType(layer->GlLayerType))
            for (const ObjectRow& row : glListObjectRows(*layer, id, subId))
                if (visit(*layer, row)) return true;
    return false;
}

// The material for showing a part as a shadow: the same colour with at most 3 tenths of opacity,
// so 10 becomes 3 and 2 stays 2. If the colour cannot be read the material comes back unchanged.
int shadowOf(GlLayerRow& layer, int material) {
    constexpr int shadow = 3;
    glColour_t colour;
    if (!glGetMaterialColour(material, layer, colour)) return material;
    colour.opacity = std::min(colour.opacity, shadow);
    return glGetMaterial(&layer, 1, colour, 1, 2, {}, 2);
}

// Gives a drawn part its material. A row with an OwnMaterial is being shown as a shadow: the new
// material is then noted there, to be put back later, and the kit gets its shadow. Material 0
// changes nothing and answers false.
bool paint(GlLayerRow& layer, const ObjectRow& row, int material) {
    if (row.OwnMaterial && material) {
        glSelectObjectRowByGlId(layer, row.GlId)->OwnMaterial = material;
        material = shadowOf(layer, material);
    }
    const auto set = glIsRebarLayerType(layer.GlLayerType) ? dzx_layerrebarobjectsetmaterial : dzx_layerobjectsetmaterial;
    return material && !set(glGetCurrentGlWorld(), layer.GlLayer, row.GlId, material);
}

}  // namespace

// The store is searched with a key of four numbers made from the arguments, so equal requests on a
// layer share one material. Without a layer the answer is 0.
int glGetMaterial(GlLayerRow* layer, int colourMode, glColour_t c, int normalMode, int selectedMode, const std::string& texture,
                  int flags) {
    if (!layer) return 0;
    // Before the key is made, so that the key describes the colour really used.
    setOffFromBackground(*layer, c);
    const auto [least, most] = std::minmax({c.red, c.green, c.blue, c.opacity});
    // Each part takes two decimal digits, for which the limits 0 and 11 leave room: red 10, green
    // 5, blue 0, opacity 10 and mode 1 give 1005001001. The largest, with 11 everywhere, still
    // fits an int.
    const int rgbIndex = least < 0 || most > 11 ? 0 : (((c.red * 100 + c.green) * 100 + c.blue) * 100 + c.opacity) * 100 + colourMode;
    // Modes 1 and 4 give 41. If either is not a known mode the key has 0 here.
    const int attributeIndex = isMode(normalMode) && isMode(selectedMode) ? normalMode + 10 * selectedMode : 0;
    const int textureId = texture.empty() ? 0 : glGetTextureId(texture);
    const std::array key{rgbIndex, attributeIndex, textureId, flags};
    if (const auto found = layer->materials.find(key); found != layer->materials.end()) return found->second;

    // An id other than 0 means that the world exists and has an entry for this file, so the lookup
    // below adds none.
    const Description_s wanted{colourMode,
                               {c.red / 10.0f, c.green / 10.0f, c.blue / 10.0f, c.opacity / 10.0f},
                               isMode(normalMode) ? normalMode : 0,
                               isMode(selectedMode) ? selectedMode : 0,
                               textureId ? glGetCurrentWorld()->textures[texture].GlTexture : 0,
                               flags};
    const int type = layer->GlLayerType;
    // Layers that are none of the three kinds tested are taken as layers of symbols.
    const auto create = glIsObjectLayerType(type)    ? createObjectMaterial
                        : glIsLibraryLayerType(type) ? createLibraryMaterial
                        : glIsRebarLayerType(type)   ? createRebarMaterial
                                                     : createSymbolMaterial;
    const int material = create(glGetCurrentGlWorld(), *layer, wanted);
    // A failure is not stored, so the next request tries again.
    if (material) layer->materials[key] = material;
    return material;
}

// Bars are made opaque unless flag 0x2 asks to keep the given opacity. The creators do not read
// that flag, but it is part of the key.
int glGetLayerTypeMaterial(GlLayerRow* layer, int colourMode, glColour_t colour, int normalMode, int selectedMode, int flags) {
    if (layer && glIsRebarLayerType(layer->GlLayerType) && !(flags & 0x2)) colour.opacity = 10;
    return glGetMaterial(layer, colourMode, colour, normalMode, selectedMode, {}, flags);
}

// Red, green and blue go from 0 to 1, but the opacity comes in tenths already. Fractions are cut
// off: 0.75 becomes 7. The small amount added keeps 0.7f, which gives 6.9999999, from becoming 6.
int glGetMaterialFromFloats(GlLayerRow* layer, int colourMode, double red, double green, double blue, double opacityTenths, int normalMode,
                            int selectedMode, int flags) {
    const auto whole = [](double tenths) { return dzx_roundtoint(std::floor(tenths + 1e-5)); };  // 0.7f is a little less than 0.7
    const glColour_t colour{whole(red * 10), whole(green * 10), whole(blue * 10), whole(opacityTenths)};
    return glGetLayerTypeMaterial(layer, colourMode, colour, normalMode, selectedMode, flags);
}

// If the object has no such layer the answer is 0, as glGetMaterial gives that for a null layer.
int glGetMaterialFromRecord(const glObject_t& object, const glMaterialRecord_t& record) {
    return glGetMaterial(glSelectLayerOfType(object, record.layerType), record.colourMode, record.colour, record.normalMode,
                         record.selectedMode, record.texture, record.flags);
}

// Outlines need two materials that take turns: the first is seen in the normal state and
// transparent in the others, the second the other way round. Both are made together and kept under
// the material they were derived from; this one returns the first.
int glGetOutlineMaterial(const glObject_t& object, int material) {
    GlLayerRow* layer = glSelectLayerOfType(object, GL_LAYER_OBJECTS);
    if (!layer) return 0;
    if (const auto found = layer->outlineMaterials.find(material); found != layer->outlineMaterials.end()) return found->second.first;
    const int kit = object.GlWorld;
    int first = 0, second = 0;
    if (dzx_layercreatematerial(kit, layer->GlLayer, &first) || dzx_layercreatematerial(kit, layer->GlLayer, &second)) return 0;
    constexpr dzxColour_s dark{0, 0, 0, 0.9f};
    // Both sets of styles, as an outline may be seen in a shadow presentation too.
    std::vector<int> styles(layer->GlPres.begin(), layer->GlPres.end());
    styles.insert(styles.end(), layer->GlShadowPres.begin(), layer->GlShadowPres.end());
    for (const int style : styles) {
        const auto colourOf = [&](int state) {
            dzxColour_s colour;
            dzx_layermaterialgetcolourb(kit, layer->GlLayer, style, material, state, &colour);  // of edges: faces may be black
            return colour;
        };
        const Look_s normal{kit, layer->GlLayer, style, first}, selected{kit, layer->GlLayer, style, second};
        normal.Define(0, dark, colourOf(0), 1);
        for (const int state : {100, 101}) normal.Define(state, nothing, nothing, 4);
        // The faces are red, but with alpha 0 they are as transparent as in the two states before.
        normal.Define(102, {1, 0, 0, 0}, nothing, 4);
        selected.Define(0, nothing, nothing, 1);
        selected.Define(100, dark, colourOf(100), 4);
        for (const int state : {101, 102}) selected.Define(state, dark, yellow, 4);
        for (const Look_s& look : {normal, selected}) {
            for (const int state : states) look.Switch(dzx_layermaterialsetswitcha, state);
            look.Switch(dzx_layermaterialsetswitchc, 100, false);
            look.SwitchShading();
        }
    }
    // Stored only when both materials exist, so an entry that is found is complete.
    layer->outlineMaterials[material] = {first, second};
    return first;
}

// The first call makes the pair if need be. Without it the lookup by [] would leave an empty
// entry, which later calls would take for a finished one.
int glGetSelectedOutlineMaterial(const glObject_t& object, int material) {
    return glGetOutlineMaterial(object, material) ? glSelectLayerOfType(object, GL_LAYER_OBJECTS)->outlineMaterials[material].second : 0;
}

// Reads the normal state of the first presentation, because there the colour of the faces is the
// wanted one, not mixed with anything. It is the colour after it was set off from the background,
// and an opacity of 11 comes back as 10. Layers of other kinds answer false.
bool glGetMaterialColour(int material, const GlLayerRow& layer, glColour_t& tenths) {
    const bool isRebar = glIsRebarLayerType(layer.GlLayerType);
    if (!material || (!isRebar && !glIsObjectLayerType(layer.GlLayerType))) return false;
    const auto get = isRebar ? dzx_layerrebarmaterialgetcolor : dzx_layermaterialgetcoloura;
    dzxColour_s c;
    if (get(glGetCurrentGlWorld(), layer.GlLayer, layer.GlPres[0], material, 0, &c)) return false;
    // Rounded, as the kit keeps bytes: cut off, 0.9 would come back as 8.
    tenths = {dzx_roundtoint(c.red * 10), dzx_roundtoint(c.green * 10), dzx_roundtoint(c.blue * 10), dzx_roundtoint(c.alpha * 10)};
    return true;
}

bool glGetMaterialOpacity(int material, const GlLayerRow& layer, int& opacity) {
    glColour_t colour;
    if (!glGetMaterialColour(material, layer, colour)) return false;
    opacity = colour.opacity;
    return true;
}

// OwnMaterial comes first: for a bar shown as a shadow the kit would name the shadow's material
// and not the bar's own.
int glGetObjectRowMaterial(const GlLayerRow& layer, const ObjectRow& row) {
    int material = row.OwnMaterial;
    if (material) return material;
    if (glIsObjectLayerType(layer.GlLayerType)) dzx_layerobjectgetmaterial(glGetCurrentGlWorld(), layer.GlLayer, row.GlId, &material);
    if (glIsRebarLayerType(layer.GlLayerType)) dzx_layerrebarobjectgetmaterial(glGetCurrentGlWorld(), layer.GlLayer, row.GlId, &material);
    return material;
}

// The id is this program's own number, used in the keys of materials, and is counted over all
// worlds; the kit's number is kept beside it. A file that cannot be loaded gives 0 and is not
// remembered, so it is tried again next time.
int glGetTextureId(const std::string& file) {
    static int lastId = 0;
    GlWorldRow* world = glGetCurrentWorld();
    if (!world) return 0;
    if (const auto found = world->textures.find(file); found != world->textures.end()) return found->second.TextureId;
    int texture = 0;
    if (dzx_resourceget(world->GlWorld, world->GlResourceManager, file.c_str(), &texture)) return 0;
    world->textures[file] = {++lastId, texture};
    return lastId;
}

// ---- Objects that are drawn

int glSetObjectColour(int id, int objectType, glColour_t colour) {
    // For these types SubId and SubSubId tell kinds of parts apart, which decides what is coloured
    // and how. Bars are coloured without that distinction.
    const bool isPart = objectType == 2 || objectType == 47 || objectType == 73;
    bool isDone = glGetCurrentWorld();
    forEachPart(id, 0, [&](GlLayerRow& layer, const ObjectRow& row) {
        const bool isRebar = glIsRebarLayerType(layer.GlLayerType), hasKinds = isPart && !isRebar;
        // False goes on to the next row, so these parts keep their colours.
        if (hasKinds && (row.SubSubId == 5 || row.SubSubId == 6 || (row.SubId && row.SubSubId))) return false;
        // The option replaces the colour only, and the opacity asked for is kept.
        const bool isRed = hasKinds && row.SubSubId && optOptions_c::Get().GetBool("QZ_DRAW_CUT_FACES_WITH_RED_COLOR");
        const glColour_t own = isRed ? glColour_t{7, 0, 0, colour.opacity} : colour;
        const int material =
            glGetMaterial(&layer, hasKinds && row.SubId ? 0 : 1, own, 1, isRebar ? 2 : 4, {}, dglGetContinuousMaterialMode() ? 6 : 2);
        // A part that fails does not stop the others, but makes the answer 0. An object without
        // parts counts as done if there is a world.
        isDone &= paint(layer, row, material);
        return false;
    });
    return isDone;
}

int glSetObjectOpacity(int id, int subId, int objectType, int opacity) {
    if (!glGetActiveWindow()) return 0;
    bool isDone = true;
    forEachPart(id, subId, [&](GlLayerRow& layer, const ObjectRow& row) {
        // For a shadow this is the bar's own material, so its real colour is kept and not the
        // weakened one.
        const int material = glGetObjectRowMaterial(layer, row);
        glColour_t colour;
        // Puts in the new opacity and compares the old one in the same step. Rows that have it
        // already, or whose colour cannot be read, are left alone and do not count as failures.
        if (!glGetMaterialColour(material, layer, colour) || std::exchange(colour.opacity, opacity) == opacity) return false;
        // The flag is read back from the old material, as the new one is made from scratch and
        // would lose it.
        int twoSided = 0;
        if (objectType == 48 && glIsObjectLayerType(layer.GlLayerType))
            dzx_layermaterialgetflag(glGetCurrentGlWorld(), layer.GlLayer, layer.GlPres[0], material, 0, &twoSided);
        isDone &= paint(layer, row, glGetMaterial(&layer, 1, colour, 1, 2, {}, twoSided ? 4 : 2));
        return false;
    });
    return isDone;
}

// The colour handed to choose is not the present one: choose has to fill it in when it answers
// true. The result tells whether at least one part was painted.
bool glRecolourObject(int id, int subId, const std::function<bool(const ObjectRow&, bool& twoSided, glColour_t&)>& choose) {
    bool hasChanged = false;
    forEachPart(id, subId, [&](GlLayerRow& layer, const ObjectRow& row) {
        bool twoSided = false;
        glColour_t colour;
        if (choose(row, twoSided, colour)) hasChanged |= paint(layer, row, glGetMaterial(&layer, 1, colour, 1, 2, {}, twoSided ? 4 : 2));
        return false;
    });
    return hasChanged;
}

// An objectType of 0 stands for all types. True means that visit answered true, which also ends
// the walk. Rows without a readable colour are passed over.
bool glForEachPartColour(int id, int subId, int objectType, const std::function<bool(const ObjectRow&, GlLayerRow&, glColour_t)>& visit) {
    return glGetActiveWindow() && forEachPart(id, subId, [&](GlLayerRow& layer, const ObjectRow& row) {
               glColour_t colour;
               return (!objectType || row.ObjectType == objectType) &&
                      glGetMaterialColour(glGetObjectRowMaterial(layer, row), layer, colour) && visit(row, layer, colour);
           });
}

bool glShowBarAsShadow(GlLayerRow& layer, int glId, bool on) {
    ObjectRow* row = glIsRebarLayerType(layer.GlLayerType) ? glSelectObjectRowByGlId(layer, glId) : nullptr;
    // A bar that is already as wanted counts as done; a missing row, or a layer without bars,
    // answers false.
    if (!row || (row->OwnMaterial != 0) == on) return row;
    // Read before OwnMaterial changes: when switching on it comes from the kit, when switching off
    // from the row.
    const int own = glGetObjectRowMaterial(layer, *row);
    // Must come before paint, which goes by this field: set, it makes paint show the shadow; at 0
    // the bar's own material goes back to the kit.
    row->OwnMaterial = on ? own : 0;
    return paint(layer, *row, own);
}

// ---- Presentations

int glCreateLayerPresentations(GlLayerRow& layer) {
    // Layers of symbols get no styles here and answer 1. The styles for shadows are made for model
    // objects only.
    const int kit = glGetCurrentGlWorld(), type = layer.GlLayerType;
    int errors = 0;
    for (int& style : layer.GlPres) {
        if (glIsObjectLayerType(type)) errors |= dzx_layercreatestyle(kit, layer.GlLayer, &style);
        if (glIsLibraryLayerType(type)) errors |= dzx_layerobjlibcreatestyle(kit, layer.GlLayer, &style);
    }
    for (int& style : layer.GlShadowPres)
        if (glIsObjectLayerType(type)) errors |= dzx_layercreatestyle(kit, layer.GlLayer, &style);
    if (glIsRebarLayerType(type)) {  // bars look the same in the first four
        errors |= dzx_layerrebarcreatestyle(kit, layer.GlLayer, &layer.GlPres[0]);
        // The value is copied first, because fill takes a reference and the element itself is
        // among those overwritten.
        layer.GlPres.fill(int(layer.GlPres[0]));
        errors |= dzx_layerrebarcreatestyle(kit, layer.GlLayer, &layer.GlPres[4]);
    }
    return !errors;
}

// The fields are set to 0 as their styles are removed, so a second call finds nothing left to
// delete.
int glDeleteLayerPresentations(GlLayerRow& layer) {
    const int type = layer.GlLayerType;
    const auto remove = glIsObjectLayerType(type)  ? dzx_layerdeletestyle
                        : glIsRebarLayerType(type) ? dzx_layerrebardeletestyle
                                                   : dzx_layerobjlibdeletestyle;
    int errors = 0, last = 0;
    for (int& style : layer.GlPres) {
        // The first four styles of bars are the same one and must be deleted once: of 7, 7, 7, 7,
        // 9 just the first 7 and the 9 are removed.
        if (style && style != last) errors |= remove(glGetCurrentGlWorld(), layer.GlLayer, style);
        last = std::exchange(style, 0);
    }
    for (int& style : layer.GlShadowPres)
        if (style) errors |= remove(glGetCurrentGlWorld(), layer.GlLayer, std::exchange(style, 0));
    // The stored materials were defined for the styles that are now gone. With an empty store the
    // next request makes new ones and reads the background again.
    layer.materials.clear();
    layer.outlineMaterials.clear();
    return !errors;
}

// The index counts from 1, so 1 is GlPres[0] and 5 is GlPres[4]; others give 0.
int glGetLayerPresentationByIndex(const GlLayerRow& layer, int index, bool ofShadows) {
    return index >= 1 && index <= 5 ? (ofShadows ? layer.GlShadowPres : layer.GlPres)[index - 1] : 0;
}
