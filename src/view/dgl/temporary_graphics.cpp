/*
 * Draws lines, polygons, texts and markers in 3-D views under an identifier and a sub-identifier,
 * and removes graphics again. The functions for temporary graphics bring points into global
 * coordinates and make a material from the look; drawInWorlds then calls drawPiece for the chosen
 * views. Lines that can be picked are also remembered in a map, which can outlast what is drawn
 * and is tidied on removal and on visits. Markers go straight to drawPiece for a single view and
 * count the caller's counter up, even when nothing gets drawn.
 */
#include "view/dgl/temporary_graphics.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <map>

#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/figures.h"
#include "view/dgl/symbols.h"
#include "view/dgl/world_contexts.h"
#include "view/scene/scene_tables.h"
#include "view/world/current_world.h"

namespace {

constexpr int markerLineType = 87, markerType = 888;
constexpr int figures = GL_LAYER_VIEW_LIBRARY, texts = GL_LAYER_VIEW_CONTAINERS;

// Counts down, so new identifiers stay below zero. dglRemoveTemporaryGraphic relies on the sign:
// rows with a negative identifier are deleted whatever their flags.
int nextId = -11;
// Sorted by identifier first, so the pieces of one graphic lie side by side and can be found or
// erased as a range.
std::map<std::pair<int, int>, std::vector<glSegment_t>> pickableLines;  // by identifier and sub-identifier

bool areApart(const Vector_c& a, const Vector_c& b) { return geometry::Distance(a, b) >= 0.01; }

// Compares with the last point that was kept, not with the one before, so a run of tiny steps is
// thinned and not lost: of 0, 0.006 and 0.012 on a line, the first and the last remain. An end
// that repeats the start stays.
std::vector<Vector_c> prepared(std::span<const Vector_c> local) {
    std::vector<Vector_c> points;
    for (const Vector_c& p : local)
        if (const Vector_c global = geometry::ToGlobal(p); points.empty() || areApart(points.back(), global)) points.push_back(global);
    return points;
}

// Rounds to the nearest tenth: 0.54 gives 5 and 0.57 gives 6. Negative shares and those that are
// not a number give 0, those above 1 give 10.
int tenths(double share) { return share > 0 ? static_cast<int>(std::min(share, 1.0) * 10 + 0.5) : 0; }
glColour_t colourOf(const dglTemporaryLook_t& look) { return {tenths(look.colour[0]), tenths(look.colour[1]), tenths(look.colour[2])}; }
int flagsOf(const dglTemporaryLook_t& look) { return DGL_OWN_OPACITY | (look.hasFlag8 ? 8 : 0); }

// Palette colours are in tenths and a look has shares of 1; colourOf rounds them back to the same
// tenths.
dglTemporaryLook_t paletteLook(int number, double opacity = 1) {
    const glColour_t colour = dglGetPaletteColour(number);
    return {{colour.red / 10.0, colour.green / 10.0, colour.blue / 10.0}, opacity};
}

// What a view has already is left as it is.
bool drawPiece(int id, int sub, int type, unsigned flags, int world, int layer, auto add) {
    // The window comes first, then the object, then its geometry; the row and the index entry
    // follow only when the geometry is there. If compiled parts can be taken over, add isn't
    // called, so new points under an old identifier don't show until the old graphic is removed.
    if (!glSelectWindowRow(world)) return false;
    const auto object = glNewObject(id, sub, 0, type, flags, world, layer);
    if (!object || (!glTakeOverCompiledParts(*object) && !add(*object))) return false;
    glAddObjectRow(*object);
    return glAddObjectToLayerIndex(*object, world);
}

// World 0 becomes the current one and a negative world stands for all windows. Stops at the first
// view that fails; the views before it keep what they got.
bool drawInWorlds(int id, int sub, int type, int world, int layer, auto add) {
    const std::vector<int> worlds = world < 0 ? glListWindowViewNums() : std::vector{world ? world : wrld_get_current_world()};
    return std::ranges::all_of(worlds, [&](int view) { return drawPiece(id, sub, type, dglTemporaryFlags, view, layer, add); });
}

bool drawLines(int id, int sub, const std::vector<glSegment_t>& lines, const dglTemporaryLook_t& look, int world) {
    // Another width is reported and drawn as 1.
    const int width = qzAssert(look.width == 1 || look.width == 2 || look.width == 4, "0") ? look.width : 1;
    return !lines.empty() &&
           drawInWorlds(id, sub, look.isPickable ? DGL_TEMPORARY_PICKABLE : DGL_TEMPORARY, world, figures, [&](glObject_t& object) {
               if (!dglAddLineFigure(object, lines, dglGetFixedMaterial(object, figures, colourOf(look), flagsOf(look), width), look.style))
                   return false;
               // Remembered only once the figure was added, so a failed drawing leaves nothing to
               // pick. With several views the same entry is written again.
               if (look.isPickable) pickableLines[{id, sub}] = lines;
               return true;
           });
}

bool isShown(int id, int sub) {
    return std::ranges::any_of(glListLayers(), [&](GlLayerRow* layer) { return glSelectObjectRow(*layer, id, sub, 0) != nullptr; });
}

}  // namespace

