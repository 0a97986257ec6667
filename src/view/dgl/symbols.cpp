/*
 * Defines symbols in the layers of 3-D views and places instances of them. Both ways in, from a
 * file and from the caller's geometry, first look in the layer for a definition with the same
 * kind, variant and third key. When there is none, they make a new row, add its geometry, set its
 * material and then register it as a template for later calls. The third key of a symbol from a
 * file is negative and comes from its size; for other geometry it is the caller's subVariant.
 * Functions that answer an int give 0 when the layer or the definition can't be had.
 */
#include "view/dgl/symbols.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/options/opt_options.h"
#include "corpa/records/types.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "view/dgl/view_colors.h"
#include "view/dwg/dwg_reader.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"

namespace {

// Has one colour for each line and each triangle, as materialOf takes the last entry of a colour
// list and so needs one there.
dwgSymbolDrawing_t greyCross() {
    constexpr dwgColour_t grey{0.6, 0.6, 0.6};
    return {{{{{-12, -12, 0}, {12, 12, 0}}}, {{{-12, 12, 0}, {12, -12, 0}}}},
            {{{{0, 0, 0}, {12, 0, 0}, {12, 12, 0}}}, {{{0, 0, 0}, {20, 20, 0}, {20, 0, 0}}}},
            {grey, grey},
            {grey, grey}};
}

// The visitor gets references to the points themselves, so the same walk serves to check them and
// to scale them in place.
void forEachPoint(dwgSymbolDrawing_t& drawing, auto visit) {
    for (auto& line : drawing.lines) std::ranges::for_each(line, visit);
    for (auto& triangle : drawing.triangles) std::ranges::for_each(triangle, visit);
}

// A file that isn't found, an empty drawing and a single point out of bounds all lead to the
// cross: a drawing is used whole or not at all.
dwgSymbolDrawing_t drawingOf(const std::string& file) {
    const std::string path = tools::LocateFile(dglGetSymbolPath(), file);
    dwgSymbolDrawing_t drawing = path.empty() ? dwgSymbolDrawing_t() : dwgReadSymbolDrawing(path);
    bool isSound = !drawing.IsEmpty();
    forEachPoint(drawing, [&](const Vector_c& p) { isSound &= glIsWithinBounds(p); });
    if (isSound) return drawing;

    // Kept for the life of the process, so a file is reported once although it is asked for again
    // with each new layer or size.
    static std::set<std::string> reported;
    if (reported.insert(file).second) logPrintf(1, "Symbol file %s is missing or damaged; a cross is shown in its place.\n", file.c_str());
    return greyCross();
}

// Rounds down, with a small allowance for values that began as floats: 0.7f is 0.69999999 as a
// double and would give 6 without it, but gives 7; 0.68 still gives 6.
int tenths(double component) { return static_cast<int>(std::floor(10 * component + 1e-4)); }

// A symbol has one material, whatever the number of colours in its file: that of the last
// triangle, or of the last line when there are no triangles. The list that is used must not be
// empty, as back() has no meaning then.
int materialOf(const dglSymbol_t& symbol, const dwgSymbolDrawing_t& drawing, GlLayerRow& layer) {
    const dwgColour_t& last = drawing.triangles.empty() ? drawing.lineColours.back() : drawing.triangleColours.back();
    glColour_t colour{tenths(last[0]), tenths(last[1]), tenths(last[2]), 9};
    // The first three numbers are shares of 1, but the fourth is taken as it is, in tenths: {1,
    // 0.5, 0, 10} becomes 10, 5, 0 with opacity 10. A colour from the file has opacity 9.
    if (const auto& own = symbol.colour) colour = {tenths((*own)[0]), tenths((*own)[1]), tenths((*own)[2]), static_cast<int>((*own)[3])};
    const int width = symbol.highlight >= 100 && symbol.highlight <= 102 ? 2 : 1;
    return glGetLayerTypeMaterial(&layer, 0, colour, width, width,
                                  (symbol.isUnlit ? 18 : 2) | (symbol.isInFront && glIsSymbolLayerType(layer.GlLayerType) ? 8 : 0));
}

// As the kit takes them: x, y, z, u, v. Empty unless every corner has a place in the texture.
std::vector<float> texturedTriangles(std::span<const dglMeshLoop_t> mesh, std::span<const glLoop_t> loops) {
    // The triangulation gives back bare positions, so the texture coordinates are kept here beside
    // their points, to be found again by position.
    std::vector<std::pair<Vector_c, std::array<float, 2>>> corners;
    for (const dglMeshLoop_t& loop : mesh) {
        // One loop without a full set is enough to give up the texture of the whole mesh; the
        // caller then adds it as a plain one.
        if (loop.uv.size() != loop.points.size()) return {};
        for (size_t i = 0; i < loop.uv.size(); ++i) corners.emplace_back(loop.points[i], loop.uv[i]);
    }
    std::vector<float> values;
    for (const glTriangle_t& triangle : glTriangulateMesh(loops).triangles)
        for (const Vector_c& p : triangle) {
            // Takes the nearest corner instead of an equal one, so small differences in the
            // triangulated positions do no harm. Of corners at the same place the first counts.
            const auto [u, v] =
                std::ranges::min(corners, {}, [&](const auto& corner) { return geometry::Distance(corner.first, p); }).second;
            // Five numbers for a corner make 15 for a triangle, which is what dglAddMeshSymbol
            // divides by to get the number of triangles. Positions are handed over in thousandths
            // of the model's numbers, texture coordinates unchanged.
            values.insert(values.end(), {float(p.x / 1000), float(p.y / 1000), float(p.z / 1000), u, v});
        }
    return values;
}

// Calls addGeometry only when the layer has no such definition yet. A later call with the same
// kind, variant and subVariant therefore shows the first geometry in the first material, whatever
// it passes. The answer is 0 also when the definition exists but could not be placed.
int addOwnSymbol(glObject_t& object, int variant, int subVariant, int kind, int layerType, int material, auto addGeometry) {
    GlLayerRow* layer = glSelectLayerOfType(object, layerType);
    if (!layer) return 0;
    int symbol = glFindSymbolTemplate(kind, variant, subVariant, *layer);
    if (!symbol) {
        const SymbolTemplateRow row = glNewSymbol(kind, variant, subVariant, *layer);
        addGeometry(row);
        glSetSymbolMaterial(row, material);
        glAddSymbolTemplate(row);
        symbol = row.symbol;
    }
    return symbol && glAddSymbolInstanceToObject(object, {subVariant, 0, layerType}, symbol, {}) ? symbol : 0;
}

}  // namespace

