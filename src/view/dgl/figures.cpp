/*
 * Each figure is a symbol of its own with a single instance. The adding functions make their
 * points relative to one of them and pass addFigure a callback that fills the symbol; addFigure
 * removes the older figure, creates the symbol and places it at that point. The symbol's key is
 * built from the three identifiers of the graphics object, so dglDeleteFigure can find it again
 * without any further record.
 */
#include "view/dgl/figures.h"

#include "geometry/vector_math.h"
#include "view/kit/dzx_object_library.h"
#include "view/scene/scene_tables.h"

namespace {

// A piece of 0 gives type -1 and a piece of 2 gives -3, so for pieces from 0 up the type stays
// below the true symbols.
std::array<int, 3> templateKey(int id, int subId, int subSubId) { return {-1 - subSubId, id, subId}; }  // true symbols have types above 0

// The kit keeps symbols in single precision, so a figure is defined about one of its own points.
bool addFigure(glObject_t& object, const Vector_c& origin, int material, auto define) {
    GlLayerRow* layer = glSelectLayerOfType(object, GL_LAYER_VIEW_LIBRARY);
    if (!layer) return false;
    // The new symbol will have the same key, so the older one has to leave the layer first.
    dglDeleteFigure(*layer, object.Id, object.SubId, object.SubSubId);
    const auto [type, subType, key] = templateKey(object.Id, object.SubId, object.SubSubId);
    const SymbolTemplateRow symbol = glNewSymbol(type, subType, key, *layer);
    // The order counts: the chain stops at the first failure, so an instance is placed only for a
    // symbol that has been filled.
    return glAddSymbolTemplate(symbol) && glSetSymbolMaterial(symbol, material) && define(symbol) &&
           glAddSymbolInstanceToObject(object, {object.SubId, object.SubSubId, GL_LAYER_VIEW_LIBRARY}, symbol.symbol, {origin});
}

}  // namespace

bool dglAddLineFigure(glObject_t& object, std::span<const glSegment_t> lines, int material, int style) {
    return !lines.empty() && addFigure(object, lines[0][0], material, [&](const SymbolTemplateRow& symbol) {
        std::vector<glSegment_t> relative;
        // A line from x 1000 to x 1500 is kept as 0 to 500, and the instance is placed at 1000.
        for (const auto& [a, b] : lines) relative.push_back({a - lines[0][0], b - lines[0][0]});
        return glAddSymbolStyledSegments(symbol, relative, style);
    });
}

bool dglAddFaceFigure(glObject_t& object, glLoop_t corners, int material) {
    if (corners.empty()) return false;
    // This must be a copy, as the loop turns corners[0] itself into zero.
    const Vector_c origin = corners[0];
    for (Vector_c& corner : corners) corner -= origin;
    return addFigure(object, origin, material, [&](const SymbolTemplateRow& symbol) { return glAddSymbolMesh(symbol, {&corners, 1}); });
}

bool dglAddFigure(glObject_t& object, std::vector<glSegment_t> lines, std::vector<glTriangle_t> triangles, int material) {
    if (lines.empty() && triangles.empty()) return false;
    // Lines and triangles share one origin, or they would shift against each other. An empty set
    // is skipped below and doesn't count as a failure.
    const Vector_c origin = lines.empty() ? triangles[0][0] : lines[0][0];
    for (auto& [a, b] : lines) {
        a -= origin;
        b -= origin;
    }
    for (auto& [a, b, c] : triangles) {
        a -= origin;
        b -= origin;
        c -= origin;
    }
    return addFigure(object, origin, material, [&](const SymbolTemplateRow& symbol) {
        return (lines.empty() || glAddSymbolLines(symbol, lines)) && (triangles.empty() || glAddSymbolTriangles(symbol, triangles));
    });
}

bool dglDeleteFigure(GlLayerRow& layer, int id, int subId, int subSubId) {
    const ObjectRow* row = glSelectObjectRow(layer, id, subId, subSubId);
    const bool isDeleted = row && glDeleteGlObjectRow(layer, *row);
    // The symbol is looked for even if there was no row, and a text simply has none. The extracted
    // node still holds the symbol for the library call after the map has let go of it. The result
    // speaks of the row alone.
    if (const auto symbol = layer.symbols.extract(templateKey(id, subId, subSubId)))
        dzx_layerobjlibobjectdelete(glGetCurrentGlWorld(), layer.GlLayer, symbol.mapped());
    return isDeleted;
}

std::vector<glSegment_t> dglSegmentsOf(std::span<const Vector_c> polyline) {
    std::vector<glSegment_t> segments;
    // Starting at 1 makes no segment of an empty or single-point polyline; four points give three.
    for (size_t i = 1; i < polyline.size(); ++i) segments.push_back({polyline[i - 1], polyline[i]});
    return segments;
}