int dglNewTemporaryGraphicId() { return nextId--; }

bool dglDrawTemporaryLines(int id, int sub, dglSegments_t local, const dglTemporaryLook_t& look, int world) {
    std::vector<glSegment_t> lines;
    // Lengths are measured before the change of coordinates. Segments shorter than 0.01 are
    // dropped, and if none is left drawLines answers false.
    for (const auto& [a, b] : local)
        if (areApart(a, b)) lines.push_back({geometry::ToGlobal(a), geometry::ToGlobal(b)});
    return drawLines(id, sub, lines, look, world);
}

bool dglDrawTemporaryPolyline(int id, int sub, std::span<const Vector_c> points, const dglTemporaryLook_t& look, int world) {
    return drawLines(id, sub, dglSegmentsOf(prepared(points)), look, world);
}

bool dglDrawTemporaryPolygon(int id, int sub, std::span<const Vector_c> points, const dglTemporaryLook_t& look, int world) {
    const glLoop_t corners = prepared(points);
    glColour_t colour = colourOf(look);
    colour.opacity = tenths(look.opacity);
    // Counted after close neighbours were merged, so three given points can be too few. Unlike
    // lines and texts, a polygon takes its opacity from the look.
    return corners.size() >= 3 && drawInWorlds(id, sub, DGL_TEMPORARY, world, figures, [&](glObject_t& object) {
               return dglAddFaceFigure(object, corners, dglGetFixedMaterial(object, figures, colour, flagsOf(look) | look.hasFlag1));
           });
}

bool dglDrawTemporaryText(int id, int sub, const Vector_c& a, const Vector_c& b, const std::string& text, const dglTemporaryLook_t& look,
                          int world) {
    const glColour_t colour = colourOf(look);
    const dglFloatColour_t ink{colour.red / 10.f, colour.green / 10.f, colour.blue / 10.f, 1};
    // The middle is found in local coordinates and then made global. For points that coincide the
    // first is used, which is how dglDrawTemporaryTextNewId places a text at one point.
    const Vector_c at = geometry::ToGlobal(areApart(a, b) ? (a + b) / 2 : a);
    return drawInWorlds(id, sub, DGL_TEMPORARY, world, texts,
                        [&](glObject_t& object) { return dglAddText(object, sub, text, at, ink, 0, texts); });
}

// The identifier is used up even when nothing is drawn, so the numbers in use can have gaps.
int dglDrawTemporaryPolylineNewId(std::span<const Vector_c> points, const dglTemporaryLook_t& look, int world) {
    const int id = dglNewTemporaryGraphicId();
    return dglDrawTemporaryPolyline(id, 1, points, look, world) ? id : 0;
}

int dglDrawTemporaryPolygonNewId(std::span<const Vector_c> points, const dglTemporaryLook_t& look, int world) {
    const int id = dglNewTemporaryGraphicId();
    return dglDrawTemporaryPolygon(id, 1, points, look, world) ? id : 0;
}

int dglDrawTemporaryTextNewId(const Vector_c& at, const std::string& text, const dglTemporaryLook_t& look, int world) {
    const int id = dglNewTemporaryGraphicId();
    return dglDrawTemporaryText(id, 1, at, at, text, look, world) ? id : 0;
}