// Read once, at the first call; a later change of the option has no effect in this process.
const std::string& dglGetSymbolPath() {
    static const std::string path = optOptions_c::Get().GetString("GRK_SYMBOLPATH");
    return path;
}

// The key holds neither the file nor the colour, highlight or lighting. Symbols that differ in
// these must differ in kind or variant, or the one defined first is shown for both.
int dglGetSymbolFromFile(const glObject_t& object, int layerType, const dglSymbol_t& symbol) {
    GlLayerRow* layer = glSelectLayerOfType(object, layerType);
    // Written as a negation so that a scale that is not a number is refused too. The limit keeps
    // the scale times 1000 below 1e9, which fits an int.
    if (!layer || !(std::abs(symbol.scale) < 1e6)) return 0;
    // Bodies are scaled where they are placed; flat symbols can't be, and have a definition for each size. The key is negative, so that it
    // never meets that of a symbol which belongs to one object.
    const double scale = glIsSymbolLayerType(layerType) ? symbol.scale : 1;
    // A flat symbol at scale 1.5 gets -1501 and one at scale 0 gets -1, so the key is below zero
    // even then. Bodies count as scale 1 and share -1001 at all sizes.
    const int key = -1 - static_cast<int>(std::lround(std::abs(scale) * 1000));
    if (const int known = glFindSymbolTemplate(symbol.kind, symbol.variant, key, *layer)) return known;

    dwgSymbolDrawing_t drawing = drawingOf(symbol.file);
    // Must come before the geometry is added, since the definition is made from these points. For
    // bodies the factor is 1 and nothing moves.
    forEachPoint(drawing, [=](Vector_c& p) { p = {p.x * scale, p.y * scale, p.z * scale}; });
    const SymbolTemplateRow row = glNewSymbol(symbol.kind, symbol.variant, key, *layer);
    constexpr double largestPixel = 0.012;  // else the flags of many welds would bury the steel of a whole building
    if (glIsSymbolLayerType(layerType) && (symbol.kind == SEL_WELD || symbol.kind == SEL_WELD_INSIDE))
        dzx_symbolsetlargestpixel(object.GlWorld, layer->GlLayer, row.symbol, largestPixel);
    if (!drawing.lines.empty()) glAddSymbolLines(row, drawing.lines);
    if (!drawing.triangles.empty()) glAddSymbolTriangles(row, drawing.triangles);
    glSetSymbolMaterial(row, materialOf(symbol, drawing, *layer));
    glAddSymbolTemplate(row);
    return row.symbol;
}