// The comparison turns the negative identifier into the 1 that macros expect.
int dglTemporaryAddPolyline(std::span<const Vector_c> points, int colour) {
    return dglDrawTemporaryPolylineNewId(points, paletteLook(colour), 0) != 0;
}
int dglTemporaryAddPolygonSurface(std::span<const Vector_c> points, int colour, double opacity) {
    return dglDrawTemporaryPolygonNewId(points, paletteLook(colour, opacity), 0) != 0;
}
int dglTemporaryAddText(const Vector_c& at, const std::string& text, int colour) {
    return dglDrawTemporaryTextNewId(at, text, paletteLook(colour), 0) != 0;
}

// Searches just the two layer types that the temporary graphics here are drawn in. For an
// identifier of 0 or more the flags decide what may go.
bool dglRemoveTemporaryGraphic(int id, int sub) {
    bool isRemoved = false;
    for (GlLayerRow* layer : glListLayers()) {
        if (layer->GlLayerType != figures && layer->GlLayerType != texts) continue;
        for (const ObjectRow& row : glListObjectRows(*layer, id, sub))  // a model object keeps its own symbols and labels
            if (id < 0 || row.Flags == dglTemporaryFlags) isRemoved |= dglDeleteFigure(*layer, id, row.SubId, row.SubSubId);
    }
    // Sub 0 widens the range to all pieces of the identifier; otherwise both bounds enclose the
    // one entry, or nothing if it isn't there.
    pickableLines.erase(pickableLines.lower_bound({id, sub ? sub : INT_MIN}), pickableLines.upper_bound({id, sub ? sub : INT_MAX}));
    return isRemoved;
}

// With 0 the bounds span the whole map. The visitor must not remove graphics, as the loop holds an
// iterator to the present entry and another to the end of the range.
void dglVisitTemporaryLines(int id, const std::function<void(int, const Vector_c&, const Vector_c&)>& visit) {
    const auto end = pickableLines.upper_bound({id ? id : INT_MAX, INT_MAX});
    for (auto graphic = pickableLines.lower_bound({id ? id : INT_MIN, INT_MIN}); graphic != end;) {
        const auto [own, sub] = graphic->first;
        if (!isShown(own, sub)) {  // its views were drawn anew, or closed
            graphic = pickableLines.erase(graphic);
            continue;
        }
        for (const auto& [a, b] : graphic->second) visit(own, a, b);
        ++graphic;
    }
}

// ---- Markers

bool dglDrawMarkerLine(const Vector_c& start, const Vector_c& end, int colour, double width, int& counter) {
    constexpr int layer = GL_LAYER_VIEW_REBARS;
    return drawPiece(dglNoObject, ++counter, markerLineType, dglTemporaryFlags, wrld_get_current_world(), layer, [&](glObject_t& object) {
        glBarRecord_t bar;
        glSetBarAxis(bar, start, end, width);
        return glAddReinforcementToObject(object, {object.SubId, 0, layer}, bar, dglGetPaletteMaterial(object, colour, layer, false));
    });
}

// The arms reach by size to both sides of the centre. Up to a size of 100 there is one line along
// x and the counter rises by 1; above it three lines are tried and it rises by up to 3, as the
// first failure ends the drawing.
bool dglDrawMarkerCross(const Vector_c& centre, double size, int& counter) {
    const auto draw = [&](const Vector_c& arm) { return dglDrawMarkerLine(centre - arm, centre + arm, 7, 100, counter); };
    return draw({size, 0, 0}) && (size <= 100 || (draw({0, size, 0}) && draw({0, 0, size})));
}

bool dglDrawMarkerSymbol(const Vector_c& at, const std::string& file, int number, int& counter) {
    constexpr int id = 10000000, layer = GL_LAYER_VIEW_SYMBOLS;
    if (file.empty()) return false;
    const dglContext_t context = dglOpenWorldContext(0);
    return drawPiece(id, ++counter, markerType, 0, context->world, layer, [&](glObject_t& object) {
        // The size follows the scale of the view: at a scale of 100 the symbol is drawn at 3. The
        // number is the variant in the symbol's key and the file isn't, so each file needs a
        // number of its own.
        return dglAddSymbol(object, object.SubId, layer, {markerType, number, file, 0.03 * context->scale}, {at});
    });
}

bool dglDrawMarkerText(const std::string& text, const Vector_c& at, int colour, int& counter) {
    return drawPiece(dglNoObject, ++counter, markerType, dglTemporaryFlags, wrld_get_current_world(), texts,
                     [&](glObject_t& object) { return dglAddText(object, object.SubId, text, at, dglGetTextColour(colour), 6, texts); });
}