// Any scale in the given placement is replaced by that of the symbol. The answer is 1 or 0, not
// the number of the definition.
int dglAddSymbol(glObject_t& object, int subId, int layerType, const dglSymbol_t& symbol, const glPlacement_t& place) {
    const int defined = dglGetSymbolFromFile(object, layerType, symbol);
    glPlacement_t scaled = place;
    scaled.scale = {symbol.scale, symbol.scale, symbol.scale};
    return defined && glAddSymbolInstanceToObject(object, {subId, 0, layerType}, defined, scaled);
}

// Looks for the placed part first, so that an object without one doesn't leave an unused
// definition in the layer. The kit's calls answer 0 for success, hence the negation.
int dglExchangeSymbol(const glObject_t& object, int layerType, const dglSymbol_t& symbol) {
    const glCompiledPart_t* part = glFindPart(object, {0, 0, layerType});
    const int defined = part ? dglGetSymbolFromFile(object, layerType, symbol) : 0;
    const auto exchange = glIsSymbolLayerType(layerType) ? dzx_symbolinstancesetsymbol : dzx_layerobjlibinstancesetobject;
    return defined && !exchange(object.GlWorld, part->layer->GlLayer, part->GlId, defined);
}

int dglAddMeshSymbol(glObject_t& object, int variant, int subVariant, int kind, std::span<const dglMeshLoop_t> mesh, int layerType,
                     int material) {
    std::vector<glLoop_t> loops;
    for (const dglMeshLoop_t& loop : mesh) loops.push_back(loop.points);
    // Runs inside addOwnSymbol, before this function returns, so holding the local loops by
    // reference is enough. The texture work is thus spared when the symbol is defined already.
    const auto add = [&](const SymbolTemplateRow& row) {
        const std::vector<float> textured = texturedTriangles(mesh, loops);
        if (textured.empty()) return void(glAddSymbolMesh(row, loops));
        dzx_layerobjlibobjectsettexturedtriangles(object.GlWorld, row.layer->GlLayer, row.symbol, int(textured.size() / 15),
                                                  textured.data());
    };
    return loops.empty() ? 0 : addOwnSymbol(object, variant, subVariant, kind, layerType, material, add);
}

// The style is part of the definition, not of its key: a second call with the same key keeps the
// style of the first.
int dglAddLineSymbol(glObject_t& object, int variant, int subVariant, int kind, std::span<const glSegment_t> lines, int layerType,
                     int material, int style) {
    const auto add = [&](const SymbolTemplateRow& row) { glAddSymbolStyledSegments(row, lines, style); };
    return lines.empty() ? 0 : addOwnSymbol(object, variant, subVariant, kind, layerType, material, add);
}

int dglAddPolylineSymbol(glObject_t& object, int variant, int subVariant, int kind, std::span<const Vector_c> points, int layerType,
                         int material, int style) {
    const auto add = [&](const SymbolTemplateRow& row) { glAddSymbolStyledPolyline(row, points, style); };
    return points.empty() ? 0 : addOwnSymbol(object, variant, subVariant, kind, layerType, material, add);
}

// The running number is both the sub-identifier of the object and the third key of its symbol, so
// two calls don't share a definition and each shows its own points. The object enters the layer
// index only after its polyline was placed.
int dglShowTemporaryPolyline(int world, std::span<const Vector_c> points, int colour) {
    constexpr int id = -3, type = 90, layerType = GL_LAYER_VIEW_LIBRARY;
    static int number = 1 << 24;  // beyond the counters of the other graphics that share this identifier
    const auto object = glNewObject(id, ++number, 0, type, 0x8000, world, layerType);
    if (!object) return 0;
    const int material = dglGetPaletteMaterial(*object, colour, layerType, true);
    return dglAddPolylineSymbol(*object, id, number, type, points, layerType, material, GL_STYLE_SOLID) &&
           glAddObjectToLayerIndex(*object, world);
}
